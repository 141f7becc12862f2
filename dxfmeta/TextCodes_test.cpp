/*
 * Feeds short strings to the functions of TextCodes.h and compares what comes back. Three of the
 * tests look at whole strings; the one on paragraphs follows a single text that mixes braces,
 * sizes, a colour, a stack, escaped braces and two ways to end a line, and checks the pieces it
 * falls into.
 */
#include "dxfmeta/TextCodes.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace dxf;

TEST(TextCodes, StandForSigns)
{
    struct Case
    {
        const char16_t *code, *text;
    };
    for (const auto &[code, text] :
         {Case{u"%%c25", u"φ25"}, Case{u"%%C25 %%P0.5", u"φ25 ±0.5"}, Case{u"45%%d", u"45°"}, Case{u"50%%%", u"50%"},
          Case{u"%%uPlan%%u %%o", u"Plan "}, Case{u"%%065", u"A"}, Case{u"100%", u"100%"}, Case{u"a%%", u"a"}})
        EXPECT_EQ(ReplaceSpecialCodes(QString::fromUtf16(code)), QString::fromUtf16(text));
}

TEST(TextCodes, OfFormatsDisappearFromSingleLines)
{
    struct Case
    {
        const char16_t *code, *text;
    };
    for (const auto &[code, text] :
         {Case{u"{\\fArial|b0;Plan}", u"Plan"}, Case{u"\\A1;Floor", u"Floor"}, Case{u"\\Sample 表", u"\\Sample 表"},
          Case{u"{\\Labc}", u"abc"}, Case{u"%%c5", u"φ5"}})
        EXPECT_EQ(StripFormatCodes(QString::fromUtf16(code)), QString::fromUtf16(text));
}

TEST(TextCodes, SplitParagraphsIntoPieces)
{
    const QList<TextLine> lines = ParagraphsOf(u"A{\\H2x;\\C1;B\\H5;c}D\\P\\W0.8;12\\S+0.1^ -0.2;\\{x\\}^Jend\\"_s,
                                               2.5);
    ASSERT_EQ(lines.size(), 3);
    // A, B, c and D. B and c are apart although both have size 2, because the format code between
    // them ends a piece.
    ASSERT_EQ(lines[0].size(), 4);
    EXPECT_EQ(lines[0][1].text, u"B");
    EXPECT_EQ(lines[0][1].format.size, 2);
    EXPECT_EQ(lines[0][1].format.color, 1);
    EXPECT_EQ(lines[0][2].format.size, 2) << "5 of 2.5";
    // D stands behind the closing brace, which brings back the format from before the opening one.
    EXPECT_EQ(lines[0][3].format, TextFormat());
    ASSERT_EQ(lines[1].size(), 3);
    EXPECT_EQ(lines[1][1].kind, TextPiece::Deviations);
    EXPECT_EQ(lines[1][1].text, u"+0.1");
    EXPECT_EQ(lines[1][1].lower, u"-0.2");
    EXPECT_EQ(lines[1][2].text, u"{x}");
    EXPECT_EQ(lines[1][2].format.width, 0.8);
    // The last backslash has no letter behind it and is kept.
    EXPECT_EQ(lines[2][0].text, u"end\\");
}

TEST(TextCodes, WiderTextsForForms)
{
    EXPECT_EQ(ToFullWidth(u"A-1 ｶﾞﾗｽ 漢"_s), u"Ａ－１　ガラス　漢");
    EXPECT_EQ(WidenEmptyBrackets(u"（　）"_s), u"（　　）");
    EXPECT_EQ(WidenEmptyBrackets(u"（　印）"_s), u"（　印）");
}
