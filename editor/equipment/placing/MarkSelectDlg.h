#pragma once

#include "common/Dialog2.h"
#include "common/NumEdit.h"
#include "editor/frames/EquipInfo.h"
#include "editor/frames/EquipMarks.h"

class CColorItemButton;
class CEquipMarkPage;
class QCheckBox;

// "マークの選択": which mark a piece of equipment gets, in which colour and size, and how it is turned.
class CMarkSelectDlg : public CDialog2
{
    Q_OBJECT
public:
    // While no mark is chosen, the category whose name stands in a text of the product comes first.
    CMarkSelectDlg(const CEquipInfo &mark, const CMarkInfoTbl &sizes, const QList<QColor> &colors,
                   const QString &category = {}, QWidget *parent = nullptr);
    CEquipInfo GetMark() const;

private:
    CEquipInfo m_given;
    CEquipMarkPage *m_page;
    CColorItemButton *m_color;
    QCheckBox *m_fit;
};

// How many pieces of each product belong to a set.
class CSetQuantitiesDlg : public CDialog2
{
    Q_OBJECT
public:
    CSetQuantitiesDlg(const QStringList &products, const QList<int> &pieces, QWidget *parent = nullptr);
    QList<int> GetPieces() const;

private:
    QList<class CNumEdit *> m_pieces;
};

// "数量追加", and how many sets more: one number.
class CEquipAddItemDlg : public CDialog2
{
    Q_OBJECT
public:
    enum Mode { Pieces, Sets };
    explicit CEquipAddItemDlg(Mode mode, QWidget *parent = nullptr);
    int GetCount() const { return m_count->GetInt(); }

private:
    CNumEdit *m_count;
};
