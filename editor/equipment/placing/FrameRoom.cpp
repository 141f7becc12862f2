#include "editor/equipment/placing/FrameRoom.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FrameGrid.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/text/DrawEdit.h"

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
        Rect place = object->IsImageGuideBox() ? object->GetPositionRef().normalized()
                                               : Rect::around(object->GetOutlineBounds());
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

void FitCaptionType(CImageGuideBox &frame)
{
    const CDrawDoc &page = *frame.GetDocument();
    const CProfileInfo &options = OptionsOf(page);
    const double scale = GetFrameScale(page), least = 0.72;
    const QSize size = frame.GetPositionRef().normalized().size();
    const double share = std::max(size.width() / (options.equipmentFrame.width * 10 * scale),
                                  size.height() / (options.equipmentFrame.height * 10 * scale));
    bool changed = false;
    for (const CaptionKind &kind : CaptionKinds()) {
        const CaptionLine line = kind.line;
        if (line == CaptionLine::Name) // fits by itself
            continue;
        const int usual = qRound(options.equipmentCaptions[line].text.style.pointSize * scale);
        const int fitting = qRound(usual * std::clamp(share * 1.3, least, 1.0));
        CDrawEdit *caption = frame.GetCaption(line);
        const int now = caption ? caption->GetCommonSize().value_or(0) : 0;
        if (now == fitting || now < qRound(usual * least) || now > usual) // somebody chose it
            continue;
        caption->SetFontSize(fitting);
        changed = true;
    }
    if (changed)
        frame.LayoutCaptions(true);
}

// Captions shrink less than pictures: what lies below them gives way.
static void freeCaptions(const CDrawObjList &members)
{
    CDrawObjList below;
    std::copy_if(members.begin(), members.end(), std::back_inserter(below), IsEquipImageFrame);
    const auto topOf = [](const CDrawObj *member) { return member->GetPositionRef().normalized().top; };
    std::stable_sort(below.begin(), below.end(),
                     [&](const CDrawObj *a, const CDrawObj *b) { return topOf(a) < topOf(b); });
    while (!below.isEmpty()) {
        const auto *frame = static_cast<const CImageGuideBox *>(below.takeFirst());
        const Rect picture = frame->GetPositionRef().normalized(), whole = frame->GetRectWithCaptions();
        int down = 0;
        for (const CDrawObj *other : std::as_const(below))
            if (topOf(other) >= picture.bottom && other->GetPositionRef().normalized().intersects(whole))
                down = std::max(down, whole.bottom + 10 - topOf(other));
        for (CDrawObj *other : std::as_const(below))
            if (down > 0 && topOf(other) >= picture.bottom)
                other->Offset(0, down);
    }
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
        if (IsEquipImageFrame(members[i]))
            FitCaptionType(static_cast<CImageGuideBox &>(*members[i]));
    }
    FitCaptionType(frame);
    freeCaptions(members);
    if (frame.IsGroup())
        static_cast<CImageGroup &>(frame).FitToMembers();
}

static LeaderRoute easiestRoute(const FrameBox &box, QPoint mark, const CImageGuideBox &frame,
                                const Surroundings &around)
{
    const QList<LeaderRoute> routes = FindRoutes(box, mark, &frame, frame.GetLeaderShape(), around);
    return *std::min_element(routes.begin(), routes.end(),
                             [](const LeaderRoute &a, const LeaderRoute &b) { return a.effort < b.effort; });
}

void LeadLineAroundOthers(CImageGuideBox &frame, const CDrawImage &plan)
{
    const CDrawDoc &page = *frame.GetDocument();
    Surroundings around{GetPlanRect(plan), FindOccupiedPlaces(page, plan, &frame, {}), GetStandingMarks(page)};
    const FrameBox end = GetLineEnd(frame, around);
    SetRoute(frame, easiestRoute(end, frame.GetAnchor(), frame, around));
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
    const Rect whole = frame.GetRectWithCaptions();
    const QList<Rect> others = FindOccupiedPlaces(*frame.GetDocument(), plan, &frame, leaving) +
                               QList<Rect>{GetPlanRect(plan)};
    return std::any_of(others.begin(), others.end(), [&](const Rect &other) { return other.intersects(whole); });
}
