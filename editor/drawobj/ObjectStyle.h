#pragma once

#include "editor/drawobj/ObjectKinds.h"
#include "editor/drawobj/ShadowData.h"
#include "imaging/Gradation.h"
#include "platform/ColorRef.h"

#include <QByteArray>
#include <QString>

#include <array>

class CArchive;

// Line widths are points; this is one of them in board units.
constexpr double UnitsPerPoint = 3.514;

// What a transparency in percent leaves, 0 to 254.
constexpr int AlphaOfTransparency(int percent)
{
    return int((100 - percent) * 2.549999952316284);
}

// The same for painting, where 254 is opaque: else every page in a PDF would be transparent.
constexpr double OpacityOf(int transparency)
{
    return transparency <= 0 ? 1 : transparency >= 100 ? 0 : AlphaOfTransparency(transparency) / 255.0;
}

// A stored pen. The width that counts is the object's line width, in points.
struct LogPen
{
    quint32 style = 0x12200; // low four bits: 0 solid, 1 to 4 dashes; any bit of 0xF00: flat caps and mitred joins
    qint32 widthX = 0, widthY = 0;
    quint32 color = 0;

    int Dash() const { return int(style & 0xF); }
    void SetDash(int dash) { style = (style & ~0xFu) | (quint32(dash) & 0xFu); }
    bool HasFlatEnds() const { return style & 0xF00; }
    void SetFlatEnds(bool flat) { style = (style & 0xF) | (flat ? 0x12200 : 0); }
    void Serialize(CArchive &ar);
    bool operator==(const LogPen &) const = default;
};

struct LogBrush
{
    quint32 style = 0;
    quint32 color = 0xBFBFBF;
    quint32 hatch = 0;

    void Serialize(CArchive &ar);
    bool operator==(const LogBrush &) const = default;
};

// An arrow head or dot at the end of a line.
struct LineEnd
{
    enum Kind : qint32 { None = 0, Arrow = 1, Round = 2 };

    std::array<qint32, 2> carried{};
    qint32 width = 0, length = 0, centre = 0; // percent of the line width
    qint32 kind = None;
    quint32 lineColor = 0, fillColor = 0;
    qint32 fillColorChanged = 0, lineColorChanged = 0;

    bool IsDrawn() const { return kind != None; }
    void Serialize(CArchive &ar);
    bool operator==(const LineEnd &) const = default;
};

struct CTextureInfo
{
    QString file;
    qint32 word = 0;
    QByteArray content; // of a file of the user, which travels with the board
    bool operator==(const CTextureInfo &) const = default;
};

struct CPatternInfo
{
    QString file;
    quint32 color1 = 0x000000, color2 = 0xFFFFFF;
    bool operator==(const CPatternInfo &) const = default;
};

inline CGradationInfo DefaultGradation()
{
    CGradationInfo gradation;
    gradation.kind = GradationKind::TopToBottom;
    gradation.color1 = QColor(0x00, 0xCC, 0x99);
    gradation.color2 = Qt::white;
    return gradation;
}

// Everything that says how an object's outline and area look. Copied as a whole.
struct ObjectStyle
{
    bool lineOn = true;
    double lineWidth = 1.757; // points
    LogPen pen;
    LineEnd startEnd, endEnd;

    bool fillOn = true;
    FillKind fillKind = FillKind::Solid;
    LogBrush brush;
    CGradationInfo gradation = DefaultGradation();
    CTextureInfo texture;
    CPatternInfo pattern;

    CShadowData shadow;
    int transparency = 0; // percent

    bool operator==(const ObjectStyle &) const = default;
};
