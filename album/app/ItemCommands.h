#pragma once

#include "album/cabinet/Registration.h"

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

} // namespace album
