/*
 * Keeps zoom, scroll bars and the transform between board and viewport in step. A zoom goes
 * through SetZoomAt or ZoomTo: the old zoom is remembered, UpdateScrollSizes fits the bars to the
 * new size, UpdateTransform derives scale and origin from them, and ScrollBy brings the wanted
 * point to its place. Scrolling enters by scrollContentsBy, which renews the transform before the
 * pixels are moved. m_fitted says that the page follows the size of the window, and m_draft with
 * its timer marks the time of coarser painting.
 */
#include "editor/document/DrawDoc.h"
#include "editor/view/DrawView.h"

#include <QScrollBar>

// Zoom and scrolling. The page lies in the middle of an area three pages wide and high.

namespace {

constexpr std::array zoomSteps{1600., 1200., 700., 600., 500., 400., 300., 200., 100., 75.,
                               66.7,  50.,   33.3, 25.,  20.,  16.7, 14.,  12.,  8.33, 6.25};
constexpr double fitMargin = 100; // board units around a fitted page
constexpr int qualityDelay = 300; // milliseconds after the last scrolling

} // namespace

void CDrawView::SetZoom(double percent)
{
    SetZoomAt(percent, Middle());
}

void CDrawView::SetZoomAt(double percent, QPointF client)
{
    m_fitted = false;
    // Read before the zoom changes. Afterwards the same board point lies elsewhere, and scrolling
    // by the difference brings it back under the pointer: if it went from pixel 300 to 500, the
    // bar goes 200 further. At the end of a bar's range it may stop short.
    const QPointF doc = ClientToDoc(client);
    RememberZoom();
    m_zoom = std::clamp(percent, minZoom, maxZoom);
    UpdateScrollSizes();
    ScrollBy((DocToClient(doc) - client).toPoint());
    m_draft = true;
    m_qualityTimer.start(qualityDelay);
    viewport()->update();
    emit zoomChanged(m_zoom);
}

void CDrawView::RememberZoom()
{
    m_zoomBefore = m_zoom;
    m_zoomAfter = 0;
}

void CDrawView::ZoomBack()
{
    const double left = m_zoom;
    SetZoom(m_zoomBefore);
    // Both are set after SetZoom, which by way of RememberZoom has just overwritten them.
    m_zoomBefore = 0;
    m_zoomAfter = left;
}

void CDrawView::ZoomStepAt(int direction, QPointF client)
{
    double next = m_zoom;
    if (direction == 1) {
        // The steps fall, so the last one that is still larger wins: from 100, the loop passes
        // 1600 down to 300 and ends with 200. The margin of 0.01 keeps the present step from
        // counting as the next.
        for (const double step : zoomSteps) {
            if (step > m_zoom + 0.01)
                next = step;
        }
    } else {
        const auto step = std::ranges::find_if(zoomSteps, [this](double s) { return s < m_zoom - 0.01; });
        next = step == zoomSteps.end() ? minZoom : *step;
    }
    if (std::clamp(next, minZoom, maxZoom) != m_zoom)
        SetZoomAt(next, client);
}

void CDrawView::ZoomStepTo(int direction, QPointF doc)
{
    const double before = m_zoom;
    ZoomStepAt(direction, Middle());
    if (m_zoom != before)
        CenterOn(doc);
}

void CDrawView::ZoomIn()
{
    ZoomStepAt(1, Middle());
}

void CDrawView::ZoomOut()
{
    ZoomStepAt(-1, Middle());
}

void CDrawView::FitPage()
{
    if (!m_page)
        return;
    const QRectF page({}, QSizeF(m_page->GetExtent()));
    ZoomTo(page.adjusted(-fitMargin, -fitMargin, fitMargin, fitMargin));
    // Set last, because ZoomTo looks at the old value: the first fit remembers the zoom before it,
    // while refitting in resizeEvent does not, so ZoomBack still finds the zoom from before the
    // fit.
    m_fitted = true;
}

void CDrawView::ZoomToRect(const QRectF &doc)
{
    m_fitted = false;
    ZoomTo(doc);
}

void CDrawView::ZoomTo(const QRectF &doc)
{
    if (!m_fitted) // a window that changes its size only keeps the page fitted
        RememberZoom();
    const double perUnit = ViewTransform::scaleFor(100, logicalDpiX());
    // The tighter direction decides. If a board unit took half a pixel at 100 percent, an area of
    // 4000 by 2000 in a viewport of 1000 by 800 would allow 50 and 160 percent, and 50 is taken.
    // The lower bound of 1 avoids dividing by zero for an empty area.
    m_zoom = std::clamp(100 * std::min(viewport()->width() / (perUnit * std::max(doc.width(), 1.0)),
                                       viewport()->height() / (perUnit * std::max(doc.height(), 1.0))),
                        minZoom, maxZoom);
    UpdateScrollSizes();
    CenterOn(doc.center());
    viewport()->update();
    emit zoomChanged(m_zoom);
}

void CDrawView::CenterOn(QPointF doc)
{
    ScrollBy((DocToClient(doc) - Middle()).toPoint());
}

void CDrawView::ScrollBy(QPoint pixels)
{
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + pixels.x());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + pixels.y());
}

void CDrawView::KeepPageInPlace(const std::function<void()> &change)
{
    const auto corner = [this] { return viewport()->mapTo(window(), QPointF()) + DocToClient({}); };
    const QPointF before = corner();
    // Off during the change, so a resize caused by it does not fit the page anew and undo the
    // comparison of the two corners.
    const bool fitted = std::exchange(m_fitted, false);
    change();
    ScrollBy((corner() - before).toPoint());
    m_fitted = fitted;
}

void CDrawView::UpdateScrollSizes()
{
    const QSize extent = m_page ? m_page->GetExtent() : QSize();
    const double scale = ViewTransform::scaleFor(m_zoom, logicalDpiX());
    // Keeps the relative position of the bar. A page of 1000 pixels in a window of 800 gives the
    // range 0 to 2200; at value 1100 the middle is 0.5, and after doubling the zoom the range is
    // 5200 and the value 2600. A bar without a range starts in the middle.
    const auto apply = [](QScrollBar *bar, double page, int window) {
        const int total = std::max(qRound(3 * page), window);
        const double middle = bar->maximum() > 0 ? double(bar->value()) / bar->maximum() : 0.5;
        bar->setPageStep(window);
        bar->setSingleStep(std::max(window / 20, 10));
        bar->setRange(0, total - window);
        bar->setValue(qRound(middle * bar->maximum()));
    };
    {
        // Without this, each new value would call scrollContentsBy while only part of the sizes is
        // set; the transform is renewed once below instead.
        const QSignalBlocker horizontal(horizontalScrollBar()), vertical(verticalScrollBar());
        apply(horizontalScrollBar(), extent.width() * scale, viewport()->width());
        apply(verticalScrollBar(), extent.height() * scale, viewport()->height());
    }
    UpdateTransform();
}

void CDrawView::UpdateTransform()
{
    const QSize extent = m_page ? m_page->GetExtent() : QSize();
    m_transform.scale = ViewTransform::scaleFor(m_zoom, logicalDpiX());
    const auto origin = [](const QScrollBar *bar, double page) {
        // Maximum and page step add up to the whole scrolled length. With 2200, 800 and a page of
        // 1000 the page starts at 1000, and at value 1100 its origin is -100, so it lies centred
        // in the window.
        return (bar->maximum() + bar->pageStep() - page) / 2 - bar->value();
    };
    m_transform.origin = QPointF(origin(horizontalScrollBar(), extent.width() * m_transform.scale),
                                 origin(verticalScrollBar(), extent.height() * m_transform.scale));
    emit viewportChanged();
}

void CDrawView::scrollContentsBy(int dx, int dy)
{
    UpdateTransform();
    viewport()->scroll(dx, dy);
    m_draft = true;
    m_qualityTimer.start(qualityDelay);
}

void CDrawView::resizeEvent(QResizeEvent *event)
{
    QAbstractScrollArea::resizeEvent(event);
    if (m_fitted)
        FitPage();
    else
        UpdateScrollSizes();
}

QRectF CDrawView::VisibleArea() const
{
    return m_transform.toDoc(QRectF(viewport()->rect()));
}

QPoint CDrawView::FreeMiddle() const
{
    constexpr int step = 50;
    const QRectF page(QPointF(), m_page ? QSizeF(m_page->GetExtent()) : QSizeF());
    const QRectF seen = VisibleArea() & page;
    QPoint at = (seen.isEmpty() ? page : seen).center().toPoint();
    const auto lies = [&](const CDrawObj *object) {
        const Rect place = object->GetPositionRef().normalized();
        return place.topLeft() == at || (place.center() - at).manhattanLength() < 4;
    };
    // Steps down and to the right until no object has its corner at this point or its centre
    // within a distance of less than 4. It ends because the point never returns and the objects
    // are finite in number.
    while (m_page && std::ranges::any_of(m_page->GetObjects(), lies))
        at += QPoint(step, step);
    return at;
}
