#pragma once

namespace album {

class CKORDIAApp;

// The commands that change files on disk, or their order in the album.
void BindFileCommands(CKORDIAApp &app);

} // namespace album
