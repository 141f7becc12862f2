#include "imaging/engine/FilterPreview.h"

#include "imaging/engine/HalvedPage.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace engine {

// So many pixels are done at once, whatever the filter.
static constexpr qint64 atOnce = 200'000;

Result<std::unique_ptr<FilterPreview>> FilterPreview::begin(CQXImageManager &images, const FilterElement &filter,
                                                            const ParamSet &params, LayerId target)
{
    const PageId id = images.GetParentPage(target);
    if (auto loaded = images.LoadPageBody(id); !loaded)
        return loaded.error();
    PageRef page(new Page(*images.Snapshot(id)));
    if (const auto floating = page->floating) { // applying fixes it first
        if (floating->layer->id == target)
            target = floating->owner;
        settleFloating(*page);
    }
    const Layer *layer = std::as_const(page)->find(target);
    if (!layer)
        return Error(EngineError::NoSuchObject);
    if (auto fits = canFilter(filter, *std::as_const(page), *layer); !fits)
        return fits.error();
    if (filter.spread) // as far as any value may need
        makeRoom(*std::as_const(page), *page->writable(target), std::max(page->size.width(), page->size.height()));
    std::unique_ptr<FilterPreview> preview(new FilterPreview);
    preview->m_filter = filter;
    preview->m_target = target;
    preview->m_paint = images.settings().paint;
    preview->m_background = images.settings().background;
    preview->m_levels[1].page = page;
    if (auto set = preview->setParams(params); !set)
        return set.error();
    return preview;
}

FilterPreview::~FilterPreview()
{
    *m_alive = false;
    if (m_outdated)
        *m_outdated = true;
}

Result<> FilterPreview::setParams(const ParamSet &params)
{
    // Whether it can run does not depend on the pixels.
    const Tiles one({1, 1}, PixelType::Rgba8);
    const auto job = m_filter.prepare(ParamValues(m_filter.params, params), {one, one.rect(), m_paint, m_background});
    if (!job)
        return job.error();
    if (m_outdated)
        *m_outdated = true;
    m_outdated = std::make_shared<std::atomic<bool>>(false);
    m_params = params;
    m_whole = job->reach == FilterJob::Everywhere;
    m_making = m_right = false;
    m_ready = 0;
    for (auto &[number, level] : m_levels) {
        level.job.reset();
        level.asked.clear();
        level.missing = 0;
        level.preparing = false;
    }
    makeVisible();
    return {};
}

void FilterPreview::request(const QRect &onPage, Zoom zoom)
{
    m_first = levelFor(zoom);
    m_finest = m_filter.shrinks ? m_first : 1;
    m_levels[m_first].wanted = m_levels[m_finest].wanted = onPage;
    makeVisible();
}

void FilterPreview::makeVisible()
{
    if (!m_finest)
        return;
    if (m_whole)
        return makeWhole();
    if (m_first != m_finest && !m_right) {
        makeBlocks(m_first);
        if (const Level &first = m_levels[m_first]; !first.job || first.missing)
            return;
    }
    makeBlocks(m_finest);
}

void FilterPreview::onWorker(std::function<std::function<void()>()> work)
{
    ++m_running;
    QThreadPool::globalInstance()->start([this, alive = m_alive, work = std::move(work)] {
        QMetaObject::invokeMethod(QCoreApplication::instance(), [this, alive, then = work()] {
            if (!*alive)
                return;
            --m_running;
            then();
            if (m_whole)
                makeWhole();
        });
    });
}

void FilterPreview::prepare(int number)
{
    Level &level = m_levels[number];
    if (std::exchange(level.preparing, true))
        return;
    int from = number;
    while (!m_levels[from].page)
        --from;
    onWorker([=, this, page = m_levels[from].page, fullSize = m_levels[1].page, filter = m_filter, params = m_params,
              target = m_target, paint = m_paint, background = m_background,
              outdated = m_outdated]() -> std::function<void()> {
        QList<PageRef> pages{page};
        for (int i = from; i < number; ++i)
            pages.append(halvedPage(*pages.constLast(), target));
        const Page &here = *std::as_const(pages).last();
        const Layer &layer = *here.find(target);
        const QRect area = filteredArea(here, layer);
        const Layer &whole = *fullSize->find(target);
        const FilterSource measured{whole.pixels, filteredArea(*fullSize, whole)};
        auto job = filter.prepare(ParamValues(filter.params, params),
                                  {layer.pixels, area, paint, background, [outdated](int) { return !*outdated; },
                                   1.0 / (1 << (number - 1)), &measured});
        return [=, this] {
            for (int i = from; i <= number; ++i) {
                Level &made = m_levels[i];
                if (!made.page)
                    made.page = pages.at(i - from);
            }
            if (outdated != m_outdated || !job)
                return;
            Level &ready = m_levels[number];
            ready.job = std::make_shared<FilterJob>(*job);
            ready.area = area;
            ready.preparing = false;
            if (!ready.made.page)
                ready.made = {ready.page, number};
            if (!m_whole)
                makeVisible();
        };
    });
}

void FilterPreview::show(const Level &level, const QRect &onLayer)
{
    const Layer &layer = *level.page->find(m_target);
    const int scale = 1 << (level.made.level - 1);
    QRect changed = onLayer.translated(layer.offset);
    if (std::exchange(m_shown, &level.made) != &level.made)
        changed = level.page->rect();
    emit blockReady({changed.topLeft() * scale, changed.size() * scale});
}

void FilterPreview::makeBlocks(int number)
{
    Level &level = m_levels[number];
    if (!level.job)
        return prepare(number);
    const int scale = 1 << (number - 1);
    const PageRef page = level.page;
    const Layer &layer = *page->find(m_target);
    const QRect wanted(level.wanted.left() / scale, level.wanted.top() / scale, level.wanted.width() / scale + 2,
                       level.wanted.height() / scale + 2);
    const QRect blocks = layer.pixels.tilesAt(wanted.translated(-layer.offset) & level.area);
    for (int row = blocks.top(); row <= blocks.bottom(); ++row) {
        for (int column = blocks.left(); column <= blocks.right(); ++column) {
            const int block = row * layer.pixels.columns() + column;
            if (level.asked.contains(block))
                continue;
            level.asked.insert(block);
            ++level.missing;
            const QRect part = layer.pixels.tileRect(column, row) & level.area;
            onWorker([=, this, job = level.job, target = m_target, outdated = m_outdated]() -> std::function<void()> {
                if (*outdated)
                    return [] {};
                Layer changed = *page->find(target);
                runFilter(*job, *page, changed, part);
                return [=, this, pixels = changed.pixels] {
                    if (outdated != m_outdated)
                        return;
                    Level &done = m_levels[number];
                    --done.missing;
                    done.made.page->writable(target)->pixels.share(column, row, pixels);
                    // Another size gives way when this one is whole: nothing flickers while the user zooms.
                    if (!m_shown || m_shown == &done.made || !done.missing)
                        show(done, part);
                    if (done.missing)
                        return;
                    m_right |= number == m_finest;
                    makeVisible();
                };
            });
        }
    }
}

void FilterPreview::makeWhole()
{
    if (m_making || !m_finest || (m_ready && m_ready <= m_finest))
        return;
    if (m_ready && m_running) // finer forms wait until work that is outdated has ended
        return;
    int number = std::max(m_finest, m_ready - 2);
    if (!m_ready) {
        const QSize size = std::as_const(m_levels[1].page)->size;
        while (number < 8 && qint64(size.width()) * size.height() >> (2 * (number - 1)) > atOnce)
            ++number;
    }
    Level &level = m_levels[number];
    if (!level.job)
        return prepare(number);
    m_making = true;
    onWorker([=, this, page = level.page, job = level.job, area = level.area, target = m_target,
              outdated = m_outdated]() -> std::function<void()> {
        Layer changed = *page->find(target);
        const bool whole = runFilter(*job, *page, changed, area, [outdated](int) { return !*outdated; });
        return [=, this] {
            if (outdated != m_outdated)
                return;
            m_making = false;
            m_ready = number;
            if (!whole)
                return;
            Level &done = m_levels[number];
            done.made.page->writable(target)->pixels = changed.pixels;
            show(done, area);
        };
    });
}

} // namespace engine
