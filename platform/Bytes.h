#pragma once

#include <QByteArrayView>
#include <QRectF>
#include <QtEndian>

#include <cstring>

// Little-endian numbers at fixed offsets of a stored record. What lies outside the record reads as zero.
class Bytes
{
public:
    Bytes() = default;
    Bytes(QByteArrayView data) : m_data(data) {}

    qsizetype size() const { return m_data.size(); }
    QByteArrayView view() const { return m_data; }
    bool holds(quint64 offset, quint64 length) const
    {
        return offset <= quint64(size()) && length <= quint64(size()) - offset;
    }
    // Whether that many entries of the given size follow from the offset on.
    bool holds(quint64 offset, quint64 count, quint64 each) const
    {
        return offset <= quint64(size()) && count <= (quint64(size()) - offset) / each;
    }
    // A part of the record; empty when it does not lie wholly inside.
    Bytes part(quint64 offset, quint64 length) const
    {
        return holds(offset, length) ? Bytes(m_data.sliced(qsizetype(offset), qsizetype(length))) : Bytes();
    }
    Bytes from(quint64 offset) const
    {
        return offset <= quint64(size()) ? Bytes(m_data.sliced(qsizetype(offset))) : Bytes();
    }

    template <class T>
    T get(quint64 offset) const
    {
        return holds(offset, sizeof(T)) ? qFromLittleEndian<T>(m_data.data() + offset) : T();
    }
    quint8 u8(quint64 offset) const { return get<quint8>(offset); }
    quint16 u16(quint64 offset) const { return get<quint16>(offset); }
    quint32 u32(quint64 offset) const { return get<quint32>(offset); }
    qint16 i16(quint64 offset) const { return get<qint16>(offset); }
    qint32 i32(quint64 offset) const { return get<qint32>(offset); }
    float f32(quint64 offset) const
    {
        const quint32 bits = u32(offset);
        float value;
        std::memcpy(&value, &bits, sizeof value);
        return value;
    }
    // Of 32-bit numbers, x before y.
    QPointF point(quint64 offset) const { return QPointF(i32(offset), i32(offset + 4)); }
    QRectF rect(quint64 offset) const { return {point(offset), point(offset + 8)}; }

private:
    QByteArrayView m_data;
};
