/*
 * Finds, loads and stores the pictures of the libraries that effects use. A library's name is
 * resolved part by part, whatever its case, below up to three roots, and placesOf() gives the
 * resulting folders in order of preference. Listing, finding and loading all build on that order.
 * Adding and removing touch the user's root alone. load() keeps decoded pictures in a cache shared
 * by its callers, guarded by a mutex.
 */
#include "imaging/PictureLibrary.h"

#include "imaging/Picture.h"
#include "platform/CompareKey.h"
#include "platform/Folders.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

#include <QCache>
#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <QMutex>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace library {

namespace {

const QString below = u"effects"_s;

// The entry of a folder whose name differs in case only.
QString entryOf(const QString &folder, const QString &name)
{
    // A part such as ".." matches nothing, so a library's name cannot climb out of its root.
    if (name.isEmpty() || name == u"." || name == u"..")
        return {};
    // The exact name wins where two entries differ in case only, and it spares reading the folder.
    if (QFileInfo::exists(folder + u'/' + name))
        return folder + u'/' + name;
    for (const QString &entry : QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot))
        if (entry.compare(name, Qt::CaseInsensitive) == 0)
            return folder + u'/' + entry;
    return {};
}

QString placeBelow(const QString &root, const QString &path)
{
    QString place = root;
    // Once a part is missing, place stays empty through the remaining parts. An empty path gives
    // the root itself, whether it exists or not.
    for (const QString &part : path.split(u'/', Qt::SkipEmptyParts))
        place = place.isEmpty() ? place : entryOf(place, part);
    return place;
}

QString ownRoot()
{
    return Folders::user(below);
}

// Where the pictures of a library may lie: the finished ones, those that the program draws for itself, the user's.
QStringList placesOf(const QString &folder)
{
    // The order is relied on: pictures() and groups() pass over a later installed place once they
    // have something, and find() takes the first match.
    QStringList places;
    for (const QString &root : {Folders::data(below), Folders::data(), ownRoot()})
        if (const QString place = placeBelow(root, folder); !place.isEmpty())
            places += place;
    return places;
}

bool isOwn(const QString &path)
{
    // The slash at the end keeps out a sibling whose name merely begins like the root. The root
    // itself does not count as own either, which is why callers with a folder ask about a name
    // inside it.
    return QFileInfo(path).absoluteFilePath().startsWith(QFileInfo(ownRoot()).absoluteFilePath() + u'/');
}

bool isPicture(const QFileInfo &file)
{
    const PictureKind kind = picture::kindByExtension(file.fileName());
    return kind == PictureKind::Kvc || kind == PictureKind::Png || kind == PictureKind::Jpeg ||
           kind == PictureKind::Bmp || kind == PictureKind::Tiff || kind == PictureKind::Gif;
}

} // namespace

// "03_横塗り" is shown as "横塗り".
QString titleOf(const QString &path)
{
    // Backslashes are turned first, because QFileInfo splits at them on Windows only.
    const QString name = QFileInfo(QString(path).replace(u'\\', u'/')).completeBaseName();
    const qsizetype line = name.indexOf(u'_');
    // Only digits before the first underscore are a number, and something must follow it:
    // "10_leaf" gives "leaf", while "_leaf", "03_" and "mine_00" stay whole.
    const bool numbered = line > 0 && line < name.size() - 1 &&
                          std::all_of(name.begin(), name.begin() + line, [](QChar c) { return c.isDigit(); });
    return shownName(numbered ? name.mid(line + 1) : name);
}

QList<Entry> pictures(const QString &folder)
{
    QList<Entry> all;
    for (const QString &place : placesOf(folder)) {
        const bool own = isOwn(place + u"/x"_s);
        if (!own && !all.isEmpty())
            continue; // the drawn ones only stand in for others
        QList<Entry> found;
        for (const QFileInfo &file : QDir(place).entryInfoList(QDir::Files))
            if (isPicture(file))
                found += Entry{file.filePath(), titleOf(file.filePath()), own};
        // Each place is sorted by itself, so that the user's pictures stay behind the installed
        // ones. The file name is compared, not the title, as its number gives the order.
        std::ranges::sort(found, ComesBefore, [](const Entry &entry) { return QFileInfo(entry.path).fileName(); });
        all += found;
    }
    return all;
}

QStringList groups(const QString &folder)
{
    QStringList names;
    // A user's folder named like an installed one, but for case, appears once, in the installed
    // spelling.
    for (const QString &place : placesOf(folder)) {
        if (!isOwn(place + u"/x"_s) && !names.isEmpty())
            continue;
        for (const QString &name : QDir(place).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name))
            if (!names.contains(name, Qt::CaseInsensitive))
                names += name;
    }
    return names;
}

QStringList cutOuts()
{
    QStringList folders;
    for (const QString &root : {u"ext/front/"_s, u"pictures/"_s})
        for (const QString &group : groups(root))
            folders += root + group;
    return folders;
}

QString installed(const QString &folder)
{
    return placeBelow(Folders::data(below), folder);
}

bool isInstalled(const QString &path)
{
    // Measured against the whole data folder, so the pictures the program draws for itself count,
    // too.
    return QFileInfo(path).absoluteFilePath().startsWith(QFileInfo(Folders::data()).absoluteFilePath() + u'/');
}

// Empty when nothing fits. The order is: the path as it stands, the library named within the path,
// then the given one.
QString find(const QString &path, const QString &folder)
{
    if (path.isEmpty())
        return {};
    if (QFileInfo(path).isFile())
        return path;
    const QString tidy = QString(path).replace(u'\\', u'/');
    const QString name = tidy.section(u'/', -1);
    const auto in = [&](const QString &library) -> QString {
        for (const QString &place : placesOf(library)) {
            // A folder may bear the name as well, so a match must be a file. The search for
            // another kind of file runs in the same place before the next place is tried.
            if (const QString found = entryOf(place, name); QFileInfo(found).isFile())
                return found;
            // Installed under another kind of file since.
            for (const QFileInfo &file : QDir(place).entryInfoList(QDir::Files))
                if (isPicture(file) &&
                    !file.completeBaseName().compare(QFileInfo(name).completeBaseName(), Qt::CaseInsensitive))
                    return file.filePath();
        }
        return {};
    };
    // From the library's own folder on, as the path names it.
    const QString head = folder.section(u'/', 0, 0);
    const QStringList parts = tidy.split(u'/', Qt::SkipEmptyParts);
    // The last part is the file's name, so the search starts one before it and goes back to the
    // front. With "ext/front", the path "C:/Program/Ext/Front/a/board.kvc" matches at i = 2, and
    // the three parts "Ext/Front/a" are tried as the library.
    for (qsizetype i = parts.size() - 2; i >= 0; --i)
        if (parts[i].compare(head, Qt::CaseInsensitive) == 0)
            if (const QString found = in(parts.mid(i, parts.size() - 1 - i).join(u'/')); !found.isEmpty())
                return found;
    return in(folder);
}

// As often halved as it still fills the size; empty for all of it.
static QSize enoughFor(QSize shown, QSize whole)
{
    // One side of zero or less sets no limit; only when both are so is the whole picture taken.
    if (shown.width() <= 0 && shown.height() <= 0)
        return {};
    int part = 1;
    // 800 x 400 shown 90 wide: halves of 400, 200 and 100 still fill it, 50 would not, so part
    // ends at 8 and the size is 100 x 50. Shown 500 wide, the first half is already too small and
    // the result stays empty.
    while (whole.width() / (part * 2) >= std::max(1, shown.width()) &&
           whole.height() / (part * 2) >= std::max(1, shown.height()))
        part *= 2;
    return part > 1 ? whole / part : QSize();
}

// The key must go before a picture gets smaller: it would stain the edges.
static Result<QImage> decodeClear(const QString &path, QRgb key, QSize size)
{
    const Result<QImage> whole = picture::decode(path);
    if (!whole)
        return whole;
    const QImage clear = picture::withKey(*whole, key, 0);
    // Range 0 clears exact matches of the key only.
    return size.isEmpty() ? clear : picture::resized(clear, size);
}

Result<QImage> load(const QString &path, const QString &folder, QSize shown, std::optional<QRgb> key)
{
    const QFileInfo file(find(path, folder));
    if (!file.isFile())
        return ErrorCode::NoSuchFile;
    const Result<picture::Info> info = picture::probe(file.filePath());
    if (!info || info->pages.isEmpty())
        return info ? Error(ErrorCode::CannotDecode) : info.error();
    // A picture whose first page has opacity of its own keeps it, and the key is ignored.
    const bool opaque = key && !info->pages[0].alpha;
    const QSize size = enoughFor(shown, info->pages[0].size);
    // Previews ask for the same picture at every move of a slider.
    static QCache<QString, QImage> recent(64 << 10); // in kilobytes
    // Held only to look up and to insert, not while decoding, so two threads may decode the same
    // picture at once; the later one replaces the entry.
    static QMutex mutex;
    // The time of change makes an edited file a new entry. The width is enough for the size, since
    // both sides are divided alike.
    const QString name = u"%1|%2|%3|%4"_s.arg(file.filePath())
                             .arg(file.lastModified().toMSecsSinceEpoch())
                             .arg(size.isEmpty() ? 0 : size.width())
                             .arg(opaque);
    {
        // The image is copied before the lock is released, as an insertion elsewhere may delete
        // the cached one.
        const QMutexLocker lock(&mutex);
        if (const QImage *known = recent.object(name))
            return *known;
    }
    const Result<QImage> image = opaque ? decodeClear(file.filePath(), *key, size)
                                        : picture::decode(file.filePath(), {.size = size});
    if (image) {
        const QMutexLocker lock(&mutex);
        // The cache owns the new QImage. One more kilobyte gives tiny pictures a cost, too; a
        // picture over the whole limit is not kept, but the caller still gets it.
        recent.insert(name, new QImage(*image), int(image->sizeInBytes() >> 10) + 1);
    }
    return image;
}

static QImage evenGrays(const QImage &image)
{
    // What is clear counts as white in the mean.
    QImage gray = picture::flattened(image, Qt::white).convertToFormat(QImage::Format_Grayscale8);
    double sum = 0;
    for (int y = 0; y < gray.height(); ++y)
        for (int x = 0; x < gray.width(); ++x)
            sum += gray.constScanLine(y)[x];
    // A mean of 100 gives a shift of 28 for every pixel. Values cut off at 0 or 255 can leave the
    // new mean a little beside 128. The divisor of at least 1 covers an empty image.
    const int shift = qRound(128 - sum / std::max<double>(1, double(gray.width()) * gray.height()));
    for (int y = 0; y < gray.height(); ++y) {
        uchar *row = gray.scanLine(y);
        for (int x = 0; x < gray.width(); ++x)
            row[x] = uchar(std::clamp(row[x] + shift, 0, 255));
    }
    return gray;
}

Result<QString> add(const QString &path, const QString &folder, Keep keep)
{
    constexpr int longest = 5000; // as fine as the largest paper needs it
    const Result<picture::Info> info = picture::probe(path);
    if (!info || info->pages.isEmpty())
        return info ? Error(ErrorCode::CannotDecode) : info.error();
    // 10000 x 4000 is read as 5000 x 2000; a picture that fits already is decoded without a wanted
    // size.
    const QSize whole = info->pages[0].size, size = picture::fitted(whole, longest);
    const Result<QImage> image = picture::decode(path, {.size = size == whole ? QSize() : size});
    if (!image)
        return image.error();
    const QString place = ownRoot() + u'/' + folder;
    if (!QDir().mkpath(place))
        return Error(ErrorCode::CannotWrite);
    const QString title = QFileInfo(path).completeBaseName();
    QString target = place + u'/' + title + u".kvc"_s;
    // A taken name gets a number of at least two digits: "leaf.kvc", then "leaf_00.kvc",
    // "leaf_01.kvc".
    for (int number = 0; QFileInfo::exists(target); ++number)
        target = u"%1/%2_%3.kvc"_s.arg(place, title).arg(number, 2, 10, QChar(u'0'));
    const Result<> saved = picture::save(keep == Keep::Grays ? evenGrays(*image) : *image, target, {.lossless = true});
    return saved ? Result<QString>(target) : saved.error();
}

bool remove(const QString &path)
{
    // The place is checked first, so nothing outside the user's folder reaches the deletion.
    return isOwn(path) && QFile::remove(path);
}

QString unpack(const QString &path, const QString &folder, const QByteArray &content)
{
    const QString here = find(path, folder);
    // The same name is not enough: a different picture may bear it here, so the bytes must agree.
    if (!here.isEmpty() && ReadFile(here).value_or(QByteArray()) == content)
        return here;
    // Effects tell the libraries apart by the folders of a path.
    const QString sum = QString::fromLatin1(QCryptographicHash::hash(content, QCryptographicHash::Md5).toHex());
    // A folder for each checksum keeps apart pictures that share a name but not their content.
    const QString place = Folders::temporary() + u'/' + sum + u'/' + folder;
    const QString name = QString(path).replace(u'\\', u'/').section(u'/', -1);
    const QString target = place + u'/' + AsFileName(name);
    // A file already there was stored under the same checksum and is used again. If writing fails,
    // the caller gets its own path back.
    const bool done = QFileInfo::exists(target) || (QDir().mkpath(place) && WriteFile(target, content));
    return done ? target : path;
}

} // namespace library
