/*
 * Shows styled text in a QTextEdit without losing what the widget shows differently. Each
 * character format carries the stored CCharData as a custom property beside the visible font
 * settings, and each block format carries the line spacing; character styles are read back from
 * the property, not from the visible font. SetText fills the document, Apply rewrites its formats,
 * GetAttributes sums up the selection and StoreText rebuilds the text from blocks and runs. New
 * character formats must come from formatOf, or the stored look is missing from them.
 */
#include "editor/dialogs/text/GlyphEdit.h"

#include "platform/DroppedFiles.h"
#include "platform/FontSubstitution.h"

#include <QMimeData>
#include <QTextBlock>

namespace {

constexpr int styleProperty = QTextFormat::UserProperty + 1; // the look that the object stores
constexpr int spacingProperty = QTextFormat::UserProperty + 2;

QTextCharFormat formatOf(CCharData style)
{
    // The code belongs to one character, while the format describes the look of a whole run.
    style.m_code = 0;
    QTextCharFormat format;
    format.setProperty(styleProperty, QVariant::fromValue(style));
    format.setFontFamilies({installedFace(style.m_face)});
    // Only the display is clamped: a 6 pt character is shown at 10 pt, while the property keeps 6.
    format.setFontPointSize(std::clamp(style.m_size, 10.0, 96.0));
    format.setFontWeight(style.m_bold ? QFont::Bold : QFont::Normal);
    format.setFontItalic(style.m_italic);
    format.setFontUnderline(style.m_underline);
    format.setFontLetterSpacing(style.m_spacing * 100);
    format.setForeground(style.m_color == QColor(Qt::white) ? QColor(Qt::black) : style.m_color); // on white paper
    return format;
}

CCharData styleOf(const QTextCharFormat &format)
{
    return format.property(styleProperty).value<CCharData>();
}

QTextBlockFormat formatOf(const CLineData &line)
{
    QTextBlockFormat format;
    format.setAlignment(line.m_align == LineAlign::Centre  ? Qt::AlignHCenter
                        : line.m_align == LineAlign::Right ? Qt::AlignRight
                                                           : Qt::AlignLeft);
    format.setProperty(spacingProperty, line.m_spacing);
    return format;
}

CLineData lineOf(const QTextBlockFormat &format)
{
    const Qt::Alignment align = format.alignment();
    const LineAlign stored = align & Qt::AlignHCenter ? LineAlign::Centre
                             : align & Qt::AlignRight ? LineAlign::Right
                                                      : LineAlign::Left;
    // The count stays 0, as the callers here use alignment and spacing. A block without the
    // property has a spacing of 1.0.
    return {0, stored, format.hasProperty(spacingProperty) ? format.doubleProperty(spacingProperty) : 1.0};
}

CCharData changed(CCharData style, const CharAttributes &values)
{
    values.ApplyTo(style);
    return style;
}

// Calls f for each run of characters between two positions: where it begins and ends there, and its format.
template <class F>
void forEachRun(const QTextDocument &document, int first, int end, F f)
{
    // The first block may begin before the range, so each fragment is cut to it: for 3 to 8, a
    // fragment at 0 with length 5 gives 3 to 5. Empty blocks have no fragments and cause no call.
    for (QTextBlock block = document.findBlock(first); block.isValid() && block.position() < end;
         block = block.next()) {
        for (auto run = block.begin(); !run.atEnd(); ++run) {
            const QTextFragment part = run.fragment();
            const int from = std::max(first, part.position()), to = std::min(end, part.position() + part.length());
            if (from < to)
                f(from, to, part.charFormat());
        }
    }
}

} // namespace

GlyphEdit::GlyphEdit(QWidget *parent) : QTextEdit(parent)
{
    setAcceptRichText(false);
    setTabChangesFocus(true);
}

void GlyphEdit::SetText(const CGlyphText &text, const CCharData &style)
{
    clear();
    // Undo is off while loading, so the user cannot undo back to an empty field.
    document()->setUndoRedoEnabled(false);
    QTextCursor cursor(document());
    cursor.beginEditBlock();
    size_t next = 0;
    CCharData last = text.IsEmpty() ? style : text.Chars().front();
    bool firstLine = true;
    for (const CLineData &line : text.Lines()) {
        const size_t end = next + size_t(line.m_count);
        // The block's own format is that of the line's first character, which may be its line
        // break; a last line without characters keeps the look before it.
        if (next < text.Chars().size())
            last = text.Chars()[next];
        // A cleared document still has one block. The first line formats that one, as inserting
        // another would leave an empty paragraph on top.
        if (firstLine) {
            cursor.setBlockFormat(formatOf(line));
            cursor.setBlockCharFormat(formatOf(last));
        } else {
            cursor.insertBlock(formatOf(line), formatOf(last));
        }
        firstLine = false;
        while (next < end) {
            // One insertion for characters that look the same.
            const CCharData &first = last = text.Chars()[next];
            QString run;
            for (; next < end && text.Chars()[next].SameStyle(first) && text.Chars()[next].m_spacing == first.m_spacing;
                 ++next) {
                if (!text.Chars()[next].IsLineBreak())
                    run += QString::fromUcs4(&text.Chars()[next].m_code, 1);
            }
            cursor.insertText(run, formatOf(first));
        }
    }
    cursor.endEditBlock();
    document()->setUndoRedoEnabled(true);
    cursor.movePosition(QTextCursor::Start);
    setTextCursor(cursor);
    if (text.IsEmpty())
        setCurrentCharFormat(formatOf(style));
}

void GlyphEdit::StoreText(CGlyphText &text) const
{
    text.DeleteAllChars();
    int line = 0;
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        // An empty block has no runs, so its line break takes the block's character format;
        // otherwise the break takes the style of the last run.
        CCharData style = styleOf(block.charFormat());
        forEachRun(*document(), block.position(), block.position() + block.length(),
                   [&](int from, int to, const QTextCharFormat &format) {
                       style = styleOf(format);
                       QString run = block.text().mid(from - block.position(), to - from);
                       // A line separator inside a block becomes a line break, so one block can
                       // yield several lines.
                       text.AppendString(run.replace(QChar::LineSeparator, u'\n'), style);
                   });
        if (block.next().isValid())
            text.AppendString(u"\n", style);
        const CLineData look = lineOf(block.blockFormat());
        const int end = int(text.Lines().size()) - (block.next().isValid() ? 1 : 0);
        for (; line < end; ++line)
            text.SetLineFormat(line, look.m_align, look.m_spacing);
    }
}

void GlyphEdit::Apply(const CharAttributes &values)
{
    // One edit block around both parts makes them a single undo step.
    QTextCursor cursor(document());
    cursor.beginEditBlock();
    if (values.changesChars())
        ApplyToChars(values);
    if (values.changesLines())
        ApplyToLines(values);
    cursor.endEditBlock();
}

void GlyphEdit::ApplyToChars(const CharAttributes &values)
{
    const QTextCursor selection = textCursor();
    const bool all = !selection.hasSelection();
    const int first = all ? 0 : selection.selectionStart();
    const int end = all ? document()->characterCount() : selection.selectionEnd();

    struct Run
    {
        int from, to;
        CCharData style;
    };
    // Collected first, since setCharFormat can split and merge fragments and would disturb the
    // walk over them.
    std::vector<Run> runs;
    forEachRun(*document(), first, end, [&](int from, int to, const QTextCharFormat &format) {
        runs.push_back({from, to, changed(styleOf(format), values)});
    });
    QTextCursor cursor(document());
    for (const Run &run : runs) {
        cursor.setPosition(run.from);
        cursor.setPosition(run.to, QTextCursor::KeepAnchor);
        cursor.setCharFormat(formatOf(run.style));
    }
    // Empty lines too: what is typed there later looks like the rest.
    for (QTextBlock block = document()->findBlock(first); block.isValid() && block.position() < end;
         block = block.next()) {
        cursor.setPosition(block.position());
        cursor.setBlockCharFormat(formatOf(changed(styleOf(block.charFormat()), values)));
    }
    if (all)
        setCurrentCharFormat(formatOf(changed(styleOf(currentCharFormat()), values)));
}

void GlyphEdit::ApplyToLines(const CharAttributes &values)
{
    const QTextCursor selection = textCursor();
    for (QTextBlock block = document()->findBlock(selection.selectionStart());
         block.isValid() && block.position() <= selection.selectionEnd(); block = block.next()) {
        CLineData line = lineOf(block.blockFormat());
        values.ApplyTo(line);
        QTextCursor(block).setBlockFormat(formatOf(line));
    }
}

CharAttributes GlyphEdit::GetAttributes() const
{
    CharAttributes common;
    bool first = true;
    const auto merge = [&](const CCharData &style) {
        const CharAttributes one{.face = style.m_face,
                                 .size = qRound(style.m_size),
                                 .bold = style.m_bold,
                                 .italic = style.m_italic,
                                 .underline = style.m_underline,
                                 .color = style.m_color,
                                 .spacing = style.m_spacing};
        // An attribute is kept while the runs agree; once two differ it is empty and stays so, as
        // an empty one never equals a later value. Sizes are compared rounded: 10.4 and 10 both
        // count as 10.
        const auto keep = [first](auto &mine, const auto &theirs) {
            if (first)
                mine = theirs;
            else if (mine != theirs)
                mine.reset();
        };
        keep(common.face, one.face), keep(common.size, one.size), keep(common.bold, one.bold);
        keep(common.italic, one.italic), keep(common.underline, one.underline), keep(common.color, one.color);
        keep(common.spacing, one.spacing);
        first = false;
    };
    const QTextCursor selection = textCursor();
    if (selection.hasSelection())
        forEachRun(*document(), selection.selectionStart(), selection.selectionEnd(),
                   [&](int, int, const QTextCharFormat &format) { merge(styleOf(format)); });
    // No run was merged: nothing is selected, or just a paragraph end. The current format stands
    // in.
    if (first)
        merge(styleOf(currentCharFormat()));
    // Line values come from a single paragraph, the one at the cursor's position, even when the
    // selection touches others.
    const CLineData line = lineOf(selection.blockFormat());
    common.align = line.m_align;
    common.lineSpacing = line.m_spacing;
    return common;
}

void GlyphEdit::insertFromMimeData(const QMimeData *source)
{
    // Inserted with the current format, so that pasted text carries a stored style as typed text
    // does.
    if (const QString text = TextOf(*source); !text.isEmpty())
        textCursor().insertText(text, currentCharFormat());
}
