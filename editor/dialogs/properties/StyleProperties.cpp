/*
 * Carries values between the default styles and a PROPINFO. Loading sets the values of a text
 * style; applying writes back just those that are set, so a page that was left alone changes
 * nothing.
 */
#include "editor/dialogs/properties/StyleProperties.h"

#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawRect.h"

void LoadTextStyle(PROPINFO &info, const TextStyleSet &text)
{
    info.SetTextStyle(text.style);
    info.hAlign = HAlign(text.hAlign);
    info.vAlign = VAlign(text.vAlign);
    info.marginLeft = text.margins[0];
    info.marginTop = text.margins[1];
    info.marginRight = text.margins[2];
    info.marginBottom = text.margins[3];
    info.fitMode = TextFit(text.fitMode);
}

void ApplyChanges(ObjectStyle &style, const PROPINFO &changes)
{
    // A temporary rectangle takes the old style, then the changes, and gives back the result.
    CDrawRect example({0, 0, 100, 100}, nullptr); // objects know how attributes become a style
    example.SetStyle(style);
    example.SetPropData(changes);
    style = example.GetStyle();
}

void ApplyChanges(TextStyleSet &text, const PROPINFO &changes)
{
    changes.GetTextStyle(text.style);
    text.hAlign = changes.hAlign ? int(*changes.hAlign) : text.hAlign;
    text.vAlign = changes.vAlign ? int(*changes.vAlign) : text.vAlign;
    // Same order as in LoadTextStyle: left, top, right, bottom. With only a top margin of 5 set,
    // {1, 2, 3, 4} becomes {1, 5, 3, 4}.
    text.margins = {changes.marginLeft.value_or(text.margins[0]), changes.marginTop.value_or(text.margins[1]),
                    changes.marginRight.value_or(text.margins[2]), changes.marginBottom.value_or(text.margins[3])};
    text.fitMode = changes.fitMode ? int(*changes.fitMode) : text.fitMode;
}
