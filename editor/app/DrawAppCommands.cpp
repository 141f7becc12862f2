#include "common/FileDialog.h"
#include "common/Messages.h"
#include "editor/app/BatchCommands.h"
#include "editor/app/DrawApp.h"
#include "editor/dialogs/EnvironDlg.h"
#include "editor/dialogs/ProgramInfoDlg.h"
#include "editor/dialogs/SlideSettingDlg.h"
#include "editor/document/MultiDoc.h"
#include "editor/export/LayoutFiles.h"
#include "editor/export/PageExport.h"
#include "editor/export/PrintPreview.h"
#include "editor/export/Printing.h"
#include "editor/export/ProductCsv.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"
#include "platform/Folders.h"

#include <QApplication>
#include <QDesktopServices>

using namespace Qt::StringLiterals;

// The commands of the program and of whole boards.

namespace editor {

namespace {

const QString boardFilters = u"ボード(*.dmt)|*.dmt|すべてのボード(*.dmt,*.tmt,*.dms,*.tmd)|*.dmt;*.tmt;*.dms;*.tmd||"_s;
const QString slideFilters = u"スライド(*.dms)|*.dms||"_s;
const QString designFilters = u"テンプレートデザイン(*.tmd)|*.tmd||"_s;

void OpenHelp(QWidget *parent)
{
    const QString page = Folders::data(u"help/index.html"_s);
    if (!QFileInfo::exists(page))
        AppMessageBox(parent, u"ヘルプファイルがありません！"_s, QMessageBox::Warning);
    else if (!QDesktopServices::openUrl(QUrl::fromLocalFile(page)))
        AppMessageBox(parent, u"ヘルプを表示できるブラウザーがありません。\n[%1]"_s.arg(page), QMessageBox::Warning);
}

void ChooseSlidePages(CMultiSplitFrm &frame)
{
    CMultiDoc &board = frame.GetBoard();
    CSlideSettingInfo &slides = board.SlideSettings();
    CSlideSettingDlg dialog(slides.startPage, slides.endPage, board.GetPageCount() - board.GetMasterPageCount(),
                            &frame);
    if (dialog.exec() != QDialog::Accepted ||
        (dialog.GetStart() == slides.startPage && dialog.GetEnd() == slides.endPage))
        return;
    slides.startPage = dialog.GetStart();
    slides.endPage = dialog.GetEnd();
    board.SetModifiedFlag();
}

} // namespace

void CDrawApp::BindCommands()
{
    BindFileCommands();
    BindOutputCommands();
    BindHelpCommands();
    BindBatchCommands(
        *m_commands, m_options.environment,
        [this](const QString &path) { return !WhyNotUsable(path, nullptr, path).isEmpty(); }, m_frame.get());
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
    m_commands->bind(32804, [this] {
        m_options = Options();
        StartBackupTimer();
    });
    m_commands->bind(57665, [this] { m_frame->close(); });
}

void CDrawApp::BindFileCommands()
{
    m_commands->bind(57600, [this] { NewBoard(); });
    struct OpenCommand
    {
        int id;
        QString title, filters;
        FolderOf fixed;
        LastFolderOf last;
    };
    for (const OpenCommand &row :
         {OpenCommand{50000, u"開く"_s, boardFilters, FolderOf::Open, LastFolderOf::Open},
          {33480, u"スライドの編集"_s, slideFilters, FolderOf::SlideOpen, LastFolderOf::SlideOpen},
          {33542, u"スライドを開く"_s, slideFilters, FolderOf::SlideOpen, LastFolderOf::SlideOpen},
          {33514, u"テンプレートデザインの編集"_s, designFilters, FolderOf::DesignOpen, LastFolderOf::DesignOpen}}) {
        m_commands->bind(row.id, [this, row] {
            constexpr int openSlides = 33542, runSlides = 33420;
            const QString path = AskForBoard(row.title, row.filters, row.fixed, row.last);
            if (!path.isEmpty() && OpenDocumentFile(path) && row.id == openSlides)
                m_commands->execute(runSlides);
        });
    }
    m_commands->bind(50001, [this] {
        if (const QString path = AskForTemplate(); !path.isEmpty())
            ReadTemplate(path);
    });
    m_commands->bind(33214, [this] {
        if (const QString path = AskForTemplate(u"テンプレートの編集"_s); !path.isEmpty())
            OpenDocumentFile(path);
    });
    // The files of the 16-bit program need a converter that does not exist.
    m_commands->bind(32949, [this] {
        FileDialogRequest request;
        request.title = u"16Bit版データの読込"_s;
        request.filters = u"変換ファイル (*.cov)|*.cov||"_s;
        if (const QString path = PromptFileName(m_frame.get(), request); !path.isEmpty())
            AppMessageBox(m_frame.get(), u"16Bitファイルの読み込みに失敗しました [%1]"_s.arg(path),
                          QMessageBox::Warning);
    });

    const auto bind = [this](int id, const std::function<void(CMultiSplitFrm &)> &handler, bool slides = false) {
        m_commands->bind(
            id, [this, handler] { handler(*m_frame->GetActiveBoard()); },
            [this, slides] {
                const CMultiSplitFrm *board = m_frame->GetActiveBoard();
                return CommandState{board && (!slides || board->GetBoard().HasSlidePage())};
            });
    };
    bind(57602, [](CMultiSplitFrm &board) { board.parentWidget()->close(); });
    bind(57603, [this](CMultiSplitFrm &board) { SaveBoard(board); });
    bind(57604, [this](CMultiSplitFrm &board) { SaveBoardAs(board); });
    bind(36610, [this](CMultiSplitFrm &board) { SaveBoardAs(board, SaveType::Template); });
    bind(
        36611, [this](CMultiSplitFrm &board) { SaveBoardAs(board, SaveType::Slide); }, true);
    bind(36612, [this](CMultiSplitFrm &board) { SaveBoardAs(board, SaveType::TemplateDesign); });
    bind(
        36613, [this](CMultiSplitFrm &board) { SaveBoardAs(board, SaveType::SlidePack); }, true);
    bind(33516, [this](CMultiSplitFrm &board) { ChooseTemplateDesign(board); });
    bind(33497, ChooseSlidePages);
}

void CDrawApp::BindOutputCommands()
{
    const auto bind = [this](int id, const std::function<void(CMultiSplitFrm &)> &handler) {
        m_commands->bind(
            id, [this, handler] { handler(*m_frame->GetActiveBoard()); },
            [this] { return CommandState{m_frame->GetActiveBoard() != nullptr}; });
    };
    bind(57607, [](CMultiSplitFrm &b) { PrintWithDialog(b.GetBoard(), b.GetView().GetDocument(), &b); });
    m_commands->bind(57606, [this] { ChoosePrinter(m_frame.get()); });
    bind(57609, [this](CMultiSplitFrm &) { ShowPreview(); });
    for (const int step : {-1, 1}) {
        const auto next = [this, step]() -> CMultiSplitFrm * {
            const QList<CMultiSplitFrm *> boards = m_frame->GetBoards();
            return m_preview ? boards.value(boards.indexOf(m_frame->GetActiveBoard()) + step) : nullptr;
        };
        m_commands->bind(
            step < 0 ? 208 : 209,
            [this, next] {
                CMultiSplitFrm *board = next();
                m_frame->ActivateBoard(board);
                m_preview->ShowBoard(board->GetBoard());
            },
            [next] { return CommandState{next() != nullptr}; });
    }
    m_commands->bind(
        58112, [this] { m_preview->reject(); }, [this] { return CommandState{!m_preview.isNull()}; });

    for (const auto &[id, pdfOnly] : {std::pair{33562, false}, {33510, true}}) {
        bind(id, [this, pdfOnly = pdfOnly](CMultiSplitFrm &b) {
            b.GetView().EndEditing();
            ExportWithDialog(b.GetBoard(), b.GetView().GetDocument(), pdfOnly, m_options.environment.saveAsPicture, &b);
        });
    }
    bind(33364, [this](CMultiSplitFrm &b) {
        const FolderSetting &folder = m_options.environment.folders[FolderOf::Csv];
        SaveProductCsvWithDialog(b.GetBoard(), b.GetView().GetDocument(), folder.path, &b);
    });
    m_commands->bind(
        33423, [this] { SaveLayoutWithDialog(m_frame->GetActiveBoard()->GetBoard(), m_frame.get()); },
        [this] {
            const CMultiSplitFrm *board = m_frame->GetActiveBoard();
            return CommandState{board && HasLayoutFiles(board->GetBoard())};
        });
}

void CDrawApp::ShowPreview()
{
    CPrintPreview preview({m_commands->action(208), m_commands->action(209)}, m_commands->action(58112), m_frame.get());
    m_preview = &preview;
    connect(&preview, &CPrintPreview::printWanted, this, [this, &preview] {
        CMultiSplitFrm *board = m_frame->GetActiveBoard();
        PrintWithDialog(board->GetBoard(), board->GetView().GetDocument(), &preview);
    });
    m_commands->refresh();
    preview.ShowBoard(m_frame->GetActiveBoard()->GetBoard());
    preview.exec();
}

void CDrawApp::BindHelpCommands()
{
    m_commands->bind(33336, [this] { OpenHelp(m_frame.get()); });
    m_commands->bind(
        33409, [this] { OpenHelp(m_frame.get()); },
        [] {
            return CommandState{true, {}, u"%1 ヘルプ(&H)"_s.arg(QApplication::applicationDisplayName())};
        });
    m_commands->bind(36475, [this] { CSystemInfoDlg(m_frame.get()).exec(); });
    m_commands->bind(57664, [this] { CAboutDlg(m_frame.get()).exec(); });
}

} // namespace editor
