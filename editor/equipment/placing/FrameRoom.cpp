#include "editor/equipment/placing/FrameRoom.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"

#include <limits>

const CProfileInfo &OptionsOf(const CDrawDoc &page)
{
    static const CProfileInfo shipped;
    return page.GetBoard() ? page.GetBoard()->DefaultAttributes() : shipped;
}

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

// What a new frame must not cover. Lines and marks on the plan do not count.
QList<Rect> FindOccupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                               const CDrawObjList &leaving)
{
    const Rect whole(0, 0, page.GetExtent().width(), page.GetExtent().height());
    const CDrawObj *own = except ? wholeOf(except) : nullptr;
    QList<Rect> places;
    for (const CDrawObj *object : page.GetObjects()) {
        Rect place = object->IsImageGuideBox() ? object->GetPositionRef().normalized()
                                               : Rect::around(object->GetOutlineBounds());
        if (place.isEmpty() && place.width() + place.height() > 0) // nothing touches a line across or upright
            place = place.grown(20);
        const CDrawObj *moved = wholeOf(object);
        if (object == &plan || moved == own || leaving.contains(const_cast<CDrawObj *>(moved)) || !object->IsShown() ||
            place.isEmpty() || place.contains(whole.grown(-200)))
            continue;
        places += place;
    }
    return places;
}

// Low pictures take the room of usual ones as wide as they are, so that their upper edges agree.
QSize GetRoomFor(const CImageGuideBox &frame)
{
    const QSize size = frame.GetPositionRef().normalized().size();
    const FrameDefaults &usual = OptionsOf(*frame.GetDocument()).equipmentFrame;
    const double scale = GetFrameScale(*frame.GetDocument()) * 10;
    const double height = std::min(usual.height * scale, size.width() * usual.height / std::max(usual.width, 1.0));
    return {size.width(), frame.IsGroup() ? size.height() : std::max(size.height(), int(height))};
}

void ResizeFrame(CImageGuideBox &frame, const QSizeF &usual, double factor)
{
    const Rect now = frame.GetPositionRef().normalized();
    const double by = usual.width() * factor / std::max(now.width(), 1);
    const CDrawObjList members = MembersOf(frame);
    QList<QSizeF> shapes;
    for (const CDrawObj *member : members)
        shapes += member->GetPositionRef().normalized().size();
    frame.MoveTo(Rect(now.topLeft(), (QSizeF(now.size()) * by).toSize()));
    for (qsizetype i = 0; i < members.size(); ++i) { // many small steps would squeeze them
        const Rect place = members[i]->GetPositionRef().normalized();
        const double height = place.width() * shapes[i].height() / std::max(shapes[i].width(), 1.0);
        members[i]->MoveTo(Rect(place.topLeft(), QSize(place.width(), qRound(height))));
    }
    if (frame.IsGroup()) // captions keep the size of their letters
        static_cast<CImageGroup &>(frame).FitToMembers();
}

void PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving, int distance)
{
    const CDrawDoc &page = *frame.GetDocument();
    const double scale = GetFrameScale(page);
    const Rect old = frame.GetPositionRef().normalized();
    Rect withCaptions = old;
    for (const CDrawObj *caption : frame.GetAttachedObjects())
        withCaptions |= caption->GetPositionRef().normalized();

    const FreeSearch search = GetFrameSides(page);
    const QList<Rect> occupied = FindOccupiedPlaces(page, plan, &frame, leaving);
    const Rect paper(0, 0, page.GetExtent().width(), page.GetExtent().height());
    const auto isOnPaper = [&](const std::optional<Rect> &at) {
        return at && paper.contains({at->left, at->top, at->right, at->bottom + withCaptions.bottom - old.bottom});
    };
    const int gap = int(distance * scale);
    const int below = GetRoomFor(frame).height() - old.height();
    FrameGrid grid{.page = paper,
                   .plan = GetPlanRect(plan),
                   .frame = old.size(),
                   .captions = frame.IsGroup() ? 0
                                               : below + std::max(withCaptions.bottom - old.bottom, int(140 * scale)),
                   .gap = gap,
                   .gapBelow = gap,
                   .margin = int(140 * scale)};
    QList<Rect> places = FindGridPlaces(search, grid, frame.GetAnchor(), occupied);
    if (places.isEmpty()) { // closer to the edge of the paper, for large ones
        grid.margin = int(50 * scale);
        grid.captions -= below;
        places = FindGridPlaces(search, grid, frame.GetAnchor(), occupied);
    }
    const QList<StandingMark> marks = GetStandingMarks(page);
    const auto effortAt = [&](const Rect &at) {
        const int inTheWay = LeadAroundMarks({at, withCaptions.bottom - old.bottom}, frame.GetAnchor(), &frame,
                                             frame.GetLeaderShape(), grid.plan, marks)
                                 .second;
        return GetLineEffort(at, frame.GetAnchor()) + throughMark * inTheWay;
    };
    // The nearest one, unless its line would run through the mark of another product.
    std::optional<Rect> place;
    int least = std::numeric_limits<int>::max();
    for (const Rect &at : places) {
        if (GetLineEffort(at, frame.GetAnchor()) >= least)
            break;
        if (const int effort = effortAt(at); effort < least) {
            least = effort;
            place = at;
        }
    }
    // Anywhere else beside the plan, if possible on the paper.
    const auto findElsewhere = [&](FreeSearch side, const QList<Rect> &others) -> std::optional<Rect> {
        const auto free = FindFreeFrameRect(side, paper, grid.plan.grown(gap), frame.GetAnchor(), withCaptions.size(),
                                            others);
        if (!free)
            return std::nullopt;
        return Rect(free->topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    };
    // Common edges look better, but not with a line around half the plan.
    if (const int detour = grid.frame.width() + grid.frame.height(); place && least > detour) {
        QList<Rect> withGaps;
        for (const Rect &other : occupied)
            withGaps += other.grown(gap);
        const std::optional<Rect> free = findElsewhere(search, withGaps);
        const auto isFree = [&](const Rect &at) {
            const Rect all(at.left, at.top, at.right, at.bottom + grid.captions);
            return paper.grown(-grid.margin).contains(all) &&
                   std::none_of(withGaps.begin(), withGaps.end(), [&](const Rect &r) { return r.intersects(all); });
        };
        if (free && isFree(*free) && effortAt(*free) + detour < least)
            place = free;
    }
    for (const FreeSearch side : {search, FreeSearch::AboveAndBelow, FreeSearch::LeftAndRight}) {
        if (isOnPaper(place))
            break;
        const std::optional<Rect> free = findElsewhere(side, occupied);
        const bool covers = free && std::any_of(occupied.begin(), occupied.end(),
                                                [&](const Rect &other) { return other.intersects(*free); });
        if (free && !covers)
            place = free;
    }
    if (!isOnPaper(place)) { // rather on other frames than on the plan, and on no marks
        QList<CoveredPlace> covered{{grid.plan, 4}};
        for (const Rect &other : occupied)
            covered += CoveredPlace{other};
        for (const StandingMark &mark : marks)
            covered += CoveredPlace{Rect::around(mark.box), 50};
        const Rect inside = paper.grown(-grid.margin);
        const Rect least = FindLeastCovered(inside, frame.GetAnchor(), withCaptions.size(), covered);
        place = Rect(least.topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    }
    frame.MoveTo(*place);
    frame.SetPlacedAutomatically();
    frame.SetAnchor(frame.GetAnchor()); // its line is shown
    LeadAroundMarks(frame, grid.plan, marks);
}

bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    const Rect whole = frame.GetRectWithCaptions();
    const QList<Rect> others = FindOccupiedPlaces(*frame.GetDocument(), plan, &frame, leaving) +
                               QList<Rect>{GetPlanRect(plan)};
    return std::any_of(others.begin(), others.end(), [&](const Rect &other) { return other.intersects(whole); });
}
