/*
 * Reads and writes the record of a text box with one Serialize for both directions. The call order
 * is the file format, and fields that came later are read when the archive's version has reached
 * them. The date format has no stored length, so loading tries lengths until the fields and the
 * text behind it make sense. After a good load FinishLoading brings the values into range and
 * builds what older records lack. Values without a place in the record go through StoreExtraData
 * and LoadExtraData, which have to agree on tag and type.
 */
#include "editor/drawobj/BoardContext.h"
#include "editor/drawobj/ExactPlaces.h"
#include "editor/drawobj/OldUnits.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "editor/text/DrawEdit.h"

#include <QtEndian>

namespace {

const ArchiveClass<CDrawEdit> registration("CDrawEdit");

// The size that is written, and that loading falls back on when no other can be shown to fit.
constexpr int TimeSettingSize = 4;

// Whether the fields that follow the date format in a text box can stand here.
bool looksLikeBoxFields(QByteArrayView bytes)
{
    // Same order and widths as in Serialize: 4 + 2 + 2 + 4 + 4 * 8 = 44 bytes.
    CArchive ar(bytes.toByteArray());
    const auto wrap = ar.Get<quint32>();
    const auto vAlign = ar.Get<quint16>(), hAlign = ar.Get<quint16>();
    const auto direction = ar.Get<quint32>();
    bool sound = wrap <= 1 && vAlign <= 2 && hAlign <= 2 && direction <= 2;
    for (int side = 0; side < 4; ++side) {
        const auto margin = ar.Get<double>();
        // Bytes read at a wrong offset seldom give a double that is zero or between 0.01 and 1000.
        // NaN fails both comparisons and is refused too.
        sound = sound && (margin == 0 || (margin >= 0.01 && margin <= 1000));
    }
    return sound && ar.ok();
}

// Without the line breaks and spaces, which the two forms of a text may hold otherwise.
QString lettersOf(QString text)
{
    return text.removeIf([](QChar c) { return c.isSpace() || c.unicode() < 0x20; });
}

// Follows the tags of MFC archives: the high bit marks a class, 0x7FFF announces a wider tag. A
// null object (0) or a reference to an earlier object does not count, nor do fewer than two bytes.
bool beginsAnObject(QByteArrayView bytes)
{
    const auto tag = bytes.size() < 2 ? quint16(0) : qFromLittleEndian<quint16>(bytes.data());
    return tag >= 0x8000 || tag == 0x7FFF;
}

} // namespace

// Files do not say how long a date format is, and programs differ. The first text box with a text shows it: its text
// stands a second time behind the date format.
int CDrawEdit::FindTimeSettingSize(CArchive &ar, const QString &text) const
{
    BoardContext *board = BoardContext::Of(ar);
    if (board && board->timeSettingSize)
        return *board->timeSettingSize;
    // Below 800 the box fields are not in the record, so there is nothing to test a size against.
    if (ar.Version() < 800)
        return TimeSettingSize;
    constexpr int BoxFields = 44, Longest = 64;
    // Looks ahead without consuming, because the date format itself is still to be read from here.
    const QByteArrayView rest = ar.Peek(ar.BytesLeft());
    // Behind the record of a plain text box stands the next object.
    const bool othersFollow = board && board->objectsLeft > 0 && qstrcmp(ClassName(), "CDrawEdit") == 0;
    // A size fits when the 44 bytes behind it can be box fields and the text after them has the
    // same letters as the one already read.
    const auto fits = [&](int size) {
        if (rest.size() < size + BoxFields || !looksLikeBoxFields(rest.sliced(size, BoxFields)))
            return false;
        const QByteArrayView behind = rest.sliced(size + BoxFields);
        // Wraps the bytes instead of copying the rest of the file for each trial; up to 61 sizes
        // are tried.
        CArchive second(QByteArray::fromRawData(behind.data(), behind.size()));
        CVectText again;
        again.Serialize(second);
        return second.ok() && lettersOf(again.GetString()) == lettersOf(text) &&
               (!othersFollow || beginsAnObject(second.Peek(2)));
    };
    // The first match wins, so the usual four bytes come first, then 0, 2 and 6, then the sizes
    // from 8 to 64.
    QList<int> sizes{TimeSettingSize, 0, 2, 6};
    for (int size = 8; size <= Longest; ++size)
        sizes << size;
    const auto found = std::ranges::find_if(std::as_const(sizes), fits);
    // The fallback is not remembered, so the next text box of the board tries again.
    if (found == sizes.cend())
        return TimeSettingSize;
    if (board && (othersFollow || !text.isEmpty())) // else anything may look like it
        board->timeSettingSize = *found;
    return *found;
}

void CDrawEdit::Serialize(CArchive &ar)
{
    const bool loading = ar.IsLoading();
    // True throughout when storing, so the newest form is written; the version matters for loading
    // alone.
    const auto since = [&](int first) { return !loading || ar.Version() >= first; };
    if (loading)
        m_resized = false; // unless the file says otherwise
    CDrawLayout::Serialize(ar);

    m_textStyle.Serialize(ar);
    // Fills places of the record that mean nothing here: stored as 0, and dropped after loading.
    // The string "unused" does the same for texts.
    quint16 zero = 0;
    QString text = loading ? QString() : GetText(), unused;
    ar.Field<quint16>(zero).Field(text).Field(unused).Field(unused);
    ar.Field<quint16>(zero).Field<qint16>(m_ownerId).Field<quint16>(zero);
    QString file = loading ? QString() : BoardContext::StoredPath(ar, GetTagText());
    ar.Field(file).Field<quint16>(m_linked);
    // Has to wait for m_linked, since only a linked box has its path converted by ReadPath. An
    // unlinked one keeps the stored name as it is.
    if (loading && !file.isEmpty())
        SetTagText(m_linked ? BoardContext::ReadPath(ar, file) : file);

    std::array<double, 4> margins{m_margins.left(), m_margins.top(), m_margins.right(), m_margins.bottom()};
    // The older margins are whole tenths. The added 0.05 keeps a product just below a whole number
    // from losing one: 22.9999 becomes 23.0499 and is cut to 23, not 22.
    quint16 left = quint16(margins[0] * 10 + 0.05), top = quint16(margins[1] * 10 + 0.05);
    if (since(491))
        ar.Field<quint16>(left).Field<quint16>(top);
    if (since(500)) {
        ar.Field<quint16>(m_isDateFrame);
        // The size is found by comparing with the text read above, so the text must come first in
        // the record.
        m_dateFormat.Serialize(ar, loading ? FindTimeSettingSize(ar, text) : TimeSettingSize);
    }
    if (since(800)) {
        // These fields and the margins are the 44 bytes that looksLikeBoxFields tests; a change of
        // order or width has to be made in both places.
        ar.Field<quint32>(m_wrap).Field<quint16>(m_vAlign).Field<quint16>(m_hAlign).Field<quint32>(m_direction);
        for (double &margin : margins)
            ar.Field<double>(margin);
        for (double &margin : margins)
            LimitStored(margin, 1e5, 0);
        m_margins = {margins[0], margins[1], margins[2], margins[3]};
    } else { // one for both sides, in pixels below version 700; at 700 without effect
        // A stored 10 and 5 become 10, 5, 10, 5 and stay in pixels until ConvertOldUnits is
        // called.
        const bool counts = ar.Version() < 700;
        m_margins = counts ? QMarginsF(left, top, left, top) : QMarginsF();
    }
    if (since(609))
        m_vectText.Serialize(ar);
    // A record that broke off is left as it is; nothing is derived from half of it.
    if (loading && ar.ok())
        FinishLoading(ar.Version(), text);
}

void CDrawEdit::FinishLoading(int version, const QString &text)
{
    // Turns what is outside 0 to 2 into 0: a stored 7 gives 0, a 2 stays 2.
    const auto sound = [](auto value) { return int(value) >= 0 && int(value) <= 2 ? value : decltype(value)(0); };
    m_textStyle.font.face = LoadFixedText(ExtraData(), FixedText::TextStyleFace, m_textStyle.font.face);
    // These records have no wrap or alignment fields. The horizontal alignment comes from the text
    // style and is still unchecked here; sound() sees to it further down.
    if (version <= 700) {
        m_vAlign = VAlign::Top;
        m_hAlign = HAlign(m_textStyle.hAlign);
        m_wrap = true;
    }
    m_vAlign = sound(m_vAlign);
    m_direction = sound(m_direction);
    if (version < 490)
        m_textStyle.lineSpacing = m_textStyle.charSpacing = 100;
    // A size of -12 becomes 12, and 0 becomes 1.
    m_textStyle.pointSize = std::clamp(std::abs(m_textStyle.pointSize), 1, 0x7FFF);
    m_textStyle.font.SetPointSize(m_textStyle.pointSize);
    // Records below 609 bring the plain text alone. The style must be in range by now, because the
    // formatted text is made with it.
    if (m_vectText.IsEmpty())
        SetTextAndStyle(text, m_textStyle);
    // Works on the characters, so it has to follow the step that may create them.
    LoadExactSizes(ExtraData(), m_vectText);
    SetHorizontalAlignment(sound(m_hAlign));
    // There is no break, so the last line that holds characters decides: spacings of 1 and then
    // 1.5 give 150.
    for (const CLineData &line : m_vectText.Lines())
        if (line.m_count > 0)
            m_textStyle.lineSpacing = qRound(line.m_spacing * 100);
    m_linked = IsLinked();
}

void CDrawEdit::ConvertOldUnits(double dpi)
{
    CDrawLayout::ConvertOldUnits(dpi);
    const OldUnits units(dpi);
    // The units come out in tenths: 96 pixels at 96 dpi are 254, which makes 25.4 mm.
    const auto mm = [&](double pixels) { return units(int(pixels)) / 10.0; };
    m_margins = {mm(m_margins.left()), mm(m_margins.top()), mm(m_margins.right()), mm(m_margins.bottom())};
}

void CDrawEdit::StoreExtraData(CSerializeDataList &list) const
{
    CDrawLayout::StoreExtraData(list);
    list.SetValue<quint8>(StoredTag::TextFitMode, quint8(m_fitMode));
    list.SetValue<quint8>(StoredTag::TextShrinkSteps, quint8(qRound(m_fontShrink)));
    list.SetValue<quint8>(StoredTag::TextResized, m_resized);
    list.SetValue<double>(StoredTag::TextPadding, m_padding);
    list.SetValue<quint16>(StoredTag::TextVerticalOptions, m_verticalOptions);
    // A zero is removed instead of stored, as the list may still hold an earlier value and
    // LoadExtraData takes a missing tag for 0.
    if (m_labelFlags)
        list.SetValue<quint8>(StoredTag::LabelFlags, m_labelFlags);
    else
        list.RemoveSerializeData(StoredTag::LabelFlags);
    if (m_productSums)
        list.SetValue<quint8>(StoredTag::ProductSums, m_productSums);
    else
        list.RemoveSerializeData(StoredTag::ProductSums);
    if (m_planForm.isEmpty())
        list.RemoveSerializeData(StoredTag::PlanText);
    else
        list.SetSerializeData(StoredTag::PlanText, m_planForm.toUtf8());
    // The counterpart is LoadFixedText in FinishLoading, not LoadExtraData; the same goes for the
    // exact sizes below.
    StoreFixedText(list, FixedText::TextStyleFace, m_textStyle.font.face);
    StoreExactSizes(list, m_vectText);
}

// Sets its fields even where a tag is missing, so a box that is loaded over keeps nothing of its
// former state in them.
void CDrawEdit::LoadExtraData(const CSerializeDataList &list)
{
    CDrawLayout::LoadExtraData(list);
    // A larger number from a file becomes 2, the last mode the cast may produce.
    m_fitMode = TextFit(std::min<int>(list.Value<quint8>(StoredTag::TextFitMode).value_or(0), 2));
    m_fontShrink = list.Value<quint8>(StoredTag::TextShrinkSteps).value_or(0);
    m_resized = list.Value<quint8>(StoredTag::TextResized).value_or(0);
    m_padding = list.Factor(StoredTag::TextPadding);
    m_verticalOptions = list.Value<quint16>(StoredTag::TextVerticalOptions).value_or(0);
    m_labelFlags = list.Value<quint8>(StoredTag::LabelFlags).value_or(0);
    m_productSums = list.Value<quint8>(StoredTag::ProductSums).value_or(0);
    const QByteArray *form = list.FindSerializeData(StoredTag::PlanText);
    m_planForm = form ? QString::fromUtf8(*form) : QString();
}
