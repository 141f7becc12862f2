#pragma once

#include <QTimer>
#include <QWidget>

class QGraphicsOpacityEffect;
class QLabel;
class QPropertyAnimation;
class QToolButton;
enum class InkMode;

// The bar at the edge of a slide show. It comes with the pointer, and goes soon after that rests.
class SlideShowBar : public QWidget
{
    Q_OBJECT
public:
    explicit SlideShowBar(QWidget *parent);

    void ShowPlace(int page, int pages);
    void ShowPen(InkMode mode, const QColor &color, bool hasInk);
    void PointerMoved(QPoint to); // calls it, unless it only trembled

signals:
    void previousWanted();
    void nextWanted();
    void penWanted(InkMode mode);
    void colorWanted(QPoint global); // above which its menu opens
    void printWanted();
    void endWanted();

protected:
    void paintEvent(QPaintEvent *event) override;
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *) override { m_rest.start(); }

private:
    void Fade(bool in);

    QLabel *m_place;
    QList<std::pair<InkMode, QToolButton *>> m_pens;
    QToolButton *m_color;
    QGraphicsOpacityEffect *m_opacity;
    QPropertyAnimation *m_fade;
    QTimer m_rest{this};
    QPoint m_pointer{-1, -1};
};
