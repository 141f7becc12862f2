// How long the user waits with a page of 50 megapixels: for files, for the first sight of a filter, and for a sign of
// life from long work. The CPU column of the previews counts all cores together. "silence" is the longest time in
// milliseconds without a question to progress.
#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterPreview.h"
#include "imaging/engine/filters/Filters.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// 8660 × 5774 makes 50,002,840 pixels, at four bytes each about 200 MB of raw RGBA.
constexpr QSize large(8660, 5774);

// Areas, edges and some grain, as photographs of rooms have them.
const QImage &photo()
{
    // Made at the first call and shared from then on. Document asks for it ahead of the timed
    // loops, so painting it is not counted.
    static const QImage image = [] {
        QImage made(large, QImage::Format_RGBA8888);
        quint32 grain = 1;
        for (int y = 0; y < large.height(); ++y) {
            uchar *p = made.scanLine(y);
            for (int x = 0; x < large.width(); ++x, p += 4) {
                // The fixed seed and the wrapping of 32 bits give the same grain in each run, so
                // results stay comparable.
                grain = grain * 1664525 + 1013904223;
                // The divisions come first and give flat blocks of 700 × 500 pixels: x = 1400, y =
                // 500 yields 2 · 37 + 1 · 53 = 127. The top three bits of the grain add 0 to 7.
                const int area = (x / 700 * 37 + y / 500 * 53) % 160, noise = int(grain >> 29);
                // The sums stay below 256, so the casts never wrap: green, the highest, reaches 50
                // + 159 + 29 + 7 = 245.
                p[0] = uchar(60 + area + noise), p[1] = uchar(50 + area + x * 30 / large.width() + noise),
                p[2] = uchar(40 + area + y * 40 / large.height()), p[3] = 255;
            }
        }
        return made;
    }();
    return image;
}

// An engine with one image, one page and one layer that holds the photo. Each initialiser uses
// members above it, so the order of declaration must stay.
struct Document
{
    Engine engine;
    CQXImageManager &images = engine.images;
    ImageId image = *images.CreateImage();
    PageId page = *images.CreatePage(image, {u"p"_s, large}, 1);
    LayerId layer = *images.CreateLayer(page, 1, {});
    Document() { (void)images.OverwriteLayerBitmap(layer, {}, photo()); }
};

// Measures the gaps between calls of progress. Call begin() right before the work and end() right
// after it in each iteration, then tell() once after the loop.
struct Silence
{
    QElapsedTimer since;
    // Neither is reset by begin(): longest is the worst gap of all iterations, calls is their sum,
    // which tell() turns into an average.
    qint64 longest = 0, calls = 0;
    // Around the work that is listened to.
    void begin() { since.start(); }
    // The stretch after the last question counts too. Work that never asks is a single silence as
    // long as itself.
    void end() { longest = std::max(longest, since.elapsed()); }
    Progress progress()
    {
        // The function holds this object's address, so the object must outlive the work. It
        // answers true each time, so the work is never cancelled from here.
        return [this](int) {
            longest = std::max(longest, since.restart());
            ++calls;
            return true;
        };
    }
    void tell(benchmark::State &state)
    {
        state.counters["silence"] = double(longest);
        state.counters["calls"] = double(calls) / double(state.iterations());
    }
};

void Save(benchmark::State &state, const char *name)
{
    Document document;
    const QTemporaryDir folder;
    Silence silence;
    for (auto _ : state) {
        silence.begin();
        if (!document.images.SaveImage(document.image, folder.filePath(QString::fromLatin1(name)), {},
                                       silence.progress()))
            state.SkipWithError("not saved");
        silence.end();
    }
    silence.tell(state);
}

// The file is written once, before the loop and without the listener, so neither time nor silence
// includes the saving.
void Open(benchmark::State &state, const char *name)
{
    Document document;
    const QTemporaryDir folder;
    const QString path = folder.filePath(QString::fromLatin1(name));
    (void)document.images.SaveImage(document.image, path);
    Silence silence;
    for (auto _ : state) { // to the first picture in the window
        silence.begin();
        const auto image = document.images.LoadImageA(path, {}, silence.progress());
        // Listening stops before the first view is composed: the time covers loading and view, the
        // silence the loading alone.
        silence.end();
        if (!image)
            return state.SkipWithError("not opened");
        benchmark::DoNotOptimize(
            document.images.GetViewImage3(document.images.GetPage(*image, 1), {200000, {0, 0, 1732, 1080}}));
        // Deleting is kept out of the time, but it has to happen, or each iteration would leave
        // another 50 megapixels in memory.
        state.PauseTiming();
        (void)document.images.DeleteImage(*image);
        state.ResumeTiming();
    }
    silence.tell(state);
}

// Registers one bench for four file names. The last line has no semicolon, because the use of the
// macro brings it.
#define FILES(bench)                                                                                                   \
    BENCHMARK_CAPTURE(bench, jpeg, "a.jpg")->Unit(benchmark::kMillisecond)->UseRealTime();                             \
    BENCHMARK_CAPTURE(bench, png, "a.png")->Unit(benchmark::kMillisecond)->UseRealTime();                              \
    BENCHMARK_CAPTURE(bench, tiff, "a.tif")->Unit(benchmark::kMillisecond)->UseRealTime();                             \
    BENCHMARK_CAPTURE(bench, layered, "a.kvc")->Unit(benchmark::kMillisecond)->UseRealTime()
FILES(Open);
FILES(Save);

void Rotate(benchmark::State &state)
{
    Document document;
    Silence silence;
    for (auto _ : state) {
        // Its destructor rolls back at the end of each iteration, so the next one turns the
        // original page and not one already turned.
        Transaction change(document.engine.undo, document.image, u"r"_s); // taken back
        silence.begin();
        (void)document.images.RotatePage(document.page, 10, Qt::white, silence.progress());
        silence.end();
    }
    silence.tell(state);
}
BENCHMARK(Rotate)->Unit(benchmark::kMillisecond)->UseRealTime();

void Apply(benchmark::State &state, const char *plugin)
{
    Document document;
    Silence silence;
    for (auto _ : state) {
        // Never committed, so the filter meets the same unfiltered photo in each iteration.
        Transaction change(document.engine.undo, document.image, u"f"_s);
        silence.begin();
        (void)document.engine.plugins.Run(PluginKind::Filter, QString::fromLatin1(plugin), 1, document.image,
                                          ParamSource::Defaults, {}, silence.progress());
        silence.end();
    }
    silence.tell(state);
}
BENCHMARK_CAPTURE(Apply, watercolor, "qxEWaterColor")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Apply, median, "qxENoise")->Unit(benchmark::kMillisecond)->UseRealTime();

// Every filter with its defaults, the whole page in a window: from the first request to a picture, and (all) until
// nothing is missing.
void Preview(benchmark::State &state, const QString &plugin, int element, bool all)
{
    Document document;
    const FilterElement *filter = document.engine.plugins.filter(plugin, element);
    // The window below is 1732 pixels wide, a fifth of the 8660 of the page.
    const Zoom zoom = 200000;
    const auto show = [&](const FilterPreview *preview) {
        ViewRequest request{zoom, {0, 0, 1732, 1080}};
        request.preview = preview ? preview->overlay() : nullptr;
        benchmark::DoNotOptimize(document.images.GetViewImage3(document.page, request));
    };
    show(nullptr); // the user has seen the page
    for (auto _ : state) {
        const auto preview = FilterPreview::begin(document.images, *filter, defaultsOf(filter->params), document.layer);
        if (!preview)
            return state.SkipWithError("its pictures are not installed");
        (*preview)->request({{}, large}, zoom);
        // The results arrive through the event loop, so it has to run here. Waiting for events
        // sleeps between them, which keeps idle turns out of the CPU column.
        while (all ? (*preview)->isBusy() : !(*preview)->overlay())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        // Drawing with the overlay belongs to the wait, as only then is there something to see.
        show(preview->get());
    }
}

// The filters are known only at run time, so they are registered while static objects are set up.
// The constant exists just to run this code.
const bool registered = [] {
    for (const bool all : {false, true})
        for (const FilterElement &filter : colorFilters() + detailFilters() + artFilters())
            benchmark::RegisterBenchmark(u"Preview%1/%2/%3"_s.arg(all ? u"Whole"_s : u"First"_s, filter.plugin)
                                             .arg(filter.number)
                                             .toLatin1()
                                             .constData(),
                                         [=, plugin = filter.plugin, element = filter.number](benchmark::State &state) {
                                             // Plugin and element are copies: the list that the
                                             // filter came from is gone when the benchmark runs.
                                             Preview(state, plugin, element, all);
                                         })
                ->Unit(benchmark::kMillisecond)
                ->MeasureProcessCPUTime()
                ->UseRealTime();
    return true;
}();

} // namespace

} // namespace engine
