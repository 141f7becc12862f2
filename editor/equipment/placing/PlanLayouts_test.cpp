/*
 * Follows tables of products, texts and air outlets from a picture file to the objects they become
 * on the page. Each test has MakePlan write a real file with its own table and put the plan on an
 * A3 page, then reads the points back with ReadLayout and passes them to PlaceFrames or
 * PlaceWindArrows. The plan lies at a known rectangle, so expected positions can be worked out by
 * hand.
 */
#include "editor/document/MultiDoc.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/PlanLayouts.h"
#include "editor/equipment/placing/WindFlow.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductText.h"

#include <QSet>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using kvc::LayoutKind;

// A plan of 400 × 200 pixels that covers 200 × 100 mm, and tables of what stands on it.
class PlanLayoutsTest : public testing::Test
{
protected:
    PlanLayoutsTest()
    {
        board.OnNewDocument();
        page = board.GetPage(board.FindNormalPage(0));
        page->SetPaper({420, 297}, 0);
    }
    // Returns void because ASSERT_TRUE requires it. The member plan is set only once all steps
    // have succeeded.
    void MakePlan(LayoutKind kind, const QString &csv)
    {
        KvcWriter writer;
        picture::PageInfo info;
        info.size = {400, 200};
        QImage image(400, 200, QImage::Format_RGB32);
        image.fill(Qt::white);
        const Result<int> first = writer.addPage(info, image);
        // The table belongs to one page of the file, so it needs the number that addPage returned.
        ASSERT_TRUE(first && writer.addLayout(*first, kind, u"1階"_s, csv));
        const QString path = folder.filePath(u"plan.kvc"_s);
        ASSERT_TRUE(writer.save(path));
        auto made = std::make_unique<CDrawImage>(Rect(), page);
        ASSERT_TRUE(made->PlacePictureFile(path, {}, false));
        // 2000 units for 400 pixels and 1000 for 200: one pixel is 5 page units both ways. The
        // positions expected below rest on this.
        made->SetPosition({1000, 1000, 3000, 2000});
        plan = static_cast<CDrawImage *>(page->Add(std::move(made)));
    }

    // Members are destroyed in reverse order, so the folder and the files in it go only after the
    // board.
    QTemporaryDir folder;
    CMultiDoc board;
    CDrawDoc *page;
    CDrawImage *plan = nullptr;
};

TEST_F(PlanLayoutsTest, ProductsOfATableGetTheirFrames)
{
    MakePlan(LayoutKind::EquipmentFrames, u"品名,品番,価格,X座標,Y座標\n椅子,C-1,\"1,980\",100,50\n机,T-1,200,300,150\n"
                                          u"棚,S-1,300,300,150\n短い,1\n"_s);
    EXPECT_EQ(GetLayoutNames(*plan, LayoutKind::EquipmentFrames), QStringList(u"1階"_s));
    // A table stored for equipment must not be offered as a text layout.
    EXPECT_TRUE(GetLayoutNames(*plan, LayoutKind::TextFrames).isEmpty());
    const CPointDataList points = ReadLayout(*plan, LayoutKind::EquipmentFrames, 0);
    ASSERT_EQ(points.size(), 3); // the last line says too little
    // 1000 + 100 × 5 = 1500 across and 1000 + 50 × 5 = 1250 down.
    EXPECT_EQ(points[0].at, QPoint(1500, 1250));
    // The quotes keep the comma inside one cell; split there, the row would shift its position
    // columns.
    EXPECT_EQ(points[0].product.GetValue(ProductKey::Price), u"1,980"_s);
    EXPECT_EQ(points[1].product.GetValue(ProductKey::PartNumber), u"T-1"_s);

    const CDrawObjList frames = PlaceFrames(*plan, LayoutKind::EquipmentFrames, points, 0);
    ASSERT_EQ(frames.size(), 3);
    for (const CDrawObj *frame : frames)
        EXPECT_FALSE(frame->GetPositionRef().intersects(plan->GetPositionRef()));
    // The bools add up to a number: the second and third rows both lie at pixel 300, 150 and are
    // joined, while the first stays single.
    EXPECT_TRUE(frames[0]->IsGroupMember() + frames[1]->IsGroupMember() + frames[2]->IsGroupMember() == 2); // one spot
    // The set that joins two of them is not counted as an image.
    EXPECT_EQ(plan->CountBoundObjects(BoundObjects::Images), 3);
}

TEST_F(PlanLayoutsTest, CaptionsOfATableStayOnThePageAndOffThePlan)
{
    const QString picture = folder.filePath(u"picture.png"_s);
    QImage image(300, 300, QImage::Format_RGB32);
    image.fill(Qt::darkYellow);
    ASSERT_TRUE(image.save(picture));
    QString table = u"品名,品番,価格,ファイル名,X座標,Y座標\n"_s;
    // The length of the table so far serves as the part number. It grows with each row, so no two
    // products are alike, not even those of one spot.
    for (const auto &[x, y] : {std::pair{50, 20}, {150, 35}, {150, 35}, {220, 15}, {220, 190}})
        table += u"椅子,C-%1,\"1,980\",%2,%3,%4\n"_s.arg(table.size()).arg(picture).arg(x).arg(y);
    MakePlan(LayoutKind::EquipmentFrames, table);
    // On a page of 4200 by 2970 units this leaves 1393 at the left and right, 732 above and 731
    // below. ReadLayout runs after the move, so the spots follow the new rectangle.
    plan->SetPosition({1393, 732, 2807, 2239}); // leaves too little room above and below
    // The two values that CLayoutAreaDlg::GetSides can return. Each round deletes its frames, so
    // the second starts with a bare plan.
    for (const int sides : {0, 10}) {
        const CDrawObjList frames = PlaceFrames(*plan, LayoutKind::EquipmentFrames,
                                                ReadLayout(*plan, LayoutKind::EquipmentFrames, 0), sides);
        ASSERT_EQ(frames.size(), 5);
        QSet<int> marks;
        for (const CDrawObj *object : frames) {
            const auto &frame = static_cast<const CImageGuideBox &>(*object);
            EXPECT_TRUE(Rect({}, page->GetExtent()).contains(frame.GetRectWithCaptions())) << sides;
            EXPECT_FALSE(IsFrameInTheWay(frame, *plan)) << sides;
            // A set keeps equal numbers once, so its size is the count of different marks.
            marks += frame.GetMarkNumber();
        }
        EXPECT_EQ(marks.size(), 4); // the two of one spot share theirs
        plan->DeleteBoundObjects(BoundObjects::Images);
        EXPECT_EQ(plan->CountBoundObjects(BoundObjects::All), 0); // the set neither
    }
}

TEST_F(PlanLayoutsTest, ProductsOfATableAreTheSameWithAPictureAndWithout)
{
    const QString picture = folder.filePath(u"picture.png"_s);
    // The pixels are left unset, since only the product data of the frames are compared.
    ASSERT_TRUE(QImage(300, 300, QImage::Format_RGB32).save(picture));
    // The two rows differ only in file name and position. The first takes the path through
    // MakeProductFrame, the second has an empty file name and gets the plain frame; both must
    // yield the same product row.
    MakePlan(LayoutKind::EquipmentFrames,
             u"品番,価格,単位,テキスト,ファイル名,X座標,Y座標\n"
             u"C-1,9900,9000,居間,%1,100,50\nC-1,9900,9000,居間,,300,150\n"_s.arg(picture));
    const CDrawObjList frames = PlaceFrames(*plan, LayoutKind::EquipmentFrames,
                                            ReadLayout(*plan, LayoutKind::EquipmentFrames, 0), 0);
    ASSERT_EQ(frames.size(), 2);
    for (const CDrawObj *object : frames) {
        const ProductRow row = GetProductRow(static_cast<const CImageGuideBox &>(*object));
        EXPECT_EQ(row.partNumber, u"C-1"_s);
        EXPECT_EQ(row.room, u"居間"_s);
        // The amount of 9000 comes from the column 単位, the one with tax from 価格.
        EXPECT_EQ(row.price.withoutTax, 9000);
        EXPECT_EQ(row.price.withTax, 9900);
    }
}

TEST_F(PlanLayoutsTest, TextsOfATableStandInTheirFrames)
{
    // The underscore and backslash in the first text stand for a line break; the second text is
    // empty, so its frame keeps the default.
    MakePlan(LayoutKind::TextFrames, u"部品ID,番号,テキスト,X座標,Y座標\n1,1,床暖房_\\8帖,100,50\n2,2,,300,150\n"_s);
    const CDrawObjList frames = PlaceFrames(*plan, LayoutKind::TextFrames, ReadLayout(*plan, LayoutKind::TextFrames, 0),
                                            0);
    ASSERT_EQ(frames.size(), 2);
    const QStringList texts{frames[0]->GetText(), frames[1]->GetText()};
    EXPECT_TRUE(texts.contains(u"床暖房\n8帖"_s));
    EXPECT_FALSE(texts.contains(QString())); // the other one asks for a text
    for (const CDrawObj *frame : frames) {
        // Text frames start 20 units high, so more than 25 shows that they grew to their text, the
        // default text included.
        EXPECT_GT(frame->GetPositionRef().height(), 25);
        EXPECT_LT(frame->GetPositionRef().height(), 200); // no empty paper that a line would lead to
    }
}

TEST_F(PlanLayoutsTest, AirGoesFromOutletToOutlet)
{
    // The first outlet names 2 and 9 as its ends, the second has -1 and the third an empty cell.
    // The third has no volume either, so it adds an arrow but no text.
    MakePlan(LayoutKind::WindFlow, u"部品ID,方向,サイズ,スタイル,カラー,風量,終点,X座標,Y座標\n"
                                   u"1,0,1,0,0,120,2:9,50,100\n2,0,1,0,0,80,-1,300,100\n3,2,0,1,0,,,200,50\n"_s);
    const CPointDataList outlets = ReadLayout(*plan, LayoutKind::WindFlow, 0);
    ASSERT_EQ(outlets.size(), 3);
    const CDrawObjList made = PlaceWindArrows(*plan, outlets, true);
    ASSERT_EQ(made.size(), 6); // three arrows, two volumes and one line: nobody has number 9
    // The outlet at pixel 50, 100 lies at 1250, 1500 on the page; its arrow of 80 by 40 units is
    // centred there.
    EXPECT_EQ(made[0]->GetPositionRef(), Rect(1210, 1480, 1290, 1520));
    EXPECT_EQ(made[1]->GetText(), u"120"_s);
    EXPECT_EQ(made[4]->GetAngle(), 270); // opens upwards, whatever its direction
    const Rect line = made[5]->GetPositionRef();
    EXPECT_EQ(line.left, 1290);                  // from the tip of the first
    // The second outlet lies at 1000 + 300 × 5 = 2500, and half an arrow, 40 units, is taken off.
    EXPECT_EQ(line.right, 2460);                 // to the tail of the second
    EXPECT_EQ(page->GetObjects().first(), plan); // behind everything
    // The objects of the first call are still on the page; the returned list holds just those of
    // this call.
    EXPECT_EQ(PlaceWindArrows(*plan, outlets, false).size(), 5);
}
