#include "album/cabinet/FileChanges.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Items.h"
#include "albumdb/WorkBeside.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"

#include <QDir>

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

bool holdsSome(CKdDatabase &db, const std::vector<FileMove> &moves)
{
    return std::any_of(moves.begin(), moves.end(), [&db](const FileMove &move) {
        return !DB2_GetFullPathRsobj(db, FileLocation::fromText(move.from)).value_or({}).empty();
    });
}

} // namespace

QString WithName(const QString &path, const QString &name)
{
    const QFileInfo file(path);
    return file.path() + u'/' + name + (file.suffix().isEmpty() ? QString() : u'.' + file.suffix());
}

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
    const Result<> renamed = cabinet.ChangeWithFile([&](CKdDatabase &db) { renaming->WritePlaces(db); },
                                                    [&] { return renaming->OnDisk(progress); });
    renaming->End(bool(renamed));
    if (renamed)
        emit cabinet.filesRenamed(moves);
    return renamed;
}

Result<> FollowRenaming(CKORDIADoc &cabinet, const std::vector<FileMove> &moves)
{
    CKdDatabase saved; // may still hold what was deleted since
    const bool concerned = holdsSome(cabinet.Db(), moves) ||
                           (!cabinet.GetPathName().isEmpty() && DB2_DBOpen(cabinet.GetPathName(), saved) &&
                            holdsSome(saved, moves));
    saved.Close();
    if (!concerned)
        return {};
    Renaming renamed(moves);
    return cabinet.ChangeWithFile([&renamed](CKdDatabase &db) { renamed.WritePlaces(db); }, [] { return Result<>(); });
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
        qint64 all = 1, before = 0;
        QStringList failed;
        std::set<QString> written; // and those that are copied: none of them may be lost
        for (const QString &path : files) {
            const QFileInfo file(path);
            all += file.size();
            if (file.canonicalPath() == QFileInfo(folder).canonicalFilePath())
                written.insert(folder + u'/' + file.fileName());
        }
        for (const QString &path : files) {
            const QFileInfo file(path);
            const QString wanted = folder + u'/' + file.fileName();
            const qint64 size = file.size();
            const auto goOn = [&](qint64 copied) {
                return attendance(int(100 * (before + std::min(copied, size)) / all));
            };
            if (!goOn(0))
                return ErrorCode::Cancelled;
            if (file.canonicalFilePath() != QFileInfo(wanted).canonicalFilePath() && // else it lies there
                (written.contains(wanted) || overwrite || !QFileInfo::exists(wanted))) {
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
