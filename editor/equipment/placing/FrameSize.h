#pragma once

#include "editor/drawobj/DrawObjList.h"

#include <QSizeF>

class CImageGuideBox;

// To so much of its usual width; pictures keep their shape.
void ResizeFrame(CImageGuideBox &frame, const QSizeF &usual, double factor);
// What shares a line below the picture finds room there below a small one, too: in smaller letters.
void FitCaptionType(CImageGuideBox &frame);
// So many side by side, or fewer where the paper is not wide enough; 0: all of them, smaller if they need it.
void LayOutInRows(const CDrawObjList &frames, int paper, int gap, int inRow = 0);
