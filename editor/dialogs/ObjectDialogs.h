#pragma once

#include <QPoint>

class CDrawObj;
class CDrawView;

// The dialogs that only one kind of object has: the figure of a registered shape, the thickness of a wall, the distance
// of a line parallel to the side of a dimensioned polygon. False when the user changed nothing.
bool EditObjectSpecially(CDrawView &view, CDrawObj &object, QPoint at);
