/*
 * Holds a figure as whole-number points in a design box of its own and stretches it into the
 * object's rectangle when the outline is built. Mirroring and quarter turns rewrite the points, so
 * that the stored figure already contains them. Whatever replaces or changes the figure here has
 * to call OutlineChanged, or the old path could stay in use. FromObject makes such a figure from
 * another object's outline, and ConvertToShape leads back to a free outline.
 */
#include "editor/drawobj/DrawShape.h"

#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredValues.h"

namespace {

const ArchiveClass<CDrawShape> registration("CDrawShape");
constexpr int LeastSize = 50;
constexpr int PolygonHeader = 24, Lines = 1, QuadraticCurve = 2; // words of a figure's pairs

void serialize(CArchive &ar, QList<QPoint> &points, int count)
{
    // A point takes two 16-bit words, hence 4 bytes. A count that the rest of the archive cannot
    // hold gives an empty list.
    if (ar.IsLoading())
        points.resize(ar.CanHold(quint64(count), 4) ? count : 0);
    for (QPoint &p : points)
        ar.Field<quint16>(p.rx()).Field<quint16>(p.ry());
}

} // namespace

CDrawShape::CDrawShape() : CDrawShape(Rect(), nullptr) {}

CDrawShape::CDrawShape(const Rect &position, CDrawDoc *document) : CDrawObj(position, document)
{
    SetKind(ObjectKind::RegisteredShape);
}

void CDrawShape::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    quint16 kind = quint16(GetKind()), hasGlyph = m_glyph.has_value();
    ar.Field<quint16>(kind).Field<quint16>(hasGlyph);
    if (ar.IsLoading())
        m_glyph = hasGlyph ? std::optional(Glyph()) : std::nullopt;
    if (m_glyph) {
        Glyph &g = *m_glyph;
        ar.Field<quint16>(g.code).Field<quint16>(g.word);
        SerializePlace(ar, g.box);
        // When saving, the counts come from the lists; when loading, the archive overwrites them
        // and they size the lists below.
        quint16 points = quint16(g.points.size()), pairs = quint16(g.pairs.size());
        ar.Field<quint16>(points).Field<quint16>(pairs).Field<quint16>(g.drawing);
        serialize(ar, g.points, points);
        serialize(ar, g.pairs, pairs);
    }
    OutlineChanged();
}

void CDrawShape::CopyAttributesTo(CDrawObj &target) const
{
    CDrawObj::CopyAttributesTo(target);
    if (auto *shape = dynamic_cast<CDrawShape *>(&target))
        shape->m_glyph = m_glyph;
}

void CDrawShape::SetGlyph(const Glyph &glyph)
{
    m_glyph = glyph;
    OutlineChanged();
}

bool CDrawShape::ApplyTextDirection(int direction, EditHost *view)
{
    if (!m_glyph || direction < 0 || direction > 2)
        return false;
    // The area is invalidated before and after the change, because a quarter turn moves the
    // rectangle's edges.
    Invalidate(view);
    Glyph &glyph = *m_glyph;
    const int width = glyph.box.width(), height = glyph.box.height();
    // In a box of 100 by 40 the point (10, 5) goes to (10, 35) for direction 0, to (90, 5) for 1
    // and to (5, 90) for 2. As y grows upwards, the last is a clockwise turn.
    for (QPoint &p : glyph.points)
        p = direction == 0   ? QPoint(p.x(), height - p.y())
            : direction == 1 ? QPoint(width - p.x(), p.y())
                             : QPoint(p.y(), width - p.x());
    // The rectangle swaps its sides around its centre: 200 by 100 around (300, 300) becomes 100 by
    // 200 with its corner at (250, 200).
    if (direction == 2) {
        glyph.box = Rect(0, 0, height, width);
        const Rect now = GetPositionRef().normalized();
        const QPoint centre = now.center();
        SetPosition(Rect(centre - QPoint(now.height() / 2, now.width() / 2), QSize(now.height(), now.width())));
    }
    OutlineChanged();
    Invalidate(view);
    SetDocModified();
    return true;
}

bool CDrawShape::Flip(Mirror mirror, EditHost *view)
{
    Invalidate(view);
    MirrorTurn();
    return ApplyTextDirection(mirror == Mirror::Horizontal ? 1 : 0, view);
}

bool CDrawShape::EditContent(EditHost *view, int)
{
    return view && view->EditSpecially(this);
}

CPathDiagram CDrawShape::BuildOutlinePath() const
{
    if (!m_glyph || m_glyph->points.size() < 2)
        return CDrawObj::BuildOutlinePath();
    Rect box = GetPositionRef().normalized();
    // Only the outline grows, to the right and downwards; the stored position stays. A box from
    // 100 to 120 is drawn from 100 to 150.
    box.right = std::max(box.right, box.left + LeastSize);
    box.bottom = std::max(box.bottom, box.top + LeastSize);
    const QRectF target = box.toRectF(), design = m_glyph->box.normalized().toRectF();
    // A design box of 100 in a target of 250 gives the factor 2.5. A flat one, such as that of a
    // level line, keeps 1 instead of dividing by zero.
    const double sx = design.width() > 0 ? target.width() / design.width() : 1;
    const double sy = design.height() > 0 ? target.height() / design.height() : 1;
    QList<QPointF> places;
    for (const QPoint &p : m_glyph->points)
        places.append({target.left() + p.x() * sx, target.bottom() - p.y() * sy});

    std::vector<CPathDiagram::Point> path{{places[0].x(), places[0].y(), CPathDiagram::MoveTo}};
    const auto add = [&](QPointF at, quint8 type) { path.push_back({at.x(), at.y(), type}); };
    // The first point has become the MoveTo, so the rest start at 1. All runs below share this
    // index, and each checks it against the points that really exist.
    qsizetype next = 1;
    const auto addLines = [&](qsizetype count) {
        for (; count > 0 && next < places.size(); --count)
            add(places[next++], CPathDiagram::LineTo);
    };
    // The first pair is the header, not a run.
    for (qsizetype i = 1; i < m_glyph->pairs.size(); ++i) {
        const auto [kind, count] = std::pair(m_glyph->pairs[i].x(), m_glyph->pairs[i].y());
        if (kind != QuadraticCurve) {
            addLines(count);
            continue;
        }
        // Each curve takes two points, its control and its end; an odd one left over stays for the
        // next run. The path knows only cubic curves, so the control is split in two: from (0, 0)
        // by (30, 60) to (60, 0) gives (20, 40) and (40, 40).
        for (int used = 0; used + 1 < count && next + 1 < places.size(); used += 2, next += 2) {
            const QPointF from = places[next - 1], control = places[next], to = places[next + 1];
            add((from + 2 * control) / 3, CPathDiagram::BezierTo);
            add((to + 2 * control) / 3, CPathDiagram::BezierTo);
            add(to, CPathDiagram::BezierTo);
        }
    }
    // Points that no run has claimed are joined by straight lines, so a figure without runs is
    // still drawn.
    addLines(places.size());
    // For A, B, C, A the second A is dropped and C carries the Close flag, which draws the last
    // side.
    if (m_glyph->drawing && path.size() > 3) {
        if (path.back().type == CPathDiagram::LineTo && path.back().at() == path.front().at())
            path.pop_back(); // it repeats the first
        path.back().type |= CPathDiagram::Close;
    }
    return CPathDiagram(std::move(path));
}

void CDrawShape::Draw(DrawContext &context) const
{
    if (IsShown() && m_glyph)
        PaintOutline(context, GetOutlineLook());
}

std::unique_ptr<CDrawRect> CDrawShape::ConvertToShape(CDrawDoc *document) const
{
    if (!m_glyph)
        return nullptr;
    auto shape = std::make_unique<CDrawRect>(GetPositionRef().normalized(), document, ObjectKind::FreeOutline);
    shape->SetFreeOutline(BuildOutlinePath());
    PROPINFO info;
    GetPropData(info);
    // The new shape was already given its normalized place, so only the other properties are
    // carried over.
    info.DropPosition();
    shape->SetPropData(info);
    return shape;
}

std::unique_ptr<CDrawShape> CDrawShape::FromObject(const CDrawObj &object, CDrawDoc *document)
{
    const auto *shape = dynamic_cast<const CDrawRect *>(&object);
    const bool isBuilding = object.GetKind() == ObjectKind::Wall || object.GetKind() == ObjectKind::Fitting;
    const bool outlined = shape ? !shape->IsGroup() && shape->GetText().isEmpty() && !isBuilding
                                : dynamic_cast<const CDrawPoly *>(&object) != nullptr;
    const QList<QPolygonF> figures = outlined ? object.GetOutline().toSubpathPolygons() : QList<QPolygonF>();
    // A record holds one figure, so an outline in several pieces is refused as well.
    if (figures.size() != 1 || figures[0].size() < 2)
        return nullptr;

    const Rect place = Rect::fromRectF(figures[0].boundingRect());
    constexpr int mostPoints = 0xFFFF, largest = 0x7FFF; // what its record can hold
    if (figures[0].size() > mostPoints)
        return nullptr;
    // Sides up to 32767 keep their size; one of 65534 is halved. The 1 in the maximum keeps an
    // outline without extent from dividing by zero.
    const double scale = std::min(1.0, double(largest) / std::max({place.width(), place.height(), 1}));
    Glyph glyph;
    glyph.box = Rect(0, 0, qRound(place.width() * scale), qRound(place.height() * scale));
    glyph.drawing = !object.IsOpenOutline();
    // The points are measured from the top and then flipped, as y grows upwards in the design box:
    // the topmost gets the full box height.
    for (const QPointF &p : figures[0])
        glyph.points.append(
            {qRound((p.x() - place.left) * scale), glyph.box.height() - qRound((p.y() - place.top) * scale)});
    const int count = int(glyph.points.size());
    // The run leaves out the starting point: five points give {24, 5} and {1, 4}.
    glyph.pairs = {{PolygonHeader, count}, {Lines, count - 1}};

    auto made = std::make_unique<CDrawShape>(place, document);
    PROPINFO info;
    object.GetPropData(info);
    info.SetPosition(place);
    info.angle = info.slantX = info.slantY = 0; // they are in the points now
    made->SetPropData(info);
    made->SetGlyph(glyph);
    return made;
}
