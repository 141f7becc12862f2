#pragma once

#include "editor/drawobj/ShapeTable.h"

// A shape as its handles see it: how its outline is built, where its own handles lie and what dragging them changes.
// Everything is measured in the unturned rectangle.
class CShapeAdjust
{
public:
    CShapeAdjust(ObjectKind kind, const Rect &position, const ShapeValues &values, Mirrors mirrors, int fold = -1)
        : m_kind(kind), m_frame{position, position.normalized().toRectF(), fold}, m_values(values), m_mirrors(mirrors)
    {}

    // Empty for the kinds that keep an outline of their own.
    CPathDiagram BuildOutline() const;

    static int GetLastHandle(ObjectKind kind);
    static std::span<const int> GetAdjustHandles(ObjectKind kind);
    QPointF GetHandle(int handle) const;
    // The values after a handle was dragged to a point.
    ShapeValues MoveHandle(int handle, QPointF to) const;

private:
    QPointF ToThousandths(QPointF point) const;
    double MirroredX(double x) const { return m_mirrors & Mirror::Horizontal ? 1000 - x : x; }
    double MirroredY(double y) const { return m_mirrors & Mirror::Vertical ? 1000 - y : y; }
    // A handle that slides along the upper edge, or the lower one when the shape stands on its head.
    QPointF BesideEdge(double x) const;

    ObjectKind m_kind;
    ShapeFrame m_frame;
    ShapeValues m_values;
    Mirrors m_mirrors;
};
