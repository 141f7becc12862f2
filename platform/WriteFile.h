#pragma once

#include "platform/Result.h"

#include <QByteArray>

// Puts the bytes in the file's place, all of them or none: on failure what was there stays. An error that stands for
// the bytes is handed on.
Result<> WriteFile(const QString &path, const Result<QByteArray> &bytes);
