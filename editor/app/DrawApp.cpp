/*
 * Ties the main window, the options, the slide show and the backups together and carries out
 * command lines. The constructor hooks the frame's signals and binds the commands; from then on
 * control comes from signals, commands and the backup timer. The options are the shared state:
 * Show() puts them into the window, and TakeWindowOptions() reads them back before they are saved.
 * Work that could disturb the user waits until MustOthersWait() is false. A board opened for a
 * slide show is remembered in m_slideFile, so that the end of the show can close it.
 */
#include "editor/app/DrawApp.h"

#include "common/FirstOperationDlg.h"
#include "common/Messages.h"
#include "common/SessionPrinter.h"
#include "common/WhenFree.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/Menus.h"
#include "editor/app/SlideShow.h"
#include "editor/commands/Cmd.h"
#include "editor/commands/CommandTable.h"
#include "editor/dialogs/DialogCommands.h"
#include "editor/dialogs/ValueDialogs.h"
#include "editor/dialogs/program/ProfileDlg.h"
#include "editor/document/Derived.h"
#include "editor/document/MultiDoc.h"
#include "editor/equipment/favourites/KT4Bar.h"
#include "editor/equipment/lists/ListCommands.h"
#include "editor/equipment/placing/EquipmentCommands.h"
#include "editor/export/BatchWork.h"
#include "editor/export/PrintPreview.h"
#include "editor/export/Printing.h"
#include "editor/frame/FileBar.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PageCommands.h"
#include "editor/view/AskForPictures.h"
#include "editor/view/DisplaySwitches.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/ViewCommands.h"
#include "platform/Paths.h"

#include <QApplication>
#include <QStatusBar>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

constexpr int firstRecentCommand = Cmd::RecentFile1;
// The look is stored as a command number counted from here, not as a plain index.
constexpr int firstLookCommand = Cmd::LookOffice2000;
constexpr int backupRetry = 1000; // milliseconds, while the user is in the middle of something

// Assigns through the base type, so a CProfileInfo passed as target takes only its UserOptions
// part and keeps the rest.
void CopyUserOptions(const UserOptions &from, UserOptions &to)
{
    to = from;
}

// Pages have a grid and rulers of their own: what the user switches in the options holds for all of them.
void ShowOnPages(CMultiSplitFrm &frame, const CProfileInfo &before, const CProfileInfo &after)
{
    // Only a switch that changed is handed on. If the grid is turned on and the rulers are left
    // alone, each page gets the grid but keeps its own ruler setting.
    const bool grid = after.grid.shown != before.grid.shown, rulers = after.rulersShown != before.rulersShown;
    if (!grid && !rulers)
        return;
    // One transaction spans the loop, so the change to all pages is committed as one.
    Transaction change(frame.GetView(), UndoScope::Board);
    for (CDrawDoc *page : frame.GetBoard().GetPages())
        page->ChangeSettings([&](PageSettings &settings) {
            if (grid)
                settings.back.grid.shown = after.grid.shown;
            if (rulers)
                settings.rulersShown = after.rulersShown;
        });
    change.commit();
}

} // namespace

// The frame is built from the commands and the retouch trip from the frame, so the order in which
// these members are declared in the class matters.
CDrawApp::CDrawApp()
    : m_commands(std::make_unique<CommandRegistry>(EditorCommands())),
      m_frame(std::make_unique<CMainFrame>(*m_commands)), m_retouch(std::make_unique<RetouchTrip>(*m_frame))
{
    connect(m_frame.get(), &CMainFrame::boardClosing, this, [this](CMultiSplitFrm *board, bool &refuse) {
        // While the program ends, the closing handler has already asked about each board, so
        // m_ending keeps the question from coming twice.
        refuse = !m_ending && !MayClose(*board);
        if (!refuse)
            GiveUp(board->GetBoard());
    });
    // All boards are asked about before the first is given up. One refusal therefore leaves the
    // program and its boards as they were, even when others have already agreed.
    connect(m_frame.get(), &CMainFrame::closing, this, [this](bool &refuse) {
        for (CMultiSplitFrm *board : m_frame->GetBoards()) {
            if (!MayClose(*board)) {
                refuse = true;
                return;
            }
        }
        if (m_retouch->IsWaiting()) { // its board changes once more
            refuse = true;
            return;
        }
        // Set only when nothing can refuse any more; from here on boards close without a question.
        m_ending = true;
        for (CMultiDoc *board : OpenBoards())
            GiveUp(*board);
        // Beside a partner the window stands where the other program put it, and that place must
        // not replace the user's own.
        if (!m_besidePartner)
            m_options.environment.windowPlace = m_frame->GetPlacement();
        m_options.windowState = m_frame->saveState();
        // Collects bars, shortcuts and look from the window first, because SaveOptions() writes
        // only what m_options holds.
        TakeWindowOptions();
        SaveOptions();
    });
    // Runs after each command and, through a queued connection, after the focus has moved, so it
    // acts once the focus change itself is over.
    const auto keepOptions = [this] {
        TakeWindowOptions();
        m_options.SaveChanges();
    };
    connect(m_commands.get(), &CommandRegistry::executed, this, keepOptions);
    // Panes and dialogs change some, too. Then the user turns to something else.
    connect(qApp, &QGuiApplication::focusObjectChanged, this, keepOptions, Qt::QueuedConnection);
    connect(m_frame.get(), &CMainFrame::filesDropped, this, &CDrawApp::OpenFiles);
    // An empty text means that there is no obstacle; otherwise it tells the user to open a board.
    m_commands->setCommonReason(
        [this] { return m_frame->GetActiveBoard() ? QString() : u"ボードを開くと使えます。"_s; });
    // Has to be set before keepOptions first runs, since that copies the switch back into the
    // options.
    DisplaySwitches::Get().printableArea = m_options.environment.printableArea;
    BindCommands();
    BindRecentFiles(*m_commands, firstRecentCommand, Options::maxRecent, m_options.RecentFiles(),
                    [this](const QString &path) {
                        // A file that is gone leaves the list, but opening it is still tried, so
                        // that the user gets the message.
                        if (!QFileInfo::exists(path))
                            m_options.RemoveRecentFile(path);
                        OpenDocumentFile(path);
                    });
    BindFileBar();
    BindSlideShow();
    BindPageCommands(
        *m_commands, [this] { return m_frame->GetActiveBoard(); }, [this] { return OpenBoards(); });
    BindViewCommands(
        *m_commands, m_frame->Tools(), [this] { return m_frame->GetActiveDrawView(); }, &m_options.options);
    BindEquipmentCommands(*m_commands, [this] { return m_frame->GetActiveDrawView(); });
    BindDialogCommands(
        *m_commands, [this] { return m_frame->GetActiveDrawView(); }, &m_options.options,
        [this](const QString &board) { ShowLinkedBoard(board); });
    BindListCommands(
        *m_commands, [this] { return m_frame->GetActiveDrawView(); }, m_options.environment, m_frame.get());
    AddProductBars(
        *m_frame, *m_commands, [this] { return m_frame->GetActiveDrawView(); }, m_options, &m_frame->FileBar());

    // Plans, texts and drawings have folders of their own; pictures of other kinds share the image
    // folder.
    const auto folderOf = [](PictureFiles kind) {
        return kind == PictureFiles::Plans      ? FolderOf::Building
               : kind == PictureFiles::Texts    ? FolderOf::Text
               : kind == PictureFiles::Drawings ? FolderOf::Drawing
                                                : FolderOf::Image;
    };
    SetPictureFolder({[this, folderOf](PictureFiles kind) { return m_options.StartFolder(folderOf(kind)); },
                      [this, folderOf](PictureFiles kind, const QString &folder) {
                          m_options.environment.folders[folderOf(kind)].last = folder;
                      }});

    // Single shot, because WriteBackups() starts it anew each time, with either the short retry or
    // the full interval.
    m_backupTimer.setSingleShot(true);
    connect(&m_backupTimer, &QTimer::timeout, this, &CDrawApp::WriteBackups);
    StartBackupTimer();
}

CDrawApp::~CDrawApp()
{
    // The functions set in the constructor hold this object, so they are replaced before it goes.
    SetPictureFolder({});
}

// The pointers are borrowed from the frames and hold only as long as the boards stay open.
QList<CMultiDoc *> CDrawApp::OpenBoards() const
{
    QList<CMultiDoc *> boards;
    for (const CMultiSplitFrm *board : m_frame->GetBoards())
        boards += &board->GetBoard();
    return boards;
}

// ---- Options

// An open board has options of its own. What concerns the user and not the board is the program's all the same.
void CDrawApp::EditOptions()
{
    CMultiSplitFrm *board = m_frame->GetActiveBoard();
    // A copy of the board's options, or of the program's when no board is open. The user's part
    // then comes from the program, so the dialog shows the current values of it in either case.
    CProfileInfo shown = board ? board->GetBoard().DefaultAttributes() : m_options.options;
    CProfileInfo &program = m_options.options;
    CopyUserOptions(program, shown);
    CProfileDlg dialog(shown, m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return;
    // The user's part goes to the program and from there to all open boards, whichever board the
    // dialog was opened for.
    CopyUserOptions(dialog.GetOptions(), program);
    GiveUserOptions();
    // The comparison comes after GiveUserOptions(), which has already brought the user's part into
    // the board. A change that concerns only the user thus finds both sides equal and does not
    // mark the board as modified.
    if (!board) {
        program = dialog.GetOptions();
    } else if (CProfileInfo &own = board->GetBoard().DefaultAttributes(); !(own == dialog.GetOptions())) {
        own = dialog.GetOptions();
        board->GetBoard().SetModifiedFlag();
    }
    // The interval or the switch for backups may have changed; this also starts the waiting time
    // afresh.
    StartBackupTimer();
    if (board) {
        // Here shown stands for the state before the dialog, which is needed to tell what was
        // switched.
        ShowOnPages(*board, shown, dialog.GetOptions());
        RenewDerived(board->GetBoard());
        emit board->GetBoard().undoChanged(); // lists of products follow
        board->GetView().viewport()->update();
    }
}

void CDrawApp::GiveUserOptions()
{
    for (const CMultiDoc *each : OpenBoards())
        CopyUserOptions(m_options.options, each->DefaultAttributes());
}

CMultiSplitFrm *CDrawApp::ShowBoard(std::unique_ptr<CMultiDoc> board)
{
    // Must come before the move, after which the board belongs to the frame.
    CopyUserOptions(m_options.options, board->DefaultAttributes());
    return m_frame->AddBoard(std::move(board));
}

void CDrawApp::TakeWindowOptions()
{
    // The pairs point into m_options.environment, so this assignment changes the options
    // themselves.
    for (const auto &[command, shown] : ShownBars())
        *shown = m_commands->action(command)->isChecked();
    m_options.environment.printableArea = DisplaySwitches::Get().printableArea;
    m_options.toolBars = m_frame->GetBars();
    m_options.shortcuts = m_commands->GetChangedShortcuts();
    // The counterpart of the subtraction in Show(): look 2 is kept as firstLookCommand + 2 and
    // comes back as 2.
    m_options.look = firstLookCommand + int(currentLook());
}

void CDrawApp::SaveOptions()
{
    ShowFailure(m_frame.get(), m_options.Save());
}

void CDrawApp::StartBackupTimer()
{
    // Ten minutes make 600000 milliseconds. Zero or negative minutes stop the timer just as
    // switching backups off does. Starting a timer that runs begins its interval again.
    if (const int minutes = m_options.options.backupMinutes; m_options.options.autoBackup && minutes > 0)
        m_backupTimer.start(minutes * 60000);
    else
        m_backupTimer.stop();
}

// One bar for all kinds of files: its command opens it, changes what it shows, or closes it.
void CDrawApp::BindFileBar()
{
    struct Mode
    {
        int command;
        FileBarMode mode;
        // The two folders StartFolder() chooses from; a folder the user picks is remembered under
        // the second. They differ only for object files, which have Favourites as the fixed one
        // and share the remembered one with pictures.
        FolderOf fixed, last = fixed;
    };
    // Static, because the bound functions keep references to the rows long after this method has
    // returned.
    static constexpr Mode modes[] = {
        {Cmd::BrowsePictures, FileBarMode::Pictures, FolderOf::Image},
        {Cmd::BrowseScalePictures, FileBarMode::Plans, FolderOf::Building},
        {Cmd::BrowseDrawings, FileBarMode::Drawings, FolderOf::Drawing},
        {Cmd::BrowseVideos, FileBarMode::Movies, FolderOf::Video},
        {Cmd::BrowseSounds, FileBarMode::Sounds, FolderOf::Sound},
        {Cmd::BrowseObjectFiles, FileBarMode::Objects, FolderOf::Favourites, FolderOf::Image},
        {Cmd::BrowseTextFiles, FileBarMode::Texts, FolderOf::Text},
        {Cmd::BrowseEquipmentPictures, FileBarMode::EquipmentPictures, FolderOf::Image},
    };
    CImViewBar &bar = m_frame->FileBar();
    for (const Mode &row : modes) {
        m_commands->bind(
            row.command,
            [this, &row, &bar] {
                // The command closes the bar only when it already shows this kind in front. When
                // it shows another kind or is hidden behind a tab, the command switches it over
                // instead.
                if (bar.IsInFront() && bar.GetMode() == row.mode)
                    bar.SetAllShown(false);
                else
                    bar.Show(row.mode, m_options.StartFolder(row.fixed, row.last));
            },
            [this, &row, &bar] {
                return CommandState{m_frame->GetActiveBoard() != nullptr, bar.IsInFront() && bar.GetMode() == row.mode};
            });
    }
    connect(&bar, &CImViewBar::fileChosen, this, [this, &bar](const QString &path) {
        if (CDrawView *view = m_frame->GetActiveDrawView()) {
            // Stays zero for files that are not plans. For a plan the user gives the denominator
            // first, and cancelling inserts nothing.
            double planScale = 0;
            if (bar.GetMode() == FileBarMode::Plans) {
                CImageResDlg dialog(100, m_frame.get());
                if (dialog.exec() != QDialog::Accepted)
                    return;
                planScale = dialog.GetDenominator();
            }
            InsertFiles(*view, {path}, view->FreeMiddle(), planScale);
        }
    });
    connect(&bar, &CImViewBar::folderChosen, this, [this, &bar](const QString &folder) {
        // Stored under the row's last folder, so browsing object files changes the folder
        // remembered for images.
        for (const Mode &row : modes)
            if (row.mode == bar.GetMode())
                m_options.environment.folders[row.last].last = folder;
    });
    connect(&bar, &QDockWidget::visibilityChanged, m_commands.get(), &CommandRegistry::refresh);
    connect(&bar, &QDockWidget::visibilityChanged, this, [this, &bar](bool seen) { // by its tab
        // Reached through its tab, the bar may not have been given any folder yet, so it starts
        // with pictures. Once filled, it keeps what it shows.
        if (seen && !bar.IsFilled())
            bar.Show(FileBarMode::Pictures, m_options.StartFolder(FolderOf::Image));
    });
}

void CDrawApp::BindSlideShow()
{
    m_show = std::make_unique<SlideShow>(
        *m_commands, [this] { return m_frame->GetActiveBoard(); }, m_frame.get());
    connect(m_show.get(), &SlideShow::boardWanted, this, &CDrawApp::ShowLinkedBoard);
    // The outcome goes to the show through its Tell(), not to the status bar of the main window.
    connect(m_show.get(), &SlideShow::printWanted, this, [this](const CMultiDoc &sheets, QWidget *window) {
        m_show->Tell(PrintWithDialog(*sheets.GetFirstShownPage(), window));
    });
    connect(m_show.get(), &SlideShow::previewWanted, this, [this](const CMultiDoc &sheets, QWidget *window) {
        CPrintPreview preview({}, m_commands->action(Cmd::ClosePreview), window);
        // The guarded pointer turns null by itself when the local preview goes out of scope.
        m_preview = &preview;
        connect(&preview, &CPrintPreview::printWanted, this,
                [&](const CDrawDoc &inView) { m_show->Tell(PrintWithDialog(inView, &preview)); });
        // Whether the close command is enabled depends on m_preview, so the refresh has to follow
        // that assignment.
        m_commands->refreshNow();
        preview.ShowBoardOf(*sheets.GetFirstShownPage());
        preview.exec();
    });
    connect(m_show.get(), &SlideShow::ended, this, [this](CMultiSplitFrm *board) {
        // Shows of boards that were open anyway end without closing anything.
        if (board != m_slideFile)
            return;
        // Cleared before the window closes, so that another ended signal for the same board finds
        // nothing to do.
        m_slideFile = nullptr;
        // A board with changes stays open, and then the program stays as well.
        if (!board->GetBoard().IsModified())
            board->parentWidget()->close();
        // Ends the program only if it was started just for a show, no handed-over command line
        // waits and no board is left.
        if (m_onlyShows && m_waiting.isEmpty() && m_frame->GetBoards().isEmpty())
            m_frame->close();
        m_onlyShows = false;
    });
    m_commands->bind(Cmd::OpenSlides, [this] {
        const QString path = AskForBoard(u"スライドを開く"_s, u"スライド(*.dms)|*.dms||"_s, FolderOf::SlideOpen);
        if (!path.isEmpty())
            RunSlideFile(path);
    });
}

// A show that runs goes on when the board cannot be shown.
void CDrawApp::RunBoard(const QString &path, bool closes)
{
    // Comparing the number of boards tells a newly opened one from one that was merely brought to
    // the front. With two boards before and two after, isOpened is false and the board will not be
    // closed after the show.
    const qsizetype before = m_frame->GetBoards().size();
    CMultiSplitFrm *board = OpenDocumentFile(path);
    const bool isOpened = m_frame->GetBoards().size() > before; // else the user may have it open
    if (!board || !m_show->CanShow(*board)) {
        if (isOpened && m_show->IsRunning()) {
            board->GetBoard().SetModifiedFlag(false); // a damaged one would ask to be saved, in front of the customer
            board->parentWidget()->close();
        }
        // If no show is running either, the program no longer counts as one that only shows, and
        // stays open for the user. With a show running the flag keeps its value.
        m_onlyShows &= m_show->IsRunning();
        return;
    }
    // Worked out before m_slideFile is cleared. A slide file that links to itself must still be
    // closed at the end, though it was not opened just now.
    closes = board == m_slideFile || (closes && isOpened);
    if (board == m_slideFile) // it leads to itself
        m_slideFile = nullptr;
    const bool onlyShows = std::exchange(m_onlyShows, false); // the program ends with the last show, not with this one
    // Comes before the new board goes into m_slideFile, so that a file from the previous show can
    // still be closed by the ended handler. That handler also resets m_onlyShows, which is why the
    // flag is set aside and put back.
    m_show->End();
    m_show->Start(*board);
    m_onlyShows = onlyShows;
    if (closes)
        m_slideFile = board;
}

// ---- Start

// The commands that show the bars, and where the settings keep that.
std::array<std::pair<int, bool *>, 3> CDrawApp::ShownBars()
{
    CEnviron &environment = m_options.environment;
    return {{{Cmd::ShowStandardBar, &environment.toolBar},
             {Cmd::ShowPropertyBar, &environment.propertyBar},
             {Cmd::ShowStatusBar, &environment.statusBar}}};
}

void CDrawApp::Show()
{
    // The clamp keeps a stored number outside the known looks from giving an invalid one: anything
    // below the first look becomes 0, anything above the last becomes lookCount - 1.
    m_frame->SetLook(Look(std::clamp(m_options.look - firstLookCommand, 0, lookCount - 1)));
    m_frame->SetBars(m_options.toolBars);
    // Comes after SetBars(), since restoring a main window's state reaches only the bars and panes
    // that exist by then.
    m_frame->restoreState(m_options.windowState);
    // The checks below read the actions, so these must match the restored window first.
    m_commands->refreshNow();
    // These commands toggle, so each is run only where the window differs from the setting.
    for (const auto &[command, shown] : ShownBars())
        if (m_commands->action(command)->isChecked() != *shown)
            m_commands->execute(command);
    m_commands->SetShortcuts(m_options.shortcuts);
    m_frame->ShowWithPlacement(m_options.environment.windowPlace);
}

void CDrawApp::Start(const CommandLine &line)
{
    // A line that asks to quit is carried out without showing the window or asking about backups.
    if (!line.quits) {
        Show();
        RecoverBackups();
    }
    // Evaluated after the recovery, because a recovered board must keep the program open when the
    // show ends. Exactly one order, to open one slide file, qualifies.
    m_onlyShows = line.items.size() == 1 && line.items.first().order == CommandLine::Order::Open &&
                  IsSlideFileExt(line.items.first().text) && m_frame->GetBoards().isEmpty();
    CarryOut(line);
}

void CDrawApp::TakeCommandLine(const QStringList &arguments)
{
    if (arguments.isEmpty())
        return;
    // An open start dialog would keep the user busy and so hold up the new line.
    if (m_startDialog)
        m_startDialog->reject();
    m_waiting += arguments;
    // Each call lines up one run, and each run takes one line, the oldest first. The list may have
    // been emptied by TakeWaiting() meanwhile, hence the check.
    const auto next = [this] {
        if (!m_waiting.isEmpty())
            CarryOut(CommandLine::Parse(m_waiting.takeFirst()));
    };
    RunWhenFree(this, next, [this] { return MustOthersWait(); });
}

void CDrawApp::CarryOut(const CommandLine &line)
{
    // Remembered so that, for a partner, the boards opened by this line can be told from those
    // already there.
    const QList<CMultiSplitFrm *> before = m_frame->GetBoards();
    QStringList failures, files;
    const bool prints = std::ranges::count(line.items, CommandLine::Order::Print, &CommandLine::Item::order) > 0;
    // Taken only when the line prints, and held until the method returns, so it spans each printer
    // selection and print order in between.
    const std::shared_ptr<void> ofUser = prints ? SessionPrinter::KeepChoice() : nullptr;
    bool hasPrinter = true;
    for (const auto &[order, text] : line.items) {
        switch (order) {
        case CommandLine::Order::NewBoard:
            NewBoard();
            break;
        case CommandLine::Order::ChooseTemplate:
            m_commands->execute(Cmd::OpenTemplate);
            break;
        // Slide files start a show and boards are opened at once. Other files are collected, so
        // that they can be placed together.
        case CommandLine::Order::Open:
            if (IsSlideFileExt(text))
                RunSlideFile(text);
            else if (IsBoardFileExt(text))
                OpenDocumentFile(text);
            else
                files += text;
            break;
        case CommandLine::Order::Begin:
            ReadTemplate(text);
            break;
        case CommandLine::Order::Print: { // from the file: what the user has open stays as it is
            // After a failed printer selection the following files are not printed, rather than
            // coming out on some other printer. A later selection that succeeds lets printing go
            // on.
            if (!hasPrinter)
                break;
            const Result<QString> printed = PrintFile(text, {});
            // Printing may succeed and still have something to say; an empty notice is not
            // reported.
            if (const QString notice = printed ? *printed : ReasonOf(printed.error()); !notice.isEmpty())
                failures += u"%1 [%2]"_s.arg(notice, text);
            break;
        }
        case CommandLine::Order::SelectPrinter:
            hasPrinter = SessionPrinter::Select(text);
            if (!hasPrinter)
                failures += u"プリンタの設定に失敗しました！ [%1]"_s.arg(text);
            break;
        }
    }
    // Comes after the loop, so a picture named before a board on the same line finds that board
    // already open.
    OpenFiles(files);
    if (!line.partner.isEmpty())
        for (CMultiSplitFrm *board : m_frame->GetBoards())
            if (!before.contains(board))
                m_partnerBoards += board;
    if (line.lacksFiles)
        failures += u"ファイルがありません！"_s;
    // One message for the whole line, so a failure does not hold up the orders after it.
    if (!failures.isEmpty())
        AppMessageBox(m_frame.get(), failures.join(u'\n'));
}

void CDrawApp::OfferStart()
{
    if (!m_frame->GetBoards().isEmpty() || !m_options.options.startDialog)
        return;
    CFirstOperationDlg dialog({{Cmd::New, u"new"_s, u"新しくdadivavを作成する"_s},
                               {Cmd::Open, u"open"_s, u"既存のdadivavを開く"_s},
                               {Cmd::OpenTemplate, u"template"_s, u"テンプレートを読み込む"_s},
                               {Cmd::EditTemplate, u"template-edit"_s, u"テンプレートを編集する"_s}},
                              {}, m_frame.get());
    // Lets TakeCommandLine() reject the dialog while exec() runs below. The pointer is guarded and
    // becomes null with the dialog.
    m_startDialog = &dialog;
    dialog.exec();
    // Taken over however the dialog was closed, also when it was rejected.
    m_options.options.startDialog = dialog.ShowAtStart();
    if (dialog.GetChoice())
        m_commands->execute(dialog.GetChoice());
    else
        OpenFiles(dialog.GetFiles());
}

void CDrawApp::RecoverBackups()
{
    // An answer other than Remove or Open leaves the copy where it is, and so does a copy that
    // cannot be opened.
    for (const Recovery::Copy &copy : m_recovery.LeftBehind()) {
        const RecoveryAnswer answer = AskToRecover(m_frame.get(), copy.title);
        if (answer == RecoveryAnswer::Remove)
            Recovery::Remove(copy);
        if (answer != RecoveryAnswer::Open)
            continue;
        auto board = MakeBoard();
        if (ShowFailure(m_frame.get(), board->OnOpenDocument(copy.file)))
            continue;
        // It goes on under its own name, as work that is not saved yet.
        board->SetDocumentPath(copy.originalPath);
        // Gives the board the stamp kept with the copy, since the file just read was the copy and
        // not the original.
        board->SetFileStamp(copy.original);
        board->SetTitle(copy.title);
        board->SetModifiedFlag();
        // The new backup is written before the old copy is removed, so the unsaved work is on disk
        // throughout. It also has to come before the board is moved into its window.
        const Result<> written = m_recovery.WriteBackups({board.get()});
        ShowBoard(std::move(board));
        if (written)
            Recovery::Remove(copy); // else it is still the only one
        else
            TellOfBackup(written);
    }
}

// Counts a running show, an open popup and a pressed mouse button as busy, besides what
// IsUserBusy() reports.
bool CDrawApp::MustOthersWait() const
{
    return IsUserBusy() || m_show->IsRunning() || QApplication::activePopupWidget() ||
           QApplication::mouseButtons() != Qt::NoButton;
}

void CDrawApp::WriteBackups()
{
    // Tries again after a second instead of dropping this backup until the next full interval.
    if (MustOthersWait()) {
        m_backupTimer.start(backupRetry);
        return;
    }
    const QString message = u"バックアップ作成中です"_s;
    QStatusBar *status = m_frame->statusBar();
    // The function passed here receives the result when writing is over; the return value only
    // says whether it has begun.
    const bool begun = m_recovery.WriteBeside(OpenBoards(), [this, status, message](const Result<> &written) {
        // Another message may have taken the place of this one meanwhile, and that one must stay.
        if (status->currentMessage() == message)
            status->clearMessage();
        TellOfBackup(written);
    });
    if (begun)
        status->showMessage(message);
    // The next interval is started whether or not writing has begun.
    StartBackupTimer();
}

void CDrawApp::KeepWork()
{
    // Ends any editing first, so that what is being typed is part of the board when the copies are
    // written.
    for (CMultiSplitFrm *board : m_frame->GetBoards())
        board->GetView().EndEditing();
    (void)m_recovery.WriteBackups(OpenBoards());
}

// Once, until it works again.
void CDrawApp::TellOfBackup(const Result<> &written)
{
    // Only a failure has to wait, since it opens a message box. Success goes straight on to reset
    // the flag.
    if (!written && MustOthersWait())
        return RunWhenFree(
            this, [this, written] { TellOfBackup(written); }, [this] { return MustOthersWait(); });
    // The exchange stores the new state and yields the old one. Two failures in a row give one
    // message; failure, success, failure give two, because the success clears the flag.
    if (const bool told = std::exchange(m_backupFailed, !written); told || written)
        return;
    AppMessageBox(m_frame.get(),
                  written.error().is(ErrorCode::DiskFull)
                      ? u"ディスクの空き容量が不足しているため、自動バックアップを作成できません。\n"
                        "不要なファイルを削除するか、別のディスクに保存してください。"_s
                      : u"自動バックアップを作成できません。\nこまめに保存してください。"_s,
                  QMessageBox::Warning);
}

} // namespace editor
