/*
 * Copies the pictures of a cabinet into a folder, arranged by album, and writes a cabinet file
 * beside them whose items point to the copies. MakeOriginalDisc adds up the space first, then has
 * Copier copy one file after another, and saves the cabinet when the place of each copy is known.
 * New paths go only into the saved cabinet, so the open one keeps its own. A file that cannot be
 * copied is listed in the result and the rest goes on, whereas cancelling ends the whole.
 */
#include "album/cabinet/OriginalDisc.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Items.h"
#include "albumdb/WorkBeside.h"
#include "platform/CompareKey.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"

#include <QDirIterator>

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// A file that cannot be opened counts as different, so Copier then looks for another name instead
// of taking it for the same picture. The sizes are compared first, which spares reading most files
// that differ.
bool sameContent(const QString &a, const QString &b)
{
    QFile first(a), second(b);
    if (!first.open(QIODevice::ReadOnly) || !second.open(QIODevice::ReadOnly) || first.size() != second.size())
        return false;
    constexpr qint64 piece = 1 << 20;
    while (!first.atEnd()) {
        if (first.read(piece) != second.read(piece))
            return false;
    }
    return true;
}

// Copies into folders without replacing anything. What is there already is not copied again.
class Copier
{
public:
    // "" when it failed.
    QString Copy(const QString &source, const QString &folder, const std::function<bool(qint64)> &goOn)
    {
        if (!KindOf(source)) // a cabinet can name any file, and the disc goes to customers
            return {};
        const QFileInfo file(AsFileName(QFileInfo(source).fileName()));
        // A name is taken when this Copier has given it out already, or when a file with other
        // content has it. A file with the same content that an earlier run left is used as it is.
        const auto isTaken = [&](const QString &path) {
            return m_used.contains(path) || (QFileInfo::exists(path) && !sameContent(source, path));
        };
        const QString target = FreePath(folder + u'/' + file.fileName(), isTaken, {u"%1_%2"_s, 1});
        if (!QDir().mkpath(folder) || !(QFileInfo::exists(target) || CopyFileOrFail(source, target, true, goOn)))
            return {};
        m_used.insert(target);
        return target;
    }

private:
    // Has no lock, so copies with one Copier have to follow each other, as they do in
    // MakeOriginalDisc.
    std::set<QString> m_used;
};

Result<QString> copyBeside(const std::shared_ptr<Copier> &copier, const QString &source, const QString &folder,
                           const Progress &progress)
{
    return WorkBeside(progress, [=](const engine::Attendance &attendance) -> Result<QString> {
        // At least 1, because the percentage is divided by it and the file may be empty or
        // missing.
        const qint64 size = std::max<qint64>(1, QFileInfo(source).size());
        return copier->Copy(source, folder, [&](qint64 copied) { return attendance(int(100 * copied / size)); });
    });
}

} // namespace

Result<DiscContent> ContentOfDisc(CKdDatabase &db)
{
    return Answer([&] {
        DiscContent content;
        content.items = Need(LiveFileItems(db));
        std::map<FolderId, QString> albums;
        std::map<QString, FolderId> files;
        for (const ItemRecord &item : content.items) {
            const auto [album, isNew] = albums.try_emplace(item.vFolderID);
            // The second name of the path: for A\B\C it is B, so items in deeper albums are
            // counted for B as well.
            if (isNew)
                album->second = Need(DB2_GetFNameFromvFolderID(db, item.vFolderID)).section(u'\\', 1, 1);
            ++content.albums[album->second];
            // The first album that a file was met in stays in the map. Only an item of another
            // album makes the file a shared one, not a second item in the same album.
            const FolderId first = files.try_emplace(item.key(), item.vFolderID).first->second;
            content.sharesFiles = content.sharesFiles || first != item.vFolderID;
        }
        return content;
    });
}

QString DiscFolder(const CKORDIADoc &cabinet, const QString &folder)
{
    return QDir(folder).filePath(AsFileName(cabinet.GetTitle()));
}

Result<MadeDisc> MakeOriginalDisc(CKORDIADoc &cabinet, const OriginalDisc &disc, const Progress &progress)
{
    CKdDatabase &db = cabinet.Db();
    const QString root = DiscFolder(cabinet, disc.folder), common = root + u"/ComFolder"_s;
    return Answer([&] {
        const std::vector<ItemRecord> items = Need(ContentOfDisc(db)).items;
        std::map<QString, int> uses; // of each file
        std::set<std::pair<FolderId, QString>> ofAlbums;
        std::map<FolderId, QString> folders; // of each album
        qint64 bytes = QFileInfo(db.GetName()).size();
        for (const ItemRecord &item : items) {
            const bool first = ++uses[item.key()] == 1,
                       firstOfAlbum = ofAlbums.emplace(item.vFolderID, item.key()).second;
            // Follows where the copies will go. A file of 5 MB with two items in one album and one
            // in another needs 5 MB when gathered, otherwise 10 MB.
            bytes += (disc.gather ? first : firstOfAlbum) ? qint64(item.FileSize) : 0;
            if (!folders.contains(item.vFolderID)) {
                const QString path = Need(DB2_GetFNameFromvFolderID(db, item.vFolderID));
                // The first name is dropped, as root stands for it: A\B\C becomes root/B/C, and
                // items of the topmost album lie in root itself.
                QStringList names = path.split(u'\\', Qt::SkipEmptyParts).mid(1);
                std::transform(names.begin(), names.end(), names.begin(), AsFileName);
                folders[item.vFolderID] = QStringList(QStringList(root) + names).join(u'/');
            }
        }
        if (!HasRoomFor(root, bytes))
            throw CKdException{Error(ErrorCode::DiskFull)};

        const auto copier = std::make_shared<Copier>(); // a copy that is given up goes on for a moment
        MadeDisc made;
        std::map<std::pair<QString, QString>, QString> copies; // by folder and file: products may share a photograph
        std::map<ItemId, QString> places;
        std::set<QString> discsGivenUp;
        for (size_t i = 0; i < items.size(); ++i) {
            const ItemRecord &item = items[i];
            const QString source = DB2_getFilenameFromitemID(item);
            // Asks again until the file can be seen or the user gives the disc up. A disc given up
            // is remembered by its volume, so its other pictures are not asked for; they end up
            // among the failed ones.
            while (SameText(item.Media, u"CD-ROM"_s) && !QFileInfo::exists(source) && disc.askForDisc &&
                   !discsGivenUp.contains(item.Volume)) {
                if (!disc.askForDisc(item.Volume))
                    discsGivenUp.insert(item.Volume);
            }
            // Needs the final count of uses, which is why the items were gone through once before.
            const QString &folder = disc.gather && uses[item.key()] > 1 ? common : folders[item.vFolderID];
            // A failed copy is remembered too, as "", so that further items with the same file and
            // folder do not try it again.
            const auto [copy, isNew] = copies.try_emplace({folder, item.key()});
            if (isNew)
                copy->second = Need(copyBeside(copier, source, folder, [&](int percent, int) {
                    // Every item counts for 100 steps: with the third of four items half copied,
                    // this is 250 of 400.
                    return !progress || progress(int(i) * 100 + percent, int(items.size()) * 100);
                }));
            places[item.itemID] = copy->second;
            if (copy->second.isEmpty() && !made.failed.contains(source))
                made.failed += source;
        }

        // Paths are written as if the chosen folder were the top of its drive: with E:/out chosen,
        // E:/out/Title/B/1.png is entered as E:/Title/B/1.png. Without a drive letter they begin
        // with "/".
        const QString drive = disc.folder.mid(1, 1) == u":"_s ? disc.folder.left(2) : QString();
        const QDir above(disc.folder);
        const QString file = root + u'/' + QFileInfo(root).fileName() + u".mms"_s;
        Need(DB2_DBSave(db, file, [&](CKdDatabase &copy) {
            return Change(copy, [&] {
                Need(EmptyDustbin(copy));
                for (const auto &[item, place] : places) {
                    // An item whose copy failed keeps its old place.
                    if (!place.isEmpty())
                        Need(DB2_EditFilename(copy, {item},
                                              FileLocation::fromText(drive + u'/' + above.relativeFilePath(place))));
                }
            });
        }));
        std::set<QString> own = {file};
        for (const auto &[item, place] : places)
            own.insert(place);
        // What else lies in the folder, such as files of an earlier run, is left there and only
        // reported, with paths relative to root.
        for (QDirIterator found(root, QDir::Files, QDirIterator::Subdirectories); found.hasNext();) {
            if (const QString other = found.next(); !own.contains(other))
                made.others += QDir(root).relativeFilePath(other);
        }
        made.others.sort();
        return made;
    });
}

} // namespace album
