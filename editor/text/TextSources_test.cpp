/*
 * Checks how dates are written, how text files linked to a board are read and written back, and
 * how a box holds a long name. The file tests share one path in a temporary folder: they put bytes
 * there, call LinkedText and look at what is left on disk. The last test changes a plan text and
 * lets RenewDerived carry it into the box.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/Derived.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/LinkedText.h"
#include "editor/text/TimeSetting.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(TimeSetting, WritesTheDateInNineStyles)
{
    const QDateTime time(QDate(2026, 3, 5), QTime(14, 5));
    // The index of a text is its style number, so the order here must stay that of the switch in
    // Format.
    const char16_t *expected[] = {u"2026年 3月 5日 14時05分",
                                  u"2026年 3月 5日",
                                  u"令和8年 3月 5日 14時05分",
                                  u"令和8年 3月 5日",
                                  u"3月 5日 14時05分",
                                  u"3月 5日",
                                  u"2026.03.05",
                                  u"2026/03/05",
                                  u"March 5 2026"};
    for (int style = 0; style < CTimeSetting::StyleCount; ++style)
        EXPECT_EQ(CTimeSetting(style).Format(time), QString::fromUtf16(expected[style]));
    const auto day = [](int y, int m, int d) { return CTimeSetting(3).Format({{y, m, d}, {}}); };
    // The last day of one era and the first of the next: 2019 - 1989 + 1 gives year 31, while a
    // first year is written 元 instead of 1.
    EXPECT_EQ(day(2019, 4, 30), u"平成31年 4月30日"_s);
    EXPECT_EQ(day(2019, 5, 1), u"令和元年 5月 1日"_s);
}

class LinkedTextFile : public testing::Test
{
protected:
    void put(const QByteArray &bytes) { ASSERT_TRUE(WriteFile(path, bytes)); }
    QByteArray content() const { return BytesOf(path); }
    QTemporaryDir folder;
    QString path = folder.filePath(u"a.txt"_s);
};

TEST_F(LinkedTextFile, KeepsItsEncoding)
{
    struct Case
    {
        QByteArray before, after;
    };
    const Case cases[] = {
        {"\x82\xa0\r\n\x82\xa2\x1a", "\x82\xa4\r\n\x82\xa2"},
        {"あ\r\nい", "う\r\nい"},
        {"\xEF\xBB\xBFあ\nい", "\xEF\xBB\xBFう\nい"},
        {QByteArray::fromHex("fffe42300d000a004430"), QByteArray::fromHex("fffe46300d000a004430")},
    };
    // Every file reads as the same two lines, whatever its bytes and line ends. Writing must bring
    // back the file's own form, though the 0x1a that ends the first case is gone afterwards.
    for (const Case &c : cases) {
        put(c.before);
        EXPECT_EQ(*LinkedText::Read(path), u"あ\nい"_s);
        EXPECT_TRUE(LinkedText::Write(path, u"う\nい"_s, {u"あ\nい"_s}));
        EXPECT_EQ(content().toHex().toStdString(), c.after.toHex().toStdString());
    }
}

TEST_F(LinkedTextFile, RefusesWhatWouldLoseText)
{
    put("\x82\xa0");
    EXPECT_FALSE(LinkedText::Write(path, u"한"_s, {u"あ"_s})) << "not in the file's code page";
    EXPECT_FALSE(LinkedText::Write(path, QString(1501, u'あ'), {u"あ"_s})) << "could not be read again";
    EXPECT_EQ(content(), "\x82\xa0");
    // The limit itself is still read; one byte more is an error.
    put(QByteArray(LinkedText::MaxBytes, 'a'));
    EXPECT_TRUE(LinkedText::Read(path));
    put(QByteArray(LinkedText::MaxBytes + 1, 'a'));
    EXPECT_EQ(LinkedText::Read(path).error().text, u"文字数が制限を超えているため、挿入できません！"_s);
    QFile::remove(path);
    EXPECT_EQ(LinkedText::Write(path, u"a"_s, {}).error().text,
              u"リンク先のテキストファイルがありません！ [%1]"_s.arg(path));
}

// A board can name any file, and others write theirs while the board shows it.
TEST_F(LinkedTextFile, OnlyTextsThatTheBoardShowsAreWritten)
{
    // Neither file holds the text "a" that is passed as shown, so the write is refused and the
    // other writer's bytes stay.
    const QByteArray grown(LinkedText::MaxBytes + 1, 'a');
    for (const QByteArray &now : {QByteArray("a colleague's line"), grown}) {
        put(now);
        EXPECT_FALSE(LinkedText::Write(path, u"b"_s, {u"a"_s}));
        EXPECT_EQ(content(), now);
    }
    put("a");
    const QString secret = folder.filePath(u"id_rsa"_s), endless = folder.filePath(u"zero.txt"_s);
    // The copy holds the very text that is passed as shown, so its refusal can't come from the
    // content. The link has a .txt name but leads to a device that never ends.
    ASSERT_TRUE(QFile::copy(path, secret) && QFile::link(u"/dev/zero"_s, endless));
    for (const QString &other : {secret, endless}) {
        EXPECT_FALSE(LinkedText::Read(other)) << qPrintable(other);
        EXPECT_FALSE(LinkedText::Write(other, u"b"_s, {u"a"_s})) << qPrintable(other);
    }
}

// The boxes of a form have one size for the names of all customers.
TEST(TextOfThePlan, FitsItsBoxHoweverLongItGets)
{
    NewBoard board;
    board.PlanInfo().texts = QStringList(EQUIPPLANINFO::TextCount);
    QString &owner = board.PlanInfo().texts[EQUIPPLANINFO::Owner];
    owner = u"佐藤"_s;
    CDrawDoc &page = *board.GetPage(1);
    auto *box = AddTo<CDrawEdit>(page, {100, 100, 1100, 200});
    box->SetMargins({});
    box->SetFontSize(18);
    box->FollowPlan(u"{得意先} 様"_s);
    // The long name comes first, so the second round also proves that the letters grow back to 18
    // once a short one fits.
    for (const auto &[name, fits] : {std::pair{u"株式会社北関東リビングデザイン 長谷川"_s, false}, {u"佐藤"_s, true}}) {
        owner = name;
        RenewDerived(board);
        EXPECT_EQ(box->GetText(), name + u" 様"_s);
        EXPECT_EQ(box->GetPositionRef(), Rect(100, 100, 1100, 200));
        EXPECT_LE(box->CalcFitSize().height(), 100);
        EXPECT_EQ(box->GetFontSize() == 18, fits) << box->GetFontSize();
    }
}
