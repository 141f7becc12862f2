/*
 * Paints lines, boxes, ellipses, polygons and text layers, each as one undo step. Presses and
 * drags collect points, overlay() turns them into a path for the view, and apply() paints that
 * same path as grey coverage through a Stroke. Text goes another way: a click finds a text layer
 * or prepares a new text, the application lets the user edit it, and the step is opened only after
 * that.
 */
#include "imaging/engine/tools/Stroke.h"
#include "imaging/engine/tools/ToolParts.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Polygon is the one kind built from clicks: the base class adds a point with a press and calls
// apply() on a double click, which adds none. The others are dragged.
class ShapeTool : public PointsTool
{
public:
    enum Kind { Line, Rectangle, Ellipse, Polygon };
    ShapeTool(const Caption &name, const QList<ParamSpec> &specs, Kind kind)
        : PointsTool(name, specs, kind == Polygon), m_kind(kind)
    {}

    void move(ToolContext &, const ToolEvent &event) override
    {
        if (!isDragged())
            return;
        // The pressed point stays and the end is replaced, so a drag holds two points. With Shift,
        // a box from (0, 0) to (30, -10) ends at (30, -30).
        m_points.resize(1);
        m_points.append(event.modifiers & Qt::ShiftModifier ? constrained(m_points.first(), event.at, m_kind == Line)
                                                            : event.at);
    }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        if (m_kind == Polygon)
            return;
        // Takes the end once more, with the place and keys of the release. After a cancel there
        // are no points, and apply() stops at an empty path.
        move(context, event);
        apply(context);
    }
    void apply(ToolContext &context) override
    {
        // Taken before the points go, since overlay() reads them. They are cleared ahead of the
        // drawing, so a failure there leaves nothing waiting.
        const QPainterPath path = overlay();
        m_points.clear();
        if (path.elementCount() < 2)
            return;
        change(context, [&] { draw(context, path); });
    }
    bool snaps() const override { return true; }
    QPainterPath overlay() const override
    {
        QPainterPath path;
        if (m_points.size() < 2)
            return path;
        // A drag may go up or left: (50, 40) to (10, 20) gives a box at (10, 20), 40 by 20.
        const QRectF box = QRectF(m_points.first(), m_points.last()).normalized();
        if (m_kind == Rectangle)
            path.addRect(box);
        else if (m_kind == Ellipse)
            path.addEllipse(box);
        else
            path.addPolygon(m_points);
        if (m_kind == Polygon)
            path.closeSubpath();
        return path;
    }

private:
    // A shape as a stroke with one dab: what applies to brushes applies here.
    void cover(ToolContext &context, LayerId target, const std::function<void(QPainter &)> &paint, const QRectF &bounds,
               const QColor &color)
    {
        // Each call begins a stroke with its own copy of the layer, so an outline lies over the
        // fill before it instead of joining its coverage.
        auto stroke = Need(Stroke::begin(context.engine.images, target, painting(color, 1)));
        const QRect page(QPoint(), context.engine.images.GetPageInfo(context.page).size);
        QRect area = bounds.toAlignedRect().adjusted(-1, -1, 1, 1) & page;
        if (area.isEmpty())
            return;
        // White on black is coverage here, not colour: 255 inside the shape, values between along
        // its edge.
        QImage shape(area.size(), QImage::Format_Grayscale8);
        shape.fill(0);
        QPainter painter(&shape);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(-area.topLeft());
        paint(painter);
        painter.end();
        // dab() wants the centre and subtracts half the size again, so halves must be kept: an
        // area at (10, 20) of 5 by 3 goes in as (12.5, 21.5).
        stroke.dab(QPointF(area.topLeft()) + QPointF(area.width(), area.height()) / 2, shape);
    }
    void draw(ToolContext &context, const QPainterPath &path)
    {
        CQXImageManager &images = context.engine.images;
        // This can bring a floating layer down or grow the target, so it has to run inside the
        // step that change() opened.
        const LayerId target = paintedLayer(context);
        const ParamValues values = options(context);
        const int width = values.whole(u"width"_s), fill = values.whole(u"fill"_s);
        const EngineSettings &settings = images.settings();
        // The fill comes first so that the outline covers its edge. The numbers follow the order
        // of the choices in shapeTools().
        if (fill && m_kind != Line)
            cover(
                context, target, [&](QPainter &p) { p.fillPath(path, Qt::white); }, path.boundingRect(),
                fill == 1 ? settings.paint : settings.background);
        const QPen pen(Qt::white, width, Qt::SolidLine, Qt::RoundCap,
                       m_kind == Rectangle ? Qt::MiterJoin : Qt::RoundJoin);
        // The pen reaches half its width beyond the path, so a full width is ample. It also gives
        // a level line, whose own bounds have no height, some area.
        cover(
            context, target, [&](QPainter &p) { p.strokePath(path, pen); },
            path.boundingRect().adjusted(-width, -width, width, width), settings.paint);
        images.NotifyLayerUpdate(target);
    }
    Kind m_kind;
};

// Makes a text layer where it is clicked; a click on a text edits it.
class TextTool : public StepTool
{
public:
    TextTool(const Caption &name, const QList<ParamSpec> &specs, Qt::Orientation direction)
        : StepTool(name, specs), m_direction(direction)
    {}

    void press(ToolContext &context, const ToolEvent &) override
    {
        // Told before anything is typed: a text is a layer of its own.
        if (!context.engine.images.IsPageMultiLayerEnable(context.page))
            throw Failure{EngineError::FilterColorMode};
    }
    // The user is asked once the button is up: while it is held, it belongs to the image.
    void release(ToolContext &context, const ToolEvent &event) override
    {
        CQXImageManager &images = context.engine.images;
        LayerId layer = LayerId::None;
        // Numbers run from 1 until no layer answers. The search goes on after a hit, so where
        // texts overlap the highest number wins.
        for (int number = 1; images.GetLayer(context.page, number) != LayerId::None; ++number) {
            const LayerId each = images.GetLayer(context.page, number);
            const LayerInfo info = images.GetLayerInfo(each); // also between its letters
            if (info.visible && info.placement.contains(event.at.toPoint()) && images.GetTextLayer(each))
                layer = each;
        }
        const ParamValues values = options(context);
        TextLayer text;
        if (layer != LayerId::None) {
            text = *images.GetTextLayer(layer);
        } else {
            text.direction = m_direction;
            text.letterSpacing = values.number(u"spacing"_s);
            text.matrix = {1, 0, 0, 1, event.at.x(), event.at.y()};
            text.blocks = {{{}, values.text(u"font"_s), values.number(u"size"_s), false, images.settings().paint}};
        }
        const auto edited = context.engine.app().EditText(text);
        const auto isEmpty = [](const TextBlock &block) { return block.text.trimmed().isEmpty(); };
        // Giving up, changing nothing or leaving a new text blank opens no undo step. An existing
        // text that was emptied is still stored.
        if (!edited || *edited == text || (layer == LayerId::None && std::ranges::all_of(edited->blocks, isEmpty)))
            return;
        change(context, [&] {
            // A layer's name follows its text while it is still the one made from the old text:
            // "Hello" becomes "Hello world", but a layer called "Title" stays "Title".
            if (layer == LayerId::None)
                layer = Need(images.CreateLayer(context.page, 0, {LayerKind::Text, nameFor(*edited), {0, 0, 1, 1}}));
            else if (images.GetLayerInfo(layer).name == nameFor(text)) // not one of the user's own
                Need(images.SetLayerName(layer, nameFor(*edited)));
            Need(images.SetTextLayer(layer, *edited));
            Need(images.SetActiveLayer(context.page, images.GetLayerNo(layer)));
            images.NotifyPageUpdate(context.page);
        });
        const auto lookOf = [](const TextLayer &of) {
            const TextBlock first = of.blocks.value(0);
            return std::tuple(first.font, first.size, first.color.rgba());
        };
        if (lookOf(*edited) != lookOf(text)) // also where one that was there got another one
            keepLook(context, edited->blocks.first());
    }
    Qt::CursorShape cursor() const override { return Qt::IBeamCursor; }

private:
    // The next text begins as the last one was written.
    static void keepLook(ToolContext &context, const TextBlock &written)
    {
        CQXEventManager &events = context.engine.events;
        for (Param &option : events.toolOptions().params) {
            if (option.name == u"font")
                option.value = written.font;
            else if (option.name == u"size")
                option.value = written.size;
        }
        emit events.toolChanged(); // its page shows them anew
        context.engine.images.settings().paint = written.color;
        events.NotifyUpdate(Update::PaintColors, context.image, context.page);
    }
    // Line breaks and runs of blanks become single blanks, so a text of several lines gives a name
    // of one.
    static QString nameFor(const TextLayer &text)
    {
        QString name;
        for (const TextBlock &block : text.blocks)
            name += block.text;
        return name.simplified().left(40);
    }
    Qt::Orientation m_direction;
};

} // namespace

// The option names must match those that draw(), release() and keepLook() look up.
QList<ToolElement> shapeTools()
{
    using namespace spec;
    const QList<ParamSpec> shape = {
        whole(u"width", u"線幅", u"Line width", 3, 1, 200, u"px"),
        choice(u"fill", u"塗りつぶし", u"Fill", 0,
               {{u"なし"_s, u"None"_s}, {u"描画色"_s, u"Foreground color"_s}, {u"背景色"_s, u"Background color"_s}})};
    const QList<ParamSpec> writing = {font(u"font", u"フォント", u"Font", u"ＭＳ ゴシック"),
                                      number(u"size", u"サイズ", u"Size", 24, 1, 1000, u"pt"),
                                      number(u"spacing", u"文字間隔", u"Spacing", 0, -50, 200, u"%")};
    const auto drawing = [&](int number, const Caption &name, ShapeTool::Kind kind) {
        return toolElement<ShapeTool>(u"qxTShape"_s, number, name, 9, u"U"_s, shape, kind);
    };
    return {
        drawing(1, {u"直線"_s, u"Line"_s}, ShapeTool::Line),
        drawing(2, {u"矩形"_s, u"Rectangle"_s}, ShapeTool::Rectangle),
        drawing(3, {u"楕円"_s, u"Ellipse"_s}, ShapeTool::Ellipse),
        drawing(4, {u"多角形"_s, u"Polygon"_s}, ShapeTool::Polygon),
        toolElement<TextTool>(u"qxTText"_s, 1, {u"横書き文字"_s, u"Horizontal Text"_s}, 10, u"X"_s, writing,
                              Qt::Horizontal),
        toolElement<TextTool>(u"qxTText"_s, 2, {u"縦書き文字"_s, u"Vertical Text"_s}, 10, u"X"_s, writing,
                              Qt::Vertical),
    };
}

} // namespace engine
