/*
 * Turns styles, text and marks into property fields and back, and combines the fields of several
 * objects. An empty field means that there is no single value, and the functions that write fields
 * back leave the target alone there. allFields is the one table of fields; forEachField walks two
 * infos through it in step, and MergeMixed and DropSame are built on that. Colours are converted
 * on the way in and out, as the styles keep them in another form.
 */
#include "editor/drawobj/PropInfo.h"

#include "editor/frames/EquipInfo.h"

namespace {

// Fields that go together, in one snapshot.
template <class... Fields>
struct FieldGroup
{
    int part;                      // PROPINFO::Part, 0 for what every object has
    std::optional<FillKind> shown; // by which kind of fill alone
    std::tuple<Fields &...> fields;
};
template <class... Fields>
FieldGroup<Fields...> group(int part, Fields &...fields)
{
    return {part, {}, {fields...}};
}
template <class... Fields>
FieldGroup<Fields...> fill(FillKind kind, Fields &...fields)
{
    return {PROPINFO::Fill, kind, {fields...}};
}

// Every field once. What is missing here would neither be merged nor compared nor applied, so the compiler counts.
template <class Info>
auto allFields(Info &i)
{
    // The compiler wants exactly as many names here as a head has fields, so adding one there
    // stops the build at this line until it is listed.
    auto &[startKind, startWidth, startLength, startCentre, startLine, startFill] = i.startHead;
    auto &[endKind, endWidth, endLength, endCentre, endLine, endFill] = i.endHead;
    auto &box = i.groupBox;
    auto &leader = i.leader;
    auto &mark = i.mark;
    return std::tuple(
        group(0, i.left, i.top, i.width, i.height, i.angle, i.slantX, i.slantY, i.locked),
        group(0, i.lineOn, i.lineColor, i.lineWidth, i.pen.dash, i.pen.flatEnds),
        group(PROPINFO::Heads, startKind, startWidth, startLength, startCentre, startLine, startFill),
        group(PROPINFO::Heads, endKind, endWidth, endLength, endCentre, endLine, endFill),
        group(PROPINFO::Fill, i.fillKind), fill(FillKind::Solid, i.fillColor, i.transparency),
        fill(FillKind::Gradation, i.gradation), fill(FillKind::Texture, i.texture),
        fill(FillKind::Pattern, i.patternFile, i.patternColor1, i.patternColor2),
        group(0, i.shadowStyle, i.shadowColor, i.shadowTransparency, i.shadowBlur, i.shadowOffsetX, i.shadowOffsetY,
              i.shadowAngle, i.shadowHeight),
        group(PROPINFO::Text, i.text, i.face, i.pointSize, i.lineSpacing, i.charSpacing, i.bold, i.italic, i.underline,
              i.textColor, i.hAlign, i.vAlign, i.textDirection, i.marginLeft, i.marginTop, i.marginRight,
              i.marginBottom, i.wordWrap, i.halfWidthUpright, i.fitMode),
        group(0, i.vertices, i.fold, i.cornerWidth, i.cornerHeight),
        group(PROPINFO::GroupBox, box.lineOn, box.lineColor, box.fillColor, box.lineWidth, box.margin, box.pen.dash,
              box.pen.flatEnds, box.transparency, box.fillKind),
        group(PROPINFO::Leader, leader.on, leader.startFixed, leader.color, leader.width, leader.gap,
              leader.cornerRadius, leader.angle, leader.pen.dash, leader.pen.flatEnds, leader.kind, leader.position),
        group(0, i.drawingColors, i.markSizes, i.markColors),
        group(PROPINFO::Mark, mark.number, mark.width, mark.height, mark.lineWidth, mark.angle, mark.color),
        group(PROPINFO::Measures, i.dotsShown, i.dotsFilled, i.extensionsShown, i.extension, i.lineDistance,
              i.textGap));
}

// Stands in for a value of any optional field when the fields are counted. The conversion is only
// declared, because it is never run.
struct AnyField
{
    template <class T>
    operator std::optional<T>() const;
};
// Tells whether PropFields can be set from that many values. AnyField becomes an optional but not
// a nested struct such as a head, so the values spread over the single fields inside, which are
// thus counted one by one.
template <size_t... I>
constexpr bool canHold(std::index_sequence<I...>)
{
    return requires
    {
        PropFields{(void(I), AnyField())...};
    };
}
// Takes a pointer because only the type matters; a null pointer will do, and no info has to be
// made.
template <class... Groups>
constexpr size_t countOf(const std::tuple<Groups...> *)
{
    return (std::tuple_size_v<decltype(Groups::fields)> + ...);
}
constexpr size_t inTable = countOf(static_cast<decltype(allFields(std::declval<PROPINFO &>())) *>(nullptr));
// An aggregate accepts fewer values than it has fields but not more. So if inTable values fit and
// one more does not, the numbers agree; a new field left out of the table would let the extra
// value fit and stop the build.
static_assert(canHold(std::make_index_sequence<inTable>()) && !canHold(std::make_index_sequence<inTable + 1>()),
              "a field of PropFields is missing in allFields, or stands there twice");

// Calls f(group, field, other's field) for every field.
template <class A, class B, class F>
void forEachField(A &a, B &b, F f)
{
    // The groups are const, but they hold references, so f can still write to the fields of an
    // info that is not const itself.
    const auto forGroup = [&f](const auto &mine, const auto &theirs) {
        [&]<size_t... I>(std::index_sequence<I...>)
        {
            (f(mine, std::get<I>(mine.fields), std::get<I>(theirs.fields)), ...);
        }
        (std::make_index_sequence<std::tuple_size_v<decltype(mine.fields)>>());
    };
    // Both tables come from the same function, so the same index means the same field on either
    // side.
    const auto mine = allFields(a);
    const auto theirs = allFields(b);
    [&]<size_t... I>(std::index_sequence<I...>)
    {
        (forGroup(std::get<I>(mine), std::get<I>(theirs)), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(mine)>>());
}

} // namespace

void PropFields::Pen::ApplyTo(LogPen &pen) const
{
    if (dash)
        pen.SetDash(*dash);
    if (flatEnds)
        pen.SetFlatEnds(*flatEnds);
}

PropFields::MarkFields PropFields::MarkFields::Of(const CEquipInfo &equipment)
{
    // A negative number is given as 0.
    return {.number = std::max(equipment.markNumber, 0),
            .width = equipment.markWidth,
            .height = equipment.markHeight,
            .lineWidth = equipment.markLineWidth,
            .angle = equipment.markAngle,
            .color = fromColorRef(equipment.markColour)};
}

void PropFields::MarkFields::ApplyTo(CEquipInfo &equipment) const
{
    equipment.markNumber = number.value_or(equipment.markNumber);
    equipment.markWidth = width.value_or(equipment.markWidth);
    equipment.markHeight = height.value_or(equipment.markHeight);
    equipment.markLineWidth = lineWidth.value_or(equipment.markLineWidth);
    equipment.markAngle = angle.value_or(equipment.markAngle);
    if (color)
        equipment.markColour = toColorRef(*color);
}

// Leaves a value where both agree and empties the field where they differ. A field once emptied
// stays empty in later merges, as long as the part it belongs to is already in this info.
void PROPINFO::MergeMixed(const PROPINFO &other)
{
    // Worked out before the loop, which treats transparency as part of the fill. A line of 50
    // without a fill, merged with a filled shape of 20, would get 20 there; the two differ, so the
    // result has to be empty.
    const Field<int> opacity = transparency == other.transparency ? transparency : std::nullopt; // lines have it too
    forEachField(*this, other, [&](const auto &group, auto &mine, const auto &theirs) {
        // This info does not have the part yet, so there is nothing to compare and the other's
        // values are taken over.
        if (group.part && !(parts & group.part))
            mine = theirs;
        else if ((!group.part || other.parts & group.part) && mine != theirs)
            mine.reset();
    });
    transparency = opacity;
    // Only after the loop, which needs the old parts. Set earlier, text joining an info without
    // any would be compared with empty fields, and a size of 12 would be lost as mixed.
    parts |= other.parts;
    // One open outline is enough to make this false, while one object that may have a shadow is
    // enough for the next.
    closedOutline = closedOutline && other.closedOutline;
    shadowAllowed = shadowAllowed || other.shadowAllowed;
}

// Keeps just what differs from the other and tells whether any value is left. A field that is
// empty here and set there differs too, but does not count, as it holds nothing to apply.
bool PROPINFO::DropSame(const PROPINFO &other)
{
    bool left = false;
    forEachField(*this, other, [&](const auto &, auto &mine, const auto &theirs) {
        if (mine == theirs)
            mine.reset();
        left = left || mine.has_value();
    });
    return left;
}

void PROPINFO::SetPosition(const Rect &r)
{
    left = r.left;
    top = r.top;
    width = r.width();
    height = r.height();
}

// Does not touch parts. Without the bits for heads and fill, MergeMixed would take those fields
// from the other info instead of comparing them.
void PROPINFO::SetStyle(const ObjectStyle &style)
{
    lineOn = style.lineOn;
    lineColor = fromColorRef(style.pen.color);
    lineWidth = style.lineWidth;
    pen = Pen::Of(style.pen);
    const auto head = [](const LineEnd &end) {
        Head head{end.kind, end.width, end.length, end.centre, {}, {}};
        // Without a colour of its own the end leaves this field empty, so the stored colour is not
        // mistaken for a chosen one.
        if (end.lineColorChanged)
            head.lineColor = fromColorRef(end.lineColor);
        if (end.fillColorChanged)
            head.fillColor = fromColorRef(end.fillColor);
        return head;
    };
    startHead = head(style.startEnd);
    endHead = head(style.endEnd);

    // Fill off is a kind of its own here. The colours, gradation, texture and pattern are still
    // passed on below.
    fillKind = style.fillOn ? style.fillKind : FillKind::None;
    fillColor = fromColorRef(style.brush.color);
    gradation = style.gradation;
    texture = style.texture;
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

void PROPINFO::SetTextStyle(const LetterStyle &style)
{
    parts |= Text;
    face = style.font.face;
    bold = style.font.IsBold();
    italic = style.font.italic;
    underline = style.font.underline;
    pointSize = style.pointSize;
    charSpacing = style.charSpacing;
    textColor = fromColorRef(style.color);
    // A LetterStyle has no line spacing, so an older value must not remain.
    lineSpacing.reset();
}

void PROPINFO::SetTextStyle(const TEXTSTYLEINFO &style)
{
    // The cast picks the overload for letters; without it this would call itself for ever. It has
    // to come first, as it clears the line spacing set next.
    SetTextStyle(static_cast<const LetterStyle &>(style));
    lineSpacing = style.lineSpacing;
}

void PROPINFO::GetTextStyle(LetterStyle &style) const
{
    const auto take = [](const auto &field, auto &&set) {
        if (field)
            set(*field);
    };
    take(face, [&](const QString &v) { style.font.face = v; });
    take(bold, [&](bool v) { style.font.SetBold(v); });
    take(italic, [&](bool v) { style.font.italic = v; });
    take(underline, [&](bool v) { style.font.underline = v; });
    // The size is kept twice, in the style and in its font, and both have to agree.
    take(pointSize, [&](int v) { style.pointSize = v, style.font.SetPointSize(v); });
    take(charSpacing, [&](int v) { style.charSpacing = v; });
    take(textColor, [&](const QColor &v) { style.color = toColorRef(v); });
}

void PROPINFO::GetTextStyle(TEXTSTYLEINFO &style) const
{
    // The cast leads to the overload for letters here too, not back into this one.
    GetTextStyle(static_cast<LetterStyle &>(style));
    style.lineSpacing = lineSpacing.value_or(style.lineSpacing);
}

// Replaces the text fields by what the runs have in common. Without runs the fields stay as they
// were, and the spacings are left alone in either case.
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
    // From hundredths to a factor: 150 becomes 1.5. The division must not be one of whole numbers,
    // which would give 1.
    if (charSpacing)
        values.spacing = *charSpacing / 100.0;
    if (lineSpacing)
        values.lineSpacing = *lineSpacing / 100.0;
    return values;
}

// Presents the box of a group as ordinary line and fill fields. The margin has no counterpart
// among them and is left out.
PROPINFO PROPINFO::GetGroupBox() const
{
    PROPINFO box;
    box.lineOn = groupBox.lineOn;
    box.lineColor = groupBox.lineColor;
    box.lineWidth = groupBox.lineWidth;
    box.pen = groupBox.pen;
    box.fillKind = groupBox.fillKind;
    box.fillColor = groupBox.fillColor;
    box.transparency = groupBox.transparency;
    return box;
}

void PROPINFO::SetGroupBox(const PROPINFO &box)
{
    parts |= GroupBox;
    // The values go by position, so their order has to be that of the fields in the struct. The
    // margin is read before the assignment and so survives it.
    groupBox = {box.lineOn,      box.lineColor, box.fillColor,    box.lineWidth,
                groupBox.margin, box.pen,       box.transparency, box.fillKind};
}

// Only these four have a counterpart among the line fields; gap, corner radius, angle, kind and
// position stay behind, and SetLeader leaves them unchanged.
PROPINFO PROPINFO::GetLeader() const
{
    PROPINFO line;
    line.lineOn = leader.on;
    line.lineColor = leader.color;
    line.lineWidth = leader.width;
    line.pen = leader.pen;
    return line;
}

void PROPINFO::SetLeader(const PROPINFO &line)
{
    leader.on = line.lineOn;
    leader.color = line.lineColor;
    leader.width = line.lineWidth;
    leader.pen = line.pen;
}
