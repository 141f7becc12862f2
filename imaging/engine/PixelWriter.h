#pragma once

#include "imaging/engine/PagePixels.h"

namespace engine {

class CQXImageManager;

// The one way in which tools and filters write: it mixes old and new by how much is selected, keeps inactive
// channels and grey pages grey, and refuses locked layers.
class PixelWriter
{
public:
    static Result<PixelWriter> open(CQXImageManager &images, LayerId layer);
    // In the layer's coordinates and own pixels (GetLayerBitmap). make gives the new ones of a part, on several cores
    // at once.
    Result<> change(const QRect &area, const std::function<QImage(const QRect &part)> &make,
                    const Progress &progress = {});

private:
    PixelWriter(CQXImageManager &images, LayerId layer) : m_images(&images), m_layer(layer) {}
    CQXImageManager *m_images;
    LayerId m_layer;
};

} // namespace engine
