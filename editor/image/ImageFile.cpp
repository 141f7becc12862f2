/*
 * Holds a picture as one shared record of source, headers and id, and turns it into pixels on
 * demand. The record is const once made: the setters put a new one in its place, so copies of the
 * object and background jobs go on with the picture they started from. GetDisplay and GetPreview
 * go through Decode, which takes a finished copy with effects where one is fine enough and
 * otherwise leaves the work to WorkOut. LookId names each combination of picture and look, and
 * under that name the screen copies and the finished pictures are kept.
 */
#include "editor/image/ImageFile.h"

#include "editor/image/FinishedPictures.h"
#include "imaging/DisplayCopies.h"
#include "imaging/effects/EffectValues.h"
#include "platform/Archive.h"

#include <QFileInfo>
#include <QThread>

#include <atomic>

namespace {

// Serves both directions, so the order and widths of the fields are the stored format. They add up
// to StoredSize: 18 bytes up to the resolution, 8 for the anchor, 16 for the rectangle and 4 for
// the flag make 46.
void exchange(CArchive &ar, SrcImageInfo &info)
{
    ar.Field<qint32>(info.width)
        .Field<qint32>(info.height)
        .Field<quint16>(info.bitCount)
        .Field<double>(info.resolution);
    ar.Field<qint32>(info.anchor.rx()).Field<qint32>(info.anchor.ry());
    Rect &r = info.layerRect;
    ar.Field<qint32>(r.left).Field<qint32>(r.top).Field<qint32>(r.right).Field<qint32>(r.bottom);
    ar.Field<qint32>(info.hasTransparency);
}

// Bitmaps without packing of their own become PNG; everything else stays as the file is.
Result<QByteArray> bytesForBoard(const QByteArray &bytes, const picture::Info &info)
{
    const bool single = info.pages.size() == 1;
    // A TIFF with several pages stays as it is, because the PNG made below holds a single image.
    if (info.kind != PictureKind::Bmp && info.kind != PictureKind::Gif && !(info.kind == PictureKind::Tiff && single))
        return bytes;
    const Result<QImage> image = picture::decode(bytes, {.deep = true});
    if (!image)
        return image.error();
    return picture::encode(*image, PictureKind::Png, {.perMetre = info.pages[0].perMetre});
}

Result<QImage> decodeLook(const picture::Source &source, const picture::Want &want, const std::optional<KeyColour> &key)
{
    if (!key)
        return picture::decode(source, want);
    // The colour is looked for among the picture's own pixels: reduced ones mix it with its neighbours.
    picture::Want whole = want;
    // An empty size has the decoder deliver the whole picture; the reduction to want.size follows
    // after the colour has been taken out.
    whole.size = {};
    const Result<QImage> image = picture::decode(source, whole);
    if (!image)
        return image;
    // Boards of others name this colour for pictures with holes of their own, which it stood for.
    constexpr QRgb forHoles = qRgb(0, 0, 255);
    // Both conditions count: an opaque picture with this key is still searched for the colour.
    if (image->hasAlphaChannel() && key->color == forHoles)
        return picture::resized(*image, want.size);
    return picture::resized(picture::withKey(*image, key->color, key->range), want.size);
}

// A copy made for 300 dots an inch also serves finer printers and a closer look.
bool isFineEnough(QSize copy, QSize wanted, QSize whole)
{
    // Only widths are compared. A copy 1000 pixels wide serves requests up to 2200, and one as
    // wide as the whole picture serves any.
    constexpr double most = 2.2;
    return copy.width() >= whole.width() || wanted.width() <= copy.width() * most;
}

} // namespace

// With an empty LookId the effects pointer stays null, and that is what the methods of CImageFile
// test to see whether there is anything to apply.
PictureLook::PictureLook(const std::optional<KeyColour> &color, const effects::CEffectList &list, const QRectF &crop)
    : key(color)
{
    effectsId = list.LookId();
    if (effectsId.isEmpty())
        return;
    effects = std::make_shared<const effects::CEffectList>(list);
    // The crop enters the look only if an effect that is switched on needs it. Otherwise the id
    // stays the same when the user crops, and the copies already made remain usable.
    if (std::ranges::none_of(list, [](const auto &effect) {
            return !effect->off && effects::replaces(effects::FilterType::SoftFrame, *effect);
        }))
        return;
    visible = crop;
    for (const double part : {crop.x(), crop.y(), crop.width(), crop.height()})
        effectsId += ' ' + QByteArray::number(part);
}

QByteArray SrcImageInfo::ToBytes() const
{
    // The exchange takes a changeable reference because it also loads, so a const object has to
    // hand it a copy.
    SrcImageInfo copy = *this;
    return Archived([&](CArchive &ar) { exchange(ar, copy); });
}

std::optional<SrcImageInfo> SrcImageInfo::FromBytes(const QByteArray &bytes)
{
    // The exact length is required before reading, so the fields below cannot run past the end.
    if (bytes.size() != StoredSize)
        return {};
    CArchive ar(bytes);
    SrcImageInfo info;
    exchange(ar, info);
    if (info.width < 1 || info.height < 1 || !std::isfinite(info.resolution))
        return {};
    return info;
}

SrcImageInfo SrcImageInfo::FromPage(const picture::PageInfo &page)
{
    SrcImageInfo info;
    info.width = page.size.width();
    info.height = page.size.height();
    info.bitCount = page.bits;
    info.resolution = page.perMetre;
    info.anchor = page.anchor;
    if (!page.trim.isEmpty())
        info.layerRect = Rect(page.trim.topLeft(), page.trim.size());
    info.hasTransparency = page.alpha;
    return info;
}

// The running number gives even the same file a new id when it is opened again, so copies cached
// from its earlier contents are not found. Stored display copies and a written-out file stay
// behind with the old record, while page, layer and upright setting are kept.
void CImageFile::SetSource(picture::Source source, picture::Info info)
{
    static std::atomic<quint64> last = 0;
    Data data(std::move(source), std::move(info));
    data.id = QByteArray::number(++last);
    m_data = std::make_shared<const Data>(std::move(data));
}

Result<> CImageFile::Open(const QString &path)
{
    // Probing comes before SetSource, so a failure returns while the old record is still in place.
    Result<picture::Info> info = picture::probe(path);
    if (!info)
        return info.error();
    SetSource(path, *std::move(info));
    return {};
}

Result<> CImageFile::SetFromData(const QByteArray &bytes)
{
    Result<picture::Info> info = picture::probe(bytes);
    if (!info)
        return info.error();
    SetSource(bytes, *std::move(info));
    return {};
}

Result<> CImageFile::SetFromFileCopy(const QString &path)
{
    const Result<QByteArray> bytes = picture::Source(path).bytes();
    if (!bytes)
        return bytes.error();
    Result<picture::Info> info = picture::probe(*bytes);
    if (!info)
        return info.error();
    const Result<QByteArray> kept = bytesForBoard(*bytes, *info);
    if (!kept)
        return kept.error();
    // Byte arrays share their data, so an equal address means that nothing was repacked and the
    // headers read above still apply. A new PNG has to be probed for its own.
    if (kept->constData() != bytes->constData())
        return SetFromData(*kept);
    SetSource(*kept, *std::move(info));
    return {};
}

void CImageFile::Restore(const QByteArray &bytes)
{
    if (bytes.isEmpty())
        m_data.reset();
    else
        SetSource(bytes, picture::probe(bytes).value_or(picture::Info()));
}

// Has to follow the call that sets the source, since without a picture it does nothing and a later
// SetSource drops the copy again.
void CImageFile::SetStoredDisplay(const QByteArray &bytes, const SrcImageInfo &info, StoredCopy kind)
{
    if (!m_data)
        return;
    Data data = *m_data;
    data.storedDisplay = bytes;
    data.storedInfo = info;
    data.storedKind = kind;
    // The letters are p, q and r in the order of StoredCopy. They are added to the id so far, so a
    // second call gives a new id as well.
    data.id += char('p' + int(kind)); // another look
    m_data = std::make_shared<const Data>(std::move(data));
}

bool CImageFile::IsAvailable() const
{
    return m_data && (m_data->source.isBytes() || QFileInfo::exists(m_data->source.path()));
}

QByteArray CImageFile::GetFileData() const
{
    return IsEmbedded() ? *m_data->source.bytes() : QByteArray();
}

QString CImageFile::GetFilePath(const QString &name) const
{
    if (!m_data)
        return {};
    if (!m_data->source.isBytes())
        return m_data->source.path();
    // The written file hangs on the shared record, so all copies of this object use the same one,
    // and the name counts only when it is made. The extension follows the bytes: for plan.bmp that
    // was packed as PNG, the name ends as a PNG's does. After a failure the next call tries again.
    if (!m_data->writtenOut) {
        const QString extension = picture::extension(m_data->info.kind);
        m_data->writtenOut = CTemporaryFile::FromBytes(
            extension.isEmpty() ? name : QFileInfo(name).completeBaseName() + extension, GetFileData());
    }
    return m_data->writtenOut ? m_data->writtenOut->Path() : QString();
}

// The reference leads into the shared record, so don't hold it while the picture may be replaced.
const QList<picture::PageInfo> &CImageFile::GetPages() const
{
    static const QList<picture::PageInfo> none;
    return m_data ? m_data->info.pages : none;
}

SrcImageInfo CImageFile::GetInfo() const
{
    const QList<picture::PageInfo> &pages = GetPages();
    if (pages.isEmpty())
        return m_data && m_data->storedInfo ? *m_data->storedInfo : SrcImageInfo();
    // A page number outside the file, perhaps from a file that has since changed, falls back to
    // the first page.
    const picture::PageInfo &page = pages[m_page >= 0 && m_page < pages.size() ? m_page : 0];
    SrcImageInfo info = SrcImageInfo::FromPage(page);
    // Orientations from 5 on include a quarter turn. A page of 3000 x 4000 upright pixels is thus
    // reported as 4000 x 3000 when the picture is used as stored.
    if (!m_upright && page.orientation >= 5)
        std::swap(info.width, info.height);
    return info;
}

// Whatever changes the pixels must go in here, or one look would be shown for another. The size is
// left out on purpose, so users of a cached copy have to check whether it is large enough. Needs a
// picture: m_data is not tested.
QByteArray CImageFile::LookId(const PictureLook &look) const
{
    QByteArray id = m_data->id;
    for (quint32 part : {quint32(m_page), quint32(m_layer), quint32(m_upright), look.key ? look.key->color : 0u,
                         look.key ? quint32(look.key->range) : 0u})
        id += ' ' + QByteArray::number(part);
    return id + ' ' + look.effectsId;
}

Result<QImage> CImageFile::WorkOut(QSize size, const PictureLook &look) const
{
    const picture::Want want{.page = m_page, .layer = m_layer, .size = size, .upright = m_upright};
    Result<QImage> image = decodeLook(m_data->source, want, look.key);
    // The stored copy is a single image, so it is decoded without page, layer or orientation.
    if (!image && !m_data->storedDisplay.isEmpty())
        image = decodeLook(m_data->storedDisplay, {.size = size}, look.key);
    if (!image || !look.effects)
        return image;
    const bool opaque = !image->hasAlphaChannel();
    image = look.effects->ApplyTo(*std::move(image), {GetInfo().size(), {}, look.visible});
    // Effects may leave an alpha channel on a picture that had none. Dropping it here lets
    // PrepareFinished choose JPEG instead of PNG.
    if (image && opaque)
        image->reinterpretAsFormat(QImage::Format_RGBX8888);
    return image;
}

// A null image means that no copy will do and the caller has to work the picture out.
QImage CImageFile::FromFinished(QSize size, const PictureLook &look) const
{
    const QSize whole = GetInfo().size(), wanted = size.isEmpty() ? whole : size;
    const auto decoded = [&](const QByteArray &bytes) {
        return picture::decode(bytes, {.size = wanted}).value_or(QImage());
    };
    // Such a copy is taken at whatever size it has, and the key colour is still applied to it.
    // Pictures from the cache below had theirs applied in WorkOut.
    if (m_data->storedKind == StoredCopy::FinishedElsewhere)
        return decodeLook(m_data->storedDisplay, {.size = size}, look.key).value_or(QImage());
    if (m_data->storedKind == StoredCopy::Finished) {
        const Result<picture::Info> info = picture::probe(m_data->storedDisplay);
        // A stored copy that is too coarse does not end the search: for 2000 wanted pixels it
        // needs at least 910, unless it is as wide as the whole picture.
        if (info && !info->pages.isEmpty() && isFineEnough(info->pages[0].size, wanted, whole))
            return decoded(m_data->storedDisplay);
    }
    const FinishedPicture ready = FinishedPictures::instance().AtHand(LookId(look));
    return !ready.bytes.isEmpty() && isFineEnough(ready.size, wanted, whole) ? decoded(ready.bytes) : QImage();
}

Result<QImage> CImageFile::Decode(QSize size, const PictureLook &look) const
{
    if (!m_data)
        return ErrorCode::NoSuchFile;
    if (look.effects)
        if (const QImage finished = FromFinished(size, look); !finished.isNull())
            return finished;
    return WorkOut(size, look);
}

void CImageFile::PrepareFinished(QSize size, const PictureLook &look, std::function<void()> whenReady) const
{
    if (!m_data || !look.effects)
        return;
    // The job owns copies of the file and the look, so this object may change or go away
    // meanwhile. It calls WorkOut, not Decode, so that the result comes from the source and not
    // from an earlier finished copy.
    const auto make = [file = *this, look, size]() -> QByteArray {
        const Result<QImage> image = file.WorkOut(size, look);
        if (!image)
            return {};
        const PictureKind kind = image->hasAlphaChannel() ? PictureKind::Png : PictureKind::Jpeg;
        return picture::encode(*image, kind).value_or(QByteArray());
    };
    const QByteArray id = LookId(look);
    FinishedPictures::instance().Prepare(id, size, make, [id, tell = std::move(whenReady)] {
        // Renewed before the caller is told, so that a repaint started by whenReady does not
        // settle for the old screen copy.
        DisplayCopies::instance().renew(id);
        if (tell)
            tell();
    });
}

QByteArray CImageFile::GetFinished(QSize size, const PictureLook &look) const
{
    if (!m_data || !look.effects)
        return {};
    // Wait needs a job under the same id, so this call has to come first.
    PrepareFinished(size, look);
    return FinishedPictures::instance().Wait(LookId(look));
}

QImage CImageFile::GetDisplay(QSize shown, const PictureLook &look, QObject *receiver,
                              std::function<void()> whenReady) const
{
    if (!m_data)
        return {};
    const auto make = [file = *this, look](QSize size) -> Result<QImage> {
        // Going through Decode lets a renewed screen copy use the finished picture once there is
        // one.
        const Result<QImage> image = file.Decode(size, look);
        if (!image)
            return image;
        // The forms that a window paints fastest.
        return image->convertToFormat(image->hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                               : QImage::Format_RGB32);
    };
    return DisplayCopies::instance().copy({LookId(look), GetInfo().size(), make, m_data->id}, shown, receiver,
                                          std::move(whenReady));
}

QImage CImageFile::GetPreview(QSize shown, const PictureLook &look) const
{
    DisplayCopies &copies = DisplayCopies::instance();
    // The screen copies are touched only on the thread they live in; on others the picture is
    // decoded anew and not kept.
    const bool shares = m_data && QThread::currentThread() == copies.thread();
    QImage image = shares ? copies.atHand(LookId(look)) : QImage();
    // For 200 x 200 shown pixels, a copy 200 to 399 wide is handed out as it is, and one from 400
    // on is reduced first.
    if (image.width() >= shown.width() && image.height() >= shown.height())
        return image.width() < shown.width() * 2 ? image
                                                 : picture::resized(image, shown); // a painter would skip pixels
    image = Decode(shown, look).value_or(QImage());
    if (shares && !image.isNull())
        copies.keep(LookId(look), image);
    return image;
}

bool CImageFile::HasFailed(const PictureLook &look) const
{
    return m_data && DisplayCopies::instance().failure(LookId(look));
}

Result<QByteArray> CImageFile::GetAs(PictureKind kind) const
{
    if (!m_data)
        return ErrorCode::NoSuchFile;
    if (kind == m_data->info.kind)
        return m_data->source.bytes();
    // A finished stored copy already contains effects, so it must not stand in for an unreadable
    // source here. A copy kept in need may, and Decode falls back on it.
    const Result<QImage> image = (m_data->storedKind != StoredCopy::InNeed)
                                     ? decodeLook(m_data->source, {.page = m_page, .layer = m_layer}, {})
                                     : Decode();
    return image ? picture::encode(*image, kind, {.lossless = true, .perMetre = GetInfo().resolution}) : image.error();
}
