#pragma once

#include "platform/Rect.h"

#include <QWidget>

class CDrawView;

// A scale in millimetres along one side of the view. Zero is the page's corner; dragging out of it makes a guide line.
class Ruler : public QWidget
{
    Q_OBJECT
public:
    static constexpr int thickness = 18;

    Ruler(Qt::Orientation orientation, CDrawView &view);

signals:
    void guideWanted(bool vertical, QPoint global); // pulled out of the ruler, the button still down
    void guideMoved(QPoint global);
    void guideDropped(QPoint global);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void SetPointer(QPointF doc);

    Qt::Orientation m_orientation;
    CDrawView &m_view;
    double m_pointer = -1; // board units
    bool m_pulling = false;
};
