/*
 * Tests the styled text through its public calls: line counts after insertions and deletions,
 * looks that survive a replacement, attributes of a selection, compositions, and the stored
 * record. stored() and loaded() send a text through Serialize in either direction, and the tests
 * combine them to compare bytes and whole texts.
 */
#include "imaging/text/GlyphText.h"
#include "platform/Archive.h"

#include <QBuffer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

CCharData style(int size = 12)
{
    CCharData s;
    s.m_face = u"ＭＳ ゴシック"_s;
    s.m_size = size;
    return s;
}

QList<int> lineCounts(const CGlyphText &text)
{
    QList<int> counts;
    for (const CLineData &line : text.Lines())
        counts << line.m_count;
    return counts;
}

// Takes a copy because Serialize is not const: the same method writes and reads.
QByteArray stored(CGlyphText text)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    text.Serialize(ar);
    EXPECT_TRUE(ar.Close());
    return buffer.data();
}

// With ok the caller judges the result itself; without it a failed read or bytes left over fail
// the test.
CGlyphText loaded(const QByteArray &bytes, bool *ok = nullptr)
{
    CGlyphText text;
    CArchive ar(bytes);
    text.Serialize(ar);
    if (ok)
        *ok = ar.ok();
    else
        EXPECT_TRUE(ar.ok() && !ar.BytesLeft());
    return text;
}

} // namespace

TEST(GlyphText, BreaksSplitLinesAndJoinThemWhenDeleted)
{
    CGlyphText text;
    text.SetAllAlignment(LineAlign::Centre);
    // Ten UTF-16 units go in and nine characters come out, because CR LF counts as one break.
    EXPECT_EQ(text.AppendString(u"あいう\r\nえお\rか\n", style()), 9);
    EXPECT_EQ(text.GetString(), u"あいう\nえお\nか\n"_s);
    // The counts include the breaks, 3 + 1, 2 + 1 and 1 + 1, and behind the last break stands an
    // empty line.
    EXPECT_EQ(lineCounts(text), (QList{4, 3, 2, 0}));
    EXPECT_EQ(text.Lines()[1].m_align, LineAlign::Centre);

    CCharData lineBreak = style();
    lineBreak.m_code = CCharData::LineBreak;
    EXPECT_TRUE(text.InsertChar(1, lineBreak));
    EXPECT_EQ(lineCounts(text), (QList{2, 3, 3, 2, 0}));
    // Indices 1 to 5 are a break, い, う, a break and え. あ then joins お and its break to a line of
    // three.
    EXPECT_TRUE(text.DeleteRange({1, 6})); // two breaks and what stands between them
    EXPECT_EQ(text.GetString(), u"あお\nか\n"_s);
    EXPECT_EQ(lineCounts(text), (QList{3, 2, 0}));
    EXPECT_FALSE(text.InsertChar(99, style()));
    text.DeleteAllChars();
    EXPECT_EQ(lineCounts(text), (QList{0}));
}

TEST(GlyphText, ANewTextKeepsTheLooksOfTheOldOne)
{
    // The old text is 計9,500円. 計円 leaves nothing between the ends. In 計9,500,500円 the common
    // beginning 計9,500 and the common end ,500円 are together longer than the old text, so no old
    // character may count for both.
    for (const QString &next : {u"計12,000円"_s, u"計円"_s, u"計9円"_s, u"計9,500,500円"_s}) {
        CGlyphText text;
        text.AppendString(u"計", style(10));
        text.AppendString(u"9,500", style(20));
        text.AppendString(u"円", style(12));
        text.ReplaceString(next, style(30));
        EXPECT_EQ(text.GetString(), next);
        EXPECT_EQ(text.Chars().front().m_size, 10);
        EXPECT_EQ(text.Chars().back().m_size, 12);
        for (int i = 1; i < text.Count() - 1; ++i)
            EXPECT_EQ(text.Chars()[i].m_size, 20);
    }
}

TEST(GlyphText, AttributesGoToTheSelectionAndMixedValuesHaveNoCommonOne)
{
    CGlyphText text;
    text.AppendString(u"10", style(10));
    text.AppendString(u"12", style(12));
    EXPECT_EQ(text.GetCommonSize(), std::nullopt);
    EXPECT_EQ(text.GetSmallestSize(), 10);
    text.SetSelection({1, 3});
    EXPECT_TRUE(text.SetCharAttributes({.bold = true, .color = QColor(Qt::red)}));
    EXPECT_EQ(text.GetCommonColor(), QColor(Qt::red));
    text.SetSelection({});
    // With nothing selected the question goes to all four characters, two red and two black.
    EXPECT_EQ(text.GetCommonColor(), std::nullopt);
    EXPECT_EQ(text.GetStyleFlags().bold, std::nullopt);
    EXPECT_EQ(text.GetStyleFlags().italic, false);
    EXPECT_FALSE(text.Chars()[0].m_bold);
    EXPECT_TRUE(text.Chars()[2].m_bold);

    EXPECT_FALSE(text.ChangeAllSizes(-6)); // 10 would become 4
    EXPECT_TRUE(text.ChangeAllSizes(-5));
    EXPECT_EQ(text.GetSmallestSize(), 5);
    // A text without characters has nothing to change, hence false.
    EXPECT_FALSE(CGlyphText().SetCharAttributes({.size = 9}));
}

TEST(GlyphText, RecordIsTheOneOfBoards)
{
    CGlyphText text;
    CCharData a = style(12);
    a.m_color = a.m_color2 = QColor(0x11, 0x22, 0x33);
    a.m_spacing = 1.5;
    text.AppendString(u"あ", a);
    text.SetLineFormat(0, LineAlign::Right, 2.0);
    // The bytes are spelled out because a round trip alone would also pass if writing and reading
    // changed together. fromHex skips the blanks between the fields.
    const QByteArray expected = QByteArray::fromHex("0100"                                  // one character
                                                    "a0820000"                              // its code
                                                    "0d826c8272 20 835383568362834e"        // face
                                                    "0c00 00000000 00000000 00000000"       // size and styles
                                                    "0000000000000000 11223300 11223300"    // 0.0, colours
                                                    "000000000000f83f"                      // 1.5
                                                    "0100 0100 0000000000000040 02000000"); // one line
    EXPECT_EQ(stored(text).toHex().toStdString(), expected.toHex().toStdString());
    EXPECT_EQ(loaded(expected), text);
}

TEST(GlyphText, EveryCharacterSurvivesStoring)
{
    CGlyphText text;
    // Mixes characters that code page 932 has with some that it lacks, one beyond 16 bits, and a
    // break for a second line.
    text.AppendString(u"Aｱ髙①é한\U00020BB7\n。", style());
    text.SetLineFormat(1, LineAlign::Centre, 0.8);
    const QByteArray bytes = stored(text);
    EXPECT_EQ(loaded(bytes), text);
    EXPECT_EQ(stored(loaded(bytes)), bytes);

    // Every shorter beginning of the record, the empty one included, must be reported as failed.
    for (qsizetype size = 0; size < bytes.size(); ++size) {
        bool ok = true;
        loaded(bytes.first(size), &ok);
        EXPECT_FALSE(ok) << size;
    }
}

TEST(GlyphText, AnUnfinishedCompositionIsShownButNotStored)
{
    CGlyphText text;
    text.AppendString(u"前後", style());
    const QByteArray before = stored(text);
    text.InsertComposition(1, u"にほん", style());
    // Replaces the first composition: 2 + 2 characters remain, not 2 + 3 + 2.
    text.InsertComposition(1, u"日本", style());
    EXPECT_EQ(text.Count(), 4);
    EXPECT_EQ(text.GetString(), u"前後"_s);
    EXPECT_EQ(stored(text), before);
    text.EndComposition();
    EXPECT_EQ(text.GetString(), u"前日本後"_s);
}

TEST(GlyphText, RefusesMoreThanAFileCanCount)
{
    CGlyphText text;
    // What exceeds the limit is cut off; the part that fits goes in.
    EXPECT_EQ(text.AppendString(QString(70000, u'あ'), style()), CGlyphText::MaxChars);
    EXPECT_EQ(loaded(stored(text)).Count(), CGlyphText::MaxChars);
}
