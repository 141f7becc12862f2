#include "editor/equipment/placing/ProductPlacement.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FreePosition.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductFrames.h"

#include <QSet>
#include <QtMath>

#include <limits>

using namespace Qt::StringLiterals;

namespace {

const CProfileInfo &optionsOf(const CDrawDoc &page)
{
    static const CProfileInfo shipped;
    return page.GetBoard() ? page.GetBoard()->DefaultAttributes() : shipped;
}

FreeSearch searchOn(const CDrawDoc &page)
{
    return FreeSearch(std::clamp(optionsOf(page).autoLayoutRange, 0, 2));
}

bool isNumber(int mark)
{
    const int category = EquipMark::GetCategoryOf(mark);
    return category == 5 || category == 6;
}

// What moves when an object is moved: the set that it belongs to, also as a caption of a member.
const CDrawObj *wholeOf(const CDrawObj *object)
{
    const CDrawObj *owner = object->GetRelatedObject();
    const CDrawObj *frame = owner ? owner : object;
    const CDrawObj *set = frame->GetTopGroup();
    return set ? set : frame;
}

// What a new frame must not cover. Lines and marks on the plan do not count.
QList<Rect> occupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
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

} // namespace

bool IsOnPlan(const CDrawImage &plan, QPoint at)
{
    const QPointF inside = plan.GetTransform().inverted().map(QPointF(at));
    return plan.GetPositionRef().normalized().toRectF().contains(inside);
}

Rect GetPlanRect(const CDrawImage &plan)
{
    return Rect::around(plan.GetOutlineBounds());
}

CImageGuideBox *FindSameProductFrame(const CDrawImage &plan, const std::vector<CDropInfo> &products)
{
    if (products.size() != 1)
        return nullptr;
    const QString partNumber = products.front().GetValue(u"品番"_s), related = products.front().GetValue(u"関連形名"_s);
    if (partNumber.isEmpty() && related.isEmpty())
        return nullptr;
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::Images)) {
        if (!IsEquipImageFrame(object) || object->IsGroupMember())
            continue;
        auto *frame = static_cast<CImageGuideBox *>(object);
        const CImageGuideInfo &info = frame->GetGuideInfo();
        if (info.GetValue(ProductKey::PartNumber) == partNumber && info.GetValue(ProductKey::RelatedModel) == related)
            return frame;
    }
    return nullptr;
}

QColor PickMarkColor(const CDrawDoc &page, const CDrawImage *plan, int mark)
{
    const CProfileInfo &options = optionsOf(page);
    if (options.equipmentColors.isEmpty())
        return Qt::black;
    if (!options.sameColorChange)
        return options.equipmentColors.first();
    QSet<QRgb> used;
    for (const CDrawObj *object : page.GetObjects()) {
        if (!IsEquipImageFrame(object) || (plan && object->GetLinkId() != plan->GetSerialId()))
            continue;
        const CEquipInfo &other = static_cast<const CImageGuideBox *>(object)->GetEquipInfo();
        if (other.markNumber == mark)
            used.insert(fromColorRef(other.markColour).rgb());
    }
    for (const QColor &color : options.equipmentColors)
        if (!used.contains(color.rgb()))
            return color;
    return options.equipmentColors.first(); // all of them are in use
}

CEquipInfo MakeMark(const CDrawDoc &page, const CDrawImage *plan)
{
    const CProfileInfo &options = optionsOf(page);
    CEquipInfo mark;
    mark.markNumber = options.markId;
    if (isNumber(mark.markNumber)) {
        QSet<int> used;
        for (const CDrawObj *object : page.GetObjects())
            if (IsEquipObject(object))
                used.insert(static_cast<const CImageGuideBox *>(object)->GetMarkNumber());
        const int category = EquipMark::GetCategoryOf(mark.markNumber);
        const int last = EquipMark::GetMarkIndex(category, EquipMark::GetMarkCategoryCount(category) - 1);
        int next = mark.markNumber;
        while (next < last && used.contains(next))
            ++next;
        mark.markNumber = next;
    }
    const CMarkInfo size = options.markSizes.Find(mark.markNumber);
    const double scale = GetFrameScale(page);
    mark.markWidth = qRound(size.width * scale);
    mark.markHeight = qRound(size.height * scale);
    mark.markLineWidth = qRound(size.lineWidth * scale);
    mark.markColour = toColorRef(PickMarkColor(page, plan, mark.markNumber));
    mark.colourLinks = quint8(options.sameColorFlags);
    mark.fillLightness = quint8(options.fillLightness);
    return mark;
}

void FitMarkSize(CEquipInfo &mark, const QList<QPoint> &points)
{
    constexpr int least = 10; // 0.1 mm: a mark that can still be seen
    const double width = std::max(mark.markWidth, 1), height = std::max(mark.markHeight, 1);
    const double angle = qDegreesToRadians(mark.markAngle), c = std::abs(std::cos(angle)),
                 s = std::abs(std::sin(angle));
    const double boxWidth = width * c + height * s, boxHeight = width * s + height * c;
    double factor = 1;
    for (qsizetype i = 0; i < points.size(); ++i) {
        for (qsizetype j = 0; j < i; ++j) {
            const QPoint apart = points[i] - points[j];
            if (!apart.isNull())
                factor = std::min(factor, std::max(std::abs(apart.x()) / boxWidth, std::abs(apart.y()) / boxHeight));
        }
    }
    factor = std::max(factor, std::min(1.0, least / std::min(width, height)));
    if (factor >= 1)
        return;
    mark.markWidth = std::max(1, int(width * factor));
    mark.markHeight = std::max(1, int(height * factor));
    mark.markLineWidth = std::max(1, int(mark.markLineWidth * factor + 0.5));
}

namespace {

// The effort of a line through the mark of another product: longer than any way round.
constexpr int throughMark = 10000;

struct StandingMark
{
    const CDrawObj *product;
    QRectF box;
};

QList<StandingMark> marksOf(const CDrawDoc &page)
{
    QList<StandingMark> marks;
    for (const CDrawObj *object : page.GetObjects()) {
        if (!IsEquipObject(object) || object->IsGroupMember())
            continue;
        const auto &product = static_cast<const CImageGuideBox &>(*object);
        for (int i = 0; product.HasAnchor() && i < product.GetMarkCount(); ++i)
            if (const CImageGuideBox *mark = product.GetMarkObject(i); mark && mark->HasMark())
                marks += StandingMark{object, mark->GetMarkBox()};
    }
    return marks;
}

// How many marks of other products the line of one runs through.
int countMarksOnLine(const LeaderLine &line, const CDrawObj *product, const QList<StandingMark> &marks)
{
    const QList<QPoint> points = line.GetPoints();
    const auto isOnLine = [&](const QRectF &box) {
        if (box.contains(line.anchor)) // it stands there itself
            return false;
        for (qsizetype i = 1; i < points.size(); ++i) {
            const QPointF from = points[i - 1], to = points[i];
            if (std::max(from.x(), to.x()) < box.left() || std::min(from.x(), to.x()) > box.right() ||
                std::max(from.y(), to.y()) < box.top() || std::min(from.y(), to.y()) > box.bottom())
                continue;
            const QLineF part(from, to);
            if (box.contains(from) || box.contains(to) ||
                part.intersects({box.topLeft(), box.bottomRight()}, nullptr) == QLineF::BoundedIntersection ||
                part.intersects({box.topRight(), box.bottomLeft()}, nullptr) == QLineF::BoundedIntersection)
                return true;
        }
        return false;
    };
    return int(std::count_if(marks.begin(), marks.end(),
                             [&](const StandingMark &mark) { return mark.product != product && isOnLine(mark.box); }));
}

// What a line must know about its frame: the picture, and how far the captions reach below it.
struct FrameBox
{
    Rect picture;
    int captions = 0;

    Rect whole() const { return {picture.left, picture.top, picture.right, picture.bottom + captions}; }
    LeaderLine RouteTo(QPoint mark, const LeaderShape &shape) const
    {
        const LeaderLine line = RouteLeader(picture, mark, shape);
        return line.side == Side::Top || line.side == Side::Bottom ? RouteLeader(whole(), mark, shape) : line;
    }
};

// The line turns between plan and frame: on the plan it would run through rooms, further down through other frames.
LeaderShape bendBesidePlan(const FrameBox &box, QPoint mark, LeaderShape shape, const Rect &plan)
{
    const LeaderLine line = box.RouteTo(mark, shape);
    if (line.bends.size() != 2)
        return shape;
    constexpr int close = 50; // to the frame, between it and its neighbour
    const Rect frame = box.whole();
    QPoint between = line.attachment;
    if (line.side == Side::Left)
        between.rx() = frame.left > plan.right ? (frame.left + plan.right) / 2 : between.x() - close;
    else if (line.side == Side::Right)
        between.rx() = frame.right < plan.left ? (frame.right + plan.left) / 2 : between.x() + close;
    else if (line.side == Side::Top)
        between.ry() = frame.top > plan.bottom ? (frame.top + plan.bottom) / 2 : between.y() - close;
    else
        between.ry() = frame.bottom < plan.top ? (frame.bottom + plan.top) / 2 : between.y() + close;
    shape.position.fill(CalcBendPosition(line, between));
    return shape;
}

// The shape that suits the place. Through the marks of other products it runs only when there is no way round them.
std::pair<LeaderShape, int> leadAroundMarks(const FrameBox &box, QPoint mark, const CDrawObj *product,
                                            const LeaderShape &own, const Rect &plan, const QList<StandingMark> &marks)
{
    const LeaderShape fitted = FitLeader(box.picture, mark, own);
    LeaderShape best = bendBesidePlan(box, mark, fitted, plan);
    int least = countMarksOnLine(box.RouteTo(mark, best), product, marks);
    if (fitted.kind < 2)
        return {best, least};
    constexpr int besideMark = 70;
    for (const int attachment : {50, 30, 70, 13, 87}) {
        if (least == 0)
            break;
        LeaderShape other = fitted; // it turns at once, and runs on beside what was in its way
        other.attachment = attachment;
        const LeaderLine line = box.RouteTo(mark, other);
        const QPoint way = line.attachment - mark;
        const QPoint turn(mark.x() + std::clamp(way.x(), -besideMark, besideMark),
                          mark.y() + std::clamp(way.y(), -besideMark, besideMark));
        other.position.fill(CalcBendPosition(line, turn));
        if (const int count = countMarksOnLine(box.RouteTo(mark, other), product, marks); count < least) {
            least = count;
            best = other;
        }
    }
    return {best, least};
}

FrameBox boxOf(const CImageGuideBox &frame)
{
    const Rect picture = frame.GetPositionRef().normalized();
    return {picture, std::max(frame.GetRectWithCaptions().bottom - picture.bottom, 0)};
}

// Low pictures take the room of usual ones as wide as they are, so that their upper edges agree.
QSize roomFor(const CImageGuideBox &frame)
{
    const QSize size = frame.GetPositionRef().normalized().size();
    const FrameDefaults &usual = optionsOf(*frame.GetDocument()).equipmentFrame;
    const double scale = GetFrameScale(*frame.GetDocument()) * 10;
    const double height = std::min(usual.height * scale, size.width() * usual.height / std::max(usual.width, 1.0));
    return {size.width(), frame.IsGroup() ? size.height() : std::max(size.height(), int(height))};
}

void leadAroundMarks(CImageGuideBox &frame, const Rect &plan, const QList<StandingMark> &marks)
{
    const LeaderShape own = frame.GetLeaderShape();
    frame.SetLeaderShape(leadAroundMarks(boxOf(frame), frame.GetAnchor(), &frame, own, plan, marks).first);
}

} // namespace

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

    const FreeSearch search = searchOn(page);
    const QList<Rect> occupied = occupiedPlaces(page, plan, &frame, leaving);
    const Rect paper(0, 0, page.GetExtent().width(), page.GetExtent().height());
    const auto isOnPaper = [&](const std::optional<Rect> &at) {
        return at && paper.contains({at->left, at->top, at->right, at->bottom + withCaptions.bottom - old.bottom});
    };
    const int gap = int(distance * scale);
    const int below = roomFor(frame).height() - old.height();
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
    const QList<StandingMark> marks = marksOf(page);
    const auto effortAt = [&](const Rect &at) {
        const int inTheWay = leadAroundMarks({at, withCaptions.bottom - old.bottom}, frame.GetAnchor(), &frame,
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
    leadAroundMarks(frame, grid.plan, marks);
}

CDrawObjList GetProductsOnPlan(const CDrawImage &plan)
{
    CDrawObjList products;
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::All))
        if (IsEquipObject(object) && !object->IsGroupMember() && object->IsLoaded() && !IsEquipMarkOnlyFrame(object))
            products.append(object);
    return products;
}

namespace {

QList<CImageGuideBox *> movableProductsOf(const CDrawImage &plan)
{
    QList<CImageGuideBox *> frames;
    for (CDrawObj *object : GetProductsOnPlan(plan))
        if (auto *frame = static_cast<CImageGuideBox *>(object); frame->IsEditable() && frame->HasAnchor())
            frames += frame;
    return frames;
}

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

constexpr int besideEachOther = 10; // at least, between lines that run side by side
constexpr int mostToUntangle = 40;  // lines of more frames cross anyway, and it would take long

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
    const QList<StandingMark> marks = marksOf(*plan.GetDocument());
    // Pictures and captions are as much in the way of a line as marks are.
    const auto inTheWayOf = [&](qsizetype own, const QList<QPoint> &places) {
        QList<StandingMark> standing = marks;
        const QSize whole(size.width(), size.height() + boxOf(*frames.first()).captions);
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
        const FrameBox box = boxOf(frame);
        for (qsizetype j = 0; j < corners.size(); ++j) {
            const QList<StandingMark> &standing = standingAround[j];
            const FrameBox there{Rect(corners[j], box.picture.size()), box.captions};
            const auto [shape, inTheWay] = leadAroundMarks(there, frame.GetAnchor(), &frame, frame.GetLeaderShape(),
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
        leadAroundMarks(*frames[i], planRect, inTheWayOf(i, taken));
    }
}

// Each frame took the best place that was left for it. Together they have shorter lines when some change places.
void exchangePlaces(const CDrawImage &plan)
{
    QList<CImageGuideBox *> frames = movableProductsOf(plan);
    while (!frames.isEmpty()) {
        QList<CImageGuideBox *> alike; // only frames that need the same room
        const QSize room = roomFor(*frames.first());
        frames.removeIf([&](CImageGuideBox *frame) {
            const bool same = roomFor(*frame) == room;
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

bool isInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    const Rect whole = frame.GetRectWithCaptions();
    const QList<Rect> others = occupiedPlaces(*frame.GetDocument(), plan, &frame, leaving) +
                               QList<Rect>{GetPlanRect(plan)};
    return std::any_of(others.begin(), others.end(), [&](const Rect &other) { return other.intersects(whole); });
}

// Its line runs across the picture, the mark or the line of another product, or another line across its own picture.
bool isTangled(const CImageGuideBox &frame, const CDrawImage &plan)
{
    const CDrawDoc &page = *plan.GetDocument();
    const std::optional<LeaderLine> own = frame.GetLeaderLine();
    if (own &&
        (countMarksOnLine(*own, &frame, marksOf(page)) > 0 || !LineCrossManager(page).GetCrossings(frame).isEmpty()))
        return true;
    const auto runsAcross = [](const CImageGuideBox &from, const CImageGuideBox &other) {
        const std::optional<LeaderLine> line = from.GetLeaderLine();
        const QRectF picture = other.GetPositionRef().normalized().toRectF();
        return line && countMarksOnLine(*line, &from, {{&other, picture}}) > 0;
    };
    const QList<CImageGuideBox *> others = movableProductsOf(plan);
    return std::any_of(others.begin(), others.end(), [&](const CImageGuideBox *other) {
        return other != &frame && (runsAcross(frame, *other) || runsAcross(*other, frame));
    });
}

// Where others got smaller to make room, a new one is no larger than they are.
void takeSizeOfOthers(CImageGuideBox &frame, const CDrawImage &plan)
{
    const auto longest = [](const CImageGuideBox &of) {
        const QSize size = of.GetPositionRef().normalized().size();
        return std::max(size.width(), size.height());
    };
    int most = 0;
    for (const CImageGuideBox *other : movableProductsOf(plan))
        if (other != &frame && !other->IsGroup() && other->IsPlacedAutomatically())
            most = std::max(most, longest(*other));
    if (most > 0 && most < longest(frame))
        ResizeFrame(frame, frame.GetPositionRef().normalized().size(), double(most) / longest(frame));
}

// All products that nobody has moved, in one size, as small as it takes to find room for them. A set chooses first: it
// needs the most. False when they would get too small to be read: they stay as they are.
bool fitFramesAroundPlan(const CDrawImage &plan, CImageGuideBox *set = nullptr)
{
    const CDrawDoc &page = *plan.GetDocument();
    QList<CImageGuideBox *> frames = movableProductsOf(plan);
    frames.removeIf([](const CImageGuideBox *frame) { return frame->IsGroup() || !frame->IsPlacedAutomatically(); });
    CDrawObjList leaving;
    QList<Rect> before;
    for (CImageGuideBox *frame : frames) {
        leaving.append(frame);
        before += frame->GetPositionRef().normalized();
    }
    const QSizeF sizeOfSet = set ? set->GetPositionRef().normalized().size() : QSize();
    const FrameDefaults &usual = optionsOf(page).equipmentFrame;
    const double scale = GetFrameScale(page);
    const auto layOut = [&](const Density &density, bool onlyInFront) {
        if (set) {
            ResizeFrame(*set, sizeOfSet, density.size);
            PlaceFrameNearMark(*set, plan, leaving, density.gap);
            if (isInTheWay(*set, plan, leaving))
                return false;
        }
        const QList<Rect> occupied = occupiedPlaces(page, plan, nullptr, leaving);
        const QSize room = (QSizeF(usual.width, usual.height) * 10 * scale * density.size).toSize();
        int captions = 0;
        for (qsizetype i = 0; i < frames.size(); ++i) {
            frames[i]->MoveTo(Rect(before[i].topLeft(), before[i].size().scaled(room, Qt::KeepAspectRatio)));
            captions = std::max(captions, boxOf(*frames[i]).captions);
        }
        const int gap = int(density.gap * scale);
        const QList<QPoint> corners = findPlacesForAll({.page = Rect({}, page.GetExtent()),
                                                        .plan = GetPlanRect(plan),
                                                        .frame = room,
                                                        .captions = captions,
                                                        .gap = gap,
                                                        .gapBelow = gap,
                                                        .margin = int(density.margin * scale)},
                                                       searchOn(page), occupied, frames.size(), onlyInFront);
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

// The stretch of a line between its two bends, with the room that keeps it apart from others.
std::optional<Rect> stretchOf(const CImageGuideBox &frame)
{
    const std::optional<LeaderLine> line = frame.GetLeaderLine();
    if (!line || line->bends.size() != 2)
        return std::nullopt;
    const QPoint a = line->bends[0], b = line->bends[1];
    return Rect(a.x(), a.y(), b.x(), b.y()).normalized().grown(besideEachOther / 2 - 1);
}

// Lines that run along the same stretch could not be told apart.
bool sharesStretch(const CImageGuideBox &frame, const QList<CImageGuideBox *> &others)
{
    const std::optional<Rect> own = stretchOf(frame);
    return own && std::any_of(others.begin(), others.end(), [&](const CImageGuideBox *other) {
               const std::optional<Rect> there = other == &frame ? std::nullopt : stretchOf(*other);
               return there && there->intersects(*own) &&
                      (there->width() > there->height()) == (own->width() > own->height());
           });
}

void partLines(const CDrawImage &plan)
{
    const QList<CImageGuideBox *> frames = movableProductsOf(plan);
    for (CImageGuideBox *frame : frames) {
        if (!frame->IsPlacedAutomatically() || !sharesStretch(*frame, frames))
            continue;
        const LeaderShape before = frame->GetLeaderShape();
        const LeaderLine line = *frame->GetLeaderLine();
        const bool upright = line.side == Side::Left || line.side == Side::Right;
        const auto isFree = [&](int aside) {
            LeaderShape shape = before;
            shape.position.fill(
                CalcBendPosition(line, line.bends[1] + (upright ? QPoint(aside, 0) : QPoint(0, aside))));
            frame->SetLeaderShape(shape);
            const std::optional<Rect> moved = stretchOf(*frame);
            const auto runsInto = [&](const Rect &other) {
                return moved->intersects(other.grown(-besideEachOther / 2));
            };
            return moved && !runsInto(GetPlanRect(plan)) && !runsInto(frame->GetPositionRef().normalized()) &&
                   !sharesStretch(*frame, frames);
        };
        constexpr int ways[] = {20, -20, 40, -40, 10, -10, 30, -30};
        if (std::none_of(std::begin(ways), std::end(ways), isFree))
            frame->SetLeaderShape(before);
    }
}

bool makeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    const bool inTheWay = isInTheWay(added, plan, {});
    if (!inTheWay && (added.IsGroup() || !isTangled(added, plan)))
        return true;
    if (fitFramesAroundPlan(plan, added.IsGroup() ? &added : nullptr) || !inTheWay)
        return true;
    const QSizeF usual = added.GetPositionRef().normalized().size();
    for (const double size : {0.8, 0.65, 0.5}) {
        ResizeFrame(added, usual, size);
        PlaceFrameNearMark(added, plan);
        if (!isInTheWay(added, plan, {}))
            return true;
    }
    return false;
}

} // namespace

bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan)
{
    return isInTheWay(frame, plan, {});
}

bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan)
{
    const bool hasRoom = makeRoomFor(added, plan);
    partLines(plan);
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
    const QList<CImageGuideBox *> frames = movableProductsOf(plan);
    if (std::any_of(frames.begin(), frames.end(),
                    [&](auto *frame) { return IsFrameInTheWay(*frame, plan) || isTangled(*frame, plan); }))
        fitFramesAroundPlan(plan);
    partLines(plan);
}

Result<CImageGuideBox *> PlaceProduct(CDrawImage &plan, const CDropInfo &product, const CPointDataList &marks,
                                      const QString &room, int quantity)
{
    CDrawDoc &page = *plan.GetDocument();
    Result<std::unique_ptr<CImageGuideBox>> made = MakeProductFrame(page, product, marks.first().at,
                                                                    FrameKind::Equipment);
    if (!made)
        return made.error();
    CEquipInfo look = marks.first().equipment.value_or(CEquipInfo());
    look.roomName = room;
    (*made)->SetEquipInfo(look);
    (*made)->SetLinkId(plan.GetSerialId());
    CImageGuideBox *frame = AddProductFrame(page, std::move(*made));
    frame->SetAnchor(marks.first().at);
    if (const int rest = quantity - int(marks.size()); rest > 0)
        frame->AddMarksBeside(rest);
    for (qsizetype i = 1; i < marks.size(); ++i) {
        CEquipInfo further = marks[i].equipment.value_or(look);
        further.roomName = room;
        frame->AddMarks({marks[i].at}, &further);
    }
    frame->UpdateEquipTexts();
    takeSizeOfOthers(*frame, plan);
    PlaceFrameNearMark(*frame, plan);
    return frame;
}

CImageGuideBox *PlaceMarkAlone(CDrawDoc &page, const CPointData &mark)
{
    auto frame = std::make_unique<CImageGuideBox>(Rect(mark.at, QSize(0, 0)), &page);
    frame->InitDefaults(optionsOf(page));
    frame->SetFrameKind(FrameKind::Equipment);
    frame->SetEquipInfo(mark.equipment.value_or(CEquipInfo()));
    auto *added = static_cast<CImageGuideBox *>(page.Add(std::move(frame)));
    added->SetAnchor(mark.at);
    added->Hide(true);
    return added;
}
