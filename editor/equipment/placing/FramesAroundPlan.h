#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/FrameGrid.h"

#include <QString>

#include <optional>

class CDrawImage;
class CImageGroup;
class CImageGuideBox;
class CMultiDoc;

// The frames of all products of a plan, laid out together.

// A new frame or set takes a free place. Only where there is none, others make room, unless a user has put them where
// they are; together they get smaller, as long as they can be read. False: it covers something, as little as possible.
bool MakeRoomFor(CImageGuideBox &added, const CDrawImage &plan);
// The set may stand in a row or in a column, whatever gives all of them more room.
bool MakeRoomFor(CImageGroup &set, const CDrawObjList &products, const CDrawImage &plan);
// Whose captions need more room than before, unless a user has put them where they are. No line runs behind them.
void MakeRoomForCaptions(const QList<CImageGuideBox *> &larger);
// Of all plans that have changed: what stood free beside them does so again.
void KeepFramesClear(const CMultiDoc &board);
QString NoRoomText();
// All products of a plan, as if they had just been placed; single ones on these sides only.
void ArrangeLinkedFrames(const CDrawImage &plan, std::optional<FreeSearch> only = {});
