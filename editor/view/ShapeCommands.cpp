#include "editor/commands/Cmd.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/DrawShape.h"
#include "editor/drawobj/Transaction.h"
#include "editor/view/CommandBinder.h"

// Editing the outline of one selected figure.

namespace {

CDrawObj *Single(const CDrawView &view)
{
    CDrawObj *object = view.GetSingleSelection();
    return object && object->IsEditable() ? object : nullptr;
}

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

CDrawShape *RegisteredShape(const CDrawView &view)
{
    return dynamic_cast<CDrawShape *>(Single(view));
}

CommandState HasRegisteredShape(CDrawView &view)
{
    return {RegisteredShape(view) != nullptr};
}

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
        return CommandState{object && object->GetDragMode() == DragMode::Resize &&
                            (dynamic_cast<CDrawPoly *>(object) || FreeShape(object))};
    });
    binder.Bind(
        Cmd::ChooseRegisteredShape, [](CDrawView &view) { RegisteredShape(view)->EditContent(&view); },
        HasRegisteredShape);
    for (const auto &[command, direction] : {std::pair{Cmd::FlipRegisteredShapeHorizontal, 1},
                                             {Cmd::FlipRegisteredShapeVertical, 0},
                                             {Cmd::RotateRegisteredShape, 2}})
        binder.BindChange(
            command,
            [direction = direction](CDrawView &view) { RegisteredShape(view)->ApplyTextDirection(direction, &view); },
            HasRegisteredShape);
    binder.Bind(Cmd::ConvertToRegisteredShape, ConvertRegisteredShape,
                [](CDrawView &view) { return CommandState{Single(view) != nullptr}; });
}
