#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/EditHost.h"

int CDrawObj::HitTest(QPoint at, const EditHost *view, bool selected) const
{
    if (!m_canBeHit)
        return 0;
    if (!selected)
        return Intersects(Rect(at.x(), at.y(), at.x(), at.y()).grown(5));
    for (int handle = GetHandleCount(); handle > 0; --handle)
        if (IsHandleShown(handle) && GetHandleRect(handle, view).contains(at))
            return handle;
    return 0;
}

bool CDrawObj::Intersects(const Rect &area) const
{
    const Rect r = m_position.normalized();
    return r.left <= area.right && area.left <= r.right && r.top <= area.bottom && area.top <= r.bottom;
}

bool CDrawObj::IsInRect(const Rect &area) const
{
    return area.normalized().contains(GetBoundRect());
}

QPoint CDrawObj::GetHandle(int handle) const
{
    const Rect &r = m_position;
    const int x = r.left + r.width() / 2, y = r.top + r.height() / 2;
    const std::array<QPoint, 9> points{QPoint(),         {r.left, r.top},    {x, r.top},
                                       {r.right, r.top}, {r.right, y},       {r.right, r.bottom},
                                       {x, r.bottom},    {r.left, r.bottom}, {r.left, y}};
    return handle >= 1 && handle <= 8 ? GetTransform().map(points[size_t(handle)]) : QPoint();
}

Rect CDrawObj::GetHandleRect(int handle, const EditHost *view) const
{
    const int half = qRound(4.5 * (view ? view->UnitsPerPixel() : 1));
    const QPoint at = GetHandle(handle);
    return Rect(at.x(), at.y(), at.x() + 1, at.y() + 1).grown(half);
}

Qt::CursorShape CDrawObj::GetHandleCursor(int handle) const
{
    static constexpr std::array cursors{Qt::SizeFDiagCursor, Qt::SizeVerCursor, Qt::SizeBDiagCursor, Qt::SizeHorCursor};
    return handle >= 1 && handle <= 8 ? cursors[size_t(handle - 1) % 4] : Qt::CrossCursor;
}

void CDrawObj::CycleDragMode()
{
    m_dragMode = DragMode((int(m_dragMode) + 1) % 3);
}

void CDrawObj::UpdateAspectRatio(int handle)
{
    const bool always = handle == -1 || (handle >= 1 && handle <= 8 && !Handle::IsCorner(handle));
    if ((always || m_ratio == 1.0) && m_position.width() && m_position.height())
        m_ratio = double(m_position.width()) / m_position.height();
}

void CDrawObj::BeginTrack(int handle)
{
    UpdateAspectRatio(handle);
    m_trackStart = std::make_unique<TrackStart>(TrackStart{handle, m_position, m_angle, m_slantX, m_slantY});
}

void CDrawObj::TrackHandle(int handle, QPoint to, EditHost *view)
{
    MoveHandleTo(handle, to, view);
}

void CDrawObj::MoveHandleTo(int handle, QPoint to, EditHost *view)
{
    Rect r = m_position;
    if (handle == Handle::TopLeft || handle == Handle::Left || handle == Handle::BottomLeft)
        r.left = to.x();
    if (handle == Handle::TopRight || handle == Handle::Right || handle == Handle::BottomRight)
        r.right = to.x();
    if (handle >= Handle::TopLeft && handle <= Handle::TopRight)
        r.top = to.y();
    if (handle >= Handle::BottomRight && handle <= Handle::BottomLeft)
        r.bottom = to.y();
    SetRectTracked(r, view);
}

void CDrawObj::TrackFinished(int handle)
{
    m_trackStart.reset();
    UpdateAspectRatio(handle);
}
