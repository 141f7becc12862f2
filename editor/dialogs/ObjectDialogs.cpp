#include "editor/dialogs/ObjectDialogs.h"

#include "editor/dialogs/properties/ShapeDlg.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/plan/PlanTool.h"
#include "editor/view/DrawView.h"

namespace {

// A change of an object of the page is an undo step; one that is still being drawn has none yet.
template <class Change>
bool commit(CDrawView &view, CDrawObj &object, const Change &change)
{
    Transaction step(&object == view.GetUnderConstruction() ? nullptr : &view);
    object.Invalidate(&view);
    change();
    object.SetDocModified();
    step.commit();
    return true;
}

bool chooseFigure(CDrawView &view, CDrawShape &shape)
{
    CShapeDlg dialog(shape.GetGlyph() ? shape.GetGlyph()->code : 0, &view);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    return commit(view, shape, [&] { shape.SetGlyph(*CreateShapeOutline(dialog.GetSelected())); });
}

bool enterThickness(CDrawView &view, CHousingObj &wall)
{
    const double scale = wall.GetScaleDenominator();
    CMeasurePolyDlg dialog(CMeasurePolyDlg::Mode::WallThickness, scale, &view);
    dialog.SetLength(wall.GetWallThickness() / scale);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const double thickness = dialog.GetLength() * scale;
    if (auto *tool = static_cast<CHousingTool *>(view.Tools().FindTool(ToolId::Wall)))
        tool->SetThickness(thickness); // the next walls match
    return commit(view, wall, [&] { wall.SetWallThickness(thickness); });
}

bool addParallelLine(CDrawView &view, CMeasurePoly &figure, int side)
{
    CMeasurePolyDlg dialog(CMeasurePolyDlg::Mode::ParallelLine, figure.GetScaleDenominator(), &view);
    if (side < 0 || dialog.exec() != QDialog::Accepted || dialog.GetLength() <= 0)
        return false;
    return commit(view, figure, [&] { figure.AddParallelLine(side, dialog.GetLength()); });
}

} // namespace

bool EditObjectSpecially(CDrawView &view, CDrawObj &object, QPoint at)
{
    if (auto *shape = dynamic_cast<CDrawShape *>(&object))
        return chooseFigure(view, *shape);
    if (auto *housing = dynamic_cast<CHousingObj *>(&object))
        return enterThickness(view, *housing);
    if (auto *figure = dynamic_cast<CMeasurePoly *>(&object))
        return addParallelLine(view, *figure, figure->SideAt(at, &view));
    return false;
}
