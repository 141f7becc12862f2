/*
 * Keeps a drawing together with its replaced colours: the list is filled from the drawing, turned
 * into a ColorMap for each painting and stored separately from it.
 */
#include "platform/metafile/ColoredMetafile.h"

#include "platform/Archive.h"

#include <QPainter>

ColorMap CMetaColorList::toColorMap() const
{
    ColorMap map;
    for (const CMetaColor &entry : m_entries)
        map.entries << ColorMap::Entry{entry.source, entry.replacement, entry.recordType};
    return map;
}

void CMetaColorList::Serialize(CArchive &ar)
{
    // Four fields of 4 bytes; with it Length can refuse a count that the remaining bytes cannot
    // hold.
    constexpr int entrySize = 16;
    ar.Length(m_entries, entrySize);
    for (CMetaColor &entry : m_entries) {
        ar.Field<qint32>(entry.flag).Field<quint32>(entry.source).Field<quint32>(entry.replacement);
        ar.Field<qint32>(entry.recordType);
    }
}

void CMetaFile::Attach(const Metafile &metafile)
{
    Clear();
    m_metafile = metafile;
    m_sizeMm = metafile.sizeMm();
}

bool CMetaFile::CollectColors()
{
    if (!HasPicture())
        return false;
    // Replacements chosen before are lost; each colour starts as its own replacement.
    m_colors.DeleteAll();
    for (const MetaColor &color : m_metafile.usedColors())
        m_colors.AddColor(color.color, color.recordType);
    return !m_colors.isEmpty();
}

void CMetaFile::Render(QPainter &painter, const QRectF &rect, double thinnestLine) const
{
    if (!HasPicture())
        return;
    const ColorMap colors = m_colors.toColorMap();
    m_metafile.paint(painter, rect, &colors, thinnestLine);
}

void CMetaFile::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar << m_sizeMm.width() << m_sizeMm.height();
        ar.WriteBlob(HasPicture() ? m_metafile.emf() : m_unreadable);
        return;
    }
    // This empties the colour list too, so an object has to load the list afterwards.
    Clear();
    // Two declarations, since the order in which arguments of one call are evaluated is not fixed.
    const double width = ar.Get<double>(), height = ar.Get<double>();
    m_sizeMm = QSizeF(width, height);
    const QByteArray bytes = ar.ReadBlob();
    if (bytes.isEmpty())
        return;
    if (const Result<Metafile> metafile = Metafile::fromEmf(bytes))
        m_metafile = *metafile;
    else
        m_unreadable = bytes;
}
