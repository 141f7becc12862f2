#pragma once

#include <QMediaPlayer>
#include <QWidget>

class QAudioOutput;
class QLabel;
class QSlider;
class QStackedWidget;
class QToolButton;
class QVideoWidget;

namespace album {

// Plays sound and movies, with a bar to stop them and to choose the place.
class MediaPlayer : public QWidget
{
    Q_OBJECT
public:
    explicit MediaPlayer(QWidget *parent = nullptr);
    ~MediaPlayer() override;

    void Play(const QString &path, bool hasPicture);
    void Stop() { m_player.stop(); }

private:
    void ShowState();
    void ShowPlace();

    QMediaPlayer m_player;
    QAudioOutput *m_sound;
    QVideoWidget *m_picture;
    QStackedWidget *m_screen;
    QLabel *m_name, *m_time;
    QToolButton *m_button;
    QSlider *m_place;
};

} // namespace album
