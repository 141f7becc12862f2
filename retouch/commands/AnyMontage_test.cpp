// Pictures put together in any order, as users do it: layers of any size and place, with masks, transparency and
// selections. Whatever the commands do inside, this says what must be seen afterwards.
// ANY_SEEDS and ANY_COMMANDS try more, ANY_SEED begins behind those that ran already.
#include "imaging/Picture.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/PagePixels.h"
#include "retouch/commands/Cmd.h"
#include "retouch/commands/ImageCommands.h"

#include <QPainter>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

namespace {

// A picture and where on the page it lies.
struct Seen
{
    QRect place;
    QImage pixels; // with their opacity in them: what is transparent has no colour

    // Outside its place a picture counts as transparent, so pictures with different places can be
    // compared or cut without a check of their bounds.
    QRgb at(QPoint on) const { return place.contains(on) ? pixels.pixel(on - place.topLeft()) : 0; }
    Seen part(const QRect &area) const
    {
        Seen cut{area, QImage(area.size(), QImage::Format_ARGB32_Premultiplied)};
        for (int y = 0; y < area.height(); ++y)
            for (int x = 0; x < area.width(); ++x)
                cut.pixels.setPixel(x, y, at(area.topLeft() + QPoint(x, y)));
        return cut;
    }
    Seen trimmed() const
    {
        // Stays null while nothing is seen, since uniting a null rectangle with another gives the
        // other. A layer without a visible pixel so ends as an empty picture.
        QRect all;
        for (int y = place.top(); y <= place.bottom(); ++y)
            for (int x = place.left(); x <= place.right(); ++x)
                if (qAlpha(at({x, y})))
                    all |= QRect(x, y, 1, 1);
        return part(all);
    }
    Seen below(const Seen &other) const
    {
        // part() makes a copy, so neither picture is altered, and the united area keeps what lies
        // beyond either of them. The other picture is then painted on top.
        Seen both = part(place | other.place);
        QPainter(&both.pixels).drawImage(other.place.topLeft() - both.place.topLeft(), other.pixels);
        return both;
    }
    Seen turned(const QTransform &way) const // by quarters, mirrored and moved by whole pixels
    {
        Seen now{way.mapRect(place), {}};
        now.pixels = QImage(now.place.size(), pixels.format());
        for (int y = 0; y < pixels.height(); ++y)
            for (int x = 0; x < pixels.width(); ++x) {
                // The middle of a pixel is mapped, not its corner, because a corner can land on
                // the wrong side of an edge. A turn of (x, y) to (-y, x) takes the middle of pixel
                // 0,0 from 0.5,0.5 to -0.5,0.5, which floor puts into pixel -1,0; the corner would
                // have stayed at 0,0.
                const QPointF middle = way.map(QPointF(place.topLeft()) + QPointF(x + 0.5, y + 0.5));
                now.pixels.setPixel(QPoint(int(std::floor(middle.x())), int(std::floor(middle.y()))) -
                                        now.place.topLeft(),
                                    pixels.pixel(x, y));
            }
        return now;
    }
};

// The first difference that somebody could see, "" for none. Half transparent pixels are rounded when they are mixed.
std::string difference(const Seen &is, const Seen &wanted, int levels = 2)
{
    // Both places are searched, so a pixel too many is found as well as one that is lacking.
    const QRect all = is.place | wanted.place;
    for (int y = all.top(); y <= all.bottom(); ++y)
        for (int x = all.left(); x <= all.right(); ++x) {
            // These are premultiplied values, so the colour of a faint pixel weighs little: with
            // an alpha of 1 no channel is above 1, which the usual 2 levels let pass.
            const QRgb a = is.at({x, y}), b = wanted.at({x, y});
            for (const int off : {qRed(a) - qRed(b), qGreen(a) - qGreen(b), qBlue(a) - qBlue(b), qAlpha(a) - qAlpha(b)})
                if (std::abs(off) > levels)
                    return QString::asprintf("at %d,%d: %08x, not %08x", x, y, a, b).toStdString();
        }
    return {};
}

struct App : CqxWinApp
{
    // The order counts: commands that take an image by number find these from 0 on, and the number
    // behind the last one asks for a new image.
    QList<ImageId> open;
    QList<ImageId> GetOpenImages() const override { return open; }
};

struct AnyMontage : testing::Test
{
    // Declared before the engine that gets its address, so it is destroyed after it.
    App app;
    Engine engine;
    CQXImageManager &images = engine.images;
    ImageId image = ImageId::None, other = ImageId::None;
    QTemporaryDir folder;
    QRandomGenerator random;
    bool whole = true; // what is moved and turned is all of its layer

    AnyMontage()
    {
        engine.setApplication(&app);
        engine.undo.InitManager(10000);
    }
    // Both ends are included; bounded() alone leaves out the upper one.
    int between(int low, int high) { return random.bounded(low, high + 1); }
    // True once in oneOf times on average. Each call uses up a random number, so another call put
    // in between changes what all later steps of a seed do.
    bool maybe(int oneOf = 2) { return random.bounded(oneOf) == 0; }
    PageId page() const { return images.GetActivePage(image); }
    QRect pageRect() const { return {QPoint(), images.GetPageInfo(page()).size}; }
    LayerId active() const { return images.GetActiveLayer(page()); }
    int layerCount() const { return images.GetPageInfo(page()).layerCount; }

    // ---- What is seen

    static Seen seen(const ComposeStack &stack, const QRect &area)
    {
        // Pages of 16 bits and gray ones are brought to the same 8 bit colour format here, so one
        // comparison serves them all.
        return {area, composeImage(stack, area, PixelType::Rgba8).convertToFormat(QImage::Format_ARGB32_Premultiplied)};
    }
    Seen seenPage(PageId id) const
    {
        const PageSnapshot now = images.Snapshot(id);
        return seen(visibleStack(*now), now->rect());
    }
    // A layer alone, also beyond the page: through its mask, with its transparency and what floats over it. A mask that
    // is not linked stays where it is while its layer moves, so it doesn't count.
    Seen seenLayer(LayerId id, bool looseMask = false) const
    {
        // A copy of the page, because masks are taken out and layers switched off for this one
        // look while the image itself must stay as it is.
        Page alone = *images.Snapshot(images.GetParentPage(id));
        alone.masks.removeIf([=](const LayerRef &mask) {
            return mask->mask == MaskKind::Page || (mask->mask == MaskKind::Layer && !mask->linked && !looseMask);
        });
        // This also switches on a hidden layer, so damage to a layer is noticed even while the
        // page doesn't show it.
        for (LayerRef &layer : alone.layers)
            layer->visible = std::as_const(layer)->id == id;
        // The area is gathered from what is really composed, not from the page, since a layer and
        // what floats over it may lie partly or wholly outside.
        QRect area;
        const ComposeStack stack = visibleStack(alone);
        for (const ComposeItem &item : stack.items)
            area |= item.layer->placement();
        if (images.IsBackGroundLayer(id)) // it ends with its page
            area &= alone.rect();
        return seen(stack, area).trimmed();
    }
    struct Look
    {
        Seen page;
        // Kept by id, as the numbers of layers shift when one is added or taken away.
        QMap<LayerId, Seen> layers;
    };
    Look look() const
    {
        Look now{seenPage(page()), {}};
        for (int i = 1; i <= layerCount(); ++i)
            now.layers[images.GetLayer(page(), i)] = seenLayer(images.GetLayer(page(), i));
        return now;
    }
    void expectLayer(LayerId layer, const Seen &wanted, int levels = 2)
    {
        // The places need not be equal, for difference() takes what lies outside either of them as
        // transparent.
        EXPECT_EQ(difference(seenLayer(layer), wanted, levels), "") << "layer " << images.GetLayerNo(layer);
    }
    void expectLayers(const Look &before, LayerId except = LayerId::None, int levels = 2)
    {
        // Goes through the layers that were there before. A new layer is not looked at, and one
        // that the command may change or remove has to be named as the exception.
        for (const auto &[layer, seen] : before.layers.asKeyValueRange())
            if (layer != except)
                expectLayer(layer, seen, levels);
    }
    void expectPage(const Look &before, int levels = 2)
    {
        EXPECT_EQ(difference(seenPage(page()), before.page, levels), "");
    }

    // ---- What users do

    bool run(int id, const QList<Param> &params = {})
    {
        // False means that the command was not offered or did not succeed; the steps then expect
        // nothing more. An id that isn't in the list is a failure of the test instead.
        for (const ImageCommand &command : imageCommands())
            if (command.id == id)
                return command.possible(ContextOf(engine, image)) &&
                       RunImageCommand(engine, image, command, {{}, params});
        ADD_FAILURE() << "no command " << id;
        return false;
    }
    bool run(const QString &plugin, int number, const QList<Param> &params = {})
    {
        return engine.plugins.State(PluginKind::Command, plugin, number, image).enabled &&
               engine.plugins.Run(PluginKind::Command, plugin, number, image, ParamSource::Given, {{}, params});
    }
    static Param number(const QString &name, int value) { return {name, ParamType::Int32, value}; }
    bool drag(const QString &tool, QPoint by)
    {
        // The press goes to the middle of what would be lifted, so that the tool takes hold of it
        // there.
        const QPointF from = QRectF(images.GetLiftedRect(page())).center();
        bool done = engine.events.StartTool(tool, 1);
        // The pointer goes half the way first, as a hand would. After an event that isn't answered
        // with 0 the rest is not sent and the tool is not applied.
        for (const auto &[kind, to] : {std::pair(ViewEvent::Press, from),
                                       {ViewEvent::Move, from + by / 2},
                                       {ViewEvent::Move, from + by},
                                       {ViewEvent::Release, from + by}}) {
            ToolEvent event{to};
            event.zoom = 100; // no handle is near
            done = done && engine.events.NotifyEvent({kind, image, page(), event}) == 0;
        }
        return done && engine.events.ApplyTool();
    }

    // What is selected of a picture, or the rest of it
    Seen selectedOf(Seen picture, bool selected) const
    {
        const PageSnapshot now = images.Snapshot(page());
        // The first mask of a page is its selection: 0 is selected, 255 is not, and outside its
        // pixels nothing is. A value of 128 counts as not selected, so it is missing from the
        // selected part and stays in the rest.
        for (int y = 0; y < picture.place.height(); ++y)
            for (int x = 0; x < picture.place.width(); ++x)
                if ((now->masks.first()->pixels.pixel(picture.place.topLeft() + QPoint(x, y), 255) == 0) != selected)
                    picture.pixels.setPixel(x, y, 0);
        return picture;
    }
    // What its mask lets through of a layer on the page when the mask alone was moved
    Seen through(Layer mask, QPoint by, Seen picture) const
    {
        // Cut to the page first, so that x and y below mean the same pixel in the picture and in
        // the mask.
        picture = picture.part(pageRect());
        if (!by.isNull())
            spreadMask(*images.Snapshot(page()), mask, pageRect().translated(-by));
        // A mask moved by 10 to the right shows at the left edge of the page what it had at -10,
        // hence the area goes the other way.
        const QImage hidden = maskArea(mask, pageRect().translated(-by));
        for (int y = 0; y < hidden.height(); ++y)
            for (int x = 0; x < hidden.width(); ++x) {
                // Masks hold what is hidden. Alpha is scaled like the colours because the pixels
                // are premultiplied; adding 127 rounds: a value of 200 under a mask of 128 has 127
                // shown, and (200 * 127 + 127) / 255 is 100.
                const int shown = 255 - hidden.constScanLine(y)[x];
                const QRgb old = picture.pixels.pixel(x, y);
                const auto some = [=](int of) { return (of * shown + 127) / 255; };
                picture.pixels.setPixel(x, y,
                                        qRgba(some(qRed(old)), some(qGreen(old)), some(qBlue(old)), some(qAlpha(old))));
            }
        return picture;
    }
    // Whether all that is seen of the layer in hand is selected
    bool isWhole() const
    {
        const PageSnapshot now = images.Snapshot(page());
        const Tiles &mask = now->masks.first()->pixels;
        // Without a selection, or with one that leaves nothing out, the layer goes as a whole.
        if (!now->selected || mask.boundsOf([](quint64 v) { return v > 0; }).isEmpty())
            return true;
        if (const Layer *loose = now->maskOf(active()); loose && (!loose->linked || !loose->inUse))
            return false; // it stays where it is
        if (!images.GetSelectedPiece(page()).isEmpty())
            return true; // with what lies beyond the page
        // The slow way, pixel by pixel: a seen pixel that is not fully selected makes it a part.
        // Transparent pixels don't matter.
        const Seen layer = seenLayer(active());
        for (int y = layer.place.top(); y <= layer.place.bottom(); ++y)
            for (int x = layer.place.left(); x <= layer.place.right(); ++x)
                if (qAlpha(layer.at({x, y})) && mask.pixel({x, y}, 255))
                    return false;
        // A layer of which nothing is seen is not called whole, so less is expected of it.
        return !layer.place.isEmpty();
    }
    // Nobody gives a mask to what cannot be seen.
    bool touchesPage(LayerId layer) const { return images.GetLayerInfo(layer).placement.intersects(pageRect()); }
    // Whether it is seen just as its pixels and its mask are
    bool isPlain(LayerId layer) const
    {
        // The pixel sums of selectedOf() and below() know neither opacity nor blending, so some
        // expectations hold just for such layers.
        const LayerInfo info = images.GetLayerInfo(layer);
        return info.opacity == 255 && info.blend == Blend::Normal && info.visible;
    }

    void makeImage();
    void makeLayer();
    void select();
    void leaveOddCases();
    using Change = std::function<bool()>; // false: it was not possible
    void turnLayer(const QTransform &turn, const Change &change);
    void turnPage(QTransform turn, const Change &change);
    void changeNothing(const Change &change);
    struct Step
    {
        QString name;
        std::function<void()> run;
    };
    QList<Step> steps();
};

// Every pixel differs from its neighbours; some are transparent, some half.
QImage photograph(QSize size, int seed)
{
    QImage image(size, QImage::Format_RGBA8888);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x) {
            // Blocks of 7 by 5 pixels, about a quarter of them not opaque. With seed 1 the block
            // at 21,0 gives 3 + 0 + 1 = 4 and then an even 3 + 1, so alpha is 100; the one at 14,5
            // gives 2 + 1 + 1 = 4 and an odd 2 + 1, so it is 0.
            const int alpha = (x / 7 + y / 5 + seed) % 4 ? 255 : (x / 7 + seed) % 2 ? 0 : 100;
            image.setPixelColor(x, y,
                                QColor((x * 9 + seed * 40) & 255, (y * 11 + x * seed) & 255, (x * y) & 255, alpha));
        }
    return image;
}

void AnyMontage::makeLayer()
{
    const QRect on = pageRect();
    // Exactly the page, reaching beyond it, inside it, or shifted and perhaps beside it. A new
    // page has sides of at least 20, so the third keeps 2 pixels or more after losing up to 9 at
    // either end.
    const QRect places[] = {on, on.adjusted(-between(1, 30), -between(0, 30), between(0, 30), between(1, 30)),
                            on.adjusted(between(1, 9), between(1, 9), -between(1, 9), -between(1, 9)),
                            on.translated(between(-50, 50), between(-50, 50))};
    LayerInfo info{LayerKind::Image, u"photo"_s, places[random.bounded(4)]};
    info.opacity = maybe(3) ? 128 : 255;
    info.blend = maybe(4) ? Blend(random.bounded(6)) : Blend::Normal;
    const LayerId layer = *images.CreateLayer(page(), layerCount() + 1, info);
    // A failed ASSERT leaves just this function. The caller goes on until the test looks at
    // HasFailure().
    ASSERT_TRUE(images.OverwriteLayerBitmap(layer, {}, photograph(info.placement.size(), between(1, 9))));
    if (maybe() && touchesPage(layer)) {
        // The new layer is counted by now and lies on top, so layerCount() is its number.
        const LayerId mask = *images.AddMask(page(), MaskKind::Layer, layerCount());
        const int number = images.GetLayerNo(mask);
        if (maybe()) { // painted, some of it beyond the page
            if (maybe()) {
                ASSERT_TRUE(images.GrowLayerToCanvas(mask));
            }
            QImage gray(25, 20, QImage::Format_Grayscale8);
            gray.fill(maybe() ? 255 : 128);
            ASSERT_TRUE(images.OverwriteLayerBitmap(mask, {between(-10, 40), between(-10, 30)}, gray));
        } else {
            select();
            // Mask 0 is the selection, which was made just before.
            ASSERT_TRUE(images.LoadMaskFromMask(page(), number, page(), 0, MaskOp::Replace, maybe()));
        }
        MaskInfo use = images.GetMaskInfo(mask);
        // Mostly linked and in use. The others are wanted too, because an unlinked mask stays
        // behind when its layer moves.
        use.linked = !maybe(4), use.inUse = !maybe(6);
        ASSERT_TRUE(images.UpdateMaskInfo(page(), number, use));
    }
    if (maybe(6)) {
        ASSERT_TRUE(images.SetLayerVisible(layer, false));
    }
}

void AnyMontage::select()
{
    // A third each: nothing selected, everything, or a rectangle.
    if (maybe(3)) {
        ASSERT_TRUE(images.EnableSelection(page(), false));
    } else if (maybe()) {
        ASSERT_TRUE(images.SelectAll(page()));
    } else {
        // A little larger than what is seen of the layer, so that the selection often holds all of
        // it without being the whole page. Without this isWhole() would seldom have to look at
        // pixels.
        const QRect around = seenLayer(active()).place.adjusted(-3, -2, 1, 4) & pageRect();
        const QRect part = maybe() ? around : QRect(between(0, 15), between(0, 15), between(3, 30), between(3, 30));
        QImage white(part.size(), QImage::Format_Grayscale8);
        white.fill(255);
        ASSERT_TRUE(images.SetSelection(page(), part.topLeft(), white, MaskOp::Replace));
    }
}

// What is known and stays as it is
void AnyMontage::leaveOddCases()
{
    // Until it settles, a moved part looks denser over the rest of its layer, if that is half transparent, and what a
    // mask hides that is not linked still lies below the part.
    const LayerId owner = images.GetFloatOwnerLayer(page()).layer;
    const Layer *mask = images.Snapshot(page())->maskOf(owner);
    // Here whole still belongs to the step that made the part float, since the test calls this
    // before it asks isWhole() again.
    if (images.IsFloatEnable(page()) && !whole && (!isPlain(owner) || (mask && !mask->linked))) {
        images.FixFloatLayer(page());
    }
    // A moved part of a mask is seen only then.
    if (images.GetFloatOwnerLayer(page()).kind == TargetKind::Mask && images.IsSelectionEnable(page())) {
        images.FixFloatLayer(page());
    }
    // What is half selected leaves a seam where it is cut out.
    const Tiles selection = images.Snapshot(page())->masks.first()->pixels;
    // Replaced because selectedOf() knows no half selected pixels. While something floats, the
    // selection is left alone.
    if (!images.IsFloatEnable(page()) && !selection.boundsOf([](quint64 v) { return v > 0 && v < 255; }).isEmpty())
        select();
}

void AnyMontage::makeImage()
{
    // A small image with one layer, where layers of the first can be sent to.
    other = *images.CreateImage();
    ASSERT_TRUE(images.CreatePage(other, {u"page"_s, {30, 30}}, 1));
    ASSERT_TRUE(images.CreateLayer(images.GetPage(other, 1), 1, {}));
    image = *images.CreateImage();
    PageSpec spec{u"page"_s, {between(20, 50), between(20, 50)}};
    spec.background = maybe() ? Background::White : Background::Transparent;
    spec.content = maybe(8) ? Content::Gray : Content::Color;
    spec.depth = maybe(8) ? 16 : 8;
    ASSERT_TRUE(images.CreatePage(image, spec, 1));
    ASSERT_TRUE(images.CreateLayer(page(), 1, {}));
    ASSERT_TRUE(images.OverwriteLayerBitmap(images.GetLayer(page(), 1), {}, photograph(spec.size, 1)));
    // With the one made above there are two to four layers.
    for (int i = between(1, 3); i > 0; --i)
        makeLayer();
    if (maybe(4)) {
        ASSERT_TRUE(images.SetLayerVisible(images.GetLayer(page(), 1), false));
    }
    if (maybe(6)) {
        QImage gray(between(5, 20), between(5, 20), QImage::Format_Grayscale8);
        gray.fill(maybe() ? 255 : 128);
        ASSERT_TRUE(images.OverwriteLayerBitmap(*images.AddMask(page(), MaskKind::Page), {between(0, 15), 3}, gray));
    }
    // The active layer is chosen before select(), which lays its rectangle around that layer.
    ASSERT_TRUE(images.SetActiveLayer(page(), between(1, layerCount())));
    select();
    images.SetActiveImage(image);
    app.open = {image, other};
}

// What happens to a layer leaves the others alone, and shows it as it was, only turned.
void AnyMontage::turnLayer(const QTransform &turn, const Change &change)
{
    // Type tells plain moves from turns and mirroring, as QTransform orders its types by how much
    // they do.
    const bool floats = images.IsFloatEnable(page()), moves = turn.type() <= QTransform::TxTranslate;
    const Target moved = floats ? images.GetFloatOwnerLayer(page()) : images.GetMovedLayer(page());
    const bool isMask = moved.kind == TargetKind::Mask;
    // GetMaskLinkLayer goes both ways: here from the mask to its layer, in the steps with masks
    // from a layer to its mask.
    const LayerId layer = isMask ? images.GetMaskLinkLayer(moved.layer).layer : moved.layer;
    const Look before = look();
    // All of this is worked out before the change, which may alter the selection as well as the
    // pixels. Seen with its loose mask the layer is as on the page, without it as it moves.
    const Seen old = before.layers[layer], shown = seenLayer(layer, true), part = selectedOf(shown, true),
               rest = selectedOf(shown, false);
    // Held until the end, because mask points into it and is used after the change.
    const PageSnapshot then = images.Snapshot(page());
    const Layer *mask = then->maskOf(layer);
    const bool loose = mask && !mask->linked && mask->inUse;
    if (!change())
        return;
    expectLayers(before, layer);
    // Either the mask moves over a layer that stays, or the layer moves under a mask that stays.
    // Both are put together from the layer without its mask and compared on the page.
    if (loose && whole && moves) {
        const QPoint by(int(turn.dx()), int(turn.dy()));
        EXPECT_EQ(difference(seenLayer(layer, true).part(pageRect()),
                             through(*mask, isMask ? by : QPoint(), isMask ? old : old.turned(turn))),
                  "");
    }
    if (isMask || images.IsBackGroundLayer(layer)) // which fills its page
        return;
    Seen wanted = old.turned(turn);
    // That middle can't be told from the seen pixels, so the place is taken from the result, and
    // what is compared is the size and the order of the pixels.
    if (!moves) // about the middle of what is there, transparent or not
        wanted.place.moveTopLeft(seenLayer(layer).place.topLeft());
    if (whole) {
        expectLayer(layer, wanted);
    } else if (moves && !floats && isPlain(layer)) {
        // The moved part lies over what was left behind. Turned parts are not compared, as their
        // place isn't known here.
        EXPECT_EQ(difference(seenLayer(layer, true), rest.below(part.turned(turn))), "");
    }
}

// Everything turns with its page, also what lies beyond it. The top left corner stays there.
void AnyMontage::turnPage(QTransform turn, const Change &change)
{
    // Turned about the origin, a page leaves it: 30 by 20 under (-y, x) comes to lie from -20 to 0
    // across, so 20 is added. A plain shift, as for a crop, is already the move that is wanted and
    // stays.
    const QPoint corner = turn.mapRect(pageRect()).topLeft();
    if (turn.type() > QTransform::TxTranslate)
        turn *= QTransform::fromTranslate(-corner.x(), -corner.y());
    const Look before = look();
    if (!change())
        return;
    // The page may have become larger or smaller, so just the area common to both is compared.
    const Seen now = seenPage(page()), wanted = before.page.turned(turn);
    const QRect both = now.place & wanted.place;
    EXPECT_EQ(difference(now.part(both), wanted.part(both)), "");
    // Layers are compared in full, also beyond the new page: cutting the page must not cut them.
    // Background layers are left out, as they end with it.
    for (const auto &[layer, seen] : before.layers.asKeyValueRange())
        if (!images.IsBackGroundLayer(layer))
            expectLayer(layer, seen.turned(turn));
}

void AnyMontage::changeNothing(const Change &change)
{
    // Taken before the change runs, since afterwards there is nothing left to compare with.
    const Look before = look();
    if (!change())
        return;
    expectLayers(before);
    expectPage(before);
}

QList<AnyMontage::Step> AnyMontage::steps()
{
    QList<Step> all;
    // The steps are kept and run after steps() has returned, so whatever they use of its variables
    // must be captured by value.
    const auto add = [&all](const QString &name, const std::function<void()> &run) { all.append({name, run}); };
    const auto shift = [](QPoint by) { return QTransform::fromTranslate(by.x(), by.y()); };
    const auto anywhere = [this] { return QPoint(between(-60, 60), between(-60, 60)); };

    // Maps (x, y) to (-y, x), (y, -x), (-x, -y), (-x, y) and (x, -y): the two quarter turns, the
    // half turn, and mirrored sideways and upside down.
    const struct
    {
        QTransform turn;
        QString ofPage;
        int number;
    } turns[] = {{{0, 1, -1, 0, 0, 0}, u"qxCPageRotate"_s, 1},
                 {{0, -1, 1, 0, 0, 0}, u"qxCPageRotate"_s, 2},
                 {{-1, 0, 0, -1, 0, 0}, u"qxCPageRotate"_s, 3},
                 {{-1, 0, 0, 1, 0, 0}, u"qxCPageInvert"_s, 1},
                 {{1, 0, 0, -1, 0, 0}, u"qxCPageInvert"_s, 2}};
    for (int i = 0; i < 5; ++i) {
        const auto &[turn, ofPage, number] = turns[i];
        // The same five in the same order are numbers 4 to 8 of this plugin, hence i + 4. Changing
        // the order of the table breaks this.
        add(u"turn part %1"_s.arg(i + 1),
            [=, this, turn = turn] { turnLayer(turn, [&] { return run(u"qxCSelArea"_s, i + 4); }); });
        add(u"turn page %1"_s.arg(i + 1), [=, this, turn = turn, ofPage = ofPage, number = number] {
            turnPage(turn, [&] { return run(ofPage, number); });
        });
    }
    for (const QString &tool : {u"qxTMove"_s, u"qxTTransform"_s})
        add(tool, [=, this] {
            // Chosen when the step runs, not when the list is made: the list is older than the
            // seed, which has to decide everything.
            const QPoint by = anywhere();
            turnLayer(shift(by), [&] { return drag(tool, by); });
        });
    add(u"move by numbers"_s, [=, this] {
        const QPoint by = anywhere();
        turnLayer(shift(by), [&] {
            return run(u"qxCSelArea"_s, 9, {number(u"moveX"_s, by.x()), number(u"moveY"_s, by.y())});
        });
    });
    add(u"move away and back"_s, [=, this] {
        // A mask in hand or a mere part is left out, because the way back would not simply restore
        // what was there.
        if (whole && images.GetPageTargetLayer(page()).kind != TargetKind::Mask)
            turnLayer({}, [&] {
                // No page gets wider than 70, so 90 takes what lies on it out of sight. Selecting
                // everything in between must not lose it.
                return drag(u"qxTMove"_s, {90, 0}) && (maybe() || run(Cmd::SelectAll)) && drag(u"qxTMove"_s, {-90, 0});
            });
    });
    add(u"canvas"_s, [this] {
        // With the top left corner held, what remains keeps its coordinates, so the turn is none
        // at all.
        turnPage({}, [&] {
            return run(u"qxCCanvasSize"_s, 1,
                       {number(u"width"_s, between(15, 70)), number(u"height"_s, between(15, 70)),
                        number(u"anchor"_s, int(Anchor::TopLeft))});
        });
    });
    add(u"crop"_s, [=, this] {
        // The shift is worked out before the command runs, while the selection that gives the new
        // corner is still there.
        turnPage(shift(-images.GetSelectionRect(page()).topLeft()), [&] { return run(u"qxCCrop"_s, 1); });
    });

    // Added three times so that it is drawn more often: most other steps depend on what is
    // selected.
    for (int i = 0; i < 3; ++i)
        add(u"select"_s, [this] { changeNothing([&] { return select(), true; }); });
    add(u"other layer"_s, [this] {
        changeNothing([&] { return bool(images.SetActiveLayer(page(), between(1, layerCount()))); });
        // Outside the comparison, so that the selection suits the layer that is active now.
        select();
    });
    add(u"quick mask"_s,
        [this] { changeNothing([&] { return run(Cmd::EditQuickMaskMode) && run(Cmd::EditNormalMode); }); });
    add(u"16 bits and back"_s, [this] { changeNothing([&] { return run(Cmd::SixteenBits) && run(Cmd::EightBits); }); });
    add(u"new mask"_s, [this] { changeNothing([&] { return touchesPage(active()) && run(Cmd::AddLayerMask); }); });
    add(u"link or unlink mask"_s, [this] {
        const Target mask = images.GetMaskLinkLayer(active());
        const Look before = look();
        MaskInfo info = images.GetMaskInfo(mask.layer);
        info.linked = !info.linked;
        if (mask.layer != LayerId::None && !images.IsFloatEnable(page())) {
            ASSERT_TRUE(images.UpdateMaskInfo(page(), mask.number, info));
            // The page alone is compared. seenLayer() leaves out a mask that is not linked, so the
            // layer by itself may look different now.
            expectPage(before);
        }
    });
    add(u"mask in hand"_s, [this] {
        const Target mask = images.GetMaskLinkLayer(active());
        changeNothing([&] {
            return mask.layer != LayerId::None && images.SetTargetLayer(page(), TargetKind::Mask, mask.number);
        });
    });
    add(u"mask stored and back"_s, [this] {
        const Look before = look();
        // Masks are numbered from 0, so the count before storing is the number of the one that
        // gets added. It is deleted again at the end.
        const int stored = images.GetMaskCount(page());
        if (run(Cmd::SaveLayerMaskToMask) && run(Cmd::LoadLayerMaskFromMask) && images.DeleteMask(page(), stored))
            expectPage(before); // where it ends
    });
    add(u"mask of the selection"_s, [this] {
        const LayerId layer = active();
        if (images.IsFloatEnable(page()) || images.GetMaskLinkLayer(layer).layer != LayerId::None ||
            images.IsBackGroundLayer(layer) || !touchesPage(layer))
            return;
        const Look before = look();
        // The selection becomes the mask, so what was selected remains seen. The comparison ends
        // at the page.
        const Seen wanted = selectedOf(before.layers[layer], true).part(pageRect());
        const int stored = images.GetMaskCount(page());
        if (run(Cmd::SaveSelAreaToMask) && run(Cmd::LoadLayerMaskFromMask) && images.DeleteMask(page(), stored)) {
            expectLayers(before, layer);
            EXPECT_EQ(difference(seenLayer(layer).part(pageRect()), wanted), "");
        }
    });
    add(u"clear"_s, [this] {
        const LayerId layer = active();
        if (images.GetPageTargetLayer(page()).kind != TargetKind::Layer || images.IsBackGroundLayer(layer))
            return;
        const Look before = look();
        // What is not selected must remain, also beyond the page.
        const Seen wanted = selectedOf(before.layers[layer], false);
        if (run(u"qxCSelArea"_s, 2)) {
            expectLayers(before, layer);
            expectLayer(layer, wanted);
        }
    });

    add(u"merge"_s, [this] {
        const Look before = look();
        if (run(Cmd::MergeVisibleLayers))
            expectPage(before);
    });
    add(u"flatten"_s, [this] {
        Look before = look();
        const QColor ground = images.GetPageInfo(page()).background;
        // The expected page gets its ground painted underneath, which fills what is transparent
        // and mixes with what is half so. The painter must end before the picture is read.
        QPainter under(&before.page.pixels);
        under.setCompositionMode(QPainter::CompositionMode_DestinationOver);
        under.fillRect(pageRect(), ground.alpha() == 255 ? ground : QColor(Qt::white));
        under.end();
        if (maybe(3) && run(Cmd::FlattenLayers)) // seldom: little is left to do then
            expectPage(before);
    });
    add(u"cut layer"_s, [this] {
        const LayerId layer = active();
        const Look before = look();
        if (run(Cmd::CutLayer)) {
            expectLayers(before, layer);
            // What was cut out becomes a layer of its own in the same place, so the page looks as
            // before though the layer in hand has lost it.
            expectPage(before);
        }
    });
    add(u"copy or cut, and paste"_s, [this] {
        const LayerId layer = active();
        const bool cut = maybe(), all = whole && !images.IsSelectionEnable(page()); // that ends at the page
        // Pixels come without transparency, and to the middle when they were beside the page.
        const bool same = isPlain(layer) && images.GetPageTargetLayer(page()).kind != TargetKind::Mask &&
                          images.GetFloatOwnerLayer(page()).kind != TargetKind::Mask &&
                          pageRect().contains(images.GetLiftedRect(page()).center());
        const Look before = look();
        const Seen shown = seenLayer(layer, true);
        // No pasting once there are six layers, or they would pile up over a long run. The count
        // is checked first, so nothing is cut then.
        if (layerCount() > 5 || !run(cut ? Cmd::Cut : Cmd::Copy) || !run(Cmd::Paste))
            return;
        // A cut takes something out of its layer, a copy must leave it alone.
        expectLayers(before, cut ? layer : LayerId::None);
        if (same && cut)
            expectPage(before);
        else if (same && all)
            expectLayer(active(), shown);
    });
    add(u"duplicate layer"_s, [this] {
        const LayerId layer = active();
        const Look before = look();
        if (layerCount() < 6 && run(Cmd::DuplicateLayer)) {
            expectLayers(before);
            expectLayer(active(), before.layers[layer]);
        }
    });
    add(u"to another image"_s, [this] {
        const LayerId layer = active();
        const Look before = look();
        // It may be moved instead of copied, so another layer has to remain here.
        if (layerCount() > 1 && !images.IsFloatEnable(page()) &&
            run(Cmd::DuplicateLayer, {number(u"Image"_s, 1), number(u"Create a copy"_s, maybe())})) {
            expectLayers(before, layer);
            const PageId there = images.GetActivePage(other);
            Seen wanted = before.layers[layer];
            if (!wanted.place.intersects({{}, images.GetPageInfo(there).size})) // it comes into sight
                wanted.place.moveTopLeft(seenLayer(images.GetActiveLayer(there)).place.topLeft());
            expectLayer(images.GetActiveLayer(there), wanted);
            // Taken back at once, so the other image is the same for later steps. The test itself
            // undoes steps of the first image alone.
            EXPECT_TRUE(engine.undo.ExecuteUNDO(other));
        }
    });
    add(u"to a new image"_s, [=, this] {
        const LayerInfo info = images.GetLayerInfo(active());
        // The new page begins where the layer began, so that corner becomes 0,0. The loose mask
        // counts because a whole page is compared.
        const Seen wanted = seenLayer(active(), true).turned(shift(-info.placement.topLeft()));
        if (!images.IsFloatEnable(page()) && info.visible && run(Cmd::DuplicateLayer, {number(u"Image"_s, 2)})) {
            const ImageId made = images.GetImages().last();
            EXPECT_EQ(difference(seenPage(images.GetActivePage(made)), wanted), "");
            EXPECT_TRUE(images.DeleteImage(made));
        }
    });
    add(u"copy page"_s, [this] {
        const Look before = look();
        if (run(Cmd::MoveOrCopyPages, {number(u"Create a copy"_s, 1)})) {
            expectPage(before);
            // The steps ask for the active page, so they go on with the first one whichever is
            // active after copying.
            EXPECT_TRUE(images.SetActivePage(image, 1));
            expectLayers(before);
        }
    });
    for (const QString &name : {u"a.png"_s, u"a.tif"_s, u"a.kvc"_s})
        add(u"save "_s + name, [=, this] {
            const QString path = folder.filePath(name);
            const Look before = look();
            ASSERT_TRUE(images.SaveImage(image, path));
            // Read twice: first as a plain picture, then opened as an image with pages, and both
            // must look like the page that was saved.
            const auto onBoards = picture::decode(path);
            ASSERT_TRUE(onBoards);
            const QImage pixels = onBoards->convertToFormat(QImage::Format_ARGB32_Premultiplied);
            EXPECT_EQ(difference({pageRect(), pixels}, before.page), "");
            const ImageId opened = *images.LoadImageA(path);
            const PageId again = images.GetPage(opened, 1);
            ASSERT_TRUE(images.LoadPageBody(again));
            EXPECT_EQ(difference(seenPage(again), before.page), "");
            // Layers are expected back from this format alone; for the others the page has to do.
            // They are matched by number, since the opened image has ids of its own.
            for (int i = 1; name.endsWith(u"kvc") && i <= layerCount(); ++i)
                expectLayer(images.GetLayer(again, i), before.layers[images.GetLayer(page(), i)]);
            EXPECT_TRUE(images.DeleteImage(opened));
            expectLayers(before);
        });
    return all;
}

} // namespace

TEST_F(AnyMontage, ShowsWhatItsUserExpects)
{
    // An unset variable reads as 0, so max() gives the usual number. A smaller value than that has
    // no effect.
    const int commands = std::max(15, qEnvironmentVariableIntValue("ANY_COMMANDS"));
    const int seeds = std::max(60, qEnvironmentVariableIntValue("ANY_SEEDS"));
    const int before = qEnvironmentVariableIntValue("ANY_SEED");
    const QList<Step> all = steps();
    // With ANY_SEED at 60 this begins at 61. To repeat a failed seed, give the number before it.
    // The first failure ends the run.
    for (int seed = before + 1; seed <= before + seeds && !HasFailure(); ++seed) {
        random.seed(quint32(seed));
        makeImage();
        QStringList done;
        for (int i = 0; i < commands && !HasFailure(); ++i) {
            const Step &step = all.at(random.bounded(int(all.size())));
            // Done before the look and the count of the history, so that what it changes is not
            // taken for a part of the step.
            leaveOddCases();
            // While something floats the old answer stands, as it tells how that was lifted; the
            // selection says nothing about it any more.
            whole = images.IsFloatEnable(page()) ? whole : isWhole();
            const Look old = look();
            const qsizetype history = engine.undo.StepNames(image).size();
            done += step.name;
            step.run();
            const Look now = look();
            // However many entries the step made, undoing them together must bring back exactly
            // what was there, and redoing them what the step had made: 0 levels, as nothing should
            // be mixed anew. A step that was not possible adds none.
            if (const int taken = int(engine.undo.StepNames(image).size() - history)) {
                EXPECT_TRUE(engine.undo.ExecuteUNDO(image, taken));
                expectLayers(old, LayerId::None, 0);
                expectPage(old, 0);
                EXPECT_TRUE(engine.undo.ExecuteREDO(image, taken));
                expectLayers(now, LayerId::None, 0);
                expectPage(now, 0);
            }
        }
        // Adds the seed and the names of the steps so far to the message, the last one being where
        // it failed.
        EXPECT_FALSE(HasFailure()) << "seed " << seed << ": " << done.join(u", "_s).toStdString();
        EXPECT_TRUE(images.DeleteImage(image) && images.DeleteImage(other));
    }
}

} // namespace retouch
