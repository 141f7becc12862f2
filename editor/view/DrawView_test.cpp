/*
 * Drives a view as a user would, with pointer, keys, input method events and commands, and checks
 * the objects, texts, files and pixels that result. The fixture brings view, board, tools and
 * commands along, and its helpers take points in board units. Many tests end with undo, since what
 * counts as one step is part of what they check. Some depend on the order of events: pending
 * paints are processed before a filter listens, and answers to dialogs are prepared before the
 * command that opens them.
 */
#include "common/Messages.h"
#include "editor/commands/Cmd.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/image/DrawImage.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/EditSession.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/ViewFixture.h"
#include "platform/WriteFile.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMessageBox>
#include <QPaintEvent>
#include <QTemporaryDir>
#include <QTimer>

TEST_F(DrawViewTest, DrawsWithOneUndoStepAndReturnsToSelecting)
{
    const CDrawObj *box = Draw(rectangle, {500, 500}, {700, 600});
    ASSERT_TRUE(box);
    EXPECT_NEAR(box->GetPositionRef().width(), 200, 4);
    EXPECT_NEAR(box->GetPositionRef().height(), 100, 4);
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty());
    // The tool is chosen but the pointer does not travel. If such a click left a step behind, the
    // redo below would have nothing to bring back.
    commands.execute(rectangle);
    Click({900, 900}); // draws nothing, and redo still works
    EXPECT_TRUE(Objects().isEmpty());
    EXPECT_TRUE(commands.execute(redo));
    EXPECT_EQ(Objects().size(), 1);

    // The pointer goes 300 across and 100 down; with Shift both sides must still come out equal.
    const CDrawObj *circle = Draw(ellipse, {1000, 1000}, {1300, 1100}, Qt::ShiftModifier);
    ASSERT_TRUE(circle);
    EXPECT_EQ(circle->GetPositionRef().width(), circle->GetPositionRef().height());
}

TEST_F(DrawViewTest, MovesCopiesAndSelectsWithThePointer)
{
    const quint16 id = Draw(rectangle, {500, 500}, {700, 600})->GetId();
    // Looked up by id at each call, so no pointer is kept across moves, copies and undo.
    const auto position = [&] { return view.GetDocument()->FindObject(id)->GetPositionRef(); };
    const Rect start = position();
    Drag({600, 550}, {900, 650});
    EXPECT_NEAR(position().left - start.left, 300, 4);
    EXPECT_NEAR(position().top - start.top, 100, 4);
    // The first drag has brought the box to 800 to 1000 by 600 to 700, so this press hits its
    // middle. The copy ends up 600 lower.
    Drag({900, 650}, {900, 1250}, Qt::ControlModifier); // the original stays, a copy lies below
    EXPECT_EQ(Objects().size(), 2);
    EXPECT_NEAR(position().top - start.top, 100, 4);
    Click({3000, 2500});
    EXPECT_TRUE(view.GetSelection().isEmpty());
    // Starts where the box was first drawn, which is free by now, and encloses both boxes.
    Drag({600, 400}, {1500, 1700});
    EXPECT_EQ(view.GetSelection().size(), 2);
    Click({900, 650}, Qt::ShiftModifier);
    EXPECT_EQ(view.GetSelection().size(), 1);
    // Three steps for drawing, moving and copying; clicks and the rubber band are not among them.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(DrawViewTest, LockedObjectsStayAndNeverMixWithOthers)
{
    Draw(rectangle, {500, 500}, {700, 600});
    EXPECT_TRUE(commands.execute(Cmd::Lock)); // lock
    const Rect start = Objects().first()->GetPositionRef();
    Drag({600, 550}, {900, 650});
    EXPECT_EQ(Objects().first()->GetPositionRef(), start);
    EXPECT_FALSE(commands.execute(Cmd::Delete)); // delete
    Draw(ellipse, {1000, 1000}, {1300, 1100});
    // The ellipse is selected after drawing. Adding the locked box with Shift is refused, so one
    // object remains selected.
    Click({600, 550}, Qt::ShiftModifier);
    EXPECT_EQ(view.GetSelection().size(), 1);
    // A plain click does select the locked box, otherwise it could never be unlocked by hand.
    // After that Delete works and leaves the ellipse.
    Click({600, 550});
    EXPECT_TRUE(commands.execute(Cmd::Unlock)); // unlock
    EXPECT_TRUE(commands.execute(Cmd::Delete));
    EXPECT_EQ(Objects().size(), 1);
}

TEST_F(DrawViewTest, AlignsToTheLastSelectedAndSpacesEvenly)
{
    QList<quint16> ids;
    // Corners on a diagonal, so lefts and tops both differ and each command has something to
    // change.
    for (const int x : {100, 200, 600})
        ids += Draw(rectangle, {x, x}, {x + 100, x + 50})->GetId();
    const auto object = [&](int i) { return view.GetDocument()->FindObject(ids[i]); };
    view.Select({object(0), object(1), object(2)});
    EXPECT_TRUE(commands.execute(Cmd::DistributeLeft)); // equal steps between left edges
    // Compared without dividing, so no half gets lost: with the outer ones at 100 and 600 the
    // middle one belongs at 350.
    EXPECT_EQ(object(1)->GetPositionRef().left * 2,
              object(0)->GetPositionRef().left + object(2)->GetPositionRef().left);
    EXPECT_TRUE(commands.execute(Cmd::AlignTop)); // tops
    EXPECT_EQ(object(0)->GetPositionRef().top, object(2)->GetPositionRef().top);
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_NE(object(0)->GetPositionRef().top, object(2)->GetPositionRef().top);
}

TEST_F(DrawViewTest, PastesBesideTheOldAndKeepsTheOrder)
{
    Draw(rectangle, {500, 500}, {700, 600});
    EXPECT_TRUE(commands.execute(Cmd::Copy));
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    EXPECT_TRUE(commands.execute(Cmd::Paste));
    ASSERT_EQ(Objects().size(), 3);
    // Each paste lies 50 further than the one before, so several copies do not hide each other.
    EXPECT_EQ(Objects()[1]->GetPositionRef().left, Objects()[0]->GetPositionRef().left + 50);
    EXPECT_EQ(Objects()[2]->GetPositionRef().left, Objects()[0]->GetPositionRef().left + 100);
    // The last one pasted is the selection that the command works on. The first object of the list
    // is the lowest.
    const CDrawObj *top = Objects()[2];
    EXPECT_TRUE(commands.execute(Cmd::SendToBack)); // to the back
    EXPECT_EQ(Objects().first(), top);
}

TEST_F(DrawViewTest, EscGivesUpTheToolAndThenTheSelection)
{
    Draw(rectangle, {500, 500}, {700, 600});
    tools.SetCurrent(Cmd::Polygon);
    // The first Cancel only gives up the tool and leaves the selection; it takes a second one to
    // clear that.
    EXPECT_TRUE(commands.execute(Cmd::Cancel));
    EXPECT_EQ(tools.CurrentId(), ToolId::Select);
    EXPECT_TRUE(view.GetSingleSelection());
    EXPECT_TRUE(commands.execute(Cmd::Cancel));
    EXPECT_FALSE(view.GetSingleSelection());
}

TEST_F(DrawViewTest, AClickOfTheHandWithCtrlIsOneStepIn)
{
    view.SetZoom(100);
    tools.SetCurrent(Cmd::Hand);
    Click({2000, 1500}, Qt::ControlModifier);
    EXPECT_EQ(view.GetZoom(), 200);
}

TEST_F(DrawViewTest, ZoomsByStepsAndKeepsThePointUnderThePointer)
{
    view.SetZoom(100);
    view.ZoomIn();
    EXPECT_EQ(view.GetZoom(), 200);
    view.SetZoom(100);
    view.ZoomOut();
    EXPECT_EQ(view.GetZoom(), 75);
    const QPointF client(300, 200), doc = view.ClientToDoc(client);
    view.ZoomStepAt(1, client);
    // ScrollBy goes by whole pixels and the distance adds both directions, so one pixel is allowed
    // for each.
    EXPECT_LE((view.ClientToDoc(client) - doc).manhattanLength(), 2 * view.UnitsPerPixel());
    view.SetZoom(1200);
    // The table of steps goes on to 1600, but at 1200 the view can go no further.
    EXPECT_FALSE(view.CanZoomIn());
}

TEST_F(DrawViewTest, TextIsTypedWhereItWillStand)
{
    constexpr int horizontal = Cmd::HorizontalText, vertical = Cmd::VerticalText;
    EXPECT_TRUE(commands.execute(vertical));
    Click({1000, 500});
    // The box exists as soon as one clicks, before anything is typed.
    ASSERT_EQ(Objects().size(), 1);
    EXPECT_TRUE(Objects().first()->IsEditing());
    Type(QStringLiteral("縦書き"));
    Click({300, 300}); // elsewhere: done
    EXPECT_FALSE(Objects().first()->IsEditing());
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("縦書き"));
    // Three letters below each other make a box that is higher than wide.
    EXPECT_GT(Objects().first()->GetPositionRef().height(), Objects().first()->GetPositionRef().width());

    Click(Objects().first()->GetPositionRef().center());
    EXPECT_FALSE(Objects().first()->IsEditing()) << "the first click selects";
    Click(Objects().first()->GetPositionRef().center());
    EXPECT_TRUE(Objects().first()->IsEditing()) << "the next one puts the caret";
    QInputMethodQueryEvent caret(Qt::ImCursorRectangle);
    QCoreApplication::sendEvent(&view, &caret);
    EXPECT_FALSE(caret.value(Qt::ImCursorRectangle).toRectF().isEmpty()) << "where the candidates appear";
    view.EndEditing();

    EXPECT_TRUE(commands.execute(horizontal));
    Click(Objects().first()->GetPositionRef().center());
    EXPECT_EQ(Objects().size(), 1) << "letters that are clicked are meant, not a box on top of them";
    EXPECT_TRUE(Objects().first()->IsEditing());
    view.EndEditing();
    // On empty ground the same tool makes a second box, which goes again when it is left without
    // text.
    EXPECT_TRUE(commands.execute(horizontal));
    Click({1000, 1500});
    EXPECT_EQ(Objects().size(), 2);
    Click({300, 300});
    EXPECT_EQ(Objects().size(), 1) << "nothing typed, nothing made";
    // One undo empties the page: neither opening the text again nor the box that was left empty
    // has added a step.
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty()) << "box and text are one step";
}

TEST_F(DrawViewTest, ADoubleClickPutsTheCaretWhereItIs)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    Type(QStringLiteral("床材"));
    Click({300, 300});
    const Rect box = Objects().first()->GetPositionRef();
    // Close to the front edge of the box, thus before the first letter. The new letter goes there
    // and replaces nothing, so the double click has not selected a word.
    const QPoint start(box.left + 30, box.center().y());
    DoubleClick(start);
    Key(0, {}, QStringLiteral("新"));
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("新床材"));
}

TEST_F(DrawViewTest, UndoWhileTypingTakesTheLastWord)
{
    // A dash stands for no object at all, to tell it from a box with an empty text.
    const auto text = [&] { return Objects().isEmpty() ? QStringLiteral("-") : Objects().first()->GetText(); };
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    Type(QStringLiteral("one two"));
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(text(), QStringLiteral("one "));
    Type(QStringLiteral("more"));
    EXPECT_EQ(text(), QStringLiteral("one more"));
    // Word by word back to the empty box and then to none. Redo below goes the same way forward.
    for (const QString &left : {QStringLiteral("one "), QString(), QStringLiteral("-")}) {
        EXPECT_TRUE(commands.execute(undo));
        EXPECT_EQ(text(), left);
    }
    for (const QString &back : {QString(), QStringLiteral("one "), QStringLiteral("one more")}) {
        EXPECT_TRUE(commands.execute(Cmd::Redo));
        EXPECT_EQ(text(), back);
    }
    // While typing, undo takes single words; once the text is left, they have become one step
    // together with the box.
    Click({300, 300}); // left: one step
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(Objects().isEmpty());
}

TEST_F(DrawViewTest, TextThatIsLeftWithEscapeIsOneStep)
{
    Draw(rectangle, {500, 500}, {1200, 900});
    for (const QString &word : {QStringLiteral("one "), QStringLiteral("two")})
        Type(word);
    Key(Qt::Key_Escape);
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("one two"));
    // Both words go in one step, but the rectangle stays, as it was drawn in a step of its own.
    EXPECT_TRUE(commands.execute(undo));
    ASSERT_EQ(Objects().size(), 1);
    EXPECT_EQ(Objects().first()->GetText(), QString());
}

// Files that texts are linked to follow what is typed and undone, unless somebody else has changed them meanwhile.
TEST_F(DrawViewTest, ALinkedFileHoldsWhatTheBoardShows)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.txt"));
    const auto content = [&] { return BytesOf(path); };
    ASSERT_TRUE(WriteFile(path, QByteArray("one")));
    InsertFiles(view, {path}, {500, 500});
    ASSERT_EQ(Objects().size(), 1);
    // Undo takes the last word, so "a " remains beside "one", which makes the five bytes checked
    // below.
    Type(QStringLiteral("a b"));
    EXPECT_TRUE(commands.execute(undo));
    view.EndEditing();
    const QByteArray typed = content();
    EXPECT_EQ(typed, Objects().first()->GetText().toUtf8());
    EXPECT_EQ(typed.size(), 5);
    // First undo back to "one", then redo to what was typed. File and object must agree after
    // both.
    for (const QByteArray &then : {QByteArray("one"), typed}) {
        EXPECT_TRUE(commands.execute(then == typed ? redo : undo));
        EXPECT_EQ(content(), then);
        EXPECT_EQ(Objects().first()->GetText().toUtf8(), then);
    }
    // Puts the file back while the object on the board keeps its text, so the undo further down
    // still has something to do.
    EXPECT_TRUE(board.Files().BringBackSaved());
    EXPECT_EQ(content(), "one") << "so it stays when nobody saves the board";
    ASSERT_TRUE(WriteFile(path, QByteArray("a colleague's")));
    QString told;
    // Prepared before the undo, which does not return while its message is open. The timer fires
    // within the message's own event loop, notes the text and closes it.
    QTimer::singleShot(0, &view, [&told] {
        auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        ASSERT_NE(box, nullptr);
        told = box->text();
        box->reject();
    });
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_TRUE(told.contains(path)) << qPrintable(told);
    // The file written by somebody else wins over the undo. The object goes back to its own text
    // and loses its link.
    EXPECT_EQ(content(), "a colleague's");
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("one"));
    EXPECT_FALSE(Objects().first()->IsLinked()) << "else the text is gone when the board is opened again";
}

TEST_F(DrawViewTest, UndoLeavesATextFileThatAnotherBoardWasSavedWith)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.txt"));
    ASSERT_TRUE(WriteFile(path, QByteArray("one")));
    InsertFiles(view, {path}, {500, 500});
    Type(QStringLiteral("b"));
    view.EndEditing();
    const QByteArray typed = BytesOf(path);
    // From here on the file has to stay as it is: undo changes the object alone and tells so once.
    board.Files().KeepForOthers(path);
    const MessageAnswers told;
    EXPECT_TRUE(commands.execute(undo));
    EXPECT_EQ(told.texts.size(), 1);
    EXPECT_EQ(BytesOf(path), typed);
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("one"));
}

TEST_F(DrawViewTest, TheStatusBarTellsWhatSmallerPaperCutsOff)
{
    CDrawDoc &page = *view.GetDocument();
    const QSize usual = page.GetBackInfo().paper;
    const int right = page.GetExtent().width();
    // The right edges lie at 400, 200 before the edge of the page, and 200 beyond it.
    for (const int x : {100, right - 500, right - 100})
        Put<CDrawRect>({x, 100, x + 300, 400}, ObjectKind::Rectangle);
    QStringList told;
    QObject::connect(&view, &CDrawView::statusText, [&](const QString &text) { told += text; });
    // Smaller paper first, then the usual one again. Only the first change tells something,
    // although the third box still reaches over the edge after the second.
    for (const int less : {60, 0}) {
        Transaction change(view);
        page.ChangeSettings([&](PageSettings &settings) { settings.back.paper = usual - QSize(less, 0); });
        change.commit();
    }
    EXPECT_EQ(told, QStringList(QStringLiteral("用紙からはみ出したものが 2 点あります。")));
}

TEST_F(DrawViewTest, TypingGoesOnAtTheCaretAfterACommandThatChangesNothing)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    Type(QStringLiteral("柱間"));
    // The caret now stands between the two letters. If the command had ended the typing or moved
    // the caret, the next letter would not land there.
    Key(Qt::Key_Left);
    EXPECT_TRUE(commands.execute(Cmd::SnapToGrid));
    Key(0, {}, QStringLiteral("の"));
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("柱の間"));
    EXPECT_TRUE(commands.execute(Cmd::Select));
    EXPECT_FALSE(Objects().first()->IsEditing());
}

TEST_F(DrawViewTest, SelectAllWhileTypingMeansTheText)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    Key(Qt::Key_B, {}, QStringLiteral("b"));
    EditSession bar(view);
    PROPINFO size;
    size.pointSize = 20;
    const double before = Objects().first()->GetFontSize();
    // A preview that is cancelled leaves the size as it was, and the typing goes on with the next
    // key.
    bar.Preview(size); // passed over in a list, not chosen
    bar.Cancel();
    Key(Qt::Key_C, {}, QStringLiteral("c"));
    // Selects the letters, not the objects. The selection lasts through preview and commit, so the
    // "d" typed at the end replaces "bc".
    Key(Qt::Key_A, Qt::ControlModifier, QStringLiteral("\x01"));
    EXPECT_EQ(Objects().first()->GetFontSize(), before);
    bar.Preview(size);
    size.pointSize = 36;
    bar.Commit(size);
    EXPECT_EQ(Objects().first()->GetFontSize(), 36);
    Key(Qt::Key_D, {}, QStringLiteral("d"));
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("d"));
}

TEST_F(DrawViewTest, TheShowStartsFromWithinAText)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    const auto isTyped = [&](Qt::Key pressed) {
        QKeyEvent key(QEvent::ShortcutOverride, pressed, {});
        // A new event counts as accepted, so without this the answer would be yes even if the view
        // did nothing. Accepting it claims the key for typing instead of a shortcut.
        key.ignore();
        QCoreApplication::sendEvent(&view, &key);
        return key.isAccepted();
    };
    EXPECT_FALSE(isTyped(Qt::Key_F5));
    EXPECT_TRUE(isTyped(Qt::Key_F7)) << "turns what is typed into katakana, and does not mirror the text";
    EXPECT_TRUE(isTyped(Qt::Key_B));
}

TEST_F(DrawViewTest, TabIsTypedIntoATextAlsoBesideOtherFields)
{
    // Gives Tab another field to go to. Without one, the test would pass even if the view let the
    // key move the focus.
    QLineEdit beside(&view);
    beside.show();
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_Tab, Qt::Key_B})
        Key(key, {}, key == Qt::Key_Tab ? QStringLiteral("\t") : QString(QChar(key)));
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("A\tB"));
}

// Collects what a widget is asked to paint. Events are passed on, so the widget still paints
// itself.
struct Painted : QObject
{
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Paint)
            region += static_cast<QPaintEvent *>(event)->region();
        return false;
    }
    QRegion region;
};

TEST_F(DrawViewTest, ADroppedObjectPaintsOnlyItsPlaceAnew)
{
    // With it on, EndDrag repaints the whole viewport and the last check below would fail.
    board.DefaultAttributes().draftDrawing = false; // it shows frames only
    Draw(rectangle, {500, 500}, {700, 600});
    Press({600, 550});
    Move({650, 600});
    Move({900, 650});
    // Paints still waiting from the drag must be done before the filter listens, or they would
    // count as part of the drop.
    QCoreApplication::processEvents();
    Painted painted;
    view.viewport()->installEventFilter(&painted);
    Release({900, 650});
    QCoreApplication::processEvents();
    EXPECT_TRUE(painted.region.contains(view.DocToClient({900, 650}).toPoint()));
    EXPECT_FALSE(painted.region.contains(view.DocToClient({2500, 2000}).toPoint()));
}

TEST_F(DrawViewTest, ACrowdThatIsDraggedFollowsThePointer)
{
    board.DefaultAttributes().draftDrawing = false; // it shows frames only
    for (int i = 0; i < 60; ++i)
        Put<CDrawRect>({{300 + i % 10 * 100, 300 + i / 10 * 100}, QSize(70, 40)});
    // A rubber band around all ten columns and six rows.
    Drag({200, 200}, {1500, 1500});
    ASSERT_EQ(view.GetSelection().size(), 60);
    const auto colourAt = [this](QPoint at) {
        return view.viewport()->grab().toImage().pixelColor(view.DocToClient(at).toPoint());
    };
    const QPoint start(335, 320); // in the first one
    const QColor filled = colourAt(start);
    Press(start);
    // Each way takes the grid off the point where the first box was, so the paper has to show
    // there.
    for (const QPoint way :
         {QPoint(70, 80), QPoint(1200, 1000), QPoint(2600, 1100)}) { // the last is far from the first
        Move(start + way);
        EXPECT_EQ(colourAt(start + way), filled) << way.x();
        // The same spot in the last box, which is nine columns and five rows further on.
        EXPECT_EQ(colourAt(start + way + QPoint(900, 500)), filled) << way.x();
        EXPECT_NE(colourAt(start), filled) << "the paper where it was";
    }
    Release(start);
}

TEST_F(DrawViewTest, TheRubberBandLeavesNoTrace)
{
    Painted painted;
    Press({500, 500});
    Move({2000, 1500});
    QCoreApplication::processEvents();
    view.viewport()->installEventFilter(&painted);
    Release({2000, 1500});
    QCoreApplication::processEvents();
    // The point is in the middle of the band, far from its edges, so the whole inside must be
    // painted again.
    EXPECT_TRUE(painted.region.contains(view.DocToClient({1200, 1000}).toPoint()));
}

TEST_F(DrawViewTest, APressOutsideClosesAnOpenGroup)
{
    Draw(rectangle, {500, 500}, {700, 600});
    Draw(rectangle, {1000, 500}, {1200, 600});
    Drag({300, 300}, {1500, 900});
    EXPECT_TRUE(commands.execute(Cmd::Group)); // groups them
    const CDrawObj *whole = view.GetSingleSelection();
    ASSERT_TRUE(whole);
    // The second point lies in the gap between the boxes, so a double click there has to open the
    // group as well.
    for (const QPoint at : {QPoint(600, 550), QPoint(850, 550)}) { // also between the members
        DoubleClick(at);
        Click({600, 550});
        ASSERT_TRUE(view.GetSingleSelection());
        EXPECT_NE(view.GetSingleSelection(), whole) << "open: a press takes a member";
        Click({1100, 550});
        EXPECT_NE(view.GetSingleSelection(), whole) << "another member";
        // Closes the group, which the next round needs, since it starts with a double click on a
        // closed one.
        Click({3000, 2500});
        Click({600, 550});
        EXPECT_EQ(view.GetSingleSelection(), whole);
    }
}

TEST_F(DrawViewTest, ANewTextLiesWhereOneClicksAndWhollyOnThePage)
{
    // Clears the snap settings, so that the text can lie exactly where the click was.
    Snap() = {};
    const QSize page = view.GetDocument()->GetExtent();
    const auto click = [&](QPoint at) {
        EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
        Click(at);
        // An empty place stands for no text made, which the check on the footer would show.
        return view.GetSingleSelection() ? view.GetSingleSelection()->GetPositionRef() : Rect();
    };
    const QPoint wanted(1037, 1052);
    const Rect free = click(wanted);
    EXPECT_LE((free.topLeft() - wanted).manhattanLength(), 2 * view.UnitsPerPixel() + 1);
    // A click 30 and 40 units before the corner leaves no room for a box, so it is moved back
    // until its edges meet those of the page.
    const Rect footer = click({page.width() - 30, page.height() - 40});
    EXPECT_FALSE(footer.isEmpty());
    EXPECT_EQ(QPoint(footer.right, footer.bottom), QPoint(page.width(), page.height()));
}

TEST_F(DrawViewTest, TextsShowInEveryCornerOfAViewBesideBars)
{
    auto *text = new CDrawEdit;
    text->SetPosition({3700, 2700, 4150, 2900});
    text->SetText(QStringLiteral("■■■"));
    // The page takes ownership; the plain pointer stays usable as long as the object is on it.
    view.GetDocument()->Add(std::unique_ptr<CDrawObj>(text));

    QWidget window;
    window.resize(1500, 1100);
    view.setParent(&window);
    // Away from the window's corner, as if bars lay above and to the left. A mistake with this
    // offset would cut off a text near the lower right corner of the page.
    view.move(200, 250);
    view.show();
    window.show();
    QCoreApplication::processEvents();
    const QRect place = view.Transform().matrix().mapRect(text->GetPositionRef().toRectF()).toRect();
    const QPoint at = view.viewport()->mapTo(&window, place.topLeft());
    const QImage picture = // what is on the screen: grab() would leave out the offset
        window.screen()->grabWindow(window.winId(), at.x(), at.y(), place.width(), place.height()).toImage();
    int dark = 0;
    // Counts dark pixels rather than comparing pictures, so fonts may differ as long as the filled
    // squares can be seen.
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            dark += qGray(picture.pixel(x, y)) < 100;
    EXPECT_GT(dark, 20);
    // A window deletes its children, but the view belongs to the fixture and has to be taken out
    // before the window goes.
    view.setParent(nullptr);
}

TEST_F(DrawViewTest, NothingThatTheToolsHoldOutlivesACommand)
{
    constexpr int polyline = Cmd::Polyline, polygon = Cmd::Polygon, erase = Cmd::Delete;
    Draw(rectangle, {500, 500}, {900, 800});
    Press({700, 650});
    Move({800, 700});
    EXPECT_TRUE(commands.execute(erase)); // by its key, with the button still down
    EXPECT_TRUE(Objects().isEmpty());
    // The tool was in the middle of a drag whose object is gone. Further moves and the release
    // must neither bring it back nor touch it.
    Move({900, 900});
    Release({900, 900});
    EXPECT_TRUE(Objects().isEmpty());

    EXPECT_TRUE(commands.execute(polyline));
    Click({500, 500});
    Click({700, 500});
    EXPECT_TRUE(commands.execute(polygon)); // another tool: the line is given up
    EXPECT_FALSE(view.GetUnderConstruction());
    Draw(ellipse, {500, 500}, {900, 800});
    EXPECT_TRUE(commands.execute(polyline));
    Move({300, 300});
    Click({500, 500});
    // The line begun above has one point when the page changes, and a later move must not go on
    // with it.
    view.SetPage(board.GetPage(0)); // another page
    Move({600, 600});
    EXPECT_FALSE(view.GetUnderConstruction());
}

TEST_F(DrawViewTest, InputMethodsComposeWhereTheTextWillStand)
{
    EXPECT_TRUE(commands.execute(Cmd::HorizontalText));
    Click({1000, 500});
    const auto compose = [&](const QString &preedit, const QString &commit = {}) {
        QInputMethodEvent event(preedit, {});
        event.setCommitString(commit);
        QCoreApplication::sendEvent(&view, &event);
        EXPECT_TRUE(event.isAccepted());
    };
    const auto caret = [&] {
        QInputMethodQueryEvent place(Qt::ImCursorRectangle);
        QCoreApplication::sendEvent(&view, &place);
        return place.value(Qt::ImCursorRectangle).toRectF();
    };
    EXPECT_FALSE(caret().isEmpty()) << "else the candidates appear anywhere";
    // Each composed text replaces the one before and is not part of the result; only the committed
    // string stays, once.
    compose(QStringLiteral("けんちく"));
    compose(QStringLiteral("建築"));
    compose({}, QStringLiteral("建築"));
    EXPECT_EQ(Objects().first()->GetText(), QStringLiteral("建築"));
    Click({300, 300});

    const CDrawObj *box = Draw(rectangle, {1500, 1000}, {2200, 1500});
    QInputMethodQueryEvent ready(Qt::ImEnabled);
    QCoreApplication::sendEvent(&view, &ready);
    EXPECT_TRUE(ready.value(Qt::ImEnabled).toBool()) << "a selected shape takes what is composed";
    compose(QStringLiteral("だいどころ"));
    compose({}, QStringLiteral("台所"));
    EXPECT_EQ(box->GetText(), QStringLiteral("台所"));

    view.Select(Put<CDrawImage>({100, 100, 300, 300}));
    // The same query is sent again and still holds the yes from before, so the view must really
    // answer no.
    QCoreApplication::sendEvent(&view, &ready);
    EXPECT_FALSE(ready.value(Qt::ImEnabled).toBool()) << "its letters are for commands";
}

TEST_F(DrawViewTest, MenusBelongToWhatIsUnderThePointer)
{
    int menu = -1;
    QObject::connect(&view, &CDrawView::contextMenuWanted, [&](int index) { menu = index; });
    const auto rightClick = [&](QPoint at) {
        Send(QEvent::MouseButtonPress, at, Qt::RightButton, {});
        Send(QEvent::MouseButtonRelease, at, Qt::RightButton, {});
    };
    const CDrawObj *box = Draw(rectangle, {500, 500}, {700, 600});
    view.ClearSelection();
    // Nothing is selected, so the press selects the box first and the menu is chosen for it.
    rightClick({600, 550});
    EXPECT_EQ(menu, 0);
    EXPECT_EQ(view.GetSingleSelection(), box);
    rightClick({2000, 2000});
    EXPECT_EQ(menu, 14);
    Draw(rectangle, {800, 500}, {1000, 600});
    EXPECT_TRUE(commands.execute(Cmd::SelectAll)); // all
    // On one of two selected objects the press keeps both, and the menu is the one for the whole
    // selection.
    rightClick({600, 550});
    EXPECT_EQ(menu, 11);
    EXPECT_EQ(view.GetSelection().size(), 2);
    // Reset, so the 11 below cannot be left over from the mouse. The menu key gives no useful
    // position, and the selection decides.
    menu = -1;
    QContextMenuEvent key(QContextMenuEvent::Keyboard, QPoint(), QPoint());
    QCoreApplication::sendEvent(&view, &key);
    EXPECT_EQ(menu, 11);
}

TEST_F(DrawViewTest, ZoomToolsAndTheWayBack)
{
    const auto click = [&](Qt::MouseButton button, Qt::KeyboardModifiers modifiers = {}) {
        Send(QEvent::MouseButtonPress, {1000, 1000}, button, modifiers);
        Send(QEvent::MouseButtonRelease, {1000, 1000}, button, modifiers);
    };
    view.SetZoom(100);
    EXPECT_TRUE(commands.execute(Cmd::Zoom));
    click(Qt::LeftButton);
    EXPECT_EQ(view.GetZoom(), 200);
    // Back from 200 to 100, so the click with Shift goes on to 75.
    click(Qt::RightButton);
    click(Qt::LeftButton, Qt::ShiftModifier);
    EXPECT_EQ(view.GetZoom(), 75);
    EXPECT_EQ(tools.CurrentId(), Cmd::Zoom) << "until it is ended";
    EXPECT_TRUE(commands.execute(Cmd::Hand));
    click(Qt::LeftButton, Qt::AltModifier);
    // Exact comparison works here because the number comes straight from the table of steps.
    EXPECT_EQ(view.GetZoom(), 66.7);
    EXPECT_TRUE(commands.execute(Cmd::FitPage));  // the whole page
    // Fitting remembers 66.7 before it changes the zoom, and this goes back to it.
    EXPECT_TRUE(commands.execute(Cmd::ZoomBack)); // the zoom before
    EXPECT_EQ(view.GetZoom(), 66.7);
}

TEST_F(DrawViewTest, CroppingEndsWithTheSelection)
{
    CDrawDoc &page = *view.GetDocument();
    CDrawObj *first = AddTo<CDrawImage>(page, {500, 500, 1500, 1500});
    CDrawObj *second = AddTo<CDrawImage>(page, {1600, 500, 2500, 1500});
    view.Select(first);
    view.SetCropping(true);
    EXPECT_TRUE(view.IsCropping());
    view.ClearSelection(); // as undo does
    view.Select(first);
    // The empty moment between clearing and selecting the same picture again does not end the
    // cropping, not even after waiting events have run.
    QApplication::processEvents();
    EXPECT_TRUE(view.IsCropping());
    view.Select(second);
    EXPECT_FALSE(view.IsCropping());
    QApplication::processEvents();
    // Once another picture was selected, going back to the first does not take the cropping up
    // again.
    view.Select(first);
    EXPECT_FALSE(view.IsCropping());
}
