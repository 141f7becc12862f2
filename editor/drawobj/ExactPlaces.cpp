/*
 * Keeps exact coordinates and letter sizes in tagged blocks beside the rounded values of a record.
 * A block gets content only if rounding would lose something. Its entries have no keys and are
 * matched by order alone, and on loading each one counts only while it still agrees with its
 * rounded partner.
 */
#include "editor/drawobj/ExactPlaces.h"

#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "imaging/text/GlyphText.h"

static double stored(double at)
{
    constexpr double steps = 1 << 20; // sums of these are exact: saving again changes nothing
    // 0.1 becomes 104858 / 1048576, for example.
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
    // A pair takes 16 bytes. Where the block is missing or ends early, the remaining places stay
    // as they came.
    for (qsizetype i = 0; i < places.size() && ar.CanHold(1, 16); ++i) {
        const double x = ar.Get<double>(), y = ar.Get<double>();
        // Rounding moves a value by half a unit at most, and the rest is slack: 10.4 fits 10, but
        // not 12.
        const auto isRounded = [](double at, double exact) { return std::abs(at - exact) < 0.501; };
        if (isRounded(places[i].x(), x) && isRounded(places[i].y(), y)) // else another program has moved it
            places[i] = {x, y};
    }
    return places;
}

void StoreExactSizes(CSerializeDataList &list, const CGlyphText &text)
{
    const auto isWhole = [](const CCharData &c) { return std::abs(c.m_size - qRound(c.m_size)) < 0.001; };
    list.SetSerializeData(StoredTag::ExactSizes,
                          std::ranges::all_of(text.Chars(), isWhole) ? QByteArray() : Archived([&](CArchive &ar) {
                              for (const CCharData &c : text.Chars())
                                  ar << c.m_size;
                          }));
}

void LoadExactSizes(const CSerializeDataList &list, CGlyphText &text)
{
    const QByteArray *exact = list.FindSerializeData(StoredTag::ExactSizes);
    if (!exact)
        return;
    CArchive ar(*exact);
    QList<double> sizes;
    for (const CCharData &c : text.Chars()) {
        // Each letter must add one size, or the list would shift against the text; a missing entry
        // reads as 0 and falls back to the letter's own. An exact 10.5 is taken beside 11, but not
        // beside 14.
        const double size = ar.CanHold(1, 8) ? ar.Get<double>() : 0;
        sizes += size > 0 && std::abs(size - c.m_size) <= 1 ? size : c.m_size; // else another program has changed it
    }
    text.SetSizes(sizes);
}
