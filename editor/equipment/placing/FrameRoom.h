#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/FrameGrid.h"

class CDrawDoc;
struct PlanGround;
class CDrawImage;
class CImageGuideBox;

// Where there is room for one frame or set beside a plan.

FreeSearch GetFrameSides(const CDrawDoc &page); // of a plan, where frames may stand

// What a new frame must not cover. Lines and marks on the plan do not count.
QList<Rect> FindOccupiedPlaces(const CDrawDoc &page, const CDrawImage &plan, const CDrawObj *except,
                               const CDrawObjList &leaving);
// Of others or of the plan, or it doesn't lie on the paper. Those that get another place themselves are in nobody's
// way.
bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving = {});
// Those that were in nobody's way before their plan changed, which lay there.
QList<CImageGuideBox *> FindFreeBefore(const QList<CImageGuideBox *> &frames, const CDrawImage &plan,
                                       const PlanGround &former);

// In line with what stands there, where its line is short and disturbs no other; neighbours may move a little. False:
// it covers something.
bool PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, FreeSearch sides,
                        const CDrawObjList &leaving = {});
