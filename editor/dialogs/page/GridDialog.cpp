/*
 * Lets the user choose how the grid of a page looks, with a small drawn sample for each kind. The
 * constructor copies the given grid into m_grid first, since the methods that build the groups
 * read their starting values from it. EnableLines then decides which line fields apply to the
 * chosen kind. GetGrid starts from the copy and overwrites what the controls hold, using the
 * enabled state of the width fields to decide whether they count.
 */
#include "editor/dialogs/page/GridDialog.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QButtonGroup>
#include <QLabel>
#include <QPainter>
#include <QRadioButton>

using namespace Qt::StringLiterals;

namespace {

// Order in this table does not set the place on screen: MakeKinds takes both the button id and the
// column from the style value.
constexpr struct
{
    GridStyle style;
    const char16_t *caption;
} kinds[] = {{GridStyle::Points, u"点:"},
             {GridStyle::DottedLines, u"破線:"},
             {GridStyle::Lines, u"方眼:"},
             {GridStyle::LinesWithHalves, u"方眼分割:"}};

QPixmap sample(GridStyle style, double ratio)
{
    constexpr int side = 72, step = 18;
    QPixmap pixmap(QSize(side, side) * ratio);
    pixmap.setDevicePixelRatio(ratio);
    pixmap.fill(Qt::white);
    QPainter painter(&pixmap);
    const LookColours &look = lookColours();
    // The lines lie at 9, 27, 45 and 63, half a step in from the edge, so the sample looks cut
    // from a larger grid. The halves follow 9 further on, at 18, 36 and 54; the one at 72 falls
    // outside the pixmap.
    for (int at = step / 2; at < side; at += step) {
        if (style == GridStyle::Points) {
            for (int y = step / 2; y < side; y += step)
                painter.fillRect(at, y, 2, 2, look.iconLine);
            continue;
        }
        if (style == GridStyle::LinesWithHalves) {
            painter.setPen(QPen(look.line, 1));
            painter.drawLine(at + step / 2, 0, at + step / 2, side);
            painter.drawLine(0, at + step / 2, side, at + step / 2);
        }
        painter.setPen(QPen(look.softText, 1, style == GridStyle::DottedLines ? Qt::DotLine : Qt::SolidLine));
        painter.drawLine(at, 0, at, side);
        painter.drawLine(0, at, side, at);
    }
    painter.setPen(look.line);
    // Drawn last to cover the ends of the lines. A rectangle outlined with a one-pixel pen reaches
    // one pixel beyond its width, hence side - 1.
    painter.drawRect(0, 0, side - 1, side - 1);
    return pixmap;
}

CNumEdit *makeLength(double value)
{
    auto *edit = new CNumEdit({0.1, 1000, 1, u"0.1から1000までの数値を入力してください!"_s}, u"mm"_s);
    edit->SetValueClamped(value);
    edit->setMinimumWidth(96);
    return edit;
}

} // namespace

CViewDialog::CViewDialog(const PageGrid &grid, bool allPages, QWidget *parent) : CDialog2(parent), m_grid(grid)
{
    setWindowTitle(u"グリッド"_s);
    m_printed = new QCheckBox(u"印刷に反映させる"_s);
    m_printed->setChecked(grid.printed);
    m_allPages = new QCheckBox(u"全ページに反映させる"_s);
    m_allPages->setChecked(allPages);

    // The braces are evaluated from left to right, so all fields exist once this statement is
    // done. EnableLines needs the kind buttons and both width fields and can only follow it.
    MakeColumn(this, {MakeKinds(), InRow({MakeSpacings(), MakeLines()}, Space::around),
                      InColumn({m_printed, m_allPages}, Space::rows), MakeOkCancel(this)})
        ->setSizeConstraint(QLayout::SetFixedSize);
    EnableLines();
}

QWidget *CViewDialog::MakeKinds()
{
    auto *group = new QGroupBox(u"種類"_s);
    auto *grid = new QGridLayout(group);
    grid->setHorizontalSpacing(Space::around);
    m_kind = new QButtonGroup(this);
    for (const auto &kind : kinds) {
        auto *button = new QRadioButton(QString::fromUtf16(kind.caption));
        button->setChecked(m_grid.style == kind.style);
        m_kind->addButton(button, int(kind.style));
        auto *picture = new QLabel;
        picture->setPixmap(sample(kind.style, devicePixelRatioF()));
        grid->addWidget(button, 0, int(kind.style));
        grid->addWidget(picture, 1, int(kind.style));
    }
    // Clicks alone arrive here; the state at opening comes from the call at the end of the
    // constructor.
    connect(m_kind, &QButtonGroup::idClicked, this, &CViewDialog::EnableLines);
    return group;
}

QWidget *CViewDialog::MakeSpacings()
{
    m_spacingX = makeLength(m_grid.spacingX);
    m_spacingY = makeLength(m_grid.spacingY);
    m_color = new CColorItemButton;
    m_color->SetColor(m_grid.color);
    return MakeFieldGroup(u"間隔"_s, {{u"横:"_s, m_spacingX}, {u"縦:"_s, m_spacingY}, {u"グリッド色:"_s, m_color}});
}

QWidget *CViewDialog::MakeLines()
{
    m_lineWidth = makeLength(m_grid.lineWidth);
    m_divisionWidth = makeLength(m_grid.divisionWidth);
    m_divisionColor = new CColorItemButton;
    m_divisionColor->SetColor(m_grid.divisionColor);
    return MakeFieldGroup(
        u"線幅"_s, {{u"グリッド:"_s, m_lineWidth}, {u"分割線:"_s, m_divisionWidth}, {u"分割線色:"_s, m_divisionColor}});
}

// More than looks depends on this: GetGrid leaves out the widths that are disabled here. Points
// and dotted lines use neither width, plain lines the first, divided lines both.
void CViewDialog::EnableLines()
{
    const auto style = GridStyle(m_kind->checkedId());
    m_lineWidth->setEnabled(style == GridStyle::Lines || style == GridStyle::LinesWithHalves);
    m_divisionWidth->setEnabled(style == GridStyle::LinesWithHalves);
    m_divisionColor->setEnabled(style == GridStyle::LinesWithHalves);
}

PageGrid CViewDialog::GetGrid() const
{
    // Starting from the copy keeps whatever this dialog has no control for.
    PageGrid grid = m_grid;
    grid.style = GridStyle(m_kind->checkedId());
    grid.printed = m_printed->isChecked();
    grid.color = m_color->GetColor();
    // Taken for every kind, unlike the widths: a division colour changed before going back to
    // another kind is kept, a division width is not.
    grid.divisionColor = m_divisionColor->GetColor();
    grid.spacingX = m_spacingX->GetValue();
    grid.spacingY = m_spacingY->GetValue();
    // Widths of lines that this kind of grid does not draw stay as they are.
    if (m_lineWidth->isEnabled())
        grid.lineWidth = m_lineWidth->GetValue();
    if (m_divisionWidth->isEnabled())
        grid.divisionWidth = m_divisionWidth->GetValue();
    return grid;
}
