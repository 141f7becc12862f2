/*
 * Lifts pixels off a layer or mask into a floating layer, lets them be moved and transformed
 * there, and puts them back. A page holds at most one floating layer, which remembers its owner,
 * the pixels as they were lifted, the transform so far and, in some cases, a mask that travels
 * along. LiftSelection gets its pixels from clip, which also serves copying, and clears them in
 * the owner unless the original is kept. Settling ends the floating state, so whoever needs the
 * owner afterwards must ask for it first. In masks 255 hides and 0 shows; in the selection 0 means
 * selected.
 */
#include "imaging/engine/Attended.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"

namespace engine {

using EngineError::NoSuchObject;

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
    // Masks are numbered by their index, with 0 for the selection, while layers count from 1. The
    // mask index is therefore tried first and passed on unchanged.
    if (const int i = page->maskIndex(owner); i >= 0)
        return {TargetKind::Mask, quint16(i), owner};
    return {TargetKind::Layer, quint16(page->layerIndex(owner) + 1), owner};
}

Result<LayerId> CQXImageManager::CreateEmptyFloatLayer(PageId id)
{
    const Target owner = GetPageTargetLayer(id);
    if (owner.layer == LayerId::None)
        return Error(NoSuchObject);
    // There can be one floating layer at a time, so the caller has to settle or delete the old one
    // before.
    if (owner.kind == TargetKind::Float)
        return ErrorCode::BadArgument;
    auto page = editable(id);
    if (!page)
        return page.error();
    const LayerId made = m_store.newId<LayerId>();
    // An indexed page can't hold loose colours, so its floating layer is made in Rgba8.
    const PixelType type = (*page)->hasLayers() ? (*page)->pixelType() : PixelType::Rgba8;
    (*page)->floating = floatingOf(made, owner.layer, Tiles((*page)->size, type), {});
    return made;
}

Target CQXImageManager::GetMovedLayer(PageId id) const
{
    // A mask that is the target moves its linked layer instead, if it has one. With a selection,
    // the mask's own pixels are what is moved.
    const Target target = GetPageTargetLayer(id);
    if (target.kind != TargetKind::Mask || IsSelectionEnable(id))
        return target;
    const Target layer = GetMaskLinkLayer(target.layer, true);
    return layer.layer == LayerId::None ? target : layer;
}

// A layer without a selection counts whole, beyond the page, too; a mask only there.
static QRect selectedPart(const Page &page, const Layer &source, const QRect &selection)
{
    return source.placement() & (page.selected ? selection : source.isMask() ? page.rect() : source.placement());
}

// With everything selected, what lies beyond the page and what a mask hides go along.
static bool isMeantWhole(const Page &page, LayerId id)
{
    const Layer *layer = page.find(id);
    // A layer qualifies if it sticks out of the page or has a mask, a mask if it is a layer mask
    // that isn't linked. In both cases the selection must have no value above 0, which means that
    // the page is selected in full.
    return layer &&
           (layer->isMask() ? layer->mask == MaskKind::Layer && !layer->linked
                            : !page.rect().contains(layer->placement()) || page.maskOf(id)) &&
           std::as_const(page.masks).first()->pixels.boundsOf([](quint64 v) { return v > 0; }).isEmpty();
}

// Foretells where LiftSelection would put the floating layer, without lifting anything. With one
// already floating, it is that layer's placement.
QRect CQXImageManager::GetLiftedRect(PageId id) const
{
    const Page *page = m_store.page(id);
    if (page && page->floating)
        return page->floating->layer->placement();
    const Layer *source = page ? page->find(GetMovedLayer(id).layer) : nullptr;
    if (source && !source->isMask() && isMeantWhole(*page, source->id))
        return source->placement();
    return source ? selectedPart(*page, *source, GetSelectionRect(id)) : QRect();
}

static void showUnmasked(const Page &page, LayerId layer, QPoint at, QImage &picture)
{
    const Layer *mask = page.maskOf(layer);
    if (!mask || !mask->inUse)
        return;
    QImage shown = maskArea(*mask, QRect(at, picture.size()));
    // maskArea tells how much is covered and showOnly wants how much is shown: 255 covered becomes
    // 0.
    shown.invertPixels();
    showOnly(picture, shown);
}

// Returns the floating layer if there is one, or else a piece cut by clip. asSeen also applies the
// layer's mask to the pixels.
Result<LayerRef> CQXImageManager::CopyClipLayerToTemp(PageId id, bool asSeen) const
{
    const PageSnapshot page = Snapshot(id);
    const LayerId from = page && page->floating ? page->floating->owner : GetPageTargetLayer(id).layer;
    Result<LayerRef> copy = page && page->floating ? LayerRef(page->floating->layer) : clip(page, from);
    // With a selection, clip has already applied the mask. Doing it again would fade half-covered
    // pixels twice, from a half to a quarter.
    if (!copy || !asSeen || page->selected || !page->maskOf(from)) // what is selected is taken as it is seen
        return copy;
    // Works on a layer of its own, since the copy may be the page's floating layer itself.
    LayerRef seen(new Layer(**copy));
    QImage image = seen->pixels.image();
    showUnmasked(*page, from, seen->offset, image);
    seen->pixels = Tiles::fromImage(image, seen->pixels.type());
    return seen;
}

// Cuts the selected part of a layer or mask out as a loose layer without an id, and leaves the
// page as it is. An unknown page, an unknown layer and an empty area each have an error of their
// own.
Result<LayerRef> CQXImageManager::clip(const PageSnapshot &page, LayerId from) const
{
    if (!page)
        return Error(NoSuchObject);
    const Layer *source = page->find(from);
    if (!source)
        return Error(EngineError::NoLayers);
    const QRect area = selectedPart(*page, *source, GetSelectionRect(page->id));
    if (area.isEmpty())
        return Error(EngineError::EmptyArea);
    // The area is in page coordinates, while the pixels are addressed from the layer's own corner.
    QImage image = source->pixels.image(area.translated(-source->offset));
    if (source->isMask()) {
        // As a picture, a mask shows white where it lets through and black where it hides.
        image.invertPixels();
        image = image.convertToFormat(QImage::Format_RGBA8888);
    } else if (!page->hasLayers()) {
        // Indexed pixels mean nothing without their palette, so the area is composed into real
        // colours instead.
        image = composeImage(visibleStack(*page), area, PixelType::Rgba8);
    }
    if (page->selected) {
        showOnly(image, selectedArea(*page, area));
        showUnmasked(*page, from, area.topLeft(), image);
    }
    LayerRef loose(new Layer);
    loose->offset = area.topLeft();
    loose->pixels = Tiles::fromImage(image,
                                     image.format() == QImage::Format_RGBA64 ? PixelType::Rgba16 : PixelType::Rgba8);
    return loose;
}

// Returns the bounds of what a linked mask lets through, provided the selection takes in all of
// that. It is empty when a part is left out, and when the mask is missing, off or not linked.
QRect CQXImageManager::GetSelectedPiece(PageId id) const
{
    const PageSnapshot page = Snapshot(id);
    const Floating *lifted = page ? page->floating.get() : nullptr;
    const Layer *layer = lifted ? lifted->layer.constData() : page ? page->find(GetMovedLayer(id).layer) : nullptr;
    const Layer *mask = layer ? page->maskOf(lifted ? lifted->owner : layer->id) : nullptr;
    if (!mask || !mask->linked || !mask->inUse || (lifted && !lifted->mask))
        return {};
    const QRect area = layer->placement() & page->rect();
    const QImage hidden = maskArea(*mask, area), selected = selectedArea(*page, area);
    // Start values turned inside out: if the mask shows nothing, right and bottom stay at -1 and
    // the rectangle comes out empty.
    int left = area.width(), right = -1, top = area.height(), bottom = -1;
    for (int y = 0; y < area.height(); ++y) {
        const uchar *covered = hidden.constScanLine(y),
                    *amount = selected.isNull() ? nullptr : selected.constScanLine(y);
        for (int x = 0; x < area.width(); ++x) {
            if (covered[x] == 255)
                continue;
            // The selection must take at least as much as the mask shows. With 55 covered, 200 is
            // shown: an amount of 200 passes, 199 ends the search.
            if (amount && amount[x] < 255 - covered[x])
                return {};
            left = std::min(left, x), right = std::max(right, x), top = std::min(top, y), bottom = y;
        }
    }
    return QRect(QPoint(left, top), QPoint(right, bottom)).translated(area.topLeft());
}

// Does nothing if something floats already, and returns that layer. With keepOriginal the owner's
// pixels stay, so a copy is moved.
Result<LayerId> CQXImageManager::LiftSelection(PageId id, bool keepOriginal)
{
    if (IsFloatEnable(id))
        return GetFloatLayer(id);
    // With its mask and with what lies beyond the page, or other parts of the photograph would be seen
    if (!keepOriginal && IsSelectionEnable(id) &&
        (isMeantWhole(*Snapshot(id), GetMovedLayer(id).layer) || !GetSelectedPiece(id).isEmpty()))
        if (auto whole = EnableSelection(id, false); !whole)
            return whole.error();
    // Asked after the selection may have been switched off, because GetMovedLayer answers
    // differently without one.
    const Target owner = GetMovedLayer(id);
    const Layer *source = m_store.layer(owner.layer);
    if (source && source->locked)
        return Error(EngineError::FilterNothing);
    if (source && source->kind == LayerKind::Text)
        return Error(EngineError::FilterText);
    // Cut before the page is edited, so failure leaves the pixels as they were. It also fails for
    // an unknown layer, which is why source can be used below without a test.
    const auto lifted = clip(Snapshot(id), owner.layer);
    if (!lifted)
        return lifted.error();
    // A layer mask moved as a whole isn't cleared in its owner. It travels as floating.mask and
    // TransformFloat writes it back into the owner.
    const bool maskAlone = source->isMask() && source->mask == MaskKind::Layer && !IsSelectionEnable(id);
    auto page = editable(id);
    if (!page)
        return page.error();
    if (!keepOriginal && !maskAlone) {
        Layer *layer = (*page)->writable(owner.layer);
        clearSelected(**page, *layer, (*lifted)->placement().translated(-layer->offset));
    }
    const LayerId made = m_store.newId<LayerId>();
    const Layer &taken = **lifted;
    Floating floating = *floatingOf(made, owner.layer, taken.pixels, taken.offset);
    if (maskAlone) { // goes on hiding on its way
        floating.mask = LayerRef(new Layer(*(*page)->find(owner.layer)));
        spreadMask(**page, *floating.mask, (*page)->rect());
        // The travelling mask is placed relative to the lifted pixels: pixels taken at (300, 200)
        // and a mask at (250, 150) give (-50, -50). TransformFloat relies on this when it maps
        // both with one transform.
        floating.mask->offset -= taken.offset;
    } else if (const Layer *mask = (*page)->selected ? nullptr : (*page)->maskOf(owner.layer); mask && mask->linked) {
        floating.mask = LayerRef(new Layer(*mask));
        floating.mask->offset -= taken.offset;
        continueMask(*floating.mask, taken.pixels.rect(), 16);
    }
    (*page)->floating = std::make_shared<Floating>(floating);
    return made;
}

Result<> CQXImageManager::DeleteFloatLayer(PageId id)
{
    if (!IsFloatEnable(id))
        return Error(NoSuchObject);
    Page *page = m_store.edit(id);
    dropFloatingOf(*page, page->floating->owner);
    return {};
}

void CQXImageManager::FixFloatLayer(PageId id, QPoint offset)
{
    if (IsFloatEnable(id))
        settleFloating(*m_store.edit(id), offset);
}

void CQXImageManager::FixFloatLayerAutoUpdate(PageId id, QPoint offset)
{
    // Must be read before the floating layer settles, as the page no longer knows the owner
    // afterwards.
    const Target owner = GetFloatOwnerLayer(id);
    if (owner.layer == LayerId::None)
        return;
    FixFloatLayer(id, offset);
    owner.kind == TargetKind::Mask ? NotifyMaskUpdate(id, owner.number) : NotifyLayerUpdate(owner.layer);
}

Result<> CQXImageManager::BlendFloatLayerAutoUpdate(PageId id)
{
    const Target target = GetFloatOwnerLayer(id);
    if (target.layer == LayerId::None)
        return Error(NoSuchObject);
    Page *page = m_store.edit(id);
    // Blends into the owner without the settling step, so the same pixels can be put down again
    // elsewhere.
    if (Layer *owner = page->writable(target.layer))
        blendFloating(*page, *page->floating, *owner, {});
    target.kind == TargetKind::Mask ? NotifyMaskUpdate(id, target.number) : NotifyLayerUpdate(target.layer);
    return {};
}

// Adds the transform to the earlier ones and warps the pixels as first lifted, so that repeated
// turning doesn't blur them further. The new floating state is put on the page after the warp has
// succeeded.
Result<> CQXImageManager::TransformFloat(PageId id, const QTransform &transform, Sampling sampling,
                                         const Progress &progress)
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
    // True if a mask other than the selection is being moved itself. Its area then takes in the
    // page too, so that it has a value everywhere on it.
    const bool alone = old->maskIndex(floating.owner) > 0;
    const QRect hides = alone && floating.mask
                            ? floating.turned.mapRect(QRectF(floating.mask->placement())).toAlignedRect() | old->rect()
                            : target;
    struct Turned
    {
        QImage pixels, mask;
    };
    // The work gets copies of its values, not the page, which may change or close while it runs.
    // For the same reason old isn't used after it.
    const auto warped = attended(progress, [=](const Attendance &) -> Result<Turned> {
        Turned made{warp(floating.lifted.image(), floating.turned, target, sampling), {}};
        if (floating.mask)
            made.mask = turnedMask(*floating.mask, floating.turned, hides, sampling, alone);
        return made.pixels.isNull() || (floating.mask && made.mask.isNull()) ? Result<Turned>(ErrorCode::Memory) : made;
    });
    if (!warped)
        return warped.error();
    if (!IsFloatEnable(id))
        return Error(NoSuchObject); // closed meanwhile
    const QImage &turned = warped->pixels;
    floating.layer->pixels = Tiles::fromImage(turned, floating.lifted.type());
    floating.layer->offset = target.topLeft();
    Page *page = m_store.edit(id);
    page->floating = std::make_shared<Floating>(floating);
    if (page->selected) { // the selection is where the pixels went
        QImage shape(turned.size(), QImage::Format_Grayscale8);
        const int size = turned.depth() / 8;
        // Reads the last byte of each pixel as its alpha; in 16-bit pixels on a little-endian
        // machine that is the high byte. An alpha of 200 is stored as 55, since 0 means selected.
        for (int y = 0; y < shape.height(); ++y)
            for (int x = 0; x < shape.width(); ++x)
                shape.scanLine(y)[x] = 255 - turned.constScanLine(y)[x * size + size - 1];
        Layer &mask = *page->masks.first();
        mask.offset = target.topLeft();
        mask.pixels = Tiles::fromImage(shape, PixelType::Byte);
    }
    // The warped mask goes back into the owner if that is the mask being moved, or else into the
    // mask belonging to the owner.
    if (const Layer *mask = warped->mask.isNull() ? nullptr
                            : alone               ? page->find(floating.owner)
                                                  : page->maskOf(floating.owner)) {
        Layer *follows = page->writable(mask->id);
        follows->offset = hides.topLeft();
        follows->pixels = Tiles::fromImage(warped->mask, PixelType::Byte);
    }
    return {};
}

Result<> CQXImageManager::ReplaceTempLayer(LayerId id, const LayerRef &loose)
{
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!page)
        return Error(NoSuchObject);
    // Converted to the page's kind of pixels first. Pixels and offset are then taken over, while
    // the layer keeps its id, name and blending.
    const LayerRef fitted = asLayerOf(*page, loose);
    Layer *layer = m_store.edit(id);
    if (layer->background || layer->isMask())
        return ErrorCode::BadArgument;
    layer->pixels = fitted->pixels;
    layer->offset = fitted->offset;
    return {};
}

} // namespace engine
