#pragma once

#include "editor/drawobj/ObjectKinds.h"

#include <QColor>
#include <QToolButton>

#include <functional>

class CColorPopupEx;
class QMenu;

// A bar's button for the colour of a fill, line, shadow, text or page: its icon with the colour below. It opens the
// colours with what else belongs there: no fill, gradations, line styles, kinds of shadow.
class CBCGPColorMenuButtonEx : public QToolButton
{
    Q_OBJECT
public:
    explicit CBCGPColorMenuButtonEx(ColourTarget target, const QIcon &icon, QWidget *parent = nullptr);

    void SetColor(const QColor &color); // invalid: the objects differ
    ColourTarget GetTarget() const { return m_target; }

signals:
    void colorChosen(const QColor &color);
    void colorHovered(const QColor &color); // invalid when the pointer leaves
    void noneChosen();                      // no fill, no line, no shadow, no background
    void shadowChosen(ShadowKind kind);
    void dashChosen(int dash);
    void widthChosen(double millimetres);
    void arrowChosen(int index);
    void gradationChosen(int kind);
    void gradationHovered(int kind); // -1 when the pointer leaves
    void fileFillChosen(FillKind kind, const QString &path);
    void fileFillHovered(FillKind kind, const QString &path); // "" when the pointer leaves
    void moreWanted();                                        // the property sheet

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void OpenPopup();
    void AddFillRows(CColorPopupEx &popup);
    void AddLineRows(CColorPopupEx &popup);

    ColourTarget m_target;
    QColor m_color;
};
