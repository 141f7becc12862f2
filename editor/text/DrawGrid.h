#pragma once

#include "editor/drawobj/DrawRect.h"
#include "imaging/text/TextBox.h"

#include <array>
#include <limits>
#include <map>

// A cell of a table. What is not set takes the table's look.
struct CGridCell
{
    std::optional<QString> text;
    std::optional<quint32> background, textColor; // 0x00BBGGRR
    std::optional<quint32> format;                // alignment bits
    std::optional<LogFont> font;

    void Serialize(CArchive &ar);
    bool operator==(const CGridCell &) const = default;
};

// A table: columns and rows of fixed sizes, the first of them headers, and texts that are set into the cells. Column 0
// is a header column or nothing: data begins in column 1.
class CDrawGrid : public CDrawRect
{
public:
    CDrawGrid() : CDrawGrid(Rect(), nullptr) {}
    CDrawGrid(const Rect &position, CDrawDoc *document);

    const char *ClassName() const override { return "CDrawGrid"; }
    void Serialize(CArchive &ar) override;
    void CopyAttributesTo(CDrawObj &target) const override;
    void Draw(DrawContext &context) const override;
    bool Intersects(const Rect &area) const override { return CDrawObj::Intersects(area); }
    int GetPageMask() const override { return ObjPage::Size | ObjPage::Shadow; }
    int GetContextMenuIndex() const override { return ObjMenu::Table; }
    bool TakesTyping() const override { return false; } // its texts come from the board's products
    void SetEditMode(bool) override {}
    void OnDoubleClick(EditHost *, QPoint) override {}
    // The texts of all cells change their look together.
    LogFont GetLogFont() const override { return m_grid.font; }
    void GetPropData(PROPINFO &info) const override;
    void SetPropData(const PROPINFO &info) override;
    bool ApplyTextFormat(const PROPINFO &format, EditHost *view) override;

    // False for a negative number, which changes nothing. Headers are rows and columns like the others.
    bool SetRowCount(int count);
    bool SetColumnCount(int count);
    bool SetFixedRowCount(int count); // true when the table grew for it
    // -1 for a row that is not there.
    // Lengths of cells are those at their usual size.
    int GetRowHeight(int row) const { return row < 0 || row >= m_grid.rows ? -1 : int(m_grid.rowHeights[row]); }
    int GetColumnWidth(int column) const;
    bool SetColumnWidth(int column, int width);
    int GetFixedRowHeight() const; // of all header rows
    int GetFixedColumnWidth() const;
    bool SetItemText(int row, int column, const QString &text, quint32 format = 0);
    QString GetItemText(int row, int column) const;
    LogFont GetItemFont(int row, int column) const;

    // Rows become as high as their texts need, and the table as large as its cells. Above that height rows lose what
    // they have beside their texts.
    void FitToCells(int wantedHeight = std::numeric_limits<int>::max());
    // Moves the rows that lie lower than that into a table of their own with the same headers. Null when all have room.
    std::unique_ptr<CDrawGrid> TakeRowsBelow(int height);
    double GetZoom() const { return m_zoom; } // in which the page shows the cells with their texts
    void ScaleLook(double factor) override;
    void TakeShare(const QRectF &share, double letters, EditHost *view) override;

    struct GridData
    {
        qint32 fixedColumns = 0, fixedRows = 0;
        qint32 columns = 0, rows = 0;
        QList<quint32> columnWidths, rowHeights; // 0.1 mm
        qint32 defaultColumnWidth = 30, defaultRowHeight = 10;
        qint32 horizontalMargin = 0, verticalMargin = 0;
        qint32 lineMode = 3; // 1 horizontal lines, 2 vertical ones, 3 both
        qint32 flag = 1;
        // Text, text background, background, header text, header background, lines, and four of the window system.
        std::array<quint32, 10> colors{0, 0xFFFFFF, 0x808080, 0, 0xC0C0C0, 0xC0C0C0, 0, 0xFFFFFF, 0xC0C0C0, 0x808080};
        LogFont font, secondFont;
        std::map<std::pair<quint16, quint16>, CGridCell> cells; // by row and column
    };
    const GridData &GetGridData() const { return m_grid; }

protected:
    QSize GetSizeOfCells() const;                     // on the page
    int GetWidthInOneLine(int row, int column) const; // that its column needs
    TEXTSTYLEINFO GetCellStyle() const;
    void SetRowFont(const std::optional<LogFont> &font); // of all but the headers
    virtual void FitToNewStyle() { FitToCells(); }
    CPathDiagram BuildOutlinePath() const override { return CDrawObj::BuildOutlinePath(); }
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

    GridData m_grid;
    double m_zoom = 1;

private:
    void BakeZoom();
    void ChangeCellStyle(const PROPINFO &format);
    CVectText MakeCellText(int row, int column) const;
    void DrawCell(DrawContext &context, const Rect &place, int row, int column) const;
    void DrawFixedCell(DrawContext &context, const Rect &place, int row, int column) const;
    void DrawCellText(DrawContext &context, const Rect &place, int row, int column) const;
    void DrawBody(DrawContext &context) const;
    TextBoxFormat GetCellFormat(int row, int column) const;
    bool IsHeader(int row, int column) const { return row < m_grid.fixedRows || column < m_grid.fixedColumns; }

    void RemoveRows(int first, int end);

    // Laid out once, until a cell changes.
    mutable std::map<std::pair<int, int>, CVectText> m_texts;
};
