#include "editor/drawobj/HousingObj.h"

#include <QBuffer>

namespace {
const ArchiveClass<CHousingObj> registration("CHousingObj");
constexpr int WallAndFitting = 101;
} // namespace

CHousingObj::CHousingObj() : CHousingObj(Rect(), nullptr) {}

CHousingObj::CHousingObj(const Rect &position, CDrawDoc *document, ObjectKind kind)
    : CDrawRect(position, document, kind)
{
    SetKindWord(0);
}

bool CHousingObj::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawRect::CopyAttributesTo(target, attached))
        return false;
    if (auto *housing = dynamic_cast<CHousingObj *>(&target)) {
        housing->m_wallThickness = m_wallThickness;
        housing->m_points = m_points;
        housing->m_fitting = m_fitting;
    }
    return true;
}

void CHousingObj::SetWallPoints(const QList<QPoint> &points)
{
    m_points = points;
    CDrawObj::SetPosition(Rect::fromRectF(BuildOutlinePath().GetBounds()));
    OutlineChanged();
}

void CHousingObj::SetPosition(const Rect &position)
{
    const QPoint by = position.normalized().topLeft() - GetPositionRef().normalized().topLeft();
    for (QPoint &point : m_points)
        point += by;
    CDrawRect::SetPosition(position);
}

bool CHousingObj::IsOpenOutline() const
{
    return IsWall() || CDrawRect::IsOpenOutline();
}

ObjectKind CHousingObj::GetShapeKind() const
{
    return ObjectKind::Rectangle;
}

CPathDiagram CHousingObj::BuildOutlinePath() const
{
    if (!IsWall())
        return CDrawRect::BuildOutlinePath();
    std::vector<CPathDiagram::Point> points;
    for (const QPoint &p : m_points)
        points.push_back({double(p.x()), double(p.y()), points.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    return CPathDiagram(std::move(points));
}

void CHousingObj::StoreExtraData(CSerializeDataList &list) const
{
    CDrawRect::StoreExtraData(list);
    QBuffer buffer;
    if (m_wallThickness != 0 || !m_points.isEmpty() || !m_fitting.isEmpty()) {
        buffer.open(QIODevice::WriteOnly);
        CArchive ar(&buffer);
        ar << m_wallThickness << quint32(m_points.size());
        for (const QPoint &p : m_points)
            ar << qint32(p.x()) << qint32(p.y());
        ar.WriteBlob(m_fitting);
        (void)ar.Close();
    }
    list.SetSerializeData(WallAndFitting, buffer.data());
}

void CHousingObj::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    const QByteArray *block = list.FindSerializeData(WallAndFitting);
    if (!block)
        return;
    CArchive ar(*block);
    ar >> m_wallThickness;
    const quint32 count = ar.Get<quint32>();
    m_points.clear();
    if (!ar.CanHold(count, 8))
        return;
    for (quint32 i = 0; i < count; ++i) {
        const int x = ar.Get<qint32>(), y = ar.Get<qint32>();
        m_points.append({x, y});
    }
    m_fitting = ar.ReadBlob();
}
