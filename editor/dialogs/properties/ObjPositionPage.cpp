/*
 * Shows place, size and angle in millimetres and degrees, while the record counts lengths in
 * tenths of a millimetre. Each size has a field in mm and one in percent, both tied to a base;
 * committing one recomputes its partner, and the other size as well when the aspect is locked.
 * RememberSizes then notes all four fields, so that leaving one unchanged does nothing. The signs
 * of sizes are kept apart in the flip flags and put back on storing.
 */
#include "editor/dialogs/properties/ObjPositionPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QCheckBox>

using namespace Qt::StringLiterals;

namespace {

std::optional<double> toMm(const std::optional<int> &units)
{
    // A width of -500 gives 50.0: the fields show no direction.
    return units ? std::optional(std::abs(*units) / 10.0) : std::nullopt;
}

} // namespace

CObjPositionPage::CObjPositionPage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_x(MakeNumber(-10000, 10000, u"mm"_s)),
      m_y(MakeNumber(-10000, 10000, u"mm"_s)), m_angle(MakeNumber(-359, 359, u"度"_s)),
      m_lock(new QCheckBox(u"縦横比を固定する(&T)"_s))
{
    m_place = MakeFieldGroup(u"位置"_s, {{u"横(&X):"_s, m_x}, {u"縦(&Y):"_s, m_y}});

    // Creates the fields of both sizes, so it must come before they are put in the grid. The
    // handlers hold references to the two Size members.
    AddSize(m_height, m_width);
    AddSize(m_width, m_height);
    auto *sizes = new QGroupBox(u"サイズと倍率"_s);
    auto *grid = new QGridLayout(sizes);
    const auto add = [grid](int row, int column, const QString &caption, QWidget *field) {
        grid->addWidget(MakeLabel(caption, field), row, column);
        grid->addWidget(field, row, column + 1);
    };
    add(0, 0, u"高さ(&H):"_s, m_height.mm);
    add(0, 3, u"高さ(&E):"_s, m_height.percent);
    add(1, 0, u"幅(&W):"_s, m_width.mm);
    add(1, 3, u"幅(&D):"_s, m_width.percent);
    grid->setColumnMinimumWidth(2, Space::rows);
    grid->addWidget(m_lock, 2, 0, 1, 5);
    // clicked comes from the user alone; setChecked in LoadProperties does not set it off and
    // leaves the bases as loaded.
    connect(m_lock, &QCheckBox::clicked, this, &CObjPositionPage::OnLockAspect);

    m_turn = MakeFieldGroup(u"回転"_s, {{u"角度(&A):"_s, m_angle}});

    auto *layout = new QGridLayout(this);
    layout->setSpacing(Space::around);
    layout->addWidget(m_place, 0, 0);
    layout->addWidget(sizes, 0, 1);
    layout->addWidget(m_turn, 1, 0);
    layout->setColumnStretch(2, 1);
    layout->setRowStretch(2, 1);
}

void CObjPositionPage::AddSize(Size &size, Size &other)
{
    size.mm = MakeNumber(0.1, 10000, u"mm"_s);
    size.percent = MakeNumber(1, 5000, u"％"_s, 0);
    for (CNumEdit *edit : {size.mm, size.percent})
        connect(edit, &CNumEdit::valueCommitted, this, [this, edit, &size, &other] {
            // What a field shows of another one is rounded: only left again, it changes nothing.
            if (ReadNumber(edit) == m_shown.value(edit))
                return;
            edit == size.mm ? OnMmChanged(size, other) : OnPercentChanged(size, other);
            RememberSizes();
        });
}

void CObjPositionPage::RememberSizes()
{
    for (const Size *size : {&m_width, &m_height})
        for (const CNumEdit *edit : {size->mm, size->percent})
            m_shown[edit] = ReadNumber(edit);
}

void CObjPositionPage::LoadProperties(const PROPINFO &info)
{
    ShowNumber(m_x, info.left ? std::optional(*info.left / 10.0) : std::nullopt);
    ShowNumber(m_y, info.top ? std::optional(*info.top / 10.0) : std::nullopt);
    m_flippedX = info.width.value_or(0) < 0;
    m_flippedY = info.height.value_or(0) < 0;
    m_width.base = toMm(info.width);
    m_height.base = toMm(info.height);
    // Lines keep the direction in which they have no size.
    const bool hasWidth = m_width.base != 0, hasHeight = m_height.base != 0;
    // Only a size of exactly 0 counts as missing. An unknown one compares unequal to 0, so its mm
    // field can stay open for a new length, but without a base its percentage is switched off.
    for (const auto &[size, has] : {std::pair{&m_width, hasWidth}, {&m_height, hasHeight}}) {
        if (has)
            ShowNumber(size->mm, size->base);
        else
            size->mm->Clear();
        ShowNumber(size->percent, has && size->base ? std::optional(100.0) : std::nullopt);
        size->mm->setEnabled(m_options.sizeEditable && has);
        size->percent->setEnabled(m_options.sizeEditable && has && size->base);
    }
    RememberSizes();
    m_lock->setEnabled(m_options.sizeEditable && hasWidth && hasHeight);
    m_lock->setChecked(hasWidth && hasHeight);

    m_x->setEnabled(m_options.positionEditable);
    m_y->setEnabled(m_options.positionEditable);
    // The page shows turns to the left, objects keep them to the right.
    ShowNumber(m_angle, info.angle ? std::optional(std::fmod(360 - *info.angle, 360)) : std::nullopt);
    m_angle->setEnabled(m_options.angleEditable);
    // Objects to come have only a size.
    m_place->setVisible(m_options.positionEditable || info.left);
    m_turn->setVisible(m_options.angleEditable || info.angle);
}

void CObjPositionPage::StoreProperties(PROPINFO &info) const
{
    TakeNumber(m_x, info.left, 10);
    TakeNumber(m_y, info.top, 10);
    // A flipped object keeps its direction: 50 in the field is stored as -500.
    TakeNumber(m_width.mm, info.width, m_flippedX ? -10 : 10);
    TakeNumber(m_height.mm, info.height, m_flippedY ? -10 : 10);
    // Turns left into right: 90 gives 630 and so 270, and -359 gives 1079 and so 359. Within the
    // range of the field the result is not negative.
    if (const std::optional<double> angle = ReadNumber(m_angle))
        info.angle = std::fmod(720 - *angle, 360);
}

void CObjPositionPage::OnMmChanged(Size &size, Size &other)
{
    const std::optional<double> mm = ReadNumber(size.mm);
    if (!mm || !size.base || *size.base == 0)
        return;
    // Measured against the base and not the last value, so repeated changes do not add up their
    // rounding. With sizes of 34 and 28, typing 60 for the first gives a ratio of 1.765 and makes
    // the other 49.4.
    const double ratio = *mm / *size.base;
    size.percent->SetValueClamped(ratio * 100);
    if (m_lock->isChecked() && other.base) {
        other.mm->SetValueClamped(*other.base * ratio);
        other.percent->SetValueClamped(ratio * 100);
    }
}

void CObjPositionPage::OnPercentChanged(Size &size, Size &other)
{
    const std::optional<double> percent = ReadNumber(size.percent);
    if (!percent || !size.base)
        return;
    size.mm->SetValueClamped(*size.base * *percent / 100);
    if (m_lock->isChecked() && other.base) {
        other.mm->SetValueClamped(*other.base * *percent / 100);
        other.percent->SetValueClamped(*percent);
    }
}

// The sizes of this moment become the proportions to keep.
void CObjPositionPage::OnLockAspect(bool on)
{
    if (!on)
        return;
    // An empty field keeps its old base. Percentages typed from here on count from the new one.
    for (Size *size : {&m_width, &m_height})
        if (const std::optional<double> mm = ReadNumber(size->mm))
            size->base = mm;
}
