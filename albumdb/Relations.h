#pragma once

#include "albumdb/Types.h"

#include <optional>

// Items relate to others under a category. Files from outside become items of the relation album, the root
// album's path + "関連付け\".

Result<std::vector<CategoryRecord>> DB2_GetCategoryItem(CKdDatabase &db); // by CateOrder
Result<std::vector<CategoryRecord>> DB2_GetAllCategory(CKdDatabase &db);  // the user's own first, then the pattern's
Result<CategoryId> DB2_AddCategory(CKdDatabase &db, const QString &name); // or the one of that name
Result<> DB2_EditcategoryName(CKdDatabase &db, CategoryId category, const QString &name);
Result<> DB2_EditCategory(CKdDatabase &db,
                          const QStringList &patternNames);     // these first, as the pattern's; none is deleted
Result<> DB2_DelCateFile(CKdDatabase &db, CategoryId category); // with its relations

// Related items in their order; no category: one entry for each relation.
Result<std::vector<ItemRecord>> DB2_GetRsobjRel(CKdDatabase &db, ItemId item, std::optional<CategoryId> category = {});
Result<ItemIds> DB2_GetarrRel(CKdDatabase &db, ItemId item, std::optional<CategoryId> category = {});
Result<ItemIds> ItemsRelatingTo(CKdDatabase &db, ItemId item); // the other way round
Result<std::vector<CategoryRecord>> DB2_CatefromitemID(CKdDatabase &db, ItemId item);

Result<> DB2_regRelation(CKdDatabase &db, ItemId item, CategoryId category, ItemId related); // last; twice is once
Result<> DB2_DelFileRel(CKdDatabase &db, ItemId item, CategoryId category, ItemId related);
Result<> DB2_DelFileRelAll(CKdDatabase &db, ItemId item); // both ways, with copies that nothing else needs
Result<> DB2_RelationOrderChange(CKdDatabase &db, ItemId item, CategoryId category, ItemId target, bool after,
                                 const ItemIds &moved);
