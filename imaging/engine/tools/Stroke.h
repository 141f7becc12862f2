#pragma once

#include "imaging/engine/ImageManager.h"
#include "imaging/engine/PixelWriter.h"

namespace engine {

// The shape of a brush: grey, 255 = full paint.
QImage roundTip(double diameter, double hardness); // hardness 0 to 1: how much of it is full

// What a stroke does to the pixels under it. `cover` says how much of the stroke lies on each pixel, all dabs
// together, so that paint does not pile up where they overlap.
using StrokeWork = std::function<QImage(const QImage &before, QPoint at, const QImage &cover)>;

StrokeWork painting(const QColor &color, double opacity);
StrokeWork erasing(const Layer &layer, const Page &page);
// Puts other pixels there: of another place, or of the same place after a filter.
StrokeWork replacing(std::function<QImage(const QRect &part)> with, double opacity = 1);

// One stroke on a layer or mask. It begins inside an open transaction, and every dab shows at once.
class Stroke
{
public:
    static Result<Stroke> begin(CQXImageManager &images, LayerId target, StrokeWork work);
    void dab(QPointF onPage, const QImage &tip);
    // Dabs along a line, a share of the tip apart; the tip may grow and shrink on the way.
    void lineTo(QPointF onPage, const std::function<QImage(double share)> &tip, double spacing);
    QRect changed() const { return m_changed; } // on the page

private:
    Stroke(CQXImageManager &images, LayerId target, const Layer &before, StrokeWork work);
    CQXImageManager *m_images;
    LayerId m_target;
    Layer m_before;
    StrokeWork m_work;
    Tiles m_cover;
    QPointF m_last;
    bool m_begun = false;
    double m_rest = 0; // of the way to the next dab
    QRect m_changed;
};

} // namespace engine
