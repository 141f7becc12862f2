#pragma once

// Where text lies in its box. The numbers are those of boards and settings.
enum class HAlign { Left = 0, Centre = 1, Right = 2 };
enum class VAlign { Top = 0, Centre = 1, Bottom = 2 };

// The same as a line of text stores it.
enum class LineAlign { Left = 1, Right = 2, Centre = 4 };

constexpr LineAlign ConvertAlignCode(HAlign align)
{
    return align == HAlign::Centre ? LineAlign::Centre : align == HAlign::Right ? LineAlign::Right : LineAlign::Left;
}

// How lines of text run. Vertical lines stand side by side, in either order.
enum class TextDirection { Horizontal = 0, VerticalLeftToRight = 1, VerticalRightToLeft = 2 };
