/*
 * Gives tests a new board in a visible view and lets them work on it as a user would, with
 * commands and with mouse and key events. Positions are in document coordinates; Send converts
 * them, and the other pointer helpers build on it. StateOf turns the pages into bytes, so that a
 * board can be compared before and after undo. Including the header also makes tests fail at
 * changes that nobody is told of.
 */
#pragma once

#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/dialogs/ObjectDialogs.h"
#include "editor/document/BoardFixture.h"
#include "editor/document/PageFile.h"
#include "editor/document/ProfileInfo.h"
#include "editor/plan/PlanCommands.h"
#include "editor/text/PartsTables.h"
#include "editor/view/CommandBinder.h"
#include "editor/view/DrawView.h"
#include "editor/view/ViewCommands.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QMouseEvent>

#include <gtest/gtest.h>

// All that undo brings back.
inline QByteArray StateOf(const CMultiDoc &board)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    CArchive ar(&buffer);
    PageFileContext context;
    ar.SetContext(&context);
    for (CDrawDoc *page : board.GetPages())
        WritePage(ar, *page, board.PlanInfo());
    // A failed write is reported here and doesn't just show up as a differing state.
    EXPECT_TRUE(ar.Close());
    return buffer.data();
}

// Whatever any test of the editor does: a change that nobody is told of fails.
inline const auto failAtSilentChanges = CUndoDataPool::onSilentChange = [] {
    // Not fatal: the test is marked as failed but runs on.
    ADD_FAILURE() << "an object was changed without a word: no undo step, and the board counts as unmodified";
};

// A table that follows the products, of which there are none yet.
inline std::unique_ptr<CTotalTable> MakeEmptyEstimate(CDrawDoc *page, QPoint at)
{
    // The size is only a start; the table is fitted to its cells once it has its row.
    auto table = std::make_unique<CTotalTable>(Rect(at, QSize(10, 10)), page);
    table->SetRowCount(1);
    table->FitToCells();
    table->FollowProducts();
    return table;
}

// A new board in a view, worked on with the pointer and by command.
class DrawViewTest : public testing::Test
{
protected:
    static constexpr int rectangle = Cmd::Rectangle, ellipse = Cmd::Ellipse, undo = Cmd::Undo,
                         redo = Cmd::Redo; // commands

    DrawViewTest()
    {
        // Comes first, because the page shown below is taken from the new document.
        board.OnNewDocument();
        AddPlanTools(tools);
        BindViewCommands(commands, tools, [this] { return &view; });
        BindPlanCommands(CommandBinder(commands, [this] { return &view; }));
        view.SetSpecialEditor(EditObjectSpecially);
        view.resize(1200, 800);
        view.SetPage(board.GetPage(board.FindNormalPage(0)));
        // Snapping is off, so that points stay where a test puts them.
        Snap() = {false, false, false, false};
        view.show();
        // Fitted last, when the view has its size and its page.
        view.FitPage();
    }

    SnapSettings &Snap() { return board.DefaultAttributes(); }

    void Send(QEvent::Type type, QPoint doc, Qt::MouseButton button, Qt::KeyboardModifiers modifiers)
    {
        const QPointF at = view.DocToClient(doc);
        // As in Qt's own events, a release no longer lists its button as held, while a move lists
        // the held button but names none as its cause. Move therefore stands for dragging, not
        // hovering.
        const bool held = type != QEvent::MouseButtonRelease;
        QMouseEvent event(type, at, view.viewport()->mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : button,
                          held ? button : Qt::NoButton, modifiers);
        // Mouse and key events share one clock that rises by 200 each time: the first gets 1200,
        // the next 1400.
        event.setTimestamp(time += 200);
        QCoreApplication::sendEvent(view.viewport(), &event);
    }
    void Press(QPoint at, Qt::KeyboardModifiers m = {}) { Send(QEvent::MouseButtonPress, at, Qt::LeftButton, m); }
    void Move(QPoint at, Qt::KeyboardModifiers m = {}) { Send(QEvent::MouseMove, at, Qt::LeftButton, m); }
    void Release(QPoint at, Qt::KeyboardModifiers m = {}) { Send(QEvent::MouseButtonRelease, at, Qt::LeftButton, m); }
    void Drag(QPoint from, QPoint to, Qt::KeyboardModifiers m = {})
    {
        Press(from, m);
        // Passes through the middle, so a tool sees two moves: from (0, 0) to (100, 40) it gets
        // (50, 20) first.
        Move((from + to) / 2, m);
        Move(to, m);
        Release(to, m);
    }
    void Click(QPoint at, Qt::KeyboardModifiers m = {})
    {
        Press(at, m);
        Release(at, m);
    }
    CDrawObj *Draw(int command, QPoint from, QPoint to, Qt::KeyboardModifiers m = {})
    {
        EXPECT_TRUE(commands.execute(command));
        Drag(from, to, m);
        // Relies on the new object being selected alone; otherwise this is null.
        return view.GetSingleSelection();
    }
    void Key(int key, Qt::KeyboardModifiers modifiers = {}, const QString &text = {})
    {
        QKeyEvent press(QEvent::KeyPress, key, modifiers, text);
        press.setTimestamp(time += 200);
        QCoreApplication::sendEvent(&view, &press);
    }
    void Type(const QString &text)
    {
        for (const QChar c : text)
            Key(c.unicode(), {}, c);
    }
    void PressAgain(QPoint at) { Send(QEvent::MouseButtonDblClick, at, Qt::LeftButton, {}); } // soon after a click
    void DoubleClick(QPoint at)
    {
        // Sends press, release, double click and release, the order in which Qt delivers a real
        // one.
        Click(at);
        PressAgain(at);
        Release(at);
    }
    // Takes the place of all that a text says.
    void Retype(CDrawObj &text, const QString &typed)
    {
        view.Select(&text);
        text.StartInPlaceEdit(&view);
        Key(Qt::Key_A, Qt::ControlModifier);
        // One key event carries the whole new text, which replaces what was selected just before.
        Key(Qt::Key_A, {}, typed);
    }
    const CDrawObjList &Objects() const { return view.GetDocument()->GetObjects(); }
    // A new object that lies on the page in view at once.
    template <class Object, class... Args>
    Object *Put(const Rect &place = {}, const Args &...args)
    {
        return AddTo<Object>(*view.GetDocument(), place, args...);
    }

    // The view is built from the board and the tools, so it stands after them and is destroyed
    // before them.
    CMultiDoc board;
    CommandRegistry commands{EditorCommands()};
    ToolBox tools;
    CDrawView view{board, tools};
    quint64 time = 1000;
};
