/*
 * Tests art text on two levels. The ArtTextPaths cases build and bend bare outlines without a
 * document, and compare their bounding boxes in 0.1 mm with y growing downwards. The ArtText cases
 * put a text on a page and follow its rectangle, colours and figures through edits, turning and
 * breaking apart. Expected sizes are mostly taken from the text itself before the change, so they
 * depend little on the font that is found.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/text/DrawGlyph.h"
#include "editor/text/DrawGlyphPaths.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// 20 points are 20 / 72 inch, or about 70.6 units of 0.1 mm. The spacing is a percentage of each
// advance.
ShortTextStyle plain(int charSpacing = 100)
{
    ShortTextStyle style;
    style.pointSize = 20;
    style.charSpacing = charSpacing;
    return style;
}

class ArtText : public testing::Test
{
protected:
    ArtText()
    {
        // Only the corner at 500, 500 matters. The object has no characters yet, so SetText starts
        // without a stretch and replaces the 1000 by 10 size with the natural one.
        auto made = std::make_unique<CDrawGlyph>(Rect(500, 500, 1500, 510), &page);
        made->InitDefaults(CProfileInfo());
        made->SetText(u"住まい 提案"_s);
        // The page owns the object from here on; the fixture keeps a plain pointer to it.
        text = static_cast<CDrawGlyph *>(page.Add(std::move(made)));
    }

    CDrawDoc page;
    CDrawGlyph *text;
};

} // namespace

TEST(ArtTextPaths, BlanksAndSpacingMakeGaps)
{
    // Looks at the last character that has an outline. Comparing the same letter in two rows
    // cancels the blank margin at its left side, so the difference is pure advance.
    const auto left = [](const QString &text, int spacing) {
        return BuildCharacterPaths(text, plain(spacing)).back().boundingRect().left();
    };
    // One narrow and one full-width blank: both move the following letters but add no path.
    ASSERT_EQ(BuildCharacterPaths(u"あ い　う"_s, plain()).size(), 3u);
    const double cell = left(u"ああ"_s, 100) - left(u"あ"_s, 100);
    EXPECT_NEAR(cell, 70, 1) << "20 points";
    EXPECT_NEAR(left(u"ああ"_s, 120) - left(u"あ"_s, 100), cell * 1.2, 0.1);
    EXPECT_NEAR(left(u"あ　あ"_s, 100) - left(u"あ"_s, 100), cell * 2, 0.1);
}

TEST(ArtTextPaths, StylesBendTheRow)
{
    // Eight letters make the arch a full half circle: the first turns by 90 degrees and lies on
    // its side. Index 4 is one of the two letters next to the middle, as an even row has none
    // exactly there.
    const std::vector<QPainterPath> row = BuildCharacterPaths(u"HHHHHHHH"_s, plain());
    const auto bent = [&row](int shape) {
        std::vector<QPainterPath> letters = row;
        LayoutCharacterPaths(letters, shape);
        QList<QRectF> boxes;
        for (const QPainterPath &letter : letters)
            boxes += letter.boundingRect();
        return boxes;
    };
    const QRectF letter = row.front().boundingRect();
    const double high = letter.height();
    EXPECT_GT(bent(1).first().center().y(), bent(1)[4].center().y() + high) << "an arch falls to its ends";
    EXPECT_NEAR(bent(1).first().width(), high, 1) << "where the letters lie";
    EXPECT_LT(bent(2).first().center().y(), bent(2)[4].center().y() - high);
    EXPECT_NEAR(bent(4).first().height(), 2 * high, 0.1);
    EXPECT_NEAR(bent(4).last().height(), high, 0.1);
    EXPECT_NEAR(bent(5).last().height(), 2 * high, 0.1);
    EXPECT_LT(bent(8).last().bottom(), bent(8).first().bottom() - high);
    EXPECT_GT(bent(9).last().bottom(), bent(9).first().bottom() + high);
    // In style 12 the first letter keeps its height and moves up by half of it. Index 4 grows to
    // 13/7 and moves up by 1/14. Both tops end one letter height above the middle of the row.
    for (const int levelAtTop : {12, 13})
        EXPECT_NEAR(bent(levelAtTop).first().top(), bent(levelAtTop)[4].top(), high / 4) << levelAtTop;
    for (const int levelAtBottom : {14, 15})
        EXPECT_NEAR(bent(levelAtBottom).first().bottom(), bent(levelAtBottom)[4].bottom(), high / 4) << levelAtBottom;

    // A single letter stays as it is except in 8 and 9, which shear it and add half its width to
    // its height.
    for (int shape = 0; shape <= LastLayoutShape; ++shape) {
        std::vector<QPainterPath> single{row.front()};
        LayoutCharacterPaths(single, shape);
        const QRectF box = single.front().boundingRect();
        EXPECT_TRUE(box.width() > 0 && box.height() >= high - 0.1 && box.height() < 2 * high) << shape;
    }
}

TEST_F(ArtText, KeepsItsStretchUntilFontOrSizeChange)
{
    const Rect natural = text->GetPositionRef();
    EXPECT_EQ(natural.topLeft(), QPoint(500, 500));
    // Different factors for the two directions show that each stretch is kept by itself.
    text->SetPosition({500, 500, 500 + 2 * natural.width(), 500 + 3 * natural.height()});
    const Rect stretched = text->GetPositionRef();

    PROPINFO look;
    look.textColor = QColor(Qt::red);
    // Just a colour: the glyph data compare equal, so the rectangle is not fitted anew.
    text->SetPropData(look);
    EXPECT_EQ(text->GetPositionRef(), stretched);
    EXPECT_EQ(text->GetFillColor(), QColor(Qt::red));

    text->SetText(u"住まい 提案 提案"_s);
    EXPECT_GT(text->GetPositionRef().width(), stretched.width() * 1.2) << "longer, as wide as before by letter";
    EXPECT_NEAR(text->GetPositionRef().height(), stretched.height(), 3);

    // Back to the first text, so that the natural size measured at the start can serve as the
    // measure again.
    text->SetText(u"住まい 提案"_s);
    PROPINFO larger;
    // Another size drops the stretch. If it were kept, the box would be 4 times as wide and 6
    // times as high as the natural one, not twice.
    larger.pointSize = 40;
    text->ApplyTextFormat(larger, nullptr);
    EXPECT_NEAR(text->GetPositionRef().width(), natural.width() * 2, 4);
    EXPECT_NEAR(text->GetPositionRef().height(), natural.height() * 2, 4);
}

TEST_F(ArtText, ALineOfItsOwnColorStaysWhenTheLettersAreColored)
{
    PROPINFO red, blue;
    red.textColor = QColor(Qt::red);
    blue.textColor = QColor(Qt::blue);
    text->SetLineColor(text->GetTextColor());
    text->ApplyTextFormat(red, nullptr);
    EXPECT_EQ(text->GetLineColor(), QColor(Qt::red)) << "a thick black line would hide small letters";
    // White differs from the text's red, so the line no longer follows the letters.
    text->SetLineColor(Qt::white);
    text->ApplyTextFormat(blue, nullptr);
    EXPECT_EQ(text->GetLineColor(), QColor(Qt::white));
}

TEST_F(ArtText, TurnedTextGrowsFromItsBeginning)
{
    text->SetAngle(90);
    // The corner is compared where it appears on the page. The turn is tied to the rectangle, so a
    // longer text could shift its beginning even if the unturned corner stayed put.
    const QPointF begin = text->GetTransform().map(QPointF(text->GetPositionRef().topLeft()));
    text->SetText(u"住まい 提案 提案"_s);
    const QPointF after = text->GetTransform().map(QPointF(text->GetPositionRef().topLeft()));
    EXPECT_NEAR(after.x(), begin.x(), 1);
    EXPECT_NEAR(after.y(), begin.y(), 1);
}

TEST_F(ArtText, BreaksApartIntoAGroupOfFiguresInItsPlace)
{
    text->SetAngle(30);
    text->SetFillColor(Qt::blue);
    // Measured first, because the text is replaced by the conversion.
    const QRectF before = text->GetOutlineBounds();
    const CDrawObj *group = text->ConvertToShapes(nullptr);
    ASSERT_TRUE(group && group->IsImageGroup());
    EXPECT_FALSE(group->IsFillOn());
    QRectF after;
    int figures = 0;
    for (const CDrawObj *object : page.GetObjects()) {
        if (object == group)
            continue;
        ++figures;
        EXPECT_EQ(object->GetGroupId(), group->GetId());
        EXPECT_EQ(object->GetFillColor(), QColor(Qt::blue));
        after |= object->GetOutlineBounds();
    }
    // Five letters; the blank has no outline and so gives no figure.
    EXPECT_EQ(figures, 5);
    EXPECT_NEAR(after.left(), before.left(), 2);
    EXPECT_NEAR(after.bottom(), before.bottom(), 2);

    // It has a page but no text, so the null comes from the lack of characters.
    CDrawGlyph blank(Rect(0, 0, 100, 100), &page);
    EXPECT_EQ(blank.ConvertToShapes(nullptr), nullptr);
}

TEST_F(ArtText, WhatStandsBehindItsLettersStaysWhenItIsBrokenApart)
{
    // Counts pure red only; edge pixels blended with another colour drop out. The shift by 450
    // brings the text at 500 into the image with a margin of 50 for effects that reach left or up.
    const auto redPixels = [this] {
        QImage image(600, 300, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.translate(-450, -450);
        DrawContext context(painter);
        for (const CDrawObj *object : page.GetObjects())
            object->Draw(context);
        int count = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                count += image.pixel(x, y) == qRgb(255, 0, 0);
        return count;
    };
    const CDrawGlyph::GlyphData plain = text->GetGlyphData();
    const Rect area = text->GetBoundRect();
    ASSERT_EQ(redPixels(), 0);
    // Red is in the lowest byte here, unlike in qRgb.
    constexpr quint32 red = 0x0000FF;
    for (const GlyphStyle &style :
         {GlyphStyle{.effect = GlyphStyle::Shadow, .offsetX = 9, .offsetY = -9, .color = red},
          GlyphStyle{.effect = GlyphStyle::Solid, .offsetX = -9, .offsetY = 9, .color = red},
          GlyphStyle{.border = 5, .color = red}, GlyphStyle{.border = 3, .hollow = 1, .color = red},
          GlyphStyle{.effect = GlyphStyle::Solid, .offsetX = 9, .offsetY = 9, .hollow = 1, .color = red}}) {
        CDrawGlyph::GlyphData data = plain;
        data.style = style;
        auto *copy = static_cast<CDrawGlyph *>(page.Add(text->Snapshot()));
        copy->SetId(page.NewObjectId());
        // From the second round on the original is hidden, and the copy must be seen whatever it
        // took over from it. The original is then hidden so that its letters cover none of the
        // red.
        copy->SetShown(true);
        text->SetShown(false);
        copy->SetGlyphData(data);
        EXPECT_GT(copy->GetBoundRect().width(), area.width());
        // Within the loop this name means the pixel count, no longer the colour.
        const int red = redPixels();
        EXPECT_GT(red, 500);
        CDrawObj *group = copy->ConvertToShapes(nullptr);
        ASSERT_TRUE(group);
        EXPECT_NEAR(redPixels(), red, red / 10) << style.effect << style.border;
        // Cleared away so that the next round counts only its own copy.
        group->Delete();
    }
}
