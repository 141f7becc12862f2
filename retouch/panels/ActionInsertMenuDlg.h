#pragma once

#include "imaging/engine/ActionManager.h"

#include <QDialog>
#include <QPointer>

class CommandRegistry;

namespace retouch {

// Stands beside the main window and waits for a command of its menus or bars, which becomes a step of an action
// instead of running.
class CActionInsertMenuDlg : public QDialog
{
    Q_OBJECT
public:
    CActionInsertMenuDlg(CommandRegistry &commands, QWidget *mainWindow);
    ~CActionInsertMenuDlg() override;

signals:
    void picked(const engine::ActionItem &item);

private:
    void OnMenuCommandPicked(int id);
    void End();

    CommandRegistry &m_commands;
    QWidget *m_window;
    bool m_picking = true;
    QList<QPointer<QWidget>> m_locked; // panels and other images: they cannot be used meanwhile
};

// A command with the menus that lead to it: "コマンド[ナビゲータ] @ 表示-サイドパネル". Empty for one that no menu has.
QString MenuItemName(const QWidget &mainWindow, const QAction *command);

} // namespace retouch
