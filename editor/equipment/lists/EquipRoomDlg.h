#pragma once

#include "platform/Result.h"

#include <QDialog>
#include <QLineEdit>
#include <QStringList>

class QListWidget;
class QPushButton;

// The names of rooms that the user chooses from, wherever a product gets its room.
QStringList LoadRoomNames();
Result<> SaveRoomNames(const QStringList &names);

// Chooses one, and keeps the list of them.
class CEquipRoomDlg : public QDialog
{
    Q_OBJECT
public:
    // While a product gets its room, changes of the list are kept whichever way the dialog closes. Where the list
    // itself is edited, only with OK.
    enum class KeepList { Always, WithOk };
    explicit CEquipRoomDlg(const QString &room = {}, KeepList keep = KeepList::Always, QWidget *parent = nullptr);

    QString GetRoomName() const { return m_name->text(); }
    void done(int result) override;

private:
    void UpdateButtons();
    int RowOf(const QString &name) const; // in any case; -1 for none

    const KeepList m_keep;
    bool m_changed = false;
    QListWidget *m_list;
    QLineEdit *m_name;
    QPushButton *m_add, *m_change, *m_remove;
};
