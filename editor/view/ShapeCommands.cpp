#include "editor/commands/Cmd.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/DrawShape.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/drawobj/Transaction.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/ShapeTools.h"

// Drawing shapes, and editing the outline of one selected figure.

namespace {

std::unique_ptr<CDrawObj> MakeRegisteredShape(const Rect &place, CDrawDoc *page, ObjectKind)
{
    auto figure = std::make_unique<CDrawShape>(place, page);
    figure->SetGlyph(*CreateShapeOutline(0));
    return figure;
}

std::unique_ptr<CDrawObj> MakePartOfEllipse(const Rect &place, CDrawDoc *page, ObjectKind kind)
{
    auto figure = std::make_unique<CDrawRect>(place, page, kind);
    OpenWholeEllipse(*figure);
    return figure;
}

constexpr ShapeTool shapeTools[] = {
    {ToolId::Line, Cmd::Line, ObjectKind::Line, ShapeTool::Gesture::Line},
    {ToolId::LeaderLine, Cmd::LeaderLine, ObjectKind::OldLeaderLine, ShapeTool::Gesture::Line},
    {ToolId::CornerLine, Cmd::CornerLine, ObjectKind::CornerLine, ShapeTool::Gesture::Line},
    {.tool = ToolId::Arc, .command = Cmd::Arc, .kind = ObjectKind::Arc, .make = MakePartOfEllipse},
    {ToolId::RegularPolygon, Cmd::RegularPolygon, ObjectKind::RegularPolygon},
    {ToolId::Arrow, 0, ObjectKind::Arrow},
    {ToolId::ImageCallout1, Cmd::PictureCallout1, ObjectKind::ImageCallout1},
    {ToolId::ImageCallout2, Cmd::PictureCallout2, ObjectKind::ImageCallout2},
    {.tool = ToolId::Rectangle, .command = Cmd::Rectangle, .kind = ObjectKind::Rectangle, .figure = true},
    {.tool = ToolId::RoundRect, .command = Cmd::RoundedRectangle, .kind = ObjectKind::RoundRect, .figure = true},
    {.tool = ToolId::Ellipse, .command = Cmd::Ellipse, .kind = ObjectKind::Ellipse, .figure = true},
    {.tool = ToolId::Sector,
     .command = Cmd::Sector,
     .kind = ObjectKind::Sector,
     .figure = true,
     .make = MakePartOfEllipse},
    {.tool = ToolId::Star, .command = Cmd::Star, .kind = ObjectKind::Star, .figure = true},
    {.tool = ToolId::Parallelogram, .command = Cmd::Parallelogram, .kind = ObjectKind::Parallelogram, .figure = true},
    {.tool = ToolId::Trapezoid, .command = Cmd::Trapezoid, .kind = ObjectKind::Trapezoid, .figure = true},
    {.tool = ToolId::Diamond, .command = Cmd::Diamond, .kind = ObjectKind::Diamond, .figure = true},
    {.tool = ToolId::Triangle, .command = Cmd::Triangle, .kind = ObjectKind::Triangle, .figure = true},
    {.tool = ToolId::RightTriangle, .command = Cmd::RightTriangle, .kind = ObjectKind::RightTriangle, .figure = true},
    {ToolId::ArrowUp, Cmd::UpArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Up, 270},
    {ToolId::ArrowDown, Cmd::DownArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Down, 90},
    {ToolId::ArrowLeft, Cmd::LeftArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Left, 180},
    {ToolId::ArrowRight, Cmd::RightArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Right, 0},
    {.tool = ToolId::RegisteredShape,
     .command = Cmd::RegisteredShape,
     .kind = ObjectKind::RegisteredShape,
     .clicked = {50, 50},
     .make = MakeRegisteredShape},
    {.tool = ToolId::Pillar, .command = 0, .kind = ObjectKind::HousingRect, .make = MakeShape<CHousingObj>},
    {.tool = ToolId::Fitting,
     .command = 0,
     .kind = ObjectKind::Fitting,
     .clicked = {90, 90},
     .make = MakeShape<CHousingObj>},
};

constexpr auto Single = SelectedAs<CDrawObj>;

// Figures with an outline of their own can be opened and closed.
CDrawRect *FreeShape(CDrawObj *object)
{
    auto *shape = dynamic_cast<CDrawRect *>(object);
    return shape && shape->HasFreeOutline() && shape->GetFreeOutline().Count() > 2 ? shape : nullptr;
}

void ToggleClosed(CDrawView &view)
{
    if (auto *figure = dynamic_cast<CDrawPoly *>(Single(view)))
        return figure->ToggleClosed(&view);
    CDrawRect *shape = FreeShape(Single(view));
    CPathDiagram outline = shape->GetPathDiagram();
    outline.ToggleClosed();
    shape->SetFreeOutline(outline);
    shape->SetDocModified();
}

constexpr auto RegisteredShape = SelectedAs<CDrawShape>;

// Polygons and shapes become registered ones; these, and connectors, become plain shapes.
void ConvertRegisteredShape(CDrawView &view)
{
    CDrawObj *object = Single(view);
    std::unique_ptr<CDrawObj> other = CDrawShape::FromObject(*object, view.GetDocument());
    if (!other)
        other = ConvertToShape(*object, view.GetDocument());
    if (!other) {
        view.ShowMessage(QStringLiteral("未サポートです。"));
        return;
    }
    Transaction change(view);
    ReplaceObject(*object, std::move(other), &view);
    change.commit();
}

} // namespace

void OpenWholeEllipse(CDrawRect &figure)
{
    ShapeValues values = figure.GetShapeValues();
    if (values.sectorStart != values.sectorEnd)
        return;
    values.sectorEnd = figure.GetKind() == ObjectKind::Arc ? QPoint(-50, 500) : QPoint(500, 1050); // on the left, below
    figure.SetShapeValues(values);
}

std::span<const ShapeTool> ShapeTools()
{
    return shapeTools;
}

void BindShapeCommands(const CommandBinder &binder)
{
    binder.Bind(
        Cmd::EditPoints,
        [](CDrawView &view) {
            view.Tools().SetCurrent(ToolId::Select);
            if (view.Points().Figure())
                view.Points().End();
            else
                view.Points().Begin();
        },
        [](CDrawView &view) {
            const bool edits = view.Points().Figure();
            return CommandState{edits || view.Points().CanBegin(), edits};
        });
    binder.BindChange(Cmd::ToggleOutlineClosed, ToggleClosed, [](CDrawView &view) {
        CDrawObj *object = Single(view);
        return object && object->GetDragMode() == DragMode::Resize &&
               (dynamic_cast<CDrawPoly *>(object) || FreeShape(object));
    });
    binder.Bind(
        Cmd::ChooseRegisteredShape, [](CDrawView &view) { RegisteredShape(view)->EditContent(&view); },
        RegisteredShape);
    for (const auto &[command, direction] : {std::pair{Cmd::FlipRegisteredShapeHorizontal, 1},
                                             {Cmd::FlipRegisteredShapeVertical, 0},
                                             {Cmd::RotateRegisteredShape, 2}})
        binder.BindChange(
            command,
            [direction = direction](CDrawView &view) { RegisteredShape(view)->ApplyTextDirection(direction, &view); },
            RegisteredShape);
    binder.Bind(Cmd::ConvertToRegisteredShape, ConvertRegisteredShape, Single);
}
