/*
 * Takes a ZIP archive in memory apart for tests: from the closing record to the list of contents,
 * and from each entry there to its bytes, which are unpacked and checked.
 */
#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>
#include <QtEndian>

#include <zlib.h>

// What a ZIP archive holds, by name, read by its list of contents. Files whose check sum is wrong are missing.
inline QMap<QString, QByteArray> Unzip(const QByteArray &zip)
{
    QMap<QString, QByteArray> files;
    const auto number = [&](qsizetype at, int size) {
        return size == 2 ? quint32(qFromLittleEndian<quint16>(zip.constData() + at))
                         : qFromLittleEndian<quint32>(zip.constData() + at);
    };
    const qsizetype end = zip.lastIndexOf("PK\5\6");
    if (end < 0)
        return files;
    qsizetype at = number(end + 16, 4);
    for (quint32 i = 0; i < number(end + 10, 2); ++i) {
        const quint32 packed = number(at + 20, 4), size = number(at + 24, 4), local = number(at + 42, 4);
        const quint32 name = number(at + 28, 2);
        // The local header is 30 bytes, then its own name and extra field, whose lengths can
        // differ from those in the list.
        const qsizetype start = local + 30 + number(local + 26, 2) + number(local + 28, 2);
        QByteArray bytes = zip.mid(start, packed);
        if (number(at + 10, 2) == 8) {
            QByteArray plain(size, '\0');
            z_stream stream{};
            // Negative window bits mean bare deflate data, without the header and check sum of
            // zlib.
            inflateInit2(&stream, -MAX_WBITS);
            stream.next_in = reinterpret_cast<Bytef *>(bytes.data());
            stream.avail_in = packed;
            stream.next_out = reinterpret_cast<Bytef *>(plain.data());
            stream.avail_out = size;
            inflate(&stream, Z_FINISH);
            inflateEnd(&stream);
            bytes = plain;
        }
        if (crc32(0, reinterpret_cast<const Bytef *>(bytes.constData()), uInt(bytes.size())) == number(at + 16, 4))
            files.insert(QString::fromUtf8(zip.mid(at + 46, name)), bytes);
        // Entries are taken to have neither extra field nor comment, as ZipWriter writes them.
        at += 46 + name;
    }
    return files;
}
