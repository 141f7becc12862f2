#include "platform/metafile/MetaColorList.h"

#include "platform/Archive.h"

#include <algorithm>

void CMetaColorList::AddColor(quint32 color, int recordType)
{
    m_entries << CMetaColor{1, color, color, recordType};
}

CMetaColor *CMetaColorList::FindColor(quint32 color, int recordType)
{
    const auto found = std::ranges::find_if(m_entries, [&](const CMetaColor &entry) {
        return entry.source == color && (recordType == -1 || entry.recordType == recordType);
    });
    return found == m_entries.end() ? nullptr : &*found;
}

std::optional<quint32> CMetaColorList::MapColor(quint32 color) const
{
    const auto found = std::ranges::find(m_entries, color, &CMetaColor::source);
    return found == m_entries.end() ? std::nullopt : std::optional(found->replacement);
}

bool CMetaColorList::HasColorReplacements() const
{
    return std::ranges::any_of(m_entries, [](const CMetaColor &entry) { return entry.source != entry.replacement; });
}

ColorMap CMetaColorList::toColorMap() const
{
    ColorMap map;
    for (const CMetaColor &entry : m_entries)
        map.entries << ColorMap::Entry{entry.source, entry.replacement, entry.recordType};
    return map;
}

void CMetaColorList::Serialize(CArchive &ar)
{
    constexpr int entrySize = 16;
    quint32 count = quint32(m_entries.size());
    ar.Field<quint32>(count);
    if (ar.IsLoading()) {
        if (!ar.CanHold(count, entrySize))
            return ar.FailDamaged();
        m_entries.resize(count);
    }
    for (CMetaColor &entry : m_entries) {
        ar.Field<qint32>(entry.flag).Field<quint32>(entry.source).Field<quint32>(entry.replacement);
        ar.Field<qint32>(entry.recordType);
    }
}
