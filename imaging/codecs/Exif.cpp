/*
 * Picks orientation and resolution out of a camera's metadata block, and rewrites that block for a
 * picture that has since changed. Both ways in walk the directories through Block, which settles
 * the byte order once and gives 0 for places outside, so a broken offset ends as an empty
 * directory or a default. exifOf patches a copy at offsets looked up in the untouched original.
 * Nothing is inserted or removed, so the offsets stored in the block stay valid.
 */
#include "imaging/codecs/Exif.h"

#include <QtEndian>

#include <optional>

namespace {

enum Tag {
    Orientation = 0x112,
    XResolution = 0x11a,
    YResolution = 0x11b,
    ResolutionUnit = 0x128,
    ThumbnailAt = 0x201,
    ThumbnailLength = 0x202,
    ExifIfd = 0x8769,
    PixelWidth = 0xa002,
    PixelHeight = 0xa003
};
constexpr quint16 wholeNumber = 4; // of 32 bits
// An entry holds its tag at 0, its type at 2, a count at 4, and at 8 the value itself or, when
// that takes more than four bytes, its place in the block.
constexpr int entrySize = 12;

// Numbers at places of the block; what lies outside reads as 0.
class Block
{
public:
    explicit Block(QByteArrayView bytes) : m_bytes(bytes), m_big(bytes.startsWith("MM")) {}
    quint16 u16(quint32 at) const { return number<quint16>(at); }
    quint32 u32(quint32 at) const { return number<quint32>(at); }
    bool isBig() const { return m_big; }

    struct Directory
    {
        quint32 at = 0; // its first entry
        int count = 0;
        quint32 end() const { return at + quint32(count) * entrySize; } // where the next directory is named
    };
    // A directory counts only when all its entries lie inside the block; otherwise it is empty and
    // find() has nothing to walk. Three entries at 8 need 8 + 2 + 36 = 46 bytes: the first entry
    // is then at 10 and end() is 46.
    Directory directory(quint32 at) const
    {
        const int count = u16(at);
        const bool whole = at && qint64(at) + 2 + qint64(count) * entrySize <= m_bytes.size();
        return whole ? Directory{at + 2, count} : Directory{};
    }
    Directory first() const { return directory(u32(4)); }
    std::optional<quint32> find(const Directory &in, Tag tag) const
    {
        for (int i = 0; i < in.count; ++i)
            if (u16(in.at + quint32(i) * entrySize) == tag)
                return in.at + quint32(i) * entrySize;
        return {};
    }

private:
    template <class T>
    T number(quint32 at) const
    {
        // Added up in 64 bits, so that an offset near the top of 32 bits cannot wrap round to a
        // small one.
        if (qint64(at) + qint64(sizeof(T)) > m_bytes.size())
            return 0;
        return m_big ? qFromBigEndian<T>(m_bytes.data() + at) : qFromLittleEndian<T>(m_bytes.data() + at);
    }
    QByteArrayView m_bytes;
    bool m_big;
};

} // namespace

ExifFacts readExif(QByteArrayView exif)
{
    ExifFacts facts;
    const Block block(exif);
    const Block::Directory first = block.first();
    if (const auto entry = block.find(first, Orientation)) {
        const int stored = block.u16(*entry + 8);
        facts.orientation = stored >= 1 && stored <= 8 ? stored : 1;
    }
    const auto resolution = block.find(first, XResolution), unit = block.find(first, ResolutionUnit);
    if (resolution) {
        // The resolution is a fraction too long for the entry, so the entry names the place of its
        // two numbers. 300/1 per inch gives 300 / 0.0254 = 11811 per metre; unit 3 is the
        // centimetre, and a missing unit counts as inches.
        const quint32 at = block.u32(*resolution + 8);
        const double over = block.u32(at), under = block.u32(at + 4);
        const double perUnit = under > 0 ? over / under : 0;
        facts.perMetre = perUnit / (unit && block.u16(*unit + 8) == 3 ? 0.01 : 0.0254);
    }
    return facts;
}

QByteArray exifOf(const QByteArray &exif, QSize size, double perMetre)
{
    QByteArray result = exif;
    const Block block(exif);
    const Block::Directory first = block.first();
    if (!first.count)
        return {};
    // Writes in the block's own byte order and passes over places outside the copy, as the offsets
    // come from the file.
    const auto put = [&](quint32 at, auto value) {
        if (qint64(at) + qint64(sizeof value) > result.size())
            return;
        if (block.isBig())
            qToBigEndian(value, result.data() + at);
        else
            qToLittleEndian(value, result.data() + at);
    };
    if (const auto entry = block.find(first, Orientation))
        put(*entry + 8, quint16(1));
    // Unit and both resolutions change together, since a number under the wrong unit would be off
    // by 2.54. 11811 per metre is written as 300/1.
    if (const auto unit = block.find(first, ResolutionUnit); unit && perMetre > 0) {
        put(*unit + 8, quint16(2)); // inches
        for (const Tag tag : {XResolution, YResolution})
            if (const auto entry = block.find(first, tag)) {
                put(block.u32(*entry + 8), quint32(qRound(perMetre * 0.0254)));
                put(block.u32(*entry + 8) + 4, quint32(1));
            }
    }
    if (const auto inner = block.find(first, ExifIfd)) {
        const Block::Directory directory = block.directory(block.u32(*inner + 8));
        // These sizes may be stored in 16 bits. The type is set along with the value, because a
        // big-endian reader expecting 16 bits would take the upper half of the new number, which
        // is 0 for ordinary sizes.
        for (const auto &[tag, length] : {std::pair{PixelWidth, size.width()}, {PixelHeight, size.height()}})
            if (const auto entry = block.find(directory, tag)) {
                put(*entry + 2, wholeNumber);
                put(*entry + 8, quint32(length));
            }
    }
    // The thumbnail shows what may have been painted over.
    const Block::Directory second = block.directory(block.u32(first.end()));
    const auto place = block.find(second, ThumbnailAt), length = block.find(second, ThumbnailLength);
    if (place && length) {
        // Blanked only where JPEG data really begins, and no further than the block reaches, so
        // that a wrong offset does not wipe other entries.
        const qsizetype at = block.u32(*place + 8), end = std::min<qsizetype>(at + block.u32(*length + 8), exif.size());
        if (at < end && QByteArrayView(exif).sliced(at).startsWith("\xff\xd8"))
            std::fill(result.begin() + at, result.begin() + end, '\0');
    }
    // Zero here ends the chain of directories, so readers no longer find the one describing the
    // thumbnail.
    put(first.end(), quint32(0));
    return result;
}
