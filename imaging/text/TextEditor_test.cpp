/*
 * Drives a TextEditor as a host would, with key, mouse and input method events, and checks the
 * text, caret and selection that result. The fixture owns the text and the editor that works on
 * it; its helpers turn short calls into events and hand them straight to OnEvent, so no window is
 * needed. The counter steps rises with each beforeChange call and so shows how many undo steps
 * some input makes. Copy and paste go through the application's clipboard, so a QGuiApplication
 * has to exist.
 */
#include "imaging/text/TextEditor.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The advance of one full-width character in these tests, in the text's own units. A frame of 5 *
// Em thus holds five kana in a line, which the expected indices below rely on.
constexpr int Em = 42;

class TextEditing : public testing::Test
{
protected:
    explicit TextEditing(TextDirection direction = TextDirection::Horizontal) : editor(text, style())
    {
        editor.SetFrame({{0, 0, 5 * Em, 5 * Em}, direction});
        editor.beforeChange = [this] { ++steps; };
    }
    static CCharData style()
    {
        CCharData s;
        s.m_face = u"ＭＳ ゴシック"_s;
        return s;
    }
    // Replaces the text directly, not through the editor, and then places the caret without
    // extending, so that no selection is left from before.
    void set(const QString &string, int caret)
    {
        text.DeleteAllChars();
        text.AppendString(string, style());
        editor.SetCaret({caret});
    }
    void key(int code, const QString &typed = {}, Qt::KeyboardModifiers modifiers = {})
    {
        QKeyEvent event(QEvent::KeyPress, code, modifiers, typed);
        editor.OnEvent(event);
    }
    // A new line goes in as the Return key. Other characters carry key code 0, so the editor can
    // only take them from the event's text.
    void type(const QString &string)
    {
        for (const QChar c : string)
            key(c == u'\n' ? int(Qt::Key_Return) : 0, c);
    }
    // With both strings empty this is the event by which an input method gives up its composition.
    void compose(const QString &preedit, const QString &commit = {})
    {
        QInputMethodEvent event(preedit, {});
        event.setCommitString(commit);
        editor.OnEvent(event);
    }
    // The left button is reported as held for moves too, so a move after a press counts as
    // dragging.
    void mouse(QEvent::Type type, QPointF at, Qt::KeyboardModifiers modifiers = {})
    {
        QMouseEvent event(type, at, at, Qt::LeftButton, Qt::LeftButton, modifiers);
        editor.OnEvent(event);
    }
    // The text with the caret in it.
    std::string shown() const
    {
        const int at = editor.Caret().index;
        QString all = text.GetString({0, at}) + u'|' + text.GetString({at, text.Count()});
        return all.replace(u'\n', u'/').toStdString();
    }

    // Has to stand before the editor, which keeps a reference to it: members are constructed in
    // this order and destroyed in reverse.
    CVectText text;
    TextEditor editor;
    int steps = 0;
};

// The same square frame, but the first column is the rightmost one, from 4 * Em to 5 * Em.
class VerticalTextEditing : public TextEditing
{
protected:
    VerticalTextEditing() : TextEditing(TextDirection::VerticalRightToLeft) {}
};

} // namespace

TEST_F(TextEditing, TypesAndDeletes)
{
    type(u"ab\nc"_s);
    EXPECT_EQ(shown(), "ab/c|");
    // The caret goes from 4 to 3, just behind the line break, so Backspace joins the two lines.
    key(Qt::Key_Left);
    key(Qt::Key_Backspace);
    EXPECT_EQ(shown(), "ab|c");
    key(Qt::Key_Delete);
    key(Qt::Key_Delete); // nothing behind
    EXPECT_EQ(shown(), "ab|");
    key(Qt::Key_Home);
    key(Qt::Key_Backspace); // nothing before
    EXPECT_EQ(shown(), "|ab");
    key(Qt::Key_E, u"\x05"_s, Qt::ControlModifier); // a command, not a character
    EXPECT_EQ(shown(), "|ab");
    // Backspace and Delete in a row share one step, and the two presses that find nothing to
    // delete add none.
    EXPECT_EQ(steps, 3) << "ab, the new line and its text, the deletions";
}

TEST_F(TextEditing, InputMethodWorksAtEveryPlaceOfAParagraph)
{
    const QString string = u"あいう\nえおかきくけこ。\n"_s;
    // The bound is inclusive: the last round composes behind the closing line break, in the empty
    // last line.
    for (int at = 0; at <= string.size(); ++at) {
        set(string, at);
        steps = 0;
        compose(u"に"_s);
        compose(u"にほん"_s);
        EXPECT_EQ(text.GetString(), string) << "not typed yet";
        EXPECT_EQ(text.Composition(), (TextRange{at, at + 3}));
        EXPECT_EQ(steps, 0);
        compose(u"日本"_s);
        compose({}, u"日本"_s);
        // The commit takes the place of the composition instead of following it, so the word
        // stands there once and counts as a single step.
        EXPECT_EQ(text.GetString(), QString(string).insert(at, u"日本"_s));
        EXPECT_EQ(editor.Caret().index, at + 2);
        EXPECT_FALSE(text.HasComposition());
        EXPECT_EQ(steps, 1);
    }
    set(string, 1);
    compose(u"x"_s);
    compose({}); // given up
    EXPECT_EQ(text.GetString(), string);
    compose(u"にほん"_s);
    mouse(QEvent::MouseButtonPress, {1, 1}); // a click keeps what stands there
    EXPECT_EQ(shown(), "|あにほんいう/えおかきくけこ。/");
}

TEST_F(TextEditing, SelectionIsReplacedCopiedAndPasted)
{
    set(u"あいう\nえお"_s, 1);
    // Three steps from 1 take in both kana and the line break, hence the range up to 4.
    for (int i = 0; i < 3; ++i)
        key(Qt::Key_Right, {}, Qt::ShiftModifier);
    EXPECT_EQ(text.Selection(), (TextRange{1, 4}));
    key(Qt::Key_C, u"\x03"_s, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"いう"_s) << "without the line break at its end";
    type(u"x"_s);
    EXPECT_EQ(shown(), "あx|えお");
    // The pair \r\n has to arrive as one line break.
    QGuiApplication::clipboard()->setText(u"1\r\n2"_s);
    key(Qt::Key_V, u"\x16"_s, Qt::ControlModifier);
    EXPECT_EQ(shown(), "あx1/2|えお");
    // The press at 0.9 Em is nearest to the end of the first kana, index 1. In the second line the
    // half-width 2 ends at 0.5 Em and the next kana at 1.5 Em, so 1.1 Em is nearer to the latter,
    // index 6.
    mouse(QEvent::MouseButtonPress, {Em * 0.9, 10});
    mouse(QEvent::MouseMove, {Em * 1.1, Em * 1.5});
    EXPECT_EQ(text.Selection(), (TextRange{1, 6})) << "half-width letters";
    key(Qt::Key_X, u"\x18"_s, Qt::ControlModifier);
    EXPECT_EQ(shown(), "あ|お");
}

TEST_F(TextEditing, ADoubleClickTakesAWord)
{
    set(u"床材のフローリング12mm"_s, 0);
    const auto wordAt = [&](double em) {
        mouse(QEvent::MouseButtonDblClick, {em * Em, 10});
        return text.GetString(text.Selection());
    };
    EXPECT_EQ(wordAt(1.5), u"床材"_s);
    EXPECT_EQ(wordAt(2.5), u"の"_s);
    // This word is six characters long and begins at 3 Em, so it runs on into the next line and is
    // still taken whole.
    EXPECT_EQ(wordAt(3.5), u"フローリング"_s);
}

TEST_F(TextEditing, CaretFollowsTheLinesOnScreen)
{
    set(u"あいうえおかきく\nけ"_s, 7); // five characters a line
    key(Qt::Key_Up);
    EXPECT_EQ(editor.Caret().index, 2);
    key(Qt::Key_End);
    // Index 5 is also the beginning of the second line; only the flag keeps the caret, and the
    // Home that follows, on the first.
    EXPECT_EQ(editor.Caret(), (TextCaret{5, true}));
    EXPECT_EQ(editor.CaretLine(), QLineF(5 * Em, 0, 5 * Em, Em)) << "behind the first line, not before the second";
    key(Qt::Key_Home);
    EXPECT_EQ(editor.Caret().index, 0);
    mouse(QEvent::MouseButtonPress, {5 * Em - 1.0, 1.5 * Em});
    EXPECT_EQ(editor.Caret().index, 8) << "right of a line's end: before its break";
    // The last line is only one character long, so the caret has to stop short there. Up then
    // returns to the remembered column, not to the one below.
    key(Qt::Key_Down);
    key(Qt::Key_Up);
    EXPECT_EQ(editor.Caret().index, 8) << "back to the same column";
}

TEST_F(TextEditing, ControlHomeAndEndLeadToTheEndsOfTheText)
{
    set(u"一行目\n二行目\n三行目"_s, 6);
    key(Qt::Key_Home, {}, Qt::ControlModifier);
    EXPECT_EQ(editor.Caret().index, 0);
    key(Qt::Key_End, {}, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(text.Selection(), (TextRange{0, text.Count()}));
}

TEST_F(TextEditing, TypedTextLooksLikeTheOneBeforeOrAsChosen)
{
    set(u"あい\n"_s, 0);
    text.SetLineFormat(0, LineAlign::Centre, 1.5);
    text.SetSelection({0, 1});
    text.SetCharAttributes({.bold = true});
    editor.SetCaret({1});
    type(u"b\n"_s);
    EXPECT_TRUE(text.Chars()[1].m_bold);
    EXPECT_EQ(text.Lines()[1].m_align, LineAlign::Centre);
    EXPECT_EQ(text.Lines()[1].m_spacing, 1.5);
    // There is no selection here, so the size applies only to what is typed next; the character
    // behind the caret keeps its 12.
    editor.SetCharAttributes({.size = 30});
    type(u"c"_s);
    EXPECT_EQ(text.Chars()[3].m_size, 30);
    EXPECT_EQ(text.Chars()[4].m_size, 12);
}

TEST_F(TextEditing, WhatTakesThePlaceOfASelectionLooksLikeIt)
{
    const std::function<void()> ways[] = {[this] { type(u"21"_s); }, [this] { compose(u"に"_s), compose({}, u"二"_s); },
                                          [this] { key(Qt::Key_Delete), type(u"2"_s); }};
    for (const auto &replace : ways) {
        // Selected backwards, the caret stands at 1 behind a character that is not bold. The style
        // must therefore come from the selection, not from what precedes the caret.
        for (const auto &[from, to] : {std::pair(1, 3), std::pair(3, 1)}) {
            set(u"計19円"_s, from);
            editor.SetCaret({to}, true);
            editor.SetCharAttributes({.bold = true});
            replace();
            EXPECT_TRUE(text.Chars()[1].m_bold) << shown();
            EXPECT_FALSE(text.Chars().back().m_bold) << shown();
        }
    }
}

TEST_F(VerticalTextEditing, CandidatesStandBelowWhatIsConverted)
{
    set(u"あい"_s, 2);
    QInputMethodEvent converting(u"台所"_s, {{QInputMethodEvent::Cursor, 0, 1, {}}});
    editor.OnEvent(converting);
    QInputMethodQueryEvent caret(Qt::ImCursorRectangle);
    editor.OnEvent(caret);
    // The composition covers 2 Em to 4 Em and its cursor is at its beginning, yet the rectangle
    // reaches down to its end.
    EXPECT_EQ(caret.value(Qt::ImCursorRectangle).toRectF().bottom(), 4 * Em);
}

TEST_F(VerticalTextEditing, ArrowsFollowTheColumns)
{
    set(u"あいうえおかきくけこ"_s, 1);
    // Columns run from right to left, so Left leads to the next one and keeps the depth: from 1 to
    // 5 + 1.
    key(Qt::Key_Left);
    EXPECT_EQ(editor.Caret().index, 6) << "the next column";
    key(Qt::Key_Down);
    EXPECT_EQ(editor.Caret().index, 7);
    key(Qt::Key_Right);
    EXPECT_EQ(editor.Caret().index, 2);
    EXPECT_EQ(editor.CaretLine(), QLineF(4 * Em, 2 * Em, 5 * Em, 2 * Em));
    mouse(QEvent::MouseButtonPress, {3.5 * Em, 2.9 * Em});
    EXPECT_EQ(editor.Caret().index, 8);
}
