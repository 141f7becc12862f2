// What a user has begun and not ended, when the next command comes: nothing of it gets lost.
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/formats/FormatElement.h"
#include "imaging/engine/tools/Stroke.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Each test gets an 80 by 60 page of its own, and the helpers leave work half done on it: a
// picture on a layer, or a piece of that picture floating.
struct TwoAtOnce : EngineFixture
{
    // Members are initialised in the order they stand in, so image has to come before page, which
    // is made in it.
    ImageId image = *images.CreateImage();
    PageId page = makePage(image, {80, 60});
    FormatRegistry formats = FormatRegistry::builtIn();

    // A grey picture of 255 everywhere. As a selection it takes in every pixel of its rectangle;
    // written into a layer mask it hides them.
    static QImage white(int width, int height)
    {
        QImage all(width, height, QImage::Format_Grayscale8);
        all.fill(255);
        return all;
    }
    // The empty placement makes the layer as large as the page, while the picture fills only x 10
    // to 49 and y 10 to 39. Around it the layer stays empty. The tests address this layer as
    // number 2, above the page's first one.
    LayerId pictureLayer(PageId on)
    {
        const LayerId layer = *images.CreateLayer(on, 0, {});
        EXPECT_TRUE(images.OverwriteLayerBitmap(layer, {10, 10}, picture({40, 30})));
        EXPECT_TRUE(images.SetActiveLayer(on, images.GetLayerNo(layer)));
        return layer;
    }
    // A part of the active layer on its way.
    void moveSelected(QPoint by)
    {
        // The 10 by 10 square at (15, 15) lies wholly within the picture of pictureLayer.
        // SetLayerOffset takes a place on the page, not a distance, so the start is added to by:
        // {30, 20} puts the piece at (45, 35). A failing ASSERT leaves only this helper, and the
        // test goes on.
        ASSERT_TRUE(images.SetSelection(page, {15, 15}, white(10, 10), MaskOp::Replace));
        const LayerId floating = *images.LiftSelection(page);
        ASSERT_TRUE(images.SetLayerOffset(floating, QPoint(15, 15) + by));
    }
};

} // namespace

// The piece floats at (45, 35) when its layer is copied and then moved to another image. Both
// targets must show it in place, and the copy must leave the source as it was.
TEST_F(TwoAtOnce, WhatFloatsGoesAlongWithItsLayer)
{
    pictureLayer(page);
    moveSelected({30, 20});
    const QImage before = shown(page);
    const ImageId other = *images.CreateImage();
    const PageId copy = makePage(other, {80, 60}), moved = makePage(other, {80, 60});
    ASSERT_TRUE(images.CopyLayer(page, 2, copy, 2));
    EXPECT_EQ(shown(copy), before);
    EXPECT_EQ(shown(page), before);
    ASSERT_TRUE(images.MoveLayer(page, 2, moved, 2));
    EXPECT_EQ(shown(moved), before);
    // The selection stays behind on the source page, where the piece had been moved to, and its
    // mask still spans the whole page although only 10 by 10 pixels are selected.
    EXPECT_EQ(images.GetSelectionRect(page), QRect(45, 35, 10, 10));
    EXPECT_EQ(images.GetLayerInfo(images.GetMask(page, 0)).placement, QRect(0, 0, 80, 60));
}

// Opacity, blending and mask of the layer must already act on the piece while it floats; otherwise
// the picture would jump when it settles.
TEST_F(TwoAtOnce, WhatFloatsLooksAsItWillSettle)
{
    const LayerId layer = pictureLayer(page);
    ASSERT_TRUE(images.SetLayerOpacity(layer, 128));
    ASSERT_TRUE(images.SetLayerOverlapMethod(layer, Blend::Multiply));
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
    // The strip covers x 58 to 62. The piece goes to x 55 to 64, so the mask hides its middle and
    // leaves both sides in view.
    ASSERT_TRUE(images.OverwriteLayerBitmap(mask, {58, 0}, white(5, 60))); // hides a strip
    ASSERT_TRUE(images.SetActiveLayer(page, 2));
    moveSelected({40, 20});
    const QImage floating = shown(page);
    images.FixFloatLayer(page);
    EXPECT_EQ(shown(page), floating);
}

// What a mask cuts out stays cut out, whichever of the two is edited.
TEST_F(TwoAtOnce, ALinkedMaskGoesWithItsLayer)
{
    const LayerId layer = pictureLayer(page), mask = *images.AddMask(page, MaskKind::Layer, 2);
    ASSERT_TRUE(images.OverwriteLayerBitmap(mask, {}, white(30, 60))); // its left half is hidden
    // Counts the white pixels from the left edge in row 12, which is where the visible part of the
    // picture begins. The row meets the picture at full size (y 10 to 39) and at half size (y 5 to
    // 19). The bound of 80 ends the search on an empty row.
    const auto left = [&] {
        int x = 0;
        while (x < 80 && images.GetPagePixel(page, {x, 12})->color == QColor(Qt::white))
            ++x;
        return x;
    };
    for (const LayerId edited : {layer, mask}) {
        ASSERT_TRUE(images.SetTargetLayer(page, edited == mask ? TargetKind::Mask : TargetKind::Layer,
                                          images.GetLayerNo(edited)));
        ASSERT_EQ(left(), 30);
        // Whichever of the two is the target, the layer is what counts as moved.
        EXPECT_EQ(images.GetMovedLayer(page).layer, layer);
        ASSERT_TRUE(images.LiftSelection(page));
        ASSERT_TRUE(images.TransformFloat(page, QTransform::fromScale(0.5, 0.5)));
        // Scaling is about the page's corner, so the mask's edge goes from 30 to 15 and the
        // picture's from 10 to 5. If only one of them were scaled, the count would be another.
        EXPECT_EQ(left(), 15);
        // Transforms of one floating piece add up: twice the half is the first size again, and the
        // check for 30 in the second round relies on it.
        ASSERT_TRUE(images.TransformFloat(page, QTransform::fromScale(2, 2)));
        images.FixFloatLayer(page);
        EXPECT_EQ(images.GetPageTargetLayer(page).layer, edited);
    }
    ASSERT_TRUE(images.SetLayerOffset(layer, {30, 10})); // all of the mask, also where it lay beside the page
    const QImage before = shown(page);
    // Masks are numbered from 0, so the count before AddMask is the number of the new one.
    const int kept = images.GetMaskCount(page);
    ASSERT_TRUE(images.AddMask(page, MaskKind::Alpha));
    ASSERT_TRUE(images.LoadMaskFromMask(page, kept, page, images.GetLayerNo(mask), MaskOp::Replace));
    // The mask makes a round trip through an alpha channel. Nothing may change on the page,
    // although part of the mask now lies beyond its edge.
    ASSERT_TRUE(images.LoadMaskFromMask(page, images.GetLayerNo(mask), page, kept, MaskOp::Replace));
    EXPECT_EQ(shown(page), before);
}

// Turning the layer cuts its mask down to the layer's extent. What is painted later outside that
// extent has never been hidden, so a second turn must not hide it.
TEST_F(TwoAtOnce, WhatIsPaintedBesideAMaskStaysWhenTheLayerIsTurned)
{
    const LayerId layer = *images.CreateLayer(page, 0, {.placement = {20, 15, 30, 20}});
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, picture({30, 20})));
    ASSERT_TRUE(images.OverwriteLayerBitmap(mask, {}, white(80, 60)));
    ASSERT_TRUE(images.SetActiveLayer(page, 2));
    const auto mirror = [&] {
        ASSERT_TRUE(images.LiftSelection(page));
        // This maps x to 80 - x, a mirror about the page's middle: the layer's span from 20 to 50
        // becomes 30 to 60. Doing it twice leads back to the start.
        ASSERT_TRUE(images.TransformFloat(page, QTransform(-1, 0, 0, 1, 80, 0)));
        images.FixFloatLayer(page);
    };
    mirror(); // now the mask is as small as the layer was
    // The layer has to reach beyond its mask first, so that the next picture has pixels that no
    // mask covers.
    ASSERT_TRUE(images.GrowLayerToCanvas(layer));
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, picture({80, 60})));
    const QImage before = shown(page);
    mirror();
    EXPECT_EQ(shown(page), before.mirrored(true, false));
}

// A layer that comes back from beyond the page shows nothing that its mask had hidden.
TEST_F(TwoAtOnce, AMaskReachesAsFarAsItsLayer)
{
    // Each entry changes the page in another way and answers with a Result, so that one loop can
    // put them all to the same test. They work on the fixture's page, which the loop replaces
    // before each round.
    const std::pair<const char *, std::function<Result<>()>> changes[] = {
        {"crop",
         [&] {
             return images.CropPage(page, {30, 10, 40, 40});
         }},
        {"turn", [&] { return images.RotatePage(page, 30, Qt::white); }},
        {"mirror", [&] { return images.MirrorPage(page, Qt::Horizontal); }},
        {"size",
         [&] {
             return images.ResizePage(page, {160, 120}, 0, Sampling::Fine);
         }},
        {"transform",
         [&]() -> Result<> {
             if (auto lifted = images.LiftSelection(page); !lifted)
                 return lifted.error();
             const Result<> turned = images.TransformFloat(page, QTransform().rotate(20));
             images.FixFloatLayer(page);
             return turned;
         }},
        {"file",
         [&]() -> Result<> {
             // The folder is deleted when the lambda returns, so the page's body is loaded while
             // the file still exists.
             QTemporaryDir folder;
             if (auto saved = images.SaveImage(image, folder.filePath(u"a.kvc"_s)); !saved)
                 return saved.error();
             const auto again = images.LoadImageA(folder.filePath(u"a.kvc"_s));
             if (!again)
                 return again.error();
             // From here on page is the one read from the file, and the checks in the loop look at
             // that one.
             page = images.GetPage(*again, images.GetPageNo(page));
             return images.LoadPageBody(page);
         }},
    };
    images.setFormats(&formats);
    // Every change runs twice: i / 2 picks the change and i % 2 the placement. With i = 5 it is
    // the mirror with the layer of 40 by 30.
    for (int i = 0; i < 2 * int(std::size(changes)); ++i) {
        const auto &[name, change] = changes[i / 2];
        const QRect place = i % 2 ? QRect(20, 10, 40, 30) : QRect(0, 0, 80, 60); // within the page, and all of it
        page = makePage(image, {80, 60});
        const LayerId made = *images.CreateLayer(page, 0, {.placement = place});
        ASSERT_TRUE(images.OverwriteLayerBitmap(made, {}, picture(place.size())));
        const LayerId mask = *images.AddMask(page, MaskKind::Layer, 2);
        ASSERT_TRUE(images.OverwriteLayerBitmap(mask, place.topLeft(), white(place.width(), place.height())));
        ASSERT_TRUE(images.SetActiveLayer(page, 2));
        // The layer now starts at x = -30, so a part of it and of its mask is beyond the left edge
        // when the page changes.
        ASSERT_TRUE(images.SetLayerOffset(made, {-30, 0}));
        ASSERT_TRUE(change()) << name;
        // The layer is looked up again by its number, since the file round has put another page in
        // place.
        const LayerId layer = images.GetLayer(page, 2);
        // Each step counts from where the layer lies by then, so it is seen at its place, 30 to
        // the right and 30 to the left of it.
        for (const QPoint by : {QPoint(), QPoint(30, 0), QPoint(-60, 0)}) {
            ASSERT_TRUE(images.SetLayerOffset(layer, images.GetLayerInfo(layer).placement.topLeft() + by));
            // The blank picture is made from the shown one because several of the changes give the
            // page another size.
            QImage empty = shown(page);
            empty.fill(Qt::white);
            EXPECT_EQ(shown(page), empty) << name;
        }
    }
}

TEST_F(TwoAtOnce, ANewSelectionSettlesWhatFloatsAndLiesWhereItWasDrawn)
{
    pictureLayer(page);
    moveSelected({30, 20});
    const QImage before = shown(page);
    ASSERT_TRUE(images.SetSelection(page, {0, 0}, white(5, 5), MaskOp::Add));
    EXPECT_FALSE(images.IsFloatEnable(page));
    // The piece and its selection end at x 55 and y 45. Together with the new square at the
    // corner, the bounds run from (0, 0) to there.
    EXPECT_EQ(images.GetSelectionRect(page), QRect(0, 0, 55, 45));
    EXPECT_EQ(shown(page), before);
}

TEST_F(TwoAtOnce, NothingStaysSelectedOfWhatWentBeyondThePage)
{
    pictureLayer(page);
    // This puts the piece at x = 315 on a page 80 wide. The selection went along, so none of it is
    // left on the page.
    moveSelected({300, 0});
    ASSERT_TRUE(images.DeleteFloatLayer(page));
    EXPECT_FALSE(images.IsSelectionEnable(page)) << "no stroke would show";
}

TEST_F(TwoAtOnce, WithOneChannelOnPaintShowsWhereNothingWas)
{
    const LayerId empty = *images.CreateLayer(page, 0, {});
    ASSERT_TRUE(images.SetActiveLayer(page, images.GetLayerNo(empty)));
    ASSERT_TRUE(images.SetChannelActiveState(page, {true, false, false}));
    auto stroke = Stroke::begin(images, empty, painting(QColor(200, 150, 100), 1));
    ASSERT_TRUE(stroke);
    stroke->dab({20, 20}, white(10, 10));
    // Where the layer was empty, the channels that are off count as 0, and the pixel becomes
    // opaque even though only red may be written.
    EXPECT_EQ(images.GetLayerBitmap(empty, {20, 20, 1, 1}).pixelColor(0, 0), QColor(200, 0, 0));

    const LayerId filled = pictureLayer(page);
    // Read before the stroke, since the dab changes this very pixel: red becomes 200 while green
    // and blue must keep these values.
    const QColor there = images.GetLayerBitmap(filled, {20, 20, 1, 1}).pixelColor(0, 0);
    auto over = Stroke::begin(images, filled, painting(QColor(200, 150, 100), 1));
    ASSERT_TRUE(over);
    over->dab({20, 20}, white(10, 10));
    EXPECT_EQ(images.GetLayerBitmap(filled, {20, 20, 1, 1}).pixelColor(0, 0), QColor(200, there.green(), there.blue()));
}

TEST_F(TwoAtOnce, AMaskThatUndoBringsBackIsEditedAgain)
{
    // Runs work as one transaction, so that each call makes one step that ExecuteUNDO can take
    // back.
    const auto step = [&](auto work) {
        Transaction change(undo, image, u"mask"_s);
        EXPECT_TRUE(work());
        EXPECT_TRUE(change.commit());
    };
    step([&] { return bool(images.BeginQuickMaskMode(page)); });
    const Target mask = images.GetPageTargetLayer(page);
    ASSERT_EQ(mask.kind, TargetKind::Mask);
    step([&] { return bool(images.EndQuickMaskMode(page)); });
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    EXPECT_EQ(images.GetPageTargetLayer(page).layer, mask.layer) << "strokes would go to the picture";
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    // Before the first step there was no quick mask, so the target falls back to the layer.
    EXPECT_EQ(images.GetPageTargetLayer(page).kind, TargetKind::Layer);
    ASSERT_TRUE(undo.ExecuteREDO(image));
    EXPECT_EQ(images.GetPageTargetLayer(page).layer, mask.layer);
}

// The layer's text has to follow every change to its pixels. Written anew from what GetTextLayer
// gives, it must land where the changed pixels were.
TEST_F(TwoAtOnce, ATextThatIsWrittenAnewStaysAsItWasMovedAndTurned)
{
    const PageId far = makePage(image, {300, 300});
    images.store().edit(far)->pxPerMeter = 100 / 0.0254;
    const LayerId layer = *images.CreateLayer(far, 0, {});
    TextLayer text;
    text.matrix = {1, 0, 0, 1, 60, 40};
    text.blocks = {{u"Hall"_s, u"ＭＳ ゴシック"_s, 24}};
    ASSERT_TRUE(images.SetTextLayer(layer, text));
    // The changes build on one another, as the page is not made anew between them. The resolution
    // entry keeps the size in pixels and only doubles the density, so the text must not grow with
    // it.
    const std::pair<const char *, std::function<Result<>()>> changes[] = {
        {"move",
         [&] { return images.SetLayerOffset(layer, images.GetLayerInfo(layer).placement.topLeft() + QPoint(30, 50)); }},
        {"crop",
         [&] {
             return images.CropPage(far, {20, 10, 270, 280});
         }},
        {"turn", [&] { return images.RotatePage(far, 90, Qt::white); }},
        {"mirror", [&] { return images.MirrorPage(far, Qt::Horizontal); }},
        {"resolution",
         [&] { return images.ResizePage(far, images.GetPageInfo(far).size, 200 / 0.0254, Sampling::Fine); }},
        {"size", [&] { return images.ResizePage(far, images.GetPageInfo(far).size * 2, 0, Sampling::Fine); }},
    };
    for (const auto &[name, change] : changes) {
        ASSERT_TRUE(change()) << name;
        const QRect before = images.GetLayerInfo(layer).placement;
        ASSERT_TRUE(images.SetTextLayer(layer, *images.GetTextLayer(layer)));
        const QRect after = images.GetLayerInfo(layer).placement;
        // Newly drawn letters differ a little from resampled ones, so each corner may be off by 10
        // pixels, across and down together: 6 and 4 pass, 6 and 5 do not.
        EXPECT_LE((after.topLeft() - before.topLeft()).manhattanLength(), 10) << name;
        EXPECT_LE((after.bottomRight() - before.bottomRight()).manhattanLength(), 10) << name;
    }
}

TEST_F(TwoAtOnce, APaletteShowsAllColorsWhateverChannelsWereOff)
{
    ASSERT_TRUE(images.SetChannelShowState(page, {true, false, false}));
    ASSERT_TRUE(images.SetChannelActiveState(page, {true, false, false}));
    // Turning the page into a palette must switch all three channels on again, both for showing
    // and for painting.
    ASSERT_TRUE(images.ChangePageColorFormat(image, 1, {ColorMode::Indexed, 8}));
    EXPECT_EQ(images.GetChannelShowState(page), AllChannels);
    EXPECT_EQ(images.GetChannelActiveState(page), AllChannels);
}

TEST_F(TwoAtOnce, WhatIsPastedShowsWhateverChannelsAreOff)
{
    pictureLayer(page);
    const QImage before = shown(page);
    ASSERT_TRUE(images.CopyLayerImageToClipboard(page, false));
    ASSERT_TRUE(images.DeleteLayer(page, 2));
    // Only red may be painted now. A stroke would keep to that, but a paste has to bring all
    // colours, at the old place.
    ASSERT_TRUE(images.SetChannelActiveState(page, {true, false, false}));
    ASSERT_TRUE(images.PasteLayerImageFromClipboard(page));
    EXPECT_EQ(shown(page), before);
}

TEST_F(TwoAtOnce, WhatFloatsOverAPaletteIsSeen)
{
    // Here the page's first layer is the one lifted from, and it is filled before the palette is
    // made, so that its colours have to be fitted to it.
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({80, 60})));
    ASSERT_TRUE(images.ChangePageColorFormat(image, 1, {ColorMode::Indexed, 8}));
    moveSelected({30, 20});
    const QImage floating = shown(page);
    images.FixFloatLayer(page);
    EXPECT_EQ(shown(page), floating);
}

} // namespace engine
