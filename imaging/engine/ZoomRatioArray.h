#pragma once

#include "imaging/engine/Types.h"

#include <QList>

namespace engine {

// The ladder that zooming in and out climbs, the largest ratio first.
class CZoomRatioArray : public QList<Zoom>
{
public:
    CZoomRatioArray() { Build(32000000, 1); }
    void Build(Zoom maximum, Zoom minimum);

    // The next steps around a zoom; beyond an end of the ladder that end stands for both.
    struct Neighbours
    {
        Zoom larger = 0, smaller = 0;
    };
    Neighbours GetNeighbourRatios(Zoom zoom) const;
};

} // namespace engine
