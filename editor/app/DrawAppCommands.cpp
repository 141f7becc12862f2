/*
 * Binds the menu and toolbar commands of the program and of its boards to what they do.
 * BindCommands() hands one BoardBinder, which finds the active board, to the groups for files and
 * for output; commands that need no board go straight to the registry. Most output commands follow
 * one path: end editing, ask about linked files, run the dialog, then show its result in the
 * status bar through Tell(). The preview commands work through m_preview, which is set only while
 * a preview is open.
 */
#include "common/FileDialog.h"
#include "common/Help.h"
#include "common/Messages.h"
#include "common/ProgramTitle.h"
#include "common/SaveError.h"
#include "common/SessionPrinter.h"
#include "common/SystemInfoDlg.h"
#include "common/commands/CommandRegistry.h"
#include "editor/app/BatchCommands.h"
#include "editor/app/DrawApp.h"
#include "editor/app/LinkQuestions.h"
#include "editor/commands/Cmd.h"
#include "editor/dialogs/page/SlideSettingDlg.h"
#include "editor/dialogs/program/EnvironDlg.h"
#include "editor/dialogs/program/ProgramInfoDlg.h"
#include "editor/document/LinkedFiles.h"
#include "editor/export/BoardExport.h"
#include "editor/export/LayoutFiles.h"
#include "editor/export/OutlinePicture.h"
#include "editor/export/PageExport.h"
#include "editor/export/PrintPreview.h"
#include "editor/export/Printing.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"
#include "imaging/Picture.h"
#include "platform/Folders.h"

#include <QStatusBar>

using namespace Qt::StringLiterals;

// The commands of the program and of whole boards.

namespace editor {

namespace {

// Label and patterns alternate, separated by bars, and a double bar ends the list. Several
// patterns under one label are separated by semicolons.
const QString boardFilters = u"ボード(*.dmt)|*.dmt|すべてのボード(*.dmt,*.tmt,*.dms,*.tmd)|*.dmt;*.tmt;*.dms;*.tmd||"_s;
const QString slideFilters = u"スライド(*.dms)|*.dms||"_s;
const QString designFilters = u"テンプレートデザイン(*.tmd)|*.tmd||"_s;

void ChooseSlidePages(CMultiSplitFrm &frame)
{
    CMultiDoc &board = frame.GetBoard();
    SlideRange &range = board.SlideSettings().range;
    // The range is kept as page ids while the dialog works with numbers. An id whose page is not
    // found shows as all pages.
    const auto numberOf = [&](PageId page) {
        const int index = board.GetPageIndex(board.FindPage(page));
        return index < 0 ? CSlideSettingDlg::allPages : board.GetPageNumber(index);
    };
    // Master pages have no number in a show, so they are left out of the count.
    CSlideSettingDlg dialog(numberOf(range.first), numberOf(range.last),
                            board.GetPageCount() - board.GetMasterPageCount(), &frame);
    if (dialog.exec() != QDialog::Accepted)
        return;
    // Master pages come first in the board's list. With two of them, number 1 is found at index 2
    // + 1 - 1 = 2.
    const auto pageOf = [&](int number) {
        return number == CSlideSettingDlg::allPages ? PageId::None
                                                    : board.GetPage(board.GetMasterPageCount() + number - 1)->GetId();
    };
    // Begun only after the dialog was accepted, so cancelling leaves no change behind.
    Transaction change(frame.GetView());
    range = {pageOf(dialog.GetStart()), pageOf(dialog.GetEnd())};
    change.commit();
}

} // namespace

void CDrawApp::BindCommands()
{
    const BoardBinder boards(*m_commands, [this] { return m_frame->GetActiveBoard(); });
    BindFileCommands(boards);
    BindOutputCommands(boards);
    BindHelpCommands();
    // The function passed here tells whether an open board uses a path: WhyNotUsable() hands back
    // the given reason, here the path itself, only if one does.
    BindBatchCommands(
        *m_commands, m_options.environment,
        [this](const QString &path) { return !WhyNotUsable(path, nullptr, path).isEmpty(); }, m_frame.get());
    m_commands->bind(Cmd::SaveSettings, [this] {
        if (AskOkCancel(m_frame.get(), u"オプションをセーブしますか？"_s))
            SaveOptions();
    });
    m_commands->bind(Cmd::Environment, [this] {
        CEnvironGeneralDlg dialog(m_options.environment, m_frame.get());
        if (dialog.exec() != QDialog::Accepted)
            return;
        m_options.environment = dialog.GetEnvironment();
        if (const CMultiSplitFrm *board = m_frame->GetActiveBoard())
            (void)RenewLinkedFiles(board->GetBoard()); // their folders may have got another place
    });
    m_commands->bind(Cmd::GeneralOptions, [this] { EditOptions(); });
    // The open boards and the running timer work with values taken earlier, so both have to be
    // given the newly loaded ones.
    m_commands->bind(Cmd::ReloadSettings, [this] {
        m_options.LoadEnvironmentSettings();
        m_options.LoadProfileSettings();
        GiveUserOptions();
        StartBackupTimer();
    });
    // Closing the frame leads through its closing signal, where each board is asked about and the
    // options are saved.
    m_commands->bind(Cmd::Exit, [this] { m_frame->close(); });
}

void CDrawApp::BindFileCommands(const BoardBinder &boards)
{
    m_commands->bind(Cmd::New, [this] { NewBoard(); });
    struct OpenCommand
    {
        int id;
        QString title, filters;
        FolderOf folder;
    };
    for (const OpenCommand &row :
         {OpenCommand{Cmd::Open, u"開く"_s, boardFilters, FolderOf::Open},
          {Cmd::EditSlides, u"スライドの編集"_s, slideFilters, FolderOf::SlideOpen},
          {Cmd::EditTemplateDesign, u"テンプレートデザインの編集"_s, designFilters, FolderOf::DesignOpen}}) {
        // The row is captured by value, as the list it comes from lives only as long as the loop.
        m_commands->bind(row.id, [this, row] {
            if (const QString path = AskForBoard(row.title, row.filters, row.folder); !path.isEmpty())
                OpenDocumentFile(path);
        });
    }
    // Makes a new board from the template, whereas EditTemplate below opens the template file
    // itself.
    m_commands->bind(Cmd::OpenTemplate, [this] {
        if (const QString path = AskForTemplate(); !path.isEmpty())
            ReadTemplate(path);
    });
    m_commands->bind(Cmd::EditTemplate, [this] {
        if (const QString path = AskForTemplate(u"テンプレートの編集"_s); !path.isEmpty())
            OpenDocumentFile(path);
    });
    // The files of the 16-bit program need a converter that does not exist.
    m_commands->bind(Cmd::Open16BitFile, [this] {
        FileDialogRequest request;
        request.title = u"16Bit版データの読込"_s;
        request.filters = u"変換ファイル (*.cov)|*.cov||"_s;
        if (const QString path = PromptFileName(m_frame.get(), request); !path.isEmpty())
            AppMessageBox(m_frame.get(), u"16Bitファイルの読み込みに失敗しました [%1]"_s.arg(path),
                          QMessageBox::Warning);
    });

    // Closes the window around the board, so the frame's boardClosing handler can still ask about
    // changes.
    boards.Bind(Cmd::Close, [](CMultiSplitFrm &board) { board.parentWidget()->close(); });
    boards.Bind(Cmd::Save, [this](CMultiSplitFrm &board) { SaveBoard(board); });
    for (const auto &[id, type] : {std::pair{Cmd::SaveAs, SaveType::Board},
                                   {Cmd::SaveAsTemplate, SaveType::Template},
                                   {Cmd::SaveAsSlides, SaveType::Slide},
                                   {Cmd::SaveAsTemplateDesign, SaveType::TemplateDesign},
                                   {Cmd::SaveAsSlidePack, SaveType::SlidePack}}) {
        // Both slide formats need at least one slide page; the other types are available for each
        // open board.
        const bool slides = type == SaveType::Slide || type == SaveType::SlidePack;
        boards.Bind(
            id, [this, type = type](CMultiSplitFrm &board) { SaveBoardAs(board, type); },
            [slides](const CMultiSplitFrm &board) { return !slides || board.GetBoard().HasSlidePage(); });
    }
    m_commands->bind(Cmd::CreateMyTemplate, [this] { CreateMyTemplate(); });
    boards.Bind(Cmd::ChooseTemplateDesign, [this](CMultiSplitFrm &board) { ChooseTemplateDesign(board); });
    boards.Bind(Cmd::ChooseSlidePages, ChooseSlidePages);
}

// What was done without a question, where the user sees it and need not answer.
void CDrawApp::Tell(const QString &text)
{
    constexpr int readable = 10000; // milliseconds
    // An empty text leaves the message that is showing alone, so callers can pass on a result
    // without checking it.
    if (!text.isEmpty())
        m_frame->statusBar()->showMessage(text, readable);
}

void CDrawApp::BindOutputCommands(const BoardBinder &boards)
{
    // Files that changed or came back while the user was elsewhere.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        // Acts only when the program becomes active; on leaving it the pointer is null and nothing
        // is done.
        const CMultiSplitFrm *board = state == Qt::ApplicationActive ? m_frame->GetActiveBoard() : nullptr;
        if (board)
            (void)RenewLinkedFiles(board->GetBoard());
    });
    boards.Bind(Cmd::Print, [this](CMultiSplitFrm &b) {
        // What is still being typed belongs on paper too, and the question about links should see
        // the finished board.
        b.GetView().EndEditing();
        if (GoOnWithLinks(&b, b.GetBoard(), u"印刷を続けますか？"_s))
            TellPrinted(PrintWithDialog(*b.GetView().GetDocument(), &b));
    });
    m_commands->bind(Cmd::PrinterSetup, [this] { SessionPrinter::Choose(m_frame.get()); });
    boards.Bind(Cmd::PrintPreview, [this](CMultiSplitFrm &) { ShowPreview(); });
    for (const int step : {-1, 1}) {
        const auto next = [this, step]() -> CMultiSplitFrm * {
            const QList<CMultiSplitFrm *> boards = m_frame->GetBoards();
            // value() gives null for an index outside the list. With three boards and the last in
            // front, a step of 1 asks for index 3 and finds none; from the first, a step of -1
            // asks for index -1.
            return m_preview ? boards.value(boards.indexOf(m_frame->GetActiveBoard()) + step) : nullptr;
        };
        m_commands->bind(
            step < 0 ? Cmd::PreviewPreviousBoard : Cmd::PreviewNextBoard,
            [this, next] {
                // Relies on the state function below, which enables the command only while a
                // preview is open and there is a board in that direction.
                CMultiSplitFrm *board = next();
                m_frame->ActivateBoard(board);
                m_preview->ShowBoardOf(*board->GetView().GetDocument());
            },
            [next] { return CommandState{next() != nullptr}; });
    }
    // Rejecting ends the exec() that ShowPreview() or the slide show is waiting in.
    m_commands->bind(
        Cmd::ClosePreview, [this] { m_preview->reject(); }, [this] { return CommandState{!m_preview.isNull()}; });

    // Both commands share one dialog, which the flag limits to PDF.
    for (const auto &[id, pdfOnly] : {std::pair{Cmd::ExportPicture, false}, {Cmd::ExportPdf, true}}) {
        boards.Bind(id, [this, pdfOnly = pdfOnly](CMultiSplitFrm &b) {
            b.GetView().EndEditing();
            if (!GoOnWithLinks(&b, b.GetBoard(), u"出力を続けますか？"_s))
                return;
            Tell(ExportWithDialog(b.GetBoard(), b.GetView().GetDocument(), pdfOnly, m_options.environment, &b));
        });
    }
    // The two exports take the same arguments, so one handler serves both through a function
    // pointer.
    for (const auto &[id, run] :
         {std::pair{Cmd::ExportPowerPoint, &ExportPptxWithDialog}, {Cmd::ExportWebPages, &ExportHtmlWithDialog}}) {
        boards.Bind(id, [this, run = run](CMultiSplitFrm &b) {
            b.GetView().EndEditing();
            if (GoOnWithLinks(&b, b.GetBoard(), u"出力を続けますか？"_s, true))
                Tell(run(b.GetBoard(), &b));
        });
    }
    // Two for developers, which stand in no menu.
    boards.Bind(Cmd::TestFlashExport, [](CMultiSplitFrm &b) {
        AppMessageBox(&b, u"Flashデータの出力に失敗しました\nこの形式を再生できるものは、もうありません。"_s);
    });
    boards.Bind(Cmd::TestOutlineDump, [this](CMultiSplitFrm &b) {
        const QString path = Folders::temporary() + u"/a.bmp"_s;
        // ShowSaveFailure() returns true when it had a failure to show, so the path is announced
        // only after a successful save.
        if (!ShowSaveFailure(&b, picture::save(DrawOutlines(*b.GetView().GetDocument()), path), path))
            Tell(u"%1 に保存しました。"_s.arg(path));
    });
    boards.Bind(
        Cmd::Retouch,
        [this](CMultiSplitFrm &b) { m_retouch->Send(b, m_options.environment.folders[FolderOf::Retouch].path); },
        [](const CMultiSplitFrm &b) {
            return EnabledIf(RetouchTrip::PictureOf(b), u"画像を1つ選択すると使えます。"_s);
        });
    // Runs the ordinary retouch command, so the picture is sent in one place only. It is enabled
    // only if the single selected object is an action button and there is a picture to send.
    boards.Bind(
        Cmd::RetouchButton, [this](CMultiSplitFrm &) { m_commands->execute(Cmd::Retouch); },
        [](const CMultiSplitFrm &b) {
            const CDrawObj *button = b.GetView().GetSingleSelection();
            return button && button->IsActionButton() && RetouchTrip::PictureOf(b);
        });
    boards.Bind(
        Cmd::SaveLayoutData,
        [this](CMultiSplitFrm &b) {
            if (GoOnWithLinks(m_frame.get(), b.GetBoard(), u"出力を続けますか？"_s))
                SaveLayoutWithDialog(b.GetBoard(), m_frame.get());
        },
        [](const CMultiSplitFrm &b) { return HasLayoutFiles(b.GetBoard()); });
}

void CDrawApp::ShowPreview()
{
    // The preview shows paper, which says nothing about what is missing. Who was asked here prints without being asked.
    const CMultiDoc &first = m_frame->GetActiveBoard()->GetBoard();
    if (!GoOnWithLinks(m_frame.get(), first, u"印刷プレビューを続けますか？"_s))
        return;
    CPrintPreview preview({m_commands->action(Cmd::PreviewPreviousBoard), m_commands->action(Cmd::PreviewNextBoard)},
                          m_commands->action(Cmd::ClosePreview), m_frame.get());
    // Set before the refresh below, since the commands for the previous and next board and for
    // closing are enabled by it.
    m_preview = &preview;
    // The preview can move on to other boards, whose links nobody has been asked about yet. Those
    // are asked about when printing starts, with the preview as parent of the question.
    connect(&preview, &CPrintPreview::printWanted, this, [this, &preview, &first](const CDrawDoc &inView) {
        const CMultiDoc &board = *inView.GetBoard();
        if (&board == &first || GoOnWithLinks(&preview, board, u"印刷を続けますか？"_s))
            TellPrinted(PrintWithDialog(inView, &preview));
    });
    m_commands->refresh();
    preview.ShowBoardOf(*m_frame->GetActiveBoard()->GetView().GetDocument());
    // Blocks until the preview is closed, so the local objects the handler refers to last as long
    // as it can be called.
    preview.exec();
}

void CDrawApp::BindHelpCommands()
{
    m_commands->bind(Cmd::OpenHelpFile, [this] { OpenHelp(m_frame.get(), u"index.html"_s); });
    m_commands->bind(
        Cmd::Help, [this] { OpenHelp(m_frame.get(), u"index.html"_s); },
        [] {
            // The caption is put together when the state is asked for, since it contains the
            // program's name.
            return CommandState{true, {}, u"%1 ヘルプ(&H)"_s.arg(ProgramName())};
        });
    m_commands->bind(Cmd::SystemInfo, [this] { CSystemInfoDlg(m_frame.get()).exec(); });
    m_commands->bind(Cmd::About, [this] { CAboutDlg(m_frame.get()).exec(); });
}

} // namespace editor
