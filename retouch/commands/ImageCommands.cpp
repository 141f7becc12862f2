/*
 * Builds the table of commands that act on an image and runs one of them as a single undo step. An
 * entry pairs a rule, which reads an ImageContext, with a run function that edits through the
 * image manager; imageCommands() joins these entries with the tables of layers, pages, masks,
 * guides and lists. RunImageCommand makes the context, fills in the chosen values and runs the
 * entry, inside a transaction if it has an undo text. It does not ask the rule again, so the
 * caller has to ask "possible" first.
 */
#include "retouch/commands/ImageCommands.h"

#include "imaging/engine/BrushLayers.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// ---- Rules. They only read.

bool plainDepth(const ImageContext &c)
{
    // Cut, Copy and Paste hang on this. A depth above 8 is refused, and onePage comes first so
    // that the page's info is asked for only where it holds.
    return onePage(c) && c.images().GetPageInfo(c.page).format.depth <= 8;
}

bool hasBackground(const ImageContext &c)
{
    // Layers count from 1 at the bottom, and the background can only be the lowest, so no other is
    // looked at.
    return c.images().IsBackGroundLayer(c.images().GetLayer(c.page, 1));
}

int layerCount(const ImageContext &c)
{
    return c.images().GetPageInfo(c.page).layerCount;
}

QList<int> visibleLayers(const ImageContext &c)
{
    QList<int> numbers;
    for (int i = 1; i <= layerCount(c); ++i)
        if (c.images().GetLayerInfo(c.images().GetLayer(c.page, i)).visible)
            numbers += i;
    return numbers;
}

bool inUse(const ImageContext &c, int mask)
{
    // Number 0 stands for "no mask" and must not reach GetMask.
    return mask && c.images().GetMaskInfo(c.images().GetMask(c.page, mask)).inUse;
}

// Turns what is on off and the other way round, unless its parameter says which it shall be.
ImageCommand turnCommand(int id, int undoText, std::function<bool(const ImageContext &)> possible,
                         std::function<bool(const ImageContext &)> isOn,
                         std::function<Result<>(ImageContext &, bool on)> turn)
{
    ImageCommand command{id, undoText, std::move(possible)};
    command.run = [isOn, turn = std::move(turn)](ImageContext &c) -> Result<> {
        // The default is the opposite of the present state, so a call without "Use" toggles. A
        // recorded "Use" that is on, played where it is on already, succeeds without calling turn.
        const bool on = c.values({spec::flag(u"Use", u"使用", u"Use", !isOn(c))}).flag(u"Use"_s);
        return on == isOn(c) ? Result<>() : turn(c, on);
    };
    // The run function took its own copy of isOn above. Moving it any earlier would leave that
    // copy with nothing dependable to call.
    command.checked = std::move(isOn);
    command.turns = true;
    return command;
}

ImageCommand useCommand(int id, int (*mask)(const ImageContext &))
{
    // The mask's number is looked up anew in every call, as it depends on the page and, for layer
    // masks, on the active layer. Only the function that finds it is kept.
    return turnCommand(
        id, 863, [mask](const ImageContext &c) { return onePage(c) && mask(c); },
        [mask](const ImageContext &c) { return inUse(c, mask(c)); },
        [mask](ImageContext &c, bool on) {
            // The info is written back as a whole, so it is read first and just the one field
            // changed; kind and layer stay as they were.
            MaskInfo info = c.images().GetMaskInfo(c.images().GetMask(c.page, mask(c)));
            info.inUse = on;
            return c.images().UpdateMaskInfo(c.page, mask(c), info);
        });
}

// ---- Layers

bool canDeleteLayer(const ImageContext &c)
{
    return onePage(c) && c.images().IsPageLayerDelete(c.page);
}

Result<> deleteLayer(ImageContext &c)
{
    return c.images().DeleteLayer(c.page, c.activeLayer());
}

// That for shadows stays below all that throws them.
bool hasPlaceOfItsOwn(const ImageContext &c)
{
    // Without a snapshot, or where the active layer is not found in it, the answer is no and the
    // other rules decide.
    const PageSnapshot page = c.images().Snapshot(c.page);
    const Layer *active = page ? page->find(c.images().GetActiveLayer(c.page)) : nullptr;
    return active && takesShadows(*active);
}

bool canRise(const ImageContext &c)
{
    // Of three layers above which nothing is fixed, 1 and 2 can rise and 3 cannot. With a
    // background, 1 stays where it is too.
    return layers(c) && !hasPlaceOfItsOwn(c) && c.activeLayer() < layerCount(c) &&
           !(c.activeLayer() == 1 && hasBackground(c));
}

bool canSink(const ImageContext &c)
{
    // A background holds place 1, so layer 2 cannot sink below it but layer 3 can. Without one,
    // layer 2 can sink as well.
    return layers(c) && !hasPlaceOfItsOwn(c) && c.activeLayer() > (hasBackground(c) ? 2 : 1);
}

std::function<Result<>(ImageContext &)> moveLayer(std::function<int(const ImageContext &)> to)
{
    return [to = std::move(to)](ImageContext &c) {
        // The place is worked out before the move, from the numbers as they are then. Afterwards
        // the layer is asked for its number instead of trusting the place: "to top" passes 4 for
        // three layers, a number none of them has.
        const int place = to(c);
        const auto moved = c.images().MoveLayer(c.page, c.activeLayer(), c.page, place);
        return moved ? c.images().SetActiveLayer(c.page, c.images().GetLayerNo(*moved)) : done(moved);
    };
}

int transparencyOf(quint8 opacity)
{
    // Adding 0.5 rounds to the nearest percent: opacity 128 gives 127 * 100 / 255 = 49.8, so 50.
    // The ends are exact, 255 giving 0 and 0 giving 100.
    return int((255 - opacity) * 100 / 255.0 + 0.5);
}

quint8 opacityOf(int transparency)
{
    // There are 101 percents for 256 opacities, so going there and back is not exact: 127 is shown
    // as 50 and comes back as 128. An opacity that nobody chose to change should therefore not be
    // written back.
    return quint8((100 - transparency) * 255 / 100.0 + 0.5);
}

QList<ParamSpec> layerRows(const QString &name, int transparency)
{
    return {nameRow(u"レイヤ名(&N)", u"Layer &name", name, false),
            spec::whole(u"Transparency", u"透明度(&T)", u"&Transparency", transparency, 0, 100, u"%")};
}

QList<ParamSpec> askNewLayer(const ImageContext &c, const ParamSet &)
{
    return layerRows(nextName(c, CqxWinApp::NameKind::Layer, layerNames(c.images(), c.page)), 0);
}

QList<ParamSpec> askLayerOption(const ImageContext &c, const ParamSet &)
{
    const LayerId layer = c.images().GetActiveLayer(c.page);
    const LayerInfo info = c.images().GetLayerInfo(layer);
    // A background is shown under a numbered text instead of its stored name. Since these are the
    // defaults of the rows, chosen holds that text too when no name was given.
    return layerRows(c.images().IsBackGroundLayer(layer) ? NumberedText(136) : info.name, transparencyOf(info.opacity));
}

Result<> newLayer(ImageContext &c)
{
    LayerInfo info{.name = c.chosen.text(u"Name"_s), .opacity = opacityOf(c.chosen.whole(u"Transparency"_s))};
    // The new layer goes directly above the active one and then becomes the active one itself, by
    // the number it really got.
    const int place = c.activeLayer() + 1;
    const auto made = c.images().CreateLayer(c.page, place, info);
    return made ? c.images().SetActiveLayer(c.page, c.images().GetLayerNo(*made)) : done(made);
}

// What is selected leaves its layer for one of its own above it. That is a copy of the layer but for the pixels, and
// when all of it is, with its mask, too: it looks as it did.
Result<> cutToLayer(ImageContext &c)
{
    CQXImageManager &images = c.images();
    // The source layer is at place - 1 throughout: the copy is inserted above it and does not
    // shift it.
    const int place = c.activeLayer() + 1;
    // The name is settled before the copy exists, so that the copy's own name does not count among
    // those in use.
    const QString name = nextName(c, CqxWinApp::NameKind::Layer, layerNames(images, c.page));
    Need(images.SetActiveLayer(c.page, place - 1)); // where a mask was edited
    Need(images.LiftSelection(c.page));
    const bool part = images.IsSelectionEnable(c.page);
    // The lifted pixels have to be copied before the floating layer that holds them is deleted.
    // The copy then replaces the pixels of the duplicated layer further down.
    const auto cut = Need(images.CopyClipLayerToTemp(c.page));
    Need(images.DeleteFloatLayer(c.page));
    const auto made = Need(images.CopyLayer(c.page, place - 1, c.page, place));
    Need(images.ReplaceTempLayer(made, cut));
    // The target's id serves to read the mask and its number to delete it. Left in place, a mask
    // that lets half through would act a second time on pixels it had already halved, leaving a
    // quarter.
    if (const Target mask = images.GetMaskLinkLayer(made); part && images.GetMaskInfo(mask.layer).inUse)
        Need(images.DeleteMask(c.page, mask.number)); // it has hidden there what it hid
    Need(images.SetLayerName(made, name));
    Need(images.EnableSelection(c.page, false));
    return images.SetActiveLayer(c.page, images.GetLayerNo(made));
}

Result<> changeLayerOption(ImageContext &c)
{
    const LayerId layer = c.images().GetActiveLayer(c.page);
    // This asks the parameters and not chosen, because chosen answers with a default for a row
    // that was not given. Only what was given may change the layer.
    const auto given = [&c](const QString &key) { return c.params.value(key).isValid(); };
    const bool named = given(u"Name"_s), sheer = given(u"Transparency"_s);
    if (named && sheer && c.images().IsBackGroundLayer(layer)) // a name alone leaves it what it is
        Need(c.images().BGLayerToNormalLayer(layer));
    // The name is set before the return below, since a background can be renamed and still stay
    // one.
    if (named)
        Need(c.images().SetLayerName(layer, c.chosen.text(u"Name"_s)));
    // What is still a background ends here: unless both name and transparency were given, its
    // opacity and blending are left alone.
    if (c.images().IsBackGroundLayer(layer))
        return {};
    if (sheer)
        Need(c.images().SetLayerOpacity(layer, opacityOf(c.chosen.whole(u"Transparency"_s))));
    // The blend row is not part of the dialog, so chosen knows nothing of it and the value is read
    // through a row of its own.
    const ParamSpec blend = blendRow();
    return given(blend.key) ? c.images().SetLayerOverlapMethod(layer, Blend(c.values({blend}).whole(blend.key)))
                            : Result<>();
}

} // namespace

int layerMask(const ImageContext &c)
{
    // The search starts at 1, which leaves 0 free to mean that the layer has no mask. Callers use
    // the result as a condition as well as a number.
    for (int i = 1; i < c.images().GetMaskCount(c.page); ++i) {
        const MaskInfo info = c.images().GetMaskInfo(c.images().GetMask(c.page, i));
        if (info.kind == MaskKind::Layer && info.layer == c.activeLayer())
            return i;
    }
    return 0;
}

bool editsMask(const ImageContext &c, int mask)
{
    // Because 0 is never "being edited", the result of layerMask can be passed on unchecked.
    return mask && c.target.kind == TargetKind::Mask && c.target.number == mask;
}

Result<> editMask(ImageContext &c, LayerId mask)
{
    return c.images().SetTargetLayer(c.page, TargetKind::Mask, c.images().GetLayerNo(mask));
}

int pageMask(const ImageContext &c)
{
    return c.images().GetPageMask(c.page).number;
}

static Result<> pasteLayer(ImageContext &c)
{
    // As in cutToLayer, the name is chosen before the new layer joins the list.
    const QString name = nextName(c, CqxWinApp::NameKind::Layer, layerNames(c.images(), c.page));
    const Result<LayerId> pasted = c.images().PasteLayerImageFromClipboard(c.page);
    // A paste may succeed with something whose number is not above 0. That is left unnamed, and
    // the success is passed on as it is.
    return pasted && c.images().GetLayerNo(*pasted) > 0 ? c.images().SetLayerName(*pasted, name) : done(pasted);
}

static std::vector<ImageCommand> ownCommands()
{
    // The values of an entry are id, undo text, rule, run, checked, ask, files and question, in
    // that order; empty braces skip one. Copy has undo text 0 because it changes nothing in the
    // image, and so it runs without a transaction.
    return {
        {Cmd::Cut, 870, [](const ImageContext &c) { return selection(c) && plainDepth(c); },
         [](ImageContext &c) { return c.images().CopyLayerImageToClipboard(c.page, true); }},
        {Cmd::Copy, 0, plainDepth, [](ImageContext &c) { return c.images().CopyLayerImageToClipboard(c.page, false); }},
        {Cmd::Paste, 871,
         [](const ImageContext &c) { return plainDepth(c) && c.images().IsPasteImageFromClipboardEnable(); },
         pasteLayer},

        {Cmd::SelectAll, 855, onePage, [](ImageContext &c) { return c.images().SelectAll(c.page); }},
        {Cmd::Deselect, 856, selection, [](ImageContext &c) { return c.images().EnableSelection(c.page, false); }},
        {Cmd::InvertSelection, 857, selection, [](ImageContext &c) { return c.images().InvertSelection(c.page); }},
        turnCommand(
            Cmd::EditQuickMaskMode, 868, onePage,
            [](const ImageContext &c) { return c.images().IsQuickMaskModeEnable(c.page); },
            [](ImageContext &c, bool on) {
                if (!on)
                    return c.images().EndQuickMaskMode(c.page);
                // Beginning the mode gives the number of a mask, which is turned into an id to
                // name it. If it fails there is nothing to name and the error goes on.
                const Result<int> mask = c.images().BeginQuickMaskMode(c.page);
                return mask ? c.images().SetLayerName(c.images().GetMask(c.page, *mask),
                                                      c.engine.app().DefaultName(CqxWinApp::NameKind::QuickMask))
                            : done(mask);
            }),
        {Cmd::EditNormalMode, 869, [](const ImageContext &c) { return c.page != PageId::None; },
         [](ImageContext &c) {
             return !c.images().IsQuickMaskModeEnable(c.page) ? Result<>() : c.images().EndQuickMaskMode(c.page);
         },
         [](const ImageContext &c) { return !c.images().IsQuickMaskModeEnable(c.page); }},

        {Cmd::NewLayer, 843, layers, newLayer, {}, askNewLayer},
        {Cmd::LayerOption, 737, layers, changeLayerOption, {}, askLayerOption},
        {Cmd::NewBGLayer, 859, [](const ImageContext &c) { return layers(c) && !hasBackground(c); },
         [](ImageContext &c) {
             LayerInfo info;
             info.name = c.engine.app().DefaultName(CqxWinApp::NameKind::Background);
             const auto made = c.images().InsertBGLayer(c.page, info, c.images().settings().background);
             return made ? c.images().SetActiveLayer(c.page, 1) : done(made);
         }},
        {Cmd::CutLayer, 860, [](const ImageContext &c) { return layers(c) && selection(c); }, cutToLayer},
        {Cmd::DeleteLayer, 844, canDeleteLayer, deleteLayer},
        // The button of the panel deletes what is being edited: the layer or its mask.
        {Cmd::RemoveLayer, 844,
         [](const ImageContext &c) { return editsMask(c, layerMask(c)) ? onePage(c) : canDeleteLayer(c); },
         [](ImageContext &c) {
             // The same test as in the rule picks what is deleted, so the button cannot delete a
             // layer while its mask is being edited.
             return editsMask(c, layerMask(c)) ? c.images().DeleteMask(c.page, layerMask(c)) : deleteLayer(c);
         }},
        {Cmd::RasterizeTextLayer, 861,
         [](const ImageContext &c) {
             return onePage(c) && c.images().GetTextLayer(c.images().GetActiveLayer(c.page)).has_value();
         },
         [](ImageContext &c) { return c.images().RasterizeTextLayer(c.images().GetActiveLayer(c.page)); }},
        {Cmd::ArrangeLayerToTop, 258, canRise, moveLayer([](const ImageContext &c) { return layerCount(c) + 1; })},
        {Cmd::ArrangeLayerToFront, 258, canRise, moveLayer([](const ImageContext &c) { return c.activeLayer() + 1; })},
        {Cmd::ArrangeLayerToBack, 258, canSink, moveLayer([](const ImageContext &c) { return c.activeLayer() - 1; })},
        {Cmd::ArrangeLayerToBottom, 258, canSink,
         moveLayer([](const ImageContext &c) { return hasBackground(c) ? 2 : 1; })},
        {Cmd::MergeVisibleLayers, 849, [](const ImageContext &c) { return onePage(c) && visibleLayers(c).size() > 1; },
         [](ImageContext &c) {
             const auto merged = c.images().MergeLayers(c.page, visibleLayers(c));
             // MergeLayers answers with a number, not an id as CreateLayer does, so it is used
             // directly. The rule made sure of at least two visible layers.
             return merged ? c.images().SetActiveLayer(c.page, *merged) : done(merged);
         }},
        {Cmd::FlattenLayers,
         850,
         [](const ImageContext &c) { return layers(c) && (layerCount(c) > 1 || !hasBackground(c) || pageMask(c)); },
         [](ImageContext &c) -> Result<> {
             // A single layer can be flattened too, if it is not a background yet or the page has
             // a mask. Where layers are hidden, say one of three, the entry's question is put
             // first.
             Need(c.images().FlattenLayers(c.page));
             return c.images().SetLayerName(c.images().GetLayer(c.page, 1),
                                            c.engine.app().DefaultName(CqxWinApp::NameKind::Background));
         },
         {},
         {},
         {},
         [](const ImageContext &c) { return visibleLayers(c).size() < layerCount(c) ? NumberedText(114) : QString(); }},

        {Cmd::AddLayerMask, 846,
         [](const ImageContext &c) {
             return layers(c) && !layerMask(c) && !(c.activeLayer() == 1 && hasBackground(c));
         },
         [](ImageContext &c) {
             const auto made = c.images().AddMask(c.page, MaskKind::Layer, c.activeLayer());
             // Edits are directed to the new mask at once, so what is painted next goes there and
             // not into the layer.
             return made ? editMask(c, *made) : done(made);
         }},
        {Cmd::DeleteLayerMask, 839, [](const ImageContext &c) { return onePage(c) && layerMask(c); },
         [](ImageContext &c) { return c.images().DeleteMask(c.page, layerMask(c)); }},
        useCommand(Cmd::UseLayerMask, layerMask),
        {Cmd::AddPageMask, 847, [](const ImageContext &c) { return layers(c) && !pageMask(c); },
         [](ImageContext &c) {
             const auto made = c.images().AddMask(c.page, MaskKind::Page);
             return made ? editMask(c, *made) : done(made);
         }},
        {Cmd::DeletePageMask, 840, [](const ImageContext &c) { return onePage(c) && pageMask(c); },
         [](ImageContext &c) { return c.images().DeleteMask(c.page, pageMask(c)); }},
        useCommand(Cmd::UsePageMask, pageMask),
    };
}

const std::vector<ImageCommand> &imageCommands()
{
    // The table is built at the first call and stays unchanged, since CommandOf hands out pointers
    // into it. For a lookup by id the first match wins, and the commands of this table come before
    // the others.
    static const std::vector<ImageCommand> table = [] {
        std::vector<ImageCommand> all = ownCommands();
        for (std::vector<ImageCommand> more :
             {layerCommands(), pageCommands(), maskCommands(), guideCommands(), listCommands()})
            all.insert(all.end(), more.begin(), more.end());
        return all;
    }();
    return table;
}

Result<> FillNewPage(Engine &engine, PageId page)
{
    const PageInfo info = engine.images.GetPageInfo(page);
    LayerInfo layer;
    // Only a fully opaque background colour gives the name of a background; an alpha of 254
    // already gives that of a layer.
    const bool opaque = info.background.alpha() == 255;
    layer.name = engine.app().DefaultName(opaque ? CqxWinApp::NameKind::Background : CqxWinApp::NameKind::Layer);
    return done(engine.images.CreateLayer(page, 1, layer));
}

ImageContext ContextOf(Engine &engine, ImageId image)
{
    // Page and target are those of this moment and do not follow later changes, whereas
    // activeLayer() asks anew each time. A command that switches layers must not rely on the old
    // target.
    const PageId page = engine.images.GetActivePage(image);
    return {engine, image, page, engine.images.GetPageTargetLayer(page)};
}

Result<> RunImageCommand(Engine &engine, ImageId image, const ImageCommand &command, const ParamSet &params)
{
    return Answer([&]() -> Result<> {
        ImageContext context = ContextOf(engine, image);
        // The parameters have to be in the context before ask is called, because rows may be
        // worked out from them.
        context.params = params;
        if (command.ask)
            context.chosen = context.values(command.ask(context, params));
        // A command without undo text also gets no page update from here.
        if (!command.undoText)
            return command.run(context);
        // A failure in between leaves before the commit. The update is sent after the commit,
        // whatever its result, and that result is returned last.
        Transaction change(engine.undo, image, NumberedText(command.undoText));
        Need(change.begun());
        Need(command.run(context));
        const auto kept = change.commit();
        engine.images.NotifyPageUpdate(context.page);
        return kept;
    });
}

} // namespace retouch
