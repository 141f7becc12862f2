/*
 * Connects bitmap files and metafiles to the engine's pages. On reading, a probe of the file gives
 * the page heads, and each page gets a loader that decodes its pixels later and hands them to
 * fillPage, which splits a QImage into tiles, palette, depth and background. On saving,
 * flatPicture does the reverse for each page, then the encoded bytes receive the camera data and
 * go to the device. A drawing is painted at once at a chosen resolution and goes through the same
 * fillPage. The raster formats share one load function and one kind of saver, so their table
 * entries differ in colours, limits and options.
 */
#include "imaging/FileNotes.h"
#include "imaging/codecs/Exif.h"
#include "imaging/codecs/Gif.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/formats/FormatElement.h"
#include "platform/Metafile.h"
#include "platform/WriteFile.h"

#include <QPainter>

#include <new>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

constexpr quint32 indexed = colorMaskBit(ColorMode::Mono) | colorMaskBit(ColorMode::Indexed);
constexpr quint32 opaque8 = colorMaskBit(ColorMode::Gray) | colorMaskBit(ColorMode::Rgb);
constexpr quint32 alpha8 = colorMaskBit(ColorMode::GrayAlpha) |
                           colorMaskBit(ColorMode::Rgba); // merged onto white where transparency is lost

Result<ImageState> load(const QString &path, const ParamValues &, const Progress &)
{
    picture::Source source(path);
    const auto info = Need(picture::probe(source));
    if (info.pages.size() > 1) {
        // Further pages are decoded when they are needed: the file may be deleted or written over meanwhile.
        const auto bytes = Need(source.bytes());
        // The loaders below each keep a copy of source, so from here on they hold the bytes and no
        // longer the path.
        source = bytes;
    }
    ImageState image;
    image.partly = info.partly;
    // For a GIF this replaces the probe's answer. Bytes that cannot be read count as an empty
    // array and do not make the load fail.
    if (info.kind == PictureKind::Gif)
        image.partly = isAnimatedGif(source.bytes().value_or(QByteArray()));
    for (int i = 0; i < info.pages.size(); ++i) {
        const picture::PageInfo &head = info.pages.at(i);
        PageRef page(new Page);
        page->name = head.name;
        page->size = head.size;
        page->pxPerMeter = head.perMetre;
        // A first guess from the head: fillPage sets the content again from the decoded pixels,
        // and may then make it Indexed or Gray.
        page->content = head.bits == 1 ? Content::Mono : Content::Color;
        page->background = head.alpha ? QColor(255, 255, 255, 0) : QColor(Qt::white);
        // Captures by value, since the loader keeps this function after load has returned.
        const auto decode = [source, i](QSize size) {
            picture::Want want;
            want.page = i;
            want.size = size;
            want.deep = true;
            return picture::decode(source, want);
        };
        // The first function fills the page and passes on a decoding error. The second gives a
        // small picture for the size fitted to 320, and a null image when decoding fails.
        page->loader = std::make_shared<PageLoader>(
            [decode](Page &target, const Progress &) -> Result<> {
                auto picture = Need(decode({}));
                fillPage(target, std::move(picture));
                return {};
            },
            [decode, size = picture::fitted(head.size, 320)] { return decode(size).value_or(QImage()); });
        image.pages.append(page);
    }
    if (image.pages.isEmpty())
        return Error(EngineError::NoPages);
    // The notes belong to the whole file, so the first page alone carries them; the saver takes
    // them from there again.
    image.pages.first()->exif = FileNotes::of(source).exif;
    return image;
}

// A drawing becomes a picture at the resolution that the user wants; its paper stays transparent.
Result<ImageState> loadDrawing(const QString &path, const ParamValues &options, const Progress &)
{
    const auto drawing = Need(Metafile::load(path));
    // Pixels per millimetre: 300 dpi gives about 11.81, so a drawing 210 mm wide becomes 2480
    // pixels wide. A side that rounds to 0 is raised to 1.
    const double perMm = options.number(u"dpi"_s) / 25.4;
    const QSize size = (drawing.sizeMm() * perMm).toSize().expandedTo({1, 1});
    // Checked before the memory is asked for. At 1200 dpi this refuses a side longer than about
    // 1376 mm.
    if (size.width() > 65000 || size.height() > 65000)
        return ErrorCode::Memory;
    QImage picture(size, QImage::Format_ARGB32_Premultiplied);
    if (picture.isNull())
        return ErrorCode::Memory;
    // A new QImage holds undefined pixels; zero is fully transparent, which leaves the paper
    // clear.
    picture.fill(0);
    QPainter painter(&picture);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    drawing.paint(painter, QRectF(QPointF(), size));
    // The painter has to let go of the picture before it is moved from below.
    painter.end();
    PageRef page(new Page);
    page->pxPerMeter = perMm * 1000;
    fillPage(*page, std::move(picture).convertToFormat(QImage::Format_RGBA8888));
    ImageState image;
    image.pages = {page};
    return image;
}

// Makes the save function for one kind of file. Flattening the pages counts for the first 50
// percent of the progress, so 2 of 4 pages report 25, and a false answer from progress cancels
// before anything is written.
auto saver(PictureKind kind, bool transparency)
{
    return [=](const ImageState &image, QIODevice &file, const ParamValues &options,
               const Progress &progress) -> Result<> {
        picture::Write how;
        how.tiff = picture::TiffPacking(options.whole(u"compression"_s));
        // A quality of 0 is passed on as -1. The JPEG option runs from 1 to 100, so a value chosen
        // there arrives unchanged.
        how.quality = options.whole(u"quality"_s) ? options.whole(u"quality"_s) : -1;
        QList<QImage> pages;
        for (const PageRef &page : image.pages) {
            QImage flat = flatPicture(*page, transparency);
            if (flat.isNull())
                return ErrorCode::Memory;
            flat.setDotsPerMeterX(int(std::lround(page->pxPerMeter)));
            flat.setDotsPerMeterY(int(std::lround(page->pxPerMeter)));
            pages.append(flat);
            if (!progress(int(50 * pages.size() / image.pages.size())))
                return ErrorCode::Cancelled;
        }
        // One resolution for the whole file makes sense with a single page; otherwise each image
        // brings its own dots per metre, set above.
        if (pages.size() == 1)
            how.perMetre = image.pages.first()->pxPerMeter;
        auto bytes = Need(picture::encodePages(pages, kind, how));
        bytes = withCameraData(bytes, exifOf(image.pages.first()->exif, pages.first().size(), how.perMetre));
        // A short write counts as a failure too, not just a negative result.
        if (file.write(bytes) != bytes.size())
            return WriteFailure(file);
        return {};
    };
}

// The transparency flag goes both into the description and into the saver, so what the format
// announces agrees with how flatPicture is called.
FormatElement raster(int number, const Caption &name, PictureKind kind, quint32 colors, bool transparency)
{
    FormatElement format;
    format.plugin = u"qxFComRaster"_s;
    format.number = number;
    format.name = name;
    format.extensions = picture::extensionsOf(kind);
    format.colorMask = colors;
    format.singleLayer = true;
    format.singlePage = kind != PictureKind::Tiff;
    format.keepsTransparency = transparency;
    format.load = load;
    format.save = saver(kind, transparency);
    return format;
}

} // namespace

// Gives one image without layers for saving; a null image tells the saver that it failed. Pages
// without layer support keep their palette, the others are composed from their visible layers.
QImage flatPicture(const Page &page, bool transparency)
{
    if (!page.hasLayers()) {
        if (page.layers.isEmpty())
            return {};
        QImage index = page.layers.first()->pixels.image();
        QList<QRgb> colors = paletteOf(page);
        // Puts the transparency back that fillPage took out of the palette: 0xff336699 becomes
        // 0x00336699. Where the format cannot keep it, the entry takes the page's background
        // colour.
        if (page.transparentIndex >= 0 && page.transparentIndex < colors.size())
            colors[page.transparentIndex] = transparency ? colors[page.transparentIndex] & 0xffffff
                                                         : page.background.rgb();
        // The tiles hold palette numbers. Reinterpreting leaves the bytes alone, so a 7 stays
        // entry 7, where a conversion would look for matching colours.
        index.reinterpretAsFormat(QImage::Format_Indexed8);
        index.setColorTable(colors);
        return page.content == Content::Mono
                   ? index.convertToFormat(QImage::Format_Mono, colors.mid(0, 2), Qt::ThresholdDither)
                   : index;
    }
    QImage picture = composeImage(visibleStack(page), page.rect(), page.pixelType());
    const bool plain = page.looksOpaque(), gray = page.content == Content::Gray, deep = page.depth == 16;
    if (!plain && transparency)
        return picture;
    if (!plain) { // onto white
        Tiles tiles = Tiles::fromImage(picture, page.pixelType());
        // In the picture's own format, so that merging does not lower the depth.
        QImage white(picture.size(), picture.format());
        white.fill(Qt::white);
        QPainter painter(&white);
        painter.drawImage(0, 0, picture);
        painter.end();
        picture = white;
    }
    if (gray && deep)
        return pixels::deepGrays(picture);
    return picture.convertToFormat(gray   ? QImage::Format_Grayscale8
                                   : deep ? QImage::Format_RGBX64
                                          : QImage::Format_RGB888);
}

// Replaces the page's pixels, size, content and depth by those of the picture, as a single layer.
// Name and resolution are left to the caller. Throws std::bad_alloc when the conversion finds no
// memory.
void fillPage(Page &page, QImage picture)
{
    QList<QRgb> colors = picture.colorTable();
    // A palette with one entry of alpha 0 counts 1 and 1 and stays a palette. One entry of alpha
    // 128 counts 0 and 1, two clear ones count 2 and 2, and both go on as RGBA. That image has no
    // colour table, so the second call does not come here again.
    const auto clear = std::ranges::count_if(colors, [](QRgb c) { return qAlpha(c) == 0; }),
               seeThrough = std::ranges::count_if(colors, [](QRgb c) { return qAlpha(c) < 255; });
    if (seeThrough > 1 || seeThrough != clear) // a palette here has at most one clear colour
        return fillPage(page, picture.convertToFormat(QImage::Format_RGBA8888));
    page.size = picture.size();
    LayerRef layer(new Layer);
    layer->background = true;
    const bool bits = picture.depth() == 1;
    if (picture.format() == QImage::Format_Indexed8 || bits) {
        page.content = bits ? Content::Mono : Content::Indexed;
        page.depth = bits ? 1 : 8;
        QImage index = picture.convertToFormat(QImage::Format_Indexed8);
        colors = index.colorTable();
        if (seeThrough) {
            page.transparentIndex = int(std::ranges::find_if(colors, [](QRgb c) { return qAlpha(c) == 0; }) -
                                        colors.begin());
            // With -1, flatPicture leaves the palette as it is.
            if (page.transparentIndex == colors.size())
                page.transparentIndex = -1;
        }
        // Transparency now lives in transparentIndex alone, so the palette itself becomes opaque.
        for (QRgb &color : colors)
            color |= 0xff000000;
        page.palette = colors;
        // Filled up with black, so that each byte value from 0 to 255 has an entry.
        if (!bits)
            page.palette.resize(256, 0xff000000);
        // Now the tiles take over the palette numbers, not the colours behind them.
        index.reinterpretAsFormat(QImage::Format_Grayscale8);
        layer->pixels = Tiles::fromImage(index, PixelType::Byte);
    } else {
        const bool gray = picture.format() == QImage::Format_Grayscale8 ||
                          picture.format() == QImage::Format_Grayscale16;
        page.content = gray ? Content::Gray : Content::Color;
        page.depth = picture.depth() == 64 || picture.format() == QImage::Format_Grayscale16 ? 16 : 8;
        // Asked before the next line moves the picture away.
        const bool mayBeClear = picture.hasAlphaChannel();
        const QImage source = std::move(picture).convertToFormat(imageFormat(page.pixelType()));
        if (source.isNull()) // else an empty page would stand for the picture
            throw std::bad_alloc();
        layer->pixels = Tiles::fromImage(source, page.pixelType());
        if (mayBeClear) {
            // Looks for pixels that are not fully opaque. Alpha is the top 16 bits of a 16-bit
            // pixel and bits 24 to 31 of an 8-bit one, so 0x80ffffff has alpha 128 and counts.
            const QRect clear = layer->pixels.boundsOf([type = page.pixelType()](quint64 p) {
                return type == PixelType::Rgba16 ? p >> 48 != 0xffff : (p >> 24 & 255) != 255;
            });
            // An alpha channel that is opaque throughout still gives a background layer on white.
            layer->background = clear.isEmpty();
            page.background = layer->background ? QColor(Qt::white) : QColor(255, 255, 255, 0);
        }
    }
    page.layers = {layer};
}

QList<FormatElement> rasterFormats()
{
    using namespace spec;
    constexpr quint32 deep = colorMaskBit(ColorMode::Gray, 16) | colorMaskBit(ColorMode::GrayAlpha, 16) |
                             colorMaskBit(ColorMode::Rgb, 16) | colorMaskBit(ColorMode::Rgba, 16);
    FormatElement bmp = raster(1, {u"Windows Bitmap"_s, u"Windows Bitmap"_s}, PictureKind::Bmp,
                               indexed | opaque8 | alpha8, false);
    FormatElement jpeg = raster(2, {u"JPEG"_s, u"JPEG"_s}, PictureKind::Jpeg, opaque8 | alpha8, false);
    // JPEG stores width and height in 16 bits each.
    jpeg.largest = {65535, 65535};
    jpeg.params = {whole(u"quality", u"画質", u"Quality", 90, 1, 100)};
    FormatElement png = raster(3, {u"PNG"_s, u"PNG"_s}, PictureKind::Png, indexed | opaque8 | alpha8 | deep, true);
    FormatElement tiff = raster(4, {u"TIFF"_s, u"TIFF"_s}, PictureKind::Tiff, indexed | opaque8 | alpha8 | deep, true);
    // 4 GiB, the reach of the 32-bit offsets in a classic TIFF. The shift is done in 64 bits
    // because it would overflow an int.
    tiff.mostBytes = qint64(4) << 30;
    // The saver casts the chosen index straight to picture::TiffPacking, so the order here must
    // stay that of the enum. The default, 1, is LZW.
    tiff.params = {choice(u"compression", u"圧縮", u"Compression", 1,
                          {{u"なし"_s, u"None"_s},
                           {u"LZW"_s, u"LZW"_s},
                           {u"Deflate"_s, u"Deflate"_s},
                           {u"FAX G4（モノクロ）"_s, u"Fax G4 (monochrome)"_s}})};
    FormatElement gif = raster(5, {u"GIF"_s, u"GIF"_s}, PictureKind::Gif, indexed, true);
    return {bmp, jpeg, png, tiff, gif};
}

// Offers opening alone and sets no save function. The option's name must stay "dpi", since
// loadDrawing reads it by that name.
FormatElement metafileFormat()
{
    FormatElement format;
    format.plugin = u"qxFMetafile"_s;
    format.name = {u"メタファイル"_s, u"Metafile"_s};
    format.extensions = {u".emf"_s, u".wmf"_s};
    format.access = FormatAccess::Open;
    format.params = {spec::whole(u"dpi", u"解像度", u"Resolution", 300, 72, 1200, u"ppi")};
    format.load = loadDrawing;
    return format;
}

} // namespace engine
