#pragma once

#include "platform/Bytes.h"
#include "platform/ColorRef.h"

#include <QRectF>
#include <QSizeF>

// The records of an enhanced metafile that mean something here. All others are stepped over.
enum class Emr : quint32 {
    Header = 1,
    PolyBezier = 2,
    Polygon = 3,
    Polyline = 4,
    PolyBezierTo = 5,
    PolylineTo = 6,
    PolyPolyline = 7,
    PolyPolygon = 8,
    SetWindowExt = 9,
    SetWindowOrg = 10,
    SetViewportExt = 11,
    SetViewportOrg = 12,
    Eof = 14,
    SetPixel = 15,
    SetMapMode = 17,
    SetBkMode = 18,
    SetPolyFillMode = 19,
    SetRop2 = 20,
    SetTextAlign = 22,
    SetTextColor = 24,
    SetBkColor = 25,
    OffsetClipRgn = 26,
    MoveTo = 27,
    ExcludeClipRect = 29,
    IntersectClipRect = 30,
    ScaleViewportExt = 31,
    ScaleWindowExt = 32,
    SaveDc = 33,
    RestoreDc = 34,
    SetWorldTransform = 35,
    ModifyWorldTransform = 36,
    SelectObject = 37,
    CreatePen = 38,
    CreateBrush = 39,
    DeleteObject = 40,
    AngleArc = 41,
    Ellipse = 42,
    Rectangle = 43,
    RoundRect = 44,
    Arc = 45,
    Chord = 46,
    Pie = 47,
    ExtFloodFill = 53,
    LineTo = 54,
    ArcTo = 55,
    PolyDraw = 56,
    SetArcDirection = 57,
    SetMiterLimit = 58,
    BeginPath = 59,
    EndPath = 60,
    CloseFigure = 61,
    FillPath = 62,
    StrokeAndFillPath = 63,
    StrokePath = 64,
    FlattenPath = 65,
    WidenPath = 66,
    SelectClipPath = 67,
    AbortPath = 68,
    Comment = 70,
    FillRgn = 71,
    FrameRgn = 72,
    InvertRgn = 73,
    PaintRgn = 74,
    ExtSelectClipRgn = 75,
    BitBlt = 76,
    StretchBlt = 77,
    MaskBlt = 78,
    PlgBlt = 79,
    SetDiBitsToDevice = 80,
    StretchDiBits = 81,
    ExtCreateFont = 82,
    ExtTextOutA = 83,
    ExtTextOutW = 84,
    PolyBezier16 = 85,
    Polygon16 = 86,
    Polyline16 = 87,
    PolyBezierTo16 = 88,
    PolylineTo16 = 89,
    PolyPolyline16 = 90,
    PolyPolygon16 = 91,
    PolyDraw16 = 92,
    CreateMonoBrush = 93,
    CreateDibPatternBrush = 94,
    ExtCreatePen = 95,
    PolyTextOutA = 96,
    PolyTextOutW = 97,
    SmallTextOut = 108,
    AlphaBlend = 114,
    TransparentBlt = 116,
    GradientFill = 118,
    Last = 122,
};

constexpr quint32 stockObjects = 0x80000000; // handles from here on name the system's own objects
constexpr int mostHandles = 65535;

enum RasterOperation : quint32 {
    SrcCopy = 0xCC0020,
    SrcAnd = 0x8800C6,
    SrcPaint = 0xEE0086,
    SrcInvert = 0x660046,
    PatCopy = 0xF00021,
    PatInvert = 0x5A0049,
    PatPaint = 0xFB0A09,
    Blackness = 0x000042,
    Whiteness = 0xFF0062,
};

// What may stand in a comment: records that other programs skip. One of ours holds shapes with an opacity,
// which plain records cannot say; behind it follow records that draw the same as a picture.
constexpr char emfPlusComment[] = "EMF+";
constexpr char vectorComment[] = "VEC1";
constexpr char sheetComment[] = "SHT1"; // the first record, if it is there: three numbers of a MetaSheet

// One record with its first 8 bytes, so that offsets are those of the published layouts.
struct EmfRecord
{
    Emr type = Emr::Eof;
    Bytes data;
};

// Steps from record to record and ends at the last one, or where the data make no sense.
class EmfRecords
{
public:
    explicit EmfRecords(QByteArrayView data) : m_data(data) {}
    bool next(EmfRecord &record)
    {
        const quint32 length = m_data.u32(m_at + 4);
        if (m_ended || length < 8 || length % 4 || !m_data.holds(m_at, length))
            return false;
        record.type = Emr(m_data.u32(m_at));
        record.data = m_data.part(m_at, length);
        m_at += length;
        m_ended = record.type == Emr::Eof;
        return true;
    }
    bool ended() const { return m_ended; } // the record that closes a drawing was reached

private:
    Bytes m_data;
    quint64 m_at = 0;
    bool m_ended = false;
};

struct EmfHeader
{
    QRectF bounds; // device pixels
    QRectF frame;  // 0.01 mm
    QSizeF pixel;  // of the recording device, 0.01 mm
};
