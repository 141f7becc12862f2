/*
 * Runs the item functions against a real cabinet that CabinetFixture provides, from registering
 * through ordering, moving, cutting and pasting to deleting. The tests build albums with album()
 * and add(), call the public functions and compare names(), the file names of an album in
 * thumbnail order, with a short text. Steps within a test build on each other, so the expected
 * order at one line is the starting point of the next. Results are dereferenced directly where
 * success is taken for granted, and error codes are compared as numbers.
 */
#include "albumdb/CabinetFixture.h"

#include <QFile>

using namespace Qt::StringLiterals;

TEST_F(CabinetTest, ItemsComeBackAsRegistered)
{
    RegistFileInfo file;
    // The apostrophe would end a text in SQL if the path were not bound, and the two dots try the
    // split into name and extension.
    static_cast<FileLocation &>(file) = FileLocation::fromText(u"/写真/O'Neil [1]#.tar.gz"_s);
    // More than 32 bits can hold, so both size columns are used: 1 in the upper and 705032704 in
    // the lower.
    file.FileSize = 5'000'000'000;
    file.Stamp = QDateTime::fromMSecsSinceEpoch(1234567890123);
    file.ImgSizeW = 4000;
    file.Bpp = 24;
    file.thumbnail = {u"KVC"_s, "KV1", 96, 64};
    const FolderId r = album(u"R"_s);
    const ItemId id = *DB2_DBRegisterFI(db, r, file);
    const ItemRecord item = *DB2_DBGetItem(db, id);
    EXPECT_EQ(static_cast<const FileLocation &>(item), static_cast<const FileLocation &>(file));
    EXPECT_EQ(item.FileSize, file.FileSize);
    EXPECT_EQ(item.Stamp, file.Stamp);
    EXPECT_EQ(item.ImgSizeW, 4000);
    EXPECT_EQ(item.ThumbOrder, 1);
    EXPECT_EQ(*DB2_getFilenameFromitemIDDbobj(db, id), u"/写真/O'Neil [1]#.tar.gz"_s);
    EXPECT_EQ(*DB2_CheckRegisterFile(db, file, r), id);
    // The album was made as R, so the lookup by path must not depend on case.
    EXPECT_EQ(*DB2_getitemIDFromFileAlbum(db, u"r"_s, file), id);
    EXPECT_FALSE(
        *DB2_CheckRegisterFile(db, FileLocation::fromText(u"/O'Neil [1]#.tar.gz"_s), r)); // a namesake elsewhere
    EXPECT_EQ(DB2_GetAllFIleSize8(db, r)->bytes, file.FileSize);
    EXPECT_EQ((*DB2_DBSearchThumb(db, id))->ThumbBin, "KV1");

    EXPECT_EQ(DB2_DBRegisterFI(db, FolderId(99), file).error().code, 2);
    EXPECT_EQ(DB2_DBGetItem(db, ItemId(99)).error().code, 2);
    // Deleting an item that does not exist succeeds. The count below also shows that the failed
    // registration left no row.
    EXPECT_TRUE(DB2_DBFileDeleteitemID(db, {ItemId(99)}));
    EXPECT_EQ(count("SELECT count(*) FROM Item"), 1);
}

TEST_F(CabinetTest, ThumbnailsReplaceTheFileTheyGoTo)
{
    const ItemId id = add(u"R"_s, u"/a.jpg"_s);
    const QString target = folder.filePath(u"t"_s);
    QFile file(target);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    // Longer than the thumbnail on purpose: if the target were not cut to its new length, the old
    // bytes would still be there.
    file.write(QByteArray(100, 'x'));
    file.close();
    EXPECT_EQ(*DB2_WriteFileFromDB(db, id, target), ThumbnailKind::Layered);
    // The thumbnail from the fixture is the text KV/a.jpg, which is 8 bytes.
    EXPECT_EQ(file.size(), 8);
    // The contents do not fit the kind KVC. Saving accepts them, writing them out fails, and the
    // target must then keep its earlier 8 bytes.
    ASSERT_TRUE(DB2_SaveDBFromFile(db, id, {u"KVC"_s, "\x89PNG", 1, 1}));
    EXPECT_EQ(DB2_WriteFileFromDB(db, id, target).error().code, 13);
    EXPECT_EQ(file.size(), 8);
}

TEST_F(CabinetTest, OrderFollowsTheDrop)
{
    const FolderId r = album(u"R"_s);
    // Starts with one unused entry, so that id[1] is the item of 1.jpg and the indexes match the
    // names.
    ItemIds id(1);
    for (int i = 1; i <= 6; ++i)
        id.push_back(add(r, u"/%1.jpg"_s.arg(i)));
    // false puts the items before the target: 2 and 4 leave their places and land ahead of 1.
    ASSERT_TRUE(DB2_OrderChange(db, id[1], false, {id[2], id[4]}));
    EXPECT_EQ(names(r), u"2 4 1 3 5 6"_s);
    // true puts them behind the target, in the order of the list and not of the album: 4, then 2.
    ASSERT_TRUE(DB2_OrderChange(db, id[6], true, {id[4], id[2]}));
    EXPECT_EQ(names(r), u"1 3 5 6 4 2"_s);
    // The target is among the moved items itself; the call succeeds and the order stays.
    ASSERT_TRUE(DB2_OrderChange(db, id[6], true, {id[6], id[1]}));
    EXPECT_EQ(names(r), u"1 3 5 6 4 2"_s);
    // An item of another album is refused.
    EXPECT_FALSE(DB2_OrderChange(db, id[6], true, {add(u"R\\A"_s, u"/x.jpg"_s)}));
    // All extensions are equal, so the second key decides, and its true means descending.
    ASSERT_TRUE(DB2_SetSort(db, r, {{SortField::Extension}, {SortField::Filename, true}}));
    EXPECT_EQ(names(r), u"6 5 4 3 2 1"_s);
    EXPECT_FALSE(DB2_SetSort(db, r, {{SortField::Filename}}, [](int, int) { return false; }));
    EXPECT_EQ(names(r), u"6 5 4 3 2 1"_s) << "the user stopped it";
    // Compared by characters, 10 would come before 2; the names have to sort by the value of their
    // numbers.
    add(r, u"/10.jpg"_s);
    ASSERT_TRUE(DB2_SetSort(db, r, {{SortField::Filename}}));
    EXPECT_EQ(names(r), u"1 2 3 4 5 6 10"_s);
}

TEST_F(CabinetTest, MovedItemsJoinTheSameProduct)
{
    const FolderId a = album(u"R\\A"_s), b = album(u"R\\B"_s);
    const ItemId moved = add(a, u"/x.jpg"_s), other = add(a, u"/y.jpg"_s), there = add(b, u"/x.jpg"_s);
    add(b, u"/z.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品番"_s}, {{}, u"サイズ"_s}, {{}, u"色"_s}}));
    // サイズ is filled on both sides, 色 only on the moved item and 品番 only on the one already there.
    // The two still count as the same product.
    ASSERT_TRUE(DB2_EditInfoItemConAll(db, moved, {{u"サイズ"_s, 0, u"old"_s}, {u"色"_s, 0, u"白"_s}}));
    ASSERT_TRUE(DB2_EditInfoItemConAll(db, there, {{u"品番"_s, 0, u"X1"_s}, {u"サイズ"_s, 0, u"own"_s}}));
    ASSERT_TRUE(DB2_infoUpdate(db, moved, u"spec"_s, u"remark"_s));
    ASSERT_TRUE(DB2_regRelation(db, moved, *DB2_AddCategory(db, u"図面"_s), other));

    // x finds its match in B and gives way, while y has none and goes to the end, behind z.
    ASSERT_TRUE(DB2_AllFileMove(db, {moved, other}, b));
    EXPECT_EQ(names(b), u"x z y"_s);
    EXPECT_EQ(names(a), u""_s);
    EXPECT_FALSE(*DB2_GetRsobjfromitemID(db, moved));
    EXPECT_EQ(*DB2_GetInfoItemCon(db, there, u"サイズ"_s), u"own"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, there, u"色"_s), u"白"_s);
    EXPECT_EQ(DB2_DBGetItem(db, there)->Spec, u"spec"_s);
    // The relation has followed to the item that stayed, although its other end moved in the same
    // call.
    EXPECT_EQ(*DB2_GetarrRel(db, there), ItemIds{other});
    // A file moved into its own album stays.
    ASSERT_TRUE(DB2_AllFileMove(db, {there}, b));
    EXPECT_EQ(names(b), u"x z y"_s);
}

TEST_F(CabinetTest, CutAndPasteMovesExactlyTheChosenOnes)
{
    const FolderId a = album(u"R\\A"_s), b = album(u"R\\B"_s);
    ItemIds id(1);
    for (int i = 1; i <= 6; ++i)
        id.push_back(add(a, u"/%1.jpg"_s.arg(i)));
    // B has 4 as a live item and 5 as a discarded one, so the paste below meets three cases: 2 is
    // new, 4 is there, 5 is in the dustbin.
    add(b, u"/4.jpg"_s);
    const ItemId discarded = add(b, u"/5.jpg"_s);
    ASSERT_TRUE(DB2_AddSelectFlag(db, {discarded}));
    ASSERT_TRUE(DB2_infoUpdate(db, id[4], {}, u"new"_s));

    const QString clipPath = folder.filePath(u"Copy.ccs"_s);
    CKdDatabase clipboard;
    ASSERT_TRUE(DB2_DBCreate(clipPath));
    ASSERT_TRUE(DB2_DBOpenExclude(clipPath, clipboard));
    ASSERT_TRUE(DB2_Cut(db, {id[2], id[4], id[5]}, clipboard));
    EXPECT_EQ(names(a), u"1 3 6"_s);
    const ItemIds pasted = *DB2_Paste(clipboard, db, b);
    EXPECT_EQ(names(b), u"4 2 5"_s); // 4 was there and keeps its place, 5 comes out of the dustbin
    // The discarded item itself came back, with its old id, and no second one was made.
    EXPECT_EQ(pasted.back(), discarded);
    EXPECT_EQ(DB2_DBGetItem(db, pasted[1])->Comment, u"new"_s);
    EXPECT_EQ((*DB2_DBSearchThumb(db, pasted[0]))->ThumbBin, "KV/2.jpg");
    EXPECT_EQ(DB2_Paste(clipboard, db, a)->size(), 3u); // as often as wanted
    EXPECT_EQ(names(a), u"1 3 6 2 4 5"_s);
    // What stands for a discarded album is nothing for the clipboard: it stays, with the album.
    add(u"R\\D"_s, u"/d.jpg"_s);
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, album(u"R\\D"_s), true));
    const ItemId marker = DB2_DustbinData(db)->front().itemID;
    // A marker alone leaves nothing to cut and is an error; together with a file, as in the next
    // call, it is passed over.
    EXPECT_EQ(DB2_Cut(db, {marker}, clipboard).error().code, 2);
    ASSERT_TRUE(DB2_Cut(db, {marker, add(u"R\\E"_s, u"/e.jpg"_s)}, clipboard));
    EXPECT_EQ(dustbin(), u"D"_s);
    EXPECT_EQ(count("SELECT count(*) FROM Item WHERE Filename = 'd'"), 1);
    // A copy that is stopped leaves everything as it was.
    const auto stop = [](int position, int) { return position < 2; };
    EXPECT_EQ(DB2_Cut(db, {id[1], id[3]}, clipboard, stop).error().code, 16);
    EXPECT_EQ(names(a), u"1 3 6 2 4 5"_s);
    // The single item is e from the cut before, so the stopped one has not touched the clipboard
    // either.
    EXPECT_EQ(DB2_Paste(clipboard, db, album(u"R\\C"_s))->size(), 1u);
}

TEST_F(CabinetTest, RestoredItemsComeBackWithTheirOwnDataAndNoAlbumHidesANewOne)
{
    const FolderId a = album(u"R\\A"_s);
    const ItemId first = add(a, u"/x.jpg"_s);
    ASSERT_TRUE(DB2_infoUpdate(db, first, u"spec"_s, {}));
    ASSERT_TRUE(DB2_AddSelectFlag(db, {first}));
    const ItemId second = add(a, u"/x.jpg"_s);
    // By now a second live item has the same file. The restored one must not join it, or its spec
    // would be lost or end up on the other.
    ASSERT_TRUE(DB2_DeleteSelectFlag(db, {first}));
    EXPECT_EQ(names(a), u"x x"_s);
    EXPECT_EQ(DB2_DBGetItem(db, first)->Spec, u"spec"_s);
    EXPECT_EQ(DB2_DBGetItem(db, second)->Spec, u""_s);
    // An album that gets a file comes out of the dustbin.
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, a, true));
    add(a, u"/y.jpg"_s);
    // The older items are visible again too, since the album came back as a whole.
    EXPECT_EQ(names(u"R\\A"_s), u"x x y"_s);
}

TEST_F(CabinetTest, DeletingLeavesNothingBehind)
{
    const ItemId a = add(u"R"_s, u"/a.jpg"_s), b = add(u"R"_s, u"/b.jpg"_s), c = add(u"R"_s, u"/c.jpg"_s);
    // Lies in the album 関連付け, unlike c, which is why it goes with its last relation at the end
    // while c stays.
    const ItemId copy = add(u"R\\関連付け"_s, u"/outside.jpg"_s);
    const CategoryId category = *DB2_AddCategory(db, u"図面"_s);
    // b comes twice; the second call succeeds but adds no relation, as the list of three below
    // shows.
    for (const ItemId other : {b, c, copy, b})
        ASSERT_TRUE(DB2_regRelation(db, a, category, other));
    ASSERT_TRUE(DB2_regRelation(db, copy, category, b));
    EXPECT_TRUE(DB2_DBGetItem(db, a)->hasRelation);
    ASSERT_TRUE(DB2_RelationOrderChange(db, a, category, b, false, {copy}));
    EXPECT_EQ(*DB2_GetarrRel(db, a), (ItemIds{copy, b, c}));
    ASSERT_TRUE(DB2_DBFileDeleteitemID(db, {b}));
    EXPECT_EQ(*DB2_GetarrRel(db, a, category), (ItemIds{copy, c}));
    // copy and c have moved up to 1 and 2. The relation from copy to b went with b.
    EXPECT_EQ(count("SELECT max(RelOrder) FROM Relation"), 2);
    ASSERT_TRUE(DB2_DelFileRelAll(db, a));
    EXPECT_FALSE(*DB2_GetRsobjfromitemID(db, copy)); // was there only for the relation
    EXPECT_TRUE(*DB2_GetRsobjfromitemID(db, c));
    EXPECT_EQ(count("SELECT count(*) FROM Relation"), 0);
}
