#include "editor/drawobj/ShapeText.h"

#include "editor/drawobj/SerializeData.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "platform/Archive.h"

#include <QBuffer>

namespace {
enum Tag {
    TextStyle = 0,
    VerticalAlign = 1,
    HorizontalAlign = 2,
    Margins = 3,
    WordWrap = 4,
    FitMode = 10,
    ShrinkSteps = 13
};
constexpr int TextStyleSize = 152, MarginsSize = 32;
} // namespace

void ShapeText::SetHAlign(HAlign align)
{
    hAlign = align;
    text.SetAllAlignment(ConvertAlignCode(align));
}

TextFrame ShapeText::GetFrame(const Rect &box) const
{
    const auto units = [&](int side) { return qRound(margins[size_t(side)] * 10); };
    Rect room = box.normalized().adjusted(units(0), units(1), -units(2), -units(3));
    if (!wordWrap) {
        const int missing = text.GetTextBounds(TextDirection::Horizontal).width() - room.width();
        if (missing > 0)
            room = room.adjusted(-missing / 2, 0, missing - missing / 2, 0);
    }
    return {room};
}

int ShapeText::GetShift(const TextFrame &frame) const
{
    if (vAlign == VAlign::Top)
        return 0;
    const int free = frame.rect.height() - text.MeasureWithSizeDelta(frame, 0).value_or(Rect()).height();
    return std::max(vAlign == VAlign::Centre ? free / 2 : free, 0);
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
    return text.MeasureWithSizeDelta(frame, 0).value_or(Rect()).translated(0, GetShift(frame));
}

Rect ShapeText::FitTo(const Rect &box)
{
    const Rect r = box.normalized();
    if (fitMode == TextFit::None || IsEmpty() || (fitMode == TextFit::TextShrinks && fittedBox == r))
        return box;
    const int above = qRound(margins[1] * 10), below = qRound(margins[3] * 10);
    const TextFrame frame{r.adjusted(qRound(margins[0] * 10), above, -qRound(margins[2] * 10), -below)};
    const auto heightWith = [&](int sizeDelta) {
        const std::optional<Rect> room = text.MeasureWithSizeDelta(frame, sizeDelta);
        return room ? room->height() : -1;
    };
    if (fitMode == TextFit::BoxFollowsText) {
        const int missing = heightWith(0) - frame.rect.height();
        return missing > 0 ? Rect(r.left, r.top, r.right, r.bottom + missing) : box;
    }

    // As large as it was before, or as much smaller as it must be.
    constexpr int MostSteps = 100;
    int steps = 0;
    while (steps < MostSteps) {
        const int height = heightWith(shrinkSteps - steps);
        if (height < 0) { // it cannot become smaller
            --steps;
            break;
        }
        if (height <= frame.rect.height())
            break;
        ++steps;
    }
    if (steps >= 0 && steps != shrinkSteps) {
        text.ChangeAllSizes(shrinkSteps - steps);
        style.pointSize += shrinkSteps - steps;
        shrinkSteps = steps;
    }
    fittedBox = r;
    return box;
}

void ShapeText::StoreExtraData(CSerializeDataList &list) const
{
    const auto store = [&](int tag, auto &&write) {
        QBuffer buffer;
        buffer.open(QIODevice::WriteOnly);
        CArchive ar(&buffer);
        write(ar);
        (void)ar.Close();
        list.SetSerializeData(tag, buffer.data());
    };
    store(TextStyle, [&](CArchive &ar) { TEXTSTYLEINFO(style).Serialize(ar); });
    list.SetValue<quint16>(VerticalAlign, quint16(vAlign));
    list.SetValue<quint16>(HorizontalAlign, quint16(hAlign));
    store(Margins, [&](CArchive &ar) {
        for (double margin : margins)
            ar << margin;
    });
    list.SetValue<qint32>(WordWrap, wordWrap);
    list.SetValue<quint8>(FitMode, quint8(fitMode));
    list.SetValue<quint8>(ShrinkSteps, quint8(shrinkSteps));
    StoreFixedText(list, FixedText::TextStyleFace, style.font.face);
}

void ShapeText::LoadExtraData(const CSerializeDataList &list)
{
    if (const QByteArray *block = list.FindSerializeData(TextStyle); block && block->size() == TextStyleSize) {
        CArchive ar(*block);
        style.Serialize(ar);
        style.font.face = LoadFixedText(list, FixedText::TextStyleFace, style.font.face);
    }
    vAlign = VAlign(std::min<int>(list.Value<quint16>(VerticalAlign).value_or(quint16(vAlign)), 2));
    hAlign = HAlign(std::min<int>(list.Value<quint16>(HorizontalAlign).value_or(quint16(hAlign)), 2));
    if (const QByteArray *block = list.FindSerializeData(Margins); block && block->size() == MarginsSize) {
        CArchive ar(*block);
        for (double &margin : margins)
            ar >> margin;
    }
    wordWrap = list.Value<qint32>(WordWrap).value_or(wordWrap);
    fitMode = TextFit(std::min<int>(list.Value<quint8>(FitMode).value_or(quint8(fitMode)), 2));
    shrinkSteps = list.Value<quint8>(ShrinkSteps).value_or(quint8(shrinkSteps));
}

void ShapeText::TakeSizeFromText()
{
    const auto &chars = text.Chars();
    for (auto c = chars.rbegin(); c != chars.rend(); ++c)
        if (!c->IsLineBreak()) {
            style.pointSize = c->m_size;
            return;
        }
}
