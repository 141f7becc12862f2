// Draws the pictures that come with the suite and that nobody supplies: materials, patterns, paper and brush reliefs,
// photo frames, garden parts, door and window symbols.
//   make_assets FOLDER [--png]     .kvc files in their folders; with --png pictures that any viewer shows
#include "imaging/Picture.h"
#include "tools/make_assets/Assets.h"

#include <QDir>
#include <QFileInfo>
#include <QGuiApplication>
#include <QPainter>
#include <QThreadPool>
#include <QtConcurrentMap>

#include <atomic>
#include <cstdio>

using namespace Qt::StringLiterals;

namespace {

// The entry "none" of picture lists.
QImage nothing()
{
    QImage image(95, 95, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter p(&image);
    p.setRenderHint(QPainter::Antialiasing);
    p.setPen(QPen(QColor(0xc8, 0x50, 0x48), 1.5));
    p.drawLine(QPointF(0, 95), QPointF(95, 0));
    return image;
}

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication app(argc, argv);
    const QString folder = app.arguments().value(1);
    if (folder.isEmpty())
        return std::fprintf(stderr, "make_assets FOLDER [--png]\n"), 2;
    const QString extension = app.arguments().contains(u"--png"_s) ? u".png"_s : u".kvc"_s;

    QList<std::pair<QString, Asset>> jobs;
    for (const auto group : {reliefs, exterior, frames, textures, patterns}) // the longest first
        for (const Asset &asset : group())
            jobs << std::pair(folder + u'/' + asset.name + extension, asset);
    for (const QString &name : {u"none.bmp"_s, u"PropNone.bmp"_s})
        jobs << std::pair(folder + u"/bin/"_s + name, Asset{name, nothing});
    for (const auto &[path, asset] : jobs)
        QDir().mkpath(QFileInfo(path).path());
    QDir().mkpath(folder + u"/建具"_s);

    std::atomic<int> failed = fittings(folder + u"/建具"_s) ? 0 : 1;
    QThreadPool pool; // pictures share the rows of their pixels out over the common pool
    QtConcurrent::blockingMap(&pool, jobs, [&failed](const std::pair<QString, Asset> &job) {
        const auto saved = picture::save(job.second.draw(), job.first, {.lossless = true, .perMetre = 150 / 0.0254});
        if (!saved) {
            std::fprintf(stderr, "%s: %s\n", qPrintable(job.first), qPrintable(saved.error().text));
            ++failed;
        }
    });
    std::printf("%d pictures in %s\n", int(jobs.size()) - failed, qPrintable(folder));
    return failed ? 1 : 0;
}
