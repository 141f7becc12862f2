/*
 * Tests a WorkCabinet on real files: what it tells after commands, how reads on other threads go
 * on beside writes, and how stored pictures are shown, renewed and kept. The fixture gives each
 * test a new cabinet with one album R and gathers what changed() sends. That signal comes through
 * a queued call, so a test has to let events run, as told() does, before it looks at the result.
 */
#include "albumdb/CabinetFixture.h"
#include "albumdb/Store.h"
#include "albumdb/WorkCabinet.h"
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QThread>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

// The order of the members matters: path is made from folder and db refers to cabinet. On the way
// out cabinet goes before folder, so the file is closed when its folder is removed.
struct WorkCabinetTest : testing::Test
{
    QTemporaryDir folder;
    QString path = folder.filePath(u"work.mms"_s);
    WorkCabinet cabinet;
    CKdDatabase &db = cabinet.db;
    FolderId root{};
    std::vector<CabinetChange> changes;

    void SetUp() override
    {
        ASSERT_TRUE(DB2_DBCreate(path));
        ASSERT_TRUE(cabinet.Open(path));
        root = *DB2_DBRegisterFO(db, u"R"_s);
        // Sends the note about R before anyone listens; otherwise it would turn up in the first
        // told() of each test.
        cabinet.TellNow();
        QObject::connect(&cabinet, &WorkCabinet::changed, &cabinet,
                         [this](const CabinetChange &change) { changes.push_back(change); });
    }
    // Fills the record from the path alone, so the file need not exist. Its Stamp stays invalid,
    // which makes ServePictures() treat the stored picture as outdated once there is a file.
    ItemId add(const QString &file, const QByteArray &picture = "KV")
    {
        RegistFileInfo info;
        static_cast<FileLocation &>(info) = FileLocation::fromText(file);
        info.thumbnail = {u"KVC"_s, picture, 96, 64};
        return *DB2_DBRegisterFI(db, root, info);
    }
    // What was told since the last call.
    CabinetChange told()
    {
        changes.clear();
        QCoreApplication::processEvents();
        // However many commands ran, one signal at most may come. None gives an empty
        // CabinetChange, which tests can compare with.
        EXPECT_LE(changes.size(), 1u);
        return changes.empty() ? CabinetChange() : changes.front();
    }
};

} // namespace

TEST_F(WorkCabinetTest, WhatACabinetBringsAlongDoesNothing)
{
    const ItemId item = add(u"/a.jpg"_s);
    // Left in place, this trigger would take each item out of the dustbin again as soon as it is
    // put there. The space and the quote in its name test the quoting in dropForeignTriggers().
    db.ExecuteScript("CREATE TRIGGER \"a \"\"b\" AFTER UPDATE ON Item BEGIN UPDATE Item SET SelectFlag = 0; END");
    // Only opening drops triggers that the file brings along, so the cabinet is opened anew.
    ASSERT_TRUE(cabinet.Open(path));
    ASSERT_TRUE(DB2_AddSelectFlag(db, {item}));
    EXPECT_TRUE(DB2_DBGetItem(db, item)->SelectFlag);
}

TEST_F(WorkCabinetTest, WhatIsWrittenAsItStoodIsNoChange)
{
    const ItemId item = add(u"/a.jpg"_s);
    const std::vector<InfoItemRecord> infos{{{}, u"品名"_s, InfoText}, {{}, u"価格"_s, InfoNumber}};
    const auto write = [&] {
        ASSERT_TRUE(DB2_EditInfoItem(db, infos));
        ASSERT_TRUE(DB2_EditCategory(db, {u"色違い"_s}));
        ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"品名"_s, u"椅子"_s));
        ASSERT_TRUE(DB2_infoUpdate(db, item, u"W690"_s, {}));
    };
    write();
    // This also uses up the notes of the first write, so that the second is judged alone.
    EXPECT_TRUE(told().information);
    write();
    // The commands must leave equal rows standing: deleting and inserting them again would fire
    // the triggers that have no WHEN.
    EXPECT_EQ(told(), CabinetChange());
}

// Workers read as fast as they can while the user works. Nobody may wait for anybody, and each read sees whole
// commands only.
TEST_F(WorkCabinetTest, ReadingAndWritingDoNotWaitForEachOther)
{
    ItemIds items;
    // 300 pictures of 20,000 bytes make about 6 MB in the cabinet.
    for (int i = 0; i < 300; ++i)
        items.push_back(add(u"/%1.jpg"_s.arg(i), QByteArray(20'000, 'p')));
    std::atomic<bool> over = false;
    std::atomic<int> reads = 0, failures = 0, torn = 0;
    std::vector<std::unique_ptr<QThread>> workers;
    for (int i = 0; i < 6; ++i) {
        // i and the reader are copied, since the loop variable changes while the thread runs; the
        // counters, items and root are shared by reference.
        workers.emplace_back(QThread::create([&, i, reader = cabinet.Reader()] {
            // Each thread starts at another item, 0 to 5, and goes round all 300.
            for (int n = i; !over; ++n) {
                const auto album = reader->Read([&](CKdDatabase &own) { return DB2_GetRsobj(own, root); });
                const auto picture = reader->Read(
                    [&](CKdDatabase &own) { return DB2_DBSearchThumb(own, items[size_t(n) % items.size()]); });
                // An empty optional counts as a failure too, since each item was added with a
                // picture.
                failures += !album || !picture || !*picture;
                // The command below writes the same comment to all.
                for (size_t k = 1; album && k < album->size(); ++k)
                    torn += (*album)[k].Comment != (*album)[0].Comment;
                ++reads;
            }
        }));
        workers.back()->start();
    }
    qint64 longest = 0;
    for (int n = 0; n < 150; ++n) {
        QElapsedTimer time;
        time.start();
        ASSERT_TRUE(DB2_RegistCommentManyID(db, items, QString::number(n)));
        // The index runs from 1 to 150, so item 0, the target, is never moved itself.
        ASSERT_TRUE(DB2_OrderChange(db, items[0], true, {items[size_t(n) + 1]}));
        longest = std::max(longest, time.elapsed());
    }
    // The threads use variables of this function, so they are waited for before it goes on.
    over = true;
    for (const auto &worker : workers)
        worker->wait();
    EXPECT_GT(reads, 0);
    EXPECT_EQ(failures, 0);
    EXPECT_EQ(torn, 0);
    EXPECT_LT(longest, 3000); // else a write has waited for a reader until it gave up

    // A copy of the pointer, as a worker would hold it beyond Close(); its next read has to answer
    // with an error.
    const std::shared_ptr<CabinetReader> reader = cabinet.Reader();
    cabinet.Close();
    EXPECT_FALSE(reader->Read([&](CKdDatabase &own) { return DB2_GetRsobj(own, root); }));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"work.mms"_s}); // nothing left beside it
}

TEST_F(WorkCabinetTest, TellsOnceWhatCommandsChanged)
{
    const ItemId a = add(u"/a.jpg"_s), b = add(u"/b.jpg"_s);
    // Two items in one album name the album once but both pictures.
    EXPECT_EQ(told(), (CabinetChange{.items = {root}, .pictures = {a, b}}));
    EXPECT_EQ(told(), CabinetChange());

    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品番"_s}}));
    EXPECT_EQ(told(), CabinetChange{.information = true});
    ASSERT_TRUE(DB2_SetInfoItemCon(db, a, u"品番"_s, u"1"_s));
    EXPECT_EQ(told(), CabinetChange{.items = {root}});
    // Two commands in one signal: the new category is information, the relation belongs to the
    // album of its item.
    ASSERT_TRUE(DB2_regRelation(db, a, *DB2_AddCategory(db, u"図面"_s), b));
    EXPECT_EQ(told(), (CabinetChange{.items = {root}, .information = true}));
    const FolderId other = *DB2_DBRegisterFO(db, u"R\\B"_s);
    EXPECT_EQ(told(), CabinetChange{.albums = true});
    ASSERT_TRUE(DB2_AllFileMove(db, {b}, other));
    EXPECT_EQ(told(), (CabinetChange{.items = {root, other}}));
    // The row was live in R before the update and is in the dustbin after it, so both are told.
    ASSERT_TRUE(DB2_AddSelectFlag(db, {a}));
    EXPECT_EQ(told(), (CabinetChange{.items = {root}, .dustbin = true}));
    ASSERT_TRUE(DB2_SaveDBFromFile(db, b, {u"KVC"_s, "KV2", 1, 1}));
    EXPECT_EQ(told(), CabinetChange{.pictures = {b}});

    // What is undone is not told: neither all of a command nor a part of it.
    const auto fail = [&] {
        // Registers an album and then fails, so that Change() undoes the album.
        return Change(db, [&] {
            Need(DB2_DBRegisterFO(db, u"R\\C"_s));
            store::Fail(ErrorCode::Other);
        });
    };
    EXPECT_FALSE(fail());
    EXPECT_EQ(told(), CabinetChange());
    // The inner command fails and is undone, while the outer one goes on and holds.
    ASSERT_TRUE(Change(db, [&] {
        EXPECT_FALSE(fail());
        Need(DB2_infoUpdate(db, b, u"spec"_s, {}));
        QCoreApplication::processEvents();
        EXPECT_TRUE(changes.empty()); // not before all of it holds
    }));
    // By now b lies in R\B, so its new text tells of that album; the undone R\C is missing from
    // albums.
    EXPECT_EQ(told(), CabinetChange{.items = {other}});
    // An album takes its items along, and from the dustbin's entry its relation.
    ASSERT_TRUE(DB2_DBFolderDelete(db, other));
    // The relation belongs to a, which lies in the dustbin, so its end is told as a change there.
    EXPECT_EQ(told(), (CabinetChange{.albums = true, .items = {other}, .dustbin = true, .pictures = {b}}));
}

TEST_F(WorkCabinetTest, TellsOnceThatPicturesFindNoRoom)
{
    ThumbnailLoader loader(100);
    cabinet.ServePictures(loader);
    QSignalSpy ready(&loader, &ThumbnailLoader::ready);
    QStringList told;
    QObject::connect(&cabinet, &WorkCabinet::picturesUnkept, [&](const Error &error) { told += error.text; });
    ItemIds items;
    QImage noise(300, 300, QImage::Format_RGB32); // too much for what is left of the last page
    // The product wraps round at 32 bits, as unsigned numbers may; the last term makes each pixel
    // opaque.
    for (int i = 0; i < 300 * 300; ++i)
        noise.setPixel(i % 300, i / 300, QRgb(i * 2654435761u) | 0xff000000);
    for (const QString &name : {u"a.png"_s, u"b.png"_s}) {
        ASSERT_TRUE(picture::save(noise, folder.filePath(name)));
        items.push_back(add(folder.filePath(name)));
    }
    // SQLite takes no limit below the present size, so from here on a write that needs one more
    // page fails as on a full disk.
    db.ExecuteScript("PRAGMA max_page_count = 1"); // it stays as large as it is
    for (const ItemId item : items) {
        (void)loader.thumbnail(WorkCabinet::PictureKey(item));
        ready.wait();
        // Gives the queued keepPictures() its turn to fail before the next picture is asked for.
        QCoreApplication::processEvents();
        EXPECT_FALSE(loader.thumbnail(WorkCabinet::PictureKey(item)).isNull()); // it is shown all the same
    }
    // Two pictures failed but one message came, since m_toldUnkept holds until the next Open().
    EXPECT_EQ(told, QStringList(DiskFullError({}).text));
}

TEST_F(WorkCabinetTest, ShowsStoredPicturesAndRenewsThem)
{
    const QString photo = folder.filePath(u"photo.png"_s);
    QImage image(600, 300, QImage::Format_RGB32);
    image.fill(Qt::red);
    // Lossless, so that the colours can be compared exactly.
    const auto stored = [&](const QColor &colour) {
        QImage small(30, 10, QImage::Format_RGB32);
        small.fill(colour);
        return *picture::encode(small, PictureKind::Kvc, {.lossless = true});
    };
    // No such file is ever saved, so the stored green picture has to serve.
    const ItemId gone = add(folder.filePath(u"gone.png"_s), stored(Qt::green));
    ASSERT_TRUE(picture::save(image, photo));
    const ItemId outdated = add(photo, stored(Qt::blue)); // registered without a time

    ThumbnailLoader loader(100);
    cabinet.ServePictures(loader);
    QSignalSpy ready(&loader, &ThumbnailLoader::ready);
    // A null picture means that the maker is still at work; after ready() the second call finds
    // the result.
    const auto show = [&](ItemId item) {
        const QString key = WorkCabinet::PictureKey(item);
        if (loader.thumbnail(key).isNull())
            ready.wait();
        return loader.thumbnail(key);
    };
    EXPECT_EQ(show(gone).pixelColor(1, 1), QColor(Qt::green));
    // The file's 600 x 300 fitted to 100 gives 100 x 50. The stored blue picture is 30 x 10 and
    // could not have this shape.
    EXPECT_EQ(show(outdated).size(), QSize(100, 50));
    (void)told();
    // The told() before this let keepPictures() write; until then the cabinet still holds the old
    // data.
    EXPECT_EQ(DB2_DBGetItem(db, outdated)->ImgSizeW, 600); // the cabinet knows the file anew
    // The picture is stored at 300, not at the 100 that the loader asked for: only the shown copy
    // is fitted.
    EXPECT_EQ((*DB2_DBSearchThumb(db, outdated))->ThumbSizeW, 300);

    ASSERT_TRUE(DB2_SaveDBFromFile(db, gone, {u"KVC"_s, stored(Qt::black), 30, 10}));
    // The loader does not notice the write by itself. It shows the green picture until it is told
    // to forget it, which is what the pictures of a CabinetChange are for.
    for (const ItemId item : told().pictures)
        loader.forget(WorkCabinet::PictureKey(item));
    EXPECT_EQ(show(gone).pixelColor(1, 1), QColor(Qt::black));
}
