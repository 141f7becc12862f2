/*
 * Times the picture grid while it scrolls and while it is filled, and a font combo from its
 * construction to its size hint. Only what stands inside the loop over state is measured.
 */
#include "common/Combos.h"
#include "common/ThumbnailCtrl.h"

#include <QApplication>
#include <QScrollBar>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

// A cabinet of ten thousand pictures: one step of the wheel.
static void ThumbnailGridScrolls(benchmark::State &state)
{
    CThumbnailCtrl grid;
    for (int i = 0; i < 10000; ++i) {
        QImage picture(300, 200, QImage::Format_RGB32);
        picture.fill(QColor::fromHsv(i % 360, 80, 200));
        // One picture takes 240,000 bytes (300 x 200 x 4), so the 600 that are kept take 144 MB.
        grid.AddItem({{}, u"DL-%1 ダウンライト.jpg"_s.arg(i), i < 600 ? picture : QImage(), {}});
    }
    grid.resize(1200, 800);
    grid.show();
    QApplication::processEvents();
    int at = 0;
    for (auto _ : state) {
        // The position wraps round below 4000: after 3960 comes 20.
        grid.verticalScrollBar()->setValue(at = (at + 60) % 4000);
        benchmark::DoNotOptimize(grid.grab());
    }
}
BENCHMARK(ThumbnailGridScrolls)->Unit(benchmark::kMillisecond);

static void ThumbnailGridIsFilled(benchmark::State &state)
{
    for (auto _ : state) {
        CThumbnailCtrl grid;
        grid.resize(1200, 800);
        grid.show();
        for (int i = 0; i < 10000; ++i)
            grid.AddItem({{}, QString::number(i), {}, {}});
        // Layout and painting that wait in the event queue belong to the measured time.
        QApplication::processEvents();
    }
}
BENCHMARK(ThumbnailGridIsFilled)->Unit(benchmark::kMillisecond);

static void FontComboOpens(benchmark::State &state)
{
    for (auto _ : state) {
        CFontCombo combo;
        benchmark::DoNotOptimize(combo.sizeHint());
    }
}
BENCHMARK(FontComboOpens)->Unit(benchmark::kMillisecond);
