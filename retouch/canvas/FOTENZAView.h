#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterPreview.h"

#include <QAbstractScrollArea>
#include <QTimer>

namespace retouch {

// A window on one page of an image: zoom, scrolling, and what lies over the page. The pointer and keys go to the tool
// in hand; the space bar and the middle button move the page under any tool.
class CFOTENZAView : public QAbstractScrollArea
{
    Q_OBJECT
public:
    CFOTENZAView(engine::Engine &engine, engine::ImageId image, QWidget *parent = nullptr);

    engine::ImageId GetImage() const { return m_image; }
    engine::PageId GetPage() const { return m_engine.images.GetActivePage(m_image); }

    engine::Zoom GetZoom() const { return m_zoom; }
    void SetZoom(engine::Zoom zoom);                   // about the middle of the window
    void SetZoomAt(engine::Zoom zoom, QPointF client); // the place under client stays there
    void ZoomIn() { SetZoom(NextZoom(1)); }
    void ZoomOut() { SetZoom(NextZoom(-1)); }
    void FitOnWindow(); // and keeps it so when the window changes its size
    engine::Zoom NextZoom(int direction) const;

    // All conversion goes through the engine's, so that a pixel stays where it is drawn.
    QPointF ClientToImagePointFp(QPointF client) const;
    QPointF ImageToClientPointFp(QPointF image) const;
    QRect VisiblePart() const; // of the page, in its pixels
    void CenterOn(QPointF image);
    void Obey(const engine::ViewWish &wish);

    // A filter as it would be, while its dialog is open; null for none.
    void ShowPreview(engine::FilterPreview *preview);

signals:
    void zoomChanged();
    void viewportChanged();           // scrolled, zoomed or another size
    void pointerMoved(QPoint onPage); // (-1, -1) outside
    void failed(const Error &error);  // of the tool

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    QSize ZoomedSize() const;
    QPoint Origin() const; // of the page in the window
    QRect ToClient(const QRect &onPage) const;
    void UpdateScrollBars();
    void Send(engine::ViewEvent::Kind kind, const QMouseEvent &event, bool doubleClick = false);
    void UpdateCursor();
    void PaintOverlays(QPainter &painter, const QRect &area);

    engine::Engine &m_engine;
    engine::ImageId m_image;
    engine::FilterPreview *m_preview = nullptr;
    engine::Zoom m_zoom = engine::FullSize;
    bool m_fits = true;
    bool m_space = false;
    std::optional<QPoint> m_panFrom;
    QTimer m_ants; // moves the dashes around the selection
    int m_antsAt = 0;
};

} // namespace retouch
