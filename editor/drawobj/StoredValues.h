#pragma once

#include "platform/Archive.h"
#include "platform/Rect.h"

#include <QPoint>

#include <cmath>

constexpr int FarthestPlace = 10'000'000; // 0.1 mm, a kilometre from the page's corner
constexpr int LargestPointSize = 0x7FFF;

// A calculated place or length as a whole number, held where sums and differences of several still fit.
inline int ToWhole(double value)
{
    constexpr double most = 50.0 * FarthestPlace;
    return std::isnan(value) ? 0 : qRound(std::clamp(value, -most, most));
}

inline QPoint ToPlace(QPointF place)
{
    return {ToWhole(place.x()), ToWhole(place.y())};
}

// Values of stored objects, in both directions. Reading brings them to where objects can lie: only damaged boards hold
// others, and nothing later has to expect sums that no number holds.

inline void SerializePlace(CArchive &ar, int &at)
{
    ar.Field<qint32>(at);
    if (ar.IsLoading())
        at = std::clamp(at, -FarthestPlace, FarthestPlace);
}

inline void SerializePlace(CArchive &ar, QPoint &p)
{
    SerializePlace(ar, p.rx());
    SerializePlace(ar, p.ry());
}

inline void SerializePlace(CArchive &ar, QPointF &p)
{
    QPoint whole = ToPlace(p);
    SerializePlace(ar, whole);
    if (ar.IsLoading())
        p = whole;
}

inline void SerializePlace(CArchive &ar, QSize &size)
{
    SerializePlace(ar, size.rwidth());
    SerializePlace(ar, size.rheight());
}

inline void SerializePlace(CArchive &ar, Rect &r)
{
    for (int *side : {&r.left, &r.top, &r.right, &r.bottom})
        SerializePlace(ar, *side);
}

// A number beyond the limit, or none at all, takes another value.
inline void LimitStored(double &value, double most, double otherwise)
{
    if (!(std::abs(value) <= most))
        value = otherwise;
}

inline void LimitStored(int &value, int most, int otherwise)
{
    if (value < -most || value > most)
        value = otherwise;
}
