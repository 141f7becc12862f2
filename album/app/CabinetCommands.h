#pragma once

namespace album {

class CKORDIAApp;

// Cabinets made from folders and for discs, and the options.
void BindCabinetCommands(CKORDIAApp &app);

} // namespace album
