// Documents of the engine as ".kvc" files, and masks as ".msd2".
#include "imaging/engine/formats/LayeredFormat.h"

#include "imaging/Parallel.h"
#include "imaging/engine/Compose.h"
#include "imaging/engine/PagePixels.h"
#include "imaging/engine/Pixels.h"
#include "imaging/engine/formats/FormatElement.h"
#include "imaging/kvc/Document.h"
#include "imaging/kvc/Turn.h"

#include <QtEndian>

#include <cstring>

using namespace Qt::StringLiterals;

namespace engine {

// The bytes of a tile, still in the file that it came from. Other programs may write over that file meanwhile.
class KeptStream
{
public:
    // Empty ones fill the vector in tilesOf before its tiles are read.
    KeptStream() = default;
    // The sum is taken from m_stream, so it is only right because that member is declared, and
    // thus set, before m_sum.
    explicit KeptStream(const kvc::Stream &stream) : m_stream(stream), m_sum(sum()) {}
    const kvc::Stream &stream() const { return m_stream; }
    // Reads the bytes again and compares their hash with the one from loading, so a file changed
    // in between is noticed before its bytes are copied.
    bool isIntact() const { return sum() == m_sum; }

private:
    size_t sum() const
    {
        const QByteArray bytes = m_stream.bytes();
        return qHashBits(bytes.constData(), size_t(bytes.size()));
    }

    kvc::Stream m_stream;
    size_t m_sum = 0;
};

// What a page brought from its file: records that only travel with it, and its streams by the tiles they hold, so
// that saving writes unchanged tiles as they are.
struct StoredPage
{
    // The starting point for toFile, which replaces what the engine knows and leaves the rest.
    kvc::Page page;
    // The key is the stamp that Tiles gave the tile when it was loaded. A tile with another stamp
    // finds nothing here and is encoded anew.
    QHash<quint64, KeptStream> streams;
};

namespace {

// Names of the parameter sets in which texts and Exif travel. Loading takes these sets out of the
// parameters again, or the next save would write them twice.
constexpr auto textSet = "____TEXTLAYER____"_L1, exifSet = "____EXIF____"_L1;

// Read in both directions: toFile looks for content, opacity and depth, headOf for the type.
struct ColorCode
{
    Content content;
    bool opaque;
    int depth;
    kvc::ColorType type;
};
// Mono and indexed pages have opaque rows only, so toFile must call such pages opaque to find
// theirs.
constexpr ColorCode colorCodes[] = {
    {Content::Mono, true, 1, kvc::ColorType::Mono},    {Content::Indexed, true, 8, kvc::ColorType::Indexed},
    {Content::Gray, true, 8, kvc::ColorType::Grey},    {Content::Gray, false, 8, kvc::ColorType::GreyAlpha},
    {Content::Gray, true, 16, kvc::ColorType::Grey16}, {Content::Gray, false, 16, kvc::ColorType::GreyAlpha16},
    {Content::Color, true, 8, kvc::ColorType::Rgb},    {Content::Color, false, 8, kvc::ColorType::Rgba},
    {Content::Color, true, 16, kvc::ColorType::Rgb16}, {Content::Color, false, 16, kvc::ColorType::Rgba16}};

// Parameters

template <class T>
QByteArray numberBytes(T value)
{
    // The bytes stand in the order of the machine, and numberFrom reads them back the same way.
    QByteArray bytes(sizeof value, 0);
    std::memcpy(bytes.data(), &value, sizeof value);
    return bytes;
}

template <class T>
QVariant numberFrom(const QByteArray &bytes)
{
    // Copies no more than the value holds; with too few bytes the rest stays 0. fromBytes lets
    // only the exact size through to here.
    T value{};
    std::memcpy(&value, bytes.constData(), std::min<size_t>(sizeof value, bytes.size()));
    return QVariant::fromValue(value);
}

QByteArray toBytes(const Param &param)
{
    // Each value is first cut to the width of its type, as its size is checked on loading. A
    // number too large wraps round: 300 as UInt8 is written as 44.
    switch (param.type) {
    case ParamType::Int8:
        return numberBytes(qint8(param.value.toInt()));
    case ParamType::UInt8:
        return numberBytes(quint8(param.value.toUInt()));
    case ParamType::Int16:
        return numberBytes(qint16(param.value.toInt()));
    case ParamType::UInt16:
        return numberBytes(quint16(param.value.toUInt()));
    case ParamType::Int32:
        return numberBytes(param.value.toInt());
    case ParamType::UInt32:
        return numberBytes(param.value.toUInt());
    case ParamType::Int64:
        return numberBytes(param.value.toLongLong());
    case ParamType::UInt64:
        return numberBytes(param.value.toULongLong());
    case ParamType::Float:
        return numberBytes(param.value.toFloat());
    case ParamType::Double:
        return numberBytes(param.value.toDouble());
    default:
        return param.value.toString().toUtf8();
    }
}

std::optional<QVariant> fromBytes(ParamType type, const QByteArray &bytes)
{
    // Indexed by the number of the type, so it must keep the order of ParamType up to Double.
    // Texts come after these and may have any length.
    constexpr int sizes[] = {1, 1, 2, 2, 4, 4, 8, 8, 4, 8};
    // Nothing is returned for an unknown type or a wrong size, and loaded() then drops that one
    // parameter and keeps the others of its set.
    if (type > ParamType::Text || (type < ParamType::Text && bytes.size() != sizes[int(type)]))
        return {};
    switch (type) {
    case ParamType::Int8:
        return numberFrom<qint8>(bytes);
    case ParamType::UInt8:
        return numberFrom<quint8>(bytes);
    case ParamType::Int16:
        return numberFrom<qint16>(bytes);
    case ParamType::UInt16:
        return numberFrom<quint16>(bytes);
    case ParamType::Int32:
        return numberFrom<qint32>(bytes);
    case ParamType::UInt32:
        return numberFrom<quint32>(bytes);
    case ParamType::Int64:
        return numberFrom<qint64>(bytes);
    case ParamType::UInt64:
        return numberFrom<quint64>(bytes);
    case ParamType::Float:
        return numberFrom<float>(bytes);
    case ParamType::Double:
        return numberFrom<double>(bytes);
    default:
        return QString::fromUtf8(bytes);
    }
}

QList<kvc::ParameterSet> stored(const ParamSets &sets)
{
    QList<kvc::ParameterSet> result;
    for (const ParamSet &set : sets) {
        kvc::ParameterSet out{set.name, {}};
        // Types beyond Text have no form in the file and are skipped; a set that loses all its
        // parameters this way is still written.
        for (const Param &param : set.params)
            if (param.type <= ParamType::Text)
                out.parameters.append({param.name, quint16(param.type), toBytes(param)});
        result.append(out);
    }
    return result;
}

ParamSets loaded(const QList<kvc::ParameterSet> &sets)
{
    ParamSets result;
    for (const kvc::ParameterSet &set : sets) {
        ParamSet in{set.name, {}};
        // The number is capped before the cast so that a large one cannot wrap round to a known
        // type: 256 becomes 255, which fromBytes refuses.
        for (const kvc::Parameter &param : set.parameters)
            if (const auto value = fromBytes(ParamType(std::min<quint16>(param.type, 255)), param.value))
                in.params.append({param.name, ParamType(param.type), *value});
        result.append(in);
    }
    return result;
}

// Texts as a parameter set

ParamSet textToSet(const TextLayer &text)
{
    // Flags and whole numbers are written as doubles too, under names that textFromSet must look
    // up in exactly the same spelling.
    ParamSet set{textSet, {}};
    const auto number = [&](const QString &name, double value) { set.params.append({name, ParamType::Double, value}); };
    const auto word = [&](const QString &name, const QString &value) {
        set.params.append({name, ParamType::Text, value});
    };
    number(u"direction"_s, text.direction == Qt::Vertical);
    number(u"lineSpacing"_s, text.lineSpacing);
    number(u"letterSpacing"_s, text.letterSpacing);
    number(u"quality"_s, text.quality);
    for (int i = 0; i < 6; ++i)
        number(u"matrix%1"_s.arg(i), text.matrix[i]);
    // Blocks are numbered from 0 without gaps ("block0.text", "block1.text"), because reading
    // stops at the first number that has no text.
    for (int i = 0; i < text.blocks.size(); ++i) {
        const TextBlock &block = text.blocks.at(i);
        const QString key = u"block%1."_s.arg(i);
        word(key + u"text"_s, block.text);
        word(key + u"font"_s, block.font);
        number(key + u"size"_s, block.size);
        number(key + u"hatched"_s, block.hatched);
        // HexArgb keeps the alpha, which the plain name of a colour would lose.
        word(key + u"color"_s, block.color.name(QColor::HexArgb));
        word(key + u"hatchColor"_s, block.hatchColor.name(QColor::HexArgb));
        number(key + u"hatch"_s, block.hatch);
    }
    return set;
}

TextLayer textFromSet(const ParamSet &set)
{
    // What the set lacks gets a default: spacing of lines and quality are 1, the matrix is that of
    // a new TextLayer. A missing size reads as 0 and is raised to 1 by the clamp.
    const QVariantMap values = set.values();
    TextLayer text;
    text.direction = values.value(u"direction"_s).toInt() ? Qt::Vertical : Qt::Horizontal;
    text.lineSpacing = values.value(u"lineSpacing"_s, 1).toDouble();
    text.letterSpacing = values.value(u"letterSpacing"_s).toDouble();
    text.quality = values.value(u"quality"_s, 1).toInt();
    for (int i = 0; i < 6; ++i)
        text.matrix[i] = values.value(u"matrix%1"_s.arg(i), text.matrix[i]).toDouble();
    for (int i = 0; values.contains(u"block%1.text"_s.arg(i)); ++i) {
        const auto value = [&](const QString &name) { return values.value(u"block%1."_s.arg(i) + name); };
        text.blocks.append({value(u"text"_s).toString(), value(u"font"_s).toString(),
                            std::clamp(value(u"size"_s).toDouble(), 1.0, 10000.0), value(u"hatched"_s).toBool(),
                            QColor(value(u"color"_s).toString()), QColor(value(u"hatchColor"_s).toString()),
                            value(u"hatch"_s).toInt()});
    }
    return text;
}

// Pixels

enum class Stored { Index, Bits, Gray, Color, Mask };

// Masks have 8 bits whatever the depth of the page, and colours always carry an alpha channel,
// also on opaque pages.
QImage::Format formatOf(Stored kind, int depth)
{
    switch (kind) {
    case Stored::Index:
        return QImage::Format_Indexed8;
    case Stored::Bits:
        return QImage::Format_Mono;
    case Stored::Gray:
        return depth == 16 ? QImage::Format_Grayscale16 : QImage::Format_Grayscale8;
    case Stored::Mask:
        return QImage::Format_Grayscale8;
    default:
        return depth == 16 ? QImage::Format_RGBA64 : QImage::Format_RGBA8888;
    }
}

QImage tileForFile(QImage tile, Stored kind, const Page &page)
{
    if (kind == Stored::Mask) {
        // In memory 0 is selected and 255 is not, so each value is turned round: 0 is written as
        // 255.
        tile.invertPixels(); // white is selected in files
    } else if (kind == Stored::Index || kind == Stored::Bits) {
        // The bytes already are palette numbers. Reinterpreting only renames the format, where a
        // conversion would look for the colours nearest to the greys and change the numbers.
        tile.reinterpretAsFormat(QImage::Format_Indexed8);
        tile.setColorTable(paletteOf(page));
        // Only the first two colours count for single bits, and the threshold keeps the conversion
        // from scattering a dither pattern.
        if (kind == Stored::Bits)
            tile = tile.convertToFormat(QImage::Format_Mono, paletteOf(page).mid(0, 2), Qt::ThresholdDither);
    } else if (kind == Stored::Gray && tile.format() == QImage::Format_RGBA64) {
        return pixels::deepGrays(tile);
    } else {
        tile = tile.convertToFormat(formatOf(kind, page.depth));
    }
    return tile;
}

// Each tile ends in one of three ways: left empty, copied from the file that it came from, or
// encoded as PNG. It fails as a whole if one tile cannot be encoded.
Result<kvc::Plane> planeOf(const Tiles &tiles, Stored kind, const Page &page, const Progress &progress)
{
    kvc::Plane plane;
    plane.codec = kvc::Plane::Png;
    plane.tileSide = Tiles::Side;
    plane.size = tiles.size();
    // The cast comes before the multiplication, so the product is not worked out in int.
    plane.tiles.resize(qsizetype(tiles.columns()) * tiles.rows());
    // Taken once before the threads start, so none of them makes the list detach. Each writes only
    // to its own number, which needs no lock.
    kvc::Stream *streams = plane.tiles.data();
    const quint64 nothing = kind == Stored::Mask ? 255 : 0; // what a tile without bytes stands for
    std::atomic<bool> failed = false;
    const bool whole = parallelFor(
        int(plane.tiles.size()),
        [&](int i) {
            const int column = i % tiles.columns(), row = i / tiles.columns();
            // A tile of one value without bytes of its own can stay empty if that value is what an
            // empty one means. With palette numbers and greys 0 is a real colour, so those tiles
            // are written.
            if (!tiles.bits(column, row) && tiles.value(column, row) == nothing &&
                (kind == Stored::Mask || kind == Stored::Color))
                return;
            if (page.stored) {
                // The old stream is used again only if the tile still has the stamp it was loaded
                // with and the bytes in the file are unchanged; otherwise the pixels in memory are
                // encoded.
                const auto known = page.stored->streams.constFind(tiles.stamp(column, row));
                if (tiles.bits(column, row) && known != page.stored->streams.constEnd() && known->isIntact()) {
                    streams[i] = known->stream();
                    return;
                }
            }
            const auto made = kvc::Plane::fromImage(tileForFile(tiles.image(tiles.tileRect(column, row)), kind, page));
            if (made && !made->tiles.isEmpty())
                streams[i] = made->tiles.first();
            else
                failed = true;
        },
        progress);
    if (!whole)
        return ErrorCode::Cancelled;
    return failed ? Result<kvc::Plane>(ErrorCode::CannotWrite) : Result<kvc::Plane>(plane);
}

// Fills a sheet from a plane, and remembers which stream each tile came from.
Tiles tilesOf(const kvc::Plane &plane, QSize size, Stored kind, PixelType type, QHash<quint64, KeptStream> *streams,
              bool &damaged, const Progress &progress = {})
{
    const quint64 nothing = kind == Stored::Mask ? 255 : 0;
    // The sheet starts out with the value that empty streams stand for, so these need no writing.
    Tiles tiles(size, type, nothing);
    const auto put = [&](QPoint at, QImage image) {
        if (kind == Stored::Index || kind == Stored::Bits) {
            // Undoes what tileForFile does: bits are widened to palette numbers, and the bytes are
            // then called greys so that writing them keeps the numbers.
            image = image.convertToFormat(QImage::Format_Indexed8);
            image.reinterpretAsFormat(QImage::Format_Grayscale8);
        } else if (kind == Stored::Mask) {
            image = image.convertToFormat(QImage::Format_Grayscale8);
            image.invertPixels();
        }
        tiles.write(at, image);
    };
    // Tiles cut differently do not line up with those of the sheet, so the picture is decoded in
    // one piece. No streams are remembered then, and saving encodes these tiles anew.
    if (plane.tileSide != Tiles::Side || plane.size != size) {
        bool broken = false;
        const QImage whole = plane.image(&broken);
        damaged |= broken || whole.isNull();
        if (!whole.isNull())
            put({}, whole);
        return tiles;
    }
    std::vector<QImage> images(plane.tiles.size());
    std::vector<KeptStream> kept(plane.tiles.size());
    std::atomic<bool> broken = false;
    // Decoding runs on several threads, each filling its own place in the two vectors. The sheet
    // and the hash are shared, so they are filled afterwards on this one.
    const auto read = [&](int i) {
        if (plane.tiles.at(i).isEmpty())
            return;
        bool bad = false;
        images[i] = plane.tile(i, &bad);
        // A tile that cannot be read stays at the empty value while the others are kept; the
        // caller learns of it through `damaged`.
        if (bad)
            broken = true, images[i] = {};
        else if (streams)
            kept[i] = KeptStream(plane.tiles.at(i));
    };
    parallelFor(int(images.size()), read, progress);
    damaged |= broken;
    for (int i = 0; i < int(images.size()); ++i) {
        if (images[i].isNull())
            continue;
        put(plane.tileRect(i).topLeft(), images[i]);
        // Released as soon as it is written, so the decoded tiles and the full sheet are not held
        // side by side to the end.
        images[i] = {};
        const int column = i % tiles.columns(), row = i / tiles.columns();
        // The stamp is asked for after the write, so it belongs to the tile as loaded. Tiles
        // without bytes of their own are not noted, and planeOf does not look them up either.
        if (streams && tiles.bits(column, row))
            streams->insert(tiles.stamp(column, row), kept[i]);
    }
    return tiles;
}

// Pages

Result<kvc::Page> toFile(const Page &page, const Progress &progress)
{
    // Starting from the stored page keeps records that the engine has no field for. The lists it
    // does manage are emptied below and built again, or they would hold the old entries as well.
    kvc::Page out;
    if (page.stored)
        out = page.stored->page;
    // A page for which hasLayers() is false counts as opaque whatever its pixels say; a
    // transparent index is noted separately at the end.
    const bool opaque = page.layers.isEmpty() ? page.background.alpha() == 255 : page.opaque() || !page.hasLayers();
    for (const ColorCode &code : colorCodes)
        if (code.content == page.content && code.opaque == opaque && code.depth == page.depth)
            out.colorType = code.type;
    out.size = page.size;
    out.perMetre = page.pxPerMeter;
    // The file counts layers from 1, so the first layer, index 0, is written as 1.
    out.activeLayer = quint16(page.layerIndex(page.activeLayer) + 1);
    out.backgroundIndex = quint8(page.backgroundIndex);
    // -1 means none in memory and does not fit the byte, so 0 is written. Whether the number
    // counts is told by transparentPixels.
    out.transparentIndex = quint8(std::max(0, page.transparentIndex));
    out.background = page.background.rgba();
    out.name = page.name;
    out.palette = page.palette;
    ParamSets params = page.params;
    // A text parameter is stored as UTF-8, which would not keep raw bytes, hence Base64. The set
    // goes into a copy, so the page itself does not change.
    if (!page.exif.isEmpty())
        params.append({exifSet, {{u"block"_s, ParamType::Text, QString::fromLatin1(page.exif.toBase64())}}});
    out.parameters = stored(params);
    out.layers.clear();
    out.masks.clear();
    out.guides.clear();
    out.channels.clear();
    for (const Guide &guide : page.guides)
        out.guides.append({guide.orientation == Qt::Vertical, guide.color, guide.position});
    if (page.content == Content::Color)
        for (int c = 0; c < 3; ++c)
            out.channels.append({page.shownChannels[c], page.activeChannels[c]});

    // One step more than there are layers and masks, so the progress of the planes ends short of
    // full while the composed picture is still to come.
    const int steps = int(page.layers.size() + page.masks.size()) + 1;
    int step = 0;
    for (const LayerRef &layer : page.layers) {
        kvc::Layer to;
        to.kind = layer->kind == LayerKind::Text       ? kvc::LayerKind::Text
                  : layer->kind == LayerKind::Material ? kvc::LayerKind::Figure
                                                       : kvc::LayerKind::Picture;
        to.visible = layer->visible, to.background = layer->background, to.locked = layer->locked;
        to.blend = quint8(layer->blend), to.opacity = layer->opacity, to.linkGroup = layer->linkGroup;
        const Layer *mask = page.maskOf(layer->id);
        // 0 means no mask. That number is free because the first place in page.masks belongs to
        // the selection, as fillBody sets it up.
        to.mask = quint16(mask ? page.maskIndex(mask->id) : 0);
        to.at = layer->offset, to.size = layer->pixels.size(), to.name = layer->name;
        ParamSets params = layer->params;
        if (layer->text)
            params.append(textToSet(*layer->text));
        to.parameters = stored(params);
        // On a grey page only the background is stored as greys; other layers need their alpha and
        // are stored in colour.
        const Stored kind = page.content == Content::Mono                        ? Stored::Bits
                            : page.content == Content::Indexed                   ? Stored::Index
                            : page.content == Content::Gray && layer->background ? Stored::Gray
                                                                                 : Stored::Color;
        const auto plane = Need(planeOf(layer->pixels, kind, page, partOf(progress, step++, steps)));
        to.picture.colors = plane;
        out.layers.append(to);
    }
    for (int i = 0; i < page.masks.size(); ++i) {
        const Layer &mask = *page.masks.at(i);
        // The selection always has its place in the list, but it is written only while something
        // is selected.
        if (mask.mask == MaskKind::Selection && !page.selected)
            continue;
        kvc::Mask to;
        // The place in page.masks, counted also past a selection that was skipped, so it agrees
        // with the number given to the layers above.
        to.number = quint16(i);
        to.kind = kvc::MaskKind(int(mask.mask));
        to.inUse = mask.inUse || mask.mask == MaskKind::Selection, to.linked = mask.linked, to.inverted = mask.inverted;
        to.at = mask.offset, to.size = mask.pixels.size(), to.name = mask.name;
        const auto plane = Need(planeOf(mask.pixels, Stored::Mask, page, partOf(progress, step++, steps)));
        to.picture = plane;
        out.masks.append(to);
    }
    const bool seeThrough = page.hasLayers() ? !page.looksOpaque() : page.transparentIndex >= 0;
    // The whole page is composed once more as one flat picture, which the file keeps beside the
    // layers. Its alpha is dropped where nothing shows through.
    const QImage seen = composeImage(visibleStack(page), page.rect(), PixelType::Rgba8);
    Need(kvc::finishPage(out, seeThrough ? seen : seen.convertToFormat(QImage::Format_RGB888)));
    // Set after finishPage, so that this value is the one that stays.
    if (!page.hasLayers())
        out.transparentPixels = seeThrough; // the number stays free, also when no pixel has it now
    return out;
}

// Fills in the layers and masks that headOf left out. With damaged tiles it still completes the
// page with all that could be read, and then returns CannotDecode; when cancelled it stops midway.
Result<> fillBody(Page &page, const kvc::Page &from, const Progress &progress)
{
    // This is 0 for a page with neither layers nor masks, but then neither loop runs and nothing
    // is divided by it.
    const int steps = int(from.layers.size() + from.masks.size());
    int step = 0;
    auto stored = std::make_shared<StoredPage>();
    stored->page = from;
    // The copy replaces the reference into the file only if all its bytes could be read.
    for (kvc::Layout &layout : stored->page.layouts) // short texts, kept whatever happens to the file
        if (const QByteArray csv = layout.csv.bytes(); csv.size() == layout.csv.size())
            layout.csv = csv;
    bool damaged = false;
    for (const kvc::Layer &layer : from.layers) {
        LayerRef to(new Layer);
        to->kind = layer.kind == kvc::LayerKind::Text     ? LayerKind::Text
                   : layer.kind == kvc::LayerKind::Figure ? LayerKind::Material
                                                          : LayerKind::Image;
        // Only the lowest layer can be the background. The list is still empty at that moment
        // because the layer is appended at the end of the loop.
        to->visible = layer.visible, to->background = layer.background && page.layers.isEmpty(),
        to->locked = layer.locked;
        // A number beyond the last known blend becomes Lighten and not a value outside the enum.
        to->blend = Blend(std::min<int>(layer.blend, int(Blend::Lighten))), to->opacity = layer.opacity,
        to->linkGroup = layer.linkGroup;
        to->offset = layer.at, to->name = layer.name.left(NameLimit);
        to->params = loaded(layer.parameters);
        // Runs backwards because takeAt moves the later sets down by one.
        for (qsizetype i = to->params.size() - 1; i >= 0; --i)
            if (to->params.at(i).name == textSet)
                to->text = std::make_shared<TextLayer>(textFromSet(to->params.takeAt(i)));
        const Stored kind = page.content == Content::Mono      ? Stored::Bits
                            : page.content == Content::Indexed ? Stored::Index
                                                               : Stored::Color;
        if (layer.picture.opacity.isNull()) {
            to->pixels = tilesOf(layer.picture.colors, layer.size, kind, page.pixelType(), &stored->streams, damaged,
                                 partOf(progress, step, steps));
        } else { // a picture with its opacity beside it, from other programs of the suite
            // Colours and opacity are joined into one picture here, so no single stream matches a
            // tile, and these layers are encoded anew on saving.
            bool broken = false;
            to->pixels = Tiles::fromImage(layer.picture.image({}, &broken), page.pixelType());
            damaged |= broken;
        }
        page.layers.append(to);
        if (!progress(100 * ++step / steps))
            return ErrorCode::Cancelled;
    }
    if (page.layers.isEmpty()) { // a page that is only its picture
        const QImage seen = from.image({}, &damaged);
        if (seen.isNull())
            return ErrorCode::CannotDecode;
        fillPage(page, seen);
    }
    // A background has to cover the page exactly: same size, offset 0. A smaller or shifted layer
    // loses the mark, while on a page without layers the one that fits gets it even if the file
    // did not say so.
    const bool wholeBackground = page.layers.first()->offset.isNull() &&
                                 page.layers.first()->pixels.size() == page.size;
    if (!wholeBackground)
        page.layers.first()->background = false;
    else if (!page.hasLayers())
        page.layers.first()->background = true;

    // A selection is always made, with 255 everywhere for nothing selected. It comes first, so
    // that place 0 never belongs to a mask that a layer refers to.
    LayerRef selection(new Layer);
    selection->kind = LayerKind::Mask;
    selection->mask = MaskKind::Selection;
    selection->pixels = Tiles(page.size, PixelType::Byte, 255);
    page.masks = {selection};
    for (const kvc::Mask &mask : from.masks) {
        LayerRef to(new Layer);
        to->mask = MaskKind(std::min<int>(int(mask.kind), int(MaskKind::Layer)));
        to->kind = to->mask == MaskKind::Quick ? LayerKind::QuickMask : LayerKind::Mask;
        to->inUse = mask.inUse, to->linked = mask.linked, to->inverted = mask.inverted,
        to->name = mask.name.left(NameLimit);
        to->offset = mask.at;
        to->pixels = tilesOf(mask.picture, mask.size, Stored::Mask, PixelType::Byte, &stored->streams, damaged);
        // Asked for while the mask still has the kind from the file, as it may become an alpha
        // mask below. It fills the area that the mask does not cover.
        const quint8 beside = to->newArea();
        // Layers name their mask by number, and their ids follow their order from 1. If two name
        // the same mask, the later one gets it. If none does, the mask lives on as an alpha mask.
        if (to->mask == MaskKind::Layer) {
            for (int i = 0; i < from.layers.size(); ++i)
                if (from.layers.at(i).mask == mask.number && mask.number)
                    to->maskOf = LayerId(i + 1);
            if (to->maskOf == LayerId::None)
                to->mask = MaskKind::Alpha;
        }
        // The pixels are set into a sheet as large as the page at their old offset, so the offset
        // itself must go back to 0 or it would count twice.
        if (to->isOfPageSize() || to->pixels.isNull()) {
            to->pixels = to->pixels.resized(page.size, mask.at, beside);
            to->offset = {};
        }
        // Takes the place of the blank selection made above and is not appended, so the page keeps
        // exactly one.
        if (to->mask == MaskKind::Selection) {
            page.selected = true;
            page.masks.first()->pixels = to->pixels;
            continue;
        }
        page.masks.append(to);
        if (!progress(100 * ++step / steps))
            return ErrorCode::Cancelled;
    }
    // Set only at the end, so a cancelled load leaves no stored streams behind.
    page.stored = stored;
    return damaged ? Result<>(ErrorCode::CannotDecode) : Result<>();
}

// Makes a page with all its properties but without pixels. The loader holds a copy of the stored
// page and fills the rest by fillBody when it is asked to.
PageRef headOf(const kvc::Page &from)
{
    PageRef page(new Page);
    for (const ColorCode &code : colorCodes)
        if (code.type == from.colorType)
            page->content = code.content, page->depth = code.depth;
    page->name = from.name.left(NameLimit);
    page->size = from.size;
    page->pxPerMeter = from.perMetre;
    page->background = QColor::fromRgba(from.background);
    page->backgroundIndex = from.backgroundIndex;
    // Without the mark in the file, the number is only a leftover and becomes -1, none. Pages with
    // layers do not use it.
    page->transparentIndex = from.transparentPixels && !page->hasLayers() ? from.transparentIndex : -1;
    page->palette = from.palette;
    page->params = loaded(from.parameters);
    // Takes the Exif set out again, backwards as in fillBody. A set without parameters gives an
    // empty value and so empty Exif.
    for (qsizetype i = page->params.size() - 1; i >= 0; --i)
        if (page->params.at(i).name == exifSet)
            page->exif = QByteArray::fromBase64(page->params.takeAt(i).params.value(0).value.toString().toLatin1());
    // Guides that lie out of reach are dropped without failing the page.
    for (const kvc::Guide &guide : from.guides)
        if (const Guide read{guide.vertical ? Qt::Vertical : Qt::Horizontal, guide.position, guide.color};
            isWithinReach(read))
            page->guides.append(read);
    for (int c = 0; c < std::min<int>(3, from.channels.size()); ++c)
        page->shownChannels[c] = from.channels.at(c).shown, page->activeChannels[c] = from.channels.at(c).active;
    // With no channel shown there would be nothing to see, and with none active nothing to change,
    // so no channel is read as all of them.
    if (page->shownChannels == ChannelFlags{})
        page->shownChannels = AllChannels;
    if (page->activeChannels == ChannelFlags{})
        page->activeChannels = AllChannels;
    page->activeLayer = LayerId(from.activeLayer);
    page->loader = std::make_shared<PageLoader>(
        [from](Page &target, const Progress &progress) { return fillBody(target, from, progress); },
        [from] { return from.smallImage(); },
        int(std::ranges::count(from.masks, kvc::MaskKind::Alpha, &kvc::Mask::kind)));
    return page;
}

Result<ImageState> load(const QString &path, const ParamValues &, const Progress &)
{
    // Reads the records of all pages but decodes no pixels; damaged tiles therefore come to light
    // only when a page is filled.
    const auto document = Need(kvc::read(path));
    ImageState image;
    for (const kvc::Page &page : document.pages)
        image.pages.append(headOf(page));
    image.params = loaded(document.parameters);
    return image;
}

Result<> save(const ImageState &image, QIODevice &file, const ParamValues &, const Progress &progress)
{
    kvc::Document document;
    for (const PageRef &page : image.pages) {
        // All pages are made before the first byte is written, so a failure or a cancel here
        // leaves the device untouched. The pages already done give the share of the progress.
        const auto made = Need(toFile(*page, partOf(progress, int(document.pages.size()), int(image.pages.size()))));
        document.pages.append(made);
    }
    document.parameters = stored(image.params);
    return kvc::write(document, file);
}

} // namespace

FormatElement layeredFormat()
{
    // The colour mask and the limits keep their defaults, so every mode, depth and size is
    // accepted, with any number of pages and layers.
    FormatElement format;
    format.plugin = u"qxFKVC"_s;
    format.name = {u"レイヤ画像"_s, u"Layered Image"_s};
    format.extensions = {u".kvc"_s};
    format.keepsMasks = format.keepsTransparency = true;
    format.load = load;
    format.save = save;
    return format;
}

Result<> saveMaskFile(const Layer &mask, const QString &path)
{
    // A mask file is a document with one page that has no layers and a single alpha mask of the
    // same size.
    kvc::Page page;
    page.size = mask.pixels.size();
    page.name = mask.name;
    kvc::Mask to;
    to.number = 1;
    to.kind = kvc::MaskKind::Alpha;
    to.size = page.size;
    to.name = mask.name;
    // Has no stored streams, so each tile that is not blank is encoded, even if the mask came from
    // a file.
    const Page plain;
    const auto plane = Need(planeOf(mask.pixels, Stored::Mask, plain, {}));
    to.picture = plane;
    page.masks = {to};
    kvc::Document document;
    document.pages = {page};
    return kvc::save(document, path);
}

// Takes the first mask of the first page and ignores any others. Unlike fillBody, it gives back
// nothing at all when a tile is damaged.
Result<Tiles> loadMaskFile(const QString &path)
{
    const auto document = Need(kvc::read(path));
    if (document.pages.isEmpty() || document.pages.first().masks.isEmpty())
        return ErrorCode::CannotDecode;
    const kvc::Mask &mask = document.pages.first().masks.first();
    bool damaged = false;
    // No streams are remembered, as there is no stored page to keep them in.
    const Tiles tiles = tilesOf(mask.picture, mask.size, Stored::Mask, PixelType::Byte, nullptr, damaged);
    return damaged ? Result<Tiles>(ErrorCode::CannotDecode) : Result<Tiles>(tiles);
}

std::shared_ptr<const StoredPage> movedAlong(const std::shared_ptr<const StoredPage> &stored, const QTransform &map,
                                             QSize newSize)
{
    if (!stored)
        return {};
    // Works on a copy, because the old object may be shared with other states of the page. The
    // streams come along; the stamps decide on saving which of them still fit.
    auto moved = std::make_shared<StoredPage>(*stored);
    kvc::moveNotes(moved->page, map, newSize);
    return moved;
}

} // namespace engine
