#pragma once

#include "platform/metafile/EmfFormat.h"

#include <QBrush>
#include <QList>
#include <QPainterPath>
#include <QPen>
#include <QPointF>
#include <QString>
#include <QTransform>

#include <variant>

struct GdiFont
{
    QString face;
    double height = 0;     // below 0: em size, above: height of the cell, 0: the default
    double width = 0;      // average width of a character, 0: the face's own
    double escapement = 0; // degrees, counter-clockwise
    int weight = 400;
    bool italic = false, underline = false, strikeOut = false;
    int charset = 1;
    bool isVertical() const { return face.startsWith(u'@'); }
};

struct GdiPen
{
    QPen pen = QPen(Qt::black, 0);
    Qt::PenStyle kind = Qt::SolidLine; // what the pen's dashes come nearest to
    bool insideFrame = false;
};

// What a handle stands for; a palette, region or anything else that draws nothing is empty.
using GdiObject = std::variant<std::monostate, GdiPen, QBrush, GdiFont>;

// How the logical coordinates of the records lie in the target.
struct GdiMapping
{
    int mode = 1;
    QPointF windowOrigin, windowExtent{1, 1}, viewportOrigin, viewportExtent{1, 1};
    QTransform world;

    // Logical coordinates to pixels of the recording device, whose pixels have this size in 0.01 mm.
    QTransform toPage(QSizeF pixel) const;
    QTransform toDevice(QSizeF pixel) const { return world * toPage(pixel); }
};

// Everything that saving and restoring the context keeps.
struct GdiState
{
    GdiMapping mapping;
    QTransform toTarget;     // logical coordinates to the target rectangle
    double unitInTarget = 1; // 0.01 mm on the drawing's own paper
    bool mirrored = false;   // the page, without the world transform, turns shapes over

    GdiPen pen;
    QBrush brush{Qt::white};
    GdiFont font;
    QColor textColor = Qt::black, backColor = Qt::white;
    bool opaqueBackground = true;
    Qt::FillRule fillRule = Qt::OddEvenFill;
    int rasterMode = 13;
    quint32 textAlign = 0;
    bool arcsClockwise = false;
    QPointF position;

    QList<QPainterPath> clips; // in the target; the drawing shows where all of them overlap
};
