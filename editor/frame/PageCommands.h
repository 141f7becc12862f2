#pragma once

#include <QList>

#include <functional>

class CMultiDoc;
class CMultiSplitFrm;
class CommandRegistry;

using ActiveBoard = std::function<CMultiSplitFrm *()>;
using OpenBoards = std::function<QList<CMultiDoc *>()>;

// Binds everything that happens to pages: adding, deleting, naming, moving, masters, covers, setup and background.
void BindPageCommands(CommandRegistry &commands, const ActiveBoard &board, const OpenBoards &boards);
