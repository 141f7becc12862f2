/*
 * Keeps the masks of a page: layer and page masks, alpha masks, the quick mask, and the selection,
 * which is entry 0 of page->masks and counts only while page->selected is set. In selection
 * samples 0 means fully selected and 255 not selected, so functions that take or combine selected
 * amounts first turn values round. Lookups go from page and number to a layer id through GetMask,
 * and changes go through an editable page. Functions that alter the selection first call
 * FixFloatLayer, and several end with dropEmptySelection, so that order should be kept in new
 * ones.
 */
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/SelectionOutline.h"
#include "imaging/filters/Morphology.h"

namespace engine {

using EngineError::NoSuchObject;

LayerId CQXImageManager::GetMask(PageId id, int number) const
{
    // A missing page, a negative number and one past the end all give LayerId::None, so callers
    // test the id instead of checking the range again.
    const Page *page = m_store.page(id);
    return page && number >= 0 && number < page->masks.size() ? page->masks.at(number)->id : LayerId::None;
}

MaskInfo CQXImageManager::GetMaskInfo(LayerId id) const
{
    const Layer *mask = m_store.layer(id);
    if (!mask || !mask->isMask())
        return {};
    return {mask->mask, mask->inUse, mask->linked, mask->inverted, quint16(GetLayerNo(mask->maskOf))};
}

int CQXImageManager::GetMaskCount(PageId id) const
{
    const Page *page = m_store.page(id);
    return page ? int(page->masks.size()) : 0;
}

int CQXImageManager::GetAlphaMaskCount(PageId id) const
{
    const Page *page = m_store.page(id);
    // While a page has a loader, the count comes from it and the masks list is not looked at.
    if (page && page->loader)
        return page->loader->alphaMasks();
    return page ? int(std::ranges::count_if(page->masks, [](const LayerRef &m) { return m->mask == MaskKind::Alpha; }))
                : 0;
}

bool CQXImageManager::isMaskOf(PageId page, int number, MaskKind kind) const
{
    const Layer *mask = m_store.layer(GetMask(page, number));
    return mask && mask->mask == kind;
}

Target CQXImageManager::GetPageMask(PageId id) const
{
    const Page *page = m_store.page(id);
    const Layer *mask = page ? page->pageMask() : nullptr;
    return mask ? Target{TargetKind::Mask, quint16(page->maskIndex(mask->id)), mask->id} : Target{};
}

// Works in both directions: a mask gives its layer, and a layer gives its mask. The link flag is
// read from the mask in either case, and an empty Target means there is no partner or, with
// onlyLinked, no linked one.
Target CQXImageManager::GetMaskLinkLayer(LayerId id, bool onlyLinked) const
{
    const Layer *layer = m_store.layer(id);
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!layer || !page)
        return {};
    if (layer->isMask()) {
        if (layer->maskOf == LayerId::None || (onlyLinked && !layer->linked))
            return {};
        return {TargetKind::Layer, quint16(GetLayerNo(layer->maskOf)), layer->maskOf};
    }
    const Layer *mask = page->maskOf(id);
    if (!mask || (onlyLinked && !mask->linked))
        return {};
    return {TargetKind::Mask, quint16(page->maskIndex(mask->id)), mask->id};
}

Result<LayerId> CQXImageManager::AddMask(PageId id, MaskKind kind, int layerNumber)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    const LayerId layer = kind == MaskKind::Layer ? GetLayer(id, layerNumber) : LayerId::None;
    if (kind == MaskKind::Layer && layer == LayerId::None)
        return Error(NoSuchObject);
    // Page and layer masks act on layers, so they need a page that has some. They start in use and
    // filled with 0, while other kinds start unused and filled with 255.
    const bool ofLayers = kind == MaskKind::Page || kind == MaskKind::Layer;
    // The selection cannot be added because it is already entry 0. A page takes one page mask, a
    // layer one layer mask, and the background layer none.
    if (kind == MaskKind::Selection || (ofLayers && !old->hasLayers()) || (kind == MaskKind::Page && old->pageMask()) ||
        (layer != LayerId::None && (old->maskOf(layer) || IsBackGroundLayer(layer))))
        return ErrorCode::BadArgument;
    auto page = editable(id);
    if (!page)
        return page.error();
    LayerRef mask = newMask(kind, **page, ofLayers ? 0 : 255);
    mask->inUse = ofLayers;
    mask->linked = kind == MaskKind::Layer;
    mask->maskOf = layer;
    const LayerId made = mask->id;
    (*page)->masks.append(mask);
    return made;
}

Result<> CQXImageManager::UpdateMaskInfo(PageId page, int number, const MaskInfo &info)
{
    const LayerId id = GetMask(page, number);
    if (id == LayerId::None)
        return Error(NoSuchObject);
    Layer *mask = m_store.edit(id);
    // spreadMask has to run before the flags below are written, since both branches compare the
    // old link state with the requested one. Unlinking spreads the mask over the page, linking
    // over the place where its layer now lies.
    if (mask->linked && !info.linked)
        spreadMask(*m_store.page(page), *mask, m_store.page(page)->rect());
    else if (const Layer *layer = m_store.layer(mask->maskOf); layer && !mask->linked && info.linked)
        spreadMask(*m_store.page(page), *mask, layer->placement()); // it may have been moved beyond the mask
    mask->inUse = info.inUse;
    // Only a layer mask can be linked; for other kinds the request is dropped without an error.
    mask->linked = info.linked && mask->mask == MaskKind::Layer;
    mask->inverted = info.inverted;
    return {};
}

Result<> CQXImageManager::CopyMask(PageId from, int number, PageId to, int toNumber)
{
    const Layer *source = m_store.layer(GetMask(from, number));
    if (!source || !m_store.page(to))
        return Error(NoSuchObject);
    // Position 0 belongs to the selection, so nothing may be inserted before it. A number equal to
    // the count is allowed and appends: with 3 masks, 1 to 3 are valid.
    if (toNumber < 1 || toNumber > GetMaskCount(to))
        return ErrorCode::BadArgument;
    // The copy becomes a free alpha mask with its own id, whatever kind the source had: it belongs
    // to no layer and is neither in use nor linked.
    LayerRef copy(new Layer(*source));
    copy->id = m_store.newId<LayerId>();
    copy->kind = LayerKind::Mask;
    copy->mask = MaskKind::Alpha;
    copy->maskOf = LayerId::None;
    copy->inUse = copy->linked = false;
    auto page = editable(to);
    if (!page)
        return page.error();
    (*page)->masks.insert(toNumber, copy);
    return {};
}

Result<> CQXImageManager::MoveMask(PageId from, int number, PageId to, int toNumber)
{
    if (number < 1 || GetMask(from, number) == LayerId::None)
        return Error(NoSuchObject);
    if (from == to) {
        if (toNumber < 1)
            return ErrorCode::BadArgument;
        Page *page = m_store.edit(from);
        // A target past the end is clamped to the last place: with 4 masks, toNumber 9 moves the
        // mask to index 3.
        page->masks.move(number, std::min<qsizetype>(toNumber, page->masks.size() - 1));
        return {};
    }
    // Copying comes first, so a failed copy leaves the source where it was. The pages differ here,
    // so the insertion does not shift the number that is deleted afterwards. A mask moved this way
    // arrives as an alpha mask, as CopyMask makes it.
    if (auto copied = CopyMask(from, number, to, toNumber); !copied)
        return copied;
    return DeleteMask(from, number);
}

Result<> CQXImageManager::DeleteMask(PageId id, int number)
{
    if (GetMask(id, number) == LayerId::None)
        return Error(NoSuchObject);
    // The selection can be emptied but not removed, because other functions take masks.first() for
    // granted.
    if (number == 0)
        return ErrorCode::BadArgument;
    auto page = editable(id);
    if (!page)
        return page.error();
    const LayerId gone = (*page)->masks.takeAt(number)->id;
    // The mask is already out of the list here, so its id is what remains to clear the floating
    // part that belongs to it and the page's target.
    dropFloatingOf(**page, gone);
    if ((*page)->target == gone)
        (*page)->target = LayerId::None;
    return {};
}

// The selected amount after an operation; samples say how little is selected.
static uchar combined(int have, int come, MaskOp op)
{
    // Turned round, a and b are amounts selected. With have 55 and come 155 they are 200 and 100:
    // Add keeps 200 and returns 55, Intersect keeps 100 and returns 155, and Subtract keeps 200 *
    // 155 / 255, rounded to 122, and returns 133. Any other operation takes the incoming sample as
    // it is.
    const int a = 255 - have, b = 255 - come;
    switch (op) {
    case MaskOp::Add:
        return uchar(255 - std::max(a, b));
    case MaskOp::Subtract:
        return uchar(255 - (a * (255 - b) + 127) / 255);
    case MaskOp::Intersect:
        return uchar(255 - std::min(a, b));
    default:
        return uchar(come);
    }
}

static void combine(Layer &mask, const std::function<QImage(const QRect &onPage)> &incoming, MaskOp op)
{
    mask.pixels.edit(mask.pixels.rect(), [&](const QRect &part, uchar *bits) {
        // Parts are in the mask's own coordinates, while the incoming image is asked for in page
        // coordinates, hence the offset. Rows of bits lie Tiles::Side apart even when the part is
        // narrower.
        const QImage come = incoming(part.translated(mask.offset));
        for (int y = 0; y < part.height(); ++y, bits += Tiles::Side)
            for (int x = 0; x < part.width(); ++x)
                bits[x] = combined(bits[x], come.constScanLine(y)[x], op);
    });
    mask.pixels.simplify(mask.pixels.rect());
}

Result<> CQXImageManager::LoadMaskFromMask(PageId to, int toNumber, PageId from, int fromNumber, MaskOp op, bool invert)
{
    if (GetMask(from, fromNumber) == LayerId::None || GetMask(to, toNumber) == LayerId::None)
        return Error(NoSuchObject);
    const bool counts = toNumber == 0 || IsLayerMask(to, toNumber) || (from == to && IsLayerMask(from, fromNumber));
    if (counts)
        FixFloatLayer(to);                                                         // it opens the mask where it settles
    const LayerRef incoming(new Layer(*m_store.layer(GetMask(from, fromNumber)))); // the source may be the target
    if (auto grown = GrowLayerToCanvas(GetMask(to, toNumber)); !grown)             // it may have moved with its layer
        return grown;
    // A disabled selection counts as nothing selected, whatever its samples hold.
    const bool nothing = fromNumber == 0 && !IsSelectionEnable(from);
    // Beside a mask that moved with its layer all shows; beside a smaller page nothing is selected.
    const quint64 beside = from == to && !incoming->newArea() && !incoming->inverted ? 0 : 255;
    auto page = editable(to, toNumber == 0 ? ImageStore::Aids : ImageStore::Picture);
    if (!page)
        return page.error();
    Layer &mask = *(*page)->masks[toNumber];
    // When a page-sized mask is loaded into a layer mask of the same page, continuedMask supplies
    // the samples instead of the constant in beside.
    const bool goesOn = from == to && mask.mask == MaskKind::Layer && incoming->isOfPageSize();
    // Without an active selection the old samples must not take part in the operation, so they are
    // set to not selected first.
    if (mask.mask == MaskKind::Selection && !(*page)->selected)
        mask.pixels.fill(mask.pixels.rect(), 255);
    combine(
        mask,
        [&](const QRect &area) {
            QImage come = goesOn ? continuedMask(*incoming, area)
                                 : incoming->pixels.image(area.translated(-incoming->offset), beside);
            // This comes before the inversion, so loading a disabled selection with invert set
            // gives 0 everywhere, which selects everything.
            if (nothing)
                come.fill(255);
            // The source's own inverted flag and the caller's request cancel each other out when
            // both are set.
            if (invert != incoming->inverted)
                come.invertPixels();
            return come;
        },
        op);
    if (toNumber == 0)
        dropEmptySelection(**page);
    return {};
}

// The quick mask

// Whether nothing of it is masked.
static bool isClear(Tiles mask)
{
    // The mask is taken by value, so simplifying it does not touch the caller's tiles. A tile that
    // still has bits afterwards, or a value other than 0, counts as masked.
    mask.simplify(mask.rect());
    for (int row = 0; row < mask.rows(); ++row)
        for (int column = 0; column < mask.columns(); ++column)
            if (mask.bits(column, row) || mask.value(column, row) != 0)
                return false;
    return true;
}

Result<int> CQXImageManager::BeginQuickMaskMode(PageId id)
{
    if (!m_store.page(id))
        return Error(NoSuchObject);
    if (IsQuickMaskModeEnable(id))
        return ErrorCode::BadArgument;
    // Settled before the selection is read, because the quick mask takes over its samples and the
    // selection is then cleared.
    FixFloatLayer(id);
    auto page = editable(id);
    if (!page)
        return page.error();
    LayerRef mask = newMask(MaskKind::Quick, **page, 0); // without a selection nothing is masked: black masks at once
    // inUse remembers whether there was a selection at the start; EndQuickMaskMode reads it to
    // tell an untouched mask from a full selection.
    mask->inUse = (*page)->selected;                     // a selection comes back even if all is selected
    if (mask->inUse)
        mask->pixels = std::as_const((*page)->masks).first()->pixels;
    (*page)->masks.append(mask);
    (*page)->target = std::as_const(mask)->id;
    (*page)->selected = false;
    (*page)->masks.first()->pixels = Tiles((*page)->size, PixelType::Byte, 255);
    return int((*page)->masks.size()) - 1;
}

Result<> CQXImageManager::EndQuickMaskMode(PageId id)
{
    const Page *old = m_store.page(id);
    if (!old || !IsQuickMaskModeEnable(id))
        return Error(NoSuchObject);
    FixFloatLayer(id);
    Page *page = m_store.edit(id);
    for (int i = 0; i < page->masks.size(); ++i) {
        if (std::as_const(page->masks).at(i)->mask != MaskKind::Quick)
            continue;
        const LayerRef quick = page->masks.takeAt(i);
        // The mask may have another size or offset than the page by now; it is brought back to
        // page size, and what it does not cover becomes 255, not selected.
        const Tiles selection = quick->pixels.resized(page->size, quick->offset, 255);
        // An untouched quick mask is 0 everywhere, which read as a selection would select the
        // whole page. If there was no selection at the start, that case gives an empty one
        // instead.
        const bool none = !quick->inUse && isClear(selection);
        page->masks.first()->pixels = none ? Tiles(page->size, PixelType::Byte, 255) : selection;
        if (page->target == quick->id)
            page->target = LayerId::None;
        // BeginQuickMaskMode refuses a second quick mask, so the search can stop, and the list has
        // just been shortened under the index.
        break;
    }
    dropEmptySelection(*page);
    return {};
}

bool CQXImageManager::IsQuickMaskModeEnable(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && std::ranges::any_of(page->masks, [](const LayerRef &m) { return m->mask == MaskKind::Quick; });
}

// The selection

bool CQXImageManager::IsSelectionEnable(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->selected;
}

Result<> CQXImageManager::EnableSelection(PageId id, bool on)
{
    if (!on)
        FixFloatLayer(id);
    auto page = editable(id, ImageStore::Aids);
    if (!page)
        return page.error();
    // Clearing the samples as well as the flag keeps the old selection from returning when it is
    // enabled again.
    if (!on)
        (*page)->masks.first()->pixels = Tiles((*page)->size, PixelType::Byte, 255);
    (*page)->selected = on;
    if (on)
        dropEmptySelection(**page);
    return {};
}

Result<> CQXImageManager::SelectAll(PageId id)
{
    FixFloatLayer(id);
    auto page = editable(id, ImageStore::Aids);
    if (!page)
        return page.error();
    Layer &mask = *(*page)->masks.first();
    // The new tiles cover exactly the page, so an offset left from a move would shift them off it.
    mask.offset = {};
    mask.pixels = Tiles((*page)->size, PixelType::Byte, 0);
    (*page)->selected = true;
    return {};
}

Result<> CQXImageManager::SetSelection(PageId id, QPoint at, const QImage &selected, MaskOp op)
{
    FixFloatLayer(id);
    auto page = editable(id, ImageStore::Aids);
    if (!page)
        return page.error();
    const QImage gray = selected.convertToFormat(QImage::Format_Grayscale8);
    Layer &mask = *(*page)->masks.first();
    // With no active selection the operation starts from nothing selected: Add then gives just the
    // shape, Subtract and Intersect give nothing. Replace needs the same reset to clear what lies
    // outside the shape.
    if (!(*page)->selected || op == MaskOp::Replace) {
        mask.pixels = Tiles((*page)->size, PixelType::Byte, 255);
        mask.offset = {};
    }
    const QRect shape(at, gray.size());
    // Outside the shape the incoming sample is 255, which Add and Subtract leave without effect,
    // so the shape's own area is enough for them. Intersect has to visit the whole page, because
    // everything outside the shape loses its selection.
    const QRect touched = op == MaskOp::Intersect ? (*page)->rect() : shape;
    mask.pixels.edit(touched, [&](const QRect &part, uchar *bits) {
        for (int y = part.top(); y <= part.bottom(); ++y, bits += Tiles::Side)
            for (int x = part.left(); x <= part.right(); ++x) {
                // The image holds 255 for selected and the mask holds 0 for it, so the sample is
                // turned round: gray 200 comes in as 55.
                const int come = shape.contains(x, y) ? 255 - gray.constScanLine(y - at.y())[x - at.x()] : 255;
                bits[x - part.left()] = combined(bits[x - part.left()], come, op);
            }
    });
    mask.pixels.simplify(touched);
    dropEmptySelection(**page);
    return {};
}

Result<> CQXImageManager::InvertSelection(PageId id)
{
    FixFloatLayer(id);
    auto page = editable(id, ImageStore::Aids);
    if (!page)
        return page.error();
    Layer &mask = *(*page)->masks.first();
    // No selection counts as nothing selected, so inverting it selects the whole page.
    if (!(*page)->selected)
        mask.pixels = Tiles((*page)->size, PixelType::Byte, 255);
    mask.pixels.change([](uchar *samples, int count) {
        for (int i = 0; i < count; ++i)
            samples[i] = 255 - samples[i];
    });
    dropEmptySelection(**page);
    return {};
}

// Grows the selection for a positive by and shrinks it otherwise, by cutting out the area around
// it, filtering that, and putting it back through SetSelection with Replace, which also clears
// everything outside the area.
Result<> CQXImageManager::ExpandMask(PageId id, int by)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    if (!old->selected)
        return Error(EngineError::FilterNothing);
    FixFloatLayer(id);
    // FixFloatLayer may change the page, so the pointer and the selected flag are read again.
    old = m_store.page(id);
    if (!old->selected) // it had been moved off the page
        return {};
    // The margin is room for the growth: by 3 adds 3 pixels on each side. It is at least 1 when
    // shrinking, so by -2 still adds 1 and the filter sees unselected samples next to the edge,
    // except where the page ends.
    const QRect bounds = GetSelectionRect(id).adjusted(-std::max(by, 1), -std::max(by, 1), std::max(by, 1),
                                                       std::max(by, 1)) &
                         old->rect();
    QImage selected = selectedArea(*old, bounds);
    // Edges of the page stay selected, or a sky that shrinks would leave a strip there. Only where all is selected is
    // there no other edge to move.
    selected = by > 0 ? dilated(selected, by) : eroded(selected, -by, isClear(old->masks.first()->pixels));
    return SetSelection(id, bounds.topLeft(), selected, MaskOp::Replace);
}

QRect CQXImageManager::GetSelectionRect(PageId id, Zoom zoom) const
{
    const Page *page = m_store.page(id);
    if (!page || !page->selected)
        return {};
    const Layer &mask = *page->masks.first();
    // Any sample below 255 counts, so a faintly selected soft edge lies inside the bounds. Parts
    // of the mask beyond the page are cut off.
    const QRect bounds = mask.pixels.boundsOf([](quint64 v) { return v < 255; }).translated(mask.offset) & page->rect();
    if (zoom == FullSize || bounds.isEmpty())
        return bounds;
    // QRect's right and bottom are the last pixels inside, so the edge after them is zoomed and 1
    // taken off again. For right 9 it is 10 that is scaled; scaling 9 would lose part of the last
    // column when zoomed in.
    return {QPoint(zoomedOffset(bounds.left(), zoom), zoomedOffset(bounds.top(), zoom)),
            QPoint(zoomedOffset(bounds.right() + 1, zoom) - 1, zoomedOffset(bounds.bottom() + 1, zoom) - 1)};
}

QPainterPath CQXImageManager::GetViewSelectionRgn(PageId id, Zoom zoom, const QRect &area) const
{
    // The outline is built from a snapshot of the page, and the path is empty when there is no
    // page or no active selection.
    const PageSnapshot page = Snapshot(id);
    if (!page || !page->selected)
        return {};
    return selectionOutline(m_cache, *page, zoom, area);
}

} // namespace engine
