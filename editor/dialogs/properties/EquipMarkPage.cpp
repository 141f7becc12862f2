/*
 * Shows a picker for equipment marks with fields for size, line width and turn; options.marks
 * decides which of them are seen and what is stored. LoadProperties fills the fields and
 * StoreProperties reads them back, while m_shown keeps the sizes as last settled, so that an edit
 * can be compared with what stood before. In the Sizes mode the page edits a table with a size per
 * mark: m_sized is the mark whose size is on show, and choosing another first puts the typed size
 * into m_sizes.
 */
#include "editor/dialogs/properties/EquipMarkPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// CoupleAspect checks against the same limits, and its message repeats them as plain text, so the
// three have to agree.
constexpr double least = 0.1, most = 500; // mm
// By how many degrees the choices turn a mark; the last one says the angle itself.
enum Turn { Left = 90, Right = -90, Half = 180, ToAngle = 0 };

} // namespace

CEquipMarkPage::CEquipMarkPage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_picker(new EquipMarkPicker), m_sizeGroup(MakeSizeGroup()),
      m_turnGroup(MakeTurnGroup())
{
    using enum ObjPageOptions::Marks;
    m_picker->SetNoMarkOffered(options.marks == OfObject || options.marks == Choice);
    connect(m_picker, &EquipMarkPicker::markChosen, this, &CEquipMarkPage::OnMarkChosen);

    InColumn(this, {{m_picker, 1}, m_sizeGroup, m_turnGroup});
    m_sizeGroup->setVisible(options.marks != Choice);
    m_turnGroup->setVisible(options.marks == OfObject || options.marks == OfBareMark);
}

QWidget *CEquipMarkPage::MakeSizeGroup()
{
    m_width = MakeNumber(least, most, u"mm"_s);
    m_height = MakeNumber(least, most, u"mm"_s);
    m_lineWidth = MakeNumber(0.01, 100, u"mm"_s, 2);
    m_lineWidth->SetStep(0.01);
    m_lock = new QCheckBox(u"縦横比を固定(&L)"_s);
    m_lock->setChecked(true);
    auto *group = new QWidget(this);
    auto *grid = new QGridLayout(group);
    grid->setContentsMargins(0, 0, 0, 0);
    int column = 0, row = 0;
    for (const auto &[caption, field] :
         {std::pair{u"幅(&W):"_s, m_width}, {u"高さ(&H):"_s, m_height}, {u"線幅(&T):"_s, m_lineWidth}}) {
        grid->addWidget(MakeLabel(caption, field), row, column);
        grid->addWidget(field, row, column + 1);
        // Puts two fields in a row: width at column 0, height at 3, then line width at 0 of the
        // next row, which leaves columns 3 and 4 there for the lock.
        column = column ? 0 : 3;
        row += column ? 0 : 1;
    }
    grid->addWidget(m_lock, 1, 3, 1, 2);
    grid->setColumnMinimumWidth(2, Space::around);
    grid->setColumnStretch(5, 1);
    connect(m_width, &CNumEdit::valueCommitted, this, [this] { OnSizeEdited(true); });
    connect(m_height, &CNumEdit::valueCommitted, this, [this] { OnSizeEdited(false); });
    // The line width follows the sides but does not lead them.
    connect(m_lineWidth, &CNumEdit::valueCommitted, this, [this] { m_shown = GetSize(); });
    return group;
}

QWidget *CEquipMarkPage::MakeTurnGroup()
{
    m_angle = MakeNumber(-360, 360, u"度"_s);
    m_turn = new QButtonGroup(this);
    auto *group = new QWidget(this);
    auto *title = new QLabel(u"回転"_s);
    QFont bold = title->font();
    bold.setBold(true);
    title->setFont(bold);
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::around);
    for (const auto &[turn, caption] : {std::pair{Left, u"左90度(&E)"_s},
                                        {Right, u"右90度(&F)"_s},
                                        {Half, u"180度(&G)"_s},
                                        {ToAngle, u"角度(&A):"_s}}) {
        auto *button = new QRadioButton(caption);
        // Left becomes 1090 and Right 910; StoreProperties takes the 1000 off again.
        m_turn->addButton(button, turn + 1000); // the group wants positive numbers
        row->addWidget(button);
    }
    row->addWidget(m_angle);
    row->addStretch();
    InColumn(group, {title, row}, Space::rows, QMargins());
    connect(m_turn, &QButtonGroup::idToggled, this, &CEquipMarkPage::UpdateControlStates);
    return group;
}

void CEquipMarkPage::LoadProperties(const PROPINFO &info)
{
    m_sizes = info.markSizes.value_or(CMarkInfoTbl());
    m_loadedAngle = info.mark.angle;
    const auto toMm = [](const std::optional<int> &value, double unit) {
        return value ? std::optional(*value / unit) : std::nullopt;
    };
    // Sides come in tenths of a millimetre and line widths in hundredths: 125 is 12.5 mm, and 25
    // is 0.25 mm.
    ShowNumber(m_width, toMm(info.mark.width, 10));
    ShowNumber(m_height, toMm(info.mark.height, 10));
    ShowNumber(m_lineWidth, toMm(info.mark.lineWidth, 100));
    ShowNumber(m_angle, info.mark.angle);
    // Starting on the angle itself means that no turn is added unless the user picks one.
    m_turn->button(ToAngle + 1000)->setChecked(true);
    m_shown = GetSize();

    m_sized = info.mark.number;
    m_picker->SetMark(m_sized);
    // A size in the table has to belong to a mark, so without one the page starts with the mark at
    // 0, 0.
    if (m_options.marks == ObjPageOptions::Marks::Sizes && m_sized.value_or(0) <= 0) {
        m_sized = EquipMark::GetMarkIndex(0, 0);
        m_picker->SetMark(m_sized);
        ShowSize(m_sizes.Find(*m_sized));
    }
    UpdateControlStates();
}

void CEquipMarkPage::StoreProperties(PROPINFO &info) const
{
    if (m_options.marks == ObjPageOptions::Marks::Sizes) {
        const Size size = GetSize();
        CMarkInfoTbl sizes = m_sizes;
        // Only a complete set is written; with one field empty, the table keeps the former size of
        // the mark.
        if (m_sized && size.width && size.height && size.lineWidth)
            sizes.Set(*m_sized, {qRound(*size.width * 10), qRound(*size.height * 10), qRound(*size.lineWidth * 100)});
        info.markSizes = sizes;
        return;
    }
    if (const std::optional<int> mark = GetMark())
        info.mark.number = mark;
    // The size and turn groups are hidden in this mode, so their fields must not count.
    if (m_options.marks == ObjPageOptions::Marks::Choice)
        return;
    TakeNumber(m_width, info.mark.width, 10);
    TakeNumber(m_height, info.mark.height, 10);
    TakeNumber(m_lineWidth, info.mark.lineWidth, 100);
    // A turn counts from where the mark is; marks that differ all get the same.
    const int turn = m_turn->checkedId() - 1000;
    // From 300 a left turn gives 390, which is stored as 30. From 0 a right turn is stored as -90,
    // for fmod keeps the sign.
    if (turn != ToAngle)
        info.mark.angle = std::fmod(m_loadedAngle.value_or(0) + turn, 360);
    else
        TakeNumber(m_angle, info.mark.angle);
}

// Each mark has its own usual size. What was typed for the one before stays with that.
void CEquipMarkPage::OnMarkChosen(int mark)
{
    // Must come before m_sized changes, as StoreProperties files the typed numbers under the old
    // mark. In the other modes it gives no table, and m_sizes stays.
    PROPINFO edited;
    StoreProperties(edited);
    m_sizes = edited.markSizes.value_or(m_sizes);
    m_sized = mark;
    if (mark > 0)
        ShowSize(m_sizes.Find(mark));
    UpdateControlStates();
}

void CEquipMarkPage::ShowSize(const CMarkInfo &info)
{
    ShowNumber(m_width, info.width / 10.0);
    ShowNumber(m_height, info.height / 10.0);
    ShowNumber(m_lineWidth, info.lineWidth / 100.0);
    m_shown = GetSize();
}

CEquipMarkPage::Size CEquipMarkPage::GetSize() const
{
    return {ReadNumber(m_width), ReadNumber(m_height), ReadNumber(m_lineWidth)};
}

void CEquipMarkPage::OnSizeEdited(bool widthLeads)
{
    if (m_lock->isChecked())
        CoupleAspect(widthLeads);
    m_shown = GetSize();
}

// The other side and the line keep their proportions to the side that was edited.
void CEquipMarkPage::CoupleAspect(bool widthLeads)
{
    // m_shown still holds the sizes from before the edit. With 20 by 10 and a line of 0.5, a width
    // of 30 gives the factor 1.5, so a height of 15 and a line of 0.75.
    const Size now = GetSize();
    const std::optional<double> &before = widthLeads ? m_shown.width : m_shown.height;
    const std::optional<double> &after = widthLeads ? now.width : now.height;
    const std::optional<double> &other = widthLeads ? m_shown.height : m_shown.width;
    if (!before || !after || !other || *before == *after)
        return;
    const double factor = *after / *before, coupled = *other * factor;
    if (coupled < least || coupled > most) {
        // Both sides go back, so the edit is undone as a whole. With 20 by 300, a width of 40
        // would need a height of 600.
        ShowNumber(m_width, m_shown.width);
        ShowNumber(m_height, m_shown.height);
        AppMessageBox(this,
                      u"縦横比を固定すると、サイズが 0.1 から 500mmの範囲に収まらないので、値を変更できません！"_s);
        return;
    }
    (widthLeads ? m_height : m_width)->SetValueClamped(coupled);
    if (m_shown.lineWidth)
        m_lineWidth->SetValueClamped(*m_shown.lineWidth * factor);
}

void CEquipMarkPage::UpdateControlStates()
{
    // An empty mark does not equal 0, so only the choice of no mark turns the groups off.
    const bool sized = GetMark() != 0;
    m_sizeGroup->setEnabled(sized);
    m_turnGroup->setEnabled(sized);
    m_angle->setEnabled(m_turn->checkedId() == ToAngle + 1000);
}
