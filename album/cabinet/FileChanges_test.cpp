/*
 * Renames and copies real files in the test's folder and compares three things: the items of the
 * open cabinet, the files on disk and, where it matters, the cabinet as it was saved. Pictures of
 * one colour, or files whose bytes are their first name, show which photograph ended up under
 * which name. The cut-off test replays each recorded state of a renaming and lets Renaming::Finish
 * put it in order from the note.
 */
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
    // Registers the files in the root album. An ASSERT in a helper ends just the helper, so a test
    // goes on with an incomplete cabinet when this fails.
    void add(const QStringList &files)
    {
        const FolderId root = RootAlbum(cabinet->Db())->vFolderID;
        ASSERT_TRUE(RegisterFiles(cabinet->Db(), root, CollectFiles(AsProducts(files)), {}, {}));
    }
    // Takes the database as an argument so that a saved cabinet can be compared in the same way as
    // the open one.
    static QString names(CKdDatabase &db)
    {
        QStringList all;
        for (const ItemRecord &item : *AllFileItems(db))
            all += item.fileName();
        return all.join(u' ');
    }
    QString names() { return names(cabinet->Db()); }
    // QDir sorts by name unless told otherwise, so the string does not depend on the order in
    // which files were made. Files in subfolders do not count.
    QString onDisk() const { return QDir(folder.path()).entryList({u"*.png"_s}, QDir::Files).join(u' '); }
};

TEST_F(FileChangesTest, FilesTakeEachOthersNamesInASeries)
{
    const QStringList files = {picture(u"p3.png"_s, Qt::red), picture(u"p1.png"_s, Qt::green), picture(u"x.png"_s)};
    add(files);
    EXPECT_FALSE(NameInSeries(files, u"p"_s, u"8"_s)); // 8, 9, 10
    // The list's order gives the numbers, not the names: p3 becomes p1, p1 becomes p2 and x
    // becomes p3. Two of the targets are still taken when the renaming starts.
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
    // The first move could succeed, but the second leads into a folder that does not exist, so
    // a.png has to get its name back.
    EXPECT_FALSE(RenameFiles(*cabinet, {{files[0], path(u"c.png"_s)}, {files[1], path(u"none/d.png"_s)}}));
    // On disk but not registered: it has to block the renaming all the same, and shows up in
    // onDisk() but not in names().
    picture(u"taken.png"_s);
    EXPECT_FALSE(RenameFiles(*cabinet, {{files[0], path(u"taken.png"_s)}}));
    EXPECT_EQ(names(), u"a.png b.png"_s);
    EXPECT_EQ(onDisk(), u"a.png b.png taken.png"_s);
}

// The run ends after any of the steps: 3 photographs that take each other's names, and one more.
TEST_F(FileChangesTest, NoPhotographTakesThePlaceOfAnotherWheneverARenamingIsCutOff)
{
    const QStringList names = {u"p1.png"_s, u"p2.png"_s, u"p3.png"_s, u"x.png"_s};
    // The bytes are the first name of each file, so a mix-up shows even when the set of names is
    // right.
    for (const QString &name : names)
        ASSERT_TRUE(WriteFile(path(name), name.toUtf8()));
    add({path(names[0]), path(names[1]), path(names[2]), path(names[3])});
    ASSERT_TRUE(cabinet->DoSave(path(u"c.mms"_s), false));
    const std::vector<FileMove> moves = {{path(u"p1.png"_s), path(u"p2.png"_s)},
                                         {path(u"p2.png"_s), path(u"p3.png"_s)},
                                         {path(u"p3.png"_s), path(u"p1.png"_s)},
                                         {path(u"x.png"_s), path(u"p4.png"_s)}};
    const auto photographs = [this] {
        std::map<QString, QByteArray> all;
        for (const QFileInfo &file : QDir(folder.path()).entryInfoList({u"*.png"_s}, QDir::Files)) {
            QFile photograph(file.filePath());
            all[file.filePath()] = photograph.open(QIODevice::ReadOnly) ? photograph.readAll() : QByteArray();
        }
        return all;
    };
    const auto before = photographs();
    struct Moment
    {
        std::map<QString, QByteArray> disk;
        QByteArray note;
    };
    std::vector<Moment> moments;
    // Runs at every progress call and keeps the disk and the note as they are then. It asks to
    // stop when done reaches total, so the renaming is called off at the last possible moment and
    // has to take everything back.
    const auto look = [&](int done, int total) {
        QFile note(cabinet->GetRenamingNote());
        moments.push_back({photographs(), note.open(QIODevice::ReadOnly) ? note.readAll() : QByteArray()});
        return done < total;
    };
    EXPECT_FALSE(RenameFiles(*cabinet, moves, look)); // the cabinets stay as they were
    EXPECT_EQ(photographs(), before);
    ASSERT_EQ(moments.size(), 7u);
    // Rebuilds the disk of one moment, puts the note of that moment beside it and finishes, as
    // after a run that ended there. The present photographs go first, else names that the moment
    // did not have would remain.
    const auto cutOffAt = [&](const Moment &moment) {
        for (const auto &[file, bytes] : photographs())
            QFile::remove(file);
        for (const auto &[file, bytes] : moment.disk)
            EXPECT_TRUE(WriteFile(file, bytes));
        EXPECT_TRUE(WriteFile(cabinet->GetRenamingNote(), moment.note));
        Renaming::Finish(cabinet->GetRenamingNote());
        EXPECT_FALSE(QFileInfo::exists(cabinet->GetRenamingNote()));
    };
    for (const Moment &moment : moments) {
        // The cabinets still hold the old places here, so whatever the moment, the photographs
        // have to go back.
        cutOffAt(moment);
        EXPECT_EQ(photographs(), before);
    }
    // One of the cabinets knows the new places already: all of it holds, and the other follows.
    ASSERT_TRUE(Change(cabinet->Db(), [&] { Renaming::Plan({}, moves)->WritePlaces(cabinet->Db()); }));
    ASSERT_TRUE(QFile::copy(path(u"c.mms"_s), path(u"d.mms"_s))); // this program holds the first
    // The note names the saved cabinet by its path. Pointed at the copy, Finish can open it while
    // c.mms is held.
    moments.back().note.replace("/c.mms", "/d.mms");
    cutOffAt(moments.back());
    EXPECT_EQ(photographs(), moments.back().disk);
    CKdDatabase saved;
    ASSERT_TRUE(DB2_DBOpen(path(u"d.mms"_s), saved));
    EXPECT_EQ(this->names(saved), this->names());
    cabinet->SetModifiedFlag(false);
}

TEST_F(FileChangesTest, ACabinetClosedWithoutSavingFindsRenamedFiles)
{
    add({picture(u"a.png"_s)});
    const QString file = path(u"c.mms"_s);
    ASSERT_TRUE(cabinet->DoSave(file, false));
    ASSERT_TRUE(RenameFiles(*cabinet, {{path(u"a.png"_s), path(u"b.png"_s)}}));
    CKdDatabase saved;
    // Nothing was saved after the renaming, so the new name can be in this file only if
    // RenameFiles wrote it there too.
    ASSERT_TRUE(DB2_DBOpen(file, saved));
    EXPECT_EQ(names(saved), u"b.png"_s);
    EXPECT_TRUE(CKdDatabase::IsLocked(file)); // still this program's
}

TEST_F(FileChangesTest, CopiesLoseNoFileOfTheSameName)
{
    const QStringList files = {picture(u"1/a.png"_s, Qt::red), picture(u"2/a.png"_s, Qt::green)};
    const QString there = picture(u"to/a.png"_s, Qt::blue);
    const auto colour = [this](const QString &name) { return QImage(path(name)).pixelColor(0, 0); };
    // Two files would go to the same name, yet the name is told once.
    EXPECT_EQ(FilesInTheWay(files, path(u"to"_s)), QStringList(u"a.png"_s));
    EXPECT_TRUE(CopyFiles(files, path(u"to"_s), false)->isEmpty());
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::blue));
    // Overwriting is meant for what the folder had before: red replaces the blue a.png, but green
    // must not replace red and goes to a(2).png.
    EXPECT_TRUE(CopyFiles(files, path(u"to"_s), true)->isEmpty());
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::red));
    EXPECT_EQ(colour(u"to/a(2).png"_s), QColor(Qt::green));
    EXPECT_TRUE(CopyFiles({there}, path(u"to"_s), true)->isEmpty()); // onto itself
    EXPECT_EQ(colour(u"to/a.png"_s), QColor(Qt::red));
}

} // namespace
