#include "common/SaveError.h"

#include "common/Messages.h"
#include "platform/Paths.h"

#include <QFileInfo>

void ShowSaveError(QWidget *owner, const Error &error, const QString &path)
{
    if (!error.is(ErrorCode::CannotWrite))
        return ShowError(owner, error);
    constexpr qint64 smallest = 1 << 20; // of what a board may need
    const Result<> room = CheckWritableFolder(path, std::max(QFileInfo(path).size(), smallest));
    ShowFileOutputError(owner, room ? int(ErrorCode::Other) : room.error().code, path);
}
