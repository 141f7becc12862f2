/*
 * Paints two widgets from pictures they are given. The setters store a picture or colour and ask
 * for a repaint; how it is shown is settled in paintEvent, from the size and state of that moment.
 * A button of CBmpStatic shows a colour as long as its picture is null.
 */
#include "common/PictureBox.h"

#include "common/ColorButton.h"
#include "common/Look.h"

#include <QPainter>

CDIBCtrl::CDIBCtrl(QWidget *parent) : QWidget(parent) {}

void CDIBCtrl::SetDIB(const QImage &picture)
{
    m_picture = picture;
    update();
}

void CDIBCtrl::SetGround(const QColor &ground)
{
    m_ground = ground;
    update();
}

void CDIBCtrl::paintEvent(QPaintEvent *)
{
    QPainter p(this);
    p.fillRect(rect(), m_ground.isValid() ? m_ground : lookColours().panel);
    if (m_picture.isNull())
        return;
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    // Small pictures are enlarged too. One of 400 x 200 in a widget of 160 x 120 becomes 160 x 80
    // and leaves 40 rows of ground below.
    p.drawImage(QRectF({}, QSizeF(m_picture.size()).scaled(size(), Qt::KeepAspectRatio)), m_picture);
}

CBmpStatic::CBmpStatic(QWidget *parent) : QAbstractButton(parent)
{
    setCheckable(true);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_Hover);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void CBmpStatic::SetBitmap(const QImage &picture)
{
    m_picture = picture;
    update();
}

void CBmpStatic::SetColor(const QColor &color)
{
    m_color = color;
    // A picture left here would hide the colour, since paintEvent looks at the picture first.
    m_picture = {};
    update();
}

void CBmpStatic::paintEvent(QPaintEvent *)
{
    QPainter p(this);
    const LookColours &look = lookColours();
    const QRect place = rect().adjusted(4, 4, -4, -4);
    if (!isEnabled())
        p.setOpacity(0.4);
    if (m_picture.isNull()) {
        PaintColorSwatch(&p, place, m_color, look.line);
    } else {
        p.setRenderHint(QPainter::SmoothPixmapTransform);
        p.drawImage(place, m_picture);
        p.setPen(look.line);
        // One less on both sides, as a thin pen draws a pixel beyond the rectangle.
        p.drawRect(place.adjusted(0, 0, -1, -1));
    }
    p.setRenderHint(QPainter::Antialiasing);
    p.setBrush(Qt::NoBrush);
    if (isChecked() || hasFocus() || underMouse()) {
        p.setPen(QPen(isChecked() ? look.accent : look.softText, isChecked() ? 2 : 1));
        p.drawRoundedRect(QRectF(rect()).adjusted(1, 1, -1, -1), 4, 4);
    }
}
