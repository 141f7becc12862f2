#pragma once

#include <QString>

namespace album {

class CChildFrame;
class CKORDIAApp;

// Cabinets made from folders and for discs, and the options.
void BindCabinetCommands(CKORDIAApp &app);

// What other programs ask for: a cabinet in the folder, named after it, with the pictures that the list names, one a
// line after their number. The list is deleted then. Null: there was nothing to register, or it could not be made.
CChildFrame *ImportPictures(CKORDIAApp &app, const QString &folder, const QString &listFile);

} // namespace album
