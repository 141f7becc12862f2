/*
 * Finds places for frames in integer page coordinates, with nothing kept between calls. One search
 * starts at the side of the plan nearest to a mark's direction and moves outwards line by line
 * until a frame fits between the occupied ones. A second matches marks to places so that the sum
 * of efforts is least. A third tries a coarse grid over the page and accepts overlap, taking the
 * place with the least weighted cover.
 */
#include "editor/equipment/placing/FreePosition.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// The eight sectors of a plan around its middle, counter-clockwise from the right side's upper half.
std::optional<int> sectorOf(const Rect &plan, QPoint mark)
{
    if (!plan.contains(mark))
        return std::nullopt;
    const QPoint centre((plan.left + plan.right) / 2, (plan.top + plan.bottom) / 2);
    // In the exact middle the angle says nothing, so the shape decides: a plan wider than high
    // gives 2, the upper side, any other 0, the right side.
    if (mark == centre)
        return plan.width() > plan.height() ? 2 : 0;
    // y grows downwards, so it is subtracted from the centre's to make angles run
    // counter-clockwise. Negative results are shifted into 0 to 2π, as the ascending limits below
    // need.
    const auto angle = [&](int x, int y) {
        const double a = std::atan2(centre.y() - y, x - centre.x());
        return a < 0 ? a + 2 * M_PI : a;
    };
    const double ends[] = {angle(plan.right, plan.top),   M_PI / 2,   angle(plan.left, plan.top),    M_PI,
                           angle(plan.left, plan.bottom), M_PI * 1.5, angle(plan.right, plan.bottom)};
    // A mark exactly on a limit belongs to the next sector: straight above the centre is π/2,
    // which gives 2 and so counts as left.
    return int(std::upper_bound(std::begin(ends), std::end(ends), angle(mark.x(), mark.y())) - std::begin(ends));
}

// One side of the plan, with "along" it and "away" from it in place of x and y.
struct SideWalk
{
    bool horizontal;    // the side is the upper or lower one
    int direction;      // of away: 1 or -1
    bool increasing;    // candidates along the side come in this order first, then the others
    bool widens = true; // outwards, up to the corners of the searched area
};

// Sectors 0 to 3 are the upper half and 2 to 5 the left one. Without a restriction, the corners
// decide between the sides; with one, only the half counts, and the range along the side doesn't
// widen.
SideWalk walkFor(FreeSearch search, int sector)
{
    const bool upper = sector <= 3, left = sector >= 2 && sector <= 5;
    if (search == FreeSearch::AboveAndBelow)
        return {true, upper ? -1 : 1, !left, false};
    if (search == FreeSearch::LeftAndRight)
        return {false, left ? -1 : 1, !upper, false};
    const bool horizontal = sector == 1 || sector == 2 || sector == 5 || sector == 6;
    return horizontal ? SideWalk{true, upper ? -1 : 1, !left} : SideWalk{false, left ? -1 : 1, !upper};
}

struct Span
{
    int low, high;
};

// The first number from a start on that lies in none of the spans, upwards or downwards to a limit.
std::optional<int> firstFree(const std::vector<Span> &blocked, int start, int limit, int step)
{
    int at = start;
    for (bool moved = true; moved;) {
        moved = false;
        for (const Span &span : blocked) {
            if (at >= span.low && at <= span.high) {
                at = step > 0 ? span.high + 1 : span.low - 1;
                moved = true;
            }
        }
        if ((limit - at) * step < 0)
            return std::nullopt;
    }
    return at;
}

Rect around(QPoint centre, QSize size)
{
    const int left = centre.x() - size.width() / 2, top = centre.y() - size.height() / 2;
    return {left, top, left + size.width(), top + size.height()};
}

} // namespace

// Nothing is returned only for a mark outside the plan or an empty frame. Any other result may
// still overlap occupied frames, as the last line falls back to a place without testing it.
std::optional<Rect> FindFreeFrameRect(FreeSearch search, const Rect &page, const Rect &plan, QPoint mark, QSize frame,
                                      const QList<Rect> &occupied)
{
    const std::optional<int> sector = sectorOf(plan, mark);
    if (!sector || frame.isEmpty())
        return std::nullopt;
    // The page is extended where needed so that a whole frame fits beside the plan on each side.
    // This also keeps end and side apart, so the division for the widening range is never by zero.
    const Rect area(std::min(page.left, plan.left - frame.width()), std::min(page.top, plan.top - frame.height()),
                    std::max(page.right, plan.right + frame.width()),
                    std::max(page.bottom, plan.bottom + frame.height()));
    const SideWalk walk = walkFor(search, *sector);
    const auto spanOf = [](const Rect &r, bool horizontal) {
        return horizontal ? Span{r.left, r.right} : Span{r.top, r.bottom};
    };
    const Span planAlong = spanOf(plan, walk.horizontal), areaAlong = spanOf(area, walk.horizontal);
    const Span planAway = spanOf(plan, !walk.horizontal), areaAway = spanOf(area, !walk.horizontal);
    const int length = walk.horizontal ? frame.width() : frame.height();
    const int depth = walk.horizontal ? frame.height() : frame.width();
    const int start = walk.horizontal ? mark.x() : mark.y();
    const int side = walk.direction < 0 ? planAway.low : planAway.high;
    const int end = walk.direction < 0 ? areaAway.low : areaAway.high;

    const auto frameAt = [&](int along, int away) {
        return around(walk.horizontal ? QPoint(along, away) : QPoint(away, along), frame);
    };
    // From here on, positions are those of the frame's centre; half its depth puts it right beside
    // the plan.
    const int first = side + walk.direction * (depth / 2);
    std::vector<Span> blocked;
    for (int away = first; (end - away) * walk.direction >= 0; away += walk.direction) {
        if (away < areaAway.low || away >= areaAway.high)
            continue;
        // Frames that overlap only in their edges do not touch.
        blocked.clear();
        for (const Rect &other : occupied) {
            const Span across = spanOf(other, !walk.horizontal), beside = spanOf(other, walk.horizontal);
            const int top = away - depth / 2;
            // The span holds the centres at which the frame would overlap the other one. With
            // length 100 and another from 200 to 300 it is 151..349: at 150 the frame ends at 200,
            // at 350 it begins at 300, and both are free.
            if (top < across.high && across.low < top + depth)
                blocked.push_back({beside.low - length + length / 2 + 1, beside.high + length / 2 - 1});
        }
        Span range = areaAlong;
        if (walk.widens) {
            // The range grows evenly from the plan's extent at its side to the area's at the outer
            // end. With a plan from 300 to 700, an area from 0 to 1000 and half the way done, it
            // is 150..850.
            const double part = double(away - side) / (end - side);
            range.low = planAlong.low + int(std::round((areaAlong.low - planAlong.low) * part));
            range.high = planAlong.high + int(std::round((areaAlong.high - planAlong.high) * part));
        }
        range.high = std::min(range.high, areaAlong.high - 1);
        if (start < range.low || start > range.high)
            break;
        // The preferred direction is searched to its limit before the other, even if the other has
        // a nearer gap. A place closer to the plan still wins, as each distance is finished before
        // the next.
        for (const bool up : {walk.increasing, !walk.increasing})
            if (const auto along = firstFree(blocked, start, up ? range.high : range.low, up ? 1 : -1))
                return frameAt(*along, away);
    }
    return frameAt(start, first);
}

// One mark after the other gets a place; those before it make room along the cheapest chain of changes, which the
// prices of marks and places find (the Hungarian method). Row and column 0 stand for none.
QList<int> AssignPlaces(const QList<QList<int>> &efforts)
{
    if (efforts.isEmpty())
        return {};
    const size_t marks = size_t(efforts.size()), count = size_t(efforts.first().size());
    constexpr qint64 far = std::numeric_limits<qint64>::max();
    std::vector<qint64> markPrice(marks + 1), placePrice(count + 1);
    std::vector<size_t> taker(count + 1), before(count + 1); // of a place: the mark that has it; the place it came from
    for (size_t mark = 1; mark <= marks; ++mark) {
        // Place 0 holds the new mark for now, so that the chain has a start to lead back to.
        taker[0] = mark;
        size_t place = 0;
        std::vector<qint64> least(count + 1, far);
        std::vector<bool> seen(count + 1);
        do {
            seen[place] = true;
            const size_t from = taker[place];
            qint64 step = far;
            size_t next = 0;
            for (size_t j = 1; j <= count; ++j) {
                if (seen[j])
                    continue;
                const qint64 cost = efforts[qsizetype(from - 1)][qsizetype(j - 1)] - markPrice[from] - placePrice[j];
                if (cost < least[j]) {
                    least[j] = cost;
                    before[j] = place;
                }
                if (least[j] < step) {
                    step = least[j];
                    next = j;
                }
            }
            // Prices change by the same step on both sides of the pairs reached so far, so these
            // keep a remaining cost of zero, while no other pair falls below zero.
            for (size_t j = 0; j <= count; ++j) {
                if (seen[j]) {
                    markPrice[taker[j]] += step;
                    placePrice[j] -= step;
                } else {
                    least[j] -= step;
                }
            }
            place = next;
        } while (taker[place] != 0);
        // Runs from the free place back to place 0. In this order each mark is handed on before
        // its old place is overwritten.
        for (; place != 0; place = before[place])
            taker[place] = taker[before[place]];
    }
    QList<int> result(efforts.size());
    for (size_t place = 1; place <= count; ++place)
        if (taker[place] != 0)
            result[qsizetype(taker[place] - 1)] = int(place - 1);
    return result;
}

Rect FindLeastCovered(const Rect &page, QPoint mark, QSize frame, const QList<CoveredPlace> &others)
{
    constexpr int step = 100;
    std::optional<std::pair<qint64, qint64>> least; // what it covers, and how far it is away
    Rect best(page.topLeft(), frame);
    // The first row and column are tried even if the frame is larger than the page, so there is
    // always a result.
    for (int y = page.top; y == page.top || y + frame.height() <= page.bottom; y += step) {
        for (int x = page.left; x == page.left || x + frame.width() <= page.right; x += step) {
            const Rect place({x, y}, frame);
            qint64 covered = 0;
            for (const auto &[other, weight] : others) {
                const int width = std::min(place.right, other.right) - std::max(place.left, other.left);
                const int height = std::min(place.bottom, other.bottom) - std::max(place.top, other.top);
                // Both sides must be positive, since two negative ones would multiply to a false
                // overlap. An overlap of 200 by 50 with weight 3 counts 30000.
                covered += width > 0 && height > 0 ? qint64(width) * height * weight : 0;
            }
            const QPoint away = place.center() - mark;
            // Pairs compare cover first, so distance from the mark only decides between equal
            // covers. If both are equal, the earlier place in the scan stays.
            const std::pair cost(covered, qint64(std::abs(away.x())) + std::abs(away.y()));
            if (!least || cost < *least) {
                least = cost;
                best = place;
            }
        }
    }
    return best;
}
