// A photograph of 50 megapixels under the hand: each frame has 16 ms.
#include "retouch/canvas/FOTENZAView.h"

#include <QApplication>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// The order of the members matters: image, page and layer are made in the engine above them, and
// the view, declared last, is destroyed before the engine that it refers to.
struct Shown
{
    Engine engine;
    ImageId image = *engine.images.CreateImage();
    PageId page = *engine.images.CreatePage(image, {u"p"_s, {8660, 5774}}, 1);
    LayerId layer = *engine.images.CreateLayer(page, 1, {});
    std::unique_ptr<CFOTENZAView> view;

    Shown()
    {
        QImage photo(8660, 5774, QImage::Format_RGBA8888);
        for (int y = 0; y < photo.height(); ++y) {
            uchar *p = photo.scanLine(y);
            for (int x = 0; x < photo.width(); ++x, p += 4)
                p[0] = uchar(x ^ y), p[1] = uchar(x * y >> 8), p[2] = uchar(x + 3 * y), p[3] = 255;
        }
        (void)engine.images.OverwriteLayerBitmap(layer, {}, photo);
        view = std::make_unique<CFOTENZAView>(engine, image);
        view->resize(1920, 1080);
        view->show();
        // Lets the events of showing and resizing run here, so that they stay out of the first
        // measured frame.
        QApplication::processEvents();
    }
};

void Pan(benchmark::State &state)
{
    Shown shown;
    shown.view->SetZoom(Zoom(state.range(0)) * 10000);
    shown.view->viewport()->repaint();
    int step = 0;
    for (auto _ : state) {
        ++step;
        // Turns round every 50 steps: steps 1 to 49 scroll by (23, 11), 50 to 99 by (-23, -11).
        shown.view->ScrollBy(step / 50 % 2 ? QPoint(-23, -11) : QPoint(23, 11));
        // repaint() paints at once, within the measured iteration; update() would only ask for a
        // frame later.
        shown.view->viewport()->repaint();
    }
}
BENCHMARK(Pan)
    ->Arg(25)
    ->Arg(50)
    ->Arg(67)
    ->Arg(100)
    ->Arg(400)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

void ZoomWheel(benchmark::State &state)
{
    Shown shown;
    double zoom = 0.12;
    bool in = true;
    for (auto _ : state) {
        // From 0.12 it takes 37 steps of 1.1 to pass 4, at about 4.08, where the direction turns.
        zoom *= in ? 1.1 : 1 / 1.1;
        if (zoom > 4 || zoom < 0.12)
            in = !in;
        shown.view->SetZoomAt(Zoom(zoom * FullSize), {700, 400});
        shown.view->viewport()->repaint();
    }
}
BENCHMARK(ZoomWheel)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Iterations(200);

} // namespace

} // namespace retouch
