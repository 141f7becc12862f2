/*
 * Keeps copied items and a copied album in two temporary databases. Each Put starts its file anew,
 * copies into it and notes whether that worked.
 */
#include "album/cabinet/Clipboard.h"

#include "albumdb/CabinetFile.h"
#include "albumdb/Copy.h"
#include "platform/Folders.h"

using namespace Qt::StringLiterals;

namespace album {

namespace {

Result<> startAnew(CKdDatabase &db, const QString &name)
{
    const QString path = Folders::temporary() + u'/' + name;
    // Closed before the file goes: the last copy may still have it open.
    db.Close();
    CKdDatabase::RemoveFile(path);
    const Result<> created = DB2_DBCreate(path);
    return created ? DB2_DBOpenExclude(path, db) : created;
}

} // namespace

Result<> Clipboard::PutItems(CKdDatabase &from, const ItemIds &items, const Progress &progress)
{
    cut = {};
    Result<> put = startAnew(m_items, u"Copy.ccs"_s);
    if (put)
        put = DB2_Copy(from, items, m_items, progress);
    // After a failure there is nothing to paste, since the earlier copy is already gone.
    m_hasItems = bool(put);
    return put;
}

Result<> Clipboard::PutAlbum(CKdDatabase &from, FolderId album, const Progress &progress)
{
    Result<> put = startAnew(m_album, u"AlbCopy.ccs"_s);
    if (put) {
        const Result<FolderId> copied = DB2_DBFoldercopyReName(from, album, m_album, {}, {}, progress);
        put = copied ? Result<>() : copied.error();
    }
    m_hasAlbum = bool(put);
    return put;
}

} // namespace album
