#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"

using namespace Qt::StringLiterals;
using namespace engine;

// Masks that a page keeps, and the way of selections, layer and page masks to and from them.

namespace retouch {

namespace {

// The one that is edited.
int chosenMask(const ImageContext &c)
{
    return c.target.kind == TargetKind::Mask && c.images().IsAlphaMask(c.page, c.target.number) ? c.target.number : 0;
}

int maskToCopy(const ImageContext &c)
{
    const int chosen = chosenMask(c);
    return chosen ? chosen : storedMasks(c.images(), c.page).value(0);
}

QString nameOf(const ImageContext &c, int mask)
{
    return c.images().GetLayerInfo(c.images().GetMask(c.page, mask)).name;
}

QString nextMaskName(const ImageContext &c, PageId on)
{
    return nextName(c, CqxWinApp::NameKind::Mask, maskNames(c.images(), on));
}

QList<ParamSpec> askMaskName(const QString &name)
{
    return {nameRow(u"マスク名(&N)", u"Mask &name", name)};
}

Result<> setMaskName(ImageContext &c, int mask, const QString &name)
{
    return c.images().SetLayerName(c.images().GetMask(c.page, mask), name);
}

// ---- To and from stored masks

// Menus ask it again and again: no page is read for it.
bool anyStored(const ImageContext &c)
{
    const QList<ImageId> open = imagesToChoose(c);
    return onePage(c) && std::any_of(open.begin(), open.end(), [&c](ImageId image) {
               for (int i = c.images().GetImageInfo(image).pageCount; i > 0; --i)
                   if (c.images().GetAlphaMaskCount(c.images().GetPage(image, i)) > 0)
                       return true;
               return false;
           });
}

QList<ParamSpec> askLoad(const ImageContext &c, const ParamSet &chosen)
{
    return PlaceRows(c, chosen, Masks::Stored).rows() +
           QList<ParamSpec>{spec::flag(u"Invert", u"反転(&J)", u"I&nvert", false), operationRow()};
}

// into: the mask that takes it, made when it is not there yet.
ImageCommand loadCommand(int id, int undoText, std::function<bool(const ImageContext &)> possible,
                         std::function<Result<int>(ImageContext &)> into)
{
    return {id,
            undoText,
            std::move(possible),
            [into = std::move(into)](ImageContext &c) -> Result<> {
                const ParamValues values = c.values(askLoad(c, c.params));
                const Place from = PlaceRows(c, c.params, Masks::Stored).chosen();
                const bool chosen = std::any_of(c.params.params.begin(), c.params.params.end(),
                                                [](const Param &param) { return param.name == u"Image"; });
                if (from.image != c.image && !chosen) // unasked, only its own masks are meant
                    return Error(EngineError::NoSuchObject);
                const auto to = into(c);
                return to ? c.images().LoadMaskFromMask(c.page, *to, from.page, from.mask,
                                                        MaskOp(values.whole(u"Operation"_s)), values.flag(u"Invert"_s))
                          : to.error();
            },
            {},
            askLoad};
}

QList<ParamSpec> askSave(const ImageContext &c, const ParamSet &chosen)
{
    const PlaceRows to(c, chosen, Masks::Any);
    QList<ParamSpec> rows = to.rows();
    if (to.chosen().mask)
        rows += operationRow();
    else
        rows += askMaskName(nextMaskName(c, to.chosen().page));
    return rows;
}

ImageCommand saveCommand(int id, std::function<bool(const ImageContext &)> possible,
                         std::function<int(const ImageContext &)> from)
{
    return {id,
            866,
            std::move(possible),
            [from = std::move(from)](ImageContext &c) -> Result<> {
                const ParamValues values = c.values(askSave(c, c.params));
                const Place to = PlaceRows(c, c.params, Masks::Any).chosen();
                ImageCreation creation(c.images());
                const auto target = creation.imageOrNew(to.image);
                if (!target)
                    return target.error();
                const ImageId image = *target;
                const auto work = [&]() -> Result<> {
                    PageId page = to.page;
                    if (page == PageId::None) {
                        const auto added = addPageLike(c, image, Background::White);
                        if (!added)
                            return added.error();
                        page = *added;
                        if (auto filled = FillNewPage(c.engine, page); !filled)
                            return filled;
                    }
                    int mask = to.mask;
                    if (!mask) {
                        const auto made = c.images().AddMask(page, MaskKind::Alpha);
                        if (!made)
                            return made.error();
                        if (auto named = c.images().SetLayerName(*made, values.text(u"Name"_s)); !named)
                            return named;
                        mask = c.images().GetLayerNo(*made);
                    }
                    return c.images().LoadMaskFromMask(
                        page, mask, c.page, from(c), to.mask ? MaskOp(values.whole(u"Operation"_s)) : MaskOp::Replace);
                };
                return to.image == ImageId::None ? inNewImage(c, image, creation, work) : inImage(c, image, 866, work);
            },
            {},
            askSave};
}

// ---- The selection

ImageCommand modifyCommand(int id, int undoText, int sign, const Caption &label)
{
    const auto ask = [label](const ImageContext &c, const ParamSet &) -> QList<ParamSpec> {
        const QSize largest = c.images().settings().largest;
        ParamSpec by = spec::whole(u"Amount", u"", u"", 1, 1, std::min(largest.width(), largest.height()) / 2, u"px");
        by.label = label;
        return {by};
    };
    return {id,
            undoText,
            selection,
            [ask, sign](ImageContext &c) {
                return c.images().ExpandMask(c.page, sign * c.values(ask(c, c.params)).whole(u"Amount"_s));
            },
            {},
            ask};
}

QList<ParamSpec> askFile(const ImageContext &, const ParamSet &)
{
    return {spec::text(u"file", u"ファイル", u"File")};
}

} // namespace

std::vector<ImageCommand> maskCommands()
{
    const auto selected = [](const ImageContext &) { return 0; };
    const auto page = [](const ImageContext &c) { return c.page != PageId::None; };
    return {
        modifyCommand(Cmd::MaskModifyExpand, 728, 1, {u"拡大量(&E)"_s, u"&Expand by"_s}),
        modifyCommand(Cmd::MaskModifyShrink, 727, -1, {u"縮小量(&E)"_s, u"&Shrink by"_s}),
        loadCommand(Cmd::LoadSelAreaFromMask, 858, anyStored, [](ImageContext &) { return 0; }),
        loadCommand(
            Cmd::LoadLayerMaskFromMask, 864,
            [](const ImageContext &c) {
                return layers(c) && anyStored(c) && !c.images().IsBackGroundLayer(c.images().GetActiveLayer(c.page));
            },
            [](ImageContext &c) -> Result<int> {
                if (const int mask = layerMask(c))
                    return mask;
                const auto made = c.images().AddMask(c.page, MaskKind::Layer, c.activeLayer());
                return made ? Result<int>(c.images().GetLayerNo(*made)) : made.error();
            }),
        loadCommand(
            Cmd::LoadPageMaskFromMask, 865, [](const ImageContext &c) { return layers(c) && anyStored(c); },
            [](ImageContext &c) -> Result<int> {
                if (const int mask = pageMask(c))
                    return mask;
                const auto made = c.images().AddMask(c.page, MaskKind::Page);
                return made ? Result<int>(c.images().GetLayerNo(*made)) : made.error();
            }),
        saveCommand(Cmd::SaveSelAreaToMask, selection, selected),
        saveCommand(
            Cmd::SaveLayerMaskToMask, [](const ImageContext &c) { return onePage(c) && layerMask(c); }, layerMask),
        saveCommand(
            Cmd::SavePageMaskToMask, [](const ImageContext &c) { return onePage(c) && pageMask(c); }, pageMask),

        {Cmd::AddMask,
         848,
         page,
         [](ImageContext &c) -> Result<> {
             const QString name = c.values(askMaskName(nextMaskName(c, c.page))).text(u"Name"_s);
             const auto made = c.images().AddMask(c.page, MaskKind::Alpha);
             if (!made)
                 return made.error();
             const auto named = c.images().SetLayerName(*made, name);
             return named ? editMask(c, *made) : named;
         },
         {},
         [](const ImageContext &c, const ParamSet &) { return askMaskName(nextMaskName(c, c.page)); }},
        {Cmd::DuplicateMask,
         842,
         [](const ImageContext &c) { return maskToCopy(c) != 0; },
         [](ImageContext &c) -> Result<> {
             const int from = maskToCopy(c), to = c.images().GetMaskCount(c.page);
             const QString name =
                 c.values(askMaskName(copyName(c, nameOf(c, from), maskNames(c.images(), c.page)))).text(u"Name"_s);
             if (auto copied = c.images().CopyMask(c.page, from, c.page, to); !copied)
                 return copied;
             if (auto named = setMaskName(c, to, name); !named)
                 return named;
             return editMask(c, c.images().GetMask(c.page, to));
         },
         {},
         [](const ImageContext &c, const ParamSet &) {
             return askMaskName(copyName(c, nameOf(c, maskToCopy(c)), maskNames(c.images(), c.page)));
         }},
        {Cmd::DeleteMask, 841, [](const ImageContext &c) { return chosenMask(c) != 0; },
         [](ImageContext &c) -> Result<> {
             const int gone = chosenMask(c);
             if (auto deleted = c.images().DeleteMask(c.page, gone); !deleted)
                 return deleted;
             const QList<int> left = storedMasks(c.images(), c.page);
             if (left.isEmpty())
                 return {};
             const auto next = std::lower_bound(left.begin(), left.end(), gone); // it took that place in the list
             return editMask(c, c.images().GetMask(c.page, next == left.end() ? left.last() : *next));
         }},
        {Cmd::MaskOption,
         736,
         [](const ImageContext &c) { return chosenMask(c) != 0; },
         [](ImageContext &c) {
             const int mask = chosenMask(c);
             return setMaskName(c, mask, c.values(askMaskName(nameOf(c, mask))).text(u"Name"_s));
         },
         {},
         [](const ImageContext &c, const ParamSet &) { return askMaskName(nameOf(c, chosenMask(c))); }},
        {Cmd::MaskLoadFromFile,
         867,
         page,
         [](ImageContext &c) -> Result<> {
             const QString path = c.values(askFile(c, c.params)).text(u"file"_s);
             if (path.isEmpty())
                 return ErrorCode::Cancelled;
             const QString name = nextMaskName(c, c.page);
             const auto made = c.images().AddMask(c.page, MaskKind::Alpha);
             if (!made)
                 return made.error();
             if (auto named = c.images().SetLayerName(*made, name); !named)
                 return named;
             return c.images().LoadMaskFromMaskFile(c.page, c.images().GetLayerNo(*made), path, MaskOp::Replace);
         },
         {},
         askFile,
         {FileWish::LoadMask, {u"マスクを読み込み"_s, u"Load Mask"_s}}},
        {Cmd::MaskSaveToFile,
         0,
         [](const ImageContext &c) { return maskToCopy(c) != 0; },
         [](ImageContext &c) -> Result<> {
             const QString path = c.values(askFile(c, c.params)).text(u"file"_s);
             return path.isEmpty() ? Result<>(ErrorCode::Cancelled)
                                   : c.images().SaveMaskToMaskFile(c.page, maskToCopy(c), path);
         },
         {},
         askFile,
         {FileWish::SaveMask, {u"マスクを保存"_s, u"Save Mask"_s}}},
    };
}

} // namespace retouch
