#pragma once

#include "imaging/text/Alignment.h"

#include <QFlags>
#include <QtGlobal>

// The numbers by which drawing objects, their handles and their attributes are known. Boards store them as they stand.

// Several classes use the same number for different things (6 is a path in CDrawRect, a closed polygon in CDrawPoly):
// ask the class, not the number, what an object is.
enum class ObjectKind : quint16 {
    None = 0,
    Rectangle = 1,
    RoundRect = 2,
    Ellipse = 3,
    Line = 4,
    OldLeaderLine = 5, // becomes CornerLine or Line when it is read
    FreeOutline = 6,
    OpenPolyline = 7,
    Ole = 8,
    LayoutBox = 9,
    TextBox = 10,
    Image = 11,
    Part = 12,
    FramedImage = 13,
    ArtText = 14,
    RegisteredShape = 15,
    ProductImage = 16,
    Sector = 17,
    Arc = 18,
    Bezier = 19,
    Curve = 20,
    CornerLine = 21,
    RegularPolygon = 22,
    Arrow = 23,
    Star = 24,
    Parallelogram = 25,
    Trapezoid = 26,
    Diamond = 27,
    Triangle = 28,
    RightTriangle = 29,
    Callout = 30,
    Group = 31,
    ImageFrame = 32,
    TotalsTable = 33,
    ListTable = 34,
    Metafile = 35,
    LinkButton = 36,
    Movie = 37,
    Sound = 38,
    MeasurePolygon = 40,
    MeasurePolygon41 = 41,
    MeasurePolygon42 = 42,
    MeasurePolygon43 = 43,
    ImageCallout1 = 44,
    ImageCallout2 = 45,
    Wall = 48,
    HousingRect = 49,
    Fitting = 50,
    DimensionLine = 51,
};

// Handles are plain numbers: a class may have as many as it has points.
namespace Handle {
enum : int {
    None = 0,
    TopLeft = 1,
    Top = 2,
    TopRight = 3,
    Right = 4,
    BottomRight = 5,
    Bottom = 6,
    BottomLeft = 7,
    Left = 8,
    Adjust1 = 9, // the shape's own handles run from here to Adjust5
    Adjust3 = 11,
    Adjust4 = 12,
    Adjust5 = 13,
    DropShadow = 1000,
    CastShadow = 1002,
};
constexpr bool IsOfFrame(int handle)
{
    return handle >= TopLeft && handle <= Left;
}
constexpr bool IsCorner(int handle)
{
    return handle == TopLeft || handle == TopRight || handle == BottomRight || handle == BottomLeft;
}
} // namespace Handle

// What dragging a handle does.
enum class DragMode { Resize = 0, Rotate = 1, Slant = 2 };

enum class Side { Left, Top, Right, Bottom };

constexpr Side opposite(Side side)
{
    return Side((int(side) + 2) % 4);
}

enum class FillKind { None = 1, Solid = 2, Gradation = 4, Pattern = 8, Texture = 16 };
Q_DECLARE_FLAGS(FillKinds, FillKind)
Q_DECLARE_OPERATORS_FOR_FLAGS(FillKinds)

enum class ShadowKind { None = 0, Drop = 1, Cast = 2 };
enum class ColourTarget { Fill = 0, Line = 1, Shadow = 2, PageBackground = 3, Text = 4 };

enum class PropertyBarKind { Page = 0, MultiSelection = 1, Shape = 3, Image = 7, Group = 8 };
enum class ArrowDirection { Right = 0, Left = 1, Up = 2, Down = 3 };

enum class Mirror { Vertical = 1, Horizontal = 2 };
Q_DECLARE_FLAGS(Mirrors, Mirror)
Q_DECLARE_OPERATORS_FOR_FLAGS(Mirrors)

// How a text and its box follow each other.
enum class TextFit { None = 0, BoxFollowsText = 1, TextShrinks = 2 };

// Object ids are unique within a page.
constexpr quint16 NoObject = 0xFFFF;
