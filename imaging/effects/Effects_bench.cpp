/*
 * Measures how long Apply takes for the effect types, at a preview size and at 24 megapixels. The
 * types function feeds type numbers to both benchmarks, and apply turns a number into an effect,
 * paints a test picture and times only the calls of Apply. The picture files named in apply have
 * to be found, or a type that needs them is reported as skipped.
 */
#include "imaging/effects/EffectValues.h"

#include <benchmark/benchmark.h>

// Every effect of a picture: while a slider moves, and for the board.
namespace {

using effects::FilterType;

QImage photograph(QSize size)
{
    QImage image(size, QImage::Format_RGBA8888);
    // Scales the pattern with the width, so both sizes show the same scene: a box is about 59
    // pixels wide at 660 and 540 at 6000.
    const double r = size.width() / 1000.0;
    for (int y = 0; y < size.height(); ++y) {
        uchar *p = image.scanLine(y);
        for (int x = 0; x < size.width(); ++x, p += 4) {
            const bool box = int(x / r / 90) % 2 != int(y / r / 70) % 2;
            // Stays between 20 and 210, so the cast to uchar cannot wrap.
            p[0] = uchar(90 + 70 * std::sin(x / r / 60) + (box ? 50 : 0));
            p[1] = uchar(120 + 60 * std::sin((x + y) / r / 90));
            p[2] = uchar(box ? 180 : 70);
            p[3] = 255;
        }
    }
    return image;
}

void apply(benchmark::State &state, QSize size)
{
    const auto type = FilterType(state.range(0));
    // One map serves all types.
    const QVariantMap values = {{QStringLiteral("st_bifilename"), QStringLiteral("00_絵画調.kvc")},
                                {QStringLiteral("style_name"), QStringLiteral("円.kvc")},
                                {QStringLiteral("FrontStyleName"), QStringLiteral("Ext/Front/植栽/オリーブ.kvc")},
                                {QStringLiteral("sl_brightness"), 20},
                                {QStringLiteral("sl_s"), 20}};
    const auto effect = effects::makeEffect(type, values, size);
    const QImage image = photograph(size);
    if (!effect || !effect->Check()) {
        state.SkipWithError("a picture is missing");
        return;
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(effect->Apply(image, {size}));
    state.SetLabel(effect->GetName().toStdString());
}
void Preview(benchmark::State &state)
{
    apply(state, {660, 440});
}
void Whole24MP(benchmark::State &state)
{
    apply(state, {6000, 4000});
}

void types(benchmark::internal::Benchmark *bench)
{
    // Ends at 20, which leaves out SoftFrame.
    for (int type = 1; type <= int(FilterType::Sharp); ++type)
        if (type != int(FilterType::Crton) && type != int(FilterType::Oilify))
            bench->Arg(type);
}
BENCHMARK(Preview)->Apply(types)->Unit(benchmark::kMillisecond)->UseRealTime();
// One iteration, as a single large picture may take long.
BENCHMARK(Whole24MP)->Apply(types)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

} // namespace
