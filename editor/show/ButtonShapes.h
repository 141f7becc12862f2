#pragma once

#include <QColor>
#include <QPainterPath>
#include <QRectF>

class QPainter;

// How a button's form is shaped, in percent.
struct ButtonForm
{
    double bevel = 20;  // width of the rim, of half the smaller side
    double corner = 20; // roundness
    double arrowHeadWidth = 50, arrowShaft = 50;
    bool pressed = false;
};

// The forms of link buttons, as boards hold them.
namespace ButtonShape {
enum : int { Rectangle, Rounded, Ellipse, Triangle, House, Bean, Arrow };
}

// One form of a link button: a surface with a rim that is lit from the top left. Everything is measured in the
// button's rectangle before that is turned.
class CButtonObj
{
public:
    static const CButtonObj &Of(int kind); // a ButtonShape
    virtual ~CButtonObj() = default;

    virtual QPainterPath GetOutline(const QRectF &box, const ButtonForm &form) const = 0;
    virtual QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const = 0;
    virtual QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const = 0; // room for a sign
    virtual void Draw(QPainter &painter, const QRectF &box, const ButtonForm &form, const QColor &color,
                      const QTransform &turn) const;

    // The shape's own handles beside the one of the rim.
    virtual bool HasCorner() const { return true; }
};
