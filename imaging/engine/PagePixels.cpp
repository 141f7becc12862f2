/*
 * Reads and changes the pixels of a page's layers and masks, settles floating pixels into their
 * owner, and merges or flattens layers. Most writing goes through changePixels, which has mixPart
 * blend a new picture into the tiles under the selection, the active channels and the page's kind
 * of pixels. Two storage rules run through it: a page without layers holds palette numbers, not
 * colours, and a mask that is not inverted holds 0 for shown or selected and 255 for hidden. The
 * first entry of page.masks serves as the selection while page.selected is set. Rectangles given
 * to the tiles are in layer coordinates, so a layer's offset has to be applied when page
 * coordinates come in or go out.
 */
#include "imaging/engine/PagePixels.h"

#include "imaging/engine/Compose.h"

#include <array>
#include <climits>

namespace engine {

static bool isIndexed(const Page &page, const Layer &layer)
{
    // Masks hold amounts even on a page without layers, so their bytes must not be looked up in
    // the palette.
    return !page.hasLayers() && !layer.isMask();
}

// Opaque colours for the numbers of an indexed page, but none for the transparent one.
static QList<QRgb> tableOf(const Page &page)
{
    QList<QRgb> colors = paletteOf(page);
    // A byte may hold a number beyond a short palette. Filling up to 256 with black gives each
    // such number a colour.
    colors.resize(256, 0xff000000);
    for (int i = 0; i < 256; ++i)
        colors[i] = i == page.transparentIndex ? colors[i] & 0xffffff : colors[i] | 0xff000000;
    return colors;
}

QImage visiblePixels(const Page &page, const Layer &layer, const QRect &part)
{
    // With real colours or mask amounts there is nothing to look up. A mask is asked for with its
    // own value for new area, a layer with transparent 0.
    if (!isIndexed(page, layer))
        return layer.pixels.image(part, layer.isMask() ? layer.newArea() : 0);
    QImage index = layer.pixels.image(part, page.backgroundIndex);
    // The bytes stay as they are and just get another meaning, which works because both formats
    // have 8 bits per pixel. The colour table must follow before the conversion can look anything
    // up.
    index.reinterpretAsFormat(QImage::Format_Indexed8);
    index.setColorTable(tableOf(page));
    return index.convertToFormat(QImage::Format_RGBA8888);
}

namespace {

// Finds the numbers of colours; neighbours in a picture ask for the same ones again and again.
class NearestColor
{
public:
    // The table has 256 entries, but m_count keeps the palette's true size, so the black filling
    // is never picked as the nearest colour.
    explicit NearestColor(const Page &page)
        : m_colors(tableOf(page)), m_count(paletteOf(page).size()), m_transparent(page.transparentIndex)
    {}
    QRgb color(int number) const { return m_colors[number]; }
    uchar operator()(QRgb color)
    {
        // What is less than half opaque takes the transparent number if the page has one. Without
        // one, alpha is ignored and the nearest colour is searched.
        if (qAlpha(color) < 128 && m_transparent >= 0)
            return uchar(m_transparent);
        // The product wraps at 32 bits and its upper 10 bits give a slot from 0 to 1023, the size
        // of m_known. Colour 1, for example, goes to slot 632. Two colours may share a slot; the
        // later one then replaces the earlier.
        Known &known = m_known[(color * 0x9e3779b1u) >> 22];
        if (known.number >= 0 && known.color == color)
            return uchar(known.number);
        int least = INT_MAX;
        for (int i = 0; i < m_count; ++i) {
            const int r = qRed(m_colors[i]) - qRed(color), g = qGreen(m_colors[i]) - qGreen(color),
                      b = qBlue(m_colors[i]) - qBlue(color);
            // The transparent number is left out, however close its colour is. Of equally near
            // colours the first wins. The largest distance, 3 * 255 * 255 = 195075, fits an int.
            if (const int off = r * r + g * g + b * b; off < least && i != m_transparent)
                least = off, known = {color, i};
        }
        // With an empty palette, or one that has just the transparent entry, no number was found
        // and -1 becomes 0.
        return uchar(std::max(0, known.number));
    }

private:
    struct Known
    {
        // 0 is a possible colour, so an unused slot is told by the number -1 and not by its
        // colour.
        QRgb color = 0;
        int number = -1;
    };
    QList<QRgb> m_colors;
    qsizetype m_count;
    int m_transparent;
    std::array<Known, 1024> m_known;
};

// Numbers replace numbers; colours are mixed and looked up.
void mixIndexed(const Page &page, const QImage &now, const QImage &selected, uchar *old, qsizetype stride)
{
    // A grey picture is taken as palette numbers; any other format is taken as colours.
    const bool numbers = now.format() == QImage::Format_Grayscale8;
    const QImage colors = numbers ? now : now.convertToFormat(QImage::Format_ARGB32);
    NearestColor nearest(page);
    for (int y = 0; y < now.height(); ++y, old += stride) {
        const uchar *amounts = selected.isNull() ? nullptr : selected.constScanLine(y);
        for (int x = 0; x < now.width(); ++x) {
            const int amount = amounts ? amounts[x] : 255;
            if (numbers) {
                // There is nothing between two palette numbers, so half selected is the limit: 128
                // replaces the old number, 127 keeps it.
                old[x] = amount >= 128 ? colors.constScanLine(y)[x] : old[x];
                continue;
            }
            const QRgb before = nearest.color(old[x]),
                       color = reinterpret_cast<const QRgb *>(colors.constScanLine(y))[x];
            // An equal colour keeps its old number. A search could return another number when the
            // palette holds the same colour twice.
            if (amount == 0 || color == before)
                continue;
            // The 127 rounds to the nearest value: 10 and 20 at amount 128 give (1270 + 2560 +
            // 127) / 255 = 15.
            const auto mixed = [&](int a, int b) { return (a * (255 - amount) + b * amount + 127) / 255; };
            old[x] = nearest(qRgba(mixed(qRed(before), qRed(color)), mixed(qGreen(before), qGreen(color)),
                                   mixed(qBlue(before), qBlue(color)), mixed(qAlpha(before), qAlpha(color))));
        }
    }
}

} // namespace

// What goes further beyond the page is gone.
static bool isHeldWhole(const QRect &area)
{
    // The limit is just under 2^28 pixels, so 16384 x 16384 is already too large. The product is
    // made in 64 bits because it can overflow an int.
    return qint64(area.width()) * area.height() < (qint64(1) << 28);
}

// A larger area than is known of a mask: beyond the edges it goes on as it is there.
static QImage widened(const QImage &known, const QRect &area)
{
    // The area is measured from the top left of the known picture and must be at least as wide, or
    // the clamp below has no valid range. A null result means that there was nothing to continue
    // or no memory for it.
    QImage wide(area.size(), QImage::Format_Grayscale8);
    if (known.isNull() || wide.isNull())
        return {};
    // With 4 known columns and an area 10 wide that starts at -3, 3 columns are filled on the left
    // and 10 - 3 - 4 = 3 on the right.
    const int width = known.width(), left = std::clamp(-area.left(), 0, area.width() - width);
    for (int y = 0; y < wide.height(); ++y) {
        // Rows above the known picture repeat its first row, and rows below it repeat the last.
        const uchar *from = known.constScanLine(std::clamp(area.top() + y, 0, known.height() - 1));
        uchar *to = wide.scanLine(y);
        std::fill_n(to, left, from[0]);
        std::copy_n(from, width, to + left);
        std::fill_n(to + left + width, area.width() - left - width, from[width - 1]);
    }
    return wide;
}

QImage continuedMask(const Layer &mask, const QRect &area)
{
    // Both corners of the area are moved to the nearest point of the mask. For a mask from 0 to 99
    // and an area from -10 to 49, columns 0 to 49 are read and 10 are added on the left. An area
    // wholly outside still finds the nearest edge.
    const QRect all = mask.placement();
    const auto nearest = [&all](QPoint at) {
        return QPoint(std::clamp(at.x(), all.left(), all.right()), std::clamp(at.y(), all.top(), all.bottom()));
    };
    const QRect known(nearest(area.topLeft()), nearest(area.bottomRight()));
    const QImage image = mask.pixels.image(known.translated(-mask.offset));
    return known == area ? image : widened(image, area.translated(-known.topLeft()));
}

bool mixPart(const Page &page, const Layer &layer, const QRect &part, QImage now, bool selectedOnly, uchar *old,
             qsizetype stride, pixels::Opacity opacity)
{
    // Returns false when nothing was written: the maker gave no picture, or no pixel of this part
    // is selected. The pointer old is the first pixel of the part, and stride the bytes from one
    // row to the next.
    const PixelType type = layer.pixels.type();
    const bool gray = !layer.isMask() && page.content == Content::Gray, selection = selectedOnly && page.selected;
    // On a background layer new pixels are laid on the page's background colour first, so that
    // clearing shows that colour. 0 stands for no ground.
    const quint64 ground = layer.background && page.hasLayers() ? pixelOf(page.background, type) : 0;
    // Switched-off channels count just for layers of colour pages. Masks and pages with other
    // content take the whole pixel.
    const ChannelFlags active = layer.isMask() || page.content != Content::Color ? AllChannels : page.activeChannels;
    const QRect onPage = part.translated(layer.offset);
    QImage selected;
    // A mask may reach beyond the page, where the selection has no pixels. There the selection
    // goes on as at its edge, while for other layers selectedArea counts the outside as not
    // selected. Inverting turns 0 for selected into a full amount.
    if (selection && layer.isMask())
        selected = continuedMask(*page.masks.first(), onPage), selected.invertPixels();
    else if (selection)
        selected = selectedArea(page, onPage);
    if (now.isNull() || (selection && pixels::isBlack(selected)))
        return false;
    // Palette numbers cannot go through the channel code below, so opacity and active channels
    // have no effect here.
    if (isIndexed(page, layer)) {
        mixIndexed(page, now, selected, old, stride);
        return true;
    }
    now.convertTo(imageFormat(type));
    for (int y = 0; y < part.height(); ++y, old += stride) {
        // Grey is made before mixing, so that colour in the new picture does not get into a grey
        // page.
        if (gray)
            pixels::makeGray(type, now.scanLine(y), part.width());
        if (ground)
            pixels::onColor(type, ground, now.scanLine(y), part.width());
        pixels::mix(type, now.constScanLine(y), selection ? selected.constScanLine(y) : nullptr, active, old,
                    part.width(), opacity);
    }
    return true;
}

bool changePixels(const Page &page, Layer &layer, const QRect &area, bool selectedOnly,
                  const std::function<QImage(const QRect &part)> &make, const Progress &progress,
                  pixels::Opacity opacity)
{
    // Rows in a tile are a full tile side apart, even where the part to be changed is narrower.
    const qsizetype stride = Tiles::Side * bytesPerPixel(layer.pixels.type());
    return layer.pixels.edit(
        area,
        [&](const QRect &part, uchar *old) {
            // The picture is made part by part, so a large area needs no picture of its full size.
            // A null picture leaves its part as it was.
            mixPart(page, layer, part, make(part), selectedOnly, old, stride, opacity);
        },
        progress);
}

static void writeTo(const Page &page, Layer &layer, QPoint at, const QImage &bitmap, bool selectedOnly)
{
    // The position is in layer coordinates; moving each part back by it gives the place in the
    // bitmap.
    changePixels(page, layer, QRect(at, bitmap.size()), selectedOnly,
                 [&](const QRect &part) { return bitmap.copy(part.translated(-at)); });
}

void cover(Layer &layer, const QRect &area)
{
    // The layer gets exactly this area on the page and its pixels stay where they are seen. With
    // offset 10 and an area that starts at 0, they move to 10 inside the tiles and the offset
    // becomes 0. The old offset is needed for this, so it is replaced afterwards.
    layer.pixels = layer.pixels.resized(area.size(), layer.offset - area.topLeft(),
                                        layer.isMask() ? layer.newArea() : 0);
    layer.offset = area.topLeft();
}

void showOnly(QImage &picture, const QImage &amounts)
{
    // Alpha is the fourth value of a pixel in both layouts, so the picture must have four
    // channels. Alpha 200 with amount 128 becomes (25600 + 127) / 255 = 100; colours are not
    // touched.
    const bool deep = picture.format() == QImage::Format_RGBA64;
    for (int y = 0; y < picture.height(); ++y) {
        const uchar *amount = amounts.constScanLine(y);
        uchar *row = picture.scanLine(y);
        auto *wide = reinterpret_cast<quint16 *>(row);
        for (int x = 0; x < picture.width(); ++x)
            if (deep)
                wide[4 * x + 3] = quint16((wide[4 * x + 3] * amount[x] + 127) / 255);
            else
                row[4 * x + 3] = uchar((row[4 * x + 3] * amount[x] + 127) / 255);
    }
}

void overwrite(const Page &page, Layer &layer, QPoint at, const QImage &bitmap)
{
    // A copy carries the changed channel flags, so the caller's page stays as it is. The selection
    // is not asked.
    Page whole = page;
    whole.activeChannels = AllChannels; // what is pasted while one is off would stay transparent
    writeTo(whole, layer, at, bitmap, false);
}

void blendOver(const Page &page, Layer &layer, QPoint at, const QImage &bitmap)
{
    // The position is in layer coordinates. What falls outside the layer is dropped, so a caller
    // that wants it must enlarge the layer first.
    const QRect area = QRect(at, bitmap.size()) & layer.pixels.rect();
    if (area.isEmpty())
        return;
    QImage under = visiblePixels(page, layer, area);
    // For palette numbers the picture below has already been turned into 8-bit colours. They are
    // blended as such, and writing back finds the nearest numbers again.
    const PixelType type = isIndexed(page, layer) ? PixelType::Rgba8 : layer.pixels.type();
    const QRect from = area.translated(-at);
    if (layer.isMask()) { // white selects or shows
        const QImage above = bitmap.convertToFormat(QImage::Format_RGBA8888);
        for (int y = 0; y < area.height(); ++y) {
            const uchar *row = above.constScanLine(from.top() + y) + 4 * from.left();
            uchar *old = under.scanLine(y);
            // White is stored as 0, hence 255 minus the grey value. White with alpha 128 over a
            // hidden 255 gives (0 + 255 * 127 + 127) / 255 = 127.
            for (int x = 0; x < area.width(); ++x, row += 4)
                old[x] = uchar(((255 - qGray(row[0], row[1], row[2])) * row[3] + old[x] * (255 - row[3]) + 127) / 255);
        }
    } else {
        const QImage above = bitmap.convertToFormat(imageFormat(type));
        for (int y = 0; y < area.height(); ++y)
            pixels::over(type, above.constScanLine(from.top() + y) + from.left() * bytesPerPixel(type),
                         under.scanLine(y), area.width());
    }
    writeTo(page, layer, area.topLeft(), under, false);
}

void clearSelected(const Page &page, Layer &layer, const QRect &area)
{
    const QRect part = area & layer.pixels.rect();
    if (part.isEmpty())
        return;
    QImage nothing(part.size(), imageFormat(layer.pixels.type()));
    // Empty means the new-area value in a mask, the background number on a page without layers,
    // and otherwise transparent, which mixPart turns into the background colour on a background
    // layer.
    nothing.fill(layer.isMask() ? layer.newArea() : !page.hasLayers() ? page.backgroundIndex : 0);
    // While there is a selection, what the layer's mask hides completely is not cleared. Those
    // pixels are put back into the empty picture, so writing it leaves them unchanged; a pixel
    // hidden by 254 is cleared.
    if (const Layer *mask = page.selected ? page.maskOf(layer.id) : nullptr; mask && mask->inUse) {
        const QImage old = layer.pixels.image(part), hidden = maskArea(*mask, part.translated(layer.offset));
        const int size = bytesPerPixel(layer.pixels.type());
        for (int y = 0; y < part.height(); ++y)
            for (int x = 0; x < part.width(); ++x)
                if (hidden.constScanLine(y)[x] == 255)
                    std::copy_n(old.constScanLine(y) + x * size, size, nothing.scanLine(y) + x * size);
    }
    // The selection is applied here, so partly selected pixels fade instead of vanishing.
    writeTo(page, layer, part.topLeft(), nothing, true);
    layer.pixels.simplify(part);
}

QImage selectedArea(const Page &page, const QRect &area)
{
    // A null picture says that there is no selection, which is not the same as a black one, where
    // nothing is selected.
    if (!page.selected)
        return {};
    const Layer &mask = *page.masks.first();
    // Outside the selection's own pixels 255 is filled in, which becomes 0, not selected, after
    // inverting.
    QImage selected = mask.pixels.image(area.translated(-mask.offset), 255);
    selected.invertPixels();
    return selected;
}

void dropEmptySelection(Page &page)
{
    // Reading through as_const keeps the shared list from being copied. A single value below 255
    // is enough to keep the selection.
    const Layer &mask = *std::as_const(page.masks).first();
    page.selected = !mask.pixels.boundsOf([](quint64 v) { return v < 255; }).isEmpty();
}

bool isWithinReach(const Guide &guide)
{
    return std::abs(guide.position) < 1e6;
}

// Floating pixels

std::shared_ptr<const Floating> floatingOf(LayerId id, LayerId owner, const Tiles &pixels, QPoint offset)
{
    auto floating = std::make_shared<Floating>();
    floating->layer = LayerRef(new Layer);
    floating->layer->id = id;
    floating->layer->kind = LayerKind::Float;
    // The pixels in the layer and the lifted ones start out the same, and the transform starts as
    // the bare move to the offset.
    floating->layer->pixels = floating->lifted = pixels;
    floating->layer->offset = offset;
    floating->turned = QTransform::fromTranslate(offset.x(), offset.y());
    floating->owner = owner;
    return floating;
}

// It lies where the page does again.
static void settleSelection(Page &page)
{
    // The selection is cut or filled up to the page, with 255 for not selected. The check for
    // emptiness must come last, because the cut can remove the last selected pixel.
    Layer &mask = *page.masks.first();
    mask.pixels = mask.pixels.resized(page.size, mask.offset, 255);
    mask.offset = {};
    dropEmptySelection(page);
}

static void growTo(Layer &layer, const QRect &area)
{
    // A background and a mask keep their size, so blendOver later drops what lies beyond them.
    // Other layers grow with transparent pixels.
    const QRect whole = layer.placement() | area;
    if (layer.background || layer.isMask() || whole == layer.placement())
        return;
    layer.pixels = layer.pixels.resized(whole.size(), layer.offset - whole.topLeft(), 0);
    layer.offset = whole.topLeft();
}

QRect drawnArea(const Layer &layer)
{
    // Alpha is in the top bits of a packed pixel, above three channels of 16 or 8 bits. The
    // faintest alpha counts as drawn. The result is in page coordinates.
    const int alpha = layer.pixels.type() == PixelType::Rgba16 ? 48 : 24;
    return layer.pixels.boundsOf([alpha](quint64 pixel) { return pixel >> alpha != 0; }).translated(layer.offset);
}

static bool wasLiftedWhole(const Page &page, const Layer &owner)
{
    // A layer with no visible pixel left has given all of them to the floating part.
    return !owner.background && !owner.isMask() && page.hasLayers() && drawnArea(owner).isEmpty();
}

// Where a part of a layer settles, the mask opens; what it hid there stays out of sight.
static void openMask(Page &page, const Floating &floating, Layer &owner, const QRect &place)
{
    const Layer *old = page.selected ? page.maskOf(owner.id) : nullptr;
    const QRect area = old ? place & old->placement() : QRect();
    if (area.isEmpty() || !old->inUse)
        return;
    Layer &mask = *page.writable(old->id);
    // The value that shows is 0, or 255 in an inverted mask. XOR with it gives how much is hidden
    // in either case.
    const uchar shown = mask.inverted ? 255 : 0;
    const QImage covers =
        floating.layer->pixels.image(area.translated(-place.topLeft())).convertToFormat(QImage::Format_Alpha8);
    QImage hides = mask.pixels.image(area.translated(-mask.offset)), seen(area.size(), QImage::Format_Grayscale8),
           under = owner.pixels.image(area.translated(-owner.offset));
    seen.fill(255);
    for (int y = 0; y < area.height(); ++y)
        for (int x = 0; x < area.width(); ++x)
            if (covers.constScanLine(y)[x])
                seen.scanLine(y)[x] = 255 - (std::exchange(hides.scanLine(y)[x], shown) ^ shown);
    showOnly(under, seen);
    mask.pixels.write(area.topLeft() - mask.offset, hides);
    owner.pixels.write(area.topLeft() - owner.offset, under);
}

void blendFloating(Page &page, const Floating &floating, Layer &owner, QPoint offset)
{
    if (owner.isMask() && floating.mask) { // it was there all the time
        owner.offset += offset;
        return;
    }
    const Layer &layer = *floating.layer;
    // Page coordinates, with the last move added.
    const QRect place = layer.placement().translated(offset);
    if (wasLiftedWhole(page, owner)) { // it is where its pixels went, beyond the page, too
        // Nothing of the old layer needs to be kept, so it is made anew at the size of the
        // floating part instead of stretching from the old place to the new one.
        owner.pixels = Tiles(place.size(), owner.pixels.type());
        owner.offset = place.topLeft();
    } else {
        // If old and new place together would be too large, the layer grows just within the page
        // and the rest is cut off.
        const QRect all = owner.placement() | place;
        growTo(owner, isHeldWhole(all) ? place : place & page.rect());
    }
    // This comes after growing, so that the layer has the area, and before blending, so that the
    // old pixels are faded and not those that settle.
    openMask(page, floating, owner, place);
    QImage image = layer.pixels.image();
    // The floating layer's opacity goes into the alpha of a copy, as blendOver takes no opacity:
    // alpha 200 at opacity 128 becomes 100.
    if (layer.opacity < 255) {
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.format() == QImage::Format_RGBA64)
                    reinterpret_cast<quint16 *>(image.scanLine(y))[4 * x + 3] = quint16(
                        reinterpret_cast<quint16 *>(image.scanLine(y))[4 * x + 3] * layer.opacity / 255);
                else
                    image.scanLine(y)[4 * x + 3] = uchar(image.scanLine(y)[4 * x + 3] * layer.opacity / 255);
    }
    // The owner's offset may have changed above, so the place in the layer is worked out at this
    // point.
    blendOver(page, owner, place.topLeft() - owner.offset, image);
    owner.pixels.simplify(owner.pixels.rect());
}

void settleFloating(Page &page, QPoint offset)
{
    // The page lets go of the floating part first, while the local pointer keeps it alive. If the
    // owner no longer exists, the pixels are dropped, but the selection is still settled.
    const auto floating = std::exchange(page.floating, nullptr);
    if (!floating)
        return;
    if (Layer *owner = page.writable(floating->owner))
        blendFloating(page, *floating, *owner, offset);
    settleSelection(page);
}

PageSnapshot settledPage(const Page &page)
{
    // Without floating pixels the snapshot refers to the page itself and nothing is copied.
    if (!page.floating)
        return PageSnapshot(&page);
    auto *settled = new Page(page);
    // The snapshot holds the copy before it is changed, so the copy is released even if settling
    // throws.
    const PageSnapshot made(settled);
    settleFloating(*settled);
    return made;
}

void dropFloatingOf(Page &page, LayerId owner)
{
    if (!page.floating || page.floating->owner != owner)
        return;
    // A floating mask still has its pixels in the owner, which blendFloating would merely move.
    // Dropping it therefore means filling the owner with the new-area value.
    if (Layer *mask = page.floating->mask ? page.writable(owner) : nullptr; mask && mask->isMask())
        mask->pixels.fill(mask->pixels.rect(), mask->newArea());
    page.floating.reset();
    settleSelection(page);
}

void spreadMask(const Page &page, Layer &mask, const QRect &area)
{
    const Layer *layer = page.find(mask.maskOf);
    // Masks that belong to no layer are left alone, and so is a mask that already covers the area.
    if (!layer || mask.placement().contains(area))
        return;
    constexpr int ahead = 256; // a drag has many small steps
    const QRect known = mask.placement() | (layer->placement() & page.rect()),
                all = known | area.adjusted(-ahead, -ahead, ahead, ahead);
    if (!isHeldWhole(all))
        return;
    // The layer's part on the page is added with the new-area value first. The edges found there
    // are then continued outwards, so the order decides what the wider mask holds.
    mask.pixels = mask.pixels.resized(known.size(), mask.offset - known.topLeft(), mask.newArea());
    mask.offset = known.topLeft();
    // continuedMask reads the offset that belongs to the present pixels, so the new offset is set
    // after it. An area that ends at 109 gives a mask that reaches to at least 365.
    mask.pixels = Tiles::fromImage(continuedMask(mask, all), PixelType::Byte);
    mask.offset = all.topLeft();
}

void continueMask(Layer &mask, const QRect &layer, int rim)
{
    if (!mask.placement().intersects(layer))
        return;
    const QRect all = mask.placement() | layer;
    // What the layer has beyond the mask gets the value that shows.
    mask.pixels = mask.pixels.resized(all.size(), mask.offset - all.topLeft(), mask.inverted ? 255 : 0);
    mask.offset = all.topLeft();
    // The mask does not reach past the layer, so there is no outside that needs a rim.
    if (all == layer)
        return;
    // The mask's values along the layer's edge are carried outwards by rim pixels, over what the
    // mask held there.
    const QImage image = mask.pixels.image(layer.translated(-mask.offset));
    const QRect area = image.rect().adjusted(-rim, -rim, rim, rim);
    mask.pixels.write(layer.topLeft() - mask.offset + area.topLeft(), widened(image, area));
}

QImage turnedMask(const Layer &mask, const QTransform &onPage, const QRect &target, Sampling sampling, bool alone)
{
    constexpr int rim = 16; // with more of its edges around it, nothing that it hides there shines through
    QRect area = mask.placement().adjusted(-rim, -rim, rim, rim);
    if (alone) {
        // The target is mapped back to find which part of the mask it needs. The limit of 100,000
        // on each side keeps a strong distortion from giving coordinates too large for whole
        // numbers.
        const QRectF needed = onPage.inverted().mapRect(QRectF(target)) & QRectF(-1e5, -1e5, 2e5, 2e5);
        const QRect all = area | needed.toAlignedRect().adjusted(-rim, -rim, rim, rim);
        // If that would be too large, the mask with its rim has to do, and warp fills the rest
        // with the value that shows.
        area = isHeldWhole(all) ? all : area;
    }
    // The picture begins at 0, so it is first moved to its place on the page and then transformed.
    return warp(continuedMask(mask, area), QTransform::fromTranslate(area.left(), area.top()) * onPage, target,
                sampling, mask.inverted ? 255 : 0);
}

// Texts

void moveText(Layer &layer, const QTransform &onPage)
{
    if (!layer.text)
        return;
    // The text object may be shared with other copies of the layer, so a changed copy replaces it.
    TextLayer text = *layer.text;
    const auto &m = text.matrix;
    // The text's own matrix works first and the page transform after it.
    const QTransform now = QTransform(m[0], m[1], m[2], m[3], m[4], m[5]) * onPage;
    text.matrix = {now.m11(), now.m12(), now.m21(), now.m22(), now.dx(), now.dy()};
    layer.text = std::make_shared<TextLayer>(text);
}

void keepTextSize(Layer &layer, double oldPxPerMeter, double pxPerMeter)
{
    if (!layer.text || oldPxPerMeter <= 0 || pxPerMeter <= 0 || oldPxPerMeter == pxPerMeter)
        return;
    TextLayer text = *layer.text;
    // The first four values hold scale and rotation; the position in the last two stays. Going
    // from 2000 to 4000 pixels per metre halves them.
    for (int i = 0; i < 4; ++i)
        text.matrix[i] *= oldPxPerMeter / pxPerMeter;
    layer.text = std::make_shared<TextLayer>(text);
}

// Layers put together

void mergeLayers(Page &page, const QList<int> &numbers, const Progress &progress)
{
    // The numbers count from 1, must not be empty and must ascend. The first layer takes in the
    // others and keeps its id and place in the stack.
    ComposeStack stack;
    QRect area;
    QList<LayerId> gone;
    for (const int number : numbers) {
        const Layer *layer = std::as_const(page.layers).at(number - 1).constData();
        const Layer *mask = page.maskOf(layer->id);
        stack.items.append(ComposeItem{layer, mask && mask->inUse ? mask : nullptr});
        area |= layer->placement();
        gone.append(layer->id);
    }
    stack.page = &page;
    // A background covers the page exactly, so what the other layers have beyond it is cut off.
    if (stack.items.first().layer->background)
        area = page.rect();
    // Composing comes before masks and layers are removed, because it still reads them.
    const Tiles merged = composeTiles(stack, area, page.pixelType(), progress);
    page.masks.removeIf(
        [&](const LayerRef &mask) { return mask->mask == MaskKind::Layer && gone.contains(mask->maskOf); });

    LayerRef &into = page.layers[numbers.first() - 1];
    into->pixels = merged;
    into->offset = area.topLeft();
    // Text, mask, blend mode and opacity are now part of the pixels. Leaving them set would apply
    // them a second time.
    into->kind = LayerKind::Image;
    into->text.reset();
    into->visible = true;
    into->blend = Blend::Normal;
    into->opacity = 255;
    // Removing from the end keeps the remaining numbers right. For 2, 4 and 5, indexes 4 and 3 go
    // and index 1 stays.
    for (int i = int(numbers.size()) - 1; i > 0; --i)
        page.layers.removeAt(numbers.at(i) - 1);
    if (gone.contains(page.activeLayer))
        page.activeLayer = gone.first();
    // The target may have been one of the masks just removed.
    page.target = LayerId::None;
}

void flattenPage(Page &page, LayerId id, bool keepTransparency, const Progress &progress)
{
    const PixelType type = page.pixelType();
    LayerRef layer(new Layer);
    layer->id = id;
    layer->name = std::as_const(page.layers).first()->name;
    // Hidden layers and what lies beyond the page do not get into the result.
    layer->pixels = composeTiles(visibleStack(page), page.rect(), type, progress);
    if (!keepTransparency) {
        // A background colour that is not fully opaque cannot close the gaps, so white is used and
        // also becomes the page's background.
        const QColor color = page.background.alpha() == 255 ? page.background : QColor(Qt::white);
        const quint64 under = pixelOf(color, type);
        layer->pixels.change([&](uchar *row, int count) { pixels::onColor(type, under, row, count); });
        layer->pixels.simplify(page.rect());
        layer->background = true;
        page.background = color;
    }
    // Layer and page masks are already in the composed pixels; a selection stays.
    page.masks.removeIf(
        [](const LayerRef &mask) { return mask->mask == MaskKind::Layer || mask->mask == MaskKind::Page; });
    page.activeLayer = id;
    page.target = LayerId::None;
    // The old layers are replaced last, as the name and the composed picture came from them.
    page.layers = {layer};
}

} // namespace engine
