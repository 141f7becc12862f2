#pragma once

#include "album/cabinet/DropRecords.h"

#include <optional>

namespace album {

// Files of one album that are about to be registered. The album is named by its path below the target.
struct FilesForAlbum
{
    QString album; // "" for the target itself
    QStringList files;
};

// Finds the files that can be registered, in the order in which people count. A folder becomes an album, and so do
// the folders in it. Links to folders are not followed. Runs on any thread.
struct FoundFiles
{
    std::vector<FilesForAlbum> albums;
    QStringList refused; // dropped files of other kinds
    int count = 0;
};
FoundFiles CollectFiles(const QStringList &paths, const std::function<bool()> &goOn = {});
// The same while the windows stay alive: network drives take their time. None when the user stops it.
std::optional<FoundFiles> CollectBeside(const QStringList &paths);

// What happens to files that their album holds already, as the same product.
enum class SameFile { Add, Replace, Skip, Cancel };

struct Registered
{
    ItemIds items;                   // new or to be renewed: their pictures are still to be made
    ItemIds first;                   // those in the target album itself
    std::optional<FolderId> album{}; // of the first folder
    ItemIds products{};              // for each product its item, new or not
};

// Enters the files in one go; their pictures follow by PictureFiller. Before: the item at whose place they were
// dropped. ask is called once, with the files that are there already. Products tell apart what shares a photograph.
Result<Registered> RegisterFiles(CKdDatabase &db, FolderId album, const FoundFiles &files, std::optional<ItemId> before,
                                 const std::function<SameFile(const QStringList &files)> &ask,
                                 const Progress &progress = {}, const std::vector<Product> &products = {});

// Another file takes the place of an item's. What the user has written about the item stays.
Result<> ReplaceFile(CKdDatabase &db, ItemId item, const QString &path);

// The album's items of other files that have a value which the dictionary wants only once, such as a product number.
Result<ItemIds> ItemsWithSameInformation(CKdDatabase &db, CKdDatabase &dictionary, FolderId album, const QString &file,
                                         const std::vector<InfoContent> &contents);

// Products tell their items what they know. Items that know something else keep it: they are returned with what is new.
struct DescribedItem
{
    ItemId item{};
    Product product;
};
struct NewContents
{
    ItemId item{};
    std::vector<InfoContent> contents;
};
Result<std::vector<NewContents>> DescribeProducts(CKdDatabase &db, const std::vector<DescribedItem> &described);

} // namespace album
