#include "retouch/app/MainFrame.h"

#include "common/Look.h"
#include "common/Messages.h"
#include "common/StatusProgress.h"
#include "common/commands/CommandRegistry.h"
#include "common/commands/CustomizeDlg.h"
#include "common/commands/Menus.h"
#include "common/commands/ToolBars.h"
#include "imaging/engine/Engine.h"
#include "retouch/canvas/FOTENZAView.h"
#include "retouch/commands/Cmd.h"
#include "retouch/panels/LayerWindow.h"
#include "retouch/panels/ToolOptionPanel.h"

#include <QCloseEvent>
#include <QDockWidget>
#include <QGridLayout>
#include <QLabel>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMimeData>
#include <QPainter>
#include <QStatusBar>
#include <QTabBar>
#include <QToolButton>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

constexpr int toolSide = 32;

// Where the images lie. Without any it tells how to begin.
class Desk : public QMdiArea
{
protected:
    void paintEvent(QPaintEvent *event) override
    {
        QMdiArea::paintEvent(event);
        if (!subWindowList().isEmpty())
            return;
        QPainter painter(viewport());
        painter.setPen(lookColours().softText);
        painter.drawText(viewport()->rect(), Qt::AlignCenter,
                         InLanguage(u"「開く」で画像を選ぶか、ここにファイルをドロップしてください。",
                                    u"Choose an image with Open, or drop files here."));
    }
};

// The picture of the tools that share a button of the tool box, by group.
constexpr const char *groupIcons[] = {
    "select-rectangle", "magic-wand", "move",   "transform", "crop",  "brush", "picture-brush",
    "eraser",           "fill",       "shapes", "font",      "clone", "blur",  "color-picker",
    "measure",          "hand"};

QString modeName(ColorFormat format)
{
    const Caption names[] = {{u"モノクロ2階調"_s, u"Black and White"_s}, {u"インデックスカラー"_s, u"Indexed Color"_s},
                             {u"グレースケール"_s, u"Grayscale"_s},      {u"グレースケール"_s, u"Grayscale"_s},
                             {u"フルカラー"_s, u"Full Color"_s},         {u"フルカラー"_s, u"Full Color"_s}};
    return names[int(format.mode)].in() + u'/' + QString::number(format.depth);
}

} // namespace

CMainFrame::CMainFrame(Engine &engine, CommandRegistry &commands)
    : m_engine(engine), m_commands(commands), m_area(new Desk)
{
    setObjectName(u"MainFrame"_s);
    m_area->setViewMode(QMdiArea::TabbedView);
    m_area->setDocumentMode(true);
    m_area->setTabsClosable(true);
    m_area->setTabsMovable(true);
    m_area->setFrameShape(QFrame::NoFrame);
    m_area->setBackground(lookColours().desk);
    setCentralWidget(m_area);
    if (auto *tabs = m_area->findChild<QTabBar *>())
        tabs->setExpanding(false);
    buildMenuBar(menuBar(), m_commands);
    addActions(m_commands.actions());
    m_toolBars = new ToolBars(*this, m_commands);
    BuildToolBox();
    BuildPanels();
    BuildStatusBar();
    setAcceptDrops(true);
    m_commands.bind(Cmd::Customise, [this] {
        CCustomizeDlg dialog(m_commands, m_toolBars->GetContents(), this);
        if (dialog.exec() != QDialog::Accepted)
            return;
        m_toolBars->SetContents(dialog.GetBars());
        m_commands.SetShortcuts(dialog.GetShortcuts());
    });
    connect(m_area, &QMdiArea::subWindowActivated, this, [this] {
        CFOTENZAView *view = GetActiveView();
        m_engine.images.SetActiveImage(view ? view->GetImage() : ImageId::None);
        ShowPage(view, {-1, -1});
        m_commands.refresh();
        emit viewActivated(view);
    });
}

CMainFrame::~CMainFrame()
{
    qDeleteAll(m_area->subWindowList()); // they use the engine
}

// Two columns of buttons, one for each group of tools. A press that lasts shows the others of the group.
void CMainFrame::BuildToolBox()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins(4, 4, 4, 4);
    grid->setSpacing(1);
    QMap<int, QToolButton *> buttons;
    for (int id = 21000; id < 22000; ++id) {
        const Result<PluginCommand> command = m_engine.events.GetCommandInfo(id);
        const ToolElement *tool = command ? m_engine.plugins.tool(command->name, command->element) : nullptr;
        if (!tool)
            continue;
        QAction *action = m_commands.action(id);
        if (action->icon().isNull() && tool->group < int(std::size(groupIcons)))
            action->setIcon(Icon(QString::fromLatin1(groupIcons[tool->group])));
        QToolButton *&button = buttons[tool->group];
        if (!button) {
            button = new QToolButton;
            button->setAutoRaise(true);
            button->setFixedSize(toolSide, toolSide);
            button->setPopupMode(QToolButton::DelayedPopup);
            button->setDefaultAction(action);
            const int place = int(buttons.size()) - 1;
            grid->addWidget(button, place / 2, place % 2);
            continue;
        }
        if (!button->menu()) {
            button->setMenu(new QMenu(button));
            button->menu()->addAction(button->defaultAction());
            connect(button->menu(), &QMenu::triggered, button, &QToolButton::setDefaultAction);
        }
        button->menu()->addAction(action);
    }
    grid->setRowStretch(grid->rowCount(), 1);
    auto *dock = new QDockWidget(InLanguage(u"ツールボックス", u"Toolbox"), this);
    dock->setObjectName(u"ToolBox"_s);
    dock->setTitleBarWidget(new QWidget);
    dock->setWidget(box);
    addDockWidget(Qt::LeftDockWidgetArea, dock);
}

void CMainFrame::BuildPanels()
{
    const auto add = [this](QWidget *panel, const QString &title, const QString &name, int command) {
        auto *dock = new QDockWidget(title, this);
        dock->setObjectName(name);
        dock->setWidget(panel);
        addDockWidget(Qt::RightDockWidgetArea, dock);
        m_commands.bind(
            command, [dock] { dock->setVisible(dock->isHidden()); },
            [dock] {
                return ::CommandState{true, !dock->isHidden()};
            });
        return dock;
    };
    auto *layers = new CQXLayerWindow(m_engine, m_commands);
    add(layers, InLanguage(u"レイヤ", u"Layers"), u"Layers"_s, Cmd::ShowLayers);
    connect(this, &CMainFrame::viewActivated, layers,
            [layers](const CFOTENZAView *view) { layers->SetImage(view ? view->GetImage() : ImageId::None); });
    connect(layers, &CQXLayerWindow::failed, this, [this](const Error &error) { ShowError(this, error); });
    auto *options = new CToolOptionPanel(m_engine);
    QDockWidget *dock = add(options, {}, u"ToolOptions"_s, Cmd::ShowToolOptions);
    connect(options, &CToolOptionPanel::titleChanged, dock, &QDockWidget::setWindowTitle);
    resizeDocks({dock}, {255}, Qt::Horizontal);
}

void CMainFrame::BuildStatusBar()
{
    m_hint = new QLabel;
    m_hint->setForegroundRole(QPalette::PlaceholderText);
    statusBar()->addWidget(m_hint, 1);
    for (QLabel **part : {&m_colour, &m_position, &m_size, &m_resolution}) {
        *part = new QLabel;
        statusBar()->addPermanentWidget(*part);
    }
    m_progress = new StatusProgress(statusBar());
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, [this] {
        const Tool *tool = m_engine.events.tool();
        ShowHint(tool ? tool->status() : QString());
        m_commands.refresh();
    });
}

void CMainFrame::ShowHint(const QString &text)
{
    m_hint->setText(text);
}

void CMainFrame::AddView(CFOTENZAView *view)
{
    QMdiSubWindow *window = m_area->addSubWindow(view);
    window->installEventFilter(this);
    connect(view, &CFOTENZAView::zoomChanged, this, [this, view] { ShowTitle(*view); });
    connect(view, &CFOTENZAView::pointerMoved, this, [this, view](QPoint at) { ShowPage(view, at); });
    connect(&m_engine.undo, &CQXUndoTranManager::modifiedChanged, view, [this, view] { ShowTitle(*view); });
    connect(&m_engine.images, &CQXImageManager::imageUpdated, view, [this, view] { ShowTitle(*view); });
    ShowTitle(*view);
    window->showMaximized();
    view->FitOnWindow();
    view->setFocus();
}

void CMainFrame::ShowTitle(CFOTENZAView &view)
{
    const ImageInfo info = m_engine.images.GetImageInfo(view.GetImage());
    const PageInfo page = m_engine.images.GetPageInfo(view.GetPage());
    const QString name = info.title.isEmpty() ? QFileInfo(info.path).fileName() : info.title;
    view.setWindowTitle(u"%1%2   %3%   %4"_s.arg(name, m_engine.undo.IsModified(view.GetImage()) ? u"*"_s : QString())
                            .arg(QString::number(view.GetZoom() / 10000.0, 'g', 4), modeName(page.format)));
}

void CMainFrame::ShowPage(const CFOTENZAView *view, QPoint pointer)
{
    if (!view) {
        for (QLabel *part : {m_colour, m_position, m_size, m_resolution})
            part->clear();
        return;
    }
    const PageInfo page = m_engine.images.GetPageInfo(view->GetPage());
    const auto pixel = m_engine.images.GetPagePixel(view->GetPage(), pointer);
    m_colour->setText(
        pixel ? u"R:%1 G:%2 B:%3"_s.arg(pixel->color.red()).arg(pixel->color.green()).arg(pixel->color.blue())
              : QString());
    m_position->setText(pointer.x() < 0 ? QString() : u"x: %1 y: %2"_s.arg(pointer.x()).arg(pointer.y()));
    m_size->setText(InLanguage(u"横:%1 x 縦:%2", u"W:%1 x H:%2").arg(page.size.width()).arg(page.size.height()));
    m_resolution->setText(u"%1 ppi"_s.arg(qRound(page.pxPerMeter * 0.0254)));
}

QList<CFOTENZAView *> CMainFrame::GetViews() const
{
    QList<CFOTENZAView *> views;
    for (const QMdiSubWindow *window : m_area->subWindowList(QMdiArea::CreationOrder))
        if (auto *view = qobject_cast<CFOTENZAView *>(window->widget()))
            views += view;
    return views;
}

CFOTENZAView *CMainFrame::GetActiveView() const
{
    const QMdiSubWindow *window = m_area->currentSubWindow();
    return window ? qobject_cast<CFOTENZAView *>(window->widget()) : nullptr;
}

bool CMainFrame::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Close) {
        auto *window = qobject_cast<QMdiSubWindow *>(watched);
        auto *view = window ? qobject_cast<CFOTENZAView *>(window->widget()) : nullptr;
        bool refuse = false;
        if (view)
            emit viewClosing(view, refuse);
        if (refuse) {
            event->ignore();
            return true;
        }
    }
    return QMainWindow::eventFilter(watched, event);
}

void CMainFrame::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    emit closing(refuse);
    event->setAccepted(!refuse);
}

void CMainFrame::dragEnterEvent(QDragEnterEvent *event)
{
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void CMainFrame::dropEvent(QDropEvent *event)
{
    QStringList paths;
    for (const QUrl &url : event->mimeData()->urls())
        if (url.isLocalFile())
            paths += url.toLocalFile();
    event->acceptProposedAction();
    emit filesDropped(paths);
}

} // namespace retouch
