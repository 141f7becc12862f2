// Whole pages in other sizes, places, colours and depths.
#include "imaging/engine/Attended.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/formats/LayeredFormat.h"
#include "imaging/filters/Quantize.h"

#include <cmath>

namespace engine {

using EngineError::NoSuchObject;

// Runs the work on a copy of the page's reference and puts the outcome into the store once the
// work has succeeded, so an error or a cancelled run leaves the stored page as it was. The body is
// loaded first because the work reads pixels. transformPage and both conversions below go through
// here. Their work has to change the Page it is handed and not the one in the store, since
// whatever is done to that one meanwhile is overwritten when the result is assigned.
Result<> CQXImageManager::rework(PageId id, const Progress &progress,
                                 std::function<Result<>(Page &, const Progress &)> work)
{
    if (auto loaded = LoadPageBody(id, progress); !loaded)
        return loaded;
    const auto made = attended(
        progress,
        [page = *m_store.ref(id), work = std::move(work)](const Attendance &attendance) mutable -> Result<PageRef> {
            if (auto done = work(*page, attendance); !done)
                return done.error();
            return page;
        });
    if (!made)
        return made.error();
    // The reference is fetched afresh, as the entry read before the work started need not be there
    // any longer.
    PageRef *page = m_store.ref(id);
    if (!page)
        return Error(NoSuchObject); // closed meanwhile
    *page = *made;
    // Assigning through the reference does not pass through m_store.edit, so the image is reported
    // as edited by hand.
    m_store.edited(m_store.imageOf(id));
    return {};
}

// Shared course of cropping, resizing, turning and mirroring. The sheet gives one layer or mask
// its new pixels and offset; point maps a position on the old page to the new one and carries
// guides, stored data and text along. Both must describe the same movement, or these drift away
// from the pixels. The point function also has to be affine, because a matrix is read off three of
// its values. A rim above 0 asks for masks to be continued past the edge of their layer first.
Result<> CQXImageManager::transformPage(PageId id, QSize size, Sheet sheet, std::function<QPointF(QPointF)> point,
                                        const Progress &progress, int rim)
{
    if (!m_store.page(id))
        return Error(NoSuchObject);
    if (size.isEmpty())
        return ErrorCode::BadArgument;
    // The product is taken in 64 bits, as two int sides could overflow. A page of 40000 by 40000
    // has 1600000000 pixels, more than the 1073741824 allowed, and is refused even if each side is
    // within the largest size.
    if (size.width() > m_settings.largest.width() || size.height() > m_settings.largest.height() ||
        qint64(size.width()) * size.height() > (qint64(1) << 30))
        return ErrorCode::Memory;
    return rework(id, progress, [=](Page &page, const Progress &progress) -> Result<> {
        settleFloating(page);
        // Masks that belong to a layer are continued while that layer still has its old placement.
        // The loop below takes the layers before the masks, so by the time a mask reaches its
        // sheet the placement it depends on has already moved. A mask whose layer is not found
        // gets index -1 and stays as it is.
        for (LayerRef &mask : page.masks)
            if (const int of = rim ? page.layerIndex(std::as_const(mask)->maskOf) : -1; of >= 0)
                continueMask(*mask, std::as_const(page.layers).at(of)->placement(), rim);
        // Progress counts layers and masks together: with three layers and one mask the steps
        // report 25, 50, 75 and 100. A sheet that reports for itself does so within its own share,
        // through partOf.
        const int count = int(page.layers.size() + page.masks.size());
        int done = 0;
        for (QList<LayerRef> *list : {&page.layers, &page.masks}) {
            for (LayerRef &layer : *list) {
                if (auto made = sheet(*layer, partOf(progress, done, count)); !made)
                    return made;
                // Stopping half way is harmless to the document, since the sheets so far have
                // changed the copy that rework throws away on an error.
                if (!progress(100 * ++done / count))
                    return ErrorCode::Cancelled;
            }
        }
        // The old size is still needed for the far ends of the guides.
        const QSize old = page.size;
        page.size = size;
        // Masks of page size must cover exactly the new page, wherever their sheet has put them.
        // They are refitted at their offset, uncovered parts get the mask's own value for new
        // area, and the offset returns to zero.
        for (LayerRef &mask : page.masks) {
            if (!std::as_const(mask)->isOfPageSize())
                continue;
            mask->pixels = mask->pixels.resized(size, mask->offset, mask->newArea());
            mask->offset = {};
        }
        // A guide is carried over by mapping the two points where it meets the edges of the old
        // page. On a page of 700 by 500 turned by 90 degrees, a vertical guide at 12.5 runs from
        // (12.5, 0) to (12.5, 500); these land on (500, 12.5) and (0, 12.5), so it becomes a
        // horizontal guide at 12.5.
        for (Guide &guide : page.guides) {
            const bool level = guide.orientation == Qt::Horizontal;
            const QPointF a = point(level ? QPointF(0, guide.position) : QPointF(guide.position, 0));
            const QPointF b = point(level ? QPointF(old.width(), guide.position)
                                          : QPointF(guide.position, old.height()));
            // After an oblique turn the line is no longer straight up or level. It takes the
            // direction it is closer to, horizontal on a tie, and the mean of its two ends as
            // position.
            const bool nowLevel = std::abs(a.y() - b.y()) <= std::abs(a.x() - b.x());
            guide.orientation = nowLevel ? Qt::Horizontal : Qt::Vertical;
            guide.position = nowLevel ? (a.y() + b.y()) / 2 : (a.x() + b.x()) / 2;
        }
        // A guide exactly on the border stays; one beyond it is dropped, for instance when its
        // part of the page was cropped away.
        page.guides.removeIf([&](const Guide &guide) {
            return guide.position < 0 ||
                   guide.position > (guide.orientation == Qt::Horizontal ? size.height() : size.width());
        });
        // The images of the origin and of the two unit points give the whole matrix. For a scale
        // by 2 these are (0, 0), (2, 0) and (0, 2), which makes a matrix with 2 on its diagonal
        // and no shift.
        const QPointF origin = point({0, 0}), x = point({1, 0}) - origin, y = point({0, 1}) - origin;
        const QTransform way(x.x(), x.y(), y.x(), y.y(), origin.x(), origin.y());
        page.stored = movedAlong(page.stored, way, size);
        for (LayerRef &layer : page.layers)
            if (std::as_const(layer)->text)
                moveText(*layer, way);
        // Cropping can leave the selected area outside the new page, so a selection with nothing
        // in it is cleared away last, when the masks have their final size.
        if (page.selected)
            dropEmptySelection(page);
        return {};
    });
}

// Makes the area, given in page coordinates, the new page. It may reach beyond the old page, which
// is how SetPageCanvasSize enlarges one. Layers of page size are cut or filled up; the others
// merely shift and keep the pixels that now lie outside, so a later, larger canvas shows them
// again.
Result<> CQXImageManager::CropPage(PageId id, const QRect &area, const Progress &progress)
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    // On a page without layers the pixels are palette indices, so new area is filled with the
    // index of the background and not with a colour value.
    const quint64 ground = page->hasLayers() ? pixelOf(page->background, page->pixelType()) : page->backgroundIndex;
    const auto sheet = [=](Layer &layer, const Progress &) -> Result<> {
        if (layer.isOfPageSize()) {
            // An area starting at (30, 20) puts the old pixels at (-30, -20) of the new sheet.
            layer.pixels = layer.pixels.resized(area.size(), layer.offset - area.topLeft(),
                                                layer.isMask() ? layer.newArea() : ground);
            layer.offset = {};
        } else {
            layer.offset -= area.topLeft();
        }
        return {};
    };
    return transformPage(
        id, area.size(), sheet, [=](QPointF p) { return p - area.topLeft(); }, progress);
}

// Changes the size without scaling, by cropping to an area that holds the old page at the place
// the anchor names.
Result<> CQXImageManager::SetPageCanvasSize(PageId id, QSize size, Anchor anchor, const Progress &progress)
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    // Anchors count like the keys of a number pad: 7 is top left with column 0 and row 0, 5 the
    // middle with 1 and 1, 3 bottom right with 2 and 2. From 100 by 80 to 140 by 100 at anchor 5
    // the page grows by 40 and 20, the area starts at (-20, -10), and the old picture sits 20 to
    // the right and 10 down.
    const int column = (int(anchor) - 1) % 3, row = 2 - (int(anchor) - 1) / 3;
    const QSize more = size - page->size;
    return CropPage(id, QRect(QPoint(-more.width() * column / 2, -more.height() * row / 2), size), progress);
}

// Scales the page, sets its resolution, or does both. An unchanged size skips the resampling, and
// a pxPerMeter of 0 or less keeps the resolution. The resolution follows only after the scaling
// has worked, so a failure leaves both as they were.
Result<> CQXImageManager::ResizePage(PageId id, QSize size, double pxPerMeter, Sampling sampling,
                                     const Progress &progress)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    if (size != old->size) {
        const double sx = double(size.width()) / old->size.width(), sy = double(size.height()) / old->size.height();
        // Palette indices cannot be averaged: a value between two indices is an unrelated colour.
        // Pages without layers are therefore sampled with Nearest, whatever was asked for.
        const Sampling how = old->hasLayers() ? sampling : Sampling::Nearest;
        const auto sheet = [=](Layer &layer, const Progress &progress) -> Result<> {
            const QRect place = layer.placement();
            // Both edges are rounded, not the offset and the width, so that layers which touched
            // still touch. At a scale of 0.5 a layer from 0 to 3 ends at 2, and its neighbour
            // starting at 3 begins at 2 as well. The added 1 turns the last pixel of a QRect into
            // its edge, and a layer scaled away to nothing keeps one pixel.
            const QPoint from(int(std::lround(place.left() * sx)), int(std::lround(place.top() * sy)));
            const QPoint to(int(std::lround((place.right() + 1) * sx)), int(std::lround((place.bottom() + 1) * sy)));
            const QSize now = QSize(to.x() - from.x(), to.y() - from.y()).expandedTo({1, 1});
            // Masks hold amounts and can be blended even where the page's own pixels cannot, so
            // Nearest becomes Linear for them.
            const QImage scaled = resample(layer.pixels.image(), now,
                                           layer.isMask() && how == Sampling::Nearest ? Sampling::Linear : how,
                                           progress);
            if (scaled.isNull())
                return ErrorCode::Memory;
            layer.offset = from;
            layer.pixels = Tiles::fromImage(scaled, layer.pixels.type());
            return {};
        };
        // The rim grows as the page shrinks, because one new pixel then draws on more old ones: 4
        // when enlarging, 16 at a quarter of the size.
        if (auto done = transformPage(
                id, size, sheet, [=](QPointF p) { return QPointF(p.x() * sx, p.y() * sy); }, progress,
                int(std::ceil(4 / std::min({sx, sy, 1.0}))));
            !done)
            return done;
    }
    if (pxPerMeter > 0) {
        Page *page = m_store.edit(id);
        // Text has to be adapted while the page still has its old resolution, since the step needs
        // the old and the new value.
        for (LayerRef &layer : page->layers)
            if (std::as_const(layer)->text)
                keepTextSize(*layer, page->pxPerMeter, pxPerMeter);
        page->pxPerMeter = pxPerMeter;
    }
    return {};
}

// Turns the page about any angle and makes it large enough to hold the turned rectangle. The fill
// shows in the corners of the background layer; a page without layers uses its background index
// instead, as a free colour may not be in its palette.
Result<> CQXImageManager::RotatePage(PageId id, double degrees, const QColor &fill, const Progress &progress)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    QTransform turn;
    // Whole turns are taken off, so 450 degrees act like 90.
    turn.rotate(std::fmod(degrees, 360));
    const QRectF turned = turn.mapRect(QRectF(old->rect()));
    // A hair's breadth of rounding must not add a row.
    const QSize size(int(std::ceil(turned.width() - 1e-6)), int(std::ceil(turned.height() - 1e-6)));
    // The turned rectangle rarely has whole sides, so the surplus is shared between both edges. A
    // page of 100 by 100 turned by 45 degrees spans 141.42, gets 142 pixels and lies about 0.29
    // from each border.
    const QPointF spare((size.width() - turned.width()) / 2, (size.height() - turned.height()) / 2);
    const QTransform onPage = turn * QTransform::fromTranslate(spare.x() - turned.left(), spare.y() - turned.top());
    // Quarter turns map pixels onto pixels, so Nearest keeps them exact and no rim is needed for
    // the masks.
    const bool whole = std::fmod(degrees, 90) == 0;
    const Sampling sampling = whole || !old->hasLayers() ? Sampling::Nearest : Sampling::Linear;
    const quint64 ground = old->hasLayers() ? pixelOf(fill, old->pixelType()) : old->backgroundIndex;
    const bool gray = old->content == Content::Gray;
    const auto sheet = [=](Layer &layer, const Progress &) -> Result<> {
        const bool mask = layer.isMask();
        // Qt applies the left factor first: from layer to page coordinates, then through the turn.
        const QTransform own = QTransform::fromTranslate(layer.offset.x(), layer.offset.y()) * onPage;
        // Layers of page size fill the whole new page; the others get the smallest upright
        // rectangle around their turned corners.
        const QRect target = layer.isOfPageSize() ? QRect(QPoint(), size)
                                                  : own.mapRect(QRectF(layer.pixels.rect())).toAlignedRect();
        const PixelType type = layer.pixels.type();
        const QImage warped = mask && layer.mask == MaskKind::Layer ? turnedMask(layer, onPage, target, sampling)
                                                                    : warp(layer.pixels.image(), own, target, sampling,
                                                                           mask ? layer.newArea() : quint8(ground));
        if (warped.isNull())
            return ErrorCode::Memory;
        layer.pixels = Tiles::fromImage(warped, type);
        layer.offset = target.topLeft();
        // The background layer must stay opaque, so its empty corners are laid on the fill colour.
        // That colour may be a coloured one, which is why a gray page is made gray again
        // afterwards.
        if (layer.background && type != PixelType::Byte) {
            layer.pixels.change([&](uchar *row, int count) { pixels::onColor(type, ground, row, count); });
            if (gray)
                pixels::makeGray(layer.pixels);
        }
        return {};
    };
    return transformPage(
        id, size, sheet, [=](QPointF p) { return onPage.map(p); }, progress, whole ? 0 : 2);
}

// Horizontal swaps left and right, Vertical top and bottom; the page keeps its size.
Result<> CQXImageManager::MirrorPage(PageId id, Qt::Orientation direction, const Progress &progress)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    const bool sideways = direction == Qt::Horizontal;
    const QSize size = old->size;
    const auto sheet = [=](Layer &layer, const Progress &) -> Result<> {
        const QRect place = layer.placement();
        layer.pixels = Tiles::fromImage(layer.pixels.image().mirrored(sideways, !sideways), layer.pixels.type());
        // QRect::right is the last pixel, hence the 1. On a page 100 wide a layer at 10 with a
        // width of 20 has its right at 29 and moves to 70. The point function below works on edges
        // and needs no such step.
        layer.offset = sideways ? QPoint(size.width() - place.right() - 1, place.top())
                                : QPoint(place.left(), size.height() - place.bottom() - 1);
        return {};
    };
    return transformPage(
        id, size, sheet,
        [=](QPointF p) {
            return sideways ? QPointF(size.width() - p.x(), p.y()) : QPointF(p.x(), size.height() - p.y());
        },
        progress);
}

// Colour modes

static void toPalette(Page &page, Content content, const ConvertOptions &options)
{
    const QImage picture = composeImage(visibleStack(page), page.rect(), PixelType::Rgba8);
    Indexed indexed;
    if (content == Content::Mono)
        indexed = twoColors(picture, options.dither ? std::nullopt : std::optional(options.threshold));
    else
        indexed = quantized(picture, std::clamp(options.colors, 2, 256), options.dither);
    page.palette = indexed.palette;
    page.depth = content == Content::Mono ? 1 : 8;
    page.content = content;
    page.transparentIndex = -1;
    page.backgroundIndex = indexed.nearest(page.background.rgb());
    page.layers.first()->pixels = Tiles::fromImage(indexed.index, PixelType::Byte);
}

// Gives a page layers with colour channels, or makes such a page gray. A gray page that becomes
// colour changes its content tag here and keeps its pixels.
static void toChannels(Page &page, Content content)
{
    const Content before = page.content;
    if (!page.hasLayers()) {
        // Everything that depends on the palette, the composed picture and the background colour,
        // is worked out before the palette is cleared. A page with a transparent index becomes an
        // ordinary layer over a transparent white background; otherwise the layer is the
        // background layer.
        const bool transparent = page.transparentIndex >= 0;
        const Tiles colors = composeTiles(visibleStack(page), page.rect(), PixelType::Rgba8);
        page.background = transparent ? QColor(255, 255, 255, 0)
                                      : QColor(paletteOf(page).value(page.backgroundIndex, 0xffffffff));
        page.depth = 8;
        page.palette.clear();
        page.transparentIndex = -1;
        page.layers.first()->pixels = colors;
        page.layers.first()->offset = {};
        page.layers.first()->background = !transparent;
    }
    page.content = content;
    if (content == Content::Gray && before != Content::Gray) {
        for (LayerRef &layer : page.layers)
            pixels::makeGray(layer->pixels);
        // Set once more because the content is gray by now, and the setter can take that into
        // account.
        page.setBackground(page.background);
    }
}

// Only the mode of the format is used here: Mono gets depth 1, Indexed 8, a page coming from a
// palette 8 as well, and a page that keeps its layers keeps its depth. A page that already has the
// content is returned unchanged, without an edit.
Result<PageId> CQXImageManager::ChangePageColorFormat(ImageId image, int number, ColorFormat format,
                                                      const ConvertOptions &options, const Progress &progress)
{
    const PageId id = GetPage(image, number);
    if (id == PageId::None)
        return Error(NoSuchObject);
    // The third test relies on the order of ColorMode: what is neither Mono nor Indexed and not
    // beyond GrayAlpha counts as gray.
    const Content content = format.mode == ColorMode::Mono        ? Content::Mono
                            : format.mode == ColorMode::Indexed   ? Content::Indexed
                            : format.mode <= ColorMode::GrayAlpha ? Content::Gray
                                                                  : Content::Color;
    if (auto loaded = LoadPageBody(id, progress); !loaded)
        return loaded.error();
    if (m_store.page(id)->content == content)
        return id;
    if (m_store.page(id)->layers.isEmpty())
        return Error(EngineError::NoLayers);
    const bool willHave = content == Content::Gray || content == Content::Color;
    // Drawn before the work starts, so that the work needs nothing from the store. It goes unused
    // if there is nothing to flatten.
    const LayerId flat = m_store.newId<LayerId>();
    const auto done = rework(id, progress, [=](Page &page, const Progress &progress) -> Result<> {
        settleFloating(page);
        if (content != Content::Color) // no list would bring one back that is off
            page.shownChannels = page.activeChannels = AllChannels;
        if (willHave) {
            toChannels(page, content);
            return {};
        }
        if (page.hasLayers())
            flattenPage(page, flat, false, progress);
        toPalette(page, content, options);
        return {};
    });
    return done ? Result<PageId>(id) : done.error();
}

// Switches a page with layers between 8 and 16 bits a channel; 16 needs the deepColor setting.
// Masks are not converted.
Result<PageId> CQXImageManager::ChangePageChannelBitDepth(ImageId image, int number, int depth,
                                                          const Progress &progress)
{
    const PageId id = GetPage(image, number);
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    if (auto loaded = LoadPageBody(id, progress); !loaded)
        return loaded.error();
    // Looked up again, as loading the body may have replaced the page the first pointer led to.
    old = m_store.page(id);
    if ((depth != 8 && depth != 16) || !old->hasLayers() || (depth == 16 && !m_settings.deepColor))
        return ErrorCode::BadArgument;
    if (old->depth == depth)
        return id;
    const auto done = rework(id, progress, [=](Page &page, const Progress &) -> Result<> {
        settleFloating(page);
        // The depth comes first, because the conversion asks the page for its pixel type.
        page.depth = depth;
        for (LayerRef &layer : page.layers)
            layer->pixels = layer->pixels.converted(page.pixelType());
        return {};
    });
    return done ? Result<PageId>(id) : done.error();
}

QList<QColor> CQXImageManager::GetPagePalette(PageId id) const
{
    QList<QColor> colors;
    if (const Page *page = m_store.page(id); page && !page->hasLayers())
        for (const QRgb color : paletteOf(*page))
            colors.append(QColor(color));
    return colors;
}

// Replaces the first colours of the palette and tells how many were taken; the pixels keep their
// indices. Colours beyond 2 on a Mono page, or 256 otherwise, are ignored.
Result<int> CQXImageManager::SetPagePalette(PageId id, const QList<QColor> &colors)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    if (old->hasLayers() || colors.isEmpty())
        return ErrorCode::BadArgument;
    Page *page = m_store.edit(id);
    const int count = std::min<int>(colors.size(), page->content == Content::Mono ? 2 : 256);
    // The palette can grow but does not shrink, since pixels may still use the later entries. With
    // 16 entries and 4 new colours, the last 12 stay.
    page->palette.resize(std::max<qsizetype>(count, page->palette.size()), 0xff000000);
    for (int i = 0; i < count; ++i)
        page->palette[i] = colors.at(i).rgb();
    return count;
}

// Builds 256 colours: a cube of 216, 39 grays and the background last.
QList<QColor> CQXImageManager::GetInitialPalette(const QColor &background)
{
    QList<QColor> colors;
    // The index is read as three digits to the base 6, red first. For 100 these are 2, 4 and 4,
    // which gives (102, 204, 204).
    for (int i = 0; i < 216; ++i)
        colors.append(QColor(i / 36 * 51, i / 6 % 6 * 51, i % 6 * 51));
    for (int i = 0; i < 39; ++i) {
        // The grays run from 6 to 248; black and white are already in the cube.
        const int gray = (i + 1) * 255 / 40;
        colors.append(QColor(gray, gray, gray));
    }
    colors.append(QColor(background.rgb()));
    return colors;
}

bool CQXImageManager::IsPageMultiLayerEnable(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->hasLayers() && m_settings.layerLimit > 0;
}

bool CQXImageManager::IsPageLayerDelete(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->layers.size() > 1;
}

} // namespace engine
