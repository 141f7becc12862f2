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
    const std::vector<InfoContent> contents{{u"品名"_s, InfoText, u" 「大」, \"A\" 型 "_s},
                                            {u"価格"_s, InfoNumber, u"1200.5"_s},
                                            {u"納期"_s, InfoDate, u"2027/02/18"_s}};
    ASSERT_TRUE(DB2_EditInfoItemConAll(db, a, contents));
    for (const QString &comment : {u"窓側に置く。\n張地見本を次回持参。"_s, u"café ☕"_s}) { // the second needs UTF-8
        ASSERT_TRUE(DB2_infoUpdate(db, a, u"W690,\r\n\"D780\""_s, comment));
        const QString file = folder.filePath(u"a.csv"_s);
        ASSERT_EQ(ExportCsv(db, file).value_or(0), 2);
        const QString before = DB2_DBGetItem(db, a)->Comment;
        ASSERT_TRUE(DB2_EditInfoItemConAll(db, a, {{u"品名"_s, InfoText, {}}, {u"価格"_s, InfoNumber, u"1"_s}}));
        ASSERT_TRUE(DB2_infoUpdate(db, a, u""_s, u""_s));
        const Result<CsvTable> table = ReadCsv(file);
        ASSERT_TRUE(table);
        EXPECT_TRUE(CheckCsv(db, *table)->sameCabinet);
        ASSERT_EQ(ImportCsv(db, *table).value_or(0), 2);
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
        EXPECT_TRUE(DecodeText(csv.readAll()).contains(u"/a.jpg,"_s + written + u",,,\r\n"_s)) << value.toStdString();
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
    const QStringList head{u"アルバムパス名"_s, u"ファイル名"_s, u"価格(数値)"_s};
    ASSERT_EQ(ImportCsv(db, {{head, {u"R\\"_s, u"/a.jpg"_s, u"1,200"_s}}}).value_or(0), 1);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"1200"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品名"_s), u"椅子"_s);
    EXPECT_EQ(DB2_DBGetItem(db, item)->Spec, u"oak"_s);

    const Result<int> wrong = ImportCsv(db,
                                        {{head, {u"R\\"_s, u"/a.jpg"_s, u"5"_s}, {u"R\\"_s, u"/a.jpg"_s, u"five"_s}}});
    ASSERT_FALSE(wrong);
    EXPECT_EQ(wrong.error().code, 20014);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"1200"_s);
}

TEST_F(InfoCsv, PartNumbersKeepTheirZerosThroughASpreadsheet)
{
    const ItemId item = add(u"R"_s, u"/a.jpg"_s);
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"品番"_s, InfoText}}));
    ASSERT_TRUE(DB2_SetInfoItemCon(db, item, u"品番"_s, u"007"_s));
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
    ASSERT_TRUE(DB2_SetInfoItemConAllQD(db, item, {{u"価格"_s, InfoText, u"オープン価格"_s}}));
    const QString file = folder.filePath(u"a.csv"_s);
    ASSERT_TRUE(ExportCsv(db, file));
    CsvTable table = *ReadCsv(file);
    table[1][3] = u"椅子"_s;
    ASSERT_EQ(ImportCsv(db, table).value_or(0), 1);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"価格"_s), u"オープン価格"_s);
    EXPECT_EQ(*DB2_GetInfoItemCon(db, item, u"品名"_s), u"椅子"_s);
}

TEST_F(InfoCsv, AFileThatLiesInAnAlbumTwiceKeepsBothDescriptions)
{
    const ItemId items[] = {add(u"R"_s, u"/chair.jpg"_s), add(u"R"_s, u"/chair.jpg"_s)};
    ASSERT_TRUE(DB2_SetInfoItem(db, {{{}, u"色"_s, InfoText}}));
    const QString colours[] = {u"青"_s, u"赤"_s};
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(DB2_SetInfoItemCon(db, items[i], u"色"_s, colours[i]));
    const QString file = folder.filePath(u"a.csv"_s);
    ASSERT_TRUE(ExportCsv(db, file));
    ASSERT_EQ(ImportCsv(db, *ReadCsv(file)).value_or(0), 2);
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(*DB2_GetInfoItemCon(db, items[i], u"色"_s), colours[i]);
}
