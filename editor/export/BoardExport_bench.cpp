/*
 * Measures how long a board full of large photographs takes to become pictures, a PDF, slides or
 * web pages. The board and its photographs are built once for each benchmark and then only read,
 * while every round of the loop runs a whole export into the same temporary folder. An export that
 * fails marks its benchmark as failed.
 */
#include "editor/document/MultiDoc.h"
#include "editor/export/HtmlExport.h"
#include "editor/export/PptxExport.h"
#include "editor/image/DrawImage.h"
#include "imaging/Picture.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

// 50 pages with four photographs of 12 megapixels each, as they come from a camera.
class Photographs
{
public:
    Photographs()
    {
        board.OnNewDocument();
        while (board.GetNormalPageCount() < 50)
            board.AddPage(board.GetNewPageName());
        QImage photo(4000, 3000, QImage::Format_RGB32);
        for (int i = 0; i < 20; ++i) {
            // Seeded by the number of the photograph, so each run of the program makes the same
            // pixels and its times can be compared.
            quint32 noise = quint32(i) + 1;
            for (int y = 0; y < photo.height(); ++y) {
                auto *line = reinterpret_cast<QRgb *>(photo.scanLine(y));
                for (int x = 0; x < photo.width(); ++x) {
                    noise = noise * 1664525 + 1013904223;
                    // The upper three bits give a grain of 0 to 7; the multiplication is unsigned
                    // and may wrap round.
                    const int grain = int(noise >> 29);
                    line[x] = qRgb((x / 20 + grain) & 255, (y / 15 + i * 10 + grain) & 255,
                                   ((x + y) / 40 + grain) & 255);
                }
            }
            (void)picture::save(photo, Path(u"photo%1.jpg"_s.arg(i)));
        }
        for (int n = 0; n < 50; ++n) {
            // The normal pages come after the master pages.
            CDrawDoc *page = board.GetPage(board.GetMasterPageCount() + n);
            pages += page;
            for (int i = 0; i < 4; ++i) {
                auto image = std::make_unique<CDrawImage>(Rect(), page);
                (void)image->LoadPictureFile(Path(u"photo%1.jpg"_s.arg((n * 4 + i) % 20)), true);
                // Two by two: number 3 has its corner at (2100, 1500). With 200 frames for 20
                // photographs, each one is used ten times.
                image->SetPosition(Rect(QPoint(100 + i % 2 * 2000, 100 + i / 2 * 1400), {1800, 1300}));
                page->Add(std::move(image));
            }
        }
    }
    QString Path(const QString &name) const { return folder.filePath(name); }

    // Declared before the board, so it is destroyed after it and the files outlast their user.
    QTemporaryDir folder;
    CMultiDoc board;
    QList<const CDrawDoc *> pages;
};

// Making the photographs does not count.
template <class Export>
void Measure(benchmark::State &state, Export run)
{
    // Each benchmark passes a lambda of its own type and so has its own set. Being static, it is
    // kept when the library calls the benchmark again.
    static const Photographs photographs;
    for (auto _ : state)
        if (!run(photographs))
            state.SkipWithError("failed");
}

} // namespace

// What the others are measured by.
static void FiftyPagesAsPictures(benchmark::State &state)
{
    Measure(state, [](const Photographs &p) { return bool(ExportPagesAsImages(p.pages, p.Path(u"a.jpg"_s), {})); });
}
// Wall clock time counts, as work on other threads would not show in the processor time of this
// one.
BENCHMARK(FiftyPagesAsPictures)->Unit(benchmark::kMillisecond)->UseRealTime();

static void FiftyPagesAsPdf(benchmark::State &state)
{
    Measure(state, [](const Photographs &p) { return bool(ExportPdf(p.pages, p.Path(u"a.pdf"_s), {})); });
}
BENCHMARK(FiftyPagesAsPdf)->Unit(benchmark::kMillisecond)->UseRealTime();

static void FiftyPagesAsSlides(benchmark::State &state)
{
    Measure(state, [](const Photographs &p) { return bool(ExportPptx(p.board, p.Path(u"a.pptx"_s))); });
}
BENCHMARK(FiftyPagesAsSlides)->Unit(benchmark::kMillisecond)->UseRealTime();

static void FiftyPagesAsWebPages(benchmark::State &state)
{
    Measure(state, [](const Photographs &p) { return bool(ExportHtml(p.board, p.Path(u"a.html"_s), {})); });
}
BENCHMARK(FiftyPagesAsWebPages)->Unit(benchmark::kMillisecond)->UseRealTime();
