#include "editor/dialogs/properties/ObjPropPage.h"

#include "common/Look.h"

#include <QPainter>

CObjPropPage::CObjPropPage(QWidget *parent) : QWidget(parent) {}

QImage MakeNonePicture(const QSize &size)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(lookColours().mark, size.width() / 40.0));
    painter.drawLine(QPointF(0, size.height()), QPointF(size.width(), 0));
    return image;
}
