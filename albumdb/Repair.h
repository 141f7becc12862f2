#pragma once

#include "albumdb/Types.h"

// A cabinet whose file has become unreadable in parts, by a bad drive or a copy that broke off, is replaced by a sound
// one with everything that can still be read. False: nothing was wrong with it.
Result<bool> RepairCabinet(const QString &path, const DBProgress &progress = {});

// Gives items of albums that do not exist an album, so that somebody sees them. False: there are none.
Result<bool> FindLostItems(CKdDatabase &db);
