/*
 * Finds the codec for a picture, by content when reading and by kind when writing, and brings what
 * the codecs deliver into a few common forms. Decoding follows a fixed chain: size, sRGB colours,
 * common format, upright turn and last the ground colour. The save functions choose the kind by
 * the extension and hand the encoded result, picture or error, on to WriteFile.
 */
#include "imaging/Picture.h"

#include "imaging/codecs/Codec.h"
#include "platform/WriteFile.h"

#include <QColorSpace>

namespace picture {

namespace {

// The formats that callers meet: palettes, grey and black and white stay, all else has 32 or 64 bits.
QImage::Format commonFormat(const QImage &image, bool deep)
{
    switch (image.format()) {
    case QImage::Format_Mono:
    case QImage::Format_Indexed8:
    case QImage::Format_Grayscale8:
    case QImage::Format_RGB32:
    case QImage::Format_ARGB32:
        return image.format();
    case QImage::Format_MonoLSB:
        return QImage::Format_Mono;
    case QImage::Format_Grayscale16:
        return deep ? QImage::Format_Grayscale16 : QImage::Format_Grayscale8;
    default:
        break;
    }
    // Asking for deep widens nothing: a picture of 32 bits stays at 32, and only one that has 64
    // already keeps them.
    if (deep && image.depth() == 64)
        return image.hasAlphaChannel() ? QImage::Format_RGBA64 : QImage::Format_RGBX64;
    return image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32;
}

QImage inScreenColors(QImage image)
{
    const QColorSpace profile = image.colorSpace();
    // A profile that calls itself sRGB may still compare unequal to Qt's own, so its description
    // is asked too and its pixels stay untouched.
    if (profile.isValid() && profile != QColorSpace::SRgb && !profile.description().startsWith("sRGB")) {
        // Grey and indexed pictures have no room for colours of their own here.
        if (image.depth() < 32)
            image = image.convertToFormat(image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
        image.convertToColorSpace(QColorSpace::SRgb);
    }
    if (image.colorSpace().isValid())
        image.setColorSpace({});
    return image;
}

} // namespace

Result<Info> probe(const Source &source)
{
    const auto file = source.open();
    if (!file)
        return file.error();
    const Codec *codec = codecOf(kindByContent(source));
    return codec ? Answer([&] { return codec->probe(**file); }) : ErrorCode::NotSupported;
}

Result<QImage> decode(const Source &source, const Want &want)
{
    const Codec *codec = codecOf(kindByContent(source));
    if (!codec) {
        // Opened only to tell two failures apart: a file that cannot be read gives its own error,
        // a readable one of unknown kind gives NotSupported.
        const auto file = source.open();
        return file ? Error(ErrorCode::NotSupported) : file.error();
    }
    Result<Decoded> decoded = Answer([&] { return codec->decode(source, want); });
    if (!decoded)
        return decoded.error();
    const int orientation = want.upright ? decoded->orientation : 1;
    // The wanted size is that of the upright picture, but resizing comes before the turn. For a
    // quarter turn, 100 x 67 is therefore resized to 67 x 100 first.
    const QSize size = swapsSides(orientation) ? want.size.transposed() : want.size;
    QImage image = resized(std::exchange(decoded->image, {}), size); // kept, it would be copied at each step
    image = inScreenColors(std::move(image));
    // Chosen after the colours, since their conversion may have changed a grey or indexed picture
    // to 32 bits.
    const QImage::Format format = commonFormat(image, want.deep);
    image = upright(std::move(image).convertToFormat(format), orientation);
    if (want.over.isValid())
        image = flattened(image, want.over);
    // A QImage turns null when memory runs out, so one test behind the last step is enough for the
    // chain.
    if (image.isNull())
        return ErrorCode::Memory;
    return image;
}

bool isWhole(const Source &source)
{
    constexpr qint64 endAndNotes = 4096; // some cameras write a little behind the picture
    const auto file = source.open();
    if (!file || !(*file)->seek(std::max<qint64>(0, (*file)->size() - endAndNotes)))
        return false;
    const QByteArray end = (*file)->readAll();
    const bool isOfNoKnownKind = !end.isEmpty() && !codecOf(kindByContent(source));
    // The cheap tests come first: JPEG ends with ff d9 and PNG with IEND. Without such a mark the
    // picture is decoded at a small size, which fails when data are missing. A file of unknown
    // kind counts as whole unless it is empty, as nothing here can judge it.
    return isOfNoKnownKind || end.contains("\xff\xd9") || end.contains("IEND") || decode(source, {.size = {32, 32}});
}

Result<QByteArray> encodePages(const QList<QImage> &pages, PictureKind kind, const Write &how)
{
    const Codec *codec = codecOf(kind);
    if (!codec || !codec->encode)
        return ErrorCode::NotSupported;
    if (pages.isEmpty() || std::ranges::any_of(pages, [](const QImage &page) { return page.isNull(); }))
        return ErrorCode::BadArgument;
    // These two are written without transparency, so their pages are laid on white first.
    const bool keepsAlpha = kind != PictureKind::Jpeg && kind != PictureKind::Bmp;
    QList<QImage> prepared;
    for (QImage page : pages) {
        if (!keepsAlpha)
            page = flattened(page, Qt::white);
        if (how.perMetre > 0)
            setPerMetre(page, how.perMetre);
        prepared.append(page);
    }
    return Answer([&] { return codec->encode(prepared, how); });
}

Result<QByteArray> encode(const QImage &image, PictureKind kind, const Write &how)
{
    return encodePages({image}, kind, how);
}

Result<> save(const QImage &image, const QString &path, const Write &how)
{
    return WriteFile(path, encode(image, kindByExtension(path), how));
}

Result<> savePages(const QList<QImage> &pages, const QString &path, const Write &how)
{
    const PictureKind kind = kindByExtension(path);
    // Several pages for a kind that holds one are refused before any encoding, so no page is lost
    // silently.
    if (pages.size() > 1 && kind != PictureKind::Tiff && kind != PictureKind::Kvc)
        return ErrorCode::NotSupported;
    return WriteFile(path, encodePages(pages, kind, how));
}

} // namespace picture
