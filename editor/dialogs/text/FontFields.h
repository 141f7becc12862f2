#pragma once

#include "common/ColorButton.h"
#include "common/Combos.h"
#include "common/NumEdit.h"
#include "common/NumberFields.h"
#include "editor/dialogs/properties/StyleButton.h"
#include "editor/dialogs/text/FontSizeCombo.h"
#include "editor/drawobj/PropInfo.h"

// The fields for the characters of texts. Whoever owns them lays them out. What differs in several texts is shown
// empty.
struct FontFields
{
    CFontCombo *face = new CFontCombo;
    FontSizeCombo *size = new FontSizeCombo;
    StyleButton *bold = new StyleButton(QStringLiteral("bold"), QStringLiteral("太字")),
                *italic = new StyleButton(QStringLiteral("italic"), QStringLiteral("斜体")),
                *underline = new StyleButton(QStringLiteral("underline"), QStringLiteral("下線"));
    CColorItemButton *color = new CColorItemButton;
    CNumEdit *charSpacing = MakeNumber(0, 1000, QStringLiteral("％"), 0),
             *lineSpacing = MakeNumber(0, 1000, QStringLiteral("％"), 0);

    void Show(const CharAttributes &values);
    void Take(PROPINFO &format) const; // an empty field leaves its attribute as it is
};
