/*
 * Checks in open() that a layer may be written and loads its page, then lets change() compute the
 * new pixels on a copy of the layer and hand them to the store in one step.
 */
#include "imaging/engine/PixelWriter.h"

#include "imaging/engine/ImageManager.h"

namespace engine {

using EngineError::NoSuchObject;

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

Result<> PixelWriter::change(const QRect &area, const std::function<QImage(const QRect &)> &make,
                             const Progress &progress)
{
    ImageStore &store = m_images->m_store;
    const Layer *old = store.layer(m_layer);
    if (!old)
        return Error(NoSuchObject);
    // The work goes on in this copy, and store.edit() is called only after it succeeds, so a
    // cancelled change leaves neither new pixels nor a new serial behind.
    Layer changed = *old;
    const bool isSelection = old->isMask() && old->mask == MaskKind::Selection;
    if (!changePixels(*store.page(store.pageOf(m_layer)), changed, area, !isSelection, make, progress))
        return ErrorCode::Cancelled; // the layer never saw any of it
    store.edit(m_layer)->pixels = changed.pixels;
    return {};
}

} // namespace engine
