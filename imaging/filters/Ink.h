#pragma once

#include "imaging/Parallel.h"

#include <QImage>

#include <functional>

// Drawn lines as pictures in 8 bits of grey: 0 is paper, 255 all ink. What makes them look drawn by hand follows from
// the place alone, the same every time.
namespace ink {

constexpr int half = 127; // above it, a place counts as line

QImage blank(QSize size);

// Smooth noise from −1 to 1 whose hills are one apart, at `count` places in a straight line.
void noiseAlong(QPointF start, QPointF step, int count, quint32 seed, float *to);

struct Wobble
{
    float x = 0, y = 0, length = 1; // how far, and how long its waves are
    quint32 seed = 1;
};
QImage moved(const QImage &ink, const Wobble &by);
QImage movedColors(const QImage &image, const Wobble &by);

// Connected parts above a limit, with the number of their pixels. Those that `chosen` takes go over to another picture,
// or vanish when there is none.
struct Part
{
    qsizetype size = 0;
    QRect around = {};
};
void takeParts(QImage &ink, int above, const std::function<bool(const Part &)> &chosen, QImage *to = nullptr);

// Straight runs longer than `shortest` go on a little beyond their ends, as a hand draws corners.
void extendRuns(QImage &ink, double shortest, double by);

// Whitens colours beside lines, on the side that lies in the given direction.
void leaveGap(QImage &colors, const QImage &ink, double width, double degrees);

// Lines of a grey over the colours: the darker of both.
void draw(QImage &colors, const QImage &ink, int gray);

} // namespace ink
