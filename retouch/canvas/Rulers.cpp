/*
 * Draws two rulers and their corner around a view, and turns drags on them into guides or a new
 * zero point. RulerScaleFor picks the step and its parts, and visitTicks walks the resulting lines
 * for drawing and snapping alike, so what snaps is what is drawn. A press on a ruler begins a
 * drag, moves turn it into a place in page pixels, and the release asks the view to add, move,
 * edit or delete a guide. CRulers holds the shared zero point and the timer that runs between
 * beginDrag and endDrag. Layout must have placed the parts before their coordinates match the
 * view's.
 */
#include "retouch/canvas/Rulers.h"

#include "common/Look.h"
#include "imaging/engine/PageView.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"

#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QPainter>

using namespace engine;

namespace retouch {

namespace {

constexpr int snapReach = 7;  // screen pixels
constexpr int throwReach = 8; // beyond the view, where a guide goes away

bool shiftHeld()
{
    // Asks for the keys as they are now, not as of the last event, because drag() is also run by a
    // timer.
    return QGuiApplication::queryKeyboardModifiers() & Qt::ShiftModifier;
}

} // namespace

// ---- The scale

RulerScale RulerScaleFor(Zoom zoom, LengthUnit unit, double pxPerMeter)
{
    const double ratio = double(zoom) / FullSize;
    const int closest = ratio > 0.01 ? 40 : 50; // screen pixels from number to number
    const double length = unit == LengthUnit::Pixel ? pixelOffsetExact(closest, zoom)
                                                    : PixelsToUnit(LengthValue(pxPerMeter * ratio, closest), unit);
    // Written so that NaN is turned away along with zero and less; the logarithm below needs a
    // positive length.
    if (!(length > 0))
        return {};
    // Rounds the length up to 1, 2, 5 or 10 times a power of ten. A length of 160 gives power 100
    // and times 2, so a step of 200; 40 gives power 10 and times 4, so 50. Adding slightly less
    // than 1 keeps an exact 4 at 4. For lengths below one the step is 1.
    const double power = std::pow(10, std::trunc(std::log10(length)));
    const int times = int(length / power + 0.9999999999);
    RulerScale scale;
    scale.step = std::max(1, int((times > 5 ? 10 : times > 2 ? 5 : times) * power + 1e-9));

    const int pixels = int(UnitToPixels(scale.step, pxPerMeter, unit) + 0.99999999);
    const int room = zoomedOffset(pixels, zoom) / 10;
    // Asks for ten screen pixels and one page pixel for each part. A step of 50 pixels at 100 %
    // has room 5, so it misses 7 and gets 5 parts of 10 pixels. The branch for 7 draws 10 parts,
    // whose lines may thus be only 7 apart.
    const auto fits = [&](int parts) { return room >= parts && pixels / parts >= 1; };
    const bool whole = unit == LengthUnit::Pixel; // lines lie between pixels
    if (unit == LengthUnit::Inch || unit == LengthUnit::Point) {
        scale.parts = 64;
        while (scale.parts > 1 && !fits(scale.parts))
            scale.parts /= 2;
    } else if (fits(7)) {
        scale.parts = 10;
    } else if (fits(5)) {
        scale.parts = 5;
    } else if (fits(4)) {
        // Quarters of a step of 50 pixels would fall at 12.5, so a step that four does not divide
        // gets five parts.
        scale.parts = whole && scale.step % 4 ? 5 : 4;
    } else if (fits(2)) {
        scale.parts = whole && scale.step % 2 ? 5 : 2;
    }
    return scale;
}

// Visits each line: its place in pixels, its number where it has one, and whether it is longer than its neighbours.
template <class Visit>
void CRulerWnd::visitTicks(const Visit &visit) const
{
    const LengthUnit unit = m_owner.unit();
    const double resolution = m_owner.resolution();
    const double origin = across() ? m_owner.m_origin.x() : m_owner.m_origin.y();
    const RulerScale scale = RulerScaleFor(Zoom(m_owner.m_view.GetScale() * FullSize + 0.5), unit, resolution);
    const double step = UnitToPixels(scale.step, resolution, unit);
    if (!(step > 0))
        return;
    const double first = toImage({0, 0}) - origin, last = toImage({double(width()), double(height())}) - origin;
    // How many parts lie between longer lines: 8 of 64, 4 of 32 or 16, half of other even counts,
    // such as 5 of 10, and 0, meaning none, for odd ones.
    const int middle = scale.parts == 64 ? 8 : scale.parts >= 16 ? 4 : scale.parts % 2 ? 0 : scale.parts / 2;
    // Starts at the number on or before the near edge, as its parts may already show. With the
    // origin at 100, a step of 50 and the page's 0 at the edge, first is -100 and number -2: the
    // place is 0 and the label 100, without a sign. Multiplying instead of adding up keeps
    // rounding errors from growing.
    for (qint64 number = qint64(std::floor(first / step)); double(number) * step <= last; ++number)
        for (int part = 0; part < scale.parts; ++part)
            visit(origin + (double(number) + double(part) / scale.parts) * step,
                  part ? std::nullopt : std::optional(std::abs(number) * scale.step), middle && part % middle == 0);
}

double CRulerWnd::SnapToTicks(double pixels) const
{
    // Parts count as well as numbers, but only for the stretch in sight. Of two equally near lines
    // the first stays, and without lines the place comes back unchanged.
    double nearest = pixels, best = std::numeric_limits<double>::max();
    visitTicks([&](double place, auto, bool) {
        if (const double away = std::abs(place - pixels); away < best) {
            best = away;
            nearest = place;
        }
    });
    return nearest;
}

// ---- A ruler

CRulerWnd::CRulerWnd(CRulers &owner, Qt::Orientation orientation)
    : QWidget(&owner.m_view), m_owner(owner), m_orientation(orientation)
{
    // Moves are needed without a button too, so that the cursor can change over a guide's marker.
    setMouseTracking(true);
}

int CRulerWnd::toRuler(double pixels) const
{
    // Both coordinates get the same number, and the one along this ruler is kept. It is rounded
    // up: 12.3 becomes 13.
    const QPointF client = m_owner.m_view.ImageToClientPointFp({pixels, pixels});
    return int(std::ceil(across() ? client.x() : client.y()));
}

double CRulerWnd::toImage(QPointF client) const
{
    const QPointF image = m_owner.m_view.ClientToImagePointFp(client);
    return across() ? image.x() : image.y();
}

QRect CRulerWnd::markerAt(double pixels) const
{
    const int at = toRuler(pixels);
    return across() ? QRect(at - 3, 3, 7, height() - 5) : QRect(3, at - 3, width() - 5, 7);
}

int CRulerWnd::guideAt(QPoint at) const
{
    const CFOTENZAView &view = m_owner.m_view;
    if (!view.ShowsGuides())
        return -1;
    // The marker's area is widened by 3 on each side, so one at 100 answers from 94 to 106. Where
    // markers overlap, the lowest number wins.
    for (int i = 0; i < view.Images().GetGuideCount(view.GetPage()); ++i)
        if (const Guide guide = view.Images().GetGuideInfo(view.GetPage(), i);
            guide.orientation == guidesShown() && markerAt(guide.position).adjusted(-3, -3, 3, 3).contains(at))
            return i;
    return -1;
}

void CRulerWnd::SetCursorMark(std::optional<int> client)
{
    if (client == m_mark)
        return;
    m_mark = client;
    update();
}

void CRulerWnd::drawScale(QPainter &painter) const
{
    const LookColours &colours = lookColours();
    QFont font = painter.font();
    font.setPixelSize(9);
    painter.setFont(font);
    const int deep = across() ? height() : width();
    visitTicks([&](double place, const std::optional<qint64> &number, bool longer) {
        // Numbered lines cross the whole ruler, the others reach 7 or 4 pixels in from the edge at
        // the page.
        const int at = toRuler(place), from = number ? 0 : deep - (longer ? 7 : 4);
        painter.setPen(number ? colours.softText : colours.line.darker(125));
        across() ? painter.drawLine(at, from, at, deep) : painter.drawLine(from, at, deep, at);
        if (!number)
            return;
        const QString text = QString::number(*number);
        if (across()) {
            painter.drawText(at + 3, 9, text);
            return;
        }
        painter.save(); // it reads upwards, below its line
        // After the turn the text runs upwards, so its start moves down by its width: for a line
        // at 100 and a text 15 wide it runs from 118 to 103.
        painter.translate(9, at + 3 + painter.fontMetrics().horizontalAdvance(text));
        painter.rotate(-90);
        painter.drawText(0, 0, text);
        painter.restore();
    });
}

void CRulerWnd::paintEvent(QPaintEvent *)
{
    const LookColours &colours = lookColours();
    const CFOTENZAView &view = m_owner.m_view;
    QPainter painter(this);
    painter.fillRect(rect(), colours.panel);
    if (const QRect selected = view.Images().GetSelectionRect(view.GetPage());
        !selected.isEmpty() && view.Images().IsSelectionEnable(view.GetPage())) {
        const int from = toRuler(across() ? selected.left() : selected.top());
        // right() and bottom() name the last selected pixel, so the far edge is one further. At
        // least one pixel of the band remains, however small the selection is drawn.
        const int to = std::max(from + 1, toRuler(across() ? selected.right() + 1 : selected.bottom() + 1));
        painter.fillRect(across() ? QRect(from, 0, to - from, height()) : QRect(0, from, width(), to - from),
                         colours.softAccent);
    }
    drawScale(painter);
    painter.fillRect(across() ? QRect(0, height() - 1, width(), 1) : QRect(width() - 1, 0, 1, height()), colours.line);
    const auto marker = [&](double place, const QColor &color) {
        painter.setPen(color.darker(120));
        painter.setBrush(color);
        painter.drawRect(markerAt(place).adjusted(0, 0, -1, -1));
    };
    // The guide being moved is left out here, as it is drawn below at the place it would get.
    if (view.ShowsGuides())
        for (int i = 0; i < view.Images().GetGuideCount(view.GetPage()); ++i)
            if (const Guide guide = view.Images().GetGuideInfo(view.GetPage(), i);
                guide.orientation == guidesShown() && !(m_drag == Drag::Moving && i == m_guide))
                marker(guide.position, guide.color);
    // Red tells that letting go here deletes the guide.
    if (m_drag == Drag::Moving)
        marker(m_place, m_outside ? QColor(0xc0, 0x39, 0x2b) : colours.accent);
    if (m_mark)
        painter.fillRect(across() ? QRect(*m_mark, 0, 1, height()) : QRect(0, *m_mark, width(), 1), colours.accent);
}

void CRulerWnd::mousePressEvent(QMouseEvent *event)
{
    CFOTENZAView &view = m_owner.m_view;
    view.setFocus();
    if (event->button() != Qt::LeftButton || view.GetPage() == PageId::None)
        return;
    if (view.IsBusy()) {
        emit view.failed(Error(EngineError::Busy, NumberedText(112)));
        return;
    }
    m_guide = guideAt(event->pos());
    // Taken once, so the whole drag keeps to the points as they were at the press.
    m_snapPoints = view.MeasuredPoints();
    // Create and Grab only note the press; the first move turns them into Creating and Moving. A
    // release before that adds nothing on a bare ruler, and opens a grabbed guide for editing.
    m_drag = m_guide < 0 ? Drag::Create : Drag::Grab;
    m_outside = false;
    // On the horizontal ruler a new guide is pulled down and an existing one slides sideways; on
    // the vertical one it is the other way round.
    setCursor(across() == (m_guide < 0) ? Qt::SizeVerCursor : Qt::SizeHorCursor);
    m_owner.beginDrag();
}

void CRulerWnd::mouseMoveEvent(QMouseEvent *event)
{
    if (m_drag != Drag::None)
        return drag(event->globalPosition().toPoint());
    setCursor(guideAt(event->pos()) < 0 ? Qt::ArrowCursor : across() ? Qt::SizeHorCursor : Qt::SizeVerCursor);
}

// A new guide lies along the ruler that it comes from; one that is moved slides along its ruler.
void CRulerWnd::drag(QPoint global)
{
    CFOTENZAView &view = m_owner.m_view;
    m_drag = m_drag == Drag::Create ? Drag::Creating : m_drag == Drag::Grab ? Drag::Moving : m_drag;
    // A guide pulled out of the horizontal ruler is horizontal, so its place is read on the
    // vertical one; a moved guide is read on its own ruler.
    const CRulerWnd &scale = (m_drag == Drag::Moving) == across() ? *m_owner.m_horizontal : *m_owner.m_vertical;
    const QPoint client = view.viewport()->mapFromGlobal(global);
    // A new guide has to end inside the viewport. A moved one may also be over the rulers, where
    // the pointer is while it slides, and up to 8 pixels beyond the view; further out it counts as
    // thrown away.
    m_outside = m_drag == Drag::Creating ? !view.viewport()->rect().contains(client)
                                         : !view.rect()
                                                .adjusted(-throwReach, -throwReach, throwReach, throwReach)
                                                .contains(view.mapFromGlobal(global));
    m_place = scale.toImage(client);
    // Shift keeps to the lines of the scale and passes over the measured points.
    if (shiftHeld()) {
        m_place = scale.SnapToTicks(m_place);
    } else {
        double best = std::numeric_limits<double>::max(), found = m_place;
        for (const QPointF &point : m_snapPoints)
            if (const double place = scale.across() ? point.x() : point.y(); std::abs(place - m_place) < best) {
                best = std::abs(place - m_place);
                found = place;
            }
        // The distance is in page pixels and the reach in the window's: at scale 2 a point 3 away
        // measures 6 and catches, one 4 away measures 8 and does not. Without points the distance
        // stays at the maximum and nothing catches.
        if (best * view.GetScale() <= snapReach)
            m_place = found;
    }
    const int line = scale.toRuler(m_place);
    view.ShowDragLines(scale.across() ? std::optional(line) : std::nullopt,
                       scale.across() ? std::nullopt : std::optional(line));
    view.ShowPointer(client);
    update();
}

void CRulerWnd::mouseReleaseEvent(QMouseEvent *)
{
    // The state is taken out before the view is called, so events that arrive while a guide is
    // edited find no drag. endDrag() leaves m_place and m_outside alone, as they are still read
    // below.
    const Drag ended = std::exchange(m_drag, Drag::None);
    const int guide = std::exchange(m_guide, -1);
    if (ended == Drag::None)
        return;
    endDrag();
    CFOTENZAView &view = m_owner.m_view;
    const bool upright = (ended == Drag::Moving) == across();
    if (ended == Drag::Creating && !m_outside)
        view.AddGuide(upright ? Qt::Vertical : Qt::Horizontal, m_place);
    else if (ended == Drag::Moving && m_outside)
        view.DeleteGuide(guide);
    else if (ended == Drag::Moving)
        view.MoveGuide(guide, m_place);
    else if (ended == Drag::Grab)
        view.EditGuide(guide);
}

void CRulerWnd::mouseDoubleClickEvent(QMouseEvent *)
{
    // The first click has opened the guide's dialog.
}

void CRulerWnd::endDrag()
{
    m_drag = Drag::None;
    m_guide = -1;
    setCursor(Qt::ArrowCursor);
    m_owner.endDrag();
}

void CRulerWnd::contextMenuEvent(QContextMenuEvent *event)
{
    if (!m_owner.IsDragging())
        emit m_owner.m_view.unitMenuWished(event->globalPos());
}

// ---- The corner

CRulerCornerWnd::CRulerCornerWnd(CRulers &owner) : QWidget(&owner.m_view), m_owner(owner)
{
    setCursor(Qt::CrossCursor);
    setToolTip(InLanguage(u"ドラッグで原点を移します。ダブルクリックで左上に戻ります。",
                          u"Drag to move the zero point. Double-click to put it back."));
}

void CRulerCornerWnd::paintEvent(QPaintEvent *)
{
    const LookColours &colours = lookColours();
    QPainter painter(this);
    painter.fillRect(rect(), colours.panel);
    painter.setPen(QPen(colours.softText, 1, Qt::DotLine));
    painter.drawLine(width() * 2 / 3, 3, width() * 2 / 3, height() - 3);
    painter.drawLine(3, height() * 2 / 3, width() - 3, height() * 2 / 3);
    painter.setPen(colours.line);
    painter.drawLine(0, height() - 1, width(), height() - 1);
    painter.drawLine(width() - 1, 0, width() - 1, height());
}

void CRulerCornerWnd::mousePressEvent(QMouseEvent *event)
{
    m_owner.m_view.setFocus();
    m_dragging = event->button() == Qt::LeftButton;
    if (m_dragging)
        m_owner.beginDrag();
}

QPointF CRulerCornerWnd::placeAt(QPoint global) const
{
    const CFOTENZAView &view = m_owner.m_view;
    // SnapToGuides works in window coordinates, so it comes before the conversion.
    const QPointF image = view.ClientToImagePointFp(view.SnapToGuides(view.viewport()->mapFromGlobal(global)));
    if (!shiftHeld())
        return image;
    // Shift takes the nearest line of the present scale and cuts it to a whole pixel, such as 12.7
    // to 12.
    return {std::trunc(m_owner.m_horizontal->SnapToTicks(image.x())),
            std::trunc(m_owner.m_vertical->SnapToTicks(image.y()))};
}

void CRulerCornerWnd::drag(QPoint global)
{
    // Converted back from the page, so the lines show where the zero point would land after
    // snapping, while the rulers mark the pointer itself.
    const QPoint client = m_owner.m_view.ImageToClientPointFp(placeAt(global)).toPoint();
    m_owner.m_view.ShowDragLines(client.x(), client.y());
    m_owner.m_view.ShowPointer(m_owner.m_view.viewport()->mapFromGlobal(global));
}

void CRulerCornerWnd::mouseMoveEvent(QMouseEvent *event)
{
    if (m_dragging)
        drag(event->globalPosition().toPoint());
}

void CRulerCornerWnd::mouseReleaseEvent(QMouseEvent *event)
{
    if (!std::exchange(m_dragging, false))
        return;
    const QPoint global = event->globalPosition().toPoint();
    // Letting go outside the viewport, as a plain click on the corner does, leaves the zero point
    // where it was.
    if (m_owner.m_view.viewport()->rect().contains(m_owner.m_view.viewport()->mapFromGlobal(global)))
        m_owner.SetOrigin(placeAt(global));
    m_owner.endDrag();
}

void CRulerCornerWnd::mouseDoubleClickEvent(QMouseEvent *)
{
    // The second press of a double-click arrives here and starts no drag, so the release after it
    // does not move the zero point again.
    m_owner.SetOrigin({});
}

// ---- Both

CRulers::CRulers(CFOTENZAView &view)
    : QObject(&view), m_view(view), m_horizontal(new CRulerWnd(*this, Qt::Horizontal)),
      m_vertical(new CRulerWnd(*this, Qt::Vertical)),
      m_corner(new CRulerCornerWnd(*this)), m_parts{m_horizontal, m_vertical, m_corner}
{
    // Pressing or releasing Shift sends no mouse move, so during a drag the modifiers are looked
    // up ten times a second, and a change runs the drag again at the pointer.
    m_shift.setInterval(100);
    connect(&m_shift, &QTimer::timeout, this, [this] {
        const Qt::KeyboardModifiers now = QGuiApplication::queryKeyboardModifiers();
        if (std::exchange(m_modifiers, now) == now)
            return;
        if (m_corner->m_dragging)
            m_corner->drag(QCursor::pos());
        // Create and Grab are passed over, so a key alone does not turn a click into a drag.
        for (CRulerWnd *ruler : {m_horizontal, m_vertical})
            if (ruler->m_drag == CRulerWnd::Drag::Creating || ruler->m_drag == CRulerWnd::Drag::Moving)
                ruler->drag(QCursor::pos());
    });
}

CRulers::~CRulers()
{
    // The parts are children of the view and may have gone with it; their QPointer is then null
    // and delete does nothing.
    for (const QPointer<QWidget> &part : m_parts)
        delete part;
}

LengthUnit CRulers::unit() const
{
    return LengthUnit(m_view.Images().settings().lengthUnit);
}

double CRulers::resolution() const
{
    return m_view.Images().GetPageInfo(m_view.GetPage()).pxPerMeter;
}

// Their places are those of the view: a line on a ruler meets its pixel.
void CRulers::Layout()
{
    // Each ruler starts level with the viewport, so a position along it equals the window
    // coordinate that toRuler and toImage work with.
    const QRect page = m_view.viewport()->geometry();
    m_horizontal->setGeometry(page.left(), page.top() - thickness, page.width(), thickness);
    m_vertical->setGeometry(page.left() - thickness, page.top(), thickness, page.height());
    m_corner->setGeometry(page.left() - thickness, page.top() - thickness, thickness, thickness);
    // Children made after their parent was shown stay hidden until they are shown themselves.
    for (QWidget *part : std::initializer_list<QWidget *>{m_horizontal, m_vertical, m_corner})
        part->show();
}

void CRulers::Update()
{
    m_horizontal->update();
    m_vertical->update();
}

void CRulers::ShowPointer(std::optional<QPoint> client)
{
    m_horizontal->SetCursorMark(client ? std::optional(client->x()) : std::nullopt);
    m_vertical->SetCursorMark(client ? std::optional(client->y()) : std::nullopt);
}

void CRulers::SetOrigin(QPointF pixels)
{
    m_origin = pixels;
    Update();
}

void CRulers::beginDrag()
{
    // Notes the keys held at the press, so that the timer acts only on later changes.
    m_modifiers = QGuiApplication::queryKeyboardModifiers();
    m_shift.start();
}

void CRulers::endDrag()
{
    m_shift.stop();
    m_view.ShowDragLines({}, {});
    Update();
}

void CRulers::CancelDrag()
{
    // Once this is cleared, the release that still follows sets no zero point. Both calls below
    // also run CRulers::endDrag; the second merely repeats the stop, the clearing of the lines and
    // the repaint.
    m_corner->m_dragging = false;
    m_horizontal->endDrag();
    m_vertical->endDrag();
}

} // namespace retouch
