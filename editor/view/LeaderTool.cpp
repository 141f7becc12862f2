/*
 * Lets the user set the anchor of the selected frame's leader line with the mouse, while a message
 * box that does not block the window explains what to do. Begin makes the tool current and shows
 * the message; closing the message returns to selecting, and cancelling the tool closes the
 * message. A press opens a transaction, moves shift the anchor within it, and the release commits
 * it, so a whole drag is one step.
 */
#include "editor/view/LeaderTool.h"

#include "editor/frames/ImageGuideBox.h"
#include "editor/view/DrawView.h"

#include <QMessageBox>

using namespace Qt::StringLiterals;

CLeaderTool::~CLeaderTool()
{
    delete m_message;
}

CImageGuideBox *GetFrameForLeader(const CDrawView &view)
{
    auto *frame = SelectedAs<CImageGuideBox>(view);
    return frame && !frame->IsGroupMember() ? frame : nullptr;
}

void AddLeader(CDrawView &view)
{
    static_cast<CLeaderTool *>(view.Tools().FindTool(Cmd::AddLeader))->Begin(view);
}

void CLeaderTool::Begin(CDrawView &view)
{
    // Deleting a dialog does not emit finished, so an older message cannot switch the tool back.
    delete m_message;
    view.Tools().SetCurrent(Cmd::AddLeader);
    m_message = new QMessageBox(QMessageBox::NoIcon, u"引出線追加"_s,
                                u"引出線の始点をクリックして下さい。\n<OK>ボタンで閉じます。"_s, QMessageBox::Ok,
                                &view);
    m_message->setModal(false);
    m_message->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(m_message, &QDialog::finished, &view.Tools(), [tools = &view.Tools()] {
        // If another tool has been chosen meanwhile, that choice stays.
        if (tools->CurrentId() == Cmd::AddLeader)
            tools->SetCurrent(ToolId::Select);
    });
    m_message->show();
    m_message->move(view.mapToGlobal(QPoint(view.width() - m_message->width() - 40, 20))); // beside the page
}

void CLeaderTool::SetAnchor(CDrawView &view, QPoint at)
{
    CImageGuideBox *frame = GetFrameForLeader(view);
    if (!frame)
        return;
    // Before the anchor moves, so that the old line is repainted too.
    frame->Invalidate(&view);
    frame->SetAnchor(view.SnapPoint(at));
    frame->SetDocModified();
}

void CLeaderTool::OnLButtonDown(CDrawView &view, const ToolEvent &event)
{
    m_step.emplace(view);
    SetAnchor(view, event.at);
}

void CLeaderTool::OnMouseMove(CDrawView &view, const ToolEvent &event)
{
    if (m_step)
        SetAnchor(view, event.at);
}

void CLeaderTool::OnLButtonUp(CDrawView &, const ToolEvent &)
{
    if (m_step)
        m_step->commit();
    m_step.reset();
}

void CLeaderTool::OnCancel(CDrawView &)
{
    // Ends a drag in progress without committing it.
    m_step.reset();
    if (m_message)
        m_message->close();
}
