/*
 * Checks the list of scales, the stepping, and how a fitted picture follows its window.
 */
#include "album/view/PictureCanvas.h"

#include <gtest/gtest.h>

using album::ZoomLadder;

TEST(ZoomLadder, StepsFromTheScaleThatFitsToTheNextFixedOne)
{
    ZoomLadder ladder;
    // The width decides, as 370 / 1000 = 0.37 is less than 370 / 500 = 0.74. No step has this
    // value, so it joins the 26 fixed ones.
    ladder.SetRects({370, 370}, {1000, 500});
    EXPECT_EQ(ladder.GetCount(), 27);
    ladder.SetScale(ladder.GetFitScale());
    EXPECT_DOUBLE_EQ(ladder.GetScale(), 0.37);
    EXPECT_TRUE(ladder.ZoomIn());
    EXPECT_DOUBLE_EQ(ladder.GetScale(), 0.5);
    ladder.SetScale(0.01);
    EXPECT_FALSE(ladder.ZoomOut());
    ladder.SetScale(16);
    EXPECT_FALSE(ladder.ZoomIn());
}

TEST(ZoomLadder, AFittingScaleThatIsAStepStandsOnce)
{
    ZoomLadder ladder;
    // The smaller of 0.5 and 1.8 is the step 1/2, which stands at index 13, so nothing is
    // inserted.
    ladder.SetRects({500, 900}, {1000, 500});
    EXPECT_EQ(ladder.GetCount(), 26);
    EXPECT_EQ(ladder.FindFitIndex(), 13);
    EXPECT_EQ(ladder.GetScaleAt(26), 0);
}

// The first picture of a window arrives before that has its size.
TEST(ZoomLadder, SmallPicturesStaySharpWhenTheWindowGrows)
{
    ZoomLadder ladder;
    // The fit goes from 0.5 to 4, but a scale that was not above 1 stops at 1.
    for (const double window : {50., 400.}) {
        ladder.SetRects({window, window}, {100, 100});
        if (window < 100)
            ladder.SetScale(ladder.GetFitScale());
    }
    EXPECT_DOUBLE_EQ(ladder.GetScale(), 1);
    ladder.SetScale(ladder.GetFitScale());
    ladder.SetRects({500, 500}, {100, 100});
    EXPECT_DOUBLE_EQ(ladder.GetScale(), 5);
}
