/*
 * Carries commands into recorded actions and plays them back from there. A command that ran
 * becomes an item with a keyword and parameters, and the engine gets it. On playback an item is
 * done as a menu command if it is of that kind, otherwise by its entry in m_players, otherwise as
 * an image command found by keyword. BindActions fills m_players and connects to the registry, so
 * m_commands has to exist before it is called. A step that cannot run ends in AfterDisabled, which
 * asks the user or, during a batch, returns an error that the report can list.
 */
#include "common/Messages.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/Keywords.h"
#include "retouch/commands/WhyDisabled.h"
#include "retouch/dialogs/BatchProcessDlg.h"
#include "retouch/dialogs/ElementDlg.h"
#include "retouch/dialogs/NewDocDlg.h"
#include "retouch/dialogs/OptionDlg.h"
#include "retouch/panels/ActionWindow.h"
#include "retouch/panels/ColorPicker.h"

#include <QFileInfo>
#include <QPointer>

using namespace Qt::StringLiterals;
using namespace engine;

// How commands get into recorded actions and are done again from there.

namespace retouch {

void CFOTENZAApp::Record(int command, const ParamSet &params, bool hasDialog)
{
    ActionItem item;
    item.keyword = KeywordOf(command);
    // Playback finds a step by its keyword, so a command without one is left out silently.
    if (item.keyword.isEmpty())
        return;
    item.name = ActionNameOf(item.keyword);
    if (item.name.isEmpty())
        item.name = m_commands->caption(command);
    item.hasDialog = hasDialog;
    item.params = params;
    m_engine.actions.RecordCommand(item);
}

// Goes one step back or forward in the history of the image and records it as a step of its own:
// three undos become three items with the number 1. The player in BindActions accepts larger
// numbers as well.
Result<> CFOTENZAApp::Travel(int command, ImageId image)
{
    // Asked before the move, because afterwards the history stands elsewhere and the answer would
    // be about another step.
    const bool redo = command == Cmd::Redo, byHand = m_engine.undo.IsStepByHand(image, redo);
    const Result<> done = m_moved.Travel(image, redo);
    if (done && !byHand)
        Record(command, {{}, {{u"Number of operations"_s, ParamType::Int32, 1}}});
    return done;
}

// The commands of the program itself: how each is done again. Those without parameters are recorded as they run.
void CFOTENZAApp::BindActions()
{
    // Used twice: for the players below and, copied into the connected lambda, to decide what is
    // recorded. The copy is needed because this list ends with the function, while the connection
    // stays.
    QList<int> plain = {Cmd::DuplicateImage,           Cmd::InitPaintColor,    Cmd::FlipPaintColor,
                        Cmd::MaskEditStateTransparent, Cmd::MaskEditStateGray, Cmd::MaskEditStateHide};
    for (const int id : plain)
        m_players[KeywordOf(id)] = [this, id](const ParamSet &, ImageId, bool) {
            return m_commands->execute(id) ? Result<>() : Result<>(ErrorCode::Cancelled);
        };
    m_players[KeywordOf(Cmd::DeleteHistory)] = [this](const ParamSet &, ImageId, bool) -> Result<> {
        ClearHistory();
        return {};
    };
    for (const int id : {Cmd::Undo, Cmd::Redo})
        m_players[KeywordOf(id)] = [this, id](const ParamSet &params, ImageId image, bool) -> Result<> {
            Result<> done;
            // Without a number one step is done; zero or less does nothing and succeeds. The first
            // failure ends the loop: with 3 wanted and the second failing, the first stays done,
            // the third is not tried and the second's error is returned.
            for (int left = params.value(u"Number of operations"_s, 1).toInt(); done && left > 0; --left)
                done = Travel(id, image);
            return done;
        };
    connect(m_commands.get(), &CommandRegistry::executed, this, [this, plain](int id) {
        constexpr int units[] = {Cmd::UnitPixel, Cmd::UnitCentimetre, Cmd::UnitMillimetre, Cmd::UnitInch,
                                 Cmd::UnitPoint, Cmd::UnitMicrometre, Cmd::UnitQ};
        // The seven unit commands share one keyword, that of UnitPixel, and differ in the "Unit"
        // parameter. Its name is read from m_options and not derived from id, so the new unit must
        // already be stored there when the signal arrives.
        if (plain.contains(id))
            Record(id);
        else if (std::find(std::begin(units), std::end(units), id) != std::end(units))
            Record(Cmd::UnitPixel, {{}, {{u"Unit"_s, ParamType::Text, GetUnitName(m_options.Unit())}}});
    });
    m_players[KeywordOf(Cmd::CloseAll)] = [this](const ParamSet &, ImageId, bool) {
        return CloseAll() ? Result<>() : Result<>(ErrorCode::Cancelled);
    };
    m_players[KeywordOf(Cmd::PasteNewImage)] = [this](const ParamSet &, ImageId, bool) { return PasteNewImage(); };
    m_players[KeywordOf(Cmd::BatchPages)] = [this](const ParamSet &params, ImageId, bool) -> Result<> {
        // An item without "Enabled" switches to the opposite of the present state. The refresh
        // lets the menu show the result.
        m_sameParams = params.value(u"Enabled"_s, !m_sameParams).toBool();
        m_commands->refresh();
        return {};
    };
    for (const int id : {Cmd::ChangePaintColor, Cmd::ChangeBackColor})
        m_players[KeywordOf(id)] = [this, id](const ParamSet &params, ImageId, bool ask) -> Result<> {
            QColor color(params.value(u"Color"_s).toString());
            if (ask)
                color = CQXColorPicker::Choose(m_engine, color, m_frame.get());
            // An invalid colour has two meanings: after the dialog the user chose none, without it
            // the item holds no usable colour.
            if (ask && !color.isValid())
                return ErrorCode::Cancelled;
            if (!color.isValid())
                return ErrorCode::BadArgument;
            // The settings are written in place through the reference, so the update that follows
            // is what tells the rest of the program of the new colour.
            EngineSettings &settings = m_engine.images.settings();
            (id == Cmd::ChangePaintColor ? settings.paint : settings.background) = color;
            m_engine.events.NotifyUpdate(Update::PaintColors);
            return {};
        };
    // Plays all units, since they are recorded under this one keyword. An unknown name changes
    // nothing.
    m_players[KeywordOf(Cmd::UnitPixel)] = [this](const ParamSet &params, ImageId, bool) -> Result<> {
        const auto unit = GetUnitFromName(params.value(u"Unit"_s).toString());
        if (!unit)
            return ErrorCode::BadArgument;
        // Changed in a copy and handed to ApplyOptions, so that the new unit shows at once instead
        // of just being stored.
        AppOptions options = m_options;
        options.lengthUnit = int(*unit);
        ApplyOptions(options);
        return {};
    };
    m_players[KeywordOf(Cmd::ChangeAppOption)] = [this](const ParamSet &params, ImageId, bool ask) -> Result<> {
        AppOptions options = m_options;
        options.Take(params);
        COptionDlg dialog(options, m_frame.get());
        if (ask && dialog.exec() != QDialog::Accepted)
            return ErrorCode::Cancelled;
        // Without a question the dialog is built but not run, and the options go in as the item
        // gave them.
        ApplyOptions(ask ? dialog.GetOptions() : options);
        return {};
    };
    m_players[KeywordOf(Cmd::New)] = [this](const ParamSet &params, ImageId, bool ask) -> Result<> {
        PageSpec page;
        page.size = {params.value(u"Width"_s).toInt(), params.value(u"Height"_s).toInt()};
        page.pxPerMeter = params.value(u"Resolution"_s, page.pxPerMeter).toDouble();
        // Limited before the cast, so that a number from an action cannot become a value outside
        // the range: 7 turns into 3, -1 into 0. For the depth, whatever is not 16 counts as 8.
        page.content = Content(std::clamp(params.value(u"Color mode"_s, 0).toInt(), 0, 3));
        page.depth = params.value(u"Bit-Depth"_s, 8).toInt() == 16 ? 16 : 8;
        page.background = Background(std::clamp(params.value(u"Background color"_s, 0).toInt(), 0, 2));
        // Taken from the present settings and not from the item, so the same action can give
        // another colour later.
        page.color = m_engine.images.settings().background;
        page.name = params.value(u"File name"_s).toString();
        if (ask) {
            CNewDocDlg dialog(page, {}, m_engine.images.settings().largest.width(), m_frame.get());
            if (dialog.exec() != QDialog::Accepted)
                return ErrorCode::Cancelled;
            page = dialog.GetSpec();
        }
        return MakeImage(page.name, page);
    };
    m_players[KeywordOf(Cmd::Open)] = [this](const ParamSet &params, ImageId, bool) -> Result<> {
        const QStringList files = FilesOf(params);
        // An item without files runs the menu command instead.
        if (files.isEmpty())
            return m_commands->execute(Cmd::Open) ? Result<>() : Result<>(ErrorCode::Cancelled);
        return m_files.Open(files);
    };
    m_players[KeywordOf(Cmd::Close)] = [this](const ParamSet &, ImageId image, bool) {
        return CloseImage(image) ? Result<>() : Result<>(ErrorCode::Cancelled);
    };
    m_players[KeywordOf(Cmd::SaveAs)] = [this](const ParamSet &params, ImageId image, bool ask) {
        return m_files.SaveAgain(params, image, ask);
    };
    m_players[KeywordOf(Cmd::ChangeActiveImage)] = [this](const ParamSet &params, ImageId, bool) -> Result<> {
        QList<CFOTENZAView *> views = m_frame->GetViews();
        // During a batch, stepping stays among the batch's own images; other open windows are
        // passed over.
        if (const QList<ImageId> ofBatch = m_engine.actions.GetBatchImages(); !ofBatch.isEmpty())
            views.removeIf([&](const CFOTENZAView *view) { return !ofBatch.contains(view->GetImage()); });
        if (views.size() < 2)
            return ErrorCode::Cancelled;
        const int count = int(views.size());
        // "Position" is relative to the view in front. It is reduced by the count before the sum,
        // so that a huge number cannot overflow. If the view in front is not in the list, indexOf
        // gives -1, and a step of 1 leads to the first view.
        const int to = int(views.indexOf(m_frame->GetActiveView())) + params.value(u"Position"_s).toInt() % count;
        // The second remainder makes negative results wrap: with 3 views, the first in front and
        // "Position" -1, to is -1, then -1 + 3 = 2, the last view. From the last view, 4 gives 2 +
        // 1 = 3 and so the first.
        Activate(*views[(to % count + count) % count]);
        return {};
    };
}

void CFOTENZAApp::OnActionEvent(ActionEvent event, int item)
{
    // Events can come while there is no window; they are dropped then.
    if (m_frame)
        m_frame->Actions().OnActionEvent(event, item);
}

bool CFOTENZAApp::NeedsWindow(const ActionItem &item) const
{
    // Commands with a player count as needing a window, because several players use the frame, its
    // views or a dialog.
    return CqxWinApp::NeedsWindow(item) || m_players.contains(item.keyword);
}

Result<> CFOTENZAApp::ExecuteActionItem(const ActionItem &item, const ParamSet &params, ImageId image)
{
    if (item.kind == ActionItem::MenuCommand) {
        // GiveUp writes here while the command runs. Without the reset, an error of an earlier
        // step would be returned for this one.
        m_outcome = {};
        return m_commands->execute(item.commandId) ? m_outcome : AfterDisabled(item);
    }
    if (const auto own = m_players.constFind(item.keyword); own != m_players.cend()) {
        const Result<> done = (*own)(params, image, item.showDialog);
        // One step that was not possible does not end a batch without a word. Esc still does.
        const bool given = !done && done.error().is(ErrorCode::Cancelled) && m_engine.actions.IsBatchRunning();
        return given ? AfterDisabled(item) : done;
    }
    const ImageCommand *command = CommandOf(item.keyword);
    if (!command)
        return ErrorCode::NotSupported;
    ImageContext context = ContextOf(m_engine, image);
    if (!command->possible(context))
        return AfterDisabled(item);
    context.params = params;
    // Recorded parameters are first turned into what the command takes for this image; if that
    // fails, nothing has been changed yet.
    if (const auto known = FromAction(*command, context); known)
        context.params = *known;
    else
        return known.error();
    if (item.showDialog && command->ask && !AskFor(*command, context))
        return ErrorCode::Cancelled;
    // Worked out after the dialog, which may have changed the parameters, and before the command
    // runs, because Move needs both images.
    const ImageId next = command->leadsTo ? command->leadsTo(context) : image;
    const Result<> done = m_moved.Move(image, next,
                                       [&] { return RunImageCommand(m_engine, image, *command, context.params); });
    m_engine.actions.NotifyBatchUses(next); // the next step may go there
    return done;
}

// The user decides, but nobody sits beside a batch: there the picture counts as one that could not be processed.
Result<> CFOTENZAApp::AfterDisabled(const ActionItem &item)
{
    const ImageCommand *command = CommandOf(item.keyword);
    // Items of the menu have no image command behind their keyword, so their own id serves.
    const int id = command ? command->id : item.commandId;
    const ImageContext context = ContextOf(m_engine, m_engine.images.GetActiveImage());
    // With marked pages this is false even if the page in front has one layer, as the others may
    // have more.
    const bool single = context.images().GetMPPSelectPages(context.image).isEmpty() &&
                        context.images().GetPageInfo(context.page).layerCount == 1;
    if (id == Cmd::Deselect || (single && (id == Cmd::FlattenLayers || id == Cmd::MergeVisibleLayers)))
        return {};                           // what the step is for is so already
    if (m_engine.actions.IsBatchRunning()) { // which names the step
        const QString why = command ? WhyDisabled(id, context) : QString();
        return Error(EngineError::FilterNothing,
                     why.isEmpty() ? InLanguage(u"今の状態では使えません。", u"This cannot be used just now.") : why);
    }
    const QString what =
        InLanguage(u"「%1」は今の状態では使えません。", u"\"%1\" cannot be used just now.").arg(NameOf(item));
    const QString question = InLanguage(u"残りの項目を続けますか？", u" Continue with the remaining items?");
    // Yes counts as success, so the action goes on with the next item; any other reply ends it as
    // cancelled.
    return AskYesNo(m_frame.get(), what + question) == Reply::Yes ? Result<>() : Result<>(ErrorCode::Cancelled);
}

std::optional<ParamSet> CFOTENZAApp::AskParams(const Element &element, const ParamSet &suggested)
{
    CFOTENZAView *view = m_frame->GetActiveView();
    // Without a view there is nothing to preview on, so the suggested values are taken unasked. An
    // empty result means that the user cancelled.
    if (!view)
        return suggested;
    CElementDlg dialog(m_engine, element, suggested, *view, m_engine.plugins.filter(element.plugin, element.number));
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetValues()) : std::nullopt;
}

Progress CFOTENZAApp::ShowWork(const QString &name)
{
    // Shared, so that copies of the returned function report to the same StatusWork, which ends
    // with the last of them.
    return [work = std::make_shared<StatusWork>(m_frame->Progress(), name)](int percent) { return work->Set(percent); };
}

void CFOTENZAApp::RunBatch()
{
    if (m_engine.actions.QueryActions().isEmpty())
        return (void)AppMessageBox(m_frame.get(), NumberedText(749), QMessageBox::Warning);
    (void)m_engine.events.SettleTool(); // images that are open can be worked on, too
    CQXActionWindow &panel = m_frame->Actions();
    // Kept by name, because Renew below may change the list of actions and with it their
    // positions.
    const QString before = panel.GetSelectedActionName();
    CBatchProcessDlg dialog(m_engine, before, m_batch, m_frame.get());
    const bool wanted = dialog.exec() == QDialog::Accepted;
    // Done before looking at the answer: an imported action stays even if the batch itself is
    // cancelled.
    panel.Renew(); // actions can be imported there, too
    if (!wanted)
        return;
    // Refers to m_batch itself, which is also what the dialog starts with next time.
    const BatchOptions &options = m_batch = dialog.GetOptions();
    panel.SelectActionByName(options.actionName);
    // The batch may close this view; the QPointer is null then, where a plain pointer would
    // dangle.
    const QPointer<CFOTENZAView> front = m_frame->GetActiveView();
    Result<BatchReport> report = BatchReport();
    {
        // The block ends the progress display before a report or an error is shown.
        StatusWork work(m_frame->Progress(), InLanguage(u"バッチ処理中", u"Batch"));
        report = m_engine.actions.ExecuteBatchProcess(options, [&work](int percent) { return work.Set(percent); });
    }
    if (!before.isEmpty())
        panel.SelectActionByName(before);
    // Images came and went, some without a window. What is done next goes to the one that the user sees.
    if (front)
        Activate(*front);
    if (const CFOTENZAView *view = m_frame->GetActiveView())
        m_engine.images.SetActiveImage(view->GetImage());
    // Files that the batch wrote over open images are noted as the program's own work, each only
    // if its path is among those written.
    if (report && options.sourceKind == BatchOptions::OpenImages)
        for (const ImageId image : GetOpenImages()) // nobody else has changed their files
            if (const QString path = m_engine.images.GetImageFilePath(image); report->written.contains(path))
                m_files.NoteWritten(image, path);
    if (report)
        ShowReport(*report, options);
    else
        ShowError(m_frame.get(), report.error());
}

void CFOTENZAApp::ShowReport(const BatchReport &report, const BatchOptions &options)
{
    QString text = InLanguage(u"%1枚の画像を処理しました。", u"%1 pictures were processed.").arg(report.done);
    if (!report.renamed.isEmpty())
        text += InLanguage(u"\n\n同じ名前のファイルがあるため、%1枚は別の名前で保存しました。\n%2",
                           u"\n\n%1 got another name, because there is such a file already.\n%2")
                    .arg(QString::number(report.renamed.size()), report.renamed.join(u'\n'));
    // Other names alone are no reason for a warning, so this box comes without the warning icon.
    if (report.failures.isEmpty() && report.losses.isEmpty())
        return (void)AppMessageBox(m_frame.get(), text);
    const auto add = [&](const QString &what, const QList<BatchReport::Failure> &files) {
        if (files.isEmpty())
            return;
        text += u"\n\n"_s + what.arg(files.size());
        for (const auto &[file, error] : files) { // a line for each: messages count them
            // The error's own text is preferred, the general one for its code is the fallback.
            // Line breaks inside are taken out, since one file must stay one line: Japanese joins
            // the parts directly, English with a space.
            QString why = error.text.isEmpty() ? GetErrorText(error.code) : error.text;
            text += u"\n%1: %2"_s.arg(QFileInfo(file).fileName(), why.replace(u'\n', InLanguage(u"", u" ")));
        }
    };
    add(InLanguage(u"%1枚は処理できませんでした。", u"%1 could not be processed."), report.failures);
    add(InLanguage(u"%1枚は、元の内容の一部を保存できませんでした。", u"%1 were saved without part of their contents."),
        report.losses);
    // With losses but no failures, and without a log, neither sentence is added: the batch ran to
    // its end.
    if (options.errorMode == BatchOptions::Log)
        text += u"\n\n"_s + InLanguage(u"ログファイル: %1", u"Log file: %1").arg(options.logFile);
    else if (!report.failures.isEmpty())
        text += u"\n\n"_s +
                InLanguage(u"エラーのため、バッチ処理を停止しました。", u"The batch was stopped because of an error.");
    AppMessageBox(m_frame.get(), text, QMessageBox::Warning);
}

QString CFOTENZAApp::GetCommandKeyword(int id) const
{
    return KeywordOf(id);
}

QString CFOTENZAApp::NameOf(const ActionItem &item) const
{
    return m_frame->Actions().ShownName(item);
}

// A command was not done: cancelled, or the user sees why. The report of a batch tells it for each picture.
void CFOTENZAApp::GiveUp(const Error &error)
{
    const bool reported = m_engine.actions.IsBatchRunning();
    // ExecuteActionItem returns this for menu commands. In a batch the real error is passed on for
    // the report; otherwise the user sees it here, and the action just learns that the step was
    // cancelled.
    m_outcome = reported ? error : Error(ErrorCode::Cancelled);
    if (!reported)
        ShowError(m_frame.get(), error);
}

} // namespace retouch
