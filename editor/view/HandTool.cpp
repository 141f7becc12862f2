/*
 * Turns presses, moves and releases of the left button into scrolling and zooming of the view.
 * Both tools stretch a frame from the point of the press and leave the decision between click and
 * drag to ZoomByDrag on release. The hand tool keeps what it is doing in m_doing, the zoom tool in
 * m_direction, where 0 means that no drag is under way.
 */
#include "editor/view/HandTool.h"

#include "common/Look.h"
#include "editor/view/DrawView.h"
#include "platform/Pointer.h"

#include <QPainter>

namespace {

constexpr double zoomDrag = 29; // pixels; a shorter drag is a click

QCursor zoomCursor(bool out)
{
    // Made on the first call and then kept, because pixmaps need a running QGuiApplication.
    static const auto make = [](const QString &name) { return MakePointer(Icon(name).pixmap(24, 24), {10, 10}); };
    static const QCursor in = make(QStringLiteral("zoom-in")), minus = make(QStringLiteral("zoom-out"));
    return out ? minus : in;
}

// To the frame that was drawn; a click is one step.
void ZoomByDrag(CDrawView &view, const QRectF &frame, int direction, QPointF client)
{
    // Expects a normalized frame: a drag from (100, 100) to (40, 50) has width -60 before that and
    // would pass for a click. One long side is enough, so 30 by 5 pixels zooms to the frame. The
    // direction counts only for clicks.
    if (frame.width() > zoomDrag || frame.height() > zoomDrag)
        view.ZoomToRect(view.Transform().toDoc(frame));
    else
        view.ZoomStepAt(direction, client);
}

} // namespace

void DrawTrackerRect(QPainter &painter, const QRectF &frame)
{
    if (frame.isNull())
        return;
    painter.save();
    QColor fill = lookColours().accent;
    fill.setAlpha(24);
    painter.setPen(QPen(lookColours().accent, 1, Qt::DotLine));
    painter.setBrush(fill);
    // A one-pixel outline reaches one pixel past the rectangle at the right and bottom, so the
    // size is reduced to keep it inside the frame.
    painter.drawRect(frame.normalized().toAlignedRect().adjusted(0, 0, -1, -1));
    painter.restore();
}

void CHandTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    m_last = event.client;
    if (event.modifiers & Qt::ControlModifier) {
        m_doing = Doing::Zooming;
        m_frame = QRectF(event.client, event.client);
    } else if (event.modifiers & (Qt::ShiftModifier | Qt::AltModifier)) {
        // Zooms at once on the press and leaves m_doing alone, so the move and release that follow
        // do nothing more.
        view.ZoomStepAt(event.modifiers & Qt::AltModifier ? 2 : 1, event.client);
    } else {
        m_doing = Doing::Panning;
    }
}

void CHandTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (m_doing == Doing::Zooming) {
        m_frame.setBottomRight(event.client);
        view.viewport()->update();
    } else if (m_doing == Doing::Panning) {
        // The view scrolls against the pointer, so the page follows the hand: 5 pixels to the
        // right scroll by -5.
        view.ScrollBy((m_last - event.client).toPoint());
        m_last = event.client;
    }
}

void CHandTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (m_doing == Doing::Zooming)
        ZoomByDrag(view, m_frame.normalized(), 1, event.client);
    m_doing = Doing::Nothing;
    m_frame = {};
}

QCursor CHandTool::GetCursor(const CDrawView &view) const
{
    if (view.Modifiers() & (Qt::ShiftModifier | Qt::AltModifier))
        return zoomCursor(view.Modifiers() & Qt::AltModifier);
    return m_doing == Doing::Panning ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
}

void CZoomTool::BeginTrack(const ToolEvent &event, int direction)
{
    m_direction = direction;
    m_frame = QRectF(event.client, event.client);
}

void CZoomTool::EndTrack(CDrawView &view, const ToolEvent &event)
{
    if (!m_direction)
        return;
    ZoomByDrag(view, QRectF(m_frame.topLeft(), event.client).normalized(), m_direction, event.client);
    m_direction = 0;
    m_frame = {};
}

void CZoomTool::OnLButtonDown(CDrawView &, const ToolEvent &event)
{
    BeginTrack(event, event.modifiers & Qt::ShiftModifier ? 2 : 1);
}

void CZoomTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (m_direction) {
        m_frame.setBottomRight(event.client);
        view.viewport()->update();
    }
}

QCursor CZoomTool::GetCursor(const CDrawView &view) const
{
    // During a drag the pointer keeps the direction chosen at the press, even if Shift changes
    // meanwhile; otherwise it follows the key.
    return zoomCursor(m_direction ? m_direction == 2 : bool(view.Modifiers() & Qt::ShiftModifier));
}
