/*
 * Tries out page backgrounds and puts the old one back unless the change is committed. The first
 * state is kept in m_before; Preview and Commit both begin with Cancel, so each change starts from
 * the real background and not from the last one tried.
 */
#include "editor/frame/BackgroundSession.h"

#include "common/Messages.h"
#include "editor/document/MultiDoc.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

void SetBackground(CDrawDoc &page, const BackgroundSession::Change &change)
{
    BACKINFO back = page.GetBackInfo();
    change(back);
    page.SetBackInfo(back);
}

} // namespace

void BackgroundSession::Preview(const Change &change)
{
    Cancel();
    CDrawDoc *page = m_view.GetDocument();
    if (!page)
        return;
    // Setting the background may mark the board as modified. The mark is taken off again if the
    // board had none before; real changes keep theirs.
    const bool unchanged = !m_view.GetBoard().IsModified();
    m_before = page->GetBackInfo();
    SetBackground(*page, change);
    if (unchanged)
        m_view.GetBoard().SetModifiedFlag(false);
}

void BackgroundSession::Cancel()
{
    // Emptied before anything else, so a second Cancel does nothing.
    const std::optional<BACKINFO> before = std::exchange(m_before, std::nullopt);
    if (!before || !m_view.GetDocument())
        return;
    const bool unchanged = !m_view.GetBoard().IsModified();
    m_view.GetDocument()->SetBackInfo(*before);
    if (unchanged)
        m_view.GetBoard().SetModifiedFlag(false);
}

void BackgroundSession::Commit(const Change &change)
{
    // Must come before the transaction, or undo would lead back to the background that was tried.
    Cancel();
    Transaction step(m_view);
    SetBackground(*m_view.GetDocument(), change);
    step.commit();
}

bool IsUnderMasterBackground(const CDrawView &view)
{
    const CDrawDoc *master = view.GetBoard().GetAppliedMasterPage(view.GetDocument());
    return master && master->GetBackInfo().back.kind != PageBackground::None;
}

bool AskToLeaveMaster(QWidget *parent)
{
    return AskOkCancel(parent, u"マスターページの背景が適用されています。\nマスターページの適用を解除しますか？"_s);
}
