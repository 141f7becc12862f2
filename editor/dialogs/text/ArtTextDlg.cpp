/*
 * Edits the words and the common look of an art text on top of the general text dialog. The
 * constructor fills the sample and the format from the object and remembers the old words.
 * GetChanges later joins the format changes with the new words if they differ. The object itself
 * is not touched; the caller applies the result.
 */
#include "editor/dialogs/text/ArtTextDlg.h"

#include "editor/dialogs/text/GlyphEdit.h"
#include "editor/text/DrawGlyph.h"
#include "editor/text/TextStyle.h"
#include "imaging/text/VectText.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

CArtTextDlg::CArtTextDlg(const CDrawGlyph &text, QWidget *parent)
    : CTextDialog(u"アートテキスト"_s, parent), m_before(text.GetText())
{
    CCharData style = CharStyleOf(text.GetGlyphData().font);
    style.m_underline = false; // it has none
    style.m_color = style.m_color2 = text.GetTextColor();
    CVectText shown;
    shown.AppendString(m_before, style);
    SetSample(shown, style);

    PROPINFO format;
    text.GetPropData(format);
    SetFormat(format);
    EnableParagraphs(false);
    EnableColor(text.IsFillOn());

    m_edit->setEnabled(true);
    m_edit->setPlaceholderText(u"テキストを入力してください。"_s);
    m_edit->installEventFilter(this);
    const auto allowOk = [this] { m_ok->setEnabled(!GetText().trimmed().isEmpty()); };
    connect(m_edit, &QTextEdit::textChanged, this, allowOk);
    // Run once by hand, since the signal comes only with the next edit.
    allowOk();
    m_edit->selectAll();
    m_edit->setFocus();
}

// Art text is one line.
QString CArtTextDlg::GetText() const
{
    // Pasted line breaks become blanks, so "a" and "b" on two lines give "a b".
    return m_edit->toPlainText().replace(u'\n', u' ');
}

std::optional<PROPINFO> CArtTextDlg::GetChanges() const
{
    std::optional<PROPINFO> changes = GetFormatChanges();
    if (GetText() != m_before) {
        // The words may be the only change.
        if (!changes)
            changes.emplace();
        changes->text = GetText();
    }
    return changes;
}

void CArtTextDlg::Apply(const CharAttributes &values)
{
    const QTextCursor selection = m_edit->textCursor();
    QTextCursor none = selection;
    // The look is for the whole text, so nothing is marked while the base class applies it; the
    // user's selection returns afterwards.
    none.clearSelection();
    m_edit->setTextCursor(none);
    CTextDialog::Apply(values);
    m_edit->setTextCursor(selection);
}

bool CArtTextDlg::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_edit && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Return || key == Qt::Key_Enter) {
            if (m_ok->isEnabled())
                accept();
            // Swallowed even while OK is disabled, or the key would insert a line break.
            return true;
        }
    }
    return CTextDialog::eventFilter(watched, event);
}

void CArtTextDlg::accept()
{
    if (CheckTextLength())
        CTextDialog::accept();
}
