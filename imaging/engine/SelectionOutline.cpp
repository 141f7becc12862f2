/*
 * Turns a grey picture into closed paths along the borders of its white pixels. outlineOf() scans
 * for the start of a border and follows it from corner to corner until it is back;
 * selectionOutline() feeds it the visible part of the zoomed selection mask.
 */
#include "imaging/engine/SelectionOutline.h"

namespace engine {

QPainterPath outlineOf(const QImage &gray, QPoint origin)
{
    const int width = gray.width(), height = gray.height();
    const auto white = [&](int x, int y) {
        // Whatever lies outside the picture counts as black, so white that reaches the rim is
        // closed along it.
        return x >= 0 && y >= 0 && x < width && y < height && gray.constScanLine(y)[x] >= 128;
    };
    // Every edge between white and black, walked with white on the right. At a corner where two white pixels touch
    // the walk turns right, so that they stay two figures.
    enum Way { Right, Down, Left, Up };
    constexpr QPoint step[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    // p is a corner, not a pixel: corner (x, y) is the top left of pixel (x, y). An edge exists if
    // the pixel on the right of the walk is white and the one on its left is not.
    const auto edge = [&](QPoint p, int way) {
        switch (way) {
        case Right:
            return white(p.x(), p.y()) && !white(p.x(), p.y() - 1);
        case Down:
            return white(p.x() - 1, p.y()) && !white(p.x(), p.y());
        case Left:
            return white(p.x() - 1, p.y() - 1) && !white(p.x() - 1, p.y());
        default:
            return white(p.x(), p.y() - 1) && !white(p.x() - 1, p.y() - 1);
        }
    };
    QPainterPath path;
    // Corners outnumber pixels by one each way. Marking edges to the right is enough, since every
    // closed figure has at least one.
    std::vector<bool> walked(qsizetype(width + 1) * (height + 1)); // edges that run to the right
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (walked[qsizetype(y) * (width + 1) + x] || !edge({x, y}, Right))
                continue;
            QPoint p(x, y);
            int way = Right;
            path.moveTo(p + origin);
            do {
                if (way == Right)
                    walked[qsizetype(p.y()) * (width + 1) + p.x()] = true;
                p += step[way];
                const int turns[] = {(way + 1) % 4, way, (way + 3) % 4};
                // Tries right, then straight on; if neither fits, the search ends on the left
                // turn, which needs no test.
                const int next = *std::find_if(std::begin(turns), std::end(turns) - 1,
                                               [&](int w) { return edge(p, w); });
                if (next != way)
                    path.lineTo(p + origin);
                // The direction counts as well, because a figure that touches itself can pass its
                // starting corner on another way. A single white pixel goes right, down, left, up
                // and then stops.
                way = next;
            } while (p != QPoint(x, y) || way != Right);
            path.closeSubpath();
        }
    }
    return path;
}

QPainterPath selectionOutline(ViewCache &cache, const Page &page, Zoom zoom, const QRect &area)
{
    const QRect all(QPoint(), zoomedSize(page.size, zoom)), wanted = area & all;
    if (wanted.isEmpty())
        return {};
    const QImage shown = sampledArea(cache, maskSource(page, *page.masks.first()), wanted, zoom, Interpolation::Pixels);
    QImage gray(shown.size(), QImage::Format_Grayscale8);
    // The mask is drawn in greys, so one colour channel is enough.
    for (int y = 0; y < gray.height(); ++y)
        for (int x = 0; x < gray.width(); ++x)
            gray.scanLine(y)[x] = uchar(qBlue(reinterpret_cast<const QRgb *>(shown.constScanLine(y))[x]));
    // The path is moved by the corner of the clipped area, which puts it back into the page's
    // zoomed coordinates.
    return outlineOf(gray, wanted.topLeft());
}

} // namespace engine
