/*
 * Shows the albums of a cabinet as a tree and turns keys, menus and drops on it into signals. The
 * tree is a copy of what the database holds: RefreshTree throws the nodes away and builds them
 * anew, so that between events nodes are known by the id in their UserRole and not by pointer.
 * Creating and renaming write to the database, and the tree learns of it through the cabinet's
 * changed signal. While something is dragged over it, m_dropTarget is shared by the drag handlers,
 * the painting and the timer that opens a node.
 */
#include "album/browse/KdAlbumTreeView.h"

#include "album/cabinet/DropRecords.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/commands/CommandTable.h"
#include "albumdb/Albums.h"
#include "albumdb/Thumbnails.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/RowsModel.h"
#include "platform/CompareKey.h"
#include "platform/Paths.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QDrag>
#include <QHeaderView>
#include <QLineEdit>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QStyledItemDelegate>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int rowPixels = 26;
constexpr int longestName = 128;
// Stands in the same role as the album ids, so that idOf can be asked of every node.
constexpr qint64 dustbinId = -1;

qint64 idOf(const QTreeWidgetItem &item)
{
    return item.data(0, Qt::UserRole).toLongLong();
}

} // namespace

// Draws the text of the rows and edits their names. The ground of the selected row comes from
// drawRow, and whether a name is taken is decided by Rename.
class CKdAlbumTreeView::Delegate : public RowDelegate
{
public:
    explicit Delegate(CKdAlbumTreeView *tree) : RowDelegate(tree), m_tree(tree) {}

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        return {QStyledItemDelegate::sizeHint(option, index).width(), rowPixels};
    }
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        const bool selected = index == m_tree->currentIndex();
        option->state &= ~QStyle::State_Selected; // the row has its ground already
        // Bold are the selected row and the one without a parent, the cabinet's own.
        option->font.setBold(selected || !index.parent().isValid());
        if (!(option->state & QStyle::State_Enabled))
            return;
        // On a dark panel (lightness below 128) the selected name keeps the text colour; on a
        // light one it gets the accent.
        if (selected)
            option->palette.setColor(QPalette::Text,
                                     lookColours().panel.lightness() < 128 ? lookColours().text : lookColours().accent);
        if (!selected && index.data(Qt::UserRole).toLongLong() == dustbinId)
            option->palette.setColor(QPalette::Text, lookColours().softText);
    }
    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const override
    {
        auto *editor = new QLineEdit(parent);
        editor->setMaxLength(longestName);
        editor->setPalette(QApplication::palette()); // the tree's own hides what is selected
        return editor;
    }
    void FillEditor(QWidget *editor, const QModelIndex &index) const override
    {
        // Taken and emptied in one step: a name that was refused is offered again once, and the
        // next editor starts with the name of the node.
        const QString refused = std::exchange(m_tree->m_refusedName, {});
        static_cast<QLineEdit *>(editor)->setText(refused.isEmpty() ? index.data().toString() : refused);
    }
    // The model is not written here. Rename changes the database, and the new text comes with the
    // next RefreshTree.
    void setModelData(QWidget *editor, QAbstractItemModel *, const QModelIndex &index) const override
    {
        const QString name = static_cast<QLineEdit *>(editor)->text();
        QTreeWidgetItem &item = *m_tree->itemFromIndex(index);
        // The queued call carries the id and not the item, since a RefreshTree in between would
        // delete the item.
        if (const Result<> renamed = m_tree->Rename(item, name); !renamed)
            QMetaObject::invokeMethod( // once the editor has closed: it would take the keyboard from the message
                m_tree,
                [tree = m_tree, album = FolderId(idOf(item)), name, reason = renamed.error()] {
                    tree->TellAndRenameAgain(album, name, reason);
                },
                Qt::QueuedConnection);
    }

private:
    CKdAlbumTreeView *m_tree;
};

CKdAlbumTreeView::CKdAlbumTreeView(CKORDIADoc &cabinet, QWidget *parent) : QTreeWidget(parent), m_cabinet(cabinet)
{
    setFrameShape(NoFrame);
    setHeaderHidden(true);
    setItemDelegate(new Delegate(this));
    setIndentation(16);
    setIconSize({16, 16});
    setEditTriggers(EditKeyPressed);
    setDragEnabled(true);
    setAcceptDrops(true);
    constexpr int restMs = 700;
    m_open.setSingleShot(true);
    m_open.setInterval(restMs);
    // Started whenever the drop target changes. If the drag has left or dropped before the time is
    // up, m_dropTarget is null and nothing opens.
    connect(&m_open, &QTimer::timeout, this, [this] {
        if (m_dropTarget)
            m_dropTarget->setExpanded(true);
    });
    setExpandsOnDoubleClick(true);
    ShowLook();
    connect(this, &QTreeWidget::currentItemChanged, this, &CKdAlbumTreeView::selectedChanged);
    connect(&cabinet, &CKORDIADoc::changed, this, [this](const CabinetChange &change) {
        // RefreshTree sets the dustbin's icon as well, so one of the two is enough.
        if (change.albums)
            RefreshTree();
        else if (change.dustbin)
            ShowDustbin();
    });
    RefreshTree();
    // There is no root if the albums could not be read; FirstWithItems needs one.
    if (QTreeWidgetItem *root = topLevelItem(0)) {
        root->setExpanded(true);
        setCurrentItem(FirstWithItems());
    }
}

// Where there is something to see; else the first album.
QTreeWidgetItem *CKdAlbumTreeView::FirstWithItems() const
{
    // Each node costs a question to the database, so a large cabinet is searched only this far,
    // from the top downwards. A question that fails counts as an empty album.
    constexpr int mostAsked = 200;
    int asked = 0;
    for (QTreeWidgetItemIterator it(const_cast<CKdAlbumTreeView *>(this)); *it && asked < mostAsked; ++it, ++asked) {
        if (*it != m_dustbin && DB2_GetThumbOrderMax(m_cabinet.Db(), FolderId(idOf(**it))).value_or(0) > 0)
            return *it;
    }
    QTreeWidgetItem *root = topLevelItem(0);
    // The dustbin is the last child of the root. With a count of 1 there is only the dustbin, and
    // the root is taken; from 2 on, child 0 is an album.
    return root->childCount() > 1 ? root->child(0) : root;
}

void CKdAlbumTreeView::ShowLook()
{
    QPalette own = palette();
    own.setColor(QPalette::Highlight, Qt::transparent); // rows paint it themselves
    setPalette(own);
}

void CKdAlbumTreeView::changeEvent(QEvent *event)
{
    QTreeWidget::changeEvent(event);
    // Only a change of style is answered. ShowLook sets the palette, which brings a PaletteChange
    // here in turn.
    if (event->type() == QEvent::StyleChange)
        ShowLook();
}

// Nodes that stay keep their place in the tree's memory: whether they are open, and which one is selected.
void CKdAlbumTreeView::RefreshTree()
{
    // Read before anything is cleared: if it fails, the tree stays as it was.
    const Result<std::vector<AlbumRecord>> albums = DB2_TreeFromDB(m_cabinet.Db());
    if (ShowFailure(this, albums))
        return;
    const Target selected = GetSelected();
    // The ids from the selected node up to the root, gathered while the items still exist. With
    // album 7 below 3 below root 1 they are 7, 3, 1; if 7 is gone afterwards, 3 gets selected.
    std::vector<FolderId> upwards;
    for (const QTreeWidgetItem *item = currentItem(); item; item = item->parent())
        upwards.push_back(FolderId(idOf(*item)));
    std::map<qint64, QTreeWidgetItem *> old;
    for (QTreeWidgetItemIterator it(this); *it; ++it)
        old.emplace(idOf(**it), *it);
    std::set<qint64> expanded;
    for (const auto &[id, item] : old) {
        if (item->isExpanded())
            expanded.insert(id);
    }

    // Keeps clear() and setCurrentItem() from reporting selections that last only while the tree
    // is being built.
    const QSignalBlocker quiet(this);
    clear();
    // clear() has deleted these items. The timer, the painting and ShowDustbin test the pointers
    // for null.
    m_dustbin = m_dropTarget = nullptr;
    std::map<QString, QTreeWidgetItem *> byPath;
    // The first album taken becomes the root. After that a parent has to come before its children:
    // an album whose parent is not in byPath is left out. So what lies below a relation album goes
    // with it.
    for (const AlbumRecord &album : *albums) {
        const QString parentPath = ParentAlbumPath(album.FolderName);
        if (album.relationAlbum)
            continue;
        const auto parent = byPath.find(CompareKey(parentPath));
        if (topLevelItemCount() > 0 && parent == byPath.end())
            continue;
        auto *item = new QTreeWidgetItem({LastAlbumName(album.FolderName)});
        item->setData(0, Qt::UserRole, qint64(album.vFolderID));
        item->setIcon(0, Icon(topLevelItemCount() == 0 ? u"cabinet"_s : u"album"_s));
        byPath.emplace(CompareKey(album.FolderName), item);
        if (parent == byPath.end()) {
            addTopLevelItem(item);
        } else {
            // Only albums below the root can be renamed; the root and the dustbin do not get this
            // flag.
            item->setFlags(item->flags() | Qt::ItemIsEditable);
            int at = parent->second->childCount();
            // Walks back from the end to the place by name: for B among A and C, at goes from 2 to
            // 1. Equal names keep the order in which they were read.
            while (at > 0 && ComesBefore(item->text(0), parent->second->child(at - 1)->text(0)))
                --at;
            parent->second->insertChild(at, item);
        }
        // Only possible once the item is in the tree; before that it has no view to expand it.
        item->setExpanded(expanded.contains(qint64(album.vFolderID)));
    }
    if (QTreeWidgetItem *root = topLevelItem(0)) {
        // Added after all albums, and thus last below the root. FirstWithItems relies on that.
        m_dustbin = new QTreeWidgetItem(root, {u"ゴミ箱"_s});
        m_dustbin->setData(0, Qt::UserRole, dustbinId);
        ShowDustbin();
        // An album that went takes the selection to the one above it.
        QTreeWidgetItem *current = nullptr;
        for (auto album = upwards.begin(); !current && album != upwards.end(); ++album)
            current = Find(*album);
        setCurrentItem(current ? current : root);
    }
    const Target now = GetSelected();
    // Queued, because a signal emitted now would be lost to the blocker. Ids are compared, so
    // renaming the selected album reports nothing. During construction the call waits for the
    // event loop, and whoever connects before then still hears of the first selection.
    if (now.node != selected.node || now.album != selected.album)
        QMetaObject::invokeMethod(this, &CKdAlbumTreeView::selectedChanged, Qt::QueuedConnection);
}

void CKdAlbumTreeView::ShowDustbin()
{
    if (m_dustbin)
        m_dustbin->setIcon(0, Icon(m_cabinet.HasDustbin() ? u"dustbin-full"_s : u"dustbin"_s));
}

CKdAlbumTreeView::Target CKdAlbumTreeView::TargetOf(const QTreeWidgetItem *item) const
{
    if (!item)
        return {};
    if (item == m_dustbin)
        return {Node::Dustbin};
    // A node without a parent is the root. It carries an album id too, so that things can be
    // dropped on it.
    return {item->parent() ? Node::Album : Node::Root, FolderId(idOf(*item))};
}

CKdAlbumTreeView::Target CKdAlbumTreeView::GetSelected() const
{
    return TargetOf(currentItem());
}

QTreeWidgetItem *CKdAlbumTreeView::Find(FolderId album) const
{
    for (QTreeWidgetItemIterator it(const_cast<CKdAlbumTreeView *>(this)); *it; ++it) {
        if (idOf(**it) == qint64(album))
            return *it;
    }
    return nullptr;
}

void CKdAlbumTreeView::SelectAlbum(FolderId album)
{
    if (QTreeWidgetItem *item = Find(album))
        setCurrentItem(item);
}

void CKdAlbumTreeView::Unfold(FolderId album)
{
    if (QTreeWidgetItem *item = Find(album))
        item->setExpanded(true);
}

void CKdAlbumTreeView::SelectDustbin()
{
    if (m_dustbin)
        setCurrentItem(m_dustbin);
}

QStringList CKdAlbumTreeView::GetPathNames() const
{
    QStringList names;
    for (const QTreeWidgetItem *item = currentItem(); item; item = item->parent()) {
        // The root's name is added only when the root itself is selected: B below A gives A, B,
        // but the root alone gives its own name. Without a selection the list is empty.
        if (item->parent() || names.isEmpty())
            names.prepend(item->text(0));
    }
    return names;
}

void CKdAlbumTreeView::CreateChildAlbum(FolderId parent)
{
    CKdDatabase &db = m_cabinet.Db();
    const Result<FolderId> made = Change(db, [&] {
        const QString above = Need(DB2_GetFNameFromvFolderID(db, parent));
        QString path;
        // The empty path lets the first round pass unchecked; then the number rises until a path
        // is free. With 1 and 2 taken, the album gets 3. Paths end in a backslash, so the name can
        // simply be appended.
        for (int number = 1; path.isEmpty() || Need(DB2_CheckRegisterFolder(db, path)); ++number)
            path = above + u"新しいアルバム%1\\"_s.arg(number);
        if (path.size() > longestAlbumPath)
            throw CKdException{Error(ErrorCode::BadArgument, u"これ以上子アルバムを追加することができません。"_s)};
        return Need(DB2_DBRegisterFO(db, path));
    });
    if (ShowFailure(this, made))
        return;
    // Lets the tree take in the new album now; SelectAlbum and StartRename can only find a node
    // that is there.
    m_cabinet.Work().TellNow();
    SelectAlbum(*made);
    StartRename(*made);
}

void CKdAlbumTreeView::StartRename(FolderId album)
{
    QTreeWidgetItem *item = Find(album);
    // The album may have gone in the meantime, and the root keeps its name.
    if (!item || !item->parent() || m_cabinet.IsReadOnly())
        return;
    scrollToItem(item);
    editItem(item);
}

void CKdAlbumTreeView::TellAndRenameAgain(FolderId album, const QString &name, const Error &reason)
{
    ShowError(this, reason);
    setFocus();
    // Set before the editor opens, because FillEditor fetches it while opening.
    m_refusedName = name;
    StartRename(album);
}

// Tests what can be seen from the name and the tree first, then asks the database. The item must
// have a parent, which holds for every node that can be edited.
Result<> CKdAlbumTreeView::Rename(QTreeWidgetItem &item, const QString &name)
{
    const QString old = item.text(0);
    // Closing the editor without a change is no error and writes nothing.
    if (name == old)
        return {};
    if (name.isEmpty())
        return Error(25);
    if (!IsFileNameAllowed(name))
        return Error(24);
    const auto refused = [](const QString &text) { return Error(ErrorCode::BadArgument, text); };
    const QTreeWidgetItem *parent = item.parent();
    // Only directly below the root; deeper down the name is allowed.
    if (!parent->parent() && SameText(name, relationAlbumName))
        return refused(u"この階層に「関連付け」アルバムを作成することはできません。"_s);
    for (int i = 0; i < parent->childCount(); ++i) {
        // The item itself is passed over, so a name that SameText takes for the old one can still
        // be set. On the first level the dustbin is among the children, and its name is refused as
        // well.
        if (parent->child(i) != &item && SameText(parent->child(i)->text(0), name))
            return refused(u"同名アルバムが存在しています。\nアルバム名を変更してください。"_s);
    }
    const FolderId album = FolderId(idOf(item));
    CKdDatabase &db = m_cabinet.Db();
    return Change(db, [&] {
        const QString path = Need(DB2_GetFNameFromvFolderID(db, album));
        const QString target = ParentAlbumPath(path) + name + u'\\';
        // If SameText finds both names equal, the path found would be the album's own, so it is
        // not asked for.
        if (!SameText(name, old) && Need(DB2_CheckRegisterFolder(db, target))) // none that can be seen
            throw CKdException{refused(
                u"ゴミ箱に同名アルバムが存在しています。\n元に戻すか、ゴミ箱を空にするか、別の名前を付けてください。"_s)};
        // The longest path in the album grows by as much as its own path does. If the album's path
        // has 20 characters, the longest 60 and the new one 25, the result is 60 - 20 + 25 = 65.
        if (Need(DB2_GetFolderMax(db, album)).size() - path.size() + target.size() > longestAlbumPath)
            throw CKdException{refused(u"アルバムの最大フルパス名が長すぎます。\nアルバム名を変更してください。"_s)};
        Need(DB2_EditvFolderNameWithChild(db, album, target));
    });
}

// The event must be a key event. Shift, Ctrl or Alt with the key do not count, but the Delete of
// the number pad does.
static bool isDelete(const QEvent &event) // alone: systems know further keys for it, which are commands here
{
    const auto &key = static_cast<const QKeyEvent &>(event);
    return key.key() == Qt::Key_Delete && !(key.modifiers() & ~Qt::KeypadModifier);
}

// While the tree has the keyboard, this key is for albums, not for the files beside it.
bool CKdAlbumTreeView::event(QEvent *event)
{
    // An accepted override is sent on by Qt as an ordinary key press and sets off no shortcut;
    // keyPressEvent then gets it.
    if (event->type() == QEvent::ShortcutOverride && isDelete(*event)) {
        event->accept();
        return true;
    }
    return QTreeWidget::event(event);
}

void CKdAlbumTreeView::keyPressEvent(QKeyEvent *event)
{
    if (isDelete(*event))
        emit deleteWanted();
    else
        QTreeWidget::keyPressEvent(event);
}

void CKdAlbumTreeView::contextMenuEvent(QContextMenuEvent *event)
{
    const Target target = TargetOf(itemAt(event->pos())); // none beside the albums: the menu is for the selected one
    // GetTarget answers with this node only while the signal is being handled; afterwards
    // m_context is put back. A command from the menu therefore has to ask before the slot returns.
    const QScopedValueRollback<Target> context(m_context, target);
    emit contextMenuWanted(target.node == Node::Root      ? TreeRootMenu
                           : target.node == Node::Dustbin ? DustbinMenu
                                                          : TreeAlbumMenu,
                           event->globalPos());
}

void CKdAlbumTreeView::drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    // Painted before the base class draws, so that arrow and text lie on top of it.
    if (index == currentIndex()) {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(lookColours().softAccent);
        painter->drawRoundedRect(option.rect.adjusted(Space::rows, 0, -Space::rows, 0), 4, 4);
        painter->restore();
    }
    QTreeWidget::drawRow(painter, option, index);
}

void CKdAlbumTreeView::drawBranches(QPainter *painter, const QRect &rect, const QModelIndex &index) const
{
    if (!model()->hasChildren(index))
        return;
    QStyleOption option;
    option.initFrom(this);
    // The rect spans all levels of the row, and the arrow belongs in the last one. For an album
    // directly below the root it goes from 0 to 31, so with an indentation of 16 the arrow starts
    // at 31 - 16 + 1 = 16.
    option.rect = QRect(rect.right() - indentation() + 1, rect.top(), indentation(), rect.height());
    option.state = QStyle::State_Children | QStyle::State_Enabled;
    if (isExpanded(index))
        option.state |= QStyle::State_Open;
    style()->drawPrimitive(QStyle::PE_IndicatorBranch, &option, painter, this);
}

void CKdAlbumTreeView::paintEvent(QPaintEvent *event)
{
    QTreeWidget::paintEvent(event);
    if (!m_dropTarget)
        return;
    QPainter painter(viewport());
    painter.setPen(lookColours().accent);
    // drawRect paints one pixel further than the width and height it gets, hence the -1.
    painter.drawRect(visualItemRect(m_dropTarget).adjusted(0, 0, -1, -1));
}

// ---- Drag and drop

void CKdAlbumTreeView::startDrag(Qt::DropActions)
{
    // The root and the dustbin cannot be dragged.
    const Target dragged = GetSelected();
    if (dragged.node != Node::Album)
        return;
    auto *drag = new QDrag(this);
    drag->setMimeData(MakeAlbumData(m_cabinet, dragged.album).release());
    drag->setPixmap(currentItem()->icon(0).pixmap(24, 24));
    // What exec returns is not used: nothing is taken out of the tree here, even after a move. The
    // receiver of itemsDropped does the work, and the tree follows the database.
    drag->exec(Qt::CopyAction | Qt::MoveAction, Qt::MoveAction);
}

// Asked while moving and again on dropping, so that the pointer shows what will be done. Dragged
// items are moved, or copied with Ctrl; files from outside are only copied, and the dustbin does
// not take them.
Qt::DropAction CKdAlbumTreeView::ActionFor(const QDropEvent &event) const
{
    const Target target = TargetOf(itemAt(event.position().toPoint()));
    if (m_cabinet.IsReadOnly() || target.node == Node::None)
        return Qt::IgnoreAction;
    const std::optional<DraggedItems> dragged = ReadDragged(*event.mimeData());
    if (target.node == Node::Dustbin) // takes only what lies in this cabinet
        return dragged && dragged->cabinet == m_cabinet.GetFileName() ? Qt::MoveAction : Qt::IgnoreAction;
    if (dragged)
        return event.modifiers() & Qt::ControlModifier ? Qt::CopyAction : Qt::MoveAction;
    return HasFilesToRegister(*event.mimeData()) ? Qt::CopyAction : Qt::IgnoreAction;
}

void CKdAlbumTreeView::dragEnterEvent(QDragEnterEvent *event)
{
    // Asks only whether the data could be used at all; whether the node below the pointer takes
    // them is decided with each move.
    event->setAccepted(ReadDragged(*event->mimeData()) || HasFilesToRegister(*event->mimeData()));
    // The base class would do this in its own handler, which is not called. dropEvent sets the
    // state back itself, while dragLeaveEvent leaves that to the base class.
    setState(DraggingState);
}

void CKdAlbumTreeView::dragMoveEvent(QDragMoveEvent *event)
{
    QTreeWidget::dragMoveEvent(event); // scrolls at the edges
    // Comes after the base class, which accepts or ignores by its own rules; the last word has to
    // be the one from ActionFor.
    const Qt::DropAction action = ActionFor(*event);
    QTreeWidgetItem *target = action == Qt::IgnoreAction ? nullptr : itemAt(event->position().toPoint());
    // Moves over the same node do not start the timer again, otherwise a hand that is not quite
    // still would never open an album.
    if (std::exchange(m_dropTarget, target) != target)
        m_open.start();
    viewport()->update();
    event->setDropAction(action);
    event->setAccepted(action != Qt::IgnoreAction);
}

void CKdAlbumTreeView::dragLeaveEvent(QDragLeaveEvent *event)
{
    QTreeWidget::dragLeaveEvent(event);
    m_dropTarget = nullptr;
    viewport()->update();
}

void CKdAlbumTreeView::dropEvent(QDropEvent *event)
{
    const Qt::DropAction action = ActionFor(*event);
    // Holds the id and not the item: whoever receives the signals below may change albums and have
    // the tree rebuilt.
    const Target target = TargetOf(itemAt(event->position().toPoint()));
    m_dropTarget = nullptr;
    setState(NoState);
    viewport()->update();
    if (action == Qt::IgnoreAction)
        return event->ignore();
    event->setDropAction(action);
    event->accept();
    // Without dragged items the data are files, and the target is then the root or an album, as
    // ActionFor has turned the dustbin down.
    if (ReadDragged(*event->mimeData()))
        emit itemsDropped(*event->mimeData(), action == Qt::CopyAction, target);
    else
        emit filesDropped(*event->mimeData(), target.album);
}

} // namespace album
