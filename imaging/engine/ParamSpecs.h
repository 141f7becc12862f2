/*
 * Builds ParamSpec rows from UTF-16 literals, with one inline function for each kind of parameter.
 * whole(), number(), flag(), choice() and text() fill the struct by position, so their braces must
 * follow the order of its fields; what is left out at the end keeps its default. font() and
 * color() take the row of text() or whole() and then set the one field that differs.
 */
#pragma once

#include "imaging/engine/Element.h"

namespace engine {

// Short ways to write the rows of parameter tables.
namespace spec {

inline ParamSpec whole(const char16_t *key, const char16_t *japanese, const char16_t *english, int value, int low,
                       int high, const char16_t *unit = u"")
{
    return {QString::fromUtf16(key),
            {QString::fromUtf16(japanese), QString::fromUtf16(english)},
            ParamType::Int32,
            value,
            double(low),
            double(high),
            {},
            false,
            QString::fromUtf16(unit)};
}
inline ParamSpec number(const char16_t *key, const char16_t *japanese, const char16_t *english, double value,
                        double low, double high, const char16_t *unit = u"", int decimals = 1)
{
    return {QString::fromUtf16(key),
            {QString::fromUtf16(japanese), QString::fromUtf16(english)},
            ParamType::Double,
            value,
            low,
            high,
            {},
            false,
            QString::fromUtf16(unit),
            decimals};
}
// Stored as an Int32 from 0 to 1; the true after the empty list of choices sets the row apart from
// one that whole() makes with the same limits.
inline ParamSpec flag(const char16_t *key, const char16_t *japanese, const char16_t *english, bool value)
{
    return {QString::fromUtf16(key),
            {QString::fromUtf16(japanese), QString::fromUtf16(english)},
            ParamType::Int32,
            int(value),
            0,
            1,
            {},
            true};
}
inline ParamSpec choice(const char16_t *key, const char16_t *japanese, const char16_t *english, int value,
                        QList<Caption> choices, int first = 0)
{
    // Values count from first, so three choices with first = 1 allow 1 to 3. The default is such a
    // number, not an index into the list.
    const double last = first + double(choices.size()) - 1;
    return {QString::fromUtf16(key), {QString::fromUtf16(japanese), QString::fromUtf16(english)},
            ParamType::Int32,        value,
            double(first),           last,
            std::move(choices)};
}
inline ParamSpec text(const char16_t *key, const char16_t *japanese, const char16_t *english,
                      const char16_t *value = u"")
{
    return {QString::fromUtf16(key),
            {QString::fromUtf16(japanese), QString::fromUtf16(english)},
            ParamType::Text,
            QString::fromUtf16(value)};
}

inline ParamSpec font(const char16_t *key, const char16_t *japanese, const char16_t *english, const char16_t *value)
{
    ParamSpec row = text(key, japanese, english, value);
    row.form = ParamForm::Font;
    return row;
}

inline ParamSpec color(const char16_t *key, const char16_t *japanese, const char16_t *english, const QColor &value)
{
    // rgb() carries the alpha in its top byte. Masked off, QColor(255, 128, 0) becomes 0xff8000
    // and stays within the limit; the transparency is lost.
    ParamSpec row = whole(key, japanese, english, int(value.rgb() & 0xffffff), 0, 0xffffff);
    row.isColor = true;
    return row;
}

} // namespace spec

} // namespace engine
