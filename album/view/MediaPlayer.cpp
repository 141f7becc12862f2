/*
 * Plays one file at a time through a QMediaPlayer, with either the video or a line of text above a
 * bar. Play prepares sound, text and page before it sets the source. From then on the player's
 * signals drive the bar through ShowState and ShowPlace, so the button and slider only give orders
 * and never change the display themselves.
 */
#include "album/view/MediaPlayer.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "imaging/MovieStill.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QFileInfo>
#include <QLabel>
#include <QMediaDevices>
#include <QSlider>
#include <QStackedWidget>
#include <QToolButton>
#include <QVideoWidget>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// Drops parts of a second and has no hours: 125999 becomes 2:05 and 3600000 becomes 60:00.
QString timeText(qint64 milliseconds)
{
    const qint64 seconds = milliseconds / 1000;
    return u"%1:%2"_s.arg(seconds / 60).arg(seconds % 60, 2, 10, QChar(u'0'));
}

} // namespace

MediaPlayer::MediaPlayer(QWidget *parent)
    : QWidget(parent), m_sound(new QAudioOutput(this)), m_picture(new QVideoWidget), m_screen(new QStackedWidget),
      m_name(new QLabel), m_time(new QLabel), m_button(new QToolButton), m_place(new QSlider(Qt::Horizontal))
{
    m_player.setVideoOutput(m_picture);
    m_name->setAlignment(Qt::AlignCenter);
    // The order counts: Play chooses the video as page 0 and the text as page 1.
    m_screen->addWidget(m_picture);
    m_screen->addWidget(m_name);
    m_button->setAutoRaise(true);
    auto *bar = InRow({m_button, {m_place, 1}, m_time});
    bar->setContentsMargins(Space::rows, Space::inside, Space::rows, Space::inside);
    InColumn(this, {{m_screen, 1}, bar}, 0);

    connect(m_button, &QToolButton::clicked, this, [this] {
        if (m_player.playbackState() == QMediaPlayer::PlayingState)
            m_player.pause();
        else
            m_player.play();
    });
    connect(&m_player, &QMediaPlayer::playbackStateChanged, this, &MediaPlayer::ShowState);
    connect(&m_player, &QMediaPlayer::positionChanged, this, &MediaPlayer::ShowPlace);
    connect(&m_player, &QMediaPlayer::durationChanged, this, &MediaPlayer::ShowPlace);
    // The text replaces the file name and covers the video until the next Play sets both anew.
    connect(&m_player, &QMediaPlayer::errorOccurred, this, [this] {
        m_name->setText(u"ファイルを再生できません。"_s);
        m_screen->setCurrentWidget(m_name);
    });
    // sliderMoved comes only from the user's hand, so the setValue in ShowPlace does not make the
    // player seek.
    connect(m_place, &QSlider::sliderMoved, this, [this](int place) { m_player.setPosition(place); });
    // No state has changed yet, so the first icon has to be set by hand.
    ShowState();
}

MediaPlayer::~MediaPlayer()
{
    // m_player is destroyed after this body, and a signal it emits then would reach slots of a
    // half-destroyed object.
    m_player.disconnect(this);
}

void MediaPlayer::Play(const QString &path, bool hasPicture)
{
    // Without a device the engine would write the sound to nowhere, and crash.
    const bool audible = !QMediaDevices::defaultAudioOutput().isNull();
    m_player.setAudioOutput(audible ? m_sound : nullptr);
    m_name->setText(QFileInfo(path).fileName() +
                    (audible ? QString() : u"\n\n音声を出力する装置がないため、音は出ません。"_s));
    // Chosen before the source is set, so that an error raised by the new file can still bring the
    // text to the front.
    m_screen->setCurrentIndex(hasPicture ? 0 : 1);
    SetMediaSource(m_player, path);
    m_player.play();
}

void MediaPlayer::ShowState()
{
    const bool playing = m_player.playbackState() == QMediaPlayer::PlayingState;
    m_button->setIcon(Icon(playing ? u"pause"_s : u"play"_s));
    m_button->setToolTip(playing ? u"一時停止"_s : u"再生"_s);
}

void MediaPlayer::ShowPlace()
{
    // The slider counts milliseconds, so its place goes to setPosition as it is. An int holds
    // about 24 days of them.
    m_place->setRange(0, int(m_player.duration()));
    // While the user holds the handle, playing must not pull it away; the time goes on.
    if (!m_place->isSliderDown())
        m_place->setValue(int(m_player.position()));
    m_time->setText(timeText(m_player.position()) + u" / "_s + timeText(m_player.duration()));
}

} // namespace album
