/*
 * Puts products and their marks onto a plan and finds those that are there. A frame is tied to its
 * plan by a link id, and the searches go through the objects bound to the plan and filter them.
 * PlaceProduct and PlaceMarkAlone build a frame, link it, hand it over to the page and set its
 * anchor afterwards.
 */
#include "editor/equipment/placing/ProductPlacement.h"

#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"

bool IsOnPlan(const CDrawImage &plan, QPoint at)
{
    // Turns the point back instead of the plan, so that it can be compared with the upright
    // rectangle.
    const QPointF inside = plan.GetTransform().inverted().map(QPointF(at));
    return plan.GetPositionRef().normalized().toRectF().contains(inside);
}

Rect GetPlanRect(const CDrawImage &plan)
{
    const Rect whole = Rect::around(plan.GetOutlineBounds());
    const QSize page = plan.GetDocument()->GetExtent();
    // The upper limit must not be below the lower one, or std::clamp is undefined. A plan from
    // 1200 to 1500 on a page 1000 wide ends up as 1000 to 1000, which is empty.
    const auto across = [&](int x) { return std::clamp(x, 0, std::max(page.width(), 0)); };
    const auto down = [&](int y) { return std::clamp(y, 0, std::max(page.height(), 0)); };
    return {across(whole.left), down(whole.top), across(whole.right), down(whole.bottom)};
}

const CDrawImage *FindPlanOf(const CImageGuideBox &frame)
{
    const CDrawObj *plan = frame.FindPlan();
    // A frame can be bound to something other than a plan, which counts as none.
    return IsPlan(plan) ? static_cast<const CDrawImage *>(plan) : nullptr;
}

CImageGuideBox *FindSameProductFrame(const CDrawImage &plan, const std::vector<CDropInfo> &products)
{
    if (products.size() != 1)
        return nullptr;
    CImageGuideInfo product;
    product.SetFromDropItem(products.front());
    // Without a part number or a model, products that have nothing in common but missing data
    // could pass for the same.
    if (product.GetValue(ProductKey::PartNumber).isEmpty() && product.GetValue(ProductKey::RelatedModel).isEmpty())
        return nullptr;
    const QStringList wanted = IdentityOf(product);
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::Images))
        if (IsEquipImageFrame(object) && !FindSetOf(object))
            if (auto *frame = static_cast<CImageGuideBox *>(object); IdentityOf(*frame) == wanted)
                return frame;
    return nullptr;
}

CDrawObjList GetProductsOnPlan(const CDrawImage &plan)
{
    CDrawObjList products;
    // Members of sets are left out because their set stands for them. Callers cast all of these to
    // CImageGuideBox, sets included.
    for (CDrawObj *object : plan.GetBoundObjects(BoundObjects::All))
        if (IsEquipObject(object) && !FindSetOf(object) && object->IsLoaded() && !object->IsMarkOnlyFrame())
            products.append(object);
    return products;
}

QList<CImageGuideBox *> GetMovableProducts(const CDrawImage &plan)
{
    QList<CImageGuideBox *> frames;
    for (CDrawObj *object : GetProductsOnPlan(plan))
        if (auto *frame = static_cast<CImageGuideBox *>(object); frame->IsEditable() && frame->HasAnchor())
            frames += frame;
    return frames;
}

// Needs at least one mark. On an error nothing has been added to the page.
Result<CImageGuideBox *> PlaceProduct(CDrawImage &plan, const CDropInfo &product, const CPointDataList &marks,
                                      const QString &room, int quantity)
{
    CDrawDoc &page = *plan.GetDocument();
    Result<std::unique_ptr<CImageGuideBox>> made = MakeProductFrame(page, product, marks.first().at,
                                                                    FrameKind::Equipment);
    if (!made)
        return made.error();
    // The look of the first mark also serves those that bring none of their own.
    CEquipInfo look = marks.first().equipment.value_or(CEquipInfo());
    look.roomName = room;
    (*made)->SetEquipInfo(look);
    (*made)->SetLinkId(plan.GetSerialId());
    CImageGuideBox *frame = AddProductFrame(page, std::move(*made));
    frame->SetAnchor(marks.first().at);
    // With a quantity of 5 and 2 marks, 3 more go beside the first and the second is added below,
    // which makes 5. With more marks than pieces nothing is added here and the marks decide the
    // quantity.
    if (const int rest = quantity - int(marks.size()); rest > 0)
        frame->AddMarksBeside(rest);
    for (qsizetype i = 1; i < marks.size(); ++i) {
        CEquipInfo further = marks[i].equipment.value_or(look);
        // The room of the call replaces one that the mark brings along.
        further.roomName = room;
        frame->AddMarks({marks[i].at}, &further);
    }
    frame->SetQuantity(frame->GetMarkCount()); // without a mark to be seen it is the number that counts
    return frame;
}

CImageGuideBox *PlaceMarkAlone(CDrawDoc &page, const CPointData &mark)
{
    // The frame has no size, since there is no picture to show; it is hidden at the end and the
    // anchor carries the position.
    auto frame = std::make_unique<CImageGuideBox>(Rect(mark.at, QSize(0, 0)), &page);
    frame->InitDefaults(OptionsOf(page));
    frame->SetFrameKind(FrameKind::Equipment);
    frame->SetEquipInfo(mark.equipment.value_or(CEquipInfo()));
    for (const CDrawObj *object : page.GetObjects())
        if (IsPlan(object) && object->IsShown() && IsOnPlan(*static_cast<const CDrawImage *>(object), mark.at))
            frame->SetLinkId(object->GetSerialId()); // of several, the upper one
    auto *added = static_cast<CImageGuideBox *>(page.Add(std::move(frame)));
    added->SetAnchor(mark.at);
    added->Hide(true);
    return added;
}
