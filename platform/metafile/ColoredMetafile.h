#pragma once

#include "platform/Metafile.h"
#include "platform/Result.h"

#include <QList>

class CArchive;
class QPainter;

// A colour of a drawing and the one that is drawn instead. Colours are 0x00BBGGRR.
struct CMetaColor
{
    int flag = 1; // carried
    quint32 source = 0, replacement = 0;
    int recordType = -1; // of the record that holds the colour
    bool operator==(const CMetaColor &) const = default;
};

// The colours that the user may replace in a metafile, each with its replacement.
class CMetaColorList
{
public:
    void AddColor(quint32 color, int recordType) { m_entries << CMetaColor{1, color, color, recordType}; }
    void DeleteAll() { m_entries.clear(); }

    bool isEmpty() const { return m_entries.isEmpty(); }
    qsizetype size() const { return m_entries.size(); }
    CMetaColor &operator[](qsizetype index) { return m_entries[index]; }
    const CMetaColor &operator[](qsizetype index) const { return m_entries[index]; }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }
    bool operator==(const CMetaColorList &) const = default;

    ColorMap toColorMap() const; // for painting
    void Serialize(CArchive &ar);

private:
    QList<CMetaColor> m_entries;
};

// The drawing that a metafile or CAD object of a board holds, with the colours that the user replaced.
// Copies share the drawing.
class CMetaFile
{
public:
    void Attach(const Metafile &metafile);
    void Clear() { *this = {}; }

    bool HasPicture() const { return !m_metafile.isNull(); }
    const Metafile &metafile() const { return m_metafile; }
    QSizeF GetExtents() const { return m_sizeMm; } // native size in mm

    CMetaColorList &Colors() { return m_colors; }
    const CMetaColorList &Colors() const { return m_colors; }
    bool CollectColors(); // fills the list anew; false when the drawing has no colours, or there is none

    // Draws with the replaced colours. The rectangle may run backwards, which mirrors the drawing. No line is thinner
    // than that many pixels.
    void Render(QPainter &painter, const QRectF &rect, double thinnestLine = 0) const;

    // Sizes and drawing. The colour list is stored by the object, apart from this.
    void Serialize(CArchive &ar);

private:
    CMetaColorList m_colors;
    QSizeF m_sizeMm;
    Metafile m_metafile;
    QByteArray m_unreadable; // stored bytes that are no drawing, kept for the next save
};
