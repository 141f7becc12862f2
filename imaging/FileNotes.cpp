/*
 * Takes the camera's notes out of JPEG, PNG and TIFF files and puts them into others, always
 * choosing the way by the content of the file. In between, the notes are a small TIFF file of
 * their own, from the byte order mark on. For TIFF, a reader turns directories of either byte
 * order into entries with the lowest byte first, and a writer lays them out again for the place
 * where they will stand. PNG needs no such work, since there the block is copied whole as a chunk.
 * Files of other kinds give no notes and are handed back as they came.
 */
#include "imaging/FileNotes.h"

#include "imaging/codecs/JpegHeader.h"

#include <QBuffer>
#include <QtEndian>

#include <algorithm>
#include <vector>
#include <zlib.h>

namespace {

constexpr quint16 exifDirectory = 0x8769, gpsDirectory = 0x8825;
// Of the first directory: description, maker, model, program, date, artist, rights. The rest describes the pixels.
constexpr quint16 aboutPhotograph[] = {0x10e, 0x10f, 0x110, 0x131, 0x132, 0x13b, 0x8298, exifDirectory, gpsDirectory};
// An entry is tag (2 bytes), type (2), count (4) and then 4 bytes with the value or its place. The
// limit holds for the count of a value and for the length of a PNG chunk.
constexpr qsizetype entrySize = 12, longestValue = 1 << 20;
constexpr char littleHead[] = "II*\0\x08\0\0"; // and the last byte of the place of the first directory

struct Entry;
using Directory = std::vector<Entry>;
struct Entry
{
    quint16 tag = 0, type = 0;
    quint32 count = 0;
    QByteArray value;     // with the lowest byte first
    Directory inner = {}; // in place of the value
};

template <class T>
void put(QByteArray &to, T value)
{
    value = qToLittleEndian(value);
    to.append(reinterpret_cast<const char *>(&value), sizeof value);
}

// The directories of a TIFF file or of a camera's block, which has the same form.
class Directories
{
public:
    // bytes() needs m_file, which is set first because it is declared first. Whatever does not
    // begin with MM is read with the lowest byte first.
    explicit Directories(QIODevice &file) : m_file(file), m_big(bytes(0, 2) == "MM") {}
    quint16 u16(qint64 at) const { return number<quint16>(at); }
    quint32 u32(qint64 at) const { return number<quint32>(at); }

    // Entries that are unwanted, of unknown type, too long or cut off are left out, and the rest
    // is still read. A place of 0 gives an empty directory, as does one beyond the end, where u16
    // returns 0.
    Directory read(quint32 at, const std::function<bool(quint16 tag)> &wanted)
    {
        Directory found;
        const int count = at ? u16(at) : 0;
        for (int i = 0; i < count && m_left > 0; ++i) {
            // Unwanted entries cost something, too, so that the work stays bounded by the size of
            // the file.
            m_left -= entrySize;
            const qint64 place = qint64(at) + 2 + i * entrySize;
            Entry entry{u16(place), u16(place + 2), u32(place + 4), {}};
            if (!wanted(entry.tag))
                continue;
            if (entry.tag == exifDirectory || entry.tag == gpsDirectory) {
                constexpr quint16 interoperability = 0xa005; // a directory, too, which nobody reads
                // The filter refuses both directory tags, so this goes one level deep and a
                // directory that points to itself cannot recurse for ever.
                entry.inner = read(u32(place + 8), [](quint16 tag) {
                    return tag != exifDirectory && tag != gpsDirectory && tag != interoperability;
                });
                if (!entry.inner.empty())
                    found.push_back(entry);
                continue;
            }
            constexpr int sizes[] = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4}, // of each type
                parts[] = {1, 1, 1, 2, 4, 4, 1, 1, 2, 4, 4, 4, 8, 4};           // of which the bytes have an order
            // With at most 1 << 20 values of up to 8 bytes, the length below stays within 8 MB.
            if (entry.type == 0 || entry.type >= std::size(sizes) || entry.count > longestValue)
                continue;
            const qint64 length = qint64(sizes[entry.type]) * entry.count;
            if (length > m_left)
                continue;
            m_left -= length;
            // Up to four bytes stand in the entry itself, longer values at the place it names: two
            // numbers of type 3 take 4 bytes and are read here, five characters of type 2 are
            // looked up.
            entry.value = bytes(length > 4 ? u32(place + 8) : place + 8, length);
            if (entry.value.size() != length)
                continue;
            // Turned part by part, not as a whole: a value of type 5 has 8 bytes but consists of
            // two numbers of 4, which must keep their order.
            for (qsizetype part = 0; m_big && part < length; part += parts[entry.type])
                std::reverse(entry.value.begin() + part, entry.value.begin() + part + parts[entry.type]);
            found.push_back(entry);
        }
        return found;
    }

private:
    QByteArray bytes(qint64 at, qint64 length) const
    {
        // The length is checked before reading, so that a wrong count gives an empty array and not
        // a huge allocation.
        return length <= m_file.size() - at && m_file.seek(at) ? m_file.read(length) : QByteArray();
    }
    template <class T>
    T number(qint64 at) const
    {
        const QByteArray stored = bytes(at, sizeof(T));
        if (stored.size() != sizeof(T))
            return 0;
        return m_big ? qFromBigEndian<T>(stored.constData()) : qFromLittleEndian<T>(stored.constData());
    }
    QIODevice &m_file;
    qint64 m_left = 2 * m_file.size(); // to be read: a few entries may share a value, but not thousands a long one
    bool m_big = false;
};

// A directory that stands at a place of its file, and behind it what does not fit into its entries.
QByteArray written(Directory directory, quint32 at, quint32 next = 0)
{
    // TIFF wants the tags in ascending order, and tiffWith appends the new ones behind the old.
    std::ranges::sort(directory, {}, &Entry::tag);
    QByteArray entries, behind;
    // Where the values begin: behind the count, the entries and the place of the next directory.
    // One entry at 8 gives 8 + 2 + 12 + 4 = 26.
    const auto start = quint32(at + 2 + directory.size() * entrySize + 4);
    put(entries, quint16(directory.size()));
    for (const Entry &entry : directory) {
        const bool isDirectory = !entry.inner.empty();
        put(entries, entry.tag);
        // An inner directory is stored as a single 32-bit number, its place.
        put(entries, isDirectory ? quint16(4) : entry.type);
        put(entries, isDirectory ? 1u : entry.count);
        if (!isDirectory && entry.value.size() <= 4) {
            entries += entry.value.leftJustified(4, '\0');
            continue;
        }
        const auto place = quint32(start + behind.size());
        put(entries, place);
        // An inner directory brings its own long values along, and they count from the place given
        // here.
        behind += isDirectory ? written(entry.inner, place) : entry.value;
        // Places must be even in TIFF. The start is even when the directory's own place is.
        if (behind.size() % 2)
            behind += '\0';
    }
    put(entries, next);
    return entries + behind;
}

// The buffer belongs to the caller and must live as long as whatever reads from it. The data is
// set first, since QBuffer takes none while it is open.
QBuffer &opened(QBuffer &buffer, const QByteArray &bytes)
{
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    return buffer;
}

Directory aboutPhotographIn(QIODevice &file)
{
    Directories directories(file);
    // Bytes 4 to 7 of a TIFF file hold the place of its first directory.
    return directories.read(directories.u32(4), [](quint16 tag) {
        return std::find(std::begin(aboutPhotograph), std::end(aboutPhotograph), tag) != std::end(aboutPhotograph);
    });
}

QByteArray exifOfTiff(QIODevice &file)
{
    const Directory found = aboutPhotographIn(file);
    // The 8 passed here must match the place in the head. The result has the lowest byte first,
    // whatever order the file had.
    return found.empty() ? QByteArray() : QByteArray(littleHead, 8) + written(found, 8);
}

// It gets its first directory anew, at the end.
QByteArray tiffWith(const QByteArray &tiff, const QByteArray &exif)
{
    QBuffer noted, buffer;
    const Directory about = aboutPhotographIn(opened(noted, exif));
    Directories old(opened(buffer, tiff));
    const quint32 first = old.u32(4);
    // The new directory is written with the lowest byte first, so that a file in the other order
    // is returned unchanged.
    if (about.empty() || !tiff.startsWith("II*") || tiff.size() + exif.size() > INT_MAX)
        return tiff;
    // Old entries give way to new ones with the same tag, so that none stands twice. The places of
    // the pixels in those that remain stay right, because the old bytes do not move.
    Directory all = old.read(first, [&](quint16 tag) {
        return std::ranges::none_of(about, [tag](const Entry &entry) { return entry.tag == tag; });
    });
    all.insert(all.end(), about.begin(), about.end());
    // The place of the following directory stands behind the old entries. Carrying it over keeps
    // the further pages reachable.
    const quint32 next = old.u32(first + 2 + old.u16(first) * entrySize);
    // A file of 1001 bytes gets one more, and the directory begins at 1002.
    QByteArray result = tiff + QByteArray(tiff.size() % 2, '\0');
    const auto place = quint32(result.size());
    result += written(all, place, next);
    // From here on the file leads to the new directory; the old one stays behind unused.
    qToLittleEndian(place, result.data() + 4);
    return result;
}

constexpr qsizetype pngHead = 8 + 25; // the mark of the file, and the chunk that stands first

QByteArray exifOfPng(QIODevice &file)
{
    // A chunk is length, name, content and checksum, thus 12 bytes more than its length. Each
    // round moves on by at least that much, and past the end the seek or the short read stops the
    // loop.
    for (qint64 at = 8; file.seek(at);) {
        const QByteArray start = file.read(8);
        if (start.size() < 8)
            break;
        const auto length = qFromBigEndian<quint32>(start.constData());
        if (start.endsWith("eXIf") && length <= longestValue)
            return file.read(length);
        at += qint64(length) + 12;
    }
    return {};
}

QByteArray pngWith(const QByteArray &png, const QByteArray &exif)
{
    QByteArray chunk(4, '\0');
    qToBigEndian(quint32(exif.size()), chunk.data());
    chunk += "eXIf" + exif;
    QByteArray sum(4, '\0');
    // The checksum covers name and content but not the length, hence the 4 bytes that are skipped.
    qToBigEndian(quint32(crc32(0, reinterpret_cast<const Bytef *>(chunk.constData()) + 4, uInt(chunk.size() - 4))),
                 sum.data());
    // PNG demands that its header chunk comes first, so the new one goes right behind it, at byte
    // 33.
    return png.size() < pngHead ? png : png.first(pngHead) + chunk + sum + png.sliced(pngHead);
}

} // namespace

// A file that cannot be opened or read gives empty notes, no error. Only JPEG sets the quality;
// elsewhere it stays 0.
FileNotes FileNotes::of(const picture::Source &source)
{
    const auto file = source.open();
    if (!file)
        return {};
    switch (picture::kindByContent(source)) {
    case PictureKind::Jpeg: {
        const auto header = JpegHeader::read(**file);
        return header ? FileNotes{header->exif, header->quality} : FileNotes();
    }
    case PictureKind::Png:
        return {exifOfPng(**file)};
    case PictureKind::Tiff:
        return {exifOfTiff(**file)};
    default:
        return {};
    }
}

QByteArray withCameraData(const QByteArray &file, const QByteArray &exif)
{
    if (exif.isEmpty())
        return file;
    switch (picture::kindByContent(file)) {
    case PictureKind::Jpeg:
        return withExif(file, exif);
    case PictureKind::Png:
        return pngWith(file, exif);
    case PictureKind::Tiff:
        return tiffWith(file, exif);
    default:
        return file;
    }
}
