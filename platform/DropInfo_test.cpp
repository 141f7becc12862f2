#include "platform/DropInfo.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(DropInfo, ParsesTagsAndValues)
{
    CDropInfo info;
    EXPECT_FALSE(info.Parse(u"no tag"_s));
    ASSERT_TRUE(info.Parse(u"x<No>12<Name>a\a<b\a><no>3<縮尺>1/50<end>"_s));
    EXPECT_EQ(info.GetInt(u"NO"_s), 12);
    EXPECT_EQ(info.GetValue(u"name"_s), u"a<b>"_s);
    EXPECT_EQ(info.GetScale(), 50);
    EXPECT_FALSE(info.GetValue(u"end"_s).isNull());
    EXPECT_TRUE(info.GetValue(u"other"_s).isNull());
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
    EXPECT_EQ(info.GetCommentText(), u"one\r\ntwothree"_s);
    EXPECT_EQ(info.GetLinesAfterPrice(), u"白\r\n木"_s);
    EXPECT_EQ(info.GetValue(u"色"_s), u"白"_s);
    EXPECT_EQ(CDropInfoEx(u"<a>0,"_s).GetValue(u"a"_s), u""_s);
}

TEST(DropInfo, AlbumRecords)
{
    const QString record = u"<No>%1<itemType>1<アルバム情報>C:\\x\\ユニット\\%1\\"_s;
    const QString list = record.arg(1) + u"\r\n"_s + record.arg(2) + u"\r\n"_s + record.arg(3);
    EXPECT_EQ(SelectAlbumDropRecord(list, u"D:\\y\\ユニット\\部位別\\3\\"_s), record.arg(3));
    EXPECT_EQ(SelectAlbumDropRecord(list, u"D:\\4\\"_s), list);

    QString cabinet, album, comment;
    const QString folder = u"<no>7<itemType>2<キャビネットパス>/a/b.mms<ファイル名>B\\A\\<Comment>"_s;
    EXPECT_EQ(ClassifyDropText(folder, &cabinet), DropTextKind::Album);
    EXPECT_EQ(cabinet, u"/a/b.mms"_s);
    ASSERT_TRUE(ParseAlbumDropText(folder, cabinet, album, comment));
    EXPECT_EQ(album, u"B\\A\\"_s);
    EXPECT_FALSE(ParseAlbumDropText(folder.chopped(9), cabinet, album, comment));
    EXPECT_EQ(ClassifyDropText(u"<No>1<itemType>1<区分>2<アルバム情報>x<アルバムパス>/c.mms"_s, &cabinet),
              DropTextKind::Items);
    EXPECT_EQ(cabinet, u"/c.mms"_s);
    EXPECT_EQ(ClassifyDropText(u"<No>1<itemType>1<区分>3<a>"_s), DropTextKind::Other);
    EXPECT_EQ(ClassifyDropText(u"<No>1<ファイル名>/a"_s), DropTextKind::Other);
}
