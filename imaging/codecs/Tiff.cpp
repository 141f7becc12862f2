#include "imaging/codecs/Codec.h"

#include <QColorSpace>
#include <QIODevice>
#include <QtEndian>

#include <memory>
#include <tiffio.h>

namespace picture {

namespace {

// A file in memory for libtiff, to be read or written.
struct Memory
{
    QByteArray bytes;
    qint64 at = 0;
    bool writable = false;
};

tmsize_t readMemory(thandle_t handle, void *to, tmsize_t size)
{
    auto *memory = static_cast<Memory *>(handle);
    const qint64 count = std::clamp<qint64>(memory->bytes.size() - memory->at, 0, size);
    std::copy_n(memory->bytes.constData() + (count ? memory->at : 0), count, static_cast<char *>(to));
    memory->at += count;
    return count;
}

tmsize_t writeMemory(thandle_t handle, void *from, tmsize_t size)
{
    auto *memory = static_cast<Memory *>(handle);
    if (!memory->writable)
        return -1;
    if (memory->at + size > memory->bytes.size()) {
        if (memory->at + size > memory->bytes.capacity())
            memory->bytes.reserve(std::max(memory->at + size, 2 * memory->bytes.capacity()));
        memory->bytes.resize(memory->at + size);
    }
    std::copy_n(static_cast<const char *>(from), size, memory->bytes.data() + memory->at);
    memory->at += size;
    return size;
}

toff_t seekMemory(thandle_t handle, toff_t offset, int whence)
{
    auto *memory = static_cast<Memory *>(handle);
    const qint64 base = whence == SEEK_CUR ? memory->at : whence == SEEK_END ? memory->bytes.size() : 0;
    memory->at = base + qint64(offset);
    return toff_t(memory->at);
}

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

Tiff open(Memory &memory, const char *mode)
{
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   &TIFFOpenOptionsFree);
    const auto silent = [](TIFF *, void *, const char *, const char *, va_list) { return 1; };
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), silent, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), silent, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), tmsize_t(1) << 32);
    return Tiff(TIFFClientOpenExt(
                    "", mode, &memory, readMemory, writeMemory, seekMemory, [](thandle_t) { return 0; },
                    [](thandle_t handle) { return toff_t(static_cast<Memory *>(handle)->bytes.size()); }, nullptr,
                    nullptr, options.get()),
                &TIFFClose);
}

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
        TIFFGetField(tiff, TIFFTAG_PHOTOMETRIC, &photometric);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_PLANARCONFIG, &planar);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_COMPRESSION, &compression);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLEFORMAT, &format);
        TIFFGetFieldDefaulted(tiff, TIFFTAG_ORIENTATION, &orientation);
        quint16 extras = 0, *kinds = nullptr;
        TIFFGetFieldDefaulted(tiff, TIFFTAG_EXTRASAMPLES, &extras, &kinds);
        if (extras && kinds)
            alpha = kinds[0] == EXTRASAMPLE_ASSOCALPHA   ? Premultiplied
                    : kinds[0] == EXTRASAMPLE_UNASSALPHA ? Straight
                                                         : None;
        float x = 0;
        quint16 unit = RESUNIT_INCH;
        TIFFGetFieldDefaulted(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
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
            return 64;
        case COMPRESSION_LZW:
            return 4096;
        case COMPRESSION_DEFLATE:
        case COMPRESSION_ADOBE_DEFLATE:
            return 1032;
        default:
            return 100'000;
        }
    }
};

// Rows as the file has them: samples side by side, strips and tiles put together.
bool readPixels(TIFF *tiff, const Layout &layout, const std::function<uchar *(quint32)> &row)
{
    if (!TIFFIsTiled(tiff)) {
        for (quint32 y = 0; y < layout.height; ++y)
            if (TIFFReadScanline(tiff, row(y), y) < 0)
                return false;
        return true;
    }
    quint32 tileWidth = 0, tileHeight = 0;
    TIFFGetField(tiff, TIFFTAG_TILEWIDTH, &tileWidth);
    TIFFGetField(tiff, TIFFTAG_TILELENGTH, &tileHeight);
    const tmsize_t rowSize = TIFFTileRowSize(tiff), size = TIFFTileSize(tiff);
    if (!tileWidth || !tileHeight || rowSize <= 0 || size <= 0 || size > (tmsize_t(1) << 30) ||
        tileWidth * quint64(layout.bitsPerPixel()) % 8)
        return false;
    QByteArray tile(size, Qt::Uninitialized);
    for (quint32 y = 0; y < layout.height; y += tileHeight)
        for (quint32 x = 0; x < layout.width; x += tileWidth) {
            if (TIFFReadTile(tiff, tile.data(), x, y, 0, 0) < 0)
                return false;
            const quint64 from = quint64(x) * quint64(layout.bitsPerPixel()) / 8;
            const quint64 count = (std::min(tileWidth, layout.width - x) * quint64(layout.bitsPerPixel()) + 7) / 8;
            for (quint32 i = 0; i < std::min(tileHeight, layout.height - y); ++i)
                std::copy_n(tile.constData() + i * rowSize, count, row(y + i) + from);
        }
    return true;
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
    constexpr QImage::Format formats[2][3] = {
        {QImage::Format_RGB888, QImage::Format_RGBA8888, QImage::Format_RGBA8888_Premultiplied},
        {QImage::Format_Invalid, QImage::Format_RGBA64, QImage::Format_RGBA64_Premultiplied}};
    return layout.bits == 8 || layout.bits == 16 ? formats[layout.bits == 16][layout.alpha] : QImage::Format_Invalid;
}

QList<QRgb> palette(TIFF *tiff)
{
    quint16 *red = nullptr, *green = nullptr, *blue = nullptr;
    QList<QRgb> table;
    if (TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue))
        for (int i = 0; i < 256; ++i)
            table.append(qRgb(red[i] >> 8, green[i] >> 8, blue[i] >> 8));
    return table;
}

Result<QImage> readDirect(TIFF *tiff, const Layout &layout, QImage::Format format)
{
    Result<QImage> image = newImage({int(layout.width), int(layout.height)}, format);
    if (!image)
        return image;
    if (TIFFScanlineSize(tiff) > image->bytesPerLine())
        return ErrorCode::CannotDecode;
    if (format == QImage::Format_Mono)
        image->setColorTable(layout.photometric == PHOTOMETRIC_MINISWHITE
                                 ? QList<QRgb>{qRgb(255, 255, 255), qRgb(0, 0, 0)}
                                 : QList<QRgb>{qRgb(0, 0, 0), qRgb(255, 255, 255)});
    if (format == QImage::Format_Indexed8)
        image->setColorTable(palette(tiff));
    uchar *const pixels = image->bits();
    const qsizetype stride = image->bytesPerLine();
    if (!readPixels(tiff, layout, [&](quint32 y) { return pixels + y * stride; }))
        return ErrorCode::CannotDecode;
    if (layout.photometric == PHOTOMETRIC_MINISWHITE && format != QImage::Format_Mono)
        image->invertPixels();
    return image;
}

// 16-bit colours without alpha: three samples are spread to four.
Result<QImage> readDeepColors(TIFF *tiff, const Layout &layout)
{
    Result<QImage> image = newImage({int(layout.width), int(layout.height)}, QImage::Format_RGBX64);
    if (!image)
        return image;
    if (TIFFScanlineSize(tiff) > image->bytesPerLine())
        return ErrorCode::CannotDecode;
    uchar *const pixels = image->bits();
    const qsizetype stride = image->bytesPerLine();
    if (!readPixels(tiff, layout, [&](quint32 y) { return pixels + y * stride; }))
        return ErrorCode::CannotDecode;
    for (quint32 y = 0; y < layout.height; ++y) {
        auto *line = reinterpret_cast<quint16 *>(pixels + y * stride);
        for (qint64 x = qint64(layout.width) - 1; x >= 0; --x) {
            line[4 * x + 3] = 0xffff;
            for (int i = 2; i >= 0; --i)
                line[4 * x + i] = line[3 * x + i];
        }
    }
    return image;
}

// Four inks of 16 bits, as print shops deliver them.
Result<QImage> readDeepInks(TIFF *tiff, const Layout &layout)
{
    Result<QImage> image = readDirect(tiff, layout, QImage::Format_RGBX64);
    if (!image)
        return image;
    for (int y = 0; y < image->height(); ++y) {
        auto *pixel = reinterpret_cast<quint16 *>(image->scanLine(y));
        for (int x = 0; x < image->width(); ++x, pixel += 4) {
            for (int i = 0; i < 3; ++i)
                pixel[i] = quint16(quint32(0xffff - pixel[i]) * (0xffffu - pixel[3]) / 0xffff);
            pixel[3] = 0xffff;
        }
    }
    return image;
}

Result<QImage> readConverted(TIFF *tiff, const Layout &layout)
{
    char reason[1024];
    if (!TIFFRGBAImageOK(tiff, reason))
        return Error(ErrorCode::CannotDecode, QString::fromLatin1(reason));
    Result<QImage> image = newImage({int(layout.width), int(layout.height)}, QImage::Format_RGBA8888_Premultiplied);
    if (!image)
        return image;
    constexpr int stopOnError = 1;
    // Its own turning is switched off by naming the stored orientation.
    if (!TIFFReadRGBAImageOriented(tiff, layout.width, layout.height, reinterpret_cast<quint32 *>(image->bits()),
                                   layout.orientation, stopOnError))
        return ErrorCode::CannotDecode;
    return layout.alpha == Layout::None ? image->convertToFormat(QImage::Format_RGB32) : *image;
}

Result<Info> probe(QIODevice &file)
{
    Memory memory{file.readAll()};
    const Tiff tiff = open(memory, "rm");
    if (!tiff)
        return ErrorCode::CannotDecode;
    constexpr int mostPages = 65535;
    Info info{PictureKind::Tiff, {}};
    do {
        const Layout layout(tiff.get());
        if (!layout.width || !layout.height)
            return ErrorCode::CannotDecode;
        PageInfo page;
        page.size = {int(std::min<quint32>(layout.width, INT_MAX)), int(std::min<quint32>(layout.height, INT_MAX))};
        if (swapsSides(layout.orientation))
            page.size.transpose();
        page.bits = layout.bitsPerPixel();
        page.perMetre = layout.perMetre;
        page.orientation = layout.orientation;
        page.alpha = layout.alpha != Layout::None;
        if (const char *name = nullptr; TIFFGetField(tiff.get(), TIFFTAG_PAGENAME, &name) && name)
            page.name = QString::fromUtf8(name);
        info.pages.append(page);
    } while (info.pages.size() < mostPages && TIFFReadDirectory(tiff.get()));
    return info;
}

Result<Decoded> decode(const QByteArray &bytes, const Want &want)
{
    Memory memory{bytes};
    const Tiff tiff = open(memory, "rm");
    if (!tiff)
        return ErrorCode::CannotDecode;
    if (want.page > 0 && want.page <= 0xffff && !TIFFSetDirectory(tiff.get(), tdir_t(want.page)))
        TIFFSetDirectory(tiff.get(), 0);
    const Layout first(tiff.get());
    if (first.compression == COMPRESSION_JPEG && first.photometric == PHOTOMETRIC_YCBCR)
        TIFFSetField(tiff.get(), TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    Layout layout(tiff.get());
    if (first.compression == COMPRESSION_JPEG && first.photometric == PHOTOMETRIC_YCBCR)
        layout.photometric = PHOTOMETRIC_RGB;
    if (const Result<> fits = checkSize(layout.width, layout.height); !fits)
        return fits.error();
    if (qint64(layout.width) * layout.height * layout.bitsPerPixel() / 8 / layout.strongestPacking() > bytes.size())
        return ErrorCode::CannotDecode;

    const QImage::Format format = directFormat(layout);
    const bool deep = layout.planar == PLANARCONFIG_CONTIG && layout.format == SAMPLEFORMAT_UINT && layout.bits == 16;
    Result<QImage> image = ErrorCode::CannotDecode;
    if (format != QImage::Format_Invalid)
        image = readDirect(tiff.get(), layout, format);
    else if (deep && layout.samples == 3 && layout.photometric == PHOTOMETRIC_RGB)
        image = readDeepColors(tiff.get(), layout);
    else if (deep && layout.samples == 4 && layout.photometric == PHOTOMETRIC_SEPARATED)
        image = readDeepInks(tiff.get(), layout);
    else
        image = readConverted(tiff.get(), layout);
    if (!image)
        return image.error();
    quint32 profileSize = 0;
    const void *profile = nullptr;
    if (TIFFGetField(tiff.get(), TIFFTAG_ICCPROFILE, &profileSize, &profile) && profile)
        image->setColorSpace(QColorSpace::fromIccProfile(QByteArray(static_cast<const char *>(profile), profileSize)));
    setPerMetre(*image, layout.perMetre);
    return Decoded{*std::move(image), layout.orientation};
}

// How each kind of picture is stored without loss.
struct Form
{
    QImage::Format format;
    quint16 bits, samples, photometric;
    bool alpha;
};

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
    return qGray(image.color(0)) ? PHOTOMETRIC_MINISWHITE : PHOTOMETRIC_MINISBLACK;
}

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
    const bool fax = packing == TiffPacking::Fax && image.depth() > 1;
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, packings[int(fax ? TiffPacking::Deflate : packing)]);
    if (form.bits >= 8 && photometric != PHOTOMETRIC_PALETTE)
        TIFFSetField(tiff, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP,
                 std::max(1u, quint32((1 << 20) / std::max<qint64>(1, image.bytesPerLine()))));
    if (form.alpha) {
        const quint16 straight = EXTRASAMPLE_UNASSALPHA;
        TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, 1, &straight);
    }
    if (photometric == PHOTOMETRIC_PALETTE) {
        std::array<std::array<quint16, 256>, 3> table{};
        for (int i = 0; i < image.colorCount(); ++i) {
            const QRgb color = image.color(i);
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
    QByteArray line(TIFFScanlineSize(tiff), Qt::Uninitialized); // libtiff works on the row it is given
    for (int y = 0; y < image.height(); ++y) {
        const uchar *from = image.constScanLine(y);
        if (form.format == QImage::Format_RGBX64) {
            const auto *wide = reinterpret_cast<const quint16 *>(from);
            auto *narrow = reinterpret_cast<quint16 *>(line.data());
            for (qint64 x = 0; x < image.width(); ++x)
                std::copy_n(wide + 4 * x, 3, narrow + 3 * x);
        } else {
            std::copy_n(from, line.size(), line.data());
        }
        if (TIFFWriteScanline(tiff, line.data(), quint32(y)) < 0)
            return false;
    }
    return TIFFWriteDirectory(tiff);
}

Result<QByteArray> encode(const QList<QImage> &pages, const Write &how)
{
    Memory memory{{}, 0, true};
    {
        const Tiff tiff = open(memory, "w");
        if (!tiff)
            return ErrorCode::Memory;
        for (const QImage &page : pages)
            if (!writePage(tiff.get(), page, how.perMetre > 0 ? how.perMetre : perMetre(page), how.tiff))
                return ErrorCode::CannotWrite;
    }
    return memory.bytes;
}

} // namespace

const Codec tiffCodec{PictureKind::Tiff, probe, decode, encode};

} // namespace picture
