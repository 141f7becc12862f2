/*
 * Turns the whole numbers that effects store into the fractions, tone tables and drawing plans
 * that the filters take, and returns the changed pixels. Effects that treat each pixel by itself
 * supply OfEachPixel, which the shared CEffect::Apply runs; others override Apply. Files that an
 * effect names go through Pictures, so that CEffect::Check can try them before Apply loads them. A
 * failed load comes back as the error of the Result, and the image that was moved in is then gone.
 */
#include "imaging/Picture.h"
#include "imaging/PictureLibrary.h"
#include "imaging/effects/Effects.h"
#include "imaging/filters/Adjust.h"
#include "imaging/filters/Composite.h"
#include "imaging/filters/Detail.h"
#include "imaging/filters/Frames.h"
#include "imaging/filters/Quantize.h"
#include "imaging/filters/Sketch.h"
#include "imaging/filters/Underlay.h"
#include "platform/ColorRef.h"
#include "platform/Dib.h"

#include <QPainter>

using namespace Qt::StringLiterals;

// What each effect does to the pixels. Lengths follow the picture's size, so that a small copy looks like the whole.
namespace effects {

namespace {

const QString surfaces = u"アンダーレイ"_s, softFrames = u"ぼかし枠"_s, brushes = u"picture"_s;

int longer(QSize size)
{
    return std::max(size.width(), size.height());
}

QImage lookUp(const Indexed &indexed)
{
    QImage image = indexed.index;
    image.convertTo(QImage::Format_Indexed8);
    image.setColorTable(indexed.palette);
    return image;
}

Result<QImage> withSurface(QImage image, const QString &file, const QString &folder, Underlay underlay)
{
    const Result<QImage> surface = library::load(file, folder);
    if (!surface)
        return surface.error();
    underlay.surface = *surface;
    return underlaid(std::move(image), underlay);
}

// A round one stays round in a picture with these sides: they show more or less of its ground.
QImage softFrameFor(QSize sides, const QImage &frame)
{
    constexpr int longest = 4; // strips are no place for a circle
    const auto shorter = [](QSize size) { return std::min(size.width(), size.height()); };
    // Round means that the sides of the opening differ by a tenth of its width at most: at 300
    // across, 30 are allowed. A 400 x 100 picture is still fitted, as 400 is not more than 4 *
    // 100.
    const QSize opening = areaBelow(frame.convertToFormat(QImage::Format_Grayscale8), 192).size();
    if (opening.isEmpty() || std::abs(opening.width() - opening.height()) > opening.width() / 10 ||
        longer(sides) > shorter(sides) * longest)
        return frame;
    // The picture's shape at the frame's scale: sides of 600 x 300 and a frame of 400 x 400 give
    // 800 x 400, with the frame 200 pixels from the left. The sides must not be empty, as the
    // shorter one divides.
    QImage fitted(sides * shorter(frame.size()) / shorter(sides), QImage::Format_RGB32);
    fitted.fill(frame.pixelColor(0, 0));
    QPainter(&fitted).drawImage(fitted.rect().center() - frame.rect().center(), frame);
    return fitted;
}

// It lies around what is seen of the picture.
Result<QImage> withSoftFrame(QImage image, const QString &file, Underlay underlay, const QRectF &visible)
{
    const Result<QImage> frame = library::load(file, softFrames);
    if (!frame)
        return frame.error();
    // Shares become pixels, rounded outwards and cut to the image: a crop from 0.25 that is 0.5
    // wide starts at 250 of 1000 pixels and takes 500.
    const QRect seen = QTransform::fromScale(image.width(), image.height()).mapRect(visible).toAlignedRect() &
                       image.rect();
    // Nothing is seen, so there is nothing to frame; softFrameFor also relies on sides that are
    // not empty.
    if (seen.isEmpty())
        return image;
    underlay.surface = underlay.stretched ? softFrameFor(seen.size(), *frame) : *frame;
    if (seen == image.rect())
        return underlaid(std::move(image), underlay);
    QPainter painter(&image);
    // The framed part already has its final pixels, opacity included, so it replaces the old ones
    // instead of being blended with them.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.drawImage(seen.topLeft(), underlaid(image.copy(seen), underlay));
    return image;
}

Result<QImage> load(const EffectPicture &picture, QSize shown = {}, std::optional<QRgb> key = {})
{
    return library::load(*picture.file, picture.library, shown, key);
}

Result<> found(const QString &file, const QString &folder)
{
    const Result<QImage> picture = library::load(file, folder);
    return picture ? Result<>() : picture.error();
}

bool isIn(const QString &file, const QString &folder)
{
    // Whole parts of the path count: photo/solid/a lies in solid, photo/solid2/a does not. The
    // copy is there because replace changes the string itself.
    return QString(file).replace(u'\\', u'/').split(u'/').contains(folder, Qt::CaseInsensitive);
}

sketch::Plan planOf(sketch::PlanLook look, const PlanLines &lines)
{
    // Switches are on only at exactly 1. What is not set here keeps the defaults of sketch::Plan
    // until the effect's own Apply fills in its share.
    sketch::Plan plan;
    plan.look = look;
    plan.wobble = lines.overallWobble;
    plan.wallWobble = lines.wallWobble;
    plan.crossing = lines.crossLevel;
    plan.text = lines.crossText;
    plan.lineColor = lines.lineColor;
    plan.evenSides = lines.evenSides == 1;
    plan.wallsApart = lines.wallSwitch == 1;
    plan.bold = lines.boldAll == 1;
    plan.boldWalls = lines.boldWalls == 1;
    return plan;
}

} // namespace

double EffectContext::scaleOf(const QImage &image) const
{
    // The longer sides are compared: a copy of 1000 x 750 from 4000 x 3000 gives 0.25, which turns
    // an offset of 200 pixels into 50. An empty source means that the image is the whole picture.
    return source.isEmpty() ? 1 : double(longer(image.size())) / longer(source);
}

Result<> CEffect::Check() const
{
    // Pictures hands out pointers to fields and is not const, so a copy is asked; it has to
    // outlive the loop. Only success matters here, hence the size of 1 x 1. The first failure is
    // the answer.
    const std::unique_ptr<CEffect> copy = Clone();
    for (const EffectPicture &picture : copy->Pictures())
        if (const Result<QImage> loaded = load(picture, {1, 1}); !loaded)
            return loaded.error();
    return {};
}

// ---- Colours

Result<QImage> CConvertColor::Apply(QImage image, const EffectContext &) const
{
    if (bits >= 24)
        return image;
    const QImage opacity = image.convertToFormat(QImage::Format_Alpha8);
    // 5 to 23 bits give 256 colours, 2 to 4 give 16, and 1 or less gives two.
    QImage reduced = lookUp(bits > 1 ? quantized(image, bits > 4 ? 256 : 16, false) : twoColors(image, {}));
    reduced.convertTo(QImage::Format_RGBA8888);
    reduced.setAlphaChannel(opacity);
    // setAlphaChannel may change the format, and the next effect counts on RGBA8888.
    return std::move(reduced).convertToFormat(QImage::Format_RGBA8888);
}

Result<QImage> CEffect::Apply(QImage image, const EffectContext &) const
{
    // Apply works on 8-bit colours, so the work is asked for without depth. An effect that offers
    // none leaves the image as it is.
    if (const auto change = OfEachPixel(false))
        change(image);
    return image;
}

using OfEach = std::function<void(QImage &)>;
using adjust::ToneTable;

OfEach CGrayscale::OfEachPixel(bool deep) const
{
    return ToneTable(deep, adjust::contrast(0.08), ToneTable::Gray); // without colours a picture looks flat
}

OfEach CBrightnessContrast::OfEachPixel(bool deep) const
{
    return ToneTable(deep, adjust::then(adjust::brightness(brightness / 100.0), adjust::contrast(contrast / 100.0)));
}

OfEach CBrightness::OfEachPixel(bool deep) const
{
    // In thousandths: 250 gives the same 0.25 as 25 does in CBrightnessContrast. CContrast counts
    // likewise.
    return ToneTable(deep, adjust::brightness(brightness / 1000.0));
}

OfEach CContrast::OfEachPixel(bool deep) const
{
    return ToneTable(deep, adjust::contrast(contrast / 1000.0));
}

OfEach CHsb::OfEachPixel(bool deep) const
{
    // The function holds copies of the effect and the table, so it may outlive the effect, and the
    // table is worked out once for however many images or parts it is given.
    return [*this, lighter = ToneTable(deep, adjust::brightness(brightness / 100.0))](QImage &image) {
        adjust::shiftHsl(image, hue, saturation / 100.0);
        if (brightness)
            lighter(image);
    };
}

OfEach CRgb::OfEachPixel(bool deep) const
{
    return ToneTable(deep, std::array{adjust::brightness(red / 100.0), adjust::brightness(green / 100.0),
                                      adjust::brightness(blue / 100.0)});
}

OfEach CSepia::OfEachPixel(bool deep) const
{
    return adjust::sepia(deep, color);
}

OfEach CMonotone::OfEachPixel(bool deep) const
{
    return adjust::monotone(deep, hueChoice, color);
}

// ---- Surfaces

QList<EffectPicture> CDim::Pictures()
{
    return {{&file, softFrames}};
}
Result<QImage> CDim::Apply(QImage image, const EffectContext &context) const
{
    // The empty first value is the surface, which withSoftFrame fills in. Level and size are in
    // thousandths, so 500 is 0.5.
    return withSoftFrame(std::move(image), file, {{}, style == 1, level / 1000.0, size / 1000.0}, context.visible);
}

QString CUnderlay::GetName() const
{
    // One class serves surfaces and soft frames; the folder in the path is what tells them apart.
    return isIn(file, softFrames) ? softFrames : Record::GetName();
}
QList<EffectPicture> CUnderlay::Pictures()
{
    return {{&file, isIn(file, softFrames) ? softFrames : surfaces}};
}
Result<QImage> CUnderlay::Apply(QImage image, const EffectContext &context) const
{
    const bool soft = isIn(file, softFrames);
    // One value above 100 puts both on the finer scale: level 400 with size 80 becomes 0.4 and
    // 0.08, while 80 with 100 becomes 0.8 and 1. Surfaces stay in hundredths.
    const double whole = soft && (level > 100 || size > 100) ? 1000 : 100; // old soft frames are finer
    const Underlay underlay{{}, style == 1, level / whole, size / whole};
    return soft ? withSoftFrame(std::move(image), file, underlay, context.visible)
                : withSurface(std::move(image), file, surfaces, underlay);
}

static Result<QImage> surfaceOf(const CUnderlayOld &underlay)
{
    // The stored bytes are tried as a picture file first and as a bitmap after that; if both fail,
    // the error is the one from fromDib.
    const Result<QImage> surface = picture::decode(underlay.texture);
    return surface ? surface : fromDib(underlay.texture);
}
Result<> CUnderlayOld::Check() const
{
    const Result<QImage> surface = surfaceOf(*this);
    return surface ? Result<>() : surface.error();
}
Result<QImage> CUnderlayOld::Apply(QImage image, const EffectContext &) const
{
    const Result<QImage> surface = surfaceOf(*this);
    if (!surface)
        return surface.error();
    return underlaid(std::move(image), {*surface, style == 1, level / 1000.0, size / 1000.0});
}

static const QString usualBrush = u"00_絵画調.kvc"_s, usualWall = u"11_壁D.kvc"_s;

static Result<QImage> usualBrushwork()
{
    const Result<QImage> brush = library::load(usualBrush, brushes);
    return brush ? brush : library::load(usualBrush, surfaces);
}

Result<> CRecollect::Check() const
{
    const Result<QImage> brush = usualBrushwork();
    return brush ? found(usualWall, surfaces) : brush.error();
}
Result<QImage> CRecollect::Apply(QImage image, const EffectContext &) const
{
    const Result<QImage> brush = usualBrushwork(), wall = library::load(usualWall, surfaces);
    if (!brush || !wall)
        return brush ? wall.error() : brush.error();
    return recollected(std::move(image), *brush, *wall, level / 1000.0);
}

// Boards from before there were several brushes name none, or one of the surfaces.
static bool isPlain(const CPictorial &effect)
{
    return effect.file.isEmpty() || isIn(effect.file, surfaces);
}

QList<EffectPicture> CPictorial::Pictures()
{
    return isPlain(*this) ? QList<EffectPicture>() : QList<EffectPicture>{{&file, brushes}};
}
Result<> CPictorial::Check() const
{
    // For a plain one Pictures is empty, and the check of CEffect would pass without looking for
    // the usual brush.
    return found(isPlain(*this) ? usualBrush : file, brushes);
}
Result<QImage> CPictorial::Apply(QImage image, const EffectContext &context) const
{
    const bool plain = isPlain(*this);
    const Result<QImage> surface = library::load(plain ? usualBrush : file, brushes);
    if (!surface)
        return surface.error();
    const double scale = context.scaleOf(image);
    Painting look{{*surface, true, level / 1000.0, 1, (QPointF(x, y) * scale).toPoint()},
                  sharpness / 1000.0,
                  brightness / 1000.0,
                  contrast / 1000.0};
    // Plain ones keep their offset alone; the stored strengths give way to fixed ones.
    if (plain) {
        look.underlay.level = 1;
        look.sharpness = 0.4;
        look.brightness = 0.2;
        look.contrast = 0;
    }
    return painted(std::move(image), look);
}

Result<QImage> CNoise::Apply(QImage image, const EffectContext &) const
{
    return detail::noisy(image, amount / 1000.0, true, 1);
}

Result<QImage> CSharpen::Apply(QImage image, const EffectContext &) const
{
    return detail::sharpened(image, amount / 100.0, detail::neighbourOf(image.size()));
}

Result<QImage> CEdge::Apply(QImage image, const EffectContext &) const
{
    // The strength becomes a whole step from 1 to 11: 99 gives 1, 250 gives 3, and 1000 or more
    // gives 11.
    QImage relief = detail::embossed(image, direction, 1 + std::clamp(strength, 0, 1000) / 100, false);
    relief = detail::noisy(relief, 0.1, true, 1);
    return underlaid(std::move(image), {relief, true, 0.5});
}

// ---- Pictures over the picture

static PhotoFrame::Style styleOf(const CPhotoFrame &frame)
{
    return isIn(frame.frameFile, u"solid"_s)    ? PhotoFrame::Solid
           : isIn(frame.frameFile, u"design"_s) ? PhotoFrame::Design
                                                : PhotoFrame::Shape;
}
QList<EffectPicture> CPhotoFrame::Pictures()
{
    // In the order of PhotoFrame::Style, since the value from styleOf picks the entry.
    static const QString folders[] = {u"photo/shape"_s, u"photo/design"_s, u"photo/solid"_s};
    constexpr int pattern = 8, texture = 16;
    if (frameFile.isEmpty())
        return {};
    QList<EffectPicture> pictures{{&frameFile, folders[styleOf(*this)]}};
    if (fillType == pattern)
        pictures.append({&patternFile, u"パターン"_s});
    if (fillType == texture)
        pictures.append({&textureFile, u"テクスチャ"_s});
    return pictures;
}
Result<QImage> CPhotoFrame::Apply(QImage image, const EffectContext &context) const
{
    if (frameFile.isEmpty())
        return image;
    // Pictures is not const, and its pointers lead into this copy, which must stay alive while
    // they are used.
    CPhotoFrame copy = *this;
    const QList<EffectPicture> pictures = copy.Pictures();
    const Result<QImage> picture = load(pictures.first(), image.size());
    Result<QImage> tile = pictures.size() > 1 ? load(pictures.last()) : QImage();
    if (!picture || !tile)
        return picture ? tile.error() : picture.error();
    // A tile of one bit per pixel is a mere stencil: 0 takes the first pattern colour and 1 the
    // second.
    if (tile->depth() == 1)
        tile->setColorTable({fromColorRef(patternColor1).rgb(), fromColorRef(patternColor2).rgb()});
    PhotoFrame frame;
    frame.frame = *picture;
    frame.tile = *tile;
    frame.style = styleOf(*this);
    frame.color = fillType == 1 ? QColor(Qt::white) : fromColorRef(fillColor);
    frame.transparency = transparency / 100.0;
    if (fillType == 4)
        frame.gradation = gradation;
    // Without a size the place stays unset. Otherwise it is in pixels of the whole picture: a
    // width of 800 at a scale of 0.25 is 200.
    if (width > 0 && height > 0) {
        const double scale = context.scaleOf(image);
        frame.place = QRectF(x * scale, y * scale, width * scale, height * scale);
    }
    return framed(std::move(image), frame);
}

QList<EffectPicture> CComlay::Pictures()
{
    const QString outside = u"ext/front"_s, rooms = u"pictures"_s; // furniture and house plants
    return {{&file, library::find(file, outside).isEmpty() ? rooms : outside}};
}
Result<QImage> CComlay::Apply(QImage image, const EffectContext &) const
{
    const double width = std::max(0, values[0]) / 1000.0; // none: as wide as the photograph
    constexpr QRgb red = qRgb(255, 0, 0);                 // old pictures have no opacity
    CComlay copy = *this;
    // Only a width is asked for, the height being 0: values[0] at 250 and a photograph 2000 wide
    // make 500 pixels, and values[0] at 0 makes all 2000.
    const Result<QImage> picture = load(copy.Pictures()[0], {int(image.width() * (width > 0 ? width : 1)), 0}, red);
    if (!picture)
        return picture.error();
    // Left is values[4] and goes before bottom, which is values[3]. A width of 0 is passed on as
    // it is.
    return composed(std::move(image), {*picture, mirrored == 1, values[4] / 1000.0, values[3] / 1000.0, width});
}

// ---- Drawn looks

static Result<QImage> drawnOr(const QImage &image)
{
    // A null image from sketch::drawn is taken to mean that the work was stopped. As an error it
    // also ends the run of CEffectList::ApplyTo.
    return image.isNull() ? Result<QImage>(ErrorCode::Cancelled) : image;
}

Result<QImage> DrawnPhoto::Apply(QImage image, const EffectContext &context) const
{
    return drawnOr(sketch::drawn(std::move(image), *this, context.progress));
}

Result<QImage> CHandWritting::Apply(QImage image, const EffectContext &context) const
{
    sketch::Plan look = planOf(sketch::PlanLook::Pencil, lines);
    look.blur = blur;
    look.saturation = saturation;
    look.colorsRun = spread == 1;
    look.smooth = antiAlias == 1;
    look.rough = rough == 1;
    image = sketch::drawn(std::move(image), look, context.progress);
    // A cancelled drawing is null and must reach drawnOr untouched.
    if (look.rough && !image.isNull())
        if (const Result<QImage> pen = library::load(u"pen.kvc"_s, u"hand"_s)) // without it the drawing stays smooth
            image = underlaid(std::move(image), {*pen, false, 0.35});          // full strength would grey the paper
    return drawnOr(image);
}

Result<QImage> CWPlan::Apply(QImage image, const EffectContext &context) const
{
    sketch::Plan look = planOf(sketch::PlanLook::Water, lines);
    look.transparency = mode;
    look.saturation = saturation;
    look.smooth = antiAlias == 1;
    return drawnOr(sketch::drawn(std::move(image), look, context.progress));
}

Result<QImage> CPlan2::Apply(QImage image, const EffectContext &context) const
{
    sketch::Plan look = planOf(sketch::PlanLook::PencilStrokes, lines);
    look.strokeLength = strokeLength;
    look.accuracy = accuracy;
    // chroma is this effect's name for what the other plans call saturation.
    look.saturation = chroma;
    look.contrast = contrast;
    look.smooth = antiAlias == 1;
    return drawnOr(sketch::drawn(std::move(image), look, context.progress));
}

Result<QImage> CWPlan2::Apply(QImage image, const EffectContext &context) const
{
    sketch::Plan look = planOf(sketch::PlanLook::WaterGap, lines);
    look.gapWidth = marginWidth;
    look.gapDirection = marginDirection;
    look.posterization = posterization;
    look.saturation = saturation;
    look.smooth = antiAlias == 1;
    return drawnOr(sketch::drawn(std::move(image), look, context.progress));
}

} // namespace effects
