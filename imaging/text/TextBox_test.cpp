/*
 * Checks where frameInBox puts a text and what sizeDeltaToFit answers, by laying the text out and
 * comparing cells, lines and bounds. The expected places are worked out from cells of Em by Em.
 */
#include "imaging/text/TextBox.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// 12 points in 0.1 mm: 12 / 72 * 254 = 42.3.
constexpr int Em = 42;

CVectText make(const QString &string)
{
    CCharData style;
    style.m_face = u"ＭＳ ゴシック"_s;
    CVectText text;
    text.AppendString(string, style);
    return text;
}

} // namespace

TEST(TextBox, AlignsTheWholeTextInItsRoom)
{
    const Rect box(0, 0, 1000, 600);
    struct Case
    {
        TextDirection direction;
        HAlign h;
        VAlign v;
        QPoint first; // top left corner of the first character
    };
    // Margins of 1 and 2 mm and the inset of 7 leave 17 to 983 across and 27 to 573 down.
    const int right = 990 - 7, bottom = 580 - 7;
    const Case cases[] = {
        {TextDirection::Horizontal, HAlign::Left, VAlign::Top, {17, 27}},
        {TextDirection::Horizontal, HAlign::Right, VAlign::Bottom, {right - 2 * Em, bottom - Em}},
        {TextDirection::Horizontal,
         HAlign::Centre,
         VAlign::Centre,
         {(17 + right) / 2 - Em, (27 + bottom) / 2 - Em / 2}},
        {TextDirection::VerticalRightToLeft, HAlign::Right, VAlign::Top, {right - Em, 27}},
        {TextDirection::VerticalRightToLeft, HAlign::Left, VAlign::Bottom, {17, bottom - 2 * Em}},
    };
    for (const Case &c : cases) {
        CVectText text = make(u"あい"_s);
        // Horizontal lines are aligned by their own value, so it has to agree with hAlign.
        text.SetAllAlignment(ConvertAlignCode(c.h));
        TextBoxFormat format{
            .margins = {1, 2, 1, 2}, .inset = 7, .hAlign = c.h, .vAlign = c.v, .direction = c.direction};
        EXPECT_EQ(text.Layout(frameInBox(text, box, format)).CellOf(0).topLeft(), c.first)
            << int(c.direction) << int(c.h) << int(c.v);
    }
}

TEST(TextBox, WithoutWrappingLinesAreAsLongAsTheyAre)
{
    const CVectText text = make(u"あいうえおかきくけこ"_s);
    TextBoxFormat format{.wrap = false};
    // Ten characters in room for three: one line without wrapping, otherwise 3 + 3 + 3 + 1.
    EXPECT_EQ(text.Layout(frameInBox(text, {0, 0, 3 * Em, Em}, format)).lines.size(), 1u);
    format.wrap = true;
    EXPECT_EQ(text.Layout(frameInBox(text, {0, 0, 3 * Em, Em}, format)).lines.size(), 4u);
}

TEST(TextBox, SizesShrinkUntilTheTextFitsAndComeBackWithTheRoom)
{
    CVectText text = make(u"あいうえおか"_s); // two lines of three
    const TextFrame small{{0, 0, 3 * Em, Em}};
    const int delta = sizeDeltaToFit(text, small, 0);
    EXPECT_LT(delta, 0);
    EXPECT_LE(text.MeasureWithSizeDelta(small, delta)->height(), Em);
    EXPECT_GT(text.MeasureWithSizeDelta(small, delta + 1)->height(), Em) << "no smaller than needed";
    EXPECT_TRUE(text.ChangeAllSizes(delta));
    // The sizes are now changed, and the same room asks for neither less nor more.
    EXPECT_EQ(sizeDeltaToFit(text, small, -delta), 0);
    EXPECT_EQ(sizeDeltaToFit(text, {{0, 0, 900, 900}}, -delta), -delta) << "never above the size it had";
    // Nothing fits here, so the lower bound comes back: MinSize less the present size, 12 + delta.
    EXPECT_EQ(sizeDeltaToFit(text, {{0, 0, 1, 1}}, 0), CGlyphText::MinSize - 12 - delta);
}
