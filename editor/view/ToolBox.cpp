#include "editor/document/MultiDoc.h"
#include "editor/view/ButtonTool.h"
#include "editor/view/CalloutTool.h"
#include "editor/view/ConnectTool.h"
#include "editor/view/DrawTool.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"
#include "editor/view/KeyColorTool.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/PictureTool.h"
#include "editor/view/PolyTool.h"
#include "editor/view/RectTool.h"
#include "editor/view/SelectTool.h"
#include "editor/view/TableTool.h"
#include "editor/view/TextBoxTool.h"

void CDrawTool::OnRButtonDown(CDrawView &view, const ToolEvent &)
{
    OnCancel(view);
    view.Tools().SetCurrent(ToolId::Select);
}

ToolBox::ToolBox()
{
    m_tools.push_back(std::make_unique<CSelectTool>());
    m_tools.push_back(std::make_unique<CHandTool>());
    m_tools.push_back(std::make_unique<CZoomTool>());
    for (const ToolId id : CRectTool::Served())
        m_tools.push_back(std::make_unique<CRectTool>(id));
    m_tools.push_back(std::make_unique<CPictureTool>(ToolId::Picture));
    for (const ToolId id : {ToolId::Polygon, ToolId::Freehand, ToolId::Curve, ToolId::Polyline})
        m_tools.push_back(std::make_unique<CPolyTool>(id));
    m_tools.push_back(std::make_unique<CTextBoxTool>());
    m_tools.push_back(std::make_unique<CTextFrameTool>());
    for (int id = int(ToolId::FirstCallout); id <= int(ToolId::LastCallout); ++id)
        m_tools.push_back(std::make_unique<CCalloutTool>(ToolId(id)));
    m_tools.push_back(std::make_unique<CLeaderTool>());
    m_tools.push_back(std::make_unique<CKeyColorTool>());
    m_tools.push_back(std::make_unique<CTableTool>(ToolId::TotalTable));
    m_tools.push_back(std::make_unique<CTableTool>(ToolId::ListTable));
    for (int id = int(ToolId::FirstButton); id <= int(ToolId::LastButton); ++id)
        m_tools.push_back(std::make_unique<CButtonTool>(ToolId(id)));
    for (int id = int(ToolId::FirstConnector); id <= int(ToolId::LastConnector); ++id)
        m_tools.push_back(std::make_unique<CConnectTool>(ToolId(id)));
    m_current = m_tools.front().get();
}

ToolBox::~ToolBox() = default;

void ToolBox::Add(std::unique_ptr<CDrawTool> tool)
{
    m_tools.push_back(std::move(tool));
}

CDrawTool *ToolBox::FindTool(ToolId id) const
{
    const auto tool = std::find_if(m_tools.begin(), m_tools.end(), [id](const auto &t) { return t->GetId() == id; });
    return tool == m_tools.end() ? nullptr : tool->get();
}

void ToolBox::SetCurrent(ToolId id)
{
    CDrawTool *tool = FindTool(id);
    if (!tool || tool == m_current)
        return;
    End();
    if (tool == m_current) // what ended has chosen it
        return;
    m_current = tool;
    emit toolChanged(id);
}

void ToolBox::WorkIn(CDrawView &view)
{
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
