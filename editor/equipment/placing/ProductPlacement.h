#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/placing/PointData.h"
#include "platform/DropInfo.h"
#include "platform/Result.h"

#include <vector>

class CDrawDoc;
class CDrawImage;
class CImageGuideBox;

// How products come onto a plan: their marks where the user set them, their frames beside it, and lines between them.
// Nothing here takes an undo step.

inline constexpr int mostMarks = 99; // of one product at once

bool IsOnPlan(const CDrawImage &plan, QPoint at); // also when it is turned
Rect GetPlanRect(const CDrawImage &plan);         // as far as it lies on its page

const CDrawImage *FindPlanOf(const CImageGuideBox &frame);
// The frame that shows the same product on a plan already: its marks become more.
CImageGuideBox *FindSameProductFrame(const CDrawImage &plan, const std::vector<CDropInfo> &products);
CDrawObjList GetProductsOnPlan(const CDrawImage &plan);             // frames and sets with their pictures
QList<CImageGuideBox *> GetMovableProducts(const CDrawImage &plan); // those that have a line and are not locked

// One product with its marks. Its frame has no place yet: MakeRoomFor finds one. Quantity: pieces without a mark of
// their own stand in a row beside the first.
Result<CImageGuideBox *> PlaceProduct(CDrawImage &plan, const CDropInfo &product, const CPointDataList &marks,
                                      const QString &room, int quantity);
// A mark without a product. On a plan it belongs to the plan.
CImageGuideBox *PlaceMarkAlone(CDrawDoc &page, const CPointData &mark);
