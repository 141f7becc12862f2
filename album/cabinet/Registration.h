#pragma once

#include "album/cabinet/DropRecords.h"

#include <optional>

namespace album {

// A file that is about to be registered. Making one asks the drive.
struct ArrivingFile
{
    explicit ArrivingFile(const Product &product);
    Product product;
    RegistFileInfo info;
};

// Those of one album, which is named by its path below the target.
struct FilesForAlbum
{
    QString album; // "" for the target itself
    std::vector<ArrivingFile> files;
};

// Finds the files that can be registered, in the order in which people count. A folder becomes an album, and so do
// the folders in it; a list in it tells of its products. Links to folders are not followed. Runs on any thread.
struct FoundFiles
{
    std::vector<FilesForAlbum> albums;
    QStringList refused; // dropped files of other kinds, and what has a name that no program can read
    int count = 0;
};
FoundFiles CollectFiles(const std::vector<Product> &dropped, const std::function<bool()> &goOn = {});
// The same while the windows stay alive: network drives take their time. None when the user stops it.
std::optional<FoundFiles> CollectBeside(const std::vector<Product> &dropped);

// Items whose product is known otherwise than a list or a drop tells now.
struct NewContents
{
    ItemId item{};
    std::vector<InfoContent> contents;
};

// What happens to files that their album holds already, as the same product.
enum class SameFile { Add, Replace, Skip, Cancel };

struct Registered
{
    ItemIds items;                   // new or to be renewed: their pictures are still to be made
    ItemIds first;                   // those in the target album itself
    std::optional<FolderId> album{}; // of the first folder with files
    ItemIds all{};                   // the item of each file, new or not
    std::vector<NewContents> others{};
};

// Enters the files in one go, with what is known about their products; their pictures follow by PictureFiller. Before:
// the item at whose place they were dropped. ask is called once, with the files that are there already.
Result<Registered> RegisterFiles(CKdDatabase &db, FolderId album, const FoundFiles &files, std::optional<ItemId> before,
                                 const std::function<SameFile(const QStringList &files)> &ask,
                                 const Progress &progress = {});

// Another product takes the place of an item's. What the user has written about the item stays.
Result<std::vector<NewContents>> ReplaceProduct(CKdDatabase &db, ItemId item, const Product &product);

// The album's items of other files that have a value which the dictionary wants only once, such as a product number.
Result<ItemIds> ItemsWithSameInformation(CKdDatabase &db, CKdDatabase &dictionary, FolderId album, const QString &file,
                                         const std::vector<InfoContent> &contents);

} // namespace album
