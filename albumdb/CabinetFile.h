#pragma once

#include "albumdb/Types.h"

#include <array>

// Cabinets as files: one SQLite database each, extension ".mms".

Result<> DB2_DBCreate(const QString &path); // empty; a file that exists stays untouched
// Read-only when the file or its place cannot be written, and when another program has it open exclusively.
Result<> DB2_DBOpen(const QString &path, CKdDatabase &db);
Result<> DB2_DBOpenExclude(const QString &path, CKdDatabase &db);

// Writes a compacted copy of the open cabinet to target, which is replaced in one step. prepare may change the
// copy before. On failure target and work stay as they were. Not inside a transaction.
Result<> DB2_DBSave(CKdDatabase &work, const QString &target,
                    const std::function<Result<>(CKdDatabase &)> &prepare = {}, const Progress &progress = {});
Result<> DB2_DBCompact(const QString &path, const Progress &progress = {}); // in place
// Copies the file into the folder as a.mms, 1a.mms, 2a.mms, ..., and gives the path. No folder: the user's own.
Result<QString> DB2_DBBackup(const QString &path, const QString &folder = {});

// Replaces the first name of every album path. rootName has no "\", and is cut when paths would be too long with it.
Result<> DB2_DBChangeAlbumname(CKdDatabase &db, const QString &rootName);
Result<> DB2_EraserRecord(CKdDatabase &db); // every row of all tables; ids start at 1 again

// Which program wrote the cabinet last.
Result<> DB2_InVersion(CKdDatabase &db, const QString &appname, const QString &appVersion);
Result<> DB2_EditVersion(CKdDatabase &db, const QString &appname, const QString &appVersion); // only an existing row
Result<CabinetVersion> DB2_GetVersion(const QString &path);
int DB2_VerCompare(const QString &a, const QString &b); // 1: a is newer, by the first three numbers; else 0
Result<bool> DB2_IsNeedCabinetConvert(const QString &path);

// The library as a whole. Every function of it gives its result or an Error, whose code is the number of the
// message for the user; databases are used from the thread that opened them.

Result<> kvDBase2Startup(); // a second call does nothing

// The library's version: its first, second and fourth number.
QString DB2_GetDB2Version(std::array<int, 4> *numbers = nullptr);
