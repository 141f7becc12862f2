/*
 * Shows rows with marks, pictures, masks and names, and turns mouse and keys on them into signals.
 * SetRows hands the rows to RowModel, which makes a picture when RowPainter asks for it and keeps
 * it until the next SetRows marks it old. RowPlaces says where the parts of a row lie for
 * painting, hit testing and the name editor, so these agree. Press, move and release share
 * m_pressed, m_gap and m_again, and end as a click, a move or a delayed rename. Renamed and moved
 * change no row here; the list shows the result with the next SetRows.
 */
#include "retouch/panels/RowList.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "common/RowsModel.h"

#include <QApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QRegularExpressionValidator>
#include <QScrollBar>
#include <QThreadPool>
#include <QTimer>

namespace retouch {

namespace {

constexpr int markWidth = 24, margin = 9, longestName = 127;
constexpr QSize small(32, 24), large(104, 70);

// The one source of row heights. Dragging and the drop line divide and multiply by it instead of
// asking the view, so rows of one list must not differ in height.
int heightOf(RowList::Shape shape)
{
    return shape == RowList::Shape::Pages ? 97 : shape == RowList::Shape::Steps ? 30 : 36;
}

// Where the parts of a row lie.
struct RowPlaces
{
    QRect picture, name, link, mask;

    // Parts that the row lacks keep an empty rectangle, which contains no point, so SpotAt cannot
    // hit them.
    RowPlaces(const QRect &row, RowList::Shape shape, const ListRow &content)
    {
        if (shape == RowList::Shape::Pages) {
            picture = QRect(row.left() + (row.width() - large.width()) / 2, row.top() + 5, large.width(),
                            large.height());
            name = QRect(row.left() + 8, picture.bottom() + 3, row.width() - 16, 18);
            // The mask stands to the right of the picture with their lower edges level: its top is
            // 23 above the picture's last line and it is 24 high.
            if (content.mask)
                mask = QRect(picture.bottomRight() + QPoint(margin, 1 - small.height()), small);
            return;
        }
        const int middle = row.top() + row.height() / 2;
        // With two marks and the row at 0, the picture starts at 9 + 48 = 57 and ends at 88, and
        // the name starts at 97.
        int left = row.left() + margin + markWidth * int(content.marks.size());
        if (content.picture) {
            picture = QRect(QPoint(left, middle - small.height() / 2), small);
            left = picture.right() + 9;
        }
        // Laid out from the right edge inwards. In a row 200 wide the mask starts at 158, the link
        // at 134, and the name ends at 130. The link has its place beside a mask even while the
        // two are not linked, so a click there can be told apart.
        int right = row.right() - margin;
        if (content.mask) {
            mask = QRect(QPoint(right - small.width(), middle - small.height() / 2), small);
            link = QRect(mask.left() - 24, middle - 8, 16, 16);
            right = link.left() - 4;
        }
        name = QRect(QPoint(left, row.top()), QPoint(right, row.bottom()));
    }
};

} // namespace

// Holds the rows and a cache of their pictures, which are made on request and so just for rows
// that get painted.
class RowModel : public RowsModel
{
public:
    using RowsModel::RowsModel;

    void Set(const QList<ListRow> &rows)
    {
        const bool same = rows.size() == m_rows.size(); // then an open editor and the scrolling stay
        if (!same)
            beginResetModel();
        m_rows = rows;
        // Jobs still waiting were meant for the former rows and are dropped. One that already runs
        // goes on and still delivers.
        m_workers.clear();
        for (Shown &shown : m_pictures)
            shown.old = true;
        if (!same)
            m_pictures.clear();
        same ? emit dataChanged(index(0), index(int(rows.size()) - 1)) : endResetModel();
    }
    const ListRow &Row(int row) const { return m_rows.at(row); }
    // The key is twice the row, plus one for the mask: row 3 has 6 and 7. The answer refers into
    // the hash, where a new entry can move it, so use it before asking for the next.
    const QPixmap &Picture(int row, bool mask)
    {
        Shown &shown = m_pictures[2 * row + mask];
        const ListRow &about = m_rows.at(row);
        // The flag is cleared before the picture is made, so repaints in the meantime do not start
        // a second job for it.
        if (!std::exchange(shown.old, false))
            return shown.picture;
        if (!mask && about.laterPicture)
            MakeLater(row, about.laterPicture()); // until then the one from before
        else
            shown.picture = QPixmap::fromImage(mask ? about.mask() : about.picture());
        return shown.picture;
    }
    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    QVariant RowData(int row, int role) const override
    {
        // The tool tip gives the whole name where the painted one is shortened.
        if (role == Qt::DisplayRole || role == Qt::EditRole || role == Qt::ToolTipRole)
            return Row(row).name;
        return {};
    }
    Qt::ItemFlags flags(const QModelIndex &index) const override
    {
        // The view's edit() refuses rows without this flag. Whether names may be changed at all is
        // decided in RowList by m_names.
        return RowsModel::flags(index) | Qt::ItemIsEditable;
    }

    ~RowModel() override
    {
        // A running job holds this and posts its result to it, so the model must outlive it.
        // Dropping the waiting jobs first keeps the wait to those already running.
        m_workers.clear();
        m_workers.waitForDone();
    }

private:
    struct Shown
    {
        QPixmap picture;
        bool old = true;
    };

    void MakeLater(int row, std::function<QImage()> make)
    {
        m_workers.setMaxThreadCount(2);
        // The worker makes just a QImage; the pixmap and the members are touched in the model's
        // own thread, to which the result is posted. The id is taken before the job starts, so
        // m_last needs no lock.
        m_workers.start([this, row, id = ++m_last, make = std::move(make)] {
            const QImage made = make();
            QMetaObject::invokeMethod(this, [this, row, id, made] {
                Shown &shown = m_pictures[2 * row];
                // The list may have become shorter, and jobs may finish out of order. If job 5 for
                // a row delivers before job 4, m_newest is 5 and the late 4 is dropped; if 4 comes
                // first, it shows until 5 arrives.
                if (row >= m_rows.size() || id < m_newest.value(row))
                    return;
                m_newest[row] = id;
                shown.picture = QPixmap::fromImage(made);
                emit dataChanged(index(row), index(row));
            });
        });
    }

    QList<ListRow> m_rows;
    QHash<int, Shown> m_pictures;
    QHash<int, int> m_newest; // of the pictures that were made later
    int m_last = 0;
    QThreadPool m_workers;
};

namespace {

// Paints rows and edits their names in place, with the places from RowPlaces and the pictures from
// RowModel.
class RowPainter : public RowDelegate
{
public:
    RowPainter(RowList &list, RowModel &model, RowList::Shape shape)
        : RowDelegate(&list), m_list(list), m_model(model), m_shape(shape)
    {}

    QSize sizeHint(const QStyleOptionViewItem &, const QModelIndex &) const override { return {0, heightOf(m_shape)}; }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const LookColours &colours = lookColours();
        const bool current = option.state & QStyle::State_Selected;
        const ListRow &row = m_model.Row(index.row());
        const RowPlaces places(option.rect, m_shape, row);
        painter->save();
        if (current || option.state & QStyle::State_MouseOver) {
            QColor ground = colours.softAccent;
            ground.setAlphaF(current ? 1 : 0.7F);
            painter->fillRect(option.rect, ground);
        }
        painter->fillRect(QRect(option.rect.bottomLeft(), QSize(option.rect.width(), 1)), colours.line);
        for (int i = 0; i < row.marks.size(); ++i) {
            const bool soft = row.marks[i].startsWith(u'~');
            // Cell i begins at 3 + 24 * i, as SpotAt counts it, and the icon of 16 has 4 free on
            // both sides.
            const QRect place(option.rect.left() + 7 + markWidth * i, places.name.center().y() - 7, 16, 16);
            // Taking mid(soft) cuts off the "~", since true counts as 1.
            if (!row.marks[i].isEmpty())
                Icon(row.marks[i].mid(soft))
                    .paint(painter, place, Qt::AlignCenter, soft ? QIcon::Disabled : QIcon::Normal);
        }
        // The colour for a marked row wins over the one for the part being edited; an invalid
        // colour means the plain thin frame.
        if (row.picture || row.laterPicture)
            DrawPicture(*painter, places.picture, m_model.Picture(index.row(), false),
                        row.marked                       ? colours.mark
                        : row.edited == ListRow::Picture ? colours.accent
                                                         : QColor());
        if (row.mask) {
            if (row.linked)
                Icon(QStringLiteral("hyperlink")).paint(painter, places.link);
            painter->setOpacity(row.maskOff ? 0.4 : 1);
            DrawPicture(*painter, places.mask, m_model.Picture(index.row(), true),
                        row.edited == ListRow::Mask ? colours.accent : QColor());
            painter->setOpacity(1);
        }
        QFont font = option.font;
        font.setBold(current);
        painter->setFont(font);
        painter->setPen(current ? colours.accent : row.soft ? colours.softText : colours.text);
        const int side = m_shape == RowList::Shape::Pages ? Qt::AlignHCenter : Qt::AlignLeft;
        painter->drawText(places.name, Qt::AlignVCenter | side,
                          QFontMetrics(font).elidedText(row.name, Qt::ElideMiddle, places.name.width()));
        painter->restore();
    }

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        // The name is a QString, for which Qt's standard factory makes a line edit; the cast below
        // relies on that.
        QWidget *editor = QStyledItemDelegate::createEditor(parent, option, index);
        editor->setAutoFillBackground(true); // the name behind it does not shine through
        auto *name = qobject_cast<QLineEdit *>(editor);
        name->setMaxLength(longestName);
        if (m_list.GetNames() == RowList::Names::AsOfFiles)
            name->setValidator(
                new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[^\\\\/:,;*?\"<>|]*")), name));
        return editor;
    }
    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option,
                              const QModelIndex &index) const override
    {
        const QRect name = RowPlaces(option.rect, m_shape, m_model.Row(index.row())).name;
        // Makes the field 24 high around the middle of the name, whatever the shape: a name 36
        // high loses 6 above and below, one of 18 gains 3.
        editor->setGeometry(name.adjusted(-6, (name.height() - 24) / 2, 0, -(name.height() - 24) / 2));
    }
    void setModelData(QWidget *editor, QAbstractItemModel *, const QModelIndex &index) const override
    {
        // Spaces at the ends are cut off first, so a name of spaces counts as empty. An unchanged
        // name sends no signal.
        const QString name = qobject_cast<QLineEdit *>(editor)->text().trimmed();
        if (name.isEmpty()) // told once the field is gone
            QTimer::singleShot(0, &m_list, [&list = m_list] { ShowError(&list, Error(25)); });
        else if (name != m_model.Row(index.row()).name)
            emit m_list.renamed(index.row(), name);
    }

private:
    // A picture smaller than its place lies in the middle of it; the frame goes around the picture.
    static void DrawPicture(QPainter &painter, const QRect &place, const QPixmap &picture, const QColor &frame)
    {
        // The size is in logical pixels, and a picture not made yet gets a frame as large as its
        // place. A picture 20 wide in a place of 32 starts 6 further right.
        const QSize size = picture.isNull() ? place.size() : picture.size() / picture.devicePixelRatio();
        const QRect at = QRect(
            place.topLeft() + QPoint((place.width() - size.width()) / 2, (place.height() - size.height()) / 2), size);
        painter.drawPixmap(at.topLeft(), picture);
        painter.setBrush(Qt::NoBrush);
        painter.setPen(frame.isValid() ? QPen(frame, 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin)
                                       : QPen(lookColours().line, 1));
        // The thin line runs just outside the picture: for columns 100 to 131 it is drawn at 99
        // and 132. The thick one lies on the edge and covers a little of it.
        painter.drawRect(frame.isValid() ? at : at.adjusted(-1, -1, 0, 0));
    }

    RowList &m_list;
    RowModel &m_model;
    RowList::Shape m_shape;
};

} // namespace

RowList::RowList(Shape shape) : m_shape(shape), m_model(new RowModel(this))
{
    setModel(m_model);
    setItemDelegate(new RowPainter(*this, *m_model, shape));
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollMode(ScrollPerPixel);
    // The view opens no editor by itself; timerEvent and keyPressEvent call edit() when renaming
    // is allowed.
    setEditTriggers(NoEditTriggers);
    setUniformItemSizes(true);
    setMinimumHeight(heightOf(Shape::Rows)); // small screens have room for one row
    setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_Hover);
}

QSize RowList::PictureSize(Shape shape)
{
    return shape == Shape::Pages ? large : small;
}

int RowList::RowCount() const
{
    return m_model->rowCount();
}

void RowList::SetRows(const QList<ListRow> &rows, int current)
{
    // Keeps currentChanged from sending chosen for a row that the caller has set itself.
    m_filling = true;
    m_model->Set(rows);
    // A refresh with the same current row leaves the scrolling alone. After a reset the view has
    // no current row, so it is set again.
    if (const QModelIndex index = m_model->index(current); index != currentIndex() || !currentIndex().isValid()) {
        setCurrentIndex(index);
        scrollTo(index);
    }
    m_filling = false;
}

RowList::Spot RowList::SpotAt(QPoint at) const
{
    const QModelIndex index = indexAt(at);
    if (!index.isValid())
        return {};
    const QRect row = visualRect(index);
    const ListRow &content = m_model->Row(index.row());
    const RowPlaces places(row, m_shape, content);
    // A mark's cell takes the full height of the row, also where its icon is empty. At 30 from the
    // left, (30 - 3) / 24 gives mark 1; the first 3 pixels belong to mark 0.
    if (const int mark = (at.x() - row.left() - 3) / markWidth; mark < content.marks.size())
        return {Place::Mark, index.row(), std::max(0, mark)};
    return {places.mask.contains(at)      ? Place::Mask
            : places.link.contains(at)    ? Place::Link
            : places.picture.contains(at) ? Place::Picture
                                          : Place::Name,
            index.row()};
}

// The current row stays marked as such, also after a click beside the rows or with Ctrl.
QItemSelectionModel::SelectionFlags RowList::selectionCommand(const QModelIndex &index, const QEvent *) const
{
    return index.isValid() ? QItemSelectionModel::ClearAndSelect : QItemSelectionModel::NoUpdate;
}

void RowList::currentChanged(const QModelIndex &current, const QModelIndex &previous)
{
    QListView::currentChanged(current, previous);
    if (!m_filling && current.isValid())
        emit chosen(current.row());
}

bool RowList::Marks(const QMouseEvent &event) const
{
    return m_markable && event.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
}

void RowList::mousePressEvent(QMouseEvent *event)
{
    const Spot spot = SpotAt(event->pos());
    m_rename.stop();
    // Has to be worked out before the base class sees the press, which makes the row current.
    // Otherwise the first click on another row would already count as the one that renames.
    m_again = m_names != Names::Fixed && hasFocus() && event->button() == Qt::LeftButton && !event->modifiers() &&
              spot.place == Place::Name && spot.row == CurrentRow() &&
              m_model->Row(spot.row).edited != ListRow::Mask; // else it goes back to the layer
    // These clicks skip the base class, so the current row stays and no drag begins.
    if (event->button() == Qt::LeftButton && spot.row >= 0 && (spot.place == Place::Mark || Marks(*event))) {
        emit clicked(spot.row, spot.place, spot.mark, event->modifiers());
        return;
    }
    // Sends chosen if the row changes, so that signal comes before clicked.
    QListView::mousePressEvent(event);
    if (event->button() != Qt::LeftButton || spot.row < 0)
        return;
    m_pressed = m_movable ? spot.row : -1;
    m_from = event->pos();
    emit clicked(spot.row, spot.place, spot.mark, event->modifiers());
}

void RowList::mouseMoveEvent(QMouseEvent *event)
{
    // Moves with a button down are kept from the base class, which would carry the selection along
    // with the mouse.
    if (m_pressed < 0 || !(event->buttons() & Qt::LeftButton)) {
        if (!event->buttons())
            QListView::mouseMoveEvent(event);
        return;
    }
    // The distance counts just until the drag has begun; after that the mouse may come back close
    // to where it started.
    if (m_gap < 0 && (event->pos() - m_from).manhattanLength() < QApplication::startDragDistance())
        return;
    const int height = heightOf(m_shape), y = event->pos().y();
    if (y < 0 || y > viewport()->height())
        verticalScrollBar()->setValue(verticalScrollBar()->value() + (y < 0 ? -height : height) / 4);
    // The gap is the row boundary nearest to the mouse, after any scrolling above. With rows of
    // 36, y = 50 gives gap 1 and y = 60 gap 2; RowCount() means behind the last row.
    Drop(std::clamp((y + verticalScrollBar()->value() + height / 2) / height, 0, RowCount()));
}

void RowList::mouseReleaseEvent(QMouseEvent *event)
{
    const int from = std::exchange(m_pressed, -1), gap = m_gap;
    Drop(-1);
    QListView::mouseReleaseEvent(event);
    // The gap counts the dragged row too, which leaves its place when it moves down: from 1 to gap
    // 4 ends at 3, from 3 to gap 1 at 1. Gaps 2 and 3 both leave row 2 where it is.
    const int to = gap > from ? gap - 1 : gap;
    if (from >= 0 && gap >= 0 && to != from)
        emit moved(from, to);
    // Renaming waits for the double click interval, so that a second click can still open the row
    // instead.
    if (std::exchange(m_again, false) && gap < 0 && SpotAt(event->pos()).place == Place::Name)
        m_rename.start(QApplication::doubleClickInterval(), this);
}

void RowList::mouseDoubleClickEvent(QMouseEvent *event)
{
    const Spot spot = SpotAt(event->pos());
    // Qt reports the second of two quick presses as a double click, so on a mark it must count as
    // a press, or every other click would be lost.
    if (spot.place == Place::Mark || Marks(*event))
        return mousePressEvent(event); // a quick second click
    if (event->button() != Qt::LeftButton || spot.row < 0)
        return;
    m_pressed = -1;
    m_again = false;
    m_rename.stop();
    emit opened(spot.row, spot.place);
}

void RowList::wheelEvent(QWheelEvent *event)
{
    m_rename.stop();
    QListView::wheelEvent(event);
}

void RowList::timerEvent(QTimerEvent *event)
{
    // The base class has timers of its own, which must reach it.
    if (event->timerId() != m_rename.timerId())
        return QListView::timerEvent(event);
    m_rename.stop();
    if (hasFocus() && currentIndex().isValid())
        edit(currentIndex());
}

void RowList::keyPressEvent(QKeyEvent *event)
{
    m_rename.stop();
    if (event->key() == Qt::Key_Escape && m_gap >= 0) {
        // Without a pressed row, further moves do nothing and the release sends no moved.
        m_pressed = -1;
        return Drop(-1);
    }
    if (event->key() == Qt::Key_F2 && m_names != Names::Fixed && currentIndex().isValid()) {
        edit(currentIndex());
        return;
    }
    // Ignored keys go on to the parent widget, and the list's own search by typed letters does not
    // start.
    if (event->key() == Qt::Key_Space || (!event->text().isEmpty() && event->text().front().isLetter()))
        return event->ignore(); // the image has a use for them
    QListView::keyPressEvent(event);
}

void RowList::Drop(int gap)
{
    m_gap = gap;
    viewport()->update();
}

void RowList::paintEvent(QPaintEvent *event)
{
    QListView::paintEvent(event);
    if (!RowCount()) {
        QPainter painter(viewport());
        painter.setPen(lookColours().softText);
        painter.drawText(viewport()->rect().adjusted(24, 0, -24, 0), Qt::AlignCenter | Qt::TextWordWrap, m_emptyText);
    }
    if (m_gap < 0)
        return;
    const int y = m_gap * heightOf(m_shape) - verticalScrollBar()->value();
    // Kept inside the view, so the line shows at both ends: in a view 360 high, gap 10 of rows of
    // 36 would start at 359 and is drawn from 357.
    QPainter(viewport())
        .fillRect(0, std::clamp(y - 1, 0, viewport()->height() - 3), viewport()->width(), 3, lookColours().accent);
}

} // namespace retouch
