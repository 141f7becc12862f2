// Draws the pictures that come with the suite and that nobody supplies: materials, patterns, paper and brush reliefs,
// photo frames, door and window symbols.
//   make_assets FOLDER [--png]     .kvc files in their folders; with --png pictures that any viewer shows
#include "imaging/MaterialIndex.h"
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

struct Job
{
    QString path;
    Asset asset;
    QImage small; // for the lists, made together with the picture
};

// Patterns keep their two colours and size: they are laid side by side. All else is reduced.
QImage reduced(const QImage &image)
{
    constexpr int side = 95;
    if (image.depth() > 1)
        return image.scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    QImage tiled(side, side, QImage::Format_Mono);
    tiled.setColorTable(image.colorTable());
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            tiled.setPixel(x, y, image.pixelIndex(x % image.width(), y % image.height()));
    return tiled;
}

// The small pictures of each folder in one file, so that a list of materials is there at once.
bool writeIndexes(const QString &folder, const QList<Job> &jobs)
{
    struct Row
    {
        const char16_t *materials, *index;
    };
    for (const auto &[materials, index] :
         {Row{u"ぼかし枠/", u"gradate"}, Row{u"パターン/", u"pattern"}, Row{u"テクスチャ/", u"texture"},
          Row{u"アンダーレイ/", u"underlay"}, Row{u"額縁/", u"frame"}, Row{u"photo/", u"photoframe"},
          Row{u"picture/", u"picture"}, Row{u"photo/shape/", u"shape"}, Row{u"photo/design/", u"design"},
          Row{u"photo/solid/", u"solid"}}) {
        MaterialIndex file;
        for (const Job &job : jobs)
            if (job.asset.name.startsWith(QString::fromUtf16(materials)) && !file.add(job.path, job.small))
                return false;
        if (!file.save(folder + u"/bin/"_s + QString::fromUtf16(index) + u".bin"_s))
            return false;
    }
    return true;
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

    QList<Job> jobs;
    for (const auto group : {reliefs, surfaces, frames, textures, patterns}) // the longest first
        for (const Asset &asset : group())
            jobs << Job{folder + u'/' + asset.name + extension, asset, {}};
    for (const QString &name : {u"none.bmp"_s, u"PropNone.bmp"_s})
        jobs << Job{folder + u"/bin/"_s + name, Asset{name, nothing}, {}};
    for (const Job &job : std::as_const(jobs))
        QDir().mkpath(QFileInfo(job.path).path());
    QDir().mkpath(folder + u"/建具"_s);

    std::atomic<int> failed = fittings(folder + u"/建具"_s) ? 0 : 1;
    QThreadPool pool; // pictures share the rows of their pixels out over the common pool
    QtConcurrent::blockingMap(&pool, jobs, [&failed](Job &job) {
        const QImage image = job.asset.draw();
        job.small = reduced(image);
        const auto saved = picture::save(image, job.path, {.lossless = true, .perMetre = 150 / 0.0254});
        if (!saved) {
            std::fprintf(stderr, "%s: %s\n", qPrintable(job.path), qPrintable(saved.error().text));
            ++failed;
        }
    });
    if (!failed && !writeIndexes(folder, jobs))
        ++failed;
    std::printf("%d pictures in %s\n", int(jobs.size()) - failed, qPrintable(folder));
    return failed ? 1 : 0;
}
