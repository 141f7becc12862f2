/*
 * Prepares the library for use and tells its version. Startup sets the reader for drawings before
 * it looks at SQLite, and gives SQLite's version text as the error when the engine is too old or
 * does not initialise.
 */
#include "albumdb/Library.h"

#include "dxfmeta/kvDxtoMe.h"
#include "imaging/FileThumbnail.h"

#include <sqlite3.h>

namespace {

constexpr std::array<int, 4> libraryVersion = {10, 0, 0, 0};
// SQLite's own way of writing 3.37.0.
constexpr int oldestEngine = 3037000; // STRICT tables

} // namespace

Result<> kvDBase2Startup()
{
    SetDrawingReader([](const QString &path) { return kvMetaMake(path); });
    if (sqlite3_libversion_number() < oldestEngine || sqlite3_initialize() != SQLITE_OK)
        return Error(ErrorCode::Other, QString::fromLatin1(sqlite3_libversion()));
    return {};
}

QString DB2_GetDB2Version(std::array<int, 4> *numbers)
{
    if (numbers)
        *numbers = libraryVersion;
    return QStringLiteral("%1.%2.%3").arg(libraryVersion[0]).arg(libraryVersion[1]).arg(libraryVersion[3]);
}
