/*
 * Docks two panes of product pictures beside the page and moves products between them and the
 * page. The favourites bar opens the cabinet of its folder when it is shown with none open, or
 * when the folder changes; the album bar shows a cabinet that the user picks. Additions and
 * removals go through Favourites, and their result is either reported or followed by a reload, so
 * the grid shows what was stored. AddProductBars ties both bars to their commands and, at each
 * refresh of the registry, passes on settings and seeks the selected product. The view is fetched
 * anew at each use, since it can be null.
 */
#include "editor/equipment/favourites/KT4Bar.h"

#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "common/commands/CommandRegistry.h"
#include "editor/commands/Cmd.h"
#include "editor/document/MultiDoc.h"
#include "editor/document/ProgramSettings.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/equipment/favourites/CabinetPane.h"
#include "editor/equipment/favourites/Favourites.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/view/CommandBinder.h"
#include "platform/DropInfo.h"
#include "platform/DroppedFiles.h"
#include "platform/Folders.h"

#include <QApplication>
#include <QDropEvent>
#include <QFileInfo>
#include <QInputDialog>
#include <QMimeData>
#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace {

void putOnPage(CDrawView *view, const QMimeData &data)
{
    // Without a page in front the chosen item is dropped silently.
    if (view)
        view->PutOnPage(data);
}

template <class Bar>
void addButton(CabinetPane &pane, const QString &icon, const QString &hint, Bar *bar, void (Bar::*clicked)())
{
    QToolButton *button = MakeToolButton(icon, hint);
    pane.Head().addWidget(button);
    QObject::connect(button, &QToolButton::clicked, bar, clicked);
}

// After each change that a bar makes in its cabinet.
void tell(CabinetPane &pane, const Result<> &done)
{
    // ShowFailure returns true when there was a failure to tell; the grid then keeps its present
    // rows.
    if (!ShowFailure(&pane, done))
        pane.Reload();
}

void showAdded(CabinetPane &pane, const Result<> &done)
{
    // The reload has to come first: only then does the count include the new items. With 7 items
    // before and 1 added, row 7 is selected.
    tell(pane, done);
    if (done)
        pane.Grid().SelectItem(pane.Grid().GetCount() - 1); // new ones stand at the end
}

void addReplacing(CabinetPane &pane, const ActiveView &view)
{
    // The view is fetched when the action runs, not when it is made, so it acts on the page then
    // in front. With several items selected, the first one is used.
    auto *replace = new QAction(Icon(u"replace"_s), u"選択中の画像と差し替え(&R)"_s, &pane.Grid());
    QObject::connect(replace, &QAction::triggered, &pane, [&pane, view] {
        if (const ItemIds items = pane.GetSelectedItems(); view() && !items.empty())
            view()->ReplaceFromDropText(DropTextOf(*pane.MakeData({items.front()})));
    });
    pane.Grid().addAction(replace);
    // With this policy the grid's own actions form its context menu, so an action added to the
    // grid later joins the menu as well.
    pane.Grid().setContextMenuPolicy(Qt::ActionsContextMenu);
}

} // namespace

// The base class takes the new pane as its widget, so it can be fetched back for m_pane once the
// base is built. m_album is a reference into the caller's settings and must not outlive them.
CKT4Bar::CKT4Bar(QMainWindow &window, ActiveView view, QString &album)
    : PanelDock(window, u"お気に入り"_s, u"Favourites"_s, new CabinetPane(ItemSource::Favourites)),
      m_view(std::move(view)), m_album(album), m_pane(static_cast<CabinetPane *>(widget()))
{
    m_pane->SetNewAlbums(true);
    CThumbnailCtrl &grid = m_pane->Grid();
    grid.SetEmptyText(u"ここに画像枠をドロップすると、お気に入りに追加されます。"_s);
    grid.SetDrops({[&grid](const QDropEvent &event) {
                       const QMimeData &data = *event.mimeData();
                       // A drag that began in this grid is refused, otherwise dropping a favourite
                       // back onto its own list would add it a second time.
                       const bool own = event.source() == &grid;
                       return !own && (HasDropText(data) || data.hasUrls()) ? Qt::CopyAction : Qt::IgnoreAction;
                   },
                   [this](const QDropEvent &event, int) { Take(event); }});
    addButton(*m_pane, u"favourites-add"_s, u"お気に入りに追加"_s, this, &CKT4Bar::AddSelection);
    connect(m_pane, &CabinetPane::itemChosen, this, [this](const QMimeData &data) { putOnPage(m_view(), data); });
    connect(m_pane, &CabinetPane::newAlbumWanted, this, &CKT4Bar::AddAlbum);
    // Writes through the reference, so the settings hold the name of the album shown last.
    connect(m_pane, &CabinetPane::albumShown, this, [this] { m_album = m_pane->GetAlbumName(); });

    addReplacing(*m_pane, m_view);
    auto *remove = new QAction(Icon(u"delete"_s), u"お気に入りから削除(&D)"_s, &grid);
    remove->setShortcut(QKeySequence::Delete);
    // Limits the Delete key to when the grid itself has the focus; with a wider context it would
    // compete with Delete on the page.
    remove->setShortcutContext(Qt::WidgetShortcut);
    connect(remove, &QAction::triggered, this, &CKT4Bar::RemoveSelected);
    // The grid's own wish to delete runs through the same action, so the question in
    // RemoveSelected is asked either way.
    connect(&grid, &CThumbnailCtrl::deletionWanted, remove, &QAction::trigger);
    grid.addAction(remove);
}

void CKT4Bar::SetFavoriteFolder(const QString &folder)
{
    // std::exchange stores the new folder and yields the old one. An unchanged folder costs
    // nothing, which matters because each registry refresh calls this. With no cabinet open yet,
    // the folder is just noted and showEvent opens it later.
    if (std::exchange(m_folder, folder) != folder && !m_pane->GetCabinet().isEmpty())
        OpenFavorites();
}

void CKT4Bar::OpenFavorites()
{
    Favourites favourites(m_folder);
    tell(*m_pane, favourites.Prepare());
    // A copy, because the albumShown handler overwrites m_album and opening the cabinet could
    // otherwise lose the name that is to be shown again.
    const QString album = m_album;
    ShowFailure(this, m_pane->Open(favourites.GetFile()));
    m_pane->ShowAlbumNamed(album);
}

void CKT4Bar::AddSelection()
{
    const CDrawView *view = m_view();
    if (!view || view->GetSelection().isEmpty()) {
        AppMessageBox(this, u"お気に入りに追加するオブジェクトを選択してください。"_s);
        return;
    }
    // The command works while the bar has never been shown, so the cabinet may still have to be
    // opened to have an album to add to.
    if (m_pane->GetCabinet().isEmpty())
        OpenFavorites();
    showAdded(*m_pane, Favourites(m_folder, m_limit).AddObjects(m_pane->GetAlbum(), view->GetSelection()));
}

void CKT4Bar::Take(const QDropEvent &event)
{
    const QMimeData &data = *event.mimeData();
    // A hand-over file is tried first; it goes into the board's plan and must not end up among the
    // favourites as well.
    if (TakePlan(FilesOf(data)))
        return;
    Favourites favourites(m_folder);
    // Drop text wins over files when the data carries both, as it holds product records rather
    // than bare pictures.
    showAdded(*m_pane, HasDropText(data) ? favourites.AddRecords(m_pane->GetAlbum(), DropTextOf(data))
                                         : favourites.AddFiles(m_pane->GetAlbum(), FilesOf(data)));
}

bool CKT4Bar::TakePlan(const QStringList &files)
{
    CDrawView *view = m_view();
    if (files.size() != 1 || !view)
        return false;
    // Read into a copy: a file that turns out to be no hand-over leaves the board's plan
    // untouched, and Take goes on to add it as an ordinary file.
    EQUIPPLANINFO plan = view->GetBoard().PlanInfo();
    if (!plan.ReadPartnerHandOver(files.first()))
        return false;
    Transaction change(*view);
    view->GetBoard().PlanInfo() = plan;
    view->GetDocument()->SetModifiedFlag();
    change.commit();
    return true;
}

void CKT4Bar::AddAlbum()
{
    // Cancelling gives an empty string, so it ends the same way as a name of blanks.
    const QString name = QInputDialog::getText(this, u"新しいアルバム"_s, u"アルバム名:"_s).trimmed();
    if (name.isEmpty())
        return;
    const Result<FolderId> album = Favourites(m_folder).AddAlbum(name);
    if (ShowFailure(this, album))
        return;
    // The pane must have read the cabinet again before it can show the album that was just made.
    m_pane->Reload();
    m_pane->ShowAlbum(*album);
}

void CKT4Bar::RemoveSelected()
{
    const ItemIds items = m_pane->GetSelectedItems();
    if (items.empty() ||
        !AskBeforeLoss(this, u"選択した項目をお気に入りから削除しますか？\n削除した項目は元に戻せません。"_s))
        return;
    CThumbnailCtrl &grid = m_pane->Grid();
    // Noted before the removal, as the reload fills the grid anew.
    const int row = grid.GetSelectedIndex();
    tell(*m_pane, Favourites(m_folder).Remove(items));
    // Of 5 items, removing row 1 selects row 1 again, the former row 2; removing row 4 gives
    // min(4, 3) = 3. An emptied grid gives -1, no selection.
    grid.SelectItem(std::min(row, grid.GetCount() - 1)); // the next one
}

void CKT4Bar::showEvent(QShowEvent *event)
{
    PanelDock::showEvent(event);
    // Page events reach this bar only through a filter on the application. It is installed while
    // the bar is shown and taken off in hideEvent, so a hidden bar does not look at every event.
    qApp->installEventFilter(this);
    if (m_pane->GetCabinet().isEmpty())
        OpenFavorites();
}

void CKT4Bar::hideEvent(QHideEvent *event)
{
    qApp->removeEventFilter(this);
    PanelDock::hideEvent(event);
}

// Objects are carried by a tool of their page. Let go over this bar, they are kept here and stay where they were.
bool CKT4Bar::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonRelease && event->type() != QEvent::MouseButtonPress)
        return false;
    CDrawView *view = m_view();
    // The application filter sees events of all widgets; those of the page arrive at its viewport.
    if (!view || watched != view->viewport())
        return false;
    QScrollBar *across = view->horizontalScrollBar(), *down = view->verticalScrollBar();
    if (event->type() == QEvent::MouseButtonPress) {
        // The press is the last moment before a drag can scroll the page, so the position is kept
        // here for the release.
        m_scrolled = {across->value(), down->value()};
        return false;
    }
    // Only a selection tool in the middle of its work counts as carrying objects; a release of any
    // other tool over the bar is left alone.
    if (view->Tools().CurrentId() != ToolId::Select || !view->IsToolHeld() || view->GetSelection().isEmpty())
        return false;
    // The event's own position is relative to the page's viewport, hence the way over global
    // coordinates.
    const QPoint at = m_pane->mapFromGlobal(static_cast<QMouseEvent *>(event)->globalPosition().toPoint());
    if (!m_pane->isVisible() || !m_pane->rect().contains(at))
        return false;
    // The tool is given up before the release reaches the page, so it does not finish the move
    // there.
    view->GiveUpTool();
    across->setValue(m_scrolled.x()); // it has followed the pointer
    down->setValue(m_scrolled.y());
    // Queued, so that adding, which may open a message box, starts after the release has been
    // delivered. The event is passed on in either case.
    QMetaObject::invokeMethod(this, &CKT4Bar::AddSelection, Qt::QueuedConnection);
    return false;
}

AlbumBar::AlbumBar(QMainWindow &window, ActiveView view, CEnviron &environment)
    : PanelDock(window, u"アルバム"_s, u"AlbumBar"_s, new CabinetPane(ItemSource::Album)), m_environment(environment),
      m_pane(static_cast<CabinetPane *>(widget()))
{
    m_pane->Grid().SetEmptyText(u"右上のボタンでキャビネットを選んでください。"_s);
    // From the first album on, an empty grid means an empty album and no longer a missing cabinet.
    connect(m_pane, &CabinetPane::albumShown, this,
            [this] { m_pane->Grid().SetEmptyText(u"このアルバムには画像がありません。"_s); });
    addReplacing(*m_pane, view);
    addButton(*m_pane, u"open"_s, u"キャビネットを開く"_s, this, &AlbumBar::Choose);
    // The move empties view, so addReplacing has to take its copy before this statement.
    connect(m_pane, &CabinetPane::itemChosen, this,
            [view = std::move(view)](const QMimeData &data) { putOnPage(view(), data); });
}

void AlbumBar::Choose()
{
    FileDialogRequest request;
    request.title = u"キャビネットを開く"_s;
    const QString fixed = m_environment.folders[FolderOf::Album].path;
    // Starts beside the cabinet opened last, else in the album folder of the settings if it
    // exists, else in the documents folder.
    request.folder = !m_environment.cabinet.isEmpty() ? QFileInfo(m_environment.cabinet).path()
                     : QFileInfo(fixed).isDir()       ? fixed
                                                      : Folders::documents();
    request.filters = u"キャビネット(*.mms)|*.mms||"_s;
    const QString path = PromptFileName(this, request);
    if (path.isEmpty())
        return;
    m_environment.cabinet = path;
    ShowFailure(this, m_pane->Open(path));
}

void AlbumBar::showEvent(QShowEvent *event)
{
    PanelDock::showEvent(event);
    // Differs when the settings name a cabinet that is not open here, as at the first showing
    // after a start. A failure is not reported, since the user asked for no cabinet just now.
    if (m_pane->GetCabinet() != m_environment.cabinet)
        (void)m_pane->Open(m_environment.cabinet); // it may have gone since
}

bool AlbumBar::HasAlbum() const
{
    return isVisible() && !m_pane->GetCabinet().isEmpty() && m_pane->GetAlbum() != FolderId{};
}

void AlbumBar::Register(const CDrawObjList &objects)
{
    // Relies on a cabinet and an album being open; the condition of the AddToAlbum command checks
    // this through HasAlbum.
    showAdded(*m_pane, Favourites::OfCabinet(m_pane->GetCabinet()).AddObjects(m_pane->GetAlbum(), objects));
}

void AddProductBars(QMainWindow &window, CommandRegistry &commands, const ActiveView &view, ProgramSettings &settings,
                    QDockWidget *beside)
{
    CEnviron &environment = settings.environment;
    auto *albums = new AlbumBar(window, view, environment);
    auto *favourites = new CKT4Bar(window, view, environment.favouriteAlbum);
    // Evaluated at each call, so a folder that vanishes or is set anew takes effect at the next
    // refresh.
    const auto folder = [&environment] {
        const QString &wanted = environment.folders[FolderOf::Favourites].path;
        return QFileInfo(wanted).isDir() ? wanted : Folders::user(u"お気に入り"_s);
    };
    for (const auto &[command, bar] :
         {std::pair<int, PanelDock *>{Cmd::Album, albums}, {Cmd::Favourites, favourites}}) {
        window.addDockWidget(Qt::RightDockWidgetArea, bar);
        window.tabifyDockWidget(beside, bar);
        bar->hide();
        // A bar that is in front is hidden; one that is hidden or lies behind another tab is
        // shown.
        commands.bind(
            command, [bar = bar] { bar->SetAllShown(!bar->IsInFront()); },
            [bar = bar] {
                return CommandState{true, bar->IsInFront()};
            });
        // A bar can also be closed or covered without its command, and the refresh keeps the
        // command's checked state true to it.
        QObject::connect(bar, &QDockWidget::visibilityChanged, &commands, &CommandRegistry::refresh);
    }
    // No cabinet is open at this point, so this stores the folder without reading anything.
    favourites->SetFavoriteFolder(folder());
    // The product that is selected on the page is shown where it came from.
    QObject::connect(
        &commands, &CommandRegistry::refreshed, favourites,
        [view, panes = std::array{&favourites->Pane(), &albums->Pane()}, last = std::array<QString, 3>()]() mutable {
            const CDrawObj *object = view() ? view()->GetSingleSelection() : nullptr;
            if (!IsImageFrame(object) || object->GetTagText().isEmpty()) {
                // Forgetting the last product lets the same one be sought again when it is
                // selected after a gap.
                last = {};
                return;
            }
            const ProductRow row = GetProductRow(static_cast<const CImageBalloon &>(*object));
            const std::array product{object->GetTagText(), row.partNumber, row.name};
            // Refreshes come often while the selection stays. Seeking just once per product leaves
            // the user free to browse elsewhere in the pane meanwhile.
            if (std::exchange(last, product) == product)
                return;
            for (CabinetPane *pane : panes)
                if (pane->isVisible())
                    pane->SelectProduct(product[0],
                                        {{u"品番"_s, InfoText, product[1]}, {u"品名"_s, InfoText, product[2]}});
        });
    QObject::connect(&commands, &CommandRegistry::refreshed, favourites, [favourites, folder, &settings] {
        favourites->SetFavoriteFolder(folder());
        // Zero stands for no limit, so a switched-off option passes 0 whatever number is stored
        // beside it.
        favourites->SetSaveLimitCapa(settings.options.favouritesLimited ? settings.options.favouritesLimit : 0);
        // A stored view outside the three known ones is brought into range: 7 becomes 2, -1
        // becomes 0.
        favourites->Pane().SetCaption(CabinetPane::Caption(std::clamp(settings.options.favouritesView, 0, 2)));
    });
    CommandBinder(commands, view)
        .Bind(
            Cmd::AddToFavourites, [favourites](CDrawView &) { favourites->AddSelection(); }, SomethingSelected);
    CommandBinder(commands, view)
        .Bind(
            Cmd::AddToAlbum, [albums](CDrawView &v) { albums->Register(v.GetSelection()); },
            [albums](CDrawView &v) {
                const CDrawObj *object = v.GetSingleSelection();
                return EnabledIf(object && !object->IsTemplatePlaceholder() && albums->HasAlbum(),
                                 u"アルバムを表示して、オブジェクトを1つ選択すると使えます。"_s);
            });
}
