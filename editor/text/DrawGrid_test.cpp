/*
 * Checks how a table counts its rows and headers, and how tables filled from a board's products
 * behave. The later tests put frames with part data on the pages of a board, let FillPartsTotals
 * or FillPartsList fill a table from them, and read the cells back as text. From there they follow
 * the table through storing, cloning, scaling, restyling and splitting.
 */
#include "editor/document/BoardFixture.h"
#include "editor/drawobj/ObjectFixture.h"
#include "editor/drawobj/PropInfo.h"
#include "editor/frames/ImageBalloon.h"
#include "editor/text/PartsTables.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct Product
{
    QString number, name, price;
};

// Frames go to the last page, so a call after AddPage fills the new one. A product without any
// texts still gets a frame with a unit.
void addFrames(CMultiDoc &board, const QList<Product> &products)
{
    for (const Product &product : products) {
        auto frame = std::make_unique<CImageBalloon>(Rect(0, 0, 100, 100), nullptr);
        CDrawPart::PartData data;
        data.partNumber = product.number;
        data.name = product.name;
        data.price = product.price;
        data.unit = u"台"_s;
        frame->SetPartData(data);
        board.GetPage(board.GetPageCount() - 1)->Add(std::move(frame));
    }
}

QStringList rowOf(const CDrawGrid &table, int row)
{
    QStringList texts;
    // Data begins in column 1, and the width of -1 past the last column ends the loop.
    for (int column = 1; table.GetColumnWidth(column) >= 0; ++column)
        texts += table.GetItemText(row, column);
    return texts;
}

} // namespace

TEST(DrawGrid, HeadersAreRowsAndColumnsLikeTheOthers)
{
    CDrawGrid grid;
    EXPECT_TRUE(grid.SetRowCount(3));
    // False only says that no row was added. The two headers are set, as the height of 2 * 10
    // shows.
    EXPECT_FALSE(grid.SetFixedRowCount(2));
    EXPECT_EQ(grid.GetFixedRowHeight(), 20);
    // Cutting the table down to one row takes a header with it.
    EXPECT_TRUE(grid.SetRowCount(1));
    EXPECT_EQ(grid.GetFixedRowHeight(), 10);
    // Two headers don't fit into one row, so the table grows and the new row gets the default
    // height of 10.
    EXPECT_TRUE(grid.SetFixedRowCount(2));
    EXPECT_EQ(grid.GetRowHeight(1), 10);
    EXPECT_EQ(grid.GetRowHeight(2), -1);
    EXPECT_FALSE(grid.SetRowCount(-1));
    // The grid has no columns yet.
    EXPECT_FALSE(grid.SetColumnWidth(0, 50));
}

TEST(PartsTables, AddUpWhatHasTheSameNumber)
{
    NewBoard board;
    CTotalTable table({0, 0, 10, 10}, nullptr);
    // A board without products gives nothing to fill in.
    EXPECT_FALSE(FillPartsTotals(table, board));
    // Prices come with currency signs, separators or full-width digits, and all have to be read as
    // numbers.
    addFrames(board, {{u"A"_s, u"扉"_s, u"￥1,500円"_s}, {u"B"_s, u"窓"_s, u"２００"_s}});
    board.AddPage(u"次"_s);
    addFrames(board, {{u"A"_s, u"扉"_s, u"￥1,500円"_s}, {}, {{}, u"椅子"_s, u"100"_s}}); // and a photograph
    ASSERT_TRUE(FillPartsTotals(table, board));
    EXPECT_EQ(rowOf(table, 0), QStringList({u"品番"_s, u"品名"_s, u"価格\n単位"_s, u"個数"_s, u"金額"_s}));
    // One A on each page: 2 * 1,500 = 3,000.
    EXPECT_EQ(rowOf(table, 1), QStringList({u"A"_s, u"扉"_s, u"¥1,500"_s, u"2"_s, u"¥3,000"_s}));
    EXPECT_EQ(rowOf(table, 2), QStringList({u"B"_s, u"窓"_s, u"¥200"_s, u"1"_s, u"¥200"_s}));
    // A name without a number is enough for a row, while the empty product before it gets none.
    EXPECT_EQ(rowOf(table, 3), QStringList({u""_s, u"椅子"_s, u"¥100"_s, u"1"_s, u"¥100"_s}));
    EXPECT_EQ(table.GetRowHeight(4), -1);
}

TEST(PartsTables, PriceTimesCountIsTheAmountOfEveryRow)
{
    NewBoard board;
    addFrames(board, {{u"A"_s, u"扉"_s, u"￥1,500円"_s},
                      {u"A"_s, u"扉"_s, u"1200"_s},
                      {u"A"_s, u"扉"_s, u"1500"_s},
                      {u"B"_s, u"棚"_s, u"別途見積"_s},
                      {u"C"_s, u"幕"_s, {}}});
    CTotalTable table({0, 0, 10, 10}, nullptr);
    ASSERT_TRUE(FillPartsTotals(table, board));
    // The first and third price are written differently but are equal, so they share a row. 1200
    // needs its own, or price times count would not give the amount.
    EXPECT_EQ(rowOf(table, 1), QStringList({u"A"_s, u"扉"_s, u"¥1,500"_s, u"2"_s, u"¥3,000"_s}));
    EXPECT_EQ(rowOf(table, 2), QStringList({u"A"_s, u"扉"_s, u"¥1,200"_s, u"1"_s, u"¥1,200"_s}));
    EXPECT_EQ(rowOf(table, 3).last(), u"別途見積"_s); // it isn't free of charge
    EXPECT_EQ(rowOf(table, 4).last(), u""_s);         // nor is this
    EXPECT_EQ(table.GetRowHeight(5), -1);
}

TEST(PartsTables, KeepTheirTextsInFilesAndCopies)
{
    NewBoard board;
    addFrames(board, {{u"A"_s, u"扉"_s, u"100"_s}});
    CListTable table({500, 500, 510, 510}, nullptr);
    ASSERT_TRUE(FillPartsList(table, board));
    // The width comes from the columns and not from the 10 that the table was made with.
    EXPECT_EQ(table.GetPositionRef().width(), 1920);
    const QStringList row{u""_s, u"扉"_s, u"¥100\n台"_s, u"A"_s, u""_s};
    EXPECT_EQ(rowOf(table, 1), row);
    const ReadBack read = readBack(stored({&table}));
    ASSERT_TRUE(read.ok && read.objects.size() == 1);
    // Cells travel in the extra data, apart from the sizes, so both ways of copying have to bring
    // them along.
    EXPECT_EQ(rowOf(dynamic_cast<const CDrawGrid &>(*read.objects[0]), 1), row);
    EXPECT_EQ(rowOf(dynamic_cast<const CDrawGrid &>(*table.Clone(nullptr)), 1), row);
}

TEST(PartsTables, MadeSmallerWithAGroupTellTheSizeThatTheirLettersHave)
{
    NewBoard board;
    addFrames(board, {{u"A"_s, u"扉"_s, u"100"_s}});
    CListTable whole({0, 0, 10, 10}, nullptr);
    ASSERT_TRUE(FillPartsList(whole, board));
    // Size and letters shrink by the same factor, so the cells' lengths stay and only the zoom
    // becomes 0.5.
    whole.TakeShare(QRectF({}, whole.GetExactPlace().size() / 2), 0.5, nullptr);
    const ReadBack read = readBack(stored({&whole}));
    ASSERT_TRUE(read.ok && read.objects.size() == 1);
    auto &table = dynamic_cast<CDrawGrid &>(*read.objects[0]);
    const auto points = [&] {
        PROPINFO look;
        table.GetPropData(look);
        return look.pointSize;
    };
    const QSize before = table.GetPositionRef().size();
    // The size seen on the page, not the one stored in the font.
    EXPECT_EQ(points(), 5);
    for (const int wanted : {5, 10}) {
        PROPINFO look;
        look.pointSize = wanted;
        table.SetPropData(look);
        EXPECT_EQ(points(), wanted);
        // Baking the zoom in must leave the columns as wide as they are seen.
        EXPECT_EQ(table.GetPositionRef().width(), before.width());
    }
    EXPECT_GE(table.GetPositionRef().height(), before.height());
}

TEST(PartsTables, GoOnElsewhereWhenThePageIsFull)
{
    NewBoard board;
    QList<Product> products;
    // Product 7 has a name too long for one line. It stands in row 8, as row 0 is the header.
    for (int i = 0; i < 50; ++i)
        products += {QString::number(i), QString(i == 7 ? 100 : 5, u'長'), u"1"_s};
    addFrames(board, products);
    std::unique_ptr<CDrawGrid> table = std::make_unique<CListTable>(Rect(0, 0, 10, 10), nullptr);
    ASSERT_TRUE(FillPartsList(*table, board));
    EXPECT_GT(table->GetRowHeight(8), table->GetRowHeight(7)); // a long name has the lines that it needs
    QStringList numbers;
    // Each round cuts off what doesn't fit and goes on with it, until nothing is left over.
    while (table) {
        std::unique_ptr<CDrawGrid> rest = table->TakeRowsBelow(1900);
        EXPECT_LE(table->GetPositionRef().height(), 1900);
        // Every part repeats the header, which is why the numbers are gathered from row 1.
        EXPECT_EQ(table->GetItemText(0, 4), u"品番"_s);
        for (int row = 1; table->GetRowHeight(row) >= 0; ++row)
            numbers += table->GetItemText(row, 4);
        table = std::move(rest);
    }
    // No row may get lost or appear twice where the table is cut.
    EXPECT_EQ(numbers.size(), 50);
}
