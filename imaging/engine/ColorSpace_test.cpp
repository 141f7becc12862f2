/*
 * Sends colours through the models and back, compares a few known results, and checks the ladder
 * of zoom steps with its neighbours.
 */
#include "imaging/engine/ColorSpace.h"
#include "imaging/engine/ZoomRatioArray.h"

#include <gtest/gtest.h>

namespace engine {

TEST(ColorSpace, EveryKindLeadsBackToTheColor)
{
    // The matrices are rounded to four digits, so they lead back within three levels.
    std::unique_ptr<CQXColorSpace> kinds[] = {
        std::make_unique<QXCS_RGB>(),         std::make_unique<QXCS_HLS>(),         std::make_unique<QXCS_HSV>(),
        std::make_unique<QXCS_CMY>(),         std::make_unique<QXCS_CMYK>(),        std::make_unique<QXCS_YUV>(),
        std::make_unique<QXCS_XYZ_CCIR709>(), std::make_unique<QXCS_XYZ_CCIR601>(), std::make_unique<QXCS_XYZ_ITU>()};
    for (const auto &kind : kinds) {
        // Grey, black and white take the branches without a hue, and 0xff0080 the one where the
        // hue comes out negative and is wrapped.
        for (const quint32 color : {0xff8000u, 0x123456u, 0x808080u, 0x000000u, 0xffffffu, 0xff0080u}) {
            double r = 0, g = 0, b = 0;
            kind->SetColor(color);
            kind->ToRGB(r, g, b, kind->values.data());
            EXPECT_NEAR(r, color >> 16, 3) << kind->name.toStdString() << " " << std::hex << color;
            EXPECT_NEAR(g, color >> 8 & 255, 3) << kind->name.toStdString();
            EXPECT_NEAR(b, color & 255, 3) << kind->name.toStdString();
        }
        EXPECT_EQ(kind->ChannelCount(), kind->labels.size());
    }
}

TEST(ColorSpace, KnownColors)
{
    QXCS_HSB hsb;
    hsb.FromRGB(255, 0, 0);
    EXPECT_EQ(hsb.values, (std::vector<double>{0, 1, 1}));
    hsb.FromRGB(255, 0, 128);
    EXPECT_NEAR(hsb.values[0], 329.88, 0.01);
    hsb.FromRGB(90, 90, 90);
    // An exact comparison holds, since NoHue is assigned and not computed.
    EXPECT_EQ(hsb.values[0], CQXColorSpace::NoHue);
    QXCS_CMYK cmyk;
    cmyk.FromRGB(0, 0, 0);
    // Black is all k; the other three are 0 and not 255 each.
    EXPECT_EQ(cmyk.values, (std::vector<double>{0, 0, 0, 255}));
    QXCS_XYZ_ITU xyz;
    double r = 0, g = 0, b = 0;
    // Numbers that no colour has: the way back must clamp them.
    const double far[] = {1000, -500, 9000};
    xyz.ToRGB(r, g, b, far);
    EXPECT_TRUE(r >= 0 && r <= 255 && g >= 0 && b <= 255);
}

TEST(ZoomRatioArray, LadderAndNeighbours)
{
    CZoomRatioArray all;
    EXPECT_EQ(all.size(), 24);
    EXPECT_EQ(all.last(), smallestZoom);
    CZoomRatioArray usual;
    // With these limits the ladder has 22 steps instead of 24.
    usual.Build(8000000, 10000);
    EXPECT_EQ(usual.size(), 22);
    const struct
    {
        // A step on the ladder gets the steps beside it, and 700000, which lies between two, gets
        // both of them. At the top larger is the step itself, and beyond either end both answers
        // are that end.
        Zoom zoom, larger, smaller;
    } cases[] = {{1000000, 2000000, 666667},
                 {700000, 1000000, 666667},
                 {8000000, 8000000, 7000000},
                 {90000000, 8000000, 8000000},
                 {5, 10000, 10000}};
    for (const auto &[zoom, larger, smaller] : cases) {
        const auto near = usual.GetNeighbourRatios(zoom);
        EXPECT_EQ(near.larger, larger) << zoom;
        EXPECT_EQ(near.smaller, smaller) << zoom;
    }
}

} // namespace engine
