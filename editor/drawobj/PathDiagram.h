#pragma once

#include "platform/Rect.h"

#include <QPainterPath>

#include <vector>

// An outline as a list of points with one type each: the form in which boards store free outlines, and in which
// all shapes are built.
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
        bool IsControl() const { return (type & ~Close) == BezierTo; }
        bool operator==(const Point &) const = default;
    };

    CPathDiagram() = default;
    explicit CPathDiagram(std::vector<Point> points) : m_points(std::move(points)) {}
    static CPathDiagram FromPainterPath(const QPainterPath &path);
    QPainterPath ToPainterPath() const;

    const std::vector<Point> &Points() const { return m_points; }
    int Count() const { return int(m_points.size()); }
    bool IsValid() const { return !m_points.empty(); }
    bool IsSmoothCurve() const { return IsValid() && m_points.front().type == SmoothCurve; }
    bool IsClosedPath() const;
    QRectF GetBounds() const; // the smallest and largest coordinates of all points
    int GetTurnSense() const; // 0: the corners mostly turn left, seen on paper

    // Single points. An index outside gives (-1, -1) and changes nothing.
    QPointF GetPoint(int index) const;
    quint8 GetPointType(int index) const;
    void SetPoint(int index, QPointF to);
    void InsertPoint(quint8 type, QPointF at, int position); // positions count from 1; another one appends
    void RemovePoint(int position);                          // another one removes the last
    void ToggleClosed();
    void MakeBezierTypes(); // the points become a chain of curves; what is left over at the end, lines
    void Clear() { m_points.clear(); }

    // The whole path.
    void Transform(const QTransform &transform);
    void Offset(double dx, double dy);
    // Into the rectangle. A size within 5 % of the present one only moves the path: stored outlines are often a
    // little off their rectangles and must keep their size.
    void FitToRect(const Rect &target);
    void ScaleToRect(const QRectF &target);                     // exactly
    void MoveWithRect(const QRectF &before, const Rect &after); // as the rectangle in which it lies
    void Mirror(bool horizontally);

    // Shapes. Percents and points in thousandths are measured in the rectangle.
    void SetRectPath(const QRectF &r);
    void SetRoundRectPath(const QRectF &r, double width, double height); // of a whole ellipse at the corners
    void SetEllipsePath(const QRectF &r);
    void SetLinePath(QPointF from, QPointF to);
    void SetRegularPolygonPath(const QRectF &r, int corners);
    void SetStarPath(const QRectF &r, double innerPercent, int points = 5);
    void SetParallelogramPath(const QRectF &r, double percent);
    void SetTrapezoidPath(const QRectF &r, double percent);
    void SetTrianglePath(const QRectF &r, double apexPercent);
    void SetRightTrianglePath(const QRectF &r);
    void SetDiamondPath(const QRectF &r);
    void SetCornerLinePath(const QRectF &r, int code); // where the line folds: 1, 6, 7, else top right
    // Counter-clockwise from one point's direction to the other's; equal directions give the whole ellipse.
    void SetArcPath(const QRectF &r, QPointF from, QPointF to);
    void SetPiePath(const QRectF &r, QPointF from, QPointF to);
    struct ArrowShape
    {
        QPointF neck{250, 250};                       // where the head begins, and the upper edge of the shaft
        double upperBarb = 0, tip = 0, lowerBarb = 0; // percent by which these are cut back
    };
    void SetArrowPath(const QRectF &r, const ArrowShape &shape); // points right
    void SetBentArrowPath(const QRectF &r, QPointF neck);        // up, then right
    void SetSweptArrowPath(const QRectF &r, QPointF neck);       // from a point, in a curve to the right

    // Callouts, with a tail to a point outside.
    void SetRoundCalloutPath(const QRectF &r, double width, double height, QPointF tail);
    void SetPointerPath(const QRectF &r, QPointF tail); // an ellipse
    void SetCloudPath(const QRectF &r);
    void SetCloudCalloutPath(const QRectF &r, QPointF tail);
    void SetBubbleTailPath(const QRectF &r, QPointF tail);

    bool operator==(const CPathDiagram &) const = default;

private:
    void Append(const CPathDiagram &other);

    std::vector<Point> m_points;
};

// Points that objects keep in whole places, on their way with the rectangle around them. A drag has many small steps:
// what rounding takes off at each of them is remembered, so that it doesn't add up.
class MovedPath
{
public:
    const CPathDiagram &Move(const CPathDiagram &places, const Rect &before, const Rect &after);

private:
    CPathDiagram m_exact;
};

// The part of a rectangle's surroundings in which a point lies: 1 to 8 clockwise from "left, upper half"; 0 for an
// empty rectangle.
int CalcSideCode(const Rect &rect, QPoint point);
// Where the line from the middle of an ellipse towards a point leaves it.
QPointF CalcEllipseEdgePoint(const QRectF &rect, QPointF point);
