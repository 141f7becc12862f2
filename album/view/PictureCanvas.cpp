/*
 * Shows a picture or a drawing at a scale taken from a ZoomLadder, and lets the mouse zoom and
 * move it. SetPicture and SetDrawing each drop the other's content, store its size at scale 1 and
 * start again in ShowFirst. The scale lives in the ladder and the position in the scroll bars;
 * ContentRect joins both into the rectangle that painting and zooming use. After a change of scale
 * or size the bars need new ranges before they are given values, and zoomChanged tells listeners
 * to read the ladder again.
 */
#include "album/view/PictureCanvas.h"

#include "common/Look.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace album {

namespace {

// Must stay in ascending order: ZoomIn, ZoomOut and the insertion in SetRects rely on it.
constexpr double kZoomSteps[] = {1 / 100., 1 / 50., 3 / 100., 1 / 25., 1 / 20., 1 / 16., 1 / 12., 1 / 8., 1 / 7.,
                                 1 / 6.,   1 / 5.,  1 / 4.,   1 / 3.,  1 / 2.,  2 / 3.,  3 / 4.,  1,      2,
                                 3,        4,       5,        6,       7,       8,       12,      16};

// A fit found by division may miss a step by a rounding error. The tolerance is far below the
// smallest gap between steps, 0.01.
bool same(double a, double b)
{
    return std::abs(a - b) < 5e-7;
}

} // namespace

// Rebuilds the ladder around a new fit. Content of 1000 x 500 in 400 x 300 gives the smaller of
// 0.4 and 0.6, so 0.4 goes in between 1/3 and 1/2. Empty content fits at 1.
void ZoomLadder::SetRects(QSizeF client, QSizeF content)
{
    // Has to be asked before m_fit is replaced: only a scale that stood at the old fit follows the
    // new one.
    const bool fits = same(m_scale, m_fit);
    m_fit = content.isEmpty() ? 1 : std::min(client.width() / content.width(), client.height() / content.height());
    m_scales.assign(std::begin(kZoomSteps), std::end(kZoomSteps));
    if (Find(m_fit) < 0)
        m_scales.insert(std::ranges::lower_bound(m_scales, m_fit), m_fit);
    if (fits) // a larger window shows a larger picture, but a small one only where the user has enlarged it
        m_scale = m_scale > 1 ? m_fit : std::min(1.0, m_fit);
}

int ZoomLadder::Find(double scale) const
{
    const auto found = std::ranges::find_if(m_scales, [scale](double s) { return same(s, scale); });
    return found == m_scales.end() ? -1 : int(found - m_scales.begin());
}

double ZoomLadder::GetScaleAt(int index) const
{
    return index < 0 || index >= GetCount() ? 0 : m_scales[size_t(index)];
}

// Stores the new scale in any case; the answer compares it with the one it replaced.
bool ZoomLadder::SetScale(double scale)
{
    return !same(std::exchange(m_scale, scale), scale);
}

// Walks the fixed steps and not m_scales, so clicks and wheel pass over the fitting scale: from
// 0.4 it goes to 1/2, and ZoomOut to 1/3. At 16 it stays and returns false.
bool ZoomLadder::ZoomIn()
{
    const auto next = std::find_if(std::begin(kZoomSteps), std::end(kZoomSteps),
                                   [this](double step) { return step > m_scale && !same(step, m_scale); });
    return SetScale(next == std::end(kZoomSteps) ? *std::rbegin(kZoomSteps) : *next);
}

bool ZoomLadder::ZoomOut()
{
    const auto next = std::find_if(std::rbegin(kZoomSteps), std::rend(kZoomSteps),
                                   [this](double step) { return step < m_scale && !same(step, m_scale); });
    return SetScale(next == std::rend(kZoomSteps) ? kZoomSteps[0] : *next);
}

namespace {

// Halving ends once the longer side is no larger than this.
constexpr int smallestLevel = 512;
constexpr int dragBegins = 3; // pixels
// One wheel notch of 120 units moves the picture 72 pixels sideways.
constexpr int notch = 120, sidewaysNotch = 72;

} // namespace

// Halves each level from the one before: 4000 x 3000 gives 2000 x 1500, 1000 x 750 and 500 x 375.
// There is at least one level even for a null image, so front() can be used on it.
PictureLevels::PictureLevels(QImage picture)
{
    levels.push_back(std::move(picture));
    while (std::max(levels.back().width(), levels.back().height()) > smallestLevel)
        levels.push_back(levels.back().scaled((levels.back().size() / 2).expandedTo({1, 1}), Qt::IgnoreAspectRatio,
                                              Qt::SmoothTransformation));
}

PictureCanvas::PictureCanvas(QWidget *parent) : QAbstractScrollArea(parent)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::ClickFocus);
    viewport()->setCursor(Qt::OpenHandCursor);
}

void PictureCanvas::SetPicture(std::shared_ptr<const PictureLevels> picture)
{
    m_drawing.reset();
    m_picture = std::move(picture);
    // Without a picture the size is empty, which makes the fit 1 and Zoom do nothing.
    m_size = m_picture ? m_picture->levels.front().size() : QSize();
    ShowFirst();
}

void PictureCanvas::SetDrawing(const Metafile &drawing, QSize pixels)
{
    m_picture.reset();
    m_drawing = drawing;
    m_size = pixels.expandedTo({1, 1});
    ShowFirst();
}

void PictureCanvas::SetMargin(int pixels)
{
    m_margin = pixels;
    ShowFirst();
}

// Measures the viewport as if there were no scroll bars. Otherwise a bar that comes or goes would
// change the fit, and with it the need for the bar. At least 1 x 1 is left, so the fit stays above
// zero.
QSizeF PictureCanvas::Room() const
{
    const QSizeF room = maximumViewportSize() - QSize(2 * m_margin, 2 * m_margin);
    return room.expandedTo({1, 1});
}

void PictureCanvas::ShowFirst()
{
    m_ladder.SetRects(Room(), m_size);
    m_ladder.SetScale(std::min(1.0, m_ladder.GetFitScale()));
    UpdateScrollBars();
    viewport()->update();
    emit zoomChanged();
}

void PictureCanvas::UpdateScrollBars()
{
    const QSizeF all = m_size * m_ladder.GetScale(), room = viewport()->size();
    const auto set = [](QScrollBar *bar, double content, double shown) {
        // The range is what does not fit, rounded up so that the last part of a pixel can be
        // reached: 1000.3 in 800 gives 201. A range of 0 lets the bar disappear.
        bar->setRange(0, std::max(0, int(std::ceil(content - shown))));
        bar->setPageStep(int(shown));
        bar->setSingleStep(24);
    };
    set(horizontalScrollBar(), all.width(), room.width());
    set(verticalScrollBar(), all.height(), room.height());
}

// Each direction is decided by itself: larger content follows its scroll bar, smaller content is
// centred.
QRectF PictureCanvas::ContentRect() const
{
    const QSizeF all = m_size * m_ladder.GetScale(), room = viewport()->size();
    const double x = all.width() > room.width() ? -horizontalScrollBar()->value() : (room.width() - all.width()) / 2;
    const double y = all.height() > room.height() ? -verticalScrollBar()->value() : (room.height() - all.height()) / 2;
    return {QPointF(std::round(x), std::round(y)), all};
}

// Keeps the point of the content under about where it is, as far as the bars' ranges allow. With
// about at 300, the left edge at -100 and scale 0.5, place is 800; at scale 1 the bar goes to 800
// - 300 = 500.
void PictureCanvas::Zoom(double scale, QPointF about)
{
    if (m_size.isEmpty())
        return;
    const QRectF before = ContentRect();
    const QPointF place = (about - before.topLeft()) / m_ladder.GetScale();
    m_ladder.SetScale(scale);
    // The ranges come before the values, which would otherwise be cut to the old ranges. The
    // second pass sees the viewport as the first has left it.
    UpdateScrollBars(); // may take room from each other
    UpdateScrollBars();
    const QPointF now = place * scale - about;
    horizontalScrollBar()->setValue(qRound(now.x()));
    verticalScrollBar()->setValue(qRound(now.y()));
    viewport()->update();
    emit zoomChanged();
}

void PictureCanvas::SetZoomIndex(int index)
{
    // Stopping at an equal scale keeps a slider that follows zoomChanged from zooming again.
    if (const double scale = m_ladder.GetScaleAt(index); scale > 0 && scale != m_ladder.GetScale())
        Zoom(scale, QRectF(viewport()->rect()).center());
}

void PictureCanvas::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), m_ground.isValid() ? m_ground : lookColours().desk);
    const QRectF target = ContentRect();
    if (m_drawing) {
        painter.fillRect(target, Qt::white);
        painter.setRenderHint(QPainter::Antialiasing);
        m_drawing->paint(painter, target);
    } else if (m_picture) {
        // The smallest level that still has a pixel for each on the screen.
        const double scale = m_ladder.GetScale() * devicePixelRatioF();
        // Each level doubles the scale that is left to paint. At 0.2 the next two give 0.4 and
        // 0.8, the third would give 1.6, so level 2 is taken. On a screen of ratio 2 the count
        // starts at 0.4 and ends at level 1.
        size_t level = 0;
        while (level + 1 < m_picture->levels.size() && std::ldexp(scale, int(level) + 1) <= 1)
            ++level;
        const QImage &image = m_picture->levels[level];
        const QRectF shown = target.intersected(event->rect());
        // Taken from the level's real size, since halved sizes are rounded and not exact fractions
        // of the full one.
        const double across = image.width() / target.width(), down = image.height() / target.height();
        const QRectF source((shown.left() - target.left()) * across, (shown.top() - target.top()) * down,
                            shown.width() * across, shown.height() * down);
        if (image.hasAlphaChannel())
            painter.fillRect(shown, Qt::white);
        // From threefold up the single pixels are shown with hard edges.
        painter.setRenderHint(QPainter::SmoothPixmapTransform, m_ladder.GetScale() < 3);
        painter.drawImage(shown, image, source);
    }
}

void PictureCanvas::resizeEvent(QResizeEvent *event)
{
    QAbstractScrollArea::resizeEvent(event);
    m_ladder.SetRects(Room(), m_size);
    UpdateScrollBars();
    // A new fit may move the indexes of the ladder even where the scale has stayed.
    emit zoomChanged();
}

void PictureCanvas::mousePressEvent(QMouseEvent *event)
{
    m_press = m_last = event->position().toPoint();
    m_dragged = false;
}

void PictureCanvas::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint at = event->position().toPoint();
    // Up to 3 pixels still count as a click. Once a drag has begun, coming back near the start
    // does not end it.
    if (!m_dragged && std::max(std::abs(at.x() - m_press.x()), std::abs(at.y() - m_press.y())) <= dragBegins)
        return;
    m_dragged = true;
    viewport()->setCursor(Qt::ClosedHandCursor);
    // m_last is still the press point at the first move, so the picture catches up with those
    // first pixels.
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + m_last.x() - at.x());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + m_last.y() - at.y());
    m_last = at;
}

void PictureCanvas::mouseReleaseEvent(QMouseEvent *event)
{
    viewport()->setCursor(Qt::OpenHandCursor);
    if (std::exchange(m_dragged, false))
        return;
    // Tried on a copy, because Zoom needs the old scale in m_ladder to find the place under the
    // pointer.
    ZoomLadder next = m_ladder;
    if (event->button() == Qt::LeftButton ? next.ZoomIn() : event->button() == Qt::RightButton && next.ZoomOut())
        Zoom(next.GetScale(), event->position());
}

void PictureCanvas::wheelEvent(QWheelEvent *event)
{
    ZoomLadder next = m_ladder;
    const int turned = event->angleDelta().y();
    if (event->modifiers() & Qt::ShiftModifier)
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() - turned * sidewaysNotch / notch);
    else if (turned && (turned > 0 ? next.ZoomIn() : next.ZoomOut()))
        Zoom(next.GetScale(), event->position());
    event->accept();
}

} // namespace album
