/*
 * Checks how a group treats its members when it is made, moved, turned, resized, opened,
 * dissolved, deleted or given a dropped file. The fixture builds a page with three boxes and a
 * group around the first two, so the third shows what must stay untouched. Resizing tests go
 * through BeginTrack, TrackHandle and TrackFinished in that order, as a drag with the mouse does.
 * The last test builds its own boards, because it also saves and reopens them. Places are in
 * tenths of a millimetre.
 */
#include "editor/document/BoardFixture.h"
#include "editor/document/OtherPaper.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/ShapeText.h"
#include "editor/frames/ImageGroup.h"
#include "editor/text/DrawEdit.h"
#include "platform/Archive.h"
#include "platform/DropInfo.h"
#include "tests/SourceFile.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// The boxes belong to the page, the list just points at them; after a test deletes or replaces
// members, its entries must not be used any more.
struct GroupOfThree : testing::Test
{
    GroupOfThree()
    {
        for (const Rect &place : {Rect(100, 100, 200, 200), Rect(300, 100, 400, 300), Rect(0, 500, 100, 600)})
            boxes.append(AddTo<CDrawRect>(page, place));
        // Members name their group by its id, and the tests compare such ids, so the boxes get
        // theirs from the page before they are grouped.
        for (quint16 i = 0; i < 3; ++i)
            boxes[i]->SetId(page.NewObjectId());
        CProfileInfo defaults;
        // 1.5 mm are 15 units: the members span 100 to 400 and 100 to 300, so the box runs from 85
        // to 415 and from 85 to 315.
        defaults.groupFrame.margin = 1.5;
        group = GroupObjects(page, {boxes[0], boxes[1]}, defaults);
    }
    CDrawDoc page;
    CDrawObjList boxes;
    CImageGroup *group = nullptr;
};

} // namespace

TEST_F(GroupOfThree, BoxLiesAroundAndBelowTheMembers)
{
    // An ASSERT, since the next lines would go through a null pointer.
    ASSERT_TRUE(group);
    EXPECT_EQ(group->GetPositionRef(), Rect(85, 85, 415, 315));
    // The group comes directly before its first member in the drawing order, so that its box is
    // painted behind both.
    EXPECT_EQ(page.GetObjects(), CDrawObjList({group, boxes[0], boxes[1], boxes[2]}));
    EXPECT_EQ(GroupObjects(page, {boxes[2]}, {}), nullptr);
}

TEST_F(GroupOfThree, MembersFollowMovesAndTurns)
{
    group->MoveTo(group->GetPositionRef().translated(1000, 0));
    EXPECT_EQ(boxes[0]->GetPositionRef(), Rect(1100, 100, 1200, 200));
    // The third box is not a member and keeps its place.
    EXPECT_EQ(boxes[2]->GetPositionRef(), Rect(0, 500, 100, 600));
    group->SetAngle(30);
    EXPECT_NEAR(boxes[1]->GetAngle(), 30, 0.01);
}

TEST_F(GroupOfThree, TheBoxAroundASetStaysWhenThatIsGroupedWithItsPlan)
{
    group->SetFrameKind(FrameKind::Equipment);
    ObjectStyle lined = group->GetStyle();
    lined.lineOn = true;
    group->SetStyle(lined);
    // The inner group now has a group around it, which is the state in which its own box must
    // still be painted.
    GroupObjects(page, {group, boxes[2]}, {});
    QImage paper(500, 500, QImage::Format_RGB32), empty = paper;
    paper.fill(Qt::white);
    empty.fill(Qt::white);
    QPainter painter(&paper);
    DrawContext context(painter, DrawContext::Purpose::Print);
    group->Draw(context);
    // Painting has to be finished before the image is compared.
    painter.end();
    EXPECT_NE(paper, empty);
}

TEST_F(GroupOfThree, TheCornerAcrossFromADraggedHandleStays)
{
    // The target is the handle's present place plus the way dragged, so a second drag starts from
    // where the first one left the box.
    const auto drag = [this](int handle, QPoint by) {
        group->BeginTrack(handle);
        group->TrackHandle(handle, group->GetHandle(handle) + by, nullptr);
        group->TrackFinished(handle);
        return group->GetPositionRef();
    };
    const Rect before = group->GetPositionRef();
    // The right edge goes from 415 to 1075, which makes the box 990 wide instead of 330; the test
    // asks for more than 900 and so leaves room for rounding.
    const Rect larger = drag(Handle::BottomRight, {660, 460});
    EXPECT_EQ(larger.topLeft(), before.topLeft());
    // The margin doesn't grow with the box: 85 + 15 is still 100.
    EXPECT_EQ(boxes[0]->GetPositionRef().topLeft(), QPoint(100, 100));
    EXPECT_GT(larger.width(), 900);
    EXPECT_EQ(drag(Handle::TopLeft, {400, 300}).bottomRight(), larger.bottomRight());
}

// The margin and the lines keep their width: without a thought for them, circles would become ovals.
TEST_F(GroupOfThree, MembersKeepTheirFormInProportionAndTheirSizeAfterManyChanges)
{
    QList<Rect> before;
    for (const CDrawObj *box : boxes)
        before += box->GetPositionRef();
    group->SetKeepRatio(true);
    // The factors cancel in pairs (1.37 and its inverse, 0.8 and 1.25, 2 and 0.5), so the members
    // must end at the size they began with.
    for (const double factor : {1.37, 1 / 1.37, 0.8, 1.25, 2.0, 0.5}) {
        group->BeginTrack(Handle::BottomRight);
        const QSize within = group->GetPositionRef().size() - group->GetRim();
        // The pointer leaves the diagonal on purpose, with half the way in height. For an inside
        // of 300 by 200 and the factor 1.37 that is 111 across and 37 down, and the group itself
        // has to keep the ratio.
        const QPoint by((factor - 1) * within.width(), (factor - 1) * within.height() / 2);
        group->TrackHandle(Handle::BottomRight, group->GetHandle(Handle::BottomRight) + by, nullptr);
        group->TrackFinished(Handle::BottomRight);
        // The first box is a square and the second is 100 by 200, hence the doubled width in the
        // line below.
        EXPECT_NEAR(boxes[0]->GetPositionRef().width(), boxes[0]->GetPositionRef().height(), 2) << factor;
        EXPECT_NEAR(boxes[1]->GetPositionRef().width() * 2, boxes[1]->GetPositionRef().height(), 2) << factor;
    }
    for (int i = 0; i < 2; ++i) {
        EXPECT_NEAR(boxes[i]->GetPositionRef().width(), before[i].width(), 1);
        EXPECT_NEAR(boxes[i]->GetPositionRef().left, before[i].left, 1);
    }
}

TEST_F(GroupOfThree, AClickOnItChangesNothingInTheFile)
{
    const auto stored = [&] { return Archived([&](CArchive &ar) { group->Serialize(ar); }); };
    const QByteArray before = stored();
    // A press without any movement: TrackHandle and TrackFinished don't follow, and the stored
    // bytes must be the same.
    group->BeginTrack(0);
    EXPECT_EQ(stored(), before);
}

TEST_F(GroupOfThree, OpenGroupGetsItsMembersBack)
{
    group->BindMembers(true);
    EXPECT_TRUE(group->IsOpen());
    EXPECT_FALSE(boxes[0]->IsGrouped());
    // The left edge goes from 100 to 50. Closing fits the box to the members again, and 50 less
    // the margin of 15 gives 35.
    boxes[0]->Offset(-50, 0);
    EXPECT_EQ(page.CloseOpenGroup(), QList<quint16>{group->GetId()});
    EXPECT_EQ(boxes[0]->GetGroupId(), group->GetId());
    EXPECT_EQ(group->GetPositionRef().left, 35);
}

TEST_F(GroupOfThree, UngroupingKeepsTheMembersDeletingTakesThem)
{
    CImageGroup *outer = GroupObjects(page, {group, boxes[2]}, {});
    // The members move up one level, into the outer group, instead of becoming free. That is why
    // deleting the outer group afterwards empties the page.
    EXPECT_EQ(UngroupObject(*group), CDrawObjList({boxes[0], boxes[1]}));
    EXPECT_EQ(boxes[0]->GetGroupId(), outer->GetId());
    outer->Delete();
    EXPECT_TRUE(page.GetObjects().isEmpty());
}

TEST_F(GroupOfThree, DroppedObjectFileReplacesTheMembersWhenItCanBeRead)
{
    const QString folder = SourceFile("editor/document/testdata/");
    const auto drop = [&](const QString &file) {
        CDropInfo info;
        info.AddItem(QStringLiteral("ファイル名"), folder + file);
        return group->AcceptDrop(info, nullptr);
    };
    // A file that can't be read must leave the old members in place.
    EXPECT_FALSE(drop(QStringLiteral("missing.pof")));
    EXPECT_EQ(group->GetMembers().size(), 2);
    EXPECT_TRUE(drop(QStringLiteral("objects-1000.pof")));
    EXPECT_EQ(group->GetMembers().size(), 2); // a group of furniture and a frame with its captions
    // The group and the third box are the 2; the 8 come from the file, counting what lies inside
    // its inner group. The two old members are gone.
    EXPECT_EQ(page.GetObjects().size(), 2 + 8);
    EXPECT_EQ(group->GetPositionRef().topLeft(), QPoint(85, 85));
}

// Line by line, also after many steps of a handle and in a board that was saved meanwhile.
TEST(Groups, WhatIsWrittenInThemGetsSmallerWithThemAndComesBack)
{
    // Each step is reckoned from the handle's first place, not from the last step, so what is
    // tested is whether the group itself gathers rounding errors over 20 steps.
    const auto drag = [](int handle) {
        return [handle](CImageGroup &group, double factor) {
            const QSize within = group.GetPositionRef().size() - group.GetRim();
            group.BeginTrack(handle);
            const QPoint from = group.GetHandle(handle);
            for (int step = 1; step <= 20; ++step)
                group.TrackHandle(handle, from + QPoint(within.width(), within.height()) * (factor - 1) * step / 20,
                                  nullptr);
            group.TrackFinished(handle);
        };
    };
    // The rim keeps its width, so the factor applies to what is inside it.
    const auto type = [](CImageGroup &group, double factor) {
        const QSize rim = group.GetRim(), within = group.GetPositionRef().size() - rim;
        group.ResizeTo(within * factor + rim);
    };
    const auto changePaper = [](CImageGroup &group, double factor) {
        BACKINFO back = group.GetDocument()->GetBackInfo();
        back.paper *= factor;
        FitToPaper(*group.GetDocument(), back);
    };
    const std::pair<const char *, std::function<void(CImageGroup &, double)>> ways[] = {
        {"corner", drag(Handle::BottomRight)}, {"side", drag(Handle::Right)}, {"typed", type}, {"paper", changePaper}};
    QTemporaryDir folder;
    // Each way gets a new board, but they share one file name, and each save replaces the one
    // before.
    for (const auto &[way, resize] : ways) {
        SCOPED_TRACE(way);
        NewBoard board;
        CDrawDoc *page = board.GetFirstShownPage();
        page->SetPaper({400, 300}, 1);
        struct Written
        {
            QString text;
            int points;
            QSize size;
            TextFit fit = TextFit::None;
        };
        int y = 200;
        // One line, a text with a line break, one wrapped in a fixed box, and one whose letters
        // shrink to fit.
        for (const Written &each : {Written{QStringLiteral("リビングのあかり"), 24, {}},
                                    {QStringLiteral("担当\n山田"), 11, {}},
                                    {QString(60, u'文'), 10, {900, 200}},
                                    {QString(60, u'字'), 12, {500, 150}, TextFit::TextShrinks}}) {
            auto *text = AddTo<CDrawEdit>(*page, Rect(QPoint(300, y), each.size));
            text->SetFitMode(each.fit);
            text->SetFontSize(each.points);
            text->SetText(each.text);
            // Read last, after everything that can change the height of the box.
            y = text->GetPositionRef().bottom + 50;
        }
        ShapeText label;
        label.text.AppendString(QStringLiteral("棚"), {});
        AddTo<CDrawRect>(*page, Rect(300, y, 1300, y + 300))->SetShapeText(label);
        // A copy of the list is passed, because the new group is itself put among the page's
        // objects.
        CImageGroup *group = GroupObjects(*page, CDrawObjList(page->GetObjects()), {});
        // Takes the group by reference: once the pointer is set to the reopened group below, this
        // answers the members of that one.
        const auto members = [&] { return group->GetMembers(); };
        QList<std::pair<Rect, double>> before;
        for (const CDrawObj *member : members())
            before.emplace_back(member->GetPositionRef(), member->GetFontSize());

        resize(*group, 0.5);
        for (int i = 0; i < before.size(); ++i) {
            EXPECT_NEAR(members()[i]->GetFontSize(), before[i].second / 2, 2) << i;
            // Halving must halve the height too, with 20 units to spare; a line more would exceed
            // that. Dragging the side leaves the height free, so there it just must not grow.
            EXPECT_LE(members()[i]->GetPositionRef().height(),
                      before[i].first.height() / (way == std::string("side") ? 1 : 2) + 20)
                << i << ": no more lines";
        }
        const QString path = folder.filePath(QStringLiteral("board.dmt"));
        ASSERT_TRUE(board.OnSaveDocument(path));
        CMultiDoc again;
        ASSERT_TRUE(again.OnOpenDocument(path));
        // The id survives saving, so it finds the same group in the reopened board. It is read
        // from the old group before the pointer changes.
        group = static_cast<CImageGroup *>(again.GetFirstShownPage()->FindObject(group->GetId()));
        resize(*group, 2);
        for (int i = 0; i < before.size(); ++i) {
            // Exactly equal, although 11 points halved are 5.5: growing must not start from a size
            // that was rounded while small.
            EXPECT_EQ(members()[i]->GetFontSize(), before[i].second) << i;
            const Rect now = members()[i]->GetPositionRef();
            EXPECT_LE((now.topLeft() - before[i].first.topLeft()).manhattanLength(), 6) << i;
            EXPECT_LE((now.bottomRight() - before[i].first.bottomRight()).manhattanLength(), 20) << i;
        }
    }
}
