/*
 * Resizes a frame picture part by part, and finds the box around the dark pixels of a byte image.
 * For frameAt(), repeats() tells for each axis whether the middle holds a pattern, cut() splits
 * that axis into parts, and each row part crossed with each column part is drawn. middleOf() gives
 * both the same length, so the stretch that is tested is the one that grows. areaBelow() stands
 * apart from this.
 */
#include "imaging/filters/FrameParts.h"

#include <QPainter>

#include <cmath>

namespace {

// What gets longer: an eighth of the longer side, in the middle of each. It may hold a pattern twice.
int middleOf(const QImage &frame)
{
    return std::max(frame.width(), frame.height()) / 8;
}

struct Part
{
    int from, length; // in the frame picture
    int at, size;     // in the new one
};

// Whether both halves of the middle look the same, and more than one colour runs along the side.
bool repeats(const QImage &frame, bool across)
{
    const int side = across ? frame.width() : frame.height(), other = across ? frame.height() : frame.width();
    const int half = middleOf(frame) / 2, start = side / 2 - half;
    // The pixels are read as 32 bits each, so the image has to be converted first, as frameAt()
    // does.
    const auto pixel = [&](int along, int beside) {
        return reinterpret_cast<const QRgb *>(frame.constScanLine(across ? beside : along))[across ? along : beside];
    };
    const auto gap = [](QRgb a, QRgb b) {
        return std::abs(qRed(a) - qRed(b)) + std::abs(qGreen(a) - qGreen(b)) + std::abs(qBlue(a) - qBlue(b)) +
               std::abs(qAlpha(a) - qAlpha(b));
    };
    qint64 halves = 0, ends = 0;
    for (int beside = 0; beside < other; beside += 2)
        for (int i = 0; i < half; ++i) {
            halves += gap(pixel(start + i, beside), pixel(start + half + i, beside));
            ends += gap(pixel(start + i, beside), pixel(start, beside));
        }
    // A plain side has `ends` 0 and is no pattern. A middle under 16 pixels gives a `half` of 0
    // and so the same answer, which keeps cut() from dividing by a length of 0.
    return ends > 0 && halves * 8 < ends;
}

QList<Part> cut(int side, int middle, int wanted, bool pattern)
{
    const int corner = std::min((side - middle) / 2, wanted / 2);
    const int gap = wanted - 2 * corner;
    QList<Part> parts{{0, corner, 0, corner}};
    const int length = pattern ? middle / 2 : middle;
    const int count = pattern ? std::max(1, int(std::lround(double(gap) / length))) : 1;
    for (int i = 0; i < count && gap > 0; ++i) {
        // Both edges come from the same division, so neighbours meet without a hole: a gap of 100
        // in 3 copies gives 33, 33 and 34 pixels.
        const int at = gap * i / count;
        parts.append({(side - middle) / 2, length, corner + at, gap * (i + 1) / count - at});
    }
    parts.append({side - corner, corner, wanted - corner, corner});
    return parts;
}

} // namespace

QImage frameAt(const QImage &frame, QSize size)
{
    if (frame.isNull() || size.isEmpty())
        return {};
    const QImage picture = frame.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const double scale = double(std::min(size.width(), size.height())) / std::min(frame.width(), frame.height());
    const QSize wanted = (QSizeF(size) / scale).toSize().expandedTo({2, 2});
    QImage made(wanted, QImage::Format_ARGB32_Premultiplied);
    made.fill(Qt::transparent);
    QPainter painter(&made);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Replaces what is there, opacity included, so the see-through pixels of a part stay
    // see-through.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    const QList<Part> columns = cut(frame.width(), middleOf(frame), wanted.width(), repeats(picture, true));
    for (const Part &row : cut(frame.height(), middleOf(frame), wanted.height(), repeats(picture, false)))
        for (const Part &column : columns)
            painter.drawImage(QRect(column.at, row.at, column.size, row.size),
                              picture.copy(column.from, row.from, column.length, row.length));
    painter.end();
    return made.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QRect areaBelow(const QImage &image, int value)
{
    const auto isBelow = [value](uchar pixel) { return pixel < value; };
    QRect area;
    for (int y = 0; y < image.height(); ++y) {
        const uchar *const row = image.constScanLine(y), *const end = row + image.width();
        const uchar *const first = std::find_if(row, end, isBelow);
        // The search from the right ends at `first`. With dark pixels at 3 and 6, base() is one
        // past the 6, so the -1 gives 6 as the inclusive right edge.
        const auto last = std::find_if(std::reverse_iterator(end), std::reverse_iterator(first), isBelow);
        if (first != end)
            area |= QRect(QPoint(int(first - row), y), QPoint(int(last.base() - row) - 1, y));
    }
    return area;
}
