#pragma once

#include <QLineF>
#include <QList>
#include <QPainterPath>
#include <QSet>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;
class CHousingObj;

QList<CHousingObj *> OpeningsOf(const CHousingObj &wall); // its doors and windows
// In which a door or window stands; NoObject for all else.
quint16 WallOf(CDrawObj &object, const CDrawObjList &objects);
QList<QLineF> SidesOf(const QPainterPath &line);

bool LiesOn(const CDrawObj &object, QPointF at); // on a side, where it would be measured

// The thickness of a wall reaches to this point.
bool IsInWall(const QLineF &side, double thickness, QPointF at);

// Where the middle of a door comes on a side of a wall: it keeps its width and ends at the corners, which belong to the
// next walls, too. One that is wider than the side stands in its middle, until somebody makes the wall longer.
double PlaceInSide(double middle, double width, double length, double thickness);

// Whichever way a wall was changed, its doors and windows come along; whichever way a door was changed, it stands in
// its wall; and measured points stay on what they measure, be it a wall, a door or a cupboard. before: the objects of
// the page when the change began. While that goes on, doors that are moved themselves are not yet brought into a wall.
// moved: the ids of what was away from its place; some come back.
void FollowWalls(const CDrawObjList &before, const CDrawDoc &page, QSet<quint16> &moved, bool finished);
