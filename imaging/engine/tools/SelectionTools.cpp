/*
 * Turns pointer and key input into selections, layer moves, free transforms and page crops. The
 * drag tools remember the state at the press and work out each move from it, so rounding and
 * snapping do not add up along the drag. Changes to the page go through the image manager inside
 * an undoable step, either one opened with begin() and closed with finish(), or one wrapped by
 * change(). Transform holds its step open over several drags, while crop keeps a mere rectangle
 * until it is applied. selectionTools() at the end builds the tools with the options they read
 * back by name.
 */
#include "imaging/engine/Compose.h"
#include "imaging/engine/tools/HandleBox.h"
#include "imaging/engine/tools/ToolParts.h"
#include "imaging/filters/Region.h"
#include "platform/Geometry.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Shift adds, Alt subtracts, both intersect; else the tool's own choice.
MaskOp operationOf(const ParamValues &options, Qt::KeyboardModifiers modifiers)
{
    // The chosen option's index is cast straight to MaskOp, so the order of choices in
    // selectionTools() has to match that enum.
    const bool add = modifiers & Qt::ShiftModifier, subtract = modifiers & Qt::AltModifier;
    return add && subtract ? MaskOp::Intersect
           : add           ? MaskOp::Add
           : subtract      ? MaskOp::Subtract
                           : MaskOp(options.whole(u"op"_s));
}

// Paints the shape as a grey mask just large enough for it and hands that over with its place on
// the page. Coverage at smooth or feathered edges becomes partial selection.
void select(ToolContext &context, const QPainterPath &shape, const ParamValues &options, MaskOp op)
{
    const double feather = options.number(u"feather"_s);
    // Room for the blur to fade out beyond the shape: a feather of 5 widens the box by 11 pixels
    // on each side, no feather by 1 for the smoothed edge.
    const int margin = int(2 * feather) + 1;
    const QRect page(QPoint(), context.engine.images.GetPageInfo(context.page).size);
    const QRect area = shape.boundingRect().toAlignedRect().adjusted(-margin, -margin, margin, margin) & page;
    if (area.isEmpty()) {
        // Replacing with a shape that lies wholly off the page comes to selecting nothing.
        if (op == MaskOp::Replace)
            Need(context.engine.images.EnableSelection(context.page, false));
        return;
    }
    QImage selected(area.size(), QImage::Format_Grayscale8);
    selected.fill(0);
    QPainter painter(&selected);
    painter.setRenderHint(QPainter::Antialiasing, options.flag(u"antialias"_s));
    // Shifts page coordinates so that the area's top left corner falls on pixel (0, 0) of the
    // mask.
    painter.translate(-area.topLeft());
    painter.fillPath(shape, Qt::white);
    // The painter has to let go of the image before it is read and replaced below.
    painter.end();
    if (feather > 0)
        selected = feathered(selected, feather);
    Need(context.engine.images.SetSelection(context.page, area.topLeft(), selected, op));
}

// Rectangle, ellipse and lasso are applied when the button is released; a polygon gathers clicks
// and waits for a separate apply(). The outline shown while drawing and the shape selected both
// come from overlay().
class SelectTool : public PointsTool
{
public:
    enum Kind { Rectangle, Ellipse, Polygon, Lasso };
    SelectTool(const Caption &name, const QList<ParamSpec> &specs, Kind kind)
        : PointsTool(name, specs, kind == Polygon), m_kind(kind)
    {}

    void press(ToolContext &context, const ToolEvent &event) override
    {
        // The modifiers of the first press settle the mode for the whole shape, so keys held at
        // later polygon clicks do not alter it.
        if (m_points.isEmpty())
            m_modifiers = event.modifiers;
        PointsTool::press(context, event);
    }
    void move(ToolContext &, const ToolEvent &event) override
    {
        if (!isDragged())
            return;
        // A box needs just its start and the current point, so the former end is dropped; the
        // lasso keeps its whole trail.
        if (m_kind != Lasso)
            m_points.resize(1);
        // Shift pressed at the start means adding; pressed later, equal sides.
        const bool equal = m_kind != Lasso && event.modifiers & Qt::ShiftModifier && !(m_modifiers & Qt::ShiftModifier);
        m_points.append(equal ? constrained(m_points.first(), event.at, false) : event.at);
    }
    void release(ToolContext &context, const ToolEvent &) override
    {
        if (m_kind != Polygon)
            apply(context);
    }
    void apply(ToolContext &context) override
    {
        // Has to be read before the points are cleared, as overlay() builds the path from them.
        const QPainterPath shape = overlay();
        // A shape under one pixel wide or high counts as a click, and so does a lone point, whose
        // path is empty.
        const bool click = shape.boundingRect().width() < 1 || shape.boundingRect().height() < 1;
        const ParamValues values = options(context);
        const MaskOp op = operationOf(values, m_modifiers);
        m_points.clear();
        CQXImageManager &images = context.engine.images;
        // A click has work to do just when it can drop an existing selection. Returning here keeps
        // an empty step from being recorded.
        if (click && (op != MaskOp::Replace || !images.IsSelectionEnable(context.page)))
            return;
        change(context, [&] {
            images.FixFloatLayerAutoUpdate(context.page);
            click ? Need(images.EnableSelection(context.page, false)) : select(context, shape, values, op);
            images.NotifyMaskUpdate(context.page, 0);
        });
    }
    bool key(ToolContext &, int key, Qt::KeyboardModifiers) override
    {
        if (key != Qt::Key_Backspace || m_kind != Polygon || m_points.isEmpty())
            return false;
        // Takes back the latest corner of an unfinished polygon. Other keys, or a polygon without
        // points, are reported as not handled.
        m_points.removeLast();
        return true;
    }
    bool snaps() const override { return m_kind != Lasso; }
    QPainterPath overlay() const override
    {
        QPainterPath path;
        if (m_points.size() < 2)
            return path;
        // Normalized so that the drag may run in either direction: from (50, 40) to (10, 20) gives
        // a box at (10, 20), 40 wide and 20 high.
        const QRectF box = QRectF(m_points.first(), m_points.last()).normalized();
        if (m_kind == Rectangle)
            path.addRect(QRectF(box.topLeft().toPoint(), box.bottomRight().toPoint())); // whole pixels
        else if (m_kind == Ellipse)
            path.addEllipse(box);
        else
            path.addPolygon(m_points), path.closeSubpath();
        return path;
    }

private:
    Kind m_kind;
    Qt::KeyboardModifiers m_modifiers;
};

// Selects by colour with a single press: compose a picture, mark the pixels similar to the clicked
// one, optionally keep those connected to it, then combine the result with the selection.
class WandTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &context, const ToolEvent &event) override
    {
        CQXImageManager &images = context.engine.images;
        const ParamValues values = options(context);
        // Rounded down, not cut off: -0.5 becomes -1 and falls outside the page, where a plain
        // cast would give 0 and accept it.
        const QPoint at(int(std::floor(event.at.x())), int(std::floor(event.at.y())));
        // Checked before begin(), so a press beside the page opens no step.
        if (!QRect(QPoint(), images.GetPageInfo(context.page).size).contains(at))
            return;
        begin(context);
        images.FixFloatLayerAutoUpdate(context.page);
        // Taken after the call above, so the colours are read from the page as that call leaves
        // it.
        const PageSnapshot page = images.Snapshot(context.page);
        const PixelType type = page->hasLayers() ? page->pixelType() : PixelType::Rgba8;
        const LayerId target = images.GetPageTargetLayer(context.page).layer;
        // Starts with all that is visible. The target layer alone takes its place unless the
        // option asks for all layers, the target is a mask, or no layer is found.
        ComposeStack seen = visibleStack(*page);
        if (const Layer *layer = page->find(target); layer && !layer->isMask() && !values.flag(u"allLayers"_s))
            seen = {{{layer, nullptr}}, nullptr, page.data()};
        // Composed over the whole page, so page coordinates serve directly as pixel coordinates,
        // and the mask below can be set at the origin.
        const QImage picture = composeImage(seen, page->rect(), type);
        QImage area = similarTo(picture, picture.pixelColor(at), values.whole(u"tolerance"_s));
        if (values.flag(u"contiguous"_s))
            area = connectedTo(area, at);
        Need(images.SetSelection(context.page, {}, area, operationOf(values, event.modifiers)));
        images.NotifyMaskUpdate(context.page, 0);
        finish();
    }
};

// Moves what is selected, else the layer with all that is linked to it.
class MoveTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &context, const ToolEvent &event) override
    {
        CQXImageManager &images = context.engine.images;
        begin(context);
        // The layer under the pointer is made active before grab() asks which layer moves. With a
        // float present the pick is skipped, so the float stays the thing that is moved.
        if (options(context).flag(u"pickLayer"_s) && !images.IsFloatEnable(context.page))
            if (const QList<int> there = images.PickupLayerAtPoint(context.page, event.at.toPoint()); !there.isEmpty())
                Need(images.SetActiveLayer(context.page, there.first()));
        grab(context);
        m_from = event.at;
        m_moved = {};
    }
    void move(ToolContext &context, const ToolEvent &event) override
    {
        if (!open())
            return;
        const QPointF to = event.modifiers & Qt::ShiftModifier ? constrained(m_from, event.at, true) : event.at;
        // Rounds the whole way from the start and takes off what was already moved. Three moves of
        // 0.4 thus give 1 pixel in the end, while rounding each alone would give 0.
        const QPoint by = (to - m_from).toPoint() - m_moved;
        m_moved += by;
        moveBy(context, by);
    }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        // Takes in the final pointer position before the step is closed.
        move(context, event);
        finish();
    }
    bool key(ToolContext &context, int key, Qt::KeyboardModifiers modifiers) override
    {
        static const QHash<int, QPoint> ways = {
            {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
        if (!ways.contains(key))
            return false;
        // One pixel for each arrow key press, ten with Shift. Grabbing and moving share one
        // change, so a lifted selection and its shift belong to the same step.
        const QPoint by = ways.value(key) * (modifiers & Qt::ShiftModifier ? 10 : 1);
        return bool(Answer([&] { // else the key scrolls
            change(context, [&] {
                grab(context);
                moveBy(context, by);
            });
        }));
    }
    Qt::CursorShape cursor() const override { return Qt::SizeAllCursor; }

private:
    // Settles which layer moves and stores it in m_moving for moveBy(). It may lift the selection
    // and so alter the page, which is why both callers open a step first.
    void grab(ToolContext &context)
    {
        CQXImageManager &images = context.engine.images;
        m_moving = images.GetMovedLayer(context.page).layer;
        const bool text = images.GetLayerInfo(m_moving).kind == LayerKind::Text; // moves whole, whatever is selected
        if (images.IsSelectionEnable(context.page) && !images.IsFloatEnable(context.page) && !text)
            m_moving = Need(images.LiftSelection(context.page));
        // Tested after the lift, so the test applies to the lifted piece if there is one: a
        // selected part of the background can be moved, the background itself cannot.
        if (images.IsBackGroundLayer(m_moving))
            throw Failure{EngineError::BackgroundStays};
        if (images.GetLayerInfo(m_moving).locked)
            throw Failure{EngineError::FilterNothing};
    }
    void moveBy(ToolContext &context, QPoint by)
    {
        CQXImageManager &images = context.engine.images;
        if (by.isNull())
            return;
        // The layer offset is absolute, so the step is added to where the layer lies now.
        const QPoint from = images.GetLayerInfo(m_moving).placement.topLeft();
        Need(images.SetLayerOffset(m_moving, from + by));
        images.NotifyLayerUpdateRT(m_moving);
    }
    LayerId m_moving = LayerId::None;
    QPointF m_from;
    QPoint m_moved; // since then
};

QString sizeText(QSizeF size)
{
    return u"%1 × %2 px"_s.arg(qRound(size.width())).arg(qRound(size.height()));
}

// Lifts the selection on the first press, then reshapes it by dragging a box of four corners. The
// step stays open from drag to drag until apply() or cancel(). Dragging changes m_box, and show()
// brings the lifted pixels in line with it.
class TransformTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &context, const ToolEvent &event) override
    {
        if (!open())
            lift(context);
        // The reach is divided by the zoom to stay the same on screen: 6 units of the page at zoom
        // 1, 3 at zoom 2.
        m_grip = m_box.hit(event.at, 6 / event.zoom);
        m_from = event.at;
        m_before = m_box;
        // Remembered for stepBack(); release() takes it off again if the box did not change.
        m_drags += m_box;
    }
    bool stepBack(ToolContext &context) override
    {
        // With a single drag recorded it declines and leaves the step to the caller; from the
        // second on, it returns to the box before the latest drag.
        if (m_drags.size() < 2)
            return false;
        m_box = m_drags.takeLast();
        return bool(Answer([&] { show(context); }));
    }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        move(context, event);
        if (m_box.corners == m_before.corners && !m_drags.isEmpty()) // a mere click
            m_drags.removeLast();
    }
    void move(ToolContext &context, const ToolEvent &event) override
    {
        if (!open())
            return;
        // Starts again from the box at the press, as the pointer distance below is also measured
        // from there. Corners 0 and 2 lie opposite each other, so halfway between them is the
        // middle.
        m_box = m_before;
        const QPointF by = event.at - m_from, middle = (m_before.corners[0] + m_before.corners[2]) / 2;
        if (m_grip == 8) {
            m_box.corners.translate(by);
        } else if (m_grip == 9) { // turn
            // QLineF measures angles counter-clockwise, while QTransform turns clockwise on a page
            // whose y runs downwards, hence the minus sign below. With Shift, 37 degrees snaps to
            // 30.
            double angle = QLineF(middle, m_from).angleTo(QLineF(middle, event.at));
            if (event.modifiers & Qt::ShiftModifier)
                angle = std::round(angle / 15) * 15;
            m_box.corners = About(middle, QTransform().rotate(-angle)).map(m_before.corners);
        } else if (event.modifiers & Qt::ControlModifier) { // a corner alone, or a side that slants
            // Handles run clockwise from the top left, corners even and sides odd. Handle 4 moves
            // corner 2; handle 3 moves corners 1 and 2; handle 7 moves corner 3 and, by the
            // remainder, corner 0.
            m_box.corners[m_grip / 2] += by;
            if (m_grip % 2)
                m_box.corners[(m_grip / 2 + 1) % 4] += by;
        } else {
            scale(by, event.modifiers & Qt::ShiftModifier);
        }
        show(context);
    }
    void apply(ToolContext &context) override
    {
        if (!open())
            return;
        context.engine.images.FixFloatLayerAutoUpdate(context.page);
        m_box = {};
        finish();
    }
    void cancel(ToolContext &context) override
    {
        m_box = {};
        StepTool::cancel(context);
    }
    bool isBusy() const override { return open(); }
    bool snaps() const override { return true; }
    QRectF grasp(const ToolContext &context) const override
    {
        return context.engine.images.GetLiftedRect(context.page);
    }
    QPainterPath overlay() const override { return m_box.path(); }
    QList<QPointF> handles() const override { return m_box.handles(); }
    QString status() const override
    {
        const QPolygonF &c = m_box.corners;
        // Measured along the sides, so a turned box still shows its own width and height. The
        // corners are looked at just while a step is open.
        return open() ? sizeText({QLineF(c[0], c[1]).length(), QLineF(c[0], c[3]).length()}) : QString();
    }

private:
    void lift(ToolContext &context)
    {
        CQXImageManager &images = context.engine.images;
        begin(context);
        // Read before the lift, since it becomes the source shape that later transforms start
        // from.
        const QRectF grasped = grasp(context);
        Need(images.LiftSelection(context.page));
        m_source = QPolygonF(grasped);
        // A polygon made from a rectangle repeats its first corner as a fifth point; quadToQuad
        // accepts exactly four.
        m_source.resize(4);
        m_box.corners = m_source;
        m_drags.clear();
        m_done = {};
    }
    // The opposite side stays; sides keep their directions.
    void scale(QPointF by, bool sameShape)
    {
        const QPolygonF &c = m_before.corners;
        const QPointF right = c[1] - c[0], down = c[3] - c[0];
        // Close to zero when the two sides are parallel or one has no length. The drag cannot be
        // split along them then, and the division below would fail.
        const double across = right.x() * down.y() - right.y() * down.x();
        if (std::abs(across) < 1e-9)
            return;
        // Splits the drag into shares of the two sides. With right (100, 0), down (0, 50) and a
        // drag of (20, 10), across is 5000 and both u and v are 0.2.
        double u = (by.x() * down.y() - by.y() * down.x()) / across,
               v = (right.x() * by.y() - right.y() * by.x()) / across;
        // Indexed by handle: -1 for the left or upper side, 1 for the right or lower one, 0 for a
        // direction the handle leaves alone. Handles 8 and 9 must not get here.
        constexpr int sideways[] = {-1, 0, 1, 1, 1, 0, -1, -1}, upwards[] = {-1, -1, -1, 0, 1, 1, 1, 0};
        const int h = sideways[m_grip], w = upwards[m_grip];
        // Dragging the left side inwards by a fifth gives 1 - 0.2 = 0.8. Dragging past the
        // opposite side makes the factor negative and mirrors the box.
        double sx = 1 + u * h, sy = 1 + v * w;
        // Applies to corner handles alone; the larger factor is used for both directions.
        if (sameShape && h && w)
            sx = sy = std::max(sx, sy);
        // When the left or upper side moves, the first corner has to move with it to hold the
        // opposite side: at 0.8 of a width of 100 it shifts by 20.
        const QPointF origin = c[0] + (h < 0 ? right * (1 - sx) : QPointF()) + (w < 0 ? down * (1 - sy) : QPointF());
        m_box.corners = {origin, origin + right * sx, origin + right * sx + down * sy, origin + down * sy};
    }
    void show(ToolContext &context)
    {
        QTransform wanted;
        if (!QTransform::quadToQuad(m_source, m_box.corners, wanted))
            return; // folded flat: the last good form stays
        CQXImageManager &images = context.engine.images;
        // The float already carries m_done, so that is undone first and the wanted form applied
        // next; Qt multiplies in that order. After a shift by 10, a wanted shift of 15 sends just
        // 5.
        Need(images.TransformFloat(context.page, m_done.inverted() * wanted));
        // Set after the call, so that if Need throws, m_done still tells what the float really
        // carries.
        m_done = wanted;
        images.NotifyLayerUpdateRT(images.GetFloatOwnerLayer(context.page).layer);
    }
    HandleBox m_box, m_before;
    QList<HandleBox> m_drags; // as the box was before each of them
    // The four corners as they were lifted; show() maps from these to the current box.
    QPolygonF m_source;
    QTransform m_done;
    QPointF m_from;
    int m_grip = 9;
};

// Keeps the crop area in m_area alone and leaves the page untouched until apply(). An empty area
// means that no crop is under way.
class CropTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &, const ToolEvent &event) override
    {
        // Grip 9 draws a new area, 8 moves the present one, and 0 to 7 pull its handles.
        m_grip = m_area.isEmpty() ? 9 : HandleBox{polygon()}.hit(event.at, 6 / event.zoom);
        m_from = event.at;
        m_before = m_area;
    }
    void move(ToolContext &context, const ToolEvent &event) override
    {
        const QPointF by = event.at - m_from;
        constexpr int sideways[] = {-1, 0, 1, 1, 1, 0, -1, -1}, upwards[] = {-1, -1, -1, 0, 1, 1, 1, 0};
        const QRectF page(QPointF(), context.engine.images.GetPageInfo(context.page).size);
        if (m_grip == 8) {
            m_area = m_before.translated(by);
            // Holds the moved area on the page without changing its size: 300 wide on a page of
            // 800, its left edge stays within 0 to 500.
            m_area.moveLeft(std::max(0.0, std::min(m_area.left(), page.width() - m_area.width())));
            m_area.moveTop(std::max(0.0, std::min(m_area.top(), page.height() - m_area.height())));
            return;
        }
        // Tell which edges follow the pointer, so that the ratio below can hold the opposite ones.
        // A new area takes them from the drag's direction, a handle from its own side.
        bool left = by.x() < 0, up = by.y() < 0;
        QRectF area(m_from, event.at);
        if (m_grip != 9) {
            const int h = sideways[m_grip], w = upwards[m_grip];
            // Moves just the edges that belong to the handle. Pulled past the opposite edge, the
            // rectangle turns inside out and is normalized below.
            area = m_before.adjusted(h < 0 ? by.x() : 0, w < 0 ? by.y() : 0, h > 0 ? by.x() : 0, w > 0 ? by.y() : 0);
            left = h < 0, up = w < 0;
        }
        m_area = area.normalized() & page; // who drags too far wants all up to the edge
        if (const double ratio = options(context).number(u"ratio"_s); ratio > 0) {
            // The height available from the edge that stays put to the page's border.
            const double room = up ? m_area.bottom() : page.height() - m_area.top();
            const bool byHeight = m_grip == 1 || m_grip == 5; // the handles that leave the width alone
            // The upper and lower handles set the height and derive the width from it, no further
            // than the page's right edge; the others start from the width.
            const double wanted = byHeight ? std::min(m_area.height() * ratio, page.width() - m_area.left())
                                           : m_area.width();
            // If the height does not fit, the width shrinks with it to keep the ratio. At ratio 2,
            // a width of 400 wants 200 of height; with room for 100 the area becomes 200 by 100.
            const double height = std::min(wanted / ratio, room), width = height * ratio;
            m_area = QRectF(left ? m_area.right() - width : m_area.left(), up ? m_area.bottom() - height : m_area.top(),
                            width, height);
        }
    }
    void apply(ToolContext &context) override
    {
        // Emptied while being read, so the tool is no longer busy whether or not the crop goes
        // ahead. An area that rounds to nothing is dropped below.
        const QRect area = QRectF(std::exchange(m_area, {})).toRect();
        if (area.isEmpty())
            return;
        change(context, [&] { Need(context.engine.images.CropPage(context.page, area)); });
        context.engine.images.NotifyPageUpdate(context.page);
    }
    void cancel(ToolContext &) override { m_area = {}; }
    bool isBusy() const override { return !m_area.isEmpty(); }
    bool snaps() const override { return true; }
    QPainterPath overlay() const override
    {
        QPainterPath path;
        path.addRect(m_area);
        return path;
    }
    QList<QPointF> handles() const override
    {
        return m_area.isEmpty() ? QList<QPointF>() : HandleBox{polygon()}.handles();
    }
    QString status() const override { return m_area.isEmpty() ? QString() : sizeText(m_area.size()); }

private:
    QPolygonF polygon() const
    {
        // Built corner by corner, clockwise from the top left, as the handle numbers expect.
        // Converting the rectangle directly would add a fifth, repeated corner.
        return {{m_area.topLeft(), m_area.topRight(), m_area.bottomRight(), m_area.bottomLeft()}};
    }
    QRectF m_area, m_before;
    QPointF m_from;
    int m_grip = 9;
};

} // namespace

// Lists the tools with their captions, shortcuts and options. The option names must equal those
// the tools ask for, such as "feather" in select() or "ratio" in CropTool.
QList<ToolElement> selectionTools()
{
    using namespace spec;
    // Shared by the shape tools and the wand. operationOf() casts the index to MaskOp, so
    // reordering these choices would change what they do.
    const ParamSpec op = choice(
        u"op", u"選択方法", u"Mode", 0,
        {{u"新規"_s, u"New"_s}, {u"追加"_s, u"Add"_s}, {u"除外"_s, u"Subtract"_s}, {u"共通部分"_s, u"Intersect"_s}});
    const QList<ParamSpec> shape = {op, whole(u"feather", u"ぼかし", u"Feather", 0, 0, 250, u"px"),
                                    flag(u"antialias", u"アンチエイリアス", u"Anti-aliasing", true)};
    const QList<ParamSpec> wand = {whole(u"tolerance", u"許容値", u"Tolerance", 32, 0, 255),
                                   flag(u"contiguous", u"隣接", u"Contiguous", true),
                                   flag(u"allLayers", u"全レイヤを対象", u"All layers", false), op};
    // The four shape tools share one id, shortcut and option list; the number and the kind tell
    // them apart.
    const auto select = [&](int number, const Caption &name, SelectTool::Kind kind) {
        return toolElement<SelectTool>(u"qxTSelect"_s, number, name, 0, u"M"_s, shape, kind);
    };
    return {
        select(1, {u"矩形選択"_s, u"Rectangle Selection"_s}, SelectTool::Rectangle),
        select(2, {u"楕円選択"_s, u"Ellipse Selection"_s}, SelectTool::Ellipse),
        select(3, {u"多角形選択"_s, u"Polygon Selection"_s}, SelectTool::Polygon),
        select(4, {u"なげなわ"_s, u"Lasso"_s}, SelectTool::Lasso),
        toolElement<WandTool>(u"qxTWand"_s, 1, {u"自動選択"_s, u"Magic Wand"_s}, 1, u"W"_s, wand),
        toolElement<MoveTool>(u"qxTMove"_s, 1, {u"移動"_s, u"Move"_s}, 2, u"V"_s,
                              {flag(u"pickLayer", u"クリックしたレイヤを移動", u"Pick the layer", false)}),
        toolElement<TransformTool>(u"qxTTransform"_s, 1, {u"変形"_s, u"Transform"_s}, 3, u"T"_s, {}),
        toolElement<CropTool>(u"qxTCrop"_s, 1, {u"切り抜き"_s, u"Crop"_s}, 4, u"C"_s,
                              {number(u"ratio", u"横÷縦（0は自由）", u"Ratio (0 = any)", 0, 0, 100, u"", 2)}),
    };
}

} // namespace engine
