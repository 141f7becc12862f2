#pragma once

#include "editor/drawobj/DrawObj.h"

// The outline on the page, with what it was made from: any change of that makes a new one.
struct CDrawObj::Outline
{
    Rect position;
    QRectF exactPlace;
    double angle, slantX, slantY;
    Mirrors mirrors;
    ObjectKind kind;
    QPainterPath path;
    QRectF bounds;
};
