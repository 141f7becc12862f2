#include "editor/drawobj/Connections.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"

namespace {
constexpr int Reach = 50;   // around a connection point
constexpr int Rounding = 3; // how far an end may be off its point after both were resized

// A connector that is moved together with the object needs no help.
bool movesAlong(const CConnectObj &connector, const CDrawObj &object, const EditHost *view)
{
    const CDrawObj *group = object.IsGrouped() ? object.GetTopGroup() : nullptr;
    return (view && view->IsSelected(&connector) && view->IsSelected(group ? group : &object)) ||
           (group && connector.IsGrouped() && connector.GetTopGroup() == group);
}
} // namespace

ConnectionPoint FindConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj *exclude)
{
    for (CDrawObj *object : page.GetObjects()) {
        if (object == exclude || !object->IsShown())
            continue;
        const QList<QPoint> points = object->GetConnectionPoints();
        for (qsizetype i = 0; i < points.size(); ++i)
            if (Rect(points[i].x(), points[i].y(), points[i].x(), points[i].y()).grown(Reach).contains(near))
                return {object, int(i), points[i]};
    }
    return {};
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

ConnectorsFollow::ConnectorsFollow(CDrawObj &object, EditHost *view) : m_object(object), m_view(view)
{
    const QList<quint32> &used = object.GetConnectInfo().points;
    if (used.isEmpty() || !object.GetDocument())
        return;
    const QList<QPoint> points = object.GetConnectionPoints();
    for (CDrawObj *other : object.GetDocument()->GetObjects()) {
        auto *connector = dynamic_cast<CConnectObj *>(other);
        if (!connector || connector == &object || movesAlong(*connector, object, view))
            continue;
        for (const quint32 index : used) {
            if (index >= quint32(points.size()))
                continue;
            for (const bool start : {true, false}) {
                const QPoint end = start ? connector->GetStart() : connector->GetEnd();
                if ((end - points[index]).manhattanLength() <= Rounding)
                    m_ends.push_back({connector, start, int(index)});
            }
        }
    }
}

ConnectorsFollow::~ConnectorsFollow()
{
    if (m_ends.empty())
        return;
    const QList<QPoint> points = m_object.GetConnectionPoints();
    for (const End &end : m_ends) {
        if (end.point >= points.size())
            continue;
        const QPoint to = points[end.point];
        end.connector->Invalidate(m_view);
        end.connector->SetEnds(end.start ? to : end.connector->GetStart(), end.start ? end.connector->GetEnd() : to);
        end.connector->Invalidate(m_view);
    }
}
