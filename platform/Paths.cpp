/*
 * Takes paths apart, sorts files into kinds by their extensions, finds names that are allowed and
 * free, and opens, copies, replaces and lists files. The path functions work on the text alone and
 * share folderLength and extensionStart, so that they agree on where folder, title and extension
 * meet. Those that write go through a second file, which takes the target's place only once it is
 * complete.
 */
#include "platform/Paths.h"

#include "platform/CompareKey.h"
#include "platform/WriteFile.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QSaveFile>
#include <QStorageInfo>
#include <QTemporaryFile>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#ifdef Q_OS_WIN
#include <io.h>
#else
#include <sys/stat.h>
#include <unistd.h>
#endif

using namespace Qt::StringLiterals;

namespace {

// AsFileName and IsFileNameAllowed share this list; each adds control characters of its own.
constexpr QStringView forbiddenInNames = u":;/*?,|<>\\\"";

// In some shared folders only owners may replace files, though others may write them.
bool onlyOwnersReplace([[maybe_unused]] const QFileInfo &file)
{
#ifdef Q_OS_WIN
    return false;
#else
    struct stat folder;
    const uid_t user = ::geteuid();
    // The sticky bit, as /tmp has it: only root, the folder's owner and the file's owner may
    // rename or delete there, and replacing a file needs that. A folder that cannot be asked
    // counts as an ordinary one.
    return ::stat(QFile::encodeName(file.absolutePath()).constData(), &folder) == 0 && (folder.st_mode & S_ISVTX) &&
           user != 0 && user != folder.st_uid && user != file.ownerId();
#endif
}

// The length of drive and folder, separator included.
qsizetype folderLength(const QString &path)
{
#ifndef Q_OS_WIN
    if (path.startsWith(u'/')) // names may hold the other one
        return path.lastIndexOf(u'/') + 1;
#endif
    const qsizetype separator = std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/'));
    // "C:b.txt" has no separator, and its folder is "C:", 2 characters. "C:\a\b.txt" gives 5, a
    // bare "b.txt" 0.
    return separator < 0 && path.size() > 1 && path[1] == u':' ? 2 : separator + 1;
}

// The path's length when there is no extension, so that taking the rest yields an empty text. A
// dot in a folder's name does not count: in "a.b/c" it lies at 1, before the folder's end at 4.
qsizetype extensionStart(const QString &path)
{
    const qsizetype dot = path.lastIndexOf(u'.');
    return dot < folderLength(path) ? path.size() : dot;
}

} // namespace

QString GetFolderPath(const QString &path)
{
    return path.left(folderLength(path));
}

QString GetFolderPathWithSlash(const QString &path)
{
    const QString folder = GetFolderPath(path);
    // Only a bare drive gets a separator; an empty folder stays empty.
    return folder.endsWith(u':') ? folder + u'\\' : folder;
}

QString GetFileName(const QString &path)
{
    return path.mid(folderLength(path));
}

QString GetFileTitleOnly(const QString &path)
{
    const qsizetype start = folderLength(path);
    return path.mid(start, extensionStart(path) - start);
}

QString GetFileExtension(const QString &path)
{
    return path.mid(extensionStart(path));
}

QString ChangeFileExtension(const QString &path, const QString &extension)
{
    const qsizetype start = extensionStart(path);
    // Only the last extension is exchanged: "a.tar.gz" with ".zip" becomes "a.tar.zip".
    return start == path.size() ? path : path.left(start) + extension;
}

bool MatchFileExtension(const QString &path, QStringView patterns)
{
    // The other names of JPEG files are turned into ".jpg" before comparing, so patterns catch
    // them by listing "*.jpg".
    QString extension = GetFileExtension(path);
    if (extension.isEmpty())
        return false;
    for (const char16_t *browsers : {u".jpe", u".jfif"}) // name JPEG files so
        if (extension.compare(QStringView(browsers), Qt::CaseInsensitive) == 0)
            extension = QStringLiteral(".jpg");
    const auto wanted = patterns.split(u';');
    return std::ranges::any_of(wanted, [&](QStringView pattern) {
        // Only a leading "*" is dropped, and the rest must equal the whole extension: "*.htm" does
        // not take ".html", and "*.*" is no wildcard.
        return pattern.mid(pattern.startsWith(u'*') ? 1 : 0).compare(extension, Qt::CaseInsensitive) == 0;
    });
}

bool IsTextFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.txt");
}

bool IsMetafileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.emf;*.wmf");
}

bool IsCadFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.dxf");
}

bool IsSoundFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.wav;*.mp3;*.wma;*.mid;*.rmi;*.aiff");
}

bool IsMovieFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.mpg;*.mpeg;*.avi;*.wmv;*.mov;*.qt;*.mp4;*.m2t");
}

bool IsBoardFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.dmt;*.tmt;*.dms;*.tmd");
}

bool IsBoardDocFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.dmt");
}

bool IsTemplateFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.tmt");
}

bool IsSlideFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.dms");
}

bool IsTemplateDesignFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.tmd");
}

bool IsPptxFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.pptx");
}

bool IsHtmlFileExt(const QString &path)
{
    return MatchFileExtension(path, u"*.html;*.htm");
}

bool IsHttpUrl(const QString &text)
{
    return text.startsWith("http://"_L1) || text.startsWith("https://"_L1);
}

namespace {

// The file and all folders above it, by their rights for a group, or for everybody else.
bool mayRead(const QString &path, std::optional<uint> group)
{
    const auto allows = [group](const QFileInfo &info, QFile::Permission ofGroup, QFile::Permission ofOthers) {
        // The rights of the group decide for its members even where everybody else has more, as
        // the system does it.
        return info.permission(group && info.groupId() == *group ? ofGroup : ofOthers);
    };
    QFileInfo info(QFileInfo(path).absoluteFilePath());
    bool may = allows(info, QFile::ReadGroup, QFile::ReadOther);
    while (may && !info.isRoot()) {
        // Reading a file also takes the right to pass through each folder above it, the root
        // included; that is the execute right, not the read right.
        info.setFile(info.path());
        may = allows(info, QFile::ExeGroup, QFile::ExeOther);
    }
    return may;
}

} // namespace

bool IsHiddenFromReadersOf(const QString &shared, const QString &file)
{
    // A missing file has no rights at all and would otherwise pass for hidden.
    if (!QFileInfo::exists(file))
        return false;
    const auto hidden = [&](std::optional<uint> group) { return mayRead(shared, group) && !mayRead(file, group); };
    // The group of a folder lets its members in, too. The one that a user has for himself bears his name.
    for (QFileInfo info(QFileInfo(shared).absoluteFilePath()); !info.isRoot(); info.setFile(info.path()))
        if (info.group() != info.owner() && hidden(info.groupId()))
            return true;
    // Last come those who belong to none of these groups; without a group, mayRead goes by the
    // rights of others.
    return hidden(std::nullopt);
}

bool IsFileNameAllowed(const QString &name)
{
    // An empty name passes, since no character of it is forbidden; callers have to ask for that
    // themselves.
    return std::ranges::none_of(name, [](QChar c) { return forbiddenInNames.contains(c) || u"\r\n\t"_s.contains(c); });
}

QString AsFileName(QString name)
{
    name = QString::fromUtf8(name.toUtf8()); // half an emoji, which no file name can have, becomes "?"
    for (QChar &c : name) {
        if (forbiddenInNames.contains(c) || c.unicode() < 32)
            c = u'_';
    }
    // Windows drops dots and blanks at the end of a name, so the file would get another name than
    // the one asked for. "a/b?. " comes out as "a_b_", and a name of nothing but dots as "_".
    while (name.endsWith(u'.') || name.endsWith(u' '))
        name.chop(1);
    return name.isEmpty() ? u"_"_s : FittingFileName(name, 200); // numbers and endings may follow
}

QString CutToBytes(QString name, int most)
{
    // Takes whole characters from the end, both halves of a surrogate pair at once: "案案" cut to 4
    // bytes is "案", with 3. The limit must not be negative, as an empty name has no last character
    // to look at.
    while (name.toUtf8().size() > most)
        name.chop(name.back().isLowSurrogate() ? 2 : 1);
    return name;
}

bool DeleteFileForce(const QString &path)
{
    QFile file(path);
    if (file.remove())
        return true;
    // Windows refuses to delete a file marked read-only, so the mark goes first. If the second try
    // fails as well, the file keeps its new rights.
    file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
    return file.remove();
}

bool IsWriteProtected(const QString &path)
{
    const QFileInfo file(path);
    constexpr QFile::Permissions anybody = QFile::WriteOwner | QFile::WriteGroup | QFile::WriteOther;
    // The rights are looked at apart from isWritable, because root may write even where nobody has
    // the right. Something that does not exist is not protected.
    return file.exists() &&
           (!(file.permissions() & anybody) || !file.isWritable() || (file.isFile() && onlyOwnersReplace(file)));
}

bool HasRoomFor(const QString &path, qint64 bytes)
{
    QFileInfo place(path);
    // Climbs to the nearest folder that exists, since only that can name the volume. The root is
    // its own parent, which ends the loop.
    while (!place.exists() && place.absolutePath() != place.absoluteFilePath())
        place = QFileInfo(place.absolutePath());
    const QStorageInfo volume(place.absoluteFilePath());
    const bool known = volume.isValid() && volume.bytesTotal() > 0 && volume.bytesAvailable() >= 0;
    return !known || volume.bytesAvailable() >= bytes;
}

bool OpenToRead(QFile &file)
{
    // A link must lead to a file of the same extension, in any case: "a.png" may lead to "b.PNG",
    // but not to "b.txt".
    const QFileInfo place(file), target(place.isSymbolicLink() ? place.canonicalFilePath() : place.filePath());
    // An archive from a stranger may bring a link that has a picture's name and leads to a private file.
    const bool disguised = target.exists() && target.suffix().compare(place.suffix(), Qt::CaseInsensitive) != 0;
    // What does not exist still goes to open, so that the file holds the system's error. A refusal
    // here leaves it without one, which CopyFileOrFail takes into account.
    return (place.isFile() || !place.exists()) && !disguised && file.open(QIODevice::ReadOnly);
}

bool CanCreateFileInFolder(const QString &folder)
{
    QTemporaryFile file(folder + u"/tmpXXXXXX"_s);
    // An empty folder is ruled out first, as the pattern would then lie in the root. The file that
    // was made for the test disappears with its object.
    return !folder.isEmpty() && file.open();
}

QString FittingFileName(const QString &name, int most)
{
    constexpr int longestEnding = 16;
    if (name.toUtf8().size() <= most)
        return name;
    const QFileInfo file(name);
    const QString ending = file.suffix().isEmpty() ? QString() : u'.' + file.suffix().left(longestEnding);
    // The title gives way, not the ending: 260 letters and ".png" become 243 letters and ".png",
    // 247 bytes. An ending is held to 16 characters behind its dot, at most 49 bytes, so the usual
    // limits leave room for a title.
    return CutToBytes(file.completeBaseName(), most - int(ending.toUtf8().size())) + ending;
}

QString FreeName(const QString &wanted, const IsTaken &isTaken, const Numbered &others)
{
    QString name = wanted;
    // The number goes in before the wanted name, so that a "%2" within that name stays. The form
    // must contain "%2": without it, a taken name would come up again without end.
    for (int number = others.first; isTaken(name); ++number)
        name = QString(others.form).replace(u"%2"_s, QString::number(number)).replace(u"%1"_s, wanted);
    return name;
}

QString FreePath(const QString &wanted, const IsTaken &isTaken, const Numbered &others)
{
    const IsTaken taken = isTaken ? isTaken : [](const QString &path) { return QFileInfo::exists(path); };
    // A free path comes back just as it was given. Below it is put together anew, where a bare
    // "a.png" turns into "./a(2).png".
    if (!taken(wanted))
        return wanted;
    const QFileInfo file(wanted);
    const QString ending = file.suffix().isEmpty() ? QString() : u'.' + file.suffix();
    const QString start = file.path() + u'/' + file.completeBaseName();
    // The number goes before the last ending, while each try is asked about with the ending:
    // "a.tar.gz" leads to "a.tar(2).gz".
    return FreeName(
               start, [&](const QString &path) { return taken(path + ending); }, others) +
           ending;
}

Result<> CopyFileOrFail(const QString &from, const QString &to, bool failIfExists,
                        const std::function<bool(qint64)> &goOn)
{
    QFile source(from);
    // When OpenToRead refuses a file without opening it, there is no system error, and the path
    // serves as the message.
    if (!OpenToRead(source))
        return Error{ErrorCode::CannotOpen, source.error() ? source.errorString() : from};
    if (failIfExists && QFileInfo::exists(to))
        return Error{ErrorCode::CannotWrite, u"\"%1\" は既に存在します。"_s.arg(to)};
    // QSaveFile writes to a temporary file and puts it in place on commit. Each return before that
    // drops the temporary file and leaves the target alone.
    QSaveFile target(to);
    bool good = target.open(QIODevice::WriteOnly);
    QByteArray piece(1 << 20, Qt::Uninitialized);
    qint64 copied = 0;
    while (good && !source.atEnd()) {
        const qint64 size = source.read(piece.data(), piece.size());
        if (size < 0)
            return Error{ErrorCode::CannotOpen, source.errorString()};
        good = target.write(piece.constData(), size) == size;
        copied += size;
        // goOn gets the sum of bytes so far, after each piece of up to 1 MiB; an empty source
        // never asks it.
        if (good && goOn && !goOn(copied))
            return ErrorCode::Cancelled;
    }
    return good ? CommitFile(target) : WriteFailure(target);
}

Result<> ReplaceFile(const QString &finished, const QString &target)
{
    QFile file(finished);
    // Opened for writing, though nothing is written: Windows flushes only through a handle that
    // may write.
    if (!file.open(QIODevice::ReadWrite))
        return WriteFailure(file);
#ifdef Q_OS_WIN
    const int failed = _commit(file.handle()) == 0 ? 0 : errno;
#else
    // Must come before the rename, or a power cut could leave the target's name on content that
    // never reached the disk. errno is kept at once, since later calls may change it.
    const int failed = ::fsync(file.handle()) == 0 ? 0 : errno; // some file servers tell only now that they are full
#endif
    KeepAccess(file, target);
    // Closed before the rename, because Windows does not normally move a file that is open.
    file.close();
    if (failed)
        return WriteFailure(failed);
    std::error_code failure;
    // Takes the place of an existing target. On Unix both paths must lie in one file system.
    std::filesystem::rename(QFileInfo(finished).filesystemAbsoluteFilePath(),
                            QFileInfo(target).filesystemAbsoluteFilePath(), failure);
    return failure ? WriteFailure(failure.value()) : Result<>();
}

QStringList ListFilesWithExt(const QString &folder, const QString &extension)
{
    QStringList names;
    for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files)) {
        // Compares the end of the name, so the dot in the extension matters: "png" would also take
        // "a.xpng".
        if (file.size() > 0 && file.fileName().endsWith(extension, Qt::CaseInsensitive))
            names << file.fileName();
    }
    std::ranges::sort(names, ComesBefore);
    return names;
}

QStringList ListFilesRecursive(const QString &folder, const QString &extension, bool recurse)
{
    QStringList paths;
    QDirIterator files(folder, QDir::Files, recurse ? QDirIterator::Subdirectories : QDirIterator::NoIteratorFlags);
    while (files.hasNext()) {
        const QString path = files.next();
        // A null extension takes every file, an empty one that is not null only files without
        // extension. Empty files are listed here, unlike in ListFilesWithExt.
        if (extension.isNull() || GetFileExtension(path).compare(extension, Qt::CaseInsensitive) == 0)
            paths << path;
    }
    // The iterator promises no order.
    std::ranges::sort(paths, ComesBefore);
    return paths;
}
