/*
 * Puts one item with one value into an album, then lets SQL statements write what the programs
 * themselves would not, and checks after each that MendCabinet has made the item, its value and a
 * copy of the whole cabinet possible again. The database is not renewed between the statements, so
 * each one meets the result of the mending before it.
 */
#include "albumdb/CabinetFixture.h"
#include "albumdb/Repair.h"

using namespace Qt::StringLiterals;

// Whatever other programs have written: each item, value and album can be seen afterwards.
TEST_F(CabinetTest, MendingShowsWhatNobodyWouldSee)
{
    // The statements pick albums by the ids 1 and 2, and so depend on the order in which albums
    // are made here.
    const ItemId item = add(u"R\\a"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s, InfoNumber}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"価格"_s, u"1200"_s));
    // In SQLite, printf('%.*c', 300, 'x') gives 300 times x, which goes beyond the longest text
    // allowed.
    for (const char *written :
         {"UPDATE VirtualFolder SET SelectFlag = -1", "UPDATE VirtualFolder SET SelectFlag = 1 WHERE vFolderID > 1",
          "UPDATE VirtualFolder SET FolderKey = 'x' || vFolderID", "UPDATE Item SET SelectFlag = -1",
          "UPDATE VirtualFolder SET FolderName = 'R\\\\a\\' WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = printf('R\\%.*c\\', 300, 'x') WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = '', FolderKey = '' WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = '\\' WHERE vFolderID = 1",
          "INSERT INTO VirtualFolder (FolderName, FolderKey) VALUES ('Z\\', 'z'), ('Z\\b\\', 'zb')",
          "UPDATE Item SET vFolderID = 99", "UPDATE InfoItem SET InfoKey = 'x', Attribute = 7",
          "UPDATE InfoItem SET InfoName = printf('%.*c', 60, 'x')",
          "INSERT INTO InfoItem (InfoName, InfoKey) VALUES ('', 'y'), (printf('%.*c', 70, 'x'), 'z')",
          "INSERT INTO RelCateItem (CateName, CateKey) VALUES ('', 'a'), (printf('%.*c', 300, 'y'), 'b')",
          "INSERT INTO VirtualFolder (FolderName, FolderKey) SELECT printf('%.*c\', 254, 'w'), 'w'",
          "UPDATE Man SET Pattern = printf('%.*c', 300, 'p')",
          "UPDATE Item SET Media = printf('%.*c', 300, 'm'), Filename = printf('%.*c', 300, 'f')",
          "UPDATE InfoContents SET Contents = printf('%.*c', 300, '1')"}) {
        // Without this the engine would refuse an album 99 that does not exist, or a flag of -1.
        // Both rules apply again before mending, which has to manage under them.
        db.ExecuteScript("PRAGMA foreign_keys = OFF; PRAGMA ignore_check_constraints = ON");
        db.ExecuteScript(written);
        db.ExecuteScript("PRAGMA foreign_keys = ON; PRAGMA ignore_check_constraints = OFF");
        ASSERT_TRUE(MendCabinet(db)) << written;
        ASSERT_TRUE(DB2_SetSelectFlagToChildAlbum(db)) << written;
        ASSERT_TRUE(DB2_DBChangeAlbumname(db, u"R"_s)) << written;
        // Some statements send the item to the dustbin. It is taken out again, so that the count
        // below is the same for all of them.
        ItemIds discarded;
        for (const ItemRecord &entry : *DB2_DustbinData(db))
            discarded.push_back(entry.itemID);
        ASSERT_TRUE(DB2_DeleteSelectFlag(db, discarded)) << written;
        // Counted over all albums of the tree: 0 would be an item that nobody sees, 2 one that
        // shows twice.
        int seen = 0;
        for (const AlbumRecord &album : *DB2_TreeFromDB(db))
            seen += int(DB2_GetRsobj(db, album.vFolderID)->size());
        EXPECT_EQ(seen, 1) << written;
        const std::vector<InfoContent> contents = *DB2_GetInfoItemConAll(db, item);
        ASSERT_EQ(contents.size(), 1u) << written;
        // Only the first character is compared, because the last statement replaces "1200" by 300
        // times "1".
        EXPECT_TRUE(contents[0].Contents.startsWith(u'1')) << written;
        // All of it fits into another cabinet.
        CKdDatabase other;
        const QString copy = folder.filePath(u"copy.mms"_s);
        // Every round copies into a new cabinet, so nothing from the round before can hide a
        // failure.
        CKdDatabase::RemoveFile(copy);
        ASSERT_TRUE(DB2_DBCreate(copy) && DB2_DBOpen(copy, other));
        ASSERT_TRUE(DB2_InVersion(other, u"test"_s, u"10.0.0000"_s));
        ASSERT_TRUE(DB2_SetPattern(other, *DB2_GetPattern(db))) << written;
        const Result<FolderId> copied = DB2_DBCabinetCopy(db, RootAlbum(db)->vFolderID, other);
        EXPECT_TRUE(copied) << written << copied.error().text.toStdString();
    }
}
