/*
 * Builds a page of controls from a list of ParamSpec and carries a ParamSet into and out of them.
 * AddRow turns each spec into a Field whose read and write functions hide which control stands
 * behind it, so the rest of the page works on fields alone. A change by the user ends in Tell,
 * which adjusts tied values, enables dependent fields and emits changed. m_filling silences Tell
 * while the page itself writes; SetValues then emits changed once for the whole set.
 */
#include "common/ParamPage.h"

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/CurveBox.h"
#include "common/DialogParts.h"
#include "common/Edits.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/NumEdit.h"
#include "imaging/engine/ParamManager.h"
#include "platform/Each.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QSlider>
#include <QTabBar>
#include <QTabWidget>

using namespace Qt::StringLiterals;
using namespace engine;

namespace {

constexpr int numberWidth = 76;
constexpr int sliderSteps = 1000;
constexpr double longestSlider = 5000; // on longer ones, a pixel would be too much

bool isNumber(ParamType type)
{
    return type != ParamType::Text && type != ParamType::Block && type != ParamType::Pointer;
}

// Where a slider stands for a value: at the value itself or so many steps for each unit, so that 0 is 0. With a fine
// start, the first hundred of a thousand values have half of the way.
struct SliderScale
{
    // The constructor computes steps from low and high, so these must stay declared before it.
    double low, high, steps;
    bool fineStart;

    explicit SliderScale(const ParamSpec &spec)
        : low(spec.low), high(spec.high),
          steps(high - low < sliderSteps && !spec.decimals ? 1 : sliderSteps / std::max(1e-6, high - low)),
          fineStart(spec.fineStart)
    {}
    int atOf(double value) const
    {
        if (!fineStart)
            return qRound(value * steps);
        const double share = (value - low) / (high - low);
        // From 0 to 1000, the value 50 stands at 250, 100 at 500 and 550 at 750.
        return qRound(sliderSteps * (share < 0.1 ? share * 5 : 0.5 + (share - 0.1) / 1.8));
    }
    double valueOf(int at) const
    {
        const double share = double(at) / sliderSteps;
        // The way back from atOf: 250 gives 50 and 750 gives 550.
        return fineStart ? low + (high - low) * (share < 0.5 ? share / 5 : 0.1 + (share - 0.5) * 1.8) : at / steps;
    }
    void apply(QSlider &slider) const { slider.setRange(atOf(low), atOf(high)); }
};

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
        // Row by row: cell 7 comes into row 1, column 2. The text of the parameter lists the
        // numbers in the same order.
        box->addWidget(cell, i / side, i % side);
        cells += cell;
    }
    grid.addLayout(box, row, 1, 1, 2, Qt::AlignLeft);
    return cells;
}

} // namespace

ParamPage::ParamPage(const QList<ParamSpec> &specs, const ParamSet &values, QWidget *parent) : QWidget(parent)
{
    const auto makeGrid = [](QWidget *page, int margin) {
        auto *grid = new QGridLayout(page);
        grid->setContentsMargins(0, margin, 0, 0);
        grid->setColumnStretch(1, 1);
        return grid;
    };
    // Only the first and last page are compared, and a tab begins wherever the page changes. The
    // specs of one page must therefore follow each other: pages A, A, B give two tabs, but A, B, A
    // give none.
    const bool tabbed = !specs.isEmpty() && specs.first().page != specs.last().page;
    QTabWidget *tabs = nullptr;
    QGridLayout *grid = tabbed ? nullptr : makeGrid(this, 0);
    if (tabbed) {
        tabs = new QTabWidget;
        tabs->setDocumentMode(true);
        tabs->tabBar()->setProperty("plain", true);
        InColumn(this, {tabs}, 0, QMargins());
    }
    Caption page;
    for (const ParamSpec &spec : specs) {
        // Without a grid there is no tab yet, so the first spec opens one whatever its page.
        if (tabbed && (!grid || spec.page != page)) {
            page = spec.page;
            auto *behind = new QWidget;
            grid = makeGrid(behind, Space::rows);
            tabs->addTab(behind, page.in());
        }
        m_fields += AddRow(*grid, spec);
    }
    // An empty row behind the last one takes the spare height, which keeps the rows of a tab at
    // its top.
    for (int i = 0; tabs && i < tabs->count(); ++i) {
        auto *rows = static_cast<QGridLayout *>(tabs->widget(i)->layout());
        rows->setRowStretch(rows->rowCount(), 1);
    }
    // Last, since it writes to the fields made above.
    SetValues(values);
}

// Null for a key that no field has. The pointer leads into m_fields and holds only as long as that
// list does not change.
const ParamPage::Field *ParamPage::FieldOf(const QString &key) const
{
    const auto found = std::ranges::find_if(m_fields, [&](const Field &field) { return field.spec.key == key; });
    return found == m_fields.cend() ? nullptr : &*found;
}

// The value that was not typed follows the other one.
void ParamPage::KeepProportion()
{
    for (const Field &keeps : std::as_const(m_fields)) {
        const Field *first = FieldOf(keeps.spec.ties[0]), *second = FieldOf(keeps.spec.ties[1]);
        if (!first || !second)
            continue;
        const auto read = [&] { return QSizeF(first->read().toDouble(), second->read().toDouble()); };
        const QSizeF typed = read();
        // With an empty loaded size there is no proportion to keep; this also keeps the divisions
        // below from dividing by 0.
        const bool isOn = keeps.read().toBool() && !m_loaded.isEmpty();
        // While the page is filled, the sizes are only noted as the proportion to keep.
        if (m_filling) {
            m_loaded = typed;
        } else if (isOn && typed != m_tied) {
            // The write below sets off Tell again, which must not come back in here.
            const QScopedValueRollback filling(m_filling, true);
            // Loaded as 400 × 300, a width of 200 gives the height 200 * 300 / 400 = 150. If the
            // height then becomes 300, the width follows to 400. Reckoning from the loaded size
            // each time keeps rounding from adding up.
            if (typed.width() == m_tied.width() && typed.height() != m_tied.height())
                first->write(std::round(typed.height() * m_loaded.width() / m_loaded.height()));
            else
                second->write(std::round(typed.width() * m_loaded.height() / m_loaded.width()));
        }
        // Read again, because the field may have rounded or limited what was written. Comparing
        // with the reckoned number instead would look like another change next time.
        m_tied = isOn ? read() : QSizeF();
    }
}

void ParamPage::Tell()
{
    if (m_filling)
        return;
    // Tied values are put right before changed is sent, so listeners read a matching pair.
    KeepProportion();
    EnableFields();
    emit changed();
}

void ParamPage::EnableFields()
{
    for (const Field &field : std::as_const(m_fields)) {
        if (field.spec.needs.isEmpty())
            continue;
        const Field *needed = FieldOf(field.spec.needs);
        // A field whose needed key is not on this page stays enabled; otherwise the other value
        // has to be a number other than 0.
        const bool counts = !needed || needed->read().toDouble() != 0;
        for (QWidget *widget : field.widgets)
            widget->setEnabled(counts);
    }
}

ParamPage::Field ParamPage::AddRow(QGridLayout &grid, const ParamSpec &spec)
{
    Field field{spec, {}, {}};
    if (!spec.heading.japanese.isEmpty()) {
        auto *heading = new QLabel(spec.heading.in());
        heading->setForegroundRole(QPalette::PlaceholderText);
        grid.addWidget(heading, grid.rowCount(), 0, 1, 3);
    }
    // Counted after the heading, which has taken a row of its own.
    const int row = grid.rowCount();
    if (spec.isSwitch) {
        auto *box = new QCheckBox(spec.label.in());
        grid.addWidget(box, row, 1, 1, 2);
        connect(box, &QCheckBox::toggled, this, &ParamPage::Tell);
        field.read = [box] { return int(box->isChecked()); };
        // Only 1 checks the box; other numbers clear it.
        field.write = [box](const QVariant &value) { box->setChecked(value.toInt() == 1); };
        field.widgets = {box};
        return field;
    }
    if (spec.form == ParamForm::Curve) {
        // All curves share one box, placed in the row of the first. Each field keeps its own
        // number, by which it finds its curve there.
        if (!m_curves) {
            m_curves = new CurveBox;
            grid.addWidget(m_curves, row, 0, 1, 3);
            connect(m_curves, &CurveBox::changed, this, &ParamPage::Tell);
        }
        const int number = m_curveCount++;
        m_curves->AddCurve(spec.label.in());
        field.read = [curves = m_curves, number] { return curves->GetText(number); };
        field.write = [curves = m_curves, number](const QVariant &value) { curves->SetText(number, value.toString()); };
        return field;
    }
    auto *label = new QLabel(spec.label.in().isEmpty() ? QString() : spec.label.in() + u':');
    grid.addWidget(label, row, 0);
    if (spec.isColor) {
        auto *color = new CColorItemButton;
        color->SetAutomatic(spec.automatic);
        label->setBuddy(color);
        grid.addWidget(color, row, 1, Qt::AlignLeft);
        connect(color, &CColorItemButton::colorChosen, this, &ParamPage::Tell);
        // rgb() has the opacity in its top byte. Without that, red is 0xff0000 and compares equal
        // to a stored colour.
        field.read = [color] { return int(color->GetColor().rgb() & 0xffffff); };
        field.write = [color](const QVariant &value) { color->SetColor(QColor(QRgb(value.toInt()))); };
        field.widgets = {label, color};
    } else if (spec.form == ParamForm::Matrix) {
        const QList<CNumEdit *> cells = AddMatrix(grid, row);
        label->setBuddy(cells.first());
        // Listens to the line inside each cell, so that typing tells at once and not only when the
        // cell is left.
        for (CNumEdit *cell : cells)
            connect(cell->findChild<QLineEdit *>(), &QLineEdit::textChanged, this, &ParamPage::Tell);
        field.read = [cells] {
            return Each<QStringList>(cells, [](const CNumEdit *cell) { return QString::number(cell->GetValue()); })
                .join(u' ');
        };
        field.write = [cells](const QVariant &value) {
            const QStringList numbers = value.toString().split(u' ', Qt::SkipEmptyParts);
            // Missing numbers become 0 and surplus ones are dropped. One beyond ±9999 is refused
            // by SetValue and leaves its cell as it was.
            for (int i = 0; i < cells.size(); ++i)
                cells[i]->SetValue(numbers.value(i).toDouble());
        };
    } else if (spec.type == ParamType::Text && !spec.choices.isEmpty()) { // the value is one of these texts
        auto *list = new QComboBox;
        for (const Caption &choice : spec.choices)
            list->addItem(choice.in());
        label->setBuddy(list);
        grid.addWidget(list, row, 1, 1, 2);
        connect(list, &QComboBox::currentIndexChanged, this, &ParamPage::Tell);
        field.read = [list] { return list->currentText(); };
        field.write = [list](const QVariant &value) {
            // A stored text that is not among the choices joins the list, else it would be lost on
            // the next read.
            if (list->findText(value.toString()) < 0)
                list->addItem(value.toString());
            list->setCurrentText(value.toString());
        };
        field.widgets = {label, list};
    } else if (!spec.choices.isEmpty() || spec.isList) {
        return AddChoice(grid, row, *label, spec);
    } else if (spec.form == ParamForm::Font) {
        auto *font = new CFontCombo;
        label->setBuddy(font);
        grid.addWidget(font, row, 1, 1, 2);
        connect(font, &CFontCombo::fontChosen, this, &ParamPage::Tell);
        field.read = [font] { return font->GetFontName(); };
        field.write = [font](const QVariant &value) { font->SetFontName(value.toString()); };
        field.widgets = {label, font};
    } else if (!isNumber(spec.type)) {
        auto *text = new CQXCharEdit;
        // For a text, low and high are no limits of a number: a high above 0 is the greatest
        // length and brings a validity test, a high of 0 allows an empty text, and a low of 1
        // refuses the characters that file names cannot have.
        text->SetAllowEmpty(spec.high == 0);
        text->SetFileName(spec.low == 1);
        if (spec.high > 0) {
            text->setMaxLength(int(spec.high));
            field.valid = [text] { return text->IsTextAllowed(); };
        }
        label->setBuddy(text);
        grid.addWidget(text, row, 1, 1, 2);
        if (spec.form == ParamForm::Folder)
            connect(text->addAction(Icon(u"folder"_s), QLineEdit::TrailingPosition), &QAction::triggered, text, [text] {
                // An empty result leaves the text as it is.
                if (const QString folder = BrowseForFolder(text->window(), text->text()); !folder.isEmpty())
                    text->setText(folder);
            });
        connect(text, &CQXCharEdit::textChanged, this, &ParamPage::Tell);
        field.read = [text] { return text->GetNormalizedText(); };
        field.write = [text](const QVariant &value) { text->setText(value.toString()); };
        field.widgets = {label, text};
    } else {
        return AddNumber(grid, row, *label, spec);
    }
    return field;
}

ParamPage::Field ParamPage::AddChoice(QGridLayout &grid, int row, QLabel &label, const ParamSpec &spec)
{
    Field field{spec, {}, {}};
    const int low = int(spec.low);
    // More than three choices go into a list, fewer become radio buttons. Either way the first
    // choice stands for low: with a low of 1, index 2 is the value 3.
    if (spec.choices.size() > 3 || spec.isList) {
        auto *list = new QComboBox;
        for (const Caption &choice : spec.choices)
            list->addItem(choice.in());
        label.setBuddy(list);
        grid.addWidget(list, row, 1, 1, 2);
        connect(list, &QComboBox::currentIndexChanged, this, &ParamPage::Tell);
        field.read = [=] { return list->currentIndex() + low; };
        field.write = [=](const QVariant &value) { list->setCurrentIndex(value.toInt() - low); };
        field.widgets = {&label, list};
        return field;
    }
    auto *group = new QButtonGroup(this);
    auto *buttons = new QHBoxLayout;
    for (int i = 0; i < spec.choices.size(); ++i) {
        auto *button = new QRadioButton(spec.choices[i].in());
        group->addButton(button, i + low);
        buttons->addWidget(button);
        field.widgets += button;
    }
    // There is at least one button here: AddRow comes with no choices only for a list, which has
    // returned above.
    label.setBuddy(group->buttons().first());
    field.widgets += &label;
    buttons->addStretch();
    const int first = label.text().isEmpty() ? 0 : 1; // choices that speak for themselves
    grid.addLayout(buttons, row, first, 1, 3 - first);
    connect(group, &QButtonGroup::idToggled, this, [this](int, bool on) {
        // One click toggles two buttons, the old one off and the new one on; only the second
        // tells.
        if (on)
            Tell();
    });
    field.read = [group] { return group->checkedId(); };
    field.write = [group](const QVariant &value) {
        // A value without a button changes nothing.
        if (QAbstractButton *button = group->button(value.toInt()))
            button->setChecked(true);
    };
    return field;
}

ParamPage::Field ParamPage::AddNumber(QGridLayout &grid, int row, QLabel &label, const ParamSpec &spec)
{
    Field field{spec, {}, {}};
    const SliderScale scale(spec);
    const double range = scale.high - scale.low;
    // Without a range, or with one too long, there is only the number field.
    auto *slider = range > 0 && range <= longestSlider ? new QSlider(Qt::Horizontal) : nullptr;
    if (slider)
        scale.apply(*slider);
    // With words at both ends the slider stands alone, without a number. Such a spec needs a range
    // above 0 and no longer than longestSlider, for which a slider has been made.
    if (!spec.ends[0].japanese.isEmpty()) {
        grid.addLayout(InRow({new QLabel(spec.ends[0].in()), {slider, 1}, new QLabel(spec.ends[1].in())}, Space::rows),
                       row, 1, 1, 2);
        label.setBuddy(slider);
        connect(slider, &QSlider::valueChanged, this, &ParamPage::Tell);
        field.read = [=] { return scale.valueOf(slider->value()); };
        field.write = [=](const QVariant &value) { slider->setValue(scale.atOf(value.toDouble())); };
        field.widgets = {&label, slider};
        return field;
    }
    auto *number = new CNumEdit;
    number->SetDecimals(spec.decimals);
    number->SetUnit(spec.unit);
    number->setFixedWidth(numberWidth);
    label.setBuddy(number);
    grid.addWidget(number, row, 2);
    QLineEdit *line = number->findChild<QLineEdit *>();
    // Otherwise the number keeps the field's own wide limits. The limits have to be set before
    // sizeHint is asked below.
    if (range > 0)
        number->SetRange(spec.low, spec.high);
    if (const int longest = number->sizeHint().width(); !slider && longest > numberWidth) {
        number->setFixedWidth(longest);
        grid.addWidget(number, row, 1, 1, 2, Qt::AlignRight); // it takes the slider's place as well
    }
    if (slider) {
        number->SetButtons(false);
        slider->setFocusPolicy(Qt::ClickFocus); // Tab goes from number to number
        grid.addWidget(slider, row, 1);
        // The slider reaches the page by way of the number: its move changes the text, and the
        // text calls Tell.
        connect(slider, &QSlider::valueChanged, number, [=](int at) { number->SetValueClamped(scale.valueOf(at)); });
        connect(line, &QLineEdit::textChanged, slider, [=] {
            // A slider can be coarser than the number. From 0 to 5000 one step is 5, so a typed
            // 1003 moves it to step 201, which stands for 1005; without the blocker, that would
            // overwrite the 1003.
            const QSignalBlocker quiet(slider);
            slider->setValue(scale.atOf(number->GetValue()));
        });
    }
    connect(line, &QLineEdit::textChanged, this, &ParamPage::Tell);
    // Shared, because read and write are separate functions and copies of the field must still
    // mean the same number.
    const auto exact = std::make_shared<double>(); // the field shows fewer digits
    field.read = [=, half = 0.5001 * std::pow(10, -spec.decimals)] {
        const double shown = number->GetValue();
        // With one decimal, a written 0.333 shows as 0.3. That is within 0.05001 of it, so 0.333
        // is read back and merely opening a page changes nothing. A typed 0.4 is farther off and
        // counts as new. The bit above one half leaves room for rounding errors.
        return std::abs(shown - *exact) <= half ? *exact : shown;
    };
    // exact is set before the text changes, since the text's signal can lead to a read at once.
    field.write = [=](const QVariant &value) { number->SetValueClamped(*exact = value.toDouble()); };
    field.widgets = {&label, number};
    if (slider)
        field.widgets += slider;
    return field;
}

ParamSet ParamPage::GetValues() const
{
    ParamSet set;
    for (const Field &field : m_fields)
        if (const auto value = asType(field.spec.type, field.read()))
            set.params += Param{field.spec.key, field.spec.type, *value};
    return set;
}

void ParamPage::SetValues(const ParamSet &values)
{
    m_filling = true;
    for (const Field &field : m_fields) {
        // A parameter that is not given goes back to the spec's default; one that no field knows
        // is passed over.
        const auto given = std::ranges::find(values.params, field.spec.key, &Param::name);
        field.write(given == values.params.end() ? field.spec.value : given->value);
    }
    // Still while filling, so that the new sizes are noted as the proportion and not adjusted to
    // the old one.
    KeepProportion();
    m_filling = false;
    EnableFields();
    emit changed();
}

// Marks the text of the first control that Tab can reach, but does not move the keyboard there.
// When that control holds no text, such as a check box, nothing is marked and later fields are not
// tried.
void ParamPage::SelectFirst()
{
    for (QWidget *child : findChildren<QWidget *>()) {
        if (!(child->focusPolicy() & Qt::TabFocus) || qobject_cast<QTabBar *>(child))
            continue;
        if (auto *number = qobject_cast<CNumEdit *>(child))
            number->selectAll();
        else if (auto *text = qobject_cast<QLineEdit *>(child))
            text->selectAll();
        return;
    }
}

bool ParamPage::IsValid() const
{
    // Only text fields with a greatest length have a test; others count as valid.
    return std::ranges::all_of(m_fields, [](const Field &field) { return !field.valid || field.valid(); });
}

bool ParamPage::IsDefault() const
{
    return std::ranges::all_of(m_fields, [](const Field &field) {
        // Both sides are brought to the parameter's type first, since a control may read an int
        // where the spec holds a double.
        return asType(field.spec.type, field.read()) == asType(field.spec.type, field.spec.value);
    });
}
