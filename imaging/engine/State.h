#pragma once

#include "imaging/engine/Tiles.h"
#include "imaging/engine/Types.h"

#include <QHash>
#include <QMutex>
#include <QTransform>
#include <QVariant>

#include <memory>

namespace engine {

// What an image is at one moment. All of it shares its pixels with its copies, so undo keeps whole states and a
// worker reads one while the user edits the next.

enum class ParamType : quint8 {
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Float,
    Double,
    Text,
    Block,
    Pointer
};

struct Param
{
    QString name;
    ParamType type = ParamType::Int32;
    QVariant value;
    int flag = 0;
    bool operator==(const Param &) const = default;
};

struct ParamSet
{
    QString name;
    QList<Param> params; // in order of creation

    QVariant value(const QString &key, const QVariant &otherwise = {}) const
    {
        for (const Param &param : params)
            if (param.name == key)
                return param.value;
        return otherwise;
    }
    QVariantMap values() const
    {
        QVariantMap byName;
        for (const Param &param : params)
            byName[param.name] = param.value;
        return byName;
    }
    bool operator==(const ParamSet &) const = default;
};

using ParamSets = QList<ParamSet>;

struct TextBlock
{
    QString text, font;
    double size = 12; // points
    bool hatched = false;
    QColor color = Qt::black, hatchColor = Qt::white;
    int hatch = 0;
    bool operator==(const TextBlock &) const = default;
};

struct TextLayer
{
    Qt::Orientation direction = Qt::Horizontal;
    double lineSpacing = 1, letterSpacing = 0;
    int quality = 1;                                   // 0 = without smoothing
    std::array<double, 6> matrix = {1, 0, 0, 1, 0, 0}; // from the text's own place to the page
    QList<TextBlock> blocks;
    bool operator==(const TextLayer &) const = default;
};

// A layer, a mask or the floating layer.
struct Layer : QSharedData
{
    LayerId id = LayerId::None;
    LayerKind kind = LayerKind::Image;
    QString name;
    QPoint offset; // on the page
    Tiles pixels;  // of a mask: 0 selected or shown, 255 not
    bool visible = true, locked = false, background = false;
    Blend blend = Blend::Normal;
    quint8 opacity = 255;
    quint16 linkGroup = 0;
    ParamSets params;
    std::shared_ptr<const TextLayer> text;

    MaskKind mask = MaskKind::Alpha;
    bool inUse = false, linked = false, inverted = false;
    LayerId maskOf = LayerId::None;

    bool isMask() const { return kind == LayerKind::Mask || kind == LayerKind::QuickMask; }
    QRect placement() const { return {offset, pixels.size()}; }
    // Whether it covers the page, and no more. Layers and their masks may reach beyond it.
    bool isOfPageSize() const { return background || (isMask() && mask != MaskKind::Layer); }
    quint8 newArea() const { return mask == MaskKind::Page || mask == MaskKind::Layer ? 0 : 255; }
};
using LayerRef = QSharedDataPointer<Layer>;

// The floating layer: pixels on the move, with the form in which they were lifted.
struct Floating
{
    LayerRef layer;
    LayerId owner = LayerId::None;
    Tiles lifted;
    QTransform turned; // from the lifted pixels to the page
    LayerRef mask;     // of a layer that floats with its linked one, or the one that floats alone: as it lay on them
};

struct Page;
struct StoredPage; // see formats/LayeredFormat.cpp

// Reads the rest of a page whose head alone is known. Runs on any thread.
class PageLoader
{
public:
    using Body = std::function<Result<>(Page &page, const Progress &progress)>;
    // glance: a small picture to be had for less than the body; its longer side has about 320 pixels.
    PageLoader(Body body, std::function<QImage()> glance, int alphaMasks = 0)
        : m_body(std::move(body)), m_makeGlance(std::move(glance)), m_alphaMasks(alphaMasks)
    {}
    Result<> load(Page &page, const Progress &progress) const { return m_body(page, progress); }
    QImage glance() const;
    int alphaMasks() const { return m_alphaMasks; }

private:
    Body m_body;
    std::function<QImage()> m_makeGlance;
    int m_alphaMasks;
    mutable QMutex m_lock;
    mutable std::optional<QImage> m_glance;
};

struct Page : QSharedData
{
    PageId id = PageId::None;
    QString name;
    QSize size;
    double pxPerMeter = 0;
    Content content = Content::Color;
    int depth = 8;
    QColor background = Qt::white;
    int backgroundIndex = 0, transparentIndex = -1;
    QList<QRgb> palette;
    QList<LayerRef> layers; // the lowest first; an indexed page has one of Bytes
    QList<LayerRef> masks;  // 0 = the selection
    bool selected = false;  // whether the selection counts
    std::shared_ptr<const Floating> floating;
    QList<Guide> guides;
    ParamSets params;
    QByteArray exif;                          // what the camera noted: date, model, place
    std::shared_ptr<const StoredPage> stored; // how it lies in its file: what the engine only carries along
    std::shared_ptr<const PageLoader> loader;

    // Not undone: taken over into the state that undo brings back.
    LayerId activeLayer = LayerId::None;
    LayerId target = LayerId::None; // a layer or mask; none = the active layer
    ChannelFlags shownChannels = AllChannels, activeChannels = AllChannels;
    bool batchMarked = false;

    QRect rect() const { return {QPoint(), size}; }
    bool hasLayers() const { return content == Content::Color || content == Content::Gray; }
    PixelType pixelType() const
    {
        return !hasLayers() ? PixelType::Byte : depth == 16 ? PixelType::Rgba16 : PixelType::Rgba8;
    }
    bool opaque() const { return !layers.isEmpty() && layers.first()->background; }
    void setBackground(const QColor &color); // a grey one on grey pages
    bool looksOpaque() const;                // neither its background is hidden nor a part of the page
    int layerIndex(LayerId id) const;
    int maskIndex(LayerId id) const;
    const Layer *find(LayerId id) const; // also the floating layer
    Layer *writable(LayerId id);         // a layer or mask, no longer shared with other states
    const Layer *maskOf(LayerId layer) const;
    const Layer *pageMask() const;
};
using PageRef = QSharedDataPointer<Page>;

struct ImageState
{
    QList<PageRef> pages;
    ParamSets params;
    quint64 serial = 0;  // a new one with every change
    quint64 picture = 0; // the serial of the last change that any file would keep
    bool partly = false; // its file has further pictures that are not read
    const Page *find(PageId id) const;
    bool looksLike(const ImageState &other) const; // undo from one to the other would change nothing
};

// An immutable page for workers. It lives as long as someone holds it.
using PageSnapshot = QExplicitlySharedDataPointer<const Page>;

struct ImageRecord
{
    struct Step
    {
        QString name;
        ImageState state;
        bool byHand = false;
    };
    struct Open
    {
        QString name;
        ImageState state;
        int changes, paramChanges;
        bool byHand;
    };
    ImageId id = ImageId::None;
    ImageKind kind = ImageKind::Document;
    QString path, title;
    PageId activePage = PageId::None;
    ImageState now;

    QList<Step> undo, redo; // the latest last; each with the state to return to
    QList<Open> open;       // transactions, the outermost first
    int changes = 0;
    int paramChanges = 0;                // parameter sets: taken back with a transaction, but no step of their own
    quint64 saved = 0, savedPicture = 0; // serials of the saved state
    bool fileHoldsAids = false, toldModified = false;

    void setSaved(bool on) { saved = on ? now.serial : 0, savedPicture = on ? now.picture : 0; }
    // Who selects or measures in a photograph has not changed it, unless its file would hold the aids for that.
    bool isModified() const { return fileHoldsAids ? saved != now.serial : savedPicture != now.picture; }
};

// Every image that is open, and who is who in it. The managers share one.
class ImageStore
{
public:
    quint32 newNumber() { return ++m_last; }
    template <class Id>
    Id newId()
    {
        return Id(newNumber());
    }
    quint64 newSerial() { return ++m_serial; }

    QList<ImageId> images() const;
    ImageRecord *create(ImageKind kind);
    void remove(ImageId id) { m_images.erase(quint32(id)); }
    ImageRecord *image(ImageId id);
    const ImageRecord *image(ImageId id) const { return const_cast<ImageStore *>(this)->image(id); }

    ImageId imageOf(PageId id) const;
    PageId pageOf(LayerId id) const;
    const Page *page(PageId id) const;
    const Layer *layer(LayerId id) const;

    // For changes that undo takes back. Aids are what only files with layers keep: selection, guides, names,
    // channels that are shown.
    enum Change { Picture, Aids };
    Page *edit(PageId id, Change what = Picture);
    Layer *edit(LayerId id, Change what = Picture);
    void edited(ImageId id, Change what = Picture);
    // For what undo leaves alone.
    PageRef *ref(PageId id);
    Page *view(PageId id);
    Layer *view(LayerId id);
    // Likewise, where a file would keep it: visibility, channels.
    Page *keep(PageId id, Change what = Picture);
    Layer *keep(LayerId id);
    void kept(ImageRecord &image, Change what);

    std::function<void(ImageId)> onLooseEdit; // a change outside a transaction
    std::function<void()> onChange;           // of anything, also what undo leaves alone

private:
    std::map<quint32, std::unique_ptr<ImageRecord>> m_images;
    mutable QHash<quint32, quint32> m_pageImage, m_layerPage; // where something was last seen
    quint32 m_last = 0;
    quint64 m_serial = 0;
};

} // namespace engine
