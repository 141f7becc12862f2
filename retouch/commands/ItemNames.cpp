/*
 * Proposes names for new things, copies and things whose name is taken, by finding the largest
 * number behind a common prefix and going one beyond it. The public functions share largestNumber,
 * and CopyNameOf relies on its telling "nobody has it" from 0.
 */
#include "retouch/commands/ItemNames.h"

#include "platform/CompareKey.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace retouch {

namespace {

constexpr int longestName = 127;

QString withoutNumber(const QString &name)
{
    static const QRegularExpression number(u" *[0-9]+$"_s);
    const QString plain = QString(name).remove(number);
    // A name of digits alone, such as "123", is kept, since an empty prefix would fit every name.
    return plain.isEmpty() ? name : plain;
}

// The largest number behind the prefix; 0 where it stands alone, none where nobody has it.
std::optional<qint64> largestNumber(const QString &prefix, const QStringList &names)
{
    // At most 18 digits are read, so the number and its successor fit into 64 bits.
    static const QRegularExpression number(u"^ *([0-9]{1,18})"_s);
    std::optional<qint64> largest;
    for (const QString &name : names)
        if (name.startsWith(prefix))
            largest = std::max(largest.value_or(0), number.match(name.mid(prefix.size())).captured(1).toLongLong());
    return largest;
}

QString joined(const QString &base, const QString &tail, int longest)
{
    // The base is cut, never the tail, so the number survives.
    return base.left(longest - tail.size()) + tail;
}

} // namespace

QString NextNameOf(const QString &family, const QStringList &names)
{
    const QString prefix = family.section(u"%d"_s, 0, 0);
    return QString(family).replace(u"%d"_s, QString::number(largestNumber(prefix, names).value_or(0) + 1));
}

QString CopyNameOf(const QString &name, const QStringList &names, const QString &suffix, int longest)
{
    const QString plain = withoutNumber(name);
    const QString base = plain.endsWith(suffix) ? plain.chopped(suffix.size()) : name;
    const auto largest = largestNumber(base + suffix, names);
    // A plain "A Copy" counts as number 1, so the next is "A Copy 2".
    return joined(base, largest ? suffix + u' ' + QString::number(std::max<qint64>(*largest, 1) + 1) : suffix, longest);
}

QString UniqueNameOf(const QString &name, const QStringList &names)
{
    if (std::ranges::none_of(names, [&](const QString &other) { return SameText(name, other); }))
        return name;
    const QString base = withoutNumber(name);
    return joined(base, u' ' + QString::number(std::max<qint64>(largestNumber(base, names).value_or(0), 1) + 1),
                  longestName);
}

} // namespace retouch
