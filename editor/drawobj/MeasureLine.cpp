#include "editor/drawobj/MeasureLine.h"

#include "editor/drawobj/OutlinePainter.h"

#include <QBuffer>

namespace {
const ArchiveClass<CMeasureLine> registration("CMeasureLine");
constexpr int DrawingOptions = 103;
} // namespace

CMeasureLine::CMeasureLine(const Rect &position, CDrawDoc *document) : CDrawObj(position, document)
{
    SetKind(ObjectKind::DimensionLine);
    SetFillOn(false);
}

void CMeasureLine::Point::Serialize(CArchive &ar)
{
    ar.Field<qint32>(at.rx()).Field<qint32>(at.ry()).Field<qint32>(textShift.rx()).Field<qint32>(textShift.ry());
    ar.Field<double>(givenLength).Field<qint32>(objectId);
}

void CMeasureLine::Serialize(CArchive &ar)
{
    if (ar.IsLoading() && ar.Version() < 800)
        return; // such boards hold the name and nothing else
    CDrawObj::Serialize(ar);
    ar.Field<double>(m_measures.overallLine).Field<double>(m_measures.extension);
    ar.Field<double>(m_measures.lineDistance).Field<qint32>(m_measures.side);
    quint32 count = quint32(m_points.size());
    ar.Field<quint32>(count);
    if (ar.IsLoading())
        m_points.assign(ar.CanHold(count, 28) ? count : 0, {});
    for (Point &point : m_points)
        point.Serialize(ar);
    OutlineChanged();
}

void CMeasureLine::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    QBuffer buffer;
    if (m_measures.textGap != 0 || !m_measures.showDots || !m_measures.showExtensionLines || m_measures.fillDots) {
        buffer.open(QIODevice::WriteOnly);
        CArchive ar(&buffer);
        ar << m_measures.textGap << qint32(m_measures.showDots) << qint32(m_measures.showExtensionLines)
           << qint32(m_measures.fillDots);
        (void)ar.Close();
    }
    list.SetSerializeData(DrawingOptions, buffer.data());
}

void CMeasureLine::LoadExtraData(const CSerializeDataList &list)
{
    CDrawObj::LoadExtraData(list);
    const QByteArray *block = list.FindSerializeData(DrawingOptions);
    if (!block || block->size() < 20)
        return;
    CArchive ar(*block);
    ar.Field<double>(m_measures.textGap).Field<qint32>(m_measures.showDots);
    ar.Field<qint32>(m_measures.showExtensionLines).Field<qint32>(m_measures.fillDots);
}

bool CMeasureLine::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawObj::CopyAttributesTo(target, attached))
        return false;
    if (auto *line = dynamic_cast<CMeasureLine *>(&target)) {
        line->m_measures = m_measures;
        line->m_points = m_points;
    }
    return true;
}

void CMeasureLine::RemapIds(const QHash<quint16, quint16> &newIds)
{
    CDrawObj::RemapIds(newIds);
    for (Point &point : m_points)
        if (point.objectId != -1)
            point.objectId = newIds.value(quint16(point.objectId), quint16(point.objectId));
}

void CMeasureLine::SetPoints(std::vector<Point> points)
{
    m_points = std::move(points);
    CDrawObj::SetPosition(Rect::fromRectF(BuildOutlinePath().GetBounds()));
    OutlineChanged();
}

void CMeasureLine::SetPosition(const Rect &position)
{
    CPathDiagram path = BuildOutlinePath();
    path.MoveWithRect(GetPositionRef(), position);
    for (size_t i = 0; i < m_points.size(); ++i)
        m_points[i].at = path.GetPoint(int(i)).toPoint();
    CDrawObj::SetPosition(position);
}

CPathDiagram CMeasureLine::BuildOutlinePath() const
{
    std::vector<CPathDiagram::Point> points;
    for (const Point &p : m_points)
        points.push_back(
            {double(p.at.x()), double(p.at.y()), points.empty() ? CPathDiagram::MoveTo : CPathDiagram::LineTo});
    return CPathDiagram(std::move(points));
}

void CMeasureLine::Draw(DrawContext &context) const
{
    if (IsShown())
        PaintOutline(context, GetOutlineLook());
}
