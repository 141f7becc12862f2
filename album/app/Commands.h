#pragma once

#include "album/cabinet/Registration.h"

#include <QString>

class QWidget;

namespace album {

class CChildFrame;
class CKORDIAApp;

// The commands for the selected items.
void BindItemCommands(CKORDIAApp &app);
// What is dragged into a cabinet from another one, or within it.
void ConnectTransfers(CKORDIAApp &app, CChildFrame &cabinet);
// The selected items whose files are there, and all files, each once.
struct SelectedFiles
{
    ItemIds items;
    QStringList files, missing;
};
// None when the user does not want to wait for a drive, or when no file is there, which is told.
std::optional<SelectedFiles> FindSelectedFiles(CKORDIAApp &app, CChildFrame &cabinet);
// The selected items, else all of the album and those below it.
Result<ItemIds> SelectedOrAllItems(CChildFrame &cabinet);
Result<ItemIds> ItemsFromHereDown(CChildFrame &cabinet); // of the album and those below it
SameFile AskAboutSameFiles(QWidget *owner, const QStringList &files);

// The commands for albums and the dustbin.
void BindAlbumCommands(CKORDIAApp &app);

// Looking at items, and what is known about them.
void BindInfoCommands(CKORDIAApp &app);

// The commands that change files on disk, or their order in the album.
void BindFileCommands(CKORDIAApp &app);

// Catalogues on paper.
void BindPrintCommands(CKORDIAApp &app);

// Cabinets made from folders and for discs, and the options.
void BindCabinetCommands(CKORDIAApp &app);

// What other programs ask for: a cabinet in the folder, named after it, with the pictures that the list names, one a
// line after their number. The list is deleted then. Null: there was nothing to register, or it could not be made.
CChildFrame *ImportPictures(CKORDIAApp &app, const QString &folder, const QString &listFile);

} // namespace album
