#include "editor/drawobj/DrawShape.h"

#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"

namespace {

const ArchiveClass<CDrawShape> registration("CDrawShape");
constexpr int LeastSize = 50;

void serialize(CArchive &ar, QList<QPoint> &points, int count)
{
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
        ar.Field<qint32>(g.box.left).Field<qint32>(g.box.top).Field<qint32>(g.box.right).Field<qint32>(g.box.bottom);
        quint16 points = quint16(g.points.size()), pairs = quint16(g.pairs.size());
        ar.Field<quint16>(points).Field<quint16>(pairs).Field<quint16>(g.drawing);
        serialize(ar, g.points, points);
        serialize(ar, g.pairs, pairs);
    }
    OutlineChanged();
}

bool CDrawShape::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *shape = dynamic_cast<CDrawShape *>(&target))
        shape->m_glyph = m_glyph;
    return true;
}

void CDrawShape::SetGlyph(const Glyph &glyph)
{
    m_glyph = glyph;
    OutlineChanged();
}

CPathDiagram CDrawShape::BuildOutlinePath() const
{
    if (!m_glyph || m_glyph->points.size() < 2)
        return CDrawObj::BuildOutlinePath();
    Rect box = GetPositionRef().normalized();
    box.right = std::max(box.right, box.left + LeastSize);
    box.bottom = std::max(box.bottom, box.top + LeastSize);
    const QRectF target = box.toRectF(), design = m_glyph->box.normalized().toRectF();
    const double sx = design.width() > 0 ? target.width() / design.width() : 1;
    const double sy = design.height() > 0 ? target.height() / design.height() : 1;
    std::vector<CPathDiagram::Point> points;
    for (const QPoint &p : m_glyph->points)
        points.push_back({target.left() + p.x() * sx, target.bottom() - p.y() * sy,
                          points.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    if (m_glyph->drawing && points.size() > 3) {
        points.pop_back(); // it repeats the first
        points.back().type |= CPathDiagram::Close;
    }
    return CPathDiagram(std::move(points));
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
    shape->SetPropData(info);
    return shape;
}
