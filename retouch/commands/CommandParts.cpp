/*
 * Holds what several command tables share: rows for dialogs, the choice of a target image and
 * page, changes in other images, and names for new things. A command that leads elsewhere fills a
 * Place by calling chooseImage and then choosePage, since the second lists the pages of the image
 * found by the first. The target can then go to inImage, which decides whether the change needs an
 * undo step or a new window. Images, pages and masks are read from the image manager each time,
 * and nothing is cached here.
 */
#include "retouch/commands/CommandParts.h"

#include "platform/Each.h"
#include "retouch/commands/ItemNames.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// The limits of a text row have their own meaning here: low carries the asFile flag as 0 or 1, and
// high the greatest length.
ParamSpec nameRow(const char16_t *japanese, const char16_t *english, const QString &value, bool asFile)
{
    ParamSpec row = spec::text(u"Name", japanese, english);
    row.value = value;
    row.low = asFile;
    row.high = longestName;
    return row;
}

ParamSpec listRow(const char16_t *key, const char16_t *japanese, const char16_t *english, int value,
                  const QList<Caption> &choices)
{
    ParamSpec row = spec::choice(key, japanese, english, value, choices);
    row.isList = true;
    return row;
}

// The value is the position in this list, from 0 for overwriting to 3 for the intersection, so a
// new entry belongs at the end.
ParamSpec operationRow()
{
    return spec::choice(
        u"Operation", u"方法(&O)", u"&Operation", 0,
        {{u"上書き"_s, u"New"_s}, {u"追加"_s, u"Add"_s}, {u"削除"_s, u"Subtract"_s}, {u"共通部分"_s, u"Intersect"_s}});
}

ParamSpec blendRow()
{
    return spec::choice(u"Blending mode", u"描画モード", u"Blending", 0,
                        {{u"通常"_s, u"Normal"_s},
                         {u"加算"_s, u"Add"_s},
                         {u"減算"_s, u"Subtract"_s},
                         {u"乗算"_s, u"Multiply"_s},
                         {u"比較（暗）"_s, u"Darken"_s},
                         {u"比較（明）"_s, u"Lighten"_s}});
}

// Returns mask numbers, not positions, and starts at 1, so mask 0 is left out. If 1 and 3 are
// alpha masks and 2 is not, the result is 1, 3, and a choice of position 1 means mask 3.
QList<int> storedMasks(const CQXImageManager &images, PageId page)
{
    QList<int> numbers;
    for (int i = 1; i < images.GetMaskCount(page); ++i)
        if (images.IsAlphaMask(page, i))
            numbers += i;
    return numbers;
}

QList<ImageId> imagesToChoose(const ImageContext &c)
{
    QList<ImageId> images = c.engine.app().GetOpenImages();
    if (!images.contains(c.image))
        images += c.image;
    return images;
}

// Pages count from 1, and the last number is included. The predicate fits must be set before, as
// calling an empty std::function throws.
QList<PageId> Place::pagesOf(const CQXImageManager &images, ImageId of) const
{
    QList<PageId> pages;
    for (int i = 1; i <= images.GetImageInfo(of).pageCount; ++i)
        if (const PageId each = images.GetPage(of, i); fits(each))
            pages += each;
    return pages;
}

void Place::chooseImage(const ImageContext &c, const ParamSet &chosen)
{
    QList<ImageId> open;
    QList<Caption> titles;
    for (const ImageId each : imagesToChoose(c))
        if (!pagesOf(c.images(), each).isEmpty()) {
            // Both lists grow together, so that a position in the titles is also one in open.
            open += each;
            titles += plain(c.images().GetImageDocTitle(each));
        }
    // The entry for a new image has no partner in open. With two images it is position 2, which
    // lies past the end, and value() below then gives None.
    if (orNew)
        titles += TextTable::shared().caption(117);
    // The image in front may have no fitting page and be missing from the list; the first entry is
    // then proposed. The row must be added before ParamValues reads the choice from the rows.
    rows += listRow(u"Image", u"画像(&I)", u"&Image", std::max(0, int(open.indexOf(c.image))), titles);
    image = open.value(ParamValues(rows, chosen).whole(u"Image"_s), ImageId::None);
}

void Place::choosePage(const ImageContext &c, const ParamSet &chosen)
{
    const QList<PageId> pages = pagesOf(c.images(), image);
    auto names = Each<QList<Caption>>(pages,
                                      [&](const PageId each) { return plain(c.images().GetPageInfo(each).name); });
    if (orNew)
        names += TextTable::shared().caption(118);
    // Proposes the active page of the chosen image, or the first entry if that page does not fit.
    const int front = int(pages.indexOf(c.images().GetActivePage(image)));
    rows += listRow(u"Page", u"ページ(&P)", u"&Page", std::max(0, front), names);
    page = pages.value(ParamValues(rows, chosen).whole(u"Page"_s), PageId::None);
    (void)c.images().LoadPageBody(page); // nobody may have seen it yet
}

Result<> inImage(ImageContext &c, ImageId image, int undoText, const std::function<Result<>(ImageId)> &change)
{
    // For the image of the command itself no step is opened here; that is left to the caller.
    if (image == c.image)
        return change(image);
    if (image == ImageId::None) {
        // The guard owns the new image until keep() is called, so a failed change or a window that
        // does not open takes the image away again.
        ImageCreation creation(c.images());
        image = Need(c.images().CreateImage());
        Need(change(image));
        if (!c.engine.app().OpenImageDocument(image))
            return ErrorCode::Other;
        creation.keep();
        return {};
    }
    Transaction step(c.engine.undo, image, NumberedText(undoText));
    Need(step.begun());
    Need(change(image));
    const auto kept = step.commit();
    // Views are told even when the commit failed, and its result is handed on afterwards.
    c.images().NotifyImageUpdate(image);
    return kept;
}

Result<> markPages(ImageContext &c, const QList<int> &numbers, MarkMode mode)
{
    // With no numbers the loop does not run and quick masks stay. Otherwise it looks at every page
    // of the image, not just those to be marked. If a page fails, the marks stay as they were, but
    // modes already ended remain ended.
    for (int i = numbers.isEmpty() ? 0 : c.images().GetImageInfo(c.image).pageCount; i > 0; --i) {
        const PageId page = c.images().GetPage(c.image, i);
        if (!c.images().IsQuickMaskModeEnable(page))
            continue;
        Transaction step(c.engine.undo, c.image, NumberedText(869));
        Need(step.begun());
        Need(c.images().EndQuickMaskMode(page));
        Need(step.commit());
        c.images().NotifyPageUpdate(page);
    }
    return c.images().SetMPPSelectPages(c.image, numbers, mode);
}

QStringList pageNames(const CQXImageManager &images, ImageId image)
{
    QStringList names;
    for (int i = 1; i <= images.GetImageInfo(image).pageCount; ++i)
        names += images.GetPageInfo(images.GetPage(image, i)).name;
    return names;
}

QStringList layerNames(const CQXImageManager &images, PageId page)
{
    QStringList names;
    for (int i = 1; i <= images.GetPageInfo(page).layerCount; ++i)
        names += images.GetLayerInfo(images.GetLayer(page, i)).name;
    return names;
}

QStringList maskNames(const CQXImageManager &images, PageId page)
{
    // The names stand in the order of storedMasks, so the same position in both means the same
    // mask.
    return Each<QStringList>(storedMasks(images, page),
                             [&](const int mask) { return images.GetLayerInfo(images.GetMask(page, mask)).name; });
}

QString nextName(const ImageContext &c, CqxWinApp::NameKind kind, const QStringList &names)
{
    return NextNameOf(c.engine.app().GetDefaultNameTemplate(kind), names);
}

QString copyName(const ImageContext &c, const QString &name, const QStringList &names)
{
    // Taking the placeholder out of the template leaves the bare suffix: "%s copy" would give "
    // copy".
    const QString suffix = c.engine.app().GetDefaultNameTemplate(CqxWinApp::NameKind::Copy).remove(u"%s"_s);
    return CopyNameOf(name, names, suffix);
}

QString copyNameAmong(const ImageContext &c, const QString &name, const QStringList &taken)
{
    // Case does not count, so "layer" is taken once there is a "Layer".
    return taken.contains(name, Qt::CaseInsensitive) ? copyName(c, name, taken) : name;
}

Result<PageId> addPageLike(ImageContext &c, ImageId image, Background background)
{
    // The pattern is the page of the command, which therefore must exist, while the number comes
    // from the target: after three pages the new one is named and placed as the fourth.
    const PageInfo own = c.images().GetPageInfo(c.page);
    const int place = c.images().GetImageInfo(image).pageCount + 1;
    PageSpec spec{c.engine.app().DefaultName(CqxWinApp::NameKind::Page, place), own.size, own.pxPerMeter};
    // Modes other than the two gray ones all lead to a colour page; the depth is kept in either
    // case.
    const bool gray = own.format.mode == ColorMode::Gray || own.format.mode == ColorMode::GrayAlpha;
    spec.content = gray ? Content::Gray : Content::Color;
    spec.depth = own.format.depth;
    spec.background = background;
    return c.images().CreatePage(image, spec, place);
}

} // namespace retouch
