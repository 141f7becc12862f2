#pragma once

#include "albumdb/Search.h"

namespace album {

// How a kind of information is shown, and searched.
struct InfoKind
{
    QString name;
    QString choice; // the same with its key
    QString icon;
    FieldKind search;
};
const InfoKind &InfoKindOf(int attribute); // InfoText, ...

} // namespace album
