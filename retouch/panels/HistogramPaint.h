#pragma once

#include "imaging/engine/Histogram.h"

class QPainter;

namespace retouch {

// 0: luminance, 1 to 3: red, green, blue, 4: these three at once.
inline constexpr int AllColors = 4;
QString channelName(int channel);

// One level, or several from the first to the last; −1 for none.
struct LevelRange
{
    int first = -1, last = -1;
    bool operator==(const LevelRange &) const = default;
};

struct HistogramFigures
{
    QString mean, deviation, median, pixels, occupied; // "" without pixels
    QString count, share;                              // of the range
};
HistogramFigures figuresOf(const engine::Histogram &histogram, int channel, LevelRange range); // not of AllColors
QString levelText(LevelRange range);

// Bars over the whole rectangle; where several levels share a column it shows the highest.
void paintHistogram(QPainter &painter, const QRect &place, const engine::Histogram &histogram, int channel,
                    LevelRange range, const QColor &ground);

// A sheet with a copy of the picture, its histogram and all figures.
struct HistogramReport
{
    QString title, comment;
    QDateTime time;
    int channel = 0;
    LevelRange range;
    engine::LayerId layer = engine::LayerId::None; // that was counted; none: the page as it is seen
};
QImage histogramReport(const engine::CQXImageManager &images, engine::PageId page, const engine::Histogram &histogram,
                       const HistogramReport &about);

} // namespace retouch
