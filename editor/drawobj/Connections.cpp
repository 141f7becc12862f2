/*
 * Looks up connection points on a page and keeps connectors attached to what they join. A search
 * runs over the shown objects and yields the nearest point in reach; snapping uses it with the
 * connector itself left out and returns the place unchanged when nothing is found. Following hands
 * the work to each connector, which knows its own ends.
 */
#include "editor/drawobj/Connections.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/DrawObjList.h"

namespace {
constexpr int Reach = 50; // around a connection point
} // namespace

ConnectionPoint FindConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj *exclude)
{
    ConnectionPoint nearest;
    for (CDrawObj *object : page.GetObjects()) {
        if (object == exclude || !object->IsShown())
            continue;
        const QList<QPoint> points = object->GetConnectionPoints();
        for (qsizetype i = 0; i < points.size(); ++i) {
            // The reach is a square around the point: a place 40 to the right and 40 below is in
            // it, though its distance counts as 80 in the comparison that follows. Of two points
            // equally near, the one found first stays.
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

void FollowObjects(const CDrawDoc &page)
{
    for (CDrawObj *object : page.GetObjects())
        if (auto *connector = dynamic_cast<CConnectObj *>(object))
            connector->FollowObjects();
}
