#include "platform/metafile/MetaSink.h"

#include "platform/Geometry.h"

QTransform MetaText::turnOf(const Piece &piece) const
{
    // About the middle of the character's square, which reaches an eighth below the baseline.
    const double em = font.pixelSize();
    return About(piece.at + QPointF(em / 2, -em * 3 / 8), QTransform().rotate(-90));
}
