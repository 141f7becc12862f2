#include "editor/equipment/placing/MarkSelectDlg.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Labels.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/NumberFields.h"
#include "editor/dialogs/properties/EquipMarkPage.h"
#include "editor/equipment/placing/ProductPlacement.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

CMarkSelectDlg::CMarkSelectDlg(const CEquipInfo &mark, const CMarkInfoTbl &sizes, const QString &category,
                               QWidget *parent)
    : CDialog2(parent), m_given(mark), m_page(new CEquipMarkPage({})), m_color(new CColorItemButton),
      m_fit(new QCheckBox(u"自動調整(&J)"_s))
{
    setWindowTitle(u"マークの選択"_s);
    m_color->SetColor(fromColorRef(mark.markColour));
    m_fit->setChecked(mark.flags & CEquipInfo::FitsSize);
    m_fit->setToolTip(u"マークが重ならない大きさにします。"_s);

    auto *head = new QHBoxLayout;
    head->addWidget(new QLabel(u"マークを選択して下さい"_s), 1);
    head->addWidget(new QLabel(u"色:"_s));
    head->addWidget(m_color);
    auto *foot = new QHBoxLayout;
    foot->addWidget(m_fit, 1);
    foot->addWidget(MakeOkCancel(this));
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    column->setSpacing(Space::rows);
    column->addLayout(head);
    m_page->layout()->setContentsMargins(0, 0, 0, 0);
    column->addWidget(m_page, 1);
    column->addLayout(foot);
    m_page->ShowNames();

    PROPINFO info;
    info.markSizes = sizes;
    info.mark = {.number = std::max(mark.markNumber, 0),
                 .width = mark.markWidth,
                 .height = mark.markHeight,
                 .lineWidth = mark.markLineWidth,
                 .angle = mark.markAngle,
                 .color = {}};
    m_page->LoadProperties(info);
    if (mark.markNumber > 0 || category.isEmpty())
        return;
    for (int i = 0; i < EquipMark::categoryCount - 1; ++i) {
        if (category.contains(EquipMark::GetMarkCategoryName(i))) {
            m_page->ShowCategory(i);
            break;
        }
    }
}

void CMarkSelectDlg::SetColors(const QList<QColor> &palette)
{
    m_color->SetPalette(palette);
}

CEquipInfo CMarkSelectDlg::GetMark() const
{
    PROPINFO info;
    m_page->StoreProperties(info);
    CEquipInfo mark = m_given;
    mark.markNumber = info.mark.number.value_or(mark.markNumber);
    mark.markWidth = info.mark.width.value_or(mark.markWidth);
    mark.markHeight = info.mark.height.value_or(mark.markHeight);
    mark.markLineWidth = info.mark.lineWidth.value_or(mark.markLineWidth);
    mark.markAngle = info.mark.angle.value_or(mark.markAngle);
    mark.markColour = toColorRef(m_color->GetColor());
    mark.flags = quint8(m_fit->isChecked() ? mark.flags | CEquipInfo::FitsSize : mark.flags & ~CEquipInfo::FitsSize);
    return mark;
}

CEquipAddItemDlg::CEquipAddItemDlg(Mode mode, QWidget *parent) : CDialog2(parent), m_count(new CNumEdit)
{
    setWindowTitle(mode == Pieces ? u"数量追加"_s : u"セット商品の追加"_s);
    m_count->SetDecimals(0);
    m_count->SetRange(1, 99);
    m_count->SetStep(1);
    m_count->SetValue(1);
    m_count->selectAll(); // typing replaces it
    m_count->SetMessage(u"1から99までの整数を入力してください!"_s);
    auto *label = MakeLabel(mode == Pieces ? u"追加商品数:"_s : u"追加セット数(&S):"_s, m_count);
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::rows);
    row->addWidget(label);
    row->addWidget(m_count);
    if (mode == Sets)
        row->addWidget(new QLabel(u"セット"_s));
    row->addStretch();
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    column->setSpacing(Space::around);
    column->addLayout(row);
    column->addWidget(MakeOkCancel(this));
}

int CEquipAddItemDlg::GetCount() const
{
    return m_count->GetInt();
}

CSetQuantitiesDlg::CSetQuantitiesDlg(const QStringList &products, const QList<int> &pieces, QWidget *parent)
    : CDialog2(parent)
{
    setWindowTitle(u"セットの数量"_s);
    auto *form = new QFormLayout;
    form->setHorizontalSpacing(Space::around);
    form->setVerticalSpacing(Space::rows);
    for (qsizetype i = 0; i < products.size(); ++i) {
        CNumEdit *field = MakeNumber(1, mostMarks, u"個"_s);
        field->SetDecimals(0);
        field->SetValue(pieces[i]);
        form->addRow(products[i], field);
        m_pieces += field;
    }
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    column->setSpacing(Space::around);
    column->addWidget(MakeSoft(new QLabel(u"1セットに含まれる数:"_s)));
    column->addLayout(form);
    column->addWidget(MakeOkCancel(this));
}

QList<int> CSetQuantitiesDlg::GetPieces() const
{
    QList<int> pieces;
    for (const CNumEdit *field : m_pieces)
        pieces += field->GetInt();
    return pieces;
}
