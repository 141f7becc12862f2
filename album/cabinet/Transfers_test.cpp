/*
 * Checks transfers between two open cabinets by comparing their contents as text. SetUp fills the
 * source and leaves the target without items; each test then moves or copies and looks at both
 * sides, since a move has to show up in the target and vanish from the source. The last test goes
 * further and restores discarded items from a saved copy of the source.
 */
#include "album/app/AlbumFixture.h"
#include "album/cabinet/Transfers.h"

using namespace album;
using namespace Qt::StringLiterals;

namespace {

// A cabinet with 居間 (two items, the first with a price) and 居間\北 (one).
struct TransfersTest : AlbumTest
{
    CChildFrame *source = nullptr, *target = nullptr;
    FolderId living{};

    void SetUp() override
    {
        AlbumTest::SetUp();
        source = app.NewCabinet();
        target = app.NewCabinet();
        living = make(*source, u"居間"_s);
        const ItemId first = add(living, u"a.png"_s);
        add(living, u"b.png"_s);
        add(make(*source, u"居間\\北"_s), u"c.png"_s);
        // The info item has to exist before an item can be given a value for it.
        ASSERT_TRUE(DB2_SetInfoItem(from(), {{{}, u"価格"_s, InfoNumber}}));
        ASSERT_TRUE(DB2_SetInfoItemCon(from(), first, u"価格"_s, u"1200"_s));
    }
    void TearDown() override
    {
        for (CChildFrame *cabinet : {source, target})
            cabinet->GetCabinet().SetModifiedFlag(false);
    }
    CKdDatabase &from() const { return source->GetCabinet().Db(); }
    CKdDatabase &to() const { return target->GetCabinet().Db(); }
    // The album is given as a path below the root, so a nested one such as 居間\北 needs its parent
    // made first.
    static FolderId make(const CChildFrame &cabinet, const QString &album)
    {
        CKdDatabase &db = cabinet.GetCabinet().Db();
        return *DB2_DBRegisterFO(db, RootAlbum(db)->FolderName + album);
    }
    ItemId add(FolderId album, const QString &name)
    {
        RegistFileInfo info;
        // Sets only the FileLocation part of info; the other fields keep their defaults.
        static_cast<FileLocation &>(info) = FileLocation::fromText(picture(name));
        return *DB2_DBRegisterFI(from(), album, info);
    }
    // "居間(a.png=1200 b.png=) 北(c.png=)"
    static QString content(CKdDatabase &db)
    {
        // Albums without items are left out, so an empty text means that no item is left outside
        // the dustbin. An item without a price ends in a bare "=".
        QStringList albums;
        for (const AlbumRecord &album : *DB2_TreeFromDB(db)) {
            QStringList items;
            for (const ItemRecord &item : *DB2_GetRsobj(db, album.vFolderID))
                items += item.fileName() + u'=' + *DB2_GetInfoItemCon(db, item.itemID, u"価格"_s);
            if (!items.isEmpty())
                albums += LastAlbumName(album.FolderName) + u'(' + items.join(u' ') + u')';
        }
        return albums.join(u' ');
    }
};

} // namespace

TEST_F(TransfersTest, AnAlbumGoesToAnotherCabinetWithAllItHolds)
{
    const QString all = u"居間(a.png=1200 b.png=) 北(c.png=)"_s;
    const FolderId parent = RootAlbum(to())->vFolderID;
    // The last argument asks for a copy; without it, as in the second call, the album is moved.
    ASSERT_TRUE(TransferAlbum({from(), living, to(), parent, true}));
    EXPECT_EQ(content(to()), all);
    EXPECT_EQ(content(from()), all);
    ASSERT_TRUE(TransferAlbum({from(), living, to(), parent})); // the name is taken now
    // The moved album arrives under another name beside the copy, so the price is counted instead
    // of comparing the whole text: once from each.
    EXPECT_EQ(content(to()).count(u"a.png=1200"_s), 2);
    EXPECT_EQ(content(from()), u""_s);
}

TEST_F(TransfersTest, ItemsLeaveTheirCabinetOnlyOnceTheOtherHasThem)
{
    const ItemIds items = {DB2_GetRsobj(from(), living)->front().itemID};
    const FolderId album = make(*target, u"台所"_s);
    // Cancels at the first report of progress, before the source is touched.
    const Progress stop = [](int, int) { return false; };
    EXPECT_FALSE(TransferItems({from(), items, to(), album}, stop));
    EXPECT_EQ(content(from()), u"居間(a.png=1200 b.png=) 北(c.png=)"_s);
    ASSERT_TRUE(TransferItems({from(), items, to(), album}));
    EXPECT_EQ(content(to()), u"台所(a.png=1200)"_s);
    EXPECT_EQ(content(from()), u"居間(b.png=) 北(c.png=)"_s);
}

// The source alone is saved, the target closed without saving.
TEST_F(TransfersTest, WhatMovedToACabinetThatIsNeverSavedCanBeRestored)
{
    const FolderId parent = RootAlbum(to())->vFolderID;
    // The first item is discarded by itself, then the album with what remains, so the dustbin
    // receives both kinds.
    ASSERT_TRUE(TransferItems({from(), {DB2_GetRsobj(from(), living)->front().itemID}, to(), parent}));
    ASSERT_TRUE(TransferAlbum({from(), living, to(), parent}));
    EXPECT_EQ(content(from()), u""_s);
    const QString file = path(u"a.mms"_s), copy = path(u"copy.mms"_s); // the program holds the first
    ASSERT_TRUE(source->GetCabinet().DoSave(file, false) && QFile::copy(file, copy));

    CKdDatabase saved;
    ASSERT_TRUE(DB2_DBOpen(copy, saved));
    ItemIds discarded;
    for (const ItemRecord &entry : *DB2_DustbinData(saved))
        discarded.push_back(entry.itemID);
    ASSERT_TRUE(DB2_DeleteSelectFlag(saved, discarded));
    // The restored a.png comes after b.png instead of before it, with its price intact.
    EXPECT_EQ(content(saved), u"居間(b.png= a.png=1200) 北(c.png=)"_s);
}
