/*
 * Drives the whole application object through opening, saving, closing, slide shows, printing,
 * recovery and the orders of a partner program. Each test gets a fresh application and a temporary
 * folder with three boards, while the backup folder of the user is shared and cleared in SetUp.
 * Modal dialogs are operated by timers set before the blocking call, and message boxes by
 * MessageAnswers, which supplies the replies and records the texts. Command lines and orders that
 * are queued need a wait before their effect can be checked.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "common/ThumbnailCtrl.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "editor/app/DrawApp.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/ScreenArea.h"
#include "editor/document/BoardFixture.h"
#include "editor/document/LinkedFiles.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PropertyBar.h"
#include "editor/image/DrawImage.h"
#include "editor/show/HyperLink.h"
#include "editor/show/MMediaObj.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/SlideShowView.h"
#include "imaging/BoardHead.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/Profile.h"
#include "platform/WriteFile.h"
#include "tests/FullDisk.h"
#include "tests/TrialPrinters.h"

#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QMdiArea>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QStringList FilesIn(const QString &folder) // boards only
{
    return ListFilesRecursive(folder, u".dmt"_s);
}

// The application is declared after the folder and so destroyed before it, which keeps the files
// in place while boards are being closed.
class DrawApp : public testing::Test
{
protected:
    void SetUp() override
    {
        m_app.GetOptions().options.startDialog = false;
        // Copies left by an earlier test would be offered or counted in the recovery tests.
        for (const QString &copy : FilesIn(Folders::user(u"backup"_s))) // of the test before
            editor::Recovery::Remove({copy, {}, {}, {}});
        QDir(m_folder.path()).mkdir(u"work"_s);
        NewBoard board;
        // The same new board under three extensions, so that tests can tell a board, a template
        // and a slide file apart by name alone.
        for (const QString &name : {u"work/plan.dmt"_s, u"house.tmt"_s, u"show.dms"_s})
            ASSERT_TRUE(board.SaveCopy(Path(name)));
    }
    QString Path(const QString &name) const { return m_folder.filePath(name); }
    // Has to be called before the dialog opens: the timer fires once the dialog's event loop runs.
    // The cast to QDialog is needed because accept is protected in QFileDialog.
    void ChooseFile(const QString &name) // in the dialog that comes next
    {
        QTimer::singleShot(0, &m_app, [name] {
            auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            dialog->selectFile(name);
            static_cast<QDialog *>(dialog)->accept();
        });
    }

    QTemporaryDir m_folder;
    editor::CDrawApp m_app;
};

} // namespace

// Closing must not lose work when saving fails. The folder of the file is removed, the user wants
// to save, and MayClose has to return false with the board still marked as modified.
TEST_F(DrawApp, ABoardThatCannotBeSavedStaysOpen)
{
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(board);
    board->GetBoard().AddPage(u"新しいページ"_s);
    RemoveFolder(Path(u"work"_s));
    // The first answer goes to the question whether to save, the second to the message that
    // follows because the folder is gone.
    const MessageAnswers answers({QMessageBox::Yes, QMessageBox::Cancel}); // save before closing
    EXPECT_FALSE(m_app.MayClose(*board));
    EXPECT_EQ(answers.texts.size(), 2) << "the question and the reason";
    EXPECT_TRUE(board->GetBoard().IsModified());
}

// Ctrl+Tab changes the board in front, but not while a dialog has the keys. The dialog is a child
// of the front board's widget, so an unhandled key could otherwise reach the desk. The second half
// proves that the same keys do switch without the dialog.
TEST_F(DrawApp, KeysInADialogLeaveItsBoardInFront)
{
    for (const QString &name : {u"work/plan.dmt"_s, u"house.tmt"_s})
        ASSERT_TRUE(m_app.OpenDocumentFile(Path(name)));
    const auto *desk = m_app.MainFrame().findChild<QMdiArea *>();
    const QMdiSubWindow *front = desk->currentSubWindow();
    const auto switchFrom = [](QWidget &widget) {
        QTest::keyPress(&widget, Qt::Key_Tab, Qt::ControlModifier);
        QTest::keyRelease(&widget, Qt::Key_Control);
    };
    QDialog dialog(front->widget());
    dialog.setModal(true);
    dialog.show();
    switchFrom(dialog);
    EXPECT_EQ(desk->currentSubWindow(), front);
    dialog.hide();
    switchFrom(*front->widget());
    EXPECT_NE(desk->currentSubWindow(), front);
}

// A linked picture is lost when its folder is renamed and has to be found again as soon as the
// unit map leads from the old folder to the new one. The board was opened before the map was
// changed, so it must see the map of the program and not a copy from opening time.
TEST_F(DrawApp, PicturesAreFoundOnceTheirFolderIsMapped)
{
    QImage picture(30, 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(QDir(m_folder.path()).mkdir(u"old"_s) && picture.save(Path(u"old/a.png"_s)));
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(board);
    InsertFiles(board->GetView(), {Path(u"old/a.png"_s)}, {1000, 1000});
    const auto *image = dynamic_cast<const CDrawImage *>(board->GetView().GetSingleSelection());
    ASSERT_TRUE(image);
    ASSERT_TRUE(QDir(m_folder.path()).rename(u"old"_s, u"new"_s));
    (void)RenewLinkedFiles(board->GetBoard());
    // Confirms that the link is broken first; otherwise the check at the end would prove nothing.
    ASSERT_TRUE(image->IsLinkMissing());
    CUnitMap &map = m_app.GetOptions().environment.unitMap;
    map.mode = CUnitMap::ExistingPathFirst;
    map.pairs[0] = {Path(u"old"_s), Path(u"new"_s)};
    // Accepts the environment dialog unchanged. Confirming it is what makes the open board look
    // for its linked files again.
    QTimer::singleShot(0, &m_app, [] { qobject_cast<QDialog *>(QApplication::activeModalWidget())->accept(); });
    ASSERT_TRUE(m_app.Commands().execute(Cmd::Environment));
    EXPECT_FALSE(image->IsLinkMissing());
    board->GetBoard().SetModifiedFlag(false);
}

// Each command that gives the board away must ask once when a linked picture is missing, and name
// the file. After the answer No, no preview, show or export dialog may be left open.
TEST_F(DrawApp, NothingIsShownPrintedOrExportedWithoutItsPicturesUnasked)
{
    const QString path = Path(u"a.png"_s);
    ASSERT_TRUE(QImage(30, 20, QImage::Format_RGB32).save(path));
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(board);
    InsertFiles(board->GetView(), {path}, {1000, 1000});
    ASSERT_TRUE(QFile::remove(path));
    for (const int command : {Cmd::RunSlideShow, Cmd::Print, Cmd::PrintPreview, Cmd::ExportPicture, Cmd::ExportPdf,
                              Cmd::ExportPowerPoint, Cmd::ExportWebPages}) {
        const MessageAnswers answers({QMessageBox::No});
        // The command counts as executed even though the user declined, so the result says nothing
        // about the outcome; the recorded texts do.
        EXPECT_TRUE(m_app.Commands().execute(command));
        ASSERT_EQ(answers.texts.size(), 1) << command;
        EXPECT_TRUE(answers.texts[0].contains(path)) << command;
        EXPECT_FALSE(QApplication::activeModalWidget()) << command;
    }
    // An unmodified board can be closed without a question at the end of the test.
    board->GetBoard().SetModifiedFlag(false);
}

// Two windows on two computers, one file.
TEST_F(DrawApp, WhatOthersDidToTheFileIsNotReplacedUnasked)
{
    const QString path = Path(u"work/plan.dmt"_s);
    CMultiSplitFrm *board = m_app.OpenDocumentFile(path);
    ASSERT_TRUE(board);
    // Changes the board, saves it and returns whether that worked together with the number of
    // questions. The given answer has no effect when nothing is asked, so Cancel with the result
    // (true, 0) proves a silent save.
    const auto save = [&](QMessageBox::StandardButton answer) {
        board->GetBoard().AddPage(u"案"_s);
        const MessageAnswers answers({answer});
        const bool saved = m_app.SaveBoard(*board);
        return std::pair(saved, int(answers.texts.size()));
    };
    using Saved = std::pair<bool, int>; // and how many questions
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(true, 0));
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(true, 0)) << "own saves are no news";

    // A second document on the same path plays the other computer. Its save changes the content
    // behind the open board's back, so the next save has to ask.
    CMultiDoc colleague;
    ASSERT_TRUE(colleague.OnOpenDocument(path));
    colleague.AddPage(u"別の案"_s);
    ASSERT_TRUE(colleague.OnSaveDocument(path));
    const QByteArray theirs = BytesOf(path);
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(false, 1));
    // After Cancel the colleague's bytes must still be there, and the own changes must still count
    // as unsaved.
    EXPECT_EQ(BytesOf(path), theirs);
    EXPECT_TRUE(board->GetBoard().IsModified());
    EXPECT_EQ(save(QMessageBox::Yes), Saved(true, 1));
    // Replacing the file on purpose renews what the board knows about it, so the following save is
    // silent again.
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(true, 0));

    QFile file(path); // copied to and fro
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    // Only the modification time is changed, by one day into the past. A time that differs while
    // the content is the same is no reason to ask.
    ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addDays(-1), QFileDevice::FileModificationTime));
    file.close();
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(true, 0)) << "the content is the same";

    // A file that has disappeared also raises the question. Cancel must not create it again, Yes
    // does.
    ASSERT_TRUE(file.remove());
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(false, 1));
    EXPECT_FALSE(file.exists());
    EXPECT_EQ(save(QMessageBox::Yes), Saved(true, 1));

    // First the file and then its folder lose the write permission. In both cases one question is
    // expected and Cancel leaves everything alone. The permissions are put back each time, as the
    // next round and the last save need them.
    for (const QString &guarded : {path, Path(u"work"_s)}) { // by its permissions, whatever this user may do
        const QFile::Permissions before = QFile::permissions(guarded);
        ASSERT_TRUE(QFile::setPermissions(guarded, QFile::ReadOwner | QFile::ExeOwner));
        EXPECT_EQ(save(QMessageBox::Cancel), Saved(false, 1)) << qPrintable(guarded);
        ASSERT_TRUE(QFile::setPermissions(guarded, before));
    }
    EXPECT_EQ(save(QMessageBox::Cancel), Saved(true, 0));
}

// The showroom's computer has no other file than the slides.
TEST_F(DrawApp, SlidesTakeLinkedSoundsAlongWhenTheUserSaysSo)
{
    CMultiSplitFrm *frame = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(frame);
    ASSERT_TRUE(WriteFile(Path(u"bell.wav"_s), QByteArray("ding")));
    CDrawDoc *page = frame->GetBoard().GetPage(1);
    auto *sound = AddTo<CSoundObj>(*page, {0, 0, 256, 256});
    // The sound is loaded as a link, so its bytes are not in the board unless saving puts them
    // there.
    ASSERT_TRUE(sound->LoadMedia(Path(u"bell.wav"_s), true));
    // Yes must put the four bytes of the sound into the slide file, No must leave the copy without
    // data. Either way the open board keeps its link, because slides are written as a copy.
    for (const auto &[answer, held] : {std::pair{QMessageBox::Yes, "ding"}, {QMessageBox::No, ""}}) {
        // The number of the answer is part of the name, so the second round does not meet the file
        // of the first.
        const QString name = Path(u"show%1.dms"_s.arg(int(answer)));
        const MessageAnswers answers({answer});
        ChooseFile(name);
        EXPECT_TRUE(m_app.SaveBoardAs(*frame, editor::SaveType::Slide));
        EXPECT_TRUE(answers.texts.value(0).contains(u"bell.wav"_s));
        CMultiDoc saved;
        ASSERT_TRUE(saved.OnOpenDocument(name));
        const auto *copy = dynamic_cast<CSoundObj *>(saved.GetPage(1)->GetObjects().first());
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->GetMediaData().bytes, held);
        EXPECT_TRUE(sound->IsLinked()) << "the open board stays as it is";
    }
}

// Embedding chosen once must hold for later saves. The rectangle gives undo something to take
// back, and undo may also restore the sound as a link. The second save goes without a dialog and
// must embed the sound again.
TEST_F(DrawApp, ABoardThatWasSavedForOthersStaysWholeWhateverIsTakenBack)
{
    CMultiSplitFrm *frame = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(frame);
    ASSERT_TRUE(WriteFile(Path(u"bell.wav"_s), QByteArray("ding")));
    CDrawDoc *page = frame->GetBoard().GetPage(1);
    // Added outside the transaction, so undo takes back the rectangle but not the sound.
    ASSERT_TRUE(AddTo<CSoundObj>(*page, {0, 0, 256, 256})->LoadMedia(Path(u"bell.wav"_s), true));
    Transaction change(frame->GetView());
    AddTo<CDrawRect>(*page, {100, 100, 356, 356});
    change.commit();
    // The board already has a file, so SaveBoardAs opens the dialog with a name field of its own
    // instead of a file dialog. That is why ChooseFile is not used here.
    QTimer::singleShot(0, &m_app, [this] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        dialog->findChild<QLineEdit *>()->setText(Path(u"given.dmt"_s));
        dialog->accept();
    });
    // Agrees that others shall see the linked files, which makes WriteBoard write the file a
    // second time with embedding.
    const MessageAnswers embed({QMessageBox::Ok});
    ASSERT_TRUE(m_app.SaveBoardAs(*frame));
    // Reads the file from disk each time, since the open board may differ from it. The sound is
    // the first object of the page.
    const auto isLinked = [&] {
        CMultiDoc saved;
        EXPECT_TRUE(saved.OnOpenDocument(Path(u"given.dmt"_s)));
        return saved.GetPage(1)->GetObjects().first()->IsLinked();
    };
    EXPECT_FALSE(isLinked());
    frame->GetView().OnEditUndo();
    ASSERT_TRUE(m_app.SaveBoard(*frame));
    EXPECT_FALSE(isLinked());
}

// Saves a board begun from a template in every way. Template, slide, design and pack are copies,
// after which the board has no path and stays modified. Only saving as a board gives it the file
// and clears the flag.
TEST_F(DrawApp, OnlySavingAsABoardGivesItTheFile)
{
    using editor::SaveType;
    m_app.CarryOut(editor::CommandLine::Parse({u"/o"_s, Path(u"house.tmt"_s)}));
    CMultiSplitFrm *frame = m_app.MainFrame().GetActiveBoard();
    const CMultiDoc &board = frame->GetBoard();
    frame->GetBoard().AddPage(u"新しいページ"_s);
    const MessageAnswers none;
    // The board type stands last on purpose: once it has given the board a path, the checks for an
    // empty path could no longer hold.
    for (const auto &[type, extension] : {std::pair{SaveType::Template, u".tmt"_s},
                                          {SaveType::Slide, u".dms"_s},
                                          {SaveType::TemplateDesign, u".tmd"_s},
                                          {SaveType::SlidePack, u".dms"_s},
                                          {SaveType::Board, u".dmt"_s}}) {
        // The name is chosen without an extension, and the file is expected with that of its type.
        const QString name = Path(u"saved%1"_s.arg(int(type)));
        ChooseFile(name);
        EXPECT_TRUE(m_app.SaveBoardAs(*frame, type));
        const bool own = type == SaveType::Board;
        EXPECT_EQ(board.GetPathName(), own ? name + extension : QString());
        EXPECT_EQ(board.IsModified(), !own);
        CMultiDoc saved;
        EXPECT_TRUE(saved.OnOpenDocument(name + extension)) << qPrintable(name);
        // The two pages of the template and the added one make 3. A design keeps just the single
        // master page.
        EXPECT_EQ(saved.GetPageCount(), type == SaveType::TemplateDesign ? 1 : 3) << "designs have no normal pages";
    }
    EXPECT_EQ(none.texts, QStringList());
}

// The latest file comes first, so the list runs against the order of adding. The two plan.dmt are
// told apart by their folders, while house.dmt is unique and stays bare.
TEST_F(DrawApp, RecentFilesOfOneNameShowTheirFolders)
{
    editor::Options &options = m_app.GetOptions();
    for (const QString &path : {u"/work/sato/plan.dmt"_s, u"/work/house.dmt"_s, u"/work/yamada/plan.dmt"_s})
        options.AddRecentFile(path);
    const QStringList names = {u"plan.dmt (yamada)"_s, u"house.dmt"_s, u"plan.dmt (sato)"_s};
    EXPECT_EQ(NamesOfFiles(options.RecentFiles()).first(3), names);
}

// Titles depend on the other boards that are open. One plan.dmt alone shows its bare name, a
// second one from another folder makes both add theirs. When a third one comes from another folder
// that is also called sato, the short name no longer suffices and the whole path appears.
TEST_F(DrawApp, OpenBoardsOfOneNameShowTheirFolders)
{
    QStringList paths;
    for (const QString &folder : {u"a/sato"_s, u"b/sato"_s, u"yamada"_s}) {
        QDir(Path({})).mkpath(folder);
        paths += Path(folder + u"/plan.dmt"_s);
        ASSERT_TRUE(QFile::copy(Path(u"work/plan.dmt"_s), paths.last()));
    }
    const auto title = [](const CMultiSplitFrm *board) { return board->windowTitle(); };
    const CMultiSplitFrm *first = m_app.OpenDocumentFile(paths[0]);
    EXPECT_EQ(title(first), u"plan.dmt[*]"_s);
    // The third path is opened before the second, so that the step with differing folder names
    // comes first.
    const CMultiSplitFrm *other = m_app.OpenDocumentFile(paths[2]);
    EXPECT_EQ(title(first), u"plan.dmt (sato)[*]"_s);
    EXPECT_EQ(title(other), u"plan.dmt (yamada)[*]"_s);
    m_app.OpenDocumentFile(paths[1]);
    EXPECT_EQ(title(first), u"plan.dmt (%1)[*]"_s.arg(Path(u"a/sato"_s)));
}

// The board takes its name from the template but has no path, so the first save cannot hit the
// template. It counts as modified from the start, and the bytes of the template must be the same
// afterwards.
TEST_F(DrawApp, ATemplateBeginsABoardWithoutAFile)
{
    const QByteArray before = BytesOf(Path(u"house.tmt"_s));
    m_app.CarryOut(editor::CommandLine::Parse({u"/o"_s, Path(u"house.tmt"_s)}));
    const CMultiSplitFrm *board = m_app.MainFrame().GetActiveBoard();
    ASSERT_TRUE(board);
    EXPECT_EQ(board->GetBoard().GetPathName(), QString());
    EXPECT_EQ(board->GetBoard().GetTitle(), u"house.dmt"_s);
    EXPECT_TRUE(board->GetBoard().IsModified());
    EXPECT_EQ(BytesOf(Path(u"house.tmt"_s)), before);
}

// Exchanging a photograph in one of the supplied templates must not move or resize its place.
// Every picture object on each page is tried with an upright image, a wide one and one in between.
TEST_F(DrawApp, PhotographsOfOnesOwnFillTheirPlacesInTheTemplates)
{
    int photographs = 0;
    for (const QString &name : ListFilesWithExt(Folders::data(u"templates"_s), u".tmt"_s)) {
        CMultiDoc board;
        ASSERT_TRUE(board.OnOpenDocument(Folders::data(u"templates/"_s + name)));
        for (const CDrawDoc *page : board.GetPages())
            for (CDrawObj *object : page->GetObjects()) {
                auto *picture = dynamic_cast<CDrawImage *>(object);
                // The class name is compared as well because the cast also accepts derived
                // classes. Pictures that serve as plans are left out.
                if (!picture || picture->ClassName() != "CDrawImage"_L1 || picture->ServesAsPlan())
                    continue;
                ++photographs;
                // The rectangle is copied before the first exchange, so all three sizes are
                // compared with the original place and not with the result of the one before.
                const Rect place = picture->GetPositionRef();
                for (const QSize &size : {QSize(400, 900), QSize(900, 400), QSize(600, 400)}) {
                    const QString path = Path(u"own.png"_s);
                    ASSERT_TRUE(QImage(size, QImage::Format_RGB32).save(path));
                    ASSERT_TRUE(picture->ReplacePicture(path));
                    EXPECT_EQ(picture->GetPositionRef(), place) << qPrintable(name) << ' ' << size.width();
                }
            }
    }
    // Keeps the test from passing without having checked anything, for instance when the folder is
    // empty or the pictures are no longer recognised.
    EXPECT_GE(photographs, 5);
}

// Two paths joined by a comma in one argument must open two boards. The unknown printer is
// reported by name in a single message and does not keep the boards from opening.
TEST_F(DrawApp, TheCommandLineTakesAListAndNamesWhatIsMissing)
{
    const MessageAnswers answers;
    m_app.CarryOut(editor::CommandLine::Parse(
        {Path(u"work/plan.dmt"_s) + u',' + Path(u"show.dms"_s), u"/d"_s, u"no such printer"_s}));
    EXPECT_EQ(m_app.MainFrame().GetBoards().size(), 2);
    EXPECT_EQ(answers.texts, QStringList(u"プリンタの設定に失敗しました！ [no such printer]"_s));
}

// Printing a file that is also open must neither close that board nor open another window. There
// may or may not be a printer on the machine, so the number of messages has only an upper limit.
TEST_F(DrawApp, PrintingLeavesWhatIsOpenAlone)
{
    const CMultiSplitFrm *open = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    const MessageAnswers answers;
    m_app.CarryOut(editor::CommandLine::Parse({u"/p"_s, Path(u"work/plan.dmt"_s), Path(u"show.dms"_s)}));
    m_app.CarryOut(editor::CommandLine::Parse({u"/q"_s, Path(u"work/plan.dmt"_s)}));
    EXPECT_EQ(m_app.MainFrame().GetBoards(), QList{const_cast<CMultiSplitFrm *>(open)});
    EXPECT_LE(answers.texts.size(), 2) << "one report each at most";
    m_app.Start(editor::CommandLine::Parse({u"/q"_s, Path(u"work/plan.dmt"_s)}));
}

// A printer given on the command line counts for that line alone. An unknown one must not let the
// job go to the usual printer, a known one gets it, and the next line without a name prints on
// Office again.
TEST_F(DrawApp, ALineThatNamesAPrinterPrintsThereOrNotAtAllAndTheNextOneAsBefore)
{
    TrialPrinters printers("Office");
    const MessageAnswers answers;
    const QString plan = Path(u"work/plan.dmt"_s);
    m_app.CarryOut(editor::CommandLine::Parse({u"/d"_s, u"Nowhere"_s, u"/p"_s, plan}));
    // No job at all, not even on Office, because the printer asked for does not exist.
    EXPECT_TRUE(printers.TakeJobs().isEmpty());
    m_app.CarryOut(editor::CommandLine::Parse({u"/d"_s, u"Home"_s, u"/p"_s, plan}));
    m_app.CarryOut(editor::CommandLine::Parse({u"/p"_s, plan}));
    const QList<TrialPrinters::Job> jobs = printers.TakeJobs();
    ASSERT_EQ(jobs.size(), 2);
    EXPECT_EQ(jobs[0].printer, "Home");
    EXPECT_EQ(jobs[1].printer, "Office");
}

TEST_F(DrawApp, FilesThatDifferInCaseAreTwoWhereTheSystemSaysSo)
{
    const QString other = Path(u"work/PLAN.dmt"_s);
    // Where upper and lower case are the same to the file system, the second name already exists
    // after SetUp and there is nothing to test.
    if (QFileInfo::exists(other))
        GTEST_SKIP() << "not here";
    ASSERT_TRUE(QFile::copy(Path(u"work/plan.dmt"_s), other));
    m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    m_app.OpenDocumentFile(other);
    // A detour to the first file. It has to be recognised as the file already open, so there are
    // two boards and not three.
    m_app.OpenDocumentFile(Path(u"work/../work/plan.dmt"_s));
    EXPECT_EQ(m_app.MainFrame().GetBoards().size(), 2);
}

// Following links during a show: a target that cannot be shown gives a message and leaves the
// running show alone, a usable one replaces it. The show was started from the command line, so
// when it ends the main window must not stay behind.
TEST_F(DrawApp, AShowThatLeadsToAnotherBoardGoesOnThere)
{
    const QString first = Path(u"first.dms"_s), second = Path(u"house.tmt"_s), broken = Path(u"broken.dmt"_s);
    const QString hidden = Path(u"hidden.dmt"_s);
    ASSERT_TRUE(WriteFile(broken, QByteArray("no board")));
    {
        CMultiDoc board; // none of its pages is for a show
        board.OnNewDocument();
        PageSettings settings = board.GetPage(1)->Settings();
        settings.slide.slidePage = false;
        board.GetPage(1)->SetSettings(settings);
        ASSERT_TRUE(board.SaveCopy(hidden));
    }
    {
        NewBoard board;
        // The order gives the links their numbers: 0 leads to a broken file, 1 to a board without
        // slides, 2 back to the same board and 3 to another one.
        for (const QString &target : {broken, hidden, first, second}) {
            auto link = std::make_unique<CAppLink>();
            link->SetTarget(target);
            board.GetPage(1)
                ->Add(std::make_unique<CDrawRect>(Rect(0, 0, 500, 500), board.GetPage(1)))
                ->SetHyperLink(std::move(link));
        }
        ASSERT_TRUE(board.SaveCopy(first));
    }
    // Looks up the show anew on each call, since following a link may replace its window. The
    // result is null when no show is in front.
    const auto show = [] { return qobject_cast<CSlideShowView *>(QApplication::activeModalWidget()); };
    const auto follow = [&](int link) { emit show()->linkClicked(show()->GetDocument()->GetObjects().at(link)); };
    m_app.Start(editor::CommandLine::Parse({first}));
    ASSERT_TRUE(show());
    for (const int useless : {0, 1}) {
        const MessageAnswers told;
        // A guarded pointer becomes null if the view is destroyed, so equality shows that the very
        // same view is still running.
        const QPointer<CSlideShowView> before = show();
        follow(useless);
        EXPECT_EQ(told.texts.size(), 1);
        EXPECT_EQ(show(), before) << "the customer still sees the show";
    }
    follow(2);
    ASSERT_TRUE(show()) << "a board may begin anew";
    EXPECT_EQ(show()->GetBoard().GetPathName(), first);
    follow(3);
    ASSERT_TRUE(show());
    EXPECT_EQ(show()->GetBoard().GetPathName(), second);
    EXPECT_TRUE(m_app.MainFrame().isVisible()) << "the program goes on";
    show()->End();
    EXPECT_FALSE(m_app.MainFrame().isVisible());
}

// Destroying the window of a board during its show must end the show too, otherwise a modal view
// would remain without a board. The commands of the show have to be disabled again as well.
TEST_F(DrawApp, AShowEndsWithTheWindowOfItsBoard)
{
    m_app.TakeCommandLine({Path(u"work/plan.dmt"_s)});
    ASSERT_TRUE(QTest::qWaitFor([this] { return m_app.MainFrame().GetBoards().size() == 1; }));
    ASSERT_TRUE(m_app.Commands().execute(Cmd::RunSlideShow));
    ASSERT_TRUE(qobject_cast<CSlideShowView *>(QApplication::activeModalWidget()));
    // The parent of the board is its window on the desk; deleting it skips the questions of an
    // ordinary close.
    delete m_app.MainFrame().GetBoards().first()->parentWidget();
    EXPECT_FALSE(QApplication::activeModalWidget());
    EXPECT_FALSE(m_app.Commands().isEnabled(Cmd::NextSlide));
}

// Ink drawn in a show leads to a question when the show ends. No throws the strokes away, while
// Cancel, which a second Esc amounts to, must keep them as an object on the page. In both cases no
// loose ink remains.
TEST_F(DrawApp, WhatWasWrittenInAShowOutlastsASecondEsc)
{
    m_app.TakeCommandLine({Path(u"work/plan.dmt"_s)});
    ASSERT_TRUE(QTest::qWaitFor([this] { return m_app.MainFrame().GetBoards().size() == 1; }));
    CMultiSplitFrm &board = *m_app.MainFrame().GetBoards().first();
    for (const QMessageBox::StandardButton answer : {QMessageBox::No, QMessageBox::Cancel}) {
        ASSERT_TRUE(m_app.Commands().execute(Cmd::RunSlideShow));
        CDrawDoc &page = *board.GetView().GetDocument();
        const qsizetype before = page.GetObjects().size();
        page.GetInkStrokes().emplace_back(InkMode::Pen, CInkPenStroke::millimetre, QColor(Qt::red));
        for (const QPointF point : {QPointF(500, 500), QPointF(900, 800)})
            page.GetInkStrokes().back().AddPoint(point);
        const MessageAnswers answers({answer});
        EXPECT_TRUE(m_app.Commands().execute(Cmd::EndSlideShow));
        // The comparison counts as 1 or 0: after No the number of objects is unchanged, after
        // Cancel it is one higher.
        EXPECT_EQ(page.GetObjects().size(), before + (answer == QMessageBox::Cancel));
        EXPECT_FALSE(board.GetBoard().HasInk());
    }
}

// A file handed over while the start dialog is open must close that dialog and be opened. The flag
// offered records that the dialog was really there; without it the test would also pass if none
// had appeared.
TEST_F(DrawApp, TheStartDialogMakesWayForAFileThatIsHandedOver)
{
    m_app.GetOptions().options.startDialog = true;
    bool offered = false;
    // Runs inside the event loop of the dialog, because OfferStart does not return before the
    // dialog is gone.
    QTimer::singleShot(0, &m_app, [&] {
        offered = QApplication::activeModalWidget();
        m_app.TakeCommandLine({Path(u"work/plan.dmt"_s)});
    });
    m_app.OfferStart();
    EXPECT_TRUE(offered);
    EXPECT_TRUE(QTest::qWaitFor([this] { return m_app.MainFrame().GetBoards().size() == 1; }));
    EXPECT_FALSE(QApplication::activeModalWidget());
}

// Files handed over while a modal dialog is open must not change the board behind it. Both wait
// until it closes and are then opened in the order they came, so the last one is in front.
TEST_F(DrawApp, FilesOfFurtherStartsWaitForADialogAndKeepTheirOrder)
{
    QDialog dialog; // a print preview prints the board in front
    dialog.setModal(true);
    dialog.show();
    const QString plan = Path(u"work/plan.dmt"_s), house = Path(u"house.tmt"_s);
    m_app.TakeCommandLine({plan});
    m_app.TakeCommandLine({house});
    // Gives the queue a chance to run, so that the empty list shows that it waits and not merely
    // that it has not been reached yet.
    QTest::qWait(20);
    EXPECT_TRUE(m_app.MainFrame().GetBoards().isEmpty());
    dialog.close();
    ASSERT_TRUE(QTest::qWaitFor([this] { return m_app.MainFrame().GetBoards().size() == 2; }));
    EXPECT_EQ(m_app.MainFrame().GetActiveBoard()->GetBoard().GetPathName(), house);
}

// Two pictures without a board give one message together, not one each. With a board in the same
// list they are placed on it although it is named last, both end up selected, and their rectangles
// must not overlap.
TEST_F(DrawApp, PicturesOpenedTogetherLieBesideEachOther)
{
    QStringList pictures;
    for (const QString &name : {u"a.png"_s, u"b.png"_s}) {
        QImage image(400, 300, QImage::Format_RGB32);
        image.fill(Qt::darkCyan);
        pictures += Path(name);
        ASSERT_TRUE(image.save(pictures.last()));
    }
    const MessageAnswers answers({QMessageBox::Ok});
    m_app.OpenFiles(pictures);
    EXPECT_EQ(answers.texts.size(), 1) << "there is no board yet";
    m_app.TakeCommandLine(pictures + QStringList(Path(u"work/plan.dmt"_s)));
    ASSERT_TRUE(QTest::qWaitFor([this] { return m_app.MainFrame().GetActiveDrawView(); }));
    const CDrawObjList &placed = m_app.MainFrame().GetActiveDrawView()->GetSelection();
    ASSERT_EQ(placed.size(), 2);
    EXPECT_FALSE(placed[0]->GetPositionRef().intersects(placed[1]->GetPositionRef()));
}

// Imitates what a crashed run leaves: a copy of the board with an .ini file beside it that holds
// title, path and stamp. After the user agrees, the board is open under its original path and
// modified, and the copy is gone.
TEST_F(DrawApp, OffersWhatACrashLeft)
{
    const QString copy = Folders::user(u"backup/999999999/1.dmt"_s);
    QDir().mkpath(QFileInfo(copy).path());
    ASSERT_TRUE(QFile::copy(Path(u"work/plan.dmt"_s), copy));
    CProfile info;
    info.SetString(u"Board"_s, u"Title"_s, u"plan.dmt"_s);
    info.SetString(u"Board"_s, u"Path"_s, Path(u"work/plan.dmt"_s));
    // The stamp is that of the file as it is now. Saving therefore finds no change by others and
    // asks nothing, which the count of messages confirms at the end.
    info.SetString(u"Board"_s, u"Stamp"_s, FileStamp(Path(u"work/plan.dmt"_s)).ToText());
    ASSERT_TRUE(info.Save(copy + u".ini"_s));

    const MessageAnswers answers({QMessageBox::Ok});
    m_app.Start({});
    const CMultiSplitFrm *board = m_app.MainFrame().GetActiveBoard();
    ASSERT_TRUE(board);
    EXPECT_EQ(answers.texts, QStringList(u"前回システムが異常終了しています。\nplan.dmt を開きますか？"_s));
    EXPECT_EQ(board->GetBoard().GetPathName(), Path(u"work/plan.dmt"_s)) << "it goes on under its own name";
    EXPECT_TRUE(board->GetBoard().IsModified());
    EXPECT_FALSE(QFile::exists(copy));
    EXPECT_TRUE(m_app.SaveBoard(*m_app.MainFrame().GetActiveBoard()));
    EXPECT_EQ(answers.texts.size(), 1) << "nobody else has saved it since";
}

#ifdef Q_OS_UNIX
TEST_F(DrawApp, WorkThatComesBackOnAFullDiskKeepsItsCopy)
{
    // There is no .ini file here; the copy alone must be enough to be offered.
    const QString copy = Folders::user(u"backup/999999999/1.dmt"_s);
    QDir().mkpath(QFileInfo(copy).path());
    ASSERT_TRUE(QFile::copy(Path(u"work/plan.dmt"_s), copy));
    const MessageAnswers answers({QMessageBox::Ok, QMessageBox::Ok});
    {
        // The disk is full only while the application starts. The board must open all the same,
        // but as no new backup can be written, the old copy has to stay.
        const FullDisk disk(100);
        m_app.Start({});
    }
    EXPECT_EQ(m_app.MainFrame().GetBoards().size(), 1);
    EXPECT_EQ(answers.texts.size(), 2) << "that there is no backup is said";
    // Checks that the copy is still there and clears it away at the same time.
    EXPECT_TRUE(QFile::remove(copy));
}
#endif

// In the property bar, Tab takes over the typed value and goes to the next field; the selection on
// the page must not move. With the focus in the page, the same key selects another object.
TEST_F(DrawApp, TabBelongsToThePageOnlyWhileItHasTheKeyboard)
{
    m_app.MainFrame().show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_app.MainFrame()));
    CDrawView &view = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s))->GetView();
    // Three separate rectangles, from 0 to 200, 300 to 500 and 600 to 800, so that Tab has other
    // objects to go to.
    for (const int x : {0, 300, 600})
        AddTo<CDrawRect>(*view.GetDocument(), {x, 0, x + 200, 200});
    CDrawObj *first = view.GetDocument()->GetObjects().first();
    view.Select(first);
    m_app.Commands().refreshNow();
    QCoreApplication::processEvents(); // the bar places its fields

    auto fields = m_app.MainFrame().findChild<CPropertyBar *>()->findChildren<CNumEdit *>();
    // Only visible fields count, which makes the first two entries neighbours in the order of Tab.
    fields.removeIf([](const CNumEdit *field) { return !field->isVisible(); });
    fields[0]->setFocus();
    fields[0]->selectAll();
    QTest::keyClicks(fields[0], u"12"_s);
    QTest::keyClick(fields[0], Qt::Key_Tab);
    EXPECT_EQ(view.GetSingleSelection(), first);
    // The 12 typed into the field arrives as 120 in page units, so one unit of the field is ten of
    // the page.
    EXPECT_EQ(first->GetPositionRef().left, 120) << "what was typed counts";
    EXPECT_TRUE(fields[1]->hasFocus());

    view.setFocus();
    QTest::keyClick(&view, Qt::Key_Tab);
    EXPECT_NE(view.GetSingleSelection(), first);
}

// Starting in a combo box of the bar, Tab and Shift+Tab must both arrive inside the board in front
// without bringing another one forward. This is tried with each of the two boards in front.
TEST_F(DrawApp, TabLeadsFromTheBarsIntoTheBoardInFront)
{
    m_app.MainFrame().show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_app.MainFrame()));
    for (const QString &name : {u"work/plan.dmt"_s, u"house.tmt"_s})
        ASSERT_TRUE(m_app.OpenDocumentFile(Path(name)));
    auto *desk = m_app.MainFrame().findChild<QMdiArea *>();
    for (QMdiSubWindow *front : desk->subWindowList()) {
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) {
            desk->setActiveSubWindow(front);
            QCoreApplication::processEvents(); // the bar places its fields
            m_app.MainFrame().findChild<CPropertyBar *>()->findChild<QComboBox *>()->setFocus();
            ASSERT_FALSE(front->isAncestorOf(QApplication::focusWidget()));
            // The number of fields on the way is not fixed, so up to 50 presses are allowed. The
            // limit ends the loop if the focus goes round without reaching the board.
            for (int i = 0; i < 50 && !front->isAncestorOf(QApplication::focusWidget()); ++i) {
                QTest::keyClick(QApplication::focusWidget(), key);
                ASSERT_EQ(desk->currentSubWindow(), front) << key;
            }
            EXPECT_TRUE(front->widget()->isAncestorOf(QApplication::focusWidget())) << key;
        }
    }
}

// A rectangle is selected on the page while the list of pages has the focus. Del must then ask
// about the page and not delete the rectangle. The answer is Cancel, so the page and its one
// object both remain.
TEST_F(DrawApp, DelInAPanelIsForWhatItShows)
{
    m_app.MainFrame().show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&m_app.MainFrame()));
    CMultiSplitFrm &board = *m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    CDrawDoc &page = *board.GetView().GetDocument();
    board.GetView().Select(AddTo<CDrawRect>(page, {0, 0, 200, 200}));
    // Adds a second normal page, so that there is one that could be deleted.
    board.GetBoard().AddPage(u"次"_s);
    board.ShowPageBar(true);
    auto *pages = board.findChild<CThumbnailCtrl *>();
    m_app.Commands().refreshNow();
    pages->setFocus();
    const MessageAnswers answers({QMessageBox::Cancel});
    QTest::keyClick(pages, Qt::Key_Delete);
    EXPECT_EQ(answers.texts.size(), 1) << "whether the page shall go";
    EXPECT_EQ(page.GetObjects().size(), 1);
}

// Taking a part of the screen hides the main window for a while. When it returns, the board the
// command was meant for must be in front, not the one that was opened last.
TEST_F(DrawApp, TheBoardThatTakesAPartOfTheScreenStaysInFront)
{
    editor::CMainFrame &window = m_app.MainFrame();
    window.show();
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(board && m_app.OpenDocumentFile(Path(u"house.tmt"_s)));
    // Opening house.tmt has put that board in front, so the first one has to be activated again.
    window.ActivateBoard(board);
    ASSERT_TRUE(m_app.Commands().execute(Cmd::Screenshot));
    EXPECT_FALSE(window.isVisible());
    // The window for choosing the area comes up later, so each poll looks for it and closes it,
    // until the main window is back.
    ASSERT_TRUE(QTest::qWaitFor([&] {
        for (QWidget *area : QApplication::topLevelWidgets())
            if (qobject_cast<CScreenAreaWnd *>(area))
                area->close();
        return window.isVisible();
    }));
    EXPECT_EQ(window.GetActiveBoard(), board);
}

// Copies belong to the run that wrote them: another run sees them only after that run has ended.
// The second part shows that an unchanged board is not written again and that a changed one is.
TEST_F(DrawApp, ARunFindsTheCopiesOfAnEarlierOne)
{
    CMultiDoc board, other;
    board.OnNewDocument();
    other.OnNewDocument();
    {
        // Leaving this block without Forget stands for the crash, as the copy stays on disk.
        editor::Recovery crashed;
        board.AddPage(u"新しいページ"_s);
        board.SetTitle(u"plan.dmt"_s);
        EXPECT_TRUE(crashed.WriteBackups({&board, &other}));
        editor::Recovery next;
        EXPECT_TRUE(next.LeftBehind().isEmpty()) << "the other program still runs";
    }
    editor::Recovery next;
    const auto copies = next.LeftBehind();
    ASSERT_EQ(copies.size(), 1) << "only what was changed";
    EXPECT_EQ(copies[0].title, u"plan.dmt"_s);

    // A board that rests is not written again.
    EXPECT_TRUE(next.WriteBackups({&board}));
    const QStringList before = FilesIn(Folders::user(u"backup"_s));
    // There are two copies now, one of the earlier run and one of this run. The one of this run is
    // deleted by hand, so that a new write would show up in the count.
    QFile::remove(before[0] == copies[0].file ? before[1] : before[0]);
    EXPECT_TRUE(next.WriteBackups({&board}));
    // Still one file fewer: the board has not changed since its last copy, so the missing one is
    // not written again. After the next added page the count is back at two.
    EXPECT_EQ(FilesIn(Folders::user(u"backup"_s)).size(), before.size() - 1);
    board.AddPage(u"もう一つ"_s);
    EXPECT_TRUE(next.WriteBackups({&board}));
    EXPECT_EQ(FilesIn(Folders::user(u"backup"_s)).size(), before.size());
    // Forget removes the copy of this run and Remove that of the earlier one, after which the
    // folder must be empty.
    next.Forget(&board);
    editor::Recovery::Remove(copies[0]);
    EXPECT_TRUE(FilesIn(Folders::user(u"backup"_s)).isEmpty());
}

// Backups are written while work goes on. What is changed after the start must not get into the
// copy, and a board forgotten during the writing must leave none behind.
TEST_F(DrawApp, CopiesAreWrittenBesideTheWork)
{
    CMultiDoc board, closed;
    for (CMultiDoc *each : {&board, &closed}) {
        each->OnNewDocument();
        each->AddPage(u"新しいページ"_s);
    }
    board.SetTitle(u"plan.dmt"_s);
    {
        editor::Recovery crashed;
        bool written = false;
        // The callback reports the end of the writing. The lines that follow it may run before or
        // after that moment, and the result has to be the same.
        EXPECT_TRUE(crashed.WriteBeside({&board, &closed}, [&](const Result<> &all) { written = bool(all); }));
        board.AddPage(u"もう一つ"_s);
        crashed.Forget(&closed);
        EXPECT_TRUE(QTest::qWaitFor([&] { return written; }, 60'000)); // however busy the machine is
        // With no boards there is nothing to write, and the call says so by returning false.
        EXPECT_FALSE(crashed.WriteBeside({}, {}));
    }
    const auto copies = editor::Recovery().LeftBehind();
    ASSERT_EQ(copies.size(), 1) << "what was saved or closed meanwhile is not offered";
    EXPECT_EQ(copies[0].title, u"plan.dmt"_s);
    CMultiDoc opened;
    EXPECT_TRUE(opened.OnOpenDocument(copies[0].file));
    EXPECT_EQ(opened.GetPageCount(), board.GetPageCount() - 1) << "as it was when the writing began";
}

// With no board open, the switches for grid, rulers, guides and snapping change the options for
// new boards. A board made afterwards must show the changed values and still count as unmodified.
TEST_F(DrawApp, WithoutABoardGridAndSnappingAreThoseOfNewOnes)
{
    CommandRegistry &commands = m_app.Commands();
    // A copy and not a reference, since the commands below change the options themselves.
    const CProfileInfo before = m_app.GetOptions().options;
    for (const int command : {Cmd::ShowGrid, Cmd::ShowRulers, Cmd::ShowGuides, Cmd::SnapToGrid, Cmd::SnapToObjects})
        EXPECT_TRUE(commands.execute(command)) << command;
    EXPECT_TRUE(commands.isEnabled(Cmd::GridDialog));
    CMultiSplitFrm *board = m_app.AddNewBoard(BACKINFO(), u"neu"_s);
    const PageSettings &page = board->GetView().GetDocument()->Settings();
    EXPECT_NE(page.back.grid.shown, before.grid.shown);
    EXPECT_NE(page.rulersShown, before.rulersShown);
    EXPECT_NE(page.guidesShown, before.guidesShown);
    EXPECT_NE(board->GetBoard().DefaultAttributes().snapToGrid, before.snapToGrid);
    EXPECT_NE(board->GetBoard().DefaultAttributes().snapToObjects, before.snapToObjects);
    EXPECT_FALSE(board->GetBoard().IsModified());

    // With a board open the same command belongs to the board and modifies it. The option keeps
    // the value from before, so it still differs from the original.
    EXPECT_TRUE(commands.execute(Cmd::SnapToGrid)); // now it is the board's
    EXPECT_TRUE(board->GetBoard().IsModified());
    EXPECT_NE(m_app.GetOptions().options.snapToGrid, before.snapToGrid);
}

// The proposed name must avoid the titles of open boards, even of those that have no file. As
// 新規画像1 is taken, the dialog proposes 新規画像2, and accepting it unchanged must give that title.
TEST_F(DrawApp, ANewBoardHasANameOfItsOwn)
{
    ASSERT_TRUE(m_app.AddNewBoard(BACKINFO(), u"新規画像1"_s)); // brought back after a crash
    QTimer::singleShot(0, &m_app, [] { qobject_cast<QDialog *>(QApplication::activeModalWidget())->accept(); });
    const CMultiSplitFrm *board = m_app.NewBoard();
    ASSERT_TRUE(board);
    EXPECT_EQ(board->GetBoard().GetTitle(), u"新規画像2"_s);
}

// Changing an option of the program in its dialog must arrive in the options but not mark the open
// board as modified.
TEST_F(DrawApp, OptionsOfTheProgramDoNotChangeTheBoardInFront)
{
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    ASSERT_TRUE(board);
    QTimer::singleShot(0, &m_app, [] {
        auto *dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        for (auto *list : dialog->findChildren<QComboBox *>())
            if (list->findText(u"品名"_s) == 1) // what stands below favourites
                list->setCurrentIndex(1);
        dialog->accept();
    });
    ASSERT_TRUE(m_app.Commands().execute(Cmd::GeneralOptions));
    EXPECT_EQ(m_app.GetOptions().options.favouritesView, 1);
    EXPECT_FALSE(board->GetBoard().IsModified());
}

// The switch for the printable area must be stored when it is used and read again by the next
// application object.
TEST_F(DrawApp, ThePrintableAreaIsShownAgainInTheNextRun)
{
    ASSERT_TRUE(m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s)));
    CommandRegistry &commands = m_app.Commands();
    commands.refreshNow();
    ASSERT_TRUE(commands.execute(Cmd::ShowPrintableArea));
    const bool shown = DisplaySwitches::Get().printableArea;
    // The setting in memory is turned round first, so that the right value afterwards can only
    // come from what was stored.
    DisplaySwitches::Get().printableArea = !shown;
    {
        const editor::CDrawApp next;
        EXPECT_EQ(DisplaySwitches::Get().printableArea, shown);
    }
    // Switches back, so that the stored setting is the same as before the test.
    commands.execute(Cmd::ShowPrintableArea);
}

// Saving as a slide pack is possible only if a board is open and has a page meant for the show.
// Taking the mark from page 1 must disable the command again.
TEST_F(DrawApp, SlideCommandsNeedAPageForTheShow)
{
    const auto enabled = [&] {
        // The state of the commands is brought up to date first, as it does not follow each change
        // at once.
        m_app.Commands().refreshNow();
        return m_app.Commands().action(Cmd::SaveAsSlidePack)->isEnabled();
    };
    EXPECT_FALSE(enabled());
    CMultiSplitFrm *board = m_app.OpenDocumentFile(Path(u"work/plan.dmt"_s));
    EXPECT_TRUE(enabled());
    CDrawDoc *page = board->GetBoard().GetPage(1);
    PageSettings settings = page->Settings();
    settings.slide.slidePage = false;
    page->SetSettings(settings);
    EXPECT_FALSE(enabled());
}

// Follows a partner through preview, opening and closing. Orders from anyone else have no effect,
// a board the user had opened first stays open, and unsaved work of the partner is kept as a
// recovery copy without a question.
TEST_F(DrawApp, ThePartnerOpensSeesAndClosesItsOwnBoards)
{
    // Returns the direct answer, which only a preview has, and then waits 20 ms so that queued
    // orders can run before the next check.
    const auto order = [this](ProgramOrder what, const QString &path = {}, bool partner = true) {
        const ProgramMessage answer = m_app.TakePartnerOrder({what, {path}, {}, partner});
        QTest::qWait(20);
        return answer;
    };
    const auto boards = [this] { return m_app.MainFrame().GetBoards().size(); };
    const QString plan = Path(u"work/plan.dmt"_s), house = Path(u"house.tmt"_s);
    EXPECT_EQ(order(ProgramOrder::Preview, plan).data, *ReadDocumentThumbnail(plan));
    EXPECT_EQ(order(ProgramOrder::Preview, plan, false).order, ProgramOrder::None);
    EXPECT_EQ(order(ProgramOrder::Preview, Path(u"missing.dmt"_s)).order, ProgramOrder::None);

    order(ProgramOrder::OpenFile, plan, false);
    EXPECT_EQ(boards(), 0) << "anyone may speak, only the partner gives orders";
    m_app.OpenDocumentFile(house);
    // This board is already open, so it is only brought to the front and does not count as one of
    // the partner's. That is why it survives CloseAll.
    order(ProgramOrder::OpenFile, house);
    order(ProgramOrder::OpenFile, plan);
    ASSERT_EQ(boards(), 2);

    // The user is in a dialog: the order waits for its end.
    QDialog dialog;
    dialog.setModal(true);
    dialog.show();
    // The last board is plan.dmt, the partner's own. With the added page it would raise the
    // question about saving if it were closed in the ordinary way.
    m_app.MainFrame().GetBoards().last()->GetBoard().AddPage(u"新しいページ"_s);
    order(ProgramOrder::CloseAll);
    EXPECT_EQ(boards(), 2);
    dialog.close();
    const MessageAnswers none;
    EXPECT_TRUE(QTest::qWaitFor([&] { return boards() == 1; }));
    EXPECT_EQ(m_app.MainFrame().GetBoards().first()->GetBoard().GetPathName(), house) << "the user's own stays";
    EXPECT_EQ(none.texts, QStringList());
    const QStringList copies = FilesIn(Folders::user(u"backup"_s));
    ASSERT_EQ(copies.size(), 1) << "what was not saved is not lost";
    CMultiDoc kept;
    ASSERT_TRUE(kept.OnOpenDocument(copies.first()));
    // The copy contains the page added last, so it was made from the state at closing and not from
    // the file.
    EXPECT_EQ(kept.GetPage(kept.GetPageCount() - 1)->GetName(), u"新しいページ"_s);
}

// A print preview the partner has asked for must not block its next order: CloseAll dismisses it
// and closes the board. Afterwards an order to print a missing file gives a message and hides the
// window, as no board of the user is open.
TEST_F(DrawApp, ThePartnersPreviewMakesWayForItsNextOrder)
{
    m_app.Show();
    m_app.TakePartnerOrder({ProgramOrder::OpenFile, {Path(u"work/plan.dmt"_s)}, {}, true});
    m_app.TakePartnerOrder({ProgramOrder::ShowMaximized, {}, {}, true});
    QTimer next; // the preview has an event loop of its own
    bool maximized = false;
    // Waits until the preview is up, notes whether the window is maximized and sends the next
    // order from inside the preview's event loop. Stopping first keeps the order from being sent
    // twice.
    QObject::connect(&next, &QTimer::timeout, &next, [&] {
        if (!QApplication::activeModalWidget())
            return;
        next.stop();
        maximized = m_app.MainFrame().isMaximized();
        m_app.TakePartnerOrder({ProgramOrder::CloseAll, {}, {}, true});
    });
    next.start(20);
    EXPECT_TRUE(QTest::qWaitFor([&] { return maximized && m_app.MainFrame().GetBoards().isEmpty(); }));
    EXPECT_TRUE(maximized);
    EXPECT_FALSE(QApplication::activeModalWidget());

    const MessageAnswers answers({QMessageBox::Ok});
    m_app.TakePartnerOrder({ProgramOrder::PrintFile, {Path(u"missing.dmt"_s)}, {}, true});
    EXPECT_TRUE(QTest::qWaitFor([&] { return !answers.texts.isEmpty(); }));
    EXPECT_FALSE(m_app.MainFrame().isVisible());
    // A window hidden by a print order must be able to return when it is needed again.
    m_app.MainFrame().ComeToFront();
    EXPECT_TRUE(m_app.MainFrame().isVisible());
}
