/*
 * Describes the effects that redraw a whole picture as a painting, a drawing or a framed
 * photograph. artFilters puts together rows of parameters from small local helpers, so that
 * related filters share pages, and passes them to art, which adds the function that prepares the
 * work. That function later makes the effect from the entered values, checks it and returns a job
 * that applies it to the whole picture. Filters share no state that changes; a job holds what it
 * needs itself. The keys of the rows reach the effect as they are, so they tie both sides
 * together.
 */
#include "imaging/effects/EffectValues.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/filters/Filters.h"

using namespace Qt::StringLiterals;

// The looks that pictures on boards have as effects, too.
namespace engine {

namespace {

using effects::FilterType;

// They look at the whole picture: their lengths follow its size.
FilterElement art(const QString &plugin, int number, const Caption &name, FilterType type, QList<ParamSpec> params)
{
    // type is the one thing here that decides which effect runs. The rest describes the filter to
    // the menus and to the engine.
    FilterElement filter;
    filter.plugin = plugin;
    filter.number = number;
    filter.name = name;
    filter.place = u"Art"_s;
    filter.params = std::move(params);
    filter.works = FilterDepth::ColorOf8Bits;
    // Allows the filter to run on a smaller copy, which works because prepare figures out the size
    // of the full picture from the scale.
    filter.shrinks = true;
    filter.prepare = [type](const ParamValues &values, const FilterSource &source) -> Result<FilterJob> {
        // The effect is told the full size even when it gets a smaller copy. 800 x 600 pixels at a
        // scale of 0.25 stand for 3200 x 2400, so lengths that follow the size come out the same
        // for both.
        const QSize whole = source.pixels.size() / source.scale;
        // Shared, because the job below keeps the effect alive after prepare has returned, and the
        // job's function has to be copyable.
        const std::shared_ptr<const effects::CEffect> effect = effects::makeEffect(type, values.all(), whole);
        // Values the effect cannot use are reported here, before a job exists and before any pixel
        // is worked on.
        if (const Result<> ready = effect->Check(); !ready)
            return ready.error();
        // Everywhere stands where other filters give a reach in pixels: a pixel of the result may
        // depend on any part of the picture, so it cannot be cut into pieces.
        return FilterJob{FilterJob::Everywhere,
                         [effect, context = effects::EffectContext{whole, source.progress}](QImage image, QPoint) {
                             // If the effect fails, the job returns a null image, since it has no
                             // other way to hand on an error.
                             return effect->Apply(std::move(image), context).value_or(QImage());
                         }};
    };
    return filter;
}

// Steps between two words.
ParamSpec steps(ParamSpec row, const Caption &low, const Caption &high)
{
    // The words label the two ends of the row and leave its range and starting value alone.
    row.ends = {low, high};
    return row;
}
// For ends that read the same in both languages, such as numbers.
ParamSpec steps(ParamSpec row, const QString &low, const QString &high)
{
    return steps(std::move(row), {low, low}, {high, high});
}

// Puts every row on the same page. The rows come by value, so a shared list can be passed without
// being changed.
QList<ParamSpec> onPage(const Caption &page, QList<ParamSpec> rows)
{
    for (ParamSpec &row : rows)
        row.page = page;
    return rows;
}

// Only the first row carries the heading, and the rows after it follow below. The list must not be
// empty, because first() needs an element. Groups made this way are joined with + and keep their
// order.
QList<ParamSpec> under(const Caption &heading, QList<ParamSpec> rows)
{
    rows.first().heading = heading;
    return rows;
}

} // namespace

// The helpers below are local functions rather than fixed rows, because the same parameter starts
// with another value, or has another range, from filter to filter. What they return is copied into
// the lists, so nothing refers to them later.
QList<FilterElement> artFilters()
{
    using namespace spec;
    const Caption weak{u"弱"_s, u"weak"_s}, strong{u"強"_s, u"strong"_s}, light{u"薄"_s, u"light"_s},
        dark{u"濃"_s, u"dark"_s}, thin{u"細"_s, u"thin"_s}, thick{u"太"_s, u"thick"_s}, small{u"小"_s, u"small"_s},
        large{u"大"_s, u"large"_s}, brief{u"短"_s, u"short"_s}, lasting{u"長"_s, u"long"_s}, left{u"左"_s, u"left"_s},
        right{u"右"_s, u"right"_s};
    // The underscore keeps whole_ apart from whole, the function that makes a row for a whole
    // number.
    const Caption outline{u"輪郭線"_s, u"Outlines"_s}, touch{u"タッチ"_s, u"Touch"_s}, segments{u"線分"_s, u"Lines"_s},
        whole_{u"全体"_s, u"Whole"_s};

    // A scale of five steps, 0 to 4, that starts in the middle.
    const auto distortion = [&] {
        return steps(whole(u"sl_distortion", u"歪み(&M)", u"Distortion", 2, 0, 4), weak, strong);
    };
    const auto strength = [&](int value) {
        return steps(whole(u"sl_strength", u"強さ(&S)", u"Strength", value, 0, 4), weak, strong);
    };
    const auto noise = [&](int most) {
        // The labels count from 1 but the values from 0: noise(9) shows 1 to 10 and passes on 0 to
        // 9.
        return steps(whole(u"sl_noize", u"ノイズ除去(&N)", u"Remove specks", 0, 0, most), u"1"_s,
                     QString::number(most + 1));
    };
    // Shown as 1 to 5 and passed on as 0 to 4, so the starting value 2 is the third step.
    const ParamSpec margin = steps(whole(u"sl_margin_width", u"余白幅(&W)", u"Margin", 2, 0, 4), u"1"_s, u"5"_s);
    const auto lineColor = [&](int value) {
        return steps(whole(u"sl_line_color", u"線の色(&C)", u"Line color", value, 0, 10), light, dark);
    };
    // The key can be replaced, because one of the plans takes this value under another name.
    const auto saturation = [&](int value, const char16_t *key = u"sl_saturation") {
        return steps(whole(key, u"彩度(&S)", u"Saturation", value, 0, 3), u"0"_s, u"3"_s);
    };
    const auto opacity = [&](int value) {
        // The key speaks of opacity, but the row is shown as transparency. The value is passed on
        // as it is, without being reversed.
        return steps(whole(u"sl_opacity", u"透明度(&O)", u"Transparency", value, 0, 3), u"0"_s, u"3"_s);
    };
    const auto levels = [&](int value) {
        // Again labels from 1 over values from 0: levels(9) starts at the step shown as 10,
        // levels(1) at the one shown as 2.
        return steps(whole(u"sl_postarization", u"ポスタリゼーション(&P)", u"Posterize", value, 0, 9), u"1"_s, u"10"_s);
    };
    // The second page of the perspective watercolor and of the illustration. The contrast is
    // handed in ready made, because it runs from 0 to 4 in one and from 0 to 5 in the other.
    const auto paints = [&](int spread, ParamSpec contrast) {
        return onPage(touch, {steps(whole(u"ch_spread", u"にじみ(&B)", u"Spread", spread, 0, 2), small, large),
                              levels(9), opacity(2), saturation(2), std::move(contrast)});
    };
    const auto smoothing = [](bool on) { return flag(u"ch_antialias", u"アンチエイリアス(&A)", u"Smooth lines", on); };
    const ParamSpec smooth = smoothing(true);

    // The lines of every plan.
    const auto wobble = [](const char16_t *key, const char16_t *japanese, const char16_t *english, int value) {
        // These rows run from 1 to 1000 instead of over a few steps, and so they have no words at
        // their ends.
        ParamSpec row = whole(key, japanese, english, value, 1, 1000);
        row.fineStart = true;
        return row;
    };
    ParamSpec ofWalls = wobble(u"sl_blur_wall", u"壁(&L)", u"Walls", 80);
    // Names the row this one depends on by its key. The flag with that key stands right before it
    // in the list; if one key is changed, the other has to follow.
    ofWalls.needs = u"ch_blur_wall"_s;
    // Three groups under headings of their own are joined first and then put on one page together.
    // Four plan filters begin with these rows, so a change here shows in all four.
    const QList<ParamSpec> lines = onPage(
        segments, under({u"ぶれ"_s, u"Wobble"_s},
                        {flag(u"ch_blur_ave", u"縦横を均等にする(&E)", u"Even in both directions", true),
                         wobble(u"sl_blur_all", u"全体(&A)", u"All", 15),
                         flag(u"ch_blur_wall", u"壁(&W)", u"Walls by themselves", true), ofWalls}) +
                      under({u"交差"_s, u"Crossings"_s},
                            {whole(u"sl_cross_level", u"レベル(&L)", u"Level", 10, 0, 10),
                             whole(u"sl_cross_text", u"テキスト(&T)", u"Text", 5, 0, 10), lineColor(10)}) +
                      under({u"線を太くする"_s, u"Bold lines"_s}, {flag(u"ch_bold_all", u"全体(&B)", u"All", false),
                                                                   flag(u"ch_bold_wall", u"壁(&X)", u"Walls", false)}));

    // Outlines first, then touch: the order of the rows in the list is kept by +. Specks have ten
    // steps here and posterizing starts at its highest one.
    const QList<ParamSpec> water = onPage(outline, {distortion(), strength(2), noise(9), margin}) +
                                   paints(0, steps(whole(u"sl_contrast", u"コントラスト(&C)", u"Contrast", 1, 0, 4),
                                                   u"1"_s, u"5"_s));
    // Unlike the perspective watercolor it lets the user choose color and width of the lines, has
    // five steps for specks instead of ten, and starts with some spread.
    const QList<ParamSpec> illustration =
        onPage(outline, {distortion(), lineColor(10),
                         steps(whole(u"sl_line_width", u"線の太さ(&T)", u"Line width", 1, 0, 2), thin, thick), noise(4),
                         margin}) +
        paints(1, steps(whole(u"sl_contrast", u"コントラスト(&C)", u"Contrast", 1, 0, 5), u"0"_s, u"5"_s));
    // Has a touch page of its own, about strokes, instead of the one from paints. The line width
    // goes by the key sl_width here, while the illustration uses sl_line_width, so the two rows
    // cannot be exchanged.
    const QList<ParamSpec> pencil =
        onPage(outline,
               {distortion(), strength(3), lineColor(0),
                steps(whole(u"sl_width", u"太さ(&B)", u"Line width", 0, 0, 2), thin, thick), noise(9), margin}) +
        onPage(touch,
               {steps(whole(u"sl_stroke_length", u"ストロークの長さ(&L)", u"Stroke length", 1, 0, 2), brief, lasting),
                steps(whole(u"sl_stroke_width", u"ストロークの太さ(&B)", u"Stroke width", 1, 0, 2), thin, thick),
                steps(whole(u"sl_stroke_direction", u"ストロークの方向(&D)", u"Stroke direction", 3, 0, 4),
                      {u"左下"_s, u"lower left"_s}, {u"右下"_s, u"lower right"_s}),
                steps(whole(u"sl_color", u"カラー(&O)", u"Color", 2, 0, 2), {u"淡い"_s, u"pale"_s},
                      {u"鮮やか"_s, u"vivid"_s}),
                steps(whole(u"sl_contrast", u"コントラスト(&C)", u"Contrast", 0, 0, 5), u"0"_s, u"5"_s)});
    ParamSpec colorsRun = flag(u"ch_spread", u"にじみ(&P)", u"Colors run", false);
    // Here the row depended on is a slider and not a flag. It stands two rows before this one in
    // pencilPlan and starts at 0.
    colorsRun.needs = u"sl_blur"_s;
    const QList<ParamSpec> pencilPlan =
        lines + onPage(whole_, {steps(whole(u"sl_blur", u"ぼかし(&B)", u"Blur", 0, 0, 3), weak, strong), saturation(2),
                                colorsRun, smooth, flag(u"ch_rough", u"ラフタッチ効果(&R)", u"Rough", true)});
    // Passes the saturation on as sl_chroma and starts without smooth lines, in contrast to the
    // other three plans.
    const QList<ParamSpec> pencilPlan2 =
        lines +
        onPage(whole_, under({u"ストローク"_s, u"Strokes"_s},
                             {steps(whole(u"sl_stroke_length", u"長さ(&L)", u"Length", 1, 0, 2), brief, lasting),
                              steps(whole(u"sl_stroke_accuracy", u"正確さ(&U)", u"Accuracy", 3, 0, 4), u"0"_s, u"4"_s),
                              saturation(1, u"sl_chroma"),
                              steps(whole(u"sl_contrast", u"コントラスト(&C)", u"Contrast", 2, 0, 5), u"0"_s, u"5"_s),
                              smoothing(false)}));
    const QList<ParamSpec> waterPlan = lines + onPage(whole_, {opacity(3), saturation(2), smooth});
    // Uses the same key and range for the margin as the perspective filters, but with a shorter
    // caption, since the heading already says what it is about.
    const QList<ParamSpec> waterPlan2 =
        lines + onPage(whole_, under({u"余白"_s, u"Margin"_s},
                                     {steps(whole(u"sl_margin_width", u"幅(&W)", u"Width", 2, 0, 4), u"1"_s, u"5"_s),
                                      steps(whole(u"sl_margin_direction", u"方向(&D)", u"Side", 0, 0, 5), left, right),
                                      levels(1), saturation(2), smooth}));
    // Starts at 0 unless a lower end is given. Brightness and contrast of the painting pass -100,
    // so that they can go both ways.
    const auto percent = [](const char16_t *key, const char16_t *ja, const char16_t *en, int value, int low = 0) {
        return whole(key, ja, en, value, low, 100, u"%");
    };

    // Filters with the same plugin name are told apart by their number: watercolor and colored
    // pencil have 1 to 3. In the photo frame, colors travel as whole numbers from 0 to 0xffffff,
    // which is white, and width and height count in thousandths, so that 1000 is the full size and
    // 500 half of it.
    return {
        art(u"qxEPainting"_s, 1, {u"絵画調"_s, u"Painting"_s}, FilterType::Pict,
            {whole(u"ed_positionx", u"位置 横(&X)", u"Position, across", 0, -65000, 65000, u"px"),
             whole(u"ed_positiony", u"位置 縦(&Y)", u"Position, down", 0, -65000, 65000, u"px"),
             percent(u"ed_sharp", u"シャープ(&S)", u"Sharpness", 40),
             percent(u"ed_level", u"適応量(&F)", u"Amount", 100),
             percent(u"ed_bright", u"明るさ(&B)", u"Brightness", 20, -100),
             percent(u"ed_contrast", u"コントラスト(&C)", u"Contrast", 0, -100),
             text(u"st_bifilename", u"背景画像", u"Picture", u"00_絵画調.kvc")}),
        art(u"qxERecollect"_s, 1, {u"回想"_s, u"Recollection"_s}, FilterType::Recoll,
            {whole(u"sl_level", u"レベル(&L)", u"Level", 10, 0, 100)}),
        art(u"qxEIllust"_s, 1, {u"イラスト"_s, u"Illustration"_s}, FilterType::Illust, illustration),
        art(u"qxEWaterColor"_s, 1, {u"水彩 - パース"_s, u"Watercolor: Perspective"_s}, FilterType::SPers, water),
        art(u"qxEWaterColor"_s, 2, {u"水彩 - 平面図"_s, u"Watercolor: Plan"_s}, FilterType::SPlan, waterPlan),
        art(u"qxEWaterColor"_s, 3, {u"水彩 - 平面図２"_s, u"Watercolor: Plan 2"_s}, FilterType::SPlan2, waterPlan2),
        art(u"qxEColoredPencil"_s, 1, {u"色鉛筆 - パース"_s, u"Colored Pencil: Perspective"_s}, FilterType::CPers,
            pencil),
        art(u"qxEColoredPencil"_s, 2, {u"色鉛筆 - 平面図"_s, u"Colored Pencil: Plan"_s}, FilterType::CPlan, pencilPlan),
        art(u"qxEColoredPencil"_s, 3, {u"色鉛筆 - 平面図２"_s, u"Colored Pencil: Plan 2"_s}, FilterType::CPlan2,
            pencilPlan2),
        art(u"qxETexture"_s, 1, {u"テクスチャ"_s, u"Texture"_s}, FilterType::Tex,
            {choice(u"ra_stale", u"", u"", 0, {{u"リピート(&R)"_s, u"Repeat"_s}, {u"ストレッチ(&S)"_s, u"Stretch"_s}}),
             percent(u"ed_size", u"サイズ(&E)", u"Size", 30), percent(u"ed_level", u"適応量(&L)", u"Amount", 55),
             text(u"st_bifilename", u"背景画像", u"Picture", u"紙.kvc")}),
        art(u"qxEPhotoFrame"_s, 1, {u"フォトフレーム"_s, u"Photo Frame"_s}, FilterType::PhtFrm,
            {choice(u"style_type", u"スタイル", u"Style", 1,
                    {{u"なし"_s, u"None"_s},
                     {u"シェイプ"_s, u"Shape"_s},
                     {u"ソリッド"_s, u"Solid"_s},
                     {u"デザイン"_s, u"Design"_s}}),
             text(u"style_name", u"フレーム画像", u"Frame picture", u"円.kvc"),
             choice(u"fill_type", u"塗りつぶし", u"Fill", 0,
                    {{u"色"_s, u"Color"_s},
                     {u"グラデーション"_s, u"Gradation"_s},
                     {u"パターン"_s, u"Pattern"_s},
                     {u"テクスチャ"_s, u"Texture"_s}}),
             whole(u"fill_color", u"色", u"Color", 0xffffff, 0, 0xffffff),
             whole(u"fill_gradation_style", u"グラデーションの種類", u"Kind of gradation", 0, 0, 11),
             whole(u"fill_gradation_color_begin", u"開始色", u"First color", 0xffffff, 0, 0xffffff),
             whole(u"fill_gradation_color_end", u"終了色", u"Last color", 0, 0, 0xffffff),
             text(u"fill_pattern_file_name", u"パターン", u"Pattern"),
             whole(u"fill_pattern_color_fore", u"前景色", u"Foreground", 0, 0, 0xffffff),
             whole(u"fill_pattern_color_back", u"背景色", u"Background", 0xffffff, 0, 0xffffff),
             text(u"fill_texture_file_name", u"テクスチャ", u"Texture"),
             whole(u"ed_SizePositionX", u"位置 横", u"Position, across", 0, -65000, 65000, u"px"),
             whole(u"ed_SizePositionY", u"位置 縦", u"Position, down", 0, -65000, 65000, u"px"),
             whole(u"ed_SizeImageW", u"幅", u"Width", 1000, 1, 10000, u"‰"),
             whole(u"ed_SizeImageH", u"高さ", u"Height", 1000, 1, 10000, u"‰"),
             percent(u"sl_SizeTrasnsparent", u"透明度", u"Transparency", 0)}),
    };
}

} // namespace engine
