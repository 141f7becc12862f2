#include "album/cabinet/FileChanges.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/KORDIADoc.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Items.h"
#include "albumdb/WorkBeside.h"
#include "platform/FileLocation.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Takes back what it did unless all of it went well.
class Moves
{
public:
    Result<> Move(const QString &from, const QString &to)
    {
        if (!QFileInfo::exists(from))
            return Error(ErrorCode::NoSuchFile);
        if (!QFile::rename(from, to)) // never over another file
            return Error(ErrorCode::CannotWrite);
        m_done.push_back({from, to});
        return {};
    }
    void TakeBack()
    {
        for (auto move = m_done.rbegin(); move != m_done.rend(); ++move)
            QFile::rename(move->to, move->from);
        m_done.clear();
    }

private:
    std::vector<FileMove> m_done;
};

using NewPlaces = std::vector<std::pair<ItemIds, FileLocation>>;

// All found before the first one changes.
NewPlaces newPlaces(CKdDatabase &db, const std::vector<FileMove> &moves)
{
    NewPlaces places;
    for (const FileMove &move : moves) {
        ItemIds items;
        for (const ItemRecord &item : Need(DB2_GetFullPathRsobj(db, FileLocation::fromText(move.from))))
            items.push_back(item.itemID);
        if (!items.empty())
            places.emplace_back(items, FileLocation::fromText(move.to));
    }
    return places;
}

void writePlaces(CKdDatabase &db, const NewPlaces &places)
{
    for (const auto &[items, place] : places)
        Need(DB2_EditFilename(db, items, place));
}

// The steps on disk, and by which item the cabinet shows whether it has taken them.
Result<> writeNote(CKORDIADoc &cabinet, const std::vector<FileMove> &moves, const std::vector<FileMove> &steps)
{
    QJsonObject note;
    for (const FileMove &move : moves) {
        const auto items = DB2_GetFullPathRsobj(cabinet.Db(), FileLocation::fromText(move.from));
        if (move.from == move.to || !items || items->empty())
            continue;
        note = {{u"item"_s, double(items->front().itemID)}, {u"place"_s, move.to}};
        break;
    }
    QJsonArray names;
    for (const FileMove &step : steps)
        names.append(QJsonArray{step.from, step.to});
    note[u"steps"_s] = names;
    return WriteFile(cabinet.GetRenamingNote(), QJsonDocument(note).toJson());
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
    std::set<QString> old;
    for (const FileMove &move : moves)
        old.insert(move.from);
    std::vector<FileMove> first, then; // those to a name that another one has now take two steps
    for (const FileMove &move : moves) {
        if (move.from == move.to)
            continue;
        if (!QFileInfo::exists(move.to)) {
            first.push_back(move);
            continue;
        }
        if (!old.contains(move.to))
            return Error(ErrorCode::BadArgument,
                         u"リネーム後と同名のファイルが存在します。\n名前を変更してください。\n\n"_s + move.to);
        const QFileInfo file(move.from);
        const QString between = FreePath(file.path() + u"/tmp_"_s + file.fileName());
        first.insert(first.begin(), {move.from, between});
        then.push_back({between, move.to});
    }

    std::vector<FileMove> steps = first;
    steps.insert(steps.end(), then.begin(), then.end());
    if (const Result<> noted = writeNote(cabinet, moves, steps); !noted)
        return noted;
    Moves done;
    const auto change = [&moves](CKdDatabase &db) { writePlaces(db, newPlaces(db, moves)); };
    const Result<> renamed = cabinet.ChangeWithFile(change, [&]() -> Result<> {
        int position = 0;
        for (const FileMove &step : steps) {
            if (const Result<> moved = done.Move(step.from, step.to); !moved)
                return Error(moved.error().code, moved.error().text);
            if (!progress(++position, int(steps.size())))
                return Error(ErrorCode::Cancelled);
        }
        return {};
    });
    if (!renamed)
        done.TakeBack();
    QFile::remove(cabinet.GetRenamingNote());
    if (renamed)
        emit cabinet.filesRenamed(moves);
    return renamed;
}

Result<> FollowRenaming(CKORDIADoc &cabinet, const std::vector<FileMove> &moves)
{
    const auto holdsSome = [&moves](CKdDatabase &db) {
        return !Answer([&] { return newPlaces(db, moves); }).value_or(NewPlaces()).empty();
    };
    CKdDatabase saved; // may still hold what was deleted since
    const bool concerned = holdsSome(cabinet.Db()) || (!cabinet.GetPathName().isEmpty() &&
                                                       DB2_DBOpen(cabinet.GetPathName(), saved) && holdsSome(saved));
    saved.Close();
    if (!concerned)
        return {};
    return cabinet.ChangeWithFile([&moves](CKdDatabase &db) { writePlaces(db, newPlaces(db, moves)); },
                                  [] { return Result<>(); });
}

void FinishRenaming(const QString &note, const QStringList &cabinets)
{
    QFile file(note);
    if (!file.open(QIODevice::ReadOnly))
        return;
    const QJsonObject noted = QJsonDocument::fromJson(file.readAll()).object();
    file.close();
    CKdDatabase db;
    if (std::none_of(cabinets.begin(), cabinets.end(),
                     [&db](const QString &path) { return bool(DB2_DBOpen(path, db)); }))
        return;
    const auto item = ItemId(noted[u"item"_s].toInteger());
    const bool taken = DB2_getFilenameFromitemIDDbobj(db, item).value_or({}) == noted[u"place"_s].toString();
    const QJsonArray steps = noted[u"steps"_s].toArray();
    for (qsizetype i = steps.size(); !taken && i-- > 0;)
        QFile::rename(steps[i][1].toString(), steps[i][0].toString()); // never over another file
    file.remove();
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
