#include "editor/drawobj/Connections.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"

namespace {
constexpr int Reach = 50;   // around a connection point
constexpr int Rounding = 3; // how far an end may be off its point after both were resized

// Members of one group keep together by themselves.
bool groupedWith(const CConnectObj &connector, const CDrawObj &object)
{
    return connector.IsGrouped() && object.IsGrouped() && connector.GetTopGroup() == object.GetTopGroup();
}

bool bothSelected(const CConnectObj &connector, const CDrawObj &object, const EditHost *view)
{
    const CDrawObj *group = object.IsGrouped() ? object.GetTopGroup() : nullptr;
    return view && view->IsSelected(&connector) && view->IsSelected(group ? group : &object);
}
} // namespace

ConnectionPoint FindConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj *exclude)
{
    ConnectionPoint nearest;
    for (CDrawObj *object : page.GetObjects()) {
        if (object == exclude || !object->IsShown())
            continue;
        const QList<QPoint> points = object->GetConnectionPoints();
        for (qsizetype i = 0; i < points.size(); ++i) {
            const bool reached =
                Rect(points[i].x(), points[i].y(), points[i].x(), points[i].y()).grown(Reach).contains(near);
            if (reached &&
                (!nearest.object || (points[i] - near).manhattanLength() < (nearest.at - near).manhattanLength()))
                nearest = {object, int(i), points[i]};
        }
    }
    return nearest;
}

QPoint SnapToConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj &connector)
{
    const ConnectionPoint point = connector.IsConnectable() ? FindConnectionPoint(page, near, &connector)
                                                            : ConnectionPoint();
    return point.object ? point.at : near;
}

bool RegisterConnection(const CDrawDoc &page, QPoint end, const CDrawObj &connector)
{
    const ConnectionPoint point = connector.IsConnectable() ? FindConnectionPoint(page, end, &connector)
                                                            : ConnectionPoint();
    return point.object && point.object->GetConnectInfo().AddUnique(quint32(point.index));
}

ConnectorsFollow::ConnectorsFollow(CDrawObj &object, EditHost *view)
    : m_object(object), m_view(view), m_size(object.GetPositionRef().size()), m_angle(object.GetAngle())
{
    const QList<quint32> &used = object.GetConnectInfo().points;
    if (used.isEmpty() || !object.GetDocument())
        return;
    const QList<QPoint> points = object.GetConnectionPoints();
    for (CDrawObj *other : object.GetDocument()->GetObjects()) {
        auto *connector = dynamic_cast<CConnectObj *>(other);
        if (!connector || connector == &object || groupedWith(*connector, object))
            continue;
        for (const quint32 index : used) {
            if (index >= quint32(points.size()))
                continue;
            for (const bool start : {true, false}) {
                const QPoint end = start ? connector->GetStart() : connector->GetEnd();
                if ((end - points[index]).manhattanLength() <= Rounding)
                    m_ends.push_back({connector, start, int(index), bothSelected(*connector, object, view)});
            }
        }
    }
}

ConnectorsFollow::~ConnectorsFollow()
{
    if (m_ends.empty())
        return;
    const QList<QPoint> points = m_object.GetConnectionPoints();
    const bool onlyMoved = m_object.GetPositionRef().size() == m_size && m_object.GetAngle() == m_angle;
    for (const End &end : m_ends) {
        if (end.point >= points.size() || (onlyMoved && end.selected)) // what is selected is moved itself
            continue;
        const QPoint to = points[end.point];
        end.connector->Invalidate(m_view);
        end.connector->SetEnds(end.start ? to : end.connector->GetStart(), end.start ? end.connector->GetEnd() : to);
        end.connector->Invalidate(m_view);
    }
}
