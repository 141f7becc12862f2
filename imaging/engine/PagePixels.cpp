#include "imaging/engine/PagePixels.h"

#include "imaging/engine/Compose.h"
#include "imaging/engine/Pixels.h"

#include <cstring>

namespace engine {

bool mixPart(const Page &page, const Layer &layer, const QRect &part, QImage now, bool selectedOnly, uchar *old,
             qsizetype stride)
{
    const PixelType type = layer.pixels.type();
    const bool gray = !layer.isMask() && page.content == Content::Gray, selection = selectedOnly && page.selected;
    const quint64 ground = layer.background && page.hasLayers() ? pixelOf(page.background, type) : 0;
    const ChannelFlags active = layer.isMask() || page.content != Content::Color ? AllChannels : page.activeChannels;
    const QImage selected = selection ? selectedArea(page, part.translated(layer.offset)) : QImage();
    if (now.isNull() || (selection && pixels::isBlack(selected)))
        return false;
    now.convertTo(imageFormat(type));
    for (int y = 0; y < part.height(); ++y, old += stride) {
        if (gray)
            pixels::makeGray(type, now.scanLine(y), part.width());
        if (ground)
            pixels::onColor(type, ground, now.scanLine(y), part.width());
        pixels::mix(type, now.constScanLine(y), selection ? selected.constScanLine(y) : nullptr, active, old,
                    part.width());
    }
    return true;
}

bool changePixels(const Page &page, Layer &layer, const QRect &area, bool selectedOnly,
                  const std::function<QImage(const QRect &part)> &make, const Progress &progress)
{
    const qsizetype stride = Tiles::Side * bytesPerPixel(layer.pixels.type());
    return layer.pixels.edit(
        area, [&](const QRect &part, uchar *old) { mixPart(page, layer, part, make(part), selectedOnly, old, stride); },
        progress);
}

static void writeTo(const Page &page, Layer &layer, QPoint at, const QImage &bitmap, bool selectedOnly)
{
    changePixels(page, layer, QRect(at, bitmap.size()), selectedOnly,
                 [&](const QRect &part) { return bitmap.copy(part.translated(-at)); });
}

void overwrite(const Page &page, Layer &layer, QPoint at, const QImage &bitmap)
{
    writeTo(page, layer, at, bitmap, false);
}

void blendOver(const Page &page, Layer &layer, QPoint at, const QImage &bitmap)
{
    const QRect area = QRect(at, bitmap.size()) & layer.pixels.rect();
    if (area.isEmpty())
        return;
    const PixelType type = layer.pixels.type();
    QImage under = layer.pixels.image(area);
    const QRect from = area.translated(-at);
    if (layer.isMask()) { // white selects or shows
        const QImage above = bitmap.convertToFormat(QImage::Format_RGBA8888);
        for (int y = 0; y < area.height(); ++y) {
            const uchar *row = above.constScanLine(from.top() + y) + 4 * from.left();
            uchar *old = under.scanLine(y);
            for (int x = 0; x < area.width(); ++x, row += 4)
                old[x] = uchar(((255 - qGray(row[0], row[1], row[2])) * row[3] + old[x] * (255 - row[3]) + 127) / 255);
        }
    } else {
        const QImage above = bitmap.convertToFormat(imageFormat(type));
        for (int y = 0; y < area.height(); ++y)
            pixels::over(type, above.constScanLine(from.top() + y) + from.left() * bytesPerPixel(type),
                         under.scanLine(y), area.width());
    }
    writeTo(page, layer, area.topLeft(), under, false);
}

void clearSelected(const Page &page, Layer &layer, const QRect &area)
{
    const QRect part = area & layer.pixels.rect();
    if (part.isEmpty())
        return;
    QImage nothing(part.size(), imageFormat(layer.pixels.type()));
    nothing.fill(layer.isMask() ? layer.newArea() : !page.hasLayers() ? page.backgroundIndex : 0);
    writeTo(page, layer, part.topLeft(), nothing, true);
    layer.pixels.simplify(part);
}

QImage selectedArea(const Page &page, const QRect &area)
{
    if (!page.selected)
        return {};
    const Layer &mask = *page.masks.first();
    QImage selected = mask.pixels.image(area.translated(-mask.offset), 255);
    selected.invertPixels();
    return selected;
}

void dropEmptySelection(Page &page)
{
    const Layer &mask = *std::as_const(page.masks).first();
    page.selected = !mask.pixels.boundsOf([](quint64 v) { return v < 255; }).isEmpty();
}

// Floating pixels

std::shared_ptr<const Floating> floatingOf(LayerId id, LayerId owner, const Tiles &pixels, QPoint offset)
{
    auto floating = std::make_shared<Floating>();
    floating->layer = LayerRef(new Layer);
    floating->layer->id = id;
    floating->layer->kind = LayerKind::Float;
    floating->layer->pixels = floating->lifted = pixels;
    floating->layer->offset = offset;
    floating->turned = QTransform::fromTranslate(offset.x(), offset.y());
    floating->owner = owner;
    return floating;
}

void settleSelection(Page &page)
{
    Layer &mask = *page.masks.first();
    mask.pixels = mask.pixels.resized(page.size, mask.offset, 255);
    mask.offset = {};
}

static void growTo(Layer &layer, const QRect &area)
{
    const QRect whole = layer.placement() | area;
    if (layer.background || layer.isMask() || whole == layer.placement())
        return;
    layer.pixels = layer.pixels.resized(whole.size(), layer.offset - whole.topLeft(), 0);
    layer.offset = whole.topLeft();
}

void blendFloating(const Page &page, const Floating &floating, Layer &owner, QPoint offset)
{
    const Layer &layer = *floating.layer;
    const QRect place = layer.placement().translated(offset);
    growTo(owner, place & page.rect());
    QImage image = layer.pixels.image();
    if (layer.opacity < 255) {
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.format() == QImage::Format_RGBA64)
                    reinterpret_cast<quint16 *>(image.scanLine(y))[4 * x + 3] = quint16(
                        reinterpret_cast<quint16 *>(image.scanLine(y))[4 * x + 3] * layer.opacity / 255);
                else
                    image.scanLine(y)[4 * x + 3] = uchar(image.scanLine(y)[4 * x + 3] * layer.opacity / 255);
    }
    blendOver(page, owner, place.topLeft() - owner.offset, image);
    owner.pixels.simplify(owner.pixels.rect());
}

void settleFloating(Page &page, QPoint offset)
{
    const auto floating = std::exchange(page.floating, nullptr);
    if (!floating)
        return;
    if (Layer *owner = page.writable(floating->owner)) {
        if (!page.hasLayers() && !owner->isMask()) {
            // Colours go back through the palette.
            Layer flat = *owner;
            flat.pixels = composeTiles({{{owner, nullptr}}, nullptr, &page}, page.rect(), PixelType::Rgba8);
            blendFloating(page, *floating, flat, offset);
            const QImage indexed = flat.pixels.image().convertToFormat(QImage::Format_Indexed8, paletteOf(page),
                                                                       Qt::ThresholdDither);
            owner->pixels.edit(owner->pixels.rect(), [&](const QRect &part, uchar *bits) {
                for (int y = 0; y < part.height(); ++y)
                    std::memcpy(bits + y * Tiles::Side, indexed.constScanLine(part.top() + y) + part.left(),
                                part.width());
            });
        } else {
            blendFloating(page, *floating, *owner, offset);
        }
    }
    settleSelection(page);
    dropEmptySelection(page);
}

// Layers put together

void mergeLayers(Page &page, const QList<int> &numbers, const Progress &progress)
{
    ComposeStack stack;
    QRect area;
    QList<LayerId> gone;
    for (const int number : numbers) {
        const Layer *layer = std::as_const(page.layers).at(number - 1).constData();
        const Layer *mask = page.maskOf(layer->id);
        stack.items.append(ComposeItem{layer, mask && mask->inUse ? mask : nullptr});
        area |= layer->placement();
        gone.append(layer->id);
    }
    stack.page = &page;
    if (stack.items.first().layer->background)
        area = page.rect();
    const Tiles merged = composeTiles(stack, area, page.pixelType(), progress);
    page.masks.removeIf(
        [&](const LayerRef &mask) { return mask->mask == MaskKind::Layer && gone.contains(mask->maskOf); });

    LayerRef &into = page.layers[numbers.first() - 1];
    into->pixels = merged;
    into->offset = area.topLeft();
    into->kind = LayerKind::Image;
    into->text.reset();
    into->visible = true;
    into->blend = Blend::Normal;
    into->opacity = 255;
    for (int i = int(numbers.size()) - 1; i > 0; --i)
        page.layers.removeAt(numbers.at(i) - 1);
    if (gone.contains(page.activeLayer))
        page.activeLayer = gone.first();
    page.target = LayerId::None;
}

void flattenPage(Page &page, LayerId id, bool keepTransparency, const Progress &progress)
{
    const PixelType type = page.pixelType();
    LayerRef layer(new Layer);
    layer->id = id;
    layer->name = std::as_const(page.layers).first()->name;
    layer->pixels = composeTiles(visibleStack(page), page.rect(), type, progress);
    if (!keepTransparency) {
        const QColor color = page.background.alpha() == 255 ? page.background : QColor(Qt::white);
        const quint64 under = pixelOf(color, type);
        layer->pixels.change([&](uchar *row, int count) { pixels::onColor(type, under, row, count); });
        layer->pixels.simplify(page.rect());
        layer->background = true;
        page.background = color;
    }
    page.masks.removeIf(
        [](const LayerRef &mask) { return mask->mask == MaskKind::Layer || mask->mask == MaskKind::Page; });
    page.activeLayer = id;
    page.target = LayerId::None;
    page.layers = {layer};
}

} // namespace engine
