#include "editor/equipment/placing/ProductPlacement.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/equipment/placing/FreePosition.h"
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

bool isNumber(int mark)
{
    const int category = EquipMark::GetCategoryOf(mark);
    return category == 5 || category == 6;
}

// What a new frame must not cover. Lines and marks on the plan do not count.
QList<Rect> occupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                           const CDrawObjList &leaving)
{
    const Rect whole(0, 0, page.GetExtent().width(), page.GetExtent().height());
    QList<Rect> places;
    const CDrawObj *group = except ? except->GetTopGroup() : nullptr;
    for (const CDrawObj *object : page.GetObjects()) {
        const Rect place = object->IsImageGuideBox() ? object->GetPositionRef().normalized()
                                                     : Rect::around(object->GetOutlineBounds());
        const bool own = object == except || (except && object->GetRelatedObject() == except) ||
                         (group && (object == group || object->GetTopGroup() == group));
        const bool leaves = leaving.contains(const_cast<CDrawObj *>(object)) ||
                            leaving.contains(object->GetRelatedObject()) || leaving.contains(object->GetTopGroup());
        if (object == &plan || own || leaves || !object->IsShown() || place.isEmpty() ||
            place.contains(whole.grown(-200)))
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

// Its line turns between plan and frame: on the plan it would run through rooms, further down through other frames.
static void BendBesidePlan(CImageGuideBox &frame, const Rect &plan)
{
    const std::optional<LeaderLine> line = frame.GetLeaderLine();
    LeaderShape shape = frame.GetLeaderShape();
    if (!line || line->bends.size() != 2)
        return;
    constexpr int close = 50; // to the frame, between it and its neighbour
    const Rect at = frame.GetRectWithCaptions();
    QPoint between = line->attachment;
    if (line->side == Side::Left)
        between.rx() = at.left > plan.right ? (at.left + plan.right) / 2 : between.x() - close;
    else if (line->side == Side::Right)
        between.rx() = at.right < plan.left ? (at.right + plan.left) / 2 : between.x() + close;
    else if (line->side == Side::Top)
        between.ry() = at.top > plan.bottom ? (at.top + plan.bottom) / 2 : between.y() - close;
    else
        between.ry() = at.bottom < plan.top ? (at.bottom + plan.top) / 2 : between.y() + close;
    shape.position.fill(CalcBendPosition(*line, between));
    frame.SetLeaderShape(shape);
}

// How many marks of other products its line runs through.
static int CountMarksOnLine(const CImageGuideBox &frame)
{
    const std::optional<LeaderLine> line = frame.GetLeaderLine();
    if (!line)
        return 0;
    const QList<QPoint> points = line->GetPoints();
    const auto isOnLine = [&](const QRectF &box) {
        if (box.contains(line->anchor)) // it stands there itself
            return false;
        for (qsizetype i = 1; i < points.size(); ++i) {
            const QLineF part(points[i - 1], points[i]);
            if (box.contains(part.p1()) || box.contains(part.p2()) ||
                part.intersects({box.topLeft(), box.bottomRight()}, nullptr) == QLineF::BoundedIntersection ||
                part.intersects({box.topRight(), box.bottomLeft()}, nullptr) == QLineF::BoundedIntersection)
                return true;
        }
        return false;
    };
    int count = 0;
    for (const CDrawObj *object : frame.GetDocument()->GetObjects()) {
        if (object == &frame || !IsEquipObject(object) || object->IsGroupMember())
            continue;
        const auto &other = static_cast<const CImageGuideBox &>(*object);
        for (int i = 0; other.HasAnchor() && i < other.GetMarkCount(); ++i)
            if (const CImageGuideBox *mark = other.GetMarkObject(i); mark && mark->HasMark())
                count += isOnLine(mark->GetMarkBox());
    }
    return count;
}

void PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving)
{
    const CDrawDoc &page = *frame.GetDocument();
    const double scale = GetFrameScale(page);
    const Rect old = frame.GetPositionRef().normalized();
    Rect withCaptions = old;
    for (const CDrawObj *caption : frame.GetAttachedObjects())
        withCaptions |= caption->GetPositionRef().normalized();

    const auto search = FreeSearch(std::clamp(optionsOf(page).autoLayoutRange, 0, 2));
    const QList<Rect> occupied = occupiedPlaces(page, plan, &frame, leaving);
    const Rect paper(0, 0, page.GetExtent().width(), page.GetExtent().height());
    const int gap = int(100 * scale);
    FrameGrid grid{.page = paper,
                   .plan = GetPlanRect(plan),
                   .frame = old.size(),
                   .captions = frame.IsGroup() ? 0 : std::max(withCaptions.bottom - old.bottom, int(140 * scale)),
                   .gap = gap,
                   .gapBelow = gap,
                   .margin = int(140 * scale)};
    QList<Rect> places = FindGridPlaces(search, grid, frame.GetAnchor(), occupied);
    if (places.isEmpty()) { // closer to the edge of the paper, for large ones
        grid.margin = int(50 * scale);
        places = FindGridPlaces(search, grid, frame.GetAnchor(), occupied);
    }
    const auto put = [&](const Rect &at) {
        frame.MoveTo(at);
        frame.SetAnchor(frame.GetAnchor()); // its line finds the new way
        BendBesidePlan(frame, grid.plan);
    };
    // The nearest one, unless its line would run through the mark of another product.
    std::optional<Rect> place;
    for (int least = std::numeric_limits<int>::max(); const Rect &at : places) {
        constexpr int throughMark = 10000; // longer than any way around it
        const int effort = GetLineEffort(at, frame.GetAnchor());
        if (effort >= least)
            break;
        put(at);
        if (const int cost = effort + throughMark * CountMarksOnLine(frame); cost < least) {
            least = cost;
            place = at;
        }
    }
    // Anywhere else beside the plan, if possible on the paper.
    for (const FreeSearch side : {search, FreeSearch::AboveAndBelow, FreeSearch::LeftAndRight}) {
        if (place && paper.contains(*place))
            break;
        const auto free = FindFreeFrameRect(side, paper, grid.plan.grown(gap), frame.GetAnchor(), withCaptions.size(),
                                            occupied);
        if (free && (!place || paper.contains(*free)))
            place = Rect(free->topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    }
    if (!place || !paper.contains(*place)) {
        const Rect inside = paper.grown(-grid.margin);
        const Rect least = FindLeastCovered(inside, frame.GetAnchor(), withCaptions.size(),
                                            occupied + QList<Rect>{grid.plan, grid.plan});
        place = Rect(least.topLeft() + (old.topLeft() - withCaptions.topLeft()), old.size());
    }
    put(*place);
}

CDrawObjList GetProductsOnPlan(const CDrawImage &plan)
{
    CDrawObjList products;
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::All))
        if (IsEquipObject(object) && !object->IsGroupMember() && object->IsLoaded() && !IsEquipMarkOnlyFrame(object))
            products.append(object);
    return products;
}

// Each frame took the best place that was left for it. Together they have shorter lines when some change places.
static void ExchangePlaces(const CDrawImage &plan)
{
    QList<CImageGuideBox *> frames;
    for (CDrawObj *object : GetProductsOnPlan(plan))
        if (auto *frame = static_cast<CImageGuideBox *>(object); frame->IsEditable() && frame->HasAnchor())
            frames += frame;
    while (!frames.isEmpty()) {
        QList<CImageGuideBox *> alike; // only frames of one size
        const QSize size = frames.first()->GetPositionRef().normalized().size();
        frames.removeIf([&](CImageGuideBox *frame) {
            const bool same = frame->GetPositionRef().normalized().size() == size;
            if (same)
                alike += frame;
            return same;
        });
        QList<Rect> places;
        QList<QPoint> marks;
        for (const CImageGuideBox *frame : alike) {
            places += frame->GetPositionRef().normalized();
            marks += frame->GetAnchor();
        }
        const QList<int> best = AssignPlaces(places, marks);
        for (qsizetype i = 0; i < alike.size(); ++i) {
            alike[i]->MoveTo(places[best[i]]);
            alike[i]->SetAnchor(marks[i]);
            BendBesidePlan(*alike[i], GetPlanRect(plan));
        }
    }
}

void ArrangeLinkedFrames(const CDrawImage &plan)
{
    for (CDrawObjList waiting = GetProductsOnPlan(plan); !waiting.isEmpty();) {
        auto *frame = static_cast<CImageGuideBox *>(waiting.takeFirst());
        if (frame->IsEditable() && frame->HasAnchor())
            PlaceFrameNearMark(*frame, plan, waiting);
        frame->SetDocModified();
    }
    ExchangePlaces(plan);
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
