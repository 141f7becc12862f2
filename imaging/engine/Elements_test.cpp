/*
 * Drives filters, commands, tools, recorded actions and batches through a real engine without a
 * window, and judges them by pixels, undo steps and error codes. The Elements fixture gives each
 * test a fresh engine with one active image of one 300 by 200 page. The usual path is to take a
 * picture with shown(), run an element by plugins.Run or send events to a started tool, and
 * compare with a later picture or with the state after undo. The helpers act on the fixture's page
 * and image, so a test that assigns these redirects them.
 */
#include "imaging/engine/Engine.h"
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/FilterPreview.h"

#include <QPainter>
#include <QSignalSpy>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Plays the part of the program around the engine. ExecuteActionItem keeps each set it is handed,
// so a test can read what a played action asked for, and reports success. EditText answers with
// what type returns; while type is empty, no text comes back.
struct App : CqxWinApp
{
    QList<ParamSet> commands; // of the program's own, as they arrived
    Result<> ExecuteActionItem(const ActionItem &, const ParamSet &params, ImageId) override
    {
        commands.append(params);
        return {};
    }
    std::function<std::optional<TextLayer>(const TextLayer &)> type;
    std::optional<TextLayer> EditText(const TextLayer &text) override { return type ? type(text) : std::nullopt; }
};

// Members are destroyed in reverse order, so app has to stay declared before engine: the engine is
// given its address and must not outlive it. images is the engine's own manager under a shorter
// name, not a second one.
struct Elements : testing::Test
{
    App app;
    Engine engine;
    CQXImageManager &images = engine.images;
    ImageId image;
    PageId page;
    QTemporaryDir folder;

    // The image must exist before addPage, which puts the page into it. Actions are kept in this
    // test's own temporary folder, so no test finds what another one recorded.
    Elements()
    {
        engine.setApplication(&app);
        engine.actions.InitManager(folder.filePath(u"actions"_s));
        image = *images.CreateImage();
        page = addPage({300, 200});
        images.SetActiveImage(image);
    }
    // The page goes behind the last one: the constructor makes page 1, the first call in a test
    // page 2. Its layer 1 is filled with a picture of the same size. The checks are EXPECT because
    // ASSERT returns without a value, which a function with a result cannot do.
    PageId addPage(QSize size, int depth = 8)
    {
        PageSpec spec{u"p"_s, size};
        spec.depth = depth;
        const PageId made = *images.CreatePage(image, spec, images.GetImageInfo(image).pageCount + 1);
        EXPECT_TRUE(images.CreateLayer(made, 1, {}));
        EXPECT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(made, 1), {}, EngineFixture::picture(size)));
        return made;
    }
    // Records an action with the negative filter as its one step. RecordPlugin has to stand
    // between BeginRecordAction and StopAction. The folder "in" is only named here; the test
    // creates and fills it.
    BatchOptions NegativeBatch() // of the pictures in a folder
    {
        const ActionId action = *engine.actions.CreateAction(u"batch"_s);
        EXPECT_TRUE(engine.actions.BeginRecordAction(action));
        engine.actions.RecordPlugin(PluginKind::Filter, *engine.plugins.filter(u"qxENegative"_s), {});
        EXPECT_TRUE(engine.actions.StopAction(action));
        BatchOptions options;
        options.actionName = u"batch"_s;
        options.sourceFolder = folder.filePath(u"in"_s);
        return options;
    }
    // Composes from a snapshot with the code the engine itself uses, not from a window. A page
    // with layers keeps its own pixel type, so the comparison loses nothing by conversion; a page
    // without layers is shown as Rgba8.
    QImage shown(PageId id) const
    {
        const PageSnapshot now = engine.images.Snapshot(id);
        return composeImage(visibleStack(*now), now->rect(), now->hasLayers() ? now->pixelType() : PixelType::Rgba8);
    }
    // Selects the rectangle fully, 255 in each pixel, and replaces what was selected before. A
    // failing ASSERT leaves only this helper; the test goes on after it.
    void select(const QRect &area)
    {
        QImage white(area.size(), QImage::Format_Grayscale8);
        white.fill(255);
        ASSERT_TRUE(images.SetSelection(page, area.topLeft(), white, MaskOp::Replace));
    }
    // The first point is the press, each further one a move, and the release repeats the last.
    // {10, 10}, {50, 10} gives press at 10, move to 50, release at 50; a single point is a click.
    // The tool is started again on each call, and each event has to return 0.
    void drag(const QString &plugin, int element, const QList<QPointF> &way, Qt::KeyboardModifiers modifiers = {})
    {
        ASSERT_TRUE(engine.events.StartTool(plugin, element));
        for (int i = 0; i < way.size(); ++i) {
            ToolEvent event{way.at(i)};
            event.modifiers = modifiers;
            EXPECT_EQ(engine.events.NotifyEvent({i ? ViewEvent::Move : ViewEvent::Press, image, page, event}), 0);
        }
        ToolEvent event{way.last()};
        event.modifiers = modifiers;
        EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Release, image, page, event}), 0);
    }
};

} // namespace

// Runs each filter on a selection of columns 100 to 179 and rows 50 to 109, then takes it back.
// The picture from before the loop serves for all of them, so each pass must end with the page as
// it began.
TEST_F(Elements, EveryFilterChangesOnlyWhatIsSelectedAndIsOneUndoStep)
{
    select({100, 50, 80, 60});
    const QImage before = shown(page);
    for (const QString &name : engine.plugins.QueryPluginIDs(PluginKind::Filter)) {
        // Elements of a plug-in count from 1 without gaps: the first null pointer ends the loop,
        // and anything numbered after a gap would go untested.
        for (int i = 1; const FilterElement *filter = engine.plugins.filter(name, i); ++i) {
            ParamSet params = defaultsOf(filter->params);
            // Adding 3 also turns switches on, since ParamValues takes any whole number but 0 as
            // on. Filters placed under "Art" run with their plain defaults.
            for (Param &param : params.params) // away from "no change"
                if (param.type != ParamType::Text && filter->place != u"Art")
                    param.value = param.value.toDouble() + 3;
            const auto done = engine.plugins.Run(PluginKind::Filter, name, i, image, ParamSource::Given, params);
            if (!done) { // its helper pictures are not installed here
                EXPECT_EQ(done.error().code, 9) << name.toStdString() << i;
                EXPECT_EQ(shown(page), before);
                continue;
            }
            const QImage after = shown(page);
            const bool curve = name == u"qxEToneCurve" || name == u"qxECustom"; // nothing by default
            const bool frame = name == u"qxEPhotoFrame";                        // leaves the middle alone
            EXPECT_TRUE(curve || frame || after != before) << name.toStdString() << i;
            // One point just outside each edge of the selection: 99 left of column 100, 180 right
            // of 179, 49 above row 50 and 110 below 109. A filter that spills over by a single
            // pixel there is caught.
            for (const QPoint p : {QPoint(99, 50), QPoint(180, 60), QPoint(120, 49), QPoint(120, 110)})
                EXPECT_EQ(after.pixel(p), before.pixel(p)) << name.toStdString() << i;
            // Undo must succeed exactly when pixels changed, so a run without effect may not leave
            // an empty step. These are ASSERTs because a step left over would spoil the starting
            // picture of the filters that follow.
            ASSERT_EQ(bool(engine.undo.ExecuteUNDO(image)), after != before) << name.toStdString() << i;
            ASSERT_EQ(shown(page), before) << name.toStdString() << i;
        }
    }
}

// The page is made grey first. After that a filter may either change the picture or refuse with
// FilterColorMode; success without a visible change counts as a failure.
TEST_F(Elements, AFilterThatCanDoNothingToAGreyPageSaysSo)
{
    ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCColorMode"_s, 3, image));
    const QImage before = shown(page);
    for (const QString &name : engine.plugins.QueryPluginIDs(PluginKind::Filter)) {
        for (int i = 1; const FilterElement *filter = engine.plugins.filter(name, i); ++i) {
            if (name == u"qxEToneCurve" || name == u"qxECustom") // nothing by default
                continue;
            ParamSet params = defaultsOf(filter->params);
            for (Param &param : params.params)
                if (param.type != ParamType::Text)
                    param.value = param.value.toDouble() + 3;
            const auto done = engine.plugins.Run(PluginKind::Filter, name, i, image, ParamSource::Given, params);
            EXPECT_TRUE(done ? shown(page) != before : done.error().code == EngineError::FilterColorMode)
                << name.toStdString() << i;
            // A refused run has made no step. Undoing there would take back the change to grey
            // instead, and the remaining filters would run on a coloured page.
            if (done) {
                ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
            }
        }
    }
}

// The view with the preview laid over the untouched layer must equal, pixel for pixel, the view
// after the filter was really applied.
TEST_F(Elements, APreviewShowsWhatApplyingGives)
{
    const FilterElement *filter = engine.plugins.filter(u"qxEBlur"_s);
    const auto preview = std::move(
        *FilterPreview::begin(images, *filter, defaultsOf(filter->params), images.GetLayer(page, 1)));
    preview->request({0, 0, 300, 200});
    // The preview is finished by events, so they have to be processed here. WaitForMoreEvents
    // sleeps until one arrives, which keeps the loop from spinning.
    while (preview->isBusy())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    const QImage before = shown(page);
    // Taken before the filter runs: the overlay belongs over the old pixels, and afterwards the
    // same view is asked for without it.
    const QImage seen = *images.GetViewImage3(page,
                                              {FullSize, {0, 0, 300, 200}, {}, {}, AllChannels, preview->overlay()});
    EXPECT_EQ(shown(page), before) << "the layer is untouched";
    ASSERT_TRUE(engine.plugins.Run(PluginKind::Filter, u"qxEBlur"_s, 1, image));
    EXPECT_EQ(*images.GetViewImage3(page, {FullSize, {0, 0, 300, 200}}), seen);
}

// A black piece of 40 by 40 lies at (100, 80) on a layer of its own, covering columns 100 to 139
// and rows 80 to 119. The blur has to darken what is around it, in the preview as in the result.
TEST_F(Elements, ABlurSpreadsBeyondWhatWasPasted)
{
    QImage piece(40, 40, QImage::Format_RGBA8888);
    piece.fill(Qt::black);
    const LayerId pasted = *images.CreateLayer(page, 2, {});
    // Written straight into the store, so that the layer's pixels end where the piece ends. A
    // layer as large as the page would have room for the blur anyway and show nothing.
    Layer *layer = images.store().edit(pasted);
    layer->pixels = Tiles::fromImage(piece, PixelType::Rgba8);
    layer->offset = {100, 80};
    ASSERT_TRUE(images.SetTargetLayer(page, TargetKind::Layer, 2));
    const QImage before = shown(page);

    const FilterElement *filter = engine.plugins.filter(u"qxEBlur"_s);
    ParamSet params = defaultsOf(filter->params);
    params.params.first().value = 5.0;
    const auto preview = std::move(*FilterPreview::begin(images, *filter, params, pasted));
    preview->request(before.rect());
    while (preview->isBusy())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    const QImage seen = *images.GetViewImage3(page, {FullSize, before.rect(), {}, {}, AllChannels, preview->overlay()});
    ASSERT_TRUE(engine.plugins.Run(PluginKind::Filter, u"qxEBlur"_s, 1, image, ParamSource::Given, params));
    EXPECT_EQ(*images.GetViewImage3(page, {FullSize, before.rect()}), seen);
    // Each point lies three pixels outside the piece: row 77 above 80, column 97 left of 100,
    // column 142 right of 139 and row 122 below 119. Each must have become more than a tenth
    // darker.
    for (const QPoint beside : {QPoint(120, 77), QPoint(97, 100), QPoint(142, 100), QPoint(120, 122)})
        EXPECT_LT(qGray(shown(page).pixel(beside)), qGray(before.pixel(beside)) * 0.9) << beside.x();
    // The piece may grow from 40 by the spread on both sides, but not to the 300 of the page.
    EXPECT_LT(images.GetLiftedRect(page).width(), 100) << "handles stay around the piece";
    ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
    EXPECT_EQ(shown(page), before);
}

// The page of 2400 by 1600 is looked at in a quarter of its size, 600 by 400. There the preview
// may differ a little from the applied filter, and this measures how much, for the quick form as
// well as for the last one.
TEST_F(Elements, PreviewsOfReducedViewsLookLikeTheResult)
{
    const QSize size(2400, 1600);
    const PageId large = addPage(size);
    ASSERT_TRUE(images.SetActivePage(image, 2));
    QImage scene(size, QImage::Format_RGBA8888);
    scene.fill(Qt::white);
    QPainter painter(&scene);
    // Twelve bars of 170 pixels, 190 apart, at five heights. The last has hue 319, saturation 205
    // and value 131, so all stay in the range of fromHsv. They give the filters edges and colours
    // to work on.
    for (int i = 0; i < 12; ++i)
        painter.fillRect(i * 190, 120 * (i % 5), 170, 700, QColor::fromHsv(i * 29, 40 + i * 15, 230 - i * 9));
    painter.end();
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(large, 1), {}, scene));
    // The mean difference per colour channel. It adds up four bytes a pixel but divides by three,
    // since alpha adds nothing where both pictures are opaque. Both need the same size and four
    // bytes a pixel.
    const auto difference = [](const QImage &a, const QImage &b) {
        double sum = 0;
        for (int y = 0; y < a.height(); ++y)
            for (int x = 0; x < a.width() * 4; ++x)
                sum += std::abs(a.constScanLine(y)[x] - b.constScanLine(y)[x]);
        return sum / a.height() / a.width() / 3;
    };
    const ViewRequest quarter{FullSize / 4, {0, 0, 600, 400}};
    const QImage plain = *images.GetViewImage3(large, quarter);
    // The number replaces the filter's first parameter; the others keep their defaults.
    for (const auto &[name, value] : std::initializer_list<std::pair<QString, double>>{{u"qxEBlur"_s, 8},
                                                                                       {u"qxEBlur"_s, 60},
                                                                                       {u"qxESepia"_s, 3},
                                                                                       {u"qxERGBMove"_s, 40},
                                                                                       {u"qxEIllust"_s, 2},
                                                                                       {u"qxEMosaic"_s, 32},
                                                                                       {u"qxEEmboss"_s, 135},
                                                                                       {u"qxEOutline"_s, 32}}) {
        const FilterElement *filter = engine.plugins.filter(name);
        ParamSet params = defaultsOf(filter->params);
        params.params.first().value = value;
        // Begun without parameters on purpose: the wanted ones follow by setParams while the first
        // request is still running, so a result of the old values must not be what stays in the
        // overlay.
        const auto preview = std::move(*FilterPreview::begin(images, *filter, {}, images.GetLayer(large, 1)));
        const auto shownNow = [&] {
            ViewRequest request = quarter;
            request.preview = preview->overlay();
            return *images.GetViewImage3(large, request);
        };
        // Each block of level 3 overwrites the one before, so the last state of that level
        // remains. If none arrives, this stays a null picture, difference() divides 0 by 0, and
        // NaN fails the comparison below.
        QImage first; // of the quick form, the last state
        QObject::connect(preview.get(), &FilterPreview::blockReady, [&] {
            if (preview->overlay()->level == 3)
                first = shownNow();
        });
        preview->request({{}, size}, quarter.zoom);
        ASSERT_TRUE(preview->setParams(params)); // while the first is still being made
        while (preview->isBusy())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        ASSERT_TRUE(preview->overlay());
        const QImage seen = shownNow();
        ASSERT_TRUE(engine.plugins.Run(PluginKind::Filter, name, 1, image, ParamSource::Given, params));
        const QImage applied = *images.GetViewImage3(large, quarter);
        // Allowed is a quarter of what the filter itself changes, but at least 0.6. A filter that
        // shifts the view by 20 on average may be missed by less than 5; one that shifts it by 1
        // by less than 0.6, not 0.25.
        for (const QImage &preview : {first, seen})
            EXPECT_LT(difference(preview, applied), std::max(0.6, difference(plain, applied) / 4))
                << name.toStdString() << " of " << difference(plain, applied);
        ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
    }
}

// Reducing a view averages grain away. Contrast measured on the reduced pixels would find a
// narrower range than the full picture has and stretch it too far; the preview has to come out
// like the full one.
TEST_F(Elements, AutoContrastOfAGrainyPictureLooksInAReducedPreviewLikeTheResult)
{
    const QSize size(1200, 800);
    const PageId large = addPage(size);
    ASSERT_TRUE(images.SetActivePage(image, 2));
    QImage room(size, QImage::Format_RGBA8888);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x) {
            // The remainder runs from 0 to 40, so the grain is -20 to 20 around the base: 20 to 60
            // in the left half, 50 to 90 in the right. At (0, 0) it is 40 + 0 - 20 = 20.
            const int light = (x < 600 ? 40 : 70) + (x * 7 + y * 13) % 41 - 20;
            room.setPixelColor(x, y, QColor(light, light, light));
        }
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(large, 1), {}, room));
    const FilterElement *filter = engine.plugins.filter(u"qxEAutoContrast"_s);
    const auto preview = std::move(*FilterPreview::begin(images, *filter, {}, images.GetLayer(large, 1)));
    ViewRequest quarter{FullSize / 4, {0, 0, 300, 200}};
    preview->request({{}, size}, quarter.zoom);
    while (preview->isBusy())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    quarter.preview = preview->overlay();
    const QImage seen = *images.GetViewImage3(large, quarter);
    // The same request is used again below, where it must show the layer itself and no overlay.
    quarter.preview = nullptr;
    ASSERT_TRUE(engine.plugins.Run(PluginKind::Filter, u"qxEAutoContrast"_s, 1, image));
    const QImage applied = *images.GetViewImage3(large, quarter);
    // In a quarter of the size the halves meet at column 150, so 50 lies in the dark one and 250
    // in the light one.
    for (const QPoint at : {QPoint(50, 100), QPoint(250, 100)})
        EXPECT_NEAR(qGray(seen.pixel(at)), qGray(applied.pixel(at)), 3) << at.x();
}

// Page 2 has 16 bits, which this filter does not take. It must be reported and left as it is,
// while the run goes on with the other marked pages.
TEST_F(Elements, MarkedPagesAreOneRunAndPagesThatCannotAreReported)
{
    const PageId deep = addPage({50, 50}, 16), third = addPage({60, 60});
    ASSERT_TRUE(images.SetMPPSelectPages(image, {1, 2, 3}, MarkMode::Set));
    const QImage first = shown(page), second = shown(deep);
    const auto report = engine.plugins.Run(PluginKind::Filter, u"qxEIllust"_s, 1, image);
    ASSERT_TRUE(report);
    ASSERT_EQ(report->skipped.size(), 1);
    EXPECT_EQ(report->skipped.first().first, 2);
    EXPECT_NE(shown(page), first);
    EXPECT_EQ(shown(deep), second);
    ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
    EXPECT_EQ(shown(page), first);
    // Bit 1 tells that there is a step to undo. It must be clear after a single undo: all marked
    // pages together were one step.
    EXPECT_EQ(engine.undo.CanUNDO(image), 2);
    (void)third;
}

// Page 2 is marked but has no selection. It has to be skipped: treating "nothing selected" as
// "everything" would wipe a page that nobody is looking at.
TEST_F(Elements, FillingAndClearingASelectedPartLeaveMarkedPagesWithoutASelectionAlone)
{
    const PageId other = addPage({50, 50});
    const QImage before = shown(other);
    select({10, 10, 20, 20});
    ASSERT_TRUE(images.SetMPPSelectPages(image, {1, 2}, MarkMode::Set));
    // Command 1 fills with the paint colour, command 2 clears to white. The second runs on the
    // result of the first, so the white at (15, 15), inside the selection of 10 to 29, must have
    // replaced the paint.
    for (const auto &[command, color] : {std::pair(1, images.settings().paint), {2, QColor(Qt::white)}}) {
        const auto report = engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, command, image);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->skipped.size(), 1);
        EXPECT_EQ(shown(other), before);
        EXPECT_EQ(shown(page).pixelColor(15, 15), color);
    }
}

// An indexed page can hold only colours of its palette, so brush, shape and fill each have to put
// the nearest one, pure red, in place of (250, 10, 5). page is assigned anew, which sends the
// drags to the indexed page.
TEST_F(Elements, ToolsPaintIndexedPagesWithColorsOfTheirPalette)
{
    PageSpec spec{u"few"_s, {60, 60}};
    spec.content = Content::Indexed;
    page = *images.CreatePage(image, spec, 2);
    ASSERT_TRUE(images.CreateLayer(page, 1, {}));
    images.settings().paint = QColor(250, 10, 5); // the palette has (255, 0, 0)
    drag(u"qxTBrush"_s, 2, {{10, 10}, {50, 10}});
    EXPECT_EQ(images.GetPagePixel(page, {30, 10})->color, QColor(Qt::red));
    drag(u"qxTShape"_s, 1, {{10, 30}, {50, 30}});
    EXPECT_EQ(images.GetPagePixel(page, {30, 30})->color, QColor(Qt::red));
    // A click with one point. The fill starts at (30, 50) and has to spread to (5, 55); the stroke
    // drawn before at row 10 must still be there after it.
    drag(u"qxTFill"_s, 1, {{30, 50}});
    EXPECT_EQ(images.GetPagePixel(page, {5, 55})->color, QColor(Qt::red));
    EXPECT_EQ(images.GetPagePixel(page, {30, 10})->color, QColor(Qt::red));
}

// Each tool gets an image of its own, which disappears between two moves. Tools with an odd number
// lose the whole image, those with an even one only the page.
TEST_F(Elements, AnImageMayCloseWhileAToolIsAtWork)
{
    for (const ToolElement &tool : engine.plugins.tools()) {
        image = *images.CreateImage();
        page = *images.CreatePage(image, {u"p"_s, {90, 90}}, 1);
        ASSERT_TRUE(images.CreateLayer(page, 1, {}));
        ASSERT_TRUE(engine.events.StartTool(tool.plugin, tool.number));
        engine.events.NotifyEvent({ViewEvent::Press, image, page, {{10, 10}}});
        engine.events.NotifyEvent({ViewEvent::Move, image, page, {{40, 40}}});
        // Closed, or the page alone deleted
        ASSERT_TRUE(tool.number % 2 ? images.DeleteImage(image) : images.DeletePage(image, 1));
        // These events name a page that is gone: first the rest of the broken stroke, then a new
        // one. What they return is left open; the engine only has to live through them.
        engine.events.NotifyEvent({ViewEvent::Move, image, page, {{60, 40}}});
        engine.events.NotifyEvent({ViewEvent::Release, image, page, {{60, 60}}});
        engine.events.NotifyEvent({ViewEvent::Press, image, page, {{10, 10}}});
        engine.events.NotifyEvent({ViewEvent::Release, image, page, {{20, 60}}});
    }
}

// Command 4 turns by a quarter. The first run lifts the selection into a floating layer, and the
// next three turn that same piece before it is settled.
TEST_F(Elements, SelectedPartsTurnAboutTheirMiddle)
{
    select({100, 50, 40, 20});
    const QImage before = shown(page);
    const auto run = [&](int number) {
        ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, number, image));
    };
    run(4);
    // The piece of 40 by 20 has its middle at (120, 60). Turned about it, it is 20 by 40 and
    // reaches from (110, 40) to (129, 79).
    EXPECT_EQ(images.GetLayerInfo(images.GetFloatLayer(page)).placement.size(), QSize(20, 40));
    run(4);
    run(4);
    run(4);
    images.FixFloatLayer(page);
    EXPECT_EQ(shown(page), before) << "four quarter turns lose nothing";
    // Clearing shows where the selection is after the turns: (110, 60) lies in it and becomes
    // white, (99, 60) is just left of column 100 and stays.
    run(2);
    EXPECT_EQ(images.GetPagePixel(page, {110, 60})->color, QColor(Qt::white));
    EXPECT_EQ(images.GetPagePixel(page, {99, 60})->color.rgb(), before.pixel(99, 60));
}

// A piece of furniture that a mask cuts out of its photograph is turned around: nothing else of that comes into sight.
TEST_F(Elements, APieceCutOutByAMaskTurnsWithIt)
{
    const QRect piece(100, 50, 60, 40);
    const QImage background = shown(page);
    // The photograph covers the page and reaches far beyond it on all sides. Its point (300, 150)
    // lies on the page at (300 - 200, 150 - 100) = (100, 50), the corner of the piece.
    const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {-200, -100, 900, 600}});
    QImage picture(900, 600, QImage::Format_RGBA8888);
    picture.fill(Qt::red);
    QPainter(&picture).fillRect(QRect(300, 150, 30, 40), Qt::green); // the left half of the piece
    ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, picture));
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
    select(piece);
    // Source number 0 is the selection just made: the mask shows the photograph there and hides
    // the rest.
    ASSERT_TRUE(images.LoadMaskFromMask(page, images.GetLayerNo(mask), page, 0, MaskOp::Replace));
    const QImage before = shown(page);
    // Both selections are larger than the piece, yet it has to turn about its own middle. Mirrored
    // about the middle of the page, at 150, the columns 100 to 159 would land on 140 to 199.
    for (const QRect &selected : {QRect(0, 0, 300, 200), piece.adjusted(-10, -10, 10, 10)}) {
        select(selected);
        for (const bool turned : {true, false}) { // and back, while it floats
            ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, 7, image));
            EXPECT_EQ(shown(page).pixelColor(110, 70), QColor(turned ? Qt::red : Qt::green));
            EXPECT_EQ(shown(page).pixelColor(150, 70), QColor(turned ? Qt::green : Qt::red));
            // Columns 0 to 99 and 160 to 299 surround the piece. They must not change in either
            // state, or hidden parts of the photograph have come into sight.
            EXPECT_EQ(shown(page).copy(0, 0, 100, 200), before.copy(0, 0, 100, 200));
            EXPECT_EQ(shown(page).copy(160, 0, 140, 200), before.copy(160, 0, 140, 200));
        }
    }
    images.FixFloatLayer(page);
    EXPECT_EQ(shown(page), before);

    // The first drag takes the piece from its place to (110, 70), so the second tool has to begin
    // at that place, translated by the same (10, 20).
    for (const auto &[tool, from] : {std::pair(u"qxTMove"_s, piece), {u"qxTTransform"_s, piece.translated(10, 20)}}) {
        select(from); // as it is after the mask was made of it
        drag(tool, 1, {from.center(), from.center() + QPoint(10, 20)});
        images.FixFloatLayer(page);
        const QImage moved = shown(page);
        EXPECT_EQ(moved.copy(from.translated(10, 20)), before.copy(piece)) << tool.toStdString();
        // The old corner is no longer covered after the move. The page's own picture must be seen
        // there, neither the photograph nor a hole.
        EXPECT_EQ(moved.pixelColor(from.topLeft()), background.pixelColor(from.topLeft())) << tool.toStdString();
    }
}

// A selection of the whole page has to mean the whole layer here, also the parts beyond the page.
// Mirroring only the 300 by 200 that are seen would tear the photograph apart.
TEST_F(Elements, WithEverythingSelectedAPhotographLargerThanThePageIsTurnedWhole)
{
    const QRect place(-200, -100, 900, 600);
    const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, place});
    QImage picture(place.size(), QImage::Format_RGBA8888);
    picture.fill(Qt::red);
    // Columns 0 to 49 of the photograph lie at -200 to -151 on the page, out of sight. Only
    // reading the layer itself, as below, tells whether the strip went to the other side.
    QPainter(&picture).fillRect(QRect(0, 0, 50, 600), Qt::green); // left of the page
    ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, picture));
    select({0, 0, 300, 200});
    ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, 7, image));
    images.FixFloatLayer(page);
    EXPECT_EQ(images.GetLayerInfo(photo).placement, place);
    EXPECT_EQ(images.GetLayerBitmap(photo, QRect(QPoint(), place.size())), picture.mirrored(true, false));
}

// Takes the common tools through one page in turn. Later parts build on earlier ones: the move
// uses the selection made before it, and the pipette the page that was cropped.
TEST_F(Elements, ToolsDrawWithoutAWindow)
{
    images.settings().paint = Qt::red;
    const QImage before = shown(page);
    drag(u"qxTBrush"_s, 2, {{20, 20}, {100, 20}});
    EXPECT_EQ(images.GetPagePixel(page, {60, 20})->color, QColor(Qt::red));
    EXPECT_EQ(images.GetPagePixel(page, {60, 30})->color.rgb(), before.pixel(60, 30));
    EXPECT_EQ(engine.undo.StepNames(image), QStringList{u"ペン"_s});
    ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
    EXPECT_EQ(shown(page), before);

    // Escape in the middle of a stroke takes it back.
    ASSERT_TRUE(engine.events.StartTool(u"qxTBrush"_s, 1));
    engine.events.NotifyEvent({ViewEvent::Press, image, page, {{50, 50}}});
    EXPECT_NE(shown(page), before);
    // The press alone has painted already. Escape must bring back the old pixels without a
    // release.
    engine.events.NotifyEvent({ViewEvent::Key, image, page, {}, Qt::Key_Escape});
    EXPECT_EQ(shown(page), before);

    // The end point is not part of the selection: from 10 to 50 are 40 columns, 10 to 49.
    drag(u"qxTSelect"_s, 1, {{10, 10}, {50, 40}});
    EXPECT_EQ(images.GetSelectionRect(page), QRect(10, 10, 40, 30));
    // With Shift the second rectangle, columns 40 to 79, joins the first, 10 to 49. Together they
    // are 70 wide and still 30 high.
    drag(u"qxTSelect"_s, 1, {{40, 10}, {80, 40}}, Qt::ShiftModifier);
    EXPECT_EQ(images.GetSelectionRect(page), QRect(10, 10, 70, 30));
    // The way is (100, 70), so what was at (15, 15) is found at (115, 85). On the background the
    // place it left becomes white.
    drag(u"qxTMove"_s, 1, {{20, 20}, {120, 90}});
    images.FixFloatLayer(page);
    EXPECT_EQ(images.GetPagePixel(page, {115, 85})->color.rgb(), before.pixel(15, 15));
    EXPECT_EQ(images.GetPagePixel(page, {15, 15})->color, QColor(Qt::white));

    ASSERT_TRUE(images.EnableSelection(page, false));
    drag(u"qxTCrop"_s, 1, {{10, 20}, {110, 70}});
    // The crop tool only holds its frame until Return applies it: 10 to 110 by 20 to 70 gives 100
    // by 50.
    EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Key, image, page, {}, Qt::Key_Return}), 0);
    EXPECT_EQ(images.GetPageInfo(page).size, QSize(100, 50));
    // The page begins at its new corner now, so (15, 5) is a point of the cropped picture.
    drag(u"qxTPipette"_s, 1, {{15, 5}});
    EXPECT_EQ(images.settings().paint.rgb(), shown(page).pixel(15, 5));
}

// The layer is smaller than the page and sticks out at its left edge. Painting beside it has to
// enlarge it without cutting off the part that is out of sight.
TEST_F(Elements, PaintReachesBesideWhatALayerCoversAndKeepsWhatLiesBeyondThePage)
{
    images.settings().paint = Qt::red;
    LayerInfo info{LayerKind::Image, u"pasted"_s};
    // Ten of the 30 columns lie left of the page. On it the layer covers columns 0 to 19 and rows
    // 10 to 29, so (19, 29) is its last pixel there.
    info.placement = {-10, 10, 30, 20};
    const LayerId small = *images.CreateLayer(page, 0, info);
    QImage green(30, 20, QImage::Format_RGBA8888);
    green.fill(Qt::green);
    ASSERT_TRUE(images.OverwriteLayerBitmap(small, {}, green) && images.SetActiveLayer(page, 2));
    drag(u"qxTBrush"_s, 2, {{60, 60}, {100, 60}});
    EXPECT_EQ(images.GetPagePixel(page, {80, 60})->color, QColor(Qt::red));
    EXPECT_EQ(images.GetPagePixel(page, {19, 29})->color, QColor(Qt::green));
    // Layer coordinates: column 0 is the layer's left edge, at -10 on the page. It must still hold
    // the pasted green after the layer has grown.
    EXPECT_EQ(images.GetLayerBitmap(small, {0, 10, 1, 1}).pixelColor(0, 0), QColor(Qt::green)) << "left of the page";
    ASSERT_TRUE(engine.undo.ExecuteUNDO(image));
    EXPECT_EQ(images.GetLayerInfo(small).placement, info.placement);
}

TEST_F(Elements, CuttingAddsNothingAroundThePhotographAndKeepsTheRatio)
{
    // Cuts the page with a given ratio, 0 for a free one, and returns the new size. drag starts
    // the tool once more, so options set before it have to survive that. The undo at the end gives
    // the next call the page of 300 by 200 again.
    const auto cut = [&](double ratio, const QList<QPointF> &way, const QList<QPointF> &handle = {}) {
        EXPECT_TRUE(engine.events.StartTool(u"qxTCrop"_s, 1));
        for (Param &param : engine.events.toolOptions().params)
            param.value = ratio;
        drag(u"qxTCrop"_s, 1, way);
        // handle holds two points: the press takes the first, move and release the second. That
        // pulls an edge of the frame drawn before; without points the frame is used as drawn.
        for (const auto kind : {ViewEvent::Press, ViewEvent::Move, ViewEvent::Release})
            if (!handle.isEmpty())
                engine.events.NotifyEvent({kind, image, page, {handle.at(kind != ViewEvent::Press)}});
        EXPECT_TRUE(engine.events.ApplyTool());
        const QSize size = images.GetPageInfo(page).size;
        EXPECT_TRUE(engine.undo.ExecuteUNDO(image));
        return size;
    };
    // The way ends beyond the page at (340, 260). The frame stops at (300, 200), leaving 200 by
    // 150.
    EXPECT_EQ(cut(0, {{100, 50}, {340, 260}}), QSize(200, 150));
    // The width leads and the height follows from it: 160 at a ratio of 2 gives 80, although the
    // way is 180 high.
    EXPECT_EQ(cut(2, {{300, 200}, {140, 20}}), QSize(160, 80));
    // A width of 280 would need a height of 280 as well. The page has only 200, so both become
    // 200.
    EXPECT_EQ(cut(1, {{300, 200}, {20, 190}}), QSize(200, 200));
    const QList<QPointF> box = {{100, 50}, {200, 60}}; // 100 x 50
    // The lower edge goes from 100 to 130, which makes the frame 80 high; for a ratio of 2 it
    // becomes 160 wide.
    EXPECT_EQ(cut(2, box, {{150, 100}, {150, 130}}), QSize(160, 80)) << "by its lower edge";
    EXPECT_EQ(cut(2, box, {{150, 50}, {150, 60}}), QSize(80, 40)) << "by its upper edge";
    // A height of 140 asks for a width of 280. Counted from the frame's left edge at 100, only 200
    // are left on the page, and so the height comes back to 100.
    EXPECT_EQ(cut(2, box, {{150, 100}, {150, 190}}), QSize(200, 100)) << "to the edge of the photograph";
}

// The photograph reaches from (-100, -50) to (400, 250), so the corner that is dragged lies
// outside the page and must still be caught. Its new place (150, 100) makes it 250 by 150 with the
// opposite corner fixed.
TEST_F(Elements, APhotographLargerThanThePageIsReducedWhole)
{
    LayerInfo info{LayerKind::Image, u"pasted"_s};
    info.placement = {-100, -50, 500, 300};
    const LayerId large = *images.CreateLayer(page, 0, info);
    QImage green(500, 300, QImage::Format_RGBA8888);
    green.fill(Qt::green);
    ASSERT_TRUE(images.OverwriteLayerBitmap(large, {}, green) && images.SetActiveLayer(page, 2));
    drag(u"qxTTransform"_s, 1, {{400, 250}, {150, 100}});
    ASSERT_TRUE(engine.events.ApplyTool());
    EXPECT_EQ(images.GetLayerInfo(large).placement, QRect(-100, -50, 250, 150)) << "where its handles are next";
    // The point (5, 5) of the layer lies at (-95, -45) on the page: the part out of sight must be
    // reduced with the rest, not dropped.
    EXPECT_EQ(images.GetLayerBitmap(large, {5, 5, 1, 1}).pixelColor(0, 0), QColor(Qt::green)) << "left of the page";
}

// What lies beyond the page is hidden with what is hidden at its edge, and doesn't come into sight with the layer.
TEST_F(Elements, CuttingOutOfAPhotographLargerThanThePageHidesAllAround)
{
    const QRect piece(100, 50, 60, 40);
    // Two ways to the same mask: painting black on all but the piece, or loading the selection
    // into it. Painting reaches only as far as the page, so what is hidden beyond it has to follow
    // from its edge.
    for (const bool filled : {true, false}) {
        const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {-200, -100, 900, 600}});
        QImage red(900, 600, QImage::Format_RGBA8888);
        red.fill(Qt::red);
        ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, red));
        const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
        select(piece);
        if (filled) {
            ASSERT_TRUE(images.SetTargetLayer(page, TargetKind::Mask, images.GetLayerNo(mask)));
            ASSERT_TRUE(images.InvertSelection(page));
            ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, 1, image)); // with black
        } else {
            ASSERT_TRUE(images.LoadMaskFromMask(page, images.GetLayerNo(mask), page, 0, MaskOp::Replace));
        }
        // Counts the pixels of pure red. RGB32 gives each pixel an alpha of ff, so one comparison
        // is enough whatever type the page has.
        const auto reds = [&] {
            const QImage now = shown(page).convertToFormat(QImage::Format_RGB32);
            int count = 0;
            for (int y = 0; y < now.height(); ++y)
                for (int x = 0; x < now.width(); ++x)
                    count += now.pixel(x, y) == 0xffff0000;
            return count;
        };
        EXPECT_EQ(reds(), 60 * 40);
        // Offsets that keep the window on the page: from (100, 50) it goes to (10, 10), then to
        // (200, 150). Its 2400 red pixels stay in full, so a larger count means that the
        // photograph shows where it came in from outside.
        for (const QPoint to : {QPoint(-290, -140), QPoint(-100, 0)}) {
            ASSERT_TRUE(images.SetLayerOffset(photo, to));
            EXPECT_EQ(reds(), 60 * 40) << filled;
        }
        // The next pass starts from the bare background, and its photograph is layer 2 again.
        ASSERT_TRUE(images.DeleteLayer(page, 2));
    }
}

// A photograph that shows through a mask is moved in its window, then the window over the photograph. Both may have
// been placed together before.
TEST_F(Elements, APhotographStaysHiddenAroundTheWindowInWhichItIsMoved)
{
    for (const bool placed : {true, false}) {
        QRect window(100, 50, 60, 40);
        const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {20, 10, 270, 180}});
        QImage red(270, 180, QImage::Format_RGBA8888);
        red.fill(Qt::red);
        ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, red));
        const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
        const int number = images.GetLayerNo(mask);
        select(window);
        ASSERT_TRUE(images.LoadMaskFromMask(page, number, page, 0, MaskOp::Replace));
        ASSERT_TRUE(images.EnableSelection(page, false));
        // Moves photograph and mask together by (-10, -5) while they are still linked, so that the
        // later steps also run on a mask that no longer lies where it was loaded. The selection is
        // off, hence the whole layer is taken.
        if (placed) {
            drag(u"qxTTransform"_s, 1, {{130, 70}, {120, 65}});
            images.FixFloatLayer(page);
            window.translate(-10, -5);
        }
        MaskInfo info = images.GetMaskInfo(mask);
        // From here on photograph and mask move separately: first the one, then, with the mask as
        // target, the other.
        info.linked = false;
        ASSERT_TRUE(images.UpdateMaskInfo(page, number, info));
        // Compares in both directions: a red pixel outside the window fails as well as another
        // colour inside it.
        const auto isRedThere = [&] {
            const QImage now = shown(page);
            for (int y = 0; y < now.height(); ++y)
                for (int x = 0; x < now.width(); ++x)
                    if ((now.pixelColor(x, y) == QColor(Qt::red)) != window.contains(x, y))
                        return false;
            return true;
        };
        EXPECT_TRUE(isRedThere());
        // The photograph goes by (-10, -10) behind its window. It is large enough to fill the
        // window still, so nothing may change to the eye.
        drag(u"qxTMove"_s, 1, {{120, 65}, {110, 60}, {100, 55}});
        EXPECT_TRUE(isRedThere()) << placed;
        ASSERT_TRUE(images.SetTargetLayer(page, TargetKind::Mask, number));
        // Each tool moves the window by (15, 12), from (120, 65) to (135, 77). The second starts
        // from where the first has left it, so the offsets add up to (30, 24).
        for (const QString &tool : {u"qxTMove"_s, u"qxTTransform"_s}) {
            drag(tool, 1, {{120, 65}, {130, 75}, {135, 77}});
            window.translate(15, 12);
            EXPECT_TRUE(isRedThere()) << placed << tool.toStdString(); // also on its way
            images.FixFloatLayer(page);
            EXPECT_TRUE(isRedThere()) << placed << tool.toStdString();
        }
        ASSERT_TRUE(images.DeleteLayer(page, 2));
    }
}

// What is selected of a masked photograph is what is seen there: that is moved, and pasted.
TEST_F(Elements, ASelectedPartOfAMaskedPhotographIsTakenAsItIsSeen)
{
    const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {0, 0, 300, 200}});
    QImage red(300, 200, QImage::Format_RGBA8888);
    red.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, red));
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
    select({100, 50, 60, 40});
    ASSERT_TRUE(images.LoadMaskFromMask(page, images.GetLayerNo(mask), page, 0, MaskOp::Replace));
    // Tells whether the red pixels are exactly those of the region. A region is needed because the
    // piece lies in two parts after the move.
    const auto isRedIn = [&](const QRegion &there) {
        const QImage now = shown(page);
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                if ((now.pixelColor(x, y) == QColor(Qt::red)) != there.contains(QPoint(x, y)))
                    return false;
        return true;
    };
    // Of the selected columns 80 to 129 and rows 30 to 129 the mask shows only 100 to 129 by 50 to
    // 89. Just these 30 by 40 pixels may move.
    select({80, 30, 50, 100});
    drag(u"qxTMove"_s, 1, {{110, 60}, {50, 90}, {40, 110}});
    // The way is (-70, 50): the part from (100, 50) lands at (30, 100), and the rest of the window
    // stays at column 130. It must look the same while floating and after being settled.
    const QRegion parts = QRegion(130, 50, 30, 40) + QRect(30, 100, 30, 40);
    EXPECT_TRUE(isRedIn(parts));
    images.FixFloatLayer(page);
    EXPECT_TRUE(isRedIn(parts));
    // Columns 20 to 44 meet the moved part in 30 to 44. Those 15 columns are cut away, and pasting
    // has to put them back in the same place.
    select({20, 90, 25, 100});
    ASSERT_TRUE(images.CopyLayerImageToClipboard(page, true));
    EXPECT_TRUE(isRedIn(parts - QRect(30, 100, 15, 40)));
    ASSERT_TRUE(images.PasteLayerImageFromClipboard(page, PasteAs::Layer));
    EXPECT_TRUE(isRedIn(parts));
}

// The page's edge once cut through the photograph while its mask stayed behind. What was out of
// sight then must stay hidden when both move together later.
TEST_F(Elements, APhotographMovedBeyondItsMaskStaysHiddenWhenBothAreLinkedAgain)
{
    const LayerId photo = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {0, 0, 300, 200}});
    QImage red(300, 200, QImage::Format_RGBA8888);
    red.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(photo, {}, red));
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
    const int number = images.GetLayerNo(mask);
    select({100, 50, 60, 40});
    ASSERT_TRUE(images.LoadMaskFromMask(page, number, page, 0, MaskOp::Replace));
    ASSERT_TRUE(images.EnableSelection(page, false));
    MaskInfo info = images.GetMaskInfo(mask);
    info.linked = false;
    ASSERT_TRUE(images.UpdateMaskInfo(page, number, info));
    // Unlinked, the photograph alone goes 100 to the left and now covers columns -100 to 199; the
    // window stays at 100 to 159.
    drag(u"qxTMove"_s, 1, {{150, 70}, {50, 70}});
    info.linked = true;
    ASSERT_TRUE(images.UpdateMaskInfo(page, number, info));
    // Linked, both go by (80, 10). The window reaches from 180 to 239, so (200, 80) is seen; (40,
    // 80) shows what lay at (-40, 70), and that belongs behind the mask.
    drag(u"qxTMove"_s, 1, {{110, 70}, {190, 80}});
    const QImage now = shown(page);
    EXPECT_EQ(now.pixelColor(200, 80), QColor(Qt::red));
    EXPECT_NE(now.pixelColor(40, 80), QColor(Qt::red)); // came in from beyond the page
}

// The options are changed while the tool is running and without starting it again. The next stroke
// has to use them and not the brush prepared for the last one.
TEST_F(Elements, AnotherBrushOrHardnessHoldsFromTheNextStrokeOn)
{
    // One click at the same place, its picture, and undo. Two results can differ only by the
    // options, as both start from the same page.
    const auto dab = [&] {
        for (const auto kind : {ViewEvent::Press, ViewEvent::Release})
            EXPECT_EQ(engine.events.NotifyEvent({kind, image, page, {{60, 60}}}), 0);
        const QImage result = shown(page);
        EXPECT_TRUE(engine.undo.ExecuteUNDO(image));
        return result;
    };
    const std::tuple<QString, QString, QVariant> choices[] = {{u"qxTEraser"_s, u"hardness"_s, 0},
                                                              {u"qxTBrush"_s, u"brush"_s, u"leaf-1.png"_s}};
    for (const auto &[tool, option, value] : choices) {
        ASSERT_TRUE(engine.events.StartTool(tool, 1));
        const QImage before = dab();
        for (Param &param : engine.events.toolOptions().params)
            if (param.name == option)
                param.value = value;
        EXPECT_NE(dab(), before) << tool.toStdString();
    }
}

// The brush has to ignore the right button, whereas the pipette takes it as a request for the
// background colour instead of the paint.
TEST_F(Elements, TheRightButtonPaintsNothingButTakesTheSecondColor)
{
    ToolEvent right{{20, 20}, Qt::RightButton};
    const QImage before = shown(page);
    ASSERT_TRUE(engine.events.StartTool(u"qxTBrush"_s, 2));
    engine.events.NotifyEvent({ViewEvent::Press, image, page, right});
    engine.events.NotifyEvent({ViewEvent::Release, image, page, right});
    EXPECT_EQ(shown(page), before);
    ASSERT_TRUE(engine.events.StartTool(u"qxTPipette"_s, 1));
    EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Press, image, page, right}), 0);
    EXPECT_EQ(images.settings().background.rgb(), before.pixel(20, 20));
}

// Columns 0 to 99 are red and the rest white. A red square is lifted out of the red and floats
// over the white, so the wand has to look at the composed page and not at the layer below.
TEST_F(Elements, TheWandSeesWhatWasMovedAndAllAroundIt)
{
    QImage plain(300, 200, QImage::Format_RGBA8888);
    plain.fill(Qt::white);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, plain));
    plain.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, plain.copy(0, 0, 100, 200)));
    select({20, 20, 30, 30});
    ASSERT_TRUE(images.SetLayerOffset(*images.LiftSelection(page), {200, 100}));
    ASSERT_TRUE(engine.events.StartTool(u"qxTWand"_s, 1));
    for (const auto kind : {ViewEvent::Press, ViewEvent::Release})
        EXPECT_EQ(engine.events.NotifyEvent({kind, image, page, {{210, 110}}}), 0);
    // The lifted square of 30 by 30 alone: the red it came from is not joined to it.
    EXPECT_EQ(images.GetSelectionRect(page), QRect(200, 100, 30, 30));
    for (const auto kind : {ViewEvent::Press, ViewEvent::Release})
        EXPECT_EQ(engine.events.NotifyEvent({kind, image, page, {{150, 20}}}), 0);
    // The white around the square reaches to all edges of the right part. The place that the
    // square left at 20 is white too, but surrounded by red, so the selection begins at 100.
    EXPECT_EQ(images.GetSelectionRect(page), QRect(100, 0, 200, 200));
}

// The press has to fail before anything is painted or begun; a transaction state of -1 means that
// none is open. The pixels are read from the layer, as the page does not show a hidden one.
TEST_F(Elements, NobodyPaintsOnALayerThatIsHidden)
{
    const LayerId layer = images.GetPageTargetLayer(page).layer;
    ASSERT_TRUE(images.SetLayerVisible(layer, false));
    const QImage before = images.GetLayerBitmap(layer, {0, 0, 60, 60});
    for (const QString &tool : {u"qxTBrush"_s, u"qxTFill"_s}) {
        ASSERT_TRUE(engine.events.StartTool(tool, 1));
        EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Press, image, page, {{20, 20}}}), EngineError::LayerHidden);
        (void)engine.events.NotifyEvent({ViewEvent::Release, image, page, {{20, 20}}});
    }
    EXPECT_EQ(images.GetLayerBitmap(layer, {0, 0, 60, 60}), before);
    EXPECT_EQ(engine.undo.GetTransactionState(image), -1);
}

// Changing to indexed colours gives a page without layers, under a new id. The refusal has to come
// at the press, before EditText is called, or the user would type a text that has no place to go.
TEST_F(Elements, APageWithoutLayersSaysSoBeforeATextIsTyped)
{
    const auto changed = images.ChangePageColorFormat(image, 1, {ColorMode::Indexed, 8});
    ASSERT_TRUE(changed);
    bool asked = false;
    app.type = [&](const TextLayer &) { return asked = true, std::nullopt; };
    ASSERT_TRUE(engine.events.StartTool(u"qxTText"_s, 1));
    EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Press, image, *changed, {{20, 20}}}), EngineError::FilterColorMode);
    (void)engine.events.NotifyEvent({ViewEvent::Release, image, *changed, {{20, 20}}});
    EXPECT_FALSE(asked);
}

// The first answer sets font, size and colour. offered keeps the block of the latest call, so the
// check below looks at the second page, where the text must be empty but the style the same.
TEST_F(Elements, TheNextTextBeginsAsTheLastOneWasWritten)
{
    TextBlock offered;
    app.type = [&](const TextLayer &text) {
        offered = text.blocks.first();
        TextLayer typed = text;
        typed.blocks = {{u"居間"_s, u"ＭＳ 明朝"_s, 60, false, Qt::white}};
        return std::optional(typed);
    };
    ASSERT_TRUE(engine.events.StartTool(u"qxTText"_s, 1));
    for (const PageId each : {page, addPage({300, 200})})
        for (const auto kind : {ViewEvent::Press, ViewEvent::Release})
            EXPECT_EQ(engine.events.NotifyEvent({kind, image, each, {{20, 20}}}), 0);
    EXPECT_EQ(offered, (TextBlock{{}, u"ＭＳ 明朝"_s, 60, false, Qt::white}));
    app.type = [&](const TextLayer &text) {
        TextLayer larger = text;
        larger.blocks.first().size = 90;
        return std::optional(larger);
    };
    // The click lands on the text written before, so that one is opened and no layer is added:
    // background and text make 2. The new size of 90 has to reach the tool's options as well.
    for (const auto kind : {ViewEvent::Press, ViewEvent::Release})
        EXPECT_EQ(engine.events.NotifyEvent({kind, image, page, {{22, 22}}}), 0);
    ASSERT_EQ(images.GetPageInfo(page).layerCount, 2) << "the one that was there";
    EXPECT_EQ(engine.events.toolOptions().value(u"size"_s).toDouble(), 90);
}

// Selecting 30 by 30 pixels would lift a piece out of an image layer. A text has to move as a
// whole by (40, 20).
TEST_F(Elements, ATextMovesWholeWhateverIsSelected)
{
    const LayerId layer = *images.CreateLayer(page, 2, {});
    TextLayer text;
    text.blocks = {{u"居間"_s, u"ＭＳ 明朝"_s, 60, false, Qt::black}};
    ASSERT_TRUE(images.SetTextLayer(layer, text));
    ASSERT_TRUE(images.SetActiveLayer(page, 2));
    const QRect before = images.GetLayerInfo(layer).placement;
    select({0, 0, 30, 30});
    drag(u"qxTMove"_s, 1, {{20, 20}, {60, 40}});
    EXPECT_EQ(images.GetLayerInfo(layer).placement, before.translated(40, 20));
}

// The line spans 100 across and 10 down or up: its length is the root of 10100, 100.5, and its
// angle 5.7 degrees. It is positive where the line rises to the right, and drawing it backwards
// must not change it. CancelTool clears the line before.
TEST_F(Elements, ARulerTellsTheAngleThatMakesItsLineLevel)
{
    ASSERT_TRUE(engine.events.StartTool(u"qxTMeasure"_s, 1));
    for (const auto &[from, to, shown] :
         std::initializer_list<std::tuple<QPointF, QPointF, QString>>{{{10, 100}, {110, 90}, u"100.5 px, 5.7°"_s},
                                                                      {{110, 90}, {10, 100}, u"100.5 px, 5.7°"_s},
                                                                      {{10, 90}, {110, 100}, u"100.5 px, -5.7°"_s}}) {
        engine.events.CancelTool();
        for (const auto &[kind, at] : {std::pair(ViewEvent::Press, from), {ViewEvent::Release, to}})
            EXPECT_EQ(engine.events.NotifyEvent({kind, image, page, {at}}), 0);
        EXPECT_EQ(engine.events.tool()->status(), shown);
    }
}

TEST_F(Elements, AMeasuredLineBecomesStraightWhenThePageIsTurned)
{
    // 99 appears only if the command suggests no angle at all, which keeps that apart from a
    // suggested 0.
    const auto proposed = [&] {
        return engine.plugins.Suggest(PluginKind::Command, u"qxCPageRotate"_s, 4, image).value(u"angle"_s, 99);
    };
    EXPECT_EQ(proposed(), 0);
    // The first line is 10 off the level, the second 10 off the upright, each over a length of
    // 100. Both give 5.7 degrees, since a steep line is to become upright, not level.
    for (const auto &[to, turn] : {std::pair(QPointF(110, 90), 5.7), {{20, 200}, 5.7}}) { // an edge of a table, a door
        drag(u"qxTMeasure"_s, 1, {{10, 100}, to});
        EXPECT_EQ(proposed(), turn);
        ASSERT_TRUE(engine.plugins.Run(PluginKind::Command, u"qxCPageRotate"_s, 4, image, ParamSource::Defaults, {}));
        EXPECT_EQ(engine.events.tool()->handles(), QList<QPointF>()) << "the line lies elsewhere now";
    }
}

// Two drags form one transformation: the first moves the piece by (20, 10), the second pulls its
// corner, now at (170, 160), 30 to the right. drag starts the tool each time, and that must not
// end the work begun.
TEST_F(Elements, UndoTakesBackTheLastDragOfATransformation)
{
    select({50, 50, 100, 100});
    for (const auto &[from, to] : {std::pair(QPointF(100, 100), QPointF(120, 110)), {{170, 160}, {200, 160}}})
        drag(u"qxTTransform"_s, 1, {from, to});
    EXPECT_EQ(engine.events.tool()->status(), u"130 × 100 px"_s);
    engine.events.StepToolBack();
    EXPECT_EQ(engine.events.tool()->status(), u"100 × 100 px"_s);
    EXPECT_EQ(images.GetLayerInfo(images.GetFloatLayer(page)).placement.topLeft(), QPoint(70, 60));
    // With the first drag taken back too, nothing is left of the transformation, so the tool must
    // no longer hold a transaction open.
    engine.events.StepToolBack();
    EXPECT_FALSE(engine.events.HasToolBegun(image));
    EXPECT_EQ(engine.undo.GetTransactionState(image), -1);
}

// The layer covers columns 10 to 29, with red only in 10 to 19. Mirrored within its own place, the
// red moves to 20 to 29, and no floating piece may be left behind.
TEST_F(Elements, ALayerIsMirroredWithoutASelection)
{
    const auto possible = [&] { return engine.plugins.State(PluginKind::Command, u"qxCSelArea"_s, 7, image).enabled; };
    EXPECT_FALSE(possible()) << "a background fills its page";
    const LayerId layer = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {10, 10, 20, 10}});
    QImage half(10, 10, QImage::Format_RGBA8888);
    half.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, half));
    ASSERT_TRUE(images.SetActiveLayer(page, images.GetLayerNo(layer)));
    ASSERT_TRUE(possible());
    const auto done = engine.plugins.Run(PluginKind::Command, u"qxCSelArea"_s, 7, image, ParamSource::Defaults, {});
    ASSERT_TRUE(done) << done.error().code;
    EXPECT_FALSE(images.IsFloatEnable(page));
    EXPECT_EQ(shown(page).pixelColor(25, 15), QColor(Qt::red));
    EXPECT_NE(shown(page).pixelColor(12, 15), QColor(Qt::red));
}

// By default the page of 300 by 200 is cut into pieces of 150 by 100. The second run meets the
// files of the first and has to refuse, with a text that names the file and says more than its
// name.
TEST_F(Elements, PiecesOfAnImageReplaceNoFilesAndSayWhy)
{
    const ParamSet into{{}, {{u"folder"_s, ParamType::Text, folder.path()}, {u"name"_s, ParamType::Text, u"a"_s}}};
    const auto split = [&] {
        return engine.plugins.Run(PluginKind::Command, u"qxCSplitSave"_s, 1, image, ParamSource::Given, into);
    };
    ASSERT_TRUE(split());
    const QString first = folder.filePath(u"a_1_1.png"_s);
    EXPECT_EQ(QImage(first).size(), QSize(150, 100));
    const auto again = split();
    ASSERT_FALSE(again);
    EXPECT_TRUE(again.error().text.contains(first) && again.error().text != first);
}

// Neither the mouse nor an arrow key may move the background, and a refused start must not leave a
// transaction open.
TEST_F(Elements, TheBackgroundStaysAndLeavesNothingOpen)
{
    ASSERT_TRUE(engine.events.StartTool(u"qxTMove"_s, 1));
    EXPECT_EQ(engine.events.NotifyEvent({ViewEvent::Press, image, page, {{20, 20}}}), EngineError::BackgroundStays);
    EXPECT_NE(engine.events.NotifyEvent({ViewEvent::Key, image, page, {}, Qt::Key_Left}), 0);
    EXPECT_EQ(engine.undo.GetTransactionState(image), -1);
}

// Alt sets the source and the next press ties it to the target: (30, 20) and (30, 60) give a
// distance of 40 rows. Shift then copies along the straight line from the last press, so (60, 60)
// receives (60, 20).
TEST_F(Elements, StraightLinesAreCopiedOverCables)
{
    const auto press = [&](QPointF at, Qt::KeyboardModifiers modifiers) {
        ToolEvent event{at};
        event.modifiers = modifiers;
        const int code = engine.events.NotifyEvent({ViewEvent::Press, image, page, event});
        engine.events.NotifyEvent({ViewEvent::Release, image, page, event});
        return code;
    };
    ASSERT_TRUE(engine.events.StartTool(u"qxTClone"_s, 1));
    EXPECT_EQ(press({30, 60}, {}), EngineError::NoCloneSource);
    const QImage before = shown(page);
    EXPECT_EQ(press({30, 20}, Qt::AltModifier), 0);
    EXPECT_EQ(press({30, 60}, {}), 0);
    EXPECT_EQ(press({90, 60}, Qt::ShiftModifier), 0);
    EXPECT_EQ(images.GetPagePixel(page, {60, 60})->color.rgb(), before.pixel(60, 20)) << "on the way between both";
    // Bit 1 tells that a step is left to undo. The page has to be as in before, because the
    // comparisons below read from that picture.
    while (engine.undo.CanUNDO(image) & 1)
        ASSERT_TRUE(engine.undo.ExecuteUNDO(image));

    EXPECT_EQ(press({2, 2}, Qt::AltModifier), 0);
    EXPECT_EQ(press({60, 60}, {}), 0);
    // Source (2, 2) for target (60, 60) means 58 to the left and up. For (50, 60) that would be
    // column -8, which does not exist, so the pixel stays; (62, 62) receives (4, 4).
    EXPECT_EQ(images.GetPagePixel(page, {50, 60})->color.rgb(), before.pixel(50, 60)) << "nothing from beyond the edge";
    EXPECT_EQ(images.GetPagePixel(page, {62, 62})->color.rgb(), before.pixel(4, 4));
}

// The way does not matter here, only that EndTool succeeds and no transaction remains, whatever
// state the release has left. The text tool needs an answer from type to have something to write.
TEST_F(Elements, EveryToolSurvivesADragAndLeavesNoOpenTransaction)
{
    app.type = [](const TextLayer &text) {
        TextLayer typed = text;
        typed.blocks.first().text = u"玄関"_s;
        return std::optional(typed);
    };
    for (const ToolElement &tool : engine.plugins.tools()) {
        ASSERT_TRUE(engine.events.StartTool(tool.plugin, tool.number)) << tool.name.english.toStdString();
        for (const auto kind : {ViewEvent::Press, ViewEvent::Move, ViewEvent::Move, ViewEvent::Release}) {
            // Kept over all tools, so each drags somewhere else. The braces fix the order: x grows
            // by 13 before the second coordinate reads it. The first event is at (53, 63), and all
            // stay within 40 to 140 and 50 to 110.
            static double x = 0;
            engine.events.NotifyEvent({kind, image, page, {{40 + std::fmod(x += 13, 100), 50 + std::fmod(x, 60)}}});
        }
        EXPECT_TRUE(engine.events.EndTool()) << tool.name.english.toStdString();
        EXPECT_EQ(engine.undo.GetTransactionState(image), -1) << tool.name.english.toStdString();
    }
}

// An action recorded in Japanese has to do the same in English. Its name has 48 characters and
// slashes, which cannot stand in a file name as they are.
TEST_F(Elements, ActionsPlayInTheOtherLanguage)
{
    const QString name = u"部屋/明るく"_s.repeated(8); // nearly as long as it can be
    const ActionId action = *engine.actions.CreateAction(name);
    ASSERT_TRUE(engine.actions.BeginRecordAction(action));
    const FilterElement *gamma = engine.plugins.filter(u"qxEGamma"_s);
    ParamSet params = defaultsOf(gamma->params);
    params.params.first().value = 2.0;
    engine.actions.RecordPlugin(PluginKind::Filter, *gamma, params);
    ActionItem own;
    own.name = u"ページを挿入-新規"_s;
    own.keyword = u"InsertNewPage"_s;
    // Three kinds of content: a name typed by the user, which must stay, a colour given by a word
    // of the program, which has to be translated, and a plain number.
    own.params.params = {{u"ページ名"_s, ParamType::Text, u"二階"_s},
                         {u"背景色"_s, ParamType::Text, u"描画色"_s},
                         {u"幅"_s, ParamType::Int32, 300}};
    ASSERT_TRUE(engine.actions.RecordActionItem(action, 0, own));
    ASSERT_TRUE(engine.actions.StopAction(action));
    ASSERT_TRUE(engine.actions.PlayOn(action, image));
    const QImage once = shown(page);
    ASSERT_TRUE(engine.undo.ExecuteUNDO(image));

    SetLanguage(Language::English);
    // The language holds for the whole process. The guard puts it back even where an ASSERT leaves
    // the test early, so that later tests find Japanese.
    const auto back = qScopeGuard([] { SetLanguage(Language::Japanese); });
    Engine other;
    other.setApplication(&app);
    other.actions.InitManager(folder.filePath(u"actions"_s));
    const auto loaded = other.actions.LoadAction(name);
    ASSERT_TRUE(loaded);
    ASSERT_TRUE(engine.actions.PlayOn(action, image));
    EXPECT_EQ(shown(page), once);
    const ParamSet heard = app.commands.last();
    EXPECT_EQ(heard.params.at(0).name, u"Page name"_s);
    EXPECT_EQ(heard.params.at(0).value, u"二階"_s) << "the user's own words stay";
    EXPECT_EQ(heard.params.at(1).value, u"Foreground color"_s);
    EXPECT_EQ(heard.params.at(2).name, u"Width"_s);
}

TEST_F(Elements, ForeignActionFilesGiveAnError)
{
    const auto write = [&](const QByteArray &bytes) {
        QFile file(folder.filePath(u"x.qxAction"_s));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
        return file.fileName();
    };
    // An empty file, JSON that is cut off, a list instead of an object, a file without version and
    // items, the start of a PNG, and a version too high: all end with error 13.
    for (const char *bytes : {"", "{", "[1,2]", "{\"format\":\"action\"}", "\x89PNG\r\n",
                              "{\"format\":\"action\",\"version\":9,\"items\":[]}"})
        EXPECT_EQ(engine.actions.ImportAction(write(bytes)).error().code, 13) << bytes;
    // A broken item goes, the others stay; what nobody registered does not run.
    const auto name = engine.actions.ImportAction(
        write(R"({"format":"action","version":1,"name":"a","shortcut":"no key at all","items":[{"kind":77},
        {"kind":0,"keyword":"Plug-in","plugin":"rm","element":-4,"params":{"params":[{"name":"x","type":99},{"name":"y","type":0,"value":"900"}]}}]})"));
    // Of the two items, the one of kind 77 is dropped. The other stays but loses both parameters:
    // 99 is no type, and "900" is a text where its type wants another value. Playing it fails as
    // its plug-in is not known.
    ASSERT_TRUE(name);
    const ActionId action = *engine.actions.LoadAction(*name);
    EXPECT_EQ(engine.actions.GetActionInfo(action).itemCount, 1);
    EXPECT_TRUE(engine.actions.GetActionItemInfo(action, 1)->params.params.isEmpty());
    EXPECT_EQ(engine.actions.PlayOn(action, image).error().code, 601);

    ActionItem itself;
    itself.kind = ActionItem::PlayAction;
    itself.keyword = *name;
    ASSERT_TRUE(engine.actions.UpdateActionItem(action, 1, itself));
    EXPECT_FALSE(engine.actions.PlayOn(action, image)) << "an action cannot play itself";
}

// The target lies inside the source folder and subfolders are included, so results must not be
// taken up as new input. Three pictures are done, and the broken one fails without stopping the
// rest.
TEST_F(Elements, BatchesNeverTouchTheirSource)
{
    QDir().mkpath(folder.filePath(u"in/sub"_s));
    for (const QString &name : {u"in/a.png"_s, u"in/b.png"_s, u"in/sub/a.png"_s})
        ASSERT_TRUE(EngineFixture::picture({40, 30}).save(folder.filePath(name)));
    QFile broken(folder.filePath(u"in/c.png"_s));
    ASSERT_TRUE(broken.open(QIODevice::WriteOnly));
    broken.write("no picture");
    broken.close();
    BatchOptions options = NegativeBatch();
    options.includeSubfolders = true;
    options.afterProcessing = BatchOptions::SaveElsewhere;
    options.destFolder = folder.filePath(u"in/out"_s);
    options.errorMode = BatchOptions::Log;
    options.logFile = folder.filePath(u"log.txt"_s);
    const auto report = engine.actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->done, 3);
    EXPECT_EQ(report->failures.size(), 1);
    // Files from subfolders come into one folder. The second a.png gets a number, so that it does
    // not replace the first.
    EXPECT_EQ(QDir(options.destFolder).entryList(QDir::Files), (QStringList{u"a (2).png"_s, u"a.png"_s, u"b.png"_s}));
    // Still the plain picture here, to compare with the source. It is inverted only after that,
    // for the comparison with the result.
    QImage negative = EngineFixture::picture({40, 30});
    EXPECT_EQ(QImage(folder.filePath(u"in/a.png"_s)).convertToFormat(negative.format()), negative);
    negative.invertPixels();
    EXPECT_EQ(QImage(folder.filePath(u"in/out/a.png"_s)).convertToFormat(negative.format()), negative);
    QFile log(options.logFile);
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    EXPECT_EQ(log.readAll().count("c.png"), 1);
}

// The number keeps the width of its start: 009, 010, 011. A PNG holds one page, so the three pages
// of b.tif become three files under one number, and done counts source files, not pages.
TEST_F(Elements, BatchesNumberTheirFilesAndKeepEveryPage)
{
    QDir().mkpath(folder.filePath(u"in"_s));
    ASSERT_TRUE(EngineFixture::picture({40, 30}).save(folder.filePath(u"in/a10.png"_s)));
    ASSERT_TRUE(EngineFixture::picture({20, 30}).save(folder.filePath(u"in/a9.png"_s)));
    const ImageId pages = *engine.images.LoadImageA(folder.filePath(u"in/a9.png"_s));
    for (int page = 2; page <= 3; ++page)
        ASSERT_TRUE(engine.images.CopyPage(pages, 1, pages, page));
    ASSERT_TRUE(engine.images.SaveImage(pages, folder.filePath(u"in/b.tif"_s)));
    BatchOptions options = NegativeBatch();
    options.allPages = true;
    options.afterProcessing = BatchOptions::SaveElsewhere;
    options.destFolder = folder.filePath(u"out"_s);
    options.namingMode = BatchOptions::NameAndNumber;
    options.fixedName = u"x_"_s;
    options.serialStart = u"009"_s;
    options.changeFileType = true;
    options.format = {u"qxFComRaster"_s, 3};
    const auto report = engine.actions.ExecuteBatchProcess(options);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->done, 3);
    EXPECT_EQ(QDir(options.destFolder).entryList(QDir::Files),
              (QStringList{u"x_009.png"_s, u"x_010.png"_s, u"x_011_1.png"_s, u"x_011_2.png"_s, u"x_011_3.png"_s}));
    // A picture 20 wide is expected under 009, which is a9.png. Numbers in names therefore count
    // by value; sorted letter by letter, a10.png would come first.
    QImage negative = EngineFixture::picture({20, 30});
    negative.invertPixels();
    for (const QString &name : {u"/x_009.png"_s, u"/x_011_3.png"_s})
        EXPECT_EQ(QImage(options.destFolder + name).convertToFormat(negative.format()), negative) << name.toStdString();

    // The folder of the log does not exist. The batch has to refuse rather than run without being
    // able to write its errors down.
    options.logFile = folder.filePath(u"missing/log.txt"_s);
    options.errorMode = BatchOptions::Log;
    EXPECT_FALSE(engine.actions.ExecuteBatchProcess(options)) << "errors would be lost without their log";

    // In place, another type stands beside the original.
    options.errorMode = BatchOptions::Stop;
    options.afterProcessing = BatchOptions::SaveInPlace;
    options.namingMode = BatchOptions::KeepName;
    options.format = {u"qxFComRaster"_s, 1};
    ASSERT_TRUE(engine.actions.ExecuteBatchProcess(options));
    EXPECT_TRUE(QFile::exists(folder.filePath(u"in/a9.bmp"_s)));
    EXPECT_EQ(QImage(folder.filePath(u"in/a9.png"_s)).convertToFormat(negative.format()),
              EngineFixture::picture({20, 30}));
}

// Replacing a file in its own format can lose what is not written back. The three files each hold
// one pixel: two lose something, while the PNG keeps its alpha and must not be reported.
TEST_F(Elements, BatchesTellWhatReplacedFilesHaveLost)
{
    QDir(folder.path()).mkdir(u"in"_s);
    const auto write = [&](const QString &name, const std::function<void(QDataStream &)> &fill) {
        QFile file(folder.filePath(u"in/"_s + name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        QDataStream out(&file);
        out.setByteOrder(QDataStream::LittleEndian);
        fill(out);
    };
    write(u"clear.bmp"_s, [](QDataStream &out) { // one pixel with alpha
        // The sizes have to agree: 14 bytes of file header and 108 of picture header put the pixel
        // at 122, and its 4 bytes make 126.
        out << quint16(0x4d42) << quint32(126) << quint32(0) << quint32(122) << quint32(108) << quint32(1) << quint32(1)
            << quint16(1) << quint16(32) << quint32(3) << quint32(4);
        for (const quint32 word : {0u, 0u, 0u, 0u, 0xff0000u, 0xff00u, 0xffu, 0xff000000u})
            out << word;
        for (int i = 0; i < 13; ++i)
            out << quint32(0);
        out << quint32(0x400000ff);
    });
    write(u"print.tif"_s, [](QDataStream &out) { // one pixel of four inks
        out << quint16(0x4949) << quint16(42) << quint32(8) << quint16(9);
        // Places are counted by hand: 8 bytes of header, 2 for the count, 9 entries of 12 bytes
        // and 4 of closing zeros end at 122. There stand the four depths, 8 bytes, so the pixel
        // begins at 130. Another entry would shift both.
        for (const auto &[tag, count, value] : std::initializer_list<std::array<quint32, 3>>{{256, 1, 1},
                                                                                             {257, 1, 1},
                                                                                             {258, 4, 122},
                                                                                             {259, 1, 1},
                                                                                             {262, 1, 5},
                                                                                             {273, 1, 130},
                                                                                             {277, 1, 4},
                                                                                             {278, 1, 1},
                                                                                             {279, 1, 4}})
            out << quint16(tag) << quint16(3) << count << value;
        out << quint32(0) << quint64(0x0008000800080008) << quint32(0x20406080);
    });
    QImage clear(1, 1, QImage::Format_ARGB32);
    clear.fill(0x400000ff);
    ASSERT_TRUE(clear.save(folder.filePath(u"in/whole.png"_s)));
    BatchOptions options = NegativeBatch();
    // Nothing is reported in the first pass, which runs before SaveInPlace is set. The second
    // replaces the files and names the two that lost something.
    for (const QStringList &losing : {QStringList(), {u"clear.bmp"_s, u"print.tif"_s}, {}}) {
        const auto report = engine.actions.ExecuteBatchProcess(options);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->done, 3);
        QStringList told;
        for (const auto &[file, error] : report->losses)
            told += QFileInfo(file).fileName();
        EXPECT_EQ(told, losing);
        options.afterProcessing = BatchOptions::SaveInPlace; // once more, they have nothing left to lose
    }
}

// The number is written out because it must not depend on the run or on what else is registered.
// The one just below it belongs to no command and gives error 601.
TEST_F(Elements, CommandNumbersStayFromRunToRun)
{
    const int id = engine.events.FindCommandID({PluginKind::Tool, 1, u"qxTSelect"_s});
    EXPECT_EQ(id, 21000);
    EXPECT_EQ(engine.events.GetCommandInfo(id)->name, u"qxTSelect"_s);
    EXPECT_EQ(engine.events.GetCommandInfo(20999).error().code, 601);
}

} // namespace engine
