/*
 * Works out where further frames fit around a plan without touching what is already on the page.
 * FindGridPlaces lets a GridPlaces object try several columns beside the plan and rows above and
 * below it, and keeps the arrangement with the most free places. FindPlacesOnEdges gives single
 * candidates lined up with the edges of page, plan and other objects. Both reserve room for
 * captions under each frame, but the rectangles they return have the size of the frame alone.
 */
#include "editor/equipment/placing/FrameGrid.h"

#include <algorithm>

namespace {

// Meant for one call of Find, as the places found pile up in m_found. It keeps references to grid
// and occupied, which must outlive it.
class GridPlaces
{
public:
    // A frame of 100 by 80 with captions of 30 and a gap of 10 takes 100 by 110 and repeats every
    // 110 across and 120 down. With the plan from 400 to 700, the row below starts at 710 and the
    // one above at 280.
    GridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied)
        : m_grid(grid), m_occupied(occupied), m_area(grid.page.grown(-grid.margin)), m_width(grid.frame.width()),
          m_height(grid.frame.height() + grid.captions), m_across(m_width + grid.gap), m_down(m_height + grid.gap),
          m_below(grid.plan.bottom + grid.gap), m_above(grid.plan.top - grid.gap - m_height),
          m_hasColumns(search != FreeSearch::AboveAndBelow), m_hasRows(search != FreeSearch::LeftAndRight)
    {}

    QList<Rect> Find()
    {
        // Both steps are divisors further on, so they must be positive.
        if (m_grid.frame.isEmpty() || m_across <= 0 || m_down <= 0)
            return {};
        // Columns go first: the rows leave out what touches them, and SpreadAcross measures the
        // room they leave.
        if (m_hasColumns)
            AddColumns();
        if (m_hasRows)
            AddRows();
        return m_found;
    }

private:
    bool IsFree(QPoint corner) const
    {
        const Rect place(corner, {m_width, m_height});
        constexpr int beside = 10; // captions reach a little beyond their picture
        const auto touches = [&](const Rect &other) { return other.adjusted(-beside, 0, beside, 0).intersects(place); };
        return m_area.contains(place) && std::none_of(m_occupied.begin(), m_occupied.end(), touches);
    }
    QList<QPoint> FreeOf(const QList<int> &lefts, const QList<int> &tops) const
    {
        QList<QPoint> corners;
        for (const int left : lefts)
            for (const int top : tops)
                if (IsFree({left, top}))
                    corners += {left, top};
        return corners;
    }

    void AddColumns()
    {
        QList<int> lefts;
        // Columns are counted from the margins inwards. With the area starting at 20, a step of
        // 110 and the plan at 250, columns at 20 and 130 fit; one at 240 would reach into the
        // plan.
        for (int i = 0; i < m_grid.depth; ++i) {
            if (const int left = m_area.left + i * m_across; left + m_across <= m_grid.plan.left)
                lefts += left;
            if (const int left = m_area.right - m_width - i * m_across; left >= m_grid.plan.right + m_grid.gap)
                lefts += left;
        }
        // All columns share one start. The top of the plan comes first and wins a tie, as only a
        // larger number of places replaces the best so far.
        QList<int> starts{m_grid.plan.top, m_above, m_area.top};
        for (const Rect &other : m_occupied) // below headings
            if (const int start = other.bottom + m_grid.gap; start < m_grid.plan.bottom && !starts.contains(start))
                starts += start;
        QList<QPoint> best;
        for (const int start : starts)
            if (const QList<QPoint> corners = FreeOf(lefts, RowsFrom(start)); corners.size() > best.size())
                best = corners;
        Add(best);
    }

    // Spread evenly down to the row below the plan, or to the foot of the page.
    QList<int> RowsFrom(int start) const
    {
        const int foot = m_area.bottom - m_height;
        const bool hasRowBelow = m_below <= foot;
        const int last = hasRowBelow ? m_below : foot;
        if (start > last)
            return {};
        // From 400 to 710 with a step of 120 there are 2 steps, giving 400, 555 and 710. Rounding
        // down keeps rows at least one step apart, and multiplying before dividing makes the final
        // row hit last exactly.
        const int steps = (last - start) / m_down;
        QList<int> tops;
        for (int i = 0; i <= steps; ++i)
            tops += steps ? start + (last - start) * i / steps : hasRowBelow ? last : start;
        for (int top = last + m_down; hasRowBelow && top <= foot; top += m_down)
            tops += top;
        return tops;
    }

    // As wide as the plan, or as the page where nothing stands beside it.
    void AddRows()
    {
        QList<int> tops;
        // Rows move away from the plan on both sides; those beyond the page are dropped by IsFree.
        for (int i = 0; i < m_grid.depth; ++i)
            tops += {m_below + i * m_down, m_above - i * m_down};
        QList<QPoint> best;
        const auto tryRow = [&](const QList<int> &lefts) {
            if (const QList<QPoint> corners = FreeOf(lefts, tops); corners.size() > best.size())
                best = corners;
        };
        const int from = m_hasColumns ? m_grid.plan.left : m_area.left;
        const int to = m_hasColumns ? m_grid.plan.right : m_area.right;
        // The last frame needs no gap after it, so one is added before dividing: from 100 to 500
        // with a step of 110 and a gap of 10 gives 410 / 110 = 3 frames, 320 wide. They are tried
        // from 140, 100 and 180.
        const int count = std::max((to - from + m_grid.gap) / m_across, 1);
        const int width = count * m_across - m_grid.gap, last = std::max(m_area.left, m_area.right - m_width);
        // The lower bound for last keeps the limits of std::clamp in order even when a frame is
        // wider than the area.
        for (const int start : {(from + to - width) / 2, from, to - width}) { // beside what stands at one end
            QList<int> lefts;
            for (int i = 0; i < count; ++i)
                lefts += std::clamp(start, m_area.left, last) + i * m_across;
            tryRow(lefts);
        }
        if (m_grid.fillsPage)
            for (const int top : {m_below, m_above})
                tryRow(SpreadAcross(top));
        Add(best);
    }

    // Evenly between what stands at the left and what stands at the right.
    QList<int> SpreadAcross(int top) const
    {
        const int middle = m_grid.plan.center().x();
        int from = m_area.left, to = m_area.right;
        const auto endAt = [&](const Rect &other) {
            // Only what shares some height with this row narrows it.
            if (other.top >= top + m_height || other.bottom <= top)
                return;
            if (other.center().x() < middle)
                from = std::max(from, other.right);
            else
                to = std::min(to, other.left);
        };
        for (const Rect &other : m_occupied)
            endAt(other);
        // Found places have the size of the frame alone, so the room for captions is added back
        // before comparing.
        for (const Rect &frame : m_found)
            endAt({frame.topLeft(), {m_width, m_height}});
        const bool besideLeft = from > m_area.left, besideRight = to < m_area.right; // else the margin does
        const int further = int(besideLeft) + int(besideRight) - 1;                  // gaps than frames
        // Objects at both ends mean one gap more than frames, at one end as many, at none one
        // fewer. Between objects at 120 and 560, width 100 and least gap 10 give 430 / 110 = 3
        // frames; the 140 left over makes 4 gaps of 35, and the frames start at 155, 290 and 425.
        const int count = (to - from - further * m_grid.leastGap) / (m_width + m_grid.leastGap);
        if (count < 1)
            return {};
        // A single frame between two margins has no gap at all, hence the divisor of at least 1.
        const int gap = (to - from - count * m_width) / std::max(count + further, 1);
        QList<int> lefts;
        for (int i = 0; i < count; ++i)
            lefts += from + (besideLeft ? gap : 0) + i * (m_width + gap);
        return lefts;
    }

    // Compares with captions included but stores the bare frame. Each place added counts at once
    // against the rest of the same list.
    void Add(const QList<QPoint> &corners)
    {
        const QSize whole(m_width, m_height);
        for (const QPoint corner : corners) {
            const auto touches = [&](const Rect &other) {
                return Rect(other.topLeft(), whole).intersects({corner, whole});
            };
            if (std::none_of(m_found.begin(), m_found.end(), touches))
                m_found += Rect(corner, m_grid.frame);
        }
    }

    const FrameGrid &m_grid;
    const QList<Rect> &m_occupied;
    const Rect m_area;
    const int m_width, m_height, m_across, m_down, m_below, m_above;
    const bool m_hasColumns, m_hasRows;
    QList<Rect> m_found;
};

} // namespace

QList<Rect> FindGridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied)
{
    return GridPlaces(search, grid, occupied).Find();
}

// Each place is tested against the page, the plan and the occupied areas but not against the other
// places, so results can overlap or repeat and are alternatives to choose from.
QList<Rect> FindPlacesOnEdges(const FrameGrid &grid, const QList<Rect> &occupied)
{
    const Rect area = grid.page.grown(-grid.margin), &plan = grid.plan;
    const QSize size(grid.frame.width(), grid.frame.height() + grid.captions);
    QList<int> lefts{area.left, area.right - size.width(), plan.left, plan.right - size.width()};
    QList<int> tops{plan.top, plan.bottom + grid.gap, plan.top - grid.gap - size.height(), area.top,
                    area.bottom - size.height()};
    for (const Rect &other : occupied) {
        lefts += {other.right + grid.gap, other.left - grid.gap - size.width()};
        tops += other.bottom + grid.gap;
    }
    QList<Rect> places;
    for (const int left : lefts) {
        for (const int top : tops) {
            const Rect place({left, top}, size);
            const auto touches = [&](const Rect &other) { return other.intersects(place); };
            // The plan is kept clear by a whole gap, while other objects must merely not be
            // overlapped.
            if (area.contains(place) && !plan.grown(grid.gap).intersects(place) &&
                std::none_of(occupied.begin(), occupied.end(), touches))
                places += Rect({left, top}, grid.frame);
        }
    }
    return places;
}
