/*
 * Pins down how names, paths, numbers and dates are compared, split and read. Most tests run a
 * table of inputs with their expected results, and print the input when one fails. The tests on
 * free paths and on copying work with real files in a temporary folder, where later steps build on
 * files made by earlier ones.
 */
#include "platform/CompareKey.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"
#include "platform/Text.h"
#include "platform/WriteFile.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(OrderKey, SortsNamesAsPeopleCount)
{
    // Runs of digits count as numbers, so 2 comes before 10, also in full width. The two longest
    // exceed 64 bits, so converting them to an integer wouldn't do. With 10 and 010 equal in
    // value, the leading zero outweighs the letters behind: 10b comes before 010a.
    const QStringList sorted = {u"a"_s,
                                u"IMG"_s,
                                u"img 1"_s,
                                u"IMG_2"_s,
                                u"ｉｍｇ＿１０"_s,
                                u"IMG_10b"_s,
                                u"IMG_010a"_s,
                                u"IMG_99999999999999999999999"_s,
                                u"IMG_100000000000000000000000"_s,
                                u"img_a"_s};
    // Only neighbours are compared, so a new name must go in at its exact place.
    for (qsizetype i = 1; i < sorted.size(); ++i)
        EXPECT_TRUE(ComesBefore(sorted[i - 1], sorted[i])) << sorted[i].toStdString();
}

TEST(CompareKey, MakesOneNameOfWidthsAndCases)
{
    struct Case
    {
        QString a, b;
        bool same;
    };
    // Width, case and blanks at the end don't matter, but a blank in front does. Full
    // compatibility normalization would be too much, as it turns ① into 1. A voicing mark stored
    // as a character of its own equals the composed letter, while leaving it out makes another
    // name.
    for (const auto &[a, b, same] : {
             Case{u"ＡＢＣ　"_s, u"abc"_s, true},
             Case{u"ｶﾞﾗｽ"_s, u"ガラス"_s, true},
             Case{u"Ä"_s, u"ä"_s, true},
             Case{u"①"_s, u"1"_s, false},
             Case{u"ひらがな"_s, u"ヒラガナ"_s, false},
             Case{u"A＼B"_s, u"A\\B"_s, false},
             Case{u" a"_s, u"a"_s, false},
             Case{u"カ\u3099ラス.jpg"_s, u"ガラス.jpg"_s, true}, // from a Mac
             Case{u"カラス.jpg"_s, u"ガラス.jpg"_s, false},
         })
        EXPECT_EQ(SameText(a, b), same) << a.toStdString() << " " << b.toStdString();
    // The bracket is escaped as [[] to stand for itself, # becomes any digit, and the stars at
    // both ends let the pattern match in the middle of a text.
    EXPECT_EQ(ComparePattern(u"A[1]*5#"_s), u"*a[[]1]*5[0-9]*"_s);
}

TEST(FileLocation, SplitsAndJoins)
{
    struct Case
    {
        QString text, drive, path, name, extension;
    };
    // In a path that begins with a slash, a backslash is part of the name. A dot at the beginning
    // or end of a name starts no extension. Server and share together count as the drive.
    for (const auto &[text, drive, path, name, extension] : {
             Case{u"/home/anna/写真/a.jpg"_s, u"/"_s, u"home/anna/写真"_s, u"a"_s, u"jpg"_s},
             Case{u"/a.jpg"_s, u"/"_s, {}, u"a"_s, u"jpg"_s},
             Case{u"/data/README"_s, u"/"_s, u"data"_s, u"README"_s, {}},
             Case{u"/data/.profile"_s, u"/"_s, u"data"_s, u".profile"_s, {}},
             Case{u"/data/a\\b.x.jpg"_s, u"/"_s, u"data"_s, u"a\\b.x"_s, u"jpg"_s},
             Case{u"/data/end."_s, u"/"_s, u"data"_s, u"end."_s, {}},
             Case{u"C:\\dir\\sub\\a.jpg"_s, u"C:"_s, u"dir\\sub"_s, u"a"_s, u"jpg"_s},
             Case{u"C:\\a"_s, u"C:"_s, {}, u"a"_s, {}},
             Case{u"\\\\srv\\pub\\dir\\a.jpg"_s, u"\\\\srv\\pub"_s, u"dir"_s, u"a"_s, u"jpg"_s},
         }) {
        const FileLocation location = FileLocation::fromText(text);
        EXPECT_EQ(location, (FileLocation{drive, path, name, extension})) << text.toStdString();
        // Nothing may get lost on the way: the parts give back the very text they came from.
        EXPECT_EQ(location.toText(), text);
    }
    EXPECT_EQ(FileLocation::fromText(u"/a/./b//../c.jpg"_s).toText(), u"/a/c.jpg"_s);
    // Behind a drive letter neither case nor the kind of slash makes a difference to the key; in
    // paths from the root, case does.
    EXPECT_EQ(FileLocation::fromText(u"C:/Dir/A.JPG"_s).key(), FileLocation::fromText(u"c:\\dir\\a.jpg"_s).key());
    EXPECT_NE(FileLocation::fromText(u"/Dir/a.jpg"_s).key(), FileLocation::fromText(u"/dir/a.jpg"_s).key());
}

TEST(Paths, SplitPathsOfBothSystems)
{
    EXPECT_EQ(GetFolderPathWithSlash(u"C:file.txt"_s), u"C:\\"_s);
    EXPECT_EQ(GetFolderPathWithSlash(u"C:\\a\\b.txt"_s), u"C:\\a\\"_s);
#ifdef Q_OS_WIN
    EXPECT_EQ(GetFileName(u"/a\\..\\b"_s), u"b"_s);
#else
    // Here the backslash belongs to the name c\d, and the dot in the folder's name is no
    // extension.
    EXPECT_EQ(GetFolderPath(u"/a.b/c\\d"_s), u"/a.b/"_s);
#endif
    // In Shift-JIS the second byte of both 表 and ソ is that of a backslash, so splitting by bytes
    // would cut them apart. Only the last extension goes.
    EXPECT_EQ(GetFileTitleOnly(u"C:\\表\\ソ.tar.gz"_s), u"ソ.tar"_s);
    // A name without an extension gets none, and the dot in its folder must not be mistaken for
    // one.
    EXPECT_EQ(ChangeFileExtension(u"/a.b/c"_s, u".dmt"_s), u"/a.b/c"_s);
    EXPECT_EQ(ChangeFileExtension(u"/a.b/c.tmt"_s, u".dmt"_s), u"/a.b/c.dmt"_s);
    EXPECT_FALSE(IsFileNameAllowed(u"a<b"_s));
    EXPECT_TRUE(IsFileNameAllowed(u"間取り 1.dmt"_s));
    // The slash, the line break and the question mark each become "_", and the dots and the blank
    // at the end go.
    EXPECT_EQ(AsFileName(u"../居間\n?.. "_s), u".._居間__"_s);
    // Without its dots nothing would be left, so "_" stands in.
    EXPECT_EQ(AsFileName(u".."_s), u"_"_s);
    EXPECT_EQ(AsFileName(u"椅子"_s + QChar(0xd83d) + u'a'), u"椅子_a"_s); // half an emoji
    // The limit counts bytes, not characters: 65 times 3 bytes in UTF-8 and 4 for the extension
    // make 199, and one more character would make 202. The extension survives the cut.
    EXPECT_EQ(AsFileName(QString(1000, u'家') + u".mp4"_s), QString(65, u'家') + u".mp4"_s);
}

TEST(Paths, FreeOnesGetTheNextNumber)
{
    const QTemporaryDir folder;
    for (const char16_t *name : {u"a.b.png", u"a.b(2).png", u"a.b(3).png", u"椅子", u"椅子(2)"}) {
        // Without its number the name is the same in each round for a.b.png. As every round leaves
        // its file behind, the next one has to move on to (2) and then (3).
        const QString wanted = folder.filePath(QString::fromUtf16(name).remove(u"(2)"_s).remove(u"(3)"_s));
        EXPECT_EQ(FreePath(wanted), folder.filePath(QString::fromUtf16(name)));
        ASSERT_TRUE(WriteFile(FreePath(wanted), QByteArray("x")));
    }
    EXPECT_EQ(FreePath(u"/a/b.png"_s, [](const QString &path) { return path == "/a/b.png"_L1; }), u"/a/b(2).png"_s);
    // The name itself contains %2, which must survive when name and number are put into the form
    // "%2%1". Counting starts at 1 here, and as 1a%2 is taken, 2a%2 is the answer.
    const auto isTaken = [](const QString &name) { return name == "a%2"_L1 || name == "1a%2"_L1; };
    EXPECT_EQ(FreeName(u"a%2"_s, isTaken, {u"%2%1"_s, 1}), u"2a%2"_s);
}

TEST(Paths, CopyLeavesTheTargetWhenItFails)
{
    QTemporaryDir folder;
    const QString from = folder.filePath(u"a"_s), to = folder.filePath(u"b"_s);
    for (const QString &path : {from, to}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        // Each file holds the last letter of its own path, so the content read at the end tells
        // which one it came from.
        file.write(path.right(1).toUtf8());
    }
    EXPECT_FALSE(CopyFileOrFail(folder.filePath(u"missing"_s), to));
    // With true as the third argument, a target that exists makes the copy fail; without it, the
    // copy below replaces the target.
    EXPECT_FALSE(CopyFileOrFail(from, to, true));
    EXPECT_TRUE(CopyFileOrFail(from, u"/nowhere/b"_s).error().is(ErrorCode::CannotWrite));
    EXPECT_TRUE(CopyFileOrFail(from, to));
    QFile copy(to);
    ASSERT_TRUE(copy.open(QIODevice::ReadOnly));
    EXPECT_EQ(copy.readAll(), "a");
}

TEST(Text, KnowsNumbersThatUsersType)
{
    struct Case
    {
        QString text;
        bool valid;
    };
    // Commas must part groups of three, except in texts of up to three characters such as "1,2".
    // Full-width digits don't pass unless NormalizeDigits has been applied first.
    for (const auto &[text, valid] :
         {Case{u"1,234.5"_s, true}, Case{u"12,34"_s, false}, Case{u"-1,234"_s, true}, Case{u"-123,456"_s, true},
          Case{u"1-2"_s, false}, Case{u"1.2.3"_s, false}, Case{u"1,2"_s, true}, Case{u"1.2,345"_s, false},
          Case{u""_s, false}, Case{u"１"_s, false}})
        EXPECT_EQ(IsValidNumberText(text), valid) << text.toStdString();
    // Only digits, signs and points change; the wide blank and the wide letter stay.
    EXPECT_EQ(NormalizeDigits(u"第１２回　Ａ"_s), u"第12回　Ａ"_s);
    EXPECT_EQ(FormatIntWithCommas(-1234567), u"-1,234,567"_s);
    EXPECT_EQ(FormatIntWithCommas(-123), u"-123"_s);
    EXPECT_EQ(ParseInt(u" 12mm"), 12);
    EXPECT_EQ(ParseInt(u"99999999999"), INT_MAX);
    EXPECT_EQ(ParseDouble(u"1.5e"), 1.5);
    EXPECT_EQ(SplitString(u" a , b ,c ", u','), (QStringList{u"a"_s, u"b"_s, u"c"_s}));
}

TEST(Text, KnowsDaysAsPeopleWriteThem)
{
    for (const QString &text :
         {u"2027/1/5"_s, u"2027-01-05"_s, u" 2027.1.5"_s, u"2027年1月5日"_s, u"２０２７／０１／０５"_s, u"20270105"_s})
        EXPECT_EQ(ReadDate(text), QDate(2027, 1, 5)) << text.toStdString();
    // 30 February is refused and not moved into March.
    for (const QString &text : {u""_s, u"2027/2/30"_s, u"1月中旬"_s})
        EXPECT_FALSE(ReadDate(text).isValid()) << text.toStdString();
}
