/*
 * Reads the first picture of a GIF and writes a picture as a GIF with one frame, both through
 * giflib and from or to memory. probe needs only the header. decode and isAnimatedGif share open
 * and nextPicture and depend on giflib's strict sequence: once a picture is announced, its data
 * must be consumed before the next record can be read. encode likewise has to put out screen,
 * transparency, picture description and rows in that order.
 */
#include "imaging/codecs/Gif.h"

#include "imaging/codecs/Codec.h"

#include <QIODevice>
#include <QtEndian>

#include <gif_lib.h>
#include <memory>

namespace picture {

namespace {

// Six bytes of signature, then seven that describe the whole area; width and height are at 6 and
// 8.
constexpr int headerSize = 13;

Result<Info> probe(QIODevice &file)
{
    const QByteArray head = file.read(headerSize);
    if (head.size() < headerSize)
        return ErrorCode::CannotDecode;
    PageInfo page;
    page.size = {qFromLittleEndian<quint16>(head.constData() + 6), qFromLittleEndian<quint16>(head.constData() + 8)};
    // Three bits hold the colour depth less one: 0x30 is 3, so 4 bits. Other depths are reported
    // as 8.
    page.bits = (head[10] & 0x70) == 0x30 ? 4 : 8;
    if (page.size.isEmpty())
        return ErrorCode::CannotDecode;
    return Info{PictureKind::Gif, {page}};
}

struct GifCloser
{
    void operator()(GifFileType *gif) const { DGifCloseFile(gif, nullptr); }
};
using Reader = std::unique_ptr<GifFileType, GifCloser>;

// What giflib has not read yet. giflib keeps its address as UserData, so it must outlive the
// Reader; callers declare it first.
struct Input
{
    QByteArrayView left;
};

Reader open(Input &input)
{
    const auto read = [](GifFileType *gif, GifByteType *to, int size) {
        QByteArrayView &left = static_cast<Input *>(gif->UserData)->left;
        // At the end fewer bytes than asked for are handed over, which giflib takes as a failed
        // read.
        const auto count = std::min<qsizetype>(size, left.size());
        std::copy_n(left.data(), count, to);
        left = left.sliced(count);
        return int(count);
    };
    return Reader(DGifOpen(&input, read, nullptr));
}

// Steps over blocks until a picture begins, keeping what the picture needs of them.
bool nextPicture(GifFileType *gif, int &transparent)
{
    for (GifRecordType type;;) {
        if (DGifGetRecordType(gif, &type) == GIF_ERROR)
            return false;
        if (type == IMAGE_DESC_RECORD_TYPE)
            return DGifGetImageDesc(gif) != GIF_ERROR;
        // The record that closes the file ends the search just as an unknown one does.
        if (type != EXTENSION_RECORD_TYPE)
            return false;
        int code = 0;
        GifByteType *block = nullptr;
        if (DGifGetExtension(gif, &code, &block) == GIF_ERROR)
            return false;
        GraphicsControlBlock control;
        // The block starts with its length, the data follows. When several such blocks precede the
        // picture, the last one counts.
        if (code == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
            transparent = control.TransparentColor;
        // The rest of the extension has to be read up to its end, or the next record type would be
        // taken from the middle of it.
        while (block)
            if (DGifGetExtensionNext(gif, &block) == GIF_ERROR)
                return false;
    }
}

QList<QRgb> colorTable(const ColorMapObject *map, int transparent)
{
    // Always 256 entries, whatever the file brings: a pixel may name a colour beyond a short or
    // missing map, and then gets opaque black.
    QList<QRgb> table(256, qRgb(0, 0, 0));
    for (int i = 0; map && i < map->ColorCount; ++i)
        table[i] = qRgb(map->Colors[i].Red, map->Colors[i].Green, map->Colors[i].Blue);
    if (transparent >= 0 && transparent < table.size())
        table[transparent] &= 0xffffff;
    return table;
}

bool readRows(GifFileType *gif, const std::function<uchar *(int)> &row)
{
    const int height = gif->Image.Height, width = gif->Image.Width;
    // Interlaced rows arrive in four passes. With a height of 10 these are 0 and 8, then 4, then 2
    // and 6, then 1, 3, 5, 7 and 9, so each row is filled once.
    constexpr int starts[] = {0, 4, 2, 1}, steps[] = {8, 8, 4, 2};
    for (int pass = 0; pass < (gif->Image.Interlace ? 4 : 1); ++pass)
        for (int y = gif->Image.Interlace ? starts[pass] : 0; y < height; y += gif->Image.Interlace ? steps[pass] : 1)
            if (DGifGetLine(gif, row(y), width) == GIF_ERROR)
                return false;
    return true;
}

// The first picture, on its place in the whole area.
Result<Decoded> decode(const QByteArray &bytes, const Want &)
{
    Input input{bytes};
    const Reader gif = open(input);
    if (!gif)
        return ErrorCode::CannotDecode;
    int transparent = NO_TRANSPARENT_COLOR;
    if (!nextPicture(gif.get(), transparent))
        return ErrorCode::CannotDecode;
    const GifImageDesc &place = gif->Image;
    const QRect area(0, 0, gif->SWidth, gif->SHeight), part(place.Left, place.Top, place.Width, place.Height);
    if (part.isEmpty() || !area.contains(part))
        return ErrorCode::CannotDecode;
    // Tested before memory is taken for the pixels. A file of 1,000 bytes that claims 10,000 ×
    // 10,000 pixels gives 24,414 here and is refused.
    constexpr qint64 strongestPacking = 4096; // of the LZW method
    if (qint64(part.width()) * part.height() / strongestPacking > bytes.size())
        return ErrorCode::CannotDecode;
    QImage image = Need(newImage(part.size(), QImage::Format_Indexed8));
    // The picture's own colours go before those of the whole file.
    image.setColorTable(colorTable(place.ColorMap ? place.ColorMap : gif->SColorMap, transparent));
    if (!readRows(gif.get(), [&](int y) { return image.scanLine(y); }))
        return ErrorCode::CannotDecode;
    // What the picture leaves uncovered must be transparent, and its palette may have no entry to
    // spare for that, so the pixels change to 32 bits first. A picture that fills the area stays
    // indexed.
    if (part != area) {
        QImage whole = Need(newImage(area.size(), QImage::Format_ARGB32));
        whole.fill(Qt::transparent);
        const QImage colors = image.convertToFormat(QImage::Format_ARGB32);
        for (int y = 0; y < part.height(); ++y)
            std::copy_n(reinterpret_cast<const QRgb *>(colors.constScanLine(y)), part.width(),
                        reinterpret_cast<QRgb *>(whole.scanLine(part.top() + y)) + part.left());
        image = whole;
    }
    setPerMetre(image, 0);
    return Decoded{std::move(image)};
}

// 256 colours; one of them stands for what is transparent.
QImage toPalette(const QImage &image, int &transparent)
{
    transparent = NO_TRANSPARENT_COLOR;
    QImage result = image.convertToFormat(QImage::Format_Indexed8);
    QList<QRgb> table = result.colorTable();
    if (!image.hasAlphaChannel())
        return result;
    // A picture that is indexed already keeps all its colours; merging two of them is only
    // acceptable where the conversion has chosen the colours anyway.
    const bool lossless = image.format() == QImage::Format_Indexed8;
    if (!lossless && table.size() == 256) {
        // One colour fewer: the last entry joins its nearest neighbour.
        const QRgb last = table.back();
        const auto distance = [&](QRgb c) {
            return std::abs(qRed(c) - qRed(last)) + std::abs(qGreen(c) - qGreen(last)) +
                   std::abs(qBlue(c) - qBlue(last));
        };
        // The last entry is left out of the search, since its distance to itself is 0 and it would
        // always win.
        const auto nearest = std::min_element(table.begin(), table.end() - 1,
                                              [&](QRgb a, QRgb b) { return distance(a) < distance(b); });
        const auto index = uchar(nearest - table.begin());
        // With 256 entries the last index is 255. Once no pixel uses it, the entry can go and its
        // number becomes free for transparency.
        for (int y = 0; y < result.height(); ++y)
            std::replace(result.scanLine(y), result.scanLine(y) + result.width(), uchar(255), index);
        table.removeLast();
    }
    // An entry that is fully transparent already is used again; only without one is another
    // appended, at index 255 if 255 colours are left.
    for (int i = 0; i < table.size() && transparent < 0; ++i)
        if (!qAlpha(table[i]))
            transparent = i;
    if (transparent < 0) {
        // Only pictures that came in indexed can still have 256 entries here. There is no free
        // number, so they go out without a transparent colour.
        if (table.size() == 256)
            return result;
        transparent = int(table.size());
        table.append(0);
    }
    result.setColorTable(table);
    const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
    for (int y = 0; y < result.height(); ++y) {
        // GIF knows no half transparency: opacity from 128 up becomes opaque, anything below takes
        // the transparent index.
        const uchar *opacity = alpha.constScanLine(y);
        uchar *line = result.scanLine(y);
        for (int x = 0; x < result.width(); ++x)
            if (opacity[x] < 128)
                line[x] = uchar(transparent);
    }
    return result;
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &)
{
    const QImage &source = pages.first();
    // The format stores its sides in 16 bits.
    if (source.width() > 0xffff || source.height() > 0xffff)
        return ErrorCode::Memory;
    int transparent = NO_TRANSPARENT_COLOR;
    const QImage image = toPalette(source, transparent);
    if (image.isNull())
        return ErrorCode::Memory;

    QByteArray bytes;
    const auto write = [](GifFileType *gif, const GifByteType *from, int size) {
        static_cast<QByteArray *>(gif->UserData)->append(reinterpret_cast<const char *>(from), size);
        return size;
    };
    GifFileType *gif = EGifOpen(&bytes, write, nullptr);
    if (!gif)
        return ErrorCode::Memory;
    // giflib accepts only powers of two as a map size. With 256, every index fits, and entries
    // beyond the picture's own colours are not used by its pixels.
    ColorMapObject *map = GifMakeMapObject(256, nullptr);
    for (int i = 0; map && i < image.colorCount(); ++i) {
        const QRgb color = image.color(i);
        map->Colors[i] = {GifByteType(qRed(color)), GifByteType(qGreen(color)), GifByteType(qBlue(color))};
    }
    EGifSetGifVersion(gif, true);
    bool good = map && EGifPutScreenDesc(gif, image.width(), image.height(), 8, 0, map) == GIF_OK;
    // Has to come before the picture's description, as it applies to the picture that follows it.
    if (good && transparent != NO_TRANSPARENT_COLOR) {
        const GraphicsControlBlock control{DISPOSAL_UNSPECIFIED, false, 0, transparent};
        GifByteType block[4];
        good = EGifGCBToExtension(&control, block) == 4 &&
               EGifPutExtension(gif, GRAPHICS_EXT_FUNC_CODE, 4, block) == GIF_OK;
    }
    good = good && EGifPutImageDesc(gif, 0, 0, image.width(), image.height(), false, nullptr) == GIF_OK;
    for (int y = 0; good && y < image.height(); ++y)
        good = EGifPutLine(gif, const_cast<GifPixelType *>(image.constScanLine(y)), image.width()) == GIF_OK;
    GifFreeMapObject(map);
    // Closing comes first in the expression so that it happens after a failure too: it frees gif.
    // It also writes the end of the file, hence its result counts.
    good = EGifCloseFile(gif, nullptr) == GIF_OK && good;
    if (!good)
        return ErrorCode::CannotWrite;
    return bytes;
}

} // namespace

const Codec gifCodec{PictureKind::Gif, probe, decodeAll<decode>, encode};

} // namespace picture

// Steps over the first picture's data in packed form, without decoding pixels. Only the
// description of the second picture is needed for a yes; a file that breaks off before it counts
// as not animated.
bool isAnimatedGif(const QByteArray &bytes)
{
    picture::Input input{bytes};
    const picture::Reader gif = picture::open(input);
    int transparent = 0, size = 0;
    GifByteType *block = nullptr;
    for (int count = 0; gif && picture::nextPicture(gif.get(), transparent); ++count) {
        if (count == 1)
            return true;
        if (DGifGetCode(gif.get(), &size, &block) == GIF_ERROR)
            break;
        while (block)
            if (DGifGetCodeNext(gif.get(), &block) == GIF_ERROR)
                return false;
    }
    return false;
}
