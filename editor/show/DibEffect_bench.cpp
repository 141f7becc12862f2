#include "editor/show/DibEffect.h"

#include <benchmark/benchmark.h>

// The frames of a transition on a large screen: 60 a second leave 16 ms for each, painting included.
static void TransitionFrame(benchmark::State &state)
{
    QImage picture(1920, 1080, QImage::Format_RGB32), screen(picture.size(), QImage::Format_RGB32);
    picture.fill(Qt::gray);
    screen.fill(Qt::black);
    const std::unique_ptr<CDibEffect> effect = CDibEffect::Make(int(state.range(0)));
    effect->AttachImage(picture);
    effect->SetDuration(1000);
    int tick = 0;
    for (auto _ : state) {
        tick = tick % 62 + 1;
        effect->DrawFrame(screen, {}, tick);
    }
}
BENCHMARK(TransitionFrame)->DenseRange(1, transitionCount - 1)->Unit(benchmark::kMillisecond);
