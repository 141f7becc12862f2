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
