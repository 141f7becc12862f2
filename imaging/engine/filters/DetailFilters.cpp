/*
 * Builds the list of detail filters, each with its names, its parameters and a prepare function.
 * Preparing turns the chosen values and a source into a FilterJob: how many pixels around a block
 * the work needs, and a function that makes the block from them. Most entries get their prepare
 * from filter(), which hands the scale on to a short function. Blur, sharpen, custom and mesh
 * bring their own, because they need more of the source than its scale or may refuse the values.
 * The keys in the parameter lists must match those that the functions read.
 */
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/filters/Filters.h"
#include "imaging/filters/Blur.h"
#include "imaging/filters/Detail.h"

#include <QRegularExpression>

#include <numeric>

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// On a smaller copy, at `scale`, it comes as near as it can to what the copy would show of the result.
using Make = std::function<QImage(const ParamValues &, const QImage &around, QPoint at, double scale)>;

// A length in pixels for the smaller copy, never below 1: a height of 3 at scale 0.25 gives 0.75,
// rounded to 1, and a height of 1 at 0.1 would give 0 but is raised to 1.
int scaled(int length, double scale)
{
    return std::max(1, qRound(length * scale));
}

// The reach is asked for with the values as entered, without the scale, so on a smaller copy the
// margin is rather too wide than too narrow. Only `make` learns the scale.
FilterElement filter(const QString &plugin, int number, const Caption &name, QList<ParamSpec> params,
                     std::function<int(const ParamValues &)> reach, Make make)
{
    FilterElement element;
    element.plugin = plugin;
    element.number = number;
    element.name = name;
    element.place = u"Filter"_s;
    element.params = std::move(params);
    // The job keeps its own copies of the values, the function and the scale, since both arguments
    // are references that may be gone when the blocks are made.
    element.prepare = [reach = std::move(reach), make = std::move(make)](
                          const ParamValues &values, const FilterSource &source) -> Result<FilterJob> {
        return FilterJob{reach(values), [=, scale = source.scale](const QImage &around, QPoint at) {
                             return make(values, around, at, scale);
                         }};
    };
    return element;
}

std::function<int(const ParamValues &)> fixed(int reach)
{
    return [reach](const ParamValues &) { return reach; };
}

// For filters that look as far as one of their parameters says: a radius of 5 asks for 5 pixels on
// each side.
std::function<int(const ParamValues &)> ofKey(const QString &key)
{
    return [key](const ParamValues &values) { return values.whole(key); };
}

// The scaled radius decides between the two ways, so the same setting can take either: radius 40
// gives sigma 10 at scale 0.25 and is done in blocks, but 40 at full size and is done whole.
Result<FilterJob> blurJob(const ParamValues &values, const FilterSource &source)
{
    const double sigma = values.number(u"radius"_s) * source.scale;
    // Wide blurs are worked out at once: margins around each block would cost more than the blocks.
    if (sigma > 12)
        return FilterJob{FilterJob::Everywhere, [=, progress = source.progress](const QImage &whole, QPoint) {
                             return blurred(whole, sigma, progress);
                         }};
    return FilterJob{blurReach(sigma), [=](const QImage &around, QPoint) { return blurred(around, sigma); }};
}

// As pictures on boards are sharpened.
Result<FilterJob> sharpenJob(const ParamValues &values, const FilterSource &source)
{
    // One distance serves as margin of the job and as argument of the sharpening, so the two
    // cannot drift apart. It follows from the size of the source's pixels, not from a parameter.
    const int distance = detail::neighbourOf(source.pixels.size());
    return FilterJob{distance, [=, amount = values.number(u"sl_Sharp"_s) / 100](const QImage &around, QPoint) {
                         return detail::sharpened(around, amount, distance);
                     }};
}

Result<FilterJob> customJob(const ParamValues &values, const FilterSource &source)
{
    // Runs of blanks, commas and semicolons part the numbers, so "1, 2;3" gives three. Missing
    // ones stay 0, those after the 25th are ignored, and a word that is no number among the first
    // 25 refuses the job.
    const QStringList numbers = values.text(u"matrix"_s).split(QRegularExpression(u"[\\s,;]+"_s), Qt::SkipEmptyParts);
    std::array<double, 25> matrix{};
    for (int i = 0; i < 25 && i < numbers.size(); ++i) {
        bool number = false;
        matrix[i] = numbers.at(i).toDouble(&number);
        if (!number)
            return ErrorCode::BadArgument;
    }
    if (source.scale < 1) { // all neighbours lie within one pixel there
        // The sum of all weights goes to index 12, the centre of 5 by 5, so the total weight
        // stays: 25 ones become a single 25, which a divisor of 25 still brings back to 1.
        const double all = std::accumulate(matrix.begin(), matrix.end(), 0.0);
        matrix = {};
        matrix[12] = all;
    }
    const double divisor = values.number(u"divisor"_s), offset = values.number(u"offset"_s);
    // A matrix of 5 by 5 extends two pixels from its centre, hence the reach of 2.
    return FilterJob{2,
                     [=](const QImage &around, QPoint) { return detail::convolved(around, matrix, divisor, offset); }};
}

Result<FilterJob> meshJob(const ParamValues &values, const FilterSource &source)
{
    // No neighbours are needed, but the position is: without `at`, the lines would start afresh in
    // each block. Cell and line are scaled without rounding, so a cell of 16 at scale 0.25 is 4
    // and a line of 1 is 0.25.
    return FilterJob{0, [=, color = source.paint, scale = source.scale](const QImage &around, QPoint at) {
                         return detail::mesh(around, values.whole(u"cell"_s) * scale, values.whole(u"line"_s) * scale,
                                             color, at);
                     }};
}

} // namespace

QList<FilterElement> detailFilters()
{
    using namespace spec;
    // Shared by emboss and relief. The largest height, 10, is also the fixed reach of both, so
    // raising one calls for raising the other.
    const QList<ParamSpec> light = {whole(u"angle", u"角度(&A)", u"&Angle", 135, 0, 359, u"°"),
                                    whole(u"height", u"高さ(&H)", u"&Height", 3, 1, 10)};
    // The reach and the empty function only fill the places in filter(); prepare is replaced right
    // after, and blurJob finds its own reach. Sharpen, custom and mesh are built in the same way.
    FilterElement blur = filter(u"qxEBlur"_s, 1, {u"ぼかし"_s, u"Blur"_s},
                                {number(u"radius", u"半径(&A)", u"R&adius", 2, 0.1, 250, u"px")}, fixed(0), {});
    blur.prepare = blurJob;
    blur.shrinks = true;
    // Worked out from the radius as entered, while blurJob multiplies it by the scale first.
    blur.spread = [](const ParamValues &values) { return blurReach(values.number(u"radius"_s)); };
    FilterElement sharpen = filter(u"qxESharpen"_s, 1, {u"シャープ"_s, u"Sharpen"_s},
                                   {whole(u"sl_Sharp", u"レベル(&L)", u"Sharpness", 50, 0, 100)}, fixed(0), {});
    sharpen.prepare = sharpenJob;
    // The only 1 is the thirteenth number, index 12, the centre. With divisor 1 and offset 0 the
    // picture stays as it is until someone edits the matrix.
    ParamSpec matrix = text(u"matrix", u"係数(&M)", u"&Matrix", u"0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0 0");
    // The value remains one text, which customJob splits into numbers.
    matrix.form = ParamForm::Matrix;
    FilterElement custom = filter(u"qxECustom"_s, 1, {u"カスタム"_s, u"Custom"_s},
                                  {matrix, number(u"divisor", u"除数(&D)", u"&Divisor", 1, -10000, 10000, u"", 2),
                                   number(u"offset", u"オフセット(&O)", u"&Offset", 0, -255, 255, u"", 2)},
                                  fixed(2), {});
    custom.prepare = customJob;
    FilterElement mesh = filter(u"qxEMesh"_s, 1, {u"メッシュ"_s, u"Mesh"_s},
                                {whole(u"cell", u"間隔(&C)", u"&Cell", 16, 4, 200, u"px"),
                                 whole(u"line", u"線幅(&L)", u"&Line", 1, 1, 20, u"px")},
                                fixed(0), {});
    mesh.prepare = meshJob;
    return {
        sharpen,
        blur,
        filter(u"qxENoise"_s, 1, {u"ノイズ"_s, u"Noise"_s},
               {whole(u"amount", u"量(&A)", u"&Amount", 10, 0, 100),
                whole(u"seed", u"乱数の種(&S)", u"&Seed", 1, 0, 65535), flag(u"gray", u"グレー(&G)", u"&Gray", false)},
               fixed(0),
               [](const ParamValues &v, const QImage &around, QPoint at, double scale) {
                   // Shrinking averages noise away, so it is weakened by the scale: averaging 2 by
                   // 2 independent values halves their spread, and an amount of 10 at scale 0.5
                   // gives 0.05.
                   return detail::noisy(around, v.number(u"amount"_s) / 100 * scale, v.flag(u"gray"_s),
                                        quint32(v.whole(u"seed"_s)), at);
               }),
        filter(u"qxENoise"_s, 2, {u"ノイズ除去"_s, u"Remove Noise"_s},
               {whole(u"radius", u"半径(&A)", u"R&adius", 1, 1, 5, u"px")}, ofKey(u"radius"_s),
               [](const ParamValues &v, const QImage &around, QPoint, double scale) {
                   // Not kept at 1 or more as scaled() would do: a radius of 1 at scale 0.25 is
                   // passed on as 0.
                   return detail::median(around, qRound(v.whole(u"radius"_s) * scale));
               }),
        filter(u"qxEMosaic"_s, 1, {u"モザイク"_s, u"Mosaic"_s},
               {whole(u"size", u"サイズ(&S)", u"&Size", 10, 2, 200, u"px")}, ofKey(u"size"_s),
               [](const ParamValues &v, const QImage &around, QPoint at, double scale) {
                   // The side may be a fraction, 10 at scale 0.25 being 2.5, but not less than one
                   // pixel. A block can begin in the middle of a mosaic tile, which is why the
                   // reach is the full size.
                   return detail::mosaic(around, std::max(1.0, v.whole(u"size"_s) * scale), at);
               }),
        filter(u"qxEEmboss"_s, 1, {u"エンボス"_s, u"Emboss"_s}, light, fixed(10),
               [](const ParamValues &v, const QImage &around, QPoint, double scale) {
                   // The last argument is all that sets this apart from the relief below.
                   return detail::embossed(around, v.number(u"angle"_s), scaled(v.whole(u"height"_s), scale), false);
               }),
        filter(u"qxERelief"_s, 1, {u"レリーフ"_s, u"Relief"_s}, light, fixed(10),
               [](const ParamValues &v, const QImage &around, QPoint, double scale) {
                   return detail::embossed(around, v.number(u"angle"_s), scaled(v.whole(u"height"_s), scale), true);
               }),
        filter(u"qxEBlind"_s, 1, {u"ブラインド"_s, u"Blind"_s},
               {whole(u"width", u"幅(&W)", u"&Width", 20, 4, 200, u"px"),
                whole(u"strength", u"強さ(&S)", u"&Strength", 50, 0, 100),
                flag(u"vertical", u"縦(&V)", u"&Vertical", false)},
               fixed(0),
               [](const ParamValues &v, const QImage &around, QPoint at, double scale) {
                   // Only the width is a length and follows the scale; the strength stays a share
                   // from 0 to 1.
                   return detail::blinds(around, v.whole(u"width"_s) * scale, v.flag(u"vertical"_s),
                                         v.number(u"strength"_s) / 100, at);
               }),
        mesh,
        filter(u"qxEOutline"_s, 1, {u"輪郭抽出"_s, u"Outline"_s},
               {whole(u"threshold", u"しきい値(&T)", u"&Threshold", 32, 0, 255)}, fixed(1),
               [](const ParamValues &v, const QImage &around, QPoint, double scale) {
                   // Neighbours in a smaller copy lie further apart in the picture and differ
                   // more, so the threshold rises: 32 at scale 0.5 becomes 64.
                   return detail::outlined(around, qRound(v.whole(u"threshold"_s) / scale));
               }),
        filter(u"qxEEdge"_s, 1, {u"エッジ強調"_s, u"Edge"_s},
               {whole(u"strength", u"強さ(&S)", u"&Strength", 50, 1, 100)}, fixed(1),
               [](const ParamValues &v, const QImage &around, QPoint, double scale) {
                   // Differences between neighbours grow as the copy shrinks, so the strength goes
                   // down with it: 50 at scale 0.5 gives 0.25.
                   return detail::edged(around, v.number(u"strength"_s) / 100 * scale);
               }),
        custom,
    };
}

} // namespace engine
