/*
 * Tests product frames with their captions, marks, groups and price sums by acting as a user does:
 * they send drop events, drags, keys and commands to the view and then read the document. The
 * fixture paints one picture and wraps it in product records, either as mime data for Drop or as a
 * list for InsertProducts. Undo exchanges objects, so tests that undo keep ids and look the
 * objects up again. Most expected sums come from the price of 38500 in the dropped record. Later
 * tests let tables of products grow over several pages and shrink again.
 */
#include "editor/document/InsertClones.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ImageGuideBox.h"
#include "editor/frames/ProductText.h"
#include "editor/frames/TextGuideBox.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/PartsTables.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/ViewFixture.h"
#include "platform/DropInfo.h"

#include <QClipboard>
#include <QDropEvent>
#include <QMimeData>
#include <QPainter>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

// Products on a page, worked on with the pointer.
class FramesTest : public DrawViewTest
{
protected:
    // The path in file is set before this body runs, so the picture exists on disk before a test
    // drops it.
    FramesTest()
    {
        QImage picture(60, 60, QImage::Format_RGB32);
        picture.fill(Qt::darkGreen);
        picture.save(file);
    }
    void Describe(QMimeData &data, const QString &name) const // as the album program does
    {
        data.setUrls({QUrl::fromLocalFile(file)});
        // The record names the same file as the URL. Both placeholders are filled in one call, so
        // a percent sign in the file name cannot be taken for the second one. The price of 38500
        // gives 77,000 for two products and 115,500 for three.
        data.setData(u"application/x-board-items"_s,
                     u"<No>1<区分>2<ファイル名>%1<品名>0,%2<品番>0,LP-1<税込価格>1,38500"_s.arg(file, name).toUtf8());
    }
    CImageGuideBox *Drop(QPoint to, const QString &name)
    {
        QMimeData data;
        Describe(data, name);
        return Drop(to, data);
    }
    // Sends enter, move and drop in the order in which a real drag delivers them. The point is in
    // document coordinates and is converted for the viewport. The result is what is selected
    // afterwards, so it is null when several products arrive at once.
    CImageGuideBox *Drop(QPoint to, const QMimeData &data)
    {
        const QPointF at = view.DocToClient(to);
        QDragEnterEvent enter(at.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(view.viewport(), &enter);
        QDragMoveEvent move(at.toPoint(), Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(view.viewport(), &move);
        QDropEvent drop(at, Qt::CopyAction | Qt::LinkAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(view.viewport(), &drop);
        return dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    }
    // "#" in a value is the number of the product.
    std::vector<CDropInfo> Products(size_t count, const QList<std::pair<QString, QString>> &values) const
    {
        std::vector<CDropInfo> products(count);
        // The counter starts at 0, so three products with the value "#" get 0, 1 and 2. The value
        // is copied before the replacement, because the list is used again for the next product.
        for (int i = 0; CDropInfo & product : products) {
            product.AddItem(u"No"_s, u"1"_s);
            product.AddItem(u"ファイル名"_s, file);
            for (const auto &[name, value] : values)
                product.AddItem(name, QString(value).replace(u'#', QString::number(i)));
            ++i;
        }
        return products;
    }
    // Leaves the view on the given page, and callers count on that: the SelectAll and Delete that
    // follow there hit the products and not the estimate.
    void DropManyOn(CDrawDoc *page)
    {
        view.SetPage(page);
        InsertProducts(view, Products(99, {{u"品番"_s, u"#"_s}}), {1000, 700});
    }
    // After undo it is another object with the same id.
    CImageGuideBox *FrameOf(quint16 id) const
    {
        return dynamic_cast<CImageGuideBox *>(view.GetDocument()->FindObject(id));
    }
    // Takes the single selection after the command as the new group.
    CDrawObj *Group(const CDrawObjList &members)
    {
        view.Select(members);
        EXPECT_TRUE(commands.execute(Cmd::Group));
        return view.GetSingleSelection();
    }
    // A text that shows a sum of the products; what says which.
    CDrawObj *AddSum(CDrawDoc &page, const QString &text, int what)
    {
        auto sum = std::make_unique<CDrawEdit>(Rect(100, 2000, 900, 2100), &page);
        sum->SetText(text);
        sum->FollowProducts(what);
        return page.Add(std::move(sum));
    }
    // Meant for an empty page: tests find the table again as the first object there.
    static void AddEstimate(CDrawDoc &page)
    {
        auto table = std::make_unique<CTotalTable>(Rect(100, 100, 110, 110), &page);
        table->FollowProducts();
        page.Add(std::move(table));
    }
    // Three marks stand in a row at the height of 800: mark 0 is the anchor at x = 2000, marks 1
    // and 2 are at 2300 and 2600. The picture lies apart from them at x = 800. Nothing is selected
    // at the end, so a test decides itself what its first click takes.
    CImageGuideBox *MarkedFrame()
    {
        CImageGuideBox *frame = Drop({800, 800}, u"椅子"_s);
        frame->SetFrameKind(FrameKind::Equipment);
        CEquipInfo look;
        look.markNumber = 5;
        look.markWidth = look.markHeight = 66;
        frame->SetEquipInfo(look);
        frame->SetAnchor({2000, 800});
        frame->AddMarks({{2300, 800}, {2600, 800}});
        view.ClearSelection();
        return frame;
    }

    // Must stand before file, whose initializer asks it for a path. The directory is removed with
    // its contents when the test ends.
    QTemporaryDir folder;
    const QString file = folder.filePath(u"a.png"_s);
};

TEST_F(FramesTest, AProductThatWasCopiedInAnAlbumBringsItsData)
{
    // The clipboard takes ownership of the data, so it is made on the heap and not deleted here.
    // Data for a drop can live on the stack instead.
    auto *data = new QMimeData;
    Describe(*data, u"椅子"_s);
    QGuiApplication::clipboard()->setMimeData(data);
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    const auto *frame = dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    ASSERT_TRUE(frame);
    EXPECT_TRUE(frame->GetCaption(CaptionLine::Name));
    // Also frees the data, and the next test does not find a product on the clipboard.
    QGuiApplication::clipboard()->clear();
}

TEST_F(FramesTest, ADroppedProductIsOneStepAndItsCaptionsGoAlong)
{
    CImageGuideBox *frame = Drop({1000, 1000}, u"椅子"_s);
    ASSERT_TRUE(frame);
    // The frame is replaced by the undo steps below, so from here on the id stands for it.
    const quint16 id = frame->GetId();
    ASSERT_EQ(Objects().size(), 4); // name, number, price
    const auto name = [&] { return FrameOf(id)->GetCaption(CaptionLine::Name); };
    const Rect before = name()->GetPositionRef();
    Drag({1000, 1000}, {1500, 1200});
    // The caption is not dragged itself; it has to follow its frame by the same 500 units. The
    // tolerance is for the pointer.
    EXPECT_NEAR(name()->GetPositionRef().left - before.left, 500, 4);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(name()->GetPositionRef(), before);

    view.Select(name());
    EXPECT_TRUE(commands.execute(Cmd::Delete)); // and it stays away
    // Renewing the texts is the moment at which a deleted caption could come back.
    FrameOf(id)->UpdateEquipTexts();
    EXPECT_FALSE(name());
    EXPECT_TRUE(commands.execute(undo));

    // Another product takes its place; what a user types stays the product's name.
    EXPECT_EQ(Drop({1000, 1000}, u"机"_s)->GetId(), id);
    // Still a frame and three captions: the second product took over the frame and did not add one
    // of its own.
    EXPECT_EQ(Objects().size(), 4);
    EXPECT_EQ(name()->GetText(), u"机"_s);
    Retype(*name(), u"A"_s);
    name()->EndEdit(&view);
    EXPECT_EQ(FrameOf(id)->GetProductName(), u"A"_s);
    // The typed text must reach the product data too, as tables are filled from the row and not
    // from the caption.
    EXPECT_EQ(GetProductRow(*FrameOf(id)).name, u"A"_s);
    EXPECT_TRUE(commands.execute(undo));
    // Runs until undo refuses. An empty page then proves that the drops and edits left nothing
    // outside the undo steps.
    while (commands.execute(undo))
        ;
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(FramesTest, CaptionsStayUnderAProductWhosePlanGetsAnotherScale)
{
    auto *plan = Put<CDrawImage>();
    plan->SetScaleImage(true);
    ASSERT_TRUE(plan->PlacePictureFile(file, {700, 500}, true));
    CImageGuideBox *frame = Drop({2500, 1500}, u"椅子"_s);
    ASSERT_TRUE(frame);
    plan->SetScaleDenominator(5);
    frame->SetLinkId(-1);
    Transaction onto(view);
    // Moves the drop point (2500, 1500) to 100 right of and 100 below the centre of the plan. The
    // product was dropped beside the plan first, since a drop on a picture could replace it.
    frame->MoveTo(frame->GetPositionRef().translated(plan->GetPositionRef().center() - QPoint(2400, 1400)));
    onto.commit();
    // Both cases must keep the caption in place: link -1 is a frame without a tie to the plan, the
    // serial id ties it to the plan.
    for (const int link : {-1, plan->GetSerialId()}) { // one that only lies there, and a product of the plan
        frame->SetLinkId(link);
        const auto beside = [&] {
            return frame->GetCaption(CaptionLine::Name)->GetPositionRef().topLeft() - frame->GetPositionRef().topLeft();
        };
        const QPoint before = beside(), place = frame->GetPositionRef().topLeft();
        Transaction change(view);
        // The first round goes from 5 to 4. The second starts from there, so the scale changes in
        // both rounds.
        plan->SetScaleDenominator(plan->GetScaleDenominator() * 0.8);
        change.commit();
        // Makes sure that the frame moved at all; otherwise an unchanged distance to the caption
        // would prove nothing.
        EXPECT_NE(frame->GetPositionRef().topLeft(), place);
        EXPECT_EQ(beside(), before) << link;
    }
}

// The caption is a member of the group and also goes along with its frame. It must still move
// once, by (300, 200), and not by (600, 400).
TEST_F(FramesTest, ACaptionInAGroupWithItsFrameMovesAsFarAsTheGroup)
{
    CImageGuideBox *frame = Drop({800, 800}, u"椅子"_s);
    ASSERT_TRUE(frame);
    CDrawEdit *caption = frame->GetCaption(CaptionLine::Name);
    ASSERT_TRUE(caption);
    const Rect before = caption->GetPositionRef();
    CDrawObj *group = Group({frame, caption});
    ASSERT_TRUE(group);
    group->MoveTo(group->GetPositionRef().translated(300, 200));
    EXPECT_EQ(caption->GetPositionRef(), before.translated(300, 200));
}

// The group keeps its chair, so it remains, but its rectangle has to shrink until the place of the
// table at (2500, 1500) lies outside.
TEST_F(FramesTest, AGroupClosesAroundWhatADeletedProductLeaves)
{
    CImageGuideBox *chair = Drop({800, 800}, u"椅子"_s), *table = Drop({2500, 1500}, u"机"_s);
    const CDrawObj *group = Group({chair, table});
    ASSERT_TRUE(group && group->GetPositionRef().contains(QPoint(2500, 1500)));
    // Selects the member itself, not the group around it, so that Delete takes the table alone.
    view.Select(table);
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    EXPECT_FALSE(group->GetPositionRef().contains(QPoint(2500, 1500)));
}

TEST_F(FramesTest, AProductDroppedOnOneOfAGroupTakesItsPlace)
{
    const quint16 chair = Drop({800, 800}, u"椅子"_s)->GetId(), table = Drop({2000, 800}, u"机"_s)->GetId();
    const auto nameOf = [&](quint16 id) { return GetProductRow(*FrameOf(id)).name; };
    const CDrawObj *group = Group({FrameOf(chair), FrameOf(table)});
    // The count includes the group and all captions. If it is the same after the drop, the new
    // product has neither added a frame nor left old captions behind.
    const qsizetype objects = Objects().size();
    Drop({800, 800}, u"腰掛"_s);
    EXPECT_EQ(nameOf(chair), u"腰掛"_s);
    EXPECT_EQ(nameOf(table), u"机"_s);
    EXPECT_EQ(Objects().size(), objects);
    // The group stays selected as a whole although one member got new contents.
    EXPECT_EQ(view.GetSingleSelection(), group);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(nameOf(chair), u"椅子"_s);
}

TEST_F(FramesTest, ACaptionInAnOpenGroupIsTypedInPlace)
{
    const quint16 chair = Drop({800, 800}, u"椅子"_s)->GetId(), table = Drop({2000, 800}, u"机"_s)->GetId();
    const auto frame = [&] { return FrameOf(chair); };
    const CDrawObj *group = Group({frame(), FrameOf(table)});
    const QPoint price = frame()->GetCaption(CaptionLine::Price)->GetPositionRef().center();
    for (int i = 0; i < 2; ++i) { // opens the group, then the text
        DoubleClick(price);
    }
    ASSERT_TRUE(view.GetSingleSelection());
    Key(Qt::Key_A, Qt::ControlModifier);
    // One key event carries the whole text, which replaces what Ctrl+A selected. The click on an
    // empty place then ends the editing, and the price is written as ¥5,000.
    Key(Qt::Key_5, {}, u"5000"_s);
    Click({3800, 2700});
    EXPECT_EQ(frame()->GetPriceText(), u"¥5,000"_s);
    // Typing inside the group must not take the frame out of it.
    EXPECT_EQ(frame()->GetTopGroup(), group);
}

// In a group of kind Equipment the chair has no leader line of its own, in a plain group it has.
// Both kinds are checked with BindMembers called both ways, because the result must depend on the
// kind alone.
TEST_F(FramesTest, ASetHasOneLineForAllAndOtherGroupsLeaveThemTheirs)
{
    CImageGuideBox *chair = MarkedFrame(), *table = Drop({800, 2000}, u"机"_s);
    auto &group = dynamic_cast<CImageGroup &>(*Group({chair, table}));
    for (const FrameKind kind : {FrameKind::Plain, FrameKind::Equipment})
        for (const bool open : {false, true}) { // it may be printed like that
            group.SetFrameKind(kind);
            group.BindMembers(open);
            EXPECT_EQ(chair->GetLeaderLine().has_value(), kind == FrameKind::Plain);
        }
}

// One product dropped on a picture would replace it. Three records in one drop leave the chair as
// it is and arrive as three new frames, which are all selected.
TEST_F(FramesTest, ProductsThatComeTogetherOverAPictureLeaveItAndAllArrive)
{
    CImageGuideBox *chair = Drop({800, 800}, u"椅子"_s);
    QMimeData data;
    Describe(data, u"机"_s);
    const QString record = DropTextOf(data);
    SetDropText(data, record + record + record);
    Drop({800, 800}, data);
    EXPECT_EQ(GetProductRow(*chair).name, u"椅子"_s);
    EXPECT_EQ(view.GetSelection().size(), 3);
}

TEST_F(FramesTest, AProductKeepsItsPriceBesideAPhotographWithoutOne)
{
    QMimeData data;
    Describe(data, u"机"_s);
    // Puts a record with nothing but a file name in front. If the records were mixed up, the
    // product behind it would lose its price or the photograph would gain one.
    SetDropText(data, u"<No>1<ファイル名>%1"_s.arg(file) + DropTextOf(data));
    Drop({800, 800}, data);
    EXPECT_EQ(view.GetSelection().size(), 2);
    // Two frames arrived, but the photograph does not count as a product.
    EXPECT_EQ(board.CollectProductObjects().size(), 1);
}

TEST_F(FramesTest, ADoubleClickOnThePointOfALineGivesItAnotherShape)
{
    CImageGuideBox *frame = Drop({800, 800}, u"椅子"_s);
    frame->SetAnchor({2000, 1400});
    const quint16 id = frame->GetId();
    const auto now = [&] { return FrameOf(id); };
    const int before = now()->GetLeaderShape().kind;
    // Taken before the press, since this end of the line is where the press has to land.
    const QPoint attachment = now()->GetLeaderLine()->attachment;
    PressAgain(attachment);
    // The three shapes follow each other in a circle: 0 gives 1, 1 gives 2, and 2 gives 0 again.
    EXPECT_EQ(now()->GetLeaderShape().kind, (before + 1) % 3);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(now()->GetLeaderShape().kind, before);
}

TEST_F(FramesTest, SingleMarksAreDraggedAlignedTurnedAndDeleted)
{
    CImageGuideBox *frame = MarkedFrame();
    const Rect place = frame->GetPositionRef();
    // Moves mark 1 down by 300. Mark 2 and the picture must not follow, which the exact
    // comparisons below show.
    Drag({2300, 800}, {2300, 1100}); // without selecting the frame first
    EXPECT_NEAR(frame->GetMarkPosition(1).y(), 1100, 4);
    EXPECT_EQ(frame->GetMarkPosition(2), QPoint(2600, 800));
    EXPECT_EQ(frame->GetPositionRef(), place);

    Click({2600, 800}, Qt::ShiftModifier);
    Key(Qt::Key_Space);
    // Mark 2 stood 300 to the right of mark 1, at x = 2600, and is now 300 to its left, at 2000,
    // at the same height.
    EXPECT_EQ(frame->GetMarkPosition(2), QPoint(2000, 800));
    EXPECT_TRUE(commands.execute(undo));

    // The old pointer is no longer valid after undo and cannot even be asked for its id, so the
    // frame is taken as the first object of the page. Only the turn was undone: mark 1 is still
    // near y = 1100.
    frame = FrameOf(Objects().first()->GetId());
    Click(frame->GetMarkPosition(1));
    Click(frame->GetMarkPosition(2), Qt::ShiftModifier);
    EXPECT_TRUE(commands.execute(Cmd::AlignTop)); // to the last one
    // Mark 2 was clicked last and lies at 800, so mark 1 comes up to it.
    EXPECT_EQ(frame->GetMarkPosition(1).y(), 800);
    EXPECT_EQ(frame->GetPositionRef(), place);
    EXPECT_EQ(frame->GetContextMenuIndex(), ObjMenu::EquipmentMark);
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    // Delete takes the two selected marks and not the product. Mark 0 is left at the anchor.
    EXPECT_EQ(frame->GetMarkCount(), 1);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(2000, 800));
}

TEST_F(FramesTest, MarksThatAreFramedAreSelectedWithoutTheirProduct)
{
    Put<CDrawImage>({2250, 700, 3500, 2500}); // the plan
    CImageGuideBox *frame = MarkedFrame();
    // Starts outside the plan, whose corner is at (2250, 700), so the drag draws a selection frame
    // and does not move the plan. It encloses the marks at x = 2300 and 2600; mark 0 at 2000 is
    // outside.
    Drag({2200, 600}, {2700, 1000});
    EXPECT_EQ(view.GetSingleSelection(), frame);
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    EXPECT_EQ(frame->GetMarkCount(), 1);
    EXPECT_EQ(frame->GetMarkPosition(0), QPoint(2000, 800));
}

TEST_F(FramesTest, MarksOfSeveralProductsOnAPlanAreFramedAndMovedTogether)
{
    CDrawObj *plan = Put<CDrawImage>({1700, 500, 3500, 2500});
    CImageGuideBox *chair = MarkedFrame(), *table = Drop({800, 2200}, u"机"_s);
    // The table gets the look of the chair's marks, then two marks of its own at (2300, 1100) and
    // (3000, 2000).
    table->MakeEquipment(chair->GetEquipInfo());
    table->SetAnchor({2300, 1100});
    table->AddMarks({{3000, 2000}});
    const Rect place = chair->GetPositionRef();
    // Starts outside the plan again. The frame encloses marks 0 and 1 of the chair and mark 0 of
    // the table; mark 2 of the chair and mark 1 of the table are outside.
    Drag({1600, 400}, {2400, 1300});
    ASSERT_FALSE(view.IsSelected(plan));
    Drag({2000, 800}, {2000, 900});
    // The pointer may miss the distance of 100 by a few units, so the real one is measured at the
    // mark that was dragged. The other selected marks must have moved by exactly the same.
    const int by = chair->GetMarkPosition(0).y() - 800;
    EXPECT_NEAR(by, 100, 4);
    EXPECT_EQ(chair->GetMarkPosition(1), QPoint(2300, 800 + by));
    EXPECT_EQ(chair->GetMarkPosition(2), QPoint(2600, 800));
    EXPECT_EQ(table->GetMarkPosition(0), QPoint(2300, 1100 + by));
    EXPECT_EQ(table->GetMarkPosition(1), QPoint(3000, 2000));

    Key(Qt::Key_Up, Qt::ControlModifier);
    // With Control, an arrow key moves the marks by a single unit, hence 799 in place of 800.
    EXPECT_EQ(chair->GetMarkPosition(1), QPoint(2300, 799 + by));
    EXPECT_EQ(table->GetMarkPosition(0), QPoint(2300, 1099 + by));
    EXPECT_EQ(chair->GetPositionRef(), place);

    // This mark was not selected, so the drag takes it alone and the marks selected before stay
    // where they are.
    Drag(chair->GetMarkPosition(2), {2600, 1000}); // without Shift, alone
    EXPECT_EQ(table->GetMarkPosition(0), QPoint(2300, 1099 + by));
}

TEST_F(FramesTest, AMarkWithoutAFrameIsMovedAndAlignedLikeAnObject)
{
    // Makes a frame without size at the anchor and hides it with its mark kept, so the mark is all
    // that is left to see. It returns the object as the document holds it.
    const auto add = [&](QPoint at) {
        auto made = std::make_unique<CImageGuideBox>(Rect(at, QSize(0, 0)), view.GetDocument());
        made->SetFrameKind(FrameKind::Equipment);
        CEquipInfo look;
        look.markNumber = 5;
        made->SetEquipInfo(look);
        auto *mark = static_cast<CImageGuideBox *>(view.GetDocument()->Add(std::move(made)));
        mark->SetAnchor(at);
        mark->Hide(true);
        return mark;
    };
    CImageGuideBox *first = add({1000, 1000}), *second = add({2000, 1200});
    ASSERT_TRUE(first->IsMarkOnlyFrame());
    Drag({1000, 1000}, {1300, 1500});
    EXPECT_NEAR(first->GetAnchor().x(), 1300, 4);
    // The empty rectangle travels with the mark; if it stayed behind, aligning would measure at
    // the wrong place.
    EXPECT_EQ(first->GetPositionRef().topLeft(), first->GetAnchor());
    view.Select({first, second});
    EXPECT_TRUE(commands.execute(Cmd::AlignMiddle));
    // The second mark was selected last and sets the height: 1200.
    EXPECT_EQ(first->GetAnchor().y(), 1200);

    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(Qt::white);
    // The painter begins only after this copy, which therefore stays white for the comparison
    // below.
    const QImage empty = picture;
    QPainter painter(&picture);
    // Brings the mark to the middle of the small image, wherever it lies on the page.
    painter.translate(QPoint(200, 200) - first->GetAnchor());
    first->DrawSelectionFrame(painter, view);
    painter.end();
    EXPECT_NE(picture, empty) << "one sees what the next command takes";
    // Marks that have no visible frame cannot be grouped.
    EXPECT_FALSE(commands.execute(Cmd::Group));
}

TEST_F(FramesTest, MarksBecomeFramesAndFramesMarks)
{
    CImageGuideBox *frame = MarkedFrame();
    const CDrawObjList frames = frame->DissolveCombination();
    ASSERT_EQ(frames.size(), 3);
    // Three frames with three captions each. The original frame is one of the three, otherwise
    // there would be more objects.
    EXPECT_EQ(Objects().size(), 12); // each with its captions
    EXPECT_EQ(dynamic_cast<CImageGuideBox *>(frames[2])->GetAnchor(), QPoint(2600, 800));
    EXPECT_TRUE(frames[2]->IsLoaded());
    // The way back: one frame with three captions is left, and a fourth caption shows the quantity
    // of 3.
    frame->CombineFrames(frames);
    EXPECT_EQ(Objects().size(), 5); // with the quantity
    EXPECT_EQ(frame->GetQuantity(), 3);
}

TEST_F(FramesTest, WithControlAMarkBecomesAProductAndIsGivenBackByDroppingIt)
{
    CImageGuideBox *frame = MarkedFrame();
    const int before = int(Objects().size());
    Drag({2300, 800}, {2300, 1500}, Qt::ControlModifier);
    auto *own = dynamic_cast<CImageGuideBox *>(view.GetSingleSelection());
    ASSERT_TRUE(own && own != frame);
    EXPECT_EQ(own->GetMarkCount(), 1);
    EXPECT_NEAR(own->GetAnchor().y(), 1500, 4);
    // With Control the mark is copied, not taken away: the frame keeps its three marks, and mark 1
    // stays at (2300, 800).
    EXPECT_EQ(frame->GetMarkCount(), 3);
    EXPECT_EQ(frame->GetMarkPosition(1), QPoint(2300, 800));
    // Moves the picture but not its mark, which the next drag takes at (2300, 1500).
    own->MoveTo(own->GetPositionRef().translated(0, 1200));

    view.ClearSelection();
    // Ends on the picture of the first product, which thereby receives the mark as its fourth.
    Drag({2300, 1500}, frame->GetPositionRef().center());
    EXPECT_EQ(Objects().size(), before); // the product without marks went with its captions
    ASSERT_EQ(frame->GetMarkCount(), 4);
    EXPECT_NEAR(frame->GetMarkPosition(3).y(), 1500, 4); // the mark lies where it was
    EXPECT_EQ(view.GetSingleSelection(), frame);
}

TEST_F(FramesTest, SumsOnThePageFollowItsProducts)
{
    // Two kinds of sums fill the two numbers of the text: first the pieces, then the price with
    // tax. The words around them stay.
    const quint16 id =
        AddSum(*view.GetDocument(), u"合計 1点　¥1"_s, CDrawEdit::SumOfPieces | CDrawEdit::SumWithTax)->GetId();
    const auto text = [&] { return view.GetDocument()->FindObject(id)->GetText(); };
    Drop({1000, 1000}, u"椅子"_s);
    EXPECT_EQ(text(), u"合計 1点　¥38,500"_s);
    Drop({2500, 1000}, u"机"_s);
    EXPECT_EQ(text(), u"合計 2点　¥77,000"_s);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(text(), u"合計 1点　¥38,500"_s);

    // Also on pages that nobody looks at.
    CDrawDoc &other = *board.InsertPage(board.GetPageCount(), u"見積"_s);
    const CDrawObj *far = AddSum(other, u"0"_s, CDrawEdit::SumWithTax | CDrawEdit::OfWholeBoard);
    Drop({2500, 1000}, u"机"_s);
    // Two products on the first page, 2 x 38,500, counted by a text on another page.
    EXPECT_EQ(far->GetText(), u"77,000"_s);

    // Behind all pages, a sum tells about all of them.
    const CDrawObj *everywhere = AddSum(*board.GetMasterPage(0), u"0"_s, CDrawEdit::SumWithTax);
    Drop({1000, 1800}, u"棚"_s);
    // Three products by now. This text lacks the flag for the whole board and still counts all
    // pages, because it stands on a master page.
    EXPECT_EQ(everywhere->GetText(), u"115,500"_s);
}

TEST_F(FramesTest, ATypedPriceCountsInAllSums)
{
    // Set here because the expected sums are worked out with 10 percent.
    view.GetBoard().DefaultAttributes().taxRate = 10;
    const quint16 sums = AddSum(*view.GetDocument(), u"1 / 1 / 1"_s,
                                CDrawEdit::SumWithoutTax | CDrawEdit::SumOfTax | CDrawEdit::SumWithTax)
                             ->GetId();
    const quint16 id = Drop({1000, 1000}, u"椅子"_s)->GetId();
    const auto frame = [&] { return FrameOf(id); };
    CImageGuideInfo info = frame()->GetGuideInfo();
    // 35000 without tax and 3500 of tax make the 38500 of the dropped record, so both prices agree
    // at the start.
    info.SetValue(ProductKey::NetPrice, u"35000"_s);
    frame()->SetProduct(info);
    frame()->SetDisplayMask(0x104); // both prices
    view.Select(frame()->GetCaption(CaptionLine::Price));
    frame()->GetCaption(CaptionLine::Price)->StartInPlaceEdit(&view);
    frame()->GetCaption(CaptionLine::Price)->SelectAll();
    Key(Qt::Key_Backspace);
    view.EndEditing();
    EXPECT_EQ(view.GetDocument()->FindObject(sums)->GetText(), u"0 / 0 / 0"_s) << "emptied";
    // The second price is shown by a caption of its own. When the first is emptied it must go too,
    // or the page would show a price that the sums leave out.
    for (const CDrawObj *object : Objects())
        EXPECT_FALSE(object->HasOwner() && object->GetText().contains(u'¥')) << "a price that does not count";
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(view.GetDocument()->FindObject(sums)->GetText(), u"35,000 / 3,500 / 38,500"_s);
    // The typed price is taken with tax: 1,980 / 1.1 is 1,800 and leaves 180 of tax. Text without
    // a number counts as 0, and a currency sign does no harm.
    for (const auto &[typed, expected] : {std::pair{u"1,980"_s, u"1,800 / 180 / 1,980"_s},
                                          {u"オープン価格"_s, u"0 / 0 / 0"_s},
                                          {u"¥2,200"_s, u"2,000 / 200 / 2,200"_s}}) {
        Retype(*frame()->GetCaption(CaptionLine::Price), typed);
        view.EndEditing();
        EXPECT_EQ(view.GetDocument()->FindObject(sums)->GetText(), expected);
    }
    // Takes back the last of the three entries, so the price in words holds again and the sums are
    // 0.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(view.GetDocument()->FindObject(sums)->GetText(), u"0 / 0 / 0"_s);
}

TEST_F(FramesTest, ATypedTotalOfSeveralPiecesStands)
{
    const quint16 sums = AddSum(*view.GetDocument(), u"1"_s, CDrawEdit::SumWithTax)->GetId();
    // Three marks make three pieces, so without typing the price would be 3 x 38,500 = 115,500.
    const quint16 id = MarkedFrame()->GetId();
    const auto frame = [&] { return FrameOf(id); };
    CImageGuideInfo info = frame()->GetGuideInfo();
    info.SetValue(ProductKey::NetPrice, u"35000"_s);
    frame()->SetProduct(info);
    CDrawEdit *price = frame()->GetCaption(CaptionLine::Price);
    // Remembered before the text gets shorter: the price is set to the right, and its right edge
    // has to stay where it is.
    const int right = price->GetPositionRef().right;
    Retype(*price, u"10000"_s);
    Key(Qt::Key_Escape);
    EXPECT_EQ(frame()->GetCaption(CaptionLine::Price)->GetText(), u"¥10,000"_s);
    EXPECT_NEAR(frame()->GetCaption(CaptionLine::Price)->GetPositionRef().right, right, 5);
    EXPECT_EQ(view.GetDocument()->FindObject(sums)->GetText(), u"10,000"_s);
    const ProductRow row = GetProductRow(*frame());
    // The typed 10,000 is the total for all three pieces. Without tax it is 10,000 / 1.1, rounded
    // to 9,091, and one piece comes to 3,333.
    EXPECT_EQ(row.PriceOf(row.quantity), u"10,000"_s);
    EXPECT_EQ(row.NetPriceOf(row.quantity), u"9,091"_s);
    EXPECT_EQ(row.PriceOf(1), u"3,333"_s);
    // Renewing the texts must not work the total out again from the price of one piece.
    frame()->UpdateEquipTexts();
    EXPECT_EQ(frame()->GetPriceText(), u"¥10,000"_s);
}

TEST_F(FramesTest, ATypedQuantityCounts)
{
    const quint16 id = Drop({1000, 1000}, u"椅子"_s)->GetId();
    const auto frame = [&] { return FrameOf(id); };
    frame()->SetQuantity(4);
    EXPECT_EQ(GetProductRow(*frame()).Amount(), 154000);
    // The cases build on each other: the last text has no number in it, so the quantity of 2 from
    // the case before stays and the caption shows it again.
    for (const auto &[typed, pieces] : {std::pair{u"5"_s, 5}, {u"× 2"_s, 2}, {u"たくさん"_s, 2}}) {
        Retype(*frame()->GetCaption(CaptionLine::Other), typed);
        Key(Qt::Key_Escape);
        EXPECT_EQ(frame()->GetQuantity(), pieces);
        EXPECT_EQ(frame()->GetCaption(CaptionLine::Other)->GetText(), u"× %1"_s.arg(pieces));
    }
    // 2 x 38,500, with the quantity that was accepted last.
    EXPECT_EQ(frame()->GetPriceText(), u"¥77,000"_s);
}

TEST_F(FramesTest, ATableFollowsTheProductsAndMakesRoomForThem)
{
    CDrawDoc &page = *view.GetDocument();
    auto made = MakeEmptyEstimate(&page, {100, 1500});
    // Read before the table is handed to the page, as the distances of the objects below are
    // reckoned from here.
    const int bottom = made->GetPositionRef().bottom;
    const quint16 table = page.Add(std::move(made))->GetId();
    const quint16 below = Put<CDrawRect>({100, bottom + 50, 300, bottom + 90}, ObjectKind::Rectangle)->GetId();
    // This text begins 30 above the lower edge of the table. When the table grows, that overlap
    // has to remain, just as the gap of 50 remains for the rectangle.
    const quint16 close = Put<CDrawEdit>({400, bottom - 30, 700, bottom + 40})->GetId();
    Put<CTextGuideBox>({100, 100, 300, 200});
    Put<CImageGuideBox>({400, 100, 600, 200}); // a picture that is no product
    Drop({1000, 700}, u"椅子"_s);
    const auto &now = static_cast<const CDrawGrid &>(*page.FindObject(table));
    EXPECT_EQ(now.GetItemText(1, 5), u"¥38,500"_s);
    // The heading and one product. The text frame and the picture without product data do not get
    // a row.
    EXPECT_EQ(now.GetGridData().rows, 2);
    EXPECT_GT(now.GetPositionRef().bottom, bottom);
    EXPECT_EQ(page.FindObject(below)->GetPositionRef().top - now.GetPositionRef().bottom, 50);
    EXPECT_EQ(now.GetPositionRef().bottom - page.FindObject(close)->GetPositionRef().top, 30) << "the edge of a note";
    const std::vector<CDropInfo> more = Products(99, {{u"品番"_s, u"#"_s}, {u"価格"_s, u"38500"_s}});
    const int pages = board.GetPageCount();
    InsertProducts(view, more, {1000, 700});
    EXPECT_LE(page.FindObject(below)->GetPositionRef().bottom, page.GetExtent().height()) << "what follows is printed";
    // Counts rows without the heading, here and on each further page.
    int rows = now.GetGridData().rows - 1;
    for (int i = board.GetPageIndex(&page) + 1; i < board.GetPageCount(); ++i) {
        const auto &part = dynamic_cast<const CDrawGrid &>(*board.GetPage(i)->GetObjects().first());
        // The chair fills the first row, and the others are numbered from 0. If 20 rows are done,
        // they were the chair and 0 to 18, so the next page begins with 19.
        EXPECT_EQ(part.GetItemText(1, 1), QString::number(rows - 1)) << "goes on where the page before ended";
        EXPECT_LE(part.GetPositionRef().bottom, page.GetExtent().height());
        rows += part.GetGridData().rows - 1;
    }
    EXPECT_GT(board.GetPageCount(), pages);
    // The chair and the 99 products that came after it.
    EXPECT_EQ(rows, 100);
    // Undo removes the page that is being shown, so the view has to return to the page of the
    // change.
    view.SetPage(board.GetPage(board.GetPageCount() - 1));
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(board.GetPageCount(), pages);
    EXPECT_EQ(view.GetDocument(), &page);
}

TEST_F(FramesTest, WhatATableOfProductsPushesDownKeepsItsCaptions)
{
    CDrawDoc &page = *view.GetDocument();
    const CImageGuideBox *frame = Drop({1000, 1500}, u"椅子"_s);
    const QPoint caption = frame->GetCaption(CaptionLine::Price)->GetPositionRef().topLeft(),
                 before = frame->GetPositionRef().topLeft();
    auto table = MakeEmptyEstimate(&page, {100, 100});
    // Puts the lower edge of the table 50 above the frame, so that one more row already pushes the
    // frame down.
    table->Offset(0, before.y() - 50 - table->GetPositionRef().bottom);
    page.Add(std::move(table));
    RenewFields(page);
    const QPoint by = frame->GetPositionRef().topLeft() - before;
    EXPECT_GT(by.y(), 0);
    // The caption must move exactly as far as its frame, neither staying behind nor moving twice.
    EXPECT_EQ(frame->GetCaption(CaptionLine::Price)->GetPositionRef().topLeft(), caption + by);
}

TEST_F(FramesTest, StampsAtTheFootOfAnEstimateStayThereAndLeaveRoomForItsRows)
{
    CDrawDoc &page = *view.GetDocument();
    page.SetPaper({210, 297}, page.GetBackInfo().orientation);
    auto made = MakeEmptyEstimate(&page, {100, 1000});
    const int bottom = made->GetPositionRef().bottom;
    const quint16 table = page.Add(std::move(made))->GetId();
    // The page is 2970 high, so the stamp ends 100 above its lower edge.
    const Rect foot(1500, 2670, 1700, 2870);
    const quint16 sums = Put<CDrawRect>({100, bottom + 50, 300, bottom + 350}, ObjectKind::Rectangle)->GetId(),
                  stamp = Put<CDrawRect>(foot, ObjectKind::Rectangle)->GetId();
    CDrawDoc *products = board.AddPage(u"商品"_s);
    const int pages = board.GetPageCount();
    view.SetPage(products);
    // Lets the table grow on its page, shrink, run over to further pages and shrink again. After a
    // 0 the page has to be as it was with no products at all.
    for (const int count : {8, 0, 99, 0}) {
        const std::vector<CDropInfo> dropped = Products(count, {{u"品番"_s, u"#"_s}});
        if (count) {
            InsertProducts(view, dropped, {1000, 700});
        } else {
            EXPECT_TRUE(commands.execute(Cmd::SelectAll));
            EXPECT_TRUE(commands.execute(Cmd::Delete));
        }
        const auto &now = static_cast<const CDrawGrid &>(*page.FindObject(table));
        const Rect next = page.FindObject(sums)->GetPositionRef();
        EXPECT_EQ(board.GetPageCount() > pages, count == 99);
        // With 8 products there must be at least 9 rows, heading included. With 99 the first page
        // has to hold at least 15 products before the list goes on elsewhere.
        EXPECT_GT(now.GetGridData().rows, std::min(count, 15));
        EXPECT_EQ(next.top - now.GetPositionRef().bottom, 50);
        // The box under the table is pushed down by the rows but must stop above the stamp, which
        // itself does not move.
        EXPECT_LT(next.bottom, foot.top);
        EXPECT_EQ(page.FindObject(stamp)->GetPositionRef(), foot);
    }
}

TEST_F(FramesTest, ATableOfProductsMakesRoomInGroups)
{
    CDrawDoc &page = *view.GetDocument();
    auto made = MakeEmptyEstimate(&page, {100, 100});
    const int bottom = made->GetPositionRef().bottom;
    const quint16 table = page.Add(std::move(made))->GetId();
    const quint16 below = Put<CDrawRect>({100, bottom + 50, 300, bottom + 90}, ObjectKind::Rectangle)->GetId();
    // A third object, so that two are left to be grouped when the table stays out of the group.
    Put<CDrawRect>({100, 20, 300, 60}, ObjectKind::Rectangle);
    CDrawDoc *products = board.AddPage(u"商品"_s);
    for (const bool withTable : {true, false}) {
        view.SetPage(&page);
        CDrawObjList members = page.GetObjects();
        if (!withTable)
            members.removeOne(page.FindObject(table));
        const quint16 group = Group(members)->GetId();
        // The distance from the lower edge of the group to that of its lowest member. It stays the
        // same if the group grows along with what is pushed down inside it.
        const auto margin = [&] {
            return page.FindObject(group)->GetPositionRef().bottom - page.FindObject(below)->GetPositionRef().bottom;
        };
        const int before = margin();
        view.SetPage(products);
        Drop({1000, 1500}, u"椅子"_s);
        const int end = page.FindObject(table)->GetPositionRef().bottom;
        EXPECT_GT(end, bottom);
        EXPECT_EQ(page.FindObject(below)->GetPositionRef().top - end, 50) << withTable;
        EXPECT_EQ(margin(), before);
        // One step for the drop and one for the group, so that the second round starts with loose
        // objects again.
        EXPECT_TRUE(commands.execute(undo));
        EXPECT_TRUE(commands.execute(undo));
    }
}

TEST_F(FramesTest, AnEstimateLosesItsFurtherPagesWithTheProducts)
{
    CDrawDoc &estimate = *view.GetDocument();
    AddEstimate(estimate);
    CDrawDoc *products = board.AddPage(u"2ページ"_s);
    const int pages = board.GetPageCount();
    // The 99 products do not fit on one page of the estimate, so further pages come in before the
    // page of products and its number goes up.
    DropManyOn(products);
    ASSERT_GT(board.GetPageCount(), pages);
    // Worked out anew at each call. The page was named after its number, and that name has to keep
    // up when pages before it come and go.
    const auto number = [&] { return u"%1ページ"_s.arg(board.GetPageNumber(board.GetPageIndex(products))); };
    EXPECT_EQ(products->GetName(), number());
    const int all = board.GetPageCount(), first = board.GetPageIndex(&estimate);
    const CDrawDoc *third = board.GetPage(first + 2);
    {
        Transaction change(view, UndoScope::Board);
        // Puts the second page in front of the first. The number of pages and the third page must
        // stay as they are.
        board.MovePage(board.GetPage(first + 1), first);
        change.commit();
    }
    EXPECT_EQ(board.GetPageCount(), all) << "a further page in front of the list";
    EXPECT_EQ(board.GetPage(first + 2), third) << "somebody may have written on it";
    {
        Transaction change(view, UndoScope::Board);
        board.DeletePage(&estimate);
        // After the move above, this index holds a further page of the estimate. It is being shown
        // when it disappears with its first page, so the view must find another one.
        view.SetPage(board.GetPage(first)); // as the command does
        change.commit();
    }
    EXPECT_EQ(board.GetPageCount(), pages - 1) << "it goes with its first page";
    EXPECT_EQ(view.GetDocument(), products);
    EXPECT_EQ(products->GetName(), number());
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(board.GetPageCount(), all);
    {
        Transaction change(view, UndoScope::Board);
        // Half the height: 148 mm are 1480 units, and the table has to break earlier.
        estimate.SetPaper({210, 148}, estimate.GetBackInfo().orientation);
        change.commit();
    }
    EXPECT_LE(estimate.GetObjects().first()->GetPositionRef().bottom, 1480) << "the list fits other paper";
    const int whole = board.GetPageCount();
    CDrawDoc *second = board.GetPage(first + 1);
    // A text beside the rows. Without products the page would otherwise be dropped; with this text
    // it must be there again after undo.
    AddTo<CDrawEdit>(*second, {100, 50, 900, 100}); // keeps its page
    view.SetPage(&estimate);
    view.Select(estimate.GetObjects().first());
    EXPECT_TRUE(commands.execute(Cmd::Delete)); // by mistake
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(board.GetPageCount(), whole);
    // Takes the text away again, so that nothing keeps the second page when the products go.
    second->GetObjects().last()->Delete();
    view.SetPage(products);
    Transaction change(view, UndoScope::Board);
    board.DeletePage(products);
    view.SetPage(board.GetPage(board.GetPageCount() - 1)); // the last one of the estimate
    change.commit();
    EXPECT_EQ(board.GetPageCount(), pages - 1);
    // The last page of the estimate was being shown and is gone, so the view falls back to the
    // page that is left of it.
    EXPECT_EQ(view.GetDocument(), &estimate);
}

TEST_F(FramesTest, UndoBringsBackWhatStandsBesideTheRowsOfAnEstimate)
{
    CDrawDoc &estimate = *view.GetDocument();
    AddEstimate(estimate);
    CDrawDoc *products = board.AddPage(u"商品"_s);
    DropManyOn(products);
    const Rect place(500, 1500, 900, 1600);
    // Stands where rows of the full table may lie. Removing the products shrinks the table and
    // undo enlarges it, and neither may leave the text in another place.
    const quint16 note = AddTo<CDrawEdit>(estimate, place)->GetId();
    EXPECT_TRUE(commands.execute(Cmd::SelectAll));
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    for (const int command : {undo, redo, undo}) {
        EXPECT_TRUE(commands.execute(command));
        EXPECT_EQ(estimate.FindObject(note)->GetPositionRef(), place);
        // The estimate changes in these steps as well, but the user stays on the page on which the
        // products were deleted.
        EXPECT_EQ(view.GetDocument(), products);
    }
}

TEST_F(FramesTest, TheRowsOfAnEstimateComeBackToTheFurtherPageOnWhichSomebodyWrote)
{
    CDrawDoc &estimate = *view.GetDocument();
    AddEstimate(estimate);
    CDrawDoc *products = board.AddPage(u"商品"_s);
    DropManyOn(products);
    const int pages = board.GetPageCount();
    CDrawDoc *second = board.GetPage(board.GetPageIndex(&estimate) + 1);
    const CDrawObj *heading = AddTo<CDrawEdit>(*second, {100, 50, 900, 100});
    for (const bool isHeadingInTheWay : {false, true}) {
        EXPECT_TRUE(commands.execute(Cmd::SelectAll));
        EXPECT_TRUE(commands.execute(Cmd::Delete));
        // The part of the table is gone from this page and the heading alone keeps it.
        EXPECT_EQ(second->GetObjects(), CDrawObjList{const_cast<CDrawObj *>(heading)});
        // From the height of 50 to 200, into the space that the rows would need.
        if (isHeadingInTheWay)
            second->GetObjects().first()->Offset(0, 150);
        DropManyOn(products);
        EXPECT_EQ(second->GetObjects().size(), isHeadingInTheWay ? 1 : 2);
        // With the heading in the way the page is passed over and one page more is needed; the
        // bool counts as 1 in the sum.
        EXPECT_EQ(board.GetPageCount(), pages + isHeadingInTheWay);
    }
}

TEST_F(FramesTest, AnEstimateShowsAllOfItsRowsAndPricesWhoeverPullsOrEnlargesIt)
{
    CDrawDoc &estimate = *view.GetDocument();
    auto made = std::make_unique<CTotalTable>(Rect(100, 100, 110, 110), &estimate);
    // Narrow columns for a price of seven digits, so that a larger font could break it into two
    // lines.
    for (const int column : {3, 4, 5})
        made->SetColumnWidth(column, 300);
    made->FollowProducts();
    auto &table = static_cast<CTotalTable &>(*estimate.Add(std::move(made)));
    view.SetPage(board.AddPage(u"商品"_s));
    const std::vector<CDropInfo> dropped = Products(99, {{u"品番"_s, u"#"_s}, {u"価格"_s, u"1280000"_s}});
    InsertProducts(view, dropped, {1000, 700});
    view.SetPage(&estimate);
    view.Select(&table);
    const Rect all = table.GetPositionRef();
    for (const QPoint by : {QPoint(0, -900), QPoint(-900, 0)}) {
        // Takes the middle of the lower edge for the upward drag and the middle of the right edge
        // for the one to the left. Both would make the table smaller than its contents.
        const QPoint from(by.x() ? all.right : all.center().x(), by.y() ? all.bottom : all.center().y());
        Drag(from, from + by);
        EXPECT_EQ(table.GetPositionRef(), all);
    }

    // A line of 14 points is about 49 tenths of a millimetre high. A row that reaches 98 has
    // therefore room for two lines.
    constexpr int points = 14, twoLines = 98;
    {
        Transaction change(view);
        PROPINFO larger;
        larger.pointSize = points;
        table.ApplyTextFormat(larger, &view);
        change.commit();
    }
    // The format was applied to the first part alone; this is its continuation on the following
    // page.
    const auto &next = dynamic_cast<const CDrawGrid &>(
        *board.GetPage(board.GetPageIndex(&estimate) + 1)->GetObjects().first());
    EXPECT_EQ(next.GetLogFont(), table.GetLogFont()) << "it is one list";
    for (const CDrawGrid *part : {static_cast<const CDrawGrid *>(&table), &next})
        EXPECT_LT(part->GetRowHeight(1), twoLines) << "a price is broken";
}

TEST_F(FramesTest, AnEstimateGoesOnBehindTheLastNumberOfAPart)
{
    struct LastPart : CTotalTable
    {
        explicit LastPart(CDrawDoc *page) : CTotalTable(Rect(100, 100, 110, 110), page)
        {
            // Stores the table's own data, exchanges one value and loads it again. This gives the
            // table 255, the highest value that fits into a quint8, without needing hundreds of
            // pages.
            CSerializeDataList stored;
            StoreExtraData(stored);
            stored.SetValue<quint8>(StoredTag::ProductSums, 255);
            LoadExtraData(stored);
        }
    };
    CDrawDoc &estimate = *view.GetDocument();
    CDrawDoc *products = board.AddPage(u"商品"_s);
    DropManyOn(products);
    estimate.Add(std::make_unique<LastPart>(&estimate));
    RenewFields(estimate);
    const int pages = board.GetPageCount();
    // A second run with the same products must find the pages of the first one and add none.
    RenewFields(estimate);
    EXPECT_EQ(board.GetPageCount(), pages);
    int rows = 0;
    for (int i = board.GetPageIndex(&estimate); i < board.GetPageIndex(products); ++i)
        rows += dynamic_cast<const CDrawGrid &>(*board.GetPage(i)->GetObjects().first()).GetGridData().rows - 1;
    // All products are listed once over the pages, with one heading taken off for each part.
    EXPECT_EQ(rows, 99);
}

TEST_F(FramesTest, ProductsThatComeTogetherLeaveTheEdgeOfThePaperWhite)
{
    const std::vector<CDropInfo> products = Products(9, {{u"品名"_s, u"椅子"_s}, {u"価格"_s, u"38500"_s}});
    const Rect page({}, view.GetDocument()->GetExtent());
    // Two opposite corners of the paper, where a block of nine would reach beyond the edge. The
    // captions count too, and a margin of 50 units stays free on all sides.
    for (const QPoint at : {QPoint(0, 0), page.bottomRight()}) {
        InsertProducts(view, products, at);
        ASSERT_EQ(view.GetSelection().size(), 9);
        for (const CDrawObj *frame : view.GetSelection())
            EXPECT_TRUE(page.grown(-50).contains(static_cast<const CDrawPart *>(frame)->GetRectWithCaptions()));
    }
}

TEST_F(FramesTest, ProductsThatComeTogetherFindRoomBesideEachOtherAndAPicture)
{
    CDrawDoc &page = *view.GetDocument();
    page.SetPaper({297, 210}, 0);
    // The page is 2970 x 2100 and the rectangle 1600 x 1000, so there is room around it for a few
    // products but not for many.
    const Rect plan(700, 500, 2300, 1500);
    Put<CDrawRect>(plan, ObjectKind::Rectangle);
    for (const size_t count : {4, 40}) {
        const std::vector<CDropInfo> products = Products(count, {{u"品名"_s, u"椅子"_s}, {u"価格"_s, u"38500"_s}});
        InsertProducts(view, products, plan.center());
        QList<Rect> places;
        for (const CDrawObj *frame : view.GetSelection())
            places += static_cast<const CDrawPart *>(frame)->GetRectWithCaptions();
        ASSERT_EQ(places.size(), count);
        for (qsizetype i = 0; i < places.size(); ++i) {
            EXPECT_TRUE(Rect({}, page.GetExtent()).contains(places[i]));
            EXPECT_FALSE(count == 4 && places[i].intersects(plan)); // for 40 there is no other room
            // Compares each pair once. Products may not lie on one another in either case, even
            // where 40 of them have to cover the rectangle.
            for (qsizetype j = 0; j < i; ++j)
                EXPECT_FALSE(places[i].intersects(places[j])) << i << ' ' << j;
        }
        // Clears the page, so that the 40 do not have to avoid the first four.
        EXPECT_TRUE(commands.execute(undo));
    }
}

TEST_F(FramesTest, CopiesShowAMarkForEachPieceAndFollowACopiedPlan)
{
    CImageGuideBox *frame = MarkedFrame();
    // The cast to a reference throws if the object is no frame, so a wrong selection ends the test
    // and is not read as a frame.
    const auto marksOf = [](const CDrawObj *object) {
        const auto &box = dynamic_cast<const CImageGuideBox &>(*object);
        return QList<QPoint>{box.GetMarkPosition(0), box.GetMarkPosition(1), box.GetMarkPosition(2)};
    };
    const auto movedBy = [](QList<QPoint> marks, QPoint by) {
        for (QPoint &mark : marks)
            mark += by;
        return marks;
    };
    const QList<QPoint> marks = marksOf(frame);
    view.Select(frame);
    EXPECT_TRUE(commands.execute(Cmd::Copy));
    // Each further paste moves on by 50, so that copies do not cover each other: mark 0 goes from
    // (2000, 800) to (2050, 850) and then to (2100, 900).
    for (const int by : {50, 100}) {
        EXPECT_TRUE(commands.execute(Cmd::Paste));
        EXPECT_EQ(marksOf(view.GetSingleSelection()), movedBy(marks, {by, by}));
    }
    EXPECT_EQ(marksOf(frame), marks);

    CDrawDoc &page = *view.GetDocument();
    CDrawObj *plan = AddTo<CDrawImage>(page, {1800, 600, 2800, 1000});
    plan->SetId(page.NewObjectId());
    plan->SetSerialId(plan->GetId());
    // Ties the frame to the plan by the serial id that was given just above; with this link the
    // copy of the frame belongs to the copy of the plan.
    frame->SetLinkId(plan->GetSerialId());
    const CDrawObjList copies = InsertClones(page, CloneObjects({plan, frame}),
                                             {.samePage = true, .offset = {{0, 700}}});
    ASSERT_EQ(copies.size(), 1) << "what belongs to a copied plan is not selected beside it";
    ASSERT_EQ(copies.first()->GetBelongings().size(), 1);
    // The marks go along with the copied plan: from the height of 800 to 1500, with x unchanged.
    EXPECT_EQ(marksOf(copies.first()->GetBelongings().first()), movedBy(marks, {0, 700}));
}
