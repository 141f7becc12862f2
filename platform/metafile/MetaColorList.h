#pragma once

#include "platform/Metafile.h"

#include <QList>

class CArchive;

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
