#pragma once

#include "editor/document/ProfileInfo.h"
#include "editor/frames/DrawPart.h"

#include <functional>
#include <span>

class CDrawEdit;

// Everything that tells the captions of a frame apart.
struct CaptionKind
{
    CaptionLine line;
    quint32 bit;     // of the mask that says which ones are shown
    QStringView key; // of what it shows in the record of the product
    QString CDrawPart::PartData::*text;
    quint16 CDrawPart::PartData::*id;
    struct Entry
    {
        const char16_t *name; // null: it stands not there
        int place;
    };
    Entry ofFrames, ofEquipment; // in the lists of dialogs
    struct Settings
    {
        const char16_t *style, *equipmentStyle, *gap;
    } settings; // their names
};
std::span<const CaptionKind> CaptionKinds(); // by CaptionLine
QList<CaptionKind> CaptionsIn(CaptionKind::Entry CaptionKind::*list);
const CaptionKind &KindOf(CaptionLine line);
inline constexpr quint32 relatedPicturesBit = 0x800; // beside those of the captions

// Where captions lie around their picture, clockwise from its lower left corner.
enum class CaptionPlace {
    BelowLeft,
    LeftBottom,
    LeftMiddle,
    LeftTop,
    AboveLeft,
    AboveCentre,
    AboveRight,
    RightTop,
    RightMiddle,
    RightBottom,
    BelowRight,
    BelowCentre
};

struct CaptionSettings
{
    CaptionPlace place = CaptionPlace::BelowLeft;
    double scale = 1;      // of all lengths
    int inset = 7;         // 0.1 mm; captions keep their letters that far from their edges
    double pictureGap = 0; // mm, as all gaps
    EnumArray<CaptionLine, double> gaps{};
};

// Pure. Name and quantity share a line, and so do part number and price; every other caption has one of its own. A text
// that is too long for its room wraps. The size of a caption depends on the width that it gets.
using CaptionSize = std::function<QSize(CaptionLine line, int width)>;
QList<Rect> PlaceCaptions(const Rect &picture, const QList<CaptionLine> &lines, const CaptionSize &size,
                          const CaptionSettings &settings);

// The box that just holds a text no line of which is longer than that.
QSize MeasureCaption(const CDrawEdit &caption, int width);
