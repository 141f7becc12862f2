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
Result<Histogram> layerHistogram(ViewCache &cache, const Page &page, const Layer &layer, const QRect &area,
                                 bool useCache, const Progress &progress = {});

// The smallest rectangle at any angle around white pixels.
std::array<QPoint, 4> enclosingRectangle(const QImage &white, QPoint at = {});

// Keeps histograms under ids for those who ask in several steps.
class CQXImageProcessor
{
public:
    explicit CQXImageProcessor(CQXImageManager &images) : m_images(images) {}

    Result<HistogramId> IP_CreatePageHistogram(PageId page, bool useCache, const Progress &progress = {});
    Result<HistogramId> IP_CreateLayerHistogram(LayerId layer, const QRect &area, bool useCache,
                                                const Progress &progress = {});
    void IP_DeleteHistogram(HistogramId histogram) { m_histograms.erase(histogram); }

    struct Info
    {
        int channels = 0, levels = 256, cacheLevel = 1;
        QRect area;
    };
    Info IP_GetHistogramInfo(HistogramId histogram) const;
    QList<quint64> IP_GetHistogramData(HistogramId histogram, int channel) const;
    QList<quint64> IP_GetHistogramData1(HistogramId histogram, int channel) const
    {
        return IP_GetHistogramData(histogram, channel);
    }
    QList<quint64> IP_GetHistogramData2(HistogramId histogram, int channel) const
    {
        return IP_GetHistogramData(histogram, channel);
    }
    quint64 IP_GetHistogramMaxFreq(HistogramId histogram, int channel) const { return at(histogram).maxFreq(channel); }
    quint64 IP_GetHistogramSum(HistogramId histogram, int channel) const { return at(histogram).sum(channel); }
    double IP_GetHistogramMean(HistogramId histogram, int channel) const { return at(histogram).mean(channel); }
    double IP_GetHistogramSD(HistogramId histogram, int channel) const { return at(histogram).deviation(channel); }
    int IP_GetHistogramMedian(HistogramId histogram, int channel) const { return at(histogram).median(channel); }
    std::pair<int, int> IP_GetHistogramStatistic(HistogramId histogram, int channel) const
    {
        return at(histogram).occupied(channel);
    }

    std::array<QPoint, 4> IP_GetMaskEnclosedQuadrangular(LayerId mask) const;

private:
    Result<HistogramId> keep(Result<Histogram> histogram);
    const Histogram &at(HistogramId histogram) const;
    CQXImageManager &m_images;
    std::map<HistogramId, Histogram> m_histograms;
    quint32 m_last = 0;
};

} // namespace engine
