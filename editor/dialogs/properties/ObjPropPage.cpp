/*
 * Gives the pages a common base and shared ways to show an undecided flag and an empty choice.
 */
#include "editor/dialogs/properties/ObjPropPage.h"

#include "common/Look.h"

#include <QCheckBox>
#include <QPainter>

CObjPropPage::CObjPropPage(QWidget *parent) : QWidget(parent) {}

void ShowCheck(QCheckBox *box, const std::optional<bool> &on)
{
    // Only an undecided box has a third state; once on or off is known, clicks cannot lead back to
    // it.
    box->setTristate(!on);
    box->setCheckState(!on ? Qt::PartiallyChecked : *on ? Qt::Checked : Qt::Unchecked);
}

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
