/*
 * Commands on an image pass through RunCommand, which judges whether they are possible, asks for
 * parameters, runs the work through m_moved and records it once it has succeeded. The parameters
 * gather in the context: the given ones come first, then a dialog's answers replace those of the
 * same name. The Ask functions return nothing when the user cancels, and they keep the last folder
 * and insert position in m_options for the next time. For marked pages the same path is walked
 * page by page, with the marks cleared beforehand and set again afterwards.
 */
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/ParamPage.h"
#include "common/commands/CommandRegistry.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandParts.h"
#include "retouch/commands/Keywords.h"
#include "retouch/commands/WhyDisabled.h"
#include "retouch/dialogs/FileInfoPanel.h"
#include "retouch/dialogs/NewDocDlg.h"
#include "retouch/dialogs/ParamDlg.h"

#include <QFileInfo>

#include <algorithm>
#include <atomic>

using namespace Qt::StringLiterals;
using namespace engine;

// The one way of every command on an image: its dialog, its undo step, its error.

namespace retouch {

void CFOTENZAApp::BindImageCommands()
{
    // The lambdas hold references to the entries, so the list behind imageCommands() must live as
    // long as the bindings.
    for (const ImageCommand &command : imageCommands()) {
        m_commands->bind(
            command.id, [this, &command] { RunCommand(command); },
            [this, &command] {
                const CFOTENZAView *view = m_frame->GetActiveView();
                if (!view)
                    return StateWithImage(false);
                // Built anew at each query, so that the state follows the active view and its
                // present target.
                const ImageContext context = ContextOf(m_engine, view->GetImage());
                ::CommandState state = StateWithImage(true, command.possible(context));
                // The reason is worked out just for a disabled command.
                if (!state.enabled)
                    state.reason = WhyDisabled(command.id, context);
                if (command.checked)
                    state.checked = command.checked(context);
                return state;
            });
    }
}

// True means done and recorded. Without a view, or where the command is not possible, it returns
// false silently; cancelling and errors go through GiveUp.
bool CFOTENZAApp::RunCommand(const ImageCommand &command, const ParamSet &given, bool ask)
{
    CFOTENZAView *view = m_frame->GetActiveView();
    if (!view)
        return false;
    (void)m_engine.events.SettleTool();
    const ImageId image = view->GetImage();
    // Taken after SettleTool, so that possible() and the dialogs judge the image as the settled
    // tool leaves it.
    ImageContext context = ContextOf(m_engine, image);
    context.params = given;
    if (!command.possible(context))
        return false;
    if (m_asks && ask && command.ask) {
        // The marked pages go through RunCommand again one by one. That ends because
        // OnEachMarkedPage clears the marks first, so the inner call falls through to AskFor.
        if (command.files.kind == FileWish::Picture && !m_engine.images.GetMPPSelectPages(image).isEmpty())
            return ReplaceMarkedPages(command, image);
        if (!AskFor(command, context))
            return GiveUp(ErrorCode::Cancelled), false;
    }
    // Comes after the dialog, so the question can depend on what was chosen there.
    if (const QString question = command.question ? command.question(context) : QString();
        m_asks && !question.isEmpty() && !AskOkCancel(m_frame.get(), question))
        return GiveUp(ErrorCode::Cancelled), false;
    // A switch without parameters turns to the opposite of its present state: checked gives Use =
    // 0, unchecked gives Use = 1. An entry with turns therefore needs checked too.
    if (command.turns && context.params.params.isEmpty())
        context.params.params += Param{u"Use"_s, ParamType::Int32, int(!command.checked(context))};
    // The recorded parameters and the target image are worked out before the run, while the
    // context still describes the unchanged image.
    const ParamSet recorded = ForAction(command, context);
    const ImageId next = command.leadsTo ? command.leadsTo(context) : image;
    const auto run = [&] { return RunImageCommand(m_engine, image, command, context.params); };
    if (const Result<> done = m_moved.Move(image, next, run); !done)
        return GiveUp(done.error()), false;
    Record(command.id, recorded, bool(command.ask));
    if (command.id == Cmd::Paste)
        ShowPasted(*view);
    if (CFOTENZAView *other = next == image ? nullptr : ViewOf(next))
        Activate(*other);
    return true;
}

// It lies where it was copied, whatever part of the page is in sight.
void CFOTENZAApp::ShowPasted(CFOTENZAView &view)
{
    const QRect pasted =
        m_engine.images.GetLayerInfo(m_engine.images.GetPageTargetLayer(view.GetPage()).layer).placement;
    // The view stays where it is as long as the centre of the pasted layer is in sight, even if
    // its edges are not.
    if (!view.VisiblePart().contains(pasted.center()))
        view.CenterOn(QRectF(pasted).center());
}

// The page numbers are read once at the start, so work must not add, remove or reorder pages. The
// front page and the marks come back even when work fails. The recorded steps mirror this:
// deselect, go to each page in turn, return, select again.
Result<> CFOTENZAApp::OnEachMarkedPage(ImageId image, const std::function<Result<>()> &work)
{
    CQXImageManager &images = m_engine.images;
    const int front = images.GetPageNo(images.GetActivePage(image));
    const QList<int> marked = images.GetMPPSelectPages(image);
    const auto show = [&](int number) {
        Record(Cmd::ChangeActivePage, {{}, {{u"Page number"_s, ParamType::Int32, number}}});
        return images.SetActivePage(image, number);
    };
    Record(Cmd::DeselectPages);
    (void)images.SetMPPSelectPages(image, {}, MarkMode::Set);
    Result<> done;
    // The first failure ends the loop; pages already worked on keep their change.
    for (int i = 0; done && i < marked.size(); ++i) {
        done = show(marked[i]);
        if (done)
            done = work();
    }
    // Marks on pages 2 and 5 are recorded as the text "2,5".
    auto numbers = Each<QStringList>(marked, [](const int number) { return QString::number(number); });
    (void)show(front);
    Record(Cmd::SelectPage, {{}, {{u"Page number"_s, ParamType::Text, numbers.join(u',')}}});
    (void)images.SetMPPSelectPages(image, marked, MarkMode::Set);
    return done;
}

// One after the other, each by a page that the user chooses for it.
bool CFOTENZAApp::ReplaceMarkedPages(const ImageCommand &command, ImageId image)
{
    // A false from RunCommand, whatever its cause, becomes Cancelled here and so stops the
    // remaining pages. The user has already been told inside RunCommand.
    return bool(
        OnEachMarkedPage(image, [&] { return RunCommand(command) ? Result<>() : Result<>(ErrorCode::Cancelled); }));
}

// What was chosen in a dialog, beside what it does not show.
static void take(ParamSet &params, const ParamSet &chosen)
{
    for (const Param &param : chosen.params) {
        // Replaced parameters move to the end: Width 10, Name "a" with a chosen Width 20 becomes
        // Name "a", Width 20.
        params.params.removeIf([&](const Param &old) { return old.name == param.name; });
        params.params += param;
    }
}

bool CFOTENZAApp::AskFor(const ImageCommand &command, ImageContext &context)
{
    const auto chosen = [&]() -> std::optional<ParamSet> {
        if (command.files.kind != FileWish::None)
            return AskForFiles(command, context);
        if (command.id == Cmd::InsertNewPage)
            return AskForPage(command, context);
        // The dialog gets a function of the values so far instead of a fixed list, so rows may
        // depend on other rows.
        CParamDlg dialog(
            ActionNameOf(KeywordOf(command.id)), [&](const ParamSet &so) { return command.ask(context, so); },
            m_frame.get(), context.params);
        return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetValues()) : std::nullopt;
    }();
    if (chosen)
        take(context.params, *chosen);
    return chosen.has_value();
}

std::optional<ParamSet> CFOTENZAApp::AskForFiles(const ImageCommand &command, const ImageContext &context)
{
    const bool masks = command.files.kind == FileWish::LoadMask || command.files.kind == FileWish::SaveMask;
    FileDialogRequest request;
    request.title = command.files.title.in();
    // Naming the page tells the rounds of ReplaceMarkedPages apart.
    if (command.files.kind == FileWish::Picture && m_engine.images.GetImageInfo(context.image).pageCount > 1)
        request.title = NumberedText(735).replace(u"%s"_s, m_engine.images.GetPageInfo(context.page).name);
    request.several = command.files.kind == FileWish::Pictures;
    request.save = command.files.kind == FileWish::SaveMask;
    // Several paths are stored in one text, split by line breaks. The first one gives the folder
    // and the name: "/a/x.png" and "/a/y.png" lead to "/a" and "x.png".
    const QString recorded = context.params.value(u"file"_s).toString().section(u'\n', 0, 0);
    request.folder = recorded.isEmpty() ? m_options.openFolder : QFileInfo(recorded).path();
    if (request.save) {
        const int edited = context.target.kind == TargetKind::Mask ? context.target.number : 0;
        const QList<int> stored = storedMasks(context.images(), context.page);
        // The mask being edited is proposed if it is stored, otherwise the first stored one, or 0
        // if there is none. Editing mask 3 with 1 and 2 stored gives 1.
        const int saved = stored.contains(edited) ? edited : stored.value(0);
        request.name = context.images().GetLayerInfo(context.images().GetMask(context.page, saved)).name;
    }
    if (!recorded.isEmpty())
        request.name = QFileInfo(recorded).fileName();
    request.filters = masks ? InLanguage(u"マスクデータ", u"Mask") + u"|*.msd2||"_s : OpenFilters(m_engine);
    // Shared by the preview and the panel's signal: atomic because two threads use it, and counted
    // so that it lives as long as a copy of the preview function.
    const auto shown = std::make_shared<std::atomic_int>(1); // the page; pictures are made on another thread
    if (!masks)
        request.preview = [this, shown](const QString &path, QSize size) {
            const int page = *shown;
            return page > 1 ? m_engine.images.GetImageThumbNailFromFile(path, page, size) : ThumbnailOf(path, size);
        };
    // What else the command wants to know stands beside the files.
    QList<ParamSpec> rows = command.ask(context, {}).mid(1);
    ParamPage *page = nullptr;
    if (request.several && !rows.isEmpty()) {
        // The first remaining row must be the insert position, since it is filled from that option
        // here and read back into it after the dialog.
        rows.first().value = context.params.value(rows.first().key, m_options.insertPosition);
        page = new ParamPage(rows);
    }
    request.showsPreview = &m_options.filePreviews;
    CFileInfoPanel *about = nullptr;
    // A ParamPage exists just for several pictures, which are not masks, so it does get its place
    // in this panel.
    if (!masks) {
        about = new CFileInfoPanel(m_engine.images,
                                   request.several ? CFileInfoPanel::Pages::AllOrOne : CFileInfoPanel::Pages::One);
        if (page)
            about->layout()->addWidget(page);
        request.sidePanel = about;
    }
    CFileDlg dialog(m_frame.get(), request);
    if (about) {
        about->Follow(dialog);
        connect(about, &CFileInfoPanel::pageChosen, &dialog, [&dialog, shown](const QString &path, int page) {
            *shown = page;
            emit dialog.currentChanged(path); // it makes the picture anew
        });
    }
    if (dialog.exec() != QDialog::Accepted)
        return {};
    m_options.openFolder = QFileInfo(dialog.GetPathName()).path();
    ParamSet chosen = page ? page->GetValues() : ParamSet();
    // Relies on GetValues keeping the order of the rows.
    if (page)
        m_options.insertPosition = chosen.params.first().value.toInt();
    if (about)
        chosen.params += Param{u"Page number"_s, ParamType::Int32, about->GetPage()};
    QStringList paths = dialog.GetPathNames(); // in the order of the clicks
    // The order of the clicks is dropped, so the same selection gives the same list.
    std::ranges::sort(paths, ComesBefore);
    chosen.params += Param{u"file"_s, ParamType::Text, paths.join(u'\n')};
    return chosen;
}

std::optional<ParamSet> CFOTENZAApp::AskForPage(const ImageCommand &command, const ImageContext &context)
{
    const EngineSettings &settings = m_engine.images.settings();
    const ParamValues given = context.values(command.ask(context, {}));
    PageSpec first{given.text(u"Name"_s), {given.whole(u"Width"_s), given.whole(u"Height"_s)}};
    first.pxPerMeter = given.number(u"Resolution"_s);
    first.content = Content(given.whole(u"Color format"_s));
    first.depth = given.whole(u"Bit-Depth"_s);
    first.background = Background(given.whole(u"Background color"_s));
    // A recorded position may lie outside the choices of the dialog: 7 becomes 3, -1 becomes 0.
    const int position = context.params.value(u"Position"_s, m_options.insertPosition).toInt();
    CNewDocDlg dialog(first, InsertPosition(std::clamp(position, 0, 3)), settings.largest.width(), m_frame.get());
    if (dialog.exec() != QDialog::Accepted)
        return {};
    const PageSpec page = dialog.GetSpec();
    m_options.insertPosition = int(dialog.GetPosition());
    // The names are those read above, so a recorded set can fill the dialog again.
    return ParamSet{{},
                    {{u"Name"_s, ParamType::Text, page.name},
                     {u"Width"_s, ParamType::Int32, page.size.width()},
                     {u"Height"_s, ParamType::Int32, page.size.height()},
                     {u"Resolution"_s, ParamType::Double, page.pxPerMeter},
                     {u"Color format"_s, ParamType::Int32, int(page.content)},
                     {u"Bit-Depth"_s, ParamType::Int32, page.depth},
                     {u"Background color"_s, ParamType::Int32, int(page.background)},
                     {u"Position"_s, ParamType::Int32, m_options.insertPosition}}};
}

} // namespace retouch
