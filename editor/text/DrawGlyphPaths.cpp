#include "editor/text/DrawGlyphPaths.h"

#include "imaging/text/CharMetrics.h"

#include <QTransform>

#include <cmath>
#include <numbers>

namespace {

constexpr double OutlineSize = 1000; // pixels: large enough for outlines that will be stretched

// Faces with an "@" are those of vertical writing: their characters lie on their left side, so that the text stands
// when it is turned.
bool isForVerticalWriting(const QString &face)
{
    return face.startsWith(u'@');
}

// How the letters of an arch turn from the first to the last, in radians.
double archAngle(int index, int last)
{
    using std::numbers::pi;
    return last < 7 ? last * pi / 16 - index * pi / 8 : pi / 2 - index * pi / last;
}

} // namespace

std::vector<QPainterPath> BuildCharacterPaths(const QString &text, const ShortTextStyle &style)
{
    const LogFont &font = style.font;
    const bool lying = isForVerticalWriting(font.face);
    CVectFace &face = CVectGlyphPool::Instance().Find(font.face, font.IsBold(), font.italic);
    const double em = heightOfPoints(style.pointSize) * face.EmPerHeight();
    std::vector<QPainterPath> characters;
    double start = 0;
    for (const char32_t code : text.toUcs4()) {
        const CVectGlyphObj glyph = face.Glyph(code, lying ? GlyphForm::Vertical : GlyphForm::Horizontal);
        if (glyph.face) {
            const QRawFont &outlines = glyph.face->Sized(OutlineSize);
            const double scale = em / outlines.pixelSize();
            QTransform place = QTransform::fromScale(scale, scale);
            if (lying && !glyph.onSide)
                place *= QTransform::fromTranslate(glyph.origin.x() * em, glyph.origin.y() * em) *
                         QTransform().rotate(-90);
            else if (lying)
                place *= QTransform::fromTranslate(0, glyph.origin.y() * em);
            place *= QTransform::fromTranslate(start, 0);
            characters.push_back(place.map(outlines.pathForGlyph(glyph.index)));
        }
        start += glyph.advance * em * style.charSpacing / 100;
    }
    std::erase_if(characters, [](const QPainterPath &character) { return character.isEmpty(); });
    return characters;
}

void LayoutCharacterPaths(std::vector<QPainterPath> &characters, int shape)
{
    const int last = int(characters.size()) - 1;
    const bool slantsAll = shape == 8 || shape == 9;
    if (last < 0 || (last == 0 && !slantsAll)) // a single character has no course to follow
        return;
    const double begin = characters.front().boundingRect().left(), end = characters.back().boundingRect().right();
    for (int i = 0; i <= last; ++i) {
        const QRectF box = characters[size_t(i)].boundingRect();
        const double along = last ? double(i) / last : 0, fromMiddle = std::abs(2 * along - 1);
        const double half = box.height() / 2;
        QPointF pivot = box.center();
        double m11 = 1, m12 = 0, m21 = 0, height = 1, down = 0; // of the transform about the pivot
        switch (shape) {
        case 1:
        case 2: {
            const int side = shape == 1 ? 1 : -1; // the letters turn about a point below or above them
            const double angle = side * archAngle(i, last);
            pivot = {(begin + end) / 2, pivot.y() + side * (end - begin) / 2};
            m11 = height = std::cos(angle);
            m21 = std::sin(angle);
            m12 = -m21;
            break;
        }
        case 4:
            height = 2 - along;
            break;
        case 5:
            height = 1 + along;
            break;
        case 6:
            m21 = 0.5 - along;
            break;
        case 7:
            m21 = along - 0.5;
            break;
        case 8:
        case 9:
            m12 = shape == 8 ? -0.5 : 0.5;
            down = m12 * (box.left() - begin);
            break;
        case 10:
        case 12:
        case 14:
            height = 2 - fromMiddle;
            break;
        case 11:
        case 13:
        case 15:
            height = 1 + fromMiddle;
            break;
        default:
            return;
        }
        if (shape >= 12) // level at the top or at the bottom
            down = (shape < 14 ? -half : half) * (2 - height);
        const QTransform bend(m11, m12, m21, height, pivot.x(), pivot.y() + down);
        characters[size_t(i)] = (QTransform::fromTranslate(-pivot.x(), -pivot.y()) * bend).map(characters[size_t(i)]);
    }
}
