#include "imaging/PictureLibrary.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/filters/Filters.h"
#include "imaging/filters/PhotoFrame.h"
#include "imaging/filters/Sketch.h"
#include "imaging/filters/Underlay.h"

using namespace Qt::StringLiterals;

namespace engine {

namespace {

using Make = std::function<QImage(const ParamValues &, const QImage &, const Progress &)>;
using Prepare = std::function<Result<FilterJob>(const ParamValues &, const FilterSource &)>;

// These look at the whole picture: their lengths follow its size.
FilterElement art(const QString &plugin, int number, const Caption &name, QList<ParamSpec> params, Prepare prepare)
{
    FilterElement filter;
    filter.plugin = plugin;
    filter.number = number;
    filter.name = name;
    filter.place = u"Art"_s;
    filter.params = std::move(params);
    filter.works = FilterDepth::ColorOf8Bits;
    filter.shrinks = true;
    filter.prepare = std::move(prepare);
    return filter;
}

FilterElement drawn(const QString &plugin, int number, const Caption &name, QList<ParamSpec> params, Make make)
{
    return art(plugin, number, name, std::move(params),
               [make = std::move(make)](const ParamValues &values, const FilterSource &source) -> Result<FilterJob> {
                   return FilterJob{FilterJob::Everywhere,
                                    [=, progress = source.progress](const QImage &whole, QPoint) {
                                        return make(values, whole, progress);
                                    }};
               });
}

QImage photo(const ParamValues &v, const QImage &image, const Progress &progress, sketch::PhotoLook kind)
{
    sketch::Photo look;
    look.look = kind;
    look.distortion = v.whole(u"sl_distortion"_s);
    look.strength = v.whole(u"sl_strength"_s);
    look.lineWidth = v.whole(kind == sketch::PhotoLook::Illustration ? u"sl_line_width"_s : u"sl_width"_s);
    look.noise = v.whole(u"sl_noize"_s);
    look.margin = v.whole(u"sl_margin_width"_s);
    look.lineColor = v.whole(u"sl_line_color"_s);
    look.contrast = v.whole(u"sl_contrast"_s);
    look.strokeLength = v.whole(u"sl_stroke_length"_s);
    look.strokeWidth = v.whole(u"sl_stroke_width"_s);
    look.direction = v.whole(u"sl_stroke_direction"_s);
    look.color = v.whole(u"sl_color"_s);
    look.spread = v.whole(u"ch_spread"_s);
    look.posterization = v.whole(u"sl_postarization"_s);
    look.transparency = v.whole(u"sl_opacity"_s);
    look.saturation = v.whole(u"sl_saturation"_s);
    return sketch::drawn(image, look, progress);
}

QImage plan(const ParamValues &v, const QImage &image, const Progress &progress, sketch::PlanLook kind)
{
    sketch::Plan look;
    look.look = kind;
    look.blur = v.whole(u"sl_blur"_s);
    look.saturation = v.whole(kind == sketch::PlanLook::PencilStrokes ? u"sl_chroma"_s : u"sl_saturation"_s);
    look.colorsRun = v.flag(u"ch_spread"_s);
    look.rough = v.flag(u"ch_rough"_s);
    look.smooth = v.flag(u"ch_antialias"_s);
    look.strokeLength = v.whole(u"sl_stroke_length"_s);
    look.accuracy = v.whole(u"sl_stroke_accuracy"_s);
    look.contrast = v.whole(u"sl_contrast"_s);
    look.transparency = v.whole(u"sl_opacity"_s);
    look.gapWidth = v.whole(u"sl_margin_width"_s);
    look.gapDirection = v.whole(u"sl_margin_direction"_s);
    look.posterization = v.whole(u"sl_postarization"_s);
    look.wobble = v.whole(u"sl_blur_all"_s);
    look.wallWobble = v.whole(u"sl_blur_wall"_s);
    look.crossing = v.whole(u"sl_cross_level"_s);
    look.text = v.whole(u"sl_cross_text"_s);
    look.lineColor = v.whole(u"sl_line_color"_s);
    look.evenSides = v.flag(u"ch_blur_ave"_s);
    look.wallsApart = v.flag(u"ch_blur_wall"_s);
    look.bold = v.flag(u"ch_bold_all"_s);
    look.boldWalls = v.flag(u"ch_bold_wall"_s);
    QImage result = sketch::drawn(image, look, progress);
    if (kind == sketch::PlanLook::Pencil && look.rough && !result.isNull())
        if (const auto pen = library::load(u"pen.kvc"_s, u"hand"_s)) // without it the drawing stays smooth
            result = underlaid(result, {*pen, false, 0.35});         // full strength would grey the paper
    return result;
}

Result<FilterJob> texture(const ParamValues &v, const FilterSource &)
{
    const auto surface = library::load(v.text(u"st_bifilename"_s), u"アンダーレイ"_s);
    if (!surface)
        return surface.error();
    const Underlay underlay{*surface, v.whole(u"ra_stale"_s) == 1, v.number(u"ed_level"_s) / 100,
                            v.number(u"ed_size"_s) / 100};
    return FilterJob{FilterJob::Everywhere, [=](const QImage &whole, QPoint) { return underlaid(whole, underlay); }};
}

Result<FilterJob> painting(const ParamValues &v, const FilterSource &source)
{
    const auto surface = library::load(v.text(u"st_bifilename"_s), u"picture"_s);
    if (!surface)
        return surface.error();
    const Painting look{{*surface, true, v.number(u"ed_level"_s) / 100, 1,
                         QPoint(v.whole(u"ed_positionx"_s), v.whole(u"ed_positiony"_s)) * source.scale},
                        v.number(u"ed_sharp"_s) / 100,
                        v.number(u"ed_bright"_s) / 100,
                        v.number(u"ed_contrast"_s) / 100};
    return FilterJob{FilterJob::Everywhere, [=](const QImage &whole, QPoint) { return painted(whole, look); }};
}

Result<FilterJob> recollection(const ParamValues &v, const FilterSource &)
{
    auto brush = library::load(u"00_絵画調.kvc"_s, u"picture"_s);
    if (!brush)
        brush = library::load(u"00_絵画調.kvc"_s, u"アンダーレイ"_s);
    const auto wall = library::load(u"11_壁D.kvc"_s, u"アンダーレイ"_s);
    if (!brush || !wall)
        return brush ? wall.error() : brush.error();
    return FilterJob{FilterJob::Everywhere,
                     [=, brush = *brush, wall = *wall, level = v.number(u"sl_level"_s) / 100](
                         const QImage &whole, QPoint) { return recollected(whole, brush, wall, level); }};
}

QColor colorRef(int value)
{
    return QColor(value & 255, value >> 8 & 255, value >> 16 & 255);
}

Result<FilterJob> photoFrame(const ParamValues &v, const FilterSource &source)
{
    static const QString folders[] = {{}, u"photo/shape"_s, u"photo/solid"_s, u"photo/design"_s};
    const int style = v.whole(u"style_type"_s);
    PhotoFrame frame;
    frame.color = colorRef(v.whole(u"fill_color"_s));
    frame.transparency = v.number(u"sl_SizeTrasnsparent"_s) / 100;
    if (style > 0) {
        const auto picture = library::load(v.text(u"style_name"_s), folders[style]);
        if (!picture)
            return picture.error();
        frame.frame = *picture;
        frame.style = std::array{PhotoFrame::Shape, PhotoFrame::Shape, PhotoFrame::Solid, PhotoFrame::Design}[style];
    }
    switch (v.whole(u"fill_type"_s)) {
    case 1:
        frame.gradation = CGradationInfo{};
        frame.gradation->kind = GradationKind(v.whole(u"fill_gradation_style"_s));
        frame.gradation->color1 = colorRef(v.whole(u"fill_gradation_color_begin"_s));
        frame.gradation->color2 = colorRef(v.whole(u"fill_gradation_color_end"_s));
        break;
    case 2:
    case 3: {
        const bool pattern = v.whole(u"fill_type"_s) == 2;
        auto tile = library::load(v.text(pattern ? u"fill_pattern_file_name"_s : u"fill_texture_file_name"_s),
                                  pattern ? u"パターン"_s : u"テクスチャ"_s);
        if (!tile)
            return tile.error();
        if (pattern && tile->depth() == 1)
            tile->setColorTable({colorRef(v.whole(u"fill_pattern_color_fore"_s)).rgb(),
                                 colorRef(v.whole(u"fill_pattern_color_back"_s)).rgb()});
        frame.tile = *tile;
        break;
    }
    default:
        break;
    }
    const QSizeF size = source.pixels.size();
    frame.place = QRectF(v.number(u"ed_SizePositionX"_s) * source.scale, v.number(u"ed_SizePositionY"_s) * source.scale,
                         size.width() * v.number(u"ed_SizeImageW"_s) / 1000,
                         size.height() * v.number(u"ed_SizeImageH"_s) / 1000);
    return FilterJob{FilterJob::Everywhere, [=](const QImage &whole, QPoint) { return framed(whole, frame); }};
}

} // namespace

QList<FilterElement> artFilters()
{
    using namespace spec;
    const ParamSpec distortion = whole(u"sl_distortion", u"ゆがみ", u"Distortion", 2, 0, 4),
                    margin = whole(u"sl_margin_width", u"余白の幅", u"Margin", 2, 0, 4);
    const ParamSpec posterization = whole(u"sl_postarization", u"階調", u"Levels", 9, 0, 9),
                    opacity = whole(u"sl_opacity", u"透明度", u"Transparency", 2, 0, 3);
    const ParamSpec saturation = whole(u"sl_saturation", u"彩度", u"Saturation", 2, 0, 3),
                    smooth = flag(u"ch_antialias", u"滑らかな線", u"Smooth lines", true);
    const QList<ParamSpec> lines = {whole(u"sl_blur_all", u"全体のぶれ", u"Wobble", 15, 1, 1000),
                                    whole(u"sl_blur_wall", u"壁のぶれ", u"Wobble of walls", 80, 1, 1000),
                                    whole(u"sl_cross_level", u"線の交差", u"Crossing lines", 10, 0, 10),
                                    whole(u"sl_cross_text", u"文字の大きさ", u"Size of text", 5, 0, 10),
                                    whole(u"sl_line_color", u"線の濃さ", u"Darkness of lines", 10, 0, 10),
                                    flag(u"ch_blur_ave", u"縦横で均等にぶらす", u"Even in both directions", true),
                                    flag(u"ch_blur_wall", u"壁を別にぶらす", u"Walls by themselves", true),
                                    flag(u"ch_bold_all", u"全体を太く", u"All lines bold", false),
                                    flag(u"ch_bold_wall", u"壁を太く", u"Walls bold", false)};
    const QList<ParamSpec> water = {distortion,
                                    whole(u"sl_strength", u"線の強さ", u"Strength of lines", 2, 0, 4),
                                    whole(u"sl_noize", u"ノイズ除去", u"Remove specks", 0, 0, 9),
                                    margin,
                                    whole(u"ch_spread", u"にじみ", u"Spread", 0, 0, 2),
                                    posterization,
                                    opacity,
                                    saturation,
                                    whole(u"sl_contrast", u"コントラスト", u"Contrast", 1, 0, 4)};
    const QList<ParamSpec> illustration = {distortion,
                                           whole(u"sl_line_color", u"線の濃さ", u"Darkness of lines", 10, 0, 10),
                                           whole(u"sl_line_width", u"線幅", u"Line width", 1, 0, 2),
                                           whole(u"sl_noize", u"ノイズ除去", u"Remove specks", 0, 0, 4),
                                           margin,
                                           whole(u"ch_spread", u"にじみ", u"Spread", 1, 0, 2),
                                           posterization,
                                           opacity,
                                           saturation,
                                           whole(u"sl_contrast", u"コントラスト", u"Contrast", 1, 0, 5)};
    const QList<ParamSpec> pencil = {distortion,
                                     whole(u"sl_strength", u"線の強さ", u"Strength of lines", 3, 0, 4),
                                     whole(u"sl_width", u"線幅", u"Line width", 0, 0, 2),
                                     whole(u"sl_noize", u"ノイズ除去", u"Remove specks", 0, 0, 9),
                                     margin,
                                     whole(u"sl_line_color", u"線の濃さ", u"Darkness of lines", 0, 0, 10),
                                     whole(u"sl_stroke_length", u"タッチの長さ", u"Stroke length", 1, 0, 2),
                                     whole(u"sl_stroke_width", u"タッチの幅", u"Stroke width", 1, 0, 2),
                                     whole(u"sl_stroke_direction", u"タッチの方向", u"Stroke direction", 3, 0, 4),
                                     whole(u"sl_color", u"色の鮮やかさ", u"Color", 2, 0, 2),
                                     whole(u"sl_contrast", u"コントラスト", u"Contrast", 0, 0, 5)};
    const auto photoOf = [](sketch::PhotoLook look) {
        return [look](const ParamValues &v, const QImage &i, const Progress &p) { return photo(v, i, p, look); };
    };
    const auto planOf = [](sketch::PlanLook look) {
        return [look](const ParamValues &v, const QImage &i, const Progress &p) { return plan(v, i, p, look); };
    };
    const auto percent = [](const char16_t *key, const char16_t *ja, const char16_t *en, int value, int low = 0) {
        return whole(key, ja, en, value, low, 100, u"%");
    };

    return {
        art(u"qxEPainting"_s, 1, {u"絵画調"_s, u"Painting"_s},
            {whole(u"ed_positionx", u"位置 横", u"Position, across", 0, -65000, 65000, u"px"),
             whole(u"ed_positiony", u"位置 縦", u"Position, down", 0, -65000, 65000, u"px"),
             percent(u"ed_sharp", u"シャープ", u"Sharpness", 40), percent(u"ed_level", u"適応量", u"Amount", 100),
             percent(u"ed_bright", u"明るさ", u"Brightness", 20, -100),
             percent(u"ed_contrast", u"コントラスト", u"Contrast", 0, -100),
             text(u"st_bifilename", u"背景画像", u"Picture", u"00_絵画調.kvc")},
            painting),
        art(u"qxERecollect"_s, 1, {u"回想"_s, u"Recollection"_s},
            {whole(u"sl_level", u"明るさ", u"Brightness", 10, 0, 100)}, recollection),
        drawn(u"qxEIllust"_s, 1, {u"イラスト"_s, u"Illustration"_s}, illustration,
              photoOf(sketch::PhotoLook::Illustration)),
        drawn(u"qxEWaterColor"_s, 1, {u"水彩 - パース"_s, u"Watercolor: Perspective"_s}, water,
              photoOf(sketch::PhotoLook::Water)),
        drawn(u"qxEWaterColor"_s, 2, {u"水彩 - 平面図"_s, u"Watercolor: Plan"_s},
              QList<ParamSpec>{whole(u"sl_opacity", u"透明度", u"Transparency", 3, 0, 3), saturation, smooth} + lines,
              planOf(sketch::PlanLook::Water)),
        drawn(u"qxEWaterColor"_s, 3, {u"水彩 - 平面図２"_s, u"Watercolor: Plan 2"_s},
              QList<ParamSpec>{margin, whole(u"sl_margin_direction", u"余白の方向", u"Side of the margin", 0, 0, 5),
                               whole(u"sl_postarization", u"階調", u"Levels", 1, 0, 9), saturation, smooth} +
                  lines,
              planOf(sketch::PlanLook::WaterGap)),
        drawn(u"qxEColoredPencil"_s, 1, {u"色鉛筆 - パース"_s, u"Colored Pencil: Perspective"_s}, pencil,
              photoOf(sketch::PhotoLook::Pencil)),
        drawn(u"qxEColoredPencil"_s, 2, {u"色鉛筆 - 平面図"_s, u"Colored Pencil: Plan"_s},
              QList<ParamSpec>{whole(u"sl_blur", u"ぼかし", u"Blur", 0, 0, 3), saturation,
                               flag(u"ch_spread", u"にじみ", u"Colors run", false), smooth,
                               flag(u"ch_rough", u"ラフ", u"Rough", true)} +
                  lines,
              planOf(sketch::PlanLook::Pencil)),
        drawn(u"qxEColoredPencil"_s, 3, {u"色鉛筆 - 平面図２"_s, u"Colored Pencil: Plan 2"_s},
              QList<ParamSpec>{whole(u"sl_stroke_length", u"タッチの長さ", u"Stroke length", 1, 0, 2),
                               whole(u"sl_stroke_accuracy", u"タッチの正確さ", u"Accuracy", 3, 0, 4),
                               whole(u"sl_chroma", u"彩度", u"Saturation", 1, 0, 3),
                               whole(u"sl_contrast", u"コントラスト", u"Contrast", 2, 0, 5),
                               flag(u"ch_antialias", u"滑らかな線", u"Smooth lines", false)} +
                  lines,
              planOf(sketch::PlanLook::PencilStrokes)),
        art(u"qxETexture"_s, 1, {u"テクスチャ"_s, u"Texture"_s},
            {choice(u"ra_stale", u"配置", u"Layout", 1,
                    {{u"リピート"_s, u"Repeat"_s}, {u"ストレッチ"_s, u"Stretch"_s}}),
             percent(u"ed_size", u"サイズ", u"Size", 100), percent(u"ed_level", u"適応量", u"Amount", 100),
             text(u"st_bifilename", u"背景画像", u"Picture", u"紙.kvc")},
            texture),
        art(u"qxEPhotoFrame"_s, 1, {u"フォトフレーム"_s, u"Photo Frame"_s},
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
             percent(u"sl_SizeTrasnsparent", u"透明度", u"Transparency", 0)},
            photoFrame),
    };
}

} // namespace engine
