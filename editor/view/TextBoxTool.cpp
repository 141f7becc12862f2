/*
 * Turns a press, drag and release into a rectangle and has the derived tool make its object there.
 * The base class keeps the drag's state and draws the frame; an empty rectangle tells Make that it
 * was a click. The text tool then types into text already there or makes a new box, while the
 * frame tool falls back on the user's usual size.
 */
#include "editor/view/TextBoxTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/HandTool.h"

namespace {

constexpr int leastDrag = 50; // board units; a shorter drag is a click

// What was clicked near an edge lies wholly on the paper.
void MoveOntoPage(CDrawObj &object)
{
    const Rect r = object.GetPositionRef().normalized();
    // Room left for the top left corner: on paper 2100 wide, a box of 600 at 1800 moves to 1500.
    // For an object larger than the paper the room is negative; it is raised to 0, as std::clamp
    // needs ordered limits, and the object starts at the edge.
    const QSize room = object.GetDocument()->GetExtent() - r.size();
    object.SetPosition(
        Rect({std::clamp(r.left, 0, std::max(room.width(), 0)), std::clamp(r.top, 0, std::max(room.height(), 0))},
             r.size()));
}

} // namespace

void CBoxTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    view.ClearSelection();
    // The snapped start is for a drag, while the frame keeps the raw one, from which the way is
    // measured and to which a click returns.
    m_down = view.SnapPoint(event.at);
    m_frame = QRectF(event.at, event.at);
    m_busy = true;
    view.BeginDrag({});
}

void CBoxTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    m_frame.setBottomRight(event.at);
    view.viewport()->update();
}

void CBoxTool::OnLButtonUp(CDrawView &view, const ToolEvent &event)
{
    if (!m_busy)
        return;
    const QPointF way = event.at - m_frame.topLeft();
    // Either direction is enough, but exactly 50 is still a click.
    const bool dragged = std::max(std::abs(way.x()), std::abs(way.y())) > leastDrag;
    const QPoint from = dragged ? m_down : ToPlace(m_frame.topLeft()); // a click tells exactly where the text goes
    const QPoint to = dragged ? view.SnapPoint(event.at) : from;
    const Rect place = Rect(from.x(), from.y(), to.x(), to.y()).normalized();
    // Clears the frame, so the rectangle must be worked out before. The tool is idle again by the
    // time Make runs.
    OnCancel(view);
    view.Tools().SetCurrent(ToolId::Select);
    Make(view, place, event.at);
}

void CBoxTool::OnCancel(CDrawView &view)
{
    m_busy = false;
    m_frame = {};
    view.EndDrag();
}

void CBoxTool::Paint(QPainter &painter, const CDrawView &view) const
{
    // A drag may go up or to the left, so the frame is put in order before it is mapped to the
    // window.
    if (m_busy)
        DrawTrackerRect(painter, view.Transform().matrix().mapRect(m_frame.normalized()));
}

QString CBoxTool::GetPrompt() const
{
    return QStringLiteral("クリックした位置から入力します。ドラッグすると、その幅で折り返します");
}

void CTextBoxTool::Make(CDrawView &view, const Rect &place, QPoint at)
{
    // A click on letters means these, not new ones on top of them.
    CDrawObj *present = place.isEmpty() ? view.ObjectAt(at) : nullptr;
    if (present && present->IsEditable() && present->HitTestText(at)) {
        view.Select(present);
        view.TypeInto(*present, at);
        return;
    }
    auto box = std::make_unique<CDrawEdit>(place, view.GetDocument());
    // Taken and reset in one step. A click into existing text has returned before this, so the
    // chosen direction still waits for the next new box.
    box->SetDirection(std::exchange(m_direction, TextDirection::Horizontal));
    box->SetNewText(true);
    box->InitDefaults(view.GetBoard().DefaultAttributes());
    if (place.isEmpty())
        MoveOntoPage(*box);
    view.PutIntoPage(std::move(box), at);
}

void CTextFrameTool::Make(CDrawView &view, const Rect &place, QPoint at)
{
    const CProfileInfo &defaults = view.GetBoard().DefaultAttributes();
    const QSize usual(int(defaults.textFrame.width * 10), int(defaults.textFrame.height * 10));
    auto made = std::make_unique<CTextGuideBox>(place.isEmpty() ? Rect(place.topLeft(), usual) : place,
                                                view.GetDocument());
    made->InitDefaults(defaults);
    if (place.isEmpty())
        MoveOntoPage(*made);
    // Remembered before ownership moves on; it is used only if the page took the frame.
    CTextGuideBox *frame = made.get();
    if (view.PutIntoPage(std::move(made), at))
        frame->BeginTextEdit(&view);
}
