#include "editor/view/ButtonTool.h"
#include "editor/view/CalloutTool.h"
#include "editor/view/ConnectTool.h"
#include "editor/view/DrawTool.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"
#include "editor/view/LeaderTool.h"
#include "editor/view/MeasureLineTool.h"
#include "editor/view/ParallelLines.h"
#include "editor/view/PictureTool.h"
#include "editor/view/PlanTool.h"
#include "editor/view/PolyTool.h"
#include "editor/view/RectTool.h"
#include "editor/view/SelectTool.h"
#include "editor/view/TableTool.h"
#include "editor/view/TextBoxTool.h"

using namespace Qt::StringLiterals;

namespace {

struct ToolName
{
    ToolId id;
    const char16_t *name;
};
constexpr ToolName toolNames[] = {
    {ToolId::Line, u"直線ツール"},
    {ToolId::Rectangle, u"四角形ツール"},
    {ToolId::RoundRect, u"角丸四角形ツール"},
    {ToolId::Ellipse, u"楕円ツール"},
    {ToolId::LeaderLine, u"引出線ツール"},
    {ToolId::TextFrame, u"レイアウト枠ツール"},
    {ToolId::TextBox, u"テキストボックスツール"},
    {ToolId::Picture, u"画像ツール"},
    {ToolId::ScalePicture, u"縮尺画像ツール"},
    {ToolId::Part, u"部品ツール"},
    {ToolId::Drawing, u"DXFツール"},
    {ToolId::DiscPart, u"Lumivoxツール"},
    {ToolId::ArtText, u"アートテキストツール"},
    {ToolId::RegisteredShape, u"登録図形ツール"},
    {ToolId::Sector, u"扇形ツール"},
    {ToolId::Arc, u"円弧ツール"},
    {ToolId::CornerLine, u"折れ線ツール"},
    {ToolId::RegularPolygon, u"正多角形ツール"},
    {ToolId::Arrow, u"矢印ツール"},
    {ToolId::ArrowUp, u"上矢印ツール"},
    {ToolId::ArrowDown, u"下矢印ツール"},
    {ToolId::ArrowLeft, u"左矢印ツール"},
    {ToolId::ArrowRight, u"右矢印ツール"},
    {ToolId::Star, u"星形ツール"},
    {ToolId::Parallelogram, u"平行四辺形ツール"},
    {ToolId::Trapezoid, u"台形ツール"},
    {ToolId::Diamond, u"ひし形ツール"},
    {ToolId::Triangle, u"二等辺三角形ツール"},
    {ToolId::RightTriangle, u"直角三角形ツール"},
    {ToolId(38), u"角丸吹き出しツール"},
    {ToolId(39), u"雲形吹き出しツール"},
    {ToolId(40), u"線吹き出し１ツール"},
    {ToolId(41), u"線吹き出し２ツール"},
    {ToolId(42), u"線吹き出し３ツール"},
    {ToolId(43), u"楕円吹き出しツール"},
    {ToolId::ImageCallout1, u"直角画像吹き出し１ツール"},
    {ToolId::ImageCallout2, u"直角画像吹き出し２ツール"},
    {ToolId::TotalTable, u"集計ツール"},
    {ToolId::ListTable, u"一覧ツール"},
    {ToolId::Hand, u"ハンドツール"},
    {ToolId::Zoom, u"ズームツール"},
    {ToolId::Select, u"選択ツール"},
    {ToolId::Freehand, u"フリーハンドツール"},
    {ToolId::Polyline, u"連続線ツール"},
    {ToolId::Polygon, u"多角形ツール"},
    {ToolId::Curve, u"曲線ツール"},
    {ToolId::MetaData, u"メタデータツール"},
    {ToolId::SlideShow, u"スライドショーツール"},
    {ToolId::Movie, u"動画ツール"},
    {ToolId::Sound, u"音声ツール"},
    {ToolId::Disc, u"CDツール"},
};

} // namespace

QString CDrawTool::GetToolName() const
{
    if (m_id >= ToolId::FirstButton && m_id <= ToolId::LastButton)
        return u"動作設定ボタンツール"_s;
    for (const ToolName &row : toolNames) {
        if (row.id == m_id)
            return QString::fromUtf16(row.name);
    }
    return {};
}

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
    m_tools.push_back(std::make_unique<CTableTool>(ToolId::TotalTable));
    m_tools.push_back(std::make_unique<CTableTool>(ToolId::ListTable));
    for (int id = int(ToolId::FirstButton); id <= int(ToolId::LastButton); ++id)
        m_tools.push_back(std::make_unique<CButtonTool>(ToolId(id)));
    for (int id = int(ToolId::FirstConnector); id <= int(ToolId::LastConnector); ++id)
        m_tools.push_back(std::make_unique<CConnectTool>(ToolId(id)));
    m_tools.push_back(std::make_unique<CMeasurePolyTool>());
    m_tools.push_back(std::make_unique<CHousingTool>());
    m_tools.push_back(std::make_unique<CMeasureLineTool>());
    m_tools.push_back(std::make_unique<CParallelTool>());
    m_current = m_tools.front().get();
}

ToolBox::~ToolBox() = default;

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
    GiveUp();
    m_current = tool;
    emit toolChanged(id);
}

void ToolBox::WorkIn(CDrawView &view)
{
    if (&view != m_view)
        GiveUp();
    m_view = &view;
}

void ToolBox::GiveUp()
{
    if (m_view && m_current->IsBusy())
        m_current->OnCancel(*m_view);
}

void ToolBox::Forget(const CDrawView &view)
{
    if (m_view == &view)
        m_view = nullptr;
}
