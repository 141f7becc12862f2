/*
 * Paints a text layer into tiles for its page. The blocks become one laid-out text, whose bounds
 * in tenths of a millimetre are mapped to page pixels, and an image of just that area is painted
 * and cut into tiles. Hatched blocks stay transparent in the first pass and are painted in a
 * second one laid over it; both passes lay out the same text, so the letters meet exactly.
 */
#include "imaging/engine/TextPaint.h"

#include "imaging/text/VectText.h"

#include <QPainter>

namespace engine {

// The text with only some of its blocks in sight; the others keep their room.
static CVectText textOf(const TextLayer &layer, bool hatched)
{
    CVectText text;
    for (const TextBlock &block : layer.blocks) {
        CCharData style;
        style.m_face = block.font;
        style.m_size = std::max(1, int(std::lround(block.size)));
        // Hatched blocks are black here because only their alpha counts: the colour is replaced in
        // paintText.
        style.m_color = block.hatched == hatched ? (hatched ? QColor(Qt::black) : block.color) : QColor(0, 0, 0, 0);
        // A letter spacing of 20 gives the factor 1.2.
        style.m_spacing = 1 + layer.letterSpacing / 100;
        text.AppendString(block.text, style);
    }
    for (int line = 0; line < int(text.Lines().size()); ++line)
        text.SetLineFormat(line, LineAlign::Left, layer.lineSpacing);
    return text;
}

PaintedText paintText(const TextLayer &layer, double pxPerMeter, PixelType type)
{
    const CVectText text = textOf(layer, false);
    TextFrame frame;
    frame.direction = layer.direction == Qt::Vertical ? TextDirection::VerticalRightToLeft : TextDirection::Horizontal;
    frame.kinsoku = false;
    const QSize size = text.GetTextBounds(frame.direction);
    if (size.isEmpty())
        return {Tiles(QSize(1, 1), type), QPoint(int(layer.matrix[4]), int(layer.matrix[5]))};
    frame.rect = Rect(0, 0, size.width() + 1, size.height() + 1);

    // A page without a resolution counts as 150 dpi, about 5906 pixels per metre or 0.59 pixels
    // for 0.1 mm.
    const double scale = (pxPerMeter > 0 ? pxPerMeter : 150 / 0.0254) / 10000; // pixels for 0.1 mm
    const auto &m = layer.matrix;
    // Qt applies the left factor first, so the shift in m[4] and m[5] is in page pixels and is not
    // scaled.
    const QTransform toPage = QTransform::fromScale(scale, scale) * QTransform(m[0], m[1], m[2], m[3], m[4], m[5]);
    constexpr int margin = 4; // marks may reach beyond their lines
    const QRect area = toPage.mapRect(QRectF(0, 0, size.width() + 1, size.height() + 1))
                           .toAlignedRect()
                           .adjusted(-margin, -margin, margin, margin);
    // At 4 bytes a pixel this limit is 1 GiB for each pass.
    if (qint64(area.width()) * area.height() > (qint64(1) << 28))
        return {Tiles(QSize(1, 1), type), area.topLeft()};

    const auto draw = [&](const CVectText &part) {
        QImage image(area.size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(0);
        QPainter painter(&image);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing, layer.quality > 0);
        painter.setTransform(toPage * QTransform::fromTranslate(-area.left(), -area.top()));
        part.Draw(painter, frame);
        return image;
    };
    QImage image = draw(text);
    const auto hatched = std::ranges::find_if(layer.blocks, [](const TextBlock &block) { return block.hatched; });
    if (hatched != layer.blocks.end()) {
        QImage shape = draw(textOf(layer, true));
        QPainter ink(&shape);
        // SourceIn keeps the alpha of the letters and swaps their colour; SourceAtop then adds the
        // pattern's lines only where there are letters.
        ink.setCompositionMode(QPainter::CompositionMode_SourceIn);
        ink.fillRect(shape.rect(), hatched->hatchColor);
        ink.setCompositionMode(QPainter::CompositionMode_SourceAtop);
        // Hatch 0 to 5 picks HorPattern to DiagCrossPattern.
        ink.fillRect(shape.rect(),
                     QBrush(hatched->color, Qt::BrushStyle(Qt::HorPattern + std::clamp(hatched->hatch, 0, 5))));
        ink.end();
        QPainter(&image).drawImage(0, 0, shape);
    }
    return {Tiles::fromImage(image, type), area.topLeft()};
}

} // namespace engine
