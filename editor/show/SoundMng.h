#pragma once

#include "imaging/Picture.h"

#include <QByteArray>
#include <QMap>
#include <QSet>
#include <QString>

class CArchive;
class CDrawDoc;

// Files that travel inside the board file, by the path that they came from: click sounds, and textures of the user.
class CSoundMng
{
public:
    // Takes a file in; false when it cannot be read. A sound that is there already stays.
    bool AddSoundFile(const QString &path);
    void Add(const QString &path, const QByteArray &content) { m_sounds.insert(path, content); }
    void TakeFrom(const CSoundMng &other); // whose pages or objects come into this board
    QByteArray GetSoundData(const QString &path) const { return m_sounds.value(path); }
    // The sound that a page names: what the board holds, else the file.
    picture::Source GetSource(const QString &path, const CDrawDoc &page) const;
    void ReleaseAll() { m_sounds.clear(); }

    void Read(CArchive &ar);
    // Only those that something on the board still uses are stored.
    void Write(CArchive &ar, const QSet<QString> &used) const;

private:
    QMap<QString, QByteArray> m_sounds;
};
