#pragma once

#include "editor/frames/ProductKeys.h"
#include "editor/frames/ProductText.h"

#include <QList>

class CDrawDoc;
class CImageBalloon;
class CMultiDoc;

// A product on a page. The window of products, the files for spreadsheets and partners, the table on the page, the
// plan's totals and the status bar are all made of these: they always agree.
struct ListedProduct : ProductRow
{
    const CImageBalloon *frame = nullptr;
    int group = 0; // frames of one set share it, and lists show it as the mark

    // What it adds to a sum: nothing when its price is open.
    qint64 Amount() const { return AmountOf(price, quantity); }
    qint64 NetAmount() const { return price == OpenPrice ? 0 : AmountOf(netPrice, quantity); }
};

// The products of all ordinary pages, or of one page: page after page, in the order that the user gave to each. Rows
// and groups count from 1; frames of a set follow one another.
QList<ListedProduct> ListProducts(const CMultiDoc &board, const CDrawDoc *page = nullptr);

struct ProductTotals
{
    int quantity = 0;
    qint64 withTax = 0, withoutTax = 0;
    bool operator==(const ProductTotals &) const = default;
};
ProductTotals AddUp(const QList<ListedProduct> &rows);
