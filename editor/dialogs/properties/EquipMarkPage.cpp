#include "editor/dialogs/properties/EquipMarkPage.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/ThumbnailCtrl.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

constexpr double least = 0.1, most = 500; // mm
constexpr int cell = 40;
constexpr int noMarks = EquipMark::categoryCount - 1; // the category
const QColor exampleColor(242, 151, 0);

// By how many degrees the choices turn a mark; the last one says the angle itself.
enum Turn { Left = 90, Right = -90, Half = 180, ToAngle = 0 };

QImage pictureOf(int mark)
{
    QImage image(cell * 2, cell * 2, QImage::Format_RGB32); // for fine screens
    image.fill(Qt::white);
    QPainter painter(&image);
    const QRectF place = QRectF(image.rect()).adjusted(4, 4, -4, -4);
    EquipMark::DrawMarkSymbol(painter, EquipMark::FitIntoCell(mark, place), mark, exampleColor, 2);
    return image;
}

} // namespace

CEquipMarkPage::CEquipMarkPage(const ObjPageOptions &options, QWidget *parent)
    : CObjPropPage(parent), m_options(options), m_categories(new QListWidget), m_grid(new CThumbnailCtrl),
      m_name(new QLabel), m_sizeGroup(MakeSizeGroup()), m_turnGroup(MakeTurnGroup())
{
    const int shown = options.marks == ObjPageOptions::Marks::OfObject || options.marks == ObjPageOptions::Marks::Choice
                          ? EquipMark::categoryCount
                          : noMarks;
    for (int i = 0; i < shown; ++i)
        m_categories->addItem(EquipMark::GetMarkCategoryName(i));
    m_categories->setFixedWidth(140);
    m_grid->SetCellSize({cell, cell});
    m_grid->SetCaptionLines(0);
    m_grid->setMinimumSize(7 * (cell + 22) + 24, 220); // seven beside each other
    m_grid->SetEmptyText(u"マークは表示されません。"_s);
    connect(m_categories, &QListWidget::currentRowChanged, this, &CEquipMarkPage::OnCategoryChange);
    connect(m_grid, &CThumbnailCtrl::itemSelected, this, &CEquipMarkPage::OnSelectMark);
    connect(m_grid, &CThumbnailCtrl::itemHovered, this, [this](int place) {
        const CThumbnailObj *item = m_grid->GetItem(place);
        m_name->setText(EquipMark::GetMarkName(item ? item->data.toInt() : m_mark.value_or(0)));
    });

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins(Space::around, Space::around, Space::around, Space::around);
    layout->setSpacing(Space::rows);
    layout->addWidget(m_categories, 0, 0);
    layout->addWidget(m_grid, 0, 1, 1, 2);
    layout->addWidget(m_name, 1, 1, 1, 2);
    auto *groups = new QHBoxLayout;
    groups->setSpacing(Space::around);
    groups->addWidget(m_sizeGroup, 0, Qt::AlignTop);
    groups->addWidget(m_turnGroup, 0, Qt::AlignTop);
    groups->addStretch();
    layout->addLayout(groups, 2, 0, 1, 3);
    layout->setRowStretch(0, 1);
    layout->setColumnStretch(1, 1);
    m_sizeGroup->setVisible(options.marks != ObjPageOptions::Marks::Choice);
    m_turnGroup->setVisible(options.marks == ObjPageOptions::Marks::OfObject ||
                            options.marks == ObjPageOptions::Marks::OfBareMark);
}

QWidget *CEquipMarkPage::MakeSizeGroup()
{
    m_width = MakeNumber(least, most, u"mm"_s);
    m_height = MakeNumber(least, most, u"mm"_s);
    m_lineWidth = MakeNumber(0.01, 100, u"mm"_s, 2);
    m_lineWidth->SetStep(0.01);
    m_lock = new QCheckBox(u"縦横比を固定(&L)"_s);
    m_lock->setChecked(true);
    auto *group = new QGroupBox(u"サイズ"_s, this);
    auto *form = new QFormLayout(group);
    form->setLabelAlignment(Qt::AlignLeft);
    form->addRow(u"幅(&W):"_s, m_width);
    form->addRow(u"高さ(&H):"_s, m_height);
    form->addRow(u"線幅(&T):"_s, m_lineWidth);
    form->addRow(m_lock);
    connect(m_width, &CNumEdit::valueCommitted, this, [this] { OnSizeEdited(true); });
    connect(m_height, &CNumEdit::valueCommitted, this, [this] { OnSizeEdited(false); });
    connect(m_lineWidth, &CNumEdit::valueCommitted, this, [this] { m_shown = GetSize(); });
    return group;
}

QWidget *CEquipMarkPage::MakeTurnGroup()
{
    m_angle = MakeNumber(-360, 360, u"度"_s);
    m_turn = new QButtonGroup(this);
    auto *group = new QGroupBox(u"回転"_s, this);
    auto *grid = new QGridLayout(group);
    int row = 0;
    for (const auto &[turn, caption] : {std::pair{Left, u"左90度(&E)"_s},
                                        {Right, u"右90度(&F)"_s},
                                        {Half, u"180度(&G)"_s},
                                        {ToAngle, u"角度(&A):"_s}}) {
        auto *button = new QRadioButton(caption);
        m_turn->addButton(button, turn + 1000); // the group wants positive numbers
        grid->addWidget(button, row++, 0);
    }
    grid->addWidget(m_angle, row - 1, 1);
    connect(m_turn, &QButtonGroup::idToggled, this, &CEquipMarkPage::UpdateControlStates);
    return group;
}

void CEquipMarkPage::LoadProperties(const PROPINFO &info)
{
    m_mark = info.mark.number;
    m_sizes = info.markSizes.value_or(CMarkInfoTbl());
    m_loadedAngle = info.mark.angle;
    const auto toMm = [](const std::optional<int> &value, double unit) {
        return value ? std::optional(*value / unit) : std::nullopt;
    };
    ShowNumber(m_width, toMm(info.mark.width, 10));
    ShowNumber(m_height, toMm(info.mark.height, 10));
    ShowNumber(m_lineWidth, toMm(info.mark.lineWidth, 100));
    ShowNumber(m_angle, info.mark.angle);
    m_turn->button(ToAngle + 1000)->setChecked(true);
    m_shown = GetSize();

    const QSignalBlocker block(m_categories);
    const int category = m_mark && *m_mark > 0 ? EquipMark::GetCategoryOf(*m_mark) : m_mark == 0 ? noMarks : 0;
    m_categories->setCurrentRow(std::clamp(category, 0, m_categories->count() - 1));
    FillGrid(m_categories->currentRow());
    if (m_options.marks == ObjPageOptions::Marks::Sizes)
        m_grid->SelectItem(0);
    UpdateControlStates();
}

void CEquipMarkPage::StoreProperties(PROPINFO &info) const
{
    const Size size = GetSize();
    const auto units = [](const std::optional<double> &mm, double unit, std::optional<int> &field) {
        if (mm)
            field = qRound(*mm * unit);
    };
    if (m_options.marks == ObjPageOptions::Marks::Sizes) {
        CMarkInfoTbl sizes = m_sizes;
        if (m_mark && size.width && size.height && size.lineWidth)
            sizes.Set(*m_mark, {qRound(*size.width * 10), qRound(*size.height * 10), qRound(*size.lineWidth * 100)});
        info.markSizes = sizes;
        return;
    }
    if (m_mark)
        info.mark.number = m_mark;
    if (m_options.marks == ObjPageOptions::Marks::Choice)
        return;
    units(size.width, 10, info.mark.width);
    units(size.height, 10, info.mark.height);
    units(size.lineWidth, 100, info.mark.lineWidth);
    // A turn counts from where the mark is; marks that differ all get the same.
    const int turn = m_turn->checkedId() - 1000;
    if (turn != ToAngle)
        info.mark.angle = std::fmod(m_loadedAngle.value_or(0) + turn, 360);
    else if (const std::optional<double> angle = ReadNumber(m_angle))
        info.mark.angle = angle;
}

void CEquipMarkPage::OnCategoryChange(int category)
{
    FillGrid(category);
    if (category == noMarks)
        m_mark = 0;
    UpdateControlStates();
}

void CEquipMarkPage::FillGrid(int category)
{
    const QSignalBlocker block(m_grid);
    m_grid->RemoveAllItems();
    for (int i = 0; i < EquipMark::GetMarkCategoryCount(category); ++i) {
        const int mark = EquipMark::GetMarkIndex(category, i);
        m_grid->AddItem({{}, EquipMark::GetMarkName(mark), pictureOf(mark), mark});
        if (m_mark == mark)
            m_grid->SelectItem(i);
    }
    m_name->setText(EquipMark::GetMarkName(m_mark.value_or(0)));
}

void CEquipMarkPage::OnSelectMark(int place)
{
    const CThumbnailObj *item = m_grid->GetItem(place);
    if (!item || m_mark == item->data.toInt())
        return;
    PROPINFO edited;
    StoreProperties(edited);
    m_sizes = edited.markSizes.value_or(m_sizes);
    m_mark = item->data.toInt();
    m_name->setText(EquipMark::GetMarkName(*m_mark));
    ShowSize(m_sizes.Find(*m_mark));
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
    const Size now = GetSize();
    const std::optional<double> &before = widthLeads ? m_shown.width : m_shown.height;
    const std::optional<double> &after = widthLeads ? now.width : now.height;
    const std::optional<double> &other = widthLeads ? m_shown.height : m_shown.width;
    if (!before || !after || !other || *before == *after)
        return;
    const double factor = *after / *before, coupled = *other * factor;
    if (coupled < least || coupled > most) {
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
    const bool sized = m_mark != 0;
    m_sizeGroup->setEnabled(sized);
    m_turnGroup->setEnabled(sized);
    m_angle->setEnabled(m_turn->checkedId() == ToAngle + 1000);
}
