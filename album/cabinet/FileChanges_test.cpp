#include "album/app/AlbumFixture.h"
#include "album/cabinet/FileChanges.h"
#include "album/cabinet/Registration.h"
#include "platform/WriteFile.h"

using namespace album;
using namespace Qt::StringLiterals;

namespace {

struct FileChangesTest : AlbumTest
{
    CKORDIADoc *cabinet = nullptr;

    void SetUp() override
    {
        AlbumTest::SetUp();
        cabinet = &app.NewCabinet()->GetCabinet();
    }
    void add(const QStringList &files)
    {
        const FolderId root = RootAlbum(cabinet->Db())->vFolderID;
        ASSERT_TRUE(RegisterFiles(cabinet->Db(), root, CollectFiles(files), {}, {}));
    }
    static QString names(CKdDatabase &db)
    {
        QStringList all;
        for (const ItemRecord &item : *AllFileItems(db))
            all += item.fileName();
        return all.join(u' ');
    }
    QString names() { return names(cabinet->Db()); }
    QString onDisk() const { return QDir(folder.path()).entryList({u"*.png"_s}, QDir::Files).join(u' '); }
};

TEST_F(FileChangesTest, FilesTakeEachOthersNamesInASeries)
{
    const QStringList files = {picture(u"p3.png"_s, Qt::red), picture(u"p1.png"_s, Qt::green), picture(u"x.png"_s)};
    add(files);
    EXPECT_FALSE(NameInSeries(files, u"p"_s, u"8"_s)); // 8, 9, 10
    ASSERT_TRUE(RenameFiles(*cabinet, *NameInSeries(files, u"p"_s, u"1"_s)));
    EXPECT_EQ(names(), u"p2.png p1.png p3.png"_s); // registered by name

    EXPECT_EQ(onDisk(), u"p1.png p2.png p3.png"_s);
    EXPECT_EQ(QImage(path(u"p1.png"_s)).pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(QImage(path(u"p2.png"_s)).pixelColor(0, 0), QColor(Qt::green));
}

TEST_F(FileChangesTest, ARenameThatFailsHalfWayLeavesDiskAndCabinetAsTheyWere)
{
    const QStringList files = {picture(u"a.png"_s), picture(u"b.png"_s)};
    add(files);
    EXPECT_FALSE(RenameFiles(*cabinet, {{files[0], path(u"c.png"_s)}, {files[1], path(u"none/d.png"_s)}}));
    picture(u"taken.png"_s);
    EXPECT_FALSE(RenameFiles(*cabinet, {{files[0], path(u"taken.png"_s)}}));
    EXPECT_EQ(names(), u"a.png b.png"_s);
    EXPECT_EQ(onDisk(), u"a.png b.png taken.png"_s);
}

// The program is killed between two renamed files, or when disk and cabinet agree already.
TEST_F(FileChangesTest, FilesKeepTheNamesThatTheCabinetKnowsWhenARunIsCutOff)
{
    const QString from = picture(u"a.png"_s), to = path(u"b.png"_s), note = cabinet->GetRenamingNote();
    picture(u"c.png"_s);
    add({from});
    ASSERT_TRUE(cabinet->DoSave(path(u"x.mms"_s), false));
    QByteArray written;
    ASSERT_TRUE(RenameFiles(*cabinet, {{from, to}}, [&](int, int) {
        QFile file(note);
        written = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        return true;
    }));
    EXPECT_FALSE(QFileInfo::exists(note));
    const auto restart = [&] {
        ASSERT_TRUE(WriteFile(note, written));
        FinishRenaming(note, {path(u"none.mms"_s), path(u"x.mms"_s)});
        EXPECT_FALSE(QFileInfo::exists(note));
    };
    restart();
    EXPECT_EQ(onDisk(), u"b.png c.png"_s) << "the cabinet has them";
    ASSERT_TRUE(
        DB2_EditFilename(cabinet->Db(), {AllFileItems(cabinet->Db())->front().itemID}, FileLocation::fromText(from)));
    ASSERT_TRUE(cabinet->DoSave(path(u"x.mms"_s), false));
    restart();
    EXPECT_EQ(onDisk(), u"a.png c.png"_s);
}

TEST_F(FileChangesTest, ACabinetClosedWithoutSavingFindsRenamedFiles)
{
    add({picture(u"a.png"_s)});
    const QString file = path(u"c.mms"_s);
    ASSERT_TRUE(cabinet->DoSave(file, false));
    ASSERT_TRUE(RenameFiles(*cabinet, {{path(u"a.png"_s), path(u"b.png"_s)}}));
    CKdDatabase saved;
    ASSERT_TRUE(DB2_DBOpen(file, saved));
    EXPECT_EQ(names(saved), u"b.png"_s);
    EXPECT_TRUE(CKdDatabase::IsLocked(file)); // still this program's
}

TEST_F(FileChangesTest, CopiesLoseNoFileOfTheSameName)
{
    const QStringList files = {picture(u"1/a.png"_s, Qt::red), picture(u"2/a.png"_s, Qt::green)};
    const QString there = picture(u"to/a.png"_s, Qt::blue);
    const auto colour = [this](const QString &name) { return QImage(path(name)).pixelColor(0, 0); };
    EXPECT_EQ(FilesInTheWay(files, path(u"to"_s)), QStringList(u"a.png"_s));
    EXPECT_TRUE(CopyFiles(files, path(u"to"_s), false)->isEmpty());
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::blue));
    EXPECT_TRUE(CopyFiles(files, path(u"to"_s), true)->isEmpty());
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::red));
    EXPECT_EQ(colour(u"to/a(2).png"_s), QColor(Qt::green));
    EXPECT_TRUE(CopyFiles({there}, path(u"to"_s), true)->isEmpty()); // onto itself
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::red));
}

} // namespace
