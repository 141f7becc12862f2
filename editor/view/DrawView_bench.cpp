/*
 * Measures dragging one object over a crowded page and exporting many pages as images. Both fill
 * their pages with addShapes before the timed loop, so the setup is not counted. The drag sends
 * mouse events to a real view and lets it paint, which takes the same way through the view as a
 * user's hand.
 */
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/export/PageExport.h"
#include "editor/view/DrawView.h"

#include <QApplication>
#include <QMouseEvent>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int objectCount = 1000;

void addShapes(CDrawDoc &page, int count)
{
    for (int i = 0; i < count; ++i) {
        // Forty columns at a distance of 100, so shapes of 90 do not touch: number 41 lies at 100,
        // 100. After 29 rows, or 1160 shapes, the places repeat.
        const Rect place(QPoint(i % 40 * 100, i / 40 % 29 * 100), {90, 90});
        page.Add(std::make_unique<CDrawRect>(place, &page, i % 2 ? ObjectKind::Rectangle : ObjectKind::Ellipse));
    }
}

} // namespace

// One move of the pointer with an object in the hand, on a full page in a window of full-screen size.
static void DragOverFullPage(benchmark::State &state)
{
    CMultiDoc board;
    board.OnNewDocument();
    // Board and tools are declared before the view that works on them, so they outlive it.
    ToolBox tools;
    CDrawView view(board, tools);
    view.resize(1920, 1080);
    view.SetPage(board.GetPage(board.FindNormalPage(0)));
    addShapes(*view.GetDocument(), objectCount);
    view.show();
    view.FitPage();
    // The middle of shape 580, in column 20 and row 14. Taken after FitPage, which changes zoom
    // and origin.
    const QPointF start = view.DocToClient(QPointF(2045, 1445));
    const auto send = [&](QEvent::Type type, QPointF at, quint64 time) {
        QMouseEvent event(type, at, view.viewport()->mapToGlobal(at), Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
        event.setTimestamp(time);
        QCoreApplication::sendEvent(view.viewport(), &event);
        QCoreApplication::processEvents();
    };
    quint64 time = 1000;
    send(QEvent::MouseButtonPress, start, time);
    // Starts the drag before the loop, so that its first move is not timed.
    send(QEvent::MouseMove, start + QPointF(30, 30), time += 500);
    int step = 0;
    for (auto _ : state) {
        ++step;
        // Each step gives another position, so no pass repeats the move before it; the remainders
        // keep the way within 400 by 300 pixels.
        send(QEvent::MouseMove, start + QPointF(step % 400, step % 300), time += 16);
        view.viewport()->repaint(); // the whole window: the screen only asks for what changed
    }
    send(QEvent::MouseButtonRelease, start, time += 16);
}
BENCHMARK(DragOverFullPage)->Unit(benchmark::kMillisecond);

// Twenty pages as PNG on all cores; taskset -c 0 shows how long one takes.
static void ExportPages(benchmark::State &state)
{
    CMultiDoc board;
    board.OnNewDocument();
    QList<const CDrawDoc *> pages;
    for (int i = 0; i < 20; ++i) {
        CDrawDoc *page = board.InsertPage(board.GetPageCount(), u"ページ %1"_s.arg(i));
        addShapes(*page, 200);
        pages.append(page);
    }
    const QTemporaryDir folder;
    for (auto _ : state) {
        if (!ExportPagesAsImages(pages, folder.filePath(u"page.png"_s), {}))
            state.SkipWithError("not exported");
    }
}
// Real time, because by default the processor time of the main thread counts, which leaves out
// work done on other threads.
BENCHMARK(ExportPages)->Unit(benchmark::kMillisecond)->UseRealTime();
