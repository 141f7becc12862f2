#pragma once

#include "editor/drawobj/ObjectKinds.h"
#include "editor/drawobj/PathDiagram.h"
#include "platform/Rect.h"

#include <QPoint>
#include <QSize>

#include <array>
#include <vector>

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

// A shape as its handles see it: how its outline is built, where its own handles lie and what dragging them changes.
// Everything is measured in the unturned rectangle.
class CShapeAdjust
{
public:
    CShapeAdjust(ObjectKind kind, const Rect &position, const ShapeValues &values, Mirrors mirrors, int fold = -1)
        : m_kind(kind), m_position(position), m_rect(position.normalized().toRectF()), m_values(values),
          m_mirrors(mirrors), m_fold(fold)
    {}

    // Empty for the kinds that keep an outline of their own.
    CPathDiagram BuildOutline() const;

    static int GetLastHandle(ObjectKind kind);
    static const std::vector<int> &GetAdjustHandles(ObjectKind kind);
    QPointF GetHandle(int handle) const;
    // The values after a handle was dragged to a point.
    ShapeValues MoveHandle(int handle, QPointF to) const;

private:
    QPointF FromThousandths(QPointF point) const;
    QPointF ToThousandths(QPointF point) const;
    double MirroredX(double x) const { return m_mirrors & Mirror::Horizontal ? 1000 - x : x; }
    double MirroredY(double y) const { return m_mirrors & Mirror::Vertical ? 1000 - y : y; }
    // A handle that slides along the upper edge, or the lower one when the shape stands on its head.
    QPointF BesideEdge(double x) const;

    ObjectKind m_kind;
    Rect m_position; // may run backwards: lines do
    QRectF m_rect;
    ShapeValues m_values;
    Mirrors m_mirrors;
    int m_fold;
};
