#pragma once

#include <QList>
#include <QRectF>

class CArchive;
class CDrawDoc;
class CDrawImage;

// How the linked plans of a page are arranged by themselves. The numbers are those of files.
enum class ImageLayoutStyle { None, OneFloor, TwoFloors, ThreeFloorsBeside, ThreeFloorsBelow, Elevations };

struct ImageLayoutSettings
{
    ImageLayoutStyle style = ImageLayoutStyle::None;
    double left = 0, top = 0, right = 0, bottom = 0; // mm
    int gapX = 0, gapY = 0;                          // mm

    void Serialize(CArchive &ar);
    bool operator==(const ImageLayoutSettings &) const = default;
};

// Linked pictures that have a drawing scale, in the order of the page.
QList<CDrawImage *> CollectLayoutImages(const CDrawDoc &page);
// Whether one of them leaves the area, or two lie on each other.
bool NeedsImageLayout(const ImageLayoutSettings &settings, const CDrawDoc &page);

enum class ImageLayoutResult {
    NothingToDo = -1,
    WrongCount = 0, // the style is for another number of plans
    Done = 1,
    NeverFits = 2, // the plans are smaller now: take the change back
};
// Makes the plans smaller, all by the same steps of scale, until they fit into the area, arranges them by their anchors
// and centres them there.
ImageLayoutResult RunImageLayout(const ImageLayoutSettings &settings, CDrawDoc &page);
