#pragma once

#include <QHash>
#include <QPointF>
#include <QRawFont>
#include <QString>

#include <memory>

struct hb_font_t;
class CVectFace;

// How a character stands in its line.
enum class GlyphForm {
    Horizontal,
    Vertical,        // upright with its vertical form; half-width characters lie on their side
    VerticalUpright, // the same, but half-width characters stand
};

// One glyph, in ems: it serves every size.
struct CVectGlyphObj
{
    CVectFace *face = nullptr; // null: nothing to draw. Another face than the text's where that lacks the character
    quint32 index = 0;
    double advance = 0; // along the line
    bool onSide = false;
    // From the start of its cell on the line's guide to the start of its baseline. The guide is the baseline of
    // horizontal lines and the middle of vertical ones.
    QPointF origin;
};

// One installed face in one weight and slant.
class CVectFace
{
public:
    CVectFace(const QString &face, bool bold, bool italic);
    CVectFace(const QRawFont &font, CVectFace &standsInFor);

    double EmPerHeight() const { return m_emPerHeight; } // a character's height is that of its line, not the em
    double Ascent() const { return m_ascent; }           // in heights
    const CVectGlyphObj &Glyph(char32_t code, GlyphForm form);
    const QFont &Font() const { return m_font; } // of 100 pixels
    const QRawFont &Sized(double em);            // or the nearest size there is: ask for its pixelSize()
    // Whether readers of a PDF know the character again from its glyph, which may be that of several.
    bool IsKnownByGlyph(char32_t code);

private:
    CVectGlyphObj Load(char32_t code, GlyphForm form);
    CVectGlyphObj LoadFromOther(char32_t code, GlyphForm form);

    QFont m_font;
    QRawFont m_raw;
    bool m_synthetic = false; // perhaps made bold or slanted by the system, since the face has no such cut
    std::shared_ptr<hb_font_t> m_shaper;
    double m_emPerHeight = 1, m_ascent = 0.88;
    QHash<quint64, CVectGlyphObj> m_glyphs;
    QHash<double, QRawFont> m_sized;
    QHash<quint32, char32_t> m_codes; // by glyph
    QList<std::shared_ptr<CVectFace>> m_others;
};

// Every face in use, loaded once. Each thread has a pool of its own, since fonts may not be shared between them.
class CVectGlyphPool
{
public:
    static CVectGlyphPool &Instance();
    // A face that is not installed gives its stand-in.
    CVectFace &Find(const QString &face, bool bold, bool italic);

private:
    struct Key
    {
        QString face;
        int style;
        bool operator==(const Key &) const = default;
        friend size_t qHash(const Key &key, size_t seed = 0) { return qHashMulti(seed, key.face, key.style); }
    };
    QHash<Key, std::shared_ptr<CVectFace>> m_faces;
};
