/*
 * Runs the editor's commands one after another on small boards and compares the saved state before
 * and after, to find changes that cannot be undone or do not reach the screen. The fixture holds
 * the program and a timer that answers dialogs; the tests that loop over the commands start it
 * first. They keep a board for as long as undo brings back its first state, and otherwise delete
 * it, so that the next command gets a new one. One loop varies how much is selected, the other
 * goes through the kinds of objects and redoes as well. The last test follows one command from its
 * menu to its undo.
 */
#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "editor/app/DrawApp.h"
#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/PageRenderer.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/image/DrawImage.h"
#include "editor/text/DrawEdit.h"
#include "editor/view/DrawView.h"
#include "editor/view/KindsOfObjects.h"
#include "editor/view/ViewFixture.h"
#include "imaging/KvcFile.h"
#include "tests/CommandFaults.h"

#include <QApplication>
#include <QDialog>
#include <QMenu>
#include <QScreen>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWindow>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// These open, write or print files, leave the board or redraw the whole program; undo is the test's own.
constexpr int leftOut[] = {
    Cmd::New,
    Cmd::Open,
    Cmd::Close,
    Cmd::Save,
    Cmd::SaveAs,
    Cmd::ExportPicture,
    Cmd::ExportPowerPoint,
    Cmd::ExportWebPages,
    Cmd::ExportProductCsv,
    Cmd::OpenTemplate,
    Cmd::EditTemplate,
    Cmd::SaveAsTemplate,
    Cmd::ChooseTemplateDesign,
    Cmd::CreateMyTemplate,
    Cmd::EditTemplateDesign,
    Cmd::SaveAsTemplateDesign,
    Cmd::OpenSlides,
    Cmd::EditSlides,
    Cmd::SaveAsSlides,
    Cmd::SaveAsSlidePack,
    Cmd::PrinterSetup,
    Cmd::PrintPreview,
    Cmd::Print,
    Cmd::Exit,
    Cmd::SaveSettings,
    Cmd::ReloadSettings,
    Cmd::UpdateSystemMapping,
    Cmd::UpdateFolderMapping,
    Cmd::PrintFolder,
    Cmd::CopyPlans,
    Cmd::SaveFolderAsBitmaps,
    Cmd::SaveAsObjectFile,
    Cmd::Open16BitFile,
    Cmd::Help,
    Cmd::OpenLink,
    Cmd::Screenshot,
    Cmd::TestOutlineDump,
    Cmd::CloseUnreadable,
    Cmd::LookOffice2000,
    Cmd::Undo,
    Cmd::Redo,
};

// What is selected: one object by its number, or one of these.
constexpr int nothing = -1, all = 99;

// Every command, run with different things selected. Dialogs are confirmed as they open.
class AllCommands : public testing::Test
{
protected:
    AllCommands()
    {
        app.GetOptions().options.startDialog = false;
        app.MainFrame().resize(1000, 700);
        // The window has to be on the screen, because Shown() grabs it from there.
        app.MainFrame().show();
        // An interval of 0 fires whenever the event loop is idle, also in the inner loop of a
        // modal dialog. That is how a dialog is answered while execute() has not returned yet.
        // Tests that need this start the timer themselves.
        closer.setInterval(0);
        QObject::connect(&closer, &QTimer::timeout, [] {
            if (QWidget *popup = QApplication::activePopupWidget())
                popup->close();
            // On its own timer: what opens while it is confirmed is confirmed as well.
            if (auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget()))
                QTimer::singleShot(0, dialog, [dialog] {
                    // The dialog is the context of the call, so nothing runs if it is deleted
                    // before. One that refuses to be accepted stays visible and is rejected, or
                    // execute() would never come back.
                    if (dialog->isVisible())
                        dialog->accept();
                    if (dialog->isVisible())
                        dialog->reject();
                });
        });
    }

    // A new board whose page holds, in this order, a rectangle, an ellipse, a line, a text and a
    // picture, so that number 0 is the rectangle. The main frame takes the board over; a test gets
    // rid of it by deleting the parent widget of the returned frame.
    CMultiSplitFrm &Open()
    {
        auto board = std::make_unique<CMultiDoc>();
        board->OnNewDocument();
        CDrawDoc &page = *board->GetPage(1);
        AddTo<CDrawRect>(page, {200, 200, 700, 500}, ObjectKind::Rectangle);
        AddTo<CDrawRect>(page, {900, 300, 1300, 800}, ObjectKind::Ellipse);
        AddTo<CDrawRect>(page, {300, 900, 900, 900}, ObjectKind::Line);
        auto text = std::make_unique<CDrawEdit>(Rect(1500, 300, 2100, 500), &page);
        text->SetText(u"照明のご提案"_s);
        page.Add(std::move(text));
        auto picture = std::make_unique<CDrawImage>(Rect(1500, 800, 2100, 1200), &page);
        QImage image(60, 40, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        (void)picture->ImportDib(image, true);
        page.Add(std::move(picture));
        CMultiSplitFrm *frame = app.MainFrame().AddBoard(std::move(board));
        frame->SwitchToPage(1);
        frame->GetBoard().SetModifiedFlag(false);
        return *frame;
    }

    // All that undo brings back.
    static QByteArray Dump(CMultiDoc &board)
    {
        // The default attributes are exchanged for fresh ones while saving and put back
        // afterwards, so a command that changes nothing else leaves the dump as it was. If saving
        // or opening fails, the result is empty.
        const CProfileInfo defaults = std::exchange(board.DefaultAttributes(), CProfileInfo());
        const QTemporaryDir folder;
        const QString path = folder.filePath(u"a.dmt"_s);
        const bool saved = bool(board.SaveCopy(path));
        board.DefaultAttributes() = defaults;
        QFile file(path);
        return saved && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    // What stands on the screen now.
    static QImage Shown(const CDrawView &view)
    {
        // Grabs the window from the screen and cuts out the viewport. Grabbing the widget itself
        // would paint it anew and so hide a missing update.
        const QWidget *port = view.viewport();
        const QRect place(port->mapTo(port->window(), QPoint()), port->size());
        return port->window()->windowHandle()->screen()->grabWindow(port->window()->winId()).toImage().copy(place);
    }

    // Quick and careful drawing differ at edges; what was not drawn anew differs over whole places.
    static bool Differ(const QImage &a, const QImage &b)
    {
        if (a.size() != b.size())
            return true;
        // Scaled to an eighth, a pixel stands for about 8 by 8 of them. An edge one pixel wide
        // that differs by 100 then counts about 12 and passes below the limit of 24, while a place
        // left unpainted keeps its full difference.
        const auto rough = [](const QImage &image) {
            return image.scaled(image.size() / 8, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                .convertToFormat(QImage::Format_Grayscale8);
        };
        const QImage left = rough(a), right = rough(b);
        for (int y = 0; y < left.height(); ++y)
            for (int x = 0; x < left.width(); ++x)
                if (std::abs(left.constScanLine(y)[x] - right.constScanLine(y)[x]) > 24)
                    return true;
        return false;
    }

    editor::CDrawApp app;
    QTimer closer;
};

} // namespace

TEST_F(AllCommands, CommandsHaveRowsIconsKeysAndMenusThatFit)
{
    // Both functions return the faults they find as text, so a failure prints them.
    EXPECT_EQ(FaultsOf(app.Commands()), "");
    EXPECT_EQ(SharedAccessKeys(*app.MainFrame().menuBar()), "");
}

// What is selected, and how many commands change the page at the least.
class AllCommandsWith : public AllCommands, public testing::WithParamInterface<std::pair<int, int>>
{};

// Each command runs on the same selection. Its faults are gathered and not asserted at once, so
// one run names them together, with the command's caption and number and what was selected.
TEST_P(AllCommandsWith, PageScreenAndUndoAgreeAfterEachOfThem)
{
    const int selected = GetParam().first, fewestChanges = GetParam().second;
    closer.start();
    QStringList faults;
    int changes = 0;
    QPointer<CMultiSplitFrm> frame;
    QByteArray before;
    for (const CommandInfo &info : EditorCommands().commands) {
        if (std::find(std::begin(leftOut), std::end(leftOut), info.id) != std::end(leftOut))
            continue;
        // The pointer turns null when a command closes the board or the end of this loop deletes
        // it. The dump is taken just once per board, as undo has to lead back to exactly this
        // state.
        if (!frame) {
            frame = &Open();
            before = Dump(frame->GetBoard());
            QTest::qWait(300); // until it is drawn in full quality
        }
        CDrawView &view = frame->GetView();
        CMultiDoc &board = frame->GetBoard();
        CDrawDoc *page = view.GetDocument();
        view.Select(selected == all       ? page->GetObjects()
                    : selected == nothing ? CDrawObjList()
                                          : CDrawObjList{page->GetObjects()[selected]});
        // Emptied and reset for each command, so that CanUndo() and IsModified() speak of this
        // command alone.
        board.Undo().Clear();
        board.SetModifiedFlag(false);
        // Asked after selecting, because what is enabled can depend on the selection.
        if (!app.Commands().isEnabled(info.id))
            continue;
        // Selecting may leave events behind; they run before the revision is read, so that they
        // are not taken for the command's work.
        QApplication::processEvents();
        const quint64 revision = page->GetRevision();
        const auto fault = [&](const char *what) {
            faults += u"%1 (%2), selected %3: %4"_s.arg(info.caption.text()).arg(info.id).arg(selected).arg(what);
        };
        app.Commands().execute(info.id);
        for (int i = 0; i < 3; ++i) // what follows from it, and what follows from that
            QApplication::processEvents();
        if (!frame) {
            fault("the board is gone");
            continue;
        }
        // First what the command left on the screen, then the same after a forced repaint. If the
        // two differ, the command did not ask for an update.
        const QImage shown = Shown(view);
        view.viewport()->update();
        QApplication::processEvents();
        if (Differ(Shown(view), shown))
            fault("the screen was not renewed");
        // A command may have opened a text for typing; that has to end before the page is
        // compared.
        view.EndEditing();
        bool fresh = true;
        if (Dump(board) != before) {
            ++changes;
            if (!board.Undo().CanUndo())
                fault("cannot be undone");
            if (!board.IsModified())
                fault("does not count as a change");
            // Compared just while the same page is shown, since the revision belongs to the page
            // that was there before the command.
            if (page == view.GetDocument() && page->GetRevision() == revision && info.id != Cmd::PlanInfo)
                fault("page pictures do not learn of it");
            // A single undo has to take back the whole command. If there is nothing to redo
            // afterwards, the undo did nothing, which has been reported above already.
            app.Commands().execute(Cmd::Undo);
            fresh = Dump(board) == before;
            if (!fresh && board.Undo().CanRedo())
                fault("is not undone as a whole");
        }
        // A board that is not back in its first state, or that shows another page, would spoil the
        // next command. Deleting the parent widget takes the frame along and clears the pointer.
        if (!fresh || page != view.GetDocument()) {
            board.SetModifiedFlag(false);
            delete frame->parentWidget();
        }
    }
    if (frame) {
        frame->GetBoard().SetModifiedFlag(false);
        delete frame->parentWidget();
    }
    EXPECT_TRUE(faults.isEmpty()) << faults.join(u'\n').toStdString();
    EXPECT_GE(changes, fewestChanges);
}

// With nothing selected at least 15 commands have to change the page, with the rectangle 50 and
// with the five objects together 100. This shows when commands silently stop doing anything.
INSTANTIATE_TEST_SUITE_P(Selected, AllCommandsWith,
                         testing::Values(std::pair(nothing, 15), std::pair(0, 50), std::pair(all, 100)));

constexpr int notOnEach[] = {Cmd::Retouch, Cmd::RetouchButton, Cmd::RunSlideShow, // another program, a show
                             Cmd::InsertDate};                                    // tells the minute

// One object of each kind, by its number in KindsOfObjects.
class AllCommandsOn : public AllCommands, public testing::WithParamInterface<int>
{};

// Unlike the test above, a command may take several undo steps here, and redo is checked too.
// After the last undo the board is as it was at first and serves the next command.
TEST_P(AllCommandsOn, AreUndoneAndDoneAgain)
{
    closer.start();
    QPointer<CMultiSplitFrm> frame;
    std::optional<KindsOfObjects> kinds;
    QByteArray before;
    for (const CommandInfo &info : EditorCommands().commands) {
        if (std::find(std::begin(leftOut), std::end(leftOut), info.id) != std::end(leftOut) ||
            std::find(std::begin(notOnEach), std::end(notOnEach), info.id) != std::end(notOnEach))
            continue;
        if (!frame) {
            frame = app.AddNewBoard({}, u"案"_s);
            frame->SwitchToPage(frame->GetBoard().FindNormalPage(0));
            // The objects are put on the page before the state is taken, so that they are part of
            // what undo must bring back.
            kinds.emplace(frame->GetView());
            before = StateOf(frame->GetBoard());
        }
        CDrawView &view = frame->GetView();
        CUndoDataPool &undo = frame->GetBoard().Undo();
        CDrawDoc *page = view.GetDocument();
        const auto &[name, id] = kinds->all[GetParam()];
        // Looked up by its id for each command, so no pointer to the object is kept across undo
        // and redo.
        view.Select(page->FindObject(id));
        // With an empty pool, undoing as far as possible ends exactly at the state before the
        // command.
        undo.Clear();
        if (!app.Commands().isEnabled(info.id))
            continue;
        SCOPED_TRACE((info.caption.text() + u": "_s + name).toStdString());
        app.Commands().execute(info.id);
        for (int i = 0; i < 3; ++i) // what follows from it, and what follows from that
            QApplication::processEvents();
        if (!frame)
            continue;
        view.EndEditing();
        const QByteArray after = StateOf(frame->GetBoard());
        // All the way back, all the way forward, and back again: the second undo also shows that
        // redo left steps that can be undone.
        for (const int command : {Cmd::Undo, Cmd::Redo, Cmd::Undo}) {
            const bool back = command == Cmd::Undo;
            while (back ? undo.CanUndo() : undo.CanRedo())
                app.Commands().execute(command);
            // Compared as a bool, so that a failure does not print two whole boards.
            EXPECT_EQ(StateOf(frame->GetBoard()) == (back ? before : after), true) << (back ? "undo" : "redo");
        }
        if (page != view.GetDocument() || StateOf(frame->GetBoard()) != before) {
            frame->GetBoard().SetModifiedFlag(false);
            delete frame->parentWidget();
        }
    }
    if (frame) {
        frame->GetBoard().SetModifiedFlag(false);
        delete frame->parentWidget();
    }
}

// The end of the range is not part of it, so the numbers run from 0 to Count - 1.
INSTANTIATE_TEST_SUITE_P(Kinds, AllCommandsOn, testing::Range(0, KindsOfObjects::Count));

TEST_F(AllCommands, TheAirOfAPlanIsDrawnFromTheMenu)
{
    // An action knows the widgets it was added to; one of them has to be a menu.
    const QObjectList places = app.Commands().action(Cmd::DrawAirFlow)->associatedObjects();
    EXPECT_TRUE(std::any_of(places.begin(), places.end(), [](QObject *place) { return qobject_cast<QMenu *>(place); }));

    QImage image(400, 200, QImage::Format_RGB32);
    image.fill(Qt::white);
    picture::PageInfo info;
    info.size = image.size();
    KvcWriter writer;
    const Result<int> first = writer.addPage(info, image);
    // Two outlets, each with a direction, a volume and its place in the picture. They account for
    // the four objects expected below.
    const QString outlets = u"部品ID,方向,風量,X座標,Y座標\n1,0,120,50,100\n2,0,80,300,100\n"_s;
    ASSERT_TRUE(first && writer.addLayout(*first, kvc::LayoutKind::WindFlow, u"1階"_s, outlets));
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"plan.kvc"_s);
    ASSERT_TRUE(writer.save(path));

    CDrawView &view = Open().GetView();
    CDrawDoc &page = *view.GetDocument();
    auto plan = std::make_unique<CDrawImage>(Rect(), &page);
    ASSERT_TRUE(plan->PlacePictureFile(path, {}, false));
    view.Select(page.Add(std::move(plan)));
    const qsizetype before = page.GetObjects().size();
    // The closing timer does not run in this test; the questions get these answers instead. The
    // first run is cancelled and adds nothing, the second one draws.
    const MessageAnswers answers({QMessageBox::Cancel, QMessageBox::No});
    app.Commands().execute(Cmd::DrawAirFlow);
    EXPECT_EQ(page.GetObjects().size(), before);
    app.Commands().execute(Cmd::DrawAirFlow);
    EXPECT_EQ(page.GetObjects().size(), before + 4); // an arrow and its volume for each
    // The four objects were added as one step, so one undo removes them together.
    app.Commands().execute(Cmd::Undo);
    EXPECT_EQ(page.GetObjects().size(), before);
}
