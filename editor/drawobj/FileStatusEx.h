#pragma once

#include <QString>

class CArchive;

// What a linked file was like when it was last read, to notice that it has changed. Times are seconds since 1970.
struct CFileStatusEx
{
    qint32 creationTime = 0, modificationTime = 0, accessTime = 0, size = 0; // the low 32 bits
    quint16 attribute = 0;
    QString path;

    bool SetFromFile(const QString &file);      // false: no such file; nothing changes
    bool IsSameFile(const QString &file) const; // the same name, time and size
    bool IsValid() const { return size && !path.isEmpty() && modificationTime; }
    void Serialize(CArchive &ar);
    bool operator==(const CFileStatusEx &) const = default;
};
