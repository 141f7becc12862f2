#pragma once

#include "platform/Rect.h"

#include <QList>

// Frames look calm in whole rows and columns. Of the places beside a plan there remain as many as there are marks, near
// them: outer rows and columns are left out until only one may be short.
struct WholeLines
{
    QList<Rect> places;
    double missing = 0; // so much of that one
};
WholeLines ChooseWholeLines(const Rect &plan, const QList<Rect> &places, const QList<QPoint> &marks);
int WayTo(const Rect &place, QPoint mark); // from its edge
