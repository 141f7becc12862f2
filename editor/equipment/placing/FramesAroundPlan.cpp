#include "editor/equipment/placing/FramesAroundPlan.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/Untangling.h"
#include "editor/frames/FrameGrid.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"

#include <limits>

using namespace Qt::StringLiterals;

namespace {

// All frames of a plan that may move. They are of one size and stand in the places of a grid, the sets among them.
class PlanLayout
{
public:
    // Anew: also those that a user has moved, wherever they are.
    PlanLayout(const CDrawImage &plan, const CImageGuideBox *added, bool anew, FreeSearch sides)
        : m_plan(plan), m_page(*plan.GetDocument()), m_scale(GetFrameScale(m_page)), m_added(added), m_anew(anew),
          m_sides(sides)
    {
        CDrawObjList leaving;
        for (CImageGuideBox *product : GetMovableProducts(plan)) {
            const bool free = anew || product == added || product->IsPlacedAutomatically();
            (!free ? m_staying : product->IsGroup() ? m_sets : m_frames) += product;
            if (free)
                leaving.append(product);
            if (free && !anew && product != added)
                m_sizeBefore = std::max(m_sizeBefore, GetFrameSize(*product));
        }
        m_occupied = FindOccupiedPlaces(m_page, plan, nullptr, leaving);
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
        QList<Rect> before;
        QList<double> sizes;
        for (const CImageGuideBox *frame : all) {
            before += frame->GetPositionRef().normalized();
            sizes += GetFrameSize(*frame);
        }
        const bool fits = FitAll();
        for (qsizetype i = 0; !fits && i < all.size(); ++i) {
            ResizeFrame(*all[i], sizes[i]);
            all[i]->MoveTo(Rect(before[i].topLeft(), all[i]->GetPositionRef().normalized().size()));
        }
        if (fits)
            ShareOut(before);
        return fits;
    }

private:
    bool FitAll()
    {
        constexpr double clearly = 1.05;
        double best = 0;
        int shape = m_shapes.first();
        for (const int other : std::as_const(m_shapes)) {
            SetShape(other);
            if (const double worth = Fit(); worth > best * clearly) {
                best = worth;
                shape = other;
            }
        }
        if (m_shapes.size() == 1 || best <= 0)
            return best > 0;
        SetShape(shape);
        return Fit() > 0;
    }

    void SetShape(int inRow)
    {
        if (m_reshaped) {
            LayOutInRows(m_products, m_page.GetExtent().width(), m_reshaped->GetGap(), inRow);
            m_reshaped->FitToMembers();
        }
        m_setSize = 0;
        m_members.clear();
        for (const CImageGuideBox *set : m_sets)
            for (CDrawObj *member : static_cast<const CImageGroup *>(set)->GetVisibleMembers())
                m_members.emplace_back(member, member->GetPositionRef());
    }

    void ResizeSets(double size) // from what they were, or each step would squeeze them a little
    {
        if (std::exchange(m_setSize, size) == size)
            return;
        for (const auto &[member, place] : m_members)
            member->MoveTo(place);
        for (CImageGuideBox *set : m_sets) {
            static_cast<CImageGroup *>(set)->FitToMembers();
            ResizeFrame(*set, size);
        }
    }

    // Frames that are there keep their size, unless they could be much larger. Captions take more room below small
    // pictures.
    double Fit()
    {
        constexpr double much = 1.5;
        m_captions = int(120 * m_scale);
        double worth = FindSize(1);
        if (m_sizeBefore > 0 && m_size <= m_sizeBefore * much)
            worth = FindSize(std::min(m_sizeBefore, 1.0));
        while (worth > 0) {
            int needed = 0;
            for (CImageGuideBox *frame : m_frames) {
                ResizeFrame(*frame, m_size);
                needed = std::max(needed, GetFrameBox(*frame).captions);
            }
            if (needed <= m_captions)
                break;
            m_captions = needed;
            worth = FindSize(m_size);
        }
        return worth;
    }

    // As large as possible: a column behind another one only when that gives much
    // more room, as lines have to pass between.
    double FindSize(double largest)
    {
        struct Choice
        {
            double worth, size;
            int depth;
        };
        std::vector<Choice> choices;
        for (const double size : GetFrameSizes(largest))
            for (int depth = 1; depth <= 4; ++depth)
                choices.push_back({size * std::pow(0.8, depth - 1), size, depth});
        std::ranges::stable_sort(choices, std::greater(), &Choice::worth);
        struct Spacing
        {
            double gap, margin; // 0.1 mm on A3
        };
        for (const auto &[gap, margin] : {Spacing{50, 140}, {25, 50}}) {
            double best = 0;
            std::optional<FrameGrid> chosen;
            for (const auto &[worth, size, depth] : choices) {
                if (worth <= best)
                    break;
                const FrameGrid grid{.page = Rect({}, m_page.GetExtent()),
                                     .plan = GetPlanRect(m_plan),
                                     .frame = GetUsualFrameSize(m_page, size),
                                     .captions = m_captions,
                                     .gap = int(std::max(gap, 100 * size * size) * m_scale),
                                     .margin = int(margin * m_scale),
                                     .depth = depth,
                                     .leastGap = int(gap * m_scale)};
                if (const double calm = TakePlaces(grid, size); calm * worth > best) {
                    best = calm * worth;
                    m_size = size;
                    chosen = grid;
                }
            }
            if (chosen && TakePlaces(*chosen, m_size) > 0)
                return best;
        }
        m_size = 0;
        return 0;
    }

    // A set chooses first: it needs the most room. Of its best places the one that leaves the others short lines.
    // From 1 down, the less calm they are; 0: there is no room.
    double TakePlaces(FrameGrid grid, double size)
    {
        if (m_sets.isEmpty())
            return FindPlaces(grid) ? 1 : 0;
        constexpr int mostPlaces = 6;
        ResizeSets(size);
        double calm = 0;
        int best = 0;
        for (int choice = 0; choice < mostPlaces && PlaceSets(grid, choice); ++choice)
            if (const double now = FindPlaces(grid) ? EstimateCalm() : 0; now > calm) {
                calm = now;
                best = choice;
            }
        return calm > 0 && PlaceSets(grid, best) && FindPlaces(grid) ? calm : 0;
    }

    bool FindPlaces(FrameGrid &grid)
    {
        for (const bool fillsPage : {false, true}) {
            grid.fillsPage = fillsPage;
            m_places = FindGridPlaces(m_sides, grid, m_occupied + grid.sets);
            if (m_places.size() >= m_frames.size())
                return true;
        }
        return false;
    }

    bool PlaceSets(FrameGrid &grid, int choice)
    {
        grid.sets.clear();
        for (CImageGuideBox *set : m_sets) {
            const Rect box = set->GetLineBox();
            FrameGrid around = grid;
            around.frame = box.size();
            around.captions = 0;
            QList<Rect> places = FindPlacesOnEdges(FreeSearch::Around, around, m_occupied + grid.sets);
            const int wanted = m_sets.size() == 1 || set == m_added ? choice : 0;
            if (places.size() <= wanted)
                return false;
            std::ranges::stable_sort(places, {}, [&](const Rect &place) { return WayTo(place, *set); });
            set->Offset(places[wanted].left - box.left, places[wanted].top - box.top);
            grid.sets += places[wanted];
        }
        return true;
    }

    // Lines that run across the whole plan make it restless.
    double EstimateCalm() const
    {
        constexpr qsizetype mostToAssign = 40;
        const int usual = int(800 * m_scale);
        const auto longWay = [&](const Rect &place, const CImageGuideBox &frame) {
            return std::max(WayTo(place, frame) - usual, 0);
        };
        int all = 0;
        for (const CImageGuideBox *set : m_sets)
            all += longWay(set->GetLineBox(), *set);
        QList<QList<int>> ways;
        for (const CImageGuideBox *frame : m_frames.first(std::min(m_frames.size(), mostToAssign))) {
            QList<int> &toPlaces = ways.emplace_back();
            for (const Rect &place : m_places)
                toPlaces += longWay(place, *frame);
        }
        const QList<int> places = AssignPlaces(ways);
        for (qsizetype i = 0; i < places.size(); ++i)
            all += ways[i][places[i]];
        return 1 - std::min(all / (10000 * m_scale), 0.5);
    }
    static int WayTo(const Rect &place, const CImageGuideBox &frame)
    {
        const QPoint mark = frame.GetAnchor();
        return std::max({place.left - mark.x(), mark.x() - place.right, 0}) +
               std::max({place.top - mark.y(), mark.y() - place.bottom, 0});
    }

    Surroundings LookAround() const
    {
        Surroundings around{GetPlanRect(m_plan), {}, GetStandingMarks(m_page)};
        for (const Rect &place : m_places)
            around.frames += Rect(place.left, place.top, place.right, place.bottom + m_captions);
        for (const QList<CImageGuideBox *> &others : {m_sets, m_staying})
            for (const CImageGuideBox *other : others)
                around.frames += other->GetRectWithCaptions();
        return around;
    }

    void ShareOut(const QList<Rect> &before)
    {
        const Surroundings around = LookAround();
        QList<RouteChoice> products, staying;
        for (const CImageGuideBox *other : m_staying)
            if (other->GetLeaderLine()) {
                staying += RouteChoice{{{-1, RouteOf(*other, GetFrameBox(*other), around)}}};
                m_standingLines += staying.last().Route().parts;
            }
        QList<QList<int>> efforts;
        for (qsizetype i = 0; i < m_frames.size(); ++i)
            products += GetOptions(*m_frames[i], before[i].topLeft(), around, efforts.emplace_back());
        ChooseAll(products, efforts);
        for (CImageGuideBox *set : m_sets) {
            RouteChoice &product = products.emplace_back();
            Surroundings beside = around;
            const FrameBox end = GetLineEnd(*set, beside);
            for (const LeaderRoute &route : FindRoutes(end, set->GetAnchor(), set, set->GetLeaderShape(), beside))
                product.options += RouteChoice::Option{-1, route};
        }
        products += staying;
        Untangle(products);

        const QList<CImageGuideBox *> moved = m_frames + m_sets;
        QList<LeaderRoute> routes;
        for (qsizetype i = 0; i < moved.size(); ++i)
            routes += products[i].Route();
        PartRoutes(routes);
        for (qsizetype i = 0; i < moved.size(); ++i)
            Follow(*moved[i], routes[i]);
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
            const bool stays = m_anew || &frame == m_added || way.isNull();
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
                if (route.effort < least + 2 * crossingEffort)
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
            products[i].chosen = int(std::find_if(options.begin(), options.end(), isBest) - options.begin());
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
    const bool m_anew;
    const FreeSearch m_sides;
    QList<CImageGuideBox *> m_frames, m_sets, m_staying;
    QList<Rect> m_occupied;
    CImageGroup *m_reshaped = nullptr;
    CDrawObjList m_products;                            // of that set
    QList<int> m_shapes{0};                             // so many of them in a row
    std::vector<std::pair<CDrawObj *, Rect>> m_members; // of all sets
    double m_size = 1, m_setSize = 0, m_sizeBefore = 0;
    int m_captions = 0;
    QList<Rect> m_places, m_standingLines;
};

// A page that stands is not laid out anew while there is room for one more without a long line.
bool makeRoom(CImageGuideBox &added, const CDrawImage &plan, PlanLayout &layout)
{
    const FreeSearch sides = GetFrameSides(*plan.GetDocument());
    if (const double before = layout.GetSizeBefore(); before > 0) {
        ResizeFrame(added, std::min(before, GetFrameSize(added)));
        const Rect box = GetPlanRect(plan);
        const QPoint in = added.GetAnchor() - box.topLeft(), out = box.bottomRight() - added.GetAnchor();
        const int shortest = std::max(std::min({in.x(), in.y(), out.x(), out.y()}), 0);
        const double most = 3 * (shortest + 1000 * GetFrameScale(*plan.GetDocument()));
        if (PlaceFrameNearMark(added, plan, sides, {}, int(most)))
            return true;
    }
    return layout.Run() || PlaceFrameNearMark(added, plan, sides);
}

} // namespace

QString NoRoomText()
{
    return u"図面のまわりに空きがないため、画像枠が重なっています。ドラッグで動かせます。"_s;
}

bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    PlanLayout layout(plan, &added, false, GetFrameSides(*plan.GetDocument()));
    return makeRoom(added, plan, layout);
}

bool MakeRoomFor(CImageGroup &set, const CDrawObjList &products, const CDrawImage &plan)
{
    PlanLayout layout(plan, &set, false, GetFrameSides(*plan.GetDocument()));
    layout.MayReshape(set, products);
    return makeRoom(set, plan, layout);
}

void ArrangeLinkedFrames(const CDrawImage &plan)
{
    ArrangeLinkedFrames(plan, GetFrameSides(*plan.GetDocument()));
}

void ArrangeLinkedFrames(const CDrawImage &plan, FreeSearch sides)
{
    if (PlanLayout(plan, nullptr, true, sides).Run())
        return;
    for (CDrawObjList waiting = GetProductsOnPlan(plan); !waiting.isEmpty();) {
        auto *frame = static_cast<CImageGuideBox *>(waiting.takeFirst());
        if (frame->IsEditable() && frame->HasAnchor())
            PlaceFrameNearMark(*frame, plan, sides, waiting);
        frame->SetDocModified();
    }
}
