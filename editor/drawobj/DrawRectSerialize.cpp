/*
 * Stores and loads figures defined by their rectangle, in one sequence of fields that serves both
 * directions. The order is fixed by the file format, and later versions only add fields; what the
 * record does not hold exactly travels in the extra data and is applied at the end of loading.
 */
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/PathRecord.h"
#include "editor/drawobj/StoredValues.h"

namespace {

const ArchiveClass<CDrawRect> registration("CDrawRect");

} // namespace

void CDrawRect::Serialize(CArchive &ar)
{
    CDrawObj::Serialize(ar);
    // Storing writes all fields, while loading skips those newer than the file: version 500 has
    // the callout but no arrow cuts.
    const auto since = [&](int first) { return ar.IsStoring() || ar.Version() >= first; };
    ShapeValues &v = m_values;
    SerializePlace(ar, v.corner);
    if (since(490)) {
        SerializePlace(ar, v.sectorStart);
        SerializePlace(ar, v.sectorEnd);
        ar.Field<quint16>(v.vertices);
        SerializePlace(ar, v.arrow);
        // Nothing in the file marks this path, so the kind must already be known from the base
        // record; otherwise the fields behind it would be read from the wrong place.
        if (HasFreeOutline())
            SerializePath(ar, m_free);
        ar.Field<double>(v.star).Field<double>(v.parallelogram).Field<double>(v.trapezoid).Field<double>(v.triangle);
    }
    if (since(500))
        SerializePlace(ar, v.callout);
    if (since(538))
        for (double &cut : v.arrowCuts)
            ar.Field<double>(cut);
    for (double *percent :
         {&v.star, &v.parallelogram, &v.trapezoid, &v.triangle, &v.arrowCuts[0], &v.arrowCuts[1], &v.arrowCuts[2]})
        LimitStored(*percent, 1000, 0);
    if (since(801))
        m_text.text.Serialize(ar);
    if (ar.IsLoading()) {
        LoadExactPath(ExtraData(), m_free);
        LoadExactSizes(ExtraData(), m_text.text);
        // Needs the text with its exact sizes, so it follows both loads above.
        m_text.TakeSizeFromText();
        SetKeepRatio(GetKind() == ObjectKind::RegularPolygon); // as when it was new
        OutlineChanged();
    }
}

void CDrawRect::StoreExtraData(CSerializeDataList &list) const
{
    CDrawObj::StoreExtraData(list);
    StoreExactPath(list, m_free);
    m_text.StoreExtraData(list);
}

void CDrawRect::LoadExtraData(const CSerializeDataList &list)
{
    CDrawObj::LoadExtraData(list);
    m_text.LoadExtraData(list);
}

void CDrawRect::ConvertOldUnits(double dpi)
{
    CDrawObj::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    // Of the shape values, only the corner is converted here.
    m_values.corner = {units(m_values.corner.width()), units(m_values.corner.height())};
    ConvertPath(m_free, units);
    OutlineChanged();
}
