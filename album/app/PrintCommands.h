#pragma once

namespace album {

class CKORDIAApp;

// Catalogues on paper.
void BindPrintCommands(CKORDIAApp &app);

} // namespace album
