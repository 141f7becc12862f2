/*
 * Tests the callouts from the first drag of the tool to storing, copying, moving, resizing,
 * growing for text and turning in a group. The helpers play the user: draw makes a callout, drag
 * presses and moves it, and dragHandle pulls one handle. Each finishes its action, so that the
 * next step meets a callout at rest with a tail that follows. Expected places are mostly worked
 * out from the box that was drawn and the default gap of 50.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawGroup.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/text/BalloonShapes.h"
#include "editor/text/LineCallouts.h"

#include <QImage>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

constexpr CalloutKind kinds[] = {CalloutKind::Rounded, CalloutKind::Cloud, CalloutKind::Line1,
                                 CalloutKind::Line2,   CalloutKind::Line3, CalloutKind::Ellipse};

struct Host : EditHost
{};

// As the tool makes it: pressed at one point, released at the other.
template <class Callout = CDrawBalloon>
std::unique_ptr<Callout> draw(CalloutKind kind, QPoint from, QPoint to)
{
    Host host;
    std::unique_ptr<CDrawBalloon> callout = MakeCallout(kind, from, nullptr);
    // The handle named here does not matter: while the callout is being made, TrackHandle hands
    // only the place to TrackCreation. The stop halfway makes the second step replace an earlier
    // one.
    callout->TrackHandle(Handle::BottomRight, (from + to) / 2, &host);
    callout->TrackHandle(Handle::BottomRight, to, &host);
    callout->OnPlaced(&host, to);
    callout->EndEdit(&host);
    // The cast is not checked, so a caller that names a class must pass the kind that belongs to
    // it.
    return std::unique_ptr<Callout>(static_cast<Callout *>(callout.release()));
}

void drag(CDrawBalloon &callout, QPoint from, QPoint to)
{
    Host host;
    // The press decides about the tail: a point within the body takes the tip along, one outside
    // it leaves the tip. TrackFinished then turns following on again.
    callout.OnMouseDownAt(&host, from);
    callout.Offset((to - from).x(), (to - from).y(), &host);
    callout.TrackFinished(Handle::None);
}

void dragHandle(CDrawBalloon &callout, int handle, QPoint to)
{
    Host host;
    callout.BeginTrack(handle);
    callout.TrackHandle(handle, to, &host);
    callout.TrackFinished(handle);
}

QImage picture(const CDrawObj &object)
{
    QImage image(400, 400, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    // At 0.2 the 400 pixels cover places from 0 to 2000; what lies beyond is not compared.
    painter.scale(0.2, 0.2);
    DrawContext context(painter, DrawContext::Purpose::Print);
    object.Draw(context);
    return image;
}

QList<QPoint> handles(const CDrawObj &object)
{
    QList<QPoint> points;
    for (int handle = 1; handle <= object.GetHandleCount(); ++handle)
        points += object.GetHandle(handle);
    return points;
}

} // namespace

TEST(Callout, IsTheSameAfterFilesCopiesAndUndo)
{
    for (const CalloutKind kind : kinds) {
        const auto callout = draw(kind, {300, 300}, {900, 800});
        callout->SetLineOn(true);
        callout->SetFillColor(Qt::yellow);
        callout->SetText(u"玄関ドア"_s);
        // Not the default of 50, so that a gap lost on the way can show.
        callout->SetGap(80);
        dragHandle(*callout, 8 + callout->GetTipNumber(), {200, 1200});
        const QByteArray bytes = stored({callout.get()});
        const ReadBack read = readBack(bytes);
        ASSERT_TRUE(read.ok && read.left == 0 && read.objects.size() == 1);
        EXPECT_EQ(stored(CDrawObjList(read.objects)), bytes);
        const auto copy = callout->Clone(nullptr), snapshot = callout->Snapshot();
        for (const CDrawObj *other : {read.objects[0].get(), copy.get(), snapshot.get()}) {
            EXPECT_EQ(handles(*other), handles(*callout)) << int(kind);
            EXPECT_EQ(picture(*other), picture(*callout)) << int(kind);
        }
    }
}

TEST(Callout, TakesItsTipAlongOnlyWhenHeldAtTheText)
{
    for (const CalloutKind kind :
         {CalloutKind::Rounded, CalloutKind::Cloud, CalloutKind::Line2, CalloutKind::Ellipse}) {
        const auto callout = draw(kind, {300, 300}, {900, 800});
        const int tip = callout->GetTipNumber();
        const QPoint at = callout->GetLeaderPoint(tip), middle = callout->GetPositionRef().center();
        drag(*callout, middle, middle + QPoint(100, 50));
        EXPECT_EQ(callout->GetLeaderPoint(tip), at + QPoint(100, 50)) << int(kind);
        // The corner lies outside the body, so a press there turns following off.
        const QPoint edge = callout->GetPositionRef().topLeft();
        drag(*callout, edge, edge + QPoint(30, 20));
        EXPECT_EQ(callout->GetLeaderPoint(tip), at + QPoint(100, 50)) << int(kind);
        callout->Offset(10, 0); // as the arrow keys do, whatever was held before
        EXPECT_EQ(callout->GetLeaderPoint(tip), at + QPoint(110, 50)) << int(kind);
        // The drag at the corner left the tip away from its first place, so it counts as aimed and
        // the new box size does not reset it.
        dragHandle(*callout, Handle::Bottom, {0, 2000});
        EXPECT_EQ(callout->GetLeaderPoint(tip), at + QPoint(110, 50)) << int(kind);
    }
}

TEST(Callout, OfAGroupPointsAtTheSameWhenTheGroupGrows)
{
    const auto callout = draw(CalloutKind::Rounded, {400, 400}, {800, 600});
    const int away = callout->GetLeaderPoint(2).x() - callout->GetPositionRef().center().x();
    // The box goes from 400 by 200 to 800 by 200. The tip moves from x 480 to 560 and the middle
    // from 600 to 800, so the distance goes from -120 to -240.
    callout->TakeShare({400, 400, 800, 200}, 1, nullptr);
    EXPECT_EQ(callout->GetLeaderPoint(2).x() - callout->GetPositionRef().center().x(), 2 * away);
}

TEST(Callout, GrowsForTextThatHasNoRoomAndNeverShrinks)
{
    for (const CalloutKind kind : kinds) {
        const auto callout = draw(kind, {300, 300}, {700, 600});
        callout->SetFitMode(TextFit::BoxFollowsText);
        const Rect before = callout->GetPositionRef();
        callout->SetText(u"短い"_s);
        EXPECT_EQ(callout->GetPositionRef(), before) << int(kind);
        callout->SetText(QString(400, u'長'));
        EXPECT_GT(callout->GetPositionRef().height(), before.height()) << int(kind);
        EXPECT_GE(callout->GetBodyRect().height(), callout->CalcFitSize().height()) << int(kind);
        const Rect grown = callout->GetPositionRef();
        // Neither another layout nor a shorter text may take back what the long one gained.
        callout->Layout();
        callout->SetText(u"短い"_s);
        EXPECT_EQ(callout->GetPositionRef(), grown) << int(kind);
    }
}

TEST(Callout, WithoutTailPointsOfOldBoardsIsABoxWithText)
{
    for (const char *name : {"CDrawBalloon", "CDrawGuideBox", "CDrawGuideBox2", "CDrawGuideBox3", "CDrawGuideBox4",
                             "CDrawGuideBox5", "CDrawGuideBox6"}) {
        // Nothing adds tail points here, so GetTip would answer (0, 0); the shapes have to do
        // without a tail.
        const std::unique_ptr<CObject> made = ArchiveRegistry::Make(name);
        auto &callout = dynamic_cast<CDrawBalloon &>(*made);
        callout.MoveTo({500, 500, 1000, 900});
        callout.Offset(100, 100);
        dragHandle(callout, Handle::BottomRight, {1500, 1500});
        EXPECT_EQ(callout.GetPositionRef().bottomRight(), QPoint(1500, 1500)) << name;
        EXPECT_EQ(callout.GetHandleCount(), 8) << name;
        const QImage empty = picture(callout);
        callout.SetLineOn(true);
        EXPECT_NE(picture(callout), empty) << name;
    }
}

TEST(RoundedCallout, CornersAreDraggedBetweenSharpAndRound)
{
    const auto callout = draw(CalloutKind::Rounded, {100, 100}, {500, 300});
    // The pull stops at the middle of the box, (300, 200); twice the way from there to (500, 300)
    // is 400 by 200.
    dragHandle(*callout, 9, {0, 0});
    EXPECT_EQ(callout->GetTailPoints()[0], QPoint(400, 200));
    // The stored corner stays at 400 by 200, more than the new box holds; only its use is limited,
    // to 100 by 60.
    callout->SetPosition({100, 100, 200, 160});
    EXPECT_EQ(callout->GetHandle(9), QPoint(150, 130)) << "it stays in the box, however large the corners were";
    // This pull stops one unit before the far corner, at (199, 159), and doubled that gives 2.
    dragHandle(*callout, 9, {900, 900});
    EXPECT_EQ(callout->GetTailPoints()[0], QPoint(2, 2));
}

TEST(LineCallout, RunsAlongTheEdgeThatFacesItsTip)
{
    const auto callout = draw(CalloutKind::Line1, {100, 500}, {900, 700});
    const QPoint tip = callout->GetLeaderPoint(1);
    const int side = callout->GetPositionRef().width();
    struct Case
    {
        QPoint corner; // of the box, dragged there
        QPoint attach; // where the line begins; both seen from the tip
    };
    // In turn the box is dragged to the right of the tip, below it, to its left, and to the right
    // again at another height.
    for (const auto &[corner, attach] :
         {Case{{100, -60}, {side + 50, 0}}, Case{{-60, 100}, {0, side + 50}}, Case{{-side - 100, -60}, {-side - 50, 0}},
          Case{{100, 60 - side}, {side + 50, 0}}}) {
        drag(*callout, callout->GetPositionRef().topLeft(), tip + corner);
        EXPECT_EQ(callout->GetLeaderPoint(1), tip);
        EXPECT_EQ(callout->GetLeaderPoint(2), tip + attach);
    }
    dragHandle(*callout, 9, {0, 0}); // the tip stays on its line
    EXPECT_EQ(callout->GetLeaderPoint(1), QPoint(0, tip.y()));
}

TEST(LineCallout, KeepsItsGapAndItsSide)
{
    for (const CalloutKind kind : {CalloutKind::Line2, CalloutKind::Line3}) {
        const auto callout = draw(kind, {1000, 500}, {1200, 700});
        // The release point becomes the end of the line; the box starts 50 to the right of it,
        // which is the default gap, and 50 above.
        EXPECT_EQ(callout->GetLeaderPoint(2), QPoint(1200, 700));
        EXPECT_EQ(callout->GetPositionRef().topLeft(), QPoint(1250, 650));
        dragHandle(*callout, 9, {2500, 500}); // the tip to the other side
        const Rect r = callout->GetPositionRef();
        EXPECT_EQ(callout->GetLeaderPoint(2), QPoint(r.right + 50, r.top + 50));
        // The tip stands at x 2500, so an edge at 2450 leaves just the gap of 50.
        dragHandle(*callout, Handle::Right, {4000, 0});
        EXPECT_EQ(callout->GetPositionRef().right, 2450); // not over the tip
        const QPoint end = callout->GetLeaderPoint(2);
        callout->SetGap(100);
        EXPECT_EQ(callout->GetLeaderPoint(2), end + QPoint(50, 0));
    }
}

TEST(LineCallout, BendMovesTheBox)
{
    const auto callout = draw(CalloutKind::Line3, {1000, 500}, {1200, 700});
    EXPECT_EQ(callout->GetLeaderPoint(3), QPoint(1100, 700));
    dragHandle(*callout, 11, {1150, 800});
    EXPECT_EQ(callout->GetLeaderPoint(3), QPoint(1150, 800));
    EXPECT_EQ(callout->GetLeaderPoint(2), QPoint(1200, 800));
    dragHandle(*callout, 11, {900, 800}); // past the tip: the box goes to the other side
    // The tip is at x 1000. From the end at 800, the landing length of 50 leads to the bend at
    // 850, and the gap of 50 to the box at 750.
    EXPECT_EQ(callout->GetLeaderPoint(2), QPoint(800, 800));
    EXPECT_EQ(callout->GetLeaderPoint(3), QPoint(850, 800));
    EXPECT_EQ(callout->GetPositionRef().right, 750);
}

TEST(Callout, ALargerBoxDoesNotSwallowATailThatPointsAtNothingYet)
{
    for (const CalloutKind kind : {CalloutKind::Rounded, CalloutKind::Ellipse, CalloutKind::Cloud}) {
        const auto callout = draw(kind, {100, 100}, {500, 300});
        // The first tip is (180, 340), which the box would cover once its bottom is at 900. It is
        // put a fifth of the new height below instead, at 1060.
        dragHandle(*callout, Handle::Bottom, {300, 900});
        const int tip = callout->GetHandleCount(); // the last one
        EXPECT_GT(callout->GetHandle(tip).y(), 900) << int(kind);
        dragHandle(*callout, tip, {700, 1200});
        dragHandle(*callout, Handle::Bottom, {300, 1000});
        EXPECT_EQ(callout->GetHandle(tip), QPoint(700, 1200)) << "it stays where it was put " << int(kind);
    }
}

TEST(Callout, GoesOnPointingAtItsSpotInTurnedAndMirroredGroups)
{
    for (const CalloutKind kind : kinds) {
        CDrawDoc page;
        CDrawObj *spot = AddTo<CDrawRect>(page, {1480, 980, 1520, 1020});
        auto made = draw(kind, {1900, 400}, {2600, 900});
        made->MoveTailPoint(made->GetTipNumber(), {1500, 1000});
        const int tip = 8 + made->GetTipNumber();
        auto *callout = page.Add(std::move(made));
        spot->MoveTo(Rect(callout->GetHandle(tip) - QPoint(20, 20), QSize(40, 40))); // some tips keep to their line
        auto *group = AddTo<CDrawGroup>(page);
        for (CDrawObj *member : {spot, callout})
            member->SetGroupId(group->GetId());
        group->RecalcBounds();
        const auto expectAimed = [&](const char *after) {
            // GetHandle gives the place on the page with the turn included; GetLeaderPoint would
            // give it in the unturned box.
            const QPoint off = callout->GetHandle(tip) - spot->GetPositionRef().center();
            // A few units are allowed, since places are whole numbers and the steps before may
            // each have rounded.
            EXPECT_LE(off.manhattanLength(), 4) << after << " of kind " << int(kind);
        };
        expectAimed("the drawing");
        // The changes add up: each starts from the result of the one before, so a drift that grows
        // would show.
        for (const Mirror mirror : {Mirror::Horizontal, Mirror::Vertical}) {
            group->Flip(mirror);
            expectAimed("a mirror");
        }
        for (const double angle : {90.0, 200.0}) {
            group->SetAngle(angle);
            expectAimed("a turn");
        }
    }
}
