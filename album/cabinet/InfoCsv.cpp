#include "album/cabinet/InfoCsv.h"

#include "album/cabinet/InfoKinds.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"
#include "platform/CompareKey.h"
#include "platform/Cp932.h"
#include "platform/WriteFile.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

const QString albumColumn = u"アルバムパス名"_s, fileColumn = u"ファイル名"_s, specName = u"スペック"_s,
              commentName = u"コメント"_s;
constexpr int notACsv = 20014, longestValue = 255;

QString cell(const QString &value)
{
    return ToCsvCell(KeptFromRunning(value)) + u',';
}

QString column(const QString &name, int attribute)
{
    return cell(u"%1(%2)"_s.arg(name, InfoKindOf(attribute).name));
}

[[noreturn]] void fail(const QString &text)
{
    throw CKdException{Error(notACsv, u"CSVファイルの内容が正しくないため、インポートできません。\n%1"_s.arg(text))};
}

// The name and kind of a column: "価格(数値)".
std::pair<QString, int> columnOf(const QString &title)
{
    const qsizetype bracket = title.lastIndexOf(u'(');
    for (int attribute = 0; bracket > 0 && attribute < infoAttributes; ++attribute)
        if (title.mid(bracket) == u'(' + InfoKindOf(attribute).name + u')')
            return {title.left(bracket).trimmed(), attribute};
    fail(u"列「%1」"_s.arg(title));
}

QString valueOf(const QString &text, int attribute, size_t row)
{
    const QString value = text.left(longestValue);
    if (value.isEmpty())
        return value;
    const std::optional<QString> kept = KeptContents(attribute, value);
    if (!kept)
        fail(u"%1行目: 「%2」は%3ではありません。"_s.arg(row + 1).arg(value, InfoKindOf(attribute).name));
    return *kept;
}

// Spreadsheets take the part number "007" for a number and give back "7". That is no change. Neither is a price in
// words that came with a list, though nobody may type it.
bool isUnchanged(const QString &kept, const QString &read, int attribute)
{
    if (read == kept || attribute != InfoText)
        return read == kept;
    constexpr int digits = 15;
    bool isNumber = false;
    const double value = kept.toDouble(&isNumber);
    return isNumber && read == QString::number(value, 'g', digits);
}

QString rootOf(const QString &albumPath)
{
    return albumPath.section(u'\\', 0, 0);
}

} // namespace

Result<int> ExportCsv(CKdDatabase &db, const QString &path, const Progress &progress)
{
    QString text;
    const Result<int> written = Answer([&] {
        const std::vector<InfoItemRecord> infos = Need(DB2_GetInfoItemAttr(db));
        text = cell(albumColumn) + cell(fileColumn);
        for (const InfoItemRecord &info : infos)
            text += column(info.InfoName, info.Attribute);
        text += column(specName, InfoText) + column(commentName, InfoText) + u"\r\n"_s;
        const std::vector<AlbumRecord> albums = Need(DB2_GetFolderPartALL(db, {}, AlbumScope::Live));
        int items = 0, position = 0;
        for (const AlbumRecord &album : albums) {
            if (!progress(position++, int(albums.size())))
                throw CKdException{ErrorCode::Cancelled};
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, album.vFolderID))) {
                text += cell(album.FolderName) + cell(DB2_getFilenameFromitemID(item));
                for (const InfoContent &info : Need(DB2_GetInfoItemConAllI(db, item.itemID)))
                    text += cell(info.Contents);
                text += cell(item.Spec) + cell(item.Comment) + u"\r\n"_s;
                ++items;
            }
        }
        return items;
    });
    if (!written)
        return written;
    if (const Result<> saved = WriteFile(path, EncodeText(text)); !saved)
        return saved.error();
    return written;
}

Result<CsvCheck> CheckCsv(CKdDatabase &db, const CsvTable &table)
{
    return Answer([&] {
        CsvCheck check;
        const QString root = rootOf(Need(RootAlbum(db)).FolderName);
        for (size_t i = 1; i < table.size(); ++i) {
            const QString album = table[i].value(0);
            check.sameCabinet = check.sameCabinet && SameText(rootOf(album), root);
            if (!check.missingAlbums.contains(album) && !Need(DB2_getvFolderID(db, album)))
                check.missingAlbums += album;
        }
        return check;
    });
}

Result<int> ImportCsv(CKdDatabase &db, const CsvTable &table, const Progress &progress)
{
    return Change(db, [&] {
        const QStringList titles = table.empty() ? QStringList() : table.front();
        if (titles.value(0) != albumColumn || titles.value(1) != fileColumn)
            fail(u"1行目に「%1」と「%2」がありません。"_s.arg(albumColumn, fileColumn));
        std::vector<std::pair<QString, int>> columns;
        std::vector<InfoItemRecord> wanted;
        for (const QString &title : titles.mid(2)) {
            columns.push_back(columnOf(title));
            const auto &[name, attribute] = columns.back();
            if (name == specName || name == commentName)
                continue;
            const std::optional<InfoItemRecord> known = Need(DB2_Seekinfoitem(db, name));
            if (known && known->Attribute != attribute)
                fail(u"列「%1」の属性がキャビネットと異なります。"_s.arg(title));
            wanted.push_back({{}, name, attribute});
        }
        Need(DB2_SetInfoItem(db, wanted));
        int written = 0;
        std::map<std::pair<FolderId, QString>, size_t> taken; // rows of one file in one album stand in its items' order
        for (size_t i = 1; i < table.size(); ++i) {
            if (!progress(int(i), int(table.size())))
                throw CKdException{ErrorCode::Cancelled};
            const QStringList &row = table[i];
            const std::optional<FolderId> album = Need(DB2_getvFolderID(db, row.value(0)));
            const FileLocation file = FileLocation::fromText(row.value(1));
            const std::vector<ItemRecord> items = album ? Need(ItemsOfFile(db, *album, file))
                                                        : std::vector<ItemRecord>();
            if (items.empty())
                continue;
            const ItemId item = items[std::min(taken[{*album, file.key()}]++, items.size() - 1)].itemID;
            std::vector<InfoContent> contents;
            std::optional<QString> spec, comment;
            for (size_t c = 0; c < columns.size(); ++c) {
                const auto &[name, attribute] = columns[c];
                const QString text = row.value(qsizetype(c) + 2);
                if (name == specName)
                    spec = text;
                else if (name == commentName)
                    comment = text;
                else if (!isUnchanged(Need(DB2_GetInfoItemCon(db, item, name)), text, attribute))
                    contents.push_back({name, attribute, valueOf(text, attribute, i)});
            }
            Need(DB2_EditInfoItemConAll(db, item, contents));
            Need(DB2_infoUpdate(db, item, spec, comment));
            ++written;
        }
        return written;
    });
}

} // namespace album
