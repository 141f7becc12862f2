#pragma once

#include "imaging/engine/State.h"

namespace engine {

// Layers that the picture brush has made and finds again by their parameters: one for each picture, and one for all
// shadows. A copy of one, or one with a name of the user's own, is a layer like any other.
inline constexpr QLatin1StringView brushLayerSet("____STIPPLODRAWLAYER____14176@875466");

inline bool takesShadows(const Layer &layer)
{
    return std::ranges::any_of(layer.params, [](const ParamSet &set) {
        return set.name == brushLayerSet && set.value(QStringLiteral("ShadowLayer"), 255).toInt() != 255;
    });
}

inline void leaveToUser(Layer &layer)
{
    layer.params.removeIf([](const ParamSet &set) { return set.name == brushLayerSet; });
}

} // namespace engine
