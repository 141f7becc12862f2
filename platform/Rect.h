#pragma once

#include <QPoint>
#include <QRectF>
#include <QSize>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

// A rectangle in board units. Right and bottom lie outside, and either side may run backwards. Sums that no number can
// hold stay at the largest: files may hold any places.
struct Rect
{
    int left = 0, top = 0, right = 0, bottom = 0;

    constexpr Rect() = default;
    constexpr Rect(int l, int t, int r, int b) : left(l), top(t), right(r), bottom(b) {}
    constexpr Rect(QPoint topLeft, QSize size)
        : left(topLeft.x()), top(topLeft.y()), right(sum(topLeft.x(), size.width())),
          bottom(sum(topLeft.y(), size.height()))
    {}

    constexpr int width() const { return held(std::int64_t(right) - left); }
    constexpr int height() const { return held(std::int64_t(bottom) - top); }
    constexpr QSize size() const { return {width(), height()}; }
    constexpr QPoint topLeft() const { return {left, top}; }
    constexpr QPoint bottomRight() const { return {right, bottom}; }
    // The middle as the board stores it: the sum halved towards zero.
    constexpr QPoint center() const
    {
        return {int((std::int64_t(left) + right) / 2), int((std::int64_t(top) + bottom) / 2)};
    }
    constexpr bool isNull() const { return !left && !top && !right && !bottom; }
    // No area, or one that runs backwards.
    constexpr bool isEmpty() const { return left >= right || top >= bottom; }

    constexpr Rect normalized() const
    {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }
    constexpr Rect translated(int dx, int dy) const { return adjusted(dx, dy, dx, dy); }
    constexpr Rect translated(QPoint by) const { return translated(by.x(), by.y()); }
    constexpr Rect adjusted(int l, int t, int r, int b) const
    {
        return {sum(left, l), sum(top, t), sum(right, r), sum(bottom, b)};
    }
    constexpr Rect grown(int by) const { return adjusted(held(-std::int64_t(by)), held(-std::int64_t(by)), by, by); }

    constexpr bool contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
    constexpr bool contains(QPoint p) const { return contains(p.x(), p.y()); }
    constexpr bool contains(const Rect &r) const
    {
        return r.left >= left && r.right <= right && r.top >= top && r.bottom <= bottom;
    }
    constexpr bool intersects(const Rect &r) const
    {
        return std::max(left, r.left) < std::min(right, r.right) && std::max(top, r.top) < std::min(bottom, r.bottom);
    }
    // Both areas' common part, all zero when there is none.
    constexpr Rect operator&(const Rect &r) const
    {
        return intersects(r) ? Rect(std::max(left, r.left), std::max(top, r.top), std::min(right, r.right),
                                    std::min(bottom, r.bottom))
                             : Rect();
    }
    // The smallest rectangle around both; an empty one counts as nothing.
    constexpr Rect operator|(const Rect &r) const
    {
        if (isEmpty())
            return r.isEmpty() ? Rect() : r;
        if (r.isEmpty())
            return *this;
        return {std::min(left, r.left), std::min(top, r.top), std::max(right, r.right), std::max(bottom, r.bottom)};
    }
    Rect &operator|=(const Rect &r) { return *this = *this | r; }
    constexpr bool operator==(const Rect &) const = default;

    QRectF toRectF() const { return {double(left), double(top), double(right) - left, double(bottom) - top}; }
    static Rect fromRectF(const QRectF &r)
    {
        return {nearest(r.left()), nearest(r.top()), nearest(r.right()), nearest(r.bottom())};
    }
    // The smallest whole rectangle around r, for areas that must be repainted.
    static Rect around(const QRectF &r)
    {
        return {held(std::floor(r.left())), held(std::floor(r.top())), held(std::ceil(r.right())),
                held(std::ceil(r.bottom()))};
    }

private:
    static constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    static constexpr int held(std::int64_t v) { return v < least ? least : v > most ? most : int(v); }
    static constexpr int held(double v) { return v > least ? v < most ? int(v) : most : least; }
    // Halves go up, wherever they lie and also when a calculation has missed them by a trace: all that is moved or
    // turned together comes to whole places in the same way.
    static int nearest(double v) { return held(std::floor(v + 0.500001)); }
    static constexpr int sum(int a, int b) { return held(std::int64_t(a) + b); }
};

// Where a point lies after the rectangle that it belongs to has moved or changed its size.
inline QPoint SpotAfter(QPoint at, const Rect &before, const Rect &after)
{
    const double x = double(at.x() - before.left) / before.width(), y = double(at.y() - before.top) / before.height();
    return {after.left + int(std::lround(x * after.width())), after.top + int(std::lround(y * after.height()))};
}

// How far a rectangle went as a whole: one that only gets larger or smaller stays.
inline QPoint WayOf(const Rect &before, const Rect &after)
{
    const auto common = [](int a, int b) { return std::clamp(0, std::min(a, b), std::max(a, b)); };
    return {common(after.left - before.left, after.right - before.right),
            common(after.top - before.top, after.bottom - before.bottom)};
}
