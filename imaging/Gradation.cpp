/*
 * Fills shapes with a run from one colour to another: along a line, in a circle, in square rings
 * or as a fan. The course of the colours is worked out in one place and goes to Qt as gradient
 * stops, or to the fan as single colours where it is painted in wedges. Straight and round kinds
 * fill the region directly with a brush, while rings and fan paint a larger area under a clip. The
 * colours and the kind can be stored in an archive, and a helper draws plain frames.
 */
#include "imaging/Gradation.h"

#include "platform/Archive.h"
#include "platform/ColorRef.h"

#include <QBrush>
#include <QPaintEngine>
#include <QPainter>

#include <cmath>

namespace {

// How far towards colour 2 a gradation has come at x of its way. It never arrives quite.
struct Course
{
    double middle; // the share of colour 2 at 1 - middle of the way

    // Kept from 1 to 99, because both the middle and its rest to 1 are divisors below.
    explicit Course(int midPoint) : middle(std::clamp(midPoint, 1, 99) / 100.0) {}
    // Two straight pieces that meet at the bend. With a midpoint of 25 the bend is at 0.75: the
    // share rises slowly to 0.25 there, then steeply to 0.99 at the end.
    double at(double x) const
    {
        const double bend = 1 - middle;
        return x < bend ? x * middle / bend : middle + (0.99 - middle) / middle * (x - bend);
    }
};

QColor mixed(const CGradationInfo &info, double share)
{
    // Rounds towards the first colour, also when the channel falls. From 0 to 255 a share of 0.99
    // gives 252.
    const auto channel = [&](int from, int to) { return from + int(share * (to - from)); };
    return QColor(channel(info.color1.red(), info.color2.red()), channel(info.color1.green(), info.color2.green()),
                  channel(info.color1.blue(), info.color2.blue()));
}

// The course has one bend, so that three stops give it exactly. last is the part of the way that is used.
QGradientStops stops(const CGradationInfo &info, double scale = 1)
{
    const Course course(info.midPoint);
    const double bend = 1 - course.middle;
    // A midpoint of 30 gives stops at 0, 0.7 and 1 with shares of 0, 0.3 and 0.99. With a scale of
    // 0.5 they move to 0, 0.35 and 0.5.
    return {{0, mixed(info, 0)}, {bend * scale, mixed(info, course.middle)}, {scale, mixed(info, 0.99)}};
}

struct Axis
{
    GradationKind kind;
    // Colour 1 stands at from. Both are multiplied by width and height later, so that (1, 1) is
    // the lower right corner.
    QPointF from, to; // in parts of the rectangle
};
constexpr Axis axes[] = {
    {GradationKind::LeftToRight, {0, 0}, {1, 0}},    {GradationKind::RightToLeft, {1, 0}, {0, 0}},
    {GradationKind::TopToBottom, {0, 0}, {0, 1}},    {GradationKind::BottomToTop, {0, 1}, {0, 0}},
    {GradationKind::FromTopLeft, {0, 0}, {1, 1}},    {GradationKind::FromBottomLeft, {0, 1}, {1, 0}},
    {GradationKind::FromTopRight, {1, 0}, {0, 1}},   {GradationKind::FromBottomRight, {1, 1}, {0, 0}},
    {GradationKind::FromTopLeftOld, {0, 0}, {1, 1}},
};

// The points are in the painter's coordinates. Beyond them Qt goes on with the colour of the
// nearer end, which also fills a region that reaches outside the rectangle.
QBrush linearBrush(QPointF from, QPointF to, const CGradationInfo &info)
{
    QLinearGradient gradient(from, to);
    gradient.setStops(stops(info));
    return gradient;
}

QBrush circleBrush(const QRectF &rectangle, const CGradationInfo &info)
{
    // The run ends well before the corners: 300 x 400 has a diagonal of 500 and a radius of about
    // 128, while the corners are 250 away. What lies outside has the last colour.
    QRadialGradient gradient(rectangle.center(), std::hypot(rectangle.width(), rectangle.height()) / 3.9);
    gradient.setStops(stops(info));
    return gradient;
}

// Rings around the centre, cut off by the shorter sides. The quarters to the left and right lie over the
// others: both have the same colour on the diagonals, so that no seam shows.
void paintRings(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info)
{
    const QPointF centre = rectangle.center();
    // Half the longer side, so that the rings are true squares. In 200 x 100 they reach 100 each
    // way, and the upper and lower edges cut them off halfway through the course. The clip that
    // Prepare sets removes the rest.
    const double reach = std::max(rectangle.width(), rectangle.height()) / 2;
    const auto quarter = [&](QPointF direction) { return linearBrush(centre, centre + direction * reach, info); };
    const auto half = [&](QPointF a, QPointF b) { return QRectF(centre + a * reach, centre + b * reach); };
    // The upper and lower halves are filled in full first; the triangles then cover their left and
    // right parts.
    painter.fillRect(half({-1, -1}, {1, 0}), quarter({0, -1}));
    painter.fillRect(half({-1, 0}, {1, 1}), quarter({0, 1}));
    for (int side : {-1, 1}) {
        // The centre and the two corners of the square on this side, so that the slanted edges are
        // the diagonals.
        const QPointF corners[] = {centre, centre + QPointF(side, -1) * reach, centre + QPointF(side, 1) * reach};
        QPainterPath triangle;
        triangle.addPolygon(QPolygonF(QList<QPointF>(std::begin(corners), std::end(corners))));
        painter.fillPath(triangle, quarter({double(side), 0}));
    }
}

constexpr int fanSteps = 181;

// A turning brush that mirrors at the horizontal centre line, drawn in a square and stretched.
void paintFanBrush(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info)
{
    // The first half turn, from colour 1 on the right to colour 2 on the left.
    QGradientStops both = stops(info, 0.5);
    // The way back repeats the stops in reverse but leaves out the one at 0.5, which both halves
    // share. For a midpoint of 30 the list is 0, 0.35, 0.5, 0.65 and 1.
    for (int i = 1; i >= 0; --i)
        both.append({1 - both[i].first, both[i].second});
    QConicalGradient gradient(0, 0, 0);
    gradient.setStops(both);
    QBrush brush(gradient);
    QTransform stretch = QTransform::fromTranslate(rectangle.center().x(), rectangle.center().y());
    // Qt applies the later call first: the brush is stretched around its own origin and then moved
    // to the centre. The other way round the centre would be scaled, too.
    stretch.scale(rectangle.width(), rectangle.height());
    brush.setTransform(stretch);
    painter.fillRect(rectangle, brush);
}

// The same in wedges, for targets that would turn the brush into a picture.
void paintFanWedges(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info)
{
    const Course course(info.midPoint);
    const double overlap = painter.opacity() < 1 ? 1 : 2; // hides seams; would show where it is half transparent
    const auto corner = [&](double step) {
        // Held at half a turn, since the overlap of the last wedges would otherwise run past the
        // left end into the other half.
        const double angle = std::min(step, double(fanSteps)) * M_PI / fanSteps;
        // The wedges reach a full width and height from the centre, twice as far as the sides, so
        // that they cover the corners as well. The clip cuts them.
        return QPointF(rectangle.width() * std::cos(angle), rectangle.height() * std::sin(angle));
    };
    // Goes from right to left, and each wedge covers the overlap of the one before.
    for (int i = 0; i < fanSteps; ++i) {
        const QPointF a = corner(i), b = corner(i + overlap), centre = rectangle.center();
        const QColor color = mixed(info, course.at(double(i) / fanSteps));
        // Once above and once below the centre line, in the same colour.
        for (int side : {-1, 1}) {
            QPainterPath wedge(centre);
            wedge.lineTo(centre + QPointF(a.x(), a.y() * side));
            wedge.lineTo(centre + QPointF(b.x(), b.y() * side));
            painter.fillPath(wedge, color);
        }
    }
}

void paintFan(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info)
{
    // Asks the engine of the painter, which therefore must be active.
    const bool pixels = painter.paintEngine()->type() == QPaintEngine::Raster;
    (pixels ? paintFanBrush : paintFanWedges)(painter, rectangle, info);
}

} // namespace

// The reserved word does not count as a change.
bool CGradationInfo::HasChanged(const CGradationInfo &other) const
{
    return kind != other.kind || thirdWord != other.thirdWord || color1 != other.color1 || color2 != other.color2 ||
           midPoint != other.midPoint;
}

void CGradationInfo::Serialize(CArchive &ar)
{
    // The order and widths are the stored form: three 16-bit words, then the two colours with 32
    // bits each. The midpoint is not among them, so loading leaves it as it was.
    ar.Field<quint16>(reserved).Field<quint16>(kind).Field<quint16>(thirdWord);
    for (QColor *color : {&color1, &color2}) {
        quint32 stored = toColorRef(*color);
        ar.Field<quint32>(stored);
        // Converted back only on loading, so that saving leaves the colours untouched.
        if (ar.IsLoading())
            *color = fromColorRef(stored);
    }
}

// The rectangle says where the colours run, the region what gets painted. A letter filled this way
// shows just its part of the run across the whole rectangle.
void CGradation::Prepare(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info,
                         const QPainterPath &region)
{
    if (rectangle.isEmpty() || region.isEmpty())
        return;
    for (const auto &[kind, from, to] : axes) {
        if (kind != info.kind)
            continue;
        const auto place = [&](QPointF part) {
            return rectangle.topLeft() + QPointF(part.x() * rectangle.width(), part.y() * rectangle.height());
        };
        painter.fillPath(region, linearBrush(place(from), place(to), info));
        return;
    }
    if (info.kind == GradationKind::Circle) {
        painter.fillPath(region, circleBrush(rectangle, info));
        return;
    }
    // A kind that is none of these paints nothing.
    if (info.kind != GradationKind::SquareRings && info.kind != GradationKind::Fan)
        return;
    painter.save();
    // Narrows the clip that the caller has set instead of replacing it. Rings and fan depend on
    // it, since they paint beyond the rectangle.
    painter.setClipPath(region, Qt::IntersectClip);
    (info.kind == GradationKind::Fan ? paintFan : paintRings)(painter, rectangle, info);
    painter.restore();
}

void CGradation::Prepare(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info)
{
    QPainterPath all;
    all.addRect(rectangle);
    Prepare(painter, rectangle, info, all);
}

QImage CGradation::MakePicture(QSize size, const CGradationInfo &info)
{
    QImage picture(size, QImage::Format_RGB32);
    // Remains visible when the kind paints nothing; a new QImage has undefined content.
    picture.fill(Qt::white);
    QPainter painter(&picture);
    Prepare(painter, picture.rect(), info);
    return picture;
}

void DrawFrameRect(QPainter &painter, const QRectF &rectangle, double width, Qt::PenStyle style, const QColor &color)
{
    // Checked here because Qt draws a pen of width 0 as a line one pixel wide.
    if (width <= 0 || rectangle.isEmpty())
        return;
    painter.save();
    painter.setPen(QPen(color, width, style));
    painter.setBrush(Qt::NoBrush);
    // The line is centred on the edge: with a width of 4, two units lie outside the rectangle.
    painter.drawRect(rectangle);
    painter.restore();
}
