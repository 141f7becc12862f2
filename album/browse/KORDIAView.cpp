/*
 * Shows the items of one album or the dustbin as a grid and turns mouse, keys and drops into
 * signals or a new order. Show, SetCaptionItem and changes in the cabinet lead to Load, which asks
 * a reader for the content and passes the answer to Take. Take fills the model, restores selection
 * and scroll position, and starts LookForFiles, which finds missing or changed files in the
 * background. m_place is what is wanted and m_loadedPlace what the rows belong to; the two differ
 * while a reading is under way, and answers for an old place are dropped.
 */
#include "album/browse/KORDIAView.h"

#include "album/cabinet/AlbumOptions.h"
#include "album/cabinet/DropRecords.h"
#include "album/cabinet/KORDIADoc.h"
#include "album/commands/CommandTable.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Thumbnails.h"
#include "common/Messages.h"
#include "platform/Each.h"

#include <QContextMenuEvent>
#include <QMimeData>
#include <QScrollBar>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int pictureSide = 300;
constexpr int reloadMs = 250; // while files stream in

// Gets copies of place and caption, so that reading needs nothing from the view, which may move on
// meanwhile.
Result<ItemsModel::Content> read(CKdDatabase &db, const ShownPlace &place, const QString &caption)
{
    return Answer([&] {
        ItemsModel::Content content;
        if (place.kind == ShownPlace::Nothing)
            return content;
        content.items = Need(place.kind == ShownPlace::Dustbin ? DB2_DustbinData(db) : DB2_GetRsobj(db, place.album));
        if (caption != fileNameCaption) {
            // If the cabinet does not have this information item, the captions stay empty and the
            // model shows file names.
            if (Need(DB2_Seekinfoitem(db, caption)))
                content.captions = Need(
                    DB2_GetInfoItemConS(db, Each<ItemIds>(content.items, &ItemRecord::itemID), caption));
        }
        return content;
    });
}

} // namespace

CKORDIAView::CKORDIAView(CKORDIADoc &cabinet, QWidget *parent)
    : CThumbnailCtrl(parent), m_cabinet(cabinet), m_items(new ItemsModel(this)), m_loader(pictureSide),
      m_caption(fileNameCaption)
{
    setModel(m_items);
    setFrameShape(QFrame::NoFrame);
    setSelectionMode(ExtendedSelection);
    setSelectionRectVisible(true);
    cabinet.Work().ServePictures(m_loader);
    SetLoader(&m_loader);
    SetSpread(true);
    ShowEmptyText();

    m_reload.setSingleShot(true);
    m_reload.setInterval(reloadMs);
    connect(&m_reload, &QTimer::timeout, this, &CKORDIAView::Load);
    connect(&cabinet, &CKORDIADoc::changed, this, [this](const CabinetChange &change) {
        for (const ItemId item : change.pictures)
            RenewPictureOf(item);
        // An album reloads when it is among the changed ones. Changed information reloads any
        // place, since captions may come from it, and a changed dustbin matters just while it is
        // shown.
        const bool own = m_place.kind == ShownPlace::Album &&
                         std::ranges::find(change.items, m_place.album) != change.items.end();
        if (own || change.information || (change.dustbin && m_place.kind == ShownPlace::Dustbin)) {
            if (change.made)
                LoadSoon();
            else
                Load();
        }
    });

    // Files that changed, came back or went while the user was elsewhere.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        // No new look starts while one is running, so that switching back and forth does not pile
        // up work on a slow drive.
        if (state == Qt::ApplicationActive && m_looks == 0)
            LookForFiles();
    });

    SetRearrangeable(
        true, [this](const QList<int> &, int) { return m_place.kind == ShownPlace::Album && !m_cabinet.IsReadOnly(); });
    connect(this, &CThumbnailCtrl::itemsMoved, this, &CKORDIAView::MoveTo);
    connect(this, &CThumbnailCtrl::itemHovered, this, [this](int row) {
        // exchange gives the former item, so moving within one cell emits nothing.
        if (const std::optional<ItemId> item = ItemAt(row); std::exchange(m_hot, item) != item)
            emit hotItemChanged();
    });
    SetDragData([this](const QList<int> &rows) -> QMimeData * {
        if (m_place.kind != ShownPlace::Album)
            return new QMimeData;
        auto items = Each<ItemIds>(rows, [this](const int row) { return GetItems()[size_t(row)].itemID; });
        return MakeItemData(m_cabinet, m_place.album, items, GetMissing()).release();
    });
    SetDrops({[this](const QDropEvent &event) {
                  if (m_place.kind != ShownPlace::Album || m_cabinet.IsReadOnly())
                      return Qt::IgnoreAction;
                  // Dragged items are moved unless Ctrl is held; files from outside are
                  // registered, which counts as copying.
                  if (ReadDragged(*event.mimeData()))
                      return event.modifiers() & Qt::ControlModifier ? Qt::CopyAction : Qt::MoveAction;
                  return HasFilesToRegister(*event.mimeData()) ? Qt::CopyAction : Qt::IgnoreAction;
              },
              [this](const QDropEvent &event, int before) {
                  if (ReadDragged(*event.mimeData()))
                      emit itemsDropped(*event.mimeData(), event.modifiers() & Qt::ControlModifier, ItemAt(before));
                  else
                      emit filesDropped(*event.mimeData(), m_place.album, ItemAt(before));
              }});
}

void CKORDIAView::ShowEmptyText()
{
    // Read-only is asked before the album case, because that text invites a drop which would be
    // refused.
    SetEmptyText(m_place.kind == ShownPlace::Dustbin ? u"ゴミ箱は空です。"_s
                 : m_cabinet.IsReadOnly()            ? u"このアルバムにはファイルがありません。"_s
                 : m_place.kind == ShownPlace::Album ? u"ここにファイルやフォルダをドロップすると登録されます。"_s
                                                     : QString());
}

void CKORDIAView::Show(const ShownPlace &place)
{
    if (place == m_place)
        return;
    // Set before Load, which takes a copy of it. A reading already under way finds the difference
    // when it returns and reads again.
    m_place = place;
    m_wanted.clear(); // what has gone is not to be selected where it turns up
    m_loader.cancelWaiting();
    Load();
}

void CKORDIAView::SetCaptionItem(const QString &infoName)
{
    if (std::exchange(m_caption, infoName) != infoName)
        Load();
}

void CKORDIAView::SetThumbnailSize(int size)
{
    SetCellSize({size, size});
    m_items->SetTextSide(size);
}

void CKORDIAView::RenewPictureOf(ItemId item)
{
    // A picture may be stored under two keys, one without a side and one with the cell size for
    // text files, so both are renewed.
    RenewPicture(WorkCabinet::PictureKey(item));
    RenewPicture(WorkCabinet::PictureKey(item, GetCellSize().width()));
}

void CKORDIAView::LoadSoon()
{
    // A running timer is not started again: during a steady stream of changes the view still
    // reloads about every 250 ms, rather than waiting for a pause.
    if (!m_reload.isActive())
        m_reload.start();
}

// One reading at a time; what changes meanwhile is read afterwards.
void CKORDIAView::Load()
{
    // A second call just leaves a note in m_again, so one reading is under way at a time.
    if (std::exchange(m_loading, true)) {
        m_again = true;
        return;
    }
    const std::shared_ptr<CabinetReader> reader = m_cabinet.Work().Reader();
    reader->Ask(
        this, [place = m_place, caption = m_caption](CKdDatabase &db) { return read(db, place, caption); },
        [this, place = m_place](Result<ItemsModel::Content> content) {
            m_loading = false;
            const bool again = std::exchange(m_again, false);
            // The content belongs to a place no longer wanted and is dropped. The new reading also
            // covers whatever m_again stood for.
            if (place != m_place) {
                Load();
                return;
            }
            if (content)
                Take(*std::move(content), place);
            else
                ShowError(this, content.error());
            // The answer may predate the change noted in m_again, so it is shown now and read once
            // more. With no further reading due, nothing will bring the items still wanted, and
            // they are forgotten.
            if (again)
                LoadSoon();
            else if (!m_reload.isActive())
                m_wanted.clear();
        });
}

void CKORDIAView::Take(ItemsModel::Content content, const ShownPlace &place)
{
    const bool another = place != m_loadedPlace;
    const ItemIds selected = another ? ItemIds() : GetSelectedItemIDs();
    // Selection and scroll position are taken before SetContent, which may remove rows and shift
    // both.
    const int scrolled = verticalScrollBar()->value();
    m_loadedPlace = place;
    m_items->SetContent(std::move(content));
    ShowEmptyText();
    // Emptied first, because SelectItems fills m_wanted again if some of the items are not there
    // yet.
    const ItemIds wanted = std::exchange(m_wanted, {});
    if (!wanted.empty())
        SelectItems(wanted);
    else if (GetSelectedItemIDs() != selected)
        SelectItems(selected);
    if (wanted.empty()) {
        // The scroll bar's range follows the layout, so without this an old position beyond the
        // former range would be cut off. Wanted items have scrolled the view themselves.
        doItemsLayout();
        verticalScrollBar()->setValue(another ? 0 : scrolled);
    }
    LookForFiles();
    emit loaded();
}

// Drives may be slow or gone, so nobody waits for this.
void CKORDIAView::LookForFiles()
{
    std::vector<std::pair<ItemId, QString>> files;
    // Paths are gathered here, so that the background work gets plain copies and touches neither
    // model nor database.
    for (const ItemRecord &item : GetItems()) {
        if (item.itemType == FileItem)
            files.emplace_back(item.itemID, DB2_getFilenameFromitemID(item));
    }
    ++m_looks;
    using Times = std::vector<std::pair<ItemId, QDateTime>>; // null: the file is missing
    auto *watcher = new QFutureWatcher<Times>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, place = m_loadedPlace] {
        watcher->deleteLater();
        --m_looks;
        // The answer is for rows no longer shown.
        if (place != m_loadedPlace)
            return;
        std::set<ItemId> missing;
        for (const auto &[item, time] : watcher->result()) {
            // The first look just records a time. Later a different time renews the picture, which
            // includes a file that was missing at first and has appeared. A file that goes missing
            // keeps its recorded time, so if it returns unchanged its picture stays.
            const auto [known, first] = m_fileTimes.try_emplace(item, time);
            if (time.isNull())
                missing.insert(item);
            else if (!first && std::exchange(known->second, time) != time)
                RenewPictureOf(item);
        }
        if (missing != GetMissing()) {
            m_items->SetMissing(std::move(missing));
            emit missingChanged();
        }
    });
    // The future is set after the connection, so that a quick finish is not missed.
    watcher->setFuture(QtConcurrent::run([files = std::move(files)] {
        Times times;
        // For a file that is not there lastModified is null, which is how the loop above knows it.
        for (const auto &[item, path] : files)
            times.emplace_back(item, QFileInfo(path).lastModified());
        return times;
    }));
}

ItemIds CKORDIAView::GetSelectedItemIDs() const
{
    return Each<ItemIds>(GetSelectedIndexes(), [this](const int row) { return GetItems()[size_t(row)].itemID; });
}

ItemIds CKORDIAView::GetAllItemIDs() const
{
    return Each<ItemIds>(GetItems(), &ItemRecord::itemID);
}

std::optional<ItemId> CKORDIAView::ItemAt(int row) const
{
    if (row < 0 || row >= int(GetItems().size()))
        return {};
    return GetItems()[size_t(row)].itemID;
}

void CKORDIAView::SelectItems(const ItemIds &items)
{
    const std::set<ItemId> wanted(items.begin(), items.end());
    QItemSelection selection;
    int first = -1;
    size_t found = 0;
    for (int row = 0; row < m_items->rowCount(); ++row) {
        const ItemId item = GetItems()[size_t(row)].itemID;
        if (!wanted.contains(item))
            continue;
        // Rows 3, 4, 5 and 9 become the two ranges 3 to 5 and 9.
        if (!selection.isEmpty() && selection.last().bottom() == row - 1) // few ranges: each costs as much as an item
            selection.last() = QItemSelectionRange(selection.last().topLeft(), m_items->index(row));
        else
            selection.select(m_items->index(row), m_items->index(row));
        ++found;
        // The first item of the list becomes current if it is found, wherever it stands; otherwise
        // the topmost found row does.
        if (first < 0 || item == items.front())
            first = row;
    }
    // Items not read yet are kept, and Take tries the whole list again after the next reading. The
    // set leaves out duplicates, so they do not count as not found.
    if (found < wanted.size())
        m_wanted = items;
    // With none found the present selection stays; an empty list goes on and clears it.
    if (found == 0 && !items.empty())
        return;
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    if (first >= 0) {
        // NoUpdate leaves the selection just made as it is while the current row moves.
        selectionModel()->setCurrentIndex(m_items->index(first), QItemSelectionModel::NoUpdate);
        scrollTo(m_items->index(first));
    }
}

void CKORDIAView::SelectAll(bool select)
{
    if (select)
        selectAll();
    else
        clearSelection();
}

void CKORDIAView::InvertSelection()
{
    selectionModel()->select(QItemSelection(m_items->index(0), m_items->index(m_items->rowCount() - 1)),
                             QItemSelectionModel::Toggle);
}

// Also runs when SelectItems changes the selection, so listeners of selectionMade hear of restored
// selections as well.
void CKORDIAView::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected)
{
    CThumbnailCtrl::selectionChanged(selected, deselected);
    emit selectionMade();
}

void CKORDIAView::MoveTo(const QList<int> &rows, int before)
{
    auto moved = Each<ItemIds>(rows, [this](const int row) { return GetItems()[size_t(row)].itemID; });
    // Behind the last row there is no item to stand before, so the last one is named together with
    // atEnd: of 5 items, before = 5 gives row 4. In an empty list the row is -1, and nothing is
    // moved.
    const bool atEnd = before >= int(GetItems().size());
    const std::optional<ItemId> target = ItemAt(atEnd ? int(GetItems().size()) - 1 : before);
    if (!target)
        return;
    ShowFailure(this, DB2_OrderChange(m_cabinet.Db(), *target, atEnd, moved));
}

void CKORDIAView::mouseDoubleClickEvent(QMouseEvent *event)
{
    CThumbnailCtrl::mouseDoubleClickEvent(event);
    if (event->button() == Qt::LeftButton && m_place.kind == ShownPlace::Album &&
        HitTest(event->position().toPoint()) >= 0)
        emit enlargeWanted();
}

void CKORDIAView::keyPressEvent(QKeyEvent *event)
{
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Enter without a selection, or in the dustbin, goes on to the base class.
    if (enter && m_place.kind == ShownPlace::Album && GetSelectedCount() > 0)
        emit enlargeWanted();
    else if (event->key() == Qt::Key_F2)
        emit renameWanted();
    else
        CThumbnailCtrl::keyPressEvent(event);
}

void CKORDIAView::wheelEvent(QWheelEvent *event)
{
    if (event->modifiers() & Qt::ControlModifier)
        emit sizeWanted(GetCellSize().width() +
                        event->angleDelta().y() * AlbumOptions::sizeStep / QWheelEvent::DefaultDeltasPerStep);
    else
        CThumbnailCtrl::wheelEvent(event);
}

void CKORDIAView::contextMenuEvent(QContextMenuEvent *event)
{
    const int row = HitTest(event->pos());
    // A hit on a row that is not selected gets the menu of the ground.
    const bool selected = row >= 0 && selectionModel()->isSelected(m_items->index(row));
    const int menu = m_place.kind == ShownPlace::Dustbin ? (selected ? DustbinItemMenu : DustbinMenu)
                                                         : (selected ? AlbumItemMenu : AlbumGroundMenu);
    emit contextMenuWanted(menu, event->globalPos());
}

} // namespace album
