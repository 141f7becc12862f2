#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/view/SlideShowView.h"

#include <benchmark/benchmark.h>

// What a frame of a transition costs on a large screen, from the clock to the window: 60 a second leave 16 ms.
static void TransitionOnScreen(benchmark::State &state)
{
    NewBoard board;
    CDrawDoc *page = board.AddPage(QStringLiteral("2"));
    AddTo<CDrawRect>(*page, {0, 0, 4200, 2970})->SetFillColor(Qt::red);
    PageSettings settings = page->Settings();
    settings.slide.transition = int(state.range(0));
    settings.slide.transitionSeconds = 600;
    page->SetSettings(settings);
    CSlideShowView view(board, nullptr);
    view.Start();
    view.setFixedSize(1920, 1080);
    view.ShowNextSlidePage();
    const std::unique_ptr<CDibEffect> effect = CDibEffect::Make(int(state.range(0)));
    QImage screen(1920, 1080, QImage::Format_RGB32), picture = view.grab().toImage();
    effect->AttachImage(picture);
    effect->SetDuration(1000);
    int tick = 0;
    for (auto _ : state) {
        tick = tick % 62 + 1;
        effect->DrawFrame(screen, {}, tick);
        view.repaint();
    }
}
BENCHMARK(TransitionOnScreen)->Arg(2)->Arg(13)->Arg(18)->Arg(30)->Arg(37)->Unit(benchmark::kMillisecond);

// From the key to the new page, when the one before has been seen for a moment.
static void NextPage(benchmark::State &state)
{
    NewBoard board;
    for (int i = 0; i < 9; ++i) {
        CDrawDoc *page = board.AddPage(QString::number(i));
        for (int n = 0; n < 500; ++n)
            AddTo<CDrawRect>(*page, {QPoint(n % 40 * 100, n / 40 * 100), {90, 90}});
    }
    CSlideShowView view(board, nullptr);
    view.Start();
    view.setFixedSize(1920, 1080);
    for (auto _ : state) {
        view.ShowNextSlidePage();
        view.repaint();
        state.PauseTiming();
        if (view.GetDocument() == board.GetPage(board.GetLastSlidePage()))
            view.ShowFirstSlidePage();
        QThread::msleep(200);
        state.ResumeTiming();
    }
}
BENCHMARK(NextPage)->Unit(benchmark::kMillisecond)->Iterations(20);
