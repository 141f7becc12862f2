/*
 * Lists the tools that draw shapes in one table, and binds the commands that edit the outline of
 * one selected figure. ShapeTools hands out the table; the make of a row builds the figure for a
 * given place. BindShapeCommands pairs handlers with state functions. Handlers that take the
 * selected figure use it without testing it for null, so they count on the state function beside
 * them having found one: the casts of both have to be kept alike.
 */
#include "editor/commands/Cmd.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/DrawShape.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/drawobj/Transaction.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/ShapeTools.h"

// Drawing shapes, and editing the outline of one selected figure.

namespace {

// The kind is taken only to fit the signature of ShapeTool::make. The outline is dereferenced at
// once, so entry 0 has to exist.
std::unique_ptr<CDrawObj> MakeRegisteredShape(const Rect &place, CDrawDoc *page, ObjectKind)
{
    auto figure = std::make_unique<CDrawShape>(place, page);
    figure->SetGlyph(*CreateShapeOutline(0));
    return figure;
}

std::unique_ptr<CDrawObj> MakePartOfEllipse(const Rect &place, CDrawDoc *page, ObjectKind kind)
{
    // The kind goes in before OpenWholeEllipse, which reads it back to choose where the sector
    // ends.
    auto figure = std::make_unique<CDrawRect>(place, page, kind);
    OpenWholeEllipse(*figure);
    return figure;
}

// ShapeTool::make is a plain function pointer and cannot carry a value with it, so each action
// gets a function of its own.
template <int action>
std::unique_ptr<CDrawObj> MakeButton(const Rect &place, CDrawDoc *page, ObjectKind)
{
    auto button = std::make_unique<CHyperLinkImgBtn>(place, page);
    button->SetAction(action);
    return button;
}

template <int action>
constexpr ShapeTool Button(int command)
{
    return {.command = command, .kind = ObjectKind::LinkButton, .clicked = {300, 150}, .make = MakeButton<action>};
}

// Rows without field names follow the order of the fields in ShapeTool, so a field put in between
// would shift their values. A row that gives no make gets MakeShape<CDrawRect>. The angles of the
// arrows run clockwise from the right: right 0, down 90, left 180, up 270.
constexpr ShapeTool shapeTools[] = {
    {Cmd::Line, ObjectKind::Line, ShapeTool::Gesture::Line},
    {Cmd::LeaderLine, ObjectKind::OldLeaderLine, ShapeTool::Gesture::Line},
    {Cmd::CornerLine, ObjectKind::CornerLine, ShapeTool::Gesture::Line},
    {.command = Cmd::Arc, .kind = ObjectKind::Arc, .make = MakePartOfEllipse},
    {Cmd::RegularPolygon, ObjectKind::RegularPolygon},
    {Cmd::PictureCallout1, ObjectKind::ImageCallout1},
    {Cmd::PictureCallout2, ObjectKind::ImageCallout2},
    {.command = Cmd::Rectangle, .kind = ObjectKind::Rectangle, .figure = true},
    {.command = Cmd::RoundedRectangle, .kind = ObjectKind::RoundRect, .figure = true},
    {.command = Cmd::Ellipse, .kind = ObjectKind::Ellipse, .figure = true},
    {.command = Cmd::Sector, .kind = ObjectKind::Sector, .figure = true, .make = MakePartOfEllipse},
    {.command = Cmd::Star, .kind = ObjectKind::Star, .figure = true},
    {.command = Cmd::Parallelogram, .kind = ObjectKind::Parallelogram, .figure = true},
    {.command = Cmd::Trapezoid, .kind = ObjectKind::Trapezoid, .figure = true},
    {.command = Cmd::Diamond, .kind = ObjectKind::Diamond, .figure = true},
    {.command = Cmd::Triangle, .kind = ObjectKind::Triangle, .figure = true},
    {.command = Cmd::RightTriangle, .kind = ObjectKind::RightTriangle, .figure = true},
    {Cmd::UpArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Up, 270},
    {Cmd::DownArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Down, 90},
    {Cmd::LeftArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Left, 180},
    {Cmd::RightArrow, ObjectKind::Arrow, ShapeTool::Gesture::Box, true, ArrowDirection::Right, 0},
    {.command = Cmd::RegisteredShape,
     .kind = ObjectKind::RegisteredShape,
     .clicked = {50, 50},
     .make = MakeRegisteredShape},
    Button<PageTarget::Next>(Cmd::NextPageButton),
    Button<PageTarget::Previous>(Cmd::PreviousPageButton),
    Button<PageTarget::First>(Cmd::FirstPageButton),
    Button<PageTarget::Last>(Cmd::LastPageButton),
    Button<PageTarget::Home>(Cmd::BackToStartButton),
    Button<PageTarget::Help>(Cmd::HelpButton),
    Button<PageTarget::Information>(Cmd::InformationButton),
    Button<PageTarget::Document>(Cmd::DocumentButton),
    Button<PageTarget::Sound>(Cmd::SoundButton),
    Button<PageTarget::Video>(Cmd::VideoButton),
    Button<PageTarget::LastShown>(Cmd::LastSlideButton),
};

constexpr auto Single = SelectedAs<CDrawObj>;

// Figures with an outline of their own can be opened and closed.
CDrawRect *FreeShape(CDrawObj *object)
{
    // The cast gives null for a null object too, so an empty selection needs no test of its own.
    // An outline of 2 points fails here, one of 3 passes.
    auto *shape = dynamic_cast<CDrawRect *>(object);
    return shape && shape->HasFreeOutline() && shape->GetFreeOutline().Count() > 2 ? shape : nullptr;
}

void ToggleClosed(CDrawView &view)
{
    if (auto *figure = dynamic_cast<CDrawPoly *>(Single(view)))
        return figure->ToggleClosed(&view);
    CDrawRect *shape = FreeShape(Single(view));
    // A copy: the change reaches the figure only through SetFreeOutline. That shape is not null
    // rests on the state test bound with this command.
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
        other = object->ConvertToShape(view.GetDocument());
    if (!other) {
        view.ShowMessage(QStringLiteral("未サポートです。"));
        return;
    }
    // Opened only once there is a replacement, so an object that neither way can convert never
    // starts a transaction.
    Transaction change(view);
    ReplaceObject(*object, std::move(other), &view);
    change.commit();
}

} // namespace

void OpenWholeEllipse(CDrawRect &figure)
{
    ShapeValues values = figure.GetShapeValues();
    // Handles that differ already show a part and stay as they are. Otherwise only the end moves.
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
            // While points are edited the first value holds whatever CanBegin says, so that the
            // same command can end the editing.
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
    // Only the first entry names std::pair; it gives the type for the other two. The direction is
    // copied into the lambda, which stays in use after the list of the loop is gone.
    for (const auto &[command, direction] : {std::pair{Cmd::FlipRegisteredShapeHorizontal, 1},
                                             {Cmd::FlipRegisteredShapeVertical, 0},
                                             {Cmd::RotateRegisteredShape, 2}})
        binder.BindChange(
            command,
            [direction = direction](CDrawView &view) { RegisteredShape(view)->ApplyTextDirection(direction, &view); },
            RegisteredShape);
    binder.Bind(Cmd::ConvertToRegisteredShape, ConvertRegisteredShape, Single);
}
