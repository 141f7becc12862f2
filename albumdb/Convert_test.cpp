/*
 * Builds databases in old layouts with SQL scripts, converts them and compares the result with
 * what the scripts put in. Covered are a cabinet of the first layout, the prices of version 9, two
 * of the side databases and a broken file of the former engine. The tests also look at the folder
 * afterwards, because a conversion must leave no work files behind, whether it succeeds or fails.
 */
#include "albumdb/CabinetFixture.h"

#include <QDir>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

// The layouts of earlier versions, as the former engine's files are copied.
void make(const QString &path, const QByteArray &script)
{
    QFile::remove(path);
    CKdDatabase db;
    ASSERT_TRUE(db.Create(path));
    const Result<> made = Answer([&] { db.ExecuteScript(script); });
    // An ASSERT in a helper ends only the helper; the calling test goes on.
    ASSERT_TRUE(made) << made.error().text.toStdString();
}

// Each row stands for a special case: two albums that differ only in case, one of them discarded;
// a live album inside a discarded one; an item whose album 99 does not exist; a network path
// without a drive; a size of -1; and information packed into Spec as "<name>attribute,text" or
// without an attribute.
const QByteArray firstLayout = R"sql(
    CREATE TABLE Man (Dbversion TEXT, Appname TEXT, AppVersion TEXT, Pattern TEXT);
    INSERT INTO Man VALUES ('1', 'old', '1.0.0000', '情報パターン\標準パターン\');
    CREATE TABLE VirtualFolder (vFolderID INTEGER, FolderName TEXT, SelectFlag INTEGER);
    INSERT INTO VirtualFolder VALUES (1, 'R\', 0), (2, 'R\A\', 1), (3, 'R\a\', 0), (4, 'R\B\', -1), (5, 'R\B\x\', 0);
    CREATE TABLE Item (itemID INTEGER, itemType INTEGER, vFolderID INTEGER, ThumbOrder INTEGER, drive TEXT, Path TEXT,
        Filename TEXT, Extension TEXT, Stamp TEXT, FileSize INTEGER, Comment TEXT, Spec TEXT, SelectFlag INTEGER,
        Keyword TEXT, ThumbID INTEGER);
    INSERT INTO Item VALUES
        (1, 1, 2, 1, 'C:', '\dir\', 'a', 'jpg', '2004-03-05 14:07:09', -1, 'remark',
            '<スペック>0,free<情報辞書\品番>0,A-1<価格>1,1,234円<色>白', 0, '12', 7),
        (2, 1, 3, 1, '', 'srv\pub\dir', 'b', 'jpg', NULL, 10, NULL, NULL, 0, NULL, 8),
        (3, 1, 3, 2, 'C:', 'x', 'gone', 'PSD', NULL, 10, '', '', 0, '', 9),
        (4, 1, 99, 1, 'C:', 'x', 'lost', 'jpg', NULL, 10, '', '', 0, '', 10),
        (5, 1, 5, 1, 'C:', 'x', 'c', 'jpg', NULL, 10, '', '<特長>0,' || printf('%.*c', 400, 'x'), 0, '', 11),
        (6, 1, 1, 1, 'C:', 'x', 'd', 'jpg', NULL, 10, '', '', -1, '', 12);
    CREATE TABLE Thumbnail (ThumbID INTEGER, ThumbExtension TEXT, ThumbBin BLOB, ThumbSizeW INTEGER, ThumbSizeH INTEGER);
    INSERT INTO Thumbnail VALUES (7, 'KVC', x'4B5637', 96, 64), (8, 'KVC', x'4B5638', 96, 64), (10, 'KVC', x'00', 1, 1);
    CREATE TABLE Relation (RelationID INTEGER, itemID INTEGER, Relations TEXT);
    INSERT INTO Relation VALUES (1, 1, '<図面>2,1'), (2, 1, '<図面>4,2');
)sql";

} // namespace

TEST(ConvertCabinet, BringsTheFirstLayoutToThePresentOne)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"old.mms"_s);
    make(path, firstLayout);
    EXPECT_TRUE(*DB2_IsNeedCabinetConvert(path));
    int asked = 0;
    const CabinetConvertOptions options{[&] { return ++asked, PriceKind::WithTax; }};
    // Stopped half-way, the old file is as it was.
    EXPECT_EQ(DB2_ConvertCabinet(path, options, [](int position, int) { return position < 3; }).error().code, 16);
    // The version is read from the cabinet itself, so it shows that the stopped run did not
    // replace the file.
    EXPECT_EQ(DB2_GetVersion(path)->AppVersion, u"1.0.0000"_s);
    const Result<bool> converted = DB2_ConvertCabinet(path, options);
    ASSERT_TRUE(converted) << converted.error().text.toStdString();
    // The counter covers both runs: the stopped one ended before the prices, and the complete one
    // asked once.
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(*DB2_ConvertCabinet(path, options));
    // There is no "_bak" file, because only files of the former engine are kept.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"old.mms"_s});

    CKdDatabase db;
    ASSERT_TRUE(DB2_DBOpenExclude(path, db));
    QStringList tree;
    for (const AlbumRecord &album : *DB2_TreeFromDB(db))
        tree << album.FolderName;
    EXPECT_EQ(tree, (QStringList{u"R\\"_s, u"R\\A\\"_s})); // the live one of two equal names wins
    EXPECT_EQ(DB2_DustbinData(db)->size(), 2u);            // B and d
    // Items of both equal albums end up in the one that is left: a lay in the discarded R\A, b in
    // the live R\a.
    const std::vector<ItemRecord> items = *DB2_GetRsobj(db, **DB2_getvFolderID(db, u"R\\A"_s));
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].toText(), u"C:\\dir\\a.jpg"_s);
    // The -1 of the old table is read as an unsigned 32-bit number.
    EXPECT_EQ(items[0].FileSize, 0xFFFFFFFFu);
    EXPECT_EQ(items[0].Stamp.toString(u"yyyyMMddHHmmss"_s), u"20040305140709"_s);
    EXPECT_EQ(items[0].Spec, u"free"_s);
    // The history count comes from the old Keyword column, which held "12".
    EXPECT_EQ(items[0].HistoryCount, 12);
    // With an empty drive, server and share are taken from the path: srv\pub\dir gives \\srv\pub.
    EXPECT_EQ(items[1].drive, u"\\\\srv\\pub"_s);
    EXPECT_EQ((*DB2_DBSearchThumb(db, items[1].itemID))->ThumbBin, "KV8");
    QStringList contents;
    for (const InfoContent &content : *DB2_GetInfoItemConAll(db, items[0].itemID))
        contents << content.InfoName + u'=' + content.Contents;
    // "1,1,234円" is attribute 1 and the text 1,234円, thus 1234 with tax; 1234 / 1.05 = 1175.2 is
    // rounded up to 1176.
    EXPECT_EQ(contents.join(u' '), u"品番=A-1 価格=1234 色=白 税込価格=1234 税抜価格=1176"_s);
    // The second relation led to item 4, which has no album, and is gone with it.
    EXPECT_EQ(*DB2_GetarrRel(db, items[0].itemID), ItemIds{items[1].itemID});
    EXPECT_EQ(*DB2_GetPattern(db), u"標準パターン"_s);
    // Texts had no limit then.
    const auto spec = FirstValue<QString>(db, "SELECT Spec FROM Item WHERE Filename = 'c'");
    // The long text is expected in Spec, behind the name of its information item.
    EXPECT_EQ(spec, u"特長: "_s + QString(400, u'x'));
    // And the discarded album comes back with what is in it.
    ASSERT_TRUE(DB2_DeleteSelectFlag(db, {DB2_DustbinData(db)->front().itemID, DB2_DustbinData(db)->back().itemID}));
    EXPECT_EQ(DB2_GetRsobj(db, **DB2_getvFolderID(db, u"R\\B\\x"_s))->size(), 1u);
}

TEST_F(CabinetTest, PricesOfVersion9KeepTheirOldTexts)
{
    // 税込価格 is left out, so the conversion has to create it, while 税抜価格 exists and has to be
    // renamed.
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s}, {{}, u"税抜価格"_s}}));
    const ItemId single = add(u"R"_s, u"/a.jpg"_s), net = add(u"R"_s, u"/b.jpg"_s), none = add(u"R"_s, u"/c.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItemCon(db, single, u"価格"_s, u"1,234円"_s));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, net, u"税抜価格"_s, u"約1234"_s));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, none, u"価格"_s, u"お問い合わせ"_s));
    // Only the version is set back; the tables keep the present layout.
    ASSERT_TRUE(DB2_EditVersion(db, u"old"_s, u"9.0.0000"_s));
    db.Close();
    // Nobody is asked, so the preset decides: the single price 1,234円 counts as one without tax
    // and gives 1234 and floor(1295.7) = 1295. The item without digits gets two empty prices.
    ASSERT_TRUE(*DB2_ConvertCabinet(path, {{}, PriceKind::WithoutTax}));
    ASSERT_TRUE(DB2_DBOpenExclude(path, db));
    for (const ItemRecord &item : *AllFileItems(db)) {
        const bool empty = item.Filename == u"c"_s;
        EXPECT_EQ(*DB2_GetInfoItemCon(db, item.itemID, u"税抜価格"_s), empty ? u""_s : u"1234"_s)
            << item.Filename.toStdString();
        EXPECT_EQ(*DB2_GetInfoItemCon(db, item.itemID, u"税込価格"_s), empty ? u""_s : u"1295"_s)
            << item.Filename.toStdString();
    }
    // The old text is kept unchanged, with the 約 that the new numeric item has lost.
    EXPECT_EQ(*DB2_GetInfoComItemCont(db, u"税抜価格(Ver10変換前)"_s), QStringList{u"約1234"_s});
}

TEST(ConvertInfo, CollectsTheTablesOfEachEntry)
{
    QTemporaryDir folder;
    // Without a Main table the version counts as 0.0. Only entry 3 has a table of contents; the
    // others must come through without one.
    make(folder.filePath(u"InfoD.mdb"_s), R"sql(
        CREATE TABLE content (ID INTEGER, item TEXT, "index" INTEGER, attribute INTEGER);
        INSERT INTO content VALUES (1, '情報辞書\メーカー名\', 2, 0), (2, '情報辞書\製造・販売元\', 1, 0), (3, '情報辞書\幅\', 3, 1);
        CREATE TABLE Table3 (ID INTEGER, item TEXT);
        INSERT INTO Table3 VALUES (1, '９０'), (2, '180');
    )sql");
    make(folder.filePath(u"InfoP.mdb"_s), R"sql(
        CREATE TABLE Main (Version TEXT);
        INSERT INTO Main VALUES ('1.0');
        CREATE TABLE pattern (ID INTEGER, item TEXT, "index" INTEGER);
        INSERT INTO pattern VALUES (1, '標準パターン\', 1), (2, '椅子\', 2);
        CREATE TABLE Table1 (ID INTEGER, attribute INTEGER, item TEXT, "index" INTEGER);
        INSERT INTO Table1 VALUES (1, 0, '色', 1), (2, 0, '品名', 2);
        CREATE TABLE Table2 (ID INTEGER, attribute INTEGER, item TEXT, "index" INTEGER);
        INSERT INTO Table2 VALUES (1, 1, '幅', 1);
    )sql");
    const Result<bool> converted = DB2_ConvertInfoDB(folder.path());
    ASSERT_TRUE(converted) << converted.error().text.toStdString();
    EXPECT_TRUE(*converted);
    EXPECT_FALSE(*DB2_ConvertInfoDB(folder.path()));
    // The work folder is gone, and the two side databases that were not there before have not been
    // added.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
              (QStringList{u"InfoD.mdb"_s, u"InfoP.mdb"_s}));

    CKdDatabase db;
    ASSERT_TRUE(OpenInfoDatabase(folder.path(), InfoDatabase::Information, db));
    QStringList names;
    for (const DictionaryItemRecord &entry : *LoadDictionary(db))
        names << entry.name + (entry.fix ? u"!"_s : u""_s) + entry.contents.join(u'/');
    // The former maker name is dropped because メーカー名 exists too. The three missing standard items
    // follow at the end, and the full-width ９０ is expected back as 90.
    EXPECT_EQ(names.join(u' '), u"メーカー名! 幅90/180 品番! 品名! 価格!"_s);
    ASSERT_TRUE(OpenInfoDatabase(folder.path(), InfoDatabase::InformationPatterns, db));
    names.clear();
    for (const PatternRecord &pattern : *LoadPatterns(db)) {
        names << pattern.PatternName + u':';
        for (const PatternItem &item : pattern.items)
            names << item.name;
    }
    // 品名 was in the old pattern and appears once, at its standard place; 色 moves behind the
    // standard items. The pattern 椅子 gets no standard items.
    EXPECT_EQ(names.join(u' '), u"標準パターン: メーカー名 品番 品名 価格 色 椅子: 幅"_s);
}

TEST(JetReader, RefusesBrokenFiles)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"old.mms"_s);
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    // The header alone marks this as a file of the former engine; zeros follow where its pages
    // should be. The length is given because the literal contains null bytes.
    file.write(QByteArray("\0\1\0\0Standard Jet DB\0\1\0\0\0", 24) + QByteArray(8192, '\0'));
    file.close();
    const QByteArray before = [&] { return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray(); }();
    EXPECT_TRUE(*DB2_IsNeedCabinetConvert(path));
    EXPECT_FALSE(DB2_ConvertCabinet(path));
    file.close();
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(), before);
    // Neither work files nor a kept copy may remain after the failure.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"old.mms"_s});
}
