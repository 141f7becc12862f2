#pragma once

#include <QString>

#include <functional>

class CommandRegistry;
class QWidget;
struct CEnviron;

namespace editor {

// Commands that work on whole folders of boards. Boards that are open in the editor are left out and told.
using IsOpen = std::function<bool(const QString &path)>;
void BindBatchCommands(CommandRegistry &commands, const CEnviron &environment, const IsOpen &isOpen, QWidget *parent);

} // namespace editor
