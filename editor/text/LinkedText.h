#pragma once

#include "platform/Result.h"

#include <QString>

// Text files that text boxes are linked to. They keep their encoding: UTF-8 or UTF-16 when the file says so or can be
// nothing else, code page 932 otherwise.
namespace LinkedText {

constexpr int MaxBytes = 3000;

// Lines end with a line feed. TooLong is refused with its message, as in every place where such a file is taken.
Result<QString> Read(const QString &path);
// Lines end with CR LF in the file. What the file's encoding cannot hold, or what would be too long to be read again,
// is refused and the file stays as it is.
Result<> Write(const QString &path, const QString &text);

} // namespace LinkedText
