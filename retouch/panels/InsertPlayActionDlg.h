#pragma once

#include "imaging/engine/ActionManager.h"

#include <QComboBox>
#include <QDialog>

class QListWidget;
class QPushButton;

namespace retouch {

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
