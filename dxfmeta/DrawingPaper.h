#pragma once

#include "dxfmeta/DrawingFile.h"

#include <QTransform>

namespace dxf {

// What the entities of a drawing tell about it.
struct DrawnContent
{
    QRectF extents = {};
    double edge = 0;           // room around them, in mm, for the outer halves of the lines that lie on them
    double largestText = 0;    // its height; 0: none
    bool isPaperSpace = false; // nothing but a printed sheet was drawn
};

// Which part of a drawing is on the paper, how large, and where.
struct DrawingPaper
{
    QSizeF size;           // mm
    double unitsPerMm = 1; // of the drawing
    double scale = 1;      // lengths of what was drawn on one of the paper
    double pointSize = 0;  // half the size of point marks, 0.01 mm
    QTransform toPaper;    // from the drawing to 0.01 mm from the upper left corner
};

// What the paper shows: the stated extents, unless they are wrong.
QRectF ExtentsOf(const HeaderVariables &header, const QRectF &measured);

DrawingPaper SetUpPaperAndScale(const HeaderVariables &header, const DrawnContent &content, const DxfOptions &options);

} // namespace dxf
