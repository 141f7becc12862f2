/*
 * Checks that the text dialogs hand back texts and formats unharmed and change just what was asked
 * for. Most tests load makeText, whose mixed looks would reveal a value spread too far, then work
 * the fields through their signals or clicks and read the result with StoreText. The format test
 * instead compares the fields before and after by SetFormat and GetFormatChanges.
 */
#include "common/Messages.h"
#include "common/NumEdit.h"
#include "editor/dialogs/DialogFixture.h"
#include "editor/dialogs/properties/StyleButton.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/dialogs/text/GlyphEdit.h"
#include "editor/dialogs/text/TextDialog.h"
#include "imaging/text/VectText.h"

using namespace Qt::StringLiterals;

namespace {

CCharData style(const QString &face, int size, const QColor &color = Qt::black)
{
    CCharData character;
    character.m_face = face;
    character.m_size = size;
    // Both colours are set, so the character has one even colour.
    character.m_color = character.m_color2 = color;
    return character;
}

// Two looks, an empty line between, a line to the right with its own spacing.
CVectText makeText()
{
    // Holds what is easily lost on the way through an edit field: a font that is not installed, a
    // character made of two UTF-16 units, an empty line and spacings of a single line.
    CVectText text;
    CCharData wide = style(u"ＭＳ 明朝"_s, 8, Qt::red);
    wide.m_spacing = 1.5;
    text.AppendString(u"大きい", style(u"a font that nobody has"_s, 120, Qt::white));
    text.AppendString(u"字𠮷\n\n", wide);
    text.AppendString(u"end", wide);
    text.SetLineFormat(2, LineAlign::Right, 2.5);
    return text;
}

CVectText textOf(const CGlyphDlg &dialog)
{
    CVectText text;
    dialog.StoreToText(text);
    return text;
}

} // namespace

TEST(GlyphDlg, GivesBackWhatNobodyChanged)
{
    const CVectText text = makeText();
    CGlyphDlg dialog;
    dialog.LoadFromText(text, {});
    EXPECT_TRUE(textOf(dialog) == text);
}

TEST(TextDialog, TheSampleFollowsThePointerInAnOpenList)
{
    CTextDialog dialog;
    const CVectText text = makeText();
    dialog.SetSample(text, {});
    const auto sample = [&] {
        CVectText shown;
        dialog.findChild<GlyphEdit *>()->StoreText(shown);
        return shown;
    };
    auto *size = Field<FontSizeCombo>(dialog, u"サイズ(&S):"_s);
    // No end of hovering comes between the two sizes, so the second preview has to replace the
    // first and the original must still return afterwards.
    for (const int points : {24, 96}) {
        emit size->itemHovered(size->findText(QString::number(points)));
        EXPECT_EQ(sample().GetCommonSize(), points);
    }
    emit size->hoverEnded();
    EXPECT_TRUE(sample() == text);
}

TEST(GlyphDlg, ChangesOneAttributeOfTheSelectionOrOfAll)
{
    CGlyphDlg dialog;
    dialog.LoadFromText(makeText(), {});
    auto *edit = dialog.findChild<GlyphEdit *>();
    auto *size = Field<FontSizeCombo>(dialog, u"サイズ(&S):"_s);
    // Sizes were 120 and 8. With no selection the whole text becomes 8, while the two faces stay
    // different.
    emit size->valueCommitted(8); // nothing is selected
    EXPECT_EQ(textOf(dialog).GetCommonSize(), 8);
    EXPECT_FALSE(textOf(dialog).GetCommonFaceName());

    QTextCursor cursor = edit->textCursor();
    cursor.setPosition(1);
    // Positions 1 to 4 enclose the characters with the indexes 1, 2 and 3.
    cursor.setPosition(4, QTextCursor::KeepAnchor);
    edit->setTextCursor(cursor);
    // Selecting has to refresh the field through ShowCaret.
    EXPECT_EQ(size->GetPoints(), 8);
    dialog.findChild<StyleButton *>()->click();
    const CVectText text = textOf(dialog);
    QString bold;
    for (const CCharData &character : text.Chars())
        bold += character.m_bold ? u'1' : u'0';
    // Ten characters: three, then two and two line breaks, then three. The character of two units
    // counts once.
    EXPECT_EQ(bold, u"0111000000"_s);
}

TEST(GlyphDlg, RefusesTextsThatAreTooLong)
{
    const MessageAnswers answers;
    CGlyphDlg dialog;
    CVectText text;
    // 1500 kana take 3000 bytes and just fit; the letter added below makes 3001.
    text.AppendString(QString(1500, u'あ'), {});
    dialog.LoadFromText(text, {});
    dialog.show();
    dialog.findChild<GlyphEdit *>()->textCursor().insertText(u"a"_s);
    dialog.accept();
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(answers.texts.value(0), u"文字数が制限を超えているため、挿入できません！"_s);
    // Back at 3000 bytes, the same dialog must accept.
    dialog.findChild<GlyphEdit *>()->undo();
    dialog.accept();
    EXPECT_FALSE(dialog.isVisible());
}

TEST(TextDialog, TellsOnlyTheFormatThatWasChanged)
{
    PROPINFO mixed;
    mixed.face = u"ＭＳ 明朝"_s;
    mixed.marginTop = 2.5;
    CTextDialog dialog;
    dialog.SetFormat(mixed);
    EXPECT_TRUE(Field<CNumEdit>(dialog, u"行間(&N):"_s)->IsEmpty());
    // The change is found by comparing fields, so setting the value is enough and no signal has to
    // be sent.
    Field<CNumEdit>(dialog, u"行間(&N):"_s)->SetValue(150);
    const PROPINFO changes = dialog.GetFormatChanges().value_or(PROPINFO());
    EXPECT_EQ(changes.lineSpacing, 150);
    // Face and top margin were given but not touched, so they must not be told either.
    EXPECT_FALSE(changes.face || changes.pointSize || changes.marginTop || changes.bold);
}
