/*
 * Runs the favourites on real files: a cabinet in a temporary folder, a board with pages to take
 * objects from, and the pane and bar that show the albums. Most checks write through Favourites
 * and read back through Records, which asks the pane for the data of a drag, so both ends of the
 * way are covered. Where the board is to hold the only copy, the original is embedded and then
 * deleted. Prepare comes before the first album, as it makes the cabinet.
 */
#include "albumdb/kvDBase2.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/equipment/favourites/CabinetPane.h"
#include "editor/equipment/favourites/Favourites.h"
#include "editor/equipment/favourites/KT4Bar.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/show/MMediaObj.h"
#include "platform/WriteFile.h"

#include <QComboBox>
#include <QMainWindow>
#include <QMimeData>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

class FavouritesTest : public testing::Test
{
protected:
    // Gives the board the pages that the tests fetch with GetPage.
    FavouritesTest() { board.OnNewDocument(); }

    // The records of all items of an album, as a drag carries them.
    std::vector<CDropInfo> Records(FolderId album)
    {
        // A new pane for each call, so it reads the cabinet as it is now and not what an earlier
        // one had loaded.
        CabinetPane pane(ItemSource::Favourites);
        EXPECT_TRUE(pane.Open(favourites.GetFile()));
        pane.ShowAlbum(album);
        ItemIds items;
        CKdDatabase db;
        // The pane tells which items are selected but not all that an album has, so the ids come
        // from the cabinet itself.
        EXPECT_TRUE(DB2_DBOpen(favourites.GetFile(), db));
        for (const ItemRecord &item : DB2_GetRsobj(db, album).value_or({}))
            items.push_back(item.itemID);
        // Tests pick records by front, back and index, so they lean on the items coming in the
        // order in which they were added.
        return SplitDropRecords(QString::fromUtf8(pane.MakeData(items)->data(u"application/x-board-items"_s)));
    }

    // Declared before the favourites, which take its path when they are made; being destroyed
    // last, it also outlives them.
    QTemporaryDir folder;
    Favourites favourites{folder.path()};
    CMultiDoc board;
};

} // namespace

TEST_F(FavouritesTest, ComeBackWhenAnotherProgramSavesThem)
{
    ASSERT_TRUE(favourites.Prepare());
    ASSERT_TRUE(favourites.AddAlbum(u"玄関"_s));
    CabinetPane pane(ItemSource::Favourites);
    ASSERT_TRUE(pane.Open(favourites.GetFile()));
    ASSERT_TRUE(favourites.AddAlbum(u"居間"_s));
    const auto *albums = pane.findChild<QComboBox *>();
    // No events have been handled since the second album was added, so this is still the old
    // count. The wait below runs the event loop, which the watcher and the timer of the pane need.
    const int before = albums->count();
    EXPECT_TRUE(QTest::qWaitFor([&] { return albums->count() > before; }));
}

TEST_F(FavouritesTest, AreRemovedOnlyWhenTheUserMeansIt)
{
    ASSERT_TRUE(favourites.Prepare());
    QStringList files;
    // Plain text files, not object files: Remove takes them out of the cabinet but leaves them on
    // the disk, so one can be dropped again below.
    for (const QString &name : {u"a.txt"_s, u"b.txt"_s, u"c.txt"_s}) {
        files += folder.filePath(name);
        ASSERT_TRUE(WriteFile(files.last(), QByteArray("x")));
    }
    QString album = u"居間"_s;
    ASSERT_TRUE(favourites.AddFiles(*favourites.AddAlbum(album), files));
    QMainWindow window;
    CKT4Bar bar(
        window, [] { return nullptr; }, album);
    bar.SetFavoriteFolder(folder.path());
    bar.OpenFavorites();
    CThumbnailCtrl &grid = bar.Pane().Grid();
    ASSERT_EQ(grid.GetCount(), 3);
    // The middle one of three, so that there is a next item for the selection to move to.
    grid.SelectItem(1);
    const QString next = grid.GetItem(2)->path;
    // One answer for each press of Del: the first is cancelled and leaves three items, the second
    // is confirmed and leaves two.
    MessageAnswers answers({QMessageBox::Cancel, QMessageBox::Ok});
    QTest::keyClick(&grid, Qt::Key_Delete);
    EXPECT_EQ(grid.GetCount(), 3);
    QTest::keyClick(&grid, Qt::Key_Delete);
    EXPECT_EQ(grid.GetCount(), 2);
    EXPECT_EQ(grid.GetSelectedPath(), next) << "so that Del goes on";

    QMimeData dropped; // what comes is shown
    // This has to be the file that was just removed. One that is still in the album would take its
    // own place, and the count would stay at two.
    dropped.setUrls({QUrl::fromLocalFile(files[1])});
    // Enter, move and drop are sent in the order of a real drag, and to the viewport, where Qt
    // delivers them for scrolling views.
    QDragEnterEvent enter({10, 10}, Qt::CopyAction, &dropped, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(grid.viewport(), &enter);
    QDragMoveEvent over({10, 10}, Qt::CopyAction, &dropped, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(grid.viewport(), &over);
    QDropEvent drop({10, 10}, Qt::CopyAction, &dropped, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(grid.viewport(), &drop);
    EXPECT_EQ(grid.GetCount(), 3);
    // The new item comes last, at index 2 of three, and is selected.
    EXPECT_EQ(grid.GetSelectedIndex(), 2);
}

TEST_F(FavouritesTest, CarryProductsFromOneBoardToAnother)
{
    ASSERT_TRUE(favourites.Prepare());
    // Now the cabinet exists, so this call goes through FollowFolder instead of adding the
    // samples.
    ASSERT_TRUE(favourites.Prepare()); // nothing is made twice
    const Result<FolderId> album = favourites.AddAlbum(u"玄関"_s);
    ASSERT_TRUE(album);

    QImage picture(40, 40, QImage::Format_RGB32);
    picture.fill(Qt::darkCyan);
    const QString file = folder.filePath(u"lamp.png"_s);
    ASSERT_TRUE(picture.save(file));
    // The slash in the part number is there on purpose: the copy is named after it, and a slash
    // cannot be part of a file name.
    const QString record =
        u"<No>1<区分>2<ファイル名>%1<品名>0,灯り<品番>0,AB-1/W<税込価格>1,1980<税抜価格>1,1800"_s.arg(file);
    CDrawDoc &page = *board.GetPage(1);
    auto made = MakeProductFrame(page, SplitDropRecords(record).front(), {500, 500});
    ASSERT_TRUE(made);
    CImageGuideBox *frame = AddProductFrame(page, std::move(*made));
    // Embedding must come before the file is deleted, or there would be nothing left to copy. With
    // the original gone, AddObjects has to write the board's bytes to the folder.
    ASSERT_TRUE(frame->EmbedFile());
    ASSERT_TRUE(QFile::remove(file)); // the board holds the only copy

    ASSERT_TRUE(favourites.AddObjects(*album, {frame}));
    std::vector<CDropInfo> records = Records(*album);
    ASSERT_EQ(records.size(), 1u);
    EXPECT_EQ(QFileInfo(records.front().GetFile()).path(), QFileInfo(favourites.GetFile()).path()); // for good
    // The way back: the record from the cabinet must be enough to make a frame with the same
    // number and prices.
    auto again = MakeProductFrame(page, records.front(), {500, 500});
    ASSERT_TRUE(again) << again.error().text.toStdString();
    const ProductRow row = GetProductRow(**again);
    EXPECT_EQ(row.partNumber, u"AB-1/W"_s);
    EXPECT_EQ(row.PriceOf(1), u"1,980"_s);
    EXPECT_EQ(row.NetPriceOf(1), u"1,800"_s);

    ASSERT_TRUE(favourites.AddRecords(*album, records.front().GetText())); // the same file takes its own place
    EXPECT_EQ(Records(*album).size(), 1u);
}

TEST_F(FavouritesTest, KeepOtherObjectsAsOneFile)
{
    ASSERT_TRUE(favourites.Prepare());
    const FolderId album = *favourites.AddAlbum(u"部品"_s);
    CDrawDoc &page = *board.GetPage(1);
    for (int n = 0; n < 2; ++n) {
        // Each box is added by a call of its own, so there are two object files; both in one call
        // would share one.
        CDrawObj *box = AddTo<CDrawRect>(page, {0, 0, 300, 200}, ObjectKind::Rectangle);
        ASSERT_TRUE(favourites.AddObjects(album, {box}));
    }
    const std::vector<CDropInfo> records = Records(album);
    ASSERT_EQ(records.size(), 2u);
    EXPECT_TRUE(records[1].GetValue(u"ファイル名"_s).endsWith(u"オブジェクト(2).pof"_s));

    const QString moved = folder.filePath(u"新しいパソコン"_s); // with all that lies in it
    ASSERT_TRUE(QDir().mkdir(moved));
    // Takes the cabinet along with the object files, while the new folder itself is not listed.
    // Renaming also empties the old paths, without which FollowFolder would leave the items as
    // they are.
    for (const QFileInfo &file : QDir(folder.path()).entryInfoList(QDir::Files))
        ASSERT_TRUE(QFile::rename(file.filePath(), moved + u'/' + file.fileName()));
    // The album id is stored in the cabinet that moved, so it still holds for the new object.
    favourites = Favourites(moved);
    ASSERT_TRUE(favourites.Prepare());
    EXPECT_EQ(Records(album)[1].GetFile(), moved + u"/オブジェクト(2).pof"_s);
}

TEST_F(FavouritesTest, HaveRoomAgainOnceSomethingWasRemoved)
{
    favourites = Favourites(folder.path(), 1);
    ASSERT_TRUE(favourites.Prepare());
    const FolderId album = *favourites.AddAlbum(u"部品"_s);
    CDrawDoc &page = *board.GetPage(1);
    CDrawObj *box = AddTo<CDrawRect>(page, {0, 0, 300, 200}, ObjectKind::Rectangle);
    const QString large = folder.filePath(u"large.pof"_s);
    // 2 << 20 is 2097152 bytes, twice the limit of 1 MB. AddFiles does not ask for room, so the
    // file gets in, and the next AddObjects is the one that is refused.
    ASSERT_TRUE(WriteFile(large, QByteArray(2 << 20, 'x')));
    ASSERT_TRUE(favourites.AddFiles(album, {large}));
    EXPECT_FALSE(favourites.AddObjects(album, {box}));
    CKdDatabase db;
    ASSERT_TRUE(DB2_DBOpen(favourites.GetFile(), db));
    const ItemId item = DB2_GetRsobj(db, album)->front().itemID;
    // Closed first, because Remove opens the same cabinet for writing.
    db.Close();
    ASSERT_TRUE(favourites.Remove({item}));
    // An object file of the favourites in their own folder is deleted with its last item, and that
    // is what brings the sum below the limit again.
    EXPECT_FALSE(QFileInfo::exists(large));
    EXPECT_TRUE(favourites.AddObjects(album, {box}));
}

TEST_F(FavouritesTest, KeepSoundsAndFilmsAsTheirFiles)
{
    ASSERT_TRUE(favourites.Prepare());
    const FolderId album = *favourites.AddAlbum(u"メディア"_s);
    // Outside the folder of the favourites, so a path that comes back unchanged shows that nothing
    // was copied.
    const QTemporaryDir elsewhere;
    const QString file = elsewhere.filePath(u"波の音.wav"_s);
    ASSERT_TRUE(WriteFile(file, QByteArray("RIFF and so on")));
    CDrawDoc &page = *board.GetPage(1);
    auto *sound = AddTo<CSoundObj>(page, {0, 0, 256, 256});
    sound->SetTagText(file);
    // Adds the sound as it is at the moment of the call and gives the path in the newest record,
    // so the same steps serve before and after embedding.
    const auto added = [&] {
        EXPECT_TRUE(favourites.AddObjects(album, {sound}));
        return Records(album).back().GetValue(u"ファイル名"_s);
    };
    EXPECT_EQ(added(), file);
    ASSERT_TRUE(sound->EmbedFile() && QFile::remove(file)); // the board holds the only copy
    const QString copy = added();
    EXPECT_EQ(BytesOf(copy), "RIFF and so on");
    // The name comes from the tag text. It needs no number, as the first file lay elsewhere and
    // left the name free here.
    EXPECT_EQ(QFileInfo(copy).fileName(), u"波の音.wav"_s);
}

TEST_F(FavouritesTest, KeepObjectsInAnyCabinet)
{
    ASSERT_TRUE(favourites.Prepare());
    CDrawDoc &page = *board.GetPage(board.FindNormalPage(0));
    const CDrawObjList objects{AddTo<CDrawRect>(page, {0, 0, 100, 100}, ObjectKind::Rectangle)};

    const QTemporaryDir other;
    const QString file = other.filePath(u"部品.mms"_s);
    // The cabinet is made by hand, since Prepare would also fill it with samples.
    ASSERT_TRUE(DB2_DBCreate(file));
    Favourites cabinet = Favourites::OfCabinet(file);
    const Result<FolderId> album = cabinet.AddAlbum(u"図形"_s);
    ASSERT_TRUE(album);
    EXPECT_TRUE(cabinet.AddObjects(*album, objects));
    // Reads the other cabinet directly, because Records looks into the favourites.
    CKdDatabase db;
    ASSERT_TRUE(DB2_DBOpen(file, db));
    EXPECT_EQ(DB2_GetRsobj(db, *album).value_or({}).size(), 1u);
}

// A product that is put there again takes its place; another one on the same photograph does not.
TEST_F(FavouritesTest, KeepEveryColourOfAPhotograph)
{
    const QString file = folder.filePath(u"sofa.png"_s);
    ASSERT_TRUE(WriteFile(file, QByteArray("photo")));
    ASSERT_TRUE(favourites.Prepare());
    const FolderId album = *favourites.AddAlbum(u"ソファ"_s);
    // Three records on one photograph. The third has the file and name of the second and replaces
    // it despite the other price, so two products are left.
    for (const auto &[name, price] :
         {std::pair{u"グレー"_s, u"198000"_s}, {u"ブルー"_s, u"5"_s}, {u"ブルー"_s, u"210000"_s}})
        ASSERT_TRUE(favourites.AddRecords(
            album, u"<No>1<区分>2<ファイル名>%1<品名>0,%2<税込価格>1,%3"_s.arg(file, name, price)));
    QStringList products;
    for (const CDropInfo &record : Records(album))
        products += record.GetValue(u"品名"_s) + record.GetValue(u"税込価格"_s);
    EXPECT_EQ(products, QStringList({u"グレー198000"_s, u"ブルー210000"_s}));

    CabinetPane pane(ItemSource::Favourites); // shows the one that is selected on a page
    ASSERT_TRUE(pane.Open(favourites.GetFile()));
    pane.ShowAlbum(album);
    for (const auto &[name, row] : {std::pair{u"グレー"_s, 0}, {u"ブルー"_s, 1}}) {
        // The name alone has to tell the products apart, as both have the same file.
        pane.SelectProduct(file, {{u"品名"_s, InfoText, name}});
        EXPECT_EQ(pane.Grid().GetSelectedIndexes(), QList<int>{row});
    }

    // Nothing moves away from the pointer, however long a name is.
    ASSERT_TRUE(favourites.AddRecords(album, u"<No>1<区分>2<ファイル名>%1<品名>0,%2<税込価格>1,5"_s.arg(
                                                 file, u"TABLEOFOAKANDWALNUTWITHSIXLEGS１６００"_s)));
    // Loads the third product at once instead of waiting for the watcher.
    pane.Reload();
    pane.resize(230, 600);
    pane.show();
    QList<QSize> sizes;
    // Row 0 has a short name and row 2 the long one without a space to break at.
    for (const int row : {0, 2}) {
        emit pane.Grid().itemHovered(row);
        // Lets a layout that the new text has asked for take place before the sizes are measured.
        QCoreApplication::processEvents();
        sizes += {pane.minimumSizeHint(), pane.Grid().size()};
    }
    // Each row adds two sizes, the least size of the pane and that of the grid, so the first pair
    // is compared with the last.
    EXPECT_EQ(sizes.first(2), sizes.last(2));
}
