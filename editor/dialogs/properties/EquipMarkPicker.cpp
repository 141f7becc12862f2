/*
 * Lets the user choose an equipment mark from a list of categories and a grid with the marks of
 * the current one. SetMark takes a mark from outside and turns to its category without a signal,
 * while the user's clicks run through Choose, which stores the mark and emits markChosen. FillGrid
 * rebuilds the grid from the current row and m_mark after a change of category or cell size.
 */
#include "editor/dialogs/properties/EquipMarkPicker.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "editor/frames/EquipMarks.h"

#include <QMouseEvent>
#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

// The last category stands for mark 0, so picking its row is already the choice.
constexpr int noMarks = EquipMark::categoryCount - 1; // the category
constexpr int columns = 7;

} // namespace

QPixmap MakeMarkPicture(int mark, const QColor &color, int side)
{
    constexpr int devicePixels = 2;
    QPixmap picture(QSize(side, side) * devicePixels);
    picture.setDevicePixelRatio(devicePixels);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    const QRectF place = EquipMark::FitIntoCell(mark, QRectF(0, 0, side, side));
    EquipMark::DrawMarkSymbol(painter, place, mark, color, EquipMark::GetUsualLineWidth(place.size()));
    return picture;
}

void CEquipMarkThumbnailCtrl::mousePressEvent(QMouseEvent *event)
{
    if (indexAt(event->pos()).isValid())
        CThumbnailCtrl::mousePressEvent(event);
}

EquipMarkPicker::EquipMarkPicker(QWidget *parent)
    : QWidget(parent), m_categories(new QListWidget), m_grid(new CEquipMarkThumbnailCtrl), m_color(lookColours().mark)
{
    for (int i = 0; i < EquipMark::categoryCount; ++i)
        m_categories->addItem(EquipMark::GetMarkCategoryName(i));
    m_categories->setFixedWidth(118);
    m_grid->SetEmptyText(u"マークは表示されません。"_s);
    m_grid->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    m_grid->setDragEnabled(false);
    m_grid->SetOutlines(false);
    InRow(this, {m_categories, {m_grid, 1}});
    SetNamesShown(false);

    connect(m_categories, &QListWidget::currentRowChanged, this, [this](int category) {
        FillGrid();
        if (category == noMarks)
            Choose(0);
    });
    connect(m_grid, &CThumbnailCtrl::itemSelected, this, [this](int place) {
        if (const CThumbnailObj *item = m_grid->GetItem(place))
            Choose(item->data.toInt());
    });
}

void EquipMarkPicker::SetNoMarkOffered(bool on)
{
    m_categories->item(noMarks)->setHidden(!on);
}

void EquipMarkPicker::SetNamesShown(bool on)
{
    m_grid->SetCaptionLines(on ? 1 : 0);
    m_grid->SetCellSize(on ? QSize(80, 34) : QSize(30, 30));
    m_grid->setMinimumWidth(columns * m_grid->gridSize().width() + 20);
    m_grid->setMinimumHeight(m_grid->gridSize().height() * (on ? 4 : 5) + 4);
    FillGrid();
}

void EquipMarkPicker::SetMark(std::optional<int> mark)
{
    m_mark = mark;
    // An unset mark opens category 0 and mark 0 the last one; a negative answer from GetCategoryOf
    // is raised to 0.
    const int category = !mark ? 0 : *mark > 0 ? EquipMark::GetCategoryOf(*mark) : noMarks;
    ShowCategory(std::max(category, 0));
}

void EquipMarkPicker::ShowCategory(int category)
{
    // Unblocked, a move to the last row would run Choose(0) as if the user had clicked it; hence
    // FillGrid is called by hand. The category must be an existing row, and a hidden one gives way
    // to row 0.
    const QSignalBlocker block(m_categories);
    m_categories->setCurrentRow(m_categories->item(category)->isHidden() ? 0 : category);
    FillGrid();
}

void EquipMarkPicker::FillGrid()
{
    // SelectItem below must not reach Choose like a click of the user.
    const QSignalBlocker block(m_grid);
    m_grid->RemoveAllItems();
    const int category = m_categories->currentRow();
    if (category < 0)
        return;
    for (int i = 0; i < EquipMark::GetMarkCategoryCount(category); ++i) {
        const int mark = EquipMark::GetMarkIndex(category, i);
        QImage picture = MakeMarkPicture(mark, m_color, m_grid->GetCellSize().height()).toImage();
        // A side of 34 gives 68 x 68 pixels at ratio 2; at ratio 1 the image counts as 68 wide.
        picture.setDevicePixelRatio(1); // the grid fits it in
        m_grid->AddItem({{}, EquipMark::GetMarkName(mark), picture, mark});
        if (m_mark == mark)
            m_grid->SelectItem(i);
    }
}

void EquipMarkPicker::Choose(int mark)
{
    if (m_mark == mark)
        return;
    m_mark = mark;
    emit markChosen(mark);
}
