/*
 * Measures undo, deletion, opening and saving on boards of thousands of objects. Each benchmark
 * builds its board before the timed loop, or with the clock paused, so that only the operation
 * itself counts. addShapes fills the pages for all of them.
 */
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/image/DrawImage.h"

#include <QRandomGenerator>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

// Replaces whatever the page held, so DeleteObjects can call it again for each round.
void addShapes(CDrawDoc &page, int count)
{
    std::vector<std::unique_ptr<CDrawObj>> objects;
    for (int i = 0; i < count; ++i) {
        // A grid of 40 columns and 29 rows, 100 apart, that starts again at the top: shape 1200 is
        // in row 30 % 29 = 1, at (0, 100), over shape 40.
        const Rect place(QPoint(i % 40 * 100, i / 40 % 29 * 100), {90, 90});
        auto shape = std::make_unique<CDrawRect>(place, nullptr, i % 2 ? ObjectKind::Rectangle : ObjectKind::Ellipse);
        // SetObjects gives no ids, so they are set here, from 1 because 0 counts as having none.
        shape->SetId(quint16(i + 1));
        objects.push_back(std::move(shape));
    }
    page.SetObjects(std::move(objects));
}

} // namespace

// One step on a page of 2,000 objects, in a board with 200 MB of pictures; these may be plans, on which the others lie.
static void UndoStep(benchmark::State &state)
{
    CMultiDoc board;
    board.OnNewDocument();
    CDrawDoc *page = board.GetPage(1);
    addShapes(*page, 1960);
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"noise.png"_s);
    QImage noise(1300, 1300, QImage::Format_RGB32); // about 5 MB, which each object reads for itself
    // Noise hardly shrinks as PNG: 1300 * 1300 * 3 bytes are about 5 MB, and 40 pictures make the
    // 200 MB.
    QRandomGenerator::global()->fillRange(reinterpret_cast<quint32 *>(noise.bits()), noise.sizeInBytes() / 4);
    noise.save(file);
    for (int i = 0; i < 40; ++i) {
        auto picture = std::make_unique<CDrawImage>();
        picture->SetId(page->NewObjectId());
        if (!picture->LoadPictureFile(file, false))
            state.SkipWithError("no picture");
        picture->SetScaleImage(state.range(0));
        page->Add(std::move(picture));
    }
    for (auto _ : state) {
        board.Undo().Begin({page, {}}, UndoScope::Page);
        // Gives the page a new revision without changing an object.
        page->InvalidateArea({});
        board.Undo().End(TransactionEnd::Keep, 20);
    }
}
BENCHMARK(UndoStep)->Arg(false)->Arg(true)->Unit(benchmark::kMillisecond);

static void UndoAndRedo(benchmark::State &state)
{
    CMultiDoc board;
    board.OnNewDocument();
    CDrawDoc *page = board.GetPage(1);
    addShapes(*page, 2000);
    board.Undo().Begin({page, {}}, UndoScope::Page);
    page->InvalidateArea({});
    board.Undo().End(TransactionEnd::Keep, 20);
    // Undo and redo take turns, so the one step kept above serves any number of rounds.
    bool redo = false;
    for (auto _ : state) {
        board.Undo().UndoRedo({page, {}}, redo);
        redo = !redo;
    }
}
BENCHMARK(UndoAndRedo)->Unit(benchmark::kMillisecond);

// Ten times as many should take ten times as long.
static void DeleteObjects(benchmark::State &state)
{
    CMultiDoc board;
    board.OnNewDocument();
    CDrawDoc *page = board.GetPage(1);
    for (auto _ : state) {
        state.PauseTiming();
        addShapes(*page, int(state.range(0)));
        state.ResumeTiming();
        while (!page->GetObjects().isEmpty()) {
            CDrawObj *last = page->GetObjects().last();
            // The search makes the page build its index of ids, which Remove then has to keep up
            // to date. If each removal threw it away, each round would build it anew, and ten
            // times the objects would take about a hundred times as long.
            if (page->FindObject(last->GetId()) == last)
                page->Remove(last);
        }
    }
}
BENCHMARK(DeleteObjects)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);

static void OpenBoardOf10000Objects(benchmark::State &state)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.dmt"_s);
    CMultiDoc board;
    board.OnNewDocument();
    for (int i = 1; i <= 5; ++i) {
        // A new board already has its page 1, so only four are added.
        if (i > 1)
            board.AddPage(board.GetNewPageName());
        addShapes(*board.GetPage(i), 2000);
    }
    if (!board.OnSaveDocument(path))
        state.SkipWithError("cannot save");
    for (auto _ : state) {
        // The board also dies inside the loop, so the time includes freeing its objects.
        CMultiDoc opened;
        if (!opened.OnOpenDocument(path))
            state.SkipWithError("cannot open");
    }
}
BENCHMARK(OpenBoardOf10000Objects)->Unit(benchmark::kMillisecond);

static void SaveBoardOf10000Objects(benchmark::State &state)
{
    const QTemporaryDir folder;
    CMultiDoc board;
    board.OnNewDocument();
    for (int i = 1; i <= 5; ++i) {
        if (i > 1)
            board.AddPage(board.GetNewPageName());
        addShapes(*board.GetPage(i), 2000);
    }
    for (auto _ : state)
        if (!board.SaveCopy(folder.filePath(u"a.dmt"_s)))
            state.SkipWithError("cannot save");
}
BENCHMARK(SaveBoardOf10000Objects)->Unit(benchmark::kMillisecond);
