#include "album/app/AlbumFixture.h"
#include "album/cabinet/OriginalDisc.h"
#include "platform/WriteFile.h"

using namespace album;
using namespace Qt::StringLiterals;

// A file of two albums, two files of one name, one that is missing, and names with a quotation mark, with a sign that
// separates folders elsewhere, and with dots that would lead out of the folder.
TEST_F(AlbumTest, ADiscHasEveryFileOnceAndItsCabinetFindsThem)
{
    CKORDIADoc &cabinet = app.NewCabinet()->GetCabinet();
    CKdDatabase &db = cabinet.Db();
    const QString root = RootAlbum(db)->FolderName;
    const auto add = [&](const QString &albumName, const QString &file) {
        const FolderId album = *DB2_DBRegisterFO(db, root + albumName);
        RegistFileInfo info;
        static_cast<FileLocation &>(info) = FileLocation::fromText(file);
        ASSERT_TRUE(DB2_DBRegisterFI(db, album, info));
    };
    const QString shared = picture(u"1/O'Neil.png"_s, Qt::red);
    add(u"居間"_s, shared);
    add(u"台所"_s, shared);
    add(u"居間"_s, picture(u"1/a.png"_s, Qt::green));
    add(u"居間"_s, picture(u"2/a.png"_s, Qt::blue));
    add(u"台所"_s, picture(u"2/c\\d.png"_s));
    add(u"居間"_s, path(u"gone.png"_s));
    const QString secret = path(u"id_rsa"_s); // a cabinet can name any file
    ASSERT_TRUE(WriteFile(secret, QByteArray("x")));
    add(u"居間"_s, secret);
    add(u"居間\\..\\.."_s, picture(u"2/b.png"_s));

    add(u"納品済み"_s, picture(u"3/old.png"_s));
    ASSERT_TRUE(DB2_SelectFlagAlbum(db, **DB2_getvFolderID(db, root + u"納品済み"_s), true));
    const QString thrown = picture(u"3/thrown.png"_s);
    add(u"居間"_s, thrown);
    ASSERT_TRUE(DB2_AddSelectFlag(db, {AllFileItems(db)->back().itemID}));
    const Result<DiscContent> content = ContentOfDisc(db);
    ASSERT_TRUE(content);
    EXPECT_EQ(content->items.size(), 8u);
    EXPECT_EQ(content->albums, (std::map<QString, int>{{u"居間"_s, 6}, {u"台所"_s, 2}}));
    EXPECT_TRUE(content->sharesFiles);

    for (int run = 0; run < 2; ++run) { // the second finds everything there
        const Result<MadeDisc> made = MakeOriginalDisc(cabinet, {.folder = path(u"out"_s), .gather = true});
        ASSERT_TRUE(made) << made.error().text.toStdString();
        EXPECT_EQ(made->failed, QStringList({path(u"gone.png"_s), secret}));
        EXPECT_EQ(made->others, QStringList());
    }
    const QString disc = DiscFolder(cabinet, path(u"out"_s));
    const QString former = disc + u"/居間/加藤様.png"_s; // of a disc that had too much
    ASSERT_TRUE(QFile::copy(shared, former));
    EXPECT_EQ(MakeOriginalDisc(cabinet, {.folder = path(u"out"_s), .gather = true})->others,
              QStringList(u"居間/加藤様.png"_s));
    ASSERT_TRUE(QFile::remove(former));
    EXPECT_EQ(QDir(disc + u"/居間"_s).entryList(QDir::Files), QStringList({u"a.png"_s, u"a_1.png"_s}));
    EXPECT_EQ(QDir(disc + u"/ComFolder"_s).entryList(QDir::Files), QStringList(u"O'Neil.png"_s));
    EXPECT_TRUE(QFileInfo::exists(disc + u"/居間/_/_/b.png"_s));
    EXPECT_TRUE(QFileInfo::exists(disc + u"/台所/c_d.png"_s));
    EXPECT_FALSE(QFileInfo::exists(disc + u"/納品済み"_s));
    CKdDatabase copy;
    ASSERT_TRUE(DB2_DBOpen(disc + u'/' + QFileInfo(disc).fileName() + u".mms"_s, copy));
    EXPECT_EQ(AllFileItems(copy)->size(), 8u);
    EXPECT_FALSE(*DB2_ExistSelectFlag(copy));
    int found = 0;
    for (const ItemRecord &item : *AllFileItems(copy))
        found += QFileInfo::exists(path(u"out"_s) + DB2_getFilenameFromitemID(item)); // from the root of the disc
    EXPECT_EQ(found, 6);
    copy.Close();

    // Carried to another place, whole or only what is in the folder, under another name: it finds its files there.
    ASSERT_TRUE(QFile::remove(secret));
    const QString name = QFileInfo(disc).fileName();
    for (const QString &place : {u"stick/"_s + name, u"stick/佐藤様"_s, u"burnt"_s}) {
        ASSERT_TRUE(QDir().mkpath(path(place)) && QDir().rmdir(path(place)) && QDir().rename(disc, path(place)));
        CKORDIADoc carried(app.Bases());
        ASSERT_TRUE(carried.OnOpenDocument(path(place) + u'/' + name + u".mms"_s));
        found = 0;
        for (const ItemRecord &item : *AllFileItems(carried.Db()))
            found += QFileInfo::exists(DB2_getFilenameFromitemID(item));
        EXPECT_EQ(found, 6) << place.toStdString();
        ASSERT_TRUE(QDir().rename(path(place), disc));
    }
}
