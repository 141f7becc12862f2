#pragma once

#include <QStringList>

namespace retouch {

// Names for what is made beside others that have theirs already.

// The next of a family such as "Layer %d": one more than the largest number in use.
QString NextNameOf(const QString &family, const QStringList &names);
// "A Copy", "A Copy 2" and so on; the name is shortened where both would be too long.
QString CopyNameOf(const QString &name, const QStringList &names, const QString &suffix, int longest = 127);
// The name itself while nothing else has it, else the next number behind it.
QString UniqueNameOf(const QString &name, const QStringList &names);

} // namespace retouch
