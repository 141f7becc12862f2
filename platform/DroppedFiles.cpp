/*
 * Reads files and text out of QMimeData, and makes a question about the clipboard that remembers
 * its answer. The returned function and the clipboard's dataChanged signal share one Answer: the
 * signal lets it expire, and the next call asks anew.
 */
#include "platform/DroppedFiles.h"

#include "platform/Csv.h"

#include <QClipboard>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QGuiApplication>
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
    return data.hasText() ? WithPlainCells(data.text()) : QTextDocumentFragment::fromHtml(data.html()).toPlainText();
}

std::function<bool()> ClipboardQuestion(std::function<bool(const QMimeData &)> holds)
{
    struct Answer
    {
        bool yes = false;
        QDeadlineTimer until;
    };
    const auto answer = std::make_shared<Answer>();
    const QClipboard *clipboard = QGuiApplication::clipboard();
    QObject::connect(clipboard, &QClipboard::dataChanged, clipboard, [answer] { answer->until = {}; });
    return [answer, clipboard, holds = std::move(holds)] {
        // A new deadline has already expired, so the first call asks.
        if (answer->until.hasExpired()) {
            QElapsedTimer waited;
            waited.start();
            const QMimeData *data = clipboard->mimeData();
            answer->yes = data && !data->formats().isEmpty() && holds(*data);
            // A yes holds until the next copy. A no holds four times as long as the asking took:
            // 50 ms of waiting give 200 ms of rest.
            answer->until = answer->yes ? QDeadlineTimer(QDeadlineTimer::Forever)
                                        : QDeadlineTimer(4 * waited.elapsed());
        }
        return answer->yes;
    };
}
