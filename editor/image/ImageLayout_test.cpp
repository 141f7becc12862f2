/*
 * Links two white pictures of known size to a page and runs the layout on them through each of its
 * four results. The fixture owns the folder and the board, so the files last as long as the links
 * to them. The steps build on each other: the refused run must leave the plans untouched for the
 * next one, and the run that never fits stands last because it leaves the plans smaller.
 */
#include "editor/document/MultiDoc.h"
#include "editor/image/DrawImage.h"
#include "editor/image/ImageLayout.h"
#include "imaging/Picture.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct ImageLayout : testing::Test
{
    QTemporaryDir folder;
    CMultiDoc board;
    CDrawDoc *page = nullptr;

    ImageLayout()
    {
        board.OnNewDocument();
        page = board.GetFirstShownPage();
    }
    CDrawImage *Plan(QPoint at, QSize pixels)
    {
        // The number of objects so far names the file, so a second plan does not write over the
        // picture of the first.
        const QString path = folder.filePath(u"%1.png"_s.arg(page->GetObjects().size()));
        QImage image(pixels, QImage::Format_RGB32);
        image.fill(Qt::white);
        // Ten pixels make a millimetre: 800 by 600 pixels are 80 by 60 mm.
        EXPECT_TRUE(picture::save(image, path, {.perMetre = 10'000}));
        auto *plan = static_cast<CDrawImage *>(page->Add(std::make_unique<CDrawImage>(Rect(), page)));
        plan->SetScaleImage(true);
        EXPECT_TRUE(plan->PlacePictureFile(path, at, true));
        return plan;
    }
};

TEST_F(ImageLayout, PlansShrinkTogetherUntilTheyFitAndLieInTheMiddle)
{
    ImageLayoutSettings settings{ImageLayoutStyle::TwoFloors, 10, 10, 110, 60, 5, 0};
    CDrawImage *left = Plan({2000, 0}, {800, 600}), *right = Plan({2500, 300}, {700, 500});
    const double scale = left->GetScaleDenominator();
    settings.style = ImageLayoutStyle::Elevations;
    EXPECT_EQ(RunImageLayout(settings, *page), ImageLayoutResult::WrongCount);
    EXPECT_EQ(left->GetScaleDenominator(), scale);

    // Side by side the plans need 80 + 5 + 70 = 155 mm, and the area is 100 mm wide, so their
    // scale has to change.
    settings.style = ImageLayoutStyle::TwoFloors;
    ASSERT_EQ(RunImageLayout(settings, *page), ImageLayoutResult::Done);
    const Rect a = left->GetPositionRef(), b = right->GetPositionRef(), all = a | b;
    EXPECT_GT(left->GetScaleDenominator(), scale);
    EXPECT_EQ(left->GetScaleDenominator(), right->GetScaleDenominator());
    EXPECT_EQ(b.left - a.right, 50) << "the gap is in millimetres";
    EXPECT_EQ(left->GetAnchorPoint().y(), right->GetAnchorPoint().y());
    // The area runs from 100 to 1100 in units of 0.1 mm. Whole places allow the two margins to
    // differ by one.
    EXPECT_NEAR(all.left - 100, 1100 - all.right, 1);
    EXPECT_NEAR(all.top - 100, 600 - all.bottom, 1);
    EXPECT_EQ(RunImageLayout(settings, *page), ImageLayoutResult::NothingToDo);

    settings.right = settings.left + 1; // the gap alone is wider
    EXPECT_EQ(RunImageLayout(settings, *page), ImageLayoutResult::NeverFits);
}

} // namespace
