/*
 * Chooses a dialog by the object's dynamic type and applies its answer. Each helper runs its
 * dialog first and touches the object only inside ChangeObject after acceptance, so cancelling
 * leaves it as it was. The result tells the caller whether something was changed.
 */
#include "editor/dialogs/ObjectDialogs.h"

#include "editor/dialogs/properties/ShapeDlg.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasurePoly.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/plan/PlanTool.h"
#include "editor/view/CommandBinder.h"

namespace {

bool chooseFigure(CDrawView &view, CDrawShape &shape)
{
    // A shape that has no figure yet opens the dialog with code 0.
    CShapeDlg dialog(shape.GetGlyph() ? shape.GetGlyph()->code : 0, &view);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    ChangeObject(view, shape, [&] { shape.SetGlyph(*CreateShapeOutline(dialog.GetSelected())); });
    return true;
}

bool enterThickness(CDrawView &view, CHousingObj &wall)
{
    // The dialog's length is the wall's thickness divided by the scale: at 1/100 a thickness of
    // 1500 goes in as 15, and 15 comes back as 1500.
    const double scale = wall.GetScaleDenominator();
    CMeasurePolyDlg dialog(CMeasurePolyDlg::Mode::WallThickness, scale, &view);
    dialog.SetLength(wall.GetWallThickness() / scale);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    const double thickness = dialog.GetLength() * scale;
    if (auto *tool = static_cast<CHousingTool *>(view.Tools().FindTool(ToolId::Wall)))
        tool->SetThickness(thickness); // the next walls match
    ChangeObject(view, wall, [&] { wall.SetWallThickness(thickness); });
    return true;
}

bool addParallelLine(CDrawView &view, CMeasurePoly &figure, int side)
{
    CMeasurePolyDlg dialog(CMeasurePolyDlg::Mode::ParallelLine, figure.GetScaleDenominator(), &view);
    // A negative side means that the point hit none. It is tested first, so the dialog is not even
    // shown then.
    if (side < 0 || dialog.exec() != QDialog::Accepted || dialog.GetLength() <= 0)
        return false;
    ChangeObject(view, figure, [&] { figure.AddParallelLine(side, dialog.GetLength()); });
    return true;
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
