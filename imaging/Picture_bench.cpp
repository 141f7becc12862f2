/*
 * Times the decoding and encoding of a large made-up photograph, with the JPEG library's own
 * reduced decoding as the measure to compare with. photograph() builds the JPEG once for each
 * width, and the benchmarks share it. They prepare their input before the timed loop, so that only
 * the work in question counts. The last one reads real files, to compare one thread with the
 * loader.
 */
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"

#include <QEventLoop>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <turbojpeg.h>

namespace {

// As a camera makes them: soft areas, edges and some noise.
const QByteArray &photograph(QSize size)
{
    // Kept by width alone, so two sizes of the same width would share one picture. A new size may
    // move the entries of the hash, so a returned reference should be used before another size is
    // asked for.
    static QHash<int, QByteArray> made;
    QByteArray &jpeg = made[size.width()];
    if (!jpeg.isEmpty())
        return jpeg;
    QImage image(size, QImage::Format_RGB32);
    // A fixed seed gives the same picture in each run, which keeps the times comparable.
    quint32 seed = 1;
    for (int y = 0; y < size.height(); ++y) {
        QRgb *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < size.width(); ++x) {
            seed = seed * 1664525 + 1013904223;
            // The top four bits give noise from 0 to 15, the wave lies between -60 and 60. Red
            // thus stays within 40 and 175, and no channel leaves 0 to 255, which qRgb would wrap
            // round.
            const int noise = int(seed >> 28), wave = int(60 * std::sin(x / 90.0) * std::cos(y / 70.0));
            line[x] = qRgb(100 + wave + noise, 120 + wave / 2 + noise,
                           (x / 400 + y / 300) % 2 ? 160 + noise : 60 + noise);
        }
    }
    return jpeg = *picture::encode(image, PictureKind::Jpeg, {.quality = 90});
}
constexpr QSize camera(6000, 4000);

// The measure: what the JPEG library takes for its own reduced decoding.
void jpegLibraryReduced(benchmark::State &state)
{
    const QByteArray &jpeg = photograph(camera);
    // An eighth is 750 x 500, a reduction that the library can make while decoding.
    const QSize size = camera / 8;
    QImage image(size, QImage::Format_RGB32);
    tjhandle handle = tjInitDecompress();
    for (auto _ : state)
        tjDecompress2(handle, reinterpret_cast<const uchar *>(jpeg.constData()), ulong(jpeg.size()), image.bits(),
                      size.width(), int(image.bytesPerLine()), size.height(), TJPF_BGRA, 0);
    tjDestroy(handle);
}
BENCHMARK(jpegLibraryReduced)->Unit(benchmark::kMillisecond);

void thumbnailOf24Megapixels(benchmark::State &state)
{
    // The JPEG lies in memory, so reading from disk is not part of the time.
    const QByteArray &jpeg = photograph(camera);
    for (auto _ : state)
        benchmark::DoNotOptimize(picture::decode(jpeg, {.size = {300, 200}}));
}
BENCHMARK(thumbnailOf24Megapixels)->Unit(benchmark::kMillisecond);

void wholeOf24Megapixels(benchmark::State &state)
{
    const QByteArray &jpeg = photograph(camera);
    for (auto _ : state)
        benchmark::DoNotOptimize(picture::decode(jpeg));
}
BENCHMARK(wholeOf24Megapixels)->Unit(benchmark::kMillisecond);

void fileOfKind(benchmark::State &state, PictureKind kind, QSize wanted)
{
    // TIFF is stored unpacked here, so its times show reading and reducing rather than unpacking.
    const QByteArray file = *picture::encode(*picture::decode(photograph(camera)), kind,
                                             {.tiff = picture::TiffPacking::None});
    for (auto _ : state)
        benchmark::DoNotOptimize(picture::decode(file, {.size = wanted}));
}
BENCHMARK_CAPTURE(fileOfKind, thumbnailOfTiff, PictureKind::Tiff, {300, 200})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(fileOfKind, thumbnailOfBmp, PictureKind::Bmp, {300, 200})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(fileOfKind, thumbnailOfPng, PictureKind::Png, {300, 200})->Unit(benchmark::kMillisecond);
// An empty size asks for the whole picture.
BENCHMARK_CAPTURE(fileOfKind, wholeTiff, PictureKind::Tiff, {})->Unit(benchmark::kMillisecond);

void savingTiff(benchmark::State &state)
{
    // Decoded once outside the loop, so that only the encoding is timed.
    const QImage image = *picture::decode(photograph(camera));
    for (auto _ : state)
        benchmark::DoNotOptimize(picture::encode(image, PictureKind::Tiff));
}
BENCHMARK(savingTiff)->Unit(benchmark::kMillisecond);

// Compare with one thread's time for as many: all cores should share them.
void thousandThumbnails(benchmark::State &state)
{
    const QTemporaryDir folder;
    const QByteArray &jpeg = photograph({3000, 2000});
    QStringList paths;
    for (int i = 0; i < 1000; ++i) {
        // The same bytes under a thousand names, so that each thumbnail is asked for by a path of
        // its own.
        paths.append(folder.filePath(QString::number(i) + ".jpg"));
        QFile file(paths.last());
        file.open(QIODevice::WriteOnly);
        file.write(jpeg);
    }
    for (auto _ : state) {
        // The argument chooses the way: 1 for the loader, 0 for one after the other in this
        // thread.
        if (state.range(0)) {
            ThumbnailLoader loader;
            QEventLoop loop;
            int count = 0;
            // Connected before the first request, so that no signal is missed. With the loop as
            // receiver, the count changes in this thread only, even if the signal comes from
            // another one.
            QObject::connect(&loader, &ThumbnailLoader::ready, &loop, [&] {
                if (++count == paths.size())
                    loop.quit();
            });
            for (const QString &path : paths)
                loader.thumbnail(path);
            // Returns when as many signals have come as there are paths.
            loop.exec();
        } else {
            for (const QString &path : paths)
                benchmark::DoNotOptimize(ThumbnailLoader::ofPicture(path, 300));
        }
    }
}
// One pass already makes a thousand thumbnails, so it is not repeated. Real time is what counts,
// because the processor time of a thread that waits for others would say little.
BENCHMARK(thousandThumbnails)
    ->ArgName("all cores")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
