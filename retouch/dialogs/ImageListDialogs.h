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

// All image windows by name, to bring one to the front, or to save or close several.
class CWindowsDlg : public QDialog
{
    Q_OBJECT
public:
    enum Wish { Activate, Save, Close };

    CWindowsDlg(const QStringList &titles, int front, QWidget *owner);

    Wish GetWish() const { return m_wish; }
    QList<int> GetChosen() const;

private:
    QListWidget *m_list;
    Wish m_wish = Activate;
};

} // namespace retouch
