/*
 * Lays a set of default looks over a box and the text in it, choosing the set by the direction of
 * writing or by the kind that the caller names.
 */
#include "editor/document/ProfileInfo.h"
#include "editor/text/DrawEdit.h"
#include "editor/text/TextStyle.h"

void CDrawEdit::InitDefaults(const CProfileInfo &defaults)
{
    const bool vertical = m_direction != TextDirection::Horizontal;
    ApplyDefaultTextStyle(vertical ? TextDefaultsOf::Vertical : TextDefaultsOf::General, defaults);
}

void CDrawEdit::ApplyDefaultTextStyle(TextDefaultsOf kind, const CProfileInfo &defaults)
{
    // Kinds without a case of their own share the looks of the plain text box.
    const auto box = [kind] {
        switch (kind) {
        case TextDefaultsOf::Vertical:
            return DefaultsOf::VerticalTextBox;
        case TextDefaultsOf::Quick:
            return DefaultsOf::QuickText;
        case TextDefaultsOf::External:
            return DefaultsOf::ExternalText;
        case TextDefaultsOf::Date:
            return DefaultsOf::Date;
        case TextDefaultsOf::Balloon:
            return DefaultsOf::Balloon;
        default:
            return DefaultsOf::TextBox;
        }
    };
    ApplyProfileStyle(defaults.texts[kind], defaults.objects[box()]);
}

void CDrawEdit::ApplyProfileStyle(const TextStyleSet &text, const ObjectStyle &box)
{
    // Asked before size and margins change, since both go into the size it compares with.
    const bool unsized = IsUnsized();
    SetStyle(box);
    // Whatever kind of fill the style brought, a filled box ends up solid.
    SetFillType(IsFillOn() ? FillKind::Solid : FillKind::None);
    m_textStyle = text.style;
    m_textStyle.font.SetPointSize(m_textStyle.pointSize);
    m_margins = {text.margins[0], text.margins[1], text.margins[2], text.margins[3]};
    m_wrap = text.wrap;
    // Stored numbers are forced into the range of the enum: 7 becomes 2, -1 becomes 0.
    m_fitMode = TextFit(std::clamp(text.fitMode, 0, 2));
    m_vAlign = VAlign(std::clamp(text.vAlign, 0, 2));
    m_verticalOptions = quint16(text.flags);
    m_vectText.SetCharAttributes(AllAttributes(CharStyleOf(m_textStyle)));
    m_vectText.SetCharAttributes({.lineSpacing = m_textStyle.lineSpacing / 100.0});
    // Comes after the style was replaced, because it also writes the alignment into that style.
    SetHorizontalAlignment(HAlign(std::clamp(text.hAlign, 0, 2)));
    if (unsized)
        InitRectFromFont();
}
