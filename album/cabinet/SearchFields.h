#pragma once

#include "albumdb/Search.h"

namespace album {

// What items of an album can be searched by, with the values that occur there.
struct SearchField
{
    QString name;
    FieldKind kind = FieldKind::Filename;
    std::vector<std::pair<QString, QVariant>> values = {}; // as shown, and as searched
};

struct SearchFields
{
    FolderIds albums; // the album and those below it
    std::vector<SearchField> fields;
};

Result<SearchFields> LoadSearchFields(CKdDatabase &db, FolderId album);

} // namespace album
