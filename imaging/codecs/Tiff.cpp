/*
 * Reads and writes TIFF files of one or more pages with libtiff, which works on a QIODevice
 * through the callbacks in open. Layout takes the tags of the current page, and decode picks from
 * them one of three ways: rows that QImage can hold, rows spread to 16-bit colours, or libtiff's
 * own conversion. In the first two, strips or tiles arrive as bands of rows and are put together
 * by PictureOfBands. Encoding chooses a lossless form for each page and writes it strip by strip
 * into a buffer.
 */
#include "imaging/codecs/Bands.h"
#include "imaging/codecs/Codec.h"
#include "imaging/codecs/Inks.h"

#include <QBuffer>
#include <QColorSpace>
#include <QIODevice>
#include <QtEndian>

#include <memory>
#include <tiffio.h>

namespace picture {

namespace {

QIODevice *deviceOf(thandle_t handle)
{
    return static_cast<QIODevice *>(handle);
}

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

// The handle keeps a bare pointer to the device, so the device must outlive it. Closing leaves the
// device open for its owner, but ends libtiff's own work on it. The m in a reading mode keeps
// libtiff from mapping the file into memory.
Tiff open(QIODevice &device, const char *mode)
{
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   &TIFFOpenOptionsFree);
    // Returning 1 marks the message as handled, so libtiff's global handlers print nothing.
    const auto silent = [](TIFF *, void *, const char *, const char *, va_list) { return 1; };
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), silent, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), silent, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), tmsize_t(1) << 32);
    const auto read = [](thandle_t handle, void *to, tmsize_t size) -> tmsize_t {
        return deviceOf(handle)->read(static_cast<char *>(to), size);
    };
    const auto write = [](thandle_t handle, void *from, tmsize_t size) -> tmsize_t {
        return deviceOf(handle)->write(static_cast<const char *>(from), size);
    };
    const auto seek = [](thandle_t handle, toff_t offset, int whence) -> toff_t {
        QIODevice *device = deviceOf(handle);
        const qint64 base = whence == SEEK_CUR ? device->pos() : whence == SEEK_END ? device->size() : 0;
        // A step backwards arrives as a huge unsigned number and turns negative again here: 8
        // before the end of 100 bytes is 92. Places beyond the end are refused when reading, but a
        // writer may go there to let the file grow.
        const qint64 to = base + qint64(offset);
        const bool exists = to >= 0 && (to <= device->size() || device->isWritable());
        return exists && device->seek(to) ? toff_t(to) : toff_t(-1);
    };
    const auto size = [](thandle_t handle) { return toff_t(deviceOf(handle)->size()); };
    const auto close = [](thandle_t) { return 0; };
    return Tiff(TIFFClientOpenExt("", mode, &device, read, write, seek, close, size, nullptr, nullptr, options.get()),
                &TIFFClose);
}

// The tags of the page that is current when this is made. After a change of page it has to be made
// again.
struct Layout
{
    quint32 width = 0, height = 0;
    quint16 bits = 1, samples = 1, photometric = PHOTOMETRIC_MINISBLACK, planar = PLANARCONFIG_CONTIG;
    quint16 compression = COMPRESSION_NONE, format = SAMPLEFORMAT_UINT, orientation = 1;
    enum Alpha { None, Straight, Premultiplied } alpha = None;
    double perMetre = 0;

    explicit Layout(TIFF *tiff)
    {
        TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &width);
        TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &height);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &bits);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &samples);
        // This tag has no default in libtiff; if it is absent, the value set above remains.
        TIFFGetField(tiff, TIFFTAG_PHOTOMETRIC, &photometric);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_PLANARCONFIG, &planar);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_COMPRESSION, &compression);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLEFORMAT, &format);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_ORIENTATION, &orientation);
        quint16 extras = 0, *kinds = nullptr;
        TIFFGetFieldDefaulted(tiff, TIFFTAG_EXTRASAMPLES, &extras, &kinds);
        // Only the first extra sample is looked at. One of unspecified meaning does not count as
        // alpha and stays among the colour samples.
        if (extras && kinds)
            alpha = kinds[0] == EXTRASAMPLE_ASSOCALPHA   ? Premultiplied
                    : kinds[0] == EXTRASAMPLE_UNASSALPHA ? Straight
                                                         : None;
        float x = 0;
        quint16 unit = RESUNIT_INCH;
        TIFFGetFieldDefaulted(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
        // 300 per inch and 118.11 per centimetre both come to about 11811 per metre. Without a
        // unit the number says nothing about size, and the density stays 0.
        if (TIFFGetField(tiff, TIFFTAG_XRESOLUTION, &x) && x > 0 && unit != RESUNIT_NONE)
            perMetre = x / (unit == RESUNIT_CENTIMETER ? 0.01 : 0.0254);
    }

    int bitsPerPixel() const { return bits * samples; }
    int colorSamples() const { return samples - (alpha == None ? 0 : 1); }
    bool isGrey() const { return photometric == PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_MINISWHITE; }

    // How many bytes of pixels one stored byte can stand for.
    qint64 strongestPacking() const
    {
        switch (compression) {
        case COMPRESSION_NONE:
            return 1;
        case COMPRESSION_PACKBITS:
            // Two stored bytes repeat one byte up to 128 times, which makes 64 for each.
            return 64;
        case COMPRESSION_LZW:
            return 4096;
        case COMPRESSION_DEFLATE:
        case COMPRESSION_ADOBE_DEFLATE:
            return 1032;
        default:
            // A loose bound for all other packings; only sizes far out of proportion to the file
            // fail against it.
            return 100'000;
        }
    }
};

// Hands out the rows as the file has them, samples side by side, some at a time: take(rows, length of one, count).
using TakeRows = std::function<Result<>(uchar *rows, tmsize_t stride, int count)>;

// Hands out whole strips if they are small enough, otherwise smaller groups of single rows. Both
// work for samples stored side by side, the only kind readRows is called for. The buffer is used
// again for each group, so take must be done with the rows when it returns.
Result<> readStrips(TIFF *tiff, const Layout &layout, const TakeRows &take)
{
    constexpr tmsize_t most = 1 << 25;
    const tmsize_t stride = TIFFScanlineSize(tiff);
    quint32 together = 0;
    TIFFGetFieldDefaulted(tiff, TIFFTAG_ROWSPERSTRIP, &together);
    // The default stands for one endless strip and is cut to the height, which must be at least 1.
    together = std::clamp(together, 1u, layout.height);
    if (stride <= 0)
        return ErrorCode::CannotDecode;
    const bool whole = together <= most / stride; // whole strips unpack much faster
    // With rows of 30,000 bytes, a strip of 5000 rows is over the limit of 32 MiB, which allows
    // 1118. Then 34 rows are read at a time, about 1 MiB. A row longer than that still goes alone.
    if (!whole)
        together = quint32(std::clamp<tmsize_t>((1 << 20) / stride, 1, layout.height));
    QByteArray rows(stride * together, Qt::Uninitialized);
    auto *data = reinterpret_cast<uchar *>(rows.data());
    for (quint32 y = 0; y < layout.height; y += together) {
        const quint32 count = std::min(together, layout.height - y);
        // Here y stands at the start of a strip, since the step is the strip height. The last
        // strip may have fewer rows, but fewer bytes than these rows need is an error.
        if (whole && TIFFReadEncodedStrip(tiff, TIFFComputeStrip(tiff, y, 0), data, stride * count) < stride * count)
            return ErrorCode::CannotDecode;
        // Single rows are asked for from top to bottom, because packed strips can only be unpacked
        // in order.
        for (quint32 i = 0; !whole && i < count; ++i)
            if (TIFFReadScanline(tiff, data + i * stride, y + i) < 0)
                return ErrorCode::CannotDecode;
        Need(take(data, stride, int(count)));
    }
    return {};
}

// Puts one row of tiles after another together into full picture rows, then hands them out like a
// strip.
Result<> readTiles(TIFF *tiff, const Layout &layout, const TakeRows &take)
{
    quint32 width = 0, height = 0;
    TIFFGetField(tiff, TIFFTAG_TILEWIDTH, &width);
    TIFFGetField(tiff, TIFFTAG_TILELENGTH, &height);
    const tmsize_t tileStride = TIFFTileRowSize(tiff), size = TIFFTileSize(tiff), stride = TIFFScanlineSize(tiff);
    constexpr tmsize_t most = 1 << 30;
    // The limit is divided rather than the size multiplied, so the test itself cannot overflow.
    // Tile rows must end on a full byte, as the tiles are joined by copying bytes: 1-bit tiles 20
    // pixels wide are refused.
    if (!width || !height || tileStride <= 0 || size <= 0 || size > most || stride <= 0 ||
        stride > most / std::min(height, layout.height) || width * quint64(layout.bitsPerPixel()) % 8)
        return ErrorCode::CannotDecode;
    QByteArray tile(size, Qt::Uninitialized), rows(stride * std::min(height, layout.height), Qt::Uninitialized);
    auto *data = reinterpret_cast<uchar *>(rows.data());
    for (quint32 y = 0; y < layout.height; y += height) {
        const quint32 count = std::min(height, layout.height - y);
        for (quint32 x = 0; x < layout.width; x += width) {
            if (TIFFReadTile(tiff, tile.data(), x, y, 0, 0) < 0)
                return ErrorCode::CannotDecode;
            const quint64 from = quint64(x) * quint64(layout.bitsPerPixel()) / 8;
            // Tiles at the right edge are padded, and the padding is cut off. For 300 pixels of 1
            // bit in tiles of 256, the second tile starts at byte 32 and its remaining 44 pixels
            // take 6 bytes.
            const quint64 length = (std::min(width, layout.width - x) * quint64(layout.bitsPerPixel()) + 7) / 8;
            for (quint32 i = 0; i < count; ++i)
                std::copy_n(tile.constData() + i * tileStride, length, data + i * stride + from);
        }
        Need(take(data, stride, int(count)));
    }
    return {};
}

// Formats that a QImage holds as they are. Others go through libtiff's own conversion to 8 bits.
QImage::Format directFormat(const Layout &layout)
{
    if (layout.planar != PLANARCONFIG_CONTIG || layout.format != SAMPLEFORMAT_UINT)
        return QImage::Format_Invalid;
    if (layout.samples == 1 && layout.isGrey())
        return layout.bits == 1    ? QImage::Format_Mono
               : layout.bits == 8  ? QImage::Format_Grayscale8
               : layout.bits == 16 ? QImage::Format_Grayscale16
                                   : QImage::Format_Invalid;
    if (layout.samples == 1 && layout.photometric == PHOTOMETRIC_PALETTE && layout.bits == 8)
        return QImage::Format_Indexed8;
    if (layout.photometric != PHOTOMETRIC_RGB || layout.colorSamples() != 3)
        return QImage::Format_Invalid;
    // Columns follow the order of Layout::Alpha, rows the depth of 8 or 16 bits. Three samples of
    // 16 bits have no format in QImage, so decode spreads them with addAlpha.
    constexpr QImage::Format formats[2][3] = {
        {QImage::Format_RGB888, QImage::Format_RGBA8888, QImage::Format_RGBA8888_Premultiplied},
        {QImage::Format_Invalid, QImage::Format_RGBA64, QImage::Format_RGBA64_Premultiplied}};
    return layout.bits == 8 || layout.bits == 16 ? formats[layout.bits == 16][layout.alpha] : QImage::Format_Invalid;
}

// Asked for only with 8 bits a pixel, where libtiff's tables have 256 entries. Of each 16-bit
// value the upper byte is kept. Without a colour map the table stays empty.
QList<QRgb> palette(TIFF *tiff)
{
    quint16 *red = nullptr, *green = nullptr, *blue = nullptr;
    QList<QRgb> table;
    if (TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue))
        for (int i = 0; i < 256; ++i)
            table.append(qRgb(red[i] >> 8, green[i] >> 8, blue[i] >> 8));
    return table;
}

// Three samples of 16 bits are spread to four.
void addAlpha(const quint16 *from, int width, quint16 *to)
{
    for (int x = 0; x < width; ++x, from += 3, to += 4) {
        std::copy_n(from, 3, to);
        to[3] = 0xffff;
    }
}

// Four inks of 16 bits, as print shops deliver them.
void mixInks(const quint16 *from, int width, quint16 *to)
{
    for (int x = 0; x < width; ++x, from += 4, to += 4) {
        // Light left by the ink times light left by black: both inks at 13107, a fifth, leave
        // 52428 * 52428 / 65535 = 41942. The largest product, 65535 squared, just fits 32 unsigned
        // bits, so the factors must be unsigned.
        for (int i = 0; i < 3; ++i)
            to[i] = quint16(quint32(0xffff - from[i]) * (0xffffu - from[3]) / 0xffff);
        to[3] = 0xffff;
    }
}

// Rows that QImage does not know as they are become 16-bit colours.
using Spread = void (*)(const quint16 *from, int width, quint16 *to);

// Reads the page through readStrips or readTiles and adds each group of rows as a band. With
// spread, every row is rewritten into a band of its own, and the rows must hold 16-bit samples.
// Without it, format must describe the rows exactly as they lie in the file.
Result<QImage> readRows(TIFF *tiff, const Layout &layout, QImage::Format format, Spread spread, QSize wanted)
{
    const int width = int(layout.width);
    QList<QRgb> colors;
    if (format == QImage::Format_Mono)
        colors = {qRgb(0, 0, 0), qRgb(255, 255, 255)};
    else if (format == QImage::Format_Indexed8)
        colors = palette(tiff);
    const bool inverted = layout.photometric == PHOTOMETRIC_MINISWHITE;
    // If 0 means white, it is enough to swap the table. Grey formats have no table, so their
    // pixels are inverted band by band below.
    if (inverted && !colors.isEmpty())
        std::ranges::reverse(colors);
    PictureOfBands picture({width, int(layout.height)}, wanted);
    const auto take = [&](uchar *rows, tmsize_t stride, int count) -> Result<> {
        if (spread) {
            QImage band(width, count, format);
            if (band.isNull())
                return ErrorCode::Memory;
            for (int y = 0; y < count; ++y)
                spread(reinterpret_cast<const quint16 *>(rows + y * stride), width,
                       reinterpret_cast<quint16 *>(band.scanLine(y)));
            return picture.add(band);
        }
        // This band borrows the reader's buffer, which is filled again for the next one; its
        // pixels hold good only until take returns.
        QImage band(rows, width, count, stride, format);
        band.setColorTable(colors);
        if (inverted && colors.isEmpty())
            band.invertPixels();
        return picture.add(band);
    };
    const Result<> read = (TIFFIsTiled(tiff) ? readTiles : readStrips)(tiff, layout, take);
    return read ? picture.take() : read.error();
}

// The way for everything that readRows cannot take, such as separate planes or unusual depths. It
// always unpacks the page in full, whatever size is wanted.
Result<QImage> readConverted(TIFF *tiff, const Layout &layout)
{
    char reason[1024];
    if (!TIFFRGBAImageOK(tiff, reason))
        return Error(ErrorCode::CannotDecode, QString::fromLatin1(reason));
    // libtiff delivers red, green, blue and alpha with the colours already multiplied by alpha,
    // hence this format.
    Result<QImage> image = newImage({int(layout.width), int(layout.height)}, QImage::Format_RGBA8888_Premultiplied);
    if (!image)
        return image;
    // A damaged page is reported as an error instead of being returned with gaps.
    constexpr int stopOnError = 1;
    // Its own turning is switched off by naming the stored orientation.
    if (!TIFFReadRGBAImageOriented(tiff, layout.width, layout.height, reinterpret_cast<quint32 *>(image->bits()),
                                   layout.orientation, stopOnError))
        return ErrorCode::CannotDecode;
    return layout.alpha == Layout::None ? image->convertToFormat(QImage::Format_RGB32) : *image;
}

Result<Info> probe(QIODevice &file)
{
    const Tiff tiff = open(file, "rm");
    if (!tiff)
        return ErrorCode::CannotDecode;
    constexpr int mostPages = 65535;
    Info info{PictureKind::Tiff, {}};
    do {
        // Set before the next page is tried. If that page cannot be read, or the limit on pages is
        // reached, it stays true and tells that pages are missing from the list.
        info.partly = !TIFFLastDirectory(tiff.get());
        const Layout layout(tiff.get());
        if (!layout.width || !layout.height)
            return ErrorCode::CannotDecode;
        PageInfo page;
        // The tags are unsigned and may exceed what QSize holds.
        page.size = {int(std::min<quint32>(layout.width, INT_MAX)), int(std::min<quint32>(layout.height, INT_MAX))};
        // Sizes are listed as seen upright: 4000 x 3000 with orientation 6 becomes 3000 x 4000.
        if (swapsSides(layout.orientation))
            page.size.transpose();
        page.bits = layout.bitsPerPixel();
        page.perMetre = layout.perMetre;
        page.orientation = layout.orientation;
        page.alpha = layout.alpha != Layout::None;
        // The text belongs to libtiff and must be copied before the next page is read.
        if (const char *name = nullptr; TIFFGetField(tiff.get(), TIFFTAG_PAGENAME, &name) && name)
            page.name = QString::fromUtf8(name);
        info.pages.append(page);
    } while (info.partly && info.pages.size() < mostPages && TIFFReadDirectory(tiff.get()));
    return info;
}

// Looks at the tags, refuses impossible sizes, reads the pixels in the way that fits and then adds
// profile and density. The picture is returned as stored, with its orientation beside it.
Result<Decoded> decode(const Source &source, const Want &want)
{
    const auto file = Need(source.open());
    const Tiff tiff = open(*file, "rm");
    if (!tiff)
        return ErrorCode::CannotDecode;
    // Pages count from 0. One that cannot be set sends the reader back to the first.
    if (want.page > 0 && want.page <= 0xffff && !TIFFSetDirectory(tiff.get(), tdir_t(want.page)))
        TIFFSetDirectory(tiff.get(), 0);
    const Layout first(tiff.get());
    // Asks the JPEG decoder for RGB. This changes what the rows contain, so the layout is taken
    // again; the tag still names YCbCr and is corrected by hand, which lets directFormat accept
    // the page.
    if (first.compression == COMPRESSION_JPEG && first.photometric == PHOTOMETRIC_YCBCR)
        TIFFSetField(tiff.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    Layout layout(tiff.get());
    if (first.compression == COMPRESSION_JPEG && first.photometric == PHOTOMETRIC_YCBCR)
        layout.photometric = PHOTOMETRIC_RGB;
    Need(checkSize(layout.width, layout.height));
    // Comes before memory is taken for the pixels. An LZW page of 20000 x 20000 in 24-bit colour
    // unpacks to 1,200,000,000 bytes and needs a file of at least 292,968.
    if (qint64(layout.width) * layout.height * layout.bitsPerPixel() / 8 / layout.strongestPacking() > file->size())
        return ErrorCode::CannotDecode;

    // Rows are scaled as stored, before any turning. For a sideways page that is wanted upright at
    // 300 x 400, they must come out as 400 x 300.
    const QSize wanted = want.upright && swapsSides(layout.orientation) ? want.size.transposed() : want.size;
    const QImage::Format format = directFormat(layout);
    const bool deep = layout.planar == PLANARCONFIG_CONTIG && layout.format == SAMPLEFORMAT_UINT && layout.bits == 16;
    const Spread spread = !deep                                                                ? nullptr
                          : layout.samples == 3 && layout.photometric == PHOTOMETRIC_RGB       ? addAlpha
                          : layout.samples == 4 && layout.photometric == PHOTOMETRIC_SEPARATED ? mixInks
                                                                                               : nullptr;
    const bool inks = layout.samples == 4 && layout.photometric == PHOTOMETRIC_SEPARATED && layout.bits == 8 &&
                      layout.planar == PLANARCONFIG_CONTIG;
    // Eight-bit inks travel as raw bytes in RGB32 pixels until toColors mixes them below. They are
    // read without a wanted size.
    QImage image = Need(format != QImage::Format_Invalid ? readRows(tiff.get(), layout, format, nullptr, wanted)
                        : spread ? readRows(tiff.get(), layout, QImage::Format_RGBX64, spread, wanted)
                        : inks   ? readRows(tiff.get(), layout, QImage::Format_RGB32, nullptr, {})
                                 : readConverted(tiff.get(), layout));
    quint32 profileSize = 0;
    const void *data = nullptr;
    QByteArray profile;
    if (TIFFGetField(tiff.get(), TIFFTAG_ICCPROFILE, &profileSize, &data) && data)
        profile = QByteArray(static_cast<const char *>(data), profileSize);
    // With inks the profile describes the inks and is used up in mixing them; otherwise it
    // describes the finished colours and stays with the picture.
    if (inks)
        Inks{profile}.toColors(image);
    else if (!profile.isEmpty())
        image.setColorSpace(QColorSpace::fromIccProfile(profile));
    setPerMetre(image, layout.perMetre);
    return Decoded{std::move(image), layout.orientation};
}

// How each kind of picture is stored without loss.
struct Form
{
    QImage::Format format;
    quint16 bits, samples, photometric;
    bool alpha;
};

// The order of the tests matters: an indexed picture with transparent entries counts as having
// alpha and must be caught before the palette form, which would lose it. Pictures of 64 bits a
// pixel keep 16 bits a sample.
Form formFor(const QImage &image)
{
    const bool deep = image.depth() == 64;
    if (image.format() == QImage::Format_Mono || image.format() == QImage::Format_MonoLSB)
        return {QImage::Format_Mono, 1, 1, PHOTOMETRIC_PALETTE, false};
    if (image.format() == QImage::Format_Grayscale16)
        return {QImage::Format_Grayscale16, 16, 1, PHOTOMETRIC_MINISBLACK, false};
    if (image.hasAlphaChannel())
        return deep ? Form{QImage::Format_RGBA64, 16, 4, PHOTOMETRIC_RGB, true}
                    : Form{QImage::Format_RGBA8888, 8, 4, PHOTOMETRIC_RGB, true};
    if (image.format() == QImage::Format_Grayscale8)
        return {QImage::Format_Grayscale8, 8, 1, PHOTOMETRIC_MINISBLACK, false};
    if (image.format() == QImage::Format_Indexed8)
        return {QImage::Format_Indexed8, 8, 1, PHOTOMETRIC_PALETTE, false};
    return deep ? Form{QImage::Format_RGBX64, 16, 3, PHOTOMETRIC_RGB, false}
                : Form{QImage::Format_RGB888, 8, 3, PHOTOMETRIC_RGB, false};
}

// Black and white need no table: their order is named instead.
quint16 photometricOf(const Form &form, const QImage &image)
{
    if (form.bits != 1)
        return form.photometric;
    if (!isBlackAndWhite(image))
        return PHOTOMETRIC_PALETTE;
    // If entry 0 is not black it is the white one, so 0 is named as white and the bits stay as
    // they are.
    return qGray(image.color(0)) ? PHOTOMETRIC_MINISWHITE : PHOTOMETRIC_MINISBLACK;
}

// Writes one page: first the tags, then the strips, then the directory. The tags come first
// because libtiff works out row and strip sizes from them.
bool writePage(TIFF *tiff, const QImage &source, double resolution, TiffPacking packing)
{
    const Form form = formFor(source);
    const QImage image = source.convertToFormat(form.format);
    if (image.isNull())
        return false;
    const quint16 photometric = photometricOf(form, image);
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, quint32(image.width()));
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, quint32(image.height()));
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, form.bits);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, form.samples);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, photometric);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    constexpr int packings[] = {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_ADOBE_DEFLATE, COMPRESSION_CCITTFAX4};
    // Fax packing knows only 1 bit a pixel, so other pictures fall back to Deflate. The list above
    // must keep the order of TiffPacking, which is its index.
    const bool fax = packing == TiffPacking::Fax && image.depth() > 1;
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, packings[int(fax ? TiffPacking::Deflate : packing)]);
    // Storing differences between neighbours helps with smooth tones but not with palette numbers.
    // The tag belongs to the packing, so that must be set before it.
    if (form.bits >= 8 && photometric != PHOTOMETRIC_PALETTE)
        TIFFSetField(tiff, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    // Strips of about 1 MiB: rows of 12000 bytes give 87 to a strip. A longer row than that gets a
    // strip of its own.
    const auto rowsPerStrip = std::max(1u, quint32((1 << 20) / std::max<qint64>(1, image.bytesPerLine())));
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, rowsPerStrip);
    if (form.alpha) {
        const quint16 straight = EXTRASAMPLE_UNASSALPHA;
        TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, 1, &straight);
    }
    if (photometric == PHOTOMETRIC_PALETTE) {
        std::array<std::array<quint16, 256>, 3> table{};
        for (int i = 0; i < image.colorCount(); ++i) {
            const QRgb color = image.color(i);
            // Shifts of 16, 8 and 0 pick red, green and blue. Times 257 spreads 8 bits over the
            // full 16: 255 becomes 65535, and the shift in palette brings back 255.
            for (int channel = 0; channel < 3; ++channel)
                table[size_t(channel)][size_t(i)] = quint16((color >> (16 - 8 * channel) & 0xff) * 257);
        }
        TIFFSetField(tiff, TIFFTAG_COLORMAP, table[0].data(), table[1].data(), table[2].data());
    }
    if (resolution > 0) {
        TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, quint16(RESUNIT_INCH));
        TIFFSetField(tiff, TIFFTAG_XRESOLUTION, perInch(resolution));
        TIFFSetField(tiff, TIFFTAG_YRESOLUTION, perInch(resolution));
    }
    // Whole strips are packed much faster. libtiff works on the rows it is given.
    const quint32 together = std::min(rowsPerStrip, quint32(image.height()));
    // The length of a row in the file, without the padding that QImage adds. Only this much is
    // copied from each row.
    const tmsize_t stride = TIFFScanlineSize(tiff);
    QByteArray rows(stride * together, Qt::Uninitialized);
    for (quint32 y = 0; y < quint32(image.height()); y += together) {
        const quint32 count = std::min(together, quint32(image.height()) - y);
        for (quint32 i = 0; i < count; ++i) {
            const uchar *from = image.constScanLine(int(y + i));
            char *to = rows.data() + i * stride;
            // The file gets three samples a pixel, so the unused fourth is left out.
            if (form.format == QImage::Format_RGBX64) {
                for (qint64 x = 0; x < image.width(); ++x)
                    std::copy_n(reinterpret_cast<const quint16 *>(from) + 4 * x, 3,
                                reinterpret_cast<quint16 *>(to) + 3 * x);
            } else {
                std::copy_n(from, stride, to);
            }
        }
        // As y moves by whole strips, the division gives the strip number. The last strip may be
        // shorter.
        if (TIFFWriteEncodedStrip(tiff, y / together, rows.data(), stride * count) < 0)
            return false;
    }
    // Finishes this page and begins an empty one, so the next call starts with fresh tags.
    return TIFFWriteDirectory(tiff);
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &how)
{
    QBuffer buffer;
    // Reading is needed too, because libtiff goes back to link each page to the one before.
    buffer.open(QIODevice::ReadWrite);
    {
        // The block closes the file before the buffer is handed out, so that whatever libtiff
        // still holds has been written.
        const Tiff tiff = open(buffer, "w");
        if (!tiff)
            return ErrorCode::Memory;
        // A density given for the whole file goes before that of the page.
        for (const QImage &page : pages)
            if (!writePage(tiff.get(), page, how.perMetre > 0 ? how.perMetre : perMetre(page), how.tiff))
                return ErrorCode::CannotWrite;
    }
    return buffer.data();
}

} // namespace

const Codec tiffCodec{PictureKind::Tiff, probe, decode, encode};

} // namespace picture
