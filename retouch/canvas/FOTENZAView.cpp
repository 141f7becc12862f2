#include "retouch/canvas/FOTENZAView.h"

#include "common/Look.h"
#include "imaging/engine/FilterPreview.h"
#include "imaging/engine/ZoomRatioArray.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

using namespace engine;

namespace retouch {

namespace {

constexpr int antsStep = 120; // milliseconds between two positions of the dashes
constexpr int dash = 5;

// Visible on every colour: black dashes on a white line.
void drawOutline(QPainter &painter, const QPainterPath &path, int offset)
{
    QPen pen(Qt::white, 1);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawPath(path);
    pen.setColor(Qt::black);
    pen.setDashPattern({double(dash), double(dash)});
    pen.setDashOffset(offset);
    painter.setPen(pen);
    painter.drawPath(path);
}

} // namespace

CFOTENZAView::CFOTENZAView(Engine &engine, ImageId image, QWidget *parent)
    : QAbstractScrollArea(parent), m_engine(engine), m_image(image)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    const CQXImageManager &images = m_engine.images;
    connect(&images, &CQXImageManager::layerUpdated, this, [this](LayerId layer, const QRect &area) {
        if (m_engine.images.GetParentPage(layer) == GetPage())
            viewport()->update(area.isEmpty() ? viewport()->rect() : ToClient(area));
    });
    const auto refresh = [this] { viewport()->update(); };
    connect(&images, &CQXImageManager::layerInfoUpdated, this, refresh);
    connect(&images, &CQXImageManager::maskUpdated, this, refresh);
    connect(&images, &CQXImageManager::channelUpdated, this, refresh);
    connect(&images, &CQXImageManager::targetChanged, this, refresh);
    const auto renew = [this] {
        m_fits ? FitOnWindow() : UpdateScrollBars();
        viewport()->update();
    };
    connect(&images, &CQXImageManager::pageUpdated, this, renew);
    connect(&images, &CQXImageManager::imageUpdated, this, renew);
    connect(&images, &CQXImageManager::activePageChanged, this, renew);
    connect(&m_engine.events, &CQXEventManager::overlayChanged, this, refresh);
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, [this] {
        UpdateCursor();
        viewport()->update();
    });
    m_ants.setInterval(antsStep);
    connect(&m_ants, &QTimer::timeout, this, [this] {
        m_antsAt = (m_antsAt + 1) % (2 * dash);
        viewport()->update(ToClient(m_engine.images.GetSelectionRect(GetPage())).adjusted(-2, -2, 2, 2));
    });
    m_ants.start();
    UpdateCursor();
}

// ---- Places

QSize CFOTENZAView::ZoomedSize() const
{
    return m_engine.images.GetZoomedSize(GetPage(), m_zoom);
}

// A page smaller than the window lies in its middle.
QPoint CFOTENZAView::Origin() const
{
    const QSize page = ZoomedSize(), window = viewport()->size();
    const auto along = [](int page, int window, const QScrollBar *bar) {
        return page < window ? (window - page) / 2 : -bar->value();
    };
    return {along(page.width(), window.width(), horizontalScrollBar()),
            along(page.height(), window.height(), verticalScrollBar())};
}

QPointF CFOTENZAView::ClientToImagePointFp(QPointF client) const
{
    const QPointF zoomed = client - Origin();
    const double scale = double(FullSize) / m_zoom;
    return zoomed * scale;
}

QPointF CFOTENZAView::ImageToClientPointFp(QPointF image) const
{
    return image * (double(m_zoom) / FullSize) + Origin();
}

QRect CFOTENZAView::ToClient(const QRect &onPage) const
{
    return QRectF(ImageToClientPointFp(onPage.topLeft()), ImageToClientPointFp(onPage.bottomRight() + QPoint(1, 1)))
        .toAlignedRect()
        .adjusted(-1, -1, 1, 1);
}

QRect CFOTENZAView::VisiblePart() const
{
    const QRectF seen(ClientToImagePointFp({0, 0}),
                      ClientToImagePointFp({double(viewport()->width()), double(viewport()->height())}));
    return seen.toAlignedRect() & QRect(QPoint(), m_engine.images.GetPageInfo(GetPage()).size);
}

void CFOTENZAView::UpdateScrollBars()
{
    const QSize page = ZoomedSize(), window = viewport()->size();
    for (const auto &[bar, whole, seen] : {std::tuple{horizontalScrollBar(), page.width(), window.width()},
                                           {verticalScrollBar(), page.height(), window.height()}}) {
        bar->setRange(0, std::max(0, whole - seen));
        bar->setPageStep(seen);
        bar->setSingleStep(std::max(1, seen / 20));
    }
    emit viewportChanged();
}

void CFOTENZAView::CenterOn(QPointF image)
{
    const QPointF by = ImageToClientPointFp(image) - QRectF(viewport()->rect()).center();
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + qRound(by.x()));
    verticalScrollBar()->setValue(verticalScrollBar()->value() + qRound(by.y()));
}

// ---- Zoom

Zoom CFOTENZAView::NextZoom(int direction) const
{
    static const CZoomRatioArray ladder;
    const CZoomRatioArray::Neighbours next = ladder.GetNeighbourRatios(m_zoom);
    return direction > 0 ? next.larger : next.smaller;
}

void CFOTENZAView::SetZoom(Zoom zoom)
{
    SetZoomAt(zoom, QRectF(viewport()->rect()).center());
}

void CFOTENZAView::SetZoomAt(Zoom zoom, QPointF client)
{
    const QPointF place = ClientToImagePointFp(client);
    m_fits = false;
    m_zoom = zoom;
    UpdateScrollBars();
    const QPointF by = ImageToClientPointFp(place) - client;
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + qRound(by.x()));
    verticalScrollBar()->setValue(verticalScrollBar()->value() + qRound(by.y()));
    viewport()->update();
    emit zoomChanged();
}

void CFOTENZAView::FitOnWindow()
{
    constexpr int margin = 32;
    const QSizeF page = m_engine.images.GetPageInfo(GetPage()).size;
    const QSizeF room = maximumViewportSize() - QSize(margin, margin);
    if (page.isEmpty() || room.isEmpty())
        return;
    const double scale = std::min({1.0, room.width() / page.width(), room.height() / page.height()});
    SetZoom(std::max<Zoom>(1, Zoom(scale * FullSize)));
    m_fits = true;
}

void CFOTENZAView::Obey(const ViewWish &wish)
{
    switch (wish.kind) {
    case ViewWish::None:
        break;
    case ViewWish::ScrollBy: {
        const QPointF by = wish.by * (double(m_zoom) / FullSize);
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + qRound(by.x()));
        verticalScrollBar()->setValue(verticalScrollBar()->value() + qRound(by.y()));
        break;
    }
    case ViewWish::ZoomIn:
        SetZoomAt(NextZoom(1), ImageToClientPointFp(wish.at));
        break;
    case ViewWish::ZoomOut:
        SetZoomAt(NextZoom(-1), ImageToClientPointFp(wish.at));
        break;
    case ViewWish::ShowArea: {
        const QSizeF room = viewport()->size();
        const double scale = std::min(room.width() / std::max(1.0, wish.area.width()),
                                      room.height() / std::max(1.0, wish.area.height()));
        SetZoom(Zoom(std::clamp(scale, 0.01, 32.0) * FullSize));
        CenterOn(wish.area.center());
        break;
    }
    }
}

// ---- Painting

void CFOTENZAView::ShowPreview(FilterPreview *preview)
{
    m_preview = preview;
    if (preview) {
        connect(preview, &FilterPreview::blockReady, this, [this] { viewport()->update(); });
        preview->request(VisiblePart(), m_zoom);
    }
    viewport()->update();
}

void CFOTENZAView::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    const QRect page(Origin(), ZoomedSize());
    painter.fillRect(event->rect(), lookColours().desk);
    const QRect part = event->rect() & page;
    if (!part.isEmpty()) {
        ViewRequest request{m_zoom, part.translated(-page.topLeft())};
        request.shown = m_engine.images.GetChannelShowState(GetPage());
        request.maskDisplay = m_engine.images.settings().maskDisplay;
        request.interpolation = m_engine.images.settings().enlarged;
        if (m_preview) {
            m_preview->request(VisiblePart(), m_zoom);
            request.preview = m_preview->overlay();
        }
        (void)m_engine.images.DrawViewImage3(painter, part.topLeft(), GetPage(), request);
    }
    painter.setPen(QColor(0x50, 0x58, 0x60));
    painter.drawRect(page.adjusted(-1, -1, 0, 0));
    PaintOverlays(painter, part);
}

void CFOTENZAView::PaintOverlays(QPainter &painter, const QRect &area)
{
    const QPoint origin = Origin();
    if (!area.isEmpty() && m_engine.images.IsSelectionEnable(GetPage())) {
        painter.save();
        painter.translate(origin);
        drawOutline(
            painter,
            m_engine.images.GetViewSelectionRgn(GetPage(), m_zoom, area.translated(-origin).adjusted(-2, -2, 2, 2)),
            m_antsAt);
        painter.restore();
    }
    const Tool *tool = m_engine.events.tool();
    if (!tool)
        return;
    const double scale = double(m_zoom) / FullSize;
    const QTransform toClient(scale, 0, 0, scale, origin.x(), origin.y());
    painter.setRenderHint(QPainter::Antialiasing);
    drawOutline(painter, toClient.map(tool->overlay()), 0);
    painter.setPen(lookColours().accent);
    painter.setBrush(Qt::white);
    for (const QPointF &handle : tool->handles())
        painter.drawRect(QRectF(toClient.map(handle) - QPointF(3.5, 3.5), QSizeF(7, 7)));
}

void CFOTENZAView::resizeEvent(QResizeEvent *)
{
    m_fits ? FitOnWindow() : UpdateScrollBars();
}

void CFOTENZAView::scrollContentsBy(int, int)
{
    viewport()->update();
    emit viewportChanged();
}

// ---- Input

void CFOTENZAView::Send(ViewEvent::Kind kind, const QMouseEvent &event, bool doubleClick)
{
    ToolEvent pointer;
    pointer.at = ClientToImagePointFp(event.position());
    pointer.button = kind == ViewEvent::Move && event.buttons() & Qt::RightButton ? Qt::RightButton : event.button();
    pointer.modifiers = event.modifiers();
    pointer.zoom = double(m_zoom) / FullSize;
    pointer.doubleClick = doubleClick;
    const int code = m_engine.events.NotifyEvent({kind, m_image, GetPage(), pointer});
    if (code && code != int(ErrorCode::Cancelled))
        emit failed(Error(code));
    UpdateCursor();
}

void CFOTENZAView::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::MiddleButton || (m_space && event->button() == Qt::LeftButton)) {
        m_panFrom = event->pos();
        UpdateCursor();
        return;
    }
    Send(ViewEvent::Press, *event);
}

void CFOTENZAView::mouseDoubleClickEvent(QMouseEvent *event)
{
    Send(ViewEvent::Press, *event, true);
}

void CFOTENZAView::mouseMoveEvent(QMouseEvent *event)
{
    if (m_panFrom) {
        const QPoint by = *m_panFrom - event->pos();
        m_panFrom = event->pos();
        horizontalScrollBar()->setValue(horizontalScrollBar()->value() + by.x());
        verticalScrollBar()->setValue(verticalScrollBar()->value() + by.y());
        return;
    }
    const QPointF at = ClientToImagePointFp(event->position());
    const QPoint pixel(int(std::floor(at.x())), int(std::floor(at.y())));
    const QRect page(QPoint(), m_engine.images.GetPageInfo(GetPage()).size);
    emit pointerMoved(page.contains(pixel) ? pixel : QPoint(-1, -1));
    Send(event->buttons() ? ViewEvent::Move : ViewEvent::Hover, *event);
}

void CFOTENZAView::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_panFrom) {
        m_panFrom.reset();
        UpdateCursor();
        return;
    }
    Send(ViewEvent::Release, *event);
}

void CFOTENZAView::wheelEvent(QWheelEvent *event)
{
    if (!(event->modifiers() & Qt::ControlModifier))
        return QAbstractScrollArea::wheelEvent(event);
    if (const int turn = event->angleDelta().y())
        SetZoomAt(NextZoom(turn), event->position());
    event->accept();
}

void CFOTENZAView::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space) {
        m_space = true;
        UpdateCursor();
        return;
    }
    ToolEvent pointer;
    pointer.modifiers = event->modifiers();
    if (m_engine.events.NotifyEvent({ViewEvent::Key, m_image, GetPage(), pointer, event->key()}) ==
        int(ErrorCode::Cancelled))
        QAbstractScrollArea::keyPressEvent(event);
}

void CFOTENZAView::keyReleaseEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Space && !event->isAutoRepeat()) {
        m_space = false;
        UpdateCursor();
    }
}

void CFOTENZAView::leaveEvent(QEvent *)
{
    emit pointerMoved({-1, -1});
    m_engine.events.NotifyEvent({ViewEvent::Leave, m_image, GetPage()});
}

void CFOTENZAView::UpdateCursor()
{
    const Tool *tool = m_engine.events.tool();
    viewport()->setCursor(m_panFrom ? Qt::ClosedHandCursor
                          : m_space ? Qt::OpenHandCursor
                          : tool    ? tool->cursor()
                                    : Qt::ArrowCursor);
}

} // namespace retouch
