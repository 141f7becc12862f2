#include "editor/drawobj/ExactPlaces.h"

#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"

static double stored(double at)
{
    constexpr double steps = 1 << 20; // sums of these are exact: saving again changes nothing
    return std::round(at * steps) / steps;
}

void StoreExactPlaces(CSerializeDataList &list, const QList<QPointF> &places)
{
    const bool whole = std::ranges::all_of(places, [](QPointF p) { return p == ToPlace(p); });
    list.SetSerializeData(StoredTag::ExactPlaces, whole ? QByteArray() : Archived([&](CArchive &ar) {
                              for (const QPointF &p : places)
                                  ar << stored(p.x()) << stored(p.y());
                          }));
}

QList<QPointF> LoadExactPlaces(const CSerializeDataList &list, QList<QPointF> places)
{
    const QByteArray *exact = list.FindSerializeData(StoredTag::ExactPlaces);
    CArchive ar(exact ? *exact : QByteArray());
    for (qsizetype i = 0; i < places.size() && ar.CanHold(1, 16); ++i) {
        const double x = ar.Get<double>(), y = ar.Get<double>();
        const auto isRounded = [](double at, double exact) { return std::abs(at - exact) < 0.501; };
        if (isRounded(places[i].x(), x) && isRounded(places[i].y(), y)) // else another program has moved it
            places[i] = {x, y};
    }
    return places;
}
