#pragma once

#include "imaging/engine/Engine.h"
#include "retouch/panels/ActionDialogs.h"
#include "retouch/panels/RowList.h"

class CommandRegistry;
class QComboBox;
class QShortcut;
class QTreeWidget;

namespace retouch {

// Recorded actions: one is chosen, its steps are listed and can be switched off, moved and deleted. It records and
// plays, and follows what the engine tells of both.
class CQXActionWindow : public QWidget
{
    Q_OBJECT
public:
    CQXActionWindow(engine::Engine &engine, CommandRegistry &commands, QWidget *mainWindow);

    void Renew(); // after others have changed the stored actions
    void SelectActionByName(const QString &name);
    QString GetSelectedActionName() const;
    void OnActionEvent(engine::CqxWinApp::ActionEvent event, int item);
    QString ShownName(const engine::ActionItem &item) const; // whichever language it was recorded in

signals:
    void failed(const Error &error);

private:
    void BindCommands();
    void FillActions(const QString &chosen);
    void OnEntry(int index);
    void ShowItems(int current);
    void ShowParams();
    bool GoesOnAfter(int row) const; // it is a stop, and the next playing begins behind it
    Result<engine::Element> ElementOf(const engine::ActionItem &item) const;
    void OnClick(int row, int mark);
    bool Tell(const Result<> &done);

    void NewAction();
    void CopyAction();
    void DeleteAction();
    void EditOptions();
    void Import();
    void InsertMenuCommand();
    void InsertOther(CInsertPlayActionDlg::Mode mode);
    void Insert(const engine::ActionItem &item);
    // Which key plays which action.
    void RenewShortcuts();
    QString FaultOf(const QString &name, const QKeySequence &key, const QString &old) const;

    QWidget *m_keysOf;
    engine::Engine &m_engine;
    engine::CQXActionManager &m_actions;
    CommandRegistry &m_commands;
    engine::ActionId m_action = engine::ActionId::None;
    engine::ActionState m_state = engine::ActionState::Idle;
    int m_playedFrom = 1;
    engine::ImageId m_paramsOf = engine::ImageId::None; // in front when the values of the step were named
    QComboBox *m_names;
    RowList *m_items;
    QTreeWidget *m_params;
    QList<QShortcut *> m_shortcuts;
};

// "A" gives "A のコピー", then "A のコピー 2" and so on.
QString copyNameOf(const QString &name, const QStringList &others);

} // namespace retouch
