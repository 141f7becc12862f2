#pragma once

#include "imaging/engine/ImageManager.h"

namespace retouch {

// How the status bar tells the colour of a pixel.
enum class PixelColorInfo { Hidden, ImageMode, Rgb, Transparency, BlackLevel, Hsb };
constexpr int pixelColorInfoCount = 6;
QString PixelColorInfoName(PixelColorInfo kind);

// What ImageMode stands for on a page: the first text tells the colour, the second what else it has.
PixelColorInfo GetImageColorModel(const engine::CQXImageManager &images, engine::PageId page, bool first);
QString FormatColorText(PixelColorInfo kind, const engine::CQXImageManager::PixelValue &pixel);

} // namespace retouch
