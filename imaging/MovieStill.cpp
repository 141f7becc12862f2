#include "imaging/MovieStill.h"

#include <QBuffer>
#include <QEventLoop>
#include <QFile>
#include <QFileInfo>
#include <QMediaPlayer>
#include <QTimer>
#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>

namespace {

constexpr int patienceMs = 8000;
constexpr int decodingMs = 30000; // of large movies on a busy computer
constexpr int part = 10; // one tenth into it: movies begin with black

// Where plug-ins of the other engine are missing, it ends the program in place of an error. Chosen before any thread
// runs, since the environment belongs to all of them.
[[maybe_unused]] const bool engineChosen = [] {
    return qEnvironmentVariableIsSet("QT_MEDIA_BACKEND") || qputenv("QT_MEDIA_BACKEND", "ffmpeg");
}();

} // namespace

void SetMediaSource(QMediaPlayer &player, const picture::Source &media, const QString &name)
{
    const QObject *before = player.findChild<QIODevice *>();
    if (!media.isBytes() && QFileInfo(media.path()).isFile()) {
        // Handed over open: the engine finds no files by names with blanks or Japanese letters.
        auto *file = new QFile(media.path(), &player);
        file->open(QIODevice::ReadOnly);
        player.setSourceDevice(file, QUrl::fromLocalFile(media.path()));
    } else { // nothing of what is no file: a pipe would wait for ever
        auto *bytes = new QBuffer(&player);
        if (media.isBytes())
            bytes->setData(media.bytes().value_or(QByteArray()));
        bytes->open(QIODevice::ReadOnly);
        player.setSourceDevice(bytes, QUrl(name));
    }
    delete before;
}

Result<QImage> MovieStill(const picture::Source &movie, qint64 milliseconds)
{
    QEventLoop loop;
    QMediaPlayer player;
    QVideoSink sink;
    QImage still;
    Error reason(ErrorCode::CannotDecode);
    player.setVideoSink(&sink);
    // Queued, since the player answers at times before the loop runs.
    QObject::connect(
        &sink, &QVideoSink::videoFrameChanged, &loop,
        [&](const QVideoFrame &frame) {
            if (still.isNull())
                still = frame.toImage();
            if (!still.isNull())
                loop.quit();
        },
        Qt::QueuedConnection);
    QObject::connect(
        &player, &QMediaPlayer::errorOccurred, &loop,
        [&](QMediaPlayer::Error, const QString &text) {
            reason.text = text;
            loop.quit();
        },
        Qt::QueuedConnection);
    QTimer patience;
    patience.setSingleShot(true);
    QObject::connect(&patience, &QTimer::timeout, &loop, &QEventLoop::quit);
    bool started = false;
    QObject::connect(
        &player, &QMediaPlayer::mediaStatusChanged, &loop,
        [&](QMediaPlayer::MediaStatus status) {
            if (status == QMediaPlayer::LoadedMedia && !std::exchange(started, true)) {
                if (player.hasVideo())
                    patience.start(decodingMs);
                player.setPosition(milliseconds < 0 ? player.duration() / part
                                                    : std::min(milliseconds, player.duration() / 2));
                player.play();
            } else if (status == QMediaPlayer::InvalidMedia || status == QMediaPlayer::EndOfMedia) {
                loop.quit();
            }
        },
        Qt::QueuedConnection);
    patience.start(patienceMs);
    SetMediaSource(player, movie);
    loop.exec(QEventLoop::ExcludeUserInputEvents); // no command comes between
    player.stop();
    if (still.isNull())
        return reason;
    return still;
}
