/*
 * Computes where each character and line of a text lies in its frame. The characters are measured
 * first, then tabs are widened in place to line up table rows, and only then are lines broken and
 * set, since both steps read the widened advances. LineSetter asks LineBreaker for the end of one
 * line at a time and moves on across the frame. Positions along a line are fractional and run down
 * the frame in vertical writing; positions across lines are whole numbers. CellOf and CellOfLine
 * turn both into rectangles for either direction.
 */
#include "imaging/text/TextLayout.h"

#include "imaging/text/CharMetrics.h"
#include "imaging/text/GlyphText.h"
#include "imaging/text/Kinsoku.h"

namespace {

constexpr double Tolerance = 0.001; // sums of widths are not exact

// Paragraphs with tabs that follow each other are the rows of a table: their cells stand below each other, unless a row
// would wrap only for that.
class TabbedRows
{
public:
    explicit TabbedRows(std::vector<CharMetrics> &metrics, int room) : m_metrics(metrics), m_room(room + Tolerance) {}

    // Each paragraph becomes one row. What follows its last tab adds to the row's length, which
    // decides whether it wraps, but forms no cell.
    void Align(const std::vector<CCharData> &chars)
    {
        Row row;
        double width = 0;
        for (size_t i = 0; i < chars.size(); ++i) {
            if (chars[i].IsLineBreak()) {
                Add(std::exchange(row, {}));
                width = 0;
                continue;
            }
            row.length += m_metrics[i].advance;
            width += m_metrics[i].advance;
            // The cell keeps a pointer to the tab's own advance, so that EndTable can widen it
            // later. The vector must not be resized while rows are waiting.
            if (chars[i].m_code == '\t')
                row.cells.emplace_back(&m_metrics[i].advance, std::exchange(width, 0));
        }
        // The last paragraph may have no break behind it, and a table at the end of the text has
        // no row after it to close it.
        Add(std::move(row));
        EndTable();
    }

private:
    struct Row
    {
        std::vector<std::pair<double *, double>> cells; // the tab behind each, and its width with that
        double length = 0;
    };
    void Add(Row row)
    {
        // A paragraph without tabs separates two tables, and the columns of one don't affect the
        // other.
        if (row.cells.empty())
            return EndTable();
        // Rows may have different numbers of tabs; new columns begin at width 0.
        m_columns.resize(std::max(m_columns.size(), row.cells.size()));
        for (size_t i = 0; i < row.cells.size(); ++i)
            m_columns[i] = std::max(m_columns[i], row.cells[i].second);
        m_rows.push_back(std::move(row));
    }
    bool HasRoom(const Row &row) const
    {
        double length = row.length;
        for (size_t i = 0; i < row.cells.size(); ++i)
            length += m_columns[i] - row.cells[i].second;
        // A row that is too long by itself wraps anyway and has no say. With room for 100, a row
        // of 90 that would grow to 110 forbids the alignment, one of 120 does not.
        return length <= m_room || row.length > m_room;
    }
    void EndTable()
    {
        // All or nothing: a single row without room leaves the whole table as typed. Otherwise
        // each tab takes up what its cell lacks, so with cells of 30 and 50 in a column the first
        // tab grows by 20.
        if (std::ranges::all_of(m_rows, [this](const Row &row) { return HasRoom(row); }))
            for (const Row &row : m_rows)
                for (size_t i = 0; i < row.cells.size(); ++i)
                    *row.cells[i].first += m_columns[i] - row.cells[i].second;
        m_rows.clear();
        m_columns.clear();
    }

    std::vector<CharMetrics> &m_metrics;
    const double m_room;
    std::vector<Row> m_rows;
    std::vector<double> m_columns;
};

// Keeps references to the characters and metrics, which have to outlive it.
class LineBreaker
{
public:
    LineBreaker(const std::vector<CCharData> &chars, const std::vector<CharMetrics> &metrics, const TextFrame &frame)
        : m_chars(chars), m_metrics(metrics), m_kinsoku(frame.kinsoku),
          m_room(frame.isVertical() ? frame.rect.height() : frame.rect.width())
    {}

    // Where the line that begins at first ends.
    int EndOfLine(int first) const
    {
        // Needs first to be below the count, and returns more than first on every path. The loop
        // in LineSetter::Set relies on that to come to an end.
        const int count = int(m_chars.size());
        int fit = first;
        for (double at = 0; fit < count; ++fit) {
            // Tested before the advance is added, so a break behind a line that is exactly full
            // still belongs to that line and makes no empty one.
            if (m_chars[fit].IsLineBreak())
                return fit + 1;
            at += m_metrics[fit].advance;
            if (at > m_room + Tolerance)
                break;
        }
        if (fit == count)
            return count;
        // Even a character wider than the frame gets a line, or there would be no progress.
        if (!m_kinsoku)
            return std::max(fit, first + 1);

        const int hung = fit > first ? AfterHanging(fit) : fit;
        // Hanging is accepted only if the next line may begin at what follows. The count is
        // compared first because hung may lie behind the last character. A break found there is
        // taken along, or it would stand alone in a line.
        if (hung > fit && (hung == count || m_chars[hung].IsLineBreak() || CanBreak(hung)))
            return hung < count && m_chars[hung].IsLineBreak() ? hung + 1 : hung;
        // Goes back from the first character that didn't fit to the nearest permitted place. The
        // second pass below asks less: it only keeps forbidden marks from the beginning and end of
        // a line.
        for (int end = fit; end > first; --end)
            if (CanBreak(end))
                return end;
        for (int end = fit; end > first; --end) // one word longer than the line
            if (CanBreakWord(end))
                return end;
        return std::max(fit, first + 1);
    }

private:
    // One mark and any spaces may stand beyond the end of the line.
    int AfterHanging(int index) const
    {
        const int count = int(m_chars.size());
        if (IsInKinsokuTable(KinsokuTable::Hanging, m_chars[index].m_code))
            ++index;
        while (index < count && m_chars[index].m_code == ' ')
            ++index;
        return index;
    }
    // Looks at both neighbours, so index must be at least 1 and below the count.
    bool CanBreak(int index) const { return canBreakBetween(m_chars[index - 1].m_code, m_chars[index].m_code); }
    bool CanBreakWord(int index) const
    {
        return !IsInKinsokuTable(KinsokuTable::NotAtStart, m_chars[index].m_code) &&
               !IsInKinsokuTable(KinsokuTable::NotAtEnd, m_chars[index - 1].m_code);
    }

    const std::vector<CCharData> &m_chars;
    const std::vector<CharMetrics> &m_metrics;
    const bool m_kinsoku;
    const int m_room;
};

// Places the lines one after the other.
class LineSetter
{
public:
    LineSetter(const CGlyphText &text, const TextFrame &frame, std::vector<CharMetrics> metrics)
        : m_text(text), m_frame(frame), m_metrics(std::move(metrics))
    {
        m_layout.frame = frame;
        m_layout.chars.resize(m_text.Chars().size());
        // Starts at the edge where the first line lies; for columns from right to left this is the
        // right one.
        m_across = frame.direction == TextDirection::VerticalRightToLeft ? frame.rect.right
                   : frame.isVertical()                                  ? frame.rect.left
                                                                         : frame.rect.top;
    }

    // Can be called only once, as it moves the finished layout out.
    TextLayout Set()
    {
        const auto &chars = m_text.Chars();
        const LineBreaker breaker(chars, m_metrics, m_frame);
        const int count = int(chars.size());
        // Goes up with each line break, not with each wrapped line, so the text has to hold a
        // format for each paragraph.
        size_t paragraph = 0;
        for (int first = 0; first < count;) {
            const int end = breaker.EndOfLine(first);
            const CLineData &format = m_text.Lines()[paragraph];
            SetLine(first, end, format, end < count);
            if (chars[end - 1].IsLineBreak())
                ++paragraph;
            first = end;
        }
        // A closing break opens one more line without characters, so a text of a single break has
        // two lines.
        if (count && chars.back().IsLineBreak())
            SetLine(count, count, m_text.Lines().back(), false);
        return std::move(m_layout);
    }

private:
    // Positions are first counted from 0 and shifted afterwards, because the aligned start depends
    // on the length, which is known only at the end.
    void SetLine(int first, int end, const CLineData &format, bool more)
    {
        TextLayout::Line line{.first = first, .end = end};
        double at = 0;
        const int room = m_frame.isVertical() ? m_frame.rect.height() : m_frame.rect.width();
        const bool wrapped = more && !m_text.Chars()[end - 1].IsLineBreak();
        for (int i = first; i < end; ++i) {
            const bool lineBreak = m_text.Chars()[i].IsLineBreak();
            Measure(line, m_metrics[i]);
            // The line is appended further below, so the present number of lines is its index. A
            // break gets no width but still counts for the height.
            m_layout.chars[i] = {at, at + (lineBreak ? 0 : m_metrics[i].advance), int(m_layout.lines.size())};
            at = m_layout.chars[i].end;
            const bool space = m_text.Chars()[i].m_code == ' ';
            // The first character never counts as hanging, so one that is wider than the frame
            // gives the line its length.
            const bool hangs = at > room + Tolerance && i > first;
            // With room for 210, a mark that ends at 230.5 gives an overhang of 21. The line's
            // length leaves it out, so alignment ignores it.
            if (hangs && !space)
                m_layout.maxOverhang = std::max(m_layout.maxOverhang, int(std::ceil(at - room)));
            // A space where the line wraps is no part of its length.
            if (!lineBreak && !hangs && !(wrapped && space))
                line.length = at;
        }
        if (first == end && first > 0) // the empty line after a closing break is as high as that break
            Measure(line, m_metrics[first - 1]);

        line.start = m_frame.isVertical() ? m_frame.rect.top : AlignedStart(line, format.m_align);
        for (int i = first; i < end; ++i) {
            m_layout.chars[i].start += line.start;
            m_layout.chars[i].end += line.start;
        }
        // Has to come before the line is appended, since it recognises the first column by the
        // empty list, and before CellOfLine, which needs the edge.
        Advance(line, format.m_spacing);
        m_layout.lines.push_back(line);
        Include(m_layout.CellOfLine(line));
    }

    static void Measure(TextLayout::Line &line, const CharMetrics &metrics)
    {
        line.thickness = std::max(line.thickness, metrics.height);
        line.ascent = std::max(line.ascent, metrics.ascent);
    }

    double AlignedStart(const TextLayout::Line &line, LineAlign align) const
    {
        const Rect &rect = m_frame.rect;
        const double free = rect.width() - line.length;
        if (align == LineAlign::Left)
            return rect.left;
        // A line longer than the frame sticks out equally on both sides even if aligned right: at
        // width 200 and length 240 it starts 20 before the left edge.
        return rect.left + (align == LineAlign::Right && free >= 0 ? free : free / 2);
    }

    // Lines of horizontal writing keep their extra distance below, columns beside them, towards the first one.
    void Advance(TextLayout::Line &line, double spacing)
    {
        // At thickness 40 and spacing 1.5 this is 20: the next horizontal line follows after 57, a
        // column after 60.
        const double extra = (spacing - 1) * line.thickness;
        switch (m_frame.direction) {
        case TextDirection::Horizontal:
            line.edge = m_across;
            MoveAcross(line.thickness + std::trunc(extra * 0.85));
            break;
        case TextDirection::VerticalLeftToRight:
            line.edge = m_across;
            MoveAcross(line.thickness + std::trunc(extra));
            break;
        case TextDirection::VerticalRightToLeft:
            // Here the position is the column's right side and the edge its left, so the move
            // comes first. The extra distance lies before the column, and the first one has none.
            MoveAcross(-(line.thickness + (m_layout.lines.empty() ? 0 : std::trunc(extra))));
            line.edge = m_across;
            break;
        }
    }

    // Texts of damaged files may be larger than any place that a number holds.
    void MoveAcross(double by)
    {
        constexpr double farthest = 1e9;
        // The sum is formed and limited as a double, because converting one that an int can't hold
        // is undefined.
        m_across = int(std::clamp(m_across + by, -farthest, farthest));
    }

    void Include(const Rect &cell) // empty lines count as well
    {
        Rect &bounds = m_layout.bounds;
        // The first cell replaces the initial bounds, which would otherwise be merged in as if
        // they were a line.
        if (m_layout.lines.size() == 1)
            bounds = cell;
        bounds = {std::min(bounds.left, cell.left), std::min(bounds.top, cell.top), std::max(bounds.right, cell.right),
                  std::max(bounds.bottom, cell.bottom)};
    }

    const CGlyphText &m_text;
    const TextFrame &m_frame;
    const std::vector<CharMetrics> m_metrics;
    TextLayout m_layout;
    int m_across = 0;
};

} // namespace

Rect TextLayout::CellOf(int index) const
{
    const Char &c = chars[index];
    const Line &line = lines[c.line];
    // Both ends are rounded down, so neighbouring cells meet without gap or overlap: one from 10
    // to 31.5 ends at 31, where the next begins.
    const int start = int(std::floor(c.start)), end = int(std::floor(c.end));
    return frame.isVertical() ? Rect(line.edge, start, line.edge + line.thickness, end)
                              : Rect(start, line.edge, end, line.edge + line.thickness);
}

Rect TextLayout::CellOfLine(const Line &line) const
{
    // The end is rounded up here so that the cell covers the whole of the last character that
    // counts for the length.
    const int start = int(std::floor(line.start)), end = int(std::ceil(line.start + line.length));
    return frame.isVertical() ? Rect(line.edge, start, line.edge + line.thickness, end)
                              : Rect(start, line.edge, end, line.edge + line.thickness);
}

TextLayout layoutText(const CGlyphText &text, const TextFrame &frame, int sizeDelta)
{
    // An empty text has no lines at all, only the frame; callers can't count on a first line.
    if (text.IsEmpty()) {
        TextLayout nothing;
        nothing.frame = frame;
        return nothing;
    }
    std::vector<CharMetrics> metrics = measureChars(text, frame, sizeDelta);
    TabbedRows(metrics, frame.isVertical() ? frame.rect.height() : frame.rect.width()).Align(text.Chars());
    return LineSetter(text, frame, std::move(metrics)).Set();
}
