#pragma once

#include "albumdb/Types.h"

#include <optional>

// Cabinets in the older file format.
bool IsJetFile(const QString &path);

// Copies all tables as they stand into a new database file: numbers, texts, bytes; yes and no become 1 and 0, times
// "yyyy-MM-dd HH:mm:ss" in local time. A process of its own ("cabinet tables", beside the running program) does the
// work: on damaged files the library for them may go on for ever.
// A damaged file gives less than it should have: how many rows of the table Item are missing.
Result<std::optional<int>> CopyJetFile(const QString &path, const QString &target, const Progress &progress = {});
Result<> CopyJetTables(const QString &path, const QString &target); // what that process does

// Keeps a copy, since earlier versions read no other files.
Result<> KeepJetFile(const QString &path);
QString KeptJetPath(const QString &path); // where the next one comes to lie: path + "_bak", "_bak2", ...
