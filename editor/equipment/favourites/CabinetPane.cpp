/*
 * Shows one cabinet file: a list of its albums, the pictures of the chosen album and some values
 * of the picture that is pointed at or selected. Open makes the reader, then FillAlbums and
 * FillItems bring albums and items into the widgets, while ShowInformation and MakeData read
 * single items again when needed. The id of an item travels as the data of its grid cell, and
 * m_files runs parallel to the rows. When the file changes on disk, a timer opens it again, and
 * album and selection stay as far as their ids are still there.
 */
#include "editor/equipment/favourites/CabinetPane.h"

#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/SameProduct.h"
#include "albumdb/Thumbnails.h"
#include "common/DialogParts.h"
#include "common/Labels.h"
#include "common/ThumbnailCtrl.h"
#include "editor/frames/ProductText.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"

#include <QFileInfo>
#include <QGridLayout>
#include <QMimeData>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {

constexpr int pictureSide = 300, cellSide = 80;
constexpr int settleMs = 200; // while another program writes
// Both the kind under which Open registers the maker of pictures and the beginning of the keys
// that keyOf builds.
const QString itemKind = u"item"_s;

struct Value
{
    const char16_t *label;
    QStringList names; // cabinets have one of them
};
const QString netPrice = u"税抜価格"_s;
// The order matters: the constructor and ShowInformation treat row 0 as the name and row 3 as the
// price. Of several names for one value, the first that has a content is shown.
const std::array<Value, 4> shownValues{{{u"品名", {u"品名"_s}},
                                        {u"品番", {u"品番"_s}},
                                        {u"メーカー名", {u"メーカー名"_s}},
                                        {u"価格", {u"税込価格"_s, u"価格"_s, netPrice}}}};

// Item 42 becomes "item:42"; the maker in Open takes the number from behind the colon.
QString keyOf(ItemId item)
{
    return itemKind + u':' + QString::number(qint64(item));
}

} // namespace

CabinetPane::CabinetPane(ItemSource source, QWidget *parent)
    : QWidget(parent), m_source(source), m_pictures(pictureSide), m_head(new QHBoxLayout), m_albums(new QComboBox),
      m_grid(new CThumbnailCtrl), m_information(new QWidget)
{
    m_albums->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    m_albums->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    m_head->setContentsMargins(Space::rows, Space::rows, Space::rows, Space::rows);
    m_head->setSpacing(Space::inside);
    m_head->addWidget(m_albums, 1);
    m_grid->setFrameShape(QFrame::NoFrame);
    m_grid->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_grid->SetCellSize({cellSide, cellSide});
    m_grid->SetSpread(true);
    m_grid->SetLoader(&m_pictures);

    QSizePolicy room = m_information->sizePolicy();
    room.setRetainSizeWhenHidden(true); // else pictures move away from the pointer that comes to them
    m_information->setSizePolicy(room);
    auto *values = new QGridLayout(m_information);
    values->setContentsMargins(Space::rows + Space::inside, Space::rows, Space::rows, Space::rows);
    values->setVerticalSpacing(Space::inside);
    values->setColumnStretch(1, 1);
    for (size_t i = 0; i < shownValues.size(); ++i) {
        QLabel *label = MakeSoft(new QLabel(QString::fromUtf16(shownValues[i].label)));
        m_values[i] = i == 0 ? new QLabel : new CutLabel;
        QFont font = m_values[i]->font();
        font.setBold(i == 0 || i == 3);
        m_values[i]->setFont(font);
        values->addWidget(label, int(i), 0, Qt::AlignTop);
        values->addWidget(m_values[i], int(i), 1);
    }
    // Two lines for a name, whatever it is: nothing moves away from the pointer that comes to a picture.
    m_values[0]->setWordWrap(true);
    m_values[0]->setAlignment(Qt::AlignTop);
    // The width is ignored, so that a long name does not ask for a wider pane.
    m_values[0]->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_values[0]->setFixedHeight(2 * QFontMetrics(m_values[0]->font()).lineSpacing());
    auto *line = new QFrame;
    line->setFixedHeight(1);
    line->setStyleSheet(u"background: palette(mid)"_s);

    InColumn(this, {m_head, {m_grid, 1}, line, m_information}, 0, QMargins());
    setMinimumWidth(222);

    // This signal comes only from a choice of the user, so filling the list by code does not run
    // it.
    connect(m_albums, &QComboBox::activated, this, [this] {
        // The entry for a new album is the one without data. The list goes back to the album that
        // is shown, and making one is left to whoever hears the signal.
        if (m_albums->currentData().isValid())
            return FillItems();
        m_albums->setCurrentIndex(m_albums->findData(qint64(m_shown)));
        emit newAlbumWanted();
    });
    const auto showSelected = [this] { ShowInformation(m_grid->GetSelectedIndex()); };
    // A row below 0 means that no picture is pointed at; the values of the selected one come back
    // then.
    connect(m_grid, &CThumbnailCtrl::itemHovered, this,
            [this, showSelected](int row) { row < 0 ? showSelected() : ShowInformation(row); });
    connect(m_grid, &CThumbnailCtrl::itemSelected, this, showSelected);
    m_grid->SetDragData([this](const QList<int> &) { return MakeData(GetSelectedItems()).release(); });
    connect(m_grid, &QAbstractItemView::activated, this, [this](const QModelIndex &index) {
        // The data lives only until the end of this statement, so whoever is connected must use it
        // at once.
        emit itemChosen(*MakeData({ItemId(m_grid->GetItem(index.row())->data.toLongLong())}));
    });
    // Each change of the file starts the time anew, so several writes in quick succession lead to
    // one opening.
    m_reload.setSingleShot(true);
    m_reload.setInterval(settleMs);
    connect(&m_reload, &QTimer::timeout, this, [this] { (void)Open(m_path); });
    // A program that saves may put another file in the place of this one.
    connect(&m_watcher, &QFileSystemWatcher::fileChanged, this, [this] { m_reload.start(); });
    ShowInformation(-1);
}

CabinetPane::~CabinetPane() = default;

Result<> CabinetPane::Open(const QString &cabinet)
{
    // The watcher lets go of a file that is removed or renamed, so its path is added again at each
    // opening. An empty list is not passed on, as Qt warns about it.
    if (!m_watcher.files().isEmpty())
        m_watcher.removePaths(m_watcher.files());
    if (cabinet != m_path) { // where the same ids mean others
        m_path = cabinet;
        m_grid->RemoveAllItems();
        m_albums->clear();
        m_shown = {};
    }
    const bool there = QFileInfo(cabinet).isFile();
    // Without a file the reader is null; the methods that fill the pane test for that and leave it
    // empty.
    m_cabinet = there ? std::make_shared<CabinetReader>(cabinet) : nullptr;
    if (there)
        m_watcher.addPath(cabinet);
    // The maker holds a share of the reader, which therefore lives on for a picture in the making
    // when another cabinet is opened.
    m_pictures.setMaker(itemKind, [reader = m_cabinet](const QString &key, int side) -> Result<QImage> {
        if (!reader)
            return ErrorCode::NoSuchFile;
        return PictureOfItem(*reader, ItemId(key.section(u':', 1).toLongLong()), side);
    });
    const Result<> read = FillAlbums();
    // Also after a failure, so that the grid does not go on showing what was there before; the
    // caller gets the error.
    FillItems();
    return read;
}

void CabinetPane::SetCaption(Caption caption)
{
    if (std::exchange(m_caption, caption) != caption)
        FillItems();
}

void CabinetPane::Reload()
{
    (void)FillAlbums(); // one that cannot be read was told when it was opened
    FillItems();
}

void CabinetPane::ShowAlbum(FolderId album)
{
    // An album that is not in the list gives index -1, and FillItems then leaves the grid empty.
    m_albums->setCurrentIndex(m_albums->findData(qint64(album)));
    FillItems();
}

void CabinetPane::ShowAlbumNamed(const QString &name)
{
    for (int i = 0; i < m_albums->count(); ++i)
        if (m_albums->itemText(i).trimmed() == name)
            return ShowAlbum(FolderId(m_albums->itemData(i).toLongLong()));
}

// The one that was shown stays; at first it is the first that holds something.
Result<> CabinetPane::FillAlbums()
{
    // Must be read before the list is cleared, which forgets it.
    const QVariant shown = m_albums->currentData();
    m_albums->clear();
    m_albums->setEnabled(m_cabinet != nullptr);
    if (!m_cabinet)
        return {};
    struct Album
    {
        AlbumRecord record;
        bool empty;
    };
    const auto albums = m_cabinet->Read([](CKdDatabase &db) {
        return Answer([&] {
            std::vector<Album> found;
            for (const AlbumRecord &album : Need(DB2_TreeFromDB(db))) {
                if (!album.relationAlbum)
                    found.push_back({album, Need(DB2_GetThumbOrderMax(db, album.vFolderID)) == 0});
            }
            return found;
        });
    });
    if (!albums)
        return albums.error();
    int first = -1;
    for (const Album &album : *albums) {
        const QString path = album.record.FolderName;
        // Backslashes in the path tell the depth: two of them give depth 1 and no indent, three
        // give depth 2 and two spaces.
        const int depth = int(path.count(u'\\')) - 1;
        m_albums->addItem(Icon(u"album"_s), QString(2 * std::max(depth - 1, 0), u' ') + LastAlbumName(path),
                          qint64(album.record.vFolderID));
        if (first < 0 && !album.empty)
            first = m_albums->count() - 1;
    }
    if (m_newAlbums) {
        m_albums->insertSeparator(m_albums->count());
        m_albums->addItem(Icon(u"add"_s), u"新しいアルバム..."_s);
    }
    // At the first filling nothing was shown, so the value is invalid. An album that is gone gives
    // -1, too; then the first one with items is taken, or entry 0 when all are empty.
    const int again = shown.isValid() ? m_albums->findData(shown) : -1;
    m_albums->setCurrentIndex(again >= 0 ? again : std::max(first, 0));
    return {};
}

void CabinetPane::FillItems()
{
    // Remembered by id, since rows may shift when the album is read again, and before the grid is
    // emptied.
    const ItemIds selected = GetSelectedItems();
    m_pictures.cancelWaiting();
    m_grid->RemoveAllItems();
    m_files.clear();
    if (std::exchange(m_shown, GetAlbum()) != m_shown)
        emit albumShown();
    if (!m_cabinet || m_albums->currentIndex() < 0)
        return;
    // A number is short and says which one it is; others have a name, or only their file.
    const auto items = m_cabinet->Read([album = GetAlbum(), caption = m_caption](CKdDatabase &db) {
        return Answer([&] {
            std::vector<Item> found;
            ItemIds ids;
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, album))) {
                found.push_back({item.itemID, item.Filename, DB2_getFilenameFromitemID(item)});
                ids.push_back(item.itemID);
            }
            QStringList names{u"品名"_s, u"品番"_s}; // the last one that an item has
            // For Caption::File no name is left, for Caption::Name only the first. Otherwise both
            // are gone through in this order, and the number overwrites the name where an item has
            // one.
            names = caption == Caption::File ? QStringList() : names.mid(0, caption == Caption::Name ? 1 : 2);
            for (const QString &name : names) {
                // A cabinet that does not know this name is no failure; the captions found so far
                // stay.
                if (!Need(DB2_Seekinfoitem(db, name)))
                    continue;
                const auto captions = Need(DB2_GetInfoItemConS(db, ids, name));
                for (Item &item : found)
                    if (const auto text = captions.find(item.id); text != captions.end() && !text->second.isEmpty())
                        item.caption = text->second;
            }
            return found;
        });
    });
    if (!items)
        return;
    for (const Item &item : *items) {
        // One entry for each row, in the same order; SelectProduct uses the index for both.
        m_files += GetFileName(item.file);
        const int row = m_grid->AddItem({.path = keyOf(item.id), .caption = item.caption, .data = qint64(item.id)});
        if (std::ranges::find(selected, item.id) != selected.end())
            m_grid->selectionModel()->select(m_grid->model()->index(row, 0), QItemSelectionModel::Select);
    }
    ShowInformation(m_grid->GetSelectedIndex());
}

ItemIds CabinetPane::GetSelectedItems() const
{
    ItemIds items;
    for (const int row : m_grid->GetSelectedIndexes())
        items.push_back(ItemId(m_grid->GetItem(row)->data.toLongLong()));
    return items;
}

// Selects the item with the same file name whose contents are most like the given ones. Without
// some likeness nothing is selected, and the first of equals wins.
void CabinetPane::SelectProduct(const QString &file, const std::vector<InfoContent> &contents)
{
    int row = -1;
    Likeness most = Likeness::None;
    for (int i = 0; i < m_files.size(); ++i) {
        if (m_files[i] != GetFileName(file))
            continue;
        // The reader needs no test here: without one, FillItems has left m_files empty and the
        // loop does not run.
        const auto there = m_cabinet->Read([item = ItemId(m_grid->GetItem(i)->data.toLongLong())](CKdDatabase &db) {
            return DB2_GetInfoItemConAll(db, item);
        });
        const Likeness likeness = Compare(MarksOf(contents), MarksOf(there.value_or({})));
        if (likeness > most) {
            row = i;
            most = likeness;
        }
    }
    // What is already the only selection is not selected again.
    if (row >= 0 && m_grid->GetSelectedIndexes() != QList<int>{row})
        m_grid->SelectItem(row);
}

void CabinetPane::ShowInformation(int row)
{
    const CThumbnailObj *shown = m_grid->GetItem(row);
    m_information->setVisible(shown);
    if (!shown || !m_cabinet)
        return;
    const auto contents = m_cabinet->Read(
        [item = ItemId(shown->data.toLongLong())](CKdDatabase &db) { return DB2_GetInfoItemConAll(db, item); });
    for (size_t i = 0; i < shownValues.size(); ++i) {
        QString value, before;
        // The names are the outer loop, so their order decides and not that of the contents: where
        // a cabinet has prices with and without tax, the one with tax is shown. Only the net price
        // gets a mark before it.
        for (const QString &name : shownValues[i].names) {
            for (const InfoContent &content : contents.value_or({})) {
                if (value.isEmpty() && content.InfoName == name) {
                    value = content.Contents;
                    before = name == netPrice ? u"(税抜)"_s : QString();
                }
            }
        }
        m_values[i]->setText(i == 3 ? before + FormatPrice(value) : value);
    }
}

std::unique_ptr<QMimeData> CabinetPane::MakeData(const ItemIds &items) const
{
    auto data = std::make_unique<QMimeData>();
    QString records;
    QList<QUrl> files;
    for (const ItemId item : items) {
        // An item that cannot be read is left out, and the others still go along.
        const Result<QString> record = m_cabinet->Read(
            [&](CKdDatabase &db) { return BuildRelatedItemText(db, m_path, item, m_source); });
        if (!record)
            continue;
        records += *record;
        const QString file = CDropInfo(*record).GetFile();
        // A missing file loses only its URL; the record of the item stays in the text.
        if (QFileInfo::exists(file))
            files += QUrl::fromLocalFile(file);
    }
    SetDropText(*data, records);
    data->setUrls(files);
    return data;
}
