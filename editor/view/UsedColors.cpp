/*
 * Counts the fill, line and text colours in use on all pages of a board and returns at most ten,
 * the most frequent first.
 */
#include "editor/view/UsedColors.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"

QList<QColor> UsedColors(const CMultiDoc &board)
{
    constexpr int most = 10; // one row of a popup
    QHash<QRgb, int> counts;
    const auto count = [&counts](bool used, const QColor &color) {
        // Alpha is dropped, so colours that differ only in transparency count as one.
        if (used && color.isValid())
            ++counts[color.rgb()];
    };
    for (CDrawDoc *page : board.GetPages()) {
        for (const CDrawObj *object : page->GetObjects()) {
            count(object->IsSolidFill(), object->GetFillColor());
            count(object->IsLineOn(), object->GetLineColor());
            count(!object->GetText().isEmpty(), object->GetTextColor());
        }
    }
    QList<QRgb> colors = counts.keys();
    // Equal counts go by value, since the key order of a hash isn't fixed.
    std::ranges::sort(colors,
                      [&counts](QRgb a, QRgb b) { return counts[a] != counts[b] ? counts[a] > counts[b] : a < b; });
    return QList<QColor>(colors.begin(), colors.begin() + std::min<qsizetype>(colors.size(), most));
}
