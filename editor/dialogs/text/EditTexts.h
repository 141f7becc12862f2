#pragma once

class CDrawObj;
class CDrawView;

// Whether the selection has a text that the dialog can edit.
bool HasEditableText(const CDrawView &view);

// The text dialog for the selected text boxes: the text of a single one, the format of several. For a box that was
// clicked inside a group, that box alone. False when nothing was changed.
bool EditTexts(CDrawView &view, CDrawObj *clicked = nullptr);
