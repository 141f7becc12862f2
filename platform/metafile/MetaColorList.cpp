/*
 * Converts the colour list to the map used for painting, and serializes it. The flag is serialized
 * but does not reach the map.
 */
#include "platform/metafile/MetaColorList.h"

#include "platform/Archive.h"

ColorMap CMetaColorList::toColorMap() const
{
    ColorMap map;
    for (const CMetaColor &entry : m_entries)
        map.entries << ColorMap::Entry{entry.source, entry.replacement, entry.recordType};
    return map;
}

void CMetaColorList::Serialize(CArchive &ar)
{
    // Four fields of 4 bytes; a field added below changes this.
    constexpr int entrySize = 16;
    ar.Length(m_entries, entrySize);
    for (CMetaColor &entry : m_entries) {
        ar.Field<qint32>(entry.flag).Field<quint32>(entry.source).Field<quint32>(entry.replacement);
        ar.Field<qint32>(entry.recordType);
    }
}
