/*
 * Edits the relations of one item: the left grid shows what is related to it in the chosen
 * category, the right grid what the chosen album offers. Buttons, double clicks, the Delete key
 * and drags between the grids end in the same few methods, which write to the database at once.
 * Tell then reports a failure and reads the left grid anew, so the grid follows the database and
 * not the other way round. The grids carry item ids in the data of their cells, and the lists
 * carry category and album ids in theirs.
 */
#include "album/dialogs/RelationDlg.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/cabinet/PictureFiller.h"
#include "album/cabinet/Registration.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "common/DialogParts.h"
#include "common/FileDialog.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "common/ThumbnailCtrl.h"
#include "platform/Each.h"

#include <QComboBox>
#include <QDropEvent>
#include <QListWidget>
#include <QShortcut>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int pictureSide = 108, categoryWidth = 180;

QToolButton *arrow(const QString &icon, const QString &tip)
{
    auto *button = new QToolButton;
    button->setIcon(Icon(icon));
    button->setToolTip(tip);
    return button;
}

} // namespace

// The lists and signals are set up in a fixed order: albums are filled before the signals are
// connected, categories after, and the offered items are filled by hand at the end.
CRelationDlg::CRelationDlg(CKORDIADoc &cabinet, ItemId item, QWidget *parent)
    : QDialog(parent), m_cabinet(cabinet), m_item(item), m_loader(pictureSide * 2), m_categories(new QListWidget),
      m_related(new CThumbnailCtrl), m_offered(new CThumbnailCtrl), m_albums(new QComboBox),
      m_add(arrow(u"arrow-left"_s, u"関連付ける"_s)), m_remove(arrow(u"arrow-right"_s, u"関連付けを解除"_s)),
      m_addFiles(MakeButton(u"ファイルから追加(&F)..."_s))
{
    CKdDatabase &db = cabinet.Db();
    const QString file = QFileInfo(DB2_getFilenameFromitemIDDbobj(db, item).value_or({})).fileName();
    // The title prefers the product name and falls back to the file name when the name is empty or
    // can't be read.
    const QString name = DB2_GetInfoItemCon(db, item, u"品名"_s).value_or({});
    setWindowTitle(u"関連付け - [%1]"_s.arg(name.isEmpty() ? file : name));
    cabinet.Work().ServePictures(m_loader);
    for (CThumbnailCtrl *grid : {m_related, m_offered}) {
        grid->SetLoader(&m_loader);
        grid->SetCellSize({pictureSide, pictureSide});
        grid->SetSpread(true);
        grid->setSelectionMode(QAbstractItemView::ExtendedSelection);
        grid->setMinimumSize(300, 360);
    }
    m_related->SetRearrangeable(true);
    m_related->SetEmptyText(u"右のファイルを選んで、左向きの矢印で関連付けます。"_s);
    m_offered->SetEmptyText(u"このアルバムにはファイルがありません。"_s);
    m_categories->setFixedWidth(categoryWidth);

    auto *columns = InRow(
        {InColumn({MakeLabel(u"カテゴリ(&C):"_s, m_categories), {m_categories, 1}}),
         {InColumn(
              {MakeLabel(u"関連付けたファイル(&R):"_s, m_related), {m_related, 1}, {m_addFiles, 0, Qt::AlignLeft}}),
          1},
         InColumn({{}, m_add, m_remove, {}}),
         {InColumn({InRow({MakeLabel(u"アルバム(&A):"_s, m_albums), {m_albums, 1}}), {m_offered, 1}}), 1}},
        Space::rows);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Close);
    buttons->button(QDialogButtonBox::Close)->setText(u"閉じる"_s);
    InColumn(this, {{columns, 1}, buttons});
    ResizeWithinScreen(*this, {960, 560});

    // The album that holds the item itself is chosen at first.
    const FolderId own = DB2_DBGetItem(db, item).value_or({}).vFolderID;
    for (const AlbumRecord &known : DB2_TreeFromDB(db).value_or({})) {
        // The depth comes from the backslashes in the full name: with two of them it is 1, which
        // indents the entry by three spaces.
        const auto depth = known.FolderName.count(u'\\') - 1;
        m_albums->addItem(QString(depth * 3, u' ') + LastAlbumName(known.FolderName), qint64(known.vFolderID));
        if (known.vFolderID == own)
            m_albums->setCurrentIndex(m_albums->count() - 1);
    }
    // Connected only now, because the first addItem to a combo box changes its current index and
    // would have started FillOffered in the middle of the loop.
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_categories, &QListWidget::currentRowChanged, this, &CRelationDlg::FillRelated);
    connect(m_albums, &QComboBox::currentIndexChanged, this, &CRelationDlg::FillOffered);
    connect(m_add, &QToolButton::clicked, this, &CRelationDlg::Add);
    connect(m_offered, &QAbstractItemView::doubleClicked, this, &CRelationDlg::Add);
    connect(m_remove, &QToolButton::clicked, this, &CRelationDlg::Remove);
    connect(m_addFiles, &QPushButton::clicked, this, &CRelationDlg::AddFiles);
    connect(m_related, &CThumbnailCtrl::itemsMoved, this, &CRelationDlg::Move);
    // The widget context keeps the Delete key to the left grid, so that pressing it elsewhere in
    // the dialog removes nothing.
    connect(new QShortcut(QKeySequence::Delete, m_related, nullptr, nullptr, Qt::WidgetShortcut), &QShortcut::activated,
            this, &CRelationDlg::Remove);
    TakeFrom(*m_offered, *m_related, &CRelationDlg::Add);
    TakeFrom(*m_related, *m_offered, &CRelationDlg::Remove);
    for (const CThumbnailCtrl *grid : {m_related, m_offered})
        connect(grid, &CThumbnailCtrl::itemSelected, this, &CRelationDlg::UpdateArrows);
    // Choosing a row in here fires currentRowChanged, which fills the left grid. The album signal
    // has been missed by now, so FillOffered needs its own call; it also sets the arrows when
    // there are no categories.
    FillCategories();
    FillOffered();
}

// What is dragged from one grid to the other does the same as the arrow between them.
void CRelationDlg::TakeFrom(const CThumbnailCtrl &source, CThumbnailCtrl &target, void (CRelationDlg::*take)())
{
    // Only drags that began in the source grid are accepted. The place of the drop is ignored:
    // take works on the selection of the source, just as the arrow does. The source is captured by
    // reference and must live as long as the target.
    target.SetDrops(
        {[&source](const QDropEvent &event) { return event.source() == &source ? Qt::CopyAction : Qt::IgnoreAction; },
         [this, take](const QDropEvent &, int) { (this->*take)(); }});
}

void CRelationDlg::UpdateArrows()
{
    // Adding needs a category as well as a selection, since a relation is stored under a category.
    m_add->setEnabled(Category() && !m_offered->GetSelectedIndexes().isEmpty());
    m_remove->setEnabled(!m_related->GetSelectedIndexes().isEmpty());
}

std::optional<CategoryId> CRelationDlg::Category() const
{
    // Without a current row there is no category, and the callers then do nothing or show an empty
    // grid.
    const QListWidgetItem *chosen = m_categories->currentItem();
    return chosen ? std::optional(CategoryId(chosen->data(Qt::UserRole).toLongLong())) : std::nullopt;
}

// The first one that holds something comes first to the user's eyes.
void CRelationDlg::FillCategories()
{
    // The item's own categories are read first, so that the loop can spot the row of the first
    // one. If it has none, or reading fails, row 0 is chosen.
    const std::vector<CategoryRecord> used = DB2_CatefromitemID(m_cabinet.Db(), m_item).value_or({});
    int first = 0;
    for (const CategoryRecord &category : DB2_GetAllCategory(m_cabinet.Db()).value_or({})) {
        // Giving the list as parent appends the entry, so its row is count() - 1 from here on.
        auto *entry = new QListWidgetItem(category.CateName, m_categories);
        entry->setData(Qt::UserRole, qint64(category.CateID));
        if (!used.empty() && category.CateID == used.front().CateID)
            first = m_categories->count() - 1;
    }
    m_categories->setCurrentRow(first);
}

// Shared by both grids. The names are fetched in one call for all items; where one is missing or
// empty, the file name is the caption. The id put into data is what Selected and Move read back,
// so a cell without it would point to a wrong item.
void CRelationDlg::Fill(CThumbnailCtrl &grid, const std::vector<ItemRecord> &items)
{
    const std::map<ItemId, QString> names =
        DB2_GetInfoItemConS(m_cabinet.Db(), Each<ItemIds>(items, &ItemRecord::itemID), u"品名"_s).value_or({});
    grid.RemoveAllItems();
    for (const ItemRecord &item : items) {
        const auto name = names.find(item.itemID);
        const bool named = name != names.end() && !name->second.isEmpty();
        grid.AddItem({.path = WorkCabinet::PictureKey(item.itemID),
                      .caption = named ? name->second : item.fileName(),
                      .data = qint64(item.itemID)});
    }
    // The old cells are gone and their selection with them, so the arrows are set again.
    UpdateArrows();
}

void CRelationDlg::FillRelated()
{
    const std::optional<CategoryId> category = Category();
    Fill(*m_related,
         category ? DB2_GetRsobjRel(m_cabinet.Db(), m_item, category).value_or({}) : std::vector<ItemRecord>());
}

void CRelationDlg::FillOffered()
{
    std::vector<ItemRecord> items =
        DB2_GetRsobj(m_cabinet.Db(), FolderId(m_albums->currentData().toLongLong())).value_or({});
    // The item is left out of its own album, so that it can't be related to itself.
    std::erase_if(items, [this](const ItemRecord &item) { return item.itemID == m_item; });
    Fill(*m_offered, items);
}

ItemIds CRelationDlg::Selected(const CThumbnailCtrl &grid) const
{
    return Each<ItemIds>(grid.GetSelectedIndexes(),
                         [&](const int index) { return ItemId(grid.GetItem(index)->data.toLongLong()); });
}

// Refills the left grid after failure as well as success. Move depends on this: the grid has
// already changed its order by then, and a failed change has to be undone on the screen.
bool CRelationDlg::Tell(const Result<> &done)
{
    ShowFailure(this, done);
    FillRelated();
    return bool(done);
}

void CRelationDlg::Add()
{
    // All selected items go through a single Change, so the grid is refilled once and not for each
    // item.
    if (const std::optional<CategoryId> category = Category())
        Tell(Change(m_cabinet.Db(), [&] {
            for (const ItemId item : Selected(*m_offered))
                Need(DB2_regRelation(m_cabinet.Db(), m_item, *category, item));
        }));
}

// Files that no album shows live in one of their own.
void CRelationDlg::AddFiles()
{
    // The category is read before the file dialog opens, and without one the dialog isn't opened
    // at all, because the test stands to the left of exec().
    const std::optional<CategoryId> category = Category();
    CFileDlg dialog(this, {.several = true, .title = u"ファイルから追加"_s, .filters = FileFilters() + u'|'});
    if (!category || dialog.exec() != QDialog::Accepted)
        return;
    CKdDatabase &db = m_cabinet.Db();
    // Filled inside the change but declared outside, because the pictures are asked for after it
    // has ended.
    ItemIds added;
    const bool done = Tell(Change(db, [&] {
        const FolderId album = Need(DB2_DBRegisterFO(db, Need(RootAlbum(db)).FolderName + u"関連付け"_s));
        // Answers the question about files already there with Skip, without asking the user.
        const auto asBefore = [](const QStringList &) { return SameFile::Skip; };
        const Registered done = Need(
            RegisterFiles(db, album, CollectFiles(AsProducts(dialog.GetPathNames())), {}, asBefore));
        // Two different lists: the pictures are made for done.items, while relations are made for
        // done.all. Swapping them would change which files get related.
        added = done.items;
        for (const ItemId item : done.all)
            Need(DB2_regRelation(db, m_item, *category, item));
    }));
    // Pictures are requested only when the whole change has succeeded; after a failure the new ids
    // must not be used.
    if (done)
        m_cabinet.Pictures().Add(added);
}

void CRelationDlg::Remove()
{
    // Takes away the relation within the chosen category only; the same item may still be related
    // under another one.
    if (const std::optional<CategoryId> category = Category())
        Tell(Change(m_cabinet.Db(), [&] {
            for (const ItemId item : Selected(*m_related))
                Need(DB2_DelFileRel(m_cabinet.Db(), m_item, *category, item));
        }));
}

// The grid has moved its own items already.
void CRelationDlg::Move(const QList<int> &, int)
{
    // Which items were moved, and where to, doesn't matter, as the complete order is read from the
    // grid. Fewer than two items have no order to store, and the check also guards front() below.
    const std::optional<CategoryId> category = Category();
    if (!category || m_related->GetCount() < 2)
        return;
    ItemIds order;
    for (int i = 0; i < m_related->GetCount(); ++i)
        order.push_back(ItemId(m_related->GetItem(i)->data.toLongLong()));
    // The order is passed as its first item and the rest: a grid showing 7, 3, 9 gives first = 7
    // and order = 3, 9.
    const ItemId first = order.front();
    order.erase(order.begin());
    Tell(DB2_RelationOrderChange(m_cabinet.Db(), m_item, *category, first, true, order));
}

} // namespace album
