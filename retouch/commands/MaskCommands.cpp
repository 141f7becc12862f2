/*
 * Adds, copies, renames, deletes, loads and saves the masks stored with a page, and combines them
 * with the selection, layer masks and page masks. Loading and saving share maskPlace(), which
 * builds the dialog rows and turns the choice into image, page and mask; it runs once for the
 * dialog and again for the command. Mask number 0 has two meanings: the selection where masks are
 * combined, and "none" or "a new one" where one is looked for. maskCommands() builds similar
 * commands from common templates.
 */
#include "platform/Each.h"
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
    // A layer or page mask gives 0 even while it is edited, so the commands for stored masks do
    // not touch it.
    return c.target.kind == TargetKind::Mask && c.images().IsAlphaMask(c.page, c.target.number) ? c.target.number : 0;
}

// Falls back on the first stored mask of the page, so copying and saving to a file work without
// one being edited. 0 means that the page has none.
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

// Masks share ids and names with layers, so the name is set through the layer functions, and
// GetLayerNo() gives the mask's number on its page.
LayerId addMask(ImageContext &c, PageId page, const QString &name)
{
    const LayerId made = Need(c.images().AddMask(page, MaskKind::Alpha));
    Need(c.images().SetLayerName(made, name));
    return made;
}

Result<> setMaskName(ImageContext &c, int mask, const QString &name)
{
    return c.images().SetLayerName(c.images().GetMask(c.page, mask), name);
}

// ---- To and from stored masks

// Menus ask it again and again: no page is read for it.
bool anyStored(const ImageContext &c)
{
    // Only counts are compared, and the search ends at the first page that has a stored mask.
    const QList<ImageId> open = imagesToChoose(c);
    return onePage(c) && std::ranges::any_of(open, [&c](ImageId image) {
               for (int i = c.images().GetImageInfo(image).pageCount; i > 0; --i)
                   if (c.images().GetAlphaMaskCount(c.images().GetPage(image, i)) > 0)
                       return true;
               return false;
           });
}

// The place chosen for a mask, with the rows that ask for it. The number is one on the page, not a
// position in the list.
struct MaskPlace : Place
{
    int mask = 0; // 0: a new one
};

// With orNew any page will do and a new mask can be chosen, as saving needs it; without it only
// pages with stored masks are offered.
MaskPlace maskPlace(const ImageContext &c, const ParamSet &chosen, bool orNew)
{
    const CQXImageManager &images = c.images();
    MaskPlace to{{[&images, orNew](PageId page) { return orNew || images.GetAlphaMaskCount(page) > 0; }, orNew}};
    to.chooseImage(c, chosen);
    to.choosePage(c, chosen);
    // Has the same order as names, so that a position in the row leads to the number of the mask.
    const QList<int> stored = storedMasks(images, to.page);
    auto names = Each<QList<Caption>>(maskNames(images, to.page), [](const QString &name) { return plain(name); });
    if (orNew)
        names += TextTable::shared().caption(119);
    to.rows += listRow(u"Mask", u"マスク(&M)", u"&Mask", orNew ? int(stored.size()) : 0, names);
    // The entry for a new mask lies one beyond stored and so gives 0. With masks 3 and 5, position
    // 1 gives 5 and position 2 a new mask.
    to.mask = stored.value(ParamValues(to.rows, chosen).whole(u"Mask"_s));
    return to;
}

QList<ParamSpec> askLoad(const ImageContext &c, const ParamSet &chosen)
{
    return maskPlace(c, chosen, false).rows +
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
                const MaskPlace from = maskPlace(c, c.params, false);
                // Looks into the parameters as given, since the rows would always supply a default
                // image.
                const bool chosen = std::ranges::any_of(c.params.params,
                                                        [](const Param &param) { return param.name == u"Image"; });
                if (from.image != c.image && !chosen) // unasked, only its own masks are meant
                    return Error(EngineError::NoSuchObject);
                // The source is settled and checked before into() runs, so a refused load does not
                // leave a new mask behind.
                return c.images().LoadMaskFromMask(c.page, Need(into(c)), from.page, from.mask,
                                                   MaskOp(c.chosen.whole(u"Operation"_s)), c.chosen.flag(u"Invert"_s));
            },
            {},
            askLoad};
}

// The last row depends on the choice: a mask that is there asks how to combine, a new one asks for
// its name. The rows therefore have to be built again when the choice changes.
QList<ParamSpec> askSave(const ImageContext &c, const ParamSet &chosen)
{
    const MaskPlace to = maskPlace(c, chosen, true);
    return to.rows + (to.mask ? QList{operationRow()} : askMaskName(nextMaskName(c, to.page)));
}

// from gives the number of the mask to be saved, on the page in front. The target may lie in
// another image, where the page and the mask are made first if they are missing.
ImageCommand saveCommand(int id, std::function<bool(const ImageContext &)> possible,
                         std::function<int(const ImageContext &)> from)
{
    return {id,
            866,
            std::move(possible),
            [from = std::move(from)](ImageContext &c) -> Result<> {
                const MaskPlace to = maskPlace(c, c.params, true);
                return inImage(c, to.image, 866, [&](ImageId image) {
                    PageId page = to.page;
                    // No page was chosen, so one like the present page is made and filled before
                    // it gets its mask.
                    if (page == PageId::None) {
                        page = Need(addPageLike(c, image, Background::White));
                        Need(FillNewPage(c.engine, page));
                    }
                    // Must not stay 0 for the load below, where 0 would mean the selection of that
                    // page.
                    int mask = to.mask;
                    if (!mask)
                        mask = c.images().GetLayerNo(addMask(c, page, c.chosen.text(u"Name"_s)));
                    // The dialog shows no "Operation" for a new mask, so its content is simply
                    // replaced.
                    return c.images().LoadMaskFromMask(page, mask, c.page, from(c),
                                                       to.mask ? MaskOp(c.chosen.whole(u"Operation"_s))
                                                               : MaskOp::Replace);
                });
            },
            {},
            askSave};
}

// ---- The selection

ImageCommand modifyCommand(int id, int undoText, int sign, const Caption &label)
{
    // Expanding and shrinking differ only in the label and in sign: shrinking by 3 expands by -3.
    const auto ask = [label](const ImageContext &c, const ParamSet &) -> QList<ParamSpec> {
        const QSize largest = c.images().settings().largest;
        // The limit is half the shorter side of the largest image allowed: 10000 px if that were
        // 30000 by 20000.
        ParamSpec by = spec::whole(u"Amount", u"", u"", 1, 1, std::min(largest.width(), largest.height()) / 2, u"px");
        by.label = label;
        return {by};
    };
    return {id,
            undoText,
            selection,
            [ask, sign](ImageContext &c) {
                return c.images().ExpandMask(c.page, sign * c.chosen.whole(u"Amount"_s)); },
            {},
            ask};
}

QList<ParamSpec> askFile(const ImageContext &, const ParamSet &)
{
    return {spec::text(u"file", u"ファイル", u"File")};
}

} // namespace

// The mask numbers given to the templates are worked out when a command runs, not when this table
// is built.
std::vector<ImageCommand> maskCommands()
{
    // The selection is mask 0 of its page.
    const auto selected = [](const ImageContext &) { return 0; };
    const auto page = [](const ImageContext &c) { return c.page != PageId::None; };
    return {
        modifyCommand(Cmd::MaskModifyExpand, 728, 1, {u"拡大量(&E)"_s, u"&Expand by"_s}),
        modifyCommand(Cmd::MaskModifyShrink, 727, -1, {u"縮小量(&E)"_s, u"&Shrink by"_s}),
        loadCommand(Cmd::LoadSelAreaFromMask, 858, anyStored, [](ImageContext &) { return 0; }),
        loadCommand(
            Cmd::LoadLayerMaskFromMask, 864,
            [](const ImageContext &c) {
                // The background is excluded because the mask would belong to the active layer.
                return layers(c) && anyStored(c) && !c.images().IsBackGroundLayer(c.images().GetActiveLayer(c.page));
            },
            [](ImageContext &c) -> Result<int> {
                // A mask that the layer already has is used again, so the chosen operation
                // combines with its content. A new one is made only when there is none.
                if (const int mask = layerMask(c))
                    return mask;
                const auto made = c.images().AddMask(c.page, MaskKind::Layer, c.activeLayer());
                return made ? Result<int>(c.images().GetLayerNo(*made)) : made.error();
            }),
        loadCommand(
            Cmd::LoadPageMaskFromMask, 865, [](const ImageContext &c) { return layers(c) && anyStored(c); },
            [](ImageContext &c) -> Result<int> {
                // As with the layer mask, an existing page mask is kept and combined with.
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
         [](ImageContext &c) -> Result<> { return editMask(c, addMask(c, c.page, c.chosen.text(u"Name"_s))); },
         {},
         [](const ImageContext &c, const ParamSet &) { return askMaskName(nextMaskName(c, c.page)); }},
        {Cmd::DuplicateMask,
         842,
         [](const ImageContext &c) { return maskToCopy(c) != 0; },
         [](ImageContext &c) -> Result<> {
             // Numbers start at 0 with the selection, so the count is the first free number behind
             // the last mask. It has to be read before the copy adds one.
             const int from = maskToCopy(c), to = c.images().GetMaskCount(c.page);
             Need(c.images().CopyMask(c.page, from, c.page, to));
             Need(setMaskName(c, to, c.chosen.text(u"Name"_s)));
             // The copy becomes the edited mask, so the next command works on it and not on its
             // source.
             return editMask(c, c.images().GetMask(c.page, to));
         },
         {},
         [](const ImageContext &c, const ParamSet &) {
             return askMaskName(copyName(c, nameOf(c, maskToCopy(c)), maskNames(c.images(), c.page)));
         }},
        {Cmd::DeleteMask, 841, [](const ImageContext &c) { return chosenMask(c) != 0; },
         [](ImageContext &c) -> Result<> {
             // Read before the deletion, because afterwards the number may belong to another mask
             // or to none.
             const int gone = chosenMask(c);
             Need(c.images().DeleteMask(c.page, gone));
             const QList<int> left = storedMasks(c.images(), c.page);
             if (left.isEmpty())
                 return {};
             // With masks 2, 3 and 4, deleting 3 leaves 2 and 3, and the new 3 is edited. Deleting
             // 4 leaves nothing at or above it, so the last one, 3, is taken.
             const auto next = std::ranges::lower_bound(left, gone); // it took that place in the list
             return editMask(c, c.images().GetMask(c.page, next == left.end() ? left.last() : *next));
         }},
        {Cmd::MaskOption,
         736,
         [](const ImageContext &c) { return chosenMask(c) != 0; },
         [](ImageContext &c) {
             // The name is all that this dialog changes.
             const int mask = chosenMask(c);
             return setMaskName(c, mask, c.chosen.text(u"Name"_s));
         },
         {},
         [](const ImageContext &c, const ParamSet &) { return askMaskName(nameOf(c, chosenMask(c))); }},
        {Cmd::MaskLoadFromFile,
         867,
         page,
         [](ImageContext &c) -> Result<> {
             const QString path = c.chosen.text(u"file"_s);
             // Checked before the mask is made, so that cancelling adds nothing to the page.
             if (path.isEmpty())
                 return ErrorCode::Cancelled;
             // The file is loaded into a mask of its own, so the stored ones keep their content.
             const LayerId made = addMask(c, c.page, nextMaskName(c, c.page));
             return c.images().LoadMaskFromMaskFile(c.page, c.images().GetLayerNo(made), path, MaskOp::Replace);
         },
         {},
         askFile,
         {FileWish::LoadMask, {u"マスクを読み込み"_s, u"Load Mask"_s}}},
        {Cmd::MaskSaveToFile,
         0,
         [](const ImageContext &c) { return maskToCopy(c) != 0; },
         [](ImageContext &c) -> Result<> {
             // An empty path counts as cancelled, and nothing is written.
             const QString path = c.chosen.text(u"file"_s);
             return path.isEmpty() ? Result<>(ErrorCode::Cancelled)
                                   : c.images().SaveMaskToMaskFile(c.page, maskToCopy(c), path);
         },
         {},
         askFile,
         {FileWish::SaveMask, {u"マスクを保存"_s, u"Save Mask"_s}}},
    };
}

} // namespace retouch
