#include "platform/metafile/MetaSink.h"

QTransform MetaText::turnOf(const Piece &piece) const
{
    // About the middle of the character's square, which reaches an eighth below the baseline.
    const double em = font.pixelSize();
    const QPointF middle = piece.at + QPointF(em / 2, -em * 3 / 8);
    return QTransform::fromTranslate(-middle.x(), -middle.y()) * QTransform().rotate(-90) *
           QTransform::fromTranslate(middle.x(), middle.y());
}
