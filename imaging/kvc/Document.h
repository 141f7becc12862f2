#pragma once

#include "imaging/kvc/Plane.h"

// The layered picture format ".kvc" as values: what a file holds, read without its pixels, which follow when a
// plane is asked for them. What is not understood is kept and written back.
namespace kvc {

enum class ColorType : quint16 {
    Mono = 0,
    Indexed = 1,
    GreyAlpha = 2,
    Grey = 3,
    Rgba = 4,
    Rgb = 5,
    Grey16 = 7,
    GreyAlpha16 = 8,
    Rgb16 = 9,
    Rgba16 = 10,
};
ColorType colorTypeOf(const QImage &image);
int bitsPerPixel(ColorType type);

enum class LayerKind : quint8 { Picture = 0, Text = 1, Figure = 5 };
enum class MaskKind : quint8 { Selection, Alpha, Quick, Page, Layer };
enum class LayoutKind : quint32 { EquipmentFrames = 1, TextFrames = 2, WindFlow = 4 };

struct Record
{
    QByteArray tag, body;
    bool operator==(const Record &) const = default;
};

struct Parameter
{
    QString name;
    quint16 type = 0;
    QByteArray value;
    bool operator==(const Parameter &) const = default;
};
struct ParameterSet
{
    QString name;
    QList<Parameter> parameters;
    bool operator==(const ParameterSet &) const = default;
};

struct Layer
{
    LayerKind kind = LayerKind::Picture;
    bool visible = true, background = false, locked = false;
    quint8 blend = 0; // 0 normal, 1 add, 2 subtract, 3 multiply, 4 darken, 5 lighten
    quint8 opacity = 255;
    quint16 linkGroup = 0;
    quint16 mask = 0; // the number of its layer mask
    QPoint at;
    QSize size;
    QString name;
    PlanePair picture;
    QList<ParameterSet> parameters;
    QList<Record> unknown;
};

struct Mask
{
    quint16 number = 0;
    MaskKind kind = MaskKind::Selection;
    bool inUse = true, linked = false, inverted = false;
    QPoint at;
    QSize size;
    QString name;
    Plane picture; // grey; white = selected or shown
    QList<Record> unknown;
};

struct Guide
{
    bool vertical = false;
    QColor color;
    double position = 0;
    bool operator==(const Guide &) const = default;
};

struct Channel
{
    bool shown = true, active = true;
    bool operator==(const Channel &) const = default;
};

struct Layout
{
    LayoutKind kind = LayoutKind::EquipmentFrames;
    QString name;
    Stream csv;
};

struct Page
{
    QSize size;
    double perMetre = 0;
    ColorType colorType = ColorType::Rgb;
    bool transparentPixels = false;
    QPoint anchor;
    QRect trim;
    quint16 activeLayer = 0;
    quint8 backgroundIndex = 0, transparentIndex = 0; // of indexed pages
    quint32 background = 0xffffffff;                  // 0xAARRGGBB
    QString name;
    Plane thumbnail;
    PlanePair merged;    // the page as seen; none when it is plain
    QList<Layer> layers; // the lowest first
    QList<Mask> masks;
    QList<Guide> guides;
    QList<QRgb> palette;
    QList<Channel> channels;
    QList<Layout> layouts;
    QList<ParameterSet> parameters;
    QList<Record> unknown;

    // Whether its one layer shows the page as it is, so that no merged picture is needed.
    bool isPlain() const;
    QImage image(QSize wanted = {}, bool *damaged = nullptr) const; // as seen
    QImage smallImage(bool *damaged = nullptr) const;               // longer side 320, or the page when it is smaller
};

struct Document
{
    QList<Page> pages;
    QList<ParameterSet> parameters;
    QList<Record> unknown;
};

// Reads the header and the index. The planes keep the source open for their pixels.
Result<Document> read(const picture::Source &source);

Result<QByteArray> toBytes(const Document &document);
Result<> write(const Document &document, QIODevice &target);
Result<> save(const Document &document, const QString &path);

// Makes what readers expect beside the layers: the page as seen (unless it is plain) and its thumbnail.
Result<> finishPage(Page &page, const QImage &asSeen, const Packing &packing = {});
// The layers of a page put together.
QImage composed(const Page &page, bool *damaged = nullptr);
// A layer on the area of its page, without what its mask hides.
QImage placed(const Layer &layer, const Page &page, bool *damaged = nullptr);
// A page with one layer.
Result<Page> pageOf(const QImage &image, const Packing &packing = {});

} // namespace kvc
