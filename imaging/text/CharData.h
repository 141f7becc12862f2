#pragma once

#include "imaging/text/Alignment.h"

#include <QColor>
#include <QString>

// One character with its look.
struct CCharData
{
    static constexpr char32_t LineBreak = U'\n';

    char32_t m_code = 0; // Unicode
    QString m_face;      // as the board names it, installed or not
    int m_size = 12;     // points
    bool m_bold = false, m_italic = false, m_underline = false;
    QColor m_color = Qt::black;
    QColor m_color2 = Qt::black; // carried along; editing keeps it equal to m_color
    double m_spacing = 1.0;      // the advance is multiplied by it

    bool IsLineBreak() const { return m_code == LineBreak; }
    bool SameStyle(const CCharData &other) const
    {
        return m_size == other.m_size && m_bold == other.m_bold && m_italic == other.m_italic &&
               m_underline == other.m_underline && m_color == other.m_color && m_face == other.m_face;
    }
    bool operator==(const CCharData &) const = default;
};

// What the characters up to and including one line break share: a paragraph.
struct CLineData
{
    int m_count = 0; // characters, the closing line break included
    LineAlign m_align = LineAlign::Left;
    double m_spacing = 1.0; // distance to the next line, 1.0 = single

    bool operator==(const CLineData &) const = default;
};
