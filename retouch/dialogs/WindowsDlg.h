#pragma once

#include <QDialog>

class QListWidget;

namespace retouch {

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
