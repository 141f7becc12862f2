/*
 * Puts products on a page with a plan, by simulated drops, clicks and drags or straight through
 * the fixture, and checks where their pictures and lines come to stand. Many tests share one
 * pattern: fix the paper and the plan, spread marks over the plan by modular arithmetic so that
 * each run gives the same page, then change something and look at the frames again. Looks are
 * judged by the counts of MeasureCalm, and room by IsFrameInTheWay or by rectangles that must not
 * meet. Positions are in tenths of a millimetre, paper sizes in millimetres. Plans are often
 * looked up again by planId after a change or an undo, so that no older pointer is used.
 */
#include "editor/document/LinkedFiles.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/equipment/placing/FrameSize.h"
#include "editor/equipment/placing/FramesAroundPlan.h"
#include "editor/equipment/placing/PlacingFixture.h"
#include "editor/equipment/placing/PlanCalm.h"
#include "editor/image/FrameImage.h"

#include <QScreen>

using namespace std::string_view_literals;

// Products come one after the other, with sets among them, as on the pages that shops make.
TEST_F(PlacingTest, FullPagesLookCalm)
{
    struct Case
    {
        const char *name;
        QSize paper;
        Rect place;         // of the plan
        int products, sets; // the first of them is the third to come
        int size;           // of the pictures, at least: small ones are no way to a calm page
        // Upper limits in the order of the fields of PlanCalm: {2, 0, 1100, 16, 0} allows two
        // crossings, nothing covered, lines of 110 mm on average, 16 edges and no gaps. Each is
        // compared by itself, so a gain in one does not pay for a loss in another.
        PlanCalm most;
    };
    const QSize across(420, 297), upright(297, 420);
    for (const auto &[name, paper, place, products, sets, size, most] : {
             Case{"in the middle", across, {1065, 430, 3135, 1920}, 5, 1, 600, {0, 0, 1200, 8, 0}},
             Case{"in the middle", across, {1065, 430, 3135, 1920}, 12, 1, 430, {0, 0, 1200, 12, 0}},
             Case{"in the middle", across, {1065, 430, 3135, 1920}, 20, 1, 390, {2, 0, 1100, 16, 0}},
             Case{"in the middle", across, {1065, 430, 3135, 1920}, 30, 1, 250, {8, 0, 1300, 19, 0}},
             Case{"large", across, {800, 455, 3400, 2315}, 12, 1, 330, {1, 0, 1100, 16, 4}},
             Case{"at the side", across, {140, 400, 2400, 2000}, 12, 1, 430, {0, 0, 2100, 14, 0}},
             Case{"at the side", across, {140, 400, 2400, 2000}, 13, 2, 320, {1, 0, 2300, 14, 0}},
             Case{"at the top", across, {1000, 140, 3200, 1600}, 20, 2, 320, {3, 0, 1200, 19, 2}},
             Case{"upright", upright, {500, 900, 2470, 2300}, 12, 1, 500, {1, 0, 1200, 12, 0}},
             Case{"upright, at the top", upright, {140, 300, 2830, 2100}, 5, 0, 490, {0, 0, 1600, 6, 0}},
             Case{"upright, at the top", upright, {140, 300, 2830, 2100}, 12, 0, 450, {4, 0, 2100, 7, 0}},
             Case{"upright, at the top", upright, {140, 300, 2830, 2100}, 20, 2, 210, {4, 0, 1500, 15, 2}},
         }) {
        CDrawDoc &page = *view.GetDocument();
        // The cases share one page and one plan. Products of the case before would be counted by
        // MeasureCalm, which looks at the whole page, so they go before the plan gets its new
        // place.
        plan->DeleteBoundObjects(BoundObjects::All);
        // A paper of 420 x 297 mm is an extent of 4200 x 2970. Nothing is done if the page has it
        // from the case before; otherwise the loop ends only once the extent fits.
        while (page.GetExtent() != paper * 10)
            page.SetPaper(paper, 0);
        plan->SetPosition(place);
        for (int i = 0; i < products; ++i) {
            const QString number = QString::number(i);
            // With two sets, i = 2 and i = 6 drop two products at once, the second with an "a"
            // after its number; with one set, only i = 2 does. A case of 13 products and 2 sets
            // thus drops 15.
            Drop(i % 4 == 2 && i / 4 < sets ? Product(number).GetText() + Product(number + u'a').GetText()
                                            : Product(number).GetText(),
                 place.center());
            // The factors scatter the marks while keeping them 100 off the plan's edges. For i = 1
            // in the first case, 7549 of 10000 parts of 1870 are 1411, so x is 1065 + 100 + 1411 =
            // 2576. The product is taken modulo 10000 before it is scaled to the width, as the
            // operators run from left to right.
            Click({place.left + 100 + i * 7549 % 10000 * (place.width() - 200) / 10000, // nowhere twice
                   place.top + 100 + i * 5698 % 10000 * (place.height() - 200) / 10000});
            Key(Qt::Key_Return);
        }
        // Measured once, after the last product, as earlier frames may have moved for later ones.
        // Gaps are columns times rows less the pictures, for each side: five pictures in three
        // columns and two rows leave 3 * 2 - 5 = 1. Left edges at 300, 301 and 700 count as two,
        // as a difference of 1 is still in common.
        const PlanCalm calm = MeasureCalm(*plan);
        const std::string what = std::string(name) + ", " + std::to_string(products);
        EXPECT_LE(calm.crossings, most.crossings) << what;
        EXPECT_LE(calm.covered, most.covered) << what;
        EXPECT_LE(calm.way, most.way) << what;
        EXPECT_LE(calm.edges, most.edges) << what;
        EXPECT_LE(calm.gaps, most.gaps) << what;
        // Without this lower limit, shrinking the pictures would be an easy way to meet all the
        // others.
        for (const CImageGuideBox *frame : Frames())
            EXPECT_GE(frame->GetPositionRef().normalized().width(), size) << what;
    }
}

// However full it gets there, and also when others move a little for one more.
TEST_F(PlacingTest, FramesStandOnlyOnTheSidesThatTheSettingNames)
{
    CDrawDoc &page = *view.GetDocument();
    page.SetPaper({420, 297}, 0);
    plan->SetPosition({1330, 800, 2870, 2170});
    for (const FreeSearch sides : {FreeSearch::AboveAndBelow, FreeSearch::LeftAndRight}) {
        // Frames placed under the setting before may stand on sides that the next one does not
        // name, so they have to go first.
        plan->DeleteBoundObjects(BoundObjects::All);
        board.DefaultAttributes().autoLayoutRange = int(sides);
        for (int i = 0; i < 16; ++i) {
            // The remainders keep the marks inside the plan, from 1430 to 2769 across and from 900
            // to 2069 down. For i = 3, 1851 % 1340 = 511 and 1299 % 1170 = 129 give the mark
            // (1941, 1029).
            PlaceByHand(QString::number(i), {1430 + i * 617 % 1340, 900 + i * 433 % 1170});
            for (const CImageGuideBox *frame : Frames())
                EXPECT_TRUE(IsOnSides(sides, GetPlanRect(*plan), frame->GetPositionRef())) << int(sides) << ' ' << i;
        }
    }
}

TEST_F(PlacingTest, FramesStayOnThePaperAndOffItsLogoWhereverTheirPlanGoes)
{
    CDrawDoc &page = *view.GetDocument();
    while (page.GetExtent() != QSize(4200, 2970))
        page.SetPaper({420, 297}, 0);
    view.FitPage();
    for (int i = 0; i < 10; ++i)
        PlaceByHand(QString::number(i), {1170 + i * 617 % 1860, 530 + i * 433 % 1290});
    Frames().first()->MoveTo(Frames().first()->GetPositionRef().translated(20, 30), &view); // somebody put it there
    // The frame that reaches furthest down, with its captions, decides where the logo goes.
    const Rect lowest = std::ranges::max(Frames(), {}, [](const auto *frame) {
                            return frame->GetRectWithCaptions().bottom;
                        })->GetRectWithCaptions();
    // The logo lies on the master page, not among the objects of the page itself. It begins 1 mm
    // below the lowest captions, so frames that follow the plan downwards soon meet it.
    AddTo<CDrawRect>(*board.GetMasterPage(0), {lowest.left, lowest.bottom + 10, lowest.right, lowest.bottom + 90},
                     ObjectKind::Rectangle);
    const Rect before = plan->GetPositionRef();
    // Looks at the frames first and then takes the change back, so each move starts from the same
    // place. Expecting another position before the undo makes sure that the plan did move;
    // otherwise the look at the frames would prove nothing.
    const auto check = [&] {
        for (const CImageGuideBox *frame : Frames())
            EXPECT_FALSE(IsFrameInTheWay(*frame, *plan)) << frame->GetPartNumber().toStdString();
        EXPECT_NE(plan->GetPositionRef(), before);
        commands.execute(undo);
        plan = static_cast<CDrawImage *>(page.FindObject(planId));
        EXPECT_EQ(plan->GetPositionRef(), before);
    };
    for (const QPoint by : {QPoint(0, 60), {200, 0}, {-600, -200}, {0, 600}}) {
        view.ClearSelection();
        // Taken hold of 20 inside its upper left corner. The position from before the loop still
        // holds here, since each check has undone the move.
        Drag(before.topLeft() + QPoint(20, 20), before.topLeft() + QPoint(20, 20) + by);
        check();
    }
    Transaction larger(view);
    // On paper of 4200 x 2970 this leaves only 500 on the left, 400 on the right, 300 above and
    // 470 below for ten frames.
    plan->MoveTo({500, 300, 3800, 2500}, &view);
    larger.commit();
    check();
}

TEST_F(PlacingTest, SetsStandOnNothingThatLiesBetweenTheirPlaces)
{
    plan->SetPosition({2600, 400, 4000, 2500});
    Drop(Product(u"1"_s).GetText() + Product(u"2"_s).GetText(), {3000, 1000});
    Click({2700, 1500});
    Key(Qt::Key_Return);
    // A bar 1 mm wide and almost as high as the page goes through the room left of the plan in 30
    // steps of 5 mm, so that it also comes to lie where a picture of the set, or the space between
    // two, would be.
    for (int left = 1000; left < 2500; left += 50) {
        CDrawRect *line = Put<CDrawRect>({left, 200, left + 10, 2800}, ObjectKind::Rectangle);
        ArrangeLinkedFrames(*plan);
        for (const CImageGuideBox *frame : Frames())
            EXPECT_FALSE(frame->GetRectWithCaptions().intersects(line->GetPositionRef())) << left;
        // Removed before the next step, so that only one bar is in the way at a time.
        view.GetDocument()->Remove(line);
    }
}

TEST_F(PlacingTest, FramesStandBesideTheirPlanWhateverMadeItGrow)
{
    CDrawDoc &page = *view.GetDocument();
    while (page.GetExtent() != QSize(4200, 2970))
        page.SetPaper({420, 297}, 0);
    view.FitPage();
    const QString house = folder.filePath(u"house.png"_s), garden = folder.filePath(u"garden.png"_s);
    // Only the size of the picture matters, so its pixels are never filled in.
    const auto write = [](const QString &path, QSize size) {
        QFile::remove(path);
        EXPECT_TRUE(QImage(size, QImage::Format_RGB32).save(path));
    };
    const auto planNow = [&] { return static_cast<CDrawImage *>(page.FindObject(planId)); };
    const auto change = [&](const auto &work) {
        Transaction change(view);
        work();
        change.commit();
    };
    // Each way has to make the plan more than 300 wider. Those with a new file go from 400 to 520
    // pixels across, which is 1.3 times as wide: 1600 become 2080 at the same scale.
    const std::pair<const char *, std::function<void()>> ways[] = {
        {"menu", [&] { change([&] { EXPECT_TRUE(planNow()->ReplacePicture(garden)); }); }},
        {"drop", [&] { EXPECT_TRUE(planNow()->AcceptDrop(CDropInfo(u"<No>1<ファイル名>"_s + garden), &view)); }},
        {"link",
         [&] {
             write(house, {520, 330});
             EXPECT_EQ(RenewLinkedFiles(board).renewed.size(), 1);
         }},
        {"scale", [&] { change([&] { planNow()->SetScaleDenominator(75); }); }},
        {"crop",
         [&] {
             change([&] {
                 planNow()->BeginTrack(Handle::Right);
                 planNow()->TrackCropHandle(Handle::Right, {4000, 1000}, &view);
                 planNow()->TrackFinished(Handle::Right);
             });
         }},
    };
    write(garden, {520, 330});
    const auto expectRoom = [&](const char *when) {
        for (const CImageGuideBox *frame : Frames())
            EXPECT_FALSE(IsFrameInTheWay(*frame, *planNow())) << when << ' ' << frame->GetPartNumber().toStdString();
    };
    for (const auto &[name, grow] : ways) {
        // How many products, the angle of the plan and whether it gets a decoration. Cropping
        // skips the turned ones, so it runs three of the six.
        for (const auto &[count, angle, isFramed] :
             {std::tuple(1, 0, false), {12, 0, false}, {13, 0, true}, {12, 90, false}, {8, 30, false}, {8, 90, true}}) {
            const bool isCropped = name == "crop"sv;
            if (isCropped && angle) // nobody crops that
                continue;
            SCOPED_TRACE(name + std::to_string(count) + ", turned by " + std::to_string(angle));
            // The round before left the plan grown, and perhaps turned, cropped or decorated, so
            // all of this is set again. The small file has to be written before the plan is linked
            // to it, as "link" has overwritten it with the large one.
            ASSERT_TRUE(PutIntoFrame(*planNow(), {}));
            write(house, {400, 300});
            EXPECT_TRUE(planNow()->RelinkPicture(house));
            planNow()->SetCrop(isCropped ? Rect(0, 0, 300, 300) : Rect());
            planNow()->SetAngle(angle);
            // Both widths fit the picture at 4 units for a pixel: 1200 for the 300 that the crop
            // leaves, 1600 for all 400.
            planNow()->SetPosition({1200, 700, isCropped ? 2400 : 2800, 1900});
            for (int i = 0; i < count; ++i)
                PlaceByHand(QString::number(i), {2300 - i * 617 % 1000, 800 + i * 433 % 1000});
            if (isFramed)
                change([&] { EXPECT_TRUE(PutIntoFrame(*planNow(), Decoration())); });
            const int before = planNow()->GetPositionRef().width();
            const QPoint mark = Frames().first()->GetAnchor();
            grow();
            EXPECT_GT(planNow()->GetPositionRef().width(), before + 300);
            // The mark stays where it is on the page when the plan grows, except when the scale
            // changes or the plan is framed.
            EXPECT_TRUE(Frames().first()->GetAnchor() == mark || name == "scale"sv || isFramed);
            expectRoom("larger");
            // The factors build on each other: a denominator of 100 becomes 200 and then 120, so
            // the plan shrinks to half and grows again, though not quite to its size before.
            for (const double factor : {2.0, 0.6}) {
                change([&] { planNow()->SetScaleDenominator(planNow()->GetScaleDenominator() * factor); });
                expectRoom(factor > 1 ? "much smaller" : "large again");
            }
            planNow()->DeleteBoundObjects(BoundObjects::All);
        }
    }
}

TEST_F(PlacingTest, FramesStandBesideAPlanWhoseFileGrewWhileTheBoardWasClosed)
{
    const QString house = folder.filePath(u"house.png"_s), path = folder.filePath(u"a.dmt"_s);
    const auto write = [&](QSize size) { EXPECT_TRUE(QImage(size, QImage::Format_RGB32).save(house)); };
    write({400, 300});
    EXPECT_TRUE(plan->RelinkPicture(house));
    plan->SetPosition({1200, 700, 2800, 1900});
    for (int i = 0; i < 6; ++i)
        PlaceByHand(QString::number(i), {2300 - i * 617 % 1000, 800 + i * 433 % 1000});
    EXPECT_TRUE(board.OnSaveDocument(path));
    // The file changes only after the board was saved, so the board on disk still has the plan at
    // its old size and the frames beside that.
    QFile::remove(house);
    write({520, 330});

    CMultiDoc opened;
    ASSERT_TRUE(opened.OnOpenDocument(path));
    CDrawView other(opened, tools);
    other.SetProductDrags(DragsBesidePlans());
    // Although the plan comes up larger than it was saved, opening must not count as a change by
    // the user.
    EXPECT_FALSE(opened.IsModified());
    CDrawDoc &page = *opened.GetPage(opened.FindNormalPage(0));
    const auto &larger = static_cast<const CDrawImage &>(*page.FindObject(planId));
    EXPECT_GT(larger.GetPositionRef().width(), 1900);
    // Stops here if products were lost, as the loop below would pass with none.
    ASSERT_EQ(GetProductsOnPlan(larger).size(), 6);
    for (const CDrawObj *frame : GetProductsOnPlan(larger))
        EXPECT_FALSE(IsFrameInTheWay(static_cast<const CImageGuideBox &>(*frame), larger));
}

TEST_F(PlacingTest, NothingHasChangedWhenAPlanIsAsLargeAsBefore)
{
    CDrawDoc &page = *view.GetDocument();
    while (page.GetExtent() != QSize(4200, 2970))
        page.SetPaper({420, 297}, 0);
    for (int i = 0; i < 12; ++i)
        PlaceByHand(QString::number(i), {1670 + i * 617 % 860, 830 + i * 433 % 690});
    Frames().first()->MoveTo(Frames().first()->GetPositionRef().translated(20, 30), &view); // somebody put it there
    // Two corners and all points of the line for each frame, in the order of Frames(), so that two
    // looks can be compared index by index.
    const auto look = [&] {
        QList<QPoint> points;
        for (const CImageGuideBox *frame : Frames())
            points += QList{frame->GetPositionRef().topLeft(), frame->GetPositionRef().bottomRight()} +
                      frame->GetLeaderLine()->GetPoints();
        return points;
    };
    const auto scaleTo = [&](int scale) {
        Transaction change(view);
        static_cast<CDrawImage *>(page.FindObject(planId))->SetScaleDenominator(scale);
        change.commit();
        EXPECT_EQ(MeasureCalm(*static_cast<CDrawImage *>(page.FindObject(planId))).covered, 0) << scale;
        // This transaction ends without a commit, so the shift of the last frame is given up and
        // must leave no trace in later arrangements.
        const Transaction undone(view);
        Frames().last()->Offset(10, 10);
    };
    scaleTo(80);
    const QList<QPoint> before = look(); // not as they stood first
    // Each list ends with 80, the scale of the first look, so only the way there differs. A point
    // may be off by 8 in all, across and down together.
    for (const auto &scales : {QList{200, 80}, {50, 80}, {50, 200, 75, 80}}) {
        std::ranges::for_each(scales, scaleTo);
        const QList<QPoint> now = look();
        ASSERT_EQ(now.size(), before.size());
        for (qsizetype i = 0; i < now.size(); ++i)
            EXPECT_LE((now[i] - before[i]).manhattanLength(), 8) << scales.first() << ' ' << i; // marks are rounded
    }
}

TEST_F(PlacingTest, LinesAreOnTheScreenAsTheyAreWhateverMovedBesideThem)
{
    board.DefaultAttributes().draftDrawing = false; // objects follow the pointer
    plan->SetPosition({1070, 430, 2000, 1200});
    CImageGuideBox *left = Place(u"A-1"_s, {1170, 1000}, {200, 800}, 400);
    Place(u"A-2"_s, {600, 1900}, {500, 100}, 200); // its line is broken where that of the first one crosses it
    view.FitPage();
    // Pending paint events are handled first; otherwise the picture of the screen could be older
    // than the last change.
    const auto shown = [&] {
        QCoreApplication::processEvents();
        return view.screen()->grabWindow(view.winId()).toImage();
    };
    // Compares what was painted bit by bit during the drag with the same view after a full
    // repaint. A difference is a spot that somebody forgot to update.
    const auto expectAllPainted = [&](const char *when) {
        const QImage now = shown();
        view.viewport()->update();
        EXPECT_EQ(now, shown()) << when;
    };
    // Moves in thirds and paints after each, so that traces of the steps between can show, not
    // only those of the last one. An upward drag of 450 stops at 150, 300 and 450.
    const auto drag = [&](CDrawObj *object, QPoint from, QPoint by) {
        view.Select(object);
        shown();
        Press(from);
        for (const int part : {1, 2, 3}) {
            Move(from + by * part / 3);
            shown();
        }
        Release(from + by);
    };
    // The middle of the lower edge, (1070 + 2000) / 2 = 1535, so this resizes the plan from below
    // instead of moving it.
    drag(plan, {1535, 1200}, {0, -450});
    expectAllPainted("a plan was resized");
    drag(left, left->GetPositionRef().center() + QPoint(50, 50), {1900, 300});
    expectAllPainted("a product was moved");

    const CDrawObjList shapes{Put<CDrawRect>({500, 2300, 700, 2500}), Put<CDrawRect>({900, 2300, 1100, 2500})};
    auto *line = Put<CConnectObj>();
    // The start lies on the upper edge of the second shape, where JoinObjects can tie it. When the
    // group moves by (100, 300), the start has to go along, from (1000, 2300) to (1100, 2600).
    line->SetEnds({1000, 2300}, {1500, 2000});
    line->JoinObjects();
    view.Select(shapes);
    EXPECT_TRUE(commands.execute(Cmd::Group));
    drag(view.GetSingleSelection(), {600, 2400}, {100, 300});
    EXPECT_EQ(line->GetStart(), QPoint(1100, 2600));
    expectAllPainted("a group was moved");
}

TEST_F(PlacingTest, NobodyIsSqueezedBetweenOthersWhileThereIsRoom)
{
    view.GetDocument()->SetPaper({420, 594}, 0);
    plan->SetPosition({400, 800, 1674, 2984});
    for (const QPoint mark : {QPoint(806, 1120), QPoint(1443, 1211), QPoint(624, 1667), QPoint(1443, 2760),
                              QPoint(1170, 1029), QPoint(1443, 1667)})
        PlaceByHand(QString::number(Frames().size()), mark);
    ASSERT_EQ(Frames().size(), 6);
    for (const CImageGuideBox *frame : Frames()) {
        // Captions plus half the gap below them belong to a frame, and no other picture may reach
        // into that.
        const Rect room = frame->GetRectWithCaptions().adjusted(0, 0, 0, GetGapBeside(*frame) / 2);
        for (const CImageGuideBox *other : Frames())
            EXPECT_FALSE(other != frame && room.intersects(other->GetPositionRef()));
    }
}

TEST_F(PlacingTest, AFullPageStaysAsItIsForOneMoreProduct)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1330, 800, 2870, 2170});
    QList<Rect> before;
    for (const QPoint mark :
         {QPoint(1791, 1930), QPoint(2376, 1895), QPoint(1754, 1040), QPoint(1760, 1608), QPoint(2685, 1539),
          QPoint(2176, 1616), QPoint(2022, 1982), QPoint(1601, 1678), QPoint(2030, 1775)}) {
        // Filled anew before each product, so after the loop it holds the eight places from just
        // before the ninth came.
        before.clear();
        for (const CImageGuideBox *frame : Frames())
            before += frame->GetPositionRef();
        PlaceByHand(QString::number(before.size()), mark);
    }
    ASSERT_EQ(before.size(), 8);
    for (qsizetype i = 0; i < before.size(); ++i)
        EXPECT_EQ(Frames()[i]->GetPositionRef(), before[i]);
    EXPECT_LE(MeasureCalm(*plan).crossings, 1);
}

TEST_F(PlacingTest, CaptionsDoNotRunTogetherOnAFullPage)
{
    view.GetDocument()->SetPaper({420, 297}, 0);
    plan->SetPosition({1190, 803, 3010, 2168});
    for (const QPoint mark :
         {QPoint(2831, 2073), QPoint(2532, 1774), QPoint(2891, 1948), QPoint(2383, 1973), QPoint(2801, 1534),
          QPoint(1413, 1873), QPoint(1338, 2073), QPoint(1736, 1674), QPoint(1836, 1524), QPoint(1288, 1574),
          QPoint(1338, 976), QPoint(1637, 1275), QPoint(1935, 1275), QPoint(2831, 976), QPoint(2532, 1275)})
        PlaceByHand(QString::number(Frames().size()), mark);
    const QList<CImageGuideBox *> frames = Frames();
    ASSERT_EQ(frames.size(), 15);
    // Each pair is looked at both ways, since one side counts with its captions and 4 mm around
    // them and the other with its picture alone.
    for (const CImageGuideBox *frame : frames)
        for (const CImageGuideBox *other : frames)
            EXPECT_FALSE(other != frame && frame->GetRectWithCaptions().grown(40).intersects(other->GetPositionRef()));
}

TEST_F(PlacingTest, AFrameThatAUserMovedLeavesTheOthersLarge)
{
    plan->SetPosition({1691, 1167, 2510, 1804});
    for (int i = 0; i < 10; ++i)
        PlaceByHand(QString::number(i), {1740 + i * 617 % 720, 1217 + i * 433 % 540});
    // Moved with the view, as by hand, before the new scale has the others arranged again.
    Frames()[2]->MoveTo(Frames()[2]->GetPositionRef().translated(67, 0), &view);
    Transaction change(view);
    static_cast<CDrawImage *>(view.GetDocument()->FindObject(planId))->SetScaleDenominator(70);
    change.commit();
    // One frame out of line must not make the rest small: the first one has to stay wider than 50
    // mm.
    EXPECT_GT(Frames().first()->GetPositionRef().width(), 500);
}
