/*
 * Manages a page's stack of layers: making, copying, merging and removing them, their properties,
 * text, links and position, and which of them edits go to. Layers count from 1 at the bottom, and
 * an opaque page keeps its background layer there, so position 1 is closed to others. An indexed
 * page holds a single layer without blending. Checks are mostly made on the stored page before it
 * is opened for editing; after that the ids are what remains valid. Masks, the floating layer and
 * the active and target ids all refer to layers by id and have to be kept in step.
 */
#include "imaging/engine/BrushLayers.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/TextPaint.h"

namespace engine {

using EngineError::NoSuchObject;

LayerId CQXImageManager::GetLayer(PageId id, int number) const
{
    const Page *page = m_store.page(id);
    return page && number >= 1 && number <= page->layers.size() ? page->layers.at(number - 1)->id : LayerId::None;
}

int CQXImageManager::GetLayerNo(LayerId layer) const
{
    const Page *page = m_store.page(m_store.pageOf(layer));
    if (!page)
        return 0;
    // Layers count from 1, masks from 0. A result of 0 therefore stands for the selection as well
    // as for an unknown id.
    if (const int i = page->layerIndex(layer); i >= 0)
        return i + 1;
    return std::max(0, page->maskIndex(layer));
}

LayerId CQXImageManager::GetActiveLayer(PageId id) const
{
    const Page *page = m_store.page(id);
    if (!page || page->layers.isEmpty())
        return LayerId::None;
    // If the remembered layer isn't on the page, the topmost one stands in, so a page with layers
    // has an active one.
    return page->layerIndex(page->activeLayer) >= 0 ? page->activeLayer : page->layers.last()->id;
}

Result<> CQXImageManager::SetActiveLayer(PageId id, int number)
{
    return SetTargetLayer(id, TargetKind::Layer, number);
}

LayerInfo CQXImageManager::GetLayerInfo(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return {};
    return {layer->kind,   layer->name,  layer->placement(), layer->visible,
            layer->locked, layer->blend, layer->opacity,     layer->linkGroup};
}

// Builds a layer that isn't on the page yet; the caller inserts it. An empty placement means the
// whole page, and the name is cut to NameLimit. fill is a pixel in the page's own format.
LayerRef CQXImageManager::newLayer(const Page &page, const LayerInfo &info, quint64 fill)
{
    LayerRef layer(new Layer);
    layer->id = m_store.newId<LayerId>();
    layer->kind = info.kind;
    layer->name = info.name.left(NameLimit);
    const QRect placement = info.placement.isEmpty() ? page.rect() : info.placement;
    layer->offset = placement.topLeft();
    layer->pixels = Tiles(placement.size(), page.pixelType(), fill);
    layer->visible = info.visible;
    layer->locked = info.locked;
    layer->blend = info.blend;
    layer->opacity = info.opacity;
    layer->linkGroup = info.linkGroup;
    return layer;
}

// Position 0 means right above the active layer: with layer 2 active, the new one becomes number
// 3. Otherwise it is the number the new layer will have, up to one past the top.
Result<LayerId> CQXImageManager::CreateLayer(PageId id, int position, const LayerInfo &info)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    const int count = int(old->layers.size());
    if (position == 0)
        position = count ? GetLayerNo(GetActiveLayer(id)) + 1 : 1;
    if (position < 1 || position > count + 1 || (position == 1 && old->opaque()))
        return ErrorCode::BadArgument;
    // An indexed page takes no second layer, and the limit counts as at least 1.
    if (count && (!old->hasLayers() || count >= std::max(1, m_settings.layerLimit)))
        return old->hasLayers() ? ErrorCode::Memory : ErrorCode::BadArgument;

    auto page = editable(id);
    if (!page)
        return page.error();
    // The first layer of an indexed or opaque page becomes its background, filled with the
    // background colour. Other layers start with 0.
    const bool indexed = !(*page)->hasLayers(), background = !count && (indexed || (*page)->background.alpha() == 255);
    quint64 fill = 0;
    if (indexed)
        fill = (*page)->backgroundIndex;
    else if (background)
        fill = pixelOf((*page)->background, (*page)->pixelType());
    LayerRef layer = newLayer(**page, info, fill);
    // A background layer covers the page exactly, opaque and with normal blending, so what info
    // says about these is overruled.
    if (background) {
        layer->background = true;
        layer->offset = {};
        layer->pixels = Tiles((*page)->size, (*page)->pixelType(), fill);
        layer->blend = Blend::Normal;
        layer->opacity = 255;
    }
    const LayerId made = layer->id;
    (*page)->layers.insert(position - 1, layer);
    // On a gray page the fill may have come from a coloured background, so the pixels are made
    // gray once the layer is in place.
    if ((*page)->content == Content::Gray)
        pixels::makeGray((*page)->layers[position - 1]->pixels);
    return made;
}

Result<> CQXImageManager::DeleteLayer(PageId id, int number)
{
    const LayerId gone = GetLayer(id, number);
    if (gone == LayerId::None)
        return Error(NoSuchObject);
    // The layer's mask goes first, while it can still be found by the layer's id.
    if (const Layer *mask = m_store.page(id)->maskOf(gone))
        if (auto deleted = DeleteMask(id, GetLayerNo(mask->id)); !deleted)
            return deleted;
    auto page = editable(id);
    if (!page)
        return page.error();
    (*page)->layers.removeAt(number - 1);
    // Pixels floating above the deleted layer would have no owner to settle into.
    dropFloatingOf(**page, gone);
    if ((*page)->activeLayer == gone)
        (*page)->activeLayer = (*page)->layers.isEmpty() ? LayerId::None
                                                         : (*page)->layers.at(std::max(0, number - 2))->id;
    // Without a target of its own, the page sends edits to the active layer.
    if ((*page)->target == gone)
        (*page)->target = LayerId::None;
    return {};
}

// A layer as another page holds it: in that page's kind of pixels, under a new id.
LayerRef CQXImageManager::asLayerOf(const Page &page, const LayerRef &source)
{
    LayerRef layer = source;
    layer->id = m_store.newId<LayerId>();
    layer->pixels = layer->pixels.converted(page.pixelType());
    if (page.content == Content::Gray)
        pixels::makeGray(layer->pixels);
    return layer;
}

Result<LayerId> CQXImageManager::CopyLayer(PageId from, int number, PageId to, int position)
{
    if (auto loaded = LoadPageBody(from); !loaded)
        return loaded.error();
    if (GetLayer(from, number) == LayerId::None || !m_store.page(to))
        return Error(NoSuchObject);
    // A copy of the page with its floating layer settled, so the copied layer includes those
    // pixels while the source page keeps floating.
    const PageSnapshot source = settledPage(*m_store.page(from));
    auto target = editable(to);
    if (!target)
        return target.error();
    Page &page = **target;
    // The target must hold real layers, and nothing goes beneath an opaque page's background.
    if (position < 1 || position > page.layers.size() + 1 || (position == 1 && page.opaque()) || !page.hasLayers())
        return ErrorCode::BadArgument;
    if (!page.layers.isEmpty() && page.layers.size() >= std::max(1, m_settings.layerLimit))
        return ErrorCode::Memory;

    const LayerRef &original = source->layers.at(number - 1);
    LayerRef copy = asLayerOf(page, original);
    if (!source->hasLayers()) { // an indexed picture brings its colours
        // The conversion in asLayerOf can't know the palette, so the pixels are composed from the
        // source page.
        copy->pixels = composeTiles(visibleStack(*source), source->rect(), page.pixelType());
        if (page.content == Content::Gray)
            pixels::makeGray(copy->pixels);
    }
    // Only an empty opaque page takes a background layer as one.
    copy->background = original->background && page.layers.isEmpty() && page.background.alpha() == 255 &&
                       page.size == original->pixels.size();
    // Group numbers count within one page and could match a foreign group here.
    copy->linkGroup = 0;
    leaveToUser(*copy);
    // Text is adapted to the resolution of the page it comes to.
    keepTextSize(*copy, source->pxPerMeter, page.pxPerMeter);
    // Within one page the copy stays where it is. From another page it is centred if what is drawn
    // lies fully outside: with its middle at (1500, 300) on a page of 800 x 600, whose middle is
    // (399, 299), it moves by (-1101, -1).
    const QRect lies = from == to ? QRect() : drawnArea(*copy);
    const bool aside = !lies.isEmpty() && !lies.intersects(page.rect()); // of the other page: it comes into sight
    const QPoint by = aside ? page.rect().center() - lies.center() : QPoint();
    copy->offset += by;
    moveText(*copy, QTransform::fromTranslate(by.x(), by.y()));
    const LayerId made = copy->id;
    page.layers.insert(position - 1, copy);
    if (const Layer *mask = source->maskOf(original->id)) {
        // The mask gets an id of its own, points to the new layer and makes the same shift, so it
        // still covers the same parts.
        LayerRef own(new Layer(*mask));
        own->id = m_store.newId<LayerId>();
        own->maskOf = made;
        own->offset += by;
        page.masks.append(own);
    }
    return made;
}

Result<LayerId> CQXImageManager::MoveLayer(PageId from, int number, PageId to, int position)
{
    const LayerId id = GetLayer(from, number);
    if (id == LayerId::None || !m_store.page(to))
        return Error(NoSuchObject);
    // Within one page the layer keeps its id. A position past the top is cut back: 9 among four
    // layers means 4. The background can't be moved.
    if (from == to) {
        Page *page = m_store.edit(from);
        const int last = int(page->layers.size());
        if (position < 1 || page->layers.at(number - 1)->background || (position == 1 && page->opaque()))
            return ErrorCode::BadArgument;
        page->layers.move(number - 1, std::min(position, last) - 1);
        return id;
    }
    // Copied first and deleted after that, so a refused copy leaves the source page whole. The
    // layer has a new id on the other page.
    auto moved = CopyLayer(from, number, to, position);
    if (!moved)
        return moved;
    if (auto gone = DeleteLayer(from, number); !gone)
        return gone.error();
    return moved;
}

Result<int> CQXImageManager::MergeLayers(PageId id, QList<int> numbers, const Progress &progress)
{
    if (auto loaded = LoadPageBody(id, progress); !loaded)
        return loaded.error();
    // Sorted and freed of duplicates, so that testing the first and last number covers the whole
    // list. {4, 2, 2} becomes {2, 4}, and the returned number is 2.
    std::ranges::sort(numbers);
    numbers.erase(std::unique(numbers.begin(), numbers.end()), numbers.end());
    const Page &old = *m_store.page(id);
    if (!old.hasLayers() || numbers.isEmpty() || numbers.first() < 1 || numbers.last() > old.layers.size())
        return ErrorCode::BadArgument;
    const auto done = rework(id, progress, [=](Page &page, const Progress &progress) -> Result<> {
        // Settled first, so that floating pixels belong to their layer before it is merged.
        settleFloating(page);
        mergeLayers(page, numbers, progress);
        return {};
    });
    return done ? Result<int>(numbers.first()) : done.error();
}

// Returns the page as seen, as a loose layer, and leaves the page unchanged. An indexed page is
// composed in Rgba8.
Result<LayerRef> CQXImageManager::CopyFlattenLayers(PageId id) const
{
    const PageSnapshot page = Snapshot(id);
    if (!page)
        return Error(NoSuchObject);
    if (page->layers.isEmpty())
        return Error(EngineError::NoLayers);
    LayerRef layer(new Layer);
    layer->kind = LayerKind::Merged;
    layer->pixels = composeTiles(visibleStack(*page), page->rect(),
                                 page->hasLayers() ? page->pixelType() : PixelType::Rgba8);
    return layer;
}

Result<int> CQXImageManager::flatten(PageId id, bool keepTransparency, const Progress &progress)
{
    if (auto loaded = LoadPageBody(id, progress); !loaded)
        return loaded.error();
    const Page *page = m_store.page(id);
    if (page->layers.isEmpty())
        return Error(EngineError::NoLayers);
    // An indexed page has one layer already, so there is nothing to do but settle what floats.
    if (!page->hasLayers()) {
        FixFloatLayer(id);
        return 1;
    }
    const LayerId made = m_store.newId<LayerId>();
    const auto done = rework(id, progress, [=](Page &page, const Progress &progress) -> Result<> {
        settleFloating(page);
        flattenPage(page, made, keepTransparency, progress);
        return {};
    });
    return done ? Result<int>(1) : done.error();
}

Result<int> CQXImageManager::FlattenLayers(PageId id, const Progress &progress)
{
    return flatten(id, false, progress);
}

Result<int> CQXImageManager::FlattenLayersST(PageId id, const Progress &progress)
{
    return flatten(id, true, progress);
}

Result<LayerId> CQXImageManager::InsertBGLayer(PageId id, const LayerInfo &info, const QColor &color)
{
    const Page *old = m_store.page(id);
    if (!old)
        return Error(NoSuchObject);
    if (!old->hasLayers() || old->opaque())
        return ErrorCode::BadArgument;
    auto page = editable(id);
    if (!page)
        return page.error();
    // A background has to be opaque, so the alpha is forced to 255. The page's colour is set
    // before the fill is worked out from it, and that also makes both agree.
    QColor solid = color;
    solid.setAlpha(255);
    (*page)->setBackground(solid);
    LayerRef layer = newLayer(**page, {LayerKind::Image, info.name},
                              pixelOf((*page)->background, (*page)->pixelType()));
    layer->background = true;
    const LayerId made = layer->id;
    (*page)->layers.prepend(layer);
    return made;
}

Result<> CQXImageManager::BGLayerToNormalLayer(LayerId id)
{
    // page may be null for an unknown id, but IsBackGroundLayer is then false and ends the test
    // before page is used.
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!IsBackGroundLayer(id) || !page->hasLayers())
        return ErrorCode::BadArgument;
    m_store.edit(id)->background = false;
    return {};
}

bool CQXImageManager::IsBackGroundLayer(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    return layer && layer->background;
}

// Text

std::optional<TextLayer> CQXImageManager::GetTextLayer(LayerId id) const
{
    const Layer *layer = m_store.layer(id);
    return layer && layer->text ? std::optional(*layer->text) : std::nullopt;
}

Result<> CQXImageManager::SetTextLayer(LayerId id, const TextLayer &text)
{
    const Page *page = m_store.page(m_store.pageOf(id));
    if (!page || page->layerIndex(id) < 0)
        return Error(NoSuchObject);
    if (IsBackGroundLayer(id) || !page->hasLayers())
        return ErrorCode::BadArgument;
    // Painted at the page's resolution before the page is edited, as are the other values read
    // from it. The layer keeps both the text, to paint it anew, and the pixels.
    const PaintedText painted = paintText(text, page->pxPerMeter, page->pixelType());
    const bool gray = page->content == Content::Gray;
    Layer *layer = m_store.edit(id);
    layer->kind = LayerKind::Text;
    layer->text = std::make_shared<TextLayer>(text);
    layer->pixels = painted.pixels;
    layer->offset = painted.offset;
    if (gray)
        pixels::makeGray(layer->pixels);
    return {};
}

Result<> CQXImageManager::RasterizeTextLayer(LayerId id)
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return Error(NoSuchObject);
    if (layer->kind != LayerKind::Text)
        return ErrorCode::BadArgument;
    Layer *text = m_store.edit(id);
    // The pixels stay as last painted; the text behind them is dropped and can't be edited as text
    // any more.
    text->kind = LayerKind::Image;
    text->text.reset();
    return {};
}

// What a layer is called and how it lies on the others

Result<> CQXImageManager::SetLayerName(LayerId id, const QString &name)
{
    Layer *layer = m_store.edit(id, ImageStore::Aids);
    if (!layer)
        return Error(NoSuchObject);
    // exchange returns the old name, so leaveToUser runs on a real change. A name that differs
    // just beyond NameLimit doesn't count as one.
    if (std::exchange(layer->name, name.left(NameLimit)) != layer->name)
        leaveToUser(*layer);
    return {};
}

Result<> CQXImageManager::SetLayerOpacity(LayerId id, quint8 opacity)
{
    if (!m_store.layer(id))
        return Error(NoSuchObject);
    if (IsBackGroundLayer(id))
        return ErrorCode::BadArgument;
    m_store.edit(id)->opacity = opacity;
    return {};
}

Result<> CQXImageManager::SetLayerOverlapMethod(LayerId id, Blend blend)
{
    if (!m_store.layer(id))
        return Error(NoSuchObject);
    // A background keeps normal blending, and values after Lighten in the enum are refused.
    if (IsBackGroundLayer(id) || blend > Blend::Lighten)
        return ErrorCode::BadArgument;
    m_store.edit(id)->blend = blend;
    return {};
}

Result<> CQXImageManager::SetLayerLocked(LayerId id, bool locked)
{
    Layer *layer = m_store.edit(id);
    if (!layer)
        return Error(NoSuchObject);
    layer->locked = locked;
    return {};
}

Result<> CQXImageManager::SetLayerVisible(LayerId id, bool visible)
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return Error(NoSuchObject);
    // Listeners are told about a real change only, and once the new value is in place.
    if (layer->visible != visible) {
        m_store.keep(id)->visible = visible;
        NotifyLayerUpdate(id);
        NotifyLayerInfoUpdate(id);
    }
    return {};
}

// Joins the layer to the active layer's group and returns the group's number. 0 means not linked;
// a group the layer was in before is overwritten.
Result<quint16> CQXImageManager::SetLayerLink(LayerId id)
{
    const PageId pageId = m_store.pageOf(id);
    const LayerId active = GetActiveLayer(pageId);
    if (!m_store.layer(id) || !m_store.layer(active)) // a page may have masks only
        return Error(NoSuchObject);
    if (id == active || IsBackGroundLayer(id) || IsBackGroundLayer(active))
        return ErrorCode::BadArgument;
    Page *page = m_store.edit(pageId);
    quint16 group = page->find(active)->linkGroup;
    if (!group) {
        // A new group gets one more than the highest number on the page: with 0, 2 and 5 in use it
        // is 6.
        for (const LayerRef &layer : std::as_const(page->layers))
            group = std::max(group, layer->linkGroup);
        m_store.view(active)->linkGroup = ++group;
    }
    m_store.view(id)->linkGroup = group;
    return group;
}

Result<> CQXImageManager::DeleteLayerLink(LayerId id)
{
    const Layer *layer = m_store.layer(id);
    if (!layer)
        return Error(NoSuchObject);
    const quint16 group = layer->linkGroup;
    m_store.edit(id)->linkGroup = 0;
    QList<LayerId> left;
    for (const LayerRef &other : m_store.page(m_store.pageOf(id))->layers)
        if (group && other->linkGroup == group)
            left.append(other->id);
    // A link needs two layers. If A and B were linked and A leaves, B is set to 0 as well.
    if (left.size() == 1)
        m_store.view(left.first())->linkGroup = 0;
    return {};
}

// Where a layer lies

Result<> CQXImageManager::ChangeLayerPlacement(LayerId id, const QRect &placement)
{
    const Layer *old = m_store.layer(id);
    if (!old)
        return Error(NoSuchObject);
    if (placement.isEmpty() || old->background)
        return ErrorCode::BadArgument;
    Layer *layer = m_store.edit(id);
    // Area that is new is filled with 0, or in a mask with its own value for new area.
    layer->pixels = layer->pixels.resized(placement.size(), {}, layer->isMask() ? layer->newArea() : 0);
    layer->offset = placement.topLeft();
    return {};
}

// Moves a layer together with what hangs on it: layers of the same group, their linked masks and,
// for a floating layer, the selection and the mask that travels along. They are shifted by the
// same distance, so their places relative to each other stay.
Result<> CQXImageManager::SetLayerOffset(LayerId id, QPoint offset)
{
    const Layer *old = m_store.layer(id);
    if (!old)
        return Error(NoSuchObject);
    if (old->background)
        return ErrorCode::BadArgument;
    // From (10, 10) to (25, 5) this is (15, -5).
    const QPoint by = offset - old->offset;
    const quint16 group = old->isMask() ? 0 : old->linkGroup;
    Page *page = m_store.edit(m_store.pageOf(id));
    QList<LayerId> moving{id};
    for (const LayerRef &layer : std::as_const(page->layers))
        if (group && layer->linkGroup == group && layer->id != id)
            moving.append(layer->id);
    // The owner of a floating layer that carries a mask. Its linked mask moves too, or the owner
    // itself if that is a mask.
    const LayerId whole = old->kind == LayerKind::Float && page->floating->mask ? page->floating->owner : LayerId::None;
    for (const LayerRef &mask : std::as_const(page->masks))
        if (mask->mask == MaskKind::Layer && mask->linked && (moving.contains(mask->maskOf) || mask->maskOf == whole))
            moving.append(mask->id);
    if (old->kind == LayerKind::Float) // the selection goes along
        moving.append(page->masks.first()->id);
    // A mask that moves alone must still cover the page afterwards. It is spread before the move
    // over the page shifted back: moving by 15 to the right needs values from -15 on.
    const LayerId alone = page->maskIndex(whole) > 0 ? whole : old->maskOf != LayerId::None ? id : LayerId::None;
    if (alone != LayerId::None)
        spreadMask(*page, *m_store.view(alone), page->rect().translated(-by));
    // The moved layer is in the list from the start, so the owner is added just when it is the
    // mask that goes along.
    if (alone == whole && alone != LayerId::None)
        moving.append(alone);
    for (const LayerId each : std::as_const(moving)) {
        Layer *layer = m_store.view(each);
        layer->offset += by;
        moveText(*layer, QTransform::fromTranslate(by.x(), by.y()));
    }
    return {};
}

// Extends a layer or mask to cover its old area, the page and, for a mask, the layer it belongs
// to. If the result would exceed the largest size, or the layer is text, it stays as it is and
// that isn't an error.
Result<> CQXImageManager::GrowLayerToCanvas(LayerId id)
{
    const Page *page = m_store.page(m_store.pageOf(id));
    const Layer *old = m_store.layer(id);
    if (!page || !old)
        return Error(NoSuchObject);
    const Layer *masked = page->find(old->maskOf);
    const QRect all = old->placement() | page->rect() | (masked ? masked->placement() : QRect());
    const bool fits = all.size() == all.size().boundedTo(m_settings.largest).expandedTo({1, 1});
    if (fits && old->placement() != all && old->kind != LayerKind::Text)
        cover(*m_store.edit(id), all);
    return {};
}

// Lists the layer numbers at a point from the top down. Locked layers are included; invisible ones
// and those with opacity 0 are left out.
QList<int> CQXImageManager::PickupLayerAtPoint(PageId id, QPoint at) const
{
    QList<int> found;
    const Page *page = m_store.page(id);
    for (int i = page ? int(page->layers.size()) - 1 : -1; i >= 0; --i) {
        const Layer &layer = *page->layers.at(i);
        const Layer *mask = page->maskOf(layer.id);
        const quint64 pixel = layer.pixels.pixel(at - layer.offset);
        const bool there = layer.placement().contains(at) &&
                           (!page->hasLayers() || colorOf(pixel, page->pixelType()).alpha() > 0);
        // Hidden means fully covered. The XOR flips an inverted mask's value, so a stored 0 counts
        // as 255; at 254 the layer is still found.
        const bool hidden = mask && mask->inUse &&
                            (mask->pixels.pixel(at - mask->offset, 0) ^ (mask->inverted ? 255 : 0)) == 255;
        if (layer.visible && layer.opacity && there && !hidden)
            found.append(i + 1);
    }
    return found;
}

// Where edits go

Target CQXImageManager::GetPageTargetLayer(PageId id) const
{
    const Page *page = m_store.page(id);
    if (!page)
        return {};
    if (page->floating)
        return {TargetKind::Float, 0, page->floating->layer->id};
    if (const int mask = page->maskIndex(page->target); mask >= 0)
        return {TargetKind::Mask, quint16(mask), page->target};
    const LayerId active = GetActiveLayer(id);
    return {TargetKind::Layer, quint16(GetLayerNo(active)), active};
}

Result<> CQXImageManager::SetTargetLayer(PageId id, TargetKind kind, int number)
{
    // A floating layer can't be chosen by hand; asking for one gives NoSuchObject.
    const LayerId wanted = kind == TargetKind::Layer  ? GetLayer(id, number)
                           : kind == TargetKind::Mask ? GetMask(id, number)
                                                      : LayerId::None;
    if (wanted == LayerId::None)
        return Error(NoSuchObject);
    // Floating pixels settle if the target leaves their owner, and stay afloat if the owner itself
    // is chosen again.
    if (const Target owner = GetFloatOwnerLayer(id); owner.layer != LayerId::None && owner.layer != wanted)
        FixFloatLayerAutoUpdate(id);
    Page *page = m_store.view(id);
    page->target = wanted;
    // Choosing a mask leaves the active layer as it was, so edits can return to it.
    if (kind == TargetKind::Layer)
        page->activeLayer = wanted;
    return {};
}

} // namespace engine
