/*
 * Stores, converts and copies the leader line and the product record that a picture frame carries,
 * on top of what its base class does. Most leader fields go through Serialize in a fixed order,
 * while the gap goes separately as a tagged value, so both ways are needed to restore a leader.
 * GetProduct merges the record with the frame's captions, and GetSourceName labels the picture by
 * the kind in that record.
 */
#include "editor/frames/ImageBalloon.h"

#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/frames/Captions.h"

using namespace Qt::StringLiterals;

namespace {
const ArchiveClass<CImageBalloon> registration("CImageBalloon");
} // namespace

CImageBalloon::CImageBalloon(const Rect &position, CDrawDoc *document) : CDrawMP(position, document)
{
    SetKind(ObjectKind::ImageFrame);
}

void CImageBalloon::Serialize(CArchive &ar)
{
    CDrawMP::Serialize(ar);
    // True throughout when storing; when loading, a field is read only from files new enough to
    // have it. A file of version 514 has the record but neither the marker flag nor the lock,
    // which then keep their values.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    LeaderData &l = m_leader;
    ar.Length(l.points, 8);
    for (QPoint &point : l.points)
        SerializePlace(ar, point);
    ar.Field<qint32>(l.shown).Field<double>(l.width).Field<qint32>(l.penStyle).Field<quint32>(l.color);
    LimitStored(l.width, 1e4, 1);
    if (since(515))
        ar.Field<qint32>(l.anchorMarkerShown);
    if (since(524))
        ar.Field<qint32>(l.anchorLocked);
    if (since(513))
        m_info.Serialize(ar);
}

CImageGuideInfo CImageBalloon::GetProduct() const
{
    CImageGuideInfo product = m_info;
    const bool knowsPrice = !m_info.GetValue(ProductKey::Price).isEmpty() ||
                            !m_info.GetValue(ProductKey::NetPrice).isEmpty(); // its captions follow
    for (const CaptionKind &kind : CaptionKinds()) {
        using enum CaptionLine;
        const bool follows = kind.line == Other || kind.line == Inserted ||
                             (knowsPrice && (kind.line == CaptionLine::Price || kind.line == Unit));
        // The record wins: a caption is taken over only where the record has no value under its
        // key.
        if (const QString &text = m_part.*kind.text; !follows && !text.isEmpty() && m_info.GetValue(kind.key).isEmpty())
            product.SetValue(kind.key, text);
    }
    return product;
}

QString CImageBalloon::GetSourceName() const
{
    switch (m_info.kind) {
    case 1:
        return u"お気に入り"_s;
    case 2:
        return u"アルバム"_s;
    case 3:
        return u"Lumivox"_s;
    case 4:
        return u"Telvarin"_s;
    case 5:
        return m_info.GetAttribute() == 0   ? u"AM素材"_s
               : m_info.GetAttribute() == 1 ? u"AM部品"_s
               : m_info.GetAttribute() == 2 ? u"AM建具"_s
                                            : u"AM"_s;
    default:
        return IsEquipmentFrame() ? u"設備画像枠"_s : u"画像枠"_s;
    }
}

void CImageBalloon::StoreExtraData(CSerializeDataList &list) const
{
    CDrawMP::StoreExtraData(list);
    list.SetValue<double>(StoredTag::LeaderGap, m_leader.shape.gap);
}

void CImageBalloon::LoadExtraData(const CSerializeDataList &list)
{
    CDrawMP::LoadExtraData(list);
    // Data without the tag leaves the gap as it is.
    m_leader.shape.gap = list.Value<double>(StoredTag::LeaderGap).value_or(m_leader.shape.gap);
    LimitStored(m_leader.shape.gap, 1e5, 0);
}

void CImageBalloon::ConvertOldUnits(double dpi)
{
    CDrawMP::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    // The conversion works in tenths of a millimetre, as the points below are, while the gap is in
    // millimetres: hence times 10 and back.
    m_leader.shape.gap = units.wholeMm(m_leader.shape.gap * 10) / 10.0;
    for (QPoint &point : m_leader.points)
        point = {units.wholeMm(point.x()), units.wholeMm(point.y())};
}

void CImageBalloon::CopyAttributesTo(CDrawObj &target) const
{
    CDrawMP::CopyAttributesTo(target);
    if (auto *balloon = dynamic_cast<CImageBalloon *>(&target)) {
        balloon->m_leader = m_leader;
        balloon->m_info = m_info;
    }
}
