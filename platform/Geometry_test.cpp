/*
 * Checks the ring projection, the rounding and saturation of rectangles, and the choice of paper
 * by name and size. Most cases sit on an edge: halves, the ends of the int range, or a page whose
 * name and size disagree.
 */
#include "platform/Geometry.h"
#include "platform/PaperTable.h"
#include "platform/Rect.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Geometry, DirectionsMeetTheRing)
{
    EXPECT_EQ(RingPointOfDirection({500, 0}), QPoint(500, -50));
    EXPECT_EQ(RingPointOfDirection({500, 501}), QPoint(500, 1050));
    // The center has no direction; its angle counts as 0, which is the right end of the ring.
    EXPECT_EQ(RingPointOfDirection({500, 500}), QPoint(1050, 500));
}

TEST(Geometry, RectanglesBetweenWholePlacesKeepTheirSizeWhereverTheyLie)
{
    for (const double trace : {0., 1e-12, -1e-12})
        for (const int at : {-4, -1, 0, 3})
            EXPECT_EQ(Rect::fromRectF({at + 0.5 - trace, 0.5 + trace, 2, 3}), Rect(at + 1, 1, at + 3, 4)) << at;
}

TEST(Geometry, WildRectanglesStayWhereNumbersEnd)
{
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    constexpr Rect wild(least + 5, 0, most - 5, 10);
    // The true width, 2 * most - 9, does not fit an int and stops at its end.
    static_assert(wild.width() == most);
    static_assert(wild.grown(20) == Rect(least, -20, most, 30));
    // The right edge is cut to most before the move, so a single column is left.
    static_assert(Rect({most - 1, 0}, {10, 10}).translated(-10, least) ==
                  Rect(most - 11, least, most - 10, least + 10));
    EXPECT_EQ(wild.toRectF().width(), 2.0 * most - 9);
    EXPECT_EQ(Rect::fromRectF({-1e12, 0.5, 2e12, 1}), Rect(least, 1, most, 2));
    EXPECT_EQ(Rect::around({-0.5, 1e12, 1, 1}), Rect(-1, most, 1, most));
}

TEST(PaperTable, APrintersPapersStandBeforeTheStandardOnesThatItLacksAndTheUsersOwn)
{
    const QList<Paper> papers = CPaperTable::WithStandard({{u"Letter"_s, {2159, 2794}, 1}, {u"A4"_s, {2100, 2970}, 9}});
    // Two papers of the printer, eight standard ones and the user's own, which is last at index
    // 10.
    ASSERT_EQ(papers.size(), 11);
    EXPECT_EQ(papers[3].name, u"A2 420.0 × 594.0 [mm]"_s);
    struct Case
    {
        QString name;
        QSize size;
        int found;
    };
    // Sizes match in either orientation and with small deviations: 2790 × 2160 finds Letter, 2159
    // × 2794. A size that contradicts the name wins over it, except under the user's own name.
    for (const Case &c : {Case{u"A4"_s, {2970, 2100}, 1}, Case{{}, {2790, 2160}, 0}, Case{u"A4"_s, {4200, 2970}, 4},
                          Case{u"A3"_s, {4000, 2250}, 10}, Case{u"ユーザ定義"_s, {2100, 2970}, 10}})
        EXPECT_EQ(CPaperTable::Find(papers, c.name, c.size), c.found) << c.name.toStdString();
}

TEST(PaperTable, NoPageIsCalledAfterAnotherSize)
{
    struct Case
    {
        QString name;
        QSize size;
        QString called;
    };
    for (const Case &c :
         {Case{u"A4"_s, {2970, 2100}, u"A4"_s}, Case{u"A4"_s, {4200, 2970}, u"A3 297.0 × 420.0 [mm]"_s},
          Case{u"A3"_s, {4000, 2250}, u"ユーザ定義"_s}, Case{u"ユーザ定義"_s, {4200, 2970}, u"ユーザ定義"_s},
          Case{u"JIS B4"_s, {2570, 3640}, u"JIS B4"_s}, Case{u"Letter"_s, {2159, 2794}, u"Letter"_s}})
        EXPECT_EQ(CPaperTable::NameFor(c.name, c.size), c.called);
}
