/*
 * Measures how long a metafile takes to play against the same figures drawn by QPainter calls.
 * plan() writes the records and draw() repeats them figure by figure; both take their positions
 * from place() and their pen from the parity of i. A change to one needs the same change to the
 * other, or the two times no longer compare.
 */
#include "platform/Metafile.h"
#include "platform/metafile/EmfWriter.h"

#include <QPainter>

#include <benchmark/benchmark.h>

// A drawing of 100,000 records, as a plan is made of, played and drawn directly: playing may take three times as long.
namespace {

constexpr int groups = 16'666; // of six records

QPoint place(int i)
{
    // Staying below 9000 leaves room for the figures, at most 500 wide, within 10000 units: i =
    // 100 gives (3700, 1100).
    return {i * 37 % 9000, i * 101 % 9000};
}

QByteArray plan()
{
    EmfWriter emf;
    emf.record(Emr::SetMapMode, {8});
    emf.record(Emr::SetWindowExt, {10, 10});
    emf.record(Emr::SetViewportExt, {1, 1});
    for (quint32 pen = 1; pen <= 2; ++pen)
        emf.record(Emr::CreatePen, {pen, 0, 10 * pen, 0, 0x0000FF * pen});
    emf.record(Emr::SelectObject, {stockObjects + 5});
    for (int i = 0; i < groups; ++i) {
        const QPoint at = place(i);
        const quint32 x = quint32(at.x()), y = quint32(at.y());
        emf.record(Emr::SelectObject, {1u + i % 2});
        emf.record(Emr::MoveTo, {x, y});
        emf.record(Emr::LineTo, {x + 500, y + 300});
        emf.record(Emr::Polyline, {0, 0, 0, 0, 3, x, y, x + 100, y + 200, x + 300, y});
        emf.record(Emr::Rectangle, {x, y, x + 200, y + 100});
        emf.record(Emr::Polygon, {0, 0, 0, 0, 4, x, y, x + 100, y + 200, x + 300, y, x + 200, y + 300});
    }
    return emf.finish(QRectF(0, 0, 10000, 10000), 10, 2);
}

void draw(QPainter &painter)
{
    painter.setRenderHint(QPainter::Antialiasing);
    // Brings 10000 units to the 1000 pixels of the image, the size at which Played() paints the
    // metafile.
    painter.scale(0.1, 0.1);
    const QPen pens[] = {QPen(Qt::red, 10), QPen(Qt::darkRed, 20)};
    for (int i = 0; i < groups; ++i) {
        const QPointF at = place(i);
        painter.setPen(pens[i % 2]);
        painter.drawLine(at, at + QPointF(500, 300));
        painter.drawPolyline(QPolygonF{at, at + QPointF(100, 200), at + QPointF(300, 0)});
        painter.drawRect(QRectF(at, QSizeF(200, 100)));
        painter.drawPolygon(QPolygonF{at, at + QPointF(100, 200), at + QPointF(300, 0), at + QPointF(200, 300)});
    }
}

QImage page()
{
    QImage image(1000, 1000, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    return image;
}

void Played(benchmark::State &state)
{
    // Read before the loop, so that the time for parsing is not counted.
    const Metafile metafile = *Metafile::fromEmf(plan());
    QImage image = page();
    for (auto _ : state) {
        QPainter painter(&image);
        metafile.paint(painter, image.rect());
    }
}

void DrawnDirectly(benchmark::State &state)
{
    QImage image = page();
    for (auto _ : state) {
        QPainter painter(&image);
        draw(painter);
    }
}

} // namespace

BENCHMARK(DrawnDirectly)->Unit(benchmark::kMillisecond);
BENCHMARK(Played)->Unit(benchmark::kMillisecond);
