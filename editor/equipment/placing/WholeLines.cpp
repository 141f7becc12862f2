/*
 * Thins out the places beside a plan, one row or column at a time, until there are as many as
 * marks or no line can go. Each round collects the lines at the edges of the field, tries the rest
 * without each of them and keeps the rest with the least effort: the shortest ways from marks to
 * places, plus a charge for a line that goes only in part. What one round leaves is what the next
 * one starts from.
 */
#include "editor/equipment/placing/WholeLines.h"

#include "editor/equipment/placing/Untangling.h"

#include <algorithm>
#include <optional>

namespace {

// The order matters: opposite directions differ in the lowest bit alone, so to ^ 1 turns ToLeft
// (0) into ToRight (1) and Up (2) into Down (3).
enum Direction { ToLeft, ToRight, Up, Down };

// How far a place lies in a direction.
int reach(const Rect &place, Direction to)
{
    return to == ToLeft ? -place.left : to == ToRight ? place.left : to == Up ? -place.top : place.top;
}

Direction sideOf(const Rect &place, const Rect &plan)
{
    // Below and above are asked first, so a place off a corner of the plan belongs to the rows
    // there and not to a column beside it.
    return place.top >= plan.bottom   ? Down
           : place.bottom <= plan.top ? Up
           : place.left >= plan.right ? ToRight
                                      : ToLeft;
}

// On each side of a plan the last row or column in each direction but that of the plan, unless others go on there.
QList<QList<Rect>> findOuterLines(const Rect &plan, const QList<Rect> &places)
{
    QList<QList<Rect>> lines;
    for (const Direction side : {ToLeft, ToRight, Up, Down}) {
        for (const Direction to : {ToLeft, ToRight, Up, Down}) {
            QList<Rect> line;
            for (const Rect &place : places) {
                if (sideOf(place, plan) != side)
                    continue;
                if (!line.isEmpty() && reach(place, to) > reach(line.first(), to))
                    line.clear();
                if (line.isEmpty() || reach(place, to) == reach(line.first(), to))
                    line += place;
            }
            const bool isRow = to == Up || to == Down;
            const auto goesOn = [&](const Rect &other) {
                return reach(other, to) > reach(line.first(), to) && std::ranges::any_of(line, [&](const Rect &place) {
                           return isRow ? place.left == other.left : place.top == other.top;
                       });
            };
            // A line that faces the plan stays, and so does one beyond which its columns or rows
            // go on: without it there would be a gap.
            if (line.isEmpty() || (to ^ 1) == side || std::ranges::any_of(places, goesOn))
                continue;
            std::ranges::sort(line, {}, [&](const Rect &place) { return isRow ? place.left : place.top; });
            lines += line;
        }
    }
    return lines;
}

int wayToAll(const QList<Rect> &places, const QList<QPoint> &marks)
{
    QList<QList<int>> ways;
    for (const QPoint mark : marks)
        for (QList<int> &own = ways.emplace_back(); const Rect &place : places)
            own += WayTo(place, mark);
    const QList<int> chosen = AssignPlaces(ways);
    int all = 0;
    for (qsizetype i = 0; i < marks.size(); ++i)
        all += ways[i][chosen[i]];
    return all;
}

} // namespace

int WayTo(const Rect &place, QPoint mark)
{
    return std::max({place.left - mark.x(), mark.x() - place.right, 0}) +
           std::max({place.top - mark.y(), mark.y() - place.bottom, 0});
}

WholeLines ChooseWholeLines(const Rect &plan, const QList<Rect> &places, const QList<QPoint> &marks)
{
    WholeLines best{places};
    while (best.places.size() > marks.size()) {
        const qsizetype surplus = best.places.size() - marks.size();
        std::optional<int> least;
        WholeLines next;
        for (const QList<Rect> &line : findOuterLines(plan, best.places)) {
            const qsizetype count = std::min(surplus, line.size());
            // With 2 places too many and a line of 4, missing is 0.5 and costs 0.5 * 36000 =
            // 18000. A line goes in part only when it is longer than the surplus, which is then
            // used up, so this is the last round.
            const double missing = count < line.size() ? double(count) / double(line.size()) : 0;
            for (const QList<Rect> &out : {line.first(count), line.last(count)}) {
                QList<Rect> others = best.places;
                others.removeIf([&](const Rect &place) { return out.contains(place); });
                const int effort = wayToAll(others, marks) + int(missing * shortLineEffort);
                // On a tie the first one found stays; for a line that goes whole, both ends are
                // the same places.
                if (least && effort >= *least)
                    continue;
                least = effort;
                next = {others, missing};
            }
        }
        if (!least)
            break;
        best = next;
    }
    return best;
}
