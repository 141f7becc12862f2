/*
 * Chooses the ways of the leader lines on a plan and measures how tangled they are. For LeadLines,
 * findOptions lists the routes that each shown product can take, Untangle picks one for each,
 * PartRoutes adjusts the picked ones together, and only lines affected by a change are written
 * back. RunsLineBehind and CountTangles look at the lines as they stand through routeNow and
 * change nothing. LeadLinesAnew sorts frames by plan, so that each plan is solved once.
 */
#include "editor/equipment/placing/PlanLines.h"

#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/Untangling.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

namespace {

struct Line
{
    CImageGuideBox *frame;
    bool stays = false; // as it is
    int before = -1;    // the option that it had
};

// Compares side, number of bends and anchor exactly but lets the attachment differ by less than 20
// in x and y together: (12, 7) apart is the same way, (12, 8) is not.
bool isSameWay(const LeaderLine &a, const LeaderLine &b) // wherever it turns
{
    constexpr int near = 20;
    return a.side == b.side && a.bends.size() == b.bends.size() && a.anchor == b.anchor &&
           (a.attachment - b.attachment).manhattanLength() < near;
}

// Fills line.stays and line.before as well as the choice that it returns; LeadLines needs both
// later to see whether the line has changed.
RouteChoice findOptions(Line &line, bool isNew, const Surroundings &all, const CDrawImage &plan)
{
    constexpr int changing = 1000; // less than a crossing
    const CImageGuideBox &frame = *line.frame;
    Surroundings around = all;
    if (frame.IsGroup()) // its own captions don't lie in its way
        around.frames = FindOccupiedPlaces(*plan.GetDocument(), plan, &frame, {});
    const FrameBox end = GetLineEnd(frame, around);
    const LeaderRoute now = RouteOf(frame, end, around);
    // A bent line is kept as long as it doesn't run behind anything. One that may not be edited
    // stays in either case.
    line.stays = !frame.IsEditable() || (frame.IsLineBent() && !now.runsBehind);
    RouteChoice choice;
    if (line.stays) {
        // A single option still takes part in Untangle, so that other lines can avoid this one
        // while it can't change itself.
        choice.options = {{-1, now}};
        return choice;
    }
    for (const LeaderRoute &route : FindRoutes(end, frame.GetAnchor(), &frame, frame.GetLeaderShape(), around)) {
        // A new route stands for the present one if it goes the same way and saves less than 1000:
        // with 1200 now, a route of 300 does (1200 < 1300), one of 100 does not.
        if (now.effort < route.effort + changing && isSameWay(route.line, now.line))
            line.before = int(choice.options.size());
        choice.options += RouteChoice::Option{-1, route};
    }
    // None of the routes found stands for the present one, so it joins them as an option of its
    // own and the line can stay as it is.
    if (!isNew && line.before < 0) {
        line.before = int(choice.options.size());
        choice.options += RouteChoice::Option{-1, now};
    }
    // Leaving the old way costs 1000 extra. That is why a line of an old product gives way to a
    // crossing but not to a slightly shorter route.
    for (int i = 0; !isNew && i < choice.options.size(); ++i)
        choice.options[i].route.effort += i == line.before ? 0 : changing;
    const auto best = std::ranges::min_element(choice.options, {}, [](const auto &o) { return o.route.effort; });
    // Only the start for Untangle, which may still change it: the cheapest route for new lines and
    // those that run behind something, the old one for the others.
    choice.chosen = isNew || now.runsBehind ? int(best - choice.options.begin()) : line.before;
    return choice;
}

} // namespace

void LeadLines(const CDrawImage &plan, const QList<CImageGuideBox *> &anew)
{
    const CDrawDoc &page = *plan.GetDocument();
    const Surroundings around{GetPlanRect(plan), FindOccupiedPlaces(page, plan, nullptr, {}), GetStandingMarks(page)};
    QList<Line> lines;
    QList<RouteChoice> choices;
    CDrawObjList led = GetProductsOnPlan(plan);
    for (CImageGuideBox *frame : anew) // may hold texts
        if (!led.contains(frame))
            led.append(frame);
    for (CDrawObj *product : std::as_const(led)) {
        auto *frame = static_cast<CImageGuideBox *>(product);
        if (!frame->IsShown() || !frame->GetLeaderLine())
            continue;
        Line &line = lines.emplace_back(frame);
        // One choice for each line, in the same order, so that an index means the same product in
        // both lists.
        choices += findOptions(line, anew.contains(frame), around, plan);
    }
    Untangle(choices);

    QList<LeaderRoute> routes;
    // The first holds indexes into routes, the second leads from a route to its line. They differ
    // from the indexes of lines as soon as one line stays.
    QList<qsizetype> changed, moving;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        if (lines[i].stays)
            continue;
        if (anew.contains(lines[i].frame) || choices[i].chosen != lines[i].before)
            changed += routes.size();
        moving += i;
        routes += choices[i].Route();
    }
    PartRoutes(routes);
    for (qsizetype i = 0; i < routes.size(); ++i) {
        const auto turnsBeside = [&](qsizetype other) { return i == other || routes[i].TurnsBeside(routes[other]); };
        // A line is written only if it has changed or turns beside one that has, since PartRoutes
        // may have shifted it for that one. The others keep their points.
        if (std::ranges::none_of(changed, turnsBeside))
            continue;
        CImageGuideBox &frame = *lines[moving[i]].frame;
        // Once for the area of the old line and once for that of the new one.
        frame.Invalidate();
        SetRoute(frame, routes[i]);
        frame.Invalidate();
    }
}

static std::optional<LeaderRoute> routeNow(const CImageGuideBox &frame, const CDrawImage &plan,
                                           const CDrawObjList &leaving)
{
    if (!frame.IsShown() || !frame.GetLeaderLine())
        return std::nullopt;
    // Without marks in the surroundings, only pictures can count as what a line runs behind.
    Surroundings around{GetPlanRect(plan), FindOccupiedPlaces(*plan.GetDocument(), plan, &frame, leaving), {}};
    return RouteOf(frame, GetLineEnd(frame, around), around);
}

bool RunsLineBehind(const CImageGuideBox &frame, const CDrawImage &plan)
{
    const std::optional<LeaderRoute> route = routeNow(frame, plan, {});
    return route && route->runsBehind;
}

int CountTangles(const CDrawImage &plan, const CDrawObjList &leaving)
{
    // One line behind a picture and two others that cross once make 5 + 1 = 6.
    constexpr int behind = 5;
    QList<LeaderRoute> routes;
    int tangles = 0;
    for (CDrawObj *product : GetProductsOnPlan(plan)) {
        const std::optional<LeaderRoute> route = leaving.contains(product)
                                                     ? std::nullopt
                                                     : routeNow(static_cast<const CImageGuideBox &>(*product), plan,
                                                                leaving);
        if (!route)
            continue;
        tangles += route->runsBehind ? behind : 0;
        // Compares with the earlier routes only, so that each pair counts once.
        for (const LeaderRoute &other : std::as_const(routes))
            tangles += int(FindCrossings(QPolygon(route->line.GetPoints()), QPolygon(other.line.GetPoints())).size());
        routes += *route;
    }
    return tangles;
}

void LeadLinesAnew(const QList<CImageGuideBox *> &frames)
{
    QHash<const CDrawImage *, QList<CImageGuideBox *>> ofPlans;
    // Members of a set are left out, as are frames without a plan.
    for (CImageGuideBox *frame : frames)
        if (const CDrawImage *plan = FindSetOf(frame) ? nullptr : FindPlanOf(*frame))
            ofPlans[plan] += frame;
    for (const auto &[plan, products] : ofPlans.asKeyValueRange())
        LeadLines(*plan, products);
}
