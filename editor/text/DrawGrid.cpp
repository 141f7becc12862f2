/*
 * Keeps a table's cells, sizes and look in m_grid, stores them, fits the rows to their texts and
 * paints the result. Lengths in m_grid are unzoomed and m_zoom turns them into lengths on the
 * page, so scaling the table can leave the cells alone. Cells sit in a sparse map, and what a cell
 * leaves unset comes from the table. The texts built from them wait in m_texts for the next
 * drawing, so code that changes cells or their look has to clear it. FitToCells sets the row
 * heights first and then derives the table's size from them.
 */
#include "editor/text/DrawGrid.h"

#include "editor/drawobj/DrawContext.h"
#include "editor/drawobj/OutlinePainter.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/drawobj/StoredTags.h"
#include "editor/drawobj/StoredValues.h"
#include "editor/drawobj/UnicodeTexts.h"
#include "editor/text/TextStyle.h"

#include <numeric>

namespace {

const ArchiveClass<CDrawGrid> gridRegistration("CDrawGrid");

// Cells are keyed by quint16, so the last index, 65534, still fits without wrapping.
constexpr int MostCells = 0xFFFF; // in a row or column
// Colours are 0x00BBGGRR, so a set top byte cannot be one. A cell that holds this value is treated
// like a cell without a colour.
constexpr quint32 NoColor = 0xFF000000;

// Indices into GridData::colors. The array is stored in this order, so new entries must not shift
// the old ones.
enum GridColor { CellText, CellBackground, OuterBackground, HeaderText, HeaderBackground, GridLine };
// Bits of the mask that precedes each stored cell. Their values are part of the file format.
enum CellField { Text = 0x1, Background = 0x10, TextColor = 0x20, Format = 0x40, Font = 0x80 };

// The height may carry a sign, so only its amount counts. The result stays within 1 to 400 points,
// even for a height of 0.
int pointsOf(const LogFont &font)
{
    return std::clamp(qRound(std::abs(font.height) / UnitsPerPoint), 1, 400);
}

void serializeSizes(CArchive &ar, QList<quint32> &sizes)
{
    // The count goes first, then one loop serves both directions.
    ar.Length(sizes, 4);
    for (quint32 &size : sizes) {
        ar.Field<quint32>(size);
        if (ar.IsLoading())
            size = std::min(size, quint32(FarthestPlace));
    }
}

} // namespace

// The mask goes first and tells which fields follow. When loading, the mask computed here is
// overwritten by the stored one, so the same conditions serve both directions. A cell with a text
// and a format has 0x40 | 0x1 = 0x41, followed by the text and one number.
void CGridCell::Serialize(CArchive &ar)
{
    quint32 mask = (text ? Text : 0) | (background ? Background : 0) | (textColor ? TextColor : 0) |
                   (format ? Format : 0) | (font ? Font : 0);
    ar.Field<quint32>(mask);
    if (mask & Text) {
        QByteArray utf8 = text.value_or(QString()).toUtf8();
        ar.Blob(utf8);
        text = QString::fromUtf8(utf8);
    }
    // The order of this list is the order in the file. A field is still empty when it is loaded,
    // hence value_or.
    for (const auto &[bit, field] : {std::pair(Background, &background), {TextColor, &textColor}, {Format, &format}})
        if (mask & bit) {
            quint32 value = field->value_or(0);
            ar.Field<quint32>(value);
            *field = value;
        }
    if (mask & Font) {
        // When loading there is no font yet to read into.
        if (!font)
            font.emplace();
        font->Serialize(ar);
    }
}

CDrawGrid::CDrawGrid(const Rect &position, CDrawDoc *document) : CDrawRect(position, document)
{
    m_style.lineOn = m_style.fillOn = true;
    m_style.fillKind = FillKind::Solid;
    m_style.pen.color = 0x323264;
    m_style.lineWidth = 2 / UnitsPerPoint;
    m_style.brush.color = 0xC86464;
}

// The order of the fields is the file format. The cells and the zoom are not among them: they
// travel in the extra data.
void CDrawGrid::Serialize(CArchive &ar)
{
    CDrawRect::Serialize(ar);
    GridData &g = m_grid;
    // The counts come before the sizes, so they can only be checked against them further down.
    ar.Field<qint32>(g.fixedColumns).Field<qint32>(g.fixedRows).Field<qint32>(g.columns).Field<qint32>(g.rows);
    serializeSizes(ar, g.columnWidths);
    serializeSizes(ar, g.rowHeights);
    ar.Field<qint32>(g.defaultColumnWidth).Field<qint32>(g.defaultRowHeight);
    ar.Field<qint32>(g.horizontalMargin).Field<qint32>(g.verticalMargin);
    ar.Field<qint32>(g.lineMode).Field<qint32>(g.flag);
    for (quint32 &color : g.colors)
        ar.Field<quint32>(color);
    g.font.Serialize(ar);
    g.secondFont.Serialize(ar);
    if (ar.IsLoading()) {
        g.font.face = LoadFixedText(ExtraData(), FixedText::GridFace, g.font.face);
        g.secondFont.face = LoadFixedText(ExtraData(), FixedText::SecondGridFace, g.secondFont.face);
        // Only damaged boards count rows and columns that have no size.
        g.columns = std::clamp(g.columns, 0, int(std::min<qsizetype>(g.columnWidths.size(), MostCells)));
        // From here on each row below g.rows has a height, which GetRowHeight relies on when it
        // indexes the list. Five counted rows with three stored heights become three rows.
        g.rows = std::clamp(g.rows, 0, int(std::min<qsizetype>(g.rowHeights.size(), MostCells)));
        // Headers are limited last, because their bound is the corrected number of rows and
        // columns.
        g.fixedColumns = std::clamp(g.fixedColumns, 0, g.columns);
        g.fixedRows = std::clamp(g.fixedRows, 0, g.rows);
        for (qint32 *length : {&g.defaultColumnWidth, &g.defaultRowHeight, &g.horizontalMargin, &g.verticalMargin})
            *length = std::clamp(*length, 0, FarthestPlace);
        m_texts.clear();
    }
}

void CDrawGrid::StoreExtraData(CSerializeDataList &list) const
{
    CDrawRect::StoreExtraData(list);
    StoreFixedText(list, FixedText::GridFace, m_grid.font.face);
    StoreFixedText(list, FixedText::SecondGridFace, m_grid.secondFont.face);
    const auto writeCells = [this](CArchive &ar) {
        ar << quint32(m_grid.cells.size());
        // A copy of each cell, since Serialize isn't const and assigns the fields that it writes.
        for (auto [place, cell] : m_grid.cells) {
            ar << place.first << place.second;
            cell.Serialize(ar);
        }
    };
    list.SetSerializeData(StoredTag::TableCells, m_grid.cells.empty() ? QByteArray() : Archived(writeCells));
    list.SetValue<double>(StoredTag::TableZoom, m_zoom);
}

// Cells are cleared before the search, so a list without any leaves an empty table and not the
// former texts.
void CDrawGrid::LoadExtraData(const CSerializeDataList &list)
{
    CDrawRect::LoadExtraData(list);
    m_zoom = list.Factor(StoredTag::TableZoom);
    m_grid.cells.clear();
    const QByteArray *bytes = list.FindSerializeData(StoredTag::TableCells);
    if (!bytes)
        return;
    CArchive ar(*bytes);
    // The count comes from the file. Checking ar.ok() ends the loop when the data runs out before
    // the count does.
    for (auto count = ar.Get<quint32>(); count > 0 && ar.ok(); --count) {
        const auto row = ar.Get<quint16>();
        const auto column = ar.Get<quint16>();
        m_grid.cells[{row, column}].Serialize(ar);
    }
}

void CDrawGrid::CopyAttributesTo(CDrawObj &target) const
{
    CDrawRect::CopyAttributesTo(target);
    // A target of another kind gets only what CDrawRect copies.
    if (auto *grid = dynamic_cast<CDrawGrid *>(&target)) {
        grid->m_grid = m_grid;
        grid->m_zoom = m_zoom;
        // These were made from the cells that the target had before.
        grid->m_texts.clear();
    }
}

// ---- Rows and columns

namespace {

// Sizes of rows or columns after a change of their number.
bool setCount(int count, qint32 &present, qint32 &fixed, QList<quint32> &sizes, int newSize)
{
    // Checked before anything changes, so a refused count leaves the table as it was.
    if (count < 0 || count > MostCells)
        return false;
    // Headers can't outnumber the rows: with 2 headers and a new count of 1, one header is left.
    fixed = std::min(fixed, count);
    present = count;
    // Present sizes stay and only added entries get newSize. A negative one would become a huge
    // unsigned number, hence the 0.
    sizes.resize(count, quint32(std::max(newSize, 0)));
    return true;
}

int sum(const QList<quint32> &sizes, qsizetype count)
{
    // Added up in 64 bits, as many large sizes can exceed an int. A count beyond the list takes
    // the whole list.
    return ToWhole(double(std::accumulate(sizes.begin(), sizes.begin() + std::min(count, sizes.size()), qint64(0))));
}

} // namespace

bool CDrawGrid::SetRowCount(int count)
{
    if (!setCount(count, m_grid.rows, m_grid.fixedRows, m_grid.rowHeights, m_grid.defaultRowHeight))
        return false;
    // Cells left behind would show up again as soon as the table grew.
    std::erase_if(m_grid.cells, [count](const auto &cell) { return cell.first.first >= count; });
    m_texts.clear();
    return true;
}

bool CDrawGrid::SetColumnCount(int count)
{
    if (!setCount(count, m_grid.columns, m_grid.fixedColumns, m_grid.columnWidths, m_grid.defaultColumnWidth))
        return false;
    std::erase_if(m_grid.cells, [count](const auto &cell) { return cell.first.second >= count; });
    m_texts.clear();
    return true;
}

bool CDrawGrid::SetFixedRowCount(int count)
{
    if (count < 0)
        return false;
    // Set before the table grows, because SetRowCount lowers fixedRows to the new count at most,
    // and here both are equal. With 3 rows and a count of 2 the headers change, yet the result is
    // false since no row was added.
    m_grid.fixedRows = count;
    return m_grid.rows < count && SetRowCount(count);
}

int CDrawGrid::GetColumnWidth(int column) const
{
    return column < 0 || column >= m_grid.columns ? -1 : int(m_grid.columnWidths[column]);
}

bool CDrawGrid::SetColumnWidth(int column, int width)
{
    if (column < 0 || column >= m_grid.columns || width < 0)
        return false;
    // The table keeps its size on the page until FitToCells runs.
    m_grid.columnWidths[column] = quint32(width);
    return true;
}

int CDrawGrid::GetFixedRowHeight() const
{
    return sum(m_grid.rowHeights, m_grid.fixedRows);
}

int CDrawGrid::GetFixedColumnWidth() const
{
    return sum(m_grid.columnWidths, m_grid.fixedColumns);
}

// Takes out the rows from first up to, but not including, end, and moves the lower ones up.
// Without rows 1 and 2 (first 1, end 3), row 4 becomes row 2. The range must lie within the table
// and below the headers, for fixedRows is not adjusted.
void CDrawGrid::RemoveRows(int first, int end)
{
    // Keys of a map can't be changed in place, so the cells that stay are put into a new one.
    decltype(m_grid.cells) kept;
    for (auto &[place, cell] : m_grid.cells)
        if (place.first < first || place.first >= end)
            kept[{quint16(place.first < first ? place.first : place.first - (end - first)), place.second}] = cell;
    m_grid.cells = std::move(kept);
    m_grid.rowHeights.remove(first, end - first);
    m_grid.rows -= end - first;
    m_texts.clear();
}

// Works in two passes. The first gives each row its usual height, the larger of the default and
// its highest text with full margins, and notes in ofTexts what the text needs at least. The
// second applies only when the sum exceeds wantedHeight and takes away from what lies between the
// two. Column 0 has no say in the heights.
void CDrawGrid::FitToCells(int wantedHeight)
{
    const int margins = 2 * m_grid.verticalMargin, leastMargins = std::min(margins, 10); // texts touch no lines
    QList<int> ofTexts;
    for (int row = 0; row < m_grid.rows; ++row) {
        int height = m_grid.defaultRowHeight, ofText = 0;
        for (int column = 1; column < m_grid.columns; ++column) {
            const CVectText text = MakeCellText(row, column);
            if (text.IsEmpty())
                continue;
            // So high a room lets only the width decide where lines break.
            const Rect room = innerRect({0, 0, GetColumnWidth(column), 10000}, GetCellFormat(row, column));
            ofText = std::max(ofText, text.Layout({room}).bounds.height() + leastMargins);
            // Adds the rest of the margins. With a vertical margin of 10, a text 30 high needs at
            // least 30 + 10 = 40 and usually 40 + 20 - 10 = 50.
            height = std::max(height, ofText + margins - leastMargins);
        }
        m_grid.rowHeights[row] = quint32(height);
        ofTexts += ofText;
    }
    const int usual = sum(m_grid.rowHeights, m_grid.rows), least = std::accumulate(ofTexts.begin(), ofTexts.end(), 0);
    // The wanted height is one on the page, so the zoom is taken out first. That usual exceeds
    // least also keeps the division below from having a zero divisor.
    if (const double wanted = wantedHeight / m_zoom; usual > wanted && usual > least) {
        // The share of the spare height that rows keep. With usual 500, least 300 and wanted 400
        // it is 0.5, and a row of 50 whose text needs 30 becomes 40. If even least is too high,
        // the share is 0 and the table stays higher than wanted.
        const double kept = std::max((wanted - least) / (usual - least), 0.0);
        for (int row = 0; row < m_grid.rows; ++row)
            m_grid.rowHeights[row] = quint32(ofTexts[row] + kept * (int(m_grid.rowHeights[row]) - ofTexts[row]));
    }
    FitSize(GetSizeOfCells());
}

QSize CDrawGrid::GetSizeOfCells() const
{
    // GetColumnWidth gives -1 for a table without columns, which must not widen it.
    const int skipped = m_grid.fixedColumns ? 0 : std::max(GetColumnWidth(0), 0); // the first column is not drawn then
    return QSize(sum(m_grid.columnWidths, m_grid.columns) - skipped, sum(m_grid.rowHeights, m_grid.rows)) * m_zoom;
}

void CDrawGrid::ScaleLook(double factor)
{
    CDrawObj::ScaleLook(factor);
    // Lengths and fonts of the cells stay, so lines break where they did before.
    m_zoom *= factor;
}

// With other proportions, its cells get these. Its letters don't.
void CDrawGrid::TakeShare(const QRectF &share, double letters, EditHost *view)
{
    Invalidate(view);
    // Read before SetExactPlace replaces it.
    const QSizeF before = GetExactPlace().size();
    // ScaleLook below multiplies the zoom by letters, so the sizes are divided by it here. If the
    // width goes from 200 to 150 and letters is 0.5, a column of 40 becomes 40 * 150 / 200 / 0.5 =
    // 60 and is seen as 30, three quarters of 40.
    const auto stretch = [letters](QList<quint32> &sizes, double was, double is) {
        constexpr int rounded = 2;
        // A difference of up to 2 comes from rounding places and is no change of proportions.
        if (was > 0 && std::abs(is - was * letters) > rounded)
            for (quint32 &size : sizes)
                size = quint32(ToWhole(size * is / was / letters));
    };
    stretch(m_grid.columnWidths, before.width(), share.width());
    stretch(m_grid.rowHeights, before.height(), share.height());
    ScaleLook(letters);
    SetExactPlace(share);
    Invalidate(view);
}

// The cells have the size that they are seen in.
void CDrawGrid::BakeZoom()
{
    // The zoom is back at 1 as soon as this is built, while the lambda keeps the old one for all
    // lengths. A second call therefore changes nothing.
    const auto bake = [zoom = std::exchange(m_zoom, 1)](auto &length) { length = ToWhole(length * zoom); };
    std::ranges::for_each(m_grid.columnWidths, bake);
    std::ranges::for_each(m_grid.rowHeights, bake);
    for (qint32 *length : {&m_grid.defaultColumnWidth, &m_grid.defaultRowHeight, &m_grid.horizontalMargin,
                           &m_grid.verticalMargin, &m_grid.font.height})
        bake(*length);
}

int CDrawGrid::GetWidthInOneLine(int row, int column) const
{
    return MakeCellText(row, column).GetTextBounds(TextDirection::Horizontal).width() + 2 * m_grid.horizontalMargin;
}

// Finds the first row whose lower edge passes the height, which is measured in the cells' own
// lengths. With a header of 20, rows of 50 and a height of 130, the rows end at 70, 120 and 170,
// so two stay and the third begins the new table.
std::unique_ptr<CDrawGrid> CDrawGrid::TakeRowsBelow(int height)
{
    int row = m_grid.fixedRows + 1; // one row at least stays
    while (row < m_grid.rows && sum(m_grid.rowHeights, row + 1) <= height)
        ++row;
    if (row >= m_grid.rows)
        return nullptr;
    // Cloned while all rows are still here. Each copy then drops the rows that the other keeps,
    // and both keep the headers.
    std::unique_ptr<CDrawGrid> rest(static_cast<CDrawGrid *>(Clone(GetDocument()).release()));
    rest->RemoveRows(m_grid.fixedRows, row);
    RemoveRows(row, m_grid.rows);
    for (CDrawGrid *table : {this, rest.get()})
        table->FitToCells();
    return rest;
}

// ---- Cells

bool CDrawGrid::SetItemText(int row, int column, const QString &text, quint32 format)
{
    // The cell is created on access below, so places outside the table have to be turned away
    // first.
    if (row < 0 || row >= m_grid.rows || column < 0 || column >= m_grid.columns)
        return false;
    // A cell that is already there keeps its colours and its font.
    CGridCell &cell = m_grid.cells[{quint16(row), quint16(column)}];
    cell.text = text;
    cell.format = format;
    m_texts.clear();
    return true;
}

QString CDrawGrid::GetItemText(int row, int column) const
{
    // Looked up with find, as the index operator would add an empty cell for each place asked
    // about.
    const auto cell = m_grid.cells.find({quint16(row), quint16(column)});
    return cell == m_grid.cells.end() ? QString() : cell->second.text.value_or(QString());
}

LogFont CDrawGrid::GetItemFont(int row, int column) const
{
    const auto cell = m_grid.cells.find({quint16(row), quint16(column)});
    return cell == m_grid.cells.end() ? m_grid.font : cell->second.font.value_or(m_grid.font);
}

TextBoxFormat CDrawGrid::GetCellFormat(int row, int column) const
{
    const auto cell = m_grid.cells.find({quint16(row), quint16(column)});
    const quint32 bits = cell == m_grid.cells.end() ? 0 : cell->second.format.value_or(0);
    TextBoxFormat format;
    // Margins are kept in tenths of a millimetre and the format takes millimetres: 15 becomes 1.5.
    format.margins = {m_grid.horizontalMargin / 10.0, m_grid.verticalMargin / 10.0, m_grid.horizontalMargin / 10.0,
                      m_grid.verticalMargin / 10.0};
    // Bit 1 wins over 2, and 4 over 8. A format of 6 is 4 | 2, so the text stands at the right and
    // halfway down.
    format.hAlign = bits & 1 ? HAlign::Centre : bits & 2 ? HAlign::Right : HAlign::Left;
    format.vAlign = bits & 4 ? VAlign::Centre : bits & 8 ? VAlign::Bottom : VAlign::Top;
    return format;
}

TEXTSTYLEINFO CDrawGrid::GetCellStyle() const
{
    TEXTSTYLEINFO style;
    style.font = m_grid.font;
    style.pointSize = pointsOf(m_grid.font);
    style.color = m_grid.colors[CellText];
    return style;
}

// Without a value, the cells go back to the table's font. Places that have no cell yet are not
// reached and use that font anyway.
void CDrawGrid::SetRowFont(const std::optional<LogFont> &font)
{
    for (auto &[place, cell] : m_grid.cells)
        if (place.first >= m_grid.fixedRows)
            cell.font = font;
    m_texts.clear();
}

void CDrawGrid::ChangeCellStyle(const PROPINFO &format)
{
    // A point size is meant as seen on the page. At a zoom of 0.5, letters of 20 points are seen
    // as 10; setting 12 without baking would show 6.
    if (format.pointSize)
        BakeZoom();
    TEXTSTYLEINFO style = GetCellStyle();
    format.GetTextStyle(style);
    // Nothing is fitted again when the look stays the same, so the row heights are kept too.
    if (style == GetCellStyle())
        return;
    m_grid.font = style.font;
    m_grid.colors[CellText] = style.color;
    m_texts.clear();
    FitToNewStyle();
}

void CDrawGrid::GetPropData(PROPINFO &info) const
{
    CDrawRect::GetPropData(info);
    TEXTSTYLEINFO seen = GetCellStyle();
    // At least 1, because ChangeCellStyle takes a size of 0 as none given.
    seen.pointSize = std::max(1, qRound(seen.pointSize * m_zoom));
    info.SetTextStyle(seen);
}

void CDrawGrid::SetPropData(const PROPINFO &info)
{
    CDrawRect::SetPropData(info);
    ChangeCellStyle(info);
}

bool CDrawGrid::ApplyTextFormat(const PROPINFO &format, EditHost *view)
{
    // The fitting may change the table's size, so both the old and the new area need repainting.
    Invalidate(view);
    ChangeCellStyle(format);
    Invalidate(view);
    return true;
}

CVectText CDrawGrid::MakeCellText(int row, int column) const
{
    CVectText text;
    const auto cell = m_grid.cells.find({quint16(row), quint16(column)});
    if (cell == m_grid.cells.end() || !cell->second.text)
        return text;
    TEXTSTYLEINFO style;
    style.font = GetItemFont(row, column);
    style.pointSize = pointsOf(style.font);
    const quint32 own = cell->second.textColor.value_or(NoColor);
    // A cell's own colour goes first, then that of the headers or of the other cells.
    style.color = own != NoColor ? own : m_grid.colors[IsHeader(row, column) ? HeaderText : CellText];
    text.AppendString(*cell->second.text, CharStyleOf(style));
    const HAlign align = GetCellFormat(row, column).hAlign;
    text.SetAllAlignment(align == HAlign::Centre  ? LineAlign::Centre
                         : align == HAlign::Right ? LineAlign::Right
                                                  : LineAlign::Left);
    return text;
}

// ---- Drawing

void CDrawGrid::DrawCellText(DrawContext &context, const Rect &place, int row, int column) const
{
    auto known = m_texts.find({row, column});
    // Cells without a text are remembered as well, so they aren't looked up anew at each drawing.
    if (known == m_texts.end())
        known = m_texts.emplace(std::pair(row, column), MakeCellText(row, column)).first;
    if (known->second.IsEmpty())
        return;
    TextBoxFormat format = GetCellFormat(row, column);
    if (place.height() < m_grid.defaultRowHeight) { // the rows stand close
        const int text = known->second.Layout({innerRect({0, 0, place.width(), 10000}, format)}).bounds.height();
        // Half of the free height goes to each side, in millimetres, hence 20. A row of 30 with a
        // text of 20 gets 0.5 above and below. A text higher than its row gets no margin.
        const double margin = std::clamp((place.height() - text) / 20.0, 0.0, m_grid.verticalMargin / 10.0);
        format.margins.setTop(margin);
        format.margins.setBottom(margin);
    }
    const TextFrame frame = frameInBox(known->second, place, format);
    // When the content collector takes the text, it must not be painted as well.
    if (context.content && context.content->TakeText(context.painter, known->second, frame))
        return;
    const PainterState state(context.painter);
    // Keeps a text that is too large out of the neighbouring cells.
    context.painter.setClipRect(place.toRectF(), Qt::IntersectClip);
    known->second.Draw(context.painter, frame);
}

void CDrawGrid::DrawCell(DrawContext &context, const Rect &place, int row, int column) const
{
    const auto cell = m_grid.cells.find({quint16(row), quint16(column)});
    const quint32 own = cell == m_grid.cells.end() ? NoColor : cell->second.background.value_or(NoColor);
    // Otherwise the background that DrawBody has painted shows through.
    if (own != NoColor)
        context.painter.fillRect(place.toRectF(), fromColorRef(own));
    DrawCellText(context, place, row, column);
}

// Headers catch the light at their upper and left edges.
void CDrawGrid::DrawFixedCell(DrawContext &context, const Rect &place, int row, int column) const
{
    DrawCell(context, place, row, column);
    // Drawn after the cell, whose background would cover it. A pen of width 0 is one pixel wide at
    // any zoom.
    context.painter.setPen(QPen(Qt::white, 0));
    context.painter.drawPolyline(
        QPolygonF({place.toRectF().bottomLeft(), place.topLeft(), place.toRectF().topRight()}));
}

void CDrawGrid::DrawBody(DrawContext &context) const
{
    const GridData &g = m_grid;
    // Taking the zoom out of the size gives r in the cells' lengths: a table 300 wide on the page
    // at a zoom of 0.5 has 600 here.
    const Rect place = GetPositionRef().normalized(), r({}, place.size() / m_zoom);
    const int headerBottom = r.top + GetFixedRowHeight(), headerRight = r.left + GetFixedColumnWidth();
    const auto color = [&](GridColor which) { return fromColorRef(g.colors[which]); };
    QPainter &painter = context.painter;
    // Moved before it is scaled, or the zoom would apply to the position too.
    painter.translate(place.topLeft());
    painter.scale(m_zoom, m_zoom);
    painter.setClipRect(r.toRectF(), Qt::IntersectClip);
    painter.fillRect(r.toRectF(), color(HeaderBackground));
    painter.fillRect(Rect(headerRight, headerBottom, r.right, r.bottom).toRectF(), color(CellBackground));

    // Without headers, row 0 and column 0 are left out.
    const int firstRow = g.fixedRows ? 0 : 1, firstColumn = g.fixedColumns ? 0 : 1;
    QList<QLineF> lines;
    int y = r.top;
    for (int row = firstRow; row < g.rows && y < r.bottom; y += GetRowHeight(row++)) {
        int x = r.left;
        for (int column = firstColumn; column < g.columns && x < r.right; x += GetColumnWidth(column++)) {
            const Rect place({x, y}, {GetColumnWidth(column), GetRowHeight(row)});
            IsHeader(row, column) ? DrawFixedCell(context, place, row, column) : DrawCell(context, place, row, column);
            // Collected in a single row, since each of these lines runs from the headers to the
            // bottom.
            if (row == g.fixedRows && g.lineMode & 2 && column >= g.fixedColumns)
                lines += QLineF(place.right, headerBottom, place.right, r.bottom);
        }
        if (row >= g.fixedRows && g.lineMode & 1)
            lines += QLineF(headerRight, y + GetRowHeight(row), r.right, y + GetRowHeight(row));
    }
    // Lines come after all cells so that no background covers them.
    painter.setPen(QPen(color(GridLine), context.OnScreen() ? 0 : 1));
    painter.drawLines(lines);
}

void CDrawGrid::Draw(DrawContext &context) const
{
    if (!IsShown())
        return;
    const OutlineLook look = GetOutlineLook();
    DrawShadow(context, look);
    {
        // DrawBody moves, scales and clips the painter, and the outline below must not inherit
        // that.
        const PainterState state(context.painter);
        context.painter.setTransform(GetTransform(), true);
        // Multiplied, so that an opacity already set on the painter still counts.
        context.painter.setOpacity(context.painter.opacity() * OpacityOf(GetTransparency()));
        DrawBody(context);
    }
    DrawOutlineStroke(context, look);
}
