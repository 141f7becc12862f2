#pragma once

#include <QColor>
#include <QImage>
#include <QPainterPath>
#include <QRectF>

class CArchive;
class QPainter;

// How a gradation runs from colour 1 to colour 2. The numbers are those of files.
enum class GradationKind {
    LeftToRight = 0,
    TopToBottom = 1,
    FromTopRight = 2,
    FromTopLeftOld = 3, // the number that old boards gave it
    SquareRings = 4,
    Circle = 5,
    Fan = 6,
    RightToLeft = 7,
    BottomToTop = 8,
    FromTopLeft = 9,
    FromBottomLeft = 10,
    FromBottomRight = 11,
};

// One gradation: of a fill, a line, a page's ground or a photo frame.
struct CGradationInfo
{
    GradationKind kind = GradationKind::LeftToRight;
    QColor color1 = QColor(0x00, 0xff, 0x00);
    QColor color2 = QColor(0x00, 0xcc, 0x99);
    int midPoint = 50;    // percent of the way where both colours are equally far; 1 to 99 count
    quint16 reserved = 0; // these two only travel with the file
    quint16 thirdWord = 1;

    // Whether it would be painted in another way than the other.
    bool HasChanged(const CGradationInfo &other) const;
    bool operator==(const CGradationInfo &other) const { return !HasChanged(other); }

    // The record of 14 bytes; the mid-point has a place of its own in each kind of file.
    void Serialize(CArchive &ar);
};

// Paints gradations: as vectors wherever the painter's target holds vectors.
class CGradation
{
public:
    // Fills region with the gradation that spans rectangle. The painter's opacity and transform hold.
    static void Prepare(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info,
                        const QPainterPath &region);
    static void Prepare(QPainter &painter, const QRectF &rectangle, const CGradationInfo &info);
    static QImage MakePicture(QSize size, const CGradationInfo &info); // to choose it by
};

void DrawFrameRect(QPainter &painter, const QRectF &rectangle, double width, Qt::PenStyle style, const QColor &color);
