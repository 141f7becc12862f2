#include "imaging/BoardHead.h"

#include "platform/Archive.h"
#include "platform/UnitMap.h"

#include <QFile>

namespace {

constexpr QByteArrayView signature = "Serialize Version Exist";
constexpr int firstVersionWithPreview = 470;
constexpr qint64 longestStart = 1 << 16; // of what stands before the preview

} // namespace

Result<QByteArray> ReadDocumentThumbnail(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen, file.errorString());
    CArchive ar(file.read(longestStart)); // boards are large and only their beginning is wanted
    if (ar.Peek(signature.size()) != signature)
        return ErrorCode::NotSupported;
    ar.ReadBytes(signature.size());
    ArchiveContext context;
    context.version = ar.Get<quint16>();
    ar.SetContext(&context);
    CUnitMap().Serialize(ar);
    if (context.version < firstVersionWithPreview)
        return ErrorCode::NotSupported;
    const qint64 size = ar.Get<quint32>();
    if (!ar.ok())
        return ar.error();
    file.seek(ar.Position());
    const QByteArray preview = size <= file.bytesAvailable() ? file.read(size) : QByteArray();
    if (preview.size() != size)
        return ErrorCode::CannotDecode;
    return preview;
}
