/*
 * Gives out and takes in the pixels of single layers, and renders pages and layers for display.
 * Layers and masks are reached through the store by id; reading returns an empty value for an id
 * that is not there, while writing reports an error. Areas and positions for the pixel methods
 * count from the corner of the layer, not of the page. Views and thumbnails work on a snapshot of
 * the page and share the cache and the view settings.
 */
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"

#include <QPainter>

#include <cstring>

namespace engine {

using EngineError::NoSuchObject;

// Describes the tiles of a layer and the meaning of their channels. The format is that of the
// layer, so a layer above the background has alpha even where the page as a whole has none.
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
        // A bool adds 0 or 1: Rgba gives 4, GrayAlpha 2, and a layer of palette indices 1.
        info.channels = (color ? 3 : 1) + alpha;
    }
    return info;
}

// The area may reach beyond the layer. A mask continues there with its value for new area, other
// layers with 0.
QImage CQXImageManager::GetLayerBitmap(LayerId id, const QRect &area) const
{
    const Layer *layer = m_store.layer(id);
    return layer ? layer->pixels.image(area, layer->isMask() ? layer->newArea() : 0) : QImage();
}

// Fills the area as if the layer were laid out again and again in both directions.
QImage CQXImageManager::GetLayerBitmapRepeated(LayerId id, const QRect &area) const
{
    const Layer *layer = m_store.layer(id);
    if (!layer || layer->pixels.size().isEmpty() || area.isEmpty())
        return {};
    const QImage whole = layer->pixels.image();
    QImage result(area.size(), whole.format());
    const int size = whole.depth() / 8;
    // The remainder of a negative number is negative in C++, so the side is added once more: with
    // a side of 10, -1 becomes 9 and 10 becomes 0.
    const auto wrap = [](int v, int side) { return (v % side + side) % side; };
    for (int y = 0; y < area.height(); ++y) {
        const uchar *row = whole.constScanLine(wrap(area.top() + y, whole.height()));
        for (int x = 0; x < area.width(); ++x)
            std::memcpy(result.scanLine(y) + x * size, row + wrap(area.left() + x, whole.width()) * size, size);
    }
    return result;
}

// Blends the bitmap over what the layer holds, whereas OverwriteLayerBitmap replaces it.
Result<> CQXImageManager::SetLayerBitmap(LayerId id, QPoint at, const QImage &bitmap)
{
    Layer *layer = m_store.edit(id);
    if (!layer)
        return Error(NoSuchObject);
    blendOver(*m_store.page(m_store.pageOf(id)), *layer, at, bitmap);
    return {};
}

Result<> CQXImageManager::OverwriteLayerBitmap(LayerId id, QPoint at, const QImage &bitmap)
{
    Layer *layer = m_store.edit(id);
    if (!layer)
        return Error(NoSuchObject);
    overwrite(*m_store.page(m_store.pageOf(id)), *layer, at, bitmap);
    return {};
}

using EngineError::NoSuchObject;

QSize CQXImageManager::GetZoomedSize(PageId id, Zoom zoom) const
{
    const Page *page = m_store.page(id);
    return page ? zoomedSize(page->size, zoom) : QSize();
}

Result<QImage> CQXImageManager::GetViewImage3(PageId id, const ViewRequest &request) const
{
    const PageSnapshot page = Snapshot(id);
    if (!page)
        return Error(NoSuchObject);
    if (request.zoom == 0)
        return ErrorCode::BadArgument;
    if (!request.source.intersects(QRect(QPoint(), zoomedSize(page->size, request.zoom))))
        return Error(EngineError::EmptyArea);
    // With no visible layer there is nothing to show, except when the mask is to be displayed in
    // gray.
    if (std::ranges::none_of(page->layers, [](const LayerRef &layer) { return layer->visible; }) &&
        request.maskDisplay != MaskDisplay::Gray)
        return Error(EngineError::NothingVisible);
    return viewImage(m_cache, *page, request, m_settings.view);
}

Result<> CQXImageManager::DrawViewImage3(QPainter &painter, QPoint at, PageId page, const ViewRequest &request) const
{
    const auto image = GetViewImage3(page, request);
    if (!image)
        return image.error();
    painter.drawImage(at, *image);
    return {};
}

QImage CQXImageManager::PageThumbnail(const PageSnapshot &page, QSize box, ChannelFlags shown) const
{
    if (!page)
        return {};
    // A page that still has a loader is drawn from the loader's glance, without loading its body.
    if (const auto loader = page->loader)
        return thumbnail(loader->glance(), page->size, box, m_settings.view, shown);
    return thumbnail(m_cache, pageSource(*page), box, m_settings.view, shown);
}

QImage CQXImageManager::GetLayerThumbNail(LayerId id, QSize box) const
{
    const PageSnapshot page = Snapshot(m_store.pageOf(id));
    const Layer *layer = page ? page->find(id) : nullptr;
    if (!layer)
        return {};
    if (layer->isMask())
        return thumbnail(m_cache, maskSource(*page, *layer), box, m_settings.view);
    return thumbnail(m_cache, layerSource(*page, *layer), box, m_settings.view);
}

} // namespace engine
