/*
 * Gives a new object the user's default style, text and dimension settings. Each InitDefaults
 * picks the defaults for its class, through takeStyle for lines and shapes and dimensionText for
 * measures. The kind, the shape values and the document have to be set before the call, because
 * they decide which defaults fit and how large dimension texts become.
 */
#include "editor/document/DrawDoc.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"
#include "editor/drawobj/MeasureLine.h"
#include "editor/drawobj/MeasurePoly.h"

// New objects take the user's default attributes.

static void takeStyle(CDrawObj &object, const CProfileInfo &defaults, bool isLine)
{
    object.SetStyle(defaults.objects[isLine ? DefaultsOf::Line : DefaultsOf::Shape]);
    // An open outline is drawn with its line and without a fill, whatever the default style says.
    if (isLine) {
        object.SetLineOn(true);
        object.SetFillOn(false);
    }
}

// Builds the shape in a square of 1000 and tests the point (125, 125). A circle fails: that point
// lies about 530 from the middle, and the radius is 500. A kind without an outline counts as
// covering.
static bool coversUpperLeft(const CDrawRect &shape)
{
    constexpr int side = 1000;
    const CShapeAdjust square(shape.GetKind(), {0, 0, side, side}, shape.GetShapeValues(), {});
    const CPathDiagram outline = square.BuildOutline();
    return outline.Count() == 0 || outline.ToPainterPath().contains(QPointF(side, side) / 8);
}

void CDrawObj::InitDefaults(const CProfileInfo &defaults)
{
    takeStyle(*this, defaults, IsOpenOutline());
}

void CDrawRect::InitDefaults(const CProfileInfo &defaults)
{
    CDrawObj::InitDefaults(defaults);
    const TextStyleSet &text = defaults.texts[TextDefaultsOf::Shape];
    m_text.style = text.style;
    m_text.vAlign = VAlign(text.vAlign);
    m_text.SetHAlign(HAlign(text.hAlign));
    // Only text that is both at the top and at the left is moved; other default alignments stay
    // for each shape.
    if (m_text.vAlign == VAlign::Top && m_text.hAlign == HAlign::Left && !coversUpperLeft(*this)) {
        m_text.vAlign = VAlign::Centre; // else it would begin outside
        m_text.SetHAlign(HAlign::Centre);
    }
    m_text.margins = text.margins;
    m_text.wordWrap = text.wrap;
    m_text.fitMode = TextFit(text.fitMode);
}

// Before it has points, only its kind tells that it will be closed.
void CDrawPoly::InitDefaults(const CProfileInfo &defaults)
{
    // Decides by the kind and so does not use the base method, which asks IsOpenOutline.
    takeStyle(*this, defaults, GetKind() != ObjectKind::FreeOutline);
}

// On large paper, which is seen from farther away, dimensions are larger, unless the user chose their size.
static ShortTextStyle dimensionText(const CProfileInfo &defaults, const CDrawDoc *page)
{
    static const qint32 shipped = CProfileInfo().measureText.pointSize;
    constexpr double a4 = 210.0 * 297.0;
    ShortTextStyle text = defaults.measureText;
    const QSize paper = page ? page->GetBackInfo().paper : QSize();
    // The size grows with the square root of the area: paper of 297 by 420 has twice the area of
    // A4, so 10 points would become 14. 72 is the limit. Without a page the empty QSize multiplies
    // to 1, and the size stays.
    if (text.pointSize == shipped && double(paper.width()) * paper.height() > a4)
        text.pointSize = std::min(qRound(shipped * std::sqrt(double(paper.width()) * paper.height() / a4)), 72);
    // The font holds the size too and has to agree with it.
    text.font.SetPointSize(text.pointSize);
    return text;
}

void CMeasurePoly::InitDefaults(const CProfileInfo &defaults)
{
    // Takes the measure style whole instead of the base defaults that CMeasureLine starts from.
    m_style = defaults.measureStyle;
    constexpr quint32 flatCaps = 0xF00;
    if (defaults.measureEndKind == 0)
        m_style.pen.style &= ~flatCaps;
    CMeasureInfo &measures = GetMeasureInfo();
    measures.textStyle = dimensionText(defaults, GetDocument());
    measures.showDimensions = defaults.measureShown;
    measures.textOffset = float(defaults.measureDistance);
}

void CMeasureLine::InitDefaults(const CProfileInfo &defaults)
{
    CDrawObj::InitDefaults(defaults);
    const ShortTextStyle text = dimensionText(defaults, GetDocument());
    GetMeasureInfo().textStyle = text;
    constexpr double fitting = 10; // points, between two lines in their usual distance
    // Text of up to 10 points leaves the extension as it is; 15 points make it half as long again.
    m_measures.extension = Measures().extension * std::max(1.0, text.pointSize / fitting);
}
