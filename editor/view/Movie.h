#pragma once

#include "imaging/Picture.h"

#include <QMediaPlayer>
#include <QMutex>
#include <QVideoFrame>
#include <QVideoSink>

class QAudioOutput;

// Plays one sound or movie. Movies come as pictures: who shows them paints them where they belong.
class CMovie : public QObject
{
    Q_OBJECT
public:
    explicit CMovie(QObject *parent = nullptr);
    ~CMovie() override;

    // The name is for messages, and tells the format of bytes.
    void Open(const picture::Source &media, const QString &name, bool repeat = false);
    void Play() { m_player.play(); }
    void Pause() { m_player.pause(); }
    void Stop() { m_player.stop(); } // and back to the beginning
    bool IsPlaying() const { return m_player.playbackState() == QMediaPlayer::PlayingState; }

    static bool HasSoundDevice();
    static QString MissingText(const QString &name);

signals:
    void framed(const QImage &frame);
    void ended();
    void failed(const QString &message);

private:
    void ShowNewest();
    void Fail();

    QMutex m_guard; // of the newest frame, which waits to be shown
    QVideoFrame m_newest;
    QMediaPlayer m_player;
    QVideoSink m_frames;
    QAudioOutput *m_sound;
    QString m_name, m_path; // no path for bytes
    bool m_repeat = false;
};
