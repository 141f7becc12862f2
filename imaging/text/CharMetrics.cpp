/*
 * Measures the characters of a text for a frame, one entry for each character in the same order.
 * Glyphs come from the face pool in ems and are scaled here to the size of each character.
 */
#include "imaging/text/CharMetrics.h"

#include "imaging/text/GlyphText.h"
#include "imaging/text/TextLayout.h"

std::vector<CharMetrics> measureChars(const CGlyphText &text, const TextFrame &frame, int sizeDelta)
{
    const GlyphForm form = !frame.isVertical()      ? GlyphForm::Horizontal
                           : frame.uprightHalfWidth ? GlyphForm::VerticalUpright
                                                    : GlyphForm::Vertical;
    std::vector<CharMetrics> metrics;
    metrics.reserve(text.Chars().size());
    const CCharData *styled = nullptr; // the last character with another look than the one before
    CVectFace *face = nullptr;
    for (const CCharData &c : text.Chars()) {
        // A line break is as high as the text before it.
        if (c.IsLineBreak() && !metrics.empty() && !(&c)[-1].IsLineBreak()) {
            metrics.push_back(metrics.back());
            metrics.back().glyph = {};
            continue;
        }
        // Size is not compared, because a face serves every size.
        if (!styled || c.m_bold != styled->m_bold || c.m_italic != styled->m_italic || c.m_face != styled->m_face)
            face = &CVectGlyphPool::Instance().Find(c.m_face, c.m_bold, c.m_italic);
        styled = &c;

        CharMetrics m;
        // 12 points give int(12 * 3.514) = 42. A size that sizeDelta brings to 0 still gets a
        // height of 1.
        m.height = std::max(1, heightOfPoints(c.m_size + sizeDelta));
        m.ascent = int(std::lround(m.height * face->Ascent()));
        m.em = m.height * face->EmPerHeight();
        if (!c.IsLineBreak())
            m.glyph = face->Glyph(c.m_code, form);
        // A glyph one em wide with em 42 and spacing 1.5 advances 63.
        m.advance = m.glyph.advance * m.em * c.m_spacing;
        metrics.push_back(m);
    }
    return metrics;
}
