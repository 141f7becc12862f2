/*
 * Stores the dimension settings of a figure, followed by a counted list of its sides.
 */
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
    // One side takes 4 + 8 + 4 + 8 + 8 + 4 + 2 + 2 = 40 bytes.
    ar.Length<quint16>(sides, 40);
    for (CSideInfo &side : sides)
        side.Serialize(ar);
}
