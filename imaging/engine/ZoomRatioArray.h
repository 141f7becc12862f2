#pragma once

#include "imaging/engine/Types.h"

#include <QList>

namespace engine {

inline constexpr Zoom smallestZoom = 10000, largestZoom = 32000000;

// The ladder that zooming in and out climbs, the largest ratio first.
class CZoomRatioArray : public QList<Zoom>
{
public:
    CZoomRatioArray();

    // The next steps around a zoom; beyond an end of the ladder that end stands for both.
    struct Neighbours
    {
        Zoom larger = 0, smaller = 0;
    };
    Neighbours GetNeighbourRatios(Zoom zoom) const;
};

} // namespace engine
