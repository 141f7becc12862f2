/*
 * Checks the steps for whole folders on real files: copying plans, printing to PDF, saving bitmaps
 * and running a batch. Each test gets a fixture of its own, with a fresh temporary folder that
 * holds a good template, its linked picture and a broken board. The tests call the steps directly
 * or through the batch and then look at the files that were written or are absent.
 */
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/export/BatchWork.h"
#include "editor/image/DrawImage.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// plans/house.tmt with a linked picture beside it, and a file that only looks like a board.
class BatchWork : public testing::Test
{
protected:
    void SetUp() override
    {
        QDir(m_folder.path()).mkpath(u"plans/pictures"_s);
        QImage picture(40, 20, QImage::Format_RGB32);
        picture.fill(Qt::red);
        ASSERT_TRUE(picture.save(Path(u"plans/pictures/house.png"_s)));
        NewBoard board;
        auto image = std::make_unique<CDrawImage>(Rect(0, 0, 10, 10), board.GetPage(1));
        // The template must link to the picture by its path, since the tests move or delete that
        // file and look at what becomes of the link.
        ASSERT_TRUE(image->PlacePictureFile(Path(u"plans/pictures/house.png"_s), {}, true));
        board.GetPage(1)->Add(std::move(image));
        ASSERT_TRUE(board.SaveCopy(Path(u"plans/house.tmt"_s)));
        ASSERT_TRUE(WriteFile(Path(u"plans/broken.dmt"_s), "nothing"_ba));
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }
    QTemporaryDir m_folder;
};

} // namespace

TEST_F(BatchWork, PlansBringTheirPicturesAlong)
{
    const QString source = Path(u"plans"_s), destination = Path(u"customer"_s);
    const auto copy = [&](const QString &name) { return CopyPlanFile(Path(name), source, destination); };
    ASSERT_TRUE(copy(u"plans/pictures/house.png"_s));
    ASSERT_TRUE(copy(u"plans/house.tmt"_s));
    // The first copy has made customer/house.dmt, and an existing board is refused.
    EXPECT_FALSE(copy(u"plans/house.tmt"_s)) << "a plan that somebody worked on is never replaced";
    EXPECT_FALSE(copy(u"plans/broken.dmt"_s));
    EXPECT_FALSE(QFile::exists(Path(u"customer/broken.dmt"_s)));

    CMultiDoc plan;
    ASSERT_TRUE(plan.OnOpenDocument(Path(u"customer/house.dmt"_s)));
    // The link was saved with a path below plans; it must now lead to the copy below customer, or
    // the plan would depend on the source folder.
    EXPECT_EQ(plan.GetPage(1)->GetObjects().first()->GetWorkingFilePath(), Path(u"customer/pictures/house.png"_s));
}

TEST_F(BatchWork, WhatWasMissingOnPaperIsToldAfterwards)
{
    const QString picture = Path(u"plans/pictures/house.png"_s), board = Path(u"plans/house.tmt"_s);
    ASSERT_TRUE(QDir().mkpath(Path(u"out"_s)));
    // An empty answer means that nothing was missing, so a failure needs another text to be told
    // apart from it.
    EXPECT_EQ(PrintFile(board, Path(u"out"_s)).value_or(u"failed"_s), QString());
    QFile::remove(picture);
    const Result<QString> printed = PrintFile(board, Path(u"out"_s));
    ASSERT_TRUE(printed);
    EXPECT_TRUE(printed->contains(picture));
    // The first print took house.pdf, so the second one had to find a free name.
    EXPECT_TRUE(QFile::exists(Path(u"out/house_2.pdf"_s)));
    const BatchReport bitmaps = RunBatch(
        nullptr, {}, {board}, [&](const QString &path) { return SaveBitmap(path, Path(u"out/house.bmp"_s), {}); });
    EXPECT_EQ(bitmaps.done, 1);
    // value(0) gives an empty text for an empty list, so a lacking notice fails the test and does
    // not crash it.
    EXPECT_TRUE(bitmaps.notices.value(0).contains(picture));
}

TEST_F(BatchWork, BitmapsHaveTheChosenSize)
{
    const QString bitmap = Path(u"out/house.bmp"_s);
    struct Case
    {
        BitmapSize size;
        QSize pixels;
    };
    // 25 percent is 2.5 pixels for a millimetre, so a width of 1050 stands for 420 mm. The
    // thumbnail ignores the percentage.
    for (const Case &c : {Case{{25, false}, {1050, 743}}, {{25, true}, {320, 320}}}) {
        ASSERT_TRUE(SaveBitmap(Path(u"plans/house.tmt"_s), bitmap, c.size));
        EXPECT_EQ(QImage(bitmap).size(), c.pixels);
    }
    EXPECT_FALSE(SaveBitmap(Path(u"plans/broken.dmt"_s), Path(u"out/broken.bmp"_s), {}));
    EXPECT_FALSE(QFile::exists(Path(u"out/broken.bmp"_s)));
}

TEST_F(BatchWork, GoesOnAfterAFileThatFails)
{
    const QStringList files = FindBoards(m_folder.path(), {u".dmt"_s, u".tmt"_s}, true);
    // The broken board and the template; the picture has neither extension.
    ASSERT_EQ(files.size(), 2);
    const BatchReport report = RunBatch(nullptr, {}, files,
                                        [&](const QString &path) { return PrintFile(path, m_folder.path()); });
    EXPECT_EQ(report.done, 1);
    ASSERT_EQ(report.failed.size(), 1);
    EXPECT_TRUE(report.failed.first().startsWith(Path(u"plans/broken.dmt"_s)));
    // The size of an absent file is 0, so this also tells that the PDF was made.
    EXPECT_GT(QFileInfo(Path(u"house.pdf"_s)).size(), 1000);
}
