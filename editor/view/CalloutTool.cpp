#include "editor/view/CalloutTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/text/DrawBalloon.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

CalloutKind kindOf(ToolId tool)
{
    constexpr CalloutKind kinds[] = {CalloutKind::Rounded, CalloutKind::Cloud, CalloutKind::Line1,
                                     CalloutKind::Line2,   CalloutKind::Line3, CalloutKind::Ellipse};
    return kinds[int(tool) - int(ToolId::FirstCallout)];
}

} // namespace

std::unique_ptr<CDrawObj> CCalloutTool::MakeObject(const CDrawView &view, QPoint at) const
{
    auto callout = MakeCallout(kindOf(GetId()), at, view.GetDocument());
    callout->InitDefaults(view.GetBoard().DefaultAttributes());
    return callout;
}

void CCalloutTool::DragTo(CDrawView &view, CDrawObj &callout, QPoint to, bool shift) const
{
    const bool square = shift && !static_cast<const CDrawBalloon &>(callout).HasLeaderOptions();
    callout.TrackHandle(Handle::BottomRight, square ? SquareEnd(to) : to, &view);
}

bool CCalloutTool::Complete(CDrawView &, CDrawObj &, QPointF dragged, bool click) const
{
    return !click && dragged.x() >= 0 && dragged.y() >= 0;
}

QString CCalloutTool::GetPrompt() const
{
    const CalloutKind kind = kindOf(GetId());
    const bool line = kind == CalloutKind::Line1 || kind == CalloutKind::Line2 || kind == CalloutKind::Line3;
    return line ? u"引出線の先から右下へドラッグします"_s : u"右下へドラッグして吹き出しを描きます"_s;
}
