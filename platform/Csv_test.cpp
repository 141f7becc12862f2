/*
 * Runs the reading and writing of cells against fixed inputs, mostly as pairs of input and
 * expected result in a loop that prints the input on failure. The last test goes full circle: a
 * row is written in both ways and must come back from ParseCsv unchanged.
 */
#include "platform/Csv.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Csv, TablesOfOtherProgramsAreRead)
{
    const std::pair<QString, CsvTable> cases[] = {
        {u"名,色\r\n\"大,\n小\",青"_s, {{u"名"_s, u"色"_s}, {u"大,\n小"_s, u"青"_s}}},
        {u"名;色\n1,5;\"a\"\"b\"\n"_s, {{u"名"_s, u"色"_s}, {u"1,5"_s, u"a\"b"_s}}},
        {u"名\t色\na;b\tc,d\n"_s, {{u"名"_s, u"色"_s}, {u"a;b"_s, u"c,d"_s}}},
        {u"\"x;y;z\",色\n1,2\n"_s, {{u"x;y;z"_s, u"色"_s}, {u"1"_s, u"2"_s}}},
        {u"a,,b,\n\n\"\",c"_s, {{u"a"_s, {}, u"b"_s}, {{}, u"c"_s}}},
        // quotes that nobody doubled
        {u"\"邸 \"新築\", 2期\" , \"5\"\",\"x\"\n\"y\""_s, {{u"邸 \"新築\", 2期"_s, u"5\""_s, u"x"_s}, {u"y"_s}}},
        {u"\"a,b\nc,d"_s, {{u"\"a"_s, u"b"_s}, {u"c"_s, u"d"_s}}}, // a quote that nobody closed
    };
    for (const auto &[text, table] : cases)
        EXPECT_EQ(ParseCsv(text), table) << text.toStdString();
}

TEST(Csv, CopiedRowsAreLinesOfAText)
{
    const std::pair<QString, QString> cases[] = {
        {u"品名\t数\n\"ソファA\n3人掛け\"\t1\n\"棚\t白\"\t\"40\"\" 幅\"\r\n"_s,
         u"品名\t数\nソファA 3人掛け\t1\n棚 白\t40\" 幅\r\n"_s},
        {u"\"a\"\t\"b\"\n\"c\nd\"\n\"e\tf"_s, {}}, // quotes that belong to the text
    };
    // A null expectation stands for a text that must come back as it went in.
    for (const auto &[copied, text] : cases)
        EXPECT_EQ(WithPlainCells(copied), text.isNull() ? copied : text) << copied.toStdString();
}

TEST(Csv, WhatIsWrittenComesBack)
{
    // One case each: a formula, outer blanks with separators and quotes, an empty cell, an
    // apostrophe that must stay, a negative number, a tab.
    const QStringList row = {u"=1+1"_s, u" a,\"b\"; "_s, {}, u"'80s"_s, u"-10"_s, u"c\td"_s};
    QString cells;
    for (const QString &cell : row)
        cells += ToCsvCell(KeptFromRunning(cell)) + u',';
    EXPECT_EQ(cells, u"'=1+1,\" a,\"\"b\"\"; \",,'80s,-10,\"c\td\","_s);
    // The comma after the last cell adds no cell when it is read.
    for (const QString &line : {cells, ToSpreadsheetLine(row)})
        EXPECT_EQ(ParseCsv(line), CsvTable{row}) << line.toStdString();
    EXPECT_EQ(ToSpreadsheetLine({u"-5,000"_s, u"a\r\nb"_s}), u"\"-5,000\",\"a b\""_s); // a price, one line
}
