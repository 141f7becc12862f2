#pragma once

#include "imaging/text/VectText.h"

#include <QLineF>
#include <QPointF>

#include <functional>

class QEvent;
class QInputMethodEvent;
class QKeyEvent;
class QPainter;

// A place between two characters. Where a line wraps, the end of one line and the beginning of the next
// are the same place: atLineEnd tells which of them is meant.
struct TextCaret
{
    int index = 0;
    bool atLineEnd = false;
    bool operator==(const TextCaret &) const = default;
};

enum class CaretMove { Back, PreviousLine, Forward, NextLine, LineStart, LineEnd };

// Typing into a text where it stands: caret, selection, clipboard and input method. It knows no window: the
// host passes events on, with positions in the text's own 0.1 mm, lays the text out again after a change and draws.
class TextEditor
{
public:
    TextEditor(CVectText &text, const CCharData &style);

    // Where the text lies now; after every change of the box, and of the text by others.
    void SetFrame(const TextFrame &frame);

    // Called before a change that the user would undo by itself: the first of some typed characters, a paste, ...
    std::function<void()> beforeChange;

    // Keys, mouse buttons and moves, input method with its queries. True: taken.
    bool OnEvent(QEvent &event);

    TextCaret Caret() const { return m_caret; }
    void SetCaret(TextCaret caret, bool extendSelection = false);
    void MoveCaret(CaretMove move, bool extendSelection = false);
    QLineF CaretLine() const;                  // from edge to edge of its line
    int CharAtPoint(QPointF at) const;         // -1: none
    TextCaret CharNearPoint(QPointF at) const; // where a click there puts the caret

    // What a typed character looks like: as the one before the caret, until something else is chosen.
    const CCharData &TypingStyle() const { return m_style; }
    // To the selection, or without one to what is typed next.
    bool SetCharAttributes(const CharAttributes &values);

    bool InsertText(const QString &text);
    bool DeleteAtCaret();
    bool BackspaceAtCaret();
    bool Copy() const;
    bool Cut() { return Copy() && DeleteAtCaret(); }
    bool Paste();
    void EndComposition(); // the unfinished text stays as it is

    // Below the characters: draw it before the text.
    void DrawSelection(QPainter &painter) const;

private:
    enum class Step { None, Typing, Deleting, Other };
    void Begin(Step step);
    bool Delete(TextRange range, Step step);
    bool OnKey(const QKeyEvent &key);
    CaretMove MoveOfArrow(int key) const;
    void HandleImeComposition(const QInputMethodEvent &event);
    QVariant InputMethodQuery(Qt::InputMethodQuery query) const;

    const TextLayout &Layout() const { return m_text.Layout(m_frame); }
    int LineOf(TextCaret caret) const;
    double PlaceOf(TextCaret caret) const; // along its line
    TextCaret NearestInLine(int line, double along) const;
    double AlongOf(QPointF at) const { return m_frame.isVertical() ? at.y() : at.x(); }
    double AcrossOf(QPointF at) const { return m_frame.isVertical() ? at.x() : at.y(); }
    TextRange ParagraphAt(int index) const;

    CVectText &m_text;
    TextFrame m_frame;
    TextCaret m_caret;
    int m_anchor = 0; // the other end of the selection
    CCharData m_style;
    TextRange m_clause;             // the part of the composition that is being converted
    std::optional<double> m_column; // kept while the caret moves from line to line
    Step m_step = Step::None;
    bool m_afterBlank = false; // the last character typed
    bool m_dragging = false;
};
