#pragma once

#include <QList>

class CArchive;

// The connection points of an object that connectors use.
struct CConnectInfo
{
    QList<quint32> points;

    bool AddUnique(quint32 point); // false: it was there
    void Serialize(CArchive &ar);
    bool operator==(const CConnectInfo &) const = default;
};
