/*
 * Measures how long the program takes to open, scroll and select in a cabinet of 50,000 items, to
 * print a catalogue, and to register 200 large photographs. The first three share Program, which
 * writes the cabinet to a temporary folder before the timing starts and opens it on demand. The
 * other two work on JPEG files from makePhotographs, so that reading and scaling real files is
 * part of the measure. Since much of the work is done in the event loop, the benchmarks run it
 * themselves until the result is there.
 */
#include "album/app/KORDIAApp.h"
#include "album/browse/ChildFrame.h"
#include "album/cabinet/PictureFiller.h"
#include "album/print/PrintDialogs.h"
#include "albumdb/kvDBase2.h"
#include "common/commands/CommandRegistry.h"
#include "imaging/Picture.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QPrinter>
#include <QScrollBar>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <numeric>

using namespace Qt::StringLiterals;

namespace {

constexpr int itemCount = 50'000;

// The program with one cabinet on disk, all items in one album.
struct Program
{
    // The order of the members matters: file is built from folder, and folder is destroyed last,
    // after the app that uses its files.
    QTemporaryDir folder;
    album::CKORDIAApp app;
    const QString file = folder.filePath(u"a.mms"_s);

    Program()
    {
        QCoreApplication::setApplicationVersion(u"10.0.0"_s);
        QImage picture(150, 100, QImage::Format_RGB32);
        picture.fill(QColor(120, 150, 160));
        // Encoded once and stored with every item, so that the items bring their picture along and
        // none has to be made from a file.
        const QByteArray small = picture::encode(picture, PictureKind::Kvc).value_or({});
        (void)app.OpenBases();
        (void)DB2_DBCreate(file);
        CKdDatabase db;
        (void)DB2_DBOpenExclude(file, db);
        (void)Change(db, [&] {
            const FolderId album = Need(DB2_DBRegisterFO(db, u"a"_s));
            Need(DB2_InVersion(db, u"album"_s, QCoreApplication::applicationVersion()));
            for (int i = 0; i < itemCount; ++i) {
                RegistFileInfo info;
                // Only the location part of the record is assigned here; the first item becomes
                // /home/anna/IMG_0.jpg. No such file is created.
                static_cast<FileLocation &>(info) = {u"/"_s, u"home/anna"_s, u"IMG_%1"_s.arg(i), u"jpg"_s};
                // One millisecond apart, so that no two items have the same time.
                info.Stamp = QDateTime::fromMSecsSinceEpoch(1700000000000 + i);
                info.Media = u"HARDDISK"_s; // else its picture counts as not made yet
                info.thumbnail = {u"KVC"_s, small, 150, 100};
                Need(DB2_DBRegisterFI(db, album, info));
            }
        });
    }
    album::CChildFrame *open()
    {
        album::CChildFrame *cabinet = app.OpenDocumentFile(file);
        cabinet->resize(1440, 900);
        cabinet->show();
        // Items reach the view through the event loop. WaitForMoreEvents sleeps until something
        // happens instead of spinning, and the loop ends only when all items are there.
        while (int(cabinet->GetView().GetItems().size()) < itemCount)
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        return cabinet;
    }
};

// From the double click on a cabinet to its first screen.
void openCabinet(benchmark::State &state)
{
    Program program;
    for (auto _ : state) {
        album::CChildFrame *cabinet = program.open();
        // Drawing into a pixmap makes the first screen part of the time, even without a display.
        benchmark::DoNotOptimize(cabinet->grab());
        state.PauseTiming();
        // A cabinet marked as modified would ask about its changes on closing, and nobody is there
        // to answer.
        cabinet->GetCabinet().SetModifiedFlag(false);
        cabinet->window()->close();
        delete cabinet;
        // Whatever was left to deleteLater goes now, outside the measured time, so that it does
        // not weigh on the next round.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        state.ResumeTiming();
    }
}
BENCHMARK(openCabinet)->Unit(benchmark::kMillisecond)->Iterations(5);

// A page further each time, as far as pictures never were on the screen before.
void scroll(benchmark::State &state)
{
    Program program;
    album::CChildFrame *cabinet = program.open();
    QScrollBar &bar = *cabinet->GetView().verticalScrollBar();
    for (auto _ : state) {
        // The bar stops at its maximum, so the number of iterations must not exceed the pages
        // there are, or the later ones would measure a view that stands still.
        bar.setValue(bar.value() + bar.pageStep());
        QApplication::processEvents();
        benchmark::DoNotOptimize(cabinet->GetView().grab());
    }
}
BENCHMARK(scroll)->Unit(benchmark::kMillisecond)->Iterations(200);

// As after a large import, until all commands know what they can do with it.
void selectItems(benchmark::State &state)
{
    Program program;
    album::CChildFrame *cabinet = program.open();
    // Fetched before the loop, so that only selecting is measured and not the gathering of the
    // ids.
    const ItemIds items = cabinet->GetView().GetAllItemIDs();
    for (auto _ : state) {
        cabinet->GetView().SelectItems(items);
        program.app.Commands().refresh();
        state.PauseTiming();
        // Each round has to start from an empty selection; undoing the last one is not timed.
        cabinet->GetView().SelectAll(false);
        state.ResumeTiming();
    }
}
BENCHMARK(selectItems)->Unit(benchmark::kMillisecond)->Iterations(5);

QStringList makePhotographs(const QTemporaryDir &folder, int count) // of 24 megapixels
{
    QImage large(6000, 4000, QImage::Format_RGB32);
    for (int y = 0; y < large.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(large.scanLine(y));
        // Gives each pixel a colour from its position, so that the JPEG has detail to decode. At x
        // = 1600, y = 320 red is 512000 >> 8 = 2000, of which qRgb keeps the low 8 bits, 208;
        // green is 100 and blue 20.
        for (int x = 0; x < large.width(); ++x)
            line[x] = qRgb(x * y >> 8, x >> 4, y >> 4);
    }
    QStringList files(folder.filePath(u"0.jpg"_s));
    (void)large.save(files.first());
    // The other files are copies of the first, which saves encoding 24 megapixels for each of
    // them.
    for (int i = 1; i < count; ++i) {
        files += folder.filePath(QString::number(i) + u".jpg"_s);
        (void)QFile::copy(files.first(), files.last());
    }
    return files;
}

void printCatalogue(benchmark::State &state)
{
    const QTemporaryDir folder;
    album::CatalogueAlbum photographs;
    for (const QString &file : makePhotographs(folder, 100))
        photographs.items.push_back({{}, file, u"photograph"_s});
    const album::Catalogue catalogue({photographs}, {}, {});
    CKdDatabase db; // everything is read from the files
    for (auto _ : state) {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFileName(folder.filePath(u"a.pdf"_s));
        printer.setFullPage(true);
        QList<int> pages(catalogue.GetPageCount());
        // Page numbers count from 0, so this asks for the whole catalogue in order.
        std::iota(pages.begin(), pages.end(), 0);
        (void)album::PrintPages(catalogue, printer, db, pages);
    }
}
// Wall time is used, since the CPU time of the main thread would leave out work done by other
// threads.
BENCHMARK(printCatalogue)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

// 200 photographs of 24 megapixels, until the last one has its picture. "pause": the longest time in milliseconds
// during which the window did not answer.
void registerPhotographs(benchmark::State &state)
{
    const QTemporaryDir folder;
    const QStringList files = makePhotographs(folder, 200);
    QCoreApplication::setApplicationVersion(u"10.0.0"_s);
    album::CKORDIAApp app;
    (void)app.OpenBases();
    app.Show();
    const QString file = folder.filePath(u"a.mms"_s);
    (void)DB2_DBCreate(file);
    {
        CKdDatabase db;
        (void)DB2_DBOpenExclude(file, db);
        (void)Change(db, [&] {
            Need(DB2_DBRegisterFO(db, u"a"_s));
            Need(DB2_InVersion(db, u"album"_s, QCoreApplication::applicationVersion()));
        });
    }
    // Kept over all rounds, as the worst pause is wanted and not an average.
    double longest = 0;
    for (auto _ : state) {
        album::CChildFrame *cabinet = app.OpenDocumentFile(file);
        QElapsedTimer since;
        QTimer heartbeat;
        // The timer is due every millisecond, but fires only when the event loop gets its turn. If
        // something holds the main thread for 80 ms, the next tick finds about 80 in since, and
        // that becomes the longest pause unless a longer one was seen.
        QObject::connect(&heartbeat, &QTimer::timeout, [&] { longest = std::max(longest, double(since.restart())); });
        since.start();
        heartbeat.start(1);
        app.Register(*cabinet, cabinet->GetView().GetPlace().album, album::AsProducts(files));
        // Register returns before the pictures are made, so the round lasts until none is left to
        // make.
        while (cabinet->GetCabinet().Pictures().GetLeft() > 0)
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        cabinet->GetCabinet().SetModifiedFlag(false);
    }
    state.counters["pause"] = longest;
}
BENCHMARK(registerPhotographs)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
