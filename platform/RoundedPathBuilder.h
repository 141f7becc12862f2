#pragma once

#include <QPainterPath>
#include <QPointF>

#include <vector>

// Turns a polyline or polygon into a path with rounded corners. A radius larger than half of the shorter side
// beside a corner is cut to that half.
class RoundedPathBuilder
{
public:
    enum Closing {
        Open,
        Closed,       // by a straight side: the first and the last corner stay sharp
        ClosedRounded // every corner rounded
    };
    explicit RoundedPathBuilder(double radius, Closing closing = Open) : m_radius(radius), m_closing(closing) {}

    bool AddPoint(QPointF point); // false: the same as the last one, dropped
    QPainterPath Build() const;

private:
    std::vector<QPointF> m_points;
    double m_radius;
    Closing m_closing;
};
