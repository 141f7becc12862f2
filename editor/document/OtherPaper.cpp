#include "editor/document/OtherPaper.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/GroupLayout.h"
#include "platform/Each.h"
#include "platform/Geometry.h"

void FitToPaper(CDrawDoc &page, const BACKINFO &paper)
{
    const QSizeF before = page.GetExtent();
    page.SetBackInfo(paper, true);
    const QSizeF after = page.GetExtent();
    if (after == before)
        return;
    const double across = after.width() / before.width(), down = after.height() / before.height(),
                 both = std::min(across, down);
    const QTransform stretch = QTransform::fromScale(across, down), grow = QTransform::fromScale(both, both);
    const auto moved = [](QPointF from, QPointF to) {
        return QTransform::fromTranslate(to.x() - from.x(), to.y() - from.y());
    };
    const auto middleOf = [](const CDrawObj *object) { return object->GetExactPlace().center(); };
    const auto keepsRatio = [](const CDrawObj *object) { return object->IsImage() || object->IsScaled(); };
    const CDrawObjList objects = page.GetObjects();
    const auto middles = Each<QList<QPointF>>(objects, middleOf); // what stands beside a plan moves with it
    for (int i = 0; i < objects.size(); ++i) {
        CDrawObj &object = *objects[i];
        if (object.IsGrouped() || object.HasOwner())
            continue;
        object.ScaleText(both);
        const QPointF now = middleOf(&object);
        const QTransform there = moved(now, stretch.map(middles[i]));
        const bool keeps = keepsRatio(&object) || std::ranges::any_of(object.GetBelongings(), keepsRatio);
        TransformObject(object, object.IsTextObject() ? there
                                : keeps               ? About(now, grow) * there
                                                      : moved(now, middles[i]) * stretch);
    }
}
