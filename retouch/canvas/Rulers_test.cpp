/*
 * Checks how far apart the numbers of a ruler stand and into how many parts that is divided, for
 * several zooms and units, and the scale returned without a resolution.
 */
#include "retouch/canvas/Rulers.h"

#include <gtest/gtest.h>

using namespace engine;

namespace retouch {

TEST(Rulers, TheScaleHasRoundStepsThatCanBeRead)
{
    const double at72 = 72 / 0.0254;
    struct Case
    {
        Zoom zoom;
        LengthUnit unit;
        RulerScale scale;
    };
    // At full size an inch is 72 pixels in 4 parts of 18.
    for (const Case &c : {Case{FullSize, LengthUnit::Pixel, {50, 5}},
                          {4 * FullSize, LengthUnit::Pixel, {10, 5}},
                          {FullSize / 2, LengthUnit::Pixel, {100, 5}},
                          {FullSize, LengthUnit::Inch, {1, 4}},
                          {FullSize, LengthUnit::Centimetre, {2, 5}},
                          {32 * FullSize, LengthUnit::Centimetre, {1, 10}}})
        EXPECT_EQ(RulerScaleFor(c.zoom, c.unit, at72), c.scale) << c.zoom << ' ' << int(c.unit);
    EXPECT_EQ(RulerScaleFor(FullSize, LengthUnit::Millimetre, 0), RulerScale()) << "a page without a resolution";
}

} // namespace retouch
