#pragma once

#include "editor/drawobj/DrawRect.h"

#include <array>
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

// A table.
class CDrawGrid : public CDrawRect
{
public:
    const char *ClassName() const override { return "CDrawGrid"; }
    void Serialize(CArchive &ar) override;
    bool CopyAttributesTo(CDrawObj &target, AttachedObjects *attached = nullptr) const override;
    void Draw(DrawContext &context) const override;

    struct GridData
    {
        qint32 fixedColumns = 0, fixedRows = 0;
        qint32 columns = 0, rows = 0;
        QList<quint32> columnWidths, rowHeights; // 0.1 mm
        qint32 defaultColumnWidth = 30, defaultRowHeight = 10;
        qint32 horizontalMargin = 0, verticalMargin = 0;
        qint32 lineMode = 3; // 1 horizontal lines, 2 vertical ones, 3 both
        qint32 flag = 1;
        // Text, text background, background, fixed text, fixed background, grid line, and four of the window system.
        std::array<quint32, 10> colors{0, 0xFFFFFF, 0x808080, 0, 0xC0C0C0, 0xC0C0C0, 0, 0xFFFFFF, 0xC0C0C0, 0x808080};
        LogFont font, secondFont;
        std::map<std::pair<quint16, quint16>, CGridCell> cells; // by row and column
    };
    const GridData &GetGridData() const { return m_grid; }

protected:
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

    GridData m_grid;
};

// The table that adds up the products of a board.
class CTotalTable : public CDrawGrid
{
public:
    CTotalTable() { SetKind(ObjectKind::TotalsTable); }
    const char *ClassName() const override { return "CTotalTable"; }
};

// The table that lists them.
class CListTable : public CDrawGrid
{
public:
    CListTable() { SetKind(ObjectKind::ListTable); }
    const char *ClassName() const override { return "CListTable"; }
};
