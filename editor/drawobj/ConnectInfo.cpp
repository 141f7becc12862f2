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
    if (ar.IsStoring()) {
        ar << quint32(points.size());
        for (quint32 point : std::as_const(points))
            ar << point;
        return;
    }
    points.clear();
    const quint32 count = ar.Get<quint32>();
    if (!ar.CanHold(count, sizeof(quint32)))
        return;
    for (quint32 i = 0; i < count; ++i)
        points.append(ar.Get<quint32>());
}
