/*
 * Sets up the retouch application around one engine: the constructor loads options and stored
 * values, makes the command tables, the registry and the window, and then binds commands to what
 * they run and to a rule for their state. Bindings ask for the active view each time they run, so
 * the window can be replaced for another language while they stay. Commands of plugins pass
 * through RunElement to RunOnPages, which asks for values, runs the element and records it.
 * Closing the window saves the options and values.
 */
#include "retouch/app/FOTENZAApp.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "common/ScanDlg.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "platform/Folders.h"
#include "platform/Memory.h"
#include "retouch/app/DeveloperMenu.h"
#include "retouch/app/MainFrame.h"
#include "retouch/app/StatusBar.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/CommandTable.h"
#include "retouch/commands/ImageCommands.h"
#include "retouch/dialogs/ElementDlg.h"
#include "retouch/dialogs/TextDlg.h"
#include "retouch/panels/InfoBars.h"

#include <QActionGroup>
#include <QMdiArea>
#include <QMdiSubWindow>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

static constexpr int undoDepth = 200;

static QString valuesFile()
{
    // Loading in the constructor and saving on close both take the path from here, so they can't
    // drift apart.
    return Folders::user(u"retouch-values.json"_s);
}

CFOTENZAApp::CFOTENZAApp() : m_files(*this), m_trip(*this), m_moved(*this)
{
    m_batch.afterProcessing = BatchOptions::SaveElsewhere; // else the work is lost unless the action saves
    m_options.Load();
    m_options.GiveTo(m_engine.images.settings());
    // The product comes before the division, so that whole numbers don't turn a share below 100
    // into zero: 8000 available and a share of 50 give 8000 * 50 / 100 = 4000.
    m_engine.undo.InitManager(undoDepth, AvailableMemory() * m_options.memoryShare / 100);
    m_engine.images.viewCache().keepLevels(m_options.cacheLevels);
    m_engine.setApplication(this);
    TellMessages();
    (void)m_engine.params.Load(valuesFile()); // a broken file costs no more than remembered numbers
    m_engine.actions.InitManager(Folders::user(u"retouch-actions"_s));
    m_tables = std::make_unique<CommandTables>(RetouchCommands(m_engine));
    // Asked once for the constructor, so that the developer commands are bound further down
    // exactly if they were added to the tables here.
    const bool developer = HasDeveloperMenu();
    if (developer)
        AddDeveloperMenu(*m_tables);
    // The order is fixed: the registry is made from the finished tables, the window gets the
    // registry, and the Bind calls below need both.
    m_commands = std::make_unique<CommandRegistry>(*m_tables);
    BuildWindow();
    connect(&m_engine.undo, &CQXUndoTranManager::historyChanged, m_commands.get(), &CommandRegistry::refresh);
    // The overlay can change without any change in whether a tool has begun. The lambda keeps the
    // last answer in before and refreshes the commands only when it flips.
    connect(&m_engine.events, &CQXEventManager::overlayChanged, this, [this, before = false]() mutable {
        const bool begun = m_engine.events.HasToolBegun(m_engine.images.GetActiveImage()); // it can be undone
        if (begun != before)
            m_commands->refresh();
        before = begun;
    });
    BindDocumentCommands();
    BindImageCommands();
    BindViewCommands();
    BindAids();
    BindActions();
    BindElements();
    BindOptions();
    // Comes after the registry is filled, because it groups actions that exist already.
    JoinChoices();
    if (developer)
        BindDeveloperMenu(*this);
    // Colours are changed in the engine's settings, so they are copied back into the options here.
    // The handler below can then store them after the next command.
    connect(&m_engine.events, &CQXEventManager::updated, this, [this](Update what) {
        const EngineSettings &settings = m_engine.images.settings();
        if (what == Update::PaintColors) {
            m_options.paint = settings.paint;
            m_options.background = settings.background;
        }
    });
    // What was chosen last is kept at once, not only when the program ends.
    connect(m_commands.get(), &CommandRegistry::executed, this, [this, kept = m_options]() mutable {
        // The look is kept outside m_options, so it is fetched before the comparison. Otherwise a
        // change of look alone would go unnoticed and unsaved.
        m_options.look = int(currentLook());
        if (m_options == kept)
            return;
        if (m_options.look != kept.look)
            m_engine.events.NotifyUpdate(Update::Look);
        // The copy moves on with each save, so a command that changes no option writes nothing.
        kept = m_options;
        m_options.Save();
    });
}

CFOTENZAApp::~CFOTENZAApp()
{
    m_services.work.clear(); // the window shows it
    // The window was built on the engine and the registry, so it is destroyed here while both
    // still exist, and the engine drops its pointer to this object last.
    m_frame.reset();
    m_engine.setApplication(nullptr);
}

void CFOTENZAApp::Obey(const ViewWish &wish)
{
    // Without a view in front the wish is dropped.
    if (CFOTENZAView *view = m_frame->GetActiveView())
        view->Obey(wish);
}

std::optional<TextLayer> CFOTENZAApp::EditText(const TextLayer &text)
{
    CTextDlg dialog(text, m_frame.get());
    // An empty answer means that the dialog was not accepted, which differs from an accepted text
    // that happens to be empty.
    return dialog.exec() == QDialog::Accepted ? std::optional(dialog.GetText()) : std::nullopt;
}

// Answers the window that was there before: it stays until the new one stands, since the rules of commands ask it.
std::unique_ptr<CMainFrame> CFOTENZAApp::BuildWindow()
{
    // The new window is complete before it takes the place of the old one, so m_frame is never
    // empty in between, except on the first call, which also returns an empty pointer.
    auto built = std::make_unique<CMainFrame>(m_engine, *m_commands);
    std::unique_ptr<CMainFrame> before = std::exchange(m_frame, std::move(built));
    m_frame->StatusPanes().SetOptions(m_options);
    m_frame->AddInfoBar(new CMemInfoBar(m_engine, m_frame.get()), Cmd::ShowMemory);
    if (HasDeveloperMenu()) {
        m_frame->AddInfoBar(new CWorkSpaceBar(m_engine, CWorkSpaceBar::Content::Image, m_frame.get()),
                            Cmd::DebugImages);
        m_frame->AddInfoBar(new CWorkSpaceBar(m_engine, CWorkSpaceBar::Content::Application, m_frame.get()),
                            Cmd::DebugSettings);
    }
    // The connections from here on have the window as sender. Qt drops them when it is destroyed,
    // so each new window needs them again.
    connect(m_frame.get(), &CMainFrame::filesDropped, this,
            [this](const QStringList &paths) { (void)m_files.Open(paths); });
    connect(m_frame.get(), &CMainFrame::commandWished, this, [this](int id, const ParamSet &params, bool ask) {
        // Only image commands can take the given values and the wish to ask. Any other id goes
        // through the registry, which gets the id alone.
        for (const ImageCommand &command : imageCommands())
            if (command.id == id)
                return (void)RunCommand(command, params, ask);
        m_commands->execute(id);
    });
    connect(m_frame.get(), &CMainFrame::colorChosen, this, [this](int command, const QColor &color) {
        // The colour is recorded as text, so that QColor(255, 128, 0) becomes "#ff8000".
        Record(command, {{}, {{u"Color"_s, ParamType::Text, color.name()}}}, true);
    });
    connect(m_frame.get(), &CMainFrame::imageChosen, this, [this](int away) {
        Record(Cmd::ChangeActiveImage, {{}, {{u"Position"_s, ParamType::Int32, away}}});
    });
    connect(m_frame.get(), &CMainFrame::viewClosing, this, [this](CFOTENZAView *view, bool &refuse) {
        const ImageId image = view->GetImage();
        // A hidden image must outlive its view because it may come back, and one with another view
        // stays open anyway. Neither is asked about nor deleted.
        if (m_moved.Hides(image) || HasOtherView(*view))
            return;
        // Setting refuse tells the window to keep the view, so nothing may be given up before this
        // answer is known.
        refuse = !m_files.MayClose(*view);
        if (refuse)
            return;
        if (m_trip.Holds(image) && m_trip.IsChanged()) // it stays until the board has it
            m_frame->ShowDeskHint(InLanguage(u"レタッチを終了すると、編集した画像をボードに反映できます。",
                                             u"Exit to bring the edited image back to the board."));
        else {
            m_moved.BringBack(image);
            (void)m_engine.images.DeleteImage(image);
        }
    });
    connect(m_frame.get(), &CMainFrame::closing, this, [this](bool &refuse) {
        // The order counts: the trip is ended only if nobody refused before and all files may be
        // closed.
        refuse = refuse || !m_files.MayCloseAll() || !m_trip.End();
        if (refuse)
            return;
        // Reached only when closing is certain. A refused close writes neither options nor values.
        m_options.Save();
        m_engine.events.KeepToolOptions();
        (void)m_engine.params.Save(valuesFile());
    });
    return before;
}

// The window is made of texts: another language gets a new one, with the same images at the same places.
void CFOTENZAApp::RenewWindow()
{
    // The list, the image in front and the visibility are noted while the old window still stands,
    // since they are needed after it is gone. The images themselves live in the engine, so only
    // views are made again.
    const QList<ImageId> images = GetOpenImages();
    const ImageId front = m_engine.images.GetActiveImage();
    const bool shown = m_frame->isVisible();
    m_frame->Remember();
    m_commands->ShowTexts();
    // The blocks of the context menu hold texts, so they are taken from a freshly made table
    // before the new window is built.
    m_tables->contextBlocks = RetouchCommands(m_engine).contextBlocks;
    std::unique_ptr<CMainFrame> old = BuildWindow();
    BindRecentFiles();
    m_frame->Restore();
    m_frame->setVisible(shown);
    old.reset();
    for (const ImageId image : images)
        ShowImage(image);
    // Showing the images one by one changes which is in front, so the earlier one is activated
    // only after the loop.
    if (CFOTENZAView *view = ViewOf(front))
        Activate(*view);
    if (const ToolElement *tool = m_engine.events.CurrentTool()) // its options are shown anew
        m_engine.events.StartTool(tool->plugin, tool->number);
}

::CommandState StateWithImage(bool there, bool possible)
{
    ::CommandState state{there && possible};
    // The reason is set only for a missing image. If there is one but the command is not possible,
    // the caller has to supply its own reason.
    if (!there)
        state.reason = InLanguage(u"画像を開くと使えます。", u"Open an image first.");
    return state;
}

static QString WhyElementDisabled(const Element &element)
{
    // The first rule that fits wins, and an element that fits none gets an empty reason.
    if (element.place.startsWith(u"SelArea"_s) || element.place == u"Select"_s || element.plugin == u"qxCCrop"_s)
        return InLanguage(u"先に範囲を選択すると使えます。", u"Select an area first.");
    if (element.place == u"PageColorMode"_s)
        return InLanguage(u"画像は既にこのカラーモードです。", u"The image has this color mode already.");
    if (element.plugin == u"qxCTwain"_s)
        return NoScannerProgram();
    if (element.plugin == u"qxCAlbumInsert"_s)
        return InLanguage(u"画像をファイルに保存すると使えます。", u"Save the image to a file first.");
    return {};
}

void CFOTENZAApp::Bind(int command, std::function<void(CFOTENZAView &)> run,
                       std::function<bool(CFOTENZAView &)> possible, const Caption &otherwise)
{
    // The active view is used without a check here. This relies on the rule below, which disables
    // the command when there is no view.
    m_commands->bind(
        command, [this, run = std::move(run)] { run(*m_frame->GetActiveView()); },
        [this, possible = std::move(possible), otherwise] {
            // A null view ends the condition before possible is called, so possible can take a
            // reference. An empty possible means that an open image is enough.
            CFOTENZAView *view = m_frame->GetActiveView();
            ::CommandState state = StateWithImage(view, view && (!possible || possible(*view)));
            // With an image open, the text of this command replaces the reason. Without one, the
            // hint to open an image stays.
            if (view)
                state.reason = otherwise.in();
            return state;
        });
}

// ---- Views

void CFOTENZAApp::BindViewCommands()
{
    Bind(Cmd::ZoomIn, [](CFOTENZAView &view) { view.ZoomIn(); });
    Bind(Cmd::ZoomOut, [](CFOTENZAView &view) { view.ZoomOut(); });
    Bind(Cmd::FitOnWindow, [](CFOTENZAView &view) { view.FitOnWindow(); });
    Bind(Cmd::ActualPixels, [](CFOTENZAView &view) { view.SetZoom(FullSize); });
    // Percentages are turned into zoom values by a factor of 10000, so 12.5 becomes 125000. The
    // captured zoom is computed once, when the command is bound.
    for (const auto &[command, percent] : {std::pair{Cmd::Zoom1600, 1600.0},
                                           {Cmd::Zoom800, 800.0},
                                           {Cmd::Zoom400, 400.0},
                                           {Cmd::Zoom200, 200.0},
                                           {Cmd::Zoom100, 100.0},
                                           {Cmd::Zoom66, 66.6},
                                           {Cmd::Zoom50, 50.0},
                                           {Cmd::Zoom33, 33.3},
                                           {Cmd::Zoom25, 25.0},
                                           {Cmd::Zoom12, 12.5}})
        Bind(command, [zoom = Zoom(percent * 10000)](CFOTENZAView &view) { view.SetZoom(zoom); });
    Bind(Cmd::NewWindow, [this](CFOTENZAView &view) { ShowImage(view.GetImage()); });
    // The two flags say what is carried over to the other views, zoom or place, so that one body
    // serves all three commands.
    for (const auto &[command, zoom, place] :
         {std::tuple{Cmd::MatchZoom, true, false}, {Cmd::MatchLocation, false, true}, {Cmd::MatchAll, true, true}})
        Bind(
            command,
            [this, zoom = zoom, place = place](CFOTENZAView &view) {
                for (CFOTENZAView *other : m_frame->GetViews()) {
                    if (zoom && other != &view)
                        other->SetZoom(view.GetZoom());
                    if (place && other != &view) { // the same share of the way across the page
                        const auto sizeOf = [this](const CFOTENZAView &of) {
                            return QSizeF(m_engine.images.GetPageInfo(of.GetPage()).size);
                        };
                        const QSizeF from = sizeOf(view), to = sizeOf(*other);
                        // Width and height are scaled apart. A middle at x = 300 on a page 600
                        // wide lies halfway, so a page 1000 wide is centred on 300 / 600 * 1000 =
                        // 500.
                        const QPointF middle = QRectF(view.VisiblePart()).center();
                        other->CenterOn(
                            {middle.x() / from.width() * to.width(), middle.y() / from.height() * to.height()});
                    }
                }
            },
            [this](CFOTENZAView &) { return m_frame->GetViews().size() > 1; },
            {u"画像のウィンドウが2つ以上あると使えます。"_s, u"This takes two image windows or more."_s});
    // Looked up at each use and not stored, because another language replaces the window and its
    // area with it.
    const auto area = [this] { return m_frame->findChild<QMdiArea *>(); };
    Bind(Cmd::Cascade, [this, area](CFOTENZAView &) {
        m_frame->ShowWindows();
        area()->setActivationOrder(QMdiArea::ActivationHistoryOrder); // the one in front covers no other's title
        area()->cascadeSubWindows();
        // Only cascading needs the order of activation, so the area goes back to creation order,
        // which is Qt's default.
        area()->setActivationOrder(QMdiArea::CreationOrder);
    });
    Bind(Cmd::CloseTab, [](CFOTENZAView &view) { view.parentWidget()->close(); });
    // Small ones stand in a row at the lower edge.
    Bind(
        Cmd::ArrangeIcons,
        [area](CFOTENZAView &) {
            // Starts at the lower left corner and moves right by the width of each window. In an
            // area 600 high, two windows of 160 by 30 land at (0, 570) and (160, 570).
            QPoint place(0, area()->viewport()->height());
            for (QMdiSubWindow *window : area()->subWindowList())
                if (window->isMinimized()) {
                    window->move(place - QPoint(0, window->height()));
                    place.rx() += window->width();
                }
        },
        [area](CFOTENZAView &) { return area()->viewMode() == QMdiArea::SubWindowView; },
        {u"「タブ付きウィンドウ」をオフにすると使えます。"_s, u"Turn off Tabbed Window first."_s});
    Bind(Cmd::Windows, [this](CFOTENZAView &) { ShowWindowList(); });
    Bind(Cmd::Tile, [this, area](CFOTENZAView &) {
        m_frame->ShowWindows();
        area()->tileSubWindows();
    });
    // Bound directly and not through Bind, so that it can be switched without an image open.
    m_commands->bind(
        Cmd::TabbedWindows,
        [this, area] {
            if (area()->viewMode() != QMdiArea::TabbedView)
                return m_frame->ShowTabs();
            m_frame->ShowWindows();
            area()->tileSubWindows();
        },
        [area] {
            return ::CommandState{true, area()->viewMode() == QMdiArea::TabbedView};
        });
}

// ---- What stands on and beside an image

// Each window has its own; what was switched last is how the next window starts.
void CFOTENZAApp::BindAids()
{
    const auto change = [this](int command, const std::function<void(ViewAids &)> &turn,
                               const std::function<bool(const ViewAids &)> &on) {
        m_commands->bind(
            command,
            [this, turn] {
                CFOTENZAView &view = *m_frame->GetActiveView();
                // The change is made on a copy and handed over as a whole by SetAids.
                ViewAids aids = view.GetAids();
                turn(aids);
                view.SetAids(aids);
                // Copied into the options for the next window. The handler of executed in the
                // constructor then saves them.
                m_options.rulers = aids.rulers;
                m_options.guides = aids.guides;
                m_options.snaps = aids.snaps;
            },
            [this, on] {
                const CFOTENZAView *view = m_frame->GetActiveView();
                ::CommandState state = StateWithImage(view);
                state.checked = view && on(view->GetAids());
                return state;
            });
    };
    change(
        Cmd::ShowRulers, [](ViewAids &aids) { aids.rulers = !aids.rulers; },
        [](const ViewAids &aids) { return aids.rulers; });
    // Guides belong to the rulers: showing them brings those, too.
    change(
        Cmd::ShowGuides,
        [](ViewAids &aids) {
            // Guides count as shown only together with the rulers. With rulers off and guides on,
            // the command therefore turns guides on and brings the rulers, instead of switching
            // guides off unseen.
            aids.guides = !(aids.rulers && aids.guides);
            aids.rulers |= aids.guides;
        },
        [](const ViewAids &aids) { return aids.rulers && aids.guides; });
    // Flips only the bit of value 2 and leaves the other bits of snaps as they are: 1 becomes 3,
    // and 3 becomes 1 again.
    change(
        Cmd::SnapToGuides, [](ViewAids &aids) { aids.snaps ^= 2; },
        [](const ViewAids &aids) { return (aids.snaps & 2) != 0; });
    // These two switches belong to the window and not to a view, so they are enabled without an
    // image, too.
    m_commands->bind(
        Cmd::ZoomTogether, [this] { m_frame->GetTogether().zoom ^= true; },
        [this] {
            return ::CommandState{true, m_frame->GetTogether().zoom};
        });
    m_commands->bind(
        Cmd::ScrollTogether, [this] { m_frame->GetTogether().scrolling ^= true; },
        [this] {
            return ::CommandState{true, m_frame->GetTogether().scrolling};
        });
}

void CFOTENZAApp::JoinChoices()
{
    QList<int> colours;
    // The color modes are elements 1 to 4 of one plugin, and their ids are known only to the
    // engine.
    for (int mode = 1; mode <= 4; ++mode)
        colours += m_engine.events.FindCommandID({PluginKind::Command, mode, u"qxCColorMode"_s});
    for (const QList<int> &choices :
         {colours,
          {Cmd::EightBits, Cmd::SixteenBits},
          {Cmd::EditNormalMode, Cmd::EditQuickMaskMode},
          {Cmd::MaskEditStateHide, Cmd::MaskEditStateTransparent, Cmd::MaskEditStateGray},
          {Cmd::UnitPixel, Cmd::UnitCentimetre, Cmd::UnitMillimetre, Cmd::UnitInch, Cmd::UnitPoint}}) {
        // A QActionGroup is exclusive by default, so checking one action clears the others of its
        // list.
        auto *group = new QActionGroup(this);
        // An id without an action is passed over, so a missing plugin leaves a smaller group.
        for (const int id : choices)
            if (QAction *action = m_commands->action(id))
                group->addAction(action);
    }
}

// ---- What the engine offers

void CFOTENZAApp::BindElements()
{
    // Tries the whole range of ids from 20000 to 21999. Those the engine has no command for are
    // skipped, so gaps do no harm.
    for (int id = 20000; id < 22000; ++id) {
        const Result<PluginCommand> command = m_engine.events.GetCommandInfo(id);
        if (!command)
            continue;
        if (command->kind == PluginKind::Tool) {
            m_commands->bind(
                id,
                [this, command = *command] {
                    // Read before StartTool, which changes the current tool. Choosing the same
                    // tool again starts it anew but records nothing.
                    const ToolElement *before = m_engine.events.CurrentTool();
                    const ToolElement *tool = m_engine.plugins.tool(command.name, command.element);
                    if (m_engine.events.StartTool(command.name, command.element) && tool != before)
                        m_engine.actions.RecordPlugin(PluginKind::Tool, *tool, {});
                },
                [this, command = *command] {
                    const ToolElement *tool = m_engine.events.CurrentTool();
                    return ::CommandState{true,
                                          tool && tool->plugin == command.name && tool->number == command.element};
                });
            continue;
        }
        // Queried once at binding and captured by the rule below. It can hold an error, which is
        // why the rule tests it before use.
        const Result<Element> element = m_engine.plugins.QueryPluginElInfo(command->kind, command->name,
                                                                           command->element);
        m_commands->bind(
            id, [this, command = *command] { RunElement(command); },
            [this, command = *command, element] {
                const CFOTENZAView *view = m_frame->GetActiveView();
                // An element placed under Import can run without a view, and RunElement has a
                // branch for just that case.
                if (!view && !(element && element->place == u"Import"_s)) // which brings one
                    return StateWithImage(false);
                const engine::CommandState now = m_engine.plugins.State(command.kind, command.name, command.element,
                                                                        view ? view->GetImage() : ImageId::None);
                ::CommandState state{now.enabled};
                // Only elements that can carry a mark get a value here. A radio element that is
                // off is set to false explicitly, while for plain commands checked stays
                // untouched.
                if (now.checked || now.radio)
                    state.checked = now.checked;
                if (!state.enabled && element)
                    state.reason = WhyElementDisabled(*element);
                return state;
            });
    }
    // Starts the first tool listed, if there is one, so that a tool is chosen from the beginning.
    if (!m_engine.plugins.tools().isEmpty()) {
        const ToolElement &first = m_engine.plugins.tools().first();
        m_engine.events.StartTool(first.plugin, first.number);
    }
}

// Marked pages are worked on, so that the one in front should be among them.
bool CFOTENZAApp::ShowMarkedPage(CFOTENZAView &view)
{
    // With nothing marked, or the front page among the marked, there is nothing to do. With pages
    // 2 and 4 marked and page 1 in front, page 2 is brought forward after a yes.
    const QList<int> marked = m_engine.images.GetMPPSelectPages(view.GetImage());
    if (marked.isEmpty() || marked.contains(m_engine.images.GetPageNo(view.GetPage())))
        return true;
    // When m_asks is off, the page changes without a question. A no returns false, which
    // RunElement treats as cancelled.
    if (m_asks && AskYesNo(m_frame.get(), NumberedText(829)) != Reply::Yes)
        return false;
    return bool(m_engine.images.SetActivePage(view.GetImage(), marked.first()));
}

void CFOTENZAApp::RunElement(const PluginCommand &command)
{
    CFOTENZAView *front = m_frame->GetActiveView();
    // Without a view the element runs with ImageId::None, and only a failure is reported.
    if (!front) {
        const Result<RunReport> brought = m_engine.plugins.Run(command.kind, command.name, command.element,
                                                               ImageId::None, ParamSource::Given, {}, {});
        return brought ? void() : GiveUp(brought.error());
    }
    CFOTENZAView &view = *front;
    const Result<Element> element = m_engine.plugins.QueryPluginElInfo(command.kind, command.name, command.element);
    // After this check element holds a value and can be dereferenced below.
    if (ShowFailure(m_frame.get(), element))
        return;
    (void)m_engine.events.SettleTool();
    if (!ShowMarkedPage(view))
        return GiveUp(ErrorCode::Cancelled);
    const ImageId image = view.GetImage();
    // Read again after ShowMarkedPage, and used only to decide between one run and one for each
    // page.
    const QList<int> marked = m_engine.images.GetMPPSelectPages(image);
    // One call of RunOnPages is enough if the values are shared, fewer than two pages are marked,
    // the element asks nothing, or it doesn't work page by page.
    if (m_sameParams || marked.size() < 2 || !element->asks() || element->batch != BatchMode::EachPage) {
        if (const Result<> done = RunOnPages(command, *element, view); !done)
            GiveUp(done.error());
        return;
    }
    // Each page has its own dialog, and all of them are one step.
    Transaction change(m_engine.undo, image, element->name.in());
    CQXActionManager::AllOrNothing recorded(m_engine.actions);
    // Need leaves this block at the first failure. If the dialog of the third of three pages is
    // cancelled, neither commit nor keep is reached, so the pages before it don't become a step or
    // a recorded action on their own.
    const Result<> done = Answer([&] {
        Need(change.begun());
        Need(OnEachMarkedPage(image, [&] { return RunOnPages(command, *element, view); }));
        Need(change.commit());
        recorded.keep();
    });
    if (!done)
        GiveUp(done.error());
}

// Nobody chooses values for what cannot be done. Of several marked pages each tells for itself.
static Result<> fitsPage(const FilterElement *filter, const CQXImageManager &images, const CFOTENZAView &view)
{
    const PageSnapshot page = images.Snapshot(view.GetPage());
    const Layer *target = page ? page->find(images.GetPageTargetLayer(view.GetPage()).layer) : nullptr;
    // An empty result means no objection. It is also given where nothing can be judged beforehand,
    // such as for an element that is no filter or a page without a target layer.
    if (!filter || !target || images.GetMPPSelectPages(view.GetImage()).size() > 1)
        return {};
    return canFilter(*filter, *page, *target);
}

// On the marked pages, else on the one in front.
Result<> CFOTENZAApp::RunOnPages(const PluginCommand &command, const Element &listed, CFOTENZAView &view)
{
    // Starts from the values the engine suggests for this image. These are also what runs if no
    // dialog is shown.
    ParamSet params = m_engine.plugins.Suggest(command.kind, command.name, command.element, view.GetImage());
    // A parameter named sampling takes the interpolation from the options, whatever was suggested
    // for it.
    for (Param &param : params.params)
        if (param.name == u"sampling")
            param.value = m_options.interpolation;
    Element element = listed;
    // Where nothing was suggested for a key, the value of the element itself stays.
    for (ParamSpec &spec : element.params) // what is proposed here is also what Reset brings back
        spec.value = params.value(spec.key, spec.value);
    if (element.asks() && m_asks) {
        const FilterElement *filter = m_engine.plugins.filter(command.name, command.element);
        // Checked before the dialog opens, so that the reason comes at once and not after values
        // were chosen.
        if (const Result<> fits = fitsPage(filter, m_engine.images, view); !fits)
            return fits;
        CElementDlg dialog(m_engine, element, params, view, filter);
        if (dialog.exec() != QDialog::Accepted)
            return ErrorCode::Cancelled;
        params = dialog.GetValues();
    }
    // Declared outside the block because it is needed after it. The block ends the progress
    // display before an error or the message box appears.
    Result<RunReport> report = RunReport();
    {
        StatusWork work(m_frame->Progress(), element.name.in());
        report = m_engine.plugins.Run(command.kind, command.name, command.element, view.GetImage(), ParamSource::Given,
                                      params, [&work](int percent) { return work.Set(percent); });
    }
    if (!report)
        return report.error();
    // Recorded only after a successful run and with the values really used, so cancelled or failed
    // runs leave no trace in an action.
    m_engine.actions.RecordPlugin(command.kind, element, params);
    if (report->skipped.isEmpty())
        return {};
    // Skipped pages don't make the run fail: they are listed as number and name, one to a line, in
    // place of %s in the message, and the result is still a success.
    QString pages;
    for (const auto &[number, name] : report->skipped)
        pages += u"%1 : %2\n"_s.arg(number).arg(name);
    AppMessageBox(m_frame.get(), GetErrorText(9014).replace(u"%s"_s, pages));
    return {};
}

} // namespace retouch
