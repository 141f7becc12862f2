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
// Of the selected items those whose files can be reached; says so when there are none.
ItemIds ReachableItems(CKORDIAApp &app, CChildFrame &cabinet);
QStringList MissingFiles(CChildFrame &cabinet); // of the selected items
// The selected items, else all of the album and those below it.
Result<ItemIds> SelectedOrAllItems(CChildFrame &cabinet);
Result<ItemIds> ItemsFromHereDown(CChildFrame &cabinet); // of the album and those below it
SameFile AskAboutSameFiles(QWidget *owner, const QStringList &files);

} // namespace album
