#include "editor/equipment/placing/FramePlacement.h"

#include <benchmark/benchmark.h>

static void PlaceFramesNearMarksOfAPlan(benchmark::State &state) // in less than a second
{
    const PlanPlace place{.plan = {1000, 800, 3200, 2200}, .page = {0, 0, 4200, 2970}, .frame = {300, 300}};
    CPointDataList marks;
    for (int i = 0; i < 200; ++i)
        marks.append({.at = {1010 + i * 7919 % 2180, 810 + i * 6007 % 1380}});
    for (auto _ : state)
        benchmark::DoNotOptimize(PlaceFramesNearMarks(marks, place, FreeSearch::Around, {}));
}
BENCHMARK(PlaceFramesNearMarksOfAPlan)->Unit(benchmark::kMillisecond);
