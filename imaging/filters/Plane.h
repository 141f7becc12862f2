#pragma once

#include "imaging/Parallel.h"

#include <QSize>

#include <algorithm>
#include <vector>

// A picture of plain numbers, for filters that work in several steps.
template <class T>
struct Plane
{
    int width = 0, height = 0;
    std::vector<T> values;

    explicit Plane(QSize size, T fill = {})
        : width(size.width()), height(size.height()), values(qsizetype(width) * height, fill)
    {}
    T *row(int y) { return values.data() + qsizetype(y) * width; }
    const T *row(int y) const { return values.data() + qsizetype(y) * width; }
    T at(int x, int y) const { return row(std::clamp(y, 0, height - 1))[std::clamp(x, 0, width - 1)]; }

    // between pixels, along straight lines
    float sample(float x, float y) const
    {
        const int left = int(std::floor(x)), top = int(std::floor(y));
        const float fx = x - left, fy = y - top;
        return (at(left, top) * (1 - fx) + at(left + 1, top) * fx) * (1 - fy) +
               (at(left, top + 1) * (1 - fx) + at(left + 1, top + 1) * fx) * fy;
    }

    template <class Work> // work(y) for every row, on all cores
    void forRows(const Work &work) const
    {
        parallelRuns(height, 16, [&](int from, int to) {
            for (int y = from; y < to; ++y)
                work(y);
        });
    }
};
