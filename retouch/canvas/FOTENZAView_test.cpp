/*
 * Checks that a page at 100 % reaches the screen unscaled and unshifted, and that the view's
 * conversion from page to window finds the pixel drawn there.
 */
#include "retouch/canvas/FOTENZAView.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// Runs a second time on a screen of 125 %.
TEST(View, ShowsEachPixelOfAPageOnOneOfTheScreen)
{
    Engine engine;
    const ImageId image = *engine.images.CreateImage();
    const PageId page = *engine.images.CreatePage(image, {u"p"_s, {400, 300}}, 1);
    const LayerId layer = *engine.images.CreateLayer(page, 1, {});
    QImage lines(400, 300, QImage::Format_RGBA8888);
    // White alternates with a dark colour that depends on the place, so a shift by one pixel fails
    // the comparison.
    for (int y = 0; y < lines.height(); ++y)
        for (int x = 0; x < lines.width(); ++x)
            lines.setPixel(x, y, (x + y) % 2 ? qRgb(x / 2, y / 2, 0) : qRgb(255, 255, 255));
    ASSERT_TRUE(engine.images.OverwriteLayerBitmap(layer, {}, lines));
    CFOTENZAView view(engine, image);
    view.SetActive(false);
    view.resize(700, 500);
    view.show();
    view.SetZoom(FullSize);

    const QImage seen = view.viewport()->grab().toImage().convertToFormat(QImage::Format_RGB32);
    // The view counts in logical units, the grabbed image in pixels of the screen, hence the
    // factor.
    const QPoint corner = (view.ImageToClientPointFp({0, 0}) * view.devicePixelRatioF()).toPoint();
    EXPECT_TRUE(seen.copy(QRect(corner, lines.size())) == lines.convertToFormat(QImage::Format_RGB32))
        << view.devicePixelRatioF();

    // What is clicked is what is seen.
    const QPointF place(123.5, 45.5);
    // The place is the middle of pixel (123, 45), which is white as 168 is even; those beside it
    // are dark.
    const QPointF pixel = view.ImageToClientPointFp(place) * view.devicePixelRatioF();
    EXPECT_EQ(seen.pixel(int(pixel.x()), int(pixel.y())), lines.pixel(123, 45));
}

} // namespace retouch
