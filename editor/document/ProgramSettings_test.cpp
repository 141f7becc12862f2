/*
 * Checks that settings survive the way to a file or image and back, and what happens when keys or
 * whole files are missing. The first two tests go through ProgramSettings and files in a temporary
 * folder; the others store and load a CProfileInfo through a CProfile in memory. Two
 * ProgramSettings objects on one path play two programs that share the file.
 */
#include "editor/document/ProgramSettings.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ProgramSettings, MissingFilesGiveTheDefaultsAndSavingMakesThem)
{
    const QTemporaryDir folder;
    const QString environment = folder.filePath(u"a.ini"_s), options = folder.filePath(u"a2.ini"_s);
    ProgramSettings settings;
    settings.LoadEnvironmentSettings(environment);
    settings.LoadProfileSettings(options);
    // Holds on every platform, as both sides come from the same constructor.
    EXPECT_EQ(settings.environment, CEnviron());
    EXPECT_EQ(settings.options, CProfileInfo());
    EXPECT_EQ(settings.options.undoDepth, 100);
    EXPECT_TRUE(settings.SaveEnvironmentSettings(environment));
    EXPECT_TRUE(settings.SaveProfileSettings(options));

    ProgramSettings again;
    again.LoadEnvironmentSettings(environment);
    EXPECT_EQ(again.environment, settings.environment);
}

TEST(ProgramSettings, RemovedFavouritesStayAway)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.ini"_s);
    ProgramSettings settings;
    settings.environment.favourites = {u"C:\\テンプレート\\a b.tmt"_s, u"C:\\b.tmt"_s};
    ASSERT_TRUE(settings.SaveEnvironmentSettings(path));
    // The removed path is still in the file at the next saving, but this object has had it, so the
    // merge must not bring it back.
    settings.environment.favourites.removeFirst();
    ASSERT_TRUE(settings.SaveEnvironmentSettings(path));
    ProgramSettings again;
    again.LoadEnvironmentSettings(path);
    EXPECT_EQ(again.environment.favourites, QStringList(u"C:\\b.tmt"_s));

    again.environment.favourites += u"C:\\album.tmt"_s; // another program's
    ASSERT_TRUE(again.SaveEnvironmentSettings(path));
    // This object has never had album.tmt, neither by loading nor by its own list, so it has to
    // treat that entry as foreign.
    settings.environment.favourites = {u"C:\\c.tmt"_s};
    ASSERT_TRUE(settings.SaveEnvironmentSettings(path));
    // The second saving proves that the foreign entry was not adopted by the first; otherwise it
    // would now count as removed and vanish.
    ASSERT_TRUE(settings.SaveEnvironmentSettings(path));
    again.LoadEnvironmentSettings(path);
    // Own favourites come first and the foreign ones are appended, so the order is part of the
    // expectation.
    EXPECT_EQ(again.environment.favourites, QStringList({u"C:\\c.tmt"_s, u"C:\\album.tmt"_s}));
}

TEST(ProfileInfo, AttributesSurviveInTwoDecimals)
{
    CProfileInfo info;
    info.objects[DefaultsOf::Shape].brush.color = 0x123456;
    info.objects[DefaultsOf::Line].endEnd.kind = LineEnd::Arrow;
    info.captions[CaptionLine::Price].text.style.font.face = u"Meiryo UI"_s;
    info.equipmentColors[0] = Qt::magenta;
    info.linkObjects = false;
    info.moveFactor = 9.126;
    CProfile image;
    info.Store(image);
    CProfileInfo read;
    read.Load(image);
    EXPECT_EQ(read.objects[DefaultsOf::Shape].brush.color, 0x123456u);
    EXPECT_EQ(read.objects[DefaultsOf::Line].endEnd.kind, LineEnd::Arrow);
    EXPECT_EQ(read.captions[CaptionLine::Price].text.style.font.face, u"Meiryo UI"_s);
    EXPECT_EQ(read.equipmentColors, info.equipmentColors);
    EXPECT_FALSE(read.linkObjects);
    // 9.126 is rounded to two decimals, not cut off.
    EXPECT_DOUBLE_EQ(read.moveFactor, 9.13);
    EXPECT_NEAR(read.objects[DefaultsOf::Shape].lineWidth, 1.42, 0.001);

    // Both values lie far outside the range of within, so they come back as its nearest bound.
    info.moveFactor = 1e300; // of a board from elsewhere
    info.undoDepth = INT_MIN;
    info.Store(image);
    read.Load(image);
    EXPECT_EQ(read.moveFactor, 100'000);
    EXPECT_EQ(read.undoDepth, -100'000);
}

TEST(ProfileInfo, BoardsFromBeforeAnOptionAreToldByItsKey)
{
    CProfile image;
    // Sets a grid key but not the one for gridPageFlag, which must then read as false rather than
    // keep its default.
    image.SetInt(u"グリッド設定"_s, u"グリッド表示"_s, 0);
    image.SetRGB(u"設備画像枠統合色"_s, u"色1"_s, Qt::red);
    CProfileInfo info;
    info.Load(image);
    EXPECT_FALSE(info.gridPageFlag);
    EXPECT_FALSE(info.grid.shown);
    ASSERT_EQ(info.equipmentColors.size(), 20);
    EXPECT_EQ(info.equipmentColors[0], QColor(Qt::red));
    EXPECT_EQ(info.equipmentColors[1], QColor(231, 0, 32)); // the rest are the usual ones
}
