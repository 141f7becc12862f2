/*
 * Keeps products, files and drawn objects in the albums of a cabinet file. Methods that write hand
 * a piece of work to Change, which opens the cabinet, refuses one that is read-only and runs the
 * work on it. Products end in Add, which lets a new one replace its equal in the same album. What
 * comes from a board is first traced to a file, or saved as one in the folder, and then registered
 * by its path. For the user's own favourites Prepare comes first, since it makes the folder and
 * the cabinet that the others write to.
 */
#include "editor/equipment/favourites/Favourites.h"

#include "albumdb/Albums.h"
#include "albumdb/CabinetFile.h"
#include "albumdb/Dustbin.h"
#include "albumdb/FileInfo.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "albumdb/Relations.h"
#include "albumdb/SameProduct.h"
#include "albumdb/SampleProducts.h"
#include "editor/document/DrawDoc.h"
#include "editor/document/ObjectFile.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ProductFrames.h"
#include "editor/frames/ProductText.h"
#include "editor/show/MMediaObj.h"
#include "imaging/Picture.h"
#include "platform/DropInfo.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

// Stands before the name of an album or of a kind of sample, so that both lie below the same top
// folder.
const QString root = u"お気に入り\\"_s;

InfoContent contentOf(const CDropItem &item)
{
    // A value that cannot be read with its kind is kept whole as text, so no tag is lost here.
    return ReadWithKind(item.tag, item.value).value_or(InfoContent{item.tag, InfoText, item.value});
}

// Tags that AddRecords leaves out of the contents: they belong to the old place, or, like the
// comment and the specification, travel in fields of their own.
bool tellsWhereItWas(const QString &tag)
{
    static const QStringList tags{u"No"_s,           u"itemType"_s, u"区分"_s,         u"アルバム情報"_s,
                                  u"アルバムパス"_s, u"CD情報"_s,   u"サムネイル名"_s, u"ファイル名"_s,
                                  u"Comment"_s,      u"スペック"_s, u"リンクフラグ"_s, u"用紙解像度に合わせる"_s,
                                  u"縮尺"_s};
    return tags.contains(tag, Qt::CaseInsensitive);
}

} // namespace

// The limit stays 0, so CheckRoom lets everything pass. That m_cabinet is set also chooses the
// message in Change and keeps Remove from deleting files.
Favourites Favourites::OfCabinet(const QString &file)
{
    Favourites cabinet(QFileInfo(file).path());
    cabinet.m_cabinet = file;
    return cabinet;
}

// What was removed is not counted: a board may still show a picture that lies here.
Result<> Favourites::CheckRoom()
{
    // Without a limit the cabinet need not even be opened.
    if (m_limit <= 0)
        return {};
    qint64 bytes = 0;
    const Result<> counted = Change([&](CKdDatabase &db) {
        for (const QString &file : OwnFiles(db))
            bytes += QFileInfo(file).size();
    });
    // The total has to stay below the limit: with 1 MB, 1048575 bytes pass and 1048576 do not.
    // What is about to be added is not part of the sum. The product is taken in 64 bits because
    // 2048 MB would already overflow an int.
    if (!counted || bytes < qint64(m_limit) * 1024 * 1024)
        return counted;
    return Error(ErrorCode::CannotWrite,
                 u"お気に入りの容量が%1MBを超えました。不要な項目を削除してください。"_s.arg(m_limit));
}

QSet<QString> Favourites::OwnFiles(CKdDatabase &db) const
{
    // A set, because several items may share a photograph: its size counts once, and Remove can
    // compare the files before and after.
    QSet<QString> files;
    for (const ItemRecord &item : Need(AllFileItems(db))) {
        const QFileInfo file(DB2_getFilenameFromitemID(item));
        // Files directly in the folder count, not those in folders below it or those that an item
        // links to elsewhere.
        if (file.dir() == QDir(m_folder))
            files += file.filePath();
    }
    return files;
}

QString Favourites::GetFile() const
{
    if (!m_cabinet.isEmpty())
        return m_cabinet;
    return QDir(m_folder).filePath(u"お気に入り.mms"_s);
}

Result<> Favourites::Change(const std::function<void(CKdDatabase &)> &work)
{
    CKdDatabase db;
    if (const Result<> opened = DB2_DBOpen(GetFile(), db); !opened)
        return opened;
    // A cabinet can open and still not be writable, so success above is not enough to start the
    // work.
    if (db.IsReadOnly())
        return Error(ErrorCode::CannotWrite,
                     m_cabinet.isEmpty()
                         ? u"現在、「お気に入り」が使用中のため起動できません。終了後、再度起動して下さい。"_s
                         : u"キャビネットがほかのプログラムで開かれているか、書き込み禁止のため、登録できません。"_s);
    // The :: reaches the free function; a plain name would find this member, which takes no
    // database.
    return ::Change(db, [&] { work(db); });
}

Result<> Favourites::Prepare()
{
    // Asked before anything is made, so that a second call adds no samples again.
    if (QFileInfo::exists(GetFile())) {
        (void)FollowFolder(); // nothing that anybody waits for
        return {};
    }
    if (!QDir().mkpath(m_folder))
        return ErrorCode::CannotWrite;
    if (const Result<> made = DB2_DBCreate(GetFile()); !made)
        return made;
    return Change([&](CKdDatabase &db) {
        // The top folder is registered by itself, so it is there even when no samples can be read.
        Need(DB2_DBRegisterFO(db, root));
        const CategoryId variants = Need(DB2_AddCategory(db, u"色違い"_s));
        // The first item of each model stands for it. With AB-1W, AB-1B and AB-1G, all come down
        // to AB-1, and the second and third are each related to the first, not to one another.
        std::map<QString, ItemId> models; // numbers without the letter of the colour
        for (const SampleProduct &sample : ReadSampleProducts().value_or({})) {
            const ItemId item = Add(db, Need(DB2_DBRegisterFO(db, root + sample.kind)),
                                    {sample.file, {}, {}, sample.contents});
            QString model = sample.contents[1].Contents;
            if (model.back().isLetter())
                model.chop(1);
            // try_emplace leaves an entry that exists as it is, so the first item stays the one
            // that the later ones are tied to.
            if (const auto [first, isNew] = models.try_emplace(model, item); !isNew)
                Need(DB2_regRelation(db, first->second, variants, item));
        }
    });
}

// It may come from another place or computer. What was saved in it still lies there.
Result<> Favourites::FollowFolder()
{
    return Change([&](CKdDatabase &db) {
        for (const ItemRecord &item : Need(AllFileItems(db))) {
            const QString before = DB2_getFilenameFromitemID(item);
            const QFileInfo now(m_folder + u'/' + GetFileName(before));
            // All three must hold: a file of that name lies here, it has the size on record, and
            // the old path is gone. Without the last, an item that links to a file elsewhere would
            // be turned to a namesake in this folder.
            if (now.isFile() && quint64(now.size()) == item.FileSize && !QFileInfo::exists(before))
                Need(DB2_EditFilename(db, {item.itemID}, FileLocation::fromText(now.filePath())));
        }
    });
}

Result<FolderId> Favourites::AddAlbum(const QString &name)
{
    // Change passes on success or an error but no value, so the id comes out through this
    // variable.
    FolderId album{};
    const Result<> done = Change(
        [&](CKdDatabase &db) { album = Need(DB2_DBRegisterFO(db, root + AlbumNameOf(name))); });
    return done ? Result<FolderId>(album) : done.error();
}

// Runs inside the work of a Change that the caller has begun. An equal product is deleted and
// registered anew, so its id is not kept; callers have to use the one returned.
ItemId Favourites::Add(CKdDatabase &db, FolderId album, const Product &product) const
{
    const RegistFileInfo info = Need(FillRegistFileInfo(product.file));
    // Equal means the same file and the same marks within this album. Another colour on the same
    // photograph has other marks and stays.
    if (const auto there = Need(FindProduct(db, album, {info, MarksOf(product.contents)})))
        Need(DB2_DBFileDeleteitemID(db, {*there})); // it takes its place with the data that it has now
    const ItemId item = Need(DB2_DBRegisterFI(db, album, info));
    Need(DB2_SetInfoItemConAllQD(db, item, product.contents));
    Need(DB2_infoUpdate(db, item, product.spec, product.comment));
    return item;
}

Result<> Favourites::AddRecords(FolderId album, const QString &records)
{
    return Change([&](CKdDatabase &db) {
        for (const CDropInfo &record : SplitDropRecords(records)) {
            // The comment and the specification are taken out here because the loop below skips
            // their tags.
            Product product{record.GetFile(), record.GetValue(u"Comment"_s),
                            CDropInfoEx(record.GetText()).GetValue(u"スペック"_s)};
            for (const CDropItem &item : record.Items()) {
                const InfoContent content = contentOf(item);
                if (!tellsWhereItWas(item.tag) && !content.Contents.isEmpty())
                    product.contents.push_back(content);
            }
            Add(db, album, product);
        }
    });
}

Result<> Favourites::AddFiles(FolderId album, const QStringList &files)
{
    return Change([&](CKdDatabase &db) {
        for (const QString &file : files) {
            // Folders and paths that lead nowhere are passed over without an error; the others are
            // still added.
            if (QFileInfo(file).isFile())
                Add(db, album, {file});
        }
    });
}

Result<> Favourites::AddObjects(FolderId album, const CDrawObjList &objects)
{
    // Comes before the loop because copies are written there, long before the cabinet is opened
    // for the products.
    if (const Result<> room = CheckRoom(); !room)
        return room;
    std::vector<Product> products;
    CDrawObjList others;
    for (CDrawObj *object : objects) {
        const auto *media = dynamic_cast<const CMMediaObj *>(object);
        // The qualified call takes the test of CMMediaObj itself, even where a derived class
        // overrides it. A medium that fails here goes on to the tests for frames below.
        if (media && media->IsLoaded() && !media->CMMediaObj::IsMissing()) {
            const Result<QString> file = FileOf(*media);
            if (!file)
                return file.error();
            products.push_back({*file, {}, {}, {{u"品名"_s, InfoText, QFileInfo(*file).completeBaseName()}}});
            continue;
        }
        const auto *frame = dynamic_cast<const CImageBalloon *>(object);
        const ProductRow row = frame ? GetProductRow(*frame) : ProductRow();
        if (!frame || !IsImageFrame(frame) || row.partNumber.isEmpty()) {
            others += object;
            continue;
        }
        QString file = frame->ResolvePath(frame->GetTagText());
        const qint64 held = frame->GetImageFile().GetFileData().size(); // 0: the board only links to it
        // The original serves when the board merely links to it or holds as many bytes as it has.
        // If the board holds 5000 and the file now has 5200, the file has changed, and the board's
        // bytes are copied.
        if (const QFileInfo origin(file); !origin.isFile() || (held > 0 && held != origin.size())) {
            // The board holds the only copy. Where it lies meanwhile, it goes with the program.
            const QString copy = frame->GetImageFile().GetFilePath(row.partNumber);
            // A part number such as AB-1/W cannot be a file name as it stands, and FreePath keeps
            // an earlier copy from being overwritten.
            file = FreePath(m_folder + u'/' + AsFileName(row.partNumber) + GetFileExtension(copy));
            if (const Result<> copied = CopyFileOrFail(copy, file); !copied)
                return copied;
        }
        const CImageGuideInfo &info = frame->GetGuideInfo();
        const auto yen = [&row](const std::optional<double> &price) { // 0 means that it is open
            return price ? QString::number(std::round(*price)) : row.price.words.isEmpty() ? QString() : u"0"_s;
        };
        products.push_back({file,
                            info.GetValue(ProductKey::Comment),
                            info.GetValue(ProductKey::Spec),
                            {{u"品名"_s, InfoText, row.name},
                             {u"品番"_s, InfoText, row.partNumber},
                             {u"メーカー名"_s, InfoText, row.maker},
                             {u"税込価格"_s, InfoNumber, yen(row.price.withTax)},
                             {u"税抜価格"_s, InfoNumber, yen(row.price.withoutTax)}}});
    }
    if (!others.isEmpty()) {
        // All the remaining objects share one file and are saved with the document of the first. A
        // second call gets オブジェクト(2).pof, and the name of the product follows from that.
        const QString file = FreePath(m_folder + u"/オブジェクト.pof"_s);
        if (const Result<> saved = SaveObjectFile(*others.first()->GetDocument(), others, file); !saved)
            return saved;
        products.push_back({file, {}, {}, {{u"品名"_s, InfoText, QFileInfo(file).completeBaseName()}}});
    }
    // One change for the whole list, begun once every file is in place.
    return Change([&](CKdDatabase &db) {
        for (const Product &product : products)
            Add(db, album, product);
    });
}

// The one that it came from, unless the board holds the only copy.
Result<QString> Favourites::FileOf(const CMMediaObj &media) const
{
    const QFileInfo origin(media.GetWorkingFilePath());
    const picture::Source source = media.GetPlaySource();
    // Bytes that cannot be read count as none held, so an original that exists is then used.
    const QByteArray held = source.isBytes() ? source.bytes().value_or({}) : QByteArray();
    if (origin.isFile() && (held.isEmpty() || held.size() == origin.size()))
        return origin.filePath();
    // Named after the tag text, so a film keeps its own name rather than that of a working copy.
    const QString file = FreePath(m_folder + u'/' + AsFileName(GetFileName(media.GetTagText())));
    const Result<> written = WriteFile(file, held);
    return written ? Result<QString>(file) : written.error();
}

Result<> Favourites::Remove(const ItemIds &items)
{
    // What the items used before, less what is still used afterwards. If two items share a.pof and
    // one is removed, a.pof is in both sets and stays on the disk.
    QSet<QString> unused;
    const Result<> removed = Change([&](CKdDatabase &db) {
        unused = OwnFiles(db);
        Need(DB2_DBFileDeleteitemID(db, items));
        unused -= OwnFiles(db);
    });
    // Files go after the change has ended, so that a failed one leaves them all in place.
    for (const QString &file : std::as_const(unused)) {
        if (removed && m_cabinet.isEmpty() && IsObjectFile(file)) // boards link to others
            QFile::remove(file);
    }
    return removed;
}
