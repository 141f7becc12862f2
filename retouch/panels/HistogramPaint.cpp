/*
 * Turns a counted histogram into bars, into figures as text, and into a printable sheet that joins
 * both with the picture. One helper scales the levels to columns for each kind of chart, and the
 * marked range uses the same arithmetic, so the band lies exactly on its bars. The sheet reuses
 * the chart and the figures that are also offered singly. Nothing is kept between calls: the
 * histogram, the channel and the range are handed in each time.
 */
#include "retouch/panels/HistogramPaint.h"

#include "common/Look.h"
#include "imaging/engine/Texts.h"
#include "platform/FontSubstitution.h"

#include <QPainter>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int levelCount = 256;

// The height of each column's bar.
QList<int> barsOf(const std::array<quint64, 256> &levels, quint64 peak, QSize size)
{
    QList<int> bars(size.width(), 0);
    for (int level = 0; level < levelCount; ++level) {
        // Spreads 256 levels over the width. At 512 pixels level 10 fills columns 20 and 21. At
        // 100 pixels levels 0 to 2 all fall on column 0, and the highest of them is kept. Every
        // level gets at least one column, so a narrow chart loses no peak.
        const int from = size.width() * level / levelCount;
        const int to = std::max(from + 1, size.width() * (level + 1) / levelCount);
        // The height is cut off at the top because the peak may be lower than this level when
        // three colours share one scale. A peak of 0 gives no bars and avoids the division.
        const int bar = peak
                            ? int(std::min<double>(size.height(), double(levels[level]) * size.height() / double(peak)))
                            : 0;
        // The second limit matters at width 0, where the list is empty but the level still asks
        // for one column.
        for (int x = from; x < std::min(to, size.width()); ++x)
            bars[x] = std::max(bars[x], bar);
    }
    return bars;
}

} // namespace

QString channelName(int channel)
{
    return NumberedText(channel == AllColors ? 200 : 181 + channel);
}

QString levelText(LevelRange range)
{
    // A negative end means no range and gives an empty text. One level gives "128", several give
    // "100 - 128".
    return range.last < 0              ? QString()
           : range.first == range.last ? QString::number(range.last)
                                       : u"%1 - %2"_s.arg(range.first).arg(range.last);
}

HistogramFigures figuresOf(const Histogram &histogram, int channel, LevelRange range)
{
    HistogramFigures figures;
    // A channel that the histogram does not have counts as one without pixels. All texts then stay
    // empty, and the division for the share is never reached.
    const quint64 pixels = channel < histogram.channels ? histogram.sum(channel) : 0;
    if (!pixels)
        return figures;
    const auto [low, high] = histogram.occupied(channel);
    figures.mean = QString::number(histogram.mean(channel), 'f', 2);
    figures.deviation = QString::number(histogram.deviation(channel), 'f', 2);
    figures.median = QString::number(double(histogram.median(channel)), 'f', 2);
    figures.pixels = QString::number(pixels);
    figures.occupied = u"%1 - %2"_s.arg(low).arg(high);
    // Without a range the figures of the whole channel stand, while count and share stay empty.
    if (range.last < 0)
        return figures;
    quint64 count = 0;
    // The end of the range is used as an index without a check, so callers must keep it at 255 or
    // below.
    for (int level = std::max(0, range.first); level <= range.last; ++level)
        count += histogram.levels[channel][level];
    figures.count = QString::number(count);
    // For example, 50 of 200 pixels give "25.00 %".
    figures.share = QString::number(double(count) / double(pixels) * 100, 'f', 2) + u" %"_s;
    return figures;
}

void paintHistogram(QPainter &painter, const QRect &place, const Histogram &histogram, int channel, LevelRange range,
                    const QColor &ground)
{
    painter.fillRect(place, ground);
    const QSize size = place.size();
    if (channel == AllColors && histogram.channels == 4) {
        // The lowest of the three peaks reaches the upper edge. Where bars overlap their colours add up, and where all
        // three do it is dark.
        const quint64 peak = std::min({histogram.maxFreq(1), histogram.maxFreq(2), histogram.maxFreq(3)});
        // With peaks of 1000, 400 and 2500 the scale is 400: the second colour just reaches the
        // top and the other two are cut off there. Scaled to the highest peak instead, the lower
        // ones could shrink to almost nothing.
        const QList<int> bars[] = {barsOf(histogram.levels[1], peak, size), barsOf(histogram.levels[2], peak, size),
                                   barsOf(histogram.levels[3], peak, size)};
        QImage picture(size, QImage::Format_RGB32);
        for (int y = 0; y < size.height(); ++y) {
            auto *line = reinterpret_cast<QRgb *>(picture.scanLine(y));
            for (int x = 0; x < size.width(); ++x) {
                // Rows count from the top and bars from the bottom: at height 100 a bar of 30
                // fills rows 70 to 99.
                const auto full = [&](int color) { return size.height() - y <= bars[color][x] ? 255 : 0; };
                const QRgb sum = qRgb(full(0), full(1), full(2));
                // Black as a sum means that no bar reaches this pixel, so the ground shows. White
                // means that all three do, and is swapped for black.
                line[x] = sum == qRgb(0, 0, 0) ? ground.rgb() : sum == qRgb(255, 255, 255) ? qRgb(0, 0, 0) : sum;
            }
        }
        // A channel that does not exist falls back to channel 0, which is also what AllColors
        // comes to without colour channels. An empty histogram leaves the bare ground.
        painter.drawImage(place.topLeft(), picture);
    } else if (const int shown = channel < histogram.channels ? channel : 0; histogram.channels) {
        const QColor colors[] = {QColor(0x9a, 0xa3, 0xae), Qt::red, QColor(0, 0xb0, 0), Qt::blue};
        const QList<int> bars = barsOf(histogram.levels[shown], histogram.maxFreq(shown), size);
        // QRect::bottom() is the last row inside the rectangle, so the 1 makes the bar end on that
        // row.
        for (int x = 0; x < size.width(); ++x)
            painter.fillRect(place.left() + x, place.bottom() + 1 - bars[x], 1, bars[x], colors[shown]);
    }
    if (range.last < 0)
        return;
    // The same rounding as in barsOf, with at least one column: at width 512 the range 10 to 20
    // covers columns 20 to 41.
    const int from = size.width() * range.first / levelCount,
              to = std::max(from + 1, size.width() * (range.last + 1) / levelCount);
    QColor band = lookColours().accent;
    // A single level is an opaque line. A wider band is translucent so that the bars beneath stay
    // visible.
    band.setAlpha(range.first == range.last ? 255 : 90);
    painter.fillRect(place.left() + from, place.top(), to - from, place.height(), band);
}

QImage histogramReport(const CQXImageManager &images, PageId page, const Histogram &histogram,
                       const HistogramReport &about)
{
    const bool colors = about.channel == AllColors && histogram.channels == 4;
    const QSize size = colors ? QSize(1686, 1192) : QSize(1414, 1000);
    QImage sheet(size, QImage::Format_RGB32);
    // 3780 dots per metre are about 96 per inch (3780 * 0.0254), which fixes the size of the sheet
    // on paper.
    sheet.setDotsPerMeterX(3780);
    sheet.setDotsPerMeterY(3780);
    sheet.fill(Qt::white);
    QPainter painter(&sheet);

    // The picture
    const int side = size.height();
    // The picture takes a square as high as the sheet, on the left. It is fitted with 2 pixels to
    // spare on each side and small pictures are enlarged. With a side of 1000, a page of 4000 by
    // 3000 has the scale 0.249 and becomes 996 by 747. At least one pixel is kept for very long,
    // thin pictures.
    const bool ofLayer = about.layer != LayerId::None;
    const QSize whole = ofLayer ? images.GetLayerInfo(about.layer).placement.size() : images.GetPageInfo(page).size;
    const double scale = std::min(double(side - 4) / whole.width(), double(side - 4) / whole.height());
    const QSize room(std::max(1, int(whole.width() * scale + 0.5)), std::max(1, int(whole.height() * scale + 0.5)));
    // Whatever size the thumbnail comes in, it is brought to exactly the computed room, which the
    // frame below relies on.
    const QImage picture = (ofLayer ? images.GetLayerThumbNail(about.layer, room) : images.GetPageThumbNail(page, room))
                               .scaled(room, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    const QPoint corner((side - room.width()) / 2, (side - room.height()) / 2);
    painter.drawImage(corner, picture);
    painter.setPen(Qt::gray);
    // Leaves a gap of one pixel all round. The right and lower edges move by 1 and not 2, because
    // drawRect draws them one pixel beyond the rectangle.
    painter.drawRect(QRect(corner, room).adjusted(-2, -2, 1, 1));

    // Words and figures
    painter.setFont(substitutedFont(NumberedText(293), 16));
    painter.setPen(Qt::black);
    const int line = painter.fontMetrics().height(), step = line * 3 / 2, left = side + 50;
    int y = 50;
    const auto write = [&](int x, const QString &words) {
        // drawText expects the baseline. Adding the ascent lets y stand for the top of the line in
        // all that follows.
        painter.drawText(x, y + painter.fontMetrics().ascent(), words);
    };
    const auto row = [&](int x, int label, const QString &value) {
        // The label ends at x and the value begins there, so pairs with labels of different length
        // line up at the same x.
        write(x - painter.fontMetrics().horizontalAdvance(NumberedText(label)), NumberedText(label));
        write(x, value);
    };
    const QRect area = histogram.area;
    const QString range = u"%1, %2 - %3, %4"_s.arg(area.left()).arg(area.top()).arg(area.right()).arg(area.bottom());
    for (const auto &[label, value] :
         {std::pair(278, about.title), {279, about.time.toString(u"yyyy/MM/dd HH:mm:ss"_s)}, {280, range}}) {
        write(left, NumberedText(label) + value);
        y += step;
    }
    // The loop has already moved down one step after its last line. Taking that off leaves exactly
    // three line heights.
    y += 3 * line - step;
    // Less the 2 pixels on each side, the chart is 256 by 200, so each level has a column of its
    // own.
    const QRect box(left + (colors ? 92 : 52), y + step, 260, 204);
    write(box.center().x() - painter.fontMetrics().horizontalAdvance(NumberedText(281)) / 2, NumberedText(281));
    paintHistogram(painter, box.adjusted(2, 2, -2, -2), histogram, about.channel, about.range,
                   QColor(0xdc, 0xdc, 0xdc));
    painter.setPen(Qt::black);
    painter.drawRect(box.adjusted(0, 0, -1, -1));
    y = box.bottom() + line / 2;
    write(box.left(), NumberedText(282) + channelName(about.channel));
    y += 2 * step;

    const int first = left + (colors ? 111 : 91), second = left + (colors ? 333 : 273);
    // Writes three rows of two pairs, moves y down past them, and returns the pixel count, which
    // the caller prints once below.
    const auto figures = [&](int channel) {
        const HistogramFigures values = figuresOf(histogram, channel, about.range);
        const std::pair<int, QString> rows[][2] = {{{283, values.mean}, {287, values.occupied}},
                                                   {{284, values.deviation}, {289, values.count}},
                                                   {{285, values.median}, {290, values.share}}};
        for (const auto &pair : rows) {
            row(first, pair[0].first, pair[0].second);
            row(second, pair[1].first, pair[1].second);
            y += step;
        }
        return values.pixels;
    };
    QString pixels;
    if (colors) {
        for (int channel = 1; channel <= 3; ++channel) {
            write(left, NumberedText(273 + channel));
            y += step;
            // Each round replaces the count, so that of the last colour is printed.
            pixels = figures(channel);
        }
    } else {
        pixels = figures(about.channel < histogram.channels ? about.channel : 0);
    }
    row(first, 286, pixels);
    row(second, 288, levelText(about.range));
    y += step;
    row(second, 291, QString::number(histogram.cacheLevel));
    if (!about.comment.isEmpty()) {
        y += 3 * line;
        write(left, NumberedText(292));
        // Wraps within what is left of the sheet, less a margin of 8 pixels. Wrapping anywhere
        // also breaks text without spaces.
        painter.drawText(QRect(QPoint(left, y + step), QPoint(size.width() - 8, size.height() - 8)),
                         Qt::AlignLeft | Qt::TextWrapAnywhere, about.comment);
    }
    return sheet;
}

} // namespace retouch
