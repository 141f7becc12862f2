/*
 * Shows the line attributes of a record and writes back what its controls say. LoadProperties
 * fills the controls, and StoreProperties skips a control that is empty, so attributes in which
 * objects differ stay unset. Choosing a line opens the colour picker, whose answer arrives in
 * SetColor; ShowKind and SetColor both emit changed. Derived pages can add rows to the form or
 * hide some of it.
 */
#include "editor/dialogs/properties/ObjLinePage.h"

#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/PictureBox.h"
#include "editor/dialogs/properties/PictureChoices.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// Loading multiplies by this and storing divides, so a lineWidth of 10 is shown as 3.514 mm and
// comes back as 10.
constexpr double mmPerPoint = 0.3514; // of line widths

} // namespace

CObjLinePage::CObjLinePage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_kind(new PictureChoices), m_details(new QWidget),
      m_form(new QFormLayout(m_details)), m_width(new CLineWidthCombo), m_style(new CLineStyleCombo),
      m_ends(new CLineTermCombo), m_transparent(new QCheckBox(u"半透明(&R)"_s))
{
    m_kind->AddChoice(NoLine, u"線なし(&N):"_s)->SetBitmap(MakeNonePicture({128, 88}));
    m_kind->AddChoice(Line, u"カラー(&C):"_s);
    connect(m_kind, &PictureChoices::chosen, this, &CObjLinePage::OnSelectLineKind);

    m_form->setContentsMargins(0, 0, 0, 0);
    AddDetail(u"線幅(&W):"_s, m_width, u"mm"_s);
    m_form->addRow(u"線種(&S):"_s, m_style);
    m_form->addRow(u"端点タイプ(&T):"_s, m_ends);
    m_form->addRow(QString(), m_transparent);
    m_transparent->setVisible(options.lineTransparency);
    for (QWidget *field : std::initializer_list<QWidget *>{m_width, m_style, m_ends})
        field->setFixedWidth(140);

    // Hidden details still take up their room, so the page does not jump when the kind changes.
    QSizePolicy keepsItsPlace = m_details->sizePolicy();
    keepsItsPlace.setRetainSizeWhenHidden(true);
    m_details->setSizePolicy(keepsItsPlace);

    MakeColumn(this, {m_kind, m_details})->addStretch();
}

void CObjLinePage::AddDetail(const QString &label, QWidget *field, const QString &unit)
{
    if (unit.isEmpty())
        m_form->addRow(label, field);
    else
        m_form->addRow(MakeLabel(label, field), InRow({field, new QLabel(unit), {}}));
}

// Finds the row by comparing field widgets, so it works for a field added without a unit: with
// one, the row holds what InRow made and not the field.
void CObjLinePage::ShowOnlyDetail(QWidget *field)
{
    m_kind->hide();
    for (int row = 0; row < m_form->rowCount(); ++row)
        m_form->setRowVisible(row, m_form->itemAt(row, QFormLayout::FieldRole)->widget() == field);
    m_details->show();
}

void CObjLinePage::HideLineEnds()
{
    m_form->setRowVisible(m_ends, false);
}

void CObjLinePage::LoadProperties(const PROPINFO &info)
{
    SetColor(info.lineColor);
    m_kind->Select(info.lineOn ? std::optional(*info.lineOn ? int(Line) : int(NoLine)) : std::nullopt);
    m_width->SetValue(info.lineWidth ? std::optional(*info.lineWidth * mmPerPoint) : std::nullopt);
    m_style->setCurrentIndex(info.pen.dash.value_or(-1));
    m_ends->setCurrentIndex(info.pen.flatEnds ? int(*info.pen.flatEnds) : -1);
    ShowCheck(m_transparent, info.transparency ? std::optional(*info.transparency > 0) : std::nullopt);
    ShowKind();
}

void CObjLinePage::StoreProperties(PROPINFO &info) const
{
    const std::optional<int> kind = m_kind->GetSelected();
    if (kind)
        info.lineOn = *kind == Line;
    if (m_color)
        info.lineColor = m_color;
    // The details are stored whatever the kind, even while they are hidden.
    if (const std::optional<double> width = m_width->GetValue())
        info.lineWidth = *width / mmPerPoint;
    if (m_style->currentIndex() >= 0)
        info.pen.dash = m_style->currentIndex();
    if (m_ends->currentIndex() >= 0)
        info.pen.flatEnds = m_ends->currentIndex() == 1;
    // A transparency above 0 is shown as on and comes out as 50. A 30 still survives an untouched
    // box, since the sheet compares two records that both came from the controls.
    if (m_options.lineTransparency && m_transparent->checkState() != Qt::PartiallyChecked)
        info.transparency = m_transparent->isChecked() ? 50 : 0;
}

void CObjLinePage::OnSelectLineKind(int kind)
{
    ShowKind();
    if (kind == Line)
        PickColor(m_kind->GetPicture(Line), m_color.value_or(Qt::black), m_options.documentColors,
                  [this](const QColor &color) { SetColor(color); });
}

void CObjLinePage::ShowKind()
{
    // With no kind selected the comparison is false, so the details hide as they do for no line.
    m_details->setVisible(m_kind->GetSelected() == Line);
    emit changed();
}

void CObjLinePage::SetColor(const std::optional<QColor> &color)
{
    // An unknown colour stays unset here and is only painted as transparent; otherwise
    // StoreProperties would write transparent as a real colour.
    m_color = color;
    m_kind->GetPicture(Line)->SetColor(color.value_or(Qt::transparent));
    emit changed();
}
