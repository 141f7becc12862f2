#include "editor/document/MultiDoc.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/DrawShape.h"
#include "editor/view/CommandBinder.h"

// Editing the outline of one selected figure.

namespace {

CDrawObj *Single(const CDrawView &view)
{
    CDrawObj *object = view.GetSingleSelection();
    return object && object->IsEditable() ? object : nullptr;
}

bool HasEditablePoints(const CDrawView &view)
{
    CDrawObj *object = Single(view);
    if (const auto *shape = dynamic_cast<const CDrawRect *>(object))
        return shape->GetClasses() == ObjectClasses() && ConvertToPolygon(*shape, nullptr);
    return dynamic_cast<CDrawPoly *>(object) != nullptr;
}

// Shapes become figures with points of their own first.
void SwitchPointEditing(CDrawView &view)
{
    CDrawObj *object = Single(view);
    if (const auto *shape = dynamic_cast<const CDrawRect *>(object)) {
        view.PushUndo();
        object = ReplaceObject(*object, ConvertToPolygon(*shape, view.GetDocument()), &view);
    }
    if (auto *figure = dynamic_cast<CDrawPoly *>(object)) {
        figure->SetEditingPoints(!figure->IsEditingPoints());
        view.Select(figure);
    }
    view.Tools().SetCurrent(ToolId::Select);
    view.viewport()->update();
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
    view.PushUndo();
    ReplaceObject(*object, std::move(other), &view);
}

} // namespace

void BindShapeCommands(const CommandBinder &binder)
{
    binder.Bind(33087, SwitchPointEditing, [](CDrawView &view) {
        const auto *figure = dynamic_cast<const CDrawPoly *>(view.GetSingleSelection());
        return CommandState{HasEditablePoints(view), figure && figure->IsEditingPoints()};
    });
    binder.BindChange(
        33134,
        [](CDrawView &view) {
            if (auto *figure = dynamic_cast<CDrawPoly *>(Single(view)))
                figure->ToggleClosed(&view);
        },
        [](CDrawView &view) { return CommandState{dynamic_cast<CDrawPoly *>(Single(view)) != nullptr}; });
    binder.Bind(
        32919, [](CDrawView &view) { RegisteredShape(view)->EditContent(&view); }, HasRegisteredShape);
    for (const auto &[command, direction] : {std::pair{32920, 1}, {32921, 0}, {32922, 2}})
        binder.BindChange(
            command,
            [direction = direction](CDrawView &view) { RegisteredShape(view)->ApplyTextDirection(direction, &view); },
            HasRegisteredShape);
    binder.Bind(32923, ConvertRegisteredShape, [](CDrawView &view) { return CommandState{Single(view) != nullptr}; });
}
