/*
 * Carries the objects of a page over to a paper of another size. Middles follow the stretch of the
 * paper in each direction, while sizes follow its smaller factor wherever proportions or lettering
 * must hold. Groups and owners are handled in place of what belongs to them.
 */
#include "editor/document/OtherPaper.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/GroupLayout.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/text/DrawGrid.h"
#include "platform/Each.h"
#include "platform/Geometry.h"

void FitToPaper(CDrawDoc &page, const BACKINFO &paper)
{
    const QSizeF before = page.GetExtent();
    page.SetBackInfo(paper, true);
    const QSizeF after = page.GetExtent();
    if (after == before)
        return;
    // From 400 by 300 to 200 by 300, across is 0.5, down is 1 and both is 0.5.
    const double across = after.width() / before.width(), down = after.height() / before.height(),
                 both = std::min(across, down);
    const QTransform stretch = QTransform::fromScale(across, down), grow = QTransform::fromScale(both, both);
    const auto moved = [](QPointF from, QPointF to) {
        return QTransform::fromTranslate(to.x() - from.x(), to.y() - from.y());
    };
    const auto middleOf = [](const CDrawObj *object) { return object->GetExactPlace().center(); };
    const auto keepsRatio = [](const CDrawObj *object) { return object->IsImage() || object->IsScaled(); };
    const auto resize = [both](CDrawObj &object, QPointF middle) {
        QRectF place(QPointF(), object.GetExactPlace().size() * both);
        place.moveCenter(middle);
        object.TakeShare(place, both, nullptr);
    };
    const CDrawObjList objects = page.GetObjects();
    const auto middles = Each<QList<QPointF>>(objects, middleOf); // what stands beside a plan moves with it
    for (int i = 0; i < objects.size(); ++i) {
        CDrawObj &object = *objects[i];
        // The group or the owner brings these along; resizing them here as well would scale them
        // twice.
        if (object.IsGrouped() || object.HasOwner())
            continue;
        const QPointF now = middleOf(&object), middle = stretch.map(middles[i]);
        if (auto *frame = dynamic_cast<CImageGuideBox *>(&object); frame && !frame->IsGroup()) {
            // Captions go first, while their distance from the frame's former middle can still be
            // measured.
            for (CDrawObj *caption : frame->GetAttachedObjects())
                if (caption->HasOwner())
                    resize(*caption, middle + (middleOf(caption) - now) * both);
            resize(*frame, middle);
            frame->KeepCaptions();
        } else if (object.IsTextObject() || dynamic_cast<const CDrawGrid *>(&object)) {
            resize(object, middle);
        } else {
            if (!object.IsGroup() && !object.KeepsForm())
                object.ScaleLook(both);
            const bool keeps = keepsRatio(&object) || std::ranges::any_of(object.GetBelongings(), keepsRatio);
            // The left factor acts first. A kept ratio grows about its present middle and then
            // moves; the rest goes back to its former middle, in case an earlier object shifted
            // it, and is stretched from there.
            TransformObject(object, keeps ? About(now, grow) * moved(now, middle) : moved(now, middles[i]) * stretch);
        }
    }
}
