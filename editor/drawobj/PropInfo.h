#pragma once

#include "editor/drawobj/LogFont.h"
#include "editor/drawobj/ObjectStyle.h"
#include "editor/frames/EquipMarks.h"
#include "imaging/text/GlyphText.h"
#include "platform/Rect.h"

#include <QMap>

#include <optional>

struct CEquipInfo;

// Attributes of one or several objects. A field without a value differs between the objects, or they do not have it;
// applied to an object it changes nothing. Each field stands in the table of PropInfo.cpp, too.
struct PropFields
{
    template <class T>
    using Field = std::optional<T>;

    // ---- Place, board units and degrees
    Field<int> left, top, width, height;
    Field<double> angle, slantX, slantY;
    Field<bool> locked;

    // ---- Line
    Field<bool> lineOn;
    Field<QColor> lineColor;
    Field<double> lineWidth; // points
    struct Pen
    {
        Field<int> dash; // 0 solid, 1 to 4 dashes
        Field<bool> flatEnds;

        static Pen Of(const LogPen &pen) { return {pen.Dash(), pen.HasFlatEnds()}; }
        void ApplyTo(LogPen &pen) const;
    };
    Pen pen;
    struct Head
    {
        Field<int> kind, width, length, centre;
        Field<QColor> lineColor, fillColor; // only where they differ from the line's
    };
    Head startHead, endHead;

    // ---- Fill
    Field<FillKind> fillKind;
    Field<QColor> fillColor;
    Field<CGradationInfo> gradation;
    Field<CTextureInfo> texture;
    Field<QString> patternFile;
    Field<QColor> patternColor1, patternColor2;
    Field<int> transparency;

    // ---- Shadow
    Field<ShadowKind> shadowStyle;
    Field<QColor> shadowColor;
    Field<int> shadowTransparency, shadowBlur, shadowOffsetX, shadowOffsetY;
    Field<double> shadowAngle, shadowHeight;

    // ---- Text
    Field<QString> text, face;
    Field<int> pointSize, lineSpacing, charSpacing; // spacings in percent
    Field<bool> bold, italic, underline;
    Field<QColor> textColor;
    Field<HAlign> hAlign;
    Field<VAlign> vAlign;
    Field<TextDirection> textDirection;
    Field<double> marginLeft, marginTop, marginRight, marginBottom; // mm
    Field<bool> wordWrap, halfWidthUpright;
    Field<TextFit> fitMode;

    // ---- Shapes
    Field<int> vertices, fold;
    Field<int> cornerWidth, cornerHeight;

    // ---- The box that a group draws around its members
    struct Box
    {
        Field<bool> lineOn;
        Field<QColor> lineColor, fillColor;
        Field<double> lineWidth, margin; // points; mm
        Pen pen;
        Field<int> transparency;
        Field<FillKind> fillKind;
    };
    Box groupBox;

    // ---- The line from a frame to what it tells about. Callouts have only the gap.
    struct LeaderFields
    {
        Field<bool> on, startFixed;
        Field<QColor> color;
        Field<double> width, gap, cornerRadius, angle; // points; mm; mm; degrees
        Pen pen;
        Field<int> kind, position; // its bends; percent along the side of the frame
    };
    LeaderFields leader;

    // ---- Vector drawings: the colours that are drawn as others, 0x00BBGGRR
    Field<QMap<quint32, quint32>> drawingColors;

    // ---- Marks of equipment on a plan: 0.1 mm, line widths 0.01 mm, degrees to the left
    struct MarkFields
    {
        Field<int> number, width, height, lineWidth;
        Field<double> angle;
        Field<QColor> color;

        static MarkFields Of(const CEquipInfo &equipment);
        void ApplyTo(CEquipInfo &equipment) const;
    };
    MarkFields mark;
    // Those of new ones: the size of each mark, and the colours to choose from.
    Field<CMarkInfoTbl> markSizes;
    Field<QList<QColor>> markColors;

    // ---- Dimension lines, mm
    Field<bool> dotsShown, dotsFilled, extensionsShown;
    Field<double> extension, lineDistance, textGap;
};

// The attributes as the property pages and bars show and change them, with what the pages must know beside them.
struct PROPINFO : PropFields
{
    ObjectKind kind = ObjectKind::None;
    bool closedOutline = false;
    bool shadowAllowed = true, transparencyAllowed = true;
    // Attributes that only some kinds of objects have: merged with an object that lacks them they stay as they are.
    enum Part { Text = 1, GroupBox = 2, Measures = 4, Mark = 8, Leader = 16, Fill = 32, Heads = 64 };
    int parts = 0;

    // What differs from the other loses its value.
    void MergeMixed(const PROPINFO &other);
    // What the other says as well loses its value. False when nothing is left.
    bool DropSame(const PROPINFO &other);

    // The box of a group and the leader of a frame, as line and fill of an object.
    PROPINFO GetGroupBox() const;
    void SetGroupBox(const PROPINFO &box);
    PROPINFO GetLeader() const;
    void SetLeader(const PROPINFO &line);

    void SetPosition(const Rect &r);
    void DropPosition() { left = top = width = height = {}; }
    void SetStyle(const ObjectStyle &style);
    void SetTextStyle(const TEXTSTYLEINFO &style);
    void GetTextStyle(TEXTSTYLEINFO &style) const;
    void SetTextStyle(const LetterStyle &style); // of dimensions
    void GetTextStyle(LetterStyle &style) const;
    // The characters of a text may differ among themselves.
    void MergeTextRuns(const CGlyphText &runs);
    CharAttributes GetCharAttributes() const;
};
