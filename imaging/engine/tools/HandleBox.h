#pragma once

#include <QPainterPath>
#include <QPolygonF>

namespace engine {

// A box with handles around what is being changed.
struct HandleBox
{
    QPolygonF corners; // top left, top right, bottom right, bottom left
    QList<QPointF> handles() const
    {
        QList<QPointF> all;
        for (int i = 0; i < 4 && corners.size() == 4; ++i)
            all << corners[i] << (corners[i] + corners[(i + 1) % 4]) / 2;
        return all;
    }
    // The handle at a place, 0 to 7; 8 inside; 9 outside.
    int hit(QPointF at, double reach) const
    {
        const QList<QPointF> all = handles();
        for (int i = 0; i < all.size(); ++i)
            if (QLineF(all[i], at).length() <= reach)
                return i;
        return corners.containsPoint(at, Qt::WindingFill) ? 8 : 9;
    }
    QPainterPath path() const
    {
        QPainterPath path;
        path.addPolygon(corners);
        path.closeSubpath();
        return path;
    }
};

} // namespace engine
