// Commands in any order, as users give them: whatever happens, a failure changes nothing, undo goes back to the
// beginning and redo to the end. ENGINE_ORDERS tries more of them, ENGINE_SEED begins elsewhere.
#include "imaging/engine/Engine.h"
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/FilterPreview.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Runs random but repeatable sequences of editing commands on one image and checks the document
// after each of them. commands() builds a list of closures over the engine's image functions,
// plug-ins and tools; run() seeds the generator, picks 60 of them at most, then undoes the lot,
// redoes it, and saves and loads the file. content() takes the snapshots that are compared, and
// expectSound() checks the structure. The steps share `image` and `random`, so the order of the
// random calls is part of the test: one call more or less gives a seed another sequence.
struct AnyOrder : testing::Test
{
    Engine engine;
    // The members depend on their order: this refers into `engine`, and `image` is made through
    // it.
    CQXImageManager &images = engine.images;
    ImageId image = *images.CreateImage();
    QTemporaryDir folder;
    QRandomGenerator random;

    // Both ends are included, here and in between(): upTo(3) gives 0, 1, 2 or 3.
    int upTo(int most) { return random.bounded(most + 1); }
    int between(int low, int high) { return low + random.bounded(high - low + 1); }
    bool maybe() { return random.bounded(2); }
    // The pages that addPage() makes are at most 330 by 290, so points fall outside on all four
    // sides too.
    QPoint place() { return {between(-60, 350), between(-60, 300)}; }
    // At least 1 by 1, so it is never empty, but it may lie wholly off the page: at x = -60 with a
    // width of 20 it ends before the left edge.
    QRect area() { return {place(), QSize(between(1, 300), between(1, 280))}; }
    QColor color() { return QColor::fromRgba(random.generate()); }
    // Half of the shapes are fully 255; the others have one random level, so that partly selected
    // pixels occur as well.
    QImage shape()
    {
        QImage gray(between(1, 300), between(1, 200), QImage::Format_Grayscale8);
        gray.fill(maybe() ? 255 : upTo(255));
        return gray;
    }
    // Pages are numbered from 1. The image must have at least one, or the range would be empty.
    PageId page() { return images.GetPage(image, between(1, images.GetImageInfo(image).pageCount)); }
    // Goes beyond the layers that exist: with 3 of them it gives 0 to 4. Commands thus also get
    // numbers that they may have to refuse, and refusing must change nothing.
    int layerOf(PageId page) { return upTo(images.GetPageInfo(page).layerCount + 1); }
    LayerId anyLayer(PageId page)
    {
        // The number may belong to no layer, and whatever GetLayer gives for it is passed on
        // unchecked, so the commands have to cope with that id.
        return maybe() ? images.GetPageTargetLayer(page).layer : images.GetLayer(page, layerOf(page));
    }
    int maskOf(PageId page) { return upTo(images.GetMaskCount(page)); }

    // Two calls, so it can fail halfway: if CreateLayer fails, the new page is already there.
    // Taking it back is left to the caller's transaction.
    Result<PageId> addPage()
    {
        PageSpec spec{u"p"_s, {between(1, 330), between(1, 290)}};
        // Mostly colour: two times in three outright, else one of the four values 0 to 3. Below,
        // three pages in four get 8 bits.
        spec.content = random.bounded(3) ? Content::Color : Content(upTo(3));
        spec.depth = random.bounded(4) ? 8 : 16;
        spec.background = Background(upTo(2));
        // The position runs from 1 to one past the last page: with 2 pages it is 1, 2 or 3, where
        // 3 appends.
        auto made = images.CreatePage(image, spec, upTo(images.GetImageInfo(image).pageCount) + 1);
        if (made)
            if (auto layer = images.CreateLayer(*made, 1, {}); !layer)
                return layer.error();
        return made;
    }

    template <class T>
    static int codeOf(const Result<T> &result)
    {
        // 0 stands for success in all of the test, so this relies on errors having a code other
        // than 0.
        return result ? 0 : result.error().code;
    }

    // All that undo and a failed command must bring back.
    struct Everything
    {
        // Settings are kept as text and pixels as tiles, both in document order, so a change of
        // order counts as a difference too. Layer visibility, the active page and the active
        // channels are left out, because run() changes them outside the undo steps.
        QStringList words;
        QList<Tiles> pixels;
        bool operator==(const Everything &) const = default;
    };
    Everything content() const
    {
        Everything all;
        for (const PageRef &page : engine.images.GetImageState(image).pages) {
            all.words << u"page %1 %2 %3x%4 %5 %6 %7 %8 %9"_s.arg(quint32(page->id))
                             .arg(page->name)
                             .arg(page->size.width())
                             .arg(page->size.height())
                             .arg(int(page->content))
                             .arg(page->depth)
                             .arg(page->selected)
                             .arg(page->pxPerMeter)
                             .arg(page->palette.size());
            // Layers, masks and the floating layer go through the same function, so a setting
            // added here is compared for all three.
            const auto add = [&](const Layer &layer) {
                all.words << u"%1 %2 %3,%4 %5 %6 %7 %8 %9"_s.arg(quint32(layer.id))
                                 .arg(layer.name)
                                 .arg(layer.offset.x())
                                 .arg(layer.offset.y())
                                 .arg(int(layer.kind))
                                 .arg(int(layer.blend))
                                 .arg(layer.opacity)
                                 .arg(layer.background)
                                 .arg(layer.inUse);
                all.pixels << layer.pixels;
            };
            for (const LayerRef &layer : page->layers)
                add(*layer);
            for (const LayerRef &mask : page->masks)
                add(*mask);
            if (page->floating)
                add(*page->floating->layer);
            for (const Guide &guide : page->guides)
                all.words << u"guide %1 %2"_s.arg(int(guide.orientation)).arg(guide.position);
        }
        return all;
    }

    // Whatever happened, the document must hold together.
    void expectSound() const
    {
        for (const PageRef &page : engine.images.GetImageState(image).pages) {
            // An ASSERT, because the next line reads the first mask; it leaves this function at
            // once, while the EXPECTs go on to the next check.
            ASSERT_FALSE(page->masks.isEmpty());
            EXPECT_EQ(page->masks.first()->mask, MaskKind::Selection);
            for (const LayerRef &layer : page->layers) {
                EXPECT_EQ(layer->pixels.type(), page->pixelType());
                if (layer->background) {
                    // Compares addresses, not contents: the background has to be the very first
                    // layer of the list, and it must cover the page exactly.
                    EXPECT_EQ(layer.constData(), page->layers.first().constData());
                    EXPECT_EQ(layer->placement(), page->rect());
                }
            }
            for (const LayerRef &mask : page->masks) {
                // Masks stay at one byte per pixel, also on pages with 16 bits, where the layers
                // have another type.
                EXPECT_EQ(mask->pixels.type(), PixelType::Byte);
                // A mask may belong to no layer, but not to one that is gone. Deleting, moving or
                // merging layers has to take care of their masks.
                EXPECT_TRUE(mask->maskOf == LayerId::None || page->layerIndex(mask->maskOf) >= 0) << "mask of nothing";
            }
            if (page->floating) {
                EXPECT_TRUE(page->find(page->floating->owner));
            }
            // Also makes the engine draw the page, so a state that looks right but cannot be
            // rendered is found here.
            EXPECT_EQ(engine.images.GetPageThumbNail(page->id, {40, 40}).isNull(), false);
        }
    }

    // Starts from the defaults and changes about half of the parameters that are not text. Of
    // those, half get the lowest value, a quarter the highest and a quarter something between,
    // since the limits are where elements tend to break.
    ParamSet someParams(const Element &element)
    {
        ParamSet params = defaultsOf(element.params);
        for (Param &param : params.params) {
            // The result is used without a check for end(), so each parameter from defaultsOf that
            // is not text must have a spec of the same name.
            const auto spec = std::find_if(element.params.begin(), element.params.end(),
                                           [&](const ParamSpec &s) { return s.key == param.name; });
            if (param.type == ParamType::Text || maybe())
                continue;
            // Lengths in pixels stop at 400, a little more than the size of a new page, to keep
            // the runs short.
            const double high = std::min(spec->high, spec->unit == u"px" ? 400.0 : spec->high);
            param.value = maybe()   ? spec->low
                          : maybe() ? high
                                    : spec->low + random.generateDouble() * (high - spec->low);
        }
        return params;
    }

    struct Command
    {
        QString name;
        std::function<int()> run; // an error's code, or 0
    };
    QList<Command> commands();
    void run(quint32 seed);
};

// The closures hold `this` and read `image` when they run, not when the list is built. Those made
// with add() get a transaction around them; plug-ins and tools are appended without one and have
// to manage their own undo steps.
QList<AnyOrder::Command> AnyOrder::commands()
{
    QList<Command> all;
    const auto add = [&](const QString &name, std::function<int()> work) { // as a command of the program would do it
        all.append({name, [this, name, work] {
                        // Opened before the work and committed only if that succeeds. On an error
                        // the closure returns without a commit, and run() then checks that the old
                        // content is back.
                        Transaction change(engine.undo, image, name);
                        const Everything before = content();
                        if (const int code = work()) {
                            // Checked while the transaction is still open, so a failed call must
                            // have cleaned up by itself. "new page" is exempt because its first
                            // call may have succeeded before the second failed.
                            EXPECT_TRUE(name == u"new page" || content() == before) << name.toStdString() << code;
                            return code;
                        }
                        return codeOf(change.commit());
                    }});
    };
    add(u"new page"_s, [this] { return codeOf(addPage()); });
    add(u"delete page"_s, [this] {
        const int count = images.GetImageInfo(image).pageCount;
        // The last page is kept, since page() needs one. The 2 is just a code other than 0: run()
        // treats it as a failure and expects an unchanged document.
        return count < 2 ? 2 : codeOf(images.DeletePage(image, between(1, count)));
    });
    add(u"copy page"_s, [this] {
        // No copies once there are more than 5 pages, so that the snapshots stay small. The layer
        // commands below have a like limit.
        return images.GetImageInfo(image).pageCount > 5 ? 2 : codeOf(images.CopyPage(image, upTo(3), image, upTo(3)));
    });
    add(u"move page"_s, [this] { return codeOf(images.MovePage(image, upTo(3), image, upTo(4))); });
    add(u"crop"_s, [this] { return codeOf(images.CropPage(page(), area())); });
    add(u"mirror"_s, [this] { return codeOf(images.MirrorPage(page(), maybe() ? Qt::Horizontal : Qt::Vertical)); });
    add(u"depth"_s, [this] { return codeOf(images.ChangePageChannelBitDepth(image, upTo(3), maybe() ? 8 : 16)); });
    add(u"new layer"_s, [this] {
        const PageId on = page();
        if (images.GetPageInfo(on).layerCount > 5)
            return 2;
        LayerInfo info{LayerKind::Image, u"l"_s, maybe() ? area() : QRect()};
        info.blend = Blend(upTo(5));
        info.opacity = quint8(upTo(255));
        // Two calls in one command: if the second failed, the new layer would still be there when
        // add() compares. Writing a picture to a fresh layer must therefore work at any of these
        // places, on the page or off it.
        const auto layer = images.CreateLayer(on, layerOf(on), info);
        return layer ? codeOf(images.OverwriteLayerBitmap(*layer, place(), EngineFixture::picture({90, 70}, upTo(9))))
                     : layer.error().code;
    });
    add(u"delete layer"_s, [this] {
        const PageId on = page();
        return codeOf(images.DeleteLayer(on, layerOf(on)));
    });
    add(u"copy layer"_s, [this] {
        const PageId from = page(), to = page();
        return images.GetPageInfo(to).layerCount > 5 ? 2
                                                     : codeOf(images.CopyLayer(from, layerOf(from), to, layerOf(to)));
    });
    add(u"move layer"_s, [this] {
        const PageId from = page(), to = page();
        return codeOf(images.MoveLayer(from, layerOf(from), to, layerOf(to)));
    });
    add(u"merge"_s, [this] {
        const PageId on = page();
        // Both numbers may be the same or name no layer, which MergeLayers has to sort out.
        return codeOf(images.MergeLayers(on, {layerOf(on), layerOf(on)}));
    });
    add(u"flatten"_s,
        [this] { return codeOf(maybe() ? images.FlattenLayers(page()) : images.FlattenLayersST(page())); });
    add(u"background"_s, [this] {
        const PageId on = page();
        // The lambda is called on the spot. It drops the value that InsertBGLayer returns, so that
        // both branches have the type Result<>.
        return codeOf(maybe() ? Result<>(images.BGLayerToNormalLayer(images.GetLayer(on, 1))) : [&]() -> Result<> {
            const auto made = images.InsertBGLayer(on, {}, color());
            return made ? Result<>() : made.error();
        }());
    });
    add(u"layer settings"_s, [this] {
        const LayerId layer = anyLayer(page());
        switch (upTo(5)) {
        case 0:
            return codeOf(images.SetLayerOpacity(layer, quint8(upTo(255))));
        case 1:
            return codeOf(images.SetLayerOverlapMethod(layer, Blend(upTo(5))));
        case 2:
            // Locks one time in six and unlocks otherwise, so that locked layers do not make most
            // later commands fail.
            return codeOf(images.SetLayerLocked(layer, random.bounded(6) == 0));
        case 3:
            return codeOf(images.SetLayerLink(layer));
        case 4:
            return codeOf(images.ChangeLayerPlacement(layer, area()));
        default:
            return codeOf(images.SetLayerOffset(layer, place()));
        }
    });
    add(u"text"_s, [this] {
        const LayerId layer = anyLayer(page());
        // The layer is picked without regard to its kind, so rasterizing is also tried on layers
        // that hold no text.
        if (maybe())
            return codeOf(images.RasterizeTextLayer(layer));
        TextLayer text;
        text.direction = maybe() ? Qt::Vertical : Qt::Horizontal;
        text.matrix = {1, 0, 0, 1, double(upTo(200)), double(upTo(200))};
        text.blocks = {{u"間取り"_s, u"ＭＳ ゴシック"_s, double(between(1, 40)), maybe(), color()}};
        return codeOf(images.SetTextLayer(layer, text));
    });
    add(u"mask"_s, [this] {
        const PageId on = page(), other = page();
        switch (upTo(6)) {
        // Two of the seven cases add a mask, so that the others find some to work on.
        case 0:
        case 1:
            return codeOf(images.AddMask(on, MaskKind(between(1, 4)), layerOf(on)));
        case 2:
            return codeOf(images.DeleteMask(on, maskOf(on)));
        case 3:
            return codeOf(images.UpdateMaskInfo(on, maskOf(on), {{}, maybe(), maybe(), maybe()}));
        case 4:
            return codeOf(images.CopyMask(on, maskOf(on), other, maskOf(other)));
        case 5:
            return codeOf(images.MoveMask(on, maskOf(on), other, maskOf(other)));
        default:
            return codeOf(images.LoadMaskFromMask(on, maskOf(on), other, maskOf(other), MaskOp(upTo(3)), maybe()));
        }
    });
    for (int i = 0; i < 3; ++i) // often: most commands work on what is selected
        add(u"select"_s, [this] {
            const PageId on = page();
            switch (upTo(6)) {
            case 0:
                return codeOf(images.SelectAll(on));
            case 1:
                return codeOf(images.EnableSelection(on, maybe()));
            case 2:
                return codeOf(images.InvertSelection(on));
            case 3:
                return codeOf(images.ExpandMask(on, between(-30, 30)));
            // Takes the values 4 to 6, so three in seven of these commands set a new shape.
            default:
                return codeOf(images.SetSelection(on, place(), shape(), MaskOp(upTo(3))));
            }
        });
    add(u"quick mask"_s, [this] {
        const PageId on = page();
        // Switches the mode of the page over, so it can stay on while other commands run in
        // between.
        return images.IsQuickMaskModeEnable(on) ? codeOf(images.EndQuickMaskMode(on))
                                                : codeOf(images.BeginQuickMaskMode(on));
    });
    add(u"floating"_s, [this] {
        const PageId on = page();
        switch (upTo(5)) {
        case 0:
            return codeOf(images.LiftSelection(on, maybe()));
        case 1:
            // The width is scaled by 0.3 to 2.1 and never by 0, so the transform can always be
            // inverted.
            return codeOf(images.TransformFloat(on, QTransform().rotate(upTo(359)).scale(0.3 + upTo(9) / 5.0, 1)));
        case 2:
            images.FixFloatLayer(on, place());
            // There is no code to pass on, so this counts as done even if the page has no floating
            // layer.
            return 0;
        case 3:
            return codeOf(images.DeleteFloatLayer(on));
        case 4:
            return codeOf(images.BlendFloatLayerAutoUpdate(on));
        default:
            return codeOf(images.CreateEmptyFloatLayer(on));
        }
    });
    add(u"clipboard"_s, [this] {
        const PageId on = page();
        // The clipboard is not part of the document: undo does not bring it back, and a paste may
        // come before any copy.
        return maybe() ? codeOf(images.CopyLayerImageToClipboard(on, maybe()))
                       : codeOf(images.PasteLayerImageFromClipboard(on, maybe() ? PasteAs::Layer : PasteAs::Floating));
    });
    add(u"guide"_s, [this] {
        const PageId on = page();
        return maybe()
                   ? codeOf(images.AddGuide(on, {maybe() ? Qt::Horizontal : Qt::Vertical, double(upTo(300)), color()}))
                   : codeOf(images.DeleteGuide(on, upTo(2)));
    });
    for (const PluginKind kind : {PluginKind::Command, PluginKind::Filter}) {
        for (const QString &plugin : engine.plugins.QueryPluginIDs(kind)) {
            if (plugin == u"qxCSplitSave" || plugin == u"qxCAlbumInsert") // write files
                continue;
            // Elements are numbered from 1, and the first number without one ends the loop. The
            // closure copies `i`, `kind` and `plugin`, which are gone by the time it runs.
            for (int i = 1; engine.plugins.QueryPluginElInfo(kind, plugin, i); ++i)
                all.append({plugin + u' ' + QString::number(i), [=, this] {
                                const Element element = *engine.plugins.QueryPluginElInfo(kind, plugin, i);
                                return codeOf(engine.plugins.Run(kind, plugin, i, image, ParamSource::Given,
                                                                 someParams(element)));
                            }});
        }
    }
    for (const ToolElement &tool : engine.plugins.tools()) {
        all.append({tool.plugin + u' ' + QString::number(tool.number), [=, this] {
                        CQXEventManager &events = engine.events;
                        if (!events.StartTool(tool.plugin, tool.number))
                            events.CancelTool();
                        // Tools work on the active page, which run() changes now and then, not on
                        // one drawn by page().
                        const PageId on = images.GetActivePage(image);
                        ToolEvent event{place()};
                        // Qt's Shift, Ctrl and Alt are the bits 25, 26 and 27, so 0 to 7 gives
                        // each combination of them: 5 is Shift with Alt.
                        event.modifiers = Qt::KeyboardModifiers(upTo(7) << 25);
                        events.NotifyEvent({ViewEvent::Press, image, on, event});
                        for (int i = upTo(5); i > 0; --i) {
                            event.at = place();
                            events.NotifyEvent({ViewEvent::Move, image, on, event});
                        }
                        // Release and Return come only half of the time each, so a drag is often
                        // cut off in the middle and CancelTool has to end it.
                        if (maybe())
                            events.NotifyEvent({ViewEvent::Release, image, on, event});
                        if (maybe())
                            events.NotifyEvent({ViewEvent::Key, image, on, event, Qt::Key_Return});
                        events.CancelTool();
                        // A tool reports no error here, so it may change the document. What it
                        // changes must be covered by undo, or the way back to the start fails.
                        return 0;
                    }});
    }
    return all;
}

void AnyOrder::run(quint32 seed)
{
    SCOPED_TRACE(seed);
    // Before addPage(), so that the first page also follows from the seed.
    random.seed(seed);
    ASSERT_TRUE(addPage());
    engine.undo.InitManager(1000);
    // The page just added must not be an undo step: the loop below undoes all that there is and
    // has to end exactly at `start`.
    engine.undo.ClearUNDO(image);
    const Everything start = content();
    const QList<Command> all = commands();
    QStringList done;
    for (int i = 0; i < 60 && !HasFailure(); ++i) {
        // What undo leaves alone
        const PageId on = page();
        if (maybe())
            (void)images.SetActivePage(image, images.GetPageNo(on));
        if (maybe())
            (void)images.SetLayerVisible(anyLayer(on), random.bounded(4) > 0);
        // The third channel stays on, so there is never a page with all three off.
        if (random.bounded(4) == 0)
            (void)images.SetChannelActiveState(on, {maybe(), maybe(), true});

        const Command &command = all.at(random.bounded(int(all.size())));
        const Everything before = content();
        const int code = command.run();
        done << command.name + (code ? u" (%1)"_s.arg(code) : QString());
        // -1 is expected when no transaction is open. One left behind by a command would swallow
        // the steps of those that follow.
        ASSERT_EQ(engine.undo.GetTransactionState(image), -1) << done.join(u", ").toStdString();
        if (code) {
            // Here the command's own transaction has ended, so this holds for "new page", plug-ins
            // and tools as well.
            ASSERT_TRUE(content() == before) << "failed and changed: " << done.join(u", ").toStdString();
        }
        expectSound();
        if (random.bounded(20) == 0) {
            const auto &filters = engine.plugins;
            const auto names = filters.QueryPluginIDs(PluginKind::Filter);
            const FilterElement *filter = filters.filter(names.at(upTo(int(names.size()) - 1)));
            const PageId shown = page();
            // The preview is released right after its request, so this also tries giving one up
            // early. If begin() gives none for this layer, the step is skipped. The scale goes
            // from full size down to a ninth.
            if (auto preview = FilterPreview::begin(images, *filter, someParams(*filter), anyLayer(shown)))
                (*preview)->request({0, 0, 300, 300}, FullSize / between(1, 9));
        }
    }
    // Stops before the undo part, which would only add more errors to a document that is already
    // broken. The list of commands shows how it came to this.
    if (HasFailure())
        FAIL() << done.join(u", ").toStdString();
    const Everything end = content();
    int steps = 0;
    // Only the lowest bit says that undo is possible. The steps are counted because they differ
    // from the number of commands: failed ones leave none.
    while (engine.undo.CanUNDO(image) & 1) {
        ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
        expectSound();
        ++steps;
    }
    EXPECT_TRUE(content() == start) << done.join(u", ").toStdString();
    if (steps) {
        // Undo went one step at a time, redo takes them all in one call, so both ways are tried.
        // With no steps there is nothing to redo.
        ASSERT_TRUE(engine.undo.ExecuteREDO(image, steps));
    }
    EXPECT_TRUE(content() == end) << done.join(u", ").toStdString();

    // What is in the document comes back from a file.
    const auto saved = images.SaveImage(image, folder.filePath(u"a.kvc"_s));
    ASSERT_TRUE(saved) << saved.error().code << done.join(u", ").toStdString();
    const auto again = images.LoadImageA(folder.filePath(u"a.kvc"_s));
    ASSERT_TRUE(again) << again.error().code << done.join(u", ").toStdString();
    for (int no = 1; no <= images.GetImageInfo(image).pageCount; ++no) {
        // The loaded image may not have its pages' pixels yet, so the body is fetched before the
        // pictures are compared. A page missing from the file would fail here.
        ASSERT_TRUE(images.LoadPageBody(images.GetPage(*again, no)));
        const auto shown = [&](ImageId from) { return images.GetPageThumbNail(images.GetPage(from, no), {400, 400}); };
        // Pages with a floating layer are left out. For the others only the rendered picture is
        // compared, so a difference that does not show passes.
        if (!images.IsFloatEnable(images.GetPage(image, no))) {
            EXPECT_EQ(shown(*again), shown(image)) << no << " of " << done.join(u", ").toStdString();
        }
    }
    (void)images.DeleteImage(image);
    // The loaded image takes the place of the deleted one, so that the next order can go on with
    // it.
    image = *again;
}

} // namespace

TEST_F(AnyOrder, FailuresChangeNothingAndUndoGoesAllTheWay)
{
    // Six is the least: without the variable, or with 3, there are still six orders.
    const int orders = std::max(6, qEnvironmentVariableIntValue("ENGINE_ORDERS"));
    const auto first = quint32(qEnvironmentVariableIntValue("ENGINE_SEED"));
    for (int i = 0; i < orders && !HasFailure(); ++i) {
        // An odd order builds on what the one before it saved. To repeat a failure of seed 5 in a
        // plain run, set ENGINE_SEED to 4: seed 4 then starts on a new image and seed 5 follows
        // with its file.
        if (i % 2 == 0) { // else what came from the file is changed and saved again
            (void)images.DeleteImage(image);
            image = *images.CreateImage();
        }
        images.SetActiveImage(image);
        run(first + quint32(i));
    }
}

} // namespace engine
