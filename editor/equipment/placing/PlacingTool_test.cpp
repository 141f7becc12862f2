/*
 * Plays placements through as a user would, with drops, clicks, keys and dialogs, and compares the
 * resulting page with what the user may expect. The typical test drops a product on the plan,
 * marks its places, presses Return and then reads the frames, their marks and their lines; others
 * build frames directly to start from exact places. They share the fixture's board, view and plan,
 * whose corner lies at 1070, 430 unless a test moves or replaces it. Coordinates are tenths of a
 * millimetre, so paper of 420 mm is 4200 wide. Undo and opening a board put new objects in place
 * of the old, so pointers are looked up by id afterwards. Answers to dialogs are set up before the
 * action that opens them.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "dxfmeta/DxfFixture.h"
#include "editor/dialogs/properties/SelectionProperties.h"
#include "editor/document/Derived.h"
#include "editor/document/InsertClones.h"
#include "editor/document/ProductList.h"
#include "editor/drawobj/HousingObj.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/equipment/placing/FrameRoom.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/LeaderRoutes.h"
#include "editor/equipment/placing/PlacingFixture.h"
#include "editor/equipment/placing/PlanCalm.h"
#include "editor/equipment/placing/PlanLines.h"
#include "editor/frames/Captions.h"
#include "editor/frames/EquipMarks.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/ProductText.h"
#include "editor/image/FrameImage.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/EditSession.h"
#include "editor/view/InsertObjects.h"
#include "platform/Each.h"
#include "platform/WriteFile.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QImage>
#include <QLabel>
#include <QListWidget>
#include <QMessageBox>
#include <QPushButton>
#include <QSet>
#include <QTabWidget>

using namespace Qt::StringLiterals;

// The plain course of a placement: the drop opens the panel and changes nothing, clicks collect
// marks, and Return turns them into one frame. Of the three clicks the one beside the plan is
// passed over, so the panel counts 2 and the frame gets 2 marks.
TEST_F(PlacingTest, AProductGetsItsMarksAndAFrameBesideThePlan)
{
    const qsizetype before = Objects().size();
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    ASSERT_TRUE(Panel());
    EXPECT_EQ(Objects().size(), before); // nothing yet
    Click({1250, 520});
    Click({500, 500}); // beside the plan: nothing
    // With Shift the mark takes the height of the one before: the pointer is at 560, the first
    // mark at 520, and both end with the same y.
    Click({1700, 560}, Qt::ShiftModifier);
    EXPECT_EQ(Panel()->GetQuantity(), 2);
    Key(Qt::Key_Return);
    EXPECT_FALSE(Panel());

    ASSERT_EQ(Frames().size(), 1);
    const CImageGuideBox &frame = *Frames().first();
    EXPECT_EQ(frame.GetMarkCount(), 2);
    EXPECT_EQ(frame.GetMarkPosition(0).y(), frame.GetMarkPosition(1).y()); // aligned
    EXPECT_EQ(frame.GetPartNumber(), u"BR-310"_s);
    EXPECT_FALSE(frame.GetPositionRef().intersects(plan->GetPositionRef()));
    EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(frame.GetPositionRef()));
    ASSERT_TRUE(frame.GetLeaderLine());
    // The line starts at the first mark and not somewhere between the two, so the order of the
    // clicks matters here.
    EXPECT_EQ(frame.GetLeaderLine()->anchor, frame.GetMarkPosition(0));

    EXPECT_TRUE(commands.execute(undo)); // all of it is one step
    EXPECT_EQ(Objects().size(), before);
}

// The prompt compares the marks with the pieces that came with the product. With 2 pieces it asks
// for the first place, then the second, and then offers to finish. For a product that has a frame
// already the count goes on from its marks: 3 are there, so the next one is the fourth.
TEST_F(PlacingTest, ThePanelSaysWhenAllAreMarked)
{
    // Searches the labels by their text, so it does not matter which of them shows the prompt. It
    // asks for the panel at each call and therefore needs an open one; after Return there is none.
    const auto says = [this](const QString &text) {
        return std::ranges::any_of(Panel()->findChildren<QLabel *>(),
                                   [&](const QLabel *label) { return label->text().contains(text); });
    };
    Drop(Product(u"CH-210"_s, 2).GetText(), {2000, 1000});
    EXPECT_TRUE(says(u"1個目の場所をクリック"_s));
    Click({1250, 520});
    EXPECT_TRUE(says(u"2個目の場所をクリック"_s));
    Click({1450, 520});
    EXPECT_TRUE(says(u"「配置完了」で画像枠を配置"_s));
    Click({1650, 520}); // more may come anyway
    Key(Qt::Key_Return);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 3);

    Drop(Product(u"CH-210"_s).GetText(), {2000, 1000});
    EXPECT_TRUE(says(u"4個目の場所をクリック"_s));
    Click({1850, 520});
    EXPECT_TRUE(says(u"「配置完了」でマークを確定"_s)); // its frame is there
}

// The first Return has ended the placement when the second arrives. That one finds no placement to
// finish, so it may neither make a second frame nor add a mark to the first.
TEST_F(PlacingTest, EnterPressedTwiceFinishesOnce)
{
    PlaceByHand(u"BR-310"_s, {1250, 520});
    Key(Qt::Key_Return); // it waited while the frame was made
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 1);
}

// A drop during an open placement finishes that placement before the next begins. The finished one
// is an undo step of its own: Escape then gives up the second product, and a single undo removes
// the first.
TEST_F(PlacingTest, TheNextProductLeavesTheOneBeforeWhereItWasMarked)
{
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    Click({1250, 520});
    Drop(Product(u"SP-55"_s).GetText(), {2000, 1000});
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetPartNumber(), u"BR-310"_s);
    ASSERT_TRUE(Panel());
    Key(Qt::Key_Escape); // gives up only the second
    EXPECT_EQ(Frames().size(), 1);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Frames().isEmpty());
}

// Escape has two meanings here, closing the open list and giving up the placement. The list must
// claim the key while it is open, and the press that closes it must not reach the placement as
// well. So it takes two presses after the list is closed until the panel goes.
TEST_F(PlacingTest, EscapeBelongsToTheOpenListOfRooms)
{
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    Click({1250, 520});
    auto *rooms = Panel()->findChild<QComboBox *>();
    ASSERT_TRUE(rooms);
    rooms->showPopup();
    // Qt sends ShortcutOverride before it lets a shortcut take a key. Whoever accepts it gets the
    // key as an ordinary press, and the shortcut stays out of it.
    QKeyEvent question(QEvent::ShortcutOverride, Qt::Key_Escape, Qt::NoModifier);
    // Qt makes events accepted from the start. Without this the check below would hold even if the
    // list had not looked at the event.
    question.ignore();
    QCoreApplication::sendEvent(rooms->view(), &question);
    EXPECT_TRUE(question.isAccepted()); // or the window's command cancels everything
    rooms->hidePopup();
    Key(Qt::Key_Escape); // the same press, now that the list is closed
    EXPECT_TRUE(Panel());
    Key(Qt::Key_Escape);
    EXPECT_FALSE(Panel());
}

// Saving or leaving a page ends editing. With no mark yet there is nothing to keep and the panel
// stays open; with one mark the placement is completed as if Return had been pressed, and can be
// undone as usual.
TEST_F(PlacingTest, AMarkedProductIsOnThePageWhenThatIsSavedOrLeft)
{
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    view.EndEditing();
    EXPECT_TRUE(Panel()); // nothing is marked yet
    Click({1250, 520});
    view.EndEditing();
    EXPECT_FALSE(Panel());
    EXPECT_EQ(Frames().size(), 1);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Frames().isEmpty());
}

// Three pieces with two clicks: the third mark is added by the program, so the count of marks
// agrees with the pieces. Dropping the same product again then adds to its frame, 3 + 1 = 4, while
// a different part number gets a frame of its own.
TEST_F(PlacingTest, PiecesWithoutAPlaceStandBesideTheFirst)
{
    Drop(Product(u"SP-55"_s, 3).GetText(), {2000, 1000});
    Click({1250, 520});
    Click({1250, 900});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 3);

    // The same product again: its marks become more.
    Drop(Product(u"SP-55"_s).GetText(), {2000, 1000});
    EXPECT_FALSE(Panel()->findChild<QComboBox *>()->isEnabled()); // the frame has one room
    Click({2000, 900});
    Key(Qt::Key_Return);
    EXPECT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 4);

    // Another one gets the next number, and a place of its own.
    const int number = Frames().first()->GetMarkNumber();
    PlaceByHand(u"SP-56"_s, {1300, 560});
    ASSERT_EQ(Frames().size(), 2);
    EXPECT_EQ(Frames().last()->GetMarkNumber(), number + 1);
    EXPECT_FALSE(Frames().first()->GetPositionRef().intersects(Frames().last()->GetPositionRef()));
}

// A quantity has an upper limit of 99. Of 1200 ordered pieces 99 are placed, and a message names
// the product with both numbers, so that the difference does not go unnoticed.
TEST_F(PlacingTest, WhoGetsFewerPiecesThanTheAlbumSaysIsTold)
{
    QString told;
    // The text is copied out while the dialog is open, because the dialog is gone when the checks
    // run.
    AnswerNextDialog([&](QDialog &dialog) { told = static_cast<QMessageBox &>(dialog).text(); });
    Drop(Product(u"DL-1"_s, 1200).GetText(), {2000, 1000});
    Click({1250, 520});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetQuantity(), 99);
    EXPECT_TRUE(told.contains(u"DL-1: 1,200個のうち99個"_s)) << qPrintable(told);
}

// Marks that the program adds itself must keep to the plan and must not lie on one another. The
// four starting points are close to the corners of the plan, where on two sides there is no room
// to go on.
TEST_F(PlacingTest, FurtherMarksStandOnThePlanAndBesideEachOther)
{
    for (const QPoint first : {QPoint(1100, 460), QPoint(3100, 460), QPoint(1100, 1890), QPoint(3100, 1890)}) {
        const CPointData mark{.at = first, .equipment = MakeMark(*view.GetDocument(), plan)};
        // 25 pieces with one given mark, then twice 3 more: 25 + 3 + 3 = 31. The set of places
        // holds equal points once, so 31 entries prove that no two marks share a spot.
        CImageGuideBox *frame = *PlaceProduct(*plan, Product(QString::number(first.x() + first.y())), {mark}, {}, 25);
        frame->AddMarksBeside(3, true);
        frame->AddMarksBeside(3, true);
        QSet<QPoint> places;
        for (int i = 0; i < frame->GetMarkCount(); ++i) {
            EXPECT_TRUE(IsOnPlan(*plan, frame->GetMarkPosition(i)));
            places += frame->GetMarkPosition(i);
        }
        EXPECT_EQ(places.size(), 31);
    }
    // Nor on those of other products.
    const auto placeAt = [this](QPoint at) {
        return *PlaceProduct(*plan, Product(QString::number(at.x())),
                             {{.at = at, .equipment = MakeMark(*view.GetDocument(), plan)}}, {}, 1);
    };
    // The other mark is put 80 to the right of and 140 below the first one of the frame, where 40
    // further marks are bound to spread. Whole mark boxes are compared, since two marks can cover
    // each other without having the same centre.
    const CImageGuideBox *other = placeAt({2080, 1240});
    CImageGuideBox *frame = placeAt({2000, 1100});
    frame->AddMarksBeside(40, true);
    for (int i = 0; i < frame->GetMarkCount(); ++i)
        EXPECT_FALSE(frame->GetMarkObject(i)->GetMarkBox().intersects(other->GetMarkBox())) << i;
}

// The first click selects the mark, and the double click then has to open the properties at the
// page for marks instead of the one for the picture. If there are no tabs the window title is
// kept, so that a failure shows which dialog came.
TEST_F(PlacingTest, ADoubleClickOnAMarkIsAboutTheMark)
{
    PlaceByHand(u"FL-808"_s, {2300, 1700});
    view.ClearSelection();
    // The view merely signals that properties are wanted. The connection opens the dialog, which
    // in the program is the business of whoever listens to the view.
    QObject::connect(&view, &CDrawView::propertiesWanted, &view, [this] { EditSelectionProperties(view); });
    QString shown;
    AnswerNextDialog([&](QDialog &dialog) {
        const auto *tabs = dialog.findChild<QTabWidget *>();
        shown = tabs ? tabs->tabText(tabs->currentIndex()) : dialog.windowTitle();
    });
    Click({2300, 1700});
    Send(QEvent::MouseButtonDblClick, {2300, 1700}, Qt::LeftButton, {});
    EXPECT_EQ(shown, u"マーク"_s);
}

// In a set a double click is about the mark below the pointer. The width is changed in the dialog
// for the second product's mark, and the first one must keep its own, although both belong to the
// same selected object.
TEST_F(PlacingTest, ADoubleClickOnAMarkOfASetIsAboutThatMark)
{
    CImageGroup *set = DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    ASSERT_TRUE(set);
    ASSERT_EQ(set->GetMarkCount(), 2);
    // The marks of a new set lie on one spot. Moving the second 300 to the right gives it a place
    // where a click can mean no other.
    set->MoveMark(1, {2600, 1700});
    view.ClearSelection();
    QObject::connect(&view, &CDrawView::propertiesWanted, &view, [this] { EditSelectionProperties(view); });
    AnswerNextDialog([&](QDialog &dialog) {
        const auto *tabs = dialog.findChild<QTabWidget *>();
        EXPECT_EQ(tabs->tabText(tabs->currentIndex()), u"マーク"_s);
        // The field takes millimetres and the mark stores tenths, so 9 typed here is 90 in
        // markWidth.
        Field<CNumEdit>(dialog, u"幅(&W):"_s)->SetValue(9);
    });
    Click({2600, 1700});
    Send(QEvent::MouseButtonDblClick, {2600, 1700}, Qt::LeftButton, {});
    EXPECT_EQ(set->GetMarkObject(1)->GetEquipInfo().markWidth, 90);
    EXPECT_NE(set->GetMarkObject(0)->GetEquipInfo().markWidth, 90);
}

// Lines must lead around the marks of other products, both when a frame is placed and when all are
// laid out anew. The marks at x 1500 form a column, so a line straight down from an upper one
// would meet those below it.
TEST_F(PlacingTest, ALineGoesAroundTheMarksOfOtherProducts)
{
    const auto place = [&](const QString &partNumber, QPoint at) {
        PlaceByHand(partNumber, at);
        return Frames().last();
    };
    // The frame of the first one has made room beside the plan. Its mark lies on the way there.
    CImageGuideBox *first = place(u"A-1"_s, {1300, 1200});
    // Moves the first frame away from the left of the plan, so that the second can have that
    // place. Its line then has the first mark, 100 to the left of its own and at the same height,
    // directly in its way.
    first->MoveTo(Rect(QPoint(3300, 200), first->GetPositionRef().size()));
    const auto runsThroughMark = [](const CImageGuideBox &frame, const CImageGuideBox &other) {
        return LineRunsThrough(frame, Rect::around(other.GetMarkBox()));
    };
    EXPECT_FALSE(runsThroughMark(*place(u"A-2"_s, {1400, 1200}), *first));

    // Those that stand in a row above each other are in the way of all lines downwards, also when they are laid out
    // anew.
    for (const int y : {600, 900, 1500, 1700})
        place(QString::number(y), {1500, y});
    // Lays out all frames together, after which the check runs over each pair in both directions.
    // A frame is not compared with itself, for its line begins at its own mark.
    ArrangeLinkedFrames(*plan);
    for (const CImageGuideBox *frame : Frames())
        for (const CImageGuideBox *other : Frames())
            EXPECT_FALSE(frame != other && runsThroughMark(*frame, *other));
}

// Marks belong to spots of the drawing. When the plan moves by 100, 50, each mark and the start of
// the line move by just that, while the test makes no change to the frame itself.
TEST_F(PlacingTest, MarksStayWhereTheyAreOnAPlanThatMoves)
{
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    Click({1250, 520});
    Click({1700, 900});
    Key(Qt::Key_Return);
    const QPoint first = Frames().first()->GetMarkPosition(0), second = Frames().first()->GetMarkPosition(1);
    plan = static_cast<CDrawImage *>(view.GetDocument()->FindObject(plan->GetId()));
    plan->MoveTo(plan->GetPositionRef().translated(100, 50));
    EXPECT_EQ(Frames().first()->GetMarkPosition(0), first + QPoint(100, 50));
    EXPECT_EQ(Frames().first()->GetMarkPosition(1), second + QPoint(100, 50));
    EXPECT_EQ(Frames().first()->GetLeaderLine()->anchor, first + QPoint(100, 50));
}

// A set can be open, with members that are worked on one by one, or closed. In both states the
// plan must move each product once. A member that went both with its set and with the plan would
// be off by 100, 50.
TEST_F(PlacingTest, ASetFollowsItsPlanAlsoWhileItIsOpen)
{
    const CDrawObjList frames = PlaceAt({{100, 100}, {100, 900}}, 500);
    CImageGroup *set = GroupWithFirstAsBase(frames);
    for (const bool open : {false, true}) {
        set->BindMembers(open);
        plan->Offset(100, 50);
    }
    // Two rounds of 100, 50. The second product, put at 100, 900, must therefore stand at 300,
    // 1000 in the end.
    const QPoint by(200, 100);
    EXPECT_EQ(set->GetAnchor(), QPoint(1300, 700) + by);
    EXPECT_EQ(static_cast<CImageGuideBox *>(frames[1])->GetAnchor(), QPoint(1700, 700) + by);
    EXPECT_EQ(frames[1]->GetPositionRef().topLeft(), QPoint(100, 900) + by);
}

// Lines are given shapes that run badly, one through the mark of another product and one through
// the frame's own picture. LeadLines has to replace each of them with a way that avoids both.
TEST_F(PlacingTest, LinesFindAnotherWayWhereTheirMarksHaveGone)
{
    CImageGuideBox *left = Place(u"1"_s, {2000, 1290}, {400, 900}, 400);
    const CImageGuideBox *other = Place(u"2"_s, {1700, 1230}, {1600, 2000}, 400);
    // The picture is taken 10 smaller on each side, since a line touches the edge of its picture
    // where it ends and that must not count as running through.
    const Rect mark = Rect::around(other->GetMarkBox()), picture = left->GetPositionRef().grown(-10);
    for (const auto &[shape, place] : {std::pair(LeaderShape{2, Side::Right, 87, {10, 10}}, mark),
                                       {LeaderShape{2, Side::Top, 50, {50, 50}}, picture}}) {
        left->LeadLine(shape);
        // Makes sure that the shape really runs through the place. Otherwise the check after
        // LeadLines would hold without any work having been done.
        EXPECT_TRUE(LineRunsThrough(*left, place));
        LeadLines(*plan, {});
        EXPECT_FALSE(LineRunsThrough(*left, mark) || LineRunsThrough(*left, picture));
    }
}

// A plan within a group must still be found by drops and by its products. New products are linked
// to it although they are not in the group, and a further piece of a grouped product goes to the
// frame inside.
TEST_F(PlacingTest, APlanThatIsGroupedTakesProductsAsBeforeAndTheyKeepTheirLines)
{
    Put<CDrawRect>({1900, 900, 2100, 1100}); // drawn on it
    PlaceByHand(u"A-1"_s, {1250, 700});
    EXPECT_TRUE(commands.execute(Cmd::SelectAll));
    EXPECT_TRUE(commands.execute(Cmd::Group));
    EXPECT_TRUE(Frames().first()->GetLeaderLine());
    PlaceByHand(u"A-2"_s, {1250, 1200});
    ASSERT_EQ(Frames().size(), 2);
    EXPECT_EQ(FindPlanOf(*Frames().last())->GetId(), planId);
    for (const CImageGuideBox *frame : Frames())
        EXPECT_FALSE(IsFrameInTheWay(*frame, *FindPlanOf(*frame)));
    PlaceByHand(u"A-1"_s, {1250, 1700}); // one more
    EXPECT_EQ(Frames().first()->GetMarkCount(), 2);
    CDrawObj *group = view.GetSingleSelection();
    ASSERT_TRUE(group && group->IsGroup());
    EXPECT_EQ(GetMovableProducts(*plan).size(), 2);
    // The lock covers what is in the group: the plan and A-1. A-2 was placed after the grouping
    // and stands outside, so of the two movable products one is left.
    group->SetLock(true);
    EXPECT_EQ(GetMovableProducts(*plan).size(), 1); // the one that came later
}

// Both the frame and its copy must have their marks at the same spot of their own plan, whether
// the objects are merely selected together or form a group.
TEST_F(PlacingTest, MarksGoWithAPlanThatIsMovedOrCopiedTogetherWithItsProducts)
{
    PlaceByHand(u"A-1"_s, {1250, 700});
    for (const bool grouped : {false, true}) {
        EXPECT_TRUE(commands.execute(Cmd::SelectAll));
        EXPECT_TRUE(!grouped || commands.execute(Cmd::Group));
        Drag({2000, 1000}, {2100, 1050});
        EXPECT_TRUE(commands.execute(Cmd::Copy));
        EXPECT_TRUE(commands.execute(Cmd::Paste));
        ASSERT_EQ(Frames().size(), 2);
        for (const CImageGuideBox *frame : Frames())
            EXPECT_EQ(frame->GetAnchor() - frame->FindPlan()->GetPositionRef().topLeft(), QPoint(180, 270));
        // Takes back the paste, so that the next round again has one frame to copy and ends with
        // two.
        EXPECT_TRUE(commands.execute(Cmd::Undo));
    }
}

// A group is scaled first with a picture as its plan and then with walls alone. The plan and the
// places of the marks follow the scale; the product's picture keeps its 500 by 500.
TEST_F(PlacingTest, AGroupedPlanOfAnyKindGetsAnotherScaleAndPlaceWithItsMarksAndLeavesPicturesTheirSize)
{
    auto *wall = Put<CHousingObj>();
    wall->SetWallThickness(150);
    wall->SetWallPoints({{1100, 500}, {3100, 1900}}); // around a room
    // The mark stands in the middle of the walls: (1100 + 3100) / 2 = 2100 and (500 + 1900) / 2 =
    // 1200. So it can be compared with the centre of the walls at any scale.
    CImageGuideBox *frame = Place(u"A-1"_s, {2100, 1200}, {100, 500}, 500);
    for (const bool isPicture : {true, false}) {
        EXPECT_TRUE(commands.execute(Cmd::SelectAll));
        EXPECT_TRUE(commands.execute(Cmd::Group));
        CDrawObj *group = view.GetSingleSelection();
        const Rect before = wall->GetPositionRef();
        // Twice the denominator means half the size, hence the doubled width in the comparison.
        // The tolerance of 2 allows for rounding to whole units.
        EXPECT_TRUE(group->SetScaleDenominator(group->GetScaleDenominator() * 2));
        group->Offset(200, 100);
        const Rect after = wall->GetPositionRef();
        EXPECT_NEAR(after.width() * 2, before.width(), 2);
        EXPECT_LE((frame->GetAnchor() - after.center()).manhattanLength(), 4);
        EXPECT_EQ(frame->GetPositionRef().size(), QSize(500, 500));
        if (isPicture) { // then walls alone
            EXPECT_TRUE(commands.execute(Cmd::Ungroup));
            // The link is cleared before its plan is removed, so that the frame does not go on
            // referring to it. In the next round the walls are the plan that the group has.
            frame->SetLinkId(-1);
            view.GetDocument()->Remove(plan);
        }
    }
    const QPoint by(500, 300);
    InsertClones(*view.GetDocument(), CloneObjects({frame->GetTopGroup()}), {.samePage = true, .offset = by});
    EXPECT_EQ(Frames().last()->GetAnchor(), frame->GetAnchor() + by);
}

// Laying out the same products on the same plan must give the same places, grouped or not. The
// frames are first pushed away by 37, 700, so that returning to the exact rectangles takes real
// work.
TEST_F(PlacingTest, ProductsAreLaidOutAnewAndStay)
{
    // The height of the mark depends on the frames that are there already: the first is set at
    // 700, the second at 1000.
    for (const QString &partNumber : {u"A-1"_s, u"A-2"_s})
        PlaceByHand(partNumber, {1250, 700 + int(Frames().size()) * 300});
    const Rect first = Frames()[0]->GetPositionRef(), second = Frames()[1]->GetPositionRef();
    view.Select(view.GetDocument()->FindObject(plan->GetId()));
    for (const bool grouped : {false, true}) {
        if (grouped) {
            EXPECT_TRUE(commands.execute(Cmd::SelectAll));
            EXPECT_TRUE(commands.execute(Cmd::Group));
        }
        for (CImageGuideBox *frame : Frames())
            frame->MoveTo(frame->GetPositionRef().translated(37, 700));
        AnswerNextDialog([](QDialog &dialog) {
            for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>())
                if (button->text() == u"再レイアウト"_s)
                    button->click();
        });
        EXPECT_TRUE(commands.execute(Cmd::LayOutEquipmentFrames));
        ASSERT_EQ(Frames().size(), 2);
        EXPECT_EQ(Frames()[0]->GetPositionRef(), first);
        EXPECT_EQ(Frames()[1]->GetPositionRef(), second);
    }
    const CDrawObj *group = view.GetSingleSelection();
    ASSERT_TRUE(group && group->IsGroup());
    // The box of the group is brought up to date when the change is committed. That is why the
    // check comes after the commit and not directly after the offset.
    Transaction change(view);
    Frames()[0]->Offset(-50, 0);
    change.commit();
    EXPECT_TRUE(group->GetPositionRef().contains(Frames()[0]->GetPositionRef())); // it closes around them
    EXPECT_TRUE(commands.execute(Cmd::Cut));                                      // with the plan
    EXPECT_TRUE(Objects().isEmpty());
}

// Frames can be laid out before there are products for them. Such a frame has to show the caption
// lines that the defaults of the board ask for, as one made from a product does.
TEST_F(PlacingTest, AFrameThatWaitsForItsProductHasTheUsualCaptions)
{
    view.Select(view.GetDocument()->FindObject(plan->GetId()));
    EXPECT_TRUE(commands.execute(Cmd::LayOutEquipmentFrames));
    Click({1250, 700});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames()[0]->GetPartData().displayMask, board.DefaultAttributes().equipmentDisplay);
}

// When frames are grouped as a set the user chooses whose number and mark it takes. Row 1 of the
// list is the second product, so number and anchor must come from Frames()[1].
TEST_F(PlacingTest, ProductsAreGroupedAsASetAndNotCutOut)
{
    for (const QString &partNumber : {u"A-1"_s, u"A-2"_s})
        PlaceByHand(partNumber, {1250 + int(Frames().size()) * 400, 700});
    view.Select(CDrawObjList{Frames()[0], Frames()[1]});
    AnswerNextDialog([](QDialog &dialog) { dialog.findChild<QListWidget *>()->setCurrentRow(1); });
    EXPECT_TRUE(commands.execute(Cmd::Group));
    auto *set = dynamic_cast<CImageGroup *>(view.GetSingleSelection());
    ASSERT_TRUE(set);
    EXPECT_EQ(set->GetMarkNumber(), Frames()[1]->GetMarkNumber());
    EXPECT_EQ(set->GetAnchor(), Frames()[1]->GetAnchor());

    const qsizetype before = Objects().size();
    AnswerNextDialog([](QDialog &) {}); // it says why
    commands.execute(Cmd::Cut);
    EXPECT_EQ(Objects().size(), before);
}

// Goes through the ways to give up: marks that were already fixed in the panel, a reset, Return
// without marks, and Escape. At the end the page holds what it held before, and undo finds nothing
// to take back.
TEST_F(PlacingTest, NothingIsLeftOfACancelledPlacement)
{
    const qsizetype before = Objects().size();
    Drop(Product(u"BR-310"_s).GetText(), {2000, 1000});
    Click({1250, 520});
    emit Panel()->placeWanted(); // fixed, but not there yet
    Click({1400, 520});
    // The reset has to clear both kinds, the fixed mark at 1250 and the clicked one at 1400. Were
    // one left, the Return that follows would place a frame and close the panel.
    emit Panel()->resetWanted();
    Key(Qt::Key_Return); // there are no marks
    ASSERT_TRUE(Panel());
    Click({1400, 520});
    Key(Qt::Key_Escape);
    EXPECT_FALSE(Panel());
    EXPECT_EQ(Objects().size(), before);
    // Giving up also hands the mouse back to the tool for selecting, so that the next click does
    // not set a mark.
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_FALSE(commands.execute(undo));
}

// A rectangle is divided into equal cells, with a mark in the middle of each. Two by two gives
// four marks.
TEST_F(PlacingTest, MarksFollowAFigure)
{
    Drop(Product(u"DL-1"_s).GetText(), {2000, 1000});
    for (QAbstractButton *button : Panel()->findChildren<QAbstractButton *>())
        if (button->accessibleName() == u"矩形"_s)
            button->click();
    ASSERT_EQ(Panel()->GetMethod(), PlacingMethod::Rectangle);
    Drag({1200, 600}, {2200, 1400});
    for (CNumEdit *count : Panel()->findChildren<CNumEdit *>())
        count->SetValue(2);
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 4);
    // The drawn rectangle is 1000 by 800, so a cell is 500 by 400. The middle of the last one is
    // 1200 + 500 + 250 = 1950 across and 600 + 400 + 200 = 1200 down.
    EXPECT_EQ(Frames().first()->GetMarkPosition(3), QPoint(1950, 1200));
}

// As long as pieces follow the figure, the quantity goes down with it as well as up. The count
// starts at 1: five steps up give 6, three down give 3, and the frame must have 3 and not the 6 of
// a moment before.
TEST_F(PlacingTest, AFigureWithFewerMarksNeedsFewerPieces)
{
    Drop(Product(u"DL-1"_s).GetText(), {2000, 1000});
    for (QAbstractButton *button : Panel()->findChildren<QAbstractButton *>())
        if (button->accessibleName() == u"直線"_s)
            button->click();
    Drag({1200, 600}, {2200, 600});
    CNumEdit *count = nullptr;
    // The panel has several number fields, and the one for the count across is found through its
    // label, whose buddy it is. The loop keeps the last match when later labels do not fit.
    for (const QLabel *label : Panel()->findChildren<QLabel *>())
        count = label->text() == u"横(&V):"_s ? static_cast<CNumEdit *>(label->buddy()) : count;
    ASSERT_TRUE(count);
    count->stepBy(5);
    EXPECT_EQ(Panel()->GetQuantity(), 6);
    count->stepBy(-3);
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetQuantity(), 3);
}

// A figure takes as many marks as there are pieces without being told. Five on a line from 1200 to
// 2200 have 200 each and stand in the middle of that, at 1300, 1500 and so on; the last is at
// 2100.
TEST_F(PlacingTest, AllPiecesStandAlongAFigure)
{
    Drop(Product(u"CH-210"_s, 5).GetText(), {2000, 1000});
    for (QAbstractButton *button : Panel()->findChildren<QAbstractButton *>())
        if (button->accessibleName() == u"直線"_s)
            button->click();
    Drag({1200, 600}, {2200, 600});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 5);
    EXPECT_EQ(Frames().first()->GetMarkPosition(4), QPoint(2100, 600));
}

// With the mark number set to 0 no mark is drawn, and the marks cannot tell how many pieces there
// are. The number in the panel decides then: it is set from 5 to 1, and the quantity must be 1.
TEST_F(PlacingTest, WithoutAMarkThereAreAsManyPiecesAsThePanelSaid)
{
    Drop(Product(u"SF-2140"_s, 5).GetText(), {2000, 1000});
    CEquipInfo none = Panel()->GetMark();
    none.markNumber = 0;
    Panel()->SetMark(none);
    // Finds the field for the quantity by its content, the 5 pieces of the product, and takes off
    // four.
    for (CNumEdit *field : Panel()->findChildren<CNumEdit *>())
        if (field->GetInt() == 5)
            field->stepBy(-4);
    Click({1250, 520});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetQuantity(), 1);
}

// Products that are dropped together form one set with a common line. A click stands for a whole
// set, so there is one group with two members and not a frame for each click. The whole placement
// is again one step for undo.
TEST_F(PlacingTest, ASetBecomesAGroupWithOneMark)
{
    CDropInfo indoor = Product(u"AC-1"_s), outdoor = Product(u"AC-2"_s);
    indoor.AddItem(u"構成情報"_s, u"室内機"_s);
    outdoor.AddItem(u"構成情報"_s, u"室外機"_s);
    // Several products come as one text, the record of each following the one before. This is what
    // makes them parts of a set instead of separate drops.
    Drop(indoor.GetText() + outdoor.GetText(), {2000, 1000});
    ASSERT_TRUE(Panel());
    EXPECT_EQ(Panel()->GetParts().size(), 2);
    Click({1250, 520});
    Click({1600, 520}); // one place a set
    Key(Qt::Key_Return);
    const auto *set = dynamic_cast<CImageGroup *>(view.GetSingleSelection());
    ASSERT_TRUE(set);
    EXPECT_EQ(set->GetMembers().size(), 2);
    EXPECT_EQ(set->GetAnchor(), static_cast<CImageGuideBox *>(set->GetMembers().first())->GetAnchor());
    ASSERT_TRUE(set->GetLeaderLine());
    const QPoint end = set->GetLeaderLine()->attachment;
    const CDrawObjList members = set->GetMembers();
    // The end of the line has to touch a product or its captions. The box of a set also has gaps,
    // and a line that ends at the box could stop in one of them; 2 units are allowed for rounding.
    EXPECT_TRUE(std::any_of(members.begin(), members.end(), [end](const CDrawObj *member) {
        return static_cast<const CImageGuideBox *>(member)->GetRectWithCaptions().grown(2).contains(end);
    })); // not in the air before them

    auto *member = static_cast<CImageGuideBox *>(members.first());
    member->SetLeaderShape({.side = Side::Right}); // its own line is not drawn, wherever it would run
    const Rect place = member->GetPositionRef();
    // Another product in place of a member must not move its frame. The odd line shape set just
    // before would show here if the member's own line had a part in finding the place.
    EXPECT_TRUE(member->AcceptDrop(Product(u"AC-3"_s), nullptr));
    EXPECT_EQ(member->GetPositionRef(), place);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Frames().isEmpty());
}

// The line of a set has to avoid frames that are not in it. Three frames stand below the plan, and
// the second and the first are grouped while the third stays alone.
TEST_F(PlacingTest, TheLineOfGroupedFramesRunsAcrossNoOtherProduct)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1050, 320, 3120, 1900});
    for (int i = 0; i < 3; ++i) { // all below the plan
        PlaceByHand(u"LP-%1"_s.arg(i), {1400 + i * 700, 1780});
    }
    const QList<CImageGuideBox *> frames = Frames();
    const Rect other = frames[2]->GetPositionRef().normalized();
    // Puts the mark of the second product right above the middle of the third frame. A line
    // straight down from there would run into that frame, which the set must avoid.
    frames[1]->MoveMark(0, {other.center().x(), 1780});
    view.Select(CDrawObjList{frames[0], frames[1]});
    AnswerNextDialog([](QDialog &dialog) { dialog.findChild<QListWidget *>()->setCurrentRow(1); });
    ASSERT_TRUE(commands.execute(Cmd::Group));
    auto &set = dynamic_cast<CImageGroup &>(*view.GetSingleSelection());
    const QPolygon line(set.GetLeaderLine()->GetPoints());
    // Tests the upper edge of the other frame, which a line coming down from the plan would have
    // to pass to run across it.
    EXPECT_TRUE(FindCrossings(line, {other.topLeft(), {other.right, other.top}}).empty());

    LeaderShape shape = set.GetLeaderShape();
    shape.attachment = 10; // where the other one lies
    set.SetLeaderShape(shape);
    EXPECT_TRUE(frames[1]->GetPositionRef().normalized().contains(set.GetLeaderLine()->attachment));
}

// A frame that is not in the set stands above its first product. The line must come to that
// product from below the captions of the upper frame.
TEST_F(PlacingTest, TheLineOfGroupedFramesLeavesTheCaptionsAboveThemFree)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    const CImageGuideBox *above = Place(u"A"_s, {1500, 900}, {140, 1180});
    const CDrawObjList products{Place(u"B"_s, {1245, 1780}, {140, 2020}), Place(u"C"_s, {2500, 900}, {1100, 2020})};
    const CImageGroup *set = GroupWithFirstAsBase(products);
    ASSERT_TRUE(set);
    const QList<QPoint> line = set->GetLeaderLine()->GetPoints();
    // Frames at 140 with a width of 600 reach to 740. An end to the left of that is at the first
    // product and not at the one that begins at 1100.
    EXPECT_LT(line.last().x(), 740);
    for (const QPoint point : line)
        EXPECT_FALSE(point.x() < 740 && point.y() <= above->GetRectWithCaptions().bottom);
}

// Two products stand above each other, and the mark belongs to the lower one. The line comes from
// the side of the upper one and must still end in the picture of the lower, or the mark would seem
// to mean the wrong product.
TEST_F(PlacingTest, TheLineOfGroupedFramesDoesNotEndAtTheProductAboveTheOneWithTheMark)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1020, 660, 3180, 2170});
    CDrawObj *bed = Place(u"BD"_s, {1400, 1170}, {140, 2230}, 456),
             *lamp = Place(u"TL"_s, {1190, 1190}, {140, 1530}, 456);
    const CImageGroup *set = GroupWithFirstAsBase({bed, lamp});
    ASSERT_TRUE(set && set->GetLeaderLine());
    EXPECT_TRUE(bed->GetPositionRef().contains(set->GetLeaderLine()->attachment));
}

// The line of a set takes up room like a picture does. Twelve products are added one by one, and
// after each the line is compared with the frames outside the set; members are left out because
// the line ends at one of them.
TEST_F(PlacingTest, NewProductsDoNotStandOnTheLineOfASet)
{
    plan->SetPosition({1020, 660, 3180, 2170});
    CDrawObj *bed = Place(u"BD"_s, {1400, 1170}, {140, 2230}, 456),
             *lamp = Place(u"TL"_s, {1190, 1190}, {140, 1530}, 456);
    const CImageGroup *set = GroupWithFirstAsBase({bed, lamp});
    ASSERT_TRUE(set);
    const QList<QPoint> before = set->GetLeaderLine()->GetPoints();
    const int id = set->GetId(), count = 12;
    for (int i = 0; i < count; ++i) {
        PlaceByHand(u"LP-%1"_s.arg(i), {1300 + i * 130, 1700 + i % 3 * 150});
        const QPolygon line(set->GetLeaderLine()->GetPoints());
        for (const CImageGuideBox *frame : Frames()) {
            // A polygon made from a QRectF is closed, so its fourth edge is tested too. A plain
            // list of the four corners would leave one side open.
            const QPolygon outline = QPolygonF(frame->GetPositionRef().toRectF()).toPolygon();
            EXPECT_TRUE(frame->IsGroupMember() || FindCrossings(line, outline).empty()) << i;
        }
    }
    for (int i = 0; i < count; ++i)
        EXPECT_TRUE(commands.execute(undo));
    // The undo steps have put other objects into the page, so the set is looked up by the id that
    // was noted before. The line from the beginning was copied for the same reason, and all twelve
    // steps together must bring it back exactly.
    set = static_cast<CImageGroup *>(view.GetDocument()->FindObject(id));
    EXPECT_EQ(set->GetLeaderLine()->GetPoints(), before);
}

// In a set whose products stand far apart the mark can lie inside the box around them. The line
// must then go straight to the picture of the marked product, as if the box were not there.
TEST_F(PlacingTest, TheLineOfProductsFarFromEachOtherLeadsToTheOneWithTheMark)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    const QPoint mark(1500, 780); // in the box around all of them
    // Every point has to lie at the height of the mark and none to its right. With the first
    // picture at 140, 340 and the mark at 780, a level line meets the picture without a bend.
    const auto expectDirectLine = [&](const CImageGroup *set) {
        ASSERT_TRUE(set && set->GetLeaderLine());
        const QList<QPoint> line = set->GetLeaderLine()->GetPoints();
        EXPECT_EQ(line.first(), mark);
        EXPECT_LE(line.last().x(), 740); // the picture covers its end
        for (const QPoint point : line)
            EXPECT_TRUE(point.x() <= mark.x() && point.y() == mark.y()) << point.x() << ' ' << point.y();
    };
    CDrawObj *first = Place(u"A"_s, mark, {140, 340});
    CDrawObj *below = Place(u"B"_s, {1500, 1200}, {140, 1180}), *lamp = Place(u"C"_s, {1245, 1780}, {140, 2020}),
             *table = Place(u"D"_s, {2500, 900}, {1100, 2020}), *chair = Place(u"E"_s, {2600, 900}, {2500, 2020});
    expectDirectLine(GroupWithFirstAsBase({first, chair}));
    // The first product must be free again before it can go into another group below.
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));

    CDrawObj *lights = GroupWithFirstAsBase({first, below});
    CDrawObj *others = GroupWithFirstAsBase({lamp, table});
    // The same holds one level deeper: the first product is now in a set within a set, and the
    // line of the outer one must still find it.
    expectDirectLine(GroupWithFirstAsBase({lights, others}));
}

// The box of a set includes the captions of its members. When a name gets three times as long, the
// box must grow with it, although only the member was changed.
TEST_F(PlacingTest, TheBoxOfASetHoldsCaptionsThatGetLonger)
{
    CImageGroup *set = DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    ASSERT_TRUE(set);
    auto *member = static_cast<CImageGuideBox *>(set->GetMembers().first());
    member->TakeCaptionText(CaptionLine::Name, u"吹き抜けのための大きなペンダント照明"_s.repeated(3));
    EXPECT_TRUE(set->GetPositionRef().contains(member->GetRectWithCaptions()));
}

// The menu depends on what is selected within the set: the menu for products in general, and the
// one for marks as soon as a mark is selected.
TEST_F(PlacingTest, ASetHasTheMenuOfProductsAndThatOfMarksWhileSomeAreSelected)
{
    CImageGroup *set = DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    ASSERT_TRUE(set);
    EXPECT_EQ(set->GetContextMenuIndex(), ObjMenu::EquipmentGroup);
    set->SetMarkSelected(0, CImageGuideBox::LeadingMark);
    EXPECT_EQ(set->GetContextMenuIndex(), ObjMenu::EquipmentMark);
}

// Dragging the bend of a line whose end is fixed to the set moves the set, so the products must
// move by the same distance as the box around them.
TEST_F(PlacingTest, ASetFollowsTheBendOfItsLineWithItsProducts)
{
    CImageGroup *set = DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    ASSERT_TRUE(set);
    set->SetLeaderShape({.kind = 1, .side = Side::Right});
    const Rect box = set->GetPositionRef(), picture = set->GetMembers().first()->GetPositionRef();
    // The handles of a line follow that of its mark: one further is the end at the frame, two
    // further the first bend, three further the second.
    const int bend = set->GetHandleOfMark(0) + 2;
    set->TrackHandle(bend, set->GetHandle(bend) + QPoint(0, 80), &view);
    EXPECT_EQ(set->GetPositionRef(), box.translated(0, 80));
    EXPECT_EQ(set->GetMembers().first()->GetPositionRef(), picture.translated(0, 80));

    // With A the line leans, up to the product where it really ends.
    set->MoveTo(Rect(QPoint(700, 2100), set->GetPositionRef().size()));
    set->MoveMark(0, {set->GetPositionRef().right, 1500});
    set->SetLeaderShape({.kind = 2, .side = Side::Top, .attachment = 100, .position = {50, 50}});
    const int turn = set->GetHandleOfMark(0) + 3;
    const QPoint to = set->GetHandle(turn) + QPoint(0, 100);
    Key(Qt::Key_A);
    set->TrackHandle(turn, to, &view);
    // The bend must arrive where the pointer pulled it, apart from rounding by up to 2.
    EXPECT_NEAR(set->GetHandle(turn).y(), to.y(), 2);
}

// When a mark stands directly above a picture the line has one single x from end to end. The marks
// are put 80 and 42 inside the left edge of a picture, where a small shift of the end would show
// as a step.
TEST_F(PlacingTest, AStraightLineToASetHasNoStepNearTheEdgeOfAPicture)
{
    CImageGroup *set = DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    ASSERT_TRUE(set);
    const CDrawObjList members = set->GetMembers();
    for (const int x : {members.first()->GetPositionRef().left + 80, members.last()->GetPositionRef().left + 42}) {
        const auto expectStraight = [&] {
            for (const QPoint point : set->GetLeaderLine()->GetPoints())
                EXPECT_EQ(point.x(), x);
        };
        set->SetAnchor({x, 1700});
        expectStraight();
        // Finding the lines anew must leave a straight one straight, so the same check is made
        // again afterwards.
        LeadLines(*plan, {set});
        expectStraight();
    }
}

// When a set is taken apart its products get lines of their own. No bend may lie inside the
// picture that the line belongs to.
TEST_F(PlacingTest, LinesOfAnOpenedSetRunAcrossNoPicture)
{
    DropSet(Product(u"FL-808"_s).GetText() + Product(u"TL-12"_s).GetText(), {2300, 1700});
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    ASSERT_EQ(Frames().size(), 2);
    for (const CImageGuideBox *frame : Frames()) {
        const std::optional<LeaderLine> line = frame->GetLeaderLine();
        ASSERT_TRUE(line);
        for (const QPoint bend : line->bends)
            EXPECT_FALSE(frame->GetPositionRef().normalized().contains(bend));
    }
}

// Quantities come from outside and can be anything. Two thousand million fits into a 32-bit number
// but twice that does not, and a negative count is possible too. The first must become 99, and its
// marks have to stay on the page.
TEST_F(PlacingTest, WildQuantitiesInASetStayOnThePage)
{
    AnswerNextDialog([](QDialog &) {}); // the album says more
    const CImageGroup *set = DropSet(Product(u"AC-1"_s, 2'000'000'000).GetText() + Product(u"AC-2"_s, -3).GetText(),
                                     {2900, 1500});
    ASSERT_TRUE(set);
    const auto *first = static_cast<CImageGuideBox *>(set->GetMembers().first());
    EXPECT_EQ(first->GetQuantity(), 99);
    const QSize page = view.GetDocument()->GetExtent();
    for (int i = 0; i < first->GetMarkCount(); ++i)
        EXPECT_TRUE(Rect({}, page).contains(first->GetMarkPosition(i))) << i;
}

// The plan leaves a strip of 1200 at the left and at most 200 on the other sides. Two pictures of
// 600 would fill the strip without a gap, so the set has to become smaller to stand beside the
// plan.
TEST_F(PlacingTest, ASetIsSmallerWhereThereIsLittleRoom)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1200, 200, 4100, 2800});
    const CImageGroup *set = DropSet(Product(u"A-1"_s).GetText() + Product(u"A-2"_s).GetText(), {1500, 1500});
    ASSERT_TRUE(set);
    EXPECT_FALSE(IsFrameInTheWay(*set, *plan));
}

// Within a large set no picture may cover the captions of another, for 5, 11 and 20 products. Up
// to 11 the set must also stand beside the plan; with 20 it may lie on it, since readable captions
// come first.
TEST_F(PlacingTest, EveryPriceOfALargeSetCanBeRead)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1084, 690, 3116, 2129});
    for (const int products : {5, 11, 20}) {
        QString records;
        for (int i = 0; i < products; ++i)
            records += Product(u"LP-20%1W"_s.arg(i)).GetText();
        DropSet(records, {1500, 1500});
        const QList<CImageGuideBox *> frames = Frames();
        EXPECT_EQ(frames.size(), products);
        for (const CImageGuideBox *frame : frames)
            for (const CImageGuideBox *other : frames)
                EXPECT_TRUE(frame == other || !other->GetPositionRef().intersects(frame->GetRectWithCaptions()))
                    << products;
        const auto *set = dynamic_cast<CImageGroup *>(view.GetSingleSelection());
        ASSERT_TRUE(set);
        // Looked up by id in each round, because the undo at the end of the round before has
        // replaced the plan.
        const auto &drawing = static_cast<const CDrawImage &>(*view.GetDocument()->FindObject(planId));
        EXPECT_TRUE(products > 11 || !IsFrameInTheWay(*set, drawing)) << products;
        EXPECT_TRUE(commands.execute(undo));
    }
}

// Marks without a product may stand anywhere. The one on the plan belongs to its spot there and
// moves with it; the one beside the plan stays. Both came from one placement, so one undo removes
// both.
TEST_F(PlacingTest, MarksAloneStandAnywhereAndStayInTheirRoomOfAPlan)
{
    EXPECT_TRUE(commands.execute(Cmd::EquipmentMark));
    Click({300, 300});
    Click({2000, 1000});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 2);
    const QPoint beside = Frames()[0]->GetAnchor(), room = Frames()[1]->GetAnchor();
    auto *plan = static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId));
    ASSERT_TRUE(IsOnPlan(*plan, room) && !IsOnPlan(*plan, beside));
    plan->Offset(200, 100, &view);
    EXPECT_EQ(Frames()[0]->GetAnchor(), beside);
    EXPECT_EQ(Frames()[1]->GetAnchor(), room + QPoint(200, 100));
    // Brings the plan back before the undo, so that the page is again as the placement left it.
    plan->Offset(-200, -100, &view);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Frames().isEmpty());
}

// Dropping onto a mark means the plan below it. The product there must not be exchanged, neither
// that of a single frame nor that of a set; a new placement starts in both cases.
TEST_F(PlacingTest, AProductDroppedOnAMarkLeavesTheOtherOneAlone)
{
    PlaceByHand(u"BR-310"_s, {1500, 700});
    Drop(Product(u"SP-55"_s).GetText(), {1500, 700});
    ASSERT_TRUE(Panel());
    Click({1800, 700});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 2);
    EXPECT_EQ(Frames().first()->GetPartNumber(), u"BR-310"_s);

    DropSet(Product(u"A"_s).GetText() + Product(u"B"_s).GetText(), {2300, 700});
    Drop(Product(u"C"_s).GetText(), {2300, 700}); // on the mark of a set
    EXPECT_TRUE(Panel());
}

// Thirty products are more than the page can take beside the plan. Whether or not there is room,
// no frame may leave the paper, and that includes its captions, which reach beyond the picture.
TEST_F(PlacingTest, FramesStayOnAFullPage)
{
    const Rect paper({}, view.GetDocument()->GetExtent());
    for (int i = 0; i < 30; ++i) {
        const Result<CImageGuideBox *> frame = PlaceProduct(
            *plan, Product(QString::number(i)), {{.at = {1100 + i * 60, 500 + i * 40}, .equipment = {}}}, {}, 1);
        ASSERT_TRUE(frame);
        MakeRoomFor(**frame, *plan);
        EXPECT_TRUE(paper.contains((*frame)->GetRectWithCaptions())) << i;
    }
}

// Dimensions belong to what frames must not cover. The marks are near the foot of the plan, so the
// place below would be the closest, but the measure line takes it.
TEST_F(PlacingTest, NewProductsLeaveTheDimensionsOfAPlanFree)
{
    auto *line = static_cast<CMeasureLine *>(
        view.GetDocument()->Add(std::make_unique<CMeasureLine>(Rect(), view.GetDocument())));
    std::vector<CMeasureLine::Point> ends(2);
    ends[0].at = {1070, 1920};
    ends[1].at = {3130, 1920};
    line->SetPoints(ends);
    // The line measures along the foot of the plan at 1920 and is drawn at 2100. The area that has
    // to stay free is the bounding rectangle of both.
    line->PlaceLines({2000, 2100});
    for (const QPoint mark : {QPoint(1600, 1800), QPoint(2600, 1800)}) {
        Drop(Product(QString::number(mark.x())).GetText(), mark);
        Click(mark);
        Key(Qt::Key_Return);
    }
    ASSERT_EQ(Frames().size(), 2);
    for (const CImageGuideBox *frame : Frames())
        EXPECT_FALSE(frame->GetRectWithCaptions().intersects(line->GetBoundRect()));
}

// A product dropped beside the plan becomes a plain frame at once. It is dropped 50 above the foot
// of the page, so it must move up far enough for its captions too.
TEST_F(PlacingTest, AProductAtTheFootOfThePageKeepsItsCaptionsOnIt)
{
    const int foot = view.GetDocument()->GetExtent().height();
    Drop(Product(u"BR-310"_s).GetText(), {500, foot - 50});
    const auto *frame = dynamic_cast<CDrawPart *>(view.GetSingleSelection());
    ASSERT_TRUE(frame);
    // Confirms that there are captions below the picture. Without them the next check would say
    // nothing more than that the picture is on the page.
    EXPECT_GT(frame->GetRectWithCaptions().bottom, frame->GetPositionRef().bottom);
    EXPECT_LE(frame->GetRectWithCaptions().bottom, foot);
}

// A plain product that is selected when the command for marks is given becomes the one that is
// marked. Its frame stays in place, gets the marks and is linked to the plan.
TEST_F(PlacingTest, APlainProductBecomesEquipmentWhereItStands)
{
    Drop(Product(u"FL-808"_s).GetText(), {500, 500}); // beside the plan
    CDrawObj *frame = view.GetSingleSelection();
    ASSERT_TRUE(frame);
    const Rect place = frame->GetPositionRef();
    EXPECT_TRUE(Frames().isEmpty());
    EXPECT_TRUE(commands.execute(Cmd::EquipmentMark));
    Click({1500, 700});
    Click({1700, 700});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_EQ(Frames().first()->GetPositionRef(), place);
    EXPECT_EQ(Frames().first()->GetMarkCount(), 2);
    EXPECT_EQ(Frames().first()->GetLinkId(), plan->GetSerialId());

    Drop(Product(u"FL-809"_s, 5).GetText(), {500, 2500});
    EXPECT_TRUE(commands.execute(Cmd::EquipmentMark));
    Click({1500, 900});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 2);
    // One mark for five pieces: the number that came with the product holds until somebody changes
    // it, so the quantity does not drop to the count of the marks.
    EXPECT_EQ(Frames().last()->GetQuantity(), 5); // nobody asked for fewer
}

// Dragging a frame between two products of a set makes it a member, after which the marks of all
// three can be dragged through the set. At the end the set is itself in a group, and a further
// product still has to join the set and not the group around it.
TEST_F(PlacingTest, ADraggedFrameJoinsASetWhoseMarksAreWorkedOnTogether)
{
    QList<CDrawObj *> frames;
    for (int i = 0; i < 3; ++i) {
        const CPointData mark{.at = {1300 + i * 400, 700}, .equipment = MakeMark(*view.GetDocument(), plan)};
        frames += *PlaceProduct(*plan, Product(QString::number(i)), {mark}, {}, 1);
        // The frames stand at 300, 1300 and 2300 with a width of 500. Between the last two there
        // are 500 free, just the width of the first, so it cannot go there with a gap on both
        // sides unless something moves.
        frames.last()->MoveTo(Rect(QPoint(300 + i * 1000, 2100), QSize(500, 500)));
    }
    CImageGroup *set = GroupObjects(*view.GetDocument(), {frames[1], frames[2]}, board.DefaultAttributes());
    SetBaseItem(*set, static_cast<CImageGuideBox &>(*frames[1]));
    RelayoutEquipGroup(*set);
    view.ClearSelection();
    const int right = frames[2]->GetPositionRef().right;

    // Moves the frame by 1550, from 300 to 1850. The left one has to give way, since the right
    // edge of the last must stay where it was.
    Drag({400, 2300}, {1950, 2300}); // between the two
    EXPECT_EQ(frames[0]->GetTopGroup(), set);
    EXPECT_LT(frames[1]->GetPositionRef().right, frames[0]->GetPositionRef().left);
    EXPECT_LT(frames[0]->GetPositionRef().right, frames[2]->GetPositionRef().left);
    EXPECT_EQ(frames[2]->GetPositionRef().right, right);

    ASSERT_EQ(set->GetMarkCount(), 3);
    // Mark 0 is that of the product that SetBaseItem named: frames[1], marked at 1300 + 400 =
    // 1700. The order of joining does not decide.
    EXPECT_EQ(set->GetMarkPosition(0), QPoint(1700, 700)); // its line begins at the first product
    Drag({2100, 700}, {2200, 800});
    EXPECT_NEAR(static_cast<CImageGuideBox *>(frames[2])->GetAnchor().x(), 2200, 4);
    EXPECT_FALSE(set->DeleteGuarded(nullptr)); // one mark is no whole set

    const CImageGroup *around = GroupObjects(*view.GetDocument(), {set, plan}, board.DefaultAttributes());
    const CImageGuideBox *further = Place(u"3"_s, {1500, 700}, {100, 100}, 500);
    view.ClearSelection();
    Drag({200, 200}, set->GetPositionRef().center());
    ASSERT_EQ(further->GetParentId(), set->GetId());
    // The group around the set has to grow when something joins the set inside it.
    EXPECT_TRUE(around->GetPositionRef().contains(further->GetPositionRef()));
}

// Products of a set that are marked on one spot show as a single mark and have to be treated as
// one: dragged together and deleted together. Three products in three sets make 9 marks on 3
// spots.
TEST_F(PlacingTest, TheMarksOfASetOnOneSpotAreOneToTheUser)
{
    CImageGroup *set = DropSet(Product(u"A"_s).GetText() + Product(u"B"_s).GetText() + Product(u"C"_s).GetText(),
                               {2000, 1000});
    ASSERT_TRUE(set);
    ASSERT_TRUE(AddSets(*set, 2));
    ASSERT_EQ(set->GetMarkCount(), 9);
    // Counts the marks near a point. Marks of one spot may differ by a few units, so less than 10
    // across and down together counts as the same place.
    const auto marksAt = [&](QPoint at) {
        int count = 0;
        for (int i = 0; i < set->GetMarkCount(); ++i)
            count += (set->GetMarkPosition(i) - at).manhattanLength() < 10;
        return count;
    };
    // Index 2 is the mark of the third set. It shows that dragging one spot leaves the three marks
    // of another where they are.
    const QPoint last = set->GetMarkPosition(2);
    Drag({2000, 1000}, {1500, 1400});
    EXPECT_EQ(marksAt({1500, 1400}), 3);
    EXPECT_EQ(marksAt({2000, 1000}), 0);
    EXPECT_EQ(marksAt(last), 3);
    ASSERT_TRUE(set->GetLeaderLine());
    EXPECT_EQ(set->GetLeaderLine()->anchor, set->GetMarkPosition(0));

    Click(set->GetMarkPosition(0));
    EXPECT_TRUE(set->DeleteGuarded(&view)); // one whole set
    // Deleting one spot takes a mark from each of the three products: 9 - 3 = 6. The deleted spot
    // was the one where the line began, so the line has to start from the mark that is now first.
    EXPECT_EQ(set->GetMarkCount(), 6);
    EXPECT_EQ(marksAt({1500, 1400}), 0);
    EXPECT_EQ(set->GetLeaderLine()->anchor, set->GetMarkPosition(0));
}

// A set remembers how many pieces of each product it was made of: 1 table and 4 chairs. Every
// further set adds the same again, 2 and 8, then 3 and 12, even though the board is saved and
// opened in between.
TEST_F(PlacingTest, ASetGroupedByHandGrowsByWhatItHeld)
{
    const auto place = [&](const QString &partNumber, int pieces, QPoint at) {
        const CPointData mark{.at = at, .equipment = MakeMark(*view.GetDocument(), plan)};
        return *PlaceProduct(*plan, Product(partNumber), {mark}, {}, pieces);
    };
    const CDrawObjList products{place(u"table"_s, 1, {1300, 700}), place(u"chair"_s, 4, {1300, 1500})};
    ASSERT_TRUE(GroupWithFirstAsBase(products));

    const QString path = folder.filePath(u"a.dmt"_s);
    // Puts the board through its file, so that what one set holds has to come from there. The page
    // and the selection must be set again afterwards, for both belong to the objects from before.
    const auto reopen = [&] {
        ASSERT_TRUE(board.OnSaveDocument(path));
        ASSERT_TRUE(board.OnOpenDocument(path));
        view.SetPage(board.GetPage(board.FindNormalPage(0)));
        for (CDrawObj *object : Objects())
            if (IsSetOfProducts(object))
                view.Select(object);
    };
    // Counts by part number and leaves out the set itself, which is among the frames as well.
    const auto pieces = [this] {
        QMap<QString, int> counts;
        for (const CImageGuideBox *frame : Frames())
            if (!frame->IsGroup())
                counts[frame->GetPartNumber()] = frame->GetQuantity();
        return counts;
    };
    using Counts = QMap<QString, int>;
    for (const int sets : {2, 3}) {
        reopen();
        AnswerNextDialog([](QDialog &) {}); // one set more
        EXPECT_TRUE(commands.execute(Cmd::AddProductSet));
        EXPECT_EQ(pieces(), (Counts{{u"chair"_s, 4 * sets}, {u"table"_s, sets}}));
    }
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(pieces(), (Counts{{u"chair"_s, 8}, {u"table"_s, 2}}));

    // Selects one mark of each product. Deleting them would leave an incomplete set, since a whole
    // one needs four chairs for a table, so the deletion is refused.
    for (CImageGuideBox *frame : Frames())
        if (!frame->IsGroup())
            frame->SetMarkSelected(0, CImageGuideBox::MarkSelected);
    EXPECT_FALSE(view.GetSingleSelection()->DeleteGuarded(nullptr)); // a table with one chair is no set
}

// The same for a set that was dropped as a whole. Adding a single piece to an open set changes
// what one set is: after one more chair it is 1 and 5, and each further set adds these.
TEST_F(PlacingTest, ASetFromTheAlbumGrowsByWhatItHeldToo)
{
    CImageGroup *set = DropSet(Product(u"table"_s).GetText() + Product(u"chair"_s, 4).GetText(), {2000, 1000});
    ASSERT_TRUE(set);
    const CDrawObjList members = set->GetMembers();
    const auto pieces = [&members] {
        return std::pair(static_cast<CImageGuideBox *>(members[0])->GetQuantity(),
                         static_cast<CImageGuideBox *>(members[1])->GetQuantity());
    };
    ASSERT_EQ(pieces(), std::pair(1, 4));
    // An open set lets one member be selected and changed by itself. It is closed again before
    // sets are added, as AddSets works on the set as a whole.
    set->BindMembers(true);
    view.Select(members[1]);
    AnswerNextDialog([](QDialog &) {}); // one chair more
    EXPECT_TRUE(commands.execute(Cmd::AddQuantity));
    set->BindMembers(false);
    ASSERT_EQ(pieces(), std::pair(1, 5));
    AddSets(*set, 1);
    EXPECT_EQ(pieces(), std::pair(2, 10));
    AddSets(*set, 1);
    EXPECT_EQ(pieces(), std::pair(3, 15));

    // The count belongs to the place in the set and not to the product. The stool comes with one
    // piece, but takes over 15 and grows by 5 like the chairs before it.
    EXPECT_TRUE(members[1]->AcceptDrop(Product(u"stool"_s, 1), nullptr)); // in place of the chairs
    AddSets(*set, 1);
    EXPECT_EQ(pieces(), std::pair(4, 20));
}

// Here the number of sets has to be found from the quantities. 2 tables and 8 chairs are two sets
// of 1 and 4, so one more adds 5 to the 10 marks. Taken as one single set they would become 20.
TEST_F(PlacingTest, ASetThatGrewInABoardOfBeforeStillHoldsWholeSets)
{
    CImageGroup *set = DropSet(Product(u"table"_s).GetText() + Product(u"chair"_s, 4).GetText(), {2000, 1000});
    ASSERT_TRUE(set);
    const CDrawObjList members = set->GetMembers();
    for (CDrawObj *member : members) {
        auto *frame = static_cast<CImageGuideBox *>(member);
        // Doubles the marks of each frame directly, past the set, so the set is not told that it
        // now holds two.
        frame->AddMarksBeside(frame->GetMarkCount());
    }
    UngroupObject(*set);
    set = MakeSetOnPlan(*plan, members, {2000, 1000}); // whose counts nobody settled
    ASSERT_EQ(set->GetMarkCount(), 10);
    AddSets(*set, 1);
    EXPECT_EQ(set->GetMarkCount(), 15);
}

// The third product is dropped between two that are 100 apart. Three pictures of 600 need more
// width than two, and the set must spread without leaving the page on one side.
TEST_F(PlacingTest, ASetStaysOnThePaperWhenAProductJoinsIt)
{
    const CDrawObjList frames = PlaceAt({{200, 2100}, {900, 2100}, {1600, 2100}}, 600);
    const CImageGroup *set = GroupWithFirstAsBase({frames[0], frames[1]});
    ASSERT_TRUE(set);
    view.ClearSelection();
    Drag({1900, 2400}, {850, 2400}); // between the two
    ASSERT_EQ(frames[2]->GetTopGroup(), set);
    EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(set->GetPositionRef()));
}

// A product that joins uses the free space between the members before it pushes anyone. The first
// ends at 600 and the last begins at 3500, so there is plenty, and both must stay.
TEST_F(PlacingTest, AProductThatJoinsASetTakesTheRoomBetweenItsProducts)
{
    const CDrawObjList frames = PlaceAt({{100, 2100}, {3500, 2100}, {1500, 2100}}, 500);
    const CImageGroup *set = GroupWithFirstAsBase({frames[0], frames[1]});
    ASSERT_TRUE(set);
    view.ClearSelection();
    // The drag moves the frame by 1020 to the left, to 480, where it overlaps the first by 120. It
    // has to stand behind the first and not in its place.
    Drag({1600, 2300}, {580, 2300}); // onto the right edge of the first
    ASSERT_EQ(frames[2]->GetTopGroup(), set);
    EXPECT_EQ(frames[0]->GetPositionRef().left, 100); // it would have left the paper
    EXPECT_GT(frames[2]->GetPositionRef().left, 600);
    EXPECT_EQ(frames[1]->GetPositionRef().left, 3500);
}

// The new product goes into the row of the one below the pointer. In a column at the right edge
// there is no room further out, so the lower product moves to the left and gives its place to the
// new one.
TEST_F(PlacingTest, AProductJoinsASetBesideTheOneThatItIsDroppedOn)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1070, 430, 3130, 2040}); // a little of it lies beside the lower one, too
    const CDrawObjList frames = PlaceAt({{3460, 1120}, {3460, 2000}, {140, 1120}}, 600);
    const CImageGroup *set = GroupWithFirstAsBase({frames[0], frames[1]});
    ASSERT_TRUE(set);
    view.ClearSelection();
    // The pointer ends right of the middle of the lower picture, which reaches from 3460 to 4060.
    // So the new one comes to its right side, and the old one must end before 3460.
    Drag({440, 1400}, {3950, 2300}); // onto the lower one
    ASSERT_EQ(frames[2]->GetTopGroup(), set);
    EXPECT_EQ(frames[2]->GetPositionRef().topLeft(), QPoint(3460, 2000));
    EXPECT_LT(frames[1]->GetPositionRef().right, 3460);
    EXPECT_EQ(frames[0]->GetPositionRef().topLeft(), QPoint(3460, 1120)); // the upper one stays
    // Copied, since the undo below replaces the plan and the pointer to it is then out of date.
    const Rect planPlace = plan->GetPositionRef();
    EXPECT_TRUE(commands.execute(undo)); // puts others into the place of all objects

    view.ClearSelection();
    Drag({440, 1400}, {3600, 1400}); // onto the upper one, beside which there is only the plan
    for (const CImageGuideBox *frame : Frames()) {
        EXPECT_TRUE(frame->GetTopGroup());
        // The plan ends at 2040 and the lower frame began at 2000, so 40 of overlap were there
        // from the start. Less than 50 means that joining has not put anything further onto the
        // plan.
        EXPECT_LT((frame->GetPositionRef() & planPlace).height(), 50);
    }
}

// Nine frames leave hardly any room, two of them form a set, and in six rounds another one is
// dropped onto a member. The others have to rearrange so that nothing covers a picture, a caption
// or the plan, and nothing leaves the paper.
TEST_F(PlacingTest, AProductThatJoinsASetOnAFullPageCoversNothing)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    CDrawObjList frames = PlaceAt({{140, 340}, {140, 1180}, {140, 2020}, {1100, 2020}, {1800, 2020}, {2500, 2020}}, 600,
                                  {1200, 1700}, {300, -100});
    frames += PlaceAt({{3460, 340}, {3460, 1180}}, 600, {2900, 700}, {0, 600});
    // Frames that the program placed may be moved to make room. The one that is added after this
    // loop does not get the flag and counts as put there by a user.
    for (CDrawObj *frame : frames)
        static_cast<CImageGuideBox *>(frame)->SetPlacedAutomatically();
    Place(u"stays"_s, {3000, 1800}, {3460, 2020}); // a user put it there
    ASSERT_TRUE(GroupWithFirstAsBase({frames[2], frames[3]}));
    const auto isSingle = [](const CImageGuideBox *frame) { return !frame->IsGroupMember(); };
    for (int i = 0; i < 6; ++i) {
        QList<CImageGuideBox *> single, members;
        for (CImageGuideBox *frame : Frames())
            (isSingle(frame) ? single : members) += frame;
        ASSERT_EQ(single.size(), 7);
        const QString joins = single[i]->GetPartNumber();
        view.ClearSelection();
        // Alternates between the two members, so that joining is tried on both sides of the set.
        // Of the seven single frames six remain afterwards.
        Drag(single[i]->GetPositionRef().center(), members[i % 2]->GetPositionRef().center());
        const QList<CImageGuideBox *> now = Frames();
        EXPECT_EQ(std::count_if(now.begin(), now.end(), isSingle), 6);
        for (const CImageGuideBox *frame : now) {
            EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(frame->GetRectWithCaptions()));
            EXPECT_FALSE(frame->GetPositionRef().intersects(plan->GetPositionRef()));
            for (const CImageGuideBox *other : now)
                EXPECT_TRUE(other == frame || !frame->GetPositionRef().intersects(other->GetRectWithCaptions()))
                    << joins.toStdString() << ": " << frame->GetPartNumber().toStdString() << " covers "
                    << other->GetPartNumber().toStdString();
        }
        EXPECT_TRUE(commands.execute(undo));
        // The undo has restored the start for the next round with other objects, so the fixture's
        // pointer to the plan has to be renewed.
        plan = static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId));
    }
}

// Where sets are nested, the innermost one below the pointer takes the product. The outer set
// stays selected as the user sees it as one object, and both inner sets have to make room without
// covering each other.
TEST_F(PlacingTest, AProductJoinsTheInnerSetThatItIsDroppedOn)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    const CDrawObjList frames = PlaceAt({{140, 2020}, {800, 2020}, {1500, 2020}, {2150, 2020}, {3460, 340}}, 600);
    const CImageGroup *left = GroupWithFirstAsBase({frames[0], frames[1]});
    const CImageGroup *right = GroupWithFirstAsBase({frames[2], frames[3]});
    ASSERT_TRUE(left && right);
    const CImageGroup *both = GroupWithFirstAsBase({const_cast<CImageGroup *>(left), const_cast<CImageGroup *>(right)});
    ASSERT_TRUE(both);
    view.ClearSelection();
    Drag({3700, 600}, frames[1]->GetPositionRef().center());
    EXPECT_EQ(frames[4]->GetParentId(), left->GetId());
    EXPECT_EQ(view.GetSingleSelection(), both);
    for (const CImageGuideBox *frame : Frames())
        for (const CImageGuideBox *other : Frames())
            EXPECT_TRUE(other == frame || !frame->GetPositionRef().intersects(other->GetRectWithCaptions()));
}

// The marks are 10 apart and lie to the left of both frames. After the drag the moved frame stands
// to the right of the other one, so the short way to its mark would lead behind that one.
TEST_F(PlacingTest, ADraggedProductHasItsLineBehindNoOther)
{
    const CDrawObjList frames = PlaceAt({{1200, 2100}, {3300, 300}}, 500, {1090, 1700}, {10, 0});
    view.ClearSelection();
    Drag({3400, 400}, {1900, 2250}); // its mark stands above the one at its left
    const QList<QPoint> line = static_cast<const CImageGuideBox *>(frames[1])->GetLeaderLine()->GetPoints();
    const auto &between = static_cast<const CImageGuideBox &>(*frames[0]);
    for (qsizetype i = 1; i < line.size(); ++i)
        EXPECT_FALSE(Rect(line[i - 1].x(), line[i - 1].y(), line[i].x(), line[i].y())
                         .normalized()
                         .grown(1)
                         .intersects(between.GetRectWithCaptions()));
}

// The products of this set stand in a column. A new one dropped on the lower continues the column,
// since the frame at 620 leaves no room for it at the right: its left is again 100, and its top
// lies below 1000 + 400.
TEST_F(PlacingTest, AProductJoinsAColumnBelow)
{
    const CDrawObjList frames = PlaceAt({{100, 300}, {100, 1000}, {620, 1000}, {3400, 300}}, 400);
    ASSERT_TRUE(GroupWithFirstAsBase({frames[0], frames[1]}));
    view.ClearSelection();
    Drag({3600, 500}, {350, 1200}); // on the lower one, with another one at its right
    ASSERT_TRUE(frames[3]->GetTopGroup());
    EXPECT_EQ(frames[3]->GetPositionRef().left, 100);
    EXPECT_GT(frames[3]->GetPositionRef().top, 1400);
}

// Both marks stand above the first picture, at 1322 and 1332. Once the set is taken apart the
// second product needs a line of its own, and straight down from its mark it would run behind the
// first.
TEST_F(PlacingTest, LinesOfUngroupedProductsDoNotRunBehindOthers)
{
    const CDrawObjList frames = PlaceAt({{1100, 2100}, {1600, 2100}}, 400, {1322, 700}, {10, 0});
    ASSERT_TRUE(GroupWithFirstAsBase(frames));
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    const std::optional<LeaderLine> line = static_cast<CImageGuideBox *>(frames[1])->GetLeaderLine();
    ASSERT_TRUE(line);
    const QRectF other = frames[0]->GetPositionRef().toRectF(); // between the picture and its mark
    EXPECT_TRUE(FindCrossings(line->GetPoints(), QPolygonF(other).toPolygon()).empty());
}

// The three pictures leave a free corner, and the mark stands in it: inside the box of the set but
// outside the pictures. The line must not start from the edge of the box.
TEST_F(PlacingTest, AMarkBetweenTheProductsOfASetHasItsLineFromItsOwnProduct)
{
    const CDrawObjList frames = PlaceAt({{200, 700}, {200, 2000}, {850, 2000}}, 600, {1300, 1100});
    const CImageGroup *set = GroupWithFirstAsBase(frames);
    ASSERT_TRUE(set && set->GetPositionRef().contains(set->GetAnchor()));
    const std::optional<LeaderLine> line = set->GetLeaderLine();
    ASSERT_TRUE(line);
    EXPECT_EQ(line->side, Side::Right);
    // The picture at 200 with a width of 600 ends at 800, and the line leaves it there at the
    // height of the mark.
    EXPECT_NEAR(line->attachment.x(), 800, 1);
    EXPECT_NEAR(line->attachment.y(), set->GetAnchor().y(), 3);
}

// The box around two products far apart covers much of the page that is empty. Dropping something
// in it must not count as dropping it on the set; a product has to be close to a member.
TEST_F(PlacingTest, OnlyWhatIsDroppedBesideItsProductsJoinsASet)
{
    const CDrawObjList frames = PlaceAt({{100, 100}, {2400, 2100}, {1000, 2100}}, 500);
    const CImageGroup *set = GroupWithFirstAsBase({frames[0], frames[1]});
    ASSERT_TRUE(set);
    view.ClearSelection();
    // Moves the frame by 100, 50, from 1000 to 1100. It stays as far from both members as a user
    // would call beside nothing.
    Drag({1100, 2200}, {1200, 2250}); // its box reaches across the page, and nobody sees it
    EXPECT_EQ(frames[2]->GetTopGroup(), nullptr);
    EXPECT_EQ(frames[2]->GetPositionRef().left, 1100);
    Drop(Product(u"3"_s).GetText(), set->GetAnchor()); // the plan lies there
    EXPECT_TRUE(Panel());
    Key(Qt::Key_Escape);
    view.ClearSelection();
    // Brings the frame to 2290 with its right side at 2790, so it overlaps the member that begins
    // at 2400. The pointer ends 10 before that member, which is near enough.
    Drag({1200, 2300}, {2390, 2300});
    EXPECT_EQ(frames[2]->GetTopGroup(), set);
}

// When two sets are grouped the chosen one gives the common line. Taken apart again, also after
// being copied, each of them needs a line of its own that begins at its own first mark.
TEST_F(PlacingTest, SetsThatAreGroupedHaveOneLine)
{
    const auto place = [&](const QString &a, const QString &b, QPoint at) {
        return DropSet(Product(a).GetText() + Product(b).GetText(), at);
    };
    const CDrawObjList sets{place(u"A"_s, u"B"_s, {1400, 700}), place(u"C"_s, u"D"_s, {2700, 700})};
    // Row 1 is the second of the two sets, marked at 2700, 700.
    AnswerNextDialog([](QDialog &dialog) { dialog.findChild<QListWidget *>()->setCurrentRow(1); });
    const CImageGroup *both = GroupEquipFrames(view, sets);
    ASSERT_TRUE(both);
    ASSERT_TRUE(both->GetLeaderLine());
    EXPECT_EQ(both->GetLeaderLine()->anchor, QPoint(2700, 700));

    view.Select(view.GetDocument()->FindObject(quint16(both->GetId())));
    EXPECT_TRUE(commands.execute(Cmd::Copy));
    EXPECT_TRUE(commands.execute(Cmd::Paste)); // its marks stand beside the others
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    ASSERT_EQ(view.GetSelection().size(), 2);
    for (const CDrawObj *object : view.GetSelection()) {
        const auto &set = dynamic_cast<const CImageGroup &>(*object);
        ASSERT_TRUE(set.GetLeaderLine());
        EXPECT_EQ(set.GetLeaderLine()->anchor, set.GetMarkPosition(0));
    }
}

// The side where the line leaves depends on where the mark is. The mark is at 1200: from a set at
// 2000 the line goes out at the top, from one at 0 at the bottom. The third step goes back to make
// sure that the side is chosen anew and not kept from before.
TEST_F(PlacingTest, TheLineOfASetLeavesItTowardsItsMarkWhereverTheSetIsMoved)
{
    CImageGroup *set = DropSet(Product(u"A"_s).GetText() + Product(u"B"_s).GetText(), {2000, 1200});
    ASSERT_TRUE(set);
    const QSize size = set->GetPositionRef().size();
    for (const auto &[top, side] : {std::pair{2000, Side::Top}, {0, Side::Bottom}, {2000, Side::Top}}) {
        set->MoveTo(Rect(QPoint(1700, top), size));
        ASSERT_TRUE(set->GetLeaderLine());
        EXPECT_EQ(set->GetLeaderLine()->side, side) << top;
    }
}

// Frames of the same product can be made into one and separated again. What they were before is
// kept with the combined frame and in the file, so each returns to its old place and mark.
TEST_F(PlacingTest, FramesOfOneProductAreCombinedAndDissolvedAgain)
{
    const auto place = [&](const QString &partNumber, QPoint at) {
        const CPointData mark{.at = at, .equipment = MakeMark(*view.GetDocument(), plan)};
        CImageGuideBox *frame = *PlaceProduct(*plan, Product(partNumber), {mark}, {}, 1);
        MakeRoomFor(*frame, *plan);
        return frame;
    };
    CDrawObj *first = place(u"SP-55"_s, {1300, 700}), *second = place(u"SP-55"_s, {2700, 700}),
             *other = place(u"SP-56"_s, {1300, 1500});
    const Rect before = first->GetPositionRef();
    // Different part numbers cannot share a frame, so the command refuses and nothing on the page
    // changes.
    view.Select({first, other});
    EXPECT_FALSE(commands.execute(Cmd::CombineFrames)); // not the same product
    view.Select({first, second});
    EXPECT_TRUE(commands.execute(Cmd::CombineFrames));
    ASSERT_EQ(Frames().size(), 2);
    auto *frame = dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->GetQuantity(), 2);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Frames().size(), 3);
    EXPECT_TRUE(commands.execute(Cmd::Redo));

    // Also in another session, they return to where they were.
    const QString path = folder.filePath(u"a.dmt"_s);
    ASSERT_TRUE(board.OnSaveDocument(path));
    ASSERT_TRUE(board.OnOpenDocument(path));
    view.SetPage(board.GetPage(board.FindNormalPage(0)));
    ASSERT_EQ(Frames().size(), 2);
    // After loading the order of the two frames is not taken for granted. The combined one is
    // recognized by having more than one mark.
    view.Select(Frames()[0]->GetMarkCount() > 1 ? Frames()[0] : Frames()[1]);
    EXPECT_TRUE(commands.execute(Cmd::DissolveFrames));
    const QList<CImageGuideBox *> frames = Frames();
    ASSERT_EQ(frames.size(), 3);
    EXPECT_TRUE(std::any_of(frames.begin(), frames.end(), [&](const CImageGuideBox *f) {
        return f->GetPositionRef() == before && f->GetAnchor() == QPoint(1300, 700);
    }));
}

// Captions of a frame at half size must be small as well, also those that are added after the
// resizing. The count appears only with a second piece, so it is made new here.
TEST_F(PlacingTest, TheCountBelowASmallPictureIsSmallToo)
{
    const CPointData mark{.at = {1300, 700}, .equipment = MakeMark(*view.GetDocument(), plan)};
    CImageGuideBox &frame = **PlaceProduct(*plan, Product(u"SP-55"_s), {mark}, {}, 1);
    ResizeFrame(frame, 0.5);
    view.Select(&frame);
    // The offered 1 has to be selected so that typing replaces it. Then 1 + 2 = 3 pieces; if the
    // digit were appended, the field would say 12.
    AnswerNextDialog([](QDialog &dialog) { // typed over the 1 that it offers
        QKeyEvent two(QEvent::KeyPress, Qt::Key_2, {}, u"2"_s);
        QCoreApplication::sendEvent(dialog.findChild<CNumEdit *>(), &two);
    });
    EXPECT_TRUE(commands.execute(Cmd::AddQuantity));
    EXPECT_EQ(frame.GetQuantity(), 3);
    const CDrawEdit *count = frame.GetCaption(CaptionLine::Other), *price = frame.GetCaption(CaptionLine::Price);
    ASSERT_TRUE(count && price);
    // Compared with the price, a caption that was there when the frame was resized. One point more
    // is tolerated.
    EXPECT_LE(count->GetFontSize(), price->GetFontSize() + 1);

    AnswerNextDialog([](QDialog &dialog) { // nor are further ones larger
        for (QAbstractButton *check : dialog.findChildren<QAbstractButton *>())
            if (check->isCheckable())
                check->setChecked(true);
    });
    EXPECT_TRUE(commands.execute(Cmd::ChangeProductInfo));
    ASSERT_TRUE(frame.GetCaption(CaptionLine::Unit));
    EXPECT_EQ(frame.GetCaption(CaptionLine::Unit)->GetFontSize(), price->GetFontSize());
}

// The dialog can be opened for frames that do not show the same lines. Its OK button must work
// without any change made, and afterwards both show what the first one shows.
TEST_F(PlacingTest, FramesThatShowDifferentTextsBecomeAlike)
{
    for (const int x : {1300, 2700}) {
        const CPointData mark{.at = {x, 700}, .equipment = MakeMark(*view.GetDocument(), plan)};
        ASSERT_TRUE(PlaceProduct(*plan, Product(QString::number(x)), {mark}, {}, 1));
    }
    constexpr quint32 name = 2;
    // Leaves the last frame with a single caption line, so that the two differ. The check at the
    // end excludes the case that the first one took over this mask instead.
    Frames().last()->SetDisplayMask(name);
    AnswerNextDialog([](QDialog &dialog) {
        EXPECT_TRUE(dialog.findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Ok)->isEnabled());
    });
    EXPECT_TRUE(commands.execute(Cmd::ChangeProductInfo));
    EXPECT_EQ(Frames().last()->GetPartData().displayMask, Frames().first()->GetPartData().displayMask);
    EXPECT_NE(Frames().last()->GetPartData().displayMask, name);
}

// The marks are close to the left edge of the plan, one above the other, so the frames stand in a
// column beside it. When all captions are switched on each gets taller, and the next one below has
// to move.
TEST_F(PlacingTest, FurtherCaptionsAreNotCoveredByTheNextFrame)
{
    for (const int y : {500, 800, 1100}) {
        const CPointData mark{.at = {1100, y}, .equipment = MakeMark(*view.GetDocument(), plan)};
        MakeRoomFor(**PlaceProduct(*plan, Product(QString::number(y)), {mark}, u"玄関"_s, 1), *plan);
    }
    RenewDerived(board);
    AnswerNextDialog([](QDialog &dialog) {
        for (QAbstractButton *check : dialog.findChildren<QAbstractButton *>())
            if (check->isCheckable())
                check->setChecked(true);
    });
    const int before = Frames().first()->GetRectWithCaptions().height();
    EXPECT_TRUE(commands.execute(Cmd::ChangeProductInfo));
    // The frames have to differ in height from before. If the captions had not grown, finding
    // nothing in the way would prove nothing.
    EXPECT_NE(Frames().first()->GetRectWithCaptions().height(), before);
    for (const CImageGuideBox *frame : Frames())
        EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
}

// Editing a caption directly can make a frame reach onto the plan. The page is put in order when
// the change is committed, so the frame is in the way before the commit and free after it.
TEST_F(PlacingTest, APriceThatIsTypedBelowAProductCoversNothing)
{
    CImageGuideBox *frame = Place(u"1"_s, {1300, 700}, {1200, 100}, 200);
    // Puts the lower edge of the captions 5 above the plan. One more line is then enough to reach
    // it.
    frame->Offset(0, plan->GetPositionRef().top - frame->GetRectWithCaptions().bottom - 5);
    // Set after the offset. It marks the place as one that the program chose and so may change
    // again; a place chosen by a user would stay.
    frame->SetPlacedAutomatically();
    RenewDerived(board);
    EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
    Transaction change(&view);
    frame->SetDisplayMask(frame->GetPartData().displayMask | KindOf(CaptionLine::Unit).bit);
    frame->TakeCaptionText(CaptionLine::Unit, u"64800"_s);
    EXPECT_TRUE(IsFrameInTheWay(*frame, *plan));
    change.commit();
    EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
}

// The parameter says whether the set is taken apart before its captions grow.
class PlacedSetTest : public PlacingTest, public testing::WithParamInterface<bool>
{};
INSTANTIATE_TEST_SUITE_P(TakenApart, PlacedSetTest, testing::Bool());

// Three frames stand close below each other at the right edge, two of them as a set. With further
// captions they need more height, and whether the set is still one or has just been ungrouped, no
// picture may cover the captions of another.
TEST_P(PlacedSetTest, FurtherCaptionsOfASetCoverNothing)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    CDrawObjList frames = PlaceAt({{3460, 430}, {3460, 1190}}, 600, {2900, 700}, {0, 600});
    Place(u"below"_s, {2900, 1800}, {3460, 1950})->SetPlacedAutomatically();
    for (CDrawObj *frame : frames)
        static_cast<CImageGuideBox *>(frame)->SetPlacedAutomatically();
    ASSERT_TRUE(GroupWithFirstAsBase(frames));
    if (GetParam()) {
        for (CDrawObj *frame : frames)
            frame->Offset(0, 2); // as the program does when others join
        // The whole set gets the flag, so that its members are still free to move after it has
        // been taken apart.
        static_cast<CImageGroup *>(frames.first()->GetTopGroup())->SetPlacedAutomatically();
        EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    }
    AnswerNextDialog([](QDialog &dialog) {
        for (QAbstractButton *box : dialog.findChildren<QCheckBox *>())
            box->setChecked(true);
    });
    EXPECT_TRUE(commands.execute(Cmd::ChangeProductInfo));
    for (const CImageGuideBox *frame : Frames())
        for (const CImageGuideBox *other : Frames())
            EXPECT_TRUE(other == frame || !frame->GetPositionRef().intersects(other->GetRectWithCaptions()))
                << frame->GetPartNumber().toStdString() << " covers " << other->GetPartNumber().toStdString();
}

// The mark that the line leads to becomes the first of the frame. The same two marks are given in
// both orders, and each time mark 0 has to be the one nearer to the picture.
TEST_F(PlacingTest, ALineLeadsToTheNearestMarkWhicheverWasSetFirst)
{
    const CEquipInfo look = MakeMark(*view.GetDocument(), plan);
    CPointDataList marks{{.at = {2500, 1150}, .equipment = look}, {.at = {3100, 1150}, .equipment = look}};
    for (const QString &partNumber : {u"LP-1"_s, u"LP-2"_s}) {
        const CImageGuideBox *frame = *PlaceProduct(*plan, Product(partNumber), marks, {}, 2);
        const QPoint middle = frame->GetPositionRef().center();
        EXPECT_LT((frame->GetMarkPosition(0) - middle).manhattanLength(),
                  (frame->GetMarkPosition(1) - middle).manhattanLength());
        std::swap(marks[0], marks[1]);
    }
}

// The plan leaves 700 at the left and right and 455 above and below. Ten frames fit there if they
// get smaller; they do so together, to one common width, and none may go below 360.
TEST_F(PlacingTest, TenProductsFindRoomBesideALargePlan)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    ASSERT_EQ(view.GetDocument()->GetExtent().width(), 4200);
    plan->SetPosition({700, 455, 3500, 2515});
    QList<Rect> before;
    for (int i = 0; i < 10; ++i) {
        before.clear();
        for (const CImageGuideBox *frame : Frames())
            before += frame->GetPositionRef();
        // The factor 5 gives two columns, at 800 and 2200, while the factor 3 puts each of the ten
        // marks at a height of its own. So the marks are spread over the plan without chance.
        PlaceByHand(QString::number(i), {800 + i * 5 % 10 * 280, 600 + i * 3 % 10 * 190});
    }
    ASSERT_EQ(Frames().size(), 10);
    const int width = Frames().first()->GetPositionRef().width();
    EXPECT_GE(width, 360); // the captions can be read
    for (const CImageGuideBox *frame : Frames()) {
        EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
        EXPECT_EQ(frame->GetPositionRef().width(), width);
    }
    // One undo has to take back the last product and also the shrinking and moving of the nine
    // others. The places from before that step are those of the last round of the loop.
    EXPECT_TRUE(commands.execute(undo)); // the placement with all that made room for it
    ASSERT_EQ(Frames().size(), 9);
    for (int i = 0; i < 9; ++i)
        EXPECT_EQ(Frames()[i]->GetPositionRef(), before[i]);
}

// Two lines on one stretch would leave open which picture belongs to which mark.
TEST_F(PlacingTest, LinesSideBySideCanBeToldApart)
{
    plan->SetPosition({833, 596, 3373, 2374});
    for (int i = 0; i < 10; ++i) {
        PlaceByHand(u"LP-%1"_s.arg(i), {950 + i * 7 % 10 * 60, 1300 + i * 3 % 10 * 80});
        for (const CImageGuideBox *frame : Frames())
            for (const CImageGuideBox *other : Frames()) {
                const QList<QPoint> a = frame->GetLeaderLine()->bends, b = other->GetLeaderLine()->bends;
                // Looks for two lines whose middle pieces stand upright at the same x. Lines with
                // another number of bends, or at another x, cannot lie on one stretch and are
                // passed over.
                if (frame == other || a.size() != 2 || b.size() != 2 || a[0].x() != a[1].x() || b[0].x() != a[0].x())
                    continue;
                const auto [top, bottom] = std::minmax({a[0].y(), a[1].y()});
                const auto [otherTop, otherBottom] = std::minmax({b[0].y(), b[1].y()});
                // On the same x the two pieces must not share any height: one from 900 to 1200 and
                // one from 1300 on can be told apart, from 1100 on they could not.
                EXPECT_TRUE(b[1].x() != b[0].x() || bottom < otherTop || otherBottom < top)
                    << i << ' ' << frame->GetPartNumber().toStdString() << other->GetPartNumber().toStdString();
            }
    }
}

// One line goes down from the upper frame and three go up from the lower one, all through the
// space between them. Each comes out with its turn at some height there, and PartRoutes has to
// spread these turns so that the lines do not look like one.
TEST(LeaderRoutes, LinesFromBothSidesOfAStretchCanBeToldApart)
{
    const FrameBox above{{3500, 300, 3900, 700}, 100}, below{{3500, 1100, 3900, 1500}, 100};
    const Surroundings around{{1000, 300, 3300, 1900}, {above.whole(), below.whole()}, {}};
    QList<LeaderRoute> lines;
    // Keeps the routes that leave the frame on the wanted side. The size check below confirms that
    // each of the four calls has given one.
    const auto lead = [&](const FrameBox &frame, QPoint mark, Side side) {
        for (const LeaderRoute &route : FindRoutes(frame, mark, nullptr, {.kind = 2}, around))
            if (route.shape.side == side)
                lines += route;
    };
    lead(above, {2900, 1250}, Side::Bottom);
    for (const int x : {2600, 2700, 2800})
        lead(below, {x, 500}, Side::Top);
    ASSERT_EQ(lines.size(), 4);
    PartRoutes(lines);
    for (int i = 1; i < 4; ++i)
        EXPECT_GT(lines[i].line.bends[0].y() - lines[0].line.bends[0].y(), 50); // each turns beside its frame
    EXPECT_GT(lines[0].line.bends[0].y() - above.whole().bottom, 50);
}

// The page of a proposal has eight places left, and each product takes the best one when it comes. The last would lead
// across the whole plan if the others stayed.
TEST_F(PlacingTest, AFullPageKeepsShortLinesWhoeverComesLast)
{
    CDrawDoc &page = *view.GetDocument();
    page.SetPaper({420, 297}, 0);
    // Two rectangles take the top of the page and the corner at the lower right, so that places
    // are scarce.
    for (const Rect &taken : {Rect(140, 120, 4060, 230), Rect(3460, 2050, 4060, 2640)}) // heading and totals
        page.Add(std::make_unique<CDrawRect>(taken, &page, ObjectKind::Rectangle));
    plan->SetPosition({1050, 326, 3150, 1920});
    const QPoint marks[] = {{1522, 747},  {1362, 1206}, {1243, 1779}, {1614, 1788},
                            {2164, 1467}, {2843, 1687}, {2783, 1288}, {2925, 747}};
    for (const QPoint mark : marks)
        PlaceByHand(u"LP-%1"_s.arg(Frames().size()), mark);
    ASSERT_EQ(Frames().size(), 8);
    for (const CImageGuideBox *frame : Frames()) {
        const LeaderLine line = *frame->GetLeaderLine();
        // Measured from the mark to the end of the line, across and down together. Above 1500 a
        // line would lead over most of the plan, which happens if earlier frames do not change
        // places for a later one.
        EXPECT_LT((line.attachment - line.anchor).manhattanLength(), 1500) << frame->GetPartNumber().toStdString();
        for (const CImageGuideBox *other : Frames())
            EXPECT_FALSE(other != frame && frame->GetLeaderLine()->ToPath(0).intersects(other->GetMarkBox()));
    }
}

// Nine stand in front, more get smaller for it, but never more than they must.
TEST_F(PlacingTest, FramesStandInRowsAndColumnsAndTheirLinesDoNotCross)
{
    CDrawDoc &page = *view.GetDocument();
    page.SetPaper({420, 297}, 0);
    for (const Rect &taken : {Rect(140, 120, 4060, 257), Rect(3460, 2020, 4060, 2640)}) // heading and totals
        page.Add(std::make_unique<CDrawRect>(taken, &page, ObjectKind::Rectangle));
    plan->SetPosition({1065, 340, 3135, 1920});
    const QPoint marks[] = {{1525, 750},  {1365, 1210}, {1245, 1780}, {1615, 1790}, {2165, 1470}, {2845, 1690},
                            {3005, 1290}, {2925, 750},  {1325, 540},  {1745, 540},  {2045, 620},  {2195, 870}};
    // Counts how often a frame that was there jumps when another comes. A move of more than one
    // and a half of its width is a jump, for a frame of 600 more than 900; moving up one place in
    // a row is less.
    int jumps = 0;
    for (const QPoint mark : marks) {
        QList<QPoint> before;
        for (const CImageGuideBox *frame : Frames())
            before += frame->GetPositionRef().center();
        PlaceByHand(u"LP-%1"_s.arg(Frames().size()), mark);
        for (qsizetype i = 0; i < before.size(); ++i) {
            const Rect now = Frames()[i]->GetPositionRef();
            jumps += (now.center() - before[i]).manhattanLength() > 3 * now.width() / 2;
        }
        // The index is the number of frames above nine: up to nine must keep 600, ten 480, eleven
        // 410 and twelve 360.
        const int least[] = {600, 480, 410, 360}; // up to nine, then one more each
        EXPECT_GE(Frames().first()->GetPositionRef().width(), least[std::max(int(Frames().size()) - 9, 0)]);
        // The sets collect the different left and upper edges. Few of them for many frames mean
        // that the frames line up in columns and rows.
        QSet<int> lefts, tops;
        for (const CImageGuideBox *frame : Frames()) {
            lefts += frame->GetPositionRef().left;
            tops += frame->GetPositionRef().top;
            EXPECT_TRUE(LineCrossManager(page).GetCrossings(*frame).isEmpty()) << Frames().size();
        }
        EXPECT_LE(lefts.size(), 8); // seven below the plan, the first of them in the left column
        EXPECT_LE(tops.size(), 4);
    }
    ASSERT_EQ(Frames().size(), 12);
    EXPECT_LE(jumps, 5); // others keep their order

    // Dragged to the other side, a frame has its line on the side of its mark.
    CImageGuideBox &frame = *Frames()[2];
    // The mark of this frame is at 1245, far to the left of 3500. Its line has to leave at the
    // left edge, so the end has the x of that edge.
    frame.MoveTo(Rect(QPoint(3500, 300), frame.GetPositionRef().size()));
    EXPECT_EQ(frame.GetLeaderLine()->attachment.x(), 3500);
}

// The customer has seen it already.
TEST_F(PlacingTest, APageThatStandsStaysWhenOneMoreFindsRoom)
{
    plan->SetPosition({1065, 340, 3135, 1920});
    view.GetDocument()->SetPaper({420, 297}, 0);
    int number = 0;
    const auto place = [&](int i) {
        // A number that goes on counting gives each product its own part number. With a repeated
        // one the product would join the frame that is there.
        PlaceByHand(QString::number(++number), {1165 + i * 617 % 1870, 440 + i * 433 % 1380});
    };
    for (int i = 0; i < 12; ++i)
        place(i);
    view.Select(Frames()[5]);
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    // Kept by id, because the order and number of the frames change with the next product.
    QHash<int, Rect> before;
    for (const CImageGuideBox *frame : Frames())
        before[frame->GetId()] = frame->GetPositionRef();
    // Fills the gap again with a product marked where the removed one was. As it fits without
    // help, the eleven others must not move by a single unit.
    place(5);
    ASSERT_EQ(Frames().size(), 12);
    for (const CImageGuideBox *frame : Frames()) {
        EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
        // The new frame has no entry and gets its own place as the default, so the comparison
        // means the older ones.
        EXPECT_EQ(frame->GetPositionRef(), before.value(frame->GetId(), frame->GetPositionRef()));
    }
}

// The fifth product is a set of two among single ones. It has to keep the upper edge of its row,
// and the gaps beside it have to be like the others.
TEST_F(PlacingTest, ASetStandsInTheRowOfOthersAndAsFarFromThem)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1065, 340, 3135, 1920});
    for (int i = 0; i < 10; ++i) {
        const QString number = QString::number(i);
        Drop(i == 4 ? Product(u"T"_s).GetText() + Product(u"C"_s).GetText() : Product(number).GetText(), {2000, 1000});
        Click({1165 + i * 617 % 1870, 440 + i * 433 % 1380});
        Key(Qt::Key_Return);
    }
    QList<Rect> row;
    const CImageGroup *set = nullptr;
    for (const CDrawObj *object : Objects())
        if (const auto *group = dynamic_cast<const CImageGroup *>(object))
            set = group;
    ASSERT_TRUE(set);
    // Collects what stands in the row of the set: frames outside any set with the same upper edge.
    // Sorting by the left edge then makes neighbours of those that follow each other, so the gaps
    // can be subtracted.
    for (const CImageGuideBox *frame : Frames())
        if (!frame->IsGroupMember() && frame->GetPositionRef().top == set->GetLineBox().top)
            row += frame->GetPositionRef();
    row += set->GetLineBox();
    std::ranges::sort(row, {}, &Rect::left);
    ASSERT_GE(row.size(), 4);
    EXPECT_NEAR(row[1].left - row[0].right, row[2].left - row[1].right, 10);
}

// A place that the program chose may be changed by it later, one that a user chose may not. Each
// way of moving by hand has to switch this, for a single product and for a set, while moving along
// with the plan must not.
TEST_F(PlacingTest, WhoeverMovesAProductByHandHasItStayThere)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    const std::pair<const char *, std::function<void(CImageGuideBox &)>> byHand[] = {
        {"mouse",
         [this](CImageGuideBox &product) {
             const QPoint at = Frames().first()->GetPositionRef().center();
             view.Select(&product);
             Drag(at, at + QPoint(40, 60), Qt::AltModifier);
         }},
        {"handle",
         [this](CImageGuideBox &product) {
             view.Select(&product);
             const QPoint corner = product.GetHandle(1);
             Drag(corner, corner + QPoint(-60, -60));
         }},
        {"arrow key",
         [this](CImageGuideBox &product) {
             view.Select(&product);
             Key(Qt::Key_Down);
         }},
        {"property sheet",
         [](CImageGuideBox &product) {
             PROPINFO info;
             // Gives nothing but a new position. The other properties remain unset, so the
             // position alone has to count as a move by hand.
             info.SetPosition(product.GetPositionRef().translated(30, 0));
             product.SetPropData(info);
         }},
    };
    for (const bool isSet : {false, true})
        for (const auto &[way, move] : byHand) {
            // Clears the products of the round before, so that each way starts with a frame that
            // the program has just placed.
            plan->DeleteBoundObjects(BoundObjects::All);
            CImageGuideBox *product = DropSet(Product(u"A-1"_s).GetText() + Product(u"A-2"_s).GetText(), {1500, 900});
            if (!isSet) {
                EXPECT_TRUE(commands.execute(Cmd::Ungroup));
                product = Frames().first();
            }
            ASSERT_TRUE(product && product->IsPlacedAutomatically()) << way;
            plan->MoveTo(plan->GetPositionRef().translated(20, 10), &view); // it goes along
            EXPECT_TRUE(product->IsPlacedAutomatically()) << way;
            const Rect before = product->GetPositionRef();
            move(*product);
            EXPECT_NE(product->GetPositionRef(), before) << way << isSet;
            EXPECT_FALSE(product->IsPlacedAutomatically()) << way << isSet;
        }
}

// The first product is moved by hand after the third came, and eleven more follow. The program has
// to arrange them around it. That it was moved by hand must also survive saving and opening.
TEST_F(PlacingTest, WhatAUserMovedStaysWhenOthersMakeRoom)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({700, 455, 3500, 2515});
    Rect moved;
    for (int i = 0; i < 14; ++i) {
        // 5 and 3 have no common divisor with 14, so the 14 marks have different columns and
        // different rows although the formula is simple.
        PlaceByHand(QString::number(i), {800 + i * 5 % 14 * 190, 600 + i * 3 % 14 * 130});
        if (i == 2) {
            Frames().first()->MoveTo(Frames().first()->GetPositionRef().translated(13, 17), &view);
            moved = Frames().first()->GetPositionRef();
            const QString path = folder.filePath(u"a.dmt"_s); // also in another session
            ASSERT_TRUE(board.OnSaveDocument(path));
            ASSERT_TRUE(board.OnOpenDocument(path));
            view.SetPage(board.GetPage(board.FindNormalPage(0)));
            EXPECT_FALSE(Frames()[0]->IsPlacedAutomatically());
            EXPECT_TRUE(Frames()[1]->IsPlacedAutomatically());
        }
    }
    ASSERT_EQ(Frames().size(), 14);
    EXPECT_EQ(Frames().first()->GetPositionRef(), moved);
    // The board was opened anew in between, so the pointer to the plan is from before and has to
    // be replaced.
    plan = static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId));
    for (const CImageGuideBox *frame : Frames())
        EXPECT_FALSE(IsFrameInTheWay(*frame, *plan)) << frame->GetPartNumber().toStdString();
}

// Changing the line or the size of a frame by hand is as much the user's decision as moving it.
// Four such changes are tried, each on the first of twelve products, and the eleven that follow
// must leave it alone.
TEST_F(PlacingTest, ALineThatAUserBentStaysWhenOthersMakeRoom)
{
    using Change = std::function<void(CImageGuideBox &)>;
    const Change changes[] = {
        [](CImageGuideBox &frame) { // a bend, which first is made
            frame.SetLeaderShape({.kind = 2, .side = Side::Left, .attachment = 20});
            // Two after the handle of the mark is the first bend. The shape is set first because a
            // straight line would have no bend to take hold of.
            frame.TrackHandle(frame.GetHandleOfMark(0) + 2, frame.GetLeaderLine()->bends[0] + QPoint(60, 0), nullptr);
        },
        [](CImageGuideBox &frame) { // the end at the frame
            const Rect at = frame.GetPositionRef();
            frame.TrackHandle(frame.GetHandleOfMark(0) + 1, {at.left + at.width() / 4, at.top}, nullptr);
        },
        [](CImageGuideBox &frame) { // on the sheet of properties
            PROPINFO info;
            info.leader.position = 100;
            frame.SetPropData(info);
        },
        [this](CImageGuideBox &frame) { frame.MoveTo(Rect(frame.GetPositionRef().topLeft(), QSize(450, 450)), &view); },
    };
    for (const Change &change : changes) {
        view.ClearSelection();
        plan->DeleteBoundObjects(BoundObjects::Images);
        plan->SetPosition({700, 455, 3500, 2515});
        Rect place;
        QList<QPoint> line;
        for (int i = 0; i < 12; ++i) {
            PlaceByHand(QString::number(i), {2700 - i * 5 % 12 * 150, 600 + i * 3 % 12 * 150});
            if (i > 0)
                continue;
            // Done while the first product is alone. The place and line noted here are thus those
            // that the change left behind.
            change(*Frames().first());
            place = Frames().first()->GetPositionRef();
            line = Frames().first()->GetLeaderLine()->GetPoints();
        }
        ASSERT_EQ(Frames().size(), 12);
        // The difference of the addresses is the index in the list and tells in a failure which
        // change it was.
        EXPECT_EQ(Frames().first()->GetPositionRef(), place) << &change - changes;
        if (Frames().first()->IsLineBent()) { // else it turns beside those of the others
            EXPECT_EQ(Frames().first()->GetLeaderLine()->GetPoints(), line) << &change - changes;
        }
        EXPECT_NE(Frames().last()->GetPositionRef().width(), 600); // others did make room
    }
}

// A small move of the picture keeps the shape that the user gave the line. It is not searched
// anew, although the way has become 50 longer.
TEST_F(PlacingTest, ALineThatAUserBentStaysWhenItsPictureMovesALittle)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    PlaceByHand(u"FL-808"_s, {1200, 1700});
    CImageGuideBox *frame = Frames().first();
    frame->MoveTo(Rect({140, 2020}, frame->GetPositionRef().size()));
    frame->SetLeaderShape({.kind = 2, .side = Side::Right, .attachment = 13, .position = {40, 40}});
    frame->TrackHandle(frame->GetHandleOfMark(0) + 2, frame->GetLeaderLine()->bends[0] + QPoint(-60, 0), nullptr);
    const LeaderShape bent = frame->GetLeaderShape();
    view.ClearSelection();
    Drag({300, 2300}, {300, 2350});
    EXPECT_EQ(frame->GetPositionRef().top, 2070);
    EXPECT_EQ(frame->GetLeaderShape(), bent);
}

// A plan can have absurd coordinates. From -2,000,000,000 to 2,000,000,000 is a width that does
// not fit into 32 bits, and stepping across it unit by unit would take very long. Laying out has
// to come to an end, with the frame on the page.
TEST_F(PlacingTest, PlansOfAnySizeHoldNothingUp)
{
    constexpr int far = 2'000'000'000;
    for (const Rect &wild : {Rect(1070, 430, far, 1920), Rect(-far, 430, 3130, far), Rect(-far, -far, far, far),
                             Rect(far, 430, far, 1920), Rect(5000, 430, 7000, 1920)}) {
        plan->SetPosition({1070, 430, 3130, 1920});
        // The product is placed while the plan is still of a usual size. The wild size is given
        // afterwards, so it is ArrangeLinkedFrames alone that has to deal with it.
        const CImageGuideBox *frame = *PlaceProduct(*plan, Product(u"A-1"_s), {{.at = {2000, 1000}}}, {}, 1);
        plan->SetPosition(wild);
        ArrangeLinkedFrames(*plan);
        EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(frame->GetPositionRef())) << wild.right;
    }
}

// On small paper the plan leaves about 500 at each side, which eight products and a set of three
// more than fill. Covering something may then be unavoidable, but leaving the paper is not
// allowed, also when four more come.
TEST_F(PlacingTest, ASetStaysOnThePaperWhenNoRoomIsLeftForAll)
{
    view.GetDocument()->SetPaper({297, 210}, 0);
    plan->SetPosition({483, 328, 2463, 1648});
    const Rect paper({}, view.GetDocument()->GetExtent());
    const auto mark = [this](const QString &records, QPoint at) {
        Drop(records, {1500, 1000});
        Click(at);
        Key(Qt::Key_Return);
    };
    const QList<QPoint> marks{{630, 487},   {1230, 750},  {900, 1490},  {2230, 487},
                              {1560, 1490}, {2060, 1250}, {1060, 1287}, {850, 880}};
    for (int i = 0; i < marks.size(); ++i)
        mark(Product(u"LP-%1"_s.arg(i)).GetText(), marks[i]);
    mark(Product(u"A-1"_s).GetText() + Product(u"A-2"_s).GetText() + Product(u"A-3"_s).GetText(), {1220, 954});
    const auto *set = dynamic_cast<CImageGroup *>(view.GetSingleSelection());
    ASSERT_TRUE(set);
    for (int i = 0; i < 4; ++i) {
        // The set is checked as a whole and member by member, since a box that is right could
        // still have a member outside it.
        EXPECT_TRUE(paper.contains(set->GetRectWithCaptions())) << i;
        for (const CDrawObj *member : set->GetMembers())
            EXPECT_TRUE(paper.contains(static_cast<const CImageGuideBox &>(*member).GetRectWithCaptions())) << i;
        mark(Product(u"B-%1"_s.arg(i)).GetText(), {1300 + 200 * i, 487});
    }
}

// Fourteen frames beside a wide plan get one common size, and each line is compared piece by piece
// with all other pictures and their captions. Then a set of three has to find room as well,
// without being pressed out of shape.
TEST_F(PlacingTest, LinesRunAcrossNoOtherPictureAndASetFindsRoomAmongMany)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({833, 596, 3373, 2374});
    for (int i = 0; i < 14; ++i)
        PlaceByHand(u"LP-%1"_s.arg(i), {900 + i * 5 % 14 * 180, 700 + i * 3 % 14 * 115});
    ASSERT_EQ(Frames().size(), 14);
    for (const CImageGuideBox *frame : Frames()) {
        EXPECT_EQ(frame->GetPositionRef().size(), Frames().first()->GetPositionRef().size());
        const QList<QPoint> line = frame->GetLeaderLine()->GetPoints();
        for (const CImageGuideBox *other : Frames())
            for (qsizetype i = 1; other != frame && i < line.size(); ++i)
                EXPECT_FALSE(Rect(line[i - 1].x(), line[i - 1].y(), line[i].x(), line[i].y())
                                 .normalized()
                                 .grown(1)
                                 .intersects(other->GetRectWithCaptions()))
                    << frame->GetPartNumber().toStdString() << " " << other->GetPartNumber().toStdString();
    }

    const CImageGroup *set = DropSet(
        Product(u"A-1"_s).GetText() + Product(u"A-2"_s).GetText() + Product(u"A-3"_s).GetText(), {1100, 1700});
    ASSERT_TRUE(set);
    EXPECT_FALSE(IsFrameInTheWay(*set, *plan));
    EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(set->GetPositionRef()));
    for (const CDrawObj *member : set->GetMembers()) {
        const auto &frame = static_cast<const CImageGuideBox &>(*member);
        EXPECT_TRUE(set->GetPositionRef().contains(frame.GetRectWithCaptions()));
        EXPECT_NEAR(frame.GetPositionRef().width(), frame.GetPositionRef().height(), 2); // as its picture
    }
}

// A rectangle stands beside the plan, and the marks are near that side. Lines must not take the
// short way behind it; they are tested against its left edge, which they would have to pass.
TEST_F(PlacingTest, LinesOfProductsThatAreLaidOutRunBehindNothingBesideThePlan)
{
    plan->SetPosition({1500, 900, 2100, 1900});
    Put<CDrawRect>({2200, 700, 2500, 1900});
    // All six frames start at the same place. It is the layout that has to part them, so their
    // lines say nothing about the places given here.
    for (int i = 0; i < 6; ++i)
        Place(QString::number(i), {2050, 1000 + 130 * i}, {100, 100}, 500);
    ArrangeLinkedFrames(*plan);
    for (const CImageGuideBox *frame : Frames())
        EXPECT_TRUE(
            FindCrossings(frame->GetLeaderLine()->GetPoints(), QList<QPoint>{{2200, 700}, {2200, 1900}}).isEmpty());
}

// The plan leaves 100 around it, too little for any frame. The frames then lie on the plan, a text
// in the status bar says so, and they still have to leave free the marks of each other and their
// own.
TEST_F(PlacingTest, TheUserHearsThatThereIsNoRoomAndMarksStayVisible)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({100, 100, 4100, 2870});
    QString told;
    QObject::connect(&view, &CDrawView::statusText, [&](const QString &text) { told = text; });
    for (const QPoint at : {QPoint(400, 400), QPoint(2000, 1500), QPoint(3800, 2600)}) {
        PlaceByHand(QString::number(at.x()), at);
        EXPECT_TRUE(told.contains(u"重なって"_s)) << told.toStdString();
    }
    ASSERT_EQ(Frames().size(), 3);
    for (const CImageGuideBox *frame : Frames())
        for (const CImageGuideBox *other : Frames())
            EXPECT_FALSE(frame->GetRectWithCaptions().toRectF().intersects(other->GetMarkBox()));
}

// A decorated plan shows its picture inside an ornament, where it is smaller. The marks keep to
// their spots of the picture when the ornament comes and when it is taken off for the layout.
TEST_F(PlacingTest, APlanLosesItsDecorationForFramesAroundItAndMarksStayOnTheirSpots)
{
    const QString decoration = Decoration();
    // The plan reaches from 1070 to 3130 and from 430 to 1920: 1070 + 2060 / 4 = 1585, and (430 +
    // 1920) / 2 = 1175.
    PlaceByHand(u"A-1"_s, {1585, 1175}); // a quarter across, the middle down
    const QPoint spot = Frames().first()->GetAnchor();
    // Asks the page for the plan at each use, since commands may have put another object in its
    // place.
    const auto planNow = [&] { return static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId)); };
    ASSERT_TRUE(PutIntoFrame(*planNow(), decoration));
    const Rect picture = planNow()->GetPictureObject()->GetPositionRef();
    ASSERT_NE(picture, planNow()->GetPositionRef());
    EXPECT_NEAR(Frames().first()->GetAnchor().x(), picture.left + picture.width() / 4, 12);

    const auto layOut = [&](QMessageBox::StandardButton answer) {
        view.Select(planNow());
        const MessageAnswers answers({answer});
        // The dialog of the layout follows only when the question was answered with yes. Prepared
        // in the other case too, the answer would be left over for some later dialog.
        if (answer == QMessageBox::Yes)
            AnswerNextDialog([](QDialog &dialog) {
                for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>())
                    if (button->text() == u"再レイアウト"_s)
                        button->click();
            });
        commands.execute(Cmd::LayOutEquipmentFrames);
        EXPECT_EQ(answers.texts.size(), 1);
    };
    layOut(QMessageBox::No);
    // After no the ornament is still there: the picture is an object inside the plan. After yes
    // the plan is its own picture again.
    EXPECT_NE(planNow()->GetPictureObject(), planNow());
    layOut(QMessageBox::Yes);
    EXPECT_EQ(planNow()->GetPictureObject(), planNow());
    ASSERT_EQ(Frames().size(), 1);
    EXPECT_LE((Frames().first()->GetAnchor() - spot).manhattanLength(), 2);
}

// A newer drawing may have another size in pixels. The scale and the left upper corner are kept,
// so a mark stays on the spot it meant, here even beyond the edge of the smaller drawing.
TEST_F(PlacingTest, MarksStayOnTheirSpotsWhenANewerDrawingTakesThePlaceOfAPlan)
{
    const QString newer = folder.filePath(u"newer.png"_s);
    ASSERT_TRUE(QImage(150, 300, QImage::Format_RGB32).save(newer));
    plan->SetPosition({1300, 430, 2800, 1930});
    PlaceByHand(u"A-1"_s, {2425, 805}); // three quarters across, a quarter down
    ASSERT_EQ(Frames().size(), 1);
    const Rect frame = Frames().first()->GetPositionRef();
    const auto planNow = [&] { return static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId)); };
    const auto expectSpot = [&] { // 75 pixels before the right side of the older one
        const CDrawImage &shown = *planNow()->GetPictureObject();
        const QRectF whole = shown.GetWholeRect();
        // The size of a pixel on the page. The plan is 1500 wide for 300 pixels, which makes 5,
        // and the mark at 2425 is 1125 or 225 pixels from the left. The newer drawing has 150
        // pixels and is 750 wide.
        const double pixel = whole.width() / shown.GetImageFile().GetInfo().width;
        const QPointF spot(whole.left() + 225 * pixel, whole.top() + 75 * pixel);
        EXPECT_LE((Frames().first()->GetAnchor() - spot).manhattanLength(), 12);
        EXPECT_EQ(Frames().first()->GetPositionRef(), frame);
    };
    ASSERT_TRUE(planNow()->ReplacePicture(newer));
    EXPECT_EQ(planNow()->GetPositionRef().width(), 750);
    expectSpot();
    // With an ornament around it the picture has another size on the page, so the spot has to be
    // found from the picture and not from the frame of the plan.
    ASSERT_TRUE(PutIntoFrame(*planNow(), Decoration()));
    ASSERT_TRUE(planNow()->ReplacePicture(picture));
    expectSpot();
}

// Three products come while the plan fills the page and have to lie on it. Then the plan gets
// smaller, and the fourth product is the occasion to lay out all of them beside it.
TEST_F(PlacingTest, WhatLiesOnThePlanFindsRoomWithTheNextProduct)
{
    const QSize paper = view.GetDocument()->GetExtent();
    plan->SetPosition({50, 250, paper.width() - 50, paper.height() - 250}); // a photograph that fills the page
    for (int i = 0; i < 4; ++i) {
        if (i == 3)
            plan->MoveTo({50, 250, 2450, 1700});
        PlaceByHand(QString::number(i), {500 + 500 * i, 1000});
    }
    ASSERT_EQ(Frames().size(), 4);
    for (const CImageGuideBox *frame : Frames())
        EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
}

// A product is tied to its plan by a number. On another page that number can mean something else,
// so copying has to give the product the number of the plan that lies there.
TEST_F(PlacingTest, AProductCopiedToAnotherPageBelongsToThePlanThere)
{
    PlaceByHand(u"A-1"_s, {2000, 1000});
    CDrawDoc &upstairs = *board.AddPage(u"2階"_s);
    upstairs.NewObjectId(); // the same numbers mean other objects there
    const CDrawObjList plans = InsertClones(upstairs, CloneObjects({plan}), {});
    const CDrawObjList products = InsertClones(upstairs, CloneObjects({Frames().first()}), {});
    ASSERT_TRUE(plans.size() == 1 && products.size() == 1);
    EXPECT_EQ(products.first()->GetLinkId(), plans.first()->GetSerialId());
}

// A product copied to a page with another plan belongs to that plan and gets the next free number
// there. Pasted once more it is the same product and keeps the number; and a number that is drawn
// on the plan does not change when an earlier product is deleted.
TEST_F(PlacingTest, APastedProductStandsOnThePlanThereWithANumberOfItsOwn)
{
    PlaceByHand(u"A-1"_s, {2900, 1700});
    CDrawDoc &smaller = *board.AddPage(u"2"_s);
    smaller.SetPaper({297, 210}, 0);
    CDrawImage &house = *AddTo<CDrawImage>(smaller, {1000, 400, 2000, 1400});
    ASSERT_TRUE(house.PlacePictureFile(picture, {1000, 400}, false));
    house.SetPosition({1000, 400, 2000, 1400});
    view.Select(Frames().first());
    EXPECT_TRUE(commands.execute(Cmd::Copy));
    view.SetPage(&smaller);
    PlaceByHand(u"B-1"_s, {1500, 1000});
    const auto marks = [&] {
        return Each<QStringList>(ListProducts(board, &smaller), [](const auto &row) { return row.mark; });
    };
    EXPECT_EQ(marks(), QStringList(u"1"_s));
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    ASSERT_EQ(Frames().size(), 2);
    EXPECT_EQ(marks(), QStringList({u"1"_s, u"2"_s}));
    EXPECT_EQ(FindPlanOf(*Frames().last()), &house);
    // The mark was at 2900, 1700, outside the smaller plan that ends at 2000, 1400. It has to be
    // brought onto the plan.
    EXPECT_TRUE(house.GetPositionRef().contains(Frames().last()->GetAnchor()));
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    EXPECT_EQ(marks().last(), u"2"_s) << "the same product";
    Frames().first()->Delete();
    EXPECT_EQ(marks().first(), u"2"_s) << "as the plan says";
}

// With marks a little below the captions of the neighbouring frame a turn close to the mark
// suggests itself. It would be hidden by the mark, so the first bend has to be more than 35 away.
TEST_F(PlacingTest, ALineDoesNotTurnOnItsOwnMark)
{
    plan->SetPosition({1100, 300, 3100, 1675});
    for (const int down : {1060, 1070, 1085}) { // a little below the captions of the frame beside it
        PlaceByHand(QString::number(down), {1300, down});
        const LeaderLine line = *Frames().last()->GetLeaderLine();
        ASSERT_FALSE(line.bends.isEmpty());
        EXPECT_GT((line.bends.first() - line.anchor).manhattanLength(), 35) << down;
        // Removes the product again, so that each height is tried on an empty plan.
        EXPECT_TRUE(commands.execute(Cmd::Undo));
    }
}

// The room comes with the record of the product and stands in the panel, where the user may empty
// it. A product that is later dropped into the frame brings its room again, and further marks must
// have it as well.
TEST_F(PlacingTest, TheRoomOfAProductComesFromItsAlbum)
{
    CDropInfo product = Product(u"KT-2550"_s);
    product.AddItem(u"部屋"_s, u"キッチン"_s);
    Drop(product.GetText(), {2000, 1000});
    ASSERT_TRUE(Panel());
    EXPECT_EQ(Panel()->GetRoom(), u"キッチン"_s);
    Panel()->SetRoom({});
    Click({1250, 520});
    Key(Qt::Key_Return);
    ASSERT_EQ(Frames().size(), 1);
    CImageGuideBox &frame = *Frames().first();
    EXPECT_TRUE(frame.AcceptDrop(product, nullptr)); // as into a frame that waited for a product
    frame.AddMarksBeside(1);
    EXPECT_EQ(GetProductRow(frame).room, u"キッチン"_s);

    Drop(product.GetText(), {2000, 1000});
    // The board is closed with the panel open.
}

// What is on the master page shows on every page that uses it and must not be covered. That holds
// for frames around a plan, for products and photographs that come in numbers, and for lists that
// run over several pages.
TEST_F(PlacingTest, WhatComesOntoAPageLeavesTheLogoAndTheNumberOfItsMasterPageFree)
{
    CDrawDoc &page = *view.GetDocument(), &master = *board.GetMasterPage(0);
    page.SetPaper({420, 297}, 0); // lying, as all that follow
    ASSERT_EQ(page.GetExtent(), QSize(4200, 2970));
    const Rect logo(3700, 100, 4100, 233), number(100, 2750, 4100, 2850);
    AddTo<CDrawRect>(master, logo, ObjectKind::Rectangle);
    AddTo<CDrawRect>(master, number, ObjectKind::Rectangle);
    // Covers nearly the whole page. If a ground like this were taken for an obstacle, there would
    // be no room for anything.
    AddTo<CDrawRect>(master, {50, 50, 4150, 2920}, ObjectKind::Rectangle); // a ground
    const auto expectFree = [&](const CDrawObjList &objects, const char *what) {
        // An empty list would pass the loops below without a single comparison, so it has to hold
        // something first.
        EXPECT_FALSE(objects.isEmpty()) << what;
        for (const CDrawObj *object : objects)
            for (const Rect &taken : {logo, number})
                EXPECT_FALSE(object->GetPositionRef().intersects(taken)) << what;
    };
    // The plan ends at 3300 and the logo begins at 3700, so the place to its right, which suits
    // these marks, leads towards the logo.
    plan->SetPosition({2500, 150, 3300, 750});
    for (const int x : {3150, 3250})
        PlaceByHand(QString::number(x), {x, 250});
    CDrawObjList others = page.GetObjects();
    others.removeOne(plan);
    expectFree(others, "frames of a plan");
    InsertProducts(view, std::vector<CDropInfo>(3, Product(u"A"_s)), number.center());
    expectFree(view.GetSelection(), "products that come together");
    InsertFiles(view, QStringList(20, picture), {3900, 200});
    expectFree(view.GetSelection(), "photographs that come together");

    // Runs over a copy of the list, because removing objects changes the list of the page.
    for (CDrawObj *object : CDrawObjList(page.GetObjects()))
        if (object != plan)
            page.Remove(object);
    CDrawDoc &estimate = *board.AddPage(u"見積"_s);
    estimate.Add(MakeEmptyEstimate(&estimate, {100, 300}));
    std::vector<CDropInfo> many;
    for (int i = 0; i < 99; ++i)
        many.push_back(Product(QString::number(i)));
    InsertProducts(view, many, {1000, 700});
    EXPECT_TRUE(commands.execute(Cmd::PartsTotalTable));
    const int first = board.GetPageIndex(&estimate);
    // The list has to go on for more than three pages after the first. Otherwise the pages that
    // the program adds by itself would not be tested.
    ASSERT_GT(board.GetPageCount(), first + 3);
    for (int i = first; i < board.GetPageCount(); ++i)
        expectFree(board.GetPage(i)->GetObjects(), "a list");
}

// The size of captions depends on the paper. On paper of 297 instead of 420, about 0.71 of the
// width, the type must be smaller than 0.8 of what it was; back on the large paper it has to be
// exactly the same again.
TEST_F(PlacingTest, CaptionsGoWithThePaper)
{
    for (int i = 0; i < 4; ++i)
        PlaceByHand(QString::number(i), {1300 + i * 400, 700});
    CDrawDoc &page = *view.GetDocument(), &other = *board.AddPage(u"2"_s);
    other.SetPaper({297, 210}, 0);
    // Changes the paper within a transaction, since the frames are fitted to it when that is
    // committed.
    const auto takePaper = [&](QSize mm) {
        Transaction change(view);
        page.SetPaper(mm, 0);
        change.commit();
    };
    const auto sizes = [&] {
        QList<double> sizes;
        for (const CImageGuideBox *frame : Frames()) {
            const Rect name = frame->GetCaption(CaptionLine::Name)->GetPositionRef(),
                       number = frame->GetCaption(CaptionLine::PartNumber)->GetPositionRef(),
                       price = frame->GetCaption(CaptionLine::Price)->GetPositionRef();
            // The lines of captions are compared with each other, because type and spacing have to
            // shrink together.
            EXPECT_FALSE(number.intersects(price) || name.intersects(number) || name.intersects(price));
            EXPECT_TRUE(Rect({}, page.GetExtent()).contains(frame->GetRectWithCaptions()));
            sizes += frame->GetCaption(CaptionLine::Price)->GetFontSize();
        }
        return sizes;
    };
    const QList<double> usual = sizes();
    takePaper({297, 210});
    const QList<double> smaller = sizes();
    EXPECT_LT(smaller.first(), usual.first() * 0.8);
    takePaper({420, 297});
    EXPECT_EQ(sizes(), usual);
    view.Select(Frames().first());
    EXPECT_TRUE(commands.execute(Cmd::Copy));
    view.SetPage(&other);
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    // A copy that comes to a page with small paper gets the small type of that page at once and
    // does not keep that of the page it came from.
    EXPECT_EQ(sizes(), smaller.first(1));
}

// A product moved by hand may stand partly beyond the edge. On smaller paper all have to find
// room, and when the paper is large again each has to return to the very place it had, the one
// moved by hand included.
TEST_F(PlacingTest, WhatWasMovedByHandStaysOnSmallerPaperToo)
{
    view.GetDocument()->SetPaper({420, 297}, 0); // lying, as the smaller one
    plan->SetPosition({600, 500, 1900, 1400});
    for (int i = 0; i < 4; ++i)
        PlaceByHand(QString::number(i), {800 + i * 300, 700});
    CImageGuideBox &moved = *Frames().first();
    const QPoint to(3640, 1200); // a little beyond the edge
    // The frame is held at its centre, so the end of the drag is the wanted corner plus the
    // distance from the corner to the centre.
    Drag(moved.GetPositionRef().center(), to + moved.GetPositionRef().center() - moved.GetPositionRef().topLeft());
    ASSERT_EQ(moved.GetPositionRef().topLeft(), to);
    const auto places = [&] { return Each<QList<Rect>>(Frames(), &CDrawObj::GetPositionRef); };
    const QList<Rect> before = places();
    for (const QSize paper : {QSize(297, 210), QSize(420, 297)}) {
        Transaction change(view);
        view.GetDocument()->SetPaper(paper, 0);
        change.commit();
        for (const CImageGuideBox *frame : Frames())
            EXPECT_TRUE(paper.width() == 420 || !IsFrameInTheWay(*frame, *plan));
    }
    EXPECT_EQ(places(), before);
}

// The products of a set can stand on two sides of the plan, with the plan inside the box of the
// set. That is no reason to move it, so changing the scale leaves all in place. Smaller paper
// brings the set together, and the usual paper takes it back to where it was.
TEST_F(PlacingTest, ASetOnTwoSidesOfItsPlanStandsTogetherWhereThePaperIsSmallerAndGoesBackWithIt)
{
    plan->SetPosition({1000, 700, 2000, 1400});
    for (int i = 0; i < 6; ++i)
        PlaceByHand(QString::number(i), {1050 + i * 180, 800 + i % 2 * 400});
    const auto expectNumbers = [&](const QStringList &expected) {
        QStringList numbers;
        for (const ListedProduct &product : ListProducts(board)) {
            numbers += product.mark;
            const auto &frame = static_cast<const CImageGuideBox &>(*product.frame);
            EXPECT_EQ(EquipMark::GetMarkText(frame.GetMarkNumber()), product.mark); // on the plan
        }
        EXPECT_EQ(numbers, expected);
    };
    const auto places = [&] { return Each<QList<Rect>>(Frames(), &CDrawObj::GetPositionRef); };
    const CImageGroup *set = GroupWithFirstAsBase({Frames()[0], Frames()[4]});
    ASSERT_TRUE(set && set->GetPositionRef().contains(plan->GetPositionRef()));
    // The first and the fifth product are grouped and both have number 1. The 5 is left out and
    // the sixth stays 6, as the numbers are drawn on the plan.
    expectNumbers({u"1"_s, u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"6"_s});
    const QList<Rect> before = places();
    const auto resizePlan = [&](double factor) {
        Transaction change(view);
        plan->SetScaleDenominator(plan->GetScaleDenominator() * factor);
        change.commit();
        EXPECT_EQ(places(), before) << factor; // nothing of it lies on the plan
    };
    resizePlan(2);
    resizePlan(0.5);
    const QSize usual(297, 420), smaller(210, 297);
    for (const QSize paper : {smaller, usual, smaller, usual}) {
        Transaction change(view);
        view.GetDocument()->SetPaper(paper, 0);
        change.commit();
        // Holds exactly when the paper is the usual one: the places must differ on the small paper
        // and be the same again afterwards, twice in turn.
        EXPECT_EQ(places() == before, paper == usual);
        for (const CImageGuideBox *frame : Frames()) {
            EXPECT_FALSE(IsFrameInTheWay(*frame, *plan));
            EXPECT_GT(frame->GetPositionRef().width(), 300);
        }
    }
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    // The number 5, which was not in use while the set existed, is back with its product.
    expectNumbers({u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s, u"6"_s});
}

// In a set the products share the number of the first, here 3 for three of them. The numbers they
// had are kept and come back when the set is taken apart, in the open board and equally in a copy
// read from a file.
TEST_F(PlacingTest, ProductsThatLeaveASetHaveTheirNumbersAgain)
{
    for (const char16_t *product : {u"A", u"B", u"C", u"A", u"D"}) // a second one of the first
        Place(QString::fromUtf16(product), {1300, 700}, {100, 100});
    const auto numbersOf = [](const CMultiDoc &which) {
        return Each<QStringList>(ListProducts(which), [](const auto &row) { return row.mark; });
    };
    const QStringList before = numbersOf(board);
    ASSERT_EQ(before, QStringList({u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s}));
    const QList<CImageGuideBox *> frames = Frames();
    const CImageGroup *set = GroupWithFirstAsBase({frames[2], frames[1], frames[3]});
    ASSERT_TRUE(set);
    EXPECT_EQ(numbersOf(board).count(u"3"_s), 3);
    CMultiDoc saved;
    ASSERT_TRUE(board.SaveCopy(folder.filePath(u"a.dmt"_s)) && saved.OnOpenDocument(folder.filePath(u"a.dmt"_s)));
    // Taken apart in the copy first. The open board still has its set then, so each of the two has
    // to rely on what it has kept itself.
    UngroupObject(*saved.GetFirstShownPage()->FindObject(set->GetId()));
    EXPECT_EQ(numbersOf(saved), before);
    EXPECT_TRUE(commands.execute(Cmd::Ungroup));
    EXPECT_EQ(numbersOf(board), before);
}

// Sizes are whole numbers, and each change rounds them. If a new size were worked out from the
// last one, small errors would add up; after any number of changes the pictures must be exactly as
// they were.
TEST_F(PlacingTest, PicturesAreAsBeforeHoweverOftenTheirSizeChanged)
{
    EXPECT_TRUE(QImage(400, 300, QImage::Format_RGB32).save(picture));
    plan->SetPosition({1690, 900, 2510, 1500});
    CImageGroup *set = DropSet(Product(u"1"_s).GetText() + Product(u"2"_s).GetText(), {1700, 1200});
    for (int i = 0; i < 9; ++i)
        PlaceByHand(QString::number(i + 3), {1740 + i * 80, 1000 + i % 2 * 300});
    const auto sizes = [&] {
        std::vector<std::pair<int, int>> sizes;
        for (const CImageGuideBox *frame : Frames())
            sizes.emplace_back(frame->GetPositionRef().width(), frame->GetPositionRef().height());
        return sizes;
    };
    const auto usual = sizes();
    // Returns to 100 three times. Just at those steps the sizes may and must equal the first ones.
    for (const int scale : {30, 100, 50, 100, 30, 100}) {
        Transaction change(view);
        static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId))->SetScaleDenominator(scale);
        change.commit();
        EXPECT_EQ(sizes() == usual, scale == 100) << scale;
    }
    for (CImageGuideBox *frame : {Frames().last(), static_cast<CImageGuideBox *>(set)}) {
        const double before = GetFrameSize(*frame);
        // Ends with the size from before, after three odd ones in between. A single frame and a
        // set are tried, since a set has to pass the change on to its members.
        for (const double size : {0.93, 0.71, 0.37, before})
            ResizeFrame(*frame, size);
    }
    EXPECT_EQ(sizes(), usual);
}

// A file that is dropped as a newer version of the plan has to reach the plan, wherever on it the
// pointer is: on a mark or on a thing drawn on top. A product dropped on that thing also means the
// plan.
TEST_F(PlacingTest, ANewerDrawingTakesThePlaceOfThePlanAlsoWhereMarksLie)
{
    const QString path = folder.filePath(u"house.dxf"_s);
    // A drawing with a single line from 0, 0 to 9000, 6000, which is enough to give it a size.
    ASSERT_TRUE(WriteFile(path, groups("0 SECTION|2 ENTITIES|0 LINE|8 0|10 0|20 0|11 9000|21 6000|0 ENDSEC|0 EOF")));
    plan->Delete();
    InsertFiles(view, {path}, {2000, 1000}, 100);
    plan = dynamic_cast<CDrawImage *>(view.GetSingleSelection());
    ASSERT_TRUE(plan);
    const QPoint mark = plan->GetPositionRef().center();
    Place(u"A"_s, mark, {100, 100});
    CDropInfo newer;
    newer.AddItem(u"No"_s, u"1"_s);
    newer.AddItem(u"ファイル名"_s, path);
    EXPECT_EQ(view.DropTargetAt(mark, newer), plan);
    const CDrawObj *table = Put<CDrawRect>(Rect(mark + QPoint(200, 100), QSize(90, 90)));
    for (const CDropInfo &drop : {newer, Product(u"B"_s)})
        EXPECT_EQ(view.DropTargetAt(table->GetPositionRef().center(), drop), plan);
}

// Replaces the picture of the fixture by a drawing of 18000 by 12000 units. It sets both plan and
// planId, since tests use the pointer as well as the id.
struct DrawnPlan : PlacingTest
{
    DrawnPlan()
    {
        const QString path = folder.filePath(u"house.dxf"_s);
        EXPECT_TRUE(
            WriteFile(path, groups("0 SECTION|2 ENTITIES|0 LINE|8 0|10 0|20 0|11 18000|21 12000|0 ENDSEC|0 EOF")));
        plan->Delete();
        // Inserting the drawing opens a dialog, which is closed as it stands.
        AnswerNextDialog([](QDialog &) {});
        InsertFiles(view, {path}, {1485, 2100});
        plan = static_cast<CDrawImage *>(view.GetSingleSelection());
        planId = quint16(plan->GetId());
    }
};

// Turning the plan takes the marks along, while the frames stay upright and look for places around
// the turned drawing. Four turns make a full circle, after which marks and frames must be exactly
// where they began, grouped or not.
TEST_F(DrawnPlan, ProductsStandBesideADrawingThatIsTurnedWithThem)
{
    const QPoint spot(300, 200); // from its corner
    // The four frames share one spot on the plan, so a single expected point serves for all of
    // them in the loop below.
    for (const QPoint corner : {QPoint(150, 1900), {2470, 2000}, {1300, 1000}, {1500, 2850}})
        Place(QString::number(corner.x()), plan->GetPositionRef().topLeft() + spot, corner, 350);
    const auto places = [this] {
        QList<std::pair<QPoint, Rect>> all;
        for (const CImageGuideBox *frame : Frames())
            all.emplace_back(frame->GetMarkPosition(0), frame->GetPositionRef());
        return all;
    };
    const auto before = places();
    const Rect paper({}, view.GetDocument()->GetExtent());
    for (const bool grouped : {false, true}) {
        EXPECT_TRUE(commands.execute(Cmd::SelectAll));
        EXPECT_TRUE(!grouped || commands.execute(Cmd::Group));
        for (const double angle : {270., 180., 90., 0.}) {
            SCOPED_TRACE(testing::Message() << grouped << angle);
            ASSERT_TRUE(commands.execute(Cmd::RotateLeft));
            EXPECT_EQ(plan->GetAngle(), angle);
            // The position of the plan is that of the drawing before it is turned. The
            // transformation carries the spot over to where it is seen now, and GetDisplayRect
            // below is likewise the outline as turned.
            const QPointF mark = TransformOfPicture(*plan).map(QPointF(plan->GetPositionRef().topLeft() + spot));
            for (const CImageGuideBox *frame : Frames()) {
                EXPECT_LE((frame->GetMarkPosition(0) - mark).manhattanLength(), 2);
                EXPECT_TRUE(paper.contains(frame->GetPositionRef()));
                EXPECT_FALSE(frame->GetPositionRef().intersects(plan->GetDisplayRect()));
            }
        }
        EXPECT_EQ(places(), before);
    }
}

// Typing a width or a position for the group must change everything in it alike. The places are
// taken as shares of the width of the whole, which do not depend on its size or position, and are
// compared after each step.
TEST_F(DrawnPlan, AGroupedPlanAndItsProductsMoveAndGetSmallerAsOne)
{
    for (int i = 0; i < 6; ++i)
        PlaceByHand(QString::number(i),
                    plan->GetPositionRef().topLeft() + QPoint(300 + i % 3 * 300, 300 + i / 3 * 300));
    Transaction lines(view);
    for (CImageGuideBox *frame : Frames())
        frame->SetDisplayMask(~0u);
    lines.commit();
    EXPECT_TRUE(commands.execute(Cmd::SelectAll));
    EXPECT_TRUE(commands.execute(Cmd::Group));
    const CDrawObj *whole = view.GetSingleSelection();
    const auto places = [&] {
        QList<QRectF> shares;
        const QRectF all = whole->GetExactPlace();
        for (const CImageGuideBox *frame : Frames()) {
            const QRectF place = frame->GetExactPlace().translated(-all.topLeft());
            shares += {place.topLeft() / all.width(), place.size() / all.width()};
        }
        return shares;
    };
    const QList<QRectF> before = places();
    const Rect start = whole->GetPositionRef();
    // Half the size, back again, far down with a part beyond the foot of the page, and back. Each
    // target is compared with the group as it is now, and either the width or the upper edge is
    // given, never both.
    for (const Rect &place : {Rect(start.topLeft(), start.size() / 2), start,
                              start.translated(QPoint(0, view.GetDocument()->GetExtent().height() - 700)), start}) {
        PROPINFO typed; // the third is partly beside the paper
        if (place.width() != whole->GetPositionRef().width())
            typed.width = place.width();
        else
            typed.top = place.top;
        EditSession(view).Commit(typed);
        EXPECT_NEAR(whole->GetPositionRef().width(), place.width(), 10);
        const QList<QRectF> now = places();
        for (int i = 0; i < now.size(); ++i) {
            constexpr double near = 0.03; // the margin around all keeps its width
            EXPECT_NEAR(now[i].left(), before[i].left(), near) << place.width() << " " << i;
            EXPECT_NEAR(now[i].top(), before[i].top(), near) << place.width() << " " << i;
            EXPECT_NEAR(now[i].width(), before[i].width(), near) << place.width() << " " << i;
        }
    }
}

// While a handle is pulled the size changes with each movement of the mouse. After 60 steps down
// and 60 back the marks, pictures and captions have to be in proportion to the whole, so rounding
// must not pile up from step to step.
TEST_F(DrawnPlan, IsPulledSmallerWithItsProductsInManySmallSteps)
{
    for (int i = 0; i < 3; ++i)
        PlaceByHand(QString::number(i), plan->GetPositionRef().topLeft() + QPoint(300 + i * 300, 300));
    EXPECT_TRUE(commands.execute(Cmd::SelectAll));
    EXPECT_TRUE(commands.execute(Cmd::Group));
    CDrawObj *whole = view.GetSingleSelection();
    const auto sizes = [&] {
        QList<double> all;
        for (CImageGuideBox *frame : Frames())
            all << frame->GetEquipInfo().markWidth << frame->GetExactPlace().width()
                << frame->GetCaption(CaptionLine::Price)->GetExactPlace().width();
        return all;
    };
    const QList<double> before = sizes();
    // Half the way from the lower right corner to the upper left one, which makes the group half
    // as large. The way back is measured from where the corner then really is.
    const QPoint from = whole->GetHandle(Handle::BottomRight), by = (whole->GetPositionRef().topLeft() - from) / 2;
    for (const bool back : {false, true}) {
        const QPoint start = whole->GetHandle(Handle::BottomRight), way = back ? from - start : by;
        Press(start);
        for (int step = 1; step <= 60; ++step)
            Move(start + way * step / 60);
        Release(start + way);
        // The expected ratio comes from the width that the group has got, not from the one that
        // was aimed at. The left edge stays during the pull, so it serves for the width from
        // before too.
        const double factor = double(whole->GetPositionRef().width()) / (from.x() - whole->GetPositionRef().left);
        const QList<double> now = sizes();
        for (int i = 0; i < now.size(); ++i)
            EXPECT_NEAR(now[i] / before[i], factor, 0.06) << back << i;
    }
}

// A name may be set in smaller type to fit below a small picture. That must not become its usual
// size: from each of the sizes on offer, going back to 1 has to give the type it had.
TEST_F(PlacingTest, NamesAreAsLargeAsBeforeOnceTheirPicturesAre)
{
    CImageGuideBox *frame = Place(u"1"_s, {1300, 700}, {200, 800}, 600);
    frame->TakeCaptionText(CaptionLine::Name, u"ラウンジチェア"_s);
    const auto sizeOfName = [&] { return frame->GetCaption(CaptionLine::Name)->GetCommonSize(); };
    const auto usual = sizeOfName();
    for (const double size : GetFrameSizes()) {
        ResizeFrame(*frame, size);
        ResizeFrame(*frame, 1);
        EXPECT_EQ(sizeOfName(), usual) << size;
    }
}
