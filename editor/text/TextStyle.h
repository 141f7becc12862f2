#pragma once

#include "editor/drawobj/LogFont.h"
#include "imaging/text/GlyphText.h"

// Between the style record that objects store and the characters of their texts.
CCharData CharStyleOf(const LetterStyle &style);
void ApplyAttributes(TEXTSTYLEINFO &style, const CharAttributes &values);
CharAttributes AllAttributes(const CCharData &character);

constexpr HAlign ConvertAlignCode(LineAlign align)
{
    return align == LineAlign::Centre ? HAlign::Centre : align == LineAlign::Right ? HAlign::Right : HAlign::Left;
}
