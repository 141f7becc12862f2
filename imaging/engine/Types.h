#pragma once

#include "imaging/filters/Resample.h"
#include "platform/Progress.h"
#include "platform/Result.h"

#include <QColor>
#include <QRect>
#include <QString>

#include <array>
#include <functional>

namespace engine {

// The words that every file of the image engine uses.

enum class ImageId : quint32 { None };
enum class PageId : quint32 { None };
enum class LayerId : quint32 { None }; // layers, masks and the floating layer
enum class ParamSetId : quint32 { None };
enum class ActionId : quint32 { None };

// What a step of several hears: its 100 per cent are a share of the whole.
inline Progress partOf(const Progress &whole, int step, int steps)
{
    return whole ? Progress([=](int percent) { return whole((100 * step + percent) / std::max(1, steps)); }) : whole;
}

using Zoom = quint32;
inline constexpr Zoom FullSize = 1000000; // 100 %

enum class ImageKind { Document, Work };
enum class ColorMode : quint8 { Mono = 0, Indexed = 1, Gray = 2, GrayAlpha = 3, Rgba = 4, Rgb = 5 };
enum class LayerKind {
    Image = 0,
    Text = 1,
    Float = 2,
    Mask = 3,
    QuickMask = 4,
    Material = 5,
    Reduced = 100,
    Merged = 101
};
enum class Blend : quint8 { Normal, Add, Subtract, Multiply, Darken, Lighten };
enum class MaskKind { Selection, Alpha, Quick, Page, Layer }; // also in files
enum class MaskOp { Replace, Add, Subtract, Intersect };
enum class TargetKind : quint8 { Layer = 0, Mask = 1, Float = 2 };

enum class Content { Color, Gray, Indexed, Mono };
enum class Background { White, Color, Transparent };
enum class MarkMode { Set, Add, Remove, Invert };
enum class Anchor { BottomLeft = 1, Bottom, BottomRight, Left, Center, Right, TopLeft, Top, TopRight }; // a number pad

struct ColorFormat
{
    ColorMode mode = ColorMode::Rgb;
    int depth = 8; // bits a channel: 1, 8, 16
    bool operator==(const ColorFormat &) const = default;
};

struct ImageInfo
{
    int pageCount = 0;
    ImageKind kind = ImageKind::Document;
    bool edited = false;
    QString path, title;
};

struct PageInfo
{
    QString name;
    QSize size;
    double pxPerMeter = 0;
    ColorFormat format;
    int channels = 0;
    int alphaChannel = -1; // its number, −1 when the page is opaque
    QColor background;
    int backgroundIndex = 0, transparentIndex = -1, layerCount = 0, activeLayer = 0;
    bool batchMarked = false, bodyLoaded = true;
};

struct LayerInfo
{
    LayerKind kind = LayerKind::Image;
    QString name = {};
    QRect placement = {}; // on the page; empty in a request = the whole page
    bool visible = true, locked = false;
    Blend blend = Blend::Normal;
    quint8 opacity = 255;
    quint16 linkGroup = 0;
};

struct MaskInfo
{
    MaskKind kind = MaskKind::Alpha;
    bool inUse = false, linked = false, inverted = false;
    quint16 layer = 0; // whose mask it is, 0 = none
};

struct Target
{
    TargetKind kind = TargetKind::Layer;
    quint16 number = 0;
    LayerId layer = LayerId::None;
    bool operator==(const Target &) const = default;
};

struct Guide
{
    Qt::Orientation orientation = Qt::Horizontal; // a horizontal guide lies at a y
    double position = 0;                          // in pixels
    QColor color;
    bool operator==(const Guide &) const = default;
};

struct BlockInfo
{
    QSize size;
    ColorFormat format;
    int channels = 0, side = 0;
    QRect bounds;
    QSize blocks;
};

struct PageSpec
{
    QString name;
    QSize size;
    double pxPerMeter = 5905.511811023625; // 150 dots an inch
    Content content = Content::Color;
    int depth = 8;
    Background background = Background::White;
    QColor color = Qt::white;
};

using ChannelFlags = std::array<bool, 3>; // red, green, blue
inline constexpr ChannelFlags AllChannels = {true, true, true};

// What went wrong, beyond the codes that the whole suite shares.
namespace EngineError {
enum Code {
    Busy = 4,
    BufferTooSmall = 5,
    NoSuchObject = 7,
    Refused = 23, // pages are marked for a batch
    NoSuchParam = 200,
    ParamType = 205,
    NoPages = 403,
    NoLayers = 408,
    OtherPreview = 439,
    PreviewMode = 441,
    NothingVisible = 448,
    EmptyArea = 453,
    NoPerspective = 456,
    NoPluginCommand = 601,
    NothingRecorded = 1107,
    ShortcutTaken = 1110,
    FilterColorMode = 2100,
    FilterDepth = 2101,
    FilterNothing = 2107,
    FilterText = 2110,
    NoCloneSource = 2111,
    BackgroundStays = 2112,
    LayerHidden = 2113,
    OpenFailed = 9011,
    SaveFailed = 9012,
    PagesSkipped = 9014,
};
}

inline constexpr int NameLimit = 255;

} // namespace engine
