#pragma once

#include "platform/Rect.h"

#include <QPainterPath>

#include <vector>

// An outline as a list of points with one type each, the form in which boards store free outlines.
class CPathDiagram
{
public:
    enum Type : quint8 {
        BoundsOnly = 0, // counts for the bounds, draws nothing
        Close = 1,      // added to the last point of a closed figure
        LineTo = 2,
        BezierTo = 4, // three in a row: two control points, then the end
        MoveTo = 6,
        SmoothCurve = 15, // as the first type: one smooth curve through all points
    };
    struct Point
    {
        double x = 0, y = 0;
        quint8 type = LineTo;
        QPointF at() const { return {x, y}; }
        bool operator==(const Point &) const = default;
    };

    CPathDiagram() = default;
    explicit CPathDiagram(std::vector<Point> points) : m_points(std::move(points)) {}

    static CPathDiagram FromPainterPath(const QPainterPath &path);

    const std::vector<Point> &Points() const { return m_points; }
    int Count() const { return int(m_points.size()); }
    bool IsValid() const { return !m_points.empty(); }
    bool IsClosedPath() const { return IsValid() && (m_points.back().type & Close) && m_points.back().type < MoveTo; }
    void Clear() { m_points.clear(); }

    QRectF GetBounds() const; // the smallest and largest coordinates of all points
    QPainterPath ToPainterPath() const;

    bool operator==(const CPathDiagram &) const = default;

private:
    std::vector<Point> m_points;
};
