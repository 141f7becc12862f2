/*
 * Lets a dragged product join a set of products, or find a place beside its plan. findJoining does
 * the reckoning: it looks for the set under the pointer, gets ways to join from waysToJoin and
 * takes the first that is free. findSet shows the result as a bar while joinSet carries it out,
 * and both reckon anew from the present positions, so that the bar and the drop agree.
 * DragsBesidePlans hands these functions to the view.
 */
#include "editor/equipment/placing/ProductDrags.h"

#include "editor/document/Derived.h"
#include "editor/document/DrawDoc.h"
#include "editor/equipment/placing/EquipSets.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"

namespace {

using Frames = QList<CImageGuideBox *>;

// A way to join: where the new picture stands beside one of the set, and which of them move to the left for it.
struct Joining
{
    // Without a free way this is the first one at the drop point with isFree false, which tells
    // joinSet to make room. The moved frames shift by a value that is zero or negative, towards
    // the left.
    CImageGroup *set = nullptr;
    const CImageGuideBox *neighbour = nullptr;
    Side side = Side::Right; // of the neighbour
    Rect place;
    Frames moved = {};
    int by = 0;
    bool isFree = true;
};

Rect placeOf(const CImageGuideBox &frame)
{
    return frame.GetPositionRef().normalized();
}

// Null if the parent is no group, so callers have to check it unless the member comes from
// productsFromRight.
CImageGroup *groupOf(const CDrawObj &member)
{
    return dynamic_cast<CImageGroup *>(member.GetDocument()->FindObject(quint16(member.GetParentId())));
}

bool isSet(const CImageGroup *group)
{
    return group && group->GetFrameKind() == FrameKind::Equipment;
}

// Callers count on this order: the first frame is the one farthest to the right, and a higher
// index lies farther to the left.
Frames productsFromRight(const CImageGroup &set) // of inner sets, too
{
    Frames frames;
    for (CDrawObj *member : set.CollectMembers())
        if (IsEquipImageFrame(member) && groupOf(*member))
            frames += static_cast<CImageGuideBox *>(member);
    std::ranges::stable_sort(frames, std::greater(), [](const auto *frame) { return placeOf(*frame).left; });
    return frames;
}

// Row after row, from the left.
CDrawObjList inReadingOrder(Frames frames)
{
    std::ranges::stable_sort(frames, {}, [](const auto *frame) { return placeOf(*frame).top; });
    for (auto row = frames.begin(); row != frames.end();) {
        // A row reaches as far as frames begin no lower than the middle of its topmost one. With
        // heights of 100 and tops at 0, 30 and 120, the level is 50: the first two make a row and
        // the third begins the next.
        const int level = placeOf(**row).center().y();
        const auto next = std::find_if(row, frames.end(),
                                       [&](const auto *frame) { return placeOf(*frame).top > level; });
        std::stable_sort(row, next, [](const auto *a, const auto *b) { return placeOf(*a).left < placeOf(*b).left; });
        row = next;
    }
    return CDrawObjList(frames.begin(), frames.end());
}

// Its products may stand far from each other, with those of others between them.
bool isAmongProducts(const CImageGroup &set, QPoint at)
{
    if (!isSet(&set) || !placeOf(set).contains(at))
        return false;
    if (set.IsBoxDrawn())
        return true;
    Rect right;
    for (const CImageGuideBox *frame : productsFromRight(set)) {
        const Rect place = frame->GetRectWithCaptions();
        // The space between two neighbours belongs to the set only if it is no wider than the left
        // one. With one at 0 to 100 and the next from 180, the gap of 80 counts; from 220 it would
        // be 120 and belong to nobody. The point must also lie at a height that both share.
        const bool isGap = right.left - place.right <= place.width() && at.x() > place.right && at.x() < right.left;
        if (place.grown(int(set.GetMargin() * 10)).contains(at) ||
            (isGap && at.y() > std::max(place.top, right.top) && at.y() < std::min(place.bottom, right.bottom)))
            return true;
        right = place;
    }
    return false;
}

// Height counts first and the distance to the side only decides between equals: a product level
// with the point wins over one that is much closer but above it. The list must not be empty.
CImageGuideBox &nearestTo(QPoint at, const Frames &products)
{
    return **std::ranges::min_element(products, {}, [at](const CImageGuideBox *frame) {
        const Rect place = frame->GetRectWithCaptions();
        return std::pair(std::max({place.top - at.y(), at.y() - place.bottom, 0}),
                         std::max({place.left - at.x(), at.x() - place.right, 0}));
    });
}

// Those that stand level with the nearest one.
Frames rowAt(Frames products, QPoint at)
{
    const int level = placeOf(nearestTo(at, products)).center().y();
    // Captions count as part of the height, and the order from the right is kept, which waysToJoin
    // needs.
    products.removeIf([level](const CImageGuideBox *frame) {
        const Rect place = frame->GetRectWithCaptions();
        return level < place.top || level >= place.bottom;
    });
    return products;
}

// First in the row, where those at the left give way; then where nobody has to.
QList<Joining> waysToJoin(CImageGroup &set, const Frames &products, const CImageGuideBox &frame, QPoint at)
{
    const Frames row = rowAt(products, at);
    const QSize size = placeOf(frame).size();
    const int gap = set.GetGap(), needed = size.width() + gap;
    // The frames of the row whose middle lies right of the point. As the row runs from the right,
    // this is also the index of the first one at the left of the point.
    const auto index = std::ranges::count_if(row,
                                             [at](const auto *other) { return placeOf(*other).center().x() > at.x(); });
    const CImageGuideBox &beside = *row[std::min(index, row.size() - 1)];
    const Rect there = placeOf(beside);
    QList<Joining> ways;
    // The point is left of all middles, so the picture goes to the left end and nobody has to
    // move.
    if (index == row.size()) {
        ways += Joining{&set, &beside, Side::Left, Rect({there.left - needed, there.top}, size)};
    } else {
        // Uses the free space on the right first, so that the others move only by what is missing.
        // With a width of 100, a gap of 10, the neighbour ending at 200 and the next one starting
        // at 250, room is 250 - 10 - 200 = 40. The picture takes 140 to 240 and those at the left
        // move by 40 - 110 = -70, which leaves 10 on both sides.
        const int room = index == 0 ? 0 : std::clamp(placeOf(*row[index - 1]).left - gap - there.right, 0, needed);
        const QPoint corner(there.right + room - size.width(), there.top);
        ways += Joining{&set, &beside, Side::Right, Rect(corner, size), row.mid(index), room - needed};
    }
    // At the right end the row can also grow outwards. This comes second, after the way that keeps
    // the right edge of the row where it is.
    if (index == 0)
        ways += Joining{&set, &beside, Side::Right, Rect({there.right + gap, there.top}, size)};
    ways += Joining{&set, &beside, Side::Bottom, Rect({there.left, beside.GetRectWithCaptions().bottom + gap}, size)};
    return ways;
}

std::optional<Joining> findJoining(CImageGuideBox &frame, QPoint at)
{
    const CDrawDoc &page = *frame.GetDocument();
    CImageGroup *set = nullptr;
    // Sets inside other sets are skipped, because their outer one stands for them. Where several
    // contain the point, the last in the list of the page wins.
    for (CDrawObj *object : page.GetObjects())
        if (auto *group = object->IsEditable() ? dynamic_cast<CImageGroup *>(object) : nullptr;
            group && !isSet(groupOf(*group)) && isAmongProducts(*group, at))
            set = group;
    const Frames all = set ? productsFromRight(*set) : Frames();
    if (all.isEmpty())
        return std::nullopt;
    Frames products = all; // beside which it may stand: those of the inner set that it is dropped on
    products.removeIf([inner = nearestTo(at, all).GetParentId()](const auto *f) { return f->GetParentId() != inner; });
    // Without a plan there is nothing to keep clear of, so the first way is taken unchecked.
    const CDrawImage *plan = FindPlanOf(*set);
    if (!plan)
        return waysToJoin(*set, products, frame, at).first();

    constexpr int little = 50; // of the plan, whose drawing seldom reaches its edge
    const Rect paper({}, page.GetExtent());
    const QList<Rect> others = FindOccupiedPlaces(page, *plan, set, {&frame}) +
                               QList<Rect>{GetPlanRect(*plan).grown(-little)};
    // The height of the captions below the picture. They travel with it and need room too, while a
    // way only knows the place of the picture.
    const int captions = frame.GetRectWithCaptions().bottom - placeOf(frame).bottom;
    const auto isFree = [&](const Joining &way) {
        QList<Rect> places{{way.place.left, way.place.top, way.place.right, way.place.bottom + captions}};
        for (const CImageGuideBox *moved : way.moved)
            places += moved->GetRectWithCaptions().translated(way.by, 0);
        const auto covers = [&](const Rect &other) {
            return std::ranges::any_of(places, [&](const Rect &place) { return place.intersects(other); });
        };
        // The new picture and all that move must lie on the paper, off everything foreign and off
        // the members that stay. Those that move are not compared with their own old places.
        return std::ranges::all_of(places, [&](const Rect &place) { return paper.contains(place); }) &&
               std::ranges::none_of(others, covers) && std::ranges::none_of(all, [&](const auto *member) {
                   return !way.moved.contains(member) && covers(member->GetRectWithCaptions());
               });
    };
    QList<QPoint> beside;
    for (const CImageGuideBox *product : products) {
        const Rect place = placeOf(*product);
        // The middles of both edges serve as other drop points. One on the left edge has the
        // middle of its product at its right and so leads to a place left of it, one on the right
        // edge to a place right of it.
        beside += {QPoint(place.left, place.center().y()), QPoint(place.right, place.center().y())};
    }
    std::ranges::stable_sort(beside, {}, [at](QPoint point) { return (point - at).manhattanLength(); });
    // The point of the drop goes first, then the edges from near to far, so that the picture lands
    // as close to the pointer as there is room.
    for (const QPoint point : QList<QPoint>{at} + beside)
        for (const Joining &way : waysToJoin(*set, products, frame, point))
            if (isFree(way))
                return way;
    Joining crowded = waysToJoin(*set, products, frame, at).first();
    crowded.isFree = false;
    return crowded;
}

std::optional<Rect> findSet(CImageGuideBox &frame, QPoint at)
{
    const std::optional<Joining> joining = findJoining(frame, at);
    if (!joining)
        return std::nullopt;
    const Rect beside = placeOf(*joining->neighbour);
    // The bar starts one width away from the neighbour and is one width thick. A gap of 60 gives
    // 20, so it fills the middle third from 20 to 40; gaps below 33 give the least width of 10.
    const int bar = std::max(joining->set->GetGap() / 3, 10);
    switch (joining->side) {
    case Side::Left:
        return Rect(beside.left - 2 * bar, beside.top, beside.left - bar, beside.bottom);
    case Side::Right:
        return Rect(beside.right + bar, beside.top, beside.right + 2 * bar, beside.bottom);
    default:
        const int below = joining->neighbour->GetRectWithCaptions().bottom + bar;
        return Rect(beside.left, below, beside.right, below + bar);
    }
}

CDrawObj *joinSet(CDrawView &view, CImageGuideBox &frame, QPoint at)
{
    const std::optional<Joining> joining = findJoining(frame, at);
    if (!joining)
        return nullptr;
    CImageGroup &set = *joining->set;
    // The joining was reckoned from the old positions, so all moves follow it without looking
    // again.
    for (CImageGuideBox *moved : joining->moved)
        moved->Offset(joining->by, 0);
    frame.MoveTo(joining->place);
    // Goes into the group of the neighbour, which may be an inner set, while lines and room are
    // then settled for the outer one.
    groupOf(*joining->neighbour)->Insert(frame);
    const CDrawImage *plan = FindSetOf(&set) ? nullptr : FindPlanOf(set);
    // With free room only the lines need new ways. Otherwise the whole set looks for a place, its
    // products in reading order; if that fails, the product has joined all the same and the user
    // gets a message.
    if (plan && joining->isFree)
        LeadLines(*plan, {&set});
    else if (plan && !MakeRoomFor(set, inReadingOrder(productsFromRight(set)), *plan))
        emit view.statusText(NoRoomText());
    return &set;
}

void keepClear(const CMultiDoc &board)
{
    // Has to come first, since the last step works on the frames that it returns.
    const QList<CImageGuideBox *> larger = RenewCaptions(board);
    KeepFramesClear(board);
    MakeRoomForCaptions(larger);
}

} // namespace

CDrawView::ProductDrags DragsBesidePlans()
{
    // Designated initialisers must follow the order in which ProductDrags declares its members.
    return {.takeOut = PlaceBesidePlan,
            .settle = LeadLinesAnew,
            .keepClear = keepClear,
            .findSet = findSet,
            .joinSet = joinSet};
}

void PlaceBesidePlan(CImageGuideBox &frame)
{
    // A frame without a plan keeps its place.
    if (const CDrawImage *plan = FindPlanOf(frame))
        PlaceFrameNearMark(frame, *plan, GetFrameSides(*plan->GetDocument()));
}
