#include "album/app/AlbumFixture.h"
#include "album/cabinet/MissingFiles.h"
#include "album/cabinet/Registration.h"

using namespace album;
using namespace Qt::StringLiterals;

namespace {

struct MissingFilesTest : AlbumTest
{
    CKdDatabase *db = nullptr;

    void SetUp() override
    {
        AlbumTest::SetUp();
        db = &app.NewCabinet()->GetCabinet().Db();
    }
    void add(const QStringList &files)
    {
        ASSERT_TRUE(RegisterFiles(*db, RootAlbum(*db)->vFolderID, CollectFiles(AsProducts(files)), {}, {}));
    }
    QStringList files()
    {
        QStringList all;
        for (const ItemRecord &item : *AllFileItems(*db))
            all += DB2_getFilenameFromitemID(item).remove(folder.path() + u'/');
        all.sort();
        return all;
    }
};

// The folder got another name, or lies in another one now; whichever of the two the user chooses, what is still in its
// place stays, and so does what was missing before, though the new folder has a file of that name.
TEST_F(MissingFilesTest, AMovedFolderIsFoundAgainAndNothingElseIsBent)
{
    picture(u"写真/椅子/1.png"_s);
    picture(u"写真/机/2.png"_s);
    picture(u"写真/IMG.png"_s, Qt::blue);
    const QString stayed = picture(u"新着/3.png"_s), lost = picture(u"新着/IMG.png"_s, Qt::green);
    add({path(u"写真/椅子/1.png"_s), path(u"写真/机/2.png"_s), path(u"写真/IMG.png"_s), stayed, lost});
    ASSERT_TRUE(QFile::remove(lost));
    ASSERT_TRUE(QDir().mkdir(path(u"server"_s)) && QDir().rename(path(u"写真"_s), path(u"server/写真"_s)));
    for (const QString &chosen : {u"server"_s, u"server/写真"_s}) {
        const auto moved = FindMovedFolders(*db);
        ASSERT_TRUE(moved && moved->size() == 1u);
        EXPECT_EQ(moved->front().folder, folder.path());
        EXPECT_EQ(moved->front().items.size(), 4u);
        ASSERT_TRUE(QDir().mkpath(path(u"empty"_s)));
        EXPECT_EQ(*FindAgain(*db, moved->front(), path(u"empty"_s)), 0);
        EXPECT_EQ(*FindAgain(*db, moved->front(), path(chosen)), 3);
        EXPECT_EQ(files(), QStringList({u"server/写真/IMG.png"_s, u"server/写真/机/2.png"_s,
                                        u"server/写真/椅子/1.png"_s, u"新着/3.png"_s, u"新着/IMG.png"_s}));
        for (const ItemRecord &item : *AllFileItems(*db)) { // once more
            const QString file = DB2_getFilenameFromitemID(item);
            ASSERT_TRUE(
                DB2_EditFilename(*db, {item.itemID}, FileLocation::fromText(QString(file).remove(u"server/"_s))));
        }
    }
}

// The cabinet comes from another system, where its pictures lay on two drives and a server.
TEST_F(MissingFilesTest, EachDriveIsFoundByItself)
{
    for (const auto &[old, now] : {std::pair{u"C:\\写真\\椅子\\1.png"_s, u"c/椅子/1.png"_s},
                                   {u"c:\\写真\\机\\2.png"_s, u"c/机/2.png"_s},
                                   {u"\\\\srv\\pub\\3.png"_s, u"srv/3.png"_s}}) {
        picture(now);
        add({path(now)});
        ASSERT_TRUE(DB2_EditFilename(*db, {AllFileItems(*db)->back().itemID}, FileLocation::fromText(old)));
    }
    const auto moved = FindMovedFolders(*db);
    ASSERT_TRUE(moved && moved->size() == 2u);
    EXPECT_EQ(moved->back().folder, u"\\\\srv\\pub\\"_s);
    EXPECT_EQ(*FindAgain(*db, moved->back(), path(u"srv"_s)), 1);
    EXPECT_EQ(*FindAgain(*db, moved->front(), path(u"c"_s)), 2);
    EXPECT_EQ(files(), QStringList({u"c/机/2.png"_s, u"c/椅子/1.png"_s, u"srv/3.png"_s}));
}

// Nothing is missing, but the user wants to go on with the copies on the server.
TEST_F(MissingFilesTest, CopiesInAnotherPlaceCanTakeOver)
{
    add({picture(u"a/1.png"_s), picture(u"a/2.png"_s)});
    ASSERT_TRUE(QDir().mkdir(path(u"b"_s)) && QFile::copy(path(u"a/1.png"_s), path(u"b/1.png"_s)));
    const auto moved = FindMovedFolders(*db);
    ASSERT_TRUE(moved && moved->size() == 1u);
    EXPECT_EQ(*FindAgain(*db, moved->front(), path(u"b"_s)), 1);
    EXPECT_EQ(files(), QStringList({u"a/2.png"_s, u"b/1.png"_s}));
}

// A drive that does not answer is not waited for.
TEST_F(MissingFilesTest, LookingCanBeStopped)
{
    QStringList many;
    for (int i = 0; i < 2'000'000; ++i)
        many += u"/nowhere/%1"_s.arg(i);
    const Result<std::set<QString>> found = ExistingFiles(many, [](int, int) { return false; });
    ASSERT_FALSE(found);
    EXPECT_TRUE(found.error().is(ErrorCode::Cancelled));
}

} // namespace
