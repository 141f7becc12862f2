#include "editor/drawobj/MeasureInfo.h"

#include "platform/Archive.h"

void CSideInfo::Serialize(CArchive &ar)
{
    ar.Field<qint32>(showLength).Field<double>(givenLength).Field<qint32>(hasParallel);
    ar.Field<double>(parallelSideLength).Field<double>(parallelDistance).Field<qint32>(flag2);
    ar.Field<quint16>(distanceLineId).Field<quint16>(parallelLineId);
}

void CMeasureInfo::Serialize(CArchive &ar)
{
    ar.Field<qint32>(showDimensions).Field<float>(textOffset);
    textStyle.Serialize(ar);
    if (ar.IsStoring()) {
        ar << quint16(sides.size());
        for (CSideInfo &side : sides)
            side.Serialize(ar);
        return;
    }
    sides.clear();
    const quint16 count = ar.Get<quint16>();
    if (!ar.CanHold(count, 40))
        return;
    for (int i = 0; i < count; ++i)
        sides.emplaceBack().Serialize(ar);
}
