#pragma once

#include "platform/metafile/EmfPlusObjects.h"
#include "platform/metafile/MetaSink.h"

#include <QHash>

#include <array>

// Plays the newer records ("EMF+") of a metafile that has no others: fills, lines, paths, pictures and texts.
class EmfPlusPlayer
{
public:
    // Whether the drawing stands only in these records.
    static bool isNeeded(QByteArrayView emf);

    EmfPlusPlayer(const EmfHeader &header, const QRectF &target, MetaSink &sink);
    void play(QByteArrayView emf);

private:
    struct Record
    {
        quint16 type, flags;
        Bytes data;
        int object() const { return flags & 0xFF; }
        bool isWhole() const { return flags & 0x4000; } // 16-bit numbers
        bool hasColor() const { return flags & 0x8000; }
    };
    void play(const Record &r);
    void keepObject(const Record &r);
    void shapes(const Record &r);
    void picture(const Record &r);
    void string(const Record &r);
    void transform(const Record &r);
    void clip(const Record &r);
    void save(quint32 index);
    void restore(quint32 index);

    void fill(const QPainterPath &path, const QBrush &brush);
    void stroke(const QPainterPath &path, quint32 pen);
    void updateTransform();
    QBrush brush(const Record &r, quint64 at) const; // a colour or the number of an object
    template <class T>
    const T *objectAs(quint32 index) const
    {
        return index < m_objects.size() ? std::get_if<T>(&m_objects[index]) : nullptr;
    }

    struct State
    {
        GdiState gdi;
        QTransform world;
        double page = 1; // pixels of a unit of the page
    };
    QTransform m_pixelsToTarget;
    double m_dpi = 96;
    MetaSink &m_sink;
    State m_state;
    QHash<quint32, State> m_saved;
    std::array<PlusObject, 64> m_objects;
    QByteArray m_part; // of an object that goes on in the next record
};
