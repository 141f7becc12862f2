/*
 * Describes the filters that change colors, most of them pixel by pixel, and prepares their work.
 * colorFilters lists them, and color joins the menu data with a function that turns the entered
 * values into a job. Curves become one table for the three channels, other color changes run
 * directly on the image, and the RGB shift alone asks for pixels around the part it works on. Auto
 * contrast has to count the picture before its curves can be made, and does so while preparing.
 * Jobs keep copies of what they need and share no state.
 */
#include "imaging/Parallel.h"
#include "imaging/effects/EffectValues.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/filters/Filters.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Detail.h"

#include <mutex>

using namespace Qt::StringLiterals;

namespace engine {

using adjust::Curve;
using adjust::ToneTable;
using effects::FilterType;

namespace {

using Prepare = std::function<Result<FilterJob>(const ParamValues &, const FilterSource &)>;

// Leaves number and works as FilterElement sets them. onlyColor changes works afterwards where a
// filter makes no sense for grey.
FilterElement color(const QString &plugin, const Caption &name, QList<ParamSpec> params, Prepare prepare)
{
    FilterElement filter;
    filter.plugin = plugin;
    filter.name = name;
    filter.place = u"Color"_s;
    filter.shrinks = true;
    filter.params = std::move(params);
    filter.prepare = std::move(prepare);
    return filter;
}

// Grey pictures have no colours to change.
FilterElement onlyColor(FilterElement filter)
{
    filter.works = FilterDepth::Color;
    return filter;
}

// For changes that look at one pixel at a time, hence the reach of 0. The same change is given in
// two forms: one takes an image and returns it, the other works on an image in place. Both must
// give the same result, which is why they are made from one function.
FilterJob changing(std::function<void(QImage &)> change)
{
    return {0,
            [change](QImage around, QPoint) {
                // around is a copy of its own, so changing it leaves the caller's picture as it
                // was.
                change(around);
                return around;
            },
            change};
}

// One table for all pixels, made once.
FilterJob toned(const FilterSource &source, const std::array<Curve, 3> &curves)
{
    // The table is made for 8 or 16 bits according to the source, so the job fits pixels of that
    // type alone.
    return changing(ToneTable(source.pixels.type() == PixelType::Rgba16, curves));
}

// Turns a rule for one curve into a prepare function. The curve is worked out when the values are
// known, and used for red, green and blue alike.
Prepare withCurve(std::function<Curve(const ParamValues &)> curve)
{
    return [curve = std::move(curve)](const ParamValues &values, const FilterSource &source) -> Result<FilterJob> {
        const Curve all = curve(values);
        return toned(source, {all, all, all});
    };
}

// The look that pictures on boards have as an effect.
Prepare ofEffect(effects::FilterType type)
{
    return [type](const ParamValues &values, const FilterSource &source) -> Result<FilterJob> {
        // The effect is a temporary here and ends with this statement, so the function from
        // OfEachPixel has to hold by itself whatever it needs.
        return changing(effects::makeEffect(type, values.all(), source.pixels.size())
                            ->OfEachPixel(source.pixels.type() == PixelType::Rgba16));
    };
}

// For changes that compare or mix the channels, which a separate curve for each channel cannot do.
// The values are copied into the job, because it runs after prepare has returned.
Prepare withColors(std::function<void(const ParamValues &, QImage &)> change)
{
    return [change = std::move(change)](const ParamValues &values, const FilterSource &) -> Result<FilterJob> {
        return changing([change, values](QImage &image) { change(values, image); });
    };
}

// Counts how often each value occurs in each channel, finds the range that is left after clipping,
// and stretches it with a curve. Only the counting may use the full picture; the table is made for
// the source that the job will work on.
Result<FilterJob> autoContrast(const ParamValues &values, const FilterSource &source)
{
    // A smaller copy has lost the grain of a photograph, and with it the darkest and lightest pixels.
    const FilterSource &counted = source.fullSize ? *source.fullSize : source;
    // The braces set every counter to zero, which the adding below relies on.
    adjust::Levels levels{};
    const QRect tiles = counted.pixels.tilesAt(counted.area);
    std::mutex lock;
    parallelFor(tiles.height(), [&](int row) {
        // One row of tiles, cut to the area so that pixels outside are not counted. If tiles were
        // 256 high and the area began at y = 300, the first strip would start at 256 and be cut to
        // 300.
        const QRect strip(counted.area.left(), (tiles.top() + row) * Tiles::Side, counted.area.width(), Tiles::Side);
        const adjust::Levels part = adjust::levelsOf(counted.pixels.image(strip & counted.area));
        // The strips are counted side by side without the lock; only adding to the shared levels
        // needs it. The order in which they finish does not matter for the sums.
        const std::lock_guard adding(lock);
        for (int c = 0; c < 3; ++c)
            for (int v = 0; v < 256; ++v)
                levels[c][v] += part[c][v];
    });
    // From a percentage to a fraction: 0.5 % becomes 0.005.
    const double share = values.number(u"clip"_s) / 100;
    std::array<Curve, 3> curves;
    // all starts turned around, so that the first channel's range replaces it. Ranges of 10 to
    // 200, 20 to 240 and 5 to 180 give 5 to 240 together.
    std::pair<int, int> all = {255, 0}, range[3];
    for (int c = 0; c < 3; ++c) {
        range[c] = adjust::rangeOf(levels[c], share);
        all = {std::min(all.first, range[c].first), std::max(all.second, range[c].second)};
    }
    for (int c = 0; c < 3; ++c) {
        // One range for the three channels gives them the same curve. With a range for each they
        // are stretched differently, which can also shift the tint of the picture.
        const auto [low, high] = values.flag(u"perChannel"_s) ? range[c] : all;
        curves[c] = adjust::stretch(low, high);
    }
    return toned(source, curves);
}

// "x,y;x,y": the points of a curve. What is no pair of numbers is left out.
Curve curveOf(const QString &text)
{
    // Numbers outside 0 to 255 are moved to the nearest end and not dropped: "0,0;300,40;x,5"
    // gives the points (0, 0) and (255, 40), and the last pair is left out.
    std::vector<std::pair<double, double>> points;
    for (const QString &pair : text.split(u';', Qt::SkipEmptyParts)) {
        bool x = false, y = false;
        const std::pair point{pair.section(u',', 0, 0).toDouble(&x), pair.section(u',', 1, 1).toDouble(&y)};
        if (x && y)
            points.emplace_back(std::clamp(point.first, 0.0, 255.0), std::clamp(point.second, 0.0, 255.0));
    }
    // Without a single usable point the curve changes nothing, so an empty text is allowed.
    return points.empty() ? Curve([](double v) { return v; }) : adjust::smooth(points);
}

Result<FilterJob> toneCurve(const ParamValues &values, const FilterSource &source)
{
    // points0 holds for the three channels and is joined with the curve of each: points1 for red,
    // points2 for green and points3 for blue.
    const Curve all = curveOf(values.text(u"points0"_s));
    std::array<Curve, 3> curves;
    for (int c = 0; c < 3; ++c)
        curves[c] = adjust::then(all, curveOf(values.text(u"points%1"_s.arg(c + 1))));
    return toned(source, curves);
}

// Moves each channel by its own distance. The distances are entered for the full picture and
// scaled down with a smaller copy.
Result<FilterJob> shifted(const ParamValues &values, const FilterSource &source)
{
    QPoint by[3];
    int reach = 0;
    for (int c = 0; c < 3; ++c) {
        // The letter completes the key, as in dxR or dyB, so the keys in colorFilters must end in
        // the same letters.
        const QChar name = u"RGB"[c];
        by[c] = QPoint(values.whole(u"dx"_s + name), values.whole(u"dy"_s + name)) * source.scale;
        // The job needs as many pixels around it as the longest move along one axis. With red at
        // -40 across, blue at 10 down and a scale of 0.5, the moves are 20 and 5 pixels, and the
        // reach is 20.
        reach = std::max({reach, std::abs(by[c].x()), std::abs(by[c].y())});
    }
    return FilterJob{reach, [=](const QImage &around, QPoint) { return detail::shifted(around, by[0], by[1], by[2]); }};
}

} // namespace

QList<FilterElement> colorFilters()
{
    using namespace spec;
    // These rows go both ways from 0, the middle.
    const auto percent = [](const char16_t *key, const char16_t *ja, const char16_t *en) {
        return whole(key, ja, en, 0, -100, 100);
    };
    const auto points = [](const char16_t *key, const char16_t *ja, const char16_t *en) {
        // The starting text is a straight line from corner to corner, so a new curve leaves the
        // picture as it is until a point is moved.
        ParamSpec curve = text(key, ja, en, u"0,0;255,255");
        curve.form = ParamForm::Curve;
        return curve;
    };
    // The keys have to match what the prepare function beside them reads: effects get all values
    // by key, the others ask for theirs by name. Filters wrapped in onlyColor are marked as
    // working on color pictures.
    return {
        color(u"qxEBrightnessContrast"_s, {u"明るさ・コントラスト"_s, u"Brightness and Contrast"_s},
              {percent(u"sl_brightness", u"明るさ(&B)", u"Brightness"),
               percent(u"sl_contrast", u"コントラスト(&C)", u"Contrast")},
              ofEffect(FilterType::BrtCnt)),
        color(u"qxEAutoContrast"_s, {u"自動コントラスト"_s, u"Auto Contrast"_s},
              {number(u"clip", u"切り捨て", u"Clipping", 0.5, 0, 5, u"%"),
               flag(u"perChannel", u"チャンネルごとに調整", u"Each channel alone", false)},
              autoContrast),
        color(u"qxEToneCurve"_s, {u"トーンカーブ"_s, u"Tone Curve"_s},
              {points(u"points0", u"全体", u"All"), points(u"points1", u"赤", u"Red"),
               points(u"points2", u"緑", u"Green"), points(u"points3", u"青", u"Blue")},
              toneCurve),
        color(u"qxEGamma"_s, {u"ガンマ補正"_s, u"Gamma"_s}, {number(u"gamma", u"ガンマ", u"Gamma", 1, 0.1, 10, u"", 2)},
              withCurve([](const ParamValues &v) { return adjust::gamma(v.number(u"gamma"_s)); })),
        onlyColor(color(u"qxEColorBalance"_s, {u"カラーバランス"_s, u"Color Balance"_s},
                        {percent(u"sl_r", u"赤(&R)", u"Red"), percent(u"sl_g", u"緑(&G)", u"Green"),
                         percent(u"sl_b", u"青(&B)", u"Blue")},
                        ofEffect(FilterType::ClrBlc))),
        color(u"qxEHSB"_s, {u"色相・彩度・輝度"_s, u"Hue, Saturation, Brightness"_s},
              {whole(u"sl_h", u"色相(&H)", u"Hue", 0, -180, 180, u"°"), percent(u"sl_s", u"彩度(&S)", u"Saturation"),
               percent(u"sl_b", u"輝度(&B)", u"Brightness")},
              ofEffect(FilterType::HSB)),
        onlyColor(color(u"qxEMonotone"_s, {u"モノトーン"_s, u"Monotone"_s},
                        {choice(u"rd_color", u"基本色(&C)", u"Color", 1,
                                {{u"レッド"_s, u"Red"_s},
                                 {u"イエロー"_s, u"Yellow"_s},
                                 {u"グリーン"_s, u"Green"_s},
                                 {u"シアン"_s, u"Cyan"_s},
                                 {u"ブルー"_s, u"Blue"_s},
                                 {u"マゼンタ"_s, u"Magenta"_s}},
                                1),
                         whole(u"sl_color", u"色調補正(&H)", u"Shade", 0, -15, 15)},
                        ofEffect(FilterType::Monotn))),
        onlyColor(color(u"qxESepia"_s, {u"セピア"_s, u"Sepia"_s},
                        {whole(u"sl_color", u"色調補正(&H)", u"Shade", 0, -20, 20)}, ofEffect(FilterType::Sepia))),
        color(u"qxENegative"_s, {u"ネガポジ反転"_s, u"Negative"_s}, {},
              withCurve([](const ParamValues &) { return adjust::negative(); })),
        color(u"qxEPosterization"_s, {u"ポスタリゼーション"_s, u"Posterize"_s},
              {whole(u"levels", u"階調数", u"Levels", 4, 2, 64)},
              withCurve([](const ParamValues &v) { return adjust::posterize(v.whole(u"levels"_s)); })),
        color(u"qxESolarization"_s, {u"ソラリゼーション"_s, u"Solarize"_s},
              {whole(u"threshold", u"しきい値", u"Threshold", 128, 0, 255)},
              withCurve([](const ParamValues &v) { return adjust::solarize(v.whole(u"threshold"_s)); })),
        onlyColor(
            color(u"qxERGBMaxMin"_s, {u"RGB最大・最小"_s, u"RGB Max and Min"_s},
                  {choice(u"mode", u"残す値", u"Keep", 0, {{u"最大"_s, u"Largest"_s}, {u"最小"_s, u"Smallest"_s}})},
                  withColors([](const ParamValues &v, QImage &image) {
                      // Choice 0 keeps the largest of the three values and choice 1 the smallest,
                      // so the order of the two captions must stay.
                      adjust::keepExtreme(image, v.whole(u"mode"_s) == 0);
                  }))),
        color(u"qxERGBMove"_s, {u"RGBずらし"_s, u"RGB Shift"_s},
              {whole(u"dxR", u"赤 横", u"Red, across", 0, -100, 100, u"px"),
               whole(u"dyR", u"赤 縦", u"Red, down", 0, -100, 100, u"px"),
               whole(u"dxG", u"緑 横", u"Green, across", 0, -100, 100, u"px"),
               whole(u"dyG", u"緑 縦", u"Green, down", 0, -100, 100, u"px"),
               whole(u"dxB", u"青 横", u"Blue, across", 0, -100, 100, u"px"),
               whole(u"dyB", u"青 縦", u"Blue, down", 0, -100, 100, u"px")},
              shifted),
    };
}

} // namespace engine
