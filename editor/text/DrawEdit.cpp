/*
 * Builds text boxes, copies their attributes and reads or changes their text and its look. The
 * look is kept twice: per character in m_vectText, and in m_textStyle, which serves an empty box
 * and text that is set anew. Changes that can alter the room a text needs run inside ChangeText,
 * which asks before the change whether the box hugs its text and lets the box follow afterwards.
 * While a typing session is open, looks are set through its editor, and with nothing selected the
 * getters report what the next typed character will get.
 */
#include "editor/text/DrawEdit.h"

#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/DrawPart.h"
#include "editor/text/TextStyle.h"

using namespace Qt::StringLiterals;

CDrawEdit::CDrawEdit() : CDrawEdit(Rect(), nullptr) {}

CDrawEdit::CDrawEdit(const Rect &position, CDrawDoc *document) : TypedObject(position, document)
{
    SetKind(ObjectKind::TextBox);
    SetLineOn(false);
    SetFillOn(false);
    m_textStyle.font.SetPointSize(m_textStyle.pointSize);
    if (document && position.isEmpty())
        InitRectFromFont();
}

CDrawEdit::~CDrawEdit() = default;

// Of a box that waits for its first character.
QSize CDrawEdit::EmptySize() const
{
    // The small addend lifts a product that falls just short of a whole number: 34.97 becomes 35,
    // while 34.9 stays 34.
    const int side = int(m_textStyle.pointSize * UnitsPerPoint + 0.05);
    return QSize(side, side) + RoomAroundText();
}

void CDrawEdit::InitRectFromFont()
{
    // The top left corner stays. IsUnsized compares with this same size, so an empty box set here
    // counts as one that nobody gave a size.
    SetPosition(Rect(GetPositionRef().topLeft(), EmptySize()));
}

void CDrawEdit::CopyAttributesTo(CDrawObj &target) const
{
    CDrawLayout::CopyAttributesTo(target);
    auto *box = dynamic_cast<CDrawEdit *>(&target);
    // A target that is no text box has by now taken what the base class copies, and nothing more.
    if (!box)
        return;
    box->m_textStyle = m_textStyle;
    const TextRange selection = box->m_vectText.Selection();
    // Selection and length must be read before the next assignment replaces the target's text.
    const int count = box->m_vectText.Count();
    box->m_vectText = m_vectText;
    // Characters of an unfinished input belong to the box being typed in, not to the copy.
    box->m_vectText.DeleteComposingChars();
    // A text that is edited keeps its selection when it only gets its old look back.
    box->m_vectText.SetSelection(box->IsEditing() && box->m_vectText.Count() == count ? selection : TextRange());
    box->m_direction = m_direction;
    box->m_vAlign = m_vAlign;
    box->m_hAlign = m_hAlign;
    box->m_margins = m_margins;
    box->m_wrap = m_wrap;
    box->m_fitMode = m_fitMode;
    box->m_fontShrink = m_fontShrink;
    box->m_padding = m_padding;
    box->m_verticalOptions = m_verticalOptions;
    box->m_resized = m_resized;
    box->m_linked = m_linked;
    box->m_isDateFrame = m_isDateFrame;
    box->m_dateFormat = m_dateFormat;
    box->m_productSums = m_productSums;
    box->m_planForm = m_planForm;
    box->m_labelFlags = m_labelFlags;
    // A copy belongs to no frame. CopyAttributesKeepLinks puts the id back after this has run.
    box->m_ownerId = -1;
}

void CDrawEdit::CopyAttributesKeepLinks(CDrawObj &target) const
{
    CopyAttributesTo(target);
    if (auto *box = dynamic_cast<CDrawEdit *>(&target))
        box->m_ownerId = m_ownerId;
}

Abilities CDrawEdit::GetAbilities() const
{
    Abilities abilities = CDrawLayout::GetAbilities();
    abilities.setFlag(Ability::Rotate, !HasOwner());
    // Without a line or some kind of fill there is nothing but letters, and the box offers no
    // shadow.
    abilities.setFlag(Ability::Shadow, IsLineOn() || IsFillOn() || IsTextureFill() || IsGradationFill());
    return abilities;
}

QString CDrawEdit::GetInfoText() const
{
    const QString kind = IsDateFrame() ? u"日付枠"_s : u"テキスト"_s;
    QString info;
    if (IsTemplatePlaceholder())
        info = u" テンプレート枠 / %1 / %2"_s.arg(kind, GetTemplateInfo().GetCaption());
    else if (IsLinked())
        info = u" リンク / %1 / %2 / %3"_s.arg(kind, GetWorkingFilePath(), GetText());
    else
        info = u" 埋め込み / %1 / %2"_s.arg(kind, GetText());
    const QString more = CDrawLayout::GetInfoText();
    return more.isEmpty() ? info : info + u'\t' + more;
}

// Returns true when the box is gone or its frame has hidden it. A label stays, and the user is
// told so if there is a view.
bool CDrawEdit::DeleteGuarded(EditHost *view)
{
    if (!IsLabel()) {
        // A caption that the user deletes is one that its frame no longer shows.
        auto *part = dynamic_cast<CDrawPart *>(GetRelatedObject());
        if (const std::optional<CaptionLine> line = part ? part->FindCaption(*this) : std::nullopt) {
            part->HideCaption(*line);
            return true;
        }
        return Delete();
    }
    // Only labels get here, so flags 1 name the room and flags 3 the quantity.
    if (view)
        view->ShowMessage(u"%1は削除できません！"_s.arg(m_labelFlags & QuantityLabel ? u"数量"_s : u"部屋名"_s));
    return false;
}

// ---- Text

bool CDrawEdit::SetTextAndStyle(const QString &text, const TEXTSTYLEINFO &style)
{
    m_vectText.DeleteAllChars();
    m_vectText.AppendString(text, CharStyleOf(style));
    // The style holds spacing in percent, the text as a factor: 150 becomes 1.5. This comes after
    // the append so that it reaches the new text.
    m_vectText.SetCharAttributes({.lineSpacing = style.lineSpacing / 100.0, .align = ConvertAlignCode(m_hAlign)});
    return !m_vectText.IsEmpty() || text.isEmpty();
}

void CDrawEdit::SetText(const QString &text)
{
    // Setting the same text again does nothing, so a text of several looks keeps them.
    if (text != GetText())
        ChangeText([&] { SetTextAndStyle(text, m_textStyle); });
}

void CDrawEdit::SetVectText(const CVectText &text)
{
    ChangeText([&] {
        m_vectText = text;
        // Lines that disagree keep their own alignments, and the box keeps its old one.
        if (const std::optional<LineAlign> align = text.GetCommonAlignment())
            SetHorizontalAlignment(ConvertAlignCode(*align));
        TakeStyleFromText();
    });
}

// The box's own style is what an empty box is typed in.
void CDrawEdit::TakeStyleFromText()
{
    if (m_vectText.IsEmpty())
        return;
    ApplyAttributes(m_textStyle, AllAttributes(m_vectText.Chars().front()));
    // The last line with characters decides: spacings of 1.0 and then 1.5 leave 150.
    for (const CLineData &line : m_vectText.Lines())
        if (line.m_count > 0)
            m_textStyle.lineSpacing = qRound(line.m_spacing * 100);
}

void CDrawEdit::ChangeText(const std::function<void()> &change)
{
    // Must be asked first: afterwards the new text would be measured against a box made for the
    // old one. Calls may nest, as in SetPropData; the box then follows after the inner change and
    // again after the outer one.
    const bool hugged = HugsText();
    change();
    TextChanged(hugged);
}

bool CDrawEdit::SetCharAttributes(const CharAttributes &values)
{
    if (!values.changesChars() && !values.changesLines())
        return false;
    // A size that is set counts as the full one, so the points that fitting took off are
    // forgotten.
    if (values.size)
        m_fontShrink = 0;
    ChangeText([&] {
        if (m_typing) {
            m_typing->Editor().SetCharAttributes(values);
        } else {
            // Both change together, so that text set later looks like the text that is there.
            ApplyAttributes(m_textStyle, values);
            m_vectText.SetCharAttributes(values);
        }
    });
    return true;
}

std::optional<int> CDrawEdit::GetCommonSize() const
{
    if (m_typing && !m_vectText.HasSelection())
        return qRound(m_typing->Editor().TypingStyle().m_size);
    return m_vectText.IsEmpty() ? m_textStyle.pointSize : m_vectText.GetCommonSize();
}

double CDrawEdit::GetFontSize() const
{
    // With mixed sizes the smallest stands for all: 10 and 14 points give 10.
    return GetCommonSize().value_or(m_vectText.GetSmallestSize().value_or(m_textStyle.pointSize));
}

QString CDrawEdit::GetFontFaceName() const
{
    if (m_typing && !m_vectText.HasSelection())
        return m_typing->Editor().TypingStyle().m_face;
    // Mixed faces give an empty name; GetTextColor likewise gives an invalid colour.
    return m_vectText.IsEmpty() ? m_textStyle.font.face : m_vectText.GetCommonFaceName().value_or(QString());
}

QColor CDrawEdit::GetTextColor() const
{
    if (m_typing && !m_vectText.HasSelection())
        return m_typing->Editor().TypingStyle().m_color;
    return m_vectText.IsEmpty() ? fromColorRef(m_textStyle.color) : m_vectText.GetCommonColor().value_or(QColor());
}

void CDrawEdit::SetLogFont(const LogFont &font)
{
    // The size in the font is not taken over; SetFontSize sets it, in whole points.
    SetCharAttributes({.face = font.face, .bold = font.IsBold(), .italic = font.italic, .underline = font.underline});
}

void CDrawEdit::SetFontSize(double points)
{
    SetCharAttributes({.size = qRound(points)});
}

// ---- Properties

void CDrawEdit::GetPropData(PROPINFO &info) const
{
    CDrawLayout::GetPropData(info);
    info.SetTextStyle(m_textStyle);
    info.MergeTextRuns(m_vectText);
    info.text = GetText();
    info.hAlign = m_hAlign;
    info.vAlign = m_vAlign;
    info.textDirection = m_direction;
    info.marginLeft = m_margins.left();
    info.marginTop = m_margins.top();
    info.marginRight = m_margins.right();
    info.marginBottom = m_margins.bottom();
    info.wordWrap = m_wrap;
    info.fitMode = m_fitMode;
    if (m_direction != TextDirection::Horizontal)
        info.halfWidthUpright = IsHalfWidthUpright();
}

void CDrawEdit::SetPropData(const PROPINFO &info)
{
    CDrawLayout::SetPropData(info);
    ChangeText([&] {
        SetTextFormat(info);
        const TextRange selection = m_vectText.Selection();
        m_vectText.SetSelection({}); // the pages speak about the whole text
        // An unchanged text is not set again, which would flatten its looks into one. The
        // attributes come after it so that they also reach a new text.
        if (info.text && *info.text != GetText())
            SetTextAndStyle(*info.text, m_textStyle);
        SetCharAttributes(info.GetCharAttributes());
        m_vectText.SetSelection(selection);
    });
}

void CDrawEdit::SetTextFormat(const PROPINFO &info)
{
    // Here and below, a value that is absent from the info leaves the present one.
    m_margins = {info.marginLeft.value_or(m_margins.left()), info.marginTop.value_or(m_margins.top()),
                 info.marginRight.value_or(m_margins.right()), info.marginBottom.value_or(m_margins.bottom())};
    m_wrap = info.wordWrap.value_or(m_wrap);
    m_fitMode = info.fitMode.value_or(m_fitMode);
    m_vAlign = info.vAlign.value_or(m_vAlign);
    SetHorizontalAlignment(info.hAlign.value_or(m_hAlign));
    SetDirection(info.textDirection.value_or(m_direction));
    SetHalfWidthUpright(info.halfWidthUpright.value_or(IsHalfWidthUpright()));
}

bool CDrawEdit::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    // Repainted before and after, because the box may cover another area once it has followed the
    // text.
    Invalidate(view);
    ChangeText([&] {
        SetTextFormat(format);
        SetCharAttributes(format.GetCharAttributes());
    });
    Invalidate(view);
    return true;
}

void CDrawEdit::GetTypingFormat(PROPINFO &info) const
{
    if (!m_typing || m_vectText.HasSelection())
        return;
    const CCharData &next = m_typing->Editor().TypingStyle();
    info.face = next.m_face;
    info.pointSize = qRound(next.m_size);
    info.textColor = next.m_color;
    info.bold = next.m_bold;
    info.italic = next.m_italic;
    info.underline = next.m_underline;
}

void CDrawEdit::SetHorizontalAlignment(HAlign align)
{
    // Box, style and lines each hold the alignment, so it must be changed here and not in the
    // member alone.
    m_hAlign = align;
    m_textStyle.hAlign = int(align);
    m_vectText.SetAllAlignment(ConvertAlignCode(align));
}

void CDrawEdit::RemapIds(const QHash<quint16, quint16> &newIds)
{
    CDrawLayout::RemapIds(newIds);
    // An id that is not in the map stays. No owner, -1, is looked up as 65535 and comes back as -1
    // unless the map has that key.
    m_ownerId = qint16(newIds.value(quint16(m_ownerId), quint16(m_ownerId)));
}
