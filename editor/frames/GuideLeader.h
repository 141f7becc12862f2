#pragma once

#include "editor/drawobj/ObjectKinds.h"
#include "platform/Rect.h"

#include <QPainterPath>

#include <array>

// How the leader line of a frame runs, as the frame stores it.
struct LeaderShape
{
    int kind = 0;                     // the number of its bends, 0 to 2
    Side side = Side::Left;           // where it leaves the frame
    int attachment = 50;              // percent along that side
    std::array<double, 2> position{}; // of two bends: percent of the way from the anchor
    double slope = 100;               // of the part that may lean; from 10 on it does not
    double firstLength = 0;           // mm, of the first part, when it does not lean
    double cornerRadius = 0, gap = 0; // mm; the gap lies between line and frame

    bool operator==(const LeaderShape &) const = default;
};

// Where it lies on the page.
struct LeaderLine
{
    Side side = Side::Left;
    QPoint anchor, attachment;
    QList<QPoint> bends; // the first is the one next to the anchor

    QList<QPoint> GetPoints() const { return QList<QPoint>{anchor} + bends + QList<QPoint>{attachment}; }
    QPainterPath ToPath(double cornerRadius) const; // from the anchor
};

// Pure: the same frame, anchor and shape always give the same line.
LeaderLine RouteLeader(const Rect &frame, QPoint anchor, const LeaderShape &shape);
void BendLeader(LeaderLine &line, const LeaderShape &shape); // its bends anew, between ends that it has

// The side that faces a point, for a frame whose line is new.
Side SideTowards(const Rect &frame, QPoint anchor);
// The shape of a line with two bends that suits a frame where it lies: straight when the anchor lies beside the frame,
// else it leaves the side that faces the anchor.
LeaderShape FitLeader(const Rect &frame, QPoint anchor, LeaderShape shape);
// The shape after the end at the frame was dragged to a point. A straight line stays at the sides that it has.
LeaderShape AttachLeaderAt(const Rect &frame, QPoint anchor, LeaderShape shape, QPoint to);
// How much a line leans whose bend was dragged away from where it lies when nothing leans.
double CalcSlope(const LeaderLine &upright, int bend, QPoint to);
// Where a bend lies on the way from the anchor to the frame, 2 to 98 percent.
double CalcBendPosition(const LeaderLine &line, QPoint bend);
