#pragma once

#include "editor/drawobj/DrawObj.h"

struct ConnectionPoint
{
    CDrawObj *object = nullptr;
    int index = 0;
    QPoint at;
};

// The nearest connection point around a place; no object when there is none. A connector does not join itself.
ConnectionPoint FindConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj *exclude = nullptr);
// Where an end that is dropped there comes to lie.
QPoint SnapToConnectionPoint(const CDrawDoc &page, QPoint near, const CDrawObj &connector);
// All connectors of a page lead to where the objects that they join lie now.
void FollowObjects(const CDrawDoc &page);
