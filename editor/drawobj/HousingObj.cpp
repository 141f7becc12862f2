/*
 * Draws and edits the walls, doors and windows of a floor plan. A wall keeps the points of its
 * middle line in page units and its thickness in real millimetres; outline, body and handles are
 * worked out from these and the scale, so changes to them must be followed by OutlineChanged.
 * Doors and windows are boxes drawn with a symbol from a file, and JoinWall fits them into the
 * best wall nearby by taking over its scale, direction and place. Walls are drawn through a
 * FloorPlan kept in the drawing context, which knows how they meet and where they are opened.
 * Exact places are stored beside the rounded ones, so that reading back loses no fractions.
 */
#include "editor/drawobj/HousingObj.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/FloorPlan.h"
#include "editor/drawobj/LengthText.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/StyledPen.h"
#include "editor/drawobj/Transaction.h"
#include "editor/drawobj/WallFollowers.h"
#include "platform/Folders.h"
#include "platform/Metafile.h"

#include <QMutex>
#include <QPainterPathStroker>

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CHousingObj> registration("CHousingObj");

// Indexed by the kind word of a door or window; footOf treats those from 4 on as windows. The
// first two entries name the same file, which is why OnDoubleClick passes over 1.
constexpr std::array symbolFiles{u"片開き", u"片開き", u"両開き", u"親子", u"引き違い", u"フィックス"};

// The symbol of a door or window, read once. A missing file is looked for again.
Metafile fittingSymbol(quint16 kind)
{
    static QMutex mutex;
    static std::array<Metafile, symbolFiles.size()> symbols;
    // A kind without a symbol gives an empty picture. Draw then falls back to a plain rectangle,
    // and JoinWall leaves the object where it is.
    if (kind >= symbols.size())
        return {};
    // The lock covers looking up, loading and copying the result, as the table is shared by all
    // callers.
    const QMutexLocker lock(&mutex);
    Metafile &symbol = symbols[kind];
    if (symbol.isNull())
        symbol =
            Metafile::load(Folders::data(u"建具/"_s + QString::fromUtf16(symbolFiles[kind]) + u".emf"_s)).value_or({});
    return symbol;
}

// Along the circle through three points.
QPainterPath arcThrough(QPointF from, QPointF via, QPointF to)
{
    QPainterPath path(from);
    const QPointF a = via - from, b = to - from;
    // Four times the signed area of the triangle that the points form. Near zero they have no
    // usable circle, and the division below would blow up.
    const double cross = 2 * (a.x() * b.y() - a.y() * b.x());
    if (std::abs(cross) < 1) { // on one line
        path.lineTo(to);
        return path;
    }
    const double aa = QPointF::dotProduct(a, a), bb = QPointF::dotProduct(b, b);
    // The centre of the circle as seen from the first point. For (0, 0), (50, 50) and (100, 0)
    // cross is -10000 and the centre comes out at (50, 0), 50 units from each of them.
    const QPointF toCentre((b.y() * aa - a.y() * bb) / cross, (a.x() * bb - b.x() * aa) / cross);
    const QPointF centre = from + toCentre;
    const double radius = std::hypot(toCentre.x(), toCentre.y());
    const double start = QLineF(centre, from).angle();
    // The way counterclockwise from the start to the end, between 0 and 360; the 720 keeps fmod
    // from seeing a negative number. If the middle point is not met on that way, the arc has to
    // run in the other direction, hence 360 less.
    double sweep = std::fmod(QLineF(centre, to).angle() - start + 720, 360);
    if (std::fmod(QLineF(centre, via).angle() - start + 720, 360) > sweep)
        sweep -= 360;
    const QRectF circle(centre - QPointF(radius, radius), centre + QPointF(radius, radius));
    path.arcMoveTo(circle, start); // exactly, or a tiny first side would point anywhere
    path.arcTo(circle, start, sweep);
    path.setElementPositionAt(0, from.x(), from.y()); // arcs of flat walls miss their ends by millimetres of a house
    path.setElementPositionAt(path.elementCount() - 1, to.x(), to.y());
    return path;
}

// Of a part of a circle, at the place that is nearest to a point.
QLineF chordOf(const QPainterPath &arc, QPointF beside, double width)
{
    // Tries 201 places along the arc and keeps the nearest, which is as fine as half a percent of
    // its length.
    constexpr int steps = 200;
    double nearest = 0, least = 1e9;
    for (int i = 0; i <= steps; ++i) {
        const double part = double(i) / steps, away = QLineF(arc.pointAtPercent(part), beside).length();
        if (away < least) {
            least = away;
            nearest = part;
        }
    }
    const QLineF span(arc.pointAtPercent(0), arc.pointAtPercent(1));
    // The height of the arc over its chord, from which the radius follows: a span of 100 and a
    // rise of 50 give (2500 + 2500) / 100 = 50. The lower limit keeps a nearly straight wall from
    // dividing by zero.
    const double rise = std::max(QLineF(span.center(), arc.pointAtPercent(0.5)).length(), 0.01);
    const double radius = (std::pow(span.length() / 2, 2) + rise * rise) / (2 * rise);
    // Half of the opening as a share of the arc's length. The inner limit keeps asin in its range
    // when the opening is wider than the circle; the outer one of 0.5 keeps the bounds of the
    // clamp below in order.
    const double half = std::min(radius * std::asin(std::min(width / 2 / radius, 1.0)) / arc.length(), 0.5);
    const double middle = std::clamp(nearest, half, 1 - half);
    return {arc.pointAtPercent(middle - half), arc.pointAtPercent(middle + half)};
}

QLineF lengthened(const QLineF &line, double atEachEnd)
{
    // A line without length has no direction and is returned as it is.
    const double part = line.length() > 0 ? atEachEnd / line.length() : 0;
    return {line.pointAt(-part), line.pointAt(1 + part)};
}

QPainterPath thickened(const QPainterPath &line, double width)
{
    if (line.elementCount() == 2) { // by far the most frequent
        const QPointF a = line.elementAt(0), b = line.elementAt(1);
        const double length = QLineF(a, b).length();
        if (length == 0)
            return {};
        // Half the width at right angles to the line: from (0, 0) to (100, 0) with a width of 10
        // this is (0, 5), and the body reaches from -5 to 5.
        const QPointF across = QPointF(a.y() - b.y(), b.x() - a.x()) / length * width / 2;
        QPainterPath body;
        body.addPolygon(QPolygonF{a - across, b - across, b + across, a + across, a - across});
        return body;
    }
    // Flat caps end the body exactly at the last point; where a wall has to reach further into a
    // corner, MakeBody lengthens the line beforehand. Simplifying removes the overlaps that the
    // stroker leaves at bends.
    QPainterPathStroker body;
    body.setWidth(width);
    body.setCapStyle(Qt::FlatCap);
    body.setJoinStyle(Qt::MiterJoin);
    return body.createStroke(line).simplified();
}

// Symbols are black: they take the colour of the object's line.
ColorMap inColor(const QColor &color)
{
    constexpr int pen = 38, geometricPen = 95; // kinds of records
    return {{{0, toColorRef(color), pen}, {0, toColorRef(color), geometricPen}}};
}

// Doors stand with their foot on the middle of the wall, windows in it.
double footOf(quint16 kind, double height)
{
    // The result is the share of the height, from the top, at which the foot lies: 12 mm give 1 -
    // 0.6 / 12 = 0.95. An empty symbol has no height and gets 0.5, which also avoids the division.
    constexpr double belowFoot = 0.6; // mm of the symbol
    constexpr quint16 firstWindow = 4;
    return kind >= firstWindow || height <= belowFoot ? 0.5 : 1 - belowFoot / height;
}

} // namespace

CHousingObj::CHousingObj() : CHousingObj(Rect(), nullptr) {}

CHousingObj::CHousingObj(const Rect &position, CDrawDoc *document, ObjectKind kind)
    : CDrawRect(position, document, kind)
{
    SetKindWord(0);
}

void CHousingObj::CopyAttributesTo(CDrawObj &target) const
{
    CDrawRect::CopyAttributesTo(target);
    // A target of another class has no place for these values and keeps just what CDrawRect
    // copied.
    if (auto *housing = dynamic_cast<CHousingObj *>(&target)) {
        housing->m_wallThickness = m_wallThickness;
        housing->m_points = m_points;
        housing->m_fitting = m_fitting;
        housing->m_wallId = m_wallId;
        housing->m_mirrored = m_mirrored;
    }
}

// ---- Walls

std::optional<QPointF> CHousingObj::GetCornerAt(QPointF at, double near) const
{
    // A wall without thickness gives an empty path, so the loop finds no corner and the result
    // stays empty. Otherwise the limit shrinks to the distance of the best corner so far, which
    // leaves the nearest one at the end.
    const QPainterPath middle = GetPaperThickness() > 0 ? GetMiddleLine() : QPainterPath();
    std::optional<QPointF> corner;
    for (int i = 0; i < middle.elementCount(); ++i) {
        i += middle.elementAt(i).isCurveTo() ? 2 : 0; // the points that bend a round wall lie beside it
        if (const double away = QLineF(middle.elementAt(i), at).length(); away <= near) {
            corner = middle.elementAt(i);
            near = away;
        }
    }
    return corner;
}

// Needs at least one point, as the line starts from the first. The rectangle is derived from the
// new line and set through CDrawObj, because this class's own SetPosition would stretch the points
// once more.
void CHousingObj::SetWallPoints(const QList<QPointF> &points)
{
    m_points = points;
    CDrawObj::SetPosition(Rect::fromRectF(GetWallLine().boundingRect()));
    OutlineChanged();
}

// In real millimetres; GetPaperThickness converts it with the scale.
void CHousingObj::SetWallThickness(double mm)
{
    m_wallThickness = mm;
    OutlineChanged();
}

bool CHousingObj::SetScaleDenominator(double scale)
{
    // The thickness on paper depends on the scale, so the outline must be built anew.
    OutlineChanged();
    return CDrawRect::SetScaleDenominator(scale);
}

bool CHousingObj::IsClosedWall() const
{
    // A room is closed by its kind and needs only two points. A drawn wall is closed when its last
    // point repeats the first, which takes four points for a triangle.
    return GetKindWord() == AroundRoom || (m_points.size() > 3 && m_points.first() == m_points.last());
}

QPainterPath CHousingObj::GetWallLine() const
{
    QPainterPath line(m_points.first());
    if (GetKindWord() == AroundRoom) {
        // The two points are opposite corners: (0, 0) and (400, 300) lead over (400, 0), (400,
        // 300) and (0, 300) back to the start.
        const QPointF from = m_points.first(), to = m_points.last(); // its sides are mirrored with it
        for (const QPointF corner : {QPointF(to.x(), from.y()), to, QPointF(from.x(), to.y())})
            line.lineTo(corner);
        line.closeSubpath();
    } else if (GetKindWord() == Curved && m_points.size() == 3) {
        // A curved wall keeps its points as start, end and a place on the bend, so the third one
        // goes in the middle of the call. EndsAt relies on the same order.
        line = arcThrough(line.currentPosition(), m_points[2], m_points[1]);
    } else {
        for (const QPointF &point : m_points.mid(1))
            line.lineTo(point);
        // The last point already lies on the first; closing the path makes them one corner instead
        // of two loose ends.
        if (IsClosedWall())
            line.closeSubpath();
    }
    return line;
}

CPathDiagram CHousingObj::BuildOutlinePath() const
{
    if (!IsWall())
        return CDrawRect::BuildOutlinePath();
    const QPainterPath line = GetWallLine();
    const double width = GetPaperThickness();
    // Without a thickness the middle line itself is the outline.
    return CPathDiagram::FromPainterPath(width > 0 ? thickened(line, width) : line);
}

double CHousingObj::GetPaperThickness() const
{
    // In tenths of a millimetre on paper: 150 mm at 1:100 are 15 units. For anything but a wall,
    // or without a scale, it is 0, and other methods use that to leave such objects out.
    return IsWall() && GetScaleDenominator() > 0 ? m_wallThickness / GetScaleDenominator() * 10 : 0;
}

QPainterPath CHousingObj::MakeBody(double thickness, const std::function<bool(QPointF)> &isCorner) const
{
    QPainterPath line = GetWallLine();
    const int last = line.elementCount() - 1;
    // A closed wall has no ends, and a single point has no direction to be lengthened in.
    if (!IsClosedWall() && last > 0) {
        // Where isCorner says that an end meets another wall, the end is pushed on by half the
        // thickness so that the bodies fill the corner between them. It is asked with the turned
        // place on the page, while the line itself is still unturned. On a bent wall the
        // neighbouring element is a control point, which gives the direction of the tangent.
        const auto lengthen = [&](int end, int before) {
            const QPointF at = line.elementAt(end), from = line.elementAt(before);
            QLineF side(from, at);
            if (!isCorner(GetTransform().map(at)) || side.length() == 0)
                return;
            side.setLength(side.length() + thickness / 2);
            line.setElementPositionAt(end, side.x2(), side.y2());
        };
        lengthen(0, 1);
        lengthen(last, last - 1);
    }
    // Thickened first and turned afterwards, so the body turns as a whole.
    return GetTransform().map(thickened(line, thickness));
}

bool CHousingObj::EndsAt(QPointF at) const
{
    if (GetPaperThickness() <= 0 || IsClosedWall())
        return false;
    // Three units are 0.3 mm on paper. Places are compared after turning, as the given point lies
    // on the page.
    constexpr double near = 3;
    const QPointF first = m_points.first(), last = GetKindWord() == Curved ? m_points.value(1) : m_points.last();
    return QLineF(GetTransform().map(first), at).length() <= near ||
           QLineF(GetTransform().map(last), at).length() <= near;
}

QRectF CHousingObj::GetExactPlace() const
{
    // A wall's place comes from its points with their fractions. Doors and windows have no points
    // and use the one that CDrawRect keeps.
    return m_points.isEmpty() ? CDrawRect::GetExactPlace() : ExactIn(GetWallLine().boundingRect());
}

Rect CHousingObj::GetDisplayRect() const
{
    return IsWall() ? Rect::fromRectF(GetTransform().mapRect(GetExactPlace())) : CDrawRect::GetDisplayRect();
}

void CHousingObj::SetPosition(const Rect &position)
{
    if (!m_points.isEmpty()) {
        // The points are carried from the old exact place to the new one. That old place is itself
        // worked out from m_points, so they must not be overwritten before MoveWithRect has read
        // it.
        std::vector<CPathDiagram::Point> places;
        for (const QPointF &p : std::as_const(m_points))
            places.push_back({p.x(), p.y()});
        CPathDiagram line(std::move(places));
        line.MoveWithRect(GetExactPlace(), position);
        for (qsizetype i = 0; i < m_points.size(); ++i)
            m_points[i] = line.GetPoint(int(i));
        OutlineChanged();
    }
    CDrawRect::SetPosition(position);
}

bool CHousingObj::TransformPoints(const QTransform &transform)
{
    // True for a transform that moves, stretches or mirrors without turning or slanting. A room
    // known by two opposite corners survives nothing else, and false tells the caller that the
    // points were left as they were.
    const bool staysRoom = std::abs(transform.m12()) < 1e-9 && std::abs(transform.m21()) < 1e-9;
    if (!IsWall() || (!HasPointHandles() && !staysRoom))
        return false;
    QList<QPointF> points;
    for (const QPointF &point : std::as_const(m_points))
        points.append(transform.map(point));
    // A negative determinant means that the transform mirrors, as a scale of -1 by 1 does. Two
    // mirrorings cancel each other out.
    m_mirrored ^= transform.determinant() < 0;
    SetWallPoints(points);
    return true;
}

// Doors and windows stay in their wall, whichever way they are turned.
void CHousingObj::PutOpeningAt(QPointF middle)
{
    // Shifts the box by what its opening has strayed from the given point. Callers have to measure
    // that point before they turn or mirror the object.
    if (GetKind() == ObjectKind::Fitting)
        SetExactPlace(GetExactPlace().translated(middle - GetOpening().center()));
}

void CHousingObj::SetAngle(double degrees)
{
    // A door's opening lies near the edge of its box while the box turns around its centre. With a
    // height of 90 and the foot at 0.95 the opening is 40.5 off the centre, and half a turn would
    // carry it 81 units out of the wall.
    const QPointF opening = GetOpening().center();
    CDrawRect::SetAngle(degrees);
    if (!IsGrouped()) // a group leads its members itself
        PutOpeningAt(opening);
}

bool CHousingObj::Flip(Mirror mirror, EditHost *view)
{
    // A vertical mirror puts the foot at the opposite end of the box, so the opening is measured
    // first and brought back afterwards. A grouped object is left to its group, as in SetAngle.
    const QPointF opening = GetOpening().center();
    CDrawObj::Flip(mirror, view);
    if (!IsGrouped())
        PutOpeningAt(opening);
    Invalidate(view);
    return true;
}

bool CHousingObj::StandsAs(const CHousingObj &former) const
{
    // Compares place, direction, form and thickness exactly; colours, text and other looks do not
    // count.
    return GetPositionRef() == former.GetPositionRef() && GetAngle() == former.GetAngle() &&
           GetMirrors() == former.GetMirrors() && GetKindWord() == former.GetKindWord() &&
           m_points == former.m_points && m_mirrored == former.m_mirrored && m_wallThickness == former.m_wallThickness;
}

void CHousingObj::TurnWithWall(const CHousingObj &former, const QLineF &was, const QLineF &is, bool mirrored)
{
    // Starts from the former state and not from the present one, so repeated calls during one
    // movement do not add up.
    m_mirrors = mirrored ? former.m_mirrors ^ Mirror::Horizontal : former.m_mirrors;
    const QLineF from = mirrored ? QLineF(-was.p1().x(), was.y1(), -was.x2(), was.y2()) : was;
    // The clockwise turn that leads from the wall's old side to its new one: from a side pointing
    // right to one pointing down it is 90. For a mirrored wall the old side is mirrored as well,
    // and the former angle counts negative.
    const double by = std::round(is.angleTo(from) * 1e6) / 1e6; // no trace of what was rounded on the way
    TurnTo((mirrored ? -former.GetAngle() : former.GetAngle()) + by, nullptr);
}

bool CHousingObj::IsOpenOutline() const
{
    // Only a wall without thickness can be open; with one, its outline runs around the body.
    return IsWall() ? m_wallThickness <= 0 && !IsClosedWall() : CDrawRect::IsOpenOutline();
}

ObjectKind CHousingObj::GetShapeKind() const
{
    return ObjectKind::Rectangle;
}

QString CHousingObj::GetInfoText() const
{
    const QString more = CDrawRect::GetInfoText();
    if (!IsWall())
        return more;
    const double scale = GetScaleDenominator();
    const QRectF room = GetWallLine().boundingRect();
    // A room shows width by height of its middle line, other walls the length along it. At 1:100,
    // 400 units read as 4,000 mm.
    const QString length = GetKindWord() == AroundRoom
                               ? FormatLength(room.width(), scale) + u" × "_s + FormatLength(room.height(), scale)
                               : FormatLength(GetWallLine().length(), scale);
    const QString text = u"壁 / 長さ %1 mm / 厚さ %2 mm"_s.arg(length).arg(m_wallThickness);
    return more.isEmpty() ? text : text + u'\t' + more;
}

Abilities CHousingObj::GetAbilities() const
{
    // Abilities are only taken away here, so whatever CDrawRect refuses stays refused.
    Abilities abilities = CDrawRect::GetAbilities();
    if (HasPointHandles())
        abilities &= ~(Ability::Rotate | Ability::Slant | Ability::OfferConnections);
    if (GetKind() == ObjectKind::Fitting)
        abilities &= ~(Ability::Fill | Ability::LineWidth | Ability::Shadow | Ability::Texture);
    return abilities;
}

// Doors and windows are finished drawings: they only take the colour of their line.
int CHousingObj::GetPageMask() const
{
    return GetKind() == ObjectKind::Fitting ? ObjPage::Line | ObjPage::Size : CDrawRect::GetPageMask();
}

// ---- Drawing

// Where walls meet there is one room of wall between the outer lines, and none in front of a door.
void CHousingObj::DrawWall(DrawContext &context) const
{
    // The plan is worked out once and kept in the context for the walls drawn after this one; a
    // context that comes from another page gets a new plan. The object must have a document, which
    // Draw has checked.
    if (!context.walls || context.walls->GetPage() != GetDocument())
        context.walls = std::make_shared<const FloorPlan>(*GetDocument(), context.ShowsUnprinted());
    const QPainterPath body = context.walls->GetBody(*this), lines = context.walls->GetLines(*this);
    const PainterState state(context.painter);
    const OutlineLook look{GetStyle(), body, GetPositionRef(), GetTransform()};
    // The shadow is drawn before the opacity is lowered, then the fill, then the line on top of
    // both.
    DrawShadow(context, look);
    context.painter.setOpacity(context.painter.opacity() * OpacityOf(GetTransparency()));
    PaintFill(context, look);
    // Strokes the lines from the plan and not the edge of the body, since the edge would also run
    // across places where walls meet or a door opens them.
    DrawOutlineStroke(context, {GetStyle(), lines, GetPositionRef(), GetTransform()});
}

void CHousingObj::Draw(DrawContext &context) const
{
    if (GetPaperThickness() > 0 && GetDocument()) {
        if (IsShown())
            DrawWall(context);
        // The text is handed on even if the wall itself is not shown.
        return DrawText(context);
    }
    const Metafile symbol = GetKind() == ObjectKind::Fitting ? fittingSymbol(GetKindWord()) : Metafile();
    if (symbol.isNull()) {
        CDrawRect::Draw(context);
        return;
    }
    if (!IsShown())
        return;
    const PainterState state(context.painter);
    const QRectF box = GetPositionRef().normalized().toRectF();
    const QPointF centre = box.center();
    // The painter applies the last call to a point first: the symbol is mirrored around the centre
    // of its box and the result is then turned. In the other order, a mirrored door would lean the
    // wrong way.
    context.painter.setTransform(GetTransform(), true);
    context.painter.translate(centre);
    context.painter.scale(GetMirrors() & Mirror::Horizontal ? -1 : 1, GetMirrors() & Mirror::Vertical ? -1 : 1);
    context.painter.translate(-centre);
    context.painter.setOpacity(context.painter.opacity() * OpacityOf(GetTransparency()));
    const ColorMap colors = inColor(GetLineColor());
    constexpr double readable = 1.3; // on paper, however small the plan
    // Lines get the larger of two least widths, that of the device and 1.3 units on paper.
    symbol.paint(context.painter, box, &colors, std::max(context.ThinnestLine(), readable * context.PixelsPerUnit()));
}

// ---- Doors and windows in walls

QLineF CHousingObj::GetOpening() const
{
    const QRectF box = GetExactPlace().normalized();
    const double foot = footOf(GetKindWord(), fittingSymbol(GetKindWord()).sizeMm().height());
    // The height at which the wall's middle line passes through the box. With a top of 0, a height
    // of 90 and a foot of 0.95 this is 85.5, and 4.5 when mirrored vertically.
    const double y = box.top() + box.height() * (GetMirrors() & Mirror::Vertical ? 1 - foot : foot);
    return GetTransform().map(QLineF(box.left(), y, box.right(), y));
}

QList<QLineF> CHousingObj::GetSides() const
{
    const QPainterPath middle = GetMiddleLine();
    // Callers want straight sides, so a bent wall is cut into 64 short chords. A line without
    // length is left to SidesOf.
    if (GetKindWord() != Curved || middle.length() == 0)
        return SidesOf(middle);
    QList<QLineF> sides;
    constexpr int pieces = 64; // however it is bent
    for (int i = 0; i < pieces; ++i)
        sides.append({middle.pointAtPercent(double(i) / pieces), middle.pointAtPercent(double(i + 1) / pieces)});
    return sides;
}

CDrawObjList CHousingObj::GetBelongings() const
{
    CDrawObjList all = CDrawRect::GetBelongings();
    // Adds the doors and windows that the wall holds, so that they come along with it.
    if (IsWall())
        for (CHousingObj *opening : OpeningsOf(*this))
            all.append(opening);
    return all;
}

void CHousingObj::JoinWall(Joining how)
{
    // Scores the sides of the shown walls on the page and moves the door or window into the best
    // one. Without a symbol, a document or a fitting wall the object stays as it is.
    const Metafile symbol = GetKind() == ObjectKind::Fitting ? fittingSymbol(GetKindWord()) : Metafile();
    if (symbol.isNull() || !GetDocument())
        return;
    const QRectF box = GetPositionRef().normalized().toRectF();
    const QPolygonF corners = GetTransform().map(QPolygonF(box));
    const QPointF middle = GetTransform().map(box.center());
    // The wall there was clicked, or holds it already.
    const QPointF chosen = how == Joining::New ? middle : GetOpening().center();
    const double leaf = GetMirrors() & Mirror::Vertical ? 1 : -1; // to which side of the box it opens
    // The origin is subtracted because only the direction in which the leaf opens is wanted, not
    // the shift in the transform.
    const QPointF up = GetTransform().map(QPointF(0, leaf)) - GetTransform().map(QPointF());
    struct Place
    {
        QPointF middle, across;
        double width = 0, thickness = 0, scale = 0, score = 0;
    } best;
    // A new box may be drawn upright over a vertical wall, so its longer side counts as the width.
    // Later its own width is the one along the wall.
    const double drawn = how == Joining::New ? std::max(box.width(), box.height()) : box.width();
    for (const CDrawObj *object : GetDocument()->GetObjects()) {
        const auto *wall = dynamic_cast<const CHousingObj *>(object);
        if (!wall || wall->GetPaperThickness() <= 0 || !wall->IsShown())
            continue;
        const double thickness = wall->GetPaperThickness();
        // A bent wall is judged by one chord as wide as the opening. It is lengthened by half the
        // thickness at both ends, because that much is cut off again below to keep clear of
        // corners.
        const QPainterPath arc = wall->GetKindWord() == Curved ? wall->GetMiddleLine() : QPainterPath();
        for (const QLineF &side :
             arc.length() > 0 ? QList{lengthened(chordOf(arc, middle, drawn), thickness / 2)} : wall->GetSides()) {
            const double length = side.length();
            if (length == 0)
                continue;
            // Unit vectors along and across the side. For a side pointing right, across points up
            // the page; a distance measured with it is positive on that side of the wall.
            const QPointF along = (side.p2() - side.p1()) / length, across(along.y(), -along.x());
            double from = length, to = 0, least = 1e9, most = -1e9;
            for (const QPointF &corner : corners) {
                const double place = QPointF::dotProduct(corner - side.p1(), along),
                             beside = QPointF::dotProduct(corner - side.p1(), across);
                // Collects how far the box reaches along the side and beside it, whichever way it
                // is turned.
                from = std::min(from, place);
                to = std::max(to, place);
                least = std::min(least, beside);
                most = std::max(most, beside);
            }
            const bool isDrawnUpright = how == Joining::New && std::abs(along.y()) > std::abs(along.x());
            const bool holdsIt = IsInWall(side, thickness, chosen);
            // As wide as it really is, also in a wall of another scale.
            double width = (isDrawnUpright ? box.height() : box.width()) * GetScaleDenominator() /
                           wall->GetScaleDenominator(),
                   place = (from + to) / 2;
            // The middle of the turned box's extent need not be that of its opening, so an opening
            // already in the wall is placed by its own centre.
            if (how == Joining::Moved && holdsIt) // it may be turned
                place = QPointF::dotProduct(chosen - side.p1(), along);
            from = std::max(from, thickness / 2); // the corner is that of the next wall, too
            to = std::min(to, length - thickness / 2);
            const double away = QPointF::dotProduct(middle - side.p1(), across);
            // The overlap in units, less a fifth of the distance, plus the box's width for a wall
            // that already holds it. An overlap of 80 at a distance of 20 gives 76, and 156 if a
            // box of 80 is already held there.
            const double score = to - from - std::abs(away) * 0.2 + (holdsIt ? box.width() : 0);
            // Leaves out sides that the box barely overlaps or lies wholly beside, and those no
            // better than the best so far. As the score starts at 0, only a positive one is taken,
            // and of equals the first stays.
            if ((to - from < thickness && !holdsIt) || least > thickness || most < -thickness || score <= best.score)
                continue;
            if (how == Joining::Resized) { // its other end stays
                width = to - from;
                place = (from + to) / 2;
            }
            // One that is moved along its own wall by a hand that is not exact opens as before.
            const bool isOwn = how == Joining::Moved && wall->GetId() == m_wallId;
            // How far the box must be off the wall's middle before that decides the side it opens
            // to. With a thickness of 15 and a box height of 90 it is 45 in its own wall and 7.5
            // in another; below that it keeps its present side.
            const double turnsAt = isOwn ? std::max(thickness, box.height() / 2) : thickness / 2;
            const double leafSide = std::abs(away) > turnsAt ? away : QPointF::dotProduct(up, across);
            best = {side.p1() + along * PlaceInSide(place, width, length, thickness),
                    leafSide < 0 ? -across : across,
                    width,
                    thickness,
                    wall->GetScaleDenominator(),
                    score};
        }
    }
    if (best.score <= 0)
        return;
    const double width = best.width, foot = footOf(GetKindWord(), symbol.sizeMm().height());
    const bool window = foot == 0.5;
    // A window takes the thickness of its wall, while a door keeps the proportions of its symbol.
    const double height = window ? best.thickness : width * symbol.sizeMm().height() / symbol.sizeMm().width();
    // Moves from the wall's middle line to the centre of the box, so that the foot and not the
    // centre lies on the line: a door 90 high with its foot at 0.95 is shifted by 40.5 to the side
    // it opens to.
    const QPointF centre = best.middle + best.across * (foot - 0.5) * height;
    // Asked for before and after the change, so that both the old and the new place are repainted.
    Invalidate();
    SetScaleDenominator(best.scale);
    // Turns the box until its leaf points across the wall. A door that is not mirrored gets 0 when
    // it opens up the page and 90 when it opens to the right.
    SetAngle(qRadiansToDegrees(std::atan2(-leaf * best.across.x(), leaf * best.across.y())));
    // Comes after SetAngle, which moves the box itself to keep the opening in place.
    SetExactPlace({centre.x() - width / 2, centre.y() - height / 2, width, height});
    Invalidate();
}

bool CHousingObj::AcceptNewContent(EditHost *, int)
{
    // A newly drawn object is accepted even if there is no wall to join.
    JoinWall(Joining::New);
    return true;
}

void CHousingObj::TrackFinished(int handle)
{
    CDrawRect::TrackFinished(handle);
    // Handle 0 is the object itself being moved. Drags that turn or slant it are left out as well,
    // as they do not change its width.
    if (handle != 0 && GetDragMode() == DragMode::Resize)
        JoinWall(Joining::Resized);
}

// With the part of the wall that it opens.
Rect CHousingObj::GetBoundRect(const EditHost *view) const
{
    constexpr double widestWall = 400; // real millimetres
    const Rect bounds = CDrawRect::GetBoundRect(view);
    if (GetKind() != ObjectKind::Fitting || GetScaleDenominator() <= 0)
        return bounds;
    // At a scale of 1:100 this adds 40 units on each side. Without a scale there is nothing to
    // divide by, and the plain bounds are returned.
    return bounds.grown(qCeil(widestWall / GetScaleDenominator() * 10));
}

// ---- Handles

int CHousingObj::GetHandleCount() const
{
    // The last point of a closed wall repeats the first and gets no handle of its own: five points
    // around a rectangle make four handles.
    return HasPointHandles() ? int(m_points.size()) - IsClosedWall() : CDrawRect::GetHandleCount();
}

QPoint CHousingObj::GetHandle(int handle) const
{
    // Handles count from 1 and points from 0.
    return HasPointHandles() && handle >= 1 && handle <= m_points.size() ? ToPlace(m_points[handle - 1])
                                                                         : CDrawRect::GetHandle(handle);
}

// A window is as thick as its wall. More handles than those of its ends would leave nothing to move it by.
bool CHousingObj::IsHandleShown(int handle) const
{
    // Flat means more than three times as wide as high. A window of 80 by 15 shows just its two
    // ends, a door of 80 by 90 keeps the others too.
    const QSize size = GetPositionRef().normalized().size();
    const bool flat = GetKind() == ObjectKind::Fitting && size.height() * 3 < size.width() &&
                      GetDragMode() == DragMode::Resize;
    return !flat || handle == Handle::Left || handle == Handle::Right;
}

Qt::CursorShape CHousingObj::GetHandleCursor(int handle) const
{
    return HasPointHandles() ? Qt::CrossCursor : CDrawRect::GetHandleCursor(handle);
}

bool CHousingObj::IsFreeHandle(int handle) const
{
    return HasPointHandles() ? handle <= m_points.size() : CDrawRect::IsFreeHandle(handle);
}

// Pulled along a side, a corner leaves that level or upright, also between the lines of the grid.
QPointF CHousingObj::LevelWithNeighbours(qsizetype corner, QPointF pointer, QPointF end, const EditHost &view) const
{
    // On a closed wall the neighbour before the first point is the last but one, because the last
    // is the same corner. The end of an open wall has one neighbour, which then serves as both. At
    // least two points are needed.
    const qsizetype last = m_points.size() - 1,
                    before = corner > 0       ? corner - 1
                             : IsClosedWall() ? last - 1
                                              : 1,
                    after = corner < last    ? corner + 1
                            : IsClosedWall() ? 1
                                             : last - 1;
    const double reach = view.Modifiers() & Qt::AltModifier ? 0 : view.PickMargin() / 2;
    // Each neighbour can fix one coordinate, so a corner may stand upright over one and level with
    // the other. With neighbours (0, 0) and (300, 200) and a reach of 4, a pointer at (2, 199)
    // gives (0, 200). The pointer is used and not the end already drawn to the grid.
    for (const QPointF &neighbour : {m_points[before], m_points[after]}) {
        const QPointF level = StraightFrom(neighbour, pointer, reach);
        if (level.x() == neighbour.x())
            end.setX(level.x());
        if (level.y() == neighbour.y())
            end.setY(level.y());
    }
    return end;
}

void CHousingObj::TrackHandle(int handle, QPoint to, EditHost *view)
{
    if (!HasPointHandles() || handle < 1 || handle > m_points.size()) {
        CDrawRect::TrackHandle(handle, to, view);
        return;
    }
    QList<QPointF> points = m_points;
    // Directions are measured from the point before the dragged one, or from the second point for
    // the first handle.
    const QPointF from = points[handle == 1 ? 1 : handle - 2];
    QPointF end = to;
    // Another wall caught under the pointer comes first, then the angle steps with Shift, then the
    // grid and the neighbours. Without a view the pointer's place is taken as it is.
    if (const auto wall = view ? view->CatchWall(to, from) : std::nullopt)
        end = wall->at;
    else if (view && view->Modifiers() & Qt::ShiftModifier)
        end = StraightFrom(from, SnapPointToAngleStep(view->SnapPoint(to), ToPlace(from)));
    else if (view)
        end = LevelWithNeighbours(handle - 1, to, StraightFrom(from, view->SnapPoint(to, ToPlace(from))), *view);
    // Both copies of the shared corner have to move together, or the wall would no longer count as
    // closed.
    if (handle == 1 && IsClosedWall())
        points.last() = end;
    points[handle - 1] = end;
    Invalidate(view);
    SetWallPoints(points);
    Invalidate(view);
    SetDocModified();
}

void CHousingObj::DrawSelectionFrame(QPainter &painter, const EditHost &view) const
{
    if (HasPointHandles())
        DrawHandles(painter, view);
    else
        CDrawRect::DrawSelectionFrame(painter, view);
}

// A length that is typed when the wall is already drawn must not become its text unnoticed.
bool CHousingObj::TakesTyping() const
{
    return !HasPointHandles() && GetKind() != ObjectKind::Fitting && CDrawRect::TakesTyping();
}

void CHousingObj::OnDoubleClick(EditHost *view, QPoint at)
{
    if (IsWall()) {
        if (view)
            view->EditSpecially(this, at);
        return;
    }
    if (GetKind() != ObjectKind::Fitting) {
        CDrawRect::OnDoubleClick(view, at);
        return;
    }
    Transaction change(view);
    Invalidate(view);
    // From 0 the next kind is 2, and after the last one, 5, it begins again at 0.
    const int next = std::max(GetKindWord() + 1, 2); // the first two look the same
    SetKindWord(quint16(next % int(symbolFiles.size())));
    Invalidate(view);
    SetDocModified();
    change.commit();
}

void CHousingObj::StoreExtraData(CSerializeDataList &list) const
{
    CDrawRect::StoreExtraData(list);
    const bool isEmpty = m_wallThickness == 0 && m_points.isEmpty() && m_fitting.isEmpty();
    // An object without any of these values stores an empty block. The order of thickness, count,
    // points and fitting must match LoadExtraData, and each point takes two numbers of four bytes.
    list.SetSerializeData(StoredTag::WallAndFitting, isEmpty ? QByteArray() : Archived([this](CArchive &ar) {
                              ar << m_wallThickness << quint32(m_points.size());
                              for (const QPointF &p : m_points)
                                  ar << qint32(ToPlace(p).x()) << qint32(ToPlace(p).y());
                              ar.WriteBlob(m_fitting);
                          }));
    const QRectF place = GetExactPlace();
    // The block above holds rounded places; the fractions are stored separately, as two corners
    // for a door or window and as the points for a wall.
    StoreExactPlaces(list, GetKind() == ObjectKind::Fitting ? QList{place.topLeft(), place.bottomRight()} : m_points);
}

void CHousingObj::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    if (GetKind() == ObjectKind::Fitting) {
        const QRectF place = GetPositionRef().toRectF();
        // The rounded corners are handed in, and exactly two places are used from the result.
        const QList<QPointF> exact = LoadExactPlaces(list, {place.topLeft(), place.bottomRight()});
        SetExactPlace({exact[0], exact[1]});
    }
    const QByteArray *block = list.FindSerializeData(StoredTag::WallAndFitting);
    if (!block)
        return;
    CArchive ar(*block);
    ar >> m_wallThickness;
    const quint32 count = ar.Get<quint32>();
    m_points.clear();
    // Each point takes 8 bytes. If the block cannot hold as many as it claims, reading stops here
    // with no points instead of making room for them.
    if (!ar.CanHold(count, 8))
        return;
    for (quint32 i = 0; i < count; ++i) {
        SerializePlace(ar, m_points.emplaceBack());
    }
    m_fitting = ar.ReadBlob();
    // The rounded points have to be read first, since the exact places are matched to them.
    m_points = LoadExactPlaces(list, m_points);
    OutlineChanged();
}
