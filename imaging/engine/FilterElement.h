#pragma once

#include "imaging/engine/Element.h"

namespace engine {

struct FilterSource
{
    const Tiles &pixels; // the whole layer or mask
    QRect area;          // the part that will change
    QColor paint = Qt::black;
    Progress progress = {};
    double scale = 1;                       // below 1 on a smaller copy of the page: lengths in pixels shrink with it
    const FilterSource *fullSize = nullptr; // what a smaller copy was made of, for filters that measure the picture
};

// A filter with its parameters, ready to run. It makes a part of the layer from that part with `reach` more pixels at
// each side, as far as the layer goes; around's first pixel lies at `at` on the layer. Runs on several cores at once.
struct FilterJob
{
    static constexpr int Everywhere = -1; // needs the whole layer
    int reach = 0;
    std::function<QImage(QImage around, QPoint at)> run;
    // Set when every pixel depends on itself alone and keeps its opacity: the same work on the spot.
    std::function<void(QImage &pixels)> inPlace = {};
};

enum class FilterDepth { Any, Color, ColorOf8Bits };

struct FilterElement : Element
{
    std::function<Result<FilterJob>(const ParamValues &values, const FilterSource &source)> prepare;
    FilterDepth works = FilterDepth::Any;
    bool shrinks = false;                                 // looks the same on a smaller copy
    std::function<int(const ParamValues &values)> spread; // how far beyond the edges of what was pasted or moved
};

// Whether a filter can work on a layer: 2100, 2101, 2107 or 2110 if not.
Result<> canFilter(const FilterElement &filter, const Page &page, const Layer &layer);
// Gives a layer more of its page, where a filter can spread.
void makeRoom(const Page &page, Layer &layer, int by);
// The part of a layer that a filter changes.
QRect filteredArea(const Page &page, const Layer &layer);
// The new pixels of a part.
QImage filteredPart(const FilterJob &job, const Tiles &pixels, const QRect &part);

// Runs a filter over an area of a layer of a page, as its selection and channels allow. False when it was stopped.
bool runFilter(const FilterJob &job, const Page &page, Layer &layer, const QRect &area, const Progress &progress = {});

class CQXImageManager;
// Runs a filter on a layer, a mask, or where the selection lies on it. Nothing has changed when it fails.
Result<> applyFilter(CQXImageManager &images, const FilterElement &filter, const ParamSet &params, LayerId target,
                     const Progress &progress = {});

} // namespace engine
