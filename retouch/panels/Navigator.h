#pragma once

#include "imaging/engine/Engine.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

class CNumEdit;
class CommandRegistry;
class QSlider;

namespace retouch {

class CFOTENZAView;

// The whole page small, with a frame around what the window shows of it. The frame can be dragged.
class CQXNavigatorView : public QWidget
{
    Q_OBJECT
public:
    explicit CQXNavigatorView(engine::Engine &engine);
    void SetView(CFOTENZAView *view);
    void RebuildPicture(); // when it is next seen

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *) override { RebuildPicture(); }
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override; // the whole page, with Shift its own size

private:
    QRect PicturePlace() const;
    QRectF FramePlace() const;
    QPointF ToImage(QPointF at) const;

    engine::Engine &m_engine;
    QPointer<CFOTENZAView> m_view;
    QPixmap m_picture; // null: to be made
    QPointF m_grip;    // from the frame's middle to the pointer
};

class CQXNavigator : public QWidget
{
    Q_OBJECT
public:
    CQXNavigator(engine::Engine &engine, CommandRegistry &commands);
    void SetView(CFOTENZAView *view); // null without an image

private:
    void SyncWithActiveView();

    QPointer<CFOTENZAView> m_view;
    CQXNavigatorView *m_picture;
    QSlider *m_slider;
    CNumEdit *m_percent;
    QWidget *m_bar;
    QTimer m_later; // several changes of the image make one new picture
};

} // namespace retouch
