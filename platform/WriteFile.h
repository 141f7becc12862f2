#pragma once

#include "platform/Result.h"

#include <QByteArray>

#include <limits>

class QFileDevice;
class QIODevice;
class QSaveFile;

// All that the file holds, or nothing: also when it holds more than that. What OpenToRead refuses is no file.
Result<QByteArray> ReadFile(const QString &path, qint64 most = std::numeric_limits<qint64>::max());

// Puts the bytes in the file's place, all of them or none: on failure what was there stays. An error that stands for
// the bytes is handed on.
Result<> WriteFile(const QString &path, const Result<QByteArray> &bytes);

// Puts what was written in the file's place. commit() alone does so, too, when the last piece, which waits in memory
// until then, finds no room on the disk: what was there would be lost.
Result<> CommitFile(QSaveFile &file);

// Whoever may use the target still may when the finished file takes its place: mode, group and list of others stay, the
// owner where the system lets the user.
void KeepAccess(QFileDevice &finished, const QString &target);

// Why writing to a device failed: DiskFull when the system says that there is no room or no more is allowed, else
// CannotWrite.
Error WriteFailure(QIODevice &device); // what was begun there is given up
Error WriteFailure(int systemError);
