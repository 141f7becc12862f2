/*
 * Three dialogs that ask for a mark, for a number to add, and for the pieces in a set. The mark
 * dialog passes its data through a PROPINFO: the constructor loads the page from it, and GetMark
 * stores the page into a fresh one and applies that to a copy of the mark it was given. The other
 * two read their number fields directly.
 */
#include "editor/equipment/placing/MarkSelectDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Labels.h"
#include "common/NumberFields.h"
#include "editor/dialogs/properties/EquipMarkPage.h"
#include "editor/equipment/placing/ProductPlacement.h"

#include <QCheckBox>

using namespace Qt::StringLiterals;

CMarkSelectDlg::CMarkSelectDlg(const CEquipInfo &mark, const CMarkInfoTbl &sizes, const QList<QColor> &colors,
                               const QString &category, QWidget *parent)
    : CDialog2(parent), m_given(mark), m_page(new CEquipMarkPage({})), m_color(new CColorItemButton),
      m_fit(new QCheckBox(u"自動調整(&J)"_s))
{
    setWindowTitle(u"マークの選択"_s);
    m_color->SetPalette(colors);
    m_color->SetColor(fromColorRef(mark.markColour));
    m_fit->setChecked(mark.flags & CEquipInfo::FitsSize);
    m_fit->setToolTip(u"マークが重ならない大きさにします。"_s);

    InColumn(this, {InRow({{new QLabel(u"マークを選択して下さい"_s), 1}, new QLabel(u"色:"_s), m_color}),
                    {m_page, 1},
                    InRow({{m_fit, 1}, MakeOkCancel(this)})});
    m_page->ShowNames();

    PROPINFO info;
    info.markSizes = sizes;
    info.mark = PROPINFO::MarkFields::Of(mark);
    m_page->LoadProperties(info);
    // A mark already chosen keeps the page as loaded; a category is only sought for a new one.
    if (mark.markNumber > 0 || category.isEmpty())
        return;
    // The last category is not tried, and the first whose name occurs in the text wins.
    for (int i = 0; i < EquipMark::categoryCount - 1; ++i) {
        if (category.contains(EquipMark::GetMarkCategoryName(i))) {
            m_page->ShowCategory(i);
            break;
        }
    }
}

CEquipInfo CMarkSelectDlg::GetMark() const
{
    PROPINFO info;
    m_page->StoreProperties(info);
    // Starting from the given mark keeps whatever the page and the fields here don't set.
    CEquipInfo mark = m_given;
    info.mark.ApplyTo(mark);
    mark.markColour = toColorRef(m_color->GetColor());
    // Only the one bit changes; the cast is needed because the bit operators widen to int.
    mark.flags = quint8(m_fit->isChecked() ? mark.flags | CEquipInfo::FitsSize : mark.flags & ~CEquipInfo::FitsSize);
    return mark;
}

CEquipAddItemDlg::CEquipAddItemDlg(Mode mode, QWidget *parent) : CDialog2(parent)
{
    setWindowTitle(mode == Pieces ? u"数量追加"_s : u"セット商品の追加"_s);
    m_count = new CNumEdit({1, 99, 0, u"1から99までの整数を入力してください!"_s},
                           mode == Sets ? u"セット"_s : QString());
    m_count->SetValue(1);
    // Must follow SetValue, so that the 1 is what gets selected.
    m_count->selectAll(); // typing replaces it
    MakeForm(this)->addRow(mode == Pieces ? u"追加商品数:"_s : u"追加セット数(&S):"_s, m_count);
}

CSetQuantitiesDlg::CSetQuantitiesDlg(const QStringList &products, const QList<int> &pieces, QWidget *parent)
    : CDialog2(parent)
{
    setWindowTitle(u"セットの数量"_s);
    QFormLayout *form = MakeForm(this);
    form->addRow(MakeSoft(new QLabel(u"1セットに含まれる数:"_s)));
    // Needs a number in pieces for each product. The fields are kept in this order, so GetPieces
    // answers in the order of the products.
    for (qsizetype i = 0; i < products.size(); ++i) {
        CNumEdit *field = MakeNumber(1, mostMarks, u"個"_s, 0);
        field->SetValue(pieces[i]);
        form->addRow(products[i], field);
        m_pieces += field;
    }
}

QList<int> CSetQuantitiesDlg::GetPieces() const
{
    QList<int> pieces;
    for (const CNumEdit *field : m_pieces)
        pieces += field->GetInt();
    return pieces;
}
