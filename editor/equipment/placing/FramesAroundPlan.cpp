#include "editor/equipment/placing/FramesAroundPlan.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/Untangling.h"
#include "editor/equipment/placing/WholeLines.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "platform/Each.h"

#include <limits>
#include <map>

using namespace Qt::StringLiterals;

namespace {

// All frames of a plan that may move. They are of one size and stand in the places of a grid, the sets among them.
class PlanLayout
{
public:
    // None added: all anew, also those that a user has moved, wherever they are.
    PlanLayout(const CDrawImage &plan, const CImageGuideBox *added, FreeSearch sides)
        : m_plan(plan), m_page(*plan.GetDocument()), m_scale(GetFrameScale(m_page)), m_added(added), m_sides(sides)
    {
        CDrawObjList leaving;
        for (CImageGuideBox *product : GetMovableProducts(plan)) {
            const bool free = !added || product == added || product->IsPlacedAutomatically();
            (!free ? m_staying : product->IsGroup() ? m_sets : m_frames) += product;
            if (free)
                leaving.append(product);
            if (free && added && product != added)
                m_sizeBefore = std::max(m_sizeBefore, GetFrameSize(*product));
        }
        m_occupied = FindOccupiedPlaces(m_page, plan, nullptr, leaving);
        std::ranges::copy_if(m_occupied, std::back_inserter(m_besidePlan),
                             [&](const Rect &place) { return !place.intersects(GetPlanRect(plan)); });
    }

    // As it was: in a row or in a column. Otherwise only where there is clearly more room.
    void MayReshape(CImageGroup &set, const CDrawObjList &products)
    {
        const Rect box = set.GetPositionRef().normalized();
        const int half = int(products.size() + 1) / 2;
        m_reshaped = &set;
        m_products = products;
        m_shapes = box.width() >= box.height() ? QList{0, 1, half} : QList{1, 0, half};
        SetShape(m_shapes.first());
    }

    double GetSizeBefore() const { return m_sizeBefore; } // of those that stand there; 0: there are none

    bool Run()
    {
        const QList<CImageGuideBox *> all = m_frames + m_sets;
        QList<QList<QRectF>> pictures;
        for (CImageGuideBox *frame : all) {
            m_before += frame->GetPositionRef().normalized();
            pictures += Each<QList<QRectF>>(frame->GetPictures(), &CDrawObj::GetExactPlace);
        }
        RestoreSets();
        m_members.clear();
        for (CImageGuideBox *set : std::as_const(m_sets))
            BringTogether(*set);
        m_best.shape = m_shapes.first();
        for (const int shape : std::as_const(m_shapes)) {
            SetShape(shape);
            Search(shape);
        }
        SetShape(m_best.shape);
        for (qsizetype i = 0; m_best.worth <= 0 && i < all.size(); ++i)
            PutPictures(*all[i], pictures[i]);
        if (m_best.worth > 0)
            Apply();
        return m_best.worth > 0;
    }

private:
    struct Layout
    {
        double worth = 0, size = 0;
        int shape = 0;
        QList<Rect> sets = {};
        QList<LeaderRoute> routes = {}; // of frames, then of sets
    };

    void RestoreSets() // to what they were, or each step would squeeze them a little
    {
        for (const auto &[member, place] : m_members)
            member->MoveExactly(place);
        for (CImageGuideBox *set : m_sets)
            static_cast<CImageGroup *>(set)->FitToMembers();
    }

    void SetShape(int inRow)
    {
        RestoreSets();
        if (m_reshaped) {
            LayOutInRows(m_products, m_page.GetExtent().width(), m_reshaped->GetGap(), inRow);
            m_reshaped->FitToMembers();
        }
        m_size = 0;
        m_members.clear();
        for (const CImageGuideBox *set : m_sets)
            for (CDrawObj *member : static_cast<const CImageGroup *>(set)->GetVisibleMembers())
                m_members.emplace_back(member, member->GetExactPlace());
    }

    // Captions take more room below small pictures.
    void Resize(double size)
    {
        if (std::exchange(m_size, size) == size)
            return;
        m_captions = int(120 * m_scale);
        m_beside = 0;
        for (CImageGuideBox *frame : m_frames) {
            ResizeFrame(*frame, size);
            m_captions = std::max(m_captions, GetFrameBox(*frame).captions);
            m_beside = std::max(m_beside,
                                frame->GetPositionRef().normalized().left - frame->GetRectWithCaptions().left);
        }
        RestoreSets();
        for (CImageGuideBox *set : m_sets)
            ResizeFrame(*set, size);
    }

    // As large as possible, as long as the lines stay calm. Frames that are there keep their size, unless they could
    // be much larger. A column behind another one and more room between them only help where there is room for it.
    void Search(int shape)
    {
        constexpr double much = 1.5;
        for (const auto &[least, margin] : {std::pair(50.0, 140.0), {25.0, 50.0}}) { // 0.1 mm on A3
            std::map<std::pair<int, int>, qsizetype> needed; // places: smaller frames must have more
            for (const double size : GetFrameSizes()) {
                if (size <= m_best.worth)
                    break;
                if (m_sizeBefore > 0 && size > m_sizeBefore + 0.001 && size < m_sizeBefore * much)
                    continue;
                for (int depth = 1; depth <= 4; ++depth) {
                    for (const int spare : {0, 1}) {
                        const FrameGrid grid{.page = Rect({}, m_page.GetExtent()),
                                             .plan = GetPlanRect(m_plan),
                                             .frame = GetUsualFrameSize(m_page, size),
                                             .captions = int(120 * m_scale),
                                             .gap = int(std::max(least, 100 * size * size) * m_scale),
                                             .margin = int(margin * m_scale),
                                             .depth = depth,
                                             .spare = spare,
                                             .leastGap = int(least * m_scale)};
                        TryGrid(grid, size, shape, needed[{depth, spare}]);
                    }
                }
            }
            if (m_best.worth > 0)
                break;
        }
    }

    void TryGrid(FrameGrid grid, double size, int shape, qsizetype &needed)
    {
        if (!FindPlaces(grid, std::max(needed, m_frames.size() + m_sets.size()))) // with the least captions
            return;
        Resize(size);
        grid.captions = m_captions;
        QList<QPoint> marks;
        for (const CImageGuideBox *frame : std::as_const(m_frames))
            marks += frame->GetAnchor();
        for (const CImageGuideBox *set : std::as_const(m_sets))
            marks += QList<QPoint>(CountCells(*set, grid), set->GetAnchor());
        if (!FindPlaces(grid, std::max(needed, marks.size())))
            return;
        const qsizetype count = m_places.size() + 1;
        const WholeLines lines = ChooseWholeLines(grid.plan, m_places, marks);
        m_places = lines.places;
        m_missing = lines.missing;
        for (qsizetype i = 0; i < m_sets.size(); ++i)
            if (!PlaceSet(*m_sets[i], grid, m_sets.first(i)))
                return;
        needed = count;
        Route(shape);
    }

    // A set takes as many places as its pictures would.
    static int CountCells(const CImageGuideBox &set, const FrameGrid &grid)
    {
        const QSize box = set.GetLineBox().size(), cell = grid.frame + QSize(0, grid.captions);
        const auto count = [&](int length, int one) { return qRound(double(length + grid.gap) / (one + grid.gap)); };
        return count(box.width(), cell.width()) * count(box.height(), cell.height());
    }

    bool FindPlaces(FrameGrid &grid, qsizetype least)
    {
        for (const bool fillsPage : {false, true}) {
            grid.fillsPage = fillsPage;
            m_places = FindGridPlaces(m_sides, grid, m_occupied);
            if (m_places.size() >= least)
                return true;
        }
        return false;
    }

    // Where its own line is best, and few others must pass it.
    bool PlaceSet(CImageGuideBox &set, const FrameGrid &grid, const QList<CImageGuideBox *> &before)
    {
        const Surroundings around = LookAround(before);
        const int cells = CountCells(set, grid);
        QList<Rect> others = m_occupied + QList<Rect>{grid.plan};
        for (const CImageGuideBox *other : before)
            others += other->GetRectWithCaptions();
        QList<Rect> covered;
        QPoint best;
        int least = std::numeric_limits<int>::max();
        for (const Rect &corner : std::as_const(m_places)) {
            const Rect place(corner.topLeft(), set.GetLineBox().size());
            QList<Rect> under;
            std::ranges::copy_if(m_places, std::back_inserter(under),
                                 [&](const Rect &other) { return other.intersects(place.grown(-grid.gap)); });
            if (under.size() != cells || !grid.page.contains(place) ||
                std::ranges::any_of(others, [&](const Rect &other) { return other.intersects(place); }))
                continue;
            const auto isBehind = [&](const Rect &other) { // seen from the plan
                const QPoint at = other.center(), edge(std::clamp(at.x(), grid.plan.left, grid.plan.right),
                                                       std::clamp(at.y(), grid.plan.top, grid.plan.bottom));
                return !under.contains(other) && (other | Rect(edge, QSize(1, 1))).intersects(place);
            };
            MoveSet(set, place.topLeft());
            const int effort = FindOwnRoutes(set, around).first().route.effort +
                               crossingEffort * int(std::ranges::count_if(m_places, isBehind));
            if (effort < least) {
                least = effort;
                covered = under;
                best = place.topLeft();
            }
        }
        if (covered.isEmpty())
            return false;
        MoveSet(set, best);
        m_places.removeIf([&](const Rect &place) { return covered.contains(place); });
        return true;
    }
    static void MoveSet(CImageGuideBox &set, QPoint corner)
    {
        const QPoint by = corner - set.GetLineBox().topLeft();
        set.Offset(by.x(), by.y());
    }
    static QList<RouteChoice::Option> FindOwnRoutes(const CImageGuideBox &frame, Surroundings around)
    {
        const FrameBox end = GetLineEnd(frame, around);
        QList<RouteChoice::Option> options;
        for (const LeaderRoute &route : FindRoutes(end, frame.GetAnchor(), &frame, frame.GetLeaderShape(), around))
            options += RouteChoice::Option{-1, route};
        std::ranges::stable_sort(options, {}, [](const auto &option) { return option.route.effort; });
        return options;
    }

    Surroundings LookAround(const QList<CImageGuideBox *> &sets) const
    {
        Surroundings around{GetPlanRect(m_plan), m_besidePlan, m_marks};
        for (const Rect &place : m_places)
            around.frames += place.adjusted(-m_beside, 0, m_beside, m_captions);
        for (const CImageGuideBox *set : sets)
            around.frames += set->GetRectWithCaptions();
        return around;
    }

    // Shares the places out, and keeps what is the best so far.
    void Route(int shape)
    {
        const Surroundings around = LookAround(m_sets);
        QList<RouteChoice> products, staying;
        m_standingLines.clear();
        for (const CImageGuideBox *other : m_staying) {
            if (!other->GetLeaderLine())
                continue;
            staying += other->IsLineBent()
                           ? RouteChoice{{{-1, RouteOf(*other, GetFrameBox(*other), around)}}}
                           : RouteChoice{FindOwnRoutes(*other, around)}; // it may change with the others
            m_standingLines += staying.last().Route().parts;
        }
        QList<QList<int>> efforts;
        for (qsizetype i = 0; i < m_frames.size(); ++i)
            products += GetOptions(*m_frames[i], m_before[i].topLeft(), around, efforts.emplace_back());
        ChooseAll(products, efforts);
        for (const CImageGuideBox *set : std::as_const(m_sets))
            products += RouteChoice{FindOwnRoutes(*set, around)};
        products += staying;
        int least = 0;
        for (const RouteChoice &product : std::as_const(products))
            least += product.Route().effort;
        // Its worth is its size, less the longer its lines are and the more they cross.
        const double much = 12000 * m_scale * std::max(double(products.size()), 1.0);
        const double before = std::max(m_best.worth * (shape == m_best.shape ? 1 : 1.05), 1e-9);
        const int most = int(std::min(std::log(m_size / before) * much, 1e9));
        int effort = least < most ? Untangle(products, most) : most;
        effort += int(m_missing * shortLineEffort);
        if (effort >= most)
            return;
        Layout layout{.worth = m_size * std::exp(-effort / much), .size = m_size, .shape = shape};
        for (const RouteChoice &product : products.first(m_frames.size() + m_sets.size()))
            layout.routes += product.Route();
        for (const CImageGuideBox *set : m_sets)
            layout.sets += set->GetPositionRef();
        m_best = layout;
    }

    void Apply()
    {
        Resize(m_best.size);
        for (qsizetype i = 0; i < m_sets.size(); ++i)
            m_sets[i]->MoveTo(m_best.sets[i]);
        const QList<CImageGuideBox *> moved = m_frames + m_sets;
        PartRoutes(m_best.routes);
        for (qsizetype i = 0; i < moved.size(); ++i)
            Follow(*moved[i], m_best.routes[i]);
        LeadLines(m_plan, {});
    }

    // All places with the ways there, and what each place costs at least.
    RouteChoice GetOptions(const CImageGuideBox &frame, QPoint before, const Surroundings &around,
                           QList<int> &efforts) const
    {
        RouteChoice product;
        const FrameBox box = GetFrameBox(frame);
        for (int place = 0; place < m_places.size(); ++place) {
            const Rect &at = m_places[place];
            const FrameBox there{Rect(at.topLeft(), box.picture.size()), box.captions,
                                 Rect(at.left, at.top, at.right, at.bottom + m_captions)};
            const QPoint way = at.topLeft() - before; // others keep their order
            const bool stays = !m_added || &frame == m_added || way.isNull();
            const int moving = stays ? 0 : 100 + std::max(std::abs(way.x()), std::abs(way.y()));
            const auto isOnPlace = [&](const Rect &part) { return part.grown(1).intersects(there.cell); };
            const int onLine = std::ranges::any_of(m_standingLines, isOnPlace) ? 2 * crossingEffort : 0;
            QList<LeaderRoute> routes = FindRoutesToMarks(there, frame, around);
            int least = std::numeric_limits<int>::max();
            for (LeaderRoute &route : routes) {
                route.effort += moving + onLine;
                least = std::min(least, route.effort);
            }
            for (const LeaderRoute &route : routes)
                if (route.effort < least + crossingEffort)
                    product.options += RouteChoice::Option{place, route};
            efforts += least;
        }
        return product;
    }

    static void ChooseAll(QList<RouteChoice> &products, const QList<QList<int>> &efforts)
    {
        const QList<int> places = AssignPlaces(efforts);
        for (qsizetype i = 0; i < products.size(); ++i) {
            const auto isBest = [&](const auto &o) {
                return o.place == places[i] && o.route.effort == efforts[i][places[i]];
            };
            const auto &options = products[i].options;
            products[i].chosen = int(std::ranges::find_if(options, isBest) - options.begin());
        }
    }

    static void Follow(CImageGuideBox &frame, const LeaderRoute &route)
    {
        frame.Invalidate();   // with its line as it was
        if (!frame.IsGroup()) // sets have their places
            frame.MoveTo(route.frame.picture);
        frame.SetPlacedAutomatically();
        BeginAt(frame, route.line.anchor);
        SetRoute(frame, route);
        frame.Invalidate();
    }

    const CDrawImage &m_plan;
    const CDrawDoc &m_page;
    const double m_scale;
    const CImageGuideBox *m_added;
    const FreeSearch m_sides;
    QList<CImageGuideBox *> m_frames, m_sets, m_staying;
    QList<Rect> m_occupied, m_besidePlan;
    CImageGroup *m_reshaped = nullptr;
    CDrawObjList m_products;                              // of that set
    QList<int> m_shapes{0};                               // so many of them in a row
    std::vector<std::pair<CDrawObj *, QRectF>> m_members; // of all sets
    double m_missing = 0;                                 // of a row or column that ends early
    double m_size = 0, m_sizeBefore = 0;
    int m_captions = 0, m_beside = 0; // how far they reach below their pictures, and beyond
    QList<Rect> m_before, m_places, m_standingLines;
    const QList<StandingMark> m_marks = GetStandingMarks(m_page);
    Layout m_best;
};

bool isLineShort(const CImageGuideBox &frame, const CDrawImage &plan)
{
    const Rect box = GetPlanRect(plan);
    const LeaderLine line = *frame.GetLeaderLine();
    const QPoint in = line.anchor - box.topLeft(), out = box.bottomRight() - line.anchor;
    const int shortest = std::max(std::min({in.x(), in.y(), out.x(), out.y()}), 0);
    return (line.attachment - line.anchor).manhattanLength() < shortest + 1800 * GetFrameScale(*plan.GetDocument());
}

// Of those that the program has placed.
bool isAnyInTheWay(const CDrawImage &plan, const CDrawObjList &leaving)
{
    return std::ranges::any_of(GetMovableProducts(plan), [&](CImageGuideBox *frame) {
        return frame->IsPlacedAutomatically() && !leaving.contains(frame) && IsFrameInTheWay(*frame, plan, leaving);
    });
}

// A page that stands is not laid out anew while there is room for one more whose line is short and disturbs no other.
// One line in six may cross: that is calmer than pictures that change their places.
bool makeRoom(CImageGuideBox &added, const CDrawImage &plan, PlanLayout &layout)
{
    const FreeSearch sides = GetFrameSides(*plan.GetDocument());
    BringTogether(added);
    if (const double before = layout.GetSizeBefore(); before > 0 && !isAnyInTheWay(plan, {&added})) {
        ResizeFrame(added, std::min(before, GetFrameSize(added)));
        const int most = std::max(CountTangles(plan, {&added}), int(GetProductsOnPlan(plan).size() / 6));
        if (PlaceFrameNearMark(added, plan, sides) && CountTangles(plan) <= most && isLineShort(added, plan))
            return true;
    }
    return layout.Run() || PlaceFrameNearMark(added, plan, sides);
}

// Wherever the program puts a frame, this much of it is printed.
void bringBackOntoPaper(CImageGuideBox &frame)
{
    const CDrawDoc &page = *frame.GetDocument();
    const double scale = GetFrameScale(page);
    const Rect paper({}, page.GetExtent()), printed = paper.grown(int(-40 * scale)),
                                            usual = paper.grown(int(-140 * scale)),
                                            at = frame.IsGroup() ? frame.GetLineBox() : GetFrameBox(frame).whole();
    const QPoint by(std::max(usual.left - at.left, 0) + std::min(usual.right - at.right, 0),
                    std::max(usual.top - at.top, 0) + std::min(usual.bottom - at.bottom, 0));
    if (!printed.contains(at) && printed.contains(at.translated(by)))
        frame.Offset(by.x(), by.y());
}

// To where it stood when its plan lay so before.
bool returnWithPlan(CImageGuideBox &frame, const PlanGround &plan)
{
    const std::optional<CImageGuideBox::Stand> stand = frame.FindStand(plan);
    const auto isKnown = [&](const CDrawObj *picture) { return stand->pictures.contains(picture->GetId()); };
    const CDrawObjList pictures = frame.GetPictures();
    if (!stand || !std::ranges::all_of(pictures, isKnown))
        return false;
    PutPictures(frame, Each<QList<QRectF>>(pictures, [&](auto *picture) { return stand->pictures[picture->GetId()]; }));
    frame.SetPlacedAutomatically(stand->isPlacedAutomatically);
    if (!frame.IsLineBent())
        frame.LeadLine(stand->line);
    return true;
}

// Frames and texts. Those that went another way than their plan somebody has moved himself.
QList<CImageGuideBox *> findFollowers(const CDrawImage &plan, const PlanGround &former, QPoint way)
{
    QList<CImageGuideBox *> frames;
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::All)) {
        auto *frame = dynamic_cast<CImageGuideBox *>(object);
        if (!frame || !frame->FindStand(former) || !frame->HasAnchor() || frame->IsMarkOnlyFrame() ||
            !frame->IsEditable() || FindSetOf(frame))
            continue;
        if (const QPoint gone = frame->GetWayFromStand(); gone.isNull() || gone == way || frame->IsGrouped())
            frames += frame;
    }
    return frames;
}

// What stood free beside a plan does so again: in its place, a little aside, or in another one. Where somebody wants
// frames to lie on something, they stay as long as the paper reaches there.
void makeRoomBeside(const CDrawImage &plan, const PlanGround &former)
{
    const PlanGround now = plan.GetGround();
    if (now == former)
        return;
    const QPoint way = WayOf(former.outline, now.outline);
    const QList<CImageGuideBox *> frames = findFollowers(plan, former, way);
    QList<CImageGuideBox *> free = FindFreeBefore(frames, plan, former);
    const auto isCutOff = [&](const CImageGuideBox &frame) {
        return now.paper != former.paper && !Rect({}, now.paper).contains(frame.GetRectWithCaptions());
    };
    QSet<const CImageGuideBox *> returned;
    for (CImageGuideBox *frame : frames) {
        if (returnWithPlan(*frame, now)) {
            returned.insert(frame);
            if (!frame->IsPlacedAutomatically()) // somebody wants it there
                free.removeOne(frame);
            continue;
        }
        if (!free.contains(frame) && isCutOff(*frame))
            free += frame;
        if (free.contains(frame)) {
            frame->StepAside(former.outline.translated(frame->GetWayFromStand()), now.outline);
            bringBackOntoPaper(*frame);
        }
    }
    if (PlanGround{former.outline.translated(way), former.paper, former.corner} != now)
        LeadLines(plan, {});
    const auto isLineCovered = [&](const CImageGuideBox &frame) {
        return frame.IsPlacedAutomatically() && !returned.contains(&frame) && RunsLineBehind(frame, plan);
    };
    for (CImageGuideBox *frame : free)
        if (IsFrameInTheWay(*frame, plan) || isLineCovered(*frame)) {
            frame->SetPlacedAutomatically(); // nobody wants it there
            IsEquipObject(frame) ? MakeRoomFor(*frame, plan)
                                 : PlaceFrameNearMark(*frame, plan, GetFrameSides(*plan.GetDocument()));
        }
    for (CImageGuideBox *frame : frames) {
        frame->FitSet();
        frame->KeepStand();
    }
}

} // namespace

void MakeRoomForCaptions(const QList<CImageGuideBox *> &larger)
{
    QSet<const CDrawObj *> products;
    QSet<const CDrawImage *> plans;
    for (const CImageGuideBox *frame : larger)
        if (const CDrawImage *plan = FindPlanOf(*frame)) {
            const CDrawObj *set = FindSetOf(frame);
            products += set ? set : frame;
            plans += plan;
        }
    for (const CDrawImage *plan : plans) {
        for (CImageGuideBox *product : GetMovableProducts(*plan)) {
            if (!products.contains(product) || !product->IsPlacedAutomatically())
                continue;
            if (product->IsGroup())
                ResizeFrame(*product, GetFrameSize(*product)); // its members stand as far apart as their captions need
            if (IsFrameInTheWay(*product, *plan))
                MakeRoomFor(*product, *plan);
        }
        LeadLines(*plan, {});
    }
}

void KeepFramesClear(const CMultiDoc &board)
{
    for (const CDrawDoc *page : board.GetPages())
        for (CDrawObj *object : CDrawObjList(page->GetObjects()))
            if (IsPlan(object))
                if (auto *plan = static_cast<CDrawImage *>(object); const auto former = plan->TakeFormerGround())
                    makeRoomBeside(*plan, *former);
}

QString NoRoomText()
{
    return u"図面のまわりに空きがないため、画像枠が重なっています。ドラッグで動かせます。"_s;
}

bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    PlanLayout layout(plan, &added, GetFrameSides(*plan.GetDocument()));
    return makeRoom(added, plan, layout);
}

bool MakeRoomFor(CImageGroup &set, const CDrawObjList &products, const CDrawImage &plan)
{
    PlanLayout layout(plan, &set, GetFrameSides(*plan.GetDocument()));
    layout.MayReshape(set, products);
    return makeRoom(set, plan, layout);
}

void ArrangeLinkedFrames(const CDrawImage &plan, std::optional<FreeSearch> only)
{
    const FreeSearch sides = only.value_or(GetFrameSides(*plan.GetDocument()));
    if (PlanLayout(plan, nullptr, sides).Run())
        return;
    for (CDrawObjList waiting = GetProductsOnPlan(plan); !waiting.isEmpty();) {
        auto *frame = static_cast<CImageGuideBox *>(waiting.takeFirst());
        if (frame->IsEditable() && frame->HasAnchor())
            PlaceFrameNearMark(*frame, plan, sides, waiting);
        frame->SetDocModified();
    }
}
