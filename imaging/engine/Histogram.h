#pragma once

#include "imaging/engine/ImageManager.h"

namespace engine {

// How often each level occurs in a page or layer. A value that a worker can make from a snapshot.
struct Histogram
{
    int channels = 0;   // 1, or 4: luminance, red, green, blue
    int cacheLevel = 1; // the reduced picture that was counted; 1 = every pixel
    QRect area;
    std::array<std::array<quint64, 256>, 4> levels{};

    quint64 sum(int channel) const;
    quint64 maxFreq(int channel) const;
    double mean(int channel) const;
    double deviation(int channel) const;
    int median(int channel) const;
    std::pair<int, int> occupied(int channel) const; // lowest and highest level that occurs
};

// With useCache the smallest reduced picture that still has 256,000 pixels is counted. With a selection only what is
// at least half selected counts.
Result<Histogram> pageHistogram(ViewCache &cache, const Page &page, bool useCache, const Progress &progress = {});
Result<Histogram> layerHistogram(ViewCache &cache, const Page &page, const Layer &layer, bool useCache,
                                 const Progress &progress = {});

// The smallest rectangle at any angle around white pixels.
std::array<QPoint, 4> enclosingRectangle(const QImage &white);

} // namespace engine
