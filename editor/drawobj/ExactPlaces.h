#pragma once

#include "editor/drawobj/SerializeData.h"

#include <QList>
#include <QPointF>

// Boards hold points in whole places. Where some lie between these, the exact ones stand beside them.
void StoreExactPlaces(CSerializeDataList &list, const QList<QPointF> &places);
QList<QPointF> LoadExactPlaces(const CSerializeDataList &list, QList<QPointF> places);
