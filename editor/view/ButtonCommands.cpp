#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/CommandBinder.h"

// Making link buttons and giving them another form.

namespace {

CHyperLinkBtnObj *SelectedButton(const CDrawView &view)
{
    auto *button = dynamic_cast<CHyperLinkBtnObj *>(view.GetSingleSelection());
    return button && button->IsEditable() ? button : nullptr;
}

} // namespace

void BindButtonCommands(const CommandBinder &binder)
{
    constexpr int tools[] = {33444, 33443, 33445, 33446, 33447, 33450, 33451, 33452, 33453, 33454, 33455};
    for (int i = 0; i < int(std::size(tools)); ++i)
        binder.Bind(tools[i], [i](CDrawView &view) { view.Tools().SetCurrent(ToolId(int(ToolId::FirstButton) + i)); });

    constexpr int firstShape = 36617;
    for (int shape = 0; shape <= CHyperLinkBtnObj::LastShape; ++shape) {
        binder.BindChange(
            firstShape + shape,
            [shape](CDrawView &view) {
                CHyperLinkBtnObj *button = SelectedButton(view);
                button->Invalidate(&view);
                button->SetShape(shape);
                button->Invalidate(&view);
                button->SetDocModified();
            },
            [shape](CDrawView &view) {
                const CHyperLinkBtnObj *button = SelectedButton(view);
                return CommandState{button != nullptr, button && button->GetShape() == shape};
            });
    }
}
