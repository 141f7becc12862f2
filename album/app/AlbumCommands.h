#pragma once

namespace album {

class CKORDIAApp;

// The commands for albums and the dustbin.
void BindAlbumCommands(CKORDIAApp &app);

} // namespace album
