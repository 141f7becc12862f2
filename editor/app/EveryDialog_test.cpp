/*
 * Opens the editor's dialogs through its commands and expects FaultsOf() to return an empty text
 * for each one opened. The first test builds a board with a rectangle and a picture by hand, looks
 * at the main window with each object selected, then at the dialogs. The second takes its objects
 * from KindsOfObjects and lets just the Properties command through. What is selected when
 * ForEveryDialog() runs decides what the dialogs are about, so the selection always comes first.
 */
#include "common/Look.h"
#include "editor/app/DrawApp.h"
#include "editor/commands/Cmd.h"
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/image/DrawImage.h"
#include "editor/view/DrawView.h"
#include "editor/view/KindsOfObjects.h"
#include "tests/EveryDialog.h"

using namespace Qt::StringLiterals;

TEST(EveryDialog, ListsNumbersAndSlidersDoWhatPeopleExpect)
{
    applyLook();
    const MessageAnswers messages;
    editor::CDrawApp app;
    app.GetOptions().options.startDialog = false;
    app.MainFrame().resize(1200, 800);
    app.MainFrame().show();
    auto board = std::make_unique<CMultiDoc>();
    board->OnNewDocument();
    CDrawDoc &page = *board->GetPage(1);
    AddTo<CDrawRect>(page, {200, 200, 700, 500}, ObjectKind::Rectangle);
    auto picture = std::make_unique<CDrawImage>(Rect(1500, 800, 2100, 1200), &page);
    QImage image(60, 40, QImage::Format_RGB32);
    image.fill(Qt::darkCyan);
    ASSERT_TRUE(picture->ImportDib(image, true));
    page.Add(std::move(picture));
    CMultiSplitFrm &frame = *app.MainFrame().AddBoard(std::move(board));
    frame.SwitchToPage(1);

    // Selecting posts events; they are handled here, so that the window is judged after it has
    // followed the new selection.
    const auto select = [&frame](CDrawObj *object) {
        frame.GetView().Select(object);
        QCoreApplication::processEvents();
    };
    for (CDrawObj *object : page.GetObjects()) {
        select(object);
        EXPECT_EQ(FaultsOf(app.MainFrame()), "");
    }
    // True means that the command is skipped; isOther in the next test works the same way.
    const auto leavesProgram = [](int id) { return id == Cmd::Screenshot || id == Cmd::Retouch; };
    int seen = 0;
    for (CDrawObj *object : page.GetObjects()) {
        select(object);
        seen += ForEveryDialog(app.Commands(), leavesProgram, [](QDialog &dialog, const std::string &name) {
            EXPECT_EQ(FaultsOf(dialog), "") << name;
        });
    }
    // The sum over both objects. Without a lower bound the test would pass even if no dialog had
    // opened.
    EXPECT_GT(seen, 50);
    frame.GetBoard().SetModifiedFlag(false);
}

TEST(EveryDialog, SheetsOfEachKindOfObjectDoWhatPeopleExpect)
{
    applyLook();
    const MessageAnswers messages;
    editor::CDrawApp app;
    CMultiSplitFrm &frame = *app.AddNewBoard({}, u"案"_s);
    frame.SwitchToPage(frame.GetBoard().FindNormalPage(0));
    CDrawView &view = frame.GetView();
    const KindsOfObjects kinds(view);
    for (const auto &[kind, id] : kinds.all) {
        view.Select(view.GetDocument()->FindObject(id));
        const auto isOther = [](int command) { return command != Cmd::Properties; };
        const int pages = ForEveryDialog(app.Commands(), isOther, [&](QDialog &dialog, const std::string &name) {
            EXPECT_EQ(FaultsOf(dialog), "") << kind.toStdString() << ": " << name;
        });
        // Counted per object, so that a kind whose sheets fail to open is named.
        EXPECT_GT(pages, 0) << kind.toStdString();
    }
    frame.GetBoard().SetModifiedFlag(false);
}
