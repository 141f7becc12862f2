#pragma once

#include <QSizeF>

class CImageGuideBox;

// To so much of its usual width; pictures keep their shape.
void ResizeFrame(CImageGuideBox &frame, const QSizeF &usual, double factor);
// What shares a line below the picture finds room there below a small one, too: in smaller letters.
void FitCaptionType(CImageGuideBox &frame);
