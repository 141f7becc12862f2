/*
 * Drives the image manager the way a program does and compares pixels, ids, errors and signals
 * with expected values. The tests build a document with makePage, change it through images and
 * read it back through the same interface, some of them with steps recorded by undo. Pages, layers
 * and steps are created in the order the numbers in the calls rely on, so an inserted line can
 * shift what a later number means. Notices are delivered by flushNotices, which the tests on
 * signals call before they count.
 */
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/PixelWriter.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <thread>

using namespace Qt::StringLiterals;

namespace engine {

// Adds nothing to the fixture and lends TEST_F the name of the suite.
struct ImageManager : EngineFixture
{};

// Records the whole content after each of twelve different steps, then walks back through the
// history and forward again, comparing at every stop. It covers changes to layers, masks, the
// selection, geometry and the order of pages, so a kind of edit that undo does not restore fully
// shows up with the index of its state.
TEST_F(ImageManager, EditsOfAThreePageDocumentGoBackAndForthPixelByPixel)
{
    const ImageId image = *images.CreateImage();
    const PageId photo = makePage(image, {700, 500});
    const PageId sketch = makePage(image, {300, 400}, Content::Gray, 16, Background::Transparent);
    makePage(image, {64, 64}, Content::Indexed);
    const LayerId ground = images.GetLayer(photo, 1);
    ASSERT_TRUE(images.OverwriteLayerBitmap(ground, {}, picture({700, 500})));
    // Makes the present state the unmodified one, which is why IsModified must be false once all
    // the steps are undone.
    images.SetImageInfo(image, true);

    // An ASSERT inside a lambda leaves just the lambda, so the test itself runs on after a failed
    // step and the name shown tells which one it was.
    const auto step = [&](const char *name, const std::function<void()> &change) {
        Transaction t(undo, image, QString::fromUtf8(name));
        change();
        ASSERT_TRUE(t.commit());
    };
    // Entry 0 is the state before the first step, so entry i is the content after i steps.
    QList<Everything> states{content(image)};
    const auto then = [&](const char *name, const std::function<void()> &change) {
        step(name, change);
        states.append(content(image));
        // A step that changes nothing would make the later comparisons pass without proving
        // anything.
        EXPECT_NE(states.last(), states.at(states.size() - 2)) << name;
    };

    // Declared outside, because the steps for blend and opacity use the layer that the first step
    // makes.
    LayerId upper;
    then("layer", [&] {
        upper = *images.CreateLayer(photo, 0, {LayerKind::Image, u"上"_s, {100, 50, 300, 300}});
        ASSERT_TRUE(images.OverwriteLayerBitmap(upper, {}, picture({300, 300}, 5)));
    });
    then("blend", [&] { ASSERT_TRUE(images.SetLayerOverlapMethod(upper, Blend::Multiply)); });
    then("opacity", [&] { ASSERT_TRUE(images.SetLayerOpacity(upper, 128)); });
    then("mask", [&] {
        const LayerId mask = *images.AddMask(photo, MaskKind::Layer, 2);
        QImage half(350, 500, QImage::Format_Grayscale8);
        half.fill(255);
        ASSERT_TRUE(images.OverwriteLayerBitmap(mask, {}, half));
    });
    then("select", [&] {
        QImage white(100, 80, QImage::Format_Grayscale8);
        white.fill(255);
        ASSERT_TRUE(images.SetSelection(photo, {20, 20}, white, MaskOp::Add));
    });
    then("move pixels", [&] {
        // The pixels are lifted from the lowest layer, moved and settled again, all in one step of
        // the history.
        ASSERT_TRUE(images.SetActiveLayer(photo, 1));
        const LayerId floating = *images.LiftSelection(photo);
        ASSERT_TRUE(images.SetLayerOffset(floating, {400, 300}));
        images.FixFloatLayer(photo);
    });
    then("rotate", [&] { ASSERT_TRUE(images.RotatePage(photo, 90, Qt::white)); });
    then("resize", [&] { ASSERT_TRUE(images.ResizePage(sketch, {150, 200}, 0, Sampling::Fine)); });
    // The photo leaves the first place, so deleting page 1 afterwards leaves it for the steps that
    // follow.
    then("swap pages", [&] { ASSERT_TRUE(images.MovePage(image, 1, image, 3)); });
    then("delete page", [&] { ASSERT_TRUE(images.DeletePage(image, 1)); });
    then("flatten", [&] { ASSERT_TRUE(images.FlattenLayers(photo)); });
    then("guide", [&] { ASSERT_TRUE(images.AddGuide(photo, {Qt::Vertical, 12.5, Qt::red})); });

    // Thirteen states stand for twelve steps. The last one is the present, so the first undo has
    // to bring back entry 11.
    for (int i = int(states.size()) - 2; i >= 0; --i) {
        ASSERT_TRUE(undo.ExecuteUNDO(image));
        EXPECT_EQ(content(image), states.at(i)) << i;
    }
    EXPECT_FALSE(undo.IsModified(image));
    EXPECT_EQ(images.GetLayer(photo, 1), ground) << "the same ids come back";
    for (int i = 1; i < states.size(); ++i) {
        ASSERT_TRUE(undo.ExecuteREDO(image));
        EXPECT_EQ(content(image), states.at(i)) << i;
    }
    EXPECT_TRUE(undo.IsModified(image));
}

// Checks the blend modes and opacity against values worked out by hand, with (200, 100, 50) below
// and (100, 200, 50) above.
TEST_F(ImageManager, BlendsByTheRule)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {4, 4});
    const LayerId below = images.GetLayer(page, 1);
    QImage color(4, 4, QImage::Format_RGBA8888);
    color.fill(QColor(200, 100, 50));
    ASSERT_TRUE(images.OverwriteLayerBitmap(below, {}, color));
    const LayerId above = *images.CreateLayer(page, 0, {});
    color.fill(QColor(100, 200, 50));
    ASSERT_TRUE(images.OverwriteLayerBitmap(above, {}, color));
    const struct
    {
        Blend blend;
        int opacity;
        // Multiply gives 200 * 100 / 255 = 78 and 50 * 50 / 255 = 10 after rounding. Subtract
        // takes the upper from the lower and stops at 0, Add stops at 255. An opacity of 51 is a
        // fifth of 255: for red, 200 * 0.8 + 78.4 * 0.2 is 175.7, so 176.
        QColor result;
    } cases[] = {{Blend::Normal, 255, {100, 200, 50}}, {Blend::Add, 255, {255, 255, 100}},
                 {Blend::Subtract, 255, {100, 0, 0}},  {Blend::Multiply, 255, {78, 78, 10}},
                 {Blend::Darken, 255, {100, 100, 50}}, {Blend::Lighten, 255, {200, 200, 50}},
                 {Blend::Normal, 128, {150, 150, 50}}, {Blend::Multiply, 51, {176, 96, 42}},
                 {Blend::Lighten, 0, {200, 100, 50}}};
    for (const auto &[blend, opacity, result] : cases) {
        ASSERT_TRUE(images.SetLayerOverlapMethod(above, blend));
        ASSERT_TRUE(images.SetLayerOpacity(above, quint8(opacity)));
        EXPECT_EQ(images.GetPagePixel(page, {1, 1})->color.rgb(), result.rgb()) << int(blend) << " " << opacity;
    }
}

// The writer is given paint for the whole page, but just the selected left half and the active
// channels may take it.
TEST_F(ImageManager, WritesOnlyWhatIsSelectedAndActive)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {600, 40});
    QImage white(300, 40, QImage::Format_Grayscale8), paint(600, 40, QImage::Format_RGBA8888);
    white.fill(255);
    ASSERT_TRUE(images.SetSelection(page, {0, 0}, white, MaskOp::Replace));
    // Green is switched off, so the written pixel keeps the 255 of the white page there and shows
    // (10, 255, 30).
    ASSERT_TRUE(images.SetChannelActiveState(page, {true, false, true}));
    paint.fill(QColor(10, 20, 30));
    auto writer = PixelWriter::open(images, images.GetLayer(page, 1));
    ASSERT_TRUE(writer);
    ASSERT_TRUE(writer->change(paint.rect(), [&](const QRect &part) { return paint.copy(part); }));
    EXPECT_EQ(images.GetPagePixel(page, {299, 5})->color, QColor(10, 255, 30));
    // Pixel 299 is the last one selected and 300 the first one outside, which pins the edge to the
    // pixel.
    EXPECT_EQ(images.GetPagePixel(page, {300, 5})->color, QColor(Qt::white));

    ASSERT_TRUE(images.SetLayerLocked(images.GetLayer(page, 1), true));
    // A locked layer is refused when the writer is opened, before a pixel is offered.
    EXPECT_FALSE(PixelWriter::open(images, images.GetLayer(page, 1)));
}

// A square of 20 grows by 10 on each side to 40 and comes back to exactly where it was. Shrinking
// by 10 once more leaves a width of 0, and then the selection itself must be gone.
TEST_F(ImageManager, SelectionGrowsAndShrinksRoundAndVanishesWhenNothingIsLeft)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {600, 600});
    QImage white(20, 20, QImage::Format_Grayscale8);
    white.fill(255);
    ASSERT_TRUE(images.SetSelection(page, {250, 250}, white, MaskOp::Replace));
    ASSERT_TRUE(images.ExpandMask(page, 10));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(240, 240, 40, 40));
    // The pixel lies 9 to the left and 9 above the old corner, about 12.7 away and so beyond the
    // 10 of the disc. The stored mask runs against the amounts given to SetSelection: 0 is
    // selected and 255 is not.
    EXPECT_EQ(images.GetLayerBitmap(images.GetMask(page, 0), {241, 241, 1, 1}).constBits()[0], 255)
        << "corners are round";
    ASSERT_TRUE(images.ExpandMask(page, -10));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(250, 250, 20, 20));
    // At twice the full size the rectangle at 250 with a side of 20 appears at 500 with a side of
    // 40.
    EXPECT_EQ(images.GetViewSelectionRgn(page, FullSize * 2, {0, 0, 1200, 1200}).boundingRect(),
              QRectF(500, 500, 40, 40));
    ASSERT_TRUE(images.ExpandMask(page, -10));
    EXPECT_FALSE(images.IsSelectionEnable(page));
}

// With everything selected, the border of the page counts as an edge and moves inward on all four
// sides.
TEST_F(ImageManager, SelectionsShrinkFromEdgesOfThePageOnlyWhereAllIsSelected)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {600, 400});
    ASSERT_TRUE(images.SelectAll(page));
    ASSERT_TRUE(images.ExpandMask(page, -100));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(100, 100, 400, 200));
    QImage sky(600, 150, QImage::Format_Grayscale8);
    sky.fill(255);
    // Here the strip touches the left, top and right border of the page, and just its lower edge
    // moves, from 150 to 140.
    ASSERT_TRUE(images.SetSelection(page, {}, sky, MaskOp::Replace));
    ASSERT_TRUE(images.ExpandMask(page, -10));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(0, 0, 600, 140));
}

// As another program grows and shrinks the same figure with a disc.
TEST_F(ImageManager, SelectionsTakeTheShapeOfADisc)
{
    // The pattern is a window of 16 by 16 pixels starting at (5, 3), which is the corner of the
    // figure at (8, 6) less the radius of 3. A # stands for a selected pixel.
    const char *const grown[] = {"...####.........", ".########.......", ".########.......", "##########......",
                                 "##########......", "##########......", "##########......", "############....",
                                 "##############..", "##############..", "###############.", "###############.",
                                 "###############.", ".#############..", ".#############..", "...#########...."};
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {24, 24});
    QImage white(4, 10, QImage::Format_Grayscale8), foot(9, 3, QImage::Format_Grayscale8);
    white.fill(255), foot.fill(255);
    ASSERT_TRUE(images.SetSelection(page, {8, 6}, white, MaskOp::Replace));
    // The foot is added to the upright bar, so the figure has an inner corner as well as outer
    // ones.
    ASSERT_TRUE(images.SetSelection(page, {8, 13}, foot, MaskOp::Add));
    ASSERT_TRUE(images.ExpandMask(page, 3));
    const QImage now = images.GetLayerBitmap(images.GetMask(page, 0), {5, 3, 16, 16});
    for (int y = 0; y < 16; ++y) {
        std::string row;
        // Below 128 means selected, since the stored mask holds 0 for full selection.
        for (int x = 0; x < 16; ++x)
            row += now.constScanLine(y)[x] < 128 ? '#' : '.';
        EXPECT_EQ(row, grown[y]) << y;
    }
}

// Sets the same first selection for each case and combines a second one with it. The three pixels
// hold 200, 200 and 0 at first and 0, 255 and 100 in what comes.
TEST_F(ImageManager, MaskOperationsCombineSelectedAmounts)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {3, 1});
    const struct
    {
        MaskOp op;
        std::array<int, 3> selected;
    } cases[] = {{MaskOp::Replace, {0, 255, 100}},
                 {MaskOp::Add, {200, 255, 100}},
                 {MaskOp::Subtract, {200, 0, 0}},
                 {MaskOp::Intersect, {0, 200, 0}}};
    for (const auto &[op, selected] : cases) {
        QImage have(3, 1, QImage::Format_Grayscale8), come(3, 1, QImage::Format_Grayscale8);
        for (int i = 0; i < 3; ++i)
            have.scanLine(0)[i] = std::array{200, 200, 0}[i], come.scanLine(0)[i] = std::array{0, 255, 100}[i];
        ASSERT_TRUE(images.SetSelection(page, {}, have, MaskOp::Replace));
        ASSERT_TRUE(images.SetSelection(page, {}, come, op));
        // selectedArea returns amounts in the sense of SetSelection, with 255 for selected, so the
        // values compare directly.
        const QImage now = selectedArea(*images.Snapshot(page), {0, 0, 3, 1});
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(now.constScanLine(0)[i], selected[i]) << int(op) << " " << i;
    }
}

// Follows the selection into quick mask mode and out again, with paint on the mask in between.
// While the mode lasts, the page reports no selection and its target is the mask.
TEST_F(ImageManager, QuickMaskIsTheSelectionWhileItsModeLasts)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {50, 50});
    QImage white(10, 10, QImage::Format_Grayscale8);
    white.fill(255);
    ASSERT_TRUE(images.SetSelection(page, {5, 5}, white, MaskOp::Replace));
    // The result is the number of the quick mask, which GetMask takes below.
    EXPECT_EQ(*images.BeginQuickMaskMode(page), 1);
    EXPECT_FALSE(images.IsSelectionEnable(page));
    EXPECT_EQ(images.GetPageTargetLayer(page).kind, TargetKind::Mask);
    QImage selected(5, 5, QImage::Format_Grayscale8);
    selected.fill(0);
    // Painting 0 selects. The square at 30 with a side of 5 joins the one at 5, and the rectangle
    // around both runs from 5 to 35.
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetMask(page, 1), {30, 30}, selected));
    ASSERT_TRUE(images.EndQuickMaskMode(page));
    EXPECT_EQ(images.GetMaskCount(page), 1);
    EXPECT_EQ(images.GetSelectionRect(page), QRect(5, 5, 30, 30));

    // Without a selection it begins clear. What is painted black is left out.
    ASSERT_TRUE(images.EnableSelection(page, false) && images.BeginQuickMaskMode(page) &&
                images.EndQuickMaskMode(page));
    // Entering and leaving the mode without painting must not turn an absent selection into a full
    // one.
    EXPECT_FALSE(images.IsSelectionEnable(page));
    ASSERT_TRUE(images.BeginQuickMaskMode(page));
    selected = QImage(50, 20, QImage::Format_Grayscale8);
    selected.fill(255);
    // The value 255 over the rows 0 to 19 takes them out, so the rows 20 to 49 remain selected.
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetMask(page, 1), {}, selected));
    ASSERT_TRUE(images.EndQuickMaskMode(page));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(0, 20, 50, 30));

    // A selection of everything survives the mode, in contrast to the absent one above.
    ASSERT_TRUE(images.SelectAll(page) && images.BeginQuickMaskMode(page) && images.EndQuickMaskMode(page));
    EXPECT_EQ(images.GetSelectionRect(page), QRect(0, 0, 50, 50));
}

// The active layer has to follow undo and redo. Undoing the creation makes the remaining layer
// active, and redoing it makes the returned layer active again under its old id.
TEST_F(ImageManager, ALayerThatComesBackIsTheOneToPaintOn)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {40, 40});
    LayerId added = LayerId::None;
    {
        Transaction step(undo, image, u"add"_s);
        added = *images.CreateLayer(page, 0, {});
        // Activated inside the transaction, so the choice belongs to the step that is undone.
        ASSERT_TRUE(images.SetActiveLayer(page, 2));
        ASSERT_TRUE(step.commit());
    }
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    EXPECT_EQ(images.GetActiveLayer(page), images.GetLayer(page, 1));
    ASSERT_TRUE(undo.ExecuteREDO(image));
    EXPECT_EQ(images.GetActiveLayer(page), added);
}

// As long as a layer is the background, it cannot be moved, made translucent or masked, and no
// layer can get below it. Once it is made a normal layer, the same move to place 1 succeeds.
TEST_F(ImageManager, TheBackgroundLayerStaysWhereAndWhatItIs)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {50, 50});
    const LayerId ground = images.GetLayer(page, 1);
    EXPECT_TRUE(images.IsBackGroundLayer(ground));
    EXPECT_FALSE(images.SetLayerOffset(ground, {1, 1}));
    EXPECT_FALSE(images.SetLayerOpacity(ground, 100));
    EXPECT_FALSE(images.AddMask(page, MaskKind::Layer, 1));
    EXPECT_FALSE(images.CreateLayer(page, 1, {}));
    const LayerId above = *images.CreateLayer(page, 0, {});
    EXPECT_FALSE(images.MoveLayer(page, images.GetLayerNo(above), page, 1));
    EXPECT_EQ(images.GetPageInfo(page).format.mode, ColorMode::Rgb);
    ASSERT_TRUE(images.BGLayerToNormalLayer(ground));
    // The page gains alpha by this change, not by the layer added above, for the mode was still
    // Rgb with two layers.
    EXPECT_EQ(images.GetPageInfo(page).format.mode, ColorMode::Rgba);
    EXPECT_TRUE(images.MoveLayer(page, images.GetLayerNo(above), page, 1));
}

// Moving one layer of a link group takes the others along, and with them the mask of a linked
// layer. The layer c is not linked and shows that the rest stays put.
TEST_F(ImageManager, LinkedLayersAndMasksMoveTogether)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {50, 50});
    const LayerId a = *images.CreateLayer(page, 0, {}), b = *images.CreateLayer(page, 0, {}),
                  c = *images.CreateLayer(page, 0, {});
    const LayerId mask = *images.AddMask(page, MaskKind::Layer, images.GetLayerNo(b));
    // SetLayerLink names one layer and joins it to the active one, so a has to be made active
    // first.
    ASSERT_TRUE(images.SetActiveLayer(page, images.GetLayerNo(a)));
    ASSERT_TRUE(images.SetLayerLink(b));
    ASSERT_TRUE(images.SetLayerOffset(a, {3, 4}));
    EXPECT_EQ(images.GetLayerInfo(b).placement.topLeft(), QPoint(3, 4));
    EXPECT_EQ(images.GetLayerInfo(mask).placement.topLeft(), QPoint(3, 4));
    EXPECT_EQ(images.GetLayerInfo(c).placement.topLeft(), QPoint(0, 0));
    ASSERT_TRUE(images.DeleteLayerLink(b));
    EXPECT_EQ(images.GetLayerInfo(a).linkGroup, 0) << "a group of one dissolves";
}

// Copying and moving between two images gives new ids and adapts the pixels to the page that
// receives them; a rollback in both images brings back the old ids.
TEST_F(ImageManager, PagesAndLayersCrossImagesUnderNewIds)
{
    const ImageId from = *images.CreateImage(), to = *images.CreateImage();
    const PageId color = makePage(from, {40, 30});
    makePage(from, {20, 20});
    const PageId gray = makePage(to, {40, 30}, Content::Gray);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(color, 1), {}, picture({40, 30})));
    const LayerId copy = *images.CopyLayer(color, 1, gray, 2);
    EXPECT_EQ(images.GetLayerInfo(copy).placement, QRect(0, 0, 40, 30));
    const QColor pixel = images.GetPagePixel(gray, {7, 9})->color;
    // Equal red and blue show that the coloured pixel has become gray on the gray page.
    EXPECT_EQ(pixel.red(), pixel.blue());
    const LayerId aside = *images.CreateLayer(color, 2, {LayerKind::Image, {}, {60, 50, 10, 8}});
    ASSERT_TRUE(images.OverwriteLayerBitmap(aside, {}, picture({10, 8})));
    // The layer at (60, 50) would lie outside the page of 40 by 30, so the copy is centred: (40 -
    // 10) / 2 = 15 and (30 - 8) / 2 = 11.
    EXPECT_EQ(images.GetLayerInfo(*images.CopyLayer(color, 2, gray, 3)).placement, QRect(15, 11, 10, 8)) << "in sight";

    // The move touches two documents, so a transaction is open in each and each is rolled back by
    // itself.
    ASSERT_TRUE(undo.BeginTransaction(from, u"m"_s));
    ASSERT_TRUE(undo.BeginTransaction(to, u"m"_s));
    ASSERT_TRUE(images.MovePage(from, 1, to, 1));
    EXPECT_EQ(images.GetImageInfo(from).pageCount, 1);
    EXPECT_NE(images.GetPage(to, 1), color);
    ASSERT_TRUE(undo.RollbackTransaction(from));
    ASSERT_TRUE(undo.RollbackTransaction(to));
    EXPECT_EQ(images.GetPage(from, 1), color);
    EXPECT_EQ(images.GetImageInfo(to).pageCount, 1);
}

// Splits a page into images for its channels and joins three of them again, at both depths. The
// joined page has to look exactly like the one it came from.
TEST_F(ImageManager, ChannelsComeApartAndTogetherAgain)
{
    const ImageId image = *images.CreateImage();
    for (const int depth : {8, 16}) {
        const PageId page = makePage(image, {300, 20}, Content::Color, depth);
        ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({300, 20})));
        const auto parts = images.SeparatePageChannel(page);
        ASSERT_TRUE(parts);
        // The second part must carry the green channel, which as a gray page it also shows as red.
        EXPECT_EQ(images.GetPagePixel(images.GetPage((*parts)[1], 1), {9, 3})->color.red(),
                  images.GetPagePixel(page, {9, 3})->color.green());
        const auto whole = images.IntegratePageChannel(
            {images.GetPage((*parts)[0], 1), images.GetPage((*parts)[1], 1), images.GetPage((*parts)[2], 1)});
        ASSERT_TRUE(whole);
        EXPECT_EQ(shown(images.GetPage(*whole, 1)), shown(page));
    }
}

// Takes one page through depths and modes in a row, each conversion starting from the result of
// the one before, so the order of the calls matters.
TEST_F(ImageManager, ColorModesAndDepths)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {256, 64});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({256, 64})));
    const QImage before = shown(page);
    ASSERT_TRUE(images.ChangePageChannelBitDepth(image, 1, 16));
    // Eight bits widen by 257, which maps 255 to 65535 and lets the way back to 8 bits return the
    // same picture.
    EXPECT_EQ(images.GetPagePixel(page, {3, 3})->color.rgba64().red(), before.pixelColor(3, 3).red() * 257);
    ASSERT_TRUE(images.ChangePageChannelBitDepth(image, 1, 8));
    EXPECT_EQ(shown(page), before);

    ASSERT_TRUE(images.ChangePageColorFormat(image, 1, {ColorMode::Indexed, 8}, {256, false}));
    EXPECT_EQ(images.GetPageInfo(page).format.mode, ColorMode::Indexed);
    // A palette of 256 colours is an approximation, so the green value may be off by up to 39.
    EXPECT_LT(std::abs(images.GetPagePixel(page, {100, 30})->color.green() - before.pixelColor(100, 30).green()), 40);
    ASSERT_TRUE(images.ChangePageColorFormat(image, 1, {ColorMode::Mono, 1}, {256, false, 128}));
    EXPECT_EQ(images.GetPagePalette(page).size(), 2);
    ASSERT_TRUE(images.ChangePageColorFormat(image, 1, {ColorMode::Gray, 8}));
    // Leaving the palette gives the page its layers back.
    EXPECT_TRUE(images.IsPageMultiLayerEnable(page));
    EXPECT_EQ(images.GetPageInfo(page).channels, 1);
}

// Pins the error codes callers see: 3 for a page beyond the largest size, 2 for an empty one, and
// 7 for a page that does not exist.
TEST_F(ImageManager, RefusesWhatDoesNotExistAndPagesBeyondTheLimits)
{
    const ImageId image = *images.CreateImage();
    EXPECT_EQ(images.CreatePage(image, {u"x"_s, {70000, 10}}, 1).error().code, 3);
    EXPECT_EQ(images.CreatePage(image, {u"x"_s, {0, 10}}, 1).error().code, 2);
    EXPECT_EQ(images.SetActivePage(image, 1).error().code, 7);
    EXPECT_EQ(images.DeleteLayer(PageId(999), 1).error().code, 7);
    {
        // The guard is not told to keep anything, so the two images made in its scope are gone at
        // its end and just the first one is left.
        ImageCreation guard(images);
        ASSERT_TRUE(images.CreateImage());
        ASSERT_TRUE(images.CreateImage());
    }
    EXPECT_EQ(images.GetImages().size(), 1);
}

// A change of resolution alone leaves the pixels untouched, so it has to be noticed by itself when
// undone.
TEST_F(ImageManager, RulersHearThatAResolutionIsBack)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {30, 20});
    Transaction finer(undo, image, u"finer"_s);
    // The size is the same as before, which skips the scaling. The value is 300 pixels per inch,
    // as an inch has 0.0254 metres.
    ASSERT_TRUE(images.ResizePage(page, {30, 20}, 300 / 0.0254, Sampling::Fine));
    ASSERT_TRUE(finer.commit());
    // Clears the notices of the change itself before the listener is connected, so the count
    // covers the undo alone.
    images.flushNotices();
    int heard = 0;
    QObject::connect(&images, &CQXImageManager::pageUpdated, &images, [&] { ++heard; });
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    images.flushNotices();
    EXPECT_EQ(heard, 1);
}

// Ties each kind of change to the signal that announces it, and checks that repeating a call
// without effect announces nothing.
TEST_F(ImageManager, PanelsHearWhatChangesWithoutAnybodyTellingThem)
{
    const ImageId image = *images.CreateImage();
    const PageId first = makePage(image, {20, 20}), second = makePage(image, {20, 20});
    const LayerId upper = *images.CreateLayer(first, 0, {});
    images.flushNotices();
    QStringList heard;
    const auto listen = [&](auto signal, const QString &name) {
        // The name is copied into the listener, as the parameter is gone by the time the signal
        // arrives.
        QObject::connect(&images, signal, &images, [&heard, name] { heard << name; });
    };
    listen(&CQXImageManager::activePageChanged, u"page"_s);
    listen(&CQXImageManager::targetChanged, u"target"_s);
    listen(&CQXImageManager::channelUpdated, u"channel"_s);
    listen(&CQXImageManager::pageMarksChanged, u"marks"_s);
    listen(&CQXImageManager::layerUpdated, u"pixels"_s);
    // Returns the signals heard during one change, joined by spaces. An additional signal would
    // therefore fail a comparison just as a missing one does.
    const auto after = [&](const auto &change) {
        heard.clear();
        change();
        images.flushNotices();
        return heard.join(u' ');
    };
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetActivePage(image, 2)); }), u"page");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetActivePage(image, 2)); }), u"");
    // The deleted page was the active one, so another takes its place.
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.DeletePage(image, 2)); }), u"page");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetTargetLayer(first, TargetKind::Layer, 1)); }), u"target");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.LiftSelection(first)); }), u"target");
    EXPECT_EQ(after([&] { images.FixFloatLayer(first); }), u"target");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetChannelShowState(first, {true, false, true})); }), u"channel");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetChannelActiveState(first, {true, false, true})); }), u"channel");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetMPPSelectPages(image, {1}, MarkMode::Set)); }), u"marks");
    EXPECT_EQ(after([&] { images.SetPageMPPSelectState(first, false); }), u"marks");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetLayerVisible(upper, false)); }), u"pixels");
    EXPECT_EQ(after([&] { EXPECT_TRUE(images.SetLayerVisible(upper, false)); }), u"");
    (void)second;
}

// Cuts a selected part out to the clipboard and pastes it back. The clipboard has to offer it both
// as PNG data and as an image, with the same resolution as the page, and pasting has to put it
// where it was.
TEST_F(ImageManager, CopiedPixelsArePackedWhenAskedFor)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {300, 200});
    const LayerId layer = images.GetLayer(page, 1);
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, picture({300, 200})));
    QImage white(50, 40, QImage::Format_Grayscale8);
    white.fill(255);
    ASSERT_TRUE(images.SetSelection(page, {100, 60}, white, MaskOp::Replace));
    // Copied before the cut, as the page is white there afterwards.
    const QImage part = shown(page).copy(100, 60, 50, 40);

    ASSERT_TRUE(images.SetLayerLocked(layer, true));
    images.SetImageInfo(image, true);
    // Cutting from a locked layer must fail before anything is changed, so the image still counts
    // as unedited.
    EXPECT_EQ(images.CopyLayerImageToClipboard(page, true).error().code, 2107);
    EXPECT_FALSE(images.GetImageInfo(image).edited);
    ASSERT_TRUE(images.SetLayerLocked(layer, false));
    ASSERT_TRUE(images.CopyLayerImageToClipboard(page, true));
    EXPECT_EQ(images.GetPagePixel(page, {110, 70})->color, QColor(Qt::white)) << "cut out";
    EXPECT_EQ(images.GetClipboardImageInfo().size, QSize(50, 40));
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    const QImage packed = QImage::fromData(data->data(u"image/png"_s));
    EXPECT_EQ(packed.convertToFormat(part.format()), part);
    for (const QImage &seen : {packed, qvariant_cast<QImage>(data->imageData())})
        EXPECT_NEAR(seen.dotsPerMeterX(), images.GetPageInfo(page).pxPerMeter, 1) << "as large on paper";

    const LayerId pasted = *images.PasteLayerImageFromClipboard(page);
    EXPECT_EQ(images.GetLayerInfo(pasted).placement, QRect(100, 60, 50, 40)) << "where it came from";
    // The area counts from the corner of the pasted layer, not of the page.
    EXPECT_EQ(images.GetLayerBitmap(pasted, {0, 0, 50, 40}), part);
}

// Rolling back within nested transactions must not upset the guards around it. The inner guard's
// commit still succeeds although its work is already undone, and the outer one goes on to record
// its own change.
TEST_F(ImageManager, AnInnerRollbackLeavesTheOuterGuardNothingToDo)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {10, 10});
    Transaction outer(undo, image, u"outer"_s);
    {
        Transaction inner(undo, image, u"inner"_s);
        ASSERT_TRUE(images.SetPageName(page, u"x"_s));
        ASSERT_TRUE(undo.RollbackTransaction(image));
        EXPECT_TRUE(inner.commit());
        EXPECT_EQ(undo.GetTransactionState(image), 0) << "the outer one is still open";
    }
    ASSERT_TRUE(images.SetPageName(page, u"y"_s));
    EXPECT_TRUE(outer.commit());
    // One step remains in the history, under the name of the outer transaction.
    EXPECT_EQ(undo.StepNames(image), QStringList{u"outer"_s});
}

// Measures what undo keeps for ten small changes on a large page. The expected sum has one tile of
// four bytes a pixel for each dab, so the dab must lie within a single tile.
TEST_F(ImageManager, UndoHoldsOnlyTheTilesThatChanged)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {3000, 3000});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({3000, 3000})));
    for (int i = 0; i < 10; ++i) {
        Transaction dab(undo, image, u"dab"_s);
        // A different seed each time, so that every dab really changes pixels.
        ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {300, 300}, picture({100, 100}, i)));
        ASSERT_TRUE(dab.commit());
    }
    EXPECT_EQ(undo.HistoryMemory(image), 10 * Tiles::Side * Tiles::Side * 4);
    // From now on four steps are kept at most, and the step with the guide pushes out older ones.
    undo.InitManager(4);
    Transaction last(undo, image, u"dab"_s);
    ASSERT_TRUE(images.AddGuide(page, {}));
    ASSERT_TRUE(last.commit());
    EXPECT_EQ(undo.StepNames(image).size(), 4);
}

// One photograph after another is improved, and all stay open.
TEST_F(ImageManager, TheHistoriesOfAllImagesShareTheMemory)
{
    const qint64 tile = Tiles::Side * Tiles::Side * 4;
    undo.InitManager(50, 4 * tile);
    QList<ImageId> open;
    for (int i = 0; i < 3; ++i) {
        open += *images.CreateImage();
        const PageId page = makePage(open.last(), {1000, 1000});
        ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({1000, 1000})));
        for (int dab = 0; dab < 4; ++dab) {
            Transaction step(undo, open.last(), u"dab"_s);
            // The dabs sit in the corner of the page and stay within its first tile.
            ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({100, 100}, dab)));
            ASSERT_TRUE(step.commit());
        }
    }
    qint64 sum = 0;
    for (const ImageId image : open) {
        sum += undo.HistoryMemory(image);
        EXPECT_GE(undo.StepNames(image).size(), 1);
    }
    EXPECT_EQ(sum, 4 * tile);
}

// A second thread composes the snapshot over and over while the page is being painted on. The
// snapshot has to go on showing the picture it was taken from.
TEST_F(ImageManager, WorkersReadASnapshotWhileTheUserEdits)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {600, 600});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({600, 600})));
    const PageSnapshot before = images.Snapshot(page);
    const QImage expected = shown(page);
    std::atomic<bool> same = true, done = false;
    std::thread worker([&] {
        // Once a comparison has failed, the value stays false, so a single wrong picture among
        // many is not lost.
        while (!done)
            same = same && composeImage(visibleStack(*before), before->rect(), PixelType::Rgba8) == expected;
    });
    // The dabs wander down the diagonal to 472 and end at 572, inside the page of 600.
    for (int i = 0; i < 60; ++i)
        ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {i * 8, i * 8}, picture({100, 100}, i)));
    done = true;
    // Joined before the result is read, so the last comparison of the worker counts too.
    worker.join();
    EXPECT_TRUE(same);
}

} // namespace engine
