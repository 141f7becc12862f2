#include "retouch/commands/CommandParts.h"

#include "retouch/commands/ItemNames.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

int chosenIn(const ParamSet &chosen, const QString &key, int otherwise, qsizetype count)
{
    return std::clamp(chosen.value(key, otherwise).toInt(), 0, std::max(0, int(count) - 1));
}

} // namespace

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

PlaceRows::PlaceRows(const ImageContext &c, const ParamSet &chosen, Masks masks)
{
    const CQXImageManager &images = c.images();
    const auto fits = [&](PageId page) { return masks == Masks::Any || images.GetAlphaMaskCount(page) > 0; };
    QList<ImageId> open;
    QList<Caption> titles;
    for (const ImageId image : imagesToChoose(c)) {
        bool any = false;
        for (int i = 1; i <= images.GetImageInfo(image).pageCount && !any; ++i)
            any = fits(images.GetPage(image, i));
        if (!any)
            continue;
        open += image;
        titles += plain(images.GetImageDocTitle(image));
    }
    if (masks == Masks::Any)
        titles += TextTable::shared().caption(117);
    if (titles.isEmpty())
        return;
    const int ownImage = std::max(0, int(open.indexOf(c.image)));
    m_rows += listRow(u"Image", u"画像(&I)", u"&Image", ownImage, titles);
    m_place.image = open.value(chosenIn(chosen, u"Image"_s, ownImage, titles.size()), ImageId::None);

    QList<PageId> pages;
    QList<Caption> names;
    int front = 0;
    for (int i = 1; i <= images.GetImageInfo(m_place.image).pageCount; ++i) {
        const PageId page = images.GetPage(m_place.image, i);
        if (!fits(page))
            continue;
        if (page == images.GetActivePage(m_place.image))
            front = int(pages.size());
        pages += page;
        names += plain(images.GetPageInfo(page).name);
    }
    if (masks == Masks::Any)
        names += TextTable::shared().caption(118);
    m_rows += listRow(u"Page", u"ページ(&P)", u"&Page", front, names);
    m_place.page = pages.value(chosenIn(chosen, u"Page"_s, front, names.size()), PageId::None);
    (void)c.images().LoadPageBody(m_place.page); // nobody may have seen it yet

    const QList<int> stored = storedMasks(images, m_place.page);
    QList<Caption> maskNames;
    for (const int mask : stored)
        maskNames += plain(images.GetLayerInfo(images.GetMask(m_place.page, mask)).name);
    if (masks == Masks::Any)
        maskNames += TextTable::shared().caption(119);
    const int first = masks == Masks::Any ? int(stored.size()) : 0;
    m_rows += listRow(u"Mask", u"マスク(&M)", u"&Mask", first, maskNames);
    m_place.mask = stored.value(chosenIn(chosen, u"Mask"_s, first, maskNames.size()));
}

Result<> inImage(ImageContext &c, ImageId image, int undoText, const std::function<Result<>()> &change)
{
    if (image == c.image)
        return change();
    Transaction step(c.engine.undo, image, NumberedText(undoText));
    if (!step)
        return step.error();
    if (auto changed = change(); !changed)
        return changed;
    const auto kept = step.commit();
    c.images().NotifyImageUpdate(image);
    return kept;
}

Result<> inNewImage(ImageContext &c, ImageId image, ImageCreation &creation, const std::function<Result<>()> &change)
{
    if (auto changed = change(); !changed)
        return changed;
    if (!c.engine.app().OpenImageDocument(image))
        return ErrorCode::Other;
    creation.keep();
    return {};
}

Result<> markPages(ImageContext &c, const QList<int> &numbers, MarkMode mode)
{
    for (int i = numbers.isEmpty() ? 0 : c.images().GetImageInfo(c.image).pageCount; i > 0; --i) {
        const PageId page = c.images().GetPage(c.image, i);
        if (!c.images().IsQuickMaskModeEnable(page))
            continue;
        Transaction step(c.engine.undo, c.image, NumberedText(869));
        if (auto ended = step ? c.images().EndQuickMaskMode(page) : Result<>(step.error()); !ended)
            return ended;
        if (auto kept = step.commit(); !kept)
            return kept;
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
    QStringList names;
    for (const int mask : storedMasks(images, page))
        names += images.GetLayerInfo(images.GetMask(page, mask)).name;
    return names;
}

QString nextName(const ImageContext &c, CqxWinApp::NameKind kind, const QStringList &names)
{
    return NextNameOf(c.engine.app().GetDefaultNameTemplate(kind), names);
}

QString copyName(const ImageContext &c, const QString &name, const QStringList &names)
{
    const QString suffix = c.engine.app().GetDefaultNameTemplate(CqxWinApp::NameKind::Copy).remove(u"%s"_s);
    return CopyNameOf(name, names, suffix);
}

QString copyNameAmong(const ImageContext &c, const QString &name, const QStringList &taken)
{
    return taken.contains(name, Qt::CaseInsensitive) ? copyName(c, name, taken) : name;
}

Result<PageId> addPageLike(ImageContext &c, ImageId image, Background background)
{
    const PageInfo own = c.images().GetPageInfo(c.page);
    const int place = c.images().GetImageInfo(image).pageCount + 1;
    PageSpec spec{c.engine.app().DefaultName(CqxWinApp::NameKind::Page, place), own.size, own.pxPerMeter};
    const bool gray = own.format.mode == ColorMode::Gray || own.format.mode == ColorMode::GrayAlpha;
    spec.content = gray ? Content::Gray : Content::Color;
    spec.depth = own.format.depth;
    spec.background = background;
    return c.images().CreatePage(image, spec, place);
}

} // namespace retouch
