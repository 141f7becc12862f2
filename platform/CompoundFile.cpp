/*
 * Finds a named stream in a compound document by following chains of sectors. The constructor
 * gathers the sector table first, because Chain() looks up each next sector there, and with it
 * loads the directory, the table of small sectors and the small sectors themselves. Read() then
 * searches the directory tree and Content() joins the stream's pieces. Reads outside the document
 * give zero or an empty part, and the loops have limits of their own, so circular chains come to
 * an end.
 */
#include "platform/CompoundFile.h"

#include "platform/Bytes.h"

#include <QList>
#include <QSet>

namespace {

constexpr QByteArrayView signature("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
constexpr quint32 lastSector = 0xFFFFFFFA; // numbers above mean the end of a chain, or nothing
constexpr quint32 noEntry = 0xFFFFFFFF;

class CompoundFile
{
public:
    explicit CompoundFile(QByteArrayView document) : m_file(document)
    {
        m_shift = m_file.u16(30);
        const int smallShift = m_file.u16(32);
        // On a refused head the directory stays empty, so Read() finds no entry and returns null.
        // The limits also keep the later shifts in range.
        if (!document.startsWith(signature) || m_shift < 7 || m_shift > 16 || smallShift < 3 || smallShift >= m_shift)
            return;
        ReadTable();
        m_entries = Chain(m_file.u32(48));
        m_smallTable = Chain(m_file.u32(60));
        m_smallSize = 1U << smallShift;
        m_smallSectors = Chain(Bytes(m_entries).u32(116)); // of the root
    }

    QByteArray Read(const QString &name) const
    {
        const Bytes entries(m_entries);
        QSet<quint32> seen; // damaged trees may run in circles
        QList<quint32> open{entries.u32(76)};
        while (!open.isEmpty()) {
            const quint32 number = open.takeLast();
            const Bytes entry = entries.part(quint64(number) * entrySize, entrySize);
            if (number == noEntry || entry.size() == 0 || seen.contains(number))
                continue;
            seen.insert(number);
            // Both siblings are followed, whatever the order of names. The children of an entry
            // are not, which confines the search to the top level.
            open << entry.u32(68) << entry.u32(72);
            if (entry.u8(66) == streamEntry && NameOf(entry) == name)
                return Content(entry);
        }
        return {};
    }

private:
    static constexpr int entrySize = 128, streamEntry = 2;

    static QString NameOf(const Bytes &entry)
    {
        QString name;
        // The length counts bytes including the closing zero: four characters are stored as 10,
        // and the loop takes offsets 0 to 6.
        for (int at = 0; at + 2 < std::min<int>(entry.u16(64), 64); at += 2)
            name += QChar(entry.u16(at));
        return name;
    }
    // The head takes the place of one sector, hence the 1: with a shift of 9, sector 0 starts at
    // byte 512.
    Bytes Sector(quint32 number) const { return m_file.part((quint64(number) + 1) << m_shift, quint64(1) << m_shift); }
    // Where the table of sectors lies stands in the head, and for large documents in sectors of its own.
    void ReadTable()
    {
        constexpr int inHead = 109;
        for (int i = 0; i < inHead; ++i)
            AddToTable(m_file.u32(76 + 4 * i));
        // The last number in such a sector leads to the next one, so 512 bytes hold 127 entries.
        const quint32 each = (1U << m_shift) / 4 - 1;
        quint32 more = m_file.u32(68);
        // No more steps than the document has sectors, which ends a list that runs in circles.
        for (qint64 left = m_file.size() >> m_shift; left > 0 && more < lastSector; --left) {
            const Bytes sector = Sector(more);
            for (quint32 i = 0; i < each && sector.size(); ++i)
                AddToTable(sector.u32(4 * i));
            more = sector.size() ? sector.u32(4 * each) : noEntry;
        }
    }
    void AddToTable(quint32 sector)
    {
        if (sector < lastSector && m_table.size() <= m_file.size())
            m_table += Sector(sector).view();
    }
    QByteArray Chain(quint32 sector) const
    {
        QByteArray bytes;
        const Bytes table(m_table);
        // The table holds the successor of sector n at byte 4 * n. A circular chain stops once it
        // has gathered as much as the document holds.
        while (sector < lastSector && bytes.size() < m_file.size()) {
            const Bytes part = Sector(sector);
            if (part.size() == 0)
                break;
            bytes += part.view();
            sector = table.holds(quint64(sector) * 4, 4) ? table.u32(quint64(sector) * 4) : noEntry;
        }
        return bytes;
    }
    QByteArray Content(const Bytes &entry) const
    {
        const quint32 size = entry.u32(120);
        quint32 sector = entry.u32(116);
        QByteArray bytes;
        // Streams below the size given in the head lie in small sectors, which have their own
        // table. Either way whole sectors are gathered and cut to size at the end: 100 bytes in
        // sectors of 64 take two. A chain that ends too early gives null.
        if (size >= m_file.u32(56)) {
            bytes = Chain(sector);
        } else {
            const Bytes sectors(m_smallSectors), table(m_smallTable);
            while (sector < lastSector && bytes.size() < qsizetype(size)) {
                const Bytes part = sectors.part(quint64(sector) * m_smallSize, m_smallSize);
                if (part.size() == 0)
                    break;
                bytes += part.view();
                sector = table.holds(quint64(sector) * 4, 4) ? table.u32(quint64(sector) * 4) : noEntry;
            }
        }
        return bytes.size() >= qsizetype(size) ? bytes.first(size) : QByteArray();
    }

    Bytes m_file;
    int m_shift = 0;
    quint32 m_smallSize = 0;
    QByteArray m_table, m_entries, m_smallTable, m_smallSectors;
};

} // namespace

QByteArray ReadCompoundStream(QByteArrayView document, const QString &name)
{
    return CompoundFile(document).Read(name);
}
