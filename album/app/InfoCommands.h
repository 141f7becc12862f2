#pragma once

namespace album {

class CKORDIAApp;

// Looking at items, and what is known about them.
void BindInfoCommands(CKORDIAApp &app);

} // namespace album
