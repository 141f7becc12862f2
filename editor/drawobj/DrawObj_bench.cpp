/*
 * Measures how long painting and hit testing take on generated shapes. PaintObjects and PaintBare
 * use the same 1,000 shapes, paper and scale, so that their difference shows what Draw costs
 * beyond plain painter calls. Shapes and image are made before the timed loops; the painter is
 * made within them and counts in both.
 */
#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/StyledPen.h"

#include <QImage>

#include <benchmark/benchmark.h>

// A full page of 1,000 mixed shapes, painted by the objects and by bare QPainter calls, and hits among 10,000.

namespace {

constexpr std::array kinds{ObjectKind::Rectangle, ObjectKind::Ellipse, ObjectKind::Line,
                           ObjectKind::Star,      ObjectKind::Arrow,   ObjectKind::RoundRect};

// Lays the shapes out in a grid across 4200 units, the long side of A3 in 0.1 mm. For 1000 shapes
// that is 37 columns of 113 units, each shape 84 wide, which leaves gaps between neighbours. Kinds
// repeat every six shapes.
std::vector<std::unique_ptr<CDrawRect>> shapes(int count)
{
    std::vector<std::unique_ptr<CDrawRect>> made;
    const int columns = int(std::sqrt(count * 1.4));
    const int size = 4200 / columns;
    for (int i = 0; i < count; ++i) {
        const QPoint at(i % columns * size, i / columns * size);
        made.push_back(std::make_unique<CDrawRect>(Rect(at, {size * 3 / 4, size * 3 / 4}), nullptr,
                                                   kinds[size_t(i) % kinds.size()]));
        if (made.back()->CanFill())
            made.back()->SetFillColor(QColor::fromHsv(i % 360, 90, 240));
    }
    return made;
}

QImage paper()
{
    QImage image(1654, 1169, QImage::Format_ARGB32_Premultiplied); // A3 at 100 dpi
    image.fill(Qt::white);
    return image;
}

void prepare(QPainter &painter)
{
    painter.setRenderHint(QPainter::Antialiasing);
    // 254 units of 0.1 mm are one inch, which covers 100 pixels here.
    painter.scale(100 / 254.0, 100 / 254.0);
}

void PaintObjects(benchmark::State &state)
{
    const auto objects = shapes(1000);
    QImage image = paper();
    for (auto _ : state) {
        QPainter painter(&image);
        prepare(painter);
        DrawContext context(painter);
        for (const auto &object : objects)
            object->Draw(context);
    }
}
BENCHMARK(PaintObjects)->Unit(benchmark::kMillisecond);

void PaintBare(benchmark::State &state)
{
    const auto objects = shapes(1000);
    QImage image = paper();
    for (auto _ : state) {
        QPainter painter(&image);
        prepare(painter);
        for (const auto &object : objects) {
            const ObjectStyle &style = object->GetStyle();
            painter.setPen(CreateStyledPen(style));
            painter.setBrush(style.fillOn ? QBrush(fromColorRef(style.brush.color)) : QBrush());
            const QRectF box = object->GetPositionRef().toRectF();
            switch (object->GetKind()) {
            case ObjectKind::Rectangle:
                painter.drawRect(box);
                break;
            case ObjectKind::Ellipse:
                painter.drawEllipse(box);
                break;
            case ObjectKind::Line:
                painter.drawLine(box.topLeft(), box.bottomRight());
                break;
            case ObjectKind::RoundRect:
                painter.drawRoundedRect(box, 100, 100);
                break;
            default:
                // Stars and arrows take the object's cached outline, so building the path is paid
                // for in the first round only.
                painter.drawPath(object->GetOutline());
            }
        }
    }
}
BENCHMARK(PaintBare)->Unit(benchmark::kMillisecond);

void HitAmong10000(benchmark::State &state)
{
    const auto objects = shapes(10000);
    // Holds bare pointers into objects, which is declared first and therefore outlives the list.
    CDrawObjList list;
    for (const auto &object : objects)
        list.append(object.get());
    int i = 0;
    for (auto _ : state) {
        // 7919 shares no factor with 10000, so the steps 0, 7919, 5838 and so on reach each object
        // once before they repeat. Neighbouring queries thus lie far apart in the list.
        i = (i + 7919) % 10000;
        benchmark::DoNotOptimize(list.ObjectAt(objects[size_t(i)]->GetPositionRef().center()));
    }
}
BENCHMARK(HitAmong10000)->Unit(benchmark::kMicrosecond);

} // namespace
