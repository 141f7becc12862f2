/*
 * Builds the list of search fields for an album and the live albums below it. One pass over their
 * items gathers ids, formats and colour depths; the fixed fields are made from these, and the ids
 * then serve to look up which values each info item has. A failure at any step makes the whole
 * answer an error.
 */
#include "album/cabinet/SearchFields.h"

#include "album/cabinet/InfoKinds.h"
#include "albumdb/Albums.h"
#include "albumdb/Information.h"
#include "albumdb/Items.h"

#include <set>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// One kind of file under several names.
QString formatName(const QString &extension)
{
    // The whole group becomes one value: "jpeg" turns into "JPG;JPEG", just as "jpg" does, so the
    // set in LoadSearchFields keeps a single entry for both. "bmp" is in no group and becomes
    // "BMP".
    static const QStringList groups[] = {{u"TIF"_s, u"TIFF"_s}, {u"JPG"_s, u"JPEG"_s}, {u"MID"_s, u"RMI"_s},
                                         {u"MPG"_s, u"MPEG"_s}, {u"MOV"_s, u"QT"_s},   {u"WMV"_s, u"WMA"_s}};
    const QString name = extension.toUpper();
    for (const QStringList &group : groups) {
        if (group.contains(name))
            return group.join(u';');
    }
    return name;
}

// An empty name marks a depth that is not offered; LoadSearchFields leaves it out.
QString depthName(int bits)
{
    switch (bits) {
    case 1:
        return u"1bit 2色"_s;
    case 4:
        return u"4bit 16色"_s;
    case 8:
        return u"8bit 256色"_s;
    case 16:
        return u"16bit 32000色"_s;
    case 24:
        return u"24bit 1677万色"_s;
    case 32:
        return u"32bit 1677万色"_s;
    default:
        return {};
    }
}

} // namespace

Result<SearchFields> LoadSearchFields(CKdDatabase &db, FolderId album)
{
    return Answer([&] {
        SearchFields found;
        // Sets, so that each value is offered once and in sorted order however many items share
        // it.
        std::set<QString> formats;
        std::set<int> depths;
        ItemIds items;
        for (const AlbumRecord &each : Need(DB2_GetFolderPartALL(db, album, AlbumScope::Live))) {
            found.albums.push_back(each.vFolderID);
            for (const ItemRecord &item : Need(DB2_GetRsobj(db, each.vFolderID))) {
                items.push_back(item.itemID);
                if (!item.Extension.isEmpty())
                    formats.insert(formatName(item.Extension));
                depths.insert(item.Bpp);
            }
        }
        SearchField format{u"ファイル形式"_s, FieldKind::Format}, depth{u"色深度"_s, FieldKind::Bpp};
        for (const QString &name : formats)
            format.values.emplace_back(name, name);
        // Name and value differ here: 24 is shown as "24bit 1677万色" but searched as the number.
        for (const int bits : depths) {
            if (const QString name = depthName(bits); !name.isEmpty())
                depth.values.emplace_back(name, bits);
        }
        found.fields = {{u"ファイル名"_s, FieldKind::Filename},
                        format,
                        {u"ファイルサイズ"_s, FieldKind::FileSize},
                        depth,
                        {u"ファイル日付"_s, FieldKind::Stamp}};
        // Has to follow the loop over the albums, since items must be complete before their values
        // are asked for.
        for (const InfoItemRecord &info : Need(DB2_GetInfoItemAttr(db))) {
            SearchField field{info.InfoName, InfoKindOf(info.Attribute).search};
            for (const QString &value : Need(DB2_GetInfoComItemContitemID(db, info.InfoName, items)))
                field.values.emplace_back(value, value);
            found.fields.push_back(field);
        }
        found.fields.push_back({u"スペック"_s, FieldKind::Spec});
        found.fields.push_back({u"コメント"_s, FieldKind::Comment});
        return found;
    });
}

} // namespace album
