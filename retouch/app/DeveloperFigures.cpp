/*
 * Computes outlines for drawing tests, mostly with corners at fractions of a pixel, so that a
 * figure visibly differs once OnPixels has rounded it. Line, Polyline, Rectangle and Ellipse
 * change their shape with the step, Fan moves as a whole, and Brush and Region ignore the step.
 */
#include "retouch/app/DeveloperFigures.h"

namespace retouch::figures {

QPainterPath Line(int step)
{
    QPainterPath path({100, 100});
    path.lineTo(100.4 + 20 * step, 150.4);
    return path;
}

QPainterPath Polyline(int step)
{
    QPainterPath path = Line(step);
    path.lineTo(100.4, 150.4 + 20 * step);
    return path;
}

QPainterPath Rectangle(int step)
{
    QPainterPath path;
    path.addRect(100.4, 100.4, 10 * step, 10 * step);
    return path;
}

QPainterPath Ellipse(int step)
{
    QPainterPath path;
    path.addEllipse(100.4, 100.4, 10 * step, 10 * step);
    return path;
}

QPainterPath Fan(int step)
{
    QPainterPath path;
    for (int i = 0; i < 50; ++i) {
        path.moveTo(400, 400);
        path.lineTo(400 + 4 * i, 300);
    }
    // The shape stays the same and moves up to the right: step 3 shifts it by (6, -6).
    return path.translated(2 * step, -2 * step);
}

QPainterPath Brush(int)
{
    QPainterPath path;
    path.addRect(120, 120, 60, 20);
    for (const QRectF &end : {QRectF(100, 100, 60, 60), QRectF(140, 110, 60, 40)}) {
        QPainterPath part;
        part.addRoundedRect(end, 16, 16);
        path |= part;
    }
    return path;
}

QPainterPath Region(int)
{
    QPainterPath path;
    path.addRegion(QRegion(100, 100, 200, 120, QRegion::Ellipse));
    return path.simplified();
}

QPainterPath OnPixels(QPainterPath figure)
{
    // Rounds control points of curves, too. Line(1) ends at (120.4, 150.4) and comes out at (120,
    // 150).
    for (int i = 0; i < figure.elementCount(); ++i)
        figure.setElementPositionAt(i, std::round(figure.elementAt(i).x), std::round(figure.elementAt(i).y));
    return figure;
}

} // namespace retouch::figures
