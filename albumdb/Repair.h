#pragma once

#include "albumdb/Types.h"

// A cabinet whose file has become unreadable in parts, by a bad drive or a copy that broke off, is replaced by a sound
// one with everything that can still be read. False: nothing was wrong with it.
Result<bool> IsCabinetDamaged(const QString &path, const Progress &progress = {}); // reads all of it
Result<bool> RepairCabinet(const QString &path, const Progress &progress = {});

// Puts right what others may have written: keys that no longer belong to their names, flags and kinds that do not
// exist. Without that, albums, items and values would be there and never be seen. True: items had lost their album, and
// have a new one.
Result<bool> MendCabinet(CKdDatabase &db);
