/*
 * Builds the forms a button can take and paints them with a raised or sunken rim. CButtonObj::Of
 * picks one shared, stateless object for a kind; its outline is the whole figure, its face the
 * smaller figure inside the rim, and its face rectangle an area in the middle that stays put while
 * the button is pressed. Draw fills the outline with shading and lays the face over it in the
 * plain colour, so what stays visible of the outline is the rim. Forms are worked out in the box
 * first and turned last. Bevel, corner and the arrow's measures are percentages.
 */
#include "editor/show/ButtonShapes.h"

#include <QPainter>

#include <cmath>
#include <numbers>

namespace {

constexpr double Grid = 1000; // in which the forms are described

// Position and size are scaled separately for each axis: in a box 200 wide that starts at 10, a
// part from 250 with width 500 starts at 60 and is 100 wide.
QRectF gridRect(const QRectF &box, const QRectF &part)
{
    return {box.left() + part.left() / Grid * box.width(), box.top() + part.top() / Grid * box.height(),
            part.width() / Grid * box.width(), part.height() / Grid * box.height()};
}

QPainterPath stretched(const QPainterPath &figure, const QRectF &box)
{
    // QTransform applies the later call first, so points are scaled from the grid and then moved
    // to the box. In the other order the box's offset would be scaled too.
    QTransform into = QTransform::fromTranslate(box.left(), box.top());
    return into.scale(box.width() / Grid, box.height() / Grid).map(figure);
}

// The part of the way from the rim's edge to the middle that the rim takes: half of it while pressed.
double rimOf(const ButtonForm &form)
{
    // A bevel of 40 gives 0.4 when released and 0.2 when pressed, so the face grows under the
    // press.
    return form.bevel / 100 * (form.pressed ? 0.5 : 1);
}

// Lets a GetFaceRect reuse the face's geometry without its result shifting when the button goes
// down.
ButtonForm released(ButtonForm form)
{
    form.pressed = false;
    return form;
}

// A colour made lighter or darker by so many fifths of its way to white or black.
QColor shaded(const QColor &color, int fifths)
{
    // The division is done in whole numbers before multiplying, so up to five fifths either way
    // stay within 0 to 255. For a channel of 100, two fifths up give 100 + 2 * 31 = 162 and two
    // down give 100 - 2 * 20 = 60.
    const auto channel = [fifths](int v) { return fifths > 0 ? v + fifths * ((255 - v) / 5) : v + fifths * (v / 5); };
    return {channel(color.red()), channel(color.green()), channel(color.blue())};
}

// Lit from the top left: there 40 % lighter, 40 % darker at the bottom right. Pressed, it is the other way round.
QBrush makeShading(const QRectF &area, const QColor &color, bool pressed)
{
    constexpr int steps = 16;
    const QColor from = shaded(color, pressed ? -2 : 2), to = shaded(color, pressed ? 2 : -2);
    // Described in a unit square; the brush transform below stretches it over the area, so the
    // shading runs from corner to corner whatever the proportions.
    QLinearGradient gradient(0, 0, 1, 1);
    for (int i = 0; i <= steps; ++i) {
        // Squaring keeps the first colour dominant: halfway along, only a quarter of the change is
        // done. A channel going from 162 to 60 is at 136 there, not 111. The stops approximate
        // this curve, as a gradient is linear between two stops.
        const double at = double(i) / steps, part = at * at;
        const auto mix = [part](int a, int b) { return int(a + (b - a) * part); };
        gradient.setColorAt(
            at, QColor(mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())));
    }
    QBrush brush(gradient);
    brush.setTransform(QTransform::fromTranslate(area.left(), area.top()).scale(area.width(), area.height()));
    return brush;
}

class CRectButton : public CButtonObj
{
public:
    QPainterPath GetOutline(const QRectF &box, const ButtonForm &) const override
    {
        QPainterPath path;
        path.addRect(box);
        return path;
    }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        // The rim is equally wide on all sides, measured on the shorter one: a box of 200 by 100
        // with bevel 20 has a rim of 10.
        const double rim = form.bevel / 200 * std::min(box.width(), box.height());
        QPainterPath path;
        // Pressed, the right and bottom edges move out by a fifth of the rim while the left and
        // top stay. With a rim of 10 the face then ends 8 from the box instead of 10.
        path.addRect(box.adjusted(rim, rim, form.pressed ? rim / 5 - rim : -rim, form.pressed ? rim / 5 - rim : -rim));
        return path;
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        // Here each axis takes its own share, unlike the face: at 200 by 100 and bevel 20 the
        // insets are 20 and 10. They are never smaller than the released rim, so the area lies
        // within the face.
        const double x = form.bevel / 200 * box.width(), y = form.bevel / 200 * box.height();
        return box.adjusted(x, y, -x, -y);
    }
    // The corner value has no effect on this form.
    bool HasCorner() const override { return false; }

    // Four bands around the face.
    void Draw(QPainter &painter, const QRectF &box, const ButtonForm &form, const QColor &color,
              const QTransform &turn) const override
    {
        const QPainterPath face = GetFace(box, form);
        // The face is a plain rectangle before turning, so its bounds give the exact inner corners
        // for the bands. After turning they would not.
        const QRectF inner = face.boundingRect();
        painter.fillPath(turn.map(GetOutline(box, form)), color); // no gaps show between the bands
        // Takes two outer corners, then the two inner ones in reverse, so that the band's outline
        // does not cross itself. Pressing swaps light and dark by the sign.
        const auto band = [&](QPointF a, QPointF b, QPointF c, QPointF d, int fifths) {
            QPainterPath path;
            path.addPolygon(QPolygonF({a, b, c, d}));
            painter.fillPath(turn.map(path), shaded(color, form.pressed ? -fifths : fifths));
        };
        band(box.topLeft(), box.topRight(), inner.topRight(), inner.topLeft(), 1);
        band(box.topRight(), box.bottomRight(), inner.bottomRight(), inner.topRight(), -2);
        band(box.bottomLeft(), box.bottomRight(), inner.bottomRight(), inner.bottomLeft(), -1);
        band(box.topLeft(), box.bottomLeft(), inner.bottomLeft(), inner.topLeft(), 2);
        painter.fillPath(turn.map(face), color);
    }
};

// Serves both the rounded rectangle and the ellipse, which is the same path at full roundness.
class CRoundRectButton : public CButtonObj
{
public:
    explicit CRoundRectButton(bool ellipse = false) : m_ellipse(ellipse) {}

    QPainterPath GetOutline(const QRectF &box, const ButtonForm &form) const override { return Rounded(box, form); }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        const double rim = rimOf(form) / 2 * std::min(box.width(), box.height());
        return Rounded(box.adjusted(rim, rim, -rim, -rim), form);
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        const QRectF inner = GetFace(box, released(form)).boundingRect();
        // An ellipse touches its inscribed rectangle at 45 degrees, which leaves (1 - 0.7071) / 2,
        // about 14.6 % of the width, on either side: 29 of 200. Less roundness cuts proportionally
        // less. The released form is used so that the area does not move.
        const double cut = (1 - std::numbers::sqrt2 / 2) / 2 * Roundness(form);
        return inner.adjusted(inner.width() * cut, inner.height() * cut, -inner.width() * cut, -inner.height() * cut);
    }
    bool HasCorner() const override { return !m_ellipse; }

    void Draw(QPainter &painter, const QRectF &box, const ButtonForm &form, const QColor &color,
              const QTransform &turn) const override
    {
        // Without rounding the sides meet at sharp edges, so the four flat bands of the rectangle
        // replace the gradient.
        if (Roundness(form) == 0)
            CRectButton().Draw(painter, box, form, color, turn);
        else
            CButtonObj::Draw(painter, box, form, color, turn);
    }

private:
    double Roundness(const ButtonForm &form) const { return m_ellipse ? 1 : form.corner / 100; }
    QPainterPath Rounded(const QRectF &box, const ButtonForm &form) const
    {
        // The radii are shares of each side, at most half of it, where the arcs meet and form an
        // ellipse. Corner 40 in a box of 200 by 100 gives radii of 40 and 20.
        const double part = Roundness(form) / 2;
        QPainterPath path;
        path.addRoundedRect(box, box.width() * part, box.height() * part);
        return path;
    }

    bool m_ellipse;
};

class CTriangleButton : public CButtonObj
{
public:
    QPainterPath GetOutline(const QRectF &box, const ButtonForm &form) const override
    {
        return stretched(Triangle(form.corner / 100), box);
    }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        const double corner = form.corner / 100;
        // Squaring makes the inner corners tighter than the outer ones, 0.16 for 0.4, but leaves
        // fully sharp and fully round as they are.
        return stretched(Triangle(corner * corner), Inner(box, form));
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        const QRectF inner = Inner(box, released(form));
        // Halfway down, a sharp triangle is half as wide as its base, so this rectangle just
        // touches both slopes and stands on the base.
        return inner.adjusted(inner.width() / 4, inner.height() / 2, -inner.width() / 4, 0);
    }

private:
    static QRectF Inner(const QRectF &box, const ButtonForm &form)
    {
        const double rim = rimOf(form), w = box.width() * rim, h = box.height() * rim;
        // Both axes lose the same share in total, so the proportions are kept. The top gives up
        // more than the bottom, because the narrow tip needs more room for an even-looking rim.
        return box.adjusted(w * 0.5, h * 0.6, -w * 0.5, -h * 0.4);
    }
    static QPainterPath Triangle(double corner)
    {
        // The slopes run 500 across for 1000 down, so b must stay half of a for the curves to
        // start on them. Corner 0.4 gives a = 200 and b = 100, and the path begins at (400, 200).
        // Both control points of a curve sit on the sharp corner, so corner 0 yields exactly that
        // corner.
        const double b = corner * 250, a = corner * 500;
        QPainterPath path({500 - b, a});
        path.cubicTo(500, 0, 500, 0, 500 + b, a);
        path.lineTo(1000 - b, 1000 - a);
        path.cubicTo(1000, 1000, 1000, 1000, 1000 - b, 1000);
        path.lineTo(b, 1000);
        path.cubicTo(0, 1000, 0, 1000, b, 1000 - a);
        path.closeSubpath();
        return path;
    }
};

class CHouseButton : public CButtonObj
{
public:
    QPainterPath GetOutline(const QRectF &box, const ButtonForm &form) const override
    {
        // Rounding lowers the eaves: corner 40 puts them at 540. GetFace starts from nearly the
        // same height and raises it with the rim.
        return stretched(House(form.corner / 100, 0, 500 + form.corner), box);
    }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        const double rim = rimOf(form);
        return stretched(House(form.corner / 100, rim, 500 + 0.9844 * form.corner - 70 * rim), box);
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        const double rim = form.bevel / 100 * 170, b = (rim + 500) / 2;
        // Centred square of the grid that shrinks with the bevel: 40 gives b = 284 and a side of
        // 432. It is then moved down by a fifth of its height, away from the roof's tip and into
        // the body.
        const QRectF area = gridRect(box, {b, b, Grid - 2 * b, Grid - 2 * b});
        return area.translated(0, area.height() / 5);
    }

private:
    // Within a rim, which is a part of the way to the middle; the roof ends at the eaves.
    static QPainterPath House(double corner, double rim, double eaves)
    {
        // Both come to the same number, since the roof's slopes run at 45 degrees in the grid.
        // That keeps the curve ends on the slopes: corner 0.4 without a rim gives 100 each, so the
        // roof starts at (400, 100).
        const double e = corner * (1000 - 340 * rim) * 0.25, f = corner * (500 - 170 * rim) * 0.5;
        // Insets of the parts, all growing with the rim: l for the roof's tip, h and m for its
        // outer corners, t for walls and chimney. o pushes the rounded corners outwards a little
        // and is 0 for the outline, which has no rim.
        const double l = 100 * rim, h = 70 * rim, m = 170 * rim, t = 75 * rim, o = 29 * rim * 0.92 * corner;
        const double g = (75 - 75 * rim) * corner;
        QPainterPath roof({500 - e, l + f});
        roof.cubicTo(500, l, 500, l, 500 + e, l + f);
        roof.lineTo(1000 - m - e, 500 - h - f);
        roof.cubicTo(1000 - m + o, 500 - h + o, 1000 - m + o, 500 - h + o, 850 - t, eaves);
        roof.lineTo(150 + t, eaves);
        roof.cubicTo(m - o, 500 - h + o, m - o, 500 - h + o, m + e, 500 - h - f);
        roof.closeSubpath();
        // The body starts at 400, above the eaves, and the chimney ends there, so both overlap the
        // roof instead of merely touching it.
        QPainterPath body({150 + t, 400});
        body.lineTo(850 - t, 400);
        body.lineTo(850 - t, 1000 - t - f);
        body.cubicTo(850 - t, 1000 - t, 850 - t, 1000 - t, 850 - t - e, 1000 - t);
        body.lineTo(150 + t + e, 1000 - t);
        body.cubicTo(150 + t, 1000 - t, 150 + t, 1000 - t, 150 + t, 1000 - t - f);
        body.closeSubpath();
        QPainterPath chimney({350 - t, 400});
        chimney.lineTo(200 + t, 400);
        chimney.lineTo(200 + t, 100 + t + g);
        chimney.cubicTo(200 + t, 100 + t, 200 + t, 100 + t, 200 + t + g, 100 + t);
        chimney.lineTo(350 - t - g, 100 + t);
        chimney.cubicTo(350 - t, 100 + t, 350 - t, 100 + t, 350 - t, 100 + t + g);
        chimney.closeSubpath();
        // United rather than added to one path: under the default odd-even fill, overlapping parts
        // would leave holes.
        return roof | body | chimney;
    }
};

class CBeanButton : public CButtonObj
{
public:
    QPainterPath GetOutline(const QRectF &box, const ButtonForm &) const override
    {
        // Built once in grid units and only stretched after that, as nothing in the form's
        // settings alters it.
        static const QPainterPath bean = [] {
            constexpr QPointF points[] = {{550, 90},  {600, 10},  {750, 0},    {950, 20},   {940, 200},  {900, 400},
                                          {900, 550}, {980, 600}, {1000, 750}, {1000, 880}, {930, 980},  {800, 980},
                                          {610, 960}, {630, 950}, {350, 1000}, {300, 1000}, {100, 1000}, {120, 630},
                                          {120, 500}, {0, 520},   {0, 330},    {0, 100},    {200, 100},  {400, 100}};
            QPainterPath path({400, 100});
            // Each step reads two control points and an end point, so the number of points must be
            // a multiple of three. The last end point is the starting point, which closes the
            // figure smoothly.
            for (size_t i = 0; i < std::size(points); i += 3)
                path.cubicTo(points[i], points[i + 1], points[i + 2]);
            path.closeSubpath();
            return path;
        }();
        return stretched(bean, box);
    }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        const double rim = rimOf(form) / 2 * (form.pressed ? 0.5 : 1), x = box.width() * rim, y = box.height() * rim;
        return GetOutline(box.adjusted(x, y, -x, -y), form);
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        // Bevel 0 gives the square from 150 to 850 in the grid, bevel 40 that from 290 to 710.
        const double half = (1 - form.bevel / 100) * 350;
        return gridRect(box, {500 - half, 500 - half, 2 * half, 2 * half});
    }
    bool HasCorner() const override { return false; }
};

// Points to the left.
class CArrowButton : public CButtonObj
{
public:
    QPainterPath GetOutline(const QRectF &box, const ButtonForm &form) const override
    {
        const QRectF head = Head(box, form);
        const double half = box.height() * form.arrowShaft / 200;
        return stretched(HeadPath(form.corner / 100, form), head) |
               Shaft(head, box.center().y() - half, box.right(), box.center().y() + half);
    }
    QPainterPath GetFace(const QRectF &box, const ButtonForm &form) const override
    {
        const double corner = form.corner / 100;
        const QRectF head = InnerHead(box, form);
        // How far the head's back edge moved in. The shaft is narrowed and shortened by the same
        // distance, so its rim matches the one behind the head. For a box of 200 by 100 with head
        // width 50, shaft 50 and bevel 40, it is 16, and half of the shaft shrinks from 25 to 9.
        const double in = Head(box, form).right() - head.right();
        const double half = box.height() * form.arrowShaft / 200 - in;
        const QPainterPath path = stretched(HeadPath(corner * corner, form), head);
        // A thick rim can use up the shaft's height or length. The rectangle would then be turned
        // inside out, so the face is the head alone.
        if (half <= 0 || box.right() - in <= head.right())
            return path;
        return path | Shaft(head, box.center().y() - half, box.right() - in, box.center().y() + half);
    }
    QRectF GetFaceRect(const QRectF &box, const ButtonForm &form) const override
    {
        const QRectF head = InnerHead(box, released(form));
        // In the middle of its length a sharp head is half as high as at the back, so this
        // rectangle touches the slopes with its left corners.
        return head.adjusted(head.width() / 2, head.height() / 4, 0, -head.height() / 4);
    }

private:
    static QRectF Head(const QRectF &box, const ButtonForm &form)
    {
        return {box.topLeft(), QSizeF(box.width() * form.arrowHeadWidth / 100, box.height())};
    }
    static QRectF InnerHead(const QRectF &box, const ButtonForm &form)
    {
        const QRectF head = Head(box, form);
        // The limit keeps a hundredth of the head at full bevel, so the face never collapses to an
        // empty rectangle.
        const double rim = std::min(rimOf(form), 0.99);
        return head.adjusted(head.width() * rim * 0.6, head.height() * rim / 2, -head.width() * rim * 0.4,
                             -head.height() * rim / 2);
    }
    static QPainterPath HeadPath(double corner, const ButtonForm &form)
    {
        // b and g follow the slope, 500 up for 1000 along. k rounds the back corners only over the
        // part the shaft leaves free: with shaft 50 that is 250 on either side, so corner 0.4
        // gives 100 and even corner 1 stops at the shaft.
        const double b = 500 * corner, g = 250 * corner, k = 500 * corner * (1 - form.arrowShaft / 100);
        QPainterPath path({b, 500 - g});
        path.cubicTo(0, 500, 0, 500, b, 500 + g);
        path.lineTo(1000 - b, 1000 - g);
        path.cubicTo(1000, 1000, 1000, 1000, 1000, 1000 - k);
        path.lineTo(1000, k);
        path.cubicTo(1000, 0, 1000, 0, 1000 - b, g);
        path.closeSubpath();
        return path;
    }
    // It reaches a little into the head, so that both become one figure.
    static QPainterPath Shaft(const QRectF &head, double top, double right, double bottom)
    {
        QPainterPath path;
        path.addRect(QRectF(QPointF(head.right() - head.width() / 100, top), QPointF(right, bottom)));
        return path;
    }
};

} // namespace

const CButtonObj &CButtonObj::Of(int kind)
{
    static const CRectButton rectangle;
    static const CRoundRectButton rounded, ellipse(true);
    static const CTriangleButton triangle;
    static const CHouseButton house;
    static const CBeanButton bean;
    static const CArrowButton arrow;
    // The position is the kind, so the order must stay and new forms go at the end. Number 0,
    // negative numbers and those past the end give the rectangle. The objects are static, so the
    // returned reference stays valid for callers to keep.
    static const CButtonObj *const forms[] = {&rectangle, &rounded, &ellipse, &triangle, &house, &bean, &arrow};
    return kind > 0 && kind < int(std::size(forms)) ? *forms[kind] : rectangle;
}

void CButtonObj::Draw(QPainter &painter, const QRectF &box, const ButtonForm &form, const QColor &color,
                      const QTransform &turn) const
{
    // The shading is spread over the bounds of the turned box, not turned with it, so the light
    // still comes from the top left when the button is rotated.
    painter.fillPath(turn.map(GetOutline(box, form)), makeShading(turn.mapRect(box), color, form.pressed));
    painter.fillPath(turn.map(GetFace(box, form)), color);
}
