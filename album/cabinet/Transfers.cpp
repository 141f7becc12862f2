/*
 * Moves or copies items and albums within a cabinet or between two, and saves an album as a
 * cabinet of its own. Whether both sides are the same cabinet is told by the address of the
 * database object. The target is changed first, in one Change; only when that has succeeded does a
 * move between cabinets discard anything in the source, so a failure in between leaves the data in
 * both.
 */
#include "album/cabinet/Transfers.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Copy.h"
#include "albumdb/Dustbin.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Thumbnails.h"
#include "common/ProgramTitle.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"
#include "platform/Paths.h"

#include <QGuiApplication>
#include <QUuid>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// For use inside a Change or Answer body, which hands the error on as its Result.
[[noreturn]] void refuse(const QString &text)
{
    throw CKdException{Error(ErrorCode::BadArgument, text)};
}

} // namespace

Result<ItemIds> TransferItems(const ItemTransfer &t, const Progress &progress)
{
    const bool same = &t.from == &t.to;
    const Result<ItemIds> arrived = Change(t.to, [&] {
        ItemIds items = t.items;
        // A move within the cabinet keeps the item ids; a copy yields new ones, so items is
        // replaced by what arrived.
        if (same && !t.copy) {
            Need(DB2_AllFileMove(t.to, items, t.album, progress));
        } else {
            if (!same)
                Need(DB2_unionInfoItem(t.to, t.from));
            items = Need(DB2_AllFileCopy(t.from, items, t.to, t.album, progress));
        }
        std::erase_if(items, [&](ItemId item) { return !Need(DB2_GetRsobjfromitemID(t.to, item)); }); // gave way
        if (t.before && !items.empty())
            Need(DB2_OrderChange(t.to, *t.before, false, items));
        return items;
    });
    // Within one cabinet the move is already complete, and a copy leaves its source alone.
    if (!arrived || same || t.copy)
        return arrived;
    const Result<> discarded = DB2_AddSelectFlag(t.from, t.items);
    return discarded ? arrived : discarded.error();
}

Result<QString> MakeCopyAlbumName(CKdDatabase &db, FolderId parent, const QString &name)
{
    return Answer([&] {
        const QString above = Need(DB2_GetFNameFromvFolderID(db, parent));
        return FreeName(name, [&](const QString &free) { return Need(DB2_CheckRegisterFolder(db, above + free)); },
                        {u"コピー(%2)～%1"_s, 1});
    });
}

Result<FolderId> TransferAlbum(const AlbumTransfer &t, const Progress &progress)
{
    const bool same = &t.from == &t.to;
    const Result<FolderId> arrived = Change(t.to, [&] {
        const QString source = t.album ? Need(DB2_GetFNameFromvFolderID(t.from, *t.album))
                                       : Need(RootAlbum(t.from)).FolderName;
        const QString target = Need(DB2_GetFNameFromvFolderID(t.to, t.parent));
        const QString sourceKey = CompareKey(source), targetKey = CompareKey(target);
        // Refuses an album going into itself or below, such as 居間 into 居間\北, and one going where
        // it already is. This holds for copies too, but not between cabinets, where equal paths
        // mean different albums.
        if (same && (targetKey.startsWith(sourceKey) || targetKey == CompareKey(ParentAlbumPath(source))))
            refuse(u"アルバムを移動できません。\n送り側と受け側のアルバムが同じです。"_s);
        const QString own = LastAlbumName(source);
        const QString name = Need(MakeCopyAlbumName(t.to, t.parent, own));
        const QString longest = Need(DB2_GetFolderMax(t.from, t.album));
        // Swaps the old parent and name in the longest path for the new ones. With target 10, name
        // 8, longest 40, old parent 12 and own name 3, the result is 10 + 8 + 40 - 12 - 3 = 43
        // characters.
        if (target.size() + name.size() + longest.size() - ParentAlbumPath(source).size() - own.size() >
            longestAlbumPath)
            refuse(u"コピー、移動後の最大アルバムフルパス名が長すぎるため、\nコピー、移動を行うことができません。"_s);
        // Empty when the album keeps its own name.
        const QString newName = name == own ? QString() : name;
        if (same && !t.copy) {
            Need(DB2_DBFoldercopyReNameMove(t.to, *t.album, t.parent, newName, progress));
            return *t.album;
        }
        if (!same)
            Need(DB2_unionInfoItem(t.to, t.from));
        return Need(DB2_DBFoldercopyReName(t.from, t.album, t.to, t.parent, newName, progress));
    });
    // Without an album everything was taken, and the source keeps it even on a move.
    if (arrived && !same && !t.copy && t.album) {
        if (const Result<> removed = DB2_SelectFlagAlbum(t.from, *t.album, true); !removed)
            return removed.error();
    }
    return arrived;
}

Result<> SaveAlbumAsCabinet(CKdDatabase &db, FolderId album, const QString &path, const Progress &progress)
{
    // Built under a unique temporary name, so that path is not touched before DB2_DBSave.
    const QString growing = Folders::temporary() + u'/' + QUuid::createUuid().toString(QUuid::Id128) + u".mms"_s;
    CKdDatabase made;
    const Result<> saved = Answer([&] {
        Need(DB2_DBCreate(growing));
        Need(DB2_DBOpenExclude(growing, made));
        Need(DB2_InVersion(made, ProgramName(), QGuiApplication::applicationVersion()));
        Need(DB2_SetPattern(made, Need(DB2_GetPattern(db))));
        Need(DB2_SetPatternCate(made, Need(DB2_GetPatternCate(db))));
        Need(DB2_DBCabinetCopy(db, album, made, progress));
        Need(DB2_DBSave(made, path, [&path](CKdDatabase &copy) {
            return DB2_DBChangeAlbumname(copy, AlbumNameOf(QFileInfo(path).completeBaseName()));
        }));
    });
    // Reached after a failure as well, because Answer returns it as a Result. The file is closed
    // before it is removed.
    made.Close();
    CKdDatabase::RemoveFile(growing);
    return saved;
}

} // namespace album
