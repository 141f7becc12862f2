/*
 * Decides which items of an album are the same products as those of a list or another cabinet.
 * FindProducts gathers the products by file, reads the marks of the album's items of that file,
 * and pairUp joins the two sides by the Likeness that Compare gives them.
 */
#include "albumdb/SameProduct.h"

#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "platform/CompareKey.h"

using namespace Qt::StringLiterals;

namespace {

// One round for each likeness, the best first, so that a vague match cannot take an item from an
// exact one. If "A1" without a name arrives before "A1, Sofa" and only "A1, Sofa" is there, the
// second gets it and the first stays without a partner. Renamed and None never pair.
std::vector<std::optional<size_t>> pairUp(const std::vector<ProductMarks> &arriving,
                                          const std::vector<ProductMarks> &there)
{
    std::vector<std::optional<size_t>> partners(arriving.size());
    std::vector<bool> taken(there.size());
    for (const Likeness likeness : {Likeness::Full, Likeness::Likely, Likeness::Open}) {
        for (size_t a = 0; a < arriving.size(); ++a) {
            for (size_t t = 0; !partners[a] && t < there.size(); ++t) {
                if (taken[t] || Compare(arriving[a], there[t]) != likeness)
                    continue;
                partners[a] = t;
                taken[t] = true;
            }
        }
    }
    return partners;
}

} // namespace

ProductMarks MarksOf(const std::vector<InfoContent> &contents)
{
    ProductMarks marks;
    // If a name comes twice, its last value counts.
    for (const InfoContent &content : contents) {
        const QString key = CompareKey(content.Contents.trimmed()); // lists often fill their columns with spaces
        if (SameText(content.InfoName, u"品番"_s))
            marks.number = key;
        else if (SameText(content.InfoName, u"品名"_s))
            marks.name = key;
    }
    return marks;
}

Likeness Compare(const ProductMarks &a, const ProductMarks &b)
{
    int same = 0, other = 0;
    // A mark counts as same or other only where both sides have it. "A1, Sofa" against "A1"
    // without a name gives same 1 and other 0, so Likely; against "A1, Chair" it gives 1 and 1, so
    // Renamed.
    for (const auto mark : {&ProductMarks::number, &ProductMarks::name}) {
        same += a.*mark == b.*mark && !(a.*mark).isEmpty();
        other += a.*mark != b.*mark && !(a.*mark).isEmpty() && !(b.*mark).isEmpty();
    }
    if (other)
        return same ? Likeness::Renamed : Likeness::None;
    // Two products without any marks are equal too, and so Full.
    if (a.number == b.number && a.name == b.name)
        return Likeness::Full;
    return same ? Likeness::Likely : Likeness::Open;
}

Result<std::vector<std::optional<ItemId>>> FindProducts(CKdDatabase &db, FolderId album,
                                                        const std::vector<ProductOfFile> &products, bool discarded)
{
    return Answer([&] {
        // Products of one file compete for the same items and must be paired in one go, or two of
        // them could get the same one.
        std::map<QString, std::vector<size_t>> byFile;
        for (size_t i = 0; i < products.size(); ++i)
            byFile[products[i].file.key()].push_back(i);
        std::vector<std::optional<ItemId>> found(products.size());
        for (const auto &[file, places] : byFile) {
            std::vector<ItemId> items;
            std::vector<ProductMarks> arriving, there;
            for (const ItemRecord &item : Need(DB2_GetFullPathRsobj(db, products[places.front()].file, album))) {
                if (item.SelectFlag != discarded)
                    continue;
                items.push_back(item.itemID);
                there.push_back(MarksOf(Need(DB2_GetInfoItemConAll(db, item.itemID))));
            }
            for (const size_t place : places)
                arriving.push_back(products[place].marks);
            const auto partners = pairUp(arriving, there);
            // partners follows the order of places; places[i] leads back to the product's position
            // in the caller's list. Products without a partner stay empty.
            for (size_t i = 0; i < places.size(); ++i) {
                if (partners[i])
                    found[places[i]] = items[*partners[i]];
            }
        }
        return found;
    });
}

Result<std::optional<ItemId>> FindProduct(CKdDatabase &db, FolderId album, const ProductOfFile &product)
{
    return Answer([&] { return Need(FindProducts(db, album, {product})).front(); });
}
