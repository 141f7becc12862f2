#pragma once

#include <QColor>
#include <QList>

class CMultiDoc;

// The colours of fills, lines and texts on a board, the most frequent first: what colour popups offer beside the
// palette.
QList<QColor> UsedColors(const CMultiDoc &board);
