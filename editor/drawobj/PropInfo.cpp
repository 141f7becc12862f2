#include "editor/drawobj/PropInfo.h"

namespace {

// Calls f with each field of one snapshot and the same field of the other.
template <class A, class B, class F>
void forEachHeadField(A &a, B &b, F f)
{
    f(a.kind, b.kind), f(a.width, b.width), f(a.length, b.length), f(a.centre, b.centre);
    f(a.lineColor, b.lineColor), f(a.fillColor, b.fillColor);
}

template <class A, class B, class F>
void forEachFillField(A &a, B &b, F f)
{
    f(FillKind::Solid, a.fillColor, b.fillColor), f(FillKind::Solid, a.transparency, b.transparency);
    f(FillKind::Gradation, a.gradation, b.gradation);
    f(FillKind::Texture, a.textureFile, b.textureFile), f(FillKind::Pattern, a.patternFile, b.patternFile);
    f(FillKind::Pattern, a.patternColor1, b.patternColor1), f(FillKind::Pattern, a.patternColor2, b.patternColor2);
}

template <class A, class B, class F>
void forEachField(A &a, B &b, F f)
{
    f(a.left, b.left), f(a.top, b.top), f(a.width, b.width), f(a.height, b.height);
    f(a.angle, b.angle), f(a.slantX, b.slantX), f(a.slantY, b.slantY), f(a.locked, b.locked);
    f(a.lineOn, b.lineOn), f(a.lineColor, b.lineColor), f(a.lineWidth, b.lineWidth), f(a.penStyle, b.penStyle);
    forEachHeadField(a.startHead, b.startHead, f), forEachHeadField(a.endHead, b.endHead, f);
    f(a.fillKind, b.fillKind);
    f(a.shadowStyle, b.shadowStyle), f(a.shadowColor, b.shadowColor);
    f(a.shadowTransparency, b.shadowTransparency), f(a.shadowBlur, b.shadowBlur);
    f(a.shadowOffsetX, b.shadowOffsetX), f(a.shadowOffsetY, b.shadowOffsetY);
    f(a.shadowAngle, b.shadowAngle), f(a.shadowHeight, b.shadowHeight);
    f(a.text, b.text), f(a.face, b.face), f(a.pointSize, b.pointSize);
    f(a.lineSpacing, b.lineSpacing), f(a.charSpacing, b.charSpacing);
    f(a.bold, b.bold), f(a.italic, b.italic), f(a.underline, b.underline), f(a.textColor, b.textColor);
    f(a.hAlign, b.hAlign), f(a.vAlign, b.vAlign), f(a.textDirection, b.textDirection);
    f(a.marginLeft, b.marginLeft), f(a.marginTop, b.marginTop);
    f(a.marginRight, b.marginRight), f(a.marginBottom, b.marginBottom);
    f(a.wordWrap, b.wordWrap), f(a.halfWidthUpright, b.halfWidthUpright), f(a.fitMode, b.fitMode);
    f(a.vertices, b.vertices), f(a.fold, b.fold);
    f(a.cornerWidth, b.cornerWidth), f(a.cornerHeight, b.cornerHeight);
}

} // namespace

void PROPINFO::MergeMixed(const PROPINFO &other)
{
    const auto merge = [](auto &mine, const auto &theirs) {
        if (mine != theirs)
            mine.reset();
    };
    forEachField(*this, other, merge);
    forEachFillField(*this, other, [&](FillKind, auto &mine, const auto &theirs) { merge(mine, theirs); });
    closedOutline = closedOutline && other.closedOutline;
    shadowAllowed = shadowAllowed || other.shadowAllowed;
}

void PROPINFO::ApplyUnmixed(const PROPINFO &other)
{
    const auto take = [](auto &mine, const auto &theirs) {
        if (theirs)
            mine = theirs;
    };
    forEachField(*this, other, take);
    forEachFillField(*this, other, [&](FillKind kind, auto &mine, const auto &theirs) {
        if (!other.fillKind || *other.fillKind == kind)
            take(mine, theirs);
    });
}

bool PROPINFO::DropSame(const PROPINFO &other)
{
    bool left = false;
    const auto drop = [&left](auto &mine, const auto &theirs) {
        if (mine == theirs)
            mine.reset();
        left = left || mine.has_value();
    };
    forEachField(*this, other, drop);
    forEachFillField(*this, other, [&](FillKind, auto &mine, const auto &theirs) { drop(mine, theirs); });
    return left;
}

void PROPINFO::SetPosition(const Rect &r)
{
    left = r.left;
    top = r.top;
    width = r.width();
    height = r.height();
}

Rect PROPINFO::GetPosition(const Rect &present) const
{
    return Rect({left.value_or(present.left), top.value_or(present.top)},
                {width.value_or(present.width()), height.value_or(present.height())});
}

void PROPINFO::SetStyle(const ObjectStyle &style)
{
    lineOn = style.lineOn;
    lineColor = fromColorRef(style.pen.color);
    lineWidth = style.lineWidth;
    penStyle = int(style.pen.style);
    const auto head = [](const LineEnd &end) {
        Head head{end.kind, end.width, end.length, end.centre, {}, {}};
        if (end.lineColorChanged)
            head.lineColor = fromColorRef(end.lineColor);
        if (end.fillColorChanged)
            head.fillColor = fromColorRef(end.fillColor);
        return head;
    };
    startHead = head(style.startEnd);
    endHead = head(style.endEnd);

    fillKind = style.fillOn ? style.fillKind : FillKind::None;
    fillColor = fromColorRef(style.brush.color);
    gradation = style.gradation;
    textureFile = style.texture.file;
    patternFile = style.pattern.file;
    patternColor1 = fromColorRef(style.pattern.color1);
    patternColor2 = fromColorRef(style.pattern.color2);
    transparency = style.transparency;

    const CShadowData &shadow = style.shadow;
    shadowStyle = shadow.style;
    shadowColor = fromColorRef(shadow.color);
    shadowTransparency = shadow.transparency;
    shadowBlur = shadow.blur;
    shadowOffsetX = shadow.offsetX;
    shadowOffsetY = shadow.offsetY;
    shadowAngle = shadow.angle;
    shadowHeight = shadow.height;
}

void PROPINFO::SetTextStyle(const TEXTSTYLEINFO &style)
{
    face = style.font.face;
    bold = style.font.IsBold();
    italic = style.font.italic;
    underline = style.font.underline;
    pointSize = style.pointSize;
    lineSpacing = style.lineSpacing;
    charSpacing = style.charSpacing;
    textColor = fromColorRef(style.color);
}

void PROPINFO::GetTextStyle(TEXTSTYLEINFO &style) const
{
    const auto take = [](const auto &field, auto &&set) {
        if (field)
            set(*field);
    };
    take(face, [&](const QString &v) { style.font.face = v; });
    take(bold, [&](bool v) { style.font.SetBold(v); });
    take(italic, [&](bool v) { style.font.italic = v; });
    take(underline, [&](bool v) { style.font.underline = v; });
    take(pointSize, [&](int v) { style.pointSize = v, style.font.SetPointSize(v); });
    take(lineSpacing, [&](int v) { style.lineSpacing = v; });
    take(charSpacing, [&](int v) { style.charSpacing = v; });
    take(textColor, [&](const QColor &v) { style.color = toColorRef(v); });
}

void PROPINFO::MergeTextRuns(const CGlyphText &runs)
{
    if (runs.IsEmpty())
        return;
    const CGlyphText::StyleFlags flags = runs.GetStyleFlags();
    face = runs.GetCommonFaceName();
    pointSize = runs.GetCommonSize();
    textColor = runs.GetCommonColor();
    bold = flags.bold;
    italic = flags.italic;
    underline = flags.underline;
}

CharAttributes PROPINFO::GetCharAttributes() const
{
    CharAttributes values{
        .face = face, .size = pointSize, .bold = bold, .italic = italic, .underline = underline, .color = textColor};
    if (charSpacing)
        values.spacing = *charSpacing / 100.0;
    if (lineSpacing)
        values.lineSpacing = *lineSpacing / 100.0;
    return values;
}
