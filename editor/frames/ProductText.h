#pragma once

#include <QString>
#include <QStringList>

class CDrawPart;
class CImageGuideInfo;

// How products, quantities and prices read, wherever they are shown, listed or exported.

// What a number of pieces costs: "￥12,800円" and "10%引き 12,800円" are 12800, "▲5,000" is less than nothing. 0
// without a number. The price of one has parts of a yen when somebody typed what all of them cost.
qint64 AmountOf(const QString &price, int pieces = 1);
bool HasAmount(const QString &price);    // not in "オープン価格" or "10%引き"
bool IsWithoutTax(const QString &price); // "35,000円（税抜）"
// Larger amounts stop here: sums of whole boards stay exact.
inline constexpr qint64 mostYen = 99'999'999'999'999;

// A quantity as albums and users write it: "× 1,200" is 1200. At least one.
int PiecesOf(const QString &quantity);
inline constexpr int mostPieces = 9999;

// n times the number that a price begins with; texts such as "オープン価格" stay.
QString MultiplyPriceText(const QString &price, int n);
// As people read it: "38500" becomes "¥38,500". A text without a number stays.
QString FormatPrice(const QString &price);

// Without tax, of one piece. Products that know only one price know the one with it: the other follows by the rate, in
// percent. "" when nothing is known.
QString NetPriceOf(const QString &price, const QString &netPrice, double taxRate);
// As captions show it: what all pieces cost without tax.
QString NetPriceText(const CImageGuideInfo &product, double taxRate, int pieces = 1);
// With tax, of one piece. Products that know only the one without it get it by the rate.
QString PriceOf(const CImageGuideInfo &product, double taxRate);

// One line of a list of products.
struct ProductRow
{
    int number = 0, quantity = 1;
    QString mark, maker, partNumber, name, room; // no mark: empty
    QString price, netPrice;                     // of one piece, with and without tax, as the product has them

    QString TotalPrice() const { return MultiplyPriceText(price, quantity); }
    QString TotalNetPrice() const; // "オープン価格" when the price is
    QString UnitPrice() const { return MultiplyPriceText(price, 1); }
    QString UnitNetPrice() const;
    // "部品ID,区分,メーカー名,品番,品名,部屋名,数量,税込単価,税抜単価,税込価格,税抜価格"
    static QString Header();
    QStringList GetFields() const;
};
bool HaveSamePrice(const ProductRow &a, const ProductRow &b); // one piece of each
ProductRow GetProductRow(const CDrawPart &frame, int number = 0);
