/*
 * Exports and imports small cabinets through real CSV files or tables built in place, and reads
 * the database back. The first tests look at single promises: the round trip, formulas, lost
 * zeros, prices in words and twins. PriceList adds a cabinet with three products, two of them on
 * one photograph, for the question of which row belongs to which product. Its table of cases gives
 * the expected contents together with the counts of the report.
 */
#include "album/cabinet/InfoCsv.h"
#include "albumdb/CabinetFixture.h"
#include "platform/Cp932.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;
using namespace album;

using InfoCsv = CabinetTest;

TEST_F(InfoCsv, ARoundTripChangesNothing)
{
    const ItemId a = add(u"R\\灯り"_s, u"/写真/a,b.jpg"_s), b = add(u"R"_s, u"/b.jpg"_s);
    ASSERT_TRUE(
        DB2_SetInfoItem(db, {{{}, u"品名"_s, InfoText}, {{}, u"価格"_s, InfoNumber}, {{}, u"納期"_s, InfoDate}}));
    // Commas, quotes, wide brackets and spaces at the ends, which a careless writer or reader of
    // CSV would lose.
    const std::vector<InfoContent> contents{{u"品名"_s, InfoText, u" 「大」, \"A\" 型 "_s},
                                            {u"価格"_s, InfoNumber, u"1200.5"_s},
                                            {u"納期"_s, InfoDate, u"2027/02/18"_s}};
    ASSERT_TRUE(DB2_EditInfoItemConAll(db, a, contents));
    for (const QString &comment : {u"窓側に置く。\n張地見本を次回持参。"_s, u"café ☕"_s}) { // the second needs UTF-8
        ASSERT_TRUE(DB2_infoUpdate(db, a, u"W690,\r\n\"D780\""_s, comment));
        const QString file = folder.filePath(u"a.csv"_s);
        ASSERT_EQ(ExportCsv(db, file).value_or(0), 2);
        // The comment is compared in the form in which the cabinet stored it.
        const QString before = DB2_DBGetItem(db, a)->Comment;
        // Everything is changed after the export except the date, so the old contents can only
        // come from the file. The product has no name now, but it is the only one of its file and
        // is still found.
        ASSERT_TRUE(DB2_EditInfoItemConAll(db, a, {{u"品名"_s, InfoText, {}}, {u"価格"_s, InfoNumber, u"1"_s}}));
        ASSERT_TRUE(DB2_infoUpdate(db, a, u""_s, u""_s));
        const Result<CsvTable> table = ReadCsv(file);
        ASSERT_TRUE(table);
        EXPECT_EQ(CheckCsv(db, *table)->otherCabinet, u""_s);
        // Both items count as products, though nothing changes for b.
        ASSERT_EQ(ImportCsv(db, *table)->products, 2);
        for (const InfoContent &content : contents)
            EXPECT_EQ(*DB2_GetInfoItemCon(db, a, content.InfoName), content.Contents);
        EXPECT_EQ(DB2_DBGetItem(db, a)->Spec, u"W690,\r\n\"D780\""_s);
        EXPECT_EQ(DB2_DBGetItem(db, a)->Comment, before);
    }
    (void)b;
}

// Whoever opens the table in a spreadsheet runs nothing that others typed into the cabinet.
TEST_F(InfoCsv, TextsThatLookLikeFormulasAreTextsInSpreadsheetsAndComeBack)
{
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"備考"_s, InfoText}}));
    const QString file = folder.filePath(u"a.csv"_s);
    // Each value with the cell expected in the file. Plain numbers, a lone "-" and "'80s" stay as
    // they are. "'=1+1" gets a second apostrophe, else its own would be taken off on the way back.
    const std::pair<QString, QString> cases[] = {
        {u"=HYPERLINK(\"http://x\")"_s, u"\"'=HYPERLINK(\"\"http://x\"\")\""_s},
        {u"=1+1"_s, u"'=1+1"_s},
        {u"'=1+1"_s, u"''=1+1"_s},
        {u"-10℃"_s, u"'-10℃"_s},
        {u"+81 3 1234"_s, u"'+81 3 1234"_s},
        {u"@home"_s, u"'@home"_s},
        {u"-10"_s, u"-10"_s},
        {u"-"_s, u"-"_s},
        {u"'80s"_s, u"'80s"_s},
    };
    for (const auto &[value, written] : cases) {
        ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"備考"_s, value));
        ASSERT_TRUE(ExportCsv(db, file));
        QFile csv(file);
        ASSERT_TRUE(csv.open(QIODevice::ReadOnly));
        // The cell under test is followed by the empty spec and comment. As each cell ends with a
        // comma, that makes three of them before the line ends.
        EXPECT_TRUE(DecodeText(csv.readAll()).contains(u"/a.jpg,"_s + written + u",,,\r\n"_s)) << value.toStdString();
        // Another value in between, so that the import has to write the old one and cannot pass by
        // doing nothing.
        ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"備考"_s, u"x"_s));
        ASSERT_TRUE(ImportCsv(db, *ReadCsv(file)));
        EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"備考"_s), value);
    }
}

TEST_F(InfoCsv, ATableWithoutAColumnLeavesItAloneAndAWrongValueChangesNothing)
{
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品名"_s, InfoText}, {{}, u"価格"_s, InfoNumber}}));
    ASSERT_TRUE(DB2_EditInfoItemConAll(db, item, {{u"品名"_s, InfoText, u"椅子"_s}}));
    ASSERT_TRUE(DB2_infoUpdate(db, item, u"oak"_s, {}));
    // No columns for name, spec or comment: these have to survive the import below.
    const QStringList head{u"アルバムパス名"_s, u"ファイル名"_s, u"価格(数値)"_s};
    ASSERT_EQ(ImportCsv(db, {{head, {u"R\\"_s, u"/a.jpg"_s, u"1,200"_s}}})->products, 1);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"1200"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品名"_s), u"椅子"_s);
    EXPECT_EQ(DB2_DBGetItem(db, item)->Spec, u"oak"_s);

    add(u"R"_s, u"/b.jpg"_s);
    // The first row is valid and the second is not. The price of a.jpg must still be 1200
    // afterwards, not 5.
    const Result<CsvReport> wrong = ImportCsv(
        db, {{head, {u"R\\"_s, u"/a.jpg"_s, u"5"_s}, {u"R\\"_s, u"/b.jpg"_s, u"five"_s}}});
    ASSERT_FALSE(wrong);
    EXPECT_EQ(wrong.error().code, 20014);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"1200"_s);
}

TEST_F(InfoCsv, PartNumbersKeepTheirZerosThroughASpreadsheet)
{
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品番"_s, InfoText}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"品番"_s, u"007"_s));
    // "7" is what a spreadsheet makes of "007" and leaves it alone; "8" is a real change and is
    // stored as read. The file has one product, so the row finds it whatever the number.
    for (const auto &[read, kept] : {std::pair{u"7"_s, u"007"_s}, {u"8"_s, u"8"_s}}) {
        const CsvTable table{{u"アルバムパス名"_s, u"ファイル名"_s, u"品番(文字)"_s}, {u"R\\"_s, u"/a.jpg"_s, read}};
        ASSERT_TRUE(ImportCsv(db, table));
        EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品番"_s), kept);
    }
}

TEST_F(InfoCsv, APriceInWordsComesBack)
{
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"価格"_s, InfoNumber}, {{}, u"品名"_s, InfoText}}));
    // A text in an item for numbers, as a list may bring it. The import would refuse it as a new
    // value.
    ASSERT_TRUE(DB2_SetInfoItemConAllQD(db, item, {{u"価格"_s, InfoText, u"オープン価格"_s}}));
    const QString file = folder.filePath(u"a.csv"_s);
    ASSERT_TRUE(ExportCsv(db, file));
    CsvTable table = *ReadCsv(file);
    // The columns are album, file, price and name, so index 3 is the name. A change beside the
    // price shows that the row is really taken in and the price still stays.
    table[1][3] = u"椅子"_s;
    ASSERT_EQ(ImportCsv(db, table)->products, 1);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"オープン価格"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品名"_s), u"椅子"_s);
}

TEST_F(InfoCsv, AFileThatLiesInAnAlbumTwiceKeepsBothDescriptions)
{
    // The same file in the same album, with neither number nor name, so just the order of the rows
    // can tell the two apart.
    const ItemId items[] = {add(u"R"_s, u"/chair.jpg"_s), add(u"R"_s, u"/chair.jpg"_s)};
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"色"_s, InfoText}}));
    const QString colours[] = {u"青"_s, u"赤"_s};
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(DB2_SetInfoItemCon(db, items[i], u"色"_s, colours[i]));
    const QString file = folder.filePath(u"a.csv"_s);
    ASSERT_TRUE(ExportCsv(db, file));
    ASSERT_EQ(ImportCsv(db, *ReadCsv(file))->products, 2);
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(*DB2_GetInfoItemCon(db, items[i], u"色"_s), colours[i]);
}

// A grey and a blue sofa on one photograph, and a lamp.
struct PriceList : CabinetTest
{
    const QString file = folder.filePath(u"a.csv"_s);
    // By product name, as the tests ask for them.
    std::map<QString, ItemId> items;

    void SetUp() override
    {
        CabinetTest::SetUp();
        ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品番"_s}, {{}, u"品名"_s}, {{}, u"価格"_s, InfoNumber}}));
        for (const auto &[number, name, price, photo] : {std::tuple{u"001"_s, u"グレー"_s, u"198000"_s, u"/sofa.jpg"_s},
                                                         {u"002"_s, u"ブルー"_s, u"210000"_s, u"/sofa.jpg"_s},
                                                         {u"LP-1"_s, u"ライト"_s, u"9800"_s, u"/lamp.jpg"_s}}) {
            // Both sofas have the same photograph, so album and file do not tell which of the two
            // a row means.
            const ItemId item = items[name] = add(u"R"_s, photo);
            ASSERT_TRUE(DB2_EditInfoItemConAll(db, item,
                                               {{u"品番"_s, 0, number}, {u"品名"_s, 0, name}, {u"価格"_s, 0, price}}));
        }
    }
    // "001 グレー 198000, 002 ブルー 210000, ...", by their ids
    QString content()
    {
        QStringList all;
        for (const auto &[name, item] : items) {
            QStringList values;
            // An emptied price is not among these, so the first sofa then reads "001 グレー" without
            // anything after it.
            for (const InfoContent &each : *DB2_GetInfoItemConAll(db, item))
                values += each.Contents;
            all += values.join(u' ');
        }
        // The map goes by name; sorted, the products stand by number, which is how the expected
        // texts are written.
        all.sort();
        return all.join(u", "_s);
    }
};

TEST_F(PriceList, RowsGoToTheProductWhoseNumberOrNameTheyHave)
{
    // The sofa that most cases leave alone, and the lamp, so that a row that reaches the wrong
    // product shows in the comparison.
    const QString head = u"アルバムパス名,ファイル名,"_s, sofa = u"R\\,/sofa.jpg,"_s;
    const QString others = u"001 グレー 198000, "_s, lamp = u", LP-1 ライト 9800"_s;
    const struct
    {
        QString what, table, after;
        // How the harder ones come about: a lone price for sofa.jpg fits two sofas and stays open,
        // while the lamp is the one product of its file and takes its price. With rows 002 and
        // 003, the first finds its sofa; 003 contradicts the 001 that is left and stays open. LP-2
        // is again the one row for the one product, so the lamp gets a new number. Two rows with
        // prices alone match two sofas and go by order.
        int changed, deleted, missing, open;
    } cases[] = {
        {u"only the changed row, from a spreadsheet"_s,
         head + u"品番(文字),価格(数値)\r\n"_s + sofa + u"2,\"222,000\"\r\n"_s, others + u"002 ブルー 222000"_s + lamp,
         1, 0, 0, 0},
        {u"sorted anew, with a total and empty rows below, as .tsv, with wide brackets"_s,
         u"アルバムパス名\tファイル名\t品番（文字）\t品名(文字)\t価格（数値）\n"
         u"R\\\t/sofa.jpg\t2\tブルー\t222000\nR\\\t/sofa.jpg\t1\tグレー\t198000\n\t\t\t\t\n合計\t\t\t\t420000\n"_s,
         others + u"002 ブルー 222000"_s + lamp, 1, 0, 0, 0},
        {u"filled up with spaces, under a title"_s,
         u"2027年春 改定\r\n"_s + head + u"品番(文字),品名(文字),価格(数値)\r\n"_s + sofa +
             u" 002 ,ブルー　, 222000 \r\n"_s,
         others + u"002 ブルー 222000"_s + lamp, 1, 0, 0, 0},
        {u"renamed"_s, head + u"品番(文字),品名(文字)\r\n"_s + sofa + u"002,ネイビー\r\n"_s,
         others + u"002 ネイビー 210000"_s + lamp, 1, 0, 0, 0},
        {u"nothing tells which"_s, head + u"価格(数値)\r\n"_s + sofa + u"1\r\nR\\,/lamp.jpg,2\r\n"_s,
         others + u"002 ブルー 210000, LP-1 ライト 2"_s, 1, 0, 0, 1},
        {u"a colour that the cabinet does not know, and a lamp with a new number"_s,
         head + u"品番(文字)\r\n"_s + sofa + u"002\r\n"_s + sofa + u"003\r\nR\\,/lamp.jpg,LP-2\r\n"_s,
         others + u"002 ブルー 210000, LP-2 ライト 9800"_s, 1, 0, 0, 1},
        {u"all of them, in their order"_s, head + u"価格(数値)\r\n"_s + sofa + u"1\r\n"_s + sofa + u"2\r\n"_s,
         u"001 グレー 1, 002 ブルー 2"_s + lamp, 2, 0, 0, 0},
        {u"empty cells and unknown files"_s,
         head + u"品番(文字),価格(数値)\r\n"_s + sofa + u"001,\r\nR\\,/chair.jpg,7,5\r\n"_s,
         u"001 グレー, 002 ブルー 210000"_s + lamp, 1, 1, 1, 0},
    };
    for (const auto &each : cases) {
        const std::string what = each.what.toStdString();
        // Ends with each round and is not committed, so every case starts from the same three
        // products.
        CKdTransaction onlyThis(db);
        ASSERT_TRUE(WriteFile(file, each.table.toUtf8()));
        const CsvTable table = *ReadCsv(file);
        EXPECT_EQ(CheckCsv(db, table)->otherCabinet, u""_s) << what;
        const Result<CsvReport> report = ImportCsv(db, table);
        ASSERT_TRUE(report) << what << report.error().text.toStdString();
        EXPECT_EQ(content(), each.after) << what;
        EXPECT_EQ(report->changed, each.changed) << what;
        EXPECT_EQ(report->deleted, each.deleted) << what;
        EXPECT_EQ(report->missing.size(), each.missing) << what;
        EXPECT_EQ(report->open.size(), each.open) << what;
    }
}

TEST_F(PriceList, WhatIsRefusedSaysWhatIsNeeded)
{
    const QString head = u"アルバムパス名,ファイル名,"_s;
    // The cabinet has no such item, so the clash of kinds in the third table can come from the
    // dictionary alone.
    const std::vector<DictionaryItemRecord> dictionary = {{.name = u"サイズ"_s, .attribute = InfoText}};
    // In turn: no headings for album and file, a heading without its kind, and a kind other than
    // the known one. The error has to name what would be right.
    for (const auto &[table, needed] : {std::pair{u"品番,価格\n001,5\n"_s, u"「アルバムパス名」"_s},
                                        {head + u"色\nR\\,/sofa.jpg,青\n"_s, u"(文字)"_s},
                                        {head + u"サイズ(数値)\nR\\,/sofa.jpg,5\n"_s, u"「サイズ(文字)」"_s}}) {
        const Result<CsvCheck> check = CheckCsv(db, ParseCsv(table), dictionary);
        ASSERT_FALSE(check);
        EXPECT_TRUE(check.error().text.contains(needed)) << check.error().text.toStdString();
    }
    const QString before = content();
    // The headings are row 1, so the two prices in words are in rows 3 and 4, and one error has to
    // name both. Row 2 is valid, but its price must not stay either.
    const Result<CsvReport> report = ImportCsv(
        db,
        ParseCsv(head +
                 u"品番(文字),価格(数値)\nR\\,/sofa.jpg,001,5\nR\\,/sofa.jpg,002,オープン\nR\\,/lamp.jpg,,未定\n"_s));
    ASSERT_FALSE(report);
    EXPECT_TRUE(report.error().text.contains(u"3行目"_s) && report.error().text.contains(u"4行目"_s));
    EXPECT_EQ(content(), before);
}

TEST_F(PriceList, ATextThatWasShortenedIsNoNewsTheNextTime)
{
    const CsvTable table{{u"アルバムパス名"_s, u"ファイル名"_s, u"特長(文字)"_s},
                         {u"R\\"_s, u"/lamp.jpg"_s, QString(300, u'あ')}};
    // Too long to be kept whole. The second import compares with the shortened form and finds
    // nothing new.
    EXPECT_EQ(ImportCsv(db, table)->changed, 1);
    EXPECT_EQ(ImportCsv(db, table)->changed, 0);
    CKdDatabase::Notes told;
    db.SetListener([&told](const CKdDatabase::Notes &notes) { told = notes; });
    // Setting the long text directly has to be just as quiet: the listener is told of no
    // shortening, because the stored text stays the same.
    ASSERT_TRUE(DB2_SetInfoItemCon(db, items[u"ライト"_s], u"特長"_s, table[1][2])); // with a new price, say
    EXPECT_TRUE(told.empty());
}

TEST_F(PriceList, LongTextsAreShortenedAndStopNothing)
{
    // The emoji takes two QChars, the 255th and 256th. What is kept ends after 254, so no half of
    // the pair is left at the end.
    const QString name = QString(60, u'色'), text = QString(254, u'あ') + u"😀い"_s;
    const CsvTable table{{u"アルバムパス名"_s, u"ファイル名"_s, name + u"(文字)"_s}, {u"R\\"_s, u"/lamp.jpg"_s, text}};
    CKdDatabase::Notes told;
    db.SetListener([&told](const CKdDatabase::Notes &notes) { told = notes; });
    ASSERT_TRUE(ImportCsv(db, table));
    // The name is cut to 50 characters as well, and the contents have to arrive under that shorter
    // name.
    EXPECT_EQ(*DB2_GetInfoItemCon(db, items[u"ライト"_s], name.left(50)), text.left(254));
    // One note for the one product, with its id, so that the user can be led to it.
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told.begin()->second, qint64(items[u"ライト"_s]));
}
