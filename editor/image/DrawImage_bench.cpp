/*
 * Measures how fast a page full of large photographs is painted, first cold and then while it is
 * scrolled. PhotoPage builds a board in memory with the JPEG files embedded, and photoPage paints
 * its page through the page renderer into an image as large as a screen. Sharp copies are made in
 * the background by DisplayCopies and need the event loop, so the function waits for them before
 * the timed iterations begin.
 */
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/image/DrawImage.h"
#include "imaging/DisplayCopies.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>

#include <benchmark/benchmark.h>

namespace {

// Twenty different photographs of 24 megapixels on one page.
struct PhotoPage
{
    CMultiDoc board;
    CDrawDoc *page = nullptr;
    qint64 fileBytes = 0;

    PhotoPage()
    {
        board.OnNewDocument();
        page = board.GetFirstShownPage();
        QImage image(6000, 4000, QImage::Format_RGB32);
        quint32 seed = 1;
        for (int y = 0; y < image.height(); ++y) {
            auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
            for (int x = 0; x < image.width(); ++x) {
                seed = seed * 1664525 + 1013904223;
                // The top four bits of the seed give 0 to 15, so red stays between 40 and 175 and
                // no channel overflows. The fixed start value gives the same picture on every run.
                const int noise = int(seed >> 28);
                line[x] = qRgb(100 + int(60 * std::sin(x / 90.0)) + noise, 120 + noise,
                               (x / 400 + y / 300) % 2 ? 160 + noise : 60 + noise);
            }
        }
        const QByteArray jpeg = *picture::encode(image, PictureKind::Jpeg, {.quality = 90});
        const QString path = QStringLiteral("/tmp/board-bench.jpg");
        for (int i = 0; i < 20; ++i) {
            QFile file(path);
            file.open(QIODevice::WriteOnly);
            file.write(jpeg);
            file.close();
            auto *object = static_cast<CDrawImage *>(page->Add(std::make_unique<CDrawImage>(Rect(), page)));
            (void)object->PlacePictureFile(path, {}, false);
            // Five columns and four rows: the last picture ends at 2880 by 1810 units, at a scale
            // of 0.6 that is 1728 by 1086 pixels, so the unscrolled screen shows the whole page of
            // pictures.
            object->SetPosition(Rect({100 + i % 5 * 560, 100 + i / 5 * 450}, QSize(540, 360)));
            fileBytes += jpeg.size();
        }
        QFile::remove(path);
    }
};

void paint(QImage &screen, const CDrawDoc &page, int scrolled, bool fullQuality)
{
    screen.fill(Qt::gray);
    QPainter painter(&screen);
    // The shift comes before the scale, so it counts in screen pixels and not in units.
    painter.translate(0, -scrolled);
    painter.scale(0.6, 0.6); // the page fills a screen of 1920 pixels
    PageOptions options;
    options.fullQuality = fullQuality;
    paintPage(painter, page, options);
}

void photoPage(benchmark::State &state)
{
    PhotoPage photos;
    QImage screen(1920, 1200, QImage::Format_RGB32);
    QElapsedTimer time;
    time.start();
    paint(screen, *photos.page, 0, true);
    const double first = double(time.nsecsElapsed()) / 1e6;
    while (DisplayCopies::instance().isBusy())
        QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
    state.counters["first paint ms"] = first;
    state.counters["all sharp after ms"] = double(time.nsecsElapsed()) / 1e6;
    int scrolled = 0;
    for (auto _ : state)
        paint(screen, *photos.page, ++scrolled % 300, state.range(0));
    state.counters["copies MB"] = double(DisplayCopies::instance().bytes()) / 1e6;
    state.counters["files MB"] = double(photos.fileBytes) / 1e6;
}
BENCHMARK(photoPage)->ArgName("full quality")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
