#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/FreePosition.h"

class CDrawDoc;
class CDrawImage;
class CImageGuideBox;

// Where there is room for a single frame on a page.

FreeSearch GetFrameSides(const CDrawDoc &page); // of a plan, where frames may stand

// What a new frame must not cover. Lines and marks on the plan do not count.
QList<Rect> FindOccupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                               const CDrawObjList &leaving);
// Of others or of the plan, or it doesn't lie on the paper. Those that get another place themselves are in nobody's way.
bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving = {});

// Next to its plan, where its line is short and nothing else lies.
void PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving = {});
