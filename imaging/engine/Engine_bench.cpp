// A page of 50 megapixels: what the user waits for. The CPU column counts all cores together, so that it can be
// compared when the machine has other work too.
#include "imaging/engine/Engine.h"
#include "imaging/engine/Histogram.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Resample.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// 50,002,840 pixels, which at 4 bytes each are about 191 MiB.
constexpr QSize large(8660, 5774);

const QImage &photo()
{
    // Made at the first call and shared by all benchmarks, so whoever wants to change it works on
    // a copy.
    static const QImage image = [] {
        QImage made(large, QImage::Format_RGBA8888);
        for (int y = 0; y < large.height(); ++y) {
            uchar *p = made.scanLine(y);
            // The casts keep the low byte, and x * y stays below 50 million, which fits an int.
            // Pixel (300, 200) becomes 228, 234, 132 with full alpha.
            for (int x = 0; x < large.width(); ++x, p += 4)
                p[0] = uchar(x ^ y), p[1] = uchar(x * y >> 8), p[2] = uchar(x + 3 * y), p[3] = 255;
        }
        return made;
    }();
    return image;
}

// A document with one page of the large size. The members are initialized in the order they stand
// in, and each needs the ones above it: the layer needs the page, the page the image, the image
// the engine.
struct Document
{
    Engine engine;
    ImageId image = *engine.images.CreateImage();
    PageId page = *engine.images.CreatePage(image, {u"p"_s, large}, 1);
    LayerId layer = *engine.images.CreateLayer(page, 1, {});
    explicit Document(int layers = 1)
    {
        (void)engine.images.OverwriteLayerBitmap(layer, {}, photo());
        // The first layer covers the page; the others are smaller, have opacity 128 and are
        // shifted step by step. With 5 layers, four are added, from (500, 300) to (2000, 1200),
        // and they overlap.
        for (int i = 1; i < layers; ++i) {
            const LayerId more = *engine.images.CreateLayer(page, 0,
                                                            {LayerKind::Image, {}, {500 * i, 300 * i, 2000, 1500}});
            (void)engine.images.OverwriteLayerBitmap(more, {}, photo().copy(0, 0, 2000, 1500));
            (void)engine.images.SetLayerOpacity(more, 128);
        }
        (void)engine.images.SetActiveLayer(page, 1);
    }
};

// One long stroke: a single press before the loop, a move in each iteration, and a release after
// it.
void Dab(benchmark::State &state)
{
    Document document(5);
    CQXEventManager &events = document.engine.events;
    events.StartTool(u"qxTBrush"_s, 1);
    // The size can only be set after StartTool, which replaces the options with the defaults and
    // the kept values.
    for (Param &param : events.toolOptions().params)
        if (param.name == u"size")
            param.value = 100;
    events.NotifyEvent({ViewEvent::Press, document.image, document.page, {{100, 100}}});
    double x = 100;
    for (auto _ : state) // a move as long as the dabs are apart: one dab
        events.NotifyEvent({ViewEvent::Move, document.image, document.page, {{x = std::fmod(x + 12.01, 8000), 2500}}});
    events.NotifyEvent({ViewEvent::Release, document.image, document.page, {{x, 2500}}});
    // The shift divides by 1,048,576 before the conversion to double, so the counter shows whole
    // units.
    state.counters["undo MB"] = double(document.engine.undo.HistoryMemory(document.image) >> 20);
}
// The fixed count gives every run the same stroke, so that its undo memory can be compared. 500
// moves of 12.01 end near x = 6105, before fmod would wrap.
BENCHMARK(Dab)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Iterations(500);

// Presses and releases in each iteration, so each one is a stroke of its own, with whatever
// starting and finishing it costs.
void FirstDabWithUndo(benchmark::State &state)
{
    Document document;
    CQXEventManager &events = document.engine.events;
    events.StartTool(u"qxTBrush"_s, 1);
    for (Param &param : events.toolOptions().params)
        if (param.name == u"size")
            param.value = 100;
    double x = 100;
    for (auto _ : state) {
        // Moves on, so that the strokes don't fall on one spot. From 100, the 31st step reaches
        // 8067 and wraps to 67, still well inside the page.
        x = std::fmod(x + 257, 8000);
        events.NotifyEvent({ViewEvent::Press, document.image, document.page, {{x, 2560}}});
        events.NotifyEvent({ViewEvent::Release, document.image, document.page, {{x, 2560}}});
    }
}
// UseRealTime lets elapsed time decide how many iterations run; the CPU time of the whole process
// can be far more than that when several threads work.
BENCHMARK(FirstDabWithUndo)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void View(benchmark::State &state)
{
    Document document(5);
    const Zoom zoom = Zoom(state.range(0));
    const QSize all = document.engine.images.GetZoomedSize(document.page, zoom);
    // Starts a third into the zoomed page and is cut to its edges, as a small page doesn't fill
    // the window. A zoomed page of 1200 by 900 would give 800 by 600 from (400, 300).
    const ViewRequest request{zoom, QRect(QPoint(all.width() / 3, all.height() / 3), QSize(1920, 1080)) &
                                        QRect(QPoint(), all)};
    (void)document.engine.images.GetViewImage3(document.page, request);
    // The same request was answered once before the loop, so this times a repeated view; FirstView
    // clears the cache instead.
    for (auto _ : state)
        benchmark::DoNotOptimize(document.engine.images.GetViewImage3(document.page, request));
}
BENCHMARK(View)->Arg(4000000)->Arg(1000000)->Arg(666667)->Arg(500000)->Arg(166667)->Arg(125000)->Unit(
    benchmark::kMillisecond);

void ViewAfterDab(benchmark::State &state)
{
    Document document(5);
    const ViewRequest request{200000, {0, 0, 1732, 1080}};
    QImage dot(100, 100, QImage::Format_RGBA8888);
    dot.fill(Qt::red);
    // Each dot lands 130 further right, clear of the last one, which is 100 wide. After 7930 comes
    // 60.
    int x = 0;
    for (auto _ : state) {
        // The overwrite is left out of the time: only the view that follows a change counts.
        state.PauseTiming();
        (void)document.engine.images.OverwriteLayerBitmap(document.layer, {x = (x + 130) % 8000, 2000}, dot);
        state.ResumeTiming();
        benchmark::DoNotOptimize(document.engine.images.GetViewImage3(document.page, request));
    }
}
BENCHMARK(ViewAfterDab)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void FirstView(benchmark::State &state)
{
    Document document(int(state.range(0)));
    for (auto _ : state) {
        // Clearing belongs to the measured time, and without it only the first iteration would
        // have to build the view from nothing.
        document.engine.images.viewCache().clear();
        benchmark::DoNotOptimize(document.engine.images.GetViewImage3(document.page, {200000, {0, 0, 1732, 1080}}));
    }
}
BENCHMARK(FirstView)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Blur(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(blurred(photo(), double(state.range(0))));
}
BENCHMARK(Blur)->Arg(2)->Arg(10)->Arg(50)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Shrink(benchmark::State &state)
{
    // Dividing a QSize rounds, so the target is 2887 by 1925. DoNotOptimize keeps the compiler
    // from dropping a result nobody reads.
    for (auto _ : state)
        benchmark::DoNotOptimize(resample(photo(), large / 3, Sampling::Fine));
}
BENCHMARK(Shrink)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Brighten(benchmark::State &state)
{
    for (auto _ : state) {
        // The copy shares its pixels with photo() until it is written to. The real copying
        // therefore happens inside the loop and counts as part of the time.
        QImage image = photo();
        adjust::ToneTable(false, adjust::then(adjust::brightness(0.2), adjust::contrast(0.1))).apply(image);
        benchmark::DoNotOptimize(image);
    }
}
BENCHMARK(Brighten)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

// The requested rectangle has 40 megapixels, the same as in Lean, so the two can be compared.
void Turn(benchmark::State &state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(warp(photo(), QTransform().rotate(7), QRect(0, 0, 8000, 5000), Sampling::Linear));
}
BENCHMARK(Turn)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Lean(benchmark::State &state)
{
    // The third and sixth values make this a perspective, so coordinates need a division, unlike
    // in Turn. Point (8000, 5000) gives (8100, 5080) divided by 1.021, about (7933, 4976).
    const QTransform leaning(1, 0.01, 2e-6, 0.02, 1, 1e-6, 0, 0, 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(warp(photo(), leaning, QRect(0, 0, 8000, 5000), Sampling::Linear));
}
BENCHMARK(Lean)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

// The same on the document, with undo: what the menu does.
void Filter(benchmark::State &state, const char *plugin)
{
    // One document serves all iterations, so each run starts from what the run before left, and
    // the undo history carries over too.
    Document document;
    for (auto _ : state)
        (void)document.engine.plugins.Run(PluginKind::Filter, QString::fromLatin1(plugin), 1, document.image);
}
// The second argument only names the benchmark, as in Filter/blur; the third is passed on as
// plugin.
BENCHMARK_CAPTURE(Filter, blur, "qxEBlur")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(Filter, negative, "qxENegative")
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();
BENCHMARK_CAPTURE(Filter, hsb, "qxEHSB")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void ExactHistogram(benchmark::State &state)
{
    // Made outside the loop and its view cache isn't cleared between iterations, so what one call
    // leaves there is available to the next.
    Document document;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            pageHistogram(document.engine.images.viewCache(), *document.engine.images.Snapshot(document.page), false));
}
BENCHMARK(ExactHistogram)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

} // namespace

} // namespace engine
