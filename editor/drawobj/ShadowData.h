#pragma once

#include "editor/drawobj/ObjectKinds.h"

class CArchive;

// The shadow of an object: its outline repeated at an offset, or thrown flat onto the floor.
struct CShadowData
{
    ShadowKind style = ShadowKind::None;
    quint32 brushStyle = 0;
    quint32 color = 0x646464; // 0x00BBGGRR
    quint32 hatch = 0;
    int transparency = 0;           // percent
    int offsetX = 59, offsetY = 59; // board units
    double angle = 40.0;            // of a cast shadow, degrees from upright
    double height = 50.0;           // of a cast shadow, percent of the object's; negative falls below it
    int blur = 0;                   // soft edge, percent; -1 is the hard, see-through shadow of old boards

    // The stored record. The blur is not part of it: objects keep that in their extension list.
    void Serialize(CArchive &ar);
    bool operator==(const CShadowData &) const = default;
};
