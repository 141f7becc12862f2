/*
 * Renames and copies picture files while keeping cabinets in step with the disk. For renaming,
 * NameInSeries works out the moves and RenameFiles carries them out, nesting the changes of the
 * cabinets concerned around the change on disk. CopyFiles works beside the caller with progress,
 * and FilesInTheWay lists the names that already exist in a folder.
 */
#include "album/cabinet/FileChanges.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Items.h"
#include "albumdb/WorkBeside.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// In the user's file may still be what was deleted since.
bool holdsSome(CKORDIADoc &cabinet, const std::vector<FileMove> &moves)
{
    CKdDatabase saved;
    // A cabinet without a path, or whose file does not open, is judged by its open database alone.
    const bool isSaved = !cabinet.GetPathName().isEmpty() && DB2_DBOpen(cabinet.GetPathName(), saved);
    return std::ranges::any_of(moves, [&](const FileMove &move) {
        const FileLocation file = FileLocation::fromText(move.from);
        return !DB2_GetFullPathRsobj(cabinet.Db(), file).value_or({}).empty() ||
               (isSaved && !DB2_GetFullPathRsobj(saved, file).value_or({}).empty());
    });
}

} // namespace

// Keeps the folder and the last suffix only: cat.tar.gz with the name dog becomes dog.gz. Without
// a suffix no dot is added.
QString WithName(const QString &path, const QString &name)
{
    const QFileInfo file(path);
    return file.path() + u'/' + name + (file.suffix().isEmpty() ? QString() : u'.' + file.suffix());
}

// The number of digits in first sets the width. "098" with three files gives 098, 099 and 100;
// "998" with four would end at 1001, one digit too many, and is refused before any move is made.
Result<std::vector<FileMove>> NameInSeries(const QStringList &files, const QString &name, const QString &first)
{
    const qint64 start = first.toLongLong(), last = start + files.size() - 1;
    if (QString::number(last).size() > first.size())
        return Error(ErrorCode::BadArgument,
                     u"ファイル数が連番番号の最大値を超えています。\n開始番号を修正してください。"_s);
    std::vector<FileMove> moves;
    for (qint64 i = 0; i < files.size(); ++i) {
        const QString number = QString::number(start + i).rightJustified(first.size(), u'0');
        moves.push_back({files[i], WithName(files[i], name + number)});
    }
    return moves;
}

Result<> RenameFiles(CKORDIADoc &cabinet, const std::vector<FileMove> &moves, const Progress &progress)
{
    Result<Renaming> renaming = Renaming::Plan(cabinet.GetRenamingNote(), moves);
    if (!renaming)
        return renaming.error();
    std::vector<CKORDIADoc *> cabinets;
    // The receivers add their cabinets to the vector, which is read right after the signal.
    emit cabinet.othersWanted(cabinets);
    std::erase_if(cabinets, [&moves](CKORDIADoc *other) { return !holdsSome(*other, moves); });
    cabinets.push_back(&cabinet);
    // Each inside the change of the one before, and the files last: all of it happens, or nothing.
    const std::function<Result<>(size_t)> change = [&](size_t next) {
        if (next == cabinets.size())
            return renaming->OnDisk(progress);
        return cabinets[next]->ChangeWithFile([&](CKdDatabase &db) { renaming->WritePlaces(db); },
                                              [&] { return change(next + 1); });
    };
    const Result<> renamed = change(0);
    // Told of either outcome, before the result goes back to the caller.
    renaming->End(bool(renamed));
    return renamed;
}

QStringList FilesInTheWay(const QStringList &files, const QString &folder)
{
    QStringList found;
    for (const QString &file : files) {
        const QString name = QFileInfo(file).fileName();
        if (QFileInfo::exists(folder + u'/' + name) && !found.contains(name))
            found += name;
    }
    return found;
}

Result<QStringList> CopyFiles(const QStringList &files, const QString &folder, bool overwrite, const Progress &progress)
{
    return WorkBeside(progress, [=](const engine::Attendance &attendance) -> Result<QStringList> {
        // Starts at 1, so that files that are all empty do not lead to a division by zero.
        qint64 all = 1, before = 0;
        QStringList failed;
        std::set<QString> written; // and those that are copied: none of them may be lost
        for (const QString &path : files) {
            const QFileInfo file(path);
            all += file.size();
            // Files already in the folder count as written from the start: one of the same name
            // from elsewhere gets a free name, even when overwriting is allowed.
            if (file.canonicalPath() == QFileInfo(folder).canonicalFilePath())
                written.insert(folder + u'/' + file.fileName());
        }
        for (const QString &path : files) {
            const QFileInfo file(path);
            const QString wanted = folder + u'/' + file.fileName();
            const qint64 size = file.size();
            const auto goOn = [&](qint64 copied) {
                // Capped at the size measured at the start, so a file that grows meanwhile cannot
                // push the progress past its share.
                return attendance(int(100 * (before + std::min(copied, size)) / all));
            };
            if (!goOn(0))
                return ErrorCode::Cancelled;
            // With overwriting off, a name that was there before is left alone, but one that this
            // run wrote or set aside leads to a copy under another name.
            if (file.canonicalFilePath() != QFileInfo(wanted).canonicalFilePath() && // else it lies there
                (written.contains(wanted) || overwrite || !QFileInfo::exists(wanted))) {
                // The wanted name may exist on disk, as when overwriting, but other candidates may
                // not, and none may be in written. Of a/x.jpg and b/x.jpg, the second thus gets a
                // new name.
                const QString target = FreePath(wanted, [&](const QString &taken) {
                    return written.contains(taken) || (taken != wanted && QFileInfo::exists(taken));
                });
                const Result<> copied = CopyFileOrFail(path, target, !overwrite, goOn);
                if (copied)
                    written.insert(target);
                else if (copied.error().is(ErrorCode::Cancelled))
                    return copied.error();
                else
                    failed += path;
            }
            // Added for skipped and failed files too, since all includes their sizes.
            before += size;
        }
        return failed;
    });
}

bool CanTurn(const QString &path)
{
    return KindOf(path) == FileKind::Picture;
}

} // namespace album
