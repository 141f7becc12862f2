#pragma once

#include "imaging/engine/Engine.h"
#include "imaging/engine/FilterPreview.h"
#include "imaging/engine/ZoomRatioArray.h"

#include <QAbstractScrollArea>
#include <QTimer>
#include <QVariantAnimation>

namespace retouch {

class CRulers;

// What a view shows besides its page, and whether pointers keep to guides.
struct ViewAids
{
    bool rulers = false, guides = true; // guides show only beside rulers
    int snaps = 3;                      // bits: 2 to guides
    bool operator==(const ViewAids &) const = default;
};

// A window on one page of an image: zoom, scrolling, and what lies over the page. The pointer and keys go to the tool
// in hand; the space bar and the middle button move the page under any tool.
class CFOTENZAView : public QAbstractScrollArea
{
    Q_OBJECT
public:
    CFOTENZAView(engine::Engine &engine, engine::ImageId image, QWidget *parent = nullptr);

    engine::ImageId GetImage() const { return m_image; }
    // Each window of an image keeps its own page; the one in front has the active one.
    engine::PageId GetPage() const;
    engine::ChannelFlags GetShownChannels() const; // likewise
    void SetInFront(bool front);
    QSize sizeHint() const override; // in a window of its own: most of the room beside others
    void SetActive(bool active);     // the one window that tools work in
    engine::CQXImageManager &Images() const { return m_engine.images; }

    engine::Zoom GetZoom() const { return m_zoom; }    // at 100 % a pixel of the page is one of the screen
    double GetScale() const;                           // what a pixel of the page measures in the window
    void SetZoom(engine::Zoom zoom);                   // about the middle of the window
    void SetZoomAt(engine::Zoom zoom, QPointF client); // the place under client stays there
    void ZoomTo(engine::Zoom zoom, QPointF image);     // brings the place to the middle; a frame shows the way
    void ZoomIn() { SetZoom(NextZoom(1)); }
    void ZoomOut() { SetZoom(NextZoom(-1)); }
    void FitOnWindow();                      // and keeps it so when the window changes its size
    void Refit();                            // after another size of the window or the page
    void FitLike(const CFOTENZAView &front); // a hidden window that will have the size of another one
    engine::Zoom NextZoom(int direction) const;

    // All conversion goes through the engine's, so that a pixel stays where it is drawn.
    QPointF ClientToImagePointFp(QPointF client) const { return (client - Origin()) / GetScale(); }
    QPointF ImageToClientPointFp(QPointF image) const { return image * GetScale() + Origin(); }
    QRect VisiblePart() const; // of the page, in its pixels
    void CenterOn(QPointF image);
    void ScrollBy(QPoint client);
    void Obey(const engine::ViewWish &wish);
    static inline bool thickSelection = false; // of all views, for pictures in manuals

    // ---- Rulers and guides
    const ViewAids &GetAids() const { return m_aids; }
    void SetAids(const ViewAids &aids);
    bool ShowsGuides() const { return m_aids.rulers && m_aids.guides; }
    void UpdateRulers(); // after another unit
    QPointF GetRulerOrigin() const;
    QPointF SnapToGuides(QPointF client) const;
    QList<QPointF> MeasuredPoints() const; // of the measuring tool while it is in hand: guides keep to them
    // Something waits to be finished first.
    bool IsBusy() const { return m_engine.undo.GetTransactionState(m_image) >= 0; }
    void AddGuide(Qt::Orientation orientation, double pixels);
    void MoveGuide(int number, double pixels);
    void EditGuide(int number);
    void DeleteGuide(int number);
    void ShowDragLines(std::optional<int> x, std::optional<int> y); // across the window, while something is dragged
    void ShowPointer(QPoint client);                                // on the rulers and in the status bar

    void ShowFigure(const QPainterPath &onPage); // over everything else, until the next one; empty for none

    // A filter as it would be, while its dialog is open; null for none.
    void ShowPreview(engine::FilterPreview *preview);
    void ShowTurned(double degrees); // the page as it would lie, while an angle is chosen; 0: as it does

signals:
    void zoomChanged();
    void viewportChanged();                           // scrolled, zoomed or another size
    void pointerMoved(std::optional<QPointF> onPage); // none: outside
    void zoomed(double ratio);                        // by the user: other windows may follow
    void scrolled(QPoint by);
    void resized();
    void commandWished(int command, const engine::ParamSet &params, bool ask);
    void unitMenuWished(QPoint global);
    void failed(const Error &error); // of the tool

protected:
    bool event(QEvent *event) override;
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
    void focusInEvent(QFocusEvent *event) override;

private:
    QSize ZoomedSize() const;
    QPointF Origin() const; // of the page in the window, on a pixel of the screen
    QRect ToClient(const QRect &onPage) const;
    void UpdateScrollBars();
    enum class Fit { No, Shrink, Fill }; // Shrink: a page that has room keeps its own size
    void ChangeZoom(engine::Zoom zoom, QPointF client);
    void FitInto(QSizeF room, Fit fit);
    void Send(engine::ViewEvent::Kind kind, const QMouseEvent &event, bool doubleClick = false);
    void UpdateCursor();
    bool ChooseTool(const QKeyEvent &event);
    void PaintOverlays(QPainter &painter, const QRect &zoomed); // over this part of the page
    void PaintGuides(QPainter &painter) const;
    double TipSize() const; // of a tool that paints, in the window; 0: too small to be seen, or nothing
    void MoveTip(std::optional<QPointF> client);
    void UpdateTip();
    void WishGuide(int command, int number, const engine::Guide &guide, bool ask);

    engine::Engine &m_engine;
    engine::ImageId m_image;
    engine::PageId m_page = engine::PageId::None;
    engine::ChannelFlags m_shown = engine::AllChannels;
    bool m_front = true, m_active = true;
    bool m_awoken = false; // by a press that does nothing else
    ViewAids m_aids;
    CRulers *m_rulers = nullptr; // while they are shown
    std::optional<int> m_dragX, m_dragY;
    engine::FilterPreview *m_preview = nullptr;
    double m_turned = 0;
    engine::Zoom m_zoom = engine::FullSize;
    Fit m_fit = Fit::Shrink;
    bool m_space = false;
    bool m_zooming = false; // what scrolls meanwhile is no scrolling of the user's
    QVariantAnimation m_zoomFrame;
    QPainterPath m_figure;
    std::optional<QPoint> m_panFrom;
    std::optional<QPointF> m_tip;  // where the ring around the brush stands
    std::optional<QRectF> m_grasp; // what the tool would take hold of, until something changes
    QTimer m_ants;                 // moves the dashes around the selection
    int m_antsAt = 0;
};

} // namespace retouch
