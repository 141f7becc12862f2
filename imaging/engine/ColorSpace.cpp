/*
 * Converts RGB from 0 to 255 into the numbers of each colour model and back. FromRGB fills values,
 * ToRGB computes from an array handed to it, and GetChannelColor makes such an array with one
 * channel brought out. The matrix kinds share one multiplication; HLS and HSV share the hue, but
 * split up saturation and brightness in their own ways.
 */
#include "imaging/engine/ColorSpace.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

double within(double v)
{
    return std::clamp(v, 0.0, 255.0);
}

// The hue of a colour whose channels are not all equal, in degrees.
double hueOf(double r, double g, double b, double max, double min)
{
    // The caller rules out max == min, which would divide by 0. The strongest channel picks the
    // third of the circle, and the other two the place around it: for 255, 0, 128 that is 60 *
    // -128/255 = -30.12, wrapped to 329.88.
    const double d = max - min;
    double hue = 60 * (max == r ? (g - b) / d : max == g ? 2 + (b - r) / d : 4 + (r - g) / d);
    if (hue < 0)
        hue += 360;
    return hue > 360 ? hue - 360 : hue;
}

// One channel's course around the circle: it climbs from low to high over the first 60 degrees,
// stays there until 180, falls until 240 and then stays low. HLS reads it three times, 120 degrees
// apart. One turn is added or taken off at most.
double fromHue(double low, double high, double hue)
{
    if (hue > 360)
        hue -= 360;
    if (hue < 0)
        hue += 360;
    if (hue < 60)
        return low + (high - low) * hue / 60;
    if (hue < 180)
        return high;
    return hue < 240 ? low + (high - low) * (240 - hue) / 60 : low;
}

// Each row makes one result from the three inputs. The ranges given in Init follow from these
// rows: 255 * (0.4305 + 0.3415 + 0.1784) = 242.352 is the largest X.
constexpr double fromItu[3][3] = {{0.4305, 0.3415, 0.1784}, {0.222, 0.7067, 0.0713}, {0.0202, 0.1295, 0.9394}};
constexpr double toItu[3][3] = {{3.0527, -1.3928, -0.4759}, {-0.9689, 1.8756, 0.0417}, {0.0585, -0.2286, 1.069}};
constexpr double from709[3][3] = {{0.412, 0.358, 0.18}, {0.213, 0.715, 0.072}, {0.019, 0.119, 0.95}};
constexpr double to709[3][3] = {{3.241, -1.537, -0.499}, {-0.969, 1.876, 0.042}, {0.056, -0.204, 1.057}};
constexpr double from601[3][3] = {{0.6069, 0.1735, 0.2003}, {0.2989, 0.5866, 0.1145}, {0, 0.0661, 1.1162}};
constexpr double to601[3][3] = {{1.9104, -0.5338, -0.2891}, {-0.9844, 1.9985, -0.0279}, {0.0585, -0.1187, 0.9017}};
constexpr double fromYuv[3][3] = {{0.299, 0.587, 0.114}, {-0.1686, -0.3311, 0.4997}, {0.4998, -0.4185, -0.0813}};
constexpr double toYuv[3][3] = {{1, 0, 1.4026}, {1, -0.3444, -0.7144}, {1, 1.773, 0}};

const QString aboutXyz = u"XYZはRGBのスペクトル３刺激値を扱いやすく調整した形式です。"_s;
const QStringList xyz = {u"X"_s, u"Y"_s, u"Z"_s};
const QStringList cmy = {u"シアン"_s, u"マゼンタ"_s, u"黄"_s};

} // namespace

void CQXColorSpace::describe(const QString &title, const QString &text, const QStringList &shorts,
                             const QStringList &longs, const std::vector<double> &low, const std::vector<double> &high)
{
    name = title, description = text, shortNames = shorts, labels = longs, minimum = low, maximum = high;
}

void CQXColorSpace::alone(double out[], int channel) const
{
    if (channel < 0 || channel >= ChannelCount())
        return;
    for (int i = 0; i < ChannelCount(); ++i)
        out[i] = i == channel ? values[i] : 0;
}

void QXCS_RGB::Init()
{
    describe(u"RGB"_s, u"RGBは加法混色の3原色です。"_s, {u"R"_s, u"G"_s, u"B"_s}, {u"赤"_s, u"緑"_s, u"青"_s},
             {0, 0, 0}, {255, 255, 255});
}

void QXCS_RGB::FromRGB(double r, double g, double b)
{
    values = {r, g, b};
}

void QXCS_RGB::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    r = within(v[0]), g = within(v[1]), b = within(v[2]);
}

void LinearColorSpace::FromRGB(double r, double g, double b)
{
    for (int i = 0; i < 3; ++i)
        values[i] = m_from[i][0] * r + m_from[i][1] * g + m_from[i][2] * b;
}

void LinearColorSpace::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    // All inputs are read before anything is written, so r, g and b may lie in v itself.
    const double x = v[0], y = v[1], z = v[2];
    double *out[3] = {&r, &g, &b};
    for (int i = 0; i < 3; ++i)
        *out[i] = within(m_to[i][0] * x + m_to[i][1] * y + m_to[i][2] * z);
}

QXCS_XYZ_ITU::QXCS_XYZ_ITU() : LinearColorSpace(fromItu, toItu)
{
    QXCS_XYZ_ITU::Init();
}

void QXCS_XYZ_ITU::Init()
{
    describe(u"CIE XYZ (ITU)"_s, aboutXyz, xyz, xyz, {0, 0, 0}, {242.352, 255, 277.7205});
}

QXCS_XYZ_CCIR709::QXCS_XYZ_CCIR709() : LinearColorSpace(from709, to709)
{
    QXCS_XYZ_CCIR709::Init();
}

void QXCS_XYZ_CCIR709::Init()
{
    describe(u"CIE XYZ (CCIR709)"_s, aboutXyz, xyz, xyz, {0, 0, 0}, {242.25, 255, 277.44});
}

QXCS_XYZ_CCIR601::QXCS_XYZ_CCIR601() : LinearColorSpace(from601, to601)
{
    QXCS_XYZ_CCIR601::Init();
}

void QXCS_XYZ_CCIR601::Init()
{
    describe(u"CIE XYZ(CCIR601-1)"_s, aboutXyz, xyz, xyz, {0, 0, 0}, {250.0785, 255, 301.4865});
}

QXCS_YUV::QXCS_YUV() : LinearColorSpace(fromYuv, toYuv)
{
    QXCS_YUV::Init();
}

void QXCS_YUV::Init()
{
    // Both chroma ranges lie around 0: U reaches 0.4997 * 255 = 127.4235 either way, V 0.4998 *
    // 255 = 127.449.
    describe(
        u"YUV(YCbCr)"_s,
        u"YUV,YCbCrは、テレビ信号やJPEG画像などで使用される形式です。YIQもほぼ同様の形式です。\n（この形式は変換式が氾濫しているため、期待する数値が得られない場合があります）"_s,
        {u"Y"_s, u"U(Cb)"_s, u"V(Cr)"_s}, {u"明度"_s, u"色差１"_s, u"色差２"_s}, {0, -127.4235, -127.449},
        {255, 127.4235, 127.449});
}

void QXCS_YUV::GetChannelColor(double out[], int channel) const
{
    alone(out, channel);
    // With luma 0 a negative U would leave a little green and nothing else; at 128, U = -100 gives
    // red 128, green 162 and blue 0.
    if (channel == 1 || channel == 2)
        out[0] = 128;
}

void QXCS_HLS::Init()
{
    describe(
        u"HLS"_s,
        u"HLSは色合い、鮮やかさ、明るさと言った感覚的に理解しやすい要素で色を表現します。\n２つの円錐の底面を貼り合わせた形状の図で表現されます。"_s,
        {u"H"_s, u"L"_s, u"S"_s}, {u"色相"_s, u"明度"_s, u"彩度"_s}, {0, 0, 0}, {360, 1, 1});
}

void QXCS_HLS::FromRGB(double r, double g, double b)
{
    r /= 255, g /= 255, b /= 255;
    const double max = std::max({r, g, b}), min = std::min({r, g, b}), light = (max + min) / 2;
    // Grey has to be caught first: hueOf would divide by 0, and so would the saturation of black
    // or white. The divisor is the widest spread that this lightness allows, so saturation stays
    // within 0 and 1.
    if (max == min)
        values = {NoHue, light, 0};
    else
        values = {hueOf(r, g, b, max, min), light, (max - min) / (light <= 0.5 ? max + min : 2 - max - min)};
}

void QXCS_HLS::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    const double h = v[0], l = v[1], s = v[2];
    const double high = l <= 0.5 ? l * (1 + s) : l + s - l * s, low = 2 * l - high;
    // A grey made by FromRGB has saturation 0 and ends here, before its NoHue is used as an angle.
    if (s == 0) {
        r = g = b = l * 255;
        return;
    }
    r = 255 * fromHue(low, high, h + 120), g = 255 * fromHue(low, high, h), b = 255 * fromHue(low, high, h - 120);
}

void QXCS_HLS::GetChannelColor(double out[], int channel) const
{
    // Hue is shown at full saturation and half lightness, where it is purest; lightness as grey;
    // saturation on hue 0, which is red.
    const double colors[3][3] = {
        {values[0], 0.5 * maximum[1], maximum[2]}, {0, values[1], 0}, {0, 0.5 * maximum[1], values[2]}};
    if (channel >= 0 && channel < 3)
        std::copy_n(colors[channel], 3, out);
}

void QXCS_HSV::Init()
{
    describe(
        u"HSV"_s,
        u"HSVは色合い、鮮やかさ、明るさと言った感覚的に理解しやすい要素で色を表現します。\n円錐の図で表現されます。"_s,
        {u"H"_s, u"S"_s, u"V"_s}, {u"色相"_s, u"彩度"_s, u"明度"_s}, {0, 0, 0}, {360, 1, 1});
}

void QXCS_HSV::FromRGB(double r, double g, double b)
{
    r /= 255, g /= 255, b /= 255;
    const double max = std::max({r, g, b}), min = std::min({r, g, b}), s = max == 0 ? 0 : (max - min) / max;
    values = {s == 0 ? NoHue : hueOf(r, g, b, max, min), s, max};
}

void QXCS_HSV::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    const double s = v[1], value = v[2];
    if (s == 0) {
        r = g = b = value * 255;
        return;
    }
    // 360 counts as 0. The whole part of h is one of six sectors, the rest the way through it: hue
    // 30 at full saturation and value gives i = 0, f = 0.5, t = 0.5, and so 255, 127.5, 0.
    const double h = (v[0] >= 360 ? v[0] - 360 : v[0]) / 60;
    const int i = int(std::floor(h));
    const double f = h - i, p = value * (1 - s), q = value * (1 - s * f), t = value * (1 - s * (1 - f));
    const double sectors[6][3] = {{value, t, p}, {q, value, p}, {p, value, t},
                                  {p, q, value}, {t, p, value}, {value, p, q}};
    // Outside the six sectors, as for a hue of -10, r, g and b keep what they had.
    if (i < 0 || i > 5)
        return;
    r = 255 * sectors[i][0], g = 255 * sectors[i][1], b = 255 * sectors[i][2];
}

void QXCS_HSV::GetChannelColor(double out[], int channel) const
{
    const double colors[3][3] = {{values[0], maximum[1], maximum[2]}, {0, values[1], maximum[2]}, {0, 0, values[2]}};
    if (channel >= 0 && channel < 3)
        std::copy_n(colors[channel], 3, out);
}

void QXCS_HSB::Init()
{
    // Has to run first, since it would overwrite what is set below.
    QXCS_HSV::Init();
    shortNames = {u"H"_s, u"S"_s, u"B"_s};
    description =
        u"HSBは色相、彩度、明るさと言った感覚的に理解しやすい要素で色を表現します。\n２つの円錐の底面を貼り合わせた形状の図で表現されます。"_s;
}

void QXCS_CMY::Init()
{
    describe(u"CMY"_s, u"CMYは減法混色の３原色です。\n（RGBは加法混色の３原色です。）"_s, {u"C"_s, u"M"_s, u"Y"_s}, cmy,
             {0, 0, 0}, {255, 255, 255});
}

void QXCS_CMY::FromRGB(double r, double g, double b)
{
    values = {255 - r, 255 - g, 255 - b};
}

void QXCS_CMY::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    const double c = v[0], m = v[1], y = v[2];
    r = 255 - c, g = 255 - m, b = 255 - y;
}

void QXCS_CMYK::Init()
{
    describe(
        u"CMYK"_s,
        u"CMYKは減法混色の３原色に黒を追加したものです。\nカラープリンタのインクやトナーの混合割合に対応します。"_s,
        {u"C"_s, u"M"_s, u"Y"_s, u"K"_s}, cmy + QStringList{u"黒"_s}, {0, 0, 0, 0}, {255, 255, 255, 255});
}

void QXCS_CMYK::FromRGB(double r, double g, double b)
{
    // Black takes up the distance of the brightest channel from 255, so at least one of the inks
    // is 0. 100, 150, 50 gives k = 105 and 50, 0, 100; the way back adds k to each again.
    const double k = 255 - std::max({r, g, b});
    values = {255 - r - k, 255 - g - k, 255 - b - k, k};
}

void QXCS_CMYK::ToRGB(double &r, double &g, double &b, const double v[]) const
{
    const double c = v[0], m = v[1], y = v[2], k = v[3];
    r = 255 - (c + k), g = 255 - (m + k), b = 255 - (y + k);
}

} // namespace engine
