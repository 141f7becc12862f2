/*
 * Lets a cabinet be edited through a private work copy, while the user's own file changes only on
 * saving or through ChangeFile. Creating, searching, opening and recovering each end with an open
 * m_work, whose changes come back through Note and set the modified flag. A note beside the work
 * copy records path, title, stamp and time, from which a later start tells abandoned work from
 * leftovers. Large files are opened while still being copied, so whatever writes to the user's
 * file must first go through WaitForCopy. The lock on that file is given up just before the
 * library opens it and taken again afterwards.
 */
#include "album/cabinet/KORDIADoc.h"

#include "album/cabinet/FileChanges.h"
#include "album/cabinet/InfoBases.h"
#include "album/cabinet/PictureFiller.h"
#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Copy.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/Repair.h"
#include "albumdb/Thumbnails.h"
#include "albumdb/WorkBeside.h"
#include "common/ProgramTitle.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QGuiApplication>
#include <QSettings>
#include <QStorageInfo>
#include <QThread>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace album {

const QString damagedText = u"キャビネットの一部が壊れていたため、読み取れたデータだけを開きました。\n"
                            u"元のファイルはそのまま残ります。内容を確認し、別の名前で保存してください。"_s;

namespace {

const QString extension = u".mms"_s;
// 64 << 20 is 67,108,864 bytes. Files of this size or more are first tried with OpenBeforeCopied,
// smaller ones are copied whole at once.
constexpr qint64 largeFile = 64 << 20;

// What stands beside each work copy, under its path with this behind it. The note says which cabinet it belongs to. It
// is written when nothing is unsaved, so a copy that is newer holds changes.
const QString noteEnding = u".ini"_s, makingEnding = u".making"_s, renamingEnding = u".names"_s;

QString workFolder()
{
    // A folder that cannot be made or written to is no error: the work copies then go to the
    // temporary folder. FindLeftBehind asks here too, so it looks in the place that is usable at
    // that moment.
    const QString folder = Folders::user(u"BK"_s);
    return QDir().mkpath(folder) && QFileInfo(folder).isWritable() ? folder : Folders::temporary();
}

// Holds the place of a work copy until it is open: another program that starts meanwhile would take it for left behind.
struct NewWork
{
    QString path;
    std::unique_ptr<QLockFile> lock;
};

// Held while a work copy goes: another program that starts just then would offer it as left behind. Programs hold a
// place for moments only.
std::unique_ptr<QLockFile> holdPlace(const QString &workPath)
{
    // 50 tries with 10 ms between them wait about half a second at most. Only a lock in use is
    // worth waiting for; after another error, or when time is up, the result is null and the
    // caller goes on without the lock.
    constexpr int tries = 50, betweenMs = 10;
    for (int i = 0; i < tries; ++i) {
        auto lock = CKdDatabase::Lock(workPath + makingEnding);
        if (lock)
            return *std::move(lock);
        if (lock.error().engineCode != EngineInUse)
            break;
        QThread::msleep(betweenMs);
    }
    return {};
}

// Tries "name.mms", then "name_1.mms", "name_2.mms" and so on. A place in use by another program
// just leads to the next number, but any other lock error ends the search, since it would meet
// every further name as well. The caller must keep the returned NewWork until the work copy is
// open.
Result<NewWork> freeWorkPath(const QString &name)
{
    const QString start = workFolder() + u'/' + name;
    QString path = start + extension;
    for (int number = 1;; ++number) {
        if (!QFileInfo::exists(path)) {
            auto lock = CKdDatabase::Lock(path + makingEnding);
            if (!lock && lock.error().engineCode != EngineInUse)
                return lock.error();
            // Looked at again under the lock, because another program may have made the file
            // between the first look and the locking.
            if (lock && !QFileInfo::exists(path))
                return NewWork{path, *std::move(lock)};
        }
        path = start + u'_' + QString::number(number) + extension;
    }
}

// The note goes together with its copy. The cabinet must be closed before this, as the destructor
// does.
void removeWork(const QString &workPath)
{
    CKdDatabase::RemoveFile(workPath);
    QFile::remove(workPath + noteEnding);
}

bool isWritable(const QFileInfo &file)
{
    return (file.permissions() & (QFile::WriteOwner | QFile::WriteGroup | QFile::WriteOther)) && file.isWritable() &&
           QFileInfo(file.absolutePath()).isWritable();
}

// Cabinets grow to gigabytes, and lie on slow drives.
Result<> copyBeside(const QString &from, const QString &to, const Progress &progress)
{
    const Result<> copied = WorkBeside(progress, [from, to](const engine::Attendance &attendance) {
        // At least 1, so that an empty file causes no division by zero. Of 200 bytes, 50 done are
        // reported as 25 percent; the last step goes to finish() instead of being reported as 100.
        const qint64 size = std::max<qint64>(1, QFileInfo(from).size());
        return CopyFileOrFail(from, to, false, [&](qint64 done) {
            return done < size ? attendance(int(100 * done / size)) : attendance.finish();
        });
    });
    return !copied && copied.error().is(ErrorCode::DiskFull) ? DiskFullError(to) : copied;
}

// Size and time are enough to tell whether somebody else was there; to read all of it would take too long.
FileStamp stampOfLarge(const QFileInfo &file)
{
    return FileStamp::FromText(u"%1 %2 0"_s.arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch()));
}

// What was made for a disc has its files beside it, and names them from the disc's root: "/展示/椅子/a.jpg". They are
// found wherever the folder, or only what is in it, was carried, under whatever name. disc: the root of the one that it
// lies on.
Result<> findBeside(CKdDatabase &db, const QFileInfo &cabinet, const std::optional<QString> &disc)
{
    // For a cabinet in "D:/展示" the name is "/展示/". In "/展示/椅子/a.jpg" it is found at 0, and what
    // follows from its last slash, "/椅子/a.jpg", is put behind the folder.
    const QString folder = cabinet.absolutePath(), name = u'/' + QFileInfo(folder).fileName() + u'/';
    const bool bearsItsName = SameText(QFileInfo(folder).fileName(), cabinet.completeBaseName());
    std::map<QString, bool> isThere; // folders of the first level
    return Change(db, [&] {
        for (const ItemRecord &item : Need(AllFileItems(db))) {
            const QString path = QDir::cleanPath(u'/' + QString(item.Path).replace(u'\\', u'/') + u'/' +
                                                 item.fileName());
            const qsizetype first = path.indexOf(u'/', 1), inside = path.indexOf(name);
            QStringList places;
            if (disc)
                places += *disc + path;
            if (bearsItsName && inside >= 0) // it was saved anew where it lay before
                places += folder + path.mid(inside + name.size() - 1);
            if (first > 0) {
                const QString top = (item.drive == u"/" ? QString() : item.drive) + path.left(first);
                // Each top folder is looked up on the drive once and remembered, as many items
                // share it.
                const auto [known, isNew] = isThere.try_emplace(top);
                if (isNew)
                    known->second = QFileInfo::exists(top);
                const QFileInfo file(folder + path.mid(first));
                const bool alone = path.indexOf(u'/', first + 1) < 0; // its name alone says little
                // Without a disc this place counts only if the recorded top folder is gone. A file
                // directly in the top folder, such as "/展示/a.jpg", must also have the recorded
                // size, since another file could easily bear the same name.
                if ((disc || !known->second) && (!alone || quint64(file.size()) == item.FileSize))
                    places += file.filePath();
            }
            if (places.isEmpty())
                continue;
            // The first item that has a possible new place but still exists where it is recorded
            // ends the whole pass, so an unmoved cabinet costs few looks at the drive.
            if (!disc && QFileInfo::exists(DB2_getFilenameFromitemID(item)))
                return; // all are where they were
            // The order in which places were added decides: the disc's root, then the folder of
            // the same name, then the folder that replaces the top one. An item found in none
            // keeps its recorded location.
            const auto found = std::ranges::find_if(places, qOverload<const QString &>(&QFileInfo::exists));
            if (found != places.end())
                Need(DB2_EditFilename(db, {item.itemID}, FileLocation::fromText(QDir::cleanPath(*found))));
        }
    });
}

// The root album carries the cabinet's name.
Result<bool> nameRoot(CKdDatabase &db, const QString &name)
{
    return Answer([&] {
        const QString root = LastAlbumName(Need(RootAlbum(db)).FolderName);
        if (SameText(root, name))
            return false;
        Need(DB2_DBChangeAlbumname(db, name));
        // Read back and compared with the former name, so the answer says whether the stored name
        // really became another one, not merely that a change was asked for.
        return LastAlbumName(Need(RootAlbum(db)).FolderName) != root;
    });
}

} // namespace

CKORDIADoc::CKORDIADoc(InfoBases &bases, QObject *parent) : QObject(parent), m_bases(bases)
{
    connect(&m_work, &WorkCabinet::changed, this, &CKORDIADoc::Note);
}

// The order matters: the picture filler uses m_work, and the copying thread posts to this object,
// so both must be finished before the work copy is closed and removed. After Release m_workPath is
// empty, and the file is left to its new owner.
CKORDIADoc::~CKORDIADoc()
{
    m_pictures.reset();
    if (m_copy)
        m_copy->Stop();
    if (m_copying.valid())
        m_copying.wait();
    if (m_workPath.isEmpty())
        return;
    const std::unique_ptr<QLockFile> place = holdPlace(m_workPath);
    m_work.Close();
    removeWork(m_workPath);
}

// Made on first use and bound to m_work, which is why Release and the destructor drop it before
// they close the cabinet.
PictureFiller &CKORDIADoc::Pictures()
{
    if (!m_pictures)
        m_pictures = std::make_unique<PictureFiller>(m_work);
    return *m_pictures;
}

QString CKORDIADoc::GetShownTitle()
{
    std::vector<CKORDIADoc *> others;
    // Receivers fill the vector while the signal is emitted, so they must be connected directly.
    // If another document has the same title, the folder is added: "椅子" from "D:/2階" becomes "椅子
    // (2階)". A cabinet without a path keeps its bare title.
    emit othersWanted(others);
    const bool hasTwin = std::ranges::count(others, m_title, &CKORDIADoc::m_title) > 0;
    return hasTwin && !m_path.isEmpty() ? u"%1 (%2)"_s.arg(m_title, QFileInfo(m_path).dir().dirName()) : m_title;
}

void CKORDIADoc::Note(const CabinetChange &change)
{
    if (change.dustbin || change.albums)
        m_dustbinHasItems = DB2_ExistSelectFlag(Db()).value_or(false);
    if (change.dustbin)
        m_dustbinKept = false;
    // Changes not marked as made count as the user's work. For the others, an unmodified cabinet
    // gets a new saved time in its note; otherwise the later write would make FindLeftBehind offer
    // the copy as unsaved.
    if (!change.made)
        SetModifiedFlag();
    else if (!m_modified)
        Remember(); // pictures alone are no unsaved work
    emit changed(change);
}

void CKORDIADoc::SetModifiedFlag(bool modified)
{
    // Nothing is written or emitted when the flag stays as it was. Callers that changed the path,
    // title or stamp must therefore call Remember themselves.
    if (std::exchange(m_modified, modified) == modified)
        return;
    Remember();
    emit titleChanged();
}

void CKORDIADoc::Remember()
{
    if (m_workPath.isEmpty())
        return;
    QSettings note(m_workPath + noteEnding, QSettings::IniFormat);
    note.setValue(u"path"_s, m_path);
    note.setValue(u"title"_s, m_title);
    note.setValue(u"stamp"_s, m_stamp.ToText());
    note.setValue(u"source"_s, m_source);
    // Zero makes any later comparison find the copy newer, so modified work is offered again. The
    // current time instead means that only writes after this moment count.
    note.setValue(u"saved"_s, m_modified ? 0 : QDateTime::currentMSecsSinceEpoch()); // what is written later is not
}

Result<> CKORDIADoc::OpenWork(const QString &workPath)
{
    const Result<> opened = m_work.Open(workPath);
    if (!opened) {
        // A copy that cannot be opened is removed here, and m_workPath is set only on success, so
        // the destructor never deals with a half-opened one.
        removeWork(workPath);
        return opened;
    }
    m_workPath = workPath;
    return {};
}

Result<> CKORDIADoc::OnNewDocument(const QString &title, const QString &pattern)
{
    const Result<NewWork> place = freeWorkPath(title);
    if (!place)
        return place.error();
    const QString &workPath = place->path;
    if (const Result<> created = DB2_DBCreate(workPath); !created)
        return created;
    if (const Result<> opened = OpenWork(workPath); !opened)
        return opened;
    m_title = title;
    // The first album, version, patterns, items and categories are written within one Change, and
    // the first failure skips the rest. The album path starts with the root's name, which comes
    // from the title.
    const Result<> filled = Change(Db(), [&] {
        Need(DB2_DBRegisterFO(Db(), AlbumNameOf(title) + u"\\新しいアルバム1"_s));
        Need(DB2_InVersion(Db(), ProgramName(), QGuiApplication::applicationVersion()));
        Need(DB2_SetPattern(Db(), pattern));
        Need(DB2_SetPatternCate(Db(), pattern));
        std::vector<InfoItemRecord> items;
        for (const PatternItem &item : m_bases.Pattern(pattern))
            items.push_back({{}, item.name, item.attribute});
        Need(DB2_SetInfoItem(Db(), items));
        Need(DB2_EditCategory(Db(), m_bases.CategoryPattern(pattern)));
    });
    m_work.TellNow();
    // Comes after TellNow, whose changes would otherwise leave the new cabinet marked as modified.
    // Remember follows because an unchanged flag writes no note.
    SetModifiedFlag(false);
    Remember();
    return filled;
}

Result<> CKORDIADoc::OnSearchResult(CKORDIADoc &source, const ItemIds &items, const QString &title,
                                    const Progress &progress)
{
    const Result<NewWork> place = freeWorkPath(title);
    if (!place)
        return place.error();
    const QString &workPath = place->path;
    const Result<> made = Answer([&] {
        Need(DB2_DBCreate(workPath));
        Need(OpenWork(workPath));
        Need(DB2_CopyFindresult(source.Db(), items, Db(), {}, progress));
        Need(DB2_InVersion(Db(), ProgramName(), QGuiApplication::applicationVersion()));
        Need(DB2_DBChangeAlbumname(Db(), AlbumNameOf(title)));
    });
    m_title = title;
    m_searched = source.GetLastingPath();
    m_readOnly = true;
    m_work.TellNow();
    SetModifiedFlag(false);
    Remember();
    // Nobody reads an old price out of it.
    constexpr int typedMs = 300;
    // Every change in the source starts the timer anew, so a burst of typing leads to one renewal,
    // 300 ms after the last change. The timer belongs to this document and the timeout is tied to
    // the source, so the link ends when either of them goes.
    auto *later = new QTimer(this);
    later->setSingleShot(true);
    later->setInterval(typedMs);
    connect(&source, &CKORDIADoc::changed, later, qOverload<>(&QTimer::start));
    connect(later, &QTimer::timeout, &source, [this, &source] {
        if (!m_readOnly) // saved, it is a cabinet like any other
            return;
        (void)RenewFindresult(source.Db(), Db());
        m_work.TellNow();
        // The renewed result is again no unsaved work, though its data has just changed.
        SetModifiedFlag(false);
    });
    return made;
}

// Large cabinets show their first screen before they are copied.
Result<> CKORDIADoc::OpenBeforeCopied(const QString &path, const QString &workPath)
{
    // The work copy is used while parts of it may still have to come from the original. If this
    // fails, OnOpenDocument falls back to copying the whole file.
    auto copy = FollowingCopy::Begin(path, workPath);
    if (!copy)
        return copy.error();
    m_copy = *std::move(copy);
    const Result<> opened = Answer([&] {
        // Converting is left to the way by the whole copy, so an older form is refused here.
        if (Need(DB2_IsNeedCabinetConvert(workPath)))
            throw CKdException{Error(ErrorCode::NotSupported)};
        Need(OpenWork(workPath));
    });
    if (opened) {
        // Kept until the copy is whole. Through the note it tells Recover which file the remaining
        // parts must be taken from.
        m_source = path;
    } else {
        m_copy.reset();
        removeWork(workPath);
    }
    return opened;
}

void CKORDIADoc::CopyRest(bool tellFailure)
{
    // The thread holds its own share of the copy and its own work path, so resetting m_copy does
    // not take them away. Everything that touches this document is posted to the document's thread
    // instead of being done here.
    m_copying = std::async(std::launch::async, [=, this, copy = m_copy, workPath = m_workPath] {
        const auto tell = [this](auto told) { QMetaObject::invokeMethod(this, told, Qt::QueuedConnection); };
        const Result<> copied = copy->CopyRest();
        if (!copied) {
            if (tellFailure && !copied.error().is(ErrorCode::Cancelled))
                tell([this, error = copied.error()] { emit unreadable(error); });
            return copied;
        }
        tell([this] { LeaveSource(); });
        // Damage is looked for only once everything is there. Stopping the copy also ends this
        // check, so that closing does not wait for all of it. Only a copy found sound and written
        // to disk lets m_copy go.
        const Result<bool> isDamaged = IsCabinetDamaged(workPath, [copy](int, int) { return !copy->IsStopped(); });
        if (isDamaged && *isDamaged)
            tell([this] { emit damaged(); });
        else if (copy->WriteToDisk())
            tell([this] { m_copy.reset(); });
        return copied;
    });
}

// Before the user's file changes: the copy would miss what it has not read by then.
Result<> CKORDIADoc::WaitForCopy(const Progress &progress)
{
    constexpr std::chrono::milliseconds betweenSigns(20);
    Result<> copied;
    const std::shared_ptr<FollowingCopy> copy = m_copy;
    // Two tries, because a copying that began earlier may already have failed: get() takes its
    // result and leaves the future invalid, so the second round starts afresh. Failures are
    // returned here, hence CopyRest(false). Cancelling ends only the waiting, not the thread.
    for (int tries = 2; copy && !copy->IsWhole() && tries > 0; --tries) {
        if (!m_copying.valid())
            CopyRest(false);
        while (!copy->IsWhole() && m_copying.wait_for(betweenSigns) != std::future_status::ready) {
            if (!progress(copy->Percent(), 100))
                return ErrorCode::Cancelled;
        }
        if (!copy->IsWhole())
            copied = m_copying.get();
    }
    if (!copy || !copy->IsWhole())
        return copied;
    // Done at once rather than left to the posted call, which may come later and then finds
    // m_source empty.
    LeaveSource();
    return {};
}

// May be called twice for one copy, from WaitForCopy and from the thread's message; the second
// call does nothing.
void CKORDIADoc::LeaveSource()
{
    if (m_source.isEmpty())
        return;
    m_source.clear();
    Remember();
}

Result<QString> CKORDIADoc::OnOpenDocument(const QString &path, const Progress &progress,
                                           const std::function<PriceKind()> &askPrice)
{
    const QFileInfo file(path);
    if (!file.isFile())
        return Error(ErrorCode::NoSuchFile);
    if (!MatchFileExtension(path, u"*.mms;*.mmb;"))
        return Error(ErrorCode::NotSupported, u"読込み、保存に対応していないファイル形式です。"_s);
    if (!HasRoomFor(workFolder(), file.size()))
        return Error(1005);

    QStringList messages;
    const QStorageInfo volume(path);
    const bool disc = volume.fileSystemType() == "iso9660" || volume.fileSystemType() == "udf";
    // What lies on a disc is read-only by nature and gets no message, unlike a write-protected
    // file elsewhere.
    m_readOnly = disc || !isWritable(file);
    const QString name = file.completeBaseName();
    if (!m_readOnly) {
        auto lock = CKdDatabase::Lock(path);
        if (lock) {
            m_lock = *std::move(lock);
            // Done under our own lock and before copying, so that the file is settled when its
            // bytes are read.
            if (const Result<> settled = CKdDatabase::Settle(path); !settled)
                return settled.error();
        } else if (lock.error().engineCode == EngineInUse || lock.error().engineCode == EngineDiskFull) {
            // A file in use, or a full disk, still allows looking at the cabinet; other lock
            // errors stop the opening.
            m_readOnly = true; // it can be looked at
            messages += lock.error().text + u"\n%1 を読み取り専用で開きます。"_s.arg(name);
        } else {
            return lock.error();
        }
    } else if (!disc) {
        messages += u"%1 は読み取り専用です。"_s.arg(name);
    }

    const Result<NewWork> place = freeWorkPath(name);
    if (!place)
        return place.error();
    const QString &workPath = place->path;
    bool repaired = false, converted = false;
    int lost = 0;
    if (file.size() < largeFile || !OpenBeforeCopied(path, workPath)) {
        if (const Result<> copied = copyBeside(path, workPath, progress); !copied)
            return copied.error();
        // The user's file may be write-protected, but its work copy has to be repaired, converted
        // and edited.
        QFile::setPermissions(workPath, QFile::ReadOwner | QFile::WriteOwner);
        const Result<> prepared = Answer([&] {
            // Repair comes before conversion, and both before the cabinet is opened as work. Items
            // lost in converting count as damage too, which later takes the original path away.
            repaired = Need(RepairCabinet(workPath, progress));
            CabinetConvertOptions options{.askPrice = askPrice, .keepFormer = false};
            options.tellLost = [&](int items) {
                repaired = true;
                lost = items;
            };
            converted = Need(DB2_ConvertCabinet(workPath, options, progress));
            Need(OpenWork(workPath));
        });
        if (!prepared) {
            removeWork(workPath);
            return prepared.error();
        }
    }
    if (const Result<bool> foundItems = MendCabinet(Db()); foundItems && *foundItems)
        repaired = true;
    if (repaired)
        messages += damagedText + (lost ? u"\n読み取れなかったファイルの情報: %1個"_s.arg(lost) : QString());
    // Files are located, the root is named and the dictionary matched on the work copy only. A
    // renamed root is remembered in m_isRenamed, so that CompleteFile can bring the name into the
    // user's file.
    const Result<> checked = Answer([&] {
        Need(findBeside(Db(), file, disc ? std::optional(volume.rootPath()) : std::nullopt));
        m_isRenamed = Need(nameRoot(Db(), AlbumNameOf(name)));
        if (m_isRenamed && !m_readOnly)
            messages += u"キャビネット名とDBのキャビネット名が異なっています。\nDBの内容を更新します。"_s;
        Need(DB2_SetSelectFlagToChildAlbum(Db()));
        Need(MatchDictionary());
        m_dustbinHasItems = Need(DB2_ExistSelectFlag(Db()));
    });
    if (!checked)
        return checked.error();
    // Under the former extension a cabinet is somebody's spare copy, which saving leaves as it is, as it does one that
    // may hold more than could be read.
    m_path = path.endsWith(extension, Qt::CaseInsensitive) && !repaired ? file.absoluteFilePath() : QString();
    m_title = name;
    // Three cases: a file still being copied gets a stamp from size and time alone, a read-only
    // one an empty stamp, and any other one a stamp made from the file itself.
    m_stamp = m_copy ? stampOfLarge(file) : m_readOnly ? FileStamp() : FileStamp(path);
    NoteLackingPictures();
    m_work.TellNow();
    // Repaired data is always unsaved work. A conversion counts only where the file could be
    // written, so a read-only cabinet does not ask to be saved merely for its age.
    SetModifiedFlag(repaired || (converted && !m_readOnly)); // who saves need not convert it again
    Remember();
    constexpr int firstScreenMs = 1000; // it has the drive to itself
    QTimer::singleShot(firstScreenMs, this, [this] {
        // If WaitForCopy has started the copying within this second, no second thread is started.
        if (m_copy && !m_copying.valid())
            CopyRest(true);
    });
    return messages.join(u"\n\n"_s);
}

QString CKORDIADoc::GetRenamingNote() const
{
    return m_workPath + renamingEnding;
}

// When the file may change, the saved cabinet is the outer Change and the work copy the inner one,
// with onDisk last. A failure there passes through both, so neither is completed without the step
// on disk. Otherwise only the work copy changes, and the file follows with the next save. The
// change function can thus run twice, on different databases.
Result<> CKORDIADoc::ChangeWithFile(const std::function<void(CKdDatabase &)> &change,
                                    const std::function<Result<>()> &onDisk)
{
    const auto changeWork = [&] {
        return Change(Db(), [&] {
            change(Db());
            Need(onDisk());
        });
    };
    if (!MayChangeFile())
        return changeWork();
    return ChangeFile([&](CKdDatabase &saved) {
        return Change(saved, [&] {
            change(saved);
            Need(changeWork());
        });
    });
}

// A file of an older version is left alone; it gets its new form with the next save. So is what somebody else has put
// there: its items are other ones.
bool CKORDIADoc::MayChangeFile() const
{
    return !m_path.isEmpty() && !m_readOnly && m_stamp.Compare(m_path) == FileStamp::Now::Same &&
           !DB2_IsNeedCabinetConvert(m_path).value_or(true);
}

Result<> CKORDIADoc::ChangeFile(const std::function<Result<>(CKdDatabase &)> &change)
{
    if (const Result<> copied = WaitForCopy(); !copied)
        return copied;
    // The inner block ends before the lock is taken again, so the library has closed the file by
    // then. The new stamp is taken even after a failure; without it our own write would look like
    // somebody else's and MayChangeFile would refuse from then on.
    m_lock.reset(); // the library locks the file itself
    Result<> changed;
    {
        CKdDatabase saved;
        changed = DB2_DBOpenExclude(m_path, saved);
        if (changed)
            changed = change(saved);
    }
    if (auto lock = CKdDatabase::Lock(m_path))
        m_lock = *std::move(lock);
    m_stamp = FileStamp(m_path);
    Remember();
    return changed;
}

// Brings pictures and root name into the file without a save. It is skipped when nothing is
// lacking or the file may not change, and its failure is ignored, as the work copy is complete in
// itself.
void CKORDIADoc::CompleteFile(const Progress &progress)
{
    if ((m_lacksPictures || m_isRenamed) && MayChangeFile())
        (void)ChangeFile([&](CKdDatabase &saved) {
            const Result<bool> named = nameRoot(saved, AlbumNameOf(m_title));
            return named ? CompletePictures(Db(), saved, progress) : named.error();
        });
}

void CKORDIADoc::NoteLackingPictures()
{
    const Result<ItemIds> lacking = ItemsWithoutPicture(Db());
    m_lacksPictures = lacking && !lacking->empty();
}

// The dictionary learns what only this cabinet has. Where the two know a name as different kinds of values, the
// cabinet keeps its own under a free name: nobody loses a value by opening a colleague's cabinet.
Result<> CKORDIADoc::MatchDictionary()
{
    CKdDatabase &dictionary = m_bases[InfoDatabase::Information];
    return Answer([&] {
        std::vector<DictionaryItemRecord> known = Need(LoadDictionary(dictionary));
        const auto find = [&known](const QString &name) {
            return std::ranges::find_if(
                known, [&name](const DictionaryItemRecord &entry) { return SameText(entry.name, name); });
        };
        const size_t before = known.size();
        std::vector<InfoItemRecord> items = Need(DB2_GetInfoItemAttr(Db()));
        for (InfoItemRecord &item : items) {
            QString name = item.InfoName;
            // If the dictionary knows "寸法" as text and this cabinet has it as a number, numbered
            // names are tried from 2 upwards until one is unknown or already stands for a number.
            // New names join the known ones at once, so later items are checked against them too.
            for (int number = 2; find(name) != known.end() && find(name)->attribute != item.Attribute; ++number)
                name = NumberedInfoName(item.InfoName, number);
            if (name != item.InfoName && !SameText(name, item.InfoName))
                Need(RenameInfoItem(Db(), item.infoID, name));
            item.InfoName = name;
            if (find(name) == known.end())
                known.push_back({.name = name, .attribute = item.Attribute});
        }
        // The list only grows, so an equal size means that nothing was learnt and the dictionary
        // need not be written.
        if (known.size() != before)
            Need(SaveDictionary(dictionary, known));

        // The pattern's items come first, in its order.
        std::vector<InfoItemRecord> ordered;
        for (const PatternItem &wanted : m_bases.Pattern(Need(DB2_GetPattern(Db()))))
            ordered.push_back({{}, wanted.name, wanted.attribute});
        const size_t ofPattern = ordered.size();
        for (const InfoItemRecord &item : items) {
            // Only the pattern's part is searched, so an item named there is not added twice. Its
            // entry is then the pattern's, without an ID. If the pattern has no items, the
            // cabinet's order stays as it is.
            if (std::none_of(ordered.begin(), ordered.begin() + ptrdiff_t(ofPattern),
                             [&item](const InfoItemRecord &other) { return SameText(other.InfoName, item.InfoName); }))
                ordered.push_back(item);
        }
        if (ofPattern)
            Need(DB2_EditInfoItem(Db(), ordered));
        if (const QStringList categories = m_bases.CategoryPattern(Need(DB2_GetPatternCate(Db())));
            !categories.isEmpty())
            Need(DB2_EditCategory(Db(), categories));
    });
}

Result<> CKORDIADoc::DoSave(const QString &path, bool emptyDustbin, const Progress &progress)
{
    const QString target = QFileInfo(path).absoluteFilePath(), name = QFileInfo(path).completeBaseName();
    // Runs twice: DB2_DBSave gets it for the saving, and after success it is applied to the work
    // copy, so both have the same name, version and dustbin. A failed save leaves the work copy's
    // dustbin full.
    const auto prepare = [&](CKdDatabase &db) -> Result<> {
        return Answer([&] {
            if (emptyDustbin)
                Need(EmptyDustbin(db));
            Need(nameRoot(db, AlbumNameOf(name)));
            Need(DB2_InVersion(db, ProgramName(), QGuiApplication::applicationVersion()));
        });
    };
    // While its drive is away, our lock cannot be taken off the file, and would be in the way when it is back.
    if (!QFileInfo(QFileInfo(target).path()).isDir())
        return Error(ErrorCode::CannotWrite, target);
    if (const Result<> copied = WaitForCopy(progress); !copied)
        return copied;
    m_lock.reset(); // the library locks the target itself
    const Result<> saved = DB2_DBSave(Db(), target, prepare, progress);
    if (saved) {
        m_path = target;
        m_title = name;
        m_stamp = WorkBeside(progress, [&] { return FileStamp(target); });
        m_readOnly = false;
    }
    // Path and read-only state change only on success, so after a failure this locks the former
    // file again, and after success the new one.
    if (!m_path.isEmpty() && !m_readOnly) {
        if (auto lock = CKdDatabase::Lock(m_path))
            m_lock = *std::move(lock);
    }
    if (!saved)
        return saved;
    (void)prepare(Db()); // what is shown goes on as it was saved
    NoteLackingPictures();
    m_work.TellNow();
    // Set directly, since SetModifiedFlag would do nothing for an unmodified cabinet, although its
    // path and title may be new.
    m_modified = false;
    Remember();
    emit titleChanged();
    return {};
}

std::vector<CKORDIADoc::LeftBehind> CKORDIADoc::FindLeftBehind()
{
    std::vector<LeftBehind> found;
    for (const QFileInfo &file : QDir(workFolder()).entryInfoList({u'*' + extension}, QDir::Files, QDir::Time)) {
        const QString workPath = file.filePath();
        // Both locks are needed: the first tells that a copy is just being made or removed, the
        // second that it is open.
        const auto place = CKdDatabase::Lock(workPath + makingEnding);
        const auto lock = place ? CKdDatabase::Lock(workPath) : place.error();
        if (!lock)
            continue; // somebody opens it or works on it
        const QSettings note(workPath + noteEnding, QSettings::IniFormat);
        Renaming::Finish(workPath + renamingEnding);
        const QFileInfo log(workPath + u"-wal"_s);
        const QString source = note.value(u"source"_s).toString(); // copying it is no change
        // While a source is noted, the copy's own time says nothing, as copying also writes to it;
        // then only a log that is not empty counts. With saved at 1000, a log from 1500 is
        // offered, one from 900 is removed with its copy. A copy without a saved time is removed
        // as well.
        const qint64 written = std::max(source.isEmpty() ? file.lastModified().toMSecsSinceEpoch() : 0,
                                        log.size() > 0 ? log.lastModified().toMSecsSinceEpoch() : 0);
        if (note.contains(u"saved"_s) && written > note.value(u"saved"_s).toLongLong())
            found.push_back({workPath, note.value(u"path"_s).toString(), note.value(u"title"_s).toString(),
                             note.value(u"stamp"_s).toString(), source});
        else
            removeWork(workPath);
    }
    return found;
}

void CKORDIADoc::Remove(const LeftBehind &copy)
{
    if (const auto lock = CKdDatabase::Lock(copy.workPath)) // else another program has taken it up
        removeWork(copy.workPath);
}

// Hands the work copy over instead of removing it: m_workPath is emptied, so the destructor leaves
// the file alone. The thread may still be checking for damage after the copy is whole, hence the
// second wait before closing.
CKORDIADoc::LeftBehind CKORDIADoc::Release()
{
    m_pictures.reset();
    (void)WaitForCopy();
    if (m_copying.valid())
        m_copying.wait();
    m_work.Close();
    m_copy.reset();
    m_modified = false;
    return {std::exchange(m_workPath, {}), {}, m_title};
}

Result<bool> CKORDIADoc::Recover(const LeftBehind &copy, const Progress &progress)
{
    bool repaired = false;
    const Result<> opened = Answer([&] {
        if (!copy.source.isEmpty()) {
            // The missing parts can come only from the very file that was being copied. If it has
            // changed or gone, mixing the two would give a broken cabinet, so recovery stops.
            if (FileStamp::FromText(copy.stamp).Compare(copy.source) != FileStamp::Now::Same)
                throw CKdException{Error(ErrorCode::CannotOpen, u"元のファイルがないか、変更されています。\n(%1)"_s.arg(
                                                                    QDir::toNativeSeparators(copy.source)))};
            Need(WorkBeside(progress, [&] { return FollowingCopy::Restore(copy.source, copy.workPath); }));
        }
        Need(WorkBeside(progress, [&] { return CKdDatabase::Settle(copy.workPath); }));
        repaired = Need(RepairCabinet(copy.workPath, progress));
        // Not through OpenWork, which would delete the copy on failure and with it the user's
        // unsaved work.
        Need(m_work.Open(copy.workPath));
    });
    if (!opened)
        return opened.error(); // the copy stays for another try
    m_workPath = copy.workPath;
    m_path = repaired ? QString() : copy.path;
    m_title = copy.title;
    m_stamp = FileStamp::FromText(copy.stamp);
    if (!m_path.isEmpty()) {
        // An existing file that cannot be written, or one that cannot be locked, costs the cabinet
        // only its path; the recovered data stays open and is saved under another name.
        auto lock = QFileInfo::exists(m_path) && !isWritable(QFileInfo(m_path)) ? Error(ErrorCode::CannotWrite)
                                                                                : CKdDatabase::Lock(m_path);
        if (lock)
            m_lock = *std::move(lock);
        else
            m_path.clear(); // it needs another name now
    }
    m_dustbinHasItems = DB2_ExistSelectFlag(Db()).value_or(false);
    m_work.TellNow();
    SetModifiedFlag();
    return repaired;
}

} // namespace album
