#include "editor/image/DrawImage.h"

#include "editor/drawobj/OldUnits.h"
#include "imaging/effects/Effects.h"
#include "platform/Cp932.h"
#include "platform/Dib.h"
#include "platform/Paths.h"

#include <QBuffer>

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CDrawImage> registration("CDrawImage");

constexpr int layerTag = 23;
constexpr quint16 pictureMark = 0x4D42;

void serialize(CArchive &ar, Rect &r)
{
    ar.Field<qint32>(r.left).Field<qint32>(r.top).Field<qint32>(r.right).Field<qint32>(r.bottom);
}

// The oldest boards hold a bitmap with or without its file header.
QByteArray pngFromOldBitmap(const QByteArray &bytes)
{
    const QImage image = bytes.startsWith("BM") ? QImage::fromData(bytes, "BMP") : fromDib(bytes).value_or(QImage());
    QBuffer png;
    png.open(QIODevice::WriteOnly);
    image.save(&png, "PNG");
    return png.data();
}

// File title, then path and line feed, in two fields of fixed length.
QByteArray linkRecordFor(const QString &path)
{
    const QByteArray title = Cp932::encode(GetFileName(path)).left(127);
    const QByteArray comment = Cp932::encode(path + u'\n').left(259);
    return title.leftJustified(128, '\0') + comment.leftJustified(260, '\0') + QByteArray(24, '\0');
}

} // namespace

void CAMInfo::Serialize(CArchive &ar)
{
    QString unused;
    ar.Field<qint32>(kind).Field(unused).Field<qint32>(firstCode).Field<qint32>(secondCode);
    if (ar.IsStoring() || ar.Version() >= 602)
        ar.Field(name);
    if (ar.IsLoading() && ar.Version() < 603)
        return;
    qint32 count = qint32(attributes.size());
    ar.Field<qint32>(itemNumber).Field<qint32>(count);
    if (ar.IsLoading()) {
        attributes.clear();
        if (count > 0 && ar.CanHold(quint64(count), 9))
            attributes.resize(count);
    }
    for (Attribute &attribute : attributes)
        ar.Field(attribute.name).Field<qint32>(attribute.first).Field<qint32>(attribute.second);
}

void CDrawImage::Serialize(CArchive &ar)
{
    CDrawLayout::Serialize(ar);
    const int version = ar.Version();
    const auto since = [&](int first) { return ar.IsStoring() || version >= first; };
    ImageData &d = m_data;

    QString path = ar.IsStoring() ? MakeRelativePath(GetTagText()) : QString();
    ar.Field(path);
    if (ar.IsLoading())
        SetTagText(path);
    serialize(ar, d.cropPixels);
    serialize(ar, d.cropFrame);
    if (since(490)) {
        qint32 scale = qint32(GetScaleDenominator());
        ar.Field<qint32>(scale);
        if (ar.IsLoading() && version < 500)
            SetScaleDenominator(scale);
    }
    if (ar.IsStoring())
        ar.WriteBytes(QByteArray(6 * 4, '\0')); // effects have their own list
    else
        ReadOldEffects(ar);
    ar.Field<quint16>(d.linked);
    if (since(607))
        ar.Field<qint32>(d.page);
    SerializePicture(ar);
    if (since(420))
        ar.Field<quint16>(d.transparent).Field<quint32>(d.keyColour);
    if (since(450)) {
        ar.Field<quint16>(d.scaleImage).Field<quint16>(d.placed);
        ar.Field<qint32>(d.anchorOffset.rx()).Field<qint32>(d.anchorOffset.ry());
    }
    if (since(500)) {
        const effects::CEffectList old = d.effects;
        d.effects.Serialize(ar);
        if (ar.IsLoading())
            for (const auto &effect : old)
                d.effects.AddTail(effect->Clone());
    }
    if (ar.IsStoring())
        ar.WriteBytes(d.linkRecord);
    else
        d.linkRecord = version >= 470 ? ar.ReadBytes(412) : linkRecordFor(path);
    if (since(502)) {
        ar.Field<double>(d.rotatedAt);
        ar.Field<qint32>(d.movedSize.rwidth()).Field<qint32>(d.movedSize.rheight());
    }
    if (since(504))
        serialize(ar, d.fullFrame);
    if (since(508))
        ar.Field<qint32>(d.fitPaperDpi);
    if (since(530))
        d.fileStatus.Serialize(ar);
    if (since(601))
        d.amInfo.Serialize(ar);
    if (since(801)) {
        ar.Field<qint32>(d.extraData.tag);
        ar.Blob(d.extraData.bytes);
    }
    if (ar.IsLoading() && !IsMetafile())
        d.fullFrame = {0, 0, d.fullFrame.right, d.fullFrame.bottom};
}

void CDrawImage::ReadOldEffects(CArchive &ar)
{
    m_data.effects = {};
    if (ar.Version() >= 492) {
        qint32 paint[5];
        for (qint32 &value : paint)
            ar >> value;
        if (paint[0]) {
            auto effect = std::make_unique<effects::CPictorial>();
            effect->sharpness = paint[1] * 10;
            effect->level = paint[2] * 10;
            effect->brightness = paint[3] * 10;
            effect->contrast = paint[4] * 10;
            m_data.effects.AddTail(std::move(effect));
        }
    }
    const qint32 texture = ar.Version() >= 490 ? ar.Get<qint32>() : 0;
    if (texture > 0) {
        auto effect = std::make_unique<effects::CUnderlayOld>();
        effect->ReadSized(ar, texture);
        m_data.effects.AddTail(std::move(effect));
    }
}

void CDrawImage::SerializePicture(CArchive &ar)
{
    ImageData &d = m_data;
    if (ar.IsStoring()) {
        if (d.linked) {
            ar << d.dataSize;
        } else {
            ar << pictureMark;
            ar.WriteBlob(d.picture);
        }
    } else if (d.linked) {
        if (ar.Version() >= 451)
            ar >> d.dataSize;
    } else if (ar.Get<quint16>() == pictureMark) {
        d.picture = ar.ReadBlob();
        if (ar.Version() < 460 && !d.picture.isEmpty())
            d.picture = pngFromOldBitmap(d.picture);
    } else {
        ar.ReadBlob(); // a form that no program reads any more
    }
}

void CDrawImage::StoreExtraData(CSerializeDataList &list) const
{
    CDrawLayout::StoreExtraData(list);
    list.SetValue<qint32>(layerTag, m_data.layer);
}

void CDrawImage::LoadExtraData(const CSerializeDataList &list)
{
    CDrawLayout::LoadExtraData(list);
    m_data.layer = list.Value<qint32>(layerTag).value_or(0);
}

void CDrawImage::ConvertOldUnits(double dpi)
{
    CDrawLayout::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    m_data.anchorOffset = units(m_data.anchorOffset);
    m_data.cropFrame = units(m_data.cropFrame);
    m_data.fullFrame = units(m_data.fullFrame);
}

bool CDrawImage::CopyAttributesTo(CDrawObj &target, AttachedObjects *attached) const
{
    if (!CDrawLayout::CopyAttributesTo(target, attached))
        return false;
    if (auto *image = dynamic_cast<CDrawImage *>(&target)) {
        image->m_data = m_data;
    }
    return true;
}

void CDrawImage::DrawNamed(DrawContext &context, const QString &kind) const
{
    CDrawLayout::Draw(context);
    const QString file = GetFileName(GetTagText());
    DrawNamedFrame(context, file.isEmpty() ? kind : file);
}

void CDrawImage::Draw(DrawContext &context) const
{
    DrawNamed(context, u"画像"_s);
}
