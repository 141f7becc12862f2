/*
 * Pages are built in memory, drawn, and judged by picture size, size on paper or the colour of
 * single pixels, so no stored reference pictures are needed. Places are in 0.1 mm, and the
 * expected numbers follow from that unit and the resolution. Where a colour or size is tested,
 * outlines are mostly off so that they cannot blur the answer.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/PageRenderer.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/image/DrawImage.h"

#include <QPainter>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(PageRenderer, PagesHaveTheirSizeAtEveryResolution)
{
    CDrawDoc page;
    page.SetPaper({210, 297}, 1);
    // 210 mm / 25.4 × 150 dpi = 1240.2 and 297 mm gives 1753.9, each rounded to the nearest pixel.
    const Result<QImage> image = renderPage(page, 150);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->size(), QSize(1240, 1754));
    page.SetPaper({20, 2000}, 1);
    EXPECT_EQ(renderPage(page, 5000)->height(), 16384); // as large as a picture may be
}

TEST(PageRenderer, MasterPageLiesBehindAndHiddenObjectsStayAway)
{
    NewBoard board;
    CDrawDoc &master = *board.GetPage(0), &page = *board.GetPage(1);
    const auto add = [](CDrawDoc &to, const Rect &place, QColor color) {
        CDrawObj *box = AddTo<CDrawRect>(to, place);
        box->SetLineOn(false);
        box->SetFillColor(color);
        return box;
    };
    add(master, {0, 0, 2000, 2000}, Qt::red);
    add(page, {1000, 0, 3000, 2000}, Qt::blue);
    add(page, {3100, 0, 4000, 2000}, Qt::green)->SetPrintable(false);

    // At 25.4 dpi a pixel is 1 mm, or 10 units. Pixel (150, 100) is thus the point (1500, 1000),
    // which both boxes cover, and the page's blue has to win over the master's red.
    const QImage image = *renderPage(page, 25.4);
    EXPECT_EQ(image.pixelColor(50, 100), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(150, 100), QColor(Qt::blue));
    EXPECT_EQ(image.pixelColor(350, 100), QColor(Qt::white));
    EXPECT_EQ(renderPage(page, 25.4, DrawContext::Purpose::Screen)->pixelColor(350, 100), QColor(Qt::green));
}

TEST(PageRenderer, SmallPicturesOfTemplatesShowTheirEmptyFields)
{
    CDrawDoc page;
    CDrawObj *field = AddTo<CDrawImage>(page, {500, 500, 1500, 1500});
    // Without line and fill, only the marking of the empty field can leave a trace on the white.
    field->SetLineOn(false);
    field->SetFillOn(false);
    field->SetTemplateInfo({{u"a"_s, u"b"_s, u"4"_s, u"外観"_s}});
    ASSERT_TRUE(field->IsTemplatePlaceholder());
    const auto isEmpty = [&](DrawContext::Purpose purpose) {
        const QImage picture = *renderPageInto(page, {300, 300}, purpose);
        QImage white(picture.size(), picture.format());
        white.fill(Qt::white);
        return picture == white;
    };
    EXPECT_FALSE(isEmpty(DrawContext::Purpose::Thumbnail));
    EXPECT_TRUE(isEmpty(DrawContext::Purpose::Print));
}

TEST(PageRenderer, PreviewOfObjectsFillsThePicture)
{
    CDrawDoc page;
    CDrawRect box({1000, 1000, 1200, 1100}, nullptr);
    box.SetFillColor(Qt::red);
    // The box is 200 by 100 units. With its proportions kept it gets at most 75 of the 150 rows,
    // so row 10 stays white above it. It never joins the page, which must remain empty and
    // unmodified.
    const QImage image = *CreatePageBitmap(page, {&box}, {150, 150});
    EXPECT_EQ(image.pixelColor(75, 75), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(75, 10), QColor(Qt::white));
    EXPECT_TRUE(page.GetObjects().isEmpty());
    EXPECT_FALSE(page.IsModified());
}

TEST(PageRenderer, ObjectsBecomeVectorsInTheirSize)
{
    CDrawDoc page;
    CDrawObj *shape = AddTo<CDrawRect>(page, {500, 500, 900, 800});
    shape->SetLineOn(false);
    const Metafile drawing = RecordObjects(page, {shape});
    ASSERT_FALSE(drawing.isNull());
    EXPECT_NEAR(drawing.sizeMm().width(), 40, 0.5);
    EXPECT_NEAR(drawing.sizeMm().height(), 30, 0.5);
}

// Parts of a page are painted anew with numbers that are rounded otherwise.
TEST(PageRenderer, CentreLinesStayOnTheirPixels)
{
    NewBoard board;
    CDrawDoc &page = *board.GetPage(1);
    page.SetPaper({420, 297}, 1);
    BACKINFO plain = page.GetBackInfo();
    plain.grid.shown = false;
    page.SetBackInfo(plain);
    const auto screen = [&](double corner) {
        QImage image(900, 700, QImage::Format_RGB32);
        image.fill(Qt::gray);
        QPainter painter(&image);
        // The middle of the paper falls on x = 30 + 2100 × 0.2 = 450, or on 450.5 with the other
        // corner. There a shift of 1e-9 to either side is enough to tip a careless rounding.
        painter.setTransform(QTransform(0.2, 0, 0, 0.2, corner, corner));
        paintPage(painter, page);
        return image.copy(50, 50, 800, 500); // without the edges of the paper
    };
    for (const double corner : {30.0, 30.5})
        EXPECT_EQ(screen(corner - 1e-9), screen(corner + 1e-9)) << corner;
}
