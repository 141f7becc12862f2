/*
 * Holds an editable text as a flat row of characters plus a list of lines with their lengths and
 * formats. InsertChar and DeleteRange change the row, and they keep three things in step with it:
 * the line lengths, the selection and the range still being composed by an input method. The
 * lengths add up to the number of characters, and there is one line more than there are line
 * breaks. Changes to text or looks end in Changed, which gives the text a new revision. Serialize
 * writes and reads all this, except the composition.
 */
#include "imaging/text/GlyphText.h"

#include "platform/Archive.h"
#include "platform/ColorRef.h"
#include "platform/Cp932.h"

#include <atomic>

namespace {

constexpr char32_t Unknown = QChar::ReplacementCharacter;

// Characters without a code in code page 932 are stored as this plus their Unicode number.
constexpr quint32 OutsideCp932 = 0x1000000;

// The number that files hold for a character. ASCII stays as it is, and two-byte codes have the
// lead byte on top: U+3042 becomes 0x82A0. U+1F600 has no code there and becomes 0x101F600.
quint32 storedCode(char32_t code)
{
    if (code < 0x80)
        return code;
    bool lost = false;
    const QByteArray bytes = Cp932::encode(QString::fromUcs4(&code, 1), &lost);
    if (lost)
        return OutsideCp932 + code;
    return bytes.size() == 2 ? quint32(quint8(bytes[0])) << 8 | quint8(bytes[1]) : quint8(bytes[0]);
}

// The reverse of storedCode. Values between 0xFFFF and OutsideCp932, surrogates, numbers beyond
// Unicode and bytes that don't decode to one character become the replacement character.
char32_t codeFromStored(quint32 stored)
{
    if (stored < 0x80)
        return stored;
    if (stored >= OutsideCp932) {
        const char32_t code = stored - OutsideCp932;
        return code <= QChar::LastValidCodePoint && !QChar::isSurrogate(code) ? code : Unknown;
    }
    const char bytes[] = {char(stored >> 8), char(stored)};
    const QString text = stored < 0x100     ? Cp932::decode(QByteArrayView(bytes + 1, 1))
                         : stored < 0x10000 ? Cp932::decode(QByteArrayView(bytes, 2))
                                            : QString();
    return text.size() == 1 ? text[0].unicode() : Unknown;
}

double soundRatio(double value)
{
    return value > 0 && value < 100 ? value : 1.0; // also when it is no number
}

LineAlign soundAlign(quint32 value)
{
    return value == quint32(LineAlign::Right) || value == quint32(LineAlign::Centre) ? LineAlign(value)
                                                                                     : LineAlign::Left;
}

// Text inserted at the start pushes the range on, and at its end stays outside; only inside does
// the range grow. For 2 to 5, one character at 2 gives 3 to 6, at 3 gives 2 to 6, and at 5 changes
// nothing.
void makeRoom(TextRange &range, int index, int count)
{
    if (range.isEmpty())
        return;
    range.first += range.first >= index ? count : 0;
    range.end += range.end > index ? count : 0;
}

// Ends that lay in the gap move to its start. With 2 to 6 gone, a range of 4 to 9 becomes 2 to 5.
// A range that vanishes is reset, so it keeps no stale position.
void closeGap(TextRange &range, TextRange gone)
{
    const auto after = [&](int index) {
        return index <= gone.first ? index : std::max(gone.first, index - gone.count());
    };
    range = {after(range.first), after(range.end)};
    if (range.isEmpty())
        range = {};
}

} // namespace

// Even an empty text has one line, which the code relies on when it takes m_lines.front() or looks
// up a line.
CGlyphText::CGlyphText() : m_lines(1) {}

void CGlyphText::Changed()
{
    // One counter for all texts and threads, so no two changes get the same revision.
    static std::atomic<quint64> last = 0;
    m_revision = ++last;
}

// Leaves out characters still being composed and cuts the range to the text. The result can have
// more UTF-16 units than the range has characters, as those above U+FFFF take two.
QString CGlyphText::GetString(TextRange range) const
{
    QString text;
    text.reserve(range.count());
    for (int i = std::max(0, range.first); i < std::min(range.end, Count()); ++i)
        if (!m_composition.contains(i))
            text += QChar::fromUcs4(m_chars[i].m_code);
    return text;
}

QString CGlyphText::GetString() const
{
    return GetString({0, Count()});
}

int CGlyphText::FindLineOfChar(int index, int *indexInLine) const
{
    int line = 0;
    while (line + 1 < int(m_lines.size()) && index >= m_lines[line].m_count)
        index -= m_lines[line++].m_count;
    if (indexInLine)
        *indexInLine = index;
    return line;
}

// Refuses an index outside the text, a character of code 0 and a full text, and then changes
// nothing.
bool CGlyphText::InsertChar(int index, const CCharData &character)
{
    if (index < 0 || index > Count() || Count() >= MaxChars || !character.m_code)
        return false;
    int inLine = 0;
    const int line = FindLineOfChar(index, &inLine);
    CLineData &old = m_lines[line];
    ++old.m_count;
    if (character.IsLineBreak()) {
        if (m_lines.size() >= MaxChars) {
            --old.m_count;
            return false;
        }
        // A break at 2 in "abcd": the length is already 5, so rest is 2, the old line keeps 3 with
        // its break, and the new one gets 2 and the same format. old must not be used after the
        // insertion, which can move the lines.
        const int rest = old.m_count - inLine - 1;
        old.m_count -= rest;
        m_lines.insert(m_lines.begin() + line + 1, CLineData{rest, old.m_align, old.m_spacing});
    }
    m_chars.insert(m_chars.begin() + index, character);
    makeRoom(m_selection, index, 1);
    makeRoom(m_composition, index, 1);
    Changed();
    return true;
}

// Inserts text in one style and returns how many characters went in, which can be fewer than text
// has. Each kind of break becomes one LineBreak, with CR LF counting once, and control characters
// other than tabs are dropped. It stops at the first character that InsertChar refuses.
int CGlyphText::InsertString(int index, QStringView text, const CCharData &style)
{
    CCharData character = style;
    int inserted = 0;
    char32_t before = 0;
    for (const char32_t code : text.toUcs4()) {
        const bool secondHalf = code == '\n' && before == '\r';
        before = code;
        const bool breaks = code == '\n' || code == '\r' || code == '\v' || code == QChar::LineSeparator ||
                            code == QChar::ParagraphSeparator;
        if (secondHalf || (!breaks && code != '\t' && (code < 0x20 || code == 0x7F)))
            continue;
        character.m_code = breaks ? CCharData::LineBreak : code;
        if (!InsertChar(index + inserted, character))
            break;
        ++inserted;
    }
    return inserted;
}

// Cuts the range to the text and returns false if nothing is left of it. The joined line keeps the
// format of the first one.
bool CGlyphText::DeleteRange(TextRange range)
{
    range = {std::max(0, range.first), std::min(range.end, Count())};
    if (range.isEmpty())
        return false;
    const auto from = m_chars.begin() + range.first, to = m_chars.begin() + range.end;
    // Each break that goes joins the next line to the one where the range begins.
    const int line = FindLineOfChar(range.first);
    const auto joined = std::count_if(from, to, [](const CCharData &c) { return c.IsLineBreak(); });
    const auto next = m_lines.begin() + line + 1;
    // In "ab\ncdef" the lengths are 3 and 4. Deleting 1 to 4 joins them to 7 and takes off 3,
    // which leaves 4 for "adef".
    for (auto it = next; it != next + joined; ++it)
        m_lines[line].m_count += it->m_count;
    m_lines[line].m_count -= range.count();
    m_lines.erase(next, next + joined);
    m_chars.erase(from, to);
    closeGap(m_selection, range);
    closeGap(m_composition, range);
    Changed();
    return true;
}

// Exchanges only the part that differs, so that the characters around it keep their looks. The new
// text first goes through a CGlyphText of its own, so breaks and control characters are treated
// alike before comparing.
void CGlyphText::ReplaceString(QStringView text, const CCharData &style)
{
    CGlyphText next;
    next.AppendString(text, style);
    const auto alike = [](const CCharData &a, const CCharData &b) { return a.m_code == b.m_code; };
    const int shorter = std::min(Count(), next.Count());
    int first = 0, behind = 0;
    while (first < shorter && alike(m_chars[first], next.m_chars[first]))
        ++first;
    // Bounded by what the common start left over, so that start and tail never overlap: "aa"
    // against "aaa" has a start of 2 and no tail.
    while (behind < shorter - first && alike(m_chars[Count() - 1 - behind], next.m_chars[next.Count() - 1 - behind]))
        ++behind;
    const auto isOfNumber = [](const CCharData &c) {
        return (c.m_code >= U'0' && c.m_code <= U'9') || c.m_code == U',';
    };
    // From "120 kg" to "125 kg" the common start "12" is given back, so the whole of 120 is
    // replaced and gets one look.
    while (first > 0 && isOfNumber(m_chars[first - 1])) // a number changes as a whole
        --first;
    while (behind > 0 && isOfNumber(m_chars[Count() - behind]))
        --behind;
    // Taken before the deletion, from the first character to be replaced, or from the last one
    // when text is added at the end.
    const CCharData look = IsEmpty() ? style : m_chars[std::min(first, Count() - 1)];
    DeleteRange({first, Count() - behind});
    InsertString(first, next.GetString({first, next.Count() - behind}), look);
}

void CGlyphText::DeleteAllChars()
{
    DeleteRange({0, Count()});
}

void CharAttributes::ApplyTo(CCharData &c) const
{
    c.m_face = face.value_or(c.m_face);
    if (size && *size != qRound(c.m_size)) // people see whole points
        c.m_size = *size;
    c.m_bold = bold.value_or(c.m_bold);
    c.m_italic = italic.value_or(c.m_italic);
    c.m_underline = underline.value_or(c.m_underline);
    c.m_spacing = spacing.value_or(c.m_spacing);
    if (color)
        c.m_color = c.m_color2 = *color;
}

void CharAttributes::ApplyTo(CLineData &line) const
{
    line.m_spacing = lineSpacing.value_or(line.m_spacing);
    line.m_align = align.value_or(line.m_align);
}

// Character values go to the Affected() range, line values to every line. An empty text can
// therefore still take line values.
bool CGlyphText::SetCharAttributes(const CharAttributes &values)
{
    if (!values.changesLines() && (!values.changesChars() || IsEmpty()))
        return false;
    const TextRange range = Affected();
    for (int i = range.first; i < range.end; ++i)
        values.ApplyTo(m_chars[i]);
    for (CLineData &line : m_lines)
        values.ApplyTo(line);
    Changed();
    return true;
}

// All or nothing: one character that would fall below MinSize stops the change. Line breaks have
// no say in this and are held at MinSize instead.
bool CGlyphText::ChangeAllSizes(int delta)
{
    const auto tooSmall = [&](const CCharData &c) { return !c.IsLineBreak() && c.m_size + delta < MinSize; };
    if (IsEmpty() || !delta || std::ranges::any_of(m_chars, tooSmall))
        return false;
    for (CCharData &c : m_chars)
        c.m_size = std::max<double>(MinSize, c.m_size + delta);
    Changed();
    return true;
}

void CGlyphText::ScaleAllSizes(double factor)
{
    for (CCharData &c : m_chars)
        c.m_size = std::min(c.m_size * factor, 65535.0); // files have 16 bits for it
    Changed();
}

void CGlyphText::SetSizes(const QList<double> &points)
{
    // Characters beyond the list keep their size, and surplus sizes are ignored.
    for (int i = 0; i < std::min(Count(), int(points.size())); ++i)
        m_chars[i].m_size = points[i];
    Changed();
}

void CGlyphText::SetAllAlignment(LineAlign align)
{
    // Lines of mixed alignment have no common value, which differs from align, so they are set
    // too. Nothing changes, and no revision is used up, if all have it already.
    if (GetCommonAlignment() != align)
        SetCharAttributes({.align = align});
}

void CGlyphText::SetLineFormat(int line, LineAlign align, double spacing)
{
    if (line < 0 || line >= int(m_lines.size()))
        return;
    m_lines[line].m_align = align;
    m_lines[line].m_spacing = spacing;
    Changed();
}

// The value that all affected characters share, or nothing if they differ or there are none.
template <class T>
std::optional<T> CGlyphText::Common(T CCharData::*value) const
{
    const TextRange range = Affected();
    if (range.isEmpty())
        return {};
    const T &first = m_chars[range.first].*value;
    for (int i = range.first + 1; i < range.end; ++i)
        if (!(m_chars[i].*value == first))
            return {};
    return first;
}

std::optional<QString> CGlyphText::GetCommonFaceName() const
{
    return Common(&CCharData::m_face);
}

std::optional<int> CGlyphText::GetCommonSize() const
{
    const std::optional<double> size = Common(&CCharData::m_size);
    return size ? std::optional(qRound(*size)) : std::nullopt;
}

std::optional<int> CGlyphText::GetSmallestSize() const
{
    const TextRange range = Affected();
    const auto first = m_chars.begin();
    if (range.isEmpty())
        return {};
    return qRound(std::min_element(first + range.first, first + range.end, [](const CCharData &a, const CCharData &b) {
                      return a.m_size < b.m_size;
                  })->m_size);
}

std::optional<QColor> CGlyphText::GetCommonColor() const
{
    return Common(&CCharData::m_color);
}

CGlyphText::StyleFlags CGlyphText::GetStyleFlags() const
{
    return {Common(&CCharData::m_bold), Common(&CCharData::m_italic), Common(&CCharData::m_underline)};
}

// Looks at all lines whatever is selected, just as SetCharAttributes sets them all.
std::optional<LineAlign> CGlyphText::GetCommonAlignment() const
{
    const LineAlign first = m_lines.front().m_align;
    const bool same = std::ranges::all_of(m_lines, [&](const CLineData &l) { return l.m_align == first; });
    return same ? std::optional(first) : std::nullopt;
}

// Cuts the range to the text; any empty one is stored as the default range. The revision stays, as
// the text itself is the same.
void CGlyphText::SetSelection(TextRange range)
{
    range = {std::max(0, range.first), std::min(range.end, Count())};
    m_selection = range.isEmpty() ? TextRange{} : range;
}

bool CGlyphText::DeleteComposingChars()
{
    return DeleteRange(m_composition);
}

// The composed characters stay and become ordinary text. That counts as a change, because
// GetString and Store now include them.
bool CGlyphText::EndComposition()
{
    const bool had = HasComposition();
    m_composition = {};
    if (had)
        Changed();
    return had;
}

// Replaces the composition there was, so index counts in the text without it. The new range is set
// after the insertion, since makeRoom does not grow an empty one.
int CGlyphText::InsertComposition(int index, QStringView text, const CCharData &style)
{
    DeleteComposingChars();
    const int count = InsertString(index, text, style);
    if (count)
        m_composition = {index, index + count};
    return count;
}

void CGlyphText::Serialize(CArchive &ar)
{
    ar.IsStoring() ? Store(ar) : Load(ar);
}

void CGlyphText::Store(CArchive &ar) const
{
    // An unfinished composition is not saved. The copy has none after the deletion, so this calls
    // itself only once.
    if (HasComposition()) {
        CGlyphText finished = *this;
        finished.DeleteComposingChars();
        finished.Store(ar);
        return;
    }
    ar << quint16(m_chars.size());
    for (const CCharData &c : m_chars) {
        ar << storedCode(c.m_code) << c.m_face << quint16(std::max(1, qRound(c.m_size)));
        // The 0.0 fills a place that Load reads and drops. Order and widths must match there.
        ar << quint32(c.m_bold) << quint32(c.m_italic) << quint32(c.m_underline) << 0.0;
        ar << toColorRef(c.m_color) << toColorRef(c.m_color2) << c.m_spacing;
    }
    ar << quint16(m_lines.size());
    for (const CLineData &line : m_lines)
        ar << quint16(line.m_count) << line.m_spacing << quint32(line.m_align);
}

void CGlyphText::Load(CArchive &ar)
{
    // Least sizes on file, checked before the counts are used. A character has 4 bytes of code, 2
    // of size, 12 of flags, 8 of colours, 16 for two doubles and at least 1 for the name; a line
    // has 2 + 8 + 4.
    constexpr int LeastCharBytes = 43, LineBytes = 14;
    DeleteAllChars();
    const int count = ar.Get<quint16>();
    if (!ar.CanHold(count, LeastCharBytes))
        return;
    m_chars.reserve(count);
    for (int i = 0; i < count && ar.ok(); ++i) {
        CCharData c;
        c.m_code = codeFromStored(ar.Get<quint32>());
        ar >> c.m_face;
        c.m_size = ar.Get<quint16>();
        c.m_bold = ar.Get<quint32>();
        c.m_italic = ar.Get<quint32>();
        c.m_underline = ar.Get<quint32>();
        ar.Get<double>();
        c.m_color = fromColorRef(ar.Get<quint32>());
        c.m_color2 = fromColorRef(ar.Get<quint32>());
        c.m_spacing = soundRatio(ar.Get<double>());
        // Goes through InsertChar's bookkeeping, so the lines arise from the breaks as they are
        // read.
        AppendChar(c);
    }
    const int lines = ar.Get<quint16>();
    if (!ar.CanHold(lines, LineBytes))
        return;
    for (int i = 0; i < lines; ++i) {
        ar.Get<quint16>(); // the breaks in the text decide how long its lines are
        const double spacing = soundRatio(ar.Get<double>());
        // Formats for lines that the text does not have are read but ignored.
        SetLineFormat(i, soundAlign(ar.Get<quint32>()), spacing);
    }
}
