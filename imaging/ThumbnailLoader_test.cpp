/*
 * Runs real loaders on files in a temporary folder and counts how often their maker is called, to
 * tell a picture that was made from one found in memory or in the cache folder. The helper load()
 * turns the signals into a plain result by running an event loop until each path has its answer.
 */
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"

#include <QEventLoop>
#include <QFile>
#include <QTemporaryDir>
#include <QTimer>

#include <atomic>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// What a loader answers for each path, once all answers are there.
QHash<QString, QImage> load(ThumbnailLoader &loader, const QStringList &paths)
{
    // Needs paths without duplicates, since the loop ends when there are as many entries as paths.
    // A failure is entered as a null image.
    QHash<QString, QImage> found;
    QEventLoop loop;
    const auto note = [&](const QString &path, const QImage &image) {
        found.insert(path, image);
        if (found.size() == paths.size())
            loop.quit();
    };
    QObject::connect(&loader, &ThumbnailLoader::ready, &loop, note);
    QObject::connect(&loader, &ThumbnailLoader::failed, &loop, [&](const QString &path) { note(path, {}); });
    // Ends the wait after 30 seconds if an answer stays out; what has been found by then is
    // returned.
    QTimer::singleShot(30'000, &loop, &QEventLoop::quit);
    for (const QString &path : paths)
        if (const QImage image = loader.thumbnail(path); !image.isNull())
            found.insert(path, image);
    // Answers from the pool arrive as events on this thread, so none can come before the loop
    // runs.
    if (found.size() < paths.size())
        loop.exec();
    return found;
}

} // namespace

TEST(ThumbnailLoader, MakesEachStateOfAFileOnce)
{
    const QTemporaryDir folder;
    const QString photo = folder.filePath(u"photo.jpg"_s), broken = folder.filePath(u"broken.jpg"_s);
    QImage image(600, 300, QImage::Format_RGB32);
    image.fill(Qt::red);
    ASSERT_TRUE(picture::save(image, photo));
    // An empty file: its maker is called and fails, which still counts as one call.
    QFile(broken).open(QIODevice::WriteOnly);

    // Atomic because makers run on pool threads.
    std::atomic<int> made = 0;
    const auto counted = [&](const QString &path, int side) {
        ++made;
        return ThumbnailLoader::ofPicture(path, side);
    };
    {
        // This loader goes at the end of the block and its memory with it, so that the next one
        // can find the photo only in the cache folder.
        ThumbnailLoader loader(100);
        loader.setMaker({}, counted);
        const auto found = load(loader, {photo, broken});
        EXPECT_EQ(found[photo].size(), QSize(100, 50));
        EXPECT_TRUE(found[broken].isNull());
        EXPECT_EQ(loader.thumbnail(photo), found[photo]); // at hand now
        EXPECT_EQ(made, 2);
    }
    ThumbnailLoader loader(100);
    loader.setMaker({}, counted);
    EXPECT_EQ(load(loader, {photo})[photo].size(), QSize(100, 50));
    EXPECT_EQ(made, 2); // the next run of the program finds it in the cache folder

    for (const QColor colour : {Qt::green, Qt::yellow}) { // the same item of another cabinet
        loader.setMaker(u"item"_s, [colour](const QString &, int side) -> Result<QImage> {
            QImage item(side, side, QImage::Format_RGB32);
            item.fill(colour);
            return item;
        });
        // Yellow in the second pass shows that setMaker() forgot the green picture, which would
        // otherwise still be at hand under the same key.
        EXPECT_EQ(load(loader, {u"item:1"_s})[u"item:1"_s].pixelColor(0, 0), colour);
    }

    image.fill(Qt::blue);
    // Same path, other content: 300 by 300 gives 100 by 100 instead of 100 by 50, and the maker
    // runs a third time.
    ASSERT_TRUE(picture::save(image.copy(0, 0, 300, 300), photo));
    EXPECT_EQ(load(loader, {photo})[photo].size(), QSize(100, 100));
    EXPECT_EQ(made, 3);
}
