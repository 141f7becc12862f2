// Colour modes, sizes and turns of whole pages.
#include "imaging/engine/Engine.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/commands/Commands.h"

using namespace Qt::StringLiterals;

namespace engine {

// Sets what every command has; the other fields keep their defaults, and callers add update,
// suggest or shortcut afterwards. The commands for files build on it too.
CommandElement commandElement(const QString &plugin, int number, const Caption &name, const QString &place,
                              QList<ParamSpec> params, std::function<Result<>(RunContext &)> run)
{
    CommandElement element;
    element.plugin = plugin;
    element.number = number;
    element.name = name;
    element.place = place;
    element.params = std::move(params);
    element.run = std::move(run);
    return element;
}

namespace {

// Makes the command for one colour mode. The parameters are copied into the run function, which
// reads them long after this call.
CommandElement colorMode(int number, const Caption &name, Content content, QList<ParamSpec> params)
{
    // Looked up by Content, so the rows must stand in the order of that enum.
    constexpr ColorFormat formats[] = {
        {ColorMode::Rgb, 8}, {ColorMode::Gray, 8}, {ColorMode::Indexed, 8}, {ColorMode::Mono, 1}};
    CommandElement element = commandElement(
        u"qxCColorMode"_s, number, name, u"PageColorMode"_s, params, [=](RunContext &context) -> Result<> {
            const ParamValues v(params, context.params);
            // Dithering has two sources: the flag of indexed colour and the second method of
            // monochrome. The options are read the same way for all modes, though each mode
            // declares only its own.
            ConvertOptions options{v.whole(u"colors"_s), v.flag(u"dither"_s) || v.whole(u"method"_s) == 1,
                                   v.whole(u"threshold"_s)};
            CQXImageManager &images = context.engine.images;
            auto changed = images.ChangePageColorFormat(context.image, images.GetPageNo(context.page),
                                                        formats[int(content)], options, context.progress);
            // The value of a successful change is dropped, because commands report only success or
            // the error.
            return changed ? Result<>() : changed.error();
        });
    // The mode that the page already has is marked and cannot be chosen again. Without a page the
    // command is neither available nor marked.
    element.update = [content](const RunContext &context) {
        const PageSnapshot page = context.engine.images.Snapshot(context.page);
        return CommandState{page && page->content != content, page && page->content == content, true};
    };
    return element;
}

double shownResolution(const PageInfo &page)
{
    // An inch is 0.0254 m, so the factor 0.254 gives tenths of a ppi, which are rounded: 11811
    // pixels per metre become 2999.994, then 3000, shown as 300.
    return std::round(page.pxPerMeter * 0.254) / 10;
}

Result<> resize(RunContext &context, const QList<ParamSpec> &specs)
{
    const ParamValues v(specs, context.params);
    CQXImageManager &images = context.engine.images;
    const PageInfo page = images.GetPageInfo(context.page);
    const QSize old = page.size;
    const double resolution = v.number(u"resolution"_s);
    // An untouched resolution keeps its exact value. A page of 11811 pixels per metre shows 300,
    // and converting that back would give 11811.02. The comparison can be exact because
    // presentSize() offers the result of the same function.
    const double pxPerMeter = resolution == shownResolution(page) ? page.pxPerMeter : resolution / 0.0254;
    // Without resampling the old size is passed on, so only the resolution changes, and width,
    // height and sampling are ignored.
    if (!v.flag(u"resample"_s))
        return images.ResizePage(context.page, old, pxPerMeter, Sampling::Fine, context.progress);
    QSize size(v.whole(u"width"_s), v.whole(u"height"_s));
    // A recorded size that keeps the ratio follows each picture's own: the width holds, unless the height made it.
    const double ratio = double(old.height()) / old.width();
    // A recorded 1024 × 768 on a page of 3000 × 2000 does not fit, as 768 belongs to a width of
    // 1152; the height becomes 683. The test goes from height to width to spare sizes made by the
    // height: on 1000 × 3000 a height of 100 gives a width of 33, and going back from 33 would
    // turn 100 into 99.
    if (v.flag(u"keepRatio"_s) && std::lround(size.height() / ratio) != size.width())
        size.setHeight(std::max(1, int(std::lround(size.width() * ratio))));
    // The choice is cast straight to Sampling, so the order of the choices must match that enum.
    return images.ResizePage(context.page, size, pxPerMeter, Sampling(v.whole(u"sampling"_s)), context.progress);
}

// Serves both the image size and the canvas size. Parameters are found by name, so a list without
// a resolution works as well.
ParamSet presentSize(const RunContext &context, const QList<ParamSpec> &specs)
{
    const PageInfo page = context.engine.images.GetPageInfo(context.page);
    ParamSet set = defaultsOf(specs);
    for (Param &param : set.params) {
        if (param.name == u"width")
            param.value = page.size.width();
        else if (param.name == u"height")
            param.value = page.size.height();
        else if (param.name == u"resolution")
            param.value = shownResolution(page);
    }
    return set;
}

// The turn that makes the measured line level or upright, whichever is nearer.
ParamSet straightening(const RunContext &context, const QList<ParamSpec> &specs)
{
    ParamSet set = defaultsOf(specs);
    const CQXEventManager &events = context.engine.events;
    const ToolElement *tool = events.CurrentTool();
    // The line counts only while the measuring tool is the current one and works on this very
    // page; otherwise the default angle is offered.
    if (!tool || tool->plugin != u"qxTMeasure" || events.toolPage() != context.page)
        return set;
    // QLineF measures counter-clockwise, so the same number turned clockwise levels the line. The
    // remainder lies between −45 and 45: a line at 93° gives 3, one at 357° gives −3. The result
    // is rounded to tenths and goes into the first parameter, which has to be the angle.
    if (const QList<QPointF> line = events.tool()->handles(); line.size() == 2)
        set.params.first().value = std::round(std::remainder(QLineF(line[0], line[1]).angle(), 90) * 10) / 10;
    return set;
}

} // namespace

QList<CommandElement> colorModeCommands()
{
    using namespace spec;
    // Monochrome offers its dithering as a method, since it excludes the threshold; indexed colour
    // has a flag for it. Gray and full colour have nothing to ask.
    return {
        colorMode(
            1, {u"モノクロ"_s, u"Monochrome"_s}, Content::Mono,
            {choice(u"method", u"方法", u"Method", 0, {{u"しきい値"_s, u"Threshold"_s}, {u"ディザ"_s, u"Dither"_s}}),
             whole(u"threshold", u"しきい値", u"Threshold", 128, 0, 255)}),
        colorMode(2, {u"インデックス"_s, u"Indexed Color"_s}, Content::Indexed,
                  {whole(u"colors", u"色数", u"Colors", 256, 2, 256), flag(u"dither", u"ディザ", u"Dither", true)}),
        colorMode(3, {u"グレースケール"_s, u"Grayscale"_s}, Content::Gray, {}),
        colorMode(4, {u"フルカラー"_s, u"Full Color"_s}, Content::Color, {}),
    };
}

QList<CommandElement> sizeCommands()
{
    using namespace spec;
    const QString sizes = u"PageSizeResolution"_s;
    // Shared by the image size and canvas lists. The defaults of 1024 × 768 give way to the size
    // of the page when presentSize() makes the suggestion.
    const ParamSpec width = whole(u"width", u"幅", u"Width", 1024, 1, 65000, u"px"),
                    height = whole(u"height", u"高さ", u"Height", 768, 1, 65000, u"px");
    QList<ParamSpec> resizing = {
        width,
        height,
        number(u"resolution", u"解像度", u"Resolution", 150, 1, 10000, u"ppi"),
        flag(u"keepRatio", u"縦横比を固定", u"Keep proportions", true),
        flag(u"resample", u"画像を再サンプル", u"Resample the picture", true),
        choice(u"sampling", u"補間方法", u"Interpolation", 2,
               {{u"最近傍"_s, u"Nearest"_s}, {u"直線"_s, u"Linear"_s}, {u"高品質"_s, u"Fine"_s}})};
    // Width, height, proportions and sampling depend on resampling, just as resize() ignores them
    // without it. Resolution stays free because it can change alone.
    for (ParamSpec &spec : resizing) {
        if (spec.key == u"keepRatio")
            spec.ties = {width.key, height.key};
        if (spec.key != u"resolution" && spec.key != u"resample")
            spec.needs = u"resample"_s;
    }
    // The chosen number is cast to Anchor, so these rows must keep the order of that enum.
    const QList<ParamSpec> canvas = {width, height,
                                     choice(u"anchor", u"基準位置", u"Anchor", 5,
                                            {{u"左下"_s, u"Bottom left"_s},
                                             {u"下"_s, u"Bottom"_s},
                                             {u"右下"_s, u"Bottom right"_s},
                                             {u"左"_s, u"Left"_s},
                                             {u"中央"_s, u"Center"_s},
                                             {u"右"_s, u"Right"_s},
                                             {u"左上"_s, u"Top left"_s},
                                             {u"上"_s, u"Top"_s},
                                             {u"右上"_s, u"Top right"_s}},
                                            1)};
    // The same list describes the parameters, reads them in resize() and fills the suggestion, so
    // keys and defaults cannot drift apart.
    CommandElement size = commandElement(u"qxCResizeResolution"_s, 1,
                                         {u"画像サイズ・解像度"_s, u"Image Size and Resolution"_s}, sizes, resizing,
                                         [=](RunContext &c) { return resize(c, resizing); });
    size.suggest = [=](const RunContext &context) { return presentSize(context, resizing); };
    CommandElement canvasSize = commandElement(
        u"qxCCanvasSize"_s, 1, {u"キャンバスサイズ"_s, u"Canvas Size"_s}, sizes, canvas, [=](RunContext &context) {
            const ParamValues v(canvas, context.params);
            return context.engine.images.SetPageCanvasSize(context.page, {v.whole(u"width"_s), v.whole(u"height"_s)},
                                                           Anchor(v.whole(u"anchor"_s)), context.progress);
        });
    canvasSize.suggest = [=](const RunContext &context) { return presentSize(context, canvas); };
    CommandElement crop = commandElement(u"qxCCrop"_s, 1, {u"選択範囲で切り抜き"_s, u"Crop to Selection"_s}, sizes, {},
                                         [](RunContext &context) -> Result<> {
                                             CQXImageManager &images = context.engine.images;
                                             const QRect area = images.GetSelectionRect(context.page);
                                             // An empty selection ends in an error before the
                                             // crop, so the page stays as it is.
                                             if (area.isEmpty())
                                                 return Error(EngineError::FilterNothing);
                                             return images.CropPage(context.page, area, context.progress);
                                         });
    crop.update = [](const RunContext &context) {
        return CommandState{context.engine.images.IsSelectionEnable(context.page)};
    };

    const QString turns = u"PageRotate"_s, mirrors = u"PageInversion"_s;
    // The outer function may refer to the local place name, as it is used only here. The inner one
    // outlives this call and copies its angle. The background is read from the settings when the
    // command runs, so a later change of colour counts.
    const auto turn = [&](int number, const Caption &name, double degrees) {
        return commandElement(u"qxCPageRotate"_s, number, name, turns, {}, [degrees](RunContext &c) {
            return c.engine.images.RotatePage(c.page, degrees, c.engine.images.settings().background, c.progress);
        });
    };
    const auto mirror = [&](int number, const Caption &name, Qt::Orientation direction) {
        return commandElement(u"qxCPageInvert"_s, number, name, mirrors, {}, [direction](RunContext &c) {
            return c.engine.images.MirrorPage(c.page, direction, c.progress);
        });
    };
    // Positive is clockwise, as for the fixed turns, where right is 90 and left is −90.
    const QList<ParamSpec> angle = {number(u"angle", u"角度（右回り）", u"Angle (clockwise)", 0, -180, 180, u"°")};
    CommandElement anyAngle = commandElement(
        u"qxCPageRotate"_s, 4, {u"任意角度"_s, u"Any Angle"_s}, turns, angle, [=](RunContext &c) {
            return c.engine.images.RotatePage(c.page, ParamValues(angle, c.params).number(u"angle"_s),
                                              c.engine.images.settings().background, c.progress);
        });
    anyAngle.suggest = [=](const RunContext &context) { return straightening(context, angle); };
    QList<CommandElement> all = {size,
                                 canvasSize,
                                 crop,
                                 turn(1, {u"右90°回転"_s, u"Rotate Right 90°"_s}, 90),
                                 turn(2, {u"左90°回転"_s, u"Rotate Left 90°"_s}, -90),
                                 turn(3, {u"180°回転"_s, u"Rotate 180°"_s}, 180),
                                 anyAngle,
                                 mirror(1, {u"左右反転"_s, u"Flip Horizontal"_s}, Qt::Horizontal),
                                 mirror(2, {u"上下反転"_s, u"Flip Vertical"_s}, Qt::Vertical)};
    // Wraps each command once its run function is set. The old function is captured before the new
    // one replaces it; a look at element.run from inside would call itself forever.
    for (CommandElement &element : all)
        element.run = [run = element.run](RunContext &context) {
            const Result<> done = run(context);
            // Only after success, and only for a tool on this page: a failed command leaves the
            // marks where they were. The suggested angle is read from the measured line before
            // this, so cancelling the tool does not disturb it.
            if (done && context.engine.events.toolPage() == context.page)
                context.engine.events.CancelTool(); // what was measured or marked lies elsewhere now
            return done;
        };
    return all;
}

} // namespace engine
