/*
 * Runs the album functions against a real cabinet from the fixture, whose helpers add files and
 * albums, count rows and check that the tables agree. The first tests each fix one rule: names
 * with special signs, equal paths, renaming, and the way into the dustbin and back. The last one
 * mixes the operations at random and checks the cabinet after each.
 */
#include "albumdb/CabinetFixture.h"

#include <random>

using namespace Qt::StringLiterals;

// The names hold signs that mean something in LIKE, GLOB or SQL quotes, and some begin with
// others, as "A" does "A1". A search by pattern would catch foreign albums and break the counts.
TEST_F(CabinetTest, AlbumsWithSpecialSignsKeepToThemselves)
{
    const QStringList names = {u"A*"_s,     u"A?"_s,    u"A[1]"_s, u"A1"_s, u"A#"_s, u"A［"_s,
                               u"O'Neil"_s, u"100%_"_s, u"100"_s,  u"A"_s,  u"😀"_s,  u"A\""_s};
    for (const QString &name : names) {
        add(u"R\\"_s + name, u"/a.jpg"_s);
        add(u"R\\"_s + name + u"\\sub"_s, u"/b.jpg"_s);
    }
    for (const QString &name : names) {
        const FolderId id = album(u"R\\"_s + name);
        const int albums = count("SELECT count(*) FROM VirtualFolder WHERE SelectFlag = 0");
        // Each name has exactly two albums, itself and "sub", and one file in each; hence the 2 in
        // all the counts below.
        EXPECT_EQ(DB2_GetFolderPartALL(db, id, AlbumScope::Live)->size(), 2u) << name.toStdString();
        ASSERT_TRUE(DB2_SelectFlagAlbum(db, id, true));
        EXPECT_EQ(count("SELECT count(*) FROM VirtualFolder WHERE SelectFlag = 0"), albums - 2) << name.toStdString();
        ASSERT_TRUE(DB2_SelectFlagAlbum(db, id, false));
        // The same target serves for each name, since the album is deleted at the end of every
        // round.
        ASSERT_TRUE(DB2_EditvFolderNameWithChild(db, id, u"R\\new"_s));
        EXPECT_EQ(count("SELECT count(*) FROM VirtualFolder WHERE FolderName LIKE 'R\\new\\%'"), 2)
            << name.toStdString();
        const int items = count("SELECT count(*) FROM Item");
        ASSERT_TRUE(DB2_DBFolderDelete(db, id));
        EXPECT_EQ(count("SELECT count(*) FROM VirtualFolder"), albums - 2) << name.toStdString();
        EXPECT_EQ(count("SELECT count(*) FROM Item"), items - 2) << name.toStdString();
        EXPECT_EQ(count("SELECT count(*) FROM Thumbnail"), items - 2) << name.toStdString();
    }
}

TEST_F(CabinetTest, PathsAreOneWhateverTheirCaseAndWidth)
{
    // Written partly in full-width letters; the next line finds the same album with other case and
    // width.
    const FolderId id = album(u"R\\Küche\\ＡＢＣ"_s);
    EXPECT_EQ(album(u"r\\KÜCHE\\abc\\"_s), id);
    // The new album takes the spelling of its parent from the cabinet, not from the path asked
    // for.
    EXPECT_EQ(*DB2_GetFNameFromvFolderID(db, album(u"r\\küche\\new"_s)), u"R\\Küche\\new\\"_s);
    const int albums = count("SELECT count(*) FROM VirtualFolder");
    // Refused are paths without a name, with an empty name at some level, and one above 255
    // characters: 2 + 260 is already 262. The count afterwards shows that no parents were left
    // behind.
    for (const QString &wrong : {u""_s, u"\\"_s, u"R\\\\x"_s, u"\\R"_s, u"R\\"_s + QString(260, u'x')})
        EXPECT_EQ(DB2_DBRegisterFO(db, wrong).error().code, 2) << wrong.toStdString();
    EXPECT_EQ(count("SELECT count(*) FROM VirtualFolder"), albums);
    // "A\" stands before its sub-albums, and "AB\" after them.
    for (const QString &path : {u"R\\AB"_s, u"R\\A\\x"_s, u"R\\A!"_s})
        album(path);
    QStringList tree;
    for (const AlbumRecord &each : *DB2_TreeFromDB(db))
        tree << each.FolderName;
    EXPECT_EQ(tree.mid(0, 5), (QStringList{u"R\\"_s, u"R\\A\\"_s, u"R\\A\\x\\"_s, u"R\\A!\\"_s, u"R\\AB\\"_s}));
}

TEST_F(CabinetTest, RenamingTakesSubAlbumsAlong)
{
    const FolderId b = album(u"R\\B"_s);
    album(u"R\\B\\x"_s);
    album(u"R\\BB"_s);
    // Changes the case only, so the album meets itself under the new path.
    EXPECT_TRUE(DB2_EditvFolderNameWithChild(db, b, u"R\\b"_s));
    EXPECT_TRUE(*DB2_CheckRegisterFolder(db, u"R\\b\\x\\"_s));
    EXPECT_FALSE(DB2_EditvFolderNameWithChild(db, b, u"R\\BB"_s));                    // taken
    EXPECT_FALSE(DB2_EditvFolderNameWithChild(db, b, u"R\\b\\x\\y"_s));               // into itself
    // The album alone would just fit, with 2 + 252 + 1 = 255 characters; "x\" below it makes 257.
    EXPECT_FALSE(DB2_EditvFolderNameWithChild(db, b, u"R\\"_s + QString(252, u'n'))); // its sub-album gets too long
    EXPECT_TRUE(DB2_DBFoldercopyReNameMove(db, b, album(u"R\\BB"_s), u"moved"_s));
    EXPECT_EQ(*DB2_GetFolderMax(db, {}), u"R\\BB\\moved\\x\\"_s);
    EXPECT_TRUE(DB2_DBChangeAlbumname(db, u"新しい"_s));
    EXPECT_EQ(*DB2_GetFolderMax(db, {}), u"新しい\\BB\\moved\\x\\"_s);
    EXPECT_EQ(RootAlbum(db)->FolderName, u"新しい\\"_s);
    EXPECT_FALSE(DB2_DBChangeAlbumname(db, u"a\\b"_s));
}

TEST_F(CabinetTest, DiscardedAlbumsComeBackAsTheyWere)
{
    // Three ways into the dustbin follow: an item by itself, album y by itself, and then A with
    // all that is left below it.
    const FolderId a = album(u"R\\A"_s), x = album(u"R\\A\\x"_s), y = album(u"R\\A\\y"_s);
    add(a, u"/a.jpg"_s);
    const ItemId inX = add(x, u"/x.jpg"_s);
    add(y, u"/y.jpg"_s);
    ASSERT_TRUE(DB2_AddSelectFlag(db, {inX}));
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, y, true));
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, a, true));
    EXPECT_EQ(dustbin(), u"x y A"_s);
    // Only the root is still live.
    EXPECT_EQ(DB2_TreeFromDB(db)->size(), 1u);
    checkWhole();

    ASSERT_TRUE(DB2_SelectFlagAlbum(db, a, false));
    EXPECT_EQ(dustbin(), u"x y"_s); // what was discarded by itself stays so
    EXPECT_EQ(names(u"R\\A"_s), u"a"_s);
    checkWhole();

    // Registering the folder again shows its files; so does a file below it.
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, a, true));
    // The album comes back under its old id, together with A above it, while the item discarded by
    // itself stays in the dustbin.
    EXPECT_EQ(album(u"R\\A\\y"_s), y);
    EXPECT_EQ(names(u"R\\A\\y"_s), u"y"_s);
    EXPECT_EQ(dustbin(), u"x"_s);
}

TEST_F(CabinetTest, FilesOfADiscardedAlbumGetANewOne)
{
    const FolderId a = album(u"R\\A"_s), x = album(u"R\\A\\x"_s);
    const ItemIds items = {add(x, u"/1.jpg"_s), add(x, u"/2.jpg"_s), add(x, u"/3.jpg"_s)};
    ASSERT_TRUE(DB2_AddSelectFlag(db, items));
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, a, true));
    // The old album is in the dustbin, so files restored on their own need another place; this is
    // its path.
    EXPECT_EQ(*DB2_CheckSelectFlag(db, x), u"R\\新しいアルバム1\\"_s);
    ASSERT_TRUE(DB2_DeleteSelectFlag(db, {items[0], items[1]}));
    EXPECT_EQ(names(u"R\\新しいアルバム1"_s), u"1 2"_s);
    // With the markers above it, a file goes back to where it was.
    ItemIds entries = *AlbumMarkersAbove(db, {items[2]});
    EXPECT_EQ(entries.size(), 1u);
    entries.push_back(items[2]);
    ASSERT_TRUE(DB2_DeleteSelectFlag(db, entries));
    EXPECT_EQ(names(u"R\\A\\x"_s), u"3"_s);
    EXPECT_FALSE(*DB2_ExistSelectFlag(db));
}

TEST_F(CabinetTest, StaysWholeThroughAnySequenceOfOperations)
{
    // The fixed seed repeats the same numbers, so a failing step can be run again. std::shuffle
    // may use them differently in another standard library.
    std::mt19937 random(20260101);
    // Gives 0 to n - 1, and 0 for n = 0, where the remainder would be undefined.
    const auto upTo = [&](size_t n) { return n ? random() % n : 0; };
    // The remainders by 3 and 4 form 12 different pairs, so each round makes a branch of its own
    // three levels deep.
    for (int i = 0; i < 12; ++i)
        album(u"R\\%1\\%2\\%3"_s.arg(i % 3).arg(i % 4).arg(i));
    const auto someItems = [&] {
        ItemIds all, some;
        for (const ItemRecord &item : *AllFileItems(db))
            all.push_back(item.itemID);
        std::shuffle(all.begin(), all.end(), random);
        // Picks one to five items, or none only when the cabinet has no files.
        return all.empty() ? some : ItemIds(all.begin(), all.begin() + long(upTo(std::min<size_t>(all.size(), 5)) + 1));
    };
    const auto someAlbum = [&] {
        // Discarded albums can be picked as well. Some operations may then rightly be refused;
        // their results are cast to void, and only the state of the cabinet counts.
        const auto albums = *DB2_GetFolderPartALL(db, {}, AlbumScope::All);
        return albums[upTo(albums.size())].vFolderID;
    };
    for (int step = 0; step < 400; ++step) {
        const int what = int(upTo(13));
        switch (what) {
        // Three of the 13 numbers add files, to make up for those that the other operations
        // delete.
        case 0:
        case 1:
        case 2:
            for (int i = 0; i < 3; ++i)
                add(someAlbum(), u"/%1.jpg"_s.arg(upTo(200)));
            break;
        case 3:
            (void)DB2_AddSelectFlag(db, someItems());
            break;
        case 4:
            (void)DB2_SelectFlagAlbum(db, someAlbum(), true);
            break;
        case 5:
            (void)DB2_SelectFlagAlbum(db, someAlbum(), false);
            break;
        case 6: {
            ItemIds entries;
            for (const ItemRecord &entry : *DB2_DustbinData(db)) {
                if (upTo(2))
                    entries.push_back(entry.itemID);
            }
            EXPECT_TRUE(DB2_DeleteSelectFlag(db, entries));
            break;
        }
        case 7:
            EXPECT_TRUE(DB2_AllFileMove(db, someItems(), someAlbum()));
            break;
        case 8:
            EXPECT_TRUE(DB2_DBFileDeleteitemID(db, someItems()));
            break;
        case 9: {
            const ItemIds items = someItems();
            // The last pick is passed apart from the others, so there has to be at least one.
            if (!items.empty())
                (void)DB2_OrderChange(db, items.back(), upTo(2), ItemIds(items.begin(), items.end() - 1));
            break;
        }
        case 10:
            (void)DB2_DBFoldercopyReNameMove(db, someAlbum(), someAlbum());
            break;
        case 11:
            (void)DB2_DBFoldercopyReName(db, someAlbum(), db, someAlbum(), u"copy%1"_s.arg(step));
            break;
        case 12:
            if (step % 5 == 0 && RootAlbum(db)->vFolderID != someAlbum())
                (void)DB2_GoDustContent(db, someAlbum());
            break;
        }
        checkWhole();
        // Stops at the first step that leaves the cabinet broken; later steps would only blur the
        // cause.
        ASSERT_FALSE(HasFailure()) << "step " << step << ", operation " << what;
    }
    // Guards against a run that passed because hardly any files were left to work on.
    EXPECT_GT(count("SELECT count(*) FROM Item"), 20);
}
