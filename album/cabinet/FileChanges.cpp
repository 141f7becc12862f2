#include "album/cabinet/FileChanges.h"

#include "album/cabinet/KORDIADoc.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Items.h"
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

// The names of the folders that lead to a file.
QStringList foldersOf(const FileLocation &file)
{
    return QStringList(file.drive) + file.Path.split(file.drive == "/"_L1 ? u'/' : u'\\', Qt::SkipEmptyParts);
}

QString below(const QString &folder, const QString &name)
{
    return folder.endsWith(u'/') || folder.endsWith(u'\\') ? folder + name : folder + u'/' + name;
}

QString textOf(const QStringList &folders)
{
    if (folders.isEmpty())
        return {};
    const bool native = folders.first() == "/"_L1;
    return native ? u'/' + folders.mid(1).join(u'/') : folders.join(u'\\');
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

Result<> RenameFiles(CKORDIADoc &cabinet, const std::vector<FileMove> &moves, const DBProgress &progress)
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
            if (progress && !progress(++position, int(steps.size())))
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

Result<QStringList> CopyFiles(const QStringList &files, const QString &folder, bool overwrite,
                              const DBProgress &progress)
{
    QStringList failed;
    std::set<QString> written; // and those that are copied: none of them may be lost
    for (const QString &file : files) {
        if (QFileInfo(file).canonicalPath() == QFileInfo(folder).canonicalFilePath())
            written.insert(folder + u'/' + QFileInfo(file).fileName());
    }
    for (qsizetype i = 0; i < files.size(); ++i) {
        if (progress && !progress(int(i), int(files.size())))
            return Error(ErrorCode::Cancelled);
        const QFileInfo file(files[i]);
        const QString wanted = folder + u'/' + file.fileName();
        if (file.canonicalFilePath() == QFileInfo(wanted).canonicalFilePath())
            continue; // it lies there
        if (!written.contains(wanted) && !overwrite && QFileInfo::exists(wanted))
            continue;
        const QString target = FreePath(wanted, [&](const QString &path) {
            return written.contains(path) || (path != wanted && QFileInfo::exists(path));
        });
        if (CopyFileOrFail(file.filePath(), target, !overwrite))
            written.insert(target);
        else
            failed += file.filePath();
    }
    return failed;
}

bool CanTurn(const QString &path)
{
    return MatchFileExtension(path, u"*.kvc;*.bmp;*.jpg;*.jpeg;*.png;*.tif;*.tiff;*.gif;"_s);
}

Result<QString> CommonFolder(CKdDatabase &db)
{
    return Answer([&] {
        std::optional<QStringList> common;
        for (const ItemRecord &item : Need(AllFileItems(db))) {
            const QStringList folders = foldersOf(item);
            if (!common)
                common = folders;
            qsizetype same = 0;
            while (same < std::min(common->size(), folders.size()) && common->at(same) == folders[same])
                ++same;
            common->resize(same);
        }
        return textOf(common.value_or(QStringList()));
    });
}

Result<> ChangeFolder(CKdDatabase &db, const QString &from, const QString &to)
{
    return Change(db, [&] {
        const qsizetype above = foldersOf(FileLocation::fromText(below(from, u"x"_s))).size();
        for (const ItemRecord &item : Need(AllFileItems(db))) {
            const QStringList rest = foldersOf(item).mid(above) + QStringList(item.fileName());
            const QString moved = below(to, rest.join(u'/'));
            if (!QFileInfo::exists(moved) && QFileInfo::exists(DB2_getFilenameFromitemID(item)))
                continue; // only others were moved
            Need(DB2_EditFilename(db, {item.itemID}, FileLocation::fromText(moved)));
        }
    });
}

} // namespace album
