#include "editor/view/RectTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/image/PlanScale.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int startSize = 10; // board units of an object that was just begun

// Never so small that it cannot be seen.
int atLeast(int length)
{
    return length < 0 ? std::min(length, -startSize) : std::max(length, startSize);
}

// They are as large as they really are on the plan where they are put.
bool isBuildingPart(ObjectKind kind)
{
    return kind == ObjectKind::Fitting || kind == ObjectKind::HousingRect;
}

// Windows come in series, and so do doors: a new one is like the last one of its page.
quint16 kindOfNextFitting(const CDrawDoc &page)
{
    const CDrawObjList &objects = page.GetObjects();
    const auto last = std::find_if(objects.crbegin(), objects.crend(),
                                   [](const CDrawObj *object) { return object->GetKind() == ObjectKind::Fitting; });
    return last == objects.crend() ? 0 : (*last)->GetKindWord();
}

} // namespace

std::unique_ptr<CDrawObj> CRectTool::MakeObject(const CDrawView &view, QPoint at) const
{
    std::unique_ptr<CDrawObj> object = m_shape.make(Rect(at, {startSize, startSize}), view.GetDocument(), m_shape.kind);
    object->InitDefaults(view.GetBoard().DefaultAttributes());
    object->SetKindWord(m_shape.kind == ObjectKind::Fitting ? kindOfNextFitting(*view.GetDocument())
                                                            : quint16(m_shape.direction));
    if (isBuildingPart(m_shape.kind))
        object->SetScaleDenominator(PlanScaleAt(*view.GetDocument(), at));
    return object;
}

void CRectTool::DragTo(CDrawView &, CDrawObj &object, QPoint to, bool shift) const
{
    const QPoint from = Start();
    if (m_shape.gesture == ShapeTool::Gesture::Line) {
        if (shift)
            to = SnapPointToAngleStep(to, from);
        object.SetPosition(Rect(from.x(), from.y(), to.x(), to.y()));
        return;
    }
    const QPoint by = (shift || object.IsScaled() ? SquareEnd(to) : to) - from;
    Rect place = Rect(from, QSize(atLeast(by.x()), atLeast(by.y()))).normalized();
    if (m_shape.angle == 90 || m_shape.angle == 270) {
        // The object is turned about its middle: its own box is the drawn one on its side.
        const QPoint middle = place.center();
        const int w = place.height(), h = place.width();
        place = Rect({middle.x() - w / 2, middle.y() - h / 2}, {w, h});
    }
    object.SetPosition(place);
    object.SetAngle(m_shape.angle);
}

bool CRectTool::Complete(CDrawView &view, CDrawObj &object, QPointF, bool click) const
{
    const QSize clicked = m_shape.clicked * (100 / object.GetScaleDenominator());
    if (click && clicked.isEmpty())
        return false;
    if (click) {
        const QPoint at = m_shape.kind == ObjectKind::Fitting ? Pressed() : Start(); // in the wall that was clicked
        const QPoint middle(clicked.width() / 2, clicked.height() / 2);
        object.SetPosition(Rect(isBuildingPart(m_shape.kind) ? at - middle : at, clicked));
    }
    if (!click && m_shape.kind == ObjectKind::Fitting) { // along a wall, which seldom lies on the grid
        const Rect &drawn = object.GetPositionRef();
        const QPoint off = Pressed() - Start();
        object.SetPosition(drawn.translated(drawn.width() > drawn.height() ? QPoint(0, off.y()) : QPoint(off.x(), 0)));
        object.SetScaleDenominator(PlanScaleAt(*view.GetDocument(), drawn.topLeft(), drawn.size())); // begun outside
    }
    // Some kinds ask what they shall be.
    return !object.GetPositionRef().size().isNull() && object.AcceptNewContent(&view);
}

QString CRectTool::GetPrompt() const
{
    if (!m_shape.clicked.isEmpty())
        return u"クリックで置くか、ドラッグで描きます（Shift: 縦横同じ長さ）"_s;
    return m_shape.gesture == ShapeTool::Gesture::Line ? u"ドラッグで線を引きます（Shift: 15度ごと）"_s
                                                       : u"ドラッグで描きます（Shift: 縦横同じ長さ）"_s;
}
