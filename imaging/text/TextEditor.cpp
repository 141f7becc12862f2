/*
 * Edits a styled text: keeps caret, anchor and typing style, and turns key, mouse and input method
 * events into movements and changes. Movements end in SetCaret, which derives the selection and
 * the style from the new place. Typed text and deletions go through InsertText and Delete, which
 * call Begin before they touch the text, so that beforeChange meets the state to return to. A
 * composition stays outside these steps until EndComposition inserts it like typed text.
 */
#include "imaging/text/TextEditor.h"

#include "imaging/text/CharMetrics.h"
#include "platform/DroppedFiles.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QTextCharFormat>

namespace {

const QColor SelectionColor(180, 200, 240, 200);
const QColor ClauseColor(255, 214, 102, 160);

// UTF-16 units, in which input methods count; a character beyond 16 bits takes two.
int unitsOf(const CCharData &c)
{
    return c.m_code > 0xFFFF ? 2 : 1;
}

bool typesText(const QKeyEvent &key)
{
    const QString text = key.text();
    // AltGr arrives as Control with Alt on Windows, and it types characters, so only Control
    // without Alt makes a command.
    const bool command = key.modifiers() & Qt::ControlModifier && !(key.modifiers() & Qt::AltModifier);
    return !command && !text.isEmpty() && (text[0].isPrint() || text[0] == u'\t');
}

// Japanese has no blanks between its words: kanji, hiragana, katakana and letters with digits make one each.
int kindOf(const CCharData &character)
{
    const char32_t c = character.m_code;
    constexpr int letters = 0, other = 1, firstScript = 2;
    constexpr char32_t prolonged = 0x30FC; // ー
    // Its Unicode script is Common, so without this コーヒー would fall apart at each ー.
    if (c == prolonged)
        return firstScript + QChar::Script_Katakana;
    if (QChar::isDigit(c) || QChar::script(c) == QChar::Script_Latin)
        return letters;
    return QChar::isLetter(c) ? firstScript + QChar::script(c) : other;
}

// Needs a valid index. In 12円です the word at 0 is {0, 2}, at 2 it is {2, 3} and at 3 it is {3, 5}.
TextRange wordAt(const CVectText &text, int index)
{
    const auto &chars = text.Chars();
    TextRange word{index, index + 1};
    while (word.first > 0 && kindOf(chars[word.first - 1]) == kindOf(chars[index]))
        --word.first;
    while (word.end < text.Count() && kindOf(chars[word.end]) == kindOf(chars[index]))
        ++word.end;
    return word;
}

} // namespace

TextEditor::TextEditor(CVectText &text, const CCharData &style) : m_text(text), m_style(style)
{
    // Takes the look of the last character if there is one; the given style remains only for an
    // empty text.
    SetCaret({text.Count()});
}

void TextEditor::SetFrame(const TextFrame &frame)
{
    m_frame = frame;
    // The text may have become shorter in the meantime. A clause whose start lies beyond the new
    // end counts as empty.
    m_caret.index = std::min(m_caret.index, m_text.Count());
    m_anchor = std::min(m_anchor, m_text.Count());
    m_clause.end = std::min(m_clause.end, m_text.Count());
}

// One call covers a run of equal steps: three letters typed in a row give one, and a caret
// movement between them, which resets m_step, gives a second. Step::Other is announced each time.
void TextEditor::Begin(Step step)
{
    if (beforeChange && (step == Step::Other || step != m_step))
        beforeChange();
    m_step = step;
}

// ---- Caret

int TextEditor::LineOf(TextCaret caret) const
{
    const TextLayout &layout = Layout();
    if (layout.lines.empty())
        return -1;
    // At a wrap the same index is the end of one line and the start of the next; atLineEnd picks
    // the former.
    if (caret.atLineEnd && caret.index > 0)
        return layout.chars[caret.index - 1].line;
    return caret.index < m_text.Count() ? layout.chars[caret.index].line : int(layout.lines.size()) - 1;
}

// The coordinate along the line, x or y by direction. At the start of a line the character before
// belongs to another line, so the line's own start counts.
double TextEditor::PlaceOf(TextCaret caret) const
{
    const TextLayout &layout = Layout();
    const int line = LineOf(caret);
    if (line < 0)
        return m_frame.isVertical() ? m_frame.rect.top : m_frame.rect.left;
    if (caret.index > layout.lines[line].first)
        return layout.chars[caret.index - 1].end;
    return layout.lines[line].start;
}

// The caret goes before the first character whose middle lies beyond along: on a cell from 0 to 42
// a place of 20 gives its front and 30 its back. A place beyond all of them gives the end of the
// line.
TextCaret TextEditor::NearestInLine(int index, double along) const
{
    const TextLayout &layout = Layout();
    const TextLayout::Line &line = layout.lines[index];
    const auto begin = layout.chars.begin() + line.first, end = layout.chars.begin() + line.end;
    const auto hit = std::find_if(begin, end, [&](const TextLayout::Char &c) { return along < (c.start + c.end) / 2; });
    int at = int(hit - layout.chars.begin());
    if (at == line.end && at > line.first && m_text.Chars()[at - 1].IsLineBreak())
        --at; // before the break
    // The flag is set only where the line was wrapped and the index also begins the next one.
    return {at, at == line.end && at < m_text.Count()};
}

TextCaret TextEditor::CharNearPoint(QPointF at) const
{
    const TextLayout &layout = Layout();
    if (layout.lines.empty())
        return {};
    int nearest = 0;
    double least = std::numeric_limits<double>::max();
    for (int i = 0; i < int(layout.lines.size()); ++i) {
        const TextLayout::Line &line = layout.lines[i];
        // Negative within a line, positive outside: with edge 100 and thickness 40 a point at 130
        // gives -10 and one at 150 gives 10. The least wins, so a point beside the text still
        // finds a line.
        const double distance = std::abs(AcrossOf(at) - (line.edge + line.thickness / 2.0)) - line.thickness / 2.0;
        if (distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return NearestInLine(nearest, AlongOf(at));
}

// Unlike CharNearPoint this needs a real hit and answers -1 beside the text.
int TextEditor::CharAtPoint(QPointF at) const
{
    const TextLayout &layout = Layout();
    for (int i = 0; i < m_text.Count(); ++i)
        if (layout.CellOf(i).toRectF().contains(at))
            return i;
    return -1;
}

void TextEditor::SetCaret(TextCaret caret, bool extendSelection)
{
    caret.index = std::clamp(caret.index, 0, m_text.Count());
    // Behind a break the caret begins the next line; the flag would hold it on the one before.
    if (caret.index > 0 && m_text.Chars()[caret.index - 1].IsLineBreak())
        caret.atLineEnd = false;
    m_caret = caret;
    if (!extendSelection)
        m_anchor = caret.index;
    m_text.SetSelection({std::min(m_anchor, caret.index), std::max(m_anchor, caret.index)});
    // Ends the run of typing and forgets the column. Callers that go on with either set it again
    // afterwards.
    m_step = Step::None;
    m_column.reset();
    if (m_text.IsEmpty())
        return;
    // The look comes from the character before the caret, but at the start of a paragraph from the
    // one behind: in ab, break, cd index 2 takes b and index 3 takes c. After a final break only
    // the break itself is left to ask.
    const TextRange paragraph = ParagraphAt(caret.index);
    m_style =
        m_text.Chars()[std::min(caret.index > paragraph.first ? caret.index - 1 : caret.index, m_text.Count() - 1)];
}

TextRange TextEditor::ParagraphAt(int index) const
{
    int within = 0;
    const int line = m_text.FindLineOfChar(index, &within);
    return {index - within, index - within + m_text.Lines()[line].m_count};
}

void TextEditor::MoveCaret(CaretMove move, bool extend)
{
    const TextLayout &layout = Layout();
    const int line = LineOf(m_caret);
    if (line < 0)
        return;
    switch (move) {
    case CaretMove::Back:
        // This can be -1; SetCaret clamps it.
        return SetCaret({m_caret.index - 1}, extend);
    case CaretMove::Forward:
        return SetCaret({m_caret.index + 1}, extend);
    case CaretMove::PreviousLine:
    case CaretMove::NextLine: {
        const int target = line + (move == CaretMove::NextLine ? 1 : -1);
        if (target < 0 || target >= int(layout.lines.size()))
            return;
        // The place where the movement across lines began, so that a short line in between does
        // not pull the caret aside for good. SetCaret clears it, hence the assignment after the
        // call.
        const double column = m_column.value_or(PlaceOf(m_caret));
        SetCaret(NearestInLine(target, column), extend);
        m_column = column;
        return;
    }
    case CaretMove::LineStart: { // from there on to the line before
        const bool there = m_caret.index == layout.lines[line].first;
        return SetCaret({layout.lines[there && line > 0 ? line - 1 : line].first}, extend);
    }
    case CaretMove::LineEnd: {
        // A place beyond all characters gives the end. If the caret is there already, it goes to
        // the end of the next line.
        const TextCaret end = NearestInLine(line, std::numeric_limits<double>::max());
        const bool more = end == m_caret && line + 1 < int(layout.lines.size());
        return SetCaret(more ? NearestInLine(line + 1, std::numeric_limits<double>::max()) : end, extend);
    }
    }
}

QLineF TextEditor::CaretLine() const
{
    const TextLayout &layout = Layout();
    const int index = LineOf(m_caret);
    if (index >= 0) {
        const TextLayout::Line &line = layout.lines[index];
        const double at = PlaceOf(m_caret);
        return m_frame.isVertical() ? QLineF(line.edge, at, line.edge + line.thickness, at)
                                    : QLineF(at, line.edge, at, line.edge + line.thickness);
    }
    // An empty text: where the first character will come.
    const int height = heightOfPoints(m_style.m_size);
    const Rect &rect = m_frame.rect;
    if (m_frame.isVertical()) {
        // The first column of right-to-left text stands at the right edge.
        const int x = m_frame.direction == TextDirection::VerticalRightToLeft ? rect.right - height : rect.left;
        return QLineF(x, rect.top, x + height, rect.top);
    }
    const LineAlign align = m_text.Lines().front().m_align;
    const int x = align == LineAlign::Left ? rect.left : align == LineAlign::Right ? rect.right : rect.center().x();
    return QLineF(x, rect.top, x, rect.top + height);
}

// ---- Changes

bool TextEditor::SetCharAttributes(const CharAttributes &values)
{
    if (m_text.HasSelection() || values.changesLines()) {
        Begin(Step::Other);
        if (m_text.HasSelection())
            return m_text.SetCharAttributes(values);
        // Without a selection the text would give character values to all its characters, so only
        // the line values are handed on. The character values go to the style of what is typed
        // next.
        CharAttributes lines{.lineSpacing = values.lineSpacing, .align = values.align};
        m_text.SetCharAttributes(lines);
    }
    values.ApplyTo(m_style);
    return values.changesChars() || values.changesLines();
}

bool TextEditor::Delete(TextRange range, Step step)
{
    // Backspace at the start asks for {-1, 0} and Delete at the end for one past it; both become
    // empty and open no step.
    range = {std::max(0, range.first), std::min(range.end, m_text.Count())};
    if (range.isEmpty())
        return false;
    Begin(step);
    // Typing goes on in the look of what went.
    const CCharData style = m_text.HasSelection() ? m_text.Chars()[range.first] : m_style;
    m_text.DeleteRange(range);
    SetCaret({range.first});
    // SetCaret has just replaced the style and the step. Without putting them back, typing would
    // change its look and each deletion would be a step of its own.
    m_style = style;
    m_step = step;
    return true;
}

bool TextEditor::DeleteAtCaret()
{
    if (m_text.HasSelection())
        return Delete(m_text.Selection(), Step::Other);
    return Delete({m_caret.index, m_caret.index + 1}, Step::Deleting);
}

bool TextEditor::BackspaceAtCaret()
{
    if (m_text.HasSelection())
        return Delete(m_text.Selection(), Step::Other);
    return Delete({m_caret.index - 1, m_caret.index}, Step::Deleting);
}

bool TextEditor::InsertText(const QString &text)
{
    // EndComposition calls back here, but by then there is no composition left.
    EndComposition();
    if (text.isEmpty())
        return false;
    // A word is what one takes back.
    if (std::exchange(m_afterBlank, text.back() == u' ' || text.back() == u'　') && !text.front().isSpace())
        m_step = Step::None;
    // Delete opens a step that covers the insertion too. Without a selection, a break or more than
    // two units make a step of their own; two units can still be a single character.
    if (m_text.HasSelection())
        Delete(m_text.Selection(), Step::Other);
    else
        Begin(text.size() > 2 || text == u"\n" ? Step::Other : Step::Typing);
    // Read after the deletion, which leaves the look of what went.
    const CCharData style = m_style;
    const int line = m_text.FindLineOfChar(m_caret.index);
    const size_t lines = m_text.Lines().size();
    const int count = m_text.InsertString(m_caret.index, text, style);
    // New paragraphs go on as the one they were made from.
    const CLineData format = m_text.Lines()[line];
    // Inserting a, break, b, break, c adds two lines, and the two after line get its format.
    for (size_t added = 1; added <= m_text.Lines().size() - lines; ++added)
        m_text.SetLineFormat(line + int(added), format.m_align, format.m_spacing);
    // With the flag the caret stays behind the last character typed even where the line wraps.
    SetCaret({m_caret.index + count, true});
    m_style = style;
    m_step = Step::Typing;
    return count > 0;
}

bool TextEditor::Copy() const
{
    QString text = m_text.GetString(m_text.Selection());
    // A break at either edge is left out, so a selection of one break alone copies nothing and
    // leaves the clipboard as it is.
    if (text.startsWith(u'\n'))
        text.remove(0, 1);
    if (text.endsWith(u'\n'))
        text.chop(1);
    if (text.isEmpty())
        return false;
    QGuiApplication::clipboard()->setText(text);
    return true;
}

bool TextEditor::Paste()
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    const QString text = data ? TextOf(*data) : QString();
    if (text.isEmpty())
        return false;
    // Reset on both sides, so that even a short paste joins neither the typing before it nor that
    // after it.
    m_step = Step::None;
    const bool pasted = InsertText(text);
    m_step = Step::None;
    return pasted;
}

// ---- Events

bool TextEditor::OnEvent(QEvent &event)
{
    switch (event.type()) {
    case QEvent::ShortcutOverride: { // these keys are ours before they are a menu's
        // The codes from Backspace to Down include Return, Enter, Delete, Home and End. Accepting
        // the event makes Qt deliver the key as a key press instead of a shortcut.
        const auto &key = static_cast<QKeyEvent &>(event);
        const bool wanted = typesText(key) || key.matches(QKeySequence::Copy) || key.matches(QKeySequence::Cut) ||
                            key.matches(QKeySequence::Paste) || key.matches(QKeySequence::SelectAll) ||
                            (key.key() >= Qt::Key_Backspace && key.key() <= Qt::Key_Down);
        event.setAccepted(wanted);
        return wanted;
    }
    case QEvent::KeyPress:
        return OnKey(static_cast<QKeyEvent &>(event));
    case QEvent::InputMethod:
        HandleImeComposition(static_cast<QInputMethodEvent &>(event));
        event.accept();
        return true;
    case QEvent::InputMethodQuery: {
        auto &query = static_cast<QInputMethodQueryEvent &>(event);
        // The event can ask for several values at once; the loop ends when the bit is shifted out.
        for (quint32 bit = 1; bit; bit <<= 1)
            if (query.queries() & bit)
                query.setValue(Qt::InputMethodQuery(bit), InputMethodQuery(Qt::InputMethodQuery(bit)));
        event.accept();
        return true;
    }
    case QEvent::MouseButtonPress: {
        const auto &mouse = static_cast<QMouseEvent &>(event);
        if (mouse.button() != Qt::LeftButton)
            return false;
        // Comes first because it changes the text and layout in which the point is looked up.
        EndComposition();
        SetCaret(CharNearPoint(mouse.position()), mouse.modifiers() & Qt::ShiftModifier);
        m_dragging = true;
        return true;
    }
    case QEvent::MouseButtonDblClick: {
        const int index = CharAtPoint(static_cast<QMouseEvent &>(event).position());
        if (index < 0 || m_text.Chars()[index].IsLineBreak())
            return true;
        EndComposition();
        const TextRange word = wordAt(m_text, index);
        // The first call sets the anchor, the second extends from it.
        SetCaret({word.first});
        SetCaret({word.end}, true);
        return true;
    }
    case QEvent::MouseMove:
        if (m_dragging)
            SetCaret(CharNearPoint(static_cast<QMouseEvent &>(event).position()), true);
        return m_dragging;
    case QEvent::MouseButtonRelease:
        return std::exchange(m_dragging, false);
    default:
        return false;
    }
}

// Which way an arrow leads follows from the way the lines run.
CaretMove TextEditor::MoveOfArrow(int key) const
{
    // In right-to-left columns the next line is to the left.
    const bool fromRight = m_frame.direction == TextDirection::VerticalRightToLeft;
    switch (key) {
    case Qt::Key_Left:
        return !m_frame.isVertical() ? CaretMove::Back : fromRight ? CaretMove::NextLine : CaretMove::PreviousLine;
    case Qt::Key_Right:
        return !m_frame.isVertical() ? CaretMove::Forward : fromRight ? CaretMove::PreviousLine : CaretMove::NextLine;
    case Qt::Key_Up:
        return m_frame.isVertical() ? CaretMove::Back : CaretMove::PreviousLine;
    case Qt::Key_Down:
        return m_frame.isVertical() ? CaretMove::Forward : CaretMove::NextLine;
    case Qt::Key_Home:
        return CaretMove::LineStart;
    default:
        return CaretMove::LineEnd;
    }
}

bool TextEditor::OnKey(const QKeyEvent &key)
{
    // With a selection the key is used up even if there was nothing to copy.
    if (key.matches(QKeySequence::Copy))
        return Copy() || m_text.HasSelection();
    if (key.matches(QKeySequence::Cut))
        return Cut() || m_text.HasSelection();
    if (key.matches(QKeySequence::Paste)) {
        Paste();
        return true;
    }
    if (key.matches(QKeySequence::SelectAll)) {
        SetCaret({});
        SetCaret({m_text.Count()}, true);
        return true;
    }
    // Must come before the switch, where the same keys stop at the line.
    if (key.modifiers() & Qt::ControlModifier && (key.key() == Qt::Key_Home || key.key() == Qt::Key_End)) {
        SetCaret({key.key() == Qt::Key_Home ? 0 : m_text.Count()}, key.modifiers() & Qt::ShiftModifier);
        return true;
    }
    switch (key.key()) {
    case Qt::Key_Home:
    case Qt::Key_End:
    case Qt::Key_Left:
    case Qt::Key_Up:
    case Qt::Key_Right:
    case Qt::Key_Down:
        MoveCaret(MoveOfArrow(key.key()), key.modifiers() & Qt::ShiftModifier);
        return true;
    case Qt::Key_Backspace:
        BackspaceAtCaret();
        return true;
    case Qt::Key_Delete:
        DeleteAtCaret();
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        InsertText(QStringLiteral("\n"));
        return true;
    case Qt::Key_Escape:
        // Without extending, the anchor joins the caret and the selection goes.
        SetCaret(m_caret);
        return true;
    default:
        return typesText(key) && (InsertText(key.text()), true);
    }
}

// ---- Input method

void TextEditor::HandleImeComposition(const QInputMethodEvent &event)
{
    const CCharData style = m_style;
    // The order matters: the old composition goes first, then the text to be replaced, then the
    // committed text comes in, and the new composition follows behind it. Caret and anchor are set
    // directly because SetCaret would end the run of typing.
    if (m_text.HasComposition()) {
        const int start = m_text.Composition().first;
        m_text.DeleteComposingChars();
        m_caret = {start};
        m_anchor = start;
    }
    m_clause = {};
    if (event.replacementLength() > 0) { // the method takes back what it gave before
        // Turns an offset in units from the caret into an index: -2 with a character beyond 16
        // bits before the caret leads one character back.
        const auto indexAt = [&](int units) {
            int index = m_caret.index;
            for (; units < 0 && index > 0; --index)
                units += unitsOf(m_text.Chars()[index - 1]);
            for (; units > 0 && index < m_text.Count(); ++index)
                units -= unitsOf(m_text.Chars()[index]);
            return index;
        };
        const int from = event.replacementStart();
        Delete({indexAt(from), indexAt(from + event.replacementLength())}, Step::Other);
        m_style = style;
    }
    if (!event.commitString().isEmpty())
        InsertText(event.commitString());
    if (event.preeditString().isEmpty())
        return;

    if (m_text.HasSelection())
        Delete(m_text.Selection(), Step::Other);
    const int start = m_caret.index;
    const int count = m_text.InsertComposition(start, event.preeditString(), m_style);
    m_caret = {start + count};
    m_anchor = m_caret.index;
    for (const QInputMethodEvent::Attribute &a : event.attributes()) {
        if (a.type == QInputMethodEvent::Cursor)
            m_caret = {start + std::clamp(a.start, 0, count)};
        // A background sets a clause apart from the rest; one over the whole composition sets
        // nothing apart and is ignored. Of six characters with the first two marked the clause is
        // {start, start + 2}.
        const bool marked = a.type == QInputMethodEvent::TextFormat &&
                            a.value.value<QTextFormat>().toCharFormat().background().style() != Qt::NoBrush;
        if (marked && a.length < count)
            m_clause = {start + a.start, start + std::min(count, a.start + a.length)};
    }
    m_anchor = m_caret.index;
}

// Takes the characters out and inserts them again as typed text, so that they pass through Begin
// like other insertions.
void TextEditor::EndComposition()
{
    if (!m_text.HasComposition())
        return;
    const TextRange range = m_text.Composition();
    QString text;
    for (int i = range.first; i < range.end; ++i)
        text += QChar::fromUcs4(m_text.Chars()[i].m_code);
    m_text.DeleteComposingChars(); // so that the step before shows the text without it
    m_clause = {};
    m_caret = {range.first};
    m_anchor = range.first;
    InsertText(text);
}

QVariant TextEditor::InputMethodQuery(Qt::InputMethodQuery query) const
{
    // The method is told of this paragraph only, and positions are UTF-16 units from its start.
    // GetString leaves the composition out, so a caret within it reports where it began.
    const TextRange paragraph = ParagraphAt(m_caret.index);
    const auto units = [&](int index) { return int(m_text.GetString({paragraph.first, index}).size()); };
    switch (query) {
    case Qt::ImEnabled:
        return true;
    case Qt::ImCursorRectangle:
    case Qt::ImAnchorRectangle: {
        const QLineF line = CaretLine();
        QRectF place = QRectF(line.p1(), line.p2()).normalized();
        // Candidates stand below this. Where lines run downwards they would cover what is converted.
        if (m_frame.isVertical())
            for (int i = m_caret.index; i < m_text.Composition().end; ++i)
                place |= Layout().CellOf(i).toRectF();
        return place;
    }
    case Qt::ImSurroundingText:
        return m_text.GetString(paragraph);
    case Qt::ImCursorPosition:
        return units(m_caret.index);
    case Qt::ImAnchorPosition:
        // An anchor in an earlier paragraph is brought to the start of this one.
        return units(std::max(m_anchor, paragraph.first));
    case Qt::ImCurrentSelection:
        return m_text.GetString(m_text.Selection());
    default:
        return {};
    }
}

void TextEditor::DrawSelection(QPainter &painter) const
{
    const TextLayout &layout = Layout();
    const auto mark = [&](TextRange range, const QColor &color) {
        // Fills one rectangle a line, from the cell of the first marked character to that of the
        // last one in the same line, then goes on with the next line.
        for (int i = range.first; i < range.end;) {
            const TextLayout::Line &line = layout.lines[layout.chars[i].line];
            const int end = std::min(range.end, line.end);
            const Rect from = layout.CellOf(i), to = layout.CellOf(end - 1);
            Rect cell(from.left, from.top, to.right, to.bottom);
            if (m_text.Chars()[end - 1].IsLineBreak()) // shows, though it takes no room
                (m_frame.isVertical() ? cell.bottom : cell.right) += line.thickness / 4;
            painter.fillRect(cell.toRectF(), color);
            i = end;
        }
    };
    mark(m_text.Selection(), SelectionColor);
    mark(m_clause, ClauseColor);
}
