#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/FreePosition.h"

#include <QString>

class CDrawImage;
class CImageGroup;
class CImageGuideBox;

// The frames of all products of a plan, laid out together.

// Others make room for a new frame or set, unless a user has put them where they are; together they get smaller, as
// long as they can be read. False: there is no room on the page, and it covers as little as possible.
bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan);
// The set may stand in a row or in a column, whatever gives all of them more room.
bool MakeRoomFor(CImageGroup &set, const CDrawObjList &products, const CDrawImage &plan);
QString NoRoomText();
// Where others got smaller to make room, a new one is no larger than they are.
void TakeSizeOfOthers(CImageGuideBox &frame, const CDrawImage &plan);
// All products of a plan, as if they had just been placed.
void ArrangeLinkedFrames(const CDrawImage &plan);
void ArrangeLinkedFrames(const CDrawImage &plan, FreeSearch sides); // single ones only there
