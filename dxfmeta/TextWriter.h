#pragma once

#include "dxfmeta/Canvas.h"
#include "dxfmeta/FaceWidths.h"
#include "dxfmeta/TextCodes.h"

namespace dxf {

// Parts of the em size, alike for all faces that drawings are shown in.
constexpr double descent = 0.14, ascent = 0.86, capitals = 0.7;

// Texts are a little higher than they state, as CAD programs show them with faces of this kind.
double emOf(const QString &face, double height);

// Sets paragraphs: breaks their lines and puts differing pieces behind and above one another.
class TextWriter
{
public:
    TextWriter(Canvas &canvas, bool isMonochrome) : m_canvas(canvas), m_isMonochrome(isMonochrome) {}

    void drawBlock(const TextBlock &block, const QTransform &outer, int color);

private:
    double widthOf(const TextPiece &piece, double em);
    double widthOf(const TextLine &line, double em);
    QList<TextLine> wrapped(const TextLine &paragraph, double em, double column);
    void drawLine(const TextLine &line, double em, int color, const QTransform &place);
    void DrawStackedFraction(const TextPiece &piece, double em, int color, const QTransform &place);
    void drawPlain(const QString &text, const TextFormat &format, double em, int color, const QTransform &place);

    Canvas &m_canvas;
    const bool m_isMonochrome;
    FaceWidths m_widths;
};

} // namespace dxf
