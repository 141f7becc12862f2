/*
 * Works out what a page looks like from its layers, and prepares the pictures stored beside them.
 * Reading takes the cheapest source that will do: the thumbnail, the merged picture, the single
 * layer of a plain page, and only then the layers put together by composed. In the other direction
 * pageOf wraps a picture as a page with one layer, and finishPage adds the merged picture and the
 * thumbnail. Damage met while decoding is reported through the optional flag, and the work goes on
 * with what could be read.
 */
#include "imaging/kvc/Document.h"

#include "imaging/kvc/Format.h"

namespace kvc {

ColorType colorTypeOf(const QImage &image)
{
    switch (image.format()) {
    case QImage::Format_Mono:
    case QImage::Format_MonoLSB:
        return ColorType::Mono;
    case QImage::Format_Indexed8:
        return ColorType::Indexed;
    case QImage::Format_Grayscale8:
        return ColorType::Grey;
    case QImage::Format_Grayscale16:
        return ColorType::Grey16;
    default:
        break;
    }
    // Formats not named above are sorted by depth and alpha alone; among these only 64 bits per
    // pixel count as 16 bits per channel.
    if (image.depth() == 64)
        return image.hasAlphaChannel() ? ColorType::Rgba16 : ColorType::Rgb16;
    return image.hasAlphaChannel() ? ColorType::Rgba : ColorType::Rgb;
}

int bitsPerPixel(ColorType type)
{
    switch (type) {
    case ColorType::Mono:
        return 1;
    case ColorType::Indexed:
    case ColorType::Grey:
        return 8;
    case ColorType::GreyAlpha:
    case ColorType::Grey16:
        return 16;
    case ColorType::Rgba:
    case ColorType::GreyAlpha16:
        return 32;
    case ColorType::Rgb16:
        return 48;
    case ColorType::Rgba16:
        return 64;
    case ColorType::Rgb:
        break;
    }
    // Rgb, and also a number outside the enum, counts as 24.
    return 24;
}

// Being plain lets finishPage leave out the merged picture and lets image read the layer directly,
// so anything that makes the page differ from its bare layer has to be tested here.
bool Page::isPlain() const
{
    const auto hides = [](const Mask &mask) { return mask.kind == MaskKind::Page && mask.inUse; };
    if (layers.size() != 1 || std::ranges::any_of(masks, hides))
        return false;
    const Layer &only = layers.first();
    const QList<Stream> &tiles = only.picture.colors.tiles; // all without bytes: nothing is there
    return only.visible && only.opacity == 255 && only.blend == 0 && only.kind == LayerKind::Picture && !only.mask &&
           only.at.isNull() && only.size == size &&
           std::ranges::any_of(tiles, [](const Stream &tile) { return !tile.isEmpty(); });
}

// An empty `wanted` means full size and so passes the thumbnail by. A thumbnail is only ever
// reduced: one of 320 x 240 serves 160 x 120, but not 400 x 300.
QImage Page::image(QSize wanted, bool *damaged) const
{
    if (!wanted.isEmpty() && !thumbnail.isNull() && wanted.width() <= thumbnail.size.width() &&
        wanted.height() <= thumbnail.size.height())
        return picture::resized(thumbnail.image(damaged), wanted);
    if (!merged.colors.isNull())
        return merged.image(wanted, damaged);
    if (isPlain())
        return layers.first().picture.image(wanted, damaged);
    return picture::resized(composed(*this, damaged), wanted);
}

QImage Page::smallImage(bool *damaged) const
{
    const QSize small = picture::fitted(size, thumbnailSide);
    // Small pages have no thumbnail; `small` is then the page's own size when finishPage left it
    // out.
    return thumbnail.isNull() ? image(small, damaged) : thumbnail.image(damaged);
}

namespace {

enum Blend { Normal, Add, Subtract, Multiply, Darken, Lighten };

int blended(int blend, int below, int above)
{
    switch (blend) {
    case Add:
        return std::min(255, below + above);
    case Subtract:
        return std::max(0, below - above);
    case Multiply:
        // The 127 rounds to the nearest value: 90 times 90 gives 32, where plain division would
        // give 31.
        return (below * above + 127) / 255;
    case Darken:
        return std::min(below, above);
    case Lighten:
        return std::max(below, above);
    default:
        return above;
    }
}

// One pixel over another, both with their opacities.
QRgb over(QRgb below, QRgb above, int blend)
{
    // The opacity of both together; s * b is what they share and would otherwise count twice.
    const double s = qAlpha(above) / 255.0, b = qAlpha(below) / 255.0, a = s + b - s * b;
    // Two fully transparent pixels have no colour, and the division below needs a > 0.
    if (a <= 0)
        return 0;
    const auto channel = [&](int under, int top) {
        // Three parts: only the upper pixel, only the lower one, and both, where alone the blend
        // mode counts. Multiplying 200 at opacity 128 over an opaque 100 blends to 78 and gives
        // 89. Dividing by a is needed because the colours are not premultiplied.
        return int((s * (1 - b) * top + b * (1 - s) * under + s * b * blended(blend, under, top)) / a + 0.5);
    };
    return qRgba(channel(qRed(below), qRed(above)), channel(qGreen(below), qGreen(above)),
                 channel(qBlue(below), qBlue(above)), int(a * 255 + 0.5));
}

// How far a layer mask shows each pixel of a page.
QImage maskOf(const Layer &layer, const Page &page, bool *damaged)
{
    for (const Mask &mask : page.masks) {
        if (!layer.mask || mask.number != layer.mask || mask.kind != MaskKind::Layer || !mask.inUse)
            continue;
        QImage whole(page.size, QImage::Format_Grayscale8);
        // A mask may be smaller than the page; what lies outside it is hidden.
        whole.fill(Qt::black);
        const QImage stored = mask.picture.image(damaged).convertToFormat(QImage::Format_Grayscale8);
        const QRect area = QRect(mask.at, stored.size()) & whole.rect();
        for (int y = area.top(); y <= area.bottom(); ++y)
            std::copy_n(stored.constScanLine(y - mask.at.y()) + area.left() - mask.at.x(), area.width(),
                        whole.scanLine(y) + area.left());
        // Inverting comes after the copy and takes in the whole page, so an inverted mask shows
        // what lies outside its stored area.
        if (mask.inverted)
            whole.invertPixels();
        return whole;
    }
    return {};
}

} // namespace

QImage composed(const Page &page, bool *damaged)
{
    QImage result(page.size, QImage::Format_ARGB32);
    if (result.isNull())
        return result;
    result.fill(0);
    // From the lowest layer up, each one laid over the result so far.
    for (const Layer &layer : page.layers) {
        if (!layer.visible)
            continue;
        const QImage pixels = layer.picture.image({}, damaged).convertToFormat(QImage::Format_ARGB32);
        const QImage mask = maskOf(layer, page, damaged);
        const QRect area = QRect(layer.at, pixels.size()) & result.rect();
        for (int y = area.top(); y <= area.bottom(); ++y) {
            // Moved back by the layer's left side, so that from and to share the page's x. Only
            // the x within area may be read.
            const auto *from = reinterpret_cast<const QRgb *>(pixels.constScanLine(y - layer.at.y())) - layer.at.x();
            const uchar *shown = mask.isNull() ? nullptr : mask.constScanLine(y);
            auto *to = reinterpret_cast<QRgb *>(result.scanLine(y));
            for (int x = area.left(); x <= area.right(); ++x) {
                const int opacity = layer.opacity * (shown ? shown[x] : 255);
                // Three values up to 255 are multiplied, so dividing by 255 * 255 = 65025 leads
                // back to 0 to 255, and half of that is added to round. A layer opacity of 128 on
                // an opaque, unmasked pixel gives 128.
                const int alpha = (qAlpha(from[x]) * opacity + 32512) / 65025;
                to[x] = over(to[x], (from[x] & 0xffffff) | QRgb(alpha) << 24, layer.blend);
            }
        }
    }
    return result;
}

QImage placed(const Layer &layer, const Page &page, bool *damaged)
{
    // A layer that covers exactly its page and has no mask needs no composing and keeps its own
    // pixel format; otherwise the result is ARGB32.
    if (layer.at.isNull() && layer.size == page.size && !layer.mask)
        return layer.picture.image({}, damaged);
    // The copy keeps the page's masks, so maskOf still finds the layer's own. Visibility, opacity
    // and blending are reset, because the layer is wanted by itself.
    Page alone = page;
    alone.layers = {layer};
    alone.layers[0].visible = true;
    alone.layers[0].opacity = 255;
    alone.layers[0].blend = Normal;
    return composed(alone, damaged);
}

namespace {

// An alpha channel alone says little; only a pixel below full opacity counts.
bool hasHoles(const QImage &image)
{
    if (!image.hasAlphaChannel())
        return false;
    const QImage alpha = image.convertToFormat(QImage::Format_Alpha8);
    for (int y = 0; y < alpha.height(); ++y) {
        const uchar *line = alpha.constScanLine(y);
        if (std::any_of(line, line + alpha.width(), [](uchar opacity) { return opacity < 255; }))
            return true;
    }
    return false;
}

} // namespace

Result<> finishPage(Page &page, const QImage &asSeen, const Packing &packing)
{
    page.transparentPixels = hasHoles(asSeen);
    // Both are dropped first, so a page that has become plain or small keeps no outdated picture.
    page.merged = {};
    page.thumbnail = {};
    if (!page.isPlain()) {
        const bool deep = asSeen.depth() == 64 || asSeen.format() == QImage::Format_Grayscale16;
        const QImage::Format shallow = asSeen.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32;
        // The merged picture has 8 bits per channel even for deep pages; their full depth stays in
        // the layers.
        Result<PlanePair> merged = PlanePair::fromImage(deep ? asSeen.convertToFormat(shallow) : asSeen, packing);
        if (!merged)
            return merged.error();
        page.merged = *std::move(merged);
    }
    const QSize small = picture::fitted(page.size, thumbnailSide);
    if (small == page.size)
        return {};
    constexpr int thumbnailQuality = 90;
    const QImage reduced = picture::resized(asSeen, small);
    const QImage image = reduced.convertToFormat(page.transparentPixels ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    // JPEG has no opacity, so pages with holes get a PNG.
    Result<Plane> thumbnail = Plane::fromImage(image, page.transparentPixels ? Plane::Png : Plane::Jpeg,
                                               thumbnailQuality);
    if (!thumbnail)
        return thumbnail.error();
    page.thumbnail = *std::move(thumbnail);
    return {};
}

Result<Page> pageOf(const QImage &image, const Packing &packing)
{
    Page page;
    page.size = image.size();
    page.perMetre = picture::perMetre(image);
    page.colorType = colorTypeOf(image);
    page.activeLayer = 1;
    if (page.colorType == ColorType::Indexed)
        page.palette = image.colorTable();
    Layer layer;
    layer.size = image.size();
    Result<PlanePair> picture = PlanePair::fromImage(image, packing);
    if (!picture)
        return picture.error();
    layer.picture = *std::move(picture);
    page.layers.append(layer);
    // Only after the layer is in place, since finishPage asks isPlain. The layer fills the page
    // with default settings, so normally just a thumbnail is added.
    if (const Result<> finished = finishPage(page, image, packing); !finished)
        return finished.error();
    return page;
}

} // namespace kvc
