/*
 * Writes drawing objects to bytes, reads them back and compares both the bytes and the values. The
 * helpers stored and readBack do the round trip, and dress first gives an object attributes that
 * differ from a new one, so that a lost field shows. Further tests feed in shortened and altered
 * bytes, records of old versions built by hand, and sizes counted in pixels.
 */
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/ObjectFixture.h"

#include <QBuffer>
#include <QImage>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// An attribute that is not at its default for everything that the common record holds.
void dress(CDrawObj &object)
{
    object.SetPosition({100, 200, 700, 500});
    object.SetId(7);
    object.SetSerialId(8);
    object.SetGroupId(3);
    object.SetLineColor(Qt::red);
    object.SetLineWidth(2.5);
    // The two ends differ in kind and sizes, so that mixing them up on reading shows as well.
    object.SetLineEnds({{1, 2}, 500, 1000, 50, LineEnd::Arrow, 1, 2, 1, 1},
                       {{}, 1000, 0, 0, LineEnd::Round, 0, 0, 0, 0});
    object.SetFillOn(true);
    object.SetFillType(FillKind::Gradation);
    CGradationInfo gradation;
    gradation.kind = GradationKind::Circle;
    gradation.midPoint = 30;
    object.SetGradation(gradation);
    object.SetAngle(30);
    object.SetSlantX(0.25);
    CShadowData shadow;
    shadow.style = ShadowKind::Cast;
    shadow.blur = 20;
    object.SetShadow(shadow);
    object.SetTransparency(50);
    // Japanese characters beside an é do not fit together into code page 932, so a detour through
    // it would lose one of them.
    object.SetTagText(u"写真é.jpg"_s);
    object.SetHyperLink([] {
        auto link = std::make_unique<CPageLink>();
        link->SetTargetNumber(PageTarget::Next);
        return link;
    }());
    object.SetTemplateInfo({{u"a"_s, u"b"_s, u"4"_s, u"外観"_s}});
    object.GetMeasureInfo().sides = {CSideInfo(), CSideInfo()};
    object.GetMeasureInfo().textStyle.font.face = u"Ünicode"_s;
    object.GetConnectInfo().AddUnique(2);
    object.Action() = {true, u"a.wav"_s};
    object.SetFromInk(true, 5);
}

TEST(StoredObjects, OfEveryClassComeBackUnchanged)
{
    int classes = 0;
    // Walks the registry instead of a fixed list, so a newly registered class of objects is tested
    // without a change here. Registered classes that are no drawing objects are passed over.
    for (const QByteArray &name : ArchiveRegistry::Names()) {
        std::unique_ptr<CObject> made = ArchiveRegistry::Make(name);
        auto *object = dynamic_cast<CDrawObj *>(made.get());
        if (!object)
            continue;
        ++classes;
        dress(*object);
        // A second object follows the tested one: if reading takes too few or too many bytes of
        // the first, the second is read from the wrong place and the test fails.
        CDrawRect after;
        const QByteArray first = stored(CDrawObjList{object, &after});
        const ReadBack again = readBack(first);
        // These two stop the test, because the lines below index into the objects that were read.
        ASSERT_TRUE(again.ok) << name.constData();
        ASSERT_EQ(again.objects.size(), 2u) << name.constData();
        EXPECT_EQ(again.left, 0) << name.constData();
        EXPECT_STREQ(again.objects[0]->ClassName(), object->ClassName());
        // Writing what was read must give the same bytes, which covers stored fields that no line
        // here asks for.
        EXPECT_EQ(stored(CDrawObjList(again.objects)).toHex(), first.toHex()) << name.constData();

        // Equal bytes alone would not reveal a field that is neither written nor read, so some
        // values are compared directly, too.
        const CDrawObj &back = *again.objects[0];
        EXPECT_EQ(back.GetStyle(), object->GetStyle()) << name.constData();
        EXPECT_EQ(back.GetPositionRef(), object->GetPositionRef()) << name.constData();
        EXPECT_EQ(back.GetTagText(), u"写真é.jpg"_s) << name.constData();
        EXPECT_EQ(back.GetMeasureInfo().textStyle.font.face, u"Ünicode"_s) << name.constData();
        EXPECT_EQ(dynamic_cast<CPageLink &>(*back.GetHyperLink()).GetAction(), PageTarget::Next) << name.constData();

        // An undo step keeps everything too.
        EXPECT_EQ(stored(CDrawObjList{object->Snapshot().get(), &after}), first) << name.constData();
    }
    // Without this the test would pass when the registry is empty and the loop checks nothing.
    EXPECT_GE(classes, 8);
}

TEST(StoredObjects, KeepWhatOnlyTheirClassHas)
{
    CHousingObj wall;
    wall.SetWallPoints({{0, 0}, {1000, 0}, {1000, 500}});
    wall.SetWallThickness(150);
    CMeasureLine line;
    line.SetPoints({{{0, 0}, {}, 0, -1}, {{1000, 0}, {5, 5}, 300, 12}});
    CMeasureLine::Measures measures;
    measures.showDots = false;
    measures.textGap = 1.5;
    line.SetMeasures(measures);
    CDrawPoly curve;
    // The fractions are quarters and halves, which binary numbers hold exactly, so the paths can
    // be compared for equality. Rounding to whole numbers would show.
    curve.SetPath(CPathDiagram({{0, 0, 6}, {10.25, 90.5, 4}, {89.75, 90, 4}, {100, 0, 4}, {50, -40, 3}}));
    CDrawRect star({0, 0, 500, 500}, nullptr, ObjectKind::Star);
    ShapeText text;
    // The last character takes two UTF-16 units, so this also checks that such a pair survives.
    text.text.AppendString(u"星①é😀", {});
    text.vAlign = VAlign::Centre;
    // Four different margins, so that exchanged sides are noticed.
    text.margins = {1, 2, 3, 4};
    star.SetShapeText(text);

    // Made after the path is set, since the shape's free outline is expected to equal that path at
    // the end.
    const std::unique_ptr<CDrawRect> outline = curve.ConvertToShape(nullptr);

    // The order here fixes the indexes used in the casts below.
    const ReadBack back = readBack(stored({&wall, &line, &curve, &star, outline.get()}));
    ASSERT_EQ(back.objects.size(), 5u);
    const auto &wall2 = dynamic_cast<CHousingObj &>(*back.objects[0]);
    EXPECT_EQ(wall2.GetWallPoints(), wall.GetWallPoints());
    EXPECT_EQ(wall2.GetWallThickness(), 150);
    const auto &line2 = dynamic_cast<CMeasureLine &>(*back.objects[1]);
    EXPECT_EQ(line2.GetMeasures(), measures);
    EXPECT_EQ(line2.GetPoints(), line.GetPoints());
    EXPECT_EQ(dynamic_cast<CDrawPoly &>(*back.objects[2]).GetPath(), curve.GetPath());
    const ShapeText &text2 = dynamic_cast<CDrawRect &>(*back.objects[3]).GetShapeText();
    EXPECT_EQ(text2.text.GetString(), u"星①é😀"_s);
    EXPECT_EQ(text2.vAlign, VAlign::Centre);
    EXPECT_EQ(text2.margins, text.margins);
    EXPECT_EQ(dynamic_cast<CDrawRect &>(*back.objects[4]).GetFreeOutline(), curve.GetPath());
}

// Cut anywhere and with counts at their maximum: an error, no crash and no huge memory.
TEST(StoredObjects, KeepTheirProportionsAsWhenTheyWereNew)
{
    for (const ObjectKind kind : {ObjectKind::Rectangle, ObjectKind::RegularPolygon}) {
        CDrawRect shape({0, 0, 300, 200}, nullptr, kind);
        const ReadBack read = readBack(stored({&shape}));
        ASSERT_EQ(read.objects.size(), 1u);
        // A new shape of the same kind supplies the expected answer, so the test does not depend
        // on what that answer is.
        EXPECT_EQ(read.objects[0]->IsScaled(), shape.IsScaled()) << int(kind);
    }
}

TEST(StoredObjects, BrokenFilesEndInAnError)
{
    CDrawRect shape;
    CDrawPoly poly;
    CMeasureLine line;
    for (CDrawObj *object : std::initializer_list<CDrawObj *>{&shape, &poly, &line})
        dress(*object);
    poly.SetPath(CPathDiagram({{0, 0, 6}, {10, 90, 2}, {90, 90, 3}}));
    const QByteArray whole = stored({&shape, &poly, &line});
    // Every cut must be an error, even one shortly before the end. Steps of 7 shift against fields
    // of 2, 4 and 8 bytes, so the cuts fall at changing places within them.
    for (qsizetype size = 0; size < whole.size(); size += 7)
        EXPECT_FALSE(readBack(whole.left(size)).ok) << size;
    // The image is declared before the painter and so outlives it.
    QImage paper(100, 100, QImage::Format_RGB32);
    QPainter painter(&paper);
    painter.setRenderHint(QPainter::Antialiasing);
    DrawContext context(painter);
    for (qsizetype at = 2; at + 4 < whole.size(); at += 5) {
        QByteArray inflated = whole;
        // These bytes are 0x7FFFFFFF in little-endian order, the largest signed 32-bit number.
        // Four bytes replace four, so what follows stays in place. No error is demanded, because
        // the spot may hold an ordinary value that is still readable.
        inflated.replace(at, 4, "\xFF\xFF\xFF\x7F");
        // What could be read can be drawn.
        for (const auto &object : readBack(inflated).objects)
            object->Draw(context);
    }
}

// Fields that a version does not have are not read, and old values take their present meaning.
TEST(StoredObjects, OldVersions)
{
    // Builds the record of one object by hand, in the layout of the given version.
    const auto oldObject = [](int version, quint16 kind, quint16 polygonWord, quint16 gradationOn) {
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        CArchive ar(&buffer);
        ar.WriteCount(1);
        // Introduces the class by its name; the 8 is the length of "CDrawObj".
        ar << quint16(0xFFFF) << quint16(0) << quint16(8);
        ar.WriteBytes("CDrawObj");
        // The type of each value decides how many bytes it takes, so the casts are part of the
        // layout. The 5 comes back as the serial id.
        ar << quint16(1) << 10 << 20 << 110 << 220 << kind << quint16(1) << quint16(5) << quint16(1) << 1.5
           << quint16(0) << quint16(0);
        LogPen().Serialize(ar);
        ar << quint16(1);
        LogBrush().Serialize(ar);
        ar << polygonWord << quint16(1) << 0 << quint16(0) << 0;
        // Version 429 gets no gradation block, 430 gets one and 431 gets two. The colours are red,
        // then blue, as 0x00BBGGRR.
        for (int first : {430, 431})
            if (version >= first)
                ar << gradationOn << quint16(3) << quint16(1) << quint32(0x0000FF) << quint32(0xFF0000);
        EXPECT_TRUE(ar.Close());
        return buffer.data();
    };
    struct Case
    {
        int version;
        quint16 kind, polygonWord, gradationOn;
        ObjectKind isKind;
        FillKind fill;
    };
    // The second and third cases show that the switch of the gradation counts from 431 on, though
    // 430 stores one too. Kind 5 is a plain line with a polygon word of 0 and a corner line with 1
    // or 2.
    for (const Case &c : {Case{429, 1, 0, 1, ObjectKind::Rectangle, FillKind::Solid},
                          Case{430, 5, 1, 1, ObjectKind::CornerLine, FillKind::Solid},
                          Case{431, 5, 2, 1, ObjectKind::CornerLine, FillKind::Gradation},
                          Case{431, 5, 0, 0, ObjectKind::Line, FillKind::Solid}}) {
        const ReadBack back = readBack(oldObject(c.version, c.kind, c.polygonWord, c.gradationOn), c.version);
        ASSERT_TRUE(back.ok) << c.version;
        // Bytes left over would mean that fields of another version were expected.
        EXPECT_EQ(back.left, 0) << c.version;
        const CDrawObj &object = *back.objects[0];
        EXPECT_EQ(object.GetKind(), c.isKind) << c.version;
        EXPECT_EQ(object.GetFillType(), c.fill) << c.version;
        EXPECT_EQ(object.GetSerialId(), 5);
        EXPECT_TRUE(object.IsLocked());
        // From 431 on the two colours of that kind change places.
        EXPECT_EQ(object.GetGradation().color1 == QColor(Qt::blue), c.version == 431);
    }
}

TEST(StoredObjects, OldBoardsCountInPixels)
{
    CDrawRect shape({0, 0, 300, 150}, nullptr, ObjectKind::RoundRect);
    // At 300 pixels to the inch and 254 units to the inch, 300 pixels become 254 units and 150
    // become 127. The default shadow offset of 59 gives 49.95, which is rounded to 50.
    shape.ConvertOldUnits(300);
    EXPECT_EQ(shape.GetPositionRef(), Rect(0, 0, 254, 127));
    EXPECT_EQ(shape.GetCornerSize(), QSize(169, 169));
    EXPECT_EQ(shape.GetStyle().shadow.offsetX, 50);
}

} // namespace
