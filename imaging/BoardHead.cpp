/*
 * Gets preview pictures out of board and object files by reading their beginning. For boards, the
 * fields before the preview are parsed from a block in memory, and the preview itself is then read
 * from the file at the place where parsing stopped; ReadBoardPicture decodes and shrinks it. An
 * object file's preview is taken directly from the block that was read.
 */
#include "imaging/BoardHead.h"

#include "imaging/Picture.h"
#include "platform/Archive.h"
#include "platform/Dib.h"
#include "platform/Paths.h"
#include "platform/UnitMap.h"

#include <QFile>
#include <QtEndian>

namespace {

constexpr QByteArrayView signature = "Serialize Version Exist";
constexpr QByteArrayView objectSignature = "\x18ZARNO_OBJECT_FILE VER1.0";
constexpr qint64 longestObjectPreview = 1 << 20;
constexpr qint64 longestStart = 1 << 16; // of what stands before the preview
constexpr int firstVersion = 470;        // with a preview

} // namespace

Result<QByteArray> ReadDocumentThumbnail(const QString &path)
{
    QFile file(path);
    if (!OpenToRead(file))
        return Error(ErrorCode::CannotOpen, file.errorString());
    CArchive ar(file.read(longestStart)); // boards are large and only their beginning is wanted
    if (ar.Peek(signature.size()) != signature)
        return ErrorCode::NotSupported;
    ar.ReadBytes(signature.size());
    ArchiveContext context;
    context.version = ar.Get<quint16>();
    // Set before the unit map is read, so that its reading knows the file's version.
    ar.SetContext(&context);
    // Read into a temporary and dropped: this just moves the archive on to the preview.
    CUnitMap().Serialize(ar);
    if (context.version < firstVersion)
        return ErrorCode::NotSupported;
    if (!ar.ok())
        return ar.error();
    // The block read above has left the file far beyond this point.
    file.seek(ar.Position());
    const QByteArray length = file.read(4);
    const qint64 size = length.size() == 4 ? qFromLittleEndian<quint32>(length.data()) : -1;
    // A length that could not be read is -1 here. One larger than the rest of the file is refused
    // before anything is read; the bytes 10 27 00 00 mean 10000.
    if (size < 0 || size > file.bytesAvailable())
        return ErrorCode::CannotDecode;
    return file.read(size);
}

Result<QImage> ReadObjectFilePicture(const QString &path)
{
    QFile file(path);
    if (!OpenToRead(file))
        return Error(ErrorCode::CannotOpen, file.errorString());
    // Signature and picture both have to lie within this first block.
    CArchive ar(file.read(longestObjectPreview));
    if (ar.Peek(objectSignature.size()) != objectSignature)
        return ErrorCode::CannotDecode;
    ar.ReadBytes(objectSignature.size());
    const QByteArray dib = ar.ReadBlob();
    return ar.ok() ? fromDib(dib) : ar.error();
}

Result<QImage> ReadBoardPicture(const QString &path, int side)
{
    const Result<QByteArray> preview = ReadDocumentThumbnail(path);
    if (!preview)
        return preview.error();
    const Result<QImage> picture = picture::decode(*preview);
    // Small previews are not enlarged. With side 200, one of 800 by 600 becomes 200 by 150.
    if (!picture || std::max(picture->width(), picture->height()) <= side)
        return picture;
    return picture->scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}
