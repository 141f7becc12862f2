#pragma once

#include "editor/text/DrawGrid.h"

class CMultiDoc;

// What the tables of a board's products look like: one row of headers, and as large as their cells need.
class CPartsTable : public CDrawGrid
{
protected:
    struct Column
    {
        const char16_t *label;
        int width;
    };
    CPartsTable() = default;
    CPartsTable(const Rect &position, CDrawDoc *document, std::initializer_list<Column> columns);
};

// Adds up the products by their part numbers.
class CTotalTable : public CPartsTable
{
public:
    CTotalTable() { SetKind(ObjectKind::TotalsTable); }
    CTotalTable(const Rect &position, CDrawDoc *document);
    const char *ClassName() const override { return "CTotalTable"; }
    void SetPosition(const Rect &position) override; // nobody cuts off products that the sums count
    void CopyAttributesTo(CDrawObj &target) const override;

    // Its rows are always the board's present products, with prices as people write them, aligned as before.
    // What lies below the table makes room for them. Those that its page cannot hold stand in further parts of the
    // table, on pages that come and go with them.
    void FollowProducts() { m_part = 1; }
    bool FollowsProducts() const { return m_part != 0; }
    void RenewRows();
    // The page where they began was deleted, or moved behind them.
    static void RemoveStrayParts(CMultiDoc &board);

protected:
    void FitToNewStyle() override;
    void StoreExtraData(CSerializeDataList &list) const override;
    void LoadExtraData(const CSerializeDataList &list) override;

private:
    quint8 GetNextPart() const;
    CTotalTable *FindPart(int step) const; // 1 for the next one, -1 for the one before
    int CountRowsBefore() const;
    int CountRowsFromHere() const;
    enum Column { Price = 3, Amount = 5 };
    void ReplaceRows(const QList<QStringList> &texts, bool isAsLong);
    void KeepAmountsInOneLine();
    void TakeLookOf(const CTotalTable &before);
    void FitInto(int height);
    void KeepRowsWithin(int height);
    CTotalTable *AddPart();
    void RemoveFurtherParts();
    void RemovePart();

    quint8 m_part = 0;         // 1 for the first or only one; 0 when it doesn't follow the products
    bool m_isRestyled = false; // its letters have another size since its rows were laid out
};

// Lists them one by one.
class CListTable : public CPartsTable
{
public:
    CListTable() { SetKind(ObjectKind::ListTable); }
    CListTable(const Rect &position, CDrawDoc *document);
    const char *ClassName() const override { return "CListTable"; }
};

// Fill such a table from the frames of all pages. False when there are none: the table stays as it is.
bool FillPartsTotals(CDrawGrid &table, const CMultiDoc &board);
bool FillPartsList(CDrawGrid &table, const CMultiDoc &board);
