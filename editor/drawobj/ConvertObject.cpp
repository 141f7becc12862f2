/*
 * Turns a shape into a polygon with editable points, and swaps one object on a page for another. A
 * conversion builds a new object and leaves the shape as it was, returning null where it is not
 * possible; ReplaceObject accepts that null and then changes nothing. So the result of a
 * conversion can be handed straight on to the replacement.
 */
#include "editor/drawobj/ConvertObject.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/text/DrawGrid.h"

std::unique_ptr<CDrawPoly> ConvertToPolygon(const CDrawRect &shape, CDrawDoc *document)
{
    if (dynamic_cast<const CDrawGrid *>(&shape))
        return nullptr; // its cells would be lost
    const ObjectKind kind = shape.GetKind();
    const CPathDiagram outline = shape.GetPathDiagram();
    constexpr std::array without{ObjectKind::Sector, ObjectKind::Arc, ObjectKind::Wall, ObjectKind::Fitting};
    if (std::ranges::find(without, kind) != without.end() || outline.Count() < 3)
        return nullptr;
    std::unique_ptr<CDrawPoly> figure = kind == ObjectKind::MeasurePolygon
                                            ? std::make_unique<CMeasurePoly>(shape.GetPositionRef(), document)
                                            : std::make_unique<CDrawPoly>(shape.GetPositionRef(), document);
    figure->SetKind(ObjectKind::Curve);
    figure->SetPath(outline);
    figure->SetShapeKind(kind);
    // The properties carry place and angle along with the look. Both are corrected before they are
    // set, or the figure would leave the place its path gave it and be turned a second time.
    PROPINFO info;
    shape.GetPropData(info);
    info.SetPosition(figure->GetPositionRef());
    info.angle = info.slantX = info.slantY = 0; // they are in the points now
    figure->SetPropData(info);
    figure->GetMeasureInfo() = shape.GetMeasureInfo();
    figure->SetScaleDenominator(shape.GetScaleDenominator());
    return figure;
}

std::unique_ptr<CDrawRect> CDrawObj::ConvertToShape(CDrawDoc *) const
{
    return nullptr;
}

CDrawObj *ReplaceObject(CDrawObj &old, std::unique_ptr<CDrawObj> replacement, EditHost *view)
{
    CDrawDoc *page = old.GetDocument();
    if (!page || !replacement)
        return nullptr;
    // Asked while the old object is still on the page, since it is taken off before the new one
    // can be selected.
    const bool selected = view && view->IsSelected(&old);
    // The old object marks the spot in the drawing order, so the new one goes in before it is
    // removed. It then lives on in this function until its identity is handed over; the caller's
    // reference to it is invalid after the return.
    CDrawObj *placed = page->InsertAfter(&old, std::move(replacement));
    const std::unique_ptr<CDrawObj> former = page->Remove(&old); // alone: what belongs to it has a new owner
    placed->TakeIdentity(*former);
    if (selected)
        view->Select(placed, true);
    return placed;
}
