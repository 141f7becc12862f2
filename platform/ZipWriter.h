#pragma once

#include "platform/Result.h"

#include <QByteArray>
#include <QList>

#include <mutex>

class QIODevice;

// Writes a ZIP archive to a device that can seek. Several threads may add files: only the writing itself waits.
class ZipWriter
{
public:
    enum Packing { Store, Deflate }; // pictures and films are packed already

    explicit ZipWriter(QIODevice &device) : m_device(device) {}

    Result<> Add(const QString &name, const QByteArray &bytes, Packing packing = Deflate);
    Result<> AddFile(const QString &name, const QString &path); // as it is, however large
    Result<> Finish();                                          // the list of contents

private:
    struct Entry
    {
        QByteArray name;
        quint16 method = 0;
        quint32 crc = 0, packed = 0, size = 0, offset = 0;
    };
    static QByteArray Header(const Entry &entry);
    Result<> Write(const QByteArray &bytes);

    std::mutex m_mutex;
    QIODevice &m_device;
    QList<Entry> m_entries;
};
