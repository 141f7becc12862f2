#include "editor/equipment/placing/FramesAroundPlan.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

namespace {

// How far the line of a frame leads along the side of the plan where it stands.
int lengthAlongPlan(const Rect &frame, QPoint mark, const Rect &plan)
{
    if (frame.right <= plan.left || frame.left >= plan.right)
        return std::max({frame.top - mark.y(), mark.y() - frame.bottom, 0});
    return std::max({frame.left - mark.x(), mark.x() - frame.right, 0});
}

// From a frame there, the line to the plan would run across a frame in another of the places.
bool isBehindAnother(const Rect &place, const QList<QPoint> &corners, const Rect &plan)
{
    Rect way = place;
    if (place.right <= plan.left)
        way = {place.right, place.top, plan.left, place.bottom};
    else if (place.left >= plan.right)
        way = {plan.right, place.top, place.left, place.bottom};
    else if (place.bottom <= plan.top)
        way = {place.left, place.bottom, place.right, plan.top};
    else if (place.top >= plan.bottom)
        way = {place.left, plan.bottom, place.right, place.top};
    return std::any_of(corners.begin(), corners.end(), [&](QPoint corner) {
        return corner != place.topLeft() && Rect(corner, place.size()).intersects(way);
    });
}

constexpr int mostToUntangle = 40; // lines of more frames cross anyway, and it would take long

// Short lines may still cross. Frames change places with others, or go to free ones, while that makes all lines
// together calmer.
void untangle(QList<int> &places, const QList<QList<int>> &efforts, const QList<QList<QPolygon>> &lines)
{
    constexpr int crossing = 1000;
    if (places.size() > mostToUntangle)
        return;
    const auto effortOf = [&](qsizetype frame) {
        const int place = places[frame];
        int effort = efforts[frame][place];
        for (qsizetype other = 0; other < places.size(); ++other)
            if (other != frame)
                effort += crossing * int(FindCrossings(lines[frame][place], lines[other][places[other]]).size());
        return effort;
    };
    bool better = true;
    for (int round = 0; better && round < 5; ++round) {
        better = false;
        for (qsizetype frame = 0; frame < places.size(); ++frame) {
            for (int place = 0; place < efforts[frame].size(); ++place) {
                const qsizetype other = places.indexOf(place);
                if (other == frame)
                    continue;
                const auto effort = [&] { return effortOf(frame) + (other < 0 ? 0 : effortOf(other)); };
                const auto change = [&](int to, int otherTo) {
                    places[frame] = to;
                    if (other >= 0)
                        places[other] = otherTo;
                };
                const int own = places[frame], before = effort();
                change(place, own);
                if (effort() < before)
                    better = true;
                else
                    change(own, place);
            }
        }
    }
}

// Each frame goes to one of the places, so that all lines together are short.
void shareOutPlaces(const QList<CImageGuideBox *> &frames, const QList<QPoint> &corners, const CDrawImage &plan)
{
    if (frames.isEmpty())
        return;
    constexpr int acrossFrame = 5000;
    const Rect planRect = GetPlanRect(plan);
    const QSize size = frames.first()->GetPositionRef().normalized().size();
    QList<int> detours;
    for (const QPoint corner : corners)
        detours += isBehindAnother(Rect(corner, size), corners, planRect) ? acrossFrame : 0;
    const QList<StandingMark> marks = GetStandingMarks(*plan.GetDocument());
    // Pictures and captions are as much in the way of a line as marks are.
    const auto inTheWayOf = [&](qsizetype own, const QList<QPoint> &places) {
        QList<StandingMark> standing = marks;
        const QSize whole(size.width(), size.height() + GetFrameBox(*frames.first()).captions);
        for (qsizetype i = 0; i < places.size(); ++i)
            if (i != own)
                standing += StandingMark{nullptr, Rect(places[i], whole).toRectF()};
        return standing;
    };
    QList<QList<StandingMark>> standingAround;
    for (qsizetype j = 0; j < corners.size(); ++j)
        standingAround += inTheWayOf(j, corners);
    QList<QList<int>> efforts(frames.size());
    QList<QList<QPolygon>> lines(frames.size());
    for (qsizetype i = 0; i < frames.size(); ++i) {
        const CImageGuideBox &frame = *frames[i];
        const FrameBox box = GetFrameBox(frame);
        for (qsizetype j = 0; j < corners.size(); ++j) {
            const QList<StandingMark> &standing = standingAround[j];
            const FrameBox there{Rect(corners[j], box.picture.size()), box.captions};
            const auto [shape, inTheWay] = LeadAroundMarks(there, frame.GetAnchor(), &frame, frame.GetLeaderShape(),
                                                           planRect, standing);
            lines[i] += QPolygon(there.RouteTo(frame.GetAnchor(), shape).GetPoints());
            const int along = lengthAlongPlan(there.picture, frame.GetAnchor(), planRect);
            // Several short ways along the plan are calmer than a long one, which crosses the lines between.
            efforts[i] += GetLineEffort(there.picture, frame.GetAnchor()) + along * along / 800 + detours[j] +
                          throughMark * inTheWay;
        }
    }
    QList<int> best = AssignPlaces(efforts);
    untangle(best, efforts, lines);
    QList<QPoint> taken;
    for (const int place : best)
        taken += corners[place];
    for (qsizetype i = 0; i < frames.size(); ++i) {
        const QPoint mark = frames[i]->GetAnchor();
        frames[i]->MoveTo(Rect(corners[best[i]], frames[i]->GetPositionRef().normalized().size()));
        frames[i]->SetPlacedAutomatically();
        frames[i]->SetAnchor(mark);
        LeadAroundMarks(*frames[i], planRect, inTheWayOf(i, taken));
    }
}

// Each frame took the best place that was left for it. Together they have shorter lines when some change places.
void exchangePlaces(const CDrawImage &plan)
{
    QList<CImageGuideBox *> frames = GetMovableProducts(plan);
    while (!frames.isEmpty()) {
        QList<CImageGuideBox *> alike; // only frames that need the same room
        const QSize room = GetRoomFor(*frames.first());
        frames.removeIf([&](CImageGuideBox *frame) {
            const bool same = GetRoomFor(*frame) == room;
            if (same)
                alike += frame;
            return same;
        });
        QList<QPoint> corners;
        for (const CImageGuideBox *frame : alike)
            corners += frame->GetPositionRef().normalized().topLeft();
        shareOutPlaces(alike, corners, plan);
    }
}

// How large frames are beside their usual size, and how close they stand, in tenths of a millimetre on A3.
struct Density
{
    double size;
    int gap, margin;
};
constexpr Density densities[] = {{1, 100, 140}, {1, 50, 70},    {0.9, 50, 70}, {0.8, 50, 70},  {0.7, 50, 70},
                                 {0.7, 25, 50}, {0.65, 25, 50}, {0.6, 25, 50}, {0.55, 25, 50}, {0.5, 25, 50}};

// Where frames of one size can stand around a plan without touching each other or anything else: at least so many, or
// none.
QList<QPoint> findPlacesForAll(FrameGrid grid, FreeSearch search, const QList<Rect> &occupied, qsizetype count,
                               bool onlyInFront)
{
    QList<std::optional<int>> tops{std::nullopt, grid.page.top + grid.margin};
    for (const Rect &other : occupied) // below headings
        tops += other.bottom + grid.gapBelow;
    for (const std::optional<int> &top : tops) {
        grid.columnTop = top;
        QList<Rect> taken;
        QList<QPoint> corners;
        for (const Rect &place : FindGridPlaces(search, grid, grid.plan.center(), occupied)) {
            const Rect whole(place.left, place.top, place.right, place.bottom + grid.captions);
            if (std::any_of(taken.begin(), taken.end(), [&](const Rect &r) { return r.intersects(whole); }))
                continue;
            taken += whole;
            corners += place.topLeft();
        }
        if (onlyInFront) {
            const QList<QPoint> all = corners;
            corners.removeIf([&](QPoint at) { return isBehindAnother(Rect(at, grid.frame), all, grid.plan); });
        }
        if (corners.size() >= count)
            return corners;
    }
    return {};
}

// Its line runs across the picture, the mark or the line of another product, or another line across its own picture.
bool isTangled(const CImageGuideBox &frame, const CDrawImage &plan)
{
    const CDrawDoc &page = *plan.GetDocument();
    const std::optional<LeaderLine> own = frame.GetLeaderLine();
    if (own && (CountMarksOnLine(*own, &frame, GetStandingMarks(page)) > 0 ||
                !LineCrossManager(page).GetCrossings(frame).isEmpty()))
        return true;
    const auto runsAcross = [](const CImageGuideBox &from, const CImageGuideBox &other) {
        const std::optional<LeaderLine> line = from.GetLeaderLine();
        const QRectF picture = other.GetPositionRef().normalized().toRectF();
        return line && CountMarksOnLine(*line, &from, {{&other, picture}}) > 0;
    };
    const QList<CImageGuideBox *> others = GetMovableProducts(plan);
    return std::any_of(others.begin(), others.end(), [&](const CImageGuideBox *other) {
        return other != &frame && (runsAcross(frame, *other) || runsAcross(*other, frame));
    });
}

// All products that nobody has moved, in one size, as small as it takes to find room for them. A set chooses first: it
// needs the most. False when they would get too small to be read: they stay as they are.
bool fitFramesAroundPlan(const CDrawImage &plan, CImageGuideBox *set = nullptr)
{
    const CDrawDoc &page = *plan.GetDocument();
    QList<CImageGuideBox *> frames = GetMovableProducts(plan);
    frames.removeIf([](const CImageGuideBox *frame) { return frame->IsGroup() || !frame->IsPlacedAutomatically(); });
    CDrawObjList leaving;
    QList<Rect> before;
    for (CImageGuideBox *frame : frames) {
        leaving.append(frame);
        before += frame->GetPositionRef().normalized();
    }
    const QSizeF sizeOfSet = set ? set->GetPositionRef().normalized().size() : QSize();
    const FrameDefaults &usual = OptionsOf(page).equipmentFrame;
    const double scale = GetFrameScale(page);
    const auto layOut = [&](const Density &density, bool onlyInFront) {
        if (set) {
            ResizeFrame(*set, sizeOfSet, density.size);
            PlaceFrameNearMark(*set, plan, leaving, density.gap);
            if (IsFrameInTheWay(*set, plan, leaving))
                return false;
        }
        const QList<Rect> occupied = FindOccupiedPlaces(page, plan, nullptr, leaving);
        const QSize room = (QSizeF(usual.width, usual.height) * 10 * scale * density.size).toSize();
        int captions = 0;
        for (qsizetype i = 0; i < frames.size(); ++i) {
            frames[i]->MoveTo(Rect(before[i].topLeft(), before[i].size().scaled(room, Qt::KeepAspectRatio)));
            captions = std::max(captions, GetFrameBox(*frames[i]).captions);
        }
        const int gap = int(density.gap * scale);
        const QList<QPoint> corners = findPlacesForAll({.page = Rect({}, page.GetExtent()),
                                                        .plan = GetPlanRect(plan),
                                                        .frame = room,
                                                        .captions = captions,
                                                        .gap = gap,
                                                        .gapBelow = gap,
                                                        .margin = int(density.margin * scale)},
                                                       GetFrameSides(page), occupied, frames.size(), onlyInFront);
        if (corners.isEmpty() && !frames.isEmpty())
            return false;
        shareOutPlaces(frames, corners, plan);
        return true;
    };
    const auto countTangled = [&] {
        return std::count_if(frames.begin(), frames.end(), [&](const auto *frame) { return isTangled(*frame, plan); });
    };
    for (const bool onlyInFront : {true, false}) { // smaller is better than lines across other pictures
        constexpr double stillLarge = 0.7;
        const Density *best = nullptr;
        qsizetype least = frames.size() + 1;
        for (const Density &density : densities) {
            if (least == 0 || (best && (density.size < stillLarge || frames.size() > mostToUntangle)))
                break;
            if (!layOut(density, onlyInFront))
                continue;
            if (const qsizetype tangled = countTangled(); tangled < least) {
                least = tangled;
                best = &density;
            }
        }
        if (best)
            return layOut(*best, onlyInFront);
    }
    for (qsizetype i = 0; i < frames.size(); ++i)
        frames[i]->MoveTo(before[i]);
    if (set)
        ResizeFrame(*set, sizeOfSet, 1);
    return false;
}

bool makeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    const bool inTheWay = IsFrameInTheWay(added, plan);
    if (!inTheWay && (added.IsGroup() || !isTangled(added, plan)))
        return true;
    if (fitFramesAroundPlan(plan, added.IsGroup() ? &added : nullptr) || !inTheWay)
        return true;
    const QSizeF usual = added.GetPositionRef().normalized().size();
    for (const double size : {0.8, 0.65, 0.5}) {
        ResizeFrame(added, usual, size);
        PlaceFrameNearMark(added, plan);
        if (!IsFrameInTheWay(added, plan))
            return true;
    }
    return false;
}

} // namespace

// Where others got smaller to make room, a new one is no larger than they are.
void TakeSizeOfOthers(CImageGuideBox &frame, const CDrawImage &plan)
{
    const auto longest = [](const CImageGuideBox &of) {
        const QSize size = of.GetPositionRef().normalized().size();
        return std::max(size.width(), size.height());
    };
    int most = 0;
    for (const CImageGuideBox *other : GetMovableProducts(plan))
        if (other != &frame && !other->IsGroup() && other->IsPlacedAutomatically())
            most = std::max(most, longest(*other));
    if (most > 0 && most < longest(frame))
        ResizeFrame(frame, frame.GetPositionRef().normalized().size(), double(most) / longest(frame));
}

bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    const bool hasRoom = makeRoomFor(added, plan);
    PartLines(plan);
    return hasRoom;
}

void ArrangeLinkedFrames(const CDrawImage &plan)
{
    for (CDrawObjList waiting = GetProductsOnPlan(plan); !waiting.isEmpty();) {
        auto *frame = static_cast<CImageGuideBox *>(waiting.takeFirst());
        if (frame->IsEditable() && frame->HasAnchor())
            PlaceFrameNearMark(*frame, plan, waiting);
        frame->SetDocModified();
    }
    exchangePlaces(plan);
    const QList<CImageGuideBox *> frames = GetMovableProducts(plan);
    if (std::any_of(frames.begin(), frames.end(),
                    [&](auto *frame) { return IsFrameInTheWay(*frame, plan) || isTangled(*frame, plan); }))
        fitFramesAroundPlan(plan);
    PartLines(plan);
}
