#pragma once

#include "editor/drawobj/ObjectKinds.h"
#include "editor/drawobj/PathDiagram.h"
#include "platform/Rect.h"

#include <QSize>

#include <span>

// What the handles of a shape change besides its rectangle. Points are thousandths of the rectangle.
struct ShapeValues
{
    QSize corner{200, 200}; // ellipse of the rounded corners, board units
    QPoint sectorStart{1050, 500}, sectorEnd{1050, 500};
    int vertices = 5;
    QPoint arrow{250, 250};            // where an arrow's head begins, and the upper edge of its shaft
    std::array<double, 3> arrowCuts{}; // percent cut off the upper barb, the tip, the lower barb
    double star = 62, parallelogram = 30, trapezoid = 30, triangle = 50; // percent
    QPoint callout{800, 1500};                                           // the tip of the tail

    bool operator==(const ShapeValues &) const = default;
};

// Where a shape lies before it is turned.
struct ShapeFrame
{
    Rect position; // may run backwards: lines do
    QRectF rect;
    int fold = -1;

    QPointF FromThousandths(QPointF point) const
    {
        return {rect.left() + point.x() * rect.width() / 1000, rect.top() + point.y() * rect.height() / 1000};
    }
};

// A plain shape of CDrawRect: one row tells all that distinguishes it. Which tool and command draw it stands in
// editor/view/ShapeTools.h.
struct ShapeRow
{
    ObjectKind kind;
    void (*outline)(CPathDiagram &path, const ShapeFrame &frame, const ShapeValues &values);
    Mirrors mirrors = {};              // that turn the outline; other shapes look alike, or their values change
    std::span<const int> handles = {}; // of its own, besides the eight around it
    int lastHandle = 10;
    bool open = false; // a line: nothing to fill
};

const ShapeRow *FindShape(ObjectKind kind); // null for kinds that keep an outline of their own
