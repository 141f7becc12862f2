#pragma once

#include "platform/Progress.h"

#include <QImage>

#include <functional>

// Runs work(0) to work(count - 1) on the cores that are free. The calling thread takes part, so calls may nest
// and may come from any thread. Each number is worked on once; results must not depend on the order. An exception ends
// the work and reaches the caller.
void parallelFor(int count, const std::function<void(int)> &work);

// The same with progress in per cent, asked on the calling thread about every 30 ms. When it answers false, no
// further number is begun and the call returns false.
bool parallelFor(int count, const std::function<void(int)> &work, const Progress &progress);

// Splits 0 to length - 1 into runs of whole grains and hands each run [from, to) to work.
void parallelRuns(int length, int grain, const std::function<void(int from, int to)> &work);

// work(y, row) for every row of a picture.
template <class Work>
void parallelRows(QImage &image, const Work &work)
{
    uchar *bits = image.bits();
    const qsizetype stride = image.bytesPerLine();
    parallelRuns(image.height(), 16, [&](int from, int to) {
        for (int y = from; y < to; ++y)
            work(y, bits + y * stride);
    });
}
