/*
 * Times the reading of a large plan, alone and together with drawing it, and counts the bytes that
 * go in and come out.
 */
#include "dxfmeta/LargePlan.h"

#include <benchmark/benchmark.h>

// A plan of 100,000 entities is converted within a second.
namespace {

void Opened(benchmark::State &state)
{
    // The plan is built before the loop, since only what runs inside it is timed.
    const QByteArray drawing = largePlan();
    for (auto _ : state)
        benchmark::DoNotOptimize(DxfDrawing::fromBytes(drawing));
    state.SetBytesProcessed(int64_t(state.iterations()) * drawing.size());
}

void OpenedAndDrawn(benchmark::State &state)
{
    const QByteArray drawing = largePlan();
    qsizetype size = 0;
    for (auto _ : state)
        size = DxfDrawing::fromBytes(drawing)->draw()->emf().size();
    state.counters["file"] = double(drawing.size());
    state.counters["metafile"] = double(size);
}

} // namespace

BENCHMARK(Opened)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenedAndDrawn)->Unit(benchmark::kMillisecond);
