/*
 * Converts between pixels and units of length by way of metres, using one table of how many of
 * each unit make a metre. Pixels pass through unchanged and need no resolution.
 */
#include "retouch/commands/LengthUnits.h"

namespace retouch {

namespace {

struct Unit
{
    const char16_t *name;
    double perMetre;
};
// Indexed by LengthUnit, so the order must be that of the enum. An inch is 2.54 cm, which makes
// 39.37 a metre, and 72 points each.
constexpr Unit units[lengthUnitCount] = {
    {u"pixel", 0}, {u"cm", 100},  {u"mm", 1000}, {u"inch", 100 / 2.54}, {u"point", 100 / 2.54 * 72},
    {u"尺", 3.3},  {u"尺", 2.64}, {u"Q", 4000},  {u"μｍ", 1'000'000}};

} // namespace

QString GetUnitName(LengthUnit unit)
{
    return QString::fromUtf16(units[int(unit)].name);
}

std::optional<LengthUnit> GetUnitFromName(const QString &name)
{
    for (int i = 0; i < lengthUnitCount; ++i)
        if (name == QStringView(units[i].name))
            return LengthUnit(i);
    return {};
}

// Negative values and NaN also become 0.
LengthValue::LengthValue(double resolution, double pixels)
    : dPixels(pixels), dResolution(resolution > 0 ? resolution : 0)
{}

// 300 pixels at 11811 a metre are 0.0254 m, or 1 inch.
double PixelsToUnit(const LengthValue &value, LengthUnit unit)
{
    if (unit == LengthUnit::Pixel)
        return value.dPixels;
    return value.dResolution > 0 ? value.dPixels / value.dResolution * units[int(unit)].perMetre : 0;
}

// Without a resolution every unit but pixels gives 0 pixels.
void UnitToPixels(LengthValue &value, LengthUnit unit, double amount)
{
    value.dPixels = unit == LengthUnit::Pixel ? amount : value.dResolution * amount / units[int(unit)].perMetre;
}

double UnitToPixels(double amount, double resolution, LengthUnit unit)
{
    LengthValue value(resolution);
    UnitToPixels(value, unit, amount);
    return value.dPixels;
}

} // namespace retouch
