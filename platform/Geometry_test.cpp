#include "platform/Colors.h"
#include "platform/Geometry.h"
#include "platform/PaperTable.h"
#include "platform/Rect.h"
#include "platform/RoundedPathBuilder.h"

#include <gtest/gtest.h>

TEST(Geometry, DirectionsMeetTheRing)
{
    EXPECT_EQ(RingPointOfDirection({500, 0}), QPoint(500, -50));
    EXPECT_EQ(RingPointOfDirection({500, 501}), QPoint(500, 1050));
    EXPECT_EQ(RingPointOfDirection({500, 500}), QPoint(1050, 500));
}

TEST(Geometry, WildRectanglesStayWhereNumbersEnd)
{
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    constexpr Rect wild(least + 5, 0, most - 5, 10);
    static_assert(wild.width() == most);
    static_assert(wild.grown(20) == Rect(least, -20, most, 30));
    static_assert(Rect({most - 1, 0}, {10, 10}).translated(-10, least) ==
                  Rect(most - 11, least, most - 10, least + 10));
    EXPECT_EQ(wild.toRectF().width(), 2.0 * most - 9);
    EXPECT_EQ(Rect::fromRectF({-1e12, 0.5, 2e12, 1}), Rect(least, 1, most, 2));
    EXPECT_EQ(Rect::around({-0.5, 1e12, 1, 1}), Rect(-1, most, 1, most));
}

TEST(RoundedPathBuilder, RoundsCorners)
{
    struct Case
    {
        RoundedPathBuilder::Closing closing;
        double radius;
        int curves;
        QPointF start;
    };
    for (const auto &[closing, radius, curves, start] :
         {Case{RoundedPathBuilder::Open, 10, 2, {0, 0}}, Case{RoundedPathBuilder::Closed, 10, 2, {0, 0}},
          Case{RoundedPathBuilder::ClosedRounded, 10, 4, {90, 0}},
          Case{RoundedPathBuilder::ClosedRounded, 0, 0, {100, 0}}}) {
        RoundedPathBuilder builder(radius, closing);
        for (const QPointF p : {QPointF(0, 0), QPointF(100, 0), QPointF(100, 0), QPointF(100, 100), QPointF(0, 100)})
            builder.AddPoint(p);
        const QPainterPath path = builder.Build();
        int found = 0;
        for (int i = 0; i < path.elementCount(); ++i)
            found += path.elementAt(i).type == QPainterPath::CurveToElement;
        EXPECT_EQ(found, curves);
        EXPECT_EQ(QPointF(path.elementAt(0)), start);
        EXPECT_EQ(path.currentPosition() == start, closing != RoundedPathBuilder::Open);
    }
}

TEST(PaperTable, FindsPapersBySize)
{
    EXPECT_EQ(CPaperTable::GetBuiltInPaperId({4200, 2970}), 8);
    EXPECT_EQ(CPaperTable::IdOrBuiltIn({}, {2970, 2100}), 9);
    EXPECT_EQ(CPaperTable::IdOrBuiltIn({}, {1234, 2100}), 256);
    const QList<Paper> printer = {{QStringLiteral("Letter"), {2159, 2794}, 1},
                                  {QStringLiteral("ユーザ定義"), {100, 100}, 256}};
    EXPECT_EQ(CPaperTable::NameOfSize(printer, {2794, 2160}), printer[0].name);
    EXPECT_EQ(CPaperTable::NameOfSize(printer, {2100, 2970}), printer[1].name);
}

TEST(Colors, TheRetouchProgramReadsItsOwnText)
{
    EXPECT_EQ(retouch::ParseRGBText(retouch::FormatRGBText(QColor(16, 32, 48))), QColor(16, 32, 48));
    EXPECT_FALSE(retouch::ParseRGBText(QStringLiteral("16,32,48")).isValid());
}
