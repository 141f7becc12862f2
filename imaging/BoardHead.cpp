#include "imaging/BoardHead.h"

#include "platform/Archive.h"
#include "platform/UnitMap.h"

#include <QFile>

namespace {

constexpr QByteArrayView signature = "Serialize Version Exist";
constexpr int firstVersionWithPreview = 470;

} // namespace

Result<QByteArray> ReadDocumentThumbnail(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return Error(ErrorCode::CannotOpen, file.errorString());
    // Mapped: boards are large and only their beginning is wanted.
    const uchar *bytes = file.map(0, file.size());
    if (!bytes)
        return Error(ErrorCode::CannotOpen, file.errorString());
    CArchive ar(QByteArray::fromRawData(reinterpret_cast<const char *>(bytes), file.size()));
    if (ar.Peek(signature.size()) != signature)
        return ErrorCode::NotSupported;
    ar.ReadBytes(signature.size());
    ArchiveContext context;
    context.version = ar.Get<quint16>();
    ar.SetContext(&context);
    CUnitMap().Serialize(ar);
    if (context.version < firstVersionWithPreview)
        return ErrorCode::NotSupported;
    const QByteArray preview = ar.ReadBlob();
    if (!ar.ok())
        return ar.error();
    return preview;
}
