#pragma once

#include "platform/Metafile.h"
#include "platform/Result.h"
#include "platform/metafile/MetaColorList.h"

class CArchive;
class QPainter;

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
