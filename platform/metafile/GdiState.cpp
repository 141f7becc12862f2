#include "platform/metafile/GdiState.h"

#include <cmath>

namespace {

double ratio(double viewport, double window)
{
    return window != 0 ? viewport / window : 0;
}

// 0.01 mm of one logical unit in the modes with fixed units.
double unitOf(int mode)
{
    switch (mode) {
    case 2:
        return 10;
    case 3:
        return 1;
    case 4:
        return 25.4;
    case 5:
        return 2.54;
    default:
        return 2540.0 / 1440;
    }
}

} // namespace

QTransform GdiMapping::toPage(QSizeF pixel) const
{
    double x = 1, y = 1;
    if (mode >= 2 && mode <= 6) {
        x = unitOf(mode) / pixel.width();
        y = -unitOf(mode) / pixel.height();
    } else if (mode >= 7) {
        x = ratio(viewportExtent.x(), windowExtent.x());
        y = ratio(viewportExtent.y(), windowExtent.y());
        if (mode == 7) { // one unit is as long across as down: the smaller scale holds
            const double least = std::min(std::abs(x) * pixel.width(), std::abs(y) * pixel.height());
            x = std::copysign(least / pixel.width(), x);
            y = std::copysign(least / pixel.height(), y);
        }
    }
    return QTransform(x, 0, 0, y, viewportOrigin.x() - windowOrigin.x() * x, viewportOrigin.y() - windowOrigin.y() * y);
}
