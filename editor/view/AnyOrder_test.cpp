/*
 * Sends random mouse presses, drags, keys and commands to a view and tests that undo can take all
 * of it back and redo can bring it forth again. Act performs one random action, helped by
 * NearObject to hit what is there, and Page turns the objects into text that can be compared. Each
 * round seeds the generator, acts sixty times, walks to the start of the undo list and back to its
 * end, and leaves an empty page for the next round.
 */
#include "editor/commands/Cmd.h"
#include "editor/document/ProfileInfo.h"
#include "editor/view/ViewFixture.h"

#include <QClipboard>
#include <QGuiApplication>

#include <random>

// Presses, keys and commands in an order that nobody planned.
class AnyOrderTest : public DrawViewTest
{
protected:
    // What the page shows, for comparing.
    QString Page() const
    {
        // One line for each object in the order of the list, so objects that changed places there
        // make a difference too. An empty page gives an empty string, which the test relies on.
        QString all;
        for (const CDrawObj *object : Objects()) {
            const Rect r = object->GetPositionRef();
            // The text is filled in last, because a "%1" typed into an object would otherwise be
            // taken for a place to fill.
            all += QStringLiteral("%1: %2 %3 %4 %5 %6 %7\n")
                       .arg(int(object->GetKind()))
                       .arg(r.left)
                       .arg(r.top)
                       .arg(r.right)
                       .arg(r.bottom)
                       .arg(object->GetAngle())
                       .arg(object->GetText());
        }
        return all;
    }
    // One action out of twelve equally likely cases. The points, the keys and the target are drawn
    // before the case is chosen, whether or not the case uses them, so an added draw changes
    // everything that follows for a seed.
    void Act()
    {
        // The first twelve must stay the drawing tools, since the cases that draw a shape pick
        // from just these. A command that is listed twice, such as Undo, comes up twice as often.
        static constexpr int ids[] = {Cmd::Rectangle,
                                      Cmd::Ellipse,
                                      Cmd::Line,
                                      Cmd::Polygon,
                                      Cmd::Polyline,
                                      Cmd::Curve,
                                      Cmd::Freehand,
                                      Cmd::UpArrow,
                                      Cmd::CornerLine,
                                      Cmd::HorizontalText,
                                      Cmd::LineConnector,
                                      Cmd::ElbowConnector, // tools
                                      Cmd::Undo,
                                      Cmd::Undo,
                                      Cmd::Redo,
                                      Cmd::Delete,
                                      Cmd::Copy,
                                      Cmd::Cut,
                                      Cmd::Paste,
                                      Cmd::SelectAll,
                                      Cmd::Duplicate,
                                      Cmd::SelectNext,
                                      Cmd::Cancel, // editing
                                      Cmd::Group,
                                      Cmd::Ungroup,
                                      Cmd::UngroupAll,
                                      Cmd::BringToFront,
                                      Cmd::SendToBack,
                                      Cmd::BringForward,
                                      Cmd::SendBackward,
                                      Cmd::AlignLeft,
                                      Cmd::DistributeLeft,
                                      Cmd::SameSize, // order
                                      Cmd::Lock,
                                      Cmd::Unlock,
                                      Cmd::UnlockAll,
                                      Cmd::Fix,
                                      Cmd::UnfixAll,
                                      Cmd::Hide,
                                      Cmd::ShowAllHidden,
                                      Cmd::RotateLeft,
                                      Cmd::FlipHorizontal,
                                      Cmd::RotateFreely,
                                      Cmd::SlantFreely, // flags, turning
                                      Cmd::EditPoints,
                                      Cmd::EditPoints,
                                      Cmd::ToggleOutlineClosed,
                                      Cmd::KeepRatio,
                                      Cmd::ZoomIn,
                                      Cmd::ZoomOut,
                                      Cmd::FitPage,
                                      Cmd::EnterText,
                                      Cmd::Select,
                                      Cmd::Bold};
        const QPoint at(Pick(4200), Pick(2970));
        // NoModifier stands here three times, so half of the actions go without a modifier key.
        const Qt::KeyboardModifiers keys = std::array<
            Qt::KeyboardModifiers, 6>{Qt::NoModifier,    Qt::NoModifier,      Qt::NoModifier,
                                      Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier}[size_t(Pick(6))];
        // Two times out of three an object is aimed at, if there is one. The test for an empty
        // page has to come first, because NearObject cannot pick from nothing.
        const QPoint near = !Objects().isEmpty() && Pick(3) ? NearObject() : at;
        switch (Pick(12)) {
        case 0:
        case 1:
            commands.execute(ids[Pick(12)]);
            Drag(at, {Pick(4200), Pick(2970)}, keys);
            break;
        case 2:
        case 3:
            commands.execute(ids[Pick(int(std::size(ids)))]);
            break;
        case 4:
            // The command comes between press and release, so it may undo, delete or regroup the
            // very object that is being dragged.
            Press(near, keys);
            Move(at, keys);
            commands.execute(ids[Pick(int(std::size(ids)))]); // in the middle of a drag
            Release(at, keys);
            break;
        case 5:
        case 6:
        case 7:
            Drag(near, at, keys);
            break;
        case 8:
            Click(near, keys);
            break;
        case 9:
            // Qt reports a double click as press, release, double click, release. The click
            // supplies the first two, and the release below ends the sequence so that no button
            // stays down.
            Click(near, keys);
            Send(QEvent::MouseButtonDblClick, near, Qt::LeftButton, keys);
            Release(near, keys);
            break;
        case 10:
            Send(QEvent::MouseButtonPress, near, Qt::RightButton, keys);
            Send(QEvent::MouseButtonRelease, near, Qt::RightButton, keys);
            break;
        default:
            Key(std::array{Qt::Key_Left, Qt::Key_Down, Qt::Key_Escape, Qt::Key_Return,
                           Qt::Key_Backspace}[size_t(Pick(5))]);
            // Follows each of the keys above, so that a letter arrives right after Escape or
            // Return, whether or not a text is open.
            Key(0, {}, QStringLiteral("あ"));
        }
    }
    // Gives the middle of an object or one of the handles 1 to 8, so that drags move objects as
    // well as resize them. There must be at least one object.
    QPoint NearObject()
    {
        CDrawObj *object = Objects()[Pick(int(Objects().size()))];
        return Pick(2) ? object->GetPositionRef().center() : object->GetHandle(1 + Pick(8));
    }
    // The remainder is taken unsigned, so the result lies between 0 and below - 1. A limit of 0
    // would divide by zero.
    int Pick(int below) { return int(random() % unsigned(below)); }

    std::mt19937 random;
};

TEST_F(AnyOrderTest, UndoLeadsBackToTheBeginningAndRedoForthAgain)
{
    // Copied pictures of another test would ask for their files.
    QGuiApplication::clipboard()->setText(QStringLiteral("あ"));
    // The way back to the empty page needs every entry, so the list must hold more than sixty
    // actions can add.
    board.DefaultAttributes().undoDepth = 100000;
    for (unsigned seed = 1; seed <= 5; ++seed) {
        random.seed(seed);
        for (int i = 0; i < 60; ++i)
            Act();
        // Ends whatever the last action left open, a half drawn shape or a text being edited,
        // before the page is recorded. Otherwise the recorded page could differ from the one that
        // redo arrives at.
        commands.execute(Cmd::Cancel);
        view.EndEditing();
        const QString end = Page();
        int steps = 0;
        for (; board.Undo().CanUndo(); ++steps)
            commands.execute(undo);
        // Each round starts on an empty page, so undoing everything must lead to one. The seed is
        // printed to find the round again.
        ASSERT_EQ(Page(), QString()) << seed;
        for (; steps > 0; --steps)
            commands.execute(redo);
        ASSERT_EQ(Page(), end) << seed;
        // Empties the page once more and only then drops the history. In the other order the
        // objects would stay and the next round could not get back to an empty page.
        while (board.Undo().CanUndo())
            commands.execute(undo);
        board.Undo().Clear();
    }
}
