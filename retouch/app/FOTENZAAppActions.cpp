#include "common/Messages.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Keywords.h"
#include "retouch/dialogs/ElementDlg.h"
#include "retouch/panels/ActionWindow.h"

using namespace engine;

// How commands get into recorded actions and are done again from there.

namespace retouch {

void CFOTENZAApp::Record(const ImageCommand &command, const ParamSet &params)
{
    ActionItem item;
    item.keyword = KeywordOf(command.id);
    if (item.keyword.isEmpty())
        return;
    item.name = m_commands->caption(command.id);
    item.params = params;
    m_engine.actions.RecordCommand(item);
}

void CFOTENZAApp::OnActionEvent(ActionEvent event, int item)
{
    if (m_frame)
        m_frame->Actions().OnActionEvent(event, item);
}

Result<> CFOTENZAApp::ExecuteActionItem(const ActionItem &item, const ParamSet &params, ImageId image)
{
    const ImageCommand *command = CommandOf(item.keyword);
    if (!command)
        return ErrorCode::NotSupported;
    if (!command->possible(ContextOf(m_engine, image)))
        return ContinueAfterDisabled(item) ? Result<>() : Result<>(ErrorCode::Cancelled);
    return RunImageCommand(m_engine, image, *command, params);
}

bool CFOTENZAApp::ContinueAfterDisabled(const ActionItem &item)
{
    return AskYesNo(m_frame.get(), InLanguage(u"「%1」は今の状態では使えません。残りの項目を続けますか？",
                                              u"\"%1\" cannot be used just now. Go on with the other items?")
                                       .arg(item.name));
}

std::optional<ParamSet> CFOTENZAApp::AskParams(const Element &element, const ParamSet &suggested)
{
    CFOTENZAView *view = m_frame->GetActiveView();
    if (!view)
        return suggested;
    CElementDlg dialog(m_engine, element, suggested, *view, m_engine.plugins.filter(element.plugin, element.number));
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetValues()) : std::nullopt;
}

void CFOTENZAApp::SendCommand(int id)
{
    m_commands->execute(id);
}

} // namespace retouch
