#include "editor/equipment/placing/LeaderRoutes.h"

#include "editor/document/DrawDoc.h"
#include "editor/equipment/placing/ProductPlacement.h"
#include "editor/frames/ProductFrames.h"

QList<StandingMark> GetStandingMarks(const CDrawDoc &page)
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
int CountMarksOnLine(const LeaderLine &line, const CDrawObj *product, const QList<StandingMark> &marks)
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

LeaderLine FrameBox::RouteTo(QPoint mark, const LeaderShape &shape) const
{
    const LeaderLine line = RouteLeader(picture, mark, shape);
    return line.side == Side::Top || line.side == Side::Bottom ? RouteLeader(whole(), mark, shape) : line;
}

// The line turns between plan and frame: on the plan it would run through rooms, further down through other frames.
static LeaderShape bendBesidePlan(const FrameBox &box, QPoint mark, LeaderShape shape, const Rect &plan)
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
std::pair<LeaderShape, int> LeadAroundMarks(const FrameBox &box, QPoint mark, const CDrawObj *product,
                                            const LeaderShape &own, const Rect &plan, const QList<StandingMark> &marks)
{
    const LeaderShape fitted = FitLeader(box.picture, mark, own);
    LeaderShape best = bendBesidePlan(box, mark, fitted, plan);
    int least = CountMarksOnLine(box.RouteTo(mark, best), product, marks);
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
        if (const int count = CountMarksOnLine(box.RouteTo(mark, other), product, marks); count < least) {
            least = count;
            best = other;
        }
    }
    return {best, least};
}

FrameBox GetFrameBox(const CImageGuideBox &frame)
{
    const Rect picture = frame.GetPositionRef().normalized();
    return {picture, std::max(frame.GetRectWithCaptions().bottom - picture.bottom, 0)};
}

void LeadAroundMarks(CImageGuideBox &frame, const Rect &plan, const QList<StandingMark> &marks)
{
    const LeaderShape own = frame.GetLeaderShape();
    frame.SetLeaderShape(LeadAroundMarks(GetFrameBox(frame), frame.GetAnchor(), &frame, own, plan, marks).first);
}

static constexpr int besideEachOther = 10; // at least, between lines that run side by side

// The stretch of a line between its two bends, with the room that keeps it apart from others.
static std::optional<Rect> stretchOf(const CImageGuideBox &frame)
{
    const std::optional<LeaderLine> line = frame.GetLeaderLine();
    if (!line || line->bends.size() != 2)
        return std::nullopt;
    const QPoint a = line->bends[0], b = line->bends[1];
    return Rect(a.x(), a.y(), b.x(), b.y()).normalized().grown(besideEachOther / 2 - 1);
}

// Lines that run along the same stretch could not be told apart.
static bool sharesStretch(const CImageGuideBox &frame, const QList<CImageGuideBox *> &others)
{
    const std::optional<Rect> own = stretchOf(frame);
    return own && std::any_of(others.begin(), others.end(), [&](const CImageGuideBox *other) {
               const std::optional<Rect> there = other == &frame ? std::nullopt : stretchOf(*other);
               return there && there->intersects(*own) &&
                      (there->width() > there->height()) == (own->width() > own->height());
           });
}

void PartLines(const CDrawImage &plan)
{
    const QList<CImageGuideBox *> frames = GetMovableProducts(plan);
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
