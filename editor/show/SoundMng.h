#pragma once

#include <QByteArray>
#include <QMap>
#include <QSet>
#include <QString>

class CArchive;

// The click sounds of a board, by the path that they came from: they travel inside the board file.
class CSoundMng
{
public:
    // Takes a file in; false when it cannot be read. A sound that is there already stays.
    bool AddSoundFile(const QString &path);
    void TakeFrom(const CSoundMng &other); // whose pages or objects come into this board
    QByteArray GetSoundData(const QString &path) const { return m_sounds.value(path); }
    void ReleaseAll() { m_sounds.clear(); }

    void Read(CArchive &ar);
    // Only sounds that some object still plays are stored.
    void Write(CArchive &ar, const QSet<QString> &used) const;

private:
    QMap<QString, QByteArray> m_sounds;
};
