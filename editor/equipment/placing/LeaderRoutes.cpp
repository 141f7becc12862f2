/*
 * Works out the leader lines between marks on a plan and the frames beside it, as candidates whose
 * efforts can be compared. FindRoutes builds the candidates for one mark: follow draws each from
 * its shape, turnAt sets its bend and weigh rates it; FindRoutesToMarks gathers them for the marks
 * that may change places. A route holds shape, line and parts together, so a changed shape must be
 * followed again. PartRoutes then spreads the bends of routes sharing a stretch, and SetRoute and
 * BeginAt write to the frame. For a set, GetLineEnd goes first, as it adds obstacles to the
 * Surroundings.
 */
#include "editor/equipment/placing/LeaderRoutes.h"

#include "editor/document/DrawDoc.h"
#include "editor/equipment/placing/WholeLines.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

QList<StandingMark> GetStandingMarks(const CDrawDoc &page)
{
    QList<StandingMark> marks;
    for (const CDrawObj *object : page.GetObjects()) {
        if (!IsEquipObject(object) || FindSetOf(object))
            continue;
        const auto &product = static_cast<const CImageGuideBox &>(*object);
        // The anchor is tested in the loop condition, so a product without one gives no marks at
        // all.
        for (int i = 0; product.HasAnchor() && i < product.GetMarkCount(); ++i)
            if (const CImageGuideBox *mark = product.GetMarkObject(i); mark && mark->HasMark())
                marks += StandingMark{object, mark->GetMarkNumber(), Rect::around(mark->GetMarkBox())};
    }
    return marks;
}

// The first try against the bare picture only finds out the side. A line that arrives from above
// or below is routed again to the box with captions, so that it stops under the text instead of
// running through it.
LeaderLine FrameBox::RouteTo(QPoint mark, const LeaderShape &shape) const
{
    const LeaderLine line = RouteLeader(picture, mark, shape);
    return line.side == Side::Top || line.side == Side::Bottom ? RouteLeader(whole(), mark, shape) : line;
}

FrameBox GetFrameBox(const CImageGuideBox &frame)
{
    const Rect picture = frame.GetPositionRef().normalized();
    // Never negative, so whole() is at least as high as the picture.
    const int captions = std::max(frame.GetRectWithCaptions().bottom - picture.bottom, 0);
    return {picture, captions, {picture.left, picture.top, picture.right, picture.bottom + captions}};
}

// Changes its argument: for a set without a drawn box the other visible product frames are added
// to around.frames, so a second call with the same Surroundings would add them again.
FrameBox GetLineEnd(const CImageGuideBox &frame, Surroundings &around)
{
    if (!frame.IsGroup() || frame.IsBoxDrawn())
        return GetFrameBox(frame);
    const auto &set = static_cast<const CImageGroup &>(frame);
    const Rect pictures = set.GetLineBox();
    const QList<const CImageGuideBox *> marked = set.FindMarkedProducts();
    if (marked.isEmpty())
        return {pictures};
    const bool isMarkWithin = pictures.contains(frame.GetAnchor()); // the line is that of one product then
    const auto wayTo = [&](const CImageGuideBox *product) {
        return WayTo(product->GetPositionRef().normalized(), frame.GetAnchor());
    };
    // With the mark outside the pictures the line goes to the marked product nearest to the
    // anchor; with the mark among them it goes to the first one.
    const CImageGuideBox *end = isMarkWithin ? marked.first() : *std::ranges::min_element(marked, {}, wayTo);
    for (const CDrawObj *member : set.GetVisibleMembers()) // it would end at those on its way
        if (member != end && IsEquipImageFrame(member))
            around.frames += static_cast<const CImageGuideBox *>(member)->GetRectWithCaptions();
    // An empty cell makes FindRoutes measure from the product itself. Otherwise the box of all
    // pictures is the cell, and a line turns only outside the whole set.
    return {end->GetPositionRef().normalized(), 0, isMarkWithin ? Rect() : pictures};
}

void SetRoute(CImageGuideBox &frame, const LeaderRoute &route)
{
    LeaderShape shape = route.shape;
    if (frame.IsGroup() && shape.kind == 2) { // its line runs on from the edge of its box, and turns where it did
        const Rect whole = frame.GetLineBox();
        const bool upright = shape.side == Side::Top || shape.side == Side::Bottom;
        // The route was found for one member, but the set stores its attachment as a percentage of
        // its own box: an end 30 from the left of a box 120 wide becomes 25.
        const QPoint end = route.line.attachment - whole.topLeft();
        shape.attachment = qRound(upright ? end.x() * 100.0 / std::max(whole.width(), 1)
                                          : end.y() * 100.0 / std::max(whole.height(), 1));
        // The side and attachment must be converted before this, since the bend is measured on a
        // line routed with them to the whole box.
        shape.position.fill(CalcBendPosition(RouteLeader(whole, frame.GetAnchor(), shape), route.line.bends.first()));
    }
    frame.LeadLine(shape);
}

namespace {

// Lines in all four directions are worked out as if they ran to the right from the frame.
struct Direction
{
    Side side;

    bool upright() const { return side == Side::Top || side == Side::Bottom; }
    int sign() const { return side == Side::Right || side == Side::Bottom ? 1 : -1; }
    // Grows from the frame outwards on all four sides, because left and top are negated. A
    // rectangle from x 10 to 40 has, for Side::Left, its near edge at -40 and its far edge at -10.
    int away(QPoint p) const { return sign() * (upright() ? p.y() : p.x()); }
    int across(QPoint p) const { return upright() ? p.x() : p.y(); }
    int nearEdge(const Rect &r) const // of what lies there, seen from the frame
    {
        return side == Side::Right ? r.left : side == Side::Left ? -r.right : side == Side::Bottom ? r.top : -r.bottom;
    }
    int farEdge(const Rect &r) const
    {
        return side == Side::Right ? r.right : side == Side::Left ? -r.left : side == Side::Bottom ? r.bottom : -r.top;
    }
    std::pair<int, int> span(const Rect &r) const
    {
        return upright() ? std::pair(r.left, r.right) : std::pair(r.top, r.bottom);
    }
    QPoint at(int away, int across) const
    {
        return upright() ? QPoint(across, sign() * away) : QPoint(sign() * away, across);
    }
};

// One rectangle for each stretch from the anchor over the bends to the attachment. A level or
// upright stretch gives one without height or width; a leaning one gives its bounding box.
QList<Rect> partsOf(const LeaderLine &line)
{
    QList<Rect> parts;
    QPoint from = line.anchor;
    for (const QPoint to : line.bends + QList<QPoint>{line.attachment}) {
        parts += Rect(from.x(), from.y(), to.x(), to.y()).normalized();
        from = to;
    }
    return parts;
}

// Line and parts are renewed together, as weigh and CountCrossings read the parts while others
// read the line. The effort is not touched.
void follow(LeaderRoute &route, QPoint mark)
{
    route.line = route.frame.RouteTo(mark, route.shape);
    route.parts = partsOf(route.line);
}

// In the middle of the stretch, until it meets others there.
void turnAt(LeaderRoute &route, int away)
{
    const Direction to{route.shape.side};
    const QPoint anchor = route.line.anchor;
    const int mark = to.away(anchor), way = mark - to.away(route.line.attachment);
    // The bend is stored as a percentage of the way from mark to attachment. With the mark at 500,
    // the attachment at 100 and the turn wanted at 300, it is 200 of 400, so 50. The line must
    // have been followed before, since both ends are read from it.
    route.shape.position.fill(std::clamp((mark - away) * 100.0 / std::max(way, 1), 2.0, 100.0));
    follow(route, anchor);
}

bool touches(const Rect &part, const Rect &other) // parts have no width
{
    // Edges that coincide count as touching; with strict comparisons a part without width could be
    // missed along a border.
    return part.left <= other.right && other.left <= part.right && part.top <= other.bottom && other.top <= part.bottom;
}

// The steps keep an order: one frame costs as much as four foreign marks, and another mark with
// the product's own number costs far less than either.
constexpr int throughFrame = 60000, throughMark = 15000, throughOwn = 1000; // longer than any way round

void weigh(LeaderRoute &route, const CImageGuideBox *product, const Surroundings &around)
{
    constexpr int bends = 200;
    constexpr qint64 most = 10'000'000; // whatever numbers a file holds
    qint64 effort = route.parts.size() > 1 ? bends : 0;
    for (const Rect &part : route.parts) {
        const Rect onPlan(std::max(part.left, around.plan.left), std::max(part.top, around.plan.top),
                          std::min(part.right, around.plan.right), std::min(part.bottom, around.plan.bottom));
        effort += qint64(part.width()) + part.height();
        // Zero must pass, as a straight part has no width or no height even on the plan; a
        // negative value means that it misses the plan. Length there counts three times in all: a
        // line of 300 with 100 on the plan costs 300 + 200.
        if (onPlan.width() >= 0 && onPlan.height() >= 0)
            effort += 2 * (onPlan.width() + onPlan.height());
    }
    const auto runsThrough = [&](const Rect &other) {
        return std::ranges::any_of(route.parts, [&](const Rect &part) { return touches(part, other); });
    };
    constexpr int inside = 10; // lines end a little within their picture
    const Rect own = route.frame.whole();
    // Frames that overlap the route's own one are left out, or a line could never reach its end
    // without penalty. The own picture is tested separately, shrunk by 10.
    const auto isInTheWay = [&](const Rect &frame) { return !frame.intersects(own) && runsThrough(frame); };
    const int behind = int(std::ranges::count_if(around.frames, isInTheWay)) +
                       runsThrough(route.frame.picture.grown(-inside));
    effort += throughFrame * behind;
    route.runsBehind = behind > 0;
    // The mark where the line begins is recognised by its box holding the anchor, and costs
    // nothing.
    for (const StandingMark &mark : around.marks)
        if (!mark.box.contains(route.line.anchor) && runsThrough(mark.box))
            effort += mark.product == product && mark.number == product->GetMarkNumber() ? throughOwn : throughMark;
    // Summed in 64 bits and capped before the cast, so that huge coordinates cannot overflow the
    // int.
    route.effort = int(std::min(effort, most));
}

} // namespace

// Gives at least one route in every case, so a caller may take the smallest without checking for
// an empty list. A shape of a kind below 2 gives exactly one.
QList<LeaderRoute> FindRoutes(const FrameBox &frame, QPoint mark, const CImageGuideBox *product, const LeaderShape &own,
                              const Surroundings &around)
{
    QList<LeaderRoute> routes;
    const auto add = [&](LeaderRoute route) {
        weigh(route, product, around);
        routes += route;
    };
    if (own.kind < 2) { // somebody wants it so
        LeaderRoute route{.frame = frame, .shape = own};
        route.shape.side = SideTowards(frame.picture, mark);
        follow(route, mark);
        add(route);
        return routes;
    }
    for (const Side side : {Side::Left, Side::Top, Side::Right, Side::Bottom}) {
        constexpr int leastRoom = 20, markRoom = 35, nearest = 5, corner = 13; // 0.1 mm; percent of the side
        const Direction to{side};
        const Rect cell = frame.cell.isEmpty() ? frame.whole() : frame.cell;
        const int edge = to.farEdge(cell);
        // The mark must lie at least 20 beyond the cell on this side. For a mark off a corner of
        // the frame two sides can pass.
        if (to.away(mark) < edge + leastRoom)
            continue;
        LeaderRoute route{.frame = frame, .shape = own};
        route.shape.side = side;
        const auto [first, last] = to.span(frame.picture);
        // Where the mark lies along this side of the picture, in percent. On a side from 100 to
        // 300 a mark at 180 gives 40 and a straight line; one at 320 gives 110, so the line is
        // attached at 87 and must bend.
        const int share = int(qint64(to.across(mark) - first) * 100 / std::max(last - first, 1));
        const bool straight = share >= nearest && share <= 100 - nearest;
        route.shape.attachment = straight ? share : share < 50 ? corner : 100 - corner;
        follow(route, mark);
        if (!straight) {
            // The braces matter: given a list, minmax returns values, while with two arguments it
            // would return references to temporaries that are gone after this line.
            const auto [from, until] = std::minmax({to.across(mark), to.across(route.line.attachment)});
            route.edge = edge;
            route.end = to.away(mark) - markRoom; // else it would turn on its own mark
            const auto isBeside = [&, low = from, high = until](const Rect &other) {
                const auto [begin, end] = to.span(other);
                return begin < high && end > low;
            };
            int begin = edge;
            // The next frame or the plan closes the stretch if it overlaps the cross run. With the
            // edge at 400, the mark at 900 and the plan beginning at 600, the end falls from 865
            // to 600 and the line turns at 500.
            for (const Rect &other : around.frames + QList<Rect>{around.plan})
                if (isBeside(other) && to.nearEdge(other) >= edge)
                    route.end = std::min(route.end, to.nearEdge(other));
            // Frames that begin before the edge but reach further out push the start outwards,
            // though only if at least 20 remains to turn in.
            for (const Rect &other : around.frames) // wider than this one
                if (isBeside(other) && to.nearEdge(other) < edge && !other.intersects(frame.whole()))
                    begin = std::max(begin, to.farEdge(other));
            constexpr int little = 10; // captions reach a little beyond their picture
            if (begin > edge + little && route.end - begin >= leastRoom)
                route.edge = begin;
            // No room to turn, so this side gives no route.
            if (route.end - route.edge < leastRoom)
                continue;
            turnAt(route, (route.edge + route.end) / 2);
        }
        add(route);
    }
    if (routes.isEmpty()) { // too close for any of them
        LeaderRoute route{.frame = frame, .shape = FitLeader(frame.picture, mark, own)};
        follow(route, mark);
        add(route);
    }
    // Where marks stand in the way of all of them, it turns at once and runs on beside them.
    const bool free = std::ranges::any_of(routes, [](const auto &r) { return r.effort < throughMark; });
    constexpr int besideMark = 70, leastStep = 25;
    // Loops over a copy, because add appends to routes meanwhile.
    for (const LeaderRoute &blocked : free ? QList<LeaderRoute>() : QList(routes)) {
        const Direction to{blocked.shape.side};
        for (const int attachment : {50, 30, 70, 13, 87}) {
            // Edge and end stay 0 here, which keeps PartRoutes from moving this bend away from its
            // place just before the mark.
            LeaderRoute route{.frame = frame, .shape = blocked.shape};
            route.shape.attachment = attachment;
            follow(route, mark);
            if (std::abs(to.across(route.line.attachment) - to.across(mark)) < leastStep)
                continue; // it would look like a straight line with a fault
            turnAt(route, to.away(mark) - besideMark);
            add(route);
        }
    }
    return routes;
}

// The frame must have a leader line, as it is dereferenced unchecked. Edge and end stay 0, so the
// route never counts as turning beside another.
LeaderRoute RouteOf(const CImageGuideBox &frame, const FrameBox &end, const Surroundings &around)
{
    LeaderRoute route{.frame = end, .shape = frame.GetLeaderShape(), .line = *frame.GetLeaderLine()};
    route.parts = partsOf(route.line);
    weigh(route, &frame, around);
    return route;
}

bool LeaderRoute::TurnsBeside(const LeaderRoute &other) const
{
    constexpr int near = 60; // pictures of one row need not stand quite level
    // The first two tests drop routes without a stretch, such as straight ones, whose edge and end
    // are both 0.
    return end > edge && other.end > other.edge && shape.side == other.shape.side && std::abs(edge - other.edge) < near;
}

int CountCrossings(const LeaderRoute &a, const LeaderRoute &b)
{
    constexpr int apart = 12; // 0.1 mm
    const bool together = a.TurnsBeside(b);
    if (together) {
        const Direction to{a.shape.side};
        const int marks = to.across(a.line.anchor) - to.across(b.line.anchor);
        const int frames = to.across(a.line.attachment) - to.across(b.line.attachment);
        // Bends in a shared stretch can still be moved by PartRoutes, so only the order at both
        // ends counts. Marks at 100 and 200 with attachments at 300 and 250 have changed order:
        // one crossing. Marks less than 12 apart count as well.
        return std::abs(marks) < apart || (marks < 0) != (frames < 0) ? 1 : 0;
    }
    if (a.shape.kind < 2 || b.shape.kind < 2) // they lean
        return int(FindCrossings(QPolygon(a.line.GetPoints()), QPolygon(b.line.GetPoints())).size());
    int count = 0;
    for (const Rect &part : a.parts) {
        for (const Rect &other : b.parts) {
            const bool sameWay = (part.width() > part.height()) == (other.width() > other.height());
            // Parallel parts are widened by 12, so that lines running almost on top of each other
            // count; parts at right angles must really meet.
            count += touches(sameWay ? part.grown(apart) : part, other);
        }
    }
    return count;
}

// Routes are moved in place: shape, line and parts change, while effort and runsBehind keep the
// values from before.
void PartRoutes(QList<LeaderRoute> &routes)
{
    // Seen from the marks, a line turns before another one whose stretch would cross it.
    const auto turnsBefore = [](const LeaderRoute &a, const LeaderRoute &b) {
        const Direction to{a.shape.side};
        const auto isOn = [&](QPoint p, const LeaderRoute &route) {
            const auto [low, high] = std::minmax({to.across(route.line.anchor), to.across(route.line.attachment)});
            return to.across(p) > low && to.across(p) < high;
        };
        return isOn(a.line.anchor, b) || isOn(b.line.attachment, a);
    };
    // Lines of the frames across the stretch turn in its other half.
    const auto endBeforeOpposite = [](const LeaderRoute &route, const LeaderRoute &other, int end) {
        if (other.end <= other.edge || other.shape.side != opposite(route.shape.side))
            return end;
        const Direction to{route.shape.side};
        const auto [low, high] = std::minmax({to.across(route.line.anchor), to.across(route.line.attachment)});
        const auto [from, until] = std::minmax({to.across(other.line.anchor), to.across(other.line.attachment)});
        // The other side measures with the opposite sign, so its stretch is negated first. One
        // from 100 to 300 against one from -320 to -120 shares 120 to 300, and this side ends at
        // 210.
        const int begin = std::max(route.edge, -other.end), last = std::min(end, -other.edge);
        return low <= until && from <= high && begin < last ? (begin + last) / 2 : end;
    };
    QList<bool> done(routes.size());
    for (qsizetype first = 0; first < routes.size(); ++first) {
        QList<qsizetype> together;
        // Each group is gathered around its first route, and done keeps a route from being moved
        // in two groups.
        for (qsizetype i = first; i < routes.size(); ++i)
            if (!done[i] && (i == first ? routes[i].end > routes[i].edge : routes[i].TurnsBeside(routes[first])))
                together += i;
        if (together.isEmpty())
            continue;
        QList<int> order(together.size());
        int end = routes[first].end;
        for (qsizetype round = 0; round < together.size(); ++round) // as long as the chain may be
            for (qsizetype i = 0; i < together.size(); ++i)
                for (qsizetype j = 0; j < together.size(); ++j) {
                    const LeaderRoute &a = routes[together[i]], &b = routes[together[j]];
                    // When each should turn before the other, the earlier in the list wins;
                    // otherwise the two would push each other up in every round.
                    if (i != j && turnsBefore(a, b) && (i < j || !turnsBefore(b, a)))
                        order[j] = std::max(order[j], order[i] + 1);
                }
        const int last = *std::ranges::max_element(order);
        for (const qsizetype i : together) {
            done[i] = true;
            end = std::min(end, routes[i].end);
        }
        // Every halving starts from this common end. Starting from the reduced one would halve the
        // room again for each further line opposite.
        const int free = end;
        for (const qsizetype i : together)
            for (const LeaderRoute &other : routes)
                end = std::min(end, endBeforeOpposite(routes[i], other, free));
        constexpr double widest = 25; // 0.1 mm, between two lines
        int edge = routes[first].edge;
        for (const qsizetype i : together)
            edge = std::max(edge, routes[i].edge);
        // The largest edge of the group leaves nothing before the end, so the first route's own
        // edge is used.
        if (edge >= end)
            edge = routes[first].edge;
        // Dividing by two more than the highest order leaves a gap at both borders too. From 100
        // to 200 with orders 0 and 1 the distance is 25, not 33, and the turns come to 162 and
        // 137; order 0 lies nearest to the marks.
        const double apart = std::min(widest, double(end - edge) / (last + 2));
        for (qsizetype i = 0; i < together.size(); ++i)
            turnAt(routes[together[i]], int((edge + end) / 2 + (last / 2.0 - order[i]) * apart));
    }
}

// Mark 0 is the anchor itself and always fits. Another one needs a mark object with equal
// equipment data, and a set never changes its first mark.
static bool mayBeginWith(const CImageGuideBox &frame, int mark)
{
    const CImageGuideBox *other = mark == 0 ? nullptr : frame.GetMarkObject(mark);
    return mark == 0 || (!frame.IsGroup() && other && other->GetEquipInfo() == frame.GetEquipInfo());
}

QList<LeaderRoute> FindRoutesToMarks(const FrameBox &frame, const CImageGuideBox &product, const Surroundings &around)
{
    constexpr int most = 6;
    QList<LeaderRoute> routes;
    // At least one round, so a product that counts no marks still gets routes to its anchor; marks
    // after the sixth are not tried.
    for (int mark = 0; mark < std::clamp(product.GetMarkCount(), 1, most); ++mark)
        if (mayBeginWith(product, mark))
            routes += FindRoutes(frame, mark == 0 ? product.GetAnchor() : product.GetMarkPosition(mark), &product,
                                 product.GetLeaderShape(), around);
    return routes;
}

// Swaps the anchor with the equal mark standing at that point, so no position is lost. The loop
// ends once the anchor is there; if no mark matches, the anchor alone moves.
void BeginAt(CImageGuideBox &frame, QPoint mark)
{
    const QPoint first = frame.GetAnchor();
    for (int i = 1; i < frame.GetMarkCount() && frame.GetAnchor() != mark; ++i)
        if (mayBeginWith(frame, i) && frame.GetMarkPosition(i) == mark) {
            frame.SetAnchor(mark);
            frame.MoveMark(i, first);
        }
    frame.SetAnchor(mark); // its line is shown
}
