#include "album/cabinet/Registration.h"

#include "album/cabinet/FileKinds.h"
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

#include <QDir>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace album {

namespace {

constexpr int filesAStep = 100; // between two signs of life

struct Walk
{
    FoundFiles found;
    std::function<bool()> goOn;

    static QFileInfoList sorted(QFileInfoList entries)
    {
        std::ranges::sort(entries, ComesBefore, &QFileInfo::fileName);
        return entries;
    }

    void addFolder(const QString &folder, const QString &album)
    {
        if (goOn && !goOn())
            return;
        const size_t own = found.albums.size();
        found.albums.push_back({album, {}});
        const QDir dir(folder);
        for (const QFileInfo &file : sorted(dir.entryInfoList(QDir::Files))) {
            if (KindOf(file.filePath()))
                found.albums[own].files += file.absoluteFilePath();
        }
        found.count += int(found.albums[own].files.size());
        for (const QFileInfo &inner : sorted(dir.entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks)))
            addFolder(inner.filePath(), album + u'\\' + AlbumNameOf(inner.fileName()));
    }
};

// Folders that lie too deep for an album share that of the folder above them. One that is called as the album of
// relations gets a name under which it can be seen.
QString fittingPath(QString album, const QString &target)
{
    const qsizetype first = album.indexOf(u'\\', target.size()), end = first < 0 ? album.size() : first;
    if (target.count(u'\\') == 1 && SameText(album.mid(target.size(), end - target.size()), relationAlbumName))
        album.insert(end, u"(2)"_s);
    while (album.size() > target.size() && album.size() >= longestAlbumPath)
        album.truncate(std::max(album.lastIndexOf(u'\\'), target.size()));
    return album;
}

RegistFileInfo placeholder(const QString &path)
{
    const QFileInfo file(path);
    RegistFileInfo info;
    static_cast<FileLocation &>(info) = FileLocation::fromText(path);
    info.FileSize = quint64(file.size());
    info.Stamp = file.lastModified();
    return info;
}

bool saysOther(const std::vector<InfoContent> &known, const std::vector<InfoContent> &given)
{
    return std::any_of(given.begin(), given.end(), [&known](const InfoContent &content) {
        return !content.Contents.isEmpty() && std::none_of(known.begin(), known.end(), [&](const InfoContent &old) {
            return SameText(old.InfoName, content.InfoName) &&
                   old.Contents == KeptContents(old.Attribute, content.Contents).value_or(content.Contents);
        });
    });
}

} // namespace

FoundFiles CollectFiles(const QStringList &paths, const std::function<bool()> &goOn)
{
    Walk walk{{}, goOn};
    walk.found.albums.push_back({});
    QFileInfoList entries;
    for (const QString &path : paths)
        entries += QFileInfo(path);
    for (const QFileInfo &entry : walk.sorted(entries)) {
        if (entry.isDir()) {
            walk.addFolder(entry.absoluteFilePath(), AlbumNameOf(entry.fileName()));
        } else if (entry.isFile() && KindOf(entry.filePath())) {
            walk.found.albums[0].files += entry.absoluteFilePath();
            ++walk.found.count;
        } else {
            walk.found.refused += entry.fileName();
        }
    }
    return walk.found;
}

std::optional<FoundFiles> CollectBeside(const QStringList &paths)
{
    LongWork work(true);
    const Result<FoundFiles> found = WorkBeside([&work](int) { return work.KeepAlive(); },
                                                [paths](const engine::Attendance &attendance) -> Result<FoundFiles> {
                                                    return CollectFiles(
                                                        paths, [&attendance] { return attendance.isWanted(); });
                                                });
    return found ? std::optional(*found) : std::nullopt;
}

Result<Registered> RegisterFiles(CKdDatabase &db, FolderId album, const FoundFiles &files, std::optional<ItemId> before,
                                 const std::function<SameFile(const QStringList &)> &ask, const Progress &progress,
                                 const std::vector<Product> &products)
{
    return Change(db, [&] {
        struct Part
        {
            FolderId album;
            std::vector<std::optional<size_t>> products;
            std::vector<std::optional<ItemId>> there, discarded; // for each of its files
        };
        std::multimap<QString, size_t> ofFile; // the products that are still to come
        for (size_t i = 0; i < products.size(); ++i)
            ofFile.emplace(FileLocation::fromText(products[i].file).key(), i);
        const QString target = Need(DB2_GetFNameFromvFolderID(db, album));
        std::vector<Part> parts;
        QStringList same;
        for (const FilesForAlbum &each : files.albums) {
            Part &part = parts.emplace_back();
            part.album = each.album.isEmpty() ? album
                                              : Need(DB2_DBRegisterFO(db, fittingPath(target + each.album, target)));
            std::vector<ProductOfFile> arriving;
            for (const QString &path : each.files) {
                arriving.push_back({FileLocation::fromText(path), {}});
                const auto product = ofFile.find(arriving.back().file.key());
                part.products.push_back(product == ofFile.end() ? std::nullopt : std::optional(product->second));
                if (product != ofFile.end()) {
                    arriving.back().marks = MarksOf(products[product->second].contents);
                    ofFile.erase(product);
                }
            }
            part.there = Need(FindProducts(db, part.album, arriving));
            part.discarded = Need(FindProducts(db, part.album, arriving, true));
            for (qsizetype i = 0; i < each.files.size(); ++i) {
                if (part.there[size_t(i)])
                    same += each.files[i];
            }
        }
        const SameFile choice = same.isEmpty() ? SameFile::Add : ask ? ask(same) : SameFile::Skip;
        if (choice == SameFile::Cancel)
            throw CKdException{ErrorCode::Cancelled};

        Registered done;
        done.products.resize(products.size());
        if (parts.size() > 1)
            done.album = parts[1].album;
        int position = 0;
        for (size_t p = 0; p < parts.size(); ++p) {
            const Part &part = parts[p];
            for (size_t i = 0; i < part.there.size(); ++i) {
                if (++position % filesAStep == 0 && !progress(position, files.count))
                    throw CKdException{ErrorCode::Cancelled};
                const RegistFileInfo info = placeholder(files.albums[p].files[qsizetype(i)]);
                const bool isNew = !part.there[i] || choice == SameFile::Add;
                ItemId item = part.there[i].value_or(ItemId());
                if (!part.there[i] && part.discarded[i]) {
                    // One that was thrown away comes back with what the user has written about it.
                    item = *part.discarded[i];
                    Need(DB2_DeleteSelectFlag(db, {item}));
                } else if (isNew) {
                    item = Need(DB2_DBRegisterFI(db, part.album, info));
                } else if (choice == SameFile::Replace) {
                    Need(DB2_DBEditFI(db, item, info));
                }
                if (part.products[i])
                    done.products[*part.products[i]] = item;
                if (!isNew && choice != SameFile::Replace)
                    continue;
                done.items.push_back(item);
                if (p == 0)
                    done.first.push_back(item);
            }
        }
        if (before && !done.first.empty())
            Need(DB2_OrderChange(db, *before, false, done.first));
        return done;
    });
}

Result<> ReplaceFile(CKdDatabase &db, ItemId item, const QString &path)
{
    return Change(db, [&] {
        const RegistFileInfo info = placeholder(path);
        Need(DB2_EditFilename(db, {item}, info));
        Need(DB2_DBEditFI(db, item, info));
    });
}

Result<ItemIds> ItemsWithSameInformation(CKdDatabase &db, CKdDatabase &dictionary, FolderId album, const QString &file,
                                         const std::vector<InfoContent> &contents)
{
    return Answer([&] {
        ItemIds found;
        if (Need(FindProduct(db, album, {FileLocation::fromText(file), MarksOf(contents)})))
            return found; // it is there, which is another question
        for (const InfoContent &content : contents) {
            if (content.Contents.isEmpty() || !Need(DB2_IsInfoItemUnique(dictionary, content.InfoName)))
                continue;
            for (const ItemId item :
                 Need(DB2_ExistsContentsFromFolderID(db, album, content.InfoName, content.Contents))) {
                if (std::find(found.begin(), found.end(), item) == found.end())
                    found.push_back(item);
            }
        }
        return found;
    });
}

Result<std::vector<NewContents>> DescribeProducts(CKdDatabase &db, const std::vector<DescribedItem> &described)
{
    return Change(db, [&] {
        std::vector<NewContents> others;
        for (const auto &[id, product] : described) {
            const ItemRecord item = Need(DB2_DBGetItem(db, id));
            const std::vector<InfoContent> known = Need(DB2_GetInfoItemConAll(db, id));
            if (known.empty())
                Need(DB2_SetInfoItemConAllQD(db, id, product.contents));
            else if (saysOther(known, product.contents))
                others.push_back({id, product.contents});
            if (item.Spec.isEmpty() && item.Comment.isEmpty())
                Need(DB2_infoUpdate(db, id, product.spec, product.comment));
        }
        return others;
    });
}

} // namespace album
