/*
 * Turns the drawn parts of an object into the shapes, pictures and text bodies of a slide.
 * WritePart chooses by the kind of part; the writers then put out identity, place, geometry, fill,
 * line, shadow and text in the order that the format demands. A box is stored unturned, with an
 * angle that turns it about its centre, so turned outlines and patterns are first brought back.
 * Figures keep a shape known to slide programs where one fits and become free paths otherwise.
 * Text boxes and insets are computed from the board's own layout, to have lines break and stand in
 * the same places.
 */
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/export/PptxSlide.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/image/DrawImage.h"
#include "platform/FontSubstitution.h"

#include <QtMath>

using namespace Qt::StringLiterals;

// The elements of shapes, pictures and texts on slides.

namespace {

// Shares count in hundred-thousandths, angles in sixty-thousandths of a degree, and 12,700 units
// of length make a point.
constexpr int wholePercent = 100'000, degree = 60'000, emuPerPoint = 12'700;

// An angle as files count it, from 0 to below a whole turn.
int AngleOf(double degrees)
{
    const double turned = std::fmod(degrees, 360);
    // -90 becomes 270, or 16,200,000. The remainder is taken after rounding, because an angle just
    // under 360 can round up to a whole turn and has to become 0.
    return int(std::lround((turned < 0 ? turned + 360 : turned) * degree)) % (360 * degree);
}

double AngleOf(const QTransform &t)
{
    // The direction in which the x axis ends up, from -180 to 180 and clockwise on a page whose y
    // axis points down. A mirrored y axis does not show in it.
    return qRadiansToDegrees(std::atan2(t.m12(), t.m11()));
}

bool KeepsRightAngles(const QTransform &t)
{
    // Compares the dot product of the mapped axes with the area they span, so scale does not
    // matter. A slant with m21 = 0.5 and 1 on the diagonal gives 0.5 against 0.000001 and fails; a
    // transform that collapses to a line fails too.
    return std::abs(t.m11() * t.m21() + t.m12() * t.m22()) < 1e-6 * std::abs(t.determinant());
}

VAlign VerticalAlignOf(const CDrawObj &object)
{
    if (const auto *frame = dynamic_cast<const CTextGuideBox *>(&object))
        return frame->GetTextBox().GetVerticalAlignment();
    if (const auto *text = dynamic_cast<const CDrawEdit *>(&object))
        return text->GetVerticalAlignment();
    if (const auto *shape = dynamic_cast<const CDrawRect *>(&object))
        return shape->GetShapeText().vAlign;
    return VAlign::Top;
}

// The head of a line among those that slides know.
const char *GetPptxArrowType(const LineEnd &end)
{
    if (end.kind == LineEnd::None)
        return "none";
    if (end.kind != LineEnd::Arrow)
        return "oval";
    return end.width == end.length && end.centre > 100 ? "diamond"
           : end.centre == 100                         ? "triangle"
           : end.centre == 50                          ? "stealth"
                                                       : "arrow";
}

// Heads are two, three or five times as wide and as long as the line, but those of fine lines as if it had two points.
const char *GetPptxArrowSize(const LineEnd &end, int percent, double lineWidth)
{
    constexpr double finest = 2 * UnitsPerPoint;
    // An arrow of 200 percent counts as 300. On a line of three points that is medium; on one of
    // one point it is 3 * 1 / 2 = 1.5, and small.
    const int drawn = percent + (end.kind == LineEnd::Arrow ? 100 : 0); // with the line around it
    const double times = drawn / 100.0 * lineWidth / std::max(lineWidth, finest);
    return times < 2.5 ? "sm" : times < 4 ? "med" : "lg";
}

// A figure that slide programs know: there it keeps its handles, and round corners their size.
struct Preset
{
    const char *name;
    QList<std::pair<const char *, int>> adjust = {};
    double inset = 0; // of the room that it gives to texts
};

std::optional<Preset> GetPptxPreset(const CDrawObj &object, const QRectF &box, bool hasText)
{
    if (object.GetKind() == ObjectKind::TextBox && dynamic_cast<const CDrawEdit *>(&object))
        return Preset{"rect"};
    const auto *shape = dynamic_cast<const CDrawRect *>(&object);
    if (!shape || shape->HasFreeOutline())
        return {};
    const ShapeValues &values = shape->GetShapeValues();
    const double side = std::min(box.width(), box.height());
    const auto part = [side](double length) { return qRound(length / side * wholePercent); };
    // Guides measure against the shorter side. A part of 25 percent of the width in a box of 400
    // by 200 is 100 long, half that side, and gives 50,000.
    const auto across = [&](double percent) { return part(box.width() * percent / 100); };
    const bool upright = !shape->GetMirrors(); // turned over, their texts would stand on the head
    switch (shape->GetKind()) {
    case ObjectKind::Rectangle:
        return Preset{"rect"};
    case ObjectKind::RoundRect: {
        // The corner value is a whole diameter and cannot exceed the shorter side: 40 in a box of
        // 200 by 100 gives a radius of 20 and a guide of 20,000.
        const double radius = std::min(values.corner.width(), int(side)) / 2.0;
        if (std::min<double>(values.corner.width(), box.width()) !=
            std::min<double>(values.corner.height(), box.height()))
            return {}; // corners that are no quarters of a circle
        // A preset with round corners keeps texts out of them by about 0.29 of the radius on each
        // side, where the arc crosses its diagonal. The caller takes that off its own insets.
        return Preset{"roundRect", {{"adj", part(radius)}}, radius * (1 - M_SQRT1_2)};
    }
    default:
        break;
    }
    if (hasText) // the others set it elsewhere than boards do
        return {};
    switch (shape->GetKind()) {
    case ObjectKind::Ellipse:
        return Preset{"ellipse"};
    case ObjectKind::Diamond:
        return Preset{"diamond"};
    case ObjectKind::Triangle:
        return upright ? std::optional(Preset{"triangle", {{"adj", qRound(values.triangle * 1000.0)}}}) : std::nullopt;
    case ObjectKind::RightTriangle:
        return upright ? std::optional(Preset{"rtTriangle"}) : std::nullopt;
    case ObjectKind::Parallelogram:
        return Preset{"parallelogram", {{"adj", across(values.parallelogram)}}};
    case ObjectKind::Trapezoid:
        // Both slanting sides share the value, and the guide stands for one: 40 percent in a box
        // of 200 by 100 is 40 units a side, or 40,000.
        return upright ? std::optional(Preset{"trapezoid", {{"adj", across(values.trapezoid / 2)}}}) : std::nullopt;
    default:
        return {};
    }
}

// From line to line, in heights of a line. Boards take a part of the distance that is asked for between rows.
double LinePitch(double spacing, const TextFrame &frame)
{
    // A spacing of 2 means 1.85 line heights between rows but 2 between columns.
    return frame.isVertical() ? spacing : 1 + (spacing - 1) * 0.85;
}

// What the lines cover on slides, which keep the distance to the next line above each, also above the first.
QRectF LinesOnSlide(const CVectText &text, const TextLayout &layout)
{
    QRectF area = layout.bounds.toRectF();
    if (layout.lines.empty() || text.Lines().empty())
        return area;
    const double extra = (LinePitch(text.Lines().front().m_spacing, layout.frame) - 1) * layout.lines.front().thickness;
    switch (layout.frame.direction) {
    case TextDirection::Horizontal:
        area.setTop(area.top() - extra);
        break;
    case TextDirection::VerticalLeftToRight:
        area.setLeft(area.left() - extra);
        break;
    case TextDirection::VerticalRightToLeft:
        area.setRight(area.right() + extra);
        break;
    }
    return area;
}

// Other programs measure characters a little differently. With this much more room where lines end, theirs break where
// ours do: half a character, or half of what the next one would need.
QMarginsF RoomForLines(const CVectText &text, const TextLayout &layout)
{
    const bool vertical = layout.frame.isVertical();
    const int room = vertical ? layout.frame.rect.height() : layout.frame.rect.width();
    // Half a line's thickness is the upper bound; lines that wrap can only lower it.
    double more = layout.lines.front().thickness / 2.0;
    for (const TextLayout::Line &line : layout.lines) {
        const bool wraps = line.end > line.first && line.end < int(layout.chars.size()) &&
                           !text.Chars()[line.end - 1].IsLineBreak();
        if (!wraps)
            continue;
        const TextLayout::Char &next = layout.chars[line.end];
        // In a room of 100, a line of 92 followed by a character of 20 lacks 12, so 6 are given:
        // enough for small differences, too little for that character to fit.
        more = std::clamp((line.length + next.end - next.start - room) / 2, 0.0, more);
    }
    if (vertical)
        return {0, 0, 0, more};
    // The room goes to the side where lines are free to grow, so that their fixed edge stays put.
    // The first line's alignment decides for the whole text.
    const LineAlign align = text.Lines().front().m_align;
    const double left = align == LineAlign::Left ? 0 : align == LineAlign::Right ? more : more / 2;
    return {left, 0, more - left, 0};
}

QPainterPath RectPath(const QRectF &box)
{
    QPainterPath path;
    path.addRect(box);
    return path;
}

// Two points with nothing between them.
std::optional<QLineF> StraightLine(const QPainterPath &path)
{
    if (path.elementCount() != 2 || !path.elementAt(1).isLineTo())
        return {};
    return QLineF(path.elementAt(0), path.elementAt(1));
}

} // namespace

// The last two branches share the pixels: what the condition declares is still in scope in its
// else. Pixels that keep right angles go out unpainted, with angle and mirror; slanted ones have
// no such form in the file.
void PptxSlide::WritePart(const CDrawObj &object, const DrawnPart &part)
{
    if (std::holds_alternative<DrawnPart::Figure>(part.what))
        WriteFigure(object, part);
    else if (std::holds_alternative<DrawnPart::Text>(part.what))
        WriteText(part);
    else if (std::holds_alternative<DrawnPart::Label>(part.what))
        WriteLabel(part);
    else if (std::holds_alternative<DrawnPart::Picture>(part.what))
        WritePicture(part);
    else if (const auto &pixels = std::get<DrawnPart::Pixels>(part.what); KeepsRightAngles(pixels.place)) {
        const QTransform &t = pixels.place;
        const double wide = std::hypot(t.m11(), t.m12()), high = std::hypot(t.m21(), t.m22());
        QRectF box({}, QSizeF(pixels.box.width() * wide, pixels.box.height() * high));
        // The box is the one before turning. As the file turns about the centre, only the centre
        // has to go through the transform.
        box.moveCenter(t.map(pixels.box.center()));
        // The angle follows the x axis alone, so a negative determinant is made up for by a
        // vertical flip.
        WriteDrawing(AddImage(pixels.image), {box, AngleOf(t), t.determinant() < 0 ? Mirror::Vertical : Mirrors()},
                     part);
    } else { // slanted: drawn as it lies
        // The slant is painted into an upright picture of the covered area, which then needs no
        // angle.
        const QRectF box = pixels.place.mapRect(pixels.box);
        const QImage image = PaintArea(box, 1, [&pixels](QPainter &painter) {
            painter.setTransform(pixels.place, true);
            painter.drawImage(pixels.box, pixels.image);
        });
        WriteDrawing(AddImage(image), {box, 0, {}}, part);
    }
}

// ---- What every shape has

void PptxSlide::WritePptxHyperlink()
{
    if (m_link)
        m_xml.Add("a:hlinkClick", {{"r:id", m_link->id}, {"action", m_link->action}});
}

void PptxSlide::WritePptxShapeNonVisual(bool textBox)
{
    const auto head = m_xml.Open("p:nvSpPr");
    {
        const auto name = m_xml.Open("p:cNvPr", {{"id", NextId()}, {"name", textBox ? "Text" : "Shape"}});
        WritePptxHyperlink();
    }
    m_xml.Add("p:cNvSpPr", {{"txBox", textBox ? u"1"_s : QString()}});
    m_xml.Add("p:nvPr");
}

// Of a shape that is nothing but a text.
void PptxSlide::WriteTextBoxHead(const Place &place)
{
    // p:spPr ends when this function returns, so the caller goes straight on with p:txBody.
    WritePptxShapeNonVisual(true);
    const auto properties = m_xml.Open("p:spPr");
    WriteTransform(place);
    WritePreset("rect");
    m_xml.Add("a:noFill");
}

void PptxSlide::WritePptxPictureNonVisual()
{
    const auto head = m_xml.Open("p:nvPicPr");
    {
        const auto name = m_xml.Open("p:cNvPr", {{"id", NextId()}, {"name", "Picture"}});
        WritePptxHyperlink();
    }
    {
        const auto locks = m_xml.Open("p:cNvPicPr");
        m_xml.Add("a:picLocks", {{"noChangeAspect", 1}});
    }
    m_xml.Add("p:nvPr");
}

void PptxSlide::WriteCorner(const char *element, QPointF corner)
{
    m_xml.Add(element, {{"x", Emu(corner.x() + m_corner.x())}, {"y", Emu(corner.y() + m_corner.y())}});
}

void PptxSlide::WriteTransform(const Place &place)
{
    const int angle = AngleOf(place.angle);
    const auto one = [&](Mirror mirror) { return place.mirrors.testFlag(mirror) ? u"1"_s : QString(); };
    const auto transform = m_xml.Open("a:xfrm", {{"rot", angle ? QString::number(angle) : QString()},
                                                 {"flipH", one(Mirror::Horizontal)},
                                                 {"flipV", one(Mirror::Vertical)}});
    WriteCorner("a:off", place.box.topLeft());
    m_xml.Add("a:ext", {{"cx", Emu(place.box.width())}, {"cy", Emu(place.box.height())}});
}

void PptxSlide::WritePreset(const char *name, const QList<std::pair<const char *, int>> &adjust)
{
    const auto geometry = m_xml.Open("a:prstGeom", {{"prst", name}});
    const auto values = m_xml.Open("a:avLst");
    for (const auto &[guide, value] : adjust)
        m_xml.Add("a:gd", {{"name", guide}, {"fmla", u"val %1"_s.arg(value)}});
}

// In the units of the file, from the corner of the box.
void PptxSlide::WritePptxCustomGeometry(const QPainterPath &path, const QRectF &box)
{
    const auto geometry = m_xml.Open("a:custGeom");
    for (const char *empty : {"a:avLst", "a:gdLst", "a:ahLst", "a:cxnLst"})
        m_xml.Add(empty);
    m_xml.Add("a:rect", {{"l", "0"}, {"t", "0"}, {"r", "r"}, {"b", "b"}});
    const auto list = m_xml.Open("a:pathLst");
    // The path's own size equals the box in file units, so the points need no scaling.
    const auto outline = m_xml.Open("a:path", {{"w", Emu(box.width())}, {"h", Emu(box.height())}});
    const auto point = [&](int i) {
        const QPointF at = QPointF(path.elementAt(i)) - box.topLeft();
        m_xml.Add("a:pt", {{"x", Emu(at.x())}, {"y", Emu(at.y())}});
    };
    int start = 0;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo())
            start = i;
        // Qt stores a curve as three elements: two control points and the end. Moving i inside the
        // last call skips them, so a curve at 1 writes 1, 2, 3 and the loop goes on at 4.
        if (element.isCurveTo()) {
            const auto curve = m_xml.Open("a:cubicBezTo");
            point(i);
            point(i + 1);
            point(i += 2);
        } else {
            const auto step = m_xml.Open(element.isMoveTo() ? "a:moveTo" : "a:lnTo");
            point(i);
        }
        const bool last = i + 1 == path.elementCount() || path.elementAt(i + 1).isMoveTo();
        // A subpath that returns to its start is closed, so its join is drawn as a corner instead
        // of two ends. A move and a single line back do not count, as they enclose nothing.
        if (last && i > start + 1 && QPointF(path.elementAt(i)) == QPointF(path.elementAt(start)))
            m_xml.Add("a:close");
    }
}

void PptxSlide::WriteColor(const QColor &color, double opacity)
{
    const auto value = m_xml.Open("a:srgbClr", {{"val", color.name().mid(1)}});
    // Both opacities multiply: half of a half-clear colour writes 25,000. Without an alpha the
    // colour is opaque.
    const int alpha = qRound(color.alphaF() * opacity * wholePercent);
    if (alpha < wholePercent)
        m_xml.Add("a:alpha", {{"val", std::max(0, alpha)}});
}

void PptxSlide::WriteSolidFill(const QColor &color, double opacity)
{
    const auto fill = m_xml.Open("a:solidFill");
    WriteColor(color, opacity);
}

void PptxSlide::WriteFill(const QBrush &brush, const QRectF &box, const QTransform &turn, double opacity)
{
    if (brush.style() == Qt::NoBrush) {
        m_xml.Add("a:noFill");
    } else if (brush.style() == Qt::SolidPattern) {
        WriteSolidFill(brush.color(), opacity);
    } else if (brush.style() == Qt::LinearGradientPattern) {
        const auto *gradient = static_cast<const QLinearGradient *>(brush.gradient());
        const auto fill = m_xml.Open("a:gradFill", {{"rotWithShape", 1}});
        {
            const auto list = m_xml.Open("a:gsLst");
            QGradientStops stops = gradient->stops();
            if (stops.size() == 3 &&
                std::abs(stops[1].first - 0.5) < 0.01) // it says nothing, and confuses some readers
                stops.removeAt(1);
            for (const QGradientStop &stop : std::as_const(stops)) {
                const auto at = m_xml.Open("a:gs", {{"pos", qRound(stop.first * wholePercent)}});
                WriteColor(stop.second, opacity);
            }
        }
        const QLineF way(gradient->start(), gradient->finalStop());
        // Towards a corner, whatever the proportions of the shape.
        const bool diagonal = way.dx() != 0 && way.dy() != 0;
        // QLineF counts angles against the clock and files count them with it: a gradient straight
        // down has 270 in Qt and becomes 90.
        const double angle = diagonal ? (way.dx() > 0 ? (way.dy() > 0 ? 45 : 315) : (way.dy() > 0 ? 135 : 225))
                                      : 360 - way.angle();
        m_xml.Add("a:lin", {{"ang", AngleOf(angle)}, {"scaled", 1}});
    } else { // textures, patterns and other gradations: a picture that turns with the shape
        const QImage image = PaintArea(box, 1, [&](QPainter &painter) {
            // The brush is laid out on the page, so the turned box is filled there and the view
            // turned back. Once the file turns the shape, the pattern lies as it did on the page.
            painter.setTransform(turn.inverted(), true);
            painter.fillPath(turn.map(RectPath(box)), brush);
        });
        WritePictureFill("a:blipFill", AddImage(image), opacity);
    }
}

void PptxSlide::WritePictureFill(const char *element, const QString &media, double opacity, const Insets &crop)
{
    const auto fill = m_xml.Open(
        element, {{"rotWithShape", QLatin1StringView(element) == "a:blipFill"_L1 ? u"1"_s : QString()}});
    // Media that could not be added have an empty name. The element is still written, as a picture
    // needs its fill.
    if (!media.isEmpty()) {
        const auto picture = m_xml.Open("a:blip", {{"r:embed", m_relations.Add("image", media)}});
        if (opacity < 1)
            m_xml.Add("a:alphaModFix", {{"amt", qRound(opacity * wholePercent)}});
    }
    const auto part = [](double share) { return qRound(share * wholePercent); };
    m_xml.Add(
        "a:srcRect",
        {{"l", part(crop.left())}, {"t", part(crop.top())}, {"r", part(crop.right())}, {"b", part(crop.bottom())}});
    const auto stretch = m_xml.Open("a:stretch");
    m_xml.Add("a:fillRect");
}

void PptxSlide::WriteOutline(const QPen &pen, double opacity, const ObjectStyle *ends)
{
    if (pen.style() == Qt::NoPen) {
        const auto line = m_xml.Open("a:ln");
        m_xml.Add("a:noFill");
        return;
    }
    const char *cap = pen.capStyle() == Qt::RoundCap ? "rnd" : pen.capStyle() == Qt::SquareCap ? "sq" : "flat";
    const auto line = m_xml.Open("a:ln", {{"w", Emu(pen.widthF())}, {"cap", cap}});
    WriteSolidFill(pen.color(), opacity);
    // Qt gives dashes in widths of the pen, which is also the measure of the file.
    const QList<qreal> dashes = pen.style() == Qt::SolidLine ? QList<qreal>() : pen.dashPattern();
    if (!dashes.isEmpty()) {
        const auto pattern = m_xml.Open("a:custDash");
        const double caps = pen.capStyle() == Qt::FlatCap ? 0 : 1; // slides count them as part of the dash
        // Dash 3 and gap 2 with round caps become 400,000 and 100,000. The gap stops at 0 where
        // caps would close it.
        for (qsizetype i = 0; i + 1 < dashes.size(); i += 2)
            m_xml.Add("a:ds", {{"d", qRound((dashes[i] + caps) * wholePercent)},
                               {"sp", qRound(std::max(0.0, dashes[i + 1] - caps) * wholePercent)}});
    }
    if (pen.joinStyle() == Qt::RoundJoin)
        m_xml.Add("a:round");
    else if (pen.joinStyle() == Qt::BevelJoin)
        m_xml.Add("a:bevel");
    else // the whole tip counts there, half of it here
        m_xml.Add("a:miter", {{"lim", qRound(2 * pen.miterLimit() * wholePercent)}});
    if (!ends)
        return;
    for (const auto &[name, end] : {std::pair("a:headEnd", &ends->startEnd), {"a:tailEnd", &ends->endEnd}}) {
        const int length = end->kind == LineEnd::Arrow ? end->length : end->width;
        m_xml.Add(name, {{"type", GetPptxArrowType(*end)},
                         {"w", GetPptxArrowSize(*end, end->width, pen.widthF())},
                         {"len", GetPptxArrowSize(*end, length, pen.widthF())}});
    }
}

// area: what the shape covers on the page.
void PptxSlide::WriteShadow(const std::optional<CShadowData> &shadow, const QRectF &area, bool soft)
{
    if (!shadow)
        return;
    const auto effects = m_xml.Open("a:effectLst");
    // Soft shadows fade from their edge inwards here, there to both sides of it: that edge lies further in. Programs
    // agree only about sizes that are taken from the upper left corner.
    const double fading = soft ? std::clamp(shadow->blur, 0, 99) / 100.0 : 0, size = 1 - fading / 2;
    // For blur 40 on 200 by 100: fading 0.4, size 0.8, radius 10. Scaling from the upper left
    // corner takes 40 off the width and 20 off the height, so moving by half of that, 20 and 10,
    // centres the smaller shadow again.
    const double radius = std::min(area.width(), area.height()) / 2 * fading / 2;
    const double right = shadow->offsetX + area.width() * (1 - size) / 2;
    const double down = shadow->offsetY + area.height() * (1 - size) / 2;
    const QString scale = fading > 0 ? QString::number(qRound(size * wholePercent)) : QString();
    // The offset goes out as length and direction: 3 to the right and 4 down are a distance of 5.
    const auto thrown = m_xml.Open("a:outerShdw", {{"blurRad", Emu(radius)},
                                                   {"dist", Emu(std::hypot(right, down))},
                                                   {"dir", AngleOf(qRadiansToDegrees(std::atan2(down, right)))},
                                                   {"sx", scale},
                                                   {"sy", scale},
                                                   {"algn", "tl"},
                                                   {"rotWithShape", 0}});
    WriteColor(fromColorRef(shadow->color), OpacityOf(shadow->transparency));
}

// ---- Figures

void PptxSlide::WriteFigure(const CDrawObj &object, const DrawnPart &part, const DrawnPart::Text *text,
                            const ObjectStyle *ends)
{
    const auto &figure = std::get<DrawnPart::Figure>(part.what);
    const auto shape = m_xml.Open("p:sp");
    WritePptxShapeNonVisual();
    Form form;
    {
        const auto properties = m_xml.Open("p:spPr");
        // Comes first, both for the order in the file and because the fill needs its box and turn.
        form = WriteForm(object, figure.path, text);
        WriteFill(figure.brush, form.box, form.turn, part.opacity);
        WriteOutline(figure.pen, part.opacity, ends);
        // Figures without a fill cast hard shadows, which are neither shrunk nor blurred.
        WriteShadow(part.shadow, figure.path.boundingRect(), figure.brush.style() != Qt::NoBrush);
    }
    if (text)
        WriteFigureText(object, *text, form);
}

PptxSlide::Form PptxSlide::WriteForm(const CDrawObj &object, const QPainterPath &outline, bool hasText)
{
    Form form{outline.boundingRect()};
    // A box has no direction, so flips carry it: from (100, 0) to (0, 50) the width runs backwards
    // and flipH is set. Without them, heads would sit on the wrong ends and this line would fall
    // the other way.
    if (const std::optional<QLineF> line = StraightLine(outline)) {
        Mirrors mirrors;
        mirrors.setFlag(Mirror::Horizontal, line->dx() < 0);
        mirrors.setFlag(Mirror::Vertical, line->dy() < 0);
        WriteTransform({form.box, 0, mirrors});
        WritePreset("line");
        return form;
    }
    // The object's own outline is turned by the file, so that its text and later changes turn with it.
    const bool own = !object.IsSlanted() && outline == object.GetOutline();
    const bool turned = own && object.GetAngle() != 0;
    if (turned)
        form.turn = object.GetTransform();
    // An outline that is not the object's own keeps its own bounds, unless there is a text: its
    // insets are measured from the object's box.
    if (own || hasText)
        form.box = object.GetPositionRef().normalized().toRectF();
    // At least one unit each way, as GetPptxPreset divides by the shorter side.
    form.box.setSize(form.box.size().expandedTo({1, 1}));
    WriteTransform({form.box, turned ? object.GetAngle() : 0, {}});
    if (const std::optional<Preset> preset = own ? GetPptxPreset(object, form.box, hasText) : std::nullopt) {
        WritePreset(preset->name, preset->adjust);
        form.inset = preset->inset;
        return form;
    }
    // The outline already lies turned on the page, and the file turns it again, so it goes back
    // first.
    QPainterPath path = turned ? form.turn.inverted().map(outline) : outline;
    // Overlapping parts that winding fills as one are merged, so that they do not depend on the
    // fill rule of the reader. From 5000 elements on the path goes out as it is.
    if (path.fillRule() == Qt::WindingFill && path.elementCount() < 5000)
        path = path.simplified();
    WritePptxCustomGeometry(path, form.box);
    return form;
}

void PptxSlide::WriteFigureText(const CDrawObj &object, const DrawnPart::Text &text, const Form &form)
{
    const QRectF &box = form.box;
    const TextLayout &layout = text.text.Layout(text.frame);
    const QRectF room = text.frame.rect.toRectF(), lines = LinesOnSlide(text.text, layout);
    // Left and right come from the frame of the text, top and bottom from the lines themselves,
    // widened by what slides put above the first.
    Insets insets{room.left() - box.left(), lines.top() - box.top(), box.right() - room.right(),
                  box.bottom() - lines.bottom()};
    const char *anchor = "t";
    if (text.frame.isVertical()) {
        // For columns it is the other way round: the frame sets top and bottom, the lines the
        // right edge, and the left stays open.
        insets = {0, room.top() - box.top(), box.right() - lines.right(), box.bottom() - room.bottom()};
    } else {
        const double above = insets.top(), below = insets.bottom();
        // At the top or bottom, the inset opposite the anchor is dropped, so lines that turn out
        // taller have room to spread.
        switch (VerticalAlignOf(object)) {
        case VAlign::Top:
            insets.setBottom(0);
            break;
        case VAlign::Centre:
            anchor = "ctr";
            // Only the difference matters for centring: 30 above and 10 below become 20 and 0,
            // with the same middle.
            insets.setTop(std::max(0.0, above - below));
            insets.setBottom(std::max(0.0, below - above));
            break;
        case VAlign::Bottom:
            anchor = "b";
            insets.setTop(0);
            break;
        }
    }
    // The preset's own inset is already applied by the reader, and RoomForLines widens the text.
    // What falls below 0 is cut off in WritePptxTextBody.
    insets -= QMarginsF(form.inset, form.inset, form.inset, form.inset) + RoomForLines(text.text, layout);
    WritePptxTextBody(text, insets, anchor, true);
}

// ---- Pictures

void PptxSlide::WritePicture(const DrawnPart &part)
{
    const auto &[image, frame] = std::get<DrawnPart::Picture>(part.what);
    const CImageFile &file = image->GetImageFile();
    const QString extension = file.GetKind() == PictureKind::Png ? u"png"_s : u"jpg"_s;
    // Null when the photograph is to be used as it is. Otherwise the new picture is encoded in the
    // kind of the original, and if that fails the original goes in.
    const QImage fewer = PhotographForPlace(*image);
    const Result<QByteArray> reduced = fewer.isNull() ? Result<QByteArray>(QByteArray())
                                                      : picture::encode(fewer, file.GetKind());
    const QString media = reduced && !reduced->isEmpty() ? m_package.AddMedia(*reduced, extension)
                          : file.IsEmbedded()            ? m_package.AddMedia(file.GetFileData(), extension)
                                              : m_package.AddMediaFile(image->GetWorkingFilePath(), extension);
    const QSizeF size = file.GetInfo().size();
    const Rect crop = image->GetCrop();
    const auto picture = m_xml.Open("p:pic");
    WritePptxPictureNonVisual();
    // The crop is a rectangle in pixels, the file wants shares cut off: 100 to 900 of 1000 gives
    // 0.1 on the left and 0.1 on the right.
    WritePictureFill("p:blipFill", media, part.opacity,
                     {crop.left / size.width(), crop.top / size.height(), 1 - crop.right / size.width(),
                      1 - crop.bottom / size.height()});
    const auto properties = m_xml.Open("p:spPr");
    const QRectF box = image->GetPositionRef().normalized().toRectF();
    WriteTransform({box, image->GetAngle(), image->GetMirrors()});
    WritePreset("rect");
    if (frame)
        WriteOutline(*frame, part.opacity);
    WriteShadow(part.shadow, image->GetOutline().boundingRect());
}

void PptxSlide::WriteDrawing(const QString &media, const Place &place, const DrawnPart &part)
{
    const auto picture = m_xml.Open("p:pic");
    WritePptxPictureNonVisual();
    WritePictureFill("p:blipFill", media, part.opacity);
    const auto properties = m_xml.Open("p:spPr");
    WriteTransform(place);
    WritePreset("rect");
    WriteShadow(part.shadow, place.box);
}

// ---- Texts

void PptxSlide::WriteText(const DrawnPart &part)
{
    const auto &text = std::get<DrawnPart::Text>(part.what);
    const TextLayout &layout = text.text.Layout(text.frame);
    // More lines in the layout than in the text mean that some were broken by the frame.
    const bool wraps = layout.lines.size() > text.text.Lines().size();
    QRectF box = text.frame.rect.toRectF();
    const QRectF lines = LinesOnSlide(text.text, layout);
    if (text.frame.isVertical()) {
        box.setLeft(lines.left());
        box.setRight(lines.right());
    } else {
        box.setTop(lines.top());
        box.setBottom(lines.bottom());
    }
    // Texts that do not wrap go out with wrap off and need no spare room.
    if (wraps)
        box += RoomForLines(text.text, layout);
    const QTransform &t = text.place;
    QRectF placed(box);
    placed.moveCenter(t.map(box.center()));
    const auto shape = m_xml.Open("p:sp");
    WriteTextBoxHead({placed, AngleOf(t), {}});
    WritePptxTextBody(text, {}, "t", wraps);
}

void PptxSlide::WritePptxTextBody(const DrawnPart::Text &text, const Insets &insets, const char *anchor, bool wrap)
{
    const auto body = m_xml.Open("p:txBody");
    const auto inset = [&](double units) { return Emu(std::max(0.0, units)); };
    const QString vertical = text.frame.direction == TextDirection::VerticalRightToLeft   ? u"eaVert"_s
                             : text.frame.direction == TextDirection::VerticalLeftToRight ? u"mongolianVert"_s
                                                                                          : QString();
    {
        const auto properties = m_xml.Open("a:bodyPr", {{"vert", vertical},
                                                        {"wrap", wrap ? "square" : "none"},
                                                        {"lIns", inset(insets.left())},
                                                        {"tIns", inset(insets.top())},
                                                        {"rIns", inset(insets.right())},
                                                        {"bIns", inset(insets.bottom())},
                                                        {"rtlCol", 0},
                                                        {"anchor", anchor}});
        m_xml.Add("a:noAutofit");
    }
    m_xml.Add("a:lstStyle");
    const std::vector<CCharData> &chars = text.text.Chars();
    size_t next = 0;
    for (const CLineData &line : text.text.Lines()) {
        const auto paragraph = m_xml.Open("a:p");
        const size_t end = std::min(chars.size(), next + size_t(std::max(0, line.m_count)));
        // Style of the paragraph's first character. An empty last paragraph has none, so it takes
        // the last character of the text, and an empty text the defaults.
        const CCharData look = chars.empty() ? CCharData() : chars[std::min(next, chars.size() - 1)];
        {
            // Columns begin at the top; where they stand is up to the shape.
            const char *align = !vertical.isEmpty()                 ? "l"
                                : line.m_align == LineAlign::Centre ? "ctr"
                                : line.m_align == LineAlign::Right  ? "r"
                                                                    : "l";
            const auto properties = m_xml.Open("a:pPr", {{"algn", align}});
            const auto spacing = m_xml.Open("a:lnSpc");
            // Faces whose characters fill their cell would get a fifth more.
            const double part = emSizeOfCell(look.m_face, 1000) > 950 ? 0.82 : 1;
            // Spacing 2 across the page gives 185,000, or 151,700 for faces that fill their cell.
            m_xml.Add("a:spcPct", {{"val", qRound(LinePitch(line.m_spacing, text.frame) * part * wholePercent)}});
        }
        while (next < end) {
            const CCharData &style = chars[next];
            QString run;
            // A run goes on while style and spacing stay the same. Breaks are passed over but not
            // written, as the end of the paragraph makes them.
            for (; next < end && chars[next].SameStyle(style) && chars[next].m_spacing == style.m_spacing; ++next)
                if (!chars[next].IsLineBreak())
                    run += QString::fromUcs4(&chars[next].m_code, 1);
            if (!run.isEmpty()) {
                const auto element = m_xml.Open("a:r");
                WritePptxTextRun(style, "a:rPr");
                const auto content = m_xml.Open("a:t");
                m_xml.AddText(run);
            }
        }
        // Sets the height of a paragraph without characters, which has no run to take it from.
        WritePptxTextRun(look, "a:endParaRPr");
    }
}

void PptxSlide::WritePptxTextRun(const CCharData &style, const char *element)
{
    const double em = emSizeOfCell(style.m_face, style.m_size);
    const double usual = 3600;
    // Hundredths of a point. em counts as points at 3600 a unit and grows with the slide: 10 at
    // 7200 writes 2000. The limits are 1 and 4000 points.
    const int size = std::clamp(qRound(em * 100 * m_emu / usual), 100, 400'000);
    const auto one = [](bool on) { return on ? u"1"_s : QString(); };
    // Extra distance in hundredths of a point: 1.1 at 20 points is 0.1 * 2000 = 200.
    const int spacing = qRound((style.m_spacing - 1) * size);
    const auto run = m_xml.Open(element, {{"kumimoji", 1},
                                          {"lang", "ja-JP"},
                                          {"altLang", "en-US"},
                                          {"sz", size},
                                          {"b", one(style.m_bold)},
                                          {"i", one(style.m_italic)},
                                          {"u", style.m_underline ? u"sng"_s : QString()},
                                          {"spc", spacing ? QString::number(spacing) : QString()}});
    WriteSolidFill(style.m_color);
    WriteFace(style.m_face);
}

void PptxSlide::WriteFace(const QString &face)
{
    // Both scripts get the face, or Japanese text would fall back to the theme's.
    for (const char *script : {"a:latin", "a:ea"})
        m_xml.Add(script, {{"typeface", face}});
}

void PptxSlide::WriteLabel(const DrawnPart &part)
{
    const auto &label = std::get<DrawnPart::Label>(part.what);
    const QTransform &t = label.place;
    // The determinant is the change in area, so its root is the scale in length.
    const double scale = std::sqrt(std::abs(t.determinant()));
    QRectF box({}, label.box.size() * scale);
    box.moveCenter(t.map(label.box.center()));
    const auto shape = m_xml.Open("p:sp");
    WriteTextBoxHead({box, AngleOf(t), {}});
    const auto body = m_xml.Open("p:txBody");
    m_xml.Add("a:bodyPr", {{"wrap", "none"}, {"lIns", 0}, {"tIns", 0}, {"rIns", 0}, {"bIns", 0}, {"anchor", "ctr"}});
    m_xml.Add("a:lstStyle");
    const auto paragraph = m_xml.Open("a:p");
    m_xml.Add("a:pPr", {{"algn", "ctr"}});
    const auto run = m_xml.Open("a:r");
    {
        const QFontInfo info(label.font);
        // pixelSize() is -1 for a font set in points; QFontInfo then tells the size in pixels.
        const double pixels = label.font.pixelSize() > 0 ? label.font.pixelSize() : info.pixelSize();
        // 20 pixels at scale 1 and 3600 a unit are 72,000 units of the file, or 5.67 points, and
        // write 567.
        const int size = std::clamp(qRound(pixels * scale * m_emu / emuPerPoint * 100), 100, 400'000);
        const auto look = m_xml.Open("a:rPr", {{"lang", "ja-JP"}, {"sz", size}, {"b", label.font.bold() ? 1 : 0}});
        WriteSolidFill(label.color, part.opacity);
        WriteFace(documentFace(label.font.family()));
    }
    const auto content = m_xml.Open("a:t");
    m_xml.AddText(label.text);
}
