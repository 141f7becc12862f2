/*
 * Checks that a page's picture depends only on its content and on the area and zoom asked for, and
 * that histograms count the right pixels. Apart from the plain zoom arithmetic, the tests write
 * known pixels into a page's layers and read the result back through GetViewImage3 or
 * pageHistogram, both of which draw on one shared cache.
 */
#include "imaging/engine/EngineFixture.h"
#include "imaging/engine/Histogram.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QThreadPool>

namespace engine {

struct PageView : EngineFixture
{};

TEST_F(PageView, ZoomMappingLeadsThereAndBack)
{
    // Zooms count in millionths, with 1000000 as full size. The way back is exact only from there
    // upwards, since below it several pixels share a zoomed one. Negative pixels would show a
    // rounding towards zero.
    for (const Zoom zoom : {32000000u, 3000000u, 1000001u, 1000000u})
        for (const int p : {-700, -3, 0, 1, 2, 99, 5999})
            EXPECT_EQ(pixelOffset(zoomedOffset(p, zoom), zoom), p) << zoom;
    // Sizes round up: 3 × 0.01 is 0.03 and still gives 1, and 1001 × 0.5 is 500.5 and gives 501.
    EXPECT_EQ(zoomedSize({3, 3}, 10000), QSize(1, 1));
    EXPECT_EQ(zoomedSize({1001, 10}, 500000), QSize(501, 5));
}

TEST_F(PageView, ShowsAPartAsItShowsTheWhole)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {1100, 700});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({1100, 700})));
    // At the odd offsets 313 and 111 the layer's edges split the pairs of pixels that the half
    // size joins.
    const LayerId upper = *images.CreateLayer(page, 0, {LayerKind::Image, {}, {313, 111, 400, 400}});
    ASSERT_TRUE(images.OverwriteLayerBitmap(upper, {}, picture({400, 400}, 3)));
    ASSERT_TRUE(images.SetLayerOpacity(upper, 100));
    for (const Zoom zoom : {4000000u, 1000000u, 666667u, 500000u, 333333u, 62500u}) {
        const QSize size = images.GetZoomedSize(page, zoom);
        ViewRequest request{zoom, QRect({}, size)};
        const QImage whole = *images.GetViewImage3(page, request);
        ASSERT_EQ(whole.size(), size);
        // At 4000000 the page is 4400 wide and the part starts at 1466, which is 366.5 pixels, so
        // in the middle of a pixel.
        request.source = QRect(size.width() / 3, size.height() / 4, size.width() / 2, size.height() / 2);
        EXPECT_EQ(*images.GetViewImage3(page, request), whole.copy(request.source)) << zoom;
    }
    // At full size the view is the picture.
    const QImage full = *images.GetViewImage3(page, {FullSize, {0, 0, 1100, 700}});
    EXPECT_EQ(full.convertToFormat(QImage::Format_RGBA8888), shown(page));
    // An area from 2000 on misses a page 1100 wide and gives 453; a page without a visible layer
    // gives 448.
    EXPECT_EQ(images.GetViewImage3(page, {FullSize, {2000, 0, 10, 10}}).error().code, 453);
    ASSERT_TRUE(images.SetLayerVisible(upper, false));
    ASSERT_TRUE(images.SetLayerVisible(images.GetLayer(page, 1), false));
    EXPECT_EQ(images.GetViewImage3(page, {FullSize, {0, 0, 10, 10}}).error().code, 448);
}

TEST_F(PageView, EveryEditIsSeenAtEveryLevelAndUndoToo)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {2000, 2000});
    // A tenth of 2000 is 200, so this covers the whole page. The red at 900 to 1199 appears at 90
    // to 119: 105 lies inside it, 50 outside.
    const ViewRequest small{100000, {0, 0, 200, 200}};
    const QImage before = *images.GetViewImage3(page, small);
    Transaction change(undo, image, QStringLiteral("x"));
    QImage red(300, 300, QImage::Format_RGBA8888);
    red.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {900, 900}, red));
    ASSERT_TRUE(change.commit());
    const QImage after = *images.GetViewImage3(page, small);
    EXPECT_EQ(after.pixelColor(105, 105), QColor(Qt::red));
    EXPECT_EQ(after.pixelColor(50, 50), QColor(Qt::white));
    ASSERT_TRUE(undo.ExecuteUNDO(image));
    EXPECT_EQ(*images.GetViewImage3(page, small), before);
}

TEST_F(PageView, GivesTheSamePictureOnOneCoreAndOnMany)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {900, 900}, Content::Color, 16);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({900, 900})));
    const auto draw = [&] {
        // Without this the second drawing would find the tiles of the first, and the comparison
        // would prove nothing.
        images.viewCache().clear();
        return *images.GetViewImage3(page, {450000, {0, 0, 405, 405}});
    };
    const QImage many = draw();
    QThreadPool::globalInstance()->setMaxThreadCount(1);
    const QImage one = draw();
    // The pool belongs to the whole process, so the limit must not outlast this test.
    QThreadPool::globalInstance()->setMaxThreadCount(QThread::idealThreadCount());
    EXPECT_EQ(one, many);
}

TEST_F(PageView, PastedAreasOfOneColourAreShownAsLargeAsTheyAre)
{
    const ImageId image = *images.CreateImage();
    const PageId page = makePage(image, {300, 300});
    QImage red(300, 300, QImage::Format_RGBA8888);
    red.fill(Qt::red);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, red));
    // The probes lie 5 pixels inside and outside the square's corner: at 15 and 25, then at 195
    // and 205.
    for (const int side : {20, 200}) {
        QImage white(side, side, QImage::Format_RGBA8888);
        white.fill(Qt::white);
        QGuiApplication::clipboard()->setImage(white);
        const LayerId layer = *images.PasteLayerImageFromClipboard(page, PasteAs::Layer);
        ASSERT_TRUE(images.ChangeLayerPlacement(layer, {0, 0, side, side}));
        const QImage shown = *images.GetViewImage3(page, {1000000, {0, 0, 300, 300}});
        EXPECT_EQ(shown.pixelColor(side - 5, side - 5), QColor(Qt::white));
        EXPECT_EQ(shown.pixelColor(side + 5, side + 5), QColor(Qt::red));
        ASSERT_TRUE(images.DeleteLayer(page, images.GetLayerNo(layer)));
    }
}

TEST_F(PageView, HistogramCountsWhatIsSelected)
{
    const ImageId image = *images.CreateImage();
    // The selection takes 150 of the 300 columns: 100 with the colour and 50 still white, so 1000
    // and 500 pixels. Channels 1, 2 and 3 are red, green and blue.
    const PageId page = makePage(image, {300, 10});
    QImage color(100, 10, QImage::Format_RGBA8888), white(150, 10, QImage::Format_Grayscale8);
    color.fill(QColor(10, 20, 30));
    white.fill(255);
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, color));
    ASSERT_TRUE(images.SetSelection(page, {}, white, MaskOp::Replace));
    const Histogram all = *pageHistogram(images.viewCache(), *images.Snapshot(page), false);
    EXPECT_EQ(all.sum(1), 1500u);
    EXPECT_EQ(all.levels[2][20], 1000u);
    EXPECT_EQ(all.median(3), 30);
    EXPECT_EQ(all.occupied(1), (std::pair{10, 255}));
    EXPECT_NEAR(all.mean(1), (10 * 1000 + 255 * 500) / 1500.0, 1e-9);
    // The corners lie on the outer pixel edges, at 0 and 150 across and 0 and 10 down;
    // boundingRect counts both ends, hence 151 × 11.
    const auto corners = enclosingRectangle(white);
    EXPECT_EQ(QPolygon(QList<QPoint>(corners.begin(), corners.end())).boundingRect(), QRect(0, 0, 151, 11));
}

// Expected are the figures of ImageMagick 6.9.11 for the same picture.
TEST_F(PageView, HistogramFiguresAgreeWithImageMagick)
{
    const PageId page = makePage(*images.CreateImage(), {40, 30});
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page, 1), {}, picture({40, 30})));
    const Histogram all = *pageHistogram(images.viewCache(), *images.Snapshot(page), false);
    // One row for each of the channels 0 to 3.
    constexpr struct
    {
        double mean, deviation;
        int low, high;
    } expected[] = {{60.91, 20.97, 12, 111}, {98.5, 34.64, 40, 157}, {48.5, 20.82, 0, 97}, {30.74, 15.5, 9, 72}};
    for (int channel = 0; channel < 4; ++channel) {
        const auto &[mean, deviation, low, high] = expected[channel];
        EXPECT_NEAR(all.mean(channel), mean, 1) << channel;
        EXPECT_NEAR(all.deviation(channel), deviation, 1) << channel;
        const auto [lowest, highest] = all.occupied(channel);
        EXPECT_NEAR(lowest, low, 1) << channel;
        EXPECT_NEAR(highest, high, 1) << channel;
    }
}

} // namespace engine
