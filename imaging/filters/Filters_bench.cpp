// Filters on 50 megapixels. The CPU column counts all cores together, so that it can be compared when the machine has
// other work too.
#include "imaging/filters/Detail.h"
#include "imaging/filters/Resample.h"
#include "imaging/filters/Sketch.h"

#include <benchmark/benchmark.h>

namespace {

constexpr QSize large(8660, 5774);

const QImage &photo()
{
    // Made once, at the first call, and shared by all benchmarks afterwards.
    static const QImage image = [] {
        QImage made(large, QImage::Format_RGBA8888);
        for (int y = 0; y < large.height(); ++y) {
            uchar *p = made.scanLine(y);
            for (int x = 0; x < large.width(); ++x, p += 4) {
                // Red climbs by one each 10 pixels and starts again after 2560, green is a board
                // of 170 × 230 fields, and blue is noise between 68 and 188.
                p[0] = uchar(x / 10), p[1] = (x / 170 + y / 230) % 2 ? 200 : 40;
                p[2] = uchar(128 + 60 * detail::random(3, x, y)), p[3] = 255;
            }
        }
        return made;
    }();
    return image;
}

void run(benchmark::State &state, QImage (*filter)(const QImage &))
{
    // Fetched before the loop, so that making the picture isn't timed.
    const QImage &image = photo();
    for (auto _ : state)
        benchmark::DoNotOptimize(filter(image));
}

QImage custom(const QImage &image)
{
    // Twenty-five ones over 25 are a plain mean; with no zeros to leave out, convolved has to
    // visit all neighbours.
    std::array<double, 25> even;
    even.fill(1);
    return detail::convolved(image, even, 25, 0);
}
QImage edges(const QImage &image)
{
    return detail::edged(image, 0.6);
}
QImage quarterTurn(const QImage &image)
{
    // Sends (x, y) to (height − y, x), a turn to the right. The target therefore has width and
    // height exchanged.
    return warp(image, QTransform(0, 1, -1, 0, image.height(), 0), {{}, image.size().transposed()}, Sampling::Nearest);
}
QImage pencil(const QImage &image)
{
    return sketch::drawn(image, sketch::Photo{});
}
QImage pencilPlan(const QImage &image)
{
    return sketch::drawn(image, sketch::Plan{});
}

// Wall time decides how many rounds are run, while the CPU column counts every thread of the
// process.
BENCHMARK_CAPTURE(run, custom, custom)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(run, edges, edges)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(run, quarter turn, quarterTurn)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
BENCHMARK_CAPTURE(run, pencil, pencil)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(run, pencil plan, pencilPlan)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

} // namespace
