/*
 * Fills tables with the products of a board, either summed up or one by one, and spreads the sums
 * over further pages when they need more room. Each totals table with a part number takes the rows
 * that the parts before it have left over. RenewRows compares and, if something differs,
 * ReplaceRows writes the rows, moves what stands below, and hands the rest to the next part or
 * removes parts that are no longer needed. The parts aren't linked by pointers: they find each
 * other by page order and number.
 */
#include "editor/text/PartsTables.h"

#include "editor/document/MultiDoc.h"
#include "editor/document/ProductList.h"
#include "editor/document/ProfileInfo.h"
#include "editor/drawobj/DrawObjList.h"
#include "editor/drawobj/EditHost.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/frames/ImageGroup.h"
#include "editor/frames/ProductText.h"
#include "platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

const ArchiveClass<CTotalTable> totalRegistration("CTotalTable");
const ArchiveClass<CListTable> listRegistration("CListTable");

constexpr quint32 Centred = 1, AtRight = 2;

// What stands below the rows of a table and makes room for them. Sums keep their distance to the rows. What stands
// apart, as stamps at the foot of the page do, has a place of its own, which it leaves only when the rows have no other
// room.
class ObjectsBelow : EditHost
{
public:
    // To be made before the rows change, as it measures the old place. Follow then gets the
    // difference in height.
    explicit ObjectsBelow(const CDrawGrid &table);
    int GetRoom() const { return m_room; } // for the height of the rows
    void Follow(int growth);

private:
    struct Moved
    {
        CDrawObj *object;
        std::optional<int> space; // above it, when it stands apart
    };
    bool IsBelow(const CDrawObj &object) const;
    bool MovesAlone(const CDrawObj &object) const;
    // What moves takes along only what isn't moved itself.
    bool IsSelected(const CDrawObj *object) const override
    {
        return std::ranges::any_of(m_moved, [=](const Moved &moved) { return moved.object == object; });
    }

    const CDrawGrid &m_table;
    // Where the table stood before its rows changed.
    const Rect m_rows;
    const int m_lastRow;
    QList<Moved> m_moved;
    int m_room;
};

ObjectsBelow::ObjectsBelow(const CDrawGrid &table)
    : m_table(table), m_rows(table.GetPositionRef().normalized()),
      m_lastRow(m_rows.bottom - int(table.GetRowHeight(table.GetGridData().rows - 1) * table.GetZoom()))
{
    const auto placeOf = [](const CDrawObj *object) { return object->GetPositionRef().normalized(); };
    CDrawObjList below = table.GetDocument()->GetObjects();
    below.removeIf([this](const CDrawObj *object) { return !IsBelow(*object); });
    // From top to bottom, as the free space above each object adds up on the way down.
    std::ranges::stable_sort(below,
                             [&](const CDrawObj *a, const CDrawObj *b) { return placeOf(a).top < placeOf(b).top; });
    constexpr int apart = 200;
    std::optional<int> space;
    int lowest = m_rows.bottom;
    for (CDrawObj *object : std::as_const(below)) {
        // Only what exceeds the 200 units is free space. With rows that end at 1000, a sum from
        // 1050 to 1150 has none of its own, and a stamp at 1650 has 500 - 200 = 300. Whatever
        // follows the stamp closely inherits the 300 and so keeps its distance to it.
        if (const int distance = placeOf(object).top - lowest; distance >= apart)
            space = space.value_or(0) + distance - apart;
        // Objects can stand side by side, and the later one may end higher.
        lowest = std::max(lowest, placeOf(object).bottom);
        if (MovesAlone(*object))
            m_moved += {object, space};
    }
    constexpr int edge = 100; // that printers leave white
    const CDrawDoc &page = *table.GetDocument();
    // Objects that already reach into the white edge don't count against the room, but those that
    // reach beyond the paper do.
    const int foot = std::clamp(lowest, page.GetRoom(edge, edge).bottom, page.GetExtent().height());
    // For example, rows 800 high with 300 of free space and the lowest object 400 above the foot
    // can grow to 1500.
    m_room = m_rows.height() + space.value_or(0) + foot - lowest;
}

// Also when its edge reaches into the last row.
bool ObjectsBelow::IsBelow(const CDrawObj &object) const
{
    // The centre decides, so an object that lies mostly beside the rows isn't taken for one below
    // them.
    const Rect place = object.GetPositionRef().normalized();
    return &object != &m_table && place.top >= m_lastRow && place.center().y() >= m_rows.bottom;
}

// Members of a group move with it, unless it lies around the rows.
bool ObjectsBelow::MovesAlone(const CDrawObj &object) const
{
    const CDrawObj *group = object.IsGroupMember() ? m_table.GetDocument()->FindObject(quint16(object.GetParentId()))
                                                   : nullptr;
    return !object.HasOwner() &&
           (!group || (!IsBelow(*group) && group->GetPositionRef().normalized().intersects(m_rows)));
}

void ObjectsBelow::Follow(int growth)
{
    // When the stamp above has 300 of space, a growth of 350 moves it by 50 and the sum by the
    // full 350. When the table shrinks, what keeps its distance moves up, and what stands apart
    // stays where it is.
    for (const auto &[object, space] : std::as_const(m_moved))
        if (const int by = space ? std::max(growth - *space, 0) : growth)
            object->Offset(0, by, this);
    // Only after all moves, as a group may hold several of the moved objects.
    for (const auto &[object, space] : std::as_const(m_moved))
        if (auto *group = dynamic_cast<CImageGroup *>(object->GetTopGroup()))
            group->FitToMembers();
}

void setRow(CDrawGrid &table, int row, const QStringList &texts, int firstNumber, int lastNumber)
{
    // Column 0 is left alone; the texts start in column 1.
    for (int i = 1; i <= texts.size(); ++i)
        table.SetItemText(row, i, texts[i - 1], i >= firstNumber && i <= lastNumber ? AtRight : 0);
}

} // namespace

CPartsTable::CPartsTable(const Rect &position, CDrawDoc *document, std::initializer_list<Column> columns)
    : CDrawGrid(position, document)
{
    m_grid.font.face = u"ＭＳ Ｐゴシック"_s;
    m_grid.font.SetPointSize(10);
    m_grid.defaultRowHeight = 80;
    m_grid.defaultColumnWidth = 180;
    m_grid.horizontalMargin = 20;
    m_grid.verticalMargin = 10;
    constexpr quint32 text = 0x2F2723, white = 0xFFFFFF, header = 0xF7F5F4, line = 0xE0D9D5; // as on the templates
    m_grid.colors = {text, white, white, text, header, line, 0, white, 0xC0C0C0, 0x808080};
    SetLineColor(fromColorRef(line));
    SetFixedRowCount(1);
    // One more than there are labels, because column 0 gets none.
    SetColumnCount(int(columns.size()) + 1);
    SetRowCount(10);
    int column = 0;
    for (const auto &[label, width] : columns) {
        SetItemText(0, ++column, QString::fromUtf16(label), Centred);
        SetColumnWidth(column, width);
    }
    FitToCells();
}

CTotalTable::CTotalTable(const Rect &position, CDrawDoc *document)
    : CPartsTable(position, document,
                  {{u"品番", 300}, {u"品名", 1200}, {u"価格\n単位", 600}, {u"個数", 600}, {u"金額", 600}})
{
    SetKind(ObjectKind::TotalsTable);
}

void CTotalTable::SetPosition(const Rect &position)
{
    // A table that follows the products takes only its corner from the caller; its size is that of
    // its cells.
    CPartsTable::SetPosition(FollowsProducts() ? Rect(position.normalized().topLeft(), GetSizeOfCells()) : position);
}

void CTotalTable::CopyAttributesTo(CDrawObj &target) const
{
    CPartsTable::CopyAttributesTo(target);
    if (auto *table = dynamic_cast<CTotalTable *>(&target))
        table->m_part = m_part;
}

void CTotalTable::StoreExtraData(CSerializeDataList &list) const
{
    CPartsTable::StoreExtraData(list);
    // A part number of 0 is stored as no entry at all, and a missing entry is read as 0.
    if (m_part)
        list.SetValue<quint8>(StoredTag::ProductSums, m_part);
    else
        list.RemoveSerializeData(StoredTag::ProductSums);
}

void CTotalTable::LoadExtraData(const CSerializeDataList &list)
{
    CPartsTable::LoadExtraData(list);
    m_part = list.Value<quint8>(StoredTag::ProductSums).value_or(0);
}

quint8 CTotalTable::GetNextPart() const
{
    return quint8(std::min(m_part + 1, 255)); // all further ones share the last number
}

CTotalTable *CTotalTable::FindPart(int step) const
{
    const CMultiDoc &board = *GetDocument()->GetBoard();
    // The first such table on the way decides, even if its number doesn't fit, so a chain never
    // reaches across another one. The own page isn't searched. The step must not be 0, or the loop
    // would stay on one page.
    for (int i = board.GetPageIndex(GetDocument()) + step; const CDrawDoc *page = board.GetPage(i); i += step)
        for (CDrawObj *object : page->GetObjects())
            if (auto *table = dynamic_cast<CTotalTable *>(object); table && table->FollowsProducts()) {
                const bool follows = step > 0 ? table->m_part == GetNextPart() : m_part == table->GetNextPart();
                return follows ? table : nullptr;
            }
    return nullptr;
}

int CTotalTable::CountRowsBefore() const
{
    const CTotalTable *before = FindPart(-1);
    // The heading is repeated in each part and isn't counted.
    return before ? before->CountRowsBefore() + before->m_grid.rows - 1 : 0;
}

int CTotalTable::CountRowsFromHere() const
{
    const CTotalTable *next = FindPart(1);
    return m_grid.rows - 1 + (next ? next->CountRowsFromHere() : 0);
}

void CTotalTable::RenewRows()
{
    const CMultiDoc *board = GetDocument() ? GetDocument()->GetBoard() : nullptr;
    if (!board)
        return;
    // A table without a document serves as scratch space and takes the complete list for the whole
    // board.
    CTotalTable now(GetPositionRef(), nullptr);
    if (!FillPartsTotals(now, *board))
        now.SetRowCount(1);
    // Both counts include the heading. With 30 products, now has 31 rows; if 20 are shown before,
    // 11 remain, and row 1 here is row 21 there.
    const int before = CountRowsBefore(), rows = std::max(now.m_grid.rows - before, 1);
    if (rows == 1 && FindPart(-1))
        return; // that one takes this page away
    const bool isAsLong = CountRowsFromHere() == rows - 1;
    QList<QStringList> texts(rows);
    for (int row = 1; row < rows; ++row)
        for (int column = 1; column <= Amount; ++column)
            texts[row] += now.GetItemText(before + row, column);
    const bool isCut = !GetDocument()->IsMasterPage() && // its paper may be another one now
                       GetPositionRef().normalized().bottom > GetDocument()->GetExtent().height();
    // When the lengths agree, this part has no more rows than there are texts, which keeps the
    // index in the loop below within its range.
    bool same = !m_isRestyled && !isCut && isAsLong;
    for (int row = 1; same && row < m_grid.rows; ++row)
        for (int column = 1; same && column <= Amount; ++column)
            same = texts[row][column - 1] == GetItemText(row, column);
    if (!same)
        ReplaceRows(texts, isAsLong);
}

// Texts: by row and column, without the first row. Further pages get the rest.
void CTotalTable::ReplaceRows(const QList<QStringList> &texts, bool isAsLong)
{
    const int rows = int(texts.size());
    if (!isAsLong || m_isRestyled)
        GetDocument()->GetBoard()->Undo().KeepAllPages(); // what stands beside the rows may have to move
    // Cleared here but remembered, so that the next part can be given the new look too.
    const bool isRestyled = std::exchange(m_isRestyled, false);
    Invalidate();
    // Measures the place and the room, so it must come before the first change to the rows.
    ObjectsBelow below(*this);
    const int height = GetPositionRef().normalized().height(), room = below.GetRoom();
    std::array<quint32, Amount + 1> formats{}; // those of the first row, else names at the left and prices at the right
    // Read before the row count changes. With nothing but a heading, its formats are used for the
    // columns from Price on.
    for (int column = 1; column <= Amount; ++column) {
        const auto cell = m_grid.cells.find({quint16(m_grid.rows > 1 ? 1 : 0), quint16(column)});
        if (cell != m_grid.cells.end() && (m_grid.rows > 1 || column >= Price))
            formats[size_t(column)] = cell->second.format.value_or(0);
    }
    SetRowCount(rows);
    for (int row = 1; row < rows; ++row)
        for (int column = 1; column <= Amount; ++column)
            SetItemText(row, column, texts[row][column - 1], formats[size_t(column)]);
    KeepAmountsInOneLine();
    // Only the first part squeezes its rows and letters to stay on one page. Further parts drop
    // the rows that don't fit.
    if (m_part == 1)
        FitInto(room);
    if (m_part > 1 || (GetPositionRef().normalized().height() > room && !GetDocument()->IsMasterPage()))
        KeepRowsWithin(room);
    // After the final number of rows is known, as this is what the height depends on.
    below.Follow(GetPositionRef().normalized().height() - height);
    if (auto *group = dynamic_cast<CImageGroup *>(GetTopGroup()))
        group->FitToMembers();
    Invalidate();
    if (m_grid.rows == rows)
        return RemoveFurtherParts();
    // Rows were dropped. The next part counts what stands before it and takes the rest, and so on
    // until nothing is left. This comes to an end because KeepRowsWithin leaves at least one row
    // of products in each part.
    CTotalTable *next = FindPart(1);
    if (next && isRestyled)
        next->TakeLookOf(*this);
    (next ? next : AddPart())->RenewRows();
}

// Larger letters would break them, and the rest of a price is easily overlooked. Names can go on below.
void CTotalTable::KeepAmountsInOneLine()
{
    constexpr int name = 2;
    for (int column = name + 1; column < m_grid.columns; ++column) {
        int needed = 0;
        for (int row = m_grid.fixedRows; row < m_grid.rows; ++row)
            if (HasAmount(GetItemText(row, column)))
                needed = std::max(needed, GetWidthInOneLine(row, column));
        // The name column gives up what the others gain, so the table stays as wide as it was. A
        // column of 600 that needs 700 takes 100 from a name column of 1200. If it needed 1400, it
        // would get 600, as no more than half is taken at a time.
        const int more = std::min(needed - GetColumnWidth(column), GetColumnWidth(name) / 2);
        if (more > 0) {
            SetColumnWidth(column, GetColumnWidth(column) + more);
            SetColumnWidth(name, GetColumnWidth(name) - more);
        }
    }
}

void CTotalTable::TakeLookOf(const CTotalTable &before)
{
    m_grid.font = before.m_grid.font;
    m_grid.colors = before.m_grid.colors;
    m_grid.columnWidths = before.m_grid.columnWidths;
    m_zoom = before.m_zoom;
    // Makes RenewRows write the rows again even if their texts are the same.
    m_isRestyled = true;
}

// Rows move together first, then their letters shrink as long as they are easily read.
void CTotalTable::FitInto(int height)
{
    constexpr int smallest = 8;
    // Drops the smaller letters of an earlier run, so the rows can also grow back when there is
    // room again.
    SetRowFont({});
    FitToCells(height);
    LogFont font = m_grid.font;
    // The limit holds for the size as it is seen. From 10 points at a zoom of 1, the sizes 9 and 8
    // are tried; at a zoom of 0.8 none is, since 9 would look like 7.2. The table can still be too
    // high afterwards.
    for (int points = GetCellStyle().pointSize - 1;
         points * m_zoom >= smallest && GetPositionRef().normalized().height() > height; --points) {
        font.SetPointSize(points);
        SetRowFont(font);
        FitToCells(height);
    }
}

// As further pages have room enough, the rows don't stand as close as they could.
void CTotalTable::KeepRowsWithin(int height)
{
    SetRowFont({});
    FitToCells(0);
    // A copy, as the next call overwrites the heights.
    const QList<quint32> least = m_grid.rowHeights;
    FitToCells();
    int rows = 0;
    // Counts with the middle between the closest and the normal height. With 60 and 80 that is 70
    // for each row, so 30 rows, heading included, fit into 2100.
    for (int sum = 0; rows < m_grid.rows && (sum += (GetRowHeight(rows) + int(least[rows])) / 2) * m_zoom <= height;)
        ++rows;
    // The heading and one row of products stay even if they are too high.
    SetRowCount(std::min(std::max(rows, m_grid.fixedRows + 1), int(m_grid.rows)));
    FitToCells(height);
}

CTotalTable *CTotalTable::AddPart()
{
    CMultiDoc &board = *GetDocument()->GetBoard();
    PageSettings settings = GetDocument()->Settings();
    // The number of this part makes way for the next: a page named "Plan(2)" is followed by
    // "Plan(3)", and one named "Plan" by "Plan(2)".
    if (const QString number = u"(%1)"_s.arg(m_part); settings.name.endsWith(number))
        settings.name.chop(number.size());
    settings.name += u"(%1)"_s.arg(m_part + 1);
    settings.kind = PageKind::Normal;
    constexpr int edge = 200;
    const int top = GetDocument()->GetRoom(edge, edge).top;
    const Rect old = GetPositionRef().normalized(), place({old.left, top}, QSize(old.width(), 2 * GetRowHeight(0)));
    const auto isInTheWay = [&place](const CDrawObj *object) {
        return dynamic_cast<const CTotalTable *>(object) || object->GetPositionRef().normalized().intersects(place);
    };
    const int at = board.GetPageIndex(GetDocument()) + 1;
    CDrawDoc *page = board.GetPage(at); // where somebody wrote beside earlier rows
    // An existing page is used again only if it bears the expected name, holds no totals table and
    // has the top place free.
    if (page && page->GetName() == settings.name && std::ranges::none_of(page->GetObjects(), isInTheWay)) {
        board.Undo().KeepAllPages();
    } else {
        page = board.InsertPage(at, settings.name);
        page->SetSettings(settings);
        board.RenumberPageNames();
    }
    std::unique_ptr<CDrawObj> copy = Clone(page);
    auto &part = static_cast<CTotalTable &>(*copy);
    // Numbered before it is placed, and filled later by the RenewRows of the caller.
    part.m_part = GetNextPart();
    part.SetRowCount(m_grid.fixedRows + 1); // shows how the others are aligned
    part.SetPosition(place);
    part.FitToCells();
    return static_cast<CTotalTable *>(page->Add(std::move(copy)));
}

void CTotalTable::RemoveFurtherParts()
{
    CTotalTable *next = FindPart(1);
    if (!next)
        return;
    // The last part goes first, because the later ones can only be found by way of this one.
    next->RemoveFurtherParts();
    next->RemovePart();
}

// With its page, unless that holds something else or is the only one.
void CTotalTable::RemovePart()
{
    CDrawDoc *page = GetDocument();
    CMultiDoc &board = *page->GetBoard();
    if (page->GetObjects().size() > 1 || board.GetNormalPageCount() == 1) {
        board.Undo().KeepAllPages(); // the products may be on another one
        Delete();
    } else {
        board.DeletePage(page);
        board.RenumberPageNames();
    }
}

void CTotalTable::RemoveStrayParts(CMultiDoc &board)
{
    QList<CTotalTable *> stray;
    const CTotalTable *before = nullptr;
    for (CDrawDoc *page : board.GetPages())
        for (CDrawObj *object : page->GetObjects())
            if (auto *table = dynamic_cast<CTotalTable *>(object); table && table->FollowsProducts()) {
                // With the parts 1, 2 and 4 in page order all stay. With 1, 3 and 2 the last is a
                // stray, as 4 would be the least to follow 3. A part other than the first with
                // none before it is a stray as well.
                if (table->m_part == 1 || (before && before->GetNextPart() <= table->m_part)) // one between comes again
                    before = table;
                else
                    stray += table;
            }
    // Removed only now, since this can delete pages and objects that the loops above run through.
    for (CTotalTable *table : std::as_const(stray))
        table->RemovePart();
}

void CTotalTable::FitToNewStyle()
{
    if (!FollowsProducts())
        return FitToCells();
    SetRowFont({}); // as the user wants it
    // The rows aren't fitted here; the flag makes the next RenewRows do it.
    m_isRestyled = true;
}

CListTable::CListTable(const Rect &position, CDrawDoc *document)
    : CPartsTable(position, document,
                  {{u"部材名", 200}, {u"商品名", 720}, {u"価格\n単位", 420}, {u"品番", 320}, {u"メーカー名", 260}})
{
    SetKind(ObjectKind::ListTable);
}

bool FillPartsTotals(CDrawGrid &table, const CMultiDoc &board)
{
    // One line of the totals: the same product at the same price.
    struct Group : ProductRow
    {
        QStringList identity;
        qint64 amount = 0; // to the yen, also where somebody typed what all pieces of a frame cost
    };
    QList<Group> groups;
    for (const ListedProduct &row : ListProducts(board)) {
        const QStringList identity = IdentityOf(*row.frame);
        // Groups keep the order in which their products first appear.
        auto same = std::ranges::find_if(groups, [&](const Group &group) { // at one price, as each line shows one
            return group.identity == identity && group.price == row.price;
        });
        if (same == groups.end())
            same = groups.insert(groups.end(), {row, identity});
        else
            same->quantity += row.quantity;
        // Done for new groups too, which start with the quantity of their row but with an amount
        // of 0. Rows of 2 and 3 pieces that cost 2,000 and 3,000 yen become one line with 5 pieces
        // and ¥5,000.
        same->amount += row.Amount();
    }
    // The table is left untouched, so the caller has to deal with old rows itself.
    if (groups.isEmpty())
        return false;
    table.SetColumnCount(6);
    table.SetRowCount(int(groups.size()) + 1);
    for (int line = 1; const Group &group : groups)
        setRow(table, line++,
               {group.partNumber, group.name, PriceCaption(group.price, 1, group.taxRate),
                QString::number(group.quantity),
                group.price.IsKnown() ? u'¥' + FormatIntWithCommas(group.amount) : group.price.words},
               3, 5);
    table.FitToCells();
    return true;
}

bool FillPartsList(CDrawGrid &table, const CMultiDoc &board)
{
    const QList<ListedProduct> rows = ListProducts(board);
    if (rows.isEmpty())
        return false;
    table.SetColumnCount(6);
    table.SetRowCount(int(rows.size()) + 1);
    for (int line = 1; const ListedProduct &row : rows) {
        const QString written = row.frame->GetUnit(); // "台", or what all pieces cost
        // If the frame has no unit, or an amount or the words of the price stand in its place, the
        // second line shows the net price. A real unit is shown as it was written.
        const bool isPrice = written.isEmpty() || HasAmount(written) || written == row.price.words;
        const QString unit = isPrice ? NetPriceCaption(row.price, 1, row.taxRate) : written;
        setRow(table, line++,
               {row.frame->GetMemberName(), row.name, PriceCaption(row.price, 1, row.taxRate) + u'\n' + unit,
                row.partNumber, row.maker},
               3, 3);
    }
    table.FitToCells();
    return true;
}
