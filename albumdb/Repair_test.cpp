#include "albumdb/CabinetFixture.h"
#include "albumdb/Repair.h"

using namespace Qt::StringLiterals;

// Whatever other programs have written: each item, value and album can be seen afterwards.
TEST_F(CabinetTest, MendingShowsWhatNobodyWouldSee)
{
    const ItemId item = add(u"R\\a"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s, InfoNumber}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"価格"_s, u"1200"_s));
    for (const char *written :
         {"UPDATE VirtualFolder SET SelectFlag = -1", "UPDATE VirtualFolder SET SelectFlag = 1 WHERE vFolderID > 1",
          "UPDATE VirtualFolder SET FolderKey = 'x' || vFolderID", "UPDATE Item SET SelectFlag = -1",
          "UPDATE VirtualFolder SET FolderName = 'R\\\\a\\' WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = printf('R\\%.*c\\', 300, 'x') WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = '', FolderKey = '' WHERE vFolderID = 2",
          "UPDATE VirtualFolder SET FolderName = '\\' WHERE vFolderID = 1",
          "INSERT INTO VirtualFolder (FolderName, FolderKey) VALUES ('Z\\', 'z'), ('Z\\b\\', 'zb')",
          "UPDATE Item SET vFolderID = 99", "UPDATE InfoItem SET InfoKey = 'x', Attribute = 7"}) {
        db.ExecuteScript("PRAGMA foreign_keys = OFF; PRAGMA ignore_check_constraints = ON");
        db.ExecuteScript(written);
        db.ExecuteScript("PRAGMA foreign_keys = ON; PRAGMA ignore_check_constraints = OFF");
        ASSERT_TRUE(MendCabinet(db)) << written;
        ASSERT_TRUE(DB2_SetSelectFlagToChildAlbum(db)) << written;
        ASSERT_TRUE(DB2_DBChangeAlbumname(db, u"R"_s)) << written;
        ItemIds discarded;
        for (const ItemRecord &entry : *DB2_DustbinData(db))
            discarded.push_back(entry.itemID);
        ASSERT_TRUE(DB2_DeleteSelectFlag(db, discarded)) << written;
        int seen = 0;
        for (const AlbumRecord &album : *DB2_TreeFromDB(db))
            seen += int(DB2_GetRsobj(db, album.vFolderID)->size());
        EXPECT_EQ(seen, 1) << written;
        EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"1200"_s) << written;
    }
}
