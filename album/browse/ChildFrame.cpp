/*
 * Joins the album tree, the item view and the information pane of one cabinet into a window and
 * keeps them in step. A choice in the tree goes through ShowPlace to the view, whose loaded signal
 * then brings the heading, the file count and the information up to date. CountFiles leaves its
 * result in m_status and m_hasItems, which GetStatusText and GetState hand out after stateChanged.
 * Arrange moves the information pane between the splitter and a tab beside the albums as the width
 * changes.
 */
#include "album/browse/ChildFrame.h"

#include "album/browse/KdInfoDialogBar.h"
#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/commands/Cmd.h"
#include "album/commands/EnableRules.h"
#include "albumdb/Albums.h"
#include "albumdb/Items.h"
#include "common/DialogParts.h"
#include "common/Labels.h"
#include "common/Look.h"

#include <QCloseEvent>
#include <QShortcut>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int headHeight = 36;
constexpr int roomForThree = 1200, leastAlbums = 180, leastInfo = 220;

} // namespace

CChildFrame::CChildFrame(std::unique_ptr<CKORDIADoc> cabinet, CommandRegistry &commands, const AlbumOptions &options)
    : m_cabinet(std::move(cabinet)), m_tree(new CKdAlbumTreeView(*m_cabinet)), m_view(new CKORDIAView(*m_cabinet)),
      m_info(new CKdInfoDialogBar(*m_cabinet)), m_panes(new QSplitter), m_path(new QLabel), m_tabs(new QTabBar),
      m_left(new QStackedWidget), m_infoWidth(options.infoWidth)
{
    m_albumPane = MakePane(
        MakeHead(u"アルバム"_s, {Cmd::NewAlbum, Cmd::DeleteAlbum, Cmd::RenameAlbum, 0, Cmd::CopyAlbum, Cmd::PasteAlbum},
                 commands),
        m_tree);
    m_infoPane = MakePane(MakeHead(u"情報"_s, {Cmd::EditInfo}, commands), m_info);
    m_infoPane->setMinimumWidth(leastInfo);
    m_left->addWidget(m_albumPane);

    auto *left = new QWidget;
    m_tabs->addTab(u"アルバム"_s);
    m_tabs->addTab(u"情報"_s);
    m_tabs->setExpanding(true);
    m_tabs->setDocumentMode(true);
    m_tabs->hide();
    InColumn(left, {m_tabs, m_left}, 0, QMargins());
    left->setMinimumWidth(leastAlbums);
    // Tab and stack indexes must agree: the album pane is 0, and Arrange adds the information pane
    // behind it as 1.
    connect(m_tabs, &QTabBar::currentChanged, m_left, &QStackedWidget::setCurrentIndex);

    m_path->setTextFormat(Qt::RichText);
    m_path->setContentsMargins(16, 0, 16, 0);
    m_path->setFixedHeight(headHeight);
    m_path->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_panes->addWidget(left);
    m_panes->addWidget(MakePane(m_path, m_view));
    m_panes->addWidget(m_infoPane);
    m_panes->setHandleWidth(1);
    m_panes->setChildrenCollapsible(false);
    // The comparison gives 1 for the middle pane and 0 for the others, so extra width goes to the
    // items.
    for (int i = 0; i < 3; ++i)
        m_panes->setStretchFactor(i, i == 1);
    m_panes->setSizes({options.albumWidth, 4000, options.infoWidth});
    InColumn(this, {m_panes}, 0, QMargins());

    m_view->SetCaptionItem(options.caption);
    m_view->SetThumbnailSize(options.thumbnailSize);
    connect(m_tree, &CKdAlbumTreeView::selectedChanged, this, &CChildFrame::ShowPlace);
    // The heading needs the number of loaded items, so it is written again here, after ShowPlace
    // wrote it for the new place.
    connect(m_view, &CKORDIAView::loaded, this, [this] {
        ShowHead();
        CountFiles();
        m_info->SetSelected(m_view->GetSelectedItemIDs());
    });
    connect(m_view, &CKORDIAView::selectionMade, this, [this] {
        if (m_tree->hasFocus() && m_view->GetSelectedCount() > 0)
            m_view->setFocus(); // as after registering: the next keys are for these files
        m_info->SetSelected(m_view->GetSelectedItemIDs());
        CountFiles();
    });
    connect(m_view, &CKORDIAView::missingChanged, this, [this] {
        m_info->SetMissing(m_view->GetMissing());
        CountFiles();
    });
    connect(m_view, &CKORDIAView::hotItemChanged, this, [this] { m_info->SetHot(m_view->GetHotItemID()); });
    connect(m_view, &CKORDIAView::contextMenuWanted, this, &CChildFrame::contextMenuWanted);
    connect(m_tree, &CKdAlbumTreeView::contextMenuWanted, this, &CChildFrame::contextMenuWanted);
    connect(m_cabinet.get(), &CKORDIADoc::titleChanged, this, &CChildFrame::stateChanged);
    connect(m_cabinet.get(), &CKORDIADoc::changed, this, [this](const CabinetChange &change) {
        if (change.albums)
            ShowHead();
        // With made set, counting waits: where the change concerns the shown place, the view
        // reloads after a short delay and its loaded signal counts.
        if (!change.made)
            CountFiles();
    });
    for (const auto &[keys, by] : {std::pair{u"F6"_s, 1}, {u"Shift+F6"_s, -1}}) {
        auto *next = new QShortcut(QKeySequence(keys), this);
        // Works while the focus is inside this window, so that several open cabinets can each own
        // F6 without the keys becoming ambiguous.
        next->setContext(Qt::WidgetWithChildrenShortcut);
        next->setWhatsThis(u"次の区画へ移動"_s);
        connect(next, &QShortcut::activated, this, [this, by = by] { FocusNextPane(by); });
    }
    // The first place is shown by hand, since no selectedChanged has come through the connection
    // yet.
    ShowPlace();
    m_view->setFocus();
}

// Members are destroyed before QWidget deletes its children, so without the delete the panes would
// outlive m_cabinet. The information pane goes with m_panes in both arrangements, because m_left
// stands inside the splitter too.
CChildFrame::~CChildFrame()
{
    delete m_panes; // its parts know the cabinet
}

void CChildFrame::FocusNextPane(int by)
{
    QWidgetList panes{m_tree, m_view, m_info};
    // An information pane hidden behind its tab is not visible and is passed over.
    panes.removeIf([](const QWidget *pane) { return !pane->isVisible(); });
    const auto now = std::ranges::find_if(panes, [](const QWidget *pane) { return pane->hasFocus(); });
    const qsizetype index = now == panes.end() ? 0 : now - panes.begin();
    // Adding the size keeps the remainder from going negative: with three panes, going back from 0
    // gives (0 - 1 + 3) % 3 = 2. The check for an empty list also prevents a division by zero.
    if (!panes.isEmpty())
        panes[(index + by + panes.size()) % panes.size()]->setFocus(Qt::ShortcutFocusReason);
}

QWidget *CChildFrame::MakePane(QWidget *head, QWidget *content) const
{
    auto *pane = new QWidget;
    pane->setBackgroundRole(QPalette::Base);
    pane->setAutoFillBackground(true);
    InColumn(pane, {head, {content, 1}}, 0, QMargins());
    return pane;
}

QWidget *CChildFrame::MakeHead(const QString &title, std::initializer_list<int> commands, CommandRegistry &registry)
{
    auto *head = new QWidget;
    head->setFixedHeight(headHeight);
    auto *row = InRow(head, {MakeBold(new QLabel(title)), {}}, 0, QMargins(16, 0, Space::rows, 0));
    for (const int command : commands) {
        // 0 in the list is no command but a gap between groups of buttons.
        if (!command) {
            row->addSpacing(Space::rows);
            continue;
        }
        auto *button = new QToolButton;
        // The button takes text, icon and enabled state from the shared action and follows it when
        // it changes.
        button->setDefaultAction(registry.action(command));
        button->setAutoRaise(true);
        button->setIconSize({16, 16});
        row->addWidget(button);
    }
    return head;
}

void CChildFrame::ShowPlace()
{
    const CKdAlbumTreeView::Target selected = m_tree->GetSelected();
    using Node = CKdAlbumTreeView::Node;
    // The root falls into the last case together with ordinary albums, so its own items are shown.
    m_view->Show(selected.node == Node::Dustbin ? ShownPlace{ShownPlace::Dustbin}
                 : selected.node == Node::None  ? ShownPlace()
                                                : ShownPlace{ShownPlace::Album, selected.album});
    ShowHead();
    emit stateChanged();
}

void CChildFrame::ShowHead()
{
    QStringList names = m_tree->GetPathNames();
    if (names.isEmpty()) {
        m_path->clear();
        return;
    }
    // The label reads rich text, so a name with < or & would otherwise be taken as markup.
    for (QString &name : names)
        name = name.toHtmlEscaped();
    const QString last = names.takeLast(), soft = lookColours().softText.name();
    const QString count = m_view->IsLoaded() ? u"&nbsp;&nbsp;&nbsp;%1点"_s.arg(m_view->GetItems().size()) : QString();
    // The empty name at the end makes join close with a separator: A, B and C give "A › B › "
    // before the bold C. A single name leaves just the empty one, and so no separator.
    names += QString();
    // One arg call with all four texts fills the places in a single pass, so a %1 inside an
    // album's name stays as it is.
    m_path->setText(u"<span style='color:%1'>%2</span><b>%3</b><span style='color:%1'>%4</span>"_s.arg(
        soft, names.join(u" › "_s), last, count));
}

// The files of the album and all below it, or the selected ones.
void CChildFrame::CountFiles()
{
    const ShownPlace place = m_view->GetPlace();
    const ItemIds selected = m_view->GetSelectedItemIDs();
    if (place.kind == ShownPlace::Nothing || !m_cabinet->Db().IsOpen())
        return;
    const Result<SizeTotals> totals = Answer([&] {
        // The dustbin has no album of its own to ask about, so its totals are taken from the root.
        const FolderId album = place.kind == ShownPlace::Dustbin ? Need(RootAlbum(m_cabinet->Db())).vFolderID
                                                                 : place.album;
        return Need(DB2_GetAllFIleSize8(m_cabinet->Db(), album, selected));
    });
    m_status.clear();
    m_hasItems = false;
    if (totals) {
        const bool bin = place.kind == ShownPlace::Dustbin;
        // The totals include what lies in the dustbin: of 12 files with 3 in the dustbin, an album
        // shows 9 and the dustbin 3.
        const int count = bin ? totals->dustbinCount : totals->count - totals->dustbinCount;
        const quint64 bytes = bin ? totals->dustbinBytes : totals->bytes - totals->dustbinBytes;
        // Rows may be listed even where no file is counted, and they are items too.
        m_hasItems = count > 0 || !m_view->GetItems().empty();
        if (count > 0)
            m_status = (selected.empty() ? u"%1個のファイル（%2バイト）"_s : u"%1個のファイルを選択中（%2バイト）"_s)
                           .arg(count)
                           .arg(QLocale(QLocale::Japanese).toString(bytes));
        const std::set<ItemId> &missing = m_view->GetMissing();
        // With a selection, just the missing files among the selected are counted.
        const auto gone = selected.empty() ? qsizetype(missing.size())
                                           : std::ranges::count_if(
                                                 selected, [&missing](ItemId item) { return missing.contains(item); });
        if (gone)
            m_status += u"（%1個は見つかりません）"_s.arg(gone);
    }
    emit stateChanged();
}

void CChildFrame::GetState(AlbumState &state) const
{
    state.view = true;
    state.writable = !m_cabinet->IsReadOnly();
    // What is shown comes from the view, while the target below comes from the tree's GetTarget;
    // the two may name different albums.
    const ShownPlace &place = m_view->GetPlace();
    state.shown = place.kind == ShownPlace::Album     ? AlbumState::Shown::Album
                  : place.kind == ShownPlace::Dustbin ? AlbumState::Shown::Dustbin
                                                      : AlbumState::Shown::Nothing;
    state.hasItems = m_hasItems;
    state.dustbinFull = m_cabinet->HasDustbin();
    state.items = int(m_view->GetItems().size());
    state.selected = m_view->GetSelectedCount();
    switch (m_tree->GetTarget().node) {
    case CKdAlbumTreeView::Node::None:
        state.target = AlbumState::Node::None;
        break;
    case CKdAlbumTreeView::Node::Root:
        state.target = AlbumState::Node::Root;
        break;
    case CKdAlbumTreeView::Node::Album:
        state.target = AlbumState::Node::Album;
        break;
    case CKdAlbumTreeView::Node::Dustbin:
        state.target = AlbumState::Node::Dustbin;
        break;
    }
}

QString CChildFrame::GetCaption() const
{
    return m_cabinet->GetShownTitle() + (m_cabinet->IsReadOnly() ? u" [読み取り専用]"_s : QString()) +
           (m_cabinet->IsModified() ? u" *"_s : QString());
}

void CChildFrame::GetWidths(AlbumOptions &options) const
{
    const QList<int> sizes = m_panes->sizes();
    options.albumWidth = sizes.value(0);
    // While the pane stands in the tab the splitter has two parts, so the width kept by Arrange is
    // handed out and the option survives a narrow window.
    options.infoWidth = sizes.size() > 2 ? sizes[2] : m_infoWidth;
}

void CChildFrame::SetChoosing(bool on)
{
    m_tree->setEnabled(!on);
    m_view->setAcceptDrops(!on);
}

void CChildFrame::Arrange()
{
    const bool roomy = width() >= roomForThree;
    // The number of splitter parts is the record of the present arrangement: 3 means side by side,
    // 2 means tabs. Resizes that stay on the same side of the limit end here and leave the user's
    // widths alone.
    if (roomy == (m_panes->count() == 3))
        return;
    if (roomy) {
        m_panes->addWidget(m_infoPane);
        // The stack hides pages that are not current, so the pane may arrive hidden.
        m_infoPane->show();
        QList<int> sizes = m_panes->sizes();
        // The 2 is for two handles of width 1: at 1300 wide, with 250 for albums and 300 for
        // information, the items get 748.
        m_panes->setSizes({sizes[0], width() - sizes[0] - m_infoWidth - 2, m_infoWidth});
        m_panes->setStretchFactor(2, 0);
        m_tabs->setCurrentIndex(0);
    } else {
        // Read before the move, since the pane takes the width of the stack afterwards. addWidget
        // then takes it out of the splitter, whose count falls to 2.
        m_infoWidth = std::max(leastInfo, m_infoPane->width());
        m_left->addWidget(m_infoPane);
    }
    m_tabs->setVisible(!roomy);
}

void CChildFrame::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    Arrange();
}

void CChildFrame::closeEvent(QCloseEvent *event)
{
    bool refuse = false;
    // The answer comes back through the reference, so receivers must be connected directly; a
    // queued one would run after refuse has been read.
    emit closing(refuse);
    event->setAccepted(!refuse);
}

} // namespace album
