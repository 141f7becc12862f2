/*
 * Checks reading, rewriting and the special values of drop records, with plain values and with a
 * digit and a comma in front.
 */
#include "platform/DropInfo.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(DropInfo, ParsesTagsAndValues)
{
    CDropInfo info;
    EXPECT_FALSE(info.Parse(u"no tag"_s));
    ASSERT_TRUE(info.Parse(u"x<No>12<Name>a\a<b\a><no>3<縮尺>1/50<end>"_s));
    // Tags match in any case and the first one wins: 12 from "No", not 3 from "no".
    EXPECT_EQ(info.GetInt(u"NO"_s), 12);
    EXPECT_EQ(info.GetValue(u"name"_s), u"a<b>"_s);
    EXPECT_EQ(info.GetScale(), 50);
    EXPECT_FALSE(info.GetValue(u"end"_s).isNull());
    EXPECT_TRUE(info.GetValue(u"other"_s).isNull());
    // The record gives no kind, so this is -1 less five.
    EXPECT_EQ(info.GetKindLessFive(), -6);
    // What is written can be read again.
    CDropInfo again(info.GetText());
    EXPECT_EQ(again.Items().size(), info.Items().size());
    EXPECT_EQ(again.GetValue(u"name"_s), u"a<b>"_s);
    // A bracket that nobody opened is text, also at the very end.
    EXPECT_EQ(CDropInfo(u"<a>b>c\a>"_s).GetValue(u"a"_s), u"b>c>"_s);
}

TEST(DropInfo, TextsForFrames)
{
    const CDropInfoEx info(u"<Comment>\"one\"two\"three\"<税抜価格>0,100<色>0,白<空>0,<材>0,木"_s);
    // The second quote breaks the line; the fourth does not, being the last character.
    EXPECT_EQ(info.GetCommentText(), u"one\r\ntwothree"_s);
    EXPECT_EQ(info.GetValue(u"色"_s), u"白"_s);
    EXPECT_EQ(CDropInfoEx(u"<a>0,"_s).GetValue(u"a"_s), u""_s);
}
