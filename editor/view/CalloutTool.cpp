/*
 * Makes a callout of the tool's kind, pulls its lower right handle along with the pointer and
 * accepts the result only if it was dragged right and down.
 */
#include "editor/view/CalloutTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

std::unique_ptr<CDrawObj> CCalloutTool::MakeObject(const CDrawView &view, QPoint at) const
{
    auto callout = MakeCallout(m_kind, at, view.GetDocument());
    callout->InitDefaults(view.GetBoard().DefaultAttributes());
    return callout;
}

void CCalloutTool::DragTo(CDrawView &view, CDrawObj &callout, QPoint to, bool shift) const
{
    // Shift squares the callout except where it has leader options. The cast relies on the object
    // being the one from MakeObject.
    const bool square = shift && !static_cast<const CDrawBalloon &>(callout).HasLeaderOptions();
    callout.TrackHandle(Handle::BottomRight, square ? SquareEnd(to) : to, &view);
}

bool CCalloutTool::Complete(CDrawView &, CDrawObj &, QPointF dragged, bool click) const
{
    // A drag straight along one axis still passes, since zero is allowed.
    return !click && dragged.x() >= 0 && dragged.y() >= 0;
}

QString CCalloutTool::GetPrompt() const
{
    const bool line = m_kind == CalloutKind::Line1 || m_kind == CalloutKind::Line2 || m_kind == CalloutKind::Line3;
    return line ? u"引出線の先から右下へドラッグします"_s : u"右下へドラッグして吹き出しを描きます"_s;
}
