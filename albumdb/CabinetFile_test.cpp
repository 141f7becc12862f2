/*
 * Tries cabinets as whole files and as places that albums are copied between: creating, saving,
 * cancelling, backing up, checking versions and copying. The tests share the fixture's folder, its
 * open database db and the file a.mms behind it, so each begins with a fresh cabinet. A result is
 * dereferenced with * where success is taken for granted, while an expected failure is looked at
 * through error(). Whatever a test leaves in db must still pass the fixture's checkWhole.
 */
#include "albumdb/CabinetFixture.h"

#include <QDir>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

// Gives an empty array for a file that cannot be opened as well as for an empty one.
QByteArray content(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

TEST_F(CabinetTest, CreatingNeverTouchesAFile)
{
    const QByteArray before = content(path);
    EXPECT_EQ(DB2_DBCreate(path).error().engineCode, EngineFileExists);
    EXPECT_EQ(content(path), before);
    EXPECT_FALSE(DB2_DBCreate(folder.filePath(u"missing/a.mms"_s)));
    // The lock belongs to db, which holds a.mms open; the two refused calls must add no file of
    // their own.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), (QStringList{u"a.mms"_s, u"a.mms.lock"_s}));
}

TEST_F(CabinetTest, SavingReplacesTheTargetWholeOrNotAtAll)
{
    add(u"R"_s, u"/a.jpg"_s);
    const QString target = folder.filePath(u"写真.mms"_s);
    ASSERT_TRUE(DB2_DBSave(db, target, [](CKdDatabase &copy) { return DB2_DBChangeAlbumname(copy, u"写真"_s); }));
    EXPECT_EQ(RootAlbum(db)->FolderName, u"R\\"_s);
    const QByteArray saved = content(target);
    CKdDatabase other;
    {
        // While other holds the target, a save over it must be refused. Close has to come before
        // the later saves, or they would fail for this reason and not for the one under test.
        ASSERT_TRUE(DB2_DBOpenExclude(target, other));
        EXPECT_EQ(RootAlbum(other)->FolderName, u"写真\\"_s);
        EXPECT_EQ(DB2_DBSave(db, target).error().engineCode, EngineInUse);
        CKdDatabase reader;
        ASSERT_TRUE(DB2_DBOpen(target, reader));
        EXPECT_TRUE(reader.IsReadOnly());
        other.Close();
    }
    // Makes db differ from the saved copy: equal bytes after the cancelled save then mean that the
    // target was left alone, and different bytes after the last save that it was replaced.
    add(u"R"_s, u"/b.jpg"_s);
    // An error from prepare ends the save and reaches the caller with its own code, here 16.
    EXPECT_EQ(DB2_DBSave(db, target, [](CKdDatabase &) { return Result<>(ErrorCode::Cancelled); }).error().code, 16);
    EXPECT_EQ(content(target), saved);
    QFile::setPermissions(target, QFile::ReadOwner);
    EXPECT_FALSE(DB2_DBSave(db, target));
    ASSERT_TRUE(DB2_DBOpenExclude(target, other));
    EXPECT_TRUE(other.IsReadOnly());
    other.Close();
    QFile::setPermissions(target, QFile::ReadOwner | QFile::WriteOwner);
    ASSERT_TRUE(DB2_DBSave(db, target));
    EXPECT_NE(content(target), saved);
    // a.mms, its lock and the target: no temporary copy and no lock of the target may stay behind.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 3); // and the lock of this cabinet
}

// The former program reads no other files.
TEST_F(CabinetTest, SavingKeepsACabinetOfTheFormerProgram)
{
    // The length must be given, since the text begins with a zero byte and would otherwise end
    // there: 4 + 15 + 1 + 8 = 28.
    const QByteArray former("\0\1\0\0Standard Jet DB\0and more", 28);
    const QString target = folder.filePath(u"old.mms"_s);
    QFile file(target), kept(target + u"_bak"_s);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(former) == former.size());
    file.close();
    // The first save finds the foreign file and keeps it as _bak. The second finds the cabinet
    // that the first one wrote, so it has nothing to keep and must not overwrite _bak.
    ASSERT_TRUE(DB2_DBSave(db, target));
    ASSERT_TRUE(DB2_DBSave(db, target));
    ASSERT_TRUE(kept.open(QIODevice::ReadOnly));
    EXPECT_EQ(kept.readAll(), former);
    EXPECT_FALSE(QFile::exists(target + u"_bak2"_s)) << "once is enough";
}

TEST_F(CabinetTest, LongWorkStopsWhenTheCallerSaysSo)
{
    const FolderId a = album(u"R\\A"_s);
    ItemIds items;
    for (int i = 0; i < 5; ++i)
        items.push_back(add(a, u"/%1.jpg"_s.arg(i)));
    const QString target = folder.filePath(u"b.mms"_s);
    CKdDatabase other;
    ASSERT_TRUE(DB2_DBCreate(target));
    ASSERT_TRUE(DB2_DBOpenExclude(target, other));
    // A snapshot of what the works below could change: the album's items, the dustbin, the number
    // of albums and the items of the other cabinet. A cancelled work that is undone only in part
    // shows up as a difference.
    const auto everything = [&] {
        return QStringList{names(a), dustbin(), QString::number(count("SELECT count(*) FROM VirtualFolder")),
                           QString::number(*FirstValue<int>(other, "SELECT count(*) FROM Item"))};
    };
    const QStringList before = everything();
    int calls = 0;
    const Progress stop = [&](int position, int total) {
        EXPECT_LE(position, total);
        // False from the first call on, as calls starts at 0. A count of exactly 1 then shows that
        // the work reports its progress and does not go on after the refusal.
        return ++calls < 0;
    };
    const std::function<int()> works[] = {
        [&] { return DB2_DBSave(db, folder.filePath(u"c.mms"_s), {}, stop).error().code; },
        [&] { return DB2_DBCompact(folder.filePath(u"d.mms"_s), stop).error().code; },
        [&] { return DB2_DBFolderDelete(db, a, stop).error().code; },
        [&] { return DB2_DBFileDeleteitemID(db, items, stop).error().code; },
        [&] { return DB2_AllFileMove(db, items, album(u"R"_s), stop).error().code; },
        [&] { return DB2_DBCabinetCopy(db, a, other, stop).error().code; },
        [&] { return DB2_CopyFindresult(db, items, other, {}, stop).error().code; },
        [&] { return SearchItems(db, {a}, {}, stop).error().code; },
    };
    // The lambda above only names this file; it is opened when the loop runs, so creating it here
    // is early enough.
    ASSERT_TRUE(DB2_DBCreate(folder.filePath(u"d.mms"_s)));
    for (const auto &work : works) {
        calls = 0;
        // The difference of the pointers is the index in works, which tells on a failure which one
        // it was.
        EXPECT_EQ(work(), int(ErrorCode::Cancelled)) << &work - works;
        EXPECT_EQ(calls, 1);
        EXPECT_EQ(everything(), before);
    }
    EXPECT_FALSE(QFile::exists(folder.filePath(u"c.mms"_s)));

    // A single statement that runs long stops too, and soon.
    CKdDatabase::Pulse former = db.SetPulse([&] { return ++calls < 5; });
    // The recursion has no limit, so nothing but the pulse can end it. calls is still 1 from the
    // loop: the pulse agrees at 2, 3 and 4 and refuses at 5.
    const Result<> endless = Answer([&] {
        FirstValue<int>(db, "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n");
    });
    // The pulse refers to the local calls, and checkWhole still queries db after this function has
    // returned.
    db.SetPulse(std::move(former));
    EXPECT_EQ(endless.error().code, int(ErrorCode::Cancelled));
}

TEST_F(CabinetTest, BackupsFindFreeNames)
{
    // Nothing makes the folder BK beforehand, and db has the file open during both backups.
    EXPECT_EQ(*DB2_DBBackup(path, folder.filePath(u"BK"_s)), folder.filePath(u"BK/a.mms"_s));
    EXPECT_EQ(*DB2_DBBackup(path, folder.filePath(u"BK"_s)), folder.filePath(u"BK/1a.mms"_s));
}

TEST_F(CabinetTest, VersionsDecideAboutConversion)
{
    struct Case
    {
        QString a, b;
        int newer;
    };
    // The parts are compared as numbers: as text, 9.9.9999 would come after 10.0.0000. A part that
    // is absent counts as 0, so 10.0 equals 10.0.0000.
    for (const auto &[a, b, newer] :
         {Case{u"10.0.0000"_s, u"9.9.9999"_s, 1}, Case{u"10.0.0000"_s, u"10.0"_s, 0},
          Case{u"6.0.0568"_s, u"6.0.0442"_s, 1}, Case{u"1.1.1110"_s, u"1.1.1110.5"_s, 0}, Case{u"9"_s, u"10"_s, 0}})
        EXPECT_EQ(DB2_VerCompare(a, b), newer) << a.toStdString();
    EXPECT_FALSE(*DB2_IsNeedCabinetConvert(path));
    // The fixture wrote 10.0.0000, which needs no conversion; this older version does.
    ASSERT_TRUE(DB2_EditVersion(db, u"old"_s, u"9.0.0000"_s));
    EXPECT_TRUE(*DB2_IsNeedCabinetConvert(path));
    EXPECT_EQ(DB2_GetVersion(path)->Appname, u"old"_s);
    QFile text(folder.filePath(u"text.mms"_s));
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    text.write(QByteArray(4096, 'x'));
    text.close();
    // 4096 letters x are no database, so the answer must be an error and not a yes or no about
    // conversion.
    EXPECT_EQ(DB2_IsNeedCabinetConvert(text.fileName()).error().code, 17);
    CKdDatabase other;
    EXPECT_EQ(DB2_DBOpen(text.fileName(), other).error().code, 17);
}

TEST_F(CabinetTest, AlbumsTravelBetweenCabinets)
{
    // Only R\A is copied below: x and y lie inside it and far outside, so the relations cover both
    // a partner that travels along and one that does not.
    const ItemId x = add(u"R\\A\\x"_s, u"/x.jpg"_s), y = add(u"R\\A"_s, u"/y.jpg"_s),
                 far = add(u"R\\B"_s, u"/far.jpg"_s);
    add(u"R\\A\\gone"_s, u"/gone.jpg"_s);
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, album(u"R\\A\\gone"_s), true));
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"Size"_s, InfoNumber}}));
    // Names of fields are compared without regard to case, and the full-width digits come back as
    // 12 from this number field.
    ASSERT_TRUE(DB2_SetInfoItemCon(db, x, u"size"_s, u"１２"_s));
    const CategoryId category = *DB2_AddCategory(db, u"図面"_s);
    ASSERT_TRUE(DB2_regRelation(db, x, category, y));
    ASSERT_TRUE(DB2_regRelation(db, x, category, far));
    ASSERT_TRUE(DB2_regRelation(db, far, category, x));
    const ItemId thrownAway = add(u"R\\B"_s, u"/old.jpg"_s);
    ASSERT_TRUE(DB2_regRelation(db, x, category, thrownAway));
    ASSERT_TRUE(DB2_AddSelectFlag(db, {thrownAway}));
    ASSERT_TRUE(DB2_EditCategory(db, {u"色違い"_s}));

    const QString exportPath = folder.filePath(u"A.mms"_s);
    CKdDatabase other;
    ASSERT_TRUE(DB2_DBCreate(exportPath));
    ASSERT_TRUE(DB2_DBOpenExclude(exportPath, other));
    // The field exists in the target before the copy, so the value of x has to land here and not
    // in a second field.
    ASSERT_TRUE(DB2_SetInfoItem(other, {{{}, u"SIZE"_s}}));
    ASSERT_TRUE(DB2_DBCabinetCopy(db, album(u"R\\A"_s), other));
    QStringList tree;
    for (const AlbumRecord &each : *DB2_TreeFromDB(other))
        tree << each.FolderName;
    EXPECT_EQ(tree, (QStringList{u"A\\"_s, u"A\\x\\"_s, u"A\\関連付け\\"_s}));
    const std::vector<ItemRecord> copies = *DB2_GetRsobj(other, **DB2_getvFolderID(other, u"A\\x"_s));
    ASSERT_EQ(copies.size(), 1u);
    EXPECT_EQ(*DB2_GetInfoItemCon(other, copies[0].itemID, u"Size"_s), u"12"_s);
    // x has three relations in db, but the one with thrownAway, which is in the dustbin, does not
    // arrive.
    EXPECT_EQ(DB2_GetarrRel(other, copies[0].itemID)->size(), 2u);

    const std::vector<CategoryRecord> categories = *DB2_GetCategoryItem(other);
    ASSERT_EQ(categories.size(), 2u);
    // 色違い is here as well, although no relation uses it, and its PatternFlag sets it apart from
    // 図面.
    EXPECT_TRUE(categories[0].CateName == u"色違い"_s && categories[0].PatternFlag && !categories[1].PatternFlag);

    // And back below another album, under a new name.
    const FolderId copy = *DB2_DBFoldercopyReName(other, **DB2_getvFolderID(other, u"A"_s), db, album(u"R\\B"_s),
                                                  u"neu"_s);
    EXPECT_EQ(*DB2_GetFNameFromvFolderID(db, copy), u"R\\B\\neu\\"_s);
    EXPECT_EQ(names(u"R\\B\\neu\\x"_s), u"x"_s);
    EXPECT_EQ(
        DB2_DBFoldercopyReName(other, **DB2_getvFolderID(other, u"A"_s), db, album(u"R\\B"_s), u"neu"_s).error().code,
        2);
    // R\A has been there from the start, so this copy meets an existing album, which the renaming
    // copy above refuses with code 2.
    EXPECT_TRUE(DB2_PreFolderCopy(other, **DB2_getvFolderID(other, u"A"_s), db, album(u"R"_s)));
    EXPECT_EQ(names(u"R\\A\\x"_s), u"x"_s); // overwritten, not doubled
}
