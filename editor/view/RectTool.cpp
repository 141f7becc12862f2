#include "editor/view/RectTool.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/RegisteredShapes.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int startSize = 10; // board units of an object that was just begun

enum class Gesture { Box, Line };

struct Shape
{
    ToolId tool;
    ObjectKind kind;
    Gesture gesture = Gesture::Box;
    ArrowDirection direction = ArrowDirection::Right;
    double angle = 0;
    QSize clicked = {}; // the size that a plain click makes; none: nothing
};
constexpr Shape shapes[] = {
    {ToolId::Line, ObjectKind::Line, Gesture::Line},
    {ToolId::Rectangle, ObjectKind::Rectangle},
    {ToolId::RoundRect, ObjectKind::RoundRect},
    {ToolId::Ellipse, ObjectKind::Ellipse},
    {ToolId::LeaderLine, ObjectKind::OldLeaderLine, Gesture::Line},
    {ToolId::Sector, ObjectKind::Sector},
    {ToolId::Arc, ObjectKind::Arc},
    {ToolId::CornerLine, ObjectKind::CornerLine, Gesture::Line},
    {ToolId::RegularPolygon, ObjectKind::RegularPolygon},
    {ToolId::Arrow, ObjectKind::Arrow},
    {ToolId::ArrowUp, ObjectKind::Arrow, Gesture::Box, ArrowDirection::Up, 270},
    {ToolId::ArrowDown, ObjectKind::Arrow, Gesture::Box, ArrowDirection::Down, 90},
    {ToolId::ArrowLeft, ObjectKind::Arrow, Gesture::Box, ArrowDirection::Left, 180},
    {ToolId::ArrowRight, ObjectKind::Arrow, Gesture::Box, ArrowDirection::Right, 0},
    {ToolId::Star, ObjectKind::Star},
    {ToolId::Parallelogram, ObjectKind::Parallelogram},
    {ToolId::Trapezoid, ObjectKind::Trapezoid},
    {ToolId::Diamond, ObjectKind::Diamond},
    {ToolId::Triangle, ObjectKind::Triangle},
    {ToolId::RightTriangle, ObjectKind::RightTriangle},
    {ToolId::ImageCallout1, ObjectKind::ImageCallout1},
    {ToolId::ImageCallout2, ObjectKind::ImageCallout2},
    {.tool = ToolId::RegisteredShape, .kind = ObjectKind::RegisteredShape, .clicked = {50, 50}},
    {.tool = ToolId::Pillar, .kind = ObjectKind::HousingRect},
    {.tool = ToolId::Fitting, .kind = ObjectKind::Fitting, .clicked = {90, 90}},
};

const Shape *shapeOf(ToolId id)
{
    const auto row = std::find_if(std::begin(shapes), std::end(shapes), [id](const Shape &s) { return s.tool == id; });
    return row == std::end(shapes) ? nullptr : row;
}

std::unique_ptr<CDrawObj> makeObject(const Shape &shape, const Rect &place, CDrawDoc *page)
{
    if (shape.kind == ObjectKind::HousingRect || shape.kind == ObjectKind::Fitting)
        return std::make_unique<CHousingObj>(place, page, shape.kind);
    if (shape.kind != ObjectKind::RegisteredShape)
        return std::make_unique<CDrawRect>(place, page, shape.kind);
    auto figure = std::make_unique<CDrawShape>(place, page);
    figure->SetGlyph(*CreateShapeOutline(0));
    return figure;
}

// Never so small that it cannot be seen.
int atLeast(int length)
{
    return length < 0 ? std::min(length, -startSize) : std::max(length, startSize);
}

} // namespace

std::span<const ToolId> CRectTool::Served()
{
    static const std::vector<ToolId> ids = [] {
        std::vector<ToolId> ids;
        for (const Shape &shape : shapes)
            ids.push_back(shape.tool);
        return ids;
    }();
    return ids;
}

std::unique_ptr<CDrawObj> CRectTool::MakeObject(const CDrawView &view, QPoint at) const
{
    const Shape &shape = *shapeOf(GetId());
    std::unique_ptr<CDrawObj> object = makeObject(shape, Rect(at, {startSize, startSize}), view.GetDocument());
    object->InitDefaults(view.GetBoard().DefaultAttributes());
    object->SetKindWord(quint16(shape.direction));
    return object;
}

void CRectTool::DragTo(CDrawView &, CDrawObj &object, QPoint to, bool shift) const
{
    const Shape &shape = *shapeOf(GetId());
    const QPoint from = Start();
    if (shape.gesture == Gesture::Line) {
        if (shift)
            to = SnapPointToAngleStep(to, from);
        object.SetPosition(Rect(from.x(), from.y(), to.x(), to.y()));
        return;
    }
    const QPoint by = (shift || object.IsScaled() ? SquareEnd(to) : to) - from;
    Rect place = Rect(from, QSize(atLeast(by.x()), atLeast(by.y()))).normalized();
    if (shape.angle == 90 || shape.angle == 270) {
        // The object is turned about its middle: its own box is the drawn one on its side.
        const QPoint middle = place.center();
        const int w = place.height(), h = place.width();
        place = Rect({middle.x() - w / 2, middle.y() - h / 2}, {w, h});
    }
    object.SetPosition(place);
    object.SetAngle(shape.angle);
}

bool CRectTool::Complete(CDrawView &view, CDrawObj &object, QPointF, bool click) const
{
    const QSize clicked = shapeOf(GetId())->clicked;
    if (click && clicked.isEmpty())
        return false;
    if (click)
        object.SetPosition(Rect(Start(), clicked));
    // Some kinds ask what they shall be.
    return !object.GetPositionRef().size().isNull() && object.AcceptNewContent(&view);
}

QString CRectTool::GetPrompt() const
{
    return shapeOf(GetId())->gesture == Gesture::Line ? u"ドラッグで線を引きます（Shift: 15度ごと）"_s
                                                      : u"ドラッグで描きます（Shift: 縦横同じ長さ）"_s;
}
