#pragma once

#include "imaging/effects/Effect.h"

#include <QSize>
#include <QVariantMap>

#include <optional>

namespace effects {

// The looks that users choose in a dialog. The numbers are part of presets and of recorded work.
enum class FilterType {
    CPers = 1, // coloured pencil: photographs
    CPlan = 2, // and plans
    SPers = 3, // water colour
    Illust = 4,
    Monotn = 5,
    CPlan2 = 6,
    Sepia = 7,
    SPlan = 8,
    SPlan2 = 9,
    HSB = 10,
    Recoll = 11,
    Crton = 12, // these two only have values: no effect of pictures
    BrtCnt = 13,
    ClrBlc = 14,
    Oilify = 15,
    Tex = 16,
    Pict = 17,
    PhtFrm = 18,
    ComClr = 19,
    Sharp = 20,
    SoftFrame = 21, // a surface that lets the picture fade out towards its edges
};

// The values of an effect under the names that dialogs, presets and recorded actions give them. `source` is the size
// of the picture in its own pixels: those that say a place need it.
QVariantMap valuesOf(const CEffect &effect, QSize source);
// An effect with these values; what is missing keeps its default. Null for a type without an effect.
std::unique_ptr<CEffect> makeEffect(FilterType type, const QVariantMap &values, QSize source);

// What a dialog would change in this effect; none for those that only old boards hold.
std::optional<FilterType> typeOf(const CEffect &effect);
// Whether a picture carries only one of the two.
bool replaces(FilterType type, const CEffect &other);
// Puts an effect into a list: in the place of the one that it replaces, else behind the others. What is set in front of
// the photograph comes first. Nothing in place of an effect removes the present one.
void put(CEffectList &list, FilterType type, std::unique_ptr<CEffect> effect);

} // namespace effects
