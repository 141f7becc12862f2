/*
 * Checks how leader lines are routed, dragged and fitted, first on plain coordinates and then on
 * whole frames. The routing tests compare the points that RouteLeader gives for a frame, an anchor
 * and a shape; tests of leaning and fitting feed a computed shape back into the same router. The
 * frame tests store, copy and hide frames, and judge drawing by whether an image differs from
 * white paper. The last test marks crossings on a bare path.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/LineCrossings.h"
#include "editor/frames/TextGuideBox.h"

#include <QPainter>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(GuideLeader, RunsFromTheAnchorToTheSideThatFacesIt)
{
    const Rect frame(1000, 1000, 1400, 1200);
    struct Case
    {
        QPoint anchor;
        LeaderShape shape;
        QList<QPoint> points; // behind the anchor
    };
    const Side left = Side::Left, top = Side::Top;
    // The frame is 400 wide and 200 high, so the middle of its left side is at y 1100. A stored
    // Left also serves the right side when the anchor lies there, hence 1400 for the anchor at
    // 2000. A gap of 5 mm is 50 units. With slope 1 the anchor at 500, 800 goes 300 down and so
    // 300 across, to 800; from 900 that would be 1200, and the bend stops at 960, short of the
    // frame.
    for (const auto &[anchor, shape, points] : {
             Case{{500, 500}, {.side = left}, {{1000, 1100}}},
             Case{{2000, 500}, {.side = left}, {{1400, 1100}}},
             Case{{500, 500}, {.side = top}, {{1200, 1000}}},
             Case{{500, 500}, {.side = top, .attachment = 25, .gap = 5}, {{1100, 950}}},
             Case{{500, 500}, {.kind = 1, .side = left}, {{500, 1100}, {1000, 1100}}},
             Case{{500, 500}, {.kind = 1, .side = top}, {{1200, 500}, {1200, 1000}}},
             // Leaning: as far along as across, but never to the frame itself.
             Case{{500, 800}, {.kind = 1, .side = left, .slope = 1}, {{800, 1100}, {1000, 1100}}},
             Case{{900, 800}, {.kind = 1, .side = left, .slope = 1}, {{960, 1100}, {1000, 1100}}},
             Case{{500, 500}, {.kind = 2, .side = left, .position = {20, 20}}, {{600, 500}, {600, 1100}, {1000, 1100}}},
         }) {
        EXPECT_EQ(RouteLeader(frame, anchor, shape).GetPoints().sliced(1), points) << shape.kind << ' ' << anchor.x();
    }
}

TEST(GuideLeader, EndAtTheFrameSnapsToCornersAndMiddle)
{
    const Rect frame(1000, 1000, 1400, 1200);
    // The top is 400 wide: 1060 gives 15 percent, while 1190 (47.5) and 1215 (53.75) snap to 50,
    // and points close to the corners snap to 0 and 100.
    for (const auto &[to, share] : {std::pair{1003, 0}, {1060, 15}, {1190, 50}, {1215, 50}, {1399, 100}})
        EXPECT_EQ(AttachLeaderAt(frame, {1200, 500}, {.side = Side::Top}, {to, 900}).attachment, share) << to;
    EXPECT_EQ(AttachLeaderAt(frame, {500, 1100}, {.kind = 1, .side = Side::Top}, {990, 1150}).side, Side::Left);
    const LeaderLine line = RouteLeader(frame, {500, 500}, {.kind = 2, .side = Side::Left, .position = {50, 50}});
    EXPECT_EQ(CalcBendPosition(line, {400, 0}), 50); // behind the anchor
    // The way from the anchor to the frame is 500 long, so 625 lies at 125 / 500 = 25 percent; 999
    // would be 99.8 and is held at 98.
    EXPECT_EQ(CalcBendPosition(line, {625, 0}), 25);
    EXPECT_EQ(CalcBendPosition(line, {999, 0}), 98);
}

TEST(GuideLeader, ADraggedBendKeepsThePartBetweenTheBendsSquare)
{
    CImageGuideBox frame({2000, 500, 2600, 900}, nullptr);
    frame.SetLeaderShape({.kind = 2, .side = Side::Left, .position = {50, 50}});
    frame.SetAnchor({1000, 800});
    for (const int bend : {0, 1}) {
        const QPoint to = frame.GetLeaderLine()->bends[bend] + QPoint(200, 0);
        // The second round starts from the line that the first one left: both bends go from 1500
        // to 1700, then to 1900.
        frame.TrackHandle(frame.GetHandleOfMark(0) + 2 + bend, to, nullptr);
        const QList<QPoint> bends = frame.GetLeaderLine()->bends;
        EXPECT_EQ(bends[bend], to);
        EXPECT_EQ(bends[0].x(), bends[1].x()) << bend;
    }
}

TEST(GuideLeader, LeansAsFarAsABendIsDraggedAndNotTheWrongWay)
{
    const Rect frame(2000, 500, 2600, 900);
    const QPoint anchor(1000, 1300);
    const struct
    {
        int kind, bend, by;
    } cases[] = {{1, 0, 200}, {2, 0, -200}, {2, 1, 200}};
    for (const auto &[kind, bend, by] : cases) {
        LeaderShape shape{.kind = kind, .side = Side::Left, .position = {50, 50}};
        const LeaderLine upright = RouteLeader(frame, anchor, shape);
        const QPoint to = upright.bends[bend] + QPoint(by, 0);
        // There and back: the slope is computed from the dragged point, and a line routed with it
        // must bend within 2 units of that point. With one bend the upright corner at 1000, 700
        // goes to 1200. Dragged the opposite way, the line stays upright, which is a slope of 100.
        shape.slope = CalcSlope(upright, bend, to);
        EXPECT_NEAR(RouteLeader(frame, anchor, shape).bends[bend].x(), to.x(), 2) << kind << bend;
        EXPECT_EQ(CalcSlope(upright, bend, upright.bends[bend] - QPoint(by, 0)), 100) << kind << bend;
    }
}

TEST(TextFrame, KeepsTextPlaceAndLeaderInFilesAndCopies)
{
    CTextGuideBox frame({1000, 1000, 1700, 1790}, nullptr);
    frame.InitDefaults(CProfileInfo());
    EXPECT_EQ(frame.GetText(), u"ここにテキストを入力して下さい"_s);
    EXPECT_FALSE(frame.GetLeaderLine()); // it tells about nothing yet
    frame.SetAnchor({300, 1200});
    PROPINFO changes;
    changes.text = u"申請の予定"_s;
    changes.leader.gap = 4;
    changes.leader.color = QColor(Qt::red);
    frame.SetPropData(changes);
    frame.Offset(100, 200);
    // The move takes the frame to 1100, 1200 but leaves the anchor. The middle of the left side is
    // then at y 1595, and the gap of 4 mm ends the line at 1060.
    EXPECT_EQ(frame.GetLeaderLine()->GetPoints(), QList<QPoint>({{300, 1200}, {300, 1595}, {1060, 1595}}));

    const ReadBack read = readBack(stored({&frame}));
    ASSERT_TRUE(read.ok && read.left == 0 && read.objects.size() == 1);
    const auto copy = frame.Clone(nullptr), snapshot = frame.Snapshot();
    for (const CDrawObj *object : {read.objects[0].get(), copy.get(), snapshot.get()}) {
        const auto &other = dynamic_cast<const CTextGuideBox &>(*object);
        EXPECT_EQ(other.GetText(), u"申請の予定"_s);
        EXPECT_EQ(other.GetTextBox().GetPositionRef(), frame.GetPositionRef());
        ASSERT_TRUE(other.GetLeaderLine());
        EXPECT_EQ(other.GetLeaderLine()->GetPoints(), frame.GetLeaderLine()->GetPoints());
        EXPECT_EQ(other.GetLeader().color, 0x0000FFu);
    }
}

TEST(TextFrame, AsksForATextOnTheScreenOnly)
{
    CTextGuideBox frame({0, 0, 700, 200}, nullptr);
    frame.InitDefaults(CProfileInfo());
    frame.SetLineOn(false);
    frame.SetFillOn(false);
    // Line and fill are off, so whatever still differs from white paper is the text that asks for
    // input.
    const auto isEmpty = [&](DrawContext::Purpose purpose) {
        QImage paper(700, 200, QImage::Format_RGB32), empty = paper;
        paper.fill(Qt::white);
        empty.fill(Qt::white);
        QPainter painter(&paper);
        DrawContext context(painter, purpose);
        frame.Draw(context);
        painter.end();
        return paper == empty;
    };
    EXPECT_FALSE(isEmpty(DrawContext::Purpose::Screen));
    EXPECT_TRUE(isEmpty(DrawContext::Purpose::Print));
    EXPECT_TRUE(isEmpty(DrawContext::Purpose::Slides));
}

TEST(ImageFrame, HiddenMayLeaveItsStartPoint)
{
    NewBoard board;
    CDrawDoc &page = *board.GetPage(board.FindNormalPage(0));
    auto *frame = new CImageGuideBox;
    page.Add(std::unique_ptr<CDrawObj>(frame));
    frame->SetPosition({2000, 500, 2600, 900});
    frame->SetLineColor(Qt::black);
    frame->SetAnchor({1000, 1500});
    // Draws this frame alone into a window of 200 by 200 units around the given point. Background
    // and master are off because they could leave ink too.
    const auto inked = [&](QPoint middle) {
        CDrawObjList only{frame};
        PageOptions options;
        options.background = options.master = false;
        options.objects = &only;
        QImage picture(200, 200, QImage::Format_RGB32);
        picture.fill(Qt::white);
        QPainter painter(&picture);
        painter.translate(QPoint(100, 100) - middle);
        paintPage(painter, page, options);
        painter.end();
        QImage white(picture.size(), picture.format());
        white.fill(Qt::white);
        return picture != white;
    };
    const QPoint anchor(1000, 1500), corner(2000, 500);
    EXPECT_TRUE(inked(anchor) && inked(corner));
    const int menu = frame->GetContextMenuIndex();
    // Hide(true) keeps the start point, which must still be seen and hit; Hide(false) below takes
    // that away as well, and SetShown(true) brings both back.
    frame->Hide(true);
    EXPECT_TRUE(frame->HitInside(anchor) && !frame->HitInside({2300, 700})) << "it can be had by what it left";
    EXPECT_NE(frame->GetContextMenuIndex(), menu);
    EXPECT_TRUE(inked(anchor));
    EXPECT_FALSE(inked(corner));
    frame->Hide(false);
    EXPECT_FALSE(inked(anchor));
    frame->SetShown(true);
    EXPECT_TRUE(inked(anchor) && inked(corner));
}

TEST(GuideLeader, SuitsTheFrameWhereItLies)
{
    const Rect frame(1000, 1000, 1600, 1600);
    // Beside the frame the line ends at the anchor's own 1237, which no whole percent of 600
    // gives, and both bends fall together. From 2000, 500 it ends 13 percent from the corner: 1000
    // + 78 = 1078. The anchor at 1640 is only 40 units off the right side, so the line takes the
    // top, at 87 percent: 1522.
    for (const auto &[anchor, points] : {
             std::pair{QPoint(2000, 1237), QList<QPoint>{{1800, 1237}, {1800, 1237}, {1600, 1237}}}, // straight
             {QPoint(1333, 500), QList<QPoint>{{1333, 750}, {1333, 750}, {1333, 1000}}},
             {QPoint(2000, 500), QList<QPoint>{{1800, 500}, {1800, 1078}, {1600, 1078}}},
             {QPoint(1640, 500), QList<QPoint>{{1640, 750}, {1522, 750}, {1522, 1000}}}, // too near for the side
         }) {
        const LeaderShape shape = FitLeader(frame, anchor, {.kind = 2, .position = {50, 50}});
        EXPECT_EQ(RouteLeader(frame, anchor, shape).GetPoints().sliced(1), points) << anchor.x();
    }
}

TEST(LineCrossings, AreMarkedAndNotAtTheEnds)
{
    QPainterPath line({0, 0});
    line.lineTo(100, 0);
    // Size 10 cuts 10 units to either side of 50, so the first piece ends at 40. The crossing at
    // 95 is nearer than that to the end and stays unmarked.
    const QPainterPath gap = MarkCrossings(line, {{50, 0}, {95, 0}}, CrossingStyle::Gap, 10);
    ASSERT_EQ(gap.toSubpathPolygons().size(), 2);
    EXPECT_EQ(gap.toSubpathPolygons()[0].last(), QPointF(40, 0));
    EXPECT_EQ(gap.toSubpathPolygons()[1].last(), QPointF(100, 0));
    EXPECT_NEAR(MarkCrossings(line, {{50, 0}}, CrossingStyle::Hop, 10).boundingRect().top(), -10, 0.1);
    EXPECT_EQ(MarkCrossings(line, {{50, 0}}, CrossingStyle::Bars, 10).boundingRect().height(), 20);
}
