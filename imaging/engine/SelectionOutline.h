#pragma once

#include "imaging/engine/PageView.h"

#include <QPainterPath>

namespace engine {

// The line around what is at least half white, as closed figures that run along the pixels' edges.
QPainterPath outlineOf(const QImage &gray, QPoint origin = {});

// The selection's outline as a window shows it, in zoomed pixels.
QPainterPath selectionOutline(ViewCache &cache, const Page &page, Zoom zoom, const QRect &area);

} // namespace engine
