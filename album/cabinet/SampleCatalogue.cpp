#include "album/cabinet/SampleCatalogue.h"

#include "album/cabinet/KORDIADoc.h"
#include "album/cabinet/Registration.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "platform/Folders.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace album {

Result<ItemIds> FillSampleCatalogue(CKORDIADoc &cabinet)
{
    QFile list(Folders::data(u"catalogue/catalogue.tsv"_s));
    if (!list.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen, list.errorString());
    const QStringList lines = QString::fromUtf8(list.readAll()).split(u'\n', Qt::SkipEmptyParts).mid(1);
    CKdDatabase &db = cabinet.Db();
    Result<ItemIds> filled = Change(db, [&] {
        const QString root = Need(RootAlbum(db)).FolderName;
        const QString room = u"部屋"_s;
        Need(DB2_SetInfoItem(db, {{{}, room, InfoText}}));
        ItemIds items;
        for (const QString &line : lines) {
            enum { File, Name, Number, Maker, Price, Room, Count };
            const QStringList fields = line.split(u'\t');
            if (fields.size() < Count)
                continue;
            const FolderId album = Need(DB2_DBRegisterFO(db, root + fields[Room]));
            const FoundFiles file = CollectFiles({Folders::data(u"catalogue/"_s + fields[File])});
            const Registered done = Need(RegisterFiles(db, album, file, {}, {}));
            if (done.items.empty())
                continue;
            Need(DB2_EditInfoItemConAll(db, done.items.front(),
                                        {{u"品名"_s, InfoText, fields[Name]},
                                         {u"品番"_s, InfoText, fields[Number]},
                                         {u"メーカー名"_s, InfoText, fields[Maker]},
                                         {u"価格"_s, InfoNumber, fields[Price]},
                                         {u"税込価格"_s, InfoNumber, fields[Price]},
                                         {room, InfoText, fields[Room]}}));
            items.push_back(done.items.front());
        }
        if (const auto first = Need(DB2_getvFolderID(db, root + u"新しいアルバム1"_s)))
            Need(DB2_DBFolderDelete(db, *first));
        return items;
    });
    if (const Result<> matched = filled ? cabinet.MatchDictionary() : Result<>(); !matched)
        return matched.error();
    return filled;
}

} // namespace album
