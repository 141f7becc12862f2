#pragma once

#include <QImage>

#include <cmath>
#include <functional>
#include <numbers>

// Noise that repeats: a picture made of it has no seam when it is laid beside itself. The same seed always gives
// the same picture.
class Noise
{
public:
    explicit Noise(quint32 seed) : m_seed(seed) {}

    double random(int x, int y = 0, int z = 0) const; // 0 to 1, for a whole place
    // Smooth, about -1 to 1; x and y count cells and come round after the period.
    double smooth(double x, double y, int periodX, int periodY) const;
    // u and v from 0 to 1 over the picture; cells halve from octave to octave.
    double cloud(double u, double v, int cellsX, int cellsY, int octaves = 5, double fade = 0.5) const;

    struct Cell
    {
        double near;  // distance to the nearest centre, in cells
        double edge;  // how far behind the second one is: 0 on the border
        double value; // 0 to 1, the same in the whole cell
    };
    Cell cell(double u, double v, int cellsX, int cellsY, double jitter = 1) const;

private:
    quint32 m_seed;
};

constexpr double pi = std::numbers::pi;

inline double mix(double a, double b, double part)
{
    return a + (b - a) * part;
}
inline double step(double from, double to, double value) // smooth between both
{
    const double t = std::clamp((value - from) / (to - from), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

struct Tone
{
    double r = 0, g = 0, b = 0; // 0 to 255
    Tone(double red, double green, double blue) : r(red), g(green), b(blue) {}
    Tone(QRgb color) : r(qRed(color)), g(qGreen(color)), b(qBlue(color)) {}
    Tone operator*(double factor) const { return {r * factor, g * factor, b * factor}; }
    Tone operator+(double value) const { return {r + value, g + value, b + value}; }
    QRgb rgb(double alpha = 1) const
    {
        const auto byte = [](double value) { return std::clamp(int(std::lround(value)), 0, 255); };
        return qRgba(byte(r), byte(g), byte(b), byte(alpha * 255));
    }
};
inline Tone mix(const Tone &a, const Tone &b, double part)
{
    return {mix(a.r, b.r, part), mix(a.g, b.g, part), mix(a.b, b.b, part)};
}

// Asks for every pixel, on all cores; u and v are its middle, 0 to 1.
QImage paintPixels(QSize size, const std::function<QRgb(double u, double v)> &color);
QImage paintGrey(QSize size, const std::function<double(double u, double v)> &grey); // 0 to 255

// Light from the upper left on a grey height map that repeats: 128 where it is flat.
QImage relief(const QImage &heights, double strength);
// The greys moved so that their mean is 128 and most of them lie within the range around it.
QImage levelled(const QImage &grey, double range = 30);
