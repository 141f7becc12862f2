/*
 * Turns pointer events into changed pixels: strokes, set-down pictures, fills and gradients, and
 * lists these tools with their options. StrokeTool takes a pointer's way from press to release and
 * feeds tips to a Stroke; its subclasses supply the StrokeWork that says what happens under a tip,
 * and may change hardness, spacing and shape. Strokes and set-down pictures begin a step at the
 * press and finish it at the release, while fill and gradient do their work in a single change
 * call. Options are read by key, so the keys in the classes and in the list at the end have to
 * agree.
 */
#include "imaging/PictureLibrary.h"
#include "imaging/engine/BrushLayers.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/PixelWriter.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/tools/Stroke.h"
#include "imaging/engine/tools/ToolParts.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Region.h"

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Everything that is drawn with a tip along the pointer's way.
class StrokeTool : public StepTool
{
public:
    using StepTool::StepTool;
    // The order matters: the options must be stored before work() and tip() read them, and work()
    // runs before the first tip is made, because a subclass may load there what its shape needs.
    void press(ToolContext &context, const ToolEvent &event) override
    {
        begin(context);
        const LayerId target = paintedLayer(context);
        // A copy taken at the press, so the whole stroke keeps the same options.
        m_values.emplace(options(context));
        // No real diameter is below 1, so the first tip is made anew.
        m_tipSize = -1; // another brush or hardness may have been chosen
        m_stroke.emplace(Need(Stroke::begin(context.engine.images, target, work(context, event, target))));
        m_pressure = event.pressure;
        // With Shift a straight line goes on from where the last stroke ended.
        const bool goesOn = event.modifiers & Qt::ShiftModifier && m_endPage == context.page;
        // For a Shift line the first dab lies at the old end, and move then draws from there to
        // the pointer. m_pressure already equals this event's pressure, so the line has an even
        // width.
        m_stroke->dab(goesOn ? m_end : event.at, tip(event.pressure));
        if (goesOn)
            StrokeTool::move(context, event);
    }
    // Does nothing without a stroke, as after a cancel or after a press that merely set the clone
    // source.
    void move(ToolContext &, const ToolEvent &event) override
    {
        if (!m_stroke)
            return;
        const double from = m_pressure;
        // The pressure is spread evenly over the stretch: from 0.4 to 0.8, the tip at share 0.5
        // gets 0.6. The step is a share of the diameter, so a 50 pixel tip at full pressure and a
        // spacing of 0.12 is set every 6 pixels.
        m_stroke->lineTo(
            event.at, [&](double share) { return tip(from + (event.pressure - from) * share); },
            spacing() * size(event.pressure));
        m_pressure = event.pressure;
    }
    // Draws the last stretch first, then keeps its end for a later Shift line. The changed area
    // has to be read before the stroke is reset. A mask is reported by its number, a layer
    // together with that area.
    void release(ToolContext &context, const ToolEvent &event) override
    {
        if (!m_stroke)
            return;
        move(context, event);
        m_end = event.at;
        m_endPage = context.page;
        const QRect changed = m_stroke->changed();
        m_stroke.reset();
        const Target target = context.engine.images.GetPageTargetLayer(context.page);
        if (target.kind == TargetKind::Mask)
            context.engine.images.NotifyMaskUpdate(context.page, target.number);
        else
            context.engine.images.NotifyLayerUpdate(target.layer, changed);
        finish();
    }
    // Drops the stroke before the base class cancels the step. The remembered end stays that of
    // the last released stroke.
    void cancel(ToolContext &context) override
    {
        m_stroke.reset();
        StepTool::cancel(context);
    }
    double tipSize(const ToolContext &context) const override { return options(context).number(u"size"_s); }

protected:
    // Called once at each press, after the options are stored, so values() may be used in it.
    virtual StrokeWork work(ToolContext &context, const ToolEvent &event, LayerId target) = 0;
    // From 0 to 1; a tool whose options have no hardness has to override this.
    virtual double hardness() const { return m_values->number(u"hardness"_s) / 100; }
    virtual double spacing() const { return 0.12; }
    // Keeps the last tip and makes another one when the pressure changes the diameter.
    virtual QImage tip(double pressure)
    {
        const double diameter = size(pressure);
        if (diameter != m_tipSize) // most dabs of a stroke are alike
            m_tip = shape(diameter), m_tipSize = diameter;
        return m_tip;
    }
    virtual QImage shape(double diameter) const { return roundTip(diameter, hardness()); }
    // Never below one pixel: size 10 at pressure 0.05 would give 0.5 and becomes 1.
    double size(double pressure) const { return std::max(1.0, m_values->number(u"size"_s) * pressure); }
    const ParamValues &values() const { return *m_values; }

private:
    // Empty until the first press, so nothing that reads the options may run before it.
    std::optional<ParamValues> m_values;
    std::optional<Stroke> m_stroke;
    QImage m_tip;
    double m_tipSize = -1, m_pressure = 1;
    // Where the last released stroke ended, and on which page. A Shift line goes on from there if
    // the page is still the same.
    QPointF m_end;
    PageId m_endPage = PageId::None;
};

// The kinds share all of the painting and differ in hardness and spacing. With a brush picture the
// tip takes its shape from the picture, and hardness plays no part.
class BrushTool : public StrokeTool
{
public:
    enum Kind { Brush, Pen, Stamp, Texture };
    BrushTool(const Caption &name, const QList<ParamSpec> &specs, Kind kind) : StrokeTool(name, specs), m_kind(kind) {}

protected:
    // Forgets the picture of the stroke before, so that an emptied option leads back to the round
    // tip. A transparency of 30 gives a strength of 0.7.
    StrokeWork work(ToolContext &context, const ToolEvent &, LayerId) override
    {
        m_picture = {};
        if (const QString brush = values().text(u"brush"_s); !brush.isEmpty())
            m_picture = Need(library::load(brush, u"brushes"_s)).convertToFormat(QImage::Format_Grayscale8);
        return painting(context.engine.images.settings().paint, 1 - values().number(u"transparency"_s) / 100);
    }
    // Fixed by kind, since these tools offer no hardness option.
    double hardness() const override { return m_kind == Pen ? 1 : 0.4; }
    // Stamps stand a full diameter apart, 90 pixels at size 90, so they do not run into a line.
    // Texture tips of size 40 follow every 16 pixels and overlap.
    double spacing() const override { return m_kind == Stamp ? 1 : m_kind == Texture ? 0.4 : StrokeTool::spacing(); }
    QImage shape(double diameter) const override
    {
        if (m_picture.isNull())
            return StrokeTool::shape(diameter);
        // Fits the picture into a square of the diameter and keeps its proportions: 200 x 100 at
        // diameter 40 becomes 40 x 20. A very flat picture, say 300 x 1 at 10, would get height 0
        // and is raised to 1.
        return resample(m_picture,
                        m_picture.size().scaled(int(diameter), int(diameter), Qt::KeepAspectRatio).expandedTo({1, 1}),
                        Sampling::Linear);
    }

private:
    Kind m_kind;
    QImage m_picture;
};

// Takes size and hardness from its options through the base class. What erasing means for a layer
// is decided by erasing(), which gets both the painted layer and its page.
class EraserTool : public StrokeTool
{
public:
    using StrokeTool::StrokeTool;

protected:
    StrokeWork work(ToolContext &context, const ToolEvent &, LayerId target) override
    {
        const PageSnapshot page = context.engine.images.Snapshot(context.page);
        return erasing(*page->find(target), *page);
    }
};

// Paints with what lies at another place.
class CloneTool : public StrokeTool
{
public:
    using StrokeTool::StrokeTool;
    // With Alt or Control the press just marks the source and starts no stroke, so the moves and
    // the release after it do nothing. Without a source it fails before a step is begun.
    void press(ToolContext &context, const ToolEvent &event) override
    {
        if (event.modifiers & (Qt::AltModifier | Qt::ControlModifier)) { // some desktops keep Alt for themselves
            m_source = event.at;
            m_way.reset();
            return;
        }
        if (!m_source)
            throw Failure{EngineError::NoCloneSource};
        // The way leads from the painted place to the source: source (100, 50) and press (300, 80)
        // give (-200, -30). When aligned, later strokes keep it, so a press at (310, 80) copies
        // from (110, 50); otherwise each press starts at the source again. It must be set before
        // the base class press, because work() reads it.
        if (!m_way || !options(context).flag(u"aligned"_s))
            m_way = (*m_source - event.at).toPoint();
        StrokeTool::press(context, event);
    }
    QPainterPath overlay() const override
    {
        QPainterPath cross;
        // Four arms of length 10 around the source; the path stays empty until a source is set.
        for (const QPointF arm : {QPointF(-10, 0), QPointF(10, 0), QPointF(0, -10), QPointF(0, 10)})
            if (m_source)
                cross.moveTo(*m_source), cross.lineTo(*m_source + arm);
        return cross;
    }

protected:
    StrokeWork work(ToolContext &context, const ToolEvent &, LayerId target) override
    {
        // Both places are read from the one snapshot taken at the press, which the returned work
        // keeps for the whole stroke.
        return replacing([page = context.engine.images.Snapshot(context.page), target,
                          way = *m_way](const QRect &part) {
            const Layer &layer = *page->find(target);
            // The part moved to the source and cut to the layer. If nothing was cut off, it can be
            // returned as it is.
            const QRect source = part.translated(way) & layer.pixels.rect();
            if (source.size() == part.size())
                return visiblePixels(*page, layer, source);
            // Starts with the layer's own pixels, so what has no source stays unchanged.
            QImage image = visiblePixels(*page, layer, part); // nothing comes from beyond the edge
            if (source.isEmpty())
                return image;
            const QImage there = visiblePixels(*page, layer, source);
            // Where the cut source belongs within the part. Part (10, 10) of 20 x 20 with way
            // (-15, 0) would begin at x -5; cut to x 0 it is 15 wide and lands at (5, 0), so the
            // first five columns keep their own pixels.
            const QPoint at = source.topLeft() - way - part.topLeft();
            // Bytes per pixel. Copying rows needs both images in one format; both come from
            // visiblePixels for the same layer.
            const qsizetype size = image.depth() / 8;
            for (int y = 0; y < there.height(); ++y)
                std::memcpy(image.scanLine(at.y() + y) + at.x() * size, there.constScanLine(y), there.width() * size);
            return image;
        });
    }

private:
    std::optional<QPointF> m_source;
    std::optional<QPoint> m_way;
};

// Replaces the pixels under the tip by a filtered copy of themselves, mixed in by the strength
// option.
class RetouchTool : public StrokeTool
{
public:
    enum Kind { Blur, Sharpen, Lighten, Darken };
    RetouchTool(const Caption &name, const QList<ParamSpec> &specs, Kind kind) : StrokeTool(name, specs), m_kind(kind)
    {}

protected:
    // Fixed and rather soft, as the tool has no hardness option.
    double hardness() const override { return 0.3; }
    StrokeWork work(ToolContext &context, const ToolEvent &, LayerId target) override
    {
        const PageSnapshot page = context.engine.images.Snapshot(context.page);
        const auto change = [page, target, kind = m_kind](const QRect &part) {
            constexpr int reach = 8;
            const Layer &layer = *page->find(target);
            // Blur and sharpen look at neighbours, so 8 pixels more are read on each side, as far
            // as the layer goes. Without them, seams could show where parts meet.
            const QRect around = part.adjusted(-reach, -reach, reach, reach) & layer.pixels.rect();
            QImage image = visiblePixels(*page, layer, around);
            if (kind == Blur)
                image = blurred(image, 2.2);
            else if (kind == Sharpen)
                image = detail::sharpened(image, 0.5);
            else
                adjust::ToneTable(image.format() == QImage::Format_RGBA64,
                                  adjust::gamma(kind == Lighten ? 1.5 : 1 / 1.5))
                    .apply(image);
            // Cuts the margin off again. Part (100, 100) was read from (92, 92), so the copy
            // starts at (8, 8); at the layer's corner there was no margin and it starts at (0, 0).
            return image.copy(part.translated(-around.topLeft()));
        };
        return replacing(change, values().number(u"strength"_s) / 100);
    }

private:
    Kind m_kind;
};

// A picture on its way: plants, people, cars. Each press may get a layer of its own, and a shadow.
class PictureTool : public StepTool
{
public:
    using StepTool::StepTool;
    // Bits of the "mode" option: 0 is the chosen layer without shadow, 3 both a new layer and a
    // shadow. The choices in paintTools must stay in this order.
    enum Mode { OwnLayer = 1, Shadow = 2 };

    // Loads and checks everything that may fail early before the step begins, then sets the first
    // picture down under the pointer.
    void press(ToolContext &context, const ToolEvent &event) override
    {
        const ParamValues values = options(context);
        const QImage picture = Need(library::load(values.text(u"picture"_s), u"pictures"_s));
        const int width = values.whole(u"size"_s);
        // The option sets the width, and the height follows: 400 x 300 at width 200 becomes 200 x
        // 150. The lower bounds prevent a division by zero and a height of 0.
        m_picture = resample(picture,
                             QSize(width, std::max(1, picture.height() * width / std::max(1, picture.width()))),
                             Sampling::Fine)
                        .convertToFormat(QImage::Format_RGBA8888);
        const double shade = 1 - values.number(u"transparency"_s) / 100;
        // Weakens alpha, the fourth byte of an RGBA8888 pixel: transparency 25 turns alpha 200
        // into 150. Without transparency the loop ends at once.
        for (int y = 0; shade < 1 && y < m_picture.height(); ++y)
            for (int x = 0; x < m_picture.width(); ++x)
                m_picture.scanLine(y)[4 * x + 3] = uchar(m_picture.scanLine(y)[4 * x + 3] * shade);
        m_mode = values.whole(u"mode"_s);
        // Any mode but 0 may add layers, so a page that cannot have several is refused here.
        if (m_mode && !context.engine.images.IsPageMultiLayerEnable(context.page))
            throw Failure{EngineError::FilterColorMode};
        begin(context);
        prepare(context, values);
        stamp(context, event.at);
    }
    // Sets the next picture down once the pointer is at least one picture width from the last one.
    // m_last changes only in stamp, so small moves add up; one event sets down at most one
    // picture, however far it jumped.
    void move(ToolContext &context, const ToolEvent &event) override
    {
        if (!open())
            return;
        const QPointF way = event.at - m_last;
        if (std::hypot(way.x(), way.y()) >= m_picture.width())
            stamp(context, event.at);
    }
    void release(ToolContext &context, const ToolEvent &) override
    {
        context.engine.images.NotifyPageUpdate(context.page);
        finish();
    }

private:
    // The one that it has made before, or a new one.
    LayerId ownLayer(ToolContext &context, int position, const LayerInfo &info, const QString &key, ParamType type,
                     const QVariant &value)
    {
        // A layer is known by the parameter set it was given when made. The same picture therefore
        // goes on in its own layer at later presses, while another picture gets a new one.
        const PageSnapshot page = context.engine.images.Snapshot(context.page);
        for (const LayerRef &layer : page->layers)
            for (const ParamSet &set : layer->params)
                if (set.name == brushLayerSet && set.value(key) == value)
                    return layer->id;
        const LayerId layer = Need(context.engine.images.CreateLayer(context.page, position, info));
        // Marks the new layer, so that the search above finds it next time.
        const auto set = Need(context.engine.params.CreateParamSet(ParamScope::Layer, quint32(layer), brushLayerSet));
        Need(context.engine.params.CreateParam(set, key, type, value));
        return layer;
    }
    void prepare(ToolContext &context, const ParamValues &values)
    {
        CQXImageManager &images = context.engine.images;
        if (m_mode & OwnLayer)
            images.FixFloatLayerAutoUpdate(context.page);
        else
            m_target = paintedLayer(context);
        // Forgets the shadow layer of an earlier press; None also tells stamp to draw no shadow.
        m_shadow = LayerId::None;
        if (m_mode & Shadow) {
            LayerInfo info{LayerKind::Image, Caption{u"影"_s, u"Shadow"_s}.in()};
            info.opacity = 204;
            // Directly above the background layer if position 1 holds one, otherwise at the
            // bottom, so the shadow lies under the other layers.
            const int above = images.IsBackGroundLayer(images.GetLayer(context.page, 1)) ? 2 : 1;
            m_shadow = ownLayer(context, above, info, u"ShadowLayer"_s, ParamType::UInt8, 1);
        }
        // Comes after the shadow, so layerCount already includes that layer and the picture gets
        // the position above all of them.
        if (m_mode & OwnLayer) {
            // The layer is named after the file without folder and ending: "trees/oak.big.png"
            // gives "oak.big". The mark keeps the full text, so equal names in different folders
            // stay apart.
            const QString picture = values.text(u"picture"_s);
            m_target = ownLayer(context, images.GetPageInfo(context.page).layerCount + 1,
                                {LayerKind::Image, picture.section(u'/', -1).section(u'.', 0, -2)}, u"BrushID"_s,
                                ParamType::Text, picture);
        }
        // The writer is not kept. A layer that cannot be opened for writing ends the press here,
        // before a picture is set down.
        Need(PixelWriter::open(images, m_target));
    }
    void stamp(ToolContext &context, QPointF at)
    {
        CQXImageManager &images = context.engine.images;
        m_last = at;
        // Centres the picture on the pointer: 200 x 150 at (100, 100) has its corner at (0, 25).
        const QPoint corner = (at - QPointF(m_picture.width(), m_picture.height()) / 2).toPoint();
        if (m_shadow != LayerId::None) {
            // What stands on the ground throws its shadow to the back right.
            QImage dark = m_picture;
            // Blackens the colours and leaves alpha, so the shadow keeps outline and transparency.
            // The first write detaches dark from m_picture, which stays as it is.
            for (int y = 0; y < dark.height(); ++y)
                for (int x = 0; x < dark.width(); ++x)
                    dark.scanLine(y)[4 * x] = dark.scanLine(y)[4 * x + 1] = dark.scanLine(y)[4 * x + 2] = 0;
            // Maps x to x - 0.7y + 0.7h and y to 0.35y + 0.65h. At height 100 the bottom edge
            // stays where it is, while the top edge moves 70 to the right and down to 65, so the
            // shadow starts at the foot of the picture.
            const QTransform lie(1, 0, -0.7, 0.35, 0.7 * dark.height(), 0.65 * dark.height());
            const QRect place = lie.mapRect(QRectF(dark.rect())).toAlignedRect();
            Need(images.SetLayerBitmap(m_shadow, corner + place.topLeft(),
                                       blurred(warp(dark, lie, place, Sampling::Linear), 1.5)));
            images.NotifyLayerUpdateRT(m_shadow);
        }
        // The bitmap is placed in layer coordinates, the notice after it in page coordinates.
        // Corner (0, 25) on a layer placed at (10, 10) becomes (-10, 15).
        Need(images.SetLayerBitmap(m_target, corner - images.GetLayerInfo(m_target).placement.topLeft(), m_picture));
        images.NotifyLayerUpdateRT(m_target, QRect(corner, m_picture.size()));
    }
    QImage m_picture;
    int m_mode = 0;
    LayerId m_target = LayerId::None, m_shadow = LayerId::None;
    QPointF m_last;
};

// Does its whole work at the press: finds the area that resembles the clicked pixel, then paints
// through it as if it were one large tip.
class FillTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &context, const ToolEvent &event) override
    {
        change(context, [&] { fill(context, event); });
    }

private:
    void fill(ToolContext &context, const ToolEvent &event)
    {
        CQXImageManager &images = context.engine.images;
        const LayerId target = paintedLayer(context);
        auto writer = Need(PixelWriter::open(images, target));
        const Layer layer = *images.store().layer(target);
        // Rounds down so that -0.5 falls into pixel -1, not 0, then goes over to layer
        // coordinates: (12.7, 5.2) with offset (10, 0) is pixel (2, 5).
        const QPoint at = QPoint(int(std::floor(event.at.x())), int(std::floor(event.at.y()))) - layer.offset;
        if (!layer.pixels.rect().contains(at))
            throw Failure{EngineError::FilterNothing};
        const QImage old = visiblePixels(*images.Snapshot(context.page), layer, layer.pixels.rect());
        const ParamValues values = options(context);
        QImage area = similarTo(old, old.pixelColor(at), values.whole(u"tolerance"_s));
        // Keeps what hangs together with the clicked pixel; without this option, similar pixels
        // anywhere in the layer are filled.
        if (values.flag(u"contiguous"_s))
            area = connectedTo(area, at);
        // The same work that the brush uses at full strength. Its tip is the matching piece of the
        // area, and the pixels beneath come from the image read before the first change.
        const StrokeWork paint = painting(images.settings().paint, 1);
        Need(writer.change(old.rect(),
                           [&](const QRect &part) { return paint(old.copy(part), part.topLeft(), area.copy(part)); }));
        images.NotifyLayerUpdate(target);
    }
};

// Pointer moves just stretch a line; the pixels change at the release, in one step.
class GradientTool : public StepTool
{
public:
    using StepTool::StepTool;
    void press(ToolContext &, const ToolEvent &event) override { m_line = {event.at, event.at}; }
    void move(ToolContext &, const ToolEvent &event) override
    {
        m_line.setP2(event.modifiers & Qt::ShiftModifier ? constrained(m_line.p1(), event.at, true) : event.at);
    }
    void release(ToolContext &context, const ToolEvent &event) override
    {
        move(context, event);
        // Takes the line and clears it, so that a drag which is too short leaves none behind
        // either.
        const QLineF line = std::exchange(m_line, {});
        // Besides ignoring a mere click, this keeps the squared length in fill, which is divided
        // by, from being zero.
        if (line.length() < 1)
            return;
        change(context, [&] { fill(context, line); });
    }
    void cancel(ToolContext &) override { m_line = {}; }
    QPainterPath overlay() const override
    {
        QPainterPath path(m_line.p1());
        path.lineTo(m_line.p2());
        return path;
    }

private:
    void fill(ToolContext &context, const QLineF &line)
    {
        CQXImageManager &images = context.engine.images;
        const LayerId target = paintedLayer(context);
        auto writer = Need(PixelWriter::open(images, target));
        const Layer layer = *images.store().layer(target);
        const ParamValues values = options(context);
        const bool radial = values.whole(u"shape"_s) == 1;
        // Towards transparent the colour stays and alpha alone goes to 0, so no other colour mixes
        // into the run.
        const QRgba64 first = images.settings().paint.rgba64(),
                      last = values.flag(u"toTransparent"_s)
                                 ? QRgba64::fromRgba64(first.red(), first.green(), first.blue(), 0)
                                 : images.settings().background.rgba64();
        // The start goes over to layer coordinates; the way is a difference and needs no offset.
        const QPointF way = line.p2() - line.p1(), from = line.p1() - layer.offset;
        const double square = way.x() * way.x() + way.y() * way.y();
        const PageSnapshot page = images.Snapshot(context.page);
        // Worked out in 16 bits; a trace of noise keeps 8-bit steps from showing.
        const bool deep = layer.pixels.type() == PixelType::Rgba16;
        const auto make = [&](const QRect &part) {
            QImage above(part.size(), QImage::Format_RGBA64);
            for (int y = 0; y < part.height(); ++y) {
                auto *row = reinterpret_cast<quint16 *>(above.scanLine(y));
                for (int x = 0; x < part.width(); ++x, row += 4) {
                    // Measured at the middle of the pixel.
                    const QPointF p = QPointF(part.left() + x + 0.5, part.top() + y + 0.5) - from;
                    // Linear takes the share along the line, radial the distance from its start;
                    // beyond the ends the end colours go on. With way (100, 0) and p (25, 40),
                    // linear gives 2500 / 10000 = 0.25 and radial about 0.47.
                    const double t = std::clamp(radial ? std::sqrt((p.x() * p.x() + p.y() * p.y()) / square)
                                                       : (p.x() * way.x() + p.y() * way.y()) / square,
                                                0.0, 1.0);
                    // An 8-bit step is 257 in 16 bits, so the factor is about half a step. The
                    // noise depends on the place alone and is the same for all channels of a
                    // pixel.
                    const double spread = deep ? 0 : 128.0 * detail::random(5, part.left() + x, part.top() + y);
                    // A channel with equal ends gets no noise, so an opaque gradient keeps its
                    // alpha at exactly 65535.
                    const auto mix = [&](int a, int b) {
                        return quint16(std::clamp(a + (b - a) * t + (a == b ? 0 : spread), 0.0, 65535.0));
                    };
                    row[0] = mix(first.red(), last.red()), row[1] = mix(first.green(), last.green()),
                    row[2] = mix(first.blue(), last.blue()), row[3] = mix(first.alpha(), last.alpha());
                }
            }
            // On a mask the inverted gray values take the place of the old ones, with no blending:
            // white becomes 0 and black 255.
            if (layer.isMask()) {
                QImage gray = above.convertToFormat(QImage::Format_Grayscale8);
                gray.invertPixels();
                return gray;
            }
            // On a layer the gradient is laid over the present pixels, row by row. It first takes
            // on their format, because pixels::over reads both rows as one pixel type.
            QImage now = visiblePixels(*page, layer, part);
            above = above.convertToFormat(now.format());
            for (int y = 0; y < part.height(); ++y)
                pixels::over(deep ? PixelType::Rgba16 : PixelType::Rgba8, above.constScanLine(y), now.scanLine(y),
                             part.width());
            return now;
        };
        Need(writer.change(layer.pixels.rect(), make));
        images.NotifyLayerUpdate(target);
    }
    QLineF m_line;
};

} // namespace

// Tools that share a plugin name are told apart by their number. A kind passed at the end goes on
// to the tool's constructor.
QList<ToolElement> paintTools()
{
    using namespace spec;
    const auto size = [](int value) { return whole(u"size", u"サイズ", u"Size", value, 1, 500, u"px"); };
    const ParamSpec hardness = whole(u"hardness", u"硬さ", u"Hardness", 80, 0, 100, u"%"),
                    transparency = whole(u"transparency", u"透明度", u"Transparency", 0, 0, 100, u"%");
    // Has no hardness, since RetouchTool fixes its own.
    const QList<ParamSpec> retouch = {size(30), whole(u"strength", u"強さ", u"Strength", 50, 1, 100, u"%")};
    const QList<ParamSpec> picture = {text(u"picture", u"画像", u"Picture"),
                                      whole(u"size", u"サイズ", u"Size", 200, 1, 5000, u"px"), transparency,
                                      choice(u"mode", u"描画先", u"Draw on", 0,
                                             {{u"選択中のレイヤ"_s, u"This layer"_s},
                                              {u"新規レイヤ"_s, u"A new layer"_s},
                                              {u"影付き"_s, u"With shadow"_s},
                                              {u"新規レイヤと影"_s, u"A new layer, with shadow"_s}})};
    // Without a brush name the option starts empty, which gives the round tip; stamp and texture
    // start with a picture.
    const auto drawing = [&](int number, const Caption &name, BrushTool::Kind kind, int first,
                             const char16_t *brush = u"") {
        return toolElement<BrushTool>(u"qxTBrush"_s, number, name, 5, u"B"_s,
                                      {size(first), transparency, text(u"brush", u"ブラシ", u"Brush", brush)}, kind);
    };
    const auto retouching = [&](int number, const Caption &name, RetouchTool::Kind kind) {
        return toolElement<RetouchTool>(u"qxTRetouch"_s, number, name, 12, u"R"_s, retouch, kind);
    };
    return {
        drawing(1, {u"ブラシ"_s, u"Brush"_s}, BrushTool::Brush, 10),
        drawing(2, {u"ペン"_s, u"Pen"_s}, BrushTool::Pen, 10),
        drawing(3, {u"スタンプ"_s, u"Stamp"_s}, BrushTool::Stamp, 90, u"leaf-1.png"),
        drawing(4, {u"テクスチャブラシ"_s, u"Texture Brush"_s}, BrushTool::Texture, 40, u"chalk-1.png"),
        toolElement<PictureTool>(u"qxTPicture"_s, 1, {u"画像ブラシ"_s, u"Picture Brush"_s}, 6, u"P"_s, picture),
        toolElement<EraserTool>(u"qxTEraser"_s, 1, {u"消しゴム"_s, u"Eraser"_s}, 7, u"E"_s, {size(20), hardness}),
        toolElement<FillTool>(u"qxTFill"_s, 1, {u"塗りつぶし"_s, u"Fill"_s}, 8, u"G"_s,
                              {whole(u"tolerance", u"許容値", u"Tolerance", 32, 0, 255),
                               flag(u"contiguous", u"隣接", u"Contiguous", true)}),
        toolElement<GradientTool>(
            u"qxTFill"_s, 2, {u"グラデーション"_s, u"Gradient"_s}, 8, u"G"_s,
            {choice(u"shape", u"形状", u"Shape", 0, {{u"直線"_s, u"Linear"_s}, {u"円形"_s, u"Radial"_s}}),
             flag(u"toTransparent", u"透明へ", u"To transparent", false)}),
        toolElement<CloneTool>(u"qxTClone"_s, 1, {u"コピースタンプ"_s, u"Clone"_s}, 11, u"S"_s,
                               {size(30), hardness, flag(u"aligned", u"位置を固定", u"Aligned", true)}),
        retouching(1, {u"ぼかし"_s, u"Blur"_s}, RetouchTool::Blur),
        retouching(2, {u"シャープ"_s, u"Sharpen"_s}, RetouchTool::Sharpen),
        retouching(3, {u"明るく"_s, u"Lighten"_s}, RetouchTool::Lighten),
        retouching(4, {u"暗く"_s, u"Darken"_s}, RetouchTool::Darken),
    };
}

} // namespace engine
