/*
 * Renames files on disk and in the cabinets that hold them, so that a run cut off halfway can be
 * completed or undone. Plan sorts the moves into two stages, WritePlaces enters the new places in
 * one cabinet and picks a witness there, OnDisk renames stage by stage, and End settles the
 * outcome. Keep rewrites the note before a stage is begun or taken back; after a restart Finish
 * reads it and lets the witnesses decide the direction.
 */
#include "album/cabinet/Renaming.h"

#include "albumdb/CabinetFile.h"
#include "albumdb/Items.h"
#include "platform/Each.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

QJsonArray toJson(const std::vector<FileMove> &moves)
{
    return Each<QJsonArray>(moves, [](const FileMove &move) { return QJsonArray{move.from, move.to}; });
}

std::vector<FileMove> movesOf(const QJsonValue &value)
{
    return Each<std::vector<FileMove>>(value.toArray(), [](const QJsonValue &move) {
        return FileMove{move[0].toString(), move[1].toString()};
    });
}

} // namespace

Result<Renaming> Renaming::Plan(const QString &note, const std::vector<FileMove> &moves)
{
    Renaming renaming;
    renaming.m_note = note;
    // All names in the moves' old column, collected first so that the order of the moves does not
    // matter. With a to b and b to c, b exists but is about to be given up: the first stage does a
    // to tmp_a and b to c, the second tmp_a to b.
    auto old = Each<std::set<QString>>(moves, &FileMove::from);
    Stage first, then;
    for (const FileMove &move : moves) {
        if (move.from == move.to)
            continue;
        renaming.m_moves.push_back(move);
        if (!QFileInfo::exists(move.to)) {
            first.push_back(move);
            continue;
        }
        if (!old.contains(move.to))
            return Error(ErrorCode::BadArgument,
                         u"リネーム後と同名のファイルが存在します。\n名前を変更してください。\n\n"_s + move.to);
        const QFileInfo file(move.from);
        const QString between = FreePath(file.path() + u"/tmp_"_s + file.fileName());
        first.push_back({move.from, between});
        then.push_back({between, move.to});
    }
    renaming.m_planned = {first, then};
    return renaming;
}

void Renaming::WritePlaces(CKdDatabase &db)
{
    // With a to b and b to c, a search for b after the first edit would also find the items just
    // moved there, and send them on to c.
    std::vector<std::pair<ItemIds, const FileMove *>> found; // all of them before the first one changes
    for (const FileMove &move : m_moves) {
        auto items = Each<ItemIds>(Need(DB2_GetFullPathRsobj(db, FileLocation::fromText(move.from))),
                                   &ItemRecord::itemID);
        if (!items.empty())
            found.emplace_back(items, &move);
    }
    for (const auto &[items, move] : found)
        Need(DB2_EditFilename(db, items, FileLocation::fromText(move->to)));
    // One item can speak for the whole cabinet as long as the caller makes these edits in one
    // Change, as Finish does. A cabinet with none of the files leaves no witness and has no say
    // later.
    if (!found.empty())
        m_witnesses.push_back({db.GetName(), qint64(found.front().first.front()), found.front().second->to});
}

Result<> Renaming::OnDisk(const Progress &progress)
{
    const auto total = int(m_planned[0].size() + m_planned[1].size());
    int position = 0;
    for (const Stage &stage : m_planned) {
        // Noted before its first file moves, so that no renamed file is ever unknown to the note.
        // Keep also writes the witnesses, which is why WritePlaces has to come before.
        m_begun.push_back(stage);
        if (const Result<> kept = Keep(); !kept)
            return kept;
        for (const FileMove &step : stage) {
            if (!QFileInfo::exists(step.from))
                return Error(ErrorCode::NoSuchFile);
            if (!QFile::rename(step.from, step.to)) // never over another file
                return Error(ErrorCode::CannotWrite);
            // Cancelling counts even after the last step. Files already renamed stay so until
            // End(false).
            if (!progress(++position, total))
                return Error(ErrorCode::Cancelled);
        }
    }
    return {};
}

void Renaming::End(bool done)
{
    // The note goes last: if taking back is cut off, Finish still finds it at the next start.
    if (!done)
        TakeBack();
    QFile::remove(m_note);
}

void Renaming::TakeBack()
{
    // Last stage first, since tmp_a must leave b before c can become b again. The note shrinks
    // along with m_begun: if it still listed tmp_a to b once b had its old file back, a restart
    // would see b without tmp_a and move the wrong file.
    for (; !m_begun.empty(); m_begun.pop_back()) {
        (void)Keep(); // this may be cut off, too
        for (const FileMove &step : m_begun.back()) {
            if (QFileInfo::exists(step.to) && !QFileInfo::exists(step.from))
                QFile::rename(step.to, step.from);
        }
    }
}

Result<> Renaming::Keep() const
{
    QJsonArray stages, witnesses;
    for (const Stage &stage : m_begun)
        stages.append(toJson(stage));
    for (const Witness &witness : m_witnesses)
        witnesses.append(QJsonArray{witness.cabinet, witness.item, witness.place});
    const QJsonObject note{{u"moves"_s, toJson(m_moves)}, {u"stages"_s, stages}, {u"witnesses"_s, witnesses}};
    return WriteFile(m_note, QJsonDocument(note).toJson());
}

// m_planned is not in the note, so what comes back can be taken back or written into cabinets, but
// not run through OnDisk.
Renaming Renaming::Read(const QString &note)
{
    Renaming renaming;
    renaming.m_note = note;
    // An unreadable note gives empty lists; Finish then has nothing to undo and just removes it.
    const QJsonObject read = QJsonDocument::fromJson(ReadFile(note).value_or({})).object();
    renaming.m_moves = movesOf(read[u"moves"_s]);
    for (const QJsonValue &stage : read[u"stages"_s].toArray())
        renaming.m_begun.push_back(movesOf(stage));
    for (const QJsonValue &witness : read[u"witnesses"_s].toArray())
        renaming.m_witnesses.push_back({witness[0].toString(), witness[1].toInteger(), witness[2].toString()});
    return renaming;
}

// The cabinets learn the new places one after the other, once all files have their names: where one knows them, the
// others follow it.
void Renaming::Finish(const QString &note)
{
    if (!QFileInfo::exists(note))
        return;
    Renaming renaming = Read(note);
    bool isDone = false;
    QStringList behind;
    for (const Witness &witness : renaming.m_witnesses) {
        CKdDatabase db;
        if (!DB2_DBOpen(witness.cabinet, db))
            continue;
        // A failed lookup counts as not knowing, while a cabinet that does not open is passed
        // over.
        const bool knows = DB2_getFilenameFromitemIDDbobj(db, ItemId(witness.item)).value_or({}) == witness.place;
        isDone = isDone || knows;
        if (!knows)
            behind += witness.cabinet;
    }
    if (isDone) {
        // Only after all witnesses were asked is it clear whether the others must follow. The
        // separate list also matters because WritePlaces appends to m_witnesses.
        for (const QString &cabinet : behind) {
            CKdDatabase db;
            if (DB2_DBOpen(cabinet, db))
                (void)Change(db, [&] { renaming.WritePlaces(db); });
        }
    }
    renaming.End(isDone);
}

} // namespace album
