#pragma once

#include "editor/view/Movie.h"

#include <map>
#include <memory>

class CDrawDoc;
class CMMediaObj;
class CMovieObj;

// The sounds and movies of a page that play in a window. Movies show their pictures through their objects.
class MediaStage : public QObject
{
    Q_OBJECT
public:
    explicit MediaStage(QObject *parent = nullptr);
    ~MediaStage() override;

    void Toggle(CMMediaObj &media); // plays it, or pauses and goes on
    void Play(CMMediaObj &media);
    void Stop(CMMediaObj *media);
    void StopAll();
    void PlaySound(const picture::Source &sound, const QString &name); // of a click
    void PlayWhatStartsItself(const CDrawDoc &page);
    bool IsPlaying(const CMMediaObj &media) const;
    bool PlaysToAnEnd() const; // something that does not begin anew for ever
    // Movies of boards that hold no picture of them get theirs, one after the other.
    void ReadStills(CDrawDoc &page);

signals:
    void started();
    void framed(CMovieObj *movie); // it shows another picture
    void stillRead(CMovieObj *movie);
    void failed(const QString &message);
    void addressOpened(const QString &address); // of a web video, which plays in the browser

private:
    std::map<CMMediaObj *, std::unique_ptr<CMovie>> m_players;
    CMovie m_sound;
};
