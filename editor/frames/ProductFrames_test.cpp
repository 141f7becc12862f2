/*
 * Drops products onto a page of a fresh board and checks what becomes of them: captions, prices,
 * marks, sums and stored bytes. Most tests build the text of an album's record, let the fixture
 * make a frame of it on the page, change that frame, and then read its captions or the product
 * list of the board. After a change to the board itself, such as another rate of tax, RenewDerived
 * must run before captions are read. Splitting records, finding values by name and placing
 * captions are tested without a page.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/Derived.h"
#include "editor/document/InsertClones.h"
#include "editor/document/ProductList.h"
#include "editor/frames/Captions.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/image/DrawImage.h"
#include "editor/text/DrawEdit.h"

#include <QBuffer>
#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A page of a board and a product that comes from an album.
class ProductFrames : public testing::Test
{
protected:
    // The members exist before this body runs, so the folder is there when the picture is saved.
    // The picture is square on purpose: its frame becomes 600 x 600, and many expected places
    // below are worked out from that.
    ProductFrames()
    {
        board.OnNewDocument();
        page = board.GetFirstShownPage();
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::darkGreen);
        picture.save(file);
    }
    // Both placeholders are filled in one call, so a "%2" within the path would not be taken for
    // the quantity. Most values carry the number of their kind in front, as albums write them:
    // "1,38500" is 38,500 yen. An empty quantity counts as one piece. The two prices are 10 %
    // apart, the rate of a new board.
    QString Record(const QString &quantity = {}) const
    {
        return u"<No>1<itemType>1<区分>2<ファイル名>%1<Comment>1,a<スペック>0,E26<品番>0,LP-1<品名>0,ペンダント"
               u"<税込価格>1,38500<税抜価格>1,35000<数量>%2"_s.arg(file, quantity);
    }
    // The middle at (1000, 1000) and the side of 600 put a frame at 700 to 1300 both ways. A
    // record that makes no frame is noted as a failure and gives null, but does not end the test.
    // The page keeps the frame; callers just borrow the pointer.
    CImageGuideBox *Drop(const QString &record, FrameKind kind = FrameKind::Plain)
    {
        auto made = MakeProductFrame(*page, SplitDropRecords(record).front(), {1000, 1000}, kind);
        EXPECT_TRUE(made);
        return made ? AddProductFrame(*page, std::move(*made)) : nullptr;
    }
    // A caption that is absent and one without letters both give an empty string here. Where the
    // difference matters, tests ask GetCaption itself.
    QString Text(const CImageGuideBox &frame, CaptionLine line) const
    {
        const CDrawEdit *caption = frame.GetCaption(line);
        return caption ? caption->GetText() : QString();
    }

    // The order of these members counts: the path is worked out from the folder, so the folder
    // comes first. At the end they go in reverse, the board before the folder, so the picture file
    // outlasts the frames that show it.
    QTemporaryDir folder;
    const QString file = folder.filePath(u"LP-1.png"_s);
    CMultiDoc board;
    CDrawDoc *page = nullptr;
};

} // namespace

// Captions lie below the picture, the price with its right edge at that of the picture, give or
// take 10. They have to follow a plain move exactly, and after a change of size they are laid out
// again: with the picture at 800 to 1600, the price ends near 1600 and the name starts at 1450 or
// lower.
TEST_F(ProductFrames, ADroppedProductShowsItsCaptionsAndTakesThemAlong)
{
    CImageGuideBox *frame = Drop(Record());
    ASSERT_TRUE(frame);
    EXPECT_EQ(Text(*frame, CaptionLine::Name), u"ペンダント"_s);
    EXPECT_EQ(Text(*frame, CaptionLine::PartNumber), u"LP-1"_s);
    EXPECT_EQ(Text(*frame, CaptionLine::Price), u"¥38,500"_s);
    EXPECT_FALSE(frame->GetCaption(CaptionLine::Other)); // one piece needs no number
    EXPECT_EQ(frame->GetPositionRef(), Rect(700, 700, 1300, 1300));
    const Rect name = frame->GetCaption(CaptionLine::Name)->GetPositionRef();
    const Rect price = frame->GetCaption(CaptionLine::Price)->GetPositionRef();
    EXPECT_GE(name.top, 1300);
    EXPECT_GT(price.top, name.top);
    EXPECT_NEAR(price.right, 1300, 10);

    frame->Offset(100, -50);
    EXPECT_EQ(frame->GetCaption(CaptionLine::Name)->GetPositionRef(), name.translated(QPoint(100, -50)));
    frame->MoveTo(Rect(800, 650, 1600, 1450)); // larger: the price stays at the right edge, below
    EXPECT_NEAR(frame->GetCaption(CaptionLine::Price)->GetPositionRef().right, 1600, 10);
    EXPECT_GE(frame->GetCaption(CaptionLine::Name)->GetPositionRef().top, 1450);

    frame->Delete();
    EXPECT_TRUE(page->GetObjects().isEmpty());
}

// The file is overwritten with a picture of 60 x 45, so the same record now brings another shape
// and the frame gets lower. The distance from picture to name must stay what it was, and the
// longer price must still end at the right edge.
TEST_F(ProductFrames, CaptionsStayAtThePictureWhenAProductOfAnotherShapeTakesItsPlace)
{
    CImageGuideBox *frame = Drop(Record());
    const Rect before = frame->GetPositionRef();
    const int gap = frame->GetCaption(CaptionLine::Name)->GetPositionRef().top - before.bottom;
    ASSERT_TRUE(QImage(60, 45, QImage::Format_RGB32).save(file));
    const QObject screen;
    // The new frame is smaller than the old one. If just its new place were reported as changed, a
    // strip of the old picture would stay on the screen, so one reported area has to contain the
    // whole old place. The context object ends the connection with the test, while the page lives
    // on in the fixture.
    bool paintedOver = false;
    QObject::connect(page, &CDrawDoc::areaChanged, &screen,
                     [&](const Rect &area) { paintedOver |= area.contains(before); });
    ASSERT_TRUE(frame->AcceptDrop(CDropInfo(Record().replace(u"38500"_s, u"1640000"_s)), nullptr));
    EXPECT_TRUE(paintedOver);

    const Rect now = frame->GetPositionRef();
    EXPECT_LT(now.height(), before.height());
    EXPECT_EQ(frame->GetCaption(CaptionLine::Name)->GetPositionRef().top - now.bottom, gap);
    EXPECT_NEAR(frame->GetCaption(CaptionLine::Price)->GetPositionRef().right, now.right, 10);
}

TEST_F(ProductFrames, AFrameIsAsItWasWhenItsFirstProductReturns)
{
    // Every shape is fitted into the first square of 600, not into the place that the previous
    // shape left. After 60 x 45 (600 x 450), the shape 30 x 90 must give 200 x 600; fitted into
    // what was there it would be 150 x 450, and the frame would shrink with each swap.
    const auto swap = [&](CImageGuideBox &frame, QSize shape) {
        ASSERT_TRUE(QImage(shape, QImage::Format_RGB32).save(file));
        ASSERT_TRUE(frame.AcceptDrop(CDropInfo(Record()), nullptr));
        EXPECT_EQ(frame.GetPositionRef().size(), shape.scaled(600, 600, Qt::KeepAspectRatio));
        for (const CDrawObj *caption : frame.GetAttachedObjects())
            EXPECT_GE(caption->GetPositionRef().top, frame.GetOutlineBounds().bottom()) << shape.width();
    };
    // The position is that of the frame before it is turned, so its size is the same for all three
    // angles. The captions, however, have to clear the outline of the turned frame. The last shape
    // is the first one again, and the place with captions must then be exactly the old one.
    for (const double angle : {0, 90, 210}) {
        CImageGuideBox *frame = Drop(Record());
        frame->SetAngle(angle);
        const Rect before = frame->GetRectWithCaptions();
        for (const QSize shape : {QSize(60, 45), QSize(30, 90), QSize(120, 20), QSize(60, 60)})
            swap(*frame, shape);
        EXPECT_EQ(frame->GetRectWithCaptions(), before) << angle;
    }
}

// The size of the letters may depend on the present size of the picture, never on the way there.
// One frame goes back to 600 before each step, the other shrinks by 20 at a time down to 300. If a
// step started from letters that were already reduced, the second would drift away from the first.
TEST_F(ProductFrames, ANameIsAsLargeHoweverOftenItsPictureShrank)
{
    for (const QString &name :
         {u"ペンダントライト"_s, u"シーリングライト"_s, u"スリムフロアランプ"_s, u"3灯ペンダント"_s}) {
        CImageGuideBox *atOnce = Drop(Record().replace(u"ペンダント"_s, name));
        CImageGuideBox *inSteps = Drop(Record().replace(u"ペンダント"_s, name));
        for (int side = 600; side >= 300; side -= 20) {
            atOnce->MoveTo(Rect(700, 700, 1300, 1300));
            atOnce->MoveTo(Rect(700, 700, 700 + side, 700 + side));
            inSteps->MoveTo(Rect(700, 700, 700 + side, 700 + side));
            EXPECT_EQ(inSteps->GetCaption(CaptionLine::Name)->GetFontSize(),
                      atOnce->GetCaption(CaptionLine::Name)->GetFontSize())
                << name.toStdString() << side;
        }
    }
}

// The picture becomes 130 wide and 360 high, too narrow for the price. The price must keep the
// height of one line instead of breaking, and it may not stick out to the left by more than 10,
// although it usually lines up with the right edge.
TEST_F(ProductFrames, APriceBelowANarrowPictureStaysInOneLine)
{
    CImageGuideBox *frame = Drop(Record().replace(u"38500"_s, u"123200"_s));
    const int line = frame->GetCaption(CaptionLine::Price)->GetPositionRef().height();
    frame->MoveTo(Rect(700, 700, 830, 1060));
    EXPECT_EQ(frame->GetCaption(CaptionLine::Price)->GetPositionRef().height(), line);
    EXPECT_GE(frame->GetCaption(CaptionLine::Price)->GetPositionRef().left, 690);
}

// The anchor is the first mark and AddMarks brings the second, so dissolving gives two frames. The
// product was exchanged for a wider one in between: the new frame must take its size from the
// picture as it is now, not from the time when the mark was added.
TEST_F(ProductFrames, AProductOfAnotherShapeIsNotSqueezedWhenEachMarkGetsItsFrame)
{
    CImageGuideBox *frame = Drop(Record(), FrameKind::Equipment);
    frame->SetAnchor({100, 100});
    ASSERT_TRUE(frame->AddMarks({{200, 100}}));
    ASSERT_TRUE(QImage(60, 45, QImage::Format_RGB32).save(file));
    ASSERT_TRUE(frame->AcceptDrop(CDropInfo(Record()), nullptr));

    const CDrawObjList frames = frame->DissolveCombination();
    ASSERT_EQ(frames.size(), 2);
    EXPECT_EQ(frames[1]->GetPositionRef().size(), frame->GetPositionRef().size());
}

// The plan lies at 0 to 1000 and 0 to 600, its middle at (500, 300). Flipping takes the mark from
// x = 100 to 1000 - 100 = 900. The next step is half a turn, to (100, 500). Then a quarter turn
// makes the distance (-400, 200) from the middle into (200, 400), which is (700, 700). The second
// mark lies on the middle and may not move.
TEST_F(ProductFrames, MarksStayOnWhatTheyStandOnWhenTheirPlanTurns)
{
    auto made = std::make_unique<CDrawImage>(Rect(), page);
    ASSERT_TRUE(made->PlacePictureFile(file, {}, false));
    auto *plan = static_cast<CDrawImage *>(page->Add(std::move(made)));
    plan->SetPosition({0, 0, 1000, 600});
    CImageGuideBox *frame = Drop(Record(), FrameKind::Equipment);
    frame->SetAnchor({100, 100});
    // The link is what ties the marks to this plan; it holds the serial id, not a pointer.
    frame->SetLinkId(plan->GetSerialId());
    ASSERT_TRUE(frame->AddMarks({{500, 300}}));
    plan->Flip(Mirror::Horizontal);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(900, 100));
    plan->RotateStep(3, nullptr);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(100, 500));
    plan->SetAngle(90);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(700, 700));
    EXPECT_EQ(frame->GetMarkPosition(1), QPoint(500, 300)) << "in the middle";

    // Upright and flipped back, the plan now shows the left half of its picture, 30 of 60 pixels,
    // on half the width. The mark at x = 800 lies beyond its edge, and must turn with it all the
    // same: around the new middle (250, 300) it goes to 500 - 800 = -300 and 600 - 500 = 100.
    plan->SetAngle(0);
    plan->Flip(Mirror::Horizontal);
    plan->SetPosition({0, 0, 500, 600});
    plan->SetCrop({0, 0, 30, 60});
    frame->MoveMark(0, {800, 500}); // on what is trimmed off
    plan->SetAngle(180);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(-300, 100));
}

// Each mark on the plan is one piece, so three marks make 3 x 38,500 = 115,500 yen. Mark 0 is the
// anchor and those added count from 1. When mark 0 is removed, the next one becomes the anchor and
// the rest move up, which is why the second removal takes the mark at (300, 100). With one piece
// left, the caption of the quantity goes away.
TEST_F(ProductFrames, FurtherMarksRaiseQuantityAndPrice)
{
    CImageGuideBox *frame = Drop(Record(), FrameKind::Equipment);
    CEquipInfo look;
    look.markNumber = 3;
    frame->SetEquipInfo(look);
    frame->SetAnchor({100, 100});
    EXPECT_TRUE(frame->AddMarks({{200, 100}, {300, 100}}));
    EXPECT_EQ(frame->GetQuantity(), 3);
    EXPECT_EQ(frame->GetMarkPosition(2), QPoint(300, 100));
    EXPECT_EQ(Text(*frame, CaptionLine::Other), u"× 3"_s);
    EXPECT_EQ(Text(*frame, CaptionLine::Price), u"¥115,500"_s);
    EXPECT_EQ(GetProductRow(*frame).Amount(), 115500);
    frame->RemoveMark(0);
    EXPECT_EQ(frame->GetAnchor(), QPoint(200, 100));
    frame->RemoveMark(1);
    EXPECT_EQ(Text(*frame, CaptionLine::Price), u"¥38,500"_s);
    EXPECT_FALSE(frame->GetCaption(CaptionLine::Other));
}

// A value that is lost on reading, or written differently the second time, shows up as a
// difference in the bytes. Comparing the copies alone would also pass for two empty files, hence
// the check of the size. The values read afterwards are those of the frame with two marks: 2 x
// 38,500 = 77,000 yen.
TEST_F(ProductFrames, SavingReopeningAndSavingGivesTheSameBytes)
{
    CImageGuideBox *frame = Drop(Record(), FrameKind::Equipment);
    CEquipInfo look;
    look.markNumber = 3;
    look.roomName = u"寝室"_s;
    frame->SetEquipInfo(look);
    frame->SetAnchor({100, 100});
    frame->AddMarks({{200, 100}});
    Drop(Record(u"2"_s));
    const QString first = folder.filePath(u"a.dmt"_s), second = folder.filePath(u"b.dmt"_s);
    ASSERT_TRUE(board.SaveCopy(first));
    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(first));
    ASSERT_TRUE(opened.SaveCopy(second));
    EXPECT_GT(BytesOf(first).size(), 1000);
    EXPECT_EQ(BytesOf(first), BytesOf(second));
    const auto *again = dynamic_cast<const CImageGuideBox *>(ListProducts(opened).value(0).frame);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetQuantity(), 2);
    EXPECT_EQ(Text(*again, CaptionLine::Price), u"¥77,000"_s);
    EXPECT_EQ(again->GetRoomName(), u"寝室"_s);
}

// A caption that was dragged away keeps its place when the texts are renewed, and the price beside
// it doesn't move sideways to fill the gap. LayoutCaptions(true) is the way back: it gives up the
// chosen place and puts the name below the picture again.
TEST_F(ProductFrames, ACaptionThatWasMovedStaysThere)
{
    CImageGuideBox *frame = Drop(Record());
    CDrawEdit *name = frame->GetCaption(CaptionLine::Name);
    name->Offset(0, -900);
    const Rect chosen = name->GetPositionRef();
    const Rect price = frame->GetCaption(CaptionLine::Price)->GetPositionRef();
    frame->UpdateEquipTexts();
    EXPECT_EQ(frame->GetCaption(CaptionLine::Name)->GetPositionRef(), chosen);
    EXPECT_EQ(frame->GetCaption(CaptionLine::Price)->GetPositionRef().left, price.left);
    frame->LayoutCaptions(true);
    EXPECT_GT(frame->GetCaption(CaptionLine::Name)->GetPositionRef().top, 1300);
}

// Letters three times as large make the name higher, so the part number has to move down below it.
// The price was moved aside before, and the renewal must leave it alone. The pointers are used
// across several renewals, so these must keep the caption objects instead of making new ones.
TEST_F(ProductFrames, CaptionsMakeRoomForLargerLetters)
{
    const CImageGuideBox *frame = Drop(Record());
    RenewDerived(board);
    CDrawEdit *name = frame->GetCaption(CaptionLine::Name), *number = frame->GetCaption(CaptionLine::PartNumber),
              *price = frame->GetCaption(CaptionLine::Price);
    price->Offset(2000, 0);
    const Rect moved = price->GetPositionRef();
    RenewDerived(board);
    name->SetFontSize(3 * name->GetFontSize());
    RenewDerived(board);
    EXPECT_GE(number->GetPositionRef().top, name->GetPositionRef().bottom);
    EXPECT_EQ(price->GetPositionRef(), moved);
}

TEST_F(ProductFrames, CaptionsGetSmallerWithTheirPicturesAndComeBack)
{
    CImageGuideBox *upper = Drop(Record()), *lower = Drop(Record());
    lower->Offset(0, 900);
    CImageGroup *group = GroupObjects(*page, {upper, lower}, {});
    // The rim of a group doesn't grow or shrink with its content, so it is taken off before
    // scaling and added again. With a rim of 10, a width of 1010 becomes 1000 x 0.4 + 10 = 410,
    // and with 2.5 it is 1010 again. Scaling the whole width would give the pictures a slightly
    // different factor.
    const auto resize = [&](double factor) {
        const QSize rim = group->GetRim();
        group->ResizeTo((group->GetPositionRef().size() - rim) * factor + rim);
    };
    const CDrawEdit *price = upper->GetCaption(CaptionLine::Price);
    const Rect before = price->GetPositionRef();
    const double points = price->GetFontSize();
    // Smaller paper would mean smaller captions for new frames. Those that are there already
    // belong to pictures that keep their size, so renewing may not touch them.
    page->SetPaper({210, 148}, 1);
    RenewDerived(board);
    EXPECT_EQ(price->GetPositionRef(), before) << "the pictures stay as they are";
    resize(0.4);
    EXPECT_NEAR(price->GetFontSize(), 0.4 * points, 1);
    EXPECT_LT(price->GetPositionRef().bottom, lower->GetPositionRef().top);
    // 0.4 x 2.5 is 1, so the size of the letters must come back exactly. Places are whole numbers
    // and may be off by a few units.
    resize(2.5);
    EXPECT_EQ(price->GetFontSize(), points);
    EXPECT_LE((price->GetPositionRef().topLeft() - before.topLeft()).manhattanLength(), 6);
}

// A mark shrinks when the plan it is linked to is resized in the same group: 50 becomes 25.
// Grouped with another picture, the frame shrinks too, but its mark stands on a plan that keeps
// its size, and stays at about 50.
TEST_F(ProductFrames, MarksGetSmallerWithTheirPlanNotWithWhatStandsBesideIt)
{
    for (const bool withPlan : {true, false}) {
        auto *plan = AddTo<CDrawImage>(*page, {2000, 500, 3000, 1500}),
             *other = AddTo<CDrawImage>(*page, {0, 0, 500, 500});
        CImageGuideBox *frame = Drop(Record(), FrameKind::Equipment);
        CEquipInfo look;
        look.markNumber = 1;
        frame->SetEquipInfo(look);
        frame->SetAnchor({2500, 1000});
        frame->SetLinkId(plan->GetSerialId());
        CImageGroup *group = GroupObjects(*page, {frame, withPlan ? plan : other}, {});
        group->ResizeTo(group->GetPositionRef().size() / 2);
        EXPECT_NEAR(frame->GetEquipInfo().markWidth, withPlan ? 25 : 50, 3);
    }
}

// While the size is automatic, a name that needs more room gets smaller letters, down to three
// quarters of the usual, and the usual ones again when the room is back. Beyond that limit it
// takes more height, and the part number moves down. A size that was set on the caption itself
// ends this: it stays when the picture is halved.
TEST_F(ProductFrames, ALongNameGetsSmallerLettersWhileNobodyChoseTheirSize)
{
    CImageGuideBox *frame = Drop(Record());
    CDrawEdit *name = frame->GetCaption(CaptionLine::Name);
    const Rect whole = frame->GetPositionRef(), half(whole.topLeft(), whole.size() / 2);
    const double usual = name->GetFontSize();
    frame->MoveTo(half);
    EXPECT_LT(name->GetFontSize(), usual);
    EXPECT_GE(name->GetFontSize(), usual * 0.75);
    frame->MoveTo(whole);
    EXPECT_EQ(name->GetFontSize(), usual);
    frame->TakeCaptionText(CaptionLine::Name, u"ダイニング用ペンダントライト"_s);
    EXPECT_LT(name->GetFontSize(), usual);
    const QString longer = u"ダイニング用ペンダントライト 3灯式 引掛シーリング"_s;
    // The caption already holds the new text when the frame takes it over, so the frame can't rely
    // on a difference between the two to notice that the layout must change.
    name->SetText(longer);
    frame->TakeCaptionText(CaptionLine::Name, longer);
    EXPECT_GE(frame->GetCaption(CaptionLine::PartNumber)->GetPositionRef().top, name->GetPositionRef().bottom);

    name->SetFontSize(usual + 4);
    frame->MoveTo(half);
    EXPECT_EQ(name->GetFontSize(), usual + 4);
}

TEST_F(ProductFrames, WithOnePriceTheOtherFollowsByTheRateOfTheBoard) // 10 % on a new one
{
    CImageGuideBox *frame = Drop(u"<No>1<ファイル名>%1<品番>LP-1<品名>灯<価格>11000<数量>2"_s.arg(file));
    EXPECT_EQ(frame->GetPartData().unit, u"(税抜)¥20,000"_s); // of both, as the price beside it
    frame->SetQuantity(3);
    EXPECT_EQ(frame->GetPartData().unit, u"(税抜)¥30,000"_s);
    frame->SetQuantity(2);
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{2, 22000, 20000}));
    EXPECT_EQ(GetProductRow(*frame).NetPriceOf(2), u"20,000"_s);
    EXPECT_EQ(AmountWithoutTax(1234, 5), 1176);
}

// For the lamp just the price without tax is known, so the other follows the rate: 90,000 for two
// is 99,000 at 10 % and 97,200 at 8 %. The chair brings both prices, and both stay as given,
// though 39,000 at 8 % would be 42,120. A picture with nothing but a name is not counted.
TEST_F(ProductFrames, APriceWithoutTaxAloneAndAProductWithoutANumberCount)
{
    board.DefaultAttributes().taxRate = 10;
    CImageGuideBox *lamp = Drop(u"<No>1<ファイル名>%1<品番>FL-808<品名>灯<税抜価格>45000<数量>2"_s.arg(file));
    EXPECT_EQ(Text(*lamp, CaptionLine::Price), u"¥99,000"_s);
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{2, 99000, 90000}));
    board.DefaultAttributes().taxRate = 8;
    RenewDerived(board);
    EXPECT_EQ(Text(*lamp, CaptionLine::Price), u"¥97,200"_s);

    Drop(u"<No>1<ファイル名>%1<品名>椅子<税込価格>42800<税抜価格>39000<数量>4"_s.arg(file));
    Drop(u"<No>1<ファイル名>%1<品名>部屋の写真"_s.arg(file));
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{6, 97200 + 171200, 90000 + 156000}));

    // NotCounted takes the lamp out of the pieces as well as out of both sums; the four chairs
    // remain.
    CEquipInfo shownOnly;
    shownOnly.kind = CEquipInfo::NotCounted;
    lamp->SetEquipInfo(shownOnly);
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{4, 171200, 156000}));
}

// What is typed into a caption is the price of all pieces shown there: 60,000 for two chairs, not
// for one. The amount with tax follows, whichever prices the record came with. A bare number is
// put into the usual form, while text with words or signs of its own is kept as typed.
TEST_F(ProductFrames, ATypedPriceWithoutTaxCountsAndTheOtherFollows)
{
    board.DefaultAttributes().taxRate = 10;
    for (const QString &prices : {u"<税込価格>42900<税抜価格>39000"_s, u"<税込価格>42900"_s, u"<税抜価格>39000"_s,
                                  u"<価格>39,000円（税抜）"_s}) {
        CImageGuideBox *chair = Drop(u"<No>1<ファイル名>%1<品名>椅子%2<数量>2"_s.arg(file, prices));
        chair->SetDisplayMask(0x104); // both
        for (const QString &typed : {u"60000"_s, u"(税抜)¥60,000"_s, u"特価 60,000円"_s}) {
            chair->TakeCaptionText(CaptionLine::Unit, typed);
            EXPECT_EQ(Text(*chair, CaptionLine::Unit), typed == u"60000"_s ? u"(税抜)¥60,000"_s : typed);
            EXPECT_EQ(Text(*chair, CaptionLine::Price), u"¥66,000"_s);
            EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{2, 66000, 60000}));
        }
        // Without this, the chairs of earlier rounds would be in the sums of the next one.
        chair->Delete();
    }
}

TEST_F(ProductFrames, AnotherRateOfTaxReachesCaptionsAndSums)
{
    board.DefaultAttributes().taxRate = 10;
    CImageGuideBox *frame = Drop(u"<No>1<ファイル名>%1<品番>LP-1<品名>灯<価格>11000"_s.arg(file));
    CImageGuideBox *given = Drop(Record());
    board.DefaultAttributes().taxRate = 8;
    RenewDerived(board);
    EXPECT_EQ(frame->GetPartData().unit, u"(税抜)¥10,186"_s);
    EXPECT_EQ(given->GetPartData().unit, u"(税抜)¥35,000"_s);
    EXPECT_EQ(AddUp(ListProducts(board)).withoutTax, 10186 + 35000);
    frame->TakeCaptionText(CaptionLine::Price, u"1,080"_s);
    EXPECT_EQ(frame->GetPartData().unit, u"(税抜)¥1,000"_s);
    EXPECT_EQ(AddUp(ListProducts(board)).withoutTax, 1000 + 35000);
    given->TakeCaptionText(CaptionLine::Price, OpenPrice.toString());
    EXPECT_EQ(given->GetPartData().unit, QString());
}

// Hiding a caption changes nothing in the sums. Emptying it, or typing words without an amount,
// makes the price 0, whichever of the two captions it is, but the product itself still counts as
// one piece.
TEST_F(ProductFrames, AnEmptiedPriceCountsNoMoreAndAHiddenOneDoes)
{
    CImageGuideBox *frame = Drop(Record());
    frame->HideCaption(CaptionLine::Price);
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{1, 38500, 35000}));
    frame->SetDisplayMask(0x104);
    for (const CaptionLine line : {CaptionLine::Price, CaptionLine::Unit}) {
        for (const QString &typed : {QString(), u"近日発売"_s}) {
            frame->TakeCaptionText(line, typed);
            frame->UpdateEquipTexts();
            // Words typed as the price without tax stay in that caption and leave the other empty,
            // so that they aren't shown twice; the list still gives them as the price. An emptied
            // caption of either kind leads to the text for an open price.
            const bool isNet = line == CaptionLine::Unit;
            const QString listed = typed.isEmpty() ? OpenPrice.toString() : typed;
            EXPECT_EQ(Text(*frame, CaptionLine::Price), isNet && !typed.isEmpty() ? QString() : listed);
            EXPECT_EQ(GetProductRow(*frame).PriceOf(1), listed);
            EXPECT_EQ(frame->GetPartData().unit, isNet ? typed : QString());
            EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{1, 0, 0}));
            // Puts the amounts back for the next round, and shows that the rate of tax survived:
            // 38,500 gives 35,000 again.
            frame->TakeCaptionText(CaptionLine::Price, u"38500"_s);
            EXPECT_EQ(Text(*frame, CaptionLine::Unit), u"(税抜)¥35,000"_s);
        }
    }
}

// A frame on a plan is listed even if nothing is known but its picture; the same picture elsewhere
// is a photograph. Once something is typed as its price, be it words, the photograph is listed
// too, after the first frame.
TEST_F(ProductFrames, AreListedWithoutAPriceAndWithTheWordsInItsPlace)
{
    CImageGuideBox *onPlan = Drop(u"<No>1<ファイル名>%1"_s.arg(file), FrameKind::Equipment);
    CImageGuideBox *photograph = Drop(u"<No>1<ファイル名>%1"_s.arg(file));
    EXPECT_EQ(ListProducts(board).size(), 1);
    EXPECT_EQ(ListProducts(board).value(0).frame, onPlan);
    for (CImageGuideBox *frame : {onPlan, photograph})
        for (const QString &typed : {u"別途お見積り"_s, u"1,000"_s, u"見積中"_s}) {
            frame->TakeCaptionText(CaptionLine::Unit, typed);
            EXPECT_EQ(ListProducts(board).last().frame, frame);
            EXPECT_EQ(ListProducts(board).last().NetPriceOf(1), typed);
        }
    const QString other = folder.filePath(u"other.png"_s);
    ASSERT_TRUE(QFile::copy(file, other));
    // Same picture file and same words: the two count as one product, although one of them is on a
    // plan.
    EXPECT_EQ(IdentityOf(*onPlan), IdentityOf(*photograph));
    EXPECT_NE(IdentityOf(*onPlan), IdentityOf(*Drop(u"<No>1<ファイル名>%1"_s.arg(other))));
}

// 5 yen with tax are 4.5 without, rounded up to 5. A rate worked out from that pair would be 0 %,
// and the corrected price would then have 38,500 without tax too. So the rate may not be taken
// from rounded amounts.
TEST_F(ProductFrames, KeepTheirRateOfTaxWhenAMistypedPriceIsCorrected)
{
    board.DefaultAttributes().taxRate = 10;
    CDrawPart *frame = Drop(Record());
    for (const QString &price : {u"5"_s, u"38,500"_s})
        frame->TakeCaptionText(CaptionLine::Price, price);
    EXPECT_EQ(AddUp(ListProducts(board)), (ProductTotals{1, 38500, 35000}));
}

TEST_F(ProductFrames, CountAPriceWithItsDiscountInWords)
{
    // The amount to pay has to be found among percentages, counts, dates, sizes, discounts and
    // postage. A price after an arrow wins over the one before it. A reduction after a price is
    // taken off, 268,000 - 18,000 = 250,000, but in brackets it merely explains. Where both are
    // given, the price with tax counts; one marked as without tax gets 10 % added: 42,000 becomes
    // 46,200. Words for "free" give 0, whatever number follows.
    const struct
    {
        QString typed;
        int amount;
    } cases[] = {{u"10%引き 241,200円"_s, 241'200},
                 {u"２割引　94,400円"_s, 94'400},
                 {u"5,000円引き ¥33,500"_s, 33'500},
                 {u"268,000円 → 241,200円"_s, 241'200},
                 {u"241,200円（10%引）"_s, 241'200},
                 {u"▲5,000円"_s, -5'000},
                 {u"-¥5,000"_s, -5'000},
                 {u"−5,000"_s, -5'000},
                 {u"特価 - 5,000円"_s, 5'000},
                 {u"3点セット 98,000円"_s, 98'000},
                 {u"1式 128,000円"_s, 128'000},
                 {u"W1600 156,000円"_s, 156'000},
                 {u"7/31まで 98,000円"_s, 98'000},
                 {u"980円（1000枚入）"_s, 980},
                 {u"3台 36,000"_s, 36'000},
                 {u"¥35,000（税込 ¥38,500）"_s, 38'500},
                 {u"38,500円（税抜35,000円、税込10%）"_s, 38'500},
                 {u"268,000円のところ241,200円"_s, 241'200},
                 {u"定価268,000円のところ241,200円"_s, 241'200},
                 {u"定価 268,000円"_s, 268'000},
                 {u"定価 36,000円（1脚）"_s, 36'000},
                 {u"5,000円OFF 98,000円"_s, 98'000},
                 {u"35,000円（税抜） 38,500円（税込）"_s, 38'500},
                 {u"42,000円（税抜）"_s, 46'200},
                 {u"35,000円＋税"_s, 38'500},
                 {u"9万8千円"_s, 98'000},
                 {u"送料3,000円 98,000円"_s, 98'000},
                 {u"120,000円から98,000円"_s, 98'000},
                 {u"98,000円（送料3,000円別）"_s, 98'000},
                 {u"税込 38,500円 / 税抜 35,000円"_s, 38'500},
                 {u"268,000円 ▲18,000円"_s, 250'000},
                 {u"¥128,000 ▲¥8,000"_s, 120'000},
                 {u"128,000円 −8,000円"_s, 120'000},
                 {u"128,000円 値引き ▲8,000円"_s, 120'000},
                 {u"268,000円 値引18,000円"_s, 250'000},
                 {u"268,000円 ▲18,000円 → 240,000円"_s, 240'000},
                 {u"250,000円（▲18,000円）"_s, 250'000},
                 {u"5,000円値引き 33,500円"_s, 33'500},
                 {u"無料（通常 ¥128,000）"_s, 0},
                 {u"サービス（92,000円）"_s, 0},
                 {u"10%引き"_s, 0},
                 {u"0円"_s, 0},
                 {u"38,500"_s, 38'500},
                 {u"38,600\n"_s, 38'600}};
    board.DefaultAttributes().taxRate = 10;
    CDrawPart *frame = Drop(Record());
    // One frame takes all the texts, so an amount, sign or tax mark left over from one of them
    // would spoil the next.
    for (const auto &[typed, amount] : cases) { // one after the other, as a customer bargains
        frame->TakeCaptionText(CaptionLine::Price, typed);
        const ProductTotals sum = AddUp(ListProducts(board));
        EXPECT_EQ(sum.withTax, amount) << qPrintable(typed);
        EXPECT_EQ(sum.withoutTax, AmountWithoutTax(amount, 10)) << qPrintable(typed);
    }
    // This is the last case of the table: its line break is gone and the plain number has the
    // usual form. A case added at the end changes what is expected here.
    EXPECT_EQ(frame->GetPriceText(), u"¥38,600"_s);
}

// Another room or a renewal of the texts doesn't touch the amount, so the typed words stay. With a
// second piece they would be wrong, and the caption shows the new amount alone: 2 x 34,650 =
// 69,300.
TEST_F(ProductFrames, KeepTheWordsOfAPriceUntilItChanges)
{
    CImageGuideBox *frame = Drop(Record());
    for (const QString &typed : {u"10%引き 34,650円"_s, u"価格はお問い合わせください"_s}) {
        frame->TakeCaptionText(CaptionLine::Price, typed);
        frame->SetRoomName(u"書斎"_s);
        frame->UpdateEquipTexts();
        EXPECT_EQ(frame->GetPriceText(), typed);
    }
    frame->TakeCaptionText(CaptionLine::Price, u"10%引き 34,650円"_s);
    frame->SetQuantity(2);
    EXPECT_EQ(frame->GetPriceText(), u"¥69,300"_s);
}

TEST_F(ProductFrames, HoldAnyPriceAndQuantityOfAnAlbum)
{
    const struct
    {
        QString quantity;
        int pieces;
    } cases[] = {{u"1,200"_s, 1200}, {u"１２"_s, 12},         {u"0"_s, 1},
                 {u"-3"_s, 1},       {u"1箱（12個入）"_s, 1}, {u"99999999999"_s, mostPieces}};
    // The "1," in front is the number of the kind, and just that one is cut off: "1,1,200" is
    // 1,200 pieces. Zero, negative and unclear quantities become one piece, and one that is too
    // large stops at mostPieces.
    for (const auto &[quantity, pieces] : cases)
        EXPECT_EQ(Drop(Record(u"1,"_s + quantity))->GetQuantity(), pieces) << qPrintable(quantity);

    // These amounts don't fit into 32 bits, and thirty nines don't fit into 64 either; the result
    // must stop at mostYen instead of overflowing. Units of ten thousand may have a fraction or a
    // rest behind them: 128.5 of them are 1,285,000, and 12 of them with 8,000 are 128,000.
    EXPECT_EQ(FormatPrice(u"1234567890123"_s), u"¥1,234,567,890,123"_s);
    EXPECT_EQ(Price::Read(u"1234567890123"_s, {}).WithTax(2, 10), 2'469'135'780'246);
    EXPECT_EQ(Price::Read(u"9"_s.repeated(30), {}).WithTax(mostPieces, 10), mostYen);
    EXPECT_EQ(AmountOf(u"約128.5万円"_s), 1'285'000);
    EXPECT_EQ(AmountOf(u"12万8,000円"_s), 128'000);
    EXPECT_EQ(AmountOf(u"1 "_s.repeated(100'000)), 1); // and soon
}

TEST_F(ProductFrames, RelatedPicturesAreCopiedWithTheirFrameAndGoWithTheProduct)
{
    CImageGuideBox *frame = Drop(Record()), *related = Drop(Record());
    CDrawPart::PartData data = frame->GetPartData();
    data.relatedImages = {related->GetId()};
    frame->SetPartData(data);

    // Just the frame is handed over for copying. Its related picture comes along without being
    // asked for, gets an id of its own, and isn't among the returned copies. If the copy kept the
    // old id, both frames would share one picture.
    const CDrawObjList copies = InsertClones(*page, CloneObjects({frame}), {.samePage = true});
    ASSERT_EQ(copies.size(), 1);
    const auto &copy = static_cast<const CImageGuideBox &>(*copies.first());
    const QList<quint16> own = copy.GetPartData().relatedImages;
    ASSERT_EQ(own.size(), 1);
    EXPECT_NE(own.first(), related->GetId());
    EXPECT_TRUE(page->FindObject(own.first()));

    // The id is read before the drop, because the drop deletes the object. A new product takes the
    // related pictures of the old one away, but those of the copy have to stay.
    const quint16 id = related->GetId();
    ASSERT_TRUE(frame->AcceptDrop(CDropInfo(Record()), nullptr));
    EXPECT_FALSE(page->FindObject(id));
    EXPECT_TRUE(page->FindObject(own.first()));
}

// Damaged boards hold objects that belong to each other.
TEST_F(ProductFrames, PicturesThatBelongToEachOtherAreChangedAndDeletedOnce)
{
    const auto relate = [](CImageGuideBox &frame, const CDrawObj &picture) {
        CDrawPart::PartData data = frame.GetPartData();
        data.relatedImages = {picture.GetId()};
        frame.SetPartData(data);
    };
    // Each names the other as its related picture. Locking, showing, raising and deleting pass
    // from a frame to its related pictures, so without a check for those already visited they
    // would go round forever. After the deletion neither pointer may be used, hence the new frames
    // below.
    CImageGuideBox *frame = Drop(Record()), *other = Drop(Record());
    relate(*frame, *other);
    relate(*other, *frame);
    frame->SetLock(true);
    frame->SetShown(false);
    frame->BringToFront();
    EXPECT_TRUE(frame->IsLocked());
    frame->Delete();

    frame = Drop(Record(), FrameKind::Equipment);
    other = Drop(Record(), FrameKind::Equipment);
    relate(*other, *frame);
    // The second frame is merged into the first and goes away, and its related picture is that
    // very first frame. It must not be deleted along with the second.
    frame->CombineFrames({frame, other});
    EXPECT_EQ(frame->GetMarkCount(), 2);

    CDrawImage *plans[2];
    for (CDrawImage *&plan : plans) {
        plan = AddTo<CDrawImage>(*page, {0, 0, 900, 900});
        plan->SetScaleImage(true);
    }
    // The same circle, here through the links of two pictures. The list of the page is searched by
    // address afterwards, so the deleted object itself is not touched.
    plans[0]->SetLinkId(plans[1]->GetSerialId());
    plans[1]->SetLinkId(plans[0]->GetSerialId());
    plans[0]->Delete();
    EXPECT_FALSE(page->GetObjects().contains(plans[0]));
}

// A mark without a frame can't be drawn or asked for its place, so it must be gone after writing
// and reading, without the archive counting as broken.
TEST(CombinedFrames, AMarkThatLostItsFrameIsLeftOut)
{
    CImageGuideBoxCombine marks;
    marks.members.push_back(std::make_unique<CImageGuideBoxObj>());
    QBuffer stored;
    stored.open(QIODevice::WriteOnly);
    CArchive out(&stored);
    marks.Serialize(out);
    // Closing comes before the bytes are used, so that whatever the archive still holds has
    // reached the buffer.
    ASSERT_TRUE(out.Close());
    CArchive in(stored.data());
    CImageGuideBoxCombine read;
    read.Serialize(in);
    EXPECT_TRUE(in.ok());
    EXPECT_TRUE(read.members.empty());

    // Derived just to reach the protected member: a combination without further marks. Removing
    // mark 0 must then do nothing, since a frame has at least one.
    struct Frame : CImageGuideBox
    {
        Frame() { m_combination = std::make_unique<CImageGuideBoxCombine>(); }
    } frame;
    frame.RemoveMark(0);
    EXPECT_EQ(frame.GetMarkCount(), 1);
}

// Boards of other programs don't say which captions are shown.
TEST_F(ProductFrames, ABoardWithoutAChoiceOfCaptionsKeepsThoseItHas)
{
    CImageGuideBox *frame = Drop(Record());
    frame->SetDisplayMask(KindOf(CaptionLine::Name).bit);
    QBuffer stored;
    stored.open(QIODevice::WriteOnly);
    CArchive out(&stored);
    frame->Serialize(out);
    ASSERT_TRUE(out.Close());
    // The test swaps the stored mask for a value that the reader doesn't know. It has to occur
    // exactly once in the bytes, or the replacement would change another value as well. With no
    // usable choice the reader goes by the captions that are there: the name was shown, the price
    // was not.
    const QByteArray mask = QByteArray::fromHex("6d000000"), unknown = QByteArray::fromHex("6d6d0000");
    ASSERT_EQ(stored.data().count(mask), 1);
    CArchive in(QByteArray(stored.data()).replace(mask, unknown));
    CImageGuideBox read;
    read.Serialize(in);
    ASSERT_TRUE(in.ok());
    EXPECT_TRUE(read.GetPartData().displayMask & KindOf(CaptionLine::Name).bit);
    EXPECT_FALSE(read.GetPartData().displayMask & KindOf(CaptionLine::Price).bit);
}

// The frame is dropped as a plain one and gets a mark number afterwards. After reading, the number
// has to be enough to show the mark, whatever kind is stored.
TEST_F(ProductFrames, ShowTheirMarkAlsoWhereABoardCallsThemPlain)
{
    CImageGuideBox *frame = Drop(Record());
    CEquipInfo look;
    look.markNumber = 3;
    frame->SetEquipInfo(look);
    QBuffer stored;
    stored.open(QIODevice::WriteOnly);
    CArchive out(&stored);
    frame->Serialize(out);
    ASSERT_TRUE(out.Close());
    CArchive in(stored.data());
    CImageGuideBox read;
    read.Serialize(in);
    EXPECT_TRUE(in.ok() && read.HasMark());
}

// "1,1200" has the number of its kind in front and means 1200, but "1,200" beside a name without
// such a number is a price with a separator. Cutting there would leave 200 yen.
TEST(DropRecords, AlbumsNumberTheirValuesAndOthersDoNot)
{
    const auto album = SplitDropRecords(u"<No>1<品名>0,椅子<税込価格>1,1200<No>2<品名>0,机"_s);
    ASSERT_EQ(album.size(), 2u);
    EXPECT_EQ(album[0].GetValue(u"税込価格"_s), u"1200"_s);
    EXPECT_EQ(album[1].GetValue(u"品名"_s), u"机"_s);
    EXPECT_EQ(SplitDropRecords(u"<No>1<品名>椅子<税込価格>1,200"_s)[0].GetValue(u"税込価格"_s), u"1,200"_s);
}

// Names match across full and half width, capitals, and the two kana scripts. There are three
// names but two values: the list is filled up to three, and a number that isn't there reads as -1.
// A price of 0 in a record means an open price, and the price without tax that came with it is
// dropped.
TEST(ProductInfo, NamesAreFoundInEveryWidthAndCase)
{
    CImageGuideInfo info(u"KeyID,カーテン,c"_s, u"5, 白"_s);
    EXPECT_EQ(info.values.size(), 3);
    EXPECT_EQ(info.GetValue(u"ｋｅｙｉｄ"), u"5"_s);
    EXPECT_EQ(info.GetValue(u"かーてん"), u"白"_s);
    EXPECT_EQ(info.GetIntValue(u"c"), -1);
    CDropInfo drop(u"<税込価格>0<税抜価格>100"_s);
    info.SetFromDropItem(drop);
    EXPECT_EQ(info.GetPrice(), Price::Read(OpenPrice.toString(), {}));
    EXPECT_EQ(info.GetValue(ProductKey::NetPrice), QString());
}

TEST(Captions, LieAroundTheirPictureAsChosen)
{
    const Rect picture(1000, 1000, 1600, 1600);
    const auto size = [](CaptionLine line, int) { return QSize(line == CaptionLine::Price ? 150 : 300, 50); };
    const QList<CaptionLine> lines{CaptionLine::Name, CaptionLine::Price, CaptionLine::Comment};
    const auto place = [&](CaptionPlace where) {
        CaptionSettings settings;
        settings.place = where;
        settings.pictureGap = 2;
        settings.gaps[CaptionLine::Comment] = 3;
        return PlaceCaptions(picture, lines, size, settings);
    };
    const QList<Rect> below = place(CaptionPlace::BelowLeft);
    EXPECT_EQ(below[0].topLeft(), QPoint(993, 1620)); // its letters begin at the picture's edge
    EXPECT_EQ(QPoint(below[1].right, below[1].top), QPoint(1607, 1678));
    EXPECT_EQ(below[2].top, 1620 + 2 * 58 + 30);
    EXPECT_EQ(place(CaptionPlace::AboveLeft)[2].top + 58, 980);
    EXPECT_EQ(place(CaptionPlace::RightTop)[0].topLeft(), QPoint(1620, 1000));
    EXPECT_EQ(place(CaptionPlace::BelowCentre)[2].center().x(), 1300);
    for (const Rect &left : place(CaptionPlace::LeftBottom))
        EXPECT_TRUE(left.right <= 990 && left.bottom <= 1600);
}

// Nine letters of 26 x 30 stand in for the name. At 60 wide, two would fit and make five lines, so
// the caption gets wider than its picture: five letters, 130 wide, in two lines. At 210 eight
// would fit and leave one alone; 5 and 4 is the better break.
TEST(Captions, ANameBelowANarrowPictureHasNoMoreThanTwoLines)
{
    const auto size = [](CaptionLine, int width) { // of nine letters
        const int inLine = std::clamp(width / 26, 1, 9);
        return QSize(inLine * 26, (9 + inLine - 1) / inLine * 30);
    };
    EXPECT_EQ(PlaceCaptions({0, 0, 60, 400}, {CaptionLine::Name}, size, {}).first().size(), QSize(5 * 26, 2 * 30));
    EXPECT_EQ(PlaceCaptions({0, 0, 210, 400}, {CaptionLine::Name}, size, {}).first().size(), QSize(5 * 26, 2 * 30))
        << "no letter stands alone";
}

// Small paper makes frames smaller only while the settings equal those that the program came with.
// If saving and reading changed a setting slightly, the board would seem to have its own, and its
// frames would be larger after reopening. The comparison is exact: 0.7, not 210 / 297.
TEST_F(ProductFrames, AreAsSmallOnSmallPaperInABoardThatWasSaved)
{
    const QTemporaryDir folder;
    CMultiDoc made, read;
    made.OnNewDocument();
    made.GetPage(made.FindNormalPage(0))->SetPaper({210, 297}, 0);
    ASSERT_TRUE(made.OnSaveDocument(folder.filePath(u"a.dmt"_s)));
    ASSERT_TRUE(read.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    EXPECT_EQ(GetFrameScale(*made.GetPage(made.FindNormalPage(0))), 0.7);
    EXPECT_EQ(GetFrameScale(*read.GetPage(read.FindNormalPage(0))), 0.7);
}

TEST_F(ProductFrames, LayOutWhatIsTypedLaterInTheirOwnSize)
{
    for (const double factor : {0.5, 1.5, 2.}) {
        CImageGuideBox *usual = Drop(Record()), *resized = Drop(Record());
        // Place and size are multiplied from the origin of the page, so the expected place of a
        // resized caption is simply that of the usual one times the factor. The captions are
        // resized one by one, then their frame.
        const auto resize = [factor](CDrawObj &object) {
            const QRectF place = object.GetExactPlace();
            object.TakeShare({place.topLeft() * factor, place.size() * factor}, factor, nullptr);
        };
        for (CDrawObj *caption : resized->GetAttachedObjects())
            resize(*caption);
        resize(*resized);
        for (CImageGuideBox *frame : {usual, resized}) {
            frame->SettleCaptions();
            frame->TakeCaptionText(CaptionLine::Price, u"1236400"_s);
            frame->TakeCaptionText(CaptionLine::Name, u"リネンカーテン 遮光裏地付き 2枚組セット 幅200cm"_s);
            frame->SettleCaptions();
        }
        for (const CaptionLine line : {CaptionLine::Name, CaptionLine::PartNumber, CaptionLine::Price}) {
            const Rect before = usual->GetCaption(line)->GetPositionRef(),
                       now = resized->GetCaption(line)->GetPositionRef();
            const double near = 15 * std::max(factor, 1.); // letters have whole heights
            EXPECT_NEAR(now.left, before.left * factor, near) << factor << int(line);
            EXPECT_NEAR(now.top, before.top * factor, near) << factor << int(line);
            // Being a little off is allowed for the place, but a width clearly below the scaled
            // one would mean that the long text no longer fits its caption.
            EXPECT_GE(now.width(), before.width() * factor - 8) << factor << int(line) << ": it is cut off";
            EXPECT_NEAR(now.bottom, before.bottom * factor, near) << factor << int(line);
        }
    }
}

// A room says where a photograph was taken, not what it sells, and a kind with nothing behind it
// is no value. With a part number it is a product, and then the room can also be asked for by its
// longer name.
TEST_F(ProductFrames, TheRoomOfAPhotographMakesNoProductOfIt)
{
    const auto first = [](const QString &text) { return SplitDropRecords(text).front(); };
    EXPECT_FALSE(IsProductRecord(first(u"<No>1<ファイル名>/a.jpg<部屋>0,リビング"_s)));
    EXPECT_FALSE(IsProductRecord(CDropInfo(u"<No>1<ファイル名>/a.jpg<品名>0,<品番>0,<税込価格>1,"_s)))
        << "nothing but kinds";
    const CDropInfo product = first(u"<No>1<ファイル名>/a.jpg<品番>0,KT-2550<部屋>0,キッチン"_s);
    EXPECT_EQ(product.GetValue(u"部屋名"_s), u"キッチン"_s);
}
