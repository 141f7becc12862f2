/*
 * Reads and writes the record of a picture in a board, with one sequence of calls for both
 * directions, so the order of the fields is the format. Serialize may swap in a reduced copy, and
 * SerializeRecord then walks the fields, each guarded by the version that brought it. Newer values
 * travel in a tagged list through StoreExtraData and LoadExtraData. What LoadExtraData parks in
 * members is used up by FinishPicture, so it has to run first. A linked file that has changed
 * leaves its former place in m_stored, which FixUpAfterLoad applies at the end.
 */
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/image/DrawImage.h"
#include "imaging/effects/Effects.h"
#include "platform/Cp932.h"
#include "platform/Dib.h"
#include "platform/Paths.h"

#include <QBuffer>

namespace {

constexpr quint16 pictureMark = 0x4D42;

// The oldest boards hold a bitmap with or without its file header.
QByteArray pngFromOldBitmap(const QByteArray &bytes)
{
    QBuffer png;
    png.open(QIODevice::WriteOnly);
    // Bytes that fromDib cannot read become a null image, whose save writes nothing, so the result
    // is then empty.
    fromDib(bytes).value_or(QImage()).save(&png, "PNG");
    return png.data();
}

} // namespace

// File title, then path and line feed, in two fields of fixed length.
QByteArray CDrawImage::MakeLinkRecord(const QString &path)
{
    // The cuts at 127 and 259 bytes leave at least one zero at the end of each field. 128 + 260 +
    // 24 make the 412 bytes that SerializeRecord reads back.
    const QByteArray title = Cp932::encode(GetFileName(path)).left(127);
    const QByteArray comment = Cp932::encode(path + u'\n').left(259);
    return title.leftJustified(128, '\0') + comment.leftJustified(260, '\0') + QByteArray(24, '\0');
}

void CAMInfo::Serialize(CArchive &ar)
{
    QString unused;
    // The second field is written as an empty string and dropped on loading, but it has to be
    // there to keep the fields behind it in step.
    ar.Field<qint32>(kind).Field(unused).Field<qint32>(firstCode).Field<qint32>(secondCode);
    if (ar.IsStoring() || ar.Version() >= 602)
        ar.Field(name);
    // Boards before 603 end here, and the item number and attributes keep the values they had.
    if (ar.IsLoading() && ar.Version() < 603)
        return;
    ar.Field<qint32>(itemNumber).Length(attributes, 9);
    for (Attribute &attribute : attributes)
        ar.Field(attribute.name).Field<qint32>(attribute.first).Field<qint32>(attribute.second);
}

void CDrawImage::Serialize(CArchive &ar)
{
    const BoardContext *context = BoardContext::Of(ar);
    std::optional<ImageData> reduced;
    if (ar.IsStoring() && context && context->optimisePictures)
        reduced = ReducedForSmallBoard();
    if (!reduced) {
        SerializeRecord(ar);
        return;
    }
    // The reduced picture goes into a snapshot, so the object on the page keeps its full picture
    // while the smaller one is written.
    const std::unique_ptr<CDrawObj> copy = Snapshot();
    auto &smaller = static_cast<CDrawImage &>(*copy);
    smaller.TakeReduced(*std::move(reduced));
    smaller.SerializeRecord(ar);
}

void CDrawImage::SerializeRecord(CArchive &ar)
{
    CDrawLayout::Serialize(ar);
    const int version = ar.Version();
    // Storing writes every field, loading takes those the board's version has. A board of version
    // 500 holds the effect list but not rotatedAt, which begins with 502. A new field needs a new
    // number here, or older boards are read out of step.
    const auto since = [&](int first) { return ar.IsStoring() || version >= first; };
    ImageData &d = m_data;

    QString path = BoardContext::StoredPath(ar, GetTagText());
    ar.Field(path);
    SerializePlace(ar, d.cropPixels);
    SerializePlace(ar, d.cropFrame);
    if (since(490)) {
        qint32 scale = qint32(GetScaleDenominator());
        ar.Field<qint32>(scale);
        // Boards from 490 to 499 take their scale from this field, and later ones just read past
        // it. The base is called directly, because the override in this class can also resize the
        // picture and mark the board as modified.
        if (ar.IsLoading() && version < 500)
            CDrawLayout::SetScaleDenominator(scale);
    }
    // Six zero integers are what ReadOldEffects takes for no effects: a switch and four values,
    // then a texture of size 0.
    if (ar.IsStoring())
        ar.WriteBytes(QByteArray(6 * 4, '\0')); // effects have their own list
    else
        ReadOldEffects(ar);
    // Has to be known before the path is taken over and before SerializePicture, as both treat
    // linked and embedded pictures differently.
    ar.Field<quint16>(d.linked);
    if (ar.IsLoading())
        SetTagText(d.linked ? BoardContext::ReadPath(ar, path) : path);
    qint32 page = d.file.GetPage();
    if (since(607))
        ar.Field<qint32>(page);
    SerializePicture(ar);
    // The page is read ahead of the picture but set after it, once the file has its contents. The
    // layer is kept as it stands.
    d.file.SetPage(page, d.file.GetLayer());
    if (since(420))
        ar.Field<quint16>(d.transparent).Field<quint32>(d.keyColour);
    if (since(450)) {
        ar.Field<quint16>(d.scaleImage).Field<quint16>(d.placed);
        SerializePlace(ar, d.anchorOffset);
    }
    if (since(500)) {
        // On loading, the effects found by ReadOldEffects are put aside, and clones of them are
        // added behind the list read here.
        const effects::CEffectList old = d.effects;
        d.effects.Serialize(ar);
        if (ar.IsLoading())
            for (const auto &effect : old)
                d.effects.AddTail(effect->Clone());
    }
    // Written without a length, so the record must have exactly the 412 bytes that loading
    // expects. Boards before 470 get one made from their path.
    if (ar.IsStoring())
        ar.WriteBytes(d.linkRecord);
    else
        d.linkRecord = version >= 470 ? ar.ReadBytes(412) : MakeLinkRecord(path);
    if (since(502)) {
        ar.Field<double>(d.rotatedAt);
        SerializePlace(ar, d.movedSize);
    }
    if (since(504))
        SerializePlace(ar, d.fullFrame);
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
    if (ar.IsStoring())
        return;
    if (!IsMetafile())
        d.fullFrame = {0, 0, d.fullFrame.right, d.fullFrame.bottom};
    // Before FinishPicture, because opening the file decides whether there are pages and may clear
    // keepsStoredDisplay, and both are tested there.
    if (d.linked)
        OpenLink(ar);
    FinishPicture();
}

// A linked picture is looked for where the board now lies.
void CDrawImage::OpenLink(CArchive &ar)
{
    const BoardContext *context = BoardContext::Of(ar);
    const CDrawDoc *document = context ? context->document : nullptr;
    const QString path = document ? document->ResolvePath(GetTagText()) : GetTagText();
    if (IsMetafile() || path.isEmpty())
        return;
    m_data.missing = GetStoredPixels();
    // Measured before the file is opened, since a changed file can bring another size in pixels.
    const PicturePlace before = GetPicturePlace();
    // A file that cannot be opened, or is the same as when the board was stored, needs no new
    // place. A board without a valid status cannot tell, so the place is noted for it too.
    if (!m_data.file.Open(path) || (m_data.fileStatus.IsValid() && m_data.fileStatus.IsSameFile(path)))
        return;
    if (m_data.fileStatus.IsValid())
        m_data.keepsStoredDisplay = false; // the copy in the board shows the file as it was
    if (!before.pixels.isEmpty())
        m_stored = before;
}

bool CDrawImage::FixUpAfterLoad()
{
    if (std::optional<PicturePlace> before = std::exchange(m_stored, {})) {
        before->place = GetExactPlace().normalized(); // in the units of today
        KeepPlace(*before);
    }
    return false;
}

void CDrawImage::FinishPicture()
{
    ImageData &d = m_data;
    // The exchanges empty the parked members, so a second call finds nothing left to apply.
    const std::optional<SrcImageInfo> info = SrcImageInfo::FromBytes(std::exchange(m_storedInfo, {}));
    const QByteArray display = std::exchange(m_storedDisplay, {});
    const bool finished = HasEffects() && d.keepsStoredDisplay;
    using Copy = CImageFile::StoredCopy;
    if (info && !display.isEmpty() && (finished || d.file.GetPages().isEmpty()))
        d.file.SetStoredDisplay(display, *info,
                                !finished                    ? Copy::InNeed
                                : m_effectSwitches.isEmpty() ? Copy::FinishedElsewhere
                                                             : Copy::Finished);
    // Taken after the test above, which still needs to see whether switches came along. One byte
    // stands for each effect and 0 turns it off; with two bytes and three effects the third stays
    // as it is.
    const QByteArray switches = std::exchange(m_effectSwitches, {});
    for (int i = 0; i < std::min<int>(int(switches.size()), d.effects.GetCount()); ++i)
        d.effects.GetAt(i)->off = switches[i] == 0;
    // Boards from before pictures were turned upright hold the crop of the picture as it lies in the file.
    const QList<picture::PageInfo> &pages = d.file.GetPages();
    const int page = d.file.GetPage();
    if (page < 0 || page >= pages.size() || pages[page].orientation < 5 || d.cropPixels.isEmpty())
        return;
    const QSize size = pages[page].size;
    // A crop that fits the page size is taken as upright. With a page of 3000 x 4000, a crop
    // reaching to x = 3800 does not fit and turns this off.
    d.file.SetUpright(Rect({}, size).contains(d.cropPixels));
}

void CDrawImage::ReadOldEffects(CArchive &ar)
{
    m_data.effects = {};
    if (ar.Version() >= 492) {
        qint32 paint[5];
        // All five values are read even if the first switches the effect off, so that the texture
        // size behind them is found. The others are stored in tenths of today's values: 5 becomes
        // 50.
        for (qint32 &value : paint) {
            ar >> value;
            LimitStored(value, 1000, 0);
        }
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
            ar.WriteBlob(d.file.GetFileData());
        }
    } else if (d.linked) {
        // Before 451 a linked picture has nothing stored here, and dataSize keeps its value.
        if (ar.Version() >= 451)
            ar >> d.dataSize;
    } else if (ar.Get<quint16>() == pictureMark) {
        const QByteArray bytes = ar.ReadBlob();
        d.file.Restore(ar.Version() < 460 && !bytes.isEmpty() ? pngFromOldBitmap(bytes) : bytes);
    } else {
        // Read all the same, because the fields behind it start where this block ends.
        ar.ReadBlob(); // a form that no program reads any more
    }
}

void CDrawImage::StoreExtraData(CSerializeDataList &list) const
{
    CDrawLayout::StoreExtraData(list);
    list.SetValue<qint32>(StoredTag::PictureLayer, m_data.file.GetLayer());
    // Copies, because SerializePlace takes a reference it can also load into, and this method is
    // const.
    Rect chosen[] = {m_data.room, m_data.fitted, m_data.chosenCrop};
    const bool isEmpty = m_data.room.isEmpty() && m_data.chosenCrop.isEmpty();
    list.SetSerializeData(StoredTag::PictureRoom, isEmpty ? QByteArray() : Archived([&](CArchive &ar) {
                              for (Rect &place : chosen)
                                  SerializePlace(ar, place);
                          }));
    const QRectF place = ExactIn(GetExactPlace());
    StoreExactPlaces(list, {place.topLeft(), place.bottomRight()});
    QByteArray switches;
    for (const auto &effect : m_data.effects)
        switches += char(!effect->off);
    // A display kept from the board is left untouched in the list. The switches are renewed if
    // they were there already; adding them would make FinishPicture take another program's copy
    // for Finished.
    if (m_data.keepsStoredDisplay) {
        if (list.FindSerializeData(StoredTag::EffectSwitches)) // another program's copy stays one
            list.SetSerializeData(StoredTag::EffectSwitches, switches);
        return;
    }
    list.SetSerializeData(StoredTag::EffectSwitches, switches);
    // The finished picture goes along: opening and printing the board need no calculation.
    const QByteArray finished = HasEffects() && ShowsPicture() ? m_data.file.GetFinished(GetFinishedSize(), GetLook())
                                                               : QByteArray();
    list.SetSerializeData(StoredTag::PictureDisplay, finished);
    list.SetSerializeData(StoredTag::PictureDisplayInfo,
                          finished.isEmpty() ? QByteArray() : m_data.file.GetInfo().ToBytes());
}

void CDrawImage::LoadExtraData(const CSerializeDataList &list)
{
    CDrawLayout::LoadExtraData(list);
    m_data.file.SetPage(m_data.file.GetPage(), list.Value<qint32>(StoredTag::PictureLayer).value_or(0));
    if (const QByteArray *room = list.FindSerializeData(StoredTag::PictureRoom)) {
        CArchive ar(*room);
        // An entry too short for all three rectangles leaves the remaining ones unchanged.
        for (Rect *place : {&m_data.room, &m_data.fitted, &m_data.chosenCrop})
            if (ar.CanHold(1, 16))
                SerializePlace(ar, *place);
    }
    const QRectF place = GetPositionRef().toRectF();
    // The whole-number position is the fallback for boards without exact corners.
    const QList<QPointF> exact = LoadExactPlaces(list, {place.topLeft(), place.bottomRight()});
    SetExactPlace({exact[0], exact[1]});
    const QByteArray *display = list.FindSerializeData(StoredTag::PictureDisplay),
                     *info = list.FindSerializeData(StoredTag::PictureDisplayInfo);
    const QByteArray *switches = list.FindSerializeData(StoredTag::EffectSwitches);
    m_effectSwitches = switches ? *switches : QByteArray();
    // Display and info are of use together, so one without the other counts as none. Both wait in
    // members until FinishPicture.
    m_data.keepsStoredDisplay = display && info;
    if (m_data.keepsStoredDisplay) {
        m_storedDisplay = *display;
        m_storedInfo = *info;
    }
}
