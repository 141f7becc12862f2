/*
 * Keeps the categories of relations and the ordered links from one item to others. A link runs one
 * way, from an item within a category to a related item; the way back is a link of its own.
 * Functions that read work inside Answer and those that write inside Change, where store::Fail
 * reports a refusal. Places count from 1, and where an order changes, it is written anew from a
 * list in the wanted order.
 */
#include "albumdb/Relations.h"

#include "albumdb/Store.h"
#include "platform/CompareKey.h"
#include "platform/Each.h"

#include <QSet>

namespace {

// The text in rest becomes part of the SQL as it stands, so values from outside belong in values,
// which fill its placeholders.
template <class... V>
std::vector<CategoryRecord> categories(CKdDatabase &db, const QByteArray &rest, const V &...values)
{
    std::vector<CategoryRecord> found;
    CKdRecordset rows(db, "SELECT CateID, CateName, CateOrder, PatternFlag FROM RelCateItem " + rest, values...);
    while (rows.MoveNext()) {
        CategoryRecord &category = found.emplace_back();
        rows.Read(category.CateID, category.CateName, category.CateOrder, category.PatternFlag);
    }
    return found;
}

// Looks for the CompareKey of the name, not its spelling, so names with equal keys are one
// category, which keeps its first spelling. A new one goes to the end: after a highest CateOrder
// of 4 it gets 5. In an empty table max gives NULL, which coalesce turns into 0, so the first gets
// 1.
CategoryId ensureCategory(CKdDatabase &db, const QString &name)
{
    const QString key = CompareKey(name);
    if (const auto found = FirstValue<CategoryId>(db, "SELECT CateID FROM RelCateItem WHERE CateKey = ?", key))
        return *found;
    db.Execute("INSERT INTO RelCateItem (CateName, CateOrder, CateKey) SELECT ?, coalesce(max(CateOrder), 0) + 1, ? "
               "FROM RelCateItem",
               name, key);
    return CategoryId(db.LastId());
}

// Places follow the list, and the CateOrder in the records is not read, so callers may leave it 0.
// A category missing from the list would keep its old place, which may then occur twice.
void setCategoryOrder(CKdDatabase &db, const std::vector<CategoryRecord> &order)
{
    int place = 0;
    for (const CategoryRecord &category : order)
        db.Execute("UPDATE RelCateItem SET CateOrder = ?, PatternFlag = ? WHERE CateID = ?", ++place,
                   category.PatternFlag, category.CateID);
}

// Without a category ?2 is NULL, and the links of all categories come. They are sorted by RelOrder
// first, so the first links of the categories stand before the second ones. An item linked in two
// categories then appears twice.
ItemIds related(CKdDatabase &db, ItemId item, std::optional<CategoryId> category)
{
    return store::Ids<ItemId>(db,
                              "SELECT RelItemID FROM Relation JOIN RelCateItem USING (CateID) WHERE itemID = ?1 AND "
                              "(?2 IS NULL OR CateID = ?2) ORDER BY RelOrder, CateOrder",
                              item, category);
}

void setRelationOrder(CKdDatabase &db, ItemId item, CategoryId category, const ItemIds &order)
{
    int place = 0;
    for (const ItemId each : order)
        db.Execute("UPDATE Relation SET RelOrder = ? WHERE itemID = ? AND CateID = ? AND RelItemID = ?", ++place, item,
                   category, each);
}

} // namespace

Result<std::vector<CategoryRecord>> DB2_GetCategoryItem(CKdDatabase &db)
{
    return Answer([&] { return categories(db, "ORDER BY CateOrder, CateID"); });
}

Result<std::vector<CategoryRecord>> DB2_GetAllCategory(CKdDatabase &db)
{
    // PatternFlag 0 sorts before 1, so categories outside the pattern come first here.
    return Answer([&] { return categories(db, "ORDER BY PatternFlag, CateOrder, CateID"); });
}

Result<CategoryId> DB2_AddCategory(CKdDatabase &db, const QString &name)
{
    return Change(db, [&] {
        if (name.isEmpty())
            store::Fail(ErrorCode::BadArgument);
        return ensureCategory(db, name);
    });
}

Result<> DB2_EditcategoryName(CKdDatabase &db, CategoryId category, const QString &name)
{
    return Change(db, [&] {
        const QString key = CompareKey(name);
        const auto other = FirstValue<CategoryId>(db, "SELECT CateID FROM RelCateItem WHERE CateKey = ?", key);
        // A new spelling with the same key is allowed, since the search then finds the category
        // itself. A key that belongs to another category is refused, and so is an id that changes
        // no row because it does not exist.
        if ((other && *other != category) ||
            db.Execute("UPDATE RelCateItem SET CateName = ?, CateKey = ? WHERE CateID = ?", name, key, category) == 0)
            store::Fail(ErrorCode::BadArgument);
    });
}

// Puts the named categories first and marks them as the pattern's; the others follow in their old
// order without the mark. With A, B, C and the pattern C, A the result is C 1, A 2, B 3. Since
// taken holds ids, a name given twice, or spelt differently with the same key, counts once, at its
// first place.
Result<> DB2_EditCategory(CKdDatabase &db, const QStringList &patternNames)
{
    return Change(db, [&] {
        std::vector<CategoryRecord> order;
        QSet<qint64> taken;
        for (const QString &name : patternNames) {
            const CategoryId id = ensureCategory(db, name);
            if (!taken.contains(qint64(id)))
                order.push_back({id, name, 0, true});
            taken.insert(qint64(id));
        }
        for (const CategoryRecord &other : categories(db, "ORDER BY CateOrder, CateID")) {
            if (!taken.contains(qint64(other.CateID)))
                order.push_back({other.CateID, other.CateName, 0, false});
        }
        setCategoryOrder(db, order);
    });
}

Result<> DB2_DelCateFile(CKdDatabase &db, CategoryId category)
{
    return Change(db, [&] {
        db.Execute("DELETE FROM RelCateItem WHERE CateID = ?", category);
        // Closes the gap: after the second of three is deleted, 1 and 3 become 1 and 2.
        setCategoryOrder(db, categories(db, "ORDER BY CateOrder, CateID"));
    });
}

Result<std::vector<ItemRecord>> DB2_GetRsobjRel(CKdDatabase &db, ItemId item, std::optional<CategoryId> category)
{
    return Answer([&] {
        return Each<std::vector<ItemRecord>>(related(db, item, category),
                                             [&](const ItemId each) { return store::NeedItem(db, each); });
    });
}

Result<ItemIds> DB2_GetarrRel(CKdDatabase &db, ItemId item, std::optional<CategoryId> category)
{
    return Answer([&] { return related(db, item, category); });
}

Result<ItemIds> ItemsRelatingTo(CKdDatabase &db, ItemId item)
{
    return Answer([&] {
        // One item may link to the other in several categories, hence DISTINCT.
        return store::Ids<ItemId>(db, "SELECT DISTINCT itemID FROM Relation WHERE RelItemID = ? ORDER BY itemID", item);
    });
}

Result<std::vector<CategoryRecord>> DB2_CatefromitemID(CKdDatabase &db, ItemId item)
{
    return Answer([&] {
        return categories(
            db, "WHERE CateID IN (SELECT CateID FROM Relation WHERE itemID = ?) ORDER BY CateOrder, CateID", item);
    });
}

Result<> DB2_regRelation(CKdDatabase &db, ItemId item, CategoryId category, ItemId other)
{
    return Change(db, [&] {
        store::NeedItems(db, {item, other});
        if (!FirstValue<int>(db, "SELECT 1 FROM RelCateItem WHERE CateID = ?", category))
            store::Fail(ErrorCode::BadArgument);
        // The new place is the number of links that the item has in this category, plus one. This
        // fits as long as the places have no gaps, which is why DB2_DelFileRel renumbers. The
        // count gives a row even when there are no links yet, so the first one gets 1. A link that
        // would break a unique key is ignored without an error.
        db.Execute("INSERT OR IGNORE INTO Relation (itemID, RelItemID, RelOrder, CateID) "
                   "SELECT ?1, ?2, count(*) + 1, ?3 FROM Relation WHERE itemID = ?1 AND CateID = ?3",
                   item, other, category);
    });
}

Result<> DB2_DelFileRel(CKdDatabase &db, ItemId item, CategoryId category, ItemId other)
{
    return Change(db, [&] {
        db.Execute("DELETE FROM Relation WHERE itemID = ? AND CateID = ? AND RelItemID = ?", item, category, other);
        store::RenumberRelations(db, item);
    });
}

Result<> DB2_DelFileRelAll(CKdDatabase &db, ItemId item)
{
    return Change(db, [&] {
        // Must be read before the deletions, since it comes from the rows that they remove.
        const ItemIds others = related(db, item, {});
        store::DeleteRelationsTo(db, {item});
        db.Execute("DELETE FROM Relation WHERE itemID = ?", item);
        ItemIds leftOver;
        for (const ItemId other : others) {
            // Asked after the deletions, as the item's own links would otherwise still count. No
            // key comes back while something still links to the other item, so just those without
            // links, in an album for relations, are deleted.
            const auto key = FirstValue<QString>(
                db,
                "SELECT FolderKey FROM Item JOIN VirtualFolder USING (vFolderID) WHERE itemID = ?1 "
                "AND NOT EXISTS (SELECT 1 FROM Relation WHERE RelItemID = ?1)",
                other);
            if (key && store::IsRelationAlbum(*key))
                leftOver.push_back(other);
        }
        store::DeleteItems(db, leftOver);
    });
}

Result<> DB2_RelationOrderChange(CKdDatabase &db, ItemId item, CategoryId category, ItemId target, bool after,
                                 const ItemIds &moved)
{
    return Change(db, [&] {
        const ItemIds before = related(db, item, category);
        const ItemIds order = store::Reordered(before, target, after, moved);
        // A list of another length would lose links or name items that are not in this category,
        // so it is refused before a place is written.
        if (order.size() != before.size())
            store::Fail(ErrorCode::BadArgument);
        setRelationOrder(db, item, category, order);
    });
}
