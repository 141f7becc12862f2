#pragma once

#include "platform/Result.h"

#include <QString>
#include <QStringList>

// Text files that text boxes are linked to. They keep their encoding: UTF-8 or UTF-16 when the file says so or can be
// nothing else, code page 932 otherwise.
namespace LinkedText {

constexpr int MaxBytes = 3000;

bool IsTextFile(const QString &path); // whatever else a board names is neither read nor written

// Lines end with a line feed. TooLong is refused with its message, as in every place where such a file is taken.
Result<QString> Read(const QString &path);
// Lines end as in the file, in a new one with CR LF. The file stays as it is when it holds none of the texts that the
// board has shown of it, when its encoding cannot hold the new one, or when that is too long to be read again.
Result<> Write(const QString &path, const QString &text, const QStringList &shown);

} // namespace LinkedText
