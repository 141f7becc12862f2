/*
 * Keeps the open images and their pages in an ImageStore and offers the operations on them:
 * creating, copying, moving, loading, marking, splitting into channels and placing guides. Pages
 * may hold only their heads at first; LoadPageBody completes them before an operation needs
 * pixels. Changes do not signal at once in most cases: they start a timer of zero length, and
 * flushNotices then sends the collected notices in one go. tellFocus ends that round by comparing
 * the store with what was last told, which finds changes of active page, target, channels and
 * marks that nobody reported.
 */
#include "imaging/engine/ImageManager.h"

#include "imaging/Parallel.h"
#include "imaging/engine/Attended.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/formats/FormatElement.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

// A guard for work that creates images. Unless it is told to keep them, every image that is there
// at its end but was not at its start is deleted, so an early return leaves none behind.
ImageCreation::ImageCreation(CQXImageManager &images) : m_images(images), m_before(images.GetImages()) {}

ImageCreation::~ImageCreation()
{
    if (m_keep)
        return;
    for (const ImageId image : m_images.GetImages())
        if (!m_before.contains(image))
            (void)m_images.DeleteImage(image);
}

CQXImageManager::CQXImageManager(QObject *parent) : QObject(parent)
{
    m_later.setSingleShot(true);
    // An interval of 0 fires once control is back in the event loop. All changes made in one run
    // of code are so told together.
    m_later.setInterval(0);
    connect(&m_later, &QTimer::timeout, this, &CQXImageManager::flushNotices);
    m_store.onChange = [this] { later(); };
}

CQXImageManager::~CQXImageManager() = default;

PageSnapshot CQXImageManager::Snapshot(PageId page) const
{
    return PageSnapshot(m_store.page(page));
}

// Images

Result<> CQXImageManager::DeleteImage(ImageId id)
{
    const ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    // Told before the removal, so that listeners can still read the image.
    if (image->kind == ImageKind::Document)
        emit documentClosing(id);
    m_store.remove(id);
    if (m_active == id)
        SetActiveImage(ImageId::None);
    return {};
}

Result<ImageId> CQXImageManager::CopyImage(ImageId id, const Progress &progress)
{
    const ImageRecord *source = m_store.image(id);
    if (!source)
        return Error(NoSuchObject);
    // Goes over a copy of the list, because LoadPageBody puts new references into the original
    // one. All bodies are loaded before the copy is created, so a failure or cancel leaves no
    // half-made image.
    for (const PageRef &page : QList<PageRef>(source->now.pages))
        if (auto loaded = LoadPageBody(page->id, progress); !loaded)
            return loaded.error();
    ImageRecord *copy = m_store.create(ImageKind::Document);
    // The active page is carried over by its place, as the copied pages get new ids. GetPageNo
    // gives 0 for no page, which is clamped to the first.
    const int active = std::max(0, GetPageNo(source->activePage) - 1);
    for (const PageRef &page : source->now.pages)
        copy->now.pages.append(withNewIds(page));
    copy->now.params = source->now.params;
    if (!copy->now.pages.isEmpty())
        copy->activePage = copy->now.pages.at(active)->id;
    return copy->id;
}

void CQXImageManager::SetImageInfo(ImageId id, bool ready)
{
    // With ready false nothing happens; a saved image cannot be turned back into a modified one
    // here.
    if (ImageRecord *image = m_store.image(id); image && ready) {
        image->setSaved(true);
        image->toldModified = false;
    }
}

// Images are chosen by their titles, in lists and by recorded actions.
static QString freeTitle(const ImageStore &store, const ImageRecord &own, const QString &title)
{
    const QList<ImageId> all = store.images();
    const auto isTaken = [&](const QString &wanted) {
        return std::ranges::any_of(all, [&](ImageId id) { return id != own.id && store.image(id)->title == wanted; });
    };
    // A taken title first gets the name of the file's folder: a second "a.png" from /photos/trip
    // becomes "a.png (trip)". Only if that is taken as well does FreeName look for a further
    // variant.
    const QString folder = own.path.section(u'/', -2, -2);
    return FreeName(isTaken(title) && !folder.isEmpty() ? u"%1 (%2)"_s.arg(title, folder) : title, isTaken,
                    {u"%1 (%2)"_s});
}

void CQXImageManager::SetImageFile(ImageId id, const QString &path, const QString &title)
{
    if (ImageRecord *image = m_store.image(id)) {
        // The path has to be set before the title is made, since freeTitle takes the folder from
        // it.
        image->path = path;
        const FormatElement *format = m_formats ? m_formats->forSaving(path) : nullptr;
        // Without a path there is no file that could lack the aids. With one, they count as held
        // only if the format for saving is known and keeps masks.
        image->fileHoldsAids = path.isEmpty() || (format && format->keepsMasks);
        image->title = freeTitle(m_store, *image, title.isEmpty() ? path.section(u'/', -1) : title);
    }
}

ImageInfo CQXImageManager::GetImageInfo(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    if (!image)
        return {};
    return {int(image->now.pages.size()), image->kind, image->isModified(), image->path, image->title};
}

void CQXImageManager::SetActiveImage(ImageId image)
{
    // Emitted at once, unlike the notices that wait for the timer, and only on a real change.
    if (std::exchange(m_active, image) != image)
        emit activeImageChanged(image);
}

// Pages

PageId CQXImageManager::GetPage(ImageId id, int number) const
{
    // Page numbers count from 1. The result None covers an unknown image as well as a number out
    // of range, so callers can check both with one comparison.
    const ImageRecord *image = m_store.image(id);
    return image && number >= 1 && number <= image->now.pages.size() ? image->now.pages.at(number - 1)->id
                                                                     : PageId::None;
}

int CQXImageManager::GetPageNo(PageId page) const
{
    const ImageRecord *image = m_store.image(m_store.imageOf(page));
    for (int i = 0; image && i < image->now.pages.size(); ++i)
        if (image->now.pages.at(i)->id == page)
            return i + 1;
    return 0;
}

PageId CQXImageManager::GetActivePage(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    return image ? image->activePage : PageId::None;
}

Result<> CQXImageManager::SetActivePage(ImageId id, int number)
{
    const PageId page = GetPage(id, number);
    if (page == PageId::None)
        return Error(NoSuchObject);
    // If loading fails, the old page stays active.
    if (auto loaded = LoadPageBody(page); !loaded) // windows and tools need all of it
        return loaded;
    // This assignment does not pass through the store's edit calls, so the round of notices is
    // started by hand; tellFocus then sees the difference.
    m_store.image(id)->activePage = page;
    later();
    return {};
}

LayerRef CQXImageManager::newMask(MaskKind kind, const Page &page, quint8 value)
{
    LayerRef mask(new Layer);
    mask->id = m_store.newId<LayerId>();
    mask->kind = kind == MaskKind::Quick ? LayerKind::QuickMask : LayerKind::Mask;
    mask->mask = kind;
    mask->pixels = Tiles(page.size, PixelType::Byte, value);
    return mask;
}

// Inserts an empty page without layers, so callers that need pixels add a layer next. A position
// of one past the last page appends. The first page of an image also becomes its active one.
Result<PageId> CQXImageManager::CreatePage(ImageId id, const PageSpec &spec, int position)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    if (spec.size.isEmpty() || position < 1 || position > image->now.pages.size() + 1)
        return ErrorCode::BadArgument;
    // Each side has its own limit, and the area may not exceed 2^30 pixels; the product is made in
    // 64 bits, because two valid int sides can overflow an int. A page limit below 1 is treated as
    // 1.
    if (spec.size.width() > m_settings.largest.width() || spec.size.height() > m_settings.largest.height() ||
        qint64(spec.size.width()) * spec.size.height() > (qint64(1) << 30) ||
        image->now.pages.size() >= std::max(1, m_settings.pageLimit))
        return ErrorCode::Memory;

    PageRef page(new Page);
    page->id = m_store.newId<PageId>();
    page->name = spec.name.left(NameLimit);
    page->size = spec.size;
    page->pxPerMeter = spec.pxPerMeter;
    page->content = spec.content;
    // Only color and gray pages can be deep: a requested 12 becomes 16 if deep colour is allowed
    // and 8 if not. Indexed pages have 8 bits and mono pages 1, whatever was requested.
    page->depth = spec.content == Content::Mono                                                ? 1
                  : spec.content != Content::Indexed && spec.depth > 8 && m_settings.deepColor ? 16
                                                                                               : 8;
    page->setBackground(spec.background == Background::White   ? QColor(Qt::white)
                        : spec.background == Background::Color ? spec.color
                                                               : QColor(255, 255, 255, 0));
    if (spec.content == Content::Indexed) {
        for (const QColor &color : GetInitialPalette(page->background))
            page->palette.append(color.rgb());
        // The background takes the last of the 256 entries. That entry is transparent only for a
        // transparent background; -1 means that none is.
        page->backgroundIndex = 255;
        page->transparentIndex = spec.background == Background::Transparent ? 255 : -1;
    } else if (spec.content == Content::Mono) {
        // Entry 0 is black and entry 1 is white, and white is the background whatever spec asks
        // for.
        page->palette = {0xff000000, 0xffffffff};
        page->backgroundIndex = 1;
    }
    // Each new page starts with everything selected.
    page->masks.append(newMask(MaskKind::Selection, *page, 255));
    const PageId made = page->id;
    image->now.pages.insert(position - 1, page);
    if (image->activePage == PageId::None)
        image->activePage = made;
    m_store.edited(id);
    return made;
}

Result<> CQXImageManager::DeletePage(ImageId id, int number)
{
    ImageRecord *image = m_store.image(id);
    // GetPage also gives None for an unknown image, so the pointer is valid from here on.
    if (GetPage(id, number) == PageId::None)
        return Error(NoSuchObject);
    const PageId gone = image->now.pages.takeAt(number - 1)->id;
    if (image->activePage == gone) {
        // The page that moved up into the gap becomes active, or the new last one: of three pages,
        // deleting 2 activates the former 3, and deleting 3 activates 2. With no pages left the
        // number is 0 and the result None. The deletion stands even if that page cannot be loaded.
        image->activePage = GetPage(id, std::min(number, int(image->now.pages.size())));
        (void)LoadPageBody(image->activePage);
    }
    m_store.edited(id);
    return {};
}

// Gives a page that can live beside its source, in the same or another image. The batch mark
// belongs to the source and is not copied.
PageRef CQXImageManager::withNewIds(const PageRef &source)
{
    PageRef page = source;
    page->id = m_store.newId<PageId>();
    renewIds(*page);
    page->batchMarked = false;
    return page;
}

// Gives new ids to layers, masks and the floating layer, and keeps the references between them
// intact. The ids must all be known before any reference is translated: if layer 1 becomes 41, a
// mask with maskOf 1 must get 41. None is entered as its own translation, so "no layer" stays
// that.
void CQXImageManager::renewIds(Page &page)
{
    QHash<LayerId, LayerId> ids{{LayerId::None, LayerId::None}};
    for (QList<LayerRef> *list : {&page.layers, &page.masks}) {
        for (LayerRef &layer : *list) {
            const LayerId old = std::as_const(layer)->id;
            ids.insert(old, layer->id = m_store.newId<LayerId>());
        }
    }
    for (LayerRef &mask : page.masks)
        if (std::as_const(mask)->maskOf != LayerId::None)
            mask->maskOf = ids.value(std::as_const(mask)->maskOf);
    if (page.floating) {
        // The floating part is shared by pointer with the page that was copied. It is therefore
        // changed in a copy of its own, or the source page would get the new ids too.
        Floating floating = *page.floating;
        floating.layer->id = m_store.newId<LayerId>();
        floating.owner = ids.value(floating.owner);
        page.floating = std::make_shared<Floating>(floating);
    }
    page.activeLayer = ids.value(page.activeLayer);
    page.target = ids.value(page.target);
}

Result<> CQXImageManager::MovePage(ImageId from, int number, ImageId to, int position)
{
    ImageRecord *source = m_store.image(from), *target = m_store.image(to);
    const PageId moved = GetPage(from, number);
    if (!source || !target || moved == PageId::None)
        return Error(NoSuchObject);
    if (position < 1)
        return ErrorCode::BadArgument;
    if (source == target) {
        // Within one image the page keeps its id and only changes its place; a position past the
        // end means the last one.
        source->now.pages.move(number - 1, std::min<qsizetype>(position, source->now.pages.size()) - 1);
        m_store.edited(from);
        return {};
    }
    if (target->now.pages.size() >= std::max(1, m_settings.pageLimit))
        return ErrorCode::Memory;
    // Loaded before its reference is taken from the list below, so that the target receives the
    // complete page.
    if (auto loaded = LoadPageBody(moved); !loaded)
        return loaded;
    // Undo may bring the page back where it came from, so it lives on under new ids.
    const PageRef page = withNewIds(source->now.pages.at(number - 1));
    // A position past the end appends: 9 in an image of two pages gives index 2.
    target->now.pages.insert(std::min<qsizetype>(position - 1, target->now.pages.size()), page);
    if (target->activePage == PageId::None)
        target->activePage = page->id;
    m_store.edited(to);
    // Deleted last, so that the page is already in its new place when it leaves the old one. Both
    // images are changed, each with its own record.
    return DeletePage(from, number);
}

Result<PageId> CQXImageManager::CopyPage(ImageId from, int number, ImageId to, int position, const Progress &progress)
{
    ImageRecord *target = m_store.image(to);
    const PageId source = GetPage(from, number);
    if (!target || source == PageId::None)
        return Error(NoSuchObject);
    if (position < 1)
        return ErrorCode::BadArgument;
    if (target->now.pages.size() >= std::max(1, m_settings.pageLimit))
        return ErrorCode::Memory;
    if (auto loaded = LoadPageBody(source, progress); !loaded)
        return loaded.error();
    // The source is looked up again, because loading has replaced its page reference.
    const PageRef page = withNewIds(m_store.image(from)->now.pages.at(number - 1));
    const PageId made = page->id;
    target->now.pages.insert(std::min<qsizetype>(position - 1, target->now.pages.size()), page);
    if (target->activePage == PageId::None)
        target->activePage = made;
    m_store.edited(to);
    return made;
}

Result<> CQXImageManager::SetPageName(PageId id, const QString &name)
{
    Page *page = m_store.edit(id, ImageStore::Aids);
    if (!page)
        return Error(NoSuchObject);
    page->name = name.left(NameLimit);
    return {};
}

static int channelsOf(const Page &page, bool withAlpha)
{
    return (page.content == Content::Color ? 3 : 1) + (withAlpha && page.hasLayers() ? 1 : 0);
}

PageInfo CQXImageManager::GetPageInfo(PageId id) const
{
    const Page *page = m_store.page(id);
    if (!page)
        return {};
    // A page that could have alpha reports it only if it is not opaque. Without any layers the
    // background alone decides.
    const bool alpha = page->hasLayers() &&
                       !(page->layers.isEmpty() ? page->background.alpha() == 255 : page->opaque());
    PageInfo info;
    info.name = page->name;
    info.size = page->size;
    info.pxPerMeter = page->pxPerMeter;
    info.format = {modeOf(*page), page->depth};
    info.channels = channelsOf(*page, alpha);
    // Alpha is the last channel: a color page with it has 4 channels and alpha is number 3;
    // without it the number is -1.
    info.alphaChannel = alpha ? info.channels - 1 : -1;
    info.background = page->background;
    info.backgroundIndex = page->backgroundIndex;
    info.transparentIndex = page->transparentIndex;
    info.layerCount = int(page->layers.size());
    info.activeLayer = GetLayerNo(GetActiveLayer(id));
    info.batchMarked = page->batchMarked;
    info.bodyLoaded = !page->loader;
    return info;
}

bool CQXImageManager::IsNullPage(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->loader;
}

// Completes a page whose head alone is known; for a complete page it does nothing. The body is
// read into a separate reference and put into the store only on success, so after an error or
// cancel the stored page still has its loader and can be tried again.
Result<> CQXImageManager::LoadPageBody(PageId id, const Progress &progress)
{
    const Page *page = m_store.page(id);
    if (!page)
        return Error(NoSuchObject);
    if (!page->loader)
        return {};
    auto loaded = attended(progress,
                           [page = *m_store.ref(id)](const Attendance &attendance) mutable -> Result<PageRef> {
                               if (auto body = loadBody(*page, attendance); !body)
                                   return body.error();
                               return page;
                           });
    if (!loaded)
        return loaded.error();
    // Looked up only now, since a pointer taken before the wait might no longer be valid.
    ImageRecord *image = m_store.image(m_store.imageOf(id));
    if (!image)
        return Error(NoSuchObject); // closed meanwhile
    PageRef whole = *loaded;
    // loadBody numbers layers from 1 in each page; these numbers are replaced by ids from the
    // store.
    renewIds(*whole);
    *m_store.ref(id) = whole; // no change that undo would know
    // Nor may undo bring back a page without its body.
    const auto complete = [&](ImageState &state) {
        for (PageRef &old : state.pages) {
            if (std::as_const(old)->id == id && std::as_const(old)->loader) {
                PageRef filled = whole;
                // Name, guides and parameters may differ from step to step, so each old state
                // keeps its own and takes only the rest from the loaded page.
                filled->name = std::as_const(old)->name;
                filled->guides = std::as_const(old)->guides;
                filled->params = std::as_const(old)->params;
                old = filled;
            }
        }
    };
    for (auto &step : image->undo)
        complete(step.state);
    for (auto &step : image->redo)
        complete(step.state);
    for (auto &begun : image->open)
        complete(begun.state);
    return {};
}

// Loading comes before the edit begins, so that the state kept for undo already has the body.
Result<Page *> CQXImageManager::editable(PageId id, ImageStore::Change what)
{
    if (auto loaded = LoadPageBody(id); !loaded)
        return loaded.error();
    return m_store.edit(id, what);
}

std::optional<CQXImageManager::PixelValue> CQXImageManager::GetPagePixel(PageId id, QPoint at) const
{
    const Page *page = m_store.page(id);
    if (!page || !page->rect().contains(at) || page->layers.isEmpty())
        return {};
    const PixelType type = page->hasLayers() ? page->pixelType() : PixelType::Rgba8;
    // One composed pixel takes at most four channels of 16 bits, which just fit into these 8
    // bytes.
    quint64 pixel = 0;
    compose(visibleStack(*page), QRect(at, QSize(1, 1)), type, false, reinterpret_cast<uchar *>(&pixel), 8);
    PixelValue value{colorOf(pixel, type)};
    // hasLayers() can be false although the list is not empty: such a page keeps palette indices
    // in its first layer, and the index is given besides the colour.
    if (!page->hasLayers())
        value.index = int(page->layers.first()->pixels.pixel(at));
    return value;
}

QList<int> CQXImageManager::GetMPPSelectPages(ImageId id) const
{
    QList<int> numbers;
    const ImageRecord *image = m_store.image(id);
    for (int i = 0; image && i < image->now.pages.size(); ++i)
        if (image->now.pages.at(i)->batchMarked)
            numbers.append(i + 1);
    return numbers;
}

Result<> CQXImageManager::SetMPPSelectPages(ImageId id, const QList<int> &numbers, MarkMode mode)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    const auto wrong = [&](int number) { return number < 1 || number > image->now.pages.size(); };
    // All numbers are checked before the first mark changes, so a wrong one leaves the marks as
    // they were.
    if (std::ranges::any_of(numbers, wrong))
        return ErrorCode::BadArgument;
    for (int i = 0; i < image->now.pages.size(); ++i) {
        const bool named = numbers.contains(i + 1), was = std::as_const(image->now.pages).at(i)->batchMarked;
        // With pages 1 and 2 marked and 2 and 3 named, Set gives 2 and 3, Add gives 1 to 3, Remove
        // leaves 1, and the remaining mode switches the named ones, which gives 1 and 3.
        const bool now = mode == MarkMode::Set      ? named
                         : mode == MarkMode::Add    ? was || named
                         : mode == MarkMode::Remove ? was && !named
                                                    : was != named;
        // Pages are reached through the mutable list only if their mark changes; reading above
        // goes through std::as_const.
        if (now != was)
            image->now.pages[i]->batchMarked = now;
    }
    later();
    return {};
}

void CQXImageManager::SetPageMPPSelectState(PageId id, bool marked)
{
    if (Page *page = m_store.view(id))
        page->batchMarked = marked;
}

bool CQXImageManager::IsPageMPPSelect(PageId id) const
{
    const Page *page = m_store.page(id);
    return page && page->batchMarked;
}

// Channels

ChannelFlags CQXImageManager::GetChannelShowState(PageId id) const
{
    const Page *page = m_store.page(id);
    return page ? page->shownChannels : AllChannels;
}

ChannelFlags CQXImageManager::GetChannelActiveState(PageId id) const
{
    const Page *page = m_store.page(id);
    return page ? page->activeChannels : AllChannels;
}

// Serves both sets of flags through a pointer to member. Only color pages have channels to choose,
// and at least one must stay on. Setting the same flags again does not touch the store.
static Result<> setChannels(ImageStore &store, PageId id, ChannelFlags Page::*which, ChannelFlags flags)
{
    const Page *page = store.page(id);
    if (!page)
        return Error(NoSuchObject);
    if (page->content != Content::Color || flags == ChannelFlags{})
        return ErrorCode::BadArgument;
    if (page->*which != flags)
        store.keep(id, ImageStore::Aids)->*which = flags;
    return {};
}

Result<> CQXImageManager::SetChannelShowState(PageId page, ChannelFlags shown)
{
    return setChannels(m_store, page, &Page::shownChannels, shown);
}

Result<> CQXImageManager::SetChannelActiveState(PageId page, ChannelFlags active)
{
    return setChannels(m_store, page, &Page::activeChannels, active);
}

// Makes three new images, in the order red, green, blue, each with a gray page of the same size
// and depth. Needs a color page that, once settled, has a single opaque layer.
Result<std::array<ImageId, 3>> CQXImageManager::SeparatePageChannel(PageId id)
{
    if (auto loaded = LoadPageBody(id); !loaded)
        return loaded.error();
    const PageSnapshot page = settledPage(*m_store.page(id));
    if (page->content != Content::Color || page->layers.size() != 1 || !page->opaque())
        return Error(EngineError::FilterColorMode);
    std::array<ImageId, 3> made;
    for (int channel = 0; channel < 3; ++channel) {
        made[channel] = *CreateImage();
        PageSpec spec{page->name, page->size, page->pxPerMeter, Content::Gray, page->depth};
        auto gray = CreatePage(made[channel], spec, 1);
        if (!gray)
            return gray.error();
        auto layer = CreateLayer(*gray, 1, {LayerKind::Image, page->layers.first()->name});
        if (!layer)
            return layer.error();
        Tiles tiles = page->layers.first()->pixels;
        tiles.edit(tiles.rect(), [&](const QRect &part, uchar *bits) {
            // Gray pages keep four channels per pixel with the first three equal: for channel 1,
            // (10, 20, 30, 255) becomes (20, 20, 20, 255). Rows advance by the full tile width,
            // even where part is narrower. As the step counts elements, the same code serves 8 and
            // 16 bits.
            const auto spread = [&](auto *pixels) {
                for (int y = 0; y < part.height(); ++y, pixels += 4 * Tiles::Side)
                    for (int x = 0; x < part.width(); ++x)
                        pixels[4 * x] = pixels[4 * x + 1] = pixels[4 * x + 2] = pixels[4 * x + channel];
            };
            page->depth == 16 ? spread(reinterpret_cast<quint16 *>(bits)) : spread(bits);
        });
        tiles.simplify(tiles.rect());
        m_store.edit(*layer)->pixels = tiles;
    }
    return made;
}

// The reverse of SeparatePageChannel: three gray pages become the red, green and blue of one new
// page. Sizes and depths must match those of the first, and each page must have a single opaque
// layer.
Result<ImageId> CQXImageManager::IntegratePageChannel(const std::array<PageId, 3> &pages)
{
    PageSnapshot sources[3];
    for (int i = 0; i < 3; ++i) {
        if (auto loaded = LoadPageBody(pages[i]); !loaded)
            return loaded.error();
        sources[i] = settledPage(*m_store.page(pages[i]));
        if (sources[i]->content != Content::Gray || sources[i]->layers.size() != 1 || !sources[i]->opaque())
            return Error(EngineError::FilterColorMode);
        if (sources[i]->size != sources[0]->size || sources[i]->depth != sources[0]->depth)
            return ErrorCode::BadArgument;
    }
    const Page &first = *sources[0];
    const ImageId image = *CreateImage();
    auto page = CreatePage(image, {first.name, first.size, first.pxPerMeter, Content::Color, first.depth}, 1);
    if (!page)
        return page.error();
    auto layer = CreateLayer(*page, 1, {LayerKind::Image, first.layers.first()->name});
    if (!layer)
        return layer.error();
    // The first page's pixels are the start, so red and alpha are already in place and only
    // channels 1 and 2 are filled in.
    Tiles tiles = first.layers.first()->pixels;
    tiles.edit(tiles.rect(), [&](const QRect &part, uchar *bits) {
        for (int channel = 1; channel < 3; ++channel) {
            const QImage from = sources[channel]->layers.first()->pixels.image(part);
            const auto take = [&](auto *pixels) {
                for (int y = 0; y < part.height(); ++y, pixels += Tiles::Side * 4) {
                    const auto *row = reinterpret_cast<const std::remove_pointer_t<decltype(pixels)> *>(
                        from.constScanLine(y));
                    // The three colour channels of a gray pixel are equal, so reading the first is
                    // enough.
                    for (int x = 0; x < part.width(); ++x)
                        pixels[4 * x + channel] = row[4 * x];
                }
            };
            first.depth == 16 ? take(reinterpret_cast<quint16 *>(bits)) : take(bits);
        }
    });
    m_store.edit(*layer)->pixels = tiles;
    return image;
}

// Guides

int CQXImageManager::GetGuideCount(PageId id) const
{
    const Page *page = m_store.page(id);
    return page ? int(page->guides.size()) : 0;
}

Guide CQXImageManager::GetGuideInfo(PageId id, int number) const
{
    const Page *page = m_store.page(id);
    // Guides count from 0, unlike pages and layers. A number out of range gives a default guide.
    return page ? page->guides.value(number) : Guide{};
}

Result<int> CQXImageManager::AddGuide(PageId id, const Guide &guide)
{
    // Checked before the store is asked for an edit, so a refused guide leaves no trace there.
    if (!isWithinReach(guide))
        return ErrorCode::BadArgument;
    Page *page = m_store.edit(id, ImageStore::Aids);
    if (!page)
        return Error(NoSuchObject);
    page->guides.append(guide);
    return int(page->guides.size()) - 1;
}

Result<> CQXImageManager::UpdateGuide(PageId id, int number, const Guide &guide)
{
    // An unknown page has a count of 0, so this test catches it too and the pointer used below
    // cannot be null.
    if (number < 0 || number >= GetGuideCount(id))
        return Error(NoSuchObject);
    if (!isWithinReach(guide))
        return ErrorCode::BadArgument;
    m_store.edit(id, ImageStore::Aids)->guides[number] = guide;
    return {};
}

Result<> CQXImageManager::DeleteGuide(PageId id, int number)
{
    if (number < 0 || number >= GetGuideCount(id))
        return Error(NoSuchObject);
    // Guides after the deleted one move down by one, so numbers that callers remembered for them
    // no longer fit.
    m_store.edit(id, ImageStore::Aids)->guides.removeAt(number);
    return {};
}

// Notices

void CQXImageManager::later()
{
    // A running timer is not started again; further changes join the round that is already due.
    if (!m_later.isActive())
        m_later.start();
}

template <class T>
static void addOnce(QList<T> &list, const T &value)
{
    if (!list.contains(value))
        list.append(value);
}

void CQXImageManager::NotifyImageUpdate(ImageId image)
{
    addOnce(m_notices.images, image);
    later();
}

void CQXImageManager::NotifyPageUpdate(PageId page)
{
    addOnce(m_notices.pages, page);
    later();
}

void CQXImageManager::NotifyMaskUpdate(PageId page, int number)
{
    addOnce(m_notices.masks, {page, number});
    later();
}

void CQXImageManager::NotifyLayerInfoUpdate(LayerId layer)
{
    addOnce(m_notices.infos, layer);
    later();
}

static QRect wholePage(const ImageStore &store, LayerId layer)
{
    const Page *page = store.page(store.pageOf(layer));
    return page ? page->rect() : QRect();
}

// Areas reported for the same layer are united until the next round, and an empty area stands for
// the whole page. A full update also ends the stroke state of that layer for the round.
void CQXImageManager::NotifyLayerUpdate(LayerId layer, const QRect &area)
{
    auto &[changed, stroke] = m_notices.layers[layer];
    changed |= area.isEmpty() ? wholePage(m_store, layer) : area;
    stroke = false;
    later();
}

void CQXImageManager::NotifyLayerUpdateRT(LayerId layer, const QRect &area)
{
    // Must be asked before the access below creates the entry. The stroke flag holds only if all
    // updates of the round came this way: two of them give true, but one after NotifyLayerUpdate
    // stays false.
    const bool known = m_notices.layers.contains(layer);
    auto &[changed, stroke] = m_notices.layers[layer];
    changed |= area.isEmpty() ? wholePage(m_store, layer) : area;
    stroke = !known || stroke;
    later();
}

// Where the next change would go: the floating part first, then a mask chosen as the target, then
// the active layer. If the active layer is no longer in the list, the last and so topmost layer
// takes its place.
static LayerId targetOf(const Page &page)
{
    if (page.floating)
        return page.floating->layer->id;
    if (page.maskIndex(page.target) >= 0)
        return page.target;
    return page.layers.isEmpty() || page.layerIndex(page.activeLayer) >= 0 ? page.activeLayer : page.layers.last()->id;
}

void CQXImageManager::flushNotices()
{
    // Stopped here because a direct call may come before the timer; the pending round would
    // otherwise run again for nothing.
    m_later.stop();
    // The list is emptied before the first signal. What listeners report while they are called
    // goes into a new round instead of changing the lists being walked.
    const Notices notices = std::exchange(m_notices, {});
    for (const ImageId image : notices.images)
        emit imageUpdated(image);
    for (const PageId page : notices.pages)
        emit pageUpdated(page);
    for (auto it = notices.layers.begin(); it != notices.layers.end(); ++it)
        emit layerUpdated(it.key(), it->first, it->second);
    for (const LayerId layer : notices.infos)
        emit layerInfoUpdated(layer);
    for (const auto &[page, number] : notices.masks)
        emit maskUpdated(page, number);
    tellFocus();
}

// Rebuilds m_told from the store and compares it with the former contents, so images and pages
// that are gone drop out by themselves. An image seen for the first time causes no signal about
// its active page.
void CQXImageManager::tellFocus()
{
    QHash<ImageId, Told> before = std::exchange(m_told, {});
    QList<PageId> channels, targets;
    QList<ImageId> activePages, marks;
    for (const ImageId id : m_store.images()) {
        const ImageRecord &image = *m_store.image(id);
        const bool known = before.contains(id);
        const Told old = before.take(id);
        Told &now = m_told[id];
        now.activePage = image.activePage;
        if (known && now.activePage != old.activePage)
            activePages.append(id);
        bool marked = false;
        for (const PageRef &page : image.now.pages) {
            const Told::OfPage is{targetOf(*page), page->shownChannels, page->activeChannels, page->batchMarked};
            const auto was = old.pages.constFind(page->id);
            now.pages.insert(page->id, is);
            if (was == old.pages.constEnd())
                continue; // whoever made the page tells of it
            if (is.target != was->target)
                targets.append(page->id);
            if (is.shown != was->shown || is.active != was->active)
                channels.append(page->id);
            // Gathered over all pages, so an image is named once however many of its marks
            // changed.
            marked |= is.marked != was->marked;
        }
        if (marked)
            marks.append(id);
    }
    // Signals wait until the comparison is complete, since a listener may change the store or
    // start another round.
    for (const ImageId image : activePages)
        emit activePageChanged(image);
    for (const PageId page : targets)
        emit targetChanged(page);
    for (const PageId page : channels)
        emit channelUpdated(page);
    for (const ImageId image : marks)
        emit pageMarksChanged(image);
}

} // namespace engine
