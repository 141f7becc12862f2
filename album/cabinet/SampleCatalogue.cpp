/*
 * Registers each sample product's file in the album of its room, all within one Change, and
 * returns the new item ids in product order. The dictionary is matched afterwards, on the finished
 * contents.
 */
#include "album/cabinet/SampleCatalogue.h"

#include "album/cabinet/KORDIADoc.h"
#include "album/cabinet/Registration.h"
#include "albumdb/Albums.h"
#include "albumdb/SampleProducts.h"

using namespace Qt::StringLiterals;

namespace album {

Result<ItemIds> FillSampleCatalogue(CKORDIADoc &cabinet)
{
    const Result<std::vector<SampleProduct>> products = ReadSampleProducts();
    if (!products)
        return products.error();
    CKdDatabase &db = cabinet.Db();
    Result<ItemIds> filled = Change(db, [&] {
        const QString root = Need(RootAlbum(db)).FolderName;
        ItemIds items;
        for (const SampleProduct &product : *products) {
            const FolderId album = Need(DB2_DBRegisterFO(db, root + product.room));
            const Registered done = Need(
                RegisterFiles(db, album, CollectFiles({{product.file, product.contents}}), {}, {}));
            items.insert(items.end(), done.items.begin(), done.items.end());
        }
        // Looked up rather than assumed: where no album has this name, nothing is deleted.
        if (const auto first = Need(DB2_getvFolderID(db, root + u"新しいアルバム1"_s)))
            Need(DB2_DBFolderDelete(db, *first));
        return items;
    });
    // After a failed Change the empty Result passes as matched, so that the error in filled is the
    // one returned.
    if (const Result<> matched = filled ? cabinet.MatchDictionary() : Result<>(); !matched)
        return matched.error();
    return filled;
}

} // namespace album
