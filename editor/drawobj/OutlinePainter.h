#pragma once

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/ObjectStyle.h"
#include "platform/Rect.h"

#include <QPainterPath>

// An outline with what is needed to paint it in an object's style.
struct OutlineLook
{
    const ObjectStyle &style;
    const QPainterPath &outline; // as it lies on the page
    Rect box;                    // spanned by gradations and textures, before it is turned
    QTransform turn;             // of the box
    bool open = false;           // a line: no fill, and ends that may carry heads
    bool roundShadow = true;     // soft shadows of this figure get rounded corners
};

// Shadow, fill, line and line ends, in this order. Vector targets get vectors.
void PaintOutline(DrawContext &context, const OutlineLook &look);

// Its parts, for objects that paint something between them.
void DrawShadow(DrawContext &context, const OutlineLook &look);
void PaintFill(DrawContext &context, const OutlineLook &look);
void DrawOutlineStroke(DrawContext &context, const OutlineLook &look);

// From the things on the page to the shadow that they throw. bottom: of all of them together.
QTransform ShadowTransform(const CShadowData &shadow, double bottom);

// The head at the end of a line that comes from a point; empty for none.
QPainterPath MakeLineEndPath(QPointF from, QPointF end, const LineEnd &head, double lineWidth);
// How far the heads of a line reach beside it.
double LineEndExtent(const ObjectStyle &style);
