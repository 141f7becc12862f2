/*
 * Turns drawing records into painter paths in logical units and hands them to figure(), which adds
 * them to the open path between BeginPath and EndPath and otherwise sends them to the sink. Single
 * lines are gathered in m_line first and reach figure() through flushLine(). Inverting figures
 * pass through a small state machine, from isPartOfGradient() to leaveGradient() or
 * drawInverted(), that recognises gradients. Figures that go on from the last point read
 * m_state.position and move it to their own end.
 */
#include "platform/metafile/EmfPlayer.h"

#include <QLinearGradient>

#include <algorithm>
#include <cmath>

namespace {

constexpr int longestRun = 200; // single lines drawn as one path

// Points of 32 or 16 bits behind one another; none when the record cannot hold them.
class Points
{
public:
    // A count that the record cannot hold becomes 0; callers must stay below count(), as
    // operator[] does not compare the index with it.
    Points(const Bytes &data, quint64 start, quint32 count, bool narrow)
        : m_data(data), m_start(start), m_each(narrow ? 4 : 8), m_count(data.holds(start, count, m_each) ? count : 0)
    {}
    quint32 count() const { return m_count; }
    QPointF operator[](quint32 index) const
    {
        const quint64 at = m_start + quint64(index) * m_each;
        return m_each == 4 ? QPointF(m_data.i16(at), m_data.i16(at + 2)) : m_data.point(at);
    }

private:
    Bytes m_data;
    quint64 m_start;
    quint32 m_each, m_count;
};

void addLines(QPainterPath &path, const Points &points, quint32 from, quint32 to)
{
    for (quint32 i = from; i < to; ++i)
        path.lineTo(points[i]);
}

void addCurves(QPainterPath &path, const Points &points, quint32 from)
{
    // One or two points left over are dropped: with 8 points from 1, curves take 1 to 3 and 4 to
    // 6, and point 7 goes unused.
    for (quint32 i = from; i + 2 < points.count(); i += 3)
        path.cubicTo(points[i], points[i + 1], points[i + 2]);
}

// The direction of a ray from the middle of an ellipse, as QPainterPath counts it.
double angleOf(const QRectF &box, QPointF ray)
{
    const QPointF d = ray - box.center();
    // Dividing by the sides turns the ellipse into a circle, as arcTo() expects, and the minus is
    // there because y grows downwards. In a box of 200 by 100, a ray through the upper right
    // corner gives x 0.5 and y -0.5, so 45 degrees. The lower bound keeps a flat box from dividing
    // by zero.
    const double x = d.x() / std::max(box.width(), 1e-9), y = d.y() / std::max(box.height(), 1e-9);
    return std::atan2(-y, x) * 180 / M_PI;
}

QColor vertexColor(const Bytes &data, quint64 at)
{
    return QColor(data.u16(at + 8) >> 8, data.u16(at + 10) >> 8, data.u16(at + 12) >> 8);
}

} // namespace

// Whatever is drawn passes here: into an open path, or on to the sink.
void EmfPlayer::figure(const QPainterPath &path, MetaShape::Type type, bool fixedForm)
{
    if (m_inPath) {
        m_path.addPath(path);
        return;
    }
    // A waiting picture came earlier in the drawing, so it must reach the sink first.
    flushPicture();
    constexpr int nothing = 11;
    if (m_state.rasterMode == nothing || isPartOfGradient(path, type))
        return;
    const bool solid = type != MetaShape::LineOnly && m_state.brush.style() == Qt::SolidPattern;
    if (solid && m_gradient == Gradient::Figures) {
        // The steps of a gradient touch; a hairline of the same colour leaves no gap between them.
        const GdiPen pen = std::exchange(m_state.pen, {QPen(m_state.brush.color(), 0)});
        m_sink.changes |= MetaSink::PenChanged;
        m_sink.figure(path, type, m_state, fixedForm);
        m_state.pen = pen;
        m_sink.changes |= MetaSink::PenChanged;
    } else if (solid && m_fillOpacity < 1) {
        // The opacity goes into a copy of the brush, and the pen keeps its own. The flag is raised
        // again once the old brush is back, since that is a change for the sink too.
        QColor color = m_state.brush.color();
        color.setAlphaF(float(m_fillOpacity));
        const QBrush brush = std::exchange(m_state.brush, color);
        m_sink.changes |= MetaSink::BrushChanged;
        m_sink.figure(path, type, m_state, fixedForm);
        m_state.brush = brush;
        m_sink.changes |= MetaSink::BrushChanged;
    } else {
        m_sink.figure(path, type, m_state, fixedForm);
    }
}

void EmfPlayer::fill(const QPainterPath &path, const QBrush &brush)
{
    const QBrush before = std::exchange(m_state.brush, brush);
    m_sink.changes |= MetaSink::BrushChanged;
    figure(path, MetaShape::FillOnly);
    m_state.brush = before;
    m_sink.changes |= MetaSink::BrushChanged;
}

// Tells figure() whether to hold a figure back. The first inverting figures are kept with their
// state, a solid black one in copy mode after them becomes the outline, and the next inverting one
// proves the gradient: the kept ones are dropped, and it is drawn like those that follow. A figure
// that fits none of this breaks the pattern, and the kept ones are drawn ahead of it.
bool EmfPlayer::isPartOfGradient(const QPainterPath &path, MetaShape::Type type)
{
    constexpr int invert = 7, copy = 13;
    if (m_state.rasterMode == invert) {
        if (m_gradient == Gradient::Figures)
            return false;
        if (m_gradient == Gradient::Outline) {
            m_gradient = Gradient::Figures;
            m_inverted.clear();
            return false;
        }
        m_gradient = Gradient::FirstFigures;
        m_inverted.push_back({path, type, m_state});
        return true;
    }
    if (m_gradient == Gradient::FirstFigures && m_state.rasterMode == copy && type != MetaShape::LineOnly &&
        m_state.brush.style() == Qt::SolidPattern && m_state.brush.color() == QColor(Qt::black)) {
        m_gradient = Gradient::Outline;
        // Kept in target units, so that a later change of the mapping does not move it.
        m_outline = m_state.toTarget.map(path);
        return true;
    }
    if (m_gradient == Gradient::FirstFigures || m_gradient == Gradient::Outline)
        drawInverted();
    return false;
}

// Works on the raster mode already set: inverting after the outline clips to it, and leaving that
// mode after the gradient's figures takes the clip off.
void EmfPlayer::leaveGradient()
{
    constexpr int invert = 7;
    if (m_gradient == Gradient::Outline && m_state.rasterMode == invert) {
        clip(m_outline, 1);
    } else if (m_gradient == Gradient::Figures && m_state.rasterMode != invert) {
        m_gradient = Gradient::None;
        // The last clip is dropped only if it is still the outline, so that another one put on
        // meanwhile stays.
        if (!m_state.clips.isEmpty() && m_state.clips.last() == m_outline)
            m_state.clips.removeLast();
        m_sink.changes |= MetaSink::ClipChanged;
    }
}

void EmfPlayer::drawInverted()
{
    m_gradient = Gradient::None;
    const unsigned changes = m_sink.changes;
    // These go straight to the sink: through figure() they would be taken for a gradient and held
    // back again. Each brings its own state, hence everything counts as changed before it, and
    // again afterwards, when m_state applies once more.
    for (const InvertedFigure &figure : std::exchange(m_inverted, {})) {
        m_sink.changes = MetaSink::EverythingChanged;
        m_sink.figure(figure.path, figure.type, figure.state, false);
        m_sink.changes = changes | MetaSink::EverythingChanged;
    }
}

void EmfPlayer::moveTo(const EmfRecord &r)
{
    m_state.position = r.data.point(8);
    // Within a run the move only starts a new piece, so that separate strokes still reach the sink
    // as one path. With neither open, lineTo() will start from the position kept here.
    if (m_inPath)
        m_path.moveTo(m_state.position);
    else if (m_lineLength)
        m_line.moveTo(m_state.position);
}

void EmfPlayer::lineTo(const EmfRecord &r)
{
    QPainterPath &path = m_inPath ? m_path : m_line;
    if (m_inPath ? m_path.isEmpty() : m_lineLength == 0)
        path.moveTo(m_state.position);
    m_state.position = r.data.point(8);
    path.lineTo(m_state.position);
    if (!m_inPath && ++m_lineLength >= longestRun)
        flushLine();
}

void EmfPlayer::flushLine()
{
    if (m_lineLength) {
        m_lineLength = 0;
        // m_inPath is false here, because play() flushes a run before it handles the record that
        // begins a path.
        figure(m_line, MetaShape::LineOnly);
        m_line.clear();
    }
}

// Figures that begin where the last one ended.
void EmfPlayer::continueFrom(const QPainterPath &path)
{
    if (!m_inPath)
        figure(path, MetaShape::LineOnly);
    else if (m_path.isEmpty())
        m_path = path;
    else if (m_path.elementAt(m_path.elementCount() - 1).isMoveTo())
        m_path.addPath(path); // a new figure: connectPath would drop the move and join it to the last one
    else
        m_path.connectPath(path);
    m_state.position = path.currentPosition();
}

void EmfPlayer::poly(const EmfRecord &r)
{
    const bool narrow = r.type >= Emr::PolyBezier16;
    const Points points(r.data, 28, r.data.u32(24), narrow);
    if (points.count() == 0)
        return;
    // The narrow types stand in the same order as the wide ones, so a fixed distance leads from
    // one to the other: Polygon16, 86, less 85 plus 2 is 3, Polygon.
    const Emr kind = narrow ? Emr(quint32(r.type) - quint32(Emr::PolyBezier16) + quint32(Emr::PolyBezier)) : r.type;
    const bool continues = kind == Emr::PolyBezierTo || kind == Emr::PolylineTo;
    QPainterPath path(continues ? m_state.position : points[0]);
    const quint32 first = continues ? 0 : 1;
    if (kind == Emr::PolyBezier || kind == Emr::PolyBezierTo)
        addCurves(path, points, first);
    else
        addLines(path, points, first, points.count());
    if (continues) {
        continueFrom(path);
    } else if (kind == Emr::Polygon) {
        path.closeSubpath();
        path.setFillRule(m_state.fillRule);
        figure(path, MetaShape::FillAndLine);
    } else {
        figure(path, MetaShape::LineOnly);
    }
}

void EmfPlayer::polyPoly(const EmfRecord &r)
{
    const bool narrow = r.type >= Emr::PolyBezier16,
               closed = r.type == Emr::PolyPolygon || r.type == Emr::PolyPolygon16;
    const quint32 figures = r.data.u32(24);
    if (!r.data.holds(32, figures, 4))
        return;
    const Points points(r.data, 32 + 4 * quint64(figures), r.data.u32(28), narrow);
    QPainterPath path;
    quint32 start = 0;
    for (quint32 i = 0; i < figures; ++i) {
        const quint32 count = r.data.u32(32 + 4 * quint64(i));
        // start stays at or below the number of points, so the subtraction cannot wrap, whereas
        // adding a huge count to start could. Figures read before a bad count are still drawn.
        if (count > points.count() - start)
            break;
        if (count == 0)
            continue;
        path.moveTo(points[start]);
        addLines(path, points, start + 1, start + count);
        if (closed)
            path.closeSubpath();
        start += count;
    }
    if (path.isEmpty())
        return;
    path.setFillRule(m_state.fillRule);
    figure(path, closed ? MetaShape::FillAndLine : MetaShape::LineOnly);
}

void EmfPlayer::polyDraw(const EmfRecord &r)
{
    enum { Close = 1, Line = 2, Curve = 4, Move = 6 };
    const bool narrow = r.type == Emr::PolyDraw16;
    const Points points(r.data, 28, r.data.u32(24), narrow);
    const quint64 types = 28 + quint64(points.count()) * (narrow ? 4 : 8);
    if (!r.data.holds(types, points.count()))
        return;
    QPainterPath path(m_state.position);
    for (quint32 i = 0; i < points.count(); ++i) {
        const int kind = r.data.u8(types + i) & ~Close;
        // A curve takes three points and its closing flag sits on the third: for the types 6, 4,
        // 4, 5 the first point moves, the others make one curve, and the 5 closes it. A curve cut
        // short by the end becomes lines.
        quint32 last = i;
        if (kind == Move) {
            path.moveTo(points[i]);
        } else if (kind == Curve && i + 2 < points.count()) {
            path.cubicTo(points[i], points[i + 1], points[i + 2]);
            last = i + 2;
        } else {
            path.lineTo(points[i]);
        }
        if (r.data.u8(types + last) & Close)
            path.closeSubpath();
        i = last;
    }
    m_state.position = path.currentPosition();
    figure(path, MetaShape::LineOnly);
}

void EmfPlayer::boxFigure(const EmfRecord &r)
{
    QRectF area = r.data.rect(8).normalized();
    if (m_state.pen.insideFrame) {
        // Half the pen's width moves the line inside the box, but no more than half the shorter
        // side, or the box would turn over: a pen of 10 in a box of 100 by 6 moves it by 3.
        const double half = std::min({m_state.pen.pen.widthF(), area.width(), area.height()}) / 2;
        area.adjust(half, half, -half, -half);
    }
    QPainterPath path;
    if (r.type == Emr::Ellipse)
        path.addEllipse(area);
    else if (r.type == Emr::Rectangle)
        path.addRect(area);
    else
        path.addRoundedRect(area, std::abs(r.data.i32(24) / 2.0), std::abs(r.data.i32(28) / 2.0));
    figure(path, MetaShape::FillAndLine, true);
}

void EmfPlayer::arcFigure(const EmfRecord &r)
{
    const QRectF area = r.data.rect(8).normalized();
    const double start = angleOf(area, r.data.point(24)), end = angleOf(area, r.data.point(32));
    double sweep = end - start;
    // A positive sweep runs counter-clockwise; mirroring reverses the direction, so both flags
    // together cancel out. From 90 to 0 degrees the difference is -90, which stays for a clockwise
    // arc and becomes 270 for the other. Equal angles give a full turn.
    if (m_state.arcsClockwise != m_state.mirrored)
        sweep = sweep >= 0 ? sweep - 360 : sweep;
    else
        sweep = sweep <= 0 ? sweep + 360 : sweep;

    QPainterPath path;
    if (r.type == Emr::Pie) {
        path.moveTo(area.center());
        path.arcTo(area, start, sweep);
        path.closeSubpath();
    } else {
        path.arcMoveTo(area, start);
        if (r.type == Emr::ArcTo) {
            const QPointF first = path.currentPosition();
            path = QPainterPath(m_state.position);
            path.lineTo(first);
        }
        path.arcTo(area, start, sweep);
        if (r.type == Emr::Chord)
            path.closeSubpath();
    }
    if (r.type == Emr::ArcTo)
        continueFrom(path);
    else
        figure(path, r.type == Emr::Arc ? MetaShape::LineOnly : MetaShape::FillAndLine, true);
}

void EmfPlayer::angleArc(const EmfRecord &r)
{
    const QPointF center = r.data.point(8);
    const double radius = r.data.u32(16), turn = m_state.mirrored ? -1 : 1;
    double start = r.data.f32(20), sweep = r.data.f32(24);
    if (!std::isfinite(start) || !std::isfinite(sweep))
        return;
    start = std::fmod(start, 360) * turn;
    sweep = std::clamp(sweep, -360.0, 360.0) * turn;
    QPainterPath path(m_state.position);
    // arcTo() itself joins the current position to the start of the arc by a line.
    path.arcTo(QRectF(center.x() - radius, center.y() - radius, 2 * radius, 2 * radius), start, sweep);
    continueFrom(path);
}

void EmfPlayer::pathBracket(const EmfRecord &r)
{
    switch (r.type) {
    case Emr::BeginPath:
        m_path = QPainterPath();
        m_inPath = true;
        break;
    case Emr::EndPath:
        m_inPath = false;
        break;
    case Emr::CloseFigure:
        if (!m_path.isEmpty())
            m_path.closeSubpath();
        break;
    case Emr::AbortPath:
        m_path = QPainterPath();
        m_inPath = false;
        break;
    case Emr::WidenPath: {
        QPainterPathStroker stroker(m_state.pen.pen);
        stroker.setWidth(std::max(1.0, m_state.pen.pen.widthF()));
        m_path = stroker.createStroke(m_path);
        break;
    }
    default: // curves are as good as their many lines
        break;
    }
}

void EmfPlayer::paintPath(const EmfRecord &r)
{
    // Must come before figure(), which would otherwise put the path back into m_path instead of
    // painting it. The exchange leaves m_path empty for the next one.
    m_inPath = false;
    const QPainterPath open = std::exchange(m_path, {});
    if (open.isEmpty())
        return;
    QPainterPath path = open;
    path.setFillRule(m_state.fillRule);
    figure(path, r.type == Emr::FillPath     ? MetaShape::FillOnly
                 : r.type == Emr::StrokePath ? MetaShape::LineOnly
                                             : MetaShape::FillAndLine);
}

void EmfPlayer::region(const EmfRecord &r)
{
    const quint64 start = r.type == Emr::FillRgn ? 32 : r.type == Emr::FrameRgn ? 40 : 28;
    const Bytes region = r.data.part(start, r.data.u32(24));
    const quint32 count = region.u32(8);
    if (count == 0 || !region.holds(32, count, 16))
        return;
    QPainterPath path;
    path.setFillRule(Qt::WindingFill);
    for (quint32 i = 0; i < count; ++i)
        path.addRect(region.rect(32 + 16 * quint64(i)).normalized());
    const quint32 handle = r.data.u32(28);
    const auto *brush = handle < m_objects.size() ? std::get_if<QBrush>(&m_objects[handle]) : nullptr;
    if (r.type == Emr::FrameRgn) {
        QPainterPathStroker stroker;
        // Half of the stroke lies outside and is cut off by the intersection, so a width of 3 is
        // stroked with 6. simplified() joins the rectangles first, or their inner edges would be
        // framed too.
        stroker.setWidth(2 * std::max(1, std::abs(r.data.i32(32))));
        path = stroker.createStroke(path.simplified()).intersected(path);
    }
    fill(path, r.type == Emr::PaintRgn || !brush ? m_state.brush : *brush);
}

void EmfPlayer::setPixel(const EmfRecord &r)
{
    // As large as the thinnest line is wide.
    constexpr double size = 10;
    QPainterPath path;
    path.addRect(QRectF(r.data.point(8), QSizeF(size, size) / unit()));
    fill(path, mapped(r.data.u32(16)));
}

void EmfPlayer::gradientFill(const EmfRecord &r)
{
    enum { Across = 0, Down = 1, Triangles = 2 };
    const quint32 vertices = r.data.u32(24), meshes = r.data.u32(28), mode = r.data.u32(32);
    const quint32 corners = mode == Triangles ? 3 : 2;
    // Both lists must fit into the record before they are read. The corner numbers are checked one
    // by one below, and a mesh with a bad one is left out.
    if (!r.data.holds(36, vertices, 16) || !r.data.holds(36 + 16 * quint64(vertices), meshes, 4 * corners))
        return;
    const Bytes list = r.data.from(36), mesh = list.from(16 * quint64(vertices));
    for (quint32 i = 0; i < meshes; ++i) {
        quint64 at[3] = {};
        bool valid = true;
        for (quint32 c = 0; c < corners; ++c) {
            const quint32 index = mesh.u32((quint64(i) * corners + c) * 4);
            valid = valid && index < vertices;
            at[c] = 16 * quint64(index);
        }
        if (!valid)
            continue;
        const QPointF a = list.point(at[0]), b = list.point(at[1]);
        QPainterPath path;
        if (mode != Triangles) {
            QLinearGradient gradient(a, mode == Across ? QPointF(b.x(), a.y()) : QPointF(a.x(), b.y()));
            gradient.setColorAt(0, vertexColor(list, at[0]));
            gradient.setColorAt(1, vertexColor(list, at[1]));
            path.addRect(QRectF(a, b).normalized());
            fill(path, gradient);
            continue;
        }
        // The colour runs from the first corner to the line between the others.
        const QPointF c = list.point(at[2]);
        const QColor colors[] = {vertexColor(list, at[0]), vertexColor(list, at[1]), vertexColor(list, at[2])};
        const QPointF along = c - b, normal(-along.y(), along.x());
        const double length = QPointF::dotProduct(normal, normal);
        // The foot of the perpendicular from a on the line through b and c: for a at 0,0, b at
        // 10,0 and c at 10,20 the normal is -20,0 and the factor -0.5, so the foot is 10,0. When b
        // and c coincide there is no such line, and b itself serves.
        const QPointF foot = length > 0 ? a + normal * (QPointF::dotProduct(b - a, normal) / length) : b;
        QLinearGradient gradient(a, foot);
        gradient.setColorAt(0, colors[0]);
        gradient.setColorAt(1,
                            QColor((colors[1].red() + colors[2].red()) / 2, (colors[1].green() + colors[2].green()) / 2,
                                   (colors[1].blue() + colors[2].blue()) / 2));
        path.addPolygon(QPolygonF{a, b, c, a});
        fill(path, gradient);
    }
}
