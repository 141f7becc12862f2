/*
 * Lets the user set the format of texts, either on a disabled edit field that serves as a sample
 * or, in CGlyphDlg, on the text being written. A change in a field goes through Apply into the
 * edit field as a CharAttributes with one value set. The other way round, ShowAttributes fills the
 * fields and blocks Apply meanwhile. SetFormat remembers what the fields show, and
 * GetFormatChanges later tells the difference from that, so SetFormat has to come first.
 */
#include "editor/dialogs/text/TextDialog.h"

#include "common/DialogParts.h"
#include "common/Look.h"
#include "common/Messages.h"
#include "editor/text/TextStyle.h"
#include "platform/Cp932.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace {

// A line break counts as two bytes here, and so does a kana: 1500 kana just fit.
constexpr int maxBytes = 3000; // of a typed text, in code page 932

void addField(QHBoxLayout *row, const QString &caption, QWidget *field)
{
    row->addWidget(MakeLabel(caption, field));
    row->addWidget(field);
}

} // namespace

CTextDialog::CTextDialog(const QString &caption, QWidget *parent) : CDialog2(parent), m_edit(new GlyphEdit)
{
    setWindowTitle(caption);
    m_edit->setMinimumSize(560, 200);
    // Disabled means sample: Preview works in this state alone. CGlyphDlg enables the field again.
    m_edit->setEnabled(false);

    QDialogButtonBox *buttons = MakeOkCancel(this);
    m_ok = buttons->button(QDialogButtonBox::Ok);
    // The rows are made in this order from left to right. The margin fields do not exist before
    // MakeSpacingRow has run, so nothing may read the format earlier.
    InColumn(this, {MakeFontRow(), MakeSpacingRow(), {m_edit, 1}, Space::rows, buttons});
}

QLayout *CTextDialog::MakeFontRow()
{
    m_font.face->setFixedWidth(190);
    m_font.size->setFixedWidth(64);
    m_align = new QButtonGroup(this);

    auto *row = new QHBoxLayout;
    row->setSpacing(Space::inside);
    addField(row, u"フォント(&F):"_s, m_font.face);
    row->addSpacing(Space::rows);
    addField(row, u"サイズ(&S):"_s, m_font.size);
    row->addWidget(new QLabel(u"pt"_s));
    row->addSpacing(Space::rows);
    for (StyleButton *button : {m_font.bold, m_font.italic, m_font.underline})
        row->addWidget(button);
    row->addSpacing(Space::rows);
    for (const auto &[align, icon, tip] : {std::tuple{HAlign::Left, u"text-left"_s, u"左揃え"_s},
                                           {HAlign::Centre, u"text-center"_s, u"中央揃え"_s},
                                           {HAlign::Right, u"text-right"_s, u"右揃え"_s}}) {
        auto *button = new QToolButton;
        button->setIcon(Icon(icon));
        button->setToolTip(tip);
        button->setCheckable(true);
        // Reached by the tab key but not by a click, so a click on an alignment leaves the focus
        // in the text.
        button->setFocusPolicy(Qt::TabFocus);
        // The id is the HAlign value itself; ReadFormat and the click handler cast it back.
        m_align->addButton(button, int(align));
        row->addWidget(button);
    }
    row->addStretch();

    // One value is set in each of these calls and the others stay unset, so a text with mixed
    // looks keeps its other differences.
    connect(m_font.face, &CFontCombo::fontChosen, this, [this](const QString &face) { Apply({.face = face}); });
    connect(m_font.size, &FontSizeCombo::valueCommitted, this, [this](double points) { Apply({.size = int(points)}); });
    // This list reports the end of hovering as an empty face name, where the size list has a
    // signal of its own.
    connect(m_font.face, &CFontCombo::fontHovered, this,
            [this](const QString &face) { face.isEmpty() ? EndPreview() : Preview({.face = face}); });
    connect(m_font.size, &FontSizeCombo::itemHovered, this,
            [this](int index) { Preview({.size = m_font.size->itemText(index).toInt()}); });
    connect(m_font.size, &FontSizeCombo::hoverEnded, this, &CTextDialog::EndPreview);
    connect(m_font.bold, &StyleButton::changed, this, [this](bool on) { Apply({.bold = on}); });
    connect(m_font.italic, &StyleButton::changed, this, [this](bool on) { Apply({.italic = on}); });
    connect(m_font.underline, &StyleButton::changed, this, [this](bool on) { Apply({.underline = on}); });
    connect(m_font.color, &CColorItemButton::colorChosen, this,
            [this](const QColor &color) { Apply({.color = color}); });
    // A click of the user sends idClicked, checking a button from code does not.
    connect(m_align, &QButtonGroup::idClicked, this,
            [this](int align) { Apply({.align = ConvertAlignCode(HAlign(align))}); });
    return row;
}

// The margins are not connected to Apply: the sample does not show them, and ReadFormat picks them
// up when the changes are asked for.
QLayout *CTextDialog::MakeSpacingRow()
{
    m_topMargin = MakeNumber(0, 200, u"mm"_s, 1);
    m_leftMargin = MakeNumber(0, 200, u"mm"_s, 1);
    auto *row = new QHBoxLayout;
    row->setSpacing(Space::inside);
    addField(row, u"カラー(&C):"_s, m_font.color);
    for (const auto &[caption, edit] : {std::pair{u"文字間(&M):"_s, m_font.charSpacing},
                                        {u"行間(&N):"_s, m_font.lineSpacing},
                                        {u"上余白(&T):"_s, m_topMargin},
                                        {u"左余白(&L):"_s, m_leftMargin}}) {
        row->addSpacing(Space::rows);
        addField(row, caption, edit);
    }
    row->addStretch();
    // Fields show percent, characters hold a factor: 150 becomes 1.5.
    connect(m_font.charSpacing, &CNumEdit::valueCommitted, this, [this](double v) { Apply({.spacing = v / 100}); });
    connect(m_font.lineSpacing, &CNumEdit::valueCommitted, this, [this](double v) { Apply({.lineSpacing = v / 100}); });
    return row;
}

void CTextDialog::Preview(const CharAttributes &values)
{
    if (m_edit->isEnabled())
        return;
    // Back to the stored text before storing again. Pointing at 24 and then at 96 would otherwise
    // store the text in size 24, and the original would be lost.
    EndPreview();
    m_edit->StoreText(m_beforePreview.emplace());
    m_edit->Apply(values);
}

void CTextDialog::EndPreview()
{
    // Without a running preview nothing happens, so this may be called at any time.
    if (m_beforePreview)
        m_edit->SetText(*m_beforePreview, {});
    m_beforePreview.reset();
}

void CTextDialog::SetFormat(const PROPINFO &format)
{
    CharAttributes values = format.GetCharAttributes();
    if (format.hAlign)
        values.align = ConvertAlignCode(*format.hAlign);
    ShowAttributes(values);
    ShowNumber(m_topMargin, format.marginTop);
    ShowNumber(m_leftMargin, format.marginLeft);
    // Read back from the fields instead of taking the given format, so that a value which a field
    // shows in a rounded form does not count as a change.
    m_shown = ReadFormat();
}

std::optional<PROPINFO> CTextDialog::GetFormatChanges() const
{
    PROPINFO format = ReadFormat();
    // Values equal to those shown at the start are dropped; nothing is returned when none is left.
    return format.DropSame(m_shown) ? std::optional(format) : std::nullopt;
}

PROPINFO CTextDialog::ReadFormat() const
{
    PROPINFO format;
    m_font.Take(format);
    // With no button checked the alignment stays unset, which stands for texts that differ in it.
    if (m_align->checkedButton())
        format.hAlign = HAlign(m_align->checkedId());
    format.marginTop = ReadNumber(m_topMargin);
    format.marginLeft = ReadNumber(m_leftMargin);
    return format;
}

void CTextDialog::EnableMargins(bool on)
{
    m_topMargin->setEnabled(on);
    m_leftMargin->setEnabled(on);
}

void CTextDialog::EnableParagraphs(bool on)
{
    for (QWidget *field : std::initializer_list<QWidget *>{m_font.bold, m_font.underline, m_font.lineSpacing})
        field->setEnabled(on);
    for (QAbstractButton *button : m_align->buttons())
        button->setEnabled(on);
    // Switches the margins too, so a different setting by EnableMargins has to come after this
    // call.
    EnableMargins(on);
}

void CTextDialog::ShowAttributes(const CharAttributes &values)
{
    // Filling a field may make it report a change. Without this flag the values at the caret would
    // be written back over the selection.
    m_filling = true;
    m_font.Show(values);
    SelectButton(*m_align, values.align ? std::optional(int(ConvertAlignCode(*values.align))) : std::nullopt);
    m_filling = false;
}

void CTextDialog::Apply(const CharAttributes &values)
{
    if (!m_filling)
        m_edit->Apply(values);
}

bool CTextDialog::CheckTextLength()
{
    // The edit field gives single line feeds, the limit counts pairs: 1499 kana and one line break
    // make 2998 + 2 = 3000 bytes and pass.
    if (Cp932::encode(m_edit->toPlainText().replace(u'\n', u"\r\n"_s)).size() <= maxBytes)
        return true;
    AppMessageBox(this, u"文字数が制限を超えているため、挿入できません！"_s, QMessageBox::Warning);
    return false;
}

CGlyphDlg::CGlyphDlg(QWidget *parent) : CTextDialog(u"テキストボックス"_s, parent)
{
    m_edit->setEnabled(true);
    m_edit->setPlaceholderText(u"テキストを入力してください。"_s);
    // Both signals are needed: the caret can move with nothing selected, and a selection can
    // change while the caret stays.
    connect(m_edit, &QTextEdit::cursorPositionChanged, this, &CGlyphDlg::ShowCaret);
    connect(m_edit, &QTextEdit::selectionChanged, this, &CGlyphDlg::ShowCaret);
    connect(m_edit, &QTextEdit::textChanged, this, [this] { m_ok->setEnabled(!m_edit->document()->isEmpty()); });
}

void CGlyphDlg::LoadFromText(const CVectText &text, const CCharData &style)
{
    m_edit->SetText(text, style);
    // Set here as well, so the button is right even if loading an empty text into an empty field
    // reports no change.
    m_ok->setEnabled(!m_edit->document()->isEmpty());
    ShowCaret();
    m_edit->setFocus();
}

std::optional<PROPINFO> CGlyphDlg::GetMarginChanges() const
{
    // No changes at all become an empty PROPINFO, which leaves both margins unset below.
    const PROPINFO changes = GetFormatChanges().value_or(PROPINFO());
    PROPINFO margins;
    margins.marginTop = changes.marginTop;
    margins.marginLeft = changes.marginLeft;
    return margins.marginTop || margins.marginLeft ? std::optional(margins) : std::nullopt;
}

void CGlyphDlg::accept()
{
    // A text that is too long keeps the dialog open, so nothing typed is lost.
    if (CheckTextLength())
        CTextDialog::accept();
}
