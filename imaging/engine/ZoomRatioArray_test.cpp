/*
 * Checks that the ladder ends at the zoom limits, and the neighbours of five zooms: on a step,
 * between two and beyond both ends.
 */
#include "imaging/engine/ZoomRatioArray.h"

#include <gtest/gtest.h>

namespace engine {

TEST(ZoomRatioArray, LadderAndNeighbours)
{
    const CZoomRatioArray ladder;
    EXPECT_EQ(ladder.first(), largestZoom);
    EXPECT_EQ(ladder.last(), smallestZoom);
    const struct
    {
        Zoom zoom, larger, smaller;
    } cases[] = {{1000000, 2000000, 666667},
                 {700000, 1000000, 666667},
                 {8000000, 16000000, 7000000},
                 {90000000, 32000000, 32000000},
                 {5, 10000, 10000}};
    for (const auto &[zoom, larger, smaller] : cases) {
        const auto near = ladder.GetNeighbourRatios(zoom);
        // The zoom is printed with a failure, since the loop hides which case it was.
        EXPECT_EQ(near.larger, larger) << zoom;
        EXPECT_EQ(near.smaller, smaller) << zoom;
    }
}

} // namespace engine
