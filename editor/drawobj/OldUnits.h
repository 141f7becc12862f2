#pragma once

#include "platform/Rect.h"

#include <QPoint>

// Boards below version 700 count in pixels of their own resolution.
class OldUnits
{
public:
    explicit OldUnits(double dpi) : m_dpi(dpi > 0 ? dpi : 150) {}

    double exact(double pixels) const { return pixels * 25.4 / m_dpi * 10; }
    int operator()(int pixels) const { return int(std::clamp(exact(pixels), -1e8, 1e8)); }
    QPoint operator()(QPoint p) const { return {(*this)(p.x()), (*this)(p.y())}; }
    Rect operator()(const Rect &r) const
    {
        return {(*this)(r.left), (*this)(r.top), (*this)(r.right), (*this)(r.bottom)};
    }
    // Callouts and leaders were converted to whole millimetres.
    int wholeMm(double pixels) const { return int(std::clamp(pixels * 25.4 / m_dpi, -1e7, 1e7) + 0.5) * 10; }

private:
    double m_dpi;
};
