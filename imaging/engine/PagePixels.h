#pragma once

#include "imaging/engine/Pixels.h"
#include "imaging/filters/Resample.h"

namespace engine {

// Work on the pixels of a page that needs no document, so that any thread can do it on a page of its own.

// The pixels of a part of a layer as tools see them: its own, or colours where the page has a palette.
QImage visiblePixels(const Page &page, const Layer &layer, const QRect &part);

// Mixes new pixels of a part of a layer into old ones, as the selection, the active channels and the kind of page
// allow; colours for an indexed page become the nearest of its palette. False when nothing of the part is selected.
bool mixPart(const Page &page, const Layer &layer, const QRect &part, QImage now, bool selectedOnly, uchar *old,
             qsizetype stride, pixels::Opacity opacity = pixels::Opacity::Covers);

// The same for an area, part by part on several cores. False when progress stopped it half-way.
bool changePixels(const Page &page, Layer &layer, const QRect &area, bool selectedOnly,
                  const std::function<QImage(const QRect &part)> &make, const Progress &progress = {},
                  pixels::Opacity opacity = pixels::Opacity::Covers);

void cover(Layer &layer, const QRect &area);           // another part of the page, with every pixel where it shows
void showOnly(QImage &picture, const QImage &amounts); // each pixel as much as its grey says: 255 = as it is
void overwrite(const Page &page, Layer &layer, QPoint at, const QImage &bitmap);
void blendOver(const Page &page, Layer &layer, QPoint at, const QImage &bitmap);
void clearSelected(const Page &page, Layer &layer, const QRect &area); // but what its mask hides

// Copies of the selected amounts of an area of a page: 255 = selected. Null when everything is.
QImage selectedArea(const Page &page, const QRect &area);
void dropEmptySelection(Page &page);

bool isWithinReach(const Guide &guide); // files and recorded actions may have any number

// A part of a mask, which goes on beyond its edges as it is there: layers and their masks may reach beyond the page.
QImage continuedMask(const Layer &mask, const QRect &area);
// Before a layer or its mask is moved without the other: what is hidden beside the part that shows stays hidden.
void spreadMask(const Page &page, Layer &mask, const QRect &area);
// Before both are resampled: the mask covers its layer, and just beyond it goes on as it is at the layer's edge. Else
// the edge of a hidden photograph shines through, and what was painted around it loses some.
void continueMask(Layer &mask, const QRect &layer, int rim);
// The part of the page that a layer's mask hides when it lies there through a transform. Alone, it goes on beyond its
// edges as it is there.
QImage turnedMask(const Layer &mask, const QTransform &onPage, const QRect &target, Sampling sampling,
                  bool alone = false);

std::shared_ptr<const Floating> floatingOf(LayerId id, LayerId owner, const Tiles &pixels, QPoint offset);
void blendFloating(Page &page, const Floating &floating, Layer &owner, QPoint offset = {});
void settleFloating(Page &page, QPoint offset = {}); // what floats becomes part of its owner
PageSnapshot settledPage(const Page &page);          // with all that floats where it will lie
void dropFloatingOf(Page &page, LayerId owner);      // what floats over it goes, and what was selected stays there
QRect drawnArea(const Layer &layer);                 // on its page, all that is not transparent

// Takes a text along with its layer: when it is written anew, it lies and looks as before.
void moveText(Layer &layer, const QTransform &onPage);
void keepTextSize(Layer &layer, double oldPxPerMeter, double pxPerMeter);

// Layers put together, as the page shows them. The numbers are those of layers, in ascending order; the lowest stays.
void mergeLayers(Page &page, const QList<int> &numbers, const Progress &progress = {});
// All visible layers as one of the given id: opaque on the page's colour, or as transparent as they were.
void flattenPage(Page &page, LayerId id, bool keepTransparency, const Progress &progress = {});

} // namespace engine
