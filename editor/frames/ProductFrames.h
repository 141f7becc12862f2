#pragma once

#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"
#include "platform/DropInfo.h"
#include "platform/Result.h"

class CProfileInfo;

// Frames that stand for products: which objects they are, how they come onto a page, and in which order they count.

bool IsImageFrame(const CDrawObj *object); // holds a picture of its own: no group, drawing or text
bool IsEquipImageFrame(const CDrawObj *object);
bool IsEquipImageGroup(const CDrawObj *object);
bool IsEquipObject(const CDrawObj *object);
// The set that an object is in, or null. It has one line for all its products; other groups leave them theirs.
const CDrawObj *FindSetOf(const CDrawObj *object);
// The frame of a product that has come onto a plan; null for everything else, marks without a product too.
CImageGuideBox *PlacedProduct(CDrawObj *object);
inline const CImageGuideBox *PlacedProduct(const CDrawObj *object)
{
    return PlacedProduct(const_cast<CDrawObj *>(object));
}
bool IsSoldInSet(const CDrawObj *object); // its album knows how many of it belong to one set
// A picture or drawing that is no product itself: products get their marks on it.
bool IsPlan(const CDrawObj *object);
CDrawObj *PlanIn(CDrawObj *object); // it itself, or the only one in a group

// The records of a drag, one for each item. Values are as people read them, also when albums put the number of their
// kind in front.
std::vector<CDropInfo> SplitDropRecords(const QString &text);
// It says more than which file: a part number, a name, a price ...
bool IsProductRecord(const CDropInfo &drop);

// A frame with the picture and the data of a record, as large as the settings say and its middle at a point. It is not
// on the page yet, and has no captions before it is: AddProductFrame does both.
Result<std::unique_ptr<CImageGuideBox>> MakeProductFrame(CDrawDoc &page, const CDropInfo &drop, QPoint centre,
                                                         FrameKind kind = FrameKind::Plain);
CImageGuideBox *AddProductFrame(CDrawDoc &page, std::unique_ptr<CImageGuideBox> frame);

const CProfileInfo &OptionsOf(const CDrawDoc &page); // of its board; without one, those that the program came with
// Lengths and letters of frames are made for A3: on smaller paper they are that much smaller, as long as the settings
// are those that the program came with.
double GetFrameScale(const CDrawDoc &page);
double GetFrameScale(const CProfileInfo &options, QSize paper); // mm

// For a mark that is a number: the first from there on that no product of the page has.
int FindFreeMark(const CDrawDoc &page, int mark);
// Two different products of a page never share a number, unless they are in one set: these have come there, or left a
// set and have their own numbers again.
void NumberMarks(const CDrawDoc &page, const CDrawObjList &products);

// It was placed on a plan, or knows a part number or a price, be it in words.
bool HasProduct(const CImageBalloon &frame);
// The frames of a page that stand for a product; those of one group follow one another.
CDrawObjList CollectProductObjects(const CDrawDoc &page);
