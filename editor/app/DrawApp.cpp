#include "editor/app/DrawApp.h"

#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/ProgressDlg.h"
#include "editor/dialogs/BootDlg.h"
#include "editor/dialogs/DialogCommands.h"
#include "editor/dialogs/EnvironDlg.h"
#include "editor/dialogs/NewDlg.h"
#include "editor/dialogs/ProfileDlg.h"
#include "editor/dialogs/ValueDialogs.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/TemplateDesign.h"
#include "editor/export/LayoutFiles.h"
#include "editor/export/PageExport.h"
#include "editor/export/Printing.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/FileBar.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PageCommands.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "editor/view/ViewCommands.h"
#include "imaging/BoardHead.h"
#include "pickers/TemplatePicker.h"
#include "platform/Paths.h"

#include <QApplication>

using namespace Qt::StringLiterals;

namespace editor {

namespace {

constexpr int firstRecentCommand = 57616;
constexpr int firstLookCommand = 36398;
constexpr int backupRetry = 1000; // milliseconds, while the user is in the middle of something

const QString boardFilters = u"ボード(*.dmt)|*.dmt|すべてのボード(*.dmt,*.tmt,*.dms,*.tmd)|*.dmt;*.tmt;*.dms;*.tmd||"_s;

struct SaveKind
{
    const char16_t *extension, *title, *filter;
    FolderOf fixed;
    LastFolderOf last;
};
constexpr SaveKind saveKinds[] = {
    {u"dmt", u"名前を付けて保存", u"dadivav(*.dmt)|*.dmt||", FolderOf::Save, LastFolderOf::Save},
    {u"tmt", u"テンプレートとして保存", u"テンプレート (*.tmt)|*.tmt||", FolderOf::TemplateSave,
     LastFolderOf::TemplateSave},
    {u"dms", u"スライドとして保存", u"スライド (*.dms)|*.dms||", FolderOf::SlideSave, LastFolderOf::SlideSave},
    {u"tmd", u"テンプレートデザインとして保存", u"テンプレートデザイン (*.tmd)|*.tmd||", FolderOf::DesignSave,
     LastFolderOf::DesignSave},
};

} // namespace

CDrawApp::CDrawApp()
    : m_commands(std::make_unique<CommandRegistry>()), m_frame(std::make_unique<CMainFrame>(*m_commands))
{
    connect(m_frame.get(), &CMainFrame::boardClosing, this, [this](CMultiSplitFrm *board, bool &refuse) {
        refuse = !m_ending && !MayClose(*board);
        if (!refuse)
            m_recovery.Forget(&board->GetBoard());
    });
    connect(m_frame.get(), &CMainFrame::closing, this, [this](bool &refuse) {
        for (CMultiSplitFrm *board : m_frame->GetBoards()) {
            if (!MayClose(*board)) {
                refuse = true;
                return;
            }
        }
        m_ending = true;
        for (const CMultiDoc *board : OpenBoards())
            m_recovery.Forget(board);
        m_options.environment.windowPlace = m_frame->GetPlacement();
        m_options.windowState = m_frame->saveState();
        m_options.look = firstLookCommand + int(currentLook());
        SaveOptions();
    });
    connect(m_frame.get(), &CMainFrame::boardsDropped, this, [this](const QStringList &paths) {
        for (const QString &path : paths)
            OpenDocumentFile(path);
    });
    BindCommands();
    BindRecentFiles();
    BindFileBar();
    BindPageCommands(
        *m_commands, [this] { return m_frame->GetActiveBoard(); }, [this] { return OpenBoards(); });
    BindViewCommands(*m_commands, m_frame->Tools(), [this] { return m_frame->GetActiveDrawView(); });
    BindDialogCommands(
        *m_commands, [this] { return m_frame->GetActiveDrawView(); }, &m_options.options);

    m_backupTimer.setSingleShot(true);
    connect(&m_backupTimer, &QTimer::timeout, this, &CDrawApp::WriteBackups);
    StartBackupTimer();
}

CDrawApp::~CDrawApp() = default;

QList<CMultiDoc *> CDrawApp::OpenBoards() const
{
    QList<CMultiDoc *> boards;
    for (const CMultiSplitFrm *board : m_frame->GetBoards())
        boards += &board->GetBoard();
    return boards;
}

// ---- Commands

void CDrawApp::BindCommands()
{
    const auto withBoard = [this] { return CommandState{m_frame->GetActiveBoard() != nullptr}; };
    const auto bind = [&](int id, const std::function<void(CMultiSplitFrm &)> &handler) {
        m_commands->bind(
            id, [this, handler] { handler(*m_frame->GetActiveBoard()); }, withBoard);
    };
    m_commands->bind(57600, [this] { NewBoard(); });
    m_commands->bind(50000, [this] {
        if (const QString path = AskForBoard(u"開く"_s, boardFilters, FolderOf::Open, LastFolderOf::Open);
            !path.isEmpty())
            OpenDocumentFile(path);
    });
    m_commands->bind(50001, [this] {
        if (const QString path = AskForTemplate(); !path.isEmpty())
            ReadTemplate(path);
    });
    m_commands->bind(33214, [this] {
        if (const QString path = AskForTemplate(); !path.isEmpty())
            OpenDocumentFile(path);
    });
    const auto bindOpen = [this](int id, const QString &title, const QString &filters, FolderOf fixed,
                                 LastFolderOf last) {
        m_commands->bind(id, [=, this] {
            if (const QString path = AskForBoard(title, filters, fixed, last); !path.isEmpty())
                OpenDocumentFile(path);
        });
    };
    const QString slides = u"スライド(*.dms)|*.dms||"_s;
    bindOpen(33480, u"スライドの編集"_s, slides, FolderOf::SlideOpen, LastFolderOf::SlideOpen);
    bindOpen(33514, u"テンプレートデザインの編集"_s, u"テンプレートデザイン(*.tmd)|*.tmd||"_s, FolderOf::DesignOpen,
             LastFolderOf::DesignOpen);
    bind(57602, [](CMultiSplitFrm &board) { board.parentWidget()->close(); });
    bind(57603, [this](CMultiSplitFrm &board) { SaveBoard(board); });
    bind(57604, [this](CMultiSplitFrm &board) { SaveBoardAs(board); });
    bind(36610, [this](CMultiSplitFrm &board) { SaveBoardAs(board, u"tmt"_s); });
    bind(36611, [this](CMultiSplitFrm &board) { SaveBoardAs(board, u"dms"_s); });
    bind(36612, [this](CMultiSplitFrm &board) { SaveBoardAs(board, u"tmd"_s); });
    bind(57607, [](CMultiSplitFrm &b) { PrintWithDialog(b.GetBoard(), b.GetView().GetDocument(), &b); });
    m_commands->bind(57606, [this] { ChoosePrinter(m_frame.get()); });
    bind(57609, [](CMultiSplitFrm &b) { PreviewPrint(b.GetBoard(), &b); });
    bind(33562, [](CMultiSplitFrm &b) { ExportWithDialog(b.GetBoard(), b.GetView().GetDocument(), &b); });
    m_commands->bind(
        33423, [this] { SaveLayoutWithDialog(m_frame->GetActiveBoard()->GetBoard(), m_frame.get()); },
        [this] {
            const CMultiSplitFrm *board = m_frame->GetActiveBoard();
            return CommandState{board && HasLayoutFiles(board->GetBoard())};
        });
    bind(33516, [this](CMultiSplitFrm &board) { ChooseTemplateDesign(board); });
    m_commands->bind(32830, [this] {
        if (AskOkCancel(m_frame.get(), u"オプションをセーブしますか？"_s))
            SaveOptions();
    });
    m_commands->bind(32801, [this] {
        CEnvironGeneralDlg dialog(m_options.environment, m_frame.get());
        if (dialog.exec() == QDialog::Accepted)
            m_options.environment = dialog.GetEnvironment();
    });
    m_commands->bind(33545, [this] { EditOptions(); });
    m_commands->bind(32804, [this] { m_options = Options(); });
    m_commands->bind(57664, [this] {
        QMessageBox::about(m_frame.get(), u"バージョン情報"_s,
                           u"%1\nバージョン 10.0"_s.arg(QApplication::applicationDisplayName()));
    });
    m_commands->bind(57665, [this] { m_frame->close(); });
}

// An open board has options of its own. What concerns the user and not the board is the program's all the same.
void CDrawApp::EditOptions()
{
    CMultiSplitFrm *board = m_frame->GetActiveBoard();
    CProfileInfo shown = board ? board->GetBoard().DefaultAttributes() : m_options.options;
    CProfileInfo &program = m_options.options;
    const auto copyProgramOptions = [](const CProfileInfo &from, CProfileInfo &to) {
        to.startDialog = from.startDialog;
        to.coverPage = from.coverPage;
        to.autoBackup = from.autoBackup;
        to.backupMinutes = from.backupMinutes;
        to.wheelZoom = from.wheelZoom;
        to.wheelZoomAtObject = from.wheelZoomAtObject;
        to.undoDepth = from.undoDepth;
    };
    copyProgramOptions(program, shown);
    CProfileDlg dialog(shown, m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return;
    copyProgramOptions(dialog.GetOptions(), program);
    if (!board) {
        program = dialog.GetOptions();
    } else if (!(dialog.GetOptions() == shown)) {
        board->GetBoard().DefaultAttributes() = dialog.GetOptions();
        board->GetBoard().SetModifiedFlag();
    }
    StartBackupTimer();
    if (board)
        board->GetView().viewport()->update();
}

void CDrawApp::SaveOptions()
{
    if (const Result<> saved = m_options.Save(); !saved)
        ShowError(m_frame.get(), saved.error());
}

void CDrawApp::StartBackupTimer()
{
    if (m_options.options.autoBackup)
        m_backupTimer.start(std::max(m_options.options.backupMinutes, 1) * 60000);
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
        FolderOf fixed;
        LastFolderOf last;
    };
    static constexpr Mode modes[] = {
        {33378, FileBarMode::Pictures, FolderOf::Image, LastFolderOf::Image},
        {33379, FileBarMode::Plans, FolderOf::Building, LastFolderOf::Building},
        {33474, FileBarMode::Objects, FolderOf::Favourites, LastFolderOf::Image},
        {33394, FileBarMode::Texts, FolderOf::Text, LastFolderOf::Text},
    };
    CImViewBar &bar = m_frame->FileBar();
    for (const Mode &row : modes) {
        m_commands->bind(
            row.command,
            [this, &row, &bar] {
                if (bar.isVisible() && bar.GetMode() == row.mode)
                    bar.hide();
                else
                    bar.Show(row.mode, m_options.StartFolder(row.fixed, row.last));
            },
            [this, &row, &bar] {
                return CommandState{m_frame->GetActiveBoard() != nullptr, !bar.isHidden() && bar.GetMode() == row.mode};
            });
    }
    connect(&bar, &CImViewBar::fileChosen, this, [this, &bar](const QString &path) {
        if (CDrawView *view = m_frame->GetActiveDrawView()) {
            double planScale = 0;
            if (bar.GetMode() == FileBarMode::Plans) {
                CImageResDlg dialog(100, m_frame.get());
                if (dialog.exec() != QDialog::Accepted)
                    return;
                planScale = dialog.GetDenominator();
            }
            InsertFiles(*view, {path}, view->VisibleMiddle(), planScale);
        }
        for (const Mode &row : modes) {
            if (row.mode == bar.GetMode())
                m_options.environment.lastFolders[row.last] = bar.GetFolder();
        }
    });
    connect(&bar, &QDockWidget::visibilityChanged, m_commands.get(), &CommandRegistry::refresh);
}

void CDrawApp::BindRecentFiles()
{
    for (int i = 0; i < Options::maxRecent; ++i) {
        m_commands->bind(
            firstRecentCommand + i,
            [this, i] {
                const QString path = m_options.RecentFiles().value(i);
                if (!QFileInfo::exists(path))
                    m_options.RemoveRecentFile(path);
                OpenDocumentFile(path);
            },
            [this, i] {
                const QString path = m_options.RecentFiles().value(i);
                m_commands->action(firstRecentCommand + i)->setVisible(!path.isEmpty());
                return CommandState{
                    !path.isEmpty(), {}, u"&%1 %2"_s.arg(i + 1).arg(QFileInfo(path).fileName().replace(u'&', u"&&"_s))};
            });
    }
}

// ---- Start

void CDrawApp::Show()
{
    m_frame->SetLook(Look(std::clamp(m_options.look - firstLookCommand, 0, lookCount - 1)));
    m_frame->restoreState(m_options.windowState);
    m_frame->ShowWithPlacement(m_options.environment.windowPlace);
}

void CDrawApp::Start(const QStringList &arguments)
{
    RecoverBackups();
    ProcessCommandLine(arguments);
    if (m_frame->GetBoards().isEmpty() && m_options.options.startDialog && arguments.isEmpty())
        ShowStartDialog();
}

void CDrawApp::ProcessCommandLine(const QStringList &arguments)
{
    enum class Doing { Opening, Printing, Quitting, Templates } doing = Doing::Opening;
    const auto printOne = [this](const QString &path) {
        if (CMultiSplitFrm *board = OpenDocumentFile(path)) {
            PrintWithDialog(board->GetBoard(), board->GetView().GetDocument(), board);
            board->parentWidget()->close();
        }
    };
    bool any = false;
    for (int i = 0; i < arguments.size(); ++i) {
        const QString argument = arguments[i];
        if (!QFileInfo::exists(argument)) {
            const QString word = argument.toLower();
            if (word == u"/n") {
                NewBoard();
            } else if (word == u"/t") {
                m_commands->execute(50001);
            } else if (word == u"/o") {
                doing = Doing::Templates;
            } else if (word == u"/p") {
                doing = Doing::Printing;
            } else if (word == u"/q") {
                doing = Doing::Quitting;
            } else if (word == u"/d" || word == u"-p" || word == u"-d" || word == u"-h") {
                ++i; // a printer's name, texts and the partner's address
            } else if (word != u"/r" && word != u"/pamphlet" && word != u"-2" && word != u"-#") {
                OpenDocumentFile(argument); // says that there is no such file
            }
            continue;
        }
        any = true;
        if (doing == Doing::Printing || doing == Doing::Quitting)
            printOne(argument);
        else if (doing == Doing::Templates && IsTemplateFileExt(argument))
            ReadTemplate(argument);
        else
            OpenDocumentFile(argument);
    }
    if (doing != Doing::Opening && !any)
        AppMessageBox(m_frame.get(), u"ファイルがありません！"_s);
    if (doing == Doing::Quitting)
        m_frame->close();
}

void CDrawApp::ShowStartDialog()
{
    CBootDlg dialog(true, m_frame.get());
    dialog.exec();
    m_options.options.startDialog = dialog.ShowAtStart();
    switch (dialog.GetChoice()) {
    case CBootDlg::ReadTemplate:
        m_commands->execute(50001);
        break;
    case CBootDlg::EditTemplate:
        m_commands->execute(33214);
        break;
    case CBootDlg::NewBoard:
        NewBoard();
        break;
    case CBootDlg::Open:
        m_commands->execute(50000);
        break;
    case CBootDlg::None:
        break;
    }
}

void CDrawApp::RecoverBackups()
{
    for (const Recovery::Copy &copy : m_recovery.LeftBehind()) {
        const bool wanted = AskOkCancel(m_frame.get(),
                                        u"前回システムが異常終了しています。\n%1 を開きますか？"_s.arg(copy.title));
        if (!wanted) {
            if (AskYesNo(m_frame.get(), u"%1 のバックアップを削除しますか？"_s.arg(copy.title)))
                Recovery::Remove(copy);
            continue;
        }
        auto board = std::make_unique<CMultiDoc>();
        if (const Result<OpenReport> report = board->OnOpenDocument(copy.file); !report) {
            ShowError(m_frame.get(), report.error());
            continue;
        }
        // It goes on under its own name, as work that is not saved yet.
        board->SetDocumentPath(copy.originalPath);
        board->SetTitle(copy.title);
        board->SetModifiedFlag();
        m_recovery.WriteBackups({board.get()});
        m_frame->AddBoard(std::move(board));
        Recovery::Remove(copy);
    }
}

void CDrawApp::WriteBackups()
{
    const bool busy = QApplication::mouseButtons() != Qt::NoButton || QApplication::activeModalWidget() ||
                      QApplication::activePopupWidget() || LongWork::IsRunning();
    if (busy) {
        m_backupTimer.start(backupRetry);
        return;
    }
    m_recovery.WriteBackups(OpenBoards());
    StartBackupTimer();
}

// ---- Boards and their files

CMultiSplitFrm *CDrawApp::NewBoard()
{
    CNewDlg dialog(CNewDlg::Mode::NewBoard, BACKINFO(), m_frame.get());
    dialog.SetFileName(u"新規画像%1"_s.arg(m_untitled + 1));
    if (dialog.exec() != QDialog::Accepted)
        return nullptr;
    return AddNewBoard(dialog.GetBackInfo(), dialog.GetFileName());
}

CMultiSplitFrm *CDrawApp::AddNewBoard(const BACKINFO &paper, const QString &title)
{
    ++m_untitled;
    auto board = std::make_unique<CMultiDoc>();
    board->DefaultAttributes() = m_options.options;
    board->OnNewDocument(paper, m_options.options.coverPage);
    board->SetTitle(title);
    board->SetModifiedFlag(false);
    return m_frame->AddBoard(std::move(board));
}

QString CDrawApp::AskForBoard(const QString &title, const QString &filters, FolderOf fixed, LastFolderOf last)
{
    FileDialogRequest request;
    request.title = title;
    request.folder = m_options.StartFolder(fixed, last);
    request.filters = filters;
    request.preview = [](const QString &path, QSize size) {
        return ReadBoardPicture(path, std::min(size.width(), size.height())).value_or(QImage());
    };
    const QString path = PromptFileName(m_frame.get(), request);
    if (!path.isEmpty())
        m_options.environment.lastFolders[last] = QFileInfo(path).path();
    return path;
}

QString CDrawApp::AskForTemplate()
{
    CEnviron &environment = m_options.environment;
    const QString folder = m_options.StartFolder(FolderOf::Template, LastFolderOf::TemplateOpen);
    const QString path = OpenTemplateDialog(m_frame.get(), folder, environment.favourites);
    if (!path.isEmpty())
        environment.lastFolders[LastFolderOf::TemplateOpen] = QFileInfo(path).path();
    return path;
}

CMultiSplitFrm *CDrawApp::OpenDocumentFile(const QString &path)
{
    const QString full = QFileInfo(path).absoluteFilePath();
    if (!IsBoardFileExt(full)) {
        CDrawView *view = m_frame->GetActiveDrawView();
        if (view && (IsImageFileExt(full) || IsTextFileExt(full) || full.endsWith(u".pof"_s)))
            InsertFiles(*view, {full}, view->VisibleMiddle());
        else
            AppMessageBox(m_frame.get(), u"このファイルは未サポートです"_s);
        return nullptr;
    }
    for (CMultiSplitFrm *open : m_frame->GetBoards()) {
        if (open->GetBoard().GetPathName() == full) {
            m_frame->ActivateBoard(open);
            return open;
        }
    }
    auto board = std::make_unique<CMultiDoc>();
    const Result<OpenReport> report = board->OnOpenDocument(full);
    if (!report) {
        ShowError(m_frame.get(), report.error());
        return nullptr;
    }
    m_options.AddRecentFile(full);
    CMultiSplitFrm *frame = m_frame->AddBoard(std::move(board));
    if (!report->warning.isEmpty())
        AppMessageBox(m_frame.get(), report->warning, QMessageBox::Warning);
    return frame;
}

void CDrawApp::ChooseTemplateDesign(CMultiSplitFrm &board)
{
    const QString path = AskForBoard(u"テンプレートデザインの選択"_s, u"テンプレートデザイン(*.tmd)|*.tmd||"_s,
                                     FolderOf::DesignOpen, LastFolderOf::DesignOpen);
    if (path.isEmpty())
        return;
    CMultiDoc design;
    const Result<OpenReport> report = design.OnOpenDocument(path);
    if (!report) {
        ShowError(m_frame.get(), report.error());
        return;
    }
    if (!report->warning.isEmpty())
        AppMessageBox(m_frame.get(), report->warning, QMessageBox::Warning);
    board.GetView().EndEditing();
    board.GetView().PushUndo(UndoScope::Board);
    TakeTemplateDesign(board.GetBoard(), design);
    const int masters = board.GetBoard().GetMasterPageCount();
    board.SwitchToPage(masters < board.GetBoard().GetPageCount() ? masters : 0);
}

CMultiSplitFrm *CDrawApp::ReadTemplate(const QString &path)
{
    auto board = std::make_unique<CMultiDoc>();
    if (const Result<OpenReport> report = board->OnOpenDocument(path); !report) {
        ShowError(m_frame.get(), report.error());
        return nullptr;
    }
    board->SetDocumentPath({}); // only the name is proposed for the first save
    board->SetTitle(QFileInfo(path).completeBaseName() + u".dmt"_s);
    board->SetModifiedFlag();
    return m_frame->AddBoard(std::move(board));
}

bool CDrawApp::WriteBoard(CMultiSplitFrm &board, const QString &path)
{
    board.GetView().EndEditing();
    CProgressDlg progress(m_frame.get());
    progress.SetTitle(u"データを保存中"_s);
    const Result<> saved = board.GetBoard().OnSaveDocument(path, [&](int done, int total) {
        progress.SetRange(0, total);
        progress.SetPos(done);
        return true;
    });
    progress.Finish();
    if (!saved) {
        ShowError(m_frame.get(), saved.error());
        return false;
    }
    m_recovery.Forget(&board.GetBoard());
    m_options.AddRecentFile(board.GetBoard().GetPathName());
    return true;
}

bool CDrawApp::SaveBoard(CMultiSplitFrm &board)
{
    const QString path = board.GetBoard().GetPathName();
    if (path.isEmpty() || (QFileInfo::exists(path) && !QFileInfo(path).isWritable()))
        return SaveBoardAs(board);
    return WriteBoard(board, path);
}

bool CDrawApp::SaveBoardAs(CMultiSplitFrm &board, const QString &extension)
{
    const SaveKind *kind = saveKinds;
    for (const SaveKind &row : saveKinds) {
        if (extension == QString::fromUtf16(row.extension))
            kind = &row;
    }
    const CMultiDoc &document = board.GetBoard();
    if (document.GetPageCount() == document.GetMasterPageCount() && extension != u"tmd") {
        AppMessageBox(m_frame.get(), u"マスターページのみでは保存できません！"_s, QMessageBox::Warning);
        return false;
    }
    FileDialogRequest request;
    request.save = true;
    request.title = QString::fromUtf16(kind->title);
    const bool named = !document.GetPathName().isEmpty();
    request.folder = named && extension.isEmpty() ? QFileInfo(document.GetPathName()).path()
                                                  : m_options.StartFolder(kind->fixed, kind->last);
    request.name = QFileInfo(document.GetTitle()).completeBaseName() + u'.' + QString::fromUtf16(kind->extension);
    request.filters = QString::fromUtf16(kind->filter);
    request.refuse = [this, &document](const QString &path) {
        for (const CMultiDoc *open : OpenBoards()) {
            if (open != &document && open->GetPathName().compare(path, Qt::CaseInsensitive) == 0)
                return u"同名のファイルが開かれているため、このファイル名では保存できません。"_s;
        }
        return QString();
    };
    const QString path = PromptFileName(m_frame.get(), request);
    if (path.isEmpty())
        return false;
    m_options.environment.lastFolders[kind->last] = QFileInfo(path).path();
    if (extension.isEmpty())
        return WriteBoard(board, path);
    // Another kind of file is a copy: the board keeps its name.
    board.GetView().EndEditing();
    const Result<> saved = board.GetBoard().SaveCopy(path);
    if (!saved)
        ShowError(m_frame.get(), saved.error());
    return bool(saved);
}

bool CDrawApp::MayClose(CMultiSplitFrm &board)
{
    board.GetView().EndEditing();
    if (!board.GetBoard().IsModified())
        return true;
    m_frame->ActivateBoard(&board);
    switch (AskToSave(m_frame.get(), board.GetBoard().GetTitle())) {
    case SaveAnswer::Save:
        return SaveBoard(board);
    case SaveAnswer::Discard:
        return true;
    case SaveAnswer::Cancel:
        break;
    }
    return false;
}

} // namespace editor
