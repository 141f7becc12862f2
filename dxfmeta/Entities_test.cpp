/*
 * Draws single kinds of entities and looks for their ink in the painted image. Most tests hand
 * check() a list of sheets with places that must have ink and places that must be blank. Texts are
 * instead measured as a whole by inkOf(), since the exact place of their strokes depends on the
 * font. Coordinates are mm from below left, and unless a header says otherwise they are also the
 * units of the drawing.
 */
#include "dxfmeta/DxfFixture.h"
#include "platform/Cp932.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// Each kind of entity on a paper of 100 × 100 mm: places where it draws, and places that it leaves alone.

namespace {

struct Sheet
{
    const char *name;
    QByteArray entities;
    QList<QPointF> inked, blank;
};

// The entities of each sheet replace those in "parts"; its tables, blocks and header serve all
// sheets of the call.
void check(const std::vector<Sheet> &sheets, const DxfParts &parts = {})
{
    for (const Sheet &sheet : sheets) {
        DxfParts all = parts;
        all.entities = sheet.entities;
        const QImage image = painted(dxf(all));
        // inkAt searches 0.2 mm around a place. Inked places may be off by that much, and blank
        // ones must keep further away from any line.
        for (const QPointF &at : sheet.inked)
            EXPECT_NE(inkAt(image, at.x(), at.y()), Qt::white) << sheet.name << ' ' << at.x() << ' ' << at.y();
        for (const QPointF &at : sheet.blank)
            EXPECT_EQ(inkAt(image, at.x(), at.y()), Qt::white) << sheet.name << ' ' << at.x() << ' ' << at.y();
    }
}

// Where a drawing has ink, in mm from below left.
QRectF inkOf(const QImage &image)
{
    // A null rectangle united with another gives the other, so the first dark pixel starts the
    // box. Without ink its width and height stay 0.
    QRect box;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (qGray(image.pixel(x, y)) < 200)
                box |= QRect(x, y, 1, 1);
        }
    }
    const double mm = 1.0 / pixelsPerMm;
    // The result counts upwards, so its top() is the lower edge of the ink and its bottom() the
    // upper one. With 1000 rows and ink in rows 400 to 499 it reaches from (1000 - 1 - 499) / 10 =
    // 50 to 60 mm.
    return {box.left() * mm, (image.height() - 1 - box.bottom()) * mm, box.width() * mm, box.height() * mm};
}

} // namespace

TEST(DxfEntities, LinesAndCurvesLieWhereTheyShould)
{
    // A point of a circle of radius 20 at 45 degrees lies 14.14 from its centre in x and in y.
    const double diagonal = 20 * M_SQRT1_2;
    // An extrusion of -1 mirrors x, so the circle at -50 appears at 50. The ellipse has the half
    // axis (30, 30) and, at the ratio 0.5, (-15, 15); half a turn leads from (80, 80) through (35,
    // 65) and leaves out (65, 35). A bulge of 1 is a half circle to the left of travel's reverse
    // side: from (10, 50) to (50, 50) it passes below, through (30, 30), and -1 passes above. The
    // third and fourth corners of a SOLID are swapped; joined in file order they would leave (21,
    // 50) blank.
    check({
        {"arc over 0 degrees",
         "0 ARC|8 0|10 50|20 50|40 20|50 270|51 90",
         {{70, 50}, {50 + diagonal, 50 - diagonal}},
         {{30, 50}}},
        {"groups in another order", "0 ARC|51 90|50 270|40 20|20 50|10 50|8 0", {{70, 50}}, {{30, 50}}},
        {"seen from below", "0 CIRCLE|8 0|10 -50|20 50|40 20|210 0|220 0|230 -1", {{30, 50}, {70, 50}}, {{50, 50}}},
        {"part of a slanted ellipse",
         "0 ELLIPSE|8 0|10 50|20 50|11 30|21 30|40 0.5|41 0|42 3.14159265",
         {{80, 80}, {35, 65}},
         {{65, 35}}},
        {"bulges to both sides",
         "0 LWPOLYLINE|8 0|90 3|70 0|10 10|20 50|42 1|10 50|20 50|42 -1|10 90|20 50",
         {{30, 30}, {70, 70}},
         {{30, 70}, {70, 30}, {30, 50}}},
        {"closed with a bulge",
         "0 POLYLINE|8 0|70 1|0 VERTEX|8 0|10 30|20 30|0 VERTEX|8 0|10 70|20 30|42 1|0 SEQEND",
         {{50, 30}, {50, 50}},
         {{50, 10}}},
        {"wide line",
         "0 LWPOLYLINE|8 0|90 2|70 0|43 10|10 20|20 50|10 80|20 50",
         {{50, 54}, {50, 46}},
         {{50, 56}, {18, 50}}},
        {"spline of two pieces",
         "0 SPLINE|8 0|71 3|72 9|73 5|40 0|40 0|40 0|40 0|40 0.5|40 1|40 1|40 1|40 1"
         "|10 10|20 10|10 10|20 50|10 50|20 50|10 90|20 50|10 90|20 90",
         {{10, 10}, {50, 50}, {90, 90}},
         {{10, 50}}},
        {"points to pass",
         "0 SPLINE|8 0|71 3|74 3|11 10|21 10|11 50|21 60|11 90|21 10",
         {{10, 10}, {50, 60}, {90, 10}},
         {{30, 35}}},
        {"corners crosswise",
         "0 SOLID|8 0|10 20|20 20|11 80|21 20|12 20|22 80|13 80|23 80",
         {{50, 50}, {21, 50}, {79, 50}},
         {{10, 50}}},
    });
}

TEST(DxfEntities, PointsAreMarksOfTheirOwnSize)
{
    // Ends in the code of $PDMODE, so each use appends its own number.
    const QByteArray size = "|9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 100|20 100|9 $PDSIZE|40 10|9 $PDMODE|70 ";
    const QByteArray point = "0 POINT|8 0|10 50|20 50";
    check({{"a dot", point, {{50, 50}}, {{55, 50}}}}, {.header = size + '0'});
    // inkAt would accept a very pale dot, so the pixel in the middle itself has to be dark.
    const QImage dot = painted(dxf({.entities = point, .header = size + '0'}));
    EXPECT_LT(qGray(dot.pixel(dot.width() / 2, dot.height() / 2)), 128) << "seen on paper";
    check({{"nothing", point, {}, {{50, 50}}}}, {.header = size + '1'});
    // 34 is 32 for the circle plus 2 for the plus sign. The circle passes 10 mm from the point,
    // and (54, 54) lies between the arms.
    check({{"a plus in a circle", point, {{45, 50}, {50, 60}, {50 + 10 * M_SQRT1_2, 50 + 10 * M_SQRT1_2}}, {{54, 54}}}},
          {.header = size + "34"});
}

TEST(DxfEntities, HatchingFillsItsBoundariesOnly)
{
    const auto square = [](int from, int to) {
        const QByteArray a = QByteArray::number(from), b = QByteArray::number(to);
        return "92 2|72 0|73 1|93 4|10 " + a + "|20 " + a + "|10 " + b + "|20 " + a + "|10 " + b + "|20 " + b + "|10 " +
               a + "|20 " + b + "|97 0|";
    };
    const auto hatch = [&](const QByteArray &name, const QByteArray &paths, int style, const QByteArray &pattern = {}) {
        return "0 HATCH|8 0|10 0|20 0|30 0|2 " + name + "|70 " + (name == "SOLID" ? "1" : "0") + "|71 0|91 3|" + paths +
               "75 " + QByteArray::number(style) + "|76 1|" + pattern + "98 0";
    };
    const QByteArray nested = square(10, 90) + square(20, 80) + square(40, 60);
    // The third line of each has an edge of an arc that runs clockwise, and one that is written backwards.
    const QByteArray edges = "92 1|93 3|72 1|10 20|20 50|11 80|21 50|72 2|10 50|20 50|40 30|50 180|51 360|73 0|97 0|";
    // In style 0 a place is filled if an odd number of squares surrounds it: one at (15, 15), two
    // at (30, 30), three at (50, 50). The arc with 73 0 counts its angles clockwise, so 180 to 360
    // is the upper half. Pattern lines start at y = 5 and repeat every 10, with dashes at x = 10
    // to 15, 20 to 25 and so on: (12, 15) is on one, (17, 15) in a gap, (12, 20) between lines.
    // (32, 35) would be on a dash but lies in the unfilled ring.
    check({
        {"every second", hatch("SOLID", nested, 0), {{15, 15}, {50, 50}}, {{30, 30}}},
        {"outermost", hatch("SOLID", nested, 1), {{15, 15}}, {{30, 30}, {50, 50}}},
        {"everything", hatch("SOLID", nested, 2), {{15, 15}, {30, 30}, {50, 50}}, {{5, 5}}},
        {"edges", hatch("SOLID", edges, 0), {{50, 70}}, {{50, 30}}},
        // Lines every 10 mm from the drawing's own corner, with dashes of 5 mm.
        {"pattern",
         hatch("LINE", nested, 0, "52 0|41 1|77 0|78 1|53 0|43 0|44 5|45 0|46 10|79 2|49 5|49 -5|"),
         {{12, 15}, {82, 85}, {42, 55}},
         {{17, 15}, {12, 20}, {32, 35}}},
    });
}

TEST(DxfEntities, TextsStandAtTheirPoints)
{
    struct Case
    {
        const char *name;
        QByteArray text;
        QPointF least, most; // of the room of the ink
    };
    // The bar at the end lets the cases append groups. With 72 or 73 the second point, 11 and 21,
    // places the text: centred on x = 40 it reaches from 28 to 52. "Fitted" stretches it from 50
    // to 90, where it would otherwise end near 73.
    const QByteArray text = "0 TEXT|8 0|40 10|1 HHHH|10 50|20 50|";
    for (const auto &[name, entity, least, most] : {
             Case{"left", text, {50, 50}, {73, 58.5}},
             Case{"second point counts", text + "72 1|11 40|21 30", {28, 30}, {52, 38.5}},
             Case{"right and top", text + "72 2|73 3|11 90|21 90", {66, 81}, {90, 90.5}},
             Case{"fitted", text + "72 5|11 90|21 50", {50, 50}, {90, 58.5}},
             Case{"turned", text + "50 90", {41.5, 50}, {50, 73}},
             Case{"upside down", text + "71 4", {50, 41.5}, {73, 50}},
             Case{"two paragraphs, upwards",
                  "0 MTEXT|8 0|40 10|71 7|1 HH\\PHH|10 50|20 50|11 0|21 1",
                  {20, 50},
                  {50, 62}},
             Case{"paragraph with its own alignment",
                  "0 MTEXT|8 0|40 10|41 80|71 1|1 \\pxqr;HHHH|10 10|20 60",
                  {67, 50},
                  {90, 60}},
         }) {
        const QRectF ink = inkOf(painted(dxf({entity})));
        EXPECT_GE(ink.left(), least.x() - 1) << name;
        EXPECT_GE(ink.top(), least.y() - 1) << name;
        EXPECT_LE(ink.right(), most.x() + 1) << name;
        EXPECT_LE(ink.bottom(), most.y() + 1) << name;
        // The bounds above would also accept a text that is much too small. For "left" this asks
        // for more than 0.7 × (23 + 8.5) = 22 mm of width and height together.
        EXPECT_GT(ink.width() + ink.height(), 0.7 * (most.x() - least.x() + most.y() - least.y())) << name;
    }
}

TEST(DxfEntities, FractionsHaveRoomAboveTheNextLine)
{
    const QImage image = painted(dxf({"0 MTEXT|8 0|40 10|71 1|10 10|20 90|1 \\SH/H;\\PH"}));
    int bands = 0;
    for (int y = 1; y < image.height(); ++y) {
        // The cast relies on painted() making images of 32 bits per pixel.
        const auto hasInk = [&](int row) {
            const auto *pixels = reinterpret_cast<const QRgb *>(image.constScanLine(row));
            return std::any_of(pixels, pixels + image.width(), [](QRgb pixel) { return qGray(pixel) < 128; });
        };
        // Counts the rows where ink begins below a blank one. If the fraction touched the next
        // line, two bands would merge and the count would fall short.
        bands += hasInk(y) && !hasInk(y - 1);
    }
    EXPECT_EQ(bands, 4) << "two halves, the line between them, and the next letter";
}

TEST(DxfEntities, VerticalTextsStandUpright)
{
    // The @ before a font name asks for characters lying on their side. The text is turned by 270
    // degrees, which sets them upright again. PLAIN is not in the table and has no such font.
    const QByteArray styles = "0 TABLE|2 STYLE|0 STYLE|2 V|70 0|3 @msgothic.ttc|0 ENDTAB";
    const QByteArray text = Cp932::encode(u"一"_s); // one stroke from left to right
    const auto ink = [&](const QByteArray &style) {
        return inkOf(painted(dxf({"0 TEXT|8 0|7 " + style + "|10 50|20 80|40 20|50 270|1 " + text, styles})));
    };
    // Upright, the single stroke is wide and flat; in the plain style it is turned with the text
    // and stands on end.
    EXPECT_GT(ink("V").width(), 3 * ink("V").height());
    EXPECT_LT(3 * ink("PLAIN").width(), ink("PLAIN").height());
    EXPECT_NEAR(ink("V").center().x(), ink("PLAIN").center().x(), 2);
}

TEST(DxfEntities, JapaneseTextsAreTheSameInEveryEncoding)
{
    // "表" ends with a backslash in code page 932.
    const QString text = u"表ソ能"_s;
    const auto drawing = [&](const QByteArray &version, const QByteArray &value) {
        return dxf({.entities = "0 TEXT|8 0|10 10|20 10|40 10|1 " + value,
                    .header = "9 $ACADVER|1 " + version + "|9 $DWGCODEPAGE|3 ANSI_932"});
    };
    const QByteArray expected = DxfDrawing::fromBytes(drawing("AC1032", text.toUtf8()))->draw()->emf();
    // Three characters of two bytes each in UTF-16: the metafile keeps the text as characters, and
    // in one piece.
    EXPECT_TRUE(expected.contains(QByteArray(reinterpret_cast<const char *>(text.utf16()), 6)));
    EXPECT_EQ(DxfDrawing::fromBytes(drawing("AC1009", Cp932::encode(text)))->draw()->emf(), expected);
    // \U+ gives a Unicode value, \M+1 a character of code page 932. Its 835C also ends in 5C, the
    // backslash, which must not start another code.
    EXPECT_EQ(DxfDrawing::fromBytes(drawing("AC1015", "\\U+8868\\M+1835C\\U+80FD"))->draw()->emf(), expected);
    EXPECT_EQ(DxfDrawing::fromBytes(drawing("AC1009", text.toUtf8()))->draw()->emf(), expected)
        << "some programs mix them up";
}

TEST(DxfEntities, LeadersEndInTheArrowOfTheirStyle)
{
    // DOT names its arrow by the handle 1F, which is group 330 of the block below. PLAIN names
    // none and gets the filled arrow.
    const QByteArray styles =
        "0 TABLE|2 DIMSTYLE|0 DIMSTYLE|2 DOT|41 10|40 1|341 1F|77 1|0 DIMSTYLE|2 PLAIN|41 10|77 1|0 ENDTAB";
    const QByteArray blocks = "0 BLOCK|330 1F|2 _Dot|70 0|10 0|20 0|0 CIRCLE|8 0|10 0|20 0|40 0.5|0 ENDBLK";
    const QByteArray line = "|71 1|72 0|73 0|41 20|76 2|10 20|20 50|10 60|20 50";
    // The circle of radius 0.5 grows with the arrow size 10 to radius 5 around the tip at (20,
    // 50), so it passes (20, 55) and (15, 50). The line runs on beyond its last point at 60, under
    // the text of width 20, which is why (75, 50) has ink and (85, 50) has none. In the last case
    // the extended data set the size, group 41, to 30: (46, 53) is 26 mm behind the tip, where an
    // arrow of 10 has long ended.
    check({{"a block", "0 LEADER|8 0|3 DOT" + line, {{20, 55}, {15, 50}, {40, 50}, {75, 50}}, {{85, 50}, {24, 51}}},
           {"the plain arrow", "0 LEADER|8 0|3 PLAIN" + line, {{28, 51}, {28, 49}}, {{20, 55}, {35, 52}}},
           {"curved",
            "0 LEADER|8 0|3 PLAIN|71 0|72 1|73 0|41 20|76 3|10 10|20 10|10 50|20 60|10 90|20 10",
            {{10, 10}, {50, 60}, {90, 10}},
            {{30, 35}, {95, 10}}},
           {"changed in place",
            "0 LEADER|8 0|3 PLAIN" + line + "|1001 ACAD|1000 DSTYLE|1002 {|1070 41|1040 30|1002 }",
            {{46, 53}},
            {}}},
          {.tables = styles, .blocks = blocks});
}

TEST(DxfEntities, ToleranceFramesHaveACellForEachPart)
{
    const QByteArray style = "0 TABLE|2 DIMSTYLE|0 DIMSTYLE|2 S|140 5|40 1|0 ENDTAB";
    // Ten high: position sign, 12.5 wide, then one letter; below it a single sign.
    const QByteArray frame = "0 TOLERANCE|8 0|3 S|10 10|20 50|1 {\\Fgdt;j}%%vA%%v^J{\\Fgdt;u}";
    // The insertion point is at the left edge, halfway up the first row, which reaches from y = 45
    // to 55; the second reaches from 35 to 45. The first cell ends at 10 + 12.5 = 22.5, and its
    // sign is centred at 16.25.
    check({{"two rows",
            frame,
            {{10, 50}, {22.5, 46}, {16.25, 50}, {30.5, 50}, {10, 40}, {25, 37}, {17, 40}},
            {{35, 50}, {28, 41}}}},
          {.tables = style});
}

TEST(DxfEntities, DimensionsDrawTheirBlocks)
{
    const QByteArray block =
        "0 BLOCK|2 *D1|70 1|10 0|20 0|0 LINE|8 0|62 0|10 10|20 50|11 90|21 50|0 POINT|8 Defpoints|10 50|20 20|0 ENDBLK";
    const QByteArray layer = "0 TABLE|2 LAYER|0 LAYER|2 DEFPOINTS|70 0|62 7|0 ENDTAB";
    const QImage image = painted(dxf({"0 DIMENSION|8 0|62 1|2 *D1|10 90|20 50|70 0", layer, block}));
    // The line in the block has colour 0 and takes the red of the dimension.
    EXPECT_EQ(inkAt(image, 50, 50), Qt::red);
    // The point is left out although the table has its layer switched on, and under a name in
    // other case.
    EXPECT_EQ(inkAt(image, 50, 20), Qt::white) << "what it measures is no part of the picture";
}

TEST(DxfEntities, DimensionsWithoutABlockAreDrawnFromTheirNumbers)
{
    const QByteArray header = "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 100|20 100|9 $DIMASZ|40 6|9 $DIMTXT|40 5";
    // Between each number's line and what it measures there is a gap.
    check(
        {
            {"linear",
             "0 DIMENSION|8 0|70 0|10 80|20 60|13 20|23 20|14 80|24 30|50 0",
             {{20, 40}, {80, 45}, {50, 60}, {24, 60.5}, {49, 64}},
             {{50, 25}, {20, 20}}},
            {"aligned", "0 DIMENSION|8 0|70 33|10 20|20 50|13 30|23 40|14 60|24 70", {{35, 65}, {23, 53}}, {{50, 70}}},
            {"radius",
             "0 DIMENSION|8 0|70 4|10 20|20 20|15 80|25 20|11 50|21 90|1 <> x",
             {{50, 20}, {76, 20.5}, {44, 90}},
             {{24, 20.8}}},
            {"angle of two lines",
             "0 DIMENSION|8 0|70 2|13 20|23 20|14 80|24 20|15 20|25 20|10 20|20 80|16 48.2843|26 48.2843|11 10|21 90",
             {{20 + 40 * M_SQRT1_2, 20 + 40 * M_SQRT1_2}, {59.5, 24}},
             {{20, 70}, {70, 20}}},
        },
        {.header = header});
}

TEST(DxfEntities, OtherProgramsLeadersWallsAndTables)
{
    // The leader goes from (10, 10) to (50, 50) and on for a landing of 8 mm, ending at 58 before
    // the text at 60. The wall has two lines, 5 mm to either side of its points, and nothing
    // between them. The table's block has a line to the right, but its direction (0, 1) turns it
    // upwards: from (20, 80) it passes (20, 90) and not (30, 80).
    check(
        {
            {"leader with its own text",
             "0 MULTILEADER|8 0|300 CONTEXT_DATA{|40 1|10 60|20 50|41 10|140 10|290 1|304 HHHH|12 60|22 60|13 1|23 "
             "0|43 0|171 1"
             "|302 LEADER{|10 50|20 50|11 1|21 0|40 8|304 LEADER_LINE{|10 10|20 10|305 }|303 }|301 }|41 99|10 99",
             {{30, 30}, {54, 50}, {16, 17}, {62, 55}},
             {{61, 50}, {10, 30}}},
            {"wall",
             "0 MLINE|8 0|71 1|72 2|73 2|10 10|20 50|11 10|21 50|12 1|22 0|13 0|23 1|74 2|41 5|41 0|75 0|74 2|41 -5|41 "
             "0|75 0"
             "|11 90|21 50|12 1|22 0|13 0|23 1|74 2|41 5|41 0|75 0|74 2|41 -5|41 0|75 0",
             {{50, 55}, {50, 45}},
             {{50, 50}}},
            {"table", "0 ACAD_TABLE|8 0|2 *T1|10 20|20 80|11 0|21 1|41 3|42 3", {{20, 90}}, {{30, 80}}},
        },
        {.blocks = "0 BLOCK|2 *T1|10 0|20 0|0 LINE|8 0|10 0|20 0|11 20|21 0|0 ENDBLK"});
}
