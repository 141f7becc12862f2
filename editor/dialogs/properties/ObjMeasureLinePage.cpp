/*
 * Edits how dimension lines are marked and led out to what they measure. The two button groups use
 * 1 for yes and 0 for no, and the mark styles are indexed by filled or not, which is how
 * LoadProperties and StoreProperties translate between controls and flags. The choice of a style
 * is enabled only while marks are on.
 */
#include "editor/dialogs/properties/ObjMeasureLinePage.h"

#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/NumEdit.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

CImageComboBox *makeMarkStyles()
{
    auto *combo = new CImageComboBox;
    // The order gives the index: 0 is the open circle and 1 the filled one, matching
    // int(*info.dotsFilled).
    for (const auto &[filled, name] : {std::pair{false, u"白丸"_s}, {true, u"黒丸"_s}}) {
        combo->AddDrawing(
            [filled](QPainter &painter, const QRectF &place, const QColor &ink) {
                const double middle = place.center().y();
                painter.setRenderHint(QPainter::Antialiasing);
                painter.setPen(ink);
                // Drawn before the circle, which covers its end: with a right edge of 40 the line
                // stops at 36 and the circle spans 31.5 to 38.5.
                painter.drawLine(QPointF(place.left(), middle), QPointF(place.right() - 4, middle));
                painter.setBrush(filled ? ink : QColor(Qt::white));
                painter.drawEllipse(QPointF(place.right() - 5, middle), 3.5, 3.5);
            },
            name);
    }
    return combo;
}

} // namespace

CObjMeasureLinePage::CObjMeasureLinePage(const ObjPageOptions &, QWidget *parent)
    : CObjPropPage(parent), m_marks(new QButtonGroup(this)), m_leaders(new QButtonGroup(this)),
      m_markStyle(makeMarkStyles()), m_length(MakeNumber(-5000, 5000, u"mm"_s)),
      m_toBase(MakeNumber(-5000, 5000, u"mm"_s)), m_toValue(MakeNumber(-5000, 5000, u"mm"_s))
{
    auto *marks = new QGroupBox(u"マーク"_s);
    auto *markForm = new QFormLayout(marks);
    markForm->addRow(MakeRadioRow(m_marks, {{1, u"有"_s}, {0, u"無"_s}}));
    markForm->addRow(u"種類:"_s, m_markStyle);
    connect(m_marks, &QButtonGroup::idToggled, this, &CObjMeasureLinePage::UpdateControlStates);

    auto *leaders = new QGroupBox(u"引出線"_s);
    auto *leaderForm = new QFormLayout(leaders);
    leaderForm->addRow(MakeRadioRow(m_leaders, {{1, u"有"_s}, {0, u"無"_s}}));
    leaderForm->addRow(u"引出線の長さ:"_s, m_length);
    leaderForm->addRow(u"引出線と基準線との距離:"_s, m_toBase);
    leaderForm->addRow(u"引出線と寸法値との距離:"_s, m_toValue);

    MakeColumn(this, {{marks, 0, Qt::AlignLeft}, {leaders, 0, Qt::AlignLeft}, {}});
}

void CObjMeasureLinePage::LoadProperties(const PROPINFO &info)
{
    SelectButton(*m_marks, info.dotsShown);
    SelectButton(*m_leaders, info.extensionsShown);
    m_markStyle->setCurrentIndex(info.dotsFilled ? int(*info.dotsFilled) : -1);
    ShowNumber(m_length, info.extension);
    ShowNumber(m_toBase, info.lineDistance);
    ShowNumber(m_toValue, info.textGap);
    // Needed although the buttons signal their toggles: loading may leave the same button checked,
    // and then no signal comes.
    UpdateControlStates();
}

void CObjMeasureLinePage::StoreProperties(PROPINFO &info) const
{
    // With no button checked checkedId is -1, which would be stored as "no marks" for objects that
    // differ; hence the test first.
    if (m_marks->checkedButton())
        info.dotsShown = m_marks->checkedId() == 1;
    if (m_leaders->checkedButton())
        info.extensionsShown = m_leaders->checkedId() == 1;
    if (m_markStyle->currentIndex() >= 0)
        info.dotsFilled = m_markStyle->currentIndex() == 1;
    TakeNumber(m_length, info.extension);
    TakeNumber(m_toBase, info.lineDistance);
    TakeNumber(m_toValue, info.textGap);
}

void CObjMeasureLinePage::UpdateControlStates()
{
    m_markStyle->setEnabled(m_marks->checkedId() == 1);
}
