#pragma once

#include "editor/drawobj/DrawContext.h"
#include "platform/Metafile.h"
#include "platform/Rect.h"
#include "platform/Result.h"

#include <QImage>
#include <QSize>

class CDrawDoc;
class CDrawObj;
class CDrawObjList;

struct PageOptions
{
    // Screen: with the grid and empty template fields. Others: as printed.
    DrawContext::Purpose purpose = DrawContext::Purpose::Screen;
    bool fullQuality = true;
    double pictureFineness = 1;     // see DrawContext
    PicturesAhead *ahead = nullptr; // likewise
    bool background = true;
    bool master = true; // the master page behind
    bool oleObjects = true;
    const CDrawObjList *objects = nullptr; // only these, which need not lie on the page
    Rect clip;                             // in 0.1 mm; empty = everything
};

// Draws a page with all that lies behind it, back to front, in units of 0.1 mm from the page's corner: the painter's
// transformation decides about place and zoom. Vector targets get vectors. Never draws handles or guide lines.
void paintPage(QPainter &painter, const CDrawDoc &page, const PageOptions &options = {});

// A page as a picture. Above 16,384 pixels a side the resolution is lowered; the picture tells its own.
Result<QImage> renderPage(const CDrawDoc &page, double dpi,
                          DrawContext::Purpose purpose = DrawContext::Purpose::Export);
// The page in the middle of a picture of fixed size, proportions kept, white around it.
Result<QImage> renderPageInto(const CDrawDoc &page, QSize size,
                              DrawContext::Purpose purpose = DrawContext::Purpose::Thumbnail);
// The objects of the page itself that are drawn for a purpose, such as exports that write each of them.
CDrawObjList GetShownObjects(const CDrawDoc &page, DrawContext::Purpose purpose = DrawContext::Purpose::Slides);
// Only these objects, as vectors in the size that they have on paper.
Metafile RecordObjects(const CDrawDoc &page, const CDrawObjList &objects);
// What lies under an object, as far as its outline reaches.
Result<QImage> RenderUnder(const CDrawObj &object, QSize size);
// Only these objects, filling a white picture of fixed size with a narrow margin.
Result<QImage> CreatePageBitmap(const CDrawDoc &page, const CDrawObjList &objects, QSize size);
