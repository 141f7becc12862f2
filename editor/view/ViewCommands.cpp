#include "editor/view/ViewCommands.h"

#include "editor/document/MultiDoc.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/PictureTool.h"
#include "editor/view/TableTool.h"
#include "editor/view/TextBoxTool.h"

namespace {

struct ToolCommand
{
    int command;
    ToolId tool;
    bool deselects = false;
};
constexpr ToolCommand toolCommands[] = {
    {32771, ToolId::Line},
    {32772, ToolId::Rectangle},
    {32773, ToolId::RoundRect},
    {32774, ToolId::Ellipse},
    {32782, ToolId::Polygon, true},
    {32807, ToolId::Freehand, true},
    {32829, ToolId::LeaderLine},
    {33081, ToolId::Sector},
    {33083, ToolId::Arc},
    {33090, ToolId::Curve, true},
    {33089, ToolId::CornerLine},
    {33086, ToolId::RegularPolygon},
    {33095, ToolId::ArrowUp},
    {33093, ToolId::ArrowDown},
    {33094, ToolId::ArrowLeft},
    {33092, ToolId::ArrowRight},
    {33157, ToolId::Star},
    {33159, ToolId::Parallelogram},
    {33160, ToolId::Trapezoid},
    {33161, ToolId::Diamond},
    {33162, ToolId::Triangle},
    {33163, ToolId::RightTriangle},
    {33133, ToolId::Polyline, true},
    {32783, ToolId::FirstCallout},
    {33272, ToolId(39)},
    {33273, ToolId(40)},
    {33274, ToolId(41)},
    {33277, ToolId(42)},
    {33278, ToolId::LastCallout},
    {33337, ToolId::ImageCallout1},
    {33340, ToolId::ImageCallout2},
    {36609, ToolId::RegisteredShape},
    {33519, ToolId::MeasurePolygon, true},
    {36393, ToolId::FirstConnector},
    {36394, ToolId(67)},
    {36395, ToolId::LastConnector},
};

constexpr int cancel = 32768, typing = 32826, movingPoints = 33087, undo = 57643, redo = 57644;

// Commands that only show another part of the page, or whose values the bars set while one goes on.
constexpr int besideEditing[] = {cancel, undo,  redo,  32789, 33198, 33199, 33204, 33322, 32907, 33118, 33119, 33245,
                                 33246,  33249, 36277, 36265, 36262, 33297, 33262, 33260, 36263, 36264, 33251, 33252};
// Commands that mean the text while one is edited.
constexpr int ofText[] = {57632, 57634, 57635, 57637, 57642, 33253, 33254, 33255,
                          33256, 33257, 33258, 36407, 36408, 36409, typing};
constexpr int ofPoints[] = {57632, movingPoints};

template <size_t size>
bool Has(const int (&ids)[size], int id)
{
    return std::find(std::begin(ids), std::end(ids), id) != std::end(ids);
}

// Ends what is going on before a command that it would disturb. False: with that the command has done its work.
bool EndWorkFor(CDrawView &view, int id)
{
    if (view.IsToolHeld()) {
        view.GiveUpTool(); // the pointer must not hold what the command changes
        return id != undo;
    }
    if (Has(besideEditing, id))
        return true;
    if (view.GetEditedObject() && !Has(ofText, id)) {
        view.EndTyping();
        return id != movingPoints;
    }
    if (view.Points().Figure() && !Has(ofPoints, id)) {
        view.Points().End();
        return id != typing;
    }
    return true;
}

void BindTools(CommandRegistry &commands, ToolBox &tools, const ActiveView &view)
{
    for (const ToolCommand &row : toolCommands) {
        if (!tools.FindTool(row.tool))
            continue;
        commands.bind(
            row.command,
            [row, &tools, view] {
                if (row.deselects)
                    view()->ClearSelection();
                tools.SetCurrent(row.tool);
            },
            [row, &tools, view] {
                return CommandState{view() != nullptr, tools.CurrentId() == row.tool};
            });
    }
    QObject::connect(&tools, &ToolBox::toolChanged, &commands, &CommandRegistry::refresh);

    commands.bind(
        33123, [&tools] { tools.SetCurrent(ToolId::Select); },
        [&tools, view] {
            return CommandState{view() != nullptr, tools.CurrentId() == ToolId::Select};
        });
    for (const auto &[command, tool] : {std::pair{33119, ToolId::Hand}, {33118, ToolId::Zoom}, {32907, ToolId::Zoom}}) {
        commands.bind(
            command, [tool = tool, &tools] { tools.SetCurrent(tools.CurrentId() == tool ? ToolId::Select : tool); },
            [tool = tool, &tools, view] {
                return CommandState{view() != nullptr, tools.CurrentId() == tool};
            });
    }
    for (const auto &[command, direction] :
         {std::pair{36601, TextDirection::Horizontal}, {36602, TextDirection::VerticalRightToLeft}}) {
        auto *tool = static_cast<CTextBoxTool *>(tools.FindTool(ToolId::TextBox));
        commands.bind(
            command,
            [tool, direction = direction, &tools] {
                tool->SetDirection(direction);
                tools.SetCurrent(ToolId::TextBox);
            },
            [tool, direction = direction, &tools, view] {
                return CommandState{view() != nullptr,
                                    tools.CurrentId() == ToolId::TextBox && tool->GetDirection() == direction};
            });
    }
}

} // namespace

void BindViewCommands(CommandRegistry &commands, ToolBox &tools, const ActiveView &view)
{
    commands.setGuard([view](int id) { return !view() || EndWorkFor(*view(), id); });
    BindTools(commands, tools, view);
    commands.bind(
        32768,
        [&tools, view] {
            tools.GiveUp(); // it may have begun in another window
            tools.Current().OnCancel(*view());
            view()->EndEditing();
            view()->CloseOpenGroups();
            tools.SetCurrent(ToolId::Select);
        },
        [view] { return CommandState{view() != nullptr}; });

    const CommandBinder binder(commands, view);
    binder.Bind(
        57643, [](CDrawView &v) { v.OnEditUndo(); },
        [](CDrawView &v) { return CommandState{v.GetBoard().Undo().CanUndo()}; });
    binder.Bind(
        57644, [](CDrawView &v) { v.OnEditRedo(); },
        [](CDrawView &v) { return CommandState{v.GetBoard().Undo().CanRedo()}; });
    binder.Bind(
        32826,
        [](CDrawView &v) {
            // Types into what is selected; ends typing; else makes a new box.
            CDrawObj *object = v.GetSingleSelection();
            if (v.GetEditedObject())
                v.EndEditing();
            else if (!object || !object->IsEditable() || !object->StartInPlaceEdit(&v) ||
                     !(object->IsEditing() || object->IsTextObject())) // pictures and others have no text
                v.Tools().SetCurrent(ToolId::TextBox);
            v.viewport()->update();
        },
        [](CDrawView &v) {
            return CommandState{true, v.Tools().CurrentId() == ToolId::TextBox};
        });
    binder.Bind(36614, [](CDrawView &v) { AskAndInsertFiles(v, v.VisibleMiddle()); });
    binder.Bind(
        32823, [](CDrawView &v) { v.Tools().SetCurrent(ToolId::TextFrame); },
        [](CDrawView &v) { return CommandState{v.GetSelection().isEmpty()}; });
    binder.Bind(36535, AddLeader, [](CDrawView &v) { return CommandState{GetFrameForLeader(v) != nullptr}; });
    binder.Bind(33341, [](CDrawView &v) { AddTablePages(v, ToolId::TotalTable); });
    binder.Bind(33343, [](CDrawView &v) { AddTablePages(v, ToolId::ListTable); });
    BindEditCommands(binder);
    BindGroupCommands(binder);
    BindArrangeCommands(binder);
    BindFlagCommands(binder);
    BindTransformCommands(binder);
    BindShapeCommands(binder);
    BindPlanCommands(binder);
    BindTextCommands(binder);
    BindButtonCommands(binder);
    BindPictureCommands(binder);
    BindOptionCommands(binder);
    BindDisplayCommands(binder);
}
