/*
 * Tests the filter dialog together with its pages and preset files, mostly without showing it:
 * values go in through a FilterRequest and are read back with GetParams. The fixture sends the
 * user's folder to a temporary one, so each test starts without stored presets and leaves the real
 * ones alone. Where a test makes a second PresetFile, it does so to read what was written and not
 * what the first one remembers.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "filterdlg/FilterDlg.h"
#include "filterdlg/PresetFile.h"
#include "platform/Folders.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

FilterPicture Plain()
{
    FilterPicture picture;
    picture.pixels = {600, 400};
    // Keeps the proportions as a real picture would: asked for 300 by 300, it gives 300 by 200.
    picture.before = [](QSize size) {
        QImage image(QSize(600, 400).scaled(size, Qt::KeepAspectRatio), QImage::Format_RGB32);
        image.fill(QColor(180, 160, 140));
        return image;
    };
    // The function is copied into the capture, because the local picture is gone when the dialog
    // calls it. The values have no effect on the result.
    picture.after = [before = picture.before](QSize size, const QVariantMap &) { return before(size); };
    return picture;
}

struct FilterDlg : testing::Test
{
    QTemporaryDir folder;
    // Read before the constructor's body replaces the variable. A null array means that it was not
    // set, and the destructor then removes it instead of leaving it empty.
    const QByteArray user = qgetenv("TAVLO_USER_DIR");
    FilterDlg() { qputenv("TAVLO_USER_DIR", folder.path().toUtf8()); }
    ~FilterDlg() override { user.isNull() ? qunsetenv("TAVLO_USER_DIR") : qputenv("TAVLO_USER_DIR", user); }
};

TEST_F(FilterDlg, GivesEveryValueOutAsItCameIn)
{
    for (const FilterKind &kind : FilterKinds()) {
        ASSERT_FALSE(kind.params.isEmpty()) << kind.caption.toStdString() << ": the engine has no such filter";
        QVariantMap values = DefaultValues(kind);
        int step = 1;
        // Spreads the numbers over their ranges, so that neighbouring values differ and a mix-up
        // of keys shows. The share runs through two thirds, all, none and one third: a range of 0
        // to 255 gives 170, 255, 0, 85. Texts and ranges of one value do not advance the step.
        for (const engine::ParamSpec &spec : kind.params)
            if (spec.type != engine::ParamType::Text && spec.high > spec.low)
                values[spec.key] = int(spec.low) + int(spec.high - spec.low) * (++step % 4) / 3;
        if (kind.type == FilterType::Pict) // inside the picture
            values[u"ed_positionx"_s] = 599, values[u"ed_positiony"_s] = -20;
        if (kind.type == FilterType::PhtFrm) // each style has frames of its own
            values[u"style_name"_s] = QString();
        FilterRequest request{kind.type, values, Plain(), {}};
        CFilterDlg dialog(request);
        dialog.show();
        dialog.accept();
        const QVariantMap result = dialog.GetParams();
        for (const engine::ParamSpec &spec : kind.params) {
            // For the exterior only the switch is compared, since the page works out the place
            // itself when no picture is chosen.
            if (spec.type == engine::ParamType::Text || (kind.type == FilterType::ComClr && spec.key != u"FrontChek"))
                continue; // names of pictures become paths
            if (kind.type == FilterType::PhtFrm && spec.key.startsWith(u"ed_Size") && values[u"style_type"_s] != 1)
                continue; // only shapes have a place
            EXPECT_EQ(result[spec.key].toInt(), values[spec.key].toInt())
                << kind.caption.toStdString() << ' ' << spec.key.toStdString();
        }
        // accept() has stored the values as the last ones; a new PresetFile must find them. The
        // last parameter stands for the rest.
        EXPECT_EQ(PresetFile(kind).Load(PresetFile::last).value(kind.params.last().key).toString(),
                  result.value(kind.params.last().key).toString());
    }
}

TEST_F(FilterDlg, ShapesAsHighAsWideKeepTheirProportions)
{
    FilterRequest request{FilterType::PhtFrm, {}, Plain(), {}};
    for (const auto &[shape, width] :
         {std::pair{u"円.kvc"_s, 889}, {u"星.kvc"_s, 889}, {u"ハート.kvc"_s, 889}, {u"角丸.kvc"_s, 1000}}) {
        // Only the kind and name of the shape are given, so the dialog has to find the size
        // itself.
        request.values = QVariantMap{{u"style_type"_s, 1}, {u"style_name"_s, shape}};
        const QVariantMap values = CFilterDlg(request).GetParams(); // of 600 × 400 pixels
        EXPECT_EQ(values[u"ed_SizeImageW"_s], width) << shape.toStdString();
        EXPECT_EQ(values[u"ed_SizeImageH"_s], 1000);
    }
}

TEST_F(FilterDlg, TheValuesOfThePictureComeBackAsTheLastOnes)
{
    const FilterKind &kind = KindOf(FilterType::Sepia);
    // The stored -9 must not turn up below, although it stands in the section for the last values.
    ASSERT_TRUE(PresetFile(kind).Store(PresetFile::last, {{u"sl_color"_s, -9}})); // of another picture
    CFilterDlg dialog({kind.type, QVariantMap{{u"sl_color"_s, 7}}, Plain(), {}});
    auto *presets = dialog.findChild<QComboBox *>();
    // The dialog opens on the last values, so the default is chosen first; selecting the current
    // entry again would send no signal.
    presets->setCurrentIndex(0);
    EXPECT_EQ(dialog.GetParams()[u"sl_color"_s], 0);
    // This entry gives the values of the request, 7, and not those of the file.
    presets->setCurrentIndex(1);
    EXPECT_EQ(dialog.GetParams()[u"sl_color"_s], 7);
}

TEST_F(FilterDlg, WhatIsNoNumberLeavesTheLastOneInForce)
{
    CFilterDlg dialog({FilterType::Sepia, QVariantMap{{u"sl_color"_s, 7}}, Plain(), {}});
    auto *line = dialog.findChild<CNumEdit *>()->findChild<QLineEdit *>();
    // Wrong characters, an empty field and the mere start of a negative number: each must leave
    // the 7 as it is.
    for (const QString &typed : {u"7x"_s, u""_s, u"-"_s}) {
        line->selectAll();
        line->del();
        // insert() passes a validator of the field as typing does; setText() would go round it.
        line->insert(typed);
        EXPECT_EQ(dialog.GetParams()[u"sl_color"_s], 7) << typed.toStdString();
    }
    line->selectAll();
    line->insert(u"-3"_s);
    EXPECT_EQ(dialog.GetParams()[u"sl_color"_s], -3);
}

TEST_F(FilterDlg, APictureThatIsGoneIsToldAndNotExchanged)
{
    // A path in the temporary folder where no file is ever made.
    const QString gone = folder.filePath(u"gone.kvc"_s);
    for (const FilterType type :
         {FilterType::Tex, FilterType::SoftFrame, FilterType::Pict, FilterType::ComClr, FilterType::PhtFrm}) {
        QVariantMap values = DefaultValues(KindOf(type));
        values[PictureKeyOf(type)] = gone;
        CFilterDlg dialog({type, values, Plain(), {}});
        const MessageAnswers messages;
        dialog.accept();
        EXPECT_EQ(messages.texts.size(), 1) << int(type);
        // A new QDialog has this result already, so it shows that accept() returned early and did
        // not close.
        EXPECT_EQ(dialog.result(), QDialog::Rejected) << "stays open";
        // The missing path stays in the values, so neither an empty name nor another picture takes
        // its place.
        EXPECT_EQ(dialog.GetParams()[PictureKeyOf(type)], gone);
    }
}

TEST_F(FilterDlg, PresetsOfFramesFitPicturesOfAnySize)
{
    const QString section = PresetFile::SectionOf(u"左"_s);
    QVariantMap values{{u"style_type"_s, 1},        {u"style_name"_s, u"円.kvc"_s}, {u"ck_SizeAspect"_s, 1},
                       {u"ed_SizePositionX"_s, 60}, {u"ed_SizePositionY"_s, 40},    {u"ed_SizeImageW"_s, 300},
                       {u"ed_SizeImageH"_s, 500}};
    FilterRequest request{FilterType::PhtFrm, values, Plain(), {}}; // of 600 × 400 pixels
    PresetFile file(KindOf(FilterType::PhtFrm));
    // Stored from the small picture of 600 by 400 and loaded below for one ten times as large.
    ASSERT_TRUE(file.Store(section, CFilterDlg(request).GetParams()));
    request.values = PresetFile(KindOf(FilterType::PhtFrm)).Load(section);
    request.picture.pixels = {6000, 4000};
    values = CFilterDlg(request).GetParams();
    // A position of 60 in 600 pixels is a tenth, which is 600 in 6000; likewise 40 in 400 becomes
    // 400 in 4000. The size of 300 stays, as it does not count pixels.
    EXPECT_EQ(values[u"ed_SizePositionX"_s], 600);
    EXPECT_EQ(values[u"ed_SizePositionY"_s], 400);
    EXPECT_EQ(values[u"ed_SizeImageW"_s], 300);
    EXPECT_EQ(values[u"ck_SizeAspect"_s], 1);
}

TEST_F(FilterDlg, PresetsStayAndAFolderThatCannotBeWrittenLosesNothing)
{
    const FilterKind &kind = KindOf(FilterType::Sepia);
    const auto with = [](int color) { return QVariantMap{{u"sl_color"_s, color}}; };
    {
        PresetFile file(kind);
        ASSERT_TRUE(file.Store(PresetFile::SectionOf(u"褐色"_s), with(7)));
        ASSERT_TRUE(file.Store(PresetFile::SectionOf(u"abc"_s), with(-3)));
        // Stored without SectionOf, so the bare name makes it a preset that the user may not
        // change.
        ASSERT_TRUE(file.Store(u"店の標準"_s, with(4))); // as a file that a shop hands out has it
        ASSERT_TRUE(file.SetFirst(PresetFile::SectionOf(u"褐色"_s)));
    }
    PresetFile again(kind);
    QStringList titles;
    for (const PresetFile::Preset &preset : again.GetPresets())
        titles += preset.title;
    // The first two entries, the default and the last values, are there without being stored.
    EXPECT_EQ(titles.mid(2), QStringList({u"店の標準"_s, u"褐色"_s, u"abc"_s}));
    EXPECT_TRUE(again.IsProtected(u"店の標準"_s));
    EXPECT_EQ(again.Load(again.GetFirst())[u"sl_color"_s], 7);
    // Names are compared without regard to case: abc is there, so ABC is taken.
    EXPECT_TRUE(again.IsNameInUse(u"ABC"_s));
    EXPECT_FALSE(PresetFile::IsValidName(u"a[b"_s));
    ASSERT_TRUE(again.Remove(PresetFile::SectionOf(u"abc"_s)));
    EXPECT_EQ(again.GetFirst(), PresetFile::SectionOf(u"褐色"_s)) << "another one was deleted";
    ASSERT_TRUE(again.Rename(PresetFile::SectionOf(u"褐色"_s), PresetFile::SectionOf(u"茶"_s), with(8)));
    // The preset that was first stays first under its new name, and the values given to Rename
    // have replaced the old 7.
    EXPECT_EQ(PresetFile(kind).Load(PresetFile(kind).GetFirst())[u"sl_color"_s], 8);

    // A file stands where the folder should be: nothing can be written, whoever runs this.
    RemoveFolder(folder.filePath(u"presets"_s));
    // The folder had to go first, as a file cannot be made under the name of a folder.
    QFile block(folder.filePath(u"presets"_s));
    ASSERT_TRUE(block.open(QIODevice::WriteOnly));
    PresetFile locked(kind);
    const Result<> stored = locked.Store(PresetFile::SectionOf(u"x"_s), with(1));
    ASSERT_FALSE(stored);
    EXPECT_TRUE(stored.error().text.startsWith(u"設定を保存できません。"_s));
    // The failed preset is not listed either; only the two fixed entries remain.
    EXPECT_EQ(locked.GetPresets().size(), 2);
    FilterRequest request{kind.type, with(5), Plain(), {}};
    CFilterDlg dialog(request);
    dialog.accept();
    // accept() tries to store the last values and fails here, yet the user's choice must still
    // count.
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.GetParams()[u"sl_color"_s], 5);
}

} // namespace
