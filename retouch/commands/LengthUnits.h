#pragma once

#include <QString>

#include <optional>

namespace retouch {

// In what lengths are shown and typed. Settings and recorded actions know the units by number and name.
enum class LengthUnit { Pixel, Centimetre, Millimetre, Inch, Point, Shaku, ClothShaku, Q, Micrometre };
constexpr int lengthUnitCount = 9;
constexpr int offeredUnitCount = 5; // pixel to point: what menus and the options offer

QString GetUnitName(LengthUnit unit);
std::optional<LengthUnit> GetUnitFromName(const QString &name); // both kinds of shaku have one name: the first is meant

// Pixels of an image with the resolution that makes lengths of them.
struct LengthValue
{
    explicit LengthValue(double resolution, double pixels = 0); // pixels a metre; none for what is no resolution
    double dPixels, dResolution;
};
double PixelsToUnit(const LengthValue &value, LengthUnit unit); // 0 without a resolution
void UnitToPixels(LengthValue &value, LengthUnit unit, double amount);
double UnitToPixels(double amount, double resolution, LengthUnit unit);

} // namespace retouch
