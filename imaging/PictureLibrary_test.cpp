/*
 * Checks how libraries are listed, searched, filled and loaded. The fixture points the data and
 * user folders at a temporary directory through environment variables, so its tests see just the
 * pictures they put there. The tests of InstalledPictures do without it and look at the pictures
 * that come with the program.
 */
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "platform/Folders.h"
#include "platform/Language.h"

#include <QDir>
#include <QPainter>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct PictureLibrary : testing::Test
{
    QTemporaryDir folder;
    // Members are initialised before the constructor's body runs, so these hold the values from
    // before the test.
    const QByteArray data = qgetenv("TAVLO_DATA_DIR"), user = qgetenv("TAVLO_USER_DIR");

    PictureLibrary()
    {
        qputenv("TAVLO_DATA_DIR", folder.filePath(u"data"_s).toUtf8());
        qputenv("TAVLO_USER_DIR", folder.filePath(u"user"_s).toUtf8());
    }
    ~PictureLibrary() override
    {
        // A null value means that the variable was not set, so it is removed again instead of
        // being left empty.
        data.isNull() ? qunsetenv("TAVLO_DATA_DIR") : qputenv("TAVLO_DATA_DIR", data);
        user.isNull() ? qunsetenv("TAVLO_USER_DIR") : qputenv("TAVLO_USER_DIR", user);
    }
    QString Put(const QString &name, QColor color = Qt::gray) const
    {
        const QString path = folder.filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QImage image(8, 8, QImage::Format_RGB32);
        image.fill(color);
        // ASSERT_TRUE would not compile here, as it returns without a value.
        EXPECT_TRUE(picture::save(image, path));
        return path;
    }
    // An asterisk marks the user's own pictures, so one comparison covers order, title and origin.
    static QStringList Titles(const QString &library)
    {
        QStringList titles;
        for (const library::Entry &entry : library::pictures(library))
            titles += entry.own ? entry.title + u'*' : entry.title;
        return titles;
    }
};

TEST_F(PictureLibrary, ShowsTheInstalledPicturesAndThenTheUsersOwn)
{
    Put(u"data/photo/design/drawn.png"_s);
    EXPECT_EQ(Titles(u"Photo/Design"_s), QStringList{u"drawn"_s});
    // From here on the library has finished pictures, and "drawn" no longer shows up in the lists
    // below.
    Put(u"data/effects/Photo/Design/10_leaf.png"_s);
    Put(u"data/effects/Photo/Design/2_film.png"_s);
    const QString mine = Put(u"mine.jpg"_s, QColor(200, 40, 40));
    const Result<QString> first = library::add(mine, u"photo/design"_s, library::Keep::Colors);
    const Result<QString> second = library::add(mine, u"photo/design"_s, library::Keep::Grays);
    ASSERT_TRUE(first && second);
    // 2 comes before 10, since the numbers are compared as numbers. "mine_00" keeps its ending,
    // because what stands before the underscore is no number.
    EXPECT_EQ(Titles(u"photo/design"_s), (QStringList{u"film"_s, u"leaf"_s, u"mine*"_s, u"mine_00*"_s}));
    // One colour all over makes each pixel equal to the mean, so any of them must lie at 128, give
    // or take rounding.
    EXPECT_NEAR(qGray(picture::decode(*second)->pixel(3, 3)), 128, 1);

    EXPECT_FALSE(library::remove(folder.filePath(u"data/effects/Photo/Design/10_leaf.png"_s)));
    EXPECT_TRUE(library::remove(*first));
    // Left are film, leaf and the grey copy.
    EXPECT_EQ(Titles(u"photo/design"_s).size(), 3);
}

TEST_F(PictureLibrary, FindsPicturesThatBoardsOfOtherMachinesName)
{
    const QString fence = Put(u"data/effects/Ext/Front/フェンス/board.png"_s);
    const QString plant = Put(u"data/effects/Ext/Front/植栽/board.png"_s);
    const QString front = u"ext/front"_s;
    // Both folders hold a "board.png", so only the folder in the path can tell them apart. The
    // ending .kvc is matched by the base name.
    EXPECT_EQ(library::find(uR"(C:\Program\Ext\Front\フェンス\board.kvc)"_s, front), fence);
    EXPECT_EQ(library::find(uR"(C:\texts\Ext\Front\植栽\BOARD.png)"_s, front), plant);
    EXPECT_EQ(library::find(plant, front), plant);
    EXPECT_EQ(library::find(u"board.png"_s, u"ext/front/植栽"_s), plant);
    // "../board.png" names no library and is then looked for in "ext/front" itself, which holds
    // only folders. The last path does name "ext", but its ".." parts match nothing.
    for (const QString &wrong : {u""_s, u"none.png"_s, u"../board.png"_s, u"ext/../../../mine.png"_s})
        EXPECT_EQ(library::find(wrong, front), QString()) << wrong.toStdString();
}

TEST_F(PictureLibrary, LargePicturesComeAsLargeAsTheyAreShown)
{
    const QString path = folder.filePath(u"plant.png"_s);
    QImage image(800, 400, QImage::Format_RGB32);
    image.fill(Qt::red);
    QPainter(&image).fillRect(300, 0, 300, 400, Qt::darkGreen); // its edges lie between the pixels of a smaller copy
    ASSERT_TRUE(picture::save(image, path));
    // Half of 800 is less than 500, so the picture must come whole.
    EXPECT_EQ(library::load(path, {}, {500, 0}).value_or(QImage()).size(), image.size());
    EXPECT_EQ(library::load(path, {}).value_or(QImage()).size(), image.size());
    // 800 wide can be halved three times before it falls below 90, which gives 100 x 50.
    const QImage small = library::load(path, {}, {90, 0}, qRgb(255, 0, 0)).value_or(QImage());
    ASSERT_EQ(small.size(), QSize(100, 50));
    for (int x = 0; x < small.width(); ++x) {
        // Dark green has no red at all, so any red in a visible pixel would come from the key
        // colour mixed in at an edge.
        const QColor color = small.pixelColor(x, 25);
        EXPECT_TRUE(color.alpha() == 0 || color.red() == 0) << x << ": what is seen through leaves no rim";
    }
    // Column 5 stands for columns 40 to 47 of the original, well inside the red.
    EXPECT_EQ(small.pixelColor(5, 25).alpha(), 0);
}

TEST(InstalledPictures, WhatIsLaidOverPhotographsHasAClearGround)
{
    // Without a least number, the loop would also pass if no folder were found.
    EXPECT_GE(library::cutOuts().size(), 6);
    for (const QString &folder : library::cutOuts()) {
        // isInstalled() asks what lies below the data folder, so a name is added to the folder.
        EXPECT_TRUE(library::isInstalled(library::installed(folder) + u"/x"_s)) << folder.toStdString();
        for (const library::Entry &entry : library::pictures(folder)) {
            const Result<picture::Info> info = picture::probe(entry.path);
            ASSERT_TRUE(info && !info->pages.isEmpty()) << entry.path.toStdString();
            EXPECT_TRUE(info->pages[0].alpha) << entry.path.toStdString();
        }
    }
}

TEST(InstalledPictures, HaveEnglishNamesForTheRetouchProgram)
{
    QStringList folders = {u"picture"_s,      u"アンダーレイ"_s, u"photo/shape"_s, u"photo/solid"_s,
                           u"photo/design"_s, u"パターン"_s,     u"テクスチャ"_s};
    SetLanguage(Language::English);
    // Titles are made when a library is listed, so the language must stay English until the end;
    // the guard then sets Japanese for the tests that follow.
    const auto back = qScopeGuard([] { SetLanguage(Language::Japanese); });
    QStringList names;
    for (const QString &folder : library::cutOuts())
        names += library::shownName(folder.section(u'/', -1));
    folders += library::cutOuts();
    for (const QString &folder : folders)
        for (const library::Entry &entry : library::pictures(folder))
            names += entry.title;
    EXPECT_GT(names.size(), 60);
    // The two encodings agree for ASCII only: beyond it UTF-8 takes more than one byte for a
    // character, where Latin-1 has one.
    for (const QString &name : names)
        EXPECT_EQ(name.toLatin1(), name.toUtf8()) << name.toStdString();
}

} // namespace
