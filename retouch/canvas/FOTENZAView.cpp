/*
 * Shows one image in a scroll area and turns mouse, wheel and keys into tool events, commands or
 * movements of the view. Places go between window and page by GetScale and Origin, and each new
 * zoom passes through ChangeZoom, which keeps a chosen point of the page where it was. Signals of
 * the engine drop the kept grasp and ask for a repaint; paintEvent then lays guides and overlays
 * over the page. Whether the view is in front, whether it is active and how it fits the window
 * decide much of the rest.
 */
#include "retouch/canvas/FOTENZAView.h"

#include "common/Look.h"
#include "imaging/engine/tools/HandleBox.h"
#include "platform/Geometry.h"
#include "retouch/canvas/Rulers.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/LengthUnits.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int antsStep = 120; // milliseconds between two positions of the dashes
constexpr int dash = 5;
constexpr int guideReach = 7; // screen pixels within which a pointer keeps to a guide

// Visible on every colour: black dashes on a white line.
void drawOutline(QPainter &painter, const QPainterPath &path, int offset, int width = 1)
{
    QPen pen(Qt::white, width);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.drawPath(path);
    pen.setColor(Qt::black);
    // Qt counts dashes in pen widths, so dividing by the width keeps them 5 pixels long: at width
    // 3, 5/3 times 3.
    pen.setDashPattern({double(dash) / width, double(dash) / width});
    pen.setDashOffset(double(offset) / width);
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
        // The grasp is worked out again at the next painting; it is dropped even when the layer
        // lies on another page.
        m_grasp.reset();
        // An empty area means that the extent of the change is not known, so the whole viewport is
        // painted.
        if (m_engine.images.GetParentPage(layer) == GetPage())
            viewport()->update(area.isEmpty() ? viewport()->rect() : ToClient(area));
    });
    const auto refresh = [this] {
        m_grasp.reset();
        viewport()->update();
    };
    connect(&images, &CQXImageManager::layerInfoUpdated, this, refresh);
    connect(&images, &CQXImageManager::maskUpdated, this, [this, refresh] {
        refresh();
        UpdateRulers(); // they show how far the selection reaches
    });
    connect(&images, &CQXImageManager::channelUpdated, this, refresh);
    connect(&images, &CQXImageManager::targetChanged, this, refresh);
    // The page may have another size now, so zoom and scroll ranges are put right before painting.
    const auto renew = [this, refresh] {
        Refit();
        refresh();
    };
    connect(&images, &CQXImageManager::pageUpdated, this, renew);
    connect(&images, &CQXImageManager::imageUpdated, this, renew);
    connect(&images, &CQXImageManager::activePageChanged, this, [this, renew](ImageId changed) {
        // A view that is not in front keeps its own page and need not follow.
        if (changed == m_image && m_front)
            renew();
    });
    connect(&m_engine.events, &CQXEventManager::overlayChanged, this, refresh);
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, [this, refresh] {
        UpdateCursor();
        refresh();
    });
    m_ants.setInterval(antsStep);
    connect(&m_ants, &QTimer::timeout, this, [this] {
        // Runs from 0 to 9, one dash and one gap, so that the pattern goes round without a jump.
        m_antsAt = (m_antsAt + 1) % (2 * dash);
        viewport()->update(ToClient(m_engine.images.GetSelectionRect(GetPage())).adjusted(-2, -2, 2, 2));
    });
    m_ants.start();
    m_zoomFrame.setDuration(250);
    connect(&m_zoomFrame, &QVariantAnimation::valueChanged, this, refresh);
    // One more repaint takes the last frame away, since paintEvent draws it only while the
    // animation runs.
    connect(&m_zoomFrame, &QVariantAnimation::finished, this, refresh);
    UpdateCursor();
}

// In front, the view follows the active page of the image. Behind, it keeps the page it had,
// unless that no longer belongs to the image; then it falls back to the active one.
PageId CFOTENZAView::GetPage() const
{
    const bool own = !m_front && m_engine.images.GetParentImage(m_page) == m_image;
    return own ? m_page : m_engine.images.GetActivePage(m_image);
}

ChannelFlags CFOTENZAView::GetShownChannels() const
{
    return m_front ? m_engine.images.GetChannelShowState(GetPage()) : m_shown;
}

void CFOTENZAView::SetInFront(bool front)
{
    // Both getters depend on m_front, so they must be read before it changes. A view that goes
    // behind thus keeps what it showed last, although another view of the same image may then turn
    // to another page.
    m_shown = GetShownChannels();
    m_page = GetPage();
    m_front = front;
    // Coming to the front, the view brings its own page and channels back to the image instead of
    // taking over those of the view before it.
    if (front && m_page != m_engine.images.GetActivePage(m_image))
        (void)m_engine.images.SetActivePage(m_image, m_engine.images.GetPageNo(m_page));
    if (front && m_shown != m_engine.images.GetChannelShowState(m_page))
        (void)m_engine.images.SetChannelShowState(m_page, m_shown);
}

QSize CFOTENZAView::sizeHint() const
{
    // The parent is the window around the view, and its parent the area in which the windows lie;
    // a new window asks for two thirds of that.
    const QWidget *window = parentWidget(), *area = window ? window->parentWidget() : nullptr;
    return area ? area->size() * 2 / 3 : QAbstractScrollArea::sizeHint();
}

void CFOTENZAView::SetActive(bool active)
{
    // Set first, because UpdateCursor reads it.
    m_active = active;
    UpdateCursor();
    viewport()->update(); // only the window in front shows what is selected
}

// ---- Places

double CFOTENZAView::GetScale() const
{
    // Window pixels for one page pixel. The zoom itself counts screen pixels: at full size on a
    // screen with ratio 2 this gives 0.5.
    return double(m_zoom) / FullSize / devicePixelRatioF();
}

// In window pixels, rounded up so that the last, partly filled one can still be scrolled to: 301
// screen pixels at ratio 2 give 151.
QSize CFOTENZAView::ZoomedSize() const
{
    const QSizeF size = QSizeF(m_engine.images.GetZoomedSize(GetPage(), m_zoom)) / devicePixelRatioF();
    return {qCeil(size.width()), qCeil(size.height())};
}

// A page smaller than the window lies in its middle.
QPointF CFOTENZAView::Origin() const
{
    const QSize page = ZoomedSize(), window = viewport()->size();
    const auto along = [ratio = devicePixelRatioF()](int page, int window, const QScrollBar *bar) {
        // Rounded to whole screen pixels, so that the page does not begin between two of them: at
        // ratio 1.5 a bar at 101 gives -151.5, which becomes -151 and then about -100.67 window
        // pixels.
        return std::floor((page < window ? (window - page) / 2 : -bar->value()) * ratio + 0.5) / ratio;
    };
    return {along(page.width(), window.width(), horizontalScrollBar()),
            along(page.height(), window.height(), verticalScrollBar())};
}

// The bottom right of a QRect is its last pixel, so one is added to reach the outer edge. The
// result is widened by one more on each side to cover what rounding would miss.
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

bool CFOTENZAView::event(QEvent *event)
{
    const bool done = QAbstractScrollArea::event(event);
    if (event->type() == QEvent::ScreenChangeInternal) // its pixels may have another size
        Refit();
    return done;
}

void CFOTENZAView::UpdateScrollBars()
{
    const QSize page = ZoomedSize(), window = viewport()->size();
    for (const auto &[bar, whole, seen] : {std::tuple{horizontalScrollBar(), page.width(), window.width()},
                                           {verticalScrollBar(), page.height(), window.height()}}) {
        // A smaller range can move the bar's value at once, and with it the contents.
        bar->setRange(0, std::max(0, whole - seen));
        bar->setPageStep(seen);
        bar->setSingleStep(std::max(1, seen / 20));
    }
    UpdateRulers();
    emit viewportChanged();
}

// The bars stop at their ends, so a place near the edge of the page comes only as close to the
// middle as they allow.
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
    const Zoom before = m_zoom;
    ChangeZoom(zoom, client);
    // Tells the factor really reached, after the limits: it is 1 when the zoom already stood at
    // its end.
    emit zoomed(double(m_zoom) / before);
}

void CFOTENZAView::ChangeZoom(Zoom zoom, QPointF client)
{
    // The page point under the given place must be read before the zoom changes. If scale 1
    // becomes 2 with the bar at 200, place 100 shows page point 300; that would lie at 600 - 200 =
    // 400, so the bar goes on by 300 to 500 and the point is at 100 again.
    const QPointF place = ClientToImagePointFp(client);
    // While this is set, scrollContentsBy paints everything anew, since shifted pixels would still
    // have the old zoom, and emits no scrolled.
    const QScopedValueRollback zooming(m_zooming, true);
    // A zoom chosen by hand ends the fitting; FitInto sets its mode again afterwards.
    m_fit = Fit::No;
    m_zoom = std::clamp(zoom, smallestZoom, largestZoom);
    UpdateScrollBars();
    const QPointF by = ImageToClientPointFp(place) - client;
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + qRound(by.x()));
    verticalScrollBar()->setValue(verticalScrollBar()->value() + qRound(by.y()));
    viewport()->update();
    UpdateCursor();
    emit zoomChanged();
}

// The frame grows from what will fill the window, or shrinks to what has filled it.
void CFOTENZAView::ZoomTo(Zoom zoom, QPointF image)
{
    if (zoom == m_zoom)
        return;
    const bool larger = zoom > m_zoom;
    // Works for both directions, as the smaller zoom is divided by the larger one.
    const double part = double(std::min(zoom, m_zoom)) / std::max(zoom, m_zoom);
    const QRectF window = viewport()->rect();
    const QPointF at = ImageToClientPointFp(image);
    // The window drawn together towards the point: for a window 800 wide, a point at 200 and twice
    // the zoom, the frame begins at 200 - 200 * 0.5 = 100 and is 400 wide. It must be worked out
    // before SetZoom, which moves the point.
    const QRectF smaller(at + (window.topLeft() - at) * part, window.size() * part);
    SetZoom(zoom);
    CenterOn(image);
    m_zoomFrame.setStartValue(larger ? smaller : window);
    m_zoomFrame.setEndValue(larger ? window : smaller);
    m_zoomFrame.start();
}

void CFOTENZAView::FitOnWindow()
{
    const Zoom before = m_zoom;
    // The room is measured as if there were no scroll bars, so that their coming and going does
    // not change the result.
    FitInto(maximumViewportSize(), Fit::Fill);
    emit zoomed(double(m_zoom) / before);
}

void CFOTENZAView::Refit()
{
    // A view that fits keeps fitting in its own mode; any other keeps its zoom and only gets new
    // scroll ranges.
    m_fit != Fit::No ? FitInto(maximumViewportSize(), m_fit) : UpdateScrollBars();
}

// Takes the room of the other view, but its own mode and page. A view zoomed by hand stays as it
// is.
void CFOTENZAView::FitLike(const CFOTENZAView &front)
{
    if (m_fit != Fit::No)
        FitInto(front.maximumViewportSize(), m_fit);
}

void CFOTENZAView::FitInto(QSizeF room, Fit fit)
{
    constexpr int margin = 32;
    const QSizeF page = m_engine.images.GetPageInfo(GetPage()).size;
    room *= devicePixelRatioF();
    // Asked before the margin goes off: in this mode a page that just fills the room is still
    // shown at full size.
    const bool whole = fit == Fit::Shrink && page.width() <= room.width() && page.height() <= room.height();
    // The margin counts for both sides together. A page of 2000 x 1000 in a room of 1032 x 832 at
    // ratio 1 gets min(1000 / 2000, 800 / 1000) = 0.5.
    room -= QSizeF(margin, margin) * devicePixelRatioF();
    // Nothing to divide by. The mode stays, so the next Refit tries again.
    if (page.isEmpty() || room.isEmpty())
        return;
    const double scale = whole ? 1 : std::min(room.width() / page.width(), room.height() / page.height());
    ChangeZoom(Zoom(std::min(scale * FullSize, double(largestZoom))), QRectF(viewport()->rect()).center());
    // Only after ChangeZoom, which sets the mode to No.
    m_fit = fit;
}

void CFOTENZAView::ScrollBy(QPoint client)
{
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + client.x());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + client.y());
}

void CFOTENZAView::Obey(const ViewWish &wish)
{
    switch (wish.kind) {
    case ViewWish::None:
        break;
    case ViewWish::ScrollBy: {
        // The wish counts page pixels, the bars window pixels.
        ScrollBy((wish.by * GetScale()).toPoint());
        break;
    }
    case ViewWish::ZoomIn:
        ZoomTo(NextZoom(1), wish.at);
        break;
    case ViewWish::ZoomOut:
        ZoomTo(NextZoom(-1), wish.at);
        break;
    case ViewWish::ShowArea: {
        const QSizeF room = QSizeF(viewport()->size()) * devicePixelRatioF();
        // At least one pixel, so that an empty area does not divide by zero.
        const double scale = std::min(room.width() / std::max(1.0, wish.area.width()),
                                      room.height() / std::max(1.0, wish.area.height()));
        SetZoom(Zoom(std::min(scale * FullSize, double(largestZoom))));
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
        // Asked for at once, so that the work begins before the next painting.
        preview->request(VisiblePart(), m_zoom);
    }
    viewport()->update();
}

void CFOTENZAView::ShowTurned(double degrees)
{
    m_turned = degrees;
    viewport()->update();
}

void CFOTENZAView::ShowFigure(const QPainterPath &onPage)
{
    m_figure = onPage;
    viewport()->update();
}

void CFOTENZAView::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), lookColours().desk);
    // The page is painted in the pixels of the screen, which may be finer than those of the window.
    const double ratio = devicePixelRatioF();
    // Origin is already on whole screen pixels, so toPoint only takes away the error of the
    // division.
    const QRect page((Origin() * ratio).toPoint(), m_engine.images.GetZoomedSize(GetPage(), m_zoom));
    const QRectF wanted = event->rect();
    const QTransform turn = About(QRectF(page).center(), QTransform().rotate(m_turned));
    const QRectF onScreen(wanted.topLeft() * ratio, wanted.size() * ratio);
    // The area to paint is turned back to where it lies on the unturned page; its bounding
    // rectangle, cut to the page, holds all that can come into view there.
    const QRect part = turn.inverted().mapRect(onScreen).toAlignedRect() & page;
    painter.save();
    painter.scale(1 / ratio, 1 / ratio);
    // Combined with the scaling before it, so that the turn works in screen pixels, as the page
    // rectangle does.
    painter.setTransform(turn, true);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, m_turned != 0);
    if (!part.isEmpty()) {
        // The request counts from the corner of the zoomed page, not from that of the window.
        ViewRequest request{m_zoom, part.translated(-page.topLeft())};
        request.shown = GetShownChannels();
        request.maskDisplay = m_engine.images.settings().maskDisplay;
        request.interpolation = m_engine.images.settings().enlarged;
        if (m_preview) {
            // Repeated here because scrolling and zooming change the visible part without a new
            // call of ShowPreview.
            m_preview->request(VisiblePart(), m_zoom);
            request.preview = m_preview->overlay();
        }
        (void)m_engine.images.DrawViewImage3(painter, part.topLeft(), GetPage(), request);
    }
    painter.setPen(QColor(0x50, 0x58, 0x60));
    // drawRect covers one pixel more than the width, so this frame lies just outside the page on
    // all four sides.
    painter.drawRect(page.adjusted(-1, -1, 0, 0));
    // Guides and overlays count in window pixels and are not turned, so the transform must be gone
    // by now.
    painter.restore();
    PaintGuides(painter);
    if (m_turned != 0)
        return; // what lies over the page is not turned
    PaintOverlays(painter, part.translated(-page.topLeft()));
    if (m_zoomFrame.state() == QAbstractAnimation::Running) {
        QPainterPath frame;
        frame.addRect(m_zoomFrame.currentValue().toRectF());
        painter.setBrush(Qt::NoBrush);
        drawOutline(painter, frame, 0);
    }
}

void CFOTENZAView::PaintGuides(QPainter &painter) const
{
    const auto across = [&](int x) { painter.drawLine(x, 0, x, viewport()->height()); };
    const auto along = [&](int y) { painter.drawLine(0, y, viewport()->width(), y); };
    for (int i = 0; ShowsGuides() && i < m_engine.images.GetGuideCount(GetPage()); ++i) {
        const Guide guide = m_engine.images.GetGuideInfo(GetPage(), i);
        // The position stands for both axes, as only the one across the guide is used.
        const QPointF at = ImageToClientPointFp({guide.position, guide.position});
        painter.setPen(guide.color);
        guide.orientation == Qt::Vertical ? across(int(std::ceil(at.x()))) : along(int(std::ceil(at.y())));
    }
    if (!m_dragX && !m_dragY)
        return;
    // White first and black dashes over it, so that the line shows on any ground.
    for (const QPen &pen : {QPen(Qt::white), QPen(Qt::black, 1, Qt::DashLine)}) {
        painter.setPen(pen);
        if (m_dragX)
            across(*m_dragX);
        if (m_dragY)
            along(*m_dragY);
    }
}

void CFOTENZAView::PaintOverlays(QPainter &painter, const QRect &zoomed)
{
    const QPointF origin = Origin();
    if (m_active && !zoomed.isEmpty() && m_engine.images.IsSelectionEnable(GetPage())) {
        const double ratio = devicePixelRatioF();
        // Two window pixels in screen pixels, 3 at ratio 1.5. The selection is asked for with this
        // rim, so that lines along the edge of the painted part are not lost.
        const int rim = qCeil(2 * ratio);
        const QTransform toWindow(1 / ratio, 0, 0, 1 / ratio, origin.x(), origin.y());
        drawOutline(
            painter,
            toWindow.map(m_engine.images.GetViewSelectionRgn(GetPage(), m_zoom, zoomed.adjusted(-rim, -rim, rim, rim))),
            m_antsAt, thickSelection ? 3 : 1);
    }
    const double scale = GetScale();
    // Takes page pixels, while toWindow above takes pixels that are already zoomed.
    const QTransform toClient(scale, 0, 0, scale, origin.x(), origin.y());
    drawOutline(painter, toClient.map(m_figure), 0);
    const Tool *tool = m_engine.events.tool();
    if (!tool)
        return;
    if (const double size = TipSize(); m_tip && size > 0) { // white with a dark rim: visible on every colour
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setBrush(Qt::NoBrush);
        for (const auto &[color, radius] : {std::pair(QColor(0x20, 0x28, 0x30), size / 2 + 1), {Qt::white, size / 2}}) {
            painter.setPen(QPen(color, 1.2));
            painter.drawEllipse(*m_tip, radius, radius);
        }
    }
    // A tool at work shows its lines only on the page it works on.
    if (tool->isBusy() && m_engine.events.toolPage() != GetPage())
        return;
    // Asked once and kept until a signal drops it, so that the moving dashes do not ask the tool
    // again each time.
    if (!m_grasp)
        m_grasp = tool->grasp(m_engine.events.contextFor(m_image, GetPage()));
    const bool rests = m_active && !tool->isBusy() && !m_grasp->isEmpty();
    // A grasp that is not empty must have at least four points, as first(4) demands; further ones
    // are left out of the box.
    const HandleBox box = {rests ? QPolygonF(*m_grasp).first(4) : QPolygonF()};
    painter.setRenderHint(QPainter::Antialiasing);
    drawOutline(painter, toClient.map(rests ? box.path() : tool->overlay()), 0);
    painter.setPen(lookColours().accent);
    painter.setBrush(Qt::white);
    // The place follows the zoom, but the squares stay 7 window pixels wide.
    for (const QPointF &handle : rests ? box.handles() : tool->handles())
        painter.drawRect(QRectF(toClient.map(handle) - QPointF(3.5, 3.5), QSizeF(7, 7)));
}

void CFOTENZAView::resizeEvent(QResizeEvent *)
{
    Refit();
    if (m_rulers)
        m_rulers->Layout();
    emit resized();
}

// The ring around what a brush will paint.
double CFOTENZAView::TipSize() const
{
    constexpr double smallest = 8;
    const Tool *tool = m_engine.events.tool();
    // While the page is being moved, or is about to be, the hand takes the place of the ring.
    if (!tool || !m_active || m_space || m_panFrom)
        return 0;
    const double size = tool->tipSize(m_engine.events.contextFor(m_image, GetPage())) * GetScale();
    // A ring this small would be hard to find, and 0 leaves the tool its own cursor: a tip of 10
    // page pixels at scale 0.5 measures 5 and is not drawn.
    return size < smallest ? 0 : size;
}

void CFOTENZAView::UpdateTip()
{
    // The 3 beyond the radius covers the dark rim and its soft edge. When there is no ring, reach
    // is exactly 3 and nothing is painted.
    const double reach = TipSize() / 2 + 3;
    if (m_tip && reach > 3)
        viewport()->update(QRectF(*m_tip - QPointF(reach, reach), QSizeF(2 * reach, 2 * reach)).toAlignedRect());
}

void CFOTENZAView::MoveTip(std::optional<QPointF> client)
{
    // Once for the old place, to wipe the ring away, and once for the new one, to draw it.
    UpdateTip();
    m_tip = client;
    UpdateTip();
}

void CFOTENZAView::scrollContentsBy(int dx, int dy)
{
    const bool wholly = m_zooming || (m_tip && TipSize() > 0);  // the ring stays where it is
    wholly ? viewport()->update() : viewport()->scroll(dx, dy); // only what comes into sight is painted
    UpdateRulers();
    emit viewportChanged();
    // dx and dy tell how the contents move, against the bars: a bar that goes from 10 to 30 gives
    // dx = -20 and is told as 20.
    if (!m_zooming)
        emit scrolled({-dx, -dy});
}

// ---- Rulers and guides

void CFOTENZAView::SetAids(const ViewAids &aids)
{
    m_aids = aids;
    if (aids.rulers != bool(m_rulers)) {
        // The pointer is null before the rulers are deleted, so nothing called meanwhile reaches
        // them.
        delete std::exchange(m_rulers, nullptr);
        m_rulers = aids.rulers ? new CRulers(*this) : nullptr;
        const int room = aids.rulers ? CRulers::thickness : 0;
        // Keeps a strip free above and to the left of the viewport, where the rulers lie.
        setViewportMargins(room, room, 0, 0);
    }
    if (m_rulers)
        m_rulers->Layout();
    UpdateRulers();
    viewport()->update();
}

void CFOTENZAView::UpdateRulers()
{
    if (m_rulers)
        m_rulers->Update();
}

QPointF CFOTENZAView::GetRulerOrigin() const
{
    return m_rulers ? m_rulers->GetOrigin() : QPointF();
}

QPointF CFOTENZAView::SnapToGuides(QPointF client) const
{
    if (!ShowsGuides() || !(m_aids.snaps & 2))
        return client;
    const QPointF at = ClientToImagePointFp(client);
    const auto keep = [&](Qt::Orientation orientation, double own, double place) {
        // Without a guide in this direction the distance stays huge, and the place is returned as
        // it was.
        double nearest = std::numeric_limits<double>::max();
        for (int i = 0; i < m_engine.images.GetGuideCount(GetPage()); ++i)
            if (const Guide guide = m_engine.images.GetGuideInfo(GetPage(), i);
                guide.orientation == orientation && std::abs(guide.position - place) < std::abs(nearest))
                nearest = guide.position - place;
        // Measured in window pixels, so that the pull is the same at every zoom: a pointer 4 page
        // pixels away is caught at scale 1, but not at scale 2, where that makes 8. Each axis is
        // decided by itself.
        const double away = nearest * GetScale();
        return std::abs(away) <= guideReach ? own + away : own;
    };
    return {keep(Qt::Vertical, client.x(), at.x()), keep(Qt::Horizontal, client.y(), at.y())};
}

QList<QPointF> CFOTENZAView::MeasuredPoints() const
{
    const ToolElement *tool = m_engine.events.CurrentTool();
    return tool && tool->plugin == u"qxTMeasure"_s ? m_engine.events.tool()->handles() : QList<QPointF>();
}

// Changes no guide itself, but emits a command with the values. A negative number leaves the guide
// number out, as for a new guide.
void CFOTENZAView::WishGuide(int command, int number, const Guide &guide, bool ask)
{
    const auto unit = LengthUnit(m_engine.images.settings().lengthUnit);
    // When the user is to be asked, the position counts from the zero point of the rulers: a guide
    // at 150 with the zero point at 100 is told as 50 pixels in the chosen unit. A zero point
    // other than the corner goes along as Origin X and Y.
    const QPointF origin = ask ? GetRulerOrigin() : QPointF();
    const double from = guide.orientation == Qt::Vertical ? origin.x() : origin.y();
    const double place = PixelsToUnit(
        LengthValue(m_engine.images.GetPageInfo(GetPage()).pxPerMeter, guide.position - from), unit);
    ParamSet params{{},
                    {{u"Orientation"_s, ParamType::Int32, int(guide.orientation == Qt::Vertical)},
                     {u"Position"_s, ParamType::Double, place},
                     {u"Unit"_s, ParamType::Text, GetUnitName(unit)},
                     {u"Color"_s, ParamType::Int32, int(guide.color.rgb() & 0xffffff)}}};
    if (number >= 0)
        params.params += Param{u"Guide number"_s, ParamType::Int32, number};
    if (!origin.isNull())
        params.params += {Param{u"Origin X"_s, ParamType::Double, origin.x()},
                          Param{u"Origin Y"_s, ParamType::Double, origin.y()}};
    emit commandWished(command, params, ask);
    UpdateRulers();
}

void CFOTENZAView::AddGuide(Qt::Orientation orientation, double pixels)
{
    if (!m_aids.guides) // it would not be seen
        emit commandWished(Cmd::ShowGuides, {}, false);
    WishGuide(Cmd::AddGuide, -1, {orientation, pixels, m_engine.images.settings().guide}, false);
}

void CFOTENZAView::MoveGuide(int number, double pixels)
{
    Guide guide = m_engine.images.GetGuideInfo(GetPage(), number);
    guide.position = pixels;
    WishGuide(Cmd::GuideOption, number, guide, false);
}

void CFOTENZAView::EditGuide(int number)
{
    WishGuide(Cmd::GuideOption, number, m_engine.images.GetGuideInfo(GetPage(), number), true);
}

void CFOTENZAView::DeleteGuide(int number)
{
    emit commandWished(Cmd::DeleteGuide, {{}, {{u"Guide number"_s, ParamType::Int32, number}}}, false);
    UpdateRulers();
}

void CFOTENZAView::ShowDragLines(std::optional<int> x, std::optional<int> y)
{
    m_dragX = x;
    m_dragY = y;
    viewport()->update();
}

void CFOTENZAView::ShowPointer(QPoint client)
{
    const QPointF at = ClientToImagePointFp(client);
    const QRectF page(QPoint(), m_engine.images.GetPageInfo(GetPage()).size);
    // Outside the page there is no place to tell, but the rulers below get the pointer all the
    // same.
    emit pointerMoved(page.contains(at) ? std::optional(at) : std::nullopt);
    if (m_rulers)
        m_rulers->ShowPointer(client);
}

// ---- Input

void CFOTENZAView::Send(ViewEvent::Kind kind, const QMouseEvent &event, bool doubleClick)
{
    ToolEvent pointer;
    const Tool *tool = m_engine.events.tool();
    // Only a tool that asks for it is drawn to the guides.
    pointer.at = ClientToImagePointFp(tool && tool->snaps() ? SnapToGuides(event.position()) : event.position());
    // Qt names no button in a move event, so a held right one is taken from buttons(); any other
    // move goes out without a button.
    pointer.button = kind == ViewEvent::Move && event.buttons() & Qt::RightButton ? Qt::RightButton : event.button();
    pointer.modifiers = event.modifiers();
    pointer.zoom = GetScale();
    pointer.doubleClick = doubleClick;
    const int code = m_engine.events.NotifyEvent({kind, m_image, GetPage(), pointer});
    // Cancelled is no failure and is not reported.
    if (code && code != int(ErrorCode::Cancelled))
        emit failed(Error(code));
    UpdateCursor();
}

void CFOTENZAView::mousePressEvent(QMouseEvent *event)
{
    // Set by focusInEvent and used up here, so that only this one press is swallowed.
    if (std::exchange(m_awoken, false))
        return; // it only brought the window to the front
    if (m_panFrom)
        return;
    const bool middle = event->button() == Qt::MiddleButton;
    if (middle && event->buttons() != Qt::MiddleButton)
        return; // a stroke goes on
    if (middle || (m_space && event->button() == Qt::LeftButton)) {
        m_panFrom = event->pos();
        UpdateCursor();
        return;
    }
    // Double clicks come through here as well, so the type of the event tells them apart.
    Send(ViewEvent::Press, *event, event->type() == QEvent::MouseButtonDblClick);
}

void CFOTENZAView::mouseDoubleClickEvent(QMouseEvent *event)
{
    mousePressEvent(event); // who moves the page twice, and quickly, does not paint
}

void CFOTENZAView::mouseMoveEvent(QMouseEvent *event)
{
    if (m_panFrom) {
        // The page follows the hand: a pointer that goes 10 to the right lowers the bar by 10.
        const QPoint by = *m_panFrom - event->pos();
        m_panFrom = event->pos();
        return ScrollBy(by);
    }
    ShowPointer(event->pos());
    // A view that is not active still tells where the pointer is, but its tool hears nothing.
    if (!m_active)
        return;
    MoveTip(event->position());
    Send(event->buttons() ? ViewEvent::Move : ViewEvent::Hover, *event);
}

void CFOTENZAView::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_panFrom) {
        // The page is let go only when the last button is up.
        if (event->buttons())
            return;
        m_panFrom.reset();
        UpdateCursor();
    } else if (event->button() != Qt::MiddleButton) {
        Send(ViewEvent::Release, *event);
    }
}

// The wheel zooms about the pointer. With Ctrl it scrolls, with Shift as well sideways.
void CFOTENZAView::wheelEvent(QWheelEvent *event)
{
    event->accept();
    if (m_active)
        setFocus(Qt::MouseFocusReason);
    if (m_panFrom || (m_rulers && m_rulers->IsDragging()))
        return;
    const QPoint turn = event->angleDelta();
    // A wheel that tilts or turns sideways reports in x alone.
    const int way = turn.y() ? turn.y() : turn.x();
    if (event->modifiers() & Qt::ControlModifier) {
        // When nothing is left to scroll up or down, the wheel goes sideways without Shift too.
        const bool sideways = (event->modifiers() & Qt::ShiftModifier && horizontalScrollBar()->maximum() > 0) ||
                              verticalScrollBar()->maximum() == 0;
        QScrollBar *bar = sideways ? horizontalScrollBar() : verticalScrollBar();
        // Qt counts 120 for one notch, which moves three single steps: with a step of 50 the bar
        // goes by 150.
        bar->setValue(bar->value() - way * 3 * bar->singleStep() / 120);
        return;
    }
    if (!way)
        return;
    // One notch is a factor of 1.1, and one back divides by it again, so that both cancel out but
    // for rounding. The limits are applied while this is still a double, before it becomes a Zoom.
    const double zoom = m_zoom * std::pow(1.1, way / 120.0) + 0.5;
    SetZoomAt(Zoom(std::clamp<double>(zoom, smallestZoom, largestZoom)), event->position());
}

void CFOTENZAView::keyPressEvent(QKeyEvent *event)
{
    // While a guide is being dragged, all keys are held back but Escape, which ends the drag.
    if (m_rulers && m_rulers->IsDragging()) {
        if (event->key() == Qt::Key_Escape)
            m_rulers->CancelDrag();
        return;
    }
    if (event->key() == Qt::Key_Space) {
        m_space |= !QGuiApplication::mouseButtons(); // in a stroke it does nothing
        UpdateCursor();
        return;
    }
    ToolEvent pointer;
    pointer.modifiers = event->modifiers();
    // The tool has the first word. Only if it answers Cancelled may the key choose another tool,
    // and only if none fits does the scroll area get it.
    if (m_engine.events.NotifyEvent({ViewEvent::Key, m_image, GetPage(), pointer, event->key()}) ==
            int(ErrorCode::Cancelled) &&
        !ChooseTool(*event))
        QAbstractScrollArea::keyPressEvent(event);
}

// A letter takes its tool in hand; pressed again, the next one that has it.
bool CFOTENZAView::ChooseTool(const QKeyEvent &event)
{
    // Shift counts as a modifier too, and keys without a text, such as the arrows, choose nothing.
    if (event.modifiers() || event.text().isEmpty())
        return false;
    QList<const ToolElement *> fitting;
    for (const ToolElement &tool : m_engine.plugins.tools())
        if (tool.key.compare(event.text(), Qt::CaseInsensitive) == 0)
            fitting += &tool;
    if (fitting.isEmpty())
        return false;
    // indexOf gives -1 when the tool in hand is not among them, so the first one is taken; with
    // three fitting and the last in hand, (2 + 1) % 3 leads back to the first.
    const ToolElement *next = fitting[(fitting.indexOf(m_engine.events.CurrentTool()) + 1) % fitting.size()];
    emit commandWished(m_engine.events.FindCommandID({PluginKind::Tool, next->number, next->plugin}), {}, false);
    return true;
}

void CFOTENZAView::keyReleaseEvent(QKeyEvent *event)
{
    // A held key sends releases while it repeats; taking them for real would drop the hand again
    // and again.
    if (event->key() == Qt::Key_Space && !event->isAutoRepeat()) {
        m_space = false;
        UpdateCursor();
    }
}

void CFOTENZAView::leaveEvent(QEvent *)
{
    MoveTip({});
    emit pointerMoved({});
    if (m_rulers)
        m_rulers->ShowPointer({});
    m_engine.events.NotifyEvent({ViewEvent::Leave, m_image, GetPage()});
}

void CFOTENZAView::focusInEvent(QFocusEvent *event)
{
    QAbstractScrollArea::focusInEvent(event);
    m_space = false; // it was let go elsewhere
    // A click that brings the focus to an inactive view also arrives as a press, which must not
    // paint; mousePressEvent drops it.
    m_awoken = !m_active && event->reason() == Qt::MouseFocusReason;
}

void CFOTENZAView::UpdateCursor()
{
    const Tool *tool = m_engine.events.tool();
    // The first condition that holds wins, so an arrow for an inactive view comes before the
    // hands, and these before what the tool asks for.
    viewport()->setCursor(!m_active   ? Qt::ArrowCursor
                          : m_panFrom ? Qt::ClosedHandCursor
                          : m_space   ? Qt::OpenHandCursor
                          : TipSize() ? Qt::BlankCursor // the ring is there
                          : tool      ? tool->cursor()
                                      : Qt::ArrowCursor);
}

} // namespace retouch
