#include "editor/dialogs/properties/ObjShapePages.h"

#include "common/DialogParts.h"
#include "common/NumEdit.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QRadioButton>
#include <QtMath>

using namespace Qt::StringLiterals;

CObjPolygonPage::CObjPolygonPage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_corners(MakeNumber(3, 20, u"個"_s, 0))
{
    auto *form = new QFormLayout(this);
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    form->addRow(u"角数(&N):"_s, m_corners);
}

void CObjPolygonPage::LoadProperties(const PROPINFO &info)
{
    ShowNumber(m_corners, info.vertices);
}

void CObjPolygonPage::StoreProperties(PROPINFO &info) const
{
    TakeNumber(m_corners, info.vertices);
}

CObjFoldPage::CObjFoldPage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_side(new QButtonGroup(this))
{
    auto *column = new QVBoxLayout(this);
    for (const auto &[side, caption] : {std::pair{0, u"左折れ"_s}, {1, u"右折れ"_s}}) {
        auto *button = new QRadioButton(caption);
        m_side->addButton(button, side);
        column->addWidget(button);
    }
    column->addStretch();
}

void CObjFoldPage::LoadProperties(const PROPINFO &info)
{
    m_form = info.fold == 6 || info.fold == 7 ? 6 : 0;
    SelectButton(*m_side, info.fold ? std::optional(*info.fold == 1 || *info.fold == 7 ? 1 : 0) : std::nullopt);
}

void CObjFoldPage::StoreProperties(PROPINFO &info) const
{
    if (m_side->checkedButton())
        info.fold = m_side->checkedId() + m_form;
}

CObjSlantPage::CObjSlantPage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_y(MakeNumber(-89, 89, u"度"_s)), m_x(MakeNumber(-89, 89, u"度"_s))
{
    auto *form = new QFormLayout(this);
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    form->addRow(u"Ｙ方向の変形角度(&Y):"_s, m_y);
    form->addRow(u"Ｘ方向の変形角度(&X):"_s, m_x);
}

// Objects keep factors. A positive X leans the top to the right, a positive Y lets the right side sink.
void CObjSlantPage::LoadProperties(const PROPINFO &info)
{
    const auto degrees = [](const std::optional<double> &factor, int sign) {
        return factor ? std::optional(sign * qRadiansToDegrees(std::atan(*factor))) : std::nullopt;
    };
    ShowNumber(m_y, degrees(info.slantY, 1));
    ShowNumber(m_x, degrees(info.slantX, -1));
}

void CObjSlantPage::StoreProperties(PROPINFO &info) const
{
    if (const std::optional<double> angle = ReadNumber(m_y))
        info.slantY = std::tan(qDegreesToRadians(*angle));
    if (const std::optional<double> angle = ReadNumber(m_x))
        info.slantX = -std::tan(qDegreesToRadians(*angle));
}
