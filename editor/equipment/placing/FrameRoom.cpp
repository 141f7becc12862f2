#include "editor/equipment/placing/FrameRoom.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FrameGrid.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/ProductPlacement.h"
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
    const CDrawObj *set = frame->GetTopGroup();
    return set ? set : frame;
}

QList<Rect> FindOccupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                               const CDrawObjList &leaving)
{
    const Rect whole(0, 0, page.GetExtent().width(), page.GetExtent().height());
    const CDrawObj *own = except ? wholeOf(except) : nullptr;
    QList<Rect> places;
    for (const CDrawObj *object : page.GetObjects()) {
        const auto *frame = dynamic_cast<const CImageGuideBox *>(object);
        Rect place = frame ? frame->GetLineBox() : Rect::around(object->GetOutlineBounds());
        if (place.isEmpty() && place.width() + place.height() > 0) // nothing touches a line across or upright
            place = place.grown(20);
        place = place & whole;
        const CDrawObj *moved = wholeOf(object);
        if (object == &plan || moved == own || leaving.contains(const_cast<CDrawObj *>(moved)) || !object->IsShown() ||
            place.isEmpty() || place.contains(whole.grown(-200)))
            continue;
        places += place;
    }
    return places;
}

static LeaderRoute easiestRoute(const FrameBox &box, QPoint mark, const CImageGuideBox &frame,
                                const Surroundings &around)
{
    const QList<LeaderRoute> routes = FindRoutes(box, mark, &frame, frame.GetLeaderShape(), around);
    return *std::min_element(routes.begin(), routes.end(),
                             [](const LeaderRoute &a, const LeaderRoute &b) { return a.effort < b.effort; });
}

void PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    const CDrawDoc &page = *frame.GetDocument();
    const double scale = GetFrameScale(page);
    const Rect old = frame.GetPositionRef().normalized(), withCaptions = frame.GetRectWithCaptions();
    const int captions = withCaptions.bottom - old.bottom;
    const QPoint mark = frame.GetAnchor();
    const QList<Rect> occupied = FindOccupiedPlaces(page, plan, &frame, leaving);
    const Rect paper({}, page.GetExtent());
    const Surroundings around{GetPlanRect(plan), occupied, GetStandingMarks(page)};
    const auto routeTo = [&](const Rect &at) { return easiestRoute({at, captions}, mark, frame, around); };

    FrameGrid grid{.page = paper,
                   .plan = around.plan,
                   .frame = old.size(),
                   .captions = frame.IsGroup() ? 0 : std::max(captions, int(140 * scale)),
                   .gap = int(100 * scale),
                   .depth = 10};
    QList<Rect> places;
    for (const int margin : {140, 50}) { // closer to the edge of the paper, for large ones
        grid.margin = int(margin * scale);
        if (places.isEmpty())
            places = FindGridPlaces(GetFrameSides(page), grid, occupied);
    }
    std::optional<Rect> place;
    int least = std::numeric_limits<int>::max();
    for (const Rect &at : places) {
        if (const int effort = routeTo(at).effort; effort < least) {
            least = effort;
            place = at;
        }
    }
    // Anywhere else beside the plan.
    for (const FreeSearch side : {GetFrameSides(page), FreeSearch::AboveAndBelow, FreeSearch::LeftAndRight}) {
        if (place)
            break;
        const auto free = FindFreeFrameRect(side, paper, around.plan.grown(grid.gap), mark, withCaptions.size(),
                                            occupied);
        const auto covers = [&](const Rect &other) { return other.intersects(*free); };
        if (free && paper.contains(*free) && std::none_of(occupied.begin(), occupied.end(), covers))
            place = Rect(free->topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    }
    if (!place) { // rather on other frames than on the plan, and on no marks
        QList<CoveredPlace> covered{{around.plan, 4}};
        for (const Rect &other : occupied)
            covered += CoveredPlace{other};
        for (const StandingMark &standing : around.marks)
            covered += CoveredPlace{standing.box, 50};
        const Rect nearest = FindLeastCovered(paper.grown(-grid.margin), mark, withCaptions.size(), covered);
        place = Rect(nearest.topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    }
    frame.MoveTo(*place);
    frame.SetPlacedAutomatically();
    frame.SetAnchor(mark); // its line is shown
    Surroundings there = around;
    const FrameBox end = GetLineEnd(frame, there);
    SetRoute(frame, easiestRoute(end, mark, frame, there));
}

bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    QList<Rect> pictures{frame.GetRectWithCaptions()};
    if (frame.IsGroup() && !frame.IsBoxDrawn()) { // nobody sees its box
        pictures.clear();
        for (const CDrawObj *member : static_cast<const CImageGroup &>(frame).GetVisibleMembers())
            if (const auto *picture = dynamic_cast<const CImageGuideBox *>(member))
                pictures += picture->GetRectWithCaptions();
    }
    const Rect paper({}, frame.GetDocument()->GetExtent());
    if (std::ranges::any_of(pictures, [&](const Rect &picture) { return !paper.contains(picture); }))
        return true;
    const QList<Rect> others = FindOccupiedPlaces(*frame.GetDocument(), plan, &frame, leaving) +
                               QList<Rect>{GetPlanRect(plan)};
    return std::ranges::any_of(others, [&](const Rect &other) {
        return std::ranges::any_of(pictures, [&](const Rect &picture) { return other.intersects(picture); });
    });
}
