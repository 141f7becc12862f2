#pragma once

#include <QProxyStyle>

// Draws every standard control flat, with one-pixel borders and corners of four pixels, in the palette of the look.
// What it leaves out (layout of menus, editors in tables, title bars of inner windows) comes from the Fusion style.
class LookStyle : public QProxyStyle
{
    Q_OBJECT

public:
    LookStyle();

    void polish(QWidget *widget) override;
    using QProxyStyle::polish;
    bool eventFilter(QObject *object, QEvent *event) override; // wheels over fields, Enter

    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                       const QWidget *widget) const override;
    void drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                     const QWidget *widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                            const QWidget *widget) const override;

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override;
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *more) const override;
    QSize sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &size,
                           const QWidget *widget) const override;
    QRect subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const override;
    QIcon standardIcon(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const override;
    QPixmap standardPixmap(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                         const QWidget *widget) const override;

private:
    bool filterListKey(QObject *list, QEvent *event);
    struct Drawing;

    bool m_choosing = false; // in an open list
};
