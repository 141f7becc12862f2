/*
 * Collects the record of a file from its thumbnail, its file system entry and the volume it lies
 * on. The thumbnail comes first, and a failure to make or encode it ends the work before a record
 * is begun. The kind of drive is judged by the file system's name, then by what sysfs says of the
 * device.
 */
#include "albumdb/FileInfo.h"

#include "imaging/Picture.h"

#include <QFile>
#include <QFileInfo>
#include <QStorageInfo>

using namespace Qt::StringLiterals;

namespace {

// What the system says of a device that can be taken out.
bool isRemovable(const QByteArray &device)
{
    const QString entry = u"/sys/class/block/"_s + QFileInfo(QString::fromLocal8Bit(device)).fileName();
    // For /dev/sdb1 the entry is /sys/class/block/sdb1, a link to a folder inside that of sdb. A
    // partition has no removable file of its own, so the parent is asked next.
    for (const QString &place : {entry, QFileInfo(entry).canonicalFilePath() + u"/.."_s}) { // the disk of a partition
        QFile file(place + u"/removable"_s);
        if (file.open(QIODevice::ReadOnly))
            return file.read(1) == "1";
    }
    // Devices without such a file count as fixed.
    return false;
}

QString driveKind(const QStorageInfo &volume)
{
    struct Kind
    {
        QByteArrayView systems; // beginnings of their names
        QStringView name;
    };
    static constexpr Kind kinds[] = {
        {"iso9660 udf", u"CD-ROM"},
        {"nfs cifs smb afs 9p fuse.sshfs fuse.davfs fuse.gvfsd", u"NETWORK DRIVE"},
        {"tmpfs ramfs", u"RAMDISK"},
    };
    if (!volume.isValid())
        return {};
    for (const auto &[systems, name] : kinds) {
        for (const QByteArray &system : systems.toByteArray().split(' ')) {
            // Only the beginning has to match, so nfs covers nfs4 as well.
            if (volume.fileSystemType().startsWith(system))
                return name.toString();
        }
    }
    return isRemovable(volume.device()) ? u"FLOPY or MO"_s : u"HARDDISK"_s;
}

} // namespace

Result<RegistFileInfo> FillRegistFileInfo(const QString &path, const ThumbnailSizes &sizes, Error *reason)
{
    const QFileInfo file(path);
    const Result<FileThumbnail> made = MakeFileThumbnail(file.absoluteFilePath(), sizes);
    if (!made)
        return made.error();
    if (reason)
        *reason = made->reason;

    // Photographs are large without loss; drawings and texts stay sharp only so. Only icons keep their transparency.
    const QImage image = made->isIcon ? made->image : picture::flattened(made->image, Qt::white);
    const bool isPhoto = !made->isIcon && IsImageFileExt(path);
    const Result<QByteArray> bytes = picture::encode(image, PictureKind::Kvc, {.lossless = !isPhoto});
    if (!bytes)
        return bytes.error();

    RegistFileInfo result;
    // Fills just the location part of the record, its base class.
    static_cast<FileLocation &>(result) = FileLocation::fromText(file.absoluteFilePath());
    const QStorageInfo volume(file.absolutePath());
    result.Media = driveKind(volume);
    result.Volume = volume.name();
    result.Stamp = file.lastModified();
    result.FileSize = quint64(file.size());
    // An invalid QSize is -1 by -1; this raises it to 0 by 0.
    const QSize size = made->size.expandedTo({0, 0}); // texts and sounds have none
    result.ImgSizeW = size.width();
    result.ImgSizeH = size.height();
    result.ResW = result.ResH = made->dpi;
    result.Bpp = made->bits;
    // These are the measures of the thumbnail, while ImgSizeW and ImgSizeH hold those of the
    // picture itself.
    result.thumbnail = {made->isIcon ? u"Icon"_s : u"KVC"_s, *bytes, image.width(), image.height()};
    return result;
}
