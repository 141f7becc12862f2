#include "editor/image/PlanScale.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/image/DrawImage.h"

#include <cmath>
#include <limits>

namespace {

bool isDrawnPlan(const CDrawObj &object)
{
    const auto *wall = dynamic_cast<const CHousingObj *>(&object);
    return (wall && wall->GetPaperThickness() > 0) || dynamic_cast<const CMeasurePoly *>(&object) ||
           dynamic_cast<const CMeasureLine *>(&object);
}

double distance(const QRectF &box, QPointF at)
{
    return std::hypot(std::max({box.left() - at.x(), at.x() - box.right(), 0.0}),
                      std::max({box.top() - at.y(), at.y() - box.bottom(), 0.0}));
}

} // namespace

double PlanScaleAt(const CDrawDoc &page, QPoint at)
{
    double found = 100;
    std::pair nearest(std::numeric_limits<double>::infinity(), true); // a picture goes before what was drawn on it
    // One plan on a master page may lie behind several suggestions.
    const CDrawDoc *master = page.GetBoard() ? page.GetBoard()->GetAppliedMasterPage(&page) : nullptr;
    for (const CDrawObj *object : (master ? master->GetObjects() : CDrawObjList()) + page.GetObjects()) {
        const auto *picture = dynamic_cast<const CDrawImage *>(object);
        const std::optional<double> scale = picture                ? picture->GetPlanScale()
                                            : isDrawnPlan(*object) ? std::optional(object->GetScaleDenominator())
                                                                   : std::nullopt;
        const std::pair away(distance(object->GetOutlineBounds(), at), !picture);
        if (scale && object->IsShown() && away <= nearest) {
            found = *scale;
            nearest = away;
        }
    }
    return found;
}
