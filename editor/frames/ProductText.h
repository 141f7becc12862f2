#pragma once

#include "editor/frames/Price.h"

#include <QStringList>

#include <span>

class CImageBalloon;
class CImageGuideInfo;

// How products read, wherever they are listed or exported.

// A line of a list of products. "オープン価格" stands where nothing is known about a number.
struct ProductRow
{
    int number = 0, quantity = 1;
    QString mark = {}, maker = {}, partNumber = {}, name = {}, room = {}; // the mark as it reads on the plan, or empty
    Price price = {};
    double taxRate = 0; // percent

    qint64 Amount() const { return price.WithTax(quantity, taxRate); } // 0 when the price is open
    QString PriceOf(int pieces) const;
    QString NetPriceOf(int pieces) const;
};
ProductRow GetProductRow(const CImageBalloon &frame, int number = 0);

// A column of such lists: in their window, in files for spreadsheets and partners, and in the forms of estimates.
struct ProductColumn
{
    const char16_t *name;  // in files; a form has it in braces
    const char16_t *title; // in the window
    int width;             // there
    QString (*text)(const ProductRow &);
    enum Kind { Text, Number, SoftNumber } kind = Text; // soft: it steps back
    bool isForPartner = true;                           // whose program expects just these
};
std::span<const ProductColumn> ProductColumns();

// As captions show it: what all pieces cost. Empty without tax when the price is open.
QString PriceCaption(const Price &price, int pieces, double taxRate);
QString NetPriceCaption(const Price &price, int pieces, double taxRate);

// Equal for what a board takes for the same product: number, related model, name, maker and the price that its album
// tells. What somebody typed as its price on the page does not count. One without number and name is its picture.
QStringList IdentityOf(const CImageBalloon &frame);
QStringList IdentityOf(const CImageGuideInfo &fromAlbum);
