/*
 * Finds out which of a cabinet's files are gone from the disk, and gives them new places after a
 * move. FindMovedFolders reads the items from the database, asks ExistingFiles about their paths
 * and groups them by drive. One of these groups goes to FindAgain together with the folder that
 * the user chose; it looks for the files there and changes their paths in the database. The
 * looking runs beside the caller and in parallel, and touches no database; reading and changing
 * that is done outside of it.
 */
#include "album/cabinet/MissingFiles.h"

#include "albumdb/Items.h"
#include "albumdb/WorkBeside.h"
#include "imaging/Parallel.h"
#include "platform/Each.h"
#include "platform/FileLocation.h"

#include <QDir>
#include <QFileInfo>

#include <mutex>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Drive or share, and the names of the folders that lead to a file.
QStringList foldersOf(const FileLocation &file)
{
    // The drive comes first even for a file that lies directly on it, so the list is never empty.
    // inOneCase and textOf count on that when they call first().
    return QStringList(file.drive) + file.Path.split(file.drive == "/"_L1 ? u'/' : u'\\', Qt::SkipEmptyParts);
}

// Names from elsewhere may be written now in capitals, now not.
QStringList inOneCase(QStringList folders)
{
    // Under "/" two names may differ in case alone, so these stay as they are.
    if (folders.first() != "/"_L1)
        std::transform(folders.begin(), folders.end(), folders.begin(), [](const QString &n) { return n.toLower(); });
    return folders;
}

// A drive or share by itself gets a closing backslash, so C: becomes C:\, while C:\写真 has none.
QString textOf(const QStringList &folders)
{
    const bool native = folders.first() == "/"_L1;
    return native ? u'/' + folders.mid(1).join(u'/')
                  : folders.join(u'\\') + (folders.size() == 1 ? u"\\"_s : QString());
}

QStringList pathsOf(const std::vector<ItemRecord> &items)
{
    return Each<QStringList>(items, DB2_getFilenameFromitemID);
}

// A file, and where it may be now.
struct Candidate
{
    // Index into the items of the MovedFolder that is searched for.
    size_t item;
    QString path;
    // Counts only in the choice of the folder. A file of another size is still taken when its
    // folder wins.
    bool sameSize;
};

} // namespace

QString MissingText(const QString &path)
{
    return u"ファイルが見つかりません。\n%1\n\n"_s.arg(QDir::toNativeSeparators(path)) +
           u"フォルダを移動したときは、「編集」→「ファイル」→「一括パス変更」で新しい場所を選んでください。"_s;
}

Result<std::set<QString>> ExistingFiles(const QStringList &files, const Progress &progress)
{
    // The list is captured by value, since work that is given up may go on after the caller has
    // returned.
    return WorkBeside(progress, [files](const engine::Attendance &attendance) -> Result<std::set<QString>> {
        std::set<QString> found;
        std::mutex lock;
        std::atomic<int> looked = 0;
        parallelFor(int(files.size()), [&](int i) {
            // Once attendance says no, the remaining passes end here without asking the disk, and
            // the caller gets Cancelled instead of the part found so far.
            if (!attendance(int(100 * qint64(looked++) / files.size())) || !QFileInfo::exists(files[i]))
                return;
            const std::lock_guard guard(lock);
            found.insert(files[i]);
        });
        return found;
    });
}

Result<std::vector<MovedFolder>> FindMovedFolders(CKdDatabase &db, const Progress &progress)
{
    return Answer([&] {
        std::vector<ItemRecord> items = Need(LiveFileItems(db));
        const std::set<QString> there = Need(ExistingFiles(pathsOf(items), progress));
        const auto isThere = [&there](const ItemRecord &item) {
            return there.contains(DB2_getFilenameFromitemID(item));
        };
        if (!std::ranges::all_of(items, isThere))
            std::erase_if(items, isThere);
        std::map<QString, std::pair<QStringList, std::vector<ItemRecord>>> drives;
        for (const ItemRecord &item : items) {
            const QStringList folders = foldersOf(item);
            auto &[common, files] = drives[item.drive.toLower()];
            if (files.empty())
                common = folders;
            const QStringList a = inOneCase(common), b = inOneCase(folders);
            // Cuts the common folders back to the names that this file shares: C:\写真\椅子 and
            // c:\写真\机 leave C:\写真, spelt as in the first file. The drive is the same within a
            // group, so at least one element remains for textOf.
            common.resize(std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin());
            files.push_back(item);
        }
        std::vector<MovedFolder> moved;
        for (auto &[drive, files] : drives)
            moved.push_back({textOf(files.first), std::move(files.second)});
        std::ranges::stable_sort(moved, std::greater(), [](const MovedFolder &each) { return each.items.size(); });
        return moved;
    });
}

Result<int> FindAgain(CKdDatabase &db, const MovedFolder &moved, const QString &folder, const Progress &progress)
{
    // Any folder above a file may be the one that is there now. The one under which most files are found is it: single
    // ones that have the same name by chance, as photographs of one camera do, say nothing.
    const auto look = [items = moved.items, folder](const engine::Attendance &attendance) {
        std::map<QStringList, std::vector<Candidate>> found;
        std::mutex lock;
        std::atomic<int> looked = 0;
        parallelFor(int(items.size()), [&](int i) {
            if (!attendance(int(100 * qint64(looked++) / qint64(items.size()))))
                return;
            const ItemRecord &item = items[size_t(i)];
            const QStringList folders = foldersOf(item);
            // Each pass takes another leading part of the old path as replaced by the chosen
            // folder. For C:\写真\椅子\1.png it looks there for 写真/椅子/1.png, then 椅子/1.png, then
            // 1.png.
            for (qsizetype above = 1; above <= folders.size(); ++above) {
                const QFileInfo file(QDir(folder), (folders.mid(above) + QStringList(item.fileName())).join(u'/'));
                if (!file.isFile())
                    continue;
                const std::lock_guard guard(lock);
                // The replaced part is the key, so files that moved together meet in one entry,
                // and an item is in it at most once.
                found[inOneCase(folders.mid(0, above))].push_back(
                    {size_t(i), QDir::cleanPath(file.filePath()), quint64(file.size()) == item.FileSize});
            }
        });
        return Result(std::move(found));
    };
    return Answer([&] {
        const auto found = Need(WorkBeside(progress, look));
        const std::vector<Candidate> *best = nullptr;
        qsizetype most = 0;
        // The map has a shorter list before the longer ones that begin with it. As only a higher
        // count replaces the best, a tie stays with the shorter replaced part, where more of the
        // old path was matched.
        for (const auto &[above, files] : found) { // of equal ones the one that more folders speak for
            const auto same = std::ranges::count_if(files, [](const Candidate &c) { return c.sameSize; });
            if (same > most) {
                most = same;
                best = &files;
            }
        }
        if (!best)
            return 0;
        Need(Change(db, [&] {
            for (const Candidate &file : *best)
                Need(DB2_EditFilename(db, {moved.items[file.item].itemID}, FileLocation::fromText(file.path)));
        }));
        return int(best->size());
    });
}

} // namespace album
