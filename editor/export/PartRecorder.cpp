/*
 * Turns the drawing of an object into a list of parts: figures, texts, labels, pictures and pixels
 * in page units. Record() lets the object draw itself with a painter on this device. What it
 * offers through the content target arrives in TakeText(), TakePicture() and TakeShadow(); what it
 * paints in the ordinary way arrives in the Engine, which applies transform, pen, brush and clip
 * itself. Both ways end in Add(), which joins parts that belong together, so the order of the list
 * is the order of drawing.
 */
#include "editor/export/PartRecorder.h"

#include "editor/image/DrawImage.h"

#include <QPaintEngine>

#include <cmath>

namespace {

// A unit is 0.1 mm, so an inch of 25.4 mm has 254 of them.
constexpr int unitsPerInch = 254;
constexpr double hairline = 1; // what a pixel of a cosmetic pen is worth

double ScaleOf(const QTransform &t)
{
    // The root of the change in area: 1 for turning and mirroring, and the mean where the
    // directions differ, as 4 for a scale of 2 by 8.
    return std::sqrt(std::abs(t.determinant()));
}

// Whether lines along one direction come out visibly thicker than along another.
bool StretchesLines(const QTransform &t)
{
    constexpr double visible = 1.1;
    // The lengths that a unit step along x and along y has after the transform; turning alone
    // leaves both at 1.
    const double x = std::hypot(t.m11(), t.m12()), y = std::hypot(t.m21(), t.m22());
    return std::max(x, y) > visible * std::min(x, y);
}

} // namespace

// Receives what QPainter draws and hands it to the owner as parts. It claims to support
// transforms, so QPainter passes coordinates as they were given and the engine has to map them.
// Lines, rectangles and ellipses come in through QPaintEngine's defaults, which end in
// drawPolygon() or drawPath().
class PartRecorder::Engine : public QPaintEngine
{
public:
    explicit Engine(PartRecorder &owner)
        : QPaintEngine(AllFeatures & ~(PorterDuff | BlendModes | RasterOpModes)), m_owner(owner)
    {}
    bool begin(QPaintDevice *) override
    {
        m_state = {}; // painters tell only what differs from the start
        return true;
    }
    bool end() override { return true; }
    Type type() const override { return User; }

    void updateState(const QPaintEngineState &state) override
    {
        const DirtyFlags dirty = state.state();
        if (dirty & DirtyTransform)
            m_state.transform = state.transform();
        if (dirty & DirtyPen)
            m_state.pen = state.pen();
        if (dirty & DirtyBrush)
            m_state.brush = state.brush();
        if (dirty & DirtyOpacity)
            m_state.opacity = state.opacity();
        if (dirty & DirtyClipEnabled)
            m_state.clipOn = state.isClipEnabled();
        if (dirty & (DirtyClipPath | DirtyClipRegion)) {
            QPainterPath area;
            if (dirty & DirtyClipPath)
                area = state.clipPath();
            else
                area.addRegion(state.clipRegion());
            // A clip is given in the coordinates that hold when it is set. Mapped to the page at
            // once, it stays in place when the painter's transform changes later.
            area = state.transform().map(area);
            if (state.clipOperation() == Qt::NoClip)
                m_state.clip.reset();
            else if (state.clipOperation() == Qt::IntersectClip && m_state.clip)
                m_state.clip = m_state.clip->intersected(area);
            else
                m_state.clip = area;
        }
    }

    using QPaintEngine::drawPolygon;
    void drawPolygon(const QPointF *points, int count, PolygonDrawMode mode) override
    {
        // Without a point there is no points[0] to start the path from.
        if (count < 1)
            return;
        QPainterPath path(points[0]);
        for (int i = 1; i < count; ++i)
            path.lineTo(points[i]);
        if (mode != PolylineMode)
            path.closeSubpath();
        path.setFillRule(mode == WindingMode ? Qt::WindingFill : Qt::OddEvenFill);
        // A polyline stays open and gets no filling, whatever brush is set.
        Draw(path, mode != PolylineMode);
    }
    void drawPath(const QPainterPath &path) override { Draw(path, true); }

    void drawPixmap(const QRectF &target, const QPixmap &pixmap, const QRectF &source) override
    {
        drawImage(target, pixmap.toImage(), source, {});
    }
    void drawImage(const QRectF &target, const QImage &image, const QRectF &source, Qt::ImageConversionFlags) override
    {
        // Copies the part only where less than the whole image is shown. A source with fractions
        // is widened to whole pixels: 0.5 to 9.2 becomes 0 to 10.
        const QImage part = source == QRectF(image.rect()) ? image : image.copy(source.toAlignedRect());
        m_owner.Add({DrawnPart::Pixels{part, target, m_state.transform}, m_state.opacity});
    }
    void drawTextItem(const QPointF &at, const QTextItem &item) override
    {
        // Text is placed by its baseline, a box by its top: with the baseline at 100, an ascent of
        // 30 and a descent of 8 it reaches from 70 to 108.
        const QRectF box(at.x(), at.y() - item.ascent(), item.width(), item.ascent() + item.descent());
        m_owner.Add(
            {DrawnPart::Label{item.text(), item.font(), m_state.pen.color(), box, m_state.transform}, m_state.opacity});
    }

private:
    // Maps a path to the page and adds it with the pen and brush of the state; area tells whether
    // it may be filled. The state is changed for the inner calls and put back afterwards, since
    // QPainter reports only changes and would not restore it.
    void Draw(const QPainterPath &path, bool area)
    {
        const QPen pen = m_state.pen;
        // A pen of width 10 under a scale of 1 by 3 gives vertical lines of 10 and horizontal ones
        // of 30, which a single width cannot express. So the outline of the line is filled as an
        // area of its own.
        if (pen.style() != Qt::NoPen && pen.widthF() > 0 && !pen.isCosmetic() && StretchesLines(m_state.transform)) {
            // Without a pen the inner calls do not come into this branch again. The filling goes
            // first, as the line lies on top of it.
            m_state.pen = Qt::NoPen;
            if (area && m_state.brush.style() != Qt::NoBrush)
                Draw(path, true);
            const QBrush brush = std::exchange(m_state.brush, pen.brush());
            Draw(QPainterPathStroker(pen).createStroke(path), true); // other programs draw all lines evenly
            m_state.brush = brush;
            m_state.pen = pen;
            return;
        }
        DrawnPart::Figure figure;
        figure.path = m_state.transform.map(path);
        if (area && m_state.brush.style() != Qt::NoBrush) {
            figure.brush = m_state.brush;
            // The brush's own transform applies first, then that of the page, so gradients and
            // patterns move along with the figure.
            figure.brush.setTransform(m_state.brush.transform() * m_state.transform);
        }
        if (m_state.pen.style() != Qt::NoPen) {
            figure.pen = m_state.pen;
            const bool thin = m_state.pen.isCosmetic() || m_state.pen.widthF() == 0;
            figure.pen.setWidthF(thin ? hairline : m_state.pen.widthF() * ScaleOf(m_state.transform));
            // The width is in page units now. A cosmetic pen would have it read as pixels instead.
            figure.pen.setCosmetic(false);
        }
        // What lies wholly inside the clip needs no cutting, and what lies wholly outside is
        // dropped. Only a figure without a line is cut: a pen would also follow the edge where the
        // path was cut.
        if (m_state.clip && m_state.clipOn && !m_state.clip->contains(figure.path.boundingRect())) {
            if (!m_state.clip->intersects(figure.path.boundingRect()))
                return;
            if (figure.pen.style() == Qt::NoPen)
                figure.path = figure.path.intersected(*m_state.clip);
        }
        // A lone starting point, or the empty rest of an intersection, shows nothing.
        if (figure.path.elementCount() > 1)
            m_owner.Add({figure, m_state.opacity});
    }

    struct State
    {
        QTransform transform;
        QPen pen;
        QBrush brush;
        double opacity = 1;
        // Empty means that nothing is clipped. It is kept while clipOn is false, so that clipping
        // can be switched on again.
        std::optional<QPainterPath> clip; // on the page
        bool clipOn = true;
    };
    PartRecorder &m_owner;
    State m_state;
};

PartRecorder::PartRecorder() : m_engine(std::make_unique<Engine>(*this)) {}

// Defined here because the unique_ptr needs the complete Engine to delete it.
PartRecorder::~PartRecorder() = default;

QPaintEngine *PartRecorder::paintEngine() const
{
    return m_engine.get();
}

int PartRecorder::metric(PaintDeviceMetric metric) const
{
    constexpr int side = 100'000; // as large as any page
    switch (metric) {
    case PdmWidth:
    case PdmHeight:
        return side;
    case PdmWidthMM:
    case PdmHeightMM:
        // Has to agree with the resolution: 100,000 units at 254 per inch are 10,000 mm.
        return side / 10;
    case PdmDpiX:
    case PdmDpiY:
    case PdmPhysicalDpiX:
    case PdmPhysicalDpiY:
        return unitsPerInch;
    case PdmNumColors:
        return 0;
    case PdmDepth:
        return 32;
    case PdmDevicePixelRatio:
        return 1;
    default:
        return QPaintDevice::metric(metric);
    }
}

QImage PhotographForPlace(const CDrawImage &picture)
{
    constexpr double finest = 220 / 254.0; // pixels for each unit of the page
    const CImageFile &file = picture.GetImageFile();
    const QSizeF place = picture.GetPositionRef().normalized().size(), shown = picture.GetCrop().size();
    // Takes the direction that needs more pixels. A crop of 4000 by 3000 on 2000 by 1500 units
    // gives 0.866 * 0.5 = 0.433, and a file of that size is decoded to 1732 by 1299.
    const double factor = finest * std::max(place.width() / shown.width(), place.height() / shown.height());
    // Put as a negation so that 0 / 0, from an empty place with an empty crop, ends here too.
    if (!(factor < 0.99)) // a few pixels are not worth blurring all
        return {};
    // A very narrow file could be rounded to a side of 0, hence at least one pixel.
    const Result<QImage> image = file.Decode((QSizeF(file.GetInfo().size()) * factor).toSize().expandedTo({1, 1}));
    return image ? *image : QImage();
}

// Crossings and walls are handed in and fetched back, so they are worked out once and then serve
// the following objects. This makes a recorder good for the objects of one page.
std::vector<DrawnPart> PartRecorder::Record(const CDrawObj &object)
{
    // The last call moved the list away, and a shadow may be left that no part took. Neither may
    // get into this object.
    m_parts.clear();
    m_shadow.reset();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    DrawContext context(painter, DrawContext::Purpose::Slides);
    context.content = this;
    context.crossings = m_crossings;
    context.walls = m_walls;
    object.Draw(context);
    m_crossings = context.crossings;
    m_walls = context.walls;
    painter.end();
    return std::move(m_parts);
}

// An area and the line around it are one figure, and so are a picture and its frame.
void PartRecorder::Add(DrawnPart part)
{
    const auto *figure = std::get_if<DrawnPart::Figure>(&part.what);
    // Only a figure without filling can be the line around something, and with another opacity the
    // two could not be one part.
    if (figure && figure->brush.style() == Qt::NoBrush && !m_parts.empty() && m_parts.back().opacity == part.opacity) {
        if (auto *area = std::get_if<DrawnPart::Figure>(&m_parts.back().what);
            area && area->pen.style() == Qt::NoPen && area->path == figure->path) {
            area->pen = figure->pen;
            return;
        }
        if (auto *picture = std::get_if<DrawnPart::Picture>(&m_parts.back().what);
            picture && !picture->frame && picture->image->GetOutline() == figure->path) {
            picture->frame = figure->pen;
            return;
        }
    }
    // The first part that is added after TakeShadow() gets the shadow, and the ones after it get
    // none.
    part.shadow = std::exchange(m_shadow, {});
    m_parts.push_back(std::move(part));
}

bool PartRecorder::TakeText(const QPainter &painter, const CVectText &text, const TextFrame &frame)
{
    if (text.IsEmpty())
        return true;
    DrawnPart::Text part{text, frame, painter.transform()};
    const double scale = ScaleOf(part.place);
    if (std::abs(scale - 1) > 0.001) { // letters have the size that they are seen in
        part.text.ScaleAllSizes(scale);
        part.frame.rect = Rect::fromRectF(QTransform::fromScale(scale, scale).mapRect(frame.rect.toRectF()));
        // The inverse scale makes up for the larger text. At a scale of 2, a frame 100 wide
        // becomes 200, and 200 * 1/2 * 2 still covers 200 on the page.
        part.place = QTransform::fromScale(1 / scale, 1 / scale) * part.place;
    }
    Add({std::move(part), painter.opacity()});
    return true;
}

// Photographs stay whole. What only this program can show of others comes as pixels, and so does what turns with
// something around it.
bool PartRecorder::TakePicture(const QPainter &painter, const CDrawImage &picture)
{
    const QTransform &outer = painter.transform();
    // Turned, sheared or mirrored surroundings are refused, as a Picture part has no transform to
    // keep them in.
    if (outer.type() > QTransform::TxScale || outer.m11() < 0 || outer.m22() < 0)
        return false;
    const CImageFile &file = picture.GetImageFile();
    const bool known = file.GetKind() == PictureKind::Jpeg || file.GetKind() == PictureKind::Png;
    // The file goes out as it is, so what shows must be its first page and layer, upright
    // (orientation 1) and unchanged.
    if (!known || file.GetPages().value(0).orientation != 1 || file.GetPage() != 0 || file.GetLayer() != 0 ||
        picture.HasEffects() || picture.IsTransparent() || picture.IsSlanted() || !file.IsAvailable())
        return false;
    // The part points to the object itself and must not outlive it.
    Add({DrawnPart::Picture{&picture, {}}, painter.opacity() * OpacityOf(picture.GetTransparency())});
    return true;
}

// Slide programs disagree about shadows that lie on the floor: those are drawn.
bool PartRecorder::TakeShadow(const CShadowData &shadow)
{
    if (shadow.style == ShadowKind::Cast)
        return false;
    m_shadow = shadow;
    return true;
}
