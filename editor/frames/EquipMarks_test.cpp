/*
 * Checks the numbering of the marks, their drawn look and the text form of their sizes. The
 * drawing tests paint marks into small images and compare pixels, so they need no reference
 * pictures.
 */
#include "editor/frames/EquipMarks.h"

#include <QImage>
#include <QPainter>

#include <gtest/gtest.h>
#include <map>

using namespace Qt::StringLiterals;

TEST(EquipMarks, HaveTheirNumbersAndNames)
{
    EXPECT_EQ(EquipMark::GetMarkCategoryCount(0), 18);
    EXPECT_EQ(EquipMark::GetMarkCategoryCount(1), 123);
    EXPECT_EQ(EquipMark::GetMarkCategoryCount(7), 0);
    // The pairs lie mostly at the ends of the blocks that the name list is joined from, so a name
    // too many or too few in a block shows up here. 672 is one past the last mark.
    const std::pair<int, QString> names[] = {
        {0, u"記号なし"_s},      {151, u"四角F"_s},        {152, u"英字記号(A)"_s},
        {203, u"英字記号(Z)"_s}, {204, u"数字記号(1)"_s},  {303, u"数字記号(50)"_s},
        {304, u"シーリング"_s},  {429, u"ダウンライト"_s}, {549, u"蛍光灯/誘導灯/その他(両矢印)"_s},
        {576, u"英字記号(a)"_s}, {653, u"英字記号(z)"_s},  {671, u"星(輪郭のみ)"_s},
        {672, QString()}};
    for (const auto &[mark, name] : names)
        EXPECT_EQ(EquipMark::GetMarkName(mark), name) << mark;
    EXPECT_TRUE(EquipMark::GetMarkSymbolSize(672).isEmpty());
}

TEST(EquipMarks, EachOfACategoryLooksDifferent)
{
    for (int category = 0; category < EquipMark::categoryCount; ++category) {
        // Maps the pixels of an image to the name of the first mark that produced them.
        std::map<QByteArray, QString> seen;
        for (int i = 0; i < EquipMark::GetMarkCategoryCount(category); ++i) {
            const int mark = EquipMark::GetMarkIndex(category, i);
            QImage image(96, 96, QImage::Format_RGB32);
            image.fill(Qt::white);
            QPainter painter(&image);
            EquipMark::DrawMarkSymbol(painter, EquipMark::FitIntoCell(mark, image.rect()), mark, Qt::red, 1);
            const QString name = EquipMark::GetMarkName(mark);
            // RGB32 takes four bytes for a pixel, so rows have no padding and equal pictures give
            // equal bytes.
            const auto [other, isNew] = seen.emplace(
                QByteArray(reinterpret_cast<const char *>(image.constBits()), image.sizeInBytes()), name);
            // Marks with the same name may look the same, since some lamp names, such as "ペンダント",
            // occur twice in a category.
            EXPECT_TRUE(isNew || other->second == name) << qPrintable(name) << " = " << qPrintable(other->second);
        }
    }
}

TEST(EquipMarks, LeaveTheirBoxOnlyForTheWhiteRim)
{
    for (int mark = 1; mark < EquipMark::count; ++mark) {
        QImage image(120, 120, QImage::Format_RGB32);
        image.fill(Qt::green);
        QPainter painter(&image);
        // The cell leaves 20 pixels free around it, where strokes that stray from the box can be
        // seen.
        const QRectF box = EquipMark::FitIntoCell(mark, QRectF(20, 20, 80, 80));
        EquipMark::DrawMarkSymbol(painter, box, mark, Qt::red, EquipMark::GetUsualLineWidth(box.size()), 0, 4);
        bool drawn = false;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                const QColor color = image.pixelColor(x, y);
                drawn |= color != Qt::green;
                // Pixels are judged by their centres, with 1.5 pixels of tolerance for smoothed
                // edges.
                const bool outside = !box.adjusted(-1.5, -1.5, 1.5, 1.5).contains(QPointF(x + 0.5, y + 0.5));
                // Green paper and the white rim both have a green value of 255, while red or black
                // ink lowers it. So the rim may leave the box, but ink may not.
                ASSERT_FALSE(outside && color.green() < 250) << mark << " at " << x << ", " << y;
            }
        }
        EXPECT_TRUE(drawn) << mark;
    }
}

TEST(EquipMarks, SizesAreKeptAsText)
{
    CMarkInfoTbl sizes;
    sizes.FromText(306, u"80,60,3"_s); // older: a tenth of the line width
    EXPECT_EQ(sizes.Find(306), (CMarkInfo{80, 60, 30}));
    sizes.FromText(306, u"80,60,3,1"_s);
    EXPECT_EQ(sizes.ToText(306), u"80,60,3,1"_s);
    // Too few parts, no numbers, and a width of zero: each must leave the earlier size as it was.
    for (const QString &broken : {u""_s, u"a,b,c"_s, u"0,60,3,1"_s})
        sizes.FromText(306, broken);
    EXPECT_EQ(sizes.Find(306), (CMarkInfo{80, 60, 3}));
    // This is the usual size of mark 306, so the entry vanishes and the table equals a new one.
    sizes.Set(306, {66, 66, 50});
    EXPECT_EQ(sizes, CMarkInfoTbl());
}
