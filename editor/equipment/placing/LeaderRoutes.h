#pragma once

#include "editor/frames/ImageGuideBox.h"

class CDrawDoc;

// How the lines of products run from their marks on a plan to the frames beside it: across the plan by the shortest
// way, and along frames only in the free stretches between them.

struct StandingMark
{
    const CDrawObj *product;
    int number; // those of a set may have different ones
    Rect box;
};
QList<StandingMark> GetStandingMarks(const CDrawDoc &page);
// What a line must know about its frame.
struct FrameBox
{
    Rect picture;
    int captions = 0; // how far they reach below it
    Rect cell = {};   // the room of its neighbours, too, which may be wider

    Rect whole() const { return {picture.left, picture.top, picture.right, picture.bottom + captions}; }
    LeaderLine RouteTo(QPoint mark, const LeaderShape &shape) const;
};
FrameBox GetFrameBox(const CImageGuideBox &frame);

struct Surroundings
{
    Rect plan;
    QList<Rect> frames; // with their captions; those that may stand there, too
    QList<StandingMark> marks;
};

struct LeaderRoute
{
    FrameBox frame;
    LeaderShape shape;
    LeaderLine line = {};
    QList<Rect> parts = {}; // of the line
    int effort = 0;
    bool runsBehind = false; // a picture
    // The free stretch where it turns: from the edge of the frame's row or column to what comes next.
    int edge = 0, end = 0;

    bool TurnsBeside(const LeaderRoute &other) const; // in the same stretch
};

// Where a line ends: of a set at the product that has its mark, with the others in the way.
FrameBox GetLineEnd(const CImageGuideBox &frame, Surroundings &around);
void SetRoute(CImageGuideBox &frame, const LeaderRoute &route);

// The ways to a frame, each with its effort: its length, above all on the plan, and what it runs through.
QList<LeaderRoute> FindRoutes(const FrameBox &frame, QPoint mark, const CImageGuideBox *product, const LeaderShape &own,
                              const Surroundings &around);
LeaderRoute RouteOf(const CImageGuideBox &frame, const FrameBox &end, const Surroundings &around); // its line as it is
// Also counts where they cannot be told apart. Lines that turn in the same stretch only cross when they must.
int CountCrossings(const LeaderRoute &a, const LeaderRoute &b);
// Lines that turn in the same stretch do so side by side, and in an order in which they don't cross.
void PartRoutes(QList<LeaderRoute> &routes);

// The line of a frame leads to its first mark, which may change places with one that looks the same: the ways to all
// of those, and the one that was chosen.
QList<LeaderRoute> FindRoutesToMarks(const FrameBox &frame, const CImageGuideBox &product, const Surroundings &around);
void BeginAt(CImageGuideBox &frame, QPoint mark);
