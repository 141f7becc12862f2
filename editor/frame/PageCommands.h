#pragma once

#include "editor/view/CommandBinder.h"

class CMultiDoc;
class CMultiSplitFrm;

using BoardBinder = FrontBinder<CMultiSplitFrm>;
using ActiveBoard = BoardBinder::InFront;
using OpenBoards = std::function<QList<CMultiDoc *>()>;

// Binds everything that happens to pages: adding, deleting, naming, moving, masters, covers, setup and background.
void BindPageCommands(CommandRegistry &commands, const ActiveBoard &board, const OpenBoards &boards);
