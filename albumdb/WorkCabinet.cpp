/*
 * Keeps one cabinet open for writing and tells those who show it what changed. Temporary triggers
 * turn changed rows into notes; db hands them to note(), which gathers them until a queued
 * TellNow() sends them as one changed(). The maker that ServePictures() sets reads through the
 * CabinetReader, makes new pictures where the stored ones no longer serve and leaves them in the
 * shared Made, from which keepPictures() writes them into db. Open() has to come before
 * ServePictures() and SetDrawingSizes(), since it creates the reader and the Made that they use.
 */
#include "albumdb/WorkCabinet.h"

#include "albumdb/CabinetFile.h"
#include "albumdb/FileInfo.h"
#include "albumdb/Items.h"
#include "albumdb/Store.h"
#include "albumdb/Thumbnails.h"
#include "imaging/Picture.h"
#include "imaging/ThumbnailLoader.h"
#include "platform/Paths.h"

#include <QFileInfo>
#include <QTimer>

#include <atomic>
#include <cstdlib>

using namespace Qt::StringLiterals;

using namespace store;

namespace {

const QString itemKind = u"item"_s;
// The pause before keepPictures() tries again while a transaction is open.
constexpr int laterMs = 200;
constexpr qint64 sameTimeMs = 500; // file systems round

// Triggers of this connection only: no writing function can forget to tell. Tables whose rows belong to an item tell
// of its album. A row that is written as it stood is no change.
QByteArray triggers(CKdDatabase &db)
{
    struct Watched
    {
        const char *table;
        QByteArray note; // "@" stands for the row
    };
    // The id is 0 because TellNow() only raises a flag for these kinds.
    const auto fixed = [](Note note) { return "noted(" + QByteArray::number(note) + ", 0)"; };
    // A live row tells of its album, a row in the dustbin of the dustbin. The choice is made in
    // SQL, for each row anew.
    const QByteArray place = "noted(iif(@SelectFlag, " + QByteArray::number(DustbinNote) + ", " +
                             QByteArray::number(ItemNote) + "), @vFolderID)";
    // These rows have no album of their own, so it is looked up through the item. Only the @ of
    // place becomes Item. here; the one before itemID still waits for OLD or NEW. If the item is
    // gone already, the SELECT finds no row and nothing is noted.
    const QByteArray ofItem = QByteArray(place).replace("@", "Item.") + " FROM main.Item WHERE itemID = @itemID";
    const Watched watched[] = {
        {"VirtualFolder", fixed(AlbumNote)},
        {"Item", place},
        {"InfoContents", ofItem},
        {"Relation", ofItem},
        {"Thumbnail", "noted(" + QByteArray::number(PictureNote) + ", @itemID)"},
        {"InfoItem", fixed(InformationNote)},
        {"RelCateItem", fixed(InformationNote)},
        {"Man", fixed(InformationNote)},
    };
    QByteArray sql;
    for (const auto &[table, note] : watched) {
        const auto select = [&note](const char *row) { return " SELECT " + QByteArray(note).replace("@", row) + ";"; };
        // Lists all columns of the table, quoted, with the row's name before each: for OLD and the
        // columns a and b it gives OLD."a",OLD."b". The columns come from the opened file, so
        // extra ones are compared too.
        const auto columns = [&db, table = table](const QByteArray &row) {
            return *FirstValue<QByteArray>(
                db,
                "SELECT group_concat('" + row +
                    R"(."' || replace(name, '"', '""') || '"') FROM pragma_table_info(?, 'main'))",
                QByteArray(table));
        };
        // IS NOT counts two nulls as equal and a null that becomes a value as a change; with <>
        // the result would be null and the trigger would stay silent.
        const QByteArray on = QByteArray(" ON main.") + table + " ",
                         changed = "WHEN (" + columns("OLD") + ") IS NOT (" + columns("NEW") + ") ";
        const QByteArray name = QByteArray("CREATE TEMP TRIGGER tell") + table;
        sql += name + "New AFTER INSERT" + on + "BEGIN" + select("NEW.") + " END;";
        // Both rows are told: an item that moves from album 3 to album 5 notes 3 and 5, and one
        // that goes to the dustbin notes its album and the dustbin.
        sql += name + "Changed AFTER UPDATE" + on + changed + "BEGIN" + select("OLD.") + select("NEW.") + " END;";
        sql += name + "Gone AFTER DELETE" + on + "BEGIN" + select("OLD.") + " END;";
    }
    return sql;
}

// What a stranger's cabinet would do beside the commands.
void dropForeignTriggers(CKdDatabase &db)
{
    // The names are gathered before anything is dropped, since each drop alters the table that is
    // being read.
    QByteArray drop;
    CKdRecordset names(db, "SELECT name FROM main.sqlite_schema WHERE type = 'trigger'");
    while (names.MoveNext())
        drop += "DROP TRIGGER main.\"" + names.Get<QByteArray>(0).replace('"', "\"\"") + "\";";
    if (!drop.isEmpty())
        db.ExecuteScript(drop);
}

} // namespace

// Pictures that workers have made, on their way into the cabinet.
struct WorkCabinet::Made
{
    struct Picture
    {
        ItemId item;
        RegistFileInfo file;
    };
    // Atomic and outside the mutex: SetDrawingSizes() may write them while makers on other threads
    // read them.
    std::atomic<int> metafileDpi = ThumbnailSizes().metafileDpi, drawingDpi = ThumbnailSizes().drawingDpi;
    // Guards cabinet and pictures.
    std::mutex mutex;
    WorkCabinet *cabinet; // null once it is closed
    std::vector<Picture> pictures;

    // Only the picture that finds the list empty queues keepPictures(); those after it are taken
    // by the same call. The lock is held while queuing, so Leave() cannot come between the test of
    // cabinet and its use.
    void Add(ItemId item, const RegistFileInfo &file)
    {
        const std::lock_guard lock(mutex);
        if (!cabinet)
            return;
        pictures.push_back({item, file});
        if (pictures.size() == 1)
            QMetaObject::invokeMethod(
                cabinet, [cabinet = cabinet] { cabinet->keepPictures(); }, Qt::QueuedConnection);
    }
    // Leaves the list empty, so that the next Add() queues keepPictures() again.
    std::vector<Picture> Take()
    {
        const std::lock_guard lock(mutex);
        return std::exchange(pictures, {});
    }
    // Once this returns, no worker reaches the WorkCabinet any more. Makers still hold Made
    // through their shared pointer, and Add() drops what they bring.
    void Leave()
    {
        const std::lock_guard lock(mutex);
        cabinet = nullptr;
    }
};

WorkCabinet::WorkCabinet(QObject *parent) : QObject(parent) {}

WorkCabinet::~WorkCabinet()
{
    Close();
}

// Closes what was open, then prepares the new file step by step; the first error ends it with db
// closed. The listener, the reader and Made are set only after all steps have succeeded.
Result<> WorkCabinet::Open(const QString &path)
{
    Close();
    Result<> opened = DB2_DBOpenExclude(path, db);
    if (opened && !db.IsReadOnly())
        opened = db.ShareWithReaders();
    if (opened)
        opened = Answer([this] {
            // A file that is only read cannot lose its triggers, but they have no write to act on
            // either. The temporary ones belong to the connection, not to the file, so they are
            // created in both cases.
            if (!db.IsReadOnly())
                dropForeignTriggers(db);
            db.ExecuteScript(triggers(db));
        });
    if (!opened) {
        db.Close();
        return opened;
    }
    db.SetListener([this](const CKdDatabase::Notes &notes) { note(notes); });
    m_reader = std::make_shared<CabinetReader>(path);
    // Each opening gets its own Made. A maker from before still holds the old one, so its picture
    // cannot get into a new cabinet where the same id may mean another file.
    m_made = std::make_shared<Made>();
    m_made->cabinet = this;
    m_toldUnkept = false;
    return {};
}

void WorkCabinet::Close()
{
    if (m_made)
        m_made->Leave();
    if (m_reader)
        m_reader->Close(); // first: the last to close a database tidies up beside it, and only its owner can
    db.Close();
    // Notes not told yet are dropped; a TellNow() that is still queued finds nothing and returns.
    m_notes.clear();
}

// Item 12 gives item:12, and with a text side of 200 item:12/200. The maker in ServePictures()
// takes these keys apart, so both must change together.
QString WorkCabinet::PictureKey(ItemId item, int textSide)
{
    const QString key = itemKind + u':' + QString::number(qint64(item));
    return textSide ? key + u'/' + QString::number(textSide) : key;
}

// The sizes last until the next Open(), whose new Made starts from ThumbnailSizes() again.
void WorkCabinet::SetDrawingSizes(int metafileDpi, int drawingDpi)
{
    m_made->metafileDpi = metafileDpi;
    m_made->drawingDpi = drawingDpi;
}

void WorkCabinet::ServePictures(ThumbnailLoader &loader) const
{
    // Holds the reader and Made by shared pointer instead of this, because the loader may keep the
    // maker longer than the cabinet lives.
    loader.setMaker(itemKind, [reader = m_reader, made = m_made](const QString &key, int side) -> Result<QImage> {
        const QStringList parts = key.mid(itemKind.size() + 1).split(u'/');
        const ItemId id = ItemId(parts.front().toLongLong());
        ThumbnailRecord stored;
        const Result<ItemRecord> item = reader->Read([&](CKdDatabase &db) {
            return Answer([&] {
                stored = Need(DB2_DBSearchThumb(db, id)).value_or(ThumbnailRecord());
                return Need(DB2_DBGetItem(db, id));
            });
        });
        if (!item)
            return item.error();
        const QFileInfo file(DB2_getFilenameFromitemID(*item));
        // An album marker stands for no file, so it shows at most its stored picture.
        const bool there = item->itemType == FileItem && file.isFile();
        if (there && IsTextFileExt(file.fileName())) // quickly drawn, and sharp only in the size that is shown
            return ThumbnailLoader::ofPicture(file.filePath(), parts.size() > 1 ? parts[1].toInt() : side);
        // An item registered without a time counts as outdated. Times 400 ms apart are taken as
        // the same, 600 ms apart as different.
        const bool current = item->Stamp.isValid() && std::abs(item->Stamp.msecsTo(file.lastModified())) <= sameTimeMs;
        Result<QImage> picture = picture::decode(stored.ThumbBin);
        if (there && !(current && picture)) {
            Error reason;
            const Result<RegistFileInfo> info = FillRegistFileInfo(
                file.filePath(), {.metafileDpi = made->metafileDpi, .drawingDpi = made->drawingDpi}, &reason);
            // A result with a reason code is used and stored only when no stored picture could be
            // decoded.
            if (info && (!reason.code || !picture)) { // an old picture tells more than an icon
                made->Add(id, *info);
                picture = picture::decode(info->thumbnail.ThumbBin);
            }
        }
        return picture ? picture::fitted(*picture, side) : picture;
    });
}

void WorkCabinet::keepPictures()
{
    if (db.TransactionDepth() > 0) { // a command lets the window paint meanwhile
        // The pictures stay in the list until then, so no further Add() queues a second call.
        QTimer::singleShot(laterMs, this, &WorkCabinet::keepPictures);
        return;
    }
    const std::vector<Made::Picture> pictures = m_made->Take();
    // While this is set, note() leaves m_onlyMade as it is. It has to span the whole Change(), or
    // made pictures would be told as a user's change.
    m_keeping = true;
    const Result<> kept = Change(db, [&] {
        for (const Made::Picture &picture : pictures) {
            // The item may have been deleted or given another file since its picture was made;
            // then the picture is dropped.
            const std::optional<ItemRecord> item = Need(DB2_GetRsobjfromitemID(db, picture.item));
            if (item && item->key() == picture.file.key())
                Need(DB2_DBEditFI(db, picture.item, picture.file));
        }
    });
    m_keeping = false;
    // They are made again the next time. That each of them fails need not be told.
    if (!kept && !std::exchange(m_toldUnkept, true))
        emit picturesUnkept(kept.error());
}

// The first note queues TellNow() and later ones join it, so many commands lead to one signal.
void WorkCabinet::note(const CKdDatabase::Notes &notes)
{
    if (m_notes.empty())
        QMetaObject::invokeMethod(this, &WorkCabinet::TellNow, Qt::QueuedConnection);
    m_notes.insert(notes.begin(), notes.end());
    m_onlyMade = m_onlyMade && m_keeping;
}

void WorkCabinet::TellNow()
{
    if (m_notes.empty())
        return;
    CabinetChange change;
    // Both members are reset before changed() is sent, so a listener that writes to the cabinet
    // starts a new round of notes.
    change.made = std::exchange(m_onlyMade, true);
    for (const auto &[kind, id] : std::exchange(m_notes, {})) {
        switch (kind) {
        case AlbumNote:
            change.albums = true;
            break;
        case ItemNote:
            change.items.push_back(FolderId(id));
            break;
        case DustbinNote:
            change.dustbin = true;
            break;
        case PictureNote:
            change.pictures.push_back(ItemId(id));
            break;
        case InformationNote:
            change.information = true;
            break;
        case ShortenedNote:
            change.shortened.push_back(ItemId(id));
            break;
        }
    }
    emit changed(change);
}
