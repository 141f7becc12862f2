/*
 * Shows mark colours in one of two modes, which IsForAll decides. For all, numbered buttons edit
 * the colour list itself; for one frame, cells and an extra button choose a single colour, and
 * listed colours that are taken for the same mark are disabled. LoadProperties fills m_chosen and
 * m_mark, showEvent reads the mark again from the mark page, and UpdateUsableColors brings the
 * controls in line with both.
 */
#include "editor/dialogs/properties/IGCombinePage.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/PictureBox.h"
#include "editor/dialogs/properties/EquipMarkPage.h"

#include <QGridLayout>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
constexpr int cellsPerRow = 4;
}

CIGCombinePage::CIGCombinePage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options)
{
    auto *grid = new QGridLayout(this);
    int place = 0;
    const auto add = [&](const QString &caption, QWidget *cell) {
        auto *label = MakeLabel(caption, cell);
        label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        // Each cell takes two grid columns, label and control: place 5 goes to row 1, columns 2
        // and 3.
        grid->addWidget(label, place / cellsPerRow, place % cellsPerRow * 2);
        grid->addWidget(cell, place / cellsPerRow, place % cellsPerRow * 2 + 1);
        ++place;
    };
    for (const QColor &color : options.markColors) {
        const QString number = QString::number(place + 1);
        if (IsForAll()) {
            m_list += new CColorItemButton;
            add(number, m_list.last());
            continue;
        }
        auto *cell = new CBmpStatic;
        cell->SetColor(color);
        connect(cell, &QAbstractButton::clicked, this, [this, color] { Choose(color); });
        m_cells += cell;
        add(number, cell);
    }
    if (!IsForAll()) {
        m_other = new CColorItemButton;
        connect(m_other, &CColorItemButton::colorChosen, this, &CIGCombinePage::Choose);
        add(u"その他"_s, m_other);
    }
    grid->setColumnStretch(cellsPerRow * 2, 1);
    grid->setRowStretch(grid->rowCount(), 1);
}

void CIGCombinePage::LoadProperties(const PROPINFO &info)
{
    // A list shorter than the row of buttons gives an invalid QColor for the rest.
    for (qsizetype i = 0; i < m_list.size(); ++i)
        m_list[i]->SetColor(info.markColors.value_or(m_options.markColors).value(i));
    m_chosen = info.mark.color;
    m_mark = info.mark.number;
    UpdateUsableColors();
}

void CIGCombinePage::StoreProperties(PROPINFO &info) const
{
    if (m_chosen)
        info.mark.color = m_chosen;
    if (m_list.isEmpty())
        return;
    info.markColors.emplace();
    for (const CColorItemButton *button : m_list)
        info.markColors->append(button->GetColor());
}

// Another mark may have been chosen on its page meanwhile.
void CIGCombinePage::showEvent(QShowEvent *event)
{
    // Without a mark page in this window, the loaded mark stays.
    if (const auto *marks = window()->findChild<CEquipMarkPage *>())
        m_mark = marks->GetMark();
    // This may change m_chosen, so it has to come before the cells are updated.
    LeaveTakenColor();
    UpdateUsableColors();
    CObjPropPage::showEvent(event);
}

void CIGCombinePage::Choose(const QColor &color)
{
    m_chosen = color;
    UpdateUsableColors();
}

// Another frame with this mark has the colour already: the next free one of the list takes its place.
void CIGCombinePage::LeaveTakenColor()
{
    const QList<QColor> &colors = m_options.markColors, taken = m_options.takenMarkColors.value(m_mark.value_or(0));
    // A colour that is not in the list, as the extra button can give, is never replaced.
    if (IsForAll() || !m_chosen || !taken.contains(*m_chosen) || !colors.contains(*m_chosen))
        return;
    // The search runs from the chosen colour to the end of the list: with A, B, C and both A and B
    // taken, A becomes C. If none is free there, the choice stays.
    const auto next = std::find_if(colors.begin() + colors.indexOf(*m_chosen), colors.end(),
                                   [&](const QColor &color) { return !taken.contains(color); });
    if (next != colors.end())
        m_chosen = *next;
}

void CIGCombinePage::UpdateUsableColors()
{
    if (IsForAll())
        return;
    const QList<QColor> taken = m_options.takenMarkColors.value(m_mark.value_or(0));
    bool listed = false;
    for (qsizetype i = 0; i < m_cells.size(); ++i) {
        const QColor &color = m_options.markColors[i];
        // The chosen colour stays enabled even if it is taken.
        m_cells[i]->setEnabled(color == m_chosen || !taken.contains(color));
        m_cells[i]->setCheckable(true);
        m_cells[i]->SetState(color == m_chosen);
        listed = listed || color == m_chosen;
    }
    // The extra button shows the choice only when no cell does; otherwise it is white.
    m_other->SetColor(m_chosen && !listed ? *m_chosen : QColor(Qt::white));
}
