/*
 * Tests the information items, the search, the CSV export and the dictionary databases by writing
 * through the public functions and reading the result back. The CabinetTest cases work on the
 * cabinet db of the fixture, with its helpers add, album, names and count. The InfoDatabases cases
 * need no cabinet and build their files in a temporary folder, partly in states that an
 * interrupted start leaves behind. Steps within a case build on each other, so their order
 * matters.
 */
#include "albumdb/CabinetFixture.h"

#include <QFile>

using namespace Qt::StringLiterals;

TEST_F(CabinetTest, InformationItemsFollowTheGivenList)
{
    // The last name is a full-width "ａ" and means the A that is there already, so three
    // information items result.
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"A"_s, InfoNumber}, {{}, u"B"_s}, {{}, u"C"_s}, {{}, u"ａ"_s}}));
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    // The kind 0 given here doesn't count: A is a number item, and " 1２" is kept as "12". "none"
    // is no information item and is passed over without an error.
    ASSERT_TRUE(
        DB2_EditInfoItemConAll(db, item, {{u"A"_s, 0, u" 1２"_s}, {u"C"_s, 0, u"c"_s}, {u"none"_s, 0, u"x"_s}}));
    // B is asked for as a date but exists as text, "a" means A, C is not listed and D is new.
    ASSERT_TRUE(DB2_EditInfoItem(db, {{{}, u"B"_s, InfoDate}, {{}, u"a"_s}, {{}, u"D"_s, InfoDate}}));
    const std::vector<InfoContent> contents = *DB2_GetInfoItemConAllI(db, item);
    ASSERT_EQ(contents.size(), 3u);
    EXPECT_EQ(contents[0].InfoName + contents[1].InfoName + contents[2].InfoName, u"BAD"_s);
    EXPECT_EQ(contents[0].Attribute, InfoText); // those that were there keep their kind
    EXPECT_EQ(contents[1].Contents, u"12"_s);
    // The contents of C went with it; the "12" of A is the one row left.
    EXPECT_EQ(count("SELECT count(*) FROM InfoContents"), 1);
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"D"_s, u"20240305"_s));
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"d"_s), u"2024/03/05"_s);
    // The day is written in a third way here. It is found because the wanted text is also brought
    // to the kept form.
    EXPECT_EQ(*DB2_ExistsContentsFromFolderID(db, album(u"R"_s), u"D"_s, u"2024/3/5"_s), ItemIds{item});
    // Writing an empty text deletes the contents, and reading then gives "".
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"D"_s, u""_s));
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"D"_s), u""_s);
    // The first item is now B, and the full-width "ｄ" is the same name as D.
    EXPECT_EQ(RenameInfoItem(db, DB2_GetInfoItemAttr(db)->front().infoID, u"ｄ"_s).error().code, 2); // taken
    // An unknown name is an error here, though the list given above could contain one.
    EXPECT_EQ(DB2_EditInfoItemConAllComitem(db, u"none"_s, {{item, u"x"_s}}).error().code, 2);
    // Each call gives one of the two texts. The specification has to survive the second call,
    // which only sets the comment.
    ASSERT_TRUE(DB2_infoUpdate(db, item, u"spec"_s, {}));
    ASSERT_TRUE(DB2_infoUpdate(db, item, {}, u"remark"_s));
    EXPECT_EQ(DB2_DBGetItem(db, item)->Spec, u"spec"_s);
    ASSERT_TRUE(DB2_SetPattern(db, u"標準パターン"_s));
    EXPECT_EQ(*DB2_GetPattern(db), u"標準パターン"_s);
}

TEST_F(CabinetTest, SearchFindsWhatTheDialogPromises)
{
    ASSERT_TRUE(
        DB2_SetInfoItem(db, {{{}, u"色"_s}, {{}, u"価格"_s, InfoNumber}, {{}, u"日"_s, InfoDate}, {{}, u"別"_s}}));
    const FolderId r = album(u"R"_s);
    // Every picture gets 白い in the item 別, so a search for a colour that looked at the wrong
    // information item would find too many. The stamp is the last moment of the day, so that a
    // search for the day has to cover all of it.
    const auto make = [&](const QString &name, const QString &color, const QString &price, quint64 size) {
        const ItemId id = add(r, name);
        EXPECT_TRUE(DB2_EditInfoItemConAll(
            db, id,
            {{u"色"_s, 0, color}, {u"価格"_s, 0, price}, {u"日"_s, 0, u"2024/03/05"_s}, {u"別"_s, 0, u"白い"_s}}));
        EXPECT_TRUE(DB2_Editfsize_date(db, id, size, QDate(2024, 3, 5).endOfDay()));
        return id;
    };
    const ItemId a = make(u"/Küche[1].jpg"_s, u"白い"_s, u"900"_s, 1024),
                 b = make(u"/b.TIFF"_s, u"ﾎﾜｲﾄ"_s, u"1,000"_s, 5'000'000'000),
                 c = make(u"/c.png"_s, u""_s, u""_s, 2048);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, b, u"価格"_s), u"1000"_s);
    // Goes past the functions that would take the comma out, so c holds "2,500" as it stands. The
    // search for 1000 and more has to read it as 2500.
    db.Execute("INSERT INTO InfoContents SELECT ?, infoID, '2,500' FROM InfoItem WHERE Attribute = 1", c); // an old one
    using Op = SearchOperator;
    using Kind = FieldKind;
    struct Case
    {
        std::vector<tagCONDITION> conditions;
        ItemIds found;
    };
    for (const auto &[conditions, found] : {
             // Without conditions everything is found. "[" is an ordinary character in names, and
             // "k*[#]" finds Küche[1]. Not "c" leaves only b, because Küche has a c as well. Not 白
             // finds b but not c, which has no colour. The last number of a condition is its
             // group: b by its name and a by its colour are found together, since one matching
             // group is enough.
             Case{{}, {a, b, c}},
             Case{{{Kind::Filename, {}, u"KÜCHE[1"_s}}, {a}},
             Case{{{Kind::Filename, {}, u"k*[#]"_s}}, {a}},
             Case{{{Kind::Filename, {}, u"b.tif"_s}}, {b}},
             Case{{{Kind::Filename, {}, u"c"_s, Op::Not}}, {b}},
             Case{{{Kind::Format, {}, u"JPG;TIF"_s}}, {a, b}},
             Case{{{Kind::FileSize, {}, 1024}}, {a}},
             Case{{{Kind::FileSize, {}, 2048, Op::AtLeast}}, {b, c}},
             Case{{{Kind::FileSize, {}, 1024, Op::Range, 2048}}, {a, c}},
             Case{{{Kind::Stamp, {}, QDate(2024, 3, 5)}}, {a, b, c}},
             Case{{{Kind::Stamp, {}, QDate(2024, 3, 4), Op::AtMost}}, {}},
             Case{{{Kind::InfoText, u"色"_s, u"ホワイト"_s}}, {b}},
             Case{{{Kind::InfoText, u"色"_s, u"白"_s, Op::Or, u"ﾎﾜ"_s}}, {a, b}},
             Case{{{Kind::InfoText, u"色"_s, u"白"_s, Op::Not}}, {b}}, // not those without any colour
             Case{{{Kind::InfoNumber, u"価格"_s, 950.0, Op::AtMost}}, {a}},
             Case{{{Kind::InfoNumber, u"価格"_s, 1000.0, Op::AtLeast}}, {b, c}},
             Case{{{Kind::InfoDate, u"日"_s, QDate(2024, 3, 5)}}, {a, b, c}},
             Case{{{Kind::Filename, {}, u"b"_s}, {Kind::InfoText, u"色"_s, u"赤"_s, Op::Or, u"白"_s, 1}}, {a, b}},
             Case{{{Kind::Filename, {}, u"b"_s},
                   {Kind::Bpp, {}, 0, Op::Equal, {}, 0},
                   {Kind::Filename, {}, u"c*x"_s, Op::Equal, {}, 1}},
                  {b}},
         })
        EXPECT_EQ(*SearchItems(db, {r}, conditions), found)
            << (conditions.empty() ? "" : conditions[0].value1.toString().toStdString());

    // The copy goes into a new cabinet. Album R comes under the given "X\" there and is looked up
    // as "X\R" with both pictures.
    const QString resultPath = folder.filePath(u"検索1.mms"_s);
    CKdDatabase result;
    ASSERT_TRUE(DB2_DBCreate(resultPath));
    ASSERT_TRUE(DB2_DBOpenExclude(resultPath, result));
    ASSERT_TRUE(DB2_CopyFindresult(db, {c, a}, result, u"X\\"_s));
    EXPECT_EQ(names(**DB2_getvFolderID(result, u"X\\R"_s), &result), u"Küche[1] c"_s);
}

TEST_F(CabinetTest, PricesOfSuppliersAreNumbersAndOpenOnesAreNotCheap)
{
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s, InfoNumber}}));
    ItemIds items;
    // Currency signs, commas and the 円 behind the number are dropped, and full-width digits become
    // half-width. "オープン価格" is no number and stays as it was written.
    for (const auto &[written, kept] : {std::pair{u"￥1,200"_s, u"1200"_s},
                                        {u"\\38,500"_s, u"38500"_s},
                                        {u"３００ 円"_s, u"300"_s},
                                        {u"オープン価格"_s, u"オープン価格"_s}}) {
        items.push_back(add(u"R"_s, u"/%1.jpg"_s.arg(items.size())));
        ASSERT_TRUE(DB2_SetInfoItemCon(db, items.back(), u"価格"_s, written));
        EXPECT_EQ(*DB2_GetInfoItemCon(db, items.back(), u"価格"_s), kept);
    }
    // Only the 300 is at most 500. The open price must not count as 0, or it would be found too.
    EXPECT_EQ(*SearchItems(db, {album(u"R"_s)}, {{FieldKind::InfoNumber, u"価格"_s, 500, SearchOperator::AtMost}}),
              ItemIds{items[2]});
}

TEST_F(CabinetTest, CsvQuotesWhatWouldBreakIt)
{
    add(u"R"_s, u"/a,\"b\".jpg"_s);
    const QString target = folder.filePath(u"a.csv"_s);
    // The comma in the column name makes the heading itself need quotes.
    CKdRecordset rows(db, "SELECT itemID AS \"No., ID\", Filename, Stamp, Extension FROM Item");
    // The result counts the records without the heading: one.
    EXPECT_EQ(*DB2_ExportRecordsetToCSV(rows, target), 1);
    QFile file(target);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    // A comma or a quote puts the field in quotes, and quotes inside are doubled. The missing
    // stamp leaves an empty field, and lines end with CR LF.
    EXPECT_EQ(file.readAll(), "\"No., ID\",Filename,Stamp,Extension\r\n1,\"a,\"\"b\"\"\",,jpg\r\n");
}

// The first start of a program may end at any moment.
TEST(InfoDatabases, AreFinishedByTheNextStart)
{
    QTemporaryDir folder;
    const QDir place(folder.path());
    // Folders are listed too, so a working folder left behind would make the comparison with the
    // four file names fail.
    const auto files = [&] { return place.entryList(QDir::AllEntries | QDir::NoDotAndDotDot).join(u' '); };
    const QString all = u"InfoD.mdb InfoDC.mdb InfoP.mdb InfoPC.mdb"_s;
    // While they were made.
    ASSERT_TRUE(place.mkpath(u"InfoD.making"_s));
    CKdDatabase half;
    ASSERT_TRUE(half.Create(place.filePath(u"InfoD.making/InfoD.mdb"_s)));
    // Closed before the folder is dealt with, as an open file can't be removed on Windows.
    half.Close();
    ASSERT_TRUE(FinishInfoDatabases(folder.path()));
    ASSERT_TRUE(CreateInfoDatabases(folder.path()));
    EXPECT_EQ(files(), all);
    // While they were moved to their place.
    ASSERT_TRUE(place.mkpath(u"InfoD.made"_s));
    // Two files lie in InfoD.made and two are in their place already, as if the moving had stopped
    // halfway. FinishInfoDatabases has to complete this alone; CreateInfoDatabases isn't called
    // again.
    for (const QString &name : {u"InfoP.mdb"_s, u"InfoPC.mdb"_s})
        ASSERT_TRUE(QFile::rename(place.filePath(name), place.filePath(u"InfoD.made/"_s + name)));
    ASSERT_TRUE(FinishInfoDatabases(folder.path()));
    EXPECT_EQ(files(), all);
    CKdDatabase db;
    EXPECT_TRUE(OpenInfoDatabase(folder.path(), InfoDatabase::Information, db));
}

TEST(InfoDatabases, KeepWhatDialogsSave)
{
    QTemporaryDir folder;
    ASSERT_TRUE(CreateInfoDatabases(folder.path()));
    CKdDatabase db;
    ASSERT_TRUE(OpenInfoDatabase(folder.path(), InfoDatabase::Information, db));
    std::vector<DictionaryItemRecord> entries = *LoadDictionary(db);
    ASSERT_EQ(entries.size(), 6u);
    EXPECT_EQ(entries[0].name, u"メーカー名"_s);
    // The fourth entry is moved to the front, the second is removed and a new one is put before
    // them all: 6 - 1 + 1 = 6 entries. The moved one is then at index 1 and must still have its
    // old id, while the new one comes with ID 0.
    const qint64 id = entries[3].ID;
    std::swap(entries[0], entries[3]);
    entries.erase(entries.begin() + 1);
    entries.insert(entries.begin(), {0, u"色"_s, InfoText, 0, false, true, {u"白"_s, u"黒"_s}});
    ASSERT_TRUE(SaveDictionary(db, entries));
    entries = *LoadDictionary(db);
    ASSERT_EQ(entries.size(), 6u);
    EXPECT_EQ(entries[0].contents, (QStringList{u"白"_s, u"黒"_s}));
    EXPECT_EQ(entries[1].ID, id);
    EXPECT_TRUE(*DB2_IsInfoItemUnique(db, u"色"_s));
    EXPECT_FALSE(*DB2_IsInfoItemUnique(db, u"価格"_s));
    // This entry was loaded and so has a real id, not the 0 of a new one.
    entries.push_back(entries[0]);
    EXPECT_FALSE(SaveDictionary(db, entries)); // the same id twice: nothing changed
    EXPECT_EQ(LoadDictionary(db)->size(), 6u);

    // Both pattern databases go through the same functions and start with one pattern.
    for (const InfoDatabase which : {InfoDatabase::InformationPatterns, InfoDatabase::CategoryPatterns}) {
        ASSERT_TRUE(OpenInfoDatabase(folder.path(), which, db));
        std::vector<PatternRecord> patterns = *LoadPatterns(db);
        ASSERT_EQ(patterns.size(), 1u);
        EXPECT_EQ(patterns[0].PatternName, u"標準パターン"_s);
        // "b" stands before "a" to show that the items keep the given order and aren't sorted.
        patterns.push_back({0, u"New"_s, {{u"b"_s, 0, true}, {u"a"_s}}});
        ASSERT_TRUE(SavePatterns(db, patterns));
        patterns = *LoadPatterns(db);
        ASSERT_EQ(patterns.size(), 2u);
        EXPECT_EQ(patterns[1].items[0].name, u"b"_s);
        EXPECT_TRUE(patterns[1].items[0].fix);
    }
    CKdDatabase other;
    ASSERT_TRUE(DB2_DBCreate(folder.filePath(u"x.mms"_s)));
    // QFile::rename doesn't replace an existing file, so the old one is removed first. A sound
    // database of another kind, a cabinet, then has the name InfoD.mdb and must be refused.
    QFile::remove(folder.filePath(u"InfoD.mdb"_s));
    QFile::rename(folder.filePath(u"x.mms"_s), folder.filePath(u"InfoD.mdb"_s));
    EXPECT_EQ(OpenInfoDatabase(folder.path(), InfoDatabase::Information, other).error().code, 20010);
}
