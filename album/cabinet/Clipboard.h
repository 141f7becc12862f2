#pragma once

#include "albumdb/Types.h"

namespace album {

// Copied items and albums, with all their data, as long as the program runs. The cabinet that they came from may be
// closed meanwhile.
class Clipboard
{
public:
    Result<> PutItems(CKdDatabase &from, const ItemIds &items, const Progress &progress = {});
    Result<> PutAlbum(CKdDatabase &from, FolderId album, const Progress &progress = {});

    bool HasItems() const { return m_hasItems; }
    bool HasAlbum() const { return m_hasAlbum; }
    CKdDatabase &Items() { return m_items; }
    CKdDatabase &Album() { return m_album; }

    // Cut items stay where they are until they are pasted; nothing is lost when that never happens.
    struct CutItems
    {
        QString cabinet; // CKORDIADoc::GetFileName
        ItemIds items;
    } cut;

private:
    CKdDatabase m_items, m_album;
    bool m_hasItems = false, m_hasAlbum = false;
};

} // namespace album
