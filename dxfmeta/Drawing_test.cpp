/*
 * Follows drawings from their bytes through DxfDrawing to a picture on paper. The tests put
 * together small group texts, have fromBytes read them, and look at numbers such as size, scale
 * and layers or at colours in the painted image. The first tests are about looks: layers, blocks,
 * attributes and order. Those in the middle are about paper, scale and units, and the last two
 * feed in what is no drawing or a damaged one.
 */
#include "dxfmeta/DxfFixture.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A negative colour switches a layer off, and bit 1 of group 70 freezes it: 5 is 4 + 1. Group 370
// holds a line width in hundredths of a mm, so 50 is 0.5 mm.
const QByteArray layers = "0 TABLE|2 LAYER"
                          "|0 LAYER|2 WALL|70 0|62 1|6 CONTINUOUS|370 50"
                          "|0 LAYER|2 OFF|70 0|62 -3|6 CONTINUOUS"
                          "|0 LAYER|2 FROZEN|70 5|62 3|6 CONTINUOUS"
                          "|0 LAYER|2 AXIS|70 0|62 5|6 DASHED|0 ENDTAB"
                          // Line types may stand behind the layers that use them.
                          "|0 TABLE|2 LTYPE|0 LTYPE|2 DASHED|73 2|49 10|49 -10|0 ENDTAB";

// The bar at the end lets several calls be joined with a plain +. Groups in "more" belong to the
// line and can override what its layer says.
QByteArray across(const QByteArray &layer, int y, const QByteArray &more = {})
{
    const QByteArray height = QByteArray::number(y);
    return "0 LINE|8 " + layer + "|10 0|20 " + height + "|11 100|21 " + height + (more.isEmpty() ? "" : '|' + more) +
           '|';
}

} // namespace

TEST(DxfDrawing, LayersDecideWhatIsDrawnAndHow)
{
    const QByteArray drawing = dxf({.entities = across("WALL", 10) + across("OFF", 20) + across("FROZEN", 30) +
                                                across("AXIS", 40) + across("wall", 50, "62 5") + across("NEW", 60),
                                    .tables = layers});
    const QImage all = painted(drawing);
    EXPECT_EQ(inkAt(all, 50, 10), Qt::red);
    // Looks at a single pixel 0.2 mm off the middle of the line. A width of 0.5 mm reaches 0.25 mm
    // to each side and covers it; a thin line would not.
    EXPECT_EQ(inkAt(all, 50, 10.2, 0), Qt::red) << "half a millimetre wide";
    EXPECT_EQ(inkAt(all, 50, 20), Qt::white);
    EXPECT_EQ(inkAt(all, 50, 30), Qt::white);
    // The dash runs from 0 to 10 mm and the gap from 10 to 20, so x = 5 has ink and x = 15 has
    // none.
    EXPECT_EQ(inkAt(all, 5, 40), Qt::blue);
    EXPECT_EQ(inkAt(all, 15, 40), Qt::white) << "a gap";
    // The colour of the entity itself, 5, goes before the red of its layer.
    EXPECT_EQ(inkAt(all, 50, 50), Qt::blue);
    EXPECT_EQ(inkAt(all, 50, 60), Qt::black);

    // Layers of the table come first, in its order, then those that only entities name. "wall"
    // gets no entry of its own, because names are compared without regard to case.
    const QList<DxfLayer> expected = {{u"WALL"_s}, {u"OFF"_s, false}, {u"FROZEN"_s, false}, {u"AXIS"_s}, {u"NEW"_s}};
    EXPECT_EQ(DxfDrawing::fromBytes(drawing)->layers(), expected);

    // The line at 40 is looked at inside its first dash, so white there means that it was hidden
    // and not that a gap was hit.
    const QImage some = painted(drawing, {.hiddenLayers = {u"WALL"_s}, .hiddenLines = {LineClass::Dashed}});
    EXPECT_EQ(inkAt(some, 50, 10), Qt::white);
    EXPECT_EQ(inkAt(some, 5, 40), Qt::white);
    EXPECT_EQ(inkAt(some, 50, 60), Qt::black);
    EXPECT_EQ(inkAt(painted(drawing, {.monochrome = true}), 50, 10), Qt::black);
}

TEST(DxfDrawing, InsertedBlocksLookLikeWhatTheyAreMadeOf)
{
    // The base point of DOOR is (5, 5), so its first line runs from (0, 0) to (10, 0) once it is
    // inserted. Entities on layer 0 take the layer of the insertion, and colour 0 takes its
    // colour. PAIR has the door twice, the second time mirrored by the factor -1.
    const QByteArray blocks = "0 BLOCK|2 DOOR|70 0|10 5|20 5|0 LINE|8 0|10 5|20 5|11 15|21 5"
                              "|0 ARC|8 0|10 5|20 5|40 10|50 0|51 90|0 LINE|8 0|62 0|10 5|20 5|11 5|21 15|0 ENDBLK"
                              "|0 BLOCK|2 PAIR|70 0|10 0|20 0|0 INSERT|2 DOOR|8 0|62 0|10 10|20 0|0 INSERT|2 DOOR|8 "
                              "0|62 0|10 10|20 0|41 -1|0 ENDBLK";
    // Colour 5 has to pass through two levels: the insertions inside PAIR have colour 0 and hand
    // it on to the lines of DOOR that have colour 0 too.
    const QByteArray inserted = "0 INSERT|8 WALL|2 PAIR|62 5|10 50|20 50|41 2|42 2|50 90";
    // Twice as large and turned to the left, the pair stands at (50, 70).
    const QByteArray exploded =
        "0 LINE|8 WALL|10 50|20 70|11 50|21 90|0 ARC|8 WALL|10 50|20 70|40 20|50 90|51 180"
        "|0 LINE|8 WALL|62 5|10 50|20 70|11 30|21 70|0 LINE|8 WALL|10 50|20 70|11 50|21 50"
        "|0 ARC|8 WALL|10 50|20 70|40 20|50 180|51 270|0 LINE|8 WALL|62 5|10 50|20 70|11 30|21 70";
    // Curves that went through several transformations may differ slightly at their smoothed
    // edges, hence the threshold of 64 and the few pixels that are let pass.
    const QImage block = painted(dxf({inserted, layers, blocks})), plain = painted(dxf({exploded, layers}));
    int differing = 0;
    for (int y = 0; y < plain.height(); ++y) {
        for (int x = 0; x < plain.width(); ++x)
            differing += std::abs(qBlue(block.pixel(x, y)) - qBlue(plain.pixel(x, y))) > 64;
    }
    EXPECT_LT(differing, 10);
    // Blue ink and white paper have the same blue channel, so the count above cannot see a blue
    // line that is missing. This place is the middle of one, from (50, 70) to (30, 70).
    EXPECT_EQ(inkAt(block, 40, 70), Qt::blue) << "the colour of the insertion";
}

TEST(DxfDrawing, AttributesLookLikeTheirInsertion)
{
    const QByteArray blocks = "0 BLOCK|2 TAG|70 0|10 0|20 0|0 LINE|8 0|10 0|20 0|11 1|21 0|0 ENDBLK";
    // Group 66 announces attributes, which last until SEQEND. The line behind it shows whether the
    // layer and colour of the insertion end there as well.
    const auto tag = [](const QByteArray &layer, const QByteArray &attribute) {
        return "0 INSERT|66 1|8 " + layer + "|62 3|2 TAG|10 90|20 90|0 ATTRIB|8 0|40 40|10 40|20 40|1 H" + attribute +
               "|0 SEQEND|8 0|0 LINE|8 0|10 0|20 5|11 100|21 5";
    };
    const auto ink = [&](const QByteArray &entities) {
        const QImage image = painted(dxf({entities, layers, blocks}));
        EXPECT_EQ(inkAt(image, 50, 5), Qt::black) << "what follows is on its own";
        // Searches 8 mm to each side, because the font decides where exactly the strokes of the H
        // are.
        return inkAt(image, 50, 52, 80);
    };
    // Without a colour the attribute on layer 0 takes the red of WALL, with colour 0 the green of
    // the insertion, and with 5 its own blue. On a frozen layer it vanishes with its insertion.
    EXPECT_EQ(ink(tag("WALL", "")), Qt::red);
    EXPECT_EQ(ink(tag("WALL", "|62 0")), Qt::green);
    EXPECT_EQ(ink(tag("WALL", "|62 5")), Qt::blue);
    EXPECT_EQ(ink(tag("FROZEN", "")), Qt::white);
}

TEST(DxfDrawing, WhatWasSentToTheBackLiesThere)
{
    const QByteArray drawing = dxf(
        {.entities = "0 LINE|5 20|8 0|62 5|10 0|20 50|11 100|21 50"
                     "|0 SOLID|5 2A|8 0|62 1|10 20|20 20|11 80|21 20|12 20|22 80|13 80|23 80"});
    // The table gives the entity 2A the sort handle 10. That is less than 20, the handle of the
    // line, so the area is drawn first although it stands second.
    const QByteArray order = groups("0 SECTION|2 OBJECTS|0 SORTENTSTABLE|5 30|330 1F|331 2A|5 10|0 ENDSEC|0 EOF");
    EXPECT_EQ(inkAt(painted(drawing), 50, 50), Qt::red);
    // The last six bytes are the closing EOF group, which must go before another section can
    // follow. inkAt takes the least of each channel, so blue beside red comes out as black; red
    // alone would mean that the line is still covered.
    EXPECT_EQ(inkAt(painted(drawing.chopped(6) + order), 50, 50, 1), QColor(0, 0, 0)) << "blue on red";
}

TEST(DxfDrawing, AHalfTurnPutsItUpsideDown)
{
    // On a paper of 100 × 100 mm a half turn takes (20, 20), the middle of the line, to (80, 80),
    // and the start of the text from (60, 20) to (40, 80). The letter then extends to the left and
    // downwards from there.
    const QByteArray drawing = dxf({"0 LINE|8 0|10 10|20 20|11 30|21 20|0 TEXT|8 0|40 10|1 H|10 60|20 20"});
    const QImage image = painted(drawing, {.halfTurn = true});
    EXPECT_EQ(inkAt(image, 80, 80), Qt::black);
    EXPECT_NE(inkAt(image, 37, 76, 20), Qt::white);
    EXPECT_EQ(inkAt(image, 20, 20), Qt::white);
}

TEST(DxfDrawing, TheFrameFollowsTheDrawing)
{
    struct Case
    {
        const char *name, *header;
        DxfOptions options;
        QSizeF mm;
        double scale;
    };
    const QByteArray plan = "0 LINE|8 0|10 0|20 0|11 20000|21 15000", sheet = "0 LINE|8 0|10 0|20 0|11 400|21 200";
    // A failed ASSERT leaves only this lambda, so the other lists are still checked.
    const auto check = [](const QByteArray &entities, const std::vector<Case> &cases) {
        for (const Case &c : cases) {
            // A header must be given even where it hardly matters, as with $LTSCALE: without one
            // the fixture would state extents of 100 × 100.
            const Result<DxfDrawing> drawing = DxfDrawing::fromBytes(dxf({.entities = entities, .header = c.header}));
            ASSERT_TRUE(drawing) << c.name;
            EXPECT_EQ(drawing->sizeMm(c.options), c.mm) << c.name;
            EXPECT_EQ(drawing->scale(c.options), c.scale) << c.name;
            EXPECT_EQ(drawing->draw(c.options)->sizeMm(), c.mm) << c.name;
        }
    };
    // At 1 : 100 the 20000 × 15000 become 200 × 150 mm, at 1 : 50 twice that. Stated extents that
    // are inverted, far too small or far too large give way to the measured ones.
    check(plan, {{"larger than A0", "9 $LTSCALE|40 1", {}, {200, 150}, 100},
                 {"drawn for 1 : 100", "9 $DIMSCALE|40 100", {}, {200, 150}, 100},
                 {"chosen scale", "9 $LTSCALE|40 1", {.scale = 50}, {400, 300}, 50},
                 {"never measured", "9 $EXTMIN|10 1e20|20 1e20|9 $EXTMAX|10 -1e20|20 -1e20", {}, {200, 150}, 100},
                 {"measured long ago", "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 10|20 10", {}, {200, 150}, 100},
                 {"much was deleted", "9 $EXTMIN|10 0|20 0|9 $EXTMAX|10 1e6|20 1e6", {}, {200, 150}, 100}});
    // The limits hold the 400 × 200 of the drawing and become the paper. The part is given in mm
    // of the paper, so it stays 50 × 40 at a scale of 2.
    check(sheet, {{"limits are the paper", "9 $LIMMIN|10 0|20 0|9 $LIMMAX|10 420|20 297", {}, {420, 297}, 1},
                  {"full size", "9 $DIMSCALE|40 2", {.fullSize = true}, {400, 200}, 1},
                  {"part", "9 $DIMSCALE|40 2", {.part = QRectF(10, 10, 50, 40)}, {50, 40}, 2}});
    // 20 m are 20,000 mm, which at 1 : 100 makes 200 mm. Limits much larger than what was drawn,
    // 420 against 20, are not taken for its paper.
    check("0 LINE|8 0|10 0|20 0|11 20|21 15",
          {{"in metres", "9 $INSUNITS|70 6", {}, {200, 150}, 100},
           {"in millimetres", "9 $INSUNITS|70 4", {}, {20, 15}, 1},
           {"on an empty sheet", "9 $LIMMIN|10 0|20 0|9 $LIMMAX|10 420|20 297", {}, {20, 15}, 1}});
    check("0 LINE|8 0|10 0|20 0|11 2|21 1.5", {{"a symbol without a size", "9 $INSUNITS|70 0", {}, {20, 15}, 1}});
    // Group 67 puts the line on a printed sheet, whose lengths are mm already. Taken as inches,
    // 400 would become 10,160 mm.
    check("0 LINE|67 1|8 0|10 0|20 0|11 400|21 277", {{"a printed sheet", "9 $INSUNITS|70 1", {}, {400, 277}, 1}});
    // A line of 1 mm lying on the edge sticks out by 0.5 mm on each side, so 200 × 150 grows to
    // 201 × 151. Where the limits are the paper there is room already, and nothing is added.
    check("0 LINE|8 0|370 100|10 0|20 0|11 200|21 150",
          {{"wide lines lie on it whole", "9 $LTSCALE|40 1", {}, {201, 151}, 1},
           {"a sheet has room", "9 $LIMMIN|10 0|20 0|9 $LIMMAX|10 420|20 297", {}, {420, 297}, 1}});
}

TEST(DxfDrawing, SpecksFarAwayFromTheHouseDoNotCount)
{
    const auto line = [](int x, int y, int across, int up) {
        return "0 LINE|8 0|10 " + QByteArray::number(x) + "|20 " + QByteArray::number(y) + "|11 " +
               QByteArray::number(x + across) + "|21 " + QByteArray::number(y + up) + '|';
    };
    // The walls measure 10,000 × 8000. The short lines crowd into one corner, so a frame that
    // merely follows where most entities are would lose the far walls.
    QByteArray house = line(0, 0, 10'000, 0) + line(10'000, 0, 0, 8000) + line(0, 8000, 10'000, 0);
    for (int step = 0; step < 20; ++step) // most figures lie in one corner
        house += line(100, 100 * step, 90, 0);
    // Both distance and length count. A short line at 200,000 still belongs to the site, 200,000 +
    // 10 wide. At 900,000 a point is left out, but a road of 100,000 stays and makes the width
    // 1,000,000.
    const std::tuple<const char *, QByteArray, QSizeF> cases[] = {
        {"a point", "0 POINT|8 0|10 900000|20 -900000", {10'000, 8000}},
        {"two short lines", line(-900'000, 0, 1, 0) + line(0, 2'000'000, 0, 5), {10'000, 8000}},
        {"a corner of the site", line(200'000, 0, 10, 0), {200'010, 8000}},
        {"a road", line(900'000, 0, 100'000, 0), {1'000'000, 8000}}};
    for (const auto &[name, other, size] : cases)
        EXPECT_EQ(DxfDrawing::fromBytes(dxf({house + other}))->sizeMm({.scale = 100}) * 100, size) << name;
}

TEST(DxfDrawing, LengthsAreThoseOfTheHouseInWhateverUnitItIsDrawn)
{
    // The values are the codes of $INSUNITS, written into the header as they are.
    constexpr int nothing = 0, inches = 1, feet = 2, millimetres = 4, centimetres = 5, metres = 6;
    struct Case
    {
        const char *name;
        int named;
        double length, text, former, mm; // text: height; former: of an older version, in mm
    };
    // 286.2 inches are 286.2 × 25.4 = 7269.5 mm. A stated unit gives way when it leads to unlikely
    // lengths: 7270 inches would be 184,658 mm, with texts 7620 mm high. A former length helps to
    // choose: 455 could be 455, 4550 or 455,000 mm, and 4550 is closest in proportion to 7270. It
    // does not overrule a plausible unit, so the bathroom of 1820 mm keeps its size.
    for (const Case &c : std::initializer_list<Case>{
             {"a house in inches", inches, 286.2, 0, 0, 7270},
             {"in feet", feet, 23.85, 0, 0, 7270},
             {"in millimetres", millimetres, 7270, 0, 0, 7270},
             {"in centimetres", centimetres, 727, 0, 0, 7270},
             {"in metres", metres, 7.27, 0, 0, 7270},
             {"a block in metres", metres, 60, 0.3, 0, 60'000},
             {"in millimetres on a template in inches", inches, 7270, 300, 0, 7270},
             {"... in metres", metres, 7270, 300, 0, 7270},
             {"in metres on a template in inches", inches, 7.27, 0, 0, 7270},
             {"... in millimetres", millimetres, 13.46, 0.3, 0, 13'460},
             {"in metres, which nobody says", nothing, 7.27, 0, 0, 7270},
             {"a large one, by its texts", nothing, 36, 0.3, 0, 36'000},
             {"in no known unit", 99, 7270, 0, 0, 7270},
             {"perhaps in centimetres, perhaps furniture", nothing, 727, 0, 0, 727},
             {"a title frame", nothing, 400, 3, 0, 400},
             {"... on a template in metres", metres, 400, 3, 0, 400},
             {"a symbol", millimetres, 12, 0, 0, 12},
             {"a revision in centimetres, a wing less", nothing, 455, 0, 7270, 4550},
             {"... in metres, a wing more", nothing, 10.9, 0, 7270, 10'900},
             {"... in centimetres on a template in millimetres", millimetres, 727, 25, 7270, 7270},
             {"... in millimetres on a template in inches", inches, 1500, 0, 1500, 1500},
             {"the bathroom alone", millimetres, 1820, 0, 7270, 1820},
             {"a board that has always held it as furniture", centimetres, 800, 0, 727, 800},
         }) {
        const QByteArray length = QByteArray::number(c.length);
        const QByteArray text = "|0 TEXT|8 0|10 0|20 0|1 A|40 " + QByteArray::number(c.text);
        const auto drawing = DxfDrawing::fromBytes(
            dxf({.entities = "0 LINE|8 0|10 0|20 0|11 " + length + "|21 0" + (c.text > 0 ? text : ""),
                 .header = "9 $INSUNITS|70 " + QByteArray::number(c.named)}));
        ASSERT_TRUE(drawing) << c.name;
        // At a scale of 1 the width of the paper is the real length in mm, so it can be compared
        // directly.
        const Metafile picture = drawing->draw({.scale = 1, .formerLength = c.former}).value_or({});
        // One part in a thousand leaves room for rounded lengths, such as 7269.5 for 7270.
        EXPECT_NEAR(picture.sizeMm().width(), c.mm, c.mm / 1000) << c.name;
    }
}

TEST(DxfDrawing, WhatIsNoDrawingSaysSo)
{
    EXPECT_TRUE(kvMetaMake(u"/nowhere/plan.dxf"_s).error().is(ErrorCode::NoSuchFile));
    // Some of these contain zero bytes, so their lengths are given; a plain string would end at
    // the first zero. The last two are well formed but show nothing, one for want of entities, the
    // other because its only line is on a layer that is off. Both count as errors too.
    for (const QByteArray &bytes :
         {QByteArray(), QByteArray("AC1032\0\0\0", 9), QByteArray("Some Binary DXF\r\n\x1a\0\0\0SECTION", 28),
          QByteArray("hello\n"), groups("0 SECTION|2 HEADER|0 ENDSEC"), dxf({across("OFF", 10), layers})}) {
        const Result<DxfDrawing> drawing = DxfDrawing::fromBytes(bytes);
        ASSERT_FALSE(drawing) << bytes.constData();
        EXPECT_TRUE(drawing.error().is(ErrorCode::CannotDecode));
        EXPECT_FALSE(drawing.error().text.isEmpty());
    }
}

TEST(DxfDrawing, DamageEndsInPartOfTheDrawing)
{
    const QByteArray line = "|0 LINE|8 WALL|10 0|20 50|11 100|21 50";
    // SELF and OTHER insert each other without end, the latter 32767 × 32767 times. TEN leads to
    // LAST 10 × 10 = 100 times, and LAST has neither content nor an ENDBLK.
    const QByteArray blocks =
        "0 BLOCK|2 SELF|10 0|20 0|0 INSERT|2 SELF|10 1|20 1|0 INSERT|2 OTHER|10 1|20 1|0 ENDBLK"
        "|0 BLOCK|2 OTHER|10 0|20 0|0 INSERT|2 SELF|10 1|20 1|70 32767|71 32767|44 1|45 1|0 ENDBLK"
        "|0 BLOCK|2 TEN|10 0|20 0" +
        QByteArray("|0 INSERT|2 HUNDRED|10 0|20 0").repeated(10) + "|0 ENDBLK|0 BLOCK|2 HUNDRED|10 0|20 0" +
        QByteArray("|0 INSERT|2 LAST|10 0|20 0").repeated(10) + "|0 ENDBLK|0 BLOCK|2 LAST|10 0|20 0";
    // A walk along ZERO would never advance. With TINY, the circle of radius 40 below, about 251
    // mm round, would need some 250 billion dashes and gaps.
    const QByteArray tables =
        layers + "|0 TABLE|2 LTYPE|0 LTYPE|2 ZERO|73 4|49 0|49 0|49 0|49 -0|0 LTYPE|2 TINY|49 1e-9|49 -1e-9|0 ENDTAB";
    // The cases have endless nesting, huge counts with little behind them, numbers such as nan and
    // 1e300, directions of length zero and text codes that break off. The polyline that announces
    // 2147483647 points has two, so reserving memory by the stated number would fail.
    for (const QByteArray &damage : std::initializer_list<QByteArray>{
             "0 INSERT|2 SELF|10 0|20 0",
             "0 INSERT|2 TEN|10 0|20 0|70 2147483647|71 2147483647|44 1|45 1",
             "0 INSERT|2 MISSING|41 0|42 0",
             "0 LINE|6 ZERO|10 0|20 0|11 100|21 1",
             "0 CIRCLE|6 TINY|10 50|20 50|40 40",
             "0 LINE|10 1e300|20 -1e300|11 nan|21 inf",
             "0 ELLIPSE|10 0|20 0|11 0|21 0|40 0|41 1e300|42 -1e300",
             "0 SPLINE|71 2147483647|72 -1|73 2147483647|40 5|40 1|10 0|20 0|10 1|20 1|41 0|41 0",
             "0 LWPOLYLINE|90 2147483647|70 1|42 1e300|10 0|20 0|42 1e-300|10 0|20 0|42 -1e300",
             "0 POLYLINE|70 16|71 2147483647|72 2147483647|0 VERTEX|10 0|20 0",
             "0 POLYLINE|70 64|0 VERTEX|70 192|10 0|20 0|0 VERTEX|70 128|71 5|72 -2147483648|73 1",
             "0 HATCH|2 X|70 0|91 99|92 7|93 9|10 1e15|20 1e15|10 1e15|20 1.0001e15|10 1.0001e15|20 1e15|75 0|53 0|45 "
             "0|46 1e-9|49 1|49 -1",
             "0 HATCH|2 X|70 0|91 99|92 7|93 9|10 0|20 0|10 99|20 0|10 99|20 99|75 0|53 45|45 0|46 0|53 45|45 1|46 "
             "0.05|49 1e-9",
             "0 TEXT|40 1e300|41 -1|1 x|10 0|20 0|72 5|11 0|21 0",
             "0 MTEXT|40 1|41 1e-300|44 0|1 {{{\\H;\\S;\\f|}}}}\\|10 0|20 0|11 0|21 0",
             "0 TOLERANCE|1 %%v{%%v}^J{\\Fgdt;|10 20|20 20",
             "0 LEADER|10 0|20 0",
             "0 DIMENSION|2 *D0",
         }) {
        // The sound line stands behind the damage, so its red shows that reading went on and that
        // the damage neither moved nor rescaled the paper. If nothing could be read, the image is
        // null and inkAt returns white.
        const QImage image = painted(dxf({damage + line, tables, blocks}));
        EXPECT_EQ(inkAt(image, 50, 50), Qt::red) << damage.constData();
    }
    // What grows with the square of the file would take minutes here.
    for (const QByteArray &text : {QByteArray("\\U+8868").repeated(300'000), QByteArray("\\H").repeated(500'000)})
        EXPECT_TRUE(DxfDrawing::fromBytes(dxf({"0 MTEXT|40 1|10 0|20 0|1 " + text + line}))->draw());
    // A million texts of a small file end early, and what stands behind them is drawn.
    const QByteArray repeated = "0 BLOCK|2 MANY|10 0|20 0" +
                                QByteArray("|0 MTEXT|40 1|10 0|20 0|1 again").repeated(1000) +
                                "|0 ENDBLK|0 BLOCK|2 MORE|10 0|20 0" +
                                QByteArray("|0 INSERT|2 MANY|10 0|20 0").repeated(1000) + "|0 ENDBLK";
    // MORE inserts MANY 1000 times, and MANY has 1000 texts.
    const QByteArray behind = dxf({"0 INSERT|2 MORE|10 0|20 0" + line, layers, repeated});
    // Twenty million bytes would be 20 for each of the million texts, less than a text record in a
    // metafile takes. The bound can hold only if most of them are left out.
    EXPECT_LT(DxfDrawing::fromBytes(behind)->draw()->emf().size(), 20'000'000);
    EXPECT_FALSE(DxfDrawing::fromBytes(behind)->isWhole());
    EXPECT_EQ(inkAt(painted(behind), 50, 50), Qt::red);
    QByteArray unlisted;
    for (int i = 0; i < 50'000; ++i)
        unlisted += "0 POINT|8 layer" + QByteArray::number(i) + "|10 1|20 1|";
    // Looking through a growing list for each new name would take about 50,000 × 50,000 / 2 = 1.25
    // billion comparisons.
    EXPECT_EQ(DxfDrawing::fromBytes(dxf({unlisted}))->layers().size(), 50'000);
    // Cut anywhere, the drawing ends there.
    const QByteArray whole = dxf(
        {"0 INSERT|8 0|2 DOOR|10 0|20 0" + line, layers, "0 BLOCK|2 DOOR|10 0|20 0" + line + "|0 ENDBLK"});
    EXPECT_TRUE(DxfDrawing::fromBytes(whole)->isWhole());
    // Steps of 7 bytes let the cuts fall inside codes, inside values and between groups. Either an
    // error or a drawing that can be drawn is right; the short circuit keeps draw() from being
    // called on an error.
    for (qsizetype size = 0; size < whole.size(); size += 7) {
        const Result<DxfDrawing> drawing = DxfDrawing::fromBytes(whole.left(size));
        EXPECT_TRUE(!drawing || drawing->draw()) << size;
    }
}
