#pragma once

#include "editor/drawobj/SerializeData.h"

#include <QList>
#include <QPointF>

class CGlyphText;

// Boards hold points in whole places. Where some lie between these, the exact ones stand beside them.
void StoreExactPlaces(CSerializeDataList &list, const QList<QPointF> &places);
QList<QPointF> LoadExactPlaces(const CSerializeDataList &list, QList<QPointF> places);

// The same for the sizes of letters.
void StoreExactSizes(CSerializeDataList &list, const CGlyphText &text);
void LoadExactSizes(const CSerializeDataList &list, CGlyphText &text);
