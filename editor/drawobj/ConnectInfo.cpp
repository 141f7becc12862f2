/*
 * Adds used connection points without duplicates, and reads or writes them as a length and one
 * number each.
 */
#include "editor/drawobj/ConnectInfo.h"

#include "platform/Archive.h"

bool CConnectInfo::AddUnique(quint32 point)
{
    if (points.contains(point))
        return false;
    points.append(point);
    return true;
}

void CConnectInfo::Serialize(CArchive &ar)
{
    ar.Length(points, sizeof(quint32));
    for (quint32 &point : points)
        ar.Field<quint32>(point);
}
