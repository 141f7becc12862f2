/*
 * Tests that changes tried out on the selection vanish again, that chosen ones can be undone, and
 * that choosing what is already there leaves the board unmodified. Several start from a group,
 * where a change has to reach the members. The pictures are tested through their commands and
 * mouse events, and the last test checks the hook for changes that were not reported.
 */
#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/image/DrawImage.h"
#include "editor/view/EditSession.h"
#include "editor/view/ViewFixture.h"

class EditSessions : public DrawViewTest
{
protected:
    // Groups a rectangle and an ellipse through the command, and gives back what is singly
    // selected afterwards, which should be the group.
    CDrawObj *MakeGroup()
    {
        Draw(rectangle, {100, 100}, {500, 400});
        Draw(ellipse, {600, 100}, {900, 400});
        view.Select(Objects());
        EXPECT_TRUE(commands.execute(Cmd::Group));
        return view.GetSingleSelection();
    }
};

TEST_F(EditSessions, WhatWasOnlyPointedAtLeavesNothingInAGroup)
{
    ASSERT_TRUE(MakeGroup());
    board.SetModifiedFlag(false);
    EditSession session(view);
    session.Preview([](CDrawObj &object) {
        object.SetShadowStyle(ShadowKind::Drop);
        object.SetAngle(30);
    });
    // A preview changes the real objects, so the shadow is found on the page before anything is
    // committed.
    EXPECT_TRUE(Objects().Any(&CDrawObj::HasShadow));
    session.Cancel();
    EXPECT_FALSE(Objects().Any(&CDrawObj::HasShadow));
    EXPECT_FALSE(Objects().Any(&CDrawObj::IsRotated));
}

TEST_F(EditSessions, AColourGoesToTheMembersInOneStep)
{
    ASSERT_TRUE(MakeGroup());
    PROPINFO green;
    green.fillKind = FillKind::Solid;
    green.fillColor = Qt::green;
    EditSession(view).Commit(green);
    const auto isGreen = [](const CDrawObj *object) { return object->GetFillColor() == QColor(Qt::green); };
    EXPECT_EQ(std::count_if(Objects().begin(), Objects().end(), isGreen), 2);
    // One undo has to clear both objects, which shows that they were changed in one step.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(std::count_if(Objects().begin(), Objects().end(), isGreen), 0);
}

TEST_F(EditSessions, PicturesHaveAColourThatIsSeenThrough)
{
    auto made = std::make_unique<CDrawImage>(Rect(0, 0, 100, 100), view.GetDocument());
    QImage pixels(10, 10, QImage::Format_RGB32);
    pixels.fill(Qt::blue);
    ASSERT_TRUE(made->ImportDib(pixels));
    const auto *picture = static_cast<CDrawImage *>(view.PutIntoPage(std::move(made), {500, 500}));
    EXPECT_TRUE(commands.execute(Cmd::TransparentColor));
    // The right button gives up picking, so the picture stays as it was and the command has to be
    // started again.
    Send(QEvent::MouseButtonPress, {1500, 500}, Qt::RightButton, {});
    EXPECT_FALSE(picture->IsTransparent());
    EXPECT_TRUE(commands.execute(Cmd::TransparentColor));
    Click({1500, 500}); // beside it: nothing
    // The picture is blue all over, so its centre gives blue as the key colour, and the tool goes
    // back to selecting.
    Click(picture->GetPositionRef().center());
    EXPECT_TRUE(picture->IsTransparent());
    EXPECT_EQ(picture->GetKeyColor(), QColor(Qt::blue));
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_TRUE(commands.execute(Cmd::TransparentColor)); // off again, without a question
    EXPECT_FALSE(picture->IsTransparent());

    // The square picture is stretched to 900 by 300. Resetting must make the sides equal again,
    // and undo must bring the stretched size back.
    view.GetSelection().first()->SetPosition({0, 0, 900, 300});
    EXPECT_TRUE(commands.execute(Cmd::ResetPicture));
    EXPECT_EQ(picture->GetPositionRef().width(), picture->GetPositionRef().height());
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(Objects().first()->GetPositionRef().size(), QSize(900, 300));

    // Far larger than the 10 by 10 pixels before; the reset must still keep the whole picture on
    // the page.
    ASSERT_TRUE(static_cast<CDrawImage *>(Objects().first())->ImportDib(pixels.scaled(4000, 4000)));
    EXPECT_TRUE(commands.execute(Cmd::ResetPicture));
    EXPECT_TRUE(Rect({}, view.GetDocument()->GetExtent()).contains(Objects().first()->GetPositionRef()));
}

TEST_F(EditSessions, ChoosingWhatIsThereIsNoChange)
{
    ASSERT_TRUE(MakeGroup());
    board.SetModifiedFlag(false);
    const quint64 steps = board.Undo().Revision();
    PROPINFO line;
    // Read from the page itself, so the first commit changes nothing. The 3 further down has to
    // differ from it for the second half to prove anything.
    line.lineWidth = Objects().last()->GetLineWidth();
    EditSession(view).Commit(line);
    EXPECT_FALSE(board.IsModified());
    line.lineWidth = 3;
    EditSession(view).Commit(line);
    EXPECT_TRUE(board.IsModified());
    EXPECT_GT(board.Undo().Revision(), steps);
}

TEST_F(EditSessions, AGroupTakesTheSizeThatIsTyped)
{
    CDrawObj *group = MakeGroup();
    const QPoint corner = group->GetPositionRef().topLeft();
    // The second 1500 asks for the width the group already has, and 1000 makes it smaller again.
    // The top left corner must stay in place each time.
    for (const int width : {1500, 1500, 1000}) {
        PROPINFO size;
        size.width = width;
        EditSession(view).Commit(size);
        EXPECT_EQ(group->GetPositionRef().width(), width);
        EXPECT_EQ(group->GetPositionRef().topLeft(), corner);
    }
}

TEST_F(EditSessions, AChangeThatNobodyIsToldOfIsNoticed)
{
    static int noticed;
    // A static keeps its count when the test is repeated in the same process.
    noticed = 0;
    const auto former = std::exchange(CUndoDataPool::onSilentChange, [] { ++noticed; });
    CDrawObj *box = Draw(rectangle, {100, 100}, {500, 400});
    // The reported change comes first and leaves the count at 0; the silent one then raises it to
    // 1. The other way round the check would fail, as the count is not reset in between.
    for (const bool tells : {true, false}) {
        Transaction change(view);
        box->SetTransparency(tells ? 20 : 50);
        if (tells)
            box->SetDocModified();
        change.commit();
        EXPECT_EQ(noticed, tells ? 0 : 1);
    }
    // The hook is shared by the whole process, so later tests would otherwise still count into
    // this one.
    CUndoDataPool::onSilentChange = former;
}
