/*
 * Lays out, fits, scales and stores the text of a shape. Drawing, measuring and typing all start
 * from GetFrame, which lays the text out at the top, and add GetShift for the vertical alignment,
 * so the three agree on where the characters are. Fitting and scaling change the characters
 * together with the style for what is typed next, and shrinkSteps keeps count of the points taken
 * off.
 */
#include "editor/drawobj/ShapeText.h"

#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "platform/Archive.h"
#include "platform/ColorRef.h"

namespace {
// A stored block of another size is passed over when loading. The margins are four doubles of 8
// bytes.
constexpr int TextStyleSize = 152, MarginsSize = 32;
} // namespace

// The alignment is kept twice, here and in the text; setting only the field would leave the
// present lines as they were.
void ShapeText::SetHAlign(HAlign align)
{
    hAlign = align;
    text.SetAllAlignment(ConvertAlignCode(align));
}

TextBoxFormat ShapeText::GetFormat() const
{
    return {.margins = {margins[0], margins[1], margins[2], margins[3]},
            .hAlign = hAlign,
            .vAlign = VAlign::Top, // by a shift, so that one layout serves measuring and drawing
            .wrap = wordWrap};
}

TextFrame ShapeText::GetFrame(const Rect &box) const
{
    return frameInBox(text, box, GetFormat());
}

int ShapeText::GetShift(const TextFrame &frame) const
{
    // With a frame 200 high and a text of 120, 80 are free: centred text moves down 40, bottom
    // text 80. Text higher than its frame is not shifted, so it starts at the top and runs over
    // below.
    const int free = frame.rect.height() - text.Layout(frame).bounds.height();
    return vAlign == VAlign::Top || free <= 0 ? 0 : vAlign == VAlign::Centre ? free / 2 : free;
}

TextFrame ShapeText::GetShiftedFrame(const Rect &box) const
{
    TextFrame frame = GetFrame(box);
    frame.rect = frame.rect.translated(0, GetShift(frame));
    return frame;
}

void ShapeText::Draw(QPainter &painter, const Rect &box) const
{
    if (IsEmpty())
        return;
    const TextFrame frame = GetFrame(box);
    const int shift = GetShift(frame);
    painter.translate(0, shift);
    text.Draw(painter, frame);
    painter.translate(0, -shift);
}

Rect ShapeText::GetTextRect(const Rect &box) const
{
    if (IsEmpty())
        return {};
    const TextFrame frame = GetFrame(box);
    return text.Layout(frame).bounds.translated(0, GetShift(frame));
}

Rect ShapeText::FitTo(const Rect &box)
{
    const Rect r = box.normalized();
    // A box already fitted is not fitted again. Whoever changes the text and wants it shrunk anew
    // for the same box has to reset fittedBox first.
    if (fitMode == TextFit::None || IsEmpty() || (fitMode == TextFit::TextShrinks && fittedBox == r))
        return box;
    const TextFrame frame = GetFrame(r);
    if (fitMode == TextFit::BoxFollowsText) {
        // Only the lower side moves: a text of 150 in a frame of 120 lowers it by 30. A box with
        // room to spare is not made smaller.
        const int missing = text.Layout(frame).bounds.height() - frame.rect.height();
        return missing > 0 ? Rect(r.left, r.top, r.right, r.bottom + missing) : box;
    }
    // A delta of -3 raises shrinkSteps from 0 to 3; a later +2 in a larger box leaves 1. Nothing
    // is counted unless the sizes really changed.
    if (const int delta = sizeDeltaToFit(text, frame, qRound(shrinkSteps)); delta && text.ChangeAllSizes(delta)) {
        style.pointSize += delta;
        shrinkSteps -= delta;
    }
    fittedBox = r;
    return box;
}

void ShapeText::StoreExtraData(CSerializeDataList &list) const
{
    const auto store = [&](int tag, auto &&write) { list.SetSerializeData(tag, Archived(write)); };
    // Serialize works in both directions and may change its object, so a copy is written.
    store(StoredTag::TextStyle, [&](CArchive &ar) { TEXTSTYLEINFO(style).Serialize(ar); });
    list.SetValue<quint16>(StoredTag::TextVerticalAlign, quint16(vAlign));
    list.SetValue<quint16>(StoredTag::TextHorizontalAlign, quint16(hAlign));
    store(StoredTag::TextMargins, [&](CArchive &ar) {
        for (double margin : margins)
            ar << margin;
    });
    list.SetValue<qint32>(StoredTag::TextWrap, wordWrap);
    list.SetValue<quint8>(StoredTag::TextFitMode, quint8(fitMode));
    list.SetValue<quint8>(StoredTag::TextShrinkSteps, quint8(qRound(shrinkSteps)));
    StoreFixedText(list, FixedText::TextStyleFace, style.font.face);
    StoreExactSizes(list, text);
}

// A missing tag leaves the present value. Numbers beyond the last choice become 2, so a damaged
// board yields no unknown enum value.
void ShapeText::LoadExtraData(const CSerializeDataList &list)
{
    if (const QByteArray *block = list.FindSerializeData(StoredTag::TextStyle);
        block && block->size() == TextStyleSize) {
        CArchive ar(*block);
        style.Serialize(ar);
        // Has to follow Serialize, which overwrites the whole style, face included.
        style.font.face = LoadFixedText(list, FixedText::TextStyleFace, style.font.face);
    }
    vAlign = VAlign(std::min<int>(list.Value<quint16>(StoredTag::TextVerticalAlign).value_or(quint16(vAlign)), 2));
    hAlign = HAlign(std::min<int>(list.Value<quint16>(StoredTag::TextHorizontalAlign).value_or(quint16(hAlign)), 2));
    if (const QByteArray *block = list.FindSerializeData(StoredTag::TextMargins);
        block && block->size() == MarginsSize) {
        CArchive ar(*block);
        for (double &margin : margins) {
            ar >> margin;
            LimitStored(margin, 1e5, 0);
        }
    }
    wordWrap = list.Value<qint32>(StoredTag::TextWrap).value_or(wordWrap);
    fitMode = TextFit(std::min<int>(list.Value<quint8>(StoredTag::TextFitMode).value_or(quint8(fitMode)), 2));
    shrinkSteps = list.Value<quint8>(StoredTag::TextShrinkSteps).value_or(quint8(qRound(shrinkSteps)));
}

void ShapeText::Scale(double factor)
{
    const double points = (style.pointSize + betweenPoints) * factor;
    style.pointSize = std::max(1, qRound(points));
    // The rest keeps repeated scaling exact: 11 points halved are 5.5, kept as 6 and -0.5, and
    // doubling gives 11 again.
    betweenPoints = points - style.pointSize;
    text.ScaleAllSizes(factor);
    shrinkSteps *= factor;
    TakeSizeFromText();
    for (double &margin : margins)
        margin *= factor;
}

void ShapeText::TakeSizeFromText()
{
    const auto &chars = text.Chars();
    // The last character that is no line break decides. A text without one leaves the style as it
    // is.
    for (auto c = chars.rbegin(); c != chars.rend(); ++c)
        if (!c->IsLineBreak()) {
            style.pointSize = std::max(1, qRound(c->m_size));
            return;
        }
}
