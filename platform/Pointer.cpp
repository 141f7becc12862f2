#include "platform/Pointer.h"

#include <QGuiApplication>

QCursor MakePointer(const QPixmap &picture, QPointF tip)
{
    // X11 counts the pixels of the picture, which a sharp screen has more of.
    if (QGuiApplication::platformName() == QLatin1String("xcb"))
        tip *= picture.devicePixelRatio();
    return QCursor(picture, int(tip.x()), int(tip.y()));
}
