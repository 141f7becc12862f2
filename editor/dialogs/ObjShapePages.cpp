/*
 * Two pages of the property sheet: the number of corners of a polygon and the side on which a
 * corner is folded. LoadProperties fills the controls from a PROPINFO, and StoreProperties writes
 * back only where a control holds an answer, so a value that was unknown and left alone stays out.
 */
#include "editor/dialogs/ObjShapePages.h"

#include "common/Look.h"
#include "common/NumEdit.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QRadioButton>

using namespace Qt::StringLiterals;

CObjPolygonPage::CObjPolygonPage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_corners(MakeNumber(3, 20, u"個"_s, 0))
{
    auto *form = new QFormLayout(this);
    form->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    form->addRow(u"角数(&N):"_s, m_corners);
}

void CObjPolygonPage::LoadProperties(const PROPINFO &info)
{
    ShowNumber(m_corners, info.vertices);
}

void CObjPolygonPage::StoreProperties(PROPINFO &info) const
{
    if (const std::optional<double> corners = ReadNumber(m_corners))
        info.vertices = qRound(*corners);
}

CObjFoldPage::CObjFoldPage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_side(new QButtonGroup(this))
{
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    column->setSpacing(Space::rows);
    for (const auto &[side, caption] : {std::pair{0, u"左折れ"_s}, {1, u"右折れ"_s}}) {
        auto *button = new QRadioButton(caption);
        m_side->addButton(button, side);
        column->addWidget(button);
    }
    column->addStretch();
}

void CObjFoldPage::LoadProperties(const PROPINFO &info)
{
    // Folds 6 and 7 are a second form of 0 and 1, remembered here because the buttons show only
    // the side. A fold of 7 checks the right button; choosing the left one then stores 0 + 6 = 6.
    m_form = info.fold == 6 || info.fold == 7 ? 6 : 0;
    // An exclusive group does not let its checked button be unchecked, which is needed when the
    // fold is unknown and neither side may be shown.
    m_side->setExclusive(false);
    for (QAbstractButton *button : m_side->buttons())
        button->setChecked(info.fold && m_side->id(button) == (*info.fold == 1 || *info.fold == 7 ? 1 : 0));
    m_side->setExclusive(true);
}

void CObjFoldPage::StoreProperties(PROPINFO &info) const
{
    if (m_side->checkedButton())
        info.fold = m_side->checkedId() + m_form;
}
