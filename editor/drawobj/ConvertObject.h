#pragma once

#include "editor/drawobj/DrawObj.h"

class CDrawPoly;
class CDrawRect;

// Turning objects into others that look the same.

// A figure whose points can be edited one by one. Null for sectors, arcs and outlines of less than three points.
std::unique_ptr<CDrawPoly> ConvertToPolygon(const CDrawRect &shape, CDrawDoc *document);

// Puts an object in another's place: the same layer, group and selection, known to all others by the same id. The old
// one is gone afterwards.
CDrawObj *ReplaceObject(CDrawObj &old, std::unique_ptr<CDrawObj> replacement, EditHost *view);
