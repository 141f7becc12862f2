/*
 * Converts between the style record, which counts spacing in percent, and character data, which
 * takes it as a factor. Attributes that carry no value leave the record as it is.
 */
#include "editor/text/TextStyle.h"

#include "platform/ColorRef.h"

CCharData CharStyleOf(const LetterStyle &style)
{
    CCharData c;
    c.m_face = style.font.face;
    c.m_size = style.pointSize;
    c.m_bold = style.font.IsBold();
    c.m_italic = style.font.italic;
    c.m_underline = style.font.underline;
    c.m_color = c.m_color2 = fromColorRef(style.color);
    // 120 percent becomes 1.2; zero or less counts as normal spacing, 1.
    c.m_spacing = style.charSpacing > 0 ? style.charSpacing / 100.0 : 1;
    return c;
}

CharAttributes AllAttributes(const CCharData &c)
{
    return {.face = c.m_face,
            .size = qRound(c.m_size),
            .bold = c.m_bold,
            .italic = c.m_italic,
            .underline = c.m_underline,
            .color = c.m_color,
            .spacing = c.m_spacing};
}

void ApplyAttributes(TEXTSTYLEINFO &style, const CharAttributes &values)
{
    style.font.face = values.face.value_or(style.font.face);
    style.pointSize = values.size.value_or(style.pointSize);
    // Must follow the line above, so that the font gets the new size.
    style.font.SetPointSize(style.pointSize);
    style.font.SetBold(values.bold.value_or(style.font.IsBold()));
    style.font.italic = values.italic.value_or(style.font.italic);
    style.font.underline = values.underline.value_or(style.font.underline);
    if (values.color)
        style.color = toColorRef(*values.color);
    // Rounded, since 1.15 * 100 can come out just under 115.
    if (values.spacing)
        style.charSpacing = qRound(*values.spacing * 100);
    if (values.lineSpacing)
        style.lineSpacing = qRound(*values.lineSpacing * 100);
}
