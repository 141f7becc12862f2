#pragma once

#include "platform/Metafile.h"

#include <QAbstractScrollArea>

#include <memory>
#include <vector>

namespace album {

// The scales at which a picture can be seen: fixed steps, and the one at which all of it fits. Each stands once, the
// smallest first.
class ZoomLadder
{
public:
    void SetRects(QSizeF client, QSizeF content); // keeps the scale

    double GetScale() const { return m_scale; }
    double GetFitScale() const { return m_fit; }
    int GetCount() const { return int(m_scales.size()); }
    int GetIndex() const { return std::max(0, Find(m_scale)); } // 0 when the scale is none of these
    int FindFitIndex() const { return Find(m_fit); }
    double GetScaleAt(int index) const; // 0 outside

    // Each tells whether the scale changed.
    bool ZoomIn();
    bool ZoomOut();
    bool SetScale(double scale);

private:
    int Find(double scale) const;

    std::vector<double> m_scales;
    double m_scale = 1, m_fit = 1;
};

// A picture at half, quarter, ... of its size, so that each zoom paints few pixels.
struct PictureLevels
{
    explicit PictureLevels(QImage picture);
    std::vector<QImage> levels; // the full one first
};

// A picture or drawing with its desk. A click brings it nearer, the right button takes it away, the wheel does both;
// the place under the pointer stays there. Dragging moves it, and so does the wheel sideways with Shift.
class PictureCanvas : public QAbstractScrollArea
{
    Q_OBJECT
public:
    explicit PictureCanvas(QWidget *parent = nullptr);

    void SetPicture(std::shared_ptr<const PictureLevels> picture); // null: nothing
    void SetDrawing(const Metafile &drawing, QSize pixels);
    void SetMargin(int pixels);                                 // of desk around a picture that fits
    void SetGround(const QColor &colour) { m_ground = colour; } // in place of the desk

    const ZoomLadder &GetLadder() const { return m_ladder; }
    void SetZoomIndex(int index); // about the middle

signals:
    void zoomChanged();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
    void wheelEvent(QWheelEvent *event) override;

private:
    void ShowFirst(); // a new content: all of it, but not enlarged
    void Zoom(double scale, QPointF about);
    void UpdateScrollBars();
    QRectF ContentRect() const; // in the viewport
    QSizeF Room() const;

    std::shared_ptr<const PictureLevels> m_picture;
    std::optional<Metafile> m_drawing;
    QSizeF m_size;
    ZoomLadder m_ladder;
    QPoint m_press, m_last;
    QColor m_ground;
    int m_margin = 24;
    bool m_dragged = false;
};

} // namespace album
