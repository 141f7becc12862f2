#include "editor/text/DrawBalloon.h"

#include "editor/drawobj/OldUnits.h"

namespace {

const ArchiveClass<CDrawBalloon> registration("CDrawBalloon");
const ArchiveClass<CDrawGuideBox> registration1("CDrawGuideBox");
const ArchiveClass<CDrawGuideBox2> registration2("CDrawGuideBox2");
const ArchiveClass<CDrawGuideBox3> registration3("CDrawGuideBox3");
const ArchiveClass<CDrawGuideBox4> registration4("CDrawGuideBox4");
const ArchiveClass<CDrawGuideBox5> registration5("CDrawGuideBox5");
const ArchiveClass<CDrawGuideBox6> registration6("CDrawGuideBox6");

constexpr int gapTag = 105;

} // namespace

void CDrawBalloon::Serialize(CArchive &ar)
{
    CDrawEdit::Serialize(ar);
    if (ar.IsLoading() && ar.Version() < 500)
        return;
    quint32 count = quint32(m_tail.points.size());
    ar.Field<quint32>(count);
    if (ar.IsLoading()) {
        if (!ar.CanHold(count, 8))
            return;
        m_tail.points.resize(count);
    }
    for (QPoint &point : m_tail.points)
        ar.Field<qint32>(point.rx()).Field<qint32>(point.ry());
}

void CDrawBalloon::StoreExtraData(CSerializeDataList &list) const
{
    CDrawEdit::StoreExtraData(list);
    const double values[] = {m_tail.gap, m_tail.landingLength};
    list.SetSerializeData(gapTag, QByteArray(reinterpret_cast<const char *>(values), sizeof values));
}

void CDrawBalloon::LoadExtraData(const CSerializeDataList &list)
{
    CDrawEdit::LoadExtraData(list);
    if (const QByteArray *bytes = list.FindSerializeData(gapTag); bytes && bytes->size() >= 16)
        CArchive(*bytes) >> m_tail.gap >> m_tail.landingLength;
}

void CDrawBalloon::ConvertOldUnits(double dpi)
{
    CDrawEdit::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    m_tail.gap = units.wholeMm(m_tail.gap);
    for (QPoint &point : m_tail.points)
        point = {units.wholeMm(point.x()), units.wholeMm(point.y())};
}

bool CDrawBalloon::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawEdit::CopyAttributesTo(target, attached))
        return false;
    if (auto *balloon = dynamic_cast<CDrawBalloon *>(&target)) {
        balloon->m_tail = m_tail;
    }
    return true;
}

void CDrawGuideBox::Serialize(CArchive &ar)
{
    CDrawBalloon::Serialize(ar);
    if (ar.IsStoring() || ar.Version() >= 500)
        ar.Field<qint32>(m_tail.follows);
}

void CDrawGuideBox3::Serialize(CArchive &ar)
{
    CDrawGuideBox::Serialize(ar);
    if (ar.IsStoring() || ar.Version() >= 500)
        ar.Field<qint32>(m_tail.side);
}
