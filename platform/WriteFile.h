#pragma once

#include "platform/Result.h"

#include <QByteArray>

class QIODevice;

// Puts the bytes in the file's place, all of them or none: on failure what was there stays. An error that stands for
// the bytes is handed on.
Result<> WriteFile(const QString &path, const Result<QByteArray> &bytes);

// Why writing to a device failed: DiskFull when the system says that there is no room or no more is allowed, else
// CannotWrite.
Error WriteFailure(QIODevice &device); // what was begun there is given up
Error WriteFailure(int systemError);
