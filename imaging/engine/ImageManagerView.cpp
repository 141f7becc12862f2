/*
 * Renders a page at a given zoom as an image or straight into a painter, and makes thumbnails of
 * pages and of single layers. The view and the layer thumbnail take a snapshot first, so they draw
 * from one state of the page. The cache and the view settings of the manager are shared by them.
 */
#include "imaging/engine/ImageManager.h"

#include <QPainter>

namespace engine {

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
    // The checks go from the request to the content: a zoom of 0 is refused before it is used to
    // size the page.
    if (request.zoom == 0)
        return ErrorCode::BadArgument;
    if (!request.source.intersects(QRect(QPoint(), zoomedSize(page->size, request.zoom))))
        return Error(EngineError::EmptyArea);
    if (std::ranges::none_of(page->layers, [](const LayerRef &layer) { return layer->visible; }) &&
        request.maskDisplay != MaskDisplay::Gray)
        return Error(EngineError::NothingVisible);
    return viewImage(m_cache, *page, request, m_settings.view);
}

Result<> CQXImageManager::DrawViewImage3(QPainter &painter, QPoint at, PageId page, const ViewRequest &request) const
{
    // Nothing is painted when the view fails; the error goes back to the caller.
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
    // Masks and layers differ in their source alone, so the thumbnail of a mask shows its amounts.
    if (layer->isMask())
        return thumbnail(m_cache, maskSource(*page, *layer), box, m_settings.view);
    return thumbnail(m_cache, layerSource(*page, *layer), box, m_settings.view);
}

} // namespace engine
