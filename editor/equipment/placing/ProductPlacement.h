#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/PointData.h"
#include "platform/DropInfo.h"
#include "platform/Result.h"

#include <QColor>

#include <vector>

class CDrawDoc;
class CDrawImage;
class CDrawObj;
class CDrawView;
class CImageGuideBox;

// How products come onto a plan: their marks where the user set them, their frames beside it, and lines between them.
// Nothing here takes an undo step.

inline constexpr int mostMarks = 99; // of one product at once

bool IsOnPlan(const CDrawImage &plan, QPoint at); // also when it is turned
Rect GetPlanRect(const CDrawImage &plan);

// The frame that shows the same product on a plan already: its marks become more.
CImageGuideBox *FindSameProductFrame(const CDrawImage &plan, const std::vector<CDropInfo> &products);

// The mark that the next product of a page gets. Numbers go on with the first that is free.
CEquipInfo MakeMark(const CDrawDoc &page, const CDrawImage *plan);
QColor PickMarkColor(const CDrawDoc &page, const CDrawImage *plan, int mark);
// Makes a mark smaller until those at some points do not touch each other. Points that are the same do not count.
void FitMarkSize(CEquipInfo &mark, const QList<QPoint> &points);

// One product with its marks: its frame, in a free place beside the plan. Quantity: pieces without a mark of their own
// stand in a row beside the first.
Result<CImageGuideBox *> PlaceProduct(CDrawImage &plan, const CDropInfo &product, const CPointDataList &marks,
                                      const QString &room, int quantity);
CImageGuideBox *PlaceMarkAlone(CDrawDoc &page, const CPointData &mark);

// Next to its plan, where its line is short and nothing else lies.
// Those that get another place themselves are in nobody's way. The distance to others is in tenths of a millimetre on
// A3.
void PlaceFrameNearMark(CImageGuideBox &frame, const CDrawImage &plan, const CDrawObjList &leaving = {},
                        int distance = 100);
// To so much of its usual width; pictures keep their shape.
void ResizeFrame(CImageGuideBox &frame, const QSizeF &usual, double factor);
bool IsFrameInTheWay(const CImageGuideBox &frame, const CDrawImage &plan); // of others, or of the plan
// Others make room for a new frame or set, unless a user has put them where they are; together they get smaller, as
// long as they can be read. False: there is no room on the page, and it covers as little as possible.
bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan);
// All products of a plan, as if they had just been placed.
void ArrangeLinkedFrames(const CDrawImage &plan);
CDrawObjList GetProductsOnPlan(const CDrawImage &plan); // frames and sets with their pictures
