#include "imaging/engine/FilterElement.h"

#include "imaging/engine/ImageManager.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace engine {

Result<> canFilter(const FilterElement &filter, const Page &page, const Layer &layer)
{
    if (layer.kind == LayerKind::Text)
        return Error(EngineError::FilterText);
    if (layer.locked || layer.pixels.isNull())
        return Error(EngineError::FilterNothing);
    if (!layer.isMask() && !page.hasLayers())
        return Error(EngineError::FilterColorMode);
    if (filter.works == FilterDepth::ColorOf8Bits) {
        if (layer.isMask() || page.content != Content::Color)
            return Error(EngineError::FilterColorMode);
        if (page.depth != 8)
            return Error(EngineError::FilterDepth);
    }
    if (filteredArea(page, layer).isEmpty())
        return Error(EngineError::FilterNothing);
    return {};
}

QRect filteredArea(const Page &page, const Layer &layer)
{
    const QRect whole = layer.pixels.rect();
    if (!page.selected || (layer.isMask() && layer.mask == MaskKind::Selection))
        return whole;
    const Layer &mask = *page.masks.first();
    return mask.pixels.boundsOf([](quint64 v) { return v < 255; }).translated(mask.offset - layer.offset) & whole;
}

QImage filteredPart(const FilterJob &job, const Tiles &pixels, const QRect &part)
{
    const QRect around = part.adjusted(-job.reach, -job.reach, job.reach, job.reach) & pixels.rect();
    const QImage made = job.run(pixels.image(around), around.topLeft());
    return around == part ? made : made.copy(part.translated(-around.topLeft()));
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
    const Tiles source = layer->pixels;
    const QRect area = filteredArea(*page, *layer);
    auto job = filter.prepare(ParamValues(filter.params, params),
                              {source, area, images.settings().paint, images.settings().background, progress});
    if (!job)
        return job.error();
    auto writer = PixelWriter::open(images, target);
    if (!writer)
        return writer.error();
    if (job->inPlace && !page->selected && page->content == Content::Color && page->activeChannels == AllChannels) {
        Tiles changed = source;
        const int stride = Tiles::Side * bytesPerPixel(changed.type());
        const auto change = [&](const QRect &part, uchar *bits) {
            QImage pixels(bits, part.width(), part.height(), stride, imageFormat(changed.type()));
            job->inPlace(pixels);
        };
        if (!changed.edit(area, change, progress))
            return ErrorCode::Cancelled;
        images.store().edit(target)->pixels = changed;
        return {};
    }
    if (job->reach == FilterJob::Everywhere) {
        const QImage whole = job->run(source.image(), {});
        if (whole.isNull())
            return ErrorCode::Cancelled;
        return writer->change(area, [&](const QRect &part) { return whole.copy(part); });
    }
    return writer->change(
        area, [&](const QRect &part) { return filteredPart(*job, source, part); }, progress);
}

Result<FilterPreview *> FilterPreview::begin(CQXImageManager &images, const FilterElement &filter,
                                             const ParamSet &params, LayerId target, QObject *parent)
{
    const PageId id = images.GetParentPage(target);
    if (auto loaded = images.LoadPageBody(id); !loaded)
        return loaded.error();
    const PageSnapshot page = images.Snapshot(id);
    const Layer *layer = page ? page->find(target) : nullptr;
    if (!layer)
        return Error(EngineError::NoSuchObject);
    if (auto fits = canFilter(filter, *page, *layer); !fits)
        return fits.error();
    const QRect area = filteredArea(*page, *layer);
    auto job = filter.prepare(ParamValues(filter.params, params),
                              {layer->pixels, area, images.settings().paint, images.settings().background});
    if (!job)
        return job.error();
    auto *preview = new FilterPreview;
    preview->setParent(parent);
    preview->m_page = page;
    preview->m_layer = target;
    preview->m_job = *job;
    preview->m_area = area;
    preview->m_overlay = {target, layer->pixels};
    return preview;
}

FilterPreview::~FilterPreview()
{
    *m_stopped = true; // workers still running come back to nobody
}

QRect FilterPreview::GetViewLayerBlockArea(const QRect &onPage) const
{
    const Layer *layer = m_page->find(m_layer);
    return layer->pixels.tilesAt(onPage.translated(-layer->offset) & m_area);
}

void FilterPreview::request(const QRect &onPage)
{
    const Layer *layer = m_page->find(m_layer);
    const QRect blocks = GetViewLayerBlockArea(onPage);
    const auto start = [this, layer](const QRect &area) {
        ++m_running;
        QThreadPool::globalInstance()->start([this, area, layer, page = m_page, job = m_job, stopped = m_stopped] {
            if (*stopped)
                return;
            Layer changed = *layer;
            if (job.reach == FilterJob::Everywhere) {
                const QImage whole = job.run(layer->pixels.image(), {});
                changePixels(*page, changed, area, true, [&](const QRect &part) { return whole.copy(part); });
            } else {
                changePixels(*page, changed, area, true,
                             [&](const QRect &part) { return filteredPart(job, layer->pixels, part); });
            }
            const QImage pixels = changed.pixels.image(area);
            QMetaObject::invokeMethod(QCoreApplication::instance(), [this, stopped, area, pixels] {
                if (!*stopped)
                    finished(area, pixels);
            });
        });
    };
    if (m_job.reach == FilterJob::Everywhere) { // one run makes all blocks
        if (m_asked.isEmpty() && !blocks.isEmpty()) {
            m_asked.insert({-1, -1});
            start(m_area);
        }
        return;
    }
    for (int row = blocks.top(); row <= blocks.bottom(); ++row) {
        for (int column = blocks.left(); column <= blocks.right(); ++column) {
            if (m_asked.contains({column, row}))
                continue;
            m_asked.insert({column, row});
            start(layer->pixels.tileRect(column, row) & m_area);
        }
    }
}

void FilterPreview::finished(const QRect &part, const QImage &pixels)
{
    --m_running;
    m_overlay.pixels.write(part.topLeft(), pixels);
    const QRect blocks = m_overlay.pixels.tilesAt(part);
    for (int row = blocks.top(); row <= blocks.bottom(); ++row)
        for (int column = blocks.left(); column <= blocks.right(); ++column)
            m_done.insert({column, row});
    emit blockReady(part.translated(m_page->find(m_layer)->offset));
}

} // namespace engine
