#include "editor/equipment/placing/FramesAroundPlan.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/GroupOf.h"
#include "editor/equipment/placing/FrameGrid.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/equipment/placing/Untangling.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {

constexpr double smallest = 0.46; // of the usual size: captions can still be read

// Places for all frames of a plan, and how large they are there beside their usual size.
struct CommonGrid
{
    double size = 1;
    double worth = 1; // the same, less for columns behind others
    QList<Rect> places;
};

// As large as possible. A column behind another one only when that gives much more room: lines have to pass between.
std::optional<CommonGrid> findGridForAll(const CDrawImage &plan, const QList<Rect> &occupied, qsizetype count,
                                         int captions, double largest, FreeSearch sides)
{
    const CDrawDoc &page = *plan.GetDocument();
    const FrameDefaults &usual = OptionsOf(page).equipmentFrame;
    const double scale = GetFrameScale(page);
    std::optional<CommonGrid> best;
    double bestWorth = 0;
    struct Spacing
    {
        double gap, margin; // 0.1 mm on A3
    };
    for (const auto &[gap, margin] : {Spacing{50, 140}, {25, 50}}) {
        double worth = 1;
        for (int depth = 1; depth <= 4; ++depth, worth *= 0.8) {
            for (double size = largest; size >= smallest && size * worth > bestWorth; size -= 0.02) {
                FrameGrid grid{.page = Rect({}, page.GetExtent()),
                               .plan = GetPlanRect(plan),
                               .frame = (QSizeF(usual.width, usual.height) * 10 * scale * size).toSize(),
                               .captions = captions,
                               .gap = int(std::max(gap, 100 * size * size) * scale),
                               .margin = int(margin * scale),
                               .depth = depth,
                               .leastGap = int(gap * scale)};
                QList<Rect> places = FindGridPlaces(sides, grid, occupied);
                if (places.size() < count) {
                    grid.fillsPage = true;
                    places = FindGridPlaces(sides, grid, occupied);
                }
                if (places.size() < count)
                    continue;
                best = {size, size * worth, places};
                bestWorth = size * worth;
                break;
            }
        }
        if (best)
            break;
    }
    return best;
}

class PlanLayout
{
public:
    // Anew: also those that a user has moved, wherever they are.
    PlanLayout(const CDrawImage &plan, const CImageGuideBox *added, bool anew, FreeSearch sides)
        : m_plan(plan), m_page(*plan.GetDocument()), m_added(added), m_anew(anew), m_sides(sides)
    {
        for (CImageGuideBox *product : GetMovableProducts(plan)) {
            const bool free = anew || product == added || product->IsPlacedAutomatically();
            (!free ? m_staying : product->IsGroup() ? m_sets : m_frames) += product;
            if (free)
                m_leaving.append(product);
            if (free && !anew && product != added && !product->IsGroup())
                m_sizeBefore = std::max(m_sizeBefore, SizeOf(*product));
        }
    }

    // As it was: in a row or in a column. Otherwise only where there is clearly more room.
    void MayReshape(CImageGroup &set, const CDrawObjList &products)
    {
        const Rect box = set.GetPositionRef().normalized();
        const int half = int(products.size() + 1) / 2;
        m_reshaped = &set;
        m_products = products;
        m_shapes = box.width() >= box.height() ? QList{0, 1, half} : QList{1, 0, half};
    }

    bool Run()
    {
        QList<Rect> before, setsBefore;
        for (const CImageGuideBox *frame : m_frames)
            before += frame->GetPositionRef().normalized();
        for (const CImageGuideBox *set : m_sets)
            setsBefore += set->GetPositionRef().normalized();
        if (!FitAll()) {
            for (qsizetype i = 0; i < m_frames.size(); ++i)
                SetFrameSize(*m_frames[i], before[i].size());
            for (qsizetype i = 0; i < m_sets.size(); ++i) {
                ResizeFrame(*m_sets[i], setsBefore[i].size(), 1);
                m_sets[i]->MoveTo(Rect(setsBefore[i].topLeft(), m_sets[i]->GetPositionRef().normalized().size()));
            }
            return false;
        }
        ShareOut(before);
        return true;
    }

private:
    double SizeOf(const CDrawObj &picture) const // beside the usual one
    {
        const FrameDefaults &usual = OptionsOf(m_page).equipmentFrame;
        const QSizeF size = picture.GetPositionRef().normalized().size();
        const double scale = 10 * GetFrameScale(m_page);
        return std::max(size.width() / (usual.width * scale), size.height() / (usual.height * scale));
    }

    double SizeOfPictures(const CImageGuideBox &set) const
    {
        double size = 0;
        for (const CDrawObj *member : static_cast<const CImageGroup &>(set).GetVisibleMembers())
            size = std::max(size, SizeOf(*member));
        return size;
    }

    static void SetFrameSize(CImageGuideBox &frame, QSize size)
    {
        frame.MoveTo(Rect(frame.GetPositionRef().normalized().topLeft(), size));
        FitCaptionType(frame);
    }

    // A set chooses first: it needs the most room. It is about as large as the others.
    bool FitAll()
    {
        if (m_sets.isEmpty())
            return FitFrames();
        if (m_added && m_added->IsGroup() && m_sets.size() > 1) { // others rather stay as large as they are
            for (const CImageGuideBox *set : std::as_const(m_sets))
                if (set != m_added)
                    m_sizes[set] = SizeOfPictures(*set);
            if (FitSets())
                return true;
            m_sizes.clear();
        }
        return FitSets();
    }

    bool FitSets()
    {
        constexpr int mostPlaces = 6; // each leaves other room for the single ones
        constexpr double clearly = 1.05;
        struct Choice
        {
            double worth = 0, size = 0, ofFrames = 0;
            int place = 0, shape = 0;
        } best;
        for (const int shape : std::as_const(m_shapes)) {
            SetShape(shape);
            const double least = shape == m_shapes.first() ? 0 : best.worth * clearly;
            for (const double size : {1.0, 0.85, 0.7, 0.6, 0.5}) {
                for (int place = 0; place < mostPlaces && size > std::max(best.worth, least); ++place) {
                    if (!PlaceSets(size, place))
                        break;
                    if (!FitFrames())
                        continue;
                    const double worth = EstimateCalm() * (m_frames.isEmpty() ? size : std::min(size, m_worth));
                    if (worth > std::max(best.worth, least))
                        best = {worth, size, m_frames.isEmpty() ? size : m_size, place, shape};
                }
            }
        }
        SetShape(best.worth > 0 ? best.shape : m_shapes.first());
        if (best.worth <= 0)
            return false;
        if (best.ofFrames < best.size && PlaceSets(best.ofFrames, best.place) && FitFrames() && m_size >= best.ofFrames)
            return true; // all are alike
        return PlaceSets(best.size, best.place) && FitFrames();
    }

    // From 1 down: lines that run across the whole plan make it restless.
    double EstimateCalm() const
    {
        constexpr qsizetype mostToAssign = 40;
        if (m_frames.size() > mostToAssign)
            return 1;
        int all = 0;
        for (const CImageGuideBox *set : m_sets)
            all += LongWay(set->GetPositionRef().normalized(), *set);
        QList<QList<int>> ways;
        for (const CImageGuideBox *frame : m_frames) {
            QList<int> &toPlaces = ways.emplace_back();
            for (const Rect &place : m_places)
                toPlaces += LongWay(place, *frame);
        }
        const QList<int> places = ways.isEmpty() ? QList<int>() : AssignPlaces(ways);
        for (qsizetype i = 0; i < places.size(); ++i)
            all += ways[i][places[i]];
        return 1 - std::min(all / (10000 * GetFrameScale(m_page)), 0.5);
    }
    int LongWay(const Rect &place, const CImageGuideBox &frame) const // how much longer it is than usual
    {
        const QPoint mark = frame.GetAnchor();
        const int usual = int(800 * GetFrameScale(m_page));
        return std::max(std::max({place.left - mark.x(), mark.x() - place.right, 0}) +
                            std::max({place.top - mark.y(), mark.y() - place.bottom, 0}) - usual,
                        0);
    }

    void SetShape(int inRow)
    {
        if (!m_reshaped)
            return;
        LayOutInRows(m_products, m_page.GetExtent().width(), m_reshaped->GetGap(), inRow);
        m_reshaped->FitToMembers();
    }

    // So large, and each in its best place, or the one that comes next.
    bool PlaceSets(double size, int choice)
    {
        const double scale = GetFrameScale(m_page);
        CDrawObjList leaving = m_leaving;
        for (CImageGuideBox *set : m_sets) {
            ResizeFrame(*set, set->GetPositionRef().normalized().size(),
                        m_sizes.value(set, size) / std::max(SizeOfPictures(*set), 0.1));
            leaving.removeAll(set);
            const int around = set->GetLineBox().left - set->GetPositionRef().normalized().left; // that nobody sees
            const FrameGrid grid{.page = Rect({}, m_page.GetExtent()),
                                 .plan = GetPlanRect(m_plan),
                                 .frame = set->GetPositionRef().normalized().size(),
                                 .gap = int(std::max(std::max(50.0, 100 * size * size) * scale - around, 0.0)),
                                 .margin = int(std::max(130 * scale - around, 0.0))};
            const Surroundings others{grid.plan, FindOccupiedPlaces(m_page, m_plan, set, leaving),
                                      GetStandingMarks(m_page)};
            std::map<std::pair<int, std::array<int, 2>>, Rect> places; // by the effort to reach them
            for (const Rect &place : FindPlacesOnEdges(grid, others.frames)) {
                int least = std::numeric_limits<int>::max();
                for (const LeaderRoute &route :
                     FindRoutes({place}, set->GetAnchor(), set, set->GetLeaderShape(), others))
                    least = std::min(least, route.effort);
                places.try_emplace({least, {place.left, place.top}}, place);
            }
            const int wanted = m_sets.size() == 1 || set == m_added ? choice : 0;
            if (int(places.size()) <= wanted)
                return false;
            set->MoveTo(std::next(places.begin(), wanted)->second);
        }
        return true;
    }

    // Frames that are there keep their size, unless they could be much larger.
    double GetLargestSize(const QList<Rect> &occupied, int captions) const
    {
        constexpr double much = 1.5;
        if (m_sizeBefore <= 0 || m_sizeBefore >= 1)
            return 1;
        const auto largest = findGridForAll(m_plan, occupied, m_frames.size(), captions, 1, m_sides);
        return largest && largest->size > m_sizeBefore * much ? 1 : m_sizeBefore;
    }

    // Captions take more room below small pictures.
    bool FitFrames()
    {
        CDrawObjList leaving = m_leaving;
        for (CImageGuideBox *set : m_sets)
            leaving.removeAll(set);
        const QList<Rect> occupied = FindOccupiedPlaces(m_page, m_plan, nullptr, leaving);
        const FrameDefaults &usual = OptionsOf(m_page).equipmentFrame;
        const double scale = GetFrameScale(m_page);
        int captions = int(120 * scale);
        for (double largest = GetLargestSize(occupied, captions);;) {
            const std::optional<CommonGrid> grid = findGridForAll(m_plan, occupied, m_frames.size(), captions, largest,
                                                                  m_sides);
            if (!grid)
                return false;
            m_places = grid->places;
            m_size = grid->size;
            m_worth = grid->worth;
            m_room = (QSizeF(usual.width, usual.height) * 10 * scale * grid->size).toSize();
            int needed = 0;
            for (CImageGuideBox *frame : m_frames) {
                SetFrameSize(*frame, frame->GetPositionRef().normalized().size().scaled(m_room, Qt::KeepAspectRatio));
                needed = std::max(needed, GetFrameBox(*frame).captions);
            }
            if (needed <= captions) {
                m_captions = captions;
                return true;
            }
            captions = needed;
            largest = grid->size;
        }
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
        constexpr int mostBeginnings = 6;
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
            QList<LeaderRoute> routes;
            for (int mark = 0; mark < std::min(frame.GetMarkCount(), mostBeginnings); ++mark)
                if (MayBeginWith(frame, mark))
                    routes += FindRoutes(there, frame.GetMarkPosition(mark), &frame, frame.GetLeaderShape(), around);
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
        const QPoint start = route.line.anchor;
        for (int mark = 1; mark < frame.GetMarkCount() && frame.GetAnchor() != start; ++mark)
            if (MayBeginWith(frame, mark) && frame.GetMarkPosition(mark) == start)
                BeginWithMark(frame, mark);
        frame.SetAnchor(start); // its line is shown
        SetRoute(frame, route);
        frame.Invalidate();
    }

    const CDrawImage &m_plan;
    const CDrawDoc &m_page;
    const CImageGuideBox *m_added;
    const bool m_anew;
    const FreeSearch m_sides;
    QList<CImageGuideBox *> m_frames, m_sets, m_staying;
    CDrawObjList m_leaving;
    CImageGroup *m_reshaped = nullptr;
    CDrawObjList m_products;                       // of that set
    QList<int> m_shapes{0};                        // so many of them in a row
    QHash<const CImageGuideBox *, double> m_sizes; // of sets that keep theirs
    QSize m_room;
    double m_size = 1, m_worth = 1, m_sizeBefore = 0;
    int m_captions = 0;
    QList<Rect> m_places, m_standingLines;
};

} // namespace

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

QString NoRoomText()
{
    return u"図面のまわりに空きがないため、画像枠が重なっています。ドラッグで動かせます。"_s;
}

// It covers as little as possible.
static bool placeAnywhere(CImageGuideBox &added, const CDrawImage &plan)
{
    const QSizeF usual = added.GetPositionRef().normalized().size();
    for (const double size : {1.0, 0.8, 0.65, 0.5}) {
        ResizeFrame(added, usual, size);
        PlaceFrameNearMark(added, plan);
        if (!IsFrameInTheWay(added, plan))
            return true;
    }
    return false;
}

bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    return PlanLayout(plan, &added, false, GetFrameSides(*plan.GetDocument())).Run() || placeAnywhere(added, plan);
}

bool MakeRoomFor(CImageGroup &set, const CDrawObjList &products, const CDrawImage &plan)
{
    PlanLayout layout(plan, &set, false, GetFrameSides(*plan.GetDocument()));
    layout.MayReshape(set, products);
    return layout.Run() || placeAnywhere(set, plan);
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
            PlaceFrameNearMark(*frame, plan, waiting);
        frame->SetDocModified();
    }
}
