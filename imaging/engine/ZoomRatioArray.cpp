/*
 * Fills the ladder of zoom ratios from largest to smallest and finds the steps around a zoom in
 * one pass.
 */
#include "imaging/engine/ZoomRatioArray.h"

namespace engine {

CZoomRatioArray::CZoomRatioArray()
    : QList{largestZoom, 16000000, 8000000, 7000000, 6000000, 5000000, 4000000, 3000000,
            2000000,     1000000,  666667,  500000,  333333,  250000,  166667,  125000,
            83333,       62500,    50000,   40000,   30000,   20000,   15000,   smallestZoom}
{}

CZoomRatioArray::Neighbours CZoomRatioArray::GetNeighbourRatios(Zoom zoom) const
{
    Neighbours near{first(), last()};
    for (const Zoom ratio : *this) {
        if (ratio > zoom)
            near.larger = ratio;
        if (ratio < zoom) {
            // In falling order the first smaller ratio is the nearest: 700000 ends here with
            // 666667, after 1000000 became the larger.
            near.smaller = ratio;
            break;
        }
    }
    return near;
}

} // namespace engine
