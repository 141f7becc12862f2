/*
 * Checks how settings text is parsed and written back, how whole files are saved and loaded, and
 * how a user's settings lie over those of the machine. The profile tests send text through bytes
 * or a temporary folder and compare what comes back. The last test writes machine-wide defaults
 * with QSettings and then reads and changes them through Settings.
 */
#include "platform/Profile.h"
#include "platform/Settings.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Profile, KeepsOrderDuplicatesAndJapaneseKeys)
{
    CProfile profile;
    // Text before the first section is dropped, as lost=1 shows. A line is trimmed and then cut at
    // its first equals sign: " a = x=y " gives the key "a " and the value " x=y".
    ASSERT_TRUE(profile.FromText("lost=1\r\n"
                                 "  [[\x95\x5c\x8e\xa6]]  \r\n" // 表示
                                 "a=1\r\n a = x=y \n;remark\n"
                                 "[\x95\x5c\x8e\xa6]\r\na=2\r\nb=\r\n"));
    const QString section = u"表示"_s;
    EXPECT_EQ(profile.GetInt(section, u"a"_s), 1);
    EXPECT_EQ(profile.GetString(section, u"a "_s), u" x=y"_s);
    EXPECT_EQ(profile.GetInt(section, u"b"_s, 7), 7);
    EXPECT_TRUE(profile.FindItem(section, u";remark"_s));
    profile.SetDouble(section, u"w"_s, 9.126);
    profile.SetRGB(section, u"c"_s, QColor(255, 0, 128));
    // A line without an equals sign comes back with one, and the second section of the same name
    // keeps its own a=2.
    EXPECT_EQ(profile.ToText(), "[\x95\x5c\x8e\xa6]\r\na=1\r\na = x=y\r\n;remark=\r\nw=9.13\r\nc=255,0,128\r\n\r\n"
                                "[\x95\x5c\x8e\xa6]\r\na=2\r\nb=\r\n\r\n");
    EXPECT_EQ(profile.GetRGB(section, u"c"_s), QColor(255, 0, 128));
    EXPECT_EQ(profile.GetRGB(section, u"b"_s, Qt::red), QColor(Qt::red));
}

TEST(Profile, FilesAreReplacedWholeOrNotAtAll)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.ini"_s);
    CProfile profile;
    EXPECT_FALSE(profile.Save(path)); // nothing to write
    EXPECT_FALSE(QFile::exists(path));
    profile.SetString(u"表示"_s, u"名前"_s, u"é😀 ～\n[x]"_s); // does not fit code page 932; one line
    ASSERT_TRUE(profile.Save(path));
    CProfile again;
    ASSERT_TRUE(again.Load(path));
    // Had the line break stayed, [x] would have been read as a second section.
    EXPECT_EQ(again.GetString(u"表示"_s, u"名前"_s), u"é😀 ～ [x]"_s);
    EXPECT_EQ(again.Sections().size(), 1u);
    EXPECT_FALSE(again.Load(folder.filePath(u"missing"_s)));
    EXPECT_EQ(again.Sections().size(), 1u);
    EXPECT_FALSE(profile.Save(u"/nowhere/a.ini"_s));
}

TEST(Settings, FallBackToTheMachineAndWriteForTheUser)
{
    QTemporaryDir machine;
    QSettings::setPath(QSettings::IniFormat, QSettings::SystemScope, machine.path());
    {
        // The end of the block destroys this object, which writes its value out before Settings
        // reads it.
        QSettings defaults(QSettings::IniFormat, QSettings::SystemScope, u"Belcor"_s, u"DRAVO_A/10.00"_s);
        defaults.setValue(u"GUISettings/Size"_s, 96);
    }
    const QString product = u"Belcor/DRAVO_A/10.00"_s;
    EXPECT_EQ(Settings(product).value(u"GUISettings/Size"_s), u"96"_s);
    Settings(product).setValue(u"GUISettings/Size"_s, 128);
    EXPECT_EQ(Settings(product).value(u"GUISettings/Size"_s).toInt(), 128);
    QSettings defaults(QSettings::IniFormat, QSettings::SystemScope, u"Belcor"_s, u"DRAVO_A/10.00"_s);
    EXPECT_EQ(defaults.value(u"GUISettings/Size"_s).toInt(), 96);
}
