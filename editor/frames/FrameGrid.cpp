/*
 * Finds room for frames on a page around a plan. GridPlaces lays out regular columns and rows and
 * leaves out corners that are taken; FindPlacesOnEdges lines frames up with the edges of what is
 * already there; FindTightPlaces squeezes a frame into a row or column by shifting its neighbours
 * a little. FindLeastCovered accepts overlaps and looks for the cheapest. The first three reckon
 * with the height of the captions while they search, but return the frame without it.
 */
#include "editor/frames/FrameGrid.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

namespace {

// Serves a single search: it keeps references to the grid and the occupied places, which must
// outlive it, and collects results in m_found.
class GridPlaces
{
public:
    GridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied)
        : m_grid(grid), m_occupied(occupied), m_area(grid.page.grown(-grid.margin)), m_width(grid.frame.width()),
          m_height(grid.frame.height() + grid.captions), m_across(m_width + grid.gap), m_down(m_height + grid.gap),
          m_hasColumns(search != FreeSearch::AboveAndBelow), m_hasRows(search != FreeSearch::LeftAndRight)
    {}

    QList<Rect> Find()
    {
        // The steps are divisors further on, so they have to be positive.
        if (m_grid.frame.isEmpty() || m_across <= 0 || m_down <= 0)
            return {};
        // Both row positions must be known before the columns, which start from or end at them.
        // Columns come before rows, because FillRow() goes around the places found so far.
        m_below = m_grid.plan.bottom + WayToRow(m_area.bottom - m_grid.plan.bottom);
        m_above = m_grid.plan.top - WayToRow(m_grid.plan.top - m_area.top) - m_height;
        if (m_hasColumns)
            AddColumns();
        if (m_hasRows)
            AddRows();
        return m_found;
    }

private:
    // Lines that turn between a plan and its rows are told apart more easily where there is more room than rows need.
    int WayToRow(int room) const
    {
        // The way grows from the gap towards the margin, but only by what is left over after whole
        // steps, so no row is lost. With gap 50, margin 100 and steps of 300, a room of 920 leaves
        // 20 over and gives 70; a room of 980 leaves 80 and gives the full 100. A negative room
        // gives just the gap.
        return m_grid.gap + std::clamp(m_grid.margin - m_grid.gap, 0, std::max(room % m_down, 0));
    }
    bool IsFree(QPoint corner) const
    {
        const Rect place(corner, {m_width, m_height});
        constexpr int beside = 10; // captions reach a little beyond their picture
        const auto touches = [&](const Rect &other) { return other.adjusted(-beside, 0, beside, 0).intersects(place); };
        return m_area.contains(place) && std::ranges::none_of(m_occupied, touches);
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

    // Leaves out the spare ones but keeps at least one where there is room for one: with spare 2,
    // a count of 5 gives 3, 2 gives 1 and 0 stays 0.
    int FilledOf(int count) const { return std::max(count - m_grid.spare, std::min(count, 1)); }

    void AddColumns()
    {
        QList<int> lefts;
        // Columns are counted from the margins of the page towards the plan, and each must keep
        // the gap to the plan.
        for (int i = 0; i < m_grid.depth; ++i) {
            if (const int left = m_area.left + i * m_across; left + m_across <= m_grid.plan.left)
                lefts += left;
            if (const int left = m_area.right - m_width - i * m_across; left >= m_grid.plan.right + m_grid.gap)
                lefts += left;
        }
        // The order is a preference: only a start with more free places replaces an earlier one,
        // so on a tie the top of the plan wins.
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
        // If a row fits below the plan, the columns end level with it, so that both form one line.
        const bool hasRowBelow = m_below <= foot;
        const int last = hasRowBelow ? m_below : foot;
        if (start > last)
            return {};
        // Counts the steps between frames, not the frames. From 100 to 1000 with m_down 280 there
        // are 3 steps, hence tops at 100, 400, 700 and 1000; with one spare there are 2, at 100,
        // 550 and 1000.
        const int steps = FilledOf((last - start) / m_down);
        QList<int> tops;
        for (int i = 0; i <= steps; ++i)
            tops += steps ? start + (last - start) * i / steps : hasRowBelow ? last : start;
        // Continues the columns beside the deeper rows below the plan. Tops beyond the page are
        // dropped later by IsFree().
        for (int i = 1; hasRowBelow && i < m_grid.depth; ++i)
            tops += last + i * m_down;
        return tops;
    }

    // As wide as the plan, or as the page where nothing stands beside it.
    void AddRows()
    {
        const bool isWide = m_grid.fillsPage || !m_hasColumns;
        const int from = isWide ? m_area.left : std::max(m_grid.plan.left, m_area.left);
        const int to = isWide ? m_area.right : std::min(m_grid.plan.right, m_area.right);
        // Rows stack away from the plan, downwards below it and upwards above it.
        for (const auto &[first, down] : {std::pair(m_below, m_down), {m_above, -m_down}}) {
            QList<int> tops;
            for (int i = 0; i < m_grid.depth; ++i)
                tops += first + i * down;
            // The lefts are worked out for the row nearest to the plan and reused for the deeper
            // ones, so that frames stand in line. FreeOf() then drops the corners that are taken
            // there.
            Add(FreeOf(FillRow(first, from, to), tops));
        }
    }

    // Each stretch between what stands there is filled evenly.
    QList<int> FillRow(int top, int from, int to) const
    {
        const int gap = m_grid.fillsPage ? m_grid.leastGap : m_grid.gap;
        const Rect row(from, top, to, top + m_height);
        // An empty place one gap behind the end closes the last stretch, so it needs no code of
        // its own.
        QList<Rect> others{{to + gap, top, to + gap, row.bottom}};
        std::ranges::copy_if(m_occupied + m_found, std::back_inserter(others),
                             [&](const Rect &other) { return other.intersects(row); });
        std::ranges::sort(others, {}, &Rect::left);
        QList<int> lefts;
        for (const Rect &next : std::as_const(others)) {
            // Room is how far the left edge can travel. With width 200, gap 20, from 0 and the
            // next thing at 720 it is 500; (500 + 220) / 220 gives 3 frames, at 0, 250 and 500,
            // and the last ends 20 before the neighbour. A single frame is centred. A stretch that
            // is too narrow gives a count of zero or less and no frame.
            const int room = next.left - gap - from - m_width, count = (room + m_width + gap) / (m_width + gap);
            const int filled = FilledOf(count);
            for (int i = 0; i < filled; ++i)
                lefts += from + (filled > 1 ? room * i / (filled - 1) : room / 2);
            // Things may overlap, so a short one within a long one must not move the start back.
            from = std::max(from, next.right + gap);
        }
        return lefts;
    }

    void Add(const QList<QPoint> &corners)
    {
        const QSize whole(m_width, m_height);
        for (const QPoint corner : corners) {
            // Found places are stored without captions, so both sides are compared at their whole
            // height.
            const auto touches = [&](const Rect &other) {
                return Rect(other.topLeft(), whole).intersects({corner, whole});
            };
            if (std::ranges::none_of(m_found, touches))
                m_found += Rect(corner, m_grid.frame);
        }
    }

    const FrameGrid &m_grid;
    const QList<Rect> &m_occupied;
    // Members are initialised in the order they are declared: the steps are computed from the
    // width and height and must stay behind them.
    const Rect m_area;
    const int m_width, m_height, m_across, m_down;
    int m_below = 0, m_above = 0; // where rows begin
    const bool m_hasColumns, m_hasRows;
    QList<Rect> m_found;
};

} // namespace

QList<Rect> FindGridPlaces(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied)
{
    return GridPlaces(search, grid, occupied).Find();
}

bool IsOnSides(FreeSearch search, const Rect &plan, const Rect &place)
{
    // A place that only touches the line of the plan's edge counts as outside it.
    const bool beside = place.right <= plan.left || place.left >= plan.right;
    const bool row = place.bottom <= plan.top || place.top >= plan.bottom;
    return search == FreeSearch::AboveAndBelow ? row : search == FreeSearch::LeftAndRight ? beside : beside || row;
}

// Tries each left edge with each top edge, taken from the page, the plan and the occupied places:
// level with them, or one gap before or behind. The sets remove duplicates and put the results in
// order from left to right, then from top to bottom.
QList<Rect> FindPlacesOnEdges(FreeSearch search, const FrameGrid &grid, const QList<Rect> &occupied)
{
    const Rect area = grid.page.grown(-grid.margin), &plan = grid.plan, around = plan.grown(grid.gap);
    const QSize size(grid.frame.width(), grid.frame.height() + grid.captions);
    std::set<int> lefts{area.left, area.right - size.width(), plan.left, plan.right - size.width()};
    std::set<int> tops{plan.top, around.bottom, around.top - size.height(), area.top, area.bottom - size.height()};
    for (const Rect &other : occupied) {
        lefts.insert({other.left, other.right + grid.gap, other.left - grid.gap - size.width()});
        tops.insert({other.top, other.bottom + grid.gap, other.top - grid.gap - size.height()});
    }
    QList<Rect> places;
    for (const int left : lefts) {
        for (const int top : tops) {
            // Growing by one less than the least gap still accepts a neighbour at exactly that
            // distance.
            const Rect place({left, top}, size), room = place.grown(grid.leastGap - 1);
            if (area.contains(place) && IsOnSides(search, around, place) &&
                std::ranges::none_of(occupied, [&](const Rect &other) { return other.intersects(room); }))
                places += Rect({left, top}, grid.frame);
        }
    }
    return places;
}

// Returns each possible place together with the shifts it demands of movable neighbours, named by
// their index in movable. Nothing is moved here.
QList<TightPlace> FindTightPlaces(const FrameGrid &grid, const QList<Rect> &movable, const QList<Rect> &others)
{
    struct Neighbour
    {
        int from, to;
        qsizetype index = -1; // it stays
    };
    const int gap = grid.leastGap;
    QList<TightPlace> found;
    for (const bool column : {false, true}) {
        // Swaps the axes for columns, so the code below only knows rows. Applied twice it gives
        // the original back, which is how results are turned again.
        const auto turned = [column](const Rect &r) { return column ? Rect(r.top, r.left, r.bottom, r.right) : r; };
        // The plan is grown by the difference of the gaps, so that the least gap added later makes
        // up the full gap.
        const Rect area = turned(grid.page.grown(-grid.margin)), plan = turned(grid.plan.grown(grid.gap - gap));
        const Rect own = turned({0, 0, grid.frame.width(), grid.frame.height() + grid.captions});
        std::map<int, int> rows; // their depth
        // Movable places with the same top form a row, as deep as its deepest member and at least
        // as deep as the new frame.
        for (const Rect &other : movable)
            rows[turned(other).top] = std::max({rows[turned(other).top], turned(other).height(), own.height()});
        for (const auto &[top, depth] : rows) {
            const Rect row(area.left - 1, top, area.right + 1, top + depth), around = row.grown(gap - 1);
            // Two empty, fixed neighbours stand one gap outside the usable area, so that a frame
            // next to them lies exactly on its edge.
            std::vector<Neighbour> all{{area.left - gap, area.left - gap}, {area.right + gap, area.right + gap}};
            for (qsizetype i = 0; i < movable.size(); ++i)
                if (const Rect at = turned(movable[i]); at.intersects(around))
                    all.push_back({at.left, at.right, at.top == top ? i : -1});
            for (const Rect &other : others)
                if (turned(other).intersects(around))
                    all.push_back({turned(other).left, turned(other).right});
            if (plan.intersects(row))
                all.push_back({plan.left, plan.right});
            std::ranges::sort(all, {}, &Neighbour::from);
            // Puts the frame behind the neighbour at after and pushes outwards on both sides. It
            // gives up once a fixed neighbour is in the way or one would have to move by half its
            // length or more.
            const auto tryAt = [&](size_t after, int from) {
                TightPlace tight{turned({from, top, from + own.width(), top + own.height()})};
                const auto push = [&](const Neighbour &other, int by) {
                    tight.moved.append({other.index, column ? QPoint(0, by) : QPoint(by, 0)});
                    return other.index >= 0 && 2 * std::abs(by) < other.to - other.from;
                };
                int end = from + own.width() + gap, begin = from - gap;
                for (size_t i = after + 1; i < all.size(); ++i) {
                    if (all[i].from >= end)
                        continue;
                    if (!push(all[i], end - all[i].from))
                        return;
                    // end is the first position free for the next neighbour, so a shift is handed
                    // on along the row until a gap absorbs it.
                    end += all[i].to - all[i].from + gap;
                }
                for (size_t i = after + 1; i-- > 0;) {
                    if (all[i].to <= begin)
                        continue;
                    if (!push(all[i], begin - all[i].to))
                        return;
                    begin -= all[i].to - all[i].from + gap;
                }
                if (begin + gap < area.left || end - gap > area.right) // some stand closer to the edge of the paper
                    return;
                tight.place.bottom -= grid.captions;
                found += tight;
            };
            for (size_t i = 0; i + 1 < all.size() && top + own.height() <= area.bottom; ++i)
                for (const int from : {all[i].to + gap, (all[i].to + all[i + 1].from - own.width()) / 2,
                                       all[i + 1].from - gap - own.width()})
                    tryAt(i, from);
        }
    }
    return found;
}

QList<double> GetFrameSizes()
{
    QList<double> sizes;
    // Runs from 1 down to about 0.34. The limit lies between two steps, so the rounding errors
    // that add up can't change the number of sizes.
    for (double size = 1; size > 0.33; size -= 0.02)
        sizes += size;
    return sizes;
}

Rect FindLeastCovered(const Rect &page, QPoint at, QSize frame, const QList<CoveredPlace> &others)
{
    const auto tries = [](int from, int to, int wanted) {
        constexpr int step = 100;
        // The wanted position comes first, moved into the page if need be. The inner max keeps the
        // range of clamp valid when the frame is larger than the page; the loop then adds nothing,
        // and one position remains.
        QList<int> places{std::clamp(wanted, from, std::max(from, to))};
        for (int place = from; place <= to; place += step)
            places += place;
        return places;
    };
    std::optional<std::pair<qint64, qint64>> least; // what it covers, and how far it is away
    Rect best;
    for (const int y : tries(page.top, page.bottom - frame.height(), at.y() - frame.height() / 2)) {
        for (const int x : tries(page.left, page.right - frame.width(), at.x() - frame.width() / 2)) {
            const Rect place({x, y}, frame);
            qint64 covered = 0;
            for (const auto &[other, weight] : others) {
                const int width = std::min(place.right, other.right) - std::max(place.left, other.left);
                const int height = std::min(place.bottom, other.bottom) - std::max(place.top, other.top);
                // An overlap costs its area times the weight: 100 by 50 with weight 3 adds 15000.
                // The product is 64 bits wide, as areas of a page can exceed an int.
                covered += width > 0 && height > 0 ? qint64(width) * height * weight : 0;
            }
            const QPoint away = place.center() - at;
            const std::pair cost(covered, qint64(std::abs(away.x())) + std::abs(away.y()));
            // Pairs compare their first part first, so distance only decides between places that
            // cover equally much. On a full tie the earlier one stays.
            if (!least || cost < *least) {
                least = cost;
                best = place;
            }
        }
    }
    return best;
}
