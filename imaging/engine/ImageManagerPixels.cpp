#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"

#include <cstring>

namespace engine {

using EngineError::NoSuchObject;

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

} // namespace engine
