/*
 * Edits a text layer as one run of plain words with one font, size and colour, taken from its
 * first block. The constructor keeps a copy of the layer in m_before, and GetText compares the
 * controls with that copy to write back just what differs.
 */
#include "retouch/dialogs/TextDlg.h"

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/NumEdit.h"

#include <QPlainTextEdit>
#include <QShortcut>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

// Joins the blocks without a separator. The constructor and GetText must both use this form, or
// untouched words would look edited.
static QString wordsOf(const TextLayer &text)
{
    QString words;
    for (const TextBlock &block : text.blocks)
        words += block.text;
    return words;
}

CTextDlg::CTextDlg(const TextLayer &text, QWidget *owner)
    : CDialog2(owner), m_before(text), m_words(new QPlainTextEdit), m_font(new CFontCombo), m_size(new CNumEdit),
      m_color(new CColorItemButton)
{
    constexpr QSize room(440, 260);
    constexpr double largest = 1000; // points
    setWindowTitle(InLanguage(u"文字", u"Text"));
    // Both first() here and the one in GetText need at least one block.
    if (m_before.blocks.isEmpty())
        m_before.blocks.append(TextBlock());
    const TextBlock &first = m_before.blocks.first();
    m_words->setPlainText(wordsOf(m_before));
    m_words->selectAll();
    m_words->setTabChangesFocus(true);
    m_font->SetFontName(first.font);
    m_size->SetUnit(u"pt"_s);
    m_size->SetTrimZeros(true);
    m_size->SetStep(1);
    m_size->SetRange(1, largest);
    m_size->SetValueClamped(first.size);
    m_color->SetColor(first.color);

    auto *row = new QHBoxLayout;
    const auto add = [row](const QString &caption, QWidget *field, int stretch = 0) {
        row->addWidget(MakeLabel(caption, field));
        row->addWidget(field, stretch);
    };
    add(InLanguage(u"フォント(&F):", u"&Font:"), m_font, 1);
    add(InLanguage(u"サイズ(&S):", u"&Size:"), m_size);
    add(InLanguage(u"色(&C):", u"&Color:"), m_color);
    MakeColumn(this, {{m_words, 1}, row, MakeOkCancel(this)});
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter}) // alone it begins a new line
        connect(new QShortcut(Qt::CTRL | key, this), &QShortcut::activated, this, &CTextDlg::accept);
    m_words->setFocus();
    resize(room);
}

TextLayer CTextDlg::GetText() const
{
    TextLayer text = m_before;
    const TextBlock first = text.blocks.first();
    // Edited words can no longer be matched to their blocks, so they become a single block with
    // the look of the first.
    if (const QString words = m_words->toPlainText(); words != wordsOf(text)) {
        text.blocks = {first};
        text.blocks.first().text = words;
    }
    // A control that still shows the first block's value changes nothing. With blocks of 12 and 20
    // points, choosing a new font sets it in both and leaves the sizes 12 and 20.
    for (TextBlock &block : text.blocks) {
        if (m_font->GetFontName() != first.font)
            block.font = m_font->GetFontName();
        if (m_size->GetValue() != first.size)
            block.size = m_size->GetValue();
        if (m_color->GetColor() != first.color)
            block.color = m_color->GetColor();
    }
    return text;
}

} // namespace retouch
