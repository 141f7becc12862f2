/*
 * Draws a scrolling grid of captioned pictures and lets the user select, drag, reorder and drop
 * them. The view has a list model of its own, but counts, paths and painting go through model()
 * and its roles, so that an owner's model can take its place. The delegate paints the cells and
 * asks the loader for a picture when the model has none; the loader's signals then repaint the
 * view or mark the key as failed. The hovered row, the dragged rows and the insertion place are
 * shared by event handlers and painting. A drag runs from startDrag through dragMoveEvent to
 * dropEvent, and startDrag clears up after it.
 */
#include "common/ThumbnailCtrl.h"

#include "common/Caption.h"
#include "common/Labels.h"
#include "common/RowsModel.h"
#include "imaging/ThumbnailLoader.h"

#include <QDrag>
#include <QDropEvent>
#include <QMimeData>
#include <QPainter>
#include <QPixmapCache>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr int rim = 6; // between a picture and the highlight around it
constexpr int gap = 8; // between two highlights

// Scaled pictures are kept: scrolling paints them again and again.
QPixmap scaled(const QImage &image, const QSize &size, qreal ratio)
{
    // cacheKey() changes with the image's contents, so a renewed picture misses the old entry and
    // nothing has to be removed by hand. The ratio is part of the key because the same size needs
    // other pixels on another screen.
    const QString key =
        u"thumbnail %1 %2 %3 %4"_s.arg(image.cacheKey()).arg(size.width()).arg(size.height()).arg(ratio);
    QPixmap pixmap;
    if (!QPixmapCache::find(key, &pixmap)) {
        // The caller has already fitted the size to the picture's proportions, so they can be
        // ignored here. At a ratio of 1.5 a size of 96 × 64 gives 144 × 96 pixels, which the ratio
        // set below makes count as 96 × 64 again.
        pixmap = QPixmap::fromImage(image.scaled(size * ratio, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
        pixmap.setDevicePixelRatio(ratio);
        QPixmapCache::insert(key, pixmap);
    }
    return pixmap;
}

} // namespace

// The grid's own list as a model. Changes to the number or order of items go through the methods
// here, which tell the view before and after; whoever writes into the list directly has to call
// changed() for the row.
class CThumbnailCtrl::Items : public RowsModel
{
public:
    using RowsModel::RowsModel;
    QList<CThumbnailObj> list;

    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(list.size()); }
    QVariant RowData(int row, int role) const override
    {
        const CThumbnailObj &item = list[row];
        switch (role) {
        case Qt::DisplayRole:
        case Qt::ToolTipRole:
            return item.caption;
        case Qt::DecorationRole:
            return item.picture;
        case Qt::UserRole:
            return item.path;
        default:
            return {};
        }
    }
    Qt::ItemFlags flags(const QModelIndex &index) const override
    {
        return index.isValid() ? Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled
                               : Qt::ItemIsDropEnabled;
    }
    void insert(int at, CThumbnailObj item)
    {
        beginInsertRows({}, at, at);
        list.insert(at, std::move(item));
        endInsertRows();
    }
    void remove(int at)
    {
        beginRemoveRows({}, at, at);
        list.removeAt(at);
        endRemoveRows();
    }
    void clear()
    {
        beginResetModel();
        list.clear();
        endResetModel();
    }
    void changed(int at) { emit dataChanged(index(at), index(at)); }
    // Takes the given rows out and puts them back together, in list order, before the item that
    // stood at the old position. With A B C D E, rows 1 and 3 and before 4, the rest is A C E, at
    // becomes 2, and the result is A C B D E. The reset clears the selection, so the caller
    // selects the moved items again.
    void move(const QList<int> &rows, int before)
    {
        beginResetModel();
        QList<CThumbnailObj> moved, rest;
        int at = 0;
        for (int i = 0; i < list.size(); ++i) {
            if (rows.contains(i))
                moved << list[i];
            else
                rest << list[i];
            // Counts the items that stay in front of the target. It has to follow the sorting
            // above, so that the item just added to the rest is counted too.
            if (i < before)
                at = int(rest.size());
        }
        for (const CThumbnailObj &item : moved)
            rest.insert(at++, item);
        list = rest;
        endResetModel();
    }
};

class CThumbnailCtrl::Painter : public QStyledItemDelegate
{
public:
    explicit Painter(CThumbnailCtrl *grid) : QStyledItemDelegate(grid), m_grid(grid) {}

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return m_grid->gridSize(); }

    void paint(QPainter *p, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const LookColours &look = lookColours();
        const bool selected = option.state.testFlag(QStyle::State_Selected);
        const bool hovered = index.row() == m_grid->m_hovered;
        // What a cell is wider than its picture, rims and gap need. It is split between both
        // sides, the odd pixel going to the right: of 5 pixels 2 go left and 3 right, and the
        // highlight stays as wide as the picture cell and its rims.
        const int spare = option.rect.width() - m_grid->m_cell.width() - 2 * rim - gap; // of spread cells
        const QRect around = option.rect.adjusted(gap / 2 + spare / 2, gap / 2, -gap / 2 - (spare + 1) / 2, -gap / 2);
        p->save();
        p->setRenderHint(QPainter::Antialiasing);
        if (selected || hovered) {
            const double width = selected && hovered ? 2 : 1;
            p->setPen(selected ? QPen(look.accent, width) : Qt::NoPen);
            p->setBrush(look.softAccent);
            // Half the pen's width further in, so that the whole stroke lies inside the
            // highlight's area, also when it is 2 wide.
            p->drawRoundedRect(QRectF(around).adjusted(width / 2, width / 2, -width / 2, -width / 2), 4, 4);
        }
        const QRect cell(around.topLeft() + QPoint(rim, rim), m_grid->m_cell);
        paintPicture(p, cell, index);
        const QRect text(around.left() + 2, cell.bottom() + 4, around.width() - 4, around.bottom() - cell.bottom() - 5);
        const bool darkLook = look.panel.lightness() < 128; // where the accent would not stand out
        const QColor colour = selected && !darkLook ? look.accent : look.text;
        QFont font = m_grid->font();
        font.setBold(selected);
        const QString caption = index.data(Qt::DisplayRole).toString();
        // An item with a number is always drawn on a single line, whatever m_captionLines says.
        if (const QString number = index.data(ThumbnailNumber).toString(); !number.isEmpty()) {
            paintNumbered(p, text, number, caption, font, selected ? colour : look.softText, colour);
            p->restore();
            return;
        }
        p->setPen(colour);
        p->setFont(font);
        if (m_grid->m_captionLines == 1)
            p->drawText(text, Qt::AlignHCenter | Qt::AlignTop,
                        FitTextWithEllipsis(QFontMetricsF(font), caption, text.width(), true));
        else if (m_grid->m_captionLines > 1)
            p->drawText(text, Qt::AlignHCenter | Qt::AlignTop | Qt::TextWrapAnywhere, caption);
        p->restore();
    }

private:
    // Centres number and caption as one block. In a text 100 wide, a number of 13 and the space of
    // 7 leave 80 for the caption; if that takes 40, the block is 60 wide and begins 20 from the
    // left. The number is measured and drawn in the grid's plain font, as the caption may be bold,
    // and both stand on the same baseline.
    void paintNumbered(QPainter *p, const QRect &text, const QString &number, const QString &caption, const QFont &font,
                       const QColor &soft, const QColor &colour) const
    {
        constexpr int between = 7;
        const QFontMetrics plain(m_grid->font()), metrics(font);
        const int before = plain.horizontalAdvance(number) + between;
        const QString fitted = FitTextWithEllipsis(QFontMetricsF(font), caption, text.width() - before, true);
        const int all = before + metrics.horizontalAdvance(fitted);
        const int left = text.left() + std::max(0, (text.width() - all) / 2), line = text.top() + metrics.ascent();
        p->setPen(soft);
        p->setFont(m_grid->font());
        p->drawText(left, line, number);
        p->setPen(colour);
        p->setFont(font);
        p->drawText(left + before, line, fitted);
    }

    // The corner is the first pixel to the right of the marks. They go from there to the left, so
    // the first of the list stands outermost; each icon of 15 sits in its square of 21 with 3
    // pixels around it.
    void paintMarks(QPainter *p, QPoint corner, const QStringList &marks) const
    {
        constexpr int square = 21, icon = 15;
        for (const QString &mark : marks) {
            const QRect place(corner.x() - square, corner.y(), square, square);
            p->fillRect(place, lookColours().panel);
            Icon(mark).paint(p, place.adjusted(0, 0, icon - square, icon - square).translated(3, 3));
            corner.rx() -= square;
        }
    }

    void paintPicture(QPainter *p, const QRect &cell, const QModelIndex &index) const
    {
        const LookColours &look = lookColours();
        const QStringList marks = index.data(ThumbnailMarks).toStringList();
        QImage image = index.data(Qt::DecorationRole).value<QImage>();
        const QString path = index.data(ThumbnailKey).toString();
        // A picture of the model's own goes before that of the file. Keys that failed are left
        // out, otherwise each repaint would ask the loader for them again.
        const bool ofFile = image.isNull() && !path.isEmpty() && !m_grid->m_failed.contains(path);
        if (ofFile)
            image = m_grid->m_loader->thumbnail(path);
        if (image.isNull()) { // on its way, or a file that cannot be shown
            const QString name = index.data(ThumbnailIcon).toString();
            // A named icon grows with the cell, to a third of its height within 24 and 64: a cell
            // 96 high gets one of 32. The unnamed one stays at 24.
            const int size = name.isEmpty() ? 24 : std::clamp(cell.height() / 3, 24, 64);
            QRect place(0, 0, size, size);
            place.moveCenter(cell.center());
            Icon(name.isEmpty() ? u"picture"_s : name).paint(p, place, Qt::AlignCenter, QIcon::Disabled);
            // QRect's right edge is its last pixel, one short of the corner that paintMarks
            // expects.
            paintMarks(p, cell.topRight() + QPoint(1, 0), marks);
            return;
        }
        // Fits the picture to the cell, enlarging it if need be. One from the loader is then held
        // to its own size: 40 × 30 stays so in a cell of 96 × 96, while a picture of the model
        // would grow to 96 × 72.
        QSize size = image.size().scaled(cell.size(), Qt::KeepAspectRatio);
        if (ofFile) // a small one stays sharp
            size = size.boundedTo(image.size());
        // A very flat picture would round to nothing: 1000 × 2 in a cell of 96 × 96 comes out as
        // 96 × 0, and no pixmap can be made of that.
        QRect place({}, size.expandedTo({1, 1}));
        place.moveCenter(cell.center());
        if (m_grid->m_shadows)
            p->fillRect(place.translated(3, 3), look.line);
        // Only the picture fades. The shadow is drawn before, and the outline and marks come after
        // the opacity is back at 1.
        p->setOpacity(index.data(ThumbnailFaded).toBool() ? 0.4 : 1);
        p->drawPixmap(place.topLeft(), scaled(image, place.size(), m_grid->devicePixelRatioF()));
        p->setOpacity(1);
        p->setPen(look.line);
        p->setBrush(Qt::NoBrush);
        if (m_grid->m_outlines)
            p->drawRect(QRectF(place).adjusted(0.5, 0.5, -0.5, -0.5)); // covers the edge at every scale of the screen
        // One pixel in from the right and from the top, so the marks leave the outline visible.
        paintMarks(p, place.topRight() + QPoint(0, 1), marks);
    }

    CThumbnailCtrl *m_grid;
};

CThumbnailCtrl::CThumbnailCtrl(QWidget *parent) : QListView(parent), m_items(new Items(this))
{
    setModel(m_items);
    setItemDelegate(new Painter(this));
    setFlow(LeftToRight);
    setWrapping(true);
    setResizeMode(Adjust);
    setUniformItemSizes(true);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSelectionMode(SingleSelection);
    setMouseTracking(true);
    setDragEnabled(true);
    resizeCells();
    SetLoader(new ThumbnailLoader(300, this));
    // Painting asks again for whatever is in view, so requests from before the scrolling can be
    // dropped. The pointer may rest while the items move under it, hence the new hover. The slot
    // reads m_loader when it runs and so follows a later SetLoader.
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this] {
        m_loader->cancelWaiting();
        hover(m_pointer);
    });
}

// The grid keeps a plain pointer and does not take the loader over, so it has to live as long as
// the grid uses it. The ready signal repaints the whole viewport, as no item is looked up for it;
// painting then fetches the picture.
void CThumbnailCtrl::SetLoader(ThumbnailLoader *loader)
{
    m_loader = loader;
    connect(loader, &ThumbnailLoader::ready, viewport(), qOverload<>(&QWidget::update));
    connect(loader, &ThumbnailLoader::failed, this, [this](const QString &path) { m_failed.insert(path); });
}

void CThumbnailCtrl::resizeCells()
{
    const int caption = m_captionLines ? m_captionLines * fontMetrics().lineSpacing() + 4 : 0;
    QSize size = m_cell + QSize(2 * rim + gap, 2 * rim + gap + caption);
    if (m_spread) {
        const int width = viewport()->width() - 2; // else the list breaks its rows early
        size.setWidth(std::max(size.width(), width / std::max(1, width / size.width())));
    }
    // Every resize of the window comes through here; without a new size there is no need for a new
    // layout.
    if (size == gridSize())
        return;
    setGridSize(size);
    scheduleDelayedItemsLayout();
}

void CThumbnailCtrl::SetSpread(bool on)
{
    m_spread = on;
    verticalScrollBar()->setBackgroundRole(QPalette::Base);
    setVerticalScrollBarPolicy(on ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAsNeeded); // the width must not swing
    resizeCells();
}

void CThumbnailCtrl::resizeEvent(QResizeEvent *event)
{
    // Before the base class, so that it already works with the new cell size.
    resizeCells();
    QListView::resizeEvent(event);
}

// Both have to go before the repaint: a key left in m_failed is not asked for, and the loader
// might still answer with the old picture.
void CThumbnailCtrl::RenewPicture(const QString &key)
{
    m_failed.remove(key);
    m_loader->forget(key);
    viewport()->update();
}

void CThumbnailCtrl::SetCellSize(const QSize &picture)
{
    // Each side is raised on its own, so 10 × 200 becomes 16 × 200. This keeps the grid size above
    // zero, by which resizeCells and insertionAt divide.
    m_cell = picture.expandedTo({16, 16});
    resizeCells();
}

void CThumbnailCtrl::SetCaptionLines(int lines)
{
    m_captionLines = lines;
    resizeCells();
}

void CThumbnailCtrl::SetShadows(bool on)
{
    m_shadows = on;
    viewport()->update();
}

void CThumbnailCtrl::SetEmptyText(const QString &text)
{
    m_emptyText = text;
    viewport()->update();
}

int CThumbnailCtrl::InsertItem(int before, CThumbnailObj item)
{
    const int at = before < 0 || before > m_items->list.size() ? int(m_items->list.size()) : before;
    m_items->insert(at, std::move(item));
    return at;
}

bool CThumbnailCtrl::RemoveItem(int index)
{
    if (!GetItem(index))
        return false;
    m_items->remove(index);
    return true;
}

void CThumbnailCtrl::RemoveAllItems()
{
    m_failed.clear(); // a film may just have been on its way into the folder
    m_items->clear();
}

int CThumbnailCtrl::GetCount() const
{
    // Asks whichever model is set. GetItem and the methods that change items use the grid's own
    // list, which says nothing about a model set by the owner.
    return model()->rowCount();
}

const CThumbnailObj *CThumbnailCtrl::GetItem(int index) const
{
    // The bounds check that RemoveItem, SetPicture and SetCaption rely on. The pointer leads into
    // the list and is stale once items are added, removed or moved.
    return index >= 0 && index < m_items->list.size() ? &m_items->list[index] : nullptr;
}

void CThumbnailCtrl::SetPicture(int index, const QImage &picture)
{
    if (!GetItem(index))
        return;
    m_items->list[index].picture = picture;
    m_items->changed(index);
}

void CThumbnailCtrl::SetCaption(int index, const QString &caption)
{
    if (!GetItem(index))
        return;
    m_items->list[index].caption = caption;
    m_items->changed(index);
}

QList<int> CThumbnailCtrl::GetSelectedIndexes() const
{
    QList<int> rows;
    for (const QModelIndex &index : selectionModel()->selectedIndexes())
        rows << index.row();
    // The selection model gives the indexes in no fixed order, while dragging takes the first as
    // the topmost.
    std::ranges::sort(rows);
    return rows;
}

int CThumbnailCtrl::GetSelectedIndex() const
{
    // Goes through the ranges rather than single indexes, which stays quick with many items
    // selected. Ranges 5 to 7 and 2 to 3 give 2 here, and 5 in GetSelectedCount.
    int first = -1;
    for (const QItemSelectionRange &range : selectionModel()->selection())
        first = first < 0 ? range.top() : std::min(first, range.top());
    return first;
}

int CThumbnailCtrl::GetSelectedCount() const
{
    int count = 0;
    for (const QItemSelectionRange &range : selectionModel()->selection())
        count += range.height();
    return count;
}

QString CThumbnailCtrl::GetSelectedPath() const
{
    const int index = GetSelectedIndex();
    return index < 0 ? QString() : model()->index(index, 0).data(Qt::UserRole).toString();
}

bool CThumbnailCtrl::SelectItem(int index)
{
    if (index < 0 || index >= GetCount()) {
        clearSelection();
        return false;
    }
    // Whatever key is held: after Ctrl+Z it would join those that were selected.
    selectionModel()->setCurrentIndex(model()->index(index, 0), QItemSelectionModel::ClearAndSelect);
    return true;
}

// The first match is selected. If there is none, the selection stays as it was and the grid only
// goes to its top.
void CThumbnailCtrl::SelectItemByPath(const QString &path)
{
    for (int i = 0; i < GetCount(); ++i)
        if (model()->index(i, 0).data(Qt::UserRole).toString() == path) {
            SelectItem(i);
            return;
        }
    scrollToTop();
}

int CThumbnailCtrl::HitTest(const QPoint &position) const
{
    // An invalid index has row -1, which callers take for no item.
    return indexAt(position).row();
}

void CThumbnailCtrl::SetRearrangeable(bool on, std::function<bool(const QList<int> &, int)> mayMove)
{
    m_rearrangeable = on;
    m_mayMove = std::move(mayMove);
    // Drops are needed for two reasons, own items and things from outside, so each of the two
    // setters has to respect what the other has set.
    setAcceptDrops(on || m_drops.take);
}

void CThumbnailCtrl::SetDrops(ThumbnailDrops drops)
{
    // Whoever sets take must set offer as well: the drag events call offer without a check of its
    // own.
    m_drops = std::move(drops);
    setAcceptDrops(m_rearrangeable || m_drops.take);
}

void CThumbnailCtrl::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected)
{
    QListView::selectionChanged(selected, deselected);
    // Without a pressed button the selection came from a key or from the program, so the item
    // under the pointer stops counting. itemHovered(-1) then comes before itemSelected.
    if (QGuiApplication::mouseButtons() == Qt::NoButton)
        hover({});
    emit itemSelected(GetSelectedIndex());
}

void CThumbnailCtrl::hover(std::optional<QPoint> pointer)
{
    m_pointer = pointer;
    const int index = pointer ? HitTest(*pointer) : -1;
    // From 3 to 5 repaints and tells 5; from 5 to 5 tells 5 again without a repaint; from none to
    // none stays silent. An empty pointer is remembered too, so scrolling and layouts do not bring
    // the highlight back until the mouse moves or its wheel turns.
    if (std::exchange(m_hovered, index) != index)
        viewport()->update();
    else if (index < 0)
        return;
    emit itemHovered(index); // another item may have the same place now
}

void CThumbnailCtrl::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Delete))
        emit deletionWanted();
    else
        QListView::keyPressEvent(event);
}

void CThumbnailCtrl::mouseMoveEvent(QMouseEvent *event)
{
    hover(event->position().toPoint());
    QListView::mouseMoveEvent(event); // may drag, which ends elsewhere
}

void CThumbnailCtrl::leaveEvent(QEvent *event)
{
    QListView::leaveEvent(event);
    hover({});
}

void CThumbnailCtrl::wheelEvent(QWheelEvent *event)
{
    QListView::wheelEvent(event);
    hover(event->position().toPoint());
}

// After each layout, and with it after each change of the items.
void CThumbnailCtrl::updateGeometries()
{
    QListView::updateGeometries();
    // Only after the base class has placed everything, as HitTest depends on the finished layout.
    hover(m_pointer);
}

void CThumbnailCtrl::startDrag(Qt::DropActions)
{
    // Kept in a member because exec() below returns only when the drag is over, and dragMoveEvent
    // and dropEvent read it meanwhile.
    m_dragged = GetSelectedIndexes();
    if (m_dragged.isEmpty())
        return;
    auto *drag = new QDrag(this);
    if (m_dragData) {
        drag->setMimeData(m_dragData(m_dragged));
    } else {
        auto *data = new QMimeData;
        QList<QUrl> files;
        for (const int row : std::as_const(m_dragged))
            if (const QString path = model()->index(row, 0).data(Qt::UserRole).toString(); !path.isEmpty())
                files << QUrl::fromLocalFile(path);
        data->setUrls(files);
        drag->setMimeData(data);
    }
    drag->setPixmap(dragPicture());
    drag->setHotSpot({-12, -20}); // beside the pointer: what lies under it is where the items go
    // File managers do what is proposed, and to move would take the user's files away.
    const bool keeps = !m_rearrangeable || drag->mimeData()->hasUrls();
    drag->exec(Qt::CopyAction | Qt::MoveAction, keeps ? Qt::CopyAction : Qt::MoveAction);
    // Also for drags that were cancelled or ended elsewhere, where no dropEvent comes to this
    // grid.
    m_dragged.clear();
    m_insertion = -1;
    hover({}); // the pointer left without a word
    viewport()->update();
}

// The first of the dragged items, small, and how many they are.
QPixmap CThumbnailCtrl::dragPicture() const
{
    constexpr int side = 72;
    const QRect cell = visualRect(model()->index(m_dragged.first(), 0));
    const double ratio = devicePixelRatioF();
    QPixmap large(cell.size() * ratio);
    large.setDevicePixelRatio(ratio);
    large.fill(Qt::transparent);
    // Paints the cell as it looks in the grid. DrawChildren alone leaves out the window
    // background, so what the cell does not cover stays transparent.
    viewport()->render(&large, {}, QRegion(cell), DrawChildren);
    QPixmap picture = large.scaled(QSize(side, side) * ratio, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    picture.setDevicePixelRatio(ratio);
    if (m_dragged.size() > 1) {
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        const QString count = QString::number(m_dragged.size());
        // At least as wide as high, so a single digit stands in a circle; a number 24 wide gets a
        // badge of 34.
        const QRect badge(0, 0, std::max(20, fontMetrics().horizontalAdvance(count) + 10), 20);
        painter.setPen(Qt::NoPen);
        painter.setBrush(lookColours().accent);
        painter.drawRoundedRect(badge, 10, 10);
        painter.setPen(Qt::white);
        painter.drawText(badge, Qt::AlignCenter, count);
    }
    return picture;
}

// Gives the position before which a drop would insert, from 0 to the count. Half a cell is added,
// so the left half of an item means before it and the right half behind it: with cells 116 wide, x
// = 50 gives column 0 and x = 70 column 1. In a single column the upper and lower halves decide
// instead.
int CThumbnailCtrl::insertionAt(const QPoint &position) const
{
    const int columns = std::max(1, viewport()->width() / gridSize().width());
    if (columns == 1) {
        const int row = (position.y() + verticalOffset() + gridSize().height() / 2) / gridSize().height();
        return std::clamp(row, 0, GetCount());
    }
    // The column may equal the number of columns: behind the last item of a row is the same
    // position as before the first of the next.
    const int column = std::clamp((position.x() + gridSize().width() / 2) / gridSize().width(), 0, columns);
    const int row = std::max(0, (position.y() + verticalOffset()) / gridSize().height());
    return std::min(row * columns + column, GetCount());
}

QRect CThumbnailCtrl::insertionLine() const
{
    const int columns = std::max(1, viewport()->width() / gridSize().width());
    if (columns == 1)
        return {gap / 2, std::max(0, m_insertion * gridSize().height() - verticalOffset() - 1),
                gridSize().width() - gap, 3};
    // With 4 columns and 8 items, position 8 would fall into a third row that has no items. The
    // line is drawn at the right edge of item 7 instead.
    const bool atEnd = m_insertion > 0 && m_insertion == GetCount() && m_insertion % columns == 0;
    const int cell = atEnd ? m_insertion - 1 : m_insertion; // behind the last one of a full row
    const int x = cell % columns * gridSize().width() + (atEnd ? gridSize().width() : 0);
    const int y = cell / columns * gridSize().height() - verticalOffset();
    return {std::max(0, x - 1), y + gap / 2, 3, gridSize().height() - gap};
}

void CThumbnailCtrl::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->source() != this && m_drops.take) {
        event->setDropAction(m_drops.offer(*event));
        event->setAccepted(event->dropAction() != Qt::IgnoreAction);
        return;
    }
    event->setAccepted(m_rearrangeable && event->source() == this); // a refusal here would be the last word
}

void CThumbnailCtrl::dragMoveEvent(QDragMoveEvent *event)
{
    const bool own = event->source() == this;
    // Own items need a rearrangeable grid, others a taker. The two permissions do not stand in for
    // each other.
    if (own ? !m_rearrangeable : !m_drops.take)
        return event->ignore();
    const int before = insertionAt(event->position().toPoint());
    const bool copy = m_copyable && event->modifiers() & Qt::ControlModifier;
    const Qt::DropAction action = own ? (copy ? Qt::CopyAction : Qt::MoveAction) : m_drops.offer(*event);
    // The owner's question about moving is also asked when Ctrl makes it a copy.
    const bool good = own ? !m_mayMove || m_mayMove(m_dragged, before) : action != Qt::IgnoreAction;
    // dropEvent takes the place from here and does not work it out again, so a refused place has
    // to be -1.
    m_insertion = good ? before : -1;
    viewport()->update();
    event->setDropAction(action);
    event->setAccepted(good);
    // Near the upper and lower edge the list goes on.
    const int y = int(event->position().y()), edge = 24;
    // In a viewport 400 high, y = 10 scrolls 12 up and y = 380 scrolls 12 down; the scroll bar
    // keeps the value within its range.
    const int step = y < edge ? -edge / 2 : y > viewport()->height() - edge ? edge / 2 : 0;
    verticalScrollBar()->setValue(verticalScrollBar()->value() + step);
}

void CThumbnailCtrl::dragLeaveEvent(QDragLeaveEvent *)
{
    m_insertion = -1;
    viewport()->update();
}

void CThumbnailCtrl::dropEvent(QDropEvent *event)
{
    const int before = std::exchange(m_insertion, -1);
    viewport()->update();
    if (before < 0)
        return event->ignore();
    if (event->source() != this) {
        event->setDropAction(m_drops.offer(*event));
        event->accept();
        m_drops.take(*event, before);
        return;
    }
    const QList<int> items = m_dragged;
    if (m_copyable && event->modifiers() & Qt::ControlModifier) {
        event->setDropAction(Qt::CopyAction);
        event->accept();
        emit itemsCopied(items, before);
        return;
    }
    event->setDropAction(Qt::MoveAction);
    event->accept();
    // Only the grid's own list is reordered here. With a model of the owner, the owner does it
    // when itemsMoved comes.
    if (model() == m_items) {
        // Where the moved block begins once its items have left their old places. For rows 1 and 3
        // before 4, both stood in front, so it starts at 4 - 2 = 2 and rows 2 and 3 are selected.
        // This has to agree with Items::move.
        const int first = before - int(std::ranges::count_if(items, [&](int row) { return row < before; }));
        m_items->move(items, before);
        for (int i = 0; i < items.size(); ++i)
            selectionModel()->select(m_items->index(first + i), QItemSelectionModel::Select);
    }
    // Items and target are positions from before the move. itemSelected may already have come from
    // the selecting above.
    emit itemsMoved(items, before);
}

void CThumbnailCtrl::paintEvent(QPaintEvent *event)
{
    QListView::paintEvent(event);
    if (GetCount() == 0)
        PaintEmptyText(*this, m_emptyText);
    // After the items, so that the line lies over them.
    if (m_insertion >= 0)
        QPainter(viewport()).fillRect(insertionLine(), lookColours().accent);
}
