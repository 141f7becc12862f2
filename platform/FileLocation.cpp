/*
 * Splits a path into drive, folders, name and extension, and joins them again. fromText() takes a
 * path with a single leading slash as a Linux path and reads others by the rules of Windows, after
 * turning "/" into "\". toText() puts the parts together, and key() builds on it for comparisons.
 */
#include "platform/FileLocation.h"

#include <QDir>
#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// The folders and the name of a Windows path, "." and ".." resolved.
QStringList cleanParts(const QString &path)
{
    QStringList parts;
    for (const QString &part : path.split(u'\\', Qt::SkipEmptyParts)) {
        if (part == "."_L1)
            continue;
        if (part == ".."_L1 && !parts.isEmpty())
            parts.removeLast();
        else
            parts << part;
    }
    return parts;
}

void setName(FileLocation &location, const QString &name)
{
    const qsizetype dot = name.lastIndexOf(u'.');
    // A dot at either end belongs to the name: ".profile" and "a." get no extension, so fileName()
    // gives them back unchanged. "a.tar.gz" splits into "a.tar" and "gz".
    if (dot <= 0 || dot == name.size() - 1) {
        location.Filename = name;
    } else {
        location.Filename = name.left(dot);
        location.Extension = name.mid(dot + 1);
    }
}

} // namespace

FileLocation FileLocation::fromText(const QString &path)
{
    FileLocation location;
    if (path.startsWith(u'/') && !path.startsWith("//"_L1)) {
        const QString clean = QDir::cleanPath(path);
        const qsizetype slash = clean.lastIndexOf(u'/');
        location.drive = u"/"_s;
        // For "/a.jpg" the slash is at 0; without the limit the length would be -1, which takes
        // the whole rest, name included.
        location.Path = clean.mid(1, std::max<qsizetype>(slash - 1, 0));
        setName(location, clean.mid(slash + 1));
        return location;
    }
    QString rest = path;
    rest.replace(u'/', u'\\');
    const bool share = rest.startsWith("\\\\"_L1);
    if (!share && rest.size() > 1 && rest[1] == u':') {
        location.drive = rest.left(2);
        rest.remove(0, 2);
    }
    QStringList parts = cleanParts(rest);
    if (share) {
        location.drive = u"\\\\"_s + parts.mid(0, 2).join(u'\\');
        parts = parts.mid(2);
    }
    if (!parts.isEmpty())
        setName(location, parts.takeLast());
    location.Path = parts.join(u'\\');
    return location;
}

QString FileLocation::fileName() const
{
    return Extension.isEmpty() ? Filename : Filename + u'.' + Extension;
}

QString FileLocation::toText() const
{
    const bool native = drive == "/"_L1;
    const QChar separator = native ? u'/' : u'\\';
    QString text = drive;
    // The drive "/" is its own separator, and a relative path must not gain one in front.
    if (!native && !drive.isEmpty())
        text += separator;
    if (!Path.isEmpty())
        text += Path + separator;
    return text + fileName();
}

QString FileLocation::key() const
{
    // Case counts for a Linux file alone: "C:\A.jpg" and "c:\a.jpg" share a key.
    return drive == "/"_L1 ? toText() : toText().toCaseFolded();
}
