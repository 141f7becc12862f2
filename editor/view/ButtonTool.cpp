/*
 * Makes a link button where the mouse goes down, with the page action that belongs to the tool's
 * id. Dragging then stretches it from that point, and a mere click gives it the usual size.
 */
#include "editor/view/ButtonTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/DrawView.h"

namespace {

constexpr QSize usualSize(300, 150);

int actionOf(ToolId tool)
{
    // The tool ids from FirstButton on must run in the order of this table: FirstButton + 2 gives
    // PageTarget::First.
    constexpr int actions[] = {PageTarget::Next,  PageTarget::Previous, PageTarget::First,       PageTarget::Last,
                               PageTarget::Home,  PageTarget::Help,     PageTarget::Information, PageTarget::Document,
                               PageTarget::Sound, PageTarget::Video,    PageTarget::LastShown};
    return actions[int(tool) - int(ToolId::FirstButton)];
}

} // namespace

std::unique_ptr<CDrawObj> CButtonTool::MakeObject(const CDrawView &view, QPoint at) const
{
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(at, QSize(10, 10)), view.GetDocument());
    button->InitDefaults(view.GetBoard().DefaultAttributes());
    button->SetAction(actionOf(GetId()));
    return button;
}

void CButtonTool::DragTo(CDrawView &, CDrawObj &button, QPoint to, bool shift) const
{
    const QPoint by = (shift ? SquareEnd(to) : to) - Start();
    // A drag to the left or upwards gives negative sizes, which normalized() turns into a proper
    // rectangle.
    button.SetPosition(Rect(Start(), QSize(by.x(), by.y())).normalized());
}

bool CButtonTool::Complete(CDrawView &, CDrawObj &button, QPointF, bool click) const
{
    if (click)
        button.SetPosition(Rect(Start(), usualSize));
    return true;
}
