#pragma once

#include "album/cabinet/Renaming.h"
#include "albumdb/Types.h"

namespace album {

class CKORDIADoc;

// What commands do to the files of items on disk. Disk and cabinet stay in step: whatever fails leaves both as they
// were.

// Gives files new names, also such that others of them have now. Every item of a file follows it, in
// all open cabinets.
Result<> RenameFiles(CKORDIADoc &cabinet, const std::vector<FileMove> &moves, const Progress &progress = {});
// "photo" from "0001" on: each file keeps its folder and extension. Fails when the numbers need more digits.
Result<std::vector<FileMove>> NameInSeries(const QStringList &files, const QString &name, const QString &first);
QString WithName(const QString &path, const QString &name); // in the same folder, with the same extension

// Files of one name get free ones. What could not be copied comes back. overwrite: files that the folder has already.
// Once it is stopped, nothing more is copied.
QStringList FilesInTheWay(const QStringList &files, const QString &folder);
Result<QStringList> CopyFiles(const QStringList &files, const QString &folder, bool overwrite,
                              const Progress &progress = {});

bool CanTurn(const QString &path); // by its kind

} // namespace album
