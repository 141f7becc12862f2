/*
 * Looks up, compares and changes the images, pages and layers that the store holds. Reading goes
 * from a layer to its page and on to its image through imageOf() and pageOf(), which remember
 * their last answers. Writing goes through edit() or keep(), which stamp the image with a new
 * serial, and then through view(), which hands out writable data. Pages and layers are shared
 * between states, so changes must take this way and not go through the pointers meant for reading.
 */
#include "imaging/engine/State.h"

namespace engine {

static int indexOf(const QList<LayerRef> &list, LayerId id)
{
    for (int i = 0; i < list.size(); ++i)
        if (list.at(i)->id == id)
            return i;
    return -1;
}

int Page::layerIndex(LayerId id) const
{
    return indexOf(layers, id);
}

int Page::maskIndex(LayerId id) const
{
    return indexOf(masks, id);
}

// Searches layers, then masks, then the floating layer. None is turned away first, so it cannot
// match by accident.
const Layer *Page::find(LayerId id) const
{
    if (id == LayerId::None)
        return nullptr;
    if (const int i = layerIndex(id); i >= 0)
        return layers.at(i).constData();
    if (const int i = maskIndex(id); i >= 0)
        return masks.at(i).constData();
    return floating && floating->layer->id == id ? floating->layer.constData() : nullptr;
}

// Leaves out the floating layer, which sits in a shared object of its own; ImageStore::view()
// handles that case.
Layer *Page::writable(LayerId id)
{
    if (const int i = layerIndex(id); i >= 0)
        return layers[i].data();
    const int i = maskIndex(id);
    return i >= 0 ? masks[i].data() : nullptr;
}

const Layer *Page::maskOf(LayerId layer) const
{
    for (const LayerRef &mask : masks)
        if (mask->mask == MaskKind::Layer && mask->maskOf == layer)
            return mask.constData();
    return nullptr;
}

void Page::setBackground(const QColor &color)
{
    // On a grey page pure red becomes 87, 87, 87, with its alpha kept. This depends on the content
    // at the time of the call, so content must be set before the background.
    const int gray = qGray(color.rgb());
    background = content == Content::Gray ? QColor(gray, gray, gray, color.alpha()) : color;
}

bool Page::looksOpaque() const
{
    const Layer *mask = pageMask();
    return opaque() && layers.first()->visible && !(mask && mask->inUse);
}

const Layer *Page::pageMask() const
{
    for (const LayerRef &mask : masks)
        if (mask->mask == MaskKind::Page)
            return mask.constData();
    return nullptr;
}

QImage PageLoader::glance() const
{
    // The lock is held while the picture is made, so threads that ask at the same time wait and
    // share one result instead of making it twice.
    const QMutexLocker lock(&m_lock);
    if (!m_glance)
        m_glance = m_makeGlance();
    return *m_glance;
}

const Page *ImageState::find(PageId id) const
{
    for (const PageRef &page : pages)
        if (page->id == id)
            return page.constData();
    return nullptr;
}

static bool same(const Layer &a, const Layer &b)
{
    const auto facts = [](const Layer &l) {
        return std::tie(l.id, l.kind, l.name, l.offset, l.locked, l.background, l.blend, l.opacity, l.linkGroup,
                        l.params, l.mask, l.inUse, l.linked, l.inverted, l.maskOf);
    };
    // Texts are equal if they are the same object or have equal contents; a layer with text never
    // equals one without.
    const bool sameText = a.text == b.text || (a.text && b.text && *a.text == *b.text);
    return &a == &b || (facts(a) == facts(b) && sameText && a.pixels == b.pixels);
}

static bool same(const Page &a, const Page &b)
{
    const auto facts = [](const Page &p) {
        // floating is compared as a pointer, so a floating layer that was copied for writing
        // counts as changed even if its contents are equal.
        return std::tie(p.id, p.name, p.size, p.pxPerMeter, p.content, p.depth, p.background, p.backgroundIndex,
                        p.transparentIndex, p.palette, p.selected, p.floating, p.guides, p.params, p.exif, p.loader);
    };
    const auto sameLayers = [](const QList<LayerRef> &some, const QList<LayerRef> &others) {
        return std::equal(some.begin(), some.end(), others.begin(), others.end(),
                          [](const LayerRef &one, const LayerRef &other) { return same(*one, *other); });
    };
    return &a == &b || (facts(a) == facts(b) && sameLayers(a.layers, b.layers) && sameLayers(a.masks, b.masks));
}

// Compares contents and leaves out the serials, so a state that was changed and then changed back
// still looks alike. Different numbers of pages make it false.
bool ImageState::looksLike(const ImageState &other) const
{
    return params == other.params &&
           std::equal(pages.begin(), pages.end(), other.pages.begin(), other.pages.end(),
                      [](const PageRef &one, const PageRef &another) { return same(*one, *another); });
}

QList<ImageId> ImageStore::images() const
{
    QList<ImageId> ids;
    for (const auto &[id, image] : m_images)
        ids.append(ImageId(id));
    return ids;
}

ImageRecord *ImageStore::create(ImageKind kind)
{
    auto record = std::make_unique<ImageRecord>();
    record->id = newId<ImageId>();
    record->kind = kind;
    record->now.serial = record->now.picture = newSerial();
    record->setSaved(true);
    // Called before the new image is entered, so a listener does not find it yet.
    if (onChange)
        onChange();
    return (m_images[quint32(record->id)] = std::move(record)).get();
}

ImageRecord *ImageStore::image(ImageId id)
{
    const auto found = m_images.find(quint32(id));
    return found == m_images.end() ? nullptr : found->second.get();
}

ImageId ImageStore::imageOf(PageId id) const
{
    const auto holds = [&](const ImageRecord *image) { return image && image->now.find(id); };
    if (id == PageId::None)
        return ImageId::None;
    // The remembered image is just a hint: it is used only if it still holds the page. Otherwise
    // all images are searched and the hint is renewed, so nothing has to clear it when pages move
    // or go.
    if (const auto seen = ImageId(m_pageImage.value(quint32(id))); holds(image(seen)))
        return seen;
    for (const auto &[number, image] : m_images) {
        if (holds(image.get())) {
            m_pageImage[quint32(id)] = number;
            return image->id;
        }
    }
    return ImageId::None;
}

PageId ImageStore::pageOf(LayerId id) const
{
    if (id == LayerId::None)
        return PageId::None;
    // Works like imageOf(): the remembered page must still hold the layer, or the search starts
    // over.
    const auto seen = PageId(m_layerPage.value(quint32(id)));
    if (const Page *page = this->page(seen); page && page->find(id))
        return seen;
    for (const auto &[number, image] : m_images) {
        for (const PageRef &page : image->now.pages) {
            if (page->find(id)) {
                m_layerPage[quint32(id)] = quint32(page->id);
                return page->id;
            }
        }
    }
    return PageId::None;
}

const Page *ImageStore::page(PageId id) const
{
    const ImageRecord *image = this->image(imageOf(id));
    return image ? image->now.find(id) : nullptr;
}

const Layer *ImageStore::layer(LayerId id) const
{
    const Page *page = this->page(pageOf(id));
    return page ? page->find(id) : nullptr;
}

PageRef *ImageStore::ref(PageId id)
{
    ImageRecord *image = this->image(imageOf(id));
    if (!image)
        return nullptr;
    // Told before the caller gets the pointer, so a listener runs before the new data is written.
    if (onChange)
        onChange();
    for (PageRef &page : image->now.pages)
        if (std::as_const(page)->id == id)
            return &page;
    return nullptr;
}

Page *ImageStore::view(PageId id)
{
    PageRef *page = ref(id);
    return page ? page->data() : nullptr;
}

Layer *ImageStore::view(LayerId id)
{
    Page *page = view(pageOf(id));
    if (!page)
        return nullptr;
    if (Layer *layer = page->writable(id))
        return layer;
    // pageOf() has already found the layer on this page, so if it is neither layer nor mask it
    // must be the floating one. That object may be shared with other states, so a copy is changed
    // and put in its place.
    auto floating = std::make_shared<Floating>(*page->floating);
    Layer *layer = floating->layer.data();
    page->floating = floating;
    return layer;
}

void ImageStore::edited(ImageId id, Change what)
{
    ImageRecord *image = this->image(id);
    if (!image)
        return;
    // This count is what sets edit() apart from keep(), which renews the serial without it.
    ++image->changes;
    if (onChange)
        onChange();
    kept(*image, what);
}

void ImageStore::kept(ImageRecord &image, Change what)
{
    // serial marks every change, picture just those to the picture. Say both are 40 and the next
    // serial is 41: a Picture change makes both 41, any other leaves picture at 40.
    image.now.serial = newSerial();
    if (what == Picture)
        image.now.picture = image.now.serial;
    // Reports a change that is made while nothing is open on the image. It comes before the caller
    // writes, so the listener still meets the old contents.
    if (image.open.isEmpty() && onLooseEdit)
        onLooseEdit(image.id);
}

Page *ImageStore::keep(PageId id, Change what)
{
    if (ImageRecord *image = this->image(imageOf(id)))
        kept(*image, what);
    return view(id);
}

Layer *ImageStore::keep(LayerId id)
{
    keep(pageOf(id));
    return view(id);
}

// The stamp comes first and the pointer last, so the callbacks are over by the time the caller
// holds writable data.
Page *ImageStore::edit(PageId id, Change what)
{
    edited(imageOf(id), what);
    return view(id);
}

Layer *ImageStore::edit(LayerId id, Change what)
{
    edited(imageOf(pageOf(id)), what);
    return view(id);
}

} // namespace engine
