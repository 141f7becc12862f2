#pragma once

#include "imaging/engine/State.h"

namespace engine {

// Small steps on rows of pixels that the engine's operations share.
namespace pixels {

// Colours become greys of equal lightness (299 R + 587 G + 114 B).
void makeGray(PixelType type, uchar *row, int count);
void makeGray(Tiles &tiles);

// Four neighbours become one pixel: both rows hold two for each, and opacity is a channel like the others.
void halveRow(PixelType type, const uchar *upper, const uchar *lower, uchar *to, int count);

// Lays RGBA pixels over others; both not multiplied by their opacity.
void over(PixelType type, const uchar *above, uchar *under, int count);

// With some channels off, paint still covers what was transparent; a filter leaves the opacity alone.
enum class Opacity { Covers, Stays };

// Takes from `now` as much as is selected (null: all of it), and only into the active channels.
void mix(PixelType type, const uchar *now, const uchar *selected, ChannelFlags active, uchar *old, int count,
         Opacity opacity = Opacity::Covers);

// One channel of an RGBA64 picture whose colours are greys.
QImage deepGrays(const QImage &picture);

bool isBlack(const QImage &gray);

// Makes pixels opaque on a colour.
void onColor(PixelType type, quint64 color, uchar *row, int count);

} // namespace pixels

} // namespace engine
