#include "imaging/engine/Compose.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/Pixels.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <cstring>

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

namespace {

void writeTo(const Page &page, Layer &layer, QPoint at, const QImage &bitmap, bool selectedOnly)
{
    changePixels(page, layer, QRect(at, bitmap.size()), selectedOnly,
                 [&](const QRect &part) { return bitmap.copy(part.translated(-at)); });
}

void blendOver(const Page &page, Layer &layer, QPoint at, const QImage &bitmap, bool selectedOnly)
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
    writeTo(page, layer, area.topLeft(), under, selectedOnly);
}

// The selection lies where the page does: not moved along with something that floats.
void settleSelection(Page &page)
{
    Layer &mask = *page.masks.first();
    mask.pixels = mask.pixels.resized(page.size, mask.offset, 255);
    mask.offset = {};
}

void growTo(Layer &layer, const QRect &area)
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
    blendOver(page, owner, place.topLeft() - owner.offset, image, false);
    owner.pixels.simplify(owner.pixels.rect());
}

Layer *ownerOf(Page &page, LayerId owner)
{
    if (const int i = page.layerIndex(owner); i >= 0)
        return page.layers[i].data();
    const int i = page.maskIndex(owner);
    return i >= 0 ? page.masks[i].data() : nullptr;
}

constexpr auto layerFormat = "application/x-tavlo-layer"_L1;

} // namespace

// Pixels

BlockInfo CQXImageManager::GetLayerBlockInfo(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!layer || !page)
        return {};
    BlockInfo info;
    info.size = layer->pixels.size();
    info.bounds = layer->pixels.rect();
    info.side = Tiles::Side;
    info.blocks = {layer->pixels.columns(), layer->pixels.rows()};
    if (layer->isMask()) {
        info.format = {ColorMode::Gray, 8};
        info.channels = 1;
    } else {
        const PageInfo whole = GetPageInfo(page->id);
        const bool alpha = page->hasLayers() && !layer->background;
        const bool color = page->content == Content::Color;
        info.format = {!page->hasLayers() ? whole.format.mode
                       : color            ? (alpha ? ColorMode::Rgba : ColorMode::Rgb)
                       : alpha            ? ColorMode::GrayAlpha
                                          : ColorMode::Gray,
                       page->depth};
        info.channels = (color ? 3 : 1) + alpha;
    }
    return info;
}

QImage CQXImageManager::GetLayerBitmap(LayerId id, const QRect &area) const
{
    const Layer *layer = m_store.layer(id);
    return layer ? layer->pixels.image(area, layer->isMask() ? layer->newArea() : 0) : QImage();
}

QImage CQXImageManager::GetLayerBitmapRepeated(LayerId id, const QRect &area) const
{
    const Layer *layer = m_store.layer(id);
    if (!layer || layer->pixels.size().isEmpty() || area.isEmpty())
        return {};
    const QImage whole = layer->pixels.image();
    QImage result(area.size(), whole.format());
    const int size = whole.depth() / 8;
    const auto wrap = [](int v, int side) { return (v % side + side) % side; };
    for (int y = 0; y < area.height(); ++y) {
        const uchar *row = whole.constScanLine(wrap(area.top() + y, whole.height()));
        for (int x = 0; x < area.width(); ++x)
            std::memcpy(result.scanLine(y) + x * size, row + wrap(area.left() + x, whole.width()) * size, size);
    }
    return result;
}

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

Result<PixelWriter> PixelWriter::open(CQXImageManager &images, LayerId id)
{
    const Layer *layer = images.m_store.layer(id);
    if (!layer)
        return Error(NoSuchObject);
    if (layer->kind == LayerKind::Text)
        return Error(EngineError::FilterText);
    if (layer->locked)
        return Error(EngineError::FilterNothing);
    if (auto loaded = images.LoadPageBody(images.m_store.pageOf(id)); !loaded)
        return loaded.error();
    return PixelWriter(images, id);
}

void PixelWriter::write(QPoint at, const QImage &bitmap)
{
    (void)change(QRect(at, bitmap.size()), [&](const QRect &part) { return bitmap.copy(part.translated(-at)); });
}

Result<> PixelWriter::change(const QRect &area, const std::function<QImage(const QRect &)> &make,
                             const Progress &progress)
{
    ImageStore &store = m_images->m_store;
    const Layer *old = store.layer(m_layer);
    if (!old)
        return Error(NoSuchObject);
    Layer changed = *old;
    const bool isSelection = old->isMask() && old->mask == MaskKind::Selection;
    if (!changePixels(*store.page(store.pageOf(m_layer)), changed, area, !isSelection, make, progress))
        return ErrorCode::Cancelled; // the layer never saw any of it
    store.edit(m_layer)->pixels = changed.pixels;
    m_changed |= area & changed.pixels.rect();
    return {};
}

Result<> CQXImageManager::SetLayerBitmap(LayerId id, QPoint at, const QImage &bitmap)
{
    Layer *layer = m_store.edit(id);
    if (!layer)
        return Error(NoSuchObject);
    blendOver(*m_store.page(m_store.pageOf(id)), *layer, at, bitmap, false);
    return {};
}

Result<> CQXImageManager::OverwriteLayerBitmap(LayerId id, QPoint at, const QImage &bitmap)
{
    Layer *layer = m_store.edit(id);
    if (!layer)
        return Error(NoSuchObject);
    writeTo(*m_store.page(m_store.pageOf(id)), *layer, at, bitmap, false);
    return {};
}

QImage CQXImageManager::CreateCompatibleBitmapBlockMM(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return {};
    QImage block(Tiles::Side, Tiles::Side, imageFormat(layer->pixels.type()));
    block.fill(0);
    return block;
}

Result<> CQXImageManager::UpdateBitmapBlock(LayerId id, int column, int row, const QImage &bitmap)
{
    return OverwriteLayerBitmap(id, QPoint(column, row) * Tiles::Side, bitmap);
}

static void clearSelected(const Page &page, Layer &layer, const QRect &area)
{
    const QRect part = area & layer.pixels.rect();
    if (part.isEmpty())
        return;
    QImage nothing(part.size(), imageFormat(layer.pixels.type()));
    nothing.fill(layer.isMask() ? layer.newArea() : !page.hasLayers() ? page.backgroundIndex : 0);
    writeTo(page, layer, part.topLeft(), nothing, true);
    layer.pixels.simplify(part);
}

Result<> CQXImageManager::InvalidBitmapBlock(LayerId id, int column, int row)
{
    const Layer *old = m_store.layer(id);
    if (!old)
        return Error(NoSuchObject);
    if (column < 0 || row < 0 || column >= old->pixels.columns() || row >= old->pixels.rows())
        return ErrorCode::BadArgument;
    Layer *layer = m_store.edit(id);
    clearSelected(*m_store.page(m_store.pageOf(id)), *layer, layer->pixels.tileRect(column, row));
    return {};
}

// The floating layer

LayerId CQXImageManager::GetFloatLayer(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->floating ? page->floating->layer->id : LayerId::None;
}

Target CQXImageManager::GetFloatOwnerLayer(PageId id) const
{
    const Page *page = m_store.page(id);
    if (!page || !page->floating)
        return {};
    const LayerId owner = page->floating->owner;
    if (const int i = page->maskIndex(owner); i >= 0)
        return {TargetKind::Mask, quint16(i), owner};
    return {TargetKind::Layer, quint16(page->layerIndex(owner) + 1), owner};
}

static std::shared_ptr<const Floating> floatingOf(LayerId id, LayerId owner, const Tiles &pixels, QPoint offset)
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

Result<LayerId> CQXImageManager::CreateEmptyFloatLayer(PageId id)
{
    const Target owner = GetPageTargetLayer(id);
    if (owner.layer == LayerId::None)
        return Error(NoSuchObject);
    if (owner.kind == TargetKind::Float)
        return ErrorCode::BadArgument;
    auto page = editable(id);
    if (!page)
        return page.error();
    const LayerId made = m_store.newId<LayerId>();
    const PixelType type = (*page)->hasLayers() ? (*page)->pixelType() : PixelType::Rgba8;
    (*page)->floating = floatingOf(made, owner.layer, Tiles((*page)->size, type), {});
    return made;
}

Result<LayerRef> CQXImageManager::CopyClipLayerToTemp(PageId id) const
{
    const PageSnapshot page = Snapshot(id);
    if (!page)
        return Error(NoSuchObject);
    if (page->floating)
        return LayerRef(page->floating->layer);
    const Layer *source = page->find(GetPageTargetLayer(id).layer);
    if (!source)
        return Error(EngineError::NoLayers);
    const QRect area = (page->selected ? GetSelectionRect(id) : page->rect()) & source->placement();
    if (area.isEmpty())
        return Error(EngineError::EmptyArea);
    QImage image = source->pixels.image(area.translated(-source->offset));
    if (source->isMask()) {
        image.invertPixels();
        image = image.convertToFormat(QImage::Format_RGBA8888);
    } else if (!page->hasLayers()) {
        image = composeImage(visibleStack(*page), area, PixelType::Rgba8);
    }
    if (page->selected) {
        const QImage selected = selectedArea(*page, area);
        for (int y = 0; y < area.height(); ++y) {
            const uchar *amount = selected.constScanLine(y);
            if (image.format() == QImage::Format_RGBA64) {
                auto *row = reinterpret_cast<quint16 *>(image.scanLine(y));
                for (int x = 0; x < area.width(); ++x)
                    row[4 * x + 3] = quint16((row[4 * x + 3] * amount[x] + 127) / 255);
            } else {
                uchar *row = image.scanLine(y);
                for (int x = 0; x < area.width(); ++x)
                    row[4 * x + 3] = uchar((row[4 * x + 3] * amount[x] + 127) / 255);
            }
        }
    }
    LayerRef loose(new Layer);
    loose->offset = area.topLeft();
    loose->pixels = Tiles::fromImage(image,
                                     image.format() == QImage::Format_RGBA64 ? PixelType::Rgba16 : PixelType::Rgba8);
    return loose;
}

Result<LayerId> CQXImageManager::LiftSelection(PageId id, bool keepOriginal)
{
    if (IsFloatEnable(id))
        return GetFloatLayer(id);
    const Target owner = GetPageTargetLayer(id);
    const Layer *source = m_store.layer(owner.layer);
    if (source && source->locked)
        return Error(EngineError::FilterNothing);
    if (source && source->kind == LayerKind::Text)
        return Error(EngineError::FilterText);
    auto lifted = CopyClipLayerToTemp(id);
    if (!lifted)
        return lifted.error();
    auto page = editable(id);
    if (!page)
        return page.error();
    if (!keepOriginal) {
        Layer *layer = ownerOf(**page, owner.layer);
        clearSelected(**page, *layer, std::as_const(*lifted)->placement().translated(-layer->offset));
    }
    const LayerId made = m_store.newId<LayerId>();
    (*page)->floating = floatingOf(made, owner.layer, std::as_const(*lifted)->pixels, std::as_const(*lifted)->offset);
    return made;
}

Result<> CQXImageManager::DeleteFloatLayer(PageId id)
{
    if (!IsFloatEnable(id))
        return Error(NoSuchObject);
    Page *page = m_store.edit(id);
    page->floating.reset();
    settleSelection(*page);
    return {};
}

Result<> CQXImageManager::FixFloatLayer(PageId id, QPoint offset)
{
    if (!IsFloatEnable(id))
        return {};
    Page *page = m_store.edit(id);
    const auto floating = std::exchange(page->floating, nullptr);
    if (Layer *owner = ownerOf(*page, floating->owner)) {
        if (!page->hasLayers() && !owner->isMask()) {
            // Colours go back through the palette.
            Layer flat = *owner;
            flat.pixels = composeTiles({{{owner, nullptr}}, nullptr, page}, page->rect(), PixelType::Rgba8);
            blendFloating(*page, *floating, flat, offset);
            const QImage indexed = flat.pixels.image().convertToFormat(QImage::Format_Indexed8, paletteOf(*page),
                                                                       Qt::ThresholdDither);
            owner->pixels.edit(owner->pixels.rect(), [&](const QRect &part, uchar *bits) {
                for (int y = 0; y < part.height(); ++y)
                    std::memcpy(bits + y * Tiles::Side, indexed.constScanLine(part.top() + y) + part.left(),
                                part.width());
            });
        } else {
            blendFloating(*page, *floating, *owner, offset);
        }
    }
    settleSelection(*page);
    dropEmptySelection(*page);
    return {};
}

Result<> CQXImageManager::FixFloatLayerAutoUpdate(PageId id, QPoint offset)
{
    const Target owner = GetFloatOwnerLayer(id);
    if (owner.layer == LayerId::None)
        return {};
    if (auto fixed = FixFloatLayer(id, offset); !fixed)
        return fixed;
    owner.kind == TargetKind::Mask ? NotifyMaskUpdate(id, owner.number) : NotifyLayerUpdate(owner.layer);
    return {};
}

Result<> CQXImageManager::BlendFloatLayerAutoUpdate(PageId id)
{
    const Target target = GetFloatOwnerLayer(id);
    if (target.layer == LayerId::None)
        return Error(NoSuchObject);
    Page *page = m_store.edit(id);
    if (Layer *owner = ownerOf(*page, target.layer))
        blendFloating(*page, *page->floating, *owner, {});
    target.kind == TargetKind::Mask ? NotifyMaskUpdate(id, target.number) : NotifyLayerUpdate(target.layer);
    return {};
}

Result<> CQXImageManager::TransformFloat(PageId id, const QTransform &transform, Sampling sampling)
{
    const Page *old = m_store.page(id);
    if (!old || !old->floating)
        return Error(NoSuchObject);
    Floating floating = *old->floating;
    // What was moved since then counts too.
    const QPoint moved = floating.layer->offset -
                         floating.turned.mapRect(QRectF(floating.lifted.rect())).toAlignedRect().topLeft();
    floating.turned = floating.turned * QTransform::fromTranslate(moved.x(), moved.y()) * transform;
    const QRect target = floating.turned.mapRect(QRectF(floating.lifted.rect())).toAlignedRect();
    if (target.isEmpty() || target.width() > m_settings.largest.width() ||
        target.height() > m_settings.largest.height())
        return ErrorCode::BadArgument;
    const QImage turned = warp(floating.lifted.image(), floating.turned, target, sampling);
    floating.layer->pixels = Tiles::fromImage(turned, floating.lifted.type());
    floating.layer->offset = target.topLeft();
    Page *page = m_store.edit(id);
    page->floating = std::make_shared<Floating>(floating);
    if (page->selected) { // the selection is where the pixels went
        QImage shape(turned.size(), QImage::Format_Grayscale8);
        const int size = turned.depth() / 8;
        for (int y = 0; y < shape.height(); ++y)
            for (int x = 0; x < shape.width(); ++x)
                shape.scanLine(y)[x] = 255 - turned.constScanLine(y)[x * size + size - 1];
        Layer &mask = *page->masks.first();
        mask.offset = target.topLeft();
        mask.pixels = Tiles::fromImage(shape, PixelType::Byte);
    }
    return {};
}

Result<> CQXImageManager::ReplaceTempLayer(LayerId id, const LayerRef &loose)
{
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!page)
        return Error(NoSuchObject);
    const LayerRef fitted = asLayerOf(*page, loose);
    Layer *layer = m_store.edit(id);
    if (layer->background || layer->isMask())
        return ErrorCode::BadArgument;
    layer->pixels = fitted->pixels;
    layer->offset = fitted->offset;
    return {};
}

// Clipboard

bool CQXImageManager::IsPasteImageFromClipboardEnable() const
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasImage();
}

ClipboardInfo CQXImageManager::GetClipboardImageInfo() const
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    if (!data || !data->hasImage())
        return {};
    const QImage image = qvariant_cast<QImage>(data->imageData());
    ClipboardInfo info{image.size(),
                       0,
                       {image.isGrayscale()       ? ColorMode::Gray
                        : image.hasAlphaChannel() ? ColorMode::Rgba
                                                  : ColorMode::Rgb,
                        8}};
    if (data->hasFormat(layerFormat)) {
        QDataStream in(data->data(layerFormat));
        QPoint at;
        in >> at >> info.pxPerMeter;
    }
    return info;
}

Result<> CQXImageManager::CopyLayerImageToClipboard(PageId id, bool cut)
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    if (page->depth == 16)
        return Error(EngineError::FilterDepth);
    auto copy = CopyClipLayerToTemp(id);
    if (!copy)
        return copy.error();
    const Layer &layer = *std::as_const(*copy);
    const QImage image = layer.pixels.image();

    QByteArray png, place;
    QBuffer file(&png);
    file.open(QIODevice::WriteOnly);
    image.save(&file, "PNG", 85);
    QDataStream out(&place, QIODevice::WriteOnly);
    out << layer.offset << page->pxPerMeter;
    auto *data = new QMimeData;
    data->setData(u"image/png"_s, png);
    data->setImageData(image);
    data->setData(layerFormat, place);

    if (cut) {
        if (page->floating) {
            if (auto gone = DeleteFloatLayer(id); !gone)
                return gone;
        } else {
            const Target target = GetPageTargetLayer(id);
            Page *changed = m_store.edit(id);
            Layer *source = ownerOf(*changed, target.layer);
            if (source->locked || source->kind == LayerKind::Text) {
                delete data;
                return Error(source->locked ? EngineError::FilterNothing : EngineError::FilterText);
            }
            clearSelected(*changed, *source, layer.placement().translated(-source->offset));
        }
    }
    QGuiApplication::clipboard()->setMimeData(data);
    return {};
}

Result<LayerId> CQXImageManager::PasteLayerImageFromClipboard2(PageId id, PasteAs as)
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    const QImage image = data ? qvariant_cast<QImage>(data->imageData()).convertToFormat(QImage::Format_RGBA8888)
                              : QImage();
    if (image.isNull())
        return Error(EngineError::FilterNothing);
    if (old->depth == 16)
        return Error(EngineError::FilterDepth);
    QPoint at((old->size.width() - image.width()) / 2, (old->size.height() - image.height()) / 2);
    if (data->hasFormat(layerFormat)) {
        QDataStream in(data->data(layerFormat));
        QPoint place;
        in >> place;
        if (old->rect().intersects(QRect(place, image.size())))
            at = place;
    }
    if (auto fixed = FixFloatLayer(id); !fixed)
        return fixed.error();
    if (as == PasteAs::Layer && IsPageMultiLayerEnable(id)) {
        auto layer = CreateLayer(id, 0, {LayerKind::Image, {}, QRect(at, image.size())});
        if (!layer)
            return layer;
        if (auto put = OverwriteLayerBitmap(*layer, {}, image); !put)
            return put.error();
        m_store.view(*layer)->pixels.simplify(QRect({}, image.size()));
        if (auto active = SetActiveLayer(id, GetLayerNo(*layer)); !active)
            return active.error();
        return layer;
    }
    auto floating = CreateEmptyFloatLayer(id);
    if (!floating)
        return floating;
    Page *page = m_store.edit(id);
    page->floating = floatingOf(*floating, page->floating->owner, Tiles::fromImage(image, PixelType::Rgba8), at);
    QImage shape = image.convertToFormat(QImage::Format_Alpha8);
    shape.reinterpretAsFormat(QImage::Format_Grayscale8);
    shape.invertPixels();
    page->selected = true;
    page->masks.first()->pixels = Tiles::fromImage(shape, PixelType::Byte);
    page->masks.first()->offset = at;
    return floating;
}

} // namespace engine
