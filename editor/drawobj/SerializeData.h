#pragma once

#include <QByteArray>
#include <QList>

#include <cstring>
#include <optional>
#include <type_traits>

class CArchive;

// One block of an extension list.
struct CSerializeData
{
    int tag = 0;
    QByteArray bytes;
    bool operator==(const CSerializeData &) const = default;
};

// The tagged blocks that extend a stored object or page. Blocks with unknown tags are kept and written back.
class CSerializeDataList
{
public:
    // The first block with a tag, or null.
    const QByteArray *FindSerializeData(int tag) const;
    // Adds or replaces the block of a tag; no bytes remove it.
    void SetSerializeData(int tag, const QByteArray &bytes);
    void RemoveSerializeData(int tag) { SetSerializeData(tag, {}); }

    // A block that is one number, little-endian. It counts only with exactly that size.
    template <class T>
    requires(std::is_arithmetic_v<T>) std::optional<T> Value(int tag)
    const
    {
        const QByteArray *bytes = FindSerializeData(tag);
        if (!bytes || bytes->size() != qsizetype(sizeof(T)))
            return {};
        T value;
        std::memcpy(&value, bytes->constData(), sizeof value);
        return value;
    }
    template <class T>
    requires(std::is_arithmetic_v<T>) void SetValue(int tag, T value)
    {
        SetSerializeData(tag, QByteArray(reinterpret_cast<const char *>(&value), sizeof value));
    }

    double Factor(int tag) const; // by which something is larger than usual

    bool IsEmpty() const { return m_blocks.isEmpty(); }
    void Clear() { m_blocks.clear(); }

    void Serialize(CArchive &ar);
    bool operator==(const CSerializeDataList &) const = default;

private:
    QList<CSerializeData> m_blocks;
};
