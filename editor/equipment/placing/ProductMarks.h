#pragma once

#include "editor/frames/EquipInfo.h"

#include <QList>
#include <QPoint>

class CDrawDoc;
class CDrawImage;

// The mark that the next product of a page gets. Numbers go on with the first that is free.
CEquipInfo MakeMark(const CDrawDoc &page, const CDrawImage *plan);
// Makes a mark smaller until those at some points do not touch each other. Points that are the same do not count.
void FitMarkSize(CEquipInfo &mark, const QList<QPoint> &points);
