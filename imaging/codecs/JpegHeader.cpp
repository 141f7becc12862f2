/*
 * Collects what the segments before a JPEG's pixel data say, and splices density, Exif or other
 * notes into finished files without touching the pixels. read takes the segments one by one from a
 * device and stops at the first scan or at a broken segment; what it has by then counts, provided
 * there is a size. The writing functions leave their input as it is and find their place through
 * leadingSegments, which likewise stops at the first segment that does not fit.
 */
#include "imaging/codecs/JpegHeader.h"

#include "imaging/codecs/Exif.h"

#include <QBuffer>
#include <QMap>
#include <QtEndian>

namespace {

enum Marker {
    Soi = 0xd8,
    Eoi = 0xd9,
    Sos = 0xda,
    Dqt = 0xdb,
    App0 = 0xe0,
    App1 = 0xe1,
    App2 = 0xe2,
    App14 = 0xee,
    Com = 0xfe,
    Tem = 0x01
};
// The lengths are given because the zero bytes belong to the marks: Exif has two, the others one.
constexpr QByteArrayView exifMark("Exif\0", 6), iccMark("ICC_PROFILE", 12), jfifMark("JFIF", 5);

bool isFrame(int marker)
{
    // The three exceptions in this range carry tables or are reserved; read as a frame they would
    // give a nonsensical size.
    return marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
}
bool standsAlone(int marker)
{
    // No length follows these markers, so the bytes after them must not be read as one.
    return marker == Tem || (marker >= 0xd0 && marker <= Soi);
}

// The next marker, or -1 at the end. Fill bytes may stand before it.
int nextMarker(QIODevice &file)
{
    char c = 0;
    while (file.getChar(&c))
        if (uchar(c) == 0xff) {
            while (file.getChar(&c) && uchar(c) == 0xff)
                ;
            // 0xff followed by 0 is a data byte, not a marker, and the search goes on.
            if (c)
                return uchar(c);
        }
    return -1;
}

double densityOf(QByteArrayView jfif)
{
    if (jfif.size() < 12)
        return 0;
    const double x = qFromBigEndian<quint16>(jfif.data() + 8);
    // Unit 1 is the inch, 2 the centimetre: 300 and 118 give about 11811 and 11800 per metre.
    // Otherwise the numbers state only the proportions of a pixel, which is no resolution.
    switch (jfif[7]) {
    case 1:
        return x / 0.0254;
    case 2:
        return x * 100;
    default:
        return 0;
    }
}

// The quality at which the usual tables are as fine as the stored one, by the sum of their steps.
int qualityOf(QByteArrayView tables)
{
    // The file keeps its steps in another order than this table, which does not matter as only the
    // sums are compared.
    constexpr int usual[] = {16, 11, 10, 16, 24,  40,  51,  61,  12, 12, 14, 19, 26,  58,  60,  55,
                             14, 13, 16, 24, 40,  57,  69,  56,  14, 17, 22, 29, 51,  87,  80,  62,
                             18, 22, 37, 56, 68,  109, 103, 77,  24, 35, 55, 64, 81,  104, 113, 92,
                             49, 64, 78, 87, 103, 121, 120, 101, 72, 92, 95, 98, 112, 100, 103, 99};
    for (qsizetype at = 0; at < tables.size();) {
        // The upper half of the byte tells whether steps take two bytes, the lower half is the
        // table's number. Only table 0 is judged; the others are stepped over.
        const bool wide = uchar(tables[at]) >> 4, brightness = (uchar(tables[at]) & 15) == 0;
        const qsizetype size = wide ? 128 : 64;
        if (++at + size > tables.size())
            break;
        int stored = 0;
        for (qsizetype i = 0; i < size; i += wide ? 2 : 1)
            stored += wide ? qFromBigEndian<quint16>(tables.data() + at + i) : uchar(tables[at + i]);
        at += size;
        // Quality 50 takes the usual steps as they are, 25 doubles them, 75 halves them. The sum
        // never grows with quality, so the first one not above the stored sum is the answer. If
        // all steps are 1, the sum is 64, which only 100 reaches.
        for (int quality = 1; brightness && quality <= 100; ++quality) {
            const int share = quality < 50 ? 5000 / quality : 200 - 2 * quality;
            int sum = 0;
            for (const int step : usual)
                sum += std::clamp((step * share + 50) / 100, 1, 255);
            if (sum <= stored)
                return quality;
        }
    }
    return 0;
}

struct Segment
{
    // at is the place of the marker's 0xff, end the place after the segment's last byte.
    int marker;
    qsizetype at, end;
};

// The application blocks and comments at the start of a file.
QList<Segment> leadingSegments(const QByteArray &jpeg)
{
    QList<Segment> found;
    for (qsizetype at = 2; at + 4 <= jpeg.size() && uchar(jpeg[at]) == 0xff;) {
        const int marker = uchar(jpeg[at + 1]);
        // The stored length includes its own two bytes but not the marker: 16 means 18 bytes in
        // all. Less than 2 is impossible and ends the list, as does a segment that runs past the
        // file.
        const qsizetype end = at + 2 + qFromBigEndian<quint16>(jpeg.constData() + at + 2);
        if (((marker & 0xf0) != 0xe0 && marker != Com) || end > jpeg.size() || end < at + 4)
            break;
        found.append({marker, at, end});
        at = end;
    }
    return found;
}

} // namespace

Result<JpegHeader> JpegHeader::read(QIODevice &file)
{
    JpegHeader header;
    QMap<int, QByteArray> profile; // its pieces by their numbers
    bool jfif = false;
    double exifPerMetre = 0;
    // After Sos comes compressed data, in which there are no more segments to step through by
    // length.
    for (int marker = nextMarker(file); marker != -1 && marker != Eoi && marker != Sos; marker = nextMarker(file)) {
        if (standsAlone(marker))
            continue;
        const QByteArray stored = file.read(2);
        const int length = stored.size() == 2 ? qFromBigEndian<quint16>(stored.constData()) - 2 : -1;
        if (length < 0)
            break;
        if (!isFrame(marker) && marker != App0 && marker != App1 && marker != App2 && marker != App14 &&
            marker != Dqt) {
            if (file.skip(length) != length)
                break;
            continue;
        }
        const QByteArray body = file.read(length);
        if (body.size() != length)
            break;
        if (isFrame(marker) && length >= 6) {
            // A frame holds the bits, then the height before the width, then the number of
            // components.
            header.bitsPerComponent = uchar(body[0]);
            header.size = {qFromBigEndian<quint16>(body.constData() + 3),
                           qFromBigEndian<quint16>(body.constData() + 1)};
            header.components = uchar(body[5]);
        } else if (marker == App0 && body.startsWith(jfifMark)) {
            jfif = true;
            header.perMetre = densityOf(body);
        } else if (marker == App1 && body.startsWith(exifMark) && header.exif.isEmpty()) {
            header.exif = body.mid(exifMark.size());
            const ExifFacts facts = readExif(header.exif);
            header.orientation = facts.orientation;
            exifPerMetre = facts.perMetre;
        } else if (marker == App2 && body.startsWith(iccMark) && length > 14) {
            // Byte 12 is the piece's number and 13 their count; the profile's own bytes start at
            // 14.
            profile[uchar(body[12])] = body.mid(14);
        } else if (marker == Dqt) {
            // Tables may be spread over several segments. Those without the brightness table give
            // 0 and must not erase a quality already found.
            header.quality = std::max(header.quality, qualityOf(body));
        } else if (marker == App14 && body.startsWith("Adobe")) {
            header.adobe = true;
        }
    }
    if (header.size.isEmpty())
        return ErrorCode::CannotDecode;
    // Exif's resolution counts only when there is no JFIF block.
    if (!jfif)
        header.perMetre = exifPerMetre;
    // The map is sorted by number, so the pieces join correctly even if the file has them in
    // another order.
    for (const QByteArray &piece : profile)
        header.iccProfile += piece;
    return header;
}

Result<JpegHeader> JpegHeader::read(const QByteArray &bytes)
{
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    return read(buffer);
}

QByteArray withJpegDensity(const QByteArray &jpeg, double perMetre)
{
    // Start and segment marker, length, mark and format number take 2 + 2 + 2 + 5 + 2 bytes before
    // the unit; the two densities follow it.
    constexpr int unitAt = 13; // in a JFIF block, which our encoder always writes first
    if (perMetre <= 0 || jpeg.size() < 20 || QByteArrayView(jpeg).sliced(6, 5) != jfifMark)
        return jpeg;
    // The field has 16 bits and 0 would be no density. 11811 per metre becomes 300 per inch.
    const auto density = quint16(std::clamp(qRound(perMetre * 0.0254), 1, 65535));
    QByteArray result = jpeg;
    result[unitAt] = 1;
    qToBigEndian(density, result.data() + unitAt + 1);
    qToBigEndian(density, result.data() + unitAt + 3);
    return result;
}

QByteArray withExif(const QByteArray &jpeg, const QByteArray &exif)
{
    // The length counts itself and the mark, so at most 65,527 bytes of Exif fit into a segment.
    // With more, or with none, the file is returned unchanged.
    const qsizetype length = exif.size() + exifMark.size() + 2;
    if (exif.isEmpty() || length > 0xffff)
        return jpeg;
    QByteArray segment("\xff\xe1\0\0", 4);
    qToBigEndian(quint16(length), segment.data() + 2);
    segment.append(exifMark).append(exif);

    // It replaces the old one, or follows the JFIF block.
    qsizetype place = 2;
    for (const Segment &old : leadingSegments(jpeg)) {
        if (old.marker == App1 && QByteArrayView(jpeg).sliced(old.at + 4).startsWith(exifMark))
            return jpeg.first(old.at) + segment + jpeg.sliced(old.end);
        if (old.marker == App0)
            place = old.end;
    }
    return jpeg.first(place) + segment + jpeg.sliced(place);
}

QByteArray withNotesOf(const QByteArray &jpeg, const QByteArray &original)
{
    QByteArray notes;
    // The JFIF and Adobe blocks describe how the original itself was encoded, its density and its
    // colours, and could contradict the new file. Exif, profile and comments are carried over.
    for (const Segment &segment : leadingSegments(original))
        if (segment.marker != App0 && segment.marker != App14)
            notes += original.sliced(segment.at, segment.end - segment.at);
    // JFIF has to stay the first segment, so the notes go behind it, or right after the start
    // marker when there is none.
    qsizetype place = 2;
    for (const Segment &segment : leadingSegments(jpeg))
        if (segment.marker == App0)
            place = segment.end;
    return jpeg.first(place) + notes + jpeg.sliced(place);
}
