#pragma once

#include "albumdb/Types.h"

#include <optional>

// One photograph often shows several products, a grey and a blue sofa: a file says nothing about which of them an item
// is. Where items have no id in common, because one comes from another cabinet, a list or a board, these tell.

struct ProductMarks
{
    QString number, name; // 品番 and 品名, as they are compared
};
ProductMarks MarksOf(const std::vector<InfoContent> &contents);

enum class Likeness {
    None,
    Renamed, // one of the two marks is the same, the other is not
    Open,    // nothing says that they differ: marks are missing
    Likely,  // one is the same, the other missing somewhere
    Full
};
Likeness Compare(const ProductMarks &a, const ProductMarks &b);

struct ProductOfFile
{
    FileLocation file;
    ProductMarks marks;
};
// Which items of an album, live or discarded, these products are: items of the same file that nothing says to be other
// ones, the most alike first, and none of them twice.
Result<std::vector<std::optional<ItemId>>>
FindProducts(CKdDatabase &db, FolderId album, const std::vector<ProductOfFile> &products, bool discarded = false);
Result<std::optional<ItemId>> FindProduct(CKdDatabase &db, FolderId album, const ProductOfFile &product);
