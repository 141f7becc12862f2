#pragma once

#include "platform/Rect.h"

#include <QPointF>
#include <QTransform>

// Where the page lies in the window: the one mapping for painting, hits, rulers and scrolling.
// 254 board units are one inch at 100 %.
struct ViewTransform
{
    double scale = 1; // pixels along one board unit
    QPointF origin;   // the page's top left corner, in pixels of the window

    static double scaleFor(double zoomPercent, double dpi) { return zoomPercent / 100 * dpi / 254; }

    QPointF toClient(QPointF doc) const { return doc * scale + origin; }
    QRectF toClient(const Rect &doc) const
    {
        return QRectF(toClient(QPointF(doc.left, doc.top)), toClient(QPointF(doc.right, doc.bottom)));
    }
    QPointF toDocF(QPointF client) const { return (client - origin) / scale; }
    QPoint toDoc(QPointF client) const { return toDocF(client).toPoint(); }
    QRectF toDoc(const QRectF &client) const { return {toDocF(client.topLeft()), toDocF(client.bottomRight())}; }
    QTransform matrix() const { return {scale, 0, 0, scale, origin.x(), origin.y()}; }
};
