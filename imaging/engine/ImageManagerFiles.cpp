/*
 * Brings images in from files, writes them out again and trims them to what the settings allow.
 * Loading reads a file into an image state, which AdoptImage then enters in the store under new
 * ids; saving looks up the record and hands its state to the format's writer. Questions about a
 * file on disk go through a probe and leave the store alone. FoldImageLimit works on an image
 * already in the store and reports what it had to give up. Page numbers count from 1 throughout.
 */
#include "imaging/Picture.h"
#include "imaging/engine/ImageManager.h"
#include "imaging/engine/formats/FormatElement.h"
#include "imaging/engine/formats/LayeredFormat.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace engine {

using EngineError::NoSuchObject;

// Gives the pages ids of this store before the record is made, so that two images read from one
// file don't share any page id. A page that still has a loader doesn't get its inner ids renewed
// here. A resolution of 0 or less is replaced by the default, as later sizes on paper are worked
// out from it.
ImageId CQXImageManager::AdoptImage(ImageState state, const QString &path, ImageKind kind)
{
    for (PageRef &page : state.pages) {
        page->id = m_store.newId<PageId>();
        if (!page->loader)
            renewIds(*page);
        if (page->pxPerMeter <= 0)
            page->pxPerMeter = m_settings.defaultResolution;
    }
    ImageRecord *image = m_store.create(kind);
    image->now.pages = state.pages;
    image->now.params = state.params;
    image->now.partly = state.partly;
    if (!state.pages.isEmpty())
        image->activePage = std::as_const(state.pages).first()->id;
    if (!path.isEmpty())
        SetImageFile(image->id, path);
    return image->id;
}

ImageState CQXImageManager::GetImageState(ImageId id) const
{
    const ImageRecord *image = m_store.image(id);
    return image ? image->now : ImageState();
}

Result<ImageId> CQXImageManager::LoadImageA(const QString &path, const Format &format, const Progress &progress,
                                            const SaveOptions &options)
{
    auto image = readImage(*m_formats, path, format, progress, options);
    return image ? Result<ImageId>(AdoptImage(*image, path)) : image.error();
}

Result<ImageId> CQXImageManager::LoadImageExec(const QString &path)
{
    // Loaded like an ordinary image and then marked as a work image, so the path and ids are set
    // in the same way.
    auto image = LoadImageA(path);
    if (image)
        m_store.image(*image)->kind = ImageKind::Work;
    return image;
}

Result<FileImageInfo> CQXImageManager::GetImageInfoFromFile(const QString &path) const
{
    const auto info = picture::probe(path);
    return info ? Result<FileImageInfo>(FileImageInfo{int(info->pages.size())}) : info.error();
}

Result<FilePageInfo> CQXImageManager::GetPageInfoFromFile(const QString &path, int page) const
{
    const auto info = picture::probe(path);
    if (!info)
        return info.error();
    // Callers count pages from 1, the probe's list from 0.
    if (page < 1 || page > info->pages.size())
        return Error(NoSuchObject);
    const picture::PageInfo &head = info->pages.at(page - 1);
    return FilePageInfo{head.size, head.bits, head.perMetre > 0 ? head.perMetre : m_settings.defaultResolution};
}

QImage CQXImageManager::GetImageThumbNailFromFile(const QString &path, int page, QSize box) const
{
    const auto info = GetPageInfoFromFile(path, page);
    if (!info || box.isEmpty())
        return {};
    picture::Want want;
    want.page = page - 1;
    // Fits the page into the box without enlarging it. 4000 x 3000 in a box of 200 x 200 gives 200
    // x 150, while 50 x 40 stays as it is. A strip of 10000 x 20 in 100 x 100 would scale to a
    // height of 0, which expandedTo raises to 1.
    want.size = info->size.boundedTo(info->size.scaled(box, Qt::KeepAspectRatio)).expandedTo({1, 1});
    const auto picture = picture::decode(path, want);
    return picture ? *picture : QImage();
}

Result<SaveKind> CQXImageManager::SaveImage(ImageId id, const QString &path, const Format &format,
                                            const Progress &progress)
{
    // The file the image belongs to goes along in the options, besides the path to write to.
    return SaveImageExtOptions(id, path, format, {{}, GetImageFilePath(id)}, progress);
}

Result<SaveKind> CQXImageManager::SaveImageExtOptions(ImageId id, const QString &path, const Format &format,
                                                      const SaveOptions &options, const Progress &progress)
{
    const ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    // The writer is given the number of the active page, at least 1 even where no page is active.
    return writeImage(*m_formats, image->now, std::max(1, GetPageNo(image->activePage)), path, format, options,
                      progress);
}

Result<> CQXImageManager::SaveEmbeddedImageToKVC(ImageId image, const QString &path)
{
    const auto saved = SaveImage(image, path, {u"qxFKVC"_s, 1}); // without loss
    return saved ? Result<>() : saved.error();
}

bool CQXImageManager::IsPossibleToSaveAs(const QString &name, ImageId id) const
{
    const FormatElement *format = m_formats->forSaving(name);
    return format && IsPossibleToSaveColorMode(id, m_formats->idOf(*format));
}

QStringList CQXImageManager::GetLosses(const FormatElement *format, ImageId id) const
{
    return format ? lossesOf(*format, GetImageState(id), GetPageNo(GetActivePage(id))) : QStringList();
}

bool CQXImageManager::IsPossibleToSaveColorMode(ImageId id, const Format &format) const
{
    const ImageRecord *image = m_store.image(id);
    const FormatElement *writer = m_formats->find(format);
    // One page that the writer can't take rules out the whole image. An image without pages
    // passes, since all_of holds for an empty list.
    return image && writer && writer->canSave() &&
           std::ranges::all_of(image->now.pages, [&](const PageRef &page) { return writer->accepts(*page); });
}

// Adds up the raw pixel bytes, without compression, of page number or, with 0, of the whole image.
// An unknown image gives 0.
qint64 CQXImageManager::GetSaveDataSize(ImageId id, int number, const Format &format) const
{
    qint64 sum = 0;
    const ImageRecord *image = m_store.image(id);
    const FormatElement *writer = m_formats->find(format);
    for (int i = 0; image && i < image->now.pages.size(); ++i) {
        const PageInfo info = GetPageInfo(image->now.pages.at(i)->id);
        // Widened before multiplying, as the product of two ints could overflow on large pages.
        const qint64 pixels = qint64(info.size.width()) * info.size.height();
        const int layers = writer && !writer->singleLayer ? std::max(1, info.layerCount) : 1;
        // Bits are rounded up to bytes for the page as a whole, not by row: 10 x 3 pixels of 1 bit
        // are 30 bits, so 4 bytes. Layers multiply the rounded figure.
        if (number == 0 || number == i + 1)
            sum += (pixels * info.format.depth * info.channels + 7) / 8 * layers;
    }
    return sum;
}

// Cuts pages first, then masks, layers and depth page by page, and returns flags for what was
// lost. An error ends it at once, and the steps done before it stay done.
Result<FoldFlags> CQXImageManager::FoldImageLimit(ImageId id)
{
    ImageRecord *image = m_store.image(id);
    if (!image)
        return Error(NoSuchObject);
    FoldFlags folded;
    folded.setFlag(FilmLeft, std::exchange(image->now.partly, false)); // told: from now on it is a picture of its own
    // At least one page is kept. Pages go from the end, before the loop below, so no body is
    // loaded for a page that is dropped anyway.
    const int pages = std::max(1, m_settings.pageLimit);
    while (image->now.pages.size() > pages) {
        if (auto done = DeletePage(id, int(image->now.pages.size())); !done)
            return done.error();
        folded |= PagesCut;
    }
    for (int no = 1; no <= GetImageInfo(id).pageCount; ++no) {
        const PageId page = GetPage(id, no);
        if (m_settings.layerLimit == 0 || !m_settings.deepColor || !IsNullPage(page)) {
            if (auto loaded = LoadPageBody(page); !loaded)
                return loaded.error();
            if (m_settings.layerLimit == 0 && GetMaskCount(page) > 1) {
                // Counts down from the last mask and stops at mask 0, which holds the selection.
                while (GetMaskCount(page) > 1)
                    if (auto done = DeleteMask(page, GetMaskCount(page) - 1); !done)
                        return done.error();
                folded |= MasksDropped;
            }
            // Taken after the masks are gone and not renewed after flattening, so the tests below
            // speak of the page as it was before.
            const PageSnapshot now = Snapshot(page);
            // A page over the limit is flattened to one layer, not down to the limit: with a limit
            // of 5, six layers become one. With a limit of 0 a single layer is allowed, but it has
            // to be opaque.
            const bool tooMany = now->layers.size() > std::max(1, m_settings.layerLimit),
                       transparent = m_settings.layerLimit == 0 && now->hasLayers() && !now->opaque();
            if (tooMany || transparent) {
                if (auto flat = FlattenLayers(page); !flat)
                    return flat.error();
                folded |= (tooMany ? LayersMerged : FoldFlags()) | (transparent ? MadeWhite : FoldFlags());
            }
            // Comes after flattening, so that a page over the layer limit has one layer left to
            // convert.
            if (!m_settings.deepColor && now->depth == 16) {
                if (auto done = ChangePageChannelBitDepth(id, no, 8); !done)
                    return done.error();
                folded |= DepthReduced;
            }
        }
    }
    SetImageInfo(id, true);
    return folded;
}

// Masks

Result<> CQXImageManager::SaveMaskToMaskFile(PageId page, int number, const QString &path) const
{
    const Layer *mask = m_store.layer(GetMask(page, number));
    if (!mask)
        return Error(NoSuchObject);
    // Takes off an ending of a letter and one to three more letters or digits. "sky.png" gives
    // "sky.msd2", "sky.msd2" stays the same instead of getting the ending twice, and "sky1.5"
    // becomes "sky1.5.msd2".
    static const QRegularExpression ending(u"\\.[A-Za-z][A-Za-z0-9]{1,3}$"_s); // of another kind, not "1.5"
    return Answer([&] { return saveMaskFile(*mask, QString(path).remove(ending) + u".msd2"_s); });
}

Result<> CQXImageManager::LoadMaskFromMaskFile(PageId id, int number, const QString &path, MaskOp op, bool invert)
{
    if (GetMask(id, number) == LayerId::None)
        return Error(NoSuchObject);
    const auto tiles = Answer([&] { return loadMaskFile(path); });
    if (!tiles)
        return tiles.error();
    // It comes in as a mask of a page of its own, and the usual way takes it over.
    const ImageId work = m_store.create(ImageKind::Work)->id;
    // Removes the work image on each way out, the early error returns included.
    const auto gone = qScopeGuard([&] { m_store.remove(work); });
    const auto page = CreatePage(work, {u"mask"_s, tiles->size()}, 1);
    if (!page)
        return page.error();
    const auto mask = AddMask(*page, MaskKind::Alpha);
    if (!mask)
        return mask.error();
    m_store.edit(*mask)->pixels = *tiles;
    // The new mask has number 1 on its page, because 0 is the selection. op and invert are applied
    // here, so a mask from a file is combined just like one from another page.
    return LoadMaskFromMask(id, number, *page, 1, op, invert);
}

} // namespace engine
