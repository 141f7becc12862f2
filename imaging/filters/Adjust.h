#pragma once

#include <QImage>

#include <array>
#include <functional>
#include <vector>

// Colours and tones, pixel by pixel. Pictures are RGBA8888, RGBA64 or Grayscale8 (see Samples.h); opacity stays.
namespace adjust {

using Curve = std::function<double(double value)>; // 0 to 255 on both sides, also for 16 bits

// The same curve for all values of a channel, worked out once and then looked up.
class ToneTable
{
public:
    enum Of { Channels, Gray }; // Gray: what comes in is (299 R + 587 G + 114 B) / 1000; pictures without colours stay

    ToneTable(bool deep, const Curve &all, Of what = Channels) : ToneTable(deep, std::array{all, all, all}, what) {}
    ToneTable(bool deep, const std::array<Curve, 3> &channels, Of what = Channels);
    void apply(QImage &image) const;
    void operator()(QImage &image) const { apply(image); }

private:
    std::array<std::vector<quint16>, 3> m_tables;
    Of m_what;
};

Curve brightness(double b); // −1 to 1: v + 128 b
Curve contrast(double c);   // −1 to 1, around the middle
Curve gamma(double g);      // above 1 lightens
Curve posterize(int levels);
Curve solarize(int threshold);
Curve negative();
Curve stretch(double low, double high);                             // low becomes 0, high 255
Curve smooth(const std::vector<std::pair<double, double>> &points); // through points, without overshoot
Curve then(const Curve &first, const Curve &second);                // each result clamped

std::array<Curve, 3> tint(double degrees, double saturation);    // one hue for greys, as light as they were
ToneTable sepia(bool deep, double degrees);                      // away from the usual brown
ToneTable monotone(bool deep, int color, double degrees);        // 1 to 6: red, yellow, green, cyan, blue, magenta
void shiftHsl(QImage &image, double degrees, double saturation); // saturation −1 to 1
void keepExtreme(QImage &image, bool largest);                   // only the largest or smallest channel stays

// How often each of 256 levels occurs: red, green, blue; transparent pixels do not count.
using Levels = std::array<std::array<quint64, 256>, 3>;
Levels levelsOf(const QImage &image);
// The levels beyond which a share of all pixels lies at either end.
std::pair<int, int> rangeOf(const std::array<quint64, 256> &levels, double share);

} // namespace adjust
