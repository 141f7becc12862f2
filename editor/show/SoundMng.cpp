/*
 * Holds file contents by path and moves them in and out of the board file. Entries that exist are
 * kept when files or other boards are added.
 */
#include "editor/show/SoundMng.h"

#include "editor/document/DrawDoc.h"
#include "platform/Archive.h"
#include "platform/Paths.h"
#include "platform/WriteFile.h"

bool CSoundMng::AddSoundFile(const QString &path)
{
    if (m_sounds.contains(path))
        return true;
    if (!IsSoundFileExt(path)) // a board can name any file, and goes back to its sender
        return false;
    // A failed read leaves no entry, so a later call tries again.
    const Result<QByteArray> sound = ReadFile(path);
    if (sound)
        m_sounds.insert(path, *sound);
    return bool(sound);
}

void CSoundMng::TakeFrom(const CSoundMng &other)
{
    for (auto sound = other.m_sounds.cbegin(); sound != other.m_sounds.cend(); ++sound)
        if (!m_sounds.contains(sound.key()))
            m_sounds.insert(sound.key(), sound.value());
}

picture::Source CSoundMng::GetSource(const QString &path, const CDrawDoc &page) const
{
    const QByteArray held = GetSoundData(path);
    // An empty entry counts like a missing one, and the file is used.
    return held.isEmpty() ? picture::Source(page.ResolvePath(path)) : picture::Source(held);
}

void CSoundMng::Read(CArchive &ar)
{
    m_sounds.clear();
    // A damaged count cannot keep the loop going once the archive fails.
    for (auto count = ar.Get<quint32>(); count > 0 && ar.ok(); --count) {
        QString path;
        ar >> path;
        m_sounds.insert(path, ar.ReadBlob());
    }
}

void CSoundMng::Write(CArchive &ar, const QSet<QString> &used) const
{
    // Chosen first, because the count precedes the entries in the archive.
    QList<QString> paths;
    for (auto sound = m_sounds.cbegin(); sound != m_sounds.cend(); ++sound)
        if (used.contains(sound.key()))
            paths.append(sound.key());
    ar << quint32(paths.size());
    for (const QString &path : paths) {
        ar << path;
        ar.WriteBlob(m_sounds[path]);
    }
}
