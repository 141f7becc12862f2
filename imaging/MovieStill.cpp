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
constexpr int part = 10;          // one tenth into it: movies begin with black

// Where plug-ins of the other engine are missing, it ends the program in place of an error. Chosen before any thread
// runs, since the environment belongs to all of them.
[[maybe_unused]] const bool engineChosen = [] {
    return qEnvironmentVariableIsSet("QT_MEDIA_BACKEND") || qputenv("QT_MEDIA_BACKEND", "ffmpeg");
}();

// Texts that name where sounds and movies lie, whatever the file is called. The engine would go to those addresses
// as soon as somebody looks at a folder or a board.
bool IsPlaylist(const QByteArray &head)
{
    const QByteArray text = (head.startsWith("\xEF\xBB\xBF") ? head.mid(3) : head).trimmed();
    return text.startsWith("#EXTM3U") || text.startsWith('<') || text.contains("c=IN IP"); // HLS, DASH, SDP
}

std::unique_ptr<QIODevice> OpenMedia(const picture::Source &media)
{
    constexpr qint64 headBytes = 1 << 20; // as far as the engine looks to find out what it is
    std::unique_ptr<QIODevice> opened;
    if (media.isBytes()) {
        auto bytes = std::make_unique<QBuffer>();
        bytes->setData(media.bytes().value_or(QByteArray()));
        opened = std::move(bytes);
    } else if (QFileInfo(media.path()).isFile()) { // a pipe would wait for ever
        opened = std::make_unique<QFile>(media.path());
    }
    if (opened && opened->open(QIODevice::ReadOnly) && !IsPlaylist(opened->peek(headBytes)))
        return opened;
    auto nothing = std::make_unique<QBuffer>();
    nothing->open(QIODevice::ReadOnly);
    return nothing;
}

} // namespace

void SetMediaSource(QMediaPlayer &player, const picture::Source &media, const QString &name)
{
    const QObject *before = player.findChild<QIODevice *>();
    // Handed over open: the engine finds no files by names with blanks or Japanese letters.
    QIODevice *opened = OpenMedia(media).release();
    opened->setParent(&player);
    player.setSourceDevice(opened, media.isBytes() ? QUrl(name) : QUrl::fromLocalFile(media.path()));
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
