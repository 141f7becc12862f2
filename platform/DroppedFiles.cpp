#include "platform/DroppedFiles.h"

#include <QMimeData>
#include <QTextDocumentFragment>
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

QString TextOf(const QMimeData &data)
{
    return data.hasText() ? data.text() : QTextDocumentFragment::fromHtml(data.html()).toPlainText();
}
