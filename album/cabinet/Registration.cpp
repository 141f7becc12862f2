/*
 * Brings dropped files and folders into a cabinet's albums in two stages. The first walks the
 * folders, joins files with their lists and notes size and date; it needs no database and can run
 * beside the windows. The second works inside one Change: it finds or makes the albums, looks up
 * which products are there, asks once about them, enters the files and then adds what is known
 * about the products. Information that differs from what an item already has is handed back to the
 * caller instead of being written.
 */
#include "album/cabinet/Registration.h"

#include "album/cabinet/FileKinds.h"
#include "album/cabinet/ProductList.h"
#include "albumdb/Albums.h"
#include "albumdb/Dustbin.h"
#include "albumdb/InfoDatabases.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/SameProduct.h"
#include "albumdb/Thumbnails.h"
#include "albumdb/WorkBeside.h"
#include "common/LongWork.h"
#include "platform/CompareKey.h"
#include "platform/Cp932.h"
#include "platform/Paths.h"

#include <QDir>

#include <algorithm>
#include <filesystem>
#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int filesAStep = 100; // between two signs of life

// Gathers the result of one collection. The list of albums grows during the walk, so a place in it
// is kept as an index, not as a reference. A folder's album stands before those of its inner
// folders.
struct Walk
{
    FoundFiles found;
    std::function<bool()> goOn;

    void addFolder(const QString &folder, const QString &album)
    {
        // Asked once per folder, before it is read. A stop keeps what was found until then, and
        // the loops further up ask again for each folder they have left.
        if (goOn && !goOn())
            return;
        const size_t own = found.albums.size();
        found.albums.push_back({album, {}});
        for (const Product &product : ProductsIn(folder))
            add(own, product);
        refuseUnreadable(folder);
        QFileInfoList inner = QDir(folder).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks);
        std::ranges::sort(inner, ComesBefore, &QFileInfo::fileName);
        for (const QFileInfo &each : inner)
            addFolder(each.filePath(), album + u'\\' + AlbumNameOf(each.fileName()));
    }

    void add(size_t album, const Product &product)
    {
        found.albums[album].files.emplace_back(product);
        ++found.count;
    }

    // Archives that were packed on another system bring names that no list of files shows.
    void refuseUnreadable(const QString &folder)
    {
        std::error_code failed; // the drive may go at any moment
        std::filesystem::directory_iterator entry(QFile::encodeName(folder).toStdString(), failed);
        for (; !failed && entry != std::filesystem::directory_iterator(); entry.increment(failed)) {
            const QByteArray name = QByteArray::fromStdString(entry->path().filename().string());
            // Kept apart from failed, so that an entry that cannot be examined does not end the
            // loop.
            std::error_code unknown;
            if (const QString text = DecodeText(name);
                !name.isValidUtf8() && (entry->is_directory(unknown) || KindOf(text)))
                found.refused += u"%1（文字コードの違う名前です。変更すると登録できます）"_s.arg(text);
        }
    }
};

// Folders that lie too deep for an album share that of the folder above them. One that is called as the album of
// relations gets a name under which it can be seen.
QString fittingPath(QString album, const QString &target)
{
    // For the target "A\" and the album "A\新作\春", end is the backslash behind 新作. So the folder
    // directly below the target is compared, and the addition goes behind its name instead of the
    // end of the path.
    const qsizetype first = album.indexOf(u'\\', target.size()), end = first < 0 ? album.size() : first;
    if (target.count(u'\\') == 1 && SameText(album.mid(target.size(), end - target.size()), relationAlbumName))
        album.insert(end, u"(2)"_s);
    // Takes folders off the end, "A\新作\春" to "A\新作" and then to "A\", and stops at the target even
    // if that is too long itself.
    while (album.size() > target.size() && album.size() >= longestAlbumPath)
        album.truncate(std::max(album.lastIndexOf(u'\\'), target.size()));
    return album;
}

bool saysOther(const std::vector<InfoContent> &known, const std::vector<InfoContent> &given)
{
    // Empty values say nothing, and what the item knows beyond the given contents does not count.
    // A given value is first brought into the form for the old entry's attribute, so that a mere
    // difference in writing need not pass for news.
    return std::ranges::any_of(given, [&known](const InfoContent &content) {
        return !content.Contents.isEmpty() && std::ranges::none_of(known, [&](const InfoContent &old) {
            return SameText(old.InfoName, content.InfoName) &&
                   old.Contents == StoredContents(old.Attribute, content.Contents);
        });
    });
}

// A list that is dropped along with files speaks for them.
std::vector<Product> withTheirLists(const std::vector<Product> &dropped)
{
    const auto isList = [](const Product &each) { return MatchFileExtension(each.file, u"*.csv;*.tsv"_s); };
    std::set<QString> folders;
    std::multimap<QString, Product> listed;
    for (const Product &each : dropped) {
        const QString folder = QFileInfo(each.file).path();
        // One list is enough to have a folder read: ProductsIn chooses among the lists there by
        // itself.
        if (!isList(each) || !folders.insert(folder).second)
            continue;
        for (const Product &product : ProductsIn(folder)) {
            if (!product.contents.empty())
                listed.emplace(product.file, product);
        }
    }
    std::vector<Product> all;
    for (const Product &each : dropped) {
        const auto [first, last] = listed.equal_range(each.file);
        for (auto product = first; product != last; ++product)
            all.push_back(product->second);
        // Once some list has described a product, dropped lists are left out here. Otherwise they
        // stay and are judged by their kind like other files.
        if (first == last && (listed.empty() || !isList(each)))
            all.push_back(each);
    }
    return all;
}

// Products tell their items what they know. Items that know something else keep it: they are returned with what is new.
std::vector<NewContents> describe(CKdDatabase &db, const std::vector<std::pair<ItemId, const Product *>> &products)
{
    std::vector<NewContents> others;
    for (const auto &[id, product] : products) {
        // Contents are written only to an item that has none. If a single value differs, all given
        // contents are returned, not just that one.
        const std::vector<InfoContent> known = Need(DB2_GetInfoItemConAll(db, id));
        if (known.empty())
            Need(DB2_SetInfoItemConAllQD(db, id, product->contents));
        else if (saysOther(known, product->contents))
            others.push_back({id, product->contents});
        // Spec and comment go together: if either is filled, neither is written.
        if (const ItemRecord item = Need(DB2_DBGetItem(db, id)); item.Spec.isEmpty() && item.Comment.isEmpty())
            Need(DB2_infoUpdate(db, id, product->spec, product->comment));
    }
    return others;
}

} // namespace

// Size and date are read here, during the collection, and RegisterFiles passes them on as they
// were then.
ArrivingFile::ArrivingFile(const Product &product) : product(product)
{
    const QFileInfo file(product.file);
    static_cast<FileLocation &>(info) = FileLocation::fromText(product.file);
    info.FileSize = quint64(file.size());
    info.Stamp = file.lastModified();
}

FoundFiles CollectFiles(const std::vector<Product> &dropped, const std::function<bool()> &goOn)
{
    Walk walk{{}, goOn};
    // Stands for the target itself, even without files: RegisterFiles recognizes the target's own
    // files by index 0.
    walk.found.albums.push_back({});
    std::vector<Product> sorted = withTheirLists(dropped);
    // Stable, because several products of one file compare equal and have to stay in the order of
    // their rows.
    std::ranges::stable_sort(sorted, ComesBefore, [](const Product &each) { return QFileInfo(each.file).fileName(); });
    for (const Product &each : sorted) {
        const QFileInfo file(each.file);
        if (file.isDir())
            walk.addFolder(file.absoluteFilePath(), AlbumNameOf(file.fileName()));
        else if (file.isFile() && KindOf(each.file))
            walk.add(0, each);
        else
            walk.found.refused += file.fileName();
    }
    return walk.found;
}

std::optional<FoundFiles> CollectBeside(const std::vector<Product> &dropped)
{
    LongWork work(true);
    const Result<FoundFiles> found = WorkBeside([&work](int) { return work.KeepAlive(); },
                                                [dropped](const engine::Attendance &attendance) -> Result<FoundFiles> {
                                                    return CollectFiles(
                                                        dropped, [&attendance] { return attendance.isWanted(); });
                                                });
    // Any failure ends as none, not just a stop by the user.
    return found ? std::optional(*found) : std::nullopt;
}

Result<Registered> RegisterFiles(CKdDatabase &db, FolderId album, const FoundFiles &files, std::optional<ItemId> before,
                                 const std::function<SameFile(const QStringList &)> &ask, const Progress &progress)
{
    return Change(db, [&] {
        struct Part
        {
            FolderId album;
            std::vector<std::optional<ItemId>> there, discarded; // for each of its files
        };
        const QString target = Need(DB2_GetFNameFromvFolderID(db, album));
        std::vector<Part> parts;
        QStringList same;
        for (const FilesForAlbum &each : files.albums) {
            Part &part = parts.emplace_back();
            part.album = each.album.isEmpty() ? album
                                              : Need(DB2_DBRegisterFO(db, fittingPath(target + each.album, target)));
            std::vector<ProductOfFile> arriving;
            for (const ArrivingFile &file : each.files)
                arriving.push_back({file.info, MarksOf(file.product.contents)});
            // Both searches come before any file is entered, so products of this run are not
            // mistaken for ones that were there. Those thrown away are not added to same and raise
            // no question.
            part.there = Need(FindProducts(db, part.album, arriving));
            part.discarded = Need(FindProducts(db, part.album, arriving, true));
            for (size_t i = 0; i < each.files.size(); ++i) {
                if (part.there[i])
                    same += each.files[i].product.file;
            }
        }
        // If nothing is there, ask is not called. Without an ask, files that are there are
        // skipped.
        const SameFile choice = same.isEmpty() ? SameFile::Add : ask ? ask(same) : SameFile::Skip;
        // Albums have been registered by now, so a cancel leaves Change by an exception and not
        // with a result.
        if (choice == SameFile::Cancel)
            throw CKdException{ErrorCode::Cancelled};

        Registered done;
        std::vector<std::pair<ItemId, const Product *>> described;
        // Goes backwards so that the first folder with files is set last: if folder 1 is empty and
        // 2 and 3 have files, it is 2. If all are empty, the last one remains; without folders,
        // none is set. The entry for the target must exist, since size() - 1 would wrap around on
        // an empty vector.
        for (size_t p = parts.size() - 1; p > 0; --p) {
            if (!parts[p].there.empty() || !done.album)
                done.album = parts[p].album;
        }
        int position = 0;
        for (size_t p = 0; p < parts.size(); ++p) {
            const Part &part = parts[p];
            for (size_t i = 0; i < part.there.size(); ++i) {
                if (++position % filesAStep == 0 && !progress(position, files.count))
                    throw CKdException{ErrorCode::Cancelled};
                const auto &[product, info] = files.albums[p].files[i];
                // Add makes a further item even for a product that is there.
                const bool isNew = !part.there[i] || choice == SameFile::Add;
                ItemId item = part.there[i].value_or(ItemId());
                // isNew is true here as well, so this case must be tested first; the next branch
                // would register a second item beside the discarded one.
                if (!part.there[i] && part.discarded[i]) {
                    // One that was thrown away comes back with what the user has written about it.
                    item = *part.discarded[i];
                    Need(DB2_DeleteSelectFlag(db, {item}));
                } else if (isNew) {
                    item = Need(DB2_DBRegisterFI(db, part.album, info));
                } else if (choice == SameFile::Replace) {
                    Need(DB2_DBEditFI(db, item, info));
                }
                done.all.push_back(item);
                // Skipped files take part, too: their item may still lack what the list says. The
                // pointer leads into files, which must not change until describe has run.
                if (!product.contents.empty() || !product.spec.isEmpty() || !product.comment.isEmpty())
                    described.emplace_back(item, &product);
                if (!isNew && choice != SameFile::Replace)
                    continue;
                done.items.push_back(item);
                if (p == 0)
                    done.first.push_back(item);
            }
        }
        // Files that came in folders have albums of their own and are not moved.
        if (before && !done.first.empty())
            Need(DB2_OrderChange(db, *before, false, done.first));
        done.others = describe(db, described);
        return done;
    });
}

Result<std::vector<NewContents>> ReplaceProduct(CKdDatabase &db, ItemId item, const Product &product)
{
    return Change(db, [&] {
        const RegistFileInfo info = ArrivingFile(product).info;
        Need(DB2_EditFilename(db, {item}, info));
        Need(DB2_DBEditFI(db, item, info));
        // The item now has another file, but describe fills in just what was empty and returns
        // contents that differ.
        return describe(db, {{item, &product}});
    });
}

Result<ItemIds> ItemsWithSameInformation(CKdDatabase &db, CKdDatabase &dictionary, FolderId album, const QString &file,
                                         const std::vector<InfoContent> &contents)
{
    return Answer([&] {
        ItemIds found;
        if (contents.empty() || Need(FindProduct(db, album, {FileLocation::fromText(file), MarksOf(contents)})))
            return found; // it is there, which is another question
        for (const InfoContent &content : contents) {
            if (content.Contents.isEmpty() || !Need(DB2_IsInfoItemUnique(dictionary, content.InfoName)))
                continue;
            for (const ItemId item :
                 Need(DB2_ExistsContentsFromFolderID(db, album, content.InfoName, content.Contents))) {
                // An item can match by more than one value; it is listed once, at its first match.
                if (std::ranges::find(found, item) == found.end())
                    found.push_back(item);
            }
        }
        return found;
    });
}

} // namespace album
