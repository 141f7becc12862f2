/*
 * Runs a pixel filter on one layer or mask and stores the result. applyFilter loads the page,
 * checks a snapshot of it with canFilter, and does the work on a copy of the layer: makeRoom
 * widens it, filteredArea limits it, the filter's prepare makes a job, and runFilter runs that
 * job. The stored layer is edited last, so an error on the way leaves it as it was.
 */
#include "imaging/engine/FilterElement.h"

#include "imaging/engine/Attended.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"

namespace engine {

Result<> canFilter(const FilterElement &filter, const Page &page, const Layer &layer)
{
    if (layer.kind == LayerKind::Text)
        return Error(EngineError::FilterText);
    if (layer.locked || layer.pixels.isNull())
        return Error(EngineError::FilterNothing);
    // On a page without layers, a mask is the one thing that can be filtered.
    if (!layer.isMask() && !page.hasLayers())
        return Error(EngineError::FilterColorMode);
    if (filter.works != FilterDepth::Any && (layer.isMask() || page.content != Content::Color))
        return Error(EngineError::FilterColorMode);
    if (filter.works == FilterDepth::ColorOf8Bits && page.depth != 8)
        return Error(EngineError::FilterDepth);
    // Empty when, for example, the selection lies wholly beside the layer.
    if (filteredArea(page, layer).isEmpty())
        return Error(EngineError::FilterNothing);
    return {};
}

void makeRoom(const Page &page, Layer &layer, int by)
{
    // A mask ends with its layer, and would not hide what spreads beyond it.
    if (layer.isMask() || page.maskOf(layer.id))
        return;
    // The page clips the growth, not the layer: united with old, parts that already lie off the
    // page survive. On a page of 100 x 100, a layer of 20 x 20 at (10, 10) with by = 15 gets (0,
    // 0) with 45 x 45.
    const QRect old = layer.placement(), room = old | (old.adjusted(-by, -by, by, by) & page.rect());
    if (room != old)
        cover(layer, room);
}

QRect filteredArea(const Page &page, const Layer &layer)
{
    const QRect whole = layer.pixels.rect();
    // The selection does not limit a filter that works on the selection mask itself.
    if (!page.selected || (layer.isMask() && layer.mask == MaskKind::Selection))
        return whole;
    // With page.selected set, the first mask must be the selection.
    const Layer &mask = *page.masks.first();
    // Any value below 255 counts as at least partly selected. The bounds go from the mask to the
    // page and then to the layer: with the mask at (0, 0) and the layer at (30, 10), bounds that
    // start at (50, 40) start at (20, 30) on the layer.
    return mask.pixels.boundsOf([](quint64 v) { return v < 255; }).translated(mask.offset - layer.offset) & whole;
}

QImage filteredPart(const FilterJob &job, const Tiles &pixels, const QRect &part)
{
    const QRect around = part.adjusted(-job.reach, -job.reach, job.reach, job.reach) & pixels.rect();
    const QImage made = job.run(pixels.image(around), around.topLeft());
    // Cuts the margin off again. For a part at (128, 0) and a reach of 5, around starts at (123,
    // 0) and the copy at (5, 0) of it.
    return around == part ? made : made.copy(part.translated(-around.topLeft()));
}

bool runFilter(const FilterJob &job, const Page &page, Layer &layer, const QRect &area, const Progress &progress)
{
    // Kept from before the change: a job with reach reads neighbouring pixels, which must not be
    // filtered already.
    const Tiles source = layer.pixels;
    // Working on the spot leaves no old pixels to blend with, so no selection may be set and all
    // channels must be active.
    if (job.inPlace && !page.selected && page.content == Content::Color && page.activeChannels == AllChannels) {
        // Rows lie a full tile apart, even where the part is narrower.
        const int stride = Tiles::Side * bytesPerPixel(source.type());
        const auto change = [&](const QRect &part, uchar *bits) {
            QImage pixels(bits, part.width(), part.height(), stride, imageFormat(source.type()));
            job.inPlace(pixels);
        };
        return layer.pixels.edit(area, change, progress);
    }
    const bool selectedOnly = !layer.isMask() || layer.mask != MaskKind::Selection;
    // The job runs once over the whole layer, and changePixels then only cuts its parts from the
    // result. A null image counts as stopped.
    if (job.reach == FilterJob::Everywhere) {
        const QImage whole = job.run(source.image(), {});
        return !whole.isNull() && changePixels(
                                      page, layer, area, selectedOnly,
                                      [&](const QRect &part) { return whole.copy(part); }, {}, pixels::Opacity::Stays);
    }
    return changePixels(
        page, layer, area, selectedOnly, [&](const QRect &part) { return filteredPart(job, source, part); }, progress,
        pixels::Opacity::Stays);
}

Result<> applyFilter(CQXImageManager &images, const FilterElement &filter, const ParamSet &params, LayerId target,
                     const Progress &progress)
{
    const PageId id = images.GetParentPage(target);
    if (auto loaded = images.LoadPageBody(id, progress); !loaded)
        return loaded;
    const PageSnapshot page = images.Snapshot(id);
    const Layer *layer = page ? page->find(target) : nullptr;
    if (!layer)
        return Error(EngineError::NoSuchObject);
    if (auto fits = canFilter(filter, *page, *layer); !fits)
        return fits;
    const auto made = attended(progress,
                               [page, target, filter, values = ParamValues(filter.params, params),
                                paint = images.settings().paint,
                                listened = bool(progress)](const Attendance &attendance) -> Result<Layer> {
                                   const Progress goOn = listened ? Progress(attendance) : Progress();
                                   const Layer &old = *page->find(target);
                                   Layer changed = old;
                                   if (filter.spread)
                                       makeRoom(*page, changed, filter.spread(values));
                                   const QRect area = filteredArea(*page, changed);
                                   // FilterSource holds only a reference, so the pixels need a
                                   // name that outlives the call of prepare.
                                   const Tiles source = changed.pixels;
                                   const auto job = filter.prepare(values, {source, area, paint, goOn});
                                   if (!job)
                                       return job.error();
                                   // runFilter answers false for both causes; whether the work is
                                   // still wanted tells them apart.
                                   if (!runFilter(*job, *page, changed, area, goOn))
                                       return attendance.isWanted() ? ErrorCode::Memory : ErrorCode::Cancelled;
                                   // A filter without effect gives back the old layer, without the
                                   // room that was made for it.
                                   return changed.pixels == source ? old : changed;
                               });
    if (!made)
        return made.error();
    if (made->pixels.differing(layer->pixels).isEmpty())
        return {}; // nothing to undo
    Layer *changed = images.store().edit(target);
    if (!changed)
        return Error(EngineError::NoSuchObject); // closed meanwhile
    // Pixels and offset belong together, because makeRoom may have extended the layer to the left
    // or upwards.
    changed->pixels = made->pixels;
    changed->offset = made->offset;
    return {};
}

} // namespace engine
