#pragma once

#include "albumdb/Types.h"

// Cabinets in the older file format.
bool IsJetFile(const QString &path);

// Copies all tables as they stand into a new database file: numbers, texts, bytes; yes and no become 1 and 0, times
// "yyyy-MM-dd HH:mm:ss" in local time. A process of its own ("cabinet tables", beside the running program) does the
// work: on damaged files the library for them may go on for ever.
Result<> CopyJetFile(const QString &path, const QString &target, const Progress &progress = {});
Result<> CopyJetTables(const QString &path, const QString &target); // what that process does

// Keeps a copy under the path + "_bak", "_bak2", ..., since earlier versions read no other files.
Result<> KeepJetFile(const QString &path);
