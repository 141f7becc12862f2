/*
 * Checks how drawing objects behave together: groups and their members, combined figures,
 * connector lines, merged attributes, typed text and conversion between kinds of objects. Many
 * cases use a fixture whose page holds a rectangle, an ellipse and a polygon with a shared group
 * id; the others put their own objects on a page or work without a document. Most tests change one
 * object and then read the geometry or attributes of the others, so they rely on the ids that tie
 * objects together. Where storing matters, the objects go through stored and readBack, and the
 * copies must act like the originals.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/InsertClones.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/ObjectStates.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/ConnectObj.h"
#include "editor/drawobj/Connections.h"
#include "editor/drawobj/ConvertObject.h"
#include "editor/drawobj/DrawCombine.h"
#include "editor/drawobj/DrawPoly.h"
#include "editor/drawobj/LengthText.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/ImageGroup.h"
#include "editor/image/DrawImage.h"
#include "platform/DropInfo.h"

#include <QKeyEvent>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// A rectangle, an ellipse and a polygon in a group.
struct GroupedPage : testing::Test
{
    // Owns the objects; the pointers below refer into it and hold only while their objects are on
    // the page.
    CDrawDoc page;
    CDrawGroup *group = nullptr;
    CDrawRect *box = nullptr, *ellipse = nullptr;
    CDrawPoly *polygon = nullptr;

    // Builds an object of type T with this page as its document and hands it to the page, which
    // keeps ownership. The cast back is sound because the object was made as a T one step earlier.
    template <class T, class... Args>
    T *add(const Rect &place, Args... args)
    {
        return static_cast<T *>(page.Add(std::make_unique<T>(place, &page, args...)));
    }
    // The three members span 1000 to 2000 across and 1000 to 1600 down, which gives a group of
    // 1000 by 600 around the centre (1500, 1300). The expected numbers in the tests follow from
    // that.
    GroupedPage()
    {
        box = add<CDrawRect>({1000, 1000, 1400, 1200});
        ellipse = add<CDrawRect>({1600, 1000, 2000, 1600}, ObjectKind::Ellipse);
        polygon = add<CDrawPoly>({}, ObjectKind::FreeOutline);
        for (const QPoint &at : {QPoint(1000, 1400), QPoint(1300, 1400), QPoint(1150, 1600)})
            polygon->AddPoint(at);
        // The group starts with an empty rectangle and is added after its members, so it is the
        // last object on the page. Members belong to it by carrying its id, and RecalcBounds can
        // find its size only once they have it.
        group = add<CDrawGroup>({});
        for (CDrawObj *member : std::initializer_list<CDrawObj *>{box, ellipse, polygon}) {
            // Without a line, outlines and bounds depend on the shapes alone and not on a pen
            // width.
            member->SetLineOn(false);
            member->SetGroupId(group->GetId());
        }
        group->RecalcBounds();
    }
    // Allows one unit of difference at each edge, as scaled places are rounded to whole units. The
    // differences are kept in a Rect merely to hold four numbers.
    static void expectNear(const Rect &is, const Rect &wanted)
    {
        const Rect off(is.left - wanted.left, is.top - wanted.top, is.right - wanted.right, is.bottom - wanted.bottom);
        for (int by : {off.left, off.top, off.right, off.bottom})
            EXPECT_LE(std::abs(by), 1) << is.left << ' ' << is.top << ' ' << is.right << ' ' << is.bottom;
    }
};

TEST_F(GroupedPage, ResizesItsMembers)
{
    EXPECT_EQ(group->GetPositionRef(), Rect(1000, 1000, 2000, 1600));
    // Twice as wide and half as high, with the top left corner fixed: the ellipse's left edge goes
    // from 1600 to 1000 + 600 * 2 = 2200 and its bottom from 1600 to 1300. The polygon's third
    // point follows from 1150 to 1300.
    group->MoveTo({1000, 1000, 3000, 1300});
    expectNear(box->GetPositionRef(), {1000, 1000, 1800, 1100});
    expectNear(ellipse->GetPositionRef(), {2200, 1000, 3000, 1300});
    expectNear(polygon->GetPositionRef(), {1000, 1200, 1600, 1300});
    EXPECT_NEAR(polygon->GetPath().GetPoint(2).x(), 1300, 1);
    // A move without a change of size; it starts from the stretched state, so the ellipse goes
    // from 2200 to 1200 and keeps its width of 800.
    group->MoveTo({0, 0, 2000, 300});
    expectNear(ellipse->GetPositionRef(), {1200, 0, 2000, 300});
}

TEST_F(GroupedPage, LinesLeanTheOtherWayInAMirrorWhereverTheyBegan)
{
    // The same kind of line, begun at three different corners. Its rectangle is not normalized,
    // since the order of the edges tells where the line starts.
    for (const Rect &place :
         {Rect(1000, 1000, 1200, 1150), Rect(1200, 1000, 1000, 1150), Rect(1200, 1150, 1000, 1000)}) {
        CDrawRect *line = add<CDrawRect>(place, ObjectKind::Line);
        line->SetGroupId(group->GetId());
        // The product of both direction parts is positive for a line that falls to the right, and
        // it stays so when the ends are exchanged. With (200, 150) or (-200, -150) it is 30000,
        // with (-200, 150) it is -30000.
        const auto leans = [line] {
            const QPainterPath path = line->GetOutline();
            const QPointF way = QPointF(path.elementAt(1)) - QPointF(path.elementAt(0));
            return way.x() * way.y() > 0;
        };
        const bool before = leans();
        // The mirror axis is the middle of the group, x = 1500, so 1000 to 1200 becomes 1800 to
        // 2000. The second flip must bring the line back, also because lines of earlier rounds
        // stay in the group.
        group->Flip(Mirror::Horizontal);
        EXPECT_NE(leans(), before) << place.left << ' ' << place.top;
        expectNear(line->GetPositionRef().normalized(), {1800, 1000, 2000, 1150});
        group->Flip(Mirror::Horizontal);
        EXPECT_EQ(leans(), before) << place.left << ' ' << place.top;
    }
}

TEST_F(GroupedPage, ATurnedFrameReachesAroundWhatIsChangedInIt)
{
    group->SetAngle(90);
    const Rect before = group->GetPositionRef();
    group->RecalcBounds();
    EXPECT_EQ(group->GetPositionRef(), before) << "all lies within it";
    // On a frame turned by 90 degrees, down on the page runs along the frame's own width. Moving
    // the box by 700 must therefore widen the frame and leave its height alone.
    box->MoveTo(box->GetPositionRef().translated(0, 700));
    group->RecalcBounds();
    EXPECT_EQ(group->GetPositionRef().height(), before.height());
    // One unit of slack on each side takes up the rounding of the frame.
    EXPECT_TRUE(group->GetOutlineBounds().adjusted(-1, -1, 1, 1).contains(box->GetOutlineBounds()));
}

TEST_F(GroupedPage, TurnsSlantsAndFlipsAsOnePicture)
{
    // Joins the outlines of the members in their order, so that two pictures can be compared
    // element by element as long as that order stays.
    const auto picture = [&] {
        QPainterPath all;
        for (const CDrawObj *member : group->GetMembers())
            all.addPath(member->GetOutline());
        return all;
    };
    const QPainterPath before = picture();
    const auto expectPicture = [&](const QTransform &transform, const char *what) {
        const QPainterPath wanted = transform.map(before), is = picture();
        // Checked first because the loop reads both paths with the same index.
        ASSERT_EQ(is.elementCount(), wanted.elementCount()) << what;
        for (int i = 0; i < is.elementCount(); ++i)
            EXPECT_LE((QPointF(is.elementAt(i)) - QPointF(wanted.elementAt(i))).manhattanLength(), 3) << what << i;
    };
    // The centre of the group's bounds. Turning and slanting must happen around this point for the
    // whole picture, not around the centre of each member.
    const QPointF c(1500, 1300);
    group->SetAngle(30);
    // QTransform applies the call written last to a point first: the centre is moved to the
    // origin, the picture is turned there and then moved back.
    expectPicture(QTransform().translate(c.x(), c.y()).rotate(30).translate(-c.x(), -c.y()), "turned");
    EXPECT_DOUBLE_EQ(box->GetAngle(), 30);
    // An angle set on the group is absolute, so 0 has to undo the 30 degrees and bring the members
    // back to where they began, within the rounding.
    group->SetAngle(0);
    expectPicture({}, "turned back");
    group->SetSlantX(0.3);
    expectPicture(QTransform().translate(c.x(), c.y()).shear(0.3, 0).translate(-c.x(), -c.y()), "slanted");
    group->SetSlantX(0);

    const Rect boxBefore = box->GetPositionRef();
    group->Flip(Mirror::Horizontal);
    // Mirrored around x = 1500, the box from 1000 to 1400 lies between 3000 - 1400 = 1600 and 3000
    // - 1000 = 2000.
    expectNear(box->GetPositionRef(), {1600, 1000, 2000, 1200});
    group->Flip(Mirror::Horizontal);
    expectNear(box->GetPositionRef(), boxBefore);

    // Turned members lean the other way in the mirror.
    group->SetAngle(30);
    const QPainterPath turned = picture();
    group->Flip(Mirror::Horizontal);
    // A lean of 30 degrees becomes -30 in the mirror, given as 360 - 30 = 330.
    EXPECT_DOUBLE_EQ(box->GetAngle(), 330);
    const QPainterPath seen = picture();
    // A mirrored outline may begin at another corner or run the other way round, so elements
    // cannot be compared by index. Each mirrored point only has to find some point of the new
    // picture within 3 units.
    for (int i = 0; i < turned.elementCount(); ++i) {
        const QPointF wanted(2 * c.x() - turned.elementAt(i).x, turned.elementAt(i).y);
        double nearest = 1e9;
        for (int j = 0; j < seen.elementCount(); ++j)
            nearest = std::min(nearest, (QPointF(seen.elementAt(j)) - wanted).manhattanLength());
        EXPECT_LE(nearest, 3) << i;
    }
}

TEST_F(GroupedPage, CopiesBringMembersAndDeletingTakesThem)
{
    // The group alone is passed in, yet the result counts four: the group and its three members.
    EXPECT_EQ(CloneObjects({group}).size(), 4u);
    group->SetFillColor(Qt::red);
    EXPECT_EQ(box->GetFillColor(), QColor(Qt::red));
    // Nothing may stay behind on the page; a member left there would carry the id of a group that
    // is gone.
    group->Delete();
    EXPECT_TRUE(page.GetObjects().isEmpty());
}

TEST_F(GroupedPage, TakesTheObjectsOfADroppedFile)
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"棚.pof"_s);
    CDrawDoc other;
    other.Add(std::make_unique<CDrawRect>(Rect(0, 0, 500, 500), &other, ObjectKind::Star));
    ASSERT_TRUE(SaveObjectFile(other, other.GetObjects(), path));

    CDropInfo drop;
    // A file that cannot be read has to be refused before the present members are given up, as the
    // count of three afterwards shows.
    drop.AddItem(u"ファイル名"_s, folder.filePath(u"missing.pof"_s));
    EXPECT_FALSE(group->AcceptDrop(drop, nullptr));
    EXPECT_EQ(group->GetMembers().size(), 3); // nothing is lost
    // Clears the missing path, so that the second drop carries the good file alone.
    drop.RemoveAll();
    drop.AddItem(u"ファイル名"_s, path);
    EXPECT_TRUE(group->AcceptDrop(drop, nullptr));
    // The dropped content replaces the old members instead of joining them.
    ASSERT_EQ(group->GetMembers().size(), 1);
    EXPECT_EQ(group->GetMembers().first()->GetKind(), ObjectKind::Star);
    EXPECT_TRUE(group->GetMembers().first()->IsShown());
    // The star keeps its size of 500 by 500 and moves from (0, 0) to the top left corner of the
    // group; it is not stretched to the group's 1000 by 600.
    expectNear(group->GetMembers().first()->GetPositionRef(), {1000, 1000, 1500, 1500});
}

TEST_F(GroupedPage, IsReadBackFromItsMembers)
{
    const ReadBack back = readBack(stored(page.GetObjects()));
    ASSERT_EQ(back.objects.size(), 4u);
    CDrawDoc other;
    CDrawGroup *again = nullptr;
    // The cast gives null for the three members, and each round overwrites the result. The group
    // was added to the page last and is read back last, so it is what remains after the loop.
    for (size_t i = 0; i < 4; ++i)
        again = dynamic_cast<CDrawGroup *>(other.Add(back.objects[i]->Snapshot()));
    ASSERT_TRUE(again);
    EXPECT_EQ(again->GetMembers().size(), 3);
    // The size of 1000 by 600 is unchanged, so the box, the first object, simply moves from (1000,
    // 1000) to (0, 0). This shows that the members read back really obey the new group.
    again->MoveTo({0, 0, 1000, 600});
    expectNear(other.GetObjects()[0]->GetPositionRef(), {0, 0, 400, 200});
}

TEST(CombinedFigures, JoinTheFirstTwoMembers)
{
    CDrawDoc page;
    auto *combine = static_cast<CDrawCombine *>(page.Add(std::make_unique<CDrawCombine>(Rect(0, 0, 300, 100), &page)));
    // The first two members overlap between 100 and 200; the third, from 500 to 700, stands apart.
    // The probes at 50, 150 and 250 thus lie in the first alone, in both, and in the second alone.
    for (int x : {0, 100, 500}) {
        CDrawObj *member = page.Add(std::make_unique<CDrawRect>(Rect(x, 0, x + 200, 100), &page));
        member->SetGroupId(combine->GetId());
    }
    struct Case
    {
        CDrawCombine::Mode mode;
        bool left, middle, right;
    };
    using M = CDrawCombine::Mode;
    for (const Case &c : {Case{M::Union, true, true, true}, Case{M::Intersection, false, true, false},
                          Case{M::ExclusiveOr, true, false, true}, Case{M::Difference, true, false, false}}) {
        combine->SetCombineMode(c.mode);
        EXPECT_EQ(combine->GetRegion().contains(QPointF(50, 50)), c.left) << int(c.mode);
        EXPECT_EQ(combine->GetRegion().contains(QPointF(150, 50)), c.middle) << int(c.mode);
        EXPECT_EQ(combine->GetRegion().contains(QPointF(250, 50)), c.right) << int(c.mode);
        // Lies in the third member, which must not add to the region in any of the four modes.
        EXPECT_FALSE(combine->GetRegion().contains(QPointF(600, 50)));
    }
}

TEST(Connections, ElbowsLeadAroundTheObjectsThatTheyJoin)
{
    // Places for the second box of 400 by 300: beside the first with a wide gap, beside it with a
    // gap of 20, below it, partly beside it at another height, and diagonally off.
    for (const QPoint second :
         {QPoint(900, 100), QPoint(520, 100), QPoint(100, 900), QPoint(900, 300), QPoint(900, 900)}) {
        CDrawDoc page;
        const CDrawObj *boxes[] = {page.Add(std::make_unique<CDrawRect>(Rect(100, 100, 500, 400), &page)),
                                   page.Add(std::make_unique<CDrawRect>(Rect(second, QSize(400, 300)), &page))};
        auto *line = static_cast<CConnectObj *>(
            page.Add(std::make_unique<CConnectObj>(Rect(), &page, CConnectObj::Style::Hook)));
        // The middles of the four sides. Each pairing is tried, which makes 16 routes for an
        // arrangement, including those that leave on the side facing away from the other box.
        const auto sides = [](const CDrawObj &box) {
            const Rect r = box.GetPositionRef();
            const QPoint c = r.center();
            return std::array{QPoint(r.left, c.y()), QPoint(r.right, c.y()), QPoint(c.x(), r.top),
                              QPoint(c.x(), r.bottom)};
        };
        for (const QPoint from : sides(*boxes[0])) {
            for (const QPoint to : sides(*boxes[1])) {
                line->SetEnds(from, to);
                // Makes sure that the route starts at a connection point of an object; from an
                // empty place it would prove nothing about joined boxes.
                ASSERT_TRUE(FindConnectionPoint(page, from, line).object);
                // The boxes are shrunk by 9 units on each side, since the line has to touch the
                // edges where it ends. Only a route through the inside counts as a failure.
                for (const CDrawObj *box : boxes)
                    EXPECT_FALSE(line->Intersects(box->GetPositionRef().adjusted(9, 9, -9, -9)))
                        << second.x() << ',' << second.y() << ": " << from.x() << ',' << from.y() << " to " << to.x()
                        << ',' << to.y();
                const double length = line->GetOutline().length();
                // A rotation keeps lengths, so a changed length would mean that the elbows were
                // laid out anew. The 5 units allow for rounded points.
                line->TransformPoints(QTransform().rotate(30));
                EXPECT_NEAR(line->GetOutline().length(), length, 5) << "turned with its objects it keeps its form";
            }
        }
    }
}

TEST(Connections, FollowTheObjectsThatTheyJoin)
{
    CDrawDoc page;
    CDrawObj *box = page.Add(std::make_unique<CDrawRect>(Rect(0, 0, 400, 200), &page));
    auto *line = static_cast<CConnectObj *>(
        page.Add(std::make_unique<CConnectObj>(Rect(430, 80, 900, 700), &page, CConnectObj::Style::Hook)));
    // The start (430, 80) lies 30 and 20 units away from the connection point, near enough to be
    // drawn to it.
    const QPoint end = SnapToConnectionPoint(page, line->GetStart(), *line);
    EXPECT_EQ(end, QPoint(400, 100)); // the middle of the right side
    line->SetEnds(end, line->GetEnd());
    // Joining comes after the end has been put on the box. The other end at (900, 700) touches
    // nothing and must stay where it is while the box moves.
    line->JoinObjects();

    box->MoveTo({100, 1000, 300, 1400});
    FollowObjects(page);
    EXPECT_EQ(line->GetStart(), QPoint(300, 1200));
    EXPECT_EQ(line->GetEnd(), QPoint(900, 700));
    box->SetAngle(90);
    FollowObjects(page);
    // The right side's middle lies 100 to the right of the centre (200, 1200). Turned clockwise by
    // 90 degrees it lies 100 below it, at (200, 1300).
    EXPECT_EQ(line->GetStart(), QPoint(200, 1300));
    // The square around a point ends before its right edge.
    EXPECT_FALSE(FindConnectionPoint(page, {250, 1300}).object);
    EXPECT_TRUE(FindConnectionPoint(page, {150, 1300}).object);

    ReadBack back = readBack(stored(page.GetObjects()));
    CDrawDoc opened;
    // The new document takes the objects over, and each one is then fixed up before the joined
    // line is asked to follow.
    opened.SetObjects(std::move(back.objects));
    for (CDrawObj *object : opened.GetObjects())
        object->FixUpAfterLoad();
    opened.GetObjects().first()->SetPosition({0, 0, 400, 200});
    FollowObjects(opened);
    // The box was stored with its angle of 90 degrees. In its new place the centre is (200, 100),
    // and the middle of the right side, 200 away from it, is turned to (200, 300).
    EXPECT_EQ(static_cast<CConnectObj *>(opened.GetObjects().last())->GetStart(), QPoint(200, 300));

    line->Offset(500, 0); // alone: it lets go
    FollowObjects(page);
    box->Offset(0, 500);
    FollowObjects(page);
    // The start was at (200, 1300) and moved by 500 with the line. The later move of the box must
    // no longer reach it, so FollowObjects has to drop the connection when it finds the line moved
    // away.
    EXPECT_EQ(line->GetStart(), QPoint(700, 1300));
}

TEST(Connections, StayWhenAnOutlineIsOpened)
{
    CDrawDoc page;
    CPathDiagram outline = CDrawRect(Rect(0, 0, 400, 200), &page).GetPathDiagram();
    auto *shape = static_cast<CDrawRect *>(page.Add(std::make_unique<CDrawRect>(Rect(0, 0, 400, 200), &page)));
    auto *figure = static_cast<CDrawPoly *>(page.Add(std::make_unique<CDrawPoly>(Rect(0, 0, 400, 200), &page)));
    shape->SetFreeOutline(outline);
    figure->SetPath(outline);
    const QPoint side(400, 100);
    for (CDrawObj *object : {static_cast<CDrawObj *>(shape), static_cast<CDrawObj *>(figure)}) {
        auto *line = static_cast<CConnectObj *>(
            page.Add(std::make_unique<CConnectObj>(Rect(), &page, CConnectObj::Style::Straight)));
        line->SetEnds(side, {900, 700});
        line->JoinObjects();
        // Opens the outline while the line is joined to it. The second call closes it again;
        // otherwise the next round would turn an open outline into a closed one and test the
        // reverse.
        outline.ToggleClosed();
        object == shape ? shape->SetFreeOutline(outline) : figure->SetPath(outline);
        outline.ToggleClosed();
        object->Offset(0, 1000);
        FollowObjects(page);
        EXPECT_EQ(line->GetStart(), side + QPoint(0, 1000)) << object->ClassName();
    }
}

// ---- Attributes of several objects

TEST(PropertySnapshot, ChangesOnlyWhatTheUserSet)
{
    CDrawRect first({0, 0, 100, 100}, nullptr), second({500, 0, 600, 200}, nullptr, ObjectKind::Ellipse);
    first.SetFillColor(Qt::red);
    second.SetFillColor(Qt::blue);
    second.SetLineWidth(9);
    // The two objects agree in width and kind of fill but differ in colour, left edge and line
    // width. Merging empties the fields that differ, and an empty field later means that the
    // object keeps its own value.
    PROPINFO all, one;
    first.GetPropData(all);
    second.GetPropData(one);
    all.MergeMixed(one);
    EXPECT_FALSE(all.fillColor);
    EXPECT_FALSE(all.left);
    EXPECT_FALSE(all.lineWidth);
    EXPECT_EQ(all.width, 100);
    EXPECT_EQ(all.fillKind, FillKind::Solid);

    // Stands for the one value a user enters for both. Writing the same set back to each object
    // must change the line width to 4 and leave colours and places as they are.
    all.lineWidth = 4;
    for (CDrawRect *object : {&first, &second})
        object->SetPropData(all);
    EXPECT_EQ(first.GetLineWidth(), 4);
    EXPECT_EQ(second.GetLineWidth(), 4);
    EXPECT_EQ(first.GetFillColor(), QColor(Qt::red));
    EXPECT_EQ(second.GetFillColor(), QColor(Qt::blue));
    EXPECT_EQ(second.GetPositionRef(), Rect(500, 0, 600, 200));
}

TEST(PropertySnapshot, ALineBesideAShapeHidesNeitherFillNorHeads)
{
    CDrawRect shape({0, 0, 100, 100}, nullptr), line({0, 0, 300, 100}, nullptr, ObjectKind::Line);
    shape.SetFillColor(Qt::red);
    line.SetFillOn(false);
    LineEnd arrow;
    arrow.kind = LineEnd::Arrow;
    line.SetLineEnds(arrow, {});
    // Both orders are tried, because the result must not depend on which object was read first.
    // The line has no fill and the shape has no heads, and neither lack may empty the value of the
    // other.
    for (const auto &[first, second] : {std::pair{&shape, &line}, {&line, &shape}}) {
        PROPINFO all, one;
        first->GetPropData(all);
        second->GetPropData(one);
        all.MergeMixed(one);
        EXPECT_EQ(all.fillKind, FillKind::Solid);
        EXPECT_EQ(all.fillColor, QColor(Qt::red));
        EXPECT_EQ(all.startHead.kind, LineEnd::Arrow);
    }
}

TEST_F(GroupedPage, AttributesGoToTheMembersThatHaveThem)
{
    CImageGroup *made = GroupObjects(page, {box, ellipse, polygon}, {});
    auto *picture = add<CDrawImage>({1000, 1000, 1100, 1100});
    QImage pixels(10, 10, QImage::Format_RGB32);
    ASSERT_TRUE(picture->ImportDib(pixels));
    // The image joins the group after it was made, so it is a member when the attributes are
    // handed out.
    picture->SetGroupId(made->GetId());
    PROPINFO red;
    red.fillKind = FillKind::Solid;
    red.fillColor = red.lineColor = Qt::red;
    made->SetPropData(red);
    made->SetGradationFill(GradationKind::Circle);
    for (const CDrawObj *member : std::initializer_list<CDrawObj *>{box, ellipse, polygon}) {
        EXPECT_EQ(member->GetLineColor(), QColor(Qt::red));
        EXPECT_EQ(member->GetFillColor(), QColor(Qt::red));
        EXPECT_TRUE(member->IsGradationFill());
    }
    EXPECT_FALSE(picture->IsFillOn()) << "it would hide the picture";
    EXPECT_FALSE(made->IsFillOn()) << "the box has attributes of its own";
    // Attributes meant for the group's own box travel in a separate part of the set. After they
    // are applied the box is filled, while the members keep the gradation they were given before.
    PROPINFO own;
    red.parts = 0;
    own.SetGroupBox(red);
    made->SetPropData(own);
    EXPECT_TRUE(made->IsFillOn());
    EXPECT_TRUE(box->IsGradationFill());

    // One member that does not print is enough for the group to report itself as not printable.
    ellipse->SetPrintable(false);
    EXPECT_FALSE(made->IsPrintable());
}

TEST_F(GroupedPage, WhatIsTriedOutIsTakenBackFromAllMembers)
{
    const QByteArray before = stored(page.GetObjects());
    ObjectStates states;
    // Only the group is named here, so keeping it has to include the members that the following
    // setters change.
    states.Keep(*group);
    group->SetShadowColor(Qt::green);
    group->SetShadowStyle(ShadowKind::Drop);
    group->SetAngle(45);
    group->SetLineColor(Qt::red);
    // Shows that the trial changed something; without this, the equality after Restore could hold
    // for no reason.
    EXPECT_NE(stored(page.GetObjects()), before);
    states.Restore();
    EXPECT_EQ(stored(page.GetObjects()), before);
}

TEST(Lengths, ReadAsRealMillimetres)
{
    // Lengths on the page are tenths of a millimetre: 1234 units are 123.4 mm on paper and 12,340
    // mm at a scale of 1:100. At 1:1 the fraction is rounded off to 123.
    EXPECT_EQ(FormatLength(1234, 100), u"12,340"_s);
    EXPECT_EQ(FormatLength(1234, 1), u"123"_s);
    EXPECT_EQ(FormatLength(10000, 1000), u"1,000,000"_s);
    // 89.9998 units at 1:100 are 899.998 mm, which must be rounded and not cut down to 899.
    EXPECT_EQ(FormatLength(89.9998, 100), u"900"_s) << "a door post beside the middle of its wall";
}

TEST(Typing, GoesIntoTheSelectedShape)
{
    CDrawRect shape({0, 0, 600, 300}, nullptr);
    const auto press = [&](int key, const QString &text) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        return shape.OnEditEvent(event, nullptr);
    };
    // An arrow key carries no text and does not start typing, so the shape leaves it to others.
    // The first key with a character begins the editing.
    EXPECT_FALSE(press(Qt::Key_Left, {}));
    EXPECT_TRUE(press(Qt::Key_A, u"あ"_s));
    EXPECT_TRUE(press(Qt::Key_I, u"い"_s));
    // Backspace takes away the second character, and Escape ends the editing but keeps what was
    // typed.
    EXPECT_TRUE(press(Qt::Key_Backspace, {}));
    EXPECT_TRUE(press(Qt::Key_Escape, {}));
    EXPECT_FALSE(shape.IsEditing());
    EXPECT_EQ(shape.GetText(), u"あ"_s);
}

TEST(Typing, BeginsInsideTheShape)
{
    for (const ObjectKind kind :
         {ObjectKind::Rectangle, ObjectKind::Ellipse, ObjectKind::Diamond, ObjectKind::Arrow, ObjectKind::Star}) {
        CDrawRect shape({0, 0, 600, 400}, nullptr, kind);
        shape.InitDefaults({});
        // A copy is extended and measured, so the shape itself stays without the character.
        ShapeText text = shape.GetShapeText();
        text.text.AppendString(u"家"_s, {});
        const Rect letters = text.GetTextRect(shape.GetPositionRef());
        // In a star or diamond the corners of the surrounding box lie outside the figure. The
        // whole rectangle of the letters has to fit into the outline, not just into that box.
        EXPECT_TRUE(shape.GetOutline().contains(letters.toRectF())) << int(kind);
    }
}

// The text decides: the shape grows with it, or its characters shrink.
TEST(Typing, ShapeAndTextFitEachOther)
{
    CDrawRect shape({0, 0, 400, 100}, nullptr);
    ShapeText text;
    // Forty characters cannot stand on one line in a shape 40 mm wide, so the text needs several
    // lines and more than the 100 units of height.
    text.text.AppendString(QString(40, u'あ'), {});
    text.fitMode = TextFit::BoxFollowsText;
    shape.SetShapeText(text);
    EXPECT_GT(shape.GetPositionRef().bottom, 200);

    CDrawRect fixed({0, 0, 400, 200}, nullptr);
    text.fitMode = TextFit::TextShrinks;
    fixed.SetShapeText(text);
    EXPECT_EQ(fixed.GetPositionRef(), Rect(0, 0, 400, 200));
    // With the box fixed at its size, the font has to go below 12. The wanted size must be
    // remembered beside the shrunk one, or the larger box below could not bring the 12 back.
    EXPECT_LT(fixed.GetFontSize(), 12);
    fixed.SetPosition({0, 0, 1500, 900}); // it takes its size back with the room
    EXPECT_EQ(fixed.GetFontSize(), 12);
}

TEST(Conversions, KeepTheFigure)
{
    CDrawDoc page;
    auto *star = static_cast<CDrawRect *>(
        page.Add(std::make_unique<CDrawRect>(Rect(0, 0, 500, 500), &page, ObjectKind::Star)));
    // A second object above the star; without it, a replacement that landed on top of the page
    // could not be told from one that kept its layer.
    page.Add(std::make_unique<CDrawRect>(Rect(0, 0, 10, 10), &page));
    star->SetAngle(30);
    star->SetFillColor(Qt::red);
    star->SetHyperLink(std::make_unique<CWebLink>());
    star->Action().soundFile = u"a.wav"_s;
    // Both are read beforehand, because the star leaves its place on the page to the polygon that
    // replaces it.
    const quint16 id = star->GetId();
    const QRectF bounds = star->GetOutlineBounds();
    CDrawObj *figure = ReplaceObject(*star, ConvertToPolygon(*star, &page), nullptr);
    ASSERT_EQ(page.GetObjects().size(), 2);
    EXPECT_EQ(page.GetObjects().first(), figure); // the same layer
    // The way back starts from the polygon, so link, sound, colour and id must survive two
    // conversions and not just one.
    CDrawObj *shape = ReplaceObject(*figure, figure->ConvertToShape(&page), nullptr);
    ASSERT_TRUE(shape);
    EXPECT_STREQ(shape->ClassName(), "CDrawRect");
    EXPECT_EQ(page.FindObject(id), shape) << "whoever names it still finds it";
    EXPECT_TRUE(shape->HasHyperLinks());
    EXPECT_EQ(shape->Action().soundFile, u"a.wav"_s);
    EXPECT_EQ(shape->GetFillColor(), QColor(Qt::red));
    EXPECT_NEAR(shape->GetOutlineBounds().width(), bounds.width(), 2);
    EXPECT_NEAR(shape->GetOutlineBounds().left(), bounds.left(), 2);
}

TEST(Conversions, KeepATextureThatOnlyTheBoardHolds)
{
    CDrawRect box(Rect(0, 0, 500, 500), nullptr);
    box.SetFillType(FillKind::Texture);
    box.SetTextureFile(u"/of/a/colleague.png"_s);
    // The content is held by the object itself. A conversion that passed on just the file name
    // would lose the picture wherever that file does not exist.
    box.HoldTexture("picture");
    EXPECT_EQ(ConvertToPolygon(box, nullptr)->GetStyle().texture.content, "picture");
}

} // namespace
