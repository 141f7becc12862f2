#include "editor/app/DrawApp.h"

#include "editor/dialogs/NewDlg.h"
#include "editor/document/MultiDoc.h"
#include "editor/frame/CommandRegistry.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/frame/PageCommands.h"
#include "editor/view/DrawView.h"
#include "editor/view/ViewCommands.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>

using namespace Qt::StringLiterals;

namespace editor {

CDrawApp::CDrawApp()
    : m_commands(std::make_unique<CommandRegistry>()), m_frame(std::make_unique<CMainFrame>(*m_commands))
{
    connect(m_frame.get(), &CMainFrame::boardClosing, this,
            [this](CMultiSplitFrm *board, bool &refuse) { refuse = !m_ending && !MayClose(*board); });
    connect(m_frame.get(), &CMainFrame::closing, this, [this](bool &refuse) {
        for (CMultiSplitFrm *board : m_frame->GetBoards()) {
            if (!MayClose(*board)) {
                refuse = true;
                return;
            }
        }
        m_ending = true;
    });
    BindCommands();
    BindPageCommands(
        *m_commands, [this] { return m_frame->GetActiveBoard(); },
        [this] {
            QList<CMultiDoc *> boards;
            for (const CMultiSplitFrm *board : m_frame->GetBoards())
                boards += &board->GetBoard();
            return boards;
        });
    BindViewCommands(*m_commands, m_frame->Tools(), [this] { return m_frame->GetActiveDrawView(); });
}

CDrawApp::~CDrawApp() = default;

void CDrawApp::BindCommands()
{
    const auto withBoard = [this] { return CommandState{m_frame->GetActiveBoard() != nullptr}; };
    m_commands->bind(57600, [this] { NewBoard(); });
    m_commands->bind(50000, [this] {
        const QStringList paths = QFileDialog::getOpenFileNames(m_frame.get(), u"開く"_s, {},
                                                                u"ボード (*.dmt *.tmt *.dms *.tmd)"_s);
        for (const QString &path : paths)
            OpenBoard(path);
    });
    m_commands->bind(
        57602, [this] { m_frame->GetActiveBoard()->parentWidget()->close(); }, withBoard);
    m_commands->bind(
        57603, [this] { SaveBoard(*m_frame->GetActiveBoard()); }, withBoard);
    m_commands->bind(
        57604, [this] { SaveBoardAs(*m_frame->GetActiveBoard()); }, withBoard);
    m_commands->bind(57665, [this] { m_frame->close(); });
    for (const auto &[id, on] : {std::pair{33564, true}, {33565, false}}) {
        m_commands->bind(
            id, [this, on = on] { m_frame->GetActiveBoard()->ShowPageBar(on); },
            [this, on = on] {
                const CMultiSplitFrm *board = m_frame->GetActiveBoard();
                return CommandState{board != nullptr, board && board->IsPageBarShown() == on};
            });
    }
}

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
    board->OnNewDocument(paper);
    board->SetTitle(title);
    return m_frame->AddBoard(std::move(board));
}

CMultiSplitFrm *CDrawApp::OpenBoard(const QString &path)
{
    const QString full = QFileInfo(path).absoluteFilePath();
    for (CMultiSplitFrm *open : m_frame->GetBoards()) {
        if (open->GetBoard().GetPathName() == full) {
            m_frame->ActivateBoard(open);
            return open;
        }
    }
    auto board = std::make_unique<CMultiDoc>();
    const Result<OpenReport> report = board->OnOpenDocument(full);
    if (!report) {
        QMessageBox::warning(m_frame.get(), {}, report.error().text);
        return nullptr;
    }
    CMultiSplitFrm *frame = m_frame->AddBoard(std::move(board));
    if (!report->warning.isEmpty())
        QMessageBox::warning(m_frame.get(), {}, report->warning);
    return frame;
}

bool CDrawApp::SaveBoard(CMultiSplitFrm &board)
{
    const QString path = board.GetBoard().GetPathName();
    if (path.isEmpty() || !QFileInfo(path).isWritable())
        return SaveBoardAs(board);
    board.GetView().EndEditing();
    const Result<> saved = board.GetBoard().OnSaveDocument(path);
    if (!saved)
        QMessageBox::warning(m_frame.get(), {}, saved.error().text);
    return bool(saved);
}

bool CDrawApp::SaveBoardAs(CMultiSplitFrm &board)
{
    const QString path = QFileDialog::getSaveFileName(m_frame.get(), u"名前を付けて保存"_s, board.GetBoard().GetTitle(),
                                                      u"ボード (*.dmt)"_s);
    if (path.isEmpty())
        return false;
    board.GetView().EndEditing();
    const Result<> saved = board.GetBoard().OnSaveDocument(QFileInfo(path).suffix().isEmpty() ? path + u".dmt"_s
                                                                                              : path);
    if (!saved)
        QMessageBox::warning(m_frame.get(), {}, saved.error().text);
    return bool(saved);
}

bool CDrawApp::MayClose(CMultiSplitFrm &board)
{
    board.GetView().EndEditing();
    if (!board.GetBoard().IsModified())
        return true;
    m_frame->ActivateBoard(&board);
    const auto answer = QMessageBox::question(m_frame.get(), {},
                                              u"%1への変更を保存しますか？"_s.arg(board.GetBoard().GetTitle()),
                                              QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel);
    return answer == QMessageBox::No || (answer == QMessageBox::Yes && SaveBoard(board));
}

} // namespace editor
