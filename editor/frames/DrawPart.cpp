/*
 * Carries the product data of a picture through archives, copies and renumbering, together with
 * the ids of the caption boxes that belong to it. Each class lets its base go first and then
 * handles its own part, plain fields in Serialize and tagged values in the extra data. Serialize
 * walks the fields once for both directions, so the order of its lines is the stored format.
 * CDrawMP adds no members of its own: it stores further fields of the same m_part.
 */
#include "editor/frames/DrawPart.h"

#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "editor/frames/Captions.h"
#include "platform/Cp932.h"

#include <QHash>

namespace {

const ArchiveClass<CDrawPart> partRegistration("CDrawPart");
const ArchiveClass<CDrawMP> productRegistration("CDrawMP");

// Pointers to members rather than values, so that one loop can save, restore or renumber the ids
// in whichever PartData it is applied to.
std::vector<quint16 CDrawPart::PartData::*> captionIds()
{
    std::vector<quint16 CDrawPart::PartData::*> ids{&CDrawPart::PartData::dateId};
    for (const CaptionKind &kind : CaptionKinds())
        ids.push_back(kind.id);
    return ids;
}

} // namespace

void CDrawPart::Serialize(CArchive &ar)
{
    CDrawImage::Serialize(ar);
    const int version = ar.Version();
    // Storing passes every check and writes all blocks; loading takes those that its version has.
    // A board of version 500 brings the part number, while other, date and maker keep the values
    // that the object had.
    const auto since = [&](int first) { return ar.IsStoring() || version >= first; };
    PartData &p = m_part;
    ar.Field(p.name).Field(p.spec).Field(p.comment);
    ar.Field<quint16>(p.nameId).Field<quint16>(p.specId).Field<quint16>(p.commentId);
    // Version 410 has this block though 411 to 429 do not, so a single threshold cannot tell.
    if (since(430) || version == 410) {
        ar.Field(p.spare[0]).Field(p.price).Field(p.secondUnit);
        ar.Field(p.spare[1]).Field(p.spare[2]).Field(p.spare[3]).Field(p.spare[4]);
        ar.Field<quint16>(p.priceId);
    }
    if (since(491))
        ar.Field<quint16>(p.partNumberId).Field(p.partNumber);
    if (since(509)) {
        ar.Field(p.other).Field<quint16>(p.otherId);
        ar.Field(p.date).Field<quint16>(p.dateId);
        ar.Field(p.maker).Field<quint16>(p.makerId);
    }
}

void CDrawPart::StoreExtraData(CSerializeDataList &list) const
{
    CDrawImage::StoreExtraData(list);
    list.SetValue<quint16>(StoredTag::CaptionPosition, m_part.captionPosition);
    // The number of pictures and then their ids, 16 bits each: two pictures make 6 bytes.
    QByteArray images;
    const auto put = [&](quint16 word) { images.append(reinterpret_cast<const char *>(&word), sizeof word); };
    put(quint16(m_part.relatedImages.size()));
    for (const quint16 id : m_part.relatedImages)
        put(id);
    list.SetSerializeData(StoredTag::RelatedImages, images);
}

void CDrawPart::LoadExtraData(const CSerializeDataList &list)
{
    CDrawImage::LoadExtraData(list);
    m_part.captionPosition = list.Value<quint16>(StoredTag::CaptionPosition).value_or(0);
    m_part.relatedImages.clear();
    if (const QByteArray *images = list.FindSerializeData(StoredTag::RelatedImages); images && images->size() >= 2) {
        CArchive ar(*images);
        // The block counts only if its length agrees with its number: 6 bytes need a 2 in front,
        // otherwise the list stays empty. Reading the number here also moves the archive on to the
        // first id, where the loop starts.
        if (images->size() == 2 * (1 + ar.Get<quint16>()))
            while (ar.BytesLeft() >= 2)
                m_part.relatedImages.append(ar.Get<quint16>());
    }
}

void CDrawPart::CopyAttributesTo(CDrawObj &target) const
{
    CDrawImage::CopyAttributesTo(target);
    if (auto *part = dynamic_cast<CDrawPart *>(&target)) {
        // Everything goes over first, then the target gets its own ids and related pictures back.
        // Otherwise two pictures would claim the same caption boxes.
        const PartData before = std::exchange(part->m_part, m_part);
        for (const auto id : captionIds()) // it has captions of its own, or none
            part->m_part.*id = before.*id;
        part->m_part.relatedImages = before.relatedImages;
    }
}

void CDrawPart::CopyAttributesKeepLinks(CDrawObj &target) const
{
    CDrawImage::CopyAttributesKeepLinks(target);
    if (auto *part = dynamic_cast<CDrawPart *>(&target)) {
        // Here the ids go along, and with them the noted places of the captions. The target names
        // the same boxes as its source until RemapIds gives it others.
        part->m_part = m_part;
        part->m_noted = m_noted;
    }
}

void CDrawPart::RemapIds(const QHash<quint16, quint16> &newIds)
{
    CDrawImage::RemapIds(newIds);
    // An id that the table does not have stays as it is.
    for (const auto id : captionIds())
        m_part.*id = newIds.value(m_part.*id, m_part.*id);
    for (quint16 &id : m_part.relatedImages)
        id = newIds.value(id, id);
}

void CDrawMP::Serialize(CArchive &ar)
{
    CDrawPart::Serialize(ar);
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    PartData &p = m_part;
    if (since(512)) {
        ar.Field<quint16>(p.unitId).Field(p.unit);
        ar.Field<quint16>(p.materialId).Field(p.material);
    }
    if (since(514))
        ar.Field(p.albumItemText);
    // This has to follow the fields above, since it judges by ids and texts that they have just
    // filled. A price with a text but without a caption loses its bit; one without a text keeps
    // it.
    if (ar.IsLoading() && !IsDisplayMaskStored())
        for (const CaptionKind &kind : CaptionKinds())
            if (p.*kind.id == NoObject && !(p.*kind.text).isEmpty())
                p.displayMask &= ~kind.bit;
}

bool CDrawPart::IsDisplayMaskStored() const
{
    return ExtraData().FindSerializeData(StoredTag::DisplayMask) != nullptr;
}

void CDrawMP::StoreExtraData(CSerializeDataList &list) const
{
    CDrawPart::StoreExtraData(list);
    list.SetValue<quint16>(StoredTag::InsertedCaption, m_part.insertedId);
    // The text is stored twice: here in code page 932 with a closing zero, which cannot hold every
    // character, and below through StoreFixedText. Loading decodes this one first and hands it to
    // LoadFixedText.
    list.SetSerializeData(StoredTag::InsertedText, Cp932::encode(m_part.inserted) + '\0');
    list.SetValue<quint32>(StoredTag::DisplayMask, m_part.displayMask);
    StoreFixedText(list, FixedText::InsertedText, m_part.inserted);
}

void CDrawMP::LoadExtraData(const CSerializeDataList &list)
{
    CDrawPart::LoadExtraData(list);
    m_part.insertedId = list.Value<quint16>(StoredTag::InsertedCaption).value_or(NoObject);
    QString inserted;
    // Without a zero, indexOf gives -1, which becomes a length of 0 and so an empty text.
    if (const QByteArray *text = list.FindSerializeData(StoredTag::InsertedText))
        inserted = Cp932::decode(text->left(std::max<qsizetype>(0, text->indexOf('\0'))));
    m_part.inserted = LoadFixedText(list, FixedText::InsertedText, inserted);
    m_part.displayMask = list.Value<quint32>(StoredTag::DisplayMask).value_or(m_part.displayMask);
}
