/*
 * Changes colours and tones of pictures pixel by pixel and counts how often levels occur. Changes
 * that treat a channel by its own value, or by the pixel's grey, are built as curves, joined with
 * then() and worked out once into a ToneTable, so a pixel costs only look-ups. Changes that need
 * all three channels together, such as turning the hue, compute on the pixels directly. Both ways
 * first bring the picture to one of the normal formats and then pass its rows through forRows(),
 * which spreads them over the cores and leaves other holders of the picture untouched. Curves may
 * leave 0 to 255 and are clamped where they are joined or tabulated.
 */
#include "imaging/filters/Adjust.h"

#include "imaging/Hot.h"
#include "imaging/Parallel.h"
#include "imaging/filters/Samples.h"

#include <cmath>

namespace adjust {

namespace {

// Curves may overshoot; without this the conversion to quint16 would be given values it cannot
// hold.
double within(double v)
{
    return std::clamp(v, 0.0, 255.0);
}

// Runs change over rows of pixels on all cores, in place or, when others hold the picture too, in a copy.
template <class Change>
void forRows(QImage &image, const Change &change)
{
    image = samples::normal(image);
    // Holding the old pixels here allows a fresh, unfilled picture to take their place, and the
    // rows are then copied by the same threads that change them, not by one thread beforehand when
    // the picture detaches.
    const QImage shared = image.isDetached() ? QImage() : image;
    if (!shared.isNull())
        image = QImage(shared.size(), shared.format());
    parallelRows(image, [&](int y, uchar *row) {
        if (!shared.isNull())
            std::copy_n(shared.constScanLine(y), shared.bytesPerLine(), row);
        change(row);
    });
}

// change(r, g, b) on numbers from 0 to 1.
template <class T, class Change>
AlwaysInline void eachColor(T *p, int count, const Change &change)
{
    constexpr float top = sizeof(T) == 1 ? 255 : 65535;
    for (int x = 0; x < count; ++x, p += 4) {
        float rgb[3] = {p[0] / top, p[1] / top, p[2] / top};
        change(rgb);
        // Clamped before the conversion, as a float outside the range of T has no defined result;
        // adding 0.5 rounds to the nearest. The fourth value, opacity, is not touched.
        for (int c = 0; c < 3; ++c)
            p[c] = T(std::clamp(rgb[c], 0.f, 1.f) * top + 0.5f);
    }
}

template <class Change>
void forColors(QImage &image, const Change &change)
{
    // Has to come first: the number of channels and the depth asked for below are those of the
    // normal format. Pictures without colours are left as they are.
    image = samples::normal(image);
    if (samples::channels(image) == 1)
        return;
    const int width = image.width();
    if (samples::isDeep(image))
        forRows(image, [&](uchar *row) { eachColor(reinterpret_cast<quint16 *>(row), width, change); });
    else
        forRows(image, [&](uchar *row) { eachColor(row, width, change); });
}

// One channel of an HSL colour, with hue running from 0 to 1 and wrapped by floor(), so −1/3
// counts as 2/3. The value climbs from low to high in the first sixth, stays there until one half,
// falls until two thirds and then rests at low. A hue of 1/12 gives the middle between the two.
float fromHue(float low, float high, float hue)
{
    hue -= std::floor(hue);
    if (hue * 6 < 1)
        return low + (high - low) * hue * 6;
    if (hue * 2 < 1)
        return high;
    return hue * 3 < 2 ? low + (high - low) * (2 / 3.f - hue) * 6 : low;
}

void fromHsl(float h, float s, float l, float *rgb)
{
    // The formula changes at one half so that high never passes 1: lightness 1 gives 1 for both
    // ends, which is white. Hue 0, saturation 1 and lightness 0.5 give high 1 and low 0, so red is
    // 1 and the others 0.
    const float high = l <= 0.5f ? l * (1 + s) : l + s - l * s, low = 2 * l - high;
    rgb[0] = fromHue(low, high, h + 1 / 3.f);
    rgb[1] = fromHue(low, high, h);
    rgb[2] = fromHue(low, high, h - 1 / 3.f);
}

// The tables need 65536 entries, one for any value a channel can hold; opacity in p[3] stays.
Hot void lookUp16(quint16 *p, int count, const quint16 *r, const quint16 *g, const quint16 *b)
{
    for (int x = 0; x < count; ++x, p += 4) {
        p[0] = r[p[0]];
        p[1] = g[p[1]];
        p[2] = b[p[2]];
    }
}

// A whole pixel at a time: little-endian, red lowest.
Hot void lookUp8(quint32 *p, int count, const quint16 *r, const quint16 *g, const quint16 *b)
{
    for (int x = 0; x < count; ++x) {
        const quint32 v = p[x];
        // Table values must not exceed 255, or they would spill into the next channel; the
        // constructor's clamping sees to that for tables that are not deep. The mask keeps
        // opacity.
        p[x] = r[v & 255] | quint32(g[v >> 8 & 255]) << 8 | quint32(b[v >> 16 & 255]) << 16 | (v & 0xff000000);
    }
}

template <class T>
Hot void lookUpGray(T *p, int count, const quint16 *r, const quint16 *g, const quint16 *b)
{
    for (int x = 0; x < count; ++x, p += 4) {
        // The weights add up to 1000, so the grey never passes the largest channel value and stays
        // inside the table; 500 rounds. Pure red of 255 gives 76745 / 1000 = 76. In 16 bits the
        // sum is at most 65535500, which fits 32 bits.
        const quint32 gray = (299u * p[0] + 587u * p[1] + 114u * p[2] + 500) / 1000;
        p[0] = T(r[gray]);
        p[1] = T(g[gray]);
        p[2] = T(b[gray]);
    }
}

AlwaysInline float smaller(float a, float b)
{
    return a < b ? a : b;
}
AlwaysInline float larger(float a, float b)
{
    return a < b ? b : a;
}

// Hue and saturation in HSL without a branch, for many pixels at once: every case is worked out, then one is taken.
template <class T>
Hot void shiftRow(T *p, int count, float turn, float factor)
{
    constexpr float top = sizeof(T) == 1 ? 255 : 65535;
    constexpr int block = 64;
    // The channels lie apart here, 64 pixels at a time, so that the loop in the middle does the
    // same arithmetic on neighbouring floats.
    float c[3][block];
    for (int from = 0; from < count; from += block, p += 4 * block) {
        const int n = count - from < block ? count - from : block;
        for (int i = 0; i < n; ++i)
            for (int k = 0; k < 3; ++k)
                c[k][i] = p[4 * i + k] * (1 / top);
        for (int i = 0; i < n; ++i) {
            const float r = c[0][i], g = c[1][i], b = c[2][i];
            const float high = larger(r, larger(g, b)), low = smaller(r, smaller(g, b)), span = high - low;
            const float light = (high + low) / 2, room = smaller(light, 1 - light);
            // The lower bound avoids a division by zero for greys. It lies below the smallest real
            // span, 1/65535, so colours are not affected; for greys the hue means nothing, as
            // their chroma is 0.
            const float each = 1 / larger(span, 1e-6f);
            const float ofRed = (g - b) * each, ofGreen = 2 + (b - r) * each, ofBlue = 4 + (r - g) * each;
            const float hue = (high == r ? ofRed : high == g ? ofGreen : ofBlue) * 2 + turn; // 12 all round
            // Half the distance between the largest and smallest channel, scaled. The limit keeps
            // light ± chroma within 0 to 1, however large the factor; a factor of 0 gives grey.
            const float chroma = smaller(span / 2 * factor, room);
            const float place[3] = {hue, hue + 8, hue + 4};
            for (int k = 0; k < 3; ++k) {
                // The remainder by 12, also right for negative hues. For pure red the places are
                // 0, 8 and 4, the limited terms −1, 1 and 1, and with light and chroma both 0.5
                // the result is 1, 0, 0 again.
                const float at = place[k] - 12 * std::floor(place[k] * (1 / 12.f));
                c[k][i] = light - chroma * larger(-1, smaller(smaller(at - 3, 9 - at), 1));
            }
        }
        for (int i = 0; i < n; ++i)
            for (int k = 0; k < 3; ++k)
                p[4 * i + k] = T(larger(0, smaller(c[k][i], 1)) * top + 0.5f);
    }
}

} // namespace

// The curves work in 0 to 255 at both depths; 65535 / 255 = 257 is the step between them, so the
// deep value 32896 is passed as 128. The table's size follows from deep, which must therefore
// match the depth of the pictures given to apply().
ToneTable::ToneTable(bool deep, const std::array<Curve, 3> &channels, Of what) : m_what(what)
{
    const int size = deep ? 65536 : 256;
    const double unit = deep ? 257 : 1;
    for (int c = 0; c < 3; ++c) {
        m_tables[c].resize(size);
        for (int v = 0; v < size; ++v)
            m_tables[c][v] = quint16(within(channels[c](v / unit)) * unit + 0.5);
    }
}

void ToneTable::apply(QImage &image) const
{
    const quint16 *r = m_tables[0].data(), *g = m_tables[1].data(), *b = m_tables[2].data();
    const int width = image.width();
    image = samples::normal(image);
    if (m_what == Gray) {
        if (samples::channels(image) == 4)
            forRows(image, [&, deep = samples::isDeep(image)](uchar *row) {
                deep ? lookUpGray(reinterpret_cast<quint16 *>(row), width, r, g, b) : lookUpGray(row, width, r, g, b);
            });
        return;
    }
    forRows(image, [&](uchar *row) {
        auto *deepRow = reinterpret_cast<quint16 *>(row);
        const bool deep = samples::isDeep(image);
        // Pictures with one channel go through the green table alone.
        if (samples::channels(image) == 4)
            deep ? lookUp16(deepRow, width, r, g, b) : lookUp8(reinterpret_cast<quint32 *>(row), width, r, g, b);
        else if (deep)
            std::transform(deepRow, deepRow + width, deepRow, [&](quint16 v) { return g[v]; });
        else
            std::transform(row, row + width, row, [&](uchar v) { return uchar(g[v]); });
    });
}

// The result may pass the ends: with b = 0.5 a value of 200 becomes 264, and clamping makes it
// 255.
Curve brightness(double b)
{
    return [b](double v) { return v + 128 * b; };
}

Curve contrast(double c)
{
    // Flattens down to a factor of 0.4 at −1 and steepens up to 10 at 1; both halves meet at 1
    // when c is 0.
    const double f = c < 0 ? 1 + 0.6 * c : 1 / (1 - 0.9 * c);
    return [f](double v) { return 128 + (v - 128) * f; };
}

Curve gamma(double g)
{
    // g has to be above 0. With g = 2 a value of 64 becomes about 128, while 0 and 255 stay.
    return [g](double v) { return 255 * std::pow(v / 255, 1 / g); };
}

Curve posterize(int levels)
{
    // Needs at least 2 levels because of the division by levels − 1. With 4 levels, 100 falls into
    // step 1 and becomes 85.
    return
        [levels](double v) { return std::min<double>(levels - 1, std::floor(v * levels / 256)) * 255 / (levels - 1); };
}

Curve solarize(int threshold)
{
    return [threshold](double v) { return v >= threshold ? 255 - v : v; };
}

Curve negative()
{
    return [](double v) { return 255 - v; };
}

Curve stretch(double low, double high)
{
    // An empty or reversed range changes nothing, which also avoids dividing by zero. From 50 to
    // 200, the value 125 becomes 127.5.
    return high <= low ? Curve([](double v) { return v; })
                       : Curve([=](double v) { return (v - low) * 255 / (high - low); });
}

Curve then(const Curve &first, const Curve &second)
{
    // Both curves are copied into the new one, so the arguments need not live on. The clamp in
    // between counts: adding 64 and then taking 64 away turns 250 into 255 and then 191.
    return [=](double v) { return second(within(first(v))); };
}

Curve smooth(const std::vector<std::pair<double, double>> &given)
{
    // Sorts the points and keeps the first of those with the same position, so no piece has width
    // zero. No points give the unchanged value, a single one a constant.
    std::map<double, double> sorted(given.begin(), given.end());
    if (sorted.size() < 2)
        return sorted.empty() ? Curve([](double v) { return v; })
                              : Curve([y = sorted.begin()->second](double) { return y; });
    std::vector<std::pair<double, double>> p(sorted.begin(), sorted.end());
    // Cubic pieces whose slopes are held back where the curve would leave the range of its points.
    const size_t n = p.size();
    std::vector<double> secant(n - 1), slope(n);
    for (size_t i = 0; i + 1 < n; ++i)
        secant[i] = (p[i + 1].second - p[i].second) / (p[i + 1].first - p[i].first);
    slope[0] = secant[0];
    slope[n - 1] = secant[n - 2];
    for (size_t i = 1; i + 1 < n; ++i)
        slope[i] = secant[i - 1] * secant[i] <= 0 ? 0 : (secant[i - 1] + secant[i]) / 2;
    for (size_t i = 0; i + 1 < n; ++i) {
        const double a = secant[i] ? slope[i] / secant[i] : 0, b = secant[i] ? slope[i + 1] / secant[i] : 0,
                     length = std::hypot(a, b);
        // Keeps the two slopes, measured against the secant, within a circle of radius 3, so the
        // piece does not turn back. Slopes of 3 and 4 times the secant have length 5 and become
        // 1.8 and 2.4 times.
        if (length > 3)
            slope[i] = 3 * a / length * secant[i], slope[i + 1] = 3 * b / length * secant[i];
    }
    return [p, slope](double v) {
        if (v <= p.front().first)
            return p.front().second;
        if (v >= p.back().first)
            return p.back().second;
        size_t i = 0;
        // Ends before the last point, since values at or beyond it have been answered above.
        while (v > p[i + 1].first)
            ++i;
        const double h = p[i + 1].first - p[i].first, t = (v - p[i].first) / h, t2 = t * t, t3 = t2 * t;
        // Slopes are per unit of v, hence the factor h. With both slopes 0, t = 0.5 gives the mean
        // of the two points.
        return (2 * t3 - 3 * t2 + 1) * p[i].second + (t3 - 2 * t2 + t) * h * slope[i] +
               (3 * t2 - 2 * t3) * p[i + 1].second + (t3 - t2) * h * slope[i + 1];
    };
}

void shiftHsl(QImage &image, double degrees, double saturation)
{
    image = samples::normal(image);
    if (samples::channels(image) == 1)
        return;
    // shiftRow() counts 12 steps all round, so 30 degrees are one. Saturation −1 gives factor 0, 1
    // doubles it.
    const float turn = float(degrees / 30), factor = float(1 + saturation);
    const int width = image.width();
    const bool deep = samples::isDeep(image);
    forRows(image, [=](uchar *row) {
        deep ? shiftRow(reinterpret_cast<quint16 *>(row), width, turn, factor) : shiftRow(row, width, turn, factor);
    });
}

std::array<Curve, 3> tint(double degrees, double saturation)
{
    std::array<Curve, 3> curves;
    // The incoming value serves as lightness while hue and saturation stay fixed; fromHue() wraps
    // angles outside 0 to 360.
    for (int c = 0; c < 3; ++c)
        curves[c] = [=](double v) {
            float rgb[3];
            fromHsl(float(degrees / 360), float(saturation), float(v / 255), rgb);
            return 255.0 * rgb[c];
        };
    return curves;
}

ToneTable sepia(bool deep, double degrees)
{
    std::array<Curve, 3> curves = tint(30 + degrees, 0.25);
    for (Curve &curve : curves)
        curve = then(curve, contrast(0.08));
    return ToneTable(deep, curves, ToneTable::Gray);
}

ToneTable monotone(bool deep, int color, double degrees)
{
    // Colours lie 60 degrees apart: 1 is 0° and red, 3 is 120° and green.
    return ToneTable(deep, tint(60 * (color - 1.0) + degrees, 0.22), ToneTable::Gray);
}

void keepExtreme(QImage &image, bool largest)
{
    forColors(image, [=](float *c) {
        const float kept = largest ? std::max({c[0], c[1], c[2]}) : std::min({c[0], c[1], c[2]});
        // Comparing exactly is right here, as kept is a copy of one of the three. Equal channels
        // stay together: 200, 200, 50 becomes 200, 200, 0, and greys do not change.
        for (int i = 0; i < 3; ++i)
            c[i] = c[i] == kept ? kept : 0;
    });
}

Levels levelsOf(const QImage &original)
{
    const QImage image = samples::normal(original);
    const int runs = (image.height() + 63) / 64, width = image.width();
    const bool gray = samples::channels(image) == 1, deep = samples::isDeep(image);
    // Separate counts for each run of 64 rows let the threads work without locks; 100 rows make 2
    // runs. They are added up at the end.
    std::vector<Levels> parts(runs, Levels{});
    parallelFor(runs, [&](int run) {
        Levels &levels = parts[run];
        for (int y = run * 64; y < std::min(image.height(), run * 64 + 64); ++y) {
            const uchar *row = image.constScanLine(y);
            for (int x = 0; x < width; ++x) {
                if (gray) {
                    for (auto &channel : levels)
                        ++channel[row[x]];
                } else if (deep) {
                    const auto *p = reinterpret_cast<const quint16 *>(row) + 4 * x;
                    // Deep values count by their upper byte, so 65535 falls into level 255.
                    for (int c = 0; p[3] && c < 3; ++c)
                        ++levels[c][p[c] >> 8];
                } else if (row[4 * x + 3]) {
                    for (int c = 0; c < 3; ++c)
                        ++levels[c][row[4 * x + c]];
                }
            }
        }
    });
    Levels sum{};
    for (const Levels &part : parts)
        for (int c = 0; c < 3; ++c)
            for (int v = 0; v < 256; ++v)
                sum[c][v] += part[c][v];
    return sum;
}

std::pair<int, int> rangeOf(const std::array<quint64, 256> &levels, double share)
{
    quint64 all = 0;
    for (const quint64 n : levels)
        all += n;
    const auto spare = quint64(double(all) * share);
    int low = 0, high = 255;
    // Moves up while the pixels left behind fit into the spare share. With 1000 pixels and a share
    // of 0.01, 10 are spare: 5 at level 0 are passed, 10 more at level 1 are too many, and low is
    // 1. Share 0 skips only empty levels, and without any pixels both ends become 255.
    for (quint64 passed = levels[0]; low < 255 && passed <= spare; passed += levels[low])
        ++low;
    for (quint64 passed = levels[255]; high > low && passed <= spare; passed += levels[high])
        --high;
    return {low, high};
}

} // namespace adjust
