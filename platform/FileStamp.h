#pragma once

#include <QString>

// A file as it was when a program read or wrote it. Whoever is about to replace it sees whether somebody else has
// been there since.
class FileStamp
{
public:
    FileStamp() = default; // of a file that is not there
    explicit FileStamp(const QString &path);

    enum class Now { Same, Changed, Gone };
    Now Compare(const QString &path) const;

    QString ToText() const; // for a later run
    static FileStamp FromText(const QString &text);

private:
    qint64 m_size = -1, m_time = 0; // milliseconds
    quint64 m_content = 0;
};
