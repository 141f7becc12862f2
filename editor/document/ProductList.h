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
    int group = 0; // frames of one set share it
};

// The products of the whole board, those of covers and master pages included, or of one page: page after page, in the
// order that the user gave to each. Rows and groups count from 1; frames of a set follow one another. Products without
// a number on a plan go on counting from the last one there.
QList<ListedProduct> ListProducts(const CMultiDoc &board, const CDrawDoc *page = nullptr);

struct ProductTotals
{
    int quantity = 0;
    qint64 withTax = 0, withoutTax = 0;
    bool operator==(const ProductTotals &) const = default;
};
// Where products know only their price with tax, the sum without it is worked out once, from all of them.
ProductTotals AddUp(const QList<ListedProduct> &rows);
