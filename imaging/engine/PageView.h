#pragma once

#include "imaging/engine/State.h"

#include <QCache>
#include <QImage>
#include <QMutex>

namespace engine {

// How a page shows in a window: at any zoom, over the checker, with the mask that is being edited.

enum class MaskDisplay { Hide, Color, Gray };
enum class Interpolation { Pixels, Smooth }; // above 100 %: squares, or soft

// A page as a filter would make it, at one of its reduced sizes. The page itself stays as it is.
struct Preview
{
    PageRef page = {};
    int level = 1;
};

struct ViewRequest
{
    Zoom zoom = FullSize;
    QRect source; // in zoomed pixels
    Interpolation interpolation = Interpolation::Pixels;
    MaskDisplay maskDisplay = MaskDisplay::Hide;
    ChannelFlags shown = AllChannels;
    const Preview *preview = nullptr;
};

struct ViewSettings
{
    int checkerCell = 8; // 0, 4, 8 or 16 screen pixels; 0 = the first colour alone
    QColor checker[2] = {QColor(255, 255, 255), QColor(204, 204, 204)};
    QColor maskColor = QColor(255, 0, 0, 128);
};

// The only conversion between pixels of a page and zoomed pixels. A pixel's start maps there and back.
int zoomedOffset(int pixel, Zoom zoom);
int pixelOffset(int zoomed, Zoom zoom);
double pixelOffsetExact(int zoomed, Zoom zoom);
QSize zoomedSize(QSize size, Zoom zoom); // rounded up, at least 1 × 1

// Composed tiles at full size and at each half of it. A tile is found by what it was made of, so that no edit has to
// clear anything, and undo finds the old tiles again.
class ViewCache
{
public:
    struct Source
    {
        QSize size;
        std::function<quint64(const QRect &area)> stamp;
        std::function<void(const QRect &area, uchar *argb, qsizetype stride)> render;
    };
    explicit ViewCache(qint64 bytes = qint64(384) << 20);
    // Premultiplied ARGB, at most Tiles::Side wide. Level 1 is full size.
    QImage tile(const Source &source, int level, int column, int row);
    static QSize sizeAt(QSize size, int level);
    void clear();
    void keepLevels(int count) { m_levels = count; } // fewer cost less memory; the others are made again each time
    qint64 memory() const { return qint64(m_tiles.totalCost()) << 10; }

private:
    struct Key
    {
        quint64 stamp;
        int level;
        bool operator==(const Key &) const = default;
        friend size_t qHash(const Key &key, size_t seed) { return qHash(key.stamp + key.level, seed); }
    };
    QMutex m_lock;
    QCache<Key, QImage> m_tiles; // cost in kilobytes
    int m_levels = 16;
};

// The largest level that is not below the zoom.
int levelFor(Zoom zoom);

// Pages and masks as sources of the cache. They refer to the page, which must live as long.
ViewCache::Source pageSource(const Page &page);
ViewCache::Source layerSource(const Page &page, const Layer &layer); // alone, where it lies on the page
ViewCache::Source maskSource(const Page &page, const Layer &mask);   // white = selected

// A part of a source in zoomed pixels, premultiplied ARGB.
QImage sampledArea(ViewCache &cache, const ViewCache::Source &source, const QRect &zoomed, Zoom zoom,
                   Interpolation how);

// A window's picture. Never empty for a source that meets the page; outside of it the result is transparent.
QImage viewImage(ViewCache &cache, const Page &page, const ViewRequest &request, const ViewSettings &settings);

// A page, layer or mask fitted into a box, never enlarged, over the checker. A box of 0 gives none.
QImage thumbnail(ViewCache &cache, const ViewCache::Source &source, QSize box, const ViewSettings &settings,
                 ChannelFlags shown = AllChannels);

// The same from a small picture of a page of the given size.
QImage thumbnail(const QImage &picture, QSize size, QSize box, const ViewSettings &settings,
                 ChannelFlags shown = AllChannels);

} // namespace engine
