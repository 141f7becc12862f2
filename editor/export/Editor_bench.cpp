/*
 * Times how the editor's view keeps up with the pointer and with scrolling, and how long twenty
 * pages take to export. FullPage sets up a board, a view and a page of shapes; its Drag presses,
 * makes a first move and then spends one timed round per further move. Send and Paint deliver
 * events and pictures synchronously, so that the drawing falls inside the round that caused it.
 * PanOverPlan and ExportPages build boards of their own, since they need other contents.
 */
#include "dxfmeta/LargePlan.h"
#include "editor/document/BoardFixture.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/export/PageExport.h"
#include "editor/frames/ProductFrames.h"
#include "editor/image/MetaObj.h"
#include "editor/view/DrawView.h"

#include <QElapsedTimer>
#include <QMouseEvent>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int objectCount = 1000;

// Fills the page row by row, 40 places across and 29 down, 100 units apart, before places repeat.
// Number 580 lands in column 20 of row 14, so it covers (2000, 1400) to (2090, 1490), and being
// even it is an ellipse. Drag presses in its middle, at (2045, 1445).
void addShapes(CDrawDoc &page, int count)
{
    for (int i = 0; i < count; ++i) {
        const Rect place(QPoint(i % 40 * 100, i / 40 % 29 * 100), {90, 90});
        AddTo<CDrawRect>(page, place, i % 2 ? ObjectKind::Rectangle : ObjectKind::Ellipse);
    }
}

} // namespace

// A full page in a window of full-screen size, worked on with the pointer.
class FullPage
{
public:
    FullPage()
    {
        board.OnNewDocument();
        view.resize(1920, 1080);
        // The view needs its page first: addShapes fills what GetDocument returns.
        view.SetPage(board.GetPage(board.FindNormalPage(0)));
        addShapes(*view.GetDocument(), objectCount);
        board.DefaultAttributes().draftDrawing = false; // objects follow, not only their frames
        board.DefaultAttributes().snapToGrid = board.DefaultAttributes().snapToGuides =
            board.DefaultAttributes().snapToPaper = false; // every move counts
        view.show();
        view.FitPage();
    }
    void Send(QEvent::Type type, QPointF at, int milliseconds)
    {
        QMouseEvent event(type, at, view.viewport()->mapToGlobal(at), Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
        // The clock runs by the given steps and not by real time, so a drag has the same
        // timestamps on a slow and on a fast machine.
        event.setTimestamp(time += quint64(milliseconds));
        QCoreApplication::sendEvent(view.viewport(), &event);
        Paint();
    }
    void Paint() // what has changed, now instead of with the next picture of the screen
    {
        // Pending events go first, as they may ask for more repainting; the request sent after
        // them is handled before sendEvent returns.
        QCoreApplication::processEvents();
        QEvent now(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&view, &now);
    }
    // Each round is one move of the pointer with the selection in the hand.
    void Drag(benchmark::State &state)
    {
        // Page coordinates become window coordinates here, so the press hits the same object
        // whatever zoom FitPage has chosen.
        const QPointF start = view.DocToClient(QPointF(2045, 1445));
        Send(QEvent::MouseButtonPress, start, 0);
        // Starts the drag ahead of the loop, half a second after the press, so that this first
        // step stays out of the measurement.
        Send(QEvent::MouseMove, start + QPointF(30, 30), 500);
        int step = 0;
        for (auto _ : state) {
            ++step;
            // Neighbouring steps differ in both directions, so the pointer has moved in each
            // round: step 299 gives (299, 299), step 300 (300, 0) and step 400 (0, 100).
            Send(QEvent::MouseMove, start + QPointF(step % 400, step % 300), 16);
        }
        Send(QEvent::MouseButtonRelease, start, 16);
    }

    // The view is built from board and tools; declared after them, it is also destroyed before
    // them.
    CMultiDoc board;
    ToolBox tools;
    CDrawView view{board, tools};

private:
    quint64 time = 1000;
};

static void DragOverFullPage(benchmark::State &state)
{
    FullPage page;
    page.Drag(state);
}
BENCHMARK(DragOverFullPage)->Unit(benchmark::kMillisecond);

// One of 201 products, with lines that cross to a plan in the middle.
static void DragFrameAmongFrames(benchmark::State &state)
{
    FullPage page;
    CDrawDoc &doc = *page.view.GetDocument();
    while (!doc.GetObjects().isEmpty())
        doc.Remove(doc.GetObjects().last());
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"a.png"_s);
    QImage picture(600, 600, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    picture.save(file);
    const CDropInfo product(u"<No>1<ファイル名>%1<品名>ペンダントライト<品番>LP-2045W<税込価格>38500"_s.arg(file));
    constexpr int count = 200;
    for (int i = 0; i <= count; ++i) {
        // Twenty columns and ten rows of frames, then one more where Drag presses: number 45
        // stands at (1120, 680), number 200 at (2045, 1445).
        const QPoint place = i < count ? QPoint(120 + i % 20 * 200, 120 + i / 20 * 280) : QPoint(2045, 1445);
        auto made = MakeProductFrame(doc, product, place, FrameKind::Equipment);
        if (!made)
            return state.SkipWithError("no frame");
        CImageGuideBox &frame = **made;
        frame.SetPosition(Rect(place - QPoint(80, 80), {160, 160}));
        CEquipInfo look;
        look.markNumber = 600 + i % 50;
        frame.SetEquipInfo(look);
        // Mirrors the place at (2000, 1400): a frame at (120, 120) gets (3880, 2680).
        frame.SetAnchor({4000 - place.x(), 2800 - place.y()});
        AddProductFrame(doc, std::move(*made));
    }
    page.view.SetPage(&doc);
    page.Drag(state);
}
BENCHMARK(DragFrameAmongFrames)->Unit(benchmark::kMillisecond);

static void DragEverything(benchmark::State &state)
{
    FullPage page;
    // Selected before the press, so that Drag starts with the whole page selected and not with a
    // single ellipse.
    page.view.Select(page.view.GetDocument()->GetObjects());
    page.Drag(state);
}
BENCHMARK(DragEverything)->Unit(benchmark::kMillisecond);

// Nothing is held: only the pointer's shape and the status bar follow.
static void HoverOverFullPage(benchmark::State &state)
{
    FullPage page;
    int step = 0;
    for (auto _ : state) {
        ++step;
        page.Send(QEvent::MouseMove, QPointF(300 + step % 1000, 300 + step % 500), 16);
    }
}
BENCHMARK(HoverOverFullPage)->Unit(benchmark::kMillisecond);

static void Scroll(benchmark::State &state)
{
    FullPage page;
    page.view.SetZoom(200);
    int step = 0;
    for (auto _ : state) {
        // Ten steps one way and ten the other in twenty rounds, so the view stays near its start
        // however many rounds are run.
        page.view.ScrollBy({0, ++step % 20 < 10 ? 30 : -30});
        page.Paint();
    }
}
BENCHMARK(Scroll)->Unit(benchmark::kMillisecond);

// A plan of 100,000 entities is moved about at two zooms: the whole page, and enlarged to ten times that.
static void PanOverPlan(benchmark::State &state)
{
    NewBoard board;
    ToolBox tools;
    CDrawView view{board, tools};
    view.resize(1920, 1080);
    CDrawDoc *page = board.GetPage(board.FindNormalPage(0));
    view.SetPage(page);
    const Result<DxfDrawing> plan = DxfDrawing::fromBytes(largePlan());
    auto drawing = std::make_unique<CMetaObj>(Rect(0, 0, 10, 10), page);
    drawing->PlaceDrawing(*plan->draw({.scale = 25, .textMode = true}), {}, false);
    page->Add(std::move(drawing));
    view.show();
    view.FitPage();
    view.SetZoom(view.GetZoom() * double(state.range(0)));
    const auto paint = [&] {
        QCoreApplication::processEvents();
        QEvent now(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&view, &now);
    };
    // The first picture is drawn ahead of the loop, so that the rounds hold just the cost of
    // moving.
    paint();
    int step = 0;
    double longest = 0;
    for (auto _ : state) {
        QElapsedTimer time;
        time.start();
        ++step;
        view.ScrollBy({step % 40 < 20 ? 25 : -25, step % 20 < 10 ? 15 : -15});
        paint();
        // The mean hides a single slow picture, so the worst round is kept beside it, in
        // milliseconds: 12,500,000 ns count as 12.5.
        longest = std::max(longest, double(time.nsecsElapsed()) / 1e6);
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(PanOverPlan)->Arg(1)->Arg(3)->Arg(10)->Unit(benchmark::kMillisecond);

// A floor plan of 72 walls and as many doors, one of which is dragged: all walls are drawn anew each time.
static void DragDoorInFloorPlan(benchmark::State &state)
{
    FullPage page;
    CDrawDoc &doc = *page.view.GetDocument();
    while (!doc.GetObjects().isEmpty())
        doc.Remove(doc.GetObjects().last());
    for (int i = 0; i < 36; ++i) {
        const QPoint at(i % 6 * 364 + 730, i / 6 * 364 + 300);
        for (const QPoint to : {at + QPoint(364, 0), at + QPoint(0, 364)}) {
            auto wall = std::make_unique<CHousingObj>(Rect(at, {1, 1}), &doc);
            wall->SetKindWord(CHousingObj::Single);
            wall->SetWallPoints({at, to});
            wall->SetWallThickness(150);
            doc.Add(std::move(wall));
            // Doors start at the middle of their walls. For i = 21 the wall along x begins at
            // (1822, 1392) and its door at (2004, 1392), 80 units wide and high, which takes in
            // the press at (2045, 1445).
            auto door = std::make_unique<CHousingObj>(Rect(at + (to - at) / 2, {80, 80}), &doc, ObjectKind::Fitting);
            door->JoinWall();
            doc.Add(std::move(door));
        }
    }
    page.view.SetPage(&doc);
    page.Drag(state); // there is one in the middle of the page
    // A press that missed the doors would time empty moves, so the run counts as failed when no
    // single object is selected.
    if (!page.view.GetSingleSelection())
        state.SkipWithError("no door");
}
BENCHMARK(DragDoorInFloorPlan)->Unit(benchmark::kMillisecond);

// Twenty pages as PNG on all cores; taskset -c 0 shows how long one takes.
static void ExportPages(benchmark::State &state)
{
    NewBoard board;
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
// The work is spread over threads, and the CPU time of the calling thread leaves the others out;
// hence the real time.
BENCHMARK(ExportPages)->Unit(benchmark::kMillisecond)->UseRealTime();
