/*
 * Checks where lines and characters land when a text is laid out, and what reaches an image, a
 * metafile or a PDF when it is drawn. Small helpers build a text in one style and a frame measured
 * in ems, so the expected places follow from the em and the frame's corner at (100, 200). The
 * layout tests read lines and cells directly. The drawing tests count dark pixels, search the
 * bytes of the metafile or read the PDF back. The numbers hold only while full-width characters of
 * the faces used are exactly one em wide.
 */
#include "imaging/text/VectText.h"
#include "platform/Metafile.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfWriter>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// In units of 0.1 mm: 12 points are 4.233 mm, or 42.3 units, which the layout is expected to round
// to 42.
constexpr int Em = 42; // 12 points of a Japanese face

CVectText make(const QString &string, int size = 12, const QString &face = u"ＭＳ ゴシック"_s)
{
    CCharData style;
    style.m_face = face;
    style.m_size = size;
    CVectText text;
    text.AppendString(string, style);
    return text;
}

// The text of each line in order. A line break belongs to the line that it closes and is shown as
// a slash, so the expected strings can tell a forced break from a wrapped line.
QStringList linesOf(const CVectText &text, const TextFrame &frame)
{
    QStringList lines;
    for (const TextLayout::Line &line : text.Layout(frame).lines)
        lines << text.GetString({line.first, line.end}).replace(u'\n', u'/');
    return lines;
}

// A square with room for the given number of full-width characters both ways: frameOf(5) reaches
// from (100, 200) to (310, 410).
TextFrame frameOf(int chars, TextDirection direction = TextDirection::Horizontal)
{
    return {{100, 200, 100 + chars * Em, 200 + chars * Em}, direction};
}

} // namespace

TEST(TextLayout, BreaksLinesAsJapaneseTypesettersDo)
{
    struct Case
    {
        const char16_t *text;
        QStringList lines; // of five characters
    };
    // Full-width characters take one em and half-width ones half of it. ¥98,000 has seven
    // half-width characters, 3.5 ems, and does not fit behind あいう in a line of 5. It moves down
    // whole, で brings that line to 4.5, and す must go to a third. The space after EFGHI ends at
    // 5.5 ems and still stays in its line.
    const Case cases[] = {
        {u"あいうえおかき", {u"あいうえお"_s, u"かき"_s}},
        {u"あいうえお。かき", {u"あいうえお。"_s, u"かき"_s}}, // hangs
        {u"あいうえお。\nかき", {u"あいうえお。/"_s, u"かき"_s}},
        {u"あいうえお。」かき", {u"あいうえ"_s, u"お。」かき"_s}}, // two marks do not hang
        {u"あいうえホッとする", {u"あいうえ"_s, u"ホッとする"_s}}, // no small letter begins a line
        {u"あいうキャッチ", {u"あいう"_s, u"キャッチ"_s}},         // nor two of them
        {u"あいうえ「かき」", {u"あいうえ"_s, u"「かき」"_s}},     // no opening bracket ends one
        {u"あいう（「かき", {u"あいう"_s, u"（「かき"_s}},
        {u"あいうABCDEかき", {u"あいう"_s, u"ABCDEかき"_s}}, // words stay whole
        {u"あいう¥98,000です", {u"あいう"_s, u"¥98,000で"_s, u"す"_s}},
        {u"ABCDEFGHIJKLMN", {u"ABCDEFGHIJ"_s, u"KLMN"_s}}, // unless longer than a line
        {u"ABCD EFGHI JKL", {u"ABCD EFGHI "_s, u"JKL"_s}}, // a space never begins a line
        {u"あ\n\nい\n", {u"あ/"_s, u"/"_s, u"い/"_s, u""_s}},
    };
    for (const Case &c : cases)
        EXPECT_EQ(linesOf(make(QString::fromUtf16(c.text)), frameOf(5)), c.lines);

    // Without the Japanese rules the full stop neither hangs nor pulls a character down with it:
    // it simply begins the second line.
    TextFrame plain = frameOf(5);
    plain.kinsoku = false;
    EXPECT_EQ(linesOf(make(u"あいうえお。かき"_s), plain), (QStringList{u"あいうえお"_s, u"。かき"_s}));
    // At 60 points a character is about 212 units wide and the frame only 84. Each line still
    // takes one character, so the layout moves on however narrow the frame is.
    EXPECT_EQ(linesOf(make(u"大きな"_s, 60), frameOf(2)), (QStringList{u"大"_s, u"き"_s, u"な"_s}));
}

TEST(TextLayout, AlignsLinesAndLetsMarksHangBeyondTheEdge)
{
    CVectText text = make(u"あいうえお。かき"_s);
    const TextFrame frame = frameOf(5);
    struct Case
    {
        LineAlign align;
        int first, second; // where the two lines begin
    };
    // The second line holds two characters, 84 of 210 units. The 126 left over put its start at
    // 163 when centred and at 226 when set to the right. The first line fills the frame without
    // its hanging mark, so it begins at 100 in all three cases.
    for (const Case &c : {Case{LineAlign::Left, 100, 100}, Case{LineAlign::Centre, 100, 100 + 3 * Em / 2},
                          Case{LineAlign::Right, 100, 100 + 3 * Em}}) {
        text.SetAllAlignment(c.align);
        // Taken anew after each change of alignment, because Layout may replace the object behind
        // an earlier reference.
        const TextLayout &layout = text.Layout(frame);
        EXPECT_EQ(layout.lines[0].start, c.first);
        EXPECT_EQ(layout.lines[1].start, c.second);
        EXPECT_EQ(layout.CellOf(5), Rect(100 + 5 * Em, 200, 100 + 6 * Em, 200 + Em)) << "the mark hangs";
        EXPECT_EQ(layout.maxOverhang, Em);
        // The bounds end at the frame's right edge, 310, although the mark reaches 352. That
        // excess is reported by maxOverhang alone.
        EXPECT_EQ(layout.bounds, Rect(100, 200, 100 + 5 * Em, 200 + 2 * Em));
    }
}

TEST(TextLayout, RowsOfATableHaveTheirCellsBelowEachOther)
{
    const CVectText text = make(u"品名\t数\t価格\n照明器具\t２\t千円\n計\t\t千円\n\n別\t紙"_s);
    // The places, in ems from the frame's left edge, of the characters that follow a tab. An empty
    // cell counts too, since the character after its first tab is the next tab.
    const auto cells = [&](int room) {
        const TextLayout layout = text.Layout(frameOf(room));
        QList<int> starts;
        for (int i = 1; i < text.Count(); ++i)
            if (text.Chars()[i - 1].m_code == '\t')
                starts += qRound((layout.chars[i].start - 100) / Em);
        return starts;
    };
    // The widest first cell has 4 characters, and 2 ems of distance put the second column at 6.
    // Its cells are 1 em wide, so the third begins at 6 + 1 + 2 = 9. The empty line ends the
    // table: the last row stands alone, with its second cell at 1 + 2 = 3.
    EXPECT_EQ(cells(30), (QList{6, 9, 6, 9, 6, 9, 3}));
    // Common columns would need 9 + 2 = 11 ems, one more than there is. Each row then goes by its
    // own cells: the first has its second cell at 2 + 2 = 4 and its third at 4 + 1 + 2 = 7.
    EXPECT_EQ(cells(10), (QList{4, 7, 6, 9, 3, 5, 3})) << "no row wraps for that";
}

TEST(TextLayout, SpacingCountsBetweenLinesAndCharacters)
{
    CVectText text = make(u"あい\nう"_s);
    text.SetCharAttributes({.spacing = 1.5, .lineSpacing = 2.0});
    // With a spacing of 1.5 a character takes 63 units along the line, so the second one reaches
    // from 163 to 226. Its height stays 42.
    EXPECT_EQ(text.Layout(frameOf(5)).CellOf(1), Rect(163, 200, 226, 242));
    // The distance is cut to whole units: 42 * 0.85 = 35.7 becomes 35, and the second line begins
    // at 277.
    EXPECT_EQ(text.Layout(frameOf(5)).lines[1].edge, 200 + Em + int(Em * 0.85));
    EXPECT_EQ(text.Layout(frameOf(5)).bounds.bottom, 200 + 2 * Em + int(Em * 0.85)) << "no distance after the last";
    // Columns are set further apart than rows. Two columns of 42 with a whole em between them are
    // 126 wide, and two characters of 63 make 126 in height.
    EXPECT_EQ(text.GetTextBounds(TextDirection::VerticalRightToLeft), QSize(3 * Em, 3 * Em));
}

TEST(TextLayout, ColumnsRunFromEitherSide)
{
    const CVectText text = make(u"あいうえおか"_s);
    // A copy, not a reference: the call for the other direction below replaces the layout that the
    // text keeps.
    const TextLayout right = text.Layout(frameOf(5, TextDirection::VerticalRightToLeft));
    EXPECT_EQ(right.CellOf(0), Rect(100 + 4 * Em, 200, 100 + 5 * Em, 200 + Em));
    EXPECT_EQ(right.CellOf(5), Rect(100 + 3 * Em, 200, 100 + 4 * Em, 200 + Em));
    const TextLayout left = text.Layout(frameOf(5, TextDirection::VerticalLeftToRight));
    EXPECT_EQ(left.CellOf(0), Rect(100, 200, 100 + Em, 200 + Em));
    EXPECT_EQ(left.CellOf(5), Rect(100 + Em, 200, 100 + 2 * Em, 200 + Em));
}

TEST(TextLayout, VerticalWritingUsesVerticalForms)
{
    // The ink of one character in a frame of one em, in tenths of it.
    const auto ink = [](const QString &character, bool uprightHalfWidth, const QString &face) {
        // Ten pixels to the unit make an image of 420 by 420 pixels, with its middle at 210.
        QImage image(Em * 10, Em * 10, QImage::Format_Grayscale8);
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.scale(10, 10);
        TextFrame frame{{0, 0, Em, Em}, TextDirection::VerticalRightToLeft};
        frame.uprightHalfWidth = uprightHalfWidth;
        make(character, 12, face).Draw(painter, frame);
        // Painting has to be finished before the pixels are read.
        painter.end();
        QRect found;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.constScanLine(y)[x] < 128)
                    found |= QRect(x, y, 1, 1);
        return found;
    };
    for (const QString &face : {u"ＭＳ ゴシック"_s, u"ＭＳ 明朝"_s, u"Noto Sans CJK JP"_s}) {
        const auto tall = [&](const QString &c, bool upright = false) {
            const QRect box = ink(c, upright, face);
            EXPECT_FALSE(box.isEmpty()) << c.toStdString();
            // The tolerance is 42 pixels, a tenth of an em to either side.
            EXPECT_NEAR(box.center().x(), Em * 5, Em) << c.toStdString() << " stands in the middle of its column";
            return box.height() > box.width();
        };
        EXPECT_TRUE(tall(u"ー"_s));
        EXPECT_TRUE(tall(u"…"_s));
        EXPECT_FALSE(tall(u"："_s)) << "two dots side by side";
        EXPECT_FALSE(tall(u"H"_s)) << "on its side";
        EXPECT_TRUE(tall(u"H"_s, true));
        EXPECT_FALSE(tall(u"→"_s)) << "arrows point where they did";
        const QRect stop = ink(u"。"_s, false, face);
        EXPECT_GT(stop.center().x(), Em * 5) << "at the top right of its square";
        EXPECT_LT(stop.center().y(), Em * 5);
    }
}

TEST(TextLayout, MetafilesHoldTheTextItselfAndLookTheSame)
{
    const CVectText text = make(u"間取り図 12.5㎡ Room plan"_s);
    const TextFrame frame = frameOf(14);
    const auto draw = [&](QPainter &painter) { text.Draw(painter, frame); };

    // The sheet is 100 mm wide, which is 1000 units. Played into 1000 pixels it therefore has the
    // scale of the directly drawn image, one pixel to the unit.
    MetafileRecorder recorder(QSizeF(100, 100));
    {
        QPainter painter(&recorder);
        painter.scale(10, 10);
        draw(painter);
    }
    const Metafile metafile = recorder.finish();
    const QString string = u"Room"_s;
    // EMF text is stored as UTF-16, so the four letters are 8 bytes. Outlines alone would not
    // contain them.
    EXPECT_TRUE(metafile.emf().contains(QByteArray(reinterpret_cast<const char *>(string.utf16()), 8)));

    QImage direct(1000, 1000, QImage::Format_Grayscale8), played = direct;
    direct.fill(Qt::white);
    played.fill(Qt::white);
    {
        QPainter painter(&direct);
        draw(painter);
        QPainter other(&played);
        metafile.paint(other, played.rect());
    }
    int inked = 0, different = 0;
    for (int y = 0; y < 1000; ++y) {
        for (int x = 0; x < 1000; ++x) {
            inked += direct.constScanLine(y)[x] < 128;
            // Only strong differences count, since the smoothing of edges may differ a little. The
            // subtraction is done in int and cannot wrap around.
            different += std::abs(direct.constScanLine(y)[x] - played.constScanLine(y)[x]) > 128;
        }
    }
    // Two blank images would also be alike, so there must be ink at all.
    EXPECT_GT(inked, 1000);
    EXPECT_LT(different, inked / 10);
}

TEST(TextLayout, MeasuresWithOtherSizes)
{
    const CVectText text = make(u"あいうえおか"_s, 12);
    const TextFrame frame = frameOf(5);
    EXPECT_EQ(text.MeasureWithSizeDelta(frame, 0)->height(), 2 * Em);
    // Ten points are 35 units, and 6 * 35 = 210 is exactly the width of the frame.
    EXPECT_EQ(text.MeasureWithSizeDelta(frame, -2)->height(), 35) << "six of ten points fit into one line";
    // Four points are below MinSize, so there is no measure at all.
    EXPECT_EQ(text.MeasureWithSizeDelta(frame, -8), std::nullopt);
}

TEST(TextLayout, ReadersOfAPdfFindTheText)
{
    // Many faces draw simple characters such as 一 and 高 with the glyph of another one.
    const QString text = u"「住まい」のリフォームは、ホームページで。一戸建て・玄関・金具の高さIH-300は¥98,000"_s;
    for (const QString &face : {u"ＭＳ 明朝"_s, u"Noto Sans CJK JP"_s}) {
        for (const auto direction : {TextDirection::Horizontal, TextDirection::VerticalRightToLeft}) {
            QBuffer file;
            file.open(QIODevice::ReadWrite);
            {
                QPdfWriter writer(&file);
                // 254 dots per inch are 10 per mm, which makes the painter's unit the 0.1 mm that
                // Draw expects.
                writer.setResolution(254);
                QPainter painter(&writer);
                make(text, 12, face).Draw(painter, {{100, 100, 1800, 2400}, direction});
            }
            file.seek(0);
            QPdfDocument document;
            document.load(&file);
            ASSERT_EQ(document.pageCount(), 1);
            // The breaks between lines come from the layout and are not part of the text, so they
            // are taken out before comparing.
            const QString found = document.getAllText(0).text().remove(u'\r').remove(u'\n');
            EXPECT_EQ(found.toStdString(), text.toStdString()) << face.toStdString() << int(direction);
        }
    }
}

TEST(TextLayout, BoldTextIsBoldInEverySize)
{
    const auto ink = [](int size, bool bold, bool asOutlines) { // share of the paper that is black
        CCharData style;
        style.m_face = u"ＭＳ ゴシック"_s;
        style.m_size = size;
        style.m_bold = bold;
        CVectText text;
        text.AppendString(u"明"_s, style);
        // The image is one em square: 49 pixels for 14 points and 141 for 40. The two sizes lie on
        // either side of the 60 pixels from which drawRuns fills bold glyphs as outlines.
        const int em = qRound(size * 3.514);
        QImage image(em, em, QImage::Format_Grayscale8);
        image.fill(Qt::white);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::ReadWrite);
        const TextFrame frame{{0, 0, em * 2, em * 2}, TextDirection::Horizontal};
        if (asOutlines) {
            QPdfWriter writer(&buffer);
            writer.setPageSize(QPageSize(QSizeF(em, em), QPageSize::Point));
            writer.setPageMargins({});
            // One unit is one point, and the page is rendered with one pixel to the point, so both
            // ways give the character the same size.
            writer.setResolution(72);
            QPainter painter(&writer);
            text.Draw(painter, frame);
            // Ended by hand, because the buffer is read while painter and writer still exist, and
            // the PDF is complete only then.
            painter.end();
            buffer.seek(0);
            QPdfDocument document;
            document.load(&buffer);
            QImage page = document.render(0, {em, em});
            QPainter(&image).drawImage(0, 0, page);
        } else {
            QPainter painter(&image);
            text.Draw(painter, frame);
        }
        // Grey pixels count in part, so smoothed edges add to the weight of the strokes as well.
        double black = 0;
        for (int y = 0; y < em; ++y)
            for (int x = 0; x < em; ++x)
                black += 255 - image.constScanLine(y)[x];
        return black / 255 / em / em;
    };
    for (const int size : {14, 40})
        for (const bool outlines : {false, true})
            EXPECT_GT(ink(size, true, outlines), ink(size, false, outlines) * 1.1) << size << outlines;
}
