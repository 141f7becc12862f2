#pragma once

#include "platform/Rect.h"

#include <QList>
#include <QPoint>
#include <QSize>

// On which sides of a plan frames may lie, as the setting "自動レイアウト範囲" numbers them.
enum class FreeSearch { Around = 0, AboveAndBelow = 1, LeftAndRight = 2 };
bool IsOnSides(FreeSearch search, const Rect &plan, const Rect &place);

// What frames may have of their usual size, largest first. Their captions can still be read.
QList<double> GetFrameSizes();

// Frames of one size on common edges: in columns beside a plan, at the margins of the page, and in rows above and below
// it. The columns continue the row below, and begin level with the plan where they can.
struct FrameGrid
{
    Rect page, plan;
    QSize frame;
    int captions = 0; // room below each frame
    int gap = 100;    // at least, to neighbours and to the plan
    int margin = 140; // of the page
    int depth = 1;    // so many columns on each side, and rows
    int spare = 0;    // so many frames less than there is room for in each of them
    // Rows may be wider than the plan, up to what stands at their ends, with less room between their frames.
    bool fillsPage = false;
    int leastGap = 50;
};

// All places that are free.
QList<Rect> FindGridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied);
// For one frame or set beside others: all free places that have an edge in common with the plan, the page or what
// stands there.
QList<Rect> FindPlacesOnEdges(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied);

// A place that opens when others move along their row or column by less than half their size.
struct TightPlace
{
    Rect place;
    QList<std::pair<qsizetype, QPoint>> moved = {}; // which of them, and by how much
};
QList<TightPlace> FindTightPlaces(const FrameGrid &grid, const QList<Rect> &movable, const QList<Rect> &others);

// What stands on a full page, and how much worse than on a picture it is to cover it.
struct CoveredPlace
{
    Rect place;
    int weight = 1;
};
// The place on the page that covers least of the others, or nothing, near a point.
Rect FindLeastCovered(const Rect &page, QPoint at, QSize frame, const QList<CoveredPlace> &others);
