/*
 * Builds the main window around the desk of image windows and keeps its title, status bar, tool
 * box and panels in step with the engine. The constructor creates the parts and connects their
 * signals; Restore then applies the stored layout, which it can do only once docks and bars exist,
 * and Remember stores it at an accepted close. A change of the front window goes through Activate,
 * which updates the views, the engine and the commands and then tells the panels by viewActivated.
 * Closing an image window and commands wished by views or panels are passed on as signals. m_front
 * and m_known hold the last front view and the views open then.
 */
#include "retouch/app/MainFrame.h"

#include "common/DialogParts.h"
#include "common/Help.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/PanelDock.h"
#include "common/StatusProgress.h"
#include "common/commands/Menus.h"
#include "common/commands/ToolBars.h"
#include "imaging/engine/Engine.h"
#include "platform/Settings.h"
#include "retouch/app/StatusBar.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/dialogs/OptionDlg.h"
#include "retouch/panels/ActionWindow.h"
#include "retouch/panels/ColorPicker.h"
#include "retouch/panels/HistogramWindow.h"
#include "retouch/panels/ImagePanels.h"
#include "retouch/panels/Navigator.h"
#include "retouch/panels/ToolOptionPanel.h"

#include <QCloseEvent>
#include <QCompleter>
#include <QDockWidget>
#include <QGridLayout>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QShortcut>
#include <QStringListModel>
#include <QStyleOptionToolButton>
#include <QStylePainter>
#include <QTabBar>
#include <QToolBar>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int toolSide = 32;
const QString settingsName = u"Belcor/DRAVO_R/10.00"_s;

// A button of the tool box. A mark in its corner tells of more tools behind it.
class GroupButton : public QToolButton
{
protected:
    // A right click opens the same menu as a long press, without the wait.
    void contextMenuEvent(QContextMenuEvent *) override
    {
        if (menu())
            showMenu();
    }
    void paintEvent(QPaintEvent *) override
    {
        QStyleOptionToolButton option;
        initStyleOption(&option);
        // Without this flag the style does not draw its own menu arrow; the triangle below takes
        // its place.
        option.features &= ~QStyleOptionToolButton::HasMenu;
        QStylePainter painter(this);
        painter.drawComplexControl(QStyle::CC_ToolButton, option);
        if (!menu())
            return;
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(lookColours().softText);
        // In a button 32 pixels wide the corners are (25, 3), (29, 3) and (29, 7), in the upper
        // right.
        painter.drawPolygon(QPolygon({{width() - 7, 3}, {width() - 3, 3}, {width() - 3, 7}}));
    }
};

QString toolIcon(const ToolElement &tool)
{
    // The icons of a plugin stand in the order of its tool numbers, which count from 1: number 2
    // of qxTFill is "gradation". An unknown plugin or number gives an empty name, as value() falls
    // back to a default.
    static const QHash<QString, QStringList> icons = {
        {u"qxTSelect"_s, {u"select-rectangle"_s, u"select-ellipse"_s, u"select-polygon"_s, u"lasso"_s}},
        {u"qxTWand"_s, {u"magic-wand"_s}},
        {u"qxTMove"_s, {u"move"_s}},
        {u"qxTTransform"_s, {u"transform"_s}},
        {u"qxTCrop"_s, {u"crop"_s}},
        {u"qxTBrush"_s, {u"brush"_s, u"pen"_s, u"stamp"_s, u"texture-brush"_s}},
        {u"qxTPicture"_s, {u"picture-brush"_s}},
        {u"qxTEraser"_s, {u"eraser"_s}},
        {u"qxTFill"_s, {u"fill"_s, u"gradation"_s}},
        {u"qxTShape"_s, {u"line"_s, u"rectangle"_s, u"ellipse"_s, u"polygon"_s}},
        {u"qxTText"_s, {u"text-horizontal"_s, u"text-vertical"_s}},
        {u"qxTClone"_s, {u"clone"_s}},
        {u"qxTRetouch"_s, {u"blur"_s, u"sharpen"_s, u"lighten"_s, u"darken"_s}},
        {u"qxTPipette"_s, {u"color-picker"_s}},
        {u"qxTMeasure"_s, {u"measure"_s}},
        {u"qxTHand"_s, {u"hand"_s, u"zoom"_s}}};
    return icons.value(tool.plugin).value(tool.number - 1);
}

// What a tool does, for the status bar. Most tools of a group work alike.
QString toolHint(const ToolElement &tool)
{
    const Caption corners = {u"クリックで角を置き、ダブルクリックで閉じます。"_s,
                             u"Click to set the corners; a double click closes the shape."_s};
    // Tools that work unlike the rest of their group. They are looked up by plugin and number
    // before the general hints by group.
    const std::tuple<QString, int, Caption> others[] = {
        {u"qxTSelect"_s, 3, corners},
        {u"qxTSelect"_s, 4, {u"ドラッグで囲んだ範囲を選びます。"_s, u"Drag around what you want to select."_s}},
        {u"qxTFill"_s, 2, {u"ドラッグした方向にグラデーションで塗ります。"_s, u"Drag from one color to the other."_s}},
        {u"qxTShape"_s, 4, corners},
        {u"qxTHand"_s,
         2,
         {u"クリックで拡大、右クリックで縮小します。ドラッグした範囲を大きく表示します。"_s,
          u"Click to zoom in, right-click to zoom out, or drag over what you want to see."_s}}};
    for (const auto &[plugin, number, hint] : others)
        if (tool.plugin == plugin && tool.number == number)
            return hint.in();
    // The position in this table is the group number, so an entry for a new group has to go in at
    // its own place. A group outside the table gets no hint.
    const Caption hints[] = {
        {u"ドラッグで範囲を選びます。途中から Shift で縦横が同じに、先に Shift で追加、Alt で除外します。"_s,
         u"Drag to select. Shift during the drag makes sides equal, before it adds; Alt before it subtracts."_s},
        {u"クリックした場所と似た色を選びます。Shift で追加、Alt で除外します。"_s,
         u"Click to select similar colors. Shift adds, Alt subtracts."_s},
        {u"ドラッグでレイヤや選択した部分を動かします。Shift で45°ごとの向きに動きます。"_s,
         u"Drag to move the layer or what is selected. Shift keeps to steps of 45°."_s},
        {u"ハンドルで変形します。Shift で縦横比を固定、Ctrl で角だけを動かします。Enter で確定します。"_s,
         u"Drag the handles. Shift keeps the proportions, Ctrl moves a corner alone. Enter applies."_s},
        {u"ドラッグで残す範囲を決め、Enter キーで切り抜きます。"_s, u"Drag over what stays; Enter crops."_s},
        {u"ドラッグで塗ります。Shift を押しながらクリックすると、前の終わりから直線を引きます。"_s,
         u"Drag to paint. Shift-click draws a straight line from where the last stroke ended."_s},
        {u"ドラッグした場所に画像を置きます。"_s, u"Drag to place pictures."_s},
        {u"ドラッグで消します。"_s, u"Drag to erase."_s},
        {u"クリックまたはドラッグで色を塗ります。"_s, u"Click or drag to fill."_s},
        {u"ドラッグで図形を描きます。Shift で縦横や角度をそろえます。"_s,
         u"Drag to draw a shape. Shift makes sides equal and lines straight."_s},
        {u"クリックした場所に文字を入力します。"_s, u"Click to write."_s},
        {u"Ctrl（または Alt）を押しながらクリックした場所を、ドラッグで写します。"_s,
         u"Ctrl-click (or Alt-click) a source, then drag to copy it."_s},
        {u"ドラッグした場所を補正します。"_s, u"Drag to correct."_s},
        {u"クリックした場所の色を描画色にします。"_s, u"Click to take a color."_s},
        {u"ドラッグで長さと角度を測ります。「任意角度」で、この線がまっすぐになるように画像を回せます。"_s,
         u"Drag to measure length and angle. Any Angle then turns the image so that the line is straight."_s},
        {u"ドラッグで表示位置を動かします。"_s, u"Drag to move the view."_s}};
    return tool.group >= 0 && tool.group < int(std::size(hints)) ? hints[tool.group].in() : QString();
}

QString modeName(ColorFormat format)
{
    // Indexed by the value of the mode, so the order has to follow the enumeration. Two modes each
    // share the names for grayscale and full color. The result reads like "Grayscale/8".
    const Caption names[] = {{u"モノクロ2階調"_s, u"Black and White"_s}, {u"インデックスカラー"_s, u"Indexed Color"_s},
                             {u"グレースケール"_s, u"Grayscale"_s},      {u"グレースケール"_s, u"Grayscale"_s},
                             {u"フルカラー"_s, u"Full Color"_s},         {u"フルカラー"_s, u"Full Color"_s}};
    return names[int(format.mode)].in() + u'/' + QString::number(format.depth);
}

// What the edits change: pixels of some kind, or a mask.
QString targetName(const CQXImageManager &images, PageId page, ColorFormat format)
{
    // A float is described by the layer that owns it, not by the page's own target, and gets a
    // word of its own at the end.
    const bool floats = images.IsFloatEnable(page);
    const Target target = floats ? images.GetFloatOwnerLayer(page) : images.GetPageTargetLayer(page);
    const QString name = target.kind != TargetKind::Mask           ? modeName(format)
                         : images.IsQuickMask(page, target.number) ? InLanguage(u"クイックマスク", u"Quick mask")
                                                                   : InLanguage(u"マスク", u"Mask");
    return floats ? name + u' ' + InLanguage(u"フロート", u"Float") : name;
}

// What the engine offers has no access keys of its own: each entry gets one that is free in its menu.
void GiveAccessKeys(const QMenu &menu)
{
    // Each menu has its own set of free keys, as the same letter may serve again in a submenu. The
    // first pass takes out the keys already in use and the second hands out the rest; in a single
    // pass a new key could clash with one that stands further down.
    QString free = u"ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"_s;
    QList<QAction *> without;
    for (QAction *entry : menu.actions()) {
        if (entry->menu())
            GiveAccessKeys(*entry->menu());
        const QString text = entry->text();
        if (const qsizetype mark = text.indexOf(u'&'); mark >= 0)
            free.remove(text.mid(mark + 1, 1), Qt::CaseInsensitive);
        else if (const int id = entry->data().toInt(); id >= 20000 && id < 21000)
            without += entry;
    }
    for (QAction *entry : std::as_const(without)) {
        QString text = entry->text();
        // In English the first letter of the text that is still free becomes the key: if B is
        // taken, "Blur" turns into "B&lur".
        const auto letter = std::ranges::find_if(text,
                                                 [&](QChar own) { return free.contains(own, Qt::CaseInsensitive); });
        if (GetLanguage() == Language::English && letter != text.cend()) {
            const QChar key = letter->toUpper();
            text.insert(letter - text.cbegin(), u'&');
            free.remove(key);
        } else if (!free.isEmpty()) {
            // Japanese texts, and English ones without a free letter, get the next free key in
            // brackets, before any dots: "Blur..." would become "Blur(&7)...". When all 36 keys
            // are used up the text stays as it is.
            text.insert(text.endsWith(u"..."_s) ? text.size() - 3 : text.size(), u"(&%1)"_s.arg(free.front()));
            free.remove(0, 1);
        }
        entry->setText(text);
    }
}

} // namespace

CMainFrame::CMainFrame(Engine &engine, CommandRegistry &commands)
    : ProgramFrame(commands, InLanguage(u"「開く」で画像を選ぶか、ここにファイルをドロップしてください。",
                                        u"Choose an image with Open, or drop files here.")),
      m_engine(engine), m_status(new CQXStatusBar(engine, commands))
{
    m_area->setDocumentMode(true);
    m_area->setTabsClosable(true);
    m_area->setTabsMovable(true);
    ShowTabs();
    buildMenuBar(menuBar(), m_commands);
    // The menus have to be complete by now, since keys are given only to entries that are already
    // there.
    for (const QAction *menu : menuBar()->actions())
        GiveAccessKeys(*menu->menu());
    BuildHelpSearch();
    // With the actions on the window itself, their shortcuts work even for commands that stand in
    // no menu or bar.
    addActions(m_commands.actions());
    m_toolBars = new ToolBars(*this, m_commands);
    BuildToolBox();
    BuildPanels();
    setStatusBar(m_status);
    BindLooks(Cmd::LookOffice2000);
    BindPart(Cmd::ShowStatusBar, m_status);
    // Needs the tool bars made above.
    BindPart(Cmd::ShowStandardBar, m_toolBars->GetStandardBar());
    connect(&m_engine.events, &CQXEventManager::overlayChanged, this, &CMainFrame::ShowHint);
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, [this] {
        ShowHint();
        m_commands.refresh();
    });
    connect(&m_engine.images, &CQXImageManager::activePageChanged, this, [this] {
        if (const CFOTENZAView *view = GetActiveView())
            m_status->ShowPage(view->GetPage());
    });
    ShowHint();
    m_commands.bind(Cmd::Customise, [this] { Customise(*m_toolBars); });
    BindWindowKeys();
    // Qt also sends this when no window is active any more; Activate accepts a null view for that
    // case.
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] { Activate(GetActiveView()); });
}

void CMainFrame::ShowTabs()
{
    m_area->setViewMode(QMdiArea::TabbedView);
    // Qt makes the tab bar when the view mode changes, so it is looked up afterwards, and its
    // settings and connection are made again each time.
    auto *tabs = m_area->findChild<QTabBar *>(QString(), Qt::FindDirectChildrenOnly); // new ones each time
    tabs->setExpanding(false);
    tabs->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(tabs, &QWidget::customContextMenuRequested, this, [this, tabs](QPoint at) {
        const int tab = tabs->tabAt(at);
        if (tab < 0)
            return;
        // The tab comes to the front first, so that the commands of the menu act on the image that
        // was clicked.
        tabs->setCurrentIndex(tab);
        if (const auto menu = makeContextMenu(132, m_commands))
            menu->exec(tabs->mapToGlobal(at));
    });
    // The title of the main window depends on the view mode, so it is set again after the switch.
    if (m_front)
        ShowTitle(*m_front);
}

void CMainFrame::ShowWindows()
{
    m_area->setViewMode(QMdiArea::SubWindowView);
    setWindowTitle({}); // the name of the image stands over its window
}

// What the tool has measured, else what it does.
void CMainFrame::ShowHint()
{
    const Tool *tool = m_engine.events.tool();
    const ToolElement *about = m_engine.events.CurrentTool();
    const CFOTENZAView *view = GetActiveView();
    // A measurement belongs to the page it was taken on. With another page in front only the hint
    // of the tool is shown.
    const bool measuredHere = tool && view && m_engine.events.toolPage() == view->GetPage();
    const QString status = measuredHere ? tool->status() : QString();
    m_status->ShowHint((status.isEmpty() ? status : status + u'\u3000') + (about ? toolHint(*about) : QString()));
}

void CMainFrame::BindWindowKeys()
{
    const auto key = [this](const char *keys, const QString &name, auto &&pressed) {
        auto *shortcut = new QShortcut(QKeySequence::fromString(QString::fromLatin1(keys)), this);
        shortcut->setWhatsThis(name);
        connect(shortcut, &QShortcut::activated, this, pressed);
    };
    key("Ctrl+F6", InLanguage(u"次のウィンドウ", u"Next Window"), [this] { m_area->activateNextSubWindow(); });
    key("Ctrl+Shift+F6", InLanguage(u"前のウィンドウ", u"Previous Window"),
        [this] { m_area->activatePreviousSubWindow(); });
    // The command is copied into the handler, because the loop variable is gone by the time the
    // key is pressed.
    for (const auto &[keys, command] : {std::pair("Ctrl+F4", Cmd::Close), {"Ctrl+Shift+Z", Cmd::Redo}})
        key(keys, m_commands.caption(command), [this, command = command] { m_commands.execute(command); });
    // Answers which tool has a letter, with an empty text for none. The key is turned to upper
    // case first, so a tool key "b" matches B.
    m_commands.SetLetters([this](const QKeySequence &keys) {
        for (const ToolElement &tool : m_engine.plugins.tools())
            if (!tool.key.isEmpty() && QKeySequence(tool.key.toUpper()) == keys)
                return tool.name.in();
        return QString();
    });
    m_area->viewport()->installEventFilter(this); // a double click on the desk opens images

    auto *bars = new QMenu(this);
    m_commands.action(Cmd::ToolBarMenu)->setMenu(bars);
    // The command does nothing by itself; its action only carries the submenu, which is filled
    // anew each time it opens.
    m_commands.bind(Cmd::ToolBarMenu, [] {});
    connect(bars, &QMenu::aboutToShow, this, [this, bars] {
        bars->clear();
        FillBarMenu(*bars);
    });
}

// Of several windows on one image, the one in front says which page is active.
void CMainFrame::Activate(CFOTENZAView *view)
{
    const QList<CFOTENZAView *> views = GetViews();
    // Windows that open or close change the front as well, but nobody chose that.
    if (view && m_front && view != m_front && views == m_known)
        emit imageChosen(int(views.indexOf(view) - views.indexOf(m_front)));
    // Has to be set before ShowTitle, which changes the title of the main window only for m_front.
    m_front = view;
    m_known = views;
    view ? ShowTitle(*view) : setWindowTitle({});
    // All views learn whether they are the active one. Other windows on the same image step back
    // before the chosen one is put in front below, so no two of them claim the image at once.
    for (CFOTENZAView *other : views)
        if (other->SetActive(other == view); view && other != view && other->GetImage() == view->GetImage())
            other->SetInFront(false);
    if (view) {
        view->SetInFront(true);
        view->Refit(); // the one before may have told it a smaller size
        FollowSize(*view);
    }
    m_engine.images.SetActiveImage(view ? view->GetImage() : ImageId::None);
    view ? m_status->ShowPage(view->GetPage()) : m_status->Clear();
    ShowHint();
    // Comes after the engine knows the active image, so that the commands are judged by the new
    // one.
    m_commands.refresh();
    // Sent last, so that listeners find the title, the engine and the commands already up to date.
    emit viewActivated(view);
}

CMainFrame::~CMainFrame()
{
    // Left to Qt, the windows would be deleted only with the base class, after the members of this
    // class are gone.
    qDeleteAll(m_area->subWindowList()); // they use the engine
}

void CMainFrame::BuildHelpSearch()
{
    auto *words = new QLineEdit;
    words->setPlaceholderText(InLanguage(u"ヘルプを検索", u"Search the help"));
    words->addAction(Icon(u"find"_s), QLineEdit::LeadingPosition);
    words->setFixedWidth(168);
    auto *known = new QStringListModel(words); // what was looked up before
    auto *completer = new QCompleter(known, words);
    completer->setCaseSensitivity(Qt::CaseInsensitive);
    words->setCompleter(completer);
    connect(words, &QLineEdit::returnPressed, this, [this, words, known] {
        const QString wanted = words->text().trimmed();
        if (wanted.isEmpty())
            return;
        // New words go to the top of the suggestions; words looked up before keep their place.
        if (!known->stringList().contains(wanted))
            known->setStringList(QStringList(wanted) + known->stringList());
        SearchHelp(this, HelpPage(), wanted);
    });
    auto *corner = new QWidget;
    InRow(corner, {words}, 0, QMargins(0, 3, 12, 0));
    menuBar()->setCornerWidget(corner);
    m_commands.bind(Cmd::HelpSearch, [words] { words->setFocus(Qt::ShortcutFocusReason); });
}

// Two columns of buttons, one for each group of tools. A press that lasts shows the others of the group.
void CMainFrame::BuildToolBox()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins(4, 4, 4, 4);
    grid->setSpacing(1);
    QMap<int, QToolButton *> buttons;
    // The whole range of ids is tried, and an id without a tool behind it is skipped.
    for (int id = 21000; id < 22000; ++id) {
        const Result<PluginCommand> command = m_engine.events.GetCommandInfo(id);
        const ToolElement *tool = command ? m_engine.plugins.tool(command->name, command->element) : nullptr;
        if (!tool)
            continue;
        QAction *action = m_commands.action(id);
        if (action->icon().isNull())
            action->setIcon(Icon(toolIcon(*tool)));
        // A reference into the map: for a group not seen before it is null, and the new button is
        // stored through it.
        QToolButton *&button = buttons[tool->group];
        if (!button) {
            button = new GroupButton;
            button->setAutoRaise(true);
            button->setFixedSize(toolSide, toolSide);
            button->setPopupMode(QToolButton::DelayedPopup);
            button->setDefaultAction(action);
            // The map already counts the new entry, hence the 1 less. The fifth button gets place
            // 4, which is row 2, column 0.
            const int place = int(buttons.size()) - 1;
            grid->addWidget(button, place / 2, place % 2);
            continue;
        }
        // The menu is made with the second tool of a group and takes in the first one as well. A
        // group with a single tool therefore has no menu and no mark in its corner.
        if (!button->menu()) {
            button->setMenu(new QMenu(button));
            button->menu()->addAction(button->defaultAction());
            connect(button->menu(), &QMenu::triggered, button, &QToolButton::setDefaultAction);
        }
        button->menu()->addAction(action);
    }
    // A button shows the tool of its group that was in hand last, however it was chosen.
    const auto showTool = [this, buttons] {
        if (const ToolElement *tool = m_engine.events.CurrentTool())
            if (QToolButton *button = buttons.value(tool->group))
                button->setDefaultAction(
                    m_commands.action(m_engine.events.FindCommandID({PluginKind::Tool, tool->number, tool->plugin})));
    };
    // The box as receiver ends the connection together with the buttons that the handler points
    // to.
    connect(&m_engine.events, &CQXEventManager::toolChanged, box, showTool);
    showTool();
    auto *colors = new CQXColorPicker(m_engine, m_commands);
    connect(colors, &CQXColorPicker::colorChosen, this, &CMainFrame::colorChosen);
    grid->addWidget(colors, grid->rowCount(), 0, 1, 2, Qt::AlignHCenter);
    // The row after the last one takes all spare height, so the buttons stay together at the top.
    grid->setRowStretch(grid->rowCount(), 1);
    m_toolBox = new QDockWidget(InLanguage(u"ツールボックス", u"Toolbox"), this);
    // saveState and restoreState recognise docks by their object names, so a changed name would
    // lose the stored place.
    m_toolBox->setObjectName(u"ToolBox"_s);
    m_toolBox->setTitleBarWidget(EmptyTitle());
    m_toolBox->setWidget(box);
    // Two buttons of 32 pixels, margins of 4 on both sides and 1 pixel between the columns make
    // 73.
    box->setFixedWidth(2 * toolSide + 9);
    addDockWidget(Qt::LeftDockWidgetArea, m_toolBox);
    BindPart(Cmd::ShowToolBox, m_toolBox);
}

void CMainFrame::AddInfoBar(QDockWidget *bar, int command)
{
    addDockWidget(Qt::BottomDockWidgetArea, bar);
    // Such a bar starts hidden, unlike the panels, which ArrangePanels shows.
    bar->hide();
    BindPart(command, bar);
}

PanelDock *CMainFrame::AddPanel(QWidget *panel, const QString &title, const QString &name, int command)
{
    auto *dock = new PanelDock(*this, title, name, panel);
    addDockWidget(Qt::RightDockWidgetArea, dock);
    m_panels += dock;
    m_commands.bind(
        command, [dock] { dock->SetInFront(!dock->IsInFront()); },
        [dock] {
            return ::CommandState{true, dock->IsInFront()};
        });
    // Qt sends this also when a tab is selected or left, so the check marks follow a click on a
    // tab too.
    connect(dock, &QDockWidget::visibilityChanged, &m_commands, &CommandRegistry::refresh);
    // Panels of this kind follow the image of the front window and get None when there is none.
    // Their errors and wishes are handled in one place, so a new panel needs no connections of its
    // own for that.
    if (auto *about = qobject_cast<SidePanel *>(panel)) {
        connect(this, &CMainFrame::viewActivated, about,
                [about](const CFOTENZAView *view) { about->SetImage(view ? view->GetImage() : ImageId::None); });
        connect(about, &SidePanel::failed, this, [this](const Error &error) { ShowError(this, error); });
        connect(about, &SidePanel::commandWished, this,
                [this](int id, const ParamSet &params) { emit commandWished(id, params, false); });
    }
    return dock;
}

void CMainFrame::BuildPanels()
{
    setDockOptions(AllowNestedDocks | AllowTabbedDocks | GroupedDragging);
    setTabPosition(Qt::AllDockWidgetAreas, QTabWidget::North);
    auto *navigator = new CQXNavigator(m_engine, m_commands);
    AddPanel(navigator, InLanguage(u"ナビゲータ", u"Navigator"), u"Navigator"_s, Cmd::ShowNavigator);
    // The navigator needs the view itself and not only its image, hence this connection besides
    // those of AddPanel.
    connect(this, &CMainFrame::viewActivated, navigator, &CQXNavigator::SetView);
    auto *histogram = new CQXHistogramWindow(m_engine);
    AddPanel(histogram, InLanguage(u"ヒストグラム", u"Histogram"), u"Histogram"_s, Cmd::ShowHistogram);
    AddPanel(new CQXLayerWindow(m_engine, m_commands), InLanguage(u"レイヤ", u"Layers"), u"Layers"_s, Cmd::ShowLayers);
    AddPanel(new CQXPageWindow(m_engine, m_commands), InLanguage(u"ページ", u"Pages"), u"Pages"_s, Cmd::ShowPages);
    AddPanel(new CQXMaskWindow(m_engine, m_commands), InLanguage(u"マスク", u"Masks"), u"Masks"_s, Cmd::ShowMasks);
    auto *channels = new CQXChannelWindow(m_engine, m_commands);
    AddPanel(channels, InLanguage(u"チャンネル", u"Channels"), u"Channels"_s, Cmd::ShowChannels);
    // A channel chosen in one panel is shown by the histogram in the other.
    connect(channels, &CQXChannelWindow::channelChosen, histogram, &CQXHistogramWindow::SelectChannel);
    auto *options = new CToolOptionPanel(m_engine);
    QDockWidget *dock = AddPanel(options, options->Title(), u"ToolOptions"_s, Cmd::ShowToolOptions);
    connect(options, &CToolOptionPanel::titleChanged, dock, &QDockWidget::setWindowTitle);
    connect(&m_engine.events, &CQXEventManager::toolChanged, dock, [dock] {
        // A panel that the user has closed stays closed when the tool changes.
        if (!dock->isHidden()) // it may lie behind another one
            dock->raise();
    });
    m_actions = new CQXActionWindow(m_engine, m_commands, this);
    AddPanel(m_actions, InLanguage(u"アクション", u"Actions"), u"Actions"_s, Cmd::ShowActions);
    connect(m_actions, &CQXActionWindow::failed, this, [this](const Error &error) { ShowError(this, error); });
    // A first layout for all panels; Restore replaces it if a stored state can be applied.
    ArrangePanels();
}

// As they stand at the first start: one column, the first of each group in front.
void CMainFrame::ArrangePanels()
{
    const QList<QStringList> groups = {{u"Navigator"_s, u"Histogram"_s},
                                       {u"Layers"_s, u"Pages"_s, u"Masks"_s, u"Channels"_s},
                                       {u"ToolOptions"_s, u"Actions"_s}};
    // One height for each group above, in the same order. A further group needs a further height.
    const int heights[] = {230, 324, 244};
    const auto panel = [this](const QString &name) { return findChild<QDockWidget *>(name); };
    // Taking all panels out first dissolves old tabs and floating windows. Qt hides a dock that is
    // removed, which is why they are shown again below.
    for (PanelDock *dock : m_panels)
        removeDockWidget(dock);
    QList<QDockWidget *> first;
    // The first panel of each group is placed before the others are added, because
    // tabifyDockWidget needs a dock that already has its place.
    for (const QStringList &group : groups) {
        first += panel(group.first());
        addDockWidget(Qt::RightDockWidgetArea, first.last(), Qt::Vertical);
    }
    for (const QStringList &group : groups)
        for (const QString &name : group.mid(1))
            if (QDockWidget *other = panel(name))
                tabifyDockWidget(panel(group.first()), other);
    for (PanelDock *dock : m_panels)
        dock->show();
    // Raised only after all are shown, so that the first of each group ends up in front of its
    // tabs.
    for (QDockWidget *front : first)
        front->raise();
    resizeDocks({first.first()}, {255}, Qt::Horizontal);
    resizeDocks(first, {std::begin(heights), std::end(heights)}, Qt::Vertical);
}

void CMainFrame::Restore()
{
    const Settings settings(settingsName);
    // Gives the window a size to fall back on when no stored place can be restored and it starts
    // maximized.
    ResizeWithinScreen(*this, {1440, 900});
    if (!restoreGeometry(settings.value("MainFrame/Place").toByteArray()))
        setWindowState(Qt::WindowMaximized);
    // The tool bars have to exist before restoreState below, which puts back only what it finds by
    // name.
    m_toolBars->FromTexts(settings.value("MainFrame/ToolBars").toStringList());
    QMap<int, QKeySequence> keys;
    const QVariantMap stored = settings.value("MainFrame/Shortcuts").toMap();
    for (auto it = stored.cbegin(); it != stored.cend(); ++it)
        keys.insert(it.key().toInt(), QKeySequence::fromString(it.value().toString()));
    m_commands.SetShortcuts(keys);
    if (!settings.value("MainFrame/Tabs", true).toBool())
        ShowWindows();
    const bool first = !restoreState(settings.value("MainFrame/State").toByteArray());
    if (first)
        ArrangePanels(); // now that the window has its size
    // Low screens have no use for all panels at first, and small laptops no room for those of a large screen. They come
    // back where there is room again.
    m_lackRoom = settings.value("MainFrame/LackRoom").toStringList();
    // The limit is 800 at the first start or while panels are hidden for lack of room, else 680.
    // On a screen with 700 pixels free, panels that were shown stay, while those already hidden
    // wait for at least 800.
    const bool low = screen()->availableGeometry().height() < (first || !m_lackRoom.isEmpty() ? 800 : 680);
    for (const QString &name : {u"Navigator"_s, u"Histogram"_s}) {
        auto *panel = findChild<QDockWidget *>(name);
        if (low && !panel->isHidden())
            m_lackRoom += name;
        // Only panels on the list are touched, so one that the user closed himself does not come
        // back with more room.
        if (m_lackRoom.contains(name))
            panel->setVisible(!low);
    }
}

void CMainFrame::Remember() const
{
    Settings settings(settingsName);
    settings.setValue("MainFrame/Place", saveGeometry());
    settings.setValue("MainFrame/State", saveState());
    QStringList lackRoom = m_lackRoom;
    // A panel that is visible again no longer lacks room, so it leaves the stored list.
    lackRoom.removeIf([this](const QString &name) { return !findChild<QDockWidget *>(name)->isHidden(); });
    settings.setValue("MainFrame/LackRoom", lackRoom);
    settings.setValue("MainFrame/ToolBars", m_toolBars->ToTexts());
    settings.setValue("MainFrame/Tabs", m_area->viewMode() == QMdiArea::TabbedView);
    QVariantMap keys;
    // Only shortcuts that differ from the defaults are stored.
    const QMap<int, QKeySequence> changed = m_commands.GetChangedShortcuts();
    for (auto it = changed.cbegin(); it != changed.cend(); ++it)
        keys.insert(QString::number(it.key()), it.value().toString());
    settings.setValue("MainFrame/Shortcuts", keys);
}

StatusProgress &CMainFrame::Progress() const
{
    return m_status->Progress();
}

void CMainFrame::AddView(CFOTENZAView *view)
{
    QMdiSubWindow *window = m_area->addSubWindow(view);
    for (QAction *action : window->systemMenu()->actions())
        action->setShortcuts({}); // Ctrl+W is the program's own
    // Lets eventFilter see the close event of the window and ask before it goes.
    window->installEventFilter(this);
    connect(view, &CFOTENZAView::zoomChanged, this, [this, view] { ShowTitle(*view); });
    connect(view, &CFOTENZAView::pointerMoved, this, [this, view](const auto &at) {
        // The pointer may move over a window that is not in front; the status bar follows the
        // front one only.
        if (view == GetActiveView())
            m_status->ShowPage(view->GetPage(), at, view->GetRulerOrigin());
    });
    connect(view, &CFOTENZAView::commandWished, this, &CMainFrame::commandWished);
    connect(view, &CFOTENZAView::unitMenuWished, this, [this](QPoint at) {
        if (const auto menu = makeContextMenu(214, m_commands))
            menu->exec(at);
    });
    connect(view, &CFOTENZAView::resized, this, [this] {
        if (const CFOTENZAView *front = GetActiveView())
            FollowSize(*front);
    });
    connect(view, &CFOTENZAView::zoomed, this, [this, view](double ratio) {
        // Only the front view passes its zoom on. The others change in turn, and without this
        // check their signals would come back here. The half rounds to the nearest step: 333333 at
        // a ratio of 1.5 becomes 500000.
        if (m_together.zoom && view == GetActiveView())
            for (CFOTENZAView *other : GetViews())
                if (other != view)
                    other->SetZoom(Zoom(std::min(other->GetZoom() * ratio + 0.5, double(largestZoom))));
    });
    connect(view, &CFOTENZAView::scrolled, this, [this, view](QPoint by) {
        // The same check as for the zoom keeps the views from scrolling each other in turn.
        if (m_together.scrolling && view == GetActiveView())
            for (CFOTENZAView *other : GetViews())
                if (other != view)
                    other->ScrollBy(by);
    });
    // With the view as receiver, these connections end when it is deleted. The view sets its title
    // anew whichever image has changed, since ShowTitle does nothing for an equal title.
    connect(&m_engine.undo, &CQXUndoTranManager::modifiedChanged, view, [this, view] { ShowTitle(*view); });
    connect(&m_engine.images, &CQXImageManager::imageUpdated, view, [this, view] { ShowTitle(*view); });
    connect(&m_engine.images, &CQXImageManager::pageUpdated, view, [this, view] { ShowTitle(*view); });
    connect(&m_engine.images, &CQXImageManager::targetChanged, view, [this, view] { ShowTitle(*view); });
    ShowTitle(*view);
    window->showMaximized();
    view->Refit();
    view->setFocus();
    if (view != m_front) // nobody hears of it while another program is in front
        Activate(view);
}

void CMainFrame::ShowTitle(CFOTENZAView &view)
{
    const ImageInfo info = m_engine.images.GetImageInfo(view.GetImage());
    const PageInfo page = m_engine.images.GetPageInfo(view.GetPage());
    const QString name = info.title.isEmpty() ? QFileInfo(info.path).fileName() : info.title;
    QList<CFOTENZAView *> same = GetViews();
    same.removeIf([&](const CFOTENZAView *other) { return other->GetImage() != view.GetImage(); });
    // A number appears only when several windows show the image, counted from 1 in the order of
    // the windows: the second one is "cat:2".
    const QString number = same.size() > 1 ? u":%1"_s.arg(same.indexOf(&view) + 1) : QString();
    // Tabs show what stands behind the wide space in soft text.
    const QString title = u"%1%2%3\u2003%4%\u2003%5"_s.arg(
        name, number, m_engine.undo.IsModified(view.GetImage()) ? u"*"_s : QString(),
        QString::number(view.GetZoom() / 10000.0, 'g', 4), targetName(m_engine.images, view.GetPage(), page.format));
    if (title != view.windowTitle())
        view.setWindowTitle(title);
    // The main window takes only the part before the first wide space, such as "cat:2*".
    if (&view == m_front && m_area->viewMode() == QMdiArea::TabbedView) // else the desk does it
        setWindowTitle(title.section(u'\u2003', 0, 0));
}

// Windows behind others shrink until they come to the front again. Their tabs tell the zoom that they will have.
void CMainFrame::FollowSize(const CFOTENZAView &front)
{
    // Separate windows have sizes of their own, so only tabs follow the one in front.
    if (m_area->viewMode() == QMdiArea::TabbedView)
        for (CFOTENZAView *other : GetViews())
            if (other != &front)
                other->FitLike(front);
}

QMenu *CMainFrame::createPopupMenu()
{
    // Qt calls this for a right click on its bars; the result replaces its own list, which would
    // name the docks as well. The caller takes over the menu.
    auto *menu = new QMenu(this);
    FillBarMenu(*menu);
    return menu;
}

void CMainFrame::FillBarMenu(QMenu &menu) const
{
    // Direct children only, so that tool bars inside panels are not listed.
    for (QToolBar *bar : findChildren<QToolBar *>(Qt::FindDirectChildrenOnly))
        menu.addAction(bar->toggleViewAction());
    menu.addAction(m_commands.action(Cmd::ShowMemory));
    menu.addSeparator();
    menu.addAction(m_commands.action(Cmd::Customise));
}

QList<CFOTENZAView *> CMainFrame::GetViews() const
{
    return Documents<CFOTENZAView>();
}

CFOTENZAView *CMainFrame::GetActiveView() const
{
    return ActiveDocument<CFOTENZAView>();
}

bool CMainFrame::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_area->viewport()) {
        if (event->type() == QEvent::MouseButtonDblClick && !m_status->Progress().IsRunning())
            m_commands.execute(Cmd::Open);
        // The desk still handles its own events; this only looks on.
        return false;
    }
    if (event->type() == QEvent::Close) {
        auto *window = qobject_cast<QMdiSubWindow *>(watched);
        auto *view = window ? qobject_cast<CFOTENZAView *>(window->widget()) : nullptr;
        bool refuse = false;
        if (view)
            emit viewClosing(view, refuse);
        if (refuse) {
            event->ignore();
            // Ends the event here, so that the window never sees the close and stays open.
            return true;
        }
        // The view is about to go, so no pointer to it may stay. With the view gone from m_known
        // too, the list matches the windows that remain, and the next change of the front counts
        // as a choice again.
        if (view == m_front)
            m_front = nullptr;
        m_known.removeOne(view);
    }
    return QMainWindow::eventFilter(watched, event);
}

// The ground of the panels and their tabs, with a line under each row of tabs.
void CMainFrame::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), lookColours().bar);
    // The tabs of the panels are direct children of the window; those of the desk lie deeper and
    // are left out. The line runs over the width of the first panel, beyond the last tab.
    for (const QTabBar *tabs : findChildren<QTabBar *>(Qt::FindDirectChildrenOnly))
        if (tabs->isVisible())
            painter.fillRect(tabs->x(), tabs->geometry().bottom(), m_panels.first()->width(), 1, lookColours().line);
}

// Return in a field of a panel has done its work there, Esc gives it up: the next key is for the image again. Letters
// choose a tool there and the space bar moves the page, wherever the last click was.
void CMainFrame::keyPressEvent(QKeyEvent *event)
{
    CFOTENZAView *view = GetActiveView();
    // Keys arrive here when the widget with the focus did not use them. This check also ends the
    // round trip: a key that is sent to the view below and not used there comes back with the
    // focus on the view.
    if (!view || focusWidget() == view)
        return ProgramFrame::keyPressEvent(event);
    const bool ends = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Escape;
    // Only keys that produce a letter count, so digits and arrows take the usual way.
    const bool forImage = event->key() == Qt::Key_Space ||
                          (!event->text().isEmpty() && event->text().front().isLetter());
    if (!ends && !forImage)
        return ProgramFrame::keyPressEvent(event);
    // The focus has to move before the key is sent on, or an unused key would be sent to the view
    // again and again. Return and Esc stop after this step.
    view->setFocus();
    if (forImage)
        QCoreApplication::sendEvent(view, event);
}

void CMainFrame::closeEvent(QCloseEvent *event)
{
    ProgramFrame::closeEvent(event);
    // Stored only when the closing is really accepted, while the panels and bars still stand as
    // the user left them.
    if (event->isAccepted())
        Remember();
}

} // namespace retouch
