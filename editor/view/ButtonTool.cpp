#include "editor/view/ButtonTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/show/HyperLinkBtnObj.h"
#include "editor/view/DrawView.h"

namespace {
constexpr double clickPixels = 3; // a shorter drag is a click
constexpr QSize usualSize(300, 150);
} // namespace

int CButtonTool::GetAction() const
{
    constexpr int actions[] = {10000, 10001, 10002, 10003, 10005, 10006, 10007, 10008, 10009, 10010, 10011};
    return actions[int(GetId()) - int(ToolId::FirstButton)];
}

void CButtonTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    m_down = view.SnapPoint(event.at);
    m_downClient = event.client;
    m_busy = true;
    auto button = std::make_unique<CHyperLinkImgBtn>(Rect(m_down, QSize(10, 10)), view.GetDocument());
    button->InitDefaults(view.GetBoard().DefaultAttributes());
    button->SetAction(GetAction());
    view.SetUnderConstruction(std::move(button));
}

void CButtonTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    CDrawObj *button = view.GetUnderConstruction();
    if (!m_busy || !button)
        return;
    QPoint by = view.SnapPoint(event.at) - m_down;
    if (event.modifiers & Qt::ShiftModifier) {
        const int side = std::max(std::abs(by.x()), std::abs(by.y()));
        by = {by.x() < 0 ? -side : side, by.y() < 0 ? -side : side};
    }
    button->SetPosition(Rect(m_down, QSize(by.x(), by.y())).normalized());
    view.viewport()->update();
}

void CButtonTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    CDrawObj *button = view.GetUnderConstruction();
    if (!m_busy || !button)
        return;
    m_busy = false;
    if ((event.client - m_downClient).manhattanLength() <= clickPixels)
        button->SetPosition(Rect(m_down, usualSize));
    view.Tools().SetCurrent(ToolId::Select); // first: the button may open a dialog
    view.PlaceUnderConstruction(event.at);
}

void CButtonTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    view.SetUnderConstruction(nullptr);
}
