/*
 * Finds the glyph for a character and works out where it stands in a horizontal or vertical line.
 * The pool hands out one face per name and style; the face shapes single characters with HarfBuzz
 * and caches the results in ems. Characters the face lacks are looked up through Qt's font
 * fallback and served by further faces that it keeps in m_others. Glyph is the way in, and Load
 * and LoadFromOther run only when its cache has no entry.
 */
#include "imaging/text/GlyphPool.h"

#include "imaging/text/Kinsoku.h"
#include "platform/FontSubstitution.h"

#include <QCoreApplication>
#include <QGlyphRun>
#include <QTextLayout>

#include <hb.h>

using namespace Qt::StringLiterals;

namespace {

// Of a Japanese character's square, in ems. Capitals that lie on their side come out centred as well.
constexpr double MiddleToBaseline = 0.38;

// Sized empties its whole cache when it holds this many fonts.
constexpr int MostSizes = 64;

// Gives HarfBuzz access to the tables of a Qt font. The face owns a copy of the QRawFont and each
// blob owns its QByteArray; both are deleted by the callbacks when HarfBuzz lets go of them.
std::shared_ptr<hb_font_t> makeShaper(const QRawFont &font)
{
    const auto table = [](hb_face_t *, hb_tag_t tag, void *user) -> hb_blob_t * {
        // hb_tag_to_string writes four characters and no end, so the fifth zero closes the string.
        char name[5] = {};
        hb_tag_to_string(tag, name);
        auto *bytes = new QByteArray(static_cast<QRawFont *>(user)->fontTable(name));
        return hb_blob_create(bytes->constData(), uint(bytes->size()), HB_MEMORY_MODE_READONLY, bytes,
                              [](void *data) { delete static_cast<QByteArray *>(data); });
    };
    hb_face_t *face = hb_face_create_for_tables(table, new QRawFont(font),
                                                [](void *user) { delete static_cast<QRawFont *>(user); });
    std::shared_ptr<hb_font_t> shaper(hb_font_create(face), &hb_font_destroy);
    // The font holds its own reference to the face, so only ours is given up here.
    hb_face_destroy(face);
    return shaper;
}

// After shaping, HarfBuzz's codepoint field holds a glyph index. Index 0 means that the font lacks
// the character.
struct Shaped
{
    quint32 index = 0;
    hb_glyph_position_t position{};
};

// Shapes one character by itself and returns the first glyph. Script and language are fixed, so
// nothing is guessed from the character. No scale is set on the font, so positions come in font
// units. The top-to-bottom direction makes HarfBuzz apply the font's vertical forms.
Shaped shape(hb_font_t *font, char32_t code, hb_direction_t direction)
{
    const std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer(hb_buffer_create(), &hb_buffer_destroy);
    const uint32_t text = code;
    hb_buffer_add_utf32(buffer.get(), &text, 1, 0, 1);
    hb_buffer_set_direction(buffer.get(), direction);
    hb_buffer_set_script(buffer.get(), HB_SCRIPT_KATAKANA);
    hb_buffer_set_language(buffer.get(), hb_language_from_string("ja", -1));
    hb_shape(font, buffer.get(), nullptr, 0);
    uint count = 0;
    const hb_glyph_info_t *glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t *positions = hb_buffer_get_glyph_positions(buffer.get(), &count);
    return count ? Shaped{glyphs[0].codepoint, positions[0]} : Shaped();
}

bool isBlank(char32_t code)
{
    return code < 0x20 || QChar::isSpace(code);
}

// Wide marks that follow the line. Fonts that have no vertical form of them get the horizontal one, turned.
bool turnsWithLine(char32_t code)
{
    static const auto marks =
        u"‐‑‒–—―−－‖｜…‥ー～〜：；＝＜＞≪≫≦≧＿￣“”‘’（）〔〕［］｛｝〈〉《》「」『』【】"_s.toUcs4();
    return marks.contains(code);
}

bool isArrow(char32_t code)
{
    static const auto arrows = u"→←↑↓⇒⇔"_s.toUcs4();
    return arrows.contains(code);
}

} // namespace

CVectFace::CVectFace(const QString &face, bool bold, bool italic) : m_font(substitutedFont(face, 100))
{
    m_font.setBold(bold);
    m_font.setItalic(italic);
    m_raw = QRawFont::fromFont(m_font);
    m_synthetic = bold || italic;
    m_shaper = makeShaper(m_raw);
    m_emPerHeight = emSizeOfCell(face, 1);
    // Where the cell is the em, its baseline is that of Japanese faces.
    const double cell = m_raw.ascent() + m_raw.descent();
    if (m_emPerHeight < 1 && cell > 0)
        m_ascent = m_raw.ascent() / cell;
}

// A face for characters that standsInFor lacks. It takes over that face's height and ascent, so
// borrowed glyphs fit the same line. m_synthetic stays false, because Sized would otherwise build
// its font from m_font, which belongs to the other face.
CVectFace::CVectFace(const QRawFont &font, CVectFace &standsInFor)
    : m_font(standsInFor.m_font), m_raw(font), m_shaper(makeShaper(font)), m_emPerHeight(standsInFor.m_emPerHeight),
      m_ascent(standsInFor.m_ascent)
{}

const CVectGlyphObj &CVectFace::Glyph(char32_t code, GlyphForm form)
{
    // The form sits above the 32 bits of the character. The result refers into the hash, where a
    // later insertion may move it, so copy it before asking for another glyph.
    const quint64 key = quint64(form) << 32 | code;
    const auto known = m_glyphs.constFind(key);
    return known != m_glyphs.constEnd() ? *known : *m_glyphs.insert(key, Load(code, form));
}

CVectGlyphObj CVectFace::Load(char32_t code, GlyphForm form)
{
    CVectGlyphObj glyph;
    if (code == '\t') {
        glyph.advance = 2;
        return glyph;
    }
    const double upem = m_raw.unitsPerEm() > 0 ? m_raw.unitsPerEm() : 1000;
    const Shaped plain = shape(m_shaper.get(), code, HB_DIRECTION_LTR);
    // Blanks go on even without a glyph: they need an advance but no face, since nothing is drawn.
    if (!plain.index && !isBlank(code))
        return LoadFromOther(code, form);
    if (!isBlank(code))
        glyph.face = this;
    glyph.index = plain.index;
    glyph.advance = plain.position.x_advance / upem;
    if (form == GlyphForm::Horizontal)
        return glyph;

    const bool half = isHalfWidth(code);
    const Shaped vertical = shape(m_shaper.get(), code, HB_DIRECTION_TTB);
    // Half-width characters lie down only in the Vertical form. A wide mark does so only if
    // shaping found no vertical glyph, which shows in both indexes being equal.
    glyph.onSide = half ? form == GlyphForm::Vertical : vertical.index == plain.index && turnsWithLine(code);
    if (glyph.onSide) {
        glyph.origin = {0, MiddleToBaseline};
    } else if (half || isArrow(code)) {
        // Centred on the guide: a digit 0.5 em wide starts at -0.25. Its cell is one line height,
        // so with 0.8 em per height it advances 1.25 ems.
        glyph.origin = {-glyph.advance / 2, m_ascent / m_emPerHeight};
        glyph.advance = 1 / m_emPerHeight;
    } else {
        // HarfBuzz counts y upwards, so the signs turn: offsets of -500 and -880 with an advance
        // of -1000 at 1000 units per em give the origin (-0.5, 0.88) and the advance 1.
        glyph.index = vertical.index;
        glyph.origin = {vertical.position.x_offset / upem, -vertical.position.y_offset / upem};
        glyph.advance = -vertical.position.y_advance / upem;
    }
    return glyph;
}

// Asks the system for a font that has the character.
CVectGlyphObj CVectFace::LoadFromOther(char32_t code, GlyphForm form)
{
    QTextLayout layout(QString::fromUcs4(&code, 1), m_font);
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
    const QList<QGlyphRun> runs = layout.glyphRuns();
    const QRawFont found = runs.isEmpty() ? m_raw : runs.first().rawFont();
    const quint32 index = runs.isEmpty() || runs.first().glyphIndexes().isEmpty() ? 0 : runs.first().glyphIndexes()[0];
    if (!index || found == m_raw) { // nobody has it: the face's own sign for that
        CVectGlyphObj missing;
        missing.face = this;
        missing.advance = 1;
        missing.origin = form == GlyphForm::Horizontal ? QPointF() : QPointF(-0.5, 0.5 + MiddleToBaseline);
        return missing;
    }
    // One face per fallback font, so its caches are shared. The list keeps these faces alive, as
    // glyphs point to them.
    for (const auto &other : std::as_const(m_others))
        if (other->m_raw == found)
            return other->Glyph(code, form);
    m_others << std::make_shared<CVectFace>(found, *this);
    return m_others.last()->Glyph(code, form);
}

// The reference holds only until the next call, which may clear or regrow the hash.
const QRawFont &CVectFace::Sized(double em)
{
    auto known = m_sized.find(em);
    if (known == m_sized.end()) {
        if (m_sized.size() >= MostSizes) // every zoom step brings new ones
            m_sized.clear();
        QRawFont font = m_raw;
        if (m_synthetic) { // setPixelSize would forget to embolden and slant it
            QFont whole = m_font;
            // Whole pixels only, at least 1: an em of 10.4 gives a font of 10.
            whole.setPixelSize(std::max(1, qRound(em)));
            font = QRawFont::fromFont(whole);
        } else {
            font.setPixelSize(em);
        }
        known = m_sized.insert(em, font);
    }
    return *known;
}

// The table from glyph to character is built on the first call and covers U+0020 to U+FFFF without
// surrogates. A character beyond that is never known, nor is one drawn by another face; blanks
// always are.
bool CVectFace::IsKnownByGlyph(char32_t code)
{
    if (m_codes.isEmpty()) {
        QString all;
        for (int c = 0x20; c < 0x10000; ++c)
            if (!QChar::isSurrogate(char32_t(c)))
                all += QChar(c);
        const QList<quint32> glyphs = m_raw.glyphIndexesForString(all);
        for (qsizetype i = std::min(glyphs.size(), all.size()) - 1; i >= 0; --i) // files name the first one
            m_codes.insert(glyphs[i], all[i].unicode());
    }
    const CVectGlyphObj &glyph = Glyph(code, GlyphForm::Horizontal);
    return !glyph.face || (glyph.face == this && m_codes.value(glyph.index) == code);
}

CVectGlyphPool &CVectGlyphPool::Instance()
{
    static thread_local CVectGlyphPool pool;
    return pool;
}

CVectFace &CVectGlyphPool::Find(const QString &face, bool bold, bool italic)
{
    // Fonts must be gone before the application is.
    static const bool cleaned = (qAddPostRoutine([] { Instance().m_faces.clear(); }), true);
    Q_UNUSED(cleaned);
    // The style is 0 to 3, bold italic being 3. Faces are held by pointer, so references to them
    // stay good while the hash grows.
    std::shared_ptr<CVectFace> &found = m_faces[{face, bold + 2 * italic}];
    if (!found)
        found = std::make_shared<CVectFace>(face, bold, italic);
    return *found;
}
