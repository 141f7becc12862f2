/*
 * Checks which face stands for a missing one, where lacking characters come from, and how the em
 * relates to the cell. The expected names and numbers hold on a machine with the IPA faces and
 * DejaVu Sans but without the Microsoft ones.
 */
#include "platform/FontSubstitution.h"

#include <QFontInfo>
#include <QFontMetricsF>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(FontSubstitution, FacesOfOtherMachinesGetTheirStandIn)
{
    struct Case
    {
        QString named, drawn;
    };
    // "ＨＧ明朝Ｅ" is in no table and is settled by the 明朝 in its name; the empty name ends at the
    // Gothic fallback.
    for (const auto &[named, drawn] :
         {Case{u"ＭＳ ゴシック"_s, u"IPAGothic"_s}, Case{u"MS Gothic"_s, u"IPAGothic"_s},
          Case{u"@ＭＳ 明朝"_s, u"IPAMincho"_s}, Case{u"Meiryo UI"_s, u"IPAPGothic"_s},
          Case{u"ＭＳ Ｐゴシック"_s, u"IPAPGothic"_s}, Case{u"ＨＧ明朝Ｅ"_s, u"IPAPMincho"_s},
          Case{u"DejaVu Sans"_s, u"DejaVu Sans"_s}, Case{u""_s, u"IPAPGothic"_s}}) {
        EXPECT_EQ(installedFace(named), drawn) << named.toStdString();
        EXPECT_EQ(QFontInfo(substitutedFont(named, 20)).family(), drawn) << named.toStdString();
    }
    EXPECT_EQ(documentFace(installedFace(u"ＭＳ 明朝"_s)), u"ＭＳ 明朝"_s);
}

TEST(FontSubstitution, CharactersThatAFaceLacksComeFromAJapaneseFace)
{
    const QFontMetricsF latin(substitutedFont(u"DejaVu Sans"_s, 100));
    EXPECT_NEAR(latin.horizontalAdvance(u"間"_s), 100, 0.5);
}

TEST(FontSubstitution, TheEmFillsTheCellOfTheOldFacesOnly)
{
    EXPECT_NEAR(emSizeOfCell(u"ＭＳ ゴシック"_s, 42), 42, 0.01);
    EXPECT_NEAR(emSizeOfCell(u"ＭＳ 明朝"_s, 42), 42, 0.01);
    EXPECT_NEAR(emSizeOfCell(u"メイリオ"_s, 100), 66.8, 0.1);
    // A face that is installed itself gets a measured ratio.
    EXPECT_NEAR(emSizeOfCell(u"DejaVu Sans"_s, 100), 85.9, 0.1);
}
