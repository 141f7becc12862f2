/*
 * Adds the plan tools to a toolbox and ties the plan commands to them. A building part is chosen
 * from a list, which makes the matching tool current and, for walls, first sets the form. The
 * handlers cast what FindTool returns to a fixed class, so AddPlanTools has to have filled the
 * toolbox before a command runs.
 */
#include "editor/plan/PlanCommands.h"

#include "editor/commands/Cmd.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/plan/MeasureLineTool.h"
#include "editor/plan/ParallelLines.h"
#include "editor/plan/PlanDialogs.h"
#include "editor/plan/PlanTool.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/RectTool.h"

namespace {

struct BuildingPart
{
    const char16_t *name;
    int tool;
    int form = 0; // of walls
};
// The row number is also the index in the list dialog. The four wall rows share one tool and
// differ only in the form.
constexpr BuildingPart buildingParts[] = {
    {u"壁(矩形配置)", ToolId::Wall, CHousingObj::AroundRoom},
    {u"壁(連続配置)", ToolId::Wall, CHousingObj::Continuous},
    {u"壁(単独配置)", ToolId::Wall, CHousingObj::Single},
    {u"壁(単独R配置)", ToolId::Wall, CHousingObj::Curved},
    {u"柱", ToolId::Pillar},
    {u"建具", ToolId::Fitting},
    {u"寸法線", ToolId::DimensionLine},
};

void ChooseBuildingPart(CDrawView &view)
{
    QStringList names;
    for (const BuildingPart &part : buildingParts)
        names.append(QString::fromUtf16(part.name));
    // Kept between calls as the row to offer next time; a cancelled dialog leaves it as it was.
    static int lastChosen = 0; // walls and windows come in series
    CSelectListDlg dialog(names, lastChosen, &view);
    if (dialog.exec() != QDialog::Accepted || dialog.GetSelected() < 0)
        return;
    lastChosen = dialog.GetSelected();
    const BuildingPart &part = buildingParts[lastChosen];
    // The one wall tool keeps its form, so it is set on each choice, or the previous form would be
    // drawn again.
    if (part.tool == ToolId::Wall)
        static_cast<CHousingTool *>(view.Tools().FindTool(ToolId::Wall))->SetForm(part.form);
    view.Tools().SetCurrent(part.tool);
}

// Pillars and fittings need no tool class of their own: both are a CRectTool making a CHousingObj,
// told apart by command and kind.
constexpr ShapeTool pillar{
    .command = ToolId::Pillar, .kind = ObjectKind::HousingRect, .clicked = {12, 12}, .make = MakeShape<CHousingObj>};
constexpr ShapeTool fitting{
    .command = ToolId::Fitting, .kind = ObjectKind::Fitting, .clicked = {90, 90}, .make = MakeShape<CHousingObj>};

} // namespace

void AddPlanTools(ToolBox &tools)
{
    tools.Add(std::make_unique<CMeasurePolyTool>());
    tools.Add(std::make_unique<CHousingTool>());
    tools.Add(std::make_unique<CMeasureLineTool>());
    tools.Add(std::make_unique<CParallelTool>());
    tools.Add(std::make_unique<CRectTool>(pillar));
    tools.Add(std::make_unique<CRectTool>(fitting));
}

void BindPlanCommands(const CommandBinder &binder)
{
    binder.Bind(Cmd::BuildingPart, ChooseBuildingPart);
    binder.Bind(Cmd::ParallelLines, CreateParallelLines, LineToCopy);
    binder.Bind(
        Cmd::ParallelLineByPoints,
        [](CDrawView &view) {
            auto *tool = static_cast<CParallelTool *>(view.Tools().FindTool(Cmd::ParallelLineByPoints));
            // Needs a selected line, as the result of LineToCopy is used directly. The tool gets
            // the id and not the pointer.
            tool->SetLine(LineToCopy(view)->GetId());
            view.Tools().SetCurrent(Cmd::ParallelLineByPoints);
        },
        LineToCopy);
}
