/*
 * Builds a grid of input controls from a list of parameter specs and turns their contents into a
 * ParamSet and back. The constructor picks a control for each spec and stores closures that read
 * it, write it and, for some kinds, check it. The other methods walk over these closures and need
 * not know which control is behind a field. Edits are passed on through the changed signal, except
 * while SetValues fills the controls, when m_filling holds them back.
 */
#include "retouch/dialogs/ParamPage.h"

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/Look.h"
#include "common/NameEdit.h"
#include "common/NumEdit.h"
#include "imaging/engine/ParamManager.h"
#include "retouch/dialogs/CurveBox.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QSlider>

using namespace engine;

namespace retouch {

namespace {

constexpr int numberWidth = 76;
constexpr int sliderSteps = 1000;

bool isNumber(ParamType type)
{
    // Asked only after colours, matrices, choices and fonts have been dealt with, so the rest is
    // either plain text or a number.
    return type != ParamType::Text && type != ParamType::Block && type != ParamType::Pointer;
}

// Five rows of five numbers.
QList<CNumEdit *> AddMatrix(QGridLayout &grid, int row)
{
    constexpr int side = 5, cellWidth = 56;
    auto *box = new QGridLayout;
    box->setSpacing(4);
    QList<CNumEdit *> cells;
    for (int i = 0; i < side * side; ++i) {
        auto *cell = new CNumEdit;
        cell->SetDecimals(2);
        cell->SetTrimZeros(true);
        cell->SetButtons(false);
        cell->SetRange(-9999, 9999);
        cell->setFixedWidth(cellWidth);
        // Row by row: cell 7 stands in row 1, column 2. Reading and writing the matrix rely on
        // this order.
        box->addWidget(cell, i / side, i % side);
        cells += cell;
    }
    grid.addLayout(box, row, 1, 1, 2, Qt::AlignLeft);
    return cells;
}

} // namespace

// The first form that fits a spec wins, so the order of the branches matters: a number with
// choices becomes a list or radio buttons and never reaches the number field at the end.
ParamPage::ParamPage(const QList<ParamSpec> &specs, const ParamSet &values, QWidget *parent) : QWidget(parent)
{
    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(Space::rows);
    grid->setVerticalSpacing(Space::rows);
    // Labels stand in column 0 and number fields in column 2; column 1, with the sliders, takes
    // the spare width.
    grid->setColumnStretch(1, 1);
    CurveBox *curves = nullptr;
    int curveCount = 0;
    const auto tell = [this] {
        if (!m_filling)
            emit changed();
    };
    for (const ParamSpec &spec : specs) {
        Field field{spec, {}, {}};
        // Taken before anything is added for this spec, so it is the row below those in use.
        const int row = grid->rowCount();
        if (spec.isSwitch) {
            auto *box = new QCheckBox(spec.label.in());
            grid->addWidget(box, row, 1, 1, 2);
            connect(box, &QCheckBox::toggled, this, tell);
            field.read = [box] { return int(box->isChecked()); };
            field.write = [box](const QVariant &value) { box->setChecked(value.toBool()); };
            m_fields += field;
            continue;
        }
        if (spec.form == ParamForm::Curve) { // all of them share one graph
            if (!curves) {
                curves = new CurveBox;
                grid->addWidget(curves, row, 0, 1, 3);
                connect(curves, &CurveBox::changed, this, tell);
            }
            // The place of this curve in the shared graph. The closures copy it, because
            // curveCount goes on counting.
            const int number = curveCount++;
            curves->AddCurve(spec.label.in());
            field.read = [curves, number] { return curves->GetText(number); };
            field.write = [curves, number](const QVariant &value) { curves->SetText(number, value.toString()); };
            m_fields += field;
            continue;
        }
        auto *label = new QLabel(spec.label.in() + u':');
        grid->addWidget(label, row, 0);
        if (spec.isColor) {
            auto *color = new CColorItemButton;
            label->setBuddy(color);
            grid->addWidget(color, row, 1, Qt::AlignLeft);
            connect(color, &CColorItemButton::colorChosen, this, tell);
            // rgb() has the alpha byte set to 255 on top; the mask removes it, so red is stored as
            // 0xff0000 and not as a negative int.
            field.read = [color] { return int(color->GetColor().rgb() & 0xffffff); };
            field.write = [color](const QVariant &value) { color->SetColor(QColor(QRgb(value.toInt()))); };
        } else if (spec.form == ParamForm::Matrix) {
            const QList<CNumEdit *> cells = AddMatrix(*grid, row);
            label->setBuddy(cells.first());
            for (CNumEdit *cell : cells)
                connect(cell->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, tell);
            field.valid = [cells] {
                return std::all_of(cells.begin(), cells.end(), [](const CNumEdit *cell) {
                    return cell->CheckWindowText() == CNumEdit::Check::Good;
                });
            };
            field.read = [cells] {
                QStringList numbers;
                // QString::number writes six significant digits, just enough for the largest cell
                // with two decimals, 9999.99.
                for (const CNumEdit *cell : cells)
                    numbers += QString::number(cell->GetValue());
                return numbers.join(u' ');
            };
            field.write = [cells](const QVariant &value) {
                const QStringList numbers = value.toString().split(u' ', Qt::SkipEmptyParts);
                // Numbers missing from the text become 0, and those after the 25th are ignored.
                for (int i = 0; i < cells.size(); ++i)
                    cells[i]->SetValue(numbers.value(i).toDouble());
            };
        } else if (spec.choices.size() > 3 || spec.isList) {
            // More than three choices, or a spec that asks for it, make a list; up to three become
            // radio buttons.
            auto *list = new QComboBox;
            for (const Caption &choice : spec.choices)
                list->addItem(choice.in());
            label->setBuddy(list);
            grid->addWidget(list, row, 1, 1, 2);
            connect(list, &QComboBox::currentIndexChanged, this, tell);
            // The value is the index plus low: with low 1, the third entry has index 2 and gives
            // 3. low is copied, since spec is only a reference within the loop.
            field.read = [list, low = int(spec.low)] { return list->currentIndex() + low; };
            field.write = [list, low = int(spec.low)](const QVariant &v) { list->setCurrentIndex(v.toInt() - low); };
        } else if (!spec.choices.isEmpty()) {
            auto *group = new QButtonGroup(this);
            auto *buttons = new QHBoxLayout;
            for (int i = 0; i < spec.choices.size(); ++i) {
                auto *button = new QRadioButton(spec.choices[i].in());
                // The id is the value itself, so checkedId() needs no further sum.
                group->addButton(button, i + int(spec.low));
                buttons->addWidget(button);
            }
            label->setBuddy(group->buttons().first());
            buttons->addStretch();
            grid->addLayout(buttons, row, 1, 1, 2);
            connect(group, &QButtonGroup::idToggled, this, [tell](int, bool on) {
                // A change of choice toggles two buttons, one off and one on; only the second is
                // told.
                if (on)
                    tell();
            });
            field.read = [group] { return group->checkedId(); };
            field.write = [group](const QVariant &value) {
                // A value without a button leaves the choice as it is.
                if (QAbstractButton *button = group->button(value.toInt()))
                    button->setChecked(true);
            };
        } else if (spec.form == ParamForm::Font) {
            auto *font = new CFontCombo;
            label->setBuddy(font);
            grid->addWidget(font, row, 1, 1, 2);
            connect(font, &CFontCombo::fontChosen, this, tell);
            field.read = [font] { return font->GetFontName(); };
            field.write = [font](const QVariant &value) { font->SetFontName(value.toString()); };
        } else if (!isNumber(spec.type)) {
            auto *text = new CQXCharEdit;
            // For text, low and high carry other meanings than a range: high 0 allows an empty
            // text, high 64 limits it to 64 characters and has it checked, and low 1 asks for a
            // file name.
            text->SetAllowEmpty(spec.high == 0);
            text->SetFileName(spec.low == 1);
            if (spec.high > 0) {
                text->setMaxLength(int(spec.high));
                field.valid = [text] { return text->IsTextAllowed(); };
            }
            label->setBuddy(text);
            grid->addWidget(text, row, 1, 1, 2);
            connect(text, &CQXCharEdit::textChanged, this, tell);
            field.read = [text] { return text->GetNormalizedText(); };
            field.write = [text](const QVariant &value) { text->setText(value.toString()); };
        } else {
            auto *number = new CNumEdit;
            number->SetDecimals(spec.decimals);
            number->SetUnit(spec.unit);
            number->setFixedWidth(numberWidth);
            label->setBuddy(number);
            grid->addWidget(number, row, 2);
            const double range = spec.high - spec.low;
            // Without a range there is neither a limit nor a slider, only the number field.
            if (range > 0) {
                number->SetRange(spec.low, spec.high);
                auto *slider = new QSlider(Qt::Horizontal);
                slider->setFocusPolicy(Qt::ClickFocus); // Tab goes from number to number
                // Whole numbers with a range below 1000 get one slider position each. Otherwise
                // about 1000 positions cover the range: 0 to 10 with decimals has 100 per unit, so
                // 2.5 stands at 250.
                const double steps = range < sliderSteps && !spec.decimals ? 1 : sliderSteps / range; // of each unit
                slider->setRange(qRound(spec.low * steps), qRound(spec.high * steps));
                grid->addWidget(slider, row, 1);
                connect(slider, &QSlider::valueChanged, number, [=](int at) { number->SetValueClamped(at / steps); });
                connect(number->findChild<QLineEdit *>(), &QLineEdit::textChanged, slider, [=] {
                    // The slider can be coarser than the number. In a range of 0 to 5000 it has
                    // 0.2 positions per unit, so a typed 1234 moves it to 247, and without the
                    // blocker that would come back as 1235.
                    const QSignalBlocker quiet(slider);
                    slider->setValue(qRound(number->GetValue() * steps));
                });
            }
            connect(number->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, tell);
            field.valid = [number] { return number->CheckWindowText() == CNumEdit::Check::Good; };
            field.read = [number] { return number->GetValue(); };
            field.write = [number](const QVariant &value) { number->SetValue(value.toDouble()); };
        }
        m_fields += field;
    }
    SetValues(values);
}

// A field whose content asType cannot turn into the type of its spec is left out of the set.
ParamSet ParamPage::GetValues() const
{
    ParamSet set;
    for (const Field &field : m_fields)
        if (const auto value = asType(field.spec.type, field.read()))
            set.params += Param{field.spec.key, field.spec.type, *value};
    return set;
}

// A field without a value of its name gets the proposal of its spec, and values without a field
// are ignored. Listeners hear one changed at the end instead of one for each control, and so never
// see a half-filled page.
void ParamPage::SetValues(const ParamSet &values)
{
    m_filling = true;
    for (const Field &field : m_fields) {
        const auto given = std::find_if(values.params.begin(), values.params.end(),
                                        [&](const Param &param) { return param.name == field.spec.key; });
        field.write(given == values.params.end() ? field.spec.value : given->value);
    }
    m_filling = false;
    emit changed();
}

// Selects the content of the first control that Tab can reach, so typing replaces it. It stops
// there even when that control is neither a number nor a text, and it does not set the focus.
void ParamPage::SelectFirst()
{
    for (QWidget *child : findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        if (!(child->focusPolicy() & Qt::TabFocus))
            continue;
        if (auto *number = qobject_cast<CNumEdit *>(child))
            number->selectAll();
        else if (auto *text = qobject_cast<QLineEdit *>(child))
            text->selectAll();
        return;
    }
}

// A field without a check counts as valid.
bool ParamPage::IsValid() const
{
    return std::all_of(m_fields.begin(), m_fields.end(),
                       [](const Field &field) { return !field.valid || field.valid(); });
}

bool ParamPage::IsDefault() const
{
    return std::all_of(m_fields.begin(), m_fields.end(), [](const Field &field) {
        // Both sides go through asType, because a control may read as another type than the spec
        // holds, such as a check box that gives an int.
        return asType(field.spec.type, field.read()) == asType(field.spec.type, field.spec.value);
    });
}

} // namespace retouch
