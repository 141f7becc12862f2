#pragma once

#include "platform/metafile/EmfFormat.h"

#include <QByteArray>
#include <QImage>
#include <QPainterPath>
#include <QRectF>

#include <initializer_list>

// Puts records of an enhanced metafile behind one another: a whole drawing, or a part for another writer.
class EmfWriter
{
public:
    void begin(Emr type);
    template <class T>
    EmfWriter &put(T value)
    {
        char bytes[sizeof(T)];
        qToLittleEndian(value, bytes);
        m_data.append(bytes, sizeof bytes);
        return *this;
    }
    EmfWriter &put(float value);
    EmfWriter &put(const QByteArray &bytes)
    {
        m_data.append(bytes);
        return *this;
    }
    EmfWriter &put(const QRectF &rect);                                 // whole numbers
    EmfWriter &putPoints(const QPainterPath &path, int first, int end); // of its elements; whole numbers
    // Of a drawing record; nothing needs them for playing.
    EmfWriter &putBounds() { return put(qint32(0)).put(qint32(0)).put(qint32(-1)).put(qint32(-1)); }
    quint32 size() const { return quint32(m_data.size() - m_start); } // of the record so far
    void end();                                                       // fills it up to whole words

    void record(Emr type, std::initializer_list<quint32> numbers = {});
    // An opaque picture, or what the operation makes of the target without one. The target may run backwards.
    void dib(const QRectF &target, const QRect &source, const QByteArray &dib, quint32 operation);
    // A picture with its transparency, drawn whole.
    void blend(const QRectF &target, const QImage &image, double opacity);
    void path(const QPainterPath &path); // as the current path, in the units of the records

    void append(const EmfWriter &part);
    void appendRecord(const QByteArray &record); // a whole one, as records() gave it
    const QByteArray &records() const { return m_data; }
    quint32 recordCount() const { return m_records; }

    // The whole file. Frame in 0.01 mm, on a device of ten pixels or more a millimetre.
    QByteArray finish(const QRectF &frame, int pixelsPerMm, int highestHandle);

private:
    QByteArray m_data;
    qsizetype m_start = 0;
    quint32 m_records = 0;
};

quint32 dibHeaderSize(const QByteArray &dib); // with masks and colour table
