#pragma once

class CDrawView;

// "ファイルとして保存": asks for a file and writes the selection as what it can be. One picture becomes a picture file,
// drawings an EMF, and everything an object file.
void SaveSelectionAsFile(CDrawView &view);
