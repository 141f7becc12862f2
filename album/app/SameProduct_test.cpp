/*
 * Checks that two products sharing one photograph remain two, each with its own name and price,
 * whatever is done to them. The fixture registers both in one album, and a table of cases then
 * works on them through commands or direct calls. After each case the album is written out as one
 * sorted text and compared with the expected pair. Then both albums and the dustbin are emptied
 * and the pair is registered again, as all cases share one cabinet. Commands act on what the view
 * shows, so the helpers wait for it to catch up with the database.
 */
#include "album/app/AlbumFixture.h"
#include "album/cabinet/FileChanges.h"
#include "album/cabinet/InfoCsv.h"
#include "album/cabinet/MissingFiles.h"
#include "album/cabinet/OriginalDisc.h"
#include "album/cabinet/PictureFiller.h"
#include "album/cabinet/Transfers.h"
#include "album/commands/Cmd.h"

#include <QMimeData>

using namespace album;
using namespace Qt::StringLiterals;

namespace {

// A grey and a blue sofa on one photograph: what a shop sells in two colours.
struct TwoProducts : AlbumTest
{
    // What content() gives for the unharmed pair. Sorting puts グ before ブ, so grey comes first
    // whatever the order in the album.
    const QString both = u"グレー=198000 ブルー=210000"_s;
    CChildFrame *frame = nullptr;
    FolderId album{}, other{};
    // Registered anew after each case, so these change; the cases capture by reference and see the
    // current ones.
    ItemId grey{}, blue{};
    QString photo;

    void SetUp() override
    {
        AlbumTest::SetUp();
        frame = app.NewCabinet();
        const QString root = RootAlbum(db())->FolderName;
        // Albums are registered by their whole path, here the root's name with the new one put
        // straight after it.
        album = *DB2_DBRegisterFO(db(), root + u"ソファ"_s);
        other = *DB2_DBRegisterFO(db(), root + u"別"_s);
        photo = picture(u"SF-2140.png"_s);
        show(album);
        app.Register(*frame, album, ReadFiles(*list(198000, 210000)));
        until([&] { return frame->GetCabinet().Pictures().GetLeft() == 0; });
        const auto items = *DB2_GetRsobj(db(), album);
        ASSERT_EQ(items.size(), 2u);
        // The items come in the order of the list, grey first. The size is asserted before, as the
        // indexing relies on it.
        std::tie(grey, blue) = std::pair(items[0].itemID, items[1].itemID);
        ASSERT_EQ(content(album), both);
    }
    void TearDown() override
    {
        // Cabinets without changes ask nothing when they are closed.
        for (CChildFrame *cabinet : app.MainFrame().GetCabinets())
            cabinet->GetCabinet().SetModifiedFlag(false);
    }
    CKdDatabase &db() const { return frame->GetCabinet().Db(); }

    // Both products name the same photo, so only their name and price can tell them apart.
    std::unique_ptr<QMimeData> list(int greyPrice, int bluePrice) const
    {
        const auto product = [this](const QString &name, int price) {
            return Product{photo, {{u"品名"_s, InfoText, name}, {u"価格"_s, InfoNumber, QString::number(price)}}};
        };
        return MakeProductData({product(u"グレー"_s, greyPrice), product(u"ブルー"_s, bluePrice)});
    }
    static QString content(FolderId album, CKdDatabase &db)
    {
        // An item with neither name nor price gives a bare "=", which sorts before the sofas. An
        // item held twice appears twice, so doubles are noticed as well as losses.
        QStringList items;
        for (const ItemRecord &item : *DB2_GetRsobj(db, album))
            items += *DB2_GetInfoItemCon(db, item.itemID, u"品名"_s) + u'=' +
                     *DB2_GetInfoItemCon(db, item.itemID, u"価格"_s);
        items.sort();
        return items.join(u' ');
    }
    QString content(FolderId place) const { return content(place, db()); }

    void show(FolderId place)
    {
        app.MainFrame().ActivateCabinet(frame);
        frame->GetCabinet().Work().TellNow();
        frame->GetTree().SelectAlbum(place);
        // Without this wait a command could meet the items of the album shown before.
        until([&] { return shownAlbum(*frame) == place && isShown(); });
    }
    void showDustbin()
    {
        frame->GetCabinet().Work().TellNow();
        frame->GetTree().SelectDustbin();
        until([&] { return isShown(); });
    }
    bool isShown() const
    {
        const bool isDustbin = frame->GetView().GetPlace().kind == ShownPlace::Dustbin;
        ItemIds items;
        for (const ItemRecord &item : *(isDustbin ? DB2_DustbinData(db()) : DB2_GetRsobj(db(), shownAlbum(*frame))))
            items.push_back(item.itemID);
        // Compares the order too, not just which items are there.
        return frame->GetView().GetAllItemIDs() == items;
    }
    // Leave out the items for commands that work on the whole place, such as RestoreAll. A failed
    // ASSERT only leaves this helper; the case that called it goes on.
    void run(int command, const ItemIds &items = {})
    {
        frame->GetCabinet().Work().TellNow();
        until([&] { return isShown(); });
        frame->GetView().SelectItems(items);
        ASSERT_TRUE(app.Commands().execute(command)) << command;
        frame->GetCabinet().Work().TellNow();
    }
};

} // namespace

TEST_F(TwoProducts, StayTwoThroughEveryCommand)
{
    const struct
    {
        const char *what;
        std::function<void()> work;
        // Tells the loop at the end which album must hold the pair.
        bool moved = false; // to the other album
    } cases[] = {
        {"deleted, one restored",
         [&] {
             // Grey stays, so for a while an item in the album and one in the dustbin share the
             // photo.
             run(Cmd::Delete, {blue});
             showDustbin();
             run(Cmd::RestoreSelected, {blue});
         }},
        {"deleted, all restored",
         [&] {
             run(Cmd::Delete, {grey, blue});
             showDustbin();
             run(Cmd::RestoreAll);
         }},
        {"pasted where they were copied, after a new price",
         [&] {
             // Blue is copied at a price of 5 and pasted after it is 210000 again. The paste must
             // neither bring back the 5 nor add a third sofa.
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"5"_s));
             run(Cmd::Copy, {blue});
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"210000"_s));
             run(Cmd::Paste);
         }},
        {"copied to another album, twice",
         [&] {
             run(Cmd::Copy, {grey, blue});
             show(other);
             run(Cmd::Paste);
             // The album has both by now, so a second paste must not make four.
             run(Cmd::Paste);
             EXPECT_EQ(content(album), both);
         },
         true},
        {"cut and pasted",
         [&] {
             run(Cmd::Cut, {grey, blue});
             show(other);
             run(Cmd::Paste);
             // What was pasted is expected to be selected, and the album it was cut from to be
             // empty.
             EXPECT_TRUE(until([&] { return frame->GetView().GetSelectedItemIDs().size() == 2; }));
             EXPECT_EQ(content(album), u""_s);
         },
         true},
        {"dragged to an album that has one of them",
         [&] {
             // Blue is sent ahead, so the pair meets an album that already has one of the two.
             EXPECT_TRUE(TransferItems({db(), {blue}, db(), other, true}));
             EXPECT_TRUE(TransferItems({db(), {grey, blue}, db(), other}));
         },
         true},
        {"dragged to another cabinet and back",
         [&] {
             CKdDatabase far;
             EXPECT_TRUE(DB2_DBCreate(path(u"far.mms"_s)) && DB2_DBOpen(path(u"far.mms"_s), far));
             const FolderId place = *DB2_DBRegisterFO(far, u"A"_s);
             EXPECT_TRUE(TransferItems({db(), {grey, blue}, far, place}));
             EXPECT_EQ(content(place, far), both);
             // They return one at a time, the last one first, so neither order nor company tells
             // which sofa is which. The ids are those of the far cabinet and are read from there.
             EXPECT_TRUE(TransferItems({far, {DB2_GetRsobj(far, place)->back().itemID}, db(), album}));
             EXPECT_TRUE(TransferItems({far, {DB2_GetRsobj(far, place)->front().itemID}, db(), album}));
         }},
        {"registered once more while one lies in the dustbin",
         [&] {
             run(Cmd::Delete, {grey});
             // The photo is taken in as a plain file, without name or price, beside the blue sofa.
             // The new item must not pass for the grey one in the dustbin.
             const auto registered = RegisterFiles(db(), album, CollectFiles({photo}), {},
                                                   [](const QStringList &) { return SameFile::Add; });
             EXPECT_EQ(content(album), u"= ブルー=210000"_s);
             showDustbin();
             run(Cmd::RestoreAll);
             // The plain item goes again, so that the pair alone is compared at the end.
             EXPECT_TRUE(DB2_DBFileDeleteitemID(db(), registered->items));
         }},
        {"from a new list of the supplier",
         [&] {
             const MessageAnswers answers({QMessageBox::Yes});
             // Prices 1 and 2 must return to 198000 and 210000 by way of the list, with a single
             // question for both products.
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), grey, u"価格"_s, u"1"_s));
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"2"_s));
             EXPECT_TRUE(DB2_AddSelectFlag(db(), {grey, blue})); // no question about their file
             app.Register(*frame, album, ReadFiles(*list(198000, 210000)));
             EXPECT_EQ(answers.texts.size(), 1);
         }},
        {"the album copied and pasted",
         [&] {
             run(Cmd::CopyAlbum);
             show(other);
             run(Cmd::PasteAlbum);
             // The copy lies inside the other album, so its path is that album's with the name
             // added. The original is compared by the loop.
             const auto inner = DB2_getvFolderID(db(),
                                                 DB2_GetFNameFromvFolderID(db(), other).value_or({}) + u"ソファ"_s);
             EXPECT_EQ(content((*inner).value_or(FolderId())), both);
         }},
        {"saved as a cabinet of its own, and saved",
         [&] {
             CKdDatabase saved;
             EXPECT_TRUE(SaveAlbumAsCabinet(db(), album, path(u"album.mms"_s)));
             EXPECT_TRUE(DB2_DBOpen(path(u"album.mms"_s), saved));
             // The saved album is the root of its new cabinet.
             EXPECT_EQ(content(RootAlbum(saved)->vFolderID, saved), both);
             EXPECT_TRUE(frame->GetCabinet().DoSave(path(u"whole.mms"_s), false));
         }},
        {"their album deleted and restored",
         [&] {
             // The loop compares by the old album id, so the restored album must have kept it.
             run(Cmd::DeleteAlbum);
             showDustbin();
             run(Cmd::RestoreAll);
         }},
        {"on a disc for a customer",
         [&] {
             EXPECT_TRUE(MakeOriginalDisc(frame->GetCabinet(), {.folder = path(u""_s)}));
             const QString disc = DiscFolder(frame->GetCabinet(), path(u""_s));
             // Two products but one photo: the folder on the disc gets a single file, while its
             // cabinet lists both.
             EXPECT_EQ(QDir(disc + u"/ソファ"_s).entryList(QDir::Files).size(), 1);
             CKdDatabase made;
             EXPECT_TRUE(DB2_DBOpen(disc + u'/' + QFileInfo(disc).fileName() + u".mms"_s, made));
             const QString root = RootAlbum(made)->FolderName;
             EXPECT_EQ(content(**DB2_getvFolderID(made, root + u"ソファ"_s), made), both);
         }},
        {"their folder moved, and found again",
         [&] {
             EXPECT_TRUE(QDir(folder.path()).mkdir(u"new"_s) && QFile::rename(photo, path(u"new/SF-2140.png"_s)));
             for (const MovedFolder &moved : *FindMovedFolders(db()))
                 EXPECT_TRUE(FindAgain(db(), moved, path(u"new"_s)));
             EXPECT_EQ(DB2_DBGetItem(db(), blue)->key(), FileLocation::fromText(path(u"new/SF-2140.png"_s)).key());
             // The photo goes back to its old path, from which the pair is registered for the next
             // case.
             EXPECT_TRUE(RenameFiles(frame->GetCabinet(), {{path(u"new/SF-2140.png"_s), photo}}));
         }},
        {"exported as a list, and imported",
         [&] {
             EXPECT_TRUE(ExportCsv(db(), path(u"a.csv"_s)));
             CsvTable table = *ReadCsv(path(u"a.csv"_s));
             // The rows are turned round below the heading, so that their position cannot serve to
             // match them.
             std::reverse(table.begin() + 1, table.end());
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"5"_s));
             // Only blue differs, 5 against 210000 in the list; the row for grey must not count as
             // a change.
             EXPECT_EQ(ImportCsv(db(), table)->changed, 1);
         }},
        {"related to each other, deleted and restored",
         [&] {
             const CategoryId colours = *DB2_AddCategory(db(), u"色違い"_s);
             EXPECT_TRUE(DB2_regRelation(db(), grey, colours, blue));
             run(Cmd::Delete, {grey, blue});
             showDustbin();
             run(Cmd::RestoreAll);
             // The relation must come back with the items and still point from grey to blue.
             EXPECT_EQ(*DB2_GetarrRel(db(), grey, colours), ItemIds{blue});
         }},
        {"turned",
         [&] {
             // Only blue is turned, though grey shows the same photo.
             run(Cmd::RotateRight, {blue});
             until([&] { return frame->GetCabinet().Pictures().GetLeft() == 0; });
         }},
        {"renamed",
         [&] {
             EXPECT_TRUE(RenameFiles(frame->GetCabinet(), {{photo, path(u"new.png"_s)}}));
             // There is one file behind both, so renaming it must reach both items.
             for (const ItemId item : {grey, blue})
                 EXPECT_EQ(*DB2_getFilenameFromitemIDDbobj(db(), item), path(u"new.png"_s));
             EXPECT_TRUE(RenameFiles(frame->GetCabinet(), {{path(u"new.png"_s), photo}}));
         }},
        {"found, and pasted where they were found, after a new price",
         [&] {
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"5"_s));
             app.ShowFound(*frame, {grey, blue});
             // The cabinet with the finds is the newest and so the last in the list.
             CChildFrame *found = app.MainFrame().GetCabinets().back();
             EXPECT_TRUE(DB2_SetInfoItemCon(db(), blue, u"価格"_s, u"210000"_s));
             const FolderId copies = DB2_GetRsobjfromitemID(found->GetCabinet().Db(), ItemId(1))->value().vFolderID;
             // The finds were opened with blue at 5 and must follow the price back to 210000.
             EXPECT_TRUE(until([&] { return content(copies, found->GetCabinet().Db()) == both; }));
             // With the flag set grey leaves the finds, and without it grey returns. Following the
             // original in this way must not mark the found cabinet as modified.
             EXPECT_TRUE(DB2_AddSelectFlag(db(), {grey}));
             EXPECT_TRUE(until([&] { return content(copies, found->GetCabinet().Db()) == u"ブルー=210000"_s; }));
             EXPECT_TRUE(DB2_DeleteSelectFlag(db(), {grey}));
             EXPECT_TRUE(until([&] { return content(copies, found->GetCabinet().Db()) == both; }));
             EXPECT_FALSE(found->GetCabinet().IsModified());
             app.MainFrame().ActivateCabinet(found);
             until([&] { return found->GetView().GetAllItemIDs().size() == 2; });
             found->GetView().SelectAll(true);
             EXPECT_TRUE(app.Commands().execute(Cmd::Copy));
             // Brings the first cabinet to the front again; otherwise the paste would go to the
             // finds.
             show(album);
             run(Cmd::Paste);
         }},
        {"found and copied from there",
         [&] {
             app.ShowFound(*frame, {grey, blue});
             CChildFrame *found = app.MainFrame().GetCabinets().back();
             app.MainFrame().ActivateCabinet(found);
             until([&] { return found->GetView().GetAllItemIDs().size() == 2; });
             found->GetView().SelectAll(true);
             EXPECT_TRUE(app.Commands().execute(Cmd::Copy));
             show(other);
             run(Cmd::Paste);
         },
         true},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.what);
        // Answers for up to nine questions, so that no case waits for a user.
        const MessageAnswers yes(QList<QMessageBox::StandardButton>(9, QMessageBox::Yes));
        // Also activates the right cabinet, as a case may have left another one in front.
        show(album);
        each.work();
        EXPECT_EQ(content(each.moved ? other : album), both);
        // All is as it was for the next one.
        for (const FolderId place : {album, other}) {
            for (const ItemRecord &item : *DB2_GetRsobj(db(), place))
                ASSERT_TRUE(DB2_DBFileDeleteitemID(db(), {item.itemID}));
        }
        // Leftovers here would come back with the RestoreAll of a later case and spoil its count.
        for (const ItemRecord &item : *DB2_DustbinData(db()))
            ASSERT_TRUE(DB2_DBFileDeleteitemID(db(), {item.itemID}));
        app.Register(*frame, album, ReadFiles(*list(198000, 210000)));
        ASSERT_EQ(content(album), both);
        grey = DB2_GetRsobj(db(), album)->front().itemID;
        blue = DB2_GetRsobj(db(), album)->back().itemID;
        frame->GetCabinet().Work().TellNow();
        // The pictures are finished before the next case starts, as in SetUp.
        until([&] { return frame->GetCabinet().Pictures().GetLeft() == 0; });
    }
}
