#include "platform/WriteFile.h"

#include <QSaveFile>

Result<> WriteFile(const QString &path, const Result<QByteArray> &bytes)
{
    if (!bytes)
        return bytes.error();
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(*bytes) != bytes->size() || !file.commit())
        return Error(ErrorCode::CannotWrite, file.errorString());
    return {};
}
