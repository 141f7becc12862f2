/*
 * Checks the transitions by single pixels and by whole images. The test picture carries its
 * coordinates in its colours, so that one pixel on the screen tells which part of the picture was
 * copied there. Every check draws one frame with a new effect onto a dark screen, which also shows
 * that a frame needs none of those before it.
 */
#include "editor/show/DibEffect.h"

#include <gtest/gtest.h>

namespace {

constexpr QSize size(200, 100);
constexpr int duration = 1600; // a hundred ticks
constexpr QRgb dark = 0xFF000000;

// Every pixel tells where it lies.
QRgb pixelAt(int x, int y)
{
    // Red and green hold one byte each, so neither side of the picture may exceed 256 pixels. The
    // full blue keeps even the pixel at 0, 0 apart from the dark screen.
    return qRgb(x, y, 255);
}

QImage picture()
{
    QImage image(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.setPixel(x, y, pixelAt(x, y));
    return image;
}

QImage frame(int type, int tick, QPoint at = {})
{
    QImage screen(size, QImage::Format_RGB32);
    screen.fill(dark);
    const std::unique_ptr<CDibEffect> effect = CDibEffect::Make(type);
    effect->AttachImage(picture());
    effect->SetDuration(duration);
    effect->DrawFrame(screen, at, tick);
    return screen;
}

} // namespace

TEST(DibEffect, ShowsThePartsOfAMoment)
{
    // Lies outside the picture and stands for a pixel that is still dark.
    constexpr QPoint nothing(-1, -1);
    struct Case
    {
        int type, tick;
        QPoint at, from; // which pixel of the picture stands there
    };
    // The pixels mostly sit right at an edge, where an error of one shows. For type 1 at tick 50,
    // 50 of the 100 rows are in, so row 10 shows row 100 - 50 + 10 = 60.
    for (const auto &[type, tick, at, from] : {
             Case{1, 50, {10, 10}, {10, 60}},                             // from above
             {1, 50, {10, 50}, nothing},      {2, 50, {99, 10}, nothing}, // from the right
             {2, 50, {100, 10}, {0, 10}},     {3, 25, {49, 0}, {199, 0}},
             {4, 50, {10, 50}, {10, 0}},      {6, 50, {100, 50}, {0, 0}},
             {7, 50, {99, 49}, {199, 99}},    {11, 50, {139, 0}, {139, 0}}, // 7 steps of 20 pixels
             {11, 50, {140, 0}, nothing},     {11, 50, {119, 20}, {119, 20}},
             {12, 50, {139, 99}, {139, 99}},  {9, 50, {60, 0}, {60, 0}},
             {9, 50, {59, 0}, nothing},       {14, 25, {24, 70}, {24, 70}}, // slats of 20 pixels, a quarter open
             {14, 25, {25, 70}, nothing},     {15, 25, {70, 25}, nothing},
             {16, 50, {50, 24}, {50, 24}},    {16, 50, {100, 50}, nothing},
             {17, 50, {100, 50}, {100, 50}},  {17, 50, {49, 50}, nothing},
             {18, 50, {5, 5}, {5, 5}}, // cells, every second row half a cell further
             {18, 50, {15, 5}, nothing},      {18, 50, {5, 25}, nothing},
             {18, 50, {15, 25}, {15, 25}},    {19, 50, {25, 15}, {25, 15}},
             {20, 50, {0, 0}, {100, 0}}, // teeth of 20 pixels
             {20, 50, {100, 20}, {0, 20}},    {20, 50, {99, 20}, nothing},
             {21, 50, {25, 50}, {25, 0}},     {22, 50, {10, 24}, {10, 24}},
             {22, 50, {10, 25}, nothing},     {23, 50, {10, 25}, {10, 25}},
             {24, 50, {150, 10}, {150, 10}},  {25, 50, {49, 10}, nothing},
             {26, 50, {10, 49}, {10, 49}},    {27, 50, {99, 10}, nothing},
             {28, 50, {99, 10}, {99, 10}},    {29, 50, {10, 50}, {10, 50}},
             {30, 25, {52, 50}, {52, 50}}, // half axes of 50 and 25
             {30, 25, {60, 30}, nothing},     {31, 25, {100, 27}, {100, 27}},
             {31, 25, {130, 70}, nothing},    {32, 50, {0, 26}, {0, 26}},
             {32, 50, {51, 0}, {51, 0}},      {32, 50, {49, 24}, nothing},
             {33, 25, {150, 20}, {150, 20}},                                // a quarter past
             {33, 25, {150, 80}, nothing},    {34, 25, {80, 95}, {80, 95}}, // an eighth of a turn for each of two hands
             {37, 25, {98, 10}, nothing},
         }) {
        const QRgb expected = from == nothing ? dark : pixelAt(from.x(), from.y());
        EXPECT_EQ(frame(type, tick).pixel(at), expected) << type << ": " << at.x() << ", " << at.y();
    }
    // At tick 25 the light is 64 of 256, which turns 100, 60 and 255 into 25, 15 and 63.
    EXPECT_EQ(frame(13, 25).pixel(100, 60), qRgb(25, 15, 63)) << "a quarter of the light";
    // The picture starts at 20, 30, so the screen's 25, 35 is its pixel 5, 5.
    EXPECT_EQ(frame(28, 50, {20, 30}).pixel(25, 35), pixelAt(5, 5)) << "elsewhere on the screen";
}

TEST(DibEffect, BeginsWithNothingAndEndsWithTheWholePicture)
{
    EXPECT_FALSE(CDibEffect::Make(0) || CDibEffect::Make(-1) || CDibEffect::Make(transitionCount));
    EXPECT_EQ(GetTransitionFlags(13), -1);
    QImage untouched(size, QImage::Format_RGB32);
    untouched.fill(dark);
    for (int type = 1; type < transitionCount; ++type) {
        // Tick 0 is step 0 for every type, the same as the initial last step, so nothing is drawn.
        EXPECT_EQ(frame(type, 0), untouched) << type;
        // 101 ticks are 1616 ms, the first tick past the duration. Tick 100 would still go through
        // the transition itself and its rounding.
        EXPECT_EQ(frame(type, 101), picture()) << type;
        EXPECT_FALSE(GetTransitionName(type).isEmpty());
    }
}
