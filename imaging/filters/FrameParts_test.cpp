/*
 * Draws a strip of film in code and checks what frameAt() makes of it at several sizes. The
 * numbers in both tests follow from the measures in film(): corners of 100 pixels, a border of 80
 * and holes 50 apart.
 */
#include "imaging/filters/Frames.h"

#include <QPainter>

#include <gtest/gtest.h>

namespace {

// A white sheet with a window: red corners, and holes at every 50 pixels along the upper edge.
QImage film()
{
    QImage image(800, 600, QImage::Format_ARGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    for (int x = 0; x < 800; x += 50)
        p.fillRect(x + 10, 20, 25, 30, Qt::black);
    // Drawn after the holes, so the corners hide two at either end and 12 of the 16 stay.
    for (const QPoint corner : {QPoint(0, 0), QPoint(700, 0), QPoint(0, 500), QPoint(700, 500)})
        p.fillRect(QRect(corner, QSize(100, 100)), Qt::red);
    p.setCompositionMode(QPainter::CompositionMode_Clear);
    p.fillRect(80, 80, 640, 440, Qt::black);
    return image;
}

int runs(const QImage &image, int y, QRgb colour)
{
    // Counts the places where the colour begins. A run that starts at x = 0 has no pixel before it
    // and isn't counted.
    int count = 0;
    for (int x = 1; x < image.width(); ++x)
        count += image.pixel(x, y) == colour && image.pixel(x - 1, y) != colour;
    return count;
}

TEST(FrameParts, CornersKeepTheirShapeAndSidesTheirWidth)
{
    // The shorter side is 600 in each of them, so the scale is 1 and the border stays 80 wide.
    for (const QSize size : {QSize(1500, 600), QSize(600, 1500), QSize(600, 600), QSize(800, 600)}) {
        const QImage frame = frameAt(film(), size);
        ASSERT_EQ(frame.size(), size);
        const int right = size.width() - 1, bottom = size.height() - 1;
        for (const QPoint in :
             {QPoint(2, 97), QPoint(97, 2), QPoint(right - 97, bottom - 2), QPoint(right - 2, bottom - 97)})
            EXPECT_EQ(frame.pixel(in), qRgb(255, 0, 0)) << size.width() << ' ' << in.x();
        for (const QPoint out : {QPoint(2, 103), QPoint(right - 2, bottom - 103)})
            EXPECT_EQ(frame.pixel(out), qRgb(255, 255, 255)) << size.width();
        const QPoint middle(size.width() / 2, size.height() / 2);
        EXPECT_EQ(qAlpha(frame.pixel(middle)), 0);
        EXPECT_EQ(qAlpha(frame.pixel(82, middle.y())), 0);
        EXPECT_EQ(qAlpha(frame.pixel(77, middle.y())), 255);
        EXPECT_EQ(qAlpha(frame.pixel(middle.x(), bottom - 77)), 255);
    }
}

TEST(FrameParts, APatternAlongASideGoesOnRepeating)
{
    // The ends of 350 pixels bring 5 holes each, and the 600 between them are 12 copies of 50
    // pixels with one hole: 22.
    EXPECT_EQ(runs(frameAt(film(), {1300, 600}), 35, qRgb(0, 0, 0)), 22); // 12 fit between the red corners of 800
    EXPECT_EQ(runs(frameAt(film(), {2600, 1200}), 70, qRgb(0, 0, 0)), 22);
}

} // namespace
