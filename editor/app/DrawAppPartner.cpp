/*
 * Receives orders from another program, queues them and carries them out when the user is not
 * busy. TakePartnerOrder answers a preview request at once and passes other orders to LineUp,
 * which runs them through RunWhenFree. The boards opened for the partner are kept in
 * m_partnerBoards, so that closing them leaves the user's own alone. m_partnerWaits remembers that
 * the partner is waiting for a printout, after which TellPrinted queues the closing itself.
 */
#include "common/Messages.h"
#include "common/WhenFree.h"
#include "common/commands/CommandRegistry.h"
#include "editor/app/DrawApp.h"
#include "editor/app/SlideShow.h"
#include "editor/commands/Cmd.h"
#include "editor/export/BatchWork.h"
#include "editor/export/PrintPreview.h"
#include "editor/frame/MainFrame.h"
#include "editor/frame/MultiSplitFrm.h"
#include "editor/view/DrawView.h"
#include "imaging/BoardHead.h"

#include <QApplication>

using namespace Qt::StringLiterals;

// Another program that began this one, and what it asks for.

namespace editor {

// Orders that do not come from the partner get an empty answer and have no effect. Any order of
// the partner ends its waiting for a printout.
ProgramMessage CDrawApp::TakePartnerOrder(const ProgramMessage &order)
{
    if (!order.fromPartner)
        return {};
    m_partnerWaits = false;
    if (order.order == ProgramOrder::Preview) {
        const Result<QByteArray> preview = ReadDocumentThumbnail(order.arguments.value(0));
        return preview && !preview->isEmpty() ? ProgramMessage{ProgramOrder::PreviewAnswer, {}, *preview}
                                              : ProgramMessage();
    }
    LineUp(order);
    return {};
}

// Each order arranges one run, and each run takes the oldest entry. So the orders keep their
// sequence although the lambda does not say which one it serves.
void CDrawApp::LineUp(const ProgramMessage &partnerOrder)
{
    m_partnerOrders += partnerOrder;
    RunWhenFree(
        this, [this] { CarryOutPartnerOrder(m_partnerOrders.takeFirst()); }, [this] { return MustPartnerWait(); });
}

// Not for the preview, which makes way.
bool CDrawApp::MustPartnerWait()
{
    // Even after dismissing the preview this pass reports that waiting is needed, because its
    // event loop has yet to unwind. The order runs on a later try.
    const bool inPreview = m_preview && QApplication::activeModalWidget() == m_preview && !m_show->IsRunning();
    if (inPreview)
        m_preview->reject();
    return inPreview || MustOthersWait();
}

void CDrawApp::CarryOutPartnerOrder(const ProgramMessage &order)
{
    const QString path = order.arguments.value(0);
    const QList<CMultiSplitFrm *> before = m_frame->GetBoards();
    switch (order.order) {
    case ProgramOrder::ShowMaximized:
        m_frame->showMaximized();
        m_frame->ComeToFront();
        if (before.isEmpty())
            break;
        m_partnerWaits = true;
        m_frame->ActivateBoard(before.first());
        ShowPreview();
        break;
    // The window is hidden if every board that was open belongs to the partner, which is also the
    // case with no board at all.
    case ProgramOrder::PrintFile: { // from the file: what the user has open stays as it is
        const Result<QString> printed = PrintFile(path, {});
        // What the partner did not open is the user's, who must find it again.
        if (std::ranges::all_of(before, [this](auto *board) { return m_partnerBoards.contains(board); }))
            m_frame->hide();
        if (const QString notice = printed ? *printed : ReasonOf(printed.error()); !notice.isEmpty())
            AppMessageBox(m_frame.get(), u"%1 [%2]"_s.arg(notice, path), QMessageBox::Warning);
        break;
    }
    case ProgramOrder::OpenFile:
        // A board that was open before is not added, so CloseAll will not close what the user
        // opened.
        if (CMultiSplitFrm *board = OpenDocumentFile(path); board && !before.contains(board))
            m_partnerBoards += board;
        break;
    case ProgramOrder::PrinterSetup:
        m_commands->execute(Cmd::PrinterSetup);
        break;
    case ProgramOrder::CloseAll:
        ClosePartnerBoards();
        break;
    default:
        break;
    }
}

// Nobody is asked. What was not saved is offered at the next start.
void CDrawApp::ClosePartnerBoards()
{
    // The list is emptied before any window closes. Boards the user has closed meanwhile are null
    // and skipped.
    for (const QPointer<CMultiSplitFrm> &board : std::exchange(m_partnerBoards, {})) {
        if (!board)
            continue;
        board->GetView().EndEditing();
        // The flag is cleared only when a copy was left behind, so that closing then raises no
        // question.
        if (board->GetBoard().IsModified() && m_recovery.LeaveCopy(board->GetBoard()))
            board->GetBoard().SetModifiedFlag(false);
        board->parentWidget()->close(); // asks when there is no copy
    }
}

void CDrawApp::TellPrinted(const QString &text)
{
    Tell(text);
    // An empty text leaves the waiting flag as it is. Otherwise the flag is cleared while it is
    // read, so one printout queues one closing.
    if (text.isEmpty() || !std::exchange(m_partnerWaits, false))
        return;
    LineUp({ProgramOrder::CloseAll});
}

// A visible window stays. A hidden one is shown if it still holds boards, otherwise the program
// ends.
void CDrawApp::LeavePartner()
{
    if (m_frame->isVisible())
        return;
    if (!m_frame->GetBoards().isEmpty())
        return m_frame->show();
    m_frame->close();
    QCoreApplication::quit();
}

} // namespace editor
