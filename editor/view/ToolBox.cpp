/*
 * Holds the drawing tools and decides which one the pointer works with. It remembers the view in
 * which the current tool works and ends that work before another tool or view takes over. Ending
 * first lets a busy tool finish, then cancels what is still busy. Without a view from WorkIn, End,
 * GiveUp and Cancel touch no tool.
 */
#include "editor/document/MultiDoc.h"
#include "editor/view/CalloutTool.h"
#include "editor/view/ConnectTool.h"
#include "editor/view/DrawTool.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"
#include "editor/view/KeyColorTool.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/PolyTool.h"
#include "editor/view/RectTool.h"
#include "editor/view/SelectTool.h"
#include "editor/view/TextBoxTool.h"

void CDrawTool::OnRButtonDown(CDrawView &view, const ToolEvent &)
{
    // The last point goes first; only when there is none to take back is the work cancelled.
    if (TakePointBack(view))
        return;
    OnCancel(view);
    view.Tools().SetCurrent(ToolId::Select);
}

ToolBox::ToolBox()
{
    m_tools.push_back(std::make_unique<CSelectTool>());
    m_tools.push_back(std::make_unique<CHandTool>());
    m_tools.push_back(std::make_unique<CZoomTool>());
    for (const ShapeTool &shape : ShapeTools())
        m_tools.push_back(std::make_unique<CRectTool>(shape));
    for (const int id : {Cmd::Polygon, Cmd::Freehand, Cmd::Curve, Cmd::Polyline})
        m_tools.push_back(std::make_unique<CPolyTool>(id));
    m_tools.push_back(std::make_unique<CTextBoxTool>());
    m_tools.push_back(std::make_unique<CTextFrameTool>());
    for (const auto &[id, kind] : {std::pair{Cmd::RoundedCallout, CalloutKind::Rounded},
                                   {Cmd::CloudCallout, CalloutKind::Cloud},
                                   {Cmd::LineCallout1, CalloutKind::Line1},
                                   {Cmd::LineCallout2, CalloutKind::Line2},
                                   {Cmd::LineCallout3, CalloutKind::Line3},
                                   {Cmd::EllipseCallout, CalloutKind::Ellipse}})
        m_tools.push_back(std::make_unique<CCalloutTool>(id, kind));
    for (const auto &[id, style] : {std::pair{Cmd::LineConnector, CConnectObj::Style::Straight},
                                    {Cmd::LeaderConnector, CConnectObj::Style::Leader},
                                    {Cmd::ElbowConnector, CConnectObj::Style::Hook}})
        m_tools.push_back(std::make_unique<CConnectTool>(id, style));
    m_tools.push_back(std::make_unique<CLeaderTool>());
    m_tools.push_back(std::make_unique<CKeyColorTool>());
    // The selection tool was added first. The pointer survives later additions, because the vector
    // moves the owners and not the tools.
    m_current = m_tools.front().get();
}

ToolBox::~ToolBox() = default;

void ToolBox::Add(std::unique_ptr<CDrawTool> tool)
{
    m_tools.push_back(std::move(tool));
}

CDrawTool *ToolBox::FindTool(int id) const
{
    // The first match wins, so a tool added later under an id already taken isn't found.
    const auto tool = std::ranges::find_if(m_tools, [id](const auto &t) { return t->GetId() == id; });
    return tool == m_tools.end() ? nullptr : tool->get();
}

void ToolBox::SetCurrent(int id)
{
    CDrawTool *tool = FindTool(id);
    if (!tool || tool == m_current)
        return;
    End();
    if (tool == m_current) // what ended has chosen it
        return;
    m_current = tool;
    // Sent after the assignment, so that listeners who ask for the current tool get the new one.
    emit toolChanged(id);
}

void ToolBox::WorkIn(CDrawView &view)
{
    // Ends the work while m_view still names the view where it began.
    if (&view != m_view)
        End();
    m_view = &view;
}

void ToolBox::End()
{
    if (m_view && m_current->IsBusy())
        m_current->OnEndEditing(*m_view);
    GiveUp();
}

void ToolBox::GiveUp()
{
    if (m_view && m_current->IsBusy())
        m_current->OnCancel(*m_view);
}

void ToolBox::Cancel()
{
    // Finishes the object, then undoes it only if that wrote a step: a revision going from 7 to 8
    // is undone, while at an unchanged 7 undo would take back earlier work.
    if (m_view && m_current->IsBusy() && m_view->GetUnderConstruction()) {
        const CUndoDataPool &steps = m_view->GetBoard().Undo();
        const quint64 before = steps.Revision();
        m_current->OnEndEditing(*m_view);
        if (steps.Revision() != before)
            m_view->OnEditUndo();
    }
    GiveUp();
}

void ToolBox::Forget(const CDrawView &view)
{
    if (m_view == &view)
        m_view = nullptr;
}
