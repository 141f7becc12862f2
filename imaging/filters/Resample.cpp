#include "imaging/filters/Resample.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>

namespace {

double lanczos(double x)
{
    x = std::abs(x);
    if (x < 1e-8)
        return 1;
    return x >= 3 ? 0 : 3 * std::sin(M_PI * x) * std::sin(M_PI * x / 3) / (M_PI * M_PI * x * x);
}

double mitchell(double x)
{
    x = std::abs(x);
    if (x < 1)
        return (7 * x * x * x - 12 * x * x + 16 / 3.0) / 6;
    return x >= 2 ? 0 : (-7 / 3.0 * x * x * x + 12 * x * x - 20 * x + 32 / 3.0) / 6;
}

double triangle(double x)
{
    return std::max(0.0, 1 - std::abs(x));
}

// For each new pixel of one direction: which old ones it takes, and how much of each.
struct Weights
{
    int span = 0; // weights for each
    std::vector<int> first, count;
    std::vector<float> weight;
};

Weights weightsFor(int from, int to, Sampling sampling)
{
    Weights result{0, std::vector<int>(to), std::vector<int>(to), {}};
    const double step = double(from) / to, scale = std::max(1.0, step);
    const auto filter = sampling == Sampling::Linear ? triangle : step > 1 ? lanczos : mitchell;
    const double support = scale * (sampling == Sampling::Linear ? 1 : step > 1 ? 3 : 2);
    result.span = int(2 * support) + 3;
    result.weight.resize(qsizetype(to) * result.span);
    for (int i = 0; i < to; ++i) {
        const double center = (i + 0.5) * step;
        const int first = std::max(0, int(center - support + 0.5)), last = std::min(from, int(center + support + 0.5));
        double sum = 0;
        float *weight = &result.weight[qsizetype(i) * result.span];
        for (int n = first; n < last; ++n)
            sum += filter((n - center + 0.5) / scale);
        for (int n = first; n < last; ++n)
            weight[n - first] = float(filter((n - center + 0.5) / scale) / sum);
        result.first[i] = first;
        result.count[i] = last - first;
    }
    return result;
}

Hot void across4(const float *row, const Weights &w, int count, float *to)
{
    for (int i = 0; i < count; ++i) {
        float sum[4] = {};
        const float *weight = &w.weight[qsizetype(i) * w.span], *from = row + 4 * w.first[i];
        for (int n = 0; n < w.count[i]; ++n)
            for (int c = 0; c < 4; ++c)
                sum[c] += weight[n] * from[4 * n + c];
        for (int c = 0; c < 4; ++c)
            to[4 * i + c] = sum[c];
    }
}

Hot void across1(const float *row, const Weights &w, int count, float *to)
{
    for (int i = 0; i < count; ++i) {
        float sum = 0;
        for (int n = 0; n < w.count[i]; ++n)
            sum += w.weight[qsizetype(i) * w.span + n] * row[w.first[i] + n];
        to[i] = sum;
    }
}

Hot void addRow(const float *from, float weight, int count, float *to)
{
    for (int i = 0; i < count; ++i)
        to[i] += from[i] * weight;
}

QImage nearest(const QImage &image, QSize size)
{
    QImage result(size, image.format());
    const int bytes = image.depth() / 8;
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    parallelRuns(size.height(), 64, [&](int from, int to) {
        for (int y = from; y < to; ++y) {
            const uchar *row = image.constScanLine(int((2LL * y + 1) * image.height() / (2LL * size.height())));
            for (int x = 0; x < size.width(); ++x)
                std::copy_n(row + (2LL * x + 1) * image.width() / (2LL * size.width()) * bytes, bytes,
                            bits + y * stride + x * bytes);
        }
    });
    return result;
}

} // namespace

QImage resample(const QImage &original, QSize size, Sampling sampling, const std::function<bool(int)> &progress)
{
    const QImage image = samples::normal(original);
    if (image.isNull() || size.isEmpty())
        return {};
    if (image.size() == size)
        return image;
    if (sampling == Sampling::Nearest)
        return nearest(image, size);

    const Weights across = weightsFor(image.width(), size.width(), sampling);
    const Weights down = weightsFor(image.height(), size.height(), sampling);
    const int channels = samples::channels(image);
    QImage result(size, image.format());
    if (result.isNull())
        return {};
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine(), length = qsizetype(size.width()) * channels;

    // Each run of new rows reads the old rows it needs once, and keeps them, already narrow, in a ring.
    const int run = std::clamp(8 * down.span * size.height() / image.height() + 8, 16, 256);
    const bool whole = parallelFor(
        (size.height() + run - 1) / run,
        [&](int part) {
            const int ring = down.span + 1;
            std::vector<float> source(qsizetype(image.width()) * channels), rows(ring * length), sum(length);
            int ready = down.first[part * run];
            for (int y = part * run; y < std::min(size.height(), (part + 1) * run); ++y) {
                const int first = down.first[y], last = first + down.count[y];
                for (ready = std::max(ready, first); ready < last; ++ready) {
                    samples::load(image, 0, ready, image.width(), source.data());
                    (channels == 4 ? across4 : across1)(source.data(), across, size.width(),
                                                        &rows[ready % ring * length]);
                }
                std::fill(sum.begin(), sum.end(), 0.f);
                for (int n = 0; n < down.count[y]; ++n)
                    addRow(&rows[(first + n) % ring * length], down.weight[qsizetype(y) * down.span + n], int(length),
                           sum.data());
                samples::store(sum.data(), size.width(), image.format(), bits + y * stride);
            }
        },
        progress);
    return whole ? result : QImage();
}

QImage warp(const QImage &original, const QTransform &transform, const QRect &target, Sampling sampling, quint8 outside)
{
    const QImage image = samples::normal(original);
    QImage result(target.size(), image.format());
    bool invertible = false;
    const QTransform back = transform.inverted(&invertible);
    if (result.isNull() || image.isNull())
        return {};
    const int channels = samples::channels(image), bytes = image.depth() / 8;
    uchar *bits = result.bits();
    const qsizetype stride = result.bytesPerLine();
    const float nothing = channels == 1 ? outside : 0;
    if (!invertible) {
        result.fill(channels == 1 ? outside : 0);
        return result;
    }

    // Quarter turns and mirrors land on whole pixels: they are copied as they are.
    const bool whole = transform.type() <= QTransform::TxRotate &&
                       std::abs(std::abs(transform.determinant()) - 1) < 1e-12 &&
                       (std::abs(transform.m11()) < 1e-12 || std::abs(transform.m12()) < 1e-12);
    const auto pixel = [&](int x, int y, float *to) {
        if (x < 0 || y < 0 || x >= image.width() || y >= image.height())
            std::fill_n(to, channels, nothing);
        else
            samples::load(image, x, y, 1, to);
    };
    // Shrinking by much would skip pixels: take the mean of several points then.
    const double area = std::abs(back.determinant());
    const int points = whole || sampling == Sampling::Nearest ? 1 : std::clamp(int(std::sqrt(area) + 0.5), 1, 8);
    parallelRuns(target.height(), 16, [&](int from, int to) {
        std::vector<float> row(qsizetype(target.width()) * channels);
        for (int y = from; y < to; ++y) {
            uchar *line = bits + y * stride;
            for (int x = 0; x < target.width(); ++x) {
                if (points == 1 && (whole || sampling == Sampling::Nearest)) {
                    const QPointF at = back.map(QPointF(target.left() + x + 0.5, target.top() + y + 0.5));
                    const int sx = int(std::floor(at.x())), sy = int(std::floor(at.y()));
                    if (sx < 0 || sy < 0 || sx >= image.width() || sy >= image.height())
                        std::fill_n(line + x * bytes, bytes, uchar(nothing));
                    else
                        std::copy_n(image.constScanLine(sy) + sx * bytes, bytes, line + x * bytes);
                    continue;
                }
                float sum[4] = {};
                for (int p = 0; p < points * points; ++p) {
                    const QPointF at = back.map(QPointF(target.left() + x + (p % points + 0.5) / points,
                                                        target.top() + y + (p / points + 0.5) / points)) -
                                       QPointF(0.5, 0.5);
                    const int sx = int(std::floor(at.x())), sy = int(std::floor(at.y()));
                    const float fx = float(at.x() - sx), fy = float(at.y() - sy);
                    float corner[4][4];
                    if (sx < -1 || sy < -1 || sx >= image.width() || sy >= image.height()) {
                        std::fill_n(corner[0], 16, nothing);
                    } else if (sx >= 0 && sx + 1 < image.width() && sy >= 0 && sy + 1 < image.height()) {
                        float pair[8];
                        for (int i = 0; i < 2; ++i) {
                            samples::load(image, sx, sy + i, 2, pair);
                            std::copy_n(pair, channels, corner[2 * i]);
                            std::copy_n(pair + channels, channels, corner[2 * i + 1]);
                        }
                    } else {
                        for (int i = 0; i < 4; ++i)
                            pixel(sx + i % 2, sy + i / 2, corner[i]);
                    }
                    for (int c = 0; c < channels; ++c)
                        sum[c] += (corner[0][c] * (1 - fx) + corner[1][c] * fx) * (1 - fy) +
                                  (corner[2][c] * (1 - fx) + corner[3][c] * fx) * fy;
                }
                for (int c = 0; c < channels; ++c)
                    row[x * channels + c] = sum[c] / (points * points);
            }
            if (!(whole || sampling == Sampling::Nearest))
                samples::store(row.data(), target.width(), image.format(), line);
        }
    });
    return result;
}
