/*
 * Reads and writes the common part of drawing objects through one sequence of fields, used in both
 * directions. The order and the stored width of each field are the file format, so neither may
 * change; a later field needs its own version test. After reading, FinishLoading turns the values
 * of older versions into present ones and limits extreme numbers. Newer values live in a tagged
 * list, which StoreExtraData and LoadExtraData fill and read.
 */
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/DrawObjPrivate.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"

// The stored form that all drawing objects begin with. Older files lack fields; we write all of them.

namespace {

const ArchiveClass<CDrawObj> registration("CDrawObj");

} // namespace

void CDrawObj::Serialize(CArchive &ar)
{
    const int version = ar.Version();
    const bool storing = ar.IsStoring();
    // Fields that came with a version; the writer has them all.
    const auto since = [&](int first) { return storing || version >= first; };

    ar.Field<quint16>(m_locked);
    if (since(532))
        ar.Field<quint16>(m_fixed);
    SerializePlace(ar, m_position);
    quint16 needsLayout = m_needsLayout || IsGroup(); // a click on a group changes nothing in the file
    ar.Field<quint16>(m_kind).Field<quint16>(needsLayout).Field<quint16>(m_id);
    // Copied back only after reading. Storing a group writes 1 through the local value and leaves
    // the member alone.
    if (!storing)
        m_needsLayout = needsLayout;
    ar.Field<quint16>(m_style.lineOn).Field<double>(m_style.lineWidth).Field<quint16>(m_kindWord);
    quint16 reserved = 0;
    ar.Field<quint16>(reserved);
    m_style.pen.Serialize(ar);
    ar.Field<quint16>(m_style.fillOn);
    m_style.brush.Serialize(ar);
    ar.Field<quint16>(m_polygonWord);
    ar.Field<quint16>(m_lineWords[0]).Field<qint32>(m_lineWords[1]);
    ar.Field<quint16>(m_lineWords[2]).Field<qint32>(m_lineWords[3]);

    // There is one gradation. It stands in two places, of which the second counts.
    CGradationInfo first = m_style.gradation;
    // Starts as a copy of the real gradation, so that the writer puts the same data in both
    // places. What is read into it is dropped.
    if (since(430))
        first.Serialize(ar);
    if (since(503))
        ar.Field<qint32>(first.midPoint);
    if (since(431))
        m_style.gradation.Serialize(ar);
    if (since(503))
        ar.Field<qint32>(m_style.gradation.midPoint);

    if (since(490)) {
        ar.Field<double>(m_angle).Field<double>(m_slantX).Field<double>(m_slantY);
        SerializePlace(ar, m_rotationCentre);
        ar.Field<qint32>(m_lineEndStyle);
        m_style.startEnd.Serialize(ar);
        m_style.endEnd.Serialize(ar);
        if (since(516))
            ar.Field<qint32>(m_style.texture.word);
        ar.Field<qint32>(m_style.fillKind);
        ar.Field(m_style.texture.file).Field(m_style.pattern.file);
        ar.Field<quint32>(m_style.pattern.color1).Field<quint32>(m_style.pattern.color2);
        // Boards hold these two, but objects are opened as if they were new: the class says whether it keeps its
        // proportions, and every handle resizes.
        qint32 keepRatio = 1, dragMode = 0;
        ar.Field<qint32>(keepRatio).Field<qint32>(dragMode);
        if (storing)
            ar << qint32(GetParentId()); // a group that is open for editing is stored closed
        else
            ar >> m_groupId;
    }
    if (since(500)) {
        ar.Field<double>(m_scale);
        m_style.shadow.Serialize(ar);
    }
    // Versions before 511 have no serial number of their own, so the id stands in. For later ones
    // the next field overwrites it, which is why this comes first.
    if (!storing)
        m_serialId = m_id;
    if (since(511))
        ar.Field<qint32>(m_serialId).Field<qint32>(m_linkId);
    if (since(515))
        ar.Field<qint32>(m_shown);
    if (since(520))
        ar.Field<qint32>(m_style.transparency);
    if (since(537)) {
        // Written as 255 or 0; on reading, any value but 0 means printable.
        qint32 printable = m_printable ? 255 : 0;
        ar.Field<qint32>(printable);
        m_printable = printable;
    }
    if (since(544))
        ar.Field<qint32>(m_canBeHit);
    if (since(534)) {
        QString text = BoardContext::StoredPath(ar, m_tagText);
        ar.Field(text);
        if (!storing)
            m_tagText = text; // the class knows whether it is a path
        m_links.Serialize(ar);
    }
    if (since(526))
        m_templateInfo.Serialize(ar);
    if (since(542))
        ar.Field<qint32>(m_shadowOn);
    // Version 603 has this block for one kind only. The test needs the kind as stored, before
    // FinishLoading may convert it.
    if (storing || version >= 604 || (version == 603 && m_kind == ObjectKind::MeasurePolygon))
        m_measure.Serialize(ar);
    if (since(605))
        m_connections.Serialize(ar);
    if (since(606))
        m_action.Serialize(ar);

    if (storing) {
        // Works on a copy, so storing leaves m_extra unchanged. Entries that were loaded but are
        // not set by StoreExtraData stay in the list and are written again.
        CSerializeDataList extra = m_extra;
        StoreExtraData(extra);
        extra.Serialize(ar);
        return;
    }
    if (version >= 800)
        m_extra.Serialize(ar);
    if (ar.ok())
        FinishLoading(version);
}

// What older boards meant by their values.
void CDrawObj::FinishLoading(int version)
{
    if (m_style.transparency < 0 || m_style.transparency > 100)
        m_style.transparency = 0;
    // Numbers that no object has, so that nothing later must expect them.
    LimitStored(m_angle, 1e6, 0);
    LimitStored(m_slantX, 100, 0);
    LimitStored(m_slantY, 100, 0);
    LimitStored(m_style.lineWidth, 1e4, 1);
    LimitStored(m_style.shadow.angle, 1e6, 0);
    LimitStored(m_style.shadow.height, 1e4, 50);
    LimitStored(m_scale, 1e9, 100);
    LimitStored(m_style.shadow.offsetX, FarthestPlace, 0);
    LimitStored(m_style.shadow.offsetY, FarthestPlace, 0);
    LimitStored(m_style.shadow.blur, 1000, 0);
    CGradationInfo &gradation = m_style.gradation;
    // The fill kind is stored since 490. For these versions it has to be derived from the
    // gradation itself.
    if (version < 490 && version >= 431) {
        if (gradation.reserved != 0)
            m_style.fillKind = FillKind::Gradation;
        // The second test must stay an else: a gradation that has just become FromTopLeftOld would
        // otherwise have its colours swapped as well.
        if (gradation.kind == GradationKind::FromTopRight)
            gradation.kind = GradationKind::FromTopLeftOld;
        else if (gradation.kind == GradationKind::FromTopLeftOld)
            std::swap(gradation.color1, gradation.color2);
    }
    if (m_kind == ObjectKind::OldLeaderLine) {
        // Words 1 and 2 become a corner line with end style 0 and 1; with any other word it is a
        // plain line.
        const bool folded = m_polygonWord == 1 || m_polygonWord == 2;
        m_kind = folded ? ObjectKind::CornerLine : ObjectKind::Line;
        if (folded)
            m_lineEndStyle = m_polygonWord - 1;
    }
    // A value for boards that do not store the blur. It has to be set before LoadExtraData, which
    // keeps it when the tag is absent and replaces it otherwise.
    m_style.shadow.blur = m_style.shadow.transparency == 50 ? -1 : 0;
    if (version > 800)
        LoadExtraData(m_extra);
    OutlineChanged();
}

void CDrawObj::StoreExtraData(CSerializeDataList &list) const
{
    // One byte holds both: the top bit is the flag, the lower seven are the width. Ink of width 5
    // is stored as 0x85, and LoadExtraData takes it apart with the same masks. The width has room
    // for 0 to 127.
    list.SetValue<quint8>(StoredTag::Ink, quint8((m_fromInk ? 0x80 : 0) | (m_inkWidth & 0x7F)));
    list.SetValue<qint32>(StoredTag::ShadowBlur, m_style.shadow.blur);
    list.SetValue<quint8>(StoredTag::MirrorState, quint8(m_mirrors.toInt()));
    QByteArray frame;
    if (!m_frameRect.isEmpty())
        for (qint32 side : {m_frameRect.left, m_frameRect.top, m_frameRect.right, m_frameRect.bottom})
            frame.append(reinterpret_cast<const char *>(&side), sizeof side);
    list.SetSerializeData(StoredTag::FrameRect, frame);
    StoreFixedText(list, FixedText::MeasureFace, m_measure.textStyle.font.face);
    if (m_planId)
        list.SetValue<quint16>(StoredTag::Plan, *m_planId);
}

void CDrawObj::LoadExtraData(const CSerializeDataList &list)
{
    if (const auto ink = list.Value<quint8>(StoredTag::Ink))
        SetFromInk(*ink & 0x80, *ink & 0x7F);
    m_style.shadow.blur = list.Value<qint32>(StoredTag::ShadowBlur).value_or(m_style.shadow.blur);
    LimitStored(m_style.shadow.blur, 1000, 0);
    m_mirrors = Mirrors::fromInt(list.Value<quint8>(StoredTag::MirrorState).value_or(0));
    // Four sides of 4 bytes make 16. An empty frame is stored without bytes, fails this test and
    // leaves m_frameRect as it is.
    if (const QByteArray *frame = list.FindSerializeData(StoredTag::FrameRect); frame && frame->size() == 16) {
        CArchive ar(*frame);
        SerializePlace(ar, m_frameRect);
    }
    m_measure.textStyle.font.face = LoadFixedText(list, FixedText::MeasureFace, m_measure.textStyle.font.face);
    m_planId = list.Value<quint16>(StoredTag::Plan);
}

// Converts places and shadow offsets, which are lengths on the page. The line width is in points
// and angles and percentages have no such unit, so they stay. The half added before the cut to int
// rounds 12.6 to 13.
void CDrawObj::ConvertOldUnits(double dpi)
{
    const OldUnits units(dpi);
    m_position = units(m_position);
    m_rotationCentre = units(m_rotationCentre);
    m_style.shadow.offsetX = int(units.exact(m_style.shadow.offsetX) + 0.5);
    m_style.shadow.offsetY = int(units.exact(m_style.shadow.offsetY) + 0.5);
    OutlineChanged();
}
