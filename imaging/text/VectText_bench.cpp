/*
 * Measures how long a keystroke in a long text takes until the box is painted again, for rows at
 * two zoom levels and for columns. Each pass changes the text, so Draw can reuse neither layout
 * nor runs.
 */
#include "imaging/text/VectText.h"

#include <QImage>
#include <QPainter>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

// One key typed into a box of 3,000 characters: insert, lay out, paint the whole box.
static void typeKey(benchmark::State &state, TextDirection direction, double pixelsPerUnit)
{
    CCharData style;
    style.m_face = u"ＭＳ Ｐゴシック"_s;
    style.m_size = 10;
    CVectText text;
    const QString sentence = u"「住まいのリフォーム」は、キッチンとバスのPanasonic製品が¥98,000（税別）です。"_s;
    // Whole sentences are added, so the count may end slightly above 3000.
    while (text.Count() < 3000)
        text.AppendString(sentence, style);
    const TextFrame frame{{0, 0, 1900, 2800}, direction};
    // At 0.378 pixels per 0.1 mm, about 96 dpi, the image has 718 by 1058 pixels.
    QImage screen(int(1900 * pixelsPerUnit), int(2800 * pixelsPerUnit), QImage::Format_RGB32);
    screen.fill(Qt::white);
    style.m_code = U'あ';
    for (auto _ : state) {
        text.InsertChar(1500, style);
        // Takes one character away for the one inserted, so the length stays the same however many
        // passes are run.
        text.DeleteChar(0);
        QPainter painter(&screen);
        painter.scale(pixelsPerUnit, pixelsPerUnit);
        text.Draw(painter, frame);
    }
}
BENCHMARK_CAPTURE(typeKey, horizontal_100, TextDirection::Horizontal, 0.378)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(typeKey, horizontal_200, TextDirection::Horizontal, 0.756)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(typeKey, vertical_100, TextDirection::VerticalRightToLeft, 0.378)->Unit(benchmark::kMillisecond);
