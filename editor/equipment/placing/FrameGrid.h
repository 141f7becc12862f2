#pragma once

#include "editor/equipment/placing/FreePosition.h"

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
    // Rows may be wider than the plan, up to what stands at their ends, with less room between their frames.
    bool fillsPage = false;
    int leastGap = 50;
};

// All places that are free.
QList<Rect> FindGridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied);
// For something larger than the frames of a grid: all free places that have an edge in common with the plan, the page
// or what stands there.
QList<Rect> FindPlacesOnEdges(const FrameGrid &grid, const QList<Rect> &occupied);
