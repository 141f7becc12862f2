#pragma once

#include "platform/Metafile.h"
#include "platform/metafile/GdiState.h"

#include <QFont>
#include <QImage>
#include <QTransform>

// Text whose characters already have their places.
struct MetaText
{
    struct Piece
    {
        QString text;
        QPointF at;          // on the baseline, in pixels of the font
        bool turned = false; // stands upright in a vertical line: a quarter turn about its own cell
    };
    QFont font;
    QTransform toTarget; // pixels of the font
    QColor color;
    QList<Piece> pieces;

    QTransform turnOf(const Piece &piece) const; // stands a turned character up, within the font's pixels
};

struct MetaPicture
{
    QImage image;
    QRectF source;
    QTransform toTarget; // from the unit square, whose top left corner is that of the source
};

// Receives what a metafile draws, one figure, text or picture after the other.
class MetaSink
{
public:
    enum Change { PenChanged = 1, BrushChanged = 2, TransformChanged = 4, ClipChanged = 8, EverythingChanged = 15 };

    virtual ~MetaSink() = default;
    // The path is in logical units. Figures of fixed form count even when nothing of them shows.
    virtual void figure(const QPainterPath &path, MetaShape::Type type, const GdiState &state, bool fixedForm) = 0;
    virtual void text(const MetaText &text, const GdiState &state) = 0;
    virtual void picture(const MetaPicture &picture, const GdiState &state) = 0;

    unsigned changes = EverythingChanged; // in the state since the last call; the sink clears what it has seen
    double opacity = 1;
};
