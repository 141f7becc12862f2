#pragma once

#include "platform/Rect.h"

#include <QList>
#include <QPoint>
#include <QSize>

#include <optional>

// On which sides of a plan frames may lie, as the setting "自動レイアウト範囲" numbers them.
enum class FreeSearch { Around = 0, AboveAndBelow = 1, LeftAndRight = 2 };

// The free place next to a plan for the frame that belongs to a mark on it: the first one from the plan outwards, on
// the side that the mark is closest to, and there the closest to the mark. The first place of all when none is free;
// nothing for a mark beside the plan.
std::optional<Rect> FindFreeFrameRect(FreeSearch search, const Rect &page, const Rect &plan, QPoint mark, QSize frame,
                                      const QList<Rect> &occupied);

// The same on common edges: frames of one size stand in columns beside the plan and in rows above and below it, so that
// the leader lines are short and straight. All places that are free, the one with the shortest line first.
struct FrameGrid
{
    Rect page, plan;
    QSize frame;
    int captions = 0;                  // room below each frame
    int gap = 100, gapBelow = 100;     // between neighbours, and from the captions to the next frame
    int margin = 140;                  // of the page
    std::optional<int> columnTop = {}; // where a frame beside the plan begins; by default level with those below it
};
QList<Rect> FindGridPlaces(FreeSearch search, const FrameGrid &grid, QPoint mark, const QList<Rect> &occupied);

// The length of the leader line from a mark to a frame, and what it costs to bend it.
int GetLineEffort(const Rect &frame, QPoint mark);

// For each mark the number of its place, so that all efforts together are as small as they can be. They are given for
// each mark and place; there are at least as many places as marks.
QList<int> AssignPlaces(const QList<QList<int>> &efforts);

// What stands on a full page, and how much worse than on a picture it is to cover it.
struct CoveredPlace
{
    Rect place;
    int weight = 1;
};
// The place on the page that covers least of the others, near the mark.
Rect FindLeastCovered(const Rect &page, QPoint mark, QSize frame, const QList<CoveredPlace> &others);
