#pragma once

#include <QButtonGroup>
#include <QDialog>

class CDrawView;

// "自動修復": which frames get their captions and lines into order again.
class CEquipRepareDlg : public QDialog
{
    Q_OBJECT
public:
    enum Scope { Selected, ThisPage, AllPages };
    explicit CEquipRepareDlg(const CDrawView &view, QWidget *parent = nullptr);
    Scope GetScope() const { return Scope(m_scopes->checkedId()); }
    int exec() override; // a board without such frames is told and counts as cancelled

private:
    QButtonGroup *m_scopes;
};
