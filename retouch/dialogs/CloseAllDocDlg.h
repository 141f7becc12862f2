#pragma once

#include <QDialog>

class QListWidget;

namespace retouch {

// Lists the changed images when all are to be closed; the ticked ones are saved before.
class CCloseAllDocDlg : public QDialog
{
    Q_OBJECT
public:
    CCloseAllDocDlg(const QStringList &titles, QWidget *owner);

    QList<int> GetSaved() const; // places in the list of titles

private:
    QListWidget *m_list;
    bool m_discard = false;
};

} // namespace retouch
