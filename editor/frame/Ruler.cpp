/*
 * Paints a horizontal or vertical ruler for a view and reports guides that are pulled out of it. A
 * change of the viewport or a move of the pointer asks for a new paint, which reads origin and
 * scale from the view's transform each time. The mouse is passed on as signals: guideWanted on the
 * press, guideMoved while pulling, guideDropped on the release.
 */
#include "editor/frame/Ruler.h"

#include "common/Look.h"
#include "editor/document/DrawDoc.h"
#include "editor/view/DrawView.h"

#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr double leastMarkGap = 5;    // pixels
constexpr double leastNumberGap = 40; // pixels

// The smallest of 1, 2, 5, 10, 20, 50 ... millimetres that takes at least so many pixels.
int stepFor(double pixelsPerMm, double leastPixels)
{
    // At 3 pixels per millimetre, 2 is the first step to take 5 pixels and 20 the first to take
    // 40. pixelsPerMm has to be above zero, or no step is ever large enough.
    for (int decade = 1;; decade *= 10) {
        for (const int factor : {1, 2, 5})
            if (factor * decade * pixelsPerMm >= leastPixels)
                return factor * decade;
    }
}

} // namespace

Ruler::Ruler(Qt::Orientation orientation, CDrawView &view) : m_orientation(orientation), m_view(view)
{
    if (orientation == Qt::Horizontal)
        setFixedHeight(thickness);
    else
        setFixedWidth(thickness);
    setCursor(orientation == Qt::Horizontal ? Qt::SplitVCursor : Qt::SplitHCursor);
    connect(&view, &CDrawView::viewportChanged, this, qOverload<>(&QWidget::update));
    connect(&view, &CDrawView::pointerMoved, this, &Ruler::SetPointer);
}

void Ruler::SetPointer(QPointF doc)
{
    m_pointer = m_orientation == Qt::Horizontal ? doc.x() : doc.y();
    update();
}

void Ruler::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    const LookColours &look = lookColours();
    painter.fillRect(rect(), look.window);
    const CDrawDoc *page = m_view.GetDocument();
    if (!page)
        return;
    const bool across = m_orientation == Qt::Horizontal;
    const ViewTransform &transform = m_view.Transform();
    const double origin = across ? transform.origin.x() : transform.origin.y();
    const int extent = across ? page->GetExtent().width() : page->GetExtent().height();
    const int length = across ? width() : height();
    // Along the ruler first, so that both orientations share one drawing.
    if (!across) {
        painter.translate(0, height());
        painter.rotate(-90);
    }
    // The turned painter counts from the bottom up but the view from the top down, hence length -
    // along.
    const auto place = [&](double along) { return across ? along : length - along; };
    const double from = place(origin), to = place(origin + extent * transform.scale);
    painter.fillRect(QRectF(std::min(from, to), 0, std::abs(to - from), thickness), look.panel);

    const double pixelsPerMm = transform.scale * 10;
    const int step = stepFor(pixelsPerMm, leastMarkGap);
    const int numbers = stepFor(pixelsPerMm, leastNumberGap);
    QFont font = painter.font();
    font.setPixelSize(9);
    painter.setFont(font);
    // Starts at the last multiple of step at or before the visible edge, so that marks stay on
    // whole steps while scrolling. With origin -50, 3 pixels per millimetre and step 2, 50 / 3 / 2
    // is floored to 8, which gives 16 mm.
    const int first = int(std::floor(-origin / pixelsPerMm / step)) * step;
    const int last = int(std::ceil((length - origin) / pixelsPerMm));
    for (int mm = first; mm <= last; mm += step) {
        // The half puts the line in the middle of a pixel, so that it is not spread over two.
        const double at = std::floor(place(origin + mm * pixelsPerMm)) + 0.5;
        const bool numbered = mm % numbers == 0;
        painter.setPen(look.softText);
        painter.drawLine(QLineF(at, thickness, at, thickness - (numbered ? 9 : (mm / step) % 5 == 0 ? 6 : 3)));
        if (numbered)
            painter.drawText(QPointF(at + 3, 9), QString::number(mm));
    }
    painter.setPen(look.line);
    painter.drawLine(QLineF(0, thickness - 0.5, length, thickness - 0.5));
    // A pointer before the start of the page gets no mark.
    if (m_pointer >= 0) {
        painter.setPen(look.accent);
        const double at = std::floor(place(origin + m_pointer * transform.scale)) + 0.5;
        painter.drawLine(QLineF(at, 0, at, thickness));
    }
}

void Ruler::mousePressEvent(QMouseEvent *event)
{
    m_pulling = event->button() == Qt::LeftButton;
    if (m_pulling)
        emit guideWanted(m_orientation == Qt::Vertical, event->globalPosition().toPoint());
}

void Ruler::mouseMoveEvent(QMouseEvent *event)
{
    if (m_pulling)
        emit guideMoved(event->globalPosition().toPoint());
}

void Ruler::mouseReleaseEvent(QMouseEvent *event)
{
    // Clears the flag as it reads it, so that a pull is dropped once.
    if (std::exchange(m_pulling, false))
        emit guideDropped(event->globalPosition().toPoint());
}
