/*
 * Offers a row of captioned pictures of which one can be marked, and a palette that opens below a
 * widget. The button group holds the choice and the map finds a picture by its value. Clicks reach
 * the owner through the chosen signal; Select marks without it.
 */
#include "editor/dialogs/properties/PictureChoices.h"

#include "common/ColorButton.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/PictureBox.h"

#include <QButtonGroup>
#include <QHBoxLayout>

PictureChoices::PictureChoices(QWidget *parent)
    : QWidget(parent), m_row(new QHBoxLayout(this)), m_group(new QButtonGroup(this))
{
    m_row->setContentsMargins(0, 0, 0, 0);
    m_row->setSpacing(Space::around);
    m_row->addStretch();
    connect(m_group, &QButtonGroup::idClicked, this, &PictureChoices::chosen);
}

CBmpStatic *PictureChoices::AddChoice(int value, const QString &caption)
{
    auto *picture = new CBmpStatic;
    auto *label = MakeLabel(caption, picture);
    // The last entry of the row is the stretch, so a picture goes in before it: the first at index
    // 0, the second at index 1.
    m_row->insertLayout(m_row->count() - 1, InColumn({label, picture}, Space::inside));
    m_group->addButton(picture, value);
    m_pictures.insert(value, picture);
    return picture;
}

void PictureChoices::Select(std::optional<int> value)
{
    // An exclusive group does not let its checked button be unchecked, so marking none needs this
    // off for a moment.
    m_group->setExclusive(false);
    for (auto [key, picture] : m_pictures.asKeyValueRange())
        picture->SetState(key == value);
    m_group->setExclusive(true);
}

std::optional<int> PictureChoices::GetSelected() const
{
    // Asked by button, since checkedId() alone would give -1 for none.
    return m_group->checkedButton() ? std::optional(m_group->checkedId()) : std::nullopt;
}

void PickColor(QWidget *below, const QColor &present, const QList<QColor> &documentColors,
               const std::function<void(const QColor &)> &picked, std::optional<QPoint> at)
{
    auto *popup = new CColorPopupEx(below);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    popup->SetDocumentColors(documentColors);
    popup->SetColor(present);
    QObject::connect(popup, &CColorPopupEx::colorChosen, below, picked);
    popup->popup(below->mapToGlobal(at.value_or(QPoint(0, below->height()))));
}
