/*
 * Keeps tagged byte blocks in a list, looks them up by a linear search and reads or writes the
 * whole list through an archive. The order of the blocks is kept, so a list that was read is
 * written back the same.
 */
#include "editor/drawobj/SerializeData.h"

#include "platform/Archive.h"

#include <algorithm>

// The pointer leads into the list itself, so use it before the list changes.
const QByteArray *CSerializeDataList::FindSerializeData(int tag) const
{
    const auto found = std::ranges::find_if(m_blocks, [&](const auto &b) { return b.tag == tag; });
    return found == m_blocks.end() ? nullptr : &found->bytes;
}

void CSerializeDataList::SetSerializeData(int tag, const QByteArray &bytes)
{
    if (bytes.isEmpty()) {
        // Takes out every block of the tag, while replacing touches the first alone; a list that
        // was read may hold a tag twice.
        m_blocks.removeIf([&](const auto &b) { return b.tag == tag; });
        return;
    }
    const auto found = std::ranges::find_if(m_blocks, [&](const auto &b) { return b.tag == tag; });
    if (found == m_blocks.end())
        m_blocks.append({tag, bytes});
    else
        found->bytes = bytes;
}

double CSerializeDataList::Factor(int tag) const
{
    const double factor = Value<double>(tag).value_or(1);
    return factor > 1e-3 && factor < 1e3 ? factor : 1; // damaged boards hold others, and numbers that are none
}

void CSerializeDataList::Serialize(CArchive &ar)
{
    if (ar.IsStoring()) {
        ar << qint32(m_blocks.size());
        for (const CSerializeData &block : m_blocks) {
            ar << qint32(block.tag);
            ar.WriteBlob(block.bytes);
        }
        return;
    }
    m_blocks.clear();
    const int count = ar.Get<qint32>();
    // The sign is tested first, because a negative count would become a huge unsigned one.
    if (count <= 0 || !ar.CanHold(quint64(count), 8))
        return;
    for (int i = 0; i < count && ar.ok(); ++i) {
        const int tag = ar.Get<qint32>();
        m_blocks.append({tag, ar.ReadBlob()});
    }
}
