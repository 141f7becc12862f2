#pragma once

#include "imaging/engine/ActionManager.h"
#include "imaging/engine/Engine.h"

#include <QComboBox>
#include <QDialog>
#include <QKeySequence>
#include <QPointer>

class CQXCharEdit;
class CommandRegistry;
class QKeySequenceEdit;
class QListWidget;
class QPushButton;
class QWidget;

namespace retouch {

// Recorded actions as files of their own. Failures are told.
QString ImportActionFile(engine::Engine &engine, QWidget *owner); // its name among the others, "" for none
void ExportActionFile(engine::Engine &engine, const QString &name, QWidget *owner);

// The name of a recorded action and the key that plays it.
class CActionOptionDlg : public QDialog
{
    Q_OBJECT
public:
    using Check = std::function<QString(const QString &name, const QKeySequence &key)>; // what speaks against them
    CActionOptionDlg(const QString &title, const QString &name, const QKeySequence &key, Check check, QWidget *owner);

    QString GetName() const;
    QKeySequence GetKey() const;
    void accept() override;

private:
    Check m_check;
    CQXCharEdit *m_name;
    QKeySequenceEdit *m_key;
};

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

// Another action, to be played as a step of the one that is being edited, or to take steps from.
class CInsertPlayActionDlg : public QDialog
{
    Q_OBJECT
public:
    enum class Mode { PlayAction, TakeItems };
    CInsertPlayActionDlg(engine::CQXActionManager &actions, Mode mode, const QString &edited,
                         std::function<QString(const engine::ActionItem &)> shownName, QWidget *owner);

    bool HasActions() const { return !m_steps.isEmpty(); } // others with steps
    QString GetActionName() const { return m_names->currentText(); }
    QList<engine::ActionItem> GetSelectedItems() const;

private:
    void ShowItems();

    QMap<QString, QList<engine::ActionItem>> m_steps;
    Mode m_mode;
    std::function<QString(const engine::ActionItem &)> m_shownName;
    QComboBox *m_names;
    QListWidget *m_items;
    QPushButton *m_ok;
};

} // namespace retouch
