#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "platform/Rect.h"

#include <initializer_list>
#include <optional>

class CDrawView;

// Where points and boxes catch: guide lines, paper edges, other objects, the grid. Each axis for itself.
class Snapping
{
public:
    explicit Snapping(const CDrawView &view);

    // Where a side ends, `from` is its start: on a grid, sides that hardly lean are level or upright, even those that
    // begin beside it.
    QPoint Point(QPoint at, std::optional<QPoint> from = {}) const;
    // The points of other objects on which a single point may catch, as the board's options number them.
    enum PointKind { Centres = 1, Middles = 2, Ends = 4, Crossings = 8 };
    std::optional<ObjectPoint> ToObjectPoint(QPoint at, int kinds) const; // the nearest one within reach
    // Where a line meets a wall: in a corner, also one of a drawing that is traced, else on its middle line. A new wall
    // comes there as it would without the old one, by the grid or by the steps of an angle; a dimension measures where
    // the pointer is.
    enum class WallLine { Free, ByAngle, Measures };
    std::optional<ObjectPoint> ToWall(QPoint at, std::optional<QPointF> from, WallLine line) const;
    // The rectangle moved so that an edge or its middle lies on the nearest line.
    Rect Moved(const Rect &rect) const;
    // The same for lines of other objects, when a drag has ended.
    Rect MovedToObjects(const Rect &rect) const;

private:
    struct Lines; // co-ordinates along one axis
    Lines Collect(bool vertical) const;
    int Shift(bool vertical, std::initializer_list<int> candidates, std::initializer_list<int> forGrid) const;

    int GetId(const CDrawObj &object) const;

    const CDrawView &m_view;
    double m_reach; // board units that 10 pixels cover
};
