#include "platform/DroppedFiles.h"

#include <QMimeData>
#include <QUrl>

QStringList FilesOf(const QMimeData &data)
{
    QStringList files;
    for (const QUrl &url : data.urls()) {
        if (url.isLocalFile())
            files += url.toLocalFile();
    }
    return files;
}
