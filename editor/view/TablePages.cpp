/*
 * Builds a table of the board's products on new pages at the end of the board. Each round adds a
 * page, narrows the table to the room there and cuts off the rows that do not fit; these become
 * the table of the next round. All of it is one change, after which the first page is shown with
 * its table selected.
 */
#include "editor/view/TablePages.h"

#include "editor/document/MultiDoc.h"
#include "editor/text/PartsTables.h"
#include "editor/view/DrawView.h"

using namespace Qt::StringLiterals;

namespace {

std::unique_ptr<CDrawGrid> MakeTable(ObjectKind kind, QPoint at, CDrawDoc *page)
{
    // Only the corner matters here; the size is a start until the table is filled.
    const Rect place(at, {10, 10});
    const CMultiDoc &board = *page->GetBoard();
    std::unique_ptr<CDrawGrid> table;
    if (kind == ObjectKind::TotalsTable) {
        table = std::make_unique<CTotalTable>(place, page);
        FillPartsTotals(*table, board);
    } else {
        table = std::make_unique<CListTable>(place, page);
        FillPartsList(*table, board);
    }
    return table;
}

// Narrower columns, so that the paper holds all of them. Those that only hold a part number stay, as it would break.
void FitToWidth(CDrawGrid &table, int room)
{
    constexpr int narrow = 300;
    int kept = 0, others = 0;
    // Columns count from 1, and a negative width marks the end.
    for (int column = 1; table.GetColumnWidth(column) >= 0; ++column)
        (table.GetColumnWidth(column) <= narrow ? kept : others) += table.GetColumnWidth(column);
    // If the narrow columns alone fill the room, nothing would be left to share out.
    if (kept + others <= room || kept >= room)
        return;
    for (int column = 1; table.GetColumnWidth(column) >= 0; ++column)
        if (const int width = table.GetColumnWidth(column); width > narrow)
            table.SetColumnWidth(column, width * (room - kept) / others);
    table.FitToCells();
}

} // namespace

void AddTablePages(CDrawView &view, ObjectKind kind)
{
    CMultiDoc &board = view.GetBoard();
    Transaction change(view, UndoScope::Board);
    BACKINFO paper = board.GetTemplateBackInfo();
    if (kind == ObjectKind::ListTable) {
        paper.paperKind = 9;
        paper.paperName = u"A4"_s;
        paper.paper = {297, 210};
        paper.orientation = 1;
    }
    CDrawDoc *first = nullptr;
    CDrawObj *shown = nullptr;
    // The first round runs without any rest, and the loop ends once no rows are left over.
    for (std::unique_ptr<CDrawGrid> rest; !first || rest;) {
        CDrawDoc *page = board.AddPage(board.GetNewPageName(), &paper);
        const Rect room = page->GetRoom(130, 100);
        std::unique_ptr<CDrawGrid> table = rest ? std::move(rest) : MakeTable(kind, room.topLeft(), page);
        FitToWidth(*table, room.width());
        rest = table->TakeRowsBelow(room.height());
        CDrawObj *placed = page->Add(std::move(table));
        if (!first) {
            first = page;
            shown = placed;
        }
    }
    view.SetPage(first);
    view.Select(shown);
    change.commit();
    // The table is a snapshot, and the message says that products or prices changed later do not
    // enter it.
    emit view.statusText(u"いまの商品の一覧です。あとで変えた商品や価格は入りません。"_s);
}
