#pragma once

#include <QColor>
#include <QPainterPath>

#include <vector>

class CArchive;
class QPainter;

// What stands behind or around the letters of an art text.
struct GlyphStyle
{
    enum Effect { None, Shadow, Solid };
    static constexpr int ThickestBorder = 5;

    qint32 effect = None;
    qint32 offsetX = 0, offsetY = 0;   // of the shadow, or of the back of solid letters: 0.1 mm
    qint32 spacing = 0, placement = 0; // carried
    qint32 border = 0;                 // up to the thickest; 0: none
    qint32 hollow = 0;                 // only the outlines of the letters
    quint32 color = 0;

    void Serialize(CArchive &ar);
    bool HasBorder() const { return border > 0 || hollow; } // which takes the place of the text's own line
    bool IsPlain() const { return effect == None && !HasBorder(); }
    double BorderWidth(double pointSize) const; // 0.1 mm
    double Reach(double pointSize) const;       // beyond the letters
    bool operator==(const GlyphStyle &) const = default;
};

// One thing that is painted below the letters.
struct GlyphLayer
{
    QPainterPath path;
    QColor color;
    double lineWidth = 0; // 0: an area
};

std::vector<GlyphLayer> LayersBehind(const QPainterPath &letters, const GlyphStyle &style, double pointSize);
void PaintLayers(QPainter &painter, const std::vector<GlyphLayer> &layers);
