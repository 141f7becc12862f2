#pragma once

#include "common/ListCtrlEx.h"

#include <QDialog>
#include <QPointer>
#include <QTimer>

class CDrawDoc;
class CDrawView;
class QComboBox;
class QLabel;

// Products as rows. Those of a set are carried together.
class CEquipInfoList : public CDragChangeListCtrl
{
    Q_OBJECT
public:
    using CDragChangeListCtrl::CDragChangeListCtrl;

protected:
    void startDrag(Qt::DropActions actions) override;
};

// "商品情報": the products of a page or of the whole board with their prices and sums, beside the board that is in
// front. The order of the rows is that of every other list of them; the user gives it here.
class CEquipInfoDlg : public QDialog
{
    Q_OBJECT
public:
    explicit CEquipInfoDlg(QWidget *parent = nullptr);
    ~CEquipInfoDlg() override;

    void ShowDocument(CDrawView *view); // null: no board

private:
    void Refresh();
    void FillPages();
    void FillList();
    void StoreFrameOrder(); // as the rows stand now
    CDrawDoc *ShownPage() const;

    QPointer<CDrawView> m_view;
    QComboBox *m_pages;
    CEquipInfoList *m_list;
    QLabel *m_hint, *m_quantity, *m_withoutTax, *m_withTax;
    QTimer m_refresh;
};
