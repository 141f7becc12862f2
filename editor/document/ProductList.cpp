/*
 * Product frames are gathered by page, put in the user's order and turned into rows, with the
 * frames of one set brought together under one group number. Groups count on across pages, because
 * the marks that are filled in at the end depend on them. AddUp then makes totals from such rows,
 * whether of a whole board or a selection.
 */
#include "editor/document/ProductList.h"

#include "editor/document/MultiDoc.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/frames/ImageGuideBox.h"

namespace {

// Frames that the user's order doesn't name go to the end and, as the sort is stable, keep their
// order among themselves.
void sortAsGiven(CDrawObjList &frames, const QList<int> &order)
{
    const auto place = [&order](const CDrawObj *frame) {
        const qsizetype at = order.indexOf(int(frame->GetId()));
        return at < 0 ? order.size() : at;
    };
    std::ranges::stable_sort(frames, [&](const CDrawObj *a, const CDrawObj *b) { return place(a) < place(b); });
}

void countOn(QList<ListedProduct> &rows)
{
    // Numbering goes on after the highest number already given, and a set shares one: marks 3,
    // empty, empty in groups 1, 2, 2 become 3, 4, 4. Groups start at 1, so the first unmarked row
    // always counts up.
    int last = 0, group = 0;
    for (const ListedProduct &row : rows)
        last = std::max(last, row.mark.toInt());
    for (ListedProduct &row : rows)
        if (row.mark.isEmpty()) {
            last += std::exchange(group, row.group) != row.group;
            row.mark = QString::number(last);
        }
}

} // namespace

QList<ListedProduct> ListProducts(const CMultiDoc &board, const CDrawDoc *onlyPage)
{
    QHash<const CDrawDoc *, CDrawObjList> found;
    for (CDrawObj *frame : board.CollectProductObjects())
        found[frame->GetDocument()] += frame;
    QList<ListedProduct> rows;
    for (const CDrawDoc *page : board.GetPages()) {
        if (onlyPage && page != onlyPage)
            continue;
        CDrawObjList frames = found.value(page);
        sortAsGiven(frames, page->Settings().frameOrder);
        while (!frames.isEmpty()) {
            const CDrawObj *set = frames.first()->GetTopGroup();
            const int group = rows.isEmpty() ? 1 : rows.last().group + 1;
            // The whole set stands where its first frame does.
            for (const CDrawObj *frame : CDrawObjList(frames)) {
                if (frame != frames.first() && !(set && frame->GetTopGroup() == set))
                    continue;
                const auto &product = static_cast<const CImageBalloon &>(*frame);
                rows += ListedProduct{GetProductRow(product, int(rows.size()) + 1), &product, group};
            }
            // Kept apart because the list changes during the removal. A frame without a set goes
            // alone, and each round removes at least one, which ends the loop.
            const CDrawObj *first = frames.first();
            frames.removeIf([&](const CDrawObj *o) { return o == first || (set && o->GetTopGroup() == set); });
        }
    }
    countOn(rows);
    return rows;
}

ProductTotals AddUp(const QList<ListedProduct> &rows)
{
    ProductTotals totals;
    qint64 withTaxOnly = 0;
    for (const ListedProduct &row : rows) {
        totals.quantity += row.quantity;
        totals.withTax += row.Amount();
        if (row.price.withoutTax)
            totals.withoutTax += row.price.WithoutTax(row.quantity, row.taxRate);
        else
            withTaxOnly += row.Amount();
    }
    // Prices known only with tax are converted as one sum. If it isn't zero there is a row, which
    // first() needs.
    if (withTaxOnly)
        totals.withoutTax += AmountWithoutTax(withTaxOnly, rows.first().taxRate);
    return totals;
}
