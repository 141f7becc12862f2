#include "editor/view/Movie.h"

#include "imaging/MovieStill.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QFileInfo>
#include <QMediaDevices>

using namespace Qt::StringLiterals;

CMovie::CMovie(QObject *parent) : QObject(parent), m_sound(new QAudioOutput(this))
{
    m_player.setVideoSink(&m_frames);
    // Frames come from a thread of the player. One at a time waits to be shown: of large films all would pile up.
    connect(
        &m_frames, &QVideoSink::videoFrameChanged, this,
        [this](const QVideoFrame &frame) {
            const QMutexLocker lock(&m_guard);
            if (!std::exchange(m_newest, frame).isValid() && frame.isValid())
                QMetaObject::invokeMethod(this, &CMovie::ShowNewest, Qt::QueuedConnection);
        },
        Qt::DirectConnection);
    // The player answers at times while it is still being told what to do.
    connect(&m_player, &QMediaPlayer::errorOccurred, this, &CMovie::Fail, Qt::QueuedConnection);
    connect(
        &m_player, &QMediaPlayer::mediaStatusChanged, this,
        [this](QMediaPlayer::MediaStatus status) {
            if (status == QMediaPlayer::InvalidMedia)
                return Fail();
            if (status != QMediaPlayer::EndOfMedia)
                return;
            if (m_repeat)
                Play(); // it stands at its end, and begins anew
            else
                emit ended();
        },
        Qt::QueuedConnection);
}

CMovie::~CMovie()
{
    m_player.disconnect(this);
    m_frames.disconnect(this);
    m_player.stop();
}

void CMovie::ShowNewest()
{
    QMutexLocker lock(&m_guard);
    const QVideoFrame frame = std::exchange(m_newest, {});
    lock.unlock();
    if (const QImage picture = frame.toImage(); !picture.isNull() && IsPlaying())
        emit framed(picture);
}

void CMovie::Open(const picture::Source &media, const QString &name, bool repeat)
{
    m_name = name;
    m_path = media.isBytes() ? QString() : media.path();
    m_repeat = repeat;
    // Without a device the engine would write the sound to nowhere, and crash.
    m_player.setAudioOutput(HasSoundDevice() ? m_sound : nullptr);
    SetMediaSource(m_player, media, name);
}

bool CMovie::HasSoundDevice()
{
    return !QMediaDevices::defaultAudioOutput().isNull();
}

QString CMovie::MissingText(const QString &name)
{
    return u"「%1」が見つかりません。"_s.arg(name);
}

void CMovie::Fail()
{
    const QString name = std::exchange(m_name, {}); // told once
    if (name.isEmpty())
        return;
    if (!m_path.isEmpty() && !QFileInfo::exists(m_path))
        emit failed(MissingText(name));
    else
        emit failed(u"「%1」を再生できません。この形式のコーデックがないか、ファイルが壊れています。"_s.arg(name));
}
