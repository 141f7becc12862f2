#include "editor/equipment/placing/FrameRoom.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/Untangling.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"

#include <limits>

FreeSearch GetFrameSides(const CDrawDoc &page)
{
    return FreeSearch(std::clamp(OptionsOf(page).autoLayoutRange, 0, 2));
}

// What moves when an object is moved: the set that it belongs to, also as a caption of a member.
static const CDrawObj *wholeOf(const CDrawObj *object)
{
    const CDrawObj *owner = object->GetRelatedObject();
    const CDrawObj *frame = owner ? owner : object;
    const CDrawObj *set = FindSetOf(frame);
    return set ? set : frame;
}

// Captions reach a little beyond their picture, and others stand in line with the picture.
static Rect placeOf(const CImageGuideBox &frame)
{
    constexpr int little = 10;
    const Rect picture = frame.GetLineBox();
    if (frame.IsGroup())
        return picture;
    Rect all = frame.GetRectWithCaptions();
    if (all.left >= picture.left - little)
        all.left = picture.left;
    if (all.right <= picture.right + little)
        all.right = picture.right;
    return all;
}

QList<Rect> FindOccupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                               const CDrawObjList &leaving)
{
    const Rect whole({}, page.GetExtent());
    const CDrawObj *own = except ? wholeOf(except) : nullptr;
    QList<Rect> places;
    for (const CDrawObj *object : page.GetSeenObjects()) {
        const auto *frame = dynamic_cast<const CImageGuideBox *>(object);
        const auto *set = IsEquipImageGroup(object) ? static_cast<const CImageGroup *>(object) : nullptr;
        const bool isSeen = !object->IsGroup() || (frame && frame->IsBoxDrawn()) || (set && set->StandsTogether());
        if (!isSeen || dynamic_cast<const CImageGuideBox *>(object->GetRelatedObject()))
            continue; // a group that is no more than its members, or a caption, which counts with its picture
        const Rect place = (frame ? placeOf(*frame) : object->GetBoundRect()) & whole; // with the figures of dimensions
        const CDrawObj *moved = wholeOf(object);
        if (object == &plan || moved == own || leaving.contains(const_cast<CDrawObj *>(moved)) || !object->IsShown() ||
            place.isEmpty() || page.IsGround(place))
            continue;
        places += place;
    }
    return places;
}

namespace {

struct Candidate
{
    TightPlace at;
    int cost; // besides its line
};

QList<Candidate> findCandidates(FreeSearch sides, const FrameGrid &grid, const QList<Rect> &occupied,
                                const QList<Rect> &movable, const QList<Rect> &others)
{
    constexpr int outOfLine = 500;
    const Rect paper = grid.page.grown(-grid.margin);
    QList<Candidate> found;
    for (const Rect &at : FindGridPlaces(sides, grid, others)) { // as if all came at once
        const Rect whole(at.left, at.top, at.right, at.bottom + grid.captions);
        if (std::ranges::none_of(occupied, [&](const Rect &other) { return other.intersects(whole); }))
            found += Candidate{{at}, 0};
    }
    for (const Rect &at : FindPlacesOnEdges(sides, grid, occupied)) {
        const auto isBelow = [&](const Rect &other) { return other.left == at.left; };
        const auto isBeside = [&](const Rect &other) { return other.top == at.top; };
        const bool inColumn = isBelow(paper) || at.right == paper.right || std::ranges::any_of(occupied, isBelow);
        const bool inRow = isBeside(grid.plan) || std::ranges::any_of(occupied, isBeside);
        found += Candidate{{at}, (inColumn ? 0 : outOfLine) + (inRow ? 0 : outOfLine)};
    }
    for (const TightPlace &tight : FindTightPlaces(grid, movable, others))
        if (IsOnSides(sides, grid.plan, tight.place))
            found += Candidate{tight, outOfLine * int(1 + tight.moved.size())};
    return found;
}

} // namespace

bool PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, FreeSearch sides, const CDrawObjList &leaving)
{
    const CDrawDoc &page = *plan.GetDocument();
    const double scale = GetFrameScale(page);
    const Rect box = frame.GetLineBox(), all = frame.GetRectWithCaptions();
    const Surroundings around{GetPlanRect(plan), FindOccupiedPlaces(page, plan, &frame, leaving),
                              GetStandingMarks(page)};
    QList<LeaderRoute> lines;
    QList<CImageGuideBox *> neighbours;
    QList<Rect> movable;
    CDrawObjList moving = leaving;
    for (CDrawObj *object : GetProductsOnPlan(plan)) {
        auto *other = static_cast<CImageGuideBox *>(object);
        if (other == &frame || leaving.contains(object) || !other->IsShown())
            continue;
        if (other->GetLeaderLine())
            lines += RouteOf(*other, GetFrameBox(*other), around);
        if (!other->IsPlacedAutomatically() || !other->IsEditable())
            continue;
        neighbours += other;
        moving.append(other);
        movable += placeOf(*other);
    }

    FrameGrid grid{.page = Rect({}, page.GetExtent()),
                   .plan = around.plan,
                   .frame = box.size(),
                   .captions = frame.IsGroup() ? 0 : std::max(all.bottom - box.bottom, int(120 * scale)),
                   .gap = GetGapBeside(frame)};
    const QList<Rect> others = FindOccupiedPlaces(page, plan, &frame, moving);
    QList<Candidate> candidates;
    for (const int margin : {140, 50}) { // closer to the edge of the paper, for large ones
        if (!candidates.isEmpty())
            break;
        grid.margin = int(margin * scale);
        for (const auto &[least, more] : {std::pair(50, 0), {25, 5000}}) { // captions would run together
            grid.leastGap = int(least * scale);
            for (const auto &[at, cost] : findCandidates(sides, grid, around.frames, movable, others))
                candidates += Candidate{at, cost + more};
        }
    }
    std::optional<TightPlace> best;
    LeaderRoute line;
    int least = std::numeric_limits<int>::max();
    constexpr int tooClose = 1000;
    for (const auto &[at, cost] : std::as_const(candidates)) {
        const FrameBox there{at.place, grid.captions};
        const Rect room = there.whole().grown(grid.gap - 1);
        const auto isClose = [&](const Rect &other) { return other.intersects(room); };
        int more = cost + (std::ranges::any_of(around.frames, isClose) ? tooClose : 0);
        for (const LeaderRoute &line : std::as_const(lines))
            for (const Rect &part : line.parts)
                more += part.grown(1).intersects(there.whole()) ? 2 * crossingEffort : 0;
        for (const LeaderRoute &route : FindRoutesToMarks(there, frame, around)) {
            int effort = route.effort + more;
            for (qsizetype i = 0; i < lines.size() && effort < least; ++i)
                effort += 3 * crossingEffort * CountCrossings(route, lines[i]); // the others stay as they are
            if (effort >= least)
                continue;
            least = effort;
            best = at;
            line = route;
        }
    }
    const bool isFree = best.has_value();
    if (!isFree) { // rather on other frames than on the plan, and on no marks
        QList<CoveredPlace> covered{{around.plan, 4}};
        for (const Rect &other : around.frames)
            covered += CoveredPlace{other};
        for (const StandingMark &standing : around.marks)
            covered += CoveredPlace{standing.box, 50};
        best = TightPlace{
            FindLeastCovered(grid.page.grown(-grid.margin), frame.GetAnchor(), (box | all).size(), covered)};
    }
    for (const auto &[index, by] : best->moved)
        neighbours[index]->Offset(by.x(), by.y());
    frame.Offset(best->place.left - box.left, best->place.top - box.top);
    frame.SetPlacedAutomatically();
    BeginAt(frame, isFree ? line.line.anchor : frame.GetAnchor());
    if (isFree)
        SetRoute(frame, line);
    if (leaving.isEmpty()) // the last one
        LeadLines(plan, {&frame});
    return isFree;
}

// By: elsewhere than it is.
static bool standsFree(const CImageGuideBox &frame, QSize paper, const QList<Rect> &others, QPoint by = {})
{
    QList<Rect> pictures{frame.GetRectWithCaptions()};
    if (frame.IsGroup() && !frame.IsBoxDrawn()) { // nobody sees its box
        pictures.clear();
        for (const CDrawObj *member : static_cast<const CImageGroup &>(frame).GetVisibleMembers())
            if (const auto *picture = dynamic_cast<const CImageGuideBox *>(member))
                pictures += picture->GetRectWithCaptions();
    }
    return std::ranges::all_of(pictures, [&](const Rect &picture) {
        const Rect place = picture.translated(by);
        return Rect({}, paper).contains(place) &&
               std::ranges::none_of(others, [&](const Rect &other) { return other.intersects(place); });
    });
}

bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    return !standsFree(frame, plan.GetDocument()->GetExtent(),
                       FindOccupiedPlaces(*frame.GetDocument(), plan, &frame, leaving) +
                           QList<Rect>{GetPlanRect(plan)});
}

QList<CImageGuideBox *> FindFreeBefore(const QList<CImageGuideBox *> &frames, const CDrawImage &plan,
                                       const PlanGround &former)
{
    const QList<Rect> others = FindOccupiedPlaces(*plan.GetDocument(), plan, nullptr,
                                                  CDrawObjList(frames.begin(), frames.end())) +
                               QList<Rect>{former.outline};
    QList<CImageGuideBox *> free = frames;
    free.removeIf([&](const CImageGuideBox *frame) {
        QList<Rect> places = others;
        for (const CImageGuideBox *other : frames)
            if (other != frame)
                places += placeOf(*other).translated(-other->GetWayFromStand());
        return !standsFree(*frame, former.paper, places, -frame->GetWayFromStand());
    });
    return free;
}
