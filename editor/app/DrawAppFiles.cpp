/*
 * Carries boards between disk and window: it asks for a path, reads or creates the board and hands
 * it to ShowBoard, and later writes it back or lets it go. Reading goes through ReadBoard, whether
 * the file becomes a board of its own, a template for an untitled one or the source of a design.
 * Saving goes from SaveBoard or SaveBoardAs to WriteBoard, WriteCopy or ExportBoard, and the bool
 * they return tells MayClose whether the window may close. The folders used last, the recent files
 * and the unit map are shared through m_options, and m_recovery is told to forget a board once it
 * is written or given up.
 */
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/ProgressDlg.h"
#include "common/SaveError.h"
#include "editor/app/DrawApp.h"
#include "editor/app/LinkQuestions.h"
#include "editor/app/SlideShow.h"
#include "editor/dialogs/page/NewDlg.h"
#include "editor/dialogs/page/PageDialogs.h"
#include "editor/dialogs/program/DocSaveDlg.h"
#include "editor/document/LinkedFiles.h"
#include "editor/document/MyTemplate.h"
#include "editor/document/ObjectFile.h"
#include "editor/document/TemplateDesign.h"
#include "editor/export/BatchWork.h"
#include "editor/export/BoardExport.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"
#include "editor/view/InsertObjects.h"
#include "imaging/BoardHead.h"
#include "imaging/Picture.h"
#include "pickers/MyLayoutPicker.h"
#include "pickers/TemplatePicker.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

using namespace Qt::StringLiterals;

// Boards and their files: opening, new ones, saving, closing.

namespace editor {

namespace {

// One row for each way of saving. The folder it was saved to and the folder it is opened from are
// kept apart because RememberFolder updates them by different rules.
struct SaveKind
{
    const char16_t *extension, *title, *filter;
    FolderOf saved, opened;
};
// SaveBoardAs takes the row by the number of the SaveType, so the rows must stand in the order of
// that enum. A new type needs its row at the same position.
constexpr SaveKind saveKinds[] = {
    {u".dmt", u"名前を付けて保存",
     u"dadivav(*.dmt)|*.dmt|PowerPointファイル(*.pptx)|*.pptx|HTMLファイル(*.html)|*.html;*.htm||", FolderOf::Save,
     FolderOf::Open},
    {u".tmt", u"テンプレートとして保存", u"テンプレート (*.tmt)|*.tmt||", FolderOf::TemplateSave, FolderOf::Template},
    {u".dms", u"スライドとして保存", u"スライド (*.dms)|*.dms||", FolderOf::SlideSave, FolderOf::SlideOpen},
    {u".tmd", u"テンプレートデザインとして保存", u"テンプレートデザイン (*.tmd)|*.tmd||", FolderOf::DesignSave,
     FolderOf::DesignOpen},
    {u".dms", u"スライドパック", u"スライド (*.dms)|*.dms||", FolderOf::SlideSave, FolderOf::SlideOpen},
};

// Lists the pages for which IsOnlyHere holds, one name to a line under a common heading. Without
// such pages the result is an empty string, so MayClose can pass it on to AskToSave
// unconditionally.
QString warningOfMovedPages(const CMultiDoc &board)
{
    QStringList names;
    for (const CDrawDoc *page : board.GetPages())
        if (page->IsOnlyHere())
            names += page->GetName();
    return names.isEmpty() ? QString()
                           : u"次のページはほかのボードから移したため、\n保存しないと失われることがあります。\n"_s +
                                 names.join(u'\n');
}

// Work that is done at once shows no window.
Progress ShowIn(CProgressDlg &progress)
{
    // The comparison is strict: a report after 400 ms still shows nothing, one after 401 ms opens
    // the window.
    constexpr int patience = 400; // milliseconds
    QElapsedTimer since;
    since.start();
    // The dialog is captured by reference and must outlive the returned function. The timer is
    // copied while already running, so the time counts from the call of ShowIn and not from the
    // first report.
    return [&progress, since](int done, int total) {
        if (!progress.isVisible() && since.elapsed() > patience)
            progress.Start();
        return progress(done, total);
    };
}

} // namespace

// Returns null when the dialog is cancelled. The proposed name is the first one no open board
// bears: with 新規画像1 taken, counting goes on with 新規画像2.
CMultiSplitFrm *CDrawApp::NewBoard()
{
    // The list of open boards is taken once, when the lambda is made, and serves all the names
    // that FreeName tries.
    const auto isOpen = [boards = OpenBoards()](const QString &title) {
        return std::ranges::any_of(boards, [&](const CMultiDoc *board) { return board->GetTitle() == title; });
    };
    CNewDlg dialog(FreeName(u"新規画像1"_s, isOpen, {u"新規画像%2"_s, 2}), m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return nullptr;
    return AddNewBoard(dialog.GetBackInfo(), dialog.GetFileName());
}

// Makes a board from the given paper and the options of the program. The options are copied in
// before OnNewDocument, and the modified flag is cleared last, after the title is set, so that an
// untouched new board can be closed without a question.
CMultiSplitFrm *CDrawApp::AddNewBoard(const BACKINFO &paper, const QString &title)
{
    auto board = MakeBoard();
    board->DefaultAttributes() = m_options.options;
    board->OnNewDocument(paper, m_options.options.coverPage);
    board->SetTitle(title);
    board->SetModifiedFlag(false);
    return ShowBoard(std::move(board));
}

// The board is given the address of the unit map in m_options rather than a copy, so m_options has
// to stay in place as long as boards use it.
std::unique_ptr<CMultiDoc> CDrawApp::MakeBoard() const
{
    auto board = std::make_unique<CMultiDoc>();
    board->SetProgramMap(&m_options.environment.unitMap);
    return board;
}

// Asks for a file to open, starting in the folder remembered for this purpose. An empty result
// means that nothing was chosen, and the remembered folder then stays as it was.
QString CDrawApp::AskForBoard(const QString &title, const QString &filters, FolderOf folder)
{
    FileDialogRequest request;
    request.title = title;
    request.folder = m_options.StartFolder(folder);
    request.filters = filters;
    // No board is passed as the own one, so the file of any open board is refused here.
    request.refuse = [this](const QString &path) {
        return WhyNotUsable(path, nullptr,
                            u"同名のファイルが開かれているため、このファイル名は開くことができません。"_s);
    };
    request.preview = [](const QString &path, QSize size) {
        // The picture is asked for by the shorter side of the space: 300 by 200 gives 200. A file
        // without a readable picture yields a null image.
        return ReadBoardPicture(path, std::min(size.width(), size.height())).value_or(QImage());
    };
    const QString path = PromptFileName(m_frame.get(), request);
    if (!path.isEmpty())
        m_options.environment.folders[folder].last = QFileInfo(path).path();
    return path;
}

QString CDrawApp::AskForTemplateDesign()
{
    return AskForBoard(u"テンプレートデザインの選択"_s, u"テンプレートデザイン(*.tmd)|*.tmd||"_s, FolderOf::DesignOpen);
}

QString CDrawApp::TemplateFolder() const
{
    const QString folder = m_options.StartFolder(FolderOf::Template);
    return ListFilesWithExt(folder, u".tmt"_s).isEmpty() ? Folders::data(u"templates"_s) : folder;
}

QString CDrawApp::AskForTemplate(const QString &title)
{
    CEnviron &environment = m_options.environment;
    // The picker gets the favourites themselves and may change them, hence the copy for comparing
    // afterwards. Changed favourites are saved even when no template was chosen.
    const QStringList favourites = environment.favourites;
    const QString path = OpenTemplateDialog(m_frame.get(), TemplateFolder(), environment.favourites, title);
    if (!path.isEmpty())
        environment.folders[FolderOf::Template].last = QFileInfo(path).path();
    if (environment.favourites != favourites)
        ShowFailure(m_frame.get(), m_options.SaveEnvironmentSettings());
    return path;
}

// Places files that are not boards on the board in front, around its free middle. Without a view
// there is nowhere to put them, so a message is shown instead.
void CDrawApp::PutOnBoard(const QStringList &paths)
{
    if (CDrawView *view = m_frame->GetActiveDrawView())
        return InsertFiles(*view, paths, view->FreeMiddle());
    // One file of a placeable kind is enough for the hint that a board has to be opened first.
    const bool fitOnBoards = std::ranges::any_of(paths, [](const QString &path) {
        return IsImageFileExt(path) || IsMetafileExt(path) || IsCadFileExt(path) || IsTextFileExt(path) ||
               IsMovieFileExt(path) || IsSoundFileExt(path) || IsObjectFile(path);
    });
    AppMessageBox(m_frame.get(),
                  u"このファイルは未サポートです"_s +
                      (fitOnBoards ? u"\nボードを開くか新しく作ると、その上に置くことができます。"_s : QString()));
}

// Boards are opened at once in their order, the other files are collected and placed together
// afterwards. So a picture listed before a board still finds that board open.
void CDrawApp::OpenFiles(const QStringList &paths)
{
    QStringList others;
    for (const QString &path : paths)
        if (IsBoardFileExt(path))
            OpenDocumentFile(path);
        else
            others += QFileInfo(path).absoluteFilePath();
    if (!others.isEmpty())
        PutOnBoard(others);
}

// Reads a board without showing it; the caller owns the result. Null means that reading failed and
// the user has already been told, so callers return without a message of their own. A warning does
// not stop the board from being used.
std::unique_ptr<CMultiDoc> CDrawApp::ReadBoard(const QString &path)
{
    QWidget *window = m_show->GetWindow();
    auto board = MakeBoard();
    CProgressDlg progress(window, u"データを読み込み中"_s);
    const Result<OpenReport> report = board->OnOpenDocument(path, ReadDepth::All, ShowIn(progress));
    // The progress window is finished before a message can appear.
    progress.Finish();
    if (ShowFailure(window, report, path))
        return nullptr;
    if (!report->warning.isEmpty())
        AppMessageBox(window, report->warning, QMessageBox::Warning);
    return board;
}

// Returns the window of the board, or null when the file is not a board or could not be read. A
// file that is not a board goes to PutOnBoard.
CMultiSplitFrm *CDrawApp::OpenDocumentFile(const QString &path)
{
    const QString full = QFileInfo(path).absoluteFilePath();
    if (!IsBoardFileExt(full)) {
        PutOnBoard({full});
        return nullptr;
    }
    // A file that is already open is brought to the front instead of being read again, as two
    // windows on one file would overwrite each other's work.
    for (CMultiSplitFrm *open : m_frame->GetBoards()) {
        if (IsSameFile(open->GetBoard().GetPathName(), full)) {
            m_frame->ActivateBoard(open);
            return open;
        }
    }
    auto board = ReadBoard(full);
    if (!board)
        return nullptr;
    // Reached only after a successful read, so a broken file does not enter the recent files.
    m_options.AddRecentFile(full);
    return ShowBoard(std::move(board));
}

// Replaces the design of an open board by that of a .tmd file. Cancelling and a failed read both
// leave design null, and the board is then untouched.
void CDrawApp::ChooseTemplateDesign(CMultiSplitFrm &board)
{
    const QString path = AskForTemplateDesign();
    const auto design = path.isEmpty() ? nullptr : ReadBoard(path);
    if (!design)
        return;
    // Text still being edited is taken over before the transaction begins, so it does not become
    // part of the design change.
    board.GetView().EndEditing();
    Transaction change(board.GetView(), UndoScope::Board);
    TakeTemplateDesign(board.GetBoard(), *design);
    // The master pages come first, so their count is the index of the first normal page: with 2
    // masters among 5 pages, page 2 is shown. If there are only masters, it is page 0.
    const int masters = board.GetBoard().GetMasterPageCount();
    board.SwitchToPage(masters < board.GetBoard().GetPageCount() ? masters : 0);
    change.commit();
}

// Builds a template file from a design and the templates picked by the user. Each of the three
// dialogs can end it, and nothing is written before the last one is accepted.
void CDrawApp::CreateMyTemplate()
{
    const QString folder = m_options.StartFolder(FolderOf::TemplateSave);
    CMyLayoutPicker picker(TemplateFolder(), m_frame.get());
    if (picker.exec() != QDialog::Accepted)
        return;
    const QString design = AskForTemplateDesign();
    if (design.isEmpty())
        return;
    m_options.environment.folders[FolderOf::Template].last = picker.GetFolder();
    // Names are compared with the .tmt files on disk, not with the titles of open boards as in
    // NewBoard.
    const auto exists = [&](const QString &title) { return QFileInfo::exists(folder + u'/' + title + u".tmt"_s); };
    const QString free = FreeName(u"マイテンプレート1"_s, exists, {u"マイテンプレート%2"_s, 2});
    CMyTemplateSaveDlg name(folder, free, m_frame.get());
    if (name.exec() != QDialog::Accepted)
        return;
    const QString path = name.GetPathName();
    if (const QString reason = WhyNotUsable(path, nullptr,
                                            u"同名のファイルが開かれているため、このファイル名では保存できません。"_s);
        !reason.isEmpty()) {
        AppMessageBox(m_frame.get(), reason, QMessageBox::Warning);
        return;
    }
    // A failure means that there is no usable result. A list that is not empty means that the file
    // was written, but without the templates named in it.
    const Result<QStringList> unread = BuildMyTemplate(path, design, picker.GetTemplates());
    if (!unread) {
        AppMessageBox(m_frame.get(),
                      u"テンプレートファイルの作成に失敗しました！ [%1]\n%2"_s.arg(path, ReasonOf(unread.error())),
                      QMessageBox::Warning);
        return;
    }
    if (!unread->isEmpty())
        AppMessageBox(m_frame.get(),
                      u"次のテンプレートは読み込めないため、含まれていません。\n%1"_s.arg(unread->join(u'\n')),
                      QMessageBox::Warning);
    Tell(u"%1 に保存しました。"_s.arg(path));
}

// Begins a new board from a template. The path is cleared so that saving asks for a name and does
// not overwrite the template.
CMultiSplitFrm *CDrawApp::ReadTemplate(const QString &path)
{
    auto board = ReadBoard(path);
    if (!board)
        return nullptr;
    board->SetDocumentPath({}); // only the name is proposed for the first save
    const QString name = QFileInfo(path).completeBaseName();
    const auto isOpen = [this](const QString &title) {
        return std::ranges::any_of(OpenBoards(), [&](const CMultiDoc *b) { return b->GetTitle() == title; });
    };
    // For house.tmt the title is house.dmt; while that is taken, house(2).dmt, then house(3).dmt
    // and so on are tried.
    QString title = name + u".dmt"_s;
    for (int n = 2; isOpen(title); ++n)
        title = u"%1(%2).dmt"_s.arg(name).arg(n);
    board->SetTitle(title);
    // The board has no file of its own yet, so it counts as modified and closing it asks first.
    board->SetModifiedFlag();
    return ShowBoard(std::move(board));
}

// Writes the board to the path and makes that its file. With embed set, linked files are put into
// the board, and this remains so for later saves. Returns false when writing failed, which the
// user has been told.
bool CDrawApp::WriteBoard(CMultiSplitFrm &frame, const QString &path, bool embed)
{
    frame.GetView().EndEditing();
    CMultiDoc &board = frame.GetBoard();
    CProgressDlg progress(m_frame.get(), u"データを保存中"_s, false);
    // A reference into the board itself: setting it changes how this save and the following ones
    // treat links.
    bool &embedsAlways = board.DefaultAttributes().embedAll;
    const bool before = std::exchange(embedsAlways, embedsAlways || embed); // undo may bring links back
    QStringList missing;
    const Result<> saved = board.OnSaveDocument(path, ShowIn(progress), &missing);
    progress.Finish();
    // Nothing was written, so the board returns to its former way of saving.
    if (!saved)
        embedsAlways = before;
    if (ShowSaveFailure(m_frame.get(), saved, path))
        return false;
    TellWhatStaysLinked(m_frame.get(), missing);
    // If the user wants others to see the linked files too, the same path is written a second
    // time, now with embedding. The steps below then run in the inner call.
    if (AskToShowOthers(m_frame.get(), board, frame.KnownAsHidden()))
        return WriteBoard(frame, path, true);
    QList<CMultiDoc *> others = OpenBoards();
    others.removeOne(&board);
    KeepLinkedFiles(board, others);
    // The board is on disk now, so its recovery copy is no longer needed and must not be offered
    // at the next start.
    m_recovery.Forget(&board);
    m_options.AddRecentFile(board.GetPathName());
    return true;
}

// Another kind of file is a copy: the board keeps its name.
bool CDrawApp::WriteCopy(CMultiSplitFrm &frame, const QString &path, bool pack)
{
    frame.GetView().EndEditing();
    CProgressDlg progress(m_frame.get(), u"データを保存中"_s);
    // Starts as a success with nothing missing. Only SavePack can fill the list; a failed SaveCopy
    // turns it into an error.
    Result<QStringList> missing = QStringList();
    if (pack)
        missing = SavePack(frame.GetBoard(), path, ShowIn(progress));
    else if (const Result<> saved = frame.GetBoard().SaveCopy(path, ShowIn(progress)); !saved)
        missing = saved.error();
    else
        KeepLinkedFiles(frame.GetBoard(), OpenBoards());
    progress.Finish();
    if (ShowSaveFailure(m_frame.get(), missing, path))
        return false;
    TellWhatStaysLinked(m_frame.get(), *missing);
    return true;
}

// Others can show it then, but it is not saved: it cannot be opened again from there.
bool CDrawApp::ExportBoard(CMultiSplitFrm &frame, const QString &path)
{
    frame.GetView().EndEditing();
    if (GoOnWithLinks(m_frame.get(), frame.GetBoard(), u"出力を続けますか？"_s, true))
        Tell((IsPptxFileExt(path) ? SaveAsPptx : SaveAsHtml)(frame.GetBoard(), path, m_frame.get()));
    // False even after a successful export, so MayClose keeps a board open whose only fresh copy
    // is in another format.
    return false;
}

// Saves to the board's own file, or asks for a name if it has none. ChooseSavePlace gets the stamp
// of the file as the board knows it, so a change made by others can be noticed. Any other answer
// than the two places gives false.
bool CDrawApp::SaveBoard(CMultiSplitFrm &board)
{
    const QString path = board.GetBoard().GetPathName();
    const SavePlace place = path.isEmpty() ? SavePlace::OtherName
                                           : ChooseSavePlace(m_frame.get(), path, board.GetBoard().GetFileStamp());
    return place == SavePlace::Here ? WriteBoard(board, path) : place == SavePlace::OtherName && SaveBoardAs(board);
}

// Gives the reason back when another open board has this file, otherwise an empty string. The own
// board is passed over, so that it can be saved onto itself.
QString CDrawApp::WhyNotUsable(const QString &path, const CMultiDoc *own, const QString &reason) const
{
    for (const CMultiDoc *open : OpenBoards())
        if (open != own && IsSameFile(open->GetPathName(), path))
            return reason;
    return {};
}

// Who has opened nothing of this kind yet looks for it where it was saved.
void CDrawApp::RememberFolder(FolderOf saved, FolderOf opened, const QString &path)
{
    auto &folders = m_options.environment.folders;
    folders[saved].last = QFileInfo(path).path();
    // The folder for opening follows only while it still equals the built-in default. Once the
    // user has opened something elsewhere, saving no longer moves it.
    if (folders[opened].last == CEnviron().folders[opened].last)
        folders[opened].last = folders[saved].last;
}

// Asks for a path and then writes, copies or exports, depending on the type and the extension
// chosen. False stands for cancelled, failed or exported.
bool CDrawApp::SaveBoardAs(CMultiSplitFrm &frame, SaveType type)
{
    const CMultiDoc &board = frame.GetBoard();
    // Equal counts mean that there is no normal page. A template design may consist of masters
    // alone and is let through.
    if (board.GetPageCount() == board.GetMasterPageCount() && type != SaveType::TemplateDesign) {
        AppMessageBox(m_frame.get(), u"マスターページのみでは保存できません！"_s, QMessageBox::Warning);
        return false;
    }
    const SaveKind &kind = saveKinds[size_t(type)];
    const QString filter = QString::fromUtf16(kind.filter);
    // The title plan.dmt becomes plan.tmt when it is saved as a template.
    const QString name = QFileInfo(board.GetTitle()).completeBaseName() + QString::fromUtf16(kind.extension);
    const auto refuse = [this, &board](const QString &path) {
        return WhyNotUsable(path, &board, u"同名のファイルが開かれているため、このファイル名では保存できません。"_s);
    };
    // A board that has a file gets the dialog that can also ask for embedding. First saves and the
    // other kinds use the plain file prompt below.
    if (type == SaveType::Board && !board.GetPathName().isEmpty()) {
        CDocSaveDlg dialog(name, QFileInfo(board.GetPathName()).path(), filter, m_frame.get());
        dialog.SetRefuse(refuse);
        if (dialog.exec() != QDialog::Accepted)
            return false;
        m_frame->activateWindow(); // two dialogs went at once, after which some desktops forget the window
        if (IsPptxFileExt(dialog.GetPathName()) || IsHtmlFileExt(dialog.GetPathName()))
            return ExportBoard(frame, dialog.GetPathName());
        RememberFolder(kind.saved, kind.opened, dialog.GetPathName());
        return WriteBoard(frame, dialog.GetPathName(), dialog.GetEmbed());
    }
    FileDialogRequest request;
    request.save = true;
    request.title = QString::fromUtf16(kind.title);
    request.folder = m_options.StartFolder(kind.saved);
    request.name = name;
    request.filters = filter;
    request.refuse = refuse;
    const QString path = PromptFileName(m_frame.get(), request);
    if (path.isEmpty())
        return false;
    if (IsPptxFileExt(path) || IsHtmlFileExt(path))
        return ExportBoard(frame, path);
    RememberFolder(kind.saved, kind.opened, path);
    // Choosing the board's own path means saving it and not making a copy, whatever the type. Only
    // a slide pack is written as a copy even then.
    const bool inPlace = path == board.GetPathName() && type != SaveType::SlidePack;
    // The question about media is asked for slides alone; for the other types the answer counts as
    // No.
    const Reply media = type == SaveType::Slide ? AskForMediaInFile(m_frame.get(), board) : Reply::No;
    if (media == Reply::Cancel)
        return false;
    const bool forOthers = type == SaveType::SlidePack || type == SaveType::Template ||
                           type == SaveType::TemplateDesign;
    const bool embed = forOthers || media == Reply::Yes;
    // Where a copy is written, the same flag decides whether it becomes a pack.
    return type == SaveType::Board || inPlace ? WriteBoard(frame, path, embed) : WriteCopy(frame, path, embed);
}

// True when the window may go: nothing was changed, the board was saved, or the user chose not to
// save. A cancelled question or a save that did not succeed keeps it open.
bool CDrawApp::MayClose(CMultiSplitFrm &board)
{
    // Must come before IsModified, since finishing an open text edit may be what modifies the
    // board.
    board.GetView().EndEditing();
    if (!board.GetBoard().IsModified())
        return true;
    m_frame->ActivateBoard(&board);
    // NamesOfBoards gets all open boards and the entry at this board's index is used, so boards of
    // the same name can be told apart in the question.
    const QList<CMultiDoc *> open = OpenBoards();
    const Reply save = AskToSave(m_frame.get(), NamesOfBoards(open).value(open.indexOf(&board.GetBoard())),
                                 warningOfMovedPages(board.GetBoard()));
    return save == Reply::Yes ? SaveBoard(board) : save == Reply::No;
}

// For a board that is closed without saving: changes made to its linked files are taken back to
// the saved state, and its recovery copy is dropped.
void CDrawApp::GiveUp(CMultiDoc &board)
{
    if (board.IsModified())
        ShowFailure(m_frame.get(), board.Files().BringBackSaved());
    m_recovery.Forget(&board);
}

} // namespace editor
