#pragma once

#include "imaging/engine/Types.h"
#include "retouch/commands/LengthUnits.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

namespace retouch {

class CFOTENZAView;
class CRulers;

// The numbers of a ruler lie a round number of units apart, which is parted by short lines.
struct RulerScale
{
    int step = 1, parts = 1;
    bool operator==(const RulerScale &) const = default;
};
RulerScale RulerScaleFor(engine::Zoom zoom, LengthUnit unit, double pxPerMeter);

// A ruler above or beside an image. Guides are pulled out of it, moved and thrown away on it.
class CRulerWnd : public QWidget
{
    Q_OBJECT
public:
    CRulerWnd(CRulers &owner, Qt::Orientation orientation);

    void SetCursorMark(std::optional<int> client);
    double SnapToTicks(double pixels) const; // the nearest line of the scale

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    friend class CRulers;
    bool across() const { return m_orientation == Qt::Horizontal; } // it measures x
    // Guides whose places this ruler measures stand upright on the ruler that lies.
    Qt::Orientation guidesShown() const { return across() ? Qt::Vertical : Qt::Horizontal; }
    int toRuler(double pixels) const;
    double toImage(QPointF client) const; // along this ruler
    QRect markerAt(double pixels) const;
    int guideAt(QPoint at) const; // −1: none
    void drawScale(QPainter &painter) const;
    void drag(QPoint global);
    void endDrag();
    template <class Visit>
    void visitTicks(const Visit &visit) const;

    enum class Drag { None, Create, Creating, Grab, Moving };
    CRulers &m_owner;
    Qt::Orientation m_orientation;
    std::optional<int> m_mark;
    Drag m_drag = Drag::None;
    int m_guide = -1;
    double m_place = 0;
    bool m_outside = false;
    QList<QPointF> m_snapPoints;
};

// Between the rulers: pulls their zero point to another place.
class CRulerCornerWnd : public QWidget
{
public:
    explicit CRulerCornerWnd(CRulers &owner);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    friend class CRulers;
    QPointF placeAt(QPoint global) const;
    void drag(QPoint global);

    CRulers &m_owner;
    bool m_dragging = false;
};

// Both rulers of a view and the corner between them.
class CRulers : public QObject
{
    Q_OBJECT
public:
    static constexpr int thickness = 17;

    explicit CRulers(CFOTENZAView &view);
    ~CRulers() override;

    void Layout();
    void Update();
    void ShowPointer(std::optional<QPoint> client);
    void SetOrigin(QPointF pixels);
    QPointF GetOrigin() const { return m_origin; }
    bool IsDragging() const { return m_shift.isActive(); }
    void CancelDrag();

private:
    friend class CRulerWnd;
    friend class CRulerCornerWnd;
    LengthUnit unit() const;
    double resolution() const;
    void beginDrag();
    void endDrag();

    CFOTENZAView &m_view;
    CRulerWnd *m_horizontal, *m_vertical;
    CRulerCornerWnd *m_corner;
    QList<QPointer<QWidget>> m_parts; // of the view, which may delete them first
    QPointF m_origin;
    QTimer m_shift; // Shift counts at once, also while the pointer rests
    Qt::KeyboardModifiers m_modifiers;
};

} // namespace retouch
