#pragma once

#include "platform/Bytes.h"
#include "platform/metafile/GdiState.h"

#include <QImage>

#include <variant>

// The objects of the newer records ("EMF+") that stand in comments of a metafile.

struct PlusFont
{
    QString face;
    double size = 0;
    int unit = 0;
    bool bold = false, italic = false, underline = false, strikeOut = false;
};
struct PlusFormat
{
    enum Align { Near, Centre, Far };
    int across = Near, down = Near;
    bool wraps = true;
    double margin = 1.0 / 6; // before the text, as a part of the em size
};
struct PlusPen
{
    GdiPen pen;
    int unit = 0;
};
using PlusObject = std::variant<std::monostate, QBrush, PlusPen, QPainterPath, QImage, PlusFont, PlusFormat>;

// What of an object's bytes can be understood; empty for damaged ones and kinds that draw nothing.
PlusObject readPlusObject(int kind, const Bytes &data);

// Points as they stand in objects and records, whole or broken numbers, maybe as steps from one to the next.
struct PlusPoints
{
    enum Flags { Whole = 0x4000, Steps = 0x0800 };
    QList<QPointF> points;
    quint64 end = 0; // behind the last one
    static PlusPoints read(const Bytes &data, quint64 start, quint32 count, quint32 flags);
};

QColor plusColor(quint32 argb);
// Pixels of a unit on a device of that resolution; 0 for units of the drawing itself.
double plusUnit(int unit, double dpi);
