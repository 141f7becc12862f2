/*
 * Reads, writes and exports thumbnails, fills in pictures that a saved cabinet lacks from its work
 * copy, and changes the order of items. Statements on thumbnail rows and places are left to the
 * store functions, whose exceptions end in Answer() or Change(). Ordering first builds the
 * complete list of ids as wished and then has SetOrder number it from 1.
 */
#include "albumdb/Thumbnails.h"

#include "albumdb/Items.h"
#include "albumdb/Store.h"
#include "platform/WriteFile.h"

Result<std::optional<ThumbnailRecord>> DB2_DBSearchThumb(CKdDatabase &db, ItemId item)
{
    // An item without a thumbnail is a success with an empty value, not an error.
    return Answer([&] { return store::ReadThumbnail(db, item); });
}

Result<> DB2_SaveDBFromFile(CKdDatabase &db, ItemId item, const ThumbnailRecord &thumbnail)
{
    return Change(db, [&] {
        // Makes an unknown item fail with BadArgument before anything is written.
        store::NeedItem(db, item);
        store::WriteThumbnail(db, item, thumbnail);
    });
}

Result<ThumbnailKind> DB2_WriteFileFromDB(CKdDatabase &db, ItemId item, const QString &filePath)
{
    return Answer([&] {
        const std::optional<ThumbnailRecord> thumbnail = store::ReadThumbnail(db, item);
        if (!thumbnail)
            store::Fail(ErrorCode::BadArgument);
        const QByteArray &bytes = thumbnail->ThumbBin;
        // The first two bytes decide the kind, not ThumbExtension. Other contents, empty ones
        // included, fail before a file is written.
        const bool bitmap = bytes.startsWith("BM");
        if (!bitmap && !bytes.startsWith("KV"))
            store::Fail(ErrorCode::CannotDecode);
        if (const Result<> written = WriteFile(filePath, bytes); !written)
            store::Fail(ErrorCode::CannotWrite, written.error().text);
        return bitmap ? ThumbnailKind::Bitmap : ThumbnailKind::Layered;
    });
}

Result<ItemIds> ItemsWithoutPicture(CKdDatabase &db)
{
    return Answer([&] {
        // The inner join leaves out items that have no thumbnail row at all.
        return store::Ids<ItemId>(db, "SELECT itemID FROM Item JOIN Thumbnail USING (itemID) "
                                      "WHERE Media = '' AND itemType = 1 AND ThumbExtension = '' ORDER BY itemID");
    });
}

Result<> CompletePictures(CKdDatabase &work, CKdDatabase &saved, const Progress &progress)
{
    return Change(saved, [&] {
        const ItemIds lacking = Need(ItemsWithoutPicture(saved));
        store::Steps steps(progress, int(lacking.size()), {&saved});
        for (const ItemId id : lacking) {
            const std::optional<ItemRecord> item = Need(DB2_GetRsobjfromitemID(work, id));
            const std::optional<ThumbnailRecord> picture = store::ReadThumbnail(work, id);
            // The item may have been deleted or pointed to another file in the meantime; equal
            // keys make sure that the picture belongs to the file the saved item names.
            if (item && picture && !picture->ThumbBin.isEmpty() && item->key() == store::NeedItem(saved, id).key())
                Need(DB2_DBEditFI(saved, id, {*item, *picture}));
            // Skipped items count too, so that the progress reaches its total.
            steps.Next();
        }
    });
}

Result<> DB2_OrderChange(CKdDatabase &db, ItemId target, bool after, const ItemIds &moved)
{
    return Change(db, [&] {
        const ItemRecord place = store::NeedItem(db, target);
        // The list must be the whole dustbin or the whole live album of the target, since its
        // places are given anew from 1.
        const ItemIds neighbours =
            place.SelectFlag
                ? store::Ids<ItemId>(db, "SELECT itemID FROM Item WHERE SelectFlag = 1 ORDER BY ThumbOrder")
                : store::Ids<ItemId>(
                      db, "SELECT itemID FROM Item WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY ThumbOrder",
                      place.vFolderID);
        const ItemIds order = store::Reordered(neighbours, target, after, moved);
        if (order.size() != neighbours.size()) // one of them lies elsewhere
            store::Fail(ErrorCode::BadArgument);
        store::SetOrder(db, order);
    });
}

Result<> DB2_SetSort(CKdDatabase &db, FolderId album, const std::vector<SortKey> &keys, const Progress &progress)
{
    return Change(db, [&] {
        store::Steps steps(progress, 2, {&db});
        // Indexed by the value of SortKey's field, so the order here must follow that enum.
        static const QByteArray fields[] = {"counted(Filename)", "fold(Extension)", "(FileSizeUpper << 32 | FileSize)",
                                            "Stamp"};
        QByteArray order;
        for (const SortKey &key : keys)
            order += fields[int(key.field)] + (key.descending ? " DESC, " : ", ");
        // ThumbOrder comes last, so that items with equal keys keep their present order; without
        // keys nothing moves.
        const ItemIds sorted = store::Ids<ItemId>(
            db, "SELECT itemID FROM Item WHERE vFolderID = ? AND SelectFlag = 0 ORDER BY " + order + "ThumbOrder",
            album);
        steps.Next();
        store::SetOrder(db, sorted);
    });
}

Result<int> DB2_GetThumbOrderMax(CKdDatabase &db, FolderId album)
{
    // The count is the highest place as long as the album is numbered without gaps.
    return Answer([&] { return store::CountLive(db, album); });
}
