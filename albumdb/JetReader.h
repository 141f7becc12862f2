#pragma once

#include "platform/Database.h"

// Files of the former program's database engine.
bool IsJetFile(const QString &path);

// Copies all tables as they stand into an empty database: numbers, texts, bytes; yes and no become 1 and 0, times
// "yyyy-MM-dd HH:mm:ss" in local time.
Result<> CopyJetFile(const QString &path, CKdDatabase &to);

// Keeps a copy under the path + "_bak", "_bak2", ..., since the former program reads no other files.
Result<> KeepJetFile(const QString &path);
