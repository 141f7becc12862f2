/*
 * Measures one keystroke in a full text box, from the event to the painted image, once for each of
 * the fit modes 0 to 2.
 */
#include "editor/drawobj/DrawContext.h"
#include "editor/text/DrawEdit.h"

#include <QKeyEvent>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

// A key typed in the middle of a text box of 3,000 characters: event, line breaking, fitting the box, painting it.
static void typeIntoTextBox(benchmark::State &state)
{
    CDrawEdit box;
    box.SetPosition({0, 0, 1900, 2800});
    QString text;
    while (text.size() < 3000)
        text += u"「住まいのリフォーム」は、キッチンとバスのPanasonic製品が¥98,000（税別）です。"_s;
    box.SetText(text.first(3000));
    box.SetFitMode(TextFit(state.range(0)));
    box.SetEditMode(true);
    QKeyEvent up(QEvent::KeyPress, Qt::Key_Up, {});
    // Moves the caret up, so that lines behind it are affected by the typing too.
    for (int line = 0; line < 30; ++line)
        box.OnEditEvent(up, nullptr);
    QKeyEvent key(QEvent::KeyPress, Qt::Key_A, {}, u"a"_s), back(QEvent::KeyPress, Qt::Key_Backspace, {});
    QImage screen(1000, 1400, QImage::Format_RGB32);
    bool typed = false;
    for (auto _ : state) {
        // Types and deletes in turn, starting with the letter, so the text stays within one
        // character of its length however many rounds are run.
        box.OnEditEvent(std::exchange(typed, !typed) ? back : key, nullptr);
        QPainter painter(&screen);
        painter.fillRect(screen.rect(), Qt::white);
        // Brings the box of 1900 by 2800 to about 718 by 1058 pixels, which fits the image.
        painter.scale(0.378, 0.378);
        DrawContext context(painter);
        box.Draw(context);
    }
}
BENCHMARK(typeIntoTextBox)->ArgName("fit")->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);
