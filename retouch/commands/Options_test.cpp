/*
 * Checks the conversion of lengths between pixels and units, the texts that tell a pixel's colour,
 * and the saving, loading and replaying of options. The first two groups work on plain values. The
 * last one writes to the stored options, so it loads them first and saves them back at the end.
 */
#include "retouch/commands/AppOptions.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace retouch {

TEST(LengthUnits, ConvertThereAndBack)
{
    // 150 pixels per inch in pixels per metre: 150 / 0.0254.
    constexpr double dots150 = 5905.511811023625;
    // What 150 pixels at that resolution measure, in the order of LengthUnit, because the loop
    // uses one index for both.
    constexpr double inch[] = {150, 2.54, 25.4, 1, 72, 0.0254 * 3.3, 0.0254 * 2.64, 101.6, 25400};
    for (int i = 0; i < lengthUnitCount; ++i) {
        const auto unit = LengthUnit(i);
        EXPECT_NEAR(PixelsToUnit(LengthValue(dots150, 150), unit), inch[i], inch[i] * 1e-9) << i;
        LengthValue back(dots150);
        UnitToPixels(back, unit, inch[i]);
        EXPECT_NEAR(back.dPixels, 150, 1e-6) << i;
        if (unit != LengthUnit::ClothShaku) {
            EXPECT_EQ(GetUnitFromName(GetUnitName(unit)), unit);
        }
    }
    EXPECT_EQ(PixelsToUnit(LengthValue(-1, 150), LengthUnit::Millimetre), 0) << "no resolution, no length";
    EXPECT_FALSE(GetUnitFromName(u"CM"_s));
}

TEST(PixelTexts, TellEveryKindOfPixel)
{
    const auto text = [](PixelColorInfo kind, const QColor &color, int index = -1) {
        return FormatColorText(kind, {color, index});
    };
    EXPECT_EQ(text(PixelColorInfo::Rgb, {1, 20, 255}), u"R:1 G:20 B:255"_s);
    EXPECT_EQ(text(PixelColorInfo::Rgb, {1, 20, 255}, 7), u"R:1 G:20 B:255  I:7"_s);
    // 128 / 255 is 50.2%, which rounds to 50.
    EXPECT_EQ(text(PixelColorInfo::Hsb, {128, 128, 128}), u"H:0° S:0% B:50%"_s) << "greys have no hue";
    EXPECT_EQ(text(PixelColorInfo::Hsb, {255, 0, 0}), u"H:0° S:100% B:100%"_s);
    EXPECT_TRUE(text(PixelColorInfo::BlackLevel, {0, 0, 0}).endsWith(u":100%"_s));
    EXPECT_TRUE(text(PixelColorInfo::BlackLevel, {128, 128, 128}).endsWith(u":50%"_s));
    // (255 - 128) / 255 is 49.8%, shown as 50.
    EXPECT_TRUE(text(PixelColorInfo::Transparency, {0, 0, 0, 128}).contains(u":50% (O:128)"_s));
    // An invisible pixel still has a transparency to tell, but no colour, as the last check shows.
    EXPECT_FALSE(text(PixelColorInfo::Transparency, {0, 0, 0, 0}).isEmpty());
    EXPECT_TRUE(text(PixelColorInfo::Rgb, {9, 9, 9, 0}).isEmpty());
}

TEST(AppOptions, SurviveARestart)
{
    AppOptions before;
    before.Load();
    AppOptions options = before;
    options.lengthUnit = int(LengthUnit::Micrometre);
    options.colorInfo[1] = int(PixelColorInfo::Hsb);
    options.smoothEnlarged = options.exactHistogram = options.limitThumbnails = true;
    options.largestThumbnail = 1600;
    options.memoryShare = 95;
    options.cacheLevels = 3;
    options.guideColor = Qt::blue;
    options.paint = Qt::green;
    options.Save();
    AppOptions again;
    again.Load();
    EXPECT_EQ(again, options);
    AppOptions played = before;
    played.Take(options.ChangesFrom(before));
    played.paint = options.paint; // no option
    EXPECT_EQ(played, options) << "a recorded change does the same";
    // Puts the stored options back. The EXPECT checks above do not end the test when they fail, so
    // this line is still reached.
    before.Save();
}

} // namespace retouch
