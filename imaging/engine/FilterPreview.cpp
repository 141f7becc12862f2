/*
 * Shows a filter's effect on reduced copies of a page while workers compute it. setParams and
 * request lead to makeVisible, which calls makeBlocks, or makeWhole for filters that need the
 * whole picture; both go through prepare until their level has a job. onWorker computes on the
 * thread pool and hands the answer to the application's thread, where the levels and counters are
 * changed without locks, so callers belong on that thread too. Each set of parameters has its own
 * m_outdated flag, by which late answers are recognised and dropped. Finished parts are announced
 * with blockReady.
 */
#include "imaging/engine/FilterPreview.h"

#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/Pixels.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace engine {

namespace {

// Decides how four pixels become one: a plain average, one weighted by opacity, or a pick for
// palette indices.
enum class Kind { Opaque, Transparent, Mask, Index };

// Colours count as much as they cover.
template <class T>
void averageByOpacity(const T *upper, const T *lower, T *to, int count)
{
    // Pixels have four channels with opacity last. One pixel of colour 200 and opacity 255 beside
    // three of opacity 0 gives colour 200 and opacity 64; a plain average would darken the colour
    // towards that of the invisible pixels.
    for (int i = 0; i < count; ++i, upper += 8, lower += 8, to += 4) {
        const T *const from[] = {upper, upper + 4, lower, lower + 4};
        // 64 bits, since four products of 16-bit values do not fit into 32.
        const quint64 all = quint64(from[0][3]) + from[1][3] + from[2][3] + from[3][3];
        for (int c = 0; c < 3; ++c) {
            quint64 sum = 0;
            for (const T *pixel : from)
                sum += quint64(pixel[c]) * pixel[3];
            // Where nothing covers, there is no weight to divide by.
            to[c] = all ? T((sum + all / 2) / all) : T(0);
        }
        to[3] = T((all + 2) / 4);
    }
}

void halveRow(Kind kind, PixelType type, const uchar *upper, const uchar *lower, uchar *to, int count)
{
    if (kind == Kind::Index) // no numbers between two colours of a palette
        for (int i = 0; i < count; ++i)
            to[i] = upper[2 * i];
    else if (kind != Kind::Transparent)
        pixels::halveRow(type, upper, lower, to, count);
    else if (type == PixelType::Rgba16)
        averageByOpacity(reinterpret_cast<const quint16 *>(upper), reinterpret_cast<const quint16 *>(lower),
                         reinterpret_cast<quint16 *>(to), count);
    else
        averageByOpacity(upper, lower, to, count);
}

// phase: 1 where the first pixel is the second of its pair.
Tiles halved(const Tiles &from, QPoint phase, quint64 outside, Kind kind)
{
    // Pairs follow the page's grid, not the layer's edge. A layer 5 wide with phase 1 has its
    // pixels in the pairs (-1, 0), (1, 2) and (3, 4), which makes (5 + 1 + 1) / 2 = 3.
    const QSize size((from.size().width() + phase.x() + 1) / 2, (from.size().height() + phase.y() + 1) / 2);
    Tiles result(size, from.type(), outside);
    QRect filled; // most layers are small things on a large nothing
    // Tiles that hold nothing but the outside value are left out, as the result is already filled
    // with it.
    for (int row = 0; row < from.rows(); ++row)
        for (int column = 0; column < from.columns(); ++column)
            if (from.bits(column, row) || from.value(column, row) != outside)
                filled |= from.tileRect(column, row);
    if (filled.isEmpty())
        return result;
    // Pixel x goes to (x + phase) / 2, corners included: with phase 1, columns 64 to 127 meet 32
    // to 64.
    const QRect met(QPoint((filled.left() + phase.x()) / 2, (filled.top() + phase.y()) / 2),
                    QPoint((filled.right() + phase.x()) / 2, (filled.bottom() + phase.y()) / 2));
    const int pixel = bytesPerPixel(from.type());
    result.edit(met, [&](const QRect &part, uchar *bits) {
        const qsizetype stride = qsizetype(part.width()) * 2 * pixel;
        // Two source rows in one buffer, made of 64-bit words so that it is aligned for 16-bit
        // channels as well.
        std::vector<quint64> room((2 * stride + 7) / 8);
        auto *upper = reinterpret_cast<uchar *>(room.data()), *lower = upper + stride;
        // Where these two rows lie in the source. With phase 1 they can start at -1, and read
        // fills what lies beyond with the outside value.
        QRect rows(part.left() * 2 - phase.x(), part.top() * 2 - phase.y(), part.width() * 2, 2);
        for (int y = 0; y < part.height(); ++y, rows.translate(0, 2), bits += Tiles::Side * pixel) {
            from.read(rows, upper, stride, outside);
            if (kind == Kind::Opaque) { // it goes on where the page ends
                // The last pair is half outside, so its second pixel repeats the first; otherwise
                // the edge would fade into the outside value. The column comes before the row
                // below, so that the copied row already has a right corner.
                if (rows.right() == from.size().width())
                    std::copy_n(lower - 2 * pixel, pixel, lower - pixel),
                        std::copy_n(lower + stride - 2 * pixel, pixel, lower + stride - pixel);
                if (rows.bottom() == from.size().height())
                    std::copy_n(upper, stride, lower);
            }
            halveRow(kind, from.type(), upper, lower, bits, part.width());
        }
    });
    result.simplify(met);
    return result;
}

void halve(Layer &layer, const Page &page)
{
    // Also holds left of the page: offset -3 has phase 1 and becomes -2, because the first pixel
    // is the second of the pair (-4, -3). Dividing by 2 would give -1.
    const QPoint phase(layer.offset.x() & 1, layer.offset.y() & 1);
    // The mask comes first, as a mask is averaged on pages of any kind, also on those without
    // layers.
    const Kind kind = layer.isMask()      ? Kind::Mask
                      : !page.hasLayers() ? Kind::Index
                      : layer.background  ? Kind::Opaque
                                          : Kind::Transparent;
    layer.pixels = halved(layer.pixels, phase, layer.isMask() ? layer.newArea() : 0, kind);
    layer.offset = {layer.offset.x() >> 1, layer.offset.y() >> 1}; // down, also left of the page
}

} // namespace

// At half its size, for pictures that need not be exact: what is seen of a page, and the layer or mask that is being
// changed. It keeps the ids.
static PageRef halvedPage(const Page &page, LayerId changed)
{
    PageRef half(new Page(page));
    // Rounded up, so an odd last column or row keeps a pixel: 101 becomes 51.
    half->size = {(page.size.width() + 1) / 2, (page.size.height() + 1) / 2};
    // Half the pixels on the same length keep the page's physical size.
    half->pxPerMeter = page.pxPerMeter / 2;
    half->stored.reset();
    half->floating.reset();
    for (LayerRef &layer : half->layers) {
        // Layers that are not seen lose their pixels but stay in the list, which saves the work of
        // halving them.
        if (layer->visible || layer->id == changed)
            halve(*layer, page);
        else
            layer->pixels = {};
    }
    for (LayerRef &mask : half->masks) {
        const bool counts = mask->mask == MaskKind::Selection ? page.selected : mask->inUse;
        if (counts || mask->id == changed || mask->id == page.target)
            halve(*mask, page);
        else
            mask->pixels = {};
    }
    return half;
}

// So many pixels are done at once, whatever the filter.
static constexpr qint64 atOnce = 200'000;

Result<std::unique_ptr<FilterPreview>> FilterPreview::begin(CQXImageManager &images, const FilterElement &filter,
                                                            const ParamSet &params, LayerId target)
{
    const PageId id = images.GetParentPage(target);
    if (auto loaded = images.LoadPageBody(id); !loaded)
        return loaded.error();
    // A copy of the preview's own: settling the floating layer and making room must not reach the
    // document.
    PageRef page(new Page(*images.Snapshot(id)));
    if (const auto floating = page->floating) { // applying fixes it first
        // Settling merges the floating layer into its owner, so a target that floats is replaced
        // by the owner while floating is still known.
        if (floating->layer->id == target)
            target = floating->owner;
        settleFloating(*page);
    }
    const Layer *layer = std::as_const(page)->find(target);
    if (!layer)
        return Error(EngineError::NoSuchObject);
    if (auto fits = canFilter(filter, *std::as_const(page), *layer); !fits)
        return fits.error();
    // The page is made once and serves all later parameters, so the room cannot follow the spread
    // of the first ones.
    if (filter.spread) // as far as any value may need
        makeRoom(*std::as_const(page), *page->writable(target), std::max(page->size.width(), page->size.height()));
    std::unique_ptr<FilterPreview> preview(new FilterPreview);
    preview->m_filter = filter;
    preview->m_target = target;
    preview->m_paint = images.settings().paint;
    preview->m_levels[1].page = page;
    // Nothing is computed yet, as no view has made a request; this finds parameters that the
    // filter refuses.
    if (auto set = preview->setParams(params); !set)
        return set.error();
    return preview;
}

FilterPreview::~FilterPreview()
{
    *m_alive = false;
    // Still null if the first setParams failed.
    if (m_outdated)
        *m_outdated = true;
}

Result<> FilterPreview::setParams(const ParamSet &params)
{
    // Whether it can run does not depend on the pixels.
    const Tiles one({1, 1}, PixelType::Rgba8);
    // A trial on a single pixel. If it fails, nothing has been touched and the preview goes on
    // with its former parameters.
    const auto job = m_filter.prepare(ParamValues(m_filter.params, params), {one, one.rect(), m_paint});
    if (!job)
        return job.error();
    if (m_outdated)
        *m_outdated = true;
    // A new flag instead of a reset one: workers still hold the old one, and answers compare the
    // pointers to see whether they are late.
    m_outdated = std::make_shared<std::atomic<bool>>(false);
    m_params = params;
    m_whole = job->reach == FilterJob::Everywhere;
    m_making = m_right = false;
    m_ready = 0;
    // Pages and finished pictures stay, but every block has to be asked for again. Clearing
    // preparing lets a new prepare start while an outdated one still runs.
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
    // A filter that looks different on a smaller copy must end at full size, whatever the zoom.
    m_finest = m_filter.shrinks ? m_first : 1;
    m_levels[m_first].wanted = m_levels[m_finest].wanted = onPage;
    makeVisible();
}

void FilterPreview::makeVisible()
{
    // Zero until the first request.
    if (!m_finest)
        return;
    if (m_whole)
        return makeWhole();
    // The coarse level goes first, and the finest starts when no coarse block is missing. Once the
    // finest has been completed with these parameters, the coarse step is skipped.
    if (m_first != m_finest && !m_right) {
        makeBlocks(m_first);
        // Without a job, prepare is still at work, and its answer comes back to makeVisible.
        if (const Level &first = m_levels[m_first]; !first.job || first.missing)
            return;
    }
    makeBlocks(m_finest);
}

void FilterPreview::onWorker(std::function<std::function<void()>()> work)
{
    ++m_running;
    QThreadPool::globalInstance()->start([this, alive = m_alive, work = std::move(work)] {
        // work() runs here on the worker, while the capture is built; only the function that it
        // returns is sent to the application's thread.
        QMetaObject::invokeMethod(QCoreApplication::instance(), [this, alive, then = work()] {
            // Must come before any use of the preview, which may be gone by now.
            if (!*alive)
                return;
            --m_running;
            then();
            // makeWhole may have been waiting for m_running to reach 0, so each answer gives it
            // another try, outdated ones included.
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
    // Looks for the nearest finer level that has a page. Level 1 got one in begin, so the search
    // ends there at the latest.
    int from = number;
    while (!m_levels[from].page)
        --from;
    // The worker gets copies of all it needs, as members may change meanwhile.
    onWorker([=, this, page = m_levels[from].page, fullSize = m_levels[1].page, filter = m_filter, params = m_params,
              target = m_target, paint = m_paint, outdated = m_outdated]() -> std::function<void()> {
        QList<PageRef> pages{page};
        for (int i = from; i < number; ++i)
            pages.append(halvedPage(*pages.constLast(), target));
        const Page &here = *std::as_const(pages).last();
        const Layer &layer = *here.find(target);
        const QRect area = filteredArea(here, layer);
        const Layer &whole = *fullSize->find(target);
        const FilterSource measured{whole.pixels, filteredArea(*fullSize, whole)};
        // The scale is 1 at level 1 and 0.25 at level 3.
        auto job = filter.prepare(
            ParamValues(filter.params, params),
            {layer.pixels, area, paint, [outdated](int) { return !*outdated; }, 1.0 / (1 << (number - 1)), &measured});
        return [=, this] {
            // Reduced pages do not depend on the parameters, so they are kept even if the job is
            // outdated. One that another answer has already put there stays.
            for (int i = from; i <= number; ++i) {
                Level &made = m_levels[i];
                if (!made.page)
                    made.page = pages.at(i - from);
            }
            // If the filter refused, preparing stays set, and this level is not tried again before
            // the next setParams.
            if (outdated != m_outdated || !job)
                return;
            Level &ready = m_levels[number];
            ready.job = std::make_shared<FilterJob>(*job);
            ready.area = area;
            ready.preparing = false;
            // Starts as the unfiltered page, which shows where blocks are not ready. With later
            // parameters the former picture stays until new blocks replace it.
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
    // When another level takes over, the whole page has to be drawn anew, not just the new part.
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
    // Dividing drops fractions at both ends, which the 2 makes up for. At scale 4, columns 7 to 16
    // become 1 to 4, which cover 4 to 19.
    const QRect wanted(level.wanted.left() / scale, level.wanted.top() / scale, level.wanted.width() / scale + 2,
                       level.wanted.height() / scale + 2);
    const QRect blocks = layer.pixels.tilesAt(wanted.translated(-layer.offset) & level.area);
    for (int row = blocks.top(); row <= blocks.bottom(); ++row) {
        for (int column = blocks.left(); column <= blocks.right(); ++column) {
            const int block = row * layer.pixels.columns() + column;
            if (level.asked.contains(block))
                continue;
            // Marked when asked for, not when done, so repeated requests do not start a block
            // twice.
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
                    // Takes over this one tile; the rest of the worker's layer is unfiltered and
                    // would undo other finished blocks.
                    done.made.page->writable(target)->pixels.share(column, row, pixels);
                    // Another size gives way when this one is whole: nothing flickers while the user zooms.
                    if (!m_shown || m_shown == &done.made || !done.missing)
                        show(done, part);
                    if (done.missing)
                        return;
                    m_right |= number == m_finest;
                    // Goes on from the coarse level to the finest.
                    makeVisible();
                };
            });
        }
    }
}

void FilterPreview::makeWhole()
{
    // One run at a time, and none once the finest level, or a finer one from an earlier zoom, is
    // there.
    if (m_making || !m_finest || (m_ready && m_ready <= m_finest))
        return;
    if (m_ready && m_running) // finer forms wait until work that is outdated has ended
        return;
    // Each further run is two levels finer, with up to 16 times the pixels: from 4 to 2, then to
    // 1.
    int number = std::max(m_finest, m_ready - 2);
    if (!m_ready) {
        const QSize size = std::as_const(m_levels[1].page)->size;
        // Starts small enough to be quick. A page of 4000 x 3000 has 750,000 pixels at level 3 and
        // 187,500 at level 4, so it starts at 4.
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
            // Also set when the run failed, so that the same level is not tried again and again.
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
