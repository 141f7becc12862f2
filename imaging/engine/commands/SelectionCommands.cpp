// What the menus do with the selected part, and with the selection itself.
#include "imaging/engine/Compose.h"
#include "imaging/engine/Engine.h"
#include "imaging/engine/ParamSpecs.h"
#include "imaging/engine/PixelWriter.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/commands/Commands.h"
#include "imaging/engine/tools/Stroke.h"
#include "imaging/filters/Region.h"
#include "platform/Geometry.h"

using namespace Qt::StringLiterals;

namespace engine {

namespace {

// Wraps commandElement for commands that need a selection: the update set here enables them only
// where the context's page has one. selectionCommands checks that same update again before each
// run, so a caller that can do without a selection has to replace or empty it.
CommandElement element(const QString &plugin, int number, const Caption &name, const QString &place,
                       QList<ParamSpec> params, std::function<Result<>(RunContext &)> run)
{
    CommandElement command = commandElement(plugin, number, name, place, std::move(params), std::move(run));
    command.update = [](const RunContext &context) {
        return CommandState{context.engine.images.IsSelectionEnable(context.page)};
    };
    return command;
}

// Also takes what floats already, once more, and without a selection the whole layer. A background stays in its place,
// and where a part of the page in front is selected, nobody means all of the other marked pages.
CommandElement turning(CommandElement command)
{
    // Replaces the update that element has set. A selection or a floating part on the page is
    // enough. Failing both, the whole layer is taken, but only if the page in front has no
    // selection, this page can have layers, the target is not the background and there is
    // something to lift.
    command.update = [](const RunContext &context) {
        const CQXImageManager &images = context.engine.images;
        return CommandState{images.IsSelectionEnable(context.page) || images.IsFloatEnable(context.page) ||
                            (!images.IsSelectionEnable(images.GetActivePage(context.image)) &&
                             images.IsPageMultiLayerEnable(context.page) && !images.IsBackGroundLayer(context.target) &&
                             !images.GetLiftedRect(context.page).isEmpty())};
    };
    return command;
}

// The part of the target that is selected, in its own coordinates; all of it without a selection.
QRect selectedPart(CQXImageManager &images, const RunContext &context)
{
    // Example: a layer placed at (100, 50) with 200 x 100 pixels and a selection at (150, 60) with
    // 300 x 20 meet in (150, 60) with 150 x 20. Moved by the layer's corner that is (50, 10) with
    // 150 x 20. Where they do not meet, the result is empty, which fill reports as nothing to do.
    const LayerInfo target = images.GetLayerInfo(context.target);
    const QRect placement = target.placement;
    // A mask counts as selected in full even while the page has a selection.
    const bool all = !images.IsSelectionEnable(context.page) || target.kind == LayerKind::Mask; // beyond the page, too
    const QRect area = all ? placement : images.GetSelectionRect(context.page) & placement;
    return area.translated(-placement.topLeft());
}

// Paints the selected part, or the whole layer, in one color. The order matters: the float is
// fixed first, then the target is looked up and grown, and only then are the writer opened and the
// area worked out.
Result<> fill(RunContext &context, const QColor &color, int opacity)
{
    CQXImageManager &images = context.engine.images;
    // Where a part of the page in front is selected, nobody means all of the other marked pages.
    if (!images.IsSelectionEnable(context.page) && images.IsSelectionEnable(images.GetActivePage(context.image)))
        return Error(EngineError::FilterNothing);
    images.FixFloatLayer(context.page);
    // The context's target was chosen before the float was fixed, so the page is asked for it
    // again, and the steps below use the new answer.
    context.target = images.GetPageTargetLayer(context.page).layer;
    // Has to come before selectedPart, which reads the placement: without a selection the area is
    // the placement as it is after growing.
    Need(images.GrowLayerToCanvas(context.target));
    auto writer = Need(PixelWriter::open(images, context.target));
    const QRect area = selectedPart(images, context);
    if (area.isEmpty())
        return Error(EngineError::FilterNothing);
    // The snapshot is taken after the layer has been grown, so it shows the layer as the writer
    // finds it. layer refers into this snapshot, so page must live until change has returned.
    const PageSnapshot page = images.Snapshot(context.page);
    const Layer &layer = *page->find(context.target);
    // The opacity comes as a percentage and painting is given a fraction: 40 becomes 0.4.
    return writer.change(
        area,
        [&, paint = painting(color, opacity / 100.0)](const QRect &part) {
            // The paint function wants a coverage for every pixel. Here it is 255 throughout, so
            // that the strength is set by the opacity alone.
            QImage all(part.size(), QImage::Format_Grayscale8);
            all.fill(255);
            return paint(visiblePixels(*page, layer, part), part.topLeft(), all);
        },
        context.progress);
}

// A floating part is simply deleted, and the layer below it is not touched. Otherwise the selected
// part of the target is overwritten with empty pixels.
Result<> clear(RunContext &context)
{
    CQXImageManager &images = context.engine.images;
    if (images.IsFloatEnable(context.page))
        return images.DeleteFloatLayer(context.page);
    auto writer = Need(PixelWriter::open(images, context.target));
    const PageSnapshot page = images.Snapshot(context.page);
    const Layer &layer = *page->find(context.target);
    return writer.change(selectedPart(images, context), [&](const QRect &part) {
        QImage nothing(part.size(), imageFormat(layer.pixels.type()));
        // What counts as empty depends on the target. A mask takes its own value for new areas, a
        // page without layers its background index, and a layer the raw value 0, which is fully
        // transparent in a format with alpha.
        nothing.fill(layer.isMask() ? layer.newArea() : !page->hasLayers() ? uint(page->backgroundIndex) : 0u);
        return nothing;
    });
}

// Lifts what is selected and turns it about its middle.
Result<> transform(RunContext &context, const std::function<QTransform(QPointF middle)> &how,
                   Sampling sampling = Sampling::Linear)
{
    // The selected piece and the question whether the whole layer is meant must be settled before
    // LiftSelection, because afterwards there is a float and wholeLayer would come out false.
    CQXImageManager &images = context.engine.images;
    const QRect piece = images.GetSelectedPiece(context.page);
    const bool wholeLayer = !images.IsSelectionEnable(context.page) && !images.IsFloatEnable(context.page);
    const auto floating = Need(images.LiftSelection(context.page));
    // Without a selected piece the lifted layer's placement gives the middle. The rectangle has
    // fractions, so that odd sizes keep their true middle: 3 x 2 pixels at the origin have it at
    // (1.5, 1).
    const QRectF place = piece.isEmpty() ? images.GetLayerInfo(floating).placement : piece;
    const Result<> turned = images.TransformFloat(context.page, how(place.center()), sampling, context.progress);
    // Where nobody selected anything, no float should remain, so the layer is put down again. A
    // selected part goes on floating and can be moved further. After a failed turn nothing is
    // fixed and the error is passed on.
    if (turned && wholeLayer)
        images.FixFloatLayer(context.page);
    return turned;
}

// Quarter turns of odd sizes would land between pixels; the middle moves by half a pixel instead.
QPointF wholeMiddle(QPointF middle, const QTransform &turn)
{
    // Where the origin lands tells whether pixels meet pixels. For 3 x 2 pixels with the middle
    // (1.5, 1), a right turn takes the origin to (2.5, -0.5), between pixels; with (2, 1) it goes
    // to (3, -1). Looking at x is enough, since both coordinates are off by a half together in a
    // quarter turn. Half turns and flips move the origin by twice the middle, which is whole
    // already.
    const QPointF spare = turn.map(QPointF());
    return std::abs(spare.x() - std::round(spare.x())) > 0.25 ? middle + QPointF(0.5, 0) : middle;
}

// Replaces the selection by a changed copy of itself. reach is how far the change may spread
// beyond the old edge; without that margin the result would be cut off at the old rectangle.
// Without a selection there is nothing to change, and an error is returned.
Result<> reshape(RunContext &context, int reach, const std::function<QImage(const QImage &)> &change)
{
    CQXImageManager &images = context.engine.images;
    const PageSnapshot page = images.Snapshot(context.page);
    if (!page->selected)
        return Error(EngineError::FilterNothing);
    // A selection at (10, 10) with 20 x 20 pixels and a reach of 10 gives (0, 0) with 40 x 40.
    // What would lie outside the page is cut off.
    const QRect area = images.GetSelectionRect(context.page).adjusted(-reach, -reach, reach, reach) & page->rect();
    return images.SetSelection(context.page, area.topLeft(), change(selectedArea(*page, area)), MaskOp::Replace);
}

} // namespace

// Builds the list of commands. The functions in it run long after this one has returned, so they
// capture the parameter lists by value and use them again to read the values given.
QList<CommandElement> selectionCommands()
{
    using namespace spec;
    const QString area = u"qxCSelArea"_s;
    const QList<ParamSpec> filling = {
        choice(u"source", u"色", u"Color", 0,
               {{u"描画色"_s, u"Foreground color"_s}, {u"背景色"_s, u"Background color"_s}}),
        whole(u"opacity", u"不透明度", u"Opacity", 100, 0, 100, u"%")};
    const QList<ParamSpec> numbers = {number(u"scaleX", u"幅", u"Width", 100, 1, 1000, u"%"),
                                      number(u"scaleY", u"高さ", u"Height", 100, 1, 1000, u"%"),
                                      number(u"angle", u"角度", u"Angle", 0, -180, 180, u"°"),
                                      whole(u"moveX", u"移動 横", u"Move, across", 0, -65000, 65000, u"px"),
                                      whole(u"moveY", u"移動 縦", u"Move, down", 0, -65000, 65000, u"px")};
    const QList<ParamSpec> radius = {whole(u"radius", u"半径", u"Radius", 5, 1, 250, u"px")},
                           width = {whole(u"width", u"幅", u"Width", 5, 1, 250, u"px")},
                           tolerance = {whole(u"tolerance", u"許容値", u"Tolerance", 32, 0, 255)};
    // Makes the commands without parameters that turn or mirror. The matrix is copied into the
    // command; the inner function may hold references, because transform calls it before
    // returning. Nearest is enough, as wholeMiddle makes pixels land on pixels, and it keeps their
    // colors unmixed.
    const auto turn = [&](int number, const Caption &name, const QString &place, const QTransform &what) {
        return turning(element(area, number, name, place, {}, [what](RunContext &context) {
            return transform(
                context, [&](QPointF middle) { return About(wholeMiddle(middle, About(middle, what)), what); },
                Sampling::Nearest);
        }));
    };
    // Changes no pixels itself but starts an interactive tool. If the tool does not start, the
    // command fails with BadArgument.
    CommandElement free = element(area, 3, {u"自由変形"_s, u"Free Transform"_s}, u"SelAreaTransformHandle"_s, {},
                                  [](RunContext &context) -> Result<> {
                                      return context.engine.events.StartTool(u"qxTTransform"_s, 1)
                                                 ? Result<>()
                                                 : Result<>(ErrorCode::BadArgument);
                                  });
    free.ownTransaction = true;
    // An empty update also keeps the check at the end of this function away from the command.
    free.update = {}; // without a selection, these two take the whole layer
    CommandElement filler = element(
        area, 1, {u"塗りつぶし"_s, u"Fill"_s}, u"SelAreaImgEdit"_s, filling, [=](RunContext &context) {
            const ParamValues v(filling, context.params);
            const EngineSettings &settings = context.engine.images.settings();
            // The order of the choices counts: 0 is the foreground color and 1 the background
            // color.
            return fill(context, v.whole(u"source"_s) ? settings.background : settings.paint, v.whole(u"opacity"_s));
        });
    // fill decides for itself what to do without a selection, and refuses the other marked pages
    // where it has to.
    filler.update = {};
    CommandElement range = element(
        u"qxCSelect"_s, 3, {u"色域"_s, u"Color Range"_s}, u"Select"_s, tolerance, [=](RunContext &context) {
            CQXImageManager &images = context.engine.images;
            const PageSnapshot page = images.Snapshot(context.page);
            // Colors are compared in the picture as it is seen, with the visible layers put
            // together, not in the target alone. A page without layers is composed as Rgba8
            // instead of in its own pixel type.
            const QImage picture = composeImage(visibleStack(*page), page->rect(),
                                                page->hasLayers() ? page->pixelType() : PixelType::Rgba8);
            // The picture covers the whole page, so the new selection starts at the page's origin.
            // It replaces the old one, and colors are measured against the current foreground
            // color.
            return images.SetSelection(context.page, {},
                                       similarTo(picture, images.settings().paint,
                                                 ParamValues(tolerance, context.params).whole(u"tolerance"_s)),
                                       MaskOp::Replace);
        });
    // This command makes a selection, so it must also work where there is none yet.
    range.update = {};
    CommandElement clearing = element(area, 2, {u"消去"_s, u"Clear"_s}, u"SelAreaImgEdit"_s, {}, clear);
    clearing.shortcut = u"Del"_s;
    // The matrices read m11, m12, m21, m22, dx, dy. A right turn sends (x, y) to (-y, x); as y
    // runs downwards, what pointed right then points down.
    QList<CommandElement> all = {
        filler,
        clearing,
        free,
        turn(4, {u"右90°回転"_s, u"Rotate Right 90°"_s}, u"SelAreaRotate"_s, QTransform(0, 1, -1, 0, 0, 0)),
        turn(5, {u"左90°回転"_s, u"Rotate Left 90°"_s}, u"SelAreaRotate"_s, QTransform(0, -1, 1, 0, 0, 0)),
        turn(6, {u"180°回転"_s, u"Rotate 180°"_s}, u"SelAreaRotate"_s, QTransform(-1, 0, 0, -1, 0, 0)),
        turn(7, {u"左右反転"_s, u"Flip Horizontal"_s}, u"SelAreaInversion"_s, QTransform(-1, 0, 0, 1, 0, 0)),
        turn(8, {u"上下反転"_s, u"Flip Vertical"_s}, u"SelAreaInversion"_s, QTransform(1, 0, 0, -1, 0, 0)),
        turning(element(area, 9, {u"数値変形"_s, u"Transform by Numbers"_s}, u"SelAreaTransform"_s, numbers,
                        [=](RunContext &context) {
                            const ParamValues v(numbers, context.params);
                            return transform(context, [&](QPointF middle) {
                                QTransform what;
                                // QTransform puts each further call in front of the earlier ones,
                                // so points are scaled first and rotated afterwards. With a width
                                // of 200 % and an angle of 90°, a point 10 to the right of the
                                // middle goes to 20 and then ends 20 below it.
                                what.rotate(v.number(u"angle"_s));
                                what.scale(v.number(u"scaleX"_s) / 100, v.number(u"scaleY"_s) / 100);
                                // The move is multiplied on last, so it counts in page pixels
                                // whatever the angle and size are.
                                return About(middle, what) *
                                       QTransform::fromTranslate(v.whole(u"moveX"_s), v.whole(u"moveY"_s));
                            });
                        })),
        element(u"qxCSelect"_s, 1, {u"境界をぼかす"_s, u"Feather"_s}, u"Select"_s, radius,
                [=](RunContext &context) {
                    const int r = ParamValues(radius, context.params).whole(u"radius"_s);
                    // Twice the radius is left on every side for the soft edge: a radius of 5
                    // widens the rectangle by 10.
                    return reshape(context, 2 * r, [r](const QImage &selected) { return feathered(selected, r); });
                }),
        element(u"qxCSelect"_s, 2, {u"境界線"_s, u"Border"_s}, u"Select"_s, width,
                [=](RunContext &context) {
                    const int w = ParamValues(width, context.params).whole(u"width"_s);
                    return reshape(context, w, [w](const QImage &selected) { return borderOf(selected, w); });
                }),
        range,
    };
    // Of several marked pages some may have no selection. What is meant for the selected part leaves those alone.
    for (CommandElement &command : all)
        if (command.update)
            command.run = [run = command.run, update = command.update](RunContext &context) -> Result<> {
                // run and update are copies made before command.run is overwritten, so this calls
                // the earlier function and not itself. update is asked anew with the context of
                // each run.
                return update(context).enabled ? run(context) : Error(EngineError::FilterNothing);
            };
    return all;
}

} // namespace engine
