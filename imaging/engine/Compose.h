#pragma once

#include "imaging/engine/State.h"

namespace engine {

// How the layers of a page become one picture. Pure: the same page gives the same pixels on any number of cores.

struct ComposeItem
{
    const Layer *layer = nullptr;
    const Layer *mask = nullptr; // hides parts of it
    const Layer *like = nullptr; // lies on the others as this one does: a floating layer like its owner

    int opacity() const { return like ? like->opacity * layer->opacity / 255 : layer->opacity; }
    Blend blend() const { return like ? like->blend : layer->blend; }
};

struct ComposeStack
{
    QList<ComposeItem> items; // the lowest first
    const Layer *pageMask = nullptr;
    const Page *page = nullptr;
};

// What is seen of a page: visible layers with their masks, the floating layer above its owner, the page mask.
ComposeStack visibleStack(const Page &page);

// The part of a mask that hides: 0 shown, 255 hidden, as a picture of the area.
QImage maskArea(const Layer &mask, const QRect &area);

// Composes an area into pixels of the given type, at most one tile wide. With premultiplied, colours carry their
// opacity.
void compose(const ComposeStack &stack, const QRect &area, PixelType type, bool premultiplied, uchar *to,
             qsizetype stride);

// Changes whenever compose would give other pixels for the area.
quint64 composeStamp(const ComposeStack &stack, const QRect &area);

// The whole area at once, on all cores.
Tiles composeTiles(const ComposeStack &stack, const QRect &area, PixelType type, const Progress &progress = {});
QImage composeImage(const ComposeStack &stack, const QRect &area, PixelType type);

// The colours of an indexed or two-coloured page.
QList<QRgb> paletteOf(const Page &page);

} // namespace engine
