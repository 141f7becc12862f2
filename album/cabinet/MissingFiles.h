#pragma once

#include "albumdb/Types.h"

#include <set>

namespace album {

// Files that are not where the cabinet has them: the drive is away, or somebody has moved them by other means.

QString MissingText(const QString &path); // what the user can do about it

// Which of the files are there. Servers may take their time, and need not be waited for.
Result<std::set<QString>> ExistingFiles(const QStringList &files, const Progress &progress = {});

// Files of one drive or share whose place can be changed, and the deepest folder above all of them.
struct MovedFolder
{
    QString folder;
    std::vector<ItemRecord> items;
};
// Those of missing files, the largest first, the dustbin left out. Where none is missing, those of all: somebody may go
// on with copies in another place.
Result<std::vector<MovedFolder>> FindMovedFolders(CKdDatabase &db, const Progress &progress = {});
// The files were moved with one of their folders, which may have got a new name; the user knows where they are now.
// Gives how many items were found there. All others keep their places.
Result<int> FindAgain(CKdDatabase &db, const MovedFolder &moved, const QString &folder, const Progress &progress = {});

} // namespace album
