#include "platform/Colors.h"
#include "platform/Geometry.h"
#include "platform/PaperTable.h"
#include "platform/RoundedPathBuilder.h"

#include <gtest/gtest.h>

TEST(Geometry, AnglesAndRotation)
{
    EXPECT_DOUBLE_EQ(AngleOfLine({0, 0}, {10, -10}), 45);
    EXPECT_DOUBLE_EQ(AngleOfLine({0, 0}, {0, 10}), 270);
    EXPECT_EQ(RotatePointAround({10, 0}, 90, {0, 0}), QPoint(0, 10));
    EXPECT_EQ(RotatePointSinCos({-5, 0}, 0, 0.5, {0, 0}), QPoint(-3, 0)); // half goes away from zero
    EXPECT_EQ(GetRotatedRectBounds({0, 0, 100, 20}, 90, {0, 0}), Rect(-20, 0, 0, 100));
    EXPECT_TRUE(PtInRotatedRect({0, 0, 100, 20}, 90, {50, 55}));
    EXPECT_FALSE(PtInRotatedRect({0, 0, 100, 20}, 90, {95, 10}));
    EXPECT_EQ(RingPointOfDirection({500, 0}), QPoint(500, -50));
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

TEST(Geometry, PointsAndLines)
{
    EXPECT_EQ(ProjectPointOnLine({0, 0}, {10, 0}, {4, 7}), QPoint(4, 0));
    EXPECT_FALSE(ProjectPointOnLine({1, 1}, {1, 1}, {4, 7}));
    EXPECT_TRUE(IsPointNearSegment({0, 0}, {100, 0}, {50, 5}, 5));
    EXPECT_FALSE(IsPointNearSegment({0, 0}, {100, 0}, {50, 6}, 5));
    EXPECT_FALSE(IsPointNearSegment({0, 0}, {100, 0}, {110, 0}, 5));
    EXPECT_TRUE(SegmentsIntersect({0, 0}, {10, 10}, {0, 10}, {10, 0}));
    EXPECT_TRUE(SegmentsIntersect({0, 0}, {10, 0}, {10, 0}, {10, 9}));
    EXPECT_FALSE(SegmentsIntersect({0, 0}, {10, 0}, {0, 1}, {10, 1}));
    EXPECT_EQ(FitRectToAspect({0, 0, 100, 50}, {1, 1}), Rect(0, 0, 50, 50));
    EXPECT_EQ(FitRectToAspect({0, 0, 100, 50}, {1, 1}, true), Rect(0, 0, 100, 100));
    EXPECT_EQ(PerpendicularOffsetPoint({0, 0}, {20, 0}, 5, true), QPoint(10, -5));
}

TEST(Geometry, ThinOutlinesCanStillBeClicked)
{
    QPainterPath line;
    line.lineTo(100, 0);
    const QPainterPath region = BuildPathDiagramRegion(line, 0.1);
    EXPECT_TRUE(region.contains(QPointF(50, 1.9)));
    EXPECT_FALSE(region.contains(QPointF(50, 2.1)));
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
    EXPECT_EQ(CPaperTable::GetBuiltInPaperSize(7), QSize(-1, -1));
    const QList<Paper> printer = {{QStringLiteral("Letter"), {2159, 2794}, 1},
                                  {QStringLiteral("ユーザ定義"), {100, 100}, 256}};
    EXPECT_EQ(CPaperTable::NameOfSize(printer, {2794, 2160}), printer[0].name);
    EXPECT_EQ(CPaperTable::NameOfSize(printer, {2100, 2970}), printer[1].name);
}

TEST(Colors, HslComesBack)
{
    for (const QRgb color : {0xFF0000, 0xFFFF00, 0x00FFFF, 0xFF00FF, 0x808080, 0x336699, 0xFFFFFF}) {
        const Rgb rgb{qRed(color) / 255.f, qGreen(color) / 255.f, qBlue(color) / 255.f};
        const Rgb back = HslToRgb(RgbToHsl(rgb));
        EXPECT_NEAR(back.r, rgb.r, 0.2) << std::hex << color;
        EXPECT_NEAR(back.g, rgb.g, 0.2) << std::hex << color;
        EXPECT_NEAR(back.b, rgb.b, 0.2) << std::hex << color;
    }
    EXPECT_EQ(retouch::ParseRGBText(retouch::FormatRGBText(QColor(16, 32, 48))), QColor(16, 32, 48));
    EXPECT_FALSE(retouch::ParseRGBText(QStringLiteral("16,32,48")).isValid());
}
