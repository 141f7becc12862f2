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
    f(a.shadowStyle, b.shadowStyle), f(a.shadowColor, b.shadowColor);
    f(a.shadowTransparency, b.shadowTransparency), f(a.shadowBlur, b.shadowBlur);
    f(a.shadowOffsetX, b.shadowOffsetX), f(a.shadowOffsetY, b.shadowOffsetY);
    f(a.shadowAngle, b.shadowAngle), f(a.shadowHeight, b.shadowHeight);
    f(a.vertices, b.vertices), f(a.fold, b.fold), f(a.drawingColors, b.drawingColors);
    f(a.markSizes, b.markSizes), f(a.markColors, b.markColors);
    f(a.cornerWidth, b.cornerWidth), f(a.cornerHeight, b.cornerHeight);
}

// The same for attributes that only some objects have.
template <class A, class B, class F>
void forEachPartField(A &a, B &b, F f)
{
    constexpr auto text = PROPINFO::Text, box = PROPINFO::GroupBox, measures = PROPINFO::Measures;
    const auto head = [&f](auto &mine, auto &theirs) { f(PROPINFO::Heads, mine, theirs); };
    forEachHeadField(a.startHead, b.startHead, head), forEachHeadField(a.endHead, b.endHead, head);
    f(PROPINFO::Fill, a.fillKind, b.fillKind);
    f(text, a.text, b.text), f(text, a.face, b.face), f(text, a.pointSize, b.pointSize);
    f(text, a.lineSpacing, b.lineSpacing), f(text, a.charSpacing, b.charSpacing);
    f(text, a.bold, b.bold), f(text, a.italic, b.italic), f(text, a.underline, b.underline);
    f(text, a.textColor, b.textColor), f(text, a.textDirection, b.textDirection);
    f(text, a.hAlign, b.hAlign), f(text, a.vAlign, b.vAlign);
    f(text, a.marginLeft, b.marginLeft), f(text, a.marginTop, b.marginTop);
    f(text, a.marginRight, b.marginRight), f(text, a.marginBottom, b.marginBottom);
    f(text, a.wordWrap, b.wordWrap), f(text, a.halfWidthUpright, b.halfWidthUpright), f(text, a.fitMode, b.fitMode);
    auto &mine = a.groupBox;
    auto &theirs = b.groupBox;
    f(box, mine.lineOn, theirs.lineOn), f(box, mine.lineColor, theirs.lineColor);
    f(box, mine.lineWidth, theirs.lineWidth), f(box, mine.penStyle, theirs.penStyle);
    f(box, mine.fillKind, theirs.fillKind), f(box, mine.fillColor, theirs.fillColor);
    f(box, mine.transparency, theirs.transparency), f(box, mine.margin, theirs.margin);
    constexpr auto mark = PROPINFO::Mark;
    f(mark, a.mark.number, b.mark.number), f(mark, a.mark.angle, b.mark.angle), f(mark, a.mark.color, b.mark.color);
    f(mark, a.mark.width, b.mark.width), f(mark, a.mark.height, b.mark.height);
    f(mark, a.mark.lineWidth, b.mark.lineWidth);
    constexpr auto leader = PROPINFO::Leader;
    auto &line = a.leader;
    auto &other = b.leader;
    f(leader, line.on, other.on), f(leader, line.startFixed, other.startFixed), f(leader, line.color, other.color);
    f(leader, line.width, other.width), f(leader, line.gap, other.gap), f(leader, line.penStyle, other.penStyle);
    f(leader, line.cornerRadius, other.cornerRadius), f(leader, line.angle, other.angle);
    f(leader, line.kind, other.kind), f(leader, line.position, other.position);
    f(measures, a.dotsShown, b.dotsShown), f(measures, a.dotsFilled, b.dotsFilled);
    f(measures, a.extensionsShown, b.extensionsShown), f(measures, a.extension, b.extension);
    f(measures, a.lineDistance, b.lineDistance), f(measures, a.textGap, b.textGap);
}

} // namespace

void PROPINFO::MergeMixed(const PROPINFO &other)
{
    const auto merge = [](auto &mine, const auto &theirs) {
        if (mine != theirs)
            mine.reset();
    };
    const auto mergePart = [&](Part part, auto &mine, const auto &theirs) {
        if (!(parts & part))
            mine = theirs;
        else if (other.parts & part)
            merge(mine, theirs);
    };
    const Field<int> opacity = transparency == other.transparency ? transparency : std::nullopt; // lines have it too
    forEachField(*this, other, merge);
    forEachFillField(*this, other, [&](FillKind, auto &mine, const auto &theirs) { mergePart(Fill, mine, theirs); });
    forEachPartField(*this, other, mergePart);
    transparency = opacity;
    parts |= other.parts;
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
    forEachPartField(*this, other, [&](Part, auto &mine, const auto &theirs) { take(mine, theirs); });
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
    forEachPartField(*this, other, [&](Part, auto &mine, const auto &theirs) { drop(mine, theirs); });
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
    parts |= Text;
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

void PROPINFO::SetTextStyle(const ShortTextStyle &style)
{
    TEXTSTYLEINFO full;
    full.font = style.font;
    full.pointSize = style.pointSize;
    full.charSpacing = style.charSpacing;
    full.color = style.color;
    SetTextStyle(full);
    lineSpacing.reset();
}

void PROPINFO::GetTextStyle(ShortTextStyle &style) const
{
    TEXTSTYLEINFO full;
    full.font = style.font;
    full.pointSize = style.pointSize;
    full.charSpacing = style.charSpacing;
    full.color = style.color;
    GetTextStyle(full);
    style.font = full.font;
    style.pointSize = full.pointSize;
    style.charSpacing = full.charSpacing;
    style.color = full.color;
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

PROPINFO PROPINFO::GetGroupBox() const
{
    PROPINFO box;
    box.lineOn = groupBox.lineOn;
    box.lineColor = groupBox.lineColor;
    box.lineWidth = groupBox.lineWidth;
    box.penStyle = groupBox.penStyle;
    box.fillKind = groupBox.fillKind;
    box.fillColor = groupBox.fillColor;
    box.transparency = groupBox.transparency;
    return box;
}

void PROPINFO::SetGroupBox(const PROPINFO &box)
{
    parts |= GroupBox;
    groupBox = {box.lineOn,      box.lineColor, box.fillColor,    box.lineWidth,
                groupBox.margin, box.penStyle,  box.transparency, box.fillKind};
}

PROPINFO PROPINFO::GetLeader() const
{
    PROPINFO line;
    line.lineOn = leader.on;
    line.lineColor = leader.color;
    line.lineWidth = leader.width;
    line.penStyle = leader.penStyle;
    return line;
}

void PROPINFO::SetLeader(const PROPINFO &line)
{
    leader.on = line.lineOn;
    leader.color = line.lineColor;
    leader.width = line.lineWidth;
    leader.penStyle = line.penStyle;
}
