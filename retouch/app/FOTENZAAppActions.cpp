#include "common/Messages.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Keywords.h"
#include "retouch/dialogs/BatchProcessDlg.h"
#include "retouch/dialogs/ElementDlg.h"
#include "retouch/panels/ActionWindow.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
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

void CFOTENZAApp::RunBatch()
{
    if (m_engine.actions.QueryActions().isEmpty())
        return (void)AppMessageBox(m_frame.get(), TextTable::shared().text(749), QMessageBox::Warning);
    CQXActionWindow &panel = m_frame->Actions();
    const QString before = panel.GetSelectedActionName();
    CBatchProcessDlg dialog(m_engine, before, m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return;
    const BatchOptions &options = dialog.GetOptions();
    panel.SelectActionByName(options.actionName);
    Result<BatchReport> report = BatchReport();
    {
        StatusWork work(m_frame->Progress(), InLanguage(u"バッチ処理中", u"Batch"));
        report = m_engine.actions.ExecuteBatchProcess(options, [&work](int percent) { return work.Set(percent); });
    }
    if (!before.isEmpty())
        panel.SelectActionByName(before);
    if (report)
        ShowReport(*report, options.logFile);
    else
        ShowError(m_frame.get(), report.error());
}

void CFOTENZAApp::ShowReport(const BatchReport &report, const QString &logFile)
{
    constexpr int mostNames = 5; // the log has the others
    QString text = InLanguage(u"%1枚の画像を処理しました。", u"%1 pictures were processed.").arg(report.done);
    if (report.failures.isEmpty())
        return (void)AppMessageBox(m_frame.get(), text);
    text += u'\n' +
            InLanguage(u"%1枚は処理できませんでした。", u"%1 could not be processed.").arg(report.failures.size()) +
            u'\n';
    for (const BatchReport::Failure &failure : report.failures.mid(0, mostNames))
        text += u"\n%1: %2"_s.arg(QFileInfo(failure.file).fileName(),
                                  failure.error.text.isEmpty() ? GetErrorText(failure.error.code) : failure.error.text);
    if (report.failures.size() > mostNames)
        text += u"\n…"_s;
    if (!logFile.isEmpty())
        text += u"\n\n"_s + InLanguage(u"ログファイル: %1", u"Log file: %1").arg(logFile);
    AppMessageBox(m_frame.get(), text, QMessageBox::Warning);
}

void CFOTENZAApp::SendCommand(int id)
{
    m_commands->execute(id);
}

} // namespace retouch
