/*
 * Keeps one player for each sound or movie object that has been started, in a map from the object
 * to its player, and a separate player for click sounds. Play makes the entry, and Stop removes it
 * when the medium ends, fails or is stopped by a caller; a paused one keeps its entry, so Toggle
 * can go on with it. Frames are handed to the movie object and then announced, so that views can
 * repaint. The keys are plain pointers: an object has to be stopped before it is deleted.
 */
#include "editor/view/MediaStage.h"

#include "editor/document/DrawDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/show/MMediaObj.h"
#include "platform/Paths.h"

#include <QPointer>
#include <QtConcurrent>

using namespace Qt::StringLiterals;

MediaStage::MediaStage(QObject *parent) : QObject(parent)
{
    connect(&m_sound, &CMovie::failed, this, &MediaStage::failed);
}

MediaStage::~MediaStage()
{
    StopAll();
}

void MediaStage::PlaySound(const picture::Source &sound, const QString &name)
{
    m_sound.Open(sound, name);
    m_sound.Play();
}

void MediaStage::Toggle(CMMediaObj &media)
{
    const auto player = m_players.find(&media);
    if (player == m_players.end() && media.IsSoundObject() && !CMovie::HasSoundDevice())
        emit failed(u"音声を出力する装置がないため、再生できません。"_s);
    else if (player == m_players.end())
        Play(media);
    else if (player->second->IsPlaying())
        player->second->Pause();
    else
        player->second->Play();
}

void MediaStage::Play(CMMediaObj &media)
{
    if (media.IsWebVideo()) {
        // Opened elsewhere, so it gets no entry in the map and never counts as playing.
        emit addressOpened(media.GetTagText());
        return;
    }
    const QString name = GetFileName(media.GetTagText());
    if (media.IsMissing()) {
        emit failed(CMovie::MissingText(name));
        return;
    }
    std::unique_ptr<CMovie> &player = m_players[&media];
    // If the object already has a player, this replaces it, and the medium begins anew.
    player = std::make_unique<CMovie>();
    const auto end = [this, &media] { Stop(&media); };
    // Queued, because Stop destroys the very player that sends the signal; it must have returned
    // from emitting first.
    connect(player.get(), &CMovie::ended, this, end, Qt::QueuedConnection);
    connect(
        player.get(), &CMovie::failed, this,
        [this, end](const QString &message) {
            end();
            emit failed(message);
        },
        Qt::QueuedConnection);
    if (auto *movie = dynamic_cast<CMovieObj *>(&media))
        connect(player.get(), &CMovie::framed, this, [this, movie](const QImage &frame) {
            movie->SetFrame(frame);
            emit framed(movie);
        });
    player->Open(media.GetPlaySource(), name, media.GetMediaData().repeat);
    emit started();
    player->Play();
}

void MediaStage::Stop(CMMediaObj *media)
{
    // Nothing is erased for an object without a player, and then no empty frame is announced
    // either.
    if (m_players.erase(media) > 0)
        if (auto *movie = dynamic_cast<CMovieObj *>(media)) {
            movie->SetFrame({});
            emit framed(movie);
        }
}

void MediaStage::StopAll()
{
    m_sound.Stop();
    // Stop erases the entry, so the first one is fetched anew each time instead of keeping an
    // iterator.
    while (!m_players.empty())
        Stop(m_players.begin()->first);
}

void MediaStage::PlayWhatStartsItself(const CDrawDoc &page)
{
    for (CDrawObj *object : page.GetObjects()) {
        auto *media = dynamic_cast<CMMediaObj *>(object);
        // A page in the browser needs a click.
        if (media && media->GetMediaData().playMode == 1 && !media->IsWebVideo() && media->IsShown())
            Play(*media);
    }
}

bool MediaStage::IsPlaying(const CMMediaObj &media) const
{
    const auto player = m_players.find(const_cast<CMMediaObj *>(&media));
    return player != m_players.end() && player->second->IsPlaying();
}

bool MediaStage::PlaysToAnEnd() const
{
    return std::ranges::any_of(m_players, [](const auto &played) {
        const bool heard = !played.first->IsSoundObject() || CMovie::HasSoundDevice(); // without it, no sound ends
        return played.second->IsPlaying() && heard && !played.first->GetMediaData().repeat;
    });
}

void MediaStage::ReadStills(CDrawDoc &page)
{
    for (const CDrawObj *object : page.GetObjects()) {
        const auto *movie = dynamic_cast<const CMovieObj *>(object);
        if (!movie || !movie->GetStill().isNull() || movie->IsWebVideo() || movie->IsMissing())
            continue;
        // The worker gets only a copy of the source and touches no object. The result comes back
        // in the thread of the stage, where the page and the movie are looked up again, as either
        // may be gone by then.
        QtConcurrent::run([source = movie->GetPlaySource()] {
            return CMovieObj::MakeStill(source).value_or(QImage());
        }).then(this, [this, page = QPointer(&page), id = movie->GetId()](const QImage &still) {
            auto *shown = page ? dynamic_cast<CMovieObj *>(page->FindObject(id)) : nullptr;
            // A still that arrived in the meantime is kept, and a failed reading, which comes as a
            // null image, changes nothing.
            if (!shown || still.isNull() || !shown->GetStill().isNull())
                return;
            shown->SetStill(still);
            shown->Invalidate();
            emit stillRead(shown);
        });
    }
}
